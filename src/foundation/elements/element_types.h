// element_types.h: the suite's element types: names, nodes, faces and edge lines.
//
// Common answers: 0, -1 illegal type, -2 the type has no such item, -3 the item number is too
// large.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

[[nodiscard]] int ELTIDX(int ITYPE, int& INDEX);  // table index 1 to 71
[[nodiscard]] int ELTNAM(int MODE, int& ITYPE,
                         std::string& NAME);             // 1 number to name, 2 name to number
[[nodiscard]] int ELTCOD(int ITYPE, std::string& CODE);  // the 4-character code
[[nodiscard]] int ELTNND(int ITYPE, int& NNODE);         // number of nodes
[[nodiscard]] int ELTDIM(int ITYPE, int& IDIM);          // 0 point to 3 solid, -1 matrix
[[nodiscard]] int ELTCLS(int ITYPE, int& ICLASS);        // an ElementClass of element_table.h
void ELTGRP(int ITYPE, int& IGROUP);                     // the general solids become 100
[[nodiscard]] int ELTNFC(int ITYPE, int& NFACE);         // number of faces
[[nodiscard]] int ELTNED(int ITYPE, int& NEDGE);         // number of edge lines
void ELTMID(int ITYPE, int N, int& KIND);                // 0 corner, 1 other, or -1, -2
[[nodiscard]] int ELTFAC(int ITYPE, int N, std::vector<int>& NODES);  // local nodes of a face
[[nodiscard]] int ELTEDG(int ITYPE, int N, std::vector<int>& NODES);  // local nodes of an edge line
void ELTNMP(int ITYPE, std::span<const int> POSITIONS, std::vector<int>& NODES);

// Fields of a beam cross-section record: their kind codes and default fields. -1 unknown record,
// -2 more than MAXFLD fields (NFIELD is set, the arrays are not).
[[nodiscard]] int SCTPCL(std::string_view CARD, int MAXFLD, std::vector<int>& KIND,
                         std::vector<int>& DEFFLD, int& NFIELD);

void TYPKATID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
