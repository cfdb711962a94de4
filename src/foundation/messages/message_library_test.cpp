/*
 * Checks the message library from the buffered line to the terminal, the listing and the exit
 * status. Each test starts from a fixture that opens a scratch file as the standard output unit
 * and then starts the library with 3 star columns and highest level 2. A test fills the buffer,
 * writes it with MSGUSE or say, and compares the captured lines, the reports in the scratch file
 * and the global state. The death tests let the program end in a child process and match its exit
 * code and standard error.
 */
#include "foundation/messages/message_library.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/record_files.h"
#include "platform/terminal.h"
#include "testing/captured_output.h"

using namespace quandel;

namespace {

constexpr int reportUnit = 40;  // in place of the standard output unit
constexpr int listingUnit = 41;

// Rewinds first, so that a unit just written or already read is read from its first line. The loop
// ends at the first status other than 0, so an empty unit gives no lines.
std::vector<std::string> linesOf(int unit) {
  std::vector<std::string> lines;
  EXPECT_EQ(rewindUnit(unit), 0);
  for (std::string line; readLine(unit, line) == 0;) lines.push_back(line);
  return lines;
}

// The library as the program starts it, with its reports in a scratch file.
class Messages : public testing::Test {
 protected:
  void SetUp() override {
    // Has to be open before the library runs, because its misuse reports go to STDUNITS.output and
    // reported() reads them back from there.
    ASSERT_EQ(openUnit(reportUnit, "", OpenMode::Scratch, RecordForm::Formatted), 0);
    STDUNITS.output = reportUnit;
    CLRSTP();
    // MELDIN takes both by reference, since it hands mended values back. Unit 0 means that there
    // is no listing, and 3 star columns make a margin of 4 characters.
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }

  // Whether a report on the standard output unit says this.
  static bool reported(std::string_view text) {
    for (const std::string& line : linesOf(reportUnit)) {
      if (line.find(text) != std::string::npos) return true;
    }
    return false;
  }

  CapturedOutput output;
};

using MessagesDeathTest = Messages;

}  // namespace

// A buffer line holds 80 characters, and blanks at its end do not count. A longer text is cut
// after 78 to make room for " &", and the next line begins with "& ", so a middle part carries
// only 76: 81 = 78 + 3 and 200 = 78 + 76 + 46.
TEST_F(Messages, LongTextsGoOnInFurtherLines) {
  const std::string text(200, 'x');
  MSGPUT(text.substr(0, 80) + "   ");
  EXPECT_EQ(MSGCOM.NLINES, 1);
  MSGPUT(text.substr(0, 81));
  EXPECT_EQ(MSGCOM.line(2), text.substr(0, 78) + " &");
  EXPECT_EQ(MSGCOM.line(3), "& xxx");
  MSGPUT(text);
  EXPECT_EQ(MSGCOM.line(4), text.substr(0, 78) + " &");
  EXPECT_EQ(MSGCOM.line(5), "& " + text.substr(0, 76) + " &");
  EXPECT_EQ(MSGCOM.line(6), "& " + text.substr(0, 46));
  EXPECT_EQ(MSGCOM.NLINES, 6);
}

TEST_F(Messages, AFullBufferIsReportedAndBeginsAnew) {
  for (int i = 0; i < 24; ++i) MSGPUT("OLD");
  MSGPUT("NEW");
  EXPECT_EQ(MSGCOM.NLINES, 1);
  EXPECT_EQ(MSGCOM.line(1), "NEW");
  EXPECT_TRUE(reported("CLEARING BUFFER: TOO MANY LINES IN BUFFER:       24"));
}

