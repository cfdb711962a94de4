// canvas.h: a picture in memory, or a printed page. Pixels count from the upper left corner, y
// downwards; texts are in Latin-1. What lies outside of the picture is cut off.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct Point {
  int x = 0, y = 0;
  friend bool operator==(const Point&, const Point&) = default;
};
struct Colour {
  std::uint8_t red = 0, green = 0, blue = 0;
  friend bool operator==(const Colour&, const Colour&) = default;
};
struct ScreenRectangle {
  int left = 0, top = 0, width = 0, height = 0;
  int right() const { return left + width; }
  int bottom() const { return top + height; }
  bool contains(Point p) const {
    return p.x >= left && p.x < right() && p.y >= top && p.y < bottom();
  }
  friend bool operator==(const ScreenRectangle&, const ScreenRectangle&) = default;
};

enum class LineStyle { Solid, Dashed, Dotted, DashDot, DashDotDot };
inline constexpr std::array<std::array<int, 6>, 5> dashLengths = {
    {{}, {8, 4}, {2, 3}, {8, 3, 2, 3}, {8, 3, 2, 3, 2, 3}}};
// Dashes and gaps in turns, in widths of the line; none for a solid one.
constexpr std::span<const int> dashesOf(LineStyle style) {
  constexpr std::array counts = {0, 2, 2, 4, 6};
  const auto number = static_cast<std::size_t>(style);
  return std::span(dashLengths[number]).first(counts[number]);
}
struct Pen {
  Colour colour;
  int width = 1;
  LineStyle style = LineStyle::Solid;
  friend bool operator==(const Pen&, const Pen&) = default;
};

enum class Face { Courier, Arial, Times };
struct Lettering {
  Face face = Face::Courier;
  int lineHeight = 16;  // from one baseline to the next, in pixels
  bool bold = false, italic = false;
};
struct TextSize {
  int width = 0, ascent = 0;
};

class Canvas {
 public:
  virtual ~Canvas() = default;
  virtual int width() const = 0;
  virtual int height() const = 0;

  virtual void fill(ScreenRectangle area, Colour colour) = 0;
  virtual void line(std::span<const Point> points, const Pen& pen) = 0;
  // Each outline is closed. Crossing parts are filled in turns, as the even-odd rule has it.
  virtual void area(std::span<const std::vector<Point>> outlines, Colour inside, Colour edge) = 0;
  void polygon(std::span<const Point> corners, Colour inside, Colour edge) {
    area(std::array{std::vector<Point>(corners.begin(), corners.end())}, inside, edge);
  }
  virtual void pixels(Point first, std::span<const Colour> row) = 0;  // to the right
  // Turned by `degrees` anticlockwise about the beginning of its baseline.
  virtual void text(Point baseline, std::string_view text, const Lettering& lettering,
                    Colour colour, double degrees = 0) = 0;
  virtual TextSize measure(std::string_view text, const Lettering& lettering) const = 0;
  virtual void copy(const Canvas& from, Point to) = 0;  // also from itself
  virtual Colour at(Point pixel) const = 0;
  virtual bool savePng(const std::string& path) const = 0;
};

// The part of a line's height that lies above the baseline. It comes from here and not from the
// fonts installed, so that letters are equally large everywhere.
struct FaceMeasures {
  double ascent, descent;  // in parts of the letters' size
};
constexpr FaceMeasures measuresOf(Face face) {
  return face == Face::Courier ? FaceMeasures{0.833, 0.300}
         : face == Face::Arial ? FaceMeasures{0.905, 0.212}
                               : FaceMeasures{0.891, 0.216};
}

}  // namespace quandel
