#include "converters/deck/reader/sacs/card_columns.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "converters/deck/reader/sacs/card_sorting.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Columns that hold one of some words; without words, columns that are blank.
struct When {
  int first = 0, last = 0;  // 0: always
  std::string_view words;
};

struct CardColumns {
  std::string_view name;  // its first four letters are those of the card
  std::array<When, 2> when;
  std::string_view taken;          // by the reader, which names itself what it can't use of them
  std::string_view withoutEffect;  // design checks, reports, remarks; nothing without other columns
};

constexpr When always{};
constexpr std::string_view all = "1-80";  // the reader names the whole card

// The first row that fits a card holds for it. A card without a row is named as a whole. The same
// name may have several rows: the report has one line for it.
// clang-format off
constexpr CardColumns sacsColumns[] = {
    // --- in front of the model
    {"LDOPT",  {always}, "1-5, 13-48, 53-54", "7-12, 49-52, 56-77, 79"},
    {"OPTIONS", {{{36, 37, "DC DK"}}}, "1-7, 14-15, 21-22, 25-26, 33", "10, 19-20, 23-24, 27-32, 34-68, 71-72"},
    {"OPTIONS", {always},              "1-7, 14-15, 21-22, 25-26, 33", "10, 19-20, 23-24, 27-32, 34-35, 38-68, 71-72"},

    // --- sections, by their shape
    {"SECT TUB", {{{16, 18, "TUB"}}},        "1-4, 6-12, 16-48, 50-71", "15"},
    {"SECT CON", {{{16, 18, "CON"}}},        "1-4, 6-12, 16-48, 50-66", "15, 67-76"},
    {"SECT DTB", {{{16, 18, "DTB"}}},        "1-4, 6-12, 16-48, 50-76", "15"},
    {"SECT WF",  {{{16, 18, "WF WFC PLG"}}}, "1-4, 6-12, 16-48, 50-76", "15"},
    {"SECT PGU", {{{16, 18, "PGU"}}},        "1-4, 6-12, 16-48, 50-80", "15"},
    {"SECT BOX", {{{16, 18, "BOX"}}},        "1-4, 6-12, 16-48, 50-71", "15"},
    {"SECT PRI", {{{16, 18, "PRI"}}},        "1-4, 6-12, 16-55, 61-76", "15"},
    {"SECT TEE", {{{16, 18, "TEE CHL"}}},    "1-4, 6-12, 16-48, 50-71", "15, 72-76"},
    {"SECT ANG", {{{16, 18, "ANG"}}},        "1-4, 6-12, 16-18, 50-66, 77-80", "15, 67-76"},

    // --- groups and members
    {"GRUP",  {{{46, 46, "B"}}}, "1-4, 6-16, 18-45, 70-80", "17, 46-69"},
    {"GRUP",  {always},          "1-4, 6-16, 18-45, 70-80", "17, 47, 52-69"},
    {"MEMB2", {{{5, 5, "2"}}},   "1-5", "15-50"},
    {"MEMBER OFFSETS", {{{7, 14, "OFFSETS"}}}, "1-14, 36-71", "15-35"},
    {"MEMBER", {always}, "1-19, 22-34, 36-46, 65-70", "20-21, 47, 52-64, 71-72"},

    // --- plates
    {"PGRUP", {{{42, 48, ""}, {58, 64, ""}}}, "1-5, 7-9, 11-35, 73-80", "6, 10, 49-56, 65-72"},
    {"PGRUP", {always},                       "1-5, 7-9, 11-35, 73-80", "6"},
    {"PLATE OFFSETS", {{{7, 14, "OFFSETS"}}}, all, ""},
    {"PLATE", {always}, "1-5, 7-10, 12-30, 33-38, 43, 48-64, 70-74", "31-32, 75-80"},

    // --- joints
    {"JOINT", {{{55, 60, "PERSET ELASTC"}}}, all, ""},
    {"JOINT ELASTI", {{{55, 60, "ELASTI"}}}, "1-5, 7-10, 12-53, 55-60, 73-80", "62-69"},
    {"JOINT", {always},                      "1-5, 7-10, 12-53, 55-60", "62-69"},

    // --- load cases; loads of other kinds are named one by one
    {"LOADCN", {{{5, 6, "CN"}}}, "1-10, 12-46", ""},
    {"LOADLB", {{{5, 6, "LB"}}}, "1-80", ""},
    {"LOAD",      {{{61, 64, "PRES PTEM"}}}, all, ""},
    {"LOAD JOIN", {{{66, 69, "JOIN"}}},      "1-4, 8-11, 17-44, 46-59, 61-69", "6, 73-80"},
    {"LOAD UNIF", {{{66, 69, "UNIF"}}},      "1-4, 6, 8-15, 17-44, 61-69", "73-80"},
    {"LOAD CONC", {{{66, 69, "CONC"}}},      "1-4, 6, 8-15, 17-30, 61-69", "73-80"},
    {"LOAD MOMT", {{{66, 69, "MOMT"}}},      "1-4, 6, 8-15, 46-59, 61-69", "73-80"},
    {"LDCOMB", {{{1, 6, "LDCOMB"}}}, "1-10, 11-80", ""},
    {"LCOMB", {always}, "1-5, 7-10, 12-71", ""},
    {"AMOD", {always}, "1-4, 8-77", ""},

    // --- weight, waves, current, wind
    {"DEAD", {always}, "1-4, 11-12, 21-49, 51-52", ""},
    {"WAVE HEAD", {{{11, 14, "HEAD XLOC YLOC SURF DRAG INER SURD SURI"}}}, all, ""},
    {"WAVE", {always}, "1-64, 67-70, 77-78", "65-66, 71-74, 76"},
    {"CURR", {always}, "1-4, 9-48, 60-61, 63-65, 67-69, 71-73", "49-56"},
    {"WIND", {always}, "1-4, 6-44", "5"},

    // --- what BREKA needs to know of members
    {"MGROV", {always}, "1-5, 9-72", ""},
    {"CDM", {always}, "1-3, 5-60", ""},
    {"GRPOV", {always}, "1-7, 16-77", "78"},  // CORRZ cards, which 78 is about, are left out
    {"MEMOV", {always}, "1-5, 8-15, 19-77", "6-7, 16-18, 78"},
    {"WINSHL", {always}, "1-6, 11-74", ""},
    {"AREA", {always}, all, ""},
    {"DUMMY", {always}, "1-5, 7-14", "15-80"},
    {"KEEP", {always}, "1-4, 8-76", ""},
    {"DELETE", {always}, "1-6, 8-76", ""},
};
// clang-format on

