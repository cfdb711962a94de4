/*
 * Runs the two plate readers over small decks and checks the rows, warnings and counts they leave
 * behind. A DeckRun has the model and the text that was put out, and its cards function takes the
 * lines for one reader, head line first. Where plates refer to groups, READPGRUP runs before
 * READPLATE on the same model. Rows count from 1 in the order in which they were added, so the
 * expected row numbers depend on the order of the cards.
 */
#include "converters/deck/reader/sacs/plate_reader.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Values are padded to the width of their field, as a text starts at the given column: six
// characters from column 11 end at 16. Modulus and yield stress are the same on each card, so two
// groups differ only by the arguments.
std::string groupCard(std::string_view label, std::string_view thickness, std::string_view type,
                      std::string_view ratio = "  0.30", std::string_view density = "    7.85") {
  return card({{1, "PGRUP"},
               {7, label},
               {11, thickness},
               {17, type},
               {18, "  20.0"},
               {24, ratio},
               {30, "  35.5"},
               {73, density}});
}

// Corners are one text with four characters for each joint. Without a thickness the material stays
// blank too, and the plate depends on its label or on the plate before. With one, the material is
// that of groupCard.
std::string plateCard(std::string_view name, std::string_view corners, std::string_view label,
                      std::string_view thickness = "") {
  return card({{1, "PLATE"},
               {7, name},
               {12, corners},
               {28, label},
               {33, thickness},
               {48, thickness.empty() ? "" : "   20.0"},
               {55, thickness.empty() ? "" : " 0.30"},
               {60, thickness.empty() ? "" : " 35.5"},
               {70, thickness.empty() ? "" : " 7.85"}});
}

TEST(DeckPlateReader, GroupsWithEqualPropertiesBecomeOne) {
  DeckRun run;
  // P02 is merged because its type i is read as I. The others differ from P01 in one value each:
  // type, a thickness of 10.1 against 10, density twice, and ratio. That leaves P01, P03, P04,
  // P05, P06 and P07 as rows 1 to 6.
  run.cards(lists::plateGroups,
            {"PGRUP", groupCard("P01", "   1.0", "I"), groupCard("P02", "   1.0", "i"),
             groupCard("P03", "   1.0", "X"), groupCard("P04", "  1.01", "I"),
             groupCard("P05", "   1.0", "I", "  0.30", "    2.70"),
             groupCard("P06", "   1.0", "I", "  0.30", "     0.5"),
             groupCard("P07", "   1.0", "I", "  0.20")});
  int count = 0;
  ASSERT_EQ(READPGRUP(run.model, count), 0) << run.screen.text();
  EXPECT_EQ(count, 7);
  ASSERT_EQ(run.model.PGRUPLIST.size(), 6) << "P02 is like P01";
  EXPECT_FLOAT_EQ(run.model.PGRUPLIST(6).poissonsRatio, 0.2F);
  const PlateGroup& first = run.model.PGRUPLIST(1);
  EXPECT_EQ(first.thickness, 10);
  // The deck's 20.0 is multiplied by 10000 and the yield stress of 35.5 by 10.
  EXPECT_FLOAT_EQ(first.youngsModulus, 200000);
  EXPECT_FLOAT_EQ(first.yieldStress, 355);
  EXPECT_FLOAT_EQ(first.density, 7.85E-9F);
  ASSERT_EQ(run.model.PGRUPTYPE.size(), 1);
  EXPECT_EQ(run.model.PGRUPTYPE(1).merged, "P02");
  EXPECT_EQ(run.model.PGRUPTYPE(1).kept, "P01");
  // Row 5 is P06, whose 0.5 is below 1.
  EXPECT_EQ(run.model.PGRUPLIST(5).density, 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "the density below 1";
}

TEST(DeckPlateReader, APlateThatStandsThereAgainIsNamed) {
  DeckRun run;
  const std::string plate = plateCard("P1", "   1   2   3", "", "   1.0");
  // P2 has the same corners and thickness but another name, so it is no repetition. Only the third
  // plate repeats a card.
  run.cards(lists::plates, {"PLATE", plate, plateCard("P2", "   1   2   3", "", "   1.0"), plate});
  ASSERT_EQ(READPLATE(run.model), 0) << run.screen.text();
  EXPECT_EQ(run.model.PLATELIST.size(), 3);
  // The repeated card is converted like the others, so it does not count as left out.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  EXPECT_EQ(run.lines(Output::check),
            "Warning: PLATE stands in the deck again. Each one is a plate:\n" + plate + "\n");
}

