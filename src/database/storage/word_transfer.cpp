/*
 * Moves half-words, values and integers between arrays and numbered files, through the block
 * buffers or directly by whole sectors. The six MA routines hand their array to transfer, which
 * checks the arguments, lets the array move its bytes, moves the position on and reports failures.
 * read and write go to one file or follow its extensions, and the sign of sectorSize picks the
 * buffered or the direct way. While DHSPAR.IERR is negative, further transfers do nothing. MDCI02
 * fills a range through MAWI02, and the routines at the end copy words and turn the bytes of
 * texts.
 */
#include "database/storage/word_transfer.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <functional>
#include <vector>

#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/work_arrays.h"
#include "platform/word_files.h"

namespace quandel {
namespace {

static_assert(std::endian::native == std::endian::little,
              "half-words are copied as they lie in memory");

// report puts these values into DHSPAR.IERR, so callers see them as the codes of the six routines.
enum class Failure : std::int64_t {
  None = 0,
  Buffers = -1,
  Arguments = -2,
  ReadOutside = -3,
  WriteOutside = -4,
  NotAtSector = -5,
  Direct = -6,
  DiskFull = deviceFull,
  Control = -8,
  Conversion = -9,
  NotOpen = -218,
  Protected = writeRefused,
};

// What a step of a transfer answers. next belongs to the file that was moved last, until
// moveThroughExtensions turns it back into a position of the first one.
struct Moved {
  Failure failure = Failure::None;
  std::int64_t status = 0;  // of the layer below, when that failed
  std::int64_t next = 0;    // the half-word, from 0, that follows the data
};

// Half-words of a file from `offset` (from 0) on. A position beyond the farthest one is outside of
// every file; the bound keeps its arithmetic within 64 bits.
constexpr std::int64_t farthest = std::int64_t{1} << 45;
constexpr std::int64_t halfWordBytes = 4;

struct File {
  std::int64_t number;
  MdFileEntry& entry;
  std::int64_t INDX() const { return headerIndex(number); }
  std::int64_t INDU() const { return catalogueIndex(number); }
};

// Words that belong to the file itself; what lies beyond is in its extension.
std::int64_t ownWords(const MdFileEntry& file) {
  // The limit is negative in a file that is protected against writing, so its size is the absolute
  // value.
  return std::max(std::abs(file.lengthLimit), file.endOfData);
}

// --- buffered transfers ---------------------------------------------------------------------

Moved readBuffered(const File& file, std::int64_t offset, std::span<std::byte> target) {
  while (!target.empty()) {
    // Each turn takes what blockWords has from this word on, at most the rest of the target.
    // Half-word 5 is the second half of word 3, so 4 bytes are skipped there.
    const std::span<const std::byte> words = std::as_bytes(blockWords(file.INDX(), offset / 2 + 1));
    const std::size_t skipped = offset % 2 == 0 ? 0 : halfWordBytes;
    // Without a byte to copy the loop would never move on.
    if (words.size() <= skipped) return {Failure::Buffers};
    const std::size_t count = std::min(words.size() - skipped, target.size());
    std::memcpy(target.data(), words.data() + skipped, count);
    target = target.subspan(count);
    offset += static_cast<std::int64_t>(count / halfWordBytes);
  }
  return {Failure::None, 0, offset};
}

// The word as the file holds it, 0 behind the written data.
bool readWord(const File& file, std::int64_t word, std::int64_t& value) {
  value = 0;
  // The buffers are not asked for a word behind the data; a new word thus gets 0 in the half that
  // is not written.
  if (word > file.entry.endOfData) return true;
  const std::span<const std::int64_t> found = blockWords(file.INDX(), word);
  if (found.empty()) return false;
  value = found.front();
  return true;
}

Moved putWords(const File& file, std::span<const std::int64_t> words, std::int64_t first) {
  const std::int64_t status = IBWT02(file.INDX(), std::ssize(words), words, first);
  if (status <= 0) return {Failure::Buffers, status};
  return {Failure::None, 0, 2 * (first - 1 + std::ssize(words))};
}

// Writes into the block that the pool has. False when it does not hold all of the words.
bool writeInPlace(const File& file, std::int64_t offset, std::span<const std::byte> source) {
  const std::int64_t first = offset / 2, end = offset + std::ssize(source) / halfWordBytes;
  // The words that the half-words touch: three from half-word 5 on end before 8 and touch 9 / 2 -
  // 2 = 2 words, the third and the fourth.
  const std::int64_t count = (end + 1) / 2 - first;
  const std::span<std::int64_t> words = changeableWords(file.INDX(), first + 1);
  // No data has been written up to here, so writeBuffered can still go the long way.
  if (std::ssize(words) < count) return false;
  std::int64_t& endOfData = file.entry.endOfData;
  if (first + count > endOfData) {  // the other half of a new word is 0
    // Has to come before the copy, which it would wipe out otherwise. When first equals endOfData,
    // the first word is new as well and its lower half may not be covered by the source.
    words[count - 1] = 0;
    if (first == endOfData) words[0] = 0;
    endOfData = first + count;
  }
  std::memcpy(reinterpret_cast<std::byte*>(words.data()) + (offset % 2 == 0 ? 0 : halfWordBytes),
              source.data(), source.size());
  return true;
}

Moved writeBuffered(const File& file, std::int64_t offset, std::span<const std::byte> source) {
  if (writeInPlace(file, offset, source))
    return {Failure::None, 0, offset + std::ssize(source) / halfWordBytes};
  constexpr std::int64_t room = 4096;    // words; its multiples are the ends of blocks
  std::array<std::int64_t, room> words;  // left as it is: most writes are short
  while (!source.empty()) {
    const std::int64_t first = offset / 2;
    const bool startsInside = offset % 2 != 0;
    // A part ends at a multiple of 4096 words at the latest. Ten half-words from 8190 on: first is
    // 4095, the part ends at 8192 and has one word, and the next part takes the other eight
    // half-words in four words.
    const std::int64_t end =
        std::min(offset + std::ssize(source) / halfWordBytes, 2 * (first / room + 1) * room);
    const std::int64_t count = (end + 1) / 2 - first;
    const bool endsInside = end % 2 != 0;
    // putWords takes whole words, so a half at either edge that the source does not cover is
    // fetched first and goes back unchanged.
    if ((startsInside && !readWord(file, first + 1, words[0])) ||
        (endsInside && !(startsInside && count == 1) &&
         !readWord(file, first + count, words[count - 1]))) {
      return {Failure::Buffers};
    }
    const auto bytes = static_cast<std::size_t>((end - offset) * halfWordBytes);
    const std::span<std::byte> target =
        std::as_writable_bytes(std::span(words)).subspan(startsInside ? 4 : 0, bytes);
    std::memcpy(target.data(), source.data(), bytes);
    const Moved moved = putWords(file, std::span(words).first(count), first + 1);
    if (moved.failure != Failure::None) return moved;
    source = source.subspan(bytes);
    offset = end;
  }
  return {Failure::None, 0, offset};
}

// --- direct transfers of whole sectors ------------------------------------------------------

std::int64_t behindSector(std::int64_t words, std::int64_t sector) {
  // Rounds up: 1025 words in sectors of 512 end at 1536.
  return (words + sector - 1) / sector * sector;
}

Moved readDirectly(const File& file, std::int64_t offset, std::span<std::byte> target) {
  // A negative sectorSize marks a file with direct transfers, and its absolute value is the sector
  // in words.
  const std::int64_t sector = -file.entry.sectorSize, first = offset / 2;
  if (offset % (2 * sector) != 0) return {Failure::NotAtSector};
  // Whole words are read, but no more than the bytes asked for are copied: three half-words need
  // two words, and the fourth half never reaches the target.
  std::vector<std::int64_t> words((target.size() + 7) / 8);
  for (std::int64_t done = 0; done < std::ssize(words);) {
    const std::span rest = std::span(words).subspan(done);
    const std::int64_t status =
        IINP00(file.INDU(), std::ssize(rest), rest, first + done, file.INDU());
    if (status <= 0) return {Failure::Direct, status};
    // IINP00 may answer fewer words than asked for; the next turn goes on behind them.
    done += status;
  }
  std::memcpy(target.data(), words.data(), target.size());
  // The next position is the start of a sector again, since a direct transfer from anywhere else
  // is refused.
  return {Failure::None, 0, 2 * behindSector(first + std::ssize(words), sector)};
}

Moved writeSectors(const File& file, std::int64_t offset, std::span<const std::byte> source) {
  const std::int64_t sector = -file.entry.sectorSize, first = offset / 2;
  if (offset % (2 * sector) != 0) return {Failure::NotAtSector};
  // The vector begins as zeros, so an odd last half-word is followed by a zero half.
  std::vector<std::int64_t> words((source.size() + 7) / 8);
  std::memcpy(words.data(), source.data(), source.size());
  const std::int64_t status = IOUT00(file.INDU(), std::ssize(words), words, first, file.INDU());
  if (status < std::ssize(words)) return {Failure::Direct, status};
  // Writing earlier sectors again must not shorten the file.
  file.entry.endOfData = std::max(file.entry.endOfData, first + std::ssize(words));
  return {Failure::None, 0, 2 * behindSector(first + std::ssize(words), sector)};
}

// --- one file and its extensions ------------------------------------------------------------

// The last file word of a transfer.
std::int64_t lastWord(std::int64_t offset, std::size_t bytes) {
  // Three half-words from offset 5 on are 5, 6 and 7: (5 + 3 + 1) / 2 = 4, the word that holds
  // half-word 7.
  return (offset + static_cast<std::int64_t>(bytes) / halfWordBytes + 1) / 2;
}

Moved readOne(const File& file, std::int64_t offset, std::span<std::byte> target) {
  if (lastWord(offset, target.size()) > file.entry.endOfData) return {Failure::ReadOutside};
  if (file.entry.sectorSize > 0) return readBuffered(file, offset, target);
  if (file.entry.sectorSize < 0) return readDirectly(file, offset, target);
  return {Failure::Control};
}

Moved writeOne(const File& file, std::int64_t offset, std::span<const std::byte> source) {
  // The sign is tested first, because ownWords takes the absolute value and would let a protected
  // file pass.
  if (file.entry.lengthLimit < 0) return {Failure::Protected};
  if (file.entry.lengthLimit == 0) return {Failure::NotOpen};
  if (lastWord(offset, source.size()) > ownWords(file.entry)) return {Failure::WriteOutside};
  if (file.entry.sectorSize > 0) return writeBuffered(file, offset, source);
  if (file.entry.sectorSize < 0) return writeSectors(file, offset, source);
  return {Failure::Control};
}

// Word p behind the length limit L of a file is word p - L + NWR of its extension, for reads as for
// writes: the extension's own head takes its first NWR words.
template <class Bytes, class Move>
Moved moveThroughExtensions(const File& start, std::int64_t offset, Bytes bytes, Move moveOne) {
  // The end in the numbering of the first file, while offset changes its numbering with each step
  // into an extension.
  const std::int64_t behind = offset + static_cast<std::int64_t>(bytes.size()) / halfWordBytes;
  std::int64_t number = start.number;
  Moved moved;
  while (!bytes.empty()) {
    MdFileEntry* entry = mdFile(number);
    if (entry == nullptr) return {Failure::Control};
    std::size_t count = bytes.size();
    if (entry->extensionLink > 0) {
      const std::int64_t own = 2 * ownWords(*entry);
      if (offset >= own) {
        // With a limit of 10000 words and NWR 1024, passed is 8976. Offset 20000, the first behind
        // the limit, becomes 20000 - 17952 = 2048, the first half-word behind the head of the
        // extension.
        const std::int64_t passed = std::abs(entry->lengthLimit) - DHSPAR.NWR;
        // Each step has to lower the offset, or links in a ring would never let the loop end.
        if (passed <= 0) return {Failure::Control};
        offset -= 2 * passed;
        number = entry->extensionLink / entryLength;
        continue;
      }
      // The part that still lies in this file; the rest comes in later turns. A file without a
      // link gets all that is left, and moveOne refuses what goes beyond it.
      count = std::min(count, static_cast<std::size_t>((own - offset) * halfWordBytes));
    }
    moved = moveOne(File{number, *entry}, offset, bytes.first(count));
    if (moved.failure != Failure::None) return moved;
    bytes = bytes.subspan(count);
    offset += static_cast<std::int64_t>(count) / halfWordBytes;
  }
  // behind - offset is what the steps took off, so next is a position in the first file again,
  // with any rounding up to a sector kept.
  moved.next += behind - offset;
  return moved;
}

Moved read(const File& file, std::int64_t offset, std::span<std::byte> target) {
  if (file.entry.extensionLink <= 0) return readOne(file, offset, target);
  return moveThroughExtensions(file, offset, target, readOne);
}

Moved write(const File& file, std::int64_t offset, std::span<const std::byte> source) {
  // A protected file goes to writeOne, which refuses it before its extension can be written.
  if (file.entry.extensionLink <= 0 || file.entry.lengthLimit < 0)
    return writeOne(file, offset, source);
  return moveThroughExtensions(file, offset, source, writeOne);
}

// --- traces and reports ---------------------------------------------------------------------

enum class Routine { MARS02, MAWS02, MARD02, MAWT02, MARI02, MAWI02 };

struct Call {
  Routine routine;
  std::int64_t IFILE, IPT, NW;

