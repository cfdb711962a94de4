/*
 * Checks the records of fixed and elastic supports on four joints, some of them merged, and the
 * numbers that springs get behind materials, members and plates.
 */
#include "converters/deck/writer/support_writer.h"

#include <gtest/gtest.h>

#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

struct Supports : DeckRun {
  Supports() {
    for (const char* name : {"1", "2", "3", "4"}) joint(name);
    // 0 leaves a joint as it is, so joints 2, 3 and 4 all end at node 2.
    model.JOINTMAP = {0, 0, 2, 3};  // 4 became 3, and that 2
  }
  void fixed(std::string_view name, std::array<float, 6> fixity) {
    EXPECT_NE(model.SUPPORTLIST.add({.name = JointName::right(name), .fixity = fixity}), 0);
  }
  void elastic(std::string_view name, std::array<float, 6> stiffness) {
    EXPECT_NE(model.SUPPORTLIST.add(
                  {.name = JointName::right(name), .spring = true, .stiffness = stiffness}),
              0);
  }
};

TEST(DeckSupports, HoldTheNodesThatHaveElements) {
  Supports run;
  run.fixed("1", {1, 1, 1, 0, 0, 0});
  run.fixed("4", {1, 0, 0, 0, 0, 1});
  // Its stiffnesses must not turn into fixity: node 2 gets its codes from joints 3 and 4 alone.
  run.elastic("2", {1, 1, 1, 1, 1, 1});
  run.fixed("3", {0, 1, 0, 0, 0, 0});
  EXPECT_EQ(WRITBNBCD(run.model), 0);
  EXPECT_EQ(run.lines(Output::model), quandel::card("BNBCD", {1, 6, 1, 1, 1, 0, 0, 0}) +
                                          quandel::card("BNBCD", {2, 6, 1, 1, 0, 0, 0, 1}));
  run.fixed("9", {});
  EXPECT_EQ(WRITBNBCD(run.model), -1);
  EXPECT_TRUE(run.screen.has("node     9"));
}

TEST(DeckSupports, ElasticOnesBecomeSpringsBehindMaterialsAndElements) {
  Supports run;
  // The factor is 0.001 / 0.001 = 1 for translations and 0.001 * 0.001 = 1.0E-6 for rotations, so
  // 1000 stays 1000 and 1.0E6 becomes 1.
  run.model.LENFAC = 0.001;  // m and kN
  run.model.FORCEFAC = 0.001;
  for (int i = 0; i < 3; ++i) EXPECT_NE(run.model.MATTABLE.add({}), 0);
  for (int i = 0; i < 250; ++i) EXPECT_NE(run.model.MEMBERLIST.add({}), 0);
  // One plate of 20 is degenerate: the first spring is element 250 + 20 + 1 = 271 but has internal
  // number 250 + 19 + 1 = 270.
  for (int i = 0; i < 20; ++i) EXPECT_NE(run.model.PLATELIST.add({.isDegenerate = i == 4}), 0);
  run.fixed("1", {1, 1, 1, 1, 1, 1});
  run.elastic("1", {1000, 2000, 3000, 1.0E6F, 2.0E6F, 3.0E6F});
  // A spring without stiffness still gets its matrix of zeros and its element, at node 2 where
  // joint 4 ended.
  run.elastic("4", {});
  EXPECT_EQ(WRITSPRSTIF(run.model), 2);
  EXPECT_EQ(WRITSPRELEM(run.model), 0);
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("MGSPRNG", {4, 6,    1000, 0, 0, 0, 0, 0, 2000, 0, 0, 0,
                                      0, 3000, 0,    0, 0, 1, 0, 0, 2,    0, 3, 0}) +
                quandel::card("MGSPRNG", {5, 6, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                          0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) +
                quandel::card("GELMNT1", {271, 270, 18, 0, 1, 0, 0, 0}) +
                quandel::card("GELREF1", {270, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) +
                quandel::card("GELMNT1", {272, 271, 18, 0, 2, 0, 0, 0}) +
                quandel::card("GELREF1", {271, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

}  // namespace
}  // namespace quandel::deck
