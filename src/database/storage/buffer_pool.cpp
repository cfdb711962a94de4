/*
 * Moves words between callers' arrays and data base files through a pool of equal blocks of
 * POOL.NWR words. Readers and writers look a block up by header and address; a miss takes the
 * oldest buffer, which is first written back if it was changed. Long transfers that start on a
 * block boundary may bypass the pool, which must then agree with the file. Buffers sit in an
 * order-of-use list, and filled ones also in slot chains. Changes stay in memory until
 * writeBackBlocks or the reuse of their buffer, so dropBlocks loses what was not saved before.
 */
#include "database/storage/buffer_pool.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "database/storage/error_reports.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_table.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

namespace {

// These are negative so that one return value can carry either a word count or buffer number, or
// the reason for a failure.
enum PoolStatus : std::int64_t {
  directTransferFailed = -1,
  clearingFailed = -2,
  readFailed = -3,
  badArgument = -4,
  noBuffer = -6,
  cannotExtend = -7,
  notWritten = -20,
};

// Ends the slot chains and both ends of the order of use. 0 cannot serve, being the first buffer;
// numbers given to callers outside are one higher, so there 0 is free to mean no buffer.
constexpr std::int32_t none = -1;

PoolBuffer& bufferAt(std::int32_t index) { return POOL.buffers[index]; }

// Headers count in steps of entryLength, so file 2 has header 2 * entryLength and entries[1]. Null
// when the header is below the first file or behind the table; readers and writers test for that
// before they touch the pool.
MdFileEntry* entryOf(std::int64_t header) {
  const std::int64_t number = header / entryLength;
  if (header < entryLength || number > std::ssize(MDFILES.entries)) return nullptr;
  return &MDFILES.entries[number - 1];
}

// The index of the catalogue entry that belongs to a header.
std::int64_t catalogueOfHeader(std::int64_t header) { return header - entryLength + 1; }

// Addresses are passed counted from 0. The buffer is shown counted from 1, so a transfer without a
// buffer appears as 0.
void trace(std::int64_t kind, std::int64_t operation, std::int64_t header, std::int64_t words,
           std::int64_t address, std::int32_t buffer = none, std::int64_t status = 0) {
  constexpr std::int64_t firstShown = 3;  // IOTR02 shows nothing below this level
  // The larger magnitude of the two switches decides, but IPSWMD = 0 silences the trace whatever
  // IPSWCD holds.
  if (std::max(std::abs(DHSPAR.IPSWMD), std::abs(DHSPAR.IPSWCD)) < firstShown || DHSPAR.IPSWMD == 0)
    return;
  IOTRACE.KIND = kind;
  IOTRACE.INDX = header;
  IOTRACE.N = words;
  IOTRACE.IP = address;
  IOTRACE.LAD = buffer + 1;
  IOTRACE.IST = status;
  IOTR02(operation);
}

// --- order of use ---------------------------------------------------------------------------

void takeOut(std::int32_t index) {
  // Only the neighbours and the ends of the list are joined up. The buffer's own two links stay
  // stale, so the caller must set both at once.
  PoolBuffer& buffer = bufferAt(index);
  (buffer.older == none ? POOL.oldest : bufferAt(buffer.older).newer) = buffer.newer;
  (buffer.newer == none ? POOL.newest : bufferAt(buffer.newer).older) = buffer.older;
}

// The early return is needed, not just quick: with a single buffer, takeOut would leave
// POOL.newest at none, and the line that links the former newest would index with -1. Past it the
// list has at least one other buffer.
void makeNewest(std::int32_t index) {
  if (index == POOL.newest) return;
  takeOut(index);
  PoolBuffer& buffer = bufferAt(index);
  buffer.older = POOL.newest;
  buffer.newer = none;
  bufferAt(POOL.newest).newer = index;
  POOL.newest = index;
}

// Mirror of makeNewest, for buffers whose contents are no longer worth keeping: the next
// takeBuffer looks at this one first.
void makeOldest(std::int32_t index) {
  if (index == POOL.oldest) return;
  takeOut(index);
  PoolBuffer& buffer = bufferAt(index);
  buffer.newer = POOL.oldest;
  buffer.older = none;
  bufferAt(POOL.oldest).older = index;
  POOL.oldest = index;
}

// --- finding blocks -------------------------------------------------------------------------

std::int32_t& slotOf(std::int64_t header, std::int64_t address) {
  // A reference to the head of the chain, so that enterBlock and clearBuffer can replace the head
  // itself.
  return POOL.slots[poolSlot(header, address)];
}

// Tries the newest buffer before the chain, since runs of short calls tend to stay in one block.
// The order of use is left alone; callers that count this as a use call makeNewest. The pool must
// have at least one buffer, which poolIsReady ensures.
std::int32_t findBlock(std::int64_t header, std::int64_t address) {
  std::int32_t index = POOL.newest;
  if (bufferAt(index).address == address && bufferAt(index).INDX == header) return index;
  index = slotOf(header, address);
  while (index != none && (bufferAt(index).address != address || bufferAt(index).INDX != header)) {
    index = bufferAt(index).nextInSlot;
  }
  return index;
}

// The key under which BOWN02 counts a buffer: the header when changed, its negative when
// unchanged.
std::int64_t ownerWord(const PoolBuffer& buffer) {
  return buffer.changed ? buffer.INDX : -buffer.INDX;
}

// Counts are kept only while IPSWMD is on, so they cover just the moves made during that time.
void countOwner(std::int64_t before, std::int64_t after) {
  if (DHSPAR.IPSWMD != 0) BOWN02(before, after, 1);
}

// The buffer must be on no chain and the block not yet in the pool; otherwise a chain would be
// broken or two copies of one block could drift apart. The new block becomes the head of its
// chain.
void enterBlock(std::int32_t index, std::int64_t header, std::int64_t address) {
  PoolBuffer& buffer = bufferAt(index);
  buffer.INDX = header;
  buffer.address = address;
  std::int32_t& slot = slotOf(header, address);
  buffer.nextInSlot = slot;
  slot = index;
  countOwner(0, -header);
}

// The buffer is free afterwards; what it held is gone.
void clearBuffer(std::int32_t index) {
  PoolBuffer& buffer = bufferAt(index);
  // A free buffer stands on no chain, so the search below would not find it.
  if (buffer.INDX == 0) return;
  // Walks the links rather than the buffers, so the head of the chain and a later member are
  // removed the same way. This has to come before INDX and address are reset, as they select the
  // chain.
  std::int32_t* link = &slotOf(buffer.INDX, buffer.address);
  while (*link != index) link = &bufferAt(*link).nextInSlot;
  *link = buffer.nextInSlot;
  countOwner(ownerWord(buffer), 0);
  buffer.INDX = 0;
  buffer.address = 0;
  // listed stays as it is: the index may still be in POOL.changed, and writeBackBlocks takes it
  // out later.
  buffer.changed = false;
}

// A buffer may be written back, reused and changed again while its index still stands in
// POOL.changed. The listed flag keeps it from being entered twice, which would have
// writeBackBlocks write it twice.
void markChanged(std::int32_t index) {
  PoolBuffer& buffer = bufferAt(index);
  if (buffer.changed) return;
  buffer.changed = true;
  countOwner(-buffer.INDX, buffer.INDX);
  if (buffer.listed) return;
  buffer.listed = true;
  POOL.changed.push_back(index);
}

// --- writing back and taking over -----------------------------------------------------------

// 0, or why the block could not be written; it then stays changed.
std::int64_t writeBack(std::int32_t index, FailureReport reporting) {
  // The whole block goes out, even when the data end inside it. A transfer that moves fewer words
  // than NWR counts as failed, and the index stays in POOL.changed in either case.
  PoolBuffer& buffer = bufferAt(index);
  const std::int64_t file = catalogueOfHeader(buffer.INDX);
  const std::int64_t moved = writeWords(file, buffer.data, buffer.address, file, reporting);
  if (moved != POOL.NWR) return moved < 0 ? moved : directTransferFailed;
  buffer.changed = false;
  countOwner(buffer.INDX, -buffer.INDX);
  return 0;
}

// Counts begun units of 1024 words, so the size is rounded up. With NBYIN = 8, word 134217728
// gives 131073 units, 1048584 kilobytes and thus 1.000 GB.
double gigabytesUpTo(std::int64_t word) {
  return static_cast<double>(DHSPAR.NBYIN * (word / 1024 + 1)) * 0x1p-20;
}

// The size printed is what the file would need to hold this block, not its present length.
void reportWriteBack(const PoolBuffer& buffer, std::int64_t status) {
  printLine(
      " *** ERROR FROM IBGT02 *** ERROR WRITING BUFFER TO FILE" +
      ReportLine().integer(status, 10).integer(buffer.address, 10).integer(POOL.NWR, 10).str());
  const double size = gigabytesUpTo(buffer.address + POOL.NWR);
  ERHK00();
  if (status == cannotExtend) {
    ReportLine().text(" *** Unable to extend file size to").fixed(size, 8, 3).text("GB").print();
  }
  ReportLine(5)
      .text("Error writing to file")
      .integer(buffer.INDX / entryLength, 2)
      .text(" at pointer")
      .integer(buffer.address, 20)
      .text(" length")
      .integer(POOL.NWR, 10)
      .text(" file size")
      .fixed(size, 8, 3)
      .text("GB")
      .print();
}

// A free buffer, which is the newest then; else minus the status. A block that cannot be written
// keeps its buffer, and one of another file is taken: a full disk costs no other file its changes.
std::int64_t takeBuffer() {
  std::int64_t failure = 0;
  std::vector<std::int64_t> failedFiles;
  const std::int64_t errorBefore = DHSPAR.IERR;
  // Making each candidate the newest brings the next one to the old end, so this many tries look
  // at each buffer once. Buffers that could not be written end up at the new end, out of the way
  // of the next calls.
  for (std::size_t tries = POOL.buffers.size(); tries > 0; --tries) {
    const std::int32_t index = POOL.oldest;
    makeNewest(index);
    PoolBuffer& buffer = bufferAt(index);
    if (buffer.changed) {
      // One failed write is enough for a file: its other changed buffers are passed over, without
      // another attempt or another report.
      if (std::ranges::find(failedFiles, buffer.INDX) != failedFiles.end()) continue;
      trace(1, 2, buffer.INDX, POOL.NWR, buffer.address, index);
      if (const std::int64_t status = writeBack(index, FailureReport::Printed); status != 0) {
        reportWriteBack(buffer, status);
        failedFiles.push_back(buffer.INDX);
        if (failure == 0) failure = status;
        continue;
      }
    }
    clearBuffer(index);
    // Another buffer served after all, so the error left by the failed write must not be taken for
    // one of the present call.
    if (failure != 0) DHSPAR.IERR = errorBefore;
    return index;
  }
  return failure != 0 ? failure : static_cast<std::int64_t>(noBuffer);
}

// The index is none whenever the status is not 0.
struct Taken {
  std::int32_t index = none;
  std::int64_t status = 0;
};

enum class Contents {
  OfFile,   // what the file does not have becomes IZERO
  Cleared,  // IZERO
  Any,      // the caller overwrites the whole block
};

// A new buffer for a block that the pool does not hold.
Taken bringIn(std::int64_t header, std::int64_t address, Contents contents) {
  const std::int64_t taken = takeBuffer();
  // Even a read can end with cannotExtend, because making room may mean writing another block
  // back. Other failures to get a buffer become noBuffer.
  if (taken < 0) return {none, taken == cannotExtend ? cannotExtend : noBuffer};
  const auto index = static_cast<std::int32_t>(taken);
  const std::span<std::int64_t> data = bufferAt(index).data;
  std::int64_t words = 0;
  // When the next word that the file has lies behind this block, there is nothing to read: words
  // stays 0 and the fill below makes the whole block IZERO.
  const bool isInHole = contents == Contents::OfFile &&
                        nextWrittenWord(header / entryLength, address) >= address + POOL.NWR;
  if (contents == Contents::OfFile && !isInHole) {
    trace(2, 3, header, POOL.NWR, address, index);
    const std::int64_t file = catalogueOfHeader(header);
    words = readWords(file, data, address, file);
    if (words < 0) {
      // The buffer was emptied but not entered in a chain, so it holds nothing of use and should
      // be the next one taken.
      makeOldest(index);
      return {none, readFailed};
    }
  }
  // A file that ends inside the block yields fewer words than NWR, and the rest is filled. With
  // Contents::Any the words of the former block remain, hence the caller must overwrite all of
  // them.
  if (contents != Contents::Any) std::fill(data.begin() + words, data.end(), DHSPAR.IZERO);
  enterBlock(index, header, address);
  return {index, 0};
}

// The same for one that is read in passing: it takes the place of the first of the last ones.
Taken bringInPassing(std::int64_t header, std::int64_t address) {
  // POOL.passed is a ring of the last blocks read this way. Once it has come round, the buffer of
  // its oldest entry is offered to takeBuffer first, so a long scan keeps reusing a few buffers
  // instead of pushing out the whole pool. With a ring of 4, the fifth block takes the buffer of
  // the first.
  PassedBlock& passed = POOL.passed[POOL.nextPassed];
  POOL.nextPassed = (POOL.nextPassed + 1) % POOL.passed.size();
  if (passed.buffer != none) {
    const PoolBuffer& buffer = bufferAt(passed.buffer);
    // The buffer may have been given to another block since; that one must keep its place in the
    // order. Changed buffers keep theirs too, as reusing them would cost a write.
    const bool isThere = buffer.INDX == passed.INDX && buffer.address == passed.address;
    if (isThere && !buffer.changed) makeOldest(passed.buffer);
  }
  const Taken taken = bringIn(header, address, Contents::OfFile);
  passed = {taken.index, header, address};
  return taken;
}

// Guards the divisions by NWR as well as findBlock, which looks at the newest buffer without
// asking whether there is one.
bool poolIsReady() { return POOL.NWR > 0 && !POOL.slots.empty() && !POOL.buffers.empty(); }

// Needs the start of a block, at least one whole block and at least DIRTRA words; a negative
// DIRTRA turns direct transfers off. With NWR 512 and DIRTRA 2048, 2048 words from address 0
// qualify, but from address 1 they do not.
bool goesDirect(std::int64_t offset, std::int64_t words) {
  return offset == 0 && words >= POOL.NWR && DHSPAR.DIRTRA >= 0 && words >= DHSPAR.DIRTRA;
}

// --- reading --------------------------------------------------------------------------------

std::int64_t readBlocks(std::int64_t header, std::span<std::int64_t> target, std::int64_t from) {
  const MdFileEntry* entry = entryOf(header);
  if (entry == nullptr || !poolIsReady()) return noBuffer;
  if (from < 0 || from + std::ssize(target) > entry->endOfData + 1) return notWritten;
  const std::int64_t size = POOL.NWR;
  while (!target.empty()) {
    const std::int64_t offset = from % size;
    const std::int64_t address = from - offset;
    std::int32_t index = findBlock(header, address);
    if (index == none && goesDirect(offset, std::ssize(target))) {
      // Straight into the caller's array, up to the next block that the pool has.
      std::int64_t run = size;
      // Stops before a block that the pool holds, since that copy may be newer than the file. With
      // blocks of 512 and 2100 words wanted, none of them held, the run grows to 2048 and the last
      // 52 words come through the pool.
      while (run + size <= std::ssize(target) && findBlock(header, address + run) == none)
        run += size;
      const std::span<std::int64_t> direct = target.first(run);
      const std::int64_t file = catalogueOfHeader(header);
      trace(2, 5, header, run, address);
      const std::int64_t words = readWords(file, direct, address, file);
      if (words < 0) return directTransferFailed;
      std::fill(direct.begin() + words, direct.end(), DHSPAR.IZERO);
      target = target.subspan(direct.size());
      from += run;
      continue;
    }
    if (index == none) {
      const Taken taken = bringIn(header, address, Contents::OfFile);
      if (taken.status != 0) return taken.status;
      index = taken.index;
    }
    makeNewest(index);
    const std::int64_t words = std::min(size - offset, std::ssize(target));
    trace(2, 1, header, words, from, index);
    std::copy_n(bufferAt(index).data.begin() + offset, words, target.begin());
    target = target.subspan(words);
    from += words;
  }
  return 0;
}

// --- writing --------------------------------------------------------------------------------

// Blocks between the end of the data and a block that a write adds hold IZERO. Behind the end of
// the physical file zeros need no writing.
std::int64_t clearGap(std::int64_t header, const MdFileEntry& entry, std::int64_t upTo) {
  const std::int64_t size = POOL.NWR;
  const std::int64_t file = catalogueOfHeader(header);
  const std::int64_t length = entry.packet.length;  // -1: an old file that was empty
  // Cuts the range at the physical length, and to nothing for a file that was empty.
  if (DHSPAR.IZERO == 0) upTo = std::min(upTo, length == -1 ? 0 : std::abs(length));
  // Rounds up to the first block wholly behind the data. With blocks of 512, endOfData 1000 and a
  // write at 3000, upTo is 2560 and the blocks at 1024, 1536 and 2048 are cleared. With IZERO = 0
  // and a file of 2000 words, only the first two are.
  std::int64_t address = (entry.endOfData + size - 1) / size * size;
  if (address >= upTo) return 0;
  const std::vector<std::int64_t> cleared(size, DHSPAR.IZERO);
  for (; address < upTo; address += size) {
    // A copy in the pool would hide the cleared block from later reads, or be written over it, so
    // it is dropped unsaved.
    if (const std::int32_t index = findBlock(header, address); index != none) {
      clearBuffer(index);
      makeOldest(index);
    }
    trace(1, 4, header, size, address);
    const std::int64_t status = writeWords(file, cleared, address, file);
    if (status == size) continue;
    printLine("     Error clearing a block on file. ");
    ReportLine(5)
        .text("IST=")
        .integer(status, 12)
        .text(" INDF=")
        .integer(file, 12)
        .text(" L=")
        .integer(address, 12)
        .text(" NWR=")
        .integer(size, 12)
        .print();
    return status == cannotExtend ? cannotExtend : clearingFailed;
  }
  return 0;
}

// The source must consist of whole blocks that start at a block boundary.
std::int64_t writeDirectly(std::int64_t header, std::span<const std::int64_t> source,
                           std::int64_t address) {
  const std::int64_t file = catalogueOfHeader(header);
  trace(1, 5, header, std::ssize(source), address);
  const std::int64_t status = writeWords(file, source, address, file);
  if (status != std::ssize(source)) {
    printLine("     Error from direct transfer. ");
    ReportLine(5)
        .text("IST=")
        .integer(status, 12)
        .text(" INDF=")
        .integer(file, 12)
        .text(" IP=")
        .integer(address, 12)
        .text(" NO=")
        .integer(std::ssize(source), 12)
        .print();
    return status == cannotExtend ? cannotExtend : directTransferFailed;
  }
  // The caller looked only for the first block, so the pool may still hold later ones. Their
  // contents, even changed ones, are out of date now. They go only after the write succeeded;
  // after a failure they are still there.
  for (std::int64_t done = 0; done < std::ssize(source); done += POOL.NWR) {
    if (const std::int32_t index = findBlock(header, address + done); index != none) {
      clearBuffer(index);
      makeOldest(index);
    }
  }
  return 0;
}

std::int64_t writeBlocks(std::int64_t header, std::span<const std::int64_t> source,
                         std::int64_t from) {
  MdFileEntry* entry = entryOf(header);
  if (entry == nullptr || !poolIsReady()) return noBuffer;
  if (from < 0) return badArgument;
  const std::int64_t size = POOL.NWR;
  const bool clearing = DHSPAR.LZERO;
  // Done before any word is taken over, so a failure here leaves endOfData as it was.
  if (clearing && from - from % size > entry->endOfData && !source.empty()) {
    if (const std::int64_t status = clearGap(header, *entry, from - from % size); status != 0)
      return status;
  }
  while (!source.empty()) {
    const std::int64_t offset = from % size;
    const std::int64_t address = from - offset;
    std::int64_t words = std::min(size - offset, std::ssize(source));
    std::int32_t index = findBlock(header, address);
    if (index == none && goesDirect(offset, std::ssize(source))) {
      // Only whole blocks go directly: of 1300 words with blocks of 512, 1024 do, and the
      // remaining 276 take another round through the pool.
      words = std::ssize(source) / size * size;
      const std::int64_t status = writeDirectly(header, source.first(words), address);
      if (status != 0) return status;
    } else {
      // A block that begins at or behind the end of the data has nothing worth reading, so IZERO
      // surrounds the new words. One that is overwritten whole needs neither reading nor clearing.
      const bool isAdded = clearing && address >= entry->endOfData;
      if (index == none) {
        const Taken taken = bringIn(header, address,
                                    words == size ? Contents::Any
                                    : isAdded     ? Contents::Cleared
                                                  : Contents::OfFile);
        if (taken.status != 0) return taken.status;
        index = taken.index;
      } else if (isAdded) {
        std::ranges::fill(bufferAt(index).data, DHSPAR.IZERO);
      }
      makeNewest(index);
      markChanged(index);
      trace(1, 1, header, words, from, index);
      std::copy_n(source.begin(), words, bufferAt(index).data.begin() + offset);
    }
    source = source.subspan(words);
    from += words;
    // Raised after each piece and never lowered, so when a later piece fails the end still covers
    // what was taken over. The next round also needs it to tell whether its block is an added one.
    entry->endOfData = std::max(entry->endOfData, from);
  }
  return 0;
}

}  // namespace

