/*
 * Checks the framing packets column by column, then reads cards of both dialects back. The helper
 * `origin` runs one summary packet and answers the first message line, which shows how the date
 * card was understood. One test feeds it the card that the writer has just made, so a shift of
 * columns on either side shows up.
 */
#include "converters/neutral/title_packets.h"

#include "foundation/utility/program_identification.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

class NeutralTitlePackets : public NeutralFiles {
 protected:
  // Fixes the program name and version, which the expected cards contain.
  NeutralTitlePackets() { PROGID = {"QUANDEL", "8.4-00", "01-JAN-2026"}; }
  // Line 1 of the first DATE record after a summary packet, and the program with its version.
  std::string origin(int fileType, const std::string& card) {
    // Each card gets a new reader and an empty message list, so the first line belongs to this
    // card alone.
    ReadState READ(fileType, unit);
    messages.clear();
    EXPECT_EQ(
        readPacket(READ, "26       0       0       1       4       2\n" + card + "\n", PAGP26), 0);
    EXPECT_EQ(READ.announced.nodes, 4);
    EXPECT_EQ(READ.announced.elements, 2);
    return messages.lines.empty() ? "" : messages.lines.front().text;
  }
};

TEST_F(NeutralTitlePackets, WritesTitleAndCounts) {
  // Without a TEXT record the title is made from the 3 in IDENT. The one mass accounts for both
  // the element and the property in the summary.
  store({{"IDENT", {5, 1, 3, 0, 0}},
         {"GNODE", {5, 7, 1, 6, 123456}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"BNMASS", {9, 1, 6, 1, 1, 1, 0, 0, 0}}});
  WriteState WRITE = startWriting(patranFile);
  ASSERT_EQ(PAPP25(WRITE), 0) << messages.text();
  ASSERT_EQ(PAPP26(WRITE), 0);
  PAPP99(WRITE);
  const std::string text = written();
  const std::string title =
      "25       0       0       1       0       0       0       0       0\nT3" +
      std::string(78, ' ') +
      "\n26       0       0       1       1       1       0       1       0\n";
  EXPECT_EQ(text.substr(0, title.size()), title);
  const std::string date = text.substr(title.size(), 80);
  // Date and time change with each run, so only their separators are compared here.
  EXPECT_EQ(date[2], '-');
  EXPECT_EQ(date[14], ':');
  // The time ends in column 20; 12 blanks lead up to column 33, and 22 columns of program text
  // with 26 blanks fill the remaining 48.
  EXPECT_EQ(date.substr(20),
            std::string(12, ' ') + "KAVEL QUANDEL   8.4-00" + std::string(26, ' '));
  EXPECT_EQ(text.substr(title.size() + 80),
            "\n99       0       0       1       0       0       0       0       0\n");

  // Its own summary names this program again.
  EXPECT_TRUE(origin(patranFile, date).ends_with("QUANDEL      8.4-00")) << messages.text();

  WriteState other = startWriting(intergraphFile);
  other.NODEINIT = 100;
  other.eccentricEnds = 2;
  ASSERT_EQ(PAPP26(other), 0);
  const std::string summary = written();
  // Behind the type (2 columns) and three numbers of 8 come the nodes, 1 + 2 eccentric ends, and
  // the elements, 0 because the mass is not counted in this dialect.
  EXPECT_EQ(summary.substr(26, 16), "       3       0");
  // The header line takes 66 columns and a line break, so the date card begins at 67. The blank
  // and the colon are the marks of a date without weekday.
  EXPECT_EQ(summary[67 + 3], ' ');
  EXPECT_EQ(summary[67 + 9], ':');
}

TEST_F(NeutralTitlePackets, KnowsTheDatesOfBothDialects) {
  // Covers two-digit years on both sides of the century change, years of four digits, a weekday in
  // front, and cards that belong to the other dialect or are empty.
  const struct {
    int type;
    std::string card, told;
  } cases[] = {
      {patranFile, "12-JAN-98   10:11:12   2.5", "    12-JAN-1998  10:11:12 PATRAN       2.5"},
      {patranFile, "12-jan-01   10:11:12", "    12-JAN-2001  10:11:12 PATRAN"},
      {patranFile, "12-JAN-1998 10:11:12   2.5      ",
       "    12-JAN-1998  10:11:12 PATRAN       2.5"},
      {patranFile, "Mon Jan 12 10:11", "  * Date is not on PATRAN format"},
      {patranFile, "", "  * Date is not on PATRAN format"},
      {intergraphFile, "JAN 12 10:11:12 1998", "    12-JAN-1998  10:11:12 INTERGRAPH"},
      {intergraphFile, "Mon Jan 12 10:11:12 1998", "    12-JAN-1998  10:11:12 INTERGRAPH"},
      {intergraphFile, "12-JAN-1998 10:11:12", "  * Date is not on INTERGRAPH format"},
  };
  for (const auto& wanted : cases)
    EXPECT_EQ(origin(wanted.type, wanted.card), wanted.told) << wanted.card;
}

TEST_F(NeutralTitlePackets, KeepsFiveTitleLinesAndTakesAll) {
  ReadState READ(patranFile, unit);
  ASSERT_EQ(readPacket(READ, "25       0       0       7\nbridge\n2\n3\n\n5\n6\n7\n", PAGP25), 0);
  EXPECT_TRUE(messages.has("BRIDGE"));
  std::string name;
  std::vector<std::string> lines;
  bool isThere = false;
  ASSERT_EQ(READ.fetchText("TEXT", {}, name, lines, isThere), 0);
  // The blank fourth card keeps its place among the five lines; 6 and 7 are read but not stored.
  EXPECT_EQ(lines, (std::vector<std::string>{"BRIDGE", "2", "3", "", "5"}));
  // Two cards are announced and one is there, so the reader meets the end of the file.
  EXPECT_EQ(readPacket(READ, "25       0       0       2\nshort\n", PAGP25), endOfNeutralFile);
}

}  // namespace
}  // namespace quandel
