/*
 * Runs whole commands as a user would type them and checks the status, the messages and the files
 * left in the folder. Most tests write a small input file, READ it into the working file, WRITE it
 * and look at the text or read it back. Two of them limit the size of files to make writing fail;
 * such a limit belongs to the process, not to the test.
 */
#include <sys/resource.h>

#include <csignal>

#include "foundation/utility/replaced_files.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

class WriteFiles : public FileCommands {
 protected:
  // Goes on one character behind each find, so matches that overlap are counted, too.
  static int count(const std::string& text, const std::string& part) {
    int found = 0;
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++found;
    return found;
  }
  // A model of type 9 with the superelements 2 (type 5) and 3 (type 7), the latter without data.
  void readHierarchy() {
    // The first number of a HIERARCH card is how many numbers it has, itself included: 10 for the
    // top, which names 2 and 3 at its end, and 8 for each of the others. Who adds a number must
    // raise it.
    write("R9.KIF", card("IDENT", {2, 9, 3, 0}) +
                        card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                        card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                        card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + endCard(1));
    // Named by type 5 and reference 2, which is how READ finds it from R9. It has a coordinate, a
    // load and a result, so that a test can see which of them were copied. No R7H3.KIF is written:
    // that leaves 3 without data.
    write("R5H2.KIF", card("IDENT", {1, 5, 3, 0}) + card("GCOORD", {1, 50, 0, 0}) +
                          card("BGRAV", {1, 0, 0, 0, 0, 0, -9.81, 0}) +
                          card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + endCard(1));
    // A failed ASSERT leaves only this helper; the test that called it goes on.
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  }
};

