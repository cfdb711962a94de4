/*
 * Drives a raster terminal by operation numbers. The caller puts its values into the shared
 * RASTERTERMINAL and calls RTDRIV, which copies settings from given to current, reads or writes a
 * line, or sets up the terminal. Setting up fills the colour table from a colour map file, or from
 * the built-in colours and ramps when the map yields none. Operation 1 resets the current
 * settings, so it belongs before those that change them.
 */
#include "shell/family/raster_terminal.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

#include "foundation/shell_services.h"
#include "foundation/text/text_fields.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "shell/family/family_files.h"

namespace quandel {

RasterTerminal RASTERTERMINAL;

namespace {

// Must stay the number that the family files use for the colour map, as name and extension follow
// from it.
constexpr int colourMapFile = 28;
// Characters in a word: textWords counts in these, and the longest input line is 80 * 4 = 320
// characters.
constexpr int wordLength = 4;

constexpr ColourLevels fixedColours[] = {
    {255, 255, 255},  // white
    {255, 0, 0},      // red
    {255, 178, 0},    // orange
    {255, 255, 0},    // yellow
    {0, 255, 0},      // green
    {0, 0, 255},      // blue
    {255, 0, 255},    // magenta
    {0, 0, 0},        // black
    {110, 110, 110}, {140, 140, 140}, {160, 160, 160}, {210, 210, 210},
};

struct Ramp {
  int count;
  ColourLevels start, end;
};
// The counts add up to 86. Behind the 12 fixed colours, the ramps therefore fill indexes 13 to 98.
constexpr Ramp ramps[] = {
    {10, {0, 0, 255}, {0, 255, 255}}, {4, {0, 255, 200}, {0, 255, 0}},
    {4, {80, 255, 0}, {200, 255, 0}}, {5, {255, 255, 0}, {255, 150, 0}},
    {10, {255, 130, 0}, {255, 0, 0}}, {21, {30, 30, 30}, {250, 250, 250}},
    {10, {60, 0, 0}, {255, 0, 0}},    {11, {0, 60, 0}, {0, 255, 0}},
    {11, {0, 0, 60}, {0, 0, 255}},
};

// The colour index of a letter and a level from 1, 0 when there is none: 31 levels for the first
// letter, 21 for each of the others.
int colourIndex(char letter, int level) {
  constexpr std::string_view letters = "CWROYGBVP";
  constexpr int firstIndex = 13, firstCount = 31, otherCount = 21;
  const std::size_t group = letters.find(letter);
  if (group == letters.npos || level < 1 || level > (group == 0 ? firstCount : otherCount))
    return 0;
  // For R, the third letter, 31 + 1 * 21 = 52 indexes come before, so R1 is 13 + 52 = 65. The last
  // one, P21, is 211.
  const int before = group == 0 ? 0 : firstCount + (static_cast<int>(group) - 1) * otherCount;
  return firstIndex + before + level - 1;
}

// Takes one line of a colour map; false when it is none.
bool takeColour(std::string_view line, std::span<ColourLevels> colours) {
  for (const std::string_view beginning : {"U S C ", "U S COL "}) {
    // A line that ends right after the beginning has no letter, and reading one would go past its
    // end.
    if (!line.starts_with(beginning) || line.size() == beginning.size()) continue;
    // Starts behind the letter, so that in "R1 1.0 0.5 0" the level 1 is read first, then the
    // three parts.
    std::istringstream values{std::string(line.substr(beginning.size() + 1))};
    int level = 0;
    double red = 0, green = 0, blue = 0;
    if (!(values >> level >> red >> green >> blue)) return false;
    const int index = colourIndex(line[beginning.size()], level);
    if (index < 1 || index > static_cast<int>(colours.size())) return false;
    const auto levels = [](double part) {
      // Parts outside 0 to 1 are cut to that range. Adding 0.5 rounds to the nearest level: 0.5
      // gives 128.
      return static_cast<int>(std::clamp(part, 0.0, 1.0) * 255 + 0.5);
    };
    colours[index - 1] = {levels(red), levels(green), levels(blue)};
    return true;
  }
  return false;
}

void initialise() {
  RasterTerminal& terminal = RASTERTERMINAL;
  terminal.description = {679, 480, -32767, 32767, 1.0F / 679, 7, 9, {96, 53}, {9, 3, 2, 6, 4}, {}};
  terminal.current = {};
  RTCOLS();
  // Has to follow RTCOLS, which sets the number of groups, and the assignment of the description
  // above, which clears this field.
  terminal.description.colourGroups = {terminal.colourGroups, terminal.colourGroups};
}

void writeText() {
  const RasterTerminal& terminal = RASTERTERMINAL;
  // A negative count is taken as 0 and writes an empty line.
  const auto length = static_cast<std::size_t>(std::max(terminal.textWords, 0) * wordLength);
  (void)writeLine(terminal.outputUnit, trimmed(std::string_view(terminal.text).substr(0, length)));
}

}  // namespace

void RTDRIV(int OPERATION) {
  RasterTerminal& terminal = RASTERTERMINAL;
  const RasterTerminal::Parameters& given = terminal.given;
  switch (OPERATION) {
    case 1:
      return initialise();
    case 10:
      terminal.current.operation10 = given.operation10;
      break;
    case 11:
      // A value of 0 or less keeps the present setting, unlike the other operations that copy one.
      if (given.operation11 > 0) terminal.current.operation11 = given.operation11;
      break;
    case 21:
      return RTLINE(terminal.prompt, terminal.inputUnit, terminal.outputUnit, terminal.text);
    case 22:
      return writeText();
    case 25:
      terminal.current.operation25 = given.operation25;
      break;
    case 31:
      terminal.current.operation31 = given.operation31;
      break;
    case 33:
      terminal.current.operation33 = given.operation33;
      break;
    case 34:
      terminal.flag = false;
      break;
    case 35:
      terminal.current.operation35 = given.operation35;
      break;
    default:
      break;
  }
}

void RTLINE(std::string_view PROMPT, int INPUTUNIT, int OUTPUTUNIT, std::string& LINE) {
  constexpr std::size_t longestLine = 80 * wordLength;
  constexpr int mostAttempts = 10;
  // The prompt is shown again before each attempt. After ten failed reads the caller gets "/
  // FINISH", so input that has ended cannot hold it in a loop.
  for (int attempt = 0; attempt < mostAttempts; ++attempt) {
    if (!PROMPT.empty()) (void)writeLine(OUTPUTUNIT, PROMPT);
    if (readLine(INPUTUNIT, LINE) != ioSuccess) continue;
    LINE = trimmed(std::string_view(LINE).substr(0, longestLine));
    return;
  }
  LINE = "/ FINISH";
}

void RTCOLS() {
  RasterTerminal& terminal = RASTERTERMINAL;
  terminal.colourGroups = 12;
  // Clears what an earlier set-up left: a map may set just a few colours, and the others must be
  // blank.
  terminal.colours.fill({});
  if (RTCMAP(terminal.colours) == 0) {
    std::ranges::copy(fixedColours, terminal.colours.begin());
    // Indexes count from 1, so the first ramp starts at 13, and each one starts where the last
    // ended.
    int first = std::size(fixedColours) + 1;
    for (const Ramp& ramp : ramps) {
      RTRAMP(ramp.start, ramp.end, ramp.count, first, terminal.colours);
      first += ramp.count;
    }
  }
  for (std::size_t i = 0; i < terminal.letters.size(); ++i) {
    // 64 + 1 is the ASCII code of A, so the letters run on from there.
    terminal.letters[i] = static_cast<char>(64 + i + 1);
  }
}

int RTCMAP(std::span<ColourLevels> COLOURS) {
  // The test comes first, as a map is optional; without one the answer is 0 and the built-in
  // colours are used.
  if (FAMOPN(-colourMapFile, "", familyFormatted, familyRead) != 1) return 0;
  if (FAMOPN(colourMapFile, "", familyFormatted, familyRead) != 0) return 0;
  int count = 0;
  std::string line;
  // The first line that is not a colour ends the reading, so colours behind it are not taken.
  while (readLine(familyUnit(colourMapFile), line) == ioSuccess && takeColour(line, COLOURS))
    ++count;
  FAMCLS(colourMapFile);
  return count;
}

void RTRAMP(const ColourLevels& START, const ColourLevels& END, int COUNT, int FIRST,
            std::span<ColourLevels> COLOURS) {
  const auto part = [&](int start, int end, int k) {
    // The step is a whole number: green in the first ramp rises by 255 / 9 = 28 and ends at 252.
    // The lower limit of 1 keeps a ramp of one colour from dividing by zero.
    return std::abs(start) + k * ((end - start) / std::max(COUNT - 1, 1));
  };
  for (int k = 0; k < COUNT; ++k) {
    const int index = FIRST + k;
    // A ramp that runs past the table is cut off there.
    if (index < 1 || index > static_cast<int>(COLOURS.size())) return;
    COLOURS[index - 1] = {part(START.red, END.red, k), part(START.green, END.green, k),
                          part(START.blue, END.blue, k)};
  }
}

// Ends the program with status 1 once the message is written.
void RTNOTL(int DRIVER) {
  (void)writeLine(RASTERTERMINAL.outputUnit, "**** FATAL ERROR :  DEVICE DRIVER <" +
                                                 std::to_string(DRIVER) + "> NOT LOADED ****");
  STOPRG(1);
}

}  // namespace quandel
