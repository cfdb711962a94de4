/*
 * Drives OPEN and READ as typed command lines and checks three things afterwards: the state in
 * WORKINGFILE, the text of the output, and one point record fetched from whatever working file is
 * open. The input cards are written by the tests themselves, so a change of one coordinate shows
 * which model is there. Running a line does not yet save it: tests that look at backups or at
 * taking back call save after run, as the end of a command does.
 */
#include "workspace/working_file.h"

#include "database/storage/change_file.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/run_outcome.h"
#include "platform/word_files.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

class WorkingFile : public FileCommands {
 protected:
  WorkingFile() {
    // The stored record begins with its own length, so the four values 1, 2, 3, 4 of this card
    // come back as 5, 1, 2, 3, 4, which is what hasPoint compares.
    write("R1.KIF", card("IDENT", {1, 12, 3, 0}) + card("GCOORD", {1, 2, 3, 4}) + endCard());
  }
  // Of the point that was read, in the working file that is open.
  static bool hasPoint() { return stored(1, "GCOORD", {1}) == std::vector<float>{5, 1, 2, 3, 4}; }
};

TEST_F(WorkingFile, IsKeptUnderItsNameAndOpenedAgain) {
  ASSERT_EQ(run("OPEN KIN runs_ first NEW"), 0) << output.text();
  EXPECT_EQ(WORKINGFILE.mode, writableFile);
  EXPECT_FALSE(WORKINGFILE.hasData);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();

  // Each semicolon accepts what is offered: the first the name FIRST from the command before, the
  // second the access behind OLD, which is reading only, as the mode below shows.
  ASSERT_EQ(run("OPEN KIN RUNS_ ; OLD ;"), 0) << "the name is offered again\n" << output.text();
  EXPECT_TRUE(std::filesystem::exists("RUNS_FIRST.KIN"));
  EXPECT_EQ(WORKINGFILE.mode, readOnlyFile);
  EXPECT_TRUE(WORKINGFILE.hasData);
  EXPECT_TRUE(hasPoint());

  ASSERT_EQ(run("OPEN KIN RUNS_ FIRST OLD WRITE"), 0);
  EXPECT_EQ(WORKINGFILE.mode, writableFile);
  EXPECT_TRUE(hasPoint());
  ASSERT_EQ(run("OPEN KIN ' ' SCRATCH SCRATCH"), 0);
  EXPECT_EQ(WORKINGFILE.mode, scratchFile);
  EXPECT_FALSE(WORKINGFILE.hasData);
  EXPECT_FALSE(hasPoint());
}

TEST_F(WorkingFile, AFreshScratchFileServesWhenOneCannotBeOpened) {
  write("BROKEN.KIN", std::string(100000, 'x'));
  for (const char* name : {"MISSING", "BROKEN"}) {
    // A named file is the working file here, not a scratch file with a model. It has been given up
    // when the other one fails, so an empty scratch file takes over and must be usable at once by
    // the next READ.
    ASSERT_EQ(run("OPEN KIN ' ' KEPT NEW"), 0);
    EXPECT_EQ(run(std::string("OPEN KIN ' ' ") + name + " OLD READ"), -1);
    EXPECT_TRUE(output.has("FILE NOT OPENED, STATUS= ERROR")) << output.text();
    EXPECT_EQ(WORKINGFILE.mode, scratchFile);
    EXPECT_FALSE(WORKINGFILE.hasData);
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    EXPECT_TRUE(hasPoint());
  }
  // The attempt to open something that is no data base must leave its bytes alone.
  EXPECT_EQ(read("BROKEN.KIN"), std::string(100000, 'x'));
}

