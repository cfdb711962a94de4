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

}  // namespace
}  // namespace quandel
