/*
 * Checks the cards written for end releases, end offsets and beam axes. Apart from the test of
 * RELFIXCODE, each test fills the tables of a DeckRun's model, calls the writers and compares the
 * whole text of the model output with cards built by quandel::card, so the order and numbering of
 * the cards count too.
 */
#include "converters/deck/writer/end_release_writer.h"

#include <gtest/gtest.h>

#include "converters/deck/writer/beam_axes_writer.h"
#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

constexpr std::array<int, 6> held{}, hinge{0, 0, 0, 0, 1, 1}, open{1, 1, 1, 1, 1, 1};

TEST(DeckEndReleases, OneFixationForEachPattern) {
  DeckRun run;
  for (const char* digits : {"000001", "111111", " 00020"}) {
    EXPECT_NE(run.model.RELCODELIST.add({digits}), 0);
  }
  WRITFIXSACS(run.model);
  // Digit 0 or a blank becomes 1, 1 becomes 0 and 2 stays 2: " 00020" gives 1, 1, 1, 1, 2, 1.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("BELFIX", {1, 1, 0, 0, 1, 1, 1, 1, 1, 0, 0, 0}) +
                quandel::card("BELFIX", {2, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) +
                quandel::card("BELFIX", {3, 1, 0, 0, 1, 1, 1, 1, 2, 1, 0, 0}));
}

TEST(DeckEndReleases, FixationsByTheNumberOfTheMember) {
  DeckRun run;
  constexpr std::array<int, 6> unknownDigit{0, 0, 0, 2, 1, 0};
  for (const auto& release : {std::array{held, held}, std::array{held, hinge},
                              std::array{open, open}, std::array{unknownDigit, open}}) {
    EXPECT_NE(run.model.MEMBERLIST.add({.release = release}), 0);
  }
  WRITFIXS3D(run.model);
  // The ends of member n have the numbers 2n - 1 and 2n, so the hinge at the second end of member
  // 2 is 4. Held ends get no card, nor does member 3, which is open at both ends. The digit 2
  // counts as held here.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("BELFIX", {4, 1, 0, 0, 1, 1, 1, 1, 0, 0, 0, 0}) +
                quandel::card("BELFIX", {7, 1, 0, 0, 1, 1, 1, 1, 0, 1, 0, 0}) +
                quandel::card("BELFIX", {8, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

TEST(DeckEndReleases, CodesHaveADigitForEachFreedom) {
  const Member member{.release = {hinge, {1, 0, 0, 2, 0, 1}}};
  // The digits form one decimal number, so the leading zeros of hinge vanish, and a 2 becomes 0.
  EXPECT_EQ(RELFIXCODE(member), (std::array{11, 100001}));
}

TEST(DeckOffsets, BothEndsHaveAnEccentricityWhenOneIsOffset) {
  DeckRun run;
  run.model.LENFAC = 0.001;
  const auto member = [&run](int kind, Vector a, Vector b) {
    EXPECT_NE(run.model.MEMBERLIST.add({.offsetKind = kind, .offset = {a, b}}), 0);
  };
  member(0, {0, 0, 50}, {});  // values without the option
  member(1, {0, 0, 0.1F}, {0.1F, 0, 0});
  member(1, {0, 0, 50}, {0, 0.05F, 0});
  WRITECCEN(run.model);
  // Offsets of 0.1 alone give no card. The 50 of member 3 becomes 0.05 by LENFAC, and its other
  // end gets a card of zeros, its 0.05 being dropped.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("GECCEN", {5, 0, 0, 0.05}) + quandel::card("GECCEN", {6, 0, 0, 0}));
}

TEST(DeckBeamAxes, ADirectionForEachBeamAndAllAxesOfAWishbone) {
  DeckRun run;
  const std::array<Vector, 3> axes{{{1, 2, 3}, {4, 5, 6}, {7, 8, 9}}};
  for (const char* group : {"LEG", "W.B"}) {
    EXPECT_NE(run.model.MEMBERLIST.add({.group = group, .release = {hinge, held}}), 0);
    EXPECT_NE(run.model.MEMGEOM.add({.axis = axes, .jointDistance = 500}), 0);
  }
  const std::string first = quandel::card("GUNIVEC", {1, 7, 8, 9});
  WRITUNIVS3D(run.model);
  WRITLOCAXES(run.model);
  const std::string beams = first + quandel::card("GUNIVEC", {2, 7, 8, 9});
  EXPECT_EQ(run.lines(Output::model), beams + beams);
  // Without this the next comparison would still see the cards of the two calls above.
  CONVERSIONRUN.output(Output::model).kept.clear();
  CONVERSIONRUN.WISHBONEOPT = 1;
  WRITLOCAXES(run.model);
  // The three axes go out column by column: 1, 4, 7 are the first components of each.
  EXPECT_EQ(run.lines(Output::model),
            first + quandel::card("BNTRCOS", {2, 1, 4, 7, 2, 5, 8, 3, 6, 9, 0, 0}));
}

}  // namespace
}  // namespace quandel::deck
