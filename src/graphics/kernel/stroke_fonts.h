// stroke_fonts.h: letters made of strokes.
//
// Font 0 is small and stands on the pen; fonts 1 to 7 stand around it: from 11/21 of the letter
// height below to 10/21 above.
#pragma once
#include <vector>

namespace quandel {

// Font 0 as stored bytes: where a character begins, and byte n, from 0.
int SOFGLY(int CODE, int LANGUAGE);
int SOFBYT(int N);

struct GlyphStroke {
  float x = 0, y = 0;
  bool draw = false;  // else the pen moves there
};
// A character of font 0, decoded: x in quarters of the letter width, y in sixths of its height,
// from its lower left corner. The pen starts there.
std::vector<GlyphStroke> glyphStrokes(int code, int language);

// A character of the current font 1 to 7 in the current size, direction and slant, relative to its
// reference point. Answers its step along the baseline.
float STRCHR(int CODE, std::vector<GlyphStroke>* STROKES);

}  // namespace quandel
