/*
 * Checks the start of the data base, the copying between work arrays and the choice of layers.
 * Messages are caught in `output` and lines on the print unit in `printed`, so a test can tell
 * which way a text went. KIFTOL returns 0 without doing anything once a start was counted, unless
 * a new one is asked for; tests that look at the effects of a start need a state in which it
 * really runs.
 */
#include "kiftool/toolkit_start.h"

#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <vector>

#include "database/results/scratch_slots.h"
#include "database/results/work_store.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "kiftool/result_definitions.h"
#include "testing/captured_output.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

class ToolkitStart : public testing::Test {
 protected:
  CapturedOutput output;
  PrintedLines printed;
  ToolkitStart() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }
  static constexpr std::array<int, 2> pair{10, 20};
  // Signs are mixed on purpose: files with a negative unit are not opened at the start, but must
  // be listed without the sign.
  static constexpr std::array<int, 9> units{31, -32, 33, -34, -35, -36, -37, -38, -39};
};

TEST_F(ToolkitStart, TheProgramStartsQuietlyAndOnce) {
  // A choice of two layers is made first, so that the test for all layers below shows that the
  // start has reset it.
  ASSERT_EQ(KIFLAY(2, std::array{1, 4}), 0);
  int arrays = 99;
  ASSERT_EQ(KIFTOL(PrintedLines::unit, -1, arrays, pair, units), 0)
      << output.text() << printed.text();
  EXPECT_EQ(output.text() + printed.text(), "");
  EXPECT_EQ(CDSLOT.dataBaseUnits, (std::vector<std::int64_t>{31, 32, 33, 34, 35, 36, 37, 38, 39}));
  EXPECT_TRUE(LAYERSELECTION.all);
  int slot = 0;
  // Takes a slot, whose state must outlive the second call of KIFTOL.
  EXPECT_EQ(ASCR73("TEST", "", slot), 0);
  EXPECT_EQ(slot, 1);

  arrays = 30;  // a second start changes nothing
  // An empty list of units and a report unit would leave traces if this start ran; the nine files
  // and the slot taken above must still be there.
  EXPECT_EQ(KIFTOL(PrintedLines::unit, 6, arrays, pair, {}), 0);
  EXPECT_EQ(CDSLOT.dataBaseUnits.size(), 9U);
  EXPECT_EQ(CDSLOT.slots[1].state, 1);
}

TEST_F(ToolkitStart, ASmallStartSaysWhatItIs) {
  int arrays = 10;
  ASSERT_EQ(KIFTOL(6, PrintedLines::unit, arrays, pair, std::array{31}), 0);
  EXPECT_EQ(arrays, 30);
  // Array 30 is the last one made from the request for 10, and 31 lies beyond it.
  EXPECT_EQ(CDSLOT.slots[30].state, 0);
  EXPECT_EQ(CDSLOT.slots[31].state, -2);
  EXPECT_TRUE(output.has("Kiftool    version 8.3-10")) << output.text();
  // The start left this at 6, its print unit. It is set to the caught unit before the lines are
  // looked at.
  DHSPAR.IW = PrintedLines::unit;
  EXPECT_TRUE(printed.has("CONTROL INFORMATION FROM DARVIK")) << printed.text();
}

TEST_F(ToolkitStart, ImpossibleStartsAreRefused) {
  int arrays = 99;
  // One file more than the 99 allowed.
  EXPECT_EQ(KIFTOL(PrintedLines::unit, -1, arrays, pair, std::vector<int>(100, 31)), -1);
  EXPECT_TRUE(output.has("NMD=     100, MAX=    99")) << output.text();
  EXPECT_TRUE(output.has("ERROR RETURN FROM KIFTOL, ERROR FLAG =     -1")) << output.text();
}

TEST_F(ToolkitStart, ARefusalOfTheStorageLayerIsReported) {
  // The other arguments are those of a start that succeeds, so the number of arrays is what is
  // refused.
  int arrays = 201;
  EXPECT_EQ(KIFTOL(PrintedLines::unit, -1, arrays, pair, units), -2);
  EXPECT_TRUE(output.has("CANNOT INITIATE I/O SYSTEM")) << output.text();
}

TEST_F(ToolkitStart, WorkArraysAreCopiedAndNumbered) {
  int arrays = 99;
  ASSERT_EQ(KIFTOL(PrintedLines::unit, -1, arrays, pair, units), 0);
  // Writing a sequence does not use the source array and its position, hence the zeros. 2500 words
  // take three blocks, so the step from one block to the next is tested too.
  ASSERT_EQ(CDTRAN(0, 1, 0, 5, 2500, 2), 0);  // 5 to 2504 hold 1 to 2500
  ASSERT_EQ(CDTRAN(1, 2, 5, 1, 2500, 1), 0);
  std::vector<std::int32_t> copied(2500), expected(2500);
  std::iota(expected.begin(), expected.end(), 1);
  int position = 1;
  NCDR73(2, position, 2500, copied);
  EXPECT_EQ(copied, expected);

  // Nothing to copy is no error, even from an array that holds nothing.
  EXPECT_EQ(CDTRAN(3, 2, 1, 1, 0, 1), 0);
  EXPECT_EQ(CDTRAN(1, 2, 1, 1, 5, 4), -5);
  EXPECT_TRUE(output.has("is not 1,2 or 3, but:        4")) << output.text();
  output.clear();
  // The first block fails, so the message tells its 1000 words and not the 1200 asked for.
  EXPECT_EQ(CDTRAN(3, 2, 1, 1, 1200, 1), -3);  // array 3 is empty
  EXPECT_TRUE(output.has("WHEN READING FROM CD-ARRAY.")) << output.text();
  EXPECT_TRUE(output.has("NO. OF WORDS TO READ:   1000")) << output.text();
}

TEST_F(ToolkitStart, LayersIncreaseFromOne) {
  EXPECT_EQ(KIFLAY(3, std::array{1, 3, 4}), 0);
  EXPECT_EQ(LAYERSELECTION.layers, (std::vector<int>{1, 3, 4}));
  // A repeated layer is refused as not increasing, and the earlier choice of 1, 3, 4 gives way to
  // all layers.
  EXPECT_EQ(KIFLAY(3, std::array{1, 3, 3}), -2);
  EXPECT_TRUE(LAYERSELECTION.all);
  EXPECT_EQ(KIFLAY(1, std::array{0}), -1);
}

}  // namespace
}  // namespace quandel
