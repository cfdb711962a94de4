/*
 * Delivers the records of a data group one after the other, singly or several at a time. The state
 * between calls is in the group: its position holds the references of the record read last, IPSEQ
 * a record still to come in a chain, and readingOrder the reference that runs slowest. The GREC73
 * routines meet in readNext, which passes sequential files to their own reader and for a data base
 * finds the next table entry and fetches its record. SFIR73 and startAtReference set the position
 * from which both ways of reading go on.
 */
#include "database/results/read_in_sequence.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "database/results/interface_file_reader.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/stored_record.h"
#include "database/storage/error_reports.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

// The first name stands in the trace line, the second goes to errorReturn. The double form reports
// under GREC73 as well.
constexpr ReadingMember baseMember{"GREC73", "GREC73", true, false};
constexpr ReadingMember singleMember{"GREC73_R", "GREC73_R", false, true};
constexpr ReadingMember doubleMember{"GREC73", "GREC73", false, false};

void note(std::string_view text, std::string_view name) {
  if (RESULTFILES.printSwitch > 0) ReportLine(5).text(text).text(padded(name, 8)).print();
}

// References from the one that runs fastest to the slowest; reading orders that a group does not
// have count as 1.
std::span<const std::size_t> orderOfReferences(const DataGroup& group) {
  // Order k makes reference k the slowest. With three references, order 2 runs through the third,
  // then the first, and moves the second last.
  static constexpr std::size_t ofTwo[2][2] = {{1, 0}, {0, 1}};
  static constexpr std::size_t ofThree[3][3] = {{2, 1, 0}, {2, 0, 1}, {0, 1, 2}};
  const int references = group.references();
  const int order =
      group.readingOrder >= 1 && group.readingOrder <= references ? group.readingOrder : 1;
  if (references == 2) return ofTwo[order - 1];
  return ofThree[order - 1];
}

// Moves the position to the next references in reading order; false behind the last ones.
bool stepPosition(DataGroup& group) {
  // A zero position means that nothing was read yet, so the first step leads to {1, 1, 1}.
  if (group.position[0] == 0 || group.position[1] == 0) {
    group.position = {1, 1, 1};
    return true;
  }
  const References& extents = group.temporary ? group.used : group.allocated;
  // Counts like an odometer: with extents {4, 5} and order 2, {3, 1} is followed by {4, 1} and
  // then by {1, 2}.
  for (const std::size_t reference : orderOfReferences(group)) {
    if (group.position[reference] < extents[reference]) {
      ++group.position[reference];
      return true;
    }
    group.position[reference] = 1;
  }
  return false;
}

// Whether records are read in the order of the table.
bool isInOrder(const DataGroup& group) {
  // An order that the group does not have counts as 1, as in orderOfReferences. In table order
  // nextFilledEntry can pass over gaps, where stepPosition has to look at every place.
  return group.references() < 2 || group.readingOrder <= 1 ||
         group.readingOrder > group.references();
}

// The next filled entry in that order, 0 when there is none left.
std::int64_t nextEntryInOrder(DataGroup& group) {
  // The position may lie behind the end, where records were deleted.
  const bool isSingle = group.references() < 2;
  const std::int64_t last = isSingle                 ? group.position[0]
                            : group.position[0] == 0 ? 0
                                                     : entryNumber(group, group.position);
  return nextFilledEntry(group, last + 1);
}

// The next record of the table in reading order, 0 when there is none left.
std::int64_t nextRecordOfTable(DataGroup& group) {
  if (isInOrder(group)) {
    const std::int64_t entry = nextEntryInOrder(group);
    if (entry == 0) return 0;
    group.position = entryReferences(group, entry);
    return readEntry(group, entry);
  }
  // Empty places are stepped over. A storage failure must end the loop too; the caller asks
  // storageFailed before it takes the result for the end of the group.
  while (stepPosition(group)) {
    const std::int64_t record = readEntry(group, entryNumber(group, group.position));
    if (record > 0 || storageFailed()) return record;
  }
  return 0;
}

