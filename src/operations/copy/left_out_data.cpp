/*
 * Works out which records of the source the destination lacks, and names them with their counts.
 * nameDataLeftOut goes through the data groups of each pair of superelements, nameOtherBodies
 * through the records of bodies that results of waves refer to. Helpers without a file among their
 * parameters read from the superelement that is selected, so the right one has to be selected
 * before they are called. What is found is gathered first and told together at the end, while a
 * failure is reported at once and ends the function.
 */
#include "operations/copy/left_out_data.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_comparison.h"
#include "kiftool/record_digest.h"
#include "kiftool/whole_record.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/named_rows.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

// What belongs to a wave comes along with its loads or with its results.
bool isOfCase(const Datatype* datatype) {
  return datatype != nullptr && datatype->owner == RecordOwner::ResultCase;
}
// Series, matrices and wave data of no case.
bool isNeverCopied(const Datatype& datatype) {
  return datatype.owner == RecordOwner::Series || datatype.owner == RecordOwner::Matrix ||
         datatype.owner == RecordOwner::Hydrodynamics;
}

// Bodies, their sections and panels, points in the fluid, and what refers to them.
bool isOfBodies(const Datatype& datatype) {
  constexpr std::array<std::string_view, 3> kinds = {"BCON", "WSEC", "FKPN"};
  return std::ranges::any_of(datatype.keys, [&](const DatatypeKey& key) {
    return std::ranges::find(kinds, key.kind) != kinds.end();
  });
}

// In the current input file.
bool haveResultsOfBodies(std::span<const int> waves) {
  return std::ranges::any_of(KIFDICT(), [&](const Datatype& datatype) {
    if (datatype.owner != RecordOwner::Wave || !isOfBodies(datatype)) return false;
    DataGroup* group = filledInputGroup(datatype.name);
    if (group == nullptr) return false;
    // The reading order is kept here and put back below, so that the search for waves leaves the
    // group as it was. placeOfCase counts the keys from 0, hence the 1 that is added.
    const int order = group->readingOrder, place = placeOfCase(resultCasePortion, datatype) + 1;
    // Without a list of waves a filled group is proof enough. Otherwise one wave with a record in
    // it will do, and the search stops there.
    const bool isThere = waves.empty() || std::ranges::any_of(waves, [&](int wave) {
                           return startAtReference(datatype.name, place, wave) == 0;
                         });
    group->readingOrder = order;
    return isThere;
  });
}

// Of the current input file's superelement.
template <class Use>
void forEachStored(std::string_view datatype, const Use& use) {
  std::string name(datatype);
  std::vector<float> record;
  if (SFIR73(name, 0) != 0) return;
  // The buffer is used again for each record and may be longer than the current one, so only the
  // first `length` numbers are handed on, none for a negative length. The span is overwritten by
  // the next read: `use` has to take what it needs at once.
  for (int length = 0; readWhole(baseReading, name, record, length).status == 0;)
    use(std::span<const float>(record).first(std::max(length, 0)));
}

// Records of the current input file that are not among others.
int countOthers(std::string_view datatype, RecordsThere& there) {
  int others = 0;
  forEachStored(datatype, [&](std::span<const float> one) { others += there.find(one) ? 0 : 1; });
  return others;
}

// Of a group of the source, with so many `records`, those that the destination doesn't have in the
// same form. The source's superelement is selected, before and behind.
ServiceStatus countMissing(std::string_view name, int sourceFile, int sourceSuperelement,
                           int destinationFile, int destinationSuperelement, int& records) {
  // Digests in a set tell whether a record is there, not how often. With A, A and B in the source
  // and a single A in the destination, `records` becomes 1, for B.
  std::unordered_set<std::uint64_t> there;
  ServiceStatus failure = useSuperelement(destinationFile, destinationSuperelement);
  if (!failure && filledInputGroup(name) != nullptr)
    forEachStored(name, [&](std::span<const float> one) { there.insert(digestOf(name, one)); });
  // Also when the destination has no such superelement: the count below and the caller's next
  // steps read from the source.
  if (!failure || isMissing(failure)) failure = useSuperelement(sourceFile, sourceSuperelement);
  // With nothing to compare, `records` keeps the number that the caller passed in, as all of them
  // are missing, and the source need not be read.
  if (failure || there.empty()) return failure;
  records = 0;
  forEachStored(name, [&](std::span<const float> one) {
    records += there.contains(digestOf(name, one)) ? 0 : 1;
  });
  return {};
}

