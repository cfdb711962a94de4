/*
 * Fills the colour table of the current device and selects the colour for later drawing. COTRGB
 * and COTHLS hand three parallel lists to COLDEF, which checks and converts each triple and then
 * sends the table to a true-colour device, or reduces each colour to a pen number kept in the
 * device slot. COTIND takes the same two ways: it sends the index itself, or the pen found under
 * it. A definition therefore belongs to the device that was current when it was made.
 */
#include "graphics/kernel/colours.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "graphics/kernel/graphics_errors.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum ColourRoutine { cotind = 200, cotrgb = 201, cothls = 202 };

constexpr int highestIndex = 32767;
constexpr int pens = 8;

struct Colour {
  float red = 0, green = 0, blue = 0;
};

// m1 and m2 are the lowest and highest level of the three parts, which read the same curve a third
// of a turn apart. Hue 0, lightness 0.5 and saturation 1 give m2 = 1 and m1 = 0, and so red 1,
// green 0 and blue 0.
Colour HLSRGB(float hue, float lightness, float saturation) {
  constexpr float grey = 0.00000001F;
  if (saturation < grey) return {lightness, lightness, lightness};
  const float m2 = lightness <= 0.5F ? lightness * (1 + saturation)
                                     : lightness + saturation - lightness * saturation;
  const float m1 = 2 * lightness - m2;
  return {HLSVAL(m1, m2, hue + 120), HLSVAL(m1, m2, hue), HLSVAL(m1, m2, hue - 120)};
}

// Cuts off and does not round: 0.5 becomes 127, and only a full 1 gives 255.
int inBytes(float part) { return static_cast<int>(part * 255); }

// A definition goes to the device at once, also while the picture is only being recorded.
void sendColours(int first, const std::vector<std::int32_t>& triples) {
  std::vector<std::int32_t> words = {first};
  words.insert(words.end(), triples.begin(), triples.end());
  // The old value is put back, not false, so that a caller who already sends directly goes on
  // doing so.
  const bool before = std::exchange(KRNSTA.picture.sendDirect, true);
  ORDGEN(Order::colourTable, words);
  KRNSTA.picture.sendDirect = before;
}

void defineOnTrueColourDevice(int first, const std::vector<Colour>& colours) {
  constexpr std::size_t colourOfOrder = 39;
  for (std::size_t from = 0; from < colours.size(); from += colourOfOrder) {
    std::vector<std::int32_t> triples;
    for (std::size_t i = from; i < std::min(from + colourOfOrder, colours.size()); ++i) {
      const auto& [red, green, blue] = colours[i];
      triples.insert(triples.end(), {inBytes(red), inBytes(green), inBytes(blue)});
    }
    // Each order names the index of its own first colour: 40 colours from index 2 go out as 39 at
    // 2 and one at 41.
    sendColours(first + static_cast<int>(from), triples);
  }
}

void definePens(int first, const std::vector<Colour>& colours) {
  auto& table = KRNSTA.device.current().pens;
  for (std::size_t i = 0; i < colours.size(); ++i) {
    const std::size_t index = static_cast<std::size_t>(first) + i;
    // Indices only rise from here, so the remaining colours are dropped without a report.
    if (index >= table.size()) return;
    const auto& [red, green, blue] = colours[i];
    table[index] = RGBPEN(inBytes(red), inBytes(green), inBytes(blue));
  }
}

template <class Convert>
void COLDEF(int first, std::span<const float> a, std::span<const float> b, std::span<const float> c,
            float highestA, const Convert& convert) {
  const std::size_t count = std::min({a.size(), b.size(), c.size()});
  checkedArgument(1, first, 0, highestIndex);
  // The count is limited before the cast, so that a huge size cannot wrap into a valid int; 32768
  // is still too high for a first index of 0 or more.
  checkedArgument(5, static_cast<int>(std::min<std::size_t>(count, highestIndex + 1)), 1,
                  highestIndex - first);
  std::vector<Colour> colours;
  colours.reserve(count);
  for (std::size_t i = 0; i < count; ++i) {
    checkedArgument(3, b[i], 0.0F, 1.0F);
    checkedArgument(4, c[i], 0.0F, 1.0F);
    checkedArgument(2, a[i], 0.0F, highestA);
    colours.push_back(convert(a[i], b[i], c[i]));
  }
  if (KRNSTA.device.current().does(trueColour)) return defineOnTrueColourDevice(first, colours);
  definePens(first, colours);
}

}  // namespace

// The curve rises from M1 to M2 over 0 to 60 degrees, stays there to 180, falls back by 240 and
// stays at M1. One turn of correction is enough for hues of 0 to 360 shifted by 120 either way.
float HLSVAL(float M1, float M2, float HUE) {
  if (HUE > 360) {
    HUE -= 360;
  } else if (HUE < 0) {
    HUE += 360;
  }
  if (HUE < 60) return M1 + (M2 - M1) * HUE / 60;
  if (HUE < 180) return M2;
  if (HUE < 240) return M1 + (M2 - M1) * (240 - HUE) / 60;
  return M1;
}

int RGBPEN(int RED, int GREEN, int BLUE) {
  struct BasicColour {
    int red, green, blue, pen;
  };
  constexpr std::array<BasicColour, 9> basicColours = {{
      {0, 0, 0, 100},      // black
      {255, 255, 255, 0},  // white
      {255, 0, 255, 10},   // magenta
      {0, 0, 255, 20},     // blue
      {0, 255, 0, 30},     // green
      {255, 255, 0, 40},   // yellow
      {255, 127, 0, 50},   // orange
      {255, 0, 0, 60},     // red
      {0, 255, 255, 70},   // cyan
  }};
  const int red = RED / 128 * 255, blue = BLUE / 128 * 255;
  // Green has three levels where red and blue have two, as orange needs the middle one: 0 to 63
  // give 0, 64 to 191 give 127, 192 to 255 give 255.
  const int green = std::max((GREEN + 64) / 128 * 128 - 1, 0);
  const auto found = std::ranges::find_if(basicColours, [&](const BasicColour& colour) {
    return colour.red == red && colour.green == green && colour.blue == blue;
  });
  // A mixture outside the table gets pen 0, the same as white.
  return found == basicColours.end() ? 0 : found->pen;
}

void COTIND(int INDEX) {
  if (!ENTCHK(cotind, EntryState::pictureOpen)) return;
  int index = checkedArgument(1, INDEX, 0, highestIndex);
  const DeviceSlot& slot = KRNSTA.device.current();
  if (slot.does(trueColour)) {
    ORDGEN(Order::colour, std::array{index});
  } else {
    if (index >= pens) index = 1;
    ORDATR(Order::pen, slot.pens[index]);
  }
  // What is kept is the index in effect: on a pen device, 9 is kept as 1.
  KRNSTA.picture.colour = index;
}

void COTRGB(int FIRST, std::span<const float> RED, std::span<const float> GREEN,
            std::span<const float> BLUE) {
  if (!ENTCHK(cotrgb, EntryState::deviceSelected)) return;
  COLDEF(FIRST, RED, GREEN, BLUE, 1, [](float red, float green, float blue) {
    return Colour{red, green, blue};
  });
}

void COTHLS(int FIRST, std::span<const float> HUE, std::span<const float> LIGHTNESS,
            std::span<const float> SATURATION) {
  if (ENTCHK(cothls, EntryState::deviceSelected)) {
    COLDEF(FIRST, HUE, LIGHTNESS, SATURATION, 360, HLSRGB);
  }
}

}  // namespace quandel
