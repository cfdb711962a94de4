/*
 * Checks the section library from both sides: sample names go through SECTLIBFIND and SECTLIBGET,
 * and the table itself is walked row by row. The walk guards the order that the binary search
 * depends on.
 */
#include "converters/deck/reader/section_library.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "converters/deck/reader/section_library_data.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckSectionLibrary, SizesAreMillimetresInTheOrderOfTheKind) {
  const struct {
    const char *name, *kind;
    std::array<float, 5> size;
  } cases[] = {
      {"HEA100", "WF", {100, 8, 96, 5, 12}},
      {"IPE100", "WF", {55, 5.7F, 100, 4.1F, 7}},
      {"100X100", "WF", {100, 8, 100, 6, 10}},
      {"T080609", "BOX", {203.2F, 14.2748F, 152.4F, 14.2748F, 0}},
      {"356C634", "WFC", {424.1F, 77, 474.7F, 47.6F, 15.2F}},
      {"L101008", "ANG", {100, 100, 8, 8, 0}},
      {"WT4X5", "TEE", {100.203F, 100.076F, 4.318F, 5.207F, 0}},
      {"w4x13", "WF", {103.124F, 8.763F, 105.664F, 7.112F, 0}},
  };
  for (const auto& test : cases) {
    Section section;
    ASSERT_TRUE(SECTLIBFIND(test.name, section)) << test.name;
    // The name stays as the caller wrote it, so w4x13 is found and keeps its small letters.
    EXPECT_EQ(section.name, test.name);
    EXPECT_EQ(section.kind, test.kind);
    // Four sizes are compared. The fifth, which SECTLIBFIND sets to 0 for a WF, is not.
    for (int i = 0; i < 4; ++i) {
      EXPECT_NEAR(section.dimension[i], test.size[i], 0.01) << test.name << " d" << i + 1;
    }
    EXPECT_EQ(section.area, 0);
  }
  Section section;
  // A near name such as HEA101 must not yield its neighbour, and a leading blank counts as part of
  // the name.
  for (const char* unknown : {"", "HEA101", "W14X35", " HEA100", "ZZZ"}) {
    EXPECT_FALSE(SECTLIBFIND(unknown, section)) << unknown;
  }
}

TEST(DeckSectionLibrary, EveryRowCanBeFoundAndHasASize) {
  EXPECT_EQ(librarySections().size(), 1638U);
  std::string_view before;
  for (const LibrarySection& row : librarySections()) {
    // Strictly ascending names also rule out duplicates, of which the search would reach only the
    // first.
    EXPECT_LT(before, row.name);
    before = row.name;
    EXPECT_LE(row.name.size(), 7U);
    const auto isGiven = [](float size) { return size > 0; };
    // An ANG may leave its centroid at 0 because SECTLIBFIND fills it in, so three sizes are
    // enough.
    EXPECT_GE(std::ranges::count_if(row.dimension, isGiven), row.kind == "ANG" ? 3 : 4) << before;
  }
}

TEST(DeckSectionLibrary, APickedSectionIsAppendedAndNamed) {
  DeckRun run("MN", 1);
  EXPECT_FALSE(SECTLIBGET("NONE", run.model, true));
  EXPECT_TRUE(SECTLIBGET("W4X13", run.model, true));
  EXPECT_EQ(run.lines(Output::check), "Section W4X13   picked from internal section library\n");
  EXPECT_EQ(run.model.SECTIONLIST.find("W4X13"), 1);
  // The name is known, but W4X13 took the only row. The log stays empty because the message
  // follows a successful add.
  EXPECT_FALSE(SECTLIBGET("HEA100", run.model, false)) << "the list is full";
  EXPECT_EQ(run.lines(Output::log), "");
}

}  // namespace
}  // namespace quandel::deck
