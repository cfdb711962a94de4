/*
 * Edits texts held in fields of fixed width, takes separated items out of a text and quotes texts
 * for a command line. The in-place edits remember the size of the text, work on its content
 * without the trailing blanks and NULs, and fill up to the old size again. Both item functions
 * share one helper that consumes the text from the front, so they agree on what an item is.
 */
#include "foundation/text/text_editing.h"

#include <algorithm>

#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

namespace {

// Puts `content` behind `blanksBefore` blanks and fills the rest with blanks.
void place(std::string& text, std::string_view content, std::size_t blanksBefore) {
  text = padded(std::string(blanksBefore, ' ').append(content), text.size());
}

}  // namespace

void TXEDIT(std::string& TEXT, std::string_view OPER) {
  const std::string operation = upperCase(OPER.substr(0, 2));
  const std::string content(trimmedBoth(TEXT));
  // For two blanks, AB and two blanks, last is 4, first is 2 and spare is 4: the content stands in
  // [first, last) and spare counts the columns beside it.
  const auto last = trimmed(TEXT).size();
  const auto first = last - content.size();
  const auto spare = TEXT.size() - content.size();
  const auto replaceInContent = [&](char oldOne, char newOne, std::size_t spared) {
    // The margin is added to i and not subtracted from last, which would wrap around for an empty
    // text.
    for (std::size_t i = first + spared; i + spared < last; ++i) {
      if (TEXT[i] == oldOne) TEXT[i] = newOne;
    }
  };

  if (operation.starts_with('U')) {
    TEXT = upperCase(TEXT);
  } else if (operation == "LO") {
    TEXT = lowerCase(TEXT);
  } else if (operation == "LE") {
    // Only the columns up to the last character are rewritten, so the length and whatever stands
    // behind them stay.
    TEXT.replace(0, last, padded(content, last));
  } else if (operation.starts_with('R')) {
    place(TEXT, content, spare);
  } else if (operation.starts_with('C')) {
    // With 7 spare columns the content gets 3 blanks in front, or 4 when the seventh character of
    // the operation is an L.
    const bool oddToTheLeft = OPER.size() >= 7 && UPCHAR(OPER[6]) == 'L';
    if (!content.empty()) place(TEXT, content, (spare + (oddToTheLeft ? 1 : 0)) / 2);
  } else if (operation.starts_with('I')) {
    CAPTXT(TEXT);
  } else if (operation == "+H") {
    replaceInContent(' ', '-', 1);  // the ends of the content stay
  } else if (operation == "-H") {
    replaceInContent('-', ' ', 1);
  } else if (operation == "-T") {
    replaceInContent('\t', ' ', 0);
  } else if (operation == "X:") {
    const auto width = TEXT.size();
    // The characters come from OPER itself and not from its upper-case copy, so their case counts.
    std::erase_if(TEXT, [&](char c) { return OPER.substr(2).find(c) != std::string_view::npos; });
    TEXT.resize(width, ' ');
  }
}

int TXFNBL(std::string_view TEXT) {
  const int first = IFSTNB(TEXT);
  return first > 0 ? first : static_cast<int>(TEXT.size()) + 1;
}

void TXPUTF(std::string& LINE, int& IPOS, int NSKIP, std::string_view TEXT, int WIDTH) {
  const auto from = static_cast<std::size_t>(std::max(IPOS, 0));
  const auto start = static_cast<std::size_t>(std::max(IPOS + NSKIP, 0));
  const auto width = LINE.size();
  const std::string added(trimmed(TEXT));
  // Cutting at the old position first turns the skipped columns into blanks; the resize alone
  // would keep what stood there.
  LINE = padded(LINE, from);
  LINE.resize(start, ' ');
  LINE.append(added);
  if (LINE.size() < width) LINE.resize(width, ' ');
  IPOS += NSKIP + WIDTH;
}

void TXAPND(std::string& TEXT, int NBLANK, std::string_view ADD) {
  const auto width = TEXT.size();
  // Copied before TEXT changes, so ADD may be a view of TEXT itself.
  const std::string added(trimmed(ADD));
  TEXT.resize(trimmed(TEXT).size());
  TEXT.append(std::max(NBLANK, 0), ' ').append(added);
  if (TEXT.size() < width) TEXT.resize(width, ' ');
}

namespace {

// Takes the next item off the front of `rest`; false when there is none.
bool takeItem(std::string_view& rest, std::string_view separator, std::string_view& item) {
  while (!separator.empty() && rest.starts_with(separator)) rest.remove_prefix(separator.size());
  if (rest.empty()) return false;
  // An empty separator makes the whole rest one item. Searching for it would answer 0 and take
  // empty items without ever shortening the rest.
  const auto end = separator.empty() ? rest.size() : std::min(rest.find(separator), rest.size());
  item = rest.substr(0, end);
  rest.remove_prefix(end);
  return true;
}

}  // namespace

int TXITEM(std::string_view TEXT, int N, std::string_view SEP, std::string& ITEM) {
  const std::string text(TEXT);  // ITEM may be the same text
  ITEM.clear();
  std::string_view rest = text, item;
  for (int number = 1; number <= N; ++number) {
    // ITEM is already empty here. With N below 1 the loop does not run, and the answer is 0 with
    // an empty item.
    if (!takeItem(rest, SEP, item)) return -1;
  }
  ITEM = trimmed(item);
  return 0;
}

int TXSPLIT(std::string_view TEXT, std::string_view SEP, int MAXITEM, int& NITEM,
            std::vector<std::string>& ITEMS) {
  ITEMS.clear();
  NITEM = 0;
  std::string_view item;
  while (takeItem(TEXT, SEP, item)) {
    // Tested only after another item was found, so separators behind the last permitted item do
    // not count as more: "A;B;" with MAXITEM 2 answers -1.
    if (NITEM >= MAXITEM) return 0;
    ITEMS.emplace_back(trimmed(item));
    ++NITEM;
  }
  return -1;
}

void TXQUOT(std::string_view TEXT, std::string& QUOTED) {
  const std::string text(trimmed(TEXT));
  const auto first = text.find_first_not_of(' ');
  const bool quotedAlready =
      first != std::string::npos && text[first] == '\'' && text.back() == '\'';
  if (quotedAlready || text.find(' ') == std::string::npos) {
    QUOTED = text;
    return;
  }
  QUOTED = "'";
  // An apostrophe inside the quotes is doubled: O'NEIL X becomes 'O''NEIL X'.
  for (const char c : text) QUOTED.append(c == '\'' ? 2 : 1, c);
  QUOTED += '\'';
}

void UPCASE(std::string& TEXT) { TEXT = upperCase(TEXT); }

void STRVEKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "STRVEK";
  TITLE = "Text handling routines";
  VERSION = "2.5-02";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

}  // namespace quandel
