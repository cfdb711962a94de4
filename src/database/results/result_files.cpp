/*
 * Selects, opens, extends and closes result files, and keeps the tables in memory in step with
 * them. SRES73 gives the input and the output side a numbered slot each, which both may share;
 * OPEN73 closes what a number had before, opens the new file and selects it through SRES73. EXTC73
 * reserves the numbers of extension files, and EXTF73 opens the next reserved one and notes it in
 * the head of the file before it. Pointer tables and unused record space go back to a file before
 * it is closed, except where its changes are given up on purpose.
 */
#include "database/results/result_files.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "database/results/head_packets.h"
#include "database/results/pointer_tables.h"
#include "database/results/record_changes.h"
#include "database/results/record_space.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/scratch_slots.h"
#include "database/storage/error_reports.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/text_record.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/program_start.h"
#include "platform/io_status.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

std::string kindField(std::string_view kind) { return padded(kind, 11); }

// Of several statuses an error counts most, then the first condition.
void keepWorst(int& status, int next) {
  // Statuses 0, 3, 5, -2 and -7 in turn leave 0, 3, 3, -2 and -2: the first error stays, too.
  if (status >= 0 && next != 0 && (status == 0 || next < 0)) status = next;
}

// The unit of a data base file as the toolkit has it, 0 for a number that it does not know.
std::int64_t listedUnit(std::int64_t file) {
  const auto& units = CDSLOT.dataBaseUnits;
  return file >= 1 && file <= std::ssize(units) ? units[file - 1] : 0;
}

bool isListed(std::int64_t file) { return file >= 1 && file <= std::ssize(CDSLOT.dataBaseUnits); }

// --- data groups of a file ------------------------------------------------------------------

int completeTables(int file) {
  // Only groups that are still temporary need this; a failure with one does not keep the others
  // from being completed.
  int worst = 0;
  for (std::size_t k = 0; k < DATAGROUPS.groups.size(); ++k) {
    if (DATAGROUPS.groups[k].temporary && DATAGROUPS.groups[k].IFTAB == file) {
      keepWorst(worst, completePointerTable(DATAGROUPS.groups[k]));
    }
  }
  return worst;
}

// Brings a group up to date on its file, before the table of groups forgets it.
int saveGroup(DataGroup& group) {
  if (RESULTFILES.printSwitch > 2) {
    const auto k = static_cast<int>(&group - DATAGROUPS.groups.data()) + 1;
    ReportLine(5)
        .text("CLOS73, Release of data group, IDGR: ")
        .text(padded(group.name, 8))
        .integer(group.references(), 8)
        .integer(tablePosition(k), 8)
        .integer(group.NWALL(), 8)
        .print();
  }
  // A temporary table has to be completed before it is saved. When that fails, nothing is saved
  // and the error is the answer; a mere condition gives way to the status of saveTable.
  const int status = group.temporary ? completePointerTable(group) : 0;
  return status < 0 ? status : saveTable(group);
}

// Saves and forgets the groups of a file (0: of all), and gives the unused space for records back.
// An earlier failure was reported when it happened: it must not keep what was stored out of the
// file.
int releaseGroups(int file) {
  int worst = 0;
  clearStorageError();
  // Tested before it is counted down, so that the unsigned index ends at 0 and does not wrap
  // around.
  for (std::size_t k = DATAGROUPS.groups.size(); k-- > 0;) {
    const DataGroup& group = DATAGROUPS.groups[k];
    if (group.name.empty() || (file != 0 && group.IFTAB != file)) continue;
    keepWorst(worst, saveGroup(DATAGROUPS.groups[k]));
    clearStorageError();  // what failed for one group is tried for the next
    // Emptied in place and not erased, so that the other groups keep their positions. Only empty
    // places at the end are removed below.
    DATAGROUPS.groups[k] = {};
  }
  while (!DATAGROUPS.groups.empty() && DATAGROUPS.groups.back().name.empty())
    DATAGROUPS.groups.pop_back();
  // Both may mean a group that is gone now.
  DATAGROUPS.lastRead = DATAGROUPS.lastWritten = 0;

  // The chunks belong to one file at a time, so they stay when another file is released.
  if (RECORDCHUNKS.file != 0 && (file == 0 || RECORDCHUNKS.file == file)) {
    HalfWordPosition unused;
    keepWorst(worst, CHNK73("CLOS73", 0, 0, 0, unused, 0));
    clearStorageError();
  }
  return worst;
}

