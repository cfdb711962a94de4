// The frame of a metafile: its description and defaults, the pictures, the end.
#include <algorithm>
#include <array>
#include <initializer_list>
#include <string>

#include "graphics/drivers/cgm/cgm_state.h"
#include "graphics/drivers/contract/driver_services.h"
#include "graphics/drivers/contract/start_colours.h"
#include "platform/number_editing.h"

namespace quandel::cgm {
namespace {

constexpr int highestColour = 255;

// ---- Elements that only the beginning has ----

// Precisions differ between the encodings: bits in two of them, the limits in clear text.
void putPrecision(int id, int character, int binary, std::initializer_list<int> clearText) {
  CGKEYW(1, id);
  if (CGMBUF.encoding == Encoding::clearText) {
    for (const int limit : clearText) CGINTW(limit);
  } else {
    CGINTW(CGMBUF.encoding == Encoding::binary ? binary : character);
  }
  CGENDE();
}

// Has to agree with addFixedPoint and stepsOf, whose steps of 1/65536 are the 16 fraction bits and
// the exponent -16 announced here. It is sent twice, in the description as (1, 5) and among the
// defaults as (3, 2).
void putRealPrecision(int elementClass, int id) {
  constexpr int significantDigits = 5;
  CGKEYW(elementClass, id);
  switch (CGMBUF.encoding) {
    case Encoding::character:  // bits, smallest and usual exponent, none is written
      CGINTW(std::array{16, -16, -16, 1});
      break;
    case Encoding::binary:  // fixed point: bits before and after it
      CGINTW(std::array{1, 16, 16});
      break;
    case Encoding::clearText:
      CGREAL(-highestNumber);
      CGREAL(highestNumber);
      CGINTW(significantDigits);
      break;
  }
  CGENDE();
}

void putName() {
  CGKEYW(0, 1);
  // No character stands for another one.
  if (CGMBUF.encoding == Encoding::character) CGMBUF.output.put("\x1B\\");
  constexpr std::size_t longestName = 64;
  putString(("CGM " + SYSTXT(5)).substr(0, longestName));
  CGENDE();
}

// A reader decodes the rest by these numbers, so they have to match what the writing functions do:
// CGINTW limits to 32767, CGCOLR writes eight bits per part, and CGCTAB stops at index 255.
void putDescription() {
  CGKEYW(1, 1);
  CGINTW(1);
  CGENDE();
  CGKEYW(1, 2);
  putString("PLOV-F: CGM driver 1994-06");
  CGENDE();
  CGKEYW(1, 3);
  putChoice(1, "REAL");
  CGENDE();
  putPrecision(4, 16, 16, {-highestNumber, highestNumber});
  putRealPrecision(1, 5);
  putPrecision(6, 14, 16, {-8191, 8191});
  putPrecision(7, 8, 8, {255});
  putPrecision(8, 16, 16, {highestNumber});
  putPrecision(9, highestColour, highestColour, {highestColour});
  CGKEYW(1, 10);
  CGCOLR({0, 0, 0});
  CGCOLR({255, 255, 255});
  CGENDE();
}

// The drawing set with the control elements.
void putElementList() {
  CGKEYW(1, 11);
  if (CGMBUF.encoding == Encoding::binary) {
    // One entry, the pair -1 and 1, which stands for the same set as the words below.
    CGINTW(std::array{1, -1, 1});
  } else {
    putString(CGMBUF.encoding == Encoding::character ? "A" : "DRAWINGPLUS");
  }
  CGENDE();
}

// The 7-bit national sets of the languages 1 to 11.
void putCharacterSets() {
  CGKEYW(1, 14);
  // The place in this string, counted from 1, is the number of the set, so a repeated character
  // must stay: dropping it would shift the later languages.
  for (const char designation : std::string_view("B`GKfAYZL`H")) {
    putChoice(0, "STD94");
    putString({&designation, 1});
  }
  CGENDE();
}

void putDefaults(std::span<const ColourTriple> colours) {
  // Opens the defaults without CGENDE; the elements up to the second (1, 12) belong to them, and
  // that second one does need CGENDE.
  CGKEYW(1, 12);
  putRealPrecision(3, 2);
  CGKEYW(2, 4);
  putChoice(0, "ABS");
  CGENDE();
  if (CGMSTA.surface.hasExtent) {
    CGKEYW(2, 6);
    putPoint({0, 0});
    putPoint({CGMSTA.surface.width, CGMSTA.surface.height});
    CGENDE();
  }
  CGKEYW(5, 11);
  putChoice(2, "STROKE");
  CGENDE();
  CGATTR(CGMSTA.sent.language, CGMSTA.startLanguage);
  CGCTAB(0, colours);
  CGKEYW(1, 12);
  CGENDE();
}

// ---- Pictures ----

void forgetWhatWasSent() {
  CGMSTA.sent = {};
  // The defaults of the metafile already set this language, so a picture repeats it only after a
  // change.
  CGMSTA.sent.language.sent = CGMSTA.startLanguage;
  for (DefinedPattern& pattern : CGMSTA.patterns) pattern.sent = false;
  CGMSTA.generatedPatterns = {};
}

// A picture begins with the colours of the metafile: those that were defined later come again.
void putOwnColours() {
  std::vector<ColourTriple> run;
  int first = 0;
  for (const auto& [index, colour] : CGMSTA.ownColours) {
    // Neighbouring indexes share one table: 3, 4, 5 and 9 give a table of three from 3 and a table
    // of one from 9.
    if (!run.empty() && index != first + static_cast<int>(run.size())) {
      CGCTAB(first, run);
      run.clear();
    }
    if (run.empty()) first = index;
    run.push_back(colour);
  }
  if (!run.empty()) CGCTAB(first, run);
}

void beginPicture() {
  forgetWhatWasSent();
  CGMSTA.picture.isAwaited = false;
  ++CGMSTA.picture.number;
  CGKEYW(0, 3);
  putString("PICTURE " + integerColumns(CGMSTA.picture.number, 3, 3));
  CGENDE();
  CGKEYW(2, 7);
  CGCOLR(CGMSTA.background);
  CGENDE();
  if (CGMSTA.surface.metric) {
    constexpr float millimetres = 10;
    CGKEYW(2, 1);
    putChoice(1, "METRIC");
    putScaleFactor(millimetres);
    CGENDE();
  }
  CGKEYW(0, 4);
  CGENDE();
  CGMSTA.picture.open = true;
  // Colour tables belong in the picture body, so they wait for the (0, 4) above.
  putOwnColours();
}

}  // namespace

void CGBEGM(bool WHITE) {
  std::array<ColourTriple, fileColours> colours;  // from black on white
  std::copy_n(startColours.begin(), colours.size(), colours.begin());
  // Index 0 is the background: the swap gives white on black, and CGCTAB hands the colour on to
  // beginPicture through CGMSTA.background.
  if (!WHITE) std::swap(colours[0], colours[1]);
  putName();
  putDescription();
  putElementList();
  putCharacterSets();
  putDefaults(colours);
}

// CGPICT only sets the flag; the picture itself starts here, so ending the metafile first leaves
// no empty picture. Further calls do nothing until the next CGPICT.
void beginAwaitedPicture() {
  if (CGMSTA.picture.isAwaited) beginPicture();
}

void CGPICT(int MODE) {
  constexpr int endOfMetafile = 255;
  if (CGMSTA.picture.open) {
    // Whatever endArea and CGPLIN still write has to land before the end of this picture.
    endArea();
    CGPLIN();
    CGKEYW(0, 5);
    CGENDE();
    CGMSTA.picture.open = false;
  }
  CGMSTA.picture.isAwaited = MODE != endOfMetafile;
  if (CGMSTA.picture.isAwaited) return;
  CGKEYW(0, 2);
  CGENDE();
  CGMBUF.output.stop();
}

void CGCTAB(int FIRST, std::span<const ColourTriple> COLOURS) {
  if (FIRST < 0 || FIRST > highestColour || COLOURS.empty()) return;
  // Cuts at index 255: ten colours from 250 keep the first six.
  COLOURS =
      COLOURS.first(std::min(COLOURS.size(), static_cast<std::size_t>(highestColour - FIRST + 1)));
  // A collected line goes out ahead of the new colours, and ahead of CGKEYW, as it is an element
  // itself.
  CGPLIN();
  CGKEYW(5, 34);
  CGINTW(FIRST);
  if (CGMBUF.encoding == Encoding::character) CGINTW(0);  // a plain list
  for (const ColourTriple& colour : COLOURS) CGCOLR(colour);
  CGENDE();
  if (FIRST == 0) CGMSTA.background = COLOURS.front();
}

}  // namespace quandel::cgm
