// work_array_sort.h: searches and sorts lists of integers held in work arrays; a small stack.
#pragma once
#include <array>
#include <span>

namespace quandel {

// Finds KEY among the N ascending keys of IAKEY. MODE 1: its first place (0 found, 1 more of them
// follow, -1 none); 2: the place behind IPOS, when KEY stands there, too (1 more follow, 2 the last
// one, -2 none). IVAL: what IAVAL has at that place.
[[nodiscard]] int BFINDN(int IAKEY, int IAVAL, int N, int MODE, int KEY, int& IPOS, int& IVAL);
// Sorts the keys of IAKEY, none below 0, and IAVAL with them; equal keys keep their order. The
// spare arrays IASPK and IASPV stay as they are. -1: there is a negative key, nothing was moved.
[[nodiscard]] int RSORTN(int IAKEY, int IAVAL, int IASPK, int IASPV, int N);
// Sorts NCOL columns of NREC integers by the first NKEY of them; the fourth array of IAW receives
// the order, the other three stay as they are.
[[nodiscard]] int NSORTN(std::span<const int> IACOL, int NCOL, int NKEY, std::span<const int> IAW,
                         int NREC);

struct IntegerStack {
  int depth = 0;
  std::array<int, 200> values{};
};
extern IntegerStack INTEGERSTACK;
void IPINIT();
void IPUSH(int IVAL);  // ends the program when the stack is full,
void IPOP(int& IVAL);  // and when it is empty
bool IPEMPT();

}  // namespace quandel
