// raster_terminal.h: the driver of a raster terminal, by operation codes on a communication block.
// No part of the program uses it.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

struct ColourLevels {
  int red = -1, green = -1, blue = -1;  // 0 to 255; -1: no colour
  friend bool operator==(const ColourLevels&, const ColourLevels&) = default;
};

struct RasterDescription {  // filled by operation 1
  int pixelsAcross = 0, pixelsUp = 0;
  int lowestCoordinate = 0, highestCoordinate = 0;
  float pixelScale = 0;
  int characterWidth = 0, characterHeight = 0;
  std::array<int, 2> counts{};
  std::array<int, 5> capabilities{};
  std::array<int, 2> colourGroups{};
};

struct RasterTerminal {
  struct Parameters {
    int operation10 = 0, operation11 = 0, operation25 = 0, operation31 = 0, operation35 = 0;
    std::array<int, 5> operation33{};
  };
  int inputUnit = 5, outputUnit = 6;
  std::string prompt;
  std::string text;   // a line, or what operation 22 writes
  int textWords = 0;  // of 4 characters
  bool flag = false;
  Parameters given, current;
  RasterDescription description;
  int colourGroups = 0;
  std::array<ColourLevels, 256> colours;  // [index - 1]
  std::array<char, 256> letters{};
};
extern RasterTerminal RASTERTERMINAL;

void RTDRIV(int OPERATION);
// One line; "/ FINISH" when none can be read.
void RTLINE(std::string_view PROMPT, int INPUTUNIT, int OUTPUTUNIT, std::string& LINE);
void RTCOLS();
// Reads the colour map file; answers how many colours it gave.
int RTCMAP(std::span<ColourLevels> COLOURS);
void RTRAMP(const ColourLevels& START, const ColourLevels& END, int COUNT, int FIRST,
            std::span<ColourLevels> COLOURS);
[[noreturn]] void RTNOTL(int DRIVER);  // the driver is not there

}  // namespace quandel
