// element_node_order.h: the nodes of an element in stored order and with the corners first.
#pragma once
#include <span>
#include <vector>

namespace quandel {

struct ElementNodes {
  int IEXT = 0, ITYP0 = 0, ITYPE = 0, NKEEP = 0;
  std::vector<int> NODES1, NODES2;
};
[[nodiscard]] int GELNOD(int IELEM, int IOPT, ElementNodes& NODES);
[[nodiscard]] int ELTMAP(int& ITYPE, int& NNOD, int& MAPPED);
void CHGSEQ(int ITYPE, int IEXT, std::span<int> NODES, int& ICLASS);
int SEQCLS(int ITYPE);
[[nodiscard]] int EL3DIM(int IEXT, std::span<int> NODES);
[[nodiscard]] int EL2DIM(int IEXT, std::span<int> NODES);
[[nodiscard]] int ELTRSI(int IEXT, std::span<int> NODES);

}  // namespace quandel
