// The commands of the HP-GL driver, and its talk with the plotter and the operator.
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdlib>

#include "cmdinput/command_window.h"
#include "graphics/drivers/contract/driver_services.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/hpgl/hpgl_state.h"

namespace quandel::hpgl {

// Writes the HP-GL commands for pen, page and paper, and decodes what the plotter replies. Drawing
// orders come in through makeReady: HPONOF switches the plotter on, then HPNEWP does the page and
// pen changes that earlier orders left due. Questions go out through askPlotter, and HPREAD
// returns a status or stores a point or an area in HPSTAT, the record that these functions share.
// Once oneWay is set, by the start, a lost answer or an abort, the rest is written without waiting
// and the size of the paper comes from a table.
HpglState HPSTAT;

void HPPUTI(int value) { putInteger(HPSTAT.output, value, eightDigits); }
void HPPUTR(float value) { putPlotterReal(HPSTAT.output, value); }

// Coordinates form one list: the first pair goes out as PA, the next as a step with PR, later ones
// after a comma. From 10,20 to 15,20 and 15,25 this gives PA10,20, then PR5,0 and ,0,5. A pen
// change doesn't end the list, so PU can be followed by ,-5,-5.
void HPPDPU(PlotterPoint point, bool draw) {
  if (draw != HPSTAT.penIsDown) HPPUTS(draw ? "PD" : "PU");
  HPSTAT.penIsDown = draw;
  if (draw) HPSTAT.pageIsUsed = true;
  PlotterPoint written = point;
  if (HPSTAT.pair == HpglState::absolute) {
    HPPUTS("PA");
    HPSTAT.pair = HpglState::relative;
  } else {
    written = {point.x - HPSTAT.lastSent.x, point.y - HPSTAT.lastSent.y};
    HPPUTS(HPSTAT.pair == HpglState::relative ? "PR" : ",");
    HPSTAT.pair = HpglState::continued;
  }
  HPPUTI(written.x);
  HPPUTS(",");
  HPPUTI(written.y);
  // The next step is counted from here. Whatever moves the pen by other means has to set pair to
  // absolute or correct lastSent.
  HPSTAT.lastSent = point;
}

void raisePen() {
  if (HPSTAT.penIsDown) HPPUTS("PU");
  HPSTAT.penIsDown = false;
}

void HPONOF(bool ON) {
  if (ON == HPSTAT.on) return;
  HPSTAT.on = ON;
  if (HPSTAT.model != 7440) {
    if (ON) waitForPlotter();
    HPPUTS(ON ? "\x1b.(" : "\x1b.)");
  }
  HPSTAT.output.flush();
}

void endBatch() {
  // On handle 1 the plotter is off after each batch, so whoever writes next has to switch it on
  // again.
  if (HPSTAT.output.handle() == 1) HPONOF(false);
  HPSTAT.output.flush();
}

void waitForPlotter(int milliseconds) {
  HPSTAT.output.flush();
  if (!HPSTAT.oneWay) SleepMillis(milliseconds);
}

std::string askPlotter(std::string_view question) {
  constexpr int longestReply = 80;
  std::string reply;
  // The question is written even when oneWay is set, so the callers here test oneWay first to keep
  // questions out of a file.
  HPPUTS(question);
  HPSTAT.output.flush();
  const int handle = HPSTAT.output.handle();
  // A question that was lost has no answer.
  if (!HPSTAT.oneWay && !(outputIsOpen(handle) && ReadCharLine(handle, reply, longestReply))) {
    HPSTAT.oneWay = true;
  }
  return reply;
}

// The number of fields decides: a single number without a separator is a status and is returned,
// three are the digitised point and its pen, four are the area. So "8" gives 8, but "8," counts as
// two fields and gives 0, as an empty reply does.
int HPREAD(std::string_view answer) {
  constexpr char acknowledgement = 6;
  constexpr int point = 3, area = 4, oneNumber = 2, most = eightDigits;
  std::array<int, 4> numbers{};
  int field = 1, sign = 1;
  if (answer.empty() || (answer.front() & 127) == acknowledgement) return 0;
  for (const char character : answer) {
    const int code = character & 127;
    int ignored = 0;
    int& number = field <= 4 ? numbers[field - 1] : ignored;
    if (code == '-') {
      sign = -1;
    } else if (code >= '0' && code <= '9') {
      // Holds a long number at eight digits: after 99999999 another 9 gives 9999999 x 10 + 9, the
      // same value again.
      number = std::min(number, most / 10) * 10 + code - '0';
    } else {
      number *= sign;
      sign = 1;
      ++field;
    }
  }
  switch (field) {
    case oneNumber:
      return 0;
    case point:
      HPSTAT.digitised = {numbers[0], numbers[1], numbers[2]};
      HPSTAT.penIsDown = numbers[2] != 0;
      return 0;
    case area:
      HPSTAT.area = {numbers[0], numbers[1], numbers[2], numbers[3]};
      return 0;
    default:
      return numbers[0];
  }
}

namespace {

constexpr std::string_view askStatus = "\x1b.O";

// Asks until the plotter is ready, as long as it takes. When the channel has ended or the user
// wants to abort, the rest of the plot is written without waiting.
template <class Ready>
void waitUntil(std::string_view question, Ready ready) {
  while (!HPSTAT.oneWay && !ready(HPREAD(askPlotter(question)))) {
    if (CheckAbortKey() > 0) HPSTAT.oneWay = true;
    waitForPlotter();
  }
}

HpglState::Area centred(int x, int y) { return {-x, -y, x, y}; }

// The area of a plotter that isn't asked.
HpglState::Area areaOfPaper() {
  const int paper = HPSTAT.paper;
  switch (HPSTAT.model) {
    case 7475:
      return paper == 3 ? HpglState::Area{0, 0, 16158, 11040} : HpglState::Area{0, 0, 11040, 7721};
    case 7550:
      return paper == 3 ? HpglState::Area{0, 0, 15970, 10870} : HpglState::Area{0, 0, 10870, 7600};
  }
  switch (paper) {
    case 0:
      return centred(22790, 16340);
    case 2:
      return HPSTAT.model == 7580 ? centred(10880, 7860) : centred(7475, 11385);
    case 3:
      return centred(7380, 5430);
    case 4:
      return centred(3300, 5430);
  }
  // Width and height in cm, two digits for the height.
  constexpr int widest = 9999;
  // Paper 4030 is 40 by 30 cm. With 400 units to the cm, half of it on each side of the centre is
  // 8000 by 6000. The limit on the width also keeps the product with 200 within an int.
  const int width = paper / 100, height = paper % 100;
  const bool usable = width > 0 && width <= widest && height > 0;
  return usable ? centred(width * 200, height * 200) : centred(15720, 11360);
}

void useArea() {
  HpglState& plotter = HPSTAT;
  const HpglState::Area& area = plotter.area;
  const float width = std::abs(static_cast<float>(area.highX) - static_cast<float>(area.lowX));
  const float height = std::abs(static_cast<float>(area.highY) - static_cast<float>(area.lowY));
  // At least 1, because the surface is divided by it.
  const float side = std::max(std::min(width, height), 1.0F);
  const float metres = plotter.model == 7475 ? 0.000024875622F : 0.000025F;
  plotter.side = side;
  if (plotter.model >= 7580) {
    plotter.origin = {static_cast<float>(std::min(area.lowX, area.highX)),
                      static_cast<float>(std::min(area.lowY, area.highY))};
  }
  plotter.surface = {.width = width / side,
                     .height = height / side,
                     .unitSize = side * metres,
                     .stepX = 1 / side,
                     .place6 = 0.6F};
  plotter.pair = HpglState::absolute;

  plotter.dashLength = 2;
  if (plotter.dashesByPaper) {
    constexpr float centimetres = 0.0025F, margins = 3;
    // The length of a dash depends on the paper, so HPLTYP must write the line type again.
    plotter.lineModeSent = -1;
    const float diagonal =
        std::hypot(width * centimetres - margins, height * centimetres - margins);
    // On the larger models a dash is half a centimetre, as percent of the diagonal within the
    // margins: 78.6 by 56.8 cm leaves about 92.8 cm, so 0.54 percent.
    plotter.dashLength = plotter.model > 7550  ? 50 / std::max(diagonal, 1.0F)
                         : area.highY <= 10000 ? 1.623F
                                               : 1.099F;
  }
  if (plotter.model >= 7550) HPTRAN();
}

void feedPage() {
  HpglState& plotter = HPSTAT;
  if (plotter.model <= 7475) {
    // Matches no wanted pen, so that changePen selects one again after the paper was changed.
    plotter.pen = -1;
    movePen({0, 0});
    plotter.pair = HpglState::absolute;
    return HPDIGI();  // the operator changes the paper
  }
  if (plotter.model == 7550) {
    HPPUTS("PG1;");
  } else if (plotter.feedsPaper) {
    HPPUTS(plotter.model == 9001 ? "AH;" : "PG;");
    waitForPlotter();
    waitUntil(askStatus, [](int status) { return (status & 4) != 0; });
  } else {
    HPPUTS("NR;");  // it waits for the operator
  }
  plotter.output.flush();
  plotter.pair = HpglState::absolute;
  HPQLIM();
}

void selectPen() {
  HPPUTS("SP");
  HPPUTS(std::to_string(HPSTAT.pen));
  interruptList();
}

// A 7470 holds two pens; the operator puts in the others.
void changePenOf7470() {
  // Going from pen 1 to 5, 6 and 2: for 5 the holder is emptied with SP and the operator puts the
  // pen in; for 6 one pause is enough to swap them; for 2 he takes the pen out before SP2 is sent.
  HpglState& plotter = HPSTAT;
  movePen({0, 3820});
  plotter.move = HpglState::moved;
  const bool byHand = plotter.pen > plotter.pens;
  if (plotter.handPen) {
    plotter.pair = HpglState::absolute;
    HPDIGI();
    if (byHand) return;
    plotter.handPen = false;
  }
  if (!byHand) return selectPen();
  HPPUTS("SP");
  plotter.pair = HpglState::absolute;
  HPDIGI();
  plotter.handPen = true;
}

void changePen() {
  HpglState& plotter = HPSTAT;
  if (plotter.oneWay && plotter.wantedPen > plotter.pens) plotter.wantedPen = 1;
  if (plotter.wantedPen == plotter.pen) return;
  plotter.pen = plotter.wantedPen;
  if (plotter.model == 7470) return changePenOf7470();
  if (plotter.model <= 7475) {
    movePen({0, 0});
    plotter.move = HpglState::moved;
  }
  selectPen();
}

}  // namespace

void HPQLIM() {
  const bool isKnown = HPSTAT.area.lowX != HPSTAT.area.highX;
  // Stands in until the reply to OH overwrites it, and stays if that reply is lost.
  if (HPSTAT.oneWay || !isKnown) HPSTAT.area = areaOfPaper();
  if (!HPSTAT.oneWay) {
    if (HPSTAT.model >= 7550) {
      (void)askPlotter("\x1b.L");
      // A status of 8 passes; 24 doesn't, as it contains 16, and neither does the 0 of an empty
      // reply.
      waitUntil(askStatus, [](int status) { return (status & 48) == 0 && (status & 8) != 0; });
    }
    if (!HPSTAT.oneWay) (void)HPREAD(askPlotter("OH;"));
  }
  useArea();
}

void HPNEWP() {
  HpglState& plotter = HPSTAT;
  if (!plotter.checkPending) return;
  plotter.checkPending = false;
  if (plotter.model > 7549 && plotter.penIsDown) {
    raisePen();
    interruptList();
  }
  if (plotter.model <= 7475 && plotter.oneWay) plotter.pageIsDue = false;
  // The page comes before the pen, because feedPage makes the smaller models forget which pen they
  // hold.
  if (plotter.pageIsDue) {
    plotter.pageIsDue = false;
    feedPage();
  }
  if (!plotter.penIsDue) return;
  plotter.penIsDue = false;
  changePen();
}

// Pauses for the operator: DP lets him enter a point, OS is repeated until he has, and OD fetches
// the point, which HPREAD stores together with the state of the pen.
void HPDIGI() {
  raisePen();
  if (HPSTAT.oneWay) return;
  HPPUTS("DP;");
  waitForPlotter();
  waitUntil("OS;", [](int status) { return (status & 4) != 0; });
  if (!HPSTAT.oneWay) (void)HPREAD(askPlotter("OD;"));
}

void makeReady() {
  HPONOF(true);
  HPNEWP();
}

}  // namespace quandel::hpgl
