// graphics_start.h: whether the commands come from the graphic command window.
#pragma once

namespace quandel {

// Whether WINSIZ may open the window: there is a display, and somebody at the keyboard, or the
// program was started from a menu. Commands from a pipe or a file never wait for a window.
bool picturesStarted();
void reportNoPictureWindows();

}  // namespace quandel
