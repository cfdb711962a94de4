/*
 * Writes the changed blocks and head values of a file, then those of its open extensions, to disk
 * while the files stay open. FLSH02 first lets the layer above save what it holds, then follows
 * the extension links and calls flushFile for each entry. Results pass through the shared
 * DHSPAR.IERR, which is cleared before a step so that its outcome can be told from older ones.
 */
#include "database/storage/flush_and_checks.h"

#include <algorithm>

#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/held_data.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

namespace {

constexpr std::int64_t noSuchFile = -1;
constexpr std::int64_t notAllWritten = -2;

// Brings one open file up to date; 0 or the first failure. Whatever can be written is written.
std::int64_t flushFile(std::int64_t number, const MdFileEntry& entry) {
  std::int64_t failure = 0;
  if (entry.sectorSize > 0 && entry.lengthLimit > 0) {
    for (const auto store : {storeEndOfData, storeAccount}) {
      DHSPAR.IERR = 0;
      store(number);
      // Only negative codes count as failures here, so a positive IERR leaves the result at 0.
      if (failure == 0) failure = std::min<std::int64_t>(DHSPAR.IERR, 0);
    }
  }
  // Runs after the two stores, so that the head values they changed are written as well.
  const std::int64_t status = writeBackBlocks(entryLength * number);
  if (failure == 0 && status != 0) failure = status == deviceFull ? deviceFull : notAllWritten;
  return failure;
}

}  // namespace

void FLSH02(std::int64_t IFILE) {
  const bool tracing = DHSPAR.IPSWCD > 0 || DHSPAR.IPSWMD > 0;
  if (tracing) {
    printBlankLines(1);
    printLine("     ENTERING FLSH02");
  }
  // An earlier failure keeps its code, but it keeps nothing from being saved.
  const std::int64_t earlier = DHSPAR.IERR;
  DHSPAR.IERR = 0;
  if (HELDDATA.save != nullptr && fileNumber(IFILE) > 0) HELDDATA.save(fileNumber(IFILE));
  std::int64_t failure = std::min<std::int64_t>(DHSPAR.IERR, 0);
  std::int64_t number = fileNumber(IFILE);
  // The bound ends the walk even if links form a ring; one round runs even when NMDF is 0.
  for (std::int64_t files = 0; files < std::max<std::int64_t>(DHSPAR.NMDF, 1); ++files) {
    const MdFileEntry* entry = mdFile(number);
    if (entry == nullptr) {
      if (failure == 0) failure = noSuchFile;
      break;
    }
    if (!entry->isEstablished()) break;
    const std::int64_t status = flushFile(number, *entry);
    if (failure == 0) failure = status;
    if (entry->extensionLink <= 0) break;
    number = entry->extensionLink / entryLength;
  }
  DHSPAR.IERR = failure;
  if (failure != 0) printErrorReturn("FLSH02");
  // With -3 on entry the result is -3 whatever happens here; with 209 on entry it is 209 after
  // success, but -1 when there is no such file.
  if (earlier < 0 || failure == 0) DHSPAR.IERR = earlier;
  if (tracing) {
    printBlankLines(1);
    printLine("     LEAVING FLSH02");
  }
}

void flushNewFile(std::int64_t number) {
  const MdFileEntry* file = mdFile(fileNumber(number));
  const bool isSavedAsAWhole =
      file != nullptr && (file->isScratch || (file->saving.isKept && file->saving.savedWords > 0));
  // A null entry goes on to FLSH02 too, which reports it as -1.
  if (!isSavedAsAWhole) FLSH02(number);
}

}  // namespace quandel
