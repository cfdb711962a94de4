// Scripts do what they say or name what they did not do, and the journal of several days gives the
// same state again.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <regex>
#include <sstream>

#include "shell/command_table.h"
#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

struct Outcome {
  int status;
  std::string errors;
};

class Scripts : public TemporaryFolder {
 protected:
  Scripts() {
    write("R1.KIF", model(1));
    write("R2.KIF", model(2));
    write("R3.KIF", model(3));
  }
  // Two nodes, whose second one lies at `length`, and a result case with a name.
  static std::string model(double length) {
    std::string text = card("IDENT", {1, 1, 3, 0});
    for (int n = 1; n <= 2; ++n)
      text += card("GNODE", {1.0 * n, 1.0 * n, 6, 123456}) +
              card("GCOORD", {1.0 * n, n == 1 ? 0 : length, 0, 0});
    text += card("RDRESREF", {10, 1, 1, 1, 1, 0, 0, 0, 0, 0});
    text += card("TDRESREF", {4, 1, 106, 105}) + "        Dinner\n        late\n";
    text += card("RDNODRES", {9, 1, 6, 1, 2, 3, 4, 5, 6});
    return text + endCard();
  }
  static Outcome shell(const std::string& command) {
    const int status = std::system(("{ " + command + "; } </dev/null >output 2>errors").c_str());
    return {WEXITSTATUS(status), read("errors")};
  }
  static Outcome run(const std::string& commands, const std::string& arguments = "") {
    write("run.txt", commands + "EXIT\n");
    return shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.txt " + arguments);
  }
  static Outcome pipe(const std::string& commands) {
    write("commands", commands);
    return shell("cat commands | '" QUANDEL_PROGRAM "'");
  }
  static bool has(const std::string& text, const std::string& part) {
    return text.find(part) != text.npos;
  }
  // The commands of a journal, without its comments.
  static std::string journal(const std::string& name = "QUANDEL.JNL") {
    return std::regex_replace(read(name), std::regex("%%.*\n| (?= )"), "");
  }
  static std::string contents(const std::string& dataBase) {
    std::filesystem::remove("SEEN.KIF");
    const Outcome seen =
        run("OPEN KIN ' ' " + dataBase + " OLD R\nWRITE KIF ' ' SEEN ALL\n", "/PREFIX=look-");
    return seen.status == 0 ? withoutDates(read("SEEN.KIF")) : seen.errors;
  }
};

TEST_F(Scripts, ExitEndsOnlyTheFileThatACommandFileBegan) {
  write("one.jnl", "READ KIF ' ' R1 ALL\nEXIT\nREAD KIF ' ' R2 ALL\n");
  write("two.jnl", "set command ' ' one end\n# all\nWRITE KIF ' ' TWO ALL\nEXIT\n");
  const std::string master = "set command ' ' two end\n# all\nWRITE KIF ' ' OUT ALL\n";
  EXPECT_EQ(run(master).errors, "");
  EXPECT_EQ(withoutDates(read("OUT.KIF")), withoutDates(read("TWO.KIF")));
  EXPECT_FALSE(has(journal(), "EXIT")) << journal();
  EXPECT_TRUE(has(run(master + "# ALL\n").errors, "NO COMMAND-FILE OPEN")) << "it has ended";
}

TEST_F(Scripts, CommandsBehindTheExitOfAPipeAreNamed) {
  const std::string more = "%% note\n\nread kif ' ' R1 all\nexit\n";
  const Outcome lost = pipe("set end\nexit\n" + more);
  EXPECT_EQ(lost.status, 1);
  EXPECT_TRUE(has(lost.errors, "?READ KIF ' ' R1 ALL?\n")) << lost.errors;
  EXPECT_FALSE(has(lost.errors, "NOTE")) << lost.errors;
  EXPECT_EQ(pipe("set end\nexit\n%% note\nexit\n").status, 0);
  EXPECT_EQ(run("set end\nexit\n" + more).status, 0) << "a file may have notes there";
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' <run.txt").status, 0);
}

TEST_F(Scripts, WhatStandsBehindACompleteCommandIsNamed) {
  const struct {
    std::string line, named;
  } cases[] = {
      {"MERGE KIF ' ' R1 ALL ' ' R3 ALL", "?R3 ALL?"},
      {"MERGE KIF ' ' R1 ALL , END;,,, ' ' ;", ""},
      {"MERGE KIF ' ' R1 ALL %% of Monday", ""},
      {"PRINT RESULTCASES EXC ALL 7", "?7?"},
      {"PRINT SUPERELEMENTS ALL", ""},
      {"PRINT SUPERELEMENTS ALL 7", "?7?"},
      {"WRITE FEM ' ' T1 1 ALL", "?ALL?"},
      {"WRITE KIF ' ' OUT ALL $ of Monday", ""},
      {"MERGE KIF ' ' R1 ALL $MORE", "?$MORE?"},
      {"CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1 0 END END 1 1 ALL 2 0", "?1 1 ALL 2 0?"},
      {"READ KIF ' ' NONE ALL", "FILE NOT FOUND"},
  };
  for (const auto& [line, named] : cases) {
    const Outcome outcome = run("READ KIF ' ' R1 ALL\n" + line + "\n");
    EXPECT_EQ(outcome.status, named.empty() ? 0 : 1) << line;
    EXPECT_TRUE(has(outcome.errors, named)) << outcome.errors;
    EXPECT_EQ(has(outcome.errors, "NOT DONE"), named.starts_with('?')) << outcome.errors;
  }
}

