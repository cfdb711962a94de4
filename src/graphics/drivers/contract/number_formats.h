// number_formats.h: numbers as the text-writing drivers spell them.
//
// A number that is too long for its format becomes the largest one that fits: the point lies far
// outside the paper anyway. Nothing that is not a number gets through: it becomes 0.
#pragma once
#include "graphics/drivers/contract/driver_output.h"

namespace quandel {

inline constexpr int sixDigits = 999999;      // PostScript, SVG
inline constexpr int eightDigits = 99999999;  // HP-GL, HP-GL/2

// The whole part (towards zero), held to -most to most. Use it wherever a real becomes an integer.
int wholePart(float value, int most = eightDigits);

// "-" and the digits.
void putInteger(DRVOUT& output, int value, int most = sixDigits);

// PostScript and SVG: at most `decimals` (1 to 3) decimals, rounded, without trailing zeros: 12.5,
// 4, 0.25, -0.3; -0.04 with 1 decimal is "-0".
void putReal(DRVOUT& output, float value, int decimals);

// HP-GL and HP-GL/2: up to 3 decimals, always one, no 0 before the point: "1.5", "2.0", ".25",
// "-.3", ".0".
void putPlotterReal(DRVOUT& output, float value);

}  // namespace quandel
