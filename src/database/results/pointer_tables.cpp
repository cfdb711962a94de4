/*
 * Looks after pointer tables, which lead from reference values to records, from their creation
 * through growth to their place on the file. A table changes in memory first: createTable,
 * changeExtents and extendTable set its extents in the group. saveTable later compares `allocated`
 * with extentsOnFile and chooses between an update in place and writeAnew, which extends the table
 * behind itself or moves it. Storage failures travel in DHSPAR.IERR, so steps that return nothing
 * are followed by a look at storageFailed. Groups lie in one vector whose room is reserved in
 * advance, because pointers to them are handed out.
 */
#include "database/results/pointer_tables.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>
#include <vector>

#include "database/results/data_group_catalogue.h"
#include "database/results/group_header_record.h"
#include "database/results/record_changes.h"
#include "database/results/record_space.h"
#include "database/results/result_status.h"
#include "database/results/table_header.h"
#include "database/storage/error_reports.h"
#include "database/storage/held_data.h"
#include "database/storage/md_file_table.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

constexpr int mostReferences = 3;
constexpr int doublePrecision = 2;

// Entries of a table with two or three references. Where they point to nothing they take no room.
constexpr std::int64_t mostEntries = std::int64_t{1} << 34;

int refuseWriting() {
  printLine("     Writing is not allowed on this file.");
  return -writingNotAllowed;
}

std::string nameField(const DataGroup& group) { return padded(group.name, 8); }

// --- saving ---------------------------------------------------------------------------------

TableHeader headerOf(const DataGroup& group) {
  return {group.name, group.NRTAB, group.used, group.allocated, group.IPTAB};
}

int reportCorrupted(const DataGroup& group) {
  ReportLine(5).text("Pointer table is empty or corrupted, IDGR:").text(nameField(group)).print();
  const std::pair<std::string_view, std::int64_t> words[] = {
      {"IATAB", 0},
      {"IPTAB", group.IPTAB.value},
      {"NWTAB", group.NWTAB()},
      {"NWALL", group.NWALL()},
      {"IDSEQ", group.position[0]},
      {"IFTAB", group.IFTAB},
      {"NRTAB", group.NRTAB},
      {"IPSEQ", group.IPSEQ},
  };
  for (const auto& [word, value] : words) ReportLine(9).text(word).integer(value, 10).print();
  return errorReturn("PHED73", -pointerTableCorrupted);
}

int reportWriteFailure() {
  // A refused write is told from other failures by the value of the flag. The flag is cleared once
  // it has become a status, so callers have to go by the negative status; see saveHeldTables.
  if (DHSPAR.IERR == writeRefused) {
    clearStorageError();
    return errorReturn("PHED73", refuseWriting());
  }
  printLine("     Error writing to pointer table.");
  return errorReturn("PHED73", -pointerTableNotWritten);
}

int reportAllocationFailure(const DataGroup& group, std::int64_t length) {
  if (DHSPAR.IERR == allocationRefused) {
    clearStorageError();
    return errorReturn("PHED73", refuseWriting());
  }
  (void)errorLine("PHED73", -pointerTableNotAllocated,
                  ReportLine()
                      .text("Error in allocation of pointer table.")
                      .integer(group.IFTAB, 8)
                      .integer(group.NRTAB, 8)
                      .integer(group.NWTAB(), 15)
                      .integer(length, 15)
                      .str());
  return errorReturn("PHED73", -pointerTableNotAllocated);
}

// Brings the header up to date where it stands; the table keeps its place.
int updateInPlace(DataGroup& group) {
  TableHeader stored;
  switch (readTableHeader(group.IFTAB, group.header, stored)) {
    case HeaderState::Good:
      break;
    case HeaderState::NotRead:
      printLine("     Error reading from to pointer table.");
      return errorReturn("PHED73", -pointerTableNotRead);
    default:
      return reportCorrupted(group);
  }
  // The header is read back to make sure that it still belongs to this group. If name or IPTAB
  // differ, nothing is written, since the update would overwrite some other table's header.
  if (stored.name != group.name || stored.IPTAB != group.IPTAB) return reportCorrupted(group);
  if (!updateTableHeader(group.IFTAB, group.header, headerOf(group))) return reportWriteFailure();
  writeChangedPages(group);
  return storageFailed() ? reportWriteFailure() : 0;
}

