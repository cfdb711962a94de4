/*
 * Gives GRUP cards straight to READGRUP and checks the rows, the sections added, the messages and
 * the result. GroupRun puts the cards into the groups list of the global CONVERSIONRUN and passes
 * their number as the estimate. Sections that a card names have to be in the model before read(),
 * since kinds are looked up while reading. Expected values are in the model's units, the cards in
 * those of the deck.
 */
#include "converters/deck/reader/sacs/group_cards.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

struct GroupRun : DeckRun {
  using DeckRun::DeckRun;
  int read(const std::vector<std::string>& lines) {
    std::vector<std::string>& cards = CONVERSIONRUN.cards(lists::groups);
    // A bare card heads the list as in a deck; rows come from the cards after it.
    cards = {"GRUP"};
    cards.insert(cards.end(), lines.begin(), lines.end());
    // One row per card is expected, so a pair that becomes one segment brings the warning about
    // the estimate.
    return READGRUP(model, static_cast<int>(lines.size()));
  }
  void section(std::string_view name, std::string_view kind, std::array<float, 6> dimension) {
    // 0 would mean that the table is full.
    EXPECT_NE(model.SECTIONLIST.add({.name = name, .kind = kind, .dimension = dimension}), 0);
  }
  const Group& group(int row) const { return model.GROUPLIST(row); }
  std::string sections() const {
    std::string names;
    // Names keep their padding to seven characters, so LEG shows with five blanks before the next
    // name's turn.
    for (const Section& section : model.SECTIONLIST) names += section.name.text() + " ";
    return names;
  }
};

// Sizes are in cm and the length in m in a deck with MN. Young's modulus is given; the yield
// stress stays blank and is that of steel.
std::string tube(std::string_view label, std::string_view diameter, std::string_view thickness,
                 std::string_view mark = "", std::string_view length = "") {
  return card({{1, "GRUP"},
               {6, label},
               {9, mark},
               {18, diameter},
               {24, thickness},
               {31, " 20.0"},
               {77, length}});
}
std::string named(std::string_view label, std::string_view section, std::string_view mark = "") {
  return card({{1, "GRUP"}, {6, label}, {9, mark}, {10, section}, {31, " 20.0"}});
}

