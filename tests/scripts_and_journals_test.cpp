// Scripts do what they say or name what they did not do, and the journal of several days gives the
// same state again.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <regex>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// What a run of the program gives back: its exit status, and the text of its standard error alone.
// Standard output goes to a file of its own, so a test that expects no errors may compare `errors`
// with an empty string.
struct Outcome {
  int status;
  std::string errors;
};

// Drives the real program in a temporary folder through `run`, which gives it a command file, and
// `pipe`, which feeds its standard input. Both overwrite the same files `output` and `errors`, so
// `read("errors")` in a test belongs to the latest call, and that may be the one inside
// `contents`.
class Scripts : public TemporaryFolder {
 protected:
  // The three models differ only in where their second node lies. So the card GCOORD 2 2 0 0 in an
  // output shows that R2 was read, and GCOORD 2 3 0 0 that it was R3; many tests below tell the
  // models apart in this way.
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
  // Runs a shell command and waits for its end. For a pipeline the status is that of its last
  // member, which in `pipe` is the program and not `cat`.
  static Outcome shell(const std::string& command) {
    // The braces put the redirections around the whole command, so that the errors of each member
    // of a pipeline are caught. A command that brings its own input, as with `<run.txt`, takes
    // that in place of /dev/null.
    const int status = std::system(("{ " + command + "; } </dev/null >output 2>errors").c_str());
    return {WEXITSTATUS(status), read("errors")};
  }
  // Adds the EXIT itself, so `commands` must be empty or end with a line break; else EXIT would
  // become part of the last line. The command file stays behind as run.txt until the next call.
  static Outcome run(const std::string& commands, const std::string& arguments = "") {
    write("run.txt", commands + "EXIT\n");
    return shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.txt " + arguments);
  }
  // Unlike `run` it adds no EXIT and asks for no batch mode: the end of the input ends the run if
  // the commands don't.
  static Outcome pipe(const std::string& commands) {
    write("commands", commands);
    return shell("cat commands | '" QUANDEL_PROGRAM "'");
  }
  // An empty `part` is found in every text. Rows of the tables below with an empty string
  // therefore rest on their other checks.
  static bool has(const std::string& text, const std::string& part) {
    return text.find(part) != text.npos;
  }
  // The commands of a journal, without its comments.
  static std::string journal(const std::string& name = "QUANDEL.JNL") {
    // Takes out lines from `%%` on, together with their line break, and each blank that another
    // blank follows. So `  COPY TOLERANCE` becomes ` COPY TOLERANCE` with one blank in front,
    // which the expected texts must have too. Remarks with a single `%` stay.
    return std::regex_replace(read(name), std::regex("%%.*\n| (?= )"), "");
  }
  // The state of a data base as text, for comparing it before and after: a run of its own opens it
  // for reading and writes it all as KIF, and the dates are taken out. If that run fails, its
  // errors are returned instead, so that a comparison with a real state fails and shows the
  // reason.
  static std::string contents(const std::string& dataBase) {
    // A file left by an earlier look must not be there when this one writes its own.
    std::filesystem::remove("SEEN.KIF");
    const Outcome seen =
        run("OPEN KIN ' ' " + dataBase + " OLD R\nWRITE KIF ' ' SEEN ALL\n", "/PREFIX=look-");
    return seen.status == 0 ? withoutDates(read("SEEN.KIF")) : seen.errors;
  }
};

// Three files deep: the master begins two.jnl, which begins one.jnl. The EXIT in one.jnl leads
// back to two.jnl, which writes TWO.KIF; its EXIT leads back to the master, which writes OUT.KIF.
// Both outputs must hold the same model, since nothing is read between them.
TEST_F(Scripts, ExitEndsOnlyTheFileThatACommandFileBegan) {
  write("one.jnl", "READ KIF ' ' R1 ALL\nEXIT\nREAD KIF ' ' R2 ALL\n");
  write("two.jnl", "set command ' ' one end\n# all\nWRITE KIF ' ' TWO ALL\nEXIT\n");
  const std::string master = "set command ' ' two end\n# all\nWRITE KIF ' ' OUT ALL\n";
  EXPECT_EQ(run(master).errors, "");
  EXPECT_EQ(withoutDates(read("OUT.KIF")), withoutDates(read("TWO.KIF")));
  // Neither the EXIT of the files that were begun nor the one that `run` adds gets into the
  // journal. There it would end a run that takes the journal as its command file.
  EXPECT_FALSE(has(journal(), "EXIT")) << journal();
  // The second `# ALL` asks for more of a file that its own EXIT has closed already.
  EXPECT_TRUE(has(run(master + "# ALL\n").errors, "NO COMMAND-FILE OPEN")) << "it has ended";
}

