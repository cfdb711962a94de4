// md_file_table.h: what the data handling system knows of each of its open files.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "database/storage/file_saving.h"
#include "database/storage/scratch_state.h"

namespace quandel {

// One physical file. An entry is known by the index INDU = 19 (number - 1) + 1.
struct CatalogueEntry {
  std::int64_t length = 0;    // words; negative: not measured, the highest word reached so far
  std::int64_t position = 1;  // next word of a sequential file
  std::int64_t unit = 0;
  std::int64_t sectorSize = 0;      // words
  std::int64_t organisation = 0;    // 1 sequential, 2 direct
  std::int64_t transferCount = -1;  // counts words while not negative
  std::int64_t handle = -1;         // descriptor, or unit of a sequential file
  bool isLocked = false;            // no other program can write to it
};

// One data base file (MD-file), or behind them one save file.
struct MdFileEntry {
  CatalogueEntry packet;
  std::int64_t extensionLink = 0;  // 19 x number of the file that continues this one: negative
                                   // before that one is open, positive while it is; 0 none
  std::int64_t tapeFlag = 0;
  std::int64_t transferCount = -1;
  std::int64_t precision =
      0;  // 1000 x integer type (2: 64 bits, 1: 4 bytes) + words per REAL*8 value
  std::int64_t sectorSize = 0;   // positive: through the buffers; negative: direct transfers
  std::int64_t lengthLimit = 0;  // file words; negative: protected against writing; 0: not open
  std::int64_t unit = 0;         // positive: the file keeps an allocation account
  std::int64_t endOfData = 0;    // highest file word written
  std::int64_t headVersion = 0;  // another one whenever packets may have come or another file
  bool isScratch = false;        // the file goes when it is closed
  std::string name;              // the file's full name
  FileSaving saving;
  ScratchState scratch;

  bool isEstablished() const { return lengthLimit != 0; }
  bool isOpen() const { return lengthLimit != 0 && endOfData != 0; }
  std::int64_t integerType() const { return precision / 1000; }
  std::int64_t wordsPerValue() const { return precision % 1000; }
};

struct MdFileControlTable {
  std::vector<MdFileEntry> entries;  // data base files 1 to NMDF, then the save files, then others
  std::int64_t NWR = 0;              // buffer size of the start
  std::int64_t headVersions = 0;     // given out so far
  // Of the last savings of the data bases that this run has made anew: their extensions may go,
  // too.
  std::vector<std::int64_t> replacedSavings;
  std::string refusal;  // why the last file that was refused did not open, for the user
};
extern MdFileControlTable MDFILES;

constexpr std::int64_t entryLength = 19;
// The indexes by which data base file `file` is known: of its header, and of its catalogue entry.
constexpr std::int64_t headerIndex(std::int64_t file) { return entryLength * file; }
constexpr std::int64_t catalogueIndex(std::int64_t file) { return entryLength * (file - 1) + 1; }

// The entry of data base file `file` (modulo 2^30), null outside 1 to NMDF.
MdFileEntry* mdFile(std::int64_t file);
// Whether its integers take 4 bytes each.
bool hasShortIntegers(std::int64_t fileNumber);
// The file number of `file`, modulo 2^30.
constexpr std::int64_t fileNumber(std::int64_t file) { return file % (std::int64_t{1} << 30); }
// The number of the entry whose index is `entryIndex` (any of its words).
constexpr std::int64_t numberOfIndex(std::int64_t entryIndex) {
  return (entryIndex - 1) / entryLength + 1;
}
// The entry whose index is `entryIndex` (any of its words), null when there is none.
CatalogueEntry* catalogueEntry(std::int64_t entryIndex);

}  // namespace quandel