// --- slots ----------------------------------------------------------------------------------

enum class Side { Input, Output };

// Answers a reference, so that callers can also set the side. It holds a slot number from 1, or 0
// when the side has no file.
int& current(Side side) { return side == Side::Input ? RESULTFILES.input : RESULTFILES.output; }
Side other(Side side) { return side == Side::Input ? Side::Output : Side::Input; }
// The number must not be 0: slots count from 1, and 0 would reach in front of the first one.
ResultFileSlot& slot(int number) { return RESULTFILES.slots[number - 1]; }

// The tests for 0 and None come first, so a side without a file can be asked as well.
bool holds(int number, ResultFileKind kind, int unit) {
  return number != 0 && kind != ResultFileKind::None && slot(number).kind == kind &&
         slot(number).unit == unit;
}

int findSlot(ResultFileKind kind, int unit) {
  for (int number = 1; number <= std::ssize(RESULTFILES.slots); ++number) {
    if (holds(number, kind, unit)) return number;
  }
  return 0;
}

int findFreeSlot() {
  for (int number = 1; number <= std::ssize(RESULTFILES.slots); ++number) {
    if (slot(number).isFree()) return number;
  }
  return 0;
}

void freeSlot(int number) {
  if (number == 0) return;
  slot(number) = {};
  // Both sides are looked at, since they may share the slot. Neither may go on pointing to one
  // that is free.
  for (const Side side : {Side::Input, Side::Output}) {
    if (current(side) == number) current(side) = 0;
  }
}

// The slot stays when the other side uses the file, too.
void releaseCurrent(Side side) {
  // The side lets go first; the slot is freed only when the other side has a different one or
  // none.
  const int number = std::exchange(current(side), 0);
  if (number != 0 && current(other(side)) != number) freeSlot(number);
}

void beginFile(ResultFileSlot& file, ResultFileKind kind, int unit, Side side) {
  file = {};
  file.kind = kind;
  file.unit = unit;
  if (kind == ResultFileKind::Darvik) return;
  // Kept so that `refresh` can tell later whether the unit was opened anew in between.
  file.openCount = unitOpenCount(unit);
  if (kind == ResultFileKind::Unformatted && side == Side::Output) file.recordSize = 1024;
}

// An Interface File whose unit was opened anew is another file. One that was written and is read
// now begins with the next card, not with the name written last.
void refresh(ResultFileSlot& file, Side side) {
  if (!file.isSequential()) return;
  // This also clears `isWritten`, so a file that was opened anew skips the step for one that was
  // written before.
  if (file.openCount != unitOpenCount(file.unit)) beginFile(file, file.kind, file.unit, side);
  if (side == Side::Input && file.isWritten) {
    file.recordName.clear();
    file.numbersLeft = file.nextLine = file.lastLine = 0;
  }
  // Remembers the side that used the file last, for the next change from writing to reading.
  file.isWritten = side == Side::Output;
}

// --- selection ------------------------------------------------------------------------------

bool hasResults(std::int64_t file) {
  const HeadChain chain = readHeadChain(file);
  return std::ranges::find(chain.packets, "RESULTS", &HeadPacket::keyword) != chain.packets.end();
}

void startSelection() {
  RESULTFILES = {};
  RESULTFILES.started = true;
}

void printEmpty(int unit) {
  if (RESULTFILES.printSwitch > 0)
    ReportLine(5).text("MD-file:").integer(unit, 5).text(" is empty.").print();
}

// Whether the head says that the file holds results. Only the first data base file of a run is
// asked.
int checkFirstHead(int unit, Side side) {
  if (RESULTFILES.darvikStarted) return 0;
  // Set before the head is read, so that the question is not asked again whatever the answer is.
  RESULTFILES.darvikStarted = true;
  RESULTFILES.readingOrder = 1;
  DATAGROUPS = {};

  const bool isResultsFile = hasResults(unit);
  // A failure to read the head is no error of its own here: what counts is whether the packet was
  // found.
  clearStorageError();
  if (isResultsFile) {
    if (RESULTFILES.printSwitch > 0) {
      ReportLine(5)
          .text("MD-file:")
          .integer(unit, 5)
          .text(" is direct access Results file.")
          .print();
    }
    return 0;
  }
  // An output file may still be empty, but there is nothing to read from such an input file.
  if (side == Side::Output) return 0;
  printEmpty(unit);
  return noResultDataBase;
}