// IP counts from 1, the addresses inside from 0. Returns NW, or a negative status after printing a
// report; an NW that is negative or larger than A is refused before anything is read.
std::int64_t IBRD02(std::int64_t INDX, std::int64_t NW, std::span<std::int64_t> A,
                    std::int64_t IP) {
  trace(2, 0, INDX, NW, IP - 1);
  const bool fits = NW >= 0 && NW <= std::ssize(A);
  const std::int64_t status = fits ? readBlocks(INDX, A.first(NW), IP - 1) : badArgument;
  if (status == 0) return NW;
  if (status == cannotExtend) printLine("     Unable to extend file size. Buffer index");
  printBlankLines(3);
  printLine(" *** ERROR RETURN FROM IBRD02 ***");
  printBlankLines(1);
  ReportLine(5).text("ERROR FLAG =").integer(status, 3).print();
  printBlankLines(1);
  ReportLine(5)
      .text("INPUT ARGUMENTS : INDX=")
      .integer(INDX, 4)
      .text(" NW=")
      .integer(NW, 5)
      .text(" IP=")
      .integer(IP, 15)
      .print();
  ERHK00();
  return status;
}

// Returning NW means that the words are in the pool or, after a direct transfer, handed to the
// file; writeBackBlocks is still needed to save the former. After a failure the pieces before the
// failing one remain.
std::int64_t IBWT02(std::int64_t INDX, std::int64_t NW, std::span<const std::int64_t> A,
                    std::int64_t IP) {
  trace(1, 0, INDX, NW, IP - 1);
  const bool fits = NW >= 0 && NW <= std::ssize(A);
  const std::int64_t status = fits ? writeBlocks(INDX, A.first(NW), IP - 1) : badArgument;
  if (status == 0) return NW;
  if (const MdFileEntry* entry = entryOf(INDX); status == cannotExtend && entry != nullptr) {
    // Left set for the caller, besides the returned status, when the block could not be placed for
    // lack of room.
    DHSPAR.IERR = cannotExtend;
    printLine("     Unable to extend file. ");
    ReportLine(5)
        .text("IST=")
        .integer(status, 12)
        .text(" INDF=")
        .integer(catalogueOfHeader(INDX), 12)
        .text(" MRC=")
        .integer(entry->endOfData, 12)
        .text(" KMAX=")
        .integer(entry->lengthLimit, 12)
        .print();
  }
  printBlankLines(2);
  printLine(" *** ERROR RETURN FROM IBWT02 ***");
  ReportLine(5).text("ERROR FLAG =").integer(status, 3).print();
  ReportLine(5)
      .text("Input arguments: INDX=")
      .integer(INDX, 12)
      .text(" NW=")
      .integer(NW, 12)
      .text(" IP=")
      .integer(IP, 12)
      .print();
  ERHK00();
  return status;
}

