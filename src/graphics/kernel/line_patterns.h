// line_patterns.h: line modes 6 to 15 that the kernel draws itself: dashes, bundles, wide lines.
//
// LPTSTA holds the patterns and their switch. Nothing in the library sets them: every line is drawn
// plainly.
#pragma once
#include <array>
#include <vector>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

enum class LinePatternKind { byDevice = 1, plain = 2, offset = 3, parallel = 4, wide = 5 };

struct DashElement {
  enum Kind { up, down, halfCircle } kind = down;
  float length = 0;
};

struct LinePattern {
  LinePatternKind kind = LinePatternKind::byDevice;
  float width = 0;    // or the offset to the left
  float spacing = 1;  // between the lines of a bundle
  std::vector<DashElement> dashes;
};

struct LinePatternState {
  bool on = false;
  std::array<LinePattern, 10> patterns;  // of the line modes 6 to 15
  int lineMode = 0;                      // of the points being collected; 0 none
  std::vector<HomogeneousPoint> points;  // at most 20
};
extern LinePatternState LPTSTA;

// Takes the piece that PRMPRC is about to draw; false when the device shall draw it.
bool collectForPattern();
void flushLinePattern();  // draws what was collected: before a move, at the end of a picture

}  // namespace quandel