int selectNewFile(Side side, ResultFileKind kind, int unit, int inputUnit) {
  const int number = findFreeSlot();
  if (number == 0) {
    printEmpty(inputUnit);
    return noFreeSlot;
  }
  // The side has the file from here on, even when the head check below answers that it holds no
  // results.
  current(side) = number;
  beginFile(slot(number), kind, unit, side);
  const int status = kind == ResultFileKind::Darvik ? checkFirstHead(unit, side) : 0;
  if (RESULTFILES.printSwitch > 0) {
    ReportLine(5)
        .text(side == Side::Input ? "Input  result file is " : "Output result file is ")
        .text(kindField(kindWord(kind)))
        .text(kind == ResultFileKind::Darvik ? " MD-file" : " Fortran unit")
        .integer(unit, 4)
        .print();
  }
  return status;
}

int selectSide(Side side, int& unit, std::string_view word, int inputUnit) {
  word = trimmed(word);
  if (word == "DEFAULT") return 0;
  if (word == "CURRENT") {
    // CURRENT changes the caller's unit and nothing else; 0 tells that the side has no file.
    unit = current(side) == 0 ? 0 : slot(current(side)).unit;
    return 0;
  }
  const ResultFileKind kind = kindOfWord(word);
  if (kind == ResultFileKind::None) {
    releaseCurrent(side);
    return 0;
  }
  // A negative number gives a file up: -12 frees the slot that has unit 12 of this kind, for both
  // sides. Without such a slot nothing happens.
  if (unit < 0) {
    if (const int number = findSlot(kind, -unit)) {
      freeSlot(number);
      current(side) = 0;
    }
    return 0;
  }

  int status = 0;
  // A file is looked for on this side first, then in all slots, and gets a new slot last. The file
  // selected before keeps its slot, so that a later return to it finds its state again.
  const bool isCurrent = holds(current(side), kind, unit);
  if (!isCurrent) {
    if (const int number = findSlot(kind, unit)) {
      current(side) = number;
    } else {
      status = selectNewFile(side, kind, unit, inputUnit);
      // Without a new slot the side is as it was, perhaps 0, and must not reach `refresh` below.
      if (status == noFreeSlot) return status;
    }
  }
  refresh(slot(current(side)), side);
  // What was stored without known extents can be read once its tables are complete.
  if (side == Side::Input && kind == ResultFileKind::Darvik && !isCurrent)
    keepWorst(status, completeTables(unit));
  return status;
}

// --- reports --------------------------------------------------------------------------------

void printNotOpened(std::string_view routine, std::string_view name) {
  ReportLine().text(" Error from ").text(routine).text(": Could not open file.").print();
  ReportLine().text(" File name: ").text(name).print();
}

void printOldIsEmpty(std::string_view routine, std::string_view name) {
  ReportLine().text(" Warning from ").text(routine).text(": Old file is empty.").print();
  ReportLine().text(" File name: ").text(name).print();
}

void printIllegalNumber(std::int64_t number) {
  ReportLine().text(" Illegal MD-file number=").integer(number, 5).print();
}

void printEntering(std::string_view routine, std::span<const int> files) {
  constexpr std::size_t numbersOnLine = 4;
  ReportLine line(5);
  line.text("ENTERING ").text(routine).text(" : IFILE=");
  for (std::size_t i = 0; i < files.size(); ++i) {
    // Four numbers fill a line: six files give a line of four and one of two, which ends with the
    // count.
    if (i > 0 && i % numbersOnLine == 0) {
      line.print();
      line = ReportLine(5);
    }
    line.integer(files[i], 4);
  }
  line.text(" NFILE=").integer(std::ssize(files), 4).print();
}

void printEntering(long long file, long long extension) {
  ReportLine(5)
      .text("ENTERING EXTF73 : IFILE=")
      .integer(file, 4)
      .text(" IEXTF=")
      .integer(extension, 8)
      .print();
}

