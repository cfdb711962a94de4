// section_units.h: whether sections look as if they were in other units than the model. The library
// has millimetres; the user tells those of the model, and whoever presses Return says METRES.
#pragma once
#include <span>

namespace quandel {

// About how wide a section is. `properties`: those of GBEAMG, the area first.
float widthOfSection(std::span<const float> properties);

class SectionUnits {
 public:
  // READ: a beam that is shorter than wide, or a thousand times as long, has not this section.
  void addBeam(float width, float length) { add(width > length || 1000 * width < length); }
  // WRITE: none is wider than 10 m, or thinner than 1 mm.
  void addWritten(float millimetres) { add(millimetres > 10000 || millimetres < 1); }
  // Says once that most of them can't be right.
  void tell() const;

 private:
  void add(bool isUnlikely) {
    ++all_;
    unlikely_ += isUnlikely ? 1 : 0;
  }
  int all_ = 0, unlikely_ = 0;
};

}  // namespace quandel
