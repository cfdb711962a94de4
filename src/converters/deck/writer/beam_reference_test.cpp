/*
 * Checks the GELREF1 cards of beams and wishbones, the rows they add to the tables, and the inner
 * tubes of grouted sections. Beams prepares two sections, a group for each and the one material
 * that both groups describe, so a plain member refers to material 1 and section 1. Its refer()
 * adds a member and returns the card written for it, which the tests compare with what reference()
 * builds.
 */
#include "converters/deck/writer/beam_reference.h"

#include <gtest/gtest.h>

#include "converters/deck/writer/grouted_tubes.h"
#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

constexpr std::array<int, 6> held{}, hinge{0, 0, 0, 0, 1, 1}, open{1, 1, 1, 1, 1, 1};

// A small limit lets a test fill a table with a few rows and reach the messages for that.
struct Beams : DeckRun {
  explicit Beams(int limit = mostEntities) : DeckRun("MN", limit) {
    EXPECT_NE(model.SECTIONLIST.add({.name = "WF1", .kind = "WF"}), 0);
    EXPECT_NE(
        model.SECTIONLIST.add({.name = "GR1", .kind = "GRTUB", .dimension = {1000, 25, 800, 20}}),
        0);
    for (const char* section : {"WF1", "GR1"}) {
      EXPECT_NE(model.GROUPLIST.add({.label = section,
                                     .section = section,
                                     .youngsModulus = 210000,
                                     .yieldStress = 355,
                                     .density = 7.85E-9F}),
                0);
    }
    // The same values as in the groups, so that members without a density of their own find row 1
    // and add none.
    EXPECT_NE(model.MATTABLE.add({210000, 355, 7.85E-9F}), 0);
  }
  // The references of a new member, behind its number.
  std::string refer(Member member) {
    if (member.group.blank()) member.group = "WF1";
    // NMEMBWRITE moves along with the newest member; otherwise WRITBEAMREF would take it for an
    // inner tube.
    const int number = model.NMEMBWRITE = model.MEMBERLIST.add(std::move(member));
    // Drops the cards of earlier members, so that the result is that of the new one alone.
    CONVERSIONRUN.output(Output::model).kept.clear();
    EXPECT_EQ(WRITBEAMREF(model, number), 0) << screen.text();
    return lines(Output::model);
  }
};

// The nine values up to the section are the same in form for all beams. The rest is fixation,
// eccentricity and axes, then the numbers by node that a -1 in the first two calls for.
std::string reference(int member, int material, int section, std::vector<double> rest) {
  std::vector<double> values{double(member), double(material), 0, 0, 0, 0, 0, 0, double(section)};
  values.insert(values.end(), rest.begin(), rest.end());
  return quandel::card("GELREF1", values);
}

TEST(DeckBeamReference, ReleasesShareOneFixationForEachPattern) {
  Beams run;
  EXPECT_EQ(run.refer({}), reference(1, 1, 1, {0, 0, 1}));
  // The hinge takes row 1 and the held end row 2; the next member has them the other way round and
  // adds no row.
  EXPECT_EQ(run.refer({.release = {hinge, held}}), reference(2, 1, 1, {-1, 0, 2, 1, 2, 0, 0}));
  EXPECT_EQ(run.refer({.release = {held, hinge}}), reference(3, 1, 1, {-1, 0, 3, 2, 1, 0, 0}));
  EXPECT_EQ(run.model.RELCODELIST(1).digits, "000011");
  EXPECT_EQ(run.model.RELCODELIST.size(), 2);
  // Ends with all six released get no fixation.
  EXPECT_EQ(run.refer({.release = {open, open}}), reference(4, 1, 1, {0, 0, 4}));
  // Type 2 without segments is a truss, so its releases are dropped. Type 4 keeps them and finds
  // rows 1 and 2 again.
  EXPECT_EQ(run.refer({.release = {hinge, held}, .gapType = 2}), reference(5, 1, 1, {0, 0, 5}));
  EXPECT_EQ(run.refer({.release = {hinge, held}, .gapType = 4}),
            reference(6, 1, 1, {-1, 0, 6, 1, 2, 0, 0}));
}

TEST(DeckBeamReference, OffsetsOfMoreThanATenthCount) {
  Beams run;
  EXPECT_EQ(run.refer({.offsetKind = 1, .offset = {{{0.1F, 0, 0}, {0, 0.1F, 0}}}}),
            reference(1, 1, 1, {0, 0, 1}));
  // One end with 0.2 is enough for eccentricities at both, here 2 * 2 - 1 = 3 and 4. An offset of
  // exactly 0.1, as above, is not.
  EXPECT_EQ(run.refer({.offsetKind = 1, .offset = {{{0, 0, 0.05F}, {0, 0, 0.2F}}}}),
            reference(2, 1, 1, {0, -1, 2, 3, 4, 0, 0}));
  EXPECT_EQ(run.refer({.offsetKind = 1, .release = {hinge, held}, .offset = {{{}, {0, 0, 50}}}}),
            reference(3, 1, 1, {-1, -1, 3, 1, 2, 5, 6}));
}