void printReturn(std::string_view routine, std::int64_t flag) {
  printBlankLines(3);
  ReportLine().text(" *** ERROR RETURN FROM ").text(routine).text(" ***").print();
  printBlankLines(1);
  ReportLine(5).text("ERROR FLAG =").integer(flag, 3).print();
}

// --- closing --------------------------------------------------------------------------------

// False when something could not be written. A file that was not open is fine.
bool closeDataBase(int file) {
  // Callers that want a true answer clear older storage errors before, as `releaseGroups` does;
  // one left over would count as a failure to close.
  endChangeLogs(file);
  MACL02(file);
  const bool closed = !storageFailed();
  // The answer carries the failure on; the flag itself must not stop work on the next file.
  clearStorageError();
  return closed;
}

int closeCurrentDataBases() {
  if (!inputFile().isDataBase() && !outputFile().isDataBase()) return 0;
  // All groups are saved while their files are still open.
  int status = releaseGroups(0);
  bool closed = true;
  // A file that serves both sides is closed once: `freeSlot` takes it from both, and the second
  // turn finds 0.
  for (const Side side : {Side::Output, Side::Input}) {
    const int number = current(side);
    if (number == 0 || !slot(number).isDataBase()) continue;
    // The call stands first, so that the second file is closed even when the first one failed.
    closed = closeDataBase(slot(number).unit) && closed;
    freeSlot(number);
  }
  if (!closed)
    keepWorst(status, errorLine("CLOS73", -resultFileNotClosed, "Error closing result file."));
  return status;
}

int closeCurrentCards() {
  int status = 0;
  for (const Side side : {Side::Output, Side::Input}) {
    const int number = current(side);
    if (number == 0 || slot(number).kind != ResultFileKind::Formatted) continue;
    const int closed = closeUnit(slot(number).unit);
    // Freed whatever the result is; the failure is reported from the status kept above.
    freeSlot(number);
    if (closed == ioSuccess) continue;
    printLine("     Error writing to formatted results file.");
    ReportLine(5).text("Fortran I/O Status value:").integer(closed, 6).print();
    keepWorst(status, errorReturn("CLOS73", -formattedWriteError));
  }
  return status;
}

// --- extension files ------------------------------------------------------------------------

// Whether following the links from `start` leads to `wanted`.
bool leadsTo(std::int64_t start, std::int64_t wanted) {
  // The steps are bounded by the number of files, so that links which form a ring come to an end.
  for (std::int64_t steps = 0; steps <= DHSPAR.NMDF; ++steps) {
    if (start == wanted) return true;
    const MdFileEntry* file = mdFile(start);
    if (file == nullptr || file->extensionLink == 0) return false;
    // The sign of a link only tells whether the extension is open, so it is dropped here.
    start = std::abs(file->extensionLink) / entryLength;
  }
  // A chain without an end counts as leading there, which makes the caller refuse the link.
  return true;
}

// The words kept in a file whose extension takes over: at least those that it has. 0 when the head
// has no room for so large a number.
std::int64_t extensionLimit(const MdFileEntry& file, long long asked, WordPosition endOfHead) {
  constexpr std::int64_t usualLimit = 536870400;
  const std::int64_t block = std::max<std::int64_t>(DHSPAR.NWR, 1);
  // At least one word more than a block counts as used, so the limit is never below two blocks.
  const std::int64_t used = std::max({file.endOfData, endOfHead.value, block + 1});
  // Rounded up to whole blocks: with blocks of 128 words, 1000 words used give 1127 / 128 = 8
  // blocks, or 1024 words. A wish for 500 words is raised to that.
  const std::int64_t least = (used + block - 1) / block * block;
  const std::int64_t limit =
      asked <= 0 ? usualLimit : std::min<std::int64_t>(asked, file.lengthLimit);
  constexpr std::int64_t largest = std::numeric_limits<std::int32_t>::max();
  // The packet keeps the limit in 32 bits. The comparison must come first, too, as std::clamp
  // needs a lower bound that is not above the upper one.
  return least > largest ? 0 : std::clamp(limit, least, largest);
}

