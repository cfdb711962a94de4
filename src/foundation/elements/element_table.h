// element_table.h: the facts of every element type.
//
// Type 100 stands for the general solids 100 to 163: a 27-node hexahedron whose nodes 21 to 26 are
// there when the bits 0 to 5 of (type - 100) are set.
#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>

namespace quandel {

// noClass is the default of a table row but does not mean undefined: types 16, 17 and 45, for
// example, have a code and no class. The names are unscoped, so shell or mass is visible
// throughout the namespace.
enum ElementClass {
  noClass,
  membrane,
  shell,
  sandwich,
  transition,
  solid,
  contact,
  axisymmetric,
  truss,
  beam,
  mass,
  spring,
  damper,
  composite,
  matrix
};

// The local nodes of a face or an edge line.
struct LocalNodes {
  // Only the first count entries of node are meaningful; the rest stay 0, which is no node number.
  // {1, 2, 3} gives count 3 and six zeros behind it.
  std::uint8_t count = 0;
  std::array<std::uint8_t, 9> node{};
  constexpr LocalNodes(std::initializer_list<int> list) {
    // There is no test for more than nine nodes. In the constexpr lists below a tenth one would
    // write outside the array, which the compiler refuses in a constant expression.
    for (int number : list) node[count++] = static_cast<std::uint8_t>(number);
  }
};

// A set of local nodes, node 1 in the lowest bit.
struct NodeSet {
  std::uint32_t bits = 0;
  // Empty braces also come here and give bits 0, so a type without a node list counts all its
  // nodes as corners. {4, 5, 6} sets bits 3 to 5, which is 56. Numbers must lie between 1 and 32.
  constexpr NodeSet(std::initializer_list<int> list) {
    for (int number : list) bits |= 1u << (number - 1);
  }
  // The number must be 1 to 32, since any other shift is undefined. Whether the element has such a
  // node is not tested: a number above its node count just gives false.
  constexpr bool contains(int number) const { return (bits >> (number - 1) & 1u) != 0; }
};

// The table fills this by position, so the order of the fields is part of its format. Fields that
// a row leaves out at the end take the defaults given here.
struct ElementType {
  int type;
  std::string_view name;
  std::string_view code{};  // empty: the type is not defined
  // Not always a usable size: type 70 has -1 and type 22 has 0. Type 100 has 21, its count with
  // none of the optional nodes; each bit set in type - 100 adds one.
  int nodes = 0;
  int dimension = 0;  // 0 point, 1 line, 2 surface, 3 solid, -1 general matrix
  ElementClass elementClass = noClass;
  // Shell type 24 has 3 faces and one list, so faces[0] serves all three. Solid type 21 has 6
  // faces and 6 lists, so face 4 is faces[3]. Compare with faces.size() before indexing by face
  // number.
  int faceCount = 0;  // more than `faces` holds: the one list stands for every face
  // Views of the constant arrays below, which live as long as the program, so copying a row is
  // cheap and keeps them valid.
  std::span<const LocalNodes> faces{};
  // Can be empty where faces exist, as for contact types 56 to 58. The axisymmetric types 41 to 44
  // have neither list, although their dimension is 2.
  std::span<const LocalNodes> edges{};
  NodeSet otherNodes{};  // mid-side, face and interior nodes; the rest are corners
  // Ask this and not the name: type 2 is called *UNDEFINED but has a code and counts as defined,
  // while type 53 has a proper name but no code and does not.
  constexpr bool defined() const { return !code.empty(); }
};

// clang-format off

// Faces, face 1 first. A list that several types share is named after the first.
inline constexpr LocalNodes faces3[] = {{1, 2, 3}};
inline constexpr LocalNodes faces6[] = {{1, 2, 3, 4, 5, 6}};
// Shared by type 8, whose corners are 1 to 4, and by types 28, 29 and 35, whose corners are 1, 3,
// 5 and 7. The list alone does not tell corners from mid-side nodes; otherNodes of the type does.
inline constexpr LocalNodes faces8[] = {{1, 2, 3, 4, 5, 6, 7, 8}};
inline constexpr LocalNodes faces9[] = {{1, 2, 3, 4}};
// Each list runs round its face, corner and mid-side node in turn. Faces 1 and 2, 3 and 4, 5 and 6
// lie opposite each other. An edge is run in opposite directions by its two faces, 1, 2, 3 in face
// 3 but 3, 2, 1 in face 5, so reversing one list would break the common sense of rotation.
inline constexpr LocalNodes faces20[] = {
    {7, 8, 1, 9, 13, 20, 19, 12}, {5, 11, 17, 16, 15, 10, 3, 4}, {1, 2, 3, 10, 15, 14, 13, 9},
    {7, 12, 19, 18, 17, 11, 5, 6}, {7, 6, 5, 4, 3, 2, 1, 8}, {19, 20, 13, 14, 15, 16, 17, 18}};
// Face numbers do not match those of type 20: here the opposite ends are faces 1 and 6, there they
// are 5 and 6.
inline constexpr LocalNodes faces21[] = {
    {5, 6, 7, 8}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 4, 8, 7}, {4, 1, 5, 8}, {1, 4, 3, 2}};