// Where a table stands on the file.
struct StoredTable {
  IntegerPosition header, IPTAB;
  References extents{};
};
StoredTable storedTable(const DataGroup& group) {
  return {group.header, group.IPTAB, group.extentsOnFile};
}
// The three values describe one place on the file and have to change together: storedTable takes
// them out as one, so that writeAnew can put them back after a failure.
void setStoredTable(DataGroup& group, const StoredTable& table) {
  group.header = table.header;
  group.IPTAB = table.IPTAB;
  group.extentsOnFile = table.extents;
}

// Copies the entries of a table to where it will stand, which holds zeros.
void copyEntries(std::int64_t file, IntegerPosition from, IntegerPosition to, std::int64_t count) {
  constexpr std::int64_t most = 4096;
  constexpr int severalParts = 16;  // without any: what was never written may be long
  std::vector<std::int64_t> part;
  int empty = 0;
  for (std::int64_t done = 0; done < count && !storageFailed();) {
    part.resize(std::min(most, count - done));
    IntegerPosition next = from + done;
    MARI02(file, next, std::ssize(part), part);
    if (storageFailed()) return;
    const auto isFilled = [](std::int64_t record) { return record != 0; };
    const auto first = std::ranges::find_if(part, isFilled);
    // base() gives the place behind the last filled entry. With entries 10 and 12 of a part
    // filled, first is at 10 and last at 13, so three integers are written. In a part of zeros
    // first is the end, which is tested before the two are used as a range.
    const auto last = std::find_if(part.rbegin(), part.rend(), isFilled).base();
    // Worked out before `done` moves on, as it counts from the beginning of this part.
    IntegerPosition copy = to + (done + (first - part.begin()));
    done += std::ssize(part);
    if (first != part.end()) {  // zeros around them would take blocks of their own
      MAWI02(file, copy, last - first, std::span(first, last));
      empty = 0;
    } else if (++empty % severalParts == 0) {
      // After 16 empty parts in a row, that is 65536 zeros, the storage layer is asked where
      // written data goes on and the gap is skipped. max keeps the loop from going back; an answer
      // beyond the table ends it.
      done = std::max(done, nextWrittenInteger(file, next) - from);
    }
  }
}

// What is not in memory is taken from the old table, whose entries lie in the same way.
bool writeWholeTable(DataGroup& group, const StoredTable& old) {
  // The new area has none of the pages yet, even those that were saved in the old one.
  group.entries.changeAll();
  IntegerPosition start = group.IPTAB;
  // Zeros come first, then the old entries, then the pages in memory, so that the newer value wins
  // where both have one. A table takes one integer more than it has entries, hence the + 1 here,
  // in the copy and in the release.
  MDCI02(group.IFTAB, start, entriesOnFile(group) + 1, 0);
  if (!storageFailed() && !group.entries.complete)
    copyEntries(group.IFTAB, old.IPTAB, group.IPTAB, tableEntries(group.NRTAB, old.extents) + 1);
  if (storageFailed() || !writeTableHeader(group.IFTAB, group.header, headerOf(group)))
    return false;
  writeChangedPages(group);
  if (!storageFailed() && group.registerWord) {
    // The register word gets the new header's position last, when header and pages are written; an
    // earlier failure leaves it leading to the old table.
    IntegerPosition word = group.registerWord;
    MAWI02(group.IFTAB, word, 1, std::array<std::int64_t, 1>{group.header.value});
  }
  return !storageFailed();
}

bool releaseStoredTable(std::int64_t file, int code, const StoredTable& table) {
  // A table that does not stand behind its header was not taken with it.
  if (!table.header || table.IPTAB - table.header != headerLength(code, table.extents)) return true;
  // The area is given back as one piece: the header, one integer, and the entries.
  REMI03(file, table.header, table.IPTAB - table.header + 1 + tableEntries(code, table.extents));
  if (storageFailed()) return false;
  clearStorageError();  // what is positive is a warning
  return true;
}

