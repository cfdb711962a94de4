/*
 * Feeds typed lines to the value readers and checks the value returned, the messages shown and the
 * echo line that the journal gets. Most cases give a second line as well, which answers the
 * repeated question if the first is refused. Value, message and echo are checked together because
 * a refused answer must leave no trace in the echo while the user is still told the reason.
 */
#include "cmdinput/value_readers.h"

#include <gtest/gtest.h>

#include <limits>

#include "cmdinput/choices.h"
#include "cmdinput/command_window.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/token_reader.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

TEST(ValueReaders, readIntegers) {
  struct Case {
    std::string typed;
    int value;  // 5 is the default; -1: refused
    std::string reason;
    std::string echo;
  };
  // The two long numbers lie on either side of the largest integer accepted. An empty line takes
  // the default, and the comma in its echo holds the place of the empty item.
  const Case cases[] = {
      {"12", 12, "", "12"},
      {"1E3", 1000, "", "1E3"},
      {"", 5, "", ", 5"},
      {"2147482624", 2147482624, "", "2147482624"},
      {"2147482625", -1, "TOO LARGE <INTEGER>", ""},
      {"2.5", -1, "IS <REAL>, NOT <INTEGER>", ""},
      {"1x", -1, "ILLEGAL <INTEGER>", ""},
      {"many", -1, "ILLEGAL <INTEGER>", ""},
  };
  for (const Case& c : cases) {
    // The -1 is read only after a refusal, so it shows in the value that the question was put
    // again.
    TypedInput input({c.typed, "-1"});
    int value = 0;
    NXTINT(value, 5, "NUMBER");
    EXPECT_FALSE(TRMNAT()) << c.typed;
    EXPECT_EQ(value, c.value) << c.typed;
    if (c.reason.empty()) {
      EXPECT_EQ(QINSTATE.ECHOLN, c.echo);
    } else {
      EXPECT_TRUE(input.output.has("?  " + c.reason)) << c.typed << input.output.text();
      // The refused text is gone from the echo: a replay of the journal would not meet it.
      EXPECT_EQ(QINSTATE.ECHOLN, "-1") << c.typed;
    }
  }
}

TEST(ValueReaders, readRealsAndEchoThemWithTheirPoint) {
  struct Case {
    std::string typed;
    float value;
    std::string echo;
  };
  // A point is added in the echo only where the typed text has none. 1E99 is refused, and the 7
  // from the second line is then echoed as "7.0".
  const Case cases[] = {
      {"4", 4.0F, "4.0"},
      {"4.", 4.0F, "4."},
      {"1e8", 1e8F, "0.1E+09"},
      {"-.5e-3", -0.5e-3F, "-.5E-3"},
      {"16777215", 16777215.0F, "16777215.0"},  // seven digits would give another number
      {"1E99", 7.0F, "7.0"},                    // refused: no single-precision number
      {"", 0.1F, ", 0.1"},
  };
  for (const Case& c : cases) {
    TypedInput input({c.typed, "7"});
    float value = 0;
    NXTREA(value, 0.1F, "LENGTH");
    EXPECT_EQ(value, c.value) << c.typed;
    EXPECT_EQ(QINSTATE.ECHOLN, c.echo) << c.typed;
    // Checks both directions: the message must appear for 1E99 and must not appear for the others.
    EXPECT_EQ(input.output.has("?1E99?  ILLEGAL <REAL>"), c.typed == "1E99");
  }
}

TEST(ValueReaders, showRealsShortly) {
  struct Case {
    float value;
    std::string text;
  };
  // The last value uses up its seven digits before the point, so no zero follows it.
  const Case cases[] = {{12.5F, "12.5"},   {3.0F, "3.0"},      {0.0F, "0.0"},
                        {1e8F, "0.1E+09"}, {0.05F, "0.5E-01"}, {-1234567.0F, "-1234567."}};
  for (const Case& c : cases) {
    std::string text;
    REAFMT(text, c.value);
    EXPECT_EQ(text, c.text);
  }
}

