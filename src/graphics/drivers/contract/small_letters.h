// small_letters.h: font 0 of the letters made of strokes, small and standing on the pen.
#pragma once
#include <cstddef>
#include <vector>

namespace quandel {

// Its stored bytes: where a character begins, and byte n, from 0.
int SOFGLY(int CODE, int LANGUAGE);
int SOFBYT(int N);

struct GlyphStroke {
  float x = 0, y = 0;
  bool draw = false;  // else the pen moves there
};
// A character, decoded: x in quarters of the letter width, y in sixths of its height, from its
// lower left corner. The pen starts there.
std::vector<GlyphStroke> glyphStrokes(int code, int language);

// Where a character stands in strokeLetters (stroke_letters.h). Codes below 32 and above 255 are
// blanks; 128 to 159 repeat 96 to 127.
std::size_t strokeLetterOf(int code, int language);

}  // namespace quandel