// What follows EXIT in a pipe was probably meant to run, so a real command there gives status 1
// and is named in capitals. Notes, blank lines and a further EXIT are no loss and leave the status
// at 0.
TEST_F(Scripts, CommandsBehindTheExitOfAPipeAreNamed) {
  const std::string more = "%% note\n\nread kif ' ' R1 all\nexit\n";
  const Outcome lost = pipe("set end\nexit\n" + more);
  EXPECT_EQ(lost.status, 1);
  EXPECT_TRUE(has(lost.errors, "?READ KIF ' ' R1 ALL?\n")) << lost.errors;
  EXPECT_FALSE(has(lost.errors, "NOTE")) << lost.errors;
  EXPECT_EQ(pipe("set end\nexit\n%% note\nexit\n").status, 0);
  EXPECT_EQ(run("set end\nexit\n" + more).status, 0) << "a file may have notes there";
  // Here run.txt still has the commands behind its EXIT from the line before. It comes through
  // standard input, but as a regular file and not as a pipe, and so nothing is complained of.
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' <run.txt").status, 0);
}

TEST_F(Scripts, WhatStandsBehindACompleteCommandIsNamed) {
  // `named` is what the errors must contain. Between question marks stands the text that is left
  // over behind the complete command; empty means that the rest of the line counts for nothing, as
  // do commas, semicolons, a needless END, an empty answer and remarks. A `$` begins a remark only
  // with a blank behind it: `$ of Monday` passes, `$MORE` is named.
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
    // NOT DONE belongs only to text that is left over. A command that fails in itself, as the one
    // with the file NONE does, also ends with status 1 but without these words.
    EXPECT_EQ(has(outcome.errors, "NOT DONE"), named.starts_with('?')) << outcome.errors;
  }
}

// Three models, and what fails within the second one. Of that nothing is made behind it.
TEST_F(Scripts, WhatIsRefusedTakesTheRestOfItsModelWithIt) {
  // The two lines that follow in the second model whatever fails in it. They make the usual count
  // of 2 in the table. The string `write` hides the function of that name within this test.
  const std::string readIt = "READ KIF ' ' R2 ALL\n", write = "WRITE KIF ' ' TWO ALL\n",
                    carryOff = "! touch carried\n";
  // Each row is the second model up to its failure. With the two fixed lines behind it, CHANGE
  // gives 4: the good answer `1 1 0 7 1 0`, END, WRITE and the touch. Notes and blank lines aren't
  // counted. READ TIMESERIES-TABLE and SET COPY are left out as well, since they begin no model.
  const struct {
    std::string lines, left;  // of the second model; the first line that is left out, and how many
  } cases[] = {
      {readIt + "FOO\n", "2 LINES, FROM ?WRITE"},
      {"RAED KIF ' ' R2 ALL\n", "2 LINES, FROM ?WRITE"},
      {readIt + "MERGE KIF ' ' R3 NONSENSE\n% note\n\n", "2 LINES, FROM ?WRITE"},
      {readIt + "MERGE KIF ' ' R3\n", "2 LINES, FROM ?WRITE"},  // an answer is missing
      {readIt + "MERGE KIF $HOME/ R3 ALL\n", "2 LINES, FROM ?WRITE"},
      {readIt + "CHANGE RESULTCASE-NUMBER ALL\n1 1 0 X\n1 1 0 7 1 0\nEND\n",
       "4 LINES, FROM ?1 1 0 7 1 0?"},
      {readIt + "CREATE RESULT-COMBINATION 1 1 REAL 1 1 ALL 2 0 END END\n", "2 LINES, FROM ?WRITE"},
      {readIt + "CREATE RESULT-COMBINATION 10 1 REAL 7 1 ALL 2 0 END END\n",
       "2 LINES, FROM ?WRITE"},
      {readIt + "SET COPY RESULTCASES 1 1 0 2 1 0 END END\n", "2 LINES, FROM ?WRITE"},
      {readIt + "CONVERT SACS-TO-FEM NONE METER KILONEWTON ' ' 2\n", "2 LINES, FROM ?WRITE"},
      {readIt + "HELP FOO\n", "2 LINES, FROM ?WRITE"},
      {readIt + "' ' R3 ALL\n", "2 LINES, FROM ?WRITE"},
      {readIt + "PRINT SUPERELEMENTS READ KIF ' ' R3 ALL\n", "2 LINES, FROM ?WRITE"},
      {"READ KIF ' ' NONE ALL\n", "2 LINES, FROM ?WRITE"},
      {"READ KIF ' ' R2 END\n", "2 LINES, FROM ?WRITE"},
      {"READ KIF ' ' NONE\nALL\nREAD TIMESERIES-TABLE ' ' NONE .TXT A '' ' ' ' '\n",
       "4 LINES, FROM ?ALL?"},
      {"READ KIF ' ' NONE ALL\nSET\nCOPY TOLERANCE 1 1 END\n", "4 LINES, FROM ?SET?"},
      {"OPEN KIN ' ' NONE OLD R\n", "2 LINES, FROM ?WRITE"},
      {"SET PERMANENT none/ X END\n", "2 LINES, FROM ?WRITE"},
  };
  for (const auto& [lines, left] : cases) {
    // The same must hold for a command file and for a pipe.
    for (const bool isPiped : {false, true}) {
      // The files of the round before would make the checks on existence worthless.
      for (const char* name : {"ONE.KIF", "TWO.KIF", "THREE.KIF"}) std::filesystem::remove(name);
      // The third model begins with the short form `re kif` in small letters, with its answers on
      // the next line. It must be known as a READ all the same, or the third model would be left
      // out together with the second.
      const std::string commands = "READ KIF ' ' R1 ALL\nWRITE KIF ' ' ONE ALL\n" + lines + write +
                                   carryOff + "re kif\n' ' R3 ALL\nWRITE KIF ' ' THREE ALL\n";
      const Outcome outcome = isPiped ? pipe(commands) : run(commands);
      EXPECT_EQ(outcome.status, 1) << lines;
      EXPECT_TRUE(has(outcome.errors, "LEFT OUT UP TO THE NEXT READ OR OPEN: " + left))
          << lines << outcome.errors;
      EXPECT_TRUE(std::filesystem::exists("ONE.KIF"));
      EXPECT_FALSE(std::filesystem::exists("TWO.KIF")) << lines;
      EXPECT_FALSE(std::filesystem::exists("carried")) << lines;
      ASSERT_TRUE(std::filesystem::exists("THREE.KIF")) << lines << outcome.errors;
      // The second node at 3 shows that the third output has R3 and not something left from the
      // models before.
      EXPECT_TRUE(has(read("THREE.KIF"), card("GCOORD", {2, 3, 0, 0}))) << lines;
    }
  }
}

