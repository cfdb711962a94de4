/*
 * Stores a record of a data group in parts. The PREM73 functions pass their number type and a
 * PartMember to storePart, which chooses by the kind of output file: sequential files go to
 * writeRestOfRecord, data bases to storePartInDataBase, and others are refused. In a data base the
 * references lead to a table entry and the entry to the record, which is moved to a longer place
 * first if the part needs it. Two things are kept in the group between calls: the position, for
 * callers that give no reference, and recordInParts, for chained records.
 */
#include "database/results/store_part.h"

#include <algorithm>
#include <vector>

#include "database/results/interface_file_writer.h"
#include "database/results/new_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/record_changes.h"
#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

// What sets the members apart, beside the precision of their arrays.
struct PartMember {
  bool establishes;  // extends pointer tables and creates records that are not there
  bool takesText;    // on Interface Files
};
// Only PREM73 itself extends tables and creates records. The other two need a record that is
// there, but can still lengthen it.
constexpr PartMember basePart{true, true};
constexpr PartMember singlePart{false, true};
constexpr PartMember doublePart{false, false};

// The record that a caller names, as he names it.
struct Request {
  // Name and references are views of the caller's data and are valid only during the call.
  std::string_view name;
  std::span<const int> IREF;  // as many as NIREF says, one for none
  int NIREF = 0;
};

void addReferences(ReportLine& line, const Request& request) {
  for (const int reference : request.IREF) line.integer(reference, 8);
}

// A condition that the caller handles; shown when the user asked for such notes.
int condition(int status, std::string_view text, const Request& request) {
  // The switch controls only the printing; the status goes back either way.
  if (RESULTFILES.printSwitch > 0) {
    ReportLine line(5);
    line.text(text)
        .text(" IDGR:")
        .text(padded(request.name, 8))
        .text(" NIREF:")
        .integer(request.NIREF, 8)
        .text(" IREF:");
    addReferences(line, request);
    line.print();
  }
  return status;
}
int outsideTable(const Request& request) {
  return condition(referenceOutsideTable, "Reference outside pointer table.", request);
}

// Unlike a condition, this is printed whatever the print switch says, and the status is negative.
int referenceRefused(const Request& request) {
  ReportLine line(5);
  line.text("Reference is zero or negative. IDGR:")
      .text(padded(request.name, 8))
      .text("  NREF:")
      .integer(request.NIREF, 8)
      .text("  IREF:");
  addReferences(line, request);
  line.print();
  return errorReturn("PREM73", -referenceNotPositive);
}

// Finds the entry of the record; the status of a refusal leaves it 0.
int findEntry(const PartMember& member, DataGroup& group, const Request& request,
              std::int64_t& entry) {
  // Unused references stay 0. The caller has cut the list to 3 at most, so the copy fits.
  References references{};
  std::ranges::copy(request.IREF, references.begin());
  if (request.NIREF == 0 && references[0] == 0) {
    references = group.position;  // the record stored last
  } else {
    const bool isPositive =
        std::ranges::all_of(request.IREF, [](int reference) { return reference > 0; });
    // The same bad reference is an error for PREM73 but only a condition, 7305, for the other two.
    if (!isPositive && member.establishes) return referenceRefused(request);
    // A group without references still takes one, hence the minimum of 1.
    if (!isPositive || std::ssize(request.IREF) != std::max(group.references(), 1))
      return outsideTable(request);
  }

  // Tables are extended here only for calls with two references. Negative statuses end the call;
  // with others the search goes on.
  if (member.establishes && request.NIREF == 2) {
    bool extended = false;
    const int status = extendTable(group, references, extended);
    if (status == -writingNotAllowed) printLine("     Writing is not allowed on this file.");
    if (status < 0) return errorReturn("PREM73", status);
    // The extension is only noted. The status is dropped because the entry can now be looked up.
    if (extended) (void)outsideTable(request);
  }
  entry = entryNumber(group, references);
  if (entry == 0) return outsideTable(request);
  // Set only after the entry was found, so a refused call does not change which record a later
  // call without references means.
  group.position = references;
  return 0;
}

