/*
 * Checks the banner page by writing it to a file in a temporary folder and reading the lines back.
 * The fixture's page() does one such round for a header word, and the tests compare rows and
 * columns worked out by hand from the layout. Settings such as the configuration lines or the run
 * mode must be made before page() is called, because BANPAG takes them up while it draws. The
 * block letters are tested on their own, without a file.
 */
#include "foundation/utility/banner_page.h"

#include <sstream>

#include "foundation/system/arguments.h"
#include "foundation/utility/named_values.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class BannerPage : public TemporaryFolder {
 protected:
  // The page's lines; line 1 is element 1.
  static std::vector<std::string> page(std::string_view header, std::string_view notes = "") {
    constexpr int unit = 31;
    EXPECT_EQ(openUnit(unit, "page", OpenMode::Unknown, RecordForm::Formatted), ioSuccess);
    BANPAG(unit, "QUANDEL", "Utility program", "8.4-00", "none", notes, "04-OCT-2026", header);
    EXPECT_EQ(closeUnit(unit), ioSuccess);
    std::vector<std::string> lines = {""};
    std::istringstream text(read("page"));
    for (std::string line; std::getline(text, line);) lines.push_back(line);
    // Removed so that the next call in the same test starts a file of its own.
    std::filesystem::remove("page");
    return lines;
  }
  static std::size_t widest(const std::vector<std::string>& lines) {
    std::size_t width = 0;
    for (const std::string& line : lines) width = std::max(width, line.size());
    return width;
  }
  // Answers 0 when the text isn't found; element 0 is a filler and no line of the page.
  static int lineWith(const std::vector<std::string>& lines, std::string_view text) {
    for (std::size_t i = 1; i < lines.size(); ++i) {
      if (lines[i].find(text) != std::string::npos) return static_cast<int>(i);
    }
    return 0;
  }
};

TEST_F(BannerPage, ShortPageFramesTheSpacedNameAndTheTitle) {
  // The installation's value starts at column 62 and the narrow page ends at 79, so at most 18 of
  // the 50 letters can show.
  setConfigurationLines({"INSTALLATION " + std::string(50, 'Y'), "LOCAL-ADDRESSES first second"});
  const std::vector<std::string> lines = page("SHORT");
  EXPECT_LE(widest(lines), 79u);
  // Frame: columns 28 (35 - 15/2) to 53 (15 + 45 - 15/2), rows 16 to 22.
  EXPECT_EQ(lines[16], std::string(27, ' ') + std::string(26, '*'));
  EXPECT_EQ(lines[18], std::string(27, ' ') + "*    Q U A N D E L       *");
  EXPECT_EQ(lines[20], std::string(27, ' ') + "*    Utility program     *");
  EXPECT_EQ(lines[22], lines[16]);
  EXPECT_EQ(lines[26].substr(2, 21), "Program id   : 8.4-00");
  EXPECT_EQ(lines[27].substr(0, 63),
            "  Release date : 04-OCT-2026" + std::string(14, ' ') + "Impl. update     : no");
  EXPECT_EQ(lineWith(lines, "Installation     : "), 30);
  EXPECT_EQ(lines[33], "     first");
  EXPECT_EQ(lines[34], "     second");
  // The support line is on row 24, the identification on 26 to 30, the notice on 32 and the
  // addresses on 33 and 34. Two blank lines make 36, and the filler one more.
  EXPECT_EQ(lines.size(), 1u + 36u);
}

TEST_F(BannerPage, HeaderWordsChooseTheLayout) {
  setConfigurationLines({});
  EXPECT_EQ(page("NONE").size(), 1u);
  std::vector<std::string> usual = page("SHORT"), unknown = page("ANYTHING");
  EXPECT_EQ(usual.size(), unknown.size());
  usual.resize(28);  // the time of day stands on line 28
  unknown.resize(28);
  EXPECT_EQ(usual, unknown);
  const std::vector<std::string> small = page("NARROW/SMALL");
  EXPECT_EQ(small[1], "1");
  EXPECT_EQ(small[6].substr(32, 13), "K  A  V  E  L");

  const std::vector<std::string> wide = page("WIDE");
  EXPECT_EQ(wide[1], "1");
  EXPECT_LE(widest(wide), 131u);
  // Seven letters of 7 columns with gaps of 2: 61 columns, framed from 28 to 103.
  EXPECT_EQ(wide[20], std::string(27, ' ') + std::string(76, '*'));
  EXPECT_EQ(wide[37], wide[20]);
  // Rows 20 and 21 are the full rows at the top, so row 22 shows just the sides: 2 + 72 + 2 = 76
  // columns.
  EXPECT_EQ(wide[22], std::string(27, ' ') + "**" + std::string(72, ' ') + "**");
}

TEST_F(BannerPage, InBatchModeAnUnknownHeaderGivesTheWidePage) {
  ParseArgString("/RUN-MODE=BATCH");
  // Outside batch mode the same word gives a page whose first line is blank, so the 1 shows that
  // the flag took effect.
  EXPECT_EQ(page("ANYTHING")[1], "1");
}

TEST_F(BannerPage, NotesThatFillThePageEndAtItsLastLine) {
  setConfigurationLines({"LETTER-CASE UPPER"});
  std::string notes;
  // These are 80 rows of notes, but with the heading on row 32 there is room for 38.
  for (int i = 0; i < 80; ++i) notes += std::string(50, static_cast<char>('a' + i % 26));
  const std::vector<std::string> lines = page("SHORT", notes);
  EXPECT_EQ(lines.size(), 1u + 70u);
  const int heading = lineWith(lines, "SPECIAL NOTES FOR THIS PROGRAM VERSION :");
  ASSERT_GT(heading, 0);
  EXPECT_EQ(lines[heading + 2], "     " + std::string(50, 'B'));
}

TEST(BlockLetters, SkipWhatTheyCannotDrawAndStopAtTheWidth) {
  std::vector<std::string> plain, hyphened, rows;
  int used = 0;
  BLKLET("k1.", '#', 40, plain, used);
  EXPECT_EQ(used, 6 + 2 + 5 + 2 + 5);
  ASSERT_EQ(plain.size(), 7u);
  EXPECT_EQ(plain[0].substr(0, 6), "##  ##");
  // The hyphens have no glyph and leave no gap, so the rows have to equal those of the text
  // without them.
  BLKLET("K-1-.", '#', 40, hyphened, used);
  EXPECT_EQ(hyphened, plain);
  BLKLET("HHH", '#', 17, rows, used);
  EXPECT_EQ(used, 16);
  EXPECT_EQ(rows[3], "#######  ####### ");
  BLKLET("--", '#', 17, rows, used);
  EXPECT_EQ(used, 0);
}

}  // namespace
}  // namespace quandel
