// matrix_kernels.h: matrix products on parts of larger matrices.
//
// Matrices are stored by columns in single precision: element (i, k) of one with leading dimension
// LD stands at (k - 1) LD + i. Sums are formed in the order of the columns, so that each digit is
// settled.
#pragma once
#include <span>

namespace quandel {

// Y(1:M) += A(1:M, 1:N) X(1:N).
void MXVADD(int M, std::span<float> Y, int N, int LDA, std::span<const float> X,
            std::span<const float> A);
// Y(1:N) += A(1:M, 1:N)^T X(1:M).
void MTVADD(int N, std::span<float> Y, int M, int LDA, std::span<const float> X,
            std::span<const float> A);

// The products below set Z with MODE 1 and add to it with 2; -1 and -2 take the product with the
// other sign. Ten times as much: the short form named there. Any other MODE does nothing.

// Z(1:M) from A(1:M, 1:K) B(1:K); Z has at least four places, which MODE 1 clears. Short form: M
// is 4.
void MXMUL4(std::span<const float> A, int LDA, int M, int K, std::span<const float> B,
            std::span<float> Z, int MODE);
// The three columns of Z(1:N, 1:3) from A(1:M, 1:N)^T B(1:M, 1:3); B and Z have leading
// dimension 3. Short form: the lower triangle alone, of a matrix A whose leading dimension is 3.
void MTMUL3(std::span<const float> A, int LDA, int M, int N, std::span<const float> B,
            std::span<float> Z, int MODE);
// R(1:M, 1:M) = T(1:N, 1:M)^T S(1:N, 1:N) T(1:N, 1:M) for a symmetric S: R is exactly symmetric. W
// has room for N values. Only with MODE 1.
void SYMPRD(std::span<const float> T, int LDT, int N, int M, std::span<const float> S, int LDS,
            std::span<float> W, std::span<float> R, int LDR, int MODE);

}  // namespace quandel
