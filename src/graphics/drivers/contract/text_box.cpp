/*
 * Measures the box of a text from its start, end and top corner: cell and letter size, slant and
 * angle. Slant and angle are worked out only for letters that are large enough to see, so callers
 * look at visible first.
 */
#include "graphics/drivers/contract/text_box.h"

#include <cmath>

namespace quandel {

float degreesOf(float dx, float dy) {
  float angle = std::atan2(dy, dx) * 57.29578F;
  if (angle < 0) angle += 360;
  // 359.997 would be written as 360.00, so it becomes 0.
  return angle > 359.995F ? 0 : angle;
}

TextBox textBoxOf(DevicePoint start, DevicePoint end, DevicePoint topCorner, std::size_t characters,
                  float widthFactor, float heightFactor) {
  TextBox box;
  box.baseline = {end.x - start.x, end.y - start.y};
  const auto [dx, dy] = box.baseline;
  const float upX = topCorner.x - start.x, upY = topCorner.y - start.y;
  const float area = dx * upY - dy * upX;
  box.length = std::hypot(dx, dy);
  // Written this way round, the test also turns away a length that is NaN.
  if (characters == 0 || !(box.length > 0)) return box;
  box.cell = box.length / static_cast<float>(characters);
  box.letterWidth = widthFactor * box.cell;
  // The sign is kept: a top corner on the other side of the base line gives a negative height and
  // so no visible letters.
  box.letterHeight = area / box.length * heightFactor;
  box.visible = box.letterWidth >= 1 && box.letterHeight >= 1;
  if (!box.visible) return box;
  // The area is not 0 here, or the height would have failed the test above.
  box.slant = (dx * upX + dy * upY) / area;
  box.angle = degreesOf(dx, dy);
  return box;
}

}  // namespace quandel