  std::string_view name() const {
    constexpr std::string_view names[] = {"MARS02", "MAWS02", "MARD02",
                                          "MAWT02", "MARI02", "MAWI02"};
    return names[static_cast<std::size_t>(routine)];
  }
  bool isWrite() const {
    return routine == Routine::MAWS02 || routine == Routine::MAWT02 || routine == Routine::MAWI02;
  }
  // The half-word write MAWS02 is left out: its traces and its code for a full disk differ.
  bool writesValues() const { return routine == Routine::MAWT02 || routine == Routine::MAWI02; }
  std::int64_t endOfData() const {
    // Reports ask for this also when there is no such file.
    const MdFileEntry* file = mdFile(IFILE);
    return file == nullptr ? 0 : file->endOfData;
  }
};

ReportLine& addArguments(ReportLine& line, const Call& call) {
  return line.text("IFILE=")
      .integer(call.IFILE, 5)
      .text("  IPT=")
      .integer(call.IPT, 15)
      .text("  NW=")
      .integer(call.NW, 10);
}

void printEntering(const Call& call) {
  ReportLine line(5);
  addArguments(line.text("ENTERING ").text(call.name()).text(call.writesValues() ? ": " : " : "),
               call);
  if (call.routine == Routine::MAWS02) line.text("  MRC=").integer(call.endOfData(), 15);
  line.print();
}

void traceEntry(const Call& call) {
  // MAWT02 and MAWI02 are traced from level 2 on, the others from level 1, and traceExit keeps to
  // the same rule.
  if (!call.writesValues() || DHSPAR.IPSWMD >= 2) {
    printBlankLines(1);
    printEntering(call);
  }
  // Printed from level 1 on, also when the entry itself was not.
  if (call.writesValues() && call.NW >= 10000) {
    ReportLine line(5);
    addArguments(line.text("Large MD transfer:").blanks(2), call).print();
    ERHK00();
  }
}

void traceExit(const Call& call, std::int64_t at) {
  if (call.writesValues() && DHSPAR.IPSWMD < 2) return;
  printBlankLines(1);
  ReportLine(5).text("LEAVING ").text(call.name()).text(" : IPT=").integer(at, 15).print();
}

void printCause(const Call& call, const Moved& moved) {
  const auto print = [](std::string_view text) { ReportLine(5).text(text).print(); };
  const auto printFile = [&](std::string_view text) {
    ReportLine(5).text(text).integer(call.IFILE, 5).print();
  };
  switch (moved.failure) {
    case Failure::None:
    case Failure::Buffers:
      break;
    case Failure::Arguments:
      print("Error in input argument.");
      break;
    case Failure::ReadOutside:
      print("Attempt to read outside written data.");
      break;
    case Failure::WriteOutside:
      print("Attempt to write outside file limit.");
      break;
    case Failure::NotAtSector:
      print("Pointer is not a sector boundary on direct transfer.");
      break;
    case Failure::Direct:
      ReportLine(5)
          .text("Error status from direct transfer routine.")
          .integer(moved.status, 6)
          .print();
      break;
    case Failure::DiskFull:
      // Only a transfer that got to the layer below brings this status, so the file exists and
      // mdFile is not null here.
      ReportLine(5)
          .text("Unable to increase file size. ")
          .text("IST=")
          .integer(moved.status, 6)
          .text(" INDF=")
          .integer(catalogueIndex(call.IFILE), 6)
          .text(" MRC=")
          .integer(call.endOfData(), 15)
          .text("KMAX=")
          .integer(mdFile(call.IFILE)->lengthLimit, 15)
          .print();
      break;
    case Failure::Control:
      print("Error in file control information.");
      break;
    case Failure::Conversion:
      print("Unable to convert integer data.");
      break;
    case Failure::NotOpen:
      printFile("File is not open. IFILE");
      break;
    case Failure::Protected:
      printFile("File is protected against writing. IFILE=");
      break;
  }
}

void report(const Call& call, Moved moved) {
  const bool isFull = moved.status == -7;
  // Takes the place of the code for the buffers or the direct write; MAWS02 keeps that one.
  if (isFull && call.writesValues()) moved.failure = Failure::DiskFull;
  // A read keeps the code that the buffers have set.
  if (call.isWrite() || moved.failure != Failure::Buffers || DHSPAR.IERR >= 0) {
    DHSPAR.IERR = static_cast<std::int64_t>(moved.failure);
  }
  printErrorReturn(call.name());
  printCause(call, moved);
  if (moved.failure != Failure::Protected) {
    if (call.writesValues()) {
      ReportLine line(5);
      addArguments(line.text("Input arguments: "), call)
          .text("  MRC=")
          .integer(call.endOfData(), 15)
          .print();
    } else {
      printEntering(call);
    }
    // IOTR02 decides by the level whether to print. Kind 4 stands in its line as MAWT and 5 as
    // MARD, whichever of the six routines failed.
    if (DHSPAR.IPSWMD != 0) {
      IOTRACE.KIND = call.isWrite() ? 4 : 5;
      IOTRACE.INDX = headerIndex(call.IFILE);
      IOTRACE.N = call.NW;
      IOTRACE.IP = call.IPT;
      IOTRACE.IST = moved.status;
      IOTR02(0);
    }
  }
  ERHK00();
}

// --- the plan of all six routines -----------------------------------------------------------

// The file with this very number, null when there is none.
MdFileEntry* numberedFile(std::int64_t number) {
  return number > DHSPAR.NMDF ? nullptr : mdFile(number);
}

bool areGood(const Call& call, std::size_t room) {
  // With NW 0 the position does not matter. room counts elements of the array; transfer compares
  // with the room in half-words later, when it knows the size of a value.
  return call.NW >= 0 && static_cast<std::uint64_t>(call.NW) <= room &&
         (call.NW == 0 || call.IPT >= 1);
}

// Checks the arguments, lets `move` do the work and moves the position on. `move` answers in
// half-words, of which `unit` make one value.
template <class Position, class Move>
void transfer(Routine routine, std::int64_t number, Position& at, std::int64_t count,
              std::size_t room, Move move) {
  if (DHSPAR.IERR < 0) return;
  const Call call{routine, number, at.value, count};
  if (DHSPAR.IPSWMD > 0) [[unlikely]]
    traceEntry(call);
  MdFileEntry* file = numberedFile(number);
  Moved moved;
  if (file == nullptr) {
    moved.failure = Failure::Arguments;
  } else if (call.isWrite() && file->lengthLimit < 0) {
    // Comes before the check of the arguments, so a protected file is reported as such whatever
    // the position and count are.
    moved.failure = Failure::Protected;
  } else if (!areGood(call, room)) {
    moved.failure = Failure::Arguments;
  } else if (count > 0) {
    const std::int64_t unit = move.unit(*file);
    if (unit <= 0) {
      moved.failure = Failure::Control;
    } else if (count * unit > move.halfWords()) {
      moved.failure = Failure::Arguments;  // several words a value, and no room for them
    } else {
      // Positions count from 1. Value 5, at one word a value, begins at half-word (5 - 1) x 2 = 8;
      // three values end before half-word 14, and the new position is 14 / 2 + 1 = 8.
      moved = move(File{number, *file}, (std::min(at.value, farthest) - 1) * unit, count * unit);
      // A failure leaves the position alone, though part of the data may have been moved.
      if (moved.failure == Failure::None)
        at.value = (unit == 1 ? moved.next : moved.next / unit) + 1;
    }
  }
  if (moved.failure != Failure::None) [[unlikely]]
    report(call, moved);
  else if (DHSPAR.IPSWMD > 0) [[unlikely]]
    traceExit(call, at.value);
  CDSTATE.direction = 2;
}

// The short way for most records: straight into the last block of a file, which the pool has.
// False, and nothing done, when something is out of the ordinary.
bool writeSmallRecord(std::int64_t number, HalfWordPosition& at, std::int64_t count,
                      std::span<const std::byte> data) {
  MdFileEntry* entry = numberedFile(number);
  // Errors, traces, direct files, extensions and refusals are left to transfer, which has the
  // reports for them.
  const bool isUsual = DHSPAR.IERR >= 0 && DHSPAR.IPSWMD <= 0 && entry != nullptr &&
                       entry->sectorSize > 0 && entry->lengthLimit > 0 &&
                       entry->extensionLink <= 0 && at.value >= 1 && at.value < farthest &&
                       count > 0 && count <= std::ssize(data) / halfWordBytes;
  if (!isUsual) return false;
  const auto source = data.first(count * halfWordBytes);
  if (lastWord(at.value - 1, source.size()) > ownWords(*entry)) return false;
  if (!writeInPlace({number, *entry}, at.value - 1, source)) return false;
  at += count;
  CDSTATE.direction = 2;
  return true;
}

std::int64_t halfWordsPerElement(const MdFileEntry&) { return 1; }
std::int64_t halfWordsPerValue(const MdFileEntry& file) { return 2 * file.wordsPerValue(); }

// What `transfer` moves: an array in memory, whose elements take `unit` half-words of the file.
template <class Element, std::int64_t (*unitOf)(const MdFileEntry&)>
struct Array {
  std::span<Element> elements;