template <class Number>
int readNextOfGroup(const ReadingMember& member, std::string_view name, int& count,
                    std::span<Number> numbers) {
  count = 0;
  if (RESULTFILES.printSwitch > 3)
    ReportLine(5).text(member.name).text(", IDGR: ").text(padded(name, 8)).print();
  const KnownGroup known = IDGR73(name);
  if (known.group == nullptr) {
    note("Pointer table does not exist. IDGR: ", name);
    return noPointerTable;
  }
  DataGroup& group = *known.group;

  // In a chained group a record waiting in IPSEQ comes before the table is searched, and the
  // position stays at the references of that chain.
  std::int64_t record = known.recordType == chainedType ? group.IPSEQ : 0;
  if (record == 0) {
    record = nextRecordOfTable(group);
    if (storageFailed()) {
      printLine("     Error reading pointer table.");
      return errorReturn(member.errorName, -pointerTableNotRead);
    }
    if (record == 0) {
      // With the position back at zero, the next call after the end starts the group again.
      group.position = {};
      note("End of data group type.", name);
      return endOfDataGroup;
    }
  }

  const FetchedRecord fetched = fetchRecord(group, record, numbers);
  count = fetched.delivered;
  if (fetched.status == -recordNotRead) {
    ReportLine(5)
        .text("Error reading addressable results file.")
        .text(padded(name, 8))
        .integer(known.references, 8)
        .integer(known.recordType, 8)
        .integer(known.IND, 8)
        .integer(group.position[0], 8)
        .print();
    return errorReturn(member.errorName, fetched.status);
  }
  if (fetched.status == -recordDestroyed) {
    // For a destroyed record the caller gets the length found in it, not the count of numbers
    // delivered.
    count = static_cast<int>(fetched.length);
    printDestroyedRecord(group, group.position, record, fetched.length);
    return errorReturn(member.errorName, fetched.status);
  }
  if (RESULTFILES.printSwitch > 3) {
    ReportLine line(19);
    line.text(padded(name, 8));
    for (const Number number : numbers.first(std::min(count, 4))) {
      line.text(exponentColumns(number, 16, 8));
    }
    line.print();
  }
  return fetched.status;
}

template <class Number>
int readNext(const ReadingMember& member, std::string& name, int& count, std::span<Number> record,
             int& recordLength) {
  const ResultFileSlot& file = inputFile();
  if (file.isSequential()) return readNextRecord(member, name, count, record, recordLength);
  if (file.isDataBase()) {
    // A negative length is raised to 0 before the cast, which would otherwise turn it into a huge
    // size. The caller's length can narrow the span but not widen it.
    const auto room = std::min(record.size(), static_cast<std::size_t>(std::max(recordLength, 0)));
    return readNextOfGroup(member, name, count, record.first(room));
  }
  count = 0;
  ReportLine(5)
      .text("Impossible file type for operation. ")
      .text(padded(kindWord(file.kind), 11))
      .print();
  return errorReturn(member.errorName, -impossibleFileType);
}

}  // namespace

int GREC73(std::string& DGNAME, int& NW, std::span<float> RECORD, int& LREC) {
  return readNext(baseMember, DGNAME, NW, RECORD, LREC);
}
int GREC73_R(std::string& DGNAME, int& NW, std::span<float> RECORD, int& LREC) {
  return readNext(singleMember, DGNAME, NW, RECORD, LREC);
}
int GREC73_D(std::string& DGNAME, int& NW, std::span<double> RECORD, int& LREC) {
  return readNext(doubleMember, DGNAME, NW, RECORD, LREC);
}

namespace {

// Where records stand that follow each other in a page of a table.
struct RecordPlaces {
  std::size_t count = 0, numbers = 0;  // of all
  std::size_t last = 0;                // the entry of the last one
  bool areEqual = true;                // in length
  // Neither array is initialized; just the first `count` elements hold values.
  std::array<const std::byte*, PointerEntries::pageLength> at;
  std::array<std::size_t, PointerEntries::pageLength> length;
};

// `there` must begin at the record of the first entry, which has to be a filled one. Distances
// count from it: of entries 500, 520, 0 and 490 the third is skipped, and the last ends the walk
// because it lies in front of the first.
RecordPlaces placesOf(std::span<const std::int64_t> entries, std::span<const std::byte> there) {
  constexpr std::int64_t size = sizeof(float);
  const std::int64_t numbersThere = std::ssize(there) / size;
  RecordPlaces places;
  float firstLength = 0;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (entries[i] <= 0) continue;
    const std::int64_t at = entries[i] - entries.front(), left = numbersThere - at;
    if (at < 0 || left < 1) break;
    float length = 0;
    std::memcpy(&length, there.data() + at * size, sizeof length);
    const bool isEqual = places.count > 0 && length == firstLength;
    // A record begins with its own length, stored as a float. One equal to the first is not
    // rounded again; one below 1 or reaching past the numbers at hand ends the walk, so that
    // record is left for a later read.
    const std::int64_t numbers =
        isEqual ? static_cast<std::int64_t>(places.length[0]) : nearestInteger(length);
    if (numbers < 1 || numbers > left) break;
    if (places.count == 0) firstLength = length;
    places.areEqual = places.areEqual && (isEqual || places.count == 0);
    places.at[places.count] = there.data() + at * size;
    places.length[places.count++] = static_cast<std::size_t>(numbers);
    places.numbers += static_cast<std::size_t>(numbers);
    places.last = i;
  }
  return places;
}

}  // namespace