// Looks for the block that holds P0 and then for later ones up to P0 + NW. A positive buffer
// number means the first block and sets NW to 0; a negative one means a later block, with NW the
// words before it; 0 leaves NW alone. With NWR 512, P0 600 and NW 1000, if only the block at 1024
// is held, NW becomes 424.
std::int64_t IBTS02(std::int64_t INDX, std::int64_t P0, std::int64_t, std::int64_t& NW) {
  if (!poolIsReady() || P0 < 0) {
    ReportLine()
        .text(" *** ERROR Hashing table is corrupted. IXHASH:")
        .integer(DHSPAR.IERR, 8)
        .text(" NWHASH:")
        .integer(std::ssize(POOL.slots), 8)
        .print();
    ERHK00();
    DHSPAR.IERR = -1;
    return 0;
  }
  const std::int64_t first = P0 - P0 % POOL.NWR;
  // The test for the first address lets that block be looked up even when NW is 0.
  for (std::int64_t address = first; address == first || address < P0 + NW; address += POOL.NWR) {
    const std::int32_t index = findBlock(INDX, address);
    if (index == none) continue;
    if (address == first) makeNewest(index);
    NW = address == first ? 0 : address - P0;
    return address == first ? index + 1 : -(index + 1);
  }
  return 0;
}

