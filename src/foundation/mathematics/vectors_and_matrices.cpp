/*
 * Computes with vectors, matrices and lines in spans of floats that the caller owns. Matrices are
 * stored column by column; a transformation is a 3 x 3 block followed by a translation in elements
 * 9 to 11. MLUFAC factors a matrix, MLUSOL solves with its result, and MINVRS calls the first once
 * and the second for each column of the inverse. LINANG and LINAN2 rest on LINCOS, which works in
 * double precision. No results are kept between calls.
 */
#include "foundation/mathematics/vectors_and_matrices.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "foundation/utility/units_and_flags.h"

namespace quandel {
namespace {

// A negative count gives 0; cast directly, it would become a huge number.
std::size_t length(int n) { return static_cast<std::size_t>(std::max(n, 0)); }

// Position of element (row, column), both from 0, of a matrix with this number of rows.
std::size_t at(int row, int column, int rows) {
  // Element (1, 2) of a matrix with 3 rows is number 1 + 3 * 2 = 7.
  return static_cast<std::size_t>(row) + length(rows) * static_cast<std::size_t>(column);
}

float dot(InVector a, InVector b, int n) {
  float sum = 0;
  for (std::size_t i = 0; i < length(n); ++i) sum += a[i] * b[i];
  return sum;
}

using Point = std::array<float, 3>;

Point difference(InVector a, InVector b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }

// R times a point, R being the 3 x 3 block of a transformation.
Point rotated(InVector t, InVector p) {
  Point result;
  for (std::size_t i = 0; i < 3; ++i) result[i] = t[i] * p[0] + t[i + 3] * p[1] + t[i + 6] * p[2];
  return result;
}

// Unit direction of a line and the distance of its two points, in double precision.
struct Direction {
  std::vector<double> unit;
  double length = 0;
};
Direction direction(InVector from, InVector to, int n) {
  Direction result{std::vector<double>(length(n))};
  double sum = 0;
  for (std::size_t i = 0; i < length(n); ++i) {
    result.unit[i] = static_cast<double>(to[i]) - static_cast<double>(from[i]);
    sum += result.unit[i] * result.unit[i];
  }
  result.length = std::sqrt(sum);
  if (result.length > 0) {
    for (double& component : result.unit) component /= result.length;
  }
  return result;
}
double dot(const std::vector<double>& a, const std::vector<double>& b) {
  double sum = 0;
  for (std::size_t i = 0; i < a.size(); ++i) sum += a[i] * b[i];
  return sum;
}

}  // namespace

void VADD(InVector A, InVector B, int N, OutVector Y) {
  for (std::size_t i = 0; i < length(N); ++i) Y[i] = A[i] + B[i];
}

void VSUB(InVector A, InVector B, int N, OutVector Y) {
  for (std::size_t i = 0; i < length(N); ++i) Y[i] = A[i] - B[i];
}

void VSCALE(InVector A, float S, int N, OutVector B) {
  for (std::size_t i = 0; i < length(N); ++i) B[i] = S * A[i];
}

void VCOPY(InVector A, int N, OutVector B) { VSCALE(A, 1.0f, N, B); }

void VDOT(InVector A, InVector B, int N, float& S) { S = dot(A, B, N); }

void VDOTN(int N, InVector A, InVector B, float& S) { S = dot(A, B, N); }

float VLENGT(int N, InVector A) { return std::sqrt(dot(A, A, N)); }

float PDIST(int N, InVector A, InVector B) {
  float sum = 0;
  for (std::size_t i = 0; i < length(N); ++i) sum += (A[i] - B[i]) * (A[i] - B[i]);
  return std::sqrt(sum);
}

void VNORML(InVector A, int N, OutVector B) {
  const float size = VLENGT(N, A);
  // A zero vector is copied as it is, not divided by 0.
  for (std::size_t i = 0; i < length(N); ++i) B[i] = size == 0 ? A[i] : A[i] / size;
}

void VCROSS(InVector A, InVector B, OutVector Y) {
  // Worked out in full first, so that Y may be A or B.
  const Point product = {A[1] * B[2] - A[2] * B[1], A[2] * B[0] - A[0] * B[2],
                         A[0] * B[1] - A[1] * B[0]};
  std::copy(product.begin(), product.end(), Y.begin());
}

void VCROS3(InVector A, InVector B, OutVector Y) { VCROSS(A, B, Y); }

void MTRANS(OutVector A, int N) {
  for (int column = 1; column < N; ++column) {
    for (int row = 0; row < column; ++row) std::swap(A[at(row, column, N)], A[at(column, row, N)]);
  }
}

void MMULT(InVector A, InVector B, OutVector Y, int M, int K, int N) {
  for (int column = 0; column < N; ++column) {
    for (int row = 0; row < M; ++row) {
      float sum = 0;
      // Y must not share storage with A or B, whose elements are still needed after the first
      // results are written.
      for (int k = 0; k < K; ++k) sum += A[at(row, k, M)] * B[at(k, column, K)];
      Y[at(row, column, M)] = sum;
    }
  }
}

void MIDENT(OutVector A, int M, int N) {
  for (int column = 0; column < N; ++column) {
    for (int row = 0; row < M; ++row) A[at(row, column, M)] = row == column ? 1.0f : 0.0f;
  }
}

void MCOPY(InVector A, OutVector B, int M, int N) { MSCALE(1.0f, A, M, N, B); }

void MSCALE(float S, InVector A, int M, int N, OutVector B) {
  for (std::size_t i = 0; i < length(M) * length(N); ++i) B[i] = S * A[i];
}

// LU factorization with partial pivoting, in place: multipliers replace the eliminated elements,
// and U stands on and above the diagonal of the ordered rows. Rows (2, 1) and (4, 6) give IPIV {2,
// 1}, the pivot 4, the multiplier 0.5 in place of 2, and 1 - 0.5 * 6 = -2 in place of 1. A zero
// pivot returns -2, with A possibly changed in part.
int MLUFAC(OutVector A, std::span<int> IPIV, int N) {
  if (N < 1) return -1;
  // Rows stay where they are; IPIV holds their order.
  auto row = [&](int k) { return IPIV[k] - 1; };
  for (int i = 0; i < N; ++i) IPIV[i] = i + 1;
  for (int i = 0; i < N; ++i) {
    int largest = i;
    for (int k = i + 1; k < N; ++k) {
      if (std::abs(A[at(row(k), i, N)]) > std::abs(A[at(row(largest), i, N)])) largest = k;
    }
    std::swap(IPIV[i], IPIV[largest]);
    const float pivot = A[at(row(i), i, N)];
    if (pivot == 0) return -2;
    for (int k = i + 1; k < N; ++k) {
      const float multiplier = A[at(row(k), i, N)] / pivot;
      A[at(row(k), i, N)] = multiplier;
      for (int j = i + 1; j < N; ++j) A[at(row(k), j, N)] -= multiplier * A[at(row(i), j, N)];
    }
  }
  return 0;
}

// Solves with what MLUFAC left in A and IPIV. Unknown k, from 0, ends in X[IPIV[k] - 1]. For the
// rows (2, 1) and (4, 6) and B = (4, 16) the first loop gives X = (-4, 16) and the second X = (2,
// 1): unknown 0 is 1, unknown 1 is 2.
int MLUSOL(InVector A, std::span<const int> IPIV, int N, OutVector X, InVector B) {
  if (N < 1) return -1;
  auto row = [&](int k) { return IPIV[k] - 1; };
  auto x = [&](int k) -> float& { return X[row(k)]; };
  for (int k = 0; k < N; ++k) {
    float value = B[row(k)];
    for (int j = 0; j < k; ++j) value -= A[at(row(k), j, N)] * x(j);
    x(k) = value;
  }
  for (int k = N - 1; k >= 0; --k) {
    const float diagonal = A[at(row(k), k, N)];
    if (diagonal == 0) return -2;
    float value = x(k);
    for (int j = k + 1; j < N; ++j) value -= A[at(row(k), j, N)] * x(j);
    x(k) = value / diagonal;
  }
  return 0;
}

int MINVRS(InVector A, int N, OutVector AINV, OutVector WORK, std::span<int> IPIV) {
  if (N < 1) return -1;
  MCOPY(A, WORK, N, N);
  const std::size_t n = length(N);
  // WORK holds the N * N factors, a solution and a unit vector: N * (N + 2) elements, 15 for N =
  // 3.
  const OutVector factors = WORK.first(n * n);
  const OutVector solution = WORK.subspan(n * n, n);
  const OutVector unit = WORK.subspan(n * (n + 1), n);
  if (const int status = MLUFAC(factors, IPIV, N); status != 0) return status;
  for (int column = 0; column < N; ++column) {
    std::fill(unit.begin(), unit.end(), 0.0f);
    unit[column] = 1.0f;
    if (const int status = MLUSOL(factors, IPIV, N, solution, unit); status != 0) return status;
    for (int i = 0; i < N; ++i) {
      // Undoes the order in which MLUSOL leaves its unknowns.
      AINV[at(i, column, N)] = solution[IPIV[i] - 1];
    }
  }
  return 0;
}

void TRINV(InVector T, OutVector TINV) {
  const Point translation = {T[9], T[10], T[11]};
  std::copy_n(T.begin(), 9, TINV.begin());
  // The inverse of a rotation is its transpose, so the block must be orthonormal. A quarter turn
  // about z with the translation (1, 2, 3) gets the inverse translation (-2, 1, -3).
  MTRANS(TINV, 3);
  const Point moved = rotated(TINV, translation);
  for (std::size_t i = 0; i < 3; ++i) TINV[9 + i] = -moved[i];
}

int LOCSYS(InVector P1, InVector P2, InVector P3, float TOL, OutVector T) {
  Point e1 = difference(P2, P1), e2 = difference(P3, P1), e3;
  if (!(VLENGT(3, e1) > TOL) || !(VLENGT(3, e2) > TOL)) return -1;
  VNORML(e1, 3, e1);
  VNORML(e2, 3, e2);
  VCROSS(e1, e2, e3);
  // Between unit vectors this length is the sine of their angle, so points almost on one line are
  // refused.
  if (!(VLENGT(3, e3) > TOL)) return -1;
  VNORML(e3, 3, e3);
  VCROSS(e3, e1, e2);
  const Point origin = {P1[0], P1[1], P1[2]};
  for (std::size_t i = 0; i < 3; ++i) {
    // The axes are the rows of the block, so T takes a point to local coordinates and P1 to 0.
    T[3 * i] = e1[i];
    T[3 * i + 1] = e2[i];
    T[3 * i + 2] = e3[i];
  }
  const Point moved = rotated(T, origin);
  for (std::size_t i = 0; i < 3; ++i) T[9 + i] = -moved[i];
  return 0;
}

int ROTMAT(OutVector T, int M, int N, InVector P1, InVector P2, float TOL, float ANGLE) {
  // Set first, so that T is the identity when -1 or -2 is returned.
  MIDENT(T, M, N);
  if (M != 3 || N < 3 || N > 4) return -1;
  const Point axis = difference(P2, P1);
  const float size = VLENGT(3, axis);
  if (size < TOL || size == 0) return -2;
  const Point n = {axis[0] / size, axis[1] / size, axis[2] / size};
  const float angle = ANGLE * 3.1415927f / 180.0f;
  const float c = std::cos(angle), s = std::sin(angle);
  const float turn[3][3] = {{0, -n[2], n[1]}, {n[2], 0, -n[0]}, {-n[1], n[0], 0}};
  for (std::size_t i = 0; i < 3; ++i) {
    for (std::size_t j = 0; j < 3; ++j) {
      const float delta = i == j ? 1.0f : 0.0f;
      // Rodrigues' formula about the unit axis n. For 90 degrees about z, element (0, 0) is 1 - 1
      // = 0 and (1, 0) is 1: x turns to y.
      T[i + 3 * j] = delta + (1.0f - c) * (n[i] * n[j] - delta) + s * turn[i][j];
    }
  }
  if (N == 4) {
    const Point moved = rotated(T, P1);
    for (std::size_t i = 0; i < 3; ++i) T[9 + i] = P1[i] - moved[i];
  }
  return 0;
}

void PNTLIN(InVector P, InVector A, InVector B, int N, OutVector F, float& D, float& T) {
  float along = 0, square = 0;
  for (std::size_t i = 0; i < length(N); ++i) {
    const float d = B[i] - A[i];
    along += d * (P[i] - A[i]);
    square += d * d;
  }
  // T is not limited to 0 to 1, so the foot may lie outside A and B. If these are equal, A is the
  // foot.
  T = square <= 0 ? 0 : along / square;
  float distance = 0;
  for (std::size_t i = 0; i < length(N); ++i) {
    const float foot = A[i] + T * (B[i] - A[i]);
    distance += (foot - P[i]) * (foot - P[i]);
    F[i] = foot;
  }
  D = std::sqrt(distance);
}

int PRJSEG(int MODE, int N, InVector P, InVector A, InVector B, OutVector F) {
  // B is a direction in mode 2 and otherwise a second point; only mode 3 stops at the ends,
  // returning 1 at A and 2 at B.
  const bool directionGiven = MODE == 2;
  auto d = [&](std::size_t i) { return directionGiven ? B[i] : B[i] - A[i]; };
  float dp = 0, da = 0, dd = 0;
  for (std::size_t i = 0; i < length(N); ++i) {
    dp += d(i) * P[i];
    da += d(i) * A[i];
    dd += d(i) * d(i);
  }
  if (dd == 0) return -1;
  const float t = (dp - da) / dd;
  if (MODE == 3 && t <= 0) {
    VCOPY(A, N, F);
    return 1;
  }
  if (MODE == 3 && t >= 1) {
    VCOPY(B, N, F);
    return 2;
  }
  for (std::size_t i = 0; i < length(N); ++i) F[i] = A[i] + t * d(i);
  return 0;
}

bool LINCOS(InVector P1, InVector P2, InVector Q1, InVector Q2, int N, float TOL, float ANGTOL,
            int& ISTAT) {
  const Direction p = direction(P1, P2, N), q = direction(Q1, Q2, N);
  // -1 for a short first line, -2 for the second, -3 for both.
  ISTAT = -((p.length <= TOL ? 1 : 0) + (q.length <= TOL ? 2 : 0));
  if (ISTAT < 0) return false;
  // Opposite directions count as parallel. Rounding can lift the product above 1, where acos gives
  // NaN.
  return std::acos(std::min(std::abs(dot(p.unit, q.unit)), 1.0)) <= ANGTOL;
}

int LINANG(InVector P1, InVector P2, InVector Q1, InVector Q2, int N, float ANGTOL, float& S,
           float& T) {
  return LINAN2(P1, P2, Q1, Q2, N, 0.0f, ANGTOL, S, T);
}

int LINAN2(InVector P1, InVector P2, InVector Q1, InVector Q2, int N, float TOL, float ANGTOL,
           float& S, float& T) {
  int status = 0;
  if (LINCOS(P1, P2, Q1, Q2, N, TOL, ANGTOL, status)) return -1;
  // Shifted to -2, -3 or -4, as -1 already means parallel.
  if (status < 0) return status - 1;
  const Direction p = direction(P1, P2, N), q = direction(Q1, Q2, N);
  double a = 0, b = 0;
  for (std::size_t i = 0; i < length(N); ++i) {
    const double w = static_cast<double>(Q1[i]) - static_cast<double>(P1[i]);
    a += w * p.unit[i];
    b += w * q.unit[i];
  }
  const double k = dot(p.unit, q.unit);
  const double e = 1.0 - k * k;
  if (e <= 0) return -1;  // below 0 by rounding alone
  // S and T are the places of the nearest points, as fractions of each line's length. For P from
  // (0, 0) to (2, 0) and Q from (1, -1) to (1, 3), a = 1, b = -1 and k = 0 give S = 0.5 and T =
  // 0.25.
  S = static_cast<float>((a - k * b) / (p.length * e));
  T = static_cast<float>((k * a - b) / (e * q.length));
  return 0;
}

void NUMVEKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "NUMVEK";
  TITLE = "VORS Mathematical Library";
  VERSION = "5.3-10";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

}  // namespace quandel
