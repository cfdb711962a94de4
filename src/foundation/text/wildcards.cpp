/*
 * Matches names against wildcard patterns in two independent ways. One cuts the pattern into
 * segments and records where each of them ends in the name; the other walks through both texts
 * character by character and answers only yes or no. Both go back only to the last "*" passed and
 * let it take one character more.
 */
#include "foundation/text/wildcards.h"

#include <algorithm>

#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

namespace {
constexpr char anyRun = '*';
constexpr char anyOne = '&';

int length(std::string_view text) { return static_cast<int>(text.size()); }
std::string_view part(std::string_view text, int from, int to) {
  return text.substr(from, to - from);
}
}  // namespace

bool TXWILD(std::string_view NAME, std::string_view PATTERN, int CASE) {
  // A blank pattern has no segments, so the count from TXWMAT would be 0, the sign of failure,
  // even for a blank name.
  if (isBlank(PATTERN)) return isBlank(NAME);
  std::vector<int> segments, places;
  int matched = 0;
  TXWSEG(PATTERN, segments);
  TXWMAT(NAME, PATTERN, CASE, places, matched, segments);
  return matched > 0;
}

void TXWSEG(std::string_view PATTERN, std::vector<int>& SEGS) {
  const std::string_view pattern = trimmed(PATTERN);
  const auto kind = [](char c) { return c == anyRun || c == anyOne ? c : 'x'; };
  SEGS.assign(1, 0);
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    // Equal neighbours form one segment, except that each "*" stands alone: "AB*C&&" has the ends
    // 0, 2, 3, 4, 6.
    const bool ends =
        i + 1 == pattern.size() || pattern[i] == anyRun || kind(pattern[i]) != kind(pattern[i + 1]);
    if (ends) SEGS.push_back(static_cast<int>(i) + 1);
  }
}

// POS[k] is the column of NAME where segment k ends, and POS[0] is 0. SEGS must come from TXWSEG
// for the same PATTERN, as its columns are used to cut it. NMATCH is the number of segments on
// success and 0 otherwise.
void TXWMAT(std::string_view NAME, std::string_view PATTERN, int CASE, std::vector<int>& POS,
            int& NMATCH, const std::vector<int>& SEGS) {
  const std::string_view name = trimmed(NAME);
  const std::size_t count = SEGS.empty() ? 0 : SEGS.size() - 1;
  POS.assign(count + 1, 0);
  NMATCH = 0;

  std::size_t lastRun = 0;  // the last "*" passed: it takes one character more after a failure
  for (std::size_t k = 1; k <= count;) {
    const std::string_view segment = part(PATTERN, SEGS[k - 1], SEGS[k]);
    const int from = POS[k - 1];
    const int to = from + length(segment);
    bool fits = true;
    if (segment.front() == anyRun) {
      lastRun = k;
      // A "*" starts out empty, but at the end of the pattern it takes the whole rest of the name.
      POS[k] = k == count ? length(name) : from;
    } else {
      // The last segment must also reach the end of the name; if it stops short, the "*" before it
      // has to grow.
      fits = to <= length(name) && (k < count || to == length(name));
      if (fits && segment.front() != anyOne) {
        const std::string_view there = part(name, from, to);
        fits = CASE != 0 ? equalIgnoringCase(there, segment) : there == segment;
      }
      POS[k] = to;
    }
    if (fits) {
      ++k;
    } else {
      // Without a "*", or with one that already reaches the end of the name, no other placement is
      // left.
      if (lastRun == 0 || POS[lastRun] >= length(name)) return;
      ++POS[lastRun];
      k = lastRun + 1;
    }
  }
  if (POS[count] == length(name)) NMATCH = static_cast<int>(count);
}

bool TXMTCH(std::string_view TEXT, std::string_view PATTERN) {
  return WildMatch(trimmed(PATTERN), trimmed(TEXT), 1) == 1;
}

int WildMatch(std::string_view PATTERN, std::string_view TEXT, int EXACT) {
  // EXACT works the opposite way to the CASE of TXWILD: here 0 ignores case, there nonzero does.
  const auto same = [&](char p, char t) {
    return p == anyOne || p == t || (EXACT == 0 && UPCHAR(p) == UPCHAR(t));
  };
  // Only the last "*" ever needs to take more: the ones before it have found their first place.
  constexpr auto none = std::string_view::npos;
  std::size_t p = 0, t = 0, behindRun = none, runEnd = 0;
  while (t < TEXT.size()) {
    if (p < PATTERN.size() && PATTERN[p] == anyRun) {
      behindRun = ++p;
      runEnd = t;
      if (behindRun == PATTERN.size()) return 1;
    } else if (p < PATTERN.size() && same(PATTERN[p], TEXT[t])) {
      ++p;
      ++t;
    } else if (behindRun != none) {
      // Matching resumes behind the "*", whose run now ends one character later: B*1 on BEAM12
      // finds the 1, sees the 2 left over and tries again from there.
      p = behindRun;
      t = ++runEnd;
    } else {
      return 0;
    }
  }
  // Once the text is used up, only further "*" may remain in the pattern, as they can stand for
  // nothing.
  return PATTERN.find_first_not_of(anyRun, p) == none ? 1 : 0;
}

int FindText(std::string_view PATTERN, std::string_view STR) {
  const auto place = STR.find(PATTERN);
  return place == std::string_view::npos ? -1 : static_cast<int>(place);
}

int EqualPrefixN(std::string_view A, std::string_view B, int N) {
  const auto count = static_cast<std::size_t>(std::max(N, 0));
  // A text shorter than N is compared with its own length, so "Be" and "Beam" differ for N = 3.
  // With N at 0 or below the answer is 1.
  return equalIgnoringCase(A.substr(0, count), B.substr(0, count)) ? 1 : 0;
}

}  // namespace quandel
