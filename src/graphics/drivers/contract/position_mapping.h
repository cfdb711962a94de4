// position_mapping.h: from the coordinates of the orders to those of the device.
#pragma once
#include "graphics/drivers/contract/mailboxes.h"

namespace quandel {

struct DevicePoint {
  float x = 0, y = 0;
  friend bool operator==(const DevicePoint&, const DevicePoint&) = default;
};
struct ExactPoint {  // the same where a float would be too coarse
  double x = 0, y = 0;
};

// The kernel gives the viewport (a rectangle of the unit square of the device), and
// the window (the rectangle of the orders' coordinates that fills it).
struct PositionMapping {
  struct Rectangle {  // in the order of the words 3 to 6
    float width = 1, centreX = 0.5F, height = 1, centreY = 0.5F;
  };
  Rectangle viewport, window;
  bool valid = false;  // scale and offset fit the rectangles
  float scaleX = 1, scaleY = 1, offsetX = 0, offsetY = 0;

  // Take the rectangle from the order in ORDBLK; one without width or height, or with something
  // that is not a number, is passed over, so that the last good mapping stays.
  void takeViewport();
  void takeWindow();
  // With the sides of the device square in device units and the place of its lower left corner.
  void compute(float sideX, float sideY, float originX = 0, float originY = 0);

  DevicePoint operator()(float x, float y) const {
    return {x * scaleX + offsetX, y * scaleY + offsetY};
  }
  DevicePoint orderPoint() const { return (*this)(ORDBLK.real(3), ORDBLK.real(4)); }
  ExactPoint exactOrderPoint() const {
    return {static_cast<double>(ORDBLK.real(3)) * scaleX + offsetX,
            static_cast<double>(ORDBLK.real(4)) * scaleY + offsetY};
  }
};

// So far out numbers of six digits hold a point and the step from one to another.
inline constexpr float reachOfSixDigits = 499999;
// The corner of a text or the centre of an arc as near as that. What is not a number becomes 0.
DevicePoint heldToSixDigits(DevicePoint point);

}  // namespace quandel
