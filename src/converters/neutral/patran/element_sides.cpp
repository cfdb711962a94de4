#include "converters/neutral/patran/element_sides.h"

#include <algorithm>
#include <array>

#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

using NodeFlags = std::span<const std::int8_t, 8>;

void tellMissing(int type, std::string_view items) {
  say(asError, "KAVEL element type $$$$$$ has no " + std::string(items), type);
}

// The corner nodes of an element type and the flags that stand for them, in the same order.
class Corners {
 public:
  Corners(int type, NodeFlags flags) : flags_(flags) {
    int nodes = 0;
    if (ELTNND(type, nodes) != 0) nodes = 0;
    for (int node = 1; node <= nodes; ++node) {
      int kind = 0;
      ELTMID(type, node, kind);
      if (kind == 0) corners_.push_back(node);
    }
  }

  // Whether the flags name these nodes and no others; nodes that are no corners do not count.
  bool areNamed(const std::vector<int>& nodes) const {
    std::array<bool, 8> isOfSide{};
    for (const int node : nodes)
      if (const std::size_t corner = cornerAt(node); corner < isOfSide.size())
        isOfSide[corner] = true;
    return std::ranges::equal(flags_, isOfSide, {}, [](std::int8_t flag) { return flag > 0; }) &&
           std::ranges::any_of(isOfSide, [](bool isIt) { return isIt; });
  }
  bool isCorner(int node) const { return std::ranges::count(corners_, node) != 0; }
  // Which of the values by flagged node is that of this corner.
  int groupOf(int node) const {
    const std::size_t corner = cornerAt(node);
    if (corner >= flags_.size()) return 0;
    return static_cast<int>(
        std::ranges::count_if(flags_.first(corner + 1), [](std::int8_t flag) { return flag > 0; }));
  }

 private:
  // From 0; behind all flags for a node that is no corner.
  std::size_t cornerAt(int node) const {
    const auto place = std::ranges::find(corners_, node);
    return place == corners_.end() ? flags_.size()
                                   : static_cast<std::size_t>(place - corners_.begin());
  }
  NodeFlags flags_;
  std::vector<int> corners_;
};

// The corners on both sides of a node in the middle of an edge line. False when there is none.
bool findNeighbours(int type, int node, int& first, int& last) {
  int lines = 0;
  if (ELTNED(type, lines) != 0) return false;
  std::vector<int> line;
  for (int i = 1; i <= lines; ++i) {
    if (ELTEDG(type, i, line) != 0 || line.size() != 3 || line[1] != node) continue;
    first = line[0];
    last = line[2];
    return true;
  }
  return false;
}

}  // namespace

int PAUSID(int TYPE, NodeFlags FLAGS, int& SIDE, std::vector<LoadedNode>& NODES) {
  int faces = 0;
  if (ELTNFC(TYPE, faces) != 0) {
    tellMissing(TYPE, "sides");
    return -1;
  }
  const Corners corners(TYPE, FLAGS);
  std::vector<int> face;
  int number = 1;
  while (number <= faces && (ELTFAC(TYPE, number, face) != 0 || !corners.areNamed(face))) ++number;
  if (number > faces) return -1;

  SIDE = 1;
  for (int i = number; i < faces; ++i) SIDE *= 10;
  NODES.clear();
  for (const int node : face) {
    LoadedNode& loaded = NODES.emplace_back(LoadedNode{node});
    int first = node, last = 0;
    if (!corners.isCorner(node) && !findNeighbours(TYPE, node, first, last)) {
      tellMissing(TYPE, "lines");
      return -1;
    }
    loaded.group1 = corners.groupOf(first);
    if (last != 0) loaded.group2 = corners.groupOf(last);
  }
  return 0;
}

int NEUBLI(int TYPE, NodeFlags FLAGS, int& LINE, std::vector<LoadedNode>& NODES) {
  int lines = 0;
  if (ELTNED(TYPE, lines) != 0) {
    tellMissing(TYPE, "lines");
    return -1;
  }
  const Corners corners(TYPE, FLAGS);
  std::vector<int> line;
  LINE = 1;
  while (LINE <= lines && (ELTEDG(TYPE, LINE, line) != 0 || !corners.areNamed(line))) ++LINE;
  if (LINE > lines) return -1;

  const int first = corners.groupOf(line.front()), last = corners.groupOf(line.back());
  NODES = {{line.front(), first}};
  if (line.size() == 3) NODES.push_back({line[1], first, last});
  NODES.push_back({line.back(), last});
  return 0;
}

}  // namespace quandel
