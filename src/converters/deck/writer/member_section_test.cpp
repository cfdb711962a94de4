/*
 * Checks how a member's section is found by name, by tube size and in the library, how inner tubes
 * are numbered, and what happens when section or group is missing. Each lookup adds a member to a
 * small model, so results depend on the order of the calls.
 */
#include "converters/deck/writer/member_section.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

struct SectionLookup : DeckRun {
  using DeckRun::DeckRun;
  void section(std::string_view name, std::string_view kind, std::array<float, 6> size) {
    EXPECT_NE(model.SECTIONLIST.add({.name = name, .kind = kind, .dimension = size}), 0);
  }
  void group(std::string_view label, std::string_view section, float diameter = 0,
             float thickness = 0) {
    EXPECT_NE(model.GROUPLIST.add({.label = label,
                                   .section = section,
                                   .tubeDiameter = diameter,
                                   .tubeThickness = thickness}),
              0);
  }
  // The section and the group row of a new member.
  std::pair<int, int> find(std::string_view label, int segment = 1) {
    // Members are numbered by these calls: the seventh call of the first test makes beam 7 of the
    // warning.
    const int member = model.MEMBERLIST.add({.group = label, .segment = segment});
    int section = -1, row = -1;
    EXPECT_EQ(FINDMEMSECT(model, member, section, row), 0) << screen.text();
    return {section, row};
  }
};

using Found = std::pair<int, int>;

TEST(DeckMemberSection, ByTheNameOrTheTubeOfTheSegment) {
  SectionLookup run;
  run.section("", "BOX", {1000, 25});
  run.section("A", "WF", {200, 10, 300, 8});
  run.section("G_1_LG2", "TUB", {1000.04F, 25.04F});
  run.section("B", "BOX", {200, 10, 300, 8});
  run.group("LG1", "A");
  run.group("LG1", "B");
  // The size 1000 by 25 finds the tube of 1000.04 by 25.04, not the box of exactly that size in
  // row 1. The 999.98 of LG3 is 0.06 away and finds nothing until a closer tube is added.
  run.group("LG2", "", 1000, 25);
  run.group("LG3", "", 999.98F, 25);
  run.group("LG4", "HEA100");
  EXPECT_EQ(run.find("LG1"), Found(2, 1));
  // The segment picks the row among those with the same label: the second LG1 names section B.
  EXPECT_EQ(run.find("LG1", 2), Found(4, 2));
  EXPECT_EQ(run.find("LG1", -1), Found(2, 1)) << "a wishbone";
  EXPECT_EQ(run.find("LG2"), Found(3, 3));
  EXPECT_EQ(run.find("LG4"), Found(5, 5)) << "from the library";
  EXPECT_EQ(run.find("LG4"), Found(5, 5)) << "now of the list";
  EXPECT_EQ(run.model.SECTIONLIST.size(), 5);
  EXPECT_EQ(run.lines(Output::log), "");
  EXPECT_EQ(run.find("LG3"), Found(0, 4));
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Section not found or not supported, beam    7 ,section        \n");
  int section = -1, row = 0;
  EXPECT_EQ(FINDMEMSECT(run.model, 7, section, row), 0);
  EXPECT_EQ(section, 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "named once, however many writers ask";
  run.section("G_1_LG3", "TUB", {1000, 25});
  EXPECT_EQ(run.find("LG3"), Found(6, 4)) << "sections added later are found";
}

TEST(DeckMemberSection, InnerTubesHaveNumbersBehindTheSections) {
  SectionLookup run;
  run.section("A", "WF", {200, 10, 300, 8});
  run.section("LEG", "GRTUB", {1000, 25, 800, 20});
  run.group("LG1", "LEG");
  EXPECT_EQ(run.find("LG1").first, 2);
  // The next member is number 2 and so lies above NMEMBWRITE: section 2 plus a list of 2 gives 4.
  run.model.NMEMBWRITE = 1;
  EXPECT_EQ(run.find("LG1").first, 4);
}

TEST(DeckMemberSection, AMissingGroupIsAnError) {
  SectionLookup run;
  const int member = run.model.MEMBERLIST.add({.group = "LG1"});
  int section = 0, row = 0;
  EXPECT_EQ(FINDMEMSECT(run.model, member, section, row), -1);
  EXPECT_TRUE(run.screen.has("Error: GRUP NOT FOUND WRITMEM, LG1"));
}

}  // namespace
}  // namespace quandel::deck
