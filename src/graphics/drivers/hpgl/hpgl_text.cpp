// Labels of the HP-GL driver, fitted into the box that the kernel gives.
#include <array>
#include <cmath>
#include <cstddef>
#include <utility>

#include "graphics/drivers/contract/device_letters.h"
#include "graphics/drivers/contract/plotter_label.h"
#include "graphics/drivers/hpgl/hpgl_state.h"

namespace quandel::hpgl {
namespace {

// ---- National letters of the smaller models: a letter and an accent that is drawn over it ----

constexpr std::string_view nationalCodes = "'@[\\]^`{|}~";
using Replacements = std::array<std::string_view, 11>;
// The row is the variant that replacementsOfLanguage gives, the column the position of the code in
// nationalCodes. In row 1, '[' is at position 2 and becomes "A{". A new code needs an entry at the
// same place in each row.
constexpr std::array<Replacements, 8> replacements = {{
    {"'", "@", "\\", "[", "A|", " ", "`", "^", "]", "a~", " "},
    {"'", "@", "A{", "O{", "A|", " ", "`", "a}", "o}", "a~", " "},
    {"~", "@", "A{", "O{", "U{", " ^", " `", "a}", "o}", "u}", " "},
    {"~", "a`", " |", "\\", " ", " ^", " `", "e'", "u`", "e`", " }"},
    {"~", "@", " |", "\\", "e'", " ^", "u`", "a`", "o`", "e`", "i`"},
    {" '", "@", "\\", "N|", "#", " ^", "`", " ", "n~", "c", " ~"},
    {" '", "@", "A|", "C", "O|", " ^", "`", "a~", "c", "o~", " "},
    {"~", "E", "A{", "O{", "A|", "U{", "e'", "a}", "o}", "a|", "u}"},
}};
// Indexed by the language itself, from 0 to 11, while characterSets begins with language 1. With
// -1 the national codes stay as they are. Languages 3 and 10 share row 1.
constexpr std::array<int, 12> replacementsOfLanguage = {-1, -1, 0, 1, 2, 3, -1, 4, 5, 6, 1, 7};

// The result can be longer than the text, since one code may give two characters. HPTEXT therefore
// fits the label by the size of the text before this replacement.
std::string accented(std::string_view text, int language) {
  const int variant = replacementsOfLanguage[language];
  std::string letters;
  for (const char character : text) {
    const std::size_t position = nationalCodes.find(character);
    // This looks at the incoming code, so the '#' that ']' becomes in language 8 is kept.
    if (character == '#' && (language == 8 || language == 9)) {
      letters += ' ';
    } else if (character == '_') {
      letters += " _";
    } else if (variant >= 0 && position != std::string_view::npos) {
      letters += replacements[variant][position];
    } else {
      letters += character;
    }
  }
  return letters;
}

// ---- Attributes ----

void putPair(std::string_view command, float first, float second) {
  HPPUTS(command);
  HPPUTR(first);
  HPPUTS(",");
  HPPUTR(second);
}

// Answers the character set of the language.
int selectLetters() {
  const std::size_t language = static_cast<std::size_t>(HPSTAT.text.language);
  const int characterSet = HPSTAT.characterSets[language - 1];
  if (characterSet == HPSTAT.text.characterSet) return characterSet;
  interruptList();
  HPPUTS("CS");
  HPPUTI(characterSet);
  return HPSTAT.text.characterSet = characterSet;
}

// Compares the label with what the plotter was last sent and writes the differences. Each new
// value must be stored along with its command, or later labels would rely on a wrong state.
void putAttributes(const PlotterLabel& label) {
  HpglState::Text& text = HPSTAT.text;
  const auto differs = [](float a, float b, float noticeable) {
    return std::abs(a - b) > noticeable;
  };
  if (text.symbols) HPPUTS("SS");
  text.symbols = false;
  if (differs(label.width, text.width, 0.01F) || differs(label.height, text.height, 0.01F)) {
    text.width = label.width;
    text.height = label.height;
    putPair("SI", text.width, text.height);
  }
  if (differs(label.run, text.run, 1) || differs(label.rise, text.rise, 1)) {
    text.run = label.run;
    text.rise = label.rise;
    putPair("DI", text.run, text.rise);
  }
  if (HPSTAT.model > 7549) {
    // Extra space as a part of the letter's own size: factors of 2/3 and 1/2 give 0, while 0.5 and
    // 0.4 give 0.333 and 0.25.
    const float space = 2 / (3 * text.widthFactor) - 1, line = 1 / (2 * text.heightFactor) - 1;
    if (space != text.extraSpace || line != text.extraLine) {
      text.extraSpace = space;
      text.extraLine = line;
      putPair("ES", space, line);
    }
  }
  if (label.slant != text.slant) {
    constexpr float noticeable = 0.01F;
    HPPUTS("SL");
    // SL without a number makes the letters upright again.
    if (std::abs(label.slant) >= noticeable) HPPUTR(label.slant);
    text.slant = label.slant;
  }
}

}  // namespace

void HPTEXT(std::string_view text) {
  HpglState& plotter = HPSTAT;
  makeReady();
  const TextPlace place = {plotter.current, plotter.end, plotter.auxiliary,
                           plotter.text.widthFactor, plotter.text.heightFactor};
  const auto label = plotterLabel(place.start, place.end, place.top, text.size(), place.widthFactor,
                                  place.heightFactor);
  // Writes one piece of the text as a label. It runs from writeOrDraw below, where a label is
  // known to exist, so that label may be dereferenced.
  const auto write = [&](const std::string& codes, DevicePoint start, DevicePoint end) {
    plotter.current = start;
    const int characterSet = selectLetters();
    // After another label the pen already stands where this one goes on, so no move is sent.
    if (plotter.move == HpglState::moved) movePen(plotter.position());
    raisePen();
    putAttributes(*label);
    const bool hasAccents = characterSet >= 2 && characterSet <= 4;
    HPSTAT.pageIsUsed = true;
    HPPUTS("LB");
    HPPUTS(hasAccents ? accented(codes, plotter.text.language) : codes);
    // Until this character comes, the plotter takes all that follows as letters.
    plotter.output.put(endOfLabel);
    plotter.lastSent = wholeUnits(end);
    // The end is calculated, not reported by the plotter. Steps from there keep strokes drawn
    // between two pieces next to the letters.
    plotter.pair = HpglState::relative;
    plotter.move = HpglState::afterLabel;
  };
  // Only a text that was shown can be continued.
  if (!label) plotter.move = HpglState::moved;
  if (label) {
    // Signs that moveOrDraw draws as strokes must not be dashed, so the user's line mode is put
    // aside until the text is done.
    const int lineMode = std::exchange(plotter.lineMode, lineTypes::solid);
    writeOrDraw(text, plotter.text.language, place, write, moveOrDraw);
    plotter.lineMode = lineMode;
    // What follows the text is placed by its true coordinates again, so a difference in letter
    // widths isn't carried on.
    plotter.pair = HpglState::absolute;
  }
  plotter.current = place.end;
}

}  // namespace quandel::hpgl
