/*
 * Packs the orders of the open picture into a word block, called through the same kind of
 * interface as a driver. PICREC first has to receive a segment, which takeSegment puts into
 * PICSEG; after that PICORD sorts incoming orders by class and the record functions hand their
 * values to PUTVAL. Window orders are not stored but change the scale for later positions. The end
 * of a picture leaves its length for the endBuffer function and gives the segment up.
 */
#include "graphics/pictures/picture_recorder.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/pictures/picture_hits.h"
#include "graphics/pictures/picture_replay.h"

namespace quandel {

PictureSegment PICSEG;

namespace {

constexpr int segmentFull = 1;

// Stores the values of one order, or asks for room.
void PUTVAL(std::span<const int> values) {
  // A half word left free by the previous order takes the first value, so three values need one
  // new word then and two otherwise. The room is checked before anything is written, which lets
  // the sender repeat the whole order.
  const std::size_t halves = values.size() - (PICSEG.halfFree ? 1 : 0);
  const int words = static_cast<int>((halves + 1) / 2);
  if (PICSEG.used + words > PICSEG.capacity) {
    ORDBLK.status() = segmentFull;
    return;
  }
  const std::span<std::int32_t> block = wordBlock(PICSEG.place.block);
  for (const int value : values) {
    // Negative values keep their low 16 bits, -3 becoming 65533; the reader restores the sign.
    const std::uint32_t half = static_cast<std::uint32_t>(value) & 65535;
    if (!PICSEG.halfFree) ++PICSEG.used;
    // Both first and used count from 1, hence the 2: with first 1 and used just raised to 7, the
    // seventh word is block[6].
    std::int32_t& word = block[PICSEG.place.first + PICSEG.used - 2];
    word = PICSEG.halfFree
               ? static_cast<std::int32_t>(static_cast<std::uint32_t>(word) | half << 16)
               : static_cast<std::int32_t>(half);
    PICSEG.halfFree = !PICSEG.halfFree;
  }
}

// Maps window coordinates to 8192 parts of the viewport unit. With window extent 2, viewport
// extent 1 and both centres 0, the scale is 4096, and x = 0.5 becomes 2048.5, which inUnits floors
// to 2048. The added 0.5 turns that floor into rounding.
void takeWindow() {
  const ExtentsAndCentres &window = KRNSTA.view.window, &viewport = KRNSTA.view.viewport;
  PICSEG.xScale = unitsOfViewport * viewport[0] / window[0];
  PICSEG.xOffset = unitsOfViewport * viewport[1] + 0.5F - window[1] * PICSEG.xScale;
  PICSEG.yScale = unitsOfViewport * viewport[2] / window[2];
  PICSEG.yOffset = unitsOfViewport * viewport[3] + 0.5F - window[3] * PICSEG.yScale;
}

int inUnits(float value) {
  // The limit keeps the conversion to int defined, and its upper part, 2^28 >> 14 = 16384, still
  // fits a signed 16-bit value.
  constexpr float farthest = 1 << 28;
  return std::isnan(value) ? 0
                           : static_cast<int>(std::floor(std::clamp(value, -farthest, farthest)));
}

// If either coordinate exceeds 16 bits, both are split in two: 40000 is stored as 2 and 7232, and
// -40000 as -3 and 9152, since -3 * 16384 + 9152 = -40000.
void recordPosition() {
  constexpr int part = 16384;
  const int x = inUnits(ORDBLK.real(3) * PICSEG.xScale + PICSEG.xOffset);
  const int y = inUnits(ORDBLK.real(4) * PICSEG.yScale + PICSEG.yOffset);
  const auto isShort = [](int value) { return value >= -32768 && value < 32768; };
  if (isShort(x) && isShort(y)) return PUTVAL(std::array{ORDBLK.code(), x, y});
  // Rounded down, so that the second part is never negative.
  PUTVAL(
      std::array{ORDBLK.code() + longPosition, x >> 14, x & (part - 1), y >> 14, y & (part - 1)});
}

void recordWords() {
  const std::span<const std::int32_t> words = ORDBLK.from(2);
  PUTVAL(std::vector<int>(words.begin(), words.end()));
}

void recordReals() {
  std::vector<int> values = {ORDBLK.code()};
  // Each real goes in as its low half and then its high half, the order in which OrderReader joins
  // them; PUTVAL cuts off the upper bits.
  for (const std::int32_t word : ORDBLK.from(3)) values.insert(values.end(), {word, word >> 16});
  PUTVAL(values);
}

void recordCoordinateData(Order kind) {
  switch (kind) {
    case Order::flatWindow:
    case Order::window:
      return takeWindow();
    case Order::textAlignment:
    case Order::markerSize:
    case Order::letterProportions:
      return recordReals();
    default:
      return;
  }
}

void beginRecording(int picture) {
  takeWindow();
  PICSEG.picture = picture;
  PICSEG.shown = false;
  PICSEG.halfFree = false;
  // Recording starts behind the header, so used already counts its six words.
  PICSEG.used = pictureOrders;
  PICSEG.place.word(pictureWindow) = KRNSTA.device.current().window;
  PICSEG.place.word(picturePriority) = 0;
}

void endRecording() {
  PICSEG.storedLength = PICSEG.used;
  // What was only recorded appears now.
  if (KRNSTA.picture.recordOnly && !PICSEG.shown) PICSHW(PICSEG.place, true);
  // Cleared only after PICSHW: while the place still matches PICSEG, OrderReader takes the length
  // from PICSEG.used. With the capacity at 0, a new segment is needed before the next picture can
  // begin.
  PICSEG.picture = PICSEG.capacity = 0;
  PICSEG.place = {};
}

void PICORD() {
  const OrderParts parts = orderParts(ORDBLK.code());
  switch (parts.kind) {
    case Order::redrawWindow:
      return redrawWindow(parts.argument);
    case Order::redrawMode:
      return setRedrawMode(parts.argument);
    case Order::picture:
      if (PICSEG.capacity == 0) return;
      return parts.argument > 0 ? beginRecording(parts.argument) : endRecording();
    default:
      if (PICSEG.picture == 0) return;
  }
  switch (parts.orderClass) {
    case OrderClass::names:
    case OrderClass::attributes:
      // Their argument is part of the code, so a single value holds the whole order.
      return PUTVAL(std::array{ORDBLK.code()});
    case OrderClass::coordinates:
      return recordCoordinateData(parts.kind);
    case OrderClass::positions:
      return recordPosition();
    case OrderClass::texts:
      if (parts.kind == Order::text) recordWords();
      return;
    case OrderClass::colours:
      if (parts.kind != Order::colourTable) recordWords();
      return;
    case OrderClass::scales:
      return recordWords();
    default:
      return;
  }
}

void takeSegment() {
  constexpr int emptied = 3;  // what was written before is on a file
  PICSEG.capacity = FUNBLK[4] == 0 ? 0 : FUNBLK[2];
  PICSEG.place = {FUNBLK[5], FUNBLK[6]};
  // After the earlier words went to a file, writing goes on at the given count; in the other modes
  // used stays, and recording continues at the same offset in the new place.
  if (FUNBLK[4] == emptied) PICSEG.used = FUNBLK[3];
  if (PICSEG.capacity > 0) endHitSearch();
}

}  // namespace

void PICREC(int MODE) {
  switch (static_cast<DriverMode>(MODE)) {
    case DriverMode::order:
      return PICORD();
    case DriverMode::function:
      if (driverFunction() == DriverFunction::takeBuffer) takeSegment();
      if (driverFunction() == DriverFunction::endBuffer) FUNBLK[1] = PICSEG.storedLength;
      return;
    default:
      return;
  }
}

}  // namespace quandel