TEST_F(WriteFiles, SuperelementsAreWrittenAsReadFindsThem) {
  readHierarchy();
  ASSERT_EQ(run("WRITE KIF out_ ; ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("TOP LEVEL RESULTS FILE HAS BEEN WRITTEN."));
  EXPECT_TRUE(output.has("WRITING FILE: OUT_R5H2.KIF"));
  EXPECT_TRUE(output.has("WARNING: CANNOT WRITE FILE:OUT_R7H3.KIF")) << output.text();
  EXPECT_FALSE(std::filesystem::exists("OUT_R7H3.KIF"));
  // Set after the first command, so only the losses of the second one count. Key 2 is reference 3,
  // which has no data: under ALL that was a harmless warning, but chosen by key it is one loss.
  const LossMark mark;
  (void)run("WRITE KIF out_ R9 2 END");
  EXPECT_EQ(mark.count(), 1) << "who chooses it wants its file\n" << output.text();
  // The second command chose only reference 3, so OUT_R5H2.KIF is still the file of the first one.
  const std::string top = read("OUT_R9.KIF"), below = read("OUT_R5H2.KIF");
  EXPECT_EQ(count(top, "HIERARCH"), 3);
  EXPECT_EQ(count(below, "HIERARCH"), 0);
  for (const std::string& text : {top, below})
    EXPECT_TRUE(text.ends_with(endCard(1) + endCard(2))) << text;

  // A new data base: what is found in it below can only come from the files just written.
  ASSERT_EQ(run("OPEN KIN ' ' COPY NEW"), 0);
  ASSERT_EQ(run("READ KIF OUT_ R9 ALL"), 0);
  EXPECT_EQ(stored(2, "GCOORD", {1})[2], 50);
}

// Beams of 0.8 m at 6,700 km: the working file has them, other kinds of files don't.
TEST_F(WriteFiles, ElementsThatOtherFilesLoseAreCounted) {
  // The coordinates need more digits than 16 columns hold, hence FORMAT24 with 24 columns to a
  // number. FORMAT16 goes back to the width of the cards that follow.
  write("R3.KIF",
        "FORMAT24            2.00           24.16\n"
        "GNODE     1.0000000000000000E+00  1.0000000000000000E+00  6.0000000000000000E+00  "
        "1.2345600000000000E+05\n"
        "GNODE     2.0000000000000000E+00  2.0000000000000000E+00  6.0000000000000000E+00  "
        "1.2345600000000000E+05\n"
        "GCOORD    1.0000000000000000E+00  6.7000000000000000E+06  0.0000000000000000E+00  "
        "0.0000000000000000E+00\n"
        "GCOORD    2.0000000000000000E+00  6.7000008000000000E+06  0.0000000000000000E+00  "
        "0.0000000000000000E+00\n"
        "FORMAT16            2.00           16.80\n" +
            card("GELMNT1", {1, 1, 15, 0, 1, 2, 0, 0}) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R3 ALL"), 0) << output.text();
  // In single precision, numbers near 6.7 million are 0.5 apart: 6700000.8 becomes 6700001, and
  // the beam is 1 m long instead of 0.8 m.
  constexpr auto lost = "1 ELEMENTS CHANGE THEIR SIZE";
  ASSERT_EQ(run("WRITE KIF ' ' SAME ALL"), 0);
  EXPECT_FALSE(output.has(lost)) << output.text();
  ASSERT_EQ(run("WRITE FEM ' ' T3 1"), 0);
  EXPECT_TRUE(output.has(lost)) << output.text();
}

TEST_F(WriteFiles, ASingleModelIsWrittenInEveryForm) {
  write("R3.KIF", card("IDENT", {1, 3, 3, 0}) + card("GCOORD", {1, 0.5, -1e-12, 1e20}) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R3 ALL"), 0);
  ASSERT_EQ(run("WRITE ; ' ' ; ALL"), 0) << "unformatted, R3 by the type of the model\n"
                                         << output.text();
  ASSERT_EQ(run("READ KIU ' ' R3 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE FEM ' ' ; 1"), 0) << output.text();
  // 0.5 is the same in single precision; the other two are not, so the expected card needs them
  // rounded to float first.
  EXPECT_EQ(read("T3.FEM"), card("IDENT", {1, 3, 3, 0}) +
                                card("GCOORD", {1, 0.5, float(-1e-12), float(1e20)}) + endCard());
  // The same name again: the file of the first command must become the backup.
  ASSERT_EQ(run("WRITE FEM ' ' ; 1"), 0);
  EXPECT_TRUE(std::filesystem::exists("T3.FEM.bak"));
}

// Nobody sees a file that is called .KIF.
TEST_F(WriteFiles, NoFileIsNamedByItsExtensionAlone) {
  write("R3.KIF", card("IDENT", {1, 3, 3, 0}) + card("GCOORD", {1, 2, 3, 4}) + endCard());
  std::filesystem::create_directory("out");
  ASSERT_EQ(run("READ KIF ' ' ' ' ALL"), -1) << "R1.KIF is not there";
  ASSERT_EQ(run("READ KIF ' ' R3 ALL"), 0) << output.text();
  // A blank name takes the usual one, R3 by the type of the model, even when the prefix is only a
  // folder.
  ASSERT_EQ(run("WRITE KIF out/ ' ' ALL"), 0) << output.text();
  EXPECT_TRUE(std::filesystem::exists("out/R3.KIF"));
  (void)run("WRITE KIF ' ' out/ ALL");
  EXPECT_TRUE(output.has("THE NAME OF THE FILE IS MISSING BEHIND ITS FOLDER")) << output.text();
  EXPECT_FALSE(std::filesystem::exists("out/.KIF"));
}

// Earlier versions have put it into two blocks, and some programs the hierarchy in front.
TEST_F(WriteFiles, AHierarchyOfOneSuperelementStandsAmongItsData) {
  const std::string identification = card("IDENT", {1, 3, 3, 0}),
                    hierarchy = card("HIERARCH", {8, 1, 3, 1, 1, 0, 0, 0}),
                    matrix =
                        card("HSUPTRAN", {18, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1}),
                    data = card("GCOORD", {1, 2, 3, 4}) +
                           card("BGRAV", {1, 0, 0, 0, 0, 0, -9.5, 0}) +
                           card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}),
                    top = identification + hierarchy + matrix, end = endCard(1) + endCard(2);
  // Three layouts of the same model: all in one block, the data in both blocks, and the hierarchy
  // in front of a block with the data. Each has to come out as one block.
  for (const std::string& file :
       {top + data + end, top + data + endCard(1) + identification + data + end,
        top + endCard(1) + identification + data + end}) {
    write("R3.KIF", file);
    ASSERT_EQ(run("READ KIF ' ' R3 ALL"), 0) << output.text();
    // The model is read back after each writing, so the KIU file is made from what the KIF file
    // has kept.
    for (const char* kind : {"KIF", "KIU"}) {
      ASSERT_EQ(run(std::string("WRITE ") + kind + " ' ' OUT ALL"), 0) << output.text();
      ASSERT_EQ(run(std::string("READ ") + kind + " ' ' OUT ALL"), 0) << output.text();
    }
    std::string text = read("OUT.KIF");
    EXPECT_TRUE(text.ends_with(end)) << text;
    // Each part must be there once and is then cut out. If nothing remains, the file had no second
    // copy and nothing else, whatever the order of the parts.
    for (const std::string& part : {identification, hierarchy, matrix, data, end}) {
      ASSERT_EQ(count(text, part), 1) << part << "in\n" << text;
      text.erase(text.find(part), part.size());
    }
    EXPECT_EQ(text, "");
  }
}

TEST_F(WriteFiles, AModelFileHasItsMatrixElements) {
  const std::string matrices = card("AMATRIX", {10, 1, 1, 0, 0, 0, 0, 0, 0, 1}) +
                               card("AMDSTIFF", {-4, 3, 1, 1}) +
                               card("AMDSTIFF", {7, 1, 1, 1, 100, 200, 300});
  write("R3.KIF",
        card("IDENT", {1, 3, 3, 0}) + card("GCOORD", {1, 2, 3, 4}) + matrices + endCard());
  ASSERT_EQ(run("READ KIF ' ' R3 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE FEM ' ' OUT 1"), 0) << output.text();
  const std::string text = read("OUT.FEM");
  for (const std::string& record : {card("AMATRIX", {10, 1, 1, 0, 0, 0, 0, 0, 0, 1}),
                                    card("AMDSTIFF", {7, 1, 1, 1, 100, 200, 300})})
    EXPECT_NE(text.find(record), text.npos) << text;
  ASSERT_EQ(run("READ FEM ' ' OUT ALL"), 0) << output.text();
  // The 7 at the front of the record counts itself, so the three values 100, 200 and 300 come back
  // with four numbers before them.
  EXPECT_EQ(stored(1, "AMDSTIFF", {1, 1, 1}).size(), 7U);
}

// The superelements of all models in a folder have the same names.
TEST_F(WriteFiles, AFileOfAnotherModelIsNotReplacedWithoutAWord) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  readHierarchy();
  const std::string analysis = read("R5H2.KIF");
  // FILESOFRUN is emptied so that each command starts without knowing what the earlier ones wrote.
  // Key 1 is reference 2, so each call writes R5H2.KIF again, whatever the top file is called.
  const auto isTold = [&](const std::string& name, const std::string& text) {
    FILESOFRUN = {};
    EXPECT_EQ(run("WRITE KIF ' ' " + name + " 1 END"), 0) << output.text();
    return output.has(text);
  };
  EXPECT_TRUE(isTold("CALM", "R5H2.KIF IS REPLACED")) << output.text();
  EXPECT_TRUE(isTold("GALE", "USES CALM GETS FILES OF GALE")) << output.text();
  EXPECT_TRUE(isTold("CALM", "USES GALE GETS FILES OF CALM")) << output.text();
  EXPECT_TRUE(isTold("GALE", "GALE.KIF.bak2")) << output.text();
  // Both models have replaced each other's file by now, and that was told; going on in turn brings
  // no further warning.
  for (const char* name : {"CALM", "GALE"}) EXPECT_FALSE(isTold(name, "WARNING")) << output.text();
  // The first backup is still the file from before all these commands: later ones must not push it
  // out.
  EXPECT_EQ(read("R5H2.KIF.bak"), analysis);
}

TEST_F(WriteFiles, NoneIsWrittenWhenOneIsProtected) {
  readHierarchy();
  std::filesystem::permissions("R5H2.KIF", std::filesystem::perms::owner_read);
  const std::string analysis = read("R5H2.KIF");
  EXPECT_EQ(run("WRITE KIF ' ' FIRST 1 END"), -1);
  EXPECT_TRUE(output.has("FILE NAME = R5H2.KIF")) << output.text();
  // The top level was written whole before R5H2.KIF was refused, but it never got its name.
  EXPECT_FALSE(std::filesystem::exists("FIRST.KIF"));
  EXPECT_EQ(read("R5H2.KIF"), analysis);
}

TEST_F(WriteFiles, AModelGoesBackToTheFilesThatItCameFrom) {
  readHierarchy();
  ASSERT_EQ(run("WRITE KIF SHIP- R9 1 END"), 0);
  // Kept to show at the end that the file without the lead SHIP- was not touched by the commands
  // that follow.
  const std::string original = read("R5H2.KIF");
  ASSERT_EQ(run("READ KIF ' ' SHIP-R9 1 END"), 0);
  EXPECT_TRUE(output.has("READING FILE: SHIP-R5H2.KIF")) << output.text();
  ASSERT_EQ(run("WRITE KIF ' ' SHIP-R9 1 END"), 0);
  EXPECT_TRUE(output.has("WRITING FILE: SHIP-R5H2.KIF")) << output.text();
  // Without the old top file the lead can't be confirmed by it, yet the superelement must still go
  // to the name with SHIP-.
  std::filesystem::remove("SHIP-R9.KIF");
  ASSERT_EQ(run("WRITE KIF ' ' SHIP-R9 1 END"), 0);
  EXPECT_TRUE(output.has("WRITING FILE: SHIP-R5H2.KIF")) << "READ would take it: " << output.text();
  EXPECT_EQ(read("R5H2.KIF"), original);
}

// The end of a data base that was copied in part reads as zeros: here the header of one data group.
TEST_F(WriteFiles, AModelThatHasLostADataGroupIsNotWrittenWithoutIt) {
  write("R3.KIF", card("IDENT", {1, 3, 3, 0}) + card("GCOORD", {1, 2, 3, 4}) +
                      card("GNODE", {1, 1, 6, 123456}) + endCard());
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R3 ALL"), 0);
  // Opening another data base lets go of W.KIN, so that its bytes can be read and changed on disk.
  ASSERT_EQ(run("OPEN KIN ' ' OTHER NEW"), 0);
  std::string dataBase = read("W.KIN");
  constexpr std::size_t inFront = 8;  // bytes of the header's name before its letters
  const std::size_t name = dataBase.find("GCOORD  ");
  ASSERT_NE(name, dataBase.npos);
  // 24 bytes are replaced by 24 zeros: 8 before the name, its 8 letters with blanks, and 8 behind
  // it. The length stays the same, so all other data keep their places.
  dataBase.replace(name - inFront, 24, 24, '\0');
  write("W.KIN", dataBase);

  ASSERT_EQ(run("OPEN KIN ' ' W OLD WRITE"), 0) << output.text();
  for (const char* command : {"WRITE KIF ' ' OUT ALL", "WRITE FEM ' ' OUT 1", "MERGE KIF ' ' R3",
                              "TRANSFORM CYLINDRICAL 0 0 0 X-AXIS END"}) {
    EXPECT_EQ(run(command), -1) << command;
    EXPECT_TRUE(output.has("Pointer table is empty or corrupted.")) << command << output.text();
  }
  // Nor may a part be left under the name: a model without its coordinates would look like a whole
  // one.
  EXPECT_FALSE(std::filesystem::exists("OUT.KIF"));
  EXPECT_FALSE(std::filesystem::exists("OUT.FEM"));
}

TEST_F(WriteFiles, AModelFileHoldsModelAndLoadsOfOneSuperelement) {
  readHierarchy();
  ASSERT_EQ(run("WRITE FEM ' ' PART 1"), 0) << output.text();
  const std::string text = read("PART.FEM");
  EXPECT_EQ(count(text, "GCOORD"), 1);
  EXPECT_EQ(count(text, "BGRAV"), 1);
  EXPECT_EQ(count(text, "RDRESREF"), 0);
  EXPECT_EQ(run("WRITE FEM ' ' OTHER 3"), -1);
  EXPECT_TRUE(output.has("KEY VALUES MUST BE IN RANGE 1 -    2")) << output.text();
  // Key 2 is within the range, but its superelement, reference 3, has no data: here it is the
  // selection that fails, not the check of the key.
  EXPECT_EQ(run("WRITE FEM ' ' OTHER 2"), -1);
  EXPECT_TRUE(output.has("Specified Reference not found.")) << output.text();
}

TEST_F(WriteFiles, FilesThatCannotBeCreatedOrFilledAreReported) {
  std::vector<double> numbers = {30000, 1, 1, 1};
  // The first number gives the length of the record, 30000, so the vector is filled up to just
  // that.
  numbers.resize(30000, 0.25);
  write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + card("GSETMEMB", numbers) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_EQ(run("WRITE KIF no-such-folder/ X"), -1);
  EXPECT_TRUE(output.has("FILE NAME = no-such-folder/X.KIF")) << output.text();

  // The file would need 500000 characters.
  std::signal(SIGXFSZ, SIG_IGN);
  // Ignoring SIGXFSZ turns a write beyond the limit into an error instead of the end of the
  // process. 30000 numbers of 16 columns are 480000 characters, well above 300000. The hard limit
  // falls, too, and an ordinary process can't raise it again.
  const rlimit limit = {300000, 300000};
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &limit), 0);
  EXPECT_EQ(run("WRITE KIF ' ' FULL ALL"), -1);
  EXPECT_TRUE(output.has("ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.")) << output.text();
  EXPECT_TRUE(output.has("FILE NAME = FULL.KIF"));
  EXPECT_EQ(run("WRITE FEM ' ' FULL 1"), -1);
  // A failed write must free the unit, or the next WRITE could not use it.
  EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceWrite));
  // What had the name and its backup are as they were, however often it fails.
  write("GOOD.KIF", "good");
  write("GOOD.KIF.bak", "older");
  // Twice, because a first failure that had moved the files would show only when the second one
  // moved them again.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(run("WRITE KIF ' ' GOOD ALL"), -1);
  // Ended by the user at the question for superelements: no failure, and again nothing may be
  // replaced.
  EXPECT_EQ(run("WRITE KIF ' ' GOOD .."), 0);
  EXPECT_EQ(read("GOOD.KIF"), "good");
  EXPECT_EQ(read("GOOD.KIF.bak"), "older");
  EXPECT_FALSE(std::filesystem::exists("GOOD.KIF.part"));
  ASSERT_EQ(stored(1, "GSETMEMB", {1, 1, 1}).size(), 30000U) << "the data are still there";
}

