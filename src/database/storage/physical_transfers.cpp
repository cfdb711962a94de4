/*
 * Moves words between memory and files, at a word address in direct files or block by block in
 * sequential ones, and keeps the catalogue entry of the file up to date. Direct calls check entry
 * and address, then go through writeWords or readWords to transferAll, and a success is booked as
 * count and length. Word and block transfers answer the number of words moved, or a negative code.
 * Two signs in the catalogue carry meaning: a negative transferCount is a counter switched off,
 * and a negative length is no firm limit but the furthest end met so far.
 */
#include "database/storage/physical_transfers.h"

#include <algorithm>
#include <cerrno>
#include <string>
#include <utility>
#include <vector>

#include "database/storage/error_reports.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "foundation/utility/file_opening.h"
#include "platform/processes.h"
#include "platform/record_files.h"
#include "platform/word_files.h"

namespace quandel {

namespace {

// Answered for a read at or behind the end, where no transfer has failed but no words came either.
constexpr std::int64_t nothingThere = -3;
// For a write that stopped short without an error from the file layer.
constexpr std::int64_t nothingWritten = -100;

enum class Direction { Write, Read };

struct Transferred {
  std::int64_t words = 0;  // before the end or the failure
  bool failed = false;
  std::int64_t status = 0;  // as the file layer gave it
  std::int64_t errorNumber = 0;
};

// Moves all words of the buffer, however many places and calls of the system it takes.
Transferred transferAll(Direction direction, std::int64_t entryIndex, std::int64_t address,
                        std::span<std::int64_t> words) {
  const std::int64_t number = numberOfIndex(entryIndex);
  const bool writing = direction == Direction::Write;
  Transferred result;
  // The outer loop asks for one place after another, since neighbouring words may stand in
  // different places; the inner one repeats the system call until that place is served. A place
  // given without an error must hold at least one word, and no more than are left.
  while (result.words < std::ssize(words)) {
    const std::int64_t at = address + result.words, left = std::ssize(words) - result.words;
    const TransferPlace place =
        writing ? placeToWrite(number, at, left) : placeToRead(number, at, left);
    // An error in finding the place starts `moved` at -1, so the inner loop is skipped and the
    // failure path below is taken without a transfer.
    std::int64_t done = 0, moved = place.errorNumber == 0 ? 1 : -1;
    result.errorNumber = place.errorNumber;
    while (moved > 0 && done < place.words) {
      const std::span<std::int64_t> rest = words.subspan(result.words + done, place.words - done);
      CioTransfer(place.handle, writing ? 1 : 2, place.address + done, std::ssize(rest), rest,
                  result.errorNumber, moved);
      done += std::max<std::int64_t>(moved, 0);
    }
    result.words += done;
    // Called after an error too, and before the loop is left, so the file table also hears of
    // places written in part.
    if (writing) noteWritten(number, at, place, static_cast<int>(result.errorNumber));
    if (moved < 0) {
      result.failed = true;
      result.status = moved;
    }
    // 0 on reading is the end of the file: the loop stops with the words it has, and `failed`
    // stays false.
    if (moved <= 0) break;
  }
  // Checked after the last word, because a change during the transfer could mix old and new
  // contents. `words` keeps its count in that case, so a reader has to look at `failed` first.
  if (!writing && !result.failed && wasChangedByOthers(number)) {
    result.failed = true;
    result.status = -1;
    result.errorNumber = ESTALE;
  }
  return result;
}

std::string marked(std::string message) { return message.replace(0, 5, " *** "); }

void reportTransfer(std::string_view headline, const std::string& asMessage, std::string inPrint) {
  printLine(headline);
  CMSG00(asMessage);
  PRLN00(inPrint);
}

// The message as it is, then in print with asterisks in its margin.
void reportTransfer(std::string_view headline, const std::string& message) {
  reportTransfer(headline, message, marked(message));
}

std::string_view routineOf(Direction direction) {
  return direction == Direction::Write ? "IOUT00 " : "IOUT00( module IINP00) ";
}

void reportMisuse(Direction direction, std::string_view text, std::int64_t value) {
  reportTransfer(
      ReportLine().text(" ** ERROR ** : Error detected in ").text(routineOf(direction)).str(),
      ReportLine(5).text(text).integer(value, 10).str());
}

std::int64_t transferFailure(Direction direction, const CatalogueEntry& entry, std::int64_t address,
                             std::int64_t words, const Transferred& result,
                             FailureReport reporting) {
  // No room, quota used up or file too large. These also set DHSPAR.IERR, whether or not the
  // failure is printed.
  const bool full =
      result.errorNumber == ENOSPC || result.errorNumber == EDQUOT || result.errorNumber == EFBIG;
  if (reporting == FailureReport::Printed) {
    const bool writing = direction == Direction::Write;
    reportTransfer(
        ReportLine().text(" *** ERROR ***  Error detected in ").text(routineOf(direction)).str(),
        ReportLine(5)
            .text("Error status from direct access CIO ")
            .text(writing ? "write:" : "read:")
            .integer(result.status, 5)
            .text(" File")
            .integer(entry.handle, writing ? 10 : 5)
            .text(" Pointer")
            .integer(address, 15)
            .text(" Length")
            .integer(words, 10)
            .text(" Errno:")
            .integer(result.errorNumber, 10)
            .str());
    reportCause(systemErrorText(static_cast<int>(result.errorNumber)));
  }
  if (full) return DHSPAR.IERR = deviceFull;
  // When the file layer moved 0 words, `failed` is unset and the status is still 0, which would
  // look like no error.
  return result.failed ? result.status : nothingWritten;
}

// The counter of `status` and the file's length after words were moved.
void book(CatalogueEntry& entry, std::int64_t status, Direction direction, std::int64_t end,
          std::int64_t moved) {
  // `status` is the index of the entry that counts, which may be another than the file's own.
  // Without such an entry nothing is counted.
  CatalogueEntry* counting = catalogueEntry(status);
  if (counting != nullptr && counting->transferCount >= 0) counting->transferCount += moved;
  // With a length of -100, words up to 164 make it -164: it grows on reading too and stays
  // negative. A length of 0 or more grows by writing alone.
  if (entry.length < 0) {
    entry.length = -std::max(end, -entry.length);
  } else if (direction == Direction::Write) {
    entry.length = std::max(end, entry.length);
  }
}

// The entry, when `length` words may be moved at this address; null after a report.
const CatalogueEntry* checkedEntry(Direction direction, std::int64_t entryIndex,
                                   std::int64_t length, std::int64_t address) {
  // Addresses count from 0 and must be multiples of the sector size: with 64, address 128 passes
  // and 100 is refused. A sector size of 0 is taken as 1, which avoids a division by zero. Callers
  // turn the length into an unsigned size, so it has to be positive by then.
  const CatalogueEntry* entry = catalogueEntry(entryIndex);
  if (entry == nullptr) {
    reportMisuse(direction, "INDU equal 0 ", entryIndex);
  } else if (address < 0 || address % std::max<std::int64_t>(entry->sectorSize, 1) != 0) {
    reportMisuse(direction, "Transfer address not at start of sector : ", address);
  } else if (length <= 0) {
    reportMisuse(direction, "Warning: Called with zero words", length);
  } else {
    return entry;
  }
  return nullptr;
}

// --- sequential files -----------------------------------------------------------------------

std::string unitMessage(std::string_view text, const CatalogueEntry& entry, int status,
                        std::string_view statusLabel = ". Status is:") {
  return ReportLine(5)
      .text(text)
      .integer(entry.handle, 10)
      .text(statusLabel)
      .integer(status, 10)
      .str();
}

// Gives the I/O status as a result of this layer.
std::int64_t explainFailure(int status) {
  // A positive I/O code is turned negative, since callers take a positive result for a number of
  // words.
  std::string cause;
  IOSTXT(status, cause);
  reportCause(cause);
  return status > 0 ? -status : status;
}

int unitOf(const CatalogueEntry& entry) { return static_cast<int>(entry.handle); }

// Books a block that was moved and answers its length.
std::int64_t passBlock(CatalogueEntry& entry, Direction direction) {
  const std::int64_t words = entry.sectorSize;
  // Positions in sequential files count from 1: a block of 128 words at position 1 ends at 128,
  // and the next begins at 129.
  const std::int64_t last = entry.position + words - 1;
  if (entry.transferCount >= 0) entry.transferCount += words;
  if (direction == Direction::Write) {
    // Set, not raised to a maximum: after a sequential write the file ends with this block, even
    // if it was longer before.
    entry.length = last;
  } else if (entry.length < 0) {
    entry.length = -std::max(last, -entry.length);
  }
  entry.position += words;
  return words;
}

std::size_t blockLength(const CatalogueEntry& entry, std::size_t room) {
  return std::min(static_cast<std::size_t>(std::max<std::int64_t>(entry.sectorSize, 0)), room);
}

}  // namespace

std::int64_t writeWords(std::int64_t entryIndex, std::span<const std::int64_t> words,
                        std::int64_t position, std::int64_t status, FailureReport reporting) {
  CatalogueEntry* entry = catalogueEntry(entryIndex);
  if (entry == nullptr) return -1;
  // The file layer takes one kind of buffer for both directions; it only reads from this one.
  const std::span<std::int64_t> source(const_cast<std::int64_t*>(words.data()), words.size());
  const Transferred result = transferAll(Direction::Write, entryIndex, position, source);
  // A write that stops short counts as failed and is not booked, although some words may already
  // be in the file.
  if (result.words < std::ssize(words)) {
    return transferFailure(Direction::Write, *entry, position, std::ssize(words), result,
                           reporting);
  }
  book(*entry, status, Direction::Write, position + result.words, result.words);
  return result.words;
}

std::int64_t readWords(std::int64_t entryIndex, std::span<std::int64_t> words,
                       std::int64_t position, std::int64_t status) {
  CatalogueEntry* entry = catalogueEntry(entryIndex);
  if (entry == nullptr) return -1;
  std::int64_t count = std::ssize(words);
  // A firm length cuts the request: of 100 words asked at address 250 in a file of 300, 50 are
  // left. A negative length does not cut, and the file layer finds the end.
  if (entry->length >= 0) count = std::min(count, entry->length - position);
  if (count <= 0) return 0;
  const Transferred result = transferAll(Direction::Read, entryIndex, position, words.first(count));
  if (result.failed)
    return transferFailure(Direction::Read, *entry, position, count, result,
                           FailureReport::Printed);
  if (result.words == 0) return 0;
  book(*entry, status, Direction::Read, position + result.words, result.words);
  return result.words;
}

std::int64_t IOUT00(std::int64_t INDU, std::int64_t NW, std::span<const std::int64_t> BUF,
                    std::int64_t IP, std::int64_t ISTA) {
  const CatalogueEntry* entry = checkedEntry(Direction::Write, INDU, NW, IP);
  if (entry == nullptr) return -1;
  const std::span<const std::int64_t> words =
      BUF.first(std::min(static_cast<std::size_t>(NW), BUF.size()));
  // Whole sectors go straight from the caller's buffer. Of 100 words with sectors of 64, 64 go
  // first and the other 36 follow in a sector filled up with 28 zeros, so the result is 128, more
  // than NW.
  const std::size_t sector = static_cast<std::size_t>(std::max<std::int64_t>(entry->sectorSize, 1));
  const std::size_t whole = words.size() / sector * sector;
  std::int64_t moved = 0;
  if (whole > 0) {
    moved = writeWords(INDU, words.first(whole), IP, ISTA);
    if (moved < 0) return moved;
  }
  if (whole == words.size()) return moved;
  std::vector<std::int64_t> lastSector(sector);
  std::ranges::copy(words.subspan(whole), lastSector.begin());
  const std::int64_t rest = writeWords(INDU, lastSector, IP + moved, ISTA);
  return rest < 0 ? rest : moved + rest;
}

std::int64_t IINP00(std::int64_t INDU, std::int64_t NW, std::span<std::int64_t> BUF,
                    std::int64_t IP, std::int64_t ISTA) {
  if (checkedEntry(Direction::Read, INDU, NW, IP) == nullptr) return -1;
  const std::int64_t moved =
      readWords(INDU, BUF.first(std::min(static_cast<std::size_t>(NW), BUF.size())), IP, ISTA);
  // readWords gives 0 at or behind the end; here that becomes -3.
  return moved == 0 ? nothingThere : moved;
}

std::int64_t ITPO00(std::int64_t INDU, std::span<const std::int64_t> BUF) {
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr) return -ioInvalidUnit;
  const int status =
      writeRecord(unitOf(*entry), std::as_bytes(BUF.first(blockLength(*entry, BUF.size()))));
  if (status != ioSuccess) {
    reportTransfer(" *** ERROR ***  Error detected in ITPO00",
                   unitMessage("Error writing on unit : ", *entry, status, ". Status is :"));
    return explainFailure(status);
  }
  return passBlock(*entry, Direction::Write);
}

