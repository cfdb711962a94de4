/*
 * Remembers which loads the result cases elsewhere name, and derives from them the numbers for the
 * loads of another file. add fills two views that belong together: lists of loads by result case,
 * and result cases by load. has and lowest only ask them, and place works out its numbers without
 * changing either.
 */
#include "shell/files/load_numbers.h"

#include <algorithm>

#include "operations/result_cases.h"

namespace quandel {

void LoadsElsewhere::add(int resultCase, int run, const LoadNumbers& loads) {
  if (loads.empty()) return;
  ResultCase& one = ofCases_[resultCase];
  one.run = run;
  if (std::ranges::find(one.loads, loads) != one.loads.end()) return;
  one.loads.push_back(loads);
  for (const int load : loads) {
    if (isCaseNumber(load)) byLoad_[load].insert(resultCase);
  }
}

bool LoadsElsewhere::has(int resultCase, const RBLODCMB& behind) const {
  const auto one = ofCases_.find(resultCase);
  // The lists have to agree in length and order: 1, 2 is not 2, 1.
  return one != ofCases_.end() && std::ranges::any_of(one->second.loads, [&](const auto& loads) {
           return std::ranges::equal(loads, behind.loads, {}, {}, &BasicCase::reference);
         });
}

int LoadsElsewhere::lowest(int run) const {
  // The map goes upwards by load, so the first hit is the lowest. 0 tells that the run has none.
  for (const auto& [load, cases] : byLoad_) {
    if (std::ranges::any_of(cases, [&](int one) { return ofCases_.at(one).run == run; }))
      return load;
  }
  return 0;
}

std::map<int, int> LoadsElsewhere::place(const LoadsOfFile& file, int run, int offset,
                                         int last) const {
  std::map<int, int> placed;
  std::set<int> taken, named;
  const auto give = [&](int load, int number) {
    const bool mayHave = load > 0 && number > last && isCaseNumber(number);
    // The first number a load gets stays, and no number goes to two loads.
    if (mayHave && !placed.contains(load) && taken.insert(number).second) placed[load] = number;
  };
  std::set<int> cases;
  for (const auto& [one, loads] : file.named) {
    cases.insert(one);
    named.insert(loads.begin(), loads.end());
    const auto there = ofCases_.find(one);
    if (there == ofCases_.end()) continue;
    for (const LoadNumbers& numbers : there->second.loads) {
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
           std::ranges::all_of(there->second, [&](int one) {
             return ofCases_.at(one).run == run && !cases.contains(one);
           });
  };
  // Numbers counted on from here are above those known elsewhere and those the offset leads to, so
  // they meet none. With an offset of 100, loads 1 and 2 placed at 201 and 202, and 103 in use
  // elsewhere, load 3 gets 203 if 202 is the highest known.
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
