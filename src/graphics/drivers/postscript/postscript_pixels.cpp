// Pixels of the PostScript driver: rows, images of many rows, and the patterns that the kernel
// defines. All travel as hexadecimal digits with a simple run-length code.
#include <algorithm>
#include <array>
#include <cstddef>
#include <span>

#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

using Image = PostScriptState::Image;

constexpr int longestRun = 127, runFrom = 128;

// ---- User patterns ----

struct UserPatterns {
  static constexpr int first = 3, count = 5;
  static constexpr std::size_t mostCells = 1024;
  std::array<UserPattern, count> patterns;
  std::array<bool, count> sent{};  // to this page
  int collecting = 0;              // the number whose cells follow in further orders
};
UserPatterns PSUSRPAT;

bool isUserPattern(int type) {
  return type >= UserPatterns::first && type < UserPatterns::first + UserPatterns::count;
}
std::size_t slotOf(int type) { return static_cast<std::size_t>(type - UserPatterns::first); }

// ---- The run-length code ----

// Writes pixels and counts their bytes.
class PixelWriter {
 public:
  int bytes = 0;

  void put(std::span<const int> pixels) { PSSTATE.colour ? putColours(pixels) : putGreys(pixels); }

 private:
  static ColourTriple colourOf(int index) {
    return PSSTATE.colours[index >= 0 && index < 256 ? index : 1];
  }

  void putByte(int value) {  // PSHEXB
    constexpr std::string_view digits = "0123456789abcdef";
    PSSTATE.output.put(digits[value >> 4]);
    PSSTATE.output.put(digits[value & 15]);
    ++bytes;
  }

  // A value, then how often it is repeated.
  void putGreys(std::span<const int> pixels) {
    int last = -1, repeats = 0;
    const auto endRun = [&] {
      if (repeats > 0) putByte(runFrom + repeats);
      repeats = 0;
    };
    for (const int pixel : pixels) {
      const auto [red, green, blue] = colourOf(pixel);
      const int grey = (30 * red + 59 * green + 11 * blue) / 200;
      if (grey != last) {
        endRun();
        putByte(grey);
        last = grey;
      } else {
        if (repeats == longestRun) endRun();
        ++repeats;
      }
      PSNEWL(70);
    }
    endRun();
  }

  // The three parts side by side, each with its own runs. A run begins with the pixel that repeats
  // the value before it.
  void putColours(std::span<const int> pixels) {
    struct Plane {
      int ColourTriple::*part;
      int last = -1, skip = 0;
    };
    std::array<Plane, 3> planes = {
        {{&ColourTriple::red}, {&ColourTriple::green}, {&ColourTriple::blue}}};
    for (std::size_t i = 0; i < pixels.size(); ++i) {
      for (Plane& plane : planes) {
        if (plane.skip > 0) {
          --plane.skip;
          continue;
        }
        const auto valueAt = [&](std::size_t pixel) {
          return colourOf(pixels[pixel]).*plane.part / 2;
        };
        const int value = valueAt(i);
        if (value != plane.last) {
          putByte(value);
          plane.last = value;
          continue;
        }
        int run = 1;
        while (run < longestRun && i + static_cast<std::size_t>(run) < pixels.size() &&
               valueAt(i + static_cast<std::size_t>(run)) == value) {
          ++run;
        }
        putByte(runFrom + run);
        plane.skip = run - 1;
      }
      PSNEWL(70);
    }
  }
};

void putRowOfImage() {
  Image& image = PSSTATE.image;
  PSPUTS("<");
  PixelWriter().put(image.pixels);
  PSPUTS("> PhP^");
  image.pixels.clear();
}

}  // namespace

const UserPattern& userPattern(int type) { return PSUSRPAT.patterns[slotOf(type)]; }

void forgetPatterns() { PSUSRPAT.sent.fill(false); }

// Words: number + 256 x whether more orders follow, width, height, cells.
void keepUserPattern() {
  const std::int32_t word = ORDBLK[3];
  const int number = static_cast<std::int8_t>(word & 255);
  const bool goesOn = word / 256 != 0;
  const std::span<const std::int32_t> cells = ORDBLK.from(6);
  if (PSUSRPAT.collecting == 0) {
    if (!isUserPattern(number)) return;
    constexpr int most = UserPatterns::mostCells;
    UserPattern& pattern = PSUSRPAT.patterns[slotOf(number)];
    pattern.width = std::clamp(ORDBLK[4], 1, most);
    pattern.height = std::clamp(ORDBLK[5], 1, most / pattern.width);
    pattern.cells.clear();
    PSUSRPAT.sent[slotOf(number)] = false;
    PSUSRPAT.collecting = number;
  }
  std::vector<int>& kept = PSUSRPAT.patterns[slotOf(PSUSRPAT.collecting)].cells;
  const std::size_t room = UserPatterns::mostCells - kept.size();
  kept.insert(kept.end(), cells.begin(),
              cells.begin() + static_cast<std::ptrdiff_t>(std::min(room, cells.size())));
  if (!goesOn) PSUSRPAT.collecting = 0;
}

