/*
 * Checks the family's files and the raster terminal against real files in a temporary folder. The
 * file tests follow a name through extension, opening, closing and deletion, and look at what lies
 * in the folder afterwards. The terminal tests work through RTDRIV and read the results from
 * RASTERTERMINAL. FAMILY is changed in the middle of some tests, so the order of their lines
 * matters.
 */
#include "shell/family/family_files.h"

#include "foundation/utility/replaced_files.h"
#include "platform/record_files.h"
#include "shell/family/raster_terminal.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class FamilyFiles : public TemporaryFolder {
 protected:
  static std::string named(int kind, std::string name) {
    FAMEXT(name, kind);
    return name;
  }
};

TEST_F(FamilyFiles, KindsHaveTheirExtensions) {
  EXPECT_EQ(named(4, "run1"), "run1.LST");
  EXPECT_EQ(named(4, "dir/run1.out"), "dir/run1.out");
  EXPECT_EQ(named(4, "dir.1/run1"), "dir.1/run1.LST");
  EXPECT_EQ(named(3, "plot"), "plot") << "there is no plot device";
  FAMILY.plotOutput = PlotOutput::hpgl2;
  EXPECT_EQ(named(3, "plot"), "plot.HPGL2");
  FAMILY.mode = 2;
  EXPECT_EQ(named(8, "x"), "x.V10");
}

TEST_F(FamilyFiles, FilesAreTestedOpenedAndDeleted) {
  // The same test call is made before the file exists, after it is written and after it is
  // deleted, giving 0, 1 and 0. The second deletion must fail because an old file is asked for.
  EXPECT_EQ(FAMOPN(-6, "", familyFormatted, 0), 0);
  EXPECT_EQ(FAMOPN(6, "", familyFormatted, familyNew), 0);
  EXPECT_EQ(writeLine(familyUnit(6), "data"), 0);
  FAMCLS(-1);
  EXPECT_FALSE(unitIsOpen(familyUnit(6)));
  EXPECT_EQ(read("KALMODEL.FMB"), "data\n");
  EXPECT_EQ(FAMOPN(-6, "", familyFormatted, 0), 1);
  EXPECT_EQ(FAMOPN(6, "", familyFormatted, -familyOld), 0);
  EXPECT_EQ(FAMOPN(-6, "", familyFormatted, 0), 0);
  EXPECT_EQ(FAMOPN(6, "", familyFormatted, -familyOld), 1);

  FAMILY.oneCase = true;
  // The name starts with a small letter, so the extension LST is made small as well.
  EXPECT_EQ(FAMOPN(4, "run1", familyFormatted, familyNew), 0);
  EXPECT_TRUE(std::filesystem::exists("run1.lst"));
  EXPECT_EQ(FAMOPN(8, "words", familyWords, familyNew), 0);
  EXPECT_TRUE(std::filesystem::exists("words.dbs"));
  FAMCLS(-1);

  FAMILY.mode = 2;
  // In mode 2 a base file needs a name. The two calls after it use kinds just above and just below
  // the valid range.
  EXPECT_EQ(FAMOPN(8, "", familyWords, familyNew), 2);
  EXPECT_EQ(FAMOPN(29, "x", familyFormatted, familyNew), 1);
  EXPECT_EQ(FAMOPN(0, "x", familyFormatted, familyNew), 1);
}