  std::int64_t unit(const MdFileEntry& file) const { return unitOf(file); }
  // The room in memory by its bytes: ten doubles are 20 half-words, so from a file with two words
  // a value no more than five values fit.
  std::int64_t halfWords() const {
    return static_cast<std::int64_t>(elements.size_bytes()) / halfWordBytes;
  }
  Moved operator()(const File& file, std::int64_t offset, std::int64_t count) const {
    const auto bytes = static_cast<std::size_t>(count * halfWordBytes);
    if constexpr (std::is_const_v<Element>) {
      return write(file, offset, std::as_bytes(elements).first(bytes));
    } else {
      return read(file, offset, std::as_writable_bytes(elements).first(bytes));
    }
  }
};

template <class Element>
using HalfWordArray = Array<Element, halfWordsPerElement>;
template <class Element>
using ValueArray = Array<Element, halfWordsPerValue>;

// --- 4-byte integers of type-1 files --------------------------------------------------------

constexpr std::size_t integersAtOnce = 1024;

// Reads integers that take one half-word in the file and 8 bytes in memory, by way of a small
// array. The room is therefore the number of values, not their bytes as in Array.
struct ShortIntegersIn {
  std::span<std::int64_t> values;

  std::int64_t unit(const MdFileEntry&) const { return 1; }
  std::int64_t halfWords() const { return std::ssize(values); }
  Moved operator()(const File& file, std::int64_t offset, std::int64_t count) const {
    std::array<std::int32_t, integersAtOnce> part;
    Moved moved;
    for (std::span rest = values.first(count); !rest.empty();) {
      const std::span<std::int32_t> narrow =
          std::span(part).first(std::min(rest.size(), part.size()));
      moved = read(file, offset, std::as_writable_bytes(narrow));
      // Parts read before this one stay in values, but transfer does not move the position.
      if (moved.failure != Failure::None) break;
      std::ranges::copy(narrow, rest.begin());
      rest = rest.subspan(narrow.size());
      offset = moved.next;
    }
    return moved;
  }
};

struct ShortIntegersOut {
  std::span<const std::int64_t> values;

