// boundary_codes.h: what a node's boundary conditions say of the freedoms that it has.
#pragma once
#include <vector>

namespace quandel {

// Leaves out codes behind the node's last freedom, and makes freedoms free whose code nobody knows.
// Answers how many conditions were lost; each is told.
[[nodiscard]] int keepKnownCodes(int nodeNumber, int freedoms, std::vector<int>& codes);

}  // namespace quandel