// The lists differ in length: three sides with 8 nodes, then two triangular ends with 6. Take the
// length from count and not from the first face.
inline constexpr LocalNodes faces30[] = {
    {3, 4, 5, 9, 14, 13, 12, 8}, {5, 6, 1, 7, 10, 15, 14, 9}, {1, 2, 3, 8, 12, 11, 10, 7},
    {1, 2, 3, 4, 5, 6}, {14, 13, 12, 11, 10, 15}};
inline constexpr LocalNodes faces31[] = {
    {3, 4, 5, 9, 10, 8}, {5, 6, 1, 7, 10, 9}, {1, 2, 3, 8, 10, 7}, {1, 6, 5, 4, 3, 2}};
inline constexpr LocalNodes faces32[] = {
    {2, 3, 6, 5}, {3, 1, 4, 6}, {1, 2, 5, 4}, {1, 2, 3}, {6, 5, 4}};
inline constexpr LocalNodes faces33[] = {{3, 2, 4}, {1, 3, 4}, {2, 1, 4}, {1, 2, 3}};
// The 20-node solid with its edge 3, 10, 15 shrunk to node 9. Face 2 there is 5, 11, 17, 16, 15,
// 10, 3, 4 and becomes 4, 10, 15, 14, 9, 9, 9, 3. The repeated 9 keeps all eight places filled, so
// it must not be removed as a duplicate.
inline constexpr LocalNodes faces36[] = {
    {6, 7, 1, 8, 12, 18, 17, 11}, {4, 10, 15, 14, 9, 9, 9, 3}, {1, 2, 9, 9, 9, 13, 12, 8},
    {6, 11, 17, 16, 15, 10, 4, 5}, {6, 5, 4, 3, 9, 2, 1, 7}, {17, 18, 12, 13, 9, 14, 15, 16}};
inline constexpr LocalNodes faces37[] = {
    {4, 5, 1, 6, 11, 15, 14, 10}, {9, 9, 9, 8, 7, 7, 7, 8}, {1, 2, 7, 7, 7, 12, 11, 6},
    {4, 10, 14, 13, 9, 9, 9, 3}, {4, 3, 9, 8, 7, 2, 1, 5}, {14, 15, 11, 12, 7, 8, 9, 13}};
inline constexpr LocalNodes faces38[] = {
    {9, 3, 1, 4, 10, 12, 9, 9}, {7, 7, 7, 6, 5, 5, 5, 6}, {1, 2, 5, 5, 5, 11, 10, 4},
    {9, 9, 9, 8, 7, 7, 7, 8}, {9, 8, 7, 6, 5, 2, 1, 3}, {9, 12, 10, 11, 5, 6, 7, 8}};
