// loads_of_cases.h: which load cases belong to which result cases, in all superelements together.
#pragma once
#include <map>
#include <set>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

class LoadsOfCases {
 public:
  [[nodiscard]] int addStored();  // those of the input file's current superelement
  void add(int resultCase, int load);

  // For who keeps a table and brings it up to date: see known_cases.h.
  static constexpr std::string_view group = RBLODCMB::datatype;
  [[nodiscard]] int addStored(std::span<const int> references);
  void forget(int resultCase);
  void forgetHighest() {}
  void noteHighest() {}
  std::vector<int> takeEntered() { return std::exchange(entered_, {}); }

  // Load cases that result cases name, by which: there may be no loads of them.
  const std::map<int, std::set<int>>& byLoad() const { return byLoad_; }
  std::span<const int> of(int resultCase) const;  // ascending

 private:
  std::map<int, std::set<int>> byLoad_;
  std::map<int, std::vector<int>> byCase_;
  std::vector<int> entered_;
};

}  // namespace quandel
