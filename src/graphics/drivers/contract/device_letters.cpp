/*
 * Splits a text into runs that the device can write in its own codes and single letters that are
 * drawn as strokes. writeOrDraw collects what codeOf returns until a letter has no code, passes
 * the run to write, gives the letter's strokes to draw and goes on. Places are computed from
 * letter indexes, so both kinds share one grid of equal cells.
 */
#include "graphics/drivers/contract/device_letters.h"

#include <cstddef>
#include <utility>

#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/small_letters.h"

namespace quandel {
namespace {

constexpr char none = 0;

// Control characters and codes 127 to 160 become blanks. Higher letters are looked up backwards,
// by asking which national position shows them in this language; none means that the letter must
// be drawn.
char codeOf(unsigned char letter, int language) {
  constexpr unsigned char firstAccented = 160, deleteCode = 127, blankThatStays = 160, hyphen = 173;
  if (letter < ' ' || letter == blankThatStays) return ' ';
  if (letter < deleteCode) return static_cast<char>(letter);
  if (letter < firstAccented) return ' ';
  if (letter == hyphen) return '-';
  for (const char position : nationalPositions) {
    if (nationalLetter(static_cast<unsigned char>(position), language) == letter) return position;
  }
  return none;
}

}  // namespace

void writeOrDraw(std::string_view text, int language, const TextPlace& place,
                 const std::function<void(const std::string&, DevicePoint, DevicePoint)>& write,
                 const std::function<void(Order, DevicePoint)>& draw) {
  const float letters = static_cast<float>(text.size());
  // x along the base line in widths of a letter's cell, y upwards in heights.
  const auto pointAt = [&](float x, float y) {
    const DevicePoint &start = place.start, &end = place.end, &top = place.top;
    // With 5 letters from x = 0 to 100 on a level base line, x = 2 gives 40. An empty text never
    // gets here, so letters is not 0.
    return DevicePoint{start.x + (end.x - start.x) * x / letters + (top.x - start.x) * y,
                       start.y + (end.y - start.y) * x / letters + (top.y - start.y) * y};
  };
  std::string codes;
  const auto writeCodes = [&](std::size_t end) {
    if (codes.empty()) return;
    // One code stands for one letter, so the run's first index is end less its size: a run of 2
    // that ends at 5 starts at 3.
    write(codes, pointAt(static_cast<float>(end - codes.size()), 0),
          pointAt(static_cast<float>(end), 0));
    codes.clear();
  };
  for (std::size_t i = 0; i < text.size(); ++i) {
    const unsigned char letter = static_cast<unsigned char>(text[i]);
    if (const char code = codeOf(letter, language); code != none) {
      codes += code;
      continue;
    }
    // The waiting run comes first, which keeps pieces in text order.
    writeCodes(i);
    const float cell = static_cast<float>(i);
    draw(Order::move, pointAt(cell, 0));
    for (const GlyphStroke& stroke : glyphStrokes(letter, 1)) {
      draw(stroke.draw ? Order::draw : Order::move,
           pointAt(cell + stroke.x / 4 * place.widthFactor, stroke.y / 6 * place.heightFactor));
    }
    draw(Order::move, pointAt(cell + 1, 0));
  }
  writeCodes(text.size());
}

}  // namespace quandel
