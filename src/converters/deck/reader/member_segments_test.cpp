/*
 * Checks SEGMENTMEMB on a small deck whose member runs 10 m along x, from joint 1 to joint 2. The
 * group rows labelled LG1 are its segments. Groups, loads and options must be set before divide,
 * which adds the member, matches the loads and cuts the member in one go. The tests then read new
 * joints, segment values and moved loads from the model tables, and one compares force and moment
 * sums over random decks.
 */
#include "converters/deck/reader/member_segments.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <utility>

#include "converters/deck/reader/load_matching.h"
#include "converters/deck/reader/materials_and_axes.h"
#include "foundation/mathematics/space_vectors.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

using Six = std::array<float, 6>;

struct SegmentRun : DeckRun {
  // Load case 1 must exist before load() can write to it. A small limit lets a table fill up
  // during the division.
  explicit SegmentRun(std::initializer_list<float> lengths = {}, int limit = mostEntities)
      : DeckRun("MN", limit) {
    joint("1");
    joint("2", 10000);
    EXPECT_EQ(model.LOADCASES.add({}), 1);
    for (const float length : lengths) group("LG1").segmentLength = length;
  }
  // Rows added with the same label are the segments of one group, in that order. The negative
  // density gives way to one on the member's card, while a positive one overrides the card.
  Group& group(std::string_view label) {
    Group added;
    added.label = label;
    added.density = -8.0E-9F;
    const int row = model.GROUPLIST.add(added);
    EXPECT_NE(row, 0);
    return model.GROUPLIST(row);
  }
  // CHECKLOADS has to run before SEGMENTMEMB, which moves loads that already know the row of their
  // member. A load added after this call would stay unmatched.
  int divide(Member member = {}) {
    member.end = member.cardEnd = {"    1", "    2"};
    member.group = "LG1";
    EXPECT_NE(model.MEMBERLIST.add(member), 0);
    EXPECT_EQ(CALCLOCAXES(model), 0);
    EXPECT_EQ(CHECKLOADS(model), 0);
    return SEGMENTMEMB(model);
  }
  void load(LoadKind kind, const Six& value) {
    model.LOADCASES(1).loads.push_back({{"    1", "    2"}, value, 1, kind});
  }
  // Joints and the six numbers of each load.
  std::vector<std::pair<std::string, Six>> loads() const {
    std::vector<std::pair<std::string, Six>> all;
    for (const Load& load : model.LOADCASES(1).loads) {
      const auto& end = model.MEMBERLIST(load.member).end;
      all.emplace_back(
          std::string(trimmedBoth(end[0].view())) + "-" + std::string(trimmedBoth(end[1].view())),
          load.value);
    }
    return all;
  }
  std::vector<float> newJoints() const {  // where they stand between joint 1 and joint 2
    std::vector<float> places;
    for (int i = 3; i <= model.JOINTLIST.size(); ++i) {
      places.push_back(model.JOINTLIST(i).at[0]);
    }
    return places;
  }
};

TEST(DeckSegments, WhereAMemberIsDivided) {
  // For a member of 10000, the open segment in 2000, 0, 2000 gets 6000. The lengths 1000, 3000,
  // 1000 add up to 5000 and are doubled, with a remark; 2010, 6000, 2010 add up to 10020 and
  // shrink by 10000 / 10020 without one. A sum of 1000 makes the lengths thousandths of the
  // member, so 200, 600, 200 cut it at 0.2 and 0.8.
  const struct {
    const char* what;
    std::vector<float> lengths, joints;
    int remarks = 0;
  } cases[] = {
      {"the segment without length takes the rest", {2000, 0, 2000}, {2000, 8000}},
      {"several share it", {0, 2000, 0}, {4000, 6000}},
      {"lengths are scaled", {1000, 3000, 1000}, {2000, 8000}, 1},
      {"rounded ones too", {2010, 6000, 2010}, {2005.988F, 7994.012F}},
      {"parts of the member", {200, 600, 200}, {2000, 8000}},
      {"the first segment is long enough", {9995, 0}, {}},
      {"the last one ends with the member", {6000, 6000, 0}, {6000}},
      {"no room for the open one", {6000, 0, 6000}, {6000 / 1.201F, 6010 / 1.201F}, 1},
  };
  // Three cases are about the member's end. After 9995 the 5 left are too short for a segment. A
  // second 6000 is cut to 4000, and the open segment behind it is dropped. In 6000, 0, 6000 the
  // open one gets 10, which makes 12010, so the cuts at 6000 and 6010 are divided by 1.201.
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    SegmentRun run;
    for (const float length : test.lengths) run.group("LG1").segmentLength = length;
    ASSERT_EQ(run.divide(), 0);
    const std::vector<float> joints = run.newJoints();
    ASSERT_EQ(joints.size(), test.joints.size());
    for (std::size_t i = 0; i < joints.size(); ++i) EXPECT_NEAR(joints[i], test.joints[i], 0.01);
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.remarks);
  }
}