  std::int64_t unit(const MdFileEntry&) const { return 1; }
  std::int64_t halfWords() const { return std::ssize(values); }
  Moved operator()(const File& file, std::int64_t offset, std::int64_t count) const {
    std::span rest = values.first(count);
    const auto fits = [](std::int64_t value) { return value == static_cast<std::int32_t>(value); };
    // All are checked before the first is written, so that a single value such as 2147483648
    // leaves the file unchanged.
    if (!std::ranges::all_of(rest, fits)) return {Failure::Conversion};
    std::array<std::int32_t, integersAtOnce> part;
    Moved moved;
    while (!rest.empty()) {
      const std::span<std::int32_t> narrow =
          std::span(part).first(std::min(rest.size(), part.size()));
      std::ranges::transform(rest.first(narrow.size()), narrow.begin(),
                             [](std::int64_t value) { return static_cast<std::int32_t>(value); });
      moved = write(file, offset, std::as_bytes(narrow));
      if (moved.failure != Failure::None) break;
      rest = rest.subspan(narrow.size());
      offset = moved.next;
    }
    return moved;
  }
};

}  // namespace

void MARS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW, std::span<std::int32_t> A) {
  transfer(Routine::MARS02, IFILE, IPT, NW, A.size(), HalfWordArray<std::int32_t>{A});
}

