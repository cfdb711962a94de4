/*
 * Runs small decks through the plate writer and compares the cards, the check table and the
 * warnings with expected text. The fixture holds the joints, materials and groups that the tests
 * share, and its numbers are chosen so that a wrong count shows: there is one member and one
 * section, and the first material is not the one of the groups. Tests add plates, put them, and
 * read the kept output, which grows with each put until it is cleared.
 */
#include "converters/deck/writer/plate_writer.h"

#include <gtest/gtest.h>

#include "converters/deck/writer/gap_sets.h"
#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Joints 1 to 4 go round a square; 5 lies by 4.
struct Plates : DeckRun {
  PlateElements elements;

  Plates() {
    joint("1", 0, 0, 0);
    joint("2", 1000, 0, 0);
    joint("3", 1000, 1000, 0);
    joint("4", 0, 1000, 0);
    joint("5", 0, 1005, 0);
    // A material that no group asks for. It makes the right one number 2, so a 1 in a reference
    // shows that the writer fell back on the first row.
    EXPECT_NE(model.MATTABLE.add({1, 2, 3}), 0);
    EXPECT_NE(model.MATTABLE.add({210000, 355, 7.85E-9F}), 0);
    // One section and one member shift the numbers of the plates: the first element is 2, and the
    // geometry of group row 1 is 2 * 1 + 1 = 3.
    EXPECT_NE(model.SECTIONLIST.add({}), 0);
    EXPECT_NE(model.MEMBERLIST.add({}), 0);
    group("P1", "I");
  }
  void group(std::string_view label, std::string_view type, float thickness = 10) {
    EXPECT_NE(model.PGRUPLIST.add({.label = label,
                                   .type = type,
                                   .thickness = thickness,
                                   .youngsModulus = 210000,
                                   .yieldStress = 355,
                                   .density = 7.85E-9F}),
              0);
  }
  // An empty or "0" fourth corner makes a triangle. A groupRow other than 0 names the row of the
  // group without its label.
  void plate(std::array<std::string_view, 4> corners, std::string_view label = "P1",
             int groupRow = 0) {
    Plate plate{.group = label, .groupRow = groupRow};
    for (int i = 0; i < 4; ++i) plate.corner[i] = JointName::right(corners[i]);
    EXPECT_NE(model.PLATELIST.add(plate), 0);
  }
  void put() {
    // The elements come first, since they flag the degenerate plates that the references pass
    // over.
    EXPECT_EQ(putPlateElements(model, elements), 0) << screen.text();
    putPlateReferences(model);
  }
};

// Uses one number for both the external and the internal field, so it fits only while no plate
// before has been left out.
std::string element(int number, int type, std::vector<double> nodes) {
  nodes.insert(nodes.begin(), {double(number), double(number), double(type), 0});
  return quandel::card("GELMNT1", nodes);
}
std::string reference(int element, int material, int geometry) {
  return quandel::card(
      "GELREF1", {double(element), double(material), 0, 0, 0, 0, 0, 0, double(geometry), 0, 0, 0});
}

TEST(DeckPlates, GoRoundTheirCorners) {
  Plates run;
  run.plate({"1", "2", "3", "4"});
  // Crossed corners: the last two change places, and the element gets the same nodes as the first
  // plate.
  run.plate({"1", "2", "4", "3"});
  run.plate({"1", "2", "3", "0"});
  run.put();
  EXPECT_EQ(run.lines(Output::model), element(2, 24, {1, 2, 3, 4}) + element(3, 24, {1, 2, 3, 4}) +
                                          element(4, 25, {1, 2, 3, 0}) + reference(2, 2, 3) +
                                          reference(3, 2, 3) + reference(4, 2, 3));
  EXPECT_EQ(
      run.lines(Output::check),
      "\nRelation table: SACS PLATE BY CORNER JOINTS - Velto element data\n"
      "   SACS                                Velto                End nodes\n"
      "   Joint1   Joint2   Joint3   Joint4   Element number      Type    Node1    Node2    "
      "Node3    Node4\n" +
          std::string(99, '-') +
          "\n"
          "        1        2        3        4                2  Shell_4n        1        2  "
          "      3        4\n"
          "        1        2        3        4                3  Shell_4n        1        2  "
          "      3        4\n"
          "        1        2        3                         4  Shell_3n        1        2  "
          "      3\n");
}

TEST(DeckPlates, DegenerateOnesLeaveTheirExternalNumberFree) {
  Plates run;
  // Joint 1 stands twice, so this triangle has no area.
  run.plate({"1", "2", "1", ""});
  run.plate({"1", "2", "3", ""});
  run.put();
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("GELMNT1", {3, 2, 25, 0, 1, 2, 3, 0}) + reference(2, 2, 3));
  EXPECT_TRUE(run.screen.has("PLATE with index     1 is degenerate and skipped"));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckPlates, HangOnTheJointsThatMembersUse) {
  Plates run;
  // Row 5 leads to joint 4. The first plate thus becomes 1, 2, 3, 4, and the second 3, 4, 4, which
  // is degenerate although its card names three different joints.
  run.model.JOINTMAP = {0, 0, 0, 0, 4};
  run.plate({"1", "2", "3", "5"});
  run.plate({"3", "4", "5", ""});
  run.put();
  EXPECT_EQ(run.lines(Output::model), element(2, 24, {1, 2, 3, 4}) + reference(2, 2, 3));
  EXPECT_EQ(plateElements(run.model), 1);
}

