#include "converters/deck/reader/card_kinds.h"

#include <algorithm>
#include <cctype>
#include <utility>
#include <vector>

#include "converters/deck/reader/deck_lines.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

bool holds(const When& when, const CardFields& card) {
  if (when.first == 0) return true;
  const std::string_view found = trimmedBoth(card.text(when.first, when.last));
  if (when.words.empty() || found.empty()) return when.words.empty() && found.empty();
  for (std::size_t first = 0, end = 0; end < when.words.size(); first = end + 1) {
    end = std::min(when.words.find(' ', first), when.words.size());
    if (equalIgnoringCase(when.words.substr(first, end - first), found)) return true;
  }
  return false;
}

const CardKind* rowOf(std::string_view line, std::span<const CardKind> table) {
  const std::string capitals = cardKey(line);
  const std::string_view key = trimmed(capitals);
  const CardFields card(line);
  const auto row = std::ranges::find_if(table, [&](const CardKind& kind) {
    // Most rows differ in their first letter: the tables are gone through for each line.
    return kind.name.front() == capitals.front() && kind.name.substr(0, 4) == key &&
           std::ranges::all_of(kind.when, [&](const When& when) { return holds(when, card); });
  });
  return row == table.end() ? nullptr : &*row;
}

// The row of a SACS deck for the same card: what is harmless there is so in all formats.
const CardKind* likeInSacs(std::string_view card, const CardKind& kind) {
  return CONVERSIONRUN.isStrucad ? rowOf(card, sacsCards()) : &kind;
}

// Columns 73 to 80 of old cards have a number, perhaps behind letters that stand for the deck.
// Where these columns have fields, a number goes beyond the last one.
constexpr int firstOfNumber = 73;
bool hasCardNumber(std::string_view line, const CardKind& kind) {
  const auto hasField = [&kind](int column) {
    return kind.texts.has(column) || kind.numbers.has(column) || kind.lastFields.has(column);
  };
  if (hasField(CardColumns::last) || hasField(CardColumns::last - 1)) return false;
  bool isFree = true;
  for (int column = firstOfNumber; column <= CardColumns::last; ++column) {
    isFree &= !hasField(column);
  }
  if (!isFree && CardFields(line).isBlank(CardColumns::last, CardColumns::last)) return false;
  const std::string_view text =
      trimmedBoth(CardFields(line).text(firstOfNumber, CardColumns::last));
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  const auto isLetter = [](char c) { return std::isalpha(static_cast<unsigned char>(c)) != 0; };
  return std::all_of(std::ranges::find_if_not(text, isLetter), text.end(), isDigit);
}

// What is found of one kind of card.
struct UnusedColumns {
  std::string_view name;
  CardColumns columns;
  std::string firstCard;
  int cards = 0;
};

// Whether a column belongs to a factor that has no name.
bool lacksName(std::string_view line, const CardKind& kind, int column) {
  constexpr int step = 10;
  const auto& [first, name, lastOfName] = kind.factors;
  if (first == 0 || column < first || !kind.numbers.has(column)) return false;
  const int before = (column - first) / step * step;
  return CardFields(line).isBlank(name + before, lastOfName + before);
}

// Whether a reader knows all filled columns, as on most cards.
bool isTakenWhole(std::string_view line, const CardKind& kind) {
  if (kind.factors.first != 0) return false;
  const int width = std::min<int>(CardColumns::last, line.size());
  for (int column = 1; column <= width; ++column) {
    if (line[column - 1] != ' ' && !kind.texts.has(column) && !kind.numbers.has(column) &&
        !kind.withoutEffect.has(column))
      return false;
  }
  return true;
}