void sendUserPattern(int type) {
  if (!isUserPattern(type) || PSUSRPAT.sent[slotOf(type)]) return;
  PSUSRPAT.sent[slotOf(type)] = true;
  const UserPattern& pattern = userPattern(type);
  std::vector<int> cells = pattern.cells;
  cells.resize(static_cast<std::size_t>(pattern.width) * static_cast<std::size_t>(pattern.height));
  PSPUTI(type - UserPatterns::first);
  PSPUTS("<");
  PixelWriter().put(cells);
  PSPUTS("> ");
  PSPUTI(static_cast<int>(cells.size()));
  PSPUTS("UdP^");
}

void putPixelRow() {
  constexpr int longestGroup = 10000;  // bytes: the printer keeps them until the group ends
  Image& image = PSSTATE.image;
  const std::span<const std::int32_t> words = ORDBLK.from(5);
  if (image.open == Image::rowsOfImage) {
    for (const std::int32_t pixel : words) {
      image.pixels.push_back(pixel);
      if (image.pixels.size() == static_cast<std::size_t>(image.rowLength)) putRowOfImage();
    }
    return;
  }
  if (words.empty()) return;
  if (image.open == Image::none) {
    PSENDP();
    PSPUTS("PsS^");
    image = {Image::pixelRows};
  } else if (image.encoded > longestGroup) {
    PSPUTS("PxE PsS^");
    image.encoded = 0;
  }
  const float pixel = PSSTATE.pixel;
  const DevicePoint corner = heldToSixDigits(
      {static_cast<float>(ORDBLK[3]) * pixel, static_cast<float>(ORDBLK[4]) * pixel});
  PSPUTR(corner.x, 1);
  PSPUTR(corner.y, 1);
  PSPUTS("<");
  PixelWriter writer;
  writer.put(words);
  image.encoded += writer.bytes;
  PSPUTS("> ");
  PSPUTI(static_cast<int>(words.size()));
  PSPUTS("PxW^");
  PSSTATE.box.take(corner);
  PSSTATE.box.take({corner.x + static_cast<float>(words.size()) * pixel, corner.y + pixel});
  PSSTATE.position = PostScriptState::moved;
}

// Words: x and y in pixels, pixels in a row, rows, how many times wider and higher a pixel is. The
// rows follow from the top down.
void beginImage() {
  constexpr int longestRow = 65535, usualRow = 1024;
  const int rowLength = ORDBLK[5];
  if (rowLength < 1 || rowLength > longestRow) return;
  PSENDP();
  const float pixel = PSSTATE.pixel;
  const auto word = [](std::size_t number) { return static_cast<float>(ORDBLK[number]); };
  const float height = word(8) * pixel, width = pixel * word(5) * word(7);
  const DevicePoint corner = heldToSixDigits({word(3) * pixel, word(4) * pixel});
  const float top = heldToSixDigits({0, corner.y + word(6) * height}).y;
  const int left = wholePart(corner.x + 0.5F);
  PSPUTR(width, 3);
  PSPUTR(height, 3);
  PSPUTI(left);
  PSPUTI(wholePart(top + 0.5F - height));
  PSPUTI(rowLength);
  PSPUTS("PhS^");
  if (rowLength > usualRow) {  // needs longer strings, until the image ends
    PSPUTS(PSSTATE.colour ? "/rpat/gpat/bpat 3{" : "/rpat ");
    PSPUTI(rowLength);
    PSPUTS(PSSTATE.colour ? "string def}repeat^" : "string def^");
  }
  PSSTATE.image = {Image::rowsOfImage, 0, rowLength, {}};
  PSSTATE.box.take({static_cast<float>(left), corner.y});
  PSSTATE.box.take({static_cast<float>(left) + width, top});
}

void endImage() {
  Image& image = PSSTATE.image;
  if (image.open == Image::none) return;
  if (!image.pixels.empty()) {  // a row that was cut off
    image.pixels.resize(static_cast<std::size_t>(image.rowLength));
    putRowOfImage();
  }
  PSPUTS("PxE^");
  image = {};
  PSSTATE.position = PostScriptState::moved;
}

}  // namespace quandel::postscript
