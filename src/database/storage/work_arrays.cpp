/*
 * Keeps numbered arrays of 64-bit words in memory and copies runs of words between them and the
 * caller's buffers. A word position, counted from 1, is split into group, chunk and offset; writes
 * create the chunks they reach, reads deliver zeros where a chunk is absent. CDOP00 has to size
 * CDSTATE.arrays before the other routines can find an array. NCDR01 and NCDW01 both work through
 * moveWords, and CDAC01 fills by way of NCDW01. A negative DHSPAR.IERR makes transfers and area
 * requests return early. The highest word written limits reading, while firstFree only serves
 * IACD03 and RECD03.
 */
#include "database/storage/work_arrays.h"

#include <algorithm>
#include <new>
#include <string_view>

#include "database/storage/error_reports.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

// Holds no arrays until CDOP00 runs, so before that workArray rejects every number.
WorkArrayState CDSTATE;

namespace {

// One group spans 8192 * 4096 = 33554432 words. The last allowed word lies in group 4095, so an
// array needs at most 4096 groups with at most 4096 chunks in each.
constexpr std::int64_t chunkWords = 8192;
constexpr std::int64_t groupChunks = 4096;
constexpr std::int64_t lastArrayWord = 137438952960;  // the largest size of a direct file

// Null for 0, negative numbers and numbers past the last array, so callers test the pointer
// instead of the range. The pointer holds only until CDOP00 replaces the vector.
WorkArray* workArray(std::int64_t array) {
  if (array < 1 || array > std::ssize(CDSTATE.arrays)) return nullptr;
  return &CDSTATE.arrays[array - 1];
}

// The chunk that holds a word, null when nothing was written there.
const WorkArray::Chunk* findChunk(const WorkArray& array, std::int64_t position) {
  // The - 1 turns the position into a count from 0: word 8192 is still in chunk 0, word 8193 is
  // the first of chunk 1.
  const std::int64_t number = (position - 1) / chunkWords;
  const auto group = static_cast<std::size_t>(number / groupChunks);
  const auto inGroup = static_cast<std::size_t>(number % groupChunks);
  if (group >= array.groups.size() || inGroup >= array.groups[group].size()) return nullptr;
  const WorkArray::Chunk& chunk = array.groups[group][inGroup];
  return chunk.empty() ? nullptr : &chunk;
}

// Lengthens the group and chunk lists just far enough; slots that are skipped stay empty vectors
// without word storage. A new chunk starts as zeros, so its unwritten words read the same as those
// of an absent chunk. Use the reference before the next makeChunk on this array, which may move
// the chunk lists.
WorkArray::Chunk& makeChunk(WorkArray& array, std::int64_t position) {
  const std::int64_t number = (position - 1) / chunkWords;
  const auto group = static_cast<std::size_t>(number / groupChunks);
  const auto inGroup = static_cast<std::size_t>(number % groupChunks);
  if (group >= array.groups.size()) array.groups.resize(group + 1);
  auto& chunks = array.groups[group];
  if (inGroup >= chunks.size()) chunks.resize(inGroup + 1);
  if (chunks[inGroup].empty()) chunks[inGroup].resize(chunkWords);
  return chunks[inGroup];
}

// Calls piece(offset in the chunk, words done, count) for each chunk that the words reach.
template <class Piece>
void forEachChunk(std::int64_t position, std::int64_t length, const Piece& piece) {
  // A run from word 5 of 100000 words starts at offset 4 with 8188 words, goes on with whole
  // chunks of 8192 from offset 0, and ends with 1700. A length of 0 makes no call.
  for (std::int64_t done = 0; done < length;) {
    const std::int64_t offset = (position + done - 1) % chunkWords;
    const std::int64_t count = std::min(length - done, chunkWords - offset);
    piece(position + done, offset, done, count);
    done += count;
  }
}

void readChunks(const WorkArray& array, std::int64_t position, std::span<std::int64_t> words) {
  forEachChunk(position, std::ssize(words),
               [&](std::int64_t at, std::int64_t offset, std::int64_t done, std::int64_t count) {
                 if (const WorkArray::Chunk* chunk = findChunk(array, at)) {
                   std::copy_n(chunk->begin() + offset, count, words.begin() + done);
                 } else {
                   // The caller's buffer may hold old values, so a gap has to be filled and not
                   // just skipped.
                   std::fill_n(words.begin() + done, count, 0);
                 }
               });
}

// False when there is no room.
bool writeChunks(WorkArray& array, std::int64_t position, std::span<const std::int64_t> words) {
  // Compares with the room that is left instead of adding to the position, which could overflow.
  // At the last word the room is 1, so two words are refused before a chunk is touched.
  if (std::ssize(words) > lastArrayWord - position + 1) return false;
  try {
    forEachChunk(position, std::ssize(words),
                 [&](std::int64_t at, std::int64_t offset, std::int64_t done, std::int64_t count) {
                   std::copy_n(words.begin() + done, count, makeChunk(array, at).begin() + offset);
                 });
  } catch (const std::bad_alloc&) {
    return false;
  }
  // Raised only after the last piece is in. If memory runs out midway, words past the old end stay
  // out of reach of reads. The max keeps a rewrite of earlier words from lowering the mark.
  array.highest = std::max(array.highest, position + std::ssize(words) - 1);
  return true;
}

void printCall(std::string_view routine, std::int64_t array, std::int64_t position,
               std::int64_t length) {
  printBlankLines(1);
  ReportLine(5)
      .text("ENTERING ")
      .text(routine)
      .text(" : IA=")
      .integer(array, 4)
      .text(" IP=")
      .integer(position, 15)
      .text(" NW=")
      .integer(length, 10)
      .print();
}

void printLeaving(std::string_view routine, std::string_view result, std::int64_t value) {
  printBlankLines(1);
  ReportLine(5).text("LEAVING ").text(routine).text(" : ").text(result).integer(value, 15).print();
}

void printWords(std::span<const std::int64_t> words) {
  for (std::size_t first = 0; first < words.size(); first += 10) {
    ReportLine line(25);
    for (const std::int64_t word :
         words.subspan(first, std::min<std::size_t>(10, words.size() - first))) {
      line.integer(word, 8);
    }
    line.print();
  }
}

void failTransfer(std::int64_t code, std::string_view message, std::int64_t array,
                  std::int64_t position, std::int64_t length) {
  DHSPAR.IERR = code;
  printErrorReturn("NCDR01");
  printLine(message);
  printCall("NCDR01", array, position, length);
  ERHK00();
}

// Both directions of NCDR01; `transfer` moves the words and answers false when there is no room.
template <class Word, class Transfer>
void moveWords(bool writing, std::int64_t arrayNumber, std::int64_t& position, std::int64_t length,
               std::span<Word> words, const Transfer& transfer) {
  // Reset before the error test, so a call that is skipped or rejected uses up the direction too.
  CDSTATE.direction = 2;
  if (DHSPAR.IERR < 0) return;
  if (DHSPAR.IERR > 0 || DHSPAR.IPSWCD >= 2) printCall("NCDR01", arrayNumber, position, length);
  WorkArray* array = workArray(arrayNumber);
  if (array == nullptr || position < 1 || length < 0 || length > std::ssize(words)) {
    failTransfer(-2, " *** Input argument in error.", arrayNumber, position, length);
  } else if (!writing && length > 0 && length > array->highest - position + 1) {
    failTransfer(-3, " *** Attempt to read outside written data.", arrayNumber, position, length);
  } else if (length > 0) {
    if (transfer(*array, position, words.first(length))) {
      position += length;
    } else {
      failTransfer(-4, " *** Attempt to write outside file limit.", arrayNumber, position, length);
    }
  }
  if (DHSPAR.IPSWCD >= 2) printLeaving("NCDR01", "IP=", position);
  // The IERR test comes before first(length) because a rejected length can be negative or longer
  // than the buffer.
  if (DHSPAR.IPSWCD >= 3 && DHSPAR.IERR >= 0 && length < 50) {
    printWords(words.first(length));
  }
}

void failArea(std::int64_t code, std::string_view routine, std::int64_t array,
              std::int64_t length) {
  DHSPAR.IERR = code;
  printErrorReturn(routine);
  ReportLine(5)
      .text("ENTERING ")
      .text(routine)
      .text(" : IARR=")
      .integer(array, 4)
      .text(" NW=")
      .integer(length, 10)
      .print();
  ERHK00();
}

}  // namespace