// The filled columns that no reader takes. A 0 stands for a blank.
CardColumns unusedOf(std::string_view line, const CardKind& kind) {
  CardColumns unused;
  if (isTakenWhole(line, kind)) return unused;
  const CardKind* like = likeInSacs(line, kind);
  const int width = hasCardNumber(line, kind) ? firstOfNumber - 1 : CardColumns::last;
  const auto isFilled = [&](int column) {
    if (column > std::min<int>(width, line.size()) || line[column - 1] == ' ') return false;
    if (lacksName(line, kind, column)) return true;
    return !kind.texts.has(column) && !kind.numbers.has(column) &&
           !kind.withoutEffect.has(column) && !(like != nullptr && like->withoutEffect.has(column));
  };
  for (int first = 1; first <= width; ++first) {
    int end = first;
    while (isFilled(end)) ++end;
    if (end == first) continue;
    const std::string_view word = line.substr(first - 1, end - first);
    const bool saysSomething = word.find_first_not_of("0.+-") != word.npos;
    for (int column = first; saysSomething && column < end; ++column) unused.add(column);
    first = end;
  }
  return unused;
}

class ColumnCheck {
 public:
  void look(const std::string& line, const CardKind& kind) {
    const CardColumns unused = unusedOf(line, kind);
    if (unused.isEmpty()) return;
    auto found = std::ranges::find(found_, kind.name, &UnusedColumns::name);
    if (found == found_.end()) {
      found = found_.insert(found, {.name = kind.name, .columns = {}, .firstCard = line});
    }
    ++found->cards;
    for (int column = 1; column <= CardColumns::last; ++column) {
      if (unused.has(column)) found->columns.add(column);
    }
  }

  void report(bool isCounted) const {
    for (const UnusedColumns& kind : found_) {
      const std::string text =
          "Warning: " + std::to_string(kind.cards) + " " + std::string(kind.name) +
          " card(s) with columns that are not converted: " + kind.columns.text() +
          ". The first one:";
      nameLeftOut(Output::log, {text, kind.firstCard}, isCounted ? 1 : 0);
    }
  }

 private:
  std::vector<UnusedColumns> found_;
};

// Whether a card has a number without its point where the reader puts one in.
bool lacksPoint(std::string_view card, const CardKind& kind) {
  bool hasPoint = false, hasDigit = false;
  for (int column = 1; column <= std::min<int>(CardColumns::last, card.size()) + 1; ++column) {
    const bool isInside = column <= static_cast<int>(card.size()) && kind.numbers.has(column);
    const char here = isInside ? card[column - 1] : ' ';
    if (here == ' ') {
      if (hasDigit && !hasPoint) return true;
      hasPoint = hasDigit = false;
    }
    hasPoint |= here == '.';
    hasDigit |= here >= '1' && here <= '9';
  }
  return false;
}

// Whether a word of a card is nothing but a number: then it is no head line.
bool hasNumber(std::string_view card) {
  bool isNumber = false, isInside = false;
  for (const char here : card) {
    if (here == ' ') {
      if (isNumber) return true;
      isInside = false;
      continue;
    }
    const bool fits = (here >= '0' && here <= '9') || here == '.' || here == '-' || here == '+';
    isNumber = fits && (isNumber || !isInside);
    isInside = true;
  }
  return isNumber;
}

// Titles stand where data cards have numbers: at least two words, and none of them a number.
bool hasTitles(std::string_view card, const CardKind& kind) {
  const CardKind* like = likeInSacs(card, kind);
  int words = 0;
  char before = ' ';
  for (int column = 1; column <= std::min<int>(CardColumns::last, card.size()); ++column) {
    const bool isForNumber =
        kind.numbers.has(column) || (like != nullptr && like->numbers.has(column));
    const char here = isForNumber ? card[column - 1] : ' ';
    if (before == ' ' && here != ' ') {
      if (here != '(' && std::isalpha(static_cast<unsigned char>(here)) == 0) return false;
      ++words;
    }
    before = here;
  }
  return words >= 2;
}

// Whether a card without any number names joints that the deck does not have: titles, too.
bool hasTitlesOfJoints(const std::string& card, const CardList& kind) {
  const int first = kind == lists::members ? 8 : kind == lists::plates ? 12 : 0;
  const CardKind* row = kindOf(card);
  const bool isSecond = row != nullptr && row->name.find("OFFSETS") != row->name.npos;
  if (first == 0 || isSecond || card.find_first_of("0123456789") != card.npos) return false;
  const CardFields fields(card);
  const auto isJoint = [&](std::string_view name) {
    return std::ranges::any_of(CONVERSIONRUN.cards(lists::joints), [&](const std::string& joint) {
      return trimmedBoth(CardFields(joint).text(7, 10)) == trimmedBoth(name);
    });
  };
  return !isJoint(fields.text(first, first + 3)) && !isJoint(fields.text(first + 4, first + 7));
}

