// Texts as the orders that a device gets, with character sizes that make a grid step one unit.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <bit>
#include <string>
#include <vector>

#include "graphics/kernel/kernel_state.h"
#include "graphics/kernel/stroke_fonts.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Orders = std::vector<std::string>;

// Each test starts with a window of 100 by 100 units, letters 4 wide and 6 high, and unit 6 open
// for error messages. In the recorded orders 5.1 is a move and 5.3 a stroke.
class Texts : public TemporaryFolder {
 protected:
  Texts() {
    EXPECT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
    WINDW({0, 100, 0, 100});
    CSIZES(4, 6);
    CSIZEL(1, 1);
  }
  // What was drawn between the begin and the end of the picture.
  Orders drawn() {
    // ENDPIC adds the last order, which is cut off again together with the two at the front. That
    // needs at least three recorded orders, so a test calls this once, after BGNPIC.
    ENDPIC();
    Orders all = orders.texts();
    return {all.begin() + 2, all.end() - 1};
  }
  DrawnOrders orders;
};

TEST_F(Texts, SmallLettersStandOnThePen) {
  BGNPIC(1);
  LINE(10, 20, 0);
  CHARC("AL");
  LINE(18, 30, 1);  // from the end of the text
  // The A takes x from 10 to 14 with its crossbar as a second stroke, the L goes on to 18, and the
  // line starts there.
  EXPECT_EQ(drawn(),
            (Orders{"5.1 10 20 0", "5.3 12 26 0", "5.3 14 20 0", "5.1 13 23 0", "5.3 11 23 0",
                    "5.1 14 26 0", "5.3 14 20 0", "5.3 18 20 0", "5.1 18 20 0", "5.3 18 30 0"}));
}

TEST_F(Texts, OtherLettersStandAroundThePenAndKeepTheirWidths) {
  CSIZES(21, 21);
  CSIZEL(0.7F, 1);
  CFONT(1);
  BGNPIC(1);
  LINE(10, 20, 0);
  CHARC("A");
  LINE(28, 30, 1);  // an A is 18 wide
  // With the pen at y 20 the letter reaches from 9 to 30: 11 units below the pen and 10 above. Its
  // strokes end at 27, yet the pen goes on by the full width to 28.
  EXPECT_EQ(drawn(), (Orders{"5.1 11 9 0", "5.3 19 30 0", "5.3 27 9 0", "5.1 14 16 0",
                             "5.3 24 16 0", "5.1 28 20 0", "5.3 28 30 0"}));
}

TEST_F(Texts, ATextInsideTheWindowIsDrawnWithWhatHangsBelowIt) {
  CSIZES(21, 21);
  CSIZEL(0.7F, 1);
  CFONT(1);
  CLICTL(1);
  BGNPIC(1);
  LINE(10, 0, 0);  // on the window's lower edge
  CHARC("L");
  LINE(10, 50, 0);
  LINE(10, 150, 1);  // clipped again
  const Orders sent = drawn();
  EXPECT_EQ(sent.at(0).substr(sent.at(0).size() - 4), "10 0") << "the top of the letter";
  // The foot lies at 0 - 11, below the window, and is still sent uncut although clipping is on.
  // The line after the text has to be cut at 100 again.
  EXPECT_NE(sent.at(1).find(" -11 "), std::string::npos) << sent.at(1);
  EXPECT_EQ(sent.back(), "5.3 10 100 0");
}

TEST_F(Texts, CommandsInATextMoveThePen) {
  struct Case {
    std::string text;
    float x, y;  // where drawing goes on
  };
  // *N returns to the x where the text began and goes down by 6, *C returns without going down, *.
  // ends the text and ** is one star. So "..*N.." steps to 8, returns to 0 at -6 and steps to 8
  // again. The 85 blanks are more than one piece holds; the *N behind them must still find the
  // start of the whole text.
  const std::vector<Case> cases = {{"..*N..", 8, -6},
                                   {"..*C.", 4, 0},
                                   {"..*..", 8, 0},
                                   {".**.", 12, 0},
                                   {"*N*N.", 4, -12},
                                   {"*Lab*Ucd", 16, 0},
                                   {"*.ABC", 0, 0},
                                   {"*SA*P.", 8, 0},
                                   {std::string(85, ' '), 340, 0},
                                   {std::string(85, ' ') + "*N ", 4, -6}};
  BGNPIC(1);
  for (const Case& text : cases) {
    LINE(0, 0, 0);
    CHARC(text.text);
    EXPECT_EQ(KRNSTA.primitive.position[0], text.x) << text.text;
    EXPECT_EQ(KRNSTA.primitive.position[1], text.y) << text.text;
    EXPECT_NEAR(KRNSTA.primitive.last.x, text.x, 1e-3) << text.text;
    EXPECT_NEAR(KRNSTA.primitive.last.y, text.y, 1e-3) << text.text;
  }
  CHARC("100%*Q");
  // An unknown command is reported as an error; the unit is flushed so that the message can be
  // read from the file.
  EXPECT_EQ(flushUnit(6), 0);
  EXPECT_NE(read("report").find("ERROR           17"), std::string::npos);
}

