/*
 * Finds records that name nodes or elements which are not there, and counts them by datatype and
 * kind. ReferenceCheck looks at a stored file: it goes through a group's table where that is
 * enough and reads the records where it is not. IncomingReferences looks at records on their way
 * in and asks the tables found by IDGW73. Both put what they find into MissingReferences, which
 * tells it. InternalNumbers is the set of numbers that ReferenceCheck compares with.
 */
#include "kiftool/missing_references.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

#include "database/results/file_findings.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record_access.h"
#include "database/results/result_state.h"
#include "kiftool/groups_there.h"
#include "kiftool/model_records.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"

namespace quandel {

// --- what there is ------------------------------------------------------------------------------

void InternalNumbers::add(int number) {
  // isThere_ is indexed by the number itself, which must not be negative. A number that is added
  // twice counts once. firstMissing_ is not touched here; the overload for a datatype moves it.
  if (number > highest()) isThere_.resize(static_cast<std::size_t>(number) + 1);
  if (!isThere_[number]) ++count_;
  isThere_[number] = true;
}

void InternalNumbers::add(std::string_view datatype) {
  DataGroup* const group = IDGR73(datatype).group;
  if (group == nullptr) return;
  // With one reference the place in the table is the number itself; with more, an entry stands for
  // a combination of numbers.
  if (group->references() > 1) {
    for (const int number : storedReferences(datatype)) add(number);
  } else {
    // Many entries at a time: there are as many as nodes.
    for (std::int64_t entry = nextFilledEntry(*group, 1); entry > 0;) {
      const std::span<const std::int64_t> records = entriesInPlace(*group, entry);
      // At least one step, so that the loop moves on even without records. From entry 101, 50
      // records lead to 151.
      const std::size_t first = entry, behind = first + std::max<std::size_t>(records.size(), 1);
      // Asked before the resize, which would make it false. Only numbers beyond the old end may be
      // counted in one go; others might be there already and would count twice.
      const bool areNew = first >= isThere_.size();
      if (behind > isThere_.size()) isThere_.resize(behind);
      if (areNew && std::ranges::all_of(records, [](std::int64_t at) { return at > 0; })) {
        std::fill(isThere_.end() - std::ssize(records), isThere_.end(), true);
        count_ += static_cast<int>(records.size());
      } else {
        for (std::size_t i = 0; i < records.size(); ++i)
          if (records[i] > 0) add(static_cast<int>(first + i));
      }
      entry = nextFilledEntry(*group, static_cast<std::int64_t>(behind));
    }
    while (isThere_.size() > 1 && !isThere_.back()) isThere_.pop_back();
  }
  // With 1 to 5 stored, count and highest are both 5, and 6 is the first missing one. With 1, 2
  // and 4 they are 3 and 4, and the loop below stops at 3.
  if (count_ == highest()) firstMissing_ = count_ + 1;  // none, as in most models
  while (contains(firstMissing_)) ++firstMissing_;
}

void InternalNumbers::remove(int number) {
  if (!contains(number)) return;
  isThere_[number] = false;
  --count_;
  // A gap can only bring it down: with 12 missing first, removing 7 gives 7, and removing 20
  // leaves 12.
  firstMissing_ = std::min(firstMissing_, number);
}

// --- what refers to it --------------------------------------------------------------------------

namespace {

constexpr std::string_view subelementGroup = "GELMNT2";  // elements of a higher level

InternalNumbers storedElements() {
  InternalNumbers elements(GELMNT1::datatype);
  elements.add(subelementGroup);
  return elements;
}

// Names of things that are missing do no harm; matrices have the nodes at which their element meets
// others, be they in this file or not.
bool isPassedOver(const Datatype& datatype) {
  return datatype.flag2 != 0 || datatype.owner == RecordOwner::Matrix;
}

// The numbers of a record by which its table finds it.
References positionsInRecord(const DataGroup& group) {
  // Each number is its own position, so the references taken out of this record are the positions
  // they come from: 2 and 3 if the table goes by the second and third number.
  constexpr std::array<float, 6> positions{1, 2, 3, 4, 5, 6};
  return recordReferences<float>(group.references(), group.type(), positions);
}

}  // namespace

const InternalNumbers* ReferenceCheck::numbersOf(std::string_view kind) {
  const bool isNode = kind == referenceKind::node;
  if (!isNode && kind != referenceKind::element) return nullptr;
  std::optional<InternalNumbers>& numbers = isNode ? nodes_ : elements_;
  // Built at the first question and kept. A null pointer means that this kind can't be judged, and
  // the callers then report nothing.
  if (!numbers) numbers = isNode ? InternalNumbers(GNODE::datatype) : storedElements();
  return numbers->areKnown() ? &*numbers : nullptr;
}

void MissingReferences::note(const Datatype& datatype, std::string_view kind, std::int64_t number,
                             std::int64_t records) {
  auto found = std::ranges::find_if(all_, [&](const MissingReference& entry) {
    return entry.datatype == &datatype && entry.kind == kind;
  });
  if (found == all_.end()) found = all_.insert(found, {&datatype, kind});
  found->records += records;
  found->numbers.insert(static_cast<int>(number));
}

namespace {

// A record counts once, however much is missing.
template <class Number, class Lacks>
void checkNumbers(const Datatype& datatype, std::span<const Number> record, const Lacks& lacks,
                  MissingReferences& missing) {
  // The first missing number takes the 1 and leaves 0: a record without its node 7 and element 9,
  // met in this order, adds 1 to the nodes and 0 to the elements.
  std::int64_t records = 1;
  forEachReference(datatype, record, [&](const DatatypeKey& key, const Number& number) {
    const int part = nearestInteger(number);
    if (lacks(key.kind, part)) missing.note(datatype, key.kind, part, std::exchange(records, 0));
  });
}

}  // namespace

void ReferenceCheck::checkRecord(const Datatype& datatype, std::span<const float> record) {
  const auto lacks = [this](std::string_view kind, int number) {
    const InternalNumbers* const there = numbersOf(kind);
    return there != nullptr && !there->contains(number);
  };
  checkNumbers(datatype, record, lacks, missing_);
}

namespace {

// Records with the same references follow each other in a chain.
std::int64_t recordsBehind(DataGroup& group, std::int64_t entry) {
  if (linkLength(group) == 0) return 1;
  // The walk along the chain uses the group's own state, which is put back so that a reading under
  // way can go on where it was.
  const ChainWalk reading = group.chainWalk;
  std::int64_t records = 0;
  for (std::int64_t at = readEntry(group, entry); at > 0; at = nextInChain(group, at)) ++records;
  group.chainWalk = reading;
  return records;
}

}  // namespace

// Places in the table whose numbers are not all there, in the order of the table.
void ReferenceCheck::checkTable(const Datatype& datatype, DataGroup& group,
                                std::span<const TablePlace> places) {
  // With one reference the entry is the number, and all below the first missing one are there: if
  // that is 5001, 5000 entries are passed over. With more references the search starts at 1.
  const std::int64_t first = group.references() == 1 ? places.front().there->firstMissing() : 1;
  for (std::int64_t entry = nextFilledEntry(group, first); entry > 0;
       entry = nextFilledEntry(group, entry + 1)) {
    const References numbers = entryReferences(group, entry);
    bool isCounted = false;
    for (const auto& [kind, there, at] : places) {
      if (there->contains(numbers[at])) continue;
      // The whole chain counts at the first missing number and not again at the others.
      const bool isFirst = !std::exchange(isCounted, true);
      missing_.note(datatype, kind, numbers[at], isFirst ? recordsBehind(group, entry) : 0);
    }
  }
}

void ReferenceCheck::checkRecords(const Datatype& datatype) {
  const ComparesInSinglePrecision comparing;
  std::string name(datatype.name);
  if (SFIR73(name, 0) != 0) return;
  std::vector<float> record;  // a damaged one is told where it is used
  for (int length = 0; readWhole(baseReading, name, record, length).status == 0;)
    checkRecord(datatype, std::span<const float>(record).first(length));
}

void ReferenceCheck::checkStored(const Datatype& datatype) {
  constexpr std::string_view checkedElsewhere[] = {GNODE::datatype, GELMNT1::datatype,
                                                   subelementGroup};
  if (isPassedOver(datatype) || std::ranges::count(checkedElsewhere, datatype.name) != 0) return;
  DataGroup* const group = IDGR73(datatype.name).group;
  if (group == nullptr) return;
  const References positions = positionsInRecord(*group);
  std::vector<TablePlace> incomplete;
  for (const auto keys : {datatype.keys, datatype.crossReferences}) {
    for (const DatatypeKey& key : keys) {
      const InternalNumbers* const there = key.position < 1 ? nullptr : numbersOf(key.kind);
      if (there == nullptr) continue;
      const auto found = std::ranges::find(positions, key.position);
      // The table does not go by this reference, so all records are read. Nothing of this datatype
      // has been noted yet, so nothing counts twice.
      if (found == positions.end()) return checkRecords(datatype);
      const std::size_t at = found - positions.begin();
      // If the highest number used is 5000 and the first missing one 5001, all are there, and the
      // table need not be walked for this reference.
      if (group->used[at] >= there->firstMissing()) incomplete.push_back({key.kind, there, at});
    }
  }
  if (!incomplete.empty()) checkTable(datatype, *group, incomplete);
}

void ReferenceCheck::checkStored() {
  for (const Datatype* datatype : datatypesThere(inputFile().unit)) checkStored(*datatype);
}

// --- what comes in ------------------------------------------------------------------------------

bool IncomingReferences::lacks(Table& table, int number) {
  // Sought once. From then on a null group means that this kind can't be judged, and nothing
  // counts as lacking.
  if (!std::exchange(table.isSought, true)) {
    table.group = IDGW73(table.datatype).group;
    // Elements of a higher level are other superelements.
    const bool hasOthers =
        table.kind == referenceKind::element && IDGW73(subelementGroup).group != nullptr;
    if (hasOthers || (table.group != nullptr && table.group->used[0] < 1)) table.group = nullptr;
  }
  if (table.group == nullptr) return false;
  // References behind the first are filled with 1. Both entry 0 and an empty entry mean that there
  // is no such record.
  const std::int64_t entry = entryNumber(*table.group, {number, 1, 1});
  return entry == 0 || readEntry(*table.group, entry) == 0;
}

bool IncomingReferences::findPlaces(const Datatype& datatype) {
  places_.clear();
  for (const auto keys : {datatype.keys, datatype.crossReferences}) {
    for (const DatatypeKey& key : keys) {
      const auto table = std::ranges::find(tables_, key.kind, &Table::kind);
      if (table == tables_.end() || key.position < 1) continue;
      // Such a key repeats or depends on a condition, so it has no fixed place, and each record
      // goes through checkNumbers instead.
      if (key.step > 0 || key.conditionAt > 0) return false;
      places_.push_back({static_cast<std::size_t>(table - tables_.begin()),
                         static_cast<std::size_t>(key.position)});
    }
  }
  return true;
}

template <class Number>
void IncomingReferences::check(const Datatype& datatype, std::span<const Number> record) {
  if (isPassedOver(datatype)) return;
  if (std::exchange(latest_, &datatype) != &datatype) hasPlaces_ = findPlaces(datatype);
  const bool isWhole =
      hasPlaces_ && std::ranges::none_of(places_, [&](const Place& place) {
        if (place.position > record.size() || !(record[place.position - 1] > 0)) return false;
        return lacks(tables_[place.table], nearestInteger(record[place.position - 1]));
      });
  // The quick look tells only that nothing is missing; finding and noting what is missing is left
  // to checkNumbers.
  if (isWhole) return;
  const auto isMissing = [this](std::string_view kind, int number) {
    const auto table = std::ranges::find(tables_, kind, &Table::kind);
    return table != tables_.end() && lacks(*table, number);
  };
  checkNumbers(datatype, record, isMissing, missing_);
}
template void IncomingReferences::check<float>(const Datatype&, std::span<const float>);
template void IncomingReferences::check<double>(const Datatype&, std::span<const double>);

// Looks at one place in all records of a block: position 3 in records of 5 numbers is at 2, 7, 12.
// False means that the quick way can't vouch for them, not that something is missing for certain;
// the caller then checks record by record.
bool IncomingReferences::hasAll(const Place& place, std::span<const float> records,
                                std::size_t length) {
  if (place.position > length) return true;
  Table& table = tables_[place.table];
  std::span<const std::int64_t> entries;  // of numbers from `first` on
  std::int64_t first = 0;
  for (std::size_t at = place.position - 1; at < records.size(); at += length) {
    // NaN fails this comparison, too, and so does not reach the cast, which needs a value that
    // fits.
    if (!(records[at] < largestRecordNumber)) return false;
    if (!(records[at] > 0)) continue;
    const auto number = static_cast<std::int32_t>(records[at]);
    if (static_cast<float>(number) != records[at]) return false;
    // A run of entries answers without a new search: with 100 of them from 201 on, 250 is
    // entries[49]. Outside the run lacks comes first, as it is what seeks the group.
    if (number < first || number - first >= std::ssize(entries)) {
      if (lacks(table, number)) return false;
      if (table.group == nullptr) return true;
      first = number;
      entries = entriesInPlace(*table.group, entryNumber(*table.group, {number, 1, 1}));
    } else if (entries[number - first] <= 0) {
      return false;
    }
  }
  return true;
}

// The records lie one behind the other, so their size must be a multiple of length.
void IncomingReferences::check(const Datatype& datatype, std::span<const float> records,
                               std::size_t length) {
  if (isPassedOver(datatype)) return;
  if (std::exchange(latest_, &datatype) != &datatype) hasPlaces_ = findPlaces(datatype);
  const bool areWhole = hasPlaces_ && std::ranges::all_of(places_, [&](const Place& place) {
                          return hasAll(place, records, length);
                        });
  for (; !areWhole && !records.empty(); records = records.subspan(length))
    check(datatype, records.first(length));
}

void MissingReferences::tell(Meaning meaning) const {
  for (const MissingReference& missing : all_) {
    const bool isNode = missing.kind == referenceKind::node;
    // An entry is made together with its first number, so there is a number to name here.
    say(meaning == Meaning::Loss ? asLost(missing.records) : asNews,
        {"{}: {} THAT DO NOT EXIST: {}. THE FIRST ONE IS {}.",
         "RECORDS NEED THE INTERNAL NUMBERS OF {}."},
        missing.datatype->name, isNode ? "NODES" : "ELEMENTS", missing.numbers.size(),
        *missing.numbers.begin(), isNode ? "NODES" : "ELEMENTS");
  }
}

}  // namespace quandel
