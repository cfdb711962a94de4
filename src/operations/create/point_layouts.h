// point_layouts.h: the result points of an element. It can have several layouts of them, as after
// another analysis; each result record names its own.
#pragma once
#include <array>
#include <map>
#include <string_view>
#include <vector>

namespace quandel {

struct PointLayout {
  int points = 0;
  int layers = 0;  // through the thickness
  int elementType = 0;
  std::vector<float> places;  // x, y and z of each point
  // Along which the results stand: none, one system for all points, or one for each.
  std::vector<std::array<float, 9>> axes;
};

class PointLayouts {
 public:
  explicit PointLayouts(int internalNumber) : element_(internalNumber) {}
  // Layout NUMBER of the element. Nothing without one, or without points in it; an error is told.
  const PointLayout* find(int number);
  // Whether a point lies at the same place in all layouts that were found, but for rounding. 0: all
  // that they have together.
  bool placesAgree(int point) const;
  // Whether a component means the same in all of them: a stress along z does when the other axes
  // are turned about it. COMPONENTTYPE: as for CMPNAM.
  bool axesAgree(int componentType, int component) const;

 private:
  template <class Compare>
  bool agree(Compare areSame) const;

  int element_;
  std::map<int, PointLayout> known_;
};

// The axes along which a node's displacements stand in several cases: its own or the global ones.
class NodeAxes {
 public:
  explicit NodeAxes(int internalNumber) : node_(internalNumber) {}
  void add(bool areOwn) { (areOwn ? hasOwn_ : hasGlobal_) = true; }
  // Whether a component stands along the same one in all cases; also when the node has no axes of
  // its own, or not for this component.
  bool agree(int component) const;

 private:
  int node_;
  bool hasOwn_ = false, hasGlobal_ = false;
};

// Tells that the number of a point stands for several places; the command counts as failed.
void tellOtherPlaces(int element);
// The same of a component whose axes change from case to case. PART: "ELEMENT" or "NODE".
void tellOtherAxes(std::string_view part, int number);

}  // namespace quandel
