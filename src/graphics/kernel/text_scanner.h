// text_scanner.h: cuts a text into pieces of at most 80 characters and draws them.
#pragma once
#include <array>
#include <cstddef>
#include <string_view>

#include "graphics/kernel/text.h"

namespace quandel {

// How a piece ended.
enum ScannerStatus { scannerFull = 1, textEnd = 2, lineStart = 3, newLine = 4, textError = 6 };

struct TextScan {
  std::size_t position = 0;
  bool upperCase = true;
};
// Collects the next piece into KRNSTA.character.piece and sets its scannerStatus.
void TXTSCN(std::string_view TEXT, TextForm FORM, TextScan& scan);
void TXTOUT();  // draws the piece at the current position and goes to its end
int TXTBOX();   // sets baseline and up vector; 0 the box is inside the window, 1 partly, 4 outside

// The same test for a box that begins at `from`, seen from the last point.
int boxOutsideWindow(const std::array<float, 2>& baseline, const std::array<float, 2>& up,
                     const std::array<float, 2>& from = {});

}  // namespace quandel