// A scratch model is gone once it is closed: another file is tried first.
TEST_F(WorkingFile, AScratchModelStaysWhenAnotherFileCannotBeOpened) {
  ASSERT_EQ(run("OPEN KIN ' ' DAMAGED NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  // Makes the scratch file the working file, so that DAMAGED is no longer in use while the test
  // reads and rewrites it.
  ASSERT_EQ(run("OPEN KIN ' ' SCRATCH SCRATCH"), 0);
  std::string damaged = read("DAMAGED.KIN");
  // The first half stays as the program wrote it, so this file fails in another way than one that
  // is no data base from its first byte.
  std::fill(damaged.begin() + damaged.size() / 2, damaged.end(), '\1');
  write("DAMAGED.KIN", damaged);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  // Three ways to fail: no such file, a damaged one, and a new one in a folder that does not
  // exist. MISSING and DAMAGED have seven letters each, hence the substr(0, 7) below.
  for (const char* file : {"MISSING OLD READ", "DAMAGED OLD WRITE", "MISSING/ONE NEW"}) {
    SCOPED_TRACE(file);
    output.clear();
    EXPECT_EQ(run(std::string("OPEN KIN ' ' ") + file), -1);
    EXPECT_TRUE(output.has(std::string("FILE NAME = ") + std::string(file).substr(0, 7)))
        << output.text();
    EXPECT_FALSE(output.has("DROPPED"));
    EXPECT_TRUE(WORKINGFILE.hasData);
    EXPECT_TRUE(hasPoint());
  }
  EXPECT_TRUE(read("DAMAGED.KIN") == damaged);
}

TEST_F(WorkingFile, ReadLeavesItWhenNoFileWasOpened) {
  write("BROKEN.KIN", std::string(100000, 'x'));
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  for (const char* command : {"READ KIF ' ' MISSING ALL", "READ KIN ' ' MISSING"}) {
    EXPECT_EQ(run(command), -1);
    EXPECT_TRUE(WORKINGFILE.hasData) << command;
    EXPECT_TRUE(hasPoint()) << output.text();
  }
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  EXPECT_TRUE(output.has("SCRATCH WORKING FILE IS DROPPED")) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  EXPECT_EQ(run("READ KIN ' ' BROKEN"), -1);
  EXPECT_TRUE(WORKINGFILE.hasData);
  EXPECT_EQ(WORKINGFILE.mode, writableFile);
  EXPECT_TRUE(hasPoint()) << output.text();
  // W is a named file and keeps its model when it is closed, so here there is nothing to warn of.
  ASSERT_EQ(run("OPEN KIN ' ' V NEW"), 0);
  EXPECT_FALSE(output.has("DROPPED"));
}

// READ typed for MERGE must not cost the results of all analyses.
TEST_F(WorkingFile, WhatReadReplacesBecomesTheBackup) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  // Three models that differ in the x of point 1 alone, so that this number tells which of them a
  // backup holds. The RDRESREF card gives each one result case, which READ has to mention when it
  // replaces the model.
  for (const int x : {5, 6, 7}) {
    write("R" + std::to_string(x) + ".KIF",
          card("IDENT", {1, 12, 3, 0}) + card("GCOORD", {1, double(x), 3, 4}) +
              card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + endCard());
  }
  const auto command = [&](const std::string& line) {
    const int status = run(line);
    save();
    return status;
  };
  // Gives the x of the point in a backup, the third number of its record, or 0 without such a
  // file. It opens a copy, so the backup itself stays untouched, but COPY is the working file
  // afterwards: W must be opened again before the next READ.
  const auto pointOfBackup = [&](const std::string& name) {
    if (!std::filesystem::exists(name)) return 0.0F;
    std::filesystem::copy_file(name, "COPY.KIN", std::filesystem::copy_options::overwrite_existing);
    EXPECT_EQ(command("OPEN KIN ' ' COPY OLD READ"), 0) << output.text();
    return stored(1, "GCOORD", {1}).at(2);
  };

  ASSERT_EQ(command("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(command("READ KIF ' ' R5 ALL"), 0);
  EXPECT_FALSE(output.has("READ REPLACES")) << output.text();
  // Neither the command ended by the two dots nor the one without a file replaces the model, so no
  // backup may appear.
  for (const char* refused : {"READ KIF ' ' R6 ..", "READ KIF ' ' MISSING ALL"}) {
    (void)command(refused);
    EXPECT_FALSE(std::filesystem::exists("W.KIN.bak")) << refused;
  }
  ASSERT_EQ(command("READ KIF ' ' R6 ALL"), 0);
  EXPECT_TRUE(output.has("AND ITS RESULTCASES: 1.")) << output.text();
  EXPECT_EQ(pointOfBackup("W.KIN.bak"), 5);

  // The same file again, in later runs.
  for (int night = 1; night <= 3; ++night) {
    ASSERT_EQ(command("OPEN KIN ' ' W OLD WRITE"), 0);
    ASSERT_EQ(command("READ KIF ' ' R6 ALL"), 0);
  }
  EXPECT_EQ(pointOfBackup("W.KIN.bak"), 5);
  EXPECT_EQ(pointOfBackup("W.KIN.bak2"), 6);
  // NEW empties W before READ comes, so READ replaces no model and no third backup is made;
  // pointOfBackup tells that by 0.
  ASSERT_EQ(command("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(command("READ KIF ' ' R7 ALL"), 0);
  EXPECT_EQ(pointOfBackup("W.KIN.bak"), 5);
  EXPECT_EQ(pointOfBackup("W.KIN.bak2"), 6);
  EXPECT_EQ(pointOfBackup("W.KIN.bak3"), 0);
}

// Histories of one node make a long table that is nearly empty.
TEST_F(WorkingFile, ABackupTakesTheRoomThatTheFileTakes) {
  std::string cards = card("IDENT", {1, 12, 3, 0});
  for (double step = 1; step <= 20; ++step)
    cards += card("RVNODDIS", {6, step, 1000000, 1, 1, step});
  write("R8.KIF", cards + endCard());
  // Adds up the stretches of a file that were really written, in words of 8 bytes, and leaves out
  // the holes. With words 0 to 10 and 50 to 60 written in a file of 100 it gives 20.
  const auto wordsWritten = [](const std::string& name) {
    std::int64_t handle = -1, words = 0;
    EXPECT_EQ(CioOpenExact(name, ExactOpen::ReadOnly, handle), 0);
    const std::int64_t size = CioStamp(handle).bytes / 8;
    for (std::int64_t at = 0, end = 0; (at = CioNextWritten(handle, end)) < size; words += end - at)
      end = CioNextHole(handle, at);
    closeWordFile(handle);
    return words;
  };
  for (const char* line : {"OPEN KIN ' ' W NEW", "READ KIF ' ' R8 ALL", "OPEN KIN ' ' V NEW"}) {
    ASSERT_EQ(run(line), 0) << output.text();
    save();
  }
  const std::int64_t before = wordsWritten("W.KIN");
  // Makes sure that W has remained small on disk. If its empty table had been written out in full,
  // the comparison at the end would hold for a full backup too.
  ASSERT_LT(before, 1 << 20);
  for (const char* line : {"OPEN KIN ' ' W OLD WRITE", "READ KIF ' ' R1 ALL"}) {
    ASSERT_EQ(run(line), 0) << output.text();
    save();
  }
  EXPECT_LE(wordsWritten("W.KIN.bak"), before);
}

// Half a command must not be saved, nor a failure be told only at the end of the run.
TEST_F(WorkingFile, ACommandThatCouldNotBeStoredIsTakenBackAndTold) {
  write("R2.KIF", card("IDENT", {1, 12, 3, 0}) + card("GCOORD", {1, 7, 3, 4}) + endCard());
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  save();
  for (const bool isDisk : {false, true}) {
    SCOPED_TRACE(isDisk);
    // Cleared in each pass, so that the exit status 1 below comes from this failure and not from
    // the one before.
    RUNOUTCOME = {};
    ASSERT_EQ(run("READ KIF ' ' R2 ALL"), 0) << output.text();
    ASSERT_FALSE(hasPoint());
    if (isDisk) {
      // One pass lets the disk fail, the other sets an error in the data base alone. Both must
      // take the command back, but only the first has a system message to show.
      DISKFAULT = [](std::size_t&) { return EIO; };
    } else {
      DHSPAR.IERR = -2;
    }
    save();
    // Ended before the checks, since hasPoint has to read from the file again.
    DISKFAULT = nullptr;
    EXPECT_TRUE(output.has("THE COMMAND COULD NOT BE COMPLETED")) << output.text();
    EXPECT_EQ(output.has("Input/output error"), isDisk) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
    EXPECT_TRUE(hasPoint()) << "the file is as it was before";
    EXPECT_TRUE(WORKINGFILE.modelFile.ends_with("/R1.KIF")) << WORKINGFILE.modelFile;
  }
}

TEST_F(WorkingFile, EndedQuestionsChangeNothing) {
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  // The two dots stand at the question for the name, then for the status, then for the access.
  // Ending is no failure, so the status is 0 and wasEnded tells the difference.
  for (const char* command :
       {"OPEN KIN ' ' ..", "OPEN KIN ' ' NEWONE ..", "OPEN KIN ' ' NEWONE OLD .."}) {
    EXPECT_EQ(run(command), 0);
    EXPECT_TRUE(wasEnded());
  }
  EXPECT_TRUE(hasPoint());
  EXPECT_FALSE(std::filesystem::exists("NEWONE.KIN"));
}

}  // namespace
}  // namespace quandel
