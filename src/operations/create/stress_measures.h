// stress_measures.h: equivalent and principal stresses at the result points of an element, real or
// complex.
//
// A tensor has six slots: xx, yy, zz, xy, xz, yz. A complex one has a real and an imaginary part
// for each.
#pragma once
#include <span>
#include <vector>

namespace quandel {

// Codes under which these stresses are reported.
inline constexpr int equivalentStressCode = 30, principalStressCode = 31;

// MAP: the slot of each component of a stress definition, -1 for one that is no part of the tensor.
// NUSED: how many have a slot.
[[nodiscard]] int STRMAP(std::span<const int> CODES, int& NUSED, std::vector<int>& MAP);
// Puts the NCOMP values of a point into NSLOT slots, the others become 0. -1: counts that do not
// fit, -3: a component has no such slot.
[[nodiscard]] int STRSCT(std::span<const float> SRC, int NCOMP, int NUSED, std::span<const int> MAP,
                         int CPX, int NSLOT, std::span<float> DST);
// Principal stresses of the in-plane tensor S and their directions, row by row. FLAG: the third one
// is zz, else 0.
void PRNSTR(std::span<const float> S, std::span<float> P, std::span<float> D, bool FLAG);

struct StressMaximum {
  float VRE = 0, VIM = 0;        // as a complex amplitude
  float xx = 0, yy = 0, xy = 0;  // there
  float phase = 0;               // radians
  int NSTEP = 36;                // phases tried
};
// The largest stress in the element result record REC, at point IPT or, when that is negative, at
// all NPT points: then IPT returns the point, and stays as it is when every equivalent stress is 0.
// Complex stresses are taken at the phase where the measure is largest. OFF: points in a layer, for
// the value at the surface, negative for the midplane; 0: at the point itself.
void VMSMAX(std::span<const float> REC, int& IPT, int NPT, int NCOMP, int NUSED,
            std::span<const int> MAP, int CPX, int OFF, StressMaximum& MAXIMUM);
// The principal stress of largest magnitude, with its sign; of complex stresses the largest one.
// SPATIAL: of the whole tensor, not of its xx, yy and xy alone.
void PSTMAX(std::span<const float> REC, int& IPT, int NPT, int NCOMP, int NUSED,
            std::span<const int> MAP, int CPX, int OFF, StressMaximum& MAXIMUM,
            bool SPATIAL = false);
// Whether xx, yy and xy alone tell too little of them: they have a SIGZZ, or radial and hoop
// stresses.
bool isSpatial(std::span<const int> codes);

// --- points through the thickness -----------------------------------------------------------

// Values of point `point` in an element result record, none when the record is too short.
std::span<const float> pointValues(std::span<const float> record, int point, int componentCount,
                                   int numbersPerValue);
// The point on the other layer.
int pairedPoint(int point, int offset, int pointCount);
// From a value and that of the paired point to the surface or the midplane, by the sign of
// `offset`.
double throughThickness(double value, double paired, int offset);

}  // namespace quandel