TEST(DeckPlateReader, PlatesWithoutAGroupShareOne) {
  DeckRun run;
  run.cards(lists::plateGroups, {"PGRUP", groupCard("P01", "   1.0", "I")});
  int count = 0;
  ASSERT_EQ(READPGRUP(run.model, count), 0);
  // P01 has row 1 with a thickness of 10. A2 adds row 2 with 20 and A3 finds it, A4 finds row 1,
  // and A5 adds row 3 with 30 in spite of its label.
  run.cards(lists::plates,
            {"PLATE", plateCard("A1", " 101 102 103 104", "P01"),
             plateCard("A2", " 101 102 103 103", "", "   2.0"),
             plateCard("A3", " 101 102 103", "", "   2.0"),
             plateCard("A4", " 101 102 103", "", "   1.0"), "PLATE OFFSETS   1.0",
             "PLATE  OFFSETS  1.0", plateCard("A5", " 101 102 103", "P01", "   3.0")});
  ASSERT_EQ(READPLATE(run.model), 0) << run.screen.text();
  const auto& plates = run.model.PLATELIST;
  ASSERT_EQ(plates.size(), 5);
  EXPECT_EQ(plates(1).name.text(), "   A1");
  EXPECT_EQ(plates(1).corner[3].text(), "  104");
  EXPECT_EQ(plates(1).group, "P01");
  // The card repeats 103 as its fourth corner.
  EXPECT_TRUE(plates(2).corner[3].blank());
  EXPECT_EQ(plates(2).groupRow, 2);
  EXPECT_EQ(plates(3).groupRow, 2);
  EXPECT_EQ(plates(4).groupRow, 1) << "any group with these properties serves";
  ASSERT_EQ(run.model.PGRUPLIST.size(), 3);
  EXPECT_TRUE(run.model.PGRUPLIST(2).label.blank());
  EXPECT_EQ(plates(5).groupRow, 3);
  EXPECT_EQ(run.model.PGRUPLIST(3).thickness, 30) << "its own thickness, not that of its group";
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Plate offsets cannot be converted !\nPLATE OFFSETS   1.0\n"
            "Warning: Plate offsets cannot be converted !\nPLATE  OFFSETS  1.0\n");
  // Both offsets cards count, whatever the blanks between their words.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
}