// A positive LAD asks for that very buffer, numbered from 1, and otherwise the oldest usable one
// is taken. What it held is written back if changed; if that fails, the named buffer keeps its
// block. The buffer handed out belongs to no block.
std::int64_t IBGT02(std::int64_t, std::int64_t, std::int64_t LAD) {
  if (!poolIsReady() || LAD > std::ssize(POOL.buffers)) return noBuffer;
  if (LAD > 0) {
    const auto index = static_cast<std::int32_t>(LAD - 1);
    if (bufferAt(index).changed) {
      if (const std::int64_t status = writeBack(index, FailureReport::Printed); status != 0)
        return status;
    }
    clearBuffer(index);
    makeNewest(index);
    return LAD;
  }
  const std::int64_t taken = takeBuffer();
  return taken < 0 ? taken : taken + 1;
}

std::int64_t FBUF02(std::int64_t INDX) { return INDX; }

// Moves N buffers from one key to another; 0 stands for free buffers, which are not counted.
// Marking a block of header 20 as changed takes one from the count at -20 and adds one at 20.
void BOWN02(std::int64_t IOLD, std::int64_t INEW, std::int64_t N) {
  if (IOLD == INEW) return;
  if (IOLD != 0) POOL.counts[IOLD] -= N;
  if (INEW != 0) POOL.counts[INEW] += N;
}

