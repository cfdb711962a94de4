// Whole runs of the program: how it starts, takes its commands, keeps its journal and ends.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <regex>

#include "platform/number_editing.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// What one run of the program leaves behind: its exit status and the whole text of its two output
// streams. start() fills it, and the tests compare it together with the files that the run wrote.
struct Outcome {
  int status;
  std::string output, errors;
};

class Session : public TemporaryFolder {
 protected:
  // `arguments` is shell text behind the program's name, `before` in front of it; nothing is typed
  // unless they say so.
  static Outcome start(const std::string& arguments, const std::string& before = "") {
    // The braces put the redirections around the whole group. The shell opens output and errors
    // before `before` runs, so a cd there does not move them. A pipe in `before` or a "< typed" in
    // `arguments` lies further inside and so replaces /dev/null as the input.
    const std::string command =
        "{ " + before + " '" QUANDEL_PROGRAM "' " + arguments + "; } </dev/null >output 2>errors";
    // The shell waits for the program, so its files are complete when they are read below. Each
    // start overwrites output and errors, which is why their text is copied into the Outcome at
    // once.
    const int status = std::system(command.c_str());
    return {WEXITSTATUS(status), read("output"), read("errors")};
  }
  // The commands of the journal, without its comments.
  static std::string journal(const std::string& name = "QUANDEL.JNL") {
    // A dot does not match a line end, so each match stops at the end of its own line and takes
    // the line break with it. Lines with a single percent sign stay, as they belong to what the
    // journal repeats.
    return std::regex_replace(read(name), std::regex("%%.*\n"), "");
  }
  // What standard error tells, without the last line: that one names the message log.
  static std::string reasons(const Outcome& outcome) {
    // If the last line is missing, find gives npos and substr then returns the whole text, so a
    // comparison still shows everything that was told. The check on the log's name fails in that
    // case as well.
    const std::size_t last = outcome.errors.find(" ALL MESSAGES OF THIS RUN: ");
    EXPECT_TRUE(has(outcome.errors, "/QUANDEL.MLG\n")) << outcome.errors;
    return outcome.errors.substr(0, last);
  }
  static bool has(const std::string& text, const std::string& part) {
    return text.find(part) != text.npos;
  }
};

// The file mixes both kinds of comment, a refused command, a kept one and a line behind EXIT. The
// journal must hold what can be repeated: CREATE becomes a comment, and EXIT is not among its
// commands, so later runs can add to it and it still plays to its end.
TEST_F(Session, CommandFileRunsAndItsJournalRunsAgain) {
  write("first.jnl", "%% only for readers\n% kept\ncreate\nset\nend\nEXIT\nfoo\n");
  const Outcome first = start("first.jnl");
  EXPECT_TRUE(has(first.output, "QUANDEL  8.4-00")) << first.output;
  EXPECT_TRUE(has(first.output, "ERROR: No input data read, use READ command."));
  EXPECT_FALSE(has(first.output, "FOO")) << "EXIT ends the run";
  EXPECT_EQ(reasons(first), " # CREATE\n ** ERROR: No input data read, use READ command.\n");
  EXPECT_EQ(first.status, 1) << "a command was refused, and nobody was there to put it right";
  const std::string repeated = " % KEPT\n SET\n END\n";
  EXPECT_EQ(journal(), repeated) << "what was refused is a comment";
  EXPECT_TRUE(has(read("QUANDEL.JNL"), "\n%% CREATE\n%%  ** ERROR: No input"));
  // The journal is framed by an opening and a closing block, each with empty comment lines around
  // its date. The group (.*\n)* spans the lines in between, because a dot alone stops at a line
  // end.
  EXPECT_TRUE(std::regex_search(
      read("QUANDEL.JNL"),
      std::regex(R"(^%%\n%% OPENED DATE: \d\d-[A-Z]{3}-\d{4}  \d\d:\d\d:\d\d\n%%\n)"
                 R"((.*\n)*%%\n%% CLOSED DATE: .*\n%%\n$)")))
      << read("QUANDEL.JNL");
  EXPECT_TRUE(has(read("QUANDEL.MLG"), "ERROR: No input data read"));

  // Its own journal is another file: else the run would read what it writes, without end.
  const std::string before = read("QUANDEL.JNL");
  // Grows by one repetition for each pass. The first rerun creates QUANDEL-2.JNL with the commands
  // once, the second adds to the same file, so it then holds them twice.
  std::string expected;
  // The journal is given once as a command file and once as redirected input. The program must
  // notice in both cases that it would read its own journal.
  for (const char* commands : {"QUANDEL.JNL", "< QUANDEL.JNL"}) {
    const Outcome again = start(commands);
    EXPECT_EQ(again.status, 0);
    EXPECT_TRUE(has(again.errors, "the journal of this run is QUANDEL-2.JNL")) << again.errors;
    EXPECT_EQ(journal("QUANDEL-2.JNL"), expected += repeated);
    EXPECT_EQ(read("QUANDEL.JNL"), before);
  }

  // Any other run goes on with the journal that is there.
  start("first.jnl");
  EXPECT_EQ(journal(), repeated + repeated);
}