// Each list that a reader takes cards from, in the order of the table.
std::vector<CardList> listsOfReaders() {
  std::vector<CardList> all;
  for (const CardKind& kind : CONVERSIONRUN.isStrucad ? strucadCards() : sacsCards()) {
    if (kind.cards != lists::leftOut && std::ranges::find(all, kind.cards) == all.end())
      all.push_back(kind.cards);
  }
  return all;
}

}  // namespace

std::string CardColumns::text() const {
  std::string list;
  for (int first = 1; first <= last; ++first) {
    if (!has(first)) continue;
    int end = first;
    while (end < last && has(end + 1)) ++end;
    if (!list.empty()) list += ", ";
    list += std::to_string(first);
    if (end > first) list += "-" + std::to_string(end);
    first = end;
  }
  return list;
}

const CardKind* kindOf(std::string_view card) {
  return rowOf(card, CONVERSIONRUN.isStrucad ? strucadCards() : sacsCards());
}

bool isHeadLine(std::string_view card) {
  const std::string_view data = card.substr(0, firstOfNumber - 1);
  if (hasNumber(data)) return false;
  const CardKind* kind = kindOf(card);
  if (kind == nullptr || !kind->cards.hasHead || isLoadCase(card) || kind->name == "LOADLB")
    return false;
  const auto isLetter = [](char c) { return std::isalpha(static_cast<unsigned char>(c)) != 0; };
  const std::size_t name = std::ranges::find_if_not(data, isLetter) - data.begin();
  const bool isOtherLoad = cardKey(card) == "LOAD" && name > 4;  // such as LOADRP
  return !isOtherLoad && (isBlank(data.substr(name)) || hasTitles(card, *kind));
}

std::span<const std::string> dataCards(const CardList& kind) {
  std::vector<std::string>& cards = CONVERSIONRUN.cards(kind);
  if (!cards.empty() && !isHeadLine(cards.front()) && hasTitlesOfJoints(cards.front(), kind)) {
    put(Output::check, "Note: This card names no joint of the deck. It was taken for titles:");
    put(Output::check, cards.front());
    cards.erase(cards.begin());
  }
  std::erase_if(cards, [](const std::string& card) {
    // Alone in its load case, a DEAD card without anything asks for the weight.
    const bool isDead = cardKey(card) == "DEAD" && CardFields(card).isBlank(5, firstOfNumber - 1);
    return !isDead && isHeadLine(card);
  });
  return cards;
}

void remarkOnPoints() {
  int count = 0;
  const std::string* first = nullptr;
  for (const CardList& list : listsOfReaders()) {
    for (const std::string& card : dataCards(list)) {
      const CardKind* kind = kindOf(card);
      if (kind == nullptr || !lacksPoint(card, *kind)) continue;
      if (first == nullptr) first = &card;
      ++count;
    }
  }
  if (count == 0) return;
  put(Output::check,
      "Note: " + std::to_string(count) +
          " card(s) have numbers without a point. It was put in front of their last "
          "digits, as the columns have it: 20 is 0.20 where there are two. The first "
          "one:");
  put(Output::check, *first);
  say(asNews,
      {"WARNING: {} CARD(S) HAVE NUMBERS WITHOUT A POINT. IT WAS PUT IN FRONT OF THEIR LAST",
       "         DIGITS: WHERE THE COLUMNS HAVE TWO DECIMALS, 40 IS 0.40. THE FIRST ONE:", "{}"},
      count, *first);
}

void nameUnusedColumns() {
  for (const CardList& list : listsOfReaders()) {
    ColumnCheck check;
    for (const std::string& card : dataCards(list)) {
      // Lists of overrides have the cards that tell their load case, too.
      const CardKind* own = kindOf(card);
      if (own != nullptr && own->cards == list) check.look(card, *own);
    }
    check.report(list != lists::options);
  }
}

}  // namespace quandel::deck