void MARS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW, std::span<float> A) {
  transfer(Routine::MARS02, IFILE, IPT, NW, A.size(), HalfWordArray<float>{A});
}

namespace {

// Gives a view of the block from the given half-word on, without a copy; an even position is the
// second half of its word, so the first 4 bytes are left out. Empty after an error, under a trace,
// for a position below 1 or too far, and for files with direct transfers or extensions.
std::span<const std::byte> inPlace(std::int64_t number, HalfWordPosition at, BlockUse use) {
  const MdFileEntry* entry = numberedFile(number);
  const bool isUsual = DHSPAR.IERR >= 0 && DHSPAR.IPSWMD <= 0 && entry != nullptr &&
                       entry->sectorSize > 0 && entry->extensionLink <= 0 && at.value >= 1 &&
                       at.value < farthest;
  if (!isUsual) return {};
  const auto words = std::as_bytes(blockWords(headerIndex(number), wordOf(at).value, use));
  return at.value % 2 != 0 || words.empty() ? words : words.subspan(halfWordBytes);
}

}  // namespace

std::span<const std::byte> halfWordsInPlace(std::int64_t number, HalfWordPosition at) {
  return inPlace(number, at, BlockUse::Again);
}

std::span<const std::byte> halfWordsInPassing(std::int64_t number, HalfWordPosition at) {
  return inPlace(number, at, BlockUse::InPassing);
}

