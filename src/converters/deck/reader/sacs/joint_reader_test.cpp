/*
 * Checks how JOINT cards become joints, supports and springs. Each test fills the joint list of a
 * DeckRun, calls READJOIN and looks at JOINTLIST and SUPPORTLIST, whose rows count from 1, and at
 * the lines written for the user. Many cases depend on the order of the cards, since spring and
 * preset cards refer to a joint defined before them. The count of left out cards shows whether a
 * card was dropped or reported.
 */
#include "converters/deck/reader/sacs/joint_reader.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Six numbers of 7 columns from column 12 on.
std::string jointCard(std::string_view name, std::string_view numbers, std::string_view fixity) {
  // The name has the four columns 7 to 10, so a right justified 101 is written with one blank in
  // front.
  return card({{1, "JOINT"}, {7, name}, {12, numbers}, {55, fixity}});
}
// Three coarse coordinates and the fine part of the first: 10 m and 12.5 cm, or 10 ft and 12.5 in.
constexpr std::string_view tenTwenty = "   10.0   20.0  -30.0   12.5";
constexpr std::string_view thousand = "   1000";

using Six = std::array<float, 6>;

TEST(DeckJointReader, CoordinatesAreMillimetres) {
  struct Case {
    std::string_view units;
    Vector at;
  };
  // The English x is (10 * 12 + 12.5) * 25.4 = 3365.5 mm, and y is 20 * 304.8 = 6096 mm.
  for (const auto& [units, at] :
       {Case{"MN", {10125, 20000, -30000}}, Case{"EN", {3365.5F, 6096, -9144}}}) {
    DeckRun run(units);
    run.cards(lists::joints, {"JOINT", jointCard(" 101", tenTwenty, "111000")});
    EXPECT_EQ(READJOIN(run.model), 0);
    const Joint& joint = run.model.JOINTLIST(1);
    EXPECT_EQ(joint.name.text(), "  101");
    for (int i = 0; i < 3; ++i) EXPECT_FLOAT_EQ(joint.at[i], at[i]);
    EXPECT_EQ(run.model.SUPPORTLIST(1).name, joint.name);
    EXPECT_EQ(run.model.SUPPORTLIST(1).fixity, (Six{1, 1, 1, 0, 0, 0}));
    // The joint lies at a z of -30, below the water surface, which clears the flag.
    EXPECT_FALSE(CONVERSIONRUN.ALLDRY);
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
}

TEST(DeckJointReader, AJointIsDefinedOnce) {
  DeckRun run;
  // The second card repeats the position and only brings a support, which is accepted. The third
  // moves the joint and the fourth brings a second support; both are left out.
  run.cards(lists::joints,
            {"JOINT", jointCard(" 101", tenTwenty, ""), jointCard(" 101", tenTwenty, "111000"),
             jointCard(" 101", thousand, ""), jointCard(" 101", tenTwenty, "111111")});
  ASSERT_EQ(READJOIN(run.model), 0);
  ASSERT_EQ(run.model.JOINTLIST.size(), 1);
  EXPECT_FLOAT_EQ(run.model.JOINTLIST(1).at[0], 10125);
  ASSERT_EQ(run.model.SUPPORTLIST.size(), 1) << "a card may add a support to a joint";
  EXPECT_EQ(run.model.SUPPORTLIST(1).fixity, (Six{1, 1, 1, 0, 0, 0}));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
}

TEST(DeckJointReader, FixityFields) {
  struct Case {
    std::string_view field;
    int supports;
    Six fixity;
    int leftOut = 0;
  };
  // Blank and 000000 give no support at all, whereas 222222 gives one that is free in all
  // directions and ready for a spring. Lower case words count as well, and an unknown word still
  // adds a support but is reported.
  const Case cases[] = {
      {"", 0, {}},
      {"000000", 0, {}},
      {"FIXED", 1, {1, 1, 1, 1, 1, 1}},
      {"pinned", 1, {1, 1, 1, 0, 0, 0}},
      {"PILEHD", 1, {1, 1, 1, 1, 1, 1}},
      {"001001", 1, {0, 0, 1, 0, 0, 1}},
      {"222222", 1, {}},
      {"FIXDE", 1, {}, 1},
  };
  for (const Case& test : cases) {
    DeckRun run;
    run.cards(lists::joints, {"JOINT", jointCard("1", tenTwenty, test.field)});
    EXPECT_EQ(READJOIN(run.model), 0);
    ASSERT_EQ(run.model.SUPPORTLIST.size(), test.supports) << test.field;
    if (test.supports > 0) {
      EXPECT_EQ(run.model.SUPPORTLIST(1).fixity, test.fixity) << test.field;
    }
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << test.field;
  }
  DeckRun run;
  // With this option a pile head keeps its joint and gets no support.
  CONVERSIONRUN.PILEHDOPT = 1;
  run.cards(lists::joints, {"JOINT", jointCard("1", tenTwenty, "PILEHD")});
  EXPECT_EQ(READJOIN(run.model), 0);
  EXPECT_TRUE(run.model.SUPPORTLIST.empty());
}

TEST(DeckJointReader, ASpringBelongsToTheJointItsCardNames) {
  DeckRun run;
  // The spring cards come after all joints and in another order, so a reader that used the last
  // joint would fail. Joint 103 has no support until its spring makes row 3, and 999 has no joint
  // card.
  run.cards(lists::joints,
            {"JOINT", jointCard(" 101", tenTwenty, "222222"), jointCard(" 102", tenTwenty, "FIXED"),
             jointCard(" 103", tenTwenty, ""), jointCard(" 101", thousand, "ELASTI"),
             jointCard(" 103", thousand, "ELASTI"), jointCard(" 999", thousand, "ELASTI")});
  EXPECT_EQ(READJOIN(run.model), 0);
  const auto& supports = run.model.SUPPORTLIST;
  ASSERT_EQ(supports.size(), 3);
  EXPECT_TRUE(supports(1).spring);
  EXPECT_FLOAT_EQ(supports(1).stiffness[0], 1000);
  EXPECT_FALSE(supports(2).spring);
  EXPECT_EQ(supports(2).fixity, (Six{1, 1, 1, 1, 1, 1}));
  EXPECT_EQ(supports(3).name.text(), "  103");
  EXPECT_NE(run.lines(Output::check).find("Joint  999 has ELASTI but no JOINT card"),
            std::string::npos);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckJointReader, StiffnessesAreNewtonsAndMillimetres) {
  // The first number is a translation and the fourth a rotation, which convert differently.
  const std::string spring = jointCard("1", "    100      0      0    100", "ELASTI");
  for (const auto& [units, force, moment] :
       {std::tuple{"MN", 100.0F, 1.0E8F}, std::tuple{"EN", 17.51268F, 11298.479F}}) {
    DeckRun run(units);
    run.cards(lists::joints, {"JOINT", jointCard("1", tenTwenty, "222222"), spring});
    EXPECT_EQ(READJOIN(run.model), 0);
    EXPECT_FLOAT_EQ(run.model.SUPPORTLIST(1).stiffness[0], force);
    EXPECT_FLOAT_EQ(run.model.SUPPORTLIST(1).stiffness[3], moment);
  }
}

TEST(DeckJointReader, APresetBecomesAStiffSpringAndIsNamed) {
  DeckRun run;
  // Preset and spring both act on the third direction, the spring with a value of 50 from column
  // 26 on.
  run.cards(lists::joints,
            {"JOINT", jointCard(" 101", tenTwenty, "222222"),
             jointCard(" 101", "                  2.5", "PERSET"),
             card({{1, "JOINT"}, {7, " 101"}, {26, "     50"}, {55, "ELASTI"}, {73, "LOC1"}})});
  EXPECT_EQ(READJOIN(run.model), 0);
  // The large stiffness replaces the 50 of the card.
  EXPECT_EQ(run.model.SUPPORTLIST(1).stiffness, (Six{0, 0, 1.0E12F, 0, 0, 0}));
  // The whole text is compared, so the order counts too: the preset when it is read, then its
  // conversion, then the local system.
  EXPECT_EQ(run.lines(Output::check),
            "JOINT  101    0.00   0.00   2.50   0.00   0.00   0.00 PERSET\n"
            "PERSET in combination with ELASTI detected. PERSET converted to ELASTI spring with "
            "large stiffness.\n"
            "Joint  101 has ELASTI with local coordinate system which must manually be assigned\n");
  EXPECT_NE(run.lines(Output::log).find("PERSET data converted to stiff spring"),
            std::string::npos);
  EXPECT_NE(run.lines(Output::log).find("ELASTI with local coordinate"), std::string::npos);
}

TEST(DeckJointReader, ASpringTakesThePlaceOfTheSupportInItsOwnDirection) {
  DeckRun run;
  // Joint 1 gives up its hold in the third direction only. For joint 2 the F holds like a 1, and
  // the spring frees the first direction, leaving the second and third held.
  run.cards(lists::joints,
            {"JOINT", jointCard("1", tenTwenty, "PINNED"),
             jointCard("1", "      0      0    100", "ELASTI"), jointCard("2", tenTwenty, "1F1000"),
             jointCard("2", "    100      0      0", "ELASTI")});
  EXPECT_EQ(READJOIN(run.model), 0);
  EXPECT_EQ(run.model.SUPPORTLIST(1).fixity, (Six{1, 1, 0, 0, 0, 0}));
  EXPECT_FLOAT_EQ(run.model.SUPPORTLIST(1).stiffness[2], 100);
  EXPECT_EQ(run.model.SUPPORTLIST(2).fixity, (Six{0, 1, 1, 0, 0, 0}));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
}

TEST(DeckJointReader, EachJointHasItsOwnPresets) {
  DeckRun run;
  // Joint 1 has a spring card without numbers, which still turns its preset into a spring. Joint 2
  // spreads its presets over two cards that add up, and keeps its own stiffness of 100 in the
  // first direction.
  run.cards(
      lists::joints,
      {"JOINT", jointCard("1", tenTwenty, "111000"), jointCard("1", "    2.5", "PERSET"),
       jointCard("1", "", "ELASTI"), jointCard("2", tenTwenty, "111000"),
       jointCard("2", "      0    2.5", "PERSET"),
       jointCard("2", "      0      0    2.5", "PERSET"), jointCard("2", "    100", "ELASTI")});
  EXPECT_EQ(READJOIN(run.model), 0);
  EXPECT_EQ(run.model.SUPPORTLIST(1).stiffness, (Six{1.0E12F}));
  EXPECT_EQ(run.model.SUPPORTLIST(2).stiffness, (Six{100, 1.0E12F, 1.0E12F}));
}

TEST(DeckJointReader, LimitsAndBadCardsStopTheConversion) {
  // The second argument limits the joint table to two rows.
  DeckRun run("MN", 2);
  run.cards(lists::joints,
            {"JOINT", jointCard("1#1", tenTwenty, ""), jointCard("2", tenTwenty, "")});
  EXPECT_EQ(READJOIN(run.model), 0);
  EXPECT_TRUE(run.screen.has("Warning: JOINT 1#1    contains special characters"));
  // The model still holds two joints from the first call, so this one finds the table full. The
  // special character before it was only a warning.
  run.cards(lists::joints, {"JOINT", jointCard("3", tenTwenty, "")});
  EXPECT_EQ(READJOIN(run.model), -1);
  EXPECT_TRUE(run.screen.has("Max number of JOINT cards (      2 )   exceeded."));

  DeckRun other;
  // The damaged number is the second one, and the message has to point at its columns.
  other.cards(lists::joints, {"JOINT", jointCard("1", "   10.0   2x.0", "")});
  EXPECT_EQ(READJOIN(other.model), -1);
  EXPECT_TRUE(other.screen.has("Error: Reading JOINT from scratch file"));
  EXPECT_TRUE(other.screen.has("Columns 19 to 25")) << other.screen.text();
}

}  // namespace
}  // namespace quandel::deck
