/*
 * Tests the choice of superelements, the forms of foreign files and the report of a failed DATE
 * record. Answers are typed behind a command word, which NXTCOM takes first, so that SELSUP finds
 * the rest of the line.
 */
#include "workspace/file_choices.h"

#include "database/results/result_files.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

class FileChoices : public FileCommands {};

TEST_F(FileChoices, SuperelementsAreSelectedByTheirKeys) {
  const std::vector<int> three = {4, 7, 9}, none;
  // With an empty answer, ";" takes ALL at first and END behind a key, as "2 ;" shows. The two
  // cases without a list both end in reference 0.
  const struct {
    std::vector<int> list;
    std::string answers;
    std::vector<int> selected;
  } cases[] = {
      {three, "2 2 3 END", {7, 9}}, {three, "3 ALL", {4, 7, 9}}, {three, ";", {4, 7, 9}},
      {three, "2 ;", {7}},          {three, "END", {}},          {none, "ALL", {0}},
      {none, "1 END", {0}},         {three, "3 ..", {9}},
  };
  for (const auto& one : cases) {
    output.clear();
    input.type({"WRITE " + one.answers});
    int command = 0;
    NXTCOM(command, "#", {"WRITE"});
    ASSERT_FALSE(TRMNAT());
    // Starts with a value that no list has, to show that SELSUP clears what it is given.
    std::vector<int> selected = {99};
    SELSUP(one.list, selected);
    EXPECT_EQ(selected, one.selected) << one.answers;
    EXPECT_EQ(output.has("NO SUPERELEMENTS SELECTED"), one.selected.empty()) << output.text();
  }
}

TEST_F(FileChoices, AWrongKeyIsAskedAgain) {
  // Key 4 is one beyond the three in the list, so the next line is asked for.
  input.type({"WRITE 4", "2", ""});
  int command = 0;
  NXTCOM(command, "#", {"WRITE"});
  ASSERT_FALSE(TRMNAT());
  std::vector<int> selected;
  SELSUP(std::vector{4, 7, 9}, selected);
  EXPECT_TRUE(output.has("ILLEGAL VALUE, MIN = 1, MAX=    3")) << output.text();
  EXPECT_EQ(selected, std::vector{7}) << "an empty answer behind a key ends the selection";
}

TEST_F(FileChoices, ForeignUnformattedFilesAreReadAsUnformatted) {
  std::string extension, form;
  GETFXT(ieeeUnformatted, extension, form);
  EXPECT_EQ(extension, ".KIU_IEEE");
  EXPECT_EQ(form, "IEEE-UNFORMATTED");
  EXPECT_EQ(resultsFileKind(ieeeUnformatted), "UNFORMATTED");
  EXPECT_EQ(resultsFileKind(femFormatted), "FORMATTED");
}

TEST_F(FileChoices, ADateRecordThatIsNotWrittenIsReported) {
  constexpr int unit = 25;
  write("DATE.KIF", "");
  // The output unit is opened for reading only, which makes the write of the record fail.
  ASSERT_EQ(openUnit(unit, "DATE.KIF", OpenMode::ReadOnly, RecordForm::Formatted), ioSuccess);
  int noUnit = 0, outputUnit = unit;
  ASSERT_EQ(SRES73(noUnit, "DEFAULT", outputUnit, "FORMATTED", 0), 0);
  output.clear();
  WRDATE();
  EXPECT_TRUE(output.has("ERROR: THE DATE RECORD COULD NOT BE WRITTEN.")) << output.text();
  EXPECT_TRUE(output.has("Error writing to formatted results file.")) << output.text();
}

}  // namespace
}  // namespace quandel
