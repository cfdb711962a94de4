/*
 * Takes single records and whole data groups out of a data base file. On both paths the pointer
 * table entry is emptied first, and then releaseChain walks the links and gives back one area
 * after another, so that no entry leads to space that is already free. DREC73 works on the input
 * file and turns references into one entry, while DTAB73 works on the output file and lets
 * deleteGroup go through all filled entries. Negative statuses are errors and pass through
 * errorReturn; positive ones tell that something was not there.
 */
#include "database/results/delete_records.h"

#include <algorithm>
#include <array>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

int refuseFileType(std::string_view routine, const ResultFileSlot& file) {
  ReportLine(5)
      .text("Impossible file type for operation.")
      .text(padded(kindWord(file.kind), 11))
      .print();
  return errorReturn(routine, -impossibleFileType);
}

int refuseDeleting(std::string_view routine) {
  printLine("     Writing is not allowed on this file.");
  return errorReturn(routine, -writingNotAllowed);
}

// Returns the positive status without errorReturn: a missing group is an answer for the caller,
// and it is printed only when the print switch is above 0.
int noTable(std::string_view name) {
  if (RESULTFILES.printSwitch > 0) {
    ReportLine(5).text("Pointer table does not exist, IDGR:").text(padded(name, 8)).print();
  }
  return noPointerTable;
}

// The numbers of a record by its own first one; 0 when that cannot be.
int recordLength(const DataGroup& group, std::int64_t record) {
  std::array<double, 1> first{};
  if (!readNumbers(group, record, 1, std::span<double>(first))) return 0;
  // A negative first number becomes 0 as well, so that callers have one value to test: 5.0 gives
  // 5, -3.0 gives 0, and releaseRecord answers 0 with NoLength.
  return std::max(nearestInteger(first[0]), 0);
}

enum class Release { Done, NotRead, NoLength, NotTaken, Refused };

// Gives the area of one record back. NotTaken: the account does not know it, or only part of it.
Release releaseRecord(const DataGroup& group, std::int64_t record, int length) {
  if (length == 0) return Release::NoLength;
  releaseRecordArea(group, record, length);
  // The flag must be saved before it is cleared, because its sign decides the outcome. Clearing it
  // here keeps this outcome from being taken for a failure of a later storage call.
  const std::int64_t flag = DHSPAR.IERR;
  clearStorageError();
  return flag < 0 ? Release::Refused : flag > 0 ? Release::NotTaken : Release::Done;
}

// What a walk along a chain came to. lastLength belongs to the record visited last, not to the
// whole chain; DREC73 makes NWREL of it, and deleteGroup looks at the outcome alone.
struct ChainRelease {
  Release outcome = Release::Done;
  int lastLength = 0;
};

// A record and all that are chained behind it. An area that was given back ends a chain that runs
// in a ring: it is not taken any more.
ChainRelease releaseChain(DataGroup& group, std::int64_t record) {
  ChainRelease result;
  // The remembered end of this chain and the reading position go first, since both could name
  // areas that are about to be given back. A record stored later at the same references has to
  // begin a new chain.
  group.chainEnds.erase(record);
  group.IPSEQ = 0;
  while (record > 0 && result.outcome == Release::Done) {
    result.lastLength = recordLength(group, record);
    // The link has to be read before the area is released; afterwards the area may belong to
    // something else.
    const std::int64_t next = readLink(group, record);
    if (storageFailed()) {
      clearStorageError();  // nothing can be read there: the rest of the chain is lost
      result.outcome = Release::NotRead;
      return result;
    }
    // In a ring A, B, C, A the walk comes back to A after C. A's link is 0 by then, and its
    // release ends as NotTaken, so the loop stops.
    if (group.type() == chainedType && result.lastLength > 0) writeLink(group, record, 0);
    result.outcome = releaseRecord(group, record, result.lastLength);
    record = next;
  }
  return result;
}

