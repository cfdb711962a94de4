/*
 * Translates between the suite's element types and the shape, node count and configuration of a
 * neutral file, both ways from a single table. ELBPAT() goes from a type to its row through an
 * index built at compile time, and PATELB() searches the rows for a match. Both give the node
 * order through copyOrder(), so the two directions cannot disagree about it.
 */
#include "converters/neutral/element_shapes.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <string_view>

#include "foundation/elements/kavel_types.h"

namespace quandel {
namespace {

// Rows without an order leave it at zeros, which copyOrder() replaces with 1, 2, 3 and so on.
struct ElementRow {
  int type, shape, nodes, configuration;
  NodeOrder order{};  // [0] 0: as stored
};

// PATELTYPES, without the rows of types that have no counterpart.
constexpr ElementRow PATELTYPES[] = {
    {kavelMembraneTriangle, triaShape, 3, 2},
    {kavelMembraneTriangle6, triaShape, 6, 2},
    {kavelMembrane8, quadShape, 8, 2},
    {kavelMembrane, quadShape, 4, 2},
    {kavelTruss, barShape, 2, 2},
    {kavelPointMass, barShape, 2, 35},
    {kavelTwoNodeMass, barShape, 2, 23},
    {kavelTwoNodeDamper, barShape, 2, 22},
    {kavelBeam, barShape, 2, 1},
    {kavelAxialSpring, barShape, 2, 31},
    {kavelAxialDamper, barShape, 2, 32},
    {kavelGroundSpring, barShape, 2, 11},
    {kavelGroundDamper, barShape, 2, 12},
    {kavelHexahedron20, hexShape, 20, 1, {1, 3, 5, 7,  13, 15, 17, 19, 2,  4,
                                          6, 8, 9, 10, 11, 12, 14, 16, 18, 20}},
    {kavelHexahedron, hexShape, 8, 1},
    {kavelCurvedBeam, barShape, 3, 1, {1, 3, 2}},
    {kavelQuadrilateral, quadShape, 4, 1},
    {kavelTriangle, triaShape, 3, 1},
    {kavelTriangle6, triaShape, 6, 1},
    {kavelQuadrilateral8, quadShape, 8, 1, {1, 3, 5, 7, 2, 4, 6, 8}},
    {kavelPrism15, wedgeShape, 15, 1, {1, 3, 5, 10, 12, 14, 2, 4, 6, 7, 8, 9, 11, 13, 15}},
    {kavelTetrahedron10, tetraShape, 10, 1, {1, 3, 5, 10, 2, 4, 6, 7, 8, 9}},
    {kavelPrism, wedgeShape, 6, 1},
    {kavelTetrahedron, tetraShape, 4, 1},
    {kavelTwoNodeSpring, barShape, 2, 21},
    {kavelDrillingTriangle, triaShape, 3, 3},
    {kavelDrillingQuadrilateral, quadShape, 4, 3},
};
// Sizes the index and bounds the types ELBPAT() accepts; a row with a higher type would not
// compile.
constexpr int highestType = 61;

constexpr auto rowOfType = [] {
  std::array<signed char, highestType + 1> rows{};
  rows.fill(-1);
  signed char row = 0;
  // A type needs a single row, as a second one would replace the first here. Types without a row
  // keep -1.
  for (const ElementRow& element : PATELTYPES) rows[element.type] = row++;
  return rows;
}();

void copyOrder(const ElementRow& row, NodeOrder& order) {
  const auto end = order.begin() + row.nodes;
  if (row.order[0] == 0)
    std::iota(order.begin(), end, 1);
  else
    std::copy_n(row.order.begin(), row.nodes, order.begin());
}

// Trusses and point masses go by two configurations. PATELB() accepts either, while ELBPAT() gives
// back the one in the row: 2 for a truss, 35 for a point mass.
bool isConfiguration(const ElementRow& row, int configuration) {
  switch (row.type) {
    case kavelTruss:
      return configuration == 2 || configuration == 3;
    case kavelPointMass:
      return configuration == 13 || configuration == 35;
    default:
      return configuration == row.configuration;
  }
}

}  // namespace

int ELBPAT(int TYPE, int& SHAPE, int& CONFIG, int& NODES, NodeOrder& ORDER) {
  SHAPE = CONFIG = NODES = 0;
  if (TYPE < 1 || TYPE > highestType) return -1;
  const int place = rowOfType[TYPE];
  if (place < 0) return 0;
  const ElementRow& row = PATELTYPES[place];
  SHAPE = row.shape;
  CONFIG = row.configuration;
  NODES = row.nodes;
  copyOrder(row, ORDER);
  return 0;
}

int PATELB(int SHAPE, int NODES, int& CONFIG, int& TYPE, NodeOrder& ORDER) {
  if (CONFIG == 0) CONFIG = 1;
  int shape = SHAPE;  // degenerate elements count as what they are
  // A hexahedron with 15 nodes, for example, is looked up as a wedge and takes the type and node
  // order of kavelPrism15.
  if (SHAPE == quadShape && (NODES == 3 || NODES == 6)) shape = triaShape;
  if (SHAPE == hexShape && (NODES == 6 || NODES == 15)) shape = wedgeShape;
  TYPE = 0;
  for (const ElementRow& row : PATELTYPES) {
    // No two rows agree in shape, nodes and accepted configurations, so the order of the rows does
    // not decide the result.
    if (row.shape != shape || row.nodes != NODES || !isConfiguration(row, CONFIG)) continue;
    TYPE = row.type;
    copyOrder(row, ORDER);
    return 0;
  }
  return -1;
}

std::string shapeName(int shape) {
  // XXX fills the numbers 1 and 6, which have no name.
  constexpr std::array<std::string_view, 8> names{"XXX",   "BAR", "TRIA",  "QUAD",
                                                  "TETRA", "XXX", "WEDGE", "HEX"};
  if (shape < 1 || shape > 8) return std::to_string(shape);
  return std::string(names[shape - 1]);
}

}  // namespace quandel
