// shown_picture.h: a PostScript, SVG or HP-GL file as a viewer shows it.
//
//   if (!ShownPicture::viewerFor("beam.svg")) GTEST_SKIP() << "no viewer";
//   const ShownPicture page("beam.svg");
//   EXPECT_TRUE(page.opened()) << page.complaints();
//   EXPECT_EQ(page.colourNear(100, 50), "#ff0000");    // in points from the lower left corner
//
// Ghostscript draws the pixels; an SVG file goes through rsvg-convert first, a plot (.hgl) through
// hp2xx, which puts the lower left corner of what is drawn at (0, 0).
#pragma once
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sstream>
#include <string>
#include <vector>

namespace quandel {

class ShownPicture {
 public:
  static bool viewerFor(const std::string& file) {
    return run("command -v gs") && (!isSvg(file) || run("command -v rsvg-convert")) &&
           (!isPlot(file) || run("command -v hp2xx"));
  }

  explicit ShownPicture(const std::string& file) {
    std::string page = file;
    opened_ = true;
    if (isSvg(file)) {
      page = file + ".ps";
      opened_ = run("rsvg-convert -f ps -o '" + page + "' '" + file + "'");
    }
    if (isPlot(file)) {
      page = file + ".eps";
      opened_ = run("hp2xx -q -t -m eps -f '" + page + "' '" + file + "' </dev/null");
    }
    opened_ = opened_ &&
              run("gs -q -dNOPAUSE -dBATCH -dSAFER -sDEVICE=ppmraw -r" +
                  std::to_string(72 * scale) + " -sOutputFile='" + file + ".ppm' '" + page + "'");
    if (opened_) readPixels(file + ".ppm");
  }

  bool opened() const { return opened_ && !pixels_.empty(); }
  static std::string complaints() {
    std::ifstream said("viewer.log");
    return {std::istreambuf_iterator<char>(said), {}};
  }

  // The darkest pixel within this distance, as "#rrggbb"; white where nothing is drawn.
  std::string colourNear(double x, double y, double distance = 0.5) const {
    std::array<int, 3> darkest = {255, 255, 255};
    const auto pixel = [](double points) { return static_cast<int>(points * scale); };
    for (int row = pixel(y - distance); row <= pixel(y + distance); ++row) {
      for (int column = pixel(x - distance); column <= pixel(x + distance); ++column) {
        const std::array<int, 3> here = at(column, height_ - 1 - row);
        if (here[0] + here[1] + here[2] < darkest[0] + darkest[1] + darkest[2]) darkest = here;
      }
    }
    std::array<char, 8> text{};
    std::snprintf(text.data(), text.size(), "#%02x%02x%02x", darkest[0], darkest[1], darkest[2]);
    return text.data();
  }
  bool isDrawn(double x, double y, double distance = 0.5) const {
    return colourNear(x, y, distance) != "#ffffff";
  }

 private:
  static constexpr int scale = 4;  // pixels to a point

  static bool isSvg(const std::string& file) { return file.ends_with(".svg"); }
  static bool isPlot(const std::string& file) { return file.ends_with(".hgl"); }
  static bool run(const std::string& command) {
    return std::system((command + " >viewer.log 2>&1").c_str()) == 0;
  }

  void readPixels(const std::string& file) {
    std::ifstream in(file, std::ios::binary);
    std::string kind;
    int highest = 0;
    in >> kind;
    for (int* const number : {&width_, &height_, &highest}) {
      while ((in >> std::ws).peek() == '#') in.ignore(1000, '\n');
      in >> *number;
    }
    in.ignore(1);
    pixels_.assign(std::istreambuf_iterator<char>(in), {});
  }

  std::array<int, 3> at(int column, int row) const {
    if (column < 0 || column >= width_ || row < 0 || row >= height_) return {255, 255, 255};
    const std::size_t first =
        3 * (static_cast<std::size_t>(row) * static_cast<std::size_t>(width_) +
             static_cast<std::size_t>(column));
    if (first + 3 > pixels_.size()) return {255, 255, 255};
    const auto part = [&](std::size_t i) {
      return static_cast<int>(static_cast<unsigned char>(pixels_[first + i]));
    };
    return {part(0), part(1), part(2)};
  }

  bool opened_ = false;
  int width_ = 0, height_ = 0;
  std::vector<char> pixels_;
};

}  // namespace quandel
