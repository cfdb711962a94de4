/*
 * Copies result records from the current input file to the current output file, in blocks where
 * that is possible and otherwise one by one. copyDataGroup settles the field width and the pointer
 * table before copyGroup starts, because the records behind them depend on both. copyGroup then
 * asks copyTogether for blocks and copyNext for what can't go that way, until the group ends.
 * copyNext hands each record to copyIn in the precision that isDouble_ holds. What is known about
 * a name is kept in groups_, and copied_ decides when to look for an interruption.
 */
#include "kiftool/record_copy.h"

#include <algorithm>
#include <array>
#include <span>
#include <type_traits>
#include <utility>

#include "cmdinput/interrupt_check.h"
#include "database/results/data_group_catalogue.h"
#include "database/results/interface_file_codec.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/record_access.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::int64_t recordsBetweenChecks = 1024;

template <class Number>
struct Family {
  const ReadingFamily<Number>& reading;
  int (*store)(std::string_view, int, std::span<Number>, int&);
};

template <class Number>
Family<Number> family(SingleFamily singles) {
  if constexpr (std::is_same_v<Number, double>) {
    return {doubleReading, PRES73_D};
  } else {
    return singles == SingleFamily::Real ? Family<float>{singleReading, PRES73_R}
                                         : Family<float>{baseReading, PRES73};
  }
}

// The range is checked before the cast, since casting a negative or too large number to an index
// is undefined. 0 passes, so isNamed[0] may be set. Room at least doubles: node 10 in a vector of
// 8 makes it 16, so its size doesn't tell the highest node.
template <class Number>
void noteNodes(std::span<const Number> element, CopiedElementNodes& nodes) {
  constexpr std::size_t nodesBegin = 5;
  auto& [isNamed, hasOthers] = nodes;
  for (std::size_t i = nodesBegin; i < element.size(); ++i) {
    const bool canExist = element[i] >= 0 && element[i] <= largestRecordNumber;
    hasOthers = hasOthers || !canExist;
    if (!canExist) continue;
    const auto node = static_cast<std::size_t>(element[i]);
    if (node >= isNamed.size()) isNamed.resize(std::max(node + 1, 2 * isNamed.size()));
    isNamed[node] = true;
  }
}

// Whether the output file's record with the references of this one says the same. Zeros behind a
// record mean nothing.
template <class Number>
bool isThereAlready(std::string_view name, std::span<const Number> record) {
  DataGroup* const group = IDGW73(name).group;
  if (group == nullptr || group->references() == 0) return false;
  const std::int64_t there = readEntry(
      *group, entryNumber(*group, recordReferences(group->references(), group->type(), record)));
  Number length = 0;
  // What can't be found or read counts as different, and copyIn then notes the name.
  if (there <= 0 || !readNumbers(*group, there, 1, std::span(&length, 1))) return false;
  // The stored length is limited before memory is taken for it: beside a record of 10 numbers at
  // most 24 are read.
  std::vector<Number> numbers(static_cast<std::size_t>(
      std::clamp(nearestInteger(length), 1, static_cast<int>(2 * record.size() + 4))));
  if (!readNumbers(*group, there, 1, std::span(numbers))) return false;
  const bool isText = group->type() == textType;
  for (std::size_t i = 1; i < std::max(numbers.size(), record.size()); ++i) {
    const Number one = i < record.size() ? record[i] : 0,
                 other = i < numbers.size() ? numbers[i] : 0;
    // Doubles are compared in single precision, so digits beyond it make no difference.
    const bool isEqual = isText ? textElement(one) == textElement(other)
                                : static_cast<float>(one) == static_cast<float>(other);
    if (!isEqual) return false;
  }
  return true;
}

}  // namespace

RecordCopier::RecordCopier(SingleFamily singles, CopiedElementNodes* nodes)
    : family_(singles), nodes_(nodes), isDouble_(isWide(inputFile())) {}

// Only a view of the routine's name is kept, so the text must outlive its use through
// failedRoutine().
int RecordCopier::failure(std::string_view routine, int status) {
  failedRoutine_ = routine;
  return status;
}

// The first call asks at once, as nextCheck_ begins at 0; after that at least 1024 records lie
// between two questions. Records that the choice passes over count too.
bool RecordCopier::isBrokenOff() {
  if (copied_ < nextCheck_) return false;
  nextCheck_ = copied_ + recordsBetweenChecks;
  return TRMNAT();
}