// Numbers stand at the right of their field and texts at the left; what does not fit becomes
// stars. A real needs a point or an exponent in its field, so 1 in $$$$$ is starred too, and .$$
// leaves out the zero before the point. -1.255F is stored a little closer to zero than written,
// which is why two decimals give -1.25.
TEST_F(Messages, FieldsAreFilledInOrder) {
  const struct {
    const char* line;
    void (*fillFields)();
    const char* expected;
  } cases[] = {
      {"NODE $$$$ OF $$$$$,",
       [] {
         MSGSETINT(-12);
         MSGSETTXT("AB");
       },
       "NODE  -12 OF AB   ,"},
      {"NODE $$$$", [] { MSGSETINT(123456); }, "NODE ****"},
      {"SET $$$$$ END", [] { MSGSETTXT("SEVENS"); }, "SET ***** END"},
      {"X= $$$$.$$ !", [] { MSGSETREA(-1.255F); }, "X=   -1.25 !"},
      {"X= $$$$$$E$$$ !", [] { MSGSETREA(1234.5F); }, "X=  1.234E+03 !"},
      {"X= $$$$$ !", [] { MSGSETREA(1); }, "X= ***** !"},
      {"X= .$$ !", [] { MSGSETREA(0.25F); }, "X= .25 !"},
      {"NODES",
       [] {
         // The line has no field at all: values are then appended, each behind one blank, and the
         // missing field is reported.
         MSGSETINT(5);
         MSGSETREA(1.5F);
         MSGSETTXT("X");
       },
       "NODES 5 1.5 X"},
  };
  for (const auto& [line, fillFields, expected] : cases) {
    MSGCLEAR();
    MSGPUT(line);
    fillFields();
    EXPECT_EQ(MSGCOM.line(1), expected);
  }
  EXPECT_TRUE(reported("$$ FIELD NOT FOUND, J="));
}

// Writing a message must also end the search for its fields. If $$$$$ were still remembered, 17
// would go there instead of behind LOADCASE.
TEST_F(Messages, AFieldLeftFromAnOlderMessageSwallowsNoValue) {
  MSGPUT("FIRST");
  MSGPUT("UNFILLED $$$$$");
  MSGUSE(asText);
  MSGPUT("LOADCASE");
  MSGSETINT(17);
  EXPECT_EQ(MSGCOM.line(1), "LOADCASE 17");
}

TEST_F(Messages, AWholeMessageIsOneStatement) {
  // The name holds both kinds of mark. It has to be copied as it is, and the value after it must
  // go to the mark in the message, not to one in the name.
  const std::string name = "DECK$$ {}";
  // 5000000000 does not fit in 32 bits, so this fails if a value passes through an int on its way.
  say(asText, "NODE $$$$ OF {}, {} TIMES", 12, name, std::size_t{5000000000});
  // AND has no mark, so the values left over are appended to it. The last field of the first line
  // is wider than the name, and its blanks at the line end are dropped.
  say(asText, {"LENGTH $$$.$$ OF $$$$$$$$$$$", "AND"}, 1.5F, name, "MORE", -3, 0.25);
  say(asText, "NOTHING TO FILL: {}");
  // Unlike MSGSETTXT and MSGSETINT, say lets a value that is too wide push the line apart instead
  // of showing stars.
  say(asText, "SET $$$ HAS NODE $$$$ TWICE", "TOWERS", 123456);
  EXPECT_EQ(output.text(),
            "    NODE   12 OF DECK$$ {}, 5000000000 TIMES\n"
            "    LENGTH   1.50 OF DECK$$ {}\n    AND MORE -3 0.25\n"
            "    NOTHING TO FILL: {}\n"
            "    SET TOWERS HAS NODE 123456 TWICE\n");
  EXPECT_FALSE(reported("FIELD NOT FOUND"));
}

