/*
 * Types lines into the token reader and checks which items GETPAR hands out and what ECHOLN holds
 * afterwards. nextItems packs items, help requests and the end of a command into one string, so
 * that a case is a single comparison. The requests of a test share QINSTATE: each goes on where
 * the one before left the typed line.
 */
#include "cmdinput/token_reader.h"

#include <gtest/gtest.h>

#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/run_outcome.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

// The next `count` items, each in brackets; "?" behind a help request, "^" where the command ended.
std::string nextItems(int count) {
  std::string items;
  // TRMNAT is asked before each request, since GETPAR may exit the program when called after a
  // command has ended.
  for (int i = 0; i < count && !TRMNAT(); ++i) {
    bool help = false;
    GETPAR("ITEM", help);
    // Set back after each request, as the value readers do, so that the 1 of SKPCMD holds for one
    // request.
    QINSTATE.LINMOD = 0;
    if (!QINSTATE.RDSTAT) return items + "^";
    items += "[" + QINSTATE.ITEM + "]" + (help ? "?" : "");
  }
  return items;
}

TEST(TokenReader, takesALineApart) {
  struct Case {
    std::string line;
    int count;
    std::string items;
    std::string echo;
  };
  // The count may exceed what was typed: in "one ; two" the semicolon answers three more requests
  // with blanks, echoed as commas, and TWO is not reached. A "$" outside quotes ends the command
  // at the first request already, so ONE before it is not handed out.
  const Case cases[] = {
      {"one two", 2, "[ONE][TWO]", "ONE TWO"},
      {"one , two", 2, "[ONE][TWO]", "ONE,TWO"},
      {"one,,two", 3, "[ONE][ ][TWO]", "ONE,,TWO"},
      {"one\ttwo", 2, "[ONE][TWO]", "ONE TWO"},
      {"one,", 2, "[ONE][ ]", "ONE,"},
      {", one", 1, "[ONE]", ",ONE"},
      {"one ; two", 4, "[ONE][ ][ ][ ]", "ONE,,,"},
      {"'a b, c;?' d", 2, "[A B, C;?][D]", "'A B, C;?' D"},
      {"'it''s' x", 2, "[IT'S][X]", "'IT''S' X"},
      {"'open end", 1, "[OPEN END]", "'OPEN END'"},
      {"'' one", 2, "[ ][ONE]", "'' ONE"},
      {"'',one", 2, "[ ][ONE]", "'',ONE"},
      {"one '' two", 3, "[ONE][ ][TWO]", "ONE '' TWO"},
      {"ab? c", 1, "[AB?]?", "AB?"},
      {"one ..now two", 3, "[ONE]^", "ONE .."},
      {"'..' .x a..b", 3, "[..][.X][A..B]", "'..' .X A..B"},
      {"one $ two", 2, "^", ".."},
      {"'$5' a", 2, "[$5][A]", "'$5' A"},
      {"'a' b$c", 2, "[A][B$C]", "'A' 'B$C'"},  // the journal may begin a line with the second
  };
  for (const Case& c : cases) {
    TypedInput input({c.line});
    EXPECT_EQ(nextItems(c.count), c.items) << c.line;
    EXPECT_EQ(QINSTATE.ECHOLN, c.echo) << c.line;
  }
}

// Who types a path wants it taken as one, and an unattended run must not end as if all was done.
TEST(TokenReader, tellsThatAPathMayNotBeginLikeTheEndOfACommand) {
  TypedInput input({"one ../models/ two"});
  EXPECT_EQ(nextItems(2), "[ONE]^");
  EXPECT_TRUE(input.output.has("IN QUOTES: '../'")) << input.output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);

  // Within quotes the dots are plain text, and the command goes on to TWO.
  TypedInput quoted({"one '../models/' two"});
  EXPECT_EQ(nextItems(3), "[ONE][../MODELS/][TWO]");
}

TEST(TokenReader, goesOnAlongTheLinesOfOneCommand) {
  // The empty line and the pair of quotes give one blank item each, the line with "%%" gives none:
  // five lines make six items.
  TypedInput input({"one two", "", "'' three", "%% not for anybody", "four"});
  EXPECT_EQ(nextItems(6), "[ONE][TWO][ ][ ][THREE][FOUR]");
}

TEST(TokenReader, readsLinesOfAnyLength) {
  const std::string longText(3000, 'X');
  TypedInput input({"A '" + longText + "' " + longText + " B"});
  EXPECT_EQ(nextItems(4), "[A][" + longText + "][" + longText + "][B]");
}

TEST(TokenReader, skipsTheRestOfACommandUpToTheSemicolon) {
  // If the quoted semicolon counted, the request after SKPCMD would get TWO.
  TypedInput input({"one ';' two ; three"});
  EXPECT_EQ(nextItems(1), "[ONE]");
  SKPCMD();
  EXPECT_EQ(nextItems(1), "[THREE]");
}

TEST(TokenReader, keepsTheCaseOfOneItemOnRequest) {
  TypedInput input({"one", "Two three", "four 'Five it''s' six", "seven"});
  EXPECT_EQ(nextItems(1), "[ONE]");
  // Holds for one item: THREE is in upper case again although it stands on the same line.
  TXTKEP();
  EXPECT_EQ(nextItems(3), "[Two][THREE][FOUR]");
  TXTKEP();
  EXPECT_EQ(nextItems(3), "[Five it's][SIX][SEVEN]");
  EXPECT_EQ(QINSTATE.ECHOLN, "ONE Two THREE FOUR 'Five it''s' SIX SEVEN");
}

TEST(TokenReader, runsSystemCommandsAsTyped) {
  const std::string made = testFile("made");
  // A file left by an earlier run would let the check below pass without the command having run.
  std::remove(made.c_str());
  TypedInput input({"!", "  ! echo Hello > '" + made + "'", "one"});
  EXPECT_EQ(nextItems(1), "[ONE]");
  EXPECT_EQ(readTextFile(made), std::vector<std::string>{"Hello"});
}

TEST(TokenReader, endsTheCommandAtTheEndOfTheInput) {
  TypedInput input({"one"});
  // The second request finds no more input and ends the command, so the third is not made.
  EXPECT_EQ(nextItems(3), "[ONE]^");
  EXPECT_TRUE(QINSTATE.FRCFLG);
  EXPECT_TRUE(input.output.has("* TERMINATED BY END-OF-FILE OR CONTROL-Z"));
}

TEST(TokenReaderDeathTest, refusesARequestAfterAnEndedCommand) {
  TypedInput input({"one"});
  // Puts the reader in the state in which a request is not allowed. The exit happens in the child
  // process of the death test, so the other tests still run.
  QINSTATE.RDPERM = false;
  bool help = false;
  EXPECT_EXIT(GETPAR("ITEM", help), ::testing::ExitedWithCode(1), "");
}

}  // namespace
}  // namespace quandel
