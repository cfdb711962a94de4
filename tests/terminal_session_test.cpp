// The program at a real terminal: a pseudo-terminal takes the place of the user's.
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <sys/ioctl.h>

#include <string>

#include "testing/cards.h"
#include "testing/terminal_session.h"

namespace quandel {
namespace {

// Each check pairs keys with the text that has to follow them, so the order of the lines is the
// order of the dialogue, gone through once on a dumb terminal and once on an xterm. "\x03" is the
// byte that Ctrl-C sends; the status of 0 at the end shows that no interrupt counted as a failure.
TEST_F(TerminalSession, CtrlCEndsTheCommandAndNotTheProgram) {
  for (const char* kind : {"dumb", "xterm"}) {
    // The journal is searched at the end of each round: one left by the dumb terminal would let
    // the check for the xterm pass without a new entry.
    std::filesystem::remove("QUANDEL.JNL");
    start("/HEADER=SHORT", kind);
    ASSERT_TRUE(waitFor("\n # ")) << shown;
    EXPECT_TRUE(type("\x03", "\n # ")) << shown;
    EXPECT_TRUE(type("read kif\n", "FILE PREFIX?")) << shown;
    EXPECT_TRUE(type("\x03", "\n # ")) << shown;
    // Ctrl-C at the prompt is over with the line that it ends: what comes right behind it runs.
    EXPECT_TRUE(type("\x03read kif\n", "FILE PREFIX?")) << shown;
    EXPECT_TRUE(type("..\n", "\n # ")) << shown;
    EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
    EXPECT_EQ(end(), 0) << shown;
    EXPECT_NE(read("QUANDEL.JNL").find("\n%% READ KIF-FORMATTED ..\n"), std::string::npos);
  }
}

// Who presses Return must not lose what he has read or merged.
TEST_F(TerminalSession, WhatTheRunHasReadIsNotOfferedAndWhatWasMergedIsKept) {
  write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + card("GCOORD", {1, 1, 2, 3}) +
                      card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + card("IEND", {0, 0, 0, 0}));
  start("/HEADER=SHORT", "dumb");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  EXPECT_TRUE(type("open kin ' ' w new\n", "\n # ")) << shown;
  EXPECT_TRUE(type("read kif ' ' r1 all\n", "\n # ")) << shown;
  // R1 was read in this run, so Return must not write over it: R1-2 is offered, and R1-3 once that
  // one is written.
  EXPECT_TRUE(type("write kif ' '\n", "/R1-2/")) << shown;
  EXPECT_TRUE(type("\n", "ALL")) << shown;
  EXPECT_TRUE(type("all\n", "\n # ")) << shown;
  EXPECT_TRUE(type("write kif ' '\n", "/R1-3/")) << shown;
  EXPECT_TRUE(type("..\n", "\n # ")) << shown;
  EXPECT_TRUE(type("merge kif ' '\n", "NAME OF FILE TO MERGE? ")) << shown;
  // This line proves that no name was offered. The text awaited before it would be found in front
  // of an offer as well, but Return would then have taken the offer instead of bringing GIVE.
  EXPECT_TRUE(type("\n", "GIVE")) << shown;
  EXPECT_TRUE(type("r1 all\n", "\n # ")) << shown;
  EXPECT_TRUE(type("read kif ' ' r1 all\n", "W.KIN.bak")) << shown;
  EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
  EXPECT_FALSE(std::filesystem::exists("R1.KIF.bak"));
}

TEST_F(TerminalSession, EachSuperelementIsOfferedItsOwnName) {
  // The first HIERARCH card ends in 2 and 3, which are the second numbers of the two cards after
  // it; their third numbers are the types, 5 and 7. The file names join both: R5H2 is type 5 at
  // number 2.
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                      card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + card("IEND", {1, 0, 0, 0}));
  for (const auto& [name, type] : {std::pair("R5H2.KIF", 5), std::pair("R7H3.KIF", 7)})
    write(name, card("IDENT", {1, double(type), 3, 0}) + card("GCOORD", {1, double(type), 0, 0}) +
                    card("IEND", {1, 0, 0, 0}));
  start("/HEADER=SHORT", "dumb");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  EXPECT_TRUE(type("read kif ' ' r9 all\n", "\n # ")) << shown;
  for (const auto& [name, key] : {std::pair("/T5/", "/1/"), std::pair("/T7/", "/2/"),
                                  std::pair("/T5-2/", "/1/"), std::pair("/T7-2/", "/2/")}) {
    EXPECT_TRUE(type("write fem ' '\n", name)) << shown;
    EXPECT_TRUE(type("\n", key)) << shown;
    EXPECT_TRUE(type("\n", "\n # ")) << shown;
  }
  // Another name is of no superelement: the one that was offered with it is offered no longer.
  for (const std::string name : {"one\n", "two\n"}) {
    // The offer ends in -3 before each of the four writes of this loop. Two of them take it by
    // Return and use it up for one type each; the two under names of their own use up none.
    EXPECT_TRUE(type("write fem ' '\n", "-3/")) << shown;
    EXPECT_TRUE(type(name, "/1/")) << shown;
    EXPECT_TRUE(type("\n", "\n # ")) << shown;
    EXPECT_TRUE(type("write fem ' '\n", "-3/")) << shown;
    EXPECT_TRUE(type("\n", "\n")) << shown;
    EXPECT_TRUE(type("\n", "\n # ")) << shown;
  }
  EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
  // R7H3.KIF has a 7 on its IDENT and GCOORD cards where R5H2.KIF has a 5, so the number tells
  // whose model was written.
  EXPECT_NE(read("T7.FEM").find("7.00000000E+00"), std::string::npos);
}