TEST(DeckSegments, SegmentsAreChainedAndHaveTheirOwnValues) {
  SegmentRun run({2000, 0, 2000});
  run.joint("10001", 0, 5000);  // the deck has that name already
  run.model.GROUPLIST(2).diameter = 700;
  run.model.GROUPLIST(3).flooding = "GF";
  run.model.GROUPLIST(3).density = 5.0E-9F;
  Member member;
  member.release = {std::array{0, 0, 0, 1, 0, 0}, {0, 0, 0, 0, 1, 1}};
  member.density = 7.0E-9F;
  ASSERT_EQ(run.divide(member), 0);
  const auto& members = run.model.MEMBERLIST;
  ASSERT_EQ(members.size(), 3);
  EXPECT_EQ(members(1).nextSegment, 2);
  EXPECT_EQ(members(2).nextSegment, 3);
  EXPECT_EQ(members(3).nextSegment, -1);
  EXPECT_EQ(members(2).segment, 2);
  EXPECT_EQ(members(1).end[1].text(), "10002");
  EXPECT_EQ(members(2).end[0].text(), "10002");
  EXPECT_EQ(members(3).end[1].text(), "    2");
  EXPECT_EQ(members(3).deckEnd, (std::array{1, 2}));
  // Releases belong to the ends of the whole member. Repeated at a cut, they would loosen the
  // member where it has to be continuous.
  EXPECT_EQ(members(1).release[0], member.release[0]);
  EXPECT_EQ(members(1).release[1], (std::array<int, 6>{}));
  EXPECT_EQ(members(3).release[1], member.release[1]);
  EXPECT_EQ(members(2).diameter, 700);
  EXPECT_EQ(members(2).density, 7.0E-9F) << "what the member's card gave";
  EXPECT_EQ(members(3).density, 5.0E-9F) << "an override of the group";
  EXPECT_EQ(members(1).flooding, 0);
  EXPECT_EQ(members(3).flooding, 1);
  EXPECT_EQ(run.model.GROUPLIST(1).density, 8.0E-9F);
  EXPECT_EQ(run.model.MEMGEOM(2).flexibleLength, 6000);
}

TEST(DeckSegments, OffsetsStayAtTheEndsOfTheMember) {
  for (const int forConcepts : {0, 1}) {
    SegmentRun run({0, 4500});
    CONVERSIONRUN.CONCEPTOPT = forConcepts;
    Member member;
    member.offsetKind = 1;
    member.offset = {Vector{600, 0, 100}, Vector{-400, 0, 100}};
    ASSERT_EQ(run.divide(member), 0);
    const auto& members = run.model.MEMBERLIST;
    const Vector& joint = run.model.JOINTLIST(3).at;
    EXPECT_EQ(members(1).offset[0], member.offset[0]);
    EXPECT_EQ(members(2).offset[1], member.offset[1]);
    // The offsets leave 9000, from x = 600 to x = 9600. The cut at 4500 puts the joint on that
    // line, at 600 + 4500 = 5100, and no offset is needed there. With CONCEPTOPT 1 the joint
    // stands halfway between the deck's joints, at 5000, and both segments need an offset of 100
    // to meet at 5100.
    if (forConcepts == 0) {
      EXPECT_FLOAT_EQ(joint[0], 5100);
      EXPECT_FLOAT_EQ(joint[2], 100);
      EXPECT_EQ(members(1).offset[1], (Vector{}));
    } else {
      EXPECT_FLOAT_EQ(joint[0], 5000);
      EXPECT_FLOAT_EQ(joint[2], 0);
      EXPECT_FLOAT_EQ(members(1).offset[1][0], 100);
      EXPECT_FLOAT_EQ(members(2).offset[0][0], 100);
    }
    EXPECT_FLOAT_EQ(run.model.MEMGEOM(1).flexibleLength, 4500);
    EXPECT_FLOAT_EQ(run.model.MEMGEOM(2).flexibleLength, 4500);
  }
}