TEST(ValueReaders, readTexts) {
  struct Case {
    std::string typed;
    std::string defaultText;
    std::string text;
    std::string echo;
  };
  // With an empty line the echo holds the default in quotes, and a quote inside is doubled: 5'
  // becomes '5'''. A default already in quotes is echoed as it is but returned without them. The
  // typed pair of quotes gives an empty text, not the default D.
  const Case cases[] = {
      {"abc", "D", "ABC", "ABC"},
      {"'a  b'", "D", "A  B", "'A  B'"},
      {"''", "D", "", "''"},
      {"", "TWO WORDS", "TWO WORDS", ", 'TWO WORDS'"},
      {"", "O'BRIEN JR", "O'BRIEN JR", ", 'O''BRIEN JR'"},
      {"", "5'", "5'", ", '5'''"},
      {"", "'IN QUOTES'", "IN QUOTES", ", 'IN QUOTES'"},
      {"", "A,B", "A,B", ", 'A,B'"},
      {"", "WHAT?", "WHAT?", ", 'WHAT?'"},
      {"", "", "", ", ' '"},
  };
  for (const Case& c : cases) {
    TypedInput input({c.typed});
    // A start value that no case expects shows that the reader did set the text.
    std::string text = "unchanged";
    NXTTXT(text, c.defaultText, "NAME");
    EXPECT_EQ(text, c.text) << c.typed << "|" << c.defaultText;
    EXPECT_EQ(QINSTATE.ECHOLN, c.echo) << c.typed << "|" << c.defaultText;
  }
}

TEST(ValueReaders, askAgainWithoutADefaultAndThenEndTheCommand) {
  TypedInput input({"", "", ""});
  int value = 3;
  // Without a default an empty line is no answer, so the reader tells what to give and finally
  // ends the command. The 3 must survive that, not turn into the default 5.
  ALTNDF();
  NXTINT(value, 5, "NUMBER");
  EXPECT_TRUE(TRMNAT());
  EXPECT_EQ(value, 3);
  EXPECT_TRUE(input.output.has("   GIVE"));
  EXPECT_TRUE(input.output.has("       <INTEGER>"));
  EXPECT_TRUE(input.output.has("   END COMMAND"));
}

TEST(ValueReaders, askInTheCommandWindowAsOftenAsNeeded) {
  // Five answers that cannot be used come before the 7. With the window active none of them counts
  // as the last try, so the command does not end.
  TypedInput input({"a", "", "b", "2.5", "c", "7"});
  CMDWINSTATE.active = true;
  int value = 3;
  ALTNDF();
  NXTINT(value, 5, "NUMBER");
  EXPECT_FALSE(TRMNAT());
  EXPECT_EQ(value, 7);

  // The same holds for a choice: four words that are no alternative, then the second one.
  input.type({"read", "write", "copy", "merge", "two"});
  NXTALT(value, 1, "CHOICE", {"ONE", "TWO"});
  EXPECT_FALSE(TRMNAT());
  EXPECT_EQ(value, 2);
}

TEST(ValueReaders, takeRefusedAnswersBack) {
  struct Case {
    int items;
    std::string echo;
  };
  // The number tells how many items are taken back from the end. With 2, X and 7 go and the echo
  // ends in "TWO 8"; with 4, the quoted item goes as a whole although it contains a comma and a
  // blank.
  for (const Case& c : {Case{1, "CMD 'A, ''B' TWO,7 8"}, Case{2, "CMD 'A, ''B' TWO 8"},
                        Case{3, "CMD 'A, ''B' 8"}, Case{4, "CMD 8"}}) {
    TypedInput input({"cmd 'a, ''b' two , 7 x", "8"});
    bool help = false;
    // Reads all five items, so that the echo is complete before any are taken back.
    for (int i = 0; i < 5; ++i) {
      GETPAR("ITEM", help);
      QINSTATE.LINMOD = 0;
      TRMNAT();
    }
    NEWTRY(c.items);
    // Reads the 8 of the second line, which must follow the shortened echo with a single blank.
    GETPAR("ITEM", help);
    EXPECT_EQ(QINSTATE.ECHOLN, c.echo) << c.items;
  }
}

}  // namespace
}  // namespace quandel
