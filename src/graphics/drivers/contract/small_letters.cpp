/*
 * Packs the small stroke letters into one byte array while compiling, and hands them out as raw
 * bytes or decoded strokes. strokeLetterOf turns code and language into a letter, SOFGLY into the
 * place of its first byte, and glyphStrokes reads on from there with SOFBYT up to the closing 0.
 * Encoder and decoder both start at (0, 0) with the pen up and must agree on the step format.
 */
#include "graphics/drivers/contract/small_letters.h"

#include <array>
#include <string_view>

#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/stroke_letters.h"

namespace quandel {
namespace {

// A step is a byte: bits 0 to 3 a coordinate, bit 4 the pen (1 draws), bits 5 to 7 what is given:
// 1 x, 2 y, 3 y with x in the next byte. 0 ends the character. Coordinates of 11 and 12 are -1, -2.
enum StepKind { endOfCharacter = 0, newX = 1, newY = 2, newXAndY = 3 };

struct SmallLetters {
  std::array<unsigned char, 4096> bytes{};
  std::array<int, strokeLetters.size()> first{};
};

// 'a' stands for -1 and 'b' for -2, since a minus sign would need a second character.
constexpr int digitOf(char c) { return c >= 'a' ? 'a' - 1 - c : c - '0'; }

// Runs only while compiling, so letters that outgrow the byte array stop the build.
consteval SmallLetters encodeSmallLetters() {
  SmallLetters store;
  std::size_t next = 1;  // byte 0 ends the blank
  for (std::size_t letter = 0; letter < strokeLetters.size(); ++letter) {
    const std::string_view text = strokeLetters[letter].small;
    // first stays 0 for such a letter, which leads to the byte that ends at once.
    if (text.empty()) continue;
    store.first[letter] = static_cast<int>(next);
    int x = 0, y = 0;
    bool draw = false;
    // Each point takes three characters: x, y and a separator. A space draws to the next point,
    // another separator moves there. "00 04" gives one byte, 32 * 2 + 16 + 4 = 84, as its first
    // point is where the pen already stands.
    for (std::size_t at = 0; at + 1 < text.size(); at += 3) {
      const int toX = digitOf(text[at]), toY = digitOf(text[at + 1]);
      const int kind = toX == x ? toY == y ? endOfCharacter : newY : toY == y ? newX : newXAndY;
      const auto step = [&](int value) {
        const int coordinate = value < 0 ? 10 - value : value;
        return static_cast<unsigned char>(32 * kind + (draw ? 16 : 0) + coordinate);
      };
      if (kind != endOfCharacter) store.bytes[next++] = step(kind == newX ? toX : toY);
      // Only the coordinate is kept, so this byte is 0 when x is 0.
      if (kind == newXAndY) store.bytes[next++] = static_cast<unsigned char>(step(toX) & 15);
      x = toX;
      y = toY;
      draw = at + 2 < text.size() && text[at + 2] == ' ';
    }
    // Skips one byte, which is still 0 and ends the character.
    ++next;
  }
  return store;
}
constexpr SmallLetters smallLetters = encodeSmallLetters();

}  // namespace

std::size_t strokeLetterOf(int code, int language) {
  constexpr int languages = 11, usual = 2;
  if (code < 32 || code > 255) return 0;
  if (code >= 128 && code < 160) code -= 32;
  code = nationalLetter(static_cast<unsigned char>(code),
                        language < 1 || language > languages ? usual : language);
  // Closes the gap between 127 and 160: 127 gives 95 and 160 gives 96.
  return static_cast<std::size_t>(code < 128 ? code - 32 : code - 64);
}

int SOFGLY(int CODE, int LANGUAGE) { return smallLetters.first[strokeLetterOf(CODE, LANGUAGE)]; }

int SOFBYT(int N) {
  // A negative N becomes a huge number here and so answers 0, like one behind the end.
  const std::size_t byte = static_cast<std::size_t>(N);
  return byte < smallLetters.bytes.size() ? smallLetters.bytes[byte] : 0;
}

std::vector<GlyphStroke> glyphStrokes(int code, int language) {
  std::vector<GlyphStroke> strokes;
  const auto coordinate = [](int byte) {
    const int value = byte & 15;
    return static_cast<float>(value > 10 ? 10 - value : value);
  };
  float x = 0, y = 0;
  for (int at = SOFGLY(code, language); SOFBYT(at) != 0; ++at) {
    const int step = SOFBYT(at), kind = step / 32;
    if (kind == newX) {
      x = coordinate(step);
    } else {
      y = coordinate(step);
    }
    // Read within the same step, because an x of 0 would otherwise look like the end of the
    // character.
    if (kind == newXAndY) x = coordinate(SOFBYT(++at));
    strokes.push_back({x, y, (step & 16) != 0});
  }
  return strokes;
}

}  // namespace quandel
