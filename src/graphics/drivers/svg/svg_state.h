// svg_state.h: what the files of the SVG driver share.
//
// The shorter side of the page is 8191 device units. y runs upwards here and is turned when it is
// written.
#pragma once
#include <array>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/driver_output.h"
#include "graphics/drivers/contract/far_positions.h"
#include "graphics/drivers/contract/position_mapping.h"

namespace quandel::svg {

struct WholePoint {
  int x = 0, y = 0;
  friend bool operator==(const WholePoint&, const WholePoint&) = default;
};

struct SvgState {
  DRVOUT output;
  int pendingError = 0;
  std::string fileName;     // without its extension, of the driver's own file; else empty
  std::string callersFile;  // without its extension, when the first page stands in it
  std::string extension = ".svg";
  std::set<std::string> pages;  // the names that this drawing has used
  std::string title;
  bool documentIsOpen = false, headerPending = true, pictureIsOpen = false;

  int width = 150, height = 150;  // of the page, in mm
  float unitsPerMm = 0;
  int top = 0;  // highest y
  float patternSize = 0;
  int background = 0;  // a colour index; none below 0
  PositionMapping mapping;
  FarPositions far;

  // The last point reached, the end of a base line or arc, a text's top corner or an arc's centre.
  DevicePoint pen, end, auxiliary;
  enum { drawing, afterText, moved } position = moved;  // what the pen did last

  struct Path {
    std::vector<WholePoint> points;  // at most 100; then they are written and the path goes on
    // How the points join what is written: in a new element; on from its end; on after a move.
    enum Kind {
      fresh = 0,
      onward = 1,
      afterMove = 2,
      area = 10,
      onwardArea = 11,
      areaAfterMove = 12
    } kind = fresh;
    int written = 0;  // points in this element
    WholePoint last;
  } path;
  bool arcIsOpen = false, textIsOpen = false;  // elements without their end

  struct Attributes {
    int colour = 1, lineType = 1;
    float lineWidth = 0, dashScale = 1;
  } wanted, current;
  int lineCap = 0, lineJoin = 0;
  float miterLimit = 4;
  float markerSize = 0;
  std::array<ColourTriple, 256> colours{};

  // What a text continues when it looks the same.
  struct TextLook {
    float angle = 0, slant = 0, stretch = 1, size = 0, widthFactor = 0;
    int font = 0;
  };
  struct Text {
    int font = 0, language = 2;
    float widthFactor = 0.7F, heightFactor = 0.5F, alignment = 0;
    TextLook last;
    bool afterBlank = true;  // where a viewer would drop a blank
  } text;

  int area = 0;           // fill index of the open area, 0 none
  int areaHighPart = 0;   // of the next fill index
  std::set<int> defined;  // fill indexes whose pattern or gradient stands in the document

  float defaultLineWidth() const { return 0.2F * unitsPerMm; }
};
extern SvgState SVGSTA;

inline constexpr float svgSide = 8191;

// ---- Writers. "^" in SVLITR ends the line, unless it is empty ----

inline void SVLITR(std::string_view text) { SVGSTA.output.putLiteral(text); }
void SVINTG(int value);
void SVREAL(float value, int most);  // with at most so many decimals
void SVCOLR(int index);              // the colour, in quotes
void SVCREF(int code);               // a character by its code
void putPlace(WholePoint point);     // "x y" as the page counts them
void putStep(int dx, int dy);        // the same for a relative move
void SVNEWL(std::size_t limit);      // a new line when the current one holds more than this
// As text of the document; what XML does not allow becomes a blank.
void putCharacter(unsigned char code);

// ---- The document ----

int createPage();  // the file of that name; its handle, -1 when it can't be created
// ARGUMENT 1 begins a document, in a new file after the first one; 255 ends the last one.
void SVHEAD(int ARGUMENT);

// ---- Lines ----

WholePoint rounded(DevicePoint point);
DrawnAs drawnAs();  // what a draw means now
void drawLineTo(DevicePoint point);
void SVPATH(bool CLOSE);     // writes the collected points; CLOSE ends their element
void SVCLOS();               // ends whatever element is open, but for an area
void SVARCS(int DIRECTION);  // to the end point round the centre; 1 is clockwise
void SVMARK(int TYPE);
void changeLineType(int type);
void changeLineWidth(float width, float tolerance);
void changeDashScale(float scale);

// ---- Texts, areas and colours ----

void SVTEXT(std::string_view TEXT);  // from the last point, along the base line
float textWidthFactor();             // of the current font

void beginOrEndArea(int argument);
void endArea();
void addCorner(DevicePoint point);
void beginPiece();  // of an area: the next corner is its first
void changeColour(int index);
void changeColourTable();

}  // namespace quandel::svg
