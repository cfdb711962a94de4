// properties.h: element properties (packet 4) of PATRAN files.
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP04(WriteState& WRITE);  // writes those of all elements
[[nodiscard]] int PAPM04(WriteState& WRITE);  // of the node masses that PAPM02 wrote as elements
// Stores the property and completes the elements that refer to it (READ.elementsBySection).
[[nodiscard]] int NEUB04(ReadState& READ);
// Mass values of nodes, in place of NEUB04 for bars of configuration 13 with READ.nodeMassSwitch.
[[nodiscard]] int PAGM04(ReadState& READ);

}  // namespace quandel
