/*
 * Keeps the data groups of a results data base together by superelement. Saving writes the header
 * of each group concerned, then a store that lists where those headers stand, and at last turns a
 * key of the file to that store. Selecting goes the other way: from the key to the store, and from
 * its list back to entries in the shared table DATAGROUPS. Each restored or saved group remembers
 * its word in the store, so that the list can follow when a header moves. The slots of the input
 * and output file hold what is selected, and releasing or deleting takes groups out of the table
 * again.
 */
#include "database/results/superelement_selection.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "database/results/delete_records.h"
#include "database/results/head_packets.h"
#include "database/results/pointer_tables.h"
#include "database/results/record_changes.h"
#include "database/results/result_status.h"
#include "database/results/superelement_stores.h"
#include "database/results/table_header.h"
#include "database/storage/error_reports.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"

namespace quandel {

// Index into the modes of SMOD73. It is stored unchecked by "PUT" and tested for its range at
// "GET"; at 0 every question is answered with false.
std::int64_t SelectionMode = 0;

namespace {

// Without a selection the reference becomes -1, because 0 can be a reference. The store is taken
// as given, so callers that clear a selection pass an empty one.
void setSelection(ResultFileSlot& file, bool isSelected, int reference, IntegerPosition store) {
  file.hasSelection = isSelected;
  file.selectedSuperelement = isSelected ? reference : -1;
  file.selectionHeader = store;
}

// --- reports ----------------------------------------------------------------------------------

int reportDamagedStore(std::string_view routine, std::int64_t file, IntegerPosition at,
                       std::string_view text) {
  printLine(" *** Pointer table header is empty or destroyed.");
  ReportLine(5)
      .text("File:")
      .integer(file, 4)
      .text(" Pointer:")
      .integer(at.value, 12)
      .text(" Text:")
      .text(padded(text, 8))
      .print();
  // Without a routine name the status stays positive: restoreGroups notes it and goes on. With a
  // name it is negated and handed to errorReturn, which ends the selection.
  return routine.empty() ? pointerTableCorrupted : errorReturn(routine, -pointerTableCorrupted);
}

void printHeaderIntegers(std::int64_t file, IntegerPosition at) {
  std::array<std::int64_t, 6> integers{};
  MARI02(file, at, std::ssize(integers), integers);
  // This read serves the printout alone. An error left standing would make a later storageFailed()
  // blame another step.
  clearStorageError();
  ReportLine line(5);
  line.text("Header:");
  for (const std::int64_t integer : integers) line.integer(integer, 10);
  line.print();
}

int reportNotRead(std::int64_t file, IntegerPosition at) {
  ReportLine(5)
      .text("Error reading pointer table. File:")
      .integer(file, 4)
      .text(" Pointer:")
      .integer(at.value, 12)
      .print();
  return errorReturn("CSEL73", -pointerTableNotRead);
}

// --- saving ---------------------------------------------------------------------------------

int reportNotWritten(const DataGroup& group) {
  printLine("     Error writing to pointer table.");
  ReportLine(5)
      .text("IDGR: ")
      .text(padded(group.name, 8))
      .text(" FILE:")
      .integer(group.IFTAB, 4)
      .text(" POINTER:")
      .integer(group.IPTAB.value, 12)
      .text(" SIZE:")
      .integer(group.NWTAB(), 12)
      .print();
  return errorReturn("PSEL73", -pointerTableNotWritten);
}

int reportKeyTableNotUpdated() {
  printLine("     Impossible to update file key table.");
  return errorReturn("PSEL73", -fileKeyTableNotUpdated);
}

int reportKeyNotWritten(std::int64_t file) {
  printLine("     Error writing to addressable results file.");
  ReportLine(5).text("CTEXT: ").text(padded("RESULTS", 8)).text(" FILE:").integer(file, 4).print();
  return errorReturn("PSEL73", -recordNotWritten);
}

// Saves the groups that belong to the superelement, or to none yet. `headers`: where theirs stand,
// by position in the table of groups; 0 for all others.
int saveGroups(std::int64_t file, int reference, std::vector<std::int64_t>& headers) {
  // One entry for each position of the table, so that position k means the same group here, in the
  // store and in registerGroups.
  headers.assign(DATAGROUPS.groups.size(), 0);
  for (std::size_t k = 0; k < DATAGROUPS.groups.size(); ++k) {
    DataGroup& group = DATAGROUPS.groups[k];
    // Groups of another superelement are passed over and keep their 0. A group without owner is
    // claimed by the first superelement saved after it came up.
    if (group.name.empty() || group.IFTAB != file || (group.hasOwner && group.owner != reference))
      continue;
    group.hasOwner = true;
    group.owner = reference;
    if (saveTable(group) < 0) return reportNotWritten(group);
    // Taken after saveTable, so that the store lists the position that holds once the table is
    // saved.
    headers[k] = group.header.value;
    if (RESULTFILES.printSwitch > 2) {
      ReportLine(5)
          .text("PSEL73, Data group header saved, IDGR: ")
          .text(padded(group.name, 8))
          .text(" NREF:")
          .integer(group.references(), 4)
          .text(" IND:")
          .integer(tablePosition(static_cast<int>(k) + 1), 4)
          .text(" NWALL:")
          .integer(group.NWALL(), 10)
          .print();
    }
  }
  return 0;
}

// From now on the store follows when a header moves.
void registerGroups(IntegerPosition store, std::span<const std::int64_t> headers) {
  // The list begins one word behind IPTAB, so entry k stands at IPTAB + k + 1. restoreGroups and
  // isInStore count the same way.
  const IntegerPosition table = storeHeader(store, std::ssize(headers)).IPTAB;
  for (std::size_t k = 0; k < headers.size(); ++k) {
    if (headers[k] != 0)
      DATAGROUPS.groups[k].registerWord = table + static_cast<std::int64_t>(k + 1);
  }
}

// Whether the present store of a superelement has these groups, and no others: it has followed all
// their moves.
bool isInStore(std::int64_t file, IntegerPosition store, std::span<const std::int64_t> headers) {
  // Each group must find its own header at the word it is registered for, and the store must have
  // no further entries. With 500, 0, 620 stored, groups registered at words 1 and 3 match: 2
  // groups against 3 entries less 1 zero. A missing or unreadable store counts as different, which
  // leads to a new one being written.
  TableHeader header;
  if (!store || readTableHeader(file, store, header) != HeaderState::Good) return false;
  std::vector<std::int64_t> stored(static_cast<std::size_t>(header.used[0]));
  IntegerPosition table = header.IPTAB + 1;
  MARI02(file, table, std::ssize(stored), stored);
  if (storageFailed()) return false;
  std::ptrdiff_t groups = 0;
  for (std::size_t k = 0; k < headers.size(); ++k) {
    if (headers[k] == 0) continue;
    const std::int64_t place = DATAGROUPS.groups[k].registerWord - header.IPTAB;
    // The range is tested first, because a group registered in another store, or in none, can give
    // a place outside this list.
    if (place < 1 || place > std::ssize(stored) || stored[place - 1] != headers[k]) return false;
    ++groups;
  }
  return groups == std::ssize(stored) - std::ranges::count(stored, 0);
}

// --- selecting ------------------------------------------------------------------------------

// Takes the groups of a file out of the table of groups, but those to keep. What a store has of
// them is brought up to date first.
template <class Keep>
int dropGroups(std::int64_t file, const Keep& isKept) {
  // Runs from the last position down, so the positions still to visit lie in front of a group just
  // taken out.
  for (int k = DATAGROUPS.groups.size(); k >= 1; --k) {
    DataGroup& group = dataGroup(tablePosition(k));
    if (group.name.empty() || group.IFTAB != file) continue;
    // Applies to kept groups as well. If saving fails the group stays in the table, while those
    // already visited may be gone.
    if (group.registerWord) {
      if (const int status = saveTable(group); status < 0) return status;
    }
    if (!isKept(group)) forgetGroup(tablePosition(k));
  }
  return 0;
}

// The group of this name on the file, or a new one behind position `last`. One that was kept in
// front of it moves: groups are written in the order of the store.
DataGroup* placeForGroup(std::string_view name, std::int64_t file, int last) {
  const auto found = std::ranges::find_if(DATAGROUPS.groups, [&](const DataGroup& group) {
    return group.name == name && group.IFTAB == file;
  });
  const int position = static_cast<int>(found - DATAGROUPS.groups.begin()) + 1;
  // Behind `last` the entry can be used where it is. With `last` at 3, a group found at 5 is
  // reused, but one found at 2 is taken out and added anew behind 3.
  if (found != DATAGROUPS.groups.end() && position > last) return &*found;
  if (found != DATAGROUPS.groups.end()) forgetGroup(tablePosition(position));
  return addGroup(name, last);
}

int reportTooMany() {
  printLine("     Maximum number of Pointer tables exceeded.");
  return errorReturn("CSEL73", -tooManyPointerTables);
}

int restoreGroups(std::int64_t file, int reference, const TableHeader& store) {
  // `used[0]` counts the words of the list, zeros included.
  std::vector<std::int64_t> headers(store.used[0]);
  IntegerPosition table = store.IPTAB + 1;
  MARI02(file, table, std::ssize(headers), headers);
  if (storageFailed()) return reportNotRead(file, store.IPTAB);

  int status = 0, last = 0;
  for (std::size_t j = 0; j < headers.size(); ++j) {
    // Zeros belong to positions whose group was not part of the superelement when the store was
    // written.
    if (headers[j] <= 0) continue;
    const IntegerPosition at(headers[j]);
    TableHeader header;
    const HeaderState state = readTableHeader(file, at, header);
    if (state == HeaderState::NotRead) return reportNotRead(file, at);
    // A damaged header without even a name ends the restoring; one that still has its name is
    // reported and skipped.
    if (state == HeaderState::Damaged && header.name.empty())
      return reportDamagedStore("CSEL73", file, at, "");
    if (state != HeaderState::Good) {  // the others can be restored
      // No later group resets this, so the caller gets a positive status although the other groups
      // were restored.
      status = reportDamagedStore("", file, at, header.name);
      if (state == HeaderState::Empty) printHeaderIntegers(file, at);
      continue;
    }
    DataGroup* group = placeForGroup(header.name, file, last);
    if (group == nullptr) return reportTooMany();
    // The next group has to come behind this one. The entry is then cleared, so nothing of a kept
    // group of the same name is mixed with what the store leads to.
    last = static_cast<int>(group - DATAGROUPS.groups.data()) + 1;
    *group = {};
    group->name = header.name;
    group->IFTAB = file;
    group->readingOrder = RESULTFILES.readingOrder;
    group->hasOwner = true;
    group->owner = reference;
    // Counts words of the list, not restored groups: in 500, 0, 620 the second group restored has
    // j = 2 and is registered at word 3.
    group->registerWord = store.IPTAB + static_cast<std::int64_t>(j + 1);
    useStoredTable(*group, at, header);
    findChangeLog(*group);
    if (RESULTFILES.printSwitch > 2) {
      ReportLine(5)
          .text("CSEL73, Data group restored, IDGR: ")
          .text(padded(group->name, 8))
          .integer(tablePosition(last), 8)
          .integer(group->NRTAB, 8)
          .integer(group->NWTAB(), 8)
          .print();
    }
  }
  // Both may point to entries that have since been removed, moved or filled anew.
  DATAGROUPS.lastRead = DATAGROUPS.lastWritten = 0;
  return status;
}

int reportNoSuperelement(int reference, HeadState state, std::int64_t file,
                         const HeadPacket& last) {
  // The failure is reported here and must not be met again by the next storage call.
  clearStorageError();
  if (state == HeadState::NotRead) {
    ReportLine(5)
        .text("Error reading addressable result file. File:")
        .integer(file, 4)
        .text(" Pointer:")
        .integer(last.start.value, 12)
        .print();
    return errorReturn("CSEL73", -recordNotRead);
  }
  const bool isDamaged = state == HeadState::Damaged;
  if (RESULTFILES.printSwitch > 0) {
    ReportLine(5)
        .text(isDamaged ? "Superelement result data not found. IREF:"
                        : "Specified Reference not found. IREF:")
        .integer(reference, 8)
        .print();
    if (isDamaged) ReportLine(5).text("CSEL73, Text: ").text(padded(last.keyword, 8)).print();
  }
  // A reference that is simply absent gives a plain status without errorReturn; damaged data is an
  // error.
  return isDamaged ? errorReturn("CSEL73", -resultDataNotFound) : referenceNotFound;
}

}  // namespace

int PSEL73(int IREF, bool NEWMODEL) {
  if (!outputFile().isDataBase()) return 0;
  const std::int64_t IFILE = outputFile().unit;
  // Only a warning, and saving goes on. CSEL73 treats 0 as no particular reference, so data saved
  // under 0 cannot be asked for by its number.
  if (IREF == 0) {
    ReportLine()
        .text("  ** Superelement reference")
        .integer(IREF, 4)
        .text(" should not be used.")
        .print();
    printLine("     it may not be uniquely restored.");
  }
  SuperelementKey key;
  // Good does not mean found: for a new reference `key.block` is empty, and that is tested from
  // here on.
  switch (findKey(IFILE, IREF, false, key)) {
    case HeadState::Good:
      break;
    case HeadState::NotRead:
      printLine("     Error reading pointer table.");
      return errorReturn("PSEL73", -pointerTableNotRead);
    case HeadState::Damaged:
      return reportKeyTableNotUpdated();
  }

  std::vector<std::int64_t> headers;
  // Comes before the comparison, since saving settles the header positions that are compared.
  if (const int status = saveGroups(IFILE, IREF, headers); status < 0) return status;
  // If nothing has changed in the list, the present store remains and no key is touched. A new
  // model takes the long way even then.
  if (key.block && !NEWMODEL && isInStore(IFILE, key.store, headers)) {
    setSelection(outputFile(), true, IREF, key.store);
    flushNewFile(IFILE);
    return storageFailed() ? reportKeyNotWritten(IFILE) : superelementExists;
  }
  const IntegerPosition store = writeStore(IFILE, IREF, headers);
  if (!store) {
    // Made up for the report alone, which prints the name, file and size of a group.
    DataGroup notWritten;
    notWritten.name = storeName;
    notWritten.IFTAB = IFILE;
    notWritten.used[0] = std::ssize(headers);
    return reportNotWritten(notWritten);
  }

  // In a new file the key turns to the store only when that is on the disk with all it leads to.
  flushNewFile(IFILE);
  if (storageFailed()) return reportKeyNotWritten(IFILE);

  const bool isReplaced = bool(key.block);
  std::vector<std::int64_t> former;
  // The former list is needed twice: to find keys of the former model, and to see which headers
  // are no longer used.
  if (isReplaced) (void)readStore(IFILE, key.store, former);
  std::vector<SuperelementKey> absent = keysOfFormerModel(IFILE, IREF, headers, former);
  // When the own former store yields no such keys, the stores of the other keys are tried in turn,
  // and the first that yields some decides.
  if (NEWMODEL && absent.empty()) {
    for (const SuperelementKey& other : readKeys(IFILE).keys) {
      std::vector<std::int64_t> stored;
      (void)readStore(IFILE, other.store, stored);
      if (absent.empty()) absent = keysOfFormerModel(IFILE, IREF, headers, stored);
    }
  }
  // Free from now on: they repeat the one below.
  for (const SuperelementKey& other : absent) turnKey(IFILE, other.block, IREF, store);
  if (isReplaced) {
    turnKey(IFILE, key.block, IREF, store, true);
    // Set if a former header is missing from the new list: former 500, 620 against new 500, 700
    // leaves 620 behind. A mark set earlier stays.
    outputFile().hasReplacedData |= std::ranges::any_of(former, [&](std::int64_t header) {
      return std::ranges::find(headers, header) == headers.end();
    });
  } else if (!absent.empty()) {
    // The keys turned above already lead to the new store, so no further key is taken. Otherwise a
    // free key is used before the table is extended.
    outputFile().hasReplacedData = true;
  } else if (const HalfWordPosition free = readKeys(IFILE).free) {
    turnKey(IFILE, free, IREF, store);
  } else if (!addKey(IFILE, IREF, store)) {
    if (!storageFailed()) return reportKeyTableNotUpdated();
    printLine("     Error in allocation of result file record.");
    return errorReturn("PSEL73", -recordNotAllocated);
  }
  if (storageFailed()) return reportKeyNotWritten(IFILE);
  // Follows the turning of the key, so after a failure further up the groups are still registered
  // where they were.
  registerGroups(store, headers);
  setSelection(outputFile(), true, IREF, store);
  flushNewFile(IFILE);
  if (storageFailed()) return reportKeyNotWritten(IFILE);
  if (!isReplaced) return 0;

  // Must come last: until the key has been turned and flushed, the former store is still what the
  // file leads to.
  releaseStore(IFILE, key.store);
  if (storageFailed()) {
    printLine("     Error reading pointer table.");
    return errorReturn("PSEL73", -pointerTableNotRead);
  }
  clearStorageError();
  if (RESULTFILES.printSwitch > 1) {
    ReportLine(5)
        .text("Superelement reference already exists, IDGR: ")
        .text(padded("RESULTS", 8))
        .text(" IREF:")
        .integer(IREF, 8)
        .print();
  }
  // Returned after a successful replacement too; 0 means that the reference was new.
  return superelementExists;
}

int CSEL73(int& IREF) {
  ResultFileSlot& file = inputFile();
  if (!file.isDataBase()) return storageFailed() ? -recordNotRead : 0;
  const std::int64_t IFILE = file.unit;
  // Cleared before anything can fail, so a selection that fails does not leave the former one in
  // the slot.
  setSelection(file, false, 0, {});
  // Hierarchy groups and HSUPSTAT outlast the change if they have a table. Those also listed in
  // the store are overwritten by restoreGroups.
  const int dropped = dropGroups(IFILE, [](const DataGroup& group) {
    return group.NWTAB() != 0 && (belongsToHierarchy(group.name) || group.name == "HSUPSTAT");
  });
  if (dropped < 0) return errorReturn("CSEL73", dropped);

  SuperelementKey key;
  const HeadState state = findKey(IFILE, IREF, IREF == 0, key);
  if (state != HeadState::Good || !key.block)
    return reportNoSuperelement(IREF, state, IFILE, key.last);
  // Tells a caller who passed 0 which superelement was taken.
  IREF = key.reference;

  TableHeader store;
  const HeaderState stored = readTableHeader(IFILE, key.store, store);
  if (stored == HeaderState::NotRead) return reportNotRead(IFILE, key.store);
  // A readable header is not enough: the key must lead to a store, not to the table of some other
  // group.
  if (stored != HeaderState::Good || store.name != storeName) {
    return reportDamagedStore("CSEL73", IFILE, key.store, store.name);
  }
  const int status = restoreGroups(IFILE, IREF, store);
  // A positive status counts as selected, with the damaged groups left out.
  if (status >= 0) setSelection(file, true, IREF, key.store);
  return status;
}

// Type 0 accepts any type, and so does a store whose type comes out as 0. Asked for 2, a stored 0
// or 2 passes and a stored 3 does not.
bool hasSuperelement(int reference, int type) {
  SuperelementKey key;
  if (!inputFile().isDataBase() ||
      findKey(inputFile().unit, reference, false, key) != HeadState::Good || !key.block)
    return false;
  const int stored = type == 0 ? 0 : identifiedType(inputFile().unit, key.store);
  return stored == 0 || stored == type;
}

int RSEL73() {
  if (outputFile().isDataBase()) {
    std::int64_t unused = 0;
    // Modes 1, 2, 4 and 5 include SPLIT. Hierarchy groups are then released with the rest;
    // otherwise they stay in the table.
    const bool isSplit = SMOD73("GET", "SPLIT", unused);
    // Both slots can name the same unit; the second pass then meets just the groups that were
    // kept.
    for (const ResultFileSlot* file : {&inputFile(), &outputFile()}) {
      if (!file->isDataBase()) continue;
      const int status = dropGroups(file->unit, [&](const DataGroup& group) {
        const bool isKept = !isSplit && belongsToHierarchy(group.name);
        if (!isKept && RESULTFILES.printSwitch > 2) {
          // Printed before the group is forgotten. The position comes from its address, so
          // dropGroups has to pass the table entry itself, not a copy.
          ReportLine(5)
              .text("RSEL73, Release of data group, IDGR: ")
              .text(padded(group.name, 8))
              .integer(group.references(), 8)
              .integer(tablePosition(static_cast<int>(&group - DATAGROUPS.groups.data()) + 1), 8)
              .integer(group.NWALL(), 8)
              .print();
        }
        return isKept;
      });
      if (status < 0) return errorReturn("RSEL73", status);
    }
    setSelection(outputFile(), false, 0, {});
  }
  if (inputFile().isDataBase()) setSelection(inputFile(), false, 0, {});
  return 0;
}

int DSEL73() {
  if (!outputFile().isDataBase()) return 0;
  // Only the store is cleared; the mark and the reference of the selection stay as they were.
  outputFile().selectionHeader = {};
  int status = 0;
  for (int k = DATAGROUPS.groups.size(); k >= 1; --k) {
    const DataGroup& group = dataGroup(tablePosition(k));
    if (group.name.empty() || group.IFTAB != outputFile().unit || belongsToHierarchy(group.name))
      continue;
    // Read before the deletion, which takes these counts away.
    const bool hadRecords = group.NWTAB() != 0, hadSeveralReferences = group.references() > 1;
    const GroupDeletion deletion = deleteGroup(tablePosition(k), "DSEL73");
    // Groups deleted before the failure stay deleted.
    if (deletion.status < 0) return deletion.status;
    if (deletion.metEmptyRecord) {
      // Takes precedence in either order: it replaces endOfDataGroup, which in turn is set only
      // while the status is 0.
      status = recordNotEstablished;
    } else if (hadRecords && hadSeveralReferences && status == 0) {
      status = endOfDataGroup;
    }
  }
  return status;
}

// "PUT" stores the mode and returns false. "GET" returns whether the stored mode covers all parts
// of the keyword, and hands the mode back in MODE. Mode 4 is Split and Matrix, 1 + 4 = 5: SPLIT
// asks for 1 and gets true, SPLIT+SUPER asks for 3 and gets false, as 5 & 3 is 1.
bool SMOD73(std::string_view OPTION, std::string_view KEYWORD, std::int64_t& MODE) {
  enum Part : unsigned { Split = 1, Super = 2, Matrix = 4 };
  constexpr std::array<unsigned, 6> partsOfMode = {0,      Split,          Split | Super,
                                                   Matrix, Split | Matrix, Split | Super | Matrix};
  constexpr std::array<std::string_view, 6> keywords = {
      "", "SPLIT", "SPLIT+SUPER", "MATRIX", "SPLIT+MATRIX", "SPLIT+SUPER+MATRIX"};
  OPTION = trimmed(OPTION);
  if (OPTION == "PUT") SelectionMode = MODE;
  if (OPTION != "GET") return false;
  MODE = 0;
  const auto keyword = std::ranges::find(keywords, trimmed(KEYWORD));
  // Keywords must match as a whole. SUPER alone is not in the list, so MODE stays 0 and the answer
  // is false.
  if (keyword == keywords.begin() || keyword == keywords.end()) return false;
  MODE = SelectionMode;
  if (MODE < 1 || MODE >= std::ssize(partsOfMode)) return false;
  const unsigned asked = partsOfMode[keyword - keywords.begin()];
  return (partsOfMode[MODE] & asked) == asked;
}

}  // namespace quandel