std::int64_t ITPI00(std::int64_t INDU, std::span<std::int64_t> BUF) {
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr) return -ioInvalidUnit;
  const int status = readRecord(unitOf(*entry),
                                std::as_writable_bytes(BUF.first(blockLength(*entry, BUF.size()))));
  if (status != ioSuccess) {
    reportTransfer(" *** ERROR ***  Error detected in ITPI00",
                   unitMessage("Error reading on unit:", *entry, status));
    return explainFailure(status);
  }
  return passBlock(*entry, Direction::Read);
}

std::int64_t ITPR00(std::int64_t INDU) {
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr) return -ioInvalidUnit;
  if (const int status = rewindUnit(unitOf(*entry)); status != ioSuccess) {
    const std::string message = marked(unitMessage("Error rewinding unit:", *entry, status));
    reportTransfer("  ** ERROR **   Error detected in ITPR00", message, message);
    return explainFailure(status);
  }
  entry->position = 1;
  return 0;
}

std::int64_t ITPB00(std::int64_t INDU) {
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr) return -ioInvalidUnit;
  if (const int status = backspaceUnit(unitOf(*entry)); status != ioSuccess) {
    const std::string message = unitMessage("Error backspaceing unit:", *entry, status);
    reportTransfer("  ** ERROR **  Error detected in ITPB00", message, message);
    return explainFailure(status);
  }
  // Stops at 1, the start of the file, when less than a block lies before the position.
  entry->position = std::max<std::int64_t>(entry->position - entry->sectorSize, 1);
  return 0;
}