// In batch mode a run without failures writes nothing at all, not even the line that names the
// message log. The arguments may stand before or behind the file name, and /INTERFACE=COMMAND
// keeps standard output empty too.
TEST_F(Session, BatchRunShowsErrorsAlone) {
  write("fine.jnl", "% nothing to do\nEXIT\n");
  const Outcome fine = start("/RUN-MODE=BATCH fine.jnl");
  EXPECT_EQ(fine.output + fine.errors, "");
  EXPECT_EQ(fine.status, 0);

  write("wrong.jnl", "merge\nEXIT\n");
  const Outcome wrong = start("wrong.jnl /INTERFACE=COMMAND");
  EXPECT_EQ(wrong.output, "");
  EXPECT_EQ(reasons(wrong), " # MERGE\n ** ERROR: USE READ-COMMAND FOR FIRST FILE.\n");
  EXPECT_EQ(wrong.status, 1);
}

TEST_F(Session, ALongNameStandsInOnePieceOnStandardError) {
  // The name has 85 + 1 + 85 + 7 = 178 characters. The first 172 of them end with the second slash
  // and are given as the prefix; T1 follows as the name, and the program adds .FEM itself. No such
  // file exists, so the error has to quote the full name.
  const std::string name = std::string(85, 'A') + "/" + std::string(85, 'B') + "/T1.FEM";
  write("run.jnl", "read fem " + name.substr(0, 172) + " T1 all\n");
  for (const char* arguments : {"/RUN-MODE=BATCH run.jnl", "run.jnl"}) {
    const Outcome outcome = start(arguments);
    EXPECT_TRUE(has(outcome.errors, "    FILE NAME = " + name + "\n")) << outcome.errors;
    EXPECT_FALSE(has(outcome.errors, "&")) << outcome.errors;
    EXPECT_TRUE(has(read("QUANDEL.MLG"), "A &\n")) << "the log keeps its width";
  }
}

// Input that ends without EXIT is a regular end: the status is 0 and the journal still gets its
// closing block. Empty input is no failure either.
TEST_F(Session, CommandsCanBePipedInAndEndInOrder) {
  EXPECT_EQ(start("< /dev/null").status, 0);
  write("typed", "% one\n");
  const Outcome piped = start("< typed");
  EXPECT_EQ(piped.status, 0);
  EXPECT_TRUE(has(piped.output, "* FORCED EXIT FROM PROGRAM")) << piped.output;
  EXPECT_EQ(journal(), " % ONE\n");
  EXPECT_TRUE(has(read("QUANDEL.JNL"), "CLOSED DATE"));
}

