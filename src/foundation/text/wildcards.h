// wildcards.h: names against patterns in which "*" stands for any run of characters and "&" for
// exactly one.
#pragma once
#include <string_view>
#include <vector>

namespace quandel {

// Trailing blanks do not count; CASE nonzero: without regard to case.
bool TXWILD(std::string_view NAME, std::string_view PATTERN, int CASE);
// The two steps of TXWILD: the end columns of the pattern's segments, and their matching.
void TXWSEG(std::string_view PATTERN, std::vector<int>& SEGS);
void TXWMAT(std::string_view NAME, std::string_view PATTERN, int CASE, std::vector<int>& POS,
            int& NMATCH, const std::vector<int>& SEGS);
// The same question with regard to case.
bool TXMTCH(std::string_view TEXT, std::string_view PATTERN);
// The matcher beneath: 1 or 0; EXACT 0 compares without regard to case. However many
// "*" there are, the time grows at most with the product of the two lengths.
int WildMatch(std::string_view PATTERN, std::string_view TEXT, int EXACT);
// 0-based place of PATTERN in STR, -1 when it does not occur.
int FindText(std::string_view PATTERN, std::string_view STR);
// 1 when the first N characters agree without regard to case.
int EqualPrefixN(std::string_view A, std::string_view B, int N);

}  // namespace quandel
