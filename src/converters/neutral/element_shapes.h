// element_shapes.h: how a neutral file describes the suite's element types.
#pragma once
#include <array>
#include <string>

namespace quandel {

enum ElementShape : int {
  noShape = 0,  // no counterpart
  barShape = 2,
  triaShape = 3,
  quadShape = 4,
  tetraShape = 5,
  wedgeShape = 7,
  hexShape = 8,
};

// Configurations of bars; that of masses in the files of other programs is the last one.
enum BarConfiguration : int {
  beamConfiguration = 1,
  nodeMassConfiguration = 13,
  massConfiguration = 35
};

// Entry j: the place (from 1) in GELMNT1's node list of the node that stands in place j of the
// neutral file's list.
using NodeOrder = std::array<int, 20>;

// Shape, configuration, node count and node order of a type 1 to 61. All are 0 for a type without
// counterpart, which is no failure; entries behind the node count stay as they are. -1: no such
// type.
[[nodiscard]] int ELBPAT(int TYPE, int& SHAPE, int& CONFIG, int& NODES, NodeOrder& ORDER);

// The type of a shape, node count and configuration; configuration 0 becomes 1 in the caller's
// variable. -1 and type 0: there is none.
[[nodiscard]] int PATELB(int SHAPE, int NODES, int& CONFIG, int& TYPE, NodeOrder& ORDER);

// "BAR", "TRIA" ...; the number as text when it is outside 1 to 8.
std::string shapeName(int shape);

}  // namespace quandel
