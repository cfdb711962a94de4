// far_positions.h: lines and areas that lead farther out than the numbers of a device, or its
// paper.
//
// A line is cut where the reach ends: it would turn if its end only came nearer. An area follows
// the border of the reach instead, which nobody sees.
#pragma once
#include <cmath>
#include <optional>
#include <vector>

#include "graphics/drivers/contract/orders.h"
#include "graphics/drivers/contract/position_mapping.h"

namespace quandel {

struct Reach {
  double lowX = 0, highX = 0, lowY = 0, highY = 0;
  static Reach around(float farthest) { return {-farthest, farthest, -farthest, farthest}; }
  bool holds(ExactPoint point) const {
    return point.x >= lowX && point.x <= highX && point.y >= lowY && point.y <= highY;
  }
  DevicePoint nearest(ExactPoint point) const;
};

struct ExactLine {
  ExactPoint from, to;
  double length() const { return std::hypot(to.x - from.x, to.y - from.y); }
};
// What of a line lies within the reach.
std::optional<ExactLine> partWithin(const Reach& reach, ExactLine line);

// What a draw means for the driver.
struct DrawnAs {
  bool area = false;
  bool dots = false;     // one at each point
  float dashPeriod = 0;  // the length after which the dashes repeat; 0: none
};

// Brings the moves and draws of a driver within its reach.
class FarPositions {
 public:
  // Passes the order that stands in ORDBLK on to draw(kind, point): as it is, or as what remains of
  // it. PEN is where the driver stands; how() is asked only for what lies far out.
  template <class How, class Draw>
  void pass(Order kind, const PositionMapping& mapping, float farthest, DevicePoint pen,
            const How& how, const Draw& draw) {
    const DevicePoint point = mapping.orderPoint();
    const bool isNear = std::abs(point.x) <= farthest && std::abs(point.y) <= farthest;
    if (isNear && !outside_) {
      drawn_ = kind == Order::move ? 0 : drawn_ + std::hypot(point.x - pen.x, point.y - pen.y);
      return draw(kind, point);
    }
    for (const Step& step : steps(kind, mapping.exactOrderPoint(), farthest, pen, how())) {
      draw(step.kind, step.point);
    }
  }

 private:
  struct Step {
    Order kind;
    DevicePoint point;
  };
  std::vector<Step> steps(Order kind, ExactPoint to, float farthest, DevicePoint pen,
                          const DrawnAs& how);

  std::optional<ExactPoint> outside_;  // the last position, when it lies outside
  DevicePoint standsAt_;               // the driver instead
  double drawn_ = 0;                   // the length since the dashes began
};

}  // namespace quandel
