#include "database/storage/md_files.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <filesystem>
#include <string_view>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/stored_free_areas.h"
#include "database/storage/text_record.h"
#include "database/storage/word_transfer.h"
#include "database/storage/work_arrays.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/file_names.h"
#include "platform/file_rights.h"

namespace quandel {
namespace {

constexpr std::int64_t direct = 2;  // organisation
constexpr std::int64_t mostWordsPerValue = 999;

// --- status keywords ------------------------------------------------------------------------

enum CatalogueMode : std::int64_t {
  createNew = 1,
  useOld = 2,
  oldOrNew = 3,
  temporary = 5,
  readOnly = 6
};
enum class Head { Untouched, Read, ReadForRestart, WriteNew, WriteStatus };

struct OpenKeyword {
  std::string_view word;
  CatalogueMode mode;
  Head head;
};
constexpr OpenKeyword openKeywords[] = {
    {"NEW", createNew, Head::WriteNew},
    {"OLD", useOld, Head::Read},
    {"EXTEND", useOld, Head::Read},
    {"READ", readOnly, Head::Read},
    {"RESTART", useOld, Head::ReadForRestart},
    {"ANY", oldOrNew, Head::Untouched},
    {"UNKNOWN", oldOrNew, Head::WriteStatus},
    {"SCRATCH", temporary, Head::WriteStatus},
    {"EMPTY", oldOrNew, Head::WriteStatus},
};

// Any other word opens a file that exists and leaves it as it is.
OpenKeyword openKeyword(std::string_view status) {
  const std::string_view word = trimmed(status);
  const auto found = std::ranges::find(openKeywords, word, &OpenKeyword::word);
  return found != std::end(openKeywords) ? *found : OpenKeyword{word, useOld, Head::Untouched};
}

std::string_view catalogueFailure(std::int64_t status) {
  switch (status) {
    case -7:
      return "     File space not available.";
    case -10:
      return "     File locked by another user.";
    case -11:
      return "     File not found.";
    case -12:
      return "     File already exist.";
    case -13:
      return "     File could not be created.";
    case -14:
      return "     File specification in error.";
    case -15:
      return "     File protection violation.";
    case -16:
      return "     File rename failed.";
    case -17:
      return "     File name too long.";
    case -18:
      return "     File is protected or read only.";
    default:
      return {};
  }
}

// --- opening one file -----------------------------------------------------------------------

void fail(std::string_view routine, std::int64_t code) { endInError(routine, code, wideErrorFlag); }

void printNameAndStatus(std::string_view name, std::string_view status) {
  ReportLine().text(" NAME   ").text(trimmed(name)).text(" STATUS ").text(status).print();
}

// Forgets a file without writing to it.
void abandon(std::int64_t number) {
  MdFileEntry& file = *mdFile(number);
  if (file.isEstablished()) {
    dropBlocks(headerIndex(number));
    forgetSaving(number);
    (void)ICLS00(catalogueIndex(number));  // nothing was written, nothing can be lost
    forgetAccount(number);
  }
  file.precision = file.sectorSize = file.lengthLimit = file.endOfData = file.headVersion = 0;
  file.isScratch = false;
}

// The same for the files of a chain, whose extensions are again those that are not opened yet.
void abandonAll(std::span<const std::int64_t> numbers) {
  for (const std::int64_t number : numbers) {
    mdFile(number)->extensionLink = -std::abs(mdFile(number)->extensionLink);
  }
  for (const std::int64_t number : numbers) abandon(number);
}

struct Opening {
  std::int64_t number;
  std::int64_t unit;  // positive: the file keeps an allocation account
  OpenKeyword keyword;
  bool isResultsFile = false;
  bool isEmpty = false;
  std::string extensionName;  // of the file that continues this one
  // What tells this file and its extension from copies of them; 0 unknown, as in older files, which
  // have the name alone under which they were made.
  std::array<std::int32_t, 2> marks{};
  std::string madeAs = {};