void CDOP00(std::int64_t& NCDA, std::int64_t& NWR, std::span<const std::int64_t> MCDFU) {
  if (DHSPAR.IERR < 0) return;
  const bool restart = NCDA < 0;
  // The sign only marks a restart. It is removed before the count is compared and printed, and the
  // caller sees the positive number.
  if (restart) NCDA = -NCDA;
  const std::int64_t masterUnit = MCDFU.size() > 0 ? MCDFU[0] : 0;
  const std::int64_t dataUnit = MCDFU.size() > 1 ? MCDFU[1] : 0;
  const auto arguments = [&] {
    return ReportLine(5)
        .text("MASTER-FILE AND CD-FILE OPENED ON UNITS")
        .integer(masterUnit, 4)
        .text(" AND")
        .integer(dataUnit, 4)
        .text(" FOR")
        .integer(NCDA, 4)
        .text(" CD-ARRAYS")
        .text(" WITH BLOCKSIZE ")
        .integer(NWR, 6);
  };
  CDSTATE.direction = 2;
  IOTRACE.lines = 0;
  // A restart can only go on with arrays still in memory, so their number has to match; a count
  // that differs gives IERR -1 and leaves the arrays as they are.
  if (restart && std::ssize(CDSTATE.arrays) != NCDA) {  // the arrays of another run are gone
    DHSPAR.IERR = -1;
    printErrorReturn("CDOP00");
    arguments().print();
    ERHK00();
    return;
  }
  if (!restart) CDSTATE.arrays = std::vector<WorkArray>(NCDA);
  DHSPAR.NCDF = masterUnit > 0 && dataUnit > 0 ? 2 : 0;
  if (DHSPAR.IPSWCD >= 0) arguments().print();
}