constexpr int cardWidth = 80;
using ColumnSet = std::array<bool, cardWidth + 1>;  // column 1 is place 1

// Takes lists such as "1-4, 6, 8-11". One that is malformed doesn't compile.
constexpr void add(std::string_view list, ColumnSet& columns) {
  std::size_t at = 0;
  const auto number = [&] {
    int value = 0;
    for (; at < list.size() && list[at] >= '0' && list[at] <= '9'; ++at)
      value = 10 * value + list[at] - '0';
    return value;
  };
  while (at < list.size()) {
    const int first = number();
    const int last = at < list.size() && list[at] == '-' ? (++at, number()) : first;
    for (int column = first; column <= last; ++column) columns.at(column) = true;
    if (at == list.size()) break;
    if (first == 0 || last < first || list.substr(at, 2) != ", ") throw "no list of columns";
    at += 2;
  }
}

constexpr auto knownColumns = [] {
  std::array<ColumnSet, std::size(sacsColumns)> known{};
  for (std::size_t i = 0; i < known.size(); ++i) {
    add(sacsColumns[i].taken, known[i]);
    add(sacsColumns[i].withoutEffect, known[i]);
  }
  return known;
}();

bool holds(const When& when, const CardFields& card) {
  if (when.first == 0) return true;
  const std::string found = upperCase(trimmedBoth(card.text(when.first, when.last)));
  if (when.words.empty() || found.empty()) return when.words.empty() && found.empty();
  return (" " + std::string(when.words) + " ").find(" " + found + " ") != std::string::npos;
}

