/*
 * Fetches one record of a data base file by its reference values and counts the records a group
 * has. A fetch runs in a fixed order: file kind, group, pointer table entry, record, and last a
 * check that the record carries the values asked for. Absent groups, entries and records come back
 * as plain positive statuses, while failed reads and destroyed records go through errorReturn with
 * a negated one. Counting walks the filled entries of the same pointer table and, for chained
 * groups, each chain behind them. Both paths share the group's state: a fetch moves its position,
 * whereas counting puts its chain walk back.
 */
#include "database/results/fetch_record.h"

#include <algorithm>
#include <array>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/stored_record.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

// Whether the record carries the reference values under which it was found, as far as it was read.
bool carriesReferences(const DataGroup& group, const References& references,
                       std::span<const float> record) {
  // Positions count from 1, so the values normally stand in numbers 2, 3 and 4 of the record. The
  // two cases below move one of them: the single reference of type 3 to number 3, the second of
  // two in type 5 to number 6.
  const int type = group.type();
  std::array<std::size_t, 3> numbers{2, 3, 4};  // that hold them
  const int count = group.references();
  if (count == 1 && type == 3) numbers[0] = 3;
  if (count == 2 && type == 5) numbers[1] = 6;
  for (std::size_t i = 0; i < static_cast<std::size_t>(std::min(count, 3)); ++i) {
    // A position behind the numbers that were read is passed over, so a short buffer alone does
    // not make a record look destroyed. With two numbers read, only number 2 is compared.
    if (numbers[i] <= record.size() && nearestInteger(record[numbers[i] - 1]) != references[i])
      return false;
  }
  return true;
}

void noteReferences(std::string_view text, std::string_view name, const DataGroup& group,
                    const References& references) {
  if (RESULTFILES.printSwitch <= 0) return;
  ReportLine(5)
      .text(text)
      .text(" IDGR:")
      .text(padded(name, 8))
      .text(" NREF:")
      .integer(group.references(), 4)
      .text(" IREF:")
      .text(referenceColumns(group, references))
      .print();
}

// Five numbers go on a line, so seven give lines of five and two. The first pass runs even for an
// empty record, which leaves a bare "RECORD:" line in the report.
void printNumbers(std::span<const float> record) {
  for (std::size_t i = 0; i == 0 || i < record.size(); i += 5) {
    ReportLine line(5);
    line.text("RECORD:");
    for (std::size_t k = i; k < std::min(i + 5, record.size()); ++k)
      line.text(exponentColumns(record[k], 12, 4, 1));
    line.print();
  }
}

// `shown`: how many numbers a report on a destroyed record shows.
int fetch(std::string_view name, int& count, std::span<const int> wanted, int referenceCount,
          std::span<float> numbers, int recordLength, int shown) {
  constexpr std::string_view routine = "GRES73";
  // Every early return below relies on this: the caller finds 0 numbers unless a record was
  // reached.
  count = 0;
  const ResultFileSlot& file = inputFile();
  if (!file.isDataBase()) {
    ReportLine(5)
        .text("Impossible file type for operation.")
        .text(padded(kindWord(file.kind), 11))
        .print();
    return errorReturn(routine, -impossibleFileType);
  }
  if (RESULTFILES.printSwitch > 3) {
    ReportLine line(5);
    line.text("GRES73, IDGR: ").text(padded(name, 8));
    // Shows at least one value even when the reference count is 0, but no more than the caller's
    // span holds.
    for (const int value : wanted.first(
             std::min(wanted.size(), static_cast<std::size_t>(std::max(referenceCount, 1))))) {
      line.integer(value, 8);
    }
    line.print();
  }

  const KnownGroup known = IDGR73(name);
  if (known.group == nullptr) {
    if (RESULTFILES.printSwitch > 0) {
      ReportLine(5).text("Pointer table does not exist, IDGR:").text(padded(name, 8)).print();
    }
    return noPointerTable;
  }
  DataGroup& group = *known.group;
  const int NREF = known.references;
  // A wrong count is reported and the fetch goes on with what givenReferences makes of the values.
  // A group without references accepts any count silently.
  if (referenceCount != NREF && NREF > 0) {
    ReportLine(5)
        .text("Wrong number of Reference values. IDGR:")
        .text(padded(name, 8))
        .text(" NIREF:")
        .integer(referenceCount, 4)
        .text(" NREF:")
        .integer(NREF, 4)
        .print();
  }

  const References references = givenReferences(group, wanted, referenceCount);
  const std::int64_t entry = entryNumber(group, references);
  if (entry == 0) {
    noteReferences("Reference outside pointer table.", name, group, references);
    return referenceOutsideTable;
  }
  // The position moves before the entry is read, so it also changes when the record turns out not
  // to exist.
  group.position = references;
  const std::int64_t record = readEntry(group, entry);
  // Must come before the test of the record number, or a failed read could pass for a record that
  // was never stored.
  if (storageFailed()) {
    printLine("     Error reading from pointer table.");
    return errorReturn(routine, -pointerTableNotRead);
  }
  if (record <= 0) {
    noteReferences("Record does not exist.", name, group, references);
    return recordNotEstablished;
  }

  // The limit is the smaller of the span and LREC: a span of 10 with LREC 20 takes 10 numbers, and
  // a negative LREC takes none.
  numbers =
      numbers.first(std::min(numbers.size(), static_cast<std::size_t>(std::max(recordLength, 0))));
  FetchedRecord fetched = fetchRecord(group, record, numbers);
  if (fetched.status == -recordNotRead) {
    printLine("     Error reading from results file.");
    return errorReturn(routine, fetched.status);
  }
  // A negative status gives the length that fetchRecord found, for the report as well as the
  // caller; otherwise it is what really arrived in the buffer.
  count = fetched.status < 0 ? static_cast<int>(fetched.length) : fetched.delivered;
  // What lies behind the delivered numbers is the caller's old content and must not enter the
  // comparison or the reports.
  numbers = numbers.first(fetched.delivered);
  if (fetched.status < 0 || !carriesReferences(group, references, numbers)) {
    printDestroyedRecord(group, references, record, count);
    printNumbers(numbers.first(std::min(numbers.size(), static_cast<std::size_t>(shown))));
    return errorReturn(routine, -recordDestroyed);
  }
  if (RESULTFILES.printSwitch > 2) {
    ReportLine line(19);
    line.text(padded(name, 8));
    for (const float number : numbers.first(std::min<std::size_t>(numbers.size(), 4)))
      line.fixed(number, 16, 8);
    line.print();
  }
  // Positive statuses, such as that of a record longer than LREC, pass through with the numbers
  // already delivered.
  return fetched.status;
}

