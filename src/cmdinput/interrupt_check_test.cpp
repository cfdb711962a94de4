/*
 * Runs a small command loop against Ctrl-C, command files and batch mode. useCommandFile writes
 * lines to a file and makes it the command input, TypedInput supplies what comes from the
 * terminal, and runProgram returns a trace such as "2 NOTE 4 EXIT". The trace shows where reading
 * went on, and RUNOUTCOME.exitStatus shows whether the run counts as a success.
 */
#include "cmdinput/interrupt_check.h"

#include <gtest/gtest.h>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/system/arguments.h"
#include "platform/interrupt.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

constexpr int commandUnit = 29;
const Words commands = {"GET", "NOTE", "EXIT"};

void useCommandFile(const std::vector<std::string>& lines, int count = 99999) {
  const std::string name = testFile("commands");
  writeTextFile(name, lines);
  ASSERT_EQ(openUnit(commandUnit, name, OpenMode::ReadOnly, RecordForm::Formatted), 0);
  SETCIF(commandUnit, count);
}

// The commands until the end; GET asks for an integer.
std::string runProgram() {
  std::string done;
  // The limit turns a loop that finds no end into the result "ENDLESS" instead of a test that
  // hangs.
  for (int i = 0; i < 50; ++i) {
    int command = 0, value = 0;
    NXTCOM(command, "#", commands);
    // A command that is refused or broken off leaves no word in the trace.
    if (TRMNAT()) continue;
    if (command == -1) return done + "END";
    if (command == 3) return done + "EXIT";
    if (command == 2) done += "NOTE ";
    if (command != 1) continue;
    NXTINT(value, 1, "VALUE");
    done += TRMNAT() ? "ENDED " : std::to_string(value) + " ";
  }
  return done + "ENDLESS";
}

