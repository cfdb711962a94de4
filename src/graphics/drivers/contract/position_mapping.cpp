/*
 * Reads viewport and window from the order in ORDBLK and makes one scale and offset for each axis
 * from them. A new rectangle only clears valid; compute must run before the mapping fits it again.
 */
#include "graphics/drivers/contract/position_mapping.h"

#include <algorithm>
#include <cmath>

namespace quandel {
namespace {

bool takeRectangle(PositionMapping::Rectangle& rectangle) {
  const PositionMapping::Rectangle given = {ORDBLK.real(3), ORDBLK.real(4), ORDBLK.real(5),
                                            ORDBLK.real(6)};
  // compute divides by the window's sides, so a 0 must not get in.
  const bool usable = std::isfinite(given.width) && std::isfinite(given.centreX) &&
                      std::isfinite(given.height) && std::isfinite(given.centreY) &&
                      given.width != 0 && given.height != 0;
  if (usable) rectangle = given;
  return usable;
}

}  // namespace

void PositionMapping::takeViewport() {
  if (takeRectangle(viewport)) valid = false;
}

void PositionMapping::takeWindow() {
  if (takeRectangle(window)) valid = false;
}

void PositionMapping::compute(float sideX, float sideY, float originX, float originY) {
  scaleX = viewport.width / window.width * sideX;
  scaleY = viewport.height / window.height * sideY;
  // Puts the window's centre on the viewport's. With a scale of 100, window centre 8 and viewport
  // centre 0.5 of 1000 the offset is 500 - 800 = -300, so 8 lands on 500.
  offsetX = originX + viewport.centreX * sideX - window.centreX * scaleX;
  offsetY = originY + viewport.centreY * sideY - window.centreY * scaleY;
  valid = true;
}

DevicePoint heldToSixDigits(DevicePoint point) {
  const auto held = [](float value) {
    // clamp would hand a NaN back unchanged, so it is caught first.
    return std::isnan(value) ? 0 : std::clamp(value, -reachOfSixDigits, reachOfSixDigits);
  };
  return {held(point.x), held(point.y)};
}

}  // namespace quandel