int RecordCopier::copyTogether(DataGroup& group, std::int64_t& count) {
  count = 0;
  // A count of 0 with status 0 sends the caller to copyNext. Blocks are single precision, and a
  // choice has to see each record.
  if (isDouble_ || choice_ || !outputFile().isSequential()) return 0;
  if (isBrokenOff()) return failure("MRES73", copyInterrupted);
  count = nextRecordsTogether(group, Together::All, together_).count;
  if (count == 0) return 0;
  copied_ += count;
  const int status = storeTogether(group.name, together_);
  return status == 0 ? 0 : failure("PRES73", status);
}

int RecordCopier::copyNext(std::string& name) {
  if (isBrokenOff()) return failure("MRES73", copyInterrupted);
  int status = isDouble_ ? copyIn(doubles_, name) : copyIn(singles_, name);
  // After a change of precision no record has been copied yet, so the reading is repeated with the
  // other buffer. Several changes may follow each other; a failure of changePrecision ends the
  // loop.
  while (status == precisionChanged) {
    status = changePrecision();
    if (status == 0) status = isDouble_ ? copyIn(doubles_, name) : copyIn(singles_, name);
  }
  if (status == 0) ++copied_;
  return status;
}

int RecordCopier::changePrecision() {
  isDouble_ = !isDouble_;
  if (!outputFile().isSequential()) return 0;
  const int status = setOutputWidth(isDouble_);
  return status == 0 ? 0 : failure("PRES73", status);
}

RecordCopier::Group& RecordCopier::groupOf(const std::string& name) {
  // Names often come in the same turn, such as A, B, A, B for each node. Each group remembers
  // which one came behind it last, so a right guess saves the search in the map. The pointers stay
  // good because a std::map doesn't move its entries.
  auto* found = latest_ == nullptr ? nullptr : latest_->second.next;
  if (found == nullptr || found->first != name) {
    const auto [place, isNew] = groups_.try_emplace(name);
    found = &*place;
    if (latest_ != nullptr) latest_->second.next = found;
    if (isNew) {
      // Only a data base file needs announceGroup, so for others the group counts as announced
      // from the start.
      found->second.isAnnounced = !outputFile().isDataBase();
      found->second.hasNodes = nodes_ != nullptr && name.starts_with("GELMNT1");
      if (inputFile().isSequential()) found->second.faults = ModelFaults::kindOf(name);
    }
  }
  latest_ = found;
  return found->second;
}

// A new group of a data base file gets its reference values as the dictionary has them, and the
// precision in which its records come.
int RecordCopier::announceGroup(std::string_view name) {
  const KnownGroup known = IDGW73(name);
  const bool isUnknown = known.status == unknownDataGroup;
  const Datatype* datatype = isUnknown ? datatypeNamed(name) : nullptr;
  const bool isDouble = isDouble_ && known.recordType != textType;
  // A group that exists, or a catalogued one whose records aren't stored as doubles, needs no
  // table from here. An unknown group in double precision with one reference gets 200 + 1 = 201.
  if (known.group != nullptr || (!isUnknown && !isDouble)) return 0;
  // Nobody knows what the numbers of other records refer to: several may begin alike, and all stay.
  const int references = datatype != nullptr ? datatype->references
                         : isUnknown         ? 0
                                             : known.references;
  const int status = PTAB73(name, std::array{0, 0, 0}, (isDouble ? 200 : 0) + references);
  return status < 0 ? failure("PTAB73", status) : 0;
}

