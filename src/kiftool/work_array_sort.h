// work_array_sort.h: searches and sorts lists of integers held in work arrays; a small stack.
#pragma once
#include <span>

namespace quandel {

// MODE 1: first position of KEY (0 found, 1 with more behind it, -1 none); 2: the next one (1, 2, -2).
[[nodiscard]] int BFINDN(int IAKEY, int IAVAL, int N, int MODE, int KEY, int& IPOS, int& IVAL);
[[nodiscard]] int RSORTN(int IAKEY, int IAVAL, int IASPK, int IASPV, int N);
[[nodiscard]] int NSORTN(std::span<const int> IACOL, int NCOL, int NKEY, std::span<const int> IAW, int NREC);
void IPINIT();
void IPUSH(int IVAL);
void IPOP(int& IVAL);
bool IPEMPT();

}  // namespace quandel
