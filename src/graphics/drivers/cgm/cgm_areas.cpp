// Filled areas of the CGM driver and their patterns: those that the kernel defines, and 24 shapes
// in the colours 0 to 7.
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

#include "graphics/drivers/cgm/cgm_state.h"

namespace quandel::cgm {

// ---- Patterns ----

namespace {

// Writes one pattern table, after CGPLIN has put out a waiting line. The cells go row by row,
// width times height of them.
void putPatternTable(int index, int width, int height, std::span<const int> cells) {
  constexpr int usualPrecision = 0, plainList = 0;
  CGPLIN();
  CGKEYW(5, 32);
  for (const int number : {index, width, height, usualPrecision}) CGINTW(number);
  if (CGMBUF.encoding == Encoding::character) CGINTW(plainList);
  putCells(cells);
  CGENDE();
}

constexpr int firstGenerated = 128, shapes = 12, colourPairs = 28;

// The rows of 8 x 8 cells, the highest bit at the left.
constexpr std::array<std::array<std::uint8_t, 8>, shapes> shapeRows = {{
    {0x88, 0x50, 0x22, 0x50, 0x88, 0x00, 0x22, 0x00},
    {0xF8, 0x88, 0x88, 0x88, 0xF8, 0x00, 0x02, 0x00},
    {0x10, 0x28, 0x44, 0x92, 0x44, 0x28, 0x10, 0x01},
    {0x8F, 0x50, 0x20, 0x50, 0x8F, 0x88, 0x88, 0x88},
    {0x08, 0x08, 0x3E, 0x22, 0xE3, 0x22, 0x3E, 0x08},
    {0x1C, 0x22, 0x41, 0x80, 0x80, 0x80, 0x41, 0x22},
    {0x18, 0x24, 0x42, 0x81, 0x18, 0x24, 0x42, 0x81},
    {0x88, 0x44, 0x22, 0x11, 0x11, 0x22, 0x44, 0x88},
    {0x1F, 0x11, 0x11, 0x11, 0xF1, 0x11, 0x11, 0x11},
    {0xFF, 0x80, 0x80, 0x80, 0xFF, 0x08, 0x08, 0x08},
    {0x88, 0x50, 0x20, 0x10, 0x08, 0x04, 0x02, 0x05},
    {0x11, 0x0A, 0x04, 0x08, 0x10, 0x20, 0x40, 0xA0},
}};

// Shapes from 12 on are those from 0 on with their colours exchanged.
void CGHATP(int SHAPE, int FOREGROUND, int BACKGROUND) {
  std::vector<int> cells;
  for (const std::uint8_t row : shapeRows[SHAPE % shapes]) {
    for (int bit = 7; bit >= 0; --bit) {
      const bool isSet = ((row >> bit) & 1) != 0;
      // For a shape from 12 on the comparison turns round: a set bit gets the background.
      cells.push_back(isSet == (SHAPE < shapes) ? FOREGROUND : BACKGROUND);
    }
  }
  putPatternTable(SHAPE + 9, 8, 8, cells);
}

void selectPattern(int index, int width, int height) {
  const MetafileState::Surface& surface = CGMSTA.surface;
  // Two vectors, the height (0, h) and the width (w, 0); 2 x 2 cells on a raster of 8 pixels to
  // the unit give 0 0.25 0.25 0.
  const FourReals size = {0, static_cast<float>(height) * surface.pixelHeight(),
                          static_cast<float>(width) * surface.pixelWidth(), 0};
  CGATTR(CGMSTA.sent.patternSize, size, 0);
  CGATTR(CGMSTA.sent.pattern, index);
}

// Numbers go through the shapes, and then through the pairs of the colours 0 to 7: each with all
// below it.
void selectGeneratedPattern(int number) {
  constexpr int allShapes = 2 * shapes;
  if (number >= allShapes * colourPairs) number = 0;
  const int shape = number % allShapes;
  int foreground = 1, background = number / allShapes;
  // Takes the pairs in groups of 1, 2, 3 and so on, one group for each foreground. Number 32 gives
  // shape 8 and background 1; since 1 >= 1 it becomes 0 under foreground 2. The highest, 671,
  // starts with 27 and ends at 6 under 7.
  for (; background >= foreground; ++foreground) background -= foreground;
  int& colours = CGMSTA.generatedPatterns[shape];
  // A shape has one table index whatever its colours, so another pair writes the table anew. The
  // foreground is at least 1, so an entry of 0 matches no pair.
  if (colours != foreground + 8 * background) CGHATP(shape, foreground, background);
  colours = foreground + 8 * background;
  selectPattern(shape + 9, 8, 8);
}

void putDefinedPattern(int type) {
  DefinedPattern& defined = CGMSTA.patterns[type];
  putPatternTable(type - 2, defined.width, defined.height, defined.cells);
  defined.sent = true;
}

bool selectDefinedPattern(int type) {
  if (static_cast<std::size_t>(type) >= CGMSTA.patterns.size()) return false;
  const DefinedPattern& defined = CGMSTA.patterns[type];
  if (defined.cells.empty()) return false;
  if (!defined.sent) putDefinedPattern(type);
  selectPattern(type - 2, defined.width, defined.height);
  return true;
}

// Makes the picture ready for a fill index from 3 on.
FillStyle selectFill(int index) {
  constexpr int hatches = 1;
  if (CGMSTA.area.method == hatches) {
    if (index < firstGenerated) return FillStyle::hollow;
    CGATTR(CGMSTA.sent.hatch, index - firstGenerated + 1);
    return FillStyle::hatch;
  }
  if (index < firstGenerated)
    return selectDefinedPattern(index) ? FillStyle::pattern : FillStyle::hollow;
  selectGeneratedPattern(index - firstGenerated);
  return FillStyle::pattern;
}

}  // namespace

// Takes a pattern definition that may be spread over several orders. The first sets type and size;
// the following ones add cells to the pattern noted in definedPattern, until one without the
// continuation mark sends the table and sets the note back to -1.
void CGPATD() {
  constexpr int mostCells = 1024;
  // The low byte is read with its sign: 200 becomes -56 and is turned away below.
  const int type = static_cast<std::int8_t>(ORDBLK[3] & 255);
  const bool goesOn = ORDBLK[3] / 256 != 0;
  if (CGMSTA.definedPattern < 0) {
    if (type < 0 || static_cast<std::size_t>(type) >= CGMSTA.patterns.size()) return;
    const int width = std::clamp(ORDBLK[4], 1, mostCells);
    // Keeps width * height within 1024: a width of 100 allows 10 rows. The quotient is at least 1,
    // as clamp needs.
    CGMSTA.patterns[type] = {width, std::clamp(ORDBLK[5], 1, mostCells / width), {}, false};
    CGMSTA.definedPattern = type;
  }
  DefinedPattern& defined = CGMSTA.patterns[CGMSTA.definedPattern];
  const auto size = static_cast<std::size_t>(defined.width * defined.height);
  for (const std::int32_t cell : ORDBLK.from(6)) {
    if (defined.cells.size() < size) defined.cells.push_back(heldColour(cell));
  }
  if (goesOn) return;
  // Surplus cells were passed over above; lacking ones become 0.
  defined.cells.resize(size);
  putDefinedPattern(CGMSTA.definedPattern);
  CGMSTA.definedPattern = -1;
}

// ---- Areas ----

void beginArea(int type) {
  constexpr int solidArea = 1, outline = 2;
  CGPLIN();
  FillStyle style = type == solidArea ? FillStyle::solid : FillStyle::hollow;
  if (type > outline) {
    style = selectFill(type < firstGenerated ? type : type + 128 * CGMSTA.area.highPart);
  }
  sendFillStyle(style);
  // A pattern has its colours in its cells.
  if (style != FillStyle::pattern) CGATTR(CGMSTA.sent.fillColour, CGMSTA.colour);
  CGMSTA.area.open = true;
}

void endArea() {
  MetafileState::Area& area = CGMSTA.area;
  area.open = false;
  // Also reached when no area is open, and then there are no corners.
  if (area.corners.empty()) return;
  CGKEYW(4, 7);
  putPoints(area.corners);
  CGENDE();
  area.corners.clear();
}

}  // namespace quandel::cgm