// Gives a view into the buffer itself, valid only until that buffer is taken for another block. It
// is empty on bad positions and on failures alike, without a report from here.
std::span<const std::int64_t> blockWords(std::int64_t header, std::int64_t from, BlockUse use) {
  const MdFileEntry* entry = entryOf(header);
  if (entry == nullptr || !poolIsReady() || from < 1 || from > entry->endOfData) return {};
  const std::int64_t offset = (from - 1) % POOL.NWR;
  const std::int64_t address = from - 1 - offset;
  std::int32_t index = findBlock(header, address);
  if (index == none) {
    index = (use == BlockUse::InPassing ? bringInPassing(header, address)
                                        : bringIn(header, address, Contents::OfFile))
                .index;
  }
  if (index == none) return {};
  // A block met in passing keeps its place, so a scan does not make the blocks it finds look
  // freshly used.
  if (use == BlockUse::Again) makeNewest(index);
  // Ends with the block or the data, whichever comes first. With NWR 512, from 1000 and endOfData
  // 1020, the offset is 487 and the address 512, leaving min(512, 508) - 487 = 21 words.
  const std::int64_t words = std::min(POOL.NWR, entry->endOfData - address) - offset;
  return bufferAt(index).data.subspan(offset, words);
}

// Serves only blocks already in the pool; on an empty result the caller has to write another way,
// such as IBWT02. The block is marked before the caller changes it, so the words must be set
// before the buffer is written back or reused. endOfData is not moved here, though the span may
// reach beyond it.
std::span<std::int64_t> changeableWords(std::int64_t header, std::int64_t from) {
  const MdFileEntry* entry = entryOf(header);
  if (entry == nullptr || !poolIsReady() || from < 1 || from > entry->endOfData + 1) return {};
  const std::int64_t offset = (from - 1) % POOL.NWR, address = from - 1 - offset;
  if (address >= entry->endOfData) return {};  // a new block is cleared first
  const std::int32_t index = findBlock(header, address);
  if (index == none) return {};
  makeNewest(index);
  markChanged(index);
  return bufferAt(index).data.subspan(offset);
}

