// toolkit_start.h: starts the data base for the program, and copies between work arrays.
#pragma once
#include <span>
#include <string>

namespace quandel {

// Name, title, version and date of this library; ITEM4 and ITEM5 stay blank.
void KIFTOOLID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
               std::string& ITEM5, std::string& DATE);
// Makes NCD work arrays (10 becomes 30) and the data base files of MDLIST, their units; a negative
// one is opened later. IOPT -1: quiet, IW is the print unit; else the start reports on unit IOPT.
// Does nothing when the data base was started before. -1: too many files; else the storage layer's
// error flag.
[[nodiscard]] int KIFTOL(int IW, int IOPT, int& NCD, std::span<const int> NPAIR,
                         std::span<const int> MDLIST);
// IOPT 1 copies N words between work arrays, 2 and 3 write 1 to N.
[[nodiscard]] int CDTRAN(int IA1, int IA2, int IP1, int IP2, int N, int IOPT);

}  // namespace quandel
