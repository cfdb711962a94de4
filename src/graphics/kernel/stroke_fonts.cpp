#include "graphics/kernel/stroke_fonts.h"

namespace quandel {

// Still to come: every character is a blank.
int SOFGLY(int, int) { return 0; }
int SOFBYT(int) { return 0; }
std::vector<GlyphStroke> glyphStrokes(int, int) { return {}; }
float STRCHR(int, std::vector<GlyphStroke>*) { return 0; }

}  // namespace quandel
