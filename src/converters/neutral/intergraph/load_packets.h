// intergraph_loads.h: gravity (packet 90), node masses (92) and distributed loads (93) of
// INTERGRAPH files.
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPI90(WriteState& WRITE);
[[nodiscard]] int PAGI90(ReadState& READ);
[[nodiscard]] int PAPI92(WriteState& WRITE);
[[nodiscard]] int PAGI92(ReadState& READ);
[[nodiscard]] int PAPI93(WriteState& WRITE);
[[nodiscard]] int PAGI93(ReadState& READ);  // also for packet 6 of these files

}  // namespace quandel