TEST_F(Texts, WithoutACommandCharacterATextIsDrawnAsItIs) {
  const std::string formula = "M = q*L^2/8 [kN] *N *";
  // The formula does not contain 127, so its stars, even the *N, stay in the text and it arrives
  // in a single order.
  CESCAP(127);
  CLANG(1);
  SOFCHA(0);
  BGNPIC(1);
  CHARC(formula);
  ENDPIC();
  EXPECT_TRUE(allWasDrawn());
  const std::vector<std::string> sent = orders.texts();
  EXPECT_EQ(std::ranges::count(sent, "7.1 \"" + formula + "\""), 1) << testing::PrintToString(sent);
}

TEST_F(Texts, TheDeviceGetsTheBoxBeforeItsCharacters) {
  SOFCHA(0);
  CFONT(9);
  CLANG(15);
  BGNPIC(1);
  LINE(10, 20, 0);
  CHARC("[\xC5]");
  CHARC("X");
  // Around each text, 5.1 gives its start, 5.9 the point one letter height above and 5.5 the end
  // of the baseline: 10 + 3 * 4 = 22, as the byte C5 counts as one letter. Language and font
  // (8.12, 8.13) are not repeated for the X.
  EXPECT_EQ(drawn(), (Orders{"8.12 15", "8.13 9", "4.7 1 1", "4.4 0 0", "5.1 10 20 0",
                             "5.9 10 26 0", "5.5 22 20 0", "7.1 \"[\xC5]\"", "5.1 22 20 0",
                             "5.9 22 26 0", "5.5 26 20 0", "7.1 \"X\""}));
}

TEST_F(Texts, ALongTextOfTheDeviceGoesOnWithoutAMove) {
  SOFCHA(0);
  BGNPIC(1);
  LINE(10, 20, 0);
  CHARC(std::string(80, 'i') + "more");
  CHARC("X");
  const Orders sent = drawn();
  // The first 80 letters end at 10 + 80 * 4 = 330. The rest of that text gets a new box but no
  // 5.1, while the X, a call of its own, gets one.
  EXPECT_EQ(Orders(sent.end() - 8, sent.end()),
            (Orders{"7.1 \"" + std::string(80, 'i') + "\"", "5.9 330 26 0", "5.5 346 20 0",
                    "7.1 \"more\"", "5.1 346 20 0", "5.9 346 26 0", "5.5 350 20 0", "7.1 \"X\""}));
}

TEST_F(Texts, OfADeviceTextOnlyWholeCharactersInTheWindowAreSent) {
  SOFCHA(0);
  CLICTL(1);
  BGNPIC(1);
  // The letters begin at -6, -2, 2 and 6, so A and B start left of the window and are dropped.
  LINE(-6, 20, 0);
  CHARC("ABCD");  // C begins at 2
  LINE(101, 20, 0);
  CHARC("EFG");
  const Orders sent = drawn();
  EXPECT_EQ(Orders(sent.end() - 4, sent.end()),
            (Orders{"5.1 2 20 0", "5.9 2 26 0", "5.5 10 20 0", "7.1 \"CD\""}));
}

TEST_F(Texts, ADeviceWithItsOwnLettersGetsAMatrix) {
  KRNSTA.device.current().capabilities = hardwareText;
  BGNPIC(1);
  LINE(10, 20, 0);
  CHARC("ABC");
  CHARC("I");  // one or two characters are always strokes
  const Orders sent = drawn();
  EXPECT_EQ(Orders(sent.begin(), sent.begin() + 9),
            (Orders{"8.12 2", "8.13 0", "4.7 1 1", "4.4 0 0", "5.1 10 20 0",
                    "4.12 4 0 0 0 0 6 0 0 0 0 1 0 0 0 0 1", "7.2 \"ABC\"", "4.14", "5.1 23 20 0"}));
}