// Small files are filled when they are closed. Superelement 2 needs 44000 characters, 3 needs 300.
TEST_F(WriteFiles, OneOfSeveralSmallFilesThatCannotBeFilledFailsTheCommand) {
  readHierarchy();
  std::string nodes;
  // A card has 8 characters of name, 4 numbers of 16 and a line end, 73 in all: 600 of them make
  // 43800, above the limit of 40000 set below.
  for (int node = 1; node <= 600; ++node) nodes += card("GCOORD", {double(node), 1, 2, 3});
  write("R5H2.KIF", card("IDENT", {1, 5, 3, 0}) + nodes + endCard(1));
  write("R7H3.KIF", card("IDENT", {1, 7, 3, 0}) + card("GCOORD", {1, 1, 2, 3}) + endCard(1));
  // Input and data base must be finished before the limit is set, as R5H2.KIF itself is larger
  // than that.
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  std::signal(SIGXFSZ, SIG_IGN);
  const rlimit limit = {40000, 40000};
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &limit), 0);
  EXPECT_EQ(run("WRITE KIF OUT_ R9 ALL"), -1);
  EXPECT_TRUE(output.has("FILE NAME = OUT_R5H2.KIF")) << output.text();
  EXPECT_FALSE(std::filesystem::exists("OUT_R5H2.KIF"));
  // Reference 2 fails first, and 3 is still written and gets its name, though the command returns
  // -1.
  EXPECT_EQ(count(read("OUT_R7H3.KIF"), "GCOORD"), 1) << "the others are written";
}

}  // namespace
}  // namespace quandel
