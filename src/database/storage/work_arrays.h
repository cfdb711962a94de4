// work_arrays.h: numbered arrays of 8-byte words that grow as they are written (CD-arrays). They
// are scratch data and live in memory; only the parts that were touched take room.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace quandel {

// The words of one array. A group is a run of chunks; both are there only where words were written.
struct WorkArray {
  using Chunk = std::vector<std::int64_t>;
  std::vector<std::vector<Chunk>> groups;
  std::int64_t highest = 0;    // highest word written
  std::int64_t firstFree = 1;  // where IACD03 places the next area
};

struct WorkArrayState {
  std::int64_t direction = 2;     // 1: the next NCDR01 writes; reset to 2 by every transfer
  std::vector<WorkArray> arrays;  // [0] is work array 1
};
extern WorkArrayState CDSTATE;

// Makes NCDA empty arrays; a negative NCDA becomes positive and keeps those of the last start.
void CDOP00(std::int64_t& NCDA, std::int64_t& NWR, std::span<const std::int64_t> MCDFU);
// Read (or, with the direction set, write) NW words at word IP, which moves behind them. IERR -3
// for a read behind the highest word written.
void NCDR01(std::int64_t IA, std::int64_t& IP, std::int64_t NW, std::span<std::int64_t> ARRAY);
void NCDW01(std::int64_t IA, std::int64_t& IP, std::int64_t NW,
            std::span<const std::int64_t> ARRAY);
std::int64_t ICDR00(std::int64_t IA, std::int64_t IP);  // one word; 0 on error
void CDAC01(std::int64_t IARR, std::int64_t& IP, std::int64_t NW, std::int64_t ICD);  // fill
// Makes room for word IP; its offset in its block of NWR - 3 words, or a negative status.
std::int64_t IWRB01(std::int64_t IA, std::int64_t IP, std::int64_t INDI);
// Take NW words at the end of the used part; give the last area back.
std::int64_t IACD03(std::int64_t IARR, std::int64_t NW);
void RECD03(std::int64_t IARR, std::int64_t IP, std::int64_t NW);
std::int64_t IAVC03(std::int64_t IARR,
                    std::int64_t IP);  // words an array can still take from IP on

// The highest word written of an array (0: nothing yet).
std::int64_t highestWord(std::int64_t arrayNumber);

}  // namespace quandel