const CardColumns* columnsOf(const std::string& line) {
  const std::string capitals = cardKey(line);
  const std::string_view key = trimmed(capitals);
  const CardFields card(line);
  const auto* row = std::ranges::find_if(sacsColumns, [&](const CardColumns& columns) {
    return columns.name.substr(0, 4) == key &&
           std::ranges::all_of(columns.when, [&](const When& when) { return holds(when, card); });
  });
  return row == std::end(sacsColumns) ? nullptr : row;
}

// What is found of one kind of card.
struct UnusedColumns {
  std::string_view name;
  ColumnSet columns{};
  std::string firstCard;
  int cards = 0;
};

// The filled columns that no reader takes. A 0 stands for a blank.
ColumnSet unusedOf(std::string_view line, const ColumnSet& known) {
  ColumnSet unused{};
  const int width = std::min<int>(cardWidth, line.size());
  const auto isFilled = [&](int column) {
    return column <= width && !known[column] && line[column - 1] != ' ';
  };
  for (int first = 1; first <= width; ++first) {
    int end = first;
    while (isFilled(end)) ++end;
    const std::string_view word = line.substr(first - 1, end - first);
    const bool saysSomething = word.find_first_not_of("0.+-") != word.npos;
    std::fill(unused.begin() + first, unused.begin() + end, saysSomething);
    first = std::max(first, end - 1);
  }
  return unused;
}

std::string listOf(const ColumnSet& columns) {
  std::string list;
  for (int first = 1; first <= cardWidth; ++first) {
    if (!columns[first]) continue;
    int last = first;
    while (last < cardWidth && columns[last + 1]) ++last;
    if (!list.empty()) list += ", ";
    list += std::to_string(first);
    if (last > first) list += "-" + std::to_string(last);
    first = last;
  }
  return list;
}

class ColumnCheck {
 public:
  void look(const std::string& line) {
    const CardColumns* row = columnsOf(line);
    if (row == nullptr) return;
    const ColumnSet unused = unusedOf(line, knownColumns[row - sacsColumns]);
    if (std::ranges::find(unused, true) == unused.end()) return;
    auto found = std::ranges::find(found_, row->name, &UnusedColumns::name);
    if (found == found_.end()) {
      found = found_.insert(found, {.name = row->name, .firstCard = line});
    }
    ++found->cards;
    for (int column = 1; column <= cardWidth; ++column) found->columns[column] |= unused[column];
  }

  void report(bool isCounted) const {
    for (const UnusedColumns& kind : found_) {
      const std::string text =
          "Warning: " + std::to_string(kind.cards) + " " + std::string(kind.name) +
          " card(s) with columns that are not converted: " + listOf(kind.columns) +
          ". The first one:";
      put(Output::log, text);
      put(Output::log, kind.firstCard);
      if (isCounted) ++CONVERSIONRUN.leftOut;
    }
  }

 private:
  std::vector<UnusedColumns> found_;
};

// The head line of a list has nothing but its name, or was named by the reader.
bool isHead(Cards kind, const std::string& firstCard) {
  const bool hasNone =
      kind == Cards::options || kind == Cards::nonStructural || kind == Cards::windShields;
  return !hasNone && !isLoadCase(firstCard) && cardKey(firstCard) != "WAVE";
}

}  // namespace

void nameUnusedColumns(std::initializer_list<Cards> lists) {
  for (const Cards kind : lists) {
    const std::vector<std::string>& cards = CONVERSIONRUN.cards(kind);
    const bool hasCases = kind == Cards::groupOverrides || kind == Cards::memberOverrides;
    ColumnCheck check;
    for (const std::string& card : cards) {
      if (&card == cards.data() && isHead(kind, card)) continue;
      const bool isOfLoads = isLoadCase(card) || cardKey(card) == "WAVE";
      if (!hasCases || !isOfLoads) check.look(card);
    }
    check.report(kind != Cards::options);
  }
}

}  // namespace quandel::deck
