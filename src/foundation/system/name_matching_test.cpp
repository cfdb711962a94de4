/*
 * Checks how typed words are matched against full names, alone and in a list, and which texts
 * count as numbers. The functions under test share no state, so the rows of each table are
 * independent and can be reordered or extended freely.
 */
#include <gtest/gtest.h>

#include "foundation/system/system_information.h"

namespace quandel {
namespace {

TEST(NameMatching, TellsWholeNamesAndAbbreviations) {
  const struct {
    const char *name, *word;
    int fit;
  } cases[] = {{"DISPLAY-COLOUR", "D-COL", 14},
               {"DISPLAY-COLOUR", "display-colour", -1},
               {"DISPLAY-COLOUR", "DISP", 14},
               {"DISPLAY-COLOUR", "DISPLAY-COLOURS", 0},
               {"DISPLAY-COLOUR", "D-X", 0},
               {"DISPLAY-COLOUR", "-COL", 0},
               {"DISPLAY-COLOUR", "D-C-X", 0},
               {"DISPLAY COLOUR-A", "D-A", 0},
               {"DISPLAY-COLOUR", "", 0},
               {"EXIT", "EX", 0},
               {"EXIT", "exit", -1},
               {"A-B-C", "A--C", 5}};
  // A fit of 14 or 5 is the length of the name, not of the word. "DISPLAY COLOUR-A" holds a blank,
  // so its parts cannot be shortened and D-A fails.
  for (const auto& [name, word, fit] : cases) EXPECT_EQ(MatchAbbrev(name, word), fit) << word;
}

TEST(NameMatching, AWholeNameWinsOverAbbreviations) {
  const std::vector<std::string> names = {"NAMES", "NAME", "STATUS", "START"};
  EXPECT_EQ(FindArgName(names, "name"), 1);
  EXPECT_EQ(FindArgName(names, "NAM"), -1);
  // START is no rival, as it differs from STAT in the fourth letter.
  EXPECT_EQ(FindArgName(names, "STAT"), 2);
  EXPECT_EQ(FindArgName(names, "X"), -2);
  // Case is ignored, so these are two whole matches.
  EXPECT_EQ(FindArgName({"ONE", "one"}, "ONE"), -1);
  EXPECT_EQ(FindArgName({}, "ONE"), -2);
}

TEST(NumbersInTexts, OnlyWholeFiniteNumbersCount) {
  const struct {
    const char* text;
    double value;
  } good[] = {{"1.5D3", 1500}, {"-2d-1", -0.2}, {"+.5", 0.5},    {"7.  ", 7},
              {"1e-400", 0},   {"0012", 12},    {"1E308", 1e308}};
  for (const auto& [text, value] : good) {
    // No case yields -99, so finding it afterwards proves that a refused text left the variable
    // alone.
    double found = -99;
    EXPECT_EQ(ParseNumber(text, found), 1) << text;
    EXPECT_EQ(found, value) << text;
  }
  // Blanks are allowed behind a number but not before it, and too large is refused, whereas the
  // too small 1e-400 above counts as 0.
  for (const char* text : {"", "  ", " 1", "1.5kg", "1 2", "0x10", "1e", "+", "+-1", "--1", "-inf",
                           "nan", "1e309", "-1D400", "."}) {
    double found = -99;
    EXPECT_EQ(ParseNumber(text, found), 0) << text;
    EXPECT_EQ(found, -99) << text;
  }
}

TEST(NumbersInTexts, IntegersAreWholeAndFit) {
  const struct {
    const char* text;
    int answer, value;
  } cases[] = {{"12", 1, 12},   {"1.2E1", 1, 12},       {"-2147483646", 1, -2147483646},
               {"1.5", 0, -99}, {"2147483647", 0, -99}, {"-2147483647", 0, -99},
               {"1E99", 0, -99}};
  // "1.2E1" passes because its value is whole, however it is written.
  for (const auto& [text, answer, value] : cases) {
    int found = -99;
    EXPECT_EQ(ParseInteger(text, found), answer) << text;
    EXPECT_EQ(found, value) << text;
  }
}

}  // namespace
}  // namespace quandel