TEST_F(Session, APipeShowsItsLinesAsACommandFileDoes) {
  write("run.jnl", "% one\nmerge\nset\ncommand ' ' other\nend\nexit\n");
  const Outcome piped = start("< run.jnl");
  EXPECT_TRUE(has(piped.output, "MERGE\n ** ERROR: USE READ-COMMAND")) << piped.output;
  // The piped run has left a journal that the next run would continue. Without it both runs start
  // alike, and their outputs can be compared as a whole.
  std::filesystem::remove("QUANDEL.JNL");
  EXPECT_EQ(piped.output, start("run.jnl").output);
}

TEST_F(Session, CommandFileThatStartsItselfAgainIsRefused) {
  // ONE starts TWO, and TWO asks for ONE while that is still being worked through. That request is
  // refused, yet the lines behind it in TWO are done, which the error of its merge proves.
  write("one.jnl", "set command ' ' two end\n# all\nexit\n");
  write("two.jnl", "set command ' ' one end\nmerge\nexit\n");
  const Outcome outcome = start("one");
  EXPECT_TRUE(has(outcome.output, "FILE NAME = ONE.JNL")) << outcome.output;
  EXPECT_TRUE(has(outcome.output, "USE READ-COMMAND FOR FIRST FILE")) << "the rest is done";
  EXPECT_EQ(outcome.status, 1);

  write("three.jnl", "merge\n");
  // Starting the same file twice in a row is no circle, since the first pass is over before the
  // second begins. The doubled backslashes reach printf as \n, and the pipe at the end makes its
  // text the program's input.
  const Outcome twice = start("/RUN-MODE=BATCH",
                              "printf \"set c-i-f ' ' three end\\n# all\\n"
                              "set c-i-f ' ' three end\\n# all\\nexit\\n\" |");
  EXPECT_FALSE(has(twice.errors, "NEVER END")) << twice.errors;
}

TEST_F(Session, EachFailureHasItsCommandAndReasonInAnyMode) {
  write("M.KIF",
        "IDENT     1.00000000E+00  1.00000000E+00  3.00000000E+00  0.00000000E+00\n"
        "GNODE     1.00000000E+00  1.00000000E+00  6.00000000E+00  1.23456000E+05\n"
        "IEND      0.00000000E+00  0.00000000E+00  0.00000000E+00  0.00000000E+00\n");
  // Hides the fixture's read() within this test. Cases that need a model put this command in
  // front; as it succeeds, it does not appear among their expected errors.
  const std::string read = "READ KIF ' ' M ALL\n";
  // Each case pairs the lines of a command file with the exact text on standard error: the failed
  // command behind a # sign, then the reason. In the case of WRITE with 7, one superelement has
  // been read, so the permitted range is 1 to 1.
  const struct {
    std::string commands, errors;
  } cases[] = {
      {"MERGE\n", " # MERGE\n ** ERROR: USE READ-COMMAND FOR FIRST FILE.\n"},
      {"READ KIF ' '\n", " # READ KIF ' '\n   EXIT\n   NO ANSWER TO: INTERFACE FILE NAME? /R1/\n"},
      {"READ KIF ' ' M\n",
       " # READ KIF ' ' M\n   EXIT\n   NO ANSWER TO: SELECT SUPERELEMENTS (GIVE KEYS)? /ALL/\n"},
      {read + "WRITE KIF ' ' X 7\n",
       " # WRITE KIF ' ' X 7\n ** ILLEGAL VALUE, MIN = 1, MAX=    1\n"},
      {"SET END READ KIF ' ' M\n",
       " # SET END READ KIF ' ' M\n"
       "   ?READ KIF ' ' M?  NOT DONE: A COMMAND NEEDS A LINE OF ITS OWN\n"},
      {"READ KIF ' ' M; EXIT\n",
       " # READ KIF ' ' M; EXIT\n   ?EXIT?  NOT DONE: A COMMAND NEEDS A LINE OF ITS OWN\n"},
      {read + "SET KALDRIN AVERAGE TOLERANCE 300 END END\n",
       " # SET KALDRIN AVERAGE TOLERANCE 300 END END\n"
       " ** Tolerance value ignored, should be [0.,180.]\n"},
      {"FOO\n", " # FOO\n   ?FOO?  ILLEGAL COMMAND\n"},
  };
  for (const auto& one : cases) {
    std::filesystem::remove("QUANDEL.JNL");
    // EXIT also stands where a command still waits for an answer. After "READ KIF ' '" it is
    // therefore quoted in the errors, followed by the question that stayed open.
    write("run.jnl", one.commands + "EXIT\n");
    const Outcome run = start("/RUN-MODE=BATCH run.jnl");
    EXPECT_EQ(run.status, 1) << one.commands;
    EXPECT_EQ(run.output, "") << one.commands;
    EXPECT_EQ(reasons(run), one.errors);
    EXPECT_FALSE(has(journal(), "STOPPED")) << journal();
    // The same file must give the same reasons without batch mode, although standard output then
    // carries the dialogue as well.
    EXPECT_EQ(reasons(start("run.jnl")), one.errors) << "without batch mode";
  }
}