std::string counted(std::string_view datatype, int records) {
  return std::to_string(records) + " " + std::string(datatype);
}

}  // namespace

int nameOtherBodies(int sourceFile, int sourceSuperelement, int destinationFile,
                    int destinationSuperelement, std::span<const int> cases) {
  ServiceStatus failure = useSuperelement(sourceFile, sourceSuperelement);
  if (failure) return isMissing(failure) ? 0 : reportUnhandled(failure.service, failure.status);
  // Bodies matter here only as something that results refer to. Without such results for these
  // waves there is nothing to tell.
  if (!haveResultsOfBodies(cases)) return 0;
  NamedRows missing, others;
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.owner != RecordOwner::Hydrodynamics || !isOfBodies(datatype)) continue;
    // The destination's records are taken into memory before the source is selected again, as
    // countOthers reads from the selected superelement. Both selections are repeated for each
    // datatype.
    RecordsThere there;
    failure = useSuperelement(destinationFile, destinationSuperelement);
    if (!failure) failure = {there.read(datatype.name), "GREC73"};
    if (!failure) failure = useSuperelement(sourceFile, sourceSuperelement);
    if (failure) return reportUnhandled(failure.service, failure.status);
    // If the destination has no records of this datatype at all, those of the source are merely
    // lacking, which gives a note. If it has some, the ones without a match go into the error
    // message.
    if (const int count = countOthers(datatype.name, there); count > 0)
      (there.isEmpty() ? missing : others).add(counted(datatype.name, count));
  }
  if (!missing.isEmpty())
    missing.tell(asNote, {"NOTE: The destination lacks what the results of waves belong to:"});
  if (!others.isEmpty())
    others.tell(asError, {"NOT COPIED: The results of waves belong to these records of the source.",
                          "The destination has others with their numbers:"});
  return 0;
}

int nameDataLeftOut(int sourceFile, int destinationFile, std::span<const std::pair<int, int>> pairs,
                    bool wantsAll, bool areResultsCopied) {
  std::map<std::string, int> left;  // numbers of records
  bool areResultsLeft = false;
  for (auto [superelement, destination] : pairs) {
    ServiceStatus there = useSuperelement(sourceFile, superelement);
    if (isMissing(there)) continue;
    // Gathered first and compared in a second loop, so that countMissing doesn't switch
    // superelements in the middle of the loop over the groups.
    std::map<std::string, int> here;
    for (const DataGroup& group : DATAGROUPS.groups) {
      // `there` can only hold a real failure here. The groups are then skipped, and so is the
      // second loop, which is empty, until the report behind it.
      if (there || group.name.empty() || group.IFTAB != sourceFile) continue;
      const Datatype* datatype = datatypeNamed(group.name);
      const bool staysOfAll = datatype != nullptr && (isNeverCopied(*datatype) ||
                                                      (isOfCase(datatype) && !areResultsCopied));
      // What the dictionary doesn't know is named in any case. Known data is named only if the
      // user wanted all: series that stay behind are silent without `wantsAll`.
      const bool stays = datatype == nullptr || (wantsAll && staysOfAll);
      const int records = stays ? groupSize(group.name).records : 0;
      if (records > 0) here.emplace(group.name, records);
    }
    for (auto& [name, records] : here) {
      const bool isResult = isOfCase(datatypeNamed(name));
      // Results are not compared with the destination, their full number counts. For other data
      // countMissing lowers `records` in place, as it is a reference into `here`.
      if (!there && !isResult)
        there = countMissing(name, sourceFile, superelement, destinationFile, destination, records);
      if (there || records == 0) continue;
      // Added up over all pairs: 12 records left in one superelement and 3 in another are told as
      // 15.
      left[name] += records;
      areResultsLeft = areResultsLeft || isResult;
    }
    if (there) return reportUnhandled(there.service, there.status);
  }
  if (left.empty()) return 0;
  NamedRows names;
  for (const auto& [name, records] : left) names.add(counted(name, records));
  names.tell(asError, {"NOT COPIED: {} kinds of records are left out:"}, {left.size()});
  if (areResultsLeft) say(asHarmless, "Use SET COPY RESULTCASES ... for results.");
  return 0;
}

}  // namespace quandel