// The counterpart of the test above: these failures leave the model that was read as it is, so the
// rest of the commands still makes sense. The status is 1 nevertheless.
TEST_F(Scripts, BehindOtherCommandsThatFailTheNextOneRuns) {
  // A table of two columns, which the READ TIMESERIES-TABLE behind each failure turns into a
  // series.
  write("S.TXT", "       0.0       1.0\n       0.5       2.0\n");
  for (const std::string failed :
       {"WRITE KIF none/ X ALL\n", "MERGE KIF ' ' NONE ALL\n",
        "SET COPY SOURCE-FILE ' ' NONE END\n",
        "CREATE SERIES 1 NEW-FILE KIF ' ' S TIME-STEPS END\n",
        "READ TIMESERIES-TABLE ' ' NONE .TXT A '' ' ' ' '\n", "! false\n",
        "CHANGE RESULTCASE-NUMBER ALL 9 1 0 7 1 0 END\n",
        "CHANGE RESULTCASE-NAME ALL 9 1 0 1 1 0 SUPPER X END\n", "MERGE KIF ' ' R1 ALL 5\n"}) {
    for (const bool isPiped : {false, true}) {
      std::filesystem::remove("OUT.KIF");
      // RDSERIES in the output proves both that the command right behind the failure ran and that
      // the WRITE after it did. The READ of a table that is not there is among the failures:
      // unlike READ KIF it takes nothing with it.
      const std::string commands = "READ KIF ' ' R1 ALL\n" + failed +
                                   "READ TIMESERIES-TABLE ' ' S .TXT A '' ' ' ' '\n"
                                   "WRITE KIF ' ' OUT ALL\n";
      EXPECT_EQ((isPiped ? pipe(commands) : run(commands)).status, 1) << failed;
      ASSERT_TRUE(std::filesystem::exists("OUT.KIF")) << failed;
      EXPECT_TRUE(has(read("OUT.KIF"), "RDSERIES")) << failed;
    }
  }
}

// The line that is taken for a missing answer begins another model, or ends the file.
TEST_F(Scripts, AMissingAnswerCostsNoOtherModel) {
  const std::string next = "READ KIF ' ' R2 ALL\nWRITE KIF ' ' OUT ALL\n";
  for (const std::string begun :
       {"WRITE KIF ' ' X\n", "WRITE KIF ' '\n", "WRITE KIF\n", "SET PERMANENT\n", "MERGE KIF ' '\n",
        "READ KIF ' '\n", "CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1 0 END\n",
        "SET COPY TOLERANCE 1 1\n", "CHANGE RESULTCASE-NAME ALL 1 1 0\n", "OPEN KIN ' ' TABLE\n"}) {
    std::filesystem::remove("OUT.KIF");
    EXPECT_EQ(run("READ KIF ' ' R1 ALL\n" + begun + "! touch carried\n" + next).status, 1) << begun;
    ASSERT_TRUE(std::filesystem::exists("OUT.KIF")) << begun << read("errors");
    EXPECT_TRUE(has(read("OUT.KIF"), card("GCOORD", {2, 2, 0, 0}))) << begun;
  }
  // This name would come from taking the line `READ KIF ...` for the file name that was missing.
  EXPECT_FALSE(std::filesystem::exists("READKIF.KIF"));
  // Here the answer ALL is missing in front of EXIT. If EXIT were taken for the answer, the run
  // would go on into the commands behind it and write Y.KIF.
  run("READ KIF ' ' R1 ALL\nWRITE KIF ' ' X\nEXIT\nREAD KIF ' ' R3 ALL\nWRITE KIF ' ' Y ALL\n");
  EXPECT_FALSE(std::filesystem::exists("Y.KIF")) << "notes behind EXIT";
}