void MAWS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW,
            std::span<const std::int32_t> A) {
  if (writeSmallRecord(IFILE, IPT, NW, std::as_bytes(A))) return;
  transfer(Routine::MAWS02, IFILE, IPT, NW, A.size(), HalfWordArray<const std::int32_t>{A});
}

void MAWS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW, std::span<const float> A) {
  if (writeSmallRecord(IFILE, IPT, NW, std::as_bytes(A))) return;
  transfer(Routine::MAWS02, IFILE, IPT, NW, A.size(), HalfWordArray<const float>{A});
}

void MARD02(std::int64_t IFILE, ValuePosition& IPT, std::int64_t NW, std::span<double> A) {
  transfer(Routine::MARD02, IFILE, IPT, NW, A.size(), ValueArray<double>{A});
}

void MAWT02(std::int64_t IFILE, ValuePosition& IPT, std::int64_t NW, std::span<const double> A) {
  transfer(Routine::MAWT02, IFILE, IPT, NW, A.size(), ValueArray<const double>{A});
}

void MARI02(std::int64_t IFILE, IntegerPosition& IPT, std::int64_t NW, std::span<std::int64_t> A) {
  // In such a file an integer is one half-word and IPT counts half-words; in the others IPT counts
  // values.
  if (hasShortIntegers(IFILE)) {
    transfer(Routine::MARI02, IFILE, IPT, NW, A.size(), ShortIntegersIn{A});
  } else {
    transfer(Routine::MARI02, IFILE, IPT, NW, A.size(), ValueArray<std::int64_t>{A});
  }
}

