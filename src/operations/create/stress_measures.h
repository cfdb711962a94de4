// stress_measures.h: von Mises and principal stresses of real and complex results.
#pragma once
#include <span>
#include <vector>

namespace quandel {

// Where the components of a definition lie in the tensor (six slots).
[[nodiscard]] int STRMAP(std::span<const int> CODES, int& NUSED, std::vector<int>& MAP);
[[nodiscard]] int STRSCT(std::span<const float> SRC, int NCOMP, int NUSED, std::span<const int> MAP, int CPX, int NSLOT,
                         std::span<float> DST);
// Principal values and their directions (three rows).
void PRNSTR(std::span<const float> S, std::span<float> P, std::span<float> D, bool FLAG);
struct StressMaximum {
  float VRE = 0, VIM = 0;             // as a complex amplitude
  float xx = 0, yy = 0, xy = 0, phase = 0;
  int NSTEP = 36;
};
void VMSMAX(std::span<const float> REC, int& IPT, int NPT, int NCOMP, int NUSED, std::span<const int> MAP, int CPX, int OFF,
            StressMaximum& MAXIMUM);
void PSTMAX(std::span<const float> REC, int& IPT, int NPT, int NCOMP, int NUSED, std::span<const int> MAP, int CPX, int OFF,
            StressMaximum& MAXIMUM);

}  // namespace quandel
