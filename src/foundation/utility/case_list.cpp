#include "foundation/utility/case_list.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <utility>

#include "foundation/mathematics/digests.h"

namespace quandel {
namespace {

void appendDigits(std::string& text, std::uint64_t number, std::size_t digits) {
  text.resize(text.size() + digits);
  for (auto at = text.rbegin(); digits > 0; --digits, number >>= 4)
    *at++ = "0123456789abcdef"[number & 15];
}

void append(std::string& text, int number) {
  std::array<char, 12> digits;
  text.append(digits.begin(), std::to_chars(digits.begin(), digits.end(), number).ptr);
}

constexpr char isDigest = '=';
constexpr std::size_t nameDigits = 8;

std::string_view nextPart(std::string_view& text, char end) {
  const std::size_t size = std::min(text.find(end), text.size());
  const std::string_view part = text.substr(0, size);
  text.remove_prefix(std::min(size + 1, text.size()));
  return part;
}

using Ranges = std::vector<std::pair<int, int>>;
std::map<std::string_view, Ranges> rangesOf(std::string_view list) {
  std::map<std::string_view, Ranges> found;
  while (!list.empty()) {
    std::string_view numbers = nextPart(list, ' ');
    Ranges& ranges = found[nextPart(numbers, ':')];
    while (!numbers.empty()) {
      const std::string_view range = nextPart(numbers, ',');
      const char* const end = range.data() + range.size();
      std::pair<int, int> one{0, -1};
      const auto first = std::from_chars(range.data(), end, one.first);
      one.second = one.first;
      if (first.ptr != end) std::from_chars(first.ptr + 1, end, one.second);
      ranges.push_back(one);
    }
  }
  return found;
}

int runOf(std::string_view key) {
  int run = 0;
  std::from_chars(key.data(), key.data() + key.size(), run);
  return run;
}

void append(std::string& text, const Ranges& ranges) {
  for (const auto& [first, last] : ranges) {
    if (text.back() != ':') text += ',';
    append(text, first);
    if (last == first) continue;
    text += '-';
    append(text, last);
  }
}

// Where a run has several names, one digest stands for all of them: a run that is as it was is
// still known in a list that has grown too long.
std::string withJoinedNames(std::string_view list) {
  struct Run {
    std::string text;  // as it stands in the list
    int parts = 0;
    Ranges numbers = {};
  };
  std::map<int, Run> runs;
  while (!list.empty()) {
    const std::string_view part = nextPart(list, ' ');
    Run& run = runs[runOf(part)];
    if (run.parts++ > 0) run.text += ' ';
    run.text += part;
    for (auto& [key, ranges] : rangesOf(part))
      run.numbers.insert(run.numbers.end(), ranges.begin(), ranges.end());
  }
  std::string joined;
  for (auto& [number, run] : runs) {
    if (!joined.empty()) joined += ' ';
    if (run.parts == 1) {
      joined += run.text;
      continue;
    }
    std::ranges::sort(run.numbers);
    Ranges together;
    for (const auto& range : run.numbers) {
      if (together.empty() || range.first > std::int64_t{together.back().second} + 1)
        together.push_back(range);
      else
        together.back().second = std::max(together.back().second, range.second);
    }
    append(joined, number);
    joined += '~';
    appendDigits(joined, static_cast<std::uint32_t>(digestOfText(run.text)), nameDigits);
    joined += ':';
    append(joined, together);
  }
  return joined;
}

bool hasAllOf(std::string_view all, std::string_view some) {
  const auto ranges = rangesOf(all);
  return std::ranges::all_of(rangesOf(some), [&](const auto& wanted) {
    const auto there = ranges.find(wanted.first);
    return there != ranges.end() && std::ranges::all_of(wanted.second, [&](const auto& range) {
             return std::ranges::any_of(there->second, [&](const auto& one) {
               return one.first <= range.first && one.second >= range.second;
             });
           });
  });
}

}  // namespace

CaseList::CaseList(std::string_view earlier) {
  if (earlier.starts_with(isDigest)) return;
  for (auto& [key, numbers] : rangesOf(earlier)) {
    Earlier& one = earlier_.emplace_back();
    one.run = runOf(key);
    const std::size_t name = std::min(key.find('~'), key.size() - 1) + 1;
    std::from_chars(key.data() + name, key.data() + key.size(), one.name, 16);
    one.numbers = std::move(numbers);
  }
}

bool CaseList::addAsBefore(int number, int run) {
  const std::size_t count = cases_.size();
  for (const Earlier& one : earlier_) {
    if (one.run == run && std::ranges::any_of(one.numbers, [&](const auto& range) {
          return range.first <= number && number <= range.second;
        }))
      cases_.push_back({run, one.name, number});
  }
  return cases_.size() > count;
}

void CaseList::add(int number, int run, std::string_view name) {
  cases_.push_back(
      {run, name.empty() ? 0 : static_cast<std::uint32_t>(digestOfText(name)), number});
}

std::string CaseList::text(std::size_t longest) const {
  std::vector<Case> cases = cases_;
  std::ranges::sort(cases);
  std::string list;
  const auto hasNameOfLast = [&](std::size_t i) {
    return i > 0 && i < cases.size() && cases[i].run == cases[i - 1].run &&
           cases[i].name == cases[i - 1].name;
  };
  for (std::size_t i = 0; i < cases.size();) {
    const Case& first = cases[i];
    if (hasNameOfLast(i)) {
      list += ',';
    } else {
      if (i > 0) list += ' ';
      append(list, first.run);
      if (first.name != 0) {
        list += '~';
        appendDigits(list, first.name, nameDigits);
      }
      list += ':';
    }
    append(list, first.number);
    do {
      ++i;
    } while (hasNameOfLast(i) && cases[i].number <= std::int64_t{cases[i - 1].number} + 1);
    if (cases[i - 1].number == first.number) continue;
    list += '-';
    append(list, cases[i - 1].number);
  }
  if (list.size() <= longest) return list;
  const std::string joined = withJoinedNames(list);
  return joined.size() <= longest ? joined : digestOfCases(list);
}

bool isDigestOfCases(std::string_view list) { return list.starts_with(isDigest); }

std::string digestOfCases(std::string_view list) {
  constexpr std::size_t listDigits = 16;
  if (list.starts_with(isDigest)) return std::string(list);
  std::string text(1, isDigest);
  appendDigits(text, digestOfText(list), listDigits);
  return text;
}

std::string joinedCases(std::string_view one, std::string_view other) {
  if (one.empty() || other.empty()) return std::string(one.empty() ? other : one);
  std::string list(one);
  list.append(" ").append(other);
  const bool isListed = !one.starts_with(isDigest) && !other.starts_with(isDigest);
  if (isListed && list.size() > longestCaseList) {
    const std::string joined = withJoinedNames(list);
    if (joined.size() <= longestCaseList) return joined;
  }
  // In front of a digest a blank makes it a text like any other.
  return isListed && list.size() <= longestCaseList ? list : digestOfCases(" " + list);
}

bool hasCasesOf(std::string_view all, std::string_view some) {
  if (some.empty() || all == some) return true;
  if (all.starts_with(isDigest) || some.starts_with(isDigest))
    return digestOfCases(all) == digestOfCases(some);
  return hasAllOf(all, some) || hasAllOf(withJoinedNames(all), withJoinedNames(some));
}

}  // namespace quandel