TEST_F(Scripts, AModelNeverGetsTheNameOfOneThatWasNotRead) {
  const std::string first = "READ KIF ' ' R1 ALL\n", write = "WRITE KIF ' ' OUT ALL\n";
  for (const std::string wrong : {"READ KIF ' ' NONE ALL\n", "OPEN KIN ' ' NONE OLD R\n"}) {
    const Outcome refused = run(first + wrong + write);
    EXPECT_TRUE(has(refused.errors, "THE MODEL BEFORE IT IS STILL THERE")) << refused.errors;
    EXPECT_FALSE(std::filesystem::exists("OUT.KIF")) << wrong;
    EXPECT_EQ(run(first + wrong + "READ KIF ' ' R2 ALL\n" + write).status, 1);
    EXPECT_TRUE(std::filesystem::remove("OUT.KIF")) << wrong;
  }
  run("OPEN KIN ' ' TABLE NEW\n" + first);
  const std::string table = contents("TABLE");
  for (const std::string change :
       {"CHANGE RESULTCASE-NUMBER ALL 1 1 0 7 1 0 END\n", "MERGE KIF ' ' R3 ALL\n",
        "CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 2 0 END END\n"}) {
    run("OPEN KIN ' ' TABLE OLD WRITE\nREAD KIF ' ' NONE ALL\n" + change);
    EXPECT_EQ(contents("TABLE"), table) << change;
  }
  EXPECT_EQ(pipe(first + "READ KIF ' ' R2 NONSENSE\n" + write).status, 1);
  EXPECT_FALSE(std::filesystem::exists("OUT.KIF")) << "a refused answer, too";
}

TEST_F(Scripts, ATableOfTimeSeriesBringsNoModel) {
  write("S.TXT", "       0.0       1.0\n       0.5       2.0\n");
  const std::string model = "READ KIF ' ' R1 ALL\n", late = "READ KIF ' ' NONE ALL\n",
                    table = "READ TIMESERIES-TABLE ' ' S .TXT A '' ' ' ' '\n",
                    missing = "READ TIMESERIES-TABLE ' ' NONE .TXT A '' ' ' ' '\n",
                    write = "WRITE KIF ' ' OUT ALL\n";
  const auto series = [&] {  // of the file that was written
    const std::string text = std::filesystem::exists("OUT.KIF") ? read("OUT.KIF") : "";
    std::filesystem::remove("OUT.KIF");
    int count = 0;
    for (std::size_t at = 0; (at = text.find("RDSERIES", at)) != text.npos; ++at) ++count;
    return count;
  };
  EXPECT_EQ(run(model + table + missing + table + write).status, 1);
  EXPECT_EQ(series(), 2);
  // The file that is to hold both would lack its model.
  const Outcome alone = run("OPEN KIN ' ' T NEW\n" + late + table + missing + table + write);
  EXPECT_TRUE(has(alone.errors, "AND THERE IS NO MODEL")) << alone.errors;
  EXPECT_FALSE(std::filesystem::exists("OUT.KIF"));
  EXPECT_EQ(run("OPEN KIN ' ' T OLD R\n" + write).errors, "");
  EXPECT_EQ(series(), 2) << "they are there";
  const Outcome between = run("OPEN KIN ' ' U NEW\n" + table + late + table);
  EXPECT_FALSE(has(between.errors, "NOTHING IS CHANGED")) << between.errors;
  const Outcome wrong = run(model + late + table + write);
  EXPECT_TRUE(has(wrong.errors, "THE MODEL BEFORE IT IS STILL THERE")) << wrong.errors;
  EXPECT_EQ(run(model + late + table + model + write).status, 1);
  EXPECT_EQ(series(), 0) << "of the model before";
}

