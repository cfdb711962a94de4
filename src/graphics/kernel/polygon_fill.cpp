/*
 * Fills areas with hatches, patterns or pen strokes. The three fill routines first bring the
 * corners to window coordinates; if the device has the style, fillByDevice sends its definition
 * once and then the outlines. Otherwise nearTheSurface cuts the area down and the kernel draws it
 * line by line: crossings finds where a horizontal line meets the edges, and each pair of
 * crossings is a stretch to draw. Hatches turn the area so that their lines become horizontal,
 * patterns work on raster rows.
 */
#include "graphics/kernel/polygon_fill.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <limits>
#include <numbers>
#include <string_view>
#include <vector>

#include "graphics/kernel/devices.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/primitives.h"
#include "graphics/kernel/transformations.h"

namespace quandel {
namespace {

struct FillStyle {
  double hatchAngle;       // in degrees
  int columns;             // of the pattern, and rows
  std::string_view cells;  // row by row, 1 set
};
// Of the fill indexes 3 to 10; higher ones repeat them.
constexpr std::array<FillStyle, 8> fillStyles = {{
    {135, 2,
     "01"
     "10"},
    {90, 2,
     "01"
     "01"},
    {45, 2,
     "00"
     "00"},
    {0, 4,
     "1000"
     "0101"
     "0010"
     "0000"},
    {157.5, 4,
     "1000"
     "0100"
     "0010"
     "0100"},
    {112.5, 4,
     "0010"
     "0010"
     "1111"
     "0010"},
    {67.5, 4,
     "1000"
     "0000"
     "0010"
     "0000"},
    {22.5, 4,
     "0000"
     "0100"
     "1110"
     "0100"},
}};
constexpr int firstStyle = 3;

// Modes below 3 count as 3 and those above 10 start again: 12 gives 3 + 9 % 8 = 4. The result is
// always 3 to 10, which styleNumber and the tables of eight rely on.
int fillIndex(int mode) { return firstStyle + std::max(mode - firstStyle, 0) % 8; }
std::size_t styleNumber(int index) { return static_cast<std::size_t>(index - firstStyle); }
const FillStyle& styleOf(int index) { return fillStyles[styleNumber(index)]; }
double radians(double degrees) { return degrees * std::numbers::pi / 180; }

using Outlines = std::vector<Outline>;

template <class Change>
void changeCorners(Outlines& area, const Change& change) {
  for (Outline& outline : area) std::ranges::transform(outline, outline.begin(), change);
}

void bringToWindowCoordinates(Outlines& area) {
  if (!KRNSTA.view.matrixActive) return;
  changeCorners(area, [](const HomogeneousPoint& corner) {
    return dividedByW(VECMAT(corner, KRNSTA.view.matrix));
  });
}

// Corners may lie far off when nothing is clipped: what no device can show needs no lines.
Outlines nearTheSurface(const Outlines& area) {
  const ViewState& view = KRNSTA.view;
  std::array<float, 6> bounds = view.bounds;
  for (std::size_t axis = 0; axis < 2; ++axis) {
    const float size = view.viewport[2 * axis], lower = view.viewport[2 * axis + 1] - size / 2;
    const float extent = view.window[2 * axis];
    // Finds the window coordinates of the places -1 and 2 on the surface. With a viewport of size
    // 1 around 0.5, lower is 0 and the bounds lie one window width to either side of the window.
    // Both lines read view.bounds, since the copy is already changed by the first.
    bounds[2 * axis] = view.bounds[2 * axis] + (-1 - lower) * extent / size;
    bounds[2 * axis + 1] = view.bounds[2 * axis] + (2 - lower) * extent / size;
  }
  const bool finite = std::ranges::all_of(area, [](const Outline& outline) {
    return std::ranges::all_of(outline, [](const HomogeneousPoint& corner) {
      return std::isfinite(corner.x) && std::isfinite(corner.y);
    });
  });
  // One corner that is not finite drops the whole area. Four planes leave z uncut. Outlines that
  // come back have corners, which crossings and heights need, as they look at the last or lowest
  // one untested.
  return finite ? clippedAtPlanes(area, bounds, 4) : Outlines{};
}

// ---- By the device ----

void sendHatch(int index) {
  // The angle goes out in hundredths of a radian, cut to a whole number: 45 degrees become 78.
  ORDGEN(Order::hatchPattern,
         std::array<std::int32_t, 2>{
             index, static_cast<std::int32_t>(100 * radians(styleOf(index).hatchAngle))});
}

void sendPattern(int index) {
  const FillStyle& style = styleOf(index);
  // Patterns are square, so columns stands for the rows too. Index 3 gives 3, 2, 2, 0, 1, 1, 0.
  std::vector<std::int32_t> words = {index, style.columns, style.columns};
  for (const char cell : style.cells) words.push_back(cell - '0');
  ORDGEN(Order::fillPattern, words);
}

// A definition goes to each device once.
template <class Send>
void fillByDevice(const Outlines& area, int index, std::array<bool, 8>& sent, const Send& send) {
  // A reference into the device's slot, so the mark lasts beyond this call. The definition goes
  // out before the area is opened.
  bool& isSent = sent[styleNumber(index)];
  if (!isSent) send(index);
  isSent = true;
  ORDATR(Order::area, index);
  sendOutlines(area);
  ORDATR(Order::area, 0);
}

// ---- By the kernel, line by line ----

struct Crossing {
  double x, z;
};

// Where a horizontal line enters and leaves the area, from left to right.
std::vector<Crossing> crossings(const Outlines& area, double y) {
  std::vector<Crossing> found;
  for (const Outline& outline : area) {
    const HomogeneousPoint* from = &outline.back();
    for (const HomogeneousPoint& to : outline) {
      // A corner on the line counts as above it. So a line through a corner between a rising and a
      // falling edge finds both or neither, level edges never count and never divide by zero, and
      // each closed outline gives an even number of crossings.
      if ((from->y >= y) != (to.y >= y)) {
        const double t = (y - from->y) / (static_cast<double>(to.y) - from->y);
        found.push_back({from->x + t * (static_cast<double>(to.x) - from->x),
                         from->z + t * (static_cast<double>(to.z) - from->z)});
      }
      from = &to;
    }
  }
  // Sorted over all outlines together, so that pairs leave out holes: a square from 0 to 10 with a
  // hole from 4 to 6 gives 0, 4, 6, 10, drawn as 0 to 4 and 6 to 10.
  std::ranges::sort(found, {}, &Crossing::x);
  return found;
}

struct HeightRange {
  double lowest, highest;
};
HeightRange heights(const Outlines& area) {
  HeightRange all{std::numeric_limits<double>::infinity(),
                  -std::numeric_limits<double>::infinity()};
  for (const Outline& outline : area) {
    const auto [lowest, highest] = std::ranges::minmax(outline, {}, &HomogeneousPoint::y);
    all = {std::min<double>(all.lowest, lowest.y), std::max<double>(all.highest, highest.y)};
  }
  return all;
}

// Hatch lines run through the origin, usually 1/100 of the window's width apart. Where the axes
// have different scales, as in a diagram, angles and distances are those on the device.
constexpr double usualDistance = 0.01;
void drawHatch(Outlines area, double angle, double distanceOfWidth = usualDistance) {
  const ExtentsAndCentres &window = KRNSTA.view.window, &viewport = KRNSTA.view.viewport;
  // How much longer a unit of y is on the device than one of x: a window 10 by 5 in a square
  // viewport gives 2.
  const double yScale =
      static_cast<double>(viewport[2]) * window[0] / (static_cast<double>(viewport[0]) * window[2]);
  const double sine = std::sin(angle), cosine = std::cos(angle);
  // Turns the area back by the angle, so that hatch lines are horizontal for crossings; send turns
  // the ends forward again and takes out yScale.
  changeCorners(area, [&](const HomogeneousPoint& corner) {
    const double y = corner.y * yScale;
    return HomogeneousPoint{static_cast<float>(corner.x * cosine + y * sine),
                            static_cast<float>(y * cosine - corner.x * sine), corner.z, 1};
  });
  const auto send = [&](Order order, const Crossing& end, double y) {
    sendPosition(order, {static_cast<float>(end.x * cosine - y * sine),
                         static_cast<float>((end.x * sine + y * cosine) / yScale),
                         static_cast<float>(end.z)});
  };
  constexpr int mostLines = 10000;
  const HeightRange range = heights(area);
  const double height = range.highest - range.lowest;
  if (!std::isfinite(height)) return;
  // Lines move further apart rather than exceed mostLines on a very high area.
  const double distance = std::max(distanceOfWidth * window[0], height / mostLines);
  const double first = std::floor(range.highest / distance);
  // Every other line runs backwards, so the pen starts near where it stopped.
  bool leftToRight = true;
  for (int line = 0; line <= mostLines && (first - line) * distance >= range.lowest; ++line) {
    const double y = (first - line) * distance;
    std::vector<Crossing> ends = crossings(area, y);
    if (!leftToRight) std::ranges::reverse(ends);
    for (std::size_t i = 0; i + 1 < ends.size(); i += 2) {
      send(Order::move, ends[i], y);
      send(Order::draw, ends[i + 1], y);
    }
    leftToRight = !leftToRight;
  }
}

int remainder(int value, int divisor) { return (value % divisor + divisor) % divisor; }

// A row of pixels of the pattern.
void PIXROW(double xa, double y, double xb, const FillStyle& style) {
  constexpr int pixelsOfOrder = 117;
  const int row = static_cast<int>(std::floor(y + 0.5));
  int x = static_cast<int>(std::floor(xa + 0.5));
  // One less than xb rounded, so spans that touch share no pixel: 2 to 5 covers pixels 2 to 4, and
  // 5 to 8 begins with 5.
  const int last = static_cast<int>(std::floor(xb - 0.5));
  // A span narrower than a pixel still shows.
  const int end = last == x - 1 ? x : last;
  // Rows count upwards but cells are written from the top: with four columns, row 0 takes the last
  // row of cells and row 3 the first.
  const int cellRow = style.columns - 1 - remainder(row, style.columns);
  while (x <= end) {
    // Each order repeats its starting place; 300 pixels go as 117, 117 and 66.
    std::vector<std::int32_t> words = {x, row};
    for (int i = 0; i < pixelsOfOrder && x <= end; ++i, ++x) {
      const int cell = cellRow * style.columns + remainder(x, style.columns);
      words.push_back(style.cells[cell] - '0');
    }
    ORDGEN(Order::pixelRow, words);
  }
}

void drawRaster(const Outlines& area, int index, bool spans) {
  const HeightRange range = heights(area);
  // PATFIL has made the heights whole numbers. An area from 3 to 7 fills rows 7 down to 4, as no
  // edge crosses at its lowest corner.
  for (double y = range.highest; y >= range.lowest - 0.1; --y) {
    const std::vector<Crossing> ends = crossings(area, y);
    for (std::size_t i = 0; i + 1 < ends.size(); i += 2) {
      if (spans) {
        ORDGEN(Order::span,
               std::array{static_cast<std::int32_t>(ends[i].x),
                          static_cast<std::int32_t>(ends[i + 1].x), static_cast<std::int32_t>(y)});
      } else {
        PIXROW(ends[i].x, y, ends[i + 1].x, styleOf(index));
      }
    }
  }
}

}  // namespace

void sendOutlines(const std::vector<Outline>& outlines) {
  // Devices that know no pieces pass over moves in an area: for them the line from piece to piece
  // runs there and back, and encloses nothing.
  const auto jumpTo = [](const HomogeneousPoint& corner) {
    sendPosition(Order::move, corner);
    sendPosition(Order::draw, corner);
  };
  for (std::size_t i = 0; i < outlines.size(); ++i) {
    const Outline& outline = outlines[i];
    i == 0 ? sendPosition(Order::move, outline.front()) : jumpTo(outline.front());
    for (std::size_t k = 1; k < outline.size(); ++k) sendPosition(Order::draw, outline[k]);
    // Ends each outline at its first corner, so the line to the next piece joins first corners.
    sendPosition(Order::draw, outline.front());
  }
  // Retraces those lines: after pieces A, B, C it goes to B, then to A. A single outline needs
  // none.
  for (std::size_t i = outlines.size(); i-- > 1;) jumpTo(outlines[i - 1].front());
}

void HATFIL(std::vector<Outline> AREA, int INDEX) {
  DeviceSlot& slot = KRNSTA.device.current();
  const int index = fillIndex(INDEX);
  bringToWindowCoordinates(AREA);
  if (slot.does(hatches) && index <= slot.hatchLimit) {
    return fillByDevice(AREA, index, slot.hatchSent, sendHatch);
  }
  const Outlines area = nearTheSurface(AREA);
  if (area.empty()) return;
  sendLineMode(1);
  drawHatch(area, radians(styleOf(index).hatchAngle));
}

void PENFIL(std::vector<Outline> AREA) {
  constexpr float penWidth = 0.0003F;  // in metres
  bringToWindowCoordinates(AREA);
  const Outlines area = nearTheSurface(AREA);
  if (area.empty()) return;
  const float width = deviceSurface().unitSize * KRNSTA.view.viewport[0];
  sendLineMode(1);
  // The distance is wanted as a part of the window's width: 0.3 metres on the device gives 0.001.
  drawHatch(area, 0, penWidth / width);
}

void PATFIL(std::vector<Outline> AREA, int INDEX) {
  DeviceSlot& slot = KRNSTA.device.current();
  const int index = fillIndex(INDEX);
  bringToWindowCoordinates(AREA);
  const bool withinLimit = index <= slot.patternLimit;
  if (slot.does(fillsPatterns) && withinLimit) {
    return fillByDevice(AREA, index, slot.patternSent, sendPattern);
  }
  // Cut before going to the raster, which bounds the number of rows and the size of pixel numbers.
  Outlines area = nearTheSurface(AREA);
  if (area.empty()) return;
  changeCorners(area, [toRaster = DEVMAT()](HomogeneousPoint corner) {
    corner = VECMAT(corner, toRaster);
    corner.y = std::floor(corner.y);
    return corner;
  });
  const bool spans = slot.does(drawsSpans) && withinLimit;
  if (!spans) ORDATR(Order::pixelArea, 1);
  drawRaster(area, index, spans);
  if (!spans) ORDATR(Order::pixelArea, 0);
}

}  // namespace quandel
