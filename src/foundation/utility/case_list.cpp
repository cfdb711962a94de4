#include "foundation/utility/case_list.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <utility>
#include <vector>

namespace quandel {
namespace {

std::string digest(std::string_view text, std::size_t digits) {
  constexpr std::uint64_t basis = 14695981039346656037U, prime = 1099511628211U;
  std::uint64_t sum = basis;
  for (const char c : text) sum = (sum ^ static_cast<unsigned char>(c)) * prime;
  std::string number(digits, '0');
  for (std::size_t at = digits; at > 0; sum >>= 4) number[--at] = "0123456789abcdef"[sum & 15];
  return number;
}

constexpr char isDigest = '=';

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

}  // namespace

void CaseList::add(int number, int run, std::string_view name) {
  constexpr std::size_t nameDigits = 8;
  std::string key = std::to_string(run);
  if (!name.empty()) key += '~' + digest(name, nameDigits);
  numbers_[key].insert(number);
}

std::string CaseList::text(std::size_t longest) const {
  std::string list;
  for (const auto& [key, numbers] : numbers_) {
    list += (list.empty() ? "" : " ") + key;
    char separator = ':';
    for (auto number = numbers.begin(); number != numbers.end();) {
      const int first = *number;
      int last = first;
      while (++number != numbers.end() && *number == last + 1) last = *number;
      list += separator + std::to_string(first);
      separator = ',';
      if (last != first) list += '-' + std::to_string(last);
    }
  }
  return list.size() > longest ? digestOfCases(list) : list;
}

std::string digestOfCases(std::string_view list) {
  constexpr std::size_t listDigits = 16;
  return list.starts_with(isDigest) ? std::string(list) : isDigest + digest(list, listDigits);
}

bool hasCasesOf(std::string_view all, std::string_view some) {
  if (some.empty() || all == some) return true;
  if (all.starts_with(isDigest) || some.starts_with(isDigest))
    return digestOfCases(all) == digestOfCases(some);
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

}  // namespace quandel