bool isTooLarge(const DataGroup& group, const References& wanted) {
  // A table with a single reference, or none, is not held to this limit.
  return group.references() > 1 && tableEntries(group.NRTAB, wanted) > mostEntries;
}

// A few records with high references would make a file of many gigabytes.
bool isTooSparse(const DataGroup& group, const References& extents) {
  constexpr std::int64_t mostEntriesPerRecord = 16777216;
  // The division asks whether there are more than 16777216 entries for each record, and no product
  // can overflow. With 3 records 50331648 entries pass (the quotient is 2) and one more is too
  // many (3). The first comparison spares small tables the count over all pages; a table without
  // records is treated as if it had one.
  const std::int64_t entries = tableEntries(group.NRTAB, extents);
  return entries > mostEntriesPerRecord &&
         (entries - 1) / mostEntriesPerRecord >= std::max<std::int64_t>(group.entries.count(), 1);
}

// The extents with which a table is written anew. One that was on the file has grown, and will do
// so again: it gets room for half as much more, or each further result case would move all of it.
References extentsToWrite(const DataGroup& group) {
  References extents = group.allocated;
  for (std::size_t i = 0; group.header && i < dimensions(group); ++i) {
    const std::int64_t before = group.extentsOnFile[i];
    // With 100 on the file, a need for 101 gives 150, while a need for 180 stays 180. An extent
    // that has not grown gets nothing extra.
    if (extents[i] > before) extents[i] = std::max(extents[i], before + before / 2);
  }
  const auto fits = [&](const References& wanted) {
    return !isTooLarge(group, wanted) && !isTooSparse(group, wanted);
  };
  // The choices go from roomy to tight: with the extra room, as allocated, and at last what is
  // used. The last is not tested here, because writeAnew has already refused a table whose used
  // extents are too sparse.
  if (fits(extents)) return extents;
  if (fits(group.allocated)) return group.allocated;
  // What it has more than it needs may be left from when it held more.
  References needed = group.used;
  for (std::size_t i = 0; i < dimensions(group); ++i)
    needed[i] = std::max<std::int64_t>(needed[i], 1);
  return needed;
}

// Whether a table that has grown can be written without those of its entries that are not in
// memory: it has grown along its first reference alone, and what is in memory is enough to settle
// its size.
bool growsBehindItself(const DataGroup& group) {
  // `most` has the largest first extent that extentsToWrite could choose. The sparseness test
  // counts the entries in memory alone, which may be fewer than the table has; if these are
  // enough, the full number is too. The layouts must agree because copyEntries moves the old
  // entries without rearranging them.
  const References &wanted = group.allocated, &there = group.extentsOnFile;
  References most = wanted;
  most[0] = std::max(most[0], there[0] + there[0] / 2);
  return liesAsOnFile(group) && exactLayout(group, wanted) == group.entries.layout &&
         wanted[0] >= there[0] && !isTooLarge(group, wanted) && !isTooSparse(group, most);
}

int refuseSparse(const DataGroup& group) {
  std::string highest;
  for (std::size_t i = 0; i < dimensions(group); ++i)
    highest += (i == 0 ? "" : ", ") + std::to_string(group.used[i]);
  // An entry takes 8 bytes, so a megabyte holds 131072 of them; 40000000 entries are told as 305
  // MB.
  constexpr std::int64_t entriesPerMegabyte = (std::int64_t{1} << 20) / 8;
  say(asError,
      {"ERROR: {} RECORD(S) OF {} HAVE REFERENCES UP TO {}.",
       "       THE TABLE THAT LEADS TO THEM WOULD TAKE {} MB: IT IS REFUSED."},
      group.entries.count(), group.name, highest,
      tableEntries(group.NRTAB, group.used) / entriesPerMegabyte);
  return errorReturn("PHED73", -referenceTooLarge);
}

