/*
 * Closes files together with their extensions, and saves or gives up their changes as a whole.
 * MACL02 brings the heads up to date, numbers the saving, writes the changed blocks, has the chain
 * saved and only then closes each physical file; saveFile does the saving part and leaves the
 * files open. The steps share the file table entries, linked through extensionLink, and
 * DHSPAR.IERR, which FirstFailure clears between steps so that one failure does not spoil the
 * next. Closing resets fields and links that the earlier steps read, so it has to come last.
 */
#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <random>
#include <span>
#include <utility>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/file_saving.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/held_data.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/saved_backup.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/stored_free_areas.h"

namespace quandel {

namespace {

// A close writes what it can, whatever failed before; the first code is there again at its end.
class FirstFailure {
 public:
  // Takes the code found on entry out of IERR, so that the first step starts from 0.
  FirstFailure() : code_(std::exchange(DHSPAR.IERR, 0)) {}
  // Collects the code of the last step too, so a step just before the end of the scope needs no
  // goOn.
  ~FirstFailure() {
    goOn();
    DHSPAR.IERR = code_;
  }
  // A copy would put its code into IERR a second time.
  FirstFailure(const FirstFailure&) = delete;
  FirstFailure& operator=(const FirstFailure&) = delete;
  // Keeps a failure, and lets the next step do its work.
  void goOn() {
    const std::int64_t code = std::exchange(DHSPAR.IERR, 0);
    // A negative code stays for good, while 0 or a positive one gives way to the next nonzero
    // code: -3 then -7 keeps -3, but 209 then -2 gives -2.
    if (code_ >= 0 && code != 0) code_ = code;
  }

