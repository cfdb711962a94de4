/*
 * Checks the matrix kernels against plain loops and against results worked out by hand. Matrices
 * are stored by columns. Apart from one test with NaN, the inputs are whole numbers small enough
 * for float to hold each sum exactly, so results are compared with EXPECT_EQ whatever the order of
 * addition. Output arrays start with known values, which shows what a kernel must leave alone.
 */
#include "operations/transform/matrix_kernels.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>
#include <vector>

namespace quandel {
namespace {

// Whole numbers, so that every product is exact. With zeros in some places of each group.
std::vector<float> wholeNumbers(int count, int seed) {
  std::vector<float> numbers;
  for (int i = 0; i < count; ++i) {
    // Seed 3 gives 3 * 73 + 41 = 260, which 5 divides, so the first number is 0. The others lie
    // between -9 and 9.
    seed = (seed * 73 + 41) % 1009;
    numbers.push_back(seed % 5 == 0 ? 0.0F : static_cast<float>(seed % 19 - 9));
  }
  return numbers;
}

TEST(MatrixKernels, ProductsOfPartsOfAMatrixAgreeWithPlainLoops) {
  // Longer than the longest tested column, so that stepping by the number of rows instead would
  // read wrong elements.
  constexpr int leading = 11;
  const std::vector<float> A = wholeNumbers(leading * 12, 3), X = wholeNumbers(12, 8);
  for (int rows = 1; rows <= 10; ++rows) {
    for (int columns = 1; columns <= 10; ++columns) {
      std::vector<float> plain = wholeNumbers(12, 5), transposed = plain, Y = plain, YT = plain;
      for (int k = 0; k < columns; ++k) {
        for (int i = 0; i < rows; ++i) {
          const float element = A[k * leading + i];
          plain[i] += element * X[k];
          transposed[k] += element * X[i];
        }
      }
      MXVADD(rows, Y, columns, leading, X, A);
      EXPECT_EQ(Y, plain) << rows << " x " << columns;
      MTVADD(columns, YT, rows, leading, X, A);
      EXPECT_EQ(YT, transposed) << rows << " x " << columns;
    }
  }
}

TEST(MatrixKernels, FactorsOfZeroKeepWhatIsNoNumberOut) {
  // NaN times 0 is NaN, so Y keeps its values only if factors of 0 are skipped, not multiplied.
  const std::vector<float> A(9, std::numeric_limits<float>::quiet_NaN()), X(3, 0.0F);
  std::vector<float> Y = {1, 2, 3};
  MXVADD(3, Y, 3, 3, X, A);
  MTVADD(3, Y, 3, 3, X, A);
  EXPECT_EQ(Y, (std::vector<float>{1, 2, 3}));
}

TEST(MatrixKernels, ModesSetAddAndSubtract) {
  // By columns: rows 1 2 3 4, 0 1 0 0, 0 0 1 0 and 0 0 0 2.
  const std::vector<float> A = {1, 0, 0, 0, 2, 1, 0, 0, 3, 0, 1, 0, 4, 0, 0, 2}, B = {1, 1, 2, 1};
  // The first value is 1 + 2 + 3 * 2 + 4 = 13. With mode 1 and two rows the rest becomes 0, while
  // 10 and -20 give four values although one row is named. Mode 3 leaves Z as it was.
  const struct {
    int mode, rows;
    std::vector<float> Z;
  } vectors[] = {{1, 4, {13, 1, 2, 2}},      {2, 4, {113, 101, 102, 102}},
                 {-1, 4, {-13, -1, -2, -2}}, {-2, 4, {87, 99, 98, 98}},
                 {1, 2, {13, 1, 0, 0}},      {10, 1, {13, 1, 2, 2}},
                 {-20, 1, {87, 99, 98, 98}}, {3, 4, {100, 100, 100, 100}}};
  for (const auto& one : vectors) {
    std::vector<float> Z(4, 100.0F);
    MXMUL4(A, 4, one.rows, 4, B, Z, one.mode);
    EXPECT_EQ(Z, one.Z) << "mode " << one.mode;
  }

  // A^T A of the matrix with rows 1 2 3, 0 1 0 and 0 0 1.
  const std::vector<float> square = {1, 0, 0, 2, 1, 0, 3, 0, 1};
  // With 10 and -20 the elements above the diagonal, Z[3], Z[6] and Z[7], keep their 100.
  const struct {
    int mode;
    std::vector<float> Z;
  } matrices[] = {{1, {1, 2, 3, 2, 5, 6, 3, 6, 10}},
                  {2, {101, 102, 103, 102, 105, 106, 103, 106, 110}},
                  {-1, {-1, -2, -3, -2, -5, -6, -3, -6, -10}},
                  {10, {1, 2, 3, 100, 5, 6, 100, 100, 10}},
                  {-20, {99, 98, 97, 100, 95, 94, 100, 100, 90}},
                  {0, std::vector<float>(9, 100.0F)}};
  for (const auto& one : matrices) {
    std::vector<float> Z(9, 100.0F);
    MTMUL3(square, 3, 3, 3, square, Z, one.mode);
    EXPECT_EQ(Z, one.Z) << "mode " << one.mode;
  }
}

TEST(MatrixKernels, TensorIsTurnedByAQuarter) {
  const std::vector<float> T = {0, 1, 0, -1, 0, 0, 0, 0, 1},  // axes: y, -x, z
      S = {11, 12, 13, 12, 22, 23, 13, 23, 33};
  std::vector<float> W(3), R(9, 7.0F);
  // The last argument 2 must leave R untouched; 1 puts T^T S T there.
  SYMPRD(T, 3, 3, 3, S, 3, W, R, 3, 2);
  EXPECT_EQ(R, std::vector<float>(9, 7.0F));
  SYMPRD(T, 3, 3, 3, S, 3, W, R, 3, 1);
  EXPECT_EQ(R, (std::vector<float>{22, -12, 23, -12, 11, -13, 23, -13, 33}));
}

}  // namespace
}  // namespace quandel
