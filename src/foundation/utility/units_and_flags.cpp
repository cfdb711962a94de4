/*
 * Keeps the pair of standard units and the shutdown flag for the whole program, behind small
 * calls, and offers text helpers that hold no state of their own between calls.
 */
#include "foundation/utility/units_and_flags.h"

#include <algorithm>

#include "foundation/text/text_fields.h"

namespace quandel {

StandardUnits STDUNITS;
bool SHUTDOWNFLAG = false;

void STDUNI(int OPTION, int& INPUT, int& OUTPUT) {
  if (OPTION == 1) {
    STDUNITS = {INPUT, OUTPUT};
  } else if (OPTION == 2) {
    INPUT = STDUNITS.input;
    OUTPUT = STDUNITS.output;
  }
}

void SETSTP() { SHUTDOWNFLAG = true; }
void CLRSTP() { SHUTDOWNFLAG = false; }
bool GETSTP() { return SHUTDOWNFLAG; }

int LENTRM(std::string_view TEXT) { return static_cast<int>(trimmed(TEXT).size()); }

int LENBLK(std::string_view TEXT) { return static_cast<int>(TEXT.find_last_not_of(' ') + 1); }

int IFSTNB(std::string_view TEXT) {
  // The length 2 keeps the NUL in the set; taken as a plain literal, the text would end before it.
  const auto first = TEXT.find_first_not_of(std::string_view(" \0", 2));
  return first == std::string_view::npos ? -1 : static_cast<int>(first) + 1;
}

char UPCHAR(char C) { return C >= 'a' && C <= 'z' ? static_cast<char>(C - 'a' + 'A') : C; }

void CAPTXT(std::string& TEXT) {
  if (std::any_of(TEXT.begin(), TEXT.end(), [](char c) { return c >= 'a' && c <= 'z'; })) return;
  for (std::size_t i = 1; i < TEXT.size(); ++i) {
    // A capital goes down unless a blank stands before it, so the B of DECK-2B becomes small.
    if (TEXT[i] >= 'A' && TEXT[i] <= 'Z' && TEXT[i - 1] != ' ') {
      TEXT[i] = static_cast<char>(TEXT[i] - 'A' + 'a');
    }
  }
}

void TXTLIN(std::string_view TEXT, std::vector<std::string>& LINES) {
  constexpr std::size_t longestLine = 125;
  LINES.clear();
  // Without a NUL find gives npos, and substr then keeps the whole text.
  TEXT = TEXT.substr(0, TEXT.find('\0'));
  // What follows the last newline has none to close it and is dropped.
  for (std::size_t end; (end = TEXT.find('\n')) != std::string_view::npos;
       TEXT.remove_prefix(end + 1)) {
    LINES.emplace_back(trimmed(TEXT.substr(0, std::min(end, longestLine))));
  }
}

int MININT() { return -2147483647; }

void DUMCHK() {}

std::string buildDateText() {
  const std::string_view compiled = __DATE__;  // "Oct  4 2026"
  std::string day(compiled.substr(4, 2));
  if (day[0] == ' ') day[0] = '0';
  return day + "-" + upperCase(compiled.substr(0, 3)) + "-" + std::string(compiled.substr(7, 4));
}

}  // namespace quandel