TEST_F(Scripts, ACommandThatHasFailedTakesItsAnswersWithIt) {
  write("READ.KIF", model(4));
  write("more.jnl", "CHANGE RESULTCASE-NUMBER ALL\n1 1 0 7 1 0\nEND\n");
  const std::string late = "READ KIF ' ' R1 ALL\nREAD KIF ' ' NONE\nALL\n",
                    isProtected = "OPEN KIN ' ' TABLE OLD READ-ONLY\n",
                    next = "READ KIF ' ' R2 ALL\nWRITE KIF ' ' OUT ALL\n",
                    inLines = "read\n%% comment\nkif\n\nR2\nall\nwrite\nkif\n\nOUT\nall\n";
  const std::string commands[] = {
      late + "CHANGE RESULTCASE-NUMBER ALL\n 1 1 0\n%% comment\n 7 1 0\n END\n",
      late + "CHANGE\n\nRESULTCASE-NAME ALL 1 1 0\nCOPY\n'of it'\nEND\n",
      late + "MERGE KIF ' '\nREAD\nALL\n",
      late + "MERGE KIF ' '\nREAD 1\nEND\n",
      late + "WRITE INTERGRAPH ' ' OUT ' ' OUT\nREAD METRES 0.01 0.01 1 0\n",
      late + "SET COMMAND ' ' more END\n# ALL\n# 1\nALL\n",
      "CREATE SERIES 1\nNEW-FILE KIF ' ' S TIME-STEPS\nNODAL-DISPLACEMENT 1 Z\nEND END\nEND END\n",
      isProtected + "COPY ALL\nRESULTS\nOPEN KIN ' ' S SCRATCH\n",
      isProtected +
          "SET EXTENSION ' ' E\n1000\nCOPY SOURCE-FILE ' '\nOTHER\nEND\nOPEN KIN\n\nS SCRATCH\n",
      "SET COPY RESULTCASES 1 1 0 2 1 0\nEND COPY PROTECTION 1 1 ALL UNPROTECTED\nALL UNPROTECTED\n"
      "COPY LOADCASES\n3 3 END\nEND\nCOPY ALL\nRESULTS\n",
      "READ KIF ' ' R1 ALL\nMERGE KIF ' ' NONE\nALL\n"
      "CHANGE RESULTCASE-NAME ALL 1 2 0 SUPPER 'late'\n1 3 0\nTEA\n\nEND\n",
      "READ PATRAN ' ' NONE 1 DIRECT SPECIFIED\n1 NORMAL MID-SURFACE\nEND\n",
  };
  run("OPEN KIN ' ' TABLE NEW\nREAD KIF ' ' R1 ALL\n");
  run(next);
  const std::string wanted = withoutDates(read("OUT.KIF")), table = contents("TABLE");
  for (const std::string& failed : commands) {
    for (const std::string& model : {next, inLines}) {
      for (const bool isPiped : {false, true}) {
        for (const char* name : {"OUT.KIF", "QUANDEL.JNL"}) std::filesystem::remove(name);
        const Outcome outcome = isPiped ? pipe(failed + model) : run(failed + model);
        EXPECT_EQ(outcome.status, 1) << failed;
        EXPECT_FALSE(has(outcome.errors, "ILLEGAL")) << failed << outcome.errors;
        ASSERT_TRUE(std::filesystem::exists("OUT.KIF")) << failed << outcome.errors;
        EXPECT_EQ(withoutDates(read("OUT.KIF")), wanted) << failed;
      }
    }
    std::filesystem::remove("OUT.KIF");
    std::filesystem::rename("QUANDEL.JNL", "old.jnl");
    shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl");
    EXPECT_EQ(withoutDates(read("OUT.KIF")), wanted) << read("old.jnl");
  }
  EXPECT_EQ(contents("TABLE"), table);
}

TEST_F(Scripts, ACommandFileThatWasLeftHalfwayLeavesNothingToTheNextOne) {
  write("half.jnl", "READ KIF ' ' NONE ALL\nWRITE KIF ' '\nOUT ALL\nREAD KIF ' ' R3 ALL\n");
  write("other.jnl", "WRITE KIF ' ' OTHER ALL\n");
  const std::string half = "SET COMMAND ' ' half END\n# 2\n", next = "READ KIF ' ' R2 ALL\n";
  run(half + next + "SET COMMAND ' ' other END\n# ALL\nWRITE KIF ' ' SAME ALL\n");
  EXPECT_EQ(withoutDates(read("OTHER.KIF")), withoutDates(read("SAME.KIF")));
  EXPECT_TRUE(has(read("OTHER.KIF"), card("GCOORD", {2, 2, 0, 0})));
  run(half + next + "# 1\nWRITE KIF ' ' SAME ALL\n");
  EXPECT_TRUE(has(read("SAME.KIF"), card("GCOORD", {2, 3, 0, 0}))) << "it goes on where it was";
}

