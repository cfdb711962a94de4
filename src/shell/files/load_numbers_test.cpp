#include "shell/files/load_numbers.h"

#include <gtest/gtest.h>

#include <limits>

namespace quandel {
namespace {

constexpr int run = 2, offset = 5;

// The cases of a file with the load cases that they name.
LoadsOfFile fileWith(std::vector<std::pair<int, LoadNumbers>> cases, std::set<int> loads = {}) {
  LoadsOfFile file;
  for (auto& [number, named] : cases) {
    loads.insert(named.begin(), named.end());
    file.named.emplace_back(number, named);
  }
  file.loads = std::move(loads);
  return file;
}

using Placed = std::map<int, int>;

TEST(LoadNumbers, FollowTheResultCasesThatOthersHave) {
  LoadsElsewhere others;
  EXPECT_EQ(others.place(fileWith({{1, {4}}, {2, {1}}}), run, offset, 5), (Placed{{1, 6}, {4, 9}}));
  others.add(1, run, {6});
  others.add(2, run, {7});
  EXPECT_EQ(others.place(fileWith({{1, {4}}, {2, {1}}}, {2, 3}), run, offset, 5),
            (Placed{{1, 7}, {2, 10}, {3, 8}, {4, 6}}));
  // Others have two numbers for the third one, of which one is free.
  others.add(3, run, {6});
  others.add(3, run, {8});
  EXPECT_EQ(others.place(fileWith({{1, {4}}, {3, {1}}}), run, offset, 5), (Placed{{1, 8}, {4, 6}}));
}

// As records without a load case have them, and damaged ones.
TEST(LoadNumbers, AreNotTakenFromCasesWithoutAny) {
  LoadsElsewhere others;
  others.add(1, run, {0});
  others.add(2, run, {std::numeric_limits<int>::max()});
  others.add(3, run, {6});
  EXPECT_EQ(others.lowest(run), 6);
  EXPECT_EQ(others.place(fileWith({{1, {2}}, {2, {3}}, {3, {1}}}), run, offset, 5),
            (Placed{{1, 6}, {2, 7}, {3, 8}}));
}

// Load 1 is the weight, which all cases have. Another analysis is no reason to share anything.
TEST(LoadNumbers, AreSharedByCasesThatOnlyOthersHave) {
  LoadsElsewhere others;
  others.add(1, run, {6, 7});
  EXPECT_EQ(others.place(fileWith({{2, {1, 3}}}), run, offset, 5), (Placed{{1, 6}, {3, 8}}));
  EXPECT_EQ(others.place(fileWith({{2, {1}}}), run, offset, 5), (Placed{{1, 8}}));
  EXPECT_EQ(others.place(fileWith({{2, {1, 3}}}), run + 1, offset, 5), (Placed{{1, 9}, {3, 8}}));
}

}  // namespace
}  // namespace quandel