// The next READ would replace the model of the data base, and may have been meant for another one.
TEST_F(Scripts, BehindAnOpenThatIsMissingNoDataBaseIsReadInto) {
  const std::string begin = "OPEN KIN ' ' A NEW\nREAD KIF ' ' R1 ALL\n",
                    next = "READ KIF ' ' R2 ALL\nWRITE KIF ' ' OUT ALL\n";
  run(begin);
  const std::string before = contents("A");
  for (const std::string open :
       {"OPNE KIN ' ' B NEW\n", "OPEN KIN ' ' NONE OLD W\n", "OPEN KIN ' ' B NOO\n",
        "SET PERM none/ B END\n", "SET PREMANENT ' ' B END\n", "SET\n", "READ KIN ' ' NONE\n",
        "WRITE KIF ' ' X 9\nOPNE KIN ' ' B NEW\n", "PRINT SUPERELEMENTS OPEN KIN ' ' B NEW\n"}) {
    // Without this, old.jnl below would hold the runs of the earlier rows too, and running it
    // again would test more than this one row.
    for (const char* name : {"OUT.KIF", "QUANDEL.JNL"}) std::filesystem::remove(name);
    EXPECT_EQ(run(begin + open + next).status, 1) << open;
    EXPECT_TRUE(has(read("OUT.KIF"), card("GCOORD", {2, 2, 0, 0}))) << open;
    EXPECT_EQ(contents("A"), before) << open;
    std::filesystem::rename("QUANDEL.JNL", "old.jnl");
    // The journal of the run has to keep R2 out of A as well, not only the run itself.
    run(read("old.jnl"));
    EXPECT_EQ(contents("A"), before) << read("old.jnl");
  }
  // A READ that fails says nothing about another data base. So the next READ goes into A and
  // changes it, unlike in the cases above.
  run(begin + "READ KIF ' ' NONE ALL\n" + next);
  EXPECT_NE(contents("A"), before) << "it was meant for this one";
  // SET alone on a line is no failed OPEN if the next line completes it with
  // PERMANENT-WORKING-FILE. The data base is then made, the READ goes into it, and nothing is left
  // out although FOO was refused before.
  run(begin + "FOO\nSET\nPERMANENT-WORKING-FILE ' ' made\nEND\n" + next);
  EXPECT_FALSE(has(read("errors"), "LEFT OUT")) << read("errors");
  EXPECT_TRUE(has(contents("MADE"), card("GCOORD", {2, 2, 0, 0}))) << "as journals have it";
}

// The failure goes along from file to file. FOO in a.jnl stops A.KIF, then the WRITE of the
// master, then the first two lines of b.jnl; the READ in b.jnl ends this, and so B.KIF and, back
// in the master, C.KIF are written.
TEST_F(Scripts, InAFileThatIsBegunNothingIsDoneUntilAModelHasCome) {
  write("a.jnl", "READ KIF ' ' R1 ALL\nFOO\nWRITE KIF ' ' A ALL\n");
  write("b.jnl",
        "! touch carried\nWRITE KIF ' ' X ALL\nREAD KIF ' ' R2 ALL\nWRITE KIF ' ' B ALL\n");
  const std::string begin = "SET COMMAND ' ' ", all = " END\n# ALL\n";
  // Gives the names that exist, in the order asked for, each with a blank behind it. It removes
  // them as it looks, so that the next round starts without them.
  const auto exist = [](std::initializer_list<const char*> names) {
    std::string found;
    for (const char* name : names)
      if (std::filesystem::remove(name)) found += std::string(name) + " ";
    return found;
  };
  const std::string commands =
      begin + "a" + all + "WRITE KIF ' ' X ALL\n" + begin + "b" + all + "WRITE KIF ' ' C ALL\n";
  for (const bool isPiped : {false, true}) {
    EXPECT_EQ((isPiped ? pipe(commands) : run(commands)).status, 1);
    EXPECT_EQ(exist({"A.KIF", "X.KIF", "carried", "B.KIF", "C.KIF"}), "B.KIF C.KIF ");
  }
  // Commands that are left out are among those that were asked for.
  write("c.jnl", "READ KIF ' ' NONE ALL\nMERGE KIF\n' ' R3 ALL\nWRITE KIF ' ' X ALL\n" +
                     read("b.jnl").substr(read("b.jnl").find("READ")));
  run(begin + "c END\n# 3\nREAD KIF ' ' R1 ALL\nWRITE KIF ' ' A ALL\n# 2\n");
  EXPECT_EQ(exist({"X.KIF", "A.KIF", "B.KIF"}), "A.KIF B.KIF ");
}