// In the contact lists the first half of the nodes forms one side and the second half the other.
inline constexpr LocalNodes faces56[] = {{1, 2, 3, 4}, {5, 6, 7, 8}};
inline constexpr LocalNodes faces57[] = {{1, 2, 3, 4, 5, 6, 7, 8}, {9, 10, 11, 12, 13, 14, 15, 16}};
inline constexpr LocalNodes faces58[] = {
    {1, 2, 3, 4, 5, 6, 7, 8, 9}, {10, 11, 12, 13, 14, 15, 16, 17, 18}};
inline constexpr LocalNodes faces61[] = {{1, 2, 3, 4, 5, 6, 7, 8, 9}};
// The faces of type 20, each with its middle node added at the end: face 1 ends with 21, face 6
// with 26. The lists name these nodes even when the type lacks them. Type 105 has bits 0 and 2
// set, so only 21 and 23 exist and the ninth node of faces 1 and 3 alone may be used. Node 27 is
// on no face.
inline constexpr LocalNodes facesGeneral[] = {
    {7, 8, 1, 9, 13, 20, 19, 12, 21}, {5, 11, 17, 16, 15, 10, 3, 4, 22},
    {1, 2, 3, 10, 15, 14, 13, 9, 23}, {7, 12, 19, 18, 17, 11, 5, 6, 24},
    {7, 6, 5, 4, 3, 2, 1, 8, 25}, {19, 20, 13, 14, 15, 16, 17, 18, 26}};

// Edge lines. Those of the 20- and 27-node solids include the lines that join the mid-side nodes
// across each face.
inline constexpr LocalNodes edges3[] = {{2, 3}, {1, 3}, {1, 2}};
// Edge 1 lies opposite corner 1, edge 2 opposite corner 2 and so on, as in edges3. The mid-side
// node stands between its two corners.
inline constexpr LocalNodes edges6[] = {{2, 5, 3}, {1, 6, 3}, {1, 4, 2}};
// Three lines in one direction, then three across. {5, 7} and {8, 6} are no edges but join
// opposite mid-side nodes through the middle of the element.
inline constexpr LocalNodes edges8[] = {{2, 6, 3}, {5, 7}, {1, 8, 4}, {1, 5, 2}, {8, 6}, {4, 7, 3}};
inline constexpr LocalNodes edges9[] = {{1, 2}, {2, 3}, {3, 4}, {4, 1}};
inline constexpr LocalNodes edges10[] = {{1, 2}};
// The first twelve lines are the true edges, with three nodes each. The other twelve have two
// nodes and come in pairs, two for each face: 8 to 4 and 6 to 2 cross face 5.
inline constexpr LocalNodes edges20[] = {
    {1, 2, 3}, {3, 4, 5}, {5, 6, 7}, {7, 8, 1}, {1, 9, 13}, {3, 10, 15}, {5, 11, 17},
    {7, 12, 19}, {13, 14, 15}, {15, 16, 17}, {17, 18, 19}, {19, 20, 13}, {8, 4}, {6, 2},
    {9, 10}, {2, 14}, {10, 11}, {4, 16}, {11, 12}, {6, 18}, {12, 9}, {8, 20}, {20, 16},
    {14, 18}};
inline constexpr LocalNodes edges21[] = {
    {1, 2}, {2, 3}, {3, 4}, {4, 1}, {1, 5}, {2, 6}, {3, 7}, {4, 8}, {5, 6}, {6, 7}, {7, 8},
    {8, 5}};
inline constexpr LocalNodes edges23[] = {{1, 2, 3}};
// The same six lines as in edges8, for types that number their nodes round the border, so that 1,
// 3, 5 and 7 are the corners.
inline constexpr LocalNodes edges28[] = {
    {3, 4, 5}, {2, 6}, {1, 8, 7}, {7, 6, 5}, {8, 4}, {1, 2, 3}};
// Nine edges, then two crossing lines for each of the three four-sided faces; the triangular ends
// have none.
inline constexpr LocalNodes edges30[] = {
    {1, 2, 3}, {3, 4, 5}, {5, 6, 1}, {1, 7, 10}, {3, 8, 12}, {5, 9, 14}, {10, 11, 12},
    {12, 13, 14}, {14, 15, 10}, {7, 8}, {2, 11}, {8, 9}, {4, 13}, {9, 7}, {6, 15}};