TEST(DeckPlateReader, BlankFieldsHaveAMeaning) {
  DeckRun run("EN");
  // Set before the groups are read, because it is the density that a group without one receives.
  run.model.MEMBDENS = 8.0E-9F;
  // P01 has no modulus or yield stress, and its density of 0.00 gives way to the usual one. P02
  // has a modulus and a density of its own.
  run.cards(lists::plateGroups,
            {"PGRUP", card({{1, "PGRUP P01"}, {11, "   0.5"}, {73, "    0.00"}}),
             card({{1, "PGRUP P02"}, {11, "   1.0"}, {18, "  10.0"}, {73, "   165.0"}})});
  int count = 0;
  ASSERT_EQ(READPGRUP(run.model, count), 0);
  const PlateGroup& steel = run.model.PGRUPLIST(1);
  EXPECT_NEAR(steel.youngsModulus, 199948, 1);  // 29,000 ksi
  EXPECT_NEAR(steel.yieldStress, 248.2, 0.1);   // 36 ksi
  EXPECT_FLOAT_EQ(steel.density, 8.0E-9F) << "that of the LDOPT card";
  const std::string corners = " 101 102 103";
  // A2 follows A1 into P02, 1.0 inch or 25.4 mm. A3 has its own 2.0 inches with the material of
  // P02, and A4 follows A3. A5 has neither label nor material and becomes steel. A6 changes only
  // the ratio of P02.
  run.cards(lists::plates, {"PLATE", card({{1, "PLATE   A1"}, {12, corners}, {28, "P02"}}),
                            card({{1, "PLATE   A2"}, {12, corners}}),
                            card({{1, "PLATE   A3"}, {12, corners}, {28, "P02"}, {33, "   2.0"}}),
                            card({{1, "PLATE   A4"}, {12, corners}}),
                            card({{1, "PLATE   A5"}, {12, corners}, {33, "  0.25"}}),
                            card({{1, "PLATE   A6"}, {12, corners}, {28, "P02"}, {55, " 0.20"}})});
  ASSERT_EQ(READPLATE(run.model), 0);
  const auto groupOf = [&run](int plate) {
    // Some of these plates have a label and others a row; plateGroupRow finds the group for both.
    return run.model.PGRUPLIST(plateGroupRow(run.model, run.model.PLATELIST(plate)));
  };
  EXPECT_EQ(groupOf(2).thickness, 25.4F) << "the properties of the plate before";
  for (const int plate : {3, 4}) {
    EXPECT_EQ(groupOf(plate).thickness, 50.8F);
    EXPECT_NEAR(groupOf(plate).youngsModulus, 68948, 1) << "the material of its group";
  }
  EXPECT_EQ(groupOf(5).thickness, 6.35F);
  EXPECT_NEAR(groupOf(5).youngsModulus, 199948, 1);
  EXPECT_EQ(groupOf(6).poissonsRatio, 0.2F) << "its own value holds over that of its group";
  EXPECT_EQ(groupOf(6).thickness, 25.4F);
  // The warning about the properties of steel does not count as something left out.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
}

TEST(DeckPlateReader, LimitsAndBadCardsStopTheConversion) {
  int count = 0;
  // Each table has room for one row in this run.
  DeckRun run("MN", 1);
  run.cards(lists::plateGroups,
            {"PGRUP", groupCard("P01", "   1.0", "I"), groupCard("P02", "   2.0", "I")});
  EXPECT_EQ(READPGRUP(run.model, count), -1);
  // P01 took the only row, and 30 against its 10 needs another group.
  run.cards(lists::plates, {"PLATE", plateCard("A2", " 101 102 103", "", "   3.0")});
  EXPECT_EQ(READPLATE(run.model), -1) << "there is no room for its group";
  // With the label alone no group is needed, so the second plate meets the limit of PLATELIST.
  const std::string plate = plateCard("A1", " 101 102 103", "P01");
  run.cards(lists::plates, {"PLATE", plate, plate});
  EXPECT_EQ(READPLATE(run.model), -1);
  EXPECT_TRUE(run.screen.has("Max number of plates (      1 ) exceeded."));
  // The full list of groups does not matter here, since the card is read before a group is added.
  run.cards(lists::plateGroups, {"PGRUP", groupCard("P01", "  1..0", "I")});
  EXPECT_EQ(READPGRUP(run.model, count), -1);
  EXPECT_TRUE(run.screen.has("Columns 11 to 16"));
  // The list of plates is full in the first run, which would stop before the card is read.
  DeckRun other;
  other.cards(lists::plates, {"PLATE", plateCard("A1", " 101 102 103", "", "  1..0")});
  EXPECT_EQ(READPLATE(other.model), -1);
  EXPECT_TRUE(other.screen.has("Error: Reading PLATE from scratch file"));
}

}  // namespace
}  // namespace quandel::deck