void MAWI02(std::int64_t IFILE, IntegerPosition& IPT, std::int64_t NW,
            std::span<const std::int64_t> A) {
  if (hasShortIntegers(IFILE)) {
    transfer(Routine::MAWI02, IFILE, IPT, NW, A.size(), ShortIntegersOut{A});
  } else {
    transfer(Routine::MAWI02, IFILE, IPT, NW, A.size(), ValueArray<const std::int64_t>{A});
  }
}

// --- filling --------------------------------------------------------------------------------

namespace {

// How many of the NW integers from IP on need writing. Behind the blocks that the file has there is
// nothing but zeros: one word at the very end makes them part of the file.
std::int64_t integersToWrite(const MdFileEntry& file, std::int64_t from, std::int64_t count,
                             std::int64_t value) {
  if (value != 0 || DHSPAR.IZERO != 0 || file.sectorSize <= 0 || file.integerType() == 1 ||
      file.wordsPerValue() != 1 || from < 1 || count < 1 || from > file.lengthLimit ||
      count > file.lengthLimit - from + 1) {
    return count;
  }
  const std::int64_t held = std::max(file.endOfData, std::abs(file.packet.length));
  // With blocks of 1024 and 1500 words held, the blocks end at 2048. Of 5000 zeros from 2000 on,
  // 49 need writing, up to 2048; of zeros from 3000 on, none.
  const std::int64_t blocks = (held + DHSPAR.NWR - 1) / DHSPAR.NWR * DHSPAR.NWR;
  return std::clamp<std::int64_t>(blocks - from + 1, 0, count);
}

void fill(std::int64_t number, const MdFileEntry& file, IntegerPosition& from, std::int64_t count,
          std::int64_t value) {
  // What lies in the extension is filled there, so that zeros cost no writing in it either.
  const std::int64_t own = std::clamp<std::int64_t>(ownWords(file) - from.value + 1, 0, count),
                     passed = std::abs(file.lengthLimit) - DHSPAR.NWR;
  const MdFileEntry* extension =
      file.extensionLink > 0 ? numberedFile(file.extensionLink / entryLength) : nullptr;
  if (own < count && extension != nullptr && passed > 0 && file.integerType() != 1) {
    const IntegerPosition behind = from + count;
    // With a limit of 10000, NWR 1024 and 3000 integers from 9001 on, own is 1000 and passed 8976:
    // the other 2000 begin at 9001 + 1000 - 8976 = 1025 in the extension.
    IntegerPosition there = from + (own - passed);
    if (own > 0) fill(number, file, from, own, value);
    if (DHSPAR.IERR >= 0)
      fill(file.extensionLink / entryLength, *extension, there, count - own, value);
    // The second part moved a position of the extension, so from is set behind the whole range
    // here.
    from = behind;
    return;
  }
  const std::int64_t behind = from.value + count;
  const std::int64_t block = std::max<std::int64_t>(DHSPAR.NWR, 1);
  std::int64_t rest = integersToWrite(file, from.value, count, value);
  const bool extends = rest < count;
  const std::vector<std::int64_t> copies(std::min(rest, block), value);
  // Where a large table with few entries was, most words were never written.
  constexpr std::int64_t severalBlocks = 16;
  const bool mayBeZero = value == 0 && DHSPAR.IZERO == 0 && rest > severalBlocks * block;
  while (rest > 0 && DHSPAR.IERR >= 0) {
    if (mayBeZero) {
      // Integers before the next written one are 0 already and are passed over. The end of the
      // data bounds this, because zeros behind it have to be written to become part of the file.
      const std::int64_t next = std::min(nextWrittenInteger(number, from).value, file.endOfData);
      const std::int64_t zeros = std::clamp<std::int64_t>(next - from.value, 0, rest);
      from.value += zeros;
      rest -= zeros;
      if (rest == 0) break;
    }
    // The first write runs to the end of its block, so that later ones begin at a block: from 1000
    // on, with blocks of 1024, it has 1024 - 999 = 25 integers.
    const std::int64_t upToBlock = block - (from.value - 1) % block;
    const std::int64_t length = std::min(rest, std::clamp<std::int64_t>(upToBlock, 1, block));
    MAWI02(number, from, length, copies);
    rest -= length;
  }
  if (!extends || DHSPAR.IERR < 0) return;
  // The last integer alone is written, and MAWI02 leaves the position behind it.
  from.value = behind - 1;
  MAWI02(number, from, 1, std::array<std::int64_t, 1>{value});
}

}  // namespace

