// graphics_start.h: what the start-up and the command loop ask of the graphics. There is none yet:
// it finds no display, says so once, and the commands come from the terminal.
#pragma once
#include <span>

namespace quandel {

void PLOV();                        // starts the graphics library
void SETFNU(int UNUSED, int UNIT);  // the unit of its messages
// Starts the picture windows.
void PICSTA(int MODE, std::span<const float> SCALES, std::span<const int> COLOURS,
            std::span<const int> SWITCHES, int COUNT, std::span<const float> SIZES, int WINDOWS);
void WINSIZ(int OPTION);  // 1 sets up the graphic command window
bool picturesStarted();   // whether there is a display for them

}  // namespace quandel
