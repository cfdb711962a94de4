// The buffer device: copies orders into the word block that the kernel gives it for a picture.
//
// Positions leave out what did not change: 256, 512 and 1024 in the code stand for x, y and z.
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/drivers/driver_entries.h"

namespace quandel {
namespace {

struct PictureBuffer {
  int mode = 0;      // 0: orders are ignored
  int block = 0;     // number of the word block
  int base = 0;      // first word of the segment
  int position = 0;  // next word
  int end = 0;       // first word behind the segment
  std::array<float, 3> last{};
  // The order being copied. A full buffer interrupts it: the kernel makes room and sends it again.
  bool copying = false;
  bool shortened = false;
  std::size_t copied = 0;
  std::array<std::int32_t, 4> shortOrder{};
  std::size_t shortLength = 0;
};
PictureBuffer buffer;

void copyOrder() {
  constexpr int bufferFull = 1;
  const std::span<const std::int32_t> words =
      buffer.shortened ? std::span<const std::int32_t>(buffer.shortOrder).first(buffer.shortLength)
                       : ORDBLK.from(2);
  const std::size_t left = words.size() - std::min(buffer.copied, words.size());
  const std::size_t room = static_cast<std::size_t>(std::max(buffer.end - buffer.position, 0));
  const std::size_t count = std::min(left, room);
  writeWords(buffer.block, buffer.position, words.subspan(words.size() - left, count));
  buffer.position += static_cast<int>(count);
  buffer.copied += count;
  buffer.copying = count < left;
  if (buffer.copying) ORDBLK.status() = bufferFull;
}

void startCopying(bool shortened) {
  buffer.shortened = shortened;
  buffer.copied = 0;
  copyOrder();
}

void shortenPosition() {
  buffer.shortOrder[0] = ORDBLK.code();
  buffer.shortLength = 1;
  for (std::size_t axis = 0; axis < 3; ++axis) {
    const float value = ORDBLK.real(axis + 3);
    if (value == buffer.last[axis]) {
      buffer.shortOrder[0] += 256 << axis;
    } else {
      buffer.last[axis] = value;
      buffer.shortOrder[buffer.shortLength++] = ORDBLK[axis + 3];
    }
  }
}

void storeOrder() {
  if (buffer.mode == 0) return;
  if (buffer.copying) return copyOrder();
  const OrderParts order = orderParts(ORDBLK.code());
  switch (order.orderClass) {
    case OrderClass::names:
    case OrderClass::coordinates:
    case OrderClass::texts:
    case OrderClass::windows:
    case OrderClass::scales:
      return startCopying(false);
    case OrderClass::positions:
      // What has an argument is no position of the kernel's.
      if (order.argument != 0) return startCopying(false);
      shortenPosition();
      return startCopying(true);
    case OrderClass::attributes:
      if (order.kind != Order::redrawMode) startCopying(false);
      return;
    case OrderClass::pictures:
      buffer.last = {};
      return;
    case OrderClass::colours:
      if (order.kind == Order::colour || order.kind == Order::fillPattern ||
          order.kind == Order::hatchPattern) {
        startCopying(false);
      }
      return;
    default:
      return;
  }
}

void takeSegment() {
  buffer.mode = FUNBLK[4] & 7;
  buffer.base = FUNBLK[6];
  buffer.block = FUNBLK[5];
  buffer.end = FUNBLK[2] + FUNBLK[6];
  buffer.position = FUNBLK[3] + FUNBLK[6];
  if (buffer.mode == 0) buffer.copying = false;
}

}  // namespace

void BDDRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) return storeOrder();
  if (MODE != DriverMode::function) return;
  switch (driverFunction()) {
    case DriverFunction::start:
      buffer = {};
      return answerStart(isBuffer, 0, trueColour);
    case DriverFunction::inquire:
      return answerInquiry({{Characteristic::place8, 1}, {Characteristic::deviceClass, 5}},
                           {.stepX = 0.00001F});
    case DriverFunction::takeBuffer:
      return takeSegment();
    case DriverFunction::endBuffer:
      FUNBLK[1] = buffer.position - buffer.base;
      return;
    default:
      return;
  }
}

}  // namespace quandel