// The member turns from 10 m along x to 5 m with x : z = 4 : -3.
TEST(DeckSegments, OffsetsThatTurnAMember) {
  SegmentRun run({1000, 0, 1000});
  Member member;
  member.offsetKind = 1;
  member.offset = {Vector{0, 0, 3000}, Vector{-6000, 0, 0}};
  ASSERT_EQ(run.divide(member), 0);
  // The line runs from x = 0, z = 3000 to x = 4000, z = 0. The second cut is at 4000 of its 5000,
  // so x = 0.8 * 4000 = 3200 and z = 0.2 * 3000 = 600.
  EXPECT_NEAR(run.model.JOINTLIST(4).at[0], 3200, 0.01);
  EXPECT_NEAR(run.model.JOINTLIST(4).at[2], 600, 0.01);
  EXPECT_NEAR(run.model.MEMGEOM(3).flexibleLength, 1000, 0.01);
}

TEST(DeckSegments, WhatEndsTheStep) {
  SegmentRun withoutGroup;
  EXPECT_EQ(withoutGroup.divide(), -1);
  EXPECT_TRUE(withoutGroup.screen.has("GRUP NOT FOUND FOR MEMBER ,     1    2"));
  // The deck's two joints leave room for one more, but three segments need two.
  SegmentRun full({2000, 0, 2000}, 3);
  EXPECT_EQ(full.divide(), -1) << "a member left whole would have the first segment's section";
  EXPECT_TRUE(full.screen.has("Max number of joints exceeded during segmentation."));
}

TEST(DeckSegmentLoads, LoadsGoToTheSegmentsThatCarryThem) {
  constexpr LoadKind distributed = LoadKind::distributed, force = LoadKind::concentrated;
  // A distributed load has its start, the intensity there, its length and the end intensity;
  // length 0 means up to the end. Starts are counted anew from the segment's first joint. The load
  // from 1000 over 5000 grows from 10 to 60, thus by 10 per 1000: 20 at the cut at 2000, 50 at the
  // cut at 5000, and 60 at 6000, which is 1000 into the third segment.
  const struct {
    const char* what;
    LoadKind kind;
    Six given;
    std::vector<std::pair<std::string, Six>> loads;
  } cases[] = {
      {"over all",
       distributed,
       {0, 0, 0, 100},
       {{"1-10001", {0, 0, 0, 20}}, {"10001-10002", {0, 20, 0, 50}}, {"10002-2", {0, 50, 0, 100}}}},
      {"from within the first to within the last",
       distributed,
       {1000, 10, 5000, 60},
       {{"1-10001", {1000, 10, 0, 20}},
        {"10001-10002", {0, 20, 0, 50}},
        {"10002-2", {0, 50, 1000, 60}}}},
      {"within the second",
       distributed,
       {3000, 10, 1000, 10},
       {{"10001-10002", {1000, 10, 1000, 10}}}},
      {"from the third on", distributed, {6000, 10, 0, 10}, {{"10002-2", {1000, 10, 0, 10}}}},
      {"starting just before the second",
       distributed,
       {1995, 10, 2005, 10},
       {{"10001-10002", {-5, 10, 2005, 10}}}},
      {"ending a little behind the member",
       distributed,
       {6000, 10, 4020, 10},
       {{"10002-2", {1000, 10, 4020, 10}}}},
      {"a force on the first", force, {1500, 9}, {{"1-10001", {1500, 9}}}},
      {"a force on the second", force, {4000, 9}, {{"10001-10002", {2000, 9}}}},
      {"a force at the end, rounded up", force, {10004, 9}, {{"10002-2", {5004, 9}}}},
      {"a moment",
       LoadKind::moment,
       {0, 0, 0, 0, 4000, 9},
       {{"10001-10002", {0, 0, 0, 0, 2000, 9}}}},
  };
  // Small overhangs aren't cut off. The load from 1995 to 4000 goes whole to the second segment
  // with start -5, and the one that ends at 10020 keeps its length of 4020.
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    SegmentRun run({2000, 3000, 5000});
    run.load(test.kind, test.given);
    ASSERT_EQ(run.divide(), 0);
    const auto loads = run.loads();
    ASSERT_EQ(loads.size(), test.loads.size());
    for (std::size_t i = 0; i < loads.size(); ++i) {
      EXPECT_EQ(loads[i].first, test.loads[i].first);
      for (int k = 0; k < 6; ++k) {
        EXPECT_NEAR(loads[i].second[k], test.loads[i].second[k], 1E-3) << i << " " << k;
      }
    }
  }
}

