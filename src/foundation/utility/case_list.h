// case_list.h: which result cases an output has, short enough to be noted on its file.
#pragma once
#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace quandel {

inline constexpr std::size_t longestCaseList = 1500;

class CaseList {
 public:
  CaseList() = default;
  // For the same data base as an earlier list.
  explicit CaseList(std::string_view earlier);
  // A case counts by these three, and stands once for those that are told apart otherwise.
  void add(int number, int run, std::string_view name);
  // A case that was there before, as it stands in the earlier list; false when it doesn't.
  bool addAsBefore(int number, int run);
  // "1:1-12 2:1,7 2~5f1c88a0:3": runs and names with their numbers. Where it is longer than this,
  // all names of a run count as one, and runs that are alike stand together, "2-90~5f1c88a0:3";
  // still longer, it is only known to be the same list again.
  std::string text(std::size_t longest = longestCaseList) const;

 private:
  struct Case {
    int run;
    std::uint32_t name;  // its digest, 0 without one
    int number;
    friend auto operator<=>(const Case&, const Case&) = default;
  };
  struct Earlier {
    std::pair<int, int> runs;  // from, to
    std::uint32_t name = 0;
    std::vector<std::pair<int, int>> numbers;
  };
  std::vector<Case> cases_;
  std::vector<Earlier> earlier_;
};

// Two lists in one, which is no longer than that.
std::string joinedCases(std::string_view one, std::string_view other);
// Whether the list `all` has each case of `some`; both as `text` gives them.
bool hasCasesOf(std::string_view all, std::string_view some);
// Whether a list is too long for that, unless the other one is the same.
bool isDigestOfCases(std::string_view list);
// The shortest form of a list.
std::string digestOfCases(std::string_view list);

}  // namespace quandel
