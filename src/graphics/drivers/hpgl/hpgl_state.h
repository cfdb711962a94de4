// hpgl_state.h: what the files of the HP-GL driver share.
//
// All lengths are plotter units, about 0.025 mm.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "graphics/drivers/contract/driver_output.h"
#include "graphics/drivers/contract/far_positions.h"
#include "graphics/drivers/contract/orders.h"
#include "graphics/drivers/contract/plotter_points.h"

namespace quandel::hpgl {

struct HpglState {
  DRVOUT output;
  int pendingError = 0;

  // The plotter.
  int model = 0;  // 7440, 7470, 7475, 7550, 7580, 7585, 7586 or 9001
  int pens = 0;
  int paper = 0;            // a code: what a plotter that answers nothing is loaded with
  bool oneWay = false;      // it answers nothing: no replies are read, nothing is waited for
  bool enhanced = false;    // a 7440 with arcs and letters as the larger models
  bool feedsPaper = false;  // a 7580 or larger that changes its paper itself
  bool dashesByPaper = false;
  std::array<int, 11> characterSets{};  // by language, 1 to 11

  struct Area {
    int lowX = 0, lowY = 0, highX = 0, highY = 0;
  } area;              // that it can reach
  float side = 7649;   // of the square that the unit square becomes
  DevicePoint origin;  // of that square
  DeviceSurface surface = {
      .width = 1.424F, .unitSize = 0.19125F, .stepX = 0.0001307F, .place6 = 0.6F};

  // What it does.
  bool on = false;  // it listens
  bool penIsDown = false;
  enum { continued, absolute, relative } pair = absolute;  // how the next coordinates begin
  PlotterPoint lastSent;
  enum { atPosition, afterLabel, moved } move = atPosition;  // moved: before the next drawing
  int pen = -1, wantedPen = 1;
  bool handPen = false;       // a 7470 has a pen that the operator put in; stays from plot to plot
  bool checkPending = false;  // pen and page are looked at before the next drawing
  bool pageIsDue = false, penIsDue = false;
  bool pageIsUsed = false;                  // something was drawn on it
  bool isFull = false, isToldFull = false;  // no further page can be drawn, and the user knows
  bool isToldPens = false;                  // that colours share pen 1
  int picture = 0;
  struct {
    int x = 0, y = 0, pen = 0;
  } digitised;  // the point that the operator entered

  PositionMapping mapping;
  FarPositions far;
  // The current point, the end of a base line or arc, a text's top corner or an arc's centre.
  DevicePoint current, end, auxiliary;
  float markerSize = 0;  // in cm on models above 7475

  int lineMode = 1, lineModeSent = -1;
  float dashLength = 2;  // in percent of the area's diagonal
  float dashScale = 1, dashScaleSent = 1;

  struct Text {
    int language = 2;
    float widthFactor = 0.67F, heightFactor = 0.5F;
    // As the plotter has them.
    int characterSet = -1;
    float width = 0, height = 0, run = -1, rise = -1, slant = 0, extraSpace = 0, extraLine = 0;
    bool symbols = false;  // the set of markers is selected
  } text;

  PlotterPoint position() const { return wholeUnits(current); }
  float usualMarkerSize() const { return model > 7475 ? 0.3F : 80; }
  bool hasArcs() const { return model != 7470 && (model != 7440 || enhanced); }
};
extern HpglState HPSTAT;  // of the plotter that the current order is for

// ---- Commands ----

inline void HPPUTS(std::string_view text) { HPSTAT.output.put(text); }
void HPPUTI(int value);
void HPPUTR(float value);
// Goes to the point, with the pen down to draw.
void HPPDPU(PlotterPoint point, bool draw);
inline void movePen(PlotterPoint point) { HPPDPU(point, false); }
void raisePen();
// To be called before any other command between coordinates.
inline void interruptList() {
  if (HPSTAT.pair == HpglState::continued) HPSTAT.pair = HpglState::relative;
}

// ---- Dialogue ----

void HPONOF(bool ON);  // switches the plotter on or off
// Writes what waits. A plotter between the terminal and the computer is switched off, so that the
// terminal shows text again.
void endBatch();
void waitForPlotter(int milliseconds = 500);
// Sends the question and reads what is answered: an empty text when nothing is. A channel that has
// ended, such as a file, makes the plotter a one-way one.
std::string askPlotter(std::string_view question);
// The first number of an answer; the numbers of a point or an area are kept instead, and give 0.
int HPREAD(std::string_view answer);
void HPQLIM();  // finds out the area and what depends on it
void HPNEWP();  // changes page and pen when that is due
void HPDIGI();  // waits until the operator has entered a point
void makeReady();

// ---- Orders ----

void HPORDR();
void HPTRAN();
void HPLTYP();  // writes the line type when it changed
void HPTEXT(std::string_view text);
void moveOrDraw(Order kind, DevicePoint point);

}  // namespace quandel::hpgl
