// load_packets.h: gravity (packet 90), node masses (92) and distributed loads (93) of
// INTERGRAPH files.
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPI90(WriteState& WRITE);  // writes gravity
[[nodiscard]] int PAGI90(ReadState& READ);    // reads it
[[nodiscard]] int PAPI92(WriteState& WRITE);  // writes node masses
[[nodiscard]] int PAGI92(ReadState& READ);    // reads them
[[nodiscard]] int PAPI93(WriteState& WRITE);  // writes distributed loads
[[nodiscard]] int PAGI93(ReadState& READ);    // also for packet 6 of these files

}  // namespace quandel
