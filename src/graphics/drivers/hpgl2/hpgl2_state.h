// hpgl2_state.h: what the files of the HP-GL/2 driver share.
//
// All lengths are plotter units, 40 to the millimetre, unless said otherwise.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/driver_output.h"
#include "graphics/drivers/contract/far_positions.h"
#include "graphics/drivers/contract/plotter_points.h"

namespace quandel::hpgl2 {

struct Hpgl2State {
  DRVOUT output;
  int pendingError = 0;

  int colourModel = 0;  // 0 greys, 1 and 3 colours, 2 eight pens
  bool inPcl = true;    // inside the commands of a laser printer
  bool rotated = false;
  float side = 0;  // of the square that the unit square becomes
  DeviceSurface surface;
  int highestPen = 1;
  bool isToldPens = false;        // that colours share pen 1
  std::array<int, 256> greyOf{};  // percent of black, by colour index
  PositionMapping mapping;
  FarPositions far;

  // The current point, the end of a base line or arc, a text's top corner or an arc's centre.
  DevicePoint current, end, auxiliary;
  PlotterPoint lastSent;
  enum { atPosition, afterLabel, moved } move = atPosition;  // moved: before the next drawing
  bool polylineIsOpen = false;
  bool penIsDown = false;
  bool absoluteNext = true;  // the next point is not a step from the last one

  // As they were asked for, and as the plotter has them (the first values: not at all).
  struct Attributes {
    int pen = 1, lineMode = 1;
    float dashScale = 1, width = 0.2F;  // width in mm
  } wanted, sent = {-1, -1, -1, -1};
  bool roundEnds = false;  // of lines, as the plotter has them
  float markerSize = 80;

  struct Fill {
    int type = 0, parameter = 0;  // type 0: none
    friend bool operator==(const Fill&, const Fill&) = default;
  };
  struct Area {
    Fill fill, sent;        // of the open area; as the plotter has it
    bool hasBegun = false;  // its first corner was sent
    int colour = 1;         // for its grey
    int penBefore = -1;
  } area;
  bool patternIsOpen = false;  // its definition goes on in the next order

  struct Text {
    int language = 2, font = 0;
    float widthFactor = 0.67F, heightFactor = 0.5F;
    // As the plotter has them.
    int symbolSet = -1, fontSent = -1;
    float width = 0, height = 0, run = -1, rise = -1, extraSpace = 0, slant = 0;
  } text;
  int picture = 0;

  bool hasGreys() const { return colourModel == 0; }
  bool hasPens() const { return colourModel == 2; }
  PlotterPoint position() const { return wholeUnits(current); }
};
extern Hpgl2State H2STAT;

inline constexpr int black = 100;                            // percent
inline constexpr float usualPenWidth = 0.2F, widestPen = 5;  // in mm

// ---- Commands ----

inline void H2PUTS(std::string_view text) { H2STAT.output.put(text); }
void H2INT(int value);
void H2REAL(float value);
void endPolyline();  // before any other command
// Sends a point, as a step of the polyline or, when absoluteNext is set, as a pen-up move to it.
void H2PNT(PlotterPoint point, bool draw);
void jumpTo(PlotterPoint point);  // always the latter
void putDot(PlotterPoint point);
void liftTo(PlotterPoint point);  // goes there without leaving a dot
void H2ATTR();                    // sends the attributes that changed
void H2SOLID();                   // the same, but for a solid line
// The pattern of a line mode.
struct Dashes {
  int pattern = 0;         // 0 for a solid line
  bool fitted = false;     // it fits whole into each line
  bool inPercent = false;  // of the paper's diagonal; else in mm
  float length = 0;
};
Dashes dashesOf(int lineMode, float dashScale);

// ---- Orders ----

void H2ORDR();
void putColour(int index, ColourTriple colour);
void H2RFIL();
void beginOrEndArea(int type);
void H2TEXT(std::string_view text);
void moveOrDraw(Order kind, DevicePoint point);

}  // namespace quandel::hpgl2
