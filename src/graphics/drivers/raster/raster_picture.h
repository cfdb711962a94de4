// raster_picture.h: lines, areas, pixel rows and texts in colour indexes, drawn on a canvas.
// Positions are in pixels with y upwards, from the lower left corner of the picture.
#pragma once
#include <array>
#include <span>
#include <string>
#include <vector>

#include "graphics/drivers/contract/driver_contract.h"
#include "platform/canvas.h"

namespace quandel {

struct RasterPen {
  int colour = -1;
  int lineType = -1;  // 0 nothing, 1 solid, 2 a dot at the last point, 3 dots, 4 dashes, 5 dash-dot
  int width = -1;     // in steps of the device, at least one
  friend bool operator==(const RasterPen&, const RasterPen&) = default;
};

struct RasterText {
  Point at;  // of its baseline
  int colour = 1;
  int font = 0;  // 0 Courier, 1 Arial, 2 and 3 Times; + 4 bold, + 8 italic
  int height = 0;
  bool isSlanted = false;
  float alignment = 0;  // 0 left, 0.5 centre, 1 right
  float degrees = 0;
};

class RasterPicture {
 public:
  Canvas* canvas = nullptr;  // null: nothing is drawn
  int left = 0, bottom = 0;  // margins
  int penUnit = 1;    // pixels of a step of the line width, and of each side of a pattern's dots
  int override = -1;  // takes the place of every colour from 0 on

  // Index 0 is the background and 1 the foreground.
  std::array<Colour, 256> colours{};
  void useStartColours(bool darkBackground);
  void setColours(int first, std::span<const ColourTriple> triples);
  Colour colourOf(int index) const;  // -1 black, -2 white, -3 silver

  int dashPeriod(const RasterPen& pen) const;  // the length after which they repeat; 0: none
  void polyline(std::vector<Point> points, const RasterPen& pen) const;
  void area(std::vector<std::vector<Point>> outlines, int colour, bool isSolid) const;
  // Both count in dots.
  void pixelRow(Point first, std::span<const std::int32_t> indexes) const;
  void text(const std::string& text, const RasterText& how) const;
  int widthOf(const std::string& text, const RasterText& how) const;

 private:
  Point onCanvas(Point point) const;
};

}  // namespace quandel