std::vector<std::int32_t> extensionPacket(std::int64_t limit, std::string_view name) {
  std::vector<std::int32_t> contents(4 + maximumTextElements);
  contents[0] = static_cast<std::int32_t>(limit);
  // Cut to the numbers that the packed name takes. The three between the limit and the name stay
  // 0.
  contents.resize(4 + static_cast<std::size_t>(packText(name, std::span(contents).subspan(4))));
  return contents;
}

// Writes into the head that `name` continues the file, and lets the words behind the limit go
// there.
bool linkExtension(std::int64_t number, long long wantedLimit, std::string_view name) {
  MdFileEntry& file = *mdFile(number);
  constexpr std::int64_t endPacket = 8;
  // The value of the limit does not change the length of the packet, so 0 will do until the place
  // is known.
  const std::int64_t length = keywordElements + 1 + std::ssize(extensionPacket(0, name));
  const HalfWordPosition at = nextHeadPacket(number, length);
  if (!at) return false;
  // The place comes first, because the limit has to keep the whole head in this file: the new
  // packet and the end packet behind it.
  const std::int64_t limit = extensionLimit(file, wantedLimit, wordOf(at + (length + endPacket)));
  if (limit == 0 || !writeLastHeadPacket(number, at, "EXTEND", extensionPacket(limit, name)))
    return false;
  // Limit and link change only after the head was written, so a failure leaves the file as it was.
  file.lengthLimit = limit;
  // A positive link means that the extension is open; a negative one only reserves its number.
  file.extensionLink = std::abs(file.extensionLink);
  return true;
}

}  // namespace

int SRES73(int& INPUTUNIT, std::string_view INPUTKIND, int& OUTPUTUNIT, std::string_view OUTPUTKIND,
           int PRINTSWITCH) {
  // Selections last from call to call, so the state is cleared at the first one only.
  if (!RESULTFILES.started) startSelection();
  RESULTFILES.printSwitch = PRINTSWITCH;
  if (PRINTSWITCH > 2) {
    ReportLine(5)
        .text("Maintenance file is fortran unit")
        .integer(DHSPAR.IW, 4)
        .text(" Printswitch")
        .integer(PRINTSWITCH, 4)
        .print();
    ReportLine(5)
        .text("Input  result file is ")
        .text(kindField(INPUTKIND))
        .text(" Fortran unit")
        .integer(INPUTUNIT, 4)
        .print();
    ReportLine(5)
        .text("Output result file is ")
        .text(kindField(OUTPUTKIND))
        .text(" Fortran unit")
        .integer(OUTPUTUNIT, 4)
        .print();
  }
  // Input goes first. When it finds no free slot, the output side is not touched.
  int status = selectSide(Side::Input, INPUTUNIT, INPUTKIND, INPUTUNIT);
  if (status == noFreeSlot) return status;
  keepWorst(status, selectSide(Side::Output, OUTPUTUNIT, OUTPUTKIND, INPUTUNIT));
  return status;
}

void OPEN73(int IFILE, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
            std::string& FILESTATUS) {
  std::string name;
  FILNAM(PREFIX, NAME, EXTENSION, name);
  const auto refuse = [&] {
    FILESTATUS = "ERROR";
    printNotOpened("OPEN73", name);
  };
  // Checked before anything is closed, so that a wrong number does no harm to an open file.
  if (!isListed(IFILE)) {
    refuse();
    printIllegalNumber(IFILE);
    return;
  }

  // The file that was open under this number until now.
  const int saved = releaseGroups(IFILE);
  // Goes after the tables were saved, and is done even when that failed.
  const bool closed = closeDataBase(IFILE);
  if (const int number = findSlot(ResultFileKind::Darvik, IFILE)) {
    // The slot is not freed but begun anew, so a side that had this number selected keeps it.
    beginFile(slot(number), ResultFileKind::Darvik, IFILE, Side::Output);
  }
  if (saved < 0 || !closed) {
    refuse();
    printLine(" The file that was open before could not be saved.");
    return;
  }

  // Copied, since MAOP02 puts its own answer into FILESTATUS.
  const std::string asked(trimmed(FILESTATUS));
  const bool isOld = asked == "OLD" || asked == "READ";
  std::int64_t sectorSize = 1;
  std::string openedName = name;  // comes back as that of the last extension
  MAOP02(IFILE, sectorSize, listedUnit(IFILE), openedName, FILESTATUS);
  if (storageFailed()) {
    clearStorageError();
    refuse();
    return;
  }
  if (isOld && trimmed(FILESTATUS) == "EMPTY") printOldIsEmpty("OPEN73", name);

  // SRES73 takes its units by reference, and the side with DEFAULT is left alone.
  int unit = IFILE, unused = 0;
  const int status = isOld ? SRES73(unit, "DARVIK", unused, "DEFAULT", 0)
                           : SRES73(unused, "DEFAULT", unit, "DARVIK", 0);
  // An old file answers RESULTS even when it was found empty; a refusal below still turns this
  // into ERROR.
  if (isOld) FILESTATUS = "RESULTS";
  // Other positive conditions leave the file open and selected.
  if (status < 0 || status == noFreeSlot) {
    (void)closeDataBase(IFILE);  // nothing was stored yet
    refuse();
  }
}