TEST_F(Messages, TheSameWarningIsShownTenTimes) {
  MSGCOM.LUNIT = listingUnit;
  ASSERT_EQ(openUnit(listingUnit, "", OpenMode::Scratch, RecordForm::Formatted), 0);
  // Echoes levels from 1 upwards to the journal, which gives the JFLAG of 2 checked further down.
  MSGJNLSET(1, 1);
  const std::vector<std::string> names = {"LEG", "DECK", "BRACE"};
  // 40 rounds show 10 messages of a kind and withhold 30. Number and name change in every round,
  // so the repetition has to be recognised without the values, whether they were filled in by say
  // or already stood in the text given to MSGPUT.
  for (int node = 1; node <= 40; ++node) {
    say(asHarmless, {"NODE {} OF {}", "IS INACTIVE."}, node, names[node % 3]);
    // Plain text is not counted as repetition, so all 40 of these appear.
    say(asText, "LISTED: {}", node);
    MSGPUT("SET \"" + names[node % 3] + "\" HAS NO NODE " + std::to_string(node) +
           ", FILE = " + names[node % 3]);
    MSGUSE(asError);
  }
  say(asError, "THE ONE THAT MATTERS");

  const auto times = [&](std::string_view text) {
    return std::ranges::count_if(
        output.lines, [&](const auto& line) { return line.text.find(text) != line.text.npos; });
  };
  EXPECT_EQ(times("IS INACTIVE."), 10);
  EXPECT_EQ(times("HAS NO NODE"), 10);
  EXPECT_EQ(times("LISTED"), 40);
  EXPECT_EQ(times("THE ONE THAT MATTERS"), 1);
  // Only withheld messages are written there by the library itself: 30 of two lines and 30 of one
  // line make 90 records.
  EXPECT_EQ(linesOf(listingUnit).size(), 30 * 3u) << "the others go there with the output lines";

  output.lines.clear();
  tellRepeatedMessages();
  // The example is the first message withheld, node 11, and 11 % 3 = 2 picks BRACE. The number is
  // what was withheld, 40 - 10 = 30.
  EXPECT_EQ(output.text(),
            "  * 30 MORE MESSAGES LIKE THIS ONE, ALL IN THE MESSAGE LOG:\n"
            "    NODE 11 OF BRACE\n    IS INACTIVE.\n"
            " ** 30 MORE MESSAGES LIKE THIS ONE, ALL IN THE MESSAGE LOG:\n"
            "    SET \"BRACE\" HAS NO NODE 11, FILE = BRACE\n");
  EXPECT_EQ(output.lines.front().JFLAG, 2);

  output.lines.clear();
  tellRepeatedMessages();
  EXPECT_TRUE(output.lines.empty());
  say(asHarmless, {"NODE {} OF {}", "IS INACTIVE."}, 1, "LEG");
  EXPECT_EQ(times("IS INACTIVE."), 1) << "the next command counts afresh";
}

TEST_F(Messages, AnErrorIsNoRepetitionOfWarnings) {
  const auto compared = [](MessageMeaning meaning, std::string_view outcome) {
    say(meaning, {"COMPARED: {}", "RESULT: {}"}, "GCOORD", outcome);
  };
  // 20 is beyond the limit of 10, so notes with this first line are already being withheld when
  // the error arrives. It has to appear all the same, because its level is part of what is
  // counted.
  for (int part = 0; part < 20; ++part) compared(asNote, "COUNT ALONE");
  compared(asError, "OTHER COORDINATES");
  EXPECT_TRUE(output.has("RESULT: OTHER COORDINATES")) << output.text();
}

