// text_area.h: the host windows that hold text, on the display.
#pragma once

namespace quandel {

// Brings the display's windows up to date with HOSTSCREEN: one that has become visible appears, one
// that was destroyed goes, and changed texts are drawn, each once however many lines were added.
// refreshWindows calls it; without a display it does nothing.
void showHostWindows();

}  // namespace quandel