std::int64_t ICLR00(std::int64_t INDU) {
  if (CatalogueEntry* entry = catalogueEntry(INDU)) entry->transferCount = 0;
  return 0;
}

std::int64_t IWAT00(std::int64_t INDU) {
  // A negative count makes book and passBlock leave the counter alone and ICHK00 answer 0, until
  // ICLR00 sets it to 0 again.
  if (CatalogueEntry* entry = catalogueEntry(INDU)) entry->transferCount = -1;
  return 0;
}

std::int64_t ICHK00(std::int64_t INDU, std::int64_t ISTA) {
  const CatalogueEntry* entry = catalogueEntry(INDU);
  CatalogueEntry* counting = catalogueEntry(ISTA);
  if (entry == nullptr || counting == nullptr || entry->transferCount < 0) return 0;
  // Handing out the count also resets it, so a second call reports just what moved in between.
  return std::exchange(counting->transferCount, 0);
}

std::int64_t IUST00(std::int64_t INDU) {
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr) return 0;
  if (entry->transferCount >= 0) entry->transferCount = 0;
  return entry->length < 0 ? -entry->length : entry->length;
}

std::int64_t ICMT00(std::int64_t INDU) {
  const CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr || entry->organisation != 2) return 0;
  std::int64_t errorNumber = 0, status = 0;
  CioCommit(entry->handle, errorNumber, status);
  return status;
}

