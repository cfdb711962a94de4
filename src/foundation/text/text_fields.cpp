/*
 * Supplies the trimming, padding and case conversion on which the other text functions build.
 * Trimming returns views into the caller's characters, which must outlive them, while padding and
 * case conversion return new strings. Blanks and NULs both count as empty columns when trimming,
 * but padding writes blanks only.
 */
#include "foundation/text/text_fields.h"

#include <algorithm>

namespace quandel {

namespace {
// The length is given because the literal would otherwise end at its NUL.
constexpr std::string_view blankOrNul(" \0", 2);

char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
}  // namespace

std::string_view trimmed(std::string_view text) {
  while (!text.empty() && (text.back() == ' ' || text.back() == '\0')) text.remove_suffix(1);
  return text;
}

std::string_view trimmedBoth(std::string_view text) {
  text = trimmed(text);
  // When nothing but blanks and NULs is left, the search gives npos, which min turns into the end
  // of the text.
  return text.substr(std::min(text.find_first_not_of(blankOrNul), text.size()));
}

std::string padded(std::string_view text, std::size_t width) {
  std::string field(text.substr(0, width));
  field.resize(width, ' ');
  return field;
}

std::string rightAligned(std::string_view text, std::size_t width) {
  // The min keeps the unsigned difference from wrapping: a text longer than the field gets no
  // blanks and loses its right end.
  std::string field(width - std::min(width, text.size()), ' ');
  return field.append(text.substr(0, width));
}

std::string upperCase(std::string_view text) {
  std::string result(text);
  std::transform(result.begin(), result.end(), result.begin(), upper);
  return result;
}

std::string lowerCase(std::string_view text) {
  std::string result(text);
  std::transform(result.begin(), result.end(), result.begin(), lower);
  return result;
}

bool equalIgnoringCase(std::string_view a, std::string_view b) {
  // With both ends given, texts of different length are unequal.
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return upper(x) == upper(y); });
}

bool isBlank(std::string_view text) { return trimmed(text).empty(); }

}  // namespace quandel
