// title_packets.h: the packets that frame a neutral file: title (25), summary (26) and end (99).
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP25(WriteState& WRITE);  // -1: a superelement of a higher level
[[nodiscard]] int PAPP26(WriteState& WRITE);
void PAPP99(WriteState& WRITE);
[[nodiscard]] int PAGP25(ReadState& READ);  // stores TEXT
[[nodiscard]] int PAGP26(ReadState& READ);  // fills READ.summary, stores two DATE records

}  // namespace quandel