TEST_F(Session, ACommandFileGoesOnBehindTheOneThatItStarts) {
  write("inner.jnl", "% A\n% B\nset end\n");
  // The outer file calls the inner one, then a missing one, then the inner one again with # 1 in
  // place of # all. After each of them it has to continue at its own next line.
  write("outer.jnl",
        "% one\nset command ' ' inner end\n# all\n% two\nset command ' ' none end\n# all\n"
        "% three\nset command ' ' inner end\n# 1\n% four\nexit\n");
  const Outcome outer = start("outer");
  EXPECT_EQ(outer.status, 1) << "one file is missing";
  EXPECT_TRUE(has(outer.errors, "FILE NAME = NONE.JNL")) << outer.errors;
  // Drops the lines with SET, # and END, so that the comments alone show the order in which both
  // files were worked through.
  EXPECT_EQ(std::regex_replace(journal(), std::regex(" (SET|#|  *END).*\n"), ""),
            " % ONE\n % A\n % B\n % TWO\n % THREE\n % A\n % B\n % FOUR\n");
}

TEST_F(Session, AMissingAnswerIsNamed) {
  // An empty reason marks commands that must succeed. The first case has no line end and no exit,
  // so its question meets the end of the input.
  const struct {
    std::string commands, reason;
  } cases[] = {
      {"convert sacs", "   NO ANSWER TO: SACS FILE NAME? //\n"},
      {"set command ' ' ,,\nset end\nexit\n", "   NO ANSWER TO: COMMAND-INPUT-FILE NAME?\n"},
      {"set ?\nexit\n", "   NO ANSWER TO: SET? /PERMANENT-WORKING-FILE/\n"},
      {"set command $HOME/ run end\nexit\n", "   ?$HOME/?  \"$\" ENDS THE COMMAND."},
      {"set command $\nset end $\nexit\n", ""},
      {"?\nexit\n", ""},
  };
  for (const auto& one : cases) {
    write("run.jnl", one.commands);
    for (const std::string way : {"/RUN-MODE=BATCH run.jnl", "run.jnl", "<run.jnl"}) {
      const Outcome run = start(way);
      EXPECT_EQ(run.status, one.reason.empty() ? 0 : 1) << way << "\n" << one.commands;
      // An empty reason is found in any text; for those cases the status above is the real check.
      EXPECT_TRUE(has(run.errors, one.reason)) << way << "\n" << run.errors;
    }
  }
}

