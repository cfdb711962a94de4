/*
 * Checks, in a temporary folder, which deck a typed name finds and which report names are free to
 * use. The report tests put files with and without marks under the wanted name and compare what
 * reportName answers; DeckRun collects the messages, so that a test can also see whether the user
 * was told.
 */
#include "converters/deck/conversion_files.h"

#include "testing/deck_run.h"
#include "testing/temporary_folder.h"

namespace quandel::deck {
namespace {

using DeckFiles = TemporaryFolder;

TEST_F(DeckFiles, ADeckIsFoundWithAndWithoutItsExtension) {
  for (const char* name : {"JACKET.INP", "sacinp.deck", "PLAIN", "BOTH", "BOTH.INP"})
    write(name, "");
  // A folder with the typed name must be passed over in favour of JACKET.INP.
  std::filesystem::create_directory("JACKET");
  const struct {
    const char *typed, *path, *reports;
  } cases[] = {{"JACKET", "JACKET.INP", "JACKET"},
               {"JACKET.INP", "JACKET.INP", "JACKET"},
               {"SACINP.DECK", "sacinp.deck", "sacinp.deck"},
               {"PLAIN", "PLAIN", "PLAIN"},
               {"BOTH", "BOTH.INP", "BOTH"},
               {"NONE", "", "NONE"}};
  for (const auto& test : cases) {
    const DeckFile deck = findDeck(test.typed, ".INP");
    EXPECT_EQ(deck.path, test.path);
    EXPECT_EQ(deck.reports, test.reports);
  }
}

TEST_F(DeckFiles, OnlyAnEarlierReportIsReplaced) {
  const DeckRun run;
  const struct {
    const char *extension, *report, *own;
  } cases[] = {
      {".LOG", "\nSummary of unprocessed data follows:\n", "SACS  JOB LOG\n"},
      {".CHK", "X\n\nEstimated and actual need for memory related to loads\n", "UNITY CHECKS\n"},
      {".CHK", "X\nStruCAD LoadCN: LOADCN   1  ==> KAVEL LoadCase:   1\n", "X\n"},
      {".USF", "MISOIEP     1   2.050E+08\n", "MISOIEP     1   2.050E+08\nMINE\n"},
      {".BRK", "BREKA\nTITL     -\n", "C BREKA\n"},
      {".CMB", "BGRAV     1.00000000E+00\n", "NOTES\nBGRAV \n"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.extension);
    const std::string file = std::string("B") + test.extension;
    // .CHK comes twice, so the file of the earlier row has to go before the case without a file is
    // tried.
    std::filesystem::remove(file);
    EXPECT_EQ(reportName("B", test.extension), "B");
    for (const char* old : {"", test.report}) {
      write(file, old);
      EXPECT_EQ(reportName("B", test.extension), "B") << old;
    }
    write(file, test.own);
    EXPECT_EQ(reportName("B", test.extension), "B_REPORT");
    EXPECT_TRUE(run.screen.has(file + " is no earlier report and stays"));
  }
  write("B.CHK", "GARBAGE\n");  // of a deck that could not be converted
  // GARBAGE is no mark. The name stays B only because the file holds exactly the lines that are to
  // be written.
  EXPECT_EQ(reportName("B", ".CHK", std::vector<std::string>{"GARBAGE"}), "B");
  EXPECT_EQ(reportName("T2", ".FEM"), "T2") << "a model is kept as .bak";
}

TEST_F(DeckFiles, OnlyAnEarlierMemberListIsReplaced) {
  const DeckRun run;
  const auto memberListName = [](const char* name) { return reportName(name, ".JNL"); };
  EXPECT_EQ(memberListName("A"), "A");
  write("A.JNL", " %   \n %       SACS --> FEM: MEMBER AND ELEMENT LIST \n");
  EXPECT_EQ(memberListName("A"), "A");
  EXPECT_EQ(run.screen.lines.size(), 0U);
  write("A.JNL", "READ\n");
  EXPECT_EQ(memberListName("A"), "A_MEMBERS");
  EXPECT_TRUE(run.screen.has("A.JNL is no member list and stays"));
  // With the first way out taken by a foreign file as well, the count starts at 2.
  write("A_MEMBERS.JNL", "READ\n");
  EXPECT_EQ(memberListName("A"), "A_MEMBERS2");
}

}  // namespace
}  // namespace quandel::deck
