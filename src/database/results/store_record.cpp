/*
 * Stores a record in the current output file under references taken from its own numbers or, in a
 * group without references, under the next running number. The PRES73 entry points meet in store,
 * which hands the record to the sequential writer or to storeInDataBase. There the order matters:
 * find or create the group, derive the references, extend the pointer table, read the entry, and
 * write the record before an entry or link leads to it. The group keeps the position, so that
 * parts can follow. Negative statuses go through errorReport, which prints them and passes them
 * on.
 */
#include "database/results/store_record.h"

#include <algorithm>
#include <array>
#include <type_traits>

#include "database/results/interface_file_writer.h"
#include "database/results/new_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/record_changes.h"
#include "database/results/result_status.h"
#include "database/results/stored_record.h"
#include "database/storage/error_reports.h"
#include "database/storage/storage_parameters.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

// What sets the members apart, beside the precision of their arrays.
struct StoringMember {
  // Goes to the sequential writer; storing in a data base does not look at it.
  ControlCardForm controlCards;
  // A negative first number marks a group header of an Interface File, which is no record.
  bool passesOverHeaders;
  int columns;  // of each number in the report on a record that is there already
};
constexpr StoringMember base{{0, 16, 2}, false, 16};
constexpr StoringMember single{{8, 8, 2}, true, 16};
constexpr StoringMember precise{{0, 16, 8}, false, 10};

// The group and reference values of the record, for the reports.
struct Place {
  std::string_view name;
  int NREF = 0;
  References references{};
};

// With NREF = 0 one reference is still printed: the running number once it is known, else the 0
// that Place starts with.
void addPlace(ReportLine& line, const Place& place) {
  for (int i = 0; i < std::max(place.NREF, 1); ++i) line.integer(place.references[i], 8);
}

// Gives the status back unchanged, so that a caller can report and return in one statement. The
// first line is printed whatever the print switch says, the second from switch 0 on.
int errorReport(int status, const Place& place) {
  ReportLine(1)
      .text("*** ERROR RETURN FROM PRES73, ERROR FLAG =")
      .integer(status, 6)
      .integer(DHSPAR.IERR, 6)
      .print();
  if (RESULTFILES.printSwitch >= 0) {
    ReportLine line(5);
    line.text("Pointer table error. IDGR:").text(padded(place.name, 8)).integer(place.NREF, 8);
    addPlace(line, place);
    line.print();
  }
  return status;
}

// The group on the output file, created when it has none of that name; without a group the status
// tells why that failed.
KnownGroup groupForStoring(std::string_view name) {
  const KnownGroup known = IDGW73(name);
  if (known.group != nullptr) return known;
  // An unknown name gets one reference; otherwise the lookup supplies the count although the file
  // has no such group yet. Type 5 with one reference makes the code 10 * 5 + 1 = 51.
  const int references = known.status == unknownDataGroup ? 1 : known.references;
  const std::array<int, 3> notKnown{-1, 0, 0};
  const int status = PTAB73(name, notKnown, 10 * known.recordType + references);
  if (status < 0) return {status};
  // PTAB73 returns a status and no group, hence the second lookup. Should that find nothing, the
  // caller still gets a negative status beside the null group.
  const KnownGroup created = IDGW73(name);
  return created.group != nullptr ? created : KnownGroup{-pointerTableNotCreated};
}

int reportEstablished(const StoringMember& member, const KnownGroup& known, const Place& place,
                      std::int64_t entry, std::int64_t record) {
  if (RESULTFILES.printSwitch >= 0) {
    ReportLine line(5);
    line.text("Record is already established. IDGR:")
        .text(padded(place.name, 8))
        .integer(place.NREF, 8);
    addPlace(line, place);
    line.print();
    ReportLine numbers(20);
    constexpr std::int64_t workArray = 0;  // tables stand in none
    for (const std::int64_t number : {std::int64_t{known.IND}, workArray, known.group->IFTAB,
                                      known.group->IPTAB.value + entry, record}) {
      numbers.integer(number, member.columns);
    }
    numbers.print();
  }
  return recordAlreadyEstablished;
}

int reportOutsideTable(int status, const Place& place) {
  if (status == -referenceNotPositive) {
    ReportLine line(5);
    line.text("Reference is zero or negative. IDGR:")
        .text(padded(place.name, 8))
        .text("  NREF:")
        .integer(place.NREF, 8)
        .text("  IREF:");
    addPlace(line, place);
    line.print();
  } else if (status == -writingNotAllowed) {
    printLine("     Writing is not allowed on this file.");
  }
  return errorReport(status, place);
}

// Whether a reference asks for a table that no data need, as a damaged number does. Single
// precision cannot tell higher ones apart; in double precision a large table grows with what is
// stored.
bool isAbsurd(const DataGroup& group, const References& references) {
  // A float holds whole numbers without gaps up to 2^24 = 16777216; 16777217 would arrive as
  // 16777216.
  constexpr std::int64_t distinct = std::int64_t{1} << 24, growth = 16;
  // For values that are not negative, the OR is below a power of two exactly when each of them is.
  // A negative one makes the OR negative and is left to extendTable.
  if ((references[0] | references[1] | references[2]) < distinct) return false;  // nearly all
  for (std::size_t i = 0; i < static_cast<std::size_t>(group.references()); ++i) {
    if (references[i] < distinct) continue;
    // A single precision group refuses 16777216 at once. A double precision group with little in
    // use refuses from above 16 * 16777216 = 268435456, and that limit rises once more than
    // 16777216 is in use.
    if (!group.isDouble() || references[i] > growth * std::max(group.used[i], distinct))
      return true;
  }
  return false;
}