 private:
  std::int64_t code_;
};

// The open files of the chain that begins with a file.
std::vector<std::int64_t> openChain(std::int64_t number) {
  std::vector<std::int64_t> chain;
  while (const MdFileEntry* file = mdFile(number)) {
    if (!file->isEstablished()) break;
    chain.push_back(number);
    // A link is negative once releaseExtension has turned it; like 0, it ends the chain.
    if (file->extensionLink <= 0) break;
    number = file->extensionLink / entryLength;
  }
  return chain;
}

void updateHead(std::int64_t number, FirstFailure& failure) {
  const MdFileEntry& file = *mdFile(number);
  if (file.isScratch) return dropBlocks(headerIndex(number));  // it goes with all that it holds
  if (file.lengthLimit <= 0 || file.sectorSize < 0 || file.endOfData < 6) return;
  storeEndOfData(number);
  failure.goOn();
  storeAccount(number);
  failure.goOn();
}

// Every saving has a number of its own. It stands in the heads of all files that belong together,
// and tells them from older and newer states; an empty file has none.
void numberSaving(std::int64_t first, FirstFailure& failure) {
  const std::vector<std::int64_t> chain = openChain(first);
  // A chain without unsaved changes keeps the number it has, since its state is no new one.
  if (chain.empty() || mdFile(first)->isScratch || !hasUnsavedChanges(first)) return;
  const MdFileEntry& file = *mdFile(first);
  if (chain.size() == 1 && file.saving.number == 0 && file.endOfData <= DHSPAR.NWR) return;
  std::random_device random;
  // Two draws of 32 bits fill the 64 bits of the number.
  const std::int64_t number = std::int64_t{random()} << 32 | random();
  for (const std::int64_t member : chain) {
    if (!storeSavingNumber(member, number)) break;  // an older file: the others have no number, too
    mdFile(member)->saving.number = number;
    if (const std::int64_t next = mdFile(member)->extensionLink / entryLength; next > 0) {
      storeExtensionMarks(member, CioMark(mdFile(member)->packet.handle),
                          CioMark(mdFile(next)->packet.handle));
    }
  }
  storeFreeAreas(first);
  for (const std::int64_t member : chain) storeEndOfData(member);  // a long list may stand there
  failure.goOn();
}

void reportNotSaved(const MdFileEntry& file, int errorNumber) {
  MDFILES.refusal = openFailureText(errorNumber);
  ReportLine().text(" *** File could not be saved: ").text(file.name).print();
  printLine(MDFILES.refusal);
  // A full disk gets -7 and any other cause -2, the same codes as from FLSH02.
  endInError("MACL02", errorNumber == ENOSPC ? -7 : -2, wideErrorFlag);
}

void reportUnwritten(std::int64_t status) {
  ReportLine().text(" *** Error writing buffer to disk. IST:").integer(status, 6).print();
  endInError("MACL02", -2, wideErrorFlag);
}

void writeBackChain(std::span<const std::int64_t> chain, FirstFailure& failure) {
  for (const std::int64_t number : chain) {
    if (mdFile(number)->lengthLimit <= 0) continue;
    // A failure is reported, and the rest of the chain is still written.
    if (const std::int64_t status = writeBackBlocks(headerIndex(number)); status < 0)
      reportUnwritten(status);
    failure.goOn();
  }
}

// What was written to a file and its extensions takes its place as a whole; when it cannot, the
// files are what they were.
void saveOrGiveUp(std::int64_t number, FirstFailure& failure) {
  const int errorNumber = saveChain(number);
  if (errorNumber == 0) return;
  reportNotSaved(*mdFile(number), errorNumber);
  // Clears the reported code from IERR before the changes are given up, and keeps it unless a
  // negative one came earlier.
  failure.goOn();
  giveUpChanges(number);
}

// Closing writes to a file, which is still what it was. Without a lock another program may have
// written, too.
void renewMark(const MdFileEntry& file) {
  const FileSaving& saving = file.saving;
  if (saving.isKept && CioIsAt(file.packet.handle, saving.path) &&
      (file.packet.isLocked || CioStamp(file.packet.handle) == saving.stamp))
    markOutput(saving.path, saving.output);
}

// The physical file. What was written reaches the disk first, so that a failure is still told.
void closePhysicalFile(std::int64_t number, FirstFailure& failure) {
  MdFileEntry& file = *mdFile(number);
  std::int64_t status = 0;
  // Scratch files are not meant to last, and kept ones are saved through saveChain, so ICMT00 is
  // called for the others only.
  if (file.lengthLimit > 0 && !file.isScratch && !file.saving.isKept)
    status = ICMT00(catalogueIndex(number));
  if (file.lengthLimit > 0) cutFreeEnd(number);
  tellFormerFiles(number);
  // Reads the saving and the open handle, so it comes before forgetSaving and ICLS00.
  renewMark(file);
  forgetSaving(number);
  const std::int64_t closed = ICLS00(catalogueIndex(number));
  // A failure of ICMT00 is not hidden by a close that works.
  if (status >= 0) status = closed;
  if (status < 0 && file.lengthLimit > 0) reportUnwritten(status);
  failure.goOn();
  forgetAccount(number);
  // Cleared last, because lengthLimit decides above what is written, cut and reported.
  file.precision = file.lengthLimit = file.endOfData = file.headVersion = 0;
  file.isScratch = false;
}

// The extension of a file is one that is not opened from now on.
void releaseExtension(MdFileEntry& file) { file.extensionLink = -std::abs(file.extensionLink); }

// Works in passes over the whole table, since a chain can run through the entries in any order: if
// 5 is continued by 2, a single pass would close 2 before the chain of 5 is saved.
void closeAllFiles(FirstFailure& failure) {
  for (std::int64_t number = 1; number <= DHSPAR.NMDF; ++number) {
    if (mdFile(number) != nullptr) updateHead(number, failure);
  }
  for (std::int64_t number = 1; number <= DHSPAR.NMDF; ++number) {
    // A chain is numbered once, from its first file; its extensions are passed over.
    if (mdFile(number) != nullptr && firstOfChain(number) == number) numberSaving(number, failure);
  }
  CLOS02();
  failure.goOn();
  for (std::int64_t number = 1; number <= DHSPAR.NMDF; ++number) {
    const MdFileEntry* file = mdFile(number);
    if (file != nullptr && file->isEstablished() && firstOfChain(number) == number)
      saveOrGiveUp(number, failure);
  }
  for (std::int64_t number = 1; number <= DHSPAR.NMDF; ++number) {
    MdFileEntry* file = mdFile(number);
    if (file == nullptr) continue;
    if (file->isEstablished()) closePhysicalFile(number, failure);
    file->endOfData = 0;
    releaseExtension(*file);
  }
}

void reportNotOpen(std::int64_t number) {
  MdFileEntry& file = *mdFile(number);
  if (DHSPAR.IPSWMD >= 0) {
    ReportLine()
        .text(" *** MD-FILE")
        .integer(number, 5)
        .text(" IS NOT OPEN.")
        .text("     NIPREA")
        .integer(file.precision, 6)
        .text(" MRC")
        .integer(file.endOfData, 15)
        .text(" KMAX")
        .integer(file.lengthLimit, 15)
        .print();
  }
  file.endOfData = 0;
  // Being positive, this code gives way to a later failure in FirstFailure and never replaces a
  // negative one.
  DHSPAR.IERR = 209;
}

}  // namespace

// Answers 0 or an errno value and leaves IERR as it was; 0 also comes back when the file is not
// open or is neither kept nor scratch. The files of a scratch chain are kept in their present
// state with keepScratch, while others go through saveChain.
int saveFile(std::int64_t dataBase) {
  const MdFileEntry* file = mdFile(dataBase);
  const bool isScratch = file != nullptr && file->isScratch && file->sectorSize > 0;
  if (file == nullptr || !file->isEstablished() || !(file->saving.isKept || isScratch)) return 0;
  // FLSH02 holds on to an earlier negative code, so IERR must be 0 here for its own result to be
  // seen.
  const std::int64_t earlier = std::exchange(DHSPAR.IERR, 0);
  FLSH02(dataBase);
  if (isScratch) {
    const bool isWhole = std::exchange(DHSPAR.IERR, earlier) >= 0;
    const int failure = failedWrite(dataBase);
    // EIO is the answer when the flush failed but no entry has recorded a cause.
    if (!isWhole || failure != 0) return failure != 0 ? failure : EIO;
    for (const std::int64_t number : openChain(fileNumber(dataBase))) keepScratch(number);
    return 0;
  }
  bool isWritten = DHSPAR.IERR >= 0;
  if (isWritten) {
    // The end of this block puts the collected code back into IERR, where the check below reads
    // it.
    FirstFailure failure;
    numberSaving(fileNumber(dataBase), failure);
    // numberSaving changes the heads after FLSH02 has written them, so changed blocks are written
    // once more.
    writeBackChain(openChain(fileNumber(dataBase)), failure);
  }
  isWritten = std::exchange(DHSPAR.IERR, earlier) >= 0;
  const int failure = isWritten ? saveChain(fileNumber(dataBase)) : failedWrite(dataBase);
  return isWritten || failure != 0 ? failure : EIO;
}

// Looks at the whole chain, because a change in an extension alone makes all of it unsaved.
// Changed blocks still in the buffers count as well; files that are neither kept nor scratch never
// do.
bool hasUnsavedChanges(std::int64_t dataBase) {
  return std::ranges::any_of(openChain(fileNumber(dataBase)), [](std::int64_t number) {
    const MdFileEntry& file = *mdFile(number);
    const FileSaving& saving = file.saving;
    return (saving.isKept || file.isScratch) &&
           (!saving.isOnDisk || !saving.changedBlocks.empty() ||
            hasChangedBlocks(headerIndex(number)));
  });
}

bool isSavedBeside(std::int64_t file) {
  const std::vector<std::int64_t> chain = openChain(fileNumber(file));
  // An empty chain is ruled out first, since front() needs an element.
  return !chain.empty() && mdFile(chain.front())->saving.isDecided &&
         std::ranges::none_of(
             chain, [](std::int64_t number) { return hasChangedBlocks(headerIndex(number)); });
}

// Answers the first cause in chain order, or 0 when no open file of the chain has one.
int failedWrite(std::int64_t file) {
  for (const std::int64_t number : openChain(fileNumber(file))) {
    if (const int failure = mdFile(number)->saving.failure; failure != 0) return failure;
  }
  return 0;
}

void closeUnsaved(std::int64_t dataBase) {
  // Collected before the loop, which releases the links that openChain follows.
  const std::vector<std::int64_t> chain = openChain(fileNumber(dataBase));
  if (chain.empty()) return;
  giveUpChanges(chain.front());
  for (const std::int64_t number : chain) {
    MdFileEntry& file = *mdFile(number);
    dropBlocks(headerIndex(number));
    // A negative limit makes closePhysicalFile pass over ICMT00, cutFreeEnd and the report.
    file.lengthLimit = -std::abs(file.lengthLimit);  // there is nothing left to write
    FirstFailure ignored;
    closePhysicalFile(number, ignored);
    releaseExtension(file);
  }
}

// Answers false and touches nothing unless the first file has a kept scratch state. Otherwise the
// files that have one go back to it, and the rest of the chain is closed and unlinked.
bool bringBackSaved(std::int64_t file) {
  const std::vector<std::int64_t> chain = openChain(fileNumber(file));
  if (chain.empty() || !mdFile(chain.front())->scratch.isKept) return false;
  for (const std::int64_t number : chain) {
    // Goes first, so that no block of the later state is left to be written over the earlier one.
    dropBlocks(headerIndex(number));
    if (mdFile(number)->scratch.isKept) {
      bringBackScratch(number);
      continue;
    }
    FirstFailure ignored;  // an extension that came later
    closePhysicalFile(number, ignored);
    releaseExtension(*mdFile(number));
  }
  return true;
}

// File 0 stands for all files: closeAllFiles does the work, and the steps after it find an empty
// chain. For another number the chain is collected while its heads are updated, and it is closed
// only after it was saved or given up.
void MACL02(std::int64_t IFILE) {
  FirstFailure failure;
  const std::int64_t first = fileNumber(IFILE);
  if (DHSPAR.IPSWMD > 2) {
    printBlankLines(1);
    ReportLine().text("     ENTERING MACL02 : IFIL=").integer(first, 5).print();
  }
  if (first < 0 || first > DHSPAR.NMDF) {
    printBlankLines(1);
    ReportLine()
        .text(" *** FILE NUMBER IS WRONG")
        .integer(first, 8)
        .text(" MAXIMUM")
        .integer(DHSPAR.NMDF, 8)
        .print();
    endInError("MACL02", -201, wideErrorFlag);
    return;
  }
  if (HELDDATA.save != nullptr) {
    // Comes before updateHead, because what is saved here may still change the data and its end.
    HELDDATA.save(first);
    failure.goOn();
  }
  std::int64_t words = 0;
  if (first == 0) closeAllFiles(failure);
  std::vector<std::int64_t> chain;
  for (std::int64_t number = first; number != 0;) {
    const MdFileEntry* file = mdFile(number);
    if (file == nullptr) break;
    if (!file->isEstablished()) {
      // When an extension turns out not to be open, the files gathered before it are still saved
      // and closed.
      reportNotOpen(number);
      break;
    }
    chain.push_back(number);
    updateHead(number, failure);
    // A released or missing link gives 0, which ends the loop.
    number = std::max<std::int64_t>(file->extensionLink, 0) / entryLength;
  }
  if (!chain.empty()) {
    // The number must be in the heads before writeBackChain writes them and saveOrGiveUp saves the
    // chain.
    numberSaving(first, failure);
    writeBackChain(chain, failure);
    saveOrGiveUp(first, failure);
  }
  for (const std::int64_t number : chain) {
    MdFileEntry* file = mdFile(number);
    dropBlocks(headerIndex(number));
    // Read before closePhysicalFile sets these fields to 0. Each round overwrites it, so the
    // traced value is that of the last file in the chain.
    words = file->lengthLimit < 0 ? -1 : file->sectorSize < 0 ? 0 : file->endOfData;
    closePhysicalFile(number, failure);
    releaseExtension(*file);
  }
  if (DHSPAR.IPSWMD > 0) {
    printBlankLines(1);
    ReportLine().text("     LEAVING MACL02 : NW=").integer(words, 15).print();
  }
}

}  // namespace quandel
