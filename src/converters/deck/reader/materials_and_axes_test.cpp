/*
 * Checks which groups share a material, and the axes, offsets and lengths that members get. The
 * axis tests go through AxesRun, which puts a single member into a small deck, runs CALCLOCAXES
 * and hands back row 1 of the geometry. Expected vectors are worked out by hand for members along
 * the global axes, where the signs are easy to follow.
 */
#include "converters/deck/reader/materials_and_axes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Its third joint, 5000 above the origin, serves as the reference joint. The member has to be row
// 1, so each case needs an AxesRun of its own.
struct AxesRun : DeckRun {
  // A member from the origin to this joint.
  MemberGeometry geometryTo(Vector end, Member member = {}) {
    joint("1");
    joint("2", end[0], end[1], end[2]);
    joint("3", 0, 0, 5000);
    member.end = {JointName::right("1"), JointName::right("2")};
    EXPECT_EQ(model.MEMBERLIST.add(member), 1);
    EXPECT_EQ(CALCLOCAXES(model), 0) << screen.text();
    return model.MEMGEOM(1);
  }
};

void expectNear(const Vector& is, const Vector& wanted) {
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(is[i], wanted[i], 1E-5) << "component " << i;
}

// Five groups give three rows: the second and plate group P match the first, another density makes
// row 2, and another Poisson's ratio makes row 3.
TEST(DeckMaterials, GroupsWithTheSameSteelShareAMaterial) {
  DeckRun run("MN", 3);
  const auto group = [&](float modulus, float yield, float density) {
    Group added;
    added.youngsModulus = modulus;
    added.yieldStress = yield;
    added.density = density;
    ASSERT_NE(run.model.GROUPLIST.add(added), 0);
  };
  group(200000, 355, -7.85E-9F);
  // Off by 0.5 and 0.05, within the tolerances of 1 and 0.1.
  group(200000.5F, 355.05F, -7.85E-9F);
  group(200000, 355, -7.95E-9F);
  // It has the opposite sign of density and names no Poisson's ratio, yet it matches row 1.
  ASSERT_NE(run.model.PGRUPLIST.add(
                {.label = "P", .youngsModulus = 200000, .yieldStress = 355, .density = 7.85E-9F}),
            0);
  ASSERT_NE(run.model.PGRUPLIST.add({.label = "Q",
                                     .youngsModulus = 200000,
                                     .poissonsRatio = 0.25F,
                                     .yieldStress = 355,
                                     .density = 7.85E-9F}),
            0);
  ASSERT_EQ(SORTMATER(run.model), 0);
  ASSERT_EQ(run.model.MATTABLE.size(), 3);
  EXPECT_FLOAT_EQ(run.model.MATTABLE(1).density, 7.85E-9F);
  EXPECT_FLOAT_EQ(run.model.MATTABLE(2).poissonsRatio, 0.3F);
  EXPECT_FLOAT_EQ(run.model.MATTABLE(3).poissonsRatio, 0.25F);

  // With room for one row the first two groups still fit, as they share it; the third one needs a
  // second row and ends the run.
  run.model.MATTABLE = Table<Material>(1);
  EXPECT_EQ(SORTMATER(run.model), -1);
  EXPECT_TRUE(run.screen.has("Maximum number of allowed materials (     1 ) exceeded"))
      << run.screen.text();
}

// Without any groups the step succeeds and makes no rows.
TEST(DeckMaterials, ADeckWithPlatesAloneHasOnlyTheirs) {
  DeckRun run;
  ASSERT_EQ(SORTMATER(run.model), 0);
  EXPECT_TRUE(run.model.MATTABLE.empty());
}

