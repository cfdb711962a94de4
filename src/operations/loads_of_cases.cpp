/*
 * Keeps the links between result cases and load cases in two maps, one for each direction, which
 * add and forget must change together. Records are read from the current superelement, and their
 * references are kept until takeEntered fetches them.
 */
#include "operations/loads_of_cases.h"

#include <algorithm>

#include "kiftool/record_reader.h"

namespace quandel {

int LoadsOfCases::addStored() { return addStored(storedReferences(group)); }

int LoadsOfCases::addStored(std::span<const int> references) {
  RecordReader reader;
  RBLODCMB behind;
  for (const int reference : references) {
    const int status = reader.fetch(behind, {reference});
    if (status < 0) return status;
    if (!isRecordThere(status)) continue;
    for (const BasicCase& load : behind.loads) add(reference, load.reference);
    entered_.push_back(reference);
  }
  return 0;
}

void LoadsOfCases::add(int resultCase, int load) {
  std::vector<int>& loads = byCase_[resultCase];
  // The list stays ascending and without duplicates: adding 5, 3, 5 gives 3, 5.
  const auto place = std::ranges::lower_bound(loads, load);
  if (place != loads.end() && *place == load) return;
  loads.insert(place, load);
  byLoad_[load].insert(resultCase);
}

void LoadsOfCases::forget(int resultCase) {
  const auto known = byCase_.find(resultCase);
  if (known == byCase_.end()) return;
  for (const int load : known->second) {
    const auto cases = byLoad_.find(load);
    cases->second.erase(resultCase);
    // A load without result cases must go, or byLoad would still name it.
    if (cases->second.empty()) byLoad_.erase(cases);
  }
  byCase_.erase(known);
}

std::span<const int> LoadsOfCases::of(int resultCase) const {
  const auto known = byCase_.find(resultCase);
  return known == byCase_.end() ? std::span<const int>() : std::span(known->second);
}

}  // namespace quandel
