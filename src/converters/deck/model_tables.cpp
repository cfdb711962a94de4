/*
 * Fills and searches the tables of a deck model. Load names stand in two indexes beside the list
 * of names, and directional coefficients in sorted lists that rows may share until one of them is
 * changed. Rows and numbers count from 1, so 0 can mean not found.
 */
#include "converters/deck/model_tables.h"

#include <algorithm>

#include "foundation/text/wildcards.h"

namespace quandel::deck {

namespace {

constexpr int mostCombinations = 1000;  // of a SACS deck
constexpr int mostStressModifiers = 100;
constexpr int mostAreas = 2000;
constexpr int mostDummySets = 100;

const DirectionalTable::Entries noEntries;

}  // namespace

// Factors replace the whole override, coefficients too. Given as coefficients, the values above 0
// alone are taken, each setting its factor to -1; the others keep what earlier calls left.
void HydroOverride::take(const HydroCoefficients& given, bool areFactors) {
  if (areFactors) {
    *this = {.coefficients = {}, .factors = given};
    return;
  }
  for (const auto value : hydroValues) {
    if (!(given.*value > 0)) continue;
    coefficients.*value = given.*value;
    factors.*value = -1;
  }
}

bool WindCard::hasCode(std::string_view pattern) const {
  constexpr int withoutCase = 1;
  return TXWILD(code.view(), pattern, withoutCase);
}

DeckModel::DeckModel(int limit)
    : JOINTLIST(limit),
      SUPPORTLIST(limit),
      MEMBERLIST(limit),
      MEMGEOM(limit),
      GROUPLIST(limit),
      SECTIONLIST(limit),
      PGRUPLIST(limit),
      PGRUPTYPE(limit),
      PLATELIST(limit),
      MATTABLE(limit),
      RELCODELIST(2 * limit),
      LOADCASES(mostLoadCases),
      LCOMBLIST(mostCombinations),
      AMODLIST(mostStressModifiers),
      AREALIST(mostAreas),
      DUMMYLIST(mostDummySets) {}

bool DeckModel::usesStressModifiers() const {
  constexpr std::string_view codes[] = {"UC", "AA", "10", "16", "19"};
  return std::ranges::find(codes, CODECHECK.view()) != std::end(codes);
}

int LoadNames::add(LoadName name) {
  names_.push_back(name);
  enter(size());
  return size();
}

void LoadNames::enter(int number) {
  const LoadName& name = (*this)(number);
  exact_[name].insert(number);
  justified_[name.left()].insert(number);
}

// The old entries must go while the old name is still known, hence the copy. The number stays the
// same.
void LoadNames::rename(int number, LoadName name) {
  const LoadName before = (*this)(number);
  exact_[before].erase(number);
  justified_[before.left()].erase(number);
  names_[number - 1] = name;
  enter(number);
}

namespace {

template <class Numbers>
int firstOf(const Numbers& numbers, const LoadName& name) {
  const auto place = numbers.find(name);
  // After a rename the set of the old name may be left empty, which counts as not found too.
  return place == numbers.end() || place->second.empty() ? 0 : *place->second.begin();
}

}  // namespace

int LoadNames::findExact(const LoadName& name) const { return firstOf(exact_, name); }
int LoadNames::findJustified(const LoadName& name) const {
  return firstOf(justified_, name.left());
}
int LoadNames::countJustified(const LoadName& name) const {
  const auto place = justified_.find(name.left());
  return place == justified_.end() ? 0 : place->second.size();
}

// A blank group falls back on the row stored with the plate, if the list reaches that far; a named
// one is looked up directly, then through its alias.
int plateGroupRow(const DeckModel& model, const Plate& plate) {
  const auto& groups = model.PGRUPLIST;
  if (plate.group.blank()) return plate.groupRow <= groups.size() ? plate.groupRow : 0;
  if (const int row = groups.find(plate.group); row != 0) return row;
  const int alias = model.PGRUPTYPE.find(plate.group);
  return alias == 0 ? 0 : groups.find(model.PGRUPTYPE(alias).kept);
}

void DirectionalTable::set(int row, const DirectionalCoefficients& entry) {
  if (rows() < row) rows_.resize(row);
  std::shared_ptr<Entries>& list = rows_.at(row - 1);
  if (list == nullptr) {
    list = std::make_shared<Entries>();
  } else if (list.use_count() > 1) {
    // Other rows still share this list: after row 7 took that of row 3, a change to row 7 must not
    // reach row 3.
    list = std::make_shared<Entries>(*list);
  }
  const auto place =
      std::ranges::lower_bound(*list, entry.loadCase, {}, &DirectionalCoefficients::loadCase);
  if (place != list->end() && place->loadCase == entry.loadCase) {
    *place = entry;
  } else {
    // In front of the first larger load case, which keeps the list sorted for find.
    list->insert(place, entry);
  }
}

// Copies the pointer, not the entries; a source row past the end leaves this row without any.
void DirectionalTable::share(int row, const DirectionalTable& from, int fromRow) {
  if (rows() < row) rows_.resize(row);
  rows_.at(row - 1) = fromRow > from.rows() ? nullptr : from.rows_.at(fromRow - 1);
}

DirectionalCoefficients DirectionalTable::find(int row, int loadCase) const {
  const Entries& entries = of(row);
  const auto place =
      std::ranges::lower_bound(entries, loadCase, {}, &DirectionalCoefficients::loadCase);
  const bool isThere = place != entries.end() && place->loadCase == loadCase;
  return isThere ? *place : DirectionalCoefficients{.loadCase = loadCase};
}

const DirectionalTable::Entries& DirectionalTable::of(int row) const {
  const bool isEmpty = row > rows() || rows_.at(row - 1) == nullptr;
  return isEmpty ? noEntries : *rows_.at(row - 1);
}

}  // namespace quandel::deck
