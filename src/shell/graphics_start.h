// graphics_start.h: whether the commands come from the graphic command window. They don't yet: that
// is said once, and they come from the terminal.
#pragma once

namespace quandel {

void reportNoPictureWindows();
bool picturesStarted();  // whether WINSIZ may open the graphic command window

}  // namespace quandel