// Moves a record to a new place with more room. Its old place is given back when the new one holds
// all.
template <class Stored>
NewRecord moveRecord(DataGroup& group, std::int64_t record, std::int64_t length,
                     std::int64_t newLength) {
  // At least one element, since the new length is put into the first even when there is no old
  // record. An old record of length 1 holds nothing but its length and is not read.
  std::vector<Stored> numbers(std::max<std::int64_t>(length, 1));
  if (length > 1 && !readNumbers(group, record, 1, std::span(numbers))) {
    ReportLine(5).text("Error reading from results file.").print();
    return {0, -recordNotRead};
  }
  // The old length came along with the copied numbers and must be replaced before the record is
  // stored.
  numbers[0] = static_cast<Stored>(newLength);
  return storeNewRecord<Stored>(group, group.position[0], newLength, numbers);
}

int chainedNotExtended(std::string_view name, std::int64_t length, int recordLength) {
  ReportLine(5)
      .text("Data group type 5. IDGR: ")
      .text(padded(name, 8))
      .text(" cannot be extended by PREM73")
      .print();
  ReportLine(24).text("NWR: ").integer(length, 8).text(" NWG: ").integer(recordLength, 8).print();
  return errorReturn("PREM73", -chainedRecordNotExtended);
}

// Brings the record to the needed length first, then writes the part into it. Conditions come back
// as positive statuses, failures as negative ones after a printed report.
template <class Number>
int storePartInDataBase(const PartMember& member, const Request& request, int recordLength,
                        int place, std::span<const Number> numbers) {
  const KnownGroup known = IDGW73(request.name);
  if (known.group == nullptr) {
    ReportLine(5).text("Pointer table does not exist, IDGR:").text(padded(request.name, 8)).print();
    return noPointerTable;
  }
  DataGroup& group = *known.group;
  // Copied because findEntry changes the position, and the comparison below needs the old one.
  const References before = group.position;
  std::int64_t entry = 0;
  if (const int status = findEntry(member, group, request, entry); entry == 0) return status;

  std::int64_t record = readEntry(group, entry);
  if (storageFailed()) {
    printLine("     Error reading from pointer table.");
    return errorReturn("PREM73", -pointerTableNotRead);
  }
  if (record == 0 && !member.establishes)
    return condition(recordNotEstablished, "Record does not exist.", request);
  // Of several records with these references the one that PRES73 stored in part goes on.
  const bool isChained = group.type() == chainedType;
  // The record in parts is continued only if this call means the same references as the one
  // before; otherwise the entry's own record is used.
  if (isChained && group.recordInParts > 0 && group.position == before)
    record = group.recordInParts;

  std::int64_t length = 0;
  // A record that does not exist yet keeps length 0, so any wanted length makes it a new one
  // below.
  if (record > 0) {
    Number first = 0;
    if (!readNumbers(group, record, 1, std::span(&first, 1))) {
      printLine("     Error reading from results file.");
      return errorReturn("PREM73", -recordNotRead);
    }
    length = std::max(nearestInteger(first), 0);
  }

  // A part that begins the record brings the record's length.
  std::int64_t wanted = recordLength;
  // Place 1 holds the length of the record itself. With recordLength 10 and a first number of 25,
  // 25 is wanted.
  if (place == 1 && !numbers.empty())
    wanted = std::max<std::int64_t>(wanted, nearestInteger(numbers[0]));
  if (wanted > length && isChained) return chainedNotExtended(request.name, length, recordLength);
  // The larger length is the limit, as a record is not shortened: place 15 is accepted in a record
  // of 20 when only 10 were asked for.
  if (place < 1 || place > std::max(wanted, length)) {
    (void)condition(0, "Pointer is outside record size.", request);
    if (RESULTFILES.printSwitch > 0) {
      ReportLine(36)
          .text(" IPREC:")
          .integer(place, 8)
          .text(" NREC:")
          .integer(std::ssize(numbers), 8)
          .text(" NWR: ")
          .integer(length, 8)
          .print();
    }
    return pointerOutsideRecord;
  }
  if (wanted > length) {
    const NewRecord moved = group.isDouble() ? moveRecord<double>(group, record, length, wanted)
                                             : moveRecord<float>(group, record, length, wanted);
    if (moved.position == 0) return errorReturn("PREM73", moved.status);
    // The entry is turned to the new place before the old one is released. In the other order, a
    // failure in between would leave the entry pointing to a released area.
    writeEntry(group, entry, moved.position);
    if (storageFailed()) return errorReturn("PREM73", reportTableNotWritten());
    if (record > 0 && length > 0) releaseRecordArea(group, record, length);
    if (storageFailed()) {
      printLine("     Failure to release record.");
      return errorReturn("PREM73", -recordNotReleased);
    }
    record = moved.position;
    length = wanted;
  }

  noteChange(group, entry);
  const std::int64_t rest = length - place + 1;
  // Numbers beyond the end of the record are not written. In a record of 20, place 5 leaves a rest
  // of 16: of 30 numbers 16 are stored, while 10 numbers fill places 5 to 14.
  const std::int64_t count = std::min(rest, std::ssize(numbers));
  if (count > 0 && !writeNumbers(group, record, place, numbers.first(count))) {
    return errorReturn("PREM73", reportRecordNotWritten());
  }
  // The end was not reached, so the caller is told that more parts can follow, and recordInParts
  // is kept for them.
  if (count < rest) return recordLongerThanBuffer;
  group.recordInParts = 0;
  return 0;
}

