// work_arrays.h: numbered arrays of 8-byte words that grow as they are written (CD-arrays). They
// are scratch data and live in memory; only the parts that were touched take room.
#pragma once
#include <cstdint>
#include <span>

namespace quandel {

struct WorkArrayState {
  std::int64_t direction = 2;       // 1: the next NCDR01 writes; reset to 2 by every transfer
};
extern WorkArrayState CDSTATE;

void CDOP00(std::int64_t& NCDA, std::int64_t& NWR, std::span<const std::int64_t> MCDFU);
// Read (or, with the direction set, write) NW words at word IP, which moves behind them.
void NCDR01(std::int64_t IA, std::int64_t& IP, std::int64_t NW, std::span<std::int64_t> ARRAY);
void NCDW01(std::int64_t IA, std::int64_t& IP, std::int64_t NW, std::span<const std::int64_t> ARRAY);
std::int64_t ICDR00(std::int64_t IA, std::int64_t IP);                       // one word; 0 on error
void CDAC01(std::int64_t IARR, std::int64_t& IP, std::int64_t NW, std::int64_t ICD);   // fill
std::int64_t IWRB01(std::int64_t IA, std::int64_t IP, std::int64_t INDI);
// Take NW words at the end of the used part; give the last area back.
std::int64_t IACD03(std::int64_t IARR, std::int64_t NW);
void RECD03(std::int64_t IARR, std::int64_t IP, std::int64_t NW);

// The highest word written of an array (0: nothing yet).
std::int64_t highestWord(std::int64_t IA);
// Forgets the words of an array and gives their memory back; its allocation starts at word 1 again.
void emptyWorkArray(std::int64_t IA);

}  // namespace quandel
