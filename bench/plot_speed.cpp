// A million lines into a PostScript and an SVG file, beside the time that formatting their numbers
// takes alone.
//
//   plot_speed [lines]
#include <array>
#include <charconv>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "graphics/plov.h"

using namespace quandel;

namespace {

// The number of lines serves only for the division, so the work has to draw just as many: 0.5 s
// for 1000000 lines are 500 ns a line.
template <class Work>
void timed(const char* what, int lines, const Work& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
  std::printf("%-24s %6.2f s, %5.0f ns a line\n", what, time.count(), 1e9 * time.count() / lines);
}

// A line of its own in the unit square.
std::array<float, 4> ends(int line) {
  // Depends on the number of the line alone, so each pass gets the same values. The start lies
  // between 0.1 and 0.9 both ways; the offsets of at most 0.02 keep the end inside the square too.
  const float angle = 0.001F * static_cast<float>(line);
  const float x = 0.5F + 0.4F * std::sin(angle), y = 0.5F + 0.4F * std::cos(1.3F * angle);
  return {x, y, x + 0.01F, y + 0.02F * std::sin(7 * angle)};
}

void draw(int device, const std::string& file, int lines) {
  const int handle = OpenOutFile(file);
  // The open file is handed over before the device starts, and it is closed only after the device
  // is released.
  setDeviceOption(1, handle);
  NITDEV(device);
  BGNPIC(1);
  for (int line = 0; line < lines; ++line) {
    const auto [x, y, toX, toY] = ends(line);
    // A line takes two calls: its start with 0, then its end with 1.
    LINE(x, y, 0);
    LINE(toX, toY, 1);
  }
  ENDPIC();
  RLSDEV(device);
  if (CloseFd(handle) != 0) std::printf("%s was not written\n", file.c_str());
}

// The yardstick for both devices: four numbers a line, one digit after the point, and no graphics
// calls.
void formatNumbers(const std::string& file, int lines) {
  std::ofstream out(file, std::ios::binary);
  std::string text;
  std::array<char, 32> digits;
  for (int line = 0; line < lines; ++line) {
    for (const float value : ends(line)) {
      const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), 2312 * value,
                                     std::chars_format::fixed, 1);
      text.append(digits.data(), end.ptr);
      text += ' ';
    }
    // Text goes out in pieces of about 64 kB; what is left after the last line follows behind the
    // loop.
    if (text.size() < 65536) continue;
    out << text;
    text.clear();
  }
  out << text;
}

}  // namespace

int main(int count, char** arguments) {
  const int lines = count > 1 ? std::atoi(arguments[1]) : 1000000;
  // One path for the three passes, which run in turn. It is removed once, at the end.
  const std::string file = (std::filesystem::temp_directory_path() / "quandel_plot_speed").string();
  PLOV();
  timed("the numbers alone", lines, [&] { formatNumbers(file, lines); });
  timed("PostScript", lines, [&] { draw(90, file, lines); });
  timed("SVG", lines, [&] { draw(95, file, lines); });
  std::filesystem::remove(file);
}