int EXTC73(std::span<const int> IFILES) {
  if (DHSPAR.IPSWMD > 0) printEntering("EXTC73", IFILES);
  const auto report = [&](int status) {
    printReturn("EXTC73", status);
    printEntering("EXTC73", IFILES);
    ERHK00();
    return status;
  };
  if (storageFailed()) return report(static_cast<int>(DHSPAR.IERR));

  int previous = 0;
  // Each file is linked to the one after it: 1, 2, 3 gives the links 1 to 2 and 2 to 3. When a
  // later number is refused, the links made before it stay.
  for (const int number : IFILES) {
    MdFileEntry* file = number > 0 ? mdFile(number) : nullptr;
    if (file == nullptr) {
      printLine("     Error in input argument.");
      return report(-2);
    }
    if (!isListed(number)) {
      printIllegalNumber(number);
      return -208;
    }
    if (previous != 0) {
      std::int64_t& link = mdFile(previous)->extensionLink;
      const std::int64_t wanted = entryLength * number;
      // The same extension may be named again, whether it is only reserved or already open.
      if (link != 0 && std::abs(link) != wanted) {
        printLine(" Another extension file is already defined.");
        ReportLine()
            .text(" IFILE")
            .integer(IFILES.front(), 5)
            .text(" IEXTF")
            .integer(number, 5)
            .print();
        return report(-209);
      }
      if (link == 0) {
        if (leadsTo(number, previous)) {  // no file continues itself
          printLine("     Error in input argument.");
          return report(-2);
        }
        // The number may still have a file of its own. That one is saved and closed first, and the
        // link is set only when this succeeded.
        int status = releaseGroups(number);
        if (!closeDataBase(number)) keepWorst(status, -resultFileNotClosed);
        if (status < 0) return report(status);
        // Negative until EXTF73 has opened the file.
        link = -wanted;
        file->unit = listedUnit(number);
      }
    }
    previous = number;
  }
  return 0;
}

