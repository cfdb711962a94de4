// vectors_and_matrices.h: linear algebra and geometry in single precision. Matrices are stored by
// columns; a transformation is a 3 x 3 rotation followed by a translation.
#pragma once
#include <span>
#include <string>

namespace quandel {

using InVector = std::span<const float>;
using OutVector = std::span<float>;

void VADD(InVector A, InVector B, int N, OutVector Y);  // Y = A + B
void VSUB(InVector A, InVector B, int N, OutVector Y);  // Y = A - B
void VSCALE(InVector A, float S, int N, OutVector B);   // B = S A
void VCOPY(InVector A, int N, OutVector B);             // B = A
void VDOT(InVector A, InVector B, int N, float& S);     // S = A . B
void VDOTN(int N, InVector A, InVector B, float& S);    // the same
float VLENGT(int N, InVector A);                        // the length of A
float PDIST(int N, InVector A, InVector B);             // the distance between two points
void VNORML(InVector A, int N, OutVector B);            // A with length 1; zeros stay
void VCROSS(InVector A, InVector B, OutVector Y);       // Y = A x B; Y may be A or B
void VCROS3(InVector A, InVector B, OutVector Y);       // the same
void MTRANS(OutVector A, int N);                        // transposes A, N x N, in its place
void MMULT(InVector A, InVector B, OutVector Y, int M, int K, int N);  // Y = A B, M x K by K x N
void MIDENT(OutVector A, int M, int N);                                // A = 1, M x N
void MCOPY(InVector A, OutVector B, int M, int N);                     // B = A
void MSCALE(float S, InVector A, int M, int N, OutVector B);           // B = S A
// Triangular factors of A, in its place; IPIV has the order of its rows. Like the next two it
// answers -1 for N below 1 and -2 for a singular A.
[[nodiscard]] int MLUFAC(OutVector A, std::span<int> IPIV, int N);
// Solves A X = B with these factors. The unknown i stands at place IPIV(i) of X.
[[nodiscard]] int MLUSOL(InVector A, std::span<const int> IPIV, int N, OutVector X, InVector B);
// The inverse of A. WORK has room for N (N + 2) numbers.
[[nodiscard]] int MINVRS(InVector A, int N, OutVector AINV, OutVector WORK, std::span<int> IPIV);
void TRINV(InVector T, OutVector TINV);
// The transformation to axes with the origin P1, x towards P2 and P3 on the side of y. -1: the
// points are on one line.
[[nodiscard]] int LOCSYS(InVector P1, InVector P2, InVector P3, float TOL, OutVector T);
[[nodiscard]] int ROTMAT(OutVector T, int M, int N, InVector P1, InVector P2, float TOL,
                         float ANGLE);
// The point of the line A-B nearest to P: F, its distance D, and its place T, 0 at A and 1 at B.
void PNTLIN(InVector P, InVector A, InVector B, int N, OutVector F, float& D, float& T);
[[nodiscard]] int PRJSEG(int MODE, int N, InVector P, InVector A, InVector B, OutVector F);
[[nodiscard]] int LINANG(InVector P1, InVector P2, InVector Q1, InVector Q2, int N, float ANGTOL,
                         float& S, float& T);
[[nodiscard]] int LINAN2(InVector P1, InVector P2, InVector Q1, InVector Q2, int N, float TOL,
                         float ANGTOL, float& S, float& T);
bool LINCOS(InVector P1, InVector P2, InVector Q1, InVector Q2, int N, float TOL, float ANGTOL,
            int& ISTAT);
void NUMVEKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