std::int64_t ICLS00(std::int64_t INDU) {
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr || entry->handle < 0) return 0;
  // The handle is given up before the close, so a second call answers 0 and cannot close a handle
  // that has been given out again, even when this close fails.
  const std::int64_t handle = std::exchange(entry->handle, -1);
  if (entry->organisation != 2) {
    const int status = CLOSUN(static_cast<int>(handle));
    return status > 0 ? -status : status;
  }
  std::int64_t errorNumber = 0, status = 0;
  CioClose(handle, errorNumber, status);
  return status;
}

std::int64_t IFDR00(std::int64_t IDIR, std::int64_t IUNIT, std::int64_t IREC,
                    std::span<std::int64_t> BUF, std::int64_t NW) {
  const auto words =
      BUF.first(std::min(static_cast<std::size_t>(std::max<std::int64_t>(NW, 0)), BUF.size()));
  const int unit = static_cast<int>(IUNIT);
  if (IDIR == 1) return writeDirectRecord(unit, IREC, std::as_bytes(words));
  if (IDIR != 2) return -999;
  const int status = readDirectRecord(unit, IREC, std::as_writable_bytes(words));
  // Both codes mean that the record is not there and become -3. Other codes go out as they are,
  // without the change of sign that the sequential calls make.
  return status == ioEndOfFile || status == ioNoSuchRecord ? nothingThere : status;
}

}  // namespace quandel