// The flat triangle with its third corner at (500, 0.05) has edges of 500 and more and fails by
// its height alone. A short edge of 0.05 in the four-cornered cases also brings a corner within
// 0.04 of the longer diagonal, so both checks report it.
TEST(DeckPlates, DegenerateShapes) {
  struct Case {
    int nodes;
    Corners corners;
    bool byEdge, byDiagonal;
  };
  const Case cases[] = {
      {4, {{{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}}, false, false},
      {4, {{{0, 0, 0}, {0.05F, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}}, true, true},
      {4, {{{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 0.05F, 0}}}, true, true},
      // corner 3 on the longer diagonal
      {4, {{{-100, -100, 0}, {1000, 0, 0}, {500, 500, 0}, {0, 1000, 0}}}, false, true},
      {3, {{{0, 0, 0}, {1000, 0, 0}, {500, 0.05F, 0}, {}}}, false, true},
      {3, {{{0, 0, 0}, {1000, 0, 0}, {0, 0.05F, 0}, {}}}, true, true},
      {3, {{{0, 0, 0}, {1000, 0, 0}, {500, 100, 0}, {}}}, false, false},
  };
  for (const Case& row : cases) {
    EXPECT_EQ(PLTEDGECHK(row.corners, row.nodes, 0.1F), row.byEdge);
    EXPECT_EQ(PLTDIAGCHK(row.corners, row.nodes, 0.1F), row.byDiagonal);
  }
}

TEST(DeckPlates, FindTheirGroup) {
  Plates run;
  run.group("P2", "I");
  // Label P3 leads to group P2 by way of this table, not by a row in PGRUPLIST.
  EXPECT_NE(run.model.PGRUPTYPE.add({"P3", "P2"}), 0);
  run.plate({"1", "2", "3", ""}, "P3");
  run.plate({"1", "2", "3", ""}, "", 2);
  run.plate({"1", "2", "3", ""}, "XX");  // three corners all the same
  run.put();
  const std::string text = run.lines(Output::model);
  // Row 2 gives geometry 2 + 2 = 4, found once by label and once by row number. The unknown XX
  // falls back on material 1 and on the geometry of the first group, 3.
  EXPECT_TRUE(text.ends_with(reference(2, 2, 4) + reference(3, 2, 4) + reference(4, 1, 3))) << text;
  EXPECT_NE(text.find(element(4, 25, {1, 2, 3, 0})), text.npos);
  EXPECT_TRUE(run.screen.has("Material not found for member/plate (     3)"));
  EXPECT_TRUE(run.lines(Output::check)
                  .ends_with("Warning: PGRUP XX  of plate 3 not found. The thickness of the first "
                             "one is used.\n"));
}

TEST(DeckPlates, WithoutThicknessAreNamed) {
  Plates run;
  run.group("P0", "I", 0);
  run.plate({"1", "2", "3", "4"});
  run.put();
  // The count goes by plates, so an unused group without thickness raises no warning.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << "no plate is of that group";
  run.plate({"1", "2", "3", ""}, "P0");
  run.put();
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  // The second put writes both plates again behind the earlier text, hence the look at the end
  // only.
  EXPECT_TRUE(run.lines(Output::check)
                  .ends_with("Warning: 1 plate(s) have no thickness, and so no "
                             "stiffness and weight.\n"));
}

TEST(DeckPlates, OfOtherTypesAreNamedOrBecomeSets) {
  Plates run;
  run.group("S1", "S");
  run.group("X1", "X");
  run.plate({"1", "2", "3", "4"}, "S1");
  run.plate({"1", "2", "3", "4"}, "X1");
  run.plate({"1", "2", "3", ""}, "S1");
  run.put();
  // The warnings follow the order of the type letters, S before X, and not that of the plates.
  EXPECT_TRUE(
      run.lines(Output::check)
          .ends_with("Warning: 2 plate(s) of PGRUP type S are written as ordinary isotropic "
                     "plates.\n"
                     "Warning: 1 plate(s) of PGRUP type X are written as ordinary isotropic "
                     "plates.\n"));
  CONVERSIONRUN.output(Output::model).kept.clear();
  CONVERSIONRUN.output(Output::check).kept.clear();
  CONVERSIONRUN.PLATESETOPT = 2;
  // Called without the references, so the output holds elements alone. The lists are still empty
  // here because the earlier put ran without sets. S plates become membranes, 9 with four nodes
  // and 3 with three, while the X plate stays 24.
  EXPECT_EQ(putPlateElements(run.model, run.elements), 0);
  EXPECT_EQ(run.lines(Output::model), element(2, 9, {1, 2, 3, 4}) + element(3, 24, {1, 2, 3, 4}) +
                                          element(4, 3, {1, 2, 3, 0}));
  CONVERSIONRUN.output(Output::model).kept.clear();
  CONVERSIONRUN.output(Output::check).kept.clear();
  WRITPLTYSET(run.model, run.elements.ofType);
  WRITPLTYTAB(run.elements.ofType);
  // The sets hold internal numbers: 2 and 4 for the S plates, 3 for the X plate between them.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("TDSETNAM", {4, 1, 112, 0}) + "        PLATE_TYPE_S \n" +
                quandel::card("GSETMEMB", {7, 1, 1, 2}) + quandel::card("", {0, 2, 4}) +
                quandel::card("TDSETNAM", {4, 2, 112, 0}) + "        PLATE_TYPE_X \n" +
                quandel::card("GSETMEMB", {6, 2, 1, 2}) + quandel::card("", {0, 3}));
  EXPECT_TRUE(
      run.lines(Output::check)
          .ends_with("         S   PLATE_TYPE_S    Membrane element type used in Velto. "
                     "Define shear material and assign to plates.\n"
                     "         X   PLATE_TYPE_X    Shell element type used in Velto. Define "
                     "orthotropic material and assign to plates.\n"));
}

}  // namespace
}  // namespace quandel::deck