// A table that has grown along its first reference alone keeps its place when there is room behind
// it. False: it has to move.
bool extendInPlace(DataGroup& group) {
  const StoredTable old = storedTable(group);
  const std::int64_t header = headerLength(group.NRTAB, group.allocated);
  const std::int64_t before = entriesOnFile(group),
                     entries = tableEntries(group.NRTAB, group.allocated);
  // The first integer behind the old table. With 100 entries on the file and 150 wanted, the 50
  // integers from IPTAB + 101 on are asked for.
  const IntegerPosition end = old.IPTAB + (before + 1);
  // takeAreaAt has to stay the last condition: it takes the area, so all that could still forbid
  // the extension must be settled before. The header must keep its length too, as IPTAB cannot
  // move.
  if (!liesAsOnFile(group) || entries <= before ||
      exactLayout(group, old.extents) != exactLayout(group, group.allocated) ||
      old.IPTAB - old.header != headerLength(group.NRTAB, old.extents) ||
      old.IPTAB - old.header != header || !takeAreaAt(group.IFTAB, end, entries - before))
    return false;
  setStoredTable(group, {old.header, old.IPTAB, group.allocated});
  IntegerPosition start = end;
  // The new entries are zeroed before the header tells of them, so that a reader does not take old
  // contents for record positions.
  MDCI02(group.IFTAB, start, entries - before, 0);
  if (!storageFailed()) (void)writeTableHeader(group.IFTAB, group.header, headerOf(group));
  writeChangedPages(group);
  // True means that the table has kept its place, not that the writing went well; the caller looks
  // at the storage flag for that.
  return true;
}

// Writes the table into a new area with its present extents, then gives the old one back. Until all
// is written the file has the old table.
int writeAnew(DataGroup& group) {
  // The whole table is read when entries would have to be rearranged or counted; a table that just
  // grows at its end can leave the unread ones to copyEntries.
  if (!growsBehindItself(group) && !readWholeTable(group)) {
    printLine("     Error reading from pointer table.");
    return errorReturn("PHED73", -pointerTableNotRead);
  }
  // Tested with what is used, not with what is allocated: an allocation that is too generous is
  // cut down by extentsToWrite, so only the references really stored can lead to a refusal.
  if (isTooSparse(group, group.used)) return refuseSparse(group);
  group.allocated = extentsToWrite(group);
  if (extendInPlace(group)) return storageFailed() ? reportWriteFailure() : 0;
  const std::int64_t length = tableAreaLength(group.NRTAB, group.allocated);
  std::int64_t file = group.IFTAB;
  const IntegerPosition header = IAMI03(file, length);
  if (storageFailed() || !header) return reportAllocationFailure(group, length);
  endChangeLog(group.IFTAB, header);
  clearStorageError();  // what is positive is a warning

  // Taken before setStoredTable overwrites it: the old place is needed for the copy, for the way
  // back after a failure and for the release.
  const StoredTable old = storedTable(group);
  // arrange needs all entries in memory unless the layout stays the same. One of the two holds
  // here: either the whole table was read, or growsBehindItself has found the layouts equal.
  group.entries.arrange(exactLayout(group, group.allocated));
  setStoredTable(group,
                 {header, header + headerLength(group.NRTAB, group.allocated), group.allocated});
  if (!writeWholeTable(group, old)) {
    setStoredTable(group, old);
    // Some pages may already count as saved, but they went into the area that is now abandoned.
    // Marked again, they are written by the next attempt.
    group.entries.changeAll();
    return reportWriteFailure();
  }
  if (RESULTFILES.printSwitch > 0 && group.references() > 1) {
    const bool isExpanded = headerLength(group.NRTAB, group.allocated) > headerLength(1, {});
    ReportLine(5)
        .text("Pointer table for ")
        .text(nameField(group))
        .text(isExpanded ? " in expanded format on file." : " in compatible form on file.")
        .print();
  }
  // The new table is in use by now. If the old area cannot be given back, the group keeps its new
  // place and the caller gets the error all the same.
  if (releaseStoredTable(group.IFTAB, group.NRTAB, old)) return 0;
  ReportLine().text(" *** ERROR PTAB73, ERROR FLAG=").integer(-pointerTableNotReleased, 6).print();
  printLine("     Error releasing pointer table.");
  return -pointerTableNotReleased;
}

