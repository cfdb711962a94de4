// card_kinds.h: the kinds of cards that a format of decks has, each with the list that collects
// its cards and with its columns. Everything that must know a card looks here: the sorting, the
// head lines, the columns that nobody reads, what stands behind the end of a deck.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>

#include "converters/deck/run_state.h"

namespace quandel::deck {

// Columns that hold one of some words; without words, columns that are blank.
struct When {
  int first = 0, last = 0;  // 0: always
  std::string_view words;
};

// Columns of a card, from a list such as "1-4, 6, 8-11". One that is malformed doesn't compile.
class CardColumns {
 public:
  static constexpr int last = 80;

  constexpr CardColumns() = default;
  constexpr CardColumns(const char* text) {
    const std::string_view list = text;
    std::size_t at = 0;
    const auto number = [&] {
      int value = 0;
      for (; at < list.size() && list[at] >= '0' && list[at] <= '9'; ++at)
        value = 10 * value + list[at] - '0';
      return value;
    };
    while (at < list.size()) {
      const int first = number();
      const int end = at < list.size() && list[at] == '-' ? (++at, number()) : first;
      for (int column = first; column <= end; ++column) columns_.at(column) = true;
      if (at == list.size()) break;
      if (first == 0 || end < first || list.substr(at, 2) != ", ") throw "no list of columns";
      at += 2;
    }
  }
  constexpr bool has(int column) const { return column <= last && columns_[column]; }
  constexpr void add(int column) { columns_[column] = true; }
  bool isEmpty() const { return columns_ == std::array<bool, last + 1>{}; }
  std::string text() const;

 private:
  std::array<bool, last + 1> columns_{};  // column 1 is place 1
};

// Factors that mean nothing without the name behind or in front of them; the next ones stand ten
// columns further.
struct NamedFactors {
  int first = 0;  // column of the first factor, 0: there are none
  int name = 0, lastOfName = 0;
};

struct CardKind {
  std::string_view name;  // its first four letters are those of the card
  CardList cards;
  std::array<When, 2> when;
  CardColumns texts, numbers;  // taken by the reader, which names what it can't use of them
  CardColumns withoutEffect;   // design checks, reports, remarks; nothing without other columns
  CardColumns lastFields;  // not taken; elsewhere columns 73 to 80 may have a number of the card
  NamedFactors factors;
};

// The first row that fits a card holds for it. Several rows may have one name.
std::span<const CardKind> sacsCards();
std::span<const CardKind> strucadCards();

// That of a card in the format of this run; null when no reader knows it.
const CardKind* kindOf(std::string_view card);

// Whether a card is the head line of others: nothing stands behind its name but a number of the
// card in columns 73 to 80, or titles of columns.
bool isHeadLine(std::string_view card);

// Takes the head lines out of the list of a kind, and answers the rest.
std::span<const std::string> dataCards(const CardList& kind);

// Names in the log file, once for each kind of card, the filled columns that no reader takes and
// that could change the model or its loads, and counts each kind as left out. (Of the cards in
// front of the model they are named alone.)
void nameUnusedColumns();

// Tells in the check file that numbers without a point got theirs (StruCAD*3D), with the first
// card.
void remarkOnPoints();

}  // namespace quandel::deck