// An empty result leaves the position unchanged, so the caller can go on with single reads. That
// is the way for double numbers, types from textType on, other reading orders, and when the trace
// has a line to print per record.
RecordsTogether nextRecordsTogether(DataGroup& group, Together which, std::vector<float>& records) {
  records.clear();
  if (group.isDouble() || group.type() >= textType || !isInOrder(group) ||
      RESULTFILES.printSwitch > 3)
    return {};
  const std::int64_t first = nextEntryInOrder(group);
  auto entries = entriesInPlace(group, first);
  if (entries.empty() || storageFailed()) return {};
  if (which == Together::OfOneReference) {
    // Stops at the last entry with the same first reference. With 3 x 4 entries to a row and
    // `first` 15, 10 are left, up to entry 24.
    const std::int64_t row = group.entries.layout.second * group.entries.layout.third;
    const std::int64_t left = row - (first - 1) % row;
    entries = entries.first(std::min(std::ssize(entries), left));
  }
  const auto inMemory = which == Together::AllInPassing ? halfWordsInPassing : halfWordsInPlace;
  const RecordPlaces places =
      placesOf(entries, inMemory(group.IFTAB, HalfWordPosition(entries.front())));
  if (places.count == 0) return {};
  // The records are packed without gaps and keep their leading length, by which a caller can tell
  // them apart when the common length returned is 0.
  records.resize(places.numbers);
  float* to = records.data();
  for (std::size_t i = 0; i < places.count; to += places.length[i++])
    std::memcpy(to, places.at[i], places.length[i] * sizeof(float));
  // Moves on to the last record copied, not to the end of the page, so that records not taken are
  // found next.
  group.position = entryReferences(group, first + static_cast<std::int64_t>(places.last));
  return {static_cast<int>(places.count), places.areEqual ? places.length[0] : 0};
}

// Puts a group back to its start. Order 0 keeps the reading order; another value is also kept in
// RESULTFILES, even when the group does not exist. On other files nothing happens and 0 is
// returned.
int SFIR73(std::string_view DGNAME, int IORDER) {
  if (!inputFile().isDataBase()) return 0;
  if (IORDER != 0) RESULTFILES.readingOrder = IORDER;
  const KnownGroup known = IDGR73(DGNAME);
  if (known.group == nullptr) {
    note("Pointer table does not exist, IDGR:", DGNAME);
    return noPointerTable;
  }
  DataGroup& group = *known.group;
  if (IORDER != 0) group.readingOrder = IORDER;
  if (group.NWTAB() == 0) {
    note("End of data group type.", DGNAME);
    return endOfDataGroup;
  }
  group.position = {};
  // A chain left half read would otherwise go on before the first record of the table.
  group.IPSEQ = 0;
  return 0;
}

int startAtReference(std::string_view name, int number, int value) {
  if (const int status = SFIR73(name, 0); status != 0 || !inputFile().isDataBase()) return status;
  const KnownGroup known = IDGR73(name);
  // Without such a reference the group is simply read from its start, in the order it had.
  if (number < 1 || number > known.references) return 0;
  DataGroup& group = *known.group;
  const auto reference = static_cast<std::size_t>(number - 1);
  const References& extents = known.references == 1 ? group.used : tableExtents(group);
  group.readingOrder = number;
  if (value < 1 || value > extents[reference]) return endOfDataGroup;
  // SFIR73 has already set the position to the start, where value 1 begins.
  if (value == 1) return 0;
  // With extents {4, 5}, number 2 and value 3 this gives {4, 2}. The next step finds the first
  // reference at its limit, sets it to 1 and moves the second on, to {1, 3}.
  group.position = extents;  // the last place of the value before
  group.position[reference] = value - 1;
  return 0;
}

}  // namespace quandel
