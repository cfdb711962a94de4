// beam_loads.h: loads along beams, as neutral files can tell them.
#pragma once
#include <span>

#include "converters/line_loads.h"

namespace quandel {

class WriteState;
struct BELOAD1;
struct BeamAxes;

// False after a message: neutral files can't tell this load on a beam, and it is counted.
[[nodiscard]] bool findLineLoad(WriteState& state, const BELOAD1& load, int elementNumber,
                                const BeamAxes& axes, LineLoad& found);
// Replaces a load on part of a beam, which begins FROMEND1 from its first end and ends FROMEND2
// from its second, by one over its whole length with the same force and moment. ENDS: x, y, z of
// both ends; INTENSITIES: x, y, z where the load begins and ends, then at both ends. -1: the beam
// has no length, which has been reported.
[[nodiscard]] int PAULOA(float FROMEND1, float FROMEND2, std::span<const float, 6> ENDS,
                         int ELEMENTNUMBER, std::span<float, 6> INTENSITIES);
// The same with a found load, which is whole then. A load on a part of the beam is told and counted
// unless rounding made it one. 0 or a reported status.
[[nodiscard]] int spreadOverBeam(WriteState& state, int elementNumber, const BeamAxes& axes,
                                 LineLoad& load);

}  // namespace quandel
