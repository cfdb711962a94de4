/*
 * Checks the text operations with small tables and sequences of calls. Since edited fields keep
 * their width, the blanks in the expected texts matter as much as the letters. Several cases put a
 * NUL among the trailing blanks, because the functions treat it like a blank. Word lookup and
 * label shortening, which work on abbreviated words, are covered here too.
 */
#include "foundation/text/text_editing.h"

#include <gtest/gtest.h>

using namespace quandel;
using namespace std::string_literals;

TEST(TextEditing, OperationWords) {
  const struct {
    std::string text, operation, expected;
  } cases[] = {
      {"aB-c1", "Upper", "AB-C1"},
      {"aB-C1", "lower", "ab-c1"},
      {"  AB  ", "LEFT", "AB    "},
      {"AB ", "Left", "AB "},
      {" AB   ", "Right", "    AB"},
      {"AB\0 "s, "Right", "  AB"},
      {"ABC       ", "Centre", "   ABC    "},
      {"ABC       ", "CENTERL", "    ABC   "},
      {"TOP-DECK B2C", "Initial", "Top-deck B2c"},
      {"TOP DECk", "Initial", "TOP DECk"},
      {" A B  C ", "+H", " A-B--C "},
      {"-A-B- ", "-H", "-A B- "},
      {"\tA\tB", "-Tab", " A B"},
      {"A.B,C.", "X:.,", "ABC   "},
      {"aB", "Nothing", "aB"},
      {"", "+H", ""},
      {"  ", "Centre", "  "},
  };
  for (const auto& [text, operation, expected] : cases) {
    // TXEDIT changes its argument, so it works on a copy and the message can still show the
    // original text.
    std::string edited = text;
    TXEDIT(edited, operation);
    EXPECT_EQ(edited, expected) << operation << " of '" << text << "'";
  }
}

TEST(TextEditing, LookUpTakesAbbreviationsOfEachPart) {
  const std::vector<std::string> words = {"DISPLAY-DEVICE", "DISPLAY-COLOUR", "ONWARDS", "ON",
                                          "SET"};
  // Both DISPLAY names begin with D, and two candidates are answered as -2.
  EXPECT_EQ(TXFIND("D", words), -2);
  // The hyphen ends the abbreviated first part, so the c is compared with the C of COLOUR, which
  // rules out DISPLAY-DEVICE. Case does not count.
  EXPECT_EQ(TXFIND("d-c", words), 2);
  EXPECT_EQ(TXFIND("DISP-DEV ", words), 1);
  EXPECT_EQ(TXFIND("ON", words), 4) << "an exact word wins over an abbreviation before it";
  EXPECT_EQ(TXFIND("SETS", words), 5) << "a word that goes on behind the item";
  EXPECT_EQ(TXFIND("X", words), 0);
  EXPECT_EQ(TXFIND("D-X", words), 0);
  EXPECT_EQ(TXFIND("D", {}), 0);
}

TEST(TextEditing, ListingColumnsAndAppendedTexts) {
  std::string line(12, '.');
  int column = 2;
  // The line is cut to 2 columns, gets 1 blank and AB, and is filled to 12 again. The position
  // moves by 1 + 4 to 7, although AB takes only 2 of its 4 columns.
  TXPUTF(line, column, 1, "AB", 4);
  EXPECT_EQ(line,
            ".."
            " AB"
            "       ");
  EXPECT_EQ(column, 7);
  // 7 columns and 9 digits make 16, so the line grows beyond its 12.
  TXPUTF(line, column, 0, "123456789", 9);
  EXPECT_EQ(line, ".. AB  123456789") << "a number is never cut at the end of the line";

  std::string text = "AB\0  "s;
  TXAPND(text, 1, "CD  ");
  EXPECT_EQ(text, "AB CD");
  // A negative number of blanks counts as 0, and the text grows from 5 to 7 characters.
  TXAPND(text, -3, "EF");
  EXPECT_EQ(text, "AB CDEF");
}

TEST(TextEditing, ItemsOfASeparatedText) {
  std::string item;
  // Leading and repeated separators make no empty items, so TWO is the second item and there is no
  // third.
  EXPECT_EQ(TXITEM(",,ONE,,TWO", 2, ",", item), 0);
  EXPECT_EQ(item, "TWO");
  EXPECT_EQ(TXITEM(",,ONE,,TWO", 3, ",", item), -1);
  EXPECT_EQ(item, "");
  EXPECT_EQ(TXITEM("ONE", 0, ",", item), 0);
  // The separator is matched as a whole: the comma without a blank in "B,C" does not split.
  EXPECT_EQ(TXITEM("A, B,C", 2, ", ", item), 0);
  EXPECT_EQ(item, "B,C");

  std::vector<std::string> items;
  int count = 0;
  EXPECT_EQ(TXSPLIT("A;B;C", ";", 5, count, items), -1);
  EXPECT_EQ(items, (std::vector<std::string>{"A", "B", "C"}));
  EXPECT_EQ(TXSPLIT("A;B;C", ";", 2, count, items), 0) << "there are more than asked for";
  EXPECT_EQ(count, 2);
  EXPECT_EQ(items.size(), 2u);
  // Without a separator the whole text is a single item.
  EXPECT_EQ(TXSPLIT("A;B", "", 5, count, items), -1);
  EXPECT_EQ(count, 1);
}

TEST(TextEditing, QuotesForACommandLine) {
  const std::pair<std::string, std::string> cases[] = {
      {"PLAIN", "PLAIN"}, {"A B ", "'A B'"}, {"O'NEIL X", "'O''NEIL X'"},
      {"'A B'", "'A B'"}, {" A", "' A'"},    {"", ""},
      {"IT'S", "IT'S"},
  };
  for (const auto& [text, expected] : cases) {
    std::string quoted;
    // A blank in front calls for quotes while blanks at the end are dropped, and an apostrophe
    // alone does not lead to quoting.
    TXQUOT(text, quoted);
    EXPECT_EQ(quoted, expected);
  }
}

TEST(TextEditing, LabelsAreShortenedAtTheirLongestWords) {
  const struct {
    std::string text;
    int width;
    std::string expected;
  } cases[] = {
      {"DISPLACEMENTS", 5, "DISPLACEMENTS"},           // a single word stays
      {"TOP DECK", 8, "TOP DECK"},                     // fits
      {"DISPLACEMENT RESULT", 15, "DISPLACE RESULT"},  // 12 + 6: the longest gives all 4
      {"ELEMENT STRESSES", 11, "ELEME STRES"},         // 8 to 7, then 4 off two words of 7
      {"ELEMENT PRESSED", 12, "ELEMEN PRESS"},         // 3 off: the later word gives one more
      {"ELEMENT-STRESSES  NOW", 5, "ELEM-STRE NOW"},   // no word goes below 4
  };
  for (const auto& [text, width, expected] : cases) {
    std::string label = text;
    TXSHRT(label, width);
    // The field keeps its width, so the expected label is filled with blanks to the length of the
    // original.
    EXPECT_EQ(label, expected + std::string(text.size() - expected.size(), ' '));
  }
}
