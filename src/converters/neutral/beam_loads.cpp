#include "converters/neutral/beam_loads.h"

#include <string_view>

#include "converters/neutral/write_state.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {

bool isLineLoad(WriteState& WRITE, const BELOAD1& load, int ELEMENTNUMBER, float LENGTH) {
  constexpr int pointLoad = 2;
  constexpr float shortestBeam = 1.0E-5F;
  std::string_view reason;
  if (load.type == pointLoad)
    reason = "Cannot translate point load on element $$$$$$$$";
  else if (load.type > pointLoad)
    reason = "Cannot translate moment on element $$$$$$$$";
  else if (load.type < 0)
    reason = "Cannot translate load that follows element $$$$$$$$";
  else if (LENGTH >= shortestBeam && load.fromEnd1 + load.fromEnd2 >= LENGTH)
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

}  // namespace quandel