std::int64_t writeBackBlocks(std::int64_t header) {
  // Buffers that were written meanwhile leave the list here. Those of this file go from its end to
  // its beginning: when it cannot grow, what it held before still stands there as it was saved.
  std::vector<std::int32_t> own;
  std::erase_if(POOL.changed, [&](std::int32_t index) {
    PoolBuffer& buffer = bufferAt(index);
    if (buffer.changed && buffer.INDX == header) own.push_back(index);
    if (!buffer.changed) buffer.listed = false;
    return !buffer.changed;
  });
  std::ranges::sort(own, std::greater(),
                    [](std::int32_t index) { return bufferAt(index).address; });
  std::int64_t failure = 0;
  for (const std::int32_t index : own) {
    trace(6, 2, header, POOL.NWR, bufferAt(index).address, index);
    const std::int64_t status =
        writeBack(index, failure == 0 ? FailureReport::Printed : FailureReport::Silent);
    // The first failure is the one returned; later blocks are still tried, but silently.
    if (failure == 0) failure = status;
    // With the highest address first, the block that needs the file to grow fails before lower
    // ones are overwritten. The blocks not reached stay changed and listed for a later attempt.
    if (status == cannotExtend) break;
  }
  // Set on success as well, which clears the mark of an earlier failed saving.
  if (MdFileEntry* entry = entryOf(header)) entry->saving.isIncomplete = failure != 0;
  return failure;
}

// The list alone does not tell, because buffers written back stay in it until the next
// writeBackBlocks; hence the test of the flag.
bool hasChangedBlocks(std::int64_t header) {
  return std::ranges::any_of(POOL.changed, [&](std::int32_t index) {
    return bufferAt(index).changed && bufferAt(index).INDX == header;
  });
}

// Nothing is written here: changes not yet saved are lost, so a caller that wants them must call
// writeBackBlocks first. The emptied buffers become the first to be reused.
void dropBlocks(std::int64_t header) {
  for (std::int32_t index = 0; index < std::ssize(POOL.buffers); ++index) {
    if (bufferAt(index).INDX != header) continue;
    clearBuffer(index);
    makeOldest(index);
  }
}

}  // namespace quandel
