/*
 * Feeds typed lines to the prompts for commands, alternatives and options, and checks the number
 * returned, the messages shown and the text left in QINSTATE.ECHOLN. A TypedInput holds the
 * answers in the order in which the prompts use them up, so the expectations of a test depend on
 * the order of its calls. nextCommand and choose combine a prompt with the TRMNAT call that goes
 * with it. Only MATALT is tested without any input.
 */
#include "cmdinput/choices.h"

#include <gtest/gtest.h>

#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/value_readers.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

TEST(Choices, matchAbbreviationsPartByPart) {
  struct Case {
    std::string item;
    Words alternatives;
    int number;
  };
  const Words files = {"SET", "COMMAND-INPUT-FILE", "COMMAND-OUTPUT"};
  // A negative number means that several alternatives fit: COMM begins both COMMAND-INPUT-FILE and
  // COMMAND-OUTPUT, which gives -2. An exact match wins over a longer word, so SET is 2 although
  // SETS fits as well. Letters beyond the end of an alternative do no harm (NEWX gives NEW), but
  // NEWE prefers NEWER, which really has the E.
  const Case cases[] = {
      {"C-I-F", files, 2},
      {"co-i", files, 2},
      {"COMM", files, -2},
      {"COMMAND-OUTPUT", files, 3},
      {"X", files, 0},
      {"SET", {"SETS", "SET"}, 2},
      {"SE", {"SET", "SETS"}, -2},
      {"NEWE", {"NEW", "NEWER"}, 2},
      {"NEWX", {"NEW"}, 1},
      {"LOAD-N", {"LOAD CASE-NAME", "LOAD-NAME"}, 2},  // no skipping beyond a blank
  };
  for (const Case& c : cases) EXPECT_EQ(MATALT(c.item, c.alternatives), c.number) << c.item;
}

// Asks again as long as TRMNAT reports that the command was ended, as after a refused answer. The
// forced exit, -1, has to leave the loop, or the end of input would be asked for ever.
int nextCommand(const Words& commands) {
  int command = 0;
  do {
    NXTCOM(command, "#", commands);
  } while (TRMNAT());
  return command;
}

TEST(Choices, askForACommandUntilOneFits) {
  // The first call passes over five answers before "set" fits: S could be SET or SHOW, and EX is
  // refused because EXIT must be written in full. The second call takes "exit", and the third
  // finds no line left.
  TypedInput input({"", "s", "ex", "12", "s?", "set", "exit"});
  const Words commands = {"SET", "SHOW", "EXIT"};
  EXPECT_EQ(nextCommand(commands), 1);
  EXPECT_EQ(nextCommand(commands), 3);
  EXPECT_EQ(nextCommand(commands), -1);  // the input ended
  const CapturedOutput& output = input.output;
  EXPECT_TRUE(output.has("   ?S?  NOT UNIQUE COMMAND")) << output.text();
  EXPECT_TRUE(output.has("EXIT command may not be abbreviated"));
  EXPECT_TRUE(output.has("   ?EX?  ILLEGAL COMMAND"));
  EXPECT_TRUE(output.has("   ?12?  ILLEGAL COMMAND"));
  EXPECT_TRUE(output.has("     SHOW"));
  EXPECT_TRUE(output.has("     * FORCED EXIT FROM PROGRAM"));
}

TEST(Choices, addHelpToAMenuThatHasRoom) {
  // What follows "help" on the line answers the question of the help menu. "spec" selects
  // SPECIAL-KEYS, whose text contains the words looked for below.
  TypedInput input({"help spec", "c1"});
  Words commands;
  for (int i = 1; i <= 49; ++i) commands.push_back("C" + std::to_string(i));
  EXPECT_EQ(nextCommand(commands), 1);
  EXPECT_TRUE(input.output.has("Accept one default"));

  // With 49 commands HELP is still accepted. The 50th takes the last place, and HELP becomes an
  // illegal command like any other unknown word.
  commands.push_back("C50");
  input.type({"help", "c50"});
  EXPECT_EQ(nextCommand(commands), 50);
  EXPECT_TRUE(input.output.has("?HELP?  ILLEGAL COMMAND"));
}

// What comes next is the answer to the next question when it is none of the alternatives.
TEST(Choices, anOptionalAnswerIsTakenOnlyWhenItComes) {
  // "taken" is the result of NXTOPT and "next" what NXTINT delivers after it. W alone is only a
  // first letter, so it is left over, NXTINT cannot use it as an integer, and the number stays -1.
  // Behind "SET ;" the default 5 is taken.
  const struct {
    std::vector<std::string> lines;
    int taken, next;
  } cases[] = {{{"SET WA 7"}, 1, 7},   {{"SET", "WIND", "7"}, 2, 7}, {{"SET 7"}, 0, 7},
               {{"SET", "  7"}, 0, 7}, {{"SET W 7"}, 0, -1},         {{"SET ;"}, 0, 5},
               {{"SET, 7"}, 0, 7}};
  for (const auto& one : cases) {
    std::string echoes[2];
    // The second round leaves the option out. When none of the words came, both rounds must leave
    // the same ECHOLN, which shows that a declined option leaves no trace in the journal text.
    for (const bool isAsked : {true, false}) {
      TypedInput input(one.lines);
      ASSERT_EQ(nextCommand({"SET"}), 1);
      const int taken = isAsked ? NXTOPT("WHICH", {"WAVE", "WIND"}) : one.taken;
      EXPECT_EQ(taken, one.taken) << one.lines[0];
      int number = -1;
      ASSERT_FALSE(TRMNAT());
      NXTINT(number, 5, "NUMBER");
      // Without the option question a word such as WA would reach NXTINT, so the number counts
      // only in the round that asks.
      EXPECT_TRUE(number == one.next || !isAsked) << one.lines[0];
      echoes[isAsked ? 0 : 1] = QINSTATE.ECHOLN;
    }
    EXPECT_TRUE(one.taken > 0 || echoes[0] == echoes[1]) << echoes[0] << "\n" << echoes[1];
  }
}

