// buffer_pool.h: blocks of data base files in memory, the least recently used one replaced first.
//
// INDX = 19 x file number. A block is NWR file words; block b holds the words b x NWR + 1 and on.
#pragma once
#include <cstdint>
#include <span>

namespace quandel {

// Lays out the pool from LENGT, LENEXT and NWR. IERR -5 when there is no room for 3 buffers.
void BUOP01();
// NW words from file word IP on; NW, or a negative status. They do not set IERR, but for -7.
std::int64_t IBRD02(std::int64_t INDX, std::int64_t NW, std::span<std::int64_t> A, std::int64_t IP);
std::int64_t IBWT02(std::int64_t INDX, std::int64_t NW, std::span<const std::int64_t> A, std::int64_t IP);
// Looks a request up: a buffer number when the block of word P0 + 1 is in the pool, minus the buffer
// of a later block of the request, or 0. NW as for the words up to that block.
std::int64_t IBTS02(std::int64_t INDX, std::int64_t P0, std::int64_t K, std::int64_t& NW);
// A buffer for a block of the file, free or taken over; negative when it cannot be had.
std::int64_t IBGT02(std::int64_t IHDR, std::int64_t P, std::int64_t LAD);
std::int64_t FBUF02(std::int64_t INDX);
void BOWN02(std::int64_t IOLD, std::int64_t INEW, std::int64_t N);

// The file words from IP on that lie in one buffered block, for reading in place: as many as
// `words` holds. Valid until the next call of the pool. Empty when they cannot be had.
std::span<const std::int64_t> blockWords(std::int64_t INDX, std::int64_t IP);

// Writes the changed blocks of a file back; 0 or the first negative status. All blocks are tried.
std::int64_t writeBackBlocks(std::int64_t INDX);
// Forgets the blocks of a file without writing.
void dropBlocks(std::int64_t INDX);

}  // namespace quandel