// Journals of typed commands have such lines.
TEST_F(Scripts, ACommaInFrontOfALineEndsTheAnswerBeforeIt) {
  run("READ KIF ' ' R1 ALL\nCHANGE RESULTCASE-NAME ALL 9,1,0\n,1,1,0,SUPPER,X,END\n"
      "WRITE KIF ' ' OUT ALL\n");
  EXPECT_TRUE(has(read("OUT.KIF"), "SUPPER")) << read("errors");
}

// They are as an earlier run has left them.
TEST_F(Scripts, PartsThatTheRunHasNotReadAreNamedOnce) {
  // The IDENT card is cut off because each part gets one of its own, with its type.
  const std::string whole = model(1), body = whole.substr(whole.find("GNODE"));
  for (const std::string analysis : {"", "GALE-"}) {
    write(analysis + "R9.KIF", card("IDENT", {2, 9, 3, 0}) +
                                   card("HIERARCH", {10, 1, 9, 1, 3, 0, 0, 2, 2, 5}) +
                                   card("HIERARCH", {10, 2, 8, 1, 2, 0, 1, 2, 3, 4}) +
                                   card("HIERARCH", {8, 3, 5, 1, 1, 0, 2, 0}) +
                                   card("HIERARCH", {8, 4, 6, 1, 1, 0, 2, 0}) +
                                   card("HIERARCH", {8, 5, 7, 1, 1, 0, 1, 0}) + endCard());
    for (const auto& [name, type] : {std::pair("R5H3.KIF", 5.0), {"R6H4.KIF", 6}, {"R7H5.KIF", 7}})
      write(analysis + name, card("IDENT", {1, type, 3, 0}) + body);
  }
  const std::string make = "OPEN KIN ' ' A NEW\n", open = "OPEN KIN ' ' A OLD WRITE\n",
                    other = "PRINT SUPERELEMENTS ALL\n", told = "THAT THIS RUN HAS NOT READ: ";
  const auto part = [](int key) { return "READ KIF ' ' R9 " + std::to_string(key) + " END\n"; };
  // The order of the rows matters: data base A goes from one to the next, and only the first row
  // makes it anew. `part(3)` in the second row finds the first two parts from the row before, so
  // both are named. The full stop ends the list, so a longer one would not match.
  const struct {
    std::string commands, unread;  // empty: nothing is told
  } runs[] = {
      {make + part(1) + part(2) + other, ""},  // the third one is not there
      {open + part(3), "R5H3 R6H4."},
      {open + "READ KIF ' ' R9 ALL\n" + part(2), ""},
      {open + part(1) + other + part(2) + part(3), "R6H4 R7H5."},
      {open + part(1) + part(3) + "OPEN KIN ' ' B NEW\n" + open + part(1), "R6H4."},
      {open + part(1) + part(2) + part(3), ""},
      {open + part(1) + "READ KIF ' ' R1 ALL\n", ""},       // another model
      {"READ KIF GALE- R9 ALL\n" + part(3), "R5H3 R6H4."},  // they are those of the gale
  };
  for (const auto& [commands, unread] : runs) {
    SCOPED_TRACE(commands);
    const Outcome outcome = run(commands);
    EXPECT_EQ(outcome.status, 0) << outcome.errors;
    // With an empty `unread` this looks for the sentence alone, which must then be missing
    // altogether. The status stays 0, as it is only a notice.
    EXPECT_EQ(has(outcome.errors, told + unread), !unread.empty()) << outcome.errors;
  }
}

// Those that are read one after the other come as one model: the backup has that of the night
// before.
TEST_F(Scripts, WhatWasThereBeforeTheFirstPartIsKept) {
  // Writes the hierarchy and its two parts anew, with the night in the text of a load. The models
  // are otherwise the same on both nights, so this text is what tells them apart.
  const auto makeFiles = [](int night) {
    std::string whole = model(1);
    write("R9.KIF", card("IDENT", {2, 9, 2, 0}) +
                        card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                        card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                        card("HIERARCH", {8, 3, 6, 1, 1, 0, 1, 0}) + endCard());
    for (const auto& [name, type] : {std::pair("R5H2.KIF", 5.0), {"R6H3.KIF", 6}})
      write(name, card("IDENT", {1, type, 2, 0}) + card("TDLOAD", {4, 1, 100 + 6.0, 0}) +
                      "        NIGHT" + std::to_string(night) + "\n" +
                      whole.substr(whole.find("GNODE")));
  };
  const std::string parts = "READ KIF ' ' R9 1 END\nREAD KIF ' ' R9 2 END\n";
  for (const std::string status : {"NEW", "OLD WRITE"}) {
    makeFiles(1);
    EXPECT_EQ(run("OPEN KIN ' ' A NEW\n" + parts).status, 0) << read("errors");
    makeFiles(2);
    EXPECT_EQ(run("OPEN KIN ' ' A " + status + "\n" + parts).status, 0) << read("errors");
    // The backup gets a name under which it can be opened like any data base. This also takes it
    // out of the way of the second round.
    std::filesystem::rename("A.KIN.bak", "B.KIN");
    EXPECT_EQ(run("OPEN KIN ' ' B OLD READ\nWRITE KIF OUT- R9 ALL\n").status, 0) << read("errors");
    for (const std::string name : {"OUT-R5H2.KIF", "OUT-R6H3.KIF"})
      EXPECT_TRUE(has(read(name), "NIGHT1")) << status << ' ' << name;
    EXPECT_FALSE(std::filesystem::exists("A.KIN.bak2"));
  }
}

