// The bytes of the order-stream file, worked out by hand.
#include <gtest/gtest.h>

#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

#include "graphics/kernel/driver_interface.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Checks the order-stream file word by word, and the reading back of orders as text. The fixture
// starts the kernel and names the file, and open connects device 8; the orders follow, and RLSDEV
// must come before words, because a partly filled record is written only on release. Tests of
// failures call NITDEV themselves to see what is reported.
class OrderStreamFile : public TemporaryFolder {
 protected:
  OrderStreamFile() { PLOV(); }
  void open(int withThirdCoordinate = 0) {
    setDeviceOption(1, std::string_view("orders"));
    setDeviceOption(3, withThirdCoordinate);
    NITDEV(8);
  }
  // Returns the whole file, including the length word that stands before and after each record.
  std::vector<std::int32_t> words() {
    const std::string bytes = read("orders");
    std::vector<std::int32_t> words(bytes.size() / 4);
    std::memcpy(words.data(), bytes.data(), bytes.size());
    return words;
  }
  static std::int32_t bits(float value) { return std::bit_cast<std::int32_t>(value); }
};

TEST_F(OrderStreamFile, HoldsTheOrdersWordForWord) {
  open();
  ORDSUB(10, 7);
  ORDGEN(5, 1, {0.5F, 0.25F, 9});
  ORDATR(8, 1, 4);
  RLSDEV(8);
  const std::vector<std::int32_t> file = words();
  // One record of 280 words and its two length words, each 280 * 4 = 1120 bytes.
  ASSERT_EQ(file.size(), 282U);
  // Starts as zeros, which is also what the unused rest of a first record holds.
  std::vector<std::int32_t> expected(282);
  expected[0] = expected[281] = 1120;
  expected[1] = 0x564C504B;              // "KPLV"
  expected[2] = 10 + 16 * 7;             // begin picture 7
  expected[3] = 5 + 16 * 1 + 1024;       // a move without its third coordinate
  expected[4] = 0x3F000000;              // 0.5
  expected[5] = 0x3E800000;              // 0.25
  expected[6] = 8 + 16 * 1 + 256 * 4;    // line mode 4
  expected[7] = 8 + 16 * 4 + 256 * 255;  // end of the document
  EXPECT_EQ(file, expected);
}

TEST_F(OrderStreamFile, AnOrderGoesOnInTheNextRecord) {
  open(1);
  // After the identification, 277 one-word orders leave two places: the code of the move and its
  // first coordinate end the record, and the other two coordinates open the next.
  for (int order = 0; order < 277; ++order) ORDATR(8, 1, 1);
  ORDGEN(5, 3, {1, 2, 3});
  RLSDEV(8);
  const std::vector<std::int32_t> file = words();
  ASSERT_EQ(file.size(), 564U);
  // The code is 5 + 16 * 3 = 53; 1024 is not added, because option 3 keeps the third coordinate.
  EXPECT_EQ(file[279], 53);
  EXPECT_EQ(file[280], bits(1));
  EXPECT_EQ(file[283], 0x564C504B);
  EXPECT_EQ(file[284], bits(2));
  EXPECT_EQ(file[285], bits(3));
  EXPECT_EQ(file[287], 8 + 16 + 256) << "the last record ends as the one before";
}

TEST_F(OrderStreamFile, ANameOrUnitInUseIsRefused) {
  const auto refused = [](const char* said) {
    // The exit happens in a child process, so units opened by the test stay open for the next
    // case.
    EXPECT_EXIT(NITDEV(8), testing::ExitedWithCode(1), said);
  };
  setDeviceOption(1, std::string_view("missing/orders"));
  refused("Error when opening file");
  write("journal", "kept");
  // Occupies the driver's own unit, although the file name asked for is free.
  ASSERT_EQ(openUnit(8, "journal", OpenMode::Old, RecordForm::Formatted), 0);
  setDeviceOption(1, std::string_view("orders"));
  refused("Error when opening file");
  ASSERT_EQ(closeUnit(8), 0);
  // Now unit 8 is free, but the file itself is open elsewhere.
  ASSERT_EQ(openUnit(67, "journal", OpenMode::Old, RecordForm::Formatted), 0);
  setDeviceOption(1, std::string_view("journal"));
  refused("Error when opening file");
  EXPECT_EQ(read("journal"), "kept");
}

TEST_F(OrderStreamFile, AFullDiskIsTold) {
  // This Linux device can be opened, but writing to it fails for lack of space.
  setDeviceOption(1, std::string_view("/dev/full"));
  NITDEV(8);
  ORDATR(8, 1, 1);
  testing::internal::CaptureStderr();
  testing::internal::CaptureStdout();
  // One order does not fill a record, so the first write, and its failure, come only here.
  RLSDEV(8);
  const std::string said =
      testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr();
  EXPECT_NE(said.find("**PLOV ERROR           23"), said.npos) << said;
}

TEST(DrawnOrdersTest, ReadsBackEveryKindOfOrder) {
  DrawnOrders orders;
  ORDSUB(10, 1);
  ORDGEN(4, 11, {100, 50, 50, 25, 1, 0.5F});
  ORDGEN(5, 1, {1, 2, 3});
  TXTORD(7, 1, "ABC");
  ORDGEN(11, 0, std::array{9});
  // Built by hand: the count covers the code and two arguments, and the code holds class 2, kind 0
  // and argument 4, read back as "2.0 4 1 0".
  ORDBLK.count() = 3;
  ORDBLK.code() = 2 + 256 * 4;  // device window 4
  ORDBLK[3] = 1;
  ORDBLK[4] = 0;
  SNDORD();
  ORDSUB(10, 0);
  EXPECT_EQ(orders.texts(),
            (std::vector<std::string>{"10 1", "4.11 100 50 50 25 1 0.5", "5.1 1 2 3", "7.1 \"ABC\"",
                                      "11.0 9", "2.0 4 1 0", "10 0"}));
}

}  // namespace
}  // namespace quandel