TEST_F(Messages, WhatAMessageMeansIsCountedWithIt) {
  const struct {
    MessageMeaning meaning;
    int lost;
    std::string_view line;
    int status;
  } cases[] = {
      {asText, 0, "    WORD", 0},
      {asHarmless, 0, "  * WORD", 0},
      {asNote, 0, "  * WORD", 0},
      {asNews, 0, "  * WORD", 0},
      {asLoudWarning, 0, " ** WORD", 0},
      {asError, 0, " ** WORD", 1},
      {asLost(3), 3, "  * WORD", 1},
      {asLost(2U, asError), 2, " ** WORD", 1},
      {asLost(2, asText), 2, "    WORD", 1},
      {asLost(0), 0, "  * WORD", 1},
  };
  // Spans all the cases, whose losses add up to 3 + 2 + 2 + 0 = 7, while the mark inside the loop
  // sees one case at a time.
  const LossMark all;
  for (const auto& one : cases) {
    output.clear();
    // The status is never set back by a message, so every case needs a fresh one. asLost(0) shows
    // that a loss of nothing still counts as a failure.
    RUNOUTCOME = {};
    const LossMark command;
    say(one.meaning, "WORD");
    EXPECT_EQ(command.count(), one.lost);
    EXPECT_EQ(output.text(), std::string(one.line) + "\n");
    EXPECT_EQ(RUNOUTCOME.exitStatus, one.status) << one.line;
  }
  EXPECT_EQ(all.count(), 7);

  const LossMark command;
  // The loss is added before repetition is looked at, so the 30 messages that are withheld count
  // as well.
  for (int node = 1; node <= 40; ++node) say(asLost(1), "NODE {} IS LEFT OUT.", node);
  EXPECT_EQ(command.count(), 40) << "also those that are not shown";
  RUNOUTCOME = {};
  tellRepeatedMessages();
  EXPECT_EQ(command.count(), 40);
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << "how often it was repeated is no further failure";

  // With somebody at the keyboard a refused command is no failure of the run, although the message
  // is the same.
  SHELLSERVICES.commandIsUnattended = [] { return false; };
  say(asLost(1), "WORD");
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << "somebody at a keyboard sees it";
}

TEST_F(Messages, AddedTextsBreakAtABlank) {
  MSGADDTXT(2, "A");
  EXPECT_EQ(MSGCOM.line(1), "  A");
  MSGADDINT(1, -7);
  // The first argument is the gap in front. With a gap of 0 the 0.5 follows -7 directly, which
  // reads as -70.5.
  MSGADDREA(0, 0.5F, "Pretty", 0);
  EXPECT_EQ(MSGCOM.line(1), "  A -70.5");

  // With 3 star columns the last usable column is 75.
  MSGPUT(std::string(70, 'x'));
  MSGADDTXT(1, "1234");
  EXPECT_EQ(MSGCOM.NLINES, 2);
  MSGADDTXT(0, "NEXT");
  EXPECT_EQ(MSGCOM.line(3), "NEXT");
  MSGPUT(std::string(65, 'x'));
  // The whole text would reach column 65 + 1 + 12 = 78. It is broken at its last blank that fits,
  // and the rest starts the new line without a gap.
  MSGADDTXT(1, "AB CD EFGHIJ");
  EXPECT_EQ(MSGCOM.line(4), std::string(65, 'x') + " AB CD");
  EXPECT_EQ(MSGCOM.line(5), "EFGHIJ");
}

// Zeros go between sign and digits, and centring 42 in 7 columns puts the odd blank on the right.
// Left placement does not pad, so its length is 3, not 10. The first letter of the placement is
// enough.
TEST_F(Messages, IntegersAsText) {
  const struct {
    int value;
    const char* placement;
    int width;
    const char* expected;
    int length;
  } cases[] = {{-42, "Zero", 6, "-00042", 6},
               {42, "Centre", 7, "  42   ", 7},
               {42, "Right", 5, "   42", 5},
               {-42, "Left", 10, "-42", 3},
               {123456, "R", 4, "****", 4}};
  for (const auto& [value, placement, width, expected, length] : cases) {
    std::string text = "OLD";
    int characters = 0;
    MSGINTTXT(value, placement, text, width, characters);
    EXPECT_EQ(text, expected);
    EXPECT_EQ(characters, length);
  }
  std::string text = "T";
  MSGCATINT(text, 0, 12);
  EXPECT_EQ(text, "T12");
}

TEST_F(Messages, LinesCanBeTakenOut) {
  MSGPUT("ONE $$");
  MSGPUT("TWO $$");
  // Goes into the first open field, that of line ONE. Once this line has been taken out, the next
  // value finds the field of TWO.
  MSGSETINT(1);
  std::string line;
  int length = 0;
  MSGGETLIN(line, length);
  EXPECT_EQ(line, "ONE  1");
  EXPECT_EQ(length, 6);
  MSGSETINT(2);
  MSGGETLIN(line, length);
  EXPECT_EQ(line, "TWO  2");
  MSGGETLIN(line, length);
  // A length of -1 tells that no line is left; an empty line would have 0.
  EXPECT_EQ(length, -1);
}

