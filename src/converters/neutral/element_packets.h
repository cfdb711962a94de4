// element_packets.h: elements (packet 2).
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP02(WriteState& WRITE);
// Node masses as elements numbered from WRITE.ELEMINIT + 1, with the properties behind
// WRITE.properties.count. PATRAN files only.
[[nodiscard]] int PAPM02(WriteState& WRITE);
// Stores GELMNT1 and GELREF1 with what they refer to, and adds the element to READ (its section to
// READ.elementsBySection); or leaves it out, after a message, with status 0.
[[nodiscard]] int PAGP02(ReadState& READ);

}  // namespace quandel
