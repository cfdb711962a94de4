// Whatever happens at whatever moment of a saving, the data base holds what it held before the
// command or what it holds after it: each command is stopped at each of its changes on the disk.
#include <gtest/gtest.h>
#include <sys/mman.h>

#include <cerrno>
#include <csignal>
#include <map>
#include <span>

#include "testing/program_runs.h"

namespace quandel {
namespace {

// Each test runs the program on data bases in its own folder and compares a text of what they
// hold. A run without a fault counts the program's changes on the disk and gives the new state.
// The sweeps then put the starting files back, repeat the run with a fault at a chosen change, and
// compare what is left with the old and the new text. The hook failOnPurpose does the counting and
// the failing inside the run, and the count comes back to the test through shared memory. Other
// tests look at backups, extensions and data bases in use.
enum class Fault {
  None,
  Kill,      // half of what was about to be written is there
  OneError,  // the disk works again afterwards
  FullDisk,  // from then on nothing can be written
};

// Of the process that runs the program.
Fault fault = Fault::None;
int faultAt = 0;  // the number of the change
// Set once a write has been halved, so that the next call of the hook ends the process.
bool isHalfWritten = false;
int* changesOnDisk = nullptr;  // shared with the test

// Returning 0 lets the change go on, and an errno value makes it fail. A kill takes two calls:
// with faultAt 3 and 4096 bytes, the third call cuts the write to 2048 bytes, which are still
// written, and the fourth raises SIGKILL. Were the signal raised at once, no half-written data
// would be left to test.
int failOnPurpose(std::size_t& bytes) {
  if (isHalfWritten) std::raise(SIGKILL);
  const int number = ++*changesOnDisk;
  // Counting comes before this line, so a run without a fault also yields its number of changes.
  if (fault == Fault::None || number < faultAt) return 0;
  // This stands before the test for later changes because a full disk stays full: with faultAt 3,
  // changes 3, 4, 5 and so on fail too, while OneError refuses the third alone.
  if (fault == Fault::FullDisk) return ENOSPC;
  if (number > faultAt) return 0;
  if (fault == Fault::OneError) return EIO;
  // A change of 0 or 1 bytes has no half that could be written, so the process ends before it.
  if (bytes < 2) std::raise(SIGKILL);
  bytes /= 2;
  isHalfWritten = true;
  return 0;
}

// One case of the sweep. The text follows the open line directly, so both end with a line feed.
struct Command {
  const char* name;
  const char* text;
  const char* open = "OPEN KIN ' ' W OLD WRITE\n";
};
// GoogleTest finds this by its name and prints the command's name for a parameter instead of its
// bytes.
void PrintTo(const Command& command, std::ostream* out) { *out << command.name; }

class InterruptedSaving : public ProgramRuns {
 protected:
  InterruptedSaving() {
    // A plain int would be copied when the program gets a process of its own, and the test would
    // not see its counting.
    changesOnDisk = static_cast<int*>(
        mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  }
  ~InterruptedSaving() override { munmap(changesOnDisk, sizeof(int)); }

  // The count starts at zero with each run, so a test must fetch *changesOnDisk before its next
  // run.
  static int run(const std::string& commands, Fault kind = Fault::None, int at = 0) {
    *changesOnDisk = 0;
    // The fault is set by a function handed over with the commands, for the process that runs the
    // program; the test's own variables stay at None.
    return ProgramRuns::run(".", commands, [&] {
      fault = kind;
      faultAt = at;
      DISKFAULT = failOnPurpose;
    });
  }
  static std::string contents(const std::string& protection) {
    return ProgramRuns::contents(".", protection);
  }
  // What a command file does that makes a data base with an extension.
  static int make(const std::string& model) {
    // The model is the name of a KIF file without its ending. With a name that has no file, the
    // data base and its extension are made all the same and the run ends with 1.
    return run("OPEN KIN ' ' W NEW\nSET EXTENSION ' ' W2 1000000000 END\nREAD KIF ' ' " + model +
               " ALL\n");
  }
  // Dates are taken out because two runs that store the same state may differ in them.
  static std::string written() { return withoutDates(read("OUT.KIF")); }
};

// The flag chooses between killing the program and letting the disk report errors.
class InterruptedCommand : public InterruptedSaving,
                           public testing::WithParamInterface<std::tuple<Command, bool>> {};

TEST_P(InterruptedCommand, LeavesTheOldStateOrTheNewOne) {
  write("FIRST.KIF", stressModel(10));
  write("MORE.KIF", stressModel(20));
  ASSERT_EQ(run("OPEN KIN ' ' S NEW\nREAD KIF ' ' MORE ALL\n"), 0) << read("output");
  ASSERT_EQ(run("OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n"), 0) << read("output");
  // The text is what states are compared by; the bytes are what puts the data base back before
  // each fault.
  const std::string before = contents("READ"), dataBase = read("W.KIN");
  const auto& [command, isKilled] = GetParam();
  const std::string commands = command.open + std::string(command.text);
  ASSERT_EQ(run(commands), 0) << read("output");
  const int changes = *changesOnDisk;
  const std::string after = contents("READ");
  // If the command changed nothing, the old and the new state could not be told apart below.
  ASSERT_NE(before, after);
  ASSERT_GT(changes, 5);
  // A complete run leaves no such file, so one that is found during the sweep comes from the
  // interruption.
  ASSERT_FALSE(std::filesystem::exists("W.KIN.saving"));

  std::map<std::string, std::string> known;  // what a file on the disk holds
  int olds = 0, news = 0;
  for (int at = firstOfSweep(1, changes); at <= changes; at += sweepStep) {
    // Without a kill the two kinds of error take turns: change 1 meets a full disk, change 2 a
    // single error, change 3 a full disk again.
    const Fault kind = isKilled ? Fault::Kill : at % 2 == 0 ? Fault::OneError : Fault::FullDisk;
    SCOPED_TRACE(testing::Message()
                 << "fault " << static_cast<int>(kind) << " at change " << at << " of " << changes);
    write("W.KIN", dataBase);
    // What the previous round left belongs to another interruption and would mix with this one.
    std::filesystem::remove("W.KIN.saving");
    const int status = run(commands, kind, at);
    const std::string output = read("output");
    // Both files together make up the state, since an unfinished saving may need the second one to
    // be read rightly.
    const std::string onDisk = read("W.KIN") + read("W.KIN.saving");
    // Many faults leave the same bytes, and finding out what they hold takes further runs. An
    // empty text means that these bytes have not been seen yet.
    if (known[onDisk].empty()) {
      known[onDisk] = contents("READ");
      // Reading comes first because opening for writing settles the interrupted saving and removes
      // its file. Both ways must find the same state.
      if (std::filesystem::exists("W.KIN.saving")) {
        ASSERT_EQ(contents("WRITE"), known[onDisk]);
        ASSERT_FALSE(std::filesystem::exists("W.KIN.saving"));
      }
    }
    const std::string& now = known[onDisk];
    ASSERT_TRUE(now == before || now == after) << now.substr(0, 2000) << output;
    // A run that reports success must have stored the new state. One that fails may leave either,
    // as the fault can come after the new state already counts.
    ASSERT_TRUE(status != 0 || now == after) << output;
    ++(now == before ? olds : news);
  }
  // Both outcomes must occur, or the sweep has missed the moment at which the new state takes over
  // from the old.
  EXPECT_GT(olds, 0);
  EXPECT_GT(news, 0);
}

// The state that is left knows its own free room: what is stored next overwrites nothing.
TEST_F(InterruptedSaving, WhatFollowsFindsItsOwnRoom) {
  write("FIRST.KIF", stressModel(10));
  write("MORE.KIF", stressModel(20));
  const std::string open = "OPEN KIN ' ' W OLD WRITE\n",
                    next =
                        "CHANGE RESULTCASE-NAME ALL 2 1 0 LONGER 'Another text' END\n"
                        "MERGE KIF ' ' MORE ALL\n";
  const std::string copy =
      "SET COPY SOURCE ' ' S END\nSET COPY RESULTCASES ALL 1 END END\n"
      "SET COPY PROTECTION ALL UNPROTECTED END\nCOPY ALL RESULTS\n";
  const std::string source = "OPEN KIN ' ' S NEW\nREAD KIF ' ' MORE ALL\n";
  ASSERT_EQ(run(source), 0) << read("output");
  ASSERT_EQ(run("OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n" + copy + copy), 0) << read("output");
  // The data base already has two copies from the earlier source. With another model in S, the
  // interrupted copy brings different results, and the MERGE in next reads the new file in all
  // three places where it runs.
  write("MORE.KIF", stressModel(30));
  ASSERT_EQ(run(source), 0) << read("output");
  const std::string dataBase = read("W.KIN");
  // This is the old state with the later work done on it. The data base is then put back, and the
  // same work after a complete copy gives the other permitted result.
  ASSERT_EQ(run(open + next), 0) << read("output");
  const std::string before = contents("READ");
  write("W.KIN", dataBase);
  ASSERT_EQ(run(open + copy), 0) << read("output");
  // Fetched here because these are the changes of the copy alone; the next run starts counting
  // anew.
  const int changes = *changesOnDisk;
  ASSERT_EQ(run(open + next), 0) << read("output");
  const std::string after = contents("READ");
  ASSERT_NE(before, after);

  int olds = 0, news = 0;
  for (int at = firstOfSweep(1, changes); at <= changes; at += sweepStep) {
    SCOPED_TRACE(testing::Message() << "killed at change " << at << " of " << changes);
    write("W.KIN", dataBase);
    std::filesystem::remove("W.KIN.saving");
    (void)run(open + copy, Fault::Kill, at);
    // The later work must succeed on whatever the kill left. Room wrongly taken as free would show
    // as a text that matches neither result.
    ASSERT_EQ(run(open + next), 0) << read("output");
    const std::string now = contents("READ");
    ASSERT_TRUE(now == before || now == after) << now.substr(0, 2000);
    ++(now == before ? olds : news);
  }
  EXPECT_GT(olds, 0);
  EXPECT_GT(news, 0);
}

// A command file that makes a data base anew, some of its runs with a misspelt name. The extension
// holds nothing yet, and belongs to its data base all the same.
TEST_F(InterruptedSaving, ABackupAndThatOfItsExtensionAreOfOneState) {
  // The letter's character code goes to stressModel, so the three models are made from different
  // numbers.
  for (const char* model : {"A", "B", "C"}) {
    write(std::string(model) + ".KIF", stressModel(model[0]));
    ASSERT_EQ(make(model), 0) << read("output");
  }
  const std::string last = contents("READ");
  // Two equal messages about an unreadable file would otherwise pass the comparison at the end.
  ASSERT_FALSE(last.starts_with("not readable")) << last;
  for (int i = 0; i < 2; ++i) ASSERT_EQ(make("MISSPELT"), 1);
  // Where files have marks, each analysis has its backup.
  const std::string ending = std::filesystem::exists("W.KIN.bak3") ? ".bak3" : ".bak2";
  // Both files take the same ending, because a data base and an extension from different runs
  // would not fit together.
  for (const std::string name : {"W.KIN", "W2.KIN2"}) std::filesystem::rename(name + ending, name);
  EXPECT_TRUE(contents("READ") == last) << read("output");
}

// A script runs again after its data base got another name.
TEST_F(InterruptedSaving, TheExtensionOfAnotherDataBaseStays) {
  for (const char* model : {"A", "B"}) write(std::string(model) + ".KIF", stressModel(model[0]));
  const std::string refusal = "W2.KIN2 is there, and may belong to another data base";
  ASSERT_EQ(run("OPEN KIN ' ' W NEW\n"), 0);
  // The rights are narrowed on the first W.KIN, and the run that makes it anew must pass them on
  // to the new file and to the extension.
  std::filesystem::permissions("W.KIN", std::filesystem::perms(0600));
  ASSERT_EQ(make("A"), 0) << read("output");
  for (const char* name : {"W.KIN", "W2.KIN2"})
    EXPECT_EQ(std::filesystem::status(name).permissions(), std::filesystem::perms(0600)) << name;
  const std::string first = contents("READ");
  std::filesystem::rename("W.KIN", "FINAL.KIN");
  // Repeating the run shows that a refusal does not clear the way for the next attempt, for
  // instance by moving the extension aside.
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(make("B"), 1);
    EXPECT_NE(read("output").find(refusal), std::string::npos) << read("output");
  }
  // The rename replaces any W.KIN the refused runs made, so the old data base meets its extension
  // again.
  std::filesystem::rename("FINAL.KIN", "W.KIN");
  EXPECT_TRUE(contents("WRITE") == first) << read("output");