void NCDR01(std::int64_t IA, std::int64_t& IP, std::int64_t NW, std::span<std::int64_t> ARRAY) {
  // The direction must be read here, because moveWords sets it back to 2 at its start.
  if (CDSTATE.direction == 1) {
    moveWords(true, IA, IP, NW, ARRAY, writeChunks);
  } else {
    moveWords(false, IA, IP, NW, ARRAY,
              [](const WorkArray& array, std::int64_t at, std::span<std::int64_t> words) {
                readChunks(array, at, words);
                return true;
              });
  }
}

void NCDW01(std::int64_t IA, std::int64_t& IP, std::int64_t NW,
            std::span<const std::int64_t> ARRAY) {
  // A direction set for NCDR01 does not outlive a direct write, even one skipped for an earlier
  // error.
  CDSTATE.direction = 2;
  if (DHSPAR.IERR < 0) return;
  if (DHSPAR.IPSWCD >= 2) printCall("NCDW01", IA, IP, NW);
  moveWords(true, IA, IP, NW, ARRAY, writeChunks);
  if (DHSPAR.IERR < 0) {
    printErrorReturn("NCDW01");
    ERHK00();
  }
  if (DHSPAR.IERR > 0 || DHSPAR.IPSWCD >= 2) printLeaving("NCDW01", "IP=", IP);
}

std::int64_t ICDR00(std::int64_t IA, std::int64_t IP) {
  if (DHSPAR.IERR < 0) return 0;
  if (DHSPAR.IPSWCD >= 1) {
    printBlankLines(1);
    ReportLine(5).text("ENTERING ICDR00 : IA=").integer(IA, 4).text(" IP=").integer(IP, 15).print();
  }
  const WorkArray* array = workArray(IA);
  std::int64_t word = 0;
  if (array == nullptr || IP < 1 || IP > array->highest) {
    // -2 stands for a bad array number or position, -3 for a word above the highest one written. A
    // word below that mark without a chunk is no error and gives 0.
    DHSPAR.IERR = array == nullptr || IP < 1 ? -2 : -3;
    printErrorReturn("ICDR00");
    ReportLine(5).text("ENTERING ICDR00 : IA=").integer(IA, 4).text(" IP=").integer(IP, 15).print();
    ERHK00();
  } else if (const WorkArray::Chunk* chunk = findChunk(*array, IP)) {
    word = (*chunk)[(IP - 1) % chunkWords];
  }
  if (DHSPAR.IPSWCD >= 1) printLeaving("ICDR00", "ICDR00=", word);
  return word;
}

void CDAC01(std::int64_t IARR, std::int64_t& IP, std::int64_t NW, std::int64_t ICD) {
  if (DHSPAR.IERR < 0) return;
  // Copies IP on entry, since each NCDW01 moves it on; a report after a failure still shows where
  // the fill began.
  const auto printArguments = [&, start = IP] {
    printBlankLines(1);
    ReportLine(5)
        .text("ENTERING CDAC01 : IARR=")
        .integer(IARR, 4)
        .text(" IP=")
        .integer(start, 15)
        .text(" NW=")
        .integer(NW, 10)
        .text(" ICD=")
        .integer(ICD, 15)
        .print();
  };
  if (DHSPAR.IPSWCD >= 1) printArguments();
  constexpr std::int64_t pieceWords = 300;
  std::int64_t words[pieceWords];
  // Only as many words are set as one piece can use. The clamp gives 0 for a negative NW, which
  // fill_n must not turn into a walk past the buffer.
  std::fill_n(words, std::clamp<std::int64_t>(NW, 0, pieceWords), ICD);
  std::int64_t left = NW;
  // Stops at 300 or fewer, so the call after the loop handles the rest: 601 words go as 300, 300
  // and 1. A negative NW skips the loop and is rejected by that last call.
  for (; left > pieceWords && DHSPAR.IERR >= 0; left -= pieceWords)
    NCDW01(IARR, IP, pieceWords, words);
  if (DHSPAR.IERR >= 0) NCDW01(IARR, IP, left, words);
  if (DHSPAR.IERR < 0) {
    // Replaces the code from NCDW01, so callers of CDAC01 see -1 whatever the cause. IP stays
    // behind the last piece that was written.
    DHSPAR.IERR = -1;
    printErrorReturn("CDAC01");
    printArguments();
    ERHK00();
  }
  if (DHSPAR.IPSWCD >= 1) printLeaving("CDAC01", "IP=", IP);
}

