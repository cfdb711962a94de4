/*
 * Checks names built from numbers, and the way from the name of a model to that of its loads.
 */
#include "kiftool/superelement_files.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(SuperelementNames, AreAsLongAsTheFieldAllows) {
  const struct {
    int reference, type, length, status;
    std::string_view name;
  } cases[] = {{1, 12, 8, 0, "R12"}, {3, 12, 8, 0, "R12H3"}, {3, 12, 3, 0, "H3"},
               {333, 12, 3, -1, ""}, {1, 123, 3, -1, ""},    {0, 12, 8, -2, ""},
               {1, 0, 8, -3, ""}};
  for (const auto& c : cases) {
    // The old content shows that a failure empties the name.
    std::string name = "OLD";
    EXPECT_EQ(KIFRNM(c.reference, c.type, c.length, name), c.status) << c.name;
    EXPECT_EQ(name, c.name);
  }
}

TEST(SuperelementNames, OfTheModelAndItsLoads) {
  EXPECT_EQ(superelementFile(FileOf::Model, 7, 3), "T7");
  EXPECT_EQ(superelementFile(FileOf::Results, 7, 3), "R7H3");
  // T and SHIP-T lack a number, and the letter before the 7 in DECK7 is a K. Only the letter
  // itself changes, so the rest of t7-new stays small.
  const struct {
    std::string_view model, loads;
  } cases[] = {{"T7", "L7"}, {"SHIP-T7", "SHIP-L7"}, {"t7-new", "L7-new"},
               {"T", ""},    {"SHIP-T", ""},         {"DECK7", ""},
               {"", ""}};
  for (const auto& one : cases) EXPECT_EQ(loadFileOf(one.model), one.loads) << one.model;
  // The small r is found as well.
  EXPECT_EQ(placeOfLetter(FileOf::Results, "SHIP-r10"), 5U);
}

}  // namespace
}  // namespace quandel
