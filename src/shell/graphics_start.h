// graphics_start.h: what the start-up and the command loop ask of the picture windows. There are
// none yet: no display is found, that is said once, and the commands come from the terminal.
#pragma once
#include <span>

namespace quandel {

// Starts the picture windows.
void PICSTA(int MODE, std::span<const float> SCALES, std::span<const int> COLOURS,
            std::span<const int> SWITCHES, int COUNT, std::span<const float> SIZES, int WINDOWS);
void WINSIZ(int OPTION);  // 1 sets up the graphic command window
bool picturesStarted();   // whether there is a display for them

}  // namespace quandel
