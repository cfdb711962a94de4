/*
 * Tests the journal mostly by replay: runProgram takes typed answers while a journal is open, and
 * a second run then reads that journal as its command file and must give the same answers.
 * startJournal opens unit 28 and switches recording on; endJournal writes the last command before
 * it closes the unit. The remaining tests compare the lines of the file with fixed text, and watch
 * when they arrive there.
 */
#include "cmdinput/journal_echo.h"

#include <gtest/gtest.h>

#include <random>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/run_outcome.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;
constexpr int journalUnit = 28;
constexpr int commandUnit = 29;

std::string startJournal(const std::string& name) {
  const std::string file = testFile(name);
  // The unit is opened as a new file, so one left by an earlier run has to go first.
  std::remove(file.c_str());
  EXPECT_EQ(openUnit(journalUnit, file, OpenMode::New, RecordForm::Formatted), 0);
  SETJNL(journalUnit);
  JNLON();
  return file;
}

void endJournal() {
  // The order counts: WRTLOG moves the last command to the waiting lines, endJournalledCommand
  // writes them, and NOJNLF would throw away what still waits.
  WRTLOG();
  endJournalledCommand(CommandEnd::Done);
  NOJNLF();
  EXPECT_EQ(closeUnit(journalUnit), 0);
}

// A small program: its commands ask for values of every kind, and every answer is noted. What it
// offers comes from `defaults`, so that a replay shows whether the journal holds the values.
Lines runProgram(const Lines& defaults) {
  Lines answers;
  // Counts on through the whole run, also where an answer was typed, so the defaults take turns;
  // with ten of them the eleventh question offers the first again.
  std::size_t asked = 0;
  const Words commands = {"TEXTS", "VALUES", "EXIT"};
  for (;;) {
    int command = 0;
    NXTCOM(command, "#", commands);
    if (TRMNAT()) continue;
    if (command == -1 || command == 3) return answers;
    // Noted before its answers, so a command that is ended at its first question still shows in
    // the comparison.
    answers.push_back(commands[command - 1]);
    if (command == 1) {
      for (int i = 0; i < 3; ++i) {
        std::string text;
        NXTTXT(text, defaults[asked++ % defaults.size()], "TEXT");
        if (TRMNAT()) break;
        answers.push_back("<" + text + ">");
        // A text with "%" puts a message among the answers of one command, and the journal has to
        // keep those answers together.
        if (text.find('%') != std::string::npos) LOGCOM(2, "a message within the command");
      }
    } else {
      int integer = 0, choice = 0;
      float real = 0;
      NXTINT(integer, 11, "INTEGER");
      if (TRMNAT()) continue;
      NXTREA(real, 0.123456789F, "REAL");
      if (TRMNAT()) continue;
      NXTALT(choice, 2, "CHOICE", {"ONE", "TWO, OR MORE", "THREE"});
      if (TRMNAT()) continue;
      // std::to_string gives six decimals, so 0.123456789F would read as 0.123457 and hide lost
      // digits. Times 1e9 they stand before the point.
      answers.push_back(std::to_string(integer) + " " + std::to_string(real * 1e9) + " " +
                        std::to_string(choice));
    }
  }
}

// Taken defaults stand behind ", ", the same answers typed behind ",".
Lines withoutBlanks(const std::string& file) {
  Lines lines = readTextFile(file);
  for (std::string& line : lines) std::erase(line, ' ');
  return lines;
}

