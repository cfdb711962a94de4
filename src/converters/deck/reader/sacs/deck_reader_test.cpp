#include "converters/deck/reader/sacs/deck_reader.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/sacs/pre_passes.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

std::string jointCard(std::string_view name, std::string_view x) {
  return card({{1, "JOINT"}, {7, name}, {12, x}});
}

struct DeckReading : DeckRun {
  int read(const std::vector<std::string>& lines) {
    DECKUNITS.deck = {card({{1, "LDOPT"}, {53, "MN"}})};
    DECKUNITS.deck.insert(DECKUNITS.deck.end(), lines.begin(), lines.end());
    EXPECT_EQ(COUNTLOADS(model), 0);
    return READSACS(model);
  }
};

TEST(DeckReadingOrder, ADeckFillsTheModel) {
  DeckReading run;
  ASSERT_EQ(
      run.read({"JOINT", jointCard(" 101", "   0.0"), jointCard(" 102", "  10.0"), "MEMBER",
                "MEMBER  101 102 LG1", "GRUP",
                card({{1, "GRUP"}, {6, "LG1"}, {18, "  80.0"}, {24, "   2.0"}, {31, " 20.0"}}),
                "LOAD", "LOADCN D-1",
                card({{1, "LOAD Z"}, {8, " 101"}, {17, "   1.0"}, {61, "GLOB JOIN"}}), "END"}),
      0)
      << run.screen.text();
  for (const char* line : {"Finished reading      2 joints", "Finished reading      1 members",
                           "Finished reading      1 grups", "     1 new pipe sections defined",
                           "Finished reading      1 load cases"}) {
    EXPECT_TRUE(run.screen.has(line)) << line << "\n" << run.screen.text();
  }
  EXPECT_FALSE(run.screen.has("Reading plates"));
  EXPECT_EQ(run.model.LOADCASES(1).loads.at(0).value[0], 1000);
  EXPECT_EQ(run.lines(Output::nameMap), "D-1 ; DN1 ;\n");
}

TEST(DeckReadingOrder, MembersOfMergedJointsHangOnTheOneThatStays) {
  DeckReading run;
  ASSERT_EQ(run.read({"JOINT", jointCard("   1", "  0.00"), jointCard("   2", " 0.005"),
                      jointCard("   3", " 0.010"), jointCard("   4", "  10.0"),
                      jointCard("   5", "10.005"), "MEMBER", "MEMBER    2   3LG1",
                      "MEMBER    1   2LG1", "MEMBER    4   5LG1", "MEMBER    3   5LG1"}),
            0)
      << run.screen.text();
  ASSERT_EQ(run.model.MEMBERLIST.size(), 1);
  EXPECT_EQ(run.model.MEMBERLIST(1).deckEnd, (std::array{1, 4}));
  EXPECT_EQ(run.model.MEMBERLIST(1).end[0].text(), "    1");
  EXPECT_EQ(run.model.MEMBERLIST(1).end[1].text(), "    4");
}

TEST(DeckReadingOrder, ALoadCaseWithTheNameOfAnotherIsNamed) {
  DeckReading run;
  ASSERT_EQ(run.read({"JOINT", jointCard(" 101", "   0.0"), "LOAD", "LOADCN   1", "LOADCN   2",
                      "LOADCN1"}),
            0);
  EXPECT_EQ(run.model.LOADCASES.size(), 3);
  EXPECT_EQ(DECKUNITS.leftOut, 1);
  EXPECT_NE(run.lines(Output::log).find("has the name of load case 1,"), std::string::npos);
}

TEST(DeckReadingOrder, AReaderThatFailsEndsTheReading) {
  DeckReading run;
  EXPECT_EQ(run.read({"JOINT", jointCard(" 101", " 1.0.0"), "GRUP", "GRUP LG1"}), -1);
  EXPECT_FALSE(run.screen.has("Finished reading"));
  EXPECT_FALSE(run.screen.has("Reading grups"));
}

}  // namespace
}  // namespace quandel::deck
