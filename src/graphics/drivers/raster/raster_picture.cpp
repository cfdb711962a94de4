/*
 * Draws lines, areas, rows of pixels and texts on a canvas that someone else owns, and does
 * nothing where there is none. Callers give points that count upwards from the lower left corner
 * within the margins; each is turned into a canvas position, which counts downwards, just before
 * it is drawn. Colours are given as indexes and looked up at the same moment, so a change of the
 * table affects only what is drawn later. Widths and dots are multiples of the pen unit, which
 * lets fine printers show them.
 */
#include "graphics/drivers/raster/raster_picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "graphics/drivers/contract/start_colours.h"

namespace quandel {

namespace {

Colour colourFrom(const ColourTriple& triple) {
  // Held to the range first, since the cast alone would wrap: 300 becomes 255 and not 44.
  const auto part = [](int value) { return static_cast<std::uint8_t>(std::clamp(value, 0, 255)); };
  return {part(triple.red), part(triple.green), part(triple.blue)};
}

Lettering letteringOf(const RasterText& how) {
  static constexpr Face faces[] = {Face::Courier, Face::Arial, Face::Times, Face::Times};
  // The two low bits choose the face, and bits 4 and 8 are flags, the latter also set for slanted
  // text. Font 13 is 8 + 4 + 1, thus Arial with both. The size is twice the letter height and at
  // least 1.
  return {faces[how.font & 3], std::max(2 * how.height, 1), (how.font & 4) != 0,
          (how.font & 8) != 0 || how.isSlanted};
}

}  // namespace

void RasterPicture::useStartColours(bool darkBackground) {
  std::ranges::fill(colours, Colour{});
  for (std::size_t i = 0; i < startColours.size(); ++i) colours[i] = colourFrom(startColours[i]);
  // Exchanges background and usual drawing colour, while the other start colours stay in place.
  if (darkBackground) std::swap(colours[0], colours[1]);
}

void RasterPicture::setColours(int first, std::span<const ColourTriple> triples) {
  for (std::size_t i = 0; i < triples.size(); ++i) {
    // Wide enough that a high first index cannot overflow; entries outside the table are skipped.
    const long long index = first + static_cast<long long>(i);
    if (index >= 0 && index < std::ssize(colours)) colours[index] = colourFrom(triples[i]);
  }
}

Colour RasterPicture::colourOf(int index) const {
  static constexpr Colour fixed[] = {{0, 0, 0}, {255, 255, 255}, {192, 192, 192}};
  // Negative indexes bypass the table: -1 is black, -2 white, and -3 and everything below it grey.
  if (index < 0) return fixed[std::min(-index, 3) - 1];
  return index < std::ssize(colours) ? colours[index] : Colour{};
}

Point RasterPicture::onCanvas(Point point) const {
  constexpr int farthest = 1000000;  // beyond it is out of sight, and numbers stay small
  const int x = std::clamp(point.x, -farthest, farthest);
  const int y = std::clamp(point.y, -farthest, farthest);
  // Needs a canvas, which the callers check. On a height of 9 without margin, y 5 becomes row 3.
  return {x + left, canvas->height() - 1 - bottom - y};
}

namespace {

// The values are the kernel's line type numbers, so the order must stay. Types not named in
// styleOf() are drawn solid.
enum LineType { nothing, solid, dot, dots, dashes, dashDot };

LineStyle styleOf(const RasterPen& pen) {
  return pen.lineType == dots      ? LineStyle::Dotted
         : pen.lineType == dashes  ? LineStyle::Dashed
         : pen.lineType == dashDot ? LineStyle::DashDot
                                   : LineStyle::Solid;
}

}  // namespace

int RasterPicture::dashPeriod(const RasterPen& pen) const {
  const std::span<const int> lengths = dashesOf(styleOf(pen));
  // The width is reckoned as in polyline(), so that the period agrees with the dashes that are
  // drawn.
  return std::accumulate(lengths.begin(), lengths.end(), 0) * std::max(pen.width, 1) * penUnit;
}

void RasterPicture::polyline(std::vector<Point> points, const RasterPen& pen) const {
  if (!canvas || points.empty() || pen.lineType == nothing) return;
  // This type marks only the end of the line.
  if (pen.lineType == dot) points = {points.back()};
  for (Point& point : points) point = onCanvas(point);
  canvas->line(points, {colourOf(override >= 0 ? override : pen.colour),
                        std::max(pen.width, 1) * penUnit, styleOf(pen)});
}

void RasterPicture::area(std::vector<std::vector<Point>> outlines, int colour, bool isSolid) const {
  if (!canvas) return;
  // A move without a stroke behind it leaves an empty outline.
  std::erase_if(outlines, [](const std::vector<Point>& outline) { return outline.size() < 2; });
  for (std::vector<Point>& outline : outlines) {
    for (Point& corner : outline) corner = onCanvas(corner);
  }
  const Colour inside = colourOf(override >= 0 ? override : colour);
  // Equal colours make the area solid; a pattern has the background between its marks.
  canvas->area(outlines, inside, isSolid ? inside : colourOf(0));
}

void RasterPicture::pixelRow(Point first, std::span<const std::int32_t> indexes) const {
  if (!canvas) return;
  if (penUnit > 1) {
    const auto place = [&](long long dots) {
      constexpr long long farthest = 1000000;  // beyond it is out of sight
      // Multiplied in the wide type and then held, so that far dots cannot overflow an int.
      return static_cast<int>(std::clamp(dots * penUnit, -farthest, farthest));
    };
    // Equal neighbours become one box: the indexes 2, 3, 3 give one box a dot wide and one two
    // dots wide.
    for (std::size_t from = 0, to = 0; from < indexes.size(); from = to) {
      while (to < indexes.size() && indexes[to] == indexes[from]) ++to;
      const int dots = static_cast<int>(to - from);
      // A box is filled downwards from its upper left corner, so y is that of the dot's highest
      // pixel row.
      const Point corner =
          onCanvas({place(first.x + static_cast<long long>(from)), place(first.y) + penUnit - 1});
      canvas->fill({corner.x, corner.y, dots * penUnit, penUnit}, colourOf(indexes[from]));
    }
    return;
  }
  std::vector<Colour> row;
  for (const std::int32_t index : indexes) row.push_back(colourOf(index));
  canvas->pixels(onCanvas(first), row);
}

int RasterPicture::widthOf(const std::string& text, const RasterText& how) const {
  return canvas ? canvas->measure(text, letteringOf(how)).width : 0;
}

void RasterPicture::text(const std::string& text, const RasterText& how) const {
  if (!canvas) return;
  const double angle = how.degrees * std::numbers::pi / 180;
  const double shift = widthOf(text, how) * static_cast<double>(how.alignment);
  // Goes back along the baseline while y still counts upwards: a width of 100, aligned by 0.5 at
  // 90 degrees, starts 50 lower.
  const Point start{how.at.x - static_cast<int>(std::lround(shift * std::cos(angle))),
                    how.at.y - static_cast<int>(std::lround(shift * std::sin(angle)))};
  canvas->text(onCanvas(start), text, letteringOf(how),
               colourOf(override >= 0 ? override : how.colour), how.degrees);
}

}  // namespace quandel
