// result_components.h: the names of the components of each result type (1 to 7).
#pragma once
#include <span>
#include <string>
#include <vector>

namespace quandel {

// Names of components; an unknown one becomes "COMP" and its number, with a warning and -2.
[[nodiscard]] int CMPNAM(int ITYPE, std::span<const int> ICOMP, std::vector<std::string>& NAMES);
// Numbers of components; -2 at the first unknown name, the rest is not converted.
[[nodiscard]] int COMPNO(int ITYPE, const std::vector<std::string>& NAMES, std::vector<int>& ICOMP);

// Whether a stress component belongs to a beam as a whole: bending, shear and torsion have several
// components at a point, which are no stress tensor there.
constexpr bool isBeamStress(int component) {
  constexpr int SIGBYX = 9, TAUTZY = 23;
  return component >= SIGBYX && component <= TAUTZY;
}
// Whether a stress component is the same along all axes: SIGEQU and SIGP1 to SIGP3.
constexpr bool isInvariantStress(int component) {
  constexpr int SIGEQU = 30, SIGP3 = 33;
  return component >= SIGEQU && component <= SIGP3;
}

}  // namespace quandel