  // One that holds nothing yet belongs to its data base all the same.
  std::filesystem::remove("W2.KIN2");
  ASSERT_EQ(make("MISSPELT"), 1);
  std::filesystem::rename("W.KIN", "FINAL.KIN");
  EXPECT_EQ(make("B"), 1);
  EXPECT_NE(read("output").find(refusal), std::string::npos) << read("output");
}

// Another run or the user has put a data base under the name of one that is being read.
TEST_F(InterruptedSaving, AFileThatTookTheNameOfTheOpenOneIsNoticed) {
  write("FIRST.KIF", stressModel(10));
  write("MORE.KIF", stressModel(20));
  ASSERT_EQ(run("OPEN KIN ' ' V NEW\nREAD KIF ' ' MORE ALL\n"), 0) << read("output");
  // The program runs this line in a shell while W.KIN is open: the open file lives on as OLD.KIN,
  // and the name now leads to a copy of V.KIN.
  const std::string change = "!mv W.KIN OLD.KIN; cp V.KIN W.KIN\n";
  // The exchange is met in three ways: by an export, by a second print after a first one has read
  // the file, and by a copy whose source it is.
  for (const std::string& commands :
       {std::string("OPEN KIN ' ' W OLD READ\n") + change + "WRITE KIF ' ' OUT ALL\n",
        "OPEN KIN ' ' W OLD READ\nPRINT LOADCASES ALL\n" + change + "PRINT LOADCASES ALL\n",
        "OPEN KIN ' ' V OLD WRITE\nSET COPY SOURCE ' ' W END\n" + change + "COPY\n"}) {
    // Made anew for each case, since the case before has moved W.KIN away.
    ASSERT_EQ(run("OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n"), 0) << read("output");
    EXPECT_EQ(run(commands), 1);
    EXPECT_NE(read("output").find("WAS CHANGED BY ANOTHER PROGRAM"), std::string::npos)
        << read("output");
  }
}

TEST_F(InterruptedSaving, WhatIsLeftOfAKilledReadReplacesNoBackup) {
  write("FIRST.KIF", stressModel(10));
  write("MORE.KIF", stressModel(20));
  const std::string anew = "OPEN KIN ' ' W NEW\nREAD KIF ' ' ";
  ASSERT_EQ(run(anew + "FIRST ALL\n"), 0) << read("output");
  const std::string first = contents("READ"), dataBase = read("W.KIN");
  ASSERT_EQ(run(anew + "MORE ALL\n"), 0) << read("output");
  const int changes = *changesOnDisk;
  const std::string more = contents("READ");
  for (int at = firstOfSweep(1, changes); at <= changes; at += sweepStep) {
    SCOPED_TRACE(testing::Message() << "at change " << at << " of " << changes);
    // Backups of the previous round must go too, or the check could pass on an older one.
    for (const char* left : {".saving", ".bak", ".bak.saving"})
      std::filesystem::remove(std::string("W.KIN") + left);
    write("W.KIN", dataBase);
    (void)run(anew + "MORE ALL\n", Fault::Kill, at);
    // This run fails after it has opened W as new, so what the killed run left becomes the backup.
    ASSERT_EQ(run(anew + "MISSPELT ALL\n"), 1);
    std::filesystem::rename("W.KIN.bak", "W.KIN");
    // An unfinished saving moves along with its data base, and both get their names back together,
    // as the bytes of W.KIN alone may not be a whole state.
    if (std::filesystem::exists("W.KIN.bak.saving"))
      std::filesystem::rename("W.KIN.bak.saving", "W.KIN.saving");
    const std::string kept = contents("READ");
    ASSERT_TRUE(kept == first || kept == more) << kept.substr(0, 2000);
  }
}

// This test has the data base open for writing, as another window would have.
TEST_F(InterruptedSaving, ABackupThatWasNotCompletedGoesWithTheNextWork) {
  write("FIRST.KIF", stressModel(10));
  ASSERT_EQ(make("FIRST"), 0) << read("output");
  const std::string before = contents("READ");
  for (const char* file : {"W.KIN.newbak", "W2.KIN2.newbak"}) write(file, "part of a copy");
  // Opening for reading leaves the incomplete backups where they are; opening for writing removes
  // both, and neither changes what is held.
  EXPECT_EQ(contents("READ"), before);
  EXPECT_TRUE(std::filesystem::exists("W.KIN.newbak"));
  EXPECT_EQ(contents("WRITE"), before);
  for (const char* file : {"W.KIN.newbak", "W2.KIN2.newbak"})
    EXPECT_FALSE(std::filesystem::exists(file)) << file;
}

TEST_F(InterruptedSaving, ADataBaseThatIsInUseIsOnlyRead) {
  write("FIRST.KIF", stressModel(10));
  ASSERT_EQ(run("OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n"), 0) << read("output");
  const std::string dataBase = read("W.KIN");
  std::int64_t errorNumber = 0, handle = -1, words = 0;
  CioOpen(2, errorNumber, handle, words, "W.KIN");
  // The hold is taken in the test's own process and lasts until CioClose, so the runs below meet a
  // file in use.
  ASSERT_EQ(CioHold(handle), 0);
  for (const char* open : {"OPEN KIN ' ' W OLD WRITE\n", "OPEN KIN ' ' W NEW\n"}) {
    EXPECT_EQ(run(open), 1);
    EXPECT_NE(read("output").find("Another program has the file open for writing."),
              std::string::npos)
        << read("output");
  }
  EXPECT_EQ(run("OPEN KIN ' ' W OLD READ\nWRITE KIF ' ' OUT ALL\n"), 0) << read("output");
  // Neither the two refusals nor the reading may have touched a byte.
  EXPECT_TRUE(read("W.KIN") == dataBase);
  std::int64_t status = 0;
  CioClose(handle, errorNumber, status);
  EXPECT_EQ(run("OPEN KIN ' ' W OLD WRITE\n"), 0) << read("output");
}

// The order matters: the test of the scratch file takes the first five and so leaves out the last.
// The commands need MORE.KIF and the data base S, which a test must make beforehand.
constexpr Command commands[] = {
    {"Merge", "MERGE KIF ' ' MORE ALL\n"},
    {"Transform", "TRANSFORM CYLINDRICAL 0 0 0 X-AXIS END\n"},
    {"Create", "CREATE RESULT-COMBINATION 3 1 REAL 1 1 0 2 0 2 1 0 1 0 END END\n"},
    {"Copy",
     "SET COPY SOURCE ' ' S END\nSET COPY RESULTCASES ALL 1 END END\n"
     "SET COPY PROTECTION ALL UNPROTECTED END\nCOPY ALL RESULTS\n"},
    {"SecondRead", "READ KIF ' ' MORE ALL\n"},
    {"ReadThatCutsTheFile", "READ KIF ' ' MORE ALL\nREAD KIF ' ' MORE ALL\n"},
};
// Gives names such as MergeKilled and MergeFailing; GoogleTest wants them unique and made of
// letters, digits or underscores.
std::string nameOf(const testing::TestParamInfo<std::tuple<Command, bool>>& one) {
  const auto& [command, isKilled] = one.param;
  return std::string(command.name) + (isKilled ? "Killed" : "Failing");
}
// A scratch file goes with the program, and so does what a command needs to be undone there.
TEST_F(InterruptedSaving, AScratchFileIsAsBeforeACommandThatFails) {
  write("FIRST.KIF", stressModel(10));
  write("MORE.KIF", stressModel(20));
  ASSERT_EQ(run("OPEN KIN ' ' S NEW\nREAD KIF ' ' MORE ALL\n"), 0) << read("output");
  const std::string load = "READ KIF ' ' FIRST ALL\n", store = "WRITE KIF ' ' OUT ALL\n";
  ASSERT_EQ(run(load + store), 0) << read("output");
  const std::string before = written();
  ASSERT_EQ(run(load), 0);
  // Loading alone makes this many changes. If it makes 40 and the whole run 90, the sweep covers
  // 41 to 90, so that the first READ stays whole.
  const int changesBefore = *changesOnDisk;
  for (const Command& command : std::span(commands).first(5)) {
    ASSERT_EQ(run(load + command.text + store), 0) << read("output");
    const int changes = *changesOnDisk;
    const std::string after = written();
    ASSERT_NE(before, after);
    int olds = 0;
    for (int at = firstOfSweep(changesBefore + 1, changes); at <= changes; at += sweepStep) {
      SCOPED_TRACE(testing::Message() << command.name << " at change " << at << " of " << changes);
      // With the old export gone, an empty text means that this run has stored nothing.
      std::filesystem::remove("OUT.KIF");
      ASSERT_EQ(run(load + command.text + store, Fault::OneError, at), 1) << read("output");
      // Nothing is written behind a READ that failed, nor when the fault was that of WRITE.
      const bool isAsBefore =
          read("output").find("THE WORKING FILE IS AS IT WAS BEFORE.") != std::string::npos;
      const std::string now = written();
      ASSERT_TRUE(now.empty() || now == (isAsBefore ? before : after)) << read("output");
      olds += isAsBefore ? 1 : 0;
    }
    // At least one fault must have led to undoing, or the comparison with the old state was never
    // made.
    EXPECT_GT(olds, 0) << command.name;
  }
}

// Six commands, each killed and failing, give twelve tests.
INSTANTIATE_TEST_SUITE_P(Commands, InterruptedCommand,
                         testing::Combine(testing::ValuesIn(commands), testing::Bool()), nameOf);

}  // namespace
}  // namespace quandel