TEST(Journal, repeatsARunWithAwkwardAnswers) {
  // Longer than the 512 characters of a record, so one item alone has to make its record longer.
  const std::string longText(700, 'L');
  TypedInput input({
      "t plain 'two words' 'it''s'",
      "t '' ' ' ';'",
      "",
      "t ,,",  // defaults
      "texts",
      "",
      "'' 'first on a line'",
      "'%' %x !y",  // behind the message a line begins with them
      "t '%' !y z",
      "t '$1' b$c '..'",
      "t '%' 'x' a$b",
      "t 'a, b' '?' 'c,d'",
      "t " + longText + " '" + longText + " ' x",
      "t a",
      "..",
      "t ;",
      "v 5 16777215 one",
      "v 2.5 7 8",
      "6, 1e-7",
      "o",
      "v ,, th",
      "v x",
      "y",
      "z",  // no try left: the command ends
      "illegal",
      "v;",
      "exit",
  });
  const Lines defaults = {"A,B", "WHAT?",      "O'BRIEN JR", "5'",  "$X",
                          "..",  "  INDENTED", "%Y",         "'Q'", "' '"};
  const std::string journal = startJournal("first");
  const Lines answers = runProgram(defaults);
  endJournal();
  // Two runs that both stopped early would also be equal; this makes sure that the first one got
  // through its input.
  EXPECT_GT(answers.size(), 40U);

  // A second run takes the journal as its command file, and offers other defaults.
  TypedInput again({"EXIT"});
  RUNOUTCOME = {};
  // The replay keeps a journal of its own on unit 28, which endJournal has closed. Reading and
  // repeating a journal must give the same journal again, apart from blanks.
  const std::string copy = startJournal("second");
  ASSERT_EQ(openUnit(commandUnit, journal, OpenMode::ReadOnly, RecordForm::Formatted), 0);
  SETCIF(commandUnit, 99999);
  EXPECT_EQ(runProgram({"OTHER"}), answers);
  endJournal();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << again.output.text();
  EXPECT_EQ(withoutBlanks(copy), withoutBlanks(journal));
  (void)closeUnit(commandUnit);
}

TEST(Journal, repeatsWhateverIsTyped) {
  // The fixed seed gives the same lines in each run of the test, so a failure can be repeated.
  std::mt19937 random(4711);
  const auto oneOf = [&](const Lines& texts) { return texts[random() % texts.size()]; };
  const Lines pieces = {"A",  "7", "2.5", "TH", "'",  "''", "'", ",", ";", " ",
                        "  ", "?", "$",   ".",  "..", "%",  "!", "-", "\t"};
  const Lines defaults = {"A,B", "WHAT?", "O'BRIEN JR", "5'", "$X",  "..",
                          "%Y",  "'Q'",   "''",         "'",  "' '", ";"};
  for (int run = 0; run < 300; ++run) {
    Lines typed;
    for (int i = 0; i < 12; ++i) {
      std::string line = oneOf({"t ", "v ", ", "});  // never "!" first: it would run a program
      // Adds up to eight pieces, often with unpaired quotes or commas in a row.
      for (auto length = random() % 9; length > 0; --length) line += oneOf(pieces);
      typed.push_back(line);
    }
    // Ends a command that still waits for answers, so that "exit" is read as a command and not as
    // a text.
    typed.push_back("..");
    typed.push_back("exit");
    TypedInput input(typed);
    const std::string journal = startJournal("first");
    const Lines answers = runProgram(defaults);
    endJournal();

    TypedInput again({"EXIT"});
    RUNOUTCOME = {};
    ASSERT_EQ(openUnit(commandUnit, journal, OpenMode::ReadOnly, RecordForm::Formatted), 0);
    SETCIF(commandUnit, 99999);
    ASSERT_EQ(runProgram({"OTHER"}), answers) << ::testing::PrintToString(typed) << "\n"
                                              << ::testing::PrintToString(readTextFile(journal));
    ASSERT_EQ(RUNOUTCOME.exitStatus, 0);
    (void)closeUnit(commandUnit);
  }
}

TEST(Journal, holdsFullWordsCommentsAndNothingOfASuspendedTime) {
  TypedInput input({"val 1 2.5 th", "% of the user", "%% nobody's", "t a b c", "exit"});
  const std::string journal = startJournal("journal");
  LOGCOM(1, "kind one");
  LOGCOM(2, "kind two " + std::string(100, 'x'));
  runProgram({"D"});
  // "exit" still waits in the echo line at this point. WRTLOG shows it, but record drops it while
  // the journal is suspended, and LOGCOM drops "unheard" at once.
  JNLOFF();
  LOGCOM(1, "unheard");
  WRTLOG();
  endJournal();
  // "%% kind two " has 12 characters, so 68 of the 100 x fit into the 80 of a comment.
  const Lines expected = {"%  kind one", "%% kind two " + std::string(68, 'x'),
                          " VALUES 1 2.5 THREE", " % OF THE USER", " TEXTS A B C"};
  EXPECT_EQ(readTextFile(journal), expected);
  EXPECT_TRUE(input.output.has("EXIT"));  // shown all the same
}