inline constexpr LocalNodes edges31[] = {
    {1, 2, 3}, {3, 4, 5}, {5, 6, 1}, {1, 7, 10}, {3, 8, 10}, {5, 9, 10}};
inline constexpr LocalNodes edges32[] = {
    {1, 2}, {2, 3}, {3, 1}, {1, 4}, {2, 5}, {3, 6}, {4, 5}, {5, 6}, {6, 4}};
inline constexpr LocalNodes edges33[] = {{1, 2}, {2, 3}, {3, 1}, {1, 4}, {2, 4}, {3, 4}};
inline constexpr LocalNodes edges36[] = {
    {1, 2, 9}, {9, 3, 4}, {4, 5, 6}, {6, 7, 1}, {1, 8, 12}, {9, 9, 9}, {4, 10, 15}, {6, 11, 17},
    {12, 13, 9}, {9, 14, 15}, {15, 16, 17}, {17, 18, 12}, {7, 3}, {5, 2}, {8, 9}, {2, 13},
    {9, 7}, {3, 14}, {10, 11}, {5, 16}, {11, 8}, {7, 18}, {18, 14}, {13, 16}};
inline constexpr LocalNodes edges37[] = {
    {1, 2, 7}, {7, 8, 9}, {9, 3, 4}, {4, 5, 1}, {1, 6, 11}, {7, 7, 7}, {9, 9, 9}, {4, 10, 14},
    {11, 12, 7}, {7, 8, 9}, {9, 13, 14}, {14, 15, 11}, {5, 8}, {3, 2}, {6, 7}, {2, 12}, {7, 9},
    {8, 8}, {9, 10}, {3, 13}, {10, 6}, {5, 15}, {15, 8}, {12, 13}};
inline constexpr LocalNodes edges38[] = {
    {1, 2, 5}, {5, 6, 7}, {7, 8, 9}, {9, 3, 1}, {1, 4, 10}, {5, 5, 5}, {7, 7, 7}, {9, 9, 9},
    {10, 11, 5}, {5, 6, 7}, {7, 8, 9}, {9, 12, 10}, {3, 6}, {8, 2}, {4, 5}, {2, 11}, {5, 7},
    {6, 6}, {7, 9}, {8, 8}, {9, 4}, {3, 12}, {12, 6}, {11, 8}};
// Like edges28, but the two middle lines pass through the centre node 9.
inline constexpr LocalNodes edges61[] = {
    {3, 4, 5}, {2, 9, 6}, {1, 8, 7}, {7, 6, 5}, {8, 9, 4}, {1, 2, 3}};
// In the last twelve lines the middle node is a face node, 21 to 26, which the type may lack.
// Without it the line is the two-node one of edges20: {8, 25, 4} turns into {8, 4}.
inline constexpr LocalNodes edgesGeneral[] = {
    {1, 2, 3}, {3, 4, 5}, {5, 6, 7}, {7, 8, 1}, {1, 9, 13}, {3, 10, 15}, {5, 11, 17},
    {7, 12, 19}, {13, 14, 15}, {15, 16, 17}, {17, 18, 19}, {19, 20, 13}, {8, 25, 4}, {6, 25, 2},
    {9, 23, 10}, {2, 23, 14}, {10, 22, 11}, {4, 22, 16}, {11, 24, 12}, {6, 24, 18}, {12, 21, 9},
    {8, 21, 20}, {20, 26, 16}, {14, 26, 18}};

