// device_letters.h: texts on devices that have the 7-bit codes of one language alone. Letters that
// these lack are drawn as strokes, so that no sign vanishes.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "graphics/drivers/contract/orders.h"
#include "graphics/drivers/contract/position_mapping.h"

namespace quandel {

// The text goes from start to end, and top is the upper corner of its first letter's cell. The
// factors tell which part of its cell a letter takes.
struct TextPlace {
  DevicePoint start, end, top;
  float widthFactor = 0, heightFactor = 0;
};

// Gives the text piece by piece: to `write` what the device has, in its codes, with the places
// where it begins and ends; the others to `draw`, as moves and lines, which end with a move behind
// the letter. No control character gets through: one of them may end a text. Letters of a plotter
// may be wider or narrower than their cells: it goes on from where its letters really end.
void writeOrDraw(std::string_view text, int language, const TextPlace& place,
                 const std::function<void(const std::string&, DevicePoint, DevicePoint)>& write,
                 const std::function<void(Order, DevicePoint)>& draw);

}  // namespace quandel
