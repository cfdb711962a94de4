/*
 * Gives small records of one class neighbouring places, by cutting them from chunks that are taken
 * from the file as a whole. CHNK73 serves one file this way, the first it is called with, until
 * giveBackChunks returns the unused rests and frees the table for another. Larger records and
 * other files get areas of their own.
 */
#include "database/results/record_space.h"

#include <algorithm>

#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"
#include "foundation/text/text_fields.h"

namespace quandel {

RecordChunks RECORDCHUNKS;

namespace {

using Chunk = RecordChunks::Chunk;

constexpr std::int64_t chunkCount = std::tuple_size_v<decltype(RecordChunks::chunks)>;

// Larger records get an area of their own: the rest of a chunk that is too short for the next
// record stays unused.
constexpr std::int64_t smallestDirectShare = 8;
constexpr std::int64_t smallestChunkShare = 8;

void giveBack(HalfWordPosition start, std::int64_t count) {
  if (count > 0) REMS03(RECORDCHUNKS.file, start, count);
  if (!storageFailed()) clearStorageError();  // what is positive is a warning
}

// A chunk ends on a multiple of its size, so that it lies in as few blocks as it can. What other
// records have left is used before the file grows.
void openChunk(Chunk& chunk, std::int64_t least) {
  giveBack(chunk.next, chunk.left);
  // Emptied at once, so that after a failure below the chunk no longer offers the room just given
  // back.
  chunk = {};
  const std::int64_t size = RECORDCHUNKS.size;
  std::int64_t length = size;
  HalfWordPosition start =
      takeFreedArea(RECORDCHUNKS.file, std::max(least, size / smallestChunkShare), length);
  if (!start) {
    // The search may have changed `length`.
    length = size;
    start = IAMS03(RECORDCHUNKS.file, size);
  }
  if (storageFailed()) return;
  // With a size of 1024 and a start at 1301, inBlock is 277 and toEnd 748: the chunk ends at 2048
  // and the other 276 go back. If the shortened chunk couldn't hold `least`, it stays whole.
  const std::int64_t inBlock = start.value % size, toEnd = size - inBlock + 1;
  const std::int64_t excess =
      inBlock >= 2 && toEnd >= least ? std::max<std::int64_t>(length - toEnd, 0) : 0;
  giveBack(start + (length - excess), excess);
  chunk = {start, length - excess};
}

// The chunk of a class; above 50 classes several share one.
Chunk& chunkOfClass(std::int64_t recordClass) {
  // With 50 chunks and 100 classes, class 80 gets place 50 * 79 / 100 + 1 = 40. As the highest
  // class grows a class may change its chunk, which only affects where later records lie.
  recordClass = std::max<std::int64_t>(recordClass, 1);
  RECORDCHUNKS.classes = std::max(RECORDCHUNKS.classes, recordClass);
  const std::int64_t place = recordClass <= chunkCount
                                 ? recordClass
                                 : chunkCount * (recordClass - 1) / RECORDCHUNKS.classes + 1;
  return RECORDCHUNKS.chunks[place - 1];
}

HalfWordPosition takeFromChunk(std::int64_t recordClass, std::int64_t length) {
  // Rounded before the comparison, so that `left` always counts whole areas.
  length = areaOfRecord(length);
  Chunk& chunk = chunkOfClass(recordClass);
  if (chunk.left < length) openChunk(chunk, length);
  if (storageFailed()) return {};
  const HalfWordPosition start = chunk.next;
  chunk.next += length;
  chunk.left -= length;
  return start;
}

int spaceStatus(std::string_view caller, std::int64_t file, std::int64_t length) {
  if (DHSPAR.IERR == allocationRefused) {
    clearStorageError();
    printLine("     Writing is not allowed on this file.");
    return -writingNotAllowed;
  }
  if (!storageFailed()) return 0;
  return errorLine("CHNK73", -recordNotAllocated,
                   ReportLine()
                       .text("Error in allocation of result file record.")
                       .text(padded(caller, 8))
                       .integer(file, 8)
                       .integer(length, 8)
                       .str());
}

}  // namespace

// Extends a record just taken by further ones directly behind it, without opening a chunk. With
// 100 left and three areas of 40, two are taken; the caller has to find room for the rest.
std::size_t takeAreasBehind(std::int64_t recordClass, HalfWordPosition position,
                            std::int64_t length, std::span<const std::int64_t> lengths) {
  Chunk& chunk = chunkOfClass(recordClass);
  if (chunk.next != position + areaOfRecord(length)) return 0;  // it has an area of its own
  std::size_t taken = 0;
  while (taken < lengths.size() && areaOfRecord(lengths[taken]) <= chunk.left) {
    chunk.next += areaOfRecord(lengths[taken]);
    chunk.left -= areaOfRecord(lengths[taken++]);
  }
  return taken;
}

void giveBackChunks() {
  // Before the reset, since giveBack needs the file number.
  for (const Chunk& chunk : RECORDCHUNKS.chunks) giveBack(chunk.next, chunk.left);
  RECORDCHUNKS = {};
}

// A negative IFILE does nothing, 0 ends the use of the chunks, and a positive one takes NW
// half-words. IP is empty unless room was found.
int CHNK73(std::string_view CALLER, std::int64_t CLASS, std::int64_t /*SPARE*/, std::int64_t IFILE,
           HalfWordPosition& IP, std::int64_t NW) {
  IP = {};
  if (IFILE < 0) return 0;
  if (IFILE == 0) {
    // Kept for the message, as giveBackChunks clears it.
    const std::int64_t file = RECORDCHUNKS.file;
    giveBackChunks();
    return file == 0 ? 0 : spaceStatus(CALLER, file, NW);
  }
  if (RECORDCHUNKS.file == 0) {
    RECORDCHUNKS = {};
    RECORDCHUNKS.file = IFILE;
    RECORDCHUNKS.size = 2 * DHSPAR.NWR;
  }
  if (NW <= 0) return 0;
  // With a size of 1024, records up to 128 half-words come from a chunk.
  const bool isSmall = IFILE == RECORDCHUNKS.file && NW <= RECORDCHUNKS.size / smallestDirectShare;
  IP = isSmall ? takeFromChunk(CLASS, NW) : IAMS03(IFILE, NW);
  const int status = spaceStatus(CALLER, IFILE, NW);
  if (status != 0) IP = {};
  return status;
}

}  // namespace quandel
