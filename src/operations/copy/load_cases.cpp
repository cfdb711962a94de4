#include "operations/copy/load_cases.h"

#include <algorithm>
#include <cstdint>
#include <string>

#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "kiftool/record_digest.h"
#include "kiftool/record_reader.h"
#include "operations/copy/datatype_kinds.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr std::size_t loadCaseNumber = 2;  // the number of a load record that tells its load case

// The records of the wanted datatypes in the input file's current superelement, one after the
// other.
template <class IsWanted, class Function>
ServiceStatus forEachRecordOf(const IsWanted& isWanted, const Function& function) {
  std::vector<float> record;
  for (const Datatype& datatype : KIFDICT()) {
    if (!isWanted(datatype) || isTextDatatype(datatype) ||
        filledInputGroup(datatype.name) == nullptr)
      continue;
    if (const int status = SFIR73(datatype.name, 0); status != 0) return {status, "SFIR73"};
    std::string name(datatype.name);
    for (int length = 0;;) {
      const ReadStatus read = readWhole(baseReading, name, record, length);
      if (read.status == endOfDataGroup) break;
      if (read.status != 0) return {read.status, read.routine};
      function(datatype, std::span(record).first(std::max(length, 0)));
    }
  }
  return {};
}

// What each load case consists of, from 1 on; 0: it has no records.
ServiceStatus readDigests(int file, int superelement, std::vector<std::uint64_t>& digests) {
  digests.clear();
  if (const ServiceStatus there = useSuperelement(file, superelement))
    return isMissing(there) ? ServiceStatus{} : there;
  return forEachRecordOf(isLoadDatatype, [&](const Datatype& datatype, std::span<float> record) {
    const int loadCase =
        record.size() < loadCaseNumber ? 0 : nearestInteger(record[loadCaseNumber - 1]);
    constexpr int highest = 16777216;  // a damaged record may have any number
    if (loadCase < 1 || loadCase > highest) return;
    if (std::ssize(digests) < loadCase) digests.resize(loadCase);
    record[loadCaseNumber - 1] = 0;
    digests[loadCase - 1] += digestOf(datatype.name, record);
  });
}

}  // namespace

int LoadCases::addStored() {
  for (const Datatype& datatype : KIFDICT()) {
    if (!isLoadDatatype(datatype)) continue;
    for (const int number : storedReferences(datatype.name)) cases_[number];
  }
  RecordReader reader;
  WDRESREF waves;
  for (const int number : storedReferences(WDRESREF::datatype)) {
    const int status = reader.fetch(waves, {number});
    if (status < 0) return status;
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

int findLoads(int sourceFile, int sourceSuperelement, int destinationFile,
              int destinationSuperelement, std::vector<int>& offsets) {
  offsets.clear();
  std::vector<std::uint64_t> source, destination;
  for (const auto& [file, superelement, digests] :
       {std::tuple{sourceFile, sourceSuperelement, &source},
        {destinationFile, destinationSuperelement, &destination}}) {
    if (const ServiceStatus failure = readDigests(file, superelement, *digests))
      return reportService("VERLOA", failure);
  }
  if (source.empty()) offsets = {0};
  for (auto from = destination.begin(); !source.empty();) {
    const auto found = std::search(from, destination.end(), source.begin(), source.end());
    if (found == destination.end()) break;
    offsets.push_back(found - destination.begin());
    from = found + 1;
  }
  return 0;
}

}  // namespace quandel
