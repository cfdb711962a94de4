// element_node_order.h: the nodes of an element in stored order and with the corners first.
#pragma once
#include <span>
#include <vector>

namespace quandel {

struct ElementNodes {
  int IEXT = 0;             // external number
  int ITYP0 = 0;            // element type as stored
  int ITYPE = 0;            // the type whose nodes it is read with
  int NKEEP = 0;            // corners at the head of NODES2, behind which it has zeros
  std::vector<int> NODES1;  // as stored, or corners first with IOPT 2
  std::vector<int> NODES2;
};
// Element IELEM of the current superelement. 0; else the status with which it could not be read, or
// -1 for an unknown type.
[[nodiscard]] int GELNOD(int IELEM, int IOPT, ElementNodes& NODES);
// The general solids are read as the solid with 20 nodes, the 9-node shell as the one with 8: then
// MAPPED is 1. NNOD: the nodes of that type. -1 for an unknown type.
[[nodiscard]] int ELTMAP(int& ITYPE, int& NNOD, int& MAPPED);
// Puts the corner nodes first. ICLASS: as SEQCLS.
void CHGSEQ(int ITYPE, int IEXT, std::span<int> NODES, int& ICLASS);
// The class of types that are put into order alike, -2 for a type without one. A type that no
// element can have is reported.
int SEQCLS(int ITYPE);
// Corners first for solids, for surfaces and 3-node beams, for transition elements. 1: no element
// of the kind has so many nodes, which is told.
[[nodiscard]] int EL3DIM(int IEXT, std::span<int> NODES);
[[nodiscard]] int EL2DIM(int IEXT, std::span<int> NODES);
[[nodiscard]] int ELTRSI(int IEXT, std::span<int> NODES);

}  // namespace quandel