TEST_F(Session, WrongArgumentsAreNamedAndTheRunGoesOn) {
  write("run.jnl", "% here\nexit\n");
  write("bare", "HEADER=NONE\n");
  // The file serves two programs and begins with a byte order mark. The lines under [KAVEL] must
  // not count here: SOMETHING=1 passes unnoticed there, but is named when it stands under
  // [QUANDEL] as in the file own.
  write("shared", "\xEF\xBB\xBF[KAVEL]\nPLOT-FORMAT=NEWEST\nSOMETHING=1\n[QUANDEL]\nHEADER=NONE\n");
  write("own", "[QUANDEL]\nSOMETHING=1\n");
  const struct {
    std::string arguments, named;
  } cases[] = {
      {"run.jnl /RUN=BATCH", "/RUN=BATCH is not known"},
      {"run.jnl /BATCH", "/BATCH is not possible"},
      {"run.jnl /NAME", "/NAME is not possible"},
      {"run.jnl /RUN-MODE=BOGUS", "/RUN-MODE=BOGUS is not possible"},
      {"run.jnl /STATUS=SHARED", "/STATUS=SHARED is not possible"},
      {"run.jnl other.jnl", "other.jnl has been ignored"},
      {"run.jnl /COMMAND-FILE=run.jnl", "run.jnl has been ignored"},
      {"run.jnl /ARGFILE=none", "none not found"},
      {"run.jnl /ARGFILE=own", "/SOMETHING=1 is not known"},
      {"run.jnl /ARGFILE=shared", ""},
      {"run.jnl /ARGFILE=bare", "bare has no line [QUANDEL]"},
      {"run.jnl /run-mode=batch", ""},
      {"run.jnl /PREFIX=none/", "none/QUANDEL.JNL cannot be created"},
  };
  for (const auto& one : cases) {
    std::filesystem::remove("QUANDEL.JNL");
    const Outcome run = start(one.arguments);
    EXPECT_EQ(run.status, one.named.empty() ? 0 : 1) << one.arguments;
    EXPECT_TRUE(has(run.errors, one.named)) << one.arguments << "\n" << run.errors;
    // Standard error is empty exactly when there is nothing to name, so a harmless argument must
    // not cause a warning.
    EXPECT_EQ(run.errors.empty(), one.named.empty()) << one.arguments << "\n" << run.errors;
    // The commands must have run in spite of the wrong argument. In batch mode standard output is
    // empty, so the message log has to show it there.
    EXPECT_TRUE(has(read("QUANDEL.MLG"), "EXIT") || has(run.output, "% HERE")) << one.arguments;
  }
  EXPECT_EQ(start("--version").output, "QUANDEL  8.4-00\n");
}

TEST_F(Session, ACommandFileMayBeginWithAByteOrderMark) {
  // Both the mark at the beginning and the carriage returns at the line ends have to be dropped,
  // else neither line would be a known command.
  write("run.jnl", "\xEF\xBB\xBFset end\r\nexit\r\n");
  EXPECT_EQ(start("run.jnl").status, 0) << read("output");
}

TEST_F(Session, ACommandFileThatCannotBeReadIsNamed) {
  // The file can be opened, so the failure comes from reading and not from a missing name.
  const Outcome run = start("/COMMAND-FILE=/proc/self/mem");  // fails at its first byte
  EXPECT_EQ(run.status, 1);
  EXPECT_TRUE(has(run.errors, "ERROR DURING READ\n    FILE NAME = /proc/self/mem")) << run.errors;
}

TEST_F(Session, HelpNamesTheArgumentsAndTouchesNothing) {
  const Outcome help = start("--help");
  EXPECT_TRUE(has(help.output, "\n  /RUN-MODE=BATCH ")) << help.output;
  EXPECT_EQ(help.status, 0);
  EXPECT_FALSE(std::filesystem::exists("QUANDEL.MLG"));
}

