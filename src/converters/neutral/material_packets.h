// material_packets.h: materials (packet 3).
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP03(WriteState& WRITE);
[[nodiscard]] int PAGP03(ReadState& READ);  // stores MISOSEL, MORSMEL or MORSSOL, and TDMATER

}  // namespace quandel
