// stroke_fonts.h: fonts 1 to 7, whose letters are made of strokes.
//
// They stand around the pen: from 11/21 of the letter height below to 10/21 above.
#pragma once
#include <vector>

#include "graphics/drivers/contract/small_letters.h"  // font 0

namespace quandel {

// A character of the current font 1 to 7 in the current size, direction and slant, relative to its
// reference point. Answers its step along the baseline.
float STRCHR(int CODE, std::vector<GlyphStroke>* STROKES);

}  // namespace quandel