// The recipe for a turned title: language and font hold for it, though no entry routine draws it.
TEST_F(Texts, WhatWasSetHoldsForTheNextTextWhoeverSendsIt) {
  BGNPIC(1);
  CLANG(1);
  CFONT(3);
  LINE(10, 20, 0);
  ORDGEN(Order::secondAuxiliary, {8, 20, 0});
  ORDGEN(Order::firstAuxiliary, {10, 50, 0});
  ORDGEN(Order::textAlignment, {0.5F, 0});
  TXTORD(Order::text, "u [mm]");
  TXTORD(Order::text, "v");
  const Orders sent = drawn();
  const auto from = std::ranges::find(sent, "4.4 0.5 0");
  // Language and font go out just before the first text, after the move, and are not repeated for
  // the second, as nothing changed.
  EXPECT_EQ(Orders(from, sent.end()), (Orders{"4.4 0.5 0", "5.1 10 20 0", "8.12 1", "8.13 3",
                                              "4.7 1 1", "7.1 \"u [mm]\"", "7.1 \"v\""}));
}

TEST_F(Texts, LengthsAndBoxes) {
  KRNSTA.character = {};
  float extent = 0;
  int lines = 0;
  DATCXC("0123456789", extent, lines);
  EXPECT_FLOAT_EQ(extent, 0.12125F);
  EXPECT_EQ(lines, 1);
  // The lines are 01, the ten digits, an empty one and 1; the extent is that of the longest.
  DATCXC("01*N0123456789*N*N1", extent, lines);
  EXPECT_FLOAT_EQ(extent, 0.12125F);
  EXPECT_EQ(lines, 4);
  DATCXC("", extent, lines);
  EXPECT_EQ(extent, 0);

  float x = 0, y = 0;
  std::array<float, 4> xc{}, yc{};
  DATCBX(0, 0, 1, 1, x, y, xc, yc);
  EXPECT_FLOAT_EQ(yc[0], -0.003125F);
  EXPECT_FLOAT_EQ(yc[2], 0.0125F);
  EXPECT_FLOAT_EQ(x, 1.00375F);
  EXPECT_NEAR(y, 0, 1e-6);
}

TEST(StrokeLetters, SmallOnesAreStoredInBytes) {
  const std::vector<int> a = {0x76, 0x02, 0x70, 0x04, 0x63, 0x03, 0x31, 0x00};
  for (std::size_t i = 0; i < a.size(); ++i) {
    EXPECT_EQ(SOFBYT(SOFGLY('A', 2) + static_cast<int>(i)), a[i]) << i;
  }
  EXPECT_EQ(SOFGLY(10, 2), 0);
  EXPECT_EQ(SOFBYT(0), 0);
  EXPECT_EQ(SOFBYT(-1), 0);
  EXPECT_EQ(SOFGLY(130, 1), SOFGLY('b', 1));
}

TEST(StrokeLetters, FollowTheLanguage) {
  const int aring = SOFGLY(0xC5, 1);
  EXPECT_NE(aring, 0);
  // The language decides what an ASCII sign looks like: here the bracket shares the strokes of
  // code C5, in language 1 it does not.
  EXPECT_EQ(SOFGLY(']', 2), aring);
  EXPECT_EQ(SOFGLY(']', 0), aring);
  EXPECT_EQ(SOFGLY(']', 12), aring);
  EXPECT_NE(SOFGLY(']', 1), aring);
  EXPECT_EQ(SOFGLY('~', 4), SOFGLY(0xDF, 4));
}

TEST(StrokeLetters, EveryLetterHasStrokesWithinItsWidth) {
  KRNSTA.character.width = KRNSTA.character.height = 21;
  KRNSTA.character.heightFactor = 1;
  KRNSTA.character.font = 1;
  KRNSTA.character.language = 1;
  for (int code = 33; code < 256; ++code) {
    if (code == 127 || code == 160 || (code >= 128 && code < 160)) continue;
    std::vector<GlyphStroke> strokes;
    const float width = STRCHR(code, &strokes);
    EXPECT_TRUE(width >= 1 && width <= 21) << code;
    EXPECT_GE(strokes.size(), 2U) << code;
    for (const GlyphStroke& point : strokes) {
      EXPECT_TRUE(point.x >= 0 && point.x <= width) << code << " " << point.x;
      EXPECT_TRUE(point.y >= -16 && point.y <= 17) << code << " " << point.y;
    }
    // These two codes must keep the limits above but are not looked up with glyphStrokes.
    if (code == 173 || code == 182) continue;
    EXPECT_FALSE(glyphStrokes(code, 1).empty()) << code;
  }
}

}  // namespace
}  // namespace quandel
