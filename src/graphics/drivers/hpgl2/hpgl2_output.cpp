// The commands of the HP-GL/2 driver. Lines are steps in the compact numbers of "PE".
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>

#include "graphics/drivers/hpgl2/hpgl2_state.h"

namespace quandel::hpgl2 {

// Holds the driver's shared state and writes the pen movements and line attributes that change it.
// Points become PE steps from lastSent, or a PA command when absoluteNext is set; polylineIsOpen
// and penIsDown record what the plotter has been told. Attributes are compared with the sent copy,
// and a difference closes the polyline before its command goes out. Callers send attributes before
// the points they apply to.
Hpgl2State H2STAT;

void H2INT(int value) { putInteger(H2STAT.output, value, eightDigits); }
void H2REAL(float value) { putPlotterReal(H2STAT.output, value); }

// PE reads characters as numbers until the semicolon, so a command written without it would be
// taken for coordinates.
void endPolyline() {
  if (H2STAT.polylineIsOpen) H2PUTS(";");
  H2STAT.polylineIsOpen = false;
}

namespace {

// Two zeros as putStepNumber would write them, each the single character 95.
constexpr std::string_view noStep = "__";

void beginPolyline() {
  if (!H2STAT.polylineIsOpen) H2PUTS("PE7");
  H2STAT.polylineIsOpen = true;
  H2STAT.penIsDown = true;
}

// In base 32, the last digit marked, the sign in the lowest bit.
void putStepNumber(int value) {
  // Digits go out lowest first. For 20, rest is 40, giving 63 + 8 = 71 and then 95 + 1 = 96; for
  // -3, rest is 7, giving 102 alone. Last digits start at 95, above all others, so numbers need no
  // separator.
  constexpr int base = 32, digit = 63, lastDigit = 95;
  int rest = 2 * std::abs(value) + (value < 0 ? 1 : 0);
  for (; rest >= base; rest /= base) H2STAT.output.put(static_cast<char>(digit + rest % base));
  H2STAT.output.put(static_cast<char>(lastDigit + rest));
}

// Both differences must be taken before lastSent changes. They are between whole units, so
// rounding does not add up along a polyline.
void H2PAIR(PlotterPoint to) {
  putStepNumber(to.x - H2STAT.lastSent.x);
  putStepNumber(to.y - H2STAT.lastSent.y);
  H2STAT.lastSent = to;
}

}  // namespace

void jumpTo(PlotterPoint point) {
  endPolyline();
  H2PUTS(H2STAT.penIsDown ? "PUPA" : "PA");
  H2INT(point.x);
  H2PUTS(",");
  H2INT(point.y);
  H2STAT.penIsDown = H2STAT.absoluteNext = false;
  H2STAT.lastSent = point;
}

void liftTo(PlotterPoint point) {
  if (H2STAT.absoluteNext) return jumpTo(point);
  if (point == H2STAT.lastSent) return;
  beginPolyline();
  H2PUTS("<");
  H2PAIR(point);
}

void H2PNT(PlotterPoint point, bool draw) {
  if (H2STAT.absoluteNext) return jumpTo(point);
  // A step to the same place is left out, so a dot has to come from putDot.
  if (point == H2STAT.lastSent) return;
  beginPolyline();
  if (!draw) H2PUTS("<");
  H2PAIR(point);
  if (!draw) H2PUTS(noStep);  // puts the pen down
}

void putDot(PlotterPoint point) {
  liftTo(point);
  // liftTo may have written nothing, or a PA command that closed the polyline, so it is opened
  // again if needed.
  beginPolyline();
  H2PUTS(noStep);
}

// ---- Attributes ----

namespace {

constexpr bool isDotted(int lineMode) { return lineMode % 10 == 2 || lineMode % 10 == 3; }

constexpr int firstPattern = 3;

void putLineType(int lineMode, float dashScale) {
  constexpr std::array types = {"1,", "2,", "5,", "3,", "4,", "6,", "8,"};
  endPolyline();
  const bool round = isDotted(lineMode);
  if (round || H2STAT.roundEnds) H2PUTS(round ? "LA1,4" : "LA");
  H2STAT.roundEnds = round;
  H2PUTS("LT");
  const Dashes dashes = dashesOf(lineMode, dashScale);
  // Mode 2 ends here too: it is a solid line type that differs by its round ends.
  if (dashes.pattern == 0) return;
  if (dashes.fitted) H2PUTS("-");
  // Patterns 3 to 9 map to entries 0 to 6.
  H2PUTS(types[dashes.pattern - firstPattern]);
  H2REAL(dashes.length);
  H2PUTS(dashes.inPercent ? ",0" : ",1");
}

void putAttributes(const Hpgl2State::Attributes& wanted) {
  Hpgl2State::Attributes& sent = H2STAT.sent;
  if (wanted.pen != sent.pen) {
    endPolyline();
    H2PUTS("SP");
    H2INT(wanted.pen);
  }
  if (wanted.lineMode != sent.lineMode || wanted.dashScale != sent.dashScale) {
    putLineType(wanted.lineMode, wanted.dashScale);
  }
  constexpr float widthOfDots = 0.36F;
  const float width =
      isDotted(wanted.lineMode) ? std::max(wanted.width, widthOfDots) : wanted.width;
  if (width != sent.width) {
    endPolyline();
    H2PUTS("PW");
    H2REAL(width);
  }
  sent = wanted;
  // Keeps the widened value. After a dotted line at 0.36 mm, a solid one at 0.2 mm then differs
  // and PW is sent; with the wanted width stored, that change would be missed.
  sent.width = width;
}

}  // namespace

// A line mode is a pattern plus ten times its length in percent, and 100 for one that fits.
Dashes dashesOf(int lineMode, float dashScale) {
  constexpr int shortDashes = 3, longDashes = 8;
  constexpr float usualMillimetres = 5;
  const int pattern = lineMode % 10, given = lineMode / 10;
  if (pattern < firstPattern) return {};
  const bool fitted = given >= 10;
  // Mode 153 is pattern 3, fitted, 5 percent, halved to 2.5. Mode 108 is pattern 8, fitted,
  // without a percentage, so at scale 1 it is 5 mm doubled to 10.
  const int percent = fitted ? given - 10 : given;
  float length = percent != 0 ? static_cast<float>(percent) : dashScale * usualMillimetres;
  if (pattern == shortDashes) length /= 2;
  if (pattern >= longDashes) length *= 2;
  return {pattern, fitted, percent != 0, length};
}

void H2ATTR() { putAttributes(H2STAT.wanted); }

// Changes a copy only, so the next H2ATTR brings the wanted line type back.
void H2SOLID() {
  Hpgl2State::Attributes attributes = H2STAT.wanted;
  attributes.lineMode = 1;
  putAttributes(attributes);
}

}  // namespace quandel::hpgl2
