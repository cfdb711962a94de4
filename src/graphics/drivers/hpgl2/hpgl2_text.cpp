// Labels of the HP-GL/2 driver, fitted into the box that the kernel gives.
#include <array>
#include <cmath>
#include <utility>

#include "graphics/drivers/contract/device_letters.h"
#include "graphics/drivers/contract/plotter_label.h"
#include "graphics/drivers/hpgl2/hpgl2_state.h"

namespace quandel::hpgl2 {
namespace {

// The plotter's numbers of the national character sets, by language from 0 on.
constexpr std::array symbolSets = {0, 21, 4, 19, 39, 38, 37, 9, 83, 21, 4, 19};

// The values that putFont writes after the SD keys 7, 6, 5 and 2, in this order of members.
struct Font {
  int typeface, weight, posture, spacing;
};
constexpr std::array<Font, 8> fonts = {{{48, 0, 0, 1},
                                        {52, 0, 0, 1},
                                        {5, 0, 0, 1},
                                        {5, 0, 1, 1},
                                        {52, 3, 0, 1},
                                        {101, 0, 0, 1},
                                        {5, 3, 0, 1},
                                        {3, 0, 0, 0}}};

// Defines the font with SD and selects it with SS. It compares symbol sets, not languages: 1 and 9
// share set 21, so changing between them sends nothing.
void putFont() {
  Hpgl2State::Text& text = H2STAT.text;
  const int symbolSet = symbolSets[text.language];
  if (symbolSet == text.symbolSet && text.font == text.fontSent) return;
  text.symbolSet = symbolSet;
  text.fontSent = text.font;
  const Font& font = fonts[text.font];
  H2PUTS("SD1,");
  H2INT(symbolSet);
  H2PUTS(",2,");
  H2INT(font.spacing);
  H2PUTS(",5,");
  H2INT(font.posture);
  H2PUTS(",6,");
  H2INT(font.weight);
  H2PUTS(",7,");
  H2INT(font.typeface);
  H2PUTS("SS");
}

void putPair(std::string_view command, float first, float second) {
  H2PUTS(command);
  H2REAL(first);
  H2PUTS(",");
  H2REAL(second);
}

// Sends size, direction, spacing and slant where they differ noticeably. The stored values change
// only when sent, so small differences are measured from what the plotter has and cannot pile up
// unnoticed.
void putLabelAttributes(const PlotterLabel& label) {
  Hpgl2State::Text& text = H2STAT.text;
  const auto differs = [](float a, float b, float noticeable) {
    return std::abs(a - b) > noticeable;
  };
  constexpr float smallStep = 0.0005F;
  if (differs(label.width, text.width, smallStep) ||
      differs(label.height, text.height, smallStep)) {
    text.width = label.width;
    text.height = label.height;
    putPair("SI", text.width, text.height);
  }
  if (differs(label.run, text.run, 1) || differs(label.rise, text.rise, 1)) {
    text.run = label.run;
    text.rise = label.rise;
    putPair("DI", text.run, text.rise);
  }
  // A fraction of the letter width: factor 0.5 gives 0.4 extra, and factor 1 gives -0.3, which
  // moves the letters closer.
  const float space = (0.7F - text.widthFactor) / text.widthFactor;
  if (differs(space, text.extraSpace, smallStep)) {
    text.extraSpace = space;
    H2PUTS("ES");
    H2REAL(space);
  }
  if (label.slant != text.slant) {
    constexpr float noticeable = 0.01F;
    text.slant = label.slant;
    H2PUTS("SL");
    // SL without a number sets the letters upright.
    if (std::abs(label.slant) >= noticeable) H2REAL(label.slant);
  }
}

}  // namespace

// Works out the label's size and direction, then lets writeOrDraw split the text between write,
// for codes the plotter prints, and moveOrDraw, for letters drawn as strokes. Without a label
// nothing is shown, but the current point still advances to the end.
void H2TEXT(std::string_view text) {
  // A copy, since write and moveOrDraw both change H2STAT.current while the text is being put out.
  const TextPlace place = {H2STAT.current, H2STAT.end, H2STAT.auxiliary, H2STAT.text.widthFactor,
                           H2STAT.text.heightFactor};
  const auto label = plotterLabel(place.start, place.end, place.top, text.size(), place.widthFactor,
                                  place.heightFactor);
  bool isWritten = false;  // a part of it
  const auto write = [&](const std::string& codes, DevicePoint start, DevicePoint end) {
    H2STAT.current = start;
    H2ATTR();
    // The first part goes to its place absolutely, later ones by a step from the calculated end of
    // the part before. After an earlier text with no move between, the label continues where the
    // plotter stands.
    if (H2STAT.move == Hpgl2State::moved) (isWritten ? liftTo : jumpTo)(H2STAT.position());
    endPolyline();
    putFont();
    putLabelAttributes(*label);
    H2PUTS("LB");
    H2PUTS(codes);
    H2STAT.output.put(endOfLabel);
    H2STAT.lastSent = wholeUnits(end);
    H2STAT.absoluteNext = false;
    H2STAT.move = Hpgl2State::afterLabel;
    isWritten = true;
  };
  // Only a text that was shown can be continued.
  if (!label) H2STAT.move = Hpgl2State::moved;
  if (label) {
    // Drawn letters must not take on the dashes of the lines, so the wanted mode is set aside
    // until the text is done.
    const int lineMode = std::exchange(H2STAT.wanted.lineMode, lineTypes::solid);
    writeOrDraw(text, H2STAT.text.language, place, write, moveOrDraw);
    H2STAT.wanted.lineMode = lineMode;
    // The end of a label is only calculated, so whatever follows the text starts from absolute
    // coordinates.
    H2STAT.absoluteNext = H2STAT.absoluteNext || isWritten;
  }
  H2STAT.current = place.end;
}

}  // namespace quandel::hpgl2