// With IERR 4 and IWAR 2, level 2 is class 1 and the lower ones class 0. Levels above 2 are cut to
// 2, so 5 shows two stars. From 100 on, the level is what exceeds 100, and the box adds 100 to the
// class: 102 gives 101. 99 is the default level with a box, -1 without one.
TEST_F(Messages, TheLevelGivesStarsClassAndJournalCopy) {
  MSGJNLSET(1, 1);
  const struct {
    int level;
    const char* first;
    int messageClass, journal;
  } cases[] = {
      {0, "    TEXT", 0, -1},  {1, "  * TEXT", 0, 2},     {2, " ** TEXT", 1, 2},
      {5, " ** TEXT", 1, 2},   {102, " ** TEXT", 101, 2}, {99, "    TEXT", 100, -1},
      {-1, "    TEXT", 0, -1}, {-7, "    TEXT", 0, -1},   {-100, "    TEXT", 110, -1},
  };
  for (const auto& [level, first, messageClass, journal] : cases) {
    output.clear();
    MSGPUT("TEXT");
    MSGPUT("MORE");
    MSGUSE(level);
    ASSERT_EQ(output.lines.size(), 2u);
    EXPECT_EQ(output.lines[0].text, first) << level;
    EXPECT_EQ(output.lines[1].text, "    MORE") << level;
    EXPECT_EQ(output.lines[0].JFLAG, journal) << level;
    ASSERT_EQ(output.ends.size(), 1u);
    EXPECT_EQ(output.ends[0].MODE, messageClass) << level;
    EXPECT_EQ(MSGCOM.NLINES, 0);
  }
  output.clear();
  MSGUSE(asError);
  EXPECT_TRUE(output.lines.empty() && output.ends.empty()) << "nothing to write";
  EXPECT_TRUE(reported("ILLEGAL VALUE OF ISEV=       -7"));
}

TEST_F(Messages, LevelsAreSwitchedOffAndOnAgain) {
  const auto written = [&](int level) {
    output.clear();
    MSGPUT("TEXT");
    MSGUSE(level);
    EXPECT_EQ(MSGCOM.NLINES, 0);
    return !output.lines.empty();
  };
  // Switches off levels 0 and 1 but not 2, as an option applies to all levels up to the one given.
  MSGLVL("OFF", 1);
  EXPECT_FALSE(written(0));
  EXPECT_FALSE(written(1));
  EXPECT_TRUE(written(2));
  MSGLVL("ON ", 1);
  EXPECT_TRUE(written(1));
  // The single OFF has already been undone, so the counter of level 0 is 0 and the call is
  // reported.
  MSGLVL("ON", 1);
  EXPECT_TRUE(reported("ILLEGAL \"ON: CALL. LEVEL=        1"));

  MSGLVL("OFF", 1000000);  // beyond the highest level: all of them
  MSGLVL("OFF", -5);
  EXPECT_FALSE(written(2));
  MSGLVL("RESET", 0);
  EXPECT_TRUE(written(2));
}

TEST_F(Messages, StartMendsItsValues) {
  int stars = 3, highest = 20;
  // 20 is cut to 10, and then the 3 star columns are raised to 10, since the stars of the highest
  // level have to fit in.
  MELDIN(0, stars, highest);
  EXPECT_EQ(highest, 10);
  EXPECT_EQ(stars, 10);
  EXPECT_TRUE(reported("MSTARU TOO LARGE. MAX VALUE USED:       10"));
  EXPECT_TRUE(reported("USING NSTARS:       10"));
  // Equal limits are refused, and IERR keeps the 4 that MELDIN gave it.
  MSGSEV(2, 2);
  EXPECT_EQ(MSGCOM.IERR, 4);
  EXPECT_TRUE(reported("IWAR MUST BE < IERR. IERR:        2"));
}

