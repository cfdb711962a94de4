// beam_loads.h: which loads on beams neutral files can tell.
#pragma once

namespace quandel {

class WriteState;
struct BELOAD1;

// Whether a neutral file can tell this load on a beam of this length; says so when not.
[[nodiscard]] bool isLineLoad(WriteState& WRITE, const BELOAD1& load, int ELEMENTNUMBER,
                              float LENGTH);

}  // namespace quandel
