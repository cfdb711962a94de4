// Filled areas of the PostScript driver: solid, with one of the 24 predefined patterns (with two
// colours each: 672), or with one of the five patterns that the kernel defines.
//
// A pattern is drawn in columns of small images, cut off at the area's edge.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

constexpr int solid = 1, firstUserPattern = 3, lastUserPattern = 7, firstPredefined = 128;
constexpr int bitPatterns = 24, colourPairs = 28;
constexpr std::size_t mostCorners = 100;

int predefinedNumber(int type) { return type - firstPredefined + 128 * PSSTATE.area.highPart; }

// What the order's type stands for; 0 for none: the corners are then drawn as a line.
int usableType(int type) {
  const int patterns = PSSTATE.colour ? bitPatterns * colourPairs : bitPatterns;
  if (type == solid) return type;
  if (type >= firstUserPattern && type <= lastUserPattern) {
    return userPattern(type).cells.empty() ? 0 : type;
  }
  if (type < firstPredefined) return 0;
  const int number = predefinedNumber(type);
  return number >= 0 && number < patterns ? firstPredefined + number : 0;
}

struct Columns {
  float left, edge;  // of the first cell; where the images begin, below or above
  int count, rows;
};

// What lies far off the page needs no pattern.
Columns columnsOver(PointExtremes area, float cellWidth, float cellHeight, bool downwards) {
  const float longer = std::max(PSSTATE.surface.width, PSSTATE.surface.height);
  const float lowest = -PSSTATE.side, highest = (1 + longer) * PSSTATE.side;
  for (float* const edge : {&area.lowX, &area.highX, &area.lowY, &area.highY}) {
    *edge = std::clamp(*edge, lowest, highest);
  }
  const auto cells = [](float length, float cell) { return std::floor(length / cell); };
  const float left = cellWidth * cells(area.lowX, cellWidth);
  const float edge = downwards ? cellHeight * cells(area.highY + cellHeight, cellHeight)
                               : cellHeight * cells(area.lowY, cellHeight);
  const float height = downwards ? edge - area.lowY : area.highY + 1 - edge;
  return {left, edge, wholePart((area.highX + 1 - left) / cellWidth) + 1,
          wholePart(height / PSSTATE.pixel) + 1};
}

void putColumns(const Columns& columns) {
  PSPUTI(columns.count);
  PSPUTR(columns.left, 1);
  PSPUTR(columns.edge, 1);
}

// The pairs of the colours white, black, red, green, blue, cyan, magenta, yellow, as bits for red,
// green and blue: each colour with all before it.
struct ColourPair {
  int first, second;
};
ColourPair colourPair(int number) {
  constexpr std::array<int, 8> primaries = {7, 0, 4, 2, 1, 3, 5, 6};
  int second = 1;
  for (; number >= second; ++second) number -= second;
  return {primaries[number], primaries[second]};
}

// The pattern of one of the primary colours.
int planePattern(int pattern, bool inFirst, bool inSecond) {
  constexpr int allZero = 24, allOne = 25, inverses = 12;
  if (inFirst && inSecond) return allOne;
  if (!inFirst && !inSecond) return allZero;
  if (inFirst) return pattern;
  return pattern < inverses ? pattern + inverses : pattern - inverses;
}

// Writes the area that was collected.
void PSAFIL() {
  const PostScriptState::Area area = PSSTATE.area;
  PSPOLY(area.type == solid);
  if (area.type == solid) return;
  PSPUTS("ClP ");
  const float pixel = PSSTATE.pixel;
  if (area.type <= lastUserPattern) {
    const UserPattern& pattern = userPattern(area.type);
    const Columns columns = columnsOver(area.extremes, static_cast<float>(pattern.width) * pixel,
                                        static_cast<float>(pattern.height) * pixel, true);
    putColumns(columns);
    PSPUTI(area.type - firstUserPattern);
    PSPUTI(pattern.width);
    PSPUTI(columns.rows);
    return PSPUTS("Fudf^");
  }
  const Columns columns = columnsOver(area.extremes, 8 * pixel, 8 * pixel, false);
  putColumns(columns);
  const int number = area.type - firstPredefined, pattern = number % bitPatterns;
  if (PSSTATE.colour) {
    const auto [first, second] = colourPair(number / bitPatterns);
    for (const int primary : {4, 2, 1}) {
      PSPUTI(planePattern(pattern, (first & primary) != 0, (second & primary) != 0));
    }
  } else {
    PSPUTI(pattern);
  }
  PSPUTI(columns.rows);
  PSPUTS("Fpdf^");
}

}  // namespace

void beginOrEndArea(int type) {
  if (PSSTATE.area.type != 0) return endArea();
  const int usable = usableType(type);
  if (usable == 0) return;
  PSENDP();
  sendUserPattern(usable);
  PSSTATE.area.type = usable;
  const float nowhere = 10 * PSSTATE.side;
  PSSTATE.area.extremes = {nowhere, 0, nowhere, 0};
  PSSTATE.path = {};
  PSSTATE.path.kind = PostScriptState::Path::freshArea;
}

void endArea() {
  PostScriptState::Path& path = PSSTATE.path;
  if (path.kind == PostScriptState::Path::areaAfterMove && path.points.size() == 1)
    path.points.clear();
  const bool isSplit = path.kind != PostScriptState::Path::freshArea;
  if (isSplit || path.points.size() > 2) PSAFIL();
  PSSTATE.area.type = 0;
  PSSTATE.path = {};
  PSSTATE.position = PostScriptState::moved;
}

void beginPiece() {
  PostScriptState::Path& path = PSSTATE.path;
  if (path.points.size() > 1) PSPOLY(false);
  path.points.clear();  // one corner alone encloses nothing
  if (path.written > 0) path.kind = PostScriptState::Path::areaAfterMove;
}

void addCorner(DevicePoint point) {
  std::vector<TenthsPoint>& points = PSSTATE.path.points;
  if (points.size() >= mostCorners) {
    const TenthsPoint last = points.back();
    PSPOLY(false);
    PSSTATE.path.kind = PostScriptState::Path::onwardArea;
    points.push_back(last);
  }
  points.push_back(inTenths(point));
  PSSTATE.area.extremes.take(point);
  PSSTATE.box.take(point);
}

}  // namespace quandel::postscript