TEST_F(Messages, AnInputOutputStatusBecomesALine) {
  MSGPUT("CAN'T OPEN");
  MSGOPR(29);
  EXPECT_EQ(MSGCOM.NLINES, 2);
  EXPECT_NE(MSGCOM.line(2).find("29"), std::string::npos);
}

TEST_F(Messages, ListingHasARecordForEachLine) {
  MSGLST("NOBODY LISTENS");
  MSGCOM.LUNIT = listingUnit;
  MSGLST("NOT OPEN YET");
  ASSERT_EQ(openUnit(listingUnit, "", OpenMode::Scratch, RecordForm::Formatted), 0);
  MSGLST("ONE\nTWO  ");
  MSGLST("  ");
  // A line end at the start gives an empty record, one at the end gives none: four records in all.
  MSGLST("\nA\n\nB\n");
  EXPECT_EQ(linesOf(listingUnit),
            (std::vector<std::string>{" ONE", " TWO", " ", " ", " A", " ", " B"}));
}

TEST_F(MessagesDeathTest, FatalExitsSaveFilesOnceAndStopWithOne) {
  SHELLSERVICES.windUp = [] {
    if (GETSTP()) STOPRG(7);  // a second wind-up would say that saving failed
    SETSTP();
    showError("SAVED");
  };
  MSGPUT("NODE 5");
  // The exit happens in a child process, so buffer and exit count here stay as they are and NODE 5
  // is still there for the next check. The report itself goes through the output service, which
  // leaves only SAVED on standard error.
  EXPECT_EXIT(MSGSYSERR("ABCDEF"), testing::ExitedWithCode(1), "^SAVED\n$");
  EXPECT_EXIT(MSGILLUSE("ABCDEF", "WRONG", 5), testing::ExitedWithCode(1),
              "SUBROUTINE: ABCDEF.*WRONG        5.*NODE 5.*SAVED");
  EXPECT_EXIT(MSGLVL("off", 5), testing::ExitedWithCode(1), "ILLEGAL VALUE OF OPTION = off");
  MSGCLEAR();
  MSGPUT("$$.$$E");
  EXPECT_EXIT(MSGSETINT(5), testing::ExitedWithCode(1), "FIELD MAY NOT END WITH");

  MSGCOM.initialised = false;
  EXPECT_EXIT(MSGPUT("X"), testing::ExitedWithCode(1), "MELDIN HAS NOT BEEN INITIALISED");
}

TEST_F(MessagesDeathTest, AnErrorWhileSavingStartsNoSecondWindUp) {
  SHELLSERVICES.windUp = [] {
    // The hook fails each time it is called. The first call says SAVING; its own error calls it
    // again, now with the stop flag set; the error of that second call ends the program without a
    // third.
    showError(GETSTP() ? "SAVING FAILED" : "SAVING");
    SETSTP();
    MSGILLUSE("SAVE", "WRONG", 0);
  };
  EXPECT_EXIT(MSGSYSERR("ABCDEF"), testing::ExitedWithCode(1),
              "^SAVING\n(.*\n)*SAVING FAILED\n(.*\n)*$");
}

TEST_F(MessagesDeathTest, SystemErrorTellsWhereAndWhat) {
  MSGPUT("NODE 5");
  SHELLSERVICES.windUp = [] {};
  // Puts the mode in front of every line: -1 marks the lines of the message, 102 the call that
  // closes it.
  SHELLSERVICES.outputLine = [](int mode, int, std::string_view text) {
    showError(std::to_string(mode) + ":" + std::string(text));
  };
  EXPECT_EXIT(
      MSGSYSERR("ABCDEF"), testing::ExitedWithCode(1),
      "^-1:\\*\\*\\* SYSTEM ERROR IN ROUTINE: ABCDEF \\*\\*\\*\n-1:    NODE 5\n-1: \n102: \n$");
}
