// matrix_kernels.h: matrix products on parts of larger matrices stored by columns.
#pragma once
#include <span>

namespace quandel {

void MXVADD(int M, std::span<float> Y, int N, int LDA, std::span<const float> X, std::span<const float> A);
void MTVADD(int N, std::span<float> Y, int M, int LDA, std::span<const float> X, std::span<const float> A);
void MXMUL4(std::span<const float> A, int LDA, int M, int K, std::span<const float> B, std::span<float> Z, int MODE);
void MTMUL3(std::span<const float> A, int LDA, int M, int N, std::span<const float> B, std::span<float> Z, int MODE);
void SYMPRD(std::span<const float> T, int LDT, int N, int M, std::span<const float> S, int LDS, std::span<float> W,
            std::span<float> R, int LDR, int MODE);

}  // namespace quandel