TEST(DeckBeamReference, AMemberMayHaveADensityOfItsOwn) {
  // Room for two materials: that of the groups and the one with density 8.0E-9, which both members
  // share. The third density below no longer fits.
  Beams run(2);
  EXPECT_EQ(run.refer({.density = 8.0E-9F}), reference(1, 2, 1, {0, 0, 1}));
  EXPECT_EQ(run.refer({.density = 8.0E-9F}), reference(2, 2, 1, {0, 0, 2}));
  EXPECT_EQ(run.model.MATTABLE(2).youngsModulus, 210000);
  run.model.MEMBERLIST(2).density = 9.0E-9F;
  EXPECT_EQ(WRITBEAMREF(run.model, 2), -1);
  EXPECT_TRUE(run.screen.has("Max nmb. of materials (     2) exceeded."));
}

TEST(DeckBeamReference, AnInnerTubeCarriesTheGrout) {
  Beams run;
  // This outer member writes its own card first. Its density of 1.0E-9 adds material 2, and its
  // gap type 1 keeps its releases out of RELCODELIST.
  run.refer({.end = {"    1", "    2"},
             .group = "GR1",
             .deckEnd = {1, 2},
             .offsetKind = 1,
             .release = {hinge, held},
             .gapType = 1,
             .offset = {{{}, {0, 0, 50}}},
             .density = 1.0E-9F,
             .diameter = 500});
  EXPECT_NE(run.model.MEMGEOM.add({.jointDistance = 7}), 0);
  bool isGrouted = false;
  EXPECT_EQ(GRTUBMEMCHK(run.model, 1, isGrouted), 0);
  EXPECT_TRUE(isGrouted);
  ASSERT_EQ(ADDINNERMEMB(run.model, 1), 0);
  const Member& inner = run.model.MEMBERLIST(2);
  EXPECT_EQ(inner.end[1], "    2");
  EXPECT_EQ(inner.density, 1.0E-9F);
  EXPECT_EQ(inner.diameter, 0);
  EXPECT_EQ(inner.gapType, 0);
  EXPECT_EQ(run.model.MEMGEOM(2).jointDistance, 7);
  CONVERSIONRUN.output(Output::model).kept.clear();
  ASSERT_EQ(WRITBEAMREF(run.model, 2), 0);
  // Section 4 is the 2 sections plus row 2, GR1. Without the factor pi, the tube of 800 by 20 has
  // the area (800² - 760²) / 4 = 15600, and the grout between it and the outer tube's bore of 950
  // has (950² - 800²) / 4 = 65625. The density below spreads the mass of both over the steel.
  EXPECT_EQ(run.lines(Output::model), reference(2, 3, 4, {-1, -1, 2, 1, 2, 3, 4}));
  // (1.0E-9 * 15600 + 2.40277E-9 * 65625) / 15600
  EXPECT_NEAR(run.model.MATTABLE(3).density, 1.1107806E-8, 1.0E-14);
}

TEST(DeckBeamReference, OnlyMembersOfGroutedSectionsHaveInnerTubes) {
  // The two members fill the list, which is why no inner tube can be added at the end.
  Beams run(2);
  EXPECT_NE(run.model.MEMBERLIST.add({.group = "WF1"}), 0);
  EXPECT_NE(run.model.MEMBERLIST.add({.group = "XX"}), 0);
  for (int i = 0; i < 2; ++i) EXPECT_NE(run.model.MEMGEOM.add({}), 0);
  // Starts as true so that the check has to clear it.
  bool isGrouted = true;
  EXPECT_EQ(GRTUBMEMCHK(run.model, 1, isGrouted), 0);
  EXPECT_FALSE(isGrouted);
  EXPECT_EQ(GRTUBMEMCHK(run.model, 2, isGrouted), -1);
  EXPECT_TRUE(run.screen.has("GRUP NOT FOUND WRITMEM, XX"));
  EXPECT_EQ(ADDINNERMEMB(run.model, 1), -1);
  EXPECT_TRUE(run.screen.has("Max number of beams exceeded"));
}

TEST(DeckBeamReference, WishbonesWithTheSameEndsShareASpring) {
  // Three materials: that of the groups and one spring for each of the two pairs of ends. The
  // third call below repeats member 1 and finds its row again, while a new pair of ends finds the
  // table full.
  Beams run(3);
  for (const auto& release : {std::array{hinge, held}, std::array{held, hinge}}) {
    EXPECT_NE(run.model.MEMBERLIST.add({.release = release}), 0);
  }
  for (const int member : {1, 2, 1}) EXPECT_EQ(WRITWBREF(run.model, member), 0);
  EXPECT_EQ(run.lines(Output::model), reference(1, 2, 0, {0, 0, 1}) +
                                          reference(2, 3, 0, {0, 0, 2}) +
                                          reference(1, 2, 0, {0, 0, 1}));
  EXPECT_EQ(run.model.MATTABLE(2).yieldStress, 11);
  run.model.MEMBERLIST(1).release = {open, held};
  EXPECT_EQ(WRITWBREF(run.model, 1), -1);
  EXPECT_TRUE(run.screen.has("Maximum number of allowed materials (     3 ) exceeded"))
      << run.screen.text();
}

}  // namespace
}  // namespace quandel::deck