TEST(InterruptCheck, takesCtrlCAsAConfirmedAbort) {
  TypedInput input({"note", "exit"});
  useCommandFile({"get 1", "get 2"});
  EXPECT_FALSE(TRMNAT());
  raiseInterrupt();
  EXPECT_TRUE(TRMNAT());
  // No second key press is needed: RDSTAT stays false, and commandIsEnded reads it again.
  EXPECT_TRUE(TRMNAT());  // until the next command is read
  EXPECT_TRUE(input.output.has("TERMINATED BY CONTROL-C OR <SHIFT><ESC>"));
  EXPECT_TRUE(input.output.has("STOPPED READING FROM COMMAND INPUT FILE"));
  // Neither "get" of the file shows up, because the break has already gone back to the terminal.
  EXPECT_EQ(runProgram(), "NOTE EXIT");
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

// Else the journal would do with this answer what was prevented, and take its next command for one.
TEST(InterruptCheck, takesBackTheAnswerInFrontOfIt) {
  TypedInput input({"get 5"});
  int command = 0, value = 0;
  NXTCOM(command, "#", commands);
  ASSERT_FALSE(TRMNAT());
  NXTINT(value, 1, "VALUE");
  raiseInterrupt();
  EXPECT_TRUE(TRMNAT());
  EXPECT_EQ(QINSTATE.ECHOLN, "GET ..");
}

TEST(InterruptCheck, leavesACommandThatCounts) {
  TypedInput input({"note"});
  useCommandFile({"note", "note"});
  int command = 0;
  // In the first pass keepCommand makes breakOffCommand return before it looks at the key, so the
  // interrupt is still pending and has to be taken away before the second pass. That one breaks
  // off the second "note" of the file.
  for (const bool isBrokenOff : {false, true}) {
    NXTCOM(command, "#", commands);
    ASSERT_FALSE(TRMNAT());
    if (!isBrokenOff) keepCommand();
    raiseInterrupt();
    EXPECT_EQ(TRMNAT(), isBrokenOff);
    EXPECT_EQ(commandIsBrokenOff(), isBrokenOff);
    EXPECT_EQ(input.output.has("TERMINATED"), isBrokenOff);
    (void)takeInterrupt();  // where it was not looked at
  }
  EXPECT_EQ(runProgram(), "NOTE END") << "nothing is read from the file any more";
}

TEST(CommandFile, isReadToItsEndAndInputGoesOnAtTheTerminal) {
  TypedInput input({"4", "exit"});
  useCommandFile({"% shown", "get 2", "note", "get"});
  // The last "get" finds the file at its end, so its value 4 is the first line typed.
  EXPECT_EQ(runProgram(), "2 NOTE 4 EXIT");
  EXPECT_TRUE(input.output.has("% SHOWN"));
  EXPECT_TRUE(input.output.has("END OF COMMAND INPUT FILE"));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
}

TEST(CommandFile, isLeftAtARefusedAnswer) {
  TypedInput input({"note", "exit"});
  useCommandFile({"get abc", "get 3"});
  // The wrong answer ends its command and the file with it: "get 3" is not run, and the typed
  // "note" comes next.
  EXPECT_EQ(runProgram(), "ENDED NOTE EXIT");
  EXPECT_TRUE(input.output.has("?ABC?  ILLEGAL <INTEGER>"));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

TEST(CommandFile, thatCannotBeReadIsNoSuccess) {
  TypedInput input({"note", "exit"});
  SETCIF(commandUnit, 10);  // nothing is open there
  EXPECT_EQ(runProgram(), "NOTE EXIT");
  EXPECT_TRUE(input.output.has("INVALID LOGICAL UNIT NUMBER")) << input.output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

TEST(CommandFile, goesOnAfterItsCountOnlyWhenTheUserWants) {
  TypedInput input({"", "#", "note", "exit"});
  useCommandFile({"get 1", "get 2", "get 3"}, 2);
  // The count of 2 is used up by "get 1" and "get 2". What is typed then declines the rest, so no
  // 3 appears.
  EXPECT_EQ(runProgram(), "1 2 NOTE EXIT");

  input.type({"?", "", "?", "interactive", "note", "exit"});
  useCommandFile({"get 1", "get 2", "get 3"}, 2);
  EXPECT_EQ(runProgram(), "1 2 NOTE EXIT");
  EXPECT_TRUE(input.output.has("AN EMPTY LINE")) << input.output.text();
}

TEST(CommandFile, endsTheRunWhenAForcedExitWasAskedFor) {
  TypedInput input({"note"});
  FRCEXT("ON");
  useCommandFile({"get 1"});
  // The end of the file gives EXIT here, and the typed "note" stays unread.
  EXPECT_EQ(runProgram(), "1 EXIT");
  useCommandFile({"get"});  // "EXIT" is no answer to GET
  EXPECT_EQ(runProgram(), "ENDED EXIT");
}

TEST(BatchMode, asksNobody) {
  // Standard input stays unread: these runs have no other input than their file.
  struct Case {
    std::vector<std::string> lines;
    std::string done;
    int status;
  };
  ParseArgString("/RUN-MODE=BATCH");
  for (const Case& c :
       {Case{{"get 1", "note"}, "1 NOTE END", 0},
        Case{{"get 1", "get x", "note"}, "1 ENDED NOTE END", 1},
        Case{{"note", "get"}, "NOTE ENDED END", 1}, Case{{"what", "note"}, "NOTE END", 1}}) {
    TypedInput input({});
    (void)closeUnit(5);
    // The count of 1 stops none of these cases: the one with three lines still runs all three, as
    // nobody can be asked whether to go on.
    useCommandFile(c.lines, 1);
    // A failure of the case before would otherwise stay in exitStatus and spoil the next
    // comparison.
    RUNOUTCOME = {};
    EXPECT_EQ(runProgram(), c.done);
    EXPECT_EQ(RUNOUTCOME.exitStatus, c.status) << c.done;
  }
}

TEST(BatchMode, takesNoCommandForAnAnswer) {
  ParseArgString("/RUN-MODE=BATCH");
  TypedInput input({"get x", "note", "exit"});
  // After the wrong "x" there is no second try, so "note" is run as a command and not read as the
  // integer.
  EXPECT_EQ(runProgram(), "ENDED NOTE EXIT");
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

}  // namespace
}  // namespace quandel
