// postscript_state.h: what the files of the PostScript driver share.
//
// All lengths are device units, 300 to an inch; the document scales them to points. Positions in a
// path are whole tenths of a unit.
#pragma once
#include <array>
#include <cmath>
#include <cstdint>
#include <string_view>
#include <vector>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/driver_output.h"
#include "graphics/drivers/contract/far_positions.h"
#include "graphics/drivers/contract/position_mapping.h"
#include "graphics/drivers/postscript/letter_widths.h"

namespace quandel::postscript {

struct TenthsPoint {
  int x = 0, y = 0;
};
inline TenthsPoint inTenths(DevicePoint point) {
  return {static_cast<int>(std::floor(point.x * 10 + 0.5F)),
          static_cast<int>(std::floor(point.y * 10 + 0.5F))};
}

// The rectangle around the points it took.
struct PointExtremes {
  float lowX = 0, highX = 0, lowY = 0, highY = 0;
  void take(DevicePoint point);
};

// Each page is inside a save level of its own: fonts and patterns defined there go with it.
struct PostScriptState {
  DRVOUT output;
  int pendingError = 0;

  struct Page {
    int marginX = 20, marginY = 25, extentX = 0, extentY = 0;  // in points
    bool landscape = true, showpage = true;
    int number = 0;
  } page;
  bool colour = false;  // else greys
  float pixel = 2;
  float side = 0;  // of the square that the unit square becomes
  PositionMapping mapping;
  FarPositions far;
  DeviceSurface surface;
  PointExtremes box;
  std::int64_t boxPlace = -1;  // of the line that tells it in the header; -1: it comes at the end

  // P0, P1 and P2: the current point, the end of a base line or arc, a text's top corner or an
  // arc's centre.
  DevicePoint pen, end, auxiliary;
  DevicePoint direction;                                // of the line drawn last, with length 1
  enum { drawing, afterText, moved } position = moved;  // what the pen did last

  struct Path {
    std::vector<TenthsPoint> points;  // at most 100; then they are written and the path goes on
    // How the points join what is written: a new path; on from its end; on after a move.
    enum Kind {
      fresh = 0,
      onward = 1,
      afterMove = 2,
      freshArea = 10,
      onwardArea = 11,
      areaAfterMove = 12
    } kind = fresh;
    int written = 0;  // points of this path
    TenthsPoint last;
  } path;
  bool arcIsOpen = false;

  // Attributes as they were asked for, and as the page has them (the first values: not at all).
  struct Attributes {
    int colour = 1, lineType = 1;
    float lineWidth = 1.5F, patternScale = 1;
  } wanted, current;
  int lineCap = 0, lineJoin = 0;
  float miterLimit = 2.613F;
  float markerSize = 14.7F;
  std::array<ColourTriple, 256> colours{};

  struct Text {
    int font = 0, language = 2;
    float widthFactor = 0.7F, heightFactor = 0.5F, justification = 0;
    std::array<bool, 20> defined{};  // fonts on this page
    // Of the last font matrix (font -1: none on this page) and of the last text.
    int matrixFont = -1;
    float width = 0, height = 0, slant = 0;
    float angle = 0;
    DevicePoint reached;  // the end of the last text, as near as the widths of letters are known
  } text;

  struct Area {
    int type = 0;            // 0 none open, 1 solid, 3 to 7 user pattern, from 128 on predefined
    int highPart = 0;        // of the pattern number
    PointExtremes extremes;  // of a pattern fill
  } area;

  struct Image {
    enum { none, pixelRows, rowsOfImage } open = none;
    int encoded = 0;          // bytes in this group of pixel rows
    int rowLength = 0;        // of an image
    std::vector<int> pixels;  // of its current row
  } image;
};
extern PostScriptState PSSTATE;

inline constexpr PostScriptState::Attributes noAttributes = {-1, 999, -1, -1};
inline constexpr float defaultLineWidth = 1.5F;

// ---- Writers. "^" in PSPUTS ends the line, unless it is empty ----

inline void PSPUTS(std::string_view text) { PSSTATE.output.putLiteral(text); }
void PSPUTI(int value);              // the number and a blank
void PSPUTR(float value, int most);  // the same, with at most so many decimals
void putTenths(int tenths);          // the same for a number of tenths
void PSNEWL(int limit);              // a new line when the current one holds more than this

// ---- The document ----

void PSHEAD();  // header and prolog
void startPage();
// MODE 255 ends the document, any other value begins a new page.
void PSTRLR(int MODE);
void forgetPatterns();  // they are sent again when next used

// ---- What the bounding box takes in ----

void coverLine(DevicePoint from, DevicePoint to, bool goesOn);  // `goesOn`: from the line before
void coverArc(DevicePoint centre, float radius, float from, float to);
void coverMarker(int marker);
struct TextExtent {
  DevicePoint start;
  float letterWidth = 0, letterHeight = 0;  // of a letter as wide and high as its font's size
  const LetterWidths* widths = nullptr;
  float fixedWidth = 0;  // without widths: of every letter, by that size
  float overhang = 0;    // how far letters reach beyond their width, by that size
  float spacing = 0, slant = 0, angle = 0, alignment = 0;
};
// The letters as ISO 8859-1. Answers the text's end.
DevicePoint coverText(std::string_view letters, const TextExtent& text);

// ---- Lines ----

DrawnAs drawnAs();  // what a draw means now
void drawLineTo(DevicePoint point);
// Writes the collected points. FINISH strokes or fills the path, else more of it follows.
void PSPOLY(bool FINISH);
void PSARC(int DIRECTION);  // from P0 to P1 round P2; 1 is clockwise
void putMarker(int marker);

enum class LineAttribute { colour = 1, type = 2, width = 3 };
void PSATTR(LineAttribute WHICH);  // writes the wanted value
void changeColour(int index);
void changeColourTable();
void changeLineType(int type);
void changeLineWidth(float width, float tolerance);
void changePatternScale(float scale);

// ---- Texts, areas, pixels ----

void PSFONT(std::string_view TEXT);  // from P0 along P1, as high as P2 tells

void beginOrEndArea(int type);
void endArea();
void addCorner(DevicePoint point);
void beginPiece();  // of an area: the next corner is its first

void keepUserPattern();
struct UserPattern {
  int width = 0, height = 0;
  std::vector<int> cells;  // colour indexes, row by row
};
const UserPattern& userPattern(int type);
void sendUserPattern(int type);  // unless this page has it
void putPixelRow();
void beginImage();
void endImage();

// Ends what is open: an area, a path, an arc or an image. Attributes of an open area may change: it
// stays open for them.
void PSENDP();
inline void endForAttribute() {
  if (PSSTATE.area.type == 0) PSENDP();
}

}  // namespace quandel::postscript