// Called by the storage layer before a file is flushed or closed. Its error flag tells of a
// failure.
void saveHeldTables(std::int64_t file) {
  constexpr std::int64_t notSaved = -1;
  if (file == 0 || RECORDCHUNKS.file == file) giveBackChunks();
  // A refused write has its flag cleared by the report functions, and the storage layer looks at
  // nothing but the flag; so a negative status without one is turned into a flag here.
  if (saveTables(file) < 0 && !storageFailed()) DHSPAR.IERR = notSaved;
}

// --- new tables and new extents -------------------------------------------------------------

void printExtents(ReportLine line, std::span<const std::int64_t> wanted) {
  for (const std::int64_t extent : wanted) line.integer(extent, 11);
  line.print();
}

int reportTooLarge(const DataGroup& group, const References& wanted) {
  ReportLine().text(" *** ERROR PTAB73, ERROR FLAG=").integer(-referenceTooLarge, 6).print();
  ReportLine line(5);
  line.text("Maximum reference value exceeded. IDGR: ")
      .text(nameField(group))
      .text(" NTAB:")
      .integer(group.NRTAB, 4)
      .text(" ITAB:");
  printExtents(line, std::span(wanted).first(dimensions(group)));
  return -referenceTooLarge;
}

int refuseCreation(std::string_view name, int tableCode, const References& wanted) {
  ReportLine line;
  line.text(" *** ERROR PTAB73, FLAG=")
      .integer(-pointerTableNotCreated, 6)
      .text(" Failure to create pointer table. IDGR: ")
      .text(padded(name, 8))
      .integer(tableCode, 6);
  printExtents(line, wanted);
  return -pointerTableNotCreated;
}

// An extent of 0 or less is not known: then the table is as large as what is stored.
bool hasKnownExtents(const DataGroup& group, const References& wanted) {
  return std::ranges::all_of(std::span(wanted).first(dimensions(group)),
                             [](std::int64_t extent) { return extent > 0; });
}

void traceCreation(const DataGroup& group, const References& wanted) {
  // The distance to the first group is its index from 0, and 1 is added because group indexes
  // count from 1. The group must therefore lie in DATAGROUPS, which a probe like that of
  // createTable does not.
  const int IND = tablePosition(static_cast<int>(&group - DATAGROUPS.groups.data()) + 1);
  ReportLine(5)
      .text("Pointer table to be created. IDGR: ")
      .text(nameField(group))
      .text(" IND:")
      .integer(IND, 5)
      .print();
  printExtents(ReportLine(5)
                   .text("NTAB:")
                   .integer(group.NRTAB, 4)
                   .text(" NREF:")
                   .integer(group.references(), 2)
                   .text(" IREC:")
                   .integer(group.type(), 2)
                   .text(" ITAB:"),
               std::span(wanted).first(dimensions(group)));
  // A temporary table has no final size yet; completePointerTable prints its own line once it has.
  if (group.temporary) return;
  ReportLine(5)
      .text("Pointer table created. IDGR: ")
      .text(nameField(group))
      .text(" IND:")
      .integer(IND, 5)
      .print();
  printExtents(ReportLine(5).text("NREF:").integer(group.references(), 2).text("ITAB:"), wanted);
}

int createTable(std::string_view name, int code, const References& wanted) {
  // The probe stands in for the group while size and write protection are tested, so that a
  // refusal leaves no half-made group in the catalogue.
  DataGroup probe;
  probe.name = trimmed(name.substr(0, 8));
  probe.NRTAB = code;
  probe.IFTAB = outputFile().unit;
  const bool isKnown = hasKnownExtents(probe, wanted);
  if (isKnown && isTooLarge(probe, wanted)) return reportTooLarge(probe, wanted);
  if (isWriteProtected(probe)) return errorReturn("PHED73", refuseWriting());

  // The limit holds for each file; addGroup has another one for all files together and answers
  // null when that is reached.
  const bool isFull =
      std::ranges::count(DATAGROUPS.groups, probe.IFTAB, &DataGroup::IFTAB) >= maximumDataGroups;
  DataGroup* group = isFull ? nullptr : addGroup(probe.name);
  if (group == nullptr) {
    ReportLine()
        .text(" *** ERROR PTAB73, ERROR FLAG=")
        .integer(-tooManyPointerTables, 6)
        .text(" NGROUP:")
        .integer(maximumDataGroups + 1, 5)
        .print();
    ReportLine(5).text("Too many pointer tables. IDGR: ").text(padded(name, 8)).print();
    return -tooManyPointerTables;
  }
  group->NRTAB = code;
  group->IFTAB = probe.IFTAB;
  group->readingOrder = RESULTFILES.readingOrder;
  // Nothing is written to the file here. Without a header position the first saveTable takes the
  // group for new, and a temporary one gets its extents from what is stored by then.
  group->temporary = !isKnown;
  if (isKnown) std::copy_n(wanted.begin(), dimensions(*group), group->allocated.begin());
  group->entries.layout = exactLayout(*group, group->allocated);
  if (RESULTFILES.printSwitch > 1) traceCreation(*group, wanted);
  return 0;
}

