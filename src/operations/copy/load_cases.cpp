/*
 * Gathers the numbers of load cases from load records and from waves; each call of addStored adds
 * to what is there, so calls for several superelements cover a whole file.
 */
#include "operations/copy/load_cases.h"

#include <algorithm>

#include "kiftool/record_reader.h"
#include "operations/copy/datatype_kinds.h"

namespace quandel {

int LoadCases::addStored() {
  for (const Datatype& datatype : KIFDICT()) {
    if (!isLoadDatatype(datatype)) continue;
    // The bare subscript enters a number without attributes, and leaves the attributes of a known
    // one alone.
    for (const int number : storedReferences(datatype.name)) cases_[number];
  }
  RecordReader reader;
  WDRESREF waves;
  for (const int number : storedReferences(WDRESREF::datatype)) {
    const int status = reader.fetch(waves, {number});
    if (status < 0) return status;
    // The first attributes that are found for a number stay, also over later calls.
    if (status == 0 && cases_[number].empty()) cases_[number] = waves.attributes;
  }
  return 0;
}

int LoadCases::highestOccurrence(int attribute) const {
  int highest = 0;
  for (const auto& [number, attributes] : cases_) {
    for (const CaseAttribute& one : attributes) {
      if (one.code == attribute) highest = std::max(highest, one.number);
    }
  }
  return highest;
}

}  // namespace quandel