// The model before it would get the name of the one that was meant.
TEST_F(Scripts, AReadBehindAFailedCommandIsDoneOrCountsAsFailed) {
  const std::string late = "MERGE KIF ' ' NONE ALL\n", write = "WRITE KIF ' ' OUT ALL\n";
  run("READ KIF ' ' R2 ALL\n" + write);
  const std::string wanted = withoutDates(read("OUT.KIF"));
  const auto written = [&](const std::string& commands) {
    std::filesystem::remove("OUT.KIF");
    EXPECT_EQ(run("READ KIF ' ' R1 ALL\n" + late + commands + write).status, 1) << commands;
    return std::filesystem::exists("OUT.KIF") ? withoutDates(read("OUT.KIF")) : "";
  };
  EXPECT_EQ(written("READ ' ' ' ' R2 ALL\n"), wanted) << "the usual kind";
  for (const std::string mistyped : {"RAED KIF ' ' R2 ALL\n", "READ KFI ' ' R2 ALL\n",
                                     "READ R2 ALL\n", "> READ KIF ' ' R2 ALL\n", "OPEN R2\n"}) {
    EXPECT_EQ(written(mistyped), "") << mistyped;
    EXPECT_EQ(written(mistyped + "READ KIF ' ' R2 ALL\n"), wanted) << mistyped;
  }
  for (const std::string answers :
       {"KIF\n' ' R3 ALL\n", "NEW-FILE KIF ' ' S\n", "COPY 'of it'\n", "HEAVE TIME\n",
        "HEAVE 'Set'\n", "RE 'Real part' IM 'Other'\n", "NAME PERMANENT 'Dead load' 11 1\n",
        "PERMANENT 'Dead load'\n", "2 1 0 SETTLEMENT 'of the floor'\n",
        "SETTLEMENT 'of the floor'\n", "'SET' 1.35 0\n"})
    EXPECT_NE(written(answers), "") << answers;
  // Nor does the next model take the place of one in another data base.
  for (const std::string open :
       {"OPEN ' ' ' ' B NEW\n", "SET ' ' ' ' B END\n", "OPEN B\n", "OPEN KIN ../d/ B NEW\n",
        "SET PERMANENT ../d/ B END\n", "READ KIN ' ' NONE\n"}) {
    const std::string begin = "OPEN KIN ' ' A NEW\nREAD KIF ' ' R1 ALL\n";
    run(begin);
    const std::string before = contents("A");
    run(begin + late + open + "READ KIF ' ' R2 ALL\n");
    EXPECT_EQ(contents("A"), before) << open;
    pipe(begin + "OPNE KIN ' ' B NEW\nREAD KIF ' ' R2 ALL\n");
    EXPECT_EQ(contents("A"), before);
    std::filesystem::rename("QUANDEL.JNL", "old.jnl");
    run(read("old.jnl"));
    EXPECT_EQ(contents("A"), before) << open;
    for (const char* name : {"A.KIN", "B.KIN"}) std::filesystem::remove(name);
  }
}

// A pipe goes on behind a command that it refuses.
TEST_F(Scripts, WhatMayHaveBroughtAModelHasFailed) {
  write("EMPTY.OUT", "");
  run("OPEN KIN ' ' EMPTY NEW\n");
  const std::string begin = "READ KIF ' ' R1 ALL\n", write = "WRITE KIF ' ' OUT ALL\n";
  const auto isWritten = [&](const std::string& commands) {
    std::filesystem::remove("OUT.KIF");
    EXPECT_EQ(pipe(begin + commands + write).status, 1) << commands;
    return std::filesystem::exists("OUT.KIF");
  };
  for (const std::string missed :
       {"RAED KIF ' ' R2 ALL\n", "READKIF R2 ALL\n", "WRITE KIF ' '\nREAD KIF ' ' R2 ALL\n",
        "READ KIF $HOME/ R2 ALL\n", "READ KIF ' ' R2 END\n", "READ KIN ' ' EMPTY\n",
        "READ PATRAN ' ' EMPTY 1 DIRECT SPECIFIED 1 NORMAL MID-SURFACE END\n"})
    EXPECT_FALSE(isWritten(missed)) << missed;
  for (const std::string other :
       {"WRTIE KIF ' ' SAME ALL\n", "WRITE KIF $HOME/ SAME ALL\n",
        "SET COPY SOURCE-FILE $HOME/ EMPTY END\n", "PRNIT ALL\n", "# a comment\n",
        "MERGE KIF ' ' R2 ALL # open points: FEM model\n"})
    EXPECT_TRUE(isWritten(other)) << other;
}

TEST_F(Scripts, AMissingResultCaseFailsItsCommandAlone) {
  const std::string next = "READ KIF ' ' R2 ALL\nWRITE KIF ' ' OUT ALL\n";
  for (const std::string command :
       {"CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1.0 0 7 1 ALL 1.5 0 END END\n",
        "CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1.0 0\nNAME NONE 1.5 0\nEND END\n",
        "CREATE RESULT-COMBINATION NAME 'Half' ' ' 10 1 REAL 1 1 ALL 0.5 0 END\n"
        "11 1 REAL 1 1 ALL 1 0 NAME 'Half' 1 0 END END\n",
        "CREATE RESULT-COMBINATION 1 1\nREAL 1 1 ALL 1 0 END END\n",
        "CREATE SERIES 1 NEW-FILE KIF ' ' S\nTIME-STEPS NODAL-DISP 1 Z END END END END\n",
        "CHANGE RESULTCASE-NAME ALL 7 1 0 ENDURANCE 'x'\n 1 1 0 TEA ' '\nEND\n",
        "CHANGE RESULTCASE-NAME ALL 7 1 0 ,,\n1 1 0 2027 ' '\nEND\n",
        "CHANGE RESULTCASE-NAME ALL 7 1 0 100YR 'Storm'\nEND\n"}) {
    for (const bool isPiped : {false, true}) {
      std::filesystem::remove("OUT.KIF");
      const std::string commands =
          "READ KIF ' ' R1 ALL\n" + command + "WRITE KIF ' ' SUMS ALL\n" + next;
      EXPECT_EQ((isPiped ? pipe(commands) : run(commands)).status, 1) << command;
      EXPECT_TRUE(std::filesystem::exists("OUT.KIF")) << command;
      EXPECT_EQ(has(read("SUMS.KIF"), "RDRESCMB"), has(command, "Half")) << command;
    }
  }
}

