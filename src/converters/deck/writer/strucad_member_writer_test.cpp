/*
 * Runs WRITMEMS3D on small models and compares its output with cards that element and reference
 * build. StrucadRun supplies joints, sections, groups and materials; the tests add members and
 * plates, and the order of adding decides their numbers. Expected records are joined into one
 * text, so their order is tested along with their values.
 */
#include "converters/deck/writer/strucad_member_writer.h"

#include <gtest/gtest.h>

#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Joints 1 to 4 at the corners of a square, a group of steel tubes, and one of plates.
struct StrucadRun : DeckRun {
  explicit StrucadRun(bool hasTables = false) {
    // CONVERSIONRUN is not a part of this object, so the flag is set for both values and not just
    // when tables are wanted.
    CONVERSIONRUN.REPORTFLAG = hasTables;
    joint("1");
    joint("2", 1000, 0);
    joint("3", 1000, 1000);
    joint("4", 0, 1000);
    EXPECT_NE(model.SECTIONLIST.add({"W1", "WF"}), 0);
    EXPECT_NE(model.SECTIONLIST.add({"LEG", "GRTUB", {1000, 25, 800, 20}}), 0);
    group("LG1", "W1", 2);
    group("LG2", "LEG", 2);
    group("LG3", "W1", 9);  // of no known material
    EXPECT_NE(model.MATTABLE.add({1, 1, 1}), 0);
    EXPECT_NE(model.MATTABLE.add({2, 2, 7.85E-9F}), 0);
    EXPECT_NE(
        model.PGRUPLIST.add(
            {.label = "P1", .thickness = 10, .youngsModulus = 1, .yieldStress = 1, .density = 1}),
        0);
    EXPECT_NE(model.PGRUPLIST.add({.label = "P2",
                                   .thickness = 12,
                                   .youngsModulus = 2,
                                   .yieldStress = 2,
                                   .density = 7.85E-9F}),
              0);
  }
  void group(std::string_view label, std::string_view section, float modulus) {
    EXPECT_NE(model.GROUPLIST.add({.label = label,
                                   .section = section,
                                   .youngsModulus = modulus,
                                   .yieldStress = modulus,
                                   .density = 7.85E-9F}),
              0);
  }
  // Runs along the diagonal of the square, hence the distance 1414 = 1000 * 1.414. MEMGEOM gets a
  // row with each member to stay in step with MEMBERLIST. The answer refers to the new member, so
  // a test can set its releases or offsets at once.
  Member& member(std::string_view group = "LG1") {
    const int row = model.MEMBERLIST.add({.end = {"    1", "    3"}, .group = group});
    EXPECT_NE(model.MEMGEOM.add({.jointDistance = 1414}), 0);
    return model.MEMBERLIST(row);
  }
  // A row lets a plate go without a label, as the first test does with row 2.
  void plate(std::array<std::string_view, 4> corner, std::string_view label, int row = 0) {
    Plate plate{.group = label, .groupRow = row};
    for (int i = 0; i < 4; ++i) plate.corner[i] = JointName::right(corner[i]);
    EXPECT_NE(model.PLATELIST.add(plate), 0);
  }
};

// The number stands twice, as element number and as internal number, which holds only while no
// degenerate plate is left out. Zeros fill the record up to 8 values.
std::string element(double number, double type, std::vector<double> nodes) {
  std::vector<double> values{number, number, type, 0};
  values.insert(values.end(), nodes.begin(), nodes.end());
  values.resize(8);
  return quandel::card("GELMNT1", values);
}
// A fixity or offset of -1 means that the numbers of the single ends follow on a further card. The
// last value repeats the number for beams and is 0 for plates.
std::string reference(double number, double material, double section, double fixity = 0,
                      double offset = 0, bool isBeam = true) {
  return quandel::card("GELREF1", {number, material, 0, 0, 0, 0, 0, 0, section, fixity, offset,
                                   isBeam ? number : 0});
}

TEST(DeckStrucadMembers, BeamsThenPlatesThenTheirReferences) {
  StrucadRun run;
  run.member();
  run.member("LG3");
  // Crossed corners, expected in the order 1, 2, 3, 4. The section is 6: two numbers for each of
  // the 2 sections, then row 2 of the plate groups.
  run.plate({"1", "2", "4", "3"}, "", 2);
  // The corner "0" counts as absent, which makes this plate a triangle.
  run.plate({"1", "2", "3", "0"}, "P2");
  run.plate({"1", "2", "3", "4"}, "P1");
  EXPECT_EQ(WRITMEMS3D(run.model), 0) << run.screen.text();
  EXPECT_EQ(run.lines(Output::model),
            element(1, 15, {1, 3}) + element(2, 15, {1, 3}) + element(3, 24, {1, 2, 3, 4}) +
                element(4, 25, {1, 2, 3}) + element(5, 24, {1, 2, 3, 4}) + reference(1, 2, 1) +
                reference(2, 1, 1) + reference(3, 2, 6, 0, 0, false) +
                reference(4, 2, 6, 0, 0, false) + reference(5, 1, 5, 0, 0, false));
  EXPECT_TRUE(run.screen.has("Material not found for member/plate (     2)."));
  EXPECT_EQ(run.lines(Output::check), "");
}

