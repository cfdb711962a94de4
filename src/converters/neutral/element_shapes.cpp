#include "converters/neutral/element_shapes.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <string_view>

#include "foundation/elements/kavel_types.h"

namespace quandel {
namespace {

struct ElementRow {
  int type, shape, nodes, configuration;
  NodeOrder order{};  // [0] 0: as stored
};

// PATELTYPES, without the rows of types that have no counterpart.
constexpr ElementRow PATELTYPES[] = {
    {3, triaShape, 3, 2},  // membranes
    {6, triaShape, 6, 2},
    {8, quadShape, 8, 2},
    {9, quadShape, 4, 2},
    {10, barShape, 2, 2},   // truss
    {11, barShape, 2, 35},  // mass of one node
    {12, barShape, 2, 23},  // mass of two nodes
    {13, barShape, 2, 22},  // damper
    {15, barShape, 2, 1},   // beam
    {16, barShape, 2, 31},  // axial spring and damper
    {17, barShape, 2, 32},
    {18, barShape, 2, 11},  // spring and damper to ground
    {19, barShape, 2, 12},
    {20, hexShape, 20, 1, {1, 3, 5, 7, 13, 15, 17, 19, 2, 4, 6, 8, 9, 10, 11, 12, 14, 16, 18, 20}},
    {21, hexShape, 8, 1},
    {23, barShape, 3, 1, {1, 3, 2}},  // beam of three nodes
    {24, quadShape, 4, 1},            // shells
    {25, triaShape, 3, 1},
    {26, triaShape, 6, 1},
    {28, quadShape, 8, 1, {1, 3, 5, 7, 2, 4, 6, 8}},
    {30, wedgeShape, 15, 1, {1, 3, 5, 10, 12, 14, 2, 4, 6, 7, 8, 9, 11, 13, 15}},
    {31, tetraShape, 10, 1, {1, 3, 5, 10, 2, 4, 6, 7, 8, 9}},
    {32, wedgeShape, 6, 1},
    {33, tetraShape, 4, 1},
    {40, barShape, 2, 21},  // spring of two nodes
    {59, triaShape, 3, 3},  // shells with drilling stiffness
    {60, quadShape, 4, 3},
};
constexpr int highestType = 61;

constexpr auto rowOfType = [] {
  std::array<signed char, highestType + 1> rows{};
  rows.fill(-1);
  signed char row = 0;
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
  if (SHAPE == quadShape && (NODES == 3 || NODES == 6)) shape = triaShape;
  if (SHAPE == hexShape && (NODES == 6 || NODES == 15)) shape = wedgeShape;
  TYPE = 0;
  for (const ElementRow& row : PATELTYPES) {
    if (row.shape != shape || row.nodes != NODES || !isConfiguration(row, CONFIG)) continue;
    TYPE = row.type;
    copyOrder(row, ORDER);
    return 0;
  }
  return -1;
}

std::string shapeName(int SHAPE) {
  constexpr std::array<std::string_view, 8> names{"XXX",   "BAR", "TRIA",  "QUAD",
                                                  "TETRA", "XXX", "WEDGE", "HEX"};
  if (SHAPE < 1 || SHAPE > 8) return std::to_string(SHAPE);
  return std::string(names[SHAPE - 1]);
}

}  // namespace quandel