// Journals of typed commands have such lines.
TEST_F(Scripts, ACommaInFrontOfALineEndsTheAnswerBeforeIt) {
  run("READ KIF ' ' R1 ALL\nCHANGE RESULTCASE-NAME ALL 9,1,0\n,1,1,0,SUPPER,X,END\n"
      "WRITE KIF ' ' OUT ALL\n");
  EXPECT_TRUE(has(read("OUT.KIF"), "SUPPER")) << read("errors");
}

TEST_F(Scripts, TheTableOfCommandsHasWhatEachAsksForFirst) {
  write("more.jnl", "%%\n");
  const std::string before =
      "OPEN KIN ' ' A NEW\nREAD KIF ' ' R1 ALL\nOPEN KIN ' ' B NEW\nREAD KIF ' ' R1 ALL\n"
      "SET COPY SOURCE-FILE ' ' A COMMAND ' ' more END\n";
  for (const Command& command : mainCommands()) {
    if (command.word == "EXIT") continue;
    pipe(before + std::string(command.word) + " ?\n");
    std::istringstream shown(read("output"));
    std::string line, words;
    while (std::getline(shown, line) && line != "   GIVE") {
    }
    while (std::getline(shown, line) && line.starts_with("       "))
      if (!has(line, "<")) words += (words.empty() ? "" : " ") + line.substr(7);
    EXPECT_EQ(command.begin, words) << command.word;
  }
}

// They are as an earlier run has left them.
TEST_F(Scripts, PartsThatTheRunHasNotReadAreNamedOnce) {
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 3, 0, 0, 2, 2, 5}) +
                      card("HIERARCH", {10, 2, 8, 1, 2, 0, 1, 2, 3, 4}) +
                      card("HIERARCH", {8, 3, 5, 1, 1, 0, 2, 0}) +
                      card("HIERARCH", {8, 4, 6, 1, 1, 0, 2, 0}) +
                      card("HIERARCH", {8, 5, 7, 1, 1, 0, 1, 0}) + endCard());
  const std::string whole = model(1), body = whole.substr(whole.find("GNODE"));
  for (const auto& [name, type] : {std::pair("R5H3.KIF", 5.0), {"R6H4.KIF", 6}, {"R7H5.KIF", 7}})
    write(name, card("IDENT", {1, type, 3, 0}) + body);
  const std::string make = "OPEN KIN ' ' A NEW\n", open = "OPEN KIN ' ' A OLD WRITE\n",
                    other = "PRINT SUPERELEMENTS ALL\n", told = "THAT THIS RUN HAS NOT READ: ";
  const auto part = [](int key) { return "READ KIF ' ' R9 " + std::to_string(key) + " END\n"; };
  const struct {
    std::string commands, unread;  // empty: nothing is told
  } runs[] = {
      {make + part(1) + part(2) + other, ""},  // the third one is not there
      {open + part(3), "R5H3 R6H4."},
      {open + "READ KIF ' ' R9 ALL\n" + part(2), ""},
      {open + part(1) + other + part(2) + part(3), "R6H4 R7H5."},
      {open + part(1) + part(3) + "OPEN KIN ' ' B NEW\n" + open + part(1), "R6H4."},
      {open + part(1) + part(2) + part(3), ""},
      {open + part(1) + "READ KIF ' ' R1 ALL\n", ""},  // another model
  };
  for (const auto& [commands, unread] : runs) {
    SCOPED_TRACE(commands);
    const Outcome outcome = run(commands);
    EXPECT_EQ(outcome.status, 0) << outcome.errors;
    EXPECT_EQ(has(outcome.errors, told + unread), !unread.empty()) << outcome.errors;
  }
}

TEST_F(Scripts, ADecimalCommaIsNoPhase) {
  const auto combine = [](const std::string& factor) {
    return run("READ KIF ' ' R1 ALL\nCREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL " + factor +
               " END END\n");
  };
  EXPECT_TRUE(has(combine("1,5").errors, "A COMMA ENDS AN ANSWER")) << read("errors");
  EXPECT_EQ(combine("1.5 180").errors, "");
  EXPECT_EQ(combine("1.5 -180").errors, "");
}

TEST_F(Scripts, DoubleQuotesAreNoPartOfAFileName) {
  const Outcome quoted = run("READ KIF ' ' R1 ALL\nWRITE KIF \"\" OUT ALL\n");
  EXPECT_TRUE(has(quoted.errors, "USE SINGLE ONES")) << quoted.errors;
  EXPECT_FALSE(std::filesystem::exists("\"\"OUT.KIF"));
}

