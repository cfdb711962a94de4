/*
 * Gives load cases names without special characters and remembers which name became which.
 * RENAMELC handles one LOADCN card at a time: plainName builds the new name, which then goes into
 * the list, the table and the card. LCNAMES must hold the names of the other cards beforehand, or
 * a new name could clash with a later one. Afterwards NEWLCNAME leads references to the name in
 * use, and reportRenamed lists the changes.
 */
#include "converters/deck/reader/load_case_names.h"

#include <algorithm>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

constexpr std::size_t nameColumn = 6, nameWidth = 4;

char replacement(char special) {
  // The two strings pair by position, so '.' becomes P and '-' becomes N. A new character needs
  // its letter at the same place.
  constexpr std::string_view specials = "!\"?#$%+.&*@(<),:-/;=>";
  constexpr std::string_view letters = "XQQHDPPPAAALLRCCNSSEG";
  static_assert(specials.size() == letters.size());
  const auto place = specials.find(special);
  return place == std::string_view::npos ? '_' : letters[place];
}

// Puts the counter over the last character that was replaced, so that the name stays readable.
std::string withCounter(std::string name, std::size_t place, int counter) {
  const std::string digits = std::to_string(counter);
  const bool isLast = place + 1 >= trimmed(name).size();
  // Two digits would run past the last character, so they start one earlier: AB9 with place 2 and
  // counter 10 becomes A10, not AB10.
  if (digits.size() == 2 && isLast && place > 0) --place;
  return name.replace(place, digits.size(), digits);
}

}  // namespace

LoadName nameOfCase(std::string_view card) {
  return card.size() <= nameColumn ? LoadName() : card.substr(nameColumn, nameWidth);
}

void renameCase(std::string& card, const LoadName& name) {
  card.resize(std::max(card.size(), nameColumn + nameWidth), ' ');
  card.replace(nameColumn, nameWidth, name.view());
}

LoadName plainName(const LoadName& ownName, const std::function<bool(const LoadName&)>& isTaken) {
  std::string name = ownName.left().text();
  std::size_t replaced = 0;
  for (std::size_t i = 0; i < ownName.left().trimmed().size(); ++i) {
    if (!HASSPECCHR(name.substr(i, 1))) continue;
    name[i] = replacement(name[i]);
    replaced = i;
  }
  constexpr int lastCounter = 99;
  // Each counter overwrites the one before at the same place: with APB and A1B taken, A.B ends as
  // A2B. Without a special character the place is 0, the first character.
  for (int k = 1; k <= lastCounter && isTaken(name); ++k) name = withCounter(name, replaced, k);
  return name;
}

void RENAMELC(LoadNames& LCNAMES, RenamedCases& LCRENAME, std::string& CARD, bool& CHANGED) {
  const LoadName asRead = nameOfCase(CARD);
  // Equal names are told apart because each is renamed in LCNAMES before the next card is looked
  // up. Of two cases A.B the first becomes APB; the second card then finds number 2, which becomes
  // A1B.
  const int number = LCNAMES.findExact(asRead);
  if (number == 0) return;
  if (!HASSPECCHR(asRead.view())) {
    // Recorded although unchanged, so that find knows it too; changed() leaves it out.
    LCRENAME.set({number, asRead.left(), asRead.left()});
    return;
  }
  const LoadName name = plainName(asRead, [&](const LoadName& candidate) {
    const int itself = LCNAMES(number).left() == candidate ? 1 : 0;
    return LCNAMES.countJustified(candidate) > itself;
  });
  LCRENAME.set({number, asRead.left(), name});
  LCNAMES.rename(number, name);
  renameCase(CARD, name);
  CHANGED = true;
}

void RenamedCases::set(const Names& names) {
  rows_[names.loadCase] = names;
  const auto [place, isNew] = first_.try_emplace(names.asRead, names.loadCase);
  // The lowest number wins, in whatever order the cards come.
  if (!isNew) place->second = std::min(place->second, names.loadCase);
}

const RenamedCases::Names* RenamedCases::find(const LoadName& asRead) const {
  const auto place = first_.find(asRead);
  return place == first_.end() ? nullptr : &rows_.at(place->second);
}

const RenamedCases::Names* RenamedCases::of(int loadCase) const {
  const auto place = rows_.find(loadCase);
  return place == rows_.end() ? nullptr : &place->second;
}

std::vector<RenamedCases::Names> RenamedCases::changed() const {
  std::vector<Names> names;
  for (const auto& [loadCase, row] : rows_) {
    if (row.asRead != row.used) names.push_back(row);
  }
  return names;
}

// Returns true also for a name that was recorded unchanged. A known name comes back without
// leading blanks, an unknown one just as given.
bool NEWLCNAME(const LoadName& NAME, const RenamedCases& LCRENAME, LoadName& NEWNAME) {
  const RenamedCases::Names* names = LCRENAME.find(NAME.left());
  NEWNAME = names == nullptr ? NAME : names->used;
  return names != nullptr;
}

int FINDLCNAME(const LoadName& NAME, const LoadNames& LIST) {
  const int number = LIST.findJustified(NAME);
  return number == 0 ? -99 : number;
}

void reportRenamed(std::string_view what, const std::vector<RenamedCases::Names>& names) {
  put(Output::log, "");
  put(Output::log, "Changed " + std::string(what) + " names due to special characters:");
  put(Output::log, "Original name    New name");
  put(Output::log, "-------------------------");
  for (const auto& [number, asRead, used] : names) {
    put(Output::log, "         " + asRead.text() + "        " + used.text());
    put(Output::nameMap, asRead.text() + "; " + used.text() + ";");
  }
}

LoadName nextName(const LoadName& ownName, int steps) {
  std::string name(trimmedBoth(ownName.view()));
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  const auto isLetter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
  std::size_t end = name.size();  // behind the last number or letter
  while (end > 0 && !isDigit(name[end - 1]) && !isLetter(name[end - 1])) --end;
  if (end == 0) return {};
  std::size_t first = end - 1;
  if (isDigit(name[first])) {
    while (first > 0 && isDigit(name[first - 1])) --first;
    const std::string digits = std::to_string(std::stoi(name.substr(first, end - first)) + steps);
    // The number keeps its width by leading zeros, so 009 becomes 010, and grows when it must, so
    // 9 becomes 10.
    const std::size_t zeros = digits.size() < end - first ? end - first - digits.size() : 0;
    name.replace(first, end - first, std::string(zeros, '0') + digits);
  } else {
    const int letter = name[first] + steps;
    // The sum is compared as an int before it is narrowed, as a large one could wrap round to a
    // letter. Upper case may not run into lower case: Y and 8 steps would give a, so the result is
    // blank.
    if (letter > 'z' || !isLetter(static_cast<char>(letter)) ||
        (name[first] <= 'Z' && letter > 'Z'))
      return {};
    name[first] = static_cast<char>(letter);
  }
  // W999 would become W1000, which does not fit the four columns.
  if (name.size() > nameWidth) return {};
  return ownName.view().front() == ' ' ? LoadName::right(name) : LoadName(name);
}

}  // namespace quandel::deck