// The card has a value in nearly all fields, and what it leaves blank shows the defaults: the
// second length factor and the factor in columns 65-69.
TEST(DeckGroupCards, EveryFieldOfAGroup) {
  GroupRun run;
  const std::string line = card({{1, "GRUP"},
                                 {6, "LG1"},
                                 {18, " 100.0"},
                                 {24, "   2.5"},
                                 {30, "T"},
                                 {31, " 20.0"},
                                 {36, "  8.0"},
                                 {41, " 35.5"},
                                 {46, "B"},
                                 {47, "1"},
                                 {48, " 5.0"},
                                 {52, " 0.8"},
                                 {60, "  6.0"},
                                 {70, "f"},
                                 {71, "  7.85"},
                                 {77, " 2.5"}});
  ASSERT_EQ(run.read({line}), 0) << run.screen.text();
  const Group& group = run.group(1);
  EXPECT_FLOAT_EQ(group.youngsModulus, 200000) << "kN/cm2 in thousands";
  // E 20.0 and G 8.0 mean a Poisson's ratio of 0.25. That brings a warning in the log, but the
  // result is still 0 and the value is kept.
  EXPECT_FLOAT_EQ(group.shearModulus, 80000);
  EXPECT_FLOAT_EQ(group.yieldStress, 355);
  EXPECT_EQ(group.classCode, 1);
  EXPECT_EQ(group.gapType, 2);
  // The blank second factor becomes -1.
  EXPECT_EQ(group.lengthFactor, (std::array{0.8F, -1.0F}));
  // A blank factor of a tube is 1.
  EXPECT_EQ(group.factor, 1);
  // A small f in column 70 counts like a capital.
  EXPECT_EQ(group.flooding, "GF");
  EXPECT_FLOAT_EQ(group.density, -7.85E-9F) << "below 0: not from an override";
  EXPECT_EQ(group.segmentLength, 2500);
  EXPECT_EQ(group.tubeDiameter, 1000);
  EXPECT_EQ(group.tubeThickness, 25);
  EXPECT_TRUE(group.section.blank());
  // For a tube the first length, 6.0 m, goes to the third entry. The 5.0 after the B is not used,
  // as tubes have no second length.
  EXPECT_EQ(group.checkLength, (std::array{0.0F, 0.0F, 6000.0F, 0.0F}));
  EXPECT_EQ(run.sections(), "G_1_LG1 ");

  GroupRun english("EN");
  ASSERT_EQ(english.read({card({{1, "GRUP"}, {6, "LG1"}, {31, " 29.0"}})}), 0);
  EXPECT_NEAR(english.group(1).youngsModulus, 199948, 1) << "ksi in thousands";
  // Neither the card nor the model has a density, so it is that of steel, 490 lb/ft3.
  EXPECT_FLOAT_EQ(english.group(1).density, -490 * 1.60185E-11F);

  GroupRun ofAluminium;
  // The density for members takes the place of steel's where the card has none; the 7.85 of LG2
  // goes before it.
  ofAluminium.model.MEMBDENS = 2.7E-9F;  // LDOPT
  ASSERT_EQ(ofAluminium.read({card({{1, "GRUP"}, {6, "LG1"}, {31, " 7.00"}}),
                              card({{1, "GRUP"}, {6, "LG2"}, {31, "20.50"}, {71, "  7.85"}})}),
            0);
  EXPECT_FLOAT_EQ(ofAluminium.group(1).density, -2.7E-9F);
  EXPECT_FLOAT_EQ(ofAluminium.group(2).density, -7.85E-9F);
}

// 2.504 cm is 25.04 mm, near enough to 25 to share G_1_LG1. The 3.0 of the third segment is not,
// and its name has the number of the segment, not of the section. LG2 is 800 by 20 mm and uses
// LEG, which was there before.
TEST(DeckGroupCards, EqualTubesShareASection) {
  GroupRun run;
  run.section("LEG", "TUB", {800, 20});
  ASSERT_EQ(run.read({tube("LG1", " 100.0", "   2.5"), tube("LG1", "100.00", " 2.504"),
                      tube("LG1", " 100.0", "   3.0"), tube("LG2", "  80.0", "   2.0")}),
            0);
  EXPECT_EQ(run.sections(), "LEG     G_1_LG1 G_3_LG1 ");
}

// The diameters run from 100 to 139 cm, so no two segments share a section. In base 36 ten is A
// and forty is 14 (36 + 4), which takes the place of the underscores.
TEST(DeckGroupCards, SegmentsBeyondTheNinthHaveNamesOfTheirOwn) {
  GroupRun run;
  std::vector<std::string> lines;
  for (int i = 0; i < 40; ++i) lines.push_back(tube("LG1", std::to_string(100 + i), "   2.5"));
  ASSERT_EQ(run.read(lines), 0);
  EXPECT_EQ(run.model.SECTIONLIST(10).name, "G_A_LG1");
  EXPECT_EQ(run.model.SECTIONLIST(40).name, "G014LG1");
  for (int row = 1; row <= 40; ++row) {
    // The search gives the first row with a name, so a name used twice would show here.
    EXPECT_EQ(run.model.SECTIONLIST.find(run.model.SECTIONLIST(row).name), row);
  }
}

