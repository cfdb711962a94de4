/*
 * Keeps result cases as a compact text and tells from two such texts whether one has all the cases
 * of the other. CaseList gathers run, name digest and number, and text() sorts them and writes
 * ranges. Where that is too long, shortened() joins the names of a run and then runs that are
 * alike, and as a last resort a digest stands for the whole list. hasCasesOf reads the texts back
 * with partsOf and has to allow for each of these forms, so a change to how a list is written must
 * be matched there.
 */
#include "foundation/utility/case_list.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <utility>

#include "foundation/mathematics/digests.h"

namespace quandel {
namespace {

// Writes from the back, lowest digit first, so the width is fixed: 0x2a in 4 digits gives 002a.
// Higher bits are dropped.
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

// Cuts the part before `end` off the front and drops `end` with it: from "1:1-3 2:7" a blank gives
// "1:1-3" and leaves "2:7". Without an `end` it takes everything, so loops that run until the text
// is empty do end.
std::string_view nextPart(std::string_view& text, char end) {
  const std::size_t size = std::min(text.find(end), text.size());
  const std::string_view part = text.substr(0, size);
  text.remove_prefix(std::min(size + 1, text.size()));
  return part;
}

using Range = std::pair<int, int>;
using Ranges = std::vector<Range>;

Range rangeIn(std::string_view text) {
  const char* const end = text.data() + text.size();
  // A failed from_chars leaves its target alone, so an unreadable text gives 0 to 0, while 7 gives
  // 7 to 7 and 7-9 gives 7 to 9.
  Range range{0, -1};
  const auto first = std::from_chars(text.data(), end, range.first);
  range.second = range.first;
  if (first.ptr != end && *first.ptr == '-') std::from_chars(first.ptr + 1, end, range.second);
  return range;
}

// "2~5f1c88a0:3,7-9", or "2-90~5f1c88a0:3" for runs that are alike.
struct Part {
  Range runs;
  std::string_view name;
  Ranges numbers;
};

std::vector<Part> partsOf(std::string_view list) {
  std::vector<Part> parts;
  while (!list.empty()) {
    std::string_view numbers = nextPart(list, ' '), name = nextPart(numbers, ':');
    Part& part = parts.emplace_back();
    part.runs = rangeIn(nextPart(name, '~'));
    part.name = name;
    while (!numbers.empty()) part.numbers.push_back(rangeIn(nextPart(numbers, ',')));
  }
  return parts;
}

// A single range has to hold the wanted one whole: 1-3 and 4-6 don't cover 2-5. That is why ranges
// that touch are merged when a list is written.
bool covers(const Ranges& ranges, const Range& wanted) {
  return std::ranges::any_of(ranges, [&](const Range& one) {
    return one.first <= wanted.first && one.second >= wanted.second;
  });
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
    if (part.empty()) continue;
    Run& run = runs[rangeIn(part.substr(0, part.find_first_of("~:"))).first];
    if (run.parts++ > 0) run.text += ' ';
    run.text += part;
    const Ranges numbers = partsOf(part).front().numbers;
    run.numbers.insert(run.numbers.end(), numbers.begin(), numbers.end());
  }
  std::string joined;
  for (auto& [number, run] : runs) {
    if (!joined.empty()) joined += ' ';
    // A run with one part keeps it unchanged, digest included, so joining the names a second time
    // changes nothing.
    if (run.parts == 1) {
      joined += run.text;
      continue;
    }
    std::ranges::sort(run.numbers);
    Ranges together;
    for (const auto& range : run.numbers) {
      // Sorted ranges that overlap or touch become one: 1-3, 2-5 and 7 give 1-5 and 7. The sum is
      // made in 64 bits because the last number may be the greatest int.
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

// One part stands for several runs that are alike, such as the same analysis of each night.
std::string withJoinedRuns(std::string_view list) {
  std::string joined;
  Range runs{0, -1};
  std::string_view alike;
  const auto append = [&] {
    if (runs.second < runs.first) return;
    if (!joined.empty()) joined += ' ';
    quandel::append(joined, runs.first);
    if (runs.second > runs.first) {
      joined += '-';
      quandel::append(joined, runs.second);
    }
    joined += alike;
  };
  while (!list.empty()) {
    const std::string_view part = nextPart(list, ' '),
                           rest = part.substr(std::min(part.find_first_of("~:"), part.size()));
    const Range own = rangeIn(part.substr(0, part.size() - rest.size()));
    // Runs are joined when they follow each other without a hole and have the same text behind the
    // run: 2~5f1c88a0:3 and 3~5f1c88a0:3 give 2-3~5f1c88a0:3.
    if (rest == alike && own.first == std::int64_t{runs.second} + 1) {
      runs.second = own.second;
      continue;
    }
    append();
    runs = own;
    alike = rest;
  }
  append();
  return joined;
}

bool hasAllOf(std::string_view all, std::string_view some) {
  std::map<std::string_view, std::vector<Part>> there;
  for (Part& part : partsOf(all)) there[part.name].push_back(std::move(part));
  return std::ranges::all_of(partsOf(some), [&](const Part& wanted) {
    const std::vector<Part>& parts = there[wanted.name];
    return std::ranges::all_of(wanted.numbers, [&](const Range& numbers) {
      // Goes through the wanted runs in leaps, as `all` may divide them differently: for 2-90,
      // parts with 2-40 and 41-95 lead from 2 to 41 to 96, past the end. In 64 bits the step
      // beyond the greatest int ends the loop too.
      for (std::int64_t run = wanted.runs.first; run <= wanted.runs.second;) {
        const auto part = std::ranges::find_if(parts, [&](const Part& one) {
          return one.runs.first <= run && run <= one.runs.second && covers(one.numbers, numbers);
        });
        if (part == parts.end()) return false;
        run = std::int64_t{part->runs.second} + 1;
      }
      return true;
    });
  });
}

// Within this length, if it can be: the text is empty when it can't.
std::string shortened(std::string_view list, std::size_t longest) {
  std::string text = withJoinedNames(list);
  // The names go first: each run then has a single part, which can stand next to that of the
  // following run.
  if (text.size() > longest) text = withJoinedRuns(text);
  if (text.size() > longest) text.clear();
  return text;
}

}  // namespace

CaseList::CaseList(std::string_view earlier) {
  // A digest tells no single case, so earlier_ stays empty and addAsBefore answers false.
  if (earlier.starts_with(isDigest)) return;
  for (Part& part : partsOf(earlier)) {
    Earlier& one = earlier_.emplace_back(part.runs, 0, std::move(part.numbers));
    std::from_chars(part.name.data(), part.name.data() + part.name.size(), one.name, 16);
  }
}

bool CaseList::addAsBefore(int number, int run) {
  const std::size_t count = cases_.size();
  // Adds the case under each name that the earlier list has for it, since the caller doesn't give
  // one.
  for (const Earlier& one : earlier_) {
    if (one.runs.first <= run && run <= one.runs.second && covers(one.numbers, {number, number}))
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
      // Steps over neighbours and duplicates alike: 1, 2, 2, 3, 7 give 1-3 and, on the next round,
      // 7.
      ++i;
    } while (hasNameOfLast(i) && cases[i].number <= std::int64_t{cases[i - 1].number} + 1);
    if (cases[i - 1].number == first.number) continue;
    list += '-';
    append(list, cases[i - 1].number);
  }
  if (list.size() <= longest) return list;
  const std::string text = shortened(list, longest);
  // The digest is taken of the full list, not of a shortened one, so hasCasesOf finds it equal to
  // the same list written in full.
  return text.empty() ? digestOfCases(list) : text;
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
  // Once a digest is involved the cases can't be listed, so the result is a digest too, in which
  // the order of the two counts.
  const bool isListed = !one.starts_with(isDigest) && !other.starts_with(isDigest);
  if (isListed && list.size() > longestCaseList) {
    const std::string text = shortened(list, longestCaseList);
    if (!text.empty()) return text;
  }
  // In front of a digest a blank makes it a text like any other.
  return isListed && list.size() <= longestCaseList ? list : digestOfCases(" " + list);
}

bool hasCasesOf(std::string_view all, std::string_view some) {
  if (some.empty() || all == some) return true;
  if (all.starts_with(isDigest) || some.starts_with(isDigest))
    return digestOfCases(all) == digestOfCases(some);
  // As they stand, the lists show whether some of a run's names are among more in `all`. With
  // joined names, an unchanged run is also found where one list still has its names and the other
  // just their common digest.
  return hasAllOf(all, some) || hasAllOf(withJoinedNames(all), withJoinedNames(some));
}

}  // namespace quandel
