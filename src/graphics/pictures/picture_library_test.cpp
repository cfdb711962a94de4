// Pictures on a library file: the pages as they are described in picture_library.h.
#include <gtest/gtest.h>

#include <cstring>
#include <numeric>
#include <string>
#include <vector>

#include "graphics/kernel/kernel_state.h"
#include "graphics/pictures/picture_library.h"
#include "graphics/plov.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class PictureLibrary : public TemporaryFolder {
 protected:
  static constexpr int unit = 30;
  // Reads the file itself, not the header in memory, so record 1 is up to date only after LIBCLS.
  // Beyond the end of the file the words are all 0.
  std::vector<std::int32_t> record(std::size_t number) {  // from 1
    const std::string bytes = read("library");
    std::vector<std::int32_t> words(256);
    if (bytes.size() >= number * 1024) {
      std::memcpy(words.data(), bytes.data() + (number - 1) * 1024, 1024);
    }
    return words;
  }
  // Counting from 1 makes each word tell its place in the picture: a second page has to begin with
  // 253.
  static std::vector<std::int32_t> numbers(int count) {
    std::vector<std::int32_t> words(static_cast<std::size_t>(count));
    std::iota(words.begin(), words.end(), 1);
    return words;
  }
};

TEST_F(PictureLibrary, PicturesTakePagesAndGiveThemBack) {
  ASSERT_EQ(openPictureLibrary(unit, "library", 5), 0);
  ASSERT_EQ(LIBBGN(unit, 7), 0);
  EXPECT_EQ(LIBBGN(unit, 7), -2);
  ASSERT_EQ(LIBWRT(unit, 7, numbers(300)), 0);
  ASSERT_EQ(LIBBGN(unit, 8), 0);
  // The directory has page 1, picture 7 pages 2 and 3, picture 8 page 4. Its 600 words would need
  // three pages, and only page 5 is left to add.
  EXPECT_EQ(LIBWRT(unit, 8, numbers(600)), -4);  // page 5 was the last one
  EXPECT_EQ(LIBWRT(unit, 9, numbers(1)), -2);
  ASSERT_EQ(LIBCLS(unit), 0);
  EXPECT_EQ(LIBCLS(unit), -1);

  // Page 1 is the directory of pictures 1 to 15, pages 2 and 3 hold picture 7.
  const std::vector<std::int32_t> header = record(1), directory = record(2), first = record(3),
                                  second = record(4);
  EXPECT_EQ(header[12], 2);
  EXPECT_EQ(header[16], 1);
  EXPECT_EQ(std::vector(directory.begin(), directory.begin() + 5),
            (std::vector<std::int32_t>{0, 7, 2, 8, 4}));
  // Next page 3, last page 3, first in the picture, 300 words in all, then the first word.
  EXPECT_EQ(std::vector(first.begin(), first.begin() + 5),
            (std::vector<std::int32_t>{3, 3, 1, 300, 1}));
  EXPECT_EQ(std::vector(second.begin(), second.begin() + 5),
            (std::vector<std::int32_t>{-1, 2, 2, 48, 253}));

  // No limit is given this time, but the one in the file's header, 5, stays in force.
  ASSERT_EQ(openPictureLibrary(unit, "library"), 0);
  std::vector<std::int32_t> words;
  ASSERT_EQ(readLibraryPicture(unit, 7, words), 0);
  EXPECT_EQ(words, numbers(300));
  ASSERT_EQ(LIBDEL(unit, 7), 0);
  EXPECT_EQ(readLibraryPicture(unit, 7, words), -2);
  ASSERT_EQ(LIBBGN(unit, 9), 0);  // takes the first entry and the first page of picture 7
  ASSERT_EQ(LIBCLS(unit), 0);
  EXPECT_EQ(record(2)[1], 9);
  EXPECT_EQ(record(2)[2], 2);
}

TEST_F(PictureLibrary, KeepsWhatIsDrawn) {
  DrawnOrders orders;
  ASSERT_EQ(openPictureLibrary(unit, "library"), 0);
  KRNSTA.device.current().category = 3;
  KRNSTA.picture.bufferSelected = 2;
  KRNSTA.picture.library = unit;
  RETAIN(1);
  BGNPIC(7);
  LINE(0, 0, 0);
  constexpr int lines = 500;
  for (int i = 0; i < lines; ++i) LINE(1, 0.5F, 1);
  ENDPIC();
  std::vector<std::int32_t> words;
  ASSERT_EQ(readLibraryPicture(unit, 7, words), 0);
  // The device, four words of the picture, then 3 values of 16 bits for each position.
  ASSERT_EQ(words.size(), 5 + (3 * (lines + 1) + 1) / 2U);
  EXPECT_EQ(words[0], 8);
  EXPECT_EQ(words[1], 1);
  std::vector<std::int16_t> values(2 * (words.size() - 5));
  std::memcpy(values.data(), words.data() + 5, values.size() * 2);
  // Position 0 is the move to the start, so the lines begin at 1. Equal values throughout show
  // that nothing was lost or shifted where one block followed another.
  for (std::size_t i = 1; i <= lines; ++i) {
    ASSERT_EQ(values[3 * i], 53) << i;
    ASSERT_EQ(values[3 * i + 1], 8192) << i;
    ASSERT_EQ(values[3 * i + 2], 4096) << i;
  }
  // Deleting must reach the file too, since it is still the selected buffer.
  DELPIC(7);
  EXPECT_EQ(readLibraryPicture(unit, 7, words), -2);
  EXPECT_EQ(LIBCLS(unit), 0);
}

}  // namespace
}  // namespace quandel