template <class Number>
int RecordCopier::copyIn(std::vector<Number>& record, std::string& name) {
  const Family<Number> use = family<Number>(family_);
  int length = 0;
  const ReadStatus read = readWhole(use.reading, name, record, length);
  switch (read.status) {
    case 0:
      break;
    case endOfResults:
    case endOfSuperelement:
    case endOfDataGroup:
    case precisionChanged:
      return read.status;
    // Both signs of this status mean the end of the file to callers.
    case -endOfResults:
      return endOfResults;
    default:
      return failure(read.routine, read.status);
  }

  Group& group = latest_ != nullptr && latest_->first == name ? latest_->second : groupOf(name);
  const auto numbers = std::span<const Number>(record).first(length);
  // This stands before the choice, so records that are passed over are checked as well.
  faults_.check(group.faults, numbers);
  if (choice_) {
    const std::vector<float> singles(numbers.begin(), numbers.end());
    if (!choice_(name, singles)) return 0;
  }
  // Standing behind the choice, this makes no table for a group of which no record is wanted.
  if (!std::exchange(group.isAnnounced, true)) {
    if (const int status = announceGroup(name); status != 0) return status;
  }
  if (group.hasNodes) noteNodes(numbers, *nodes_);
  int capacity = length;
  const int status = use.store(name, length, std::span(record).first(length), capacity);
  if (status == recordAlreadyEstablished && inputFile().isSequential() &&
      !isThereAlready(name, std::span<const Number>(record).first(length)))
    inputFile().findings.note(Finding::DefinedTwice, name);
  // A record that is established already, or whose reference lies outside the table, doesn't stop
  // the copy.
  const bool isStored =
      status == 0 || status == referenceOutsideTable || status == recordAlreadyEstablished;
  return isStored ? 0 : failure("PRES73", status);
}

int setOutputWidth(bool wide) {
  ResultFileSlot& file = outputFile();
  if (file.isSequential() && isWide(file) != wide) {
    // The 2 is the record's length, itself included. fieldWidth changes only after the record is
    // stored, so a failure leaves the old width in force.
    std::array<float, 2> numbers{2, wide ? 24.16F : 16.8F};
    int capacity = numbers.size();
    const int status = PRES73_R(wide ? "FORMAT24" : "FORMAT16", capacity, numbers, capacity);
    if (status != 0) return status;
  }
  file.fieldWidth = wide ? 24 : 16;
  return 0;
}

int copyGroup(RecordCopier& copier, DataGroup& group, std::int64_t& count) {
  group.position = {};
  group.IPSEQ = 0;
  std::string name = group.name;
  for (count = 0;; ++count) {
    // The initial 1 only opens the loop. Blocks of 300 and 200 and then an empty one bring count
    // to 500; a single record from copyNext makes it 501, and the blocks are tried again.
    for (std::int64_t together = 1; together > 0; count += together) {
      if (const int status = copier.copyTogether(group, together); status != 0) return status;
    }
    const int status = copier.copyNext(name);
    if (status != 0) return status == endOfDataGroup ? 0 : status;
  }
}

int copyDataGroup(RecordCopier& copier, DataGroup& group) {
  // Displacements keep the width that the file has.
  if (group.name != "RVNODDIS") {
    if (const int status = setOutputWidth(false); status != 0) return status;
  }
  if (const int status = completePointerTable(group); status < 0) return status;
  if (group.NWALL() == 0) return 0;

  // Class 2 and an NRTAB that ends in 02 give 202.
  const int code = 100 * precisionClass(group.NRTAB) + group.NRTAB % 100;
  // No reader could tell how the records of an unknown group stand on an Interface File.
  const bool isUnknown = !beginsWithCount(group.type()) && cataloguedGroup(group.name) == nullptr;
  const bool isKept = group.NRTAB == 0 && cataloguedGroup(group.name) == nullptr &&
                      datatypeNamed(group.name) == nullptr;  // see announceGroup
  // On an Interface File a table is left out only for single-precision numbers with one reference,
  // or for a group that announceGroup would also give no references.
  if (outputFile().isDataBase() || (group.references() != 1 && !isKept) ||
      group.type() == textType || group.isDouble() || isUnknown) {
    // The table may have room for more than it holds.
    std::array<int, 3> extents{};
    // With room for 1000 and 40 in use the extent is 40; where nothing is noted as used, the room
    // itself is taken.
    for (std::size_t i = 0; i < extents.size(); ++i)
      extents[i] = static_cast<int>(group.used[i] > 0 ? group.used[i] : group.allocated[i]);
    if (const int status = PTAB73(group.name, extents, code); status < 0) return status;
  }
  // A wide output file takes doubles even from a single-precision group, which can happen with
  // displacements, whose width was left alone above.
  copier.travelIn(group.isDouble() || outputFile().fieldWidth > 20);
  std::int64_t count = 0;
  const int status = copyGroup(copier, group, count);
  return status != 0 ? status : setOutputWidth(false);
}

}  // namespace quandel