TEST(DeckStrucadMembers, ReleasesAndOffsetsHaveNumbersOfTheirEnds) {
  StrucadRun run;
  // Only the second end is released, and its number is 2 * 1 - 1 + 1 = 2, so the further card
  // begins with 0, 2.
  run.member().release[1] = {0, 0, 0, 0, 1, 1};
  run.member().offsetKind = 1;
  run.model.MEMBERLIST(2).offset[0] = {0, 0, 50};
  run.member().release[0][3] = 1;
  run.model.MEMBERLIST(3).offsetKind = 1;
  run.model.MEMBERLIST(3).offset[1] = {0, 0, 50};
  run.member().offsetKind = 1;
  // So small an offset does not count: member 4 is expected without offset numbers although its
  // offsetKind is set.
  run.model.MEMBERLIST(4).offset = {Vector{0.1F, 0, 0}};
  // Releases in all directions at both ends bring the message, and the reference keeps fixity 0.
  run.member().release = {std::array{1, 1, 1, 1, 1, 1}, std::array{1, 1, 1, 1, 1, 1}};
  EXPECT_EQ(WRITMEMS3D(run.model), 0);
  const std::string all = run.lines(Output::model);
  EXPECT_EQ(all.substr(all.find("GELREF1")),
            reference(1, 2, 1, -1) + quandel::card("", {0, 2, 0, 0}) + reference(2, 2, 1, 0, -1) +
                quandel::card("", {3, 4, 0, 0}) + reference(3, 2, 1, -1, -1) +
                quandel::card("", {5, 0, 5, 6}) + reference(4, 2, 1) + reference(5, 2, 1));
  EXPECT_TRUE(run.screen.has("Erroneous end releases for element"));
}

TEST(DeckStrucadMembers, WithTablesGroutedTubesAreTwoElements) {
  StrucadRun run(true);
  CONVERSIONRUN.PLATESETOPT = 1;
  run.member();
  // The grouted member. Its inner tube comes behind all three given members as element 4, which
  // moves the plates to 5 and 6.
  run.member("LG2").segment = 1;
  run.member();
  run.plate({"1", "2", "3", "4"}, "P1");
  run.plate({"1", "2", "3", ""}, "P1");
  EXPECT_EQ(WRITMEMS3D(run.model), 0) << run.screen.text();
  const std::string all = run.lines(Output::model);
  EXPECT_EQ(all.substr(0, all.find("GELREF1")),
            element(1, 15, {1, 3}) + element(2, 15, {1, 3}) + element(3, 15, {1, 3}) +
                element(4, 15, {1, 3}) + element(5, 9, {1, 2, 3, 4}) + element(6, 3, {1, 2, 3}));
  // The outer tube keeps material 2 and section 2. The inner one has section 2 + 2 = 4 and
  // material 3, a new row behind the two of StrucadRun.
  EXPECT_NE(all.find(reference(2, 2, 2) + reference(3, 2, 1) + reference(4, 3, 4)),
            std::string::npos);
  // More than twice the 7.85E-9 of the group, whose own material stays as it is.
  EXPECT_NEAR(run.model.MATTABLE(3).density, 1.7957806E-8, 1.0E-14);
  EXPECT_NE(run.lines(Output::waveLoad).find("SPEX               4         4         1   1."),
            std::string::npos);
  const std::string tables = run.lines(Output::check);
  EXPECT_NE(tables.find("        1        3         1               4  Beam_2n"),
            std::string::npos);
  EXPECT_NE(tables.find("               6  Shell_3n        1        2        3\n\n"),
            std::string::npos)
      << tables;
}

TEST(DeckStrucadMembers, WishbonesAreSprings) {
  // The element is a spring either way; the reference depends on the tables. With them it has
  // material 3 and no section, without them the material, section and release number of a beam.
  for (const bool hasTables : {false, true}) {
    StrucadRun run(hasTables);
    CONVERSIONRUN.WISHBONEOPT = 2;
    run.group("W.B", "W1", 2);
    run.member("W.B").release[0] = {1, 0, 0, 0, 0, 0};
    EXPECT_EQ(WRITMEMS3D(run.model), 0);
    const std::string usual = reference(1, 2, 1, -1) + quandel::card("", {1, 0, 0, 0});
    EXPECT_EQ(run.lines(Output::model),
              element(1, 40, {1, 3}) + (hasTables ? reference(1, 3, 0) : usual));
  }
}

// Each case needs a run of its own, since the first failure ends the writer: an unknown joint of a
// member, an unknown group, and an unknown corner of a plate.
TEST(DeckStrucadMembers, MissingJointsAndGroupsEndTheConversion) {
  StrucadRun run;
  run.member().end[1] = "   99";
  EXPECT_EQ(WRITMEMS3D(run.model), -1);
  StrucadRun second;
  second.member("XX");
  EXPECT_EQ(WRITMEMS3D(second.model), -1);
  StrucadRun third;
  third.plate({"1", "2", "9", ""}, "P1");
  EXPECT_EQ(WRITMEMS3D(third.model), -1);
}

}  // namespace
}  // namespace quandel::deck
