/*
 * Fills the file table at the start of a run, writes the first head chains and answers enquiries
 * about a file's number format and sector size. MDOP00 has to come first, because it empties the
 * table and sets NMDF; SAOP00 then puts the save files behind those entries, and MDHD00 writes
 * heads for the data base files that MDOP00 established. All three return at once when DHSPAR.IERR
 * is already negative. The enquiries read the precision and sector size stored in the entries.
 */
#include <algorithm>
#include <array>
#include <string_view>

#include "database/storage/allocation_accounts.h"
#include "database/storage/error_reports.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/work_arrays.h"

namespace quandel {

void printOpenedFile(std::int64_t number, std::int64_t unit, std::int64_t limit,
                     std::int64_t sectorSize) {
  ReportLine(5)
      .text("MD-FILE")
      .integer(number, 5)
      .text(" OPENED ON UNIT")
      .integer(unit, 4)
      .text(" WITH INDEX")
      .integer(catalogueIndex(number), 4)
      .text(" MAX LENGTH=")
      .integer(limit, 15)
      .text(" WORDS")
      .text(" AND BLOCKSIZE=")
      .integer(sectorSize, 6)
      .print();
}

namespace {

// Each entry counts as 19 words, so an empty table gives 1 and one entry gives 20: the index that
// the next entry will have.
std::int64_t nextFreeWord() { return entryLength * std::ssize(MDFILES.entries) + 1; }

void printReserved(std::string_view kind, std::int64_t number, std::int64_t index) {
  ReportLine(5)
      .text(kind)
      .integer(number, 5)
      .text(" RESERVED IO PACKET")
      .text(" WITH INDEX")
      .integer(index, 4)
      .print();
}

// Entries from `first` on (counted from 0) are given up with their files.
void releaseEntries(std::size_t first) {
  // The files are closed while their entries still exist, since ICLS00 is given an index into the
  // table; only then is the table cut.
  for (std::size_t i = MDFILES.entries.size(); i > first; --i) {
    (void)ICLS00(catalogueIndex(static_cast<std::int64_t>(i)));  // work files of an earlier start
  }
  // The minimum keeps resize from adding blank entries when the table is already shorter than
  // `first`.
  MDFILES.entries.resize(std::min(first, MDFILES.entries.size()));
}

}  // namespace

void MDOP00(std::int64_t NMDF, std::int64_t& NWR, std::span<const std::int64_t> MNWS,
            std::span<const std::int64_t> IUNIT, std::span<std::int64_t> MAXLEN) {
  if (DHSPAR.IERR < 0) return;
  releaseEntries(0);
  DHSPAR.NWR = MDFILES.NWR = NWR;
  DHSPAR.NMDF = NMDF;
  for (std::int64_t number = 1; number <= NMDF; ++number) {
    const auto i = static_cast<std::size_t>(number - 1);
    // A sector size of 1 stands for the buffer size NWR, and a negative one marks direct
    // transfers. The catalogue gets the plain size, while the entry keeps MNWS[i] as given.
    const std::int64_t sectorSize = MNWS[i] == 1 ? NWR : std::abs(MNWS[i]);
    std::int64_t unit = std::abs(IUNIT[i]);
    // Unit 0 only reserves a place, so that later files keep their numbers. Its length limit stays
    // 0, which makes isEstablished() false, and a sector size of 0 is accepted here because the
    // check comes later.
    if (unit == 0) {
      // This must run before the entry is added, or the printed index would be that of the
      // following one.
      if (DHSPAR.IPSWMD >= 0) printReserved("MD-FILE", number, nextFreeWord());
      MdFileEntry& file = MDFILES.entries.emplace_back();
      file.precision = DHSPAR.NIPRL;
      file.sectorSize = MNWS[i];
      MAXLEN[i] = 0;
      continue;
    }
    if (sectorSize == 0) {
      ReportLine(5)
          .text("*** MNWS(I)=0 I=")
          .integer(number, 5)
          .text(" ILLEGAL FOR STANDARD VERSION ***")
          .print();
      endInError("MDOP00", -6, wideErrorFlag);
      return;
    }
    std::int64_t index = unit;
    if (const std::int64_t status = ICAD00(index, sectorSize, MAXLEN[i]); status < 0) {
      ReportLine(5)
          .text("*** FILE NOT ESTABLISHED. STATUS:")
          .integer(status, 5)
          .text(" WORDS ***")
          .print();
      endInError("MDOP00", -1, wideErrorFlag);
      return;
    }
    // A successful ICAD00 has left the new file's entry at the end of the table.
    MdFileEntry& file = MDFILES.entries.back();
    file.transferCount = 0;
    // The thousands are set to 2 for 64-bit integers and the words per value are kept: NIPRL 1002
    // becomes 2002.
    file.precision = 2000 + DHSPAR.NIPRL % 1000;
    file.sectorSize = MNWS[i];
    file.lengthLimit = MAXLEN[i];
    file.unit = IUNIT[i];
    file.isScratch = true;
    if (DHSPAR.IPSWMD >= 0) printOpenedFile(number, unit, MAXLEN[i], sectorSize);
  }
  // The table's words come off the work area first. With LENGT 10000 and two entries, room is
  // 10000 - 39 + 1 = 9962; at NWR 512 a buffer takes 517 words, so 19 fit and the start goes on.
  const std::int64_t room = DHSPAR.LENGT - nextFreeWord() + 1;
  constexpr std::int64_t controlWords = 5, fewestBuffers = 3;
  if (room / (NWR + controlWords) < fewestBuffers) {
    ReportLine(5)
        .text("*** BUFFER AREA")
        .integer(room, 8)
        .text(" WORDS TOO SMALL FOR")
        .text(" BUFFER SIZE")
        .integer(NWR + controlWords, 6)
        .text(" WORDS ***")
        .print();
    endInError("MDOP00", -2, wideErrorFlag);
  }
  CDSTATE.direction = 2;
}

void SAOP00(std::int64_t NSF, std::span<std::int64_t> NWS, std::span<const std::int64_t> IUNIT) {
  if (DHSPAR.IERR < 0) return;
  // Only entries behind the data base files go, so save files can be set up anew without touching
  // what MDOP00 made.
  releaseEntries(static_cast<std::size_t>(std::max<std::int64_t>(DHSPAR.NMDF, 0)));
  DHSPAR.NSF = NSF;
  for (std::int64_t number = 1; number <= NSF; ++number) {
    const auto i = static_cast<std::size_t>(number - 1);
    if (IUNIT[i] == 0) {
      if (DHSPAR.IPSWSA >= 0) printReserved("SAVE-FILE", number, nextFreeWord());
      MDFILES.entries.emplace_back().sectorSize = NWS[i];
      continue;
    }
    // ICAD00 takes the unit in `index` and hands back the entry's index there, which the report
    // and ICLR00 use below.
    std::int64_t index = -IUNIT[i], limit = 0;  // negative: a sequential file
    if (ICAD00(index, NWS[i], limit) < 0) {
      endInError("SAOP00", -1, wideErrorFlag);
      return;
    }
    MdFileEntry& file = MDFILES.entries.back();
    // The limit that came back, not the sign of the unit, decides whether the file is treated as a
    // tape.
    const bool isSequential = limit == largestSequentialFile;
    file.tapeFlag = isSequential ? -1 : 0;
    file.sectorSize = NWS[i];
    file.lengthLimit = limit;
    file.unit = IUNIT[i];
    if (DHSPAR.IPSWSA >= 0) {
      ReportLine line(5);
      line.text("SAVE-FILE")
          .integer(number, 5)
          .text(" OPENED ON UNIT")
          .integer(std::abs(IUNIT[i]), 4)
          .text(" WITH INDEX")
          .integer(index, 4);
      if (isSequential) {
        line.text(" ON MAGNETIC TAPE").text(" WITH BLOCKSIZE=");
      } else {
        line.text(" MAX LENGTH=").integer(limit, 15).text(" WORDS").text(" AND BLOCKSIZE=");
      }
      line.integer(NWS[i], 6).text(" WORDS").print();
    }
    ICLR00(index);
  }
}

void MDHD00() {
  if (DHSPAR.IERR < 0) return;
  for (std::int64_t number = 1; number <= DHSPAR.NMDF; ++number) {
    const MdFileEntry* file = mdFile(number);
    // Reserved files have nowhere to write yet, and files with direct transfers get no head.
    if (file == nullptr || !file->isEstablished() || file->sectorSize < 0) continue;
    // Each write moves `at` on: "SCRATCH" takes 3 + 6 half-words, so the next packet begins at 10.
    // "ALLOCATE" takes 3 + 21, which puts "IEND" at 34, or at 10 when there is no account.
    HalfWordPosition at(1);
    // The 2 lands in block[3], where storeEndOfData looks for the integer type, and the two zeros
    // in block[4] and block[5], where it later stores the end of data.
    writeHeadPacket(number, at, "SCRATCH",
                    std::array{static_cast<std::int32_t>(file->endOfData),
                               static_cast<std::int32_t>(file->precision), std::int32_t{2},
                               std::int32_t{0}, std::int32_t{0}});
    const auto i = static_cast<std::size_t>(number - 1);
    if (i < ACCOUNTS.files.size() && ACCOUNTS.files[i].state > 0) {
      const AllocationAccount& account = ACCOUNTS.files[i];
      // Nothing was given back yet.
      const std::int64_t words[] = {account.state, account.ISAV, 0, 0, account.IPL1, account.IPL2,
                                    account.IPLU,  account.IPRFI};
      // Eight 64-bit fields fill the first 16 half-words, and the last four stay zero.
      std::array<std::int32_t, 20> contents{};
      for (std::size_t word = 0; word < std::size(words); ++word)
        setWideField(contents, 2 * word + 1, words[word]);
      writeHeadPacket(number, at, "ALLOCATE", contents);
    }
    writeHeadPacket(number, at, "IEND", endPacket);
  }
}

// --- enquiries ------------------------------------------------------------------------------

namespace {

const MdFileEntry* askedFile(std::string_view routine, std::int64_t fileNumber) {
  // mdFile takes numbers modulo 2^30, so 2^30 + 1 would pass as file 1; comparing the full number
  // first rejects it.
  const MdFileEntry* file = fileNumber > DHSPAR.NMDF ? nullptr : mdFile(fileNumber);
  if (file == nullptr) endInError(routine, -1, wideErrorFlag);
  return file;
}

}  // namespace

std::int64_t MDIP02(std::int64_t IFILE) {
  const MdFileEntry* file = askedFile("MDIP02", IFILE);
  return file == nullptr ? 0 : file->integerType();
}

std::int64_t MDPR02(std::int64_t IFILE) {
  const MdFileEntry* file = askedFile("MDPR02", IFILE);
  return file == nullptr ? 0 : file->wordsPerValue();
}

// Gives the sector size in values, so 512 words at 2 words per value give 256, and a negative size
// keeps its sign. 0 is left for a file that is unknown or not established.
std::int64_t NWSI02(std::int64_t IFILE) {
  const MdFileEntry* file = askedFile("NWSI02", IFILE);
  if (file == nullptr) {
    ReportLine(5).text(" IFILE=").integer(IFILE, 5).print();
    return 0;
  }
  if (!file->isEstablished()) return 0;
  const std::int64_t wordsPerValue = file->wordsPerValue();
  const std::int64_t values =
      wordsPerValue > 1 ? file->sectorSize / wordsPerValue : file->sectorSize;
  // A sector size of 1 at 2 words per value divides to 0; 1 is returned so that it does not look
  // like a missing file.
  return values == 0 ? 1 : values;
}

}  // namespace quandel
