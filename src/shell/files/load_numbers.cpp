#include "shell/files/load_numbers.h"

#include <algorithm>

namespace quandel {

void LoadsElsewhere::add(const CaseKey& one, const LoadNumbers& loads) {
  if (loads.empty() || !ofCases_[one].insert(loads).second) return;
  for (const int load : loads) byLoad_[load].insert(one);
}

int LoadsElsewhere::lowest(int run) const {
  for (const auto& [load, cases] : byLoad_) {
    if (std::ranges::any_of(cases, [&](const CaseKey& one) { return one.run == run; })) return load;
  }
  return 0;
}

std::map<int, int> LoadsElsewhere::place(const LoadsOfFile& file, int run, int offset,
                                         int last) const {
  std::map<int, int> placed;
  std::set<int> taken, named;
  const auto give = [&](int load, int number) {
    if (load > 0 && number > last && !placed.contains(load) && taken.insert(number).second)
      placed[load] = number;
  };
  std::set<CaseKey> cases;
  for (const auto& [one, loads] : file.named) {
    cases.insert(one);
    named.insert(loads.begin(), loads.end());
    const auto there = ofCases_.find(one);
    if (there == ofCases_.end()) continue;
    for (const LoadNumbers& numbers : there->second) {
      for (std::size_t i = 0; numbers.size() == loads.size() && i < loads.size(); ++i)
        give(loads[i], numbers[i]);
    }
  }
  // Where nothing speaks against it the file counts as the others do. Then a load may be that of a
  // case that only others have: one without a case here, and one beside loads that no other case
  // has, such as the weight that many cases share.
  const bool countsAlike = std::ranges::all_of(
      placed, [&](const auto& one) { return one.second == one.first + offset; });
  const auto isOfNone = [&](int load) { return !byLoad_.contains(load + offset); };
  std::set<int> shared;
  for (const auto& [one, loads] : file.named) {
    if (std::ranges::any_of(loads, isOfNone)) shared.insert(loads.begin(), loads.end());
  }
  const auto isFree = [&](int load) {
    const auto there = byLoad_.find(load + offset);
    if (there == byLoad_.end()) return true;
    return countsAlike && (shared.contains(load) || !named.contains(load)) &&
           std::ranges::all_of(there->second, [&](const CaseKey& one) {
             return one.run == run && !cases.contains(one);
           });
  };
  int highest = std::max(last, byLoad_.empty() ? 0 : byLoad_.rbegin()->first);
  for (const int load : file.loads) {
    if (isFree(load)) give(load, load + offset);
    highest = std::max(highest, load + offset);
  }
  for (const int load : file.loads) {
    if (!placed.contains(load)) placed[load] = ++highest;
  }
  return placed;
}

}  // namespace quandel