template <class Number>
int storePart(const PartMember& member, std::string_view name, int recordLength,
              std::span<const int> wanted, int referenceCount, int place, std::span<Number> record,
              int& transferred) {
  const ResultFileSlot& file = outputFile();
  // On sequential files the references and the place are not used; the part simply follows what
  // was written before.
  if (file.isSequential()) {
    const int status = writeRestOfRecord(name, recordLength, record, transferred, member.takesText);
    return status < 0 ? errorReturn("PREM73", status) : status;
  }
  if (file.isDataBase()) {
    // At least one reference is taken even for a count of 0, because findEntry looks at its value:
    // 0 means the record stored last. The count itself is passed on unchanged.
    const auto references = static_cast<std::size_t>(std::clamp(referenceCount, 1, 3));
    const Request request{name, wanted.first(std::min(references, wanted.size())), referenceCount};
    // NWR says how many numbers of the buffer are meant. It is held between 0 and the buffer's
    // size, so a wrong count cannot reach outside it.
    const auto given =
        static_cast<std::size_t>(std::clamp<std::int64_t>(transferred, 0, std::ssize(record)));
    return storePartInDataBase<Number>(member, request, recordLength, place, record.first(given));
  }
  ReportLine(5)
      .text("Impossible file type for operation.")
      .text(padded(kindWord(file.kind), 11))
      .print();
  return errorReturn("PREM73", -impossibleFileType);
}

}  // namespace

int PREM73(std::string_view DGNAME, int NREC, std::span<const int> IREF, int NIREF, int IPREC,
           std::span<float> RECORD, int& NWR) {
  return storePart(basePart, DGNAME, NREC, IREF, NIREF, IPREC, RECORD, NWR);
}
int PREM73_R(std::string_view DGNAME, int NREC, std::span<const int> IREF, int NIREF, int IPREC,
             std::span<float> RECORD, int& NWR) {
  return storePart(singlePart, DGNAME, NREC, IREF, NIREF, IPREC, RECORD, NWR);
}
// The only member for double numbers, and the one that does not take text on Interface Files.
int PREM73_D(std::string_view DGNAME, int NREC, std::span<const int> IREF, int NIREF, int IPREC,
             std::span<double> RECORD, int& NWR) {
  return storePart(doublePart, DGNAME, NREC, IREF, NIREF, IPREC, RECORD, NWR);
}

}  // namespace quandel
