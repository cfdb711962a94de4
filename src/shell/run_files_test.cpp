/*
 * Checks that readsOwnJournal goes by the file behind the command unit and not by its name, taking
 * that unit through three states: not open, on another file, on a link to the journal.
 */
#include "shell/run_files.h"

#include "platform/record_files.h"
#include "testing/temporary_folder.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

class RunFiles : public TemporaryFolder {};

TEST_F(RunFiles, JournalOfThisRunIsKnownUnderAnyName) {
  const int commands = WORKSTATE.commandInputUnit;
  const auto open = [](int unit, std::string_view name) {
    return openUnit(unit, name, OpenMode::Unknown, RecordForm::Formatted);
  };
  EXPECT_FALSE(readsOwnJournal(commands)) << "neither file is open";
  ASSERT_EQ(open(WORKSTATE.journalUnit, "QUANDEL.JNL"), 0);
  EXPECT_FALSE(readsOwnJournal(commands));
  ASSERT_EQ(open(commands, "other.JNL"), 0);
  EXPECT_FALSE(readsOwnJournal(commands));
  // The link has another name but leads to the same file.
  std::filesystem::create_symlink("QUANDEL.JNL", "link.JNL");
  ASSERT_EQ(open(commands, "link.JNL"), 0);
  EXPECT_TRUE(readsOwnJournal(commands));
}

}  // namespace
}  // namespace quandel