// An analysis is offered until all of its files were merged.
TEST_F(TerminalSession, SuperelementsAreMergedOneAfterTheOtherByReturn) {
  for (const std::string analysis : {"", "X"}) {
    write(analysis + "R9.KIF",
          card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
              card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
              card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + card("IEND", {1, 0, 0, 0}));
    for (const auto& [name, type] : {std::pair("R5H2.KIF", 5), std::pair("R7H3.KIF", 7)})
      write(analysis + name,
            card("IDENT", {1, double(type), 3, 0}) + card("GCOORD", {1, double(type), 0, 0}) +
                card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + card("IEND", {0, 0, 0, 0}));
  }
  start("/HEADER=SHORT", "dumb");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  EXPECT_TRUE(type("read kif ' ' r9 all\n", "\n # ")) << shown;
  // Merging 1 alone leaves 2 outstanding, so R9 is offered once more. After "2 end" nothing is
  // left, and Return brings GIVE instead of a merge.
  EXPECT_TRUE(type("merge kif x r9 1 end\n", "\n # ")) << shown;
  EXPECT_TRUE(type("merge kif x\n", "HIGHEST LEVEL FILE? /R9/")) << shown;
  EXPECT_TRUE(type("\n", "/ALL/")) << shown;
  EXPECT_TRUE(type("2 end\n", "\n # ")) << shown;
  EXPECT_TRUE(type("merge kif x\n", "HIGHEST LEVEL FILE? ")) << shown;
  EXPECT_TRUE(type("\n", "GIVE")) << shown;
  EXPECT_TRUE(type("..\n", "\n # ")) << shown;
  EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(TerminalSession, CtrlCInAnotherProgramLeavesTheQuestionOpen) {
  start("/HEADER=SHORT", "dumb");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  ASSERT_TRUE(type("read fem\n", "FILE PREFIX? // ")) << shown;
  // With exec, sleep takes the place of the shell and gets the Ctrl-C itself. The line break
  // before "now" tells the output of echo from the typed line, which holds the word too; waiting
  // for it makes sure that the other program is running before the interrupt is sent.
  ASSERT_TRUE(type("! echo now; exec sleep 60\n", "\nnow")) << shown;
  ASSERT_TRUE(type("\x03", "FILE PREFIX? // ")) << shown;
  EXPECT_TRUE(type("' '\n", "INTERFACE FILE NAME?")) << shown;
  EXPECT_TRUE(type("..\n", "\n # ")) << shown;
  EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(TerminalSession, LinesAreEditedAndRecalled) {
  void* const library = dlopen("libedit.so.2", RTLD_LAZY);
  if (library == nullptr) GTEST_SKIP() << "libedit is not installed";
  start("/HEADER=SHORT", "xterm");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  // Control keys mean something else to a terminal until a line editor has taken it over, so
  // seeing the prompt is not enough before such keys are typed.
  waitForLineEditor();
  // "merge" with its first letter typed last, then the same again by the arrow key.
  EXPECT_TRUE(type("erge\x01m\n", "USE READ-COMMAND FOR FIRST FILE")) << shown;
  EXPECT_TRUE(waitFor("\n # ")) << shown;
  waitForLineEditor();
  EXPECT_TRUE(type("\x1b[A\n", "USE READ-COMMAND FOR FIRST FILE")) << shown;
  EXPECT_TRUE(waitFor("\n # ")) << shown;
  // The keys typed next add up to a plain merge: "erg", "m" put in front, "e xx" put behind make
  // "merge xx". Ctrl with the left arrow then goes back to before "xx", and \x0b, which is Ctrl-K,
  // cuts off the rest.
  waitForLineEditor();
  // Page Up types nothing; Home, End and Ctrl with an arrow as they come from other terminals.
  EXPECT_TRUE(
      type("\x1b[5~erg\x1b[1~m\x1b[4~e xx\x1b[1;5D\x0b\n", "USE READ-COMMAND FOR FIRST FILE"))
      << shown;
  EXPECT_TRUE(waitFor("\n # ")) << shown;
  waitForLineEditor();
  EXPECT_TRUE(type("\x04", "END-OF-FILE")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(TerminalSession, ALineIsDrawnAnewWhenTheTerminalIsResized) {
  if (dlopen("libedit.so.2", RTLD_LAZY) == nullptr) GTEST_SKIP() << "libedit is not installed";
  const auto resize = [&](unsigned short columns) {
    const winsize size{24, columns, 0, 0};
    ioctl(terminal, TIOCSWINSZ, &size);
  };
  unsetenv("XTERM_VERSION");
  start("/HEADER=SHORT", "xterm");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  waitForLineEditor();
  resize(100);
  // The line has 6 + 61 = 67 characters and the prompt 3, so 70 columns are taken: one row at a
  // width of 100 or 90. The sequence \x1b[J clears from the cursor to the end of the screen.
  const std::string clearing = "\x1b[J", line = "merge " + std::string(61, 'x');
  ASSERT_TRUE(waitFor(clearing + " # ")) << shown;
  ASSERT_TRUE(type(line, line.substr(6))) << shown;
  // The cursor is in the second row after this, so drawing anew has to go up one row, \x1b[1A,
  // before it clears. At 90 columns the line is one row again, and \r is followed by the clearing
  // at once.
  resize(40);  // 70 columns are two rows now
  EXPECT_TRUE(waitFor("\r\x1b[1A" + clearing + " # merge xx")) << shown;
  resize(90);
  EXPECT_TRUE(waitFor("\r" + clearing + " # " + line)) << shown;
  EXPECT_TRUE(type("\x15merge\n", "USE READ-COMMAND FOR FIRST FILE")) << shown;
  EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(TerminalSession, FailuresOfACommandFileCountAndThoseOfTheKeyboardDoNot) {
  write("failed.jnl", "merge\n");
  write("refused.jnl", "set nonsense\nexit\n");
  // The file failed.jnl runs out after a command that fails, and the prompt comes with that
  // failure counted. Reading of refused.jnl stops at its first line, so its exit is not carried
  // out. The last case has no command file: its 0 shows that the merge typed below does not count.
  const std::pair<const char*, int> cases[] = {
      {"failed.jnl", 1}, {"refused.jnl", 1}, {"/HEADER=SHORT", 0}};
  for (const auto& [argument, status] : cases) {
    start(argument);
    ASSERT_TRUE(waitFor("\n # ")) << shown;
    EXPECT_EQ(shown.find("STOPPED READING FROM COMMAND INPUT FILE") != shown.npos,
              argument == std::string("refused.jnl"))
        << shown;
    EXPECT_TRUE(type("merge\n", "USE READ-COMMAND FOR FIRST FILE")) << shown;
    EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
    EXPECT_EQ(end(), status) << argument;
    // The check for STOPPED READING searches the whole of shown, so what refused.jnl brought up
    // must be gone before the last case. As the text begins anew, seen goes back to 0 with it.
    shown.clear();
    seen = 0;
  }
}

TEST_F(TerminalSession, BatchRunWithoutCommandsSaysSo) {
  start("/INTERFACE=COMMAND");
  EXPECT_EQ(end(), 1);
  EXPECT_NE(shown.find("NO COMMANDS"), std::string::npos) << shown;
}

}  // namespace
}  // namespace quandel
