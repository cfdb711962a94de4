// viewing.h: windows, viewports and the clipping of line pieces; the entries stand in plov.h.
#pragma once

namespace quandel {

// Clips the piece from KRNSTA.primitive.projectedLast to .projected against the window, in place.
// Answers 0 inside, 1 its start was moved, 2 its end, 3 both, 4 wholly outside.
int CLPSEG();

}  // namespace quandel
