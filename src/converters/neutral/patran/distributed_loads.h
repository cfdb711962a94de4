// distributed_loads.h: distributed loads (packet 6) of PATRAN files.
#pragma once
#include <span>

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP06(WriteState& WRITE);  // of beams
// Replaces a load on part of a beam, which begins FROMEND1 from its first node and ends FROMEND2
// from its second, by one over its whole length with the same force and moment. ENDS: x, y, z of
// both nodes; INTENSITIES: x, y, z where the load begins and ends, then at both nodes. -1: the beam
// has no length, which has been reported.
[[nodiscard]] int PAULOA(float FROMEND1, float FROMEND2, std::span<const float, 6> ENDS,
                         int ELEMENTNUMBER, std::span<float, 6> INTENSITIES);
// Keeps the load in READ.keptLoads when a slot of its load set wants it.
[[nodiscard]] int PAGP06(ReadState& READ);

}  // namespace quandel
