// colours.h: colour conversion; the entry routines stand in plov.h.
#pragma once

namespace quandel {

float HLSVAL(float M1, float M2, float HUE);  // one of red, green and blue, from levels and hue
int RGBPEN(int RED, int GREEN, int BLUE);     // parts 0 to 255 to the pen of a nine-colour plotter

}  // namespace quandel