void printReferences(ReportLine& line, std::span<const std::int64_t> references) {
  for (const std::int64_t reference : references) line.integer(reference, 8);
  line.print();
}

}  // namespace

// Finds the group, then the entry, then the record, and changes nothing before the test for write
// protection has passed. Each earlier return therefore leaves the table as it was, with NWREL at
// 0.
int DREC73(std::string_view DGNAME, int& NWREL, std::span<const int> IREF, int NIREF) {
  NWREL = 0;
  if (!inputFile().isDataBase()) return refuseFileType("DREC73", inputFile());
  const KnownGroup known = IDGR73(DGNAME);
  if (known.group == nullptr) return noTable(DGNAME);
  DataGroup& group = *known.group;
  const int NREF = known.references;
  // A wrong count is reported, but the work goes on with what was given. Groups without references
  // accept any count silently.
  if (NREF > 0 && NREF != NIREF) {
    ReportLine(5)
        .text("Wrong number of Reference values. IDGR:")
        .text(padded(DGNAME, 8))
        .text(" NIREF:")
        .integer(NIREF, 4)
        .text(" NREF:")
        .integer(NREF, 4)
        .print();
  }

  References references{};
  // Missing references keep the 0 of the initialisation, and no more are copied than References
  // can hold.
  std::copy_n(IREF.begin(), std::min(IREF.size(), references.size()), references.begin());
  const std::span given = std::span(references).first(std::max(NREF, 1));
  const std::int64_t entry = entryNumber(group, references);
  if (entry == 0) {
    if (RESULTFILES.printSwitch > 0) {
      ReportLine line(5);
      line.text("Reference outside pointer table.").text(padded(DGNAME, 8)).integer(NREF, 8);
      printReferences(line, given);
    }
    return referenceOutsideTable;
  }
  const std::int64_t record = readEntry(group, entry);
  if (storageFailed()) {
    printLine("     Error reading from pointer table.");
    return errorReturn("DREC73", -pointerTableNotRead);
  }
  if (record == 0) {
    if (RESULTFILES.printSwitch > 0) {
      ReportLine line(5);
      line.text("Record does not exist. IDGR:")
          .text(padded(DGNAME, 8))
          .text(" IREF:")
          .integer(NREF, 8);
      printReferences(line, given);
    }
    return recordNotEstablished;
  }
  // Tested after the lookups, so that a missing record is answered as missing even on a protected
  // file.
  if (isWriteProtected(group)) return refuseDeleting("DREC73");

  std::ranges::copy(given, group.position.begin());
  writeEntry(group, entry, 0);
  // With one reference at most, the position steps back to the one before. The used extent shrinks
  // only when its last entry goes, and then by one: with 3 in use, deleting 1 leaves 3, and
  // deleting 3 leaves 2, even if entry 2 is empty.
  if (NREF <= 1) {
    group.position[0] = references[0] - 1;
    if (references[0] == group.NWTAB()) --group.used[0];
  }
  const ChainRelease released = releaseChain(group, record);
  NWREL = released.lastLength;
  // The link is added only to a length that was read. A last record of 3 numbers gives 5 where the
  // link takes two numbers and 4 where it takes one.
  if (NWREL > 0) NWREL += static_cast<int>(linkLength(group));
  // NotTaken counts as success, because a chain that runs in a ring ends that way.
  if (released.outcome == Release::Done || released.outcome == Release::NotTaken) return 0;
  if (released.outcome == Release::NotRead) {
    printLine("     Error reading from results file.");
    return errorReturn("DREC73", -recordNotRead);
  }
  printLine("     Failure to release record.");
  return errorReturn("DREC73", -recordNotReleased);
}

// Only a refusal counts as failure. A record that cannot be read, has no length or is unknown to
// the account leaves nothing more to give back.
bool releaseRecords(DataGroup& group, std::int64_t record) {
  return releaseChain(group, record).outcome != Release::Refused;
}

