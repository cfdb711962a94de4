// Typed words against full names, and numbers in texts.
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "foundation/system/system_information.h"
#include "foundation/text/text_fields.h"

namespace quandel {

namespace {

constexpr std::string_view blanksBehindNumber = " \t\n\v\f\r";

}  // namespace

int EqualNoCase(std::string_view A, std::string_view B) { return equalIgnoringCase(A, B); }

int EqualExact(std::string_view A, std::string_view B) { return A == B; }

// Answers -1 for the whole name, 0 for no match and the length of the name for an abbreviation.
// D-COL against DISPLAY-COLOUR: "-" meets "I", the search jumps to the hyphen at 7, COL fits
// behind it, and the answer is 14.
int MatchAbbrev(std::string_view CANDIDATE, std::string_view WORD) {
  if (WORD.empty()) return 0;
  const bool partsMayBeShort = CANDIDATE.find(' ') == CANDIDATE.npos;
  std::size_t at = 0;
  for (std::size_t i = 0; i < WORD.size(); ++i, ++at) {
    if (at >= CANDIDATE.size()) return 0;
    if (equalIgnoringCase(WORD.substr(i, 1), CANDIDATE.substr(at, 1))) continue;
    // A hyphen ends an abbreviated part: go on behind the next hyphen of the name.
    if (i == 0 || WORD[i] != '-' || !partsMayBeShort) return 0;
    at = CANDIDATE.find('-', at);
    if (at == CANDIDATE.npos) return 0;
  }
  // Each jump moves at least one place ahead, so equal lengths mean that nothing was skipped.
  if (WORD.size() == CANDIDATE.size()) return -1;
  // EXIT has to be typed in full.
  return EqualNoCase(CANDIDATE, "EXIT") ? 0 : static_cast<int>(CANDIDATE.size());
}

int FindArgName(const std::vector<std::string>& LIST, std::string_view WORD) {
  constexpr int ambiguous = -1, none = -2;
  int whole = none, abbreviated = none;
  for (std::size_t i = 0; i < LIST.size(); ++i) {
    const int fit = MatchAbbrev(LIST[i], WORD);
    if (fit == 0) continue;
    int& found = fit < 0 ? whole : abbreviated;
    // A second hit of the same kind makes it ambiguous, and further ones leave it so.
    found = found == none ? static_cast<int>(i) : ambiguous;
  }
  return whole == none ? abbreviated : whole;
}

int ParseNumber(std::string_view TEXT, double& VALUE) {
  constexpr std::string_view digits = "0123456789";
  std::string number(TEXT.substr(0, TEXT.find_last_not_of(blanksBehindNumber) + 1));
  for (char& c : number) {
    if (c == 'd' || c == 'D') c = 'e';
  }
  const bool hasSign = !number.empty() && (number[0] == '+' || number[0] == '-');
  const std::size_t first = hasSign ? 1 : 0;
  // Keeps out "inf" and "nan", which from_chars would accept.
  if (first >= number.size() || (digits.find(number[first]) == digits.npos && number[first] != '.'))
    return 0;

  // from_chars takes a "-" but no "+".
  const char* begin = number.data() + (number[0] == '+' ? 1 : 0);
  const char* end = number.data() + number.size();
  double value = 0;
  const auto [rest, error] = std::from_chars(begin, end, value);
  if (rest != end || error == std::errc::invalid_argument) return 0;
  // Out of range is too large or too small; strtod tells which and gives the nearest number.
  if (error == std::errc::result_out_of_range) value = std::strtod(begin, nullptr);
  // Written as a negation so that NaN fails too. VALUE is set only on success.
  if (!(std::abs(value) < std::numeric_limits<double>::max())) return 0;
  VALUE = value;
  return 1;
}

int ParseInteger(std::string_view TEXT, int& VALUE) {
  constexpr double limit = 2147483647;
  double value = 0;
  // Both limits are excluded, so 2147483647 and -2147483647 are refused and the cast below cannot
  // overflow.
  if (!ParseNumber(TEXT, value) || value != std::trunc(value) || std::abs(value) >= limit) return 0;
  VALUE = static_cast<int>(value);
  return 1;
}

}  // namespace quandel
