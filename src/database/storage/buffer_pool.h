// buffer_pool.h: blocks of data base files in memory, the least recently used one replaced first.
//
// INDX = 19 x file number. A block is NWR file words; block b holds the words b x NWR + 1 and on.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "platform/large_memory.h"

namespace quandel {

struct PoolBuffer {
  std::int64_t INDX = 0;     // the file whose block it holds; 0: free
  std::int64_t address = 0;  // file words in front of the block
  bool changed = false;      // must be written back
  bool listed = false;       // stands in BufferPool::changed
  std::int32_t older = -1;   // neighbours by last use
  std::int32_t newer = -1;
  std::int32_t nextInSlot = -1;
  std::span<std::int64_t> data;  // NWR words
};

// How a block is needed. What is read on the way through large data takes no places but those of
// the blocks that were read so before: what others use stays in the pool.
enum class BlockUse { Again, InPassing };

struct PassedBlock {
  std::int32_t buffer = -1;
  std::int64_t INDX = 0, address = 0;  // what was read into it
};

struct BufferPool {
  std::int64_t NWR = 0;  // words of a buffer
  std::vector<PoolBuffer> buffers;
  LargeArray<std::int64_t> memory;  // of all buffers, in their order
  std::vector<std::int32_t> slots;  // first buffer of each hashing-table slot; -1 none
  std::int32_t oldest = -1;         // free buffers stand at this end
  std::int32_t newest = -1;
  std::array<PassedBlock, 16> passed;  // the last ones that were read in passing
  std::size_t nextPassed = 0;
  std::vector<std::int32_t> changed;            // every changed buffer, and some that were written
  std::map<std::int64_t, std::int64_t> counts;  // buffers by owner, negative: unchanged (BOWN02)
};
extern BufferPool POOL;
inline std::size_t poolSlot(std::int64_t header, std::int64_t address) {
  return static_cast<std::uint64_t>(header + address) % POOL.slots.size();
}

// Lays out the pool from LENGT, LENEXT and NWR. IERR -5 when there is no room for 3 buffers.
void BUOP01();
// NW words from file word IP on; NW, or a negative status. They do not set IERR, but for -7.
std::int64_t IBRD02(std::int64_t INDX, std::int64_t NW, std::span<std::int64_t> A, std::int64_t IP);
std::int64_t IBWT02(std::int64_t INDX, std::int64_t NW, std::span<const std::int64_t> A,
                    std::int64_t IP);
// Looks a request up: a buffer number when the block of word P0 + 1 is in the pool, minus the
// buffer of a later block of the request, or 0. NW as for the words up to that block.
std::int64_t IBTS02(std::int64_t INDX, std::int64_t P0, std::int64_t K, std::int64_t& NW);
// A cleared buffer for a block of the file, free or taken over; negative when it cannot be had.
std::int64_t IBGT02(std::int64_t IHDR, std::int64_t P, std::int64_t LAD);
// Where a direct transfer is booked: the file itself, since every transfer ends inside its call.
std::int64_t FBUF02(std::int64_t INDX);
void BOWN02(std::int64_t IOLD, std::int64_t INEW, std::int64_t N);

// The written file words from this one to the end of its block, for reading in place. Valid until
// the next call of the pool. Empty when they cannot be had.
std::span<const std::int64_t> blockWords(std::int64_t header, std::int64_t from,
                                         BlockUse use = BlockUse::Again);
// The same for writing in place, from the word behind the written ones at most. Empty when the pool
// does not have the block. The caller moves the end of the data.
std::span<std::int64_t> changeableWords(std::int64_t header, std::int64_t from);

// Writes the changed blocks of a file back; 0 or the first negative status. All blocks are tried,
// and those that failed stay in the pool as changed.
std::int64_t writeBackBlocks(std::int64_t header);
// Whether any has to be written back.
bool hasChangedBlocks(std::int64_t header);
// Forgets the blocks of a file without writing.
void dropBlocks(std::int64_t header);

}  // namespace quandel
