/*
 * Runs the naming of load cases on short lists of names. The names go into LoadNames first and the
 * cards then pass through RENAMELC one by one, since both the full list and the order decide the
 * result. Further tests look names up as other cards would, compare the report text for text, and
 * step names upwards.
 */
#include "converters/deck/reader/load_case_names.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckLoadCaseNames, SpecialCharactersGoAndNamesStayUnique) {
  struct Case {
    std::vector<std::string> names, used;
  };
  // A.B yields to the later APB, which is in the list from the start. With ABN and AB1 to AB9
  // taken, AB- needs counter 10, which covers two characters and gives A10.
  const Case cases[] = {
      {{"A.B"}, {"APB "}},
      {{"LC-1"}, {"LCN1"}},
      {{"A.B", "APB"}, {"A1B ", "APB "}},
      {{"LC1-", "LC1N"}, {"LC11", "LC1N"}},
      {{"A.B", "A.B"}, {"APB ", "A1B "}},
      {{"AB-", "ABN", "AB1", "AB2", "AB3", "AB4", "AB5", "AB6", "AB7", "AB8", "AB9"},
       {"A10 ", "ABN ", "AB1 ", "AB2 ", "AB3 ", "AB4 ", "AB5 ", "AB6 ", "AB7 ", "AB8 ", "AB9 "}},
      {{" AB ", "A B", "a1"}, {" AB ", "A B ", "a1  "}},
      {{"A_B", "~"}, {"A_B ", "_   "}},
  };
  for (const Case& test : cases) {
    LoadNames names;
    RenamedCases renamed;
    bool changed = false;
    for (const std::string& name : test.names) names.add(name);
    for (std::size_t i = 0; i < test.names.size(); ++i) {
      std::string card = "LOADCN" + test.names[i];
      RENAMELC(names, renamed, card, changed);
      EXPECT_EQ(nameOfCase(card), test.used[i]);
      EXPECT_EQ(names(static_cast<int>(i) + 1).text(), test.used[i]);
    }
  }
}

TEST(DeckLoadCaseNames, CardsFindTheNameInUse) {
  const DeckRun run;
  LoadNames names;
  for (const char* name : {"STRM", "A.B", "  AB"}) names.add(name);
  RenamedCases renamed;
  bool changed = false;
  // NEW is not in the list, so RENAMELC returns before it records anything. STRM is recorded but
  // needs no new name. Neither may set the flag.
  std::string unknown = "LOADCN NEW", plain = "LOADCNSTRM", special = "LOADCNA.B    12.0";
  RENAMELC(names, renamed, unknown, changed);
  RENAMELC(names, renamed, plain, changed);
  EXPECT_FALSE(changed);
  RENAMELC(names, renamed, special, changed);
  EXPECT_TRUE(changed);
  EXPECT_EQ(special, "LOADCNAPB    12.0");

  LoadName used;
  // The leading blank does not matter, as the table is searched by the left-justified name.
  EXPECT_TRUE(NEWLCNAME(" A.B", renamed, used));
  EXPECT_EQ(used.text(), "APB ");
  EXPECT_FALSE(NEWLCNAME("  XX", renamed, used));
  EXPECT_EQ(used.text(), "  XX");
  EXPECT_EQ(FINDLCNAME("AB", names), 3);
  EXPECT_EQ(FINDLCNAME("ab", names), -99);

  reportRenamed("load case", renamed.changed());
  EXPECT_EQ(run.lines(Output::log),
            "\nChanged load case names due to special characters:\nOriginal name    New name\n"
            "-------------------------\n         A.B         APB \n");
  EXPECT_EQ(run.lines(Output::nameMap), "A.B ; APB ;\n");
}

TEST(DeckLoadCaseNames, TheNameBehindAnother) {
  // A blank result means that there is no next name: the letter would pass Z, the number would
  // need a fifth character, or there is nothing to count.
  const struct {
    const char* name;
    int steps;
    const char* next;
  } cases[] = {{"9", 1, "10  "},   {"   9", 1, "  10"}, {"A", 1, "B   "},    {"1", 4, "5   "},
               {"W09", 1, "W10 "}, {"ST1A", 1, "ST1B"}, {"EX1+", 1, "EX2+"}, {"a", 2, "c   "},
               {"Z", 1, "    "},   {"W999", 1, "    "}, {"+", 1, "    "},    {"Y", 8, "    "}};
  for (const auto& test : cases) {
    EXPECT_EQ(nextName(test.name, test.steps).text(), test.next) << test.name;
  }
}

}  // namespace
}  // namespace quandel::deck
