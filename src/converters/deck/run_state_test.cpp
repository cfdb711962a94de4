/*
 * Tests how a deck is read and how a failed write is remembered. Real files in a temporary folder
 * stand behind the unit numbers, so tabs, line ends, a missing END card and a read-only file take
 * the same way as in a conversion.
 */
#include "converters/deck/run_state.h"

#include <gtest/gtest.h>

#include "converters/deck/conversion_files.h"
#include "platform/record_files.h"
#include "testing/deck_run.h"
#include "testing/temporary_folder.h"

namespace quandel::deck {
namespace {

using DeckRunState = TemporaryFolder;

TEST_F(DeckRunState, TheDeckIsReadAsPeopleHaveIt) {
  // The tab behind the five letters of JOINT runs to column 8, so 101 begins in column 9. The
  // second line has 88 + 4 = 92 columns and loses its last two. The last line counts although no
  // line end follows it.
  write("a.inp", "\xEF\xBB\xBFJOINT\t101\r\n" + std::string(88, 'x') + "1234\n\nEND  ");
  ASSERT_EQ(openUnit(40, "a.inp", OpenMode::ReadOnly, RecordForm::Formatted), ioSuccess);
  std::vector<std::string> lines;
  EXPECT_EQ(readDeck(40, lines), ioSuccess);
  EXPECT_EQ(lines,
            (std::vector<std::string>{"JOINT   101", std::string(88, 'x') + "12", "", "END"}));
  EXPECT_EQ(closeUnit(40), ioSuccess);
  EXPECT_NE(readDeck(40, lines), ioSuccess);
}

TEST_F(DeckRunState, TheEndOfTheDeckIsLookedAt) {
  const struct {
    const char *deck, *warning;
    int leftOut = 0;
  } cases[] = {{"ENDSET\nJOINT\nEND\n\n* remark\n\x1A", ""},
               {"LDOPT\nEnd of life, platform A\nOPTIONS\njoint\nEND\n", ""},
               {"JOINT\n END\n\n", ""},
               {"JOINT\nJOINT  101    1\n", "no END card", 1},
               {"JOINT\nEND\nText of the modeler\n", "behind the first END card is not converted."},
               {"JOINT\nEND\nLDOPT\nWAVE ANALYSIS\nLOAD\nLOADCN   1\nLOADCN   2\n",
                "behind the first END card is not converted:", 3}};
  for (const auto& test : cases) {
    const DeckRun run;
    write("A.INP", test.deck);
    EXPECT_TRUE(readDeckFile(40, "A.INP"));
    const bool isWarned = *test.warning != '\0';
    EXPECT_EQ(run.screen.has("Warning"), isWarned);
    EXPECT_TRUE(!isWarned || run.screen.has(test.warning)) << test.warning;
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut);
    // A colon at the end of the expected warning marks the case whose log also counts the cards by
    // name: 1 LDOPT and 2 LOADCN make the 3 things left out.
    const bool hasCards = std::string_view(test.warning).ends_with(":");
    EXPECT_EQ(run.lines(Output::log).find("1 LDOPT, 2 LOADCN") != std::string::npos, hasCards);
  }
}

TEST_F(DeckRunState, ALineThatCannotBeWrittenIsRemembered) {
  write("a.log", "");
  ASSERT_EQ(openUnit(41, "a.log", OpenMode::ReadOnly, RecordForm::Formatted), ioSuccess);
  CONVERSIONRUN.output(Output::log).unit = 41;
  put(Output::check, "kept");
  EXPECT_EQ(CONVERSIONRUN.writeStatus, ioSuccess);
  put(Output::log, "lost");
  // A later line that is kept must not set the status back to success.
  put(Output::check, "kept");
  EXPECT_EQ(CONVERSIONRUN.writeStatus, ioReadOnly);
  EXPECT_EQ(closeUnit(41), ioSuccess);
}

}  // namespace
}  // namespace quandel::deck
