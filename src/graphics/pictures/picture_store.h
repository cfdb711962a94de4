// picture_store.h: how kept pictures lie in memory. No file holds them.
//
// A picture is a run of words in a word block (drivers/contract/word_blocks.h), counted from 1: a
// header and the orders that drew it, as 16-bit values, two to a word, the first in the lower half.
// A picture of the buffer device has that device's own words behind the first two.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "graphics/drivers/contract/orders.h"

namespace quandel {

enum PictureWord : std::size_t {
  pictureLength = 0,    // in words; while the picture is open: the words it may use
  pictureKey = 1,       // number (28 bits), slot - 1 (2 bits), visible, detectable; 0: deleted
  pictureWindow = 2,    // device window
  picturePriority = 3,  // 0 to 32767
  pictureOrders = 6,    // words 4 and 5 are free
};
inline constexpr std::uint32_t visiblePicture = 1U << 30, detectablePicture = 1U << 31;
inline constexpr int longPosition = 1024;     // is added to the code: four values, not two
inline constexpr int unitsOfViewport = 8192;  // coordinates are stored in these parts of the unit

struct StoredPicture {
  int block = 0;
  int first = 0;  // word; 0: not found

  explicit operator bool() const { return first > 0; }
  friend bool operator==(const StoredPicture&, const StoredPicture&) = default;
  std::int32_t& word(PictureWord number) const;
  bool has(std::uint32_t flags) const {
    return (static_cast<std::uint32_t>(word(pictureKey)) & flags) == flags;
  }
  void set(std::uint32_t flags, bool on) const;
  int number() const { return word(pictureKey) & 0xFFFFFFF; }
  int slot() const { return ((word(pictureKey) >> 28) & 3) + 1; }
};

// An order as it was stored.
struct StoredOrder {
  Order kind{};
  OrderClass orderClass{};
  int argument = 0;
  int code = 0;
  int x = 0, y = 0;                        // of a position, in parts of the viewport
  std::array<std::int32_t, 125> values{};  // what follows the code of any other order
  std::size_t count = 0;
  std::span<const std::int32_t> words() const { return std::span(values).first(count); }
};

// Takes apart the orders of a picture, also of the one that is being recorded.
class OrderReader {
 public:
  explicit OrderReader(const StoredPicture& picture);
  bool next(StoredOrder& order);  // false at the end
  bool damaged() const { return damaged_; }

 private:
  int nextValue();        // 0 to 65535
  int nextSignedValue();  // -32768 to 32767
  std::span<const std::int32_t> words_;
  std::size_t at_ = 0;  // in values
  bool damaged_ = false;
};

}  // namespace quandel
