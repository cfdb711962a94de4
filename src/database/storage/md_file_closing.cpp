#include <utility>

#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/held_data.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

namespace {

// A close writes what it can, whatever failed before; the first code is there again at its end.
class FirstFailure {
 public:
  FirstFailure() : code_(std::exchange(DHSPAR.IERR, 0)) {}
  ~FirstFailure() {
    goOn();
    DHSPAR.IERR = code_;
  }
  FirstFailure(const FirstFailure&) = delete;
  FirstFailure& operator=(const FirstFailure&) = delete;
  // Keeps a failure, and lets the next step do its work.
  void goOn() {
    const std::int64_t code = std::exchange(DHSPAR.IERR, 0);
    if (code_ >= 0 && code != 0) code_ = code;
  }

 private:
  std::int64_t code_;
};

void updateHead(std::int64_t number, FirstFailure& failure) {
  const MdFileEntry& file = *mdFile(number);
  if (file.lengthLimit <= 0 || file.sectorSize < 0 || file.endOfData < 6) return;
  storeEndOfData(number);
  failure.goOn();
  storeAccount(number);
  failure.goOn();
}

void reportUnwritten(std::int64_t status) {
  ReportLine().text(" *** Error writing buffer to disk. IST:").integer(status, 6).print();
  endInError("MACL02", -2, wideErrorFlag);
}

// The physical file. What was written reaches the disk first, so that a failure is still told.
void closePhysicalFile(std::int64_t number, FirstFailure& failure) {
  MdFileEntry& file = *mdFile(number);
  std::int64_t status = 0;
  if (file.lengthLimit > 0 && !file.isScratch) status = ICMT00(catalogueIndex(number));
  const std::int64_t closed = ICLS00(catalogueIndex(number));
  if (status >= 0) status = closed;
  if (status < 0 && file.lengthLimit > 0) reportUnwritten(status);
  failure.goOn();
  forgetAccount(number);
  file.precision = file.lengthLimit = file.endOfData = 0;
  file.isScratch = false;
}

// The open extension of a file, 0 when there is none; it is one that is not opened from now on.
std::int64_t releaseExtension(MdFileEntry& file) {
  if (file.extensionLink <= 0) return 0;
  file.extensionLink = -file.extensionLink;
  return -file.extensionLink / entryLength;
}

void closeAllFiles(FirstFailure& failure) {
  for (std::int64_t number = 1; number <= DHSPAR.NMDF; ++number) {
    if (mdFile(number) != nullptr) updateHead(number, failure);
  }
  CLOS02();
  failure.goOn();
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
  DHSPAR.IERR = 209;
}

}  // namespace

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
    HELDDATA.save(first);
    failure.goOn();
  }
  std::int64_t words = 0;
  if (first == 0) closeAllFiles(failure);
  for (std::int64_t number = first; number != 0;) {
    MdFileEntry* file = mdFile(number);
    if (file == nullptr) break;
    if (!file->isEstablished()) {
      reportNotOpen(number);
      break;
    }
    updateHead(number, failure);
    if (file->lengthLimit > 0) {
      if (const std::int64_t status = writeBackBlocks(headerIndex(number)); status < 0)
        reportUnwritten(status);
      failure.goOn();
    }
    dropBlocks(headerIndex(number));
    words = file->lengthLimit < 0 ? -1 : file->sectorSize < 0 ? 0 : file->endOfData;
    closePhysicalFile(number, failure);
    number = releaseExtension(*file);
  }
  if (DHSPAR.IPSWMD > 0) {
    printBlankLines(1);
    ReportLine().text("     LEAVING MACL02 : NW=").integer(words, 15).print();
  }
}

}  // namespace quandel
