// node_loads.h: node forces (packet 7) and prescribed node displacements (packet 8).
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP07(WriteState& WRITE, int PACKET);  // 7 or 8
[[nodiscard]] int PAGP07(ReadState& READ);                // BNLOAD or BNDISPL, for each slot

}  // namespace quandel