template <class Number>
int storeInDataBase(const StoringMember& member, std::string_view name, int count,
                    std::span<Number> numbers) {
  const KnownGroup known = groupForStoring(name);
  if (known.group == nullptr) return errorReport(known.status, {name});
  if (storageFailed()) return errorReport(-recordNotWritten, {name});
  DataGroup& group = *known.group;
  // The record's own count, 0 without numbers. It may exceed the caller's count: with count 2 and
  // a first number of 400, room for 400 is asked for below.
  const int length = numbers.empty() ? 0 : nearestInteger(numbers[0]);
  const int NREF = group.references();
  if (member.passesOverHeaders && NREF > 0 && !numbers.empty() && numbers[0] < 0) return 0;

  const References references = NREF == 0 ? References{group.used[0] + 1, 0, 0}
                                          : recordReferences<Number>(NREF, group.type(), numbers);
  const Place place{name, NREF, references};
  if (RESULTFILES.printSwitch > (NREF == 0 ? 1 : 3)) {
    ReportLine line(5);
    line.text("PRES73, IDGR: ").text(padded(name, 8));
    if (NREF > 0) addPlace(line, place);
    line.print();
  }

  // Must come before extendTable, which would otherwise make the table large enough for the
  // damaged number.
  if (isAbsurd(group, references)) return reportOutsideTable(-referenceTooLarge, place);
  bool extended = false;
  if (const int status = extendTable(group, references, extended); status < 0) {
    return reportOutsideTable(status, place);
  }
  if (extended && RESULTFILES.printSwitch > 0) {
    ReportLine(5).text("Pointer table extended.").text(padded(name, 8)).integer(NREF, 8).print();
  }
  // Set before the entry is read, so the group stands at these references even when the record
  // turns out to be established. Clearing recordInParts keeps later parts from going on in an
  // earlier record.
  group.position = references;
  group.IPSEQ = 0;
  group.recordInParts = 0;

  const std::int64_t entry = entryNumber(group, references);
  const std::int64_t first = readEntry(group, entry);
  // readEntry returns a plain number, so a failed read shows in the storage flag and must be asked
  // for before first is trusted.
  if (storageFailed()) {
    printLine("     Error reading from pointer table.");
    return errorReport(-pointerTableNotRead, place);
  }
  const bool isChained = group.type() == chainedType;
  if (first > 0 && !isChained) return reportEstablished(member, known, place, entry, first);

  const auto given =
      static_cast<std::size_t>(std::clamp<std::int64_t>(count, 0, std::ssize(numbers)));
  // Room is made for the longer of the two counts, but no more numbers are handed over than the
  // array has and the caller asked for.
  const NewRecord stored =
      storeNewRecord<Number>(group, references[0], std::max(count, length), numbers.first(given));
  if (stored.position == 0) return errorReport(stored.status, place);
  bool entered = true;
  // In a chain the table entry keeps leading to the first record and the new one is linked behind
  // the others. The entry is not rewritten, so the change has to be noted separately.
  if (first > 0) {
    entered = appendToChain(group, first, stored.position);
    noteChange(group, entry);
  } else {
    writeEntry(group, entry, stored.position);
  }
  if (!entered || storageFailed()) return errorReport(reportTableNotWritten(), place);
  if constexpr (std::is_same_v<Number, double>) noteLostDigits(group, numbers.first(given));
  // The table entry leads to the front of the chain, so the position of an unfinished record is
  // kept here for the parts that follow.
  if (isChained && std::max(count, length) > std::ssize(numbers))
    group.recordInParts = stored.position;
  // The caller's count decides, not the record's own: count 2 with both numbers present gives 0
  // even if the record claims 400.
  return count > std::ssize(numbers) ? recordLongerThanBuffer : 0;
}

template <class Number>
int store(const StoringMember& member, std::string_view name, int count, std::span<Number> record,
          int& recordLength) {
  const ResultFileSlot& file = outputFile();
  if (file.isSequential()) {
    const int status = writeWholeRecord(member.controlCards, name, count, record, recordLength);
    return status < 0 ? errorReport(status, {name}) : status;
  }
  if (file.isDataBase()) {
    // A negative LREC counts as 0, and one beyond the array is cut to the array's size.
    const auto capacity =
        static_cast<std::size_t>(std::clamp<std::int64_t>(recordLength, 0, std::ssize(record)));
    return storeInDataBase(member, name, count, record.first(capacity));
  }
  printLine("     Impossible file type.");
  return errorReport(-impossibleFileType, {name});
}

}  // namespace

int PRES73(std::string_view DGNAME, int NW, std::span<float> RECORD, int& LREC) {
  return store(base, DGNAME, NW, RECORD, LREC);
}
int PRES73_R(std::string_view DGNAME, int NW, std::span<float> RECORD, int& LREC) {
  return store(single, DGNAME, NW, RECORD, LREC);
}
int PRES73_D(std::string_view DGNAME, int NW, std::span<double> RECORD, int& LREC) {
  return store(precise, DGNAME, NW, RECORD, LREC);
}

int storeTogether(std::string_view name, std::span<float> records) {
  if (outputFile().isSequential()) {
    const int status = writeRecordsTogether(single.controlCards, name, records);
    return status < 0 ? errorReport(status, {name}) : status;
  }
  while (!records.empty()) {
    // At least one number is taken, so the loop moves on even at a zero, and no more than are
    // left. {3, 1, 2, 4, 7, 0, 0} is split into records of 3 and 4 numbers.
    int length = std::clamp<int>(nearestInteger(records[0]), 1, static_cast<int>(records.size()));
    const auto record = records.first(length);
    records = records.subspan(length);
    // The first status other than 0 ends the loop, 7307 included; records before it stay stored.
    if (const int status = PRES73_R(name, length, record, length); status != 0) return status;
  }
  return 0;
}

}  // namespace quandel
