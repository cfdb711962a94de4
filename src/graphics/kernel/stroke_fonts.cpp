/*
 * Finds the strokes of one letter, scales them to the current size, slants and turns them, and
 * answers how far the pen steps on. The points come as text from a table shared by the fonts and
 * are parsed anew on each call that asks for strokes.
 */
#include "graphics/kernel/stroke_fonts.h"

#include <charconv>
#include <string_view>

#include "graphics/drivers/contract/stroke_letters.h"
#include "graphics/kernel/kernel_state.h"

namespace quandel {
namespace {

// Fonts 5 to 7 end earlier than the others.
int highestCode(int font) { return font == 6 ? 241 : font == 5 || font == 7 ? 127 : 255; }

// The points of a letter of fonts 1 to 7, in units of its cell.
std::vector<GlyphStroke> cellPoints(std::string_view text) {
  std::vector<GlyphStroke> points;
  const char* const end = text.data() + text.size();
  bool draw = false;
  for (const char* at = text.data(); at < end;) {
    int x = 0, y = 0;
    at = std::from_chars(at, end, x).ptr + 1;
    at = std::from_chars(at, end, y).ptr;
    points.push_back({static_cast<float>(x), static_cast<float>(y), draw});
    // What follows a point decides about the next one: with commas inside the pairs, "1,2 3,4;
    // 5,6" moves to the first, draws to the second and moves to the third.
    draw = at < end && *at == ' ';
    at += draw ? 1 : 2;  // "; " lifts the pen
  }
  return points;
}

}  // namespace

float STRCHR(int CODE, std::vector<GlyphStroke>* STROKES) {
  constexpr int cell = 21;
  constexpr float belowPen = 11;
  constexpr float usualWidthFactor = 0.7F;
  const CharacterState& character = KRNSTA.character;
  const int code = CODE > highestCode(character.font) ? ' ' : CODE;
  const StrokeLetter& letter = strokeLetters[strokeLetterOf(code, character.language)];
  const float width = static_cast<float>(letter.width);
  // Without a place for strokes the letter is only measured.
  if (STROKES) {
    // A width factor of 0.7 fills the cell exactly; other factors scale the letter but not its
    // step.
    const float xUnit = character.width * (character.widthFactor / usualWidthFactor) / cell;
    const float yUnit = character.height * character.heightFactor / cell;
    // In fixed spacing a letter 15 units wide gets a margin of 3 and stands in the middle of its
    // cell.
    const int margin = character.proportional ? 0 : (cell - letter.width) / 2;
    *STROKES = cellPoints(letter.strokes);
    for (GlyphStroke& point : *STROKES) {
      const float b = (point.y - belowPen) * yUnit;
      const float a = (point.x + static_cast<float>(margin)) * xUnit;
      const float slanted = character.slant * b + a;
      point.x = character.cosine * slanted - character.sine * b;
      point.y = character.cosine * b + character.sine * slanted;
    }
  }
  return character.proportional ? character.width * width / cell : character.width;
}

}  // namespace quandel
