// Markers, texts, arcs and pixels of the CGM driver.
#include <array>
#include <cmath>
#include <cstddef>
#include <string>
#include <utility>

#include "graphics/drivers/cgm/cgm_state.h"
#include "graphics/drivers/contract/device_letters.h"

namespace quandel::cgm {
namespace {

DevicePoint difference(DevicePoint a, DevicePoint b) { return {a.x - b.x, a.y - b.y}; }
float length(DevicePoint vector) { return std::hypot(vector.x, vector.y); }

// ---- Texts ----

struct TextBox {
  // Here up is the full vector from the pen to the corner, while height is already shortened by
  // the height factor, so the two lengths differ.
  DevicePoint up, baseline;
  float height, length;  // of the letters and of the whole text
};

// Spacing and expansion are shares of the letter height that add up to step, the advance of one
// letter, so the text fills its base line whatever the width factor. With length 10, 5 characters,
// height 2 and a width factor of 0.35, step is 1 and width 0.5, which gives 0.5 for each.
void CGTATR(const TextBox& BOX, std::size_t characters) {
  constexpr float tolerance = 1e-4F, usualWidth = 0.7F;
  SentAttributes& sent = CGMSTA.sent;
  const float step = BOX.length / static_cast<float>(characters) / BOX.height;
  const float width = CGMSTA.widthFactor / usualWidth;
  // Equals 1 / length(up), because the height is length(up) times the height factor; it turns
  // BOX.up into a unit vector.
  const float up = CGMSTA.heightFactor / BOX.height;
  CGATTR(sent.characterHeight, BOX.height);
  CGATTR(sent.spacing, (1 - width) * step, tolerance);
  CGATTR(sent.expansion, step * width, tolerance);
  CGATTR(sent.orientation,
         {BOX.up.x * up, BOX.up.y * up, BOX.baseline.x / BOX.length, BOX.baseline.y / BOX.length},
         tolerance);
  CGATTR(sent.textColour, CGMSTA.colour);
  CGATTR(sent.language, CGMSTA.language);
  CGATTR(sent.font, CGMSTA.font);
}

}  // namespace

void CGTEXT(std::string_view TEXT) {
  const DevicePoint up = difference(CGMSTA.auxiliary, CGMSTA.pen),
                    baseline = difference(CGMSTA.end, CGMSTA.pen);
  const TextBox box = {up, baseline, length(up) * CGMSTA.heightFactor, length(baseline)};
  const TextPlace place = {CGMSTA.pen, CGMSTA.end, CGMSTA.auxiliary, CGMSTA.widthFactor,
                           CGMSTA.heightFactor};
  // Keeps zero out of the divisions in CGTATR by the number of characters, the height and the
  // length.
  const bool visible = !TEXT.empty() && box.height > 0 && box.length > 0 && CGMSTA.widthFactor > 0;
  CGPLIN();
  const auto write = [&](const std::string& codes, DevicePoint start, DevicePoint /*end*/) {
    // Strokes of a letter drawn just before may still be collected and have to be written ahead of
    // this text element.
    CGPLIN();
    // The size of the whole text, not of this piece, matches box.length, so all pieces get the
    // same letter step.
    CGTATR(box, TEXT.size());
    CGKEYW(4, 4);
    putPoint(start);
    putChoice(1, "FINAL");
    putString(codes);
    CGENDE();
  };
  // A move writes the collected line before the pen changes, since the next line begins at the
  // pen.
  const auto draw = [](Order kind, DevicePoint point) {
    if (kind == Order::draw) {
      drawLineTo(point);
    } else {
      CGPLIN();
    }
    CGMSTA.pen = point;
  };
  if (visible) {
    // Strokes of letters are drawn solid, whatever line type is set. The old mode returns only
    // after CGPLIN has written the last of them.
    const int lineMode = std::exchange(CGMSTA.lineMode, lineTypes::solid);
    writeOrDraw(TEXT, CGMSTA.language, place, write, draw);
    CGPLIN();
    CGMSTA.lineMode = lineMode;
  }
  // Holds for an invisible text too, so that what follows starts at the same place.
  CGMSTA.pen = CGMSTA.end;
}

// ---- Markers and arcs ----

void putMarker(int marker) {
  constexpr std::array<int, 9> markerTypes = {1, -1, -2, 2, 5, -5, -6, 4, 3};
  // A negative marker becomes a huge index here and so gets type 1, as does 9 or more; marker 3
  // gives type 2.
  const auto kind = static_cast<std::size_t>(marker);
  CGPLIN();
  CGATTR(CGMSTA.sent.markerType, kind < markerTypes.size() ? markerTypes[kind] : 1);
  CGATTR(CGMSTA.sent.markerColour, CGMSTA.colour);
  CGATTR(CGMSTA.sent.markerSize, CGMSTA.markerSize);
  CGKEYW(4, 3);
  putPoint(CGMSTA.pen);
  CGENDE();
}

void CGCIRC(bool CLOCKWISE) {
  constexpr float samePoint = 1e-5F;
  const DevicePoint centre = CGMSTA.auxiliary, start = difference(CGMSTA.pen, centre),
                    end = difference(CGMSTA.end, centre), chord = difference(start, end);
  const float radius = length(start);
  CGPLIN();
  // The pen moves even when no arc can be drawn; start and end were taken from its old place
  // above.
  CGMSTA.pen = CGMSTA.end;
  // Written as negations so that a radius that is not a number is refused along with zero.
  if (!(radius > 0) || !(length(end) > 0)) return;
  // An arc that ends where it starts is a full circle, sent as a hollow filled shape, so the
  // colour goes to the fill and not to the line.
  if (std::abs(chord.x) <= samePoint && std::abs(chord.y) <= samePoint) {
    CGATTR(CGMSTA.sent.fillColour, CGMSTA.colour);
    sendFillStyle(FillStyle::hollow);
    CGKEYW(4, 12);
    putPoint(centre);
  } else {
    CGATTR(CGMSTA.sent.lineType, lineTypeOf(CGMSTA.lineMode));
    CGATTR(CGMSTA.sent.lineColour, CGMSTA.colour);
    CGATTR(CGMSTA.sent.lineWidth, CGMSTA.lineWidth);
    CGKEYW(4, 15);
    putPoint(centre);
    // Arcs of a metafile run anticlockwise.
    putPoint(CLOCKWISE ? end : start);
    putPoint(CLOCKWISE ? start : end);
  }
  // Measured from the centre to the pen; the distance of the end is not compared with it.
  CGREAL(radius);
  CGENDE();
}

// ---- Pixels ----

void CGCELL() {
  // Words 3 and 4 hold the column and the row, and from word 5 on there is one colour index for
  // each pixel.
  const std::span<const std::int32_t> words = ORDBLK.from(5);
  if (words.empty()) return;
  std::vector<int> cells;
  for (const std::int32_t word : words) cells.push_back(heldColour(word));
  const MetafileState::Surface& surface = CGMSTA.surface;
  const auto count = static_cast<int>(cells.size());
  const float left = static_cast<float>(ORDBLK[3]), row = static_cast<float>(ORDBLK[4]);
  // The outer edge of the last cell: 4 cells from column 10 reach from 10 to 14 pixel widths.
  const float right = (left + static_cast<float>(count)) * surface.pixelWidth();
  const float top = row * surface.pixelHeight();
  CGPLIN();
  CGKEYW(4, 9);
  // Three corners fix the cells: upper left, lower right and upper right. Row 1 lies between
  // heights 0 and 1 in pixels.
  putPoint({left * surface.pixelWidth(), top});
  putPoint({right, (row - 1) * surface.pixelHeight()});
  putPoint({right, top});
  constexpr int rows = 1, usualPrecision = 0;
  for (const int number : {count, rows, usualPrecision}) CGINTW(number);
  constexpr int plainList = 0, packed = 1;
  if (CGMBUF.encoding == Encoding::character) CGINTW(plainList);
  if (CGMBUF.encoding == Encoding::binary) CGINTW(packed);
  putCells(cells);
  CGENDE();
}

}  // namespace quandel::cgm