  // Of an extension:
  std::int64_t continued = 0;                    // the number of the file that it continues
  std::string ownName = {};                      // as that file has it
  std::array<std::int32_t, 2> marksBefore = {};  // of that file
  std::string madeAsBefore = {};
};

bool isProtected(const MdFileEntry& file) { return file.lengthLimit < 0; }

void protect(MdFileEntry& file) {
  file.lengthLimit = -std::abs(file.lengthLimit);
  say(asError, "Only Reading is allowed from existing file ");
}

// A saving was interrupted, and what it has left cannot be taken over.
bool refuseInterrupted(std::int64_t number, int errorNumber, std::string& status) {
  status = "ERROR";
  fail("MAOP02", openFailureCode(errorNumber));
  const FileSaving& saving = mdFile(number)->saving;
  std::string reason = openFailureText(errorNumber);
  if (saving.found.kind == ChangesFound::Damaged) {
    const std::int64_t there = saving.found.wordsThere, all = saving.found.words;
    reason = there < all ? "Only " + std::to_string(8 * there) + " of its " +
                               std::to_string(8 * all) + " bytes are there."
                         : "It is damaged.";
  }
  MDFILES.refusal = errorNumber == EAGAIN ? reason
                                          : "An interrupted saving cannot be completed with " +
                                                changeFileName(saving.path) + ": " + reason;
  printLine(" *** " + MDFILES.refusal);
  return false;
}

// The file of somebody else's data base would be lost with the next new extension of its name.
bool refuseForeignExtension(const std::string& name, std::string& status) {
  status = "ERROR";
  MDFILES.refusal = resolveNewFileName(name).path +
                    " is there, and may belong to another data base. Choose another name, or "
                    "remove the file when no data base needs it.";
  printLine(" *** " + MDFILES.refusal);
  fail("MAOP02", -205);
  return false;
}

// Whether a new file is an extension with the name of one that belongs to another data base. Else
// it can be used by those who may use its data base.
bool isForeignExtension(std::int64_t number, const std::string& name) {
  const auto continued = std::ranges::find_if(MDFILES.entries, [&](const MdFileEntry& file) {
    return file.isOpen() && std::abs(file.extensionLink) == entryLength * number;
  });
  if (continued == MDFILES.entries.end()) return false;
  const std::int64_t first = firstOfChain(continued - MDFILES.entries.begin() + 1);
  const std::string& dataBase = mdFile(first)->saving.path;
  takePlaceOf(resolveNewFileName(name).path, dataBase);
  return !mayReplaceExtension(name, dataBase);
}

// Finds the physical file and fills the entry. False after a report.
bool catalogueFile(const Opening& opening, std::int64_t& words, const std::string& name,
                   std::string& answer) {
  MdFileEntry& file = *mdFile(opening.number);
  const std::int64_t number = opening.number;
  if (file.isOpen()) {
    printBlankLines(1);
    ReportLine().text(" *** File is open, IFILE:").integer(number, 5).print();
    fail("MAOP02", -208);
    return false;
  }
  if (words == 0) {
    ReportLine(5)
        .text("*** NWS=0 I=")
        .integer(number, 5)
        .text(" ILLEGAL FOR STANDARD VERSION ***")
        .print();
    fail("MAOP02", -206);
    return false;
  }
  const std::int64_t sectorSize = words == 1 ? DHSPAR.NWR : std::abs(words);
  std::string formerFile;
  if (opening.keyword.mode == createNew) {
    if (isForeignExtension(number, name)) return refuseForeignExtension(name, answer);
    if (const std::int64_t status = DAOP00(name, createNew, &formerFile); status < 0) {
      std::string line = ReportLine().text("     RENAME failed, IER = ").integer(status, 10).str();
      PRLN00(line);
      fail("MAOP02", -205);
      return false;
    }
  }

  abandon(number);  // established, but never written
  const std::int64_t unit = std::abs(opening.unit);
  std::int64_t mode = opening.keyword.mode, limit = 0;
  const std::int64_t status =
      ICAT00(catalogueIndex(number), sectorSize, limit, unit, trimmed(name), mode, direct);
  if (status < 0) {
    DHSPAR.IERR = status;
    if (DHSPAR.IPSWMD != -1) {
      ReportLine()
          .text(" *** MD-FILE")
          .integer(number, 5)
          .text(" NOT OPENED. UNIT")
          .integer(unit, 4)
          .text(" INDEX")
          .integer(catalogueIndex(number), 5)
          .text(" STATUS:")
          .integer(status, 5)
          .print();
      printNameAndStatus(name, answer);
    }
    if (const std::string_view cause = catalogueFailure(status); !cause.empty()) printLine(cause);
    answer = "ERROR";
    return false;
  }
  if (DHSPAR.IPSWMD >= 0) {
    printOpenedFile(number, unit, limit, sectorSize);
    printNameAndStatus(name, answer);
  }

  if (words != 1) words = words < 0 ? -sectorSize : sectorSize;
  renewHead(number);
  file.transferCount = -1;
  file.precision = DHSPAR.NIPRL;
  file.sectorSize = words;
  file.lengthLimit = limit;
  file.unit = opening.unit;
  file.endOfData = 0;
  file.isScratch = opening.keyword.mode == temporary;
  file.name = trimmed(name);
  if (limit == largestSequentialFile) {
    printBlankLines(1);
    printLine(" *** ADDRESSABLE FILE ON MAGNETIC TAPE ILLEGAL FOR STANDARD VERSION ***");
    fail("MAOP02", -203);
    return false;
  }
  const bool isForReading = opening.keyword.mode == readOnly || mode == readOnly;
  if (opening.keyword.mode == readOnly) {
    file.lengthLimit = -limit;
  } else if (isForReading) {
    protect(file);
  }
  if (file.isScratch || words < 0) return true;
  const int failure = keepFile(number, trimmed(name), isForReading);
  file.saving.formerFile = formerFile;
  return failure == 0 || refuseInterrupted(number, failure, answer);
}

// --- reading a head -------------------------------------------------------------------------

// A head that cannot be trusted: nothing more is read from the file.
bool refuseHead(std::string& status, std::string reason) {
  status = "ERROR";
  MDFILES.refusal = trimmedBoth(std::string_view(reason).substr(reason.find_first_not_of(" *")));
  fail("MAOP02", -204);
  printLine(reason);
  PRLN00(reason);
  return false;
}

bool refuseIdentification(std::int64_t number, std::string& status) {
  return refuseHead(status, ReportLine()
                                .text(" *** Integer data type in file:")
                                .integer(number, 5)
                                .text(" cannot be processed by this library version.")
                                .str());
}

bool refusePacket(std::int64_t number, const HeadPacket& packet, std::string& status) {
  return refuseHead(status, ReportLine()
                                .text(" *** Control packet ")
                                .text(packet.keyword)
                                .text(" at half-word ")
                                .text(std::to_string(packet.start.value))
                                .text(" is damaged in file: ")
                                .text(mdFile(number)->name)
                                .str());
}

std::string_view lastPart(std::string_view name) {
  return name.substr(name.find_last_of("/\\") + 1);
}

// The name without folders that a "FILENAME" packet has; empty for others.
std::string nameInHead(std::int64_t number, const HeadPacket& packet) {
  std::vector<std::int32_t> block;
  if (packet.keyword != "FILENAME" || !readHeadBlock(number, packet, block)) return {};
  const std::span record = std::span(block).subspan(1);
  SWTX02(number, record);
  const UnpackedText name = unpackText(record);
  return name.accepted ? std::string(lastPart(trimmed(name.text))) : std::string();
}

// An extension is made for one file: it has no results of its own, and keeps the name under which
// it was made. Any other file would be written over.
bool isExtension(const Opening& opening, const HeadPacket& packet) {
  if (packet.keyword == "RESULTS") return false;
  const std::string name = nameInHead(opening.number, packet);
  return name.empty() || equalIgnoringCase(name, lastPart(opening.ownName));
}

bool refuseExtension(std::int64_t number, std::string& status) {
  return refuseHead(status, ReportLine()
                                .text(" *** File is no extension of this data base: ")
                                .text(mdFile(number)->name)
                                .str());
}

struct Identification {
  std::int64_t precision = 0;
  std::int64_t endOfData = 0;
  std::int64_t savingNumber = 0;
  bool isKnown = false;  // this version can read the file
};

Identification readIdentification(std::span<const std::int32_t> block) {
  Identification result;
  if (block.size() < 3 || block.size() > 10) return result;
  const std::int64_t wordsPerValue = block[2];
  const std::int64_t integerType = block.size() == 3 ? 1 : block[3];
  result.savingNumber = savingNumber(block);
  if (integerType == 1) {
    result.precision = 1000 + wordsPerValue;
    result.endOfData = (std::int64_t{block[1]} + 1) / 2;
  } else if (block.size() == 4) {
    result.precision = wordsPerValue;
    result.endOfData = block[1];
  } else {
    result.precision = 2000 + wordsPerValue;
    result.endOfData = block.size() == 5 ? block[4] : wideField(block, 5);
  }
  result.isKnown = (integerType == 1 || integerType == 2) && wordsPerValue >= 0 &&
                   wordsPerValue <= mostWordsPerValue && result.endOfData >= 0 &&
                   result.endOfData <= largestDirectFile;
  return result;
}

// A file that is shorter than its head says has lost data. What is left can be read; words behind
// it are reported as missing instead of read as zeros.
void checkPhysicalLength(MdFileEntry& file) {
  const std::int64_t held = std::max<std::int64_t>(file.packet.length, 0);
  if (file.endOfData <= DHSPAR.NWR || file.endOfData <= held + 1) return;
  ReportLine().text(" *** File is shorter than its end of data: ").text(file.name).print();
  say(asError,
      {"ERROR: THE END OF THIS DATA BASE FILE IS CUT OFF, AND THE DATA IN IT ARE LOST:", "{}"},
      file.name);
  file.endOfData = std::max(held, DHSPAR.NWR);
  protect(file);
}

// The account is read from its packet; a file that may not be written gets one that hands out
// nothing.
bool readAccountOf(const Opening& opening, std::string_view status, const HeadPacket& packet) {
  const MdFileEntry& file = *mdFile(opening.number);
  std::int64_t size = file.lengthLimit;
  HalfWordPosition position = packet.start;
  ALMD03(opening.number, DHSPAR.NWR, opening.unit, size, isProtected(file) ? "READ" : status,
         position);
  if (DHSPAR.IERR >= 0) return true;
  fail("MAOP02", DHSPAR.IERR);
  return false;
}

bool readExtension(Opening& opening, const HeadPacket& packet, std::string& status) {
  MdFileEntry& file = *mdFile(opening.number);
  std::vector<std::int32_t> block;
  if (!readHeadBlock(opening.number, packet, block))
    return refusePacket(opening.number, packet, status);
  UnpackedText name;
  if (block.size() > 5) {
    const std::span record = std::span(block).subspan(5);
    SWTX02(opening.number, record);
    name = unpackText(record);
  }
  if (!name.accepted || isBlank(name.text) || block[1] <= DHSPAR.NWR) {
    return refusePacket(opening.number, packet, status);
  }
  file.lengthLimit = isProtected(file) ? -std::int64_t{block[1]} : block[1];
  opening.extensionName = trimmed(name.text);
  opening.marks = {block[2], block[3]};
  return true;
}

// The chain of packets of an "OLD", "EXTEND" or "READ" file. False after a report.
bool readFileHead(Opening& opening, std::string& status) {
  const std::int64_t number = opening.number;
  opening.extensionName.clear();
  MdFileEntry& file = *mdFile(number);
  file.endOfData = DHSPAR.NWR;  // so that the head can be read
  HalfWordPosition at(1);
  bool isIdentified = false;
  Identification identity;
  int packets = 0;
  for (;; ++packets) {
    HeadPacket packet;
    const bool found = packets < mostHeadPackets && readHeadPacket(number, at, packet);
    if (DHSPAR.IERR < 0) {
      fail("MAOP02", DHSPAR.IERR);
      return false;
    }
    if (!found) {
      // Without an identification this is no head of ours, and the file stays as it is.
      const bool isHead = isIdentified || packet.keyword == "DARVIK";
      if (isHead && (packet.isDamaged || packets == mostHeadPackets))
        return refusePacket(number, packet, status);
      break;
    }
    if (packet.keyword == "DARVIK") {
      std::vector<std::int32_t> block;
      if (readHeadBlock(number, packet, block)) identity = readIdentification(block);
      if (!identity.isKnown) return refuseIdentification(number, status);
      isIdentified = true;
      file.precision = identity.precision;
      file.saving.number = identity.savingNumber;
      // The head itself may reach behind the end of data, and continue anywhere before it.
      file.endOfData = std::max(identity.endOfData, DHSPAR.NWR);
      opening.isEmpty =
          opening.keyword.word == "OLD" &&
          (identity.endOfData <= packet.next().value || identity.endOfData <= DHSPAR.NWR);
    } else if (!opening.ownName.empty() && !isExtension(opening, packet)) {
      return refuseExtension(number, status);
    } else if (packet.keyword == "ALLOCATE") {
      if (opening.unit > 0 && !readAccountOf(opening, "OLD", packet)) return false;
    } else if (packet.keyword == "RESULTS") {
      if (DHSPAR.IPSWMD > 0) {
        ReportLine(5)
            .text("MD-FILE")
            .integer(number, 5)
            .text(" Is Darvik direct access Results file.")
            .print();
      }
      opening.isResultsFile = true;
    } else if (packet.keyword == "EXTEND") {
      if (!readExtension(opening, packet, status)) return false;
    } else if (packet.keyword == "FILENAME") {
      opening.madeAs = nameInHead(number, packet);
    } else if (packet.keyword != "IEXT") {
      at = packet.next();
      break;
    }
    at = followingPacket(number, packet);
  }
  if (!isIdentified) return opening.ownName.empty() || refuseExtension(number, status);
  // A run that ended early left 0; the head was written all the same.
  file.endOfData = identity.endOfData > 0 ? identity.endOfData : wordOf(at + -1).value;
  checkPhysicalLength(file);
  // Behind its end of data an interrupted run may have left blocks that nobody needs.
  file.saving.savedWords = std::min(file.saving.savedWords, file.endOfData);
  if (file.integerType() == 1 && !isProtected(file)) {
    // Its head counts half-words in 4 bytes.
    constexpr std::int64_t shortLimit = (std::int64_t{1} << 30) - 1;
    file.lengthLimit = std::min(file.lengthLimit, shortLimit);
  }
  return true;
}

bool readHeadForRestart(Opening& opening, std::string& status) {
  const std::int64_t number = opening.number;
  MdFileEntry& file = *mdFile(number);
  file.endOfData = DHSPAR.NWR;
  HeadPacket packet;
  for (HalfWordPosition at(1); readHeadPacket(number, at, packet); at = packet.next()) {
    if (packet.keyword == "DARVIK") {
      std::vector<std::int32_t> block;
      if (!readHeadBlock(number, packet, block) || block.size() < 3)
        return refuseIdentification(number, status);
      const bool isWide = block.size() >= 5 && block[3] == 2;
      file.precision = isWide ? 2000 + block[2] : block[2];
      const std::int64_t end = !isWide             ? block[1]
                               : block.size() == 5 ? block[4]
                                                   : wideField(block, 5);
      if (end < 0 || end > largestDirectFile || file.wordsPerValue() < 0)
        return refuseIdentification(number, status);
      opening.isEmpty = end <= packet.next().value;
      file.endOfData = std::max(end, DHSPAR.NWR);
    } else if (packet.keyword != "FILENAME") {
      break;
    }
  }
  return packet.keyword != "ALLOCATE" || opening.unit <= 0 ||
         readAccountOf(opening, "RESTART", packet);
}

// --- writing a head -------------------------------------------------------------------------

// The first packet is the identification, under the keyword of the file's kind.
bool writeFileHead(const Opening& opening, const std::string& fileName) {
  const std::int64_t number = opening.number;
  MdFileEntry& file = *mdFile(number);
  const bool isNew = opening.keyword.head == Head::WriteNew;
  const auto wordsPerValue = static_cast<std::int32_t>(file.wordsPerValue());
  file.precision = 2000 + wordsPerValue;

  HalfWordPosition at(1);
  const std::array<std::int32_t, 6> identification{0, wordsPerValue, 2, 0, 0,
                                                   0};  // nothing written yet
  writeHeadPacket(number, at, isNew ? "DARVIK" : opening.keyword.word, identification);
  if (isNew) {
    constexpr std::size_t nameCharacters = 80;
    std::array<std::int32_t, maximumTextElements> name{};
    packText(padded(fileName, nameCharacters), name);
    writeHeadPacket(number, at, "FILENAME", name);
  }
  if (opening.unit > 0) {
    std::int64_t size = file.lengthLimit;
    ALMD03(number, DHSPAR.NWR, opening.unit, size, opening.keyword.word, at);
  }
  writeHeadPacket(number, at, "IEND", endPacket);
  if (DHSPAR.IERR >= 0) return true;
  fail("MAOP02", DHSPAR.IERR);
  return false;
}

// --- extensions -----------------------------------------------------------------------------

// Whether the file that an older data base was copied from stands beside it, with the same
// extension.
bool hasOriginal(const MdFileEntry& copy, const std::string& madeAs, const std::string& extension) {
  const ResolvedName original = resolveFileName(folderOfFile(copy.saving.path) + madeAs);
  return !madeAs.empty() && original.exists && !CioIsAt(copy.packet.handle, original.path) &&
         namesExtension(original.path, extension);
}

// Whether another data base beside this one continues in the same state of the extension, and this
// one was not made under its name: in a folder that was copied as a whole, no mark tells them
// apart.
bool isCopyBesideItsOriginal(const Opening& opening) {
  const std::string& own = mdFile(opening.continued)->saving.path;
  const FileSaving& extension = mdFile(opening.number)->saving;
  if (lastPart(own) == lastPart(opening.madeAsBefore)) return false;
  std::error_code unreadable, unknown;
  const std::string folder = folderOfFile(own);
  std::filesystem::directory_iterator entry(folder.empty() ? "." : folder, unreadable);
  for (; !unreadable && entry != end(entry); entry.increment(unreadable)) {
    const std::string path = entry->path().string();
    if (equalIgnoringCase(extensionOfFile(path), extensionOfFile(own)) &&
        entry->is_regular_file(unknown) &&
        !CioIsAt(mdFile(opening.continued)->packet.handle, path) &&
        savingNumberOf(path) == extension.number && namesExtension(path, extension.path))
      return true;
  }
  return false;
}

// What keeps an extension from being written; empty when nothing does. Whoever copies a data base
// alone, or sends one that names a file of somebody else, must not change that file.
std::string whyNotWritten(const Opening& opening) {
  const MdFileEntry& file = *mdFile(opening.number);
  const MdFileEntry& continued = *mdFile(opening.continued);
  const auto& [ownMark, extensionMark] = opening.marksBefore;
  const bool isMarkedCopy = ownMark != 0 && ownMark != CioMark(continued.packet.handle) &&
                            extensionMark == CioMark(file.packet.handle);
  const bool isMoved = ownMark != 0 && ownMark != CioMark(continued.packet.handle) &&
                       extensionMark != CioMark(file.packet.handle);
  if (isMarkedCopy || (isMoved && isCopyBesideItsOriginal(opening)) ||
      (ownMark == 0 && file.saving.number == 0 &&
       hasOriginal(continued, opening.madeAsBefore, file.saving.path))) {
    return continued.name + " is a copy that shares the extension file " + file.name +
           " with its original. Copy both files into another folder to change them.";
  }
  if (file.saving.number == 0 &&
      folderOfFile(file.saving.path) != folderOfFile(continued.saving.path)) {
    return "Extension file " + file.name + " is in another folder than " + continued.name +
           ", and nothing tells that it belongs to it. Move it there to change them.";
  }
  return {};
}

// An extension is known by what it holds itself; then its part of an interrupted saving counts.
bool joinChain(Opening& opening, std::string& status) {
  const std::int64_t number = opening.number;
  MdFileEntry& file = *mdFile(number);
  const auto refuse = [&](const std::string& reason) {
    return refuseHead(status, " *** " + reason);
  };
  const auto refuseState = [&] {
    return refuse("Extension file " + file.name + " and " + mdFile(opening.continued)->name +
                  " are of different states of the data base.");
  };
  if (!fitsChain(number)) return refuseState();
  if (takeInterruptedBlocks(number)) {
    dropBlocks(headerIndex(number));
    file.saving.savedWords = std::max<std::int64_t>(file.packet.length, 0);
    if (!readFileHead(opening, status)) return false;
  }
  if (file.saving.number != mdFile(firstOfChain(number))->saving.number) return refuseState();
  const std::string reason = isProtected(file) ? std::string() : whyNotWritten(opening);
  return reason.empty() || refuse(reason);
}

bool openFile(Opening& opening, std::int64_t& words, const std::string& name, std::string& status) {
  if (!catalogueFile(opening, words, name, status)) return false;
  const bool hasHead = words > 0;  // direct transfers go without one
  switch (hasHead ? opening.keyword.head : Head::Untouched) {
    case Head::Untouched: {
      // What the file holds is data: the gap before a later write must not be cleared over it.
      MdFileEntry& file = *mdFile(opening.number);
      file.endOfData = std::max<std::int64_t>(file.packet.length, 0);
      return true;
    }
    case Head::Read:
      if (opening.ownName.empty() && !isProtected(*mdFile(opening.number)) &&
          isBlankFile(mdFile(opening.number)->packet.handle)) {
        // A program was stopped before it had written the head of a new file.
        opening.keyword = openKeyword("NEW");
        opening.isEmpty = true;
        return writeFileHead(opening, name);
      }
      return readFileHead(opening, status) &&
             (opening.ownName.empty() || joinChain(opening, status));
    case Head::ReadForRestart:
      return readHeadForRestart(opening, status);
    case Head::WriteNew:
    case Head::WriteStatus:
      opening.isEmpty = true;
      return writeFileHead(opening, name);
  }
  return true;
}

// An extension stands beside the file that it continues, under the folders of its name or without
// them; else where its name says.
std::string findExtension(std::string_view continuedFile, const std::string& name) {
  const std::string folder = folderOfFile(continuedFile);
  const bool isAbsolute = name.starts_with('/') || name.starts_with('\\');
  if (!isAbsolute && fileExists(folder + name)) return folder + name;
  const std::string beside = folder + std::string(lastPart(name));
  return fileExists(beside) ? beside : name;
}

}  // namespace

void MAOP02(std::int64_t IFILE, std::int64_t& NWS, std::int64_t IUNIT, std::string& FILNAM,
            std::string& STATUS) {
  if (DHSPAR.IERR < 0) return;
  if (mdFile(IFILE) == nullptr) {
    printBlankLines(1);
    ReportLine()
        .text(" *** FILE NUMBER IS WRONG")
        .integer(fileNumber(IFILE), 8)
        .text(" MAXIMUM")
        .integer(DHSPAR.NMDF, 8)
        .print();
    fail("MAOP02", -202);
    return;
  }

  MDFILES.refusal.clear();
  Opening opening{fileNumber(IFILE), IUNIT, openKeyword(STATUS)};
  std::vector<std::int64_t> links;  // the files whose extension this call opens
  bool isResultsFile = false;
  for (;;) {
    const bool wasOpen = mdFile(opening.number)->isOpen();
    if (!openFile(opening, NWS, FILNAM, STATUS)) {
      if (!links.empty() && MDFILES.refusal.find(FILNAM) == std::string::npos)
        MDFILES.refusal =
            "Extension file " + FILNAM + ": " + MDFILES.refusal +
            (fileExists(FILNAM) ? "" : ". It keeps its name when its data base gets another one.");
      // Nothing stays open, and the extensions are again those that are not opened yet.
      if (!wasOpen) links.push_back(opening.number);
      abandonAll(links);
      break;
    }
    isResultsFile = isResultsFile || opening.isResultsFile;
    if (opening.extensionName.empty()) {
      if (const int failure = finishInterruptedSaving(opening.number); failure != 0) {
        refuseInterrupted(opening.number, failure, STATUS);
        links.push_back(opening.number);
        abandonAll(links);
        break;
      }
      takeStoredFreeAreas(fileNumber(IFILE));
      if (opening.isEmpty) STATUS = "EMPTY";
      if (isResultsFile) STATUS = "RESULTS";
      break;
    }

    MdFileEntry& file = *mdFile(opening.number);
    links.push_back(opening.number);
    FILNAM = findExtension(file.name, opening.extensionName);
    if (!fileExists(FILNAM))  // the file was opened by a link in another folder
      FILNAM = findExtension(file.saving.path, opening.extensionName);
    const MdFileEntry* extension =
        file.extensionLink < 0 ? mdFile(-file.extensionLink / entryLength) : nullptr;
    if (extension == nullptr) {
      printBlankLines(1);
      printLine("     Extension file control packet not defined.");
      printBlankLines(1);
      ReportLine(5).text("Unable to open Extension file:").text(FILNAM).print();
      fail("MAOP02", -7);
      abandonAll(links);
      break;
    }
    file.extensionLink = -file.extensionLink;
    // An extension keeps no account of its own.
    const OpenKeyword keyword{"EXTEND", isProtected(file) ? readOnly : useOld, Head::Read};
    Opening next{file.extensionLink / entryLength, -std::abs(extension->unit), keyword};
    next.continued = opening.number;
    next.ownName = opening.extensionName;
    next.marksBefore = opening.marks;
    next.madeAsBefore = opening.madeAs;
    opening = next;
    STATUS = "EXTEND";
  }
  CDSTATE.direction = 2;
}

}  // namespace quandel
