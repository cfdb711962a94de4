#include "converters/neutral/beam_loads.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "converters/neutral/beam_axes.h"
#include "converters/neutral/write_state.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr float shortestBeam = 1.0E-5F;

// Distances from the nodes become those from the ends, which lie elsewhere along the beam when it
// has offsets.
void measureFromEnds(const BeamAxes& axes, LineLoad& load) {
  const float tolerance = 1.0E-6F * axes.length;
  load.fromEnd1 -= axes.inside[0];
  load.fromEnd2 -= axes.inside[1];
  for (float* distance : {&load.fromEnd1, &load.fromEnd2})
    if (std::abs(*distance) <= tolerance) *distance = 0;
}

}  // namespace

bool findLineLoad(WriteState& WRITE, const BELOAD1& load, int ELEMENTNUMBER, const BeamAxes& AXES,
                  LineLoad& found) {
  constexpr int pointLoad = 2;
  found = {load.fromEnd1, load.fromEnd2, {}};
  std::copy_n(load.values.begin(), std::min(load.values.size(), found.values.size()),
              found.values.begin());
  if (load.isBetweenNodes == 1) measureFromEnds(AXES, found);
  std::string_view reason;
  if (load.type == pointLoad)
    reason = "Cannot translate point load on element $$$$$$$$";
  else if (load.type > pointLoad)
    reason = "Cannot translate moment on element $$$$$$$$";
  else if (load.type < 0)
    reason = "Cannot translate load that follows element $$$$$$$$";
  else if (AXES.length >= shortestBeam && found.fromEnd1 + found.fromEnd2 >= AXES.length)
    reason = "Load on element $$$$$$$$ ends before it begins";
  if (!reason.empty()) {
    say(asError, reason, ELEMENTNUMBER);
    WRITE.leaveOut("loads on beams");
    return false;
  }
  if (load.isBetweenNodes == 1)
    say(asWarning, "Load on element $$$$$$$$ is not measured between flex. ends", ELEMENTNUMBER);
  WRITE.leaveOutImaginary(load.isComplex, BELOAD1::datatype, load.loadCase);
  return true;
}

int PAULOA(float FROMEND1, float FROMEND2, std::span<const float, 6> ENDS, int ELEMENTNUMBER,
           std::span<float, 6> INTENSITIES) {
  const double length = PDIST(3, ENDS.first<3>(), ENDS.last<3>());
  if (length < shortestBeam) {
    say(asError, "Line load is given, but element $$$$$$$ has no lenght", ELEMENTNUMBER);
    return errorReturnFrom("PAULOA", -1);
  }
  const double a = FROMEND1, loaded = length - a - FROMEND2;
  for (std::size_t i = 0; i < 3; ++i) {
    const double first = INTENSITIES[i], last = INTENSITIES[i + 3];
    const double force = loaded * (first + last) / 2;
    const double moment =
        loaded * (a + loaded / 2) * first + loaded / 2 * (a + 2 * loaded / 3) * (last - first);
    const double atNode1 = 4 * force / length - 6 * moment / (length * length);
    INTENSITIES[i] = atNode1;
    INTENSITIES[i + 3] = 2 * force / length - atNode1;
  }
  return 0;
}

int spreadOverBeam(WriteState& WRITE, int ELEMENTNUMBER, const BeamAxes& AXES, LineLoad& load) {
  const int status = PAULOA(load.fromEnd1, load.fromEnd2, AXES.ends, ELEMENTNUMBER, load.values);
  if (status != 0) return WRITE.report(status, "PAULOA", BELOAD1::datatype);
  load.fromEnd1 = load.fromEnd2 = 0;
  return 0;
}

}  // namespace quandel
