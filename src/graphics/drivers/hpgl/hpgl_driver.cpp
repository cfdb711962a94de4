// The HP-GL driver: pen plotters on a line that the caller opened, or the same commands in a file.
//
// Integer options: 1 the handle, 3 (not 0) the plotter answers nothing, as a file. Then 4 tells its
// paper (7475 and 7550: up to 3 the larger one, else the smaller one; 7580: a code, or width and
// height in cm as width x 100 + height), on a 7440 (1) that it has the graphics enhancement, and 5
// the model of a 7580: 7585, 7586, 9001, or -7586 when it doesn't feed its paper. 6 (not 0) makes
// dashes as long on every paper.
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>
#include <span>
#include <utility>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/hpgl/hpgl_state.h"

namespace quandel::hpgl {
namespace {

struct Plotter {
  int deviceNumber, model, pens;
};
constexpr std::array<Plotter, 5> plotters = {
    {{4, 7475, 6}, {9, 7470, 2}, {18, 7580, 8}, {80, 7550, 8}, {83, 7440, 8}}};

// ---- Start ----

void setUpPlotter() {
  HpglState& state = HPSTAT;
  const auto found = std::ranges::find(plotters, startDeviceNumber(), &Plotter::deviceNumber);
  if (found != plotters.end()) {
    state.model = found->model;
    state.pens = found->pens;
  }
  state.oneWay = startOption(3) != 0 || isPlainFile(state.output.handle());
  state.dashesByPaper = startOption(6) == 0;
  if (state.model <= 7470 && state.dashesByPaper) state.dashLength = 1.623F;
  state.checkPending = state.pageIsDue = state.model <= 7475;

  // What a plotter that answers is asked, unless it turns out that it doesn't.
  const int paper = startOption(4), model = startOption(5);
  if (state.model < 7580) {
    state.paper = paper <= 3 ? 3 : 4;
    state.enhanced = state.oneWay && state.model == 7440 && paper == 1;
    return;
  }
  const bool isLarger = model == 7585 || model == 7586 || model == 9001 || model == -7586;
  state.paper = paper < 0 || (paper == 0 && !isLarger) ? 1 : paper;
  if (!state.oneWay || !isLarger) return;
  state.model = std::abs(model);
  state.feedsPaper = model == 7586 || model == 9001;
}

void setUpLine() {
  HPPUTS("\x1b.I30;;17:");
  waitForPlotter();
  HPPUTS("\x1b.N;19;:\x1b.M;0;10:");
  waitForPlotter();
  if (HPSTAT.model == 7550 && !HPSTAT.oneWay) (void)askPlotter("\x1b.T;;;;1000:\x1b.L");
}

void findOutArea() {
  HpglState& state = HPSTAT;
  if (state.model == 7475) return HPQLIM();
  if (state.model == 7550) {
    HPPUTS("CV0;");
    return HPQLIM();
  }
  if (state.model == 7440 && !state.oneWay) {
    constexpr std::size_t enhancement = 8;
    const std::string options = askPlotter("OO;");
    state.enhanced = options.size() > enhancement && options[enhancement] == '1';
  }
  if (state.model < 7580) return;
  if (!state.oneWay) state.feedsPaper = HPREAD(askPlotter("\x1b.O")) % 2 != 0;
  if (state.oneWay || state.feedsPaper) return HPQLIM();
  state.checkPending = state.pageIsDue = true;  // the operator loads the first sheet
}

void start() {
  answerStart(drawsOnly, 1, trueColour | drawsWithPens);
  const bool handPen = HPSTAT.handPen;
  HPSTAT = {};
  HPSTAT.handPen = handPen;
  HPSTAT.text.language = std::clamp(startLanguage(), 1, 11);
  HPSTAT.pendingError = HPSTAT.output.start(startHandle());
  if (HPSTAT.pendingError != 0) return;
  setUpPlotter();
  HPSTAT.markerSize = HPSTAT.usualMarkerSize();
  HPONOF(true);
  setUpLine();
  HPPUTS("DF");
  if (HPSTAT.model > 7549) HPPUTS("AP7CA5");
  HPPUTS("DT\aVS;");
  findOutArea();
  endBatch();
  const bool larger = HPSTAT.model > 7474 || HPSTAT.enhanced;
  HPSTAT.characterSets = larger ? std::array{0, 32, 30, 33, 34, 35, 36, 37, 38, 39, 31}
                                : std::array{0, 3, 3, 2, 2, 0, 2, 4, 4, 3, 2};
}

// ---- Functions ----

void endBatchBetweenPictures() {
  if (HPSTAT.picture <= 0) endBatch();
}

void answerCharacteristics() {
  HpglState& state = HPSTAT;
  if (state.pageIsDue && state.model > 7549) {
    // The answer is about the paper that is now loaded.
    const bool penIsDue = std::exchange(state.penIsDue, false);
    makeReady();
    state.penIsDue = state.checkPending = penIsDue;
    endBatchBetweenPictures();
  }
  answerInquiry({{Characteristic::place5, 1},
                 {Characteristic::place10, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 1},
                 {Characteristic::drawsArcs, state.hasArcs() ? 1 : 0},
                 {Characteristic::deviceClass, 1},
                 {Characteristic::highestColour, state.pens}},
                state.surface);
}

// Answers the place of the digitiser in the list of input tools; 0 when it isn't there.
int awaitInput() {
  const int tools = std::clamp(FUNBLK[2], 0, static_cast<int>(OrderBlock::mostIntegers));
  const std::span<const std::int32_t> list =
      std::span(ORDBLK.words).subspan(2, static_cast<std::size_t>(tools));
  const auto found = std::ranges::find(list, static_cast<int>(DeviceData::digitiser));
  if (HPSTAT.oneWay || found == list.end()) return 0;
  const int place = static_cast<int>(found - list.begin()) + 1;
  makeReady();
  HPDIGI();
  HPSTAT.move = HpglState::moved;
  HPSTAT.pair = HpglState::absolute;
  endBatchBetweenPictures();
  return place;
}

void readInput() {
  const HpglState& state = HPSTAT;
  if (deviceData() == DeviceData::digitiser) {
    const auto share = [&](int digitised, float origin) {
      return (static_cast<float>(digitised) - origin) / state.side;
    };
    ORDBLK.integer(1) = state.digitised.pen;
    ORDBLK.setAnswer(1, share(state.digitised.x, state.origin.x));
    ORDBLK.setAnswer(2, share(state.digitised.y, state.origin.y));
  } else if (deviceData() == DeviceData::rawInput && FUNBLK[2] > 0) {
    const std::string line = askPlotter("");
    const std::size_t wanted =
        std::min<std::size_t>(static_cast<std::size_t>(FUNBLK[2]), OrderBlock::mostIntegers);
    for (std::size_t i = 0; i < std::min(line.size(), wanted); ++i) {
      ORDBLK.integer(i + 1) = static_cast<unsigned char>(line[i]);
    }
  }
}

void escapeFunction() {
  constexpr int usualWait = 1000;
  const int integers = std::min(FUNBLK[2], static_cast<int>(OrderBlock::mostIntegers));
  const int reals = FUNBLK[4];
  if (deviceData() == DeviceData::plotterSpeed) {
    HPONOF(true);
    HPPUTS("VS");
    if (reals > 0) HPPUTI(wholePart(ORDBLK.answer(1)));
    if (HPSTAT.model > 7549) {
      HPPUTS("AS");
      if (reals > 1) HPPUTI(wholePart(ORDBLK.answer(2)));
    }
    HPPUTS(";");
  } else if (deviceData() == DeviceData::rawOutput && integers > 0) {
    HPONOF(true);
    for (int i = 1; i <= integers; ++i) {
      HPSTAT.output.put(static_cast<char>(ORDBLK.integer(static_cast<std::size_t>(i))));
    }
    waitForPlotter(usualWait);
  }
  endBatch();
  HPSTAT.pair = HpglState::absolute;
  HPSTAT.move = HpglState::moved;
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(HPSTAT.pendingError);
    case DriverFunction::awaitInput:
      FUNBLK[3] = awaitInput();
      return;
    case DriverFunction::update:
      return endBatch();
    case DriverFunction::readTool:
      return readInput();
    case DriverFunction::writeTool:
      return escapeFunction();
    default:
      return;
  }
}

// ---- End ----

// The pen goes back to its place and the drawing comes out. A pen that the operator put in stays
// where it is.
void release() {
  HpglState& state = HPSTAT;
  if (!state.handPen) {
    HPONOF(true);
    HPPUTS("SP");
    if (state.model < 7500) {
      interruptList();
      movePen({0, 0});
    } else if (state.model == 7550 || state.feedsPaper) {
      HPPUTS(state.model == 9001 ? "AH" : "PG");
    } else {
      HPPUTS("NR");
    }
    HPPUTS(";");
    HPONOF(false);
  }
  state.output.stop();
}

// A plotter's state waits here while one of another type is in use.
struct OtherPlotters {
  std::array<HpglState, plotters.size()> states;
  std::size_t inUse = 0;  // HPSTAT is this one's
};
OtherPlotters otherPlotters;

// `plotter` is its place in the table of plotters.
void drive(std::size_t plotter, DriverMode mode) {
  OtherPlotters& others = otherPlotters;
  if (plotter != others.inUse) {
    std::swap(HPSTAT, others.states[others.inUse]);
    std::swap(HPSTAT, others.states[plotter]);
    others.inUse = plotter;
  }
  if (mode == DriverMode::order) HPORDR();
  if (mode == DriverMode::function) performFunction();
  if (mode == DriverMode::release) release();
}

}  // namespace
}  // namespace quandel::hpgl

namespace quandel {

void HPDR05(DriverMode MODE) { hpgl::drive(0, MODE); }
void HPDR10(DriverMode MODE) { hpgl::drive(1, MODE); }
void HPDR18(DriverMode MODE) { hpgl::drive(2, MODE); }
void HPDR44(DriverMode MODE) { hpgl::drive(3, MODE); }
void HPDR47(DriverMode MODE) { hpgl::drive(4, MODE); }

}  // namespace quandel
