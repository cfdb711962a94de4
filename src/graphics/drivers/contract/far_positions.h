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
  // it. PEN is where the driver stands. Only for what lies far out how() is asked; until then it
  // counts whether lines are dashed.
  template <class How, class Draw>
  void pass(Order kind, const PositionMapping& mapping, float farthest, DevicePoint pen,
            bool isDashed, const How& how, const Draw& draw) {
    const float x = ORDBLK.real(3) * mapping.scaleX + mapping.offsetX;
    if (std::abs(x) <= farthest && !outside_) {
      const float y = ORDBLK.real(4) * mapping.scaleY + mapping.offsetY;
      if (std::abs(y) <= farthest) {
        if (kind == Order::move) {
          drawn_ = 0;
        } else if (isDashed) {
          drawn_ += std::hypot(x - pen.x, y - pen.y);
        }
        return draw(kind, DevicePoint{x, y});
      }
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