// `1,5` gives two answers, 1 and 5, and would be taken for the factor 1 with the phase 5. That is
// reported, while a factor and a phase with a blank between them pass without a word, also with a
// negative phase.
TEST_F(Scripts, ADecimalCommaIsNoPhase) {
  const auto combine = [](const std::string& factor) {
    return run("READ KIF ' ' R1 ALL\nCREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL " + factor +
               " END END\n");
  };
  EXPECT_TRUE(has(combine("1,5").errors, "A COMMA ENDS AN ANSWER")) << read("errors");
  EXPECT_EQ(combine("1.5 180").errors, "");
  EXPECT_EQ(combine("1.5 -180").errors, "");
}

// An empty pair of double quotes is not the empty answer that `' '` is. Taken as it stands, it
// would become part of the name.
TEST_F(Scripts, DoubleQuotesAreNoPartOfAFileName) {
  const Outcome quoted = run("READ KIF ' ' R1 ALL\nWRITE KIF \"\" OUT ALL\n");
  EXPECT_TRUE(has(quoted.errors, "USE SINGLE ONES")) << quoted.errors;
  EXPECT_FALSE(std::filesystem::exists("\"\"OUT.KIF"));
}

// Each step has a run of its own, as the page on daily use advises.
TEST_F(Scripts, ADataBaseThatSeveralRunsMakeEachNightHasOneBackup) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string open = "OPEN KIN ' ' TABLE OLD WRITE\n";
  const auto night = [&](const std::string& date) {
    std::filesystem::create_directory(date);
    // This R3 lies in the folder of the date and has the nodes of R1, unlike the R3.KIF of the
    // test folder, so that it fits the model it is merged into.
    write(date + "/R3.KIF", model(1));
    std::string errors = run("OPEN KIN ' ' TABLE NEW\nREAD KIF ' ' R1 ALL\n").errors;
    errors += run(open + "MERGE KIF " + date + "/ R3 ALL\n").errors;
    return errors + run(open + "CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1 0 END END\n").errors;
  };
  for (const char* date : {"2027-01-01", "2027-01-02", "2027-01-03", "2027-01-04"})
    EXPECT_EQ(night(date), "");
  EXPECT_FALSE(std::filesystem::exists("TABLE.KIN.bak2"));
}

// Its file has free areas, and is larger or smaller by what was read into it before.
TEST_F(Scripts, ADataBaseIsAsLargeAsWhatItHolds) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  // Reads a model of 1000 nodes with a displacement at each node for each case into an existing
  // data base. With 20 cases that is 20000 records, so one case fewer makes a clear difference.
  const auto night = [&](int cases, const std::string& dataBase = "BIG") {
    constexpr int nodes = 1000;
    std::string text = card("IDENT", {1, 1, 3, 0});
    for (int n = 1; n <= nodes; ++n) text += card("GNODE", {1.0 * n, 1.0 * n, 6, 123456});
    for (int one = 1; one <= cases; ++one)
      text += card("RDRESREF", {10, 1.0 * one, 1.0 * one, 1, 1, 0, 0, 0, 0, 0});
    text += card("RDNODRES", {9, 1, 6, 1, 2, 3, 4, 5, 6});
    for (int one = 1; one <= cases; ++one)
      for (int n = 1; n <= nodes; ++n)
        text += card("RVNODDIS", {11, 1.0 * one, 1.0 * n, 1, 0, 1, 2, 3, 4, 5, 6});
    write("BIG.KIF", text + endCard());
    return run("OPEN KIN ' ' " + dataBase + " OLD WRITE\nREAD KIF ' ' BIG ALL\n").errors;
  };
  run("OPEN KIN ' ' BIG NEW\n");
  for (int i = 0; i < 12; ++i) EXPECT_EQ(night(20), "");
  EXPECT_FALSE(std::filesystem::exists("BIG.KIN.bak2"));
  // These three nights lack a case. What the runs say about it isn't looked at here, only what
  // becomes of the backup.
  for (int i = 0; i < 3; ++i) night(19);
  std::filesystem::rename("BIG.KIN.bak", "GOOD.KIN");
  run("OPEN KIN ' ' GOOD OLD READ\nWRITE KIF ' ' OUT ALL\n");
  // The four numbers make the first line of the RDRESREF record of case 20, which is enough to
  // find it.
  EXPECT_TRUE(has(read("OUT.KIF"), card("RDRESREF", {10, 20, 20, 1}))) << "all 20 cases";

  // A data base can go on in a second file, its extension. That one needs a backup too, or the
  // first file could not be restored with its contents.
  run("OPEN KIN ' ' LONG NEW\nSET EXTENSION-WORKING-FILE ' ' LONG 1000000 END\n");
  for (int i = 0; i < 4; ++i) EXPECT_EQ(night(20, "LONG"), "");
  EXPECT_TRUE(std::filesystem::exists("LONG.KIN2.bak"));
}