// The journal keeps the answer that counts.
TEST(Choices, theAnswerBeforeAnOptionalOneCanBeTakenBack) {
  // The 3 is read first, and the empty line makes NXTOPT return 0. After NEWTRY(1) the integer is
  // asked for again and 4 replaces 3, so the echo is "SET 4" and not "SET 3 4".
  TypedInput input({"SET 3", "", "4"});
  ASSERT_EQ(nextCommand({"SET"}), 1);
  int number = 0;
  ASSERT_FALSE(TRMNAT());
  NXTINT(number, 5, "NUMBER");
  ASSERT_FALSE(TRMNAT());
  EXPECT_EQ(NXTOPT("WHICH", {"WAVE", "WIND"}), 0);
  ASSERT_FALSE(TRMNAT());
  NEWTRY(1);
  NXTINT(number, 5, "NUMBER");
  EXPECT_EQ(number, 4);
  EXPECT_EQ(QINSTATE.ECHOLN, "SET 4");
}

// The number -9 is no result of NXTALT, so finding it afterwards shows that no choice was stored.
struct Choice {
  int number = -9;
  std::string echo;
};

Choice choose(int defaultNumber, const Words& alternatives) {
  Choice choice;
  if (!TRMNAT()) NXTALT(choice.number, defaultNumber, "WHICH", alternatives);
  choice.echo = QINSTATE.ECHOLN;
  return choice;
}

TEST(Choices, takeAnAlternativeItsDefaultOrANumber) {
  const Words alternatives = {"NEW", "OLD ONE", "ALL"};
  // X is refused and "ol" completes to OLD ONE, which is echoed in quotes because of its blank.
  // The empty line then takes the default 3, and 7 is left for the call that accepts integers.
  TypedInput input({"x", "ol", "", "7"});
  Choice choice = choose(1, alternatives);
  EXPECT_EQ(choice.number, 2);
  EXPECT_EQ(choice.echo, "'OLD ONE'");
  EXPECT_TRUE(input.output.has("   ?X?  ILLEGAL ALTERNATIVE"));

  choice = choose(3, alternatives);
  EXPECT_EQ(choice.number, 3);
  EXPECT_EQ(choice.echo, "'OLD ONE', ALL");

  // ALTINT holds for one prompt: the choice is 0, the integer comes from ALTGTI, and ALTNUM is
  // false again afterwards.
  ALTINT();
  choice = choose(3, alternatives);
  EXPECT_EQ(choice.number, 0);
  EXPECT_EQ(ALTGTI(), 7);
  EXPECT_FALSE(QINSTATE.ALTNUM);
}

TEST(Choices, tellWhyANumberDoesNotDo) {
  // 3.5 fails as a real number, 1e12 lies far beyond a 32-bit integer, and "a?" lists the
  // alternatives. The 4 typed at last counts, not the 12 that was offered.
  TypedInput input({"3.5", "1e12", "a?", "4"});
  ALTPTI(12);
  ALTINT();
  EXPECT_EQ(choose(0, {"ALL"}).number, 0);
  EXPECT_EQ(ALTGTI(), 4);
  EXPECT_TRUE(input.output.has("   ?3.5?  ILLEGAL ALTERNATIVE"));
  EXPECT_TRUE(input.output.has("          OR <REAL>, NOT <INTEGER>"));
  EXPECT_TRUE(input.output.has("           OR TOO LARGE <INTEGER>"));
  EXPECT_TRUE(input.output.has("       ALL"));
}

TEST(Choices, endTheCommandWhenNoTryIsLeft) {
  // ALTNDF withdraws the default, so the empty answer does not select NEW. The command ends before
  // "new" is taken, and DEFOK is true again for the next prompt.
  TypedInput input({"x", "n?", "", "y", "new"});
  ALTNDF();
  EXPECT_EQ(choose(1, {"NEW"}).number, -9);
  EXPECT_TRUE(TRMNAT());
  EXPECT_TRUE(input.output.has("     END COMMAND"));
  EXPECT_EQ(QINSTATE.ECHOLN, "..");  // so that a replay ends the command too
  EXPECT_TRUE(QINSTATE.DEFOK);
}

}  // namespace
}  // namespace quandel