// A segment is a mean with the next card for B and with the one before for E: 80 and 100 cm give
// 900 mm. In the longer group B and E span the same two cards, so the E row finds T_2_LG1 and adds
// no T_3_LG1. Neighbours count within a group alone: a B that is last keeps its own 800.
TEST(DeckGroupCards, TaperedSegmentsHaveTheMeanOfTheirEnds) {
  const struct {
    const char* what;
    std::vector<std::string> lines;
    std::vector<std::pair<std::string, float>> rows;  // section names and tube diameters
  } cases[] = {
      {"a group of a pair is one segment",
       {tube("LG1", "  80.0", "  2.0", "B", " 3.0"), tube("LG1", " 100.0", "  2.0", "E")},
       {{"T_1_LG1", 900}}},
      {"in a longer group each card is one",
       {tube("LG1", "  60.0", "  2.0"), tube("LG1", "  80.0", "  2.0", "B", " 3.0"),
        tube("LG1", " 100.0", "  2.0", "E"), tube("LG1", " 100.0", "  2.0")},
       {{"", 600}, {"T_2_LG1", 900}, {"T_2_LG1", 900}, {"", 1000}}},
      {"E begins with the card before it",
       {tube("LG1", "  50.0", "  2.0", "B"), tube("LG1", " 100.0", "  2.0"),
        tube("LG1", "  70.0", "  2.0", "E")},
       {{"T_1_LG1", 750}, {"", 1000}, {"T_3_LG1", 850}}},
      {"a segment follows the first card",
       {tube("LG1", "  80.0", "  2.0", "B"), tube("LG1", " 100.0", "  2.0")},
       {{"T_1_LG1", 900}, {"", 1000}}},
      {"only the second card",
       {tube("LG1", "  80.0", "  2.0"), tube("LG1", " 100.0", "  2.0", "E")},
       {{"", 800}, {"T_2_LG1", 900}}},
      {"another group follows",
       {tube("LG1", "  80.0", "  2.0", "B"), tube("LG2", " 100.0", "  2.0")},
       {{"T_1_LG1", 800}, {"", 1000}}},
      {"the deck ends", {tube("LG1", "  80.0", "  2.0", "B")}, {{"T_1_LG1", 800}}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    GroupRun run;
    ASSERT_EQ(run.read(test.lines), 0);
    ASSERT_EQ(run.model.GROUPLIST.size(), static_cast<int>(test.rows.size()));
    for (int row = 1; row <= run.model.GROUPLIST.size(); ++row) {
      // Tubes without a taper have a blank section name; tapered ones have both name and size.
      EXPECT_EQ(run.group(row).section.trimmed(), test.rows[row - 1].first);
      EXPECT_EQ(run.group(row).tubeDiameter, test.rows[row - 1].second);
    }
  }
  GroupRun run;
  // The E card has no length, so 3000 can come from the B card alone.
  ASSERT_EQ(run.read({tube("LG1", "  80.0", "  2.0", "B", " 3.0"), tube("LG1", "10", "2", "E")}),
            0);
  EXPECT_EQ(run.group(1).segmentLength, 3000) << "the first card has all else";
  EXPECT_EQ(run.lines(Output::check),
            "\nWarning: Estimated number of GRUP lines (2) does not match actual number (1).\n");
}

// W1 and B1 have the same dimensions, so just the kind keeps LG2 from a mean; it falls back on its
// own W1 and makes the result 1. NONE is neither in the model nor in the library, so LG3 has no
// section at either end. Both groups count as left out.
TEST(DeckGroupCards, TaperedSegmentsOfNamedSections) {
  GroupRun run;
  run.section("W1", "WF", {200, 10, 300, 8});
  run.section("W2", "WF", {300, 10, 500, 12});
  run.section("B1", "BOX", {200, 10, 300, 8});
  EXPECT_EQ(
      run.read({named("LG1", "W1", "B"), named("LG1", "W2", "E"), named("LG2", "W1", "B"),
                named("LG2", "B1", "E"), named("LG3", "NONE", "B"), named("LG3", "NONE", "E")}),
      1);
  // Row 4, after the three sections added above. 200 and 300 give 250, 300 and 500 give 400, 8 and
  // 12 give 10.
  const Section& mean = run.model.SECTIONLIST(4);
  EXPECT_EQ(mean.name, "T_1_LG1");
  EXPECT_EQ(mean.dimension, (std::array{250.0F, 10.0F, 400.0F, 10.0F, 0.0F, 0.0F}));
  EXPECT_EQ(run.group(1).section, "T_1_LG1");
  EXPECT_EQ(run.group(2).section, "W1") << "there is no mean of different kinds";
  EXPECT_TRUE(run.screen.has("No tapered section could be defined for GRUP LG2"))
      << run.screen.text();
  EXPECT_TRUE(run.screen.has("No tapered section could be defined for GRUP LG3"));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
}

TEST(DeckGroupCards, ABlankMaterialIsTheOneEnteredLast) {
  GroupRun run("EN");
  const std::string blank = card({{1, "GRUP LG1"}, {18, "  24.0"}, {24, "   0.5"}});
  std::string other = card({{1, "GRUP LG2"}, {18, "  24.0"}, {24, "   0.5"}, {31, "10.00"}});
  std::string third = blank;
  // Index 7 is column 8, the last character of the label: LG1 becomes LG3.
  third[7] = '3';
  ASSERT_EQ(run.read({blank, other, third}), 0);
  EXPECT_NEAR(run.group(1).youngsModulus, 199948, 1) << "29,000 ksi";
  EXPECT_NEAR(run.group(1).yieldStress, 248.2, 0.1) << "36 ksi";
  EXPECT_NEAR(run.group(2).youngsModulus, 68948, 1);
  // The third group has the 10.00 of LG2 and not steel's modulus: what was entered last holds
  // across groups.
  EXPECT_NEAR(run.group(3).youngsModulus, 68948, 1);
  // Taking over a material is told in the log, but nothing is lost by it.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
}

// LG1 has a cone as its first and as its third and last segment, and both are told. The cone of
// LG2 lies between two tubes, so no message names that group.
TEST(DeckGroupCards, ConesAtTheEndsOfAMemberAreNamed) {
  GroupRun run;
  run.section("C1", "CON", {800, 20, 1000});
  ASSERT_EQ(run.read({named("LG1", "C1"), tube("LG1", "80", "2"), named("LG1", "C1"),
                      tube("LG2", "80", "2"), named("LG2", "C1"), tube("LG2", "80", "2")}),
            0);
  EXPECT_TRUE(run.screen.has("GRUP LG1   . Cone defined at first segme"));
  EXPECT_TRUE(run.screen.has("GRUP LG1   . Cone defined at last member"));
  EXPECT_FALSE(run.screen.has("LG2"));
}

TEST(DeckGroupCards, WhatEndsTheReading) {
  GroupRun damaged;
  EXPECT_EQ(damaged.read({tube("LG1", "1x0", "2")}), -1);
  EXPECT_TRUE(damaged.screen.has("Error: Reading GRUP from scratch file"));
  // Room for two rows. The three tubes are equal and share one section, so it is the groups that
  // run out. The row of LG3 is added after the loop, which makes this a check of the last look at
  // the flag.
  GroupRun full("MN", 2);
  EXPECT_EQ(full.read({tube("LG1", "80", "2"), tube("LG2", "80", "2"), tube("LG3", "80", "2")}),
            -1);
  EXPECT_TRUE(full.screen.has("Maximum number of groups or sections ( 2 ) exceeded"));
}

// LG2 stands between the two, so the second LG1 is a new group and not a further segment. The
// result stays 0; the count and the message tell of it.
TEST(DeckGroupCards, AGroupThatIsDefinedAgainCounts) {
  GroupRun run;
  ASSERT_EQ(run.read({tube("LG1", " 100.0", "   2.5"), tube("LG2", " 100.0", "   2.5"),
                      tube("LG1", " 200.0", "   2.5")}),
            0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  EXPECT_NE(run.lines(Output::check).find("GRUP LG1 is defined again"), std::string::npos);
}

}  // namespace
}  // namespace quandel::deck
