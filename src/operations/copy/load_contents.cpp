/*
 * Reduces the loads of a superelement to a few sums for each load case, and compares load cases
 * record by record where a definite answer is wanted. findLoadContents gives the sums and keeps
 * them by file and superelement, reading again when FollowedLoads can't confirm that the groups
 * are unchanged. compareLoads reads the records themselves. Both get them from forEachLoad, where
 * the load case in the record is cleared, so that equal loads under different numbers look alike.
 * All of this changes which superelement is selected, and doesn't select the former one again.
 */
#include "operations/copy/load_contents.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "foundation/mathematics/digests.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_comparison.h"
#include "kiftool/record_digest.h"
#include "kiftool/whole_record.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/result_cases.h"

namespace quandel {
namespace {

bool isOfPart(LoadPart part, const Datatype& datatype) {
  if (isTextDatatype(datatype)) return false;
  return part == LoadPart::Loads
             ? isLoadDatatype(datatype)
             : datatype.owner == RecordOwner::Wave && datatype.name != WDRESREF::datatype;
}
// The place of a record that tells the load case, from 0.
std::size_t loadCaseAt(const Datatype& datatype) {
  const int key = isLoadDatatype(datatype) ? -1 : placeOfCase(resultCasePortion, datatype);
  // Positions in the dictionary count from 1, places in the record from 0: position 2 is place 1.
  // Load datatypes have it there, and so does one for which no key was found.
  return key < 0 ? 1 : static_cast<std::size_t>(datatype.keys[key].position) - 1;
}

// The load records of the input file's current superelement, each with its load case, which is 0 in
// the record.
template <class Function>
ServiceStatus forEachLoad(LoadPart part, const Function& function) {
  std::vector<const Datatype*> there = datatypesThere(inputFile().unit);
  std::erase_if(there, [&](const Datatype* one) { return !isOfPart(part, *one); });
  std::vector<float> together, record;
  for (const Datatype* datatype : there) {
    const std::size_t at = loadCaseAt(*datatype);
    const auto use = [&](std::span<float> numbers) {
      // A record too short to hold a load case counts as one with 0.
      const int loadCase = numbers.size() <= at ? 0 : nearestInteger(numbers[at]);
      if (!isCaseNumber(loadCase)) return;  // a damaged record
      numbers[at] = 0;
      function(*datatype, loadCase, std::span<const float>(numbers));
    };
    std::string name(datatype->name);
    if (const int status = SFIR73(name, 0); status != 0) return {status, "SFIR73"};
    // Once: load cases without records in front of the others are looked through for it.
    DataGroup* const group = filledInputGroup(datatype->name);
    // Each round first asks for many records at once and falls back to a single one when there are
    // none to be had that way. The end is noticed only by the single read.
    for (int length = 0;;) {
      const RecordsTogether next = group == nullptr
                                       ? RecordsTogether{}
                                       : nextRecordsTogether(*group, Together::All, together);
      if (next.count > 0) {
        for (std::span<float> rest = together; !rest.empty();) {
          // Records of one common length are cut by it. Otherwise each begins with its own length:
          // if the first number is 5, the next record starts at place 5, and its first number
          // tells where the one after it starts.
          const std::size_t size =
              next.length > 0 ? next.length : static_cast<std::size_t>(nearestInteger(rest[0]));
          use(rest.first(size));
          rest = rest.subspan(size);
        }
        continue;
      }
      const ReadStatus read = readWhole(baseReading, name, record, length);
      if (read.status == endOfDataGroup) break;
      if (read.status != 0) return {read.status, read.routine};
      use(std::span(record).first(static_cast<std::size_t>(std::max(length, 0))));
    }
  }
  return {};
}

// The node or element of a load, 0 when it is one on the whole model.
int placeOf(const Datatype& datatype, std::span<const float> record) {
  // With fewer than two references there is no second key to look at. The bounds below keep a
  // short record from being read beyond its end.
  if (datatype.references < 2) return 0;
  const std::size_t at = datatype.keys[1].position;
  return at >= 1 && at <= record.size() ? nearestInteger(record[at - 1]) : 0;
}

}  // namespace

void LoadContent::add(const LoadContent& further, std::uint64_t superelement) {
  // Sums don't depend on the order in which superelements are added. The number of the
  // superelement is mixed in, so that the same loads in superelement 2 and in superelement 3 add
  // different values.
  records += mixed(further.records + mixed(superelement));
  places += mixed(further.places + mixed(superelement));
  size += further.size;
}

bool FollowedLoads::follow(int file, int superelement, bool withCases) {
  const ServiceStatus there = useSuperelement(file, superelement);
  if (there && !isMissing(there)) return false;
  // groups_ has one entry for each datatype that is meant, in the order of the dictionary, and is
  // filled on the first call. Entries are found by that order alone, so an object should be asked
  // with the same `withCases` each time.
  auto group = groups_.begin();
  std::set<int> changed;
  bool isKnown = true;
  for (const Datatype& datatype : KIFDICT()) {
    const bool isMeant = datatype.owner == RecordOwner::LoadCase ||
                         datatype.owner == RecordOwner::Wave ||
                         (withCases && datatype.name == RBLODCMB::datatype);
    if (!isMeant) continue;
    if (group == groups_.end()) group = groups_.emplace(groups_.end());
    // The group is followed before `isKnown` is looked at. The other way round, the first unknown
    // group would keep all later ones from being followed, and the next call would find them
    // unknown again.
    isKnown = (there ? group->followNothing() : group->follow(datatype.name, changed)) && isKnown;
    ++group;
  }
  return isKnown && changed.empty();
}

namespace {

ServiceStatus readLoadContents(int file, int superelement, LoadContents& contents) {
  contents.clear();
  if (const ServiceStatus there = useSuperelement(file, superelement))
    return isMissing(there) ? ServiceStatus{} : there;
  int latest = 0;
  LoadContent* content = nullptr;  // records of a load case follow each other
  const Datatype* ofKind = nullptr;
  std::uint64_t kind = 0;
  return forEachLoad(LoadPart::Loads,
                     [&](const Datatype& datatype, int loadCase, std::span<const float> record) {
                       if (loadCase != latest) content = &contents[latest = loadCase];
                       // The digest of the bare datatype is needed for each record but changes
                       // only with the datatype, so it is worked out once for each run of records.
                       if (&datatype != ofKind) {
                         ofKind = &datatype;
                         kind = digestOf(datatype.name, {});
                       }
                       content->records += digestOf(datatype.name, record);
                       const int place = placeOf(datatype, record);
                       // Together with the datatype, so that different kinds of loads on the same
                       // node count as different places.
                       content->places += mixed(kind + static_cast<std::uint32_t>(place));
                       // Starting at minus the place cancels it when the loop adds it. For the
                       // record 5, 0, 12, 3, -4 with place 12, the first number is skipped and the
                       // sum is -12 + 0 + 12 + 3 + 4 = 7.
                       double size = -place;  // it is among the numbers
                       for (const float number : record.subspan(1)) size += std::abs(number);
                       content->size += size;
                     });
}

struct KnownContents {
  FollowedLoads followed;
  // False until a reading has gone through, so that contents left half filled by a failure are not
  // taken for an answer.
  bool isWhole = false;
  LoadContents contents;
};
std::map<std::pair<int, int>, KnownContents> KNOWNCONTENTS;  // by file and superelement

}  // namespace

ServiceStatus findLoadContents(int file, int superelement, const LoadContents*& contents) {
  KnownContents& known = KNOWNCONTENTS[{file, superelement}];
  // Set also when reading fails. It points into KNOWNCONTENTS, where later calls for other
  // superelements leave it valid, but a call for the same one may fill the contents anew.
  contents = &known.contents;
  // follow comes first because it has to note the present state of the groups even when the
  // contents must be read anyway.
  if (known.followed.follow(file, superelement) && known.isWhole) return {};
  const ServiceStatus failure = readLoadContents(file, superelement, known.contents);
  known.isWhole = !failure;
  return failure;
}

namespace {

using LoadRecord = std::pair<const Datatype*, std::vector<float>>;
using LoadRecords =
    std::map<int, std::map<std::pair<const Datatype*, int>, std::vector<LoadRecord>>>;

ServiceStatus readLoads(int file, int superelement, LoadPart part, const std::set<int>& wanted,
                        LoadRecords& loads) {
  if (const ServiceStatus there = useSuperelement(file, superelement))
    return isMissing(there) ? ServiceStatus{} : there;
  return forEachLoad(part,
                     [&](const Datatype& datatype, int loadCase, std::span<const float> record) {
                       if (!wanted.contains(loadCase)) return;
                       loads[loadCase][{&datatype, placeOf(datatype, record)}].emplace_back(
                           &datatype, std::vector<float>(record.begin(), record.end()));
                     });
}

// Several loads may act in one place.
bool areSame(const std::vector<LoadRecord>& some, std::vector<LoadRecord> others) {
  // `others` is a copy from which each match is removed, so that one load can't serve twice: two
  // loads of 5 are not the same as a 5 and a 7. With equal sizes, a match for each of `some`
  // leaves nothing over.
  if (some.size() != others.size()) return false;
  return std::ranges::all_of(some, [&](const LoadRecord& one) {
    const auto same = std::ranges::find_if(others, [&](const LoadRecord& other) {
      return sameRecord(one.first, one.second, other.second);
    });
    if (same == others.end()) return false;
    others.erase(same);
    return true;
  });
}

}  // namespace

ServiceStatus compareLoads(int sourceFile, int sourceSuperelement, int destinationFile,
                           int destinationSuperelement, std::vector<LoadPair>& pairs,
                           LoadPart part) {
  std::set<int> wanted, wantedThere;
  for (const LoadPair& pair : pairs) {
    // Pairs that are already ruled out cost no reading. areEqual only ever goes from true to
    // false, so calls for several superelements, one after the other, leave the pairs that are
    // equal in all of them.
    if (!pair.areEqual) continue;
    wanted.insert(pair.source);
    wantedThere.insert(pair.there);
  }
  LoadRecords loads, there;
  // A missing superelement gives no loads and no failure. After a real failure the pairs are left
  // as they were.
  ServiceStatus failure = readLoads(sourceFile, sourceSuperelement, part, wanted, loads);
  if (!failure)
    failure = readLoads(destinationFile, destinationSuperelement, part, wantedThere, there);
  if (failure) return failure;
  for (LoadPair& pair : pairs) {
    // The subscript gives an empty entry for a load case without loads, so two that both have none
    // here stay equal.
    const auto& some = loads[pair.source];
    const auto& others = there[pair.there];
    // all_of looks from the source's side only. Without the comparison of sizes, loads in further
    // places of the destination would go unnoticed.
    pair.areEqual = pair.areEqual && some.size() == others.size() &&
                    std::ranges::all_of(some, [&](const auto& place) {
                      // The key contains the address of the datatype, so this finds a match only
                      // because both files' records refer to the same dictionary entries.
                      const auto same = others.find(place.first);
                      return same != others.end() && areSame(place.second, same->second);
                    });
  }
  return {};
}

}  // namespace quandel
