// Draws one picture with everything that the graphics library can draw:
//
//   drawing 90 picture.eps
//
// The device number: 90 PostScript, 95 SVG, 35 CGM, 93 HP-GL/2, 4, 9, 18, 80 and 83 HP-GL pen
// plotters, 13 the pen-plot file, 8 the order-stream file; 6 the printer and 72 the screen, which
// take no file (give "-"). The screen stays until a key or a button is pressed in it.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "graphics/plov.h"

using namespace quandel;

namespace {

void lines() {
  for (int mode = 1; mode <= 9; ++mode) {
    const float y = 145 - 4 * static_cast<float>(mode);
    LINE(5, y, 0);
    LINE(50, y, mode);
    LINE(60, y + 3, mode);
  }
  ORDGEN(Order::markerSize, {0.015F});  // the width of markers, as a part of the shorter side
  for (int marker = 0; marker <= 8; ++marker) {
    LINE(5 + 6 * static_cast<float>(marker), 100, 0);
    ORDATR(Order::marker, marker);
  }
}

void areas() {
  for (int mode = 1; mode <= 10; ++mode) {
    const float x = 5 + 12 * static_cast<float>((mode - 1) % 5), y = mode <= 5 ? 80 : 65;
    COTIND(mode <= 2 ? 2 : 1);
    POLY(std::array{x, x + 10, x + 7, x + 10, x}, std::array{y, y, y + 6, y + 12, y + 12}, mode);
  }
  COTIND(1);
}

void star() {
  std::array<float, 5> x{}, y{};
  for (std::size_t i = 0; i < x.size(); ++i) {
    const float angle = 2.5133F * static_cast<float>(i) + 0.3F;
    x[i] = 160 + 45 * std::cos(angle);
    y[i] = 120 + 30 * std::sin(angle);
  }
  COTIND(3);
  POLY(x, y, 1);
  COTIND(1);
  POLY(x, y, 3);
}

void texts(float x) {
  CSIZES(3, 6);
  CLANG(1);  // brackets are brackets
  LINE(x, 50, 0);
  CHARC("Stress [N/mm2]*Nsecond line {|}");
  CLANG(4);
  LINE(x, 34, 0);
  CHARC("Gr|~e, \xC5sen, 100 %");
  CLANG(2);
  CSHEA(0.3F);
  LINE(x, 26, 0);
  CHARC("slanted");
  CSHEA(0);
  CSIZES(1.5F, 3);
  LINE(x + 30, 26, 0);
  CHARC("small");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fputs("drawing DEVICE FILE\n", stderr);
    return 1;
  }
  const int device = std::atoi(arguments[1]);
  const std::string_view name = arguments[2];
  PLOV();
  constexpr int printer = 6, screen = 72;
  const bool opensItsFile = device == 8 || device == 13 || device == printer || device == screen;
  const int file = opensItsFile ? 1 : OpenOutFile(name);
  if (file < 0) {
    std::fprintf(stderr, "%s cannot be created\n", arguments[2]);
    return 1;
  }
  if (device != screen) {
    setDeviceOption(1, file);
    setDeviceOption(1, name);
  }
  NITDEV(device);
  COTRGB(2, std::array{0.8F, 0.2F}, std::array{0.1F, 0.5F}, std::array{0.1F, 0.9F});

  // As large as the page allows, in the same proportions.
  std::array<float, 2> page;
  DATDEV({}, page);
  const float scale = std::min(page[0] / 200, page[1] / 150);
  WINDW({0, 200, 0, 150});
  VPORT({0, 200 * scale, 0, 150 * scale});
  BGNPIC(1);
  lines();
  areas();
  CFONT(0);
  texts(5);  // in the library's letters
  CFONT(1);
  texts(75);
  SOFCHA(0);
  texts(140);  // in those of the device
  SOFCHA(1);
  ENDPIC();

  // The same coordinates, but only what lies in a part of them, shown where it belongs.
  WINDW({130, 190, 100, 140});
  VPORT({130 * scale, 190 * scale, 100 * scale, 140 * scale});
  CLICTL(1);
  BGNPIC(2);
  star();
  ENDPIC();
  if (device == screen) {
    constexpr int anyKey = 211;
    std::array<int, 4> event{};
    (void)INWAIT(-1, std::array{anyKey}, event, {});
  }
  RLSDEV(device);
  const bool isClosed = opensItsFile || CloseFd(file) == 0;
  return isClosed && allWasDrawn() ? 0 : 1;
}
