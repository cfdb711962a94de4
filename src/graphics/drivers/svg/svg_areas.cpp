// Filled areas of the SVG driver, in one colour, with a pattern or a gradient, and its colours.
//
// A pattern or gradient is defined once in a document, before the first area that has it.
#include <algorithm>
#include <array>
#include <cstddef>
#include <string_view>

#include "graphics/drivers/svg/svg_state.h"

namespace quandel::svg {
namespace {

// Writes filled areas as SVG path elements and changes the colours that elements are written in.
// An area order opens the element with its fill; the corners that follow gather in SVGSTA.path and
// go out piece by piece, until another area order or the end of the picture closes it. The number
// of the area alone tells its fill: 1 is the current colour, 128 to 1023 are patterns, 1024 and
// above gradients. Colours are looked up only when an element is written, so a change first writes
// out what waits.
constexpr int solid = 1, firstPattern = 128, firstGradient = 1024;
constexpr std::size_t mostCorners = 100;

struct HatchPattern {
  std::string_view outline;  // in a cell of 8 by 8
  bool filled = false;       // else drawn with lines
};
constexpr std::array<HatchPattern, 12> hatchPatterns = {{
    {"M1 1l5 5M1 6l5 -5"},
    {"M0 4h8m-4 -4v8"},
    {"M0 0l8 8m-8 0l8 -8"},
    {"M1 1h5v5h-5z", true},
    {"M1 4l3 3l3 -3l-3 -3z", true},
    {"M0 8h8l-4 -8z", true},
    {"M0 0 v8l8 -4z", true},
    {"M-1 1l5 5l5 -5"},
    {"M1 -1l5 5l-5 5"},
    {"M0 4h2v2h4v-4h-4v2m4 0h2m-4 2v2m0 -6v-2"},
    {"M0 2h2v-2M0 5h2v3M5 0v2h3M5 8v-3h3M2 2l3 3M2 5l3 -3"},
    {"M1 4l3 3v2v-2l3 -3h2h-2l-3 -3v-2v2l-3 3h-2"},
}};

// The pairs (1, 0), (2, 0), (2, 1), (3, 0) ...: each colour with all before it.
struct ColourPair {
  int foreground, background;
};
// Takes off the pairs of each foreground, as many as its own number, until the rest is a
// background below it. 4 loses 1 and then 2, and the 1 that remains gives (3, 1).
ColourPair pairOf(int number) {
  int foreground = 1;
  for (; number >= foreground; ++foreground) number -= foreground;
  return {foreground, number};
}

void putNumbered(std::string_view before, int index) {
  SVLITR(before);
  SVINTG(index);
}

void definePattern(int index) {
  // The remainder by 12 picks the outline and the quotient the colours. 130 gives 2, the crossed
  // diagonals, with pair 0, colour 1 on 0; the highest pattern, 1023, has pair 74, which is (12,
  // 8).
  const int number = index - firstPattern;
  const int size = rounded({SVGSTA.patternSize, 0}).x;
  const HatchPattern& pattern = hatchPatterns[static_cast<std::size_t>(number) % 12];
  const auto [foreground, background] = pairOf(number / 12);
  putNumbered("<defs><pattern id=\"p", index);
  SVLITR("\" patternUnits=\"userSpaceOnUse\" stroke-width=\"1\"^");
  putNumbered("x=\"0\" y=\"0\" width=\"", size);
  putNumbered("\" height=\"", size);
  SVLITR("\" viewBox=\"0 0 8 8\" >^<path fill=");
  SVCOLR(background);
  // The viewBox stretches the cell of 8 by 8 to the size above. This first path covers the whole
  // cell, so that the background colour shows between the lines.
  SVLITR(" d=\"M0 0h8v8h-8z\" />^<path fill=");
  if (!pattern.filled) SVLITR("\"none\" stroke=");
  SVCOLR(foreground);
  SVLITR(" d=\"");
  SVLITR(pattern.outline);
  SVLITR("\" />^</pattern></defs>^");
}

struct Gradient {
  int foreground, background;
  bool threeStops;
  int kind;
  bool radial() const { return kind > 4; }
};
// Each colour has four bits, the third stop one and the kind three: 1059 is 1024 + 2 x 16 + 3, so
// colour 3 on 2, two stops, kind 1.
Gradient gradientOf(int index) {
  return {index & 15, (index >> 4) & 15, ((index >> 8) & 1) != 0, (index >> 10) & 7};
}

void putStop(std::string_view offset, int colour) {
  SVLITR("<stop offset=\"");
  SVLITR(offset);
  SVLITR("\" stop-color=");
  SVCOLR(colour);
  SVLITR(" />^");
}

void defineGradient(int index) {
  const Gradient gradient = gradientOf(index);
  // Each entry that is not empty closes the quote of the id and leaves that of its last value open
  // for the literal after it. Kinds above 4 are radial, so the index stays within the five.
  constexpr std::array<std::string_view, 5> directions = {
      "", "", "\" x2=\"0%\" y1=\"100%\" y2 = \"0%", "\" y2=\"100%", "\" y1=\"100%\" y2 = \"0%"};
  if (gradient.radial()) {
    putNumbered("<defs><radialGradient id=\"rg", index);
    SVLITR("\" cx=\"50%\" cy=\"50%\" r=\"60%\">^");
  } else {
    putNumbered("<defs><linearGradient id=\"lg", index);
    SVLITR(directions[gradient.kind]);
    SVLITR("\">^");
  }
  putStop(gradient.radial() ? "0%" : "5%", gradient.background);
  if (gradient.threeStops) putStop("50%", gradient.foreground);
  putStop(gradient.radial() ? "100%" : "95%",
          gradient.threeStops ? gradient.background : gradient.foreground);
  SVLITR(gradient.radial() ? "</radialGradient></defs>^" : "</linearGradient></defs>^");
}

// The element up to its outline, behind the definition that it needs.
void SVFILL() {
  const int index = SVGSTA.area;
  if (index == solid) {
    SVLITR("<path fill=");
    SVCOLR(SVGSTA.current.colour);
    SVLITR(" stroke=");
    return SVCOLR(SVGSTA.current.colour);
  }
  const bool isGradient = index >= firstGradient;
  // The definition must be out before the path element begins. An area with the same number later
  // in the document finds it in the set and only refers to it.
  if (SVGSTA.defined.insert(index).second) (isGradient ? defineGradient : definePattern)(index);
  SVLITR("<path fill=\"url(#");
  putNumbered(!isGradient ? "p" : gradientOf(index).radial() ? "rg" : "lg", index);
  SVLITR(")\"");
}

}  // namespace

void beginOrEndArea(int argument) {
  // While an area is open, any argument ends it, even one that could begin another.
  if (SVGSTA.area != 0) return endArea();
  const int index =
      argument < firstPattern ? argument : SVGSTA.areaHighPart * firstPattern + argument;
  // 2 to 127 are left to lines; a number has six digits.
  if (index != solid && (index < firstPattern || index > 999999)) return;
  SVCLOS();
  SVGSTA.area = index;
  SVGSTA.path.kind = SvgState::Path::area;
  SVFILL();
}

void endArea() {
  // Writes the corners that still wait. Only then does the count of written pieces tell whether
  // the element has an outline to finish.
  beginPiece();
  SVGSTA.area = 0;
  if (SVGSTA.path.written > 0) {
    SVPATH(true);
  } else {
    SVLITR(" />^");  // without an outline
  }
  SVGSTA.path = {};
  SVGSTA.position = SvgState::moved;
}

void beginPiece() {
  SvgState::Path& path = SVGSTA.path;
  if (path.points.size() > 1) SVPATH(false);
  path.points.clear();  // one corner alone encloses nothing
  if (path.written > 0) path.kind = SvgState::Path::areaAfterMove;
}

void addCorner(DevicePoint point) {
  std::vector<WholePoint>& points = SVGSTA.path.points;
  if (points.size() >= mostCorners) {
    // The last corner also begins the next batch, so that the outline goes on from there without a
    // gap.
    const WholePoint last = points.back();
    SVPATH(false);
    SVGSTA.path.kind = SvgState::Path::onwardArea;
    points.push_back(last);
  }
  points.push_back(rounded(point));
}

void changeColour(int index) {
  SVGSTA.wanted.colour = index;
  if (index == SVGSTA.current.colour) return;
  SVCLOS();
  SVGSTA.current.colour = index;
}

void changeColourTable() {
  // Entries past the table are dropped: ten colours from 250 on set 250 to 255, and the last four
  // are ignored.
  const int first = ORDBLK[3], end = std::min(first + orderColourCount(), 256);
  if (first < 0 || first >= 256) return;
  // What waits has the colour that it was drawn in.
  const bool isCurrent = SVGSTA.current.colour >= first && SVGSTA.current.colour < end;
  if (isCurrent) SVCLOS();
  for (int index = first; index < end; ++index) {
    SVGSTA.colours[index] = orderColour(index - first);
  }
  if (isCurrent) SVGSTA.output.flush();
}

}  // namespace quandel::svg