// The run reads R1 without an OPEN and then opens OTHER, which holds R2. The WRITE must take its
// data from OTHER, and as OUT.KIF came from another analysis in the run before, its replacement is
// reported.
TEST_F(Scripts, AnOutputComesFromTheDataBaseThatWasOpenedLast) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string readFirst = "READ KIF ' ' R1 ALL\n", output = "WRITE KIF ' ' OUT ALL\n";
  run("OPEN KIN ' ' OTHER NEW\nREAD KIF ' ' R2 ALL\n");
  EXPECT_EQ(run(readFirst + output).errors, "");
  const Outcome other = run(readFirst + "OPEN KIN ' ' OTHER OLD R\n" + output);
  EXPECT_TRUE(has(other.errors, "OUT.KIF IS REPLACED")) << "by one of another analysis";
}

// Each day's commands, and then all of them from the journal in an empty folder.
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
      "set copy source ' ' none perm ' ' made end\nread kif ' ' r1 all\n",
      "read kif ' ' r3 all\n",
  };
  for (const std::string& day : days) pipe(day);
  // These looks must come before the files are removed and before the journal is run again, as
  // they are what the second state is measured against.
  const std::string table = contents("TABLE"), last = contents("LAST"), made = contents("MADE"),
                    two = read("TWO.KIF");
  ASSERT_TRUE(has(table, "        Dinner") && has(table, "        EARLY")) << table;

  for (const char* name : {"TABLE.KIN", "LAST.KIN", "MADE.KIN", "TWO.KIF"})
    std::filesystem::remove(name);
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  const Outcome again = shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl");
  EXPECT_EQ(contents("TABLE"), table) << again.errors << read("old.jnl");
  EXPECT_EQ(contents("LAST"), last) << again.errors << read("old.jnl");
  EXPECT_EQ(contents("MADE"), made) << again.errors << read("old.jnl");
  EXPECT_EQ(withoutDates(read("TWO.KIF")), withoutDates(two)) << again.errors;
  // Three of the days have no OPEN of their own and follow a day that left a data base open: the
  // second, the fourth and the sixth. In one long run their READ would go into that data base, so
  // the journal opens a scratch file in front of them. Replacing each such line by `#` shortens
  // the text by its length less one, which gives the count of three.
  const std::string scratch = " OPEN KIN-DIRECT-ACCESS ' ' S SCRATCH\n";
  EXPECT_EQ(std::regex_replace(journal("old.jnl"), std::regex(scratch), "#").length(),
            journal("old.jnl").length() - 3 * (scratch.length() - 1))
      << "only where a file was left open";
}

// A case that was given whole counts before '..'; a refused answer never does, today or when the
// journal is run again.
TEST_F(Scripts, AJournalHasWhatCountedAndNothingThatWasRefused) {
  std::string cases =
      card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) + card("GCOORD", {1, 0, 0, 0});
  // The second value counts the cases from 1 to 4 and stays; the fourth is the number that CHANGE
  // gives anew.
  for (double n = 1; n <= 4; ++n) cases += card("RDRESREF", {7, n, 1, n, 1, 0, 0});
  write("C.KIF", cases + endCard());
  const std::string open = "open kin ' ' t old write\n", number = "change resultcase-number all ",
                    begin = "open kin ' ' t new\nread kif ' ' c all\n";
  // The source for the histories that copy from S. Its journal is removed before the first of them
  // starts.
  run("OPEN KIN ' ' S NEW\nREAD KIF ' ' C ALL\n");
  // `numbers` has the expected number of each case in order. In the last history the four cases of
  // T stay and two copies follow, numbered 9 and 8.
  const struct {
    std::vector<std::string> days;
    std::vector<double> numbers;
  } histories[] = {
      {{begin + number + "1 1 0 41 1 0 2 1 0 101 1 0 3 1 0 102 1 0 ..\n"}, {41, 101, 102, 4}},
      {{begin + number + "\n1 1 0 41 1 0\n2 1 0 101 1 0\n..\n"}, {41, 101, 3, 4}},
      {{begin + number + "1 1 0 41 1 0 2 1 0 101 ..\n"}, {41, 2, 3, 4}},
      {{begin + "set command-input-file ..\n" + number + "1 1 0 41 1 0 end\n"}, {41, 2, 3, 4}},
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
    // A refused answer that got into the journal would be refused once more here and show up in
    // the errors.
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
  // Only the time of the file changes, not its contents. A load file that is newer than the model
  // counts as made for it.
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

// The journal that is written here has no CLOSED and stops in the middle of a SET. Without a `..`
// in front of what the next run adds, its OPEN would be taken for a further answer to that SET.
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
  // The second of these runs finds a journal that was closed properly, and so it has nothing to
  // break off.
  for (int day = 1; day <= 2; ++day) run("READ KIF ' ' R2 ALL\n", "/NAME=other");
  EXPECT_FALSE(has(journal("OTHER.JNL"), "..")) << "only behind a run that was killed";
}