// Each day's commands, and then all of them from the journal in an empty folder.
// Each step has a run of its own, as the page on daily use advises.
TEST_F(Scripts, ADataBaseThatSeveralRunsMakeEachNightHasOneBackup) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string open = "OPEN KIN ' ' TABLE OLD WRITE\n";
  const auto night = [&](const std::string& date) {
    std::filesystem::create_directory(date);
    write(date + "/R3.KIF", model(1));
    std::string errors = run("OPEN KIN ' ' TABLE NEW\nREAD KIF ' ' R1 ALL\n").errors;
    errors += run(open + "MERGE KIF " + date + "/ R3 ALL\n").errors;
    return errors + run(open + "CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1 0 END END\n").errors;
  };
  for (const char* date : {"2027-01-01", "2027-01-02", "2027-01-03", "2027-01-04"})
    EXPECT_EQ(night(date), "");
  EXPECT_FALSE(std::filesystem::exists("TABLE.KIN.bak2"));
}

TEST_F(Scripts, AnOutputComesFromTheDataBaseThatWasOpenedLast) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string readFirst = "READ KIF ' ' R1 ALL\n", output = "WRITE KIF ' ' OUT ALL\n";
  run("OPEN KIN ' ' OTHER NEW\nREAD KIF ' ' R1 ALL\n");
  EXPECT_EQ(run(readFirst + output).errors, "");
  const Outcome other = run(readFirst + "OPEN KIN ' ' OTHER OLD R\n" + output);
  EXPECT_TRUE(has(other.errors, "OUT.KIF IS REPLACED")) << "by one of another analysis";
}

TEST_F(Scripts, TheJournalOfSeveralDaysGivesTheSameStateAgain) {
  const std::string openTable = "OPEN KIN ' ' TABLE OLD WRITE\n";
  const std::string days[] = {
      // As somebody types it who presses Return wherever that will do. The case keeps its name.
      "open\n\n\ntable\nnew\nread kif\n\nr1\n\nmerge kif\n\nr1\nall\n"
      "change resultcase-name\n\n1\n1\n\n\nearly\nend\n",
      // Without OPEN: nothing of this goes into yesterday's file.
      "merge kif ' ' r2 all\nread kif ' ' none all\nread kif ' ' r2 all\nwrite kif ' ' two all\n",
      openTable + "merge kif\n\nnone\nall\nopen kin ' ' other old r\n" + openTable +
          "merge kif ' ' r1 all\nset\n\n\nlast\nend\nread kif ' ' r1 all\n",
      "create\nread kif ' ' r3 all\n",
  };
  for (const std::string& day : days) pipe(day);
  const std::string table = contents("TABLE"), last = contents("LAST"), two = read("TWO.KIF");
  ASSERT_TRUE(has(table, "        Dinner") && has(table, "        EARLY")) << table;

  for (const char* name : {"TABLE.KIN", "LAST.KIN", "TWO.KIF"}) std::filesystem::remove(name);
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  const Outcome again = shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl");
  EXPECT_EQ(contents("TABLE"), table) << again.errors << read("old.jnl");
  EXPECT_EQ(contents("LAST"), last) << again.errors << read("old.jnl");
  EXPECT_EQ(withoutDates(read("TWO.KIF")), withoutDates(two)) << again.errors;
  const std::string scratch = " OPEN KIN-DIRECT-ACCESS ' ' S SCRATCH\n";
  EXPECT_EQ(std::regex_replace(journal("old.jnl"), std::regex(scratch), "#").length(),
            journal("old.jnl").length() - 2 * (scratch.length() - 1))
      << "only where a file was left open";
}

// A case that was given whole counts before '..'; a refused answer never does, today or when the
// journal is run again.
TEST_F(Scripts, AJournalHasWhatCountedAndNothingThatWasRefused) {
  std::string cases =
      card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) + card("GCOORD", {1, 0, 0, 0});
  for (double n = 1; n <= 4; ++n) cases += card("RDRESREF", {7, n, 1, n, 1, 0, 0});
  write("C.KIF", cases + endCard());
  const std::string open = "open kin ' ' t old write\n", number = "change resultcase-number all ",
                    begin = "open kin ' ' t new\nread kif ' ' c all\n";
  run("OPEN KIN ' ' S NEW\nREAD KIF ' ' C ALL\n");
  const struct {
    std::vector<std::string> days;
    std::vector<double> numbers;
  } histories[] = {
      {{begin + number + "1 1 0 41 1 0 2 1 0 101 1 0 3 1 0 102 1 0 ..\n"}, {41, 101, 102, 4}},
      {{begin + number + "\n1 1 0 41 1 0\n2 1 0 101 1 0\n..\n"}, {41, 101, 3, 4}},
      {{begin + number + "1 1 0 41 1 0 2 1 0 101 ..\n"}, {41, 2, 3, 4}},
      {{begin + "set copy source ' ' s end\n",
        open + "set copy resultcases\nend\n" + number + "1 1 0 41 1 0 end\n"},
       {41, 2, 3, 4}},
      {{begin + "set copy source ' ' s copy resultcases 1 1 0 9 1 0 2 1 0 8 1 0 ..\n"
                "copy all results\n"},
       {1, 2, 3, 4, 9, 8}},
  };
  for (const auto& [days, numbers] : histories) {
    for (const char* name : {"QUANDEL.JNL", "T.KIN"}) std::filesystem::remove(name);
    for (const std::string& day : days) pipe(day);
    const std::string typed = contents("T");
    for (std::size_t i = 0; i < numbers.size(); ++i)
      EXPECT_TRUE(has(typed, card("RDRESREF", {7, i + 1.0, 1, numbers[i], 1, 0, 0})))
          << days.back() << typed;
    std::filesystem::remove("T.KIN");
    std::filesystem::rename("QUANDEL.JNL", "old.jnl");
    const Outcome again = shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl");
    EXPECT_EQ(again.errors, "") << read("old.jnl");
    EXPECT_EQ(contents("T"), typed) << read("old.jnl");
  }
}

