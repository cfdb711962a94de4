/*
 * Forms matrix products by adding to vectors with two kernels, one for a matrix and one for its
 * transpose. Both take their factors from forFactors, which settles the order of the sums and
 * leaves out groups of zeros. The public routines choose the sign, the clearing and the parts of
 * the matrices; SYMPRD joins both kernels through the work vector W. In single precision the order
 * of adding shows in the last digits, so another loop order can change results.
 */
#include "operations/transform/matrix_kernels.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>

namespace quandel {
namespace {

std::size_t at(int i) { return static_cast<std::size_t>(i); }

// Hands the factors to `add` but for groups of zeros: the first one alone when
// their number is odd, two when two are left over, the rest by fours.
template <class Add>
void forFactors(std::span<const float> factors, int count, Add add) {
  // Seven factors are taken as 1, 2 and 4; a count of 0 takes none.
  for (int first = 0; first < count;) {
    const int left = count - first, size = left % 2 != 0 ? 1 : left % 4 != 0 ? 2 : 4;
    const auto group = factors.subspan(at(first), at(size));
    // A zero beside other factors in its group is still handed on, so a matrix value there that is
    // not finite makes the sum NaN; in a group of zeros it has no effect.
    const bool isZero = std::ranges::all_of(group, [](float factor) { return factor == 0.0F; });
    for (int k = first; !isZero && k < first + size; ++k) add(k, factors[at(k)]);
    first += size;
  }
}

// y += sign a x and y += sign a^T x; a sign is 1 or -1.
void addProduct(int m, std::span<float> y, int n, int lda, std::span<const float> x,
                std::span<const float> a, float sign) {
  // Counted from 0, row 2 of column 1 stands at 1 * 3 + 2 = 5 with lda 3.
  forFactors(x, n, [&](int k, float factor) {
    for (int i = 0; i < m; ++i) y[at(i)] += a[at(k * lda + i)] * (sign * factor);
  });
}
// The outer loop runs over the rows of the matrix, so each y collects its terms in the order of
// the rows.
void addTransposedProduct(int n, std::span<float> y, int m, int lda, std::span<const float> x,
                          std::span<const float> a, float sign) {
  forFactors(x, m, [&](int k, float factor) {
    for (int j = 0; j < n; ++j) y[at(j)] += a[at(j * lda + k)] * (sign * factor);
  });
}

struct ProductMode {
  bool isKnown = false, clears = false, isShort = false;
  float sign = 1.0F;
};
// Mode -10 is known, clears, is short and has the sign -1. Mode 11 comes out as short but not
// known, so isKnown must be asked first.
ProductMode productMode(int mode) {
  const int kind = std::abs(mode);
  return {kind == 1 || kind == 2 || kind == 10 || kind == 20, kind == 1 || kind == 10, kind >= 10,
          mode < 0 ? -1.0F : 1.0F};
}

}  // namespace

void MXVADD(int M, std::span<float> Y, int N, int LDA, std::span<const float> X,
            std::span<const float> A) {
  addProduct(M, Y, N, LDA, X, A, 1.0F);
}

void MTVADD(int N, std::span<float> Y, int M, int LDA, std::span<const float> X,
            std::span<const float> A) {
  addTransposedProduct(N, Y, M, LDA, X, A, 1.0F);
}

void MXMUL4(std::span<const float> A, int LDA, int M, int K, std::span<const float> B,
            std::span<float> Z, int MODE) {
  const ProductMode mode = productMode(MODE);
  if (!mode.isKnown) return;
  // Four places are cleared whatever M is: with M 3 the fourth becomes 0, too.
  if (mode.clears) std::ranges::fill(Z.first(4), 0.0F);
  addProduct(mode.isShort ? 4 : M, Z, K, LDA, B, A, mode.sign);
}

void MTMUL3(std::span<const float> A, int LDA, int M, int N, std::span<const float> B,
            std::span<float> Z, int MODE) {
  const ProductMode mode = productMode(MODE);
  if (!mode.isKnown) return;
  // M is not replaced: it still tells how many rows are summed.
  if (mode.isShort) LDA = N = 3;
  for (int j = 0; j < 3; ++j) {
    // In the short form each column begins on the diagonal: j 1 takes two values of Z from index 4
    // and the columns of A from index 3. What is above the diagonal stays as it was, even with
    // MODE 1.
    const int first = mode.isShort ? j : 0;  // row of Z, column of A
    const auto column = Z.subspan(at(3 * j + first), at(N - first));
    if (mode.clears) std::ranges::fill(column, 0.0F);
    addTransposedProduct(N - first, column, M, LDA, B.subspan(at(3 * j)),
                         A.subspan(at(first * LDA)), mode.sign);
  }
}

void SYMPRD(std::span<const float> T, int LDT, int N, int M, std::span<const float> S, int LDS,
            std::span<float> W, std::span<float> R, int LDR, int MODE) {
  if (MODE != 1) return;
  for (int i = 0; i < M; ++i) {
    // Reaches from column i to the end of T, so it serves both as the vector for S and as the
    // matrix of the remaining columns.
    const auto column = T.subspan(at(i * LDT));
    const auto result = R.subspan(at(i * LDR + i), at(M - i));
    // Both kernels add to what they find, so result and W must be cleared for each column.
    std::ranges::fill(result, 0.0F);
    std::ranges::fill(W.first(at(N)), 0.0F);
    MXVADD(N, W, N, LDS, column, S);
    // W now holds S times column i; the columns from i on turn it into column i of R from the
    // diagonal down. That half is enough because S is symmetric.
    MTVADD(M - i, result, N, LDT, W, column);
    // Copying makes both halves equal to the last digit, which forming them separately might not:
    // for i 0 and k 2, R(0, 2) takes R(2, 0).
    for (int k = i + 1; k < M; ++k) R[at(k * LDR + i)] = R[at(i * LDR + k)];
  }
}

}  // namespace quandel