// A load's force and its moments, along a line from one point towards another.
std::array<double, 3> resultant(const Load& load, const Vector& from, const Vector& to) {
  const double span = length(to - from);
  double place = load.value[loadStart], force = load.value[loadIntensity];
  if (load.kind == LoadKind::distributed) {
    const double loaded = load.value[loadLength] > 0 ? load.value[loadLength] : span - place;
    // An evenly changing load acts at (start + 2 * end) / (3 * sum) of its length: from 0 to 100
    // over 10000 that is at 6667, with a force of 500000. The intensities must not add up to 0,
    // since sum is a divisor.
    const double start = force, end = load.value[loadEndIntensity], sum = start + end;
    place += loaded * (start + 2 * end) / (3 * sum);
    force = loaded * sum / 2;
  }
  const auto at = [&](int i) { return from[i] + (to[i] - from[i]) * place / span; };
  return {force, force * at(0), force * at(2)};
}

std::array<Vector, 2> endsOf(const DeckModel& model, const Member& member) {
  std::array<Vector, 2> ends;
  for (int i = 0; i < 2; ++i) {
    ends[i] = model.JOINTLIST(model.JOINTLIST.find(member.end[i])).at;
    // For other kinds of offset the line between the joints stands for the member.
    if (member.offsetKind == 1) ends[i] = ends[i] + member.offset[i];
  }
  return ends;
}

TEST(DeckSegmentLoads, ForcesAndMomentsStayWhatTheDeckGives) {
  std::minstd_rand generator(7);
  const auto between = [&generator](double low, double high) {
    const double share = static_cast<double>(generator()) / std::minstd_rand::max();
    return static_cast<float>(low + share * (high - low));
  };
  const auto oneOf = [&generator](int count) { return static_cast<int>(generator() % count); };
  for (int run = 0; run < 500; ++run) {
    SegmentRun deck;
    for (int i = 0; i < 4; ++i) {
      deck.group("LG1").segmentLength = oneOf(3) == 0 ? 0 : between(500, 5000);
    }
    Member member;
    member.offsetKind = oneOf(3);
    for (Vector& offset : member.offset) offset = {between(-300, 300), 0, between(-300, 300)};
    if (member.offsetKind == 0) member.offset = {};
    Load load{{"    1", "    2"}, {between(0, 8000), between(1, 10)}, 1, LoadKind::concentrated};
    if (oneOf(3) > 0) {
      load.kind = LoadKind::distributed;
      // Start and length reach 9000 at most, and offsets of up to 300 at both ends leave about
      // 9400 of the member, so the load stays on it.
      load.value[loadStart] = oneOf(2) == 0 ? 0 : between(1, 5000);
      load.value[loadLength] = oneOf(2) == 0 ? 0 : between(50, 4000);
      load.value[loadEndIntensity] = oneOf(3) == 0 ? 0 : between(1, 10);
    }
    const bool fromEndB = oneOf(2) == 0;
    // With the joints swapped, the start counts from joint 2, so the wanted sums are taken from
    // that end too.
    if (fromEndB) std::swap(load.joint[0], load.joint[1]);
    deck.model.LOADCASES(1).loads = {load};
    ASSERT_EQ(deck.divide(member), 0);

    const auto& members = deck.model.MEMBERLIST;
    std::array<double, 3> sums{};
    for (const Load& part : deck.model.LOADCASES(1).loads) {
      const auto [from, to] = endsOf(deck.model, members(part.member));
      const auto values = resultant(part, from, to);
      for (int i = 0; i < 3; ++i) sums[i] += values[i];
    }
    Vector from = endsOf(deck.model, members(1))[0];
    Vector to = endsOf(deck.model, members(members.size()))[1];
    if (fromEndB) std::swap(from, to);
    const auto wanted = resultant(load, from, to);
    EXPECT_NEAR(sums[0], wanted[0], 1E-4 * wanted[0]) << run;
    for (int i = 1; i < 3; ++i) EXPECT_NEAR(sums[i], wanted[i], wanted[0]) << run << " (1 mm)";
  }
}

TEST(DeckSegmentLoads, TheFirstOfParallelMembersHasTheLoads) {
  SegmentRun run({2000, 0});
  run.group("ONE");
  Member whole;
  whole.end = whole.cardEnd = {"    1", "    2"};
  whole.group = "ONE";
  // The load names just its joints, which fit both members. Row 1 takes it whole, and the
  // segmented member gets none, so it doesn't count twice.
  ASSERT_EQ(run.model.MEMBERLIST.add(whole), 1);
  run.load(LoadKind::distributed, {0, 5, 0, 5});
  ASSERT_EQ(run.divide(), 0);
  ASSERT_EQ(run.loads().size(), 1U);
  EXPECT_EQ(run.loads()[0].first, "1-2");
}

}  // namespace
}  // namespace quandel::deck