TEST(Journal, holdsAnswersWithTheirSeparatorsAndWaitingCommentsInOrder) {
  TypedInput input({"v 1 , 2.5,tw", "v 3 4 o", "v,,2.5,o", "t 'two words' x ''", "exit"});
  const std::string journal = startJournal("journal");
  runProgram({"D"});
  // The comments wait because EXIT is still in the echo line, and the file holds just the four
  // commands before it.
  for (const char* comment : {"1", "2", "3", "4", "5", "6"}) LOGCOM(1, comment);
  // "tw" is journalled as its full word, which contains a comma and therefore needs quotes.
  Lines expected = {" VALUES 1,2.5, 'TWO, OR MORE'", " VALUES 3 4.0 ONE", " VALUES, 11,2.5, ONE",
                    " TEXTS 'TWO WORDS' X ''"};
  EXPECT_EQ(readTextFile(journal), expected);
  EXPECT_FALSE(input.output.has("EXIT")) << "the command is repeated behind all its messages";
  // Brings out EXIT first, then the six comments, then its own text without the trailing blank, so
  // the order of events is kept.
  LOGCOM(0, "  AS IT IS ");
  endJournalledCommand(CommandEnd::Done);
  expected.insert(expected.end(),
                  {" EXIT", "%  1", "%  2", "%  3", "%  4", "%  5", "%  6", "  AS IT IS"});
  EXPECT_EQ(readTextFile(journal), expected);
  endJournal();
}

TEST(Journal, hasACommandWhenItIsSettledWhatBecameOfIt) {
  // One command with three endings: kept as it is, closed with "..", or turned into comments. The
  // message "SAVED" is a comment in each case.
  const struct {
    CommandEnd end;
    Lines expected;
  } cases[] = {{CommandEnd::Done, {" VALUES 1 2.0", "  ONE", "%  SAVED"}},
               {CommandEnd::Failed, {" VALUES 1 2.0", "  ONE ..", "%  SAVED"}},
               {CommandEnd::Undone, {"%% VALUES 1 2.0", "%% ONE", "%  SAVED"}}};
  for (const auto& one : cases) {
    TypedInput input({"v 1 2 o"});
    const std::string journal = startJournal("journal");
    int command = 0, integer = 0, choice = 0;
    float real = 0;
    NXTCOM(command, "#", {"VALUES"});
    ASSERT_FALSE(TRMNAT());
    NXTINT(integer, 11, "INTEGER");
    ASSERT_FALSE(TRMNAT());
    NXTREA(real, 1, "REAL");
    ASSERT_FALSE(TRMNAT());
    // Moves "VALUES 1 2.0" to the waiting lines while "ONE" is still to come. No comment lies
    // between the two records, so joinAnswers leaves them on separate lines.
    WRTLOG();  // a long command is shown in parts
    NXTALT(choice, 2, "CHOICE", {"ONE", "TWO"});
    ASSERT_FALSE(TRMNAT());
    LOGCOM(1, "SAVED");
    // Nothing may reach the file before the end of the command is known.
    EXPECT_EQ(readTextFile(journal), Lines());
    endJournalledCommand(one.end);
    EXPECT_EQ(readTextFile(journal), one.expected);
    endJournal();
  }
}

TEST(Journal, isGivenUpAfterAFailedWrite) {
  TypedInput input({"t a b c", "t d e f", "exit"});
  // This Linux device can be opened, but writing to it fails as on a full disk.
  ASSERT_EQ(openUnit(journalUnit, "/dev/full", OpenMode::Old, RecordForm::Formatted), 0);
  SETJNL(journalUnit);
  JNLON();
  runProgram({"D"});
  EXPECT_TRUE(input.output.has("     FAILED TO WRITE ON LOG FILE")) << input.output.text();
  // The failed write has called NOJNLF, and the program itself went on to its exit.
  EXPECT_FALSE(QINSTATE.JNLOPN);
  (void)closeUnit(journalUnit);
}

}  // namespace
}  // namespace quandel
