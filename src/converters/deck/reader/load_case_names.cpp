#include "converters/deck/reader/load_case_names.h"

#include <algorithm>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

constexpr std::size_t nameColumn = 6, nameWidth = 4;  // columns 7-10 of a LOADCN card

char replacement(char special) {
  constexpr std::string_view specials = "!\"?#$%+.&*@(<),:-/;=>";
  constexpr std::string_view letters = "XQQHDPPPAAALLRCCNSSEG";
  static_assert(specials.size() == letters.size());
  const auto place = specials.find(special);
  return place == std::string_view::npos ? '_' : letters[place];
}

bool isTaken(const LoadNames& LCNAMES, int own, const LoadName& name) {
  const int itself = LCNAMES(own).left() == name ? 1 : 0;
  return LCNAMES.countJustified(name) > itself;
}

// Puts the counter over the last character that was replaced, so that the name stays readable.
std::string withCounter(std::string name, std::size_t place, int counter) {
  const std::string digits = std::to_string(counter);
  const bool isLast = place + 1 >= trimmed(name).size();
  if (digits.size() == 2 && isLast && place > 0) --place;
  return name.replace(place, digits.size(), digits);
}

}  // namespace

void RENAMELC(LoadNames& LCNAMES, RenamedCases& LCRENAME, std::string& CARD, bool& CHANGED) {
  if (CARD.size() < nameColumn + nameWidth) CARD.resize(nameColumn + nameWidth, ' ');
  const LoadName asRead = std::string_view(CARD).substr(nameColumn, nameWidth);
  const int number = LCNAMES.findExact(asRead);
  if (number == 0) return;
  if (!HASSPECCHR(asRead.view())) {
    LCRENAME.set({number, asRead.left(), asRead.left()});
    return;
  }
  std::string name = asRead.left().text();
  std::size_t replaced = 0;
  for (std::size_t i = 0; i < asRead.left().trimmed().size(); ++i) {
    if (!HASSPECCHR(name.substr(i, 1))) continue;
    name[i] = replacement(name[i]);
    replaced = i;
  }
  constexpr int lastCounter = 99;
  for (int k = 1; k <= lastCounter && isTaken(LCNAMES, number, name); ++k) {
    name = withCounter(name, replaced, k);
  }
  LCRENAME.set({number, asRead.left(), LoadName(name)});
  LCNAMES.rename(number, name);
  CARD.replace(nameColumn, nameWidth, name);
  CHANGED = true;
}

void RenamedCases::set(const Names& names) {
  rows_[names.loadCase] = names;
  const auto [place, isNew] = first_.try_emplace(names.asRead, names.loadCase);
  if (!isNew) place->second = std::min(place->second, names.loadCase);
}

const RenamedCases::Names* RenamedCases::find(const LoadName& asRead) const {
  const auto place = first_.find(asRead);
  return place == first_.end() ? nullptr : &rows_.at(place->second);
}

std::vector<RenamedCases::Names> RenamedCases::changed() const {
  std::vector<Names> names;
  for (const auto& [loadCase, row] : rows_) {
    if (row.asRead != row.used) names.push_back(row);
  }
  return names;
}

bool NEWLCNAME(const LoadName& NAME, const RenamedCases& LCRENAME, LoadName& NEWNAME) {
  const RenamedCases::Names* names = LCRENAME.find(NAME.left());
  NEWNAME = names == nullptr ? NAME : names->used;
  return names != nullptr;
}

int FINDLCNAME(const LoadName& NAME, const LoadNames& LIST) {
  const int number = LIST.findJustified(NAME);
  return number == 0 ? -99 : number;
}

void reportRenamedCases(const RenamedCases& LCRENAME) {
  put(Output::log, "");
  put(Output::log, "Changed load case names due to special characters:");
  put(Output::log, "Original name    New name");
  put(Output::log, "-------------------------");
  for (const auto& [loadCase, asRead, used] : LCRENAME.changed()) {
    put(Output::log, "         " + asRead.text() + "        " + used.text());
    put(Output::nameMap, asRead.text() + "; " + used.text() + ";");
  }
}

}  // namespace quandel::deck