int changeExtents(DataGroup& group, const References& wanted) {
  // A temporary table is completed first, so that `allocated` has real extents for the comparisons
  // below.
  if (const int status = completePointerTable(group); status < 0) return status;
  const int printSwitch = RESULTFILES.printSwitch;
  if (printSwitch > 0)
    ReportLine(1).text("Pointer table already exists. IDGR: ").text(nameField(group)).print();

  const std::size_t count = dimensions(group);
  for (std::size_t i = 0; i < count; ++i) {
    // The limit is what is used, not what is allocated. With 50 used and 100 allocated, 40 is
    // ignored with a warning but 60 is accepted, and the table shrinks to it when saved. Extents
    // of 0 or less are not known and pass.
    if (wanted[i] <= 0 || wanted[i] >= group.used[i]) continue;
    if (printSwitch >= 0) {
      ReportLine(5).text("WARNING PTAB73, IDGR: ").text(nameField(group)).print();
      printLine("     Attempt to reduce pointer table size is ignored.");
    }
    return tableReductionIgnored;
  }
  if (std::equal(wanted.begin(), wanted.begin() + static_cast<std::ptrdiff_t>(count),
                 group.allocated.begin())) {
    if (printSwitch > 0) {
      ReportLine(5)
          .text("Pointer table already has requested size. IDGR: ")
          .text(nameField(group))
          .print();
    }
    return pointerTableExists;
  }
  const bool isKnown = hasKnownExtents(group, wanted);
  if (isKnown && isTooLarge(group, wanted)) return reportTooLarge(group, wanted);
  if (isWriteProtected(group)) return errorReturn("PHED73", refuseWriting());
  if (isKnown) {
    // Room is made before the extents change, so a failure leaves the group with those it had.
    if (!makeRoom(group, wanted)) return errorReturn("PHED73", -pointerTableNotRead);
    std::copy_n(wanted.begin(), count, group.allocated.begin());
  }
  // With an unknown extent the table becomes temporary again: the next save sizes it by what is
  // used.
  group.temporary = !isKnown;
  group.headerChanged = true;
  return pointerTableExists;
}

}  // namespace

// --- the routines ---------------------------------------------------------------------------

int PTAB73(std::string_view DGNAME, std::span<const int> ITAB, int NTAB) {
  ResultFileSlot& file = outputFile();
  References wanted{};
  // Extents beyond the third are dropped and those not given stay 0, which means not known.
  std::copy_n(ITAB.begin(), std::min(ITAB.size(), wanted.size()), wanted.begin());
  if (file.isSequential()) return writeGroupHeader(file, DGNAME, wanted, NTAB);
  if (!file.isDataBase()) return 0;

  const KnownGroup known = IDGW73(DGNAME);
  if (known.group != nullptr) return changeExtents(*known.group, wanted);
  int NREF = known.references, IREC = known.recordType;
  // Only a name that is not known yet takes its references and type from NTAB; otherwise the
  // answer of IDGW73 goes before the code given.
  if (known.status == unknownDataGroup) {
    NREF = referenceCount(NTAB);
    IREC = recordType(NTAB);
  }
  const bool isCode = NTAB / 100 <= doublePrecision && NREF >= 0 && NREF <= mostReferences &&
                      IREC >= 0 && IREC <= chainedType;
  if (isBlank(DGNAME) || !isCode) return refuseCreation(DGNAME, NTAB, wanted);
  // Texts are copied bit for bit, which only single precision can hold.
  const int precision = IREC == textType ? 1 : precisionClass(NTAB);
  // The digits of the code are precision, record type and number of references: precision 2, type
  // 1 and 3 references make 213.
  return createTable(DGNAME, 100 * precision + 10 * IREC + NREF, wanted);
}