// Reports through its return value alone and leaves IERR untouched. The highest word is not raised
// either, so the room made here cannot be read until something is written at or above it.
std::int64_t IWRB01(std::int64_t IA, std::int64_t IP, std::int64_t) {
  WorkArray* array = workArray(IA);
  if (array == nullptr || IP < 1) return -1;
  if (IP > lastArrayWord) return -4;
  try {
    makeChunk(*array, IP);
  } catch (const std::bad_alloc&) {
    return -4;
  }
  // With NWR 515 a block has 512 words, and word 513 gives offset 0 of the second block. NWR must
  // not be 3, which would divide by zero.
  return (IP - 1) % (DHSPAR.NWR - 3);
}

std::int64_t IACD03(std::int64_t IARR, std::int64_t NW) {
  if (DHSPAR.IERR < 0) return 0;
  if (DHSPAR.IPSWAL >= 3) {
    printBlankLines(1);
    ReportLine(5)
        .text("ENTERING IACD03 : IARR=")
        .integer(IARR, 4)
        .text(" NW=")
        .integer(NW, 10)
        .print();
  }
  WorkArray* array = workArray(IARR);
  std::int64_t area = 0;
  if (array == nullptr || NW < 0) {
    failArea(-2, "IACD03", IARR, NW);
  } else if (NW > IAVC03(IARR, array->firstFree)) {
    failArea(-3, "IACD03", IARR, NW);
  } else {
    area = array->firstFree;
    // Only the mark moves; no chunk is made and the highest word stays. A request for 0 words
    // returns the mark unchanged, which tells where the next area would start.
    array->firstFree += NW;
  }
  if (DHSPAR.IPSWAL >= 3) printLeaving("IACD03", "IP=", area);
  return area;
}

void RECD03(std::int64_t IARR, std::int64_t IP, std::int64_t NW) {
  if (DHSPAR.IERR < 0) return;
  const auto printArguments = [&] {
    ReportLine(5)
        .text("ENTERING RECD03 : IARR=")
        .integer(IARR, 4)
        .text(" IP=")
        .integer(IP, 15)
        .text(" NW=")
        .integer(NW, 10)
        .print();
  };
  if (DHSPAR.IPSWAL >= 3) {
    printBlankLines(1);
    printArguments();
  }
  WorkArray* array = workArray(IARR);
  const bool valid = array != nullptr && IP >= 1 && NW >= 1;
  // firstFree - IP is the number of taken words from IP on. With the mark at 151, 50 words at 101
  // reach the end exactly, 51 are too many, and 100 at word 1 are accepted but free nothing. The
  // valid test must come first, as it guards the null pointer.
  if (!valid || NW > array->firstFree - IP) {
    DHSPAR.IERR = valid ? -3 : -2;
    printErrorReturn("RECD03");
    printArguments();
    if (valid)
      ReportLine(5).text("FIRST FREE ELEMENT IN CD-ARRAY:").integer(array->firstFree, 15).print();
    ERHK00();
  } else if (NW == array->firstFree - IP) {
    array->firstFree = IP;
  }
  if (DHSPAR.IPSWAL >= 3) {
    printBlankLines(1);
    printLine("     LEAVING RECD03");
  }
}

std::int64_t IAVC03(std::int64_t IARR, std::int64_t IP) {
  // Counts IP itself, so the last word gives 1. It looks neither at firstFree nor at what was
  // written.
  return workArray(IARR) == nullptr || IP < 1 || IP > lastArrayWord ? 0 : lastArrayWord - IP + 1;
}

std::int64_t highestWord(std::int64_t arrayNumber) {
  const WorkArray* array = workArray(arrayNumber);
  return array == nullptr ? 0 : array->highest;
}

}  // namespace quandel
