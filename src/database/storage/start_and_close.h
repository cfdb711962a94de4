// start_and_close.h: starts the data handling system and writes everything back.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

// NWR 1 or less keeps the buffer size and returns it. Failure is a negative IERR.
void OPEN00(std::int64_t& NCDA, std::int64_t NMDF, std::int64_t& NSF, std::int64_t& NWR,
            std::span<std::int64_t> MNWSR, std::span<const std::int64_t> MNWS,
            std::span<const std::int64_t> MCDFU, std::span<const std::int64_t> MMDFU,
            std::span<const std::int64_t> MSFU);
// Writes every changed block back and empties the pool, also after an earlier error.
void CLOS02();
void VTXT00(std::string& TEXT);
void BANR00(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& TEXT1,
            std::string& TEXT2, std::string& DATE);
void MSIZ00(std::string_view CNAME, std::int64_t& MSIZE);  // configured memory, 0 none
void ICNT00();                                             // counts the starts
std::int64_t GCNT00();                                     // how many there were
void SOPW00(std::int64_t IOPW);                            // option word
std::int64_t GOPW00();                                     // gives it back

}  // namespace quandel
