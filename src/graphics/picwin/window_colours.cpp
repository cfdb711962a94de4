// The colours of the picture windows, and the colour indexes they have on the current display.
#include <algorithm>
#include <array>

#include "foundation/messages/message_library.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"

namespace quandel {

// Indexes are held by colour number, and -1 marks a colour that has none yet. The highest index
// given out is kept in used, from which SETCOL continues.
ColourAssignment COLOURINDEXES;

namespace {

struct NamedColour {
  float hue = 0, lightness = 0, saturation = 0;
};

// These two lie just below the 18 from which ICLTAB numbers the colours of a screen, so they do
// not collide.
constexpr int darkBlueIndex = 16, greenIndex = 17;

// Number 1 first.
constexpr std::array<NamedColour, lastColourNumber> namedColours = {{
    {310, 0.3F, 1}, {310, 0.5F, 1}, {310, 0.7F, 1},  // violet
    {200, 0.3F, 1}, {200, 0.5F, 1}, {200, 0.7F, 1},  // blue
    {120, 0.3F, 1}, {120, 0.5F, 1}, {120, 0.7F, 1},  // green
    {60, 0.3F, 1},  {60, 0.5F, 1},  {60, 0.7F, 1},   // yellow
    {30, 0.3F, 1},  {30, 0.5F, 1},  {30, 0.7F, 1},   // orange
    {0, 0.3F, 1},   {0, 0.5F, 1},   {0, 0.7F, 1},    // red
    {0, 1, 0},                                       // white
    {0, 0.4F, 0},                                    // middle grey
    {0, 0, 0},                                       // black
    {0, 0.5F, 0},   {0, 0.75F, 0},  {0, 0.94F, 0},   // grey
}};

int& indexOf(int number) { return COLOURINDEXES.indexes[number]; }

// A number without a colour is taken as white.
int knownColour(int number) {
  return number >= 1 && number <= lastColourNumber ? number : whiteColour;
}

// The number is not checked here; it has to be one that namedColours holds, as after knownColour.
void define(int index, int number) {
  const NamedColour& colour = namedColours[number - 1];
  COTHLS(index, std::array{colour.hue}, std::array{colour.lightness},
         std::array{colour.saturation});
}

// Never below 1, even without a display.
int highestIndex() {
  const DisplaySlot* display = DSPTAB.lastSlot();
  return std::max(display ? display->colours : 0, 1);
}

// Another shade of the same colour, or else the last colour of the device.
int substituteOf(int number) {
  // The first of the three shades: 7, 8 and 9 all give 7. The search runs from dark to light, so
  // number 8 takes the index of 7 before that of 9.
  const int first = (number - 1) / 3 * 3 + 1;
  for (int shade = first; shade < first + 3; ++shade) {
    if (indexOf(shade) >= 0) return indexOf(shade);
  }
  return highestIndex();
}

void assignAll(int index, int blackIndex) {
  for (int number = 1; number <= lastColourNumber; ++number) indexOf(number) = index;
  // After the loop, which has just given black the common index too.
  indexOf(blackColour) = blackIndex;
}

}  // namespace

void ICLTAB(bool DEFINE, int KIND) {
  constexpr int firstOfScreen = 18;
  // The null device keeps the indexes of the display before it and replaces only those of white
  // and black.
  if (KIND != DisplaySlot::nullDevice) COLOURINDEXES.indexes.fill(-1);
  switch (KIND) {
    case DisplaySlot::ordinary:
      indexOf(whiteColour) = 1;
      indexOf(blackColour) = 0;
      break;
    case DisplaySlot::hardcopy:
    case DisplaySlot::screen:
    case DisplaySlot::definedElsewhere:
      for (int number = 1; number <= lastColourNumber; ++number) {
        indexOf(number) = firstOfScreen + number - 1;
      }
      // Has to come before white is set to 1, because it takes over the index that the loop gave
      // to white.
      indexOf(middleGreyColour) = indexOf(whiteColour);  // which has one of its own
      indexOf(whiteColour) = 1;
      indexOf(blackColour) = 0;
      break;
    case DisplaySlot::oneColour:
      assignAll(1, 0);
      break;
    case DisplaySlot::oneColourInverted:
      assignAll(0, 1);
      break;
    case DisplaySlot::nullDevice:
      indexOf(whiteColour) = 0;
      indexOf(blackColour) = 1;
      break;
    case DisplaySlot::sixteenColours: {
      // In order of colour number, starting at 1. Several shades share an index, and numbers
      // beyond the list keep -1 until SETCOL gives them one.
      constexpr std::array indexes = {4, 4,  4,  4,  4,  4, 8,  3, 9,  7, 7,
                                      7, 10, 11, 12, 13, 2, 14, 1, 15, 0};
      std::ranges::copy(indexes, COLOURINDEXES.indexes.begin() + 1);
      break;
    }
    default:
      MSGSYSERR("ICLTAB");
  }
  COLOURINDEXES.used = std::max(std::ranges::max(COLOURINDEXES.indexes), 1);
  // Without DEFINE only the table changes and no colour is sent to the device.
  if (!DEFINE || KIND == DisplaySlot::definedElsewhere) return;

  constexpr int lastOfDevice = 7;
  for (int number = 1; number <= lastColourNumber; ++number) {
    // Indexes up to 7 keep the colours of the device, and the -1 of an unassigned colour is
    // skipped as well. With sixteen colours the three yellows share 7 and stay undefined, while
    // dark green is defined at 8.
    if (indexOf(number) > lastOfDevice) define(indexOf(number), number);
  }
  if (KIND == DisplaySlot::oneColour || KIND == DisplaySlot::oneColourInverted) {
    define(darkBlueIndex, blackColour);
    define(greenIndex, blackColour);
  } else {
    TWOCOL(darkBlueIndex, greenIndex);
  }
}

void SETCOL(int NUMBER) {
  const int number = knownColour(NUMBER);
  // A colour gets its index on first use, while the device has room: after an ordinary display
  // used is 1, so the first new colour gets 2. Once the room is gone, colourIndex finds a
  // substitute.
  if (number != blackColour && indexOf(number) < 0 && COLOURINDEXES.used < highestIndex()) {
    indexOf(number) = ++COLOURINDEXES.used;
    define(indexOf(number), number);
  }
  COTIND(colourIndex(number));
}

// Only looks up and gives out no index; a colour that needs one of its own has to go through
// SETCOL first.
int colourIndex(int wanted) {
  const int number = knownColour(wanted);
  if (number == blackColour) return 0;
  if (indexOf(number) >= 0) return indexOf(number);
  return COLOURINDEXES.used < highestIndex() ? COLOURINDEXES.used : substituteOf(number);
}

// The callers choose the indexes, but the colours are fixed: A becomes a dark blue and B a green,
// in shares of red, green and blue.
void TWOCOL(int A, int B) {
  COTRGB(A, std::array{0.048F}, std::array{0.254F}, std::array{0.603F});
  COTRGB(B, std::array{0.273F}, std::array{0.605F}, std::array{0.137F});
}

// Run ICLTAB first, since the window colours are looked up in its table. Windows are made in
// ascending number, so a parent with a lower number than its child is there before it.
void createPictureWindows() {
  constexpr int topLevel = 1, child = 2;
  for (int number = 2; number <= PWDTAB.highest; ++number) {
    const PictureWindow& window = PWDTAB.at(number);
    if (!window.isDefined) continue;
    // Hidden, and somewhere in its parent: PWDSIZ places and shows it.
    DEVOPT(std::array{1, colourIndex(window.colour), 10, 23, 6, 36, 10, 0, 0, 0, 0, 0});
    NITDWI(number, window.parent > 0 ? child : topLevel, window.parent);
  }
}

}  // namespace quandel