int PHED73(std::string_view DGNAME, int IND, int NREF) {
  if (!outputFile().isDataBase()) {
    printLine("     Impossible file type.");
    return errorReturn("PHED73", -impossibleFileType);
  }
  DataGroup& group = dataGroup(IND);
  if (isBlank(DGNAME) || group.name != trimmed(DGNAME.substr(0, 8))) return reportCorrupted(group);
  // A temporary table is not saved here, as it may still grow; PTCL73 or a flush completes it.
  if (group.temporary) return NREF <= 1 ? 0 : reportCorrupted(group);
  return saveTable(group);
}

int PTCL73(std::string_view DGNAME) {
  if (!outputFile().isDataBase() && !inputFile().isDataBase()) return 0;
  DataGroup* group = IDGW73(DGNAME).group;
  // A group of the input file alone is completed there.
  if (group == nullptr) group = IDGR73(DGNAME).group;
  return group == nullptr || !group->temporary ? 0 : saveTable(*group);
}

int completePointerTable(DataGroup& group) {
  if (!group.temporary) return 0;
  group.allocated = group.used;
  group.temporary = false;
  group.headerChanged = true;
  if (RESULTFILES.printSwitch > 1) {
    ReportLine(5)
        .text("Pointer table completed. IDGR: ")
        .text(nameField(group))
        .integer(group.NWTAB(), 10)
        .print();
  }
  return 0;
}

int extendTable(DataGroup& group, const References& references, bool& extended) {
  extended = false;
  const std::size_t count = dimensions(group);
  // With one reference the entry number is the reference itself, so growth moves no entry and
  // makeRoom is not needed.
  if (count == 1) {  // most groups
    const std::int64_t reference = references[0];
    if (reference < 1) return -referenceNotPositive;
    // Comes before the test for write protection: a reference within the used range changes
    // nothing, so it passes on a protected file too.
    if (reference <= group.used[0]) return 0;
    if (isWriteProtected(group)) return -writingNotAllowed;
    // With 10 used and 20 allocated, reference 12 just raises `used`; reference 25 raises both and
    // is told as an extension. A temporary table has no size to exceed.
    extended = !group.temporary && reference > group.allocated[0];
    if (extended) group.allocated[0] = reference;
    group.used[0] = reference;
    group.headerChanged = true;
    return 0;
  }
  References wanted = group.used;
  for (std::size_t i = 0; i < count; ++i) {
    // All references are tested before the group is touched, so a bad third one does not leave the
    // first two half taken over.
    if (references[i] < 1) return -referenceNotPositive;
    wanted[i] = std::max(wanted[i], references[i]);
  }
  if (wanted == group.used) return 0;
  if (isWriteProtected(group)) return -writingNotAllowed;

  References reached = tableExtents(group);
  for (std::size_t i = 0; i < count; ++i) reached[i] = std::max(reached[i], wanted[i]);
  const bool isLarger = reached != tableExtents(group);
  if (isLarger && isTooLarge(group, reached)) {
    return reportTooLarge(group, reached);
  }
  // The last step that can fail. `used` and `allocated` are set after it, so they do not promise
  // room that the entries in memory lack.
  if (isLarger && !makeRoom(group, reached)) return errorReturn("PHED73", -pointerTableNotRead);
  extended = isLarger && !group.temporary;
  group.used = wanted;
  if (!group.temporary) group.allocated = reached;
  group.headerChanged = true;
  return 0;
}