// A new run has to know two things about the journal it adds to: whether a data base is still open
// in it, which calls for a scratch file, and whether its last run was cut off, which calls for
// `..`. Here the OPEN lies behind 20000 remarks and one line of 200000 characters.
TEST_F(Scripts, WhatAnEarlierRunLeftIsFoundFarAheadInALongJournal) {
  const std::string begin = "%%\n%% OPENED DATE: 01-JAN-2027  08:00:00\n%%\n",
                    end = "%%\n%% CLOSED DATE: 01-JAN-2027  08:00:00\n%%\n",
                    open = " OPEN KIN-DIRECT-ACCESS ' ' TABLE NEW\n";
  std::string others = " % " + std::string(200000, 'x') + "\n";
  for (int i = 0; i < 20000; ++i) others += " % " + std::to_string(i) + "\n";
  // Puts the given journal in place, makes one run and returns only what stands from the last
  // remark on, which is the end of the old text and all that is new.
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
  // No data base was opened and the last run was closed, so neither line is needed.
  const std::string without = added(begin + end + begin + others + end);
  EXPECT_FALSE(has(without, scratch) || has(without, "..")) << without;
}

// The third run has no OPEN, and its journal is a new one. But in the joined file TABLE is still
// open from the first, so the new journal must itself lead away from it, or R2 would replace R1
// there.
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

// The line of the journal is full in front of the name.
TEST_F(Scripts, AFileMayBeCalledLikeACommand) {
  // Gives 229 times `./`, which changes nothing about the folder but fills 458 characters. The
  // name READ then has to go onto a line of its own in the journal, with a comma in front that
  // marks it as an answer and not as a command.
  std::string prefix;
  while (prefix.size() < 458) prefix += "./";
  run("READ KIF ' ' R1 ALL\nWRITE KIF " + prefix + " READ ALL\nWRITE KIF ' '\n'OPEN' ALL\n");
  EXPECT_TRUE(has(journal(), "\n ,")) << journal();
  // Removing them also makes room for the second check: only the run of the journal can bring them
  // back.
  EXPECT_TRUE(std::filesystem::remove("READ.KIF") && std::filesystem::remove("OPEN.KIF"));
  std::filesystem::rename("QUANDEL.JNL", "old.jnl");
  EXPECT_EQ(shell("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH old.jnl").errors, "");
  EXPECT_TRUE(std::filesystem::exists("READ.KIF") && std::filesystem::exists("OPEN.KIF"));
}

// With R1.KIF gone, the first READ of the journal is refused before its last answer. The ALL that
// belongs to it must go with it and not be reported as a command of its own.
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
  // The same numbers in the form that a journal gives them: 0.1E-29 is 1e-30 and 0.1E-04 is 1e-05.
  EXPECT_TRUE(has(journal(), " COPY TOLERANCE 0.1E-29 0.1E-04\n")) << journal();
}

// The first run turns with REFERENCE GLOBAL-TOPLEVEL, the second without it. In one run of the
// journal the reference must not stay in force for the second TRANSFORM, or B would come out like
// A.
TEST_F(Scripts, TheReferenceOfOneTransformIsNotThatOfTheNextRun) {
  // The RSUPTRAN matrix has a quarter turn about z and a shift by 3, 4 and 5. Because of the turn,
  // the stresses differ between the two references; with the unit matrix the test could not tell
  // them apart.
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

// Each run begins a new journal and moves the former one behind what the backup already has. After
// three runs the backup holds the first two in their order, so joining it with the current journal
// gives the whole history.
TEST_F(Scripts, ANewJournalKeepsTheHistoryOfAllYears) {
  for (const std::string year : {"ONE", "TWO", "THREE"}) run("% " + year + "\n", "/STATUS=NEW");
  EXPECT_EQ(journal(), " % THREE\n");
  EXPECT_EQ(journal("QUANDEL.JNL.bak"), " % ONE\n % TWO\n");
}

}  // namespace
}  // namespace quandel