// WRITE has put all loads into the model file: those of a load file that was there are another's.
TEST_F(Scripts, LoadsThatAWrittenModelNeverHadAreTold) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string writeModel = "READ KIF ' ' R1 ALL\nWRITE FEM ' ' T1 1\n",
                    readModel = "READ FEM ' ' T1 ALL\n";
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) +
                      card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, 5, 0, 0, 0}) + endCard());
  EXPECT_EQ(run(writeModel).errors, "");
  EXPECT_TRUE(has(run(readModel).errors, "THE LOADS OF L1.FEM ARE ADDED TO THE MODEL T1"));
  EXPECT_EQ(run(readModel + "WRITE FEM ' ' T55 1\n").status, 0);
  EXPECT_EQ(run("READ FEM ' ' T55 ALL\n").errors, "") << "it has them all";
  shell("touch L1.FEM");
  EXPECT_EQ(run(readModel).errors, "") << "made for the model that was written";
}

// A data base that could not be opened for a while is there when the journal runs again.
TEST_F(Scripts, WhatWasReadBehindARefusedFileStaysOutOfIt) {
  run("OPEN KIN ' ' TABLE NEW\nREAD KIF ' ' R1 ALL\nOPEN KIN ' ' OTHER NEW\nREAD KIF ' ' R1 ALL\n");
  std::filesystem::rename("TABLE.KIN", "away");
  const std::string readOther = "READ KIF ' ' R2 ALL\n";
  run("OPEN KIN ' ' TABLE OLD WRITE\n" + readOther);
  run("OPEN KIN ' ' OTHER OLD WRITE\nOPEN KIN ' ' TABLE OLD WRITE\n" + readOther);
  std::filesystem::create_directory("TABLE.KIN");
  run("OPEN KIN ' ' OTHER OLD WRITE\nSET PERM ' ' TABLE END\n" + readOther);
  std::filesystem::remove("TABLE.KIN");
  std::filesystem::rename("away", "TABLE.KIN");
  const std::string table = contents("TABLE"), other = contents("OTHER");

  for (const char* name : {"TABLE.KIN", "OTHER.KIN"}) std::filesystem::remove(name);
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl").errors, "");
  EXPECT_EQ(contents("TABLE"), table) << read("old.jnl");
  EXPECT_EQ(contents("OTHER"), other) << read("old.jnl");
}

TEST_F(Scripts, TheJournalGoesOnBehindARunThatWasKilledInACommand) {
  write("QUANDEL.JNL",
        "%%\n%% OPENED DATE: 01-JAN-2027  08:00:00\n%%\n"
        " READ KIF-FORMATTED ' ' R1 ALL\n SET\n  COPY TOLERANCE 0.1 0.1\n");
  run("OPEN KIN ' ' TABLE NEW\nREAD KIF ' ' R2 ALL\n");
  const std::string table = contents("TABLE");
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  std::filesystem::remove("TABLE.KIN");
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl").errors, "");
  EXPECT_EQ(contents("TABLE"), table) << read("old.jnl");
  for (int day = 1; day <= 2; ++day) run("READ KIF ' ' R2 ALL\n", "/NAME=other");
  EXPECT_FALSE(has(journal("OTHER.JNL"), "..")) << "only behind a run that was killed";
}