// The records of a chain; one that runs in a ring counts as far as it was followed.
std::int64_t chainLength(DataGroup& group, std::int64_t record) {
  // The record given counts too: one with a single successor makes 2, and a start of 0 makes 0. A
  // storage failure ends the walk before the doubtful successor is counted.
  std::int64_t count = 0;
  for (; record > 0 && !storageFailed(); record = nextInChain(group, record)) ++count;
  return count;
}

}  // namespace

int GRES73(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NIREF,
           std::span<float> RECORD, int LREC) {
  return fetch(DGNAME, NW, IREF, NIREF, RECORD, LREC, 6);
}
int GRES73_R(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NIREF,
             std::span<float> RECORD, int LREC) {
  return fetch(DGNAME, NW, IREF, NIREF, RECORD, LREC, 5);
}

int GNRC73(std::string_view DGNAME, int& NREC, std::span<int> IREF, int& NREF) {
  NREC = NREF = 0;
  std::ranges::fill(IREF, 0);
  if (!inputFile().isDataBase())
    return errorLine("GNRC73", -impossibleFileType, "Impossible file type for operation.");
  const KnownGroup known = IDGR73(DGNAME);
  // Set before the group is tested, so the caller gets the number of references even when there is
  // no table.
  NREF = known.references;
  if (known.group == nullptr) {
    if (RESULTFILES.printSwitch > 0) {
      ReportLine(1)
          .text(known.status == unknownDataGroup ? "Unknown data group type "
                                                 : "No records of type ")
          .text(padded(DGNAME, 8))
          .print();
    }
    return known.status;
  }

  DataGroup& group = *known.group;
  std::int64_t records = 0;
  // A group without references still reports one value, hence the lower bound of 1; a shorter IREF
  // takes only what it has room for.
  const auto extents = static_cast<std::size_t>(std::clamp(NREF, 1, 3));
  for (std::size_t i = 0; i < std::min(extents, IREF.size()); ++i)
    IREF[i] = static_cast<int>(group.used[i]);
  if (NREF == 0) {
    records = group.NWTAB();
  } else {
    // Following chains may move the walk that a caller is in the middle of. It is saved here and
    // put back before the error return as well.
    const ChainWalk reading = group.chainWalk;
    for (std::int64_t entry = nextFilledEntry(group, 1); entry > 0 && !storageFailed();
         entry = nextFilledEntry(group, entry + 1)) {
      // An entry of a chained group leads to a whole chain: two entries with chains of 3 and 1
      // records count as 4, where they would count as 2 in other groups.
      records += NREF == 2 && known.recordType == chainedType
                     ? chainLength(group, readEntry(group, entry))
                     : 1;
    }
    group.chainWalk = reading;
    if (storageFailed())
      return errorLine("GNRC73", -pointerTableNotRead, "Error reading pointer table.");
  }
  NREC = nearestInteger(static_cast<double>(records));
  if (RESULTFILES.printSwitch > 3) {
    ReportLine(5)
        .text("GNRC73, IDGR: ")
        .text(padded(DGNAME, 8))
        .text(" NREC:")
        .integer(NREC, 8)
        .text(" IREF:")
        .text(referenceColumns(group, group.used))
        .print();
  }
  return 0;
}

GroupSize groupSize(std::string_view name) {
  GroupSize size;
  int references = 0;
  // After a failure the records and values stay 0, since GNRC73 clears them first; the status
  // tells this from an empty group.
  size.status = GNRC73(name, size.records, size.highest, references);
  return size;
}

int highestReference(std::string_view name) {
  // Tested here because a file of another kind is answered with 0, without the error that GNRC73
  // raises.
  if (!inputFile().isDataBase()) return 0;
  const DataGroup* group = IDGR73(name).group;  // whose records need not be counted for it
  return group == nullptr ? 0 : static_cast<int>(group->used[0]);
}

}  // namespace quandel
