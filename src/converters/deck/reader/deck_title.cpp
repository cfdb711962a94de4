/*
 * Judges lines by their words alone: text that reads like a title, and cards whose first four
 * letters are in a short list. Neither function keeps state or looks at other lines.
 */
#include "converters/deck/reader/deck_title.h"

#include <algorithm>
#include <string>

#include "foundation/text/text_fields.h"

namespace quandel::deck {

bool isTitle(std::string_view line) {
  const std::string text = upperCase(line);
  const auto lettersFrom = [&text](std::size_t start) {
    const std::size_t end = text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ", start);
    return std::min(end, text.size()) - start;
  };
  constexpr std::size_t longestName = 6;
  const std::size_t first = lettersFrom(0);
  if (first > longestName) {
    return !text.starts_with("OPTIONS") && !text.starts_with("LOADCN") &&
           !text.starts_with("LOADLB");
  }
  constexpr std::string_view loadCards[] = {"LOAD", "DEAD", "WAVE", "WIND", "CURR"};
  const std::size_t second = text.find_first_not_of(' ', first);
  const bool isLoadCard =
      std::ranges::find(loadCards, text.substr(0, first)) != std::end(loadCards);
  // A load card becomes a title only by a second word behind a blank: DEAD alone gives npos, and
  // in CURR1.0 first and second are both 4.
  if (!isLoadCard || second == first || second == std::string::npos) return false;
  const std::size_t length = lettersFrom(second);
  const std::size_t end = second + length;
  // "WIND LOADS" has five letters up to its end and is a title; "LOAD Y" has one and isn't.
  return length >= 3 && (end == text.size() || text[end] == ' ');
}

bool choosesOutput(std::string_view line) {
  constexpr std::string_view cards[] = {"UCPA", "GRPS", "LCSE"};
  // Compared as a whole, so a shorter line matches none, while whatever follows the fourth letter
  // doesn't matter.
  return std::ranges::find(cards, upperCase(line.substr(0, 4))) != std::end(cards);
}

}  // namespace quandel::deck
