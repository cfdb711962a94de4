// temperatures.h: temperatures of nodes (packet 10) and elements (packet 11).
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP11(WriteState& WRITE);
[[nodiscard]] int PAGP10(ReadState& READ);  // keeps it in READ.nodeTemperatures
[[nodiscard]] int PAGP11(ReadState& READ);  // stores BEISTE
// At the end of the file: node temperatures become BEISTE of the elements there.
[[nodiscard]] int PAGTEM(ReadState& READ);

}  // namespace quandel
