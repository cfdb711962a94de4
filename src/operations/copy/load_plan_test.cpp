#include "operations/copy/load_plan.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

using Numbers = std::map<int, int>;

// Three load cases are here; the source has its own 1 to 4, each named by the result case of its
// number.
TEST(LoadPlan, EachLoadHasANumberOfItsOwn) {
  const struct {
    std::string_view what;
    std::map<int, std::vector<int>> equal;  // here, by load case of the source
    Numbers asked;                          // by LOADCASES
    std::vector<int> copied;
    Numbers expected;  // of all that are wanted
    bool hidesLoads = false;
  } cases[] = {
      {"equal ones are there", {{1, {1}}, {2, {3}}}, {}, {1, 2}, {{1, 1}, {2, 3}, {3, 6}, {4, 7}}},
      {"records may name them in hidden places",
       {{1, {1}}, {2, {3}}},
       {},
       {1, 2},
       {{1, 4}, {2, 5}, {3, 6}, {4, 7}},
       true},
      {"the equal one is replaced", {{1, {1}}}, {{2, 1}}, {1, 2}, {{1, 4}, {2, 1}}},
      {"others got the next numbers",
       {},
       {{3, 4}, {4, 5}},
       {1, 2, 3, 4},
       {{1, 8}, {2, 9}, {3, 4}, {4, 5}}},
      {"no copied case needs it", {}, {{3, 9}}, {1}, {{1, 4}}},
  };
  for (const auto& one : cases) {
    LoadsFound loads{.hasLoads = true, .last = 4, .hidesLoads = one.hidesLoads};
    loads.taken.add(3, 3, 0);
    loads.loadsThere = loads.beside = {1, 2, 3};
    loads.asked = one.asked;
    loads.areChosen = !one.asked.empty();
    for (const int load : {1, 2, 3, 4}) {
      const auto equal = one.equal.find(load);
      loads.loads[load] = {false, equal == one.equal.end() ? std::vector<int>() : equal->second};
      loads.namedLoads[load] = {load};
    }
    std::vector<CopiedCase> copied;
    for (const int source : one.copied) copied.push_back({source, 0, true});
    Numbers found;
    for (const auto& [load, place] : settleLoads(loads, {}, copied)) found[load] = place.number;
    EXPECT_EQ(found, one.expected) << one.what;
  }
}

// Case 7, which is copied again, has load cases 8 and 9 here: nothing of them acts where it was
// copied, as in the source.
TEST(LoadPlan, LoadsThatActElsewhereKeepTheirNumbersWhereTheseAreFree) {
  const struct {
    std::string_view what;
    std::set<int> beside;  // load cases with loads
    Numbers asked;         // by LOADCASES
    int otherCase;         // names 8, too
    Numbers expected;
  } cases[] = {
      {"all are", {}, {}, 7, {{1, 8}, {2, 9}, {3, 12}}},
      {"one has loads", {8}, {}, 7, {{1, 9}, {2, 11}, {3, 12}}},
      {"one is given to another", {}, {{3, 8}}, 7, {{1, 9}, {2, 11}, {3, 8}}},
      {"one is kept for another", {}, {{5, 8}}, 7, {{1, 9}, {2, 11}, {3, 12}}},
      {"another case has one", {}, {}, 6, {{1, 9}, {2, 11}, {3, 12}}},
  };
  for (const auto& one : cases) {
    LoadsOfCases there;
    for (const auto& [resultCase, load] : {std::pair{7, 8}, {7, 9}, {one.otherCase, 8}})
      there.add(resultCase, load);
    LoadsFound loads{.hasLoads = true, .last = 3, .there = &there};
    loads.taken.add(9, 9, 0);
    loads.loadsThere = loads.beside = one.beside;
    loads.asked = one.asked;
    for (const int load : {1, 2, 3}) {
      loads.loads[load] = {.isEmpty = false, .isElsewhere = load < 3};
      loads.namedLoads[load] = {1};
    }
    Numbers found;
    for (const auto& [load, place] : settleLoads(loads, {}, {{1, 7, false}}))
      found[load] = place.number;
    EXPECT_EQ(found, one.expected) << one.what;
  }
}

// Load cases 4 and 5 came behind 3 when another superelement was copied.
TEST(LoadPlan, FurtherSuperelementsGoOnWithTheSameOffset) {
  LoadsFound loads{.hasLoads = true, .last = 4};
  loads.earlier.offset = 3;
  loads.taken.add(8, 8, 0);
  loads.loadsThere = loads.beside = {1, 2, 3, 5};
  loads.asked = {{4, 6}};
  for (const int load : {1, 2, 3, 4}) loads.loads[load] = {.isEmpty = false};
  Numbers found;
  for (const auto& [load, place] : settleLoads(loads, {}, {{1, 0, true}}))
    found[load] = place.number;
  EXPECT_EQ(found, (Numbers{{1, 4}, {2, 10}, {3, 11}, {4, 6}}));
}

}  // namespace
}  // namespace quandel
