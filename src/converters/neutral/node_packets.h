// node_packets.h: nodes (packet 1).
#pragma once
#include <array>
#include <span>

#include "converters/far_places.h"

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP01(WriteState& WRITE);
// Stores GNODE, GCOORD, BNBCD and BNDOF, and adds the node to READ.
[[nodiscard]] int PAGP01(ReadState& READ);

// One packet 1, also for the additional nodes.
struct NodeCards {
  int number = 0;  // external
  ExactPlace position{};
  int freedoms = 6;
  int frame = 0;
  std::array<int, 6> constrained{};  // 1: it is
};
void writeNode(WriteState& state, const NodeCards& node);

}  // namespace quandel
