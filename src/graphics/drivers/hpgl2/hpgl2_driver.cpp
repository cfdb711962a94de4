// The HP-GL/2 driver: one document on the handle that the caller opened, for a plotter or, inside
// PCL commands, for a laser printer.
//
// Integer options: 1 the handle, 2 (not 0) the printer's other paper source, 3 (not 0) no PCL, 4
// the paper (0 A4, 3 A3, 2 A2, 1 A1, 10 A0), 5 the colours (0 greys, 1 and 3 colours, 2 eight
// pens), 6 and 7 another paper size in mm, 8 (above 0) turned by 90 degrees.
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>

#include "graphics/drivers/contract/start_colours.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/hpgl2/hpgl2_state.h"

namespace quandel::hpgl2 {
namespace {

constexpr int ownPatterns = 8;  // 3 to 10

struct Surface {
  int width, height;
};

Surface surfaceOfPaper(int paper, bool forPens) {
  switch (paper) {
    case 10:
      return {46080, 33200};
    case 1:
      return {32160, 22280};
    case 2:
      return {23320, 15320};
    case 3:
      return forPens ? Surface{15320, 11440} : Surface{16000, 11200};
    default:
      return forPens ? Surface{10440, 7800} : Surface{11200, 7800};
  }
}

int unitsInside(int millimetres) {
  constexpr int unitsOfMillimetre = 40, margins = 600, longest = 1000000;  // in mm
  return unitsOfMillimetre * std::min(millimetres, longest) - margins;
}

// A paper that is all margin is passed over.
bool hasOwnSize() { return unitsInside(startOption(6)) > 0 && unitsInside(startOption(7)) > 0; }

Surface surface() {
  if (hasOwnSize()) return {unitsInside(startOption(6)), unitsInside(startOption(7))};
  return surfaceOfPaper(startOption(4), H2STAT.hasPens());
}

void setUpSurface() {
  const auto [width, height] = surface();
  const float x = static_cast<float>(width), y = static_cast<float>(height), side = std::min(x, y);
  constexpr float unitsOfMetre = 40000;
  H2STAT.side = side;
  H2STAT.surface = {.width = x / side,
                    .height = y / side,
                    .unitSize = side / unitsOfMetre,
                    .stepX = 1 / side,
                    .place6 = widestPen};
  if (H2STAT.rotated) std::swap(H2STAT.surface.width, H2STAT.surface.height);
}

// As printers number them. A size in mm is that paper, within some mm, or else lies on the smallest
// one from A5 to A0 that holds it.
int pageSize() {
  struct PageSize {
    int code, shorter, longer;
  };
  constexpr std::array<PageSize, 6> metric = {{{25, 148, 210},
                                               {26, 210, 297},
                                               {27, 297, 420},
                                               {28, 420, 594},
                                               {29, 594, 841},
                                               {30, 841, 1189}}};
  // Executive, Letter, Legal, Ledger.
  constexpr std::array<PageSize, 4> american = {
      {{1, 184, 267}, {2, 216, 279}, {3, 216, 356}, {6, 279, 432}}};
  if (!hasOwnSize()) {
    const int paper = startOption(4);
    return paper == 3 ? 27 : paper == 2 ? 28 : paper == 1 ? 29 : paper == 10 ? 30 : 26;
  }
  constexpr int play = 3;
  const auto [shorter, longer] = std::minmax({startOption(6), startOption(7)});
  for (const PageSize& size : american) {
    if (std::abs(size.shorter - shorter) <= play && std::abs(size.longer - longer) <= play)
      return size.code;
  }
  for (const PageSize& size : metric) {
    if (size.shorter + play >= shorter && size.longer + play >= longer) return size.code;
  }
  return metric.back().code;
}

void enterFromPcl() {
  H2PUTS(
      "\x1b"
      "E\x1b&l");
  H2INT(pageSize());
  H2PUTS(H2STAT.surface.width < H2STAT.surface.height ? "a0o" : "a1o");
  H2PUTS(startOption(2) != 0 ? "2h0E" : "1h0E");
  H2PUTS("\x1b*p0x0Y\x1b*c");
  const auto frame = [](float extent) {
    constexpr float decipoints = 0.709F;  // of a plotter unit
    constexpr int quarterInch = 180;
    return wholePart(extent * H2STAT.side * decipoints + 0.5F) + quarterInch;
  };
  H2INT(frame(H2STAT.surface.width));
  H2PUTS("x");
  H2INT(frame(H2STAT.surface.height));
  H2PUTS("y0T\x1b%0B");
}

void start() {
  H2STAT = {};
  const int model = startOption(5);
  H2STAT.colourModel = model >= 0 && model <= 3 ? model : 0;
  answerStart(drawsOnly, 0,
              trueColour | (H2STAT.hasPens() ? drawsWithPens : takesPatterns(ownPatterns)));
  H2STAT.inPcl = startOption(3) == 0;
  H2STAT.rotated = startOption(8) > 0;
  H2STAT.text.language = std::clamp(startLanguage(), 0, 11);
  setUpSurface();
  H2STAT.pendingError = H2STAT.output.start(startHandle());

  if (H2STAT.inPcl) enterFromPcl();
  H2PUTS("IN");
  if (!H2STAT.inPcl && H2STAT.rotated) H2PUTS("RO90;IP;");
  if (H2STAT.hasPens()) {
    H2STAT.highestPen = 7;
  } else if (!H2STAT.hasGreys()) {
    H2STAT.highestPen = 255;
  }
  if (!H2STAT.hasGreys()) {
    H2PUTS("NP");
    H2INT(H2STAT.highestPen + 1);
  }
  if (!H2STAT.hasPens()) H2PUTS("TR0AC");
  H2PUTS(";DT\a");
  H2STAT.greyOf.fill(black);
  for (int index = 0; index < fileColours && !H2STAT.hasPens(); ++index) {
    putColour(index, startColours[index]);
  }
  H2STAT.output.flush();
}

void answerCharacteristics() {
  const int model = H2STAT.colourModel, notPens = H2STAT.hasPens() ? 0 : 1;
  answerInquiry({{Characteristic::place10, 1},
                 {Characteristic::place12, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 8},
                 {Characteristic::drawsArcs, 1},
                 {Characteristic::deviceClass, 1 + 2 * notPens},
                 {Characteristic::twoColours, model == 0 || model == 3 ? 1 : 0},
                 {Characteristic::highestColour, H2STAT.highestPen},
                 {Characteristic::colourKind, notPens},
                 {Characteristic::place20, 1},
                 {Characteristic::patterns, ownPatterns}},
                H2STAT.surface);
}

// The caller's own commands. What was drawn before may have moved: the next point is absolute.
void escapeFunction() {
  if (H2STAT.picture > 0) H2ATTR();
  endPolyline();
  if (deviceData() == DeviceData::rawOutput) {
    const int count = std::min(FUNBLK[2], static_cast<int>(OrderBlock::mostIntegers));
    for (int i = 1; i <= count; ++i) {
      H2STAT.output.put(static_cast<char>(ORDBLK.integer(static_cast<std::size_t>(i))));
    }
    H2STAT.output.flush();
  }
  H2STAT.move = Hpgl2State::moved;
  H2STAT.absoluteNext = true;
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(H2STAT.pendingError);
    case DriverFunction::update:
      return H2STAT.output.flush();
    case DriverFunction::writeTool:
      return escapeFunction();
    default:
      return;
  }
}

}  // namespace
}  // namespace quandel::hpgl2

void quandel::H2DRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) hpgl2::H2ORDR();
  if (MODE == DriverMode::function) hpgl2::performFunction();
}