TEST_F(Session, CommandFileIsFoundByItsName) {
  std::filesystem::create_directory("runs.old");
  const std::string commands = "% here\nEXIT\n";
  for (const char* name : {"a.jnl", "b.txt", "runs.old/c.jnl", "plain"}) write(name, commands);
  // Without an ending .jnl is tried, which is why b does not lead to b.txt. The dot in runs.old
  // belongs to the folder and does not count as an ending. The quotes keep the backslash from the
  // shell; it separates folders, and the capital C still finds c.jnl.
  const struct {
    std::string arguments;
    bool found;
  } cases[] = {{"a", true},
               {"./a", true},
               {"b", false},
               {"b.txt", true},
               {"plain", true},
               {"runs.old/c", true},
               {"'runs.old\\C'", true},
               {"/COMMAND-FILE=a.jnl", true},
               {"a /PREFIX=NONE", false}};
  for (const auto& one : cases) {
    const Outcome run = start(one.arguments);
    EXPECT_EQ(has(run.output, "% HERE"), one.found) << one.arguments << "\n" << run.output;
    EXPECT_EQ(has(run.output, "COMMAND INPUT FILE NOT "), !one.found) << one.arguments;
    EXPECT_EQ(run.status, one.found ? 0 : 1) << one.arguments;
  }
}

TEST_F(Session, JournalHasTheNameAskedForOrNone) {
  start("/NAME=mine /PREFIX=my_");
  EXPECT_TRUE(std::filesystem::exists("my_mine.JNL"));
  // Doing without a journal on request is a success, unlike a journal that was asked for and
  // cannot be written.
  EXPECT_EQ(start("/PREFIX=NONE").status, 0);
  EXPECT_FALSE(std::filesystem::exists("QUANDEL.JNL"));
}

TEST_F(Session, RunWithoutTheJournalThatWasAskedForFails) {
  const Outcome run = start("/PREFIX=no-such-folder/");
  EXPECT_EQ(run.status, 1);
  EXPECT_TRUE(has(run.errors, "No journal, no-such-folder/QUANDEL.JNL cannot be created"))
      << run.errors;

  // /dev/full can be opened, but each write to it fails for lack of space. This covers a failure
  // after the journal was opened, where the folder above covers one at its creation.
  std::filesystem::create_symlink("/dev/full", "full.JNL");
  EXPECT_EQ(start("/NAME=full").status, 1) << "no space left for the journal";
}

TEST_F(Session, AFolderForReadingOnlyIsNoObstacle) {
  // Nobody may create files there, not even the administrator.
  if (!std::filesystem::is_directory("/sys/kernel")) GTEST_SKIP() << "no such folder here";
  write("run.jnl", "set\nend\nexit\n");
  // The path is absolute because the program starts in another folder. Nobody asked for a journal
  // by name or prefix here, so its absence is told but leaves the status at 0.
  const Outcome run = start("'" + (folder / "run.jnl").string() + "'", "cd /sys/kernel &&");
  EXPECT_TRUE(has(run.errors, "No message log, QUANDEL.MLG cannot be created")) << run.errors;
  EXPECT_TRUE(has(run.errors, "No journal, QUANDEL.JNL cannot be created")) << run.errors;
  EXPECT_TRUE(has(run.output, "EXIT")) << run.output;
  EXPECT_EQ(run.status, 0);
}

TEST_F(Session, FullDiskIsNeverASuccess) {
  std::string model = "IDENT     1.00000000E+00  1.00000000E+00  3.00000000E+00  0.00000000E+00\n";
  for (int node = 1; node <= 5000; ++node) {
    const std::string number = exponentColumns(node, 16, 8, 1);
    model += "GCOORD  " + number + number + number + number + "\n";
  }
  write("BIG.KIF",
        model + "IEND      0.00000000E+00  0.00000000E+00  0.00000000E+00  0.00000000E+00\n");
  write("run.jnl", "OPEN KIN ' ' W NEW\nREAD KIF ' ' BIG;\nWRITE KIU ' ' OUT;\nEXIT\n");
  const std::string batch = "/RUN-MODE=BATCH run.jnl";
  // The same commands without a limit must succeed first; then the failures below can come from
  // the limit alone.
  const Outcome enough = start(batch);
  EXPECT_EQ(enough.status, 0) << enough.errors;
  // 1024-byte blocks: the working file needs more.
  for (const int blocks : {16, 64, 150}) {
    // The limit holds for the shell of this one start and what it runs, so the test program and
    // later starts keep theirs.
    const Outcome full = start(batch, "ulimit -f " + std::to_string(blocks) + ";");
    EXPECT_EQ(full.status, 1) << blocks;
    EXPECT_NE(full.errors, "") << blocks;
    EXPECT_FALSE(has(full.errors, "FILES SAVED")) << full.errors;
  }
}

