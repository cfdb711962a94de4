/*
 * Tells from the beginning of a line what sort of line it is, before its fields are read. The
 * functions keep no state and ignore case, so they can be asked in any order. More than one can
 * hold for a line: "LOAD CASES" is both a load line and a title, and the caller has to know
 * whether the model has begun.
 */
#include "converters/deck/reader/deck_lines.h"

#include <algorithm>

#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

// Blanks fill up a short line, so the key has four characters even then. Only a to z are changed,
// whatever the locale.
std::string cardKey(std::string_view line) {
  std::string key(4, ' ');
  for (std::size_t i = 0; i < std::min(key.size(), line.size()); ++i) {
    const char here = line[i];
    key[i] = here >= 'a' && here <= 'z' ? static_cast<char>(here - 'a' + 'A') : here;
  }
  return key;
}
bool isPassedOver(std::string_view line) {
  return line.empty() || line.front() == ' ' || line.front() == '*';
}
bool endsDeck(std::string_view line) {
  // ENDSET begins with END too, and would otherwise cut off the deck behind it.
  return equalIgnoringCase(line.substr(0, 3), "END") &&
         !equalIgnoringCase(line.substr(0, 6), "ENDSET");
}
bool isLoadCase(std::string_view line) { return equalIgnoringCase(line.substr(0, 6), "LOADCN"); }
bool isLoadLine(std::string_view line) {
  // Column 5 keeps out LOADCN and LOADLB, which have the same key. A bare LOAD passes.
  return cardKey(line) == "LOAD" && (line.size() < 5 || line[4] == ' ');
}

bool isOffsetsCard(std::string_view line) {
  // Eight columns for a word of seven letters: it may begin in column 7 or 8.
  return upperCase(CardFields(line).text(7, 14)).find("OFFSETS") != std::string::npos;
}

bool isTitle(std::string_view line) {
  const std::string text = upperCase(line);
  const auto lettersFrom = [&text](std::size_t start) {
    const std::size_t end = text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ", start);
    return std::min(end, text.size()) - start;
  };
  constexpr std::size_t longestName = 6;
  const std::size_t first = lettersFrom(0);
  // PLATFORM has 8 letters, too many for a card name here. OPTIONS has 7 itself, and LOADCN and
  // LOADLB may have letters right behind them.
  if (first > longestName) {
    return !text.starts_with("OPTIONS") && !text.starts_with("LOADCN") &&
           !text.starts_with("LOADLB");
  }
  constexpr std::string_view loadCards[] = {"LOAD", "DEAD", "WAVE", "WIND", "CURR"};
  const std::size_t second = text.find_first_not_of(' ', first);
  const bool isLoadCard =
      std::ranges::find(loadCards, text.substr(0, first)) != std::end(loadCards);
  // Nothing behind the first word gives npos, with which lettersFrom must not be called. In
  // WAVE1.00STOK second equals first, as the number follows at once.
  if (!isLoadCard || second == first || second == std::string::npos) return false;
  const std::size_t length = lettersFrom(second);
  const std::size_t end = second + length;
  // "DEAD AND LIVE LOADS" has second 5, length 3 and a blank at 8: a title. "LOAD X" has length 1
  // and stays a card.
  return length >= 3 && (end == text.size() || text[end] == ' ');
}

bool isOfChecks(std::string_view line) {
  constexpr std::string_view cards[] = {
      // by their first letters
      "BRACE",  "CNCOPT", "CODE",  "ENDSET", "FILE",   "GEOMSET", "GRPRED", "GRPSEL",  "HYDRO",
      "JNTSEL", "JOISET", "LCSEL", "LDCOND", "MEMGRP", "MEMSEL",  "MEMSET", "MGRPSEL", "PCODE",
      "PLAGRP", "PLASET", "REDES", "REPGRP", "REPLBL", "REPMEM",  "REPORT", "RFLRFD",  "SHESET",
      "SLVOPT", "SOLSET", "SPAN",  "UCPART", "UMPM",   "WDEPTH",  "WHEAD"};
  // Seven columns are as many as the longest entries have; a longer entry would never match. For
  // an empty line capitals[0] is the null character, which begins no entry.
  const std::string capitals = upperCase(line.substr(0, 7));
  return std::ranges::any_of(cards, [&](std::string_view card) {
    return card.front() == capitals[0] && capitals.starts_with(card);
  });
}

}  // namespace quandel::deck
