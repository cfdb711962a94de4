/*
 * Checks lineText, and through it lengthWithoutControl, on plain, UTF-8, Latin-1 and cut-off
 * texts.
 */
#include "platform/letters.h"

#include <gtest/gtest.h>

using namespace quandel;

TEST(Letters, ControlCharactersAreReplacedAndLettersStay) {
  // In the last case \xE6\x85 lacks its third byte, so its bytes are judged singly: \xE6 stays,
  // \x85 and the newline become "_".
  const struct {
    std::string text, shown;
  } cases[] = {{"Deck 1, \"A\" ~", "Deck 1, \"A\" ~"},
               {"a\nb\r\x1b[31mc\x7f", "a_b__[31mc_"},
               {std::string("a\0b\tc", 5), "a_b c"},
               {"Brücke Ærø 橋 😀", "Brücke Ærø 橋 😀"},
               {"Br\xFC"
                "cke \xC6r\xF8",
                "Br\xFC"
                "cke \xC6r\xF8"},
               {"a\x9b"
                "31mb \xC2\x9b"
                "31m",
                "a_31mb \xC2_31m"},
               {"cut off \xE6\xA9", "cut off \xE6\xA9"},
               {"\xE6\x85\n", "\xE6__"}};
  for (const auto& one : cases) {
    std::string room;
    EXPECT_EQ(lineText(one.text, room), one.shown);
  }
}

TEST(Letters, AControlCharacterIsFoundWhereverItStands) {
  for (const char control : {'\0', '\x1f', '\x7f', '\x80'}) {
    // Twenty positions reach both steps of eight bytes and the four characters left for the loop
    // behind them.
    for (std::size_t at = 0; at < 20; ++at) {
      std::string text = " ~ 0.00000000E+00 !~", room, shown = text;
      text[at] = control;
      shown[at] = '_';
      EXPECT_EQ(lineText(text, room), shown) << at;
    }
  }
}
