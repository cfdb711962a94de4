// work_store.h: long lists of 4-byte values in work arrays. IP moves behind the values.
#pragma once
#include <cstdint>
#include <span>

namespace quandel {

void NCDW73(int IA, int& IP, int NW, std::span<const std::int32_t> VALUES);  // writes NW of them
void NCDW73(int IA, int& IP, int NW, std::span<const float> VALUES);         // the same for reals
void NCDR73(int IA, int& IP, int NW, std::span<std::int32_t> VALUES);        // reads NW of them
void NCDR73(int IA, int& IP, int NW, std::span<float> VALUES);               // the same for reals

}  // namespace quandel