int saveTable(DataGroup& group) {
  if (group.name.empty()) return 0;
  int status = completePointerTable(group);
  if (status < 0) return status;
  // Any difference in extents counts, a smaller table as well as a larger one; writeAnew handles
  // both.
  const bool isNew = !group.header || group.extentsOnFile != group.allocated;
  if (!isNew && !group.headerChanged) return 0;
  status = isNew ? writeAnew(group) : updateInPlace(group);
  if (status < 0) return status;
  // Reached on success alone: after a failure the mark stays and the next save tries again.
  group.headerChanged = false;
  forgetLargeTable(group);
  return status;
}

bool releaseTable(DataGroup& group) {
  const bool isReleased = releaseStoredTable(group.IFTAB, group.NRTAB, storedTable(group));
  // The place is forgotten even when the release failed. Without a header the next saveTable
  // writes the table anew.
  setStoredTable(group, {});
  return isReleased;
}

bool isWriteProtected(const DataGroup& group) {
  const MdFileEntry* file = mdFile(group.IFTAB);
  // A negative length limit marks a file that may not be written; a file without an entry does not
  // count as protected.
  return file != nullptr && file->lengthLimit < 0;
}

int saveTables(std::int64_t file) {
  int worst = 0;
  // A failure that stood before the call is kept, otherwise the first one met here; it is put back
  // at the end, since the flag is cleared for each group. The status returned is the lowest of all
  // groups, so it may belong to another group than the flag.
  std::int64_t failure = DHSPAR.IERR;
  for (DataGroup& group : DATAGROUPS.groups) {
    if (file != 0 && group.IFTAB != file) continue;
    clearStorageError();  // what fails for one group is tried for the next
    worst = std::min(worst, saveTable(group));
    if (failure >= 0 && storageFailed()) failure = DHSPAR.IERR;
  }
  DHSPAR.IERR = failure;
  return worst;
}

void useStoredTable(DataGroup& group, IntegerPosition header, const TableHeader& stored) {
  group.NRTAB = stored.code;
  group.used = stored.used;
  group.allocated = stored.allocated;
  group.temporary = group.headerChanged = false;
  setStoredTable(group, {header, stored.IPTAB, stored.allocated});
  // clear also resets layout and `complete`, so both are set after it. With `complete` false, an
  // entry that is not in memory has to be looked up on the file instead of being taken for 0.
  group.entries.clear();
  group.entries.layout = exactLayout(group, group.allocated);
  group.entries.complete = false;
  group.chainEnds.clear();
}

DataGroup* addGroup(std::string_view name, int behind) {
  HELDDATA.save = saveHeldTables;
  std::vector<DataGroup>& groups = DATAGROUPS.groups;
  constexpr std::ptrdiff_t mostOfAll =
      maximumDataGroups * std::tuple_size_v<decltype(ResultFileTable::slots)>;
  groups.reserve(mostOfAll);  // groups never move
  const auto isFree = [](const DataGroup& group) { return group.name.empty(); };
  // The search begins at index `behind`, so a free place further forward is passed over; it is
  // used when the vector has reached its full size and nothing is free behind.
  const auto first = groups.begin() + std::min<std::ptrdiff_t>(behind, std::ssize(groups));
  auto place = std::find_if(first, groups.end(), isFree);
  if (place == groups.end() && std::ssize(groups) >= mostOfAll) {
    place = std::ranges::find_if(groups, isFree);
    if (place == groups.end()) return nullptr;
  }
  // Stays within the reserved room, so pointers to the other groups remain valid.
  if (place == groups.end()) place = groups.emplace(place);
  *place = {};
  beginWithoutLog(*place);
  place->name = trimmed(name.substr(0, 8));
  DATAGROUPS.lastRead = DATAGROUPS.lastWritten = 0;
  return &*place;
}

void forgetGroup(int index) {
  if (DataGroup& group = dataGroup(index); !group.name.empty()) {
    keepChangeLog(group);
    group = {};
  }
  // Free places in the middle stay, as the indexes of later groups must not shift. Of three
  // groups, forgetting the second leaves a gap; forgetting the third then removes both.
  while (!DATAGROUPS.groups.empty() && DATAGROUPS.groups.back().name.empty())
    DATAGROUPS.groups.pop_back();
  DATAGROUPS.lastRead = DATAGROUPS.lastWritten = 0;
}

}  // namespace quandel
