/*
 * Plays the kernel's part towards the buffer device: function calls hand it a segment of a word
 * block, order calls copy words into that segment, and the tests read the block back. Orders and
 * functions travel through the shared ORDBLK and FUNBLK, so these must be filled before BDDRIV is
 * called.
 */
#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <vector>

#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

std::int32_t bits(float value) { return std::bit_cast<std::int32_t>(value); }

// A block of 20 words; the segment begins at word 5, and two of its words are in use.
class BufferDevice : public testing::Test {
 protected:
  BufferDevice() {
    PLOV();
    NITDEV(0);
  }
  void giveSegment(int capacity, int used) {
    // Word 4 is the mode; 0 would make the device ignore orders.
    FUNBLK.words = {'B', 0, capacity, used, 2, block, 5};
    BDDRIV(DriverMode::function);
  }
  int send(std::initializer_list<std::int32_t> words) {
    std::copy(words.begin(), words.end(), ORDBLK.words.begin() + 2);
    ORDBLK.count() = static_cast<int>(words.size());
    return again();
  }
  int again() {
    // The device sets this status when the segment is full but does not clear it.
    ORDBLK.status() = 0;
    BDDRIV(DriverMode::order);
    return ORDBLK.status();
  }
  int usedWords() {
    FUNBLK[0] = 'E';
    BDDRIV(DriverMode::function);
    return FUNBLK[1];
  }
  std::vector<std::int32_t> stored(int from, int count) const {
    std::vector<std::int32_t> words(static_cast<std::size_t>(count));
    readWords(block, from, words);
    return words;
  }
  const int block = WRDALO(20);
};

TEST_F(BufferDevice, PositionsLeaveOutWhatDidNotChange) {
  giveSegment(16, 2);
  EXPECT_EQ(send({21, bits(1), bits(5), 0}), 0);
  EXPECT_EQ(send({21, bits(1), bits(2), 0}), 0);
  EXPECT_EQ(send({21, bits(1), bits(2), 0}), 0);
  EXPECT_EQ(send({8 + 16 * 10, 0}), 0);  // redraw orders are not kept
  // The first order leaves out z alone, since 0 equals the value at the start; the third repeats
  // every coordinate, so 256 + 512 + 1024 = 1792 is added and one word remains.
  EXPECT_EQ(stored(7, 7), (std::vector<std::int32_t>{21 + 1024, bits(1), bits(5), 21 + 256 + 1024,
                                                     bits(2), 21 + 1792, 0}));
  EXPECT_EQ(usedWords(), 2 + 6);
}

TEST_F(BufferDevice, AFullBufferGoesOnWhereItStopped) {
  const int text = 7 + 16 + 256 * 8;
  // Words 7 to 9 are free, so three of the five go in.
  giveSegment(5, 2);
  EXPECT_EQ(send({text, 1, 2, 3, 4}), 1);
  EXPECT_EQ(stored(7, 4), (std::vector<std::int32_t>{text, 1, 2, 0}))
      << "only what there is room for";
  giveSegment(16, 8);
  EXPECT_EQ(again(), 0);
  EXPECT_EQ(stored(13, 3), (std::vector<std::int32_t>{3, 4, 0}));

  // An order that was given up leaves nothing for the next picture.
  giveSegment(1, 0);
  EXPECT_EQ(send({text, 1, 2, 3, 4}), 1);
  // Mode 0 drops the half-copied order; otherwise the next one would be taken as its continuation.
  FUNBLK.words = {'B'};
  BDDRIV(DriverMode::function);
  giveSegment(16, 0);
  EXPECT_EQ(send({3 + 16 * 9}), 0);
  EXPECT_EQ(stored(5, 1), (std::vector<std::int32_t>{3 + 16 * 9}));
}

TEST_F(BufferDevice, AnswersTwoIntegers) {
  std::array<int, 30> integers{}, expected{};
  expected[7] = 1;
  expected[15] = 5;
  DATDEV(integers, {});
  EXPECT_EQ(integers, expected);
}

}  // namespace
}  // namespace quandel