// What does not fit goes back to the prompt, and what was saved before stays.
TEST_F(Session, SavedModelOutlivesAFullDisk) {
  const std::string end =
      "IEND      0.00000000E+00  0.00000000E+00  0.00000000E+00  0.00000000E+00\n";
  // Makes a model with as many result cases as asked for. Each takes two lines, the second
  // continuing the first behind eight blanks, and the running number keeps the cases apart.
  const auto cards = [](int cases) {
    std::string text = "IDENT     1.00000000E+00  1.00000000E+00  3.00000000E+00  0.00000000E+00\n";
    for (int i = 1; i <= cases; ++i) {
      const std::string number = exponentColumns(i, 16, 8, 1), one = exponentColumns(1, 16, 8, 1);
      text += "RDRESREF" + exponentColumns(7, 16, 8, 1) + number + one + number + "\n        " +
              one + one + one + "\n";
    }
    return text;
  };
  write("FEW.KIF", cards(5) + end);
  write("MANY.KIF", cards(9000) + end);
  write("1.jnl", "OPEN KIN ' ' W NEW\nREAD KIF ' ' FEW ALL\nWRITE KIF ' ' BEFORE ALL\nEXIT\n");
  // All that follows needs W.KIN and BEFORE.KIF, so the test stops here if they were not made.
  ASSERT_EQ(start("/RUN-MODE=BATCH 1.jnl").status, 0);
  // Leaves room for the saved working file and 40 blocks more. A file of 100000 bytes gives 97 +
  // 40 = 137. The five cases stay readable within that, while the 9000 do not fit.
  const std::string limit =
      "ulimit -f " + std::to_string(std::filesystem::file_size("W.KIN") / 1024 + 40);

  for (const std::string command : {"MERGE", "READ"}) {
    // The lines behind the failing command show that the program goes on: it must still reach
    // EXIT. The second pass uses the working file that the first one left, so damage from MERGE
    // would show there too.
    write("2.jnl", "OPEN KIN ' ' W OLD WRITE\n" + command + " KIF ' ' MANY ALL\nSET END\nEXIT\n");
    const Outcome full = start("2.jnl", limit + ";");
    EXPECT_EQ(full.status, 1);
    EXPECT_TRUE(has(full.output, "THE WORKING FILE IS AS IT WAS BEFORE.")) << full.output;
    EXPECT_TRUE(has(full.output, "EXIT")) << command << " ended the program\n" << full.output;
    write("3.jnl", "OPEN KIN ' ' W OLD READ\nWRITE KIF ' ' AFTER ALL\nEXIT\n");
    const Outcome after = start("/RUN-MODE=BATCH 3.jnl");
    EXPECT_EQ(after.status, 0) << command << after.errors;
    // Writing the model out again from the reopened working file must give the same text as before
    // the failure, byte for byte.
    EXPECT_EQ(read("AFTER.KIF"), read("BEFORE.KIF")) << command;
  }
}

TEST_F(Session, ClosedStandardStreamsNeverLeadIntoTheProgramsFiles) {
  write("run.jnl", "merge\nEXIT\n");
  // With the streams closed, the next files opened would get descriptors 0, 1 and 2, and messages
  // would land in them. The journal and the unchanged command file show that this does not happen.
  EXPECT_EQ(start("run.jnl <&- >&- 2>&-").status, 1);
  EXPECT_TRUE(has(read("QUANDEL.JNL"), "\n%% MERGE\n")) << read("QUANDEL.JNL");
  EXPECT_EQ(read("run.jnl"), "merge\nEXIT\n");
}

}  // namespace
}  // namespace quandel