void EXTF73(long long& IFILE, long long& IEXTF, long long LIMIT, std::string_view NAME,
            std::string& FILESTATUS) {
  if (DHSPAR.IPSWMD > 0) printEntering(IFILE, IEXTF);
  const auto report = [&](std::int64_t flag) {
    FILESTATUS = "ERROR";
    printReturn("EXTF73", flag);
    printEntering(IFILE, IEXTF);
    ERHK00();
  };
  if (storageFailed()) return report(DHSPAR.IERR);

  // The last open file of the chain.
  std::int64_t number = IFILE;
  int place = 2;  // of the extension in the chain
  // Follows the extensions that are open. With 1 linked to an open 2, and 3 reserved behind it,
  // this ends at file 2 with place 3. The bound on `place` ends a ring.
  while (mdFile(number) != nullptr && mdFile(number)->extensionLink > 0 &&
         place <= DHSPAR.NMDF + 1) {
    number = mdFile(number)->extensionLink / entryLength;
    ++place;
  }
  const MdFileEntry* file = number > 0 ? mdFile(number) : nullptr;
  if (file == nullptr || place > DHSPAR.NMDF + 1) {
    printLine("     Error in input argument.");
    return report(-2);
  }
  // The caller learns which file is really continued, which need not be the one it named.
  IFILE = number;
  // No number was reserved with EXTC73, so there is nothing to open. The status EXCEEDED sets this
  // apart from an ERROR.
  if (file->extensionLink == 0) {
    FILESTATUS = "EXCEEDED";
    printLine(" Extension file unit not available.");
    return;
  }
  // The link is negative here, as the loop passed over all positive ones, so this gives a file
  // number above 0.
  IEXTF = -file->extensionLink / entryLength;

  std::string name(trimmed(NAME));
  const auto refuse = [&] {
    FILESTATUS = "ERROR";
    printNotOpened("EXTF73", name);
  };
  if (!isListed(IEXTF)) {
    refuse();
    printIllegalNumber(IEXTF);
    return;
  }
  // The place in the chain makes the name unique: `data` becomes `data2` for the first extension
  // and `data3` for the next.
  name += std::to_string(place);
  constexpr std::size_t longestName = 80;  // that the head can hold
  // Only one digit is meant for the place, so the chain ends with its ninth file.
  if (!file->isOpen() || place > 9 || name.size() > longestName) {
    refuse();
    if (name.size() > longestName)
      printLine(" The name is too long for the file that it continues.");
    return;
  }

  const std::string asked(trimmed(FILESTATUS));
  std::int64_t sectorSize = 1;
  std::string openedName = name;
  // The space of the whole chain is kept in the account of its first file.
  MAOP02(IEXTF, sectorSize, -std::abs(listedUnit(IEXTF)), openedName, FILESTATUS);
  if (storageFailed()) return refuse();
  if (asked == "OLD" && trimmed(FILESTATUS) == "EMPTY") printOldIsEmpty("EXTF73", name);

  if (hasResults(number) && DHSPAR.IPSWMD >= 0) {
    ReportLine(5)
        .text("MD-FILE")
        .integer(number, 5)
        .text(" Is Darvik direct access Results file.")
        .print();
  }
  if (linkExtension(number, LIMIT, name)) return;
  // The head does not name the extension, so it is closed again. The failed `linkExtension` left
  // the link negative.
  MACL02(IEXTF);
  refuse();
}

bool hasUnsavedData(int fileNumber) {
  const MdFileEntry* file = mdFile(fileNumber);
  // Files that are neither kept for saving nor scratch files answer false, whatever was changed.
  if (file == nullptr || !(file->saving.isKept || file->isScratch)) return false;
  // Changes may still be in memory alone: a group with a changed header or a temporary table
  // counts even when the file has no changes of its own.
  return hasUnsavedChanges(fileNumber) ||
         std::ranges::any_of(DATAGROUPS.groups, [&](const DataGroup& group) {
           return !group.name.empty() && group.IFTAB == fileNumber &&
                  (group.headerChanged || group.temporary);
         });
}

namespace {

// What the memory has of a file whose last changes are given up.
void forgetFile(int file) {
  endChangeLogs(file);
  // In contrast to `releaseGroups`, the tables are dropped without being saved, and the chunks are
  // forgotten instead of given back.
  for (DataGroup& group : DATAGROUPS.groups) {
    if (group.IFTAB == file) group = {};
  }
  while (!DATAGROUPS.groups.empty() && DATAGROUPS.groups.back().name.empty())
    DATAGROUPS.groups.pop_back();
  DATAGROUPS.lastRead = DATAGROUPS.lastWritten = 0;
  if (RECORDCHUNKS.file == file) RECORDCHUNKS = {};
  // `freeSlot` passes over the 0 that comes when the file was never selected.
  freeSlot(findSlot(ResultFileKind::Darvik, file));
  clearStorageError();
}

}  // namespace

void closeWithoutSaving(int file) {
  // Must come before the closing, so that no table of the given-up state is left to be saved into
  // a file later.
  forgetFile(file);
  closeUnsaved(file);
  clearStorageError();
}

bool returnToSaved(int file) {
  // The tables in memory do not fit the state that comes back. The slot is gone as well, so the
  // file has to be selected again before it is used as a result file.
  forgetFile(file);
  return bringBackSaved(file);
}

int CLOS73(int IFILE) {
  // Both kinds are closed even when the first one fails, and the worse status is the answer.
  int status = closeCurrentDataBases();
  keepWorst(status, closeCurrentCards());
  // Only the sign of IFILE matters; it does not choose a file. PROGND comes last, when the current
  // files are closed.
  if (IFILE < 0) PROGND("KIFTOOLD");
  return status;
}

}  // namespace quandel