TEST_F(FamilyFiles, ABackupThatSomebodyHasMadeStays) {
  write("words.DBS", "mine");
  write("words.DBS.bak", "precious");
  for (int run = 0; run < 3; ++run) {
    // Forgets the files noted so far, so each pass stands for a new run. The first pass moves
    // "mine" to .bak2, as .bak is taken; the later ones find an output of their own and make no
    // further backup.
    FILESOFRUN = {};
    ASSERT_EQ(FAMOPN(8, "words", familyWords, familyNew), 0);
    FAMCLS(8);
    EXPECT_EQ(read("words.DBS"), "");
  }
  EXPECT_EQ(read("words.DBS.bak"), "precious");
  EXPECT_EQ(read("words.DBS.bak2"), "mine");
  EXPECT_FALSE(std::filesystem::exists("words.DBS.bak3")) << "each run replaces its own";
  std::filesystem::permissions("words.DBS", std::filesystem::perms::owner_read);
  EXPECT_NE(FAMOPN(8, "words", familyWords, familyNew), 0) << "it is protected";

  write("elsewhere", "old");
  // The link itself must stay, and the backup is made of the file it points to.
  std::filesystem::create_symlink("elsewhere", "linked.DBS");
  ASSERT_EQ(FAMOPN(8, "linked", familyWords, familyNew), 0);
  FAMCLS(8);
  EXPECT_TRUE(std::filesystem::is_symlink("linked.DBS"));
  EXPECT_EQ(read("elsewhere.bak"), "old");
}

TEST_F(FamilyFiles, RasterTerminalTakesItsColoursFromTheMapOrHasItsOwn) {
  RasterTerminal& terminal = RASTERTERMINAL;
  RTDRIV(1);
  EXPECT_EQ(terminal.description.colourGroups[0], 12);
  EXPECT_EQ(terminal.colours[2], (ColourLevels{255, 178, 0}));
  EXPECT_EQ(terminal.colours[12], (ColourLevels{0, 0, 255})) << "the first ramp";
  EXPECT_EQ(terminal.colours[255], ColourLevels{});

  // R1 has index 13 + 31 + 21 = 65, hence element 64, and C2 has index 14. Reading stops at "the
  // end", so R2 is not taken. As the map gave colours, the built-in ones are absent and element 0
  // is blank.
  write("KALCMAP.STR", "U S C R1 1.0 0.5 0\nU S COL C2 0 0 1\nthe end\nU S C R2 1 1 1\n");
  RTDRIV(1);
  EXPECT_EQ(terminal.colours[13 + 31 + 21 - 1], (ColourLevels{255, 128, 0}));
  EXPECT_EQ(terminal.colours[13], (ColourLevels{0, 0, 255}));
  EXPECT_EQ(terminal.colours[0], ColourLevels{});

  // Not one line is a colour, so the terminal goes back to its own set.
  write("KALCMAP.STR", "no colour\n");
  RTDRIV(1);
  EXPECT_EQ(terminal.colours[0], (ColourLevels{255, 255, 255}));
}

TEST_F(FamilyFiles, RasterTerminalReadsAndWritesLines) {
  RasterTerminal& terminal = RASTERTERMINAL;
  terminal.inputUnit = 41;
  terminal.outputUnit = 42;
  write("typed", "a line\n");
  ASSERT_EQ(openUnit(41, "typed", OpenMode::ReadOnly, RecordForm::Formatted), 0);
  ASSERT_EQ(openUnit(42, "shown", OpenMode::New, RecordForm::Formatted), 0);
  RTDRIV(21);
  EXPECT_EQ(terminal.text, "a line");
  // One word is four characters, so "a li" is written; with 0 words an empty line follows.
  terminal.textWords = 1;
  RTDRIV(22);
  terminal.textWords = 0;
  RTDRIV(22);
  // The input has no second line, so the attempts run out and the closing text is put in its
  // place.
  RTDRIV(21);
  EXPECT_EQ(terminal.text, "/ FINISH");
  ASSERT_EQ(closeUnit(42), 0);
  EXPECT_EQ(read("shown"), "a li\n\n");

  terminal.given.operation11 = 7;
  RTDRIV(11);
  // A value of 0 must leave the earlier 7 in force.
  terminal.given.operation11 = 0;
  RTDRIV(11);
  EXPECT_EQ(terminal.current.operation11, 7);
  EXPECT_EXIT(RTNOTL(34), testing::ExitedWithCode(1), "");
}

}  // namespace
}  // namespace quandel
