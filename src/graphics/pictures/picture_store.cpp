/*
 * Gives access to the words of a stored picture and takes its packed orders apart again.
 * StoredPicture finds header words in the block, while OrderReader walks through the 16-bit values
 * behind the header and fills one StoredOrder per call of next. Reading beyond the end sets a
 * damage mark that stops the reader.
 */
#include "graphics/pictures/picture_store.h"

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/pictures/picture_recorder.h"

namespace quandel {

std::int32_t& StoredPicture::word(PictureWord number) const {
  // first counts from 1 and number from 0: with first 11, the priority (3) is at index 13.
  return wordBlock(block)[static_cast<std::size_t>(first) - 1 + number];
}

void StoredPicture::set(std::uint32_t flags, bool on) const {
  std::int32_t& key = word(pictureKey);
  // Worked on as unsigned, since detectablePicture is the sign bit; number and slot keep their
  // bits.
  const std::uint32_t bits = static_cast<std::uint32_t>(key);
  key = static_cast<std::int32_t>(on ? bits | flags : bits & ~flags);
}

OrderReader::OrderReader(const StoredPicture& picture) {
  const std::size_t first = static_cast<std::size_t>(picture.first) - 1;
  // The length word of an open picture tells the room it may use, so the recorder's own count is
  // taken instead.
  const int length =
      picture == PICSEG.place ? PICSEG.used : static_cast<int>(picture.word(pictureLength));
  if (length <= static_cast<int>(pictureOrders)) return;
  words_ = wordBlock(picture.block)
               .subspan(first + pictureOrders, static_cast<std::size_t>(length) - pictureOrders);
}

int OrderReader::nextValue() {
  const std::size_t word = at_ / 2;
  if (word >= words_.size()) {
    damaged_ = true;
    return 0;
  }
  // An even position is the lower half: value 5 is the upper half of word 2.
  const std::uint32_t both = static_cast<std::uint32_t>(words_[word]);
  return static_cast<int>(at_++ % 2 == 0 ? both & 65535 : both >> 16);
}

int OrderReader::nextSignedValue() { return static_cast<std::int16_t>(nextValue()); }

bool OrderReader::next(StoredOrder& order) {
  // A lone last value leaves the upper half of its word unread, and that half is still returned as
  // an order.
  if (at_ / 2 >= words_.size() || damaged_) return false;
  order.code = nextValue();
  const OrderParts parts = orderParts(order.code);
  order.kind = parts.kind;
  order.orderClass = parts.orderClass;
  order.argument = parts.argument;
  order.count = 0;
  const auto take = [&](int count, auto&& value) {
    for (int i = 0; i < count && order.count < order.values.size(); ++i) {
      order.values[order.count++] = value();
    }
  };
  switch (order.orderClass) {
    case OrderClass::coordinates:  // reals, in two halves
      take(parts.argument, [&] {
        const int low = nextValue();
        return static_cast<std::int32_t>(static_cast<std::uint32_t>(nextValue()) << 16) | low;
      });
      break;
    case OrderClass::positions:
      order.x = nextSignedValue();
      // Only the first part carries the sign: 2 and 7232 give 2 * 16384 + 7232 = 40000. The mark
      // for the long form is then removed from the code.
      if (order.code >= longPosition) order.x = order.x * 16384 + nextValue();
      order.y = nextSignedValue();
      if (order.code >= longPosition) order.y = order.y * 16384 + nextValue();
      order.code %= longPosition;
      break;
    case OrderClass::texts:
      // Two to a value, rounded up: an argument of 5 means 3 values.
      take((parts.argument + 1) / 2, [&] { return nextValue(); });
      break;
    case OrderClass::colours:
      take(parts.argument, [&] { return nextSignedValue(); });
      break;
    default:
      break;
  }
  // An order cut short by the end of the words is not passed on as valid.
  return !damaged_;
}

}  // namespace quandel
