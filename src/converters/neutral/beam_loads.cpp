/*
 * Turns a stored beam load into one that runs over the whole beam. findLineLoad sorts out the
 * kinds of load that cannot be told, spreadOverBeam then widens what is left, and PAULOA does the
 * arithmetic for it. BeamAxes gives the length and the ends to all of them.
 */
#include "converters/neutral/beam_loads.h"

#include <algorithm>
#include <string_view>

#include "converters/neutral/beam_axes.h"
#include "converters/neutral/write_state.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr float shortestBeam = 1.0E-5F;

}  // namespace

bool findLineLoad(WriteState& state, const BELOAD1& load, int elementNumber, const BeamAxes& axes,
                  LineLoad& found) {
  constexpr int pointLoad = 2;
  found = {load.fromEnd1, load.fromEnd2, {}};
  std::copy_n(load.values.begin(), std::min(load.values.size(), found.values.size()),
              found.values.begin());
  // Has to precede the tests below, which compare the distances with the length between the offset
  // ends.
  if (load.isBetweenNodes == 1) measureFromEnds(axes.flexible, axes.length, found);
  std::string_view reason;
  // The last test skips beams below shortestBeam, whose missing length PAULOA reports. On a beam
  // of 2, distances of 1.5 and 0.5 leave nothing to load and are refused.
  if (load.type == pointLoad)
    reason = "Cannot translate point load on element $$$$$$$$";
  else if (load.type > pointLoad)
    reason = "Cannot translate moment on element $$$$$$$$";
  else if (load.type < 0)
    reason = "Cannot translate load that follows element $$$$$$$$";
  else if (axes.length >= shortestBeam && found.fromEnd1 + found.fromEnd2 >= axes.length)
    reason = "Load on element $$$$$$$$ ends before it begins";
  if (!reason.empty()) {
    say(asError, reason, elementNumber);
    state.leaveOut("loads on beams");
    return false;
  }
  if (load.isBetweenNodes == 1)
    say(asHarmless, "Load on element $$$$$$$$ is not measured between flex. ends", elementNumber);
  state.leaveOutImaginary(load.isComplex, BELOAD1::datatype, load.loadCase);
  return true;
}

int PAULOA(float FROMEND1, float FROMEND2, std::span<const float, 6> ENDS, int ELEMENTNUMBER,
           std::span<float, 6> INTENSITIES) {
  const double length = PDIST(3, ENDS.first<3>(), ENDS.last<3>());
  // Returns before INTENSITIES is touched, so the caller keeps its values on failure.
  if (length < shortestBeam) {
    say(asError, "Line load is given, but element $$$$$$$ has no lenght", ELEMENTNUMBER);
    return errorReturnFrom("PAULOA", -1);
  }
  LineLoad load{FROMEND1, FROMEND2, {}};
  std::ranges::copy(INTENSITIES, load.values.begin());
  spreadOverLength(length, load);
  std::ranges::copy(load.values, INTENSITIES.begin());
  return 0;
}

int spreadOverBeam(WriteState& state, int elementNumber, const BeamAxes& axes, LineLoad& load) {
  // Asked before the distances are set to 0, after which each load looks whole. PAULOA runs for
  // nearly whole loads too; only the message and the count depend on this.
  const bool isPart = !isNearlyWhole(load, axes.length);
  const int status = PAULOA(load.fromEnd1, load.fromEnd2, axes.ends, elementNumber, load.values);
  if (status != 0) return state.report(status, "PAULOA", BELOAD1::datatype);
  load.fromEnd1 = load.fromEnd2 = 0;
  if (!isPart) return 0;
  say(asLost(0), "Load on a part of element $$$$$$$$ becomes one over its whole length",
      elementNumber);
  state.leaveOut("places of loads on parts of beams");
  return 0;
}

}  // namespace quandel