TEST_F(Scripts, WhatAnEarlierRunLeftIsFoundFarAheadInALongJournal) {
  const std::string begin = "%%\n%% OPENED DATE: 01-JAN-2027  08:00:00\n%%\n",
                    end = "%%\n%% CLOSED DATE: 01-JAN-2027  08:00:00\n%%\n",
                    open = " OPEN KIN-DIRECT-ACCESS ' ' TABLE NEW\n";
  std::string others = " % " + std::string(200000, 'x') + "\n";
  for (int i = 0; i < 20000; ++i) others += " % " + std::to_string(i) + "\n";
  const auto added = [&](const std::string& former) {
    write("QUANDEL.JNL", former);
    run("READ KIF ' ' R1 ALL\n");
    return journal().substr(journal().rfind("% 19999"));
  };
  const std::string scratch = "S SCRATCH\n";
  const std::string closed = added(begin + open + end + begin + others + end);
  EXPECT_TRUE(has(closed, scratch) && !has(closed, "..")) << closed;
  const std::string cutOff = added(begin + open + end + begin + others);
  EXPECT_TRUE(has(cutOff, scratch) && has(cutOff, "..")) << cutOff;
  const std::string without = added(begin + end + begin + others + end);
  EXPECT_FALSE(has(without, scratch) || has(without, "..")) << without;
}

TEST_F(Scripts, TheHistoryOfSeveralJournalsGivesTheSameStateAgain) {
  run("OPEN KIN ' ' TABLE NEW\nREAD KIF ' ' R1 ALL\n");
  run("", "/STATUS=NEW");
  run("READ KIF ' ' R2 ALL\n");
  const std::string table = contents("TABLE");
  write("all.jnl", read("QUANDEL.JNL.bak") + read("QUANDEL.JNL"));
  std::filesystem::remove("TABLE.KIN");
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH all.jnl").errors, "");
  EXPECT_EQ(contents("TABLE"), table) << read("all.jnl");
}

TEST_F(Scripts, AnswersOfARefusedCommandAreTakenForNone) {
  // READ says something between its answers.
  run("READ KIF ' ' R1 ALL\nREAD KIF ' ' R2 ALL\nWRITE KIF ' ' OUT ALL\n");
  std::filesystem::rename("QUANDEL.JNL", "new.jnl");
  std::filesystem::rename("R1.KIF", "R1.away");
  std::filesystem::remove("OUT.KIF");
  const Outcome again = shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH new.jnl");
  EXPECT_TRUE(has(again.errors, "R1.KIF") && !has(again.errors, "?ALL?")) << again.errors;
  EXPECT_EQ(again.status, 1);
  EXPECT_NE(read("OUT.KIF"), "") << "the commands behind it run";
  // Journals had its answers on lines of their own.
  std::filesystem::remove("OUT.KIF");
  run(" READ KIF-FORMATTED ' ' R1\n%%   * NOTE\n  ALL\n READ KIF ' ' R2 ALL\n WRITE KIF ' ' OUT "
      "ALL\n");
  EXPECT_TRUE(std::filesystem::exists("OUT.KIF"));
}

// Else a COPY that was refused would go through when the journal is run again.
TEST_F(Scripts, TolerancesOfOneRunAreNotThoseOfTheNext) {
  run("SET COPY TOLERANCE 0.5 0.5 END\n");
  run("READ KIF ' ' R1 ALL\n");
  EXPECT_TRUE(has(journal(), " SET COPY TOLERANCE 1e-30 1e-05 END\n READ")) << journal();
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl").errors, "");
  EXPECT_TRUE(has(journal(), " COPY TOLERANCE 0.1E-29 0.1E-04\n")) << journal();
}

TEST_F(Scripts, TheReferenceOfOneTransformIsNotThatOfTheNextRun) {
  std::string plate = card("IDENT", {1, 1, 3, 0}) + card("GELMNT1", {1, 1, 24, 0, 1, 2, 3, 4}) +
                      card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) +
                      card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6}) +
                      card("RSUPTRAN", {18, 1, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 3, 4, 5, 1}) +
                      card("RDPOINTS", {13, 1, 1, 0, 24, 1, 10101, 0, 0, 1, 0, 3, 1}) +
                      card("RVSTRESS", {11, 1, 1, 1, 1, 11, 22, 33, 12, 13, 23});
  write("P.KIF", plate + endCard());
  const std::string turn = "TRANSFORM CARTESIAN X-AXIS Y-AXIS ";
  run("OPEN KIN ' ' A NEW\nREAD KIF ' ' P ALL\n" + turn + "REFERENCE GLOBAL-TOPLEVEL END\n");
  run("OPEN KIN ' ' B NEW\nREAD KIF ' ' P ALL\n" + turn + "END\n");
  const std::string global = contents("A"), local = contents("B");
  EXPECT_TRUE(has(local, card("RVSTRESS", {11, 1, 1, 2, 96, 11, 22, 33, 12, 13, 23}))) << local;
  EXPECT_NE(global, local);
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl").errors, "");
  EXPECT_EQ(contents("A"), global) << read("old.jnl");
  EXPECT_EQ(contents("B"), local) << read("old.jnl");
}

TEST_F(Scripts, ANewJournalKeepsTheHistoryOfAllYears) {
  for (const std::string year : {"ONE", "TWO", "THREE"}) run("% " + year + "\n", "/STATUS=NEW");
  EXPECT_EQ(journal(), " % THREE\n");
  EXPECT_EQ(journal("QUANDEL.JNL.bak"), " % ONE\n % TWO\n");
}

}  // namespace
}  // namespace quandel
