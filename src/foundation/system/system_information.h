// system_information.h: comparison of names, numbers in texts, and what the machine says of itself.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// Blocks of 4-byte words under a handle (0: none).
void WordAlloc(int N, int& I);
[[nodiscard]] int WordRealloc(int N, int& I);  // 9999 when memory runs out; N below 1 frees
void WordFree(int& I);
std::span<std::int32_t> WordBlock(int I);

int EqualNoCase(std::string_view A, std::string_view B);
int EqualExact(std::string_view A, std::string_view B);
// How the typed WORD fits the full name CANDIDATE: 0 not, -1 wholly, else the length of CANDIDATE.
int MatchAbbrev(std::string_view CANDIDATE, std::string_view WORD);
// Position (from 0) of WORD in LIST; -1 ambiguous, -2 none.
int FindArgName(const std::vector<std::string>& LIST, std::string_view WORD);
int ParseNumber(std::string_view TEXT, double& VALUE);  // 1 when TEXT is a number
int ParseInteger(std::string_view TEXT, int& VALUE);    // 1 when it is a whole one

void GetEnvF(std::string_view NAME, std::string& VALUE);
[[nodiscard]] int RenameFileF(std::string_view OLD,
                              std::string_view NEW);  // 1: no such file; -1 failed
int GetPidF();
void GetComputerF(std::string& TEXT);
void GetCpuTypeF(std::string& TEXT);
void GetAdapterId(int& ID, const std::vector<int>& LIST);
void GetOsVersionF(std::string& TEXT);
void GetUserF(std::string& TEXT);
void GetAcctF(std::string& TEXT);

}  // namespace quandel
