// distributed_loads.h: distributed loads (packet 6) of PATRAN files.
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP06(WriteState& WRITE);  // of beams
// Keeps the load in READ.keptLoads when a slot of its load set wants it.
[[nodiscard]] int PAGP06(ReadState& READ);

}  // namespace quandel