// Types 1 to 70 stand without gaps, so type 24 is at index 23. Type 100 follows directly at index
// 70 and also serves 101 to 163; types 71 to 99 have no row. An inserted or dropped row would
// shift this relation for all rows behind it.
inline constexpr ElementType ELTTAB[] = {
    // type, name, code, nodes, dimension, class, faces, their lists, edge lines, nodes that are no corners
    {  1, "*UNDEFINED"},
    {  2, "*UNDEFINED",                      "BEPS",  2,  1, noClass,       0},
    {  3, "MEMBRANE-3NODES",                 "CSTA",  3,  2, membrane,      1, faces3,        edges3},
    {  4, "*UNDEFINED"},
    {  5, "*UNDEFINED",                      "RPBQ",  4,  2, noClass,       0},
    {  6, "MEMBRANE-6NODES",                 "ILST",  6,  2, membrane,      1, faces6,        edges6,        {4, 5, 6}},
    {  7, "*UNDEFINED"},
    {  8, "MEMBRANE-8NODES",                 "IQQE",  8,  2, membrane,      1, faces8,        edges8,        {5, 6, 7, 8}},
    {  9, "MEMBRANE-4NODES",                 "LQUA",  4,  2, membrane,      1, faces9,        edges9},
    { 10, "TRUSS-2NODES",                    "TESS",  2,  1, truss,         0, {},            edges10},
    { 11, "MASS-1NODE",                      "GMAS",  1,  0, mass,          0},
    { 12, "MASS-2NODES",                     "GLMA",  2,  1, mass,          0},
    { 13, "DAMPER-2NODES",                   "GLDA",  2,  1, damper,        0},
    { 14, "*UNDEFINED"},
    { 15, "BEAM-2NODES",                     "BEAS",  2,  1, beam,          0, {},            edges10},
    { 16, "AXIAL-SPRING-2NODES",             "AXIS",  2,  1, noClass,       0, {},            edges10},
    { 17, "AXIAL-DAMPER-2NODES",             "AXDA",  2,  1, noClass,       0, {},            edges10},
    { 18, "SPRING-TO-GROUND",                "GSPR",  1,  0, spring,        0},
    { 19, "DAMPER-TO-GROUND",                "GDAM",  1,  0, damper,        0},
    { 20, "SOLID-20NODES",                   "IHEX", 20,  3, solid,         6, faces20,       edges20,       {2, 4, 6, 8, 9, 10, 11, 12, 14, 16, 18, 20}},
    { 21, "SOLID-8NODES",                    "LHEX",  8,  3, solid,         6, faces21,       edges21},
    { 22, "*UNDEFINED",                      "  22",  0,  3, noClass,       0},
    { 23, "BEAM-3NODES",                     "SECB",  3,  1, beam,          0, {},            edges23,       {2}},
    { 24, "SHELL-4NODES",                    "FQUS",  4,  2, shell,         3, faces9,        edges9},
    { 25, "SHELL-3NODES",                    "FTRS",  3,  2, shell,         3, faces3,        edges3},
    { 26, "SHELL-6NODES",                    "SCTS",  6,  2, shell,         3, faces6,        edges6,        {4, 5, 6}},
    { 27, "SANDWICH-6NODES",                 "MCTS",  6,  2, sandwich,      3, faces6,        edges6,        {4, 5, 6}},
    { 28, "SHELL-8NODES",                    "SCQS",  8,  2, shell,         3, faces8,        edges28,       {2, 4, 6, 8}},
    { 29, "SANDWICH-8NODES",                 "MCQS",  8,  2, sandwich,      3, faces8,        edges28,       {2, 4, 6, 8}},
    { 30, "SOLID-15NODES",                   "IPRI", 15,  3, solid,         5, faces30,       edges30,       {2, 4, 6, 7, 8, 9, 11, 13, 15}},
    { 31, "SOLID-10NODES",                   "ITET", 10,  3, solid,         4, faces31,       edges31,       {2, 4, 6, 7, 8, 9}},
    { 32, "SOLID-6NODES",                    "TPRI",  6,  3, solid,         5, faces32,       edges32},
    { 33, "SOLID-4NODES",                    "TETR",  4,  3, solid,         4, faces33,       edges33},
    { 34, "COMPOSITE-6NODES",                "LCTS",  6,  2, composite,     3, faces6,        edges6,        {4, 5, 6}},
    { 35, "COMPOSITE-8NODES",                "LCQS",  8,  2, composite,     3, faces8,        edges28,       {2, 4, 6, 8}},
    { 36, "TRANSITION-18NODES",              "TRS1", 18,  3, transition,    6, faces36,       edges36,       {2, 3, 5, 7, 8, 10, 11, 13, 14, 16, 18}},
    { 37, "TRANSITION-15NODES",              "TRS2", 15,  3, transition,    6, faces37,       edges37,       {2, 3, 5, 6, 8, 10, 12, 13, 15}},
    { 38, "TRANSITION-12NODES",              "TRS3", 12,  3, transition,    6, faces38,       edges38,       {2, 3, 4, 6, 8, 11, 12}},
    { 39, "*UNDEFINED"},
    { 40, "SPRING-2NODES",                   "GLSH",  2,  1, spring,        0},
    { 41, "AXISYMMETRIC-3NODES",             "AXCS",  3,  2, axisymmetric,  0},
    { 42, "AXISYMMETRIC-4NODES",             "AXLQ",  4,  2, axisymmetric,  0},
    { 43, "AXISYMMETRIC-6NODES",             "AXLS",  6,  2, axisymmetric,  0, {},            {},            {4, 5, 6}},
    { 44, "AXISYMMETRIC-8NODES",             "AXQQ",  8,  2, axisymmetric,  0, {},            {},            {5, 6, 7, 8}},
    { 45, "PILE-SOIL-1NODE",                 "PILS",  1,  1, noClass,       0},
    { 46, "*UNDEFINED",                      "PCAB",  2,  1, noClass,       0},
    { 47, "*UNDEFINED",                      "PSPR",  1,  1, noClass,       0},
    { 48, "*UNDEFINED"},
    { 49, "*UNDEFINED"},
    { 50, "*UNDEFINED"},
    { 51, "CONTACT-1+1NODE",                 "CTPL",  2,  1, noClass,       0},
    { 52, "CONTACT-2+2NODES",                "CTLL",  4,  1, noClass,       0},
    { 53, "AXISYMMETRIC-CONTACT-2+2NODES"},
    { 54, "CONTACT-3+3NODES"},
    { 55, "AXISYMMETRIC-CONTACT-3+3NODES",   "CTAQ",  6,  1, contact,       0},
    { 56, "CONTACT-4+4NODES",                "CTLQ",  8,  2, contact,       2, faces56},
    { 57, "CONTACT-8+8NODES",                "CTCQ", 16,  2, contact,       2, faces57,       {},            {5, 6, 7, 8, 13, 14, 15, 16}},
    { 58, "CONTACT-9+9NODES",                "CTMQ", 18,  2, contact,       2, faces58,       {},            {5, 6, 7, 8, 13, 14, 15, 16, 17, 18}},
    { 59, "SHELL-DRILLING-3NODES",           "FTAS",  3,  2, shell,         3, faces3,        edges3},
    { 60, "SHELL-DRILLING-4NODES",           "FQAS",  4,  2, shell,         3, faces9,        edges9},
    { 61, "SHELL-9NODES",                    "HCQS",  9,  2, shell,         3, faces61,       edges61,       {2, 4, 6, 8, 9}},
    { 62, "*UNDEFINED"},
    { 63, "*UNDEFINED"},
    { 64, "*UNDEFINED"},
    { 65, "*UNDEFINED"},
    { 66, "*UNDEFINED"},
    { 67, "*UNDEFINED"},
    { 68, "*UNDEFINED"},
    { 69, "*UNDEFINED"},
    { 70, "GENERAL-MATRIX-ELEMENT",          "MATR", -1, -1, matrix,        0},
    {100, "SOLID-21-T0-27-NODES",            "GHEX", 21,  3, solid,         6, facesGeneral,  edgesGeneral,  {2, 4, 6, 8, 9, 10, 11, 12, 14, 16, 18, 20, 21, 22, 23, 24, 25, 26, 27}},
};

// clang-format on

}  // namespace quandel
