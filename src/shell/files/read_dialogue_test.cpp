/*
 * Runs whole READ and OPEN commands and checks the messages, the status and the state that stays
 * behind. The first test is a chain in which each command needs the working file that the one
 * before has left. The last one calls checkOldResultsForm directly, with files whose form is
 * known.
 */
#include "database/results/result_state.h"
#include "testing/file_commands.h"
#include "workspace/file_choices.h"

namespace quandel {
namespace {

class ReadDialogue : public FileCommands {
 protected:
  ReadDialogue() { write("R1.KIF", card("IDENT", {1, 12, 3, 0}) + endCard()); }
};

TEST_F(ReadDialogue, SaysWhereTheDataGo) {
  ASSERT_EQ(run("READ KIF ' ' ; ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("NOTE: YOU ARE NOW CREATING A SCRATCH WORKING FILE."));
  // Now the working file is a permanent one, so the note about a scratch file must not come again.
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  EXPECT_FALSE(output.has("SCRATCH"));

  ASSERT_EQ(run("OPEN KIN ' ' W OLD READ"), 0);
  EXPECT_EQ(run("READ KIF ' ' R1 ALL"), -1);
  EXPECT_TRUE(output.has("DOES NOT ALLOW changes to the file!")) << output.text();
  // The refusal comes before the interface file is opened.
  EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceRead));

  // W is still open read-only here. READ KIN takes it all the same and makes it writable.
  ASSERT_EQ(run("READ KIN ' ' W"), 0);
  EXPECT_TRUE(output.has("Preferably use #OPEN KIN-DIRECT-ACCESS command"));
  EXPECT_EQ(WORKINGFILE.mode, writableFile);
  EXPECT_EQ(session.fileType, kinDirectAccess);
  EXPECT_EQ(RESULTFILES.output, RESULTFILES.input) << "what is created later goes into the file";
}

TEST_F(ReadDialogue, MissingFilesAreNamedWhole) {
  // Longer than a line of output, so the message has to go on in further lines without losing a
  // part of the name.
  const std::string place = "a-folder-with-a-long-name/" + std::string(120, 'n') + "/";
  EXPECT_EQ(run("READ KIF '" + place + "' NOFILE"), -1);
  EXPECT_TRUE(output.has("FILE NOT FOUND")) << output.text();
  std::string shown;  // a long line goes on behind "&"
  for (const auto& line : output.lines) {
    for (const char c : line.text) {
      if (c != ' ' && c != '&') shown += c;
    }
  }
  EXPECT_NE(shown.find("FILENAME=" + place + "NOFILE.KIF"), shown.npos) << shown;
  EXPECT_EQ(run("READ KIN ' ' NOFILE"), -1);
  // The missing file was noticed before the working file was touched.
  EXPECT_EQ(WORKINGFILE.mode, scratchFile);
}

// A formatted and an unformatted old results file, and answers that fit or do not.
TEST_F(ReadDialogue, TheFormOfAnOldResultsFileIsFoundOut) {
  // The first number ends in column ten, the width that is read from a formatted file.
  write("TEXT.RES", "       100         8\n");
  ASSERT_EQ(openUnit(24, "BINARY.RES", OpenMode::New, RecordForm::Unformatted), 0);
  const std::array<int, 2> group = {100, 8};
  ASSERT_EQ(writeRecord(24, std::as_bytes(std::span(group))), 0);
  write("EMPTY.RES", "");
  const struct {
    std::string file, asked, found;
  } cases[] = {{"TEXT.RES", "FORMATTED", "FORMATTED"},
               {"TEXT.RES", "UNFORMATTED", "FORMATTED"},
               {"BINARY.RES", "FORMATTED", "UNFORMATTED"},
               {"BINARY.RES", "UNFORMATTED", "UNFORMATTED"},
               {"EMPTY.RES", "UNFORMATTED", "UNFORMATTED"}};
  for (const auto& one : cases) {
    output.clear();
    const bool isText = one.asked == "FORMATTED";
    // Opened in the form that was asked for, as KIFOPR does, even where it is the wrong one.
    ASSERT_EQ(openUnit(24, one.file, OpenMode::ReadOnly,
                       isText ? RecordForm::Formatted : RecordForm::Unformatted),
              0);
    std::string kind = one.asked;
    EXPECT_EQ(checkOldResultsForm(24, one.file, kind), 0);
    EXPECT_EQ(kind, one.found) << one.file;
    EXPECT_EQ(output.has("PROGRAM ASSUMES \"RES-" + one.found), one.asked != one.found)
        << output.text();
    // The unit itself must have been opened anew; a changed `kind` alone would not do.
    EXPECT_EQ(unitIsFormatted(24), one.found == "FORMATTED");
  }
}

}  // namespace
}  // namespace quandel