// One member for each way of orienting it: default, vertical, by angle and by reference joint. The
// angle of 90 takes y from (0, 1, 0) to (0, 0, 1), and z from there to (0, -1, 0).
TEST(DeckMemberAxes, OrientationOfAMember) {
  constexpr float angle = 90;
  Member turned, toJoint;
  turned.orientation = 1;
  turned.chordAngle = angle;
  toJoint.orientation = 2;
  toJoint.referenceJoint = "    3";
  const struct {
    const char* what;
    Vector end;
    Member member;
    Vector y, z;
  } cases[] = {
      {"along X", {1000, 0, 0}, {}, {0, 1, 0}, {0, 0, 1}},
      {"upwards", {0, 0, 1000}, {}, {1, 0, 0}, {0, 1, 0}},
      {"turned by its chord angle", {1000, 0, 0}, turned, {0, 0, 1}, {0, -1, 0}},
      {"z towards the reference joint", {0, 1000, 0}, toJoint, {-1, 0, 0}, {0, 0, 1}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    AxesRun run;
    const MemberGeometry geometry = run.geometryTo(test.end, test.member);
    expectNear(geometry.axis[1], test.y);
    expectNear(geometry.axis[2], test.z);
    EXPECT_EQ(geometry.jointDistance, 1000);
    // None of these members may fall back on default axes with a warning.
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
    if (test.member.chordAngle != 0) {
      // The step writes the angle back to the member in radians.
      EXPECT_FLOAT_EQ(run.model.MEMBERLIST(1).chordAngle, std::numbers::pi_v<float> / 2);
    }
  }
}

// The member runs along global Y, so its local x offsets have to come out as global Y offsets.
// They pull the ends in to 100 and 1900, which leaves 1800 of the 2000.
TEST(DeckMemberAxes, LocalOffsetsBecomeGlobal) {
  Member member;
  member.offsetKind = 2;
  member.offset = {Vector{100, 0, 0}, Vector{-100, 0, 0}};
  AxesRun run;
  const MemberGeometry geometry = run.geometryTo({0, 2000, 0}, member);
  EXPECT_EQ(run.model.MEMBERLIST(1).offsetKind, 1);
  expectNear(run.model.MEMBERLIST(1).offset[0], {0, 100, 0});
  expectNear(run.model.MEMBERLIST(1).offset[1], {0, -100, 0});
  EXPECT_FLOAT_EQ(geometry.flexibleLength, 1800);
  EXPECT_FLOAT_EQ(geometry.endDistance[0], 100) << "positive: the offset shortens the member";
  EXPECT_FLOAT_EQ(geometry.endDistance[1], 100);
}

// Both ends are shifted by 1000 in X, so the reference joint is (-1000, 0, 5000) away from the
// start of the axis. Its direction is (-1, 0, 5) divided by the root of 26; measured from the
// joint instead, z would be (0, 0, 1).
TEST(DeckMemberAxes, AReferenceJointLiesInAPlaneWithTheMembersOwnAxis) {
  AxesRun run;
  Member besideItsJoints;
  besideItsJoints.orientation = 2;
  besideItsJoints.referenceJoint = "    3";  // 5000 above the first joint
  besideItsJoints.offsetKind = 1;
  besideItsJoints.offset = {{{1000, 0, 0}, {1000, 0, 0}}};
  const MemberGeometry geometry = run.geometryTo({0, 2000, 0}, besideItsJoints);
  const float size = std::sqrt(26.0F);
  expectNear(geometry.axis[2], {-1 / size, 0, 5 / size});
}

// The first member has both joints in one place, the second stands upright with its reference
// joint straight above it. Both have to get axes of length 1 and a single warning.
TEST(DeckMemberAxes, AMemberWithoutADirectionGetsDefaultAxes) {
  Member onAxis;
  onAxis.orientation = 2;
  onAxis.referenceJoint = "    3";
  for (const auto& [end, member] :
       {std::pair<Vector, Member>{{0, 0, 0}, {}}, {{0, 0, 900}, onAxis}}) {
    AxesRun run;
    const MemberGeometry geometry = run.geometryTo(end, member);
    for (const Vector& axis : geometry.axis) {
      EXPECT_FLOAT_EQ(axis[0] * axis[0] + axis[1] * axis[1] + axis[2] * axis[2], 1);
    }
    EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
    EXPECT_NE(run.lines(Output::check).find("Warning: Member     1     2 has "), std::string::npos);
  }
}

// Both end joints exist, so the -1 can only come from the search for the reference joint, and has
// to pass through each level unchanged.
TEST(DeckMemberAxes, AMissingReferenceJointEndsTheStep) {
  DeckRun run;
  run.joint("1");
  run.joint("2", 1000);
  Member member;
  member.end = {"    1", "    2"};
  member.orientation = 2;
  member.referenceJoint = "    9";
  ASSERT_EQ(run.model.MEMBERLIST.add(member), 1);
  EXPECT_EQ(CALCLOCAXES(run.model), -1);
  EXPECT_TRUE(run.screen.has("Error: node"));
}

}  // namespace
}  // namespace quandel::deck
