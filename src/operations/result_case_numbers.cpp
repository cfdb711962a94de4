/*
 * Finds the highest load case, result case and wave numbers in use in the input file's current
 * superelement, so that new cases can go behind them. For each data group there, addStored takes
 * the references in use, then the numbers that its records name through cross references. Where
 * records have a single reference and are not chained, a NamedNumbers kept in knownCases() holds
 * the numbers by record, so later calls can fetch just the changed ones; other groups are read
 * through again.
 */
#include "operations/result_case_numbers.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/storage/storage_parameters.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"
#include "operations/known_cases.h"

namespace quandel {

namespace {

// This order is that of NamedNumbers::Highest: addStored fills and reads index 0 as load case, 1
// as result case and 2 as wave, so both must change together.
constexpr std::array caseKinds = {referenceKind::loadCase, referenceKind::resultCase,
                                  referenceKind::wave};

// The number of a kind among those; none for others.
int* numberOf(std::string_view kind, NamedNumbers::Highest& numbers) {
  const auto found = std::ranges::find(caseKinds, kind);
  return found == caseKinds.end() ? nullptr : &numbers[found - caseKinds.begin()];
}

void take(std::string_view kind, std::int64_t number, NamedNumbers::Highest& numbers) {
  // Limits the number before the cast, since a greater one would not fit an int.
  constexpr std::int64_t largest = std::numeric_limits<int>::max();
  if (int* const last = numberOf(kind, numbers))
    *last = std::max(*last, static_cast<int>(std::min(number, largest)));
}

void takeAll(const NamedNumbers::Highest& further, NamedNumbers::Highest& numbers) {
  for (std::size_t i = 0; i < numbers.size(); ++i) numbers[i] = std::max(numbers[i], further[i]);
}

void takeNamed(const Datatype& datatype, std::span<const float> record,
               NamedNumbers::Highest& numbers) {
  forEachReference(datatype, record, [&](const DatatypeKey& key, float number) {
    take(key.kind, nearestInteger(number), numbers);
  });
}

bool namesCases(const Datatype& datatype) {
  return std::ranges::any_of(datatype.crossReferences, [](const DatatypeKey& key) {
    return key.position > 0 && std::ranges::find(caseKinds, key.kind) != caseKinds.end();
  });
}

// Of a group whose records have several references, or none.
int readNamed(const Datatype& datatype, NamedNumbers::Highest& numbers) {
  std::vector<float> record;
  std::string name(datatype.name);
  int status = SFIR73(name, 0);
  for (int length = 0; status == 0;) {
    status = readWhole(baseReading, name, record, length).status;
    if (status == 0)
      takeNamed(datatype, std::span<const float>(record).first(std::max(length, 0)), numbers);
  }
  // A positive status ends the loop but counts as success: 1 becomes 0, while -3 stays -3.
  return std::min(status, 0);
}

}  // namespace

void NamedNumbers::forget(int reference) {
  const auto known = ofRecords_.find(reference);
  if (known == ofRecords_.end()) return;
  const Highest numbers = known->second;
  ofRecords_.erase(known);
  // With load cases 5 and 9 on record, forgetting 5 leaves 9 the highest, but forgetting 9 needs a
  // new pass over the rest, which gives 5. Zero means no number and sets off no pass.
  bool wasHighest = false;
  for (std::size_t i = 0; i < numbers.size(); ++i)
    wasHighest = wasHighest || (numbers[i] > 0 && numbers[i] == highest_[i]);
  if (!wasHighest) return;
  highest_ = {};
  for (const auto& [other, further] : ofRecords_) takeAll(further, highest_);
}

int NamedNumbers::renew(const Datatype& datatype) {
  std::set<int> changed;
  // follow must stand before isWhole_, as it also fills `changed` and would otherwise be skipped.
  const bool isKnown = followed_.follow(datatype.name, changed) && isWhole_;
  // Stays false on an early return, so that the next call starts again from the stored references.
  isWhole_ = false;
  std::vector<int> references(changed.begin(), changed.end());
  if (!isKnown) {
    ofRecords_.clear();
    highest_ = {};
    references = storedReferences(datatype.name);
  }
  std::vector<float> record;
  for (const int reference : references) {
    // Old numbers go before the fetch, so that a deleted record leaves none behind and a changed
    // one can lower the highest.
    forget(reference);
    int length = 0;
    const int status = fetchWhole(datatype.name, {reference}, record, length);
    if (status < 0) return status;
    if (status != 0) continue;  // it was deleted
    Highest& numbers = ofRecords_[reference];
    takeNamed(datatype, std::span<const float>(record).first(std::max(length, 0)), numbers);
    takeAll(numbers, highest_);
  }
  isWhole_ = !storageFailed();
  return isWhole_ ? 0 : -pointerTableNotRead;
}

int TakenCaseNumbers::addStored() {
  // Starts from what is taken so far; loadCase_, resultCase_ and wave_ change at the end, once the
  // groups were read without an error.
  NamedNumbers::Highest highest{loadCase_, resultCase_, wave_};
  const ResultFileSlot& file = inputFile();
  for (std::size_t k = 0; k < DATAGROUPS.groups.size(); ++k) {  // reading may add groups
    const DataGroup& group = DATAGROUPS.groups[k];
    const Datatype* known = datatypeNamed(group.name);
    if (known == nullptr || group.IFTAB != file.unit || group.NWTAB() == 0) continue;
    const Datatype& datatype = *known;
    for (int i = 0; i < std::min<int>(group.references(), std::ssize(datatype.keys)); ++i)
      take(datatype.keys[i].kind, group.used[i], highest);
    if (!namesCases(datatype)) continue;
    int status = 0;
    if (group.references() == 1 && group.type() != chainedType) {
      NamedNumbers& named =
          knownCases().numbers[{file.unit, file.selectedSuperelement, datatype.name}];
      status = named.renew(datatype);
      takeAll(named.highest(), highest);
      if (datatype.owner == RecordOwner::ResultCase)
        namedLoad_ = std::max(namedLoad_, named.highest()[0]);
    } else {
      status = readNamed(datatype, highest);
    }
    if (status < 0) return status;
  }
  add(highest[0], highest[1], highest[2]);
  return 0;
}

}  // namespace quandel
