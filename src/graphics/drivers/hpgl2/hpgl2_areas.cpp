// Colours and filled areas of the HP-GL/2 driver.
#include <algorithm>
#include <array>
#include <cstddef>

#include "graphics/drivers/hpgl2/hpgl2_state.h"

namespace quandel::hpgl2 {
namespace {

// The values are the type numbers that putFill writes after FT. In area.fill, none also means that
// no area is open.
enum FillType { none = 0, solid = 1, shaded = 10, raster = 11 };

// The shades of a pen.
Hpgl2State::Fill shadeOf(int number) {
  // Seven levels for each pen: number 9 gives pen 9 / 7 + 1 = 2 and level 9 % 7 = 2, which is 15.
  // With greys the numbers end at 6, otherwise at 48, for pens 1 to 7.
  constexpr std::array levels = {2, 5, 15, 30, 40, 60, 90};
  constexpr int shades = levels.size();
  const int limit = H2STAT.hasGreys() ? shades : 7 * shades;
  // Returns before the wanted pen is touched, so an unknown shade changes nothing.
  if (number >= limit) return {};
  H2STAT.area.penBefore = H2STAT.wanted.pen;
  H2STAT.wanted.pen = number / shades + 1;
  return {shaded, levels[number % shades]};
}

// Types 3 to 10 become the raster fills 1 to 8, types from 128 on the shades. The types between, 2
// and those below 1 give an empty fill, and no area begins.
Hpgl2State::Fill fillOf(int type) {
  constexpr int firstPattern = 3, lastPattern = 10, firstShade = 128;
  if (type == 1) {
    const bool isGrey = H2STAT.hasGreys() && H2STAT.wanted.pen > 0;
    const int grey = H2STAT.greyOf[H2STAT.area.colour];
    return isGrey ? Hpgl2State::Fill{shaded, grey} : Hpgl2State::Fill{solid, 0};
  }
  if (type >= firstPattern && type <= lastPattern) return {raster, type - firstPattern + 1};
  return type >= firstShade ? shadeOf(type - firstShade) : Hpgl2State::Fill{};
}

// The polyline is ended even when the fill is the same and FT is left out.
void putFill(const Hpgl2State::Fill& fill) {
  endPolyline();
  if (fill == H2STAT.area.sent) return;
  H2STAT.area.sent = fill;
  H2PUTS("FT");
  H2INT(fill.type);
  if (fill.type == solid) return;
  H2PUTS(",");
  H2INT(fill.parameter);
}

void endArea() {
  Hpgl2State::Area& area = H2STAT.area;
  // Without a corner the plotter would fill the area before it once more.
  if (area.hasBegun) {
    // The semicolon already ends the coordinates, so the polyline is marked as closed before
    // endPolyline is called.
    H2PUTS(";PM2FP");
    H2STAT.polylineIsOpen = area.hasBegun = false;
  }
  endPolyline();
  area.fill = {};
  H2STAT.move = Hpgl2State::moved;
  H2STAT.absoluteNext = true;
  if (area.penBefore >= 0) H2STAT.wanted.pen = area.penBefore;
}

}  // namespace

void putColour(int index, ColourTriple colour) {
  const auto [red, green, blue] = colour;
  if (index < 0 || H2STAT.hasPens()) return;
  if (H2STAT.hasGreys()) {
    const std::size_t entry = static_cast<std::size_t>(index);
    if (entry < H2STAT.greyOf.size()) {
      // The weights add up to 100: white takes 100 from black, pure red 30.
      H2STAT.greyOf[entry] = black - (30 * red + 59 * green + 11 * blue) / 255;
    }
    return;
  }
  if (index > H2STAT.highestPen) return;
  endPolyline();
  H2PUTS("PC");
  H2INT(index);
  for (const int part : {red, green, blue}) {
    H2PUTS(",");
    H2INT(part);
  }
}

void H2RFIL() {
  constexpr int firstPattern = 3, lastPattern = 10, longest = 64;
  const int pattern = ORDBLK[3] % 256;
  // 256 added to the pattern number says that another order follows: 259 is pattern 3, to be
  // continued. Such an order leaves out the semicolon, and the next one adds its pens without a
  // new RF, number or size.
  const bool goesOn = ORDBLK[3] / 256 != 0;
  if (H2STAT.hasPens() || pattern < firstPattern || pattern > lastPattern) return;
  endPolyline();
  if (!H2STAT.patternIsOpen) {
    H2PUTS("RF");
    H2INT(pattern - firstPattern + 1);
    for (const std::size_t side : {4U, 5U}) {
      H2PUTS(",");
      H2INT(std::clamp(ORDBLK[side], 1, longest));
    }
  }
  for (const int pen : ORDBLK.from(6)) {
    H2PUTS(",");
    H2INT(pen >= 0 && pen <= H2STAT.highestPen ? pen : 1);
  }
  if (!goesOn) H2PUTS(";");
  H2STAT.patternIsOpen = goesOn;
}

void beginOrEndArea(int type) {
  Hpgl2State::Area& area = H2STAT.area;
  // While an area is open, a call ends it whatever the type is, and begins no other.
  if (area.fill.type != none) return endArea();
  if (H2STAT.hasPens()) return;
  // Must come before fillOf, because shadeOf stores the pen to return to here. A value of -1 tells
  // endArea to leave the pen alone.
  area.penBefore = -1;
  area.fill = fillOf(type);
  if (area.fill.type == none) return;
  H2SOLID();
  putFill(area.fill);
}

}  // namespace quandel::hpgl2
