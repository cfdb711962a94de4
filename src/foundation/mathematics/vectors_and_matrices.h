// vectors_and_matrices.h: linear algebra and geometry in single precision. Matrices are stored by
// columns; a transformation is a 3 x 3 rotation followed by a translation.
#pragma once
#include <span>
#include <string>

namespace quandel {

using InVector = std::span<const float>;
using OutVector = std::span<float>;

void VADD(InVector A, InVector B, int N, OutVector Y);
void VSUB(InVector A, InVector B, int N, OutVector Y);
void VSCALE(InVector A, float S, int N, OutVector B);
void VCOPY(InVector A, int N, OutVector B);
void VDOT(InVector A, InVector B, int N, float& S);
void VDOTN(int N, InVector A, InVector B, float& S);
float VLENGT(int N, InVector A);
float PDIST(int N, InVector A, InVector B);
void VNORML(InVector A, int N, OutVector B);
void VCROSS(InVector A, InVector B, OutVector Y);
void VCROS3(InVector A, InVector B, OutVector Y);
void MTRANS(OutVector A, int N);
void MMULT(InVector A, InVector B, OutVector Y, int M, int K, int N);
void MIDENT(OutVector A, int M, int N);
void MCOPY(InVector A, OutVector B, int M, int N);
void MSCALE(float S, InVector A, int M, int N, OutVector B);
[[nodiscard]] int MLUFAC(OutVector A, std::span<int> IPIV, int N);
[[nodiscard]] int MLUSOL(InVector A, std::span<const int> IPIV, int N, OutVector X, InVector B);
[[nodiscard]] int MINVRS(InVector A, int N, OutVector AINV, OutVector WORK, std::span<int> IPIV);
void TRINV(InVector T, OutVector TINV);
[[nodiscard]] int LOCSYS(InVector P1, InVector P2, InVector P3, float TOL, OutVector T);
[[nodiscard]] int ROTMAT(OutVector T, int M, int N, InVector P1, InVector P2, float TOL,
                         float ANGLE);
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
