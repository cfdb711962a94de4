// viewing.h: windows, viewports and the clipping of line pieces; the entries stand in plov.h.
#pragma once
#include "graphics/kernel/kernel_state.h"

namespace quandel {

// Clips the piece from KRNSTA.primitive.projectedLast to .projected against the window, in place.
// Answers 0 inside, 1 its start was moved, 2 its end, 3 both, 4 wholly outside.
int CLPSEG();

// Switches clipping off as long as it lives.
class ClippingOff {
 public:
  ClippingOff() { KRNSTA.view.clipping = false; }
  ~ClippingOff() { KRNSTA.view.clipping = clipped; }
  ClippingOff(const ClippingOff&) = delete;
  ClippingOff& operator=(const ClippingOff&) = delete;
  const bool clipped = KRNSTA.view.clipping;
};

}  // namespace quandel
