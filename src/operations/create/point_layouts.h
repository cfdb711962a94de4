// point_layouts.h: the result points of an element. It can have several layouts of them, as after
// another analysis; each result record names its own.
#pragma once
#include <map>
#include <vector>

namespace quandel {

struct PointLayout {
  int points = 0;
  int layers = 0;  // through the thickness
  int elementType = 0;
  std::vector<float> places;  // x, y and z of each point
};

class PointLayouts {
 public:
  explicit PointLayouts(int internalNumber) : element_(internalNumber) {}
  // Layout NUMBER of the element. Nothing without one, or without points in it; an error is told.
  const PointLayout* find(int number);
  // Whether a point lies at the same place in all layouts that were found, but for rounding.
  bool agree() const;

 private:
  int element_;
  std::map<int, PointLayout> known_;
};

// Tells that the number of a point stands for several places; the command counts as failed.
void tellOtherPlaces(int element);

}  // namespace quandel