void MDCI02(std::int64_t IFILE, IntegerPosition& IP, std::int64_t NW, std::int64_t I) {
  if (DHSPAR.IERR < 0) return;
  // Kept so that a failed fill gives the position back unchanged, though some integers may have
  // been written.
  const std::int64_t start = IP.value;
  const auto printArguments = [&] {
    ReportLine(5)
        .text("ENTERING MDCI02 : ")
        .text(" IFILE=")
        .integer(IFILE, 5)
        .text(" IP=")
        .integer(start, 15)
        .text(" NW=")
        .integer(NW, 10)
        .text(" I =")
        .integer(I, 20)
        .print();
  };
  if (DHSPAR.IPSWMD > 2) {
    printBlankLines(1);
    printArguments();
  }
  const MdFileEntry* file = numberedFile(IFILE);
  // Becomes -1 for a wrong argument or a failed transfer, whose own code it replaces, and -2 for a
  // file that is not established.
  std::int64_t code = 0;
  if (file == nullptr || NW < 0) {
    code = -1;
  } else if (!file->isEstablished()) {
    code = -2;
  } else {
    fill(IFILE, *file, IP, NW, I);
    if (DHSPAR.IERR < 0) code = -1;
  }
  if (code != 0) {
    IP.value = start;
    DHSPAR.IERR = code;
    printErrorReturn("MDCI02");
    printArguments();
    ERHK00();
  }
  if (DHSPAR.IPSWMD > 2) {
    printBlankLines(1);
    ReportLine(5).text("LEAVING MDCI02 : ").text(" IP=").integer(IP.value, 15).print();
  }
}

IntegerPosition nextWrittenInteger(std::int64_t number, IntegerPosition at) {
  const MdFileEntry* file = numberedFile(number);
  // For a file that it cannot tell about, the answer is the position itself, which makes fill pass
  // over nothing. writeBackBlocks stands last, so that it is called only when all else fits.
  if (file == nullptr || !file->isOpen() || file->extensionLink > 0 || file->sectorSize <= 0 ||
      file->integerType() == 1 || file->wordsPerValue() != 1 || at.value < 1 ||
      at.value > file->endOfData ||
      writeBackBlocks(headerIndex(number)) <
          0) {  // the file itself must have what is in the buffers
    return at;
  }
  return IntegerPosition(nextWrittenWord(fileNumber(number), at.value - 1) + 1);
}

void WCPY02(std::span<const std::int64_t> SRC, std::span<std::int64_t> DST, std::int64_t NW) {
  if (NW <= 0) return;
  const std::size_t count = std::min({static_cast<std::size_t>(NW), SRC.size(), DST.size()});
  // The library's function objects order pointers into two separate arrays as well, where a plain
  // comparison promises nothing.
  const bool overwritesItself =
      std::greater<>{}(DST.data(), SRC.data()) && std::less<>{}(DST.data(), SRC.data() + count);
  if (!overwritesItself) {
    std::copy_n(SRC.begin(), count, DST.begin());
  } else {
    // From the front, each copy reads what the one before it wrote: 7, 1, 2, 3 with three words
    // copied one place on becomes 7, 7, 7, 7. copy_n must not be given a target that begins inside
    // its source.
    for (std::size_t i = 0; i < count; ++i) DST[i] = SRC[i];
  }
}

// --- texts of files written in the other byte order -----------------------------------------

std::int64_t SWTX02(std::int64_t IFILE, std::span<std::int32_t> R) {
  if (R.empty() || FSET00(0, IFILE) <= 0) return 0;
  // The header has to be in this machine's byte order already and is not turned; the elements with
  // characters behind it are.
  const std::int64_t elements = R[0] % 256;
  for (std::int64_t i = 1; i < std::min(elements, std::ssize(R)); ++i) {
    auto& element = R[i];
    element = static_cast<std::int32_t>(__builtin_bswap32(static_cast<std::uint32_t>(element)));
  }
  return elements;
}

std::int64_t SWRC02(std::string_view NAME, std::int64_t IFILE, std::span<std::int32_t> R,
                    std::int64_t NW) {
  if (FSET00(0, IFILE) <= 0) return 0;
  // Blanks at the end don't count. A name of blanks alone becomes empty, as npos + 1 is 0.
  const std::string_view name = NAME.substr(0, NAME.find_last_not_of(' ') + 1);
  std::int64_t start = 0;
  if (name == "DATE" || name == "TEXT") {
    start = 6;
  } else if (name.starts_with("TD") || name == "TSLAYER") {  // texts of one reference value
    start = 5;
  } else {
    // Nothing has been turned: the name is none of those whose texts are known here.
    return 1;
  }
  const std::int64_t end = std::min(NW, std::ssize(R));
  while (start <= end) {
    const std::span<std::int32_t> rest = R.subspan(start - 1, end - start + 1);
    const std::int64_t elements = rest[0] % 256;
    // A text of 3 elements at 6 puts the next one at 9. A count below 1 would leave start in place
    // or move it back, and one above the rest would run out of the record.
    if (elements < 1 || elements > std::ssize(rest)) break;
    start += SWTX02(IFILE, rest);
  }
  return 0;
}

}  // namespace quandel