// Works from the inside out: the records, the word in the header store, the table, and last the
// group in memory. A return with an error before the table's release keeps the group known.
GroupDeletion deleteGroup(int index, std::string_view routine) {
  GroupDeletion result;
  DataGroup& group = dataGroup(index);
  if (RESULTFILES.printSwitch > 2) {
    ReportLine(5)
        .text(routine)
        .text(", Release of data group, IDGR: ")
        .text(padded(group.name, 8))
        .integer(group.references(), 8)
        .integer(index, 8)
        .integer(group.NWALL(), 8)
        .print();
  }
  if (isWriteProtected(group)) {
    result.status = refuseDeleting(routine);
    return result;
  }

  std::int64_t records = 0;
  // Entries count from 1, and 0 ends the search. Each round looks behind the entry just emptied,
  // and `records` counts the rounds that were completed.
  for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0; ++records) {
    const std::int64_t record = readEntry(group, entry);
    writeEntry(group, entry, 0);
    const Release outcome = releaseChain(group, record).outcome;
    if (outcome == Release::NoLength || outcome == Release::NotRead) {
      result.metEmptyRecord = true;
      if (RESULTFILES.printSwitch > 0) {
        ReportLine(5)
            .text("Record does not exist, IDGR: ")
            .text(padded(group.name, 8))
            .text(" IREF:")
            .integer(entryReferences(group, entry)[0], 8)
            .print();
      }
    }
    if (outcome == Release::NotTaken)
      break;  // the table is damaged: what follows may be in use by others
    if (outcome == Release::Refused) {
      printLine("     Failure to release record.");
      result.status = errorReturn(routine, -recordNotReleased);
      return result;
    }
  }
  // The 0 that ended the loop is taken for the end of the table only when no storage failure
  // stands behind it.
  if (storageFailed()) {
    printLine("     Error reading pointer table.");
    result.status = errorReturn(routine, -pointerTableNotRead);
    return result;
  }
  if (RESULTFILES.printSwitch > 0 && group.references() > 1) {
    ReportLine(5).text("End of data group type.").text(padded(group.name, 8)).print();
  }
  // Compares the records found with the entries there could be: the whole extents for several
  // references, the used part for one. A single record at reference 7 makes 1 < 7, so empty
  // entries were met.
  result.metEmptyEntry =
      records <
      tableEntries(group.NRTAB, group.references() > 1 ? tableExtents(group) : group.used);

  // The store must not lead to a header that is gone.
  if (group.registerWord) {
    IntegerPosition word = group.registerWord;
    MAWI02(group.IFTAB, word, 1, std::array<std::int64_t, 1>{0});
    if (storageFailed()) {
      printLine("     Error writing to pointer table.");
      result.status = errorReturn(routine, -pointerTableNotWritten);
      return result;
    }
  }
  // Copied because forgetGroup drops the group that `group` refers to, and the report below still
  // needs the name.
  const std::string name = group.name;
  const bool isReleased = releaseTable(group);
  forgetGroup(index);
  if (!isReleased) {
    ReportLine(5).text("Failure to release pointer table.").text(padded(name, 8)).print();
    clearStorageError();
    result.status = errorReturn(routine, -pointerTableNotReleased);
  }
  return result;
}

int DTAB73(std::string_view DGNAME) {
  if (!outputFile().isDataBase()) return refuseFileType("DTAB73", outputFile());
  const KnownGroup known = IDGW73(DGNAME);
  if (known.group == nullptr) return noTable(DGNAME);
  const DataGroup& group = *known.group;
  // Returns 0 without deleting anything, so callers cannot tell from the status that the group
  // stayed.
  if (belongsToHierarchy(group.name)) return 0;
  if (group.NWTAB() == 0) return noTable(DGNAME);

  const GroupDeletion deletion = deleteGroup(known.IND, "DTAB73");
  if (deletion.status < 0) return deletion.status;
  return deletion.metEmptyEntry || deletion.metEmptyRecord ? recordNotEstablished : 0;
}

}  // namespace quandel
