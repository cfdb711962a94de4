// translators.h: one routine for each data group of an old results file, by its number. Each reads
// its group whole and answers 0 or translationEnded.
#pragma once
#include <span>

#include "operations/translate/group_words.h"

namespace quandel {

[[nodiscard]] int RESF02(Translation& TRANSLATION);  // counts of later groups

// --- the model ------------------------------------------------------------------------------
[[nodiscard]] int RESF03(Translation& TRANSLATION);             // node numbers
[[nodiscard]] int RESF04(Translation& TRANSLATION);             // element numbers
[[nodiscard]] int RESF05(Translation& TRANSLATION);             // nothing of use
[[nodiscard]] int RESF06(Translation& TRANSLATION);             // element types and nodes
[[nodiscard]] int RESF07(Translation& TRANSLATION);             // coordinates
[[nodiscard]] int RESF08(Translation& TRANSLATION, int IHREF);  // superelement transformations
[[nodiscard]] int RESF10(Translation& TRANSLATION);             // element references of beams
[[nodiscard]] int RESF11(Translation& TRANSLATION);             // beam sections
[[nodiscard]] int RESF12(Translation& TRANSLATION);  // element references of other elements
[[nodiscard]] int RESF13(Translation& TRANSLATION);  // thicknesses

// --- beams and their loads ------------------------------------------------------------------
[[nodiscard]] int RESF14(Translation& TRANSLATION);  // local axes of beams
[[nodiscard]] int RESF15(Translation& TRANSLATION);  // beam loads
[[nodiscard]] int RESF16(Translation& TRANSLATION);  // load cases of result cases
// Length of a beam, -1 of other elements.
float BEMLEN(Translation& TRANSLATION, int IELEM);
// A beam's result points, without axes. When the element has no two nodes with coordinates the
// translation has ended.
RDPOINTS beamPoints(Translation& translation, int group, int element);
void describeBeamCoordinates(Translation& translation);  // RDIELCOR of beams, when missing

// --- results --------------------------------------------------------------------------------
[[nodiscard]] int RESF09(Translation& TRANSLATION);  // result cases
[[nodiscard]] int RESF19(Translation& TRANSLATION);  // modal load factors
[[nodiscard]] int RESF20(Translation& TRANSLATION);  // directions and heights of result cases
[[nodiscard]] int RESF30(Translation& TRANSLATION);  // displacements
[[nodiscard]] int RESF35(Translation& TRANSLATION);  // beam forces
[[nodiscard]] int RESF36(Translation& TRANSLATION);  // stresses
// What RESF36 stores of an element type: its stress components, and where its points lie within the
// element. REFERENCE: that of RDIELCOR, 0 when such points are not described. Both store nothing
// that is there already.
[[nodiscard]] int RDSTRS(Translation& TRANSLATION, int TY, int NCS);
[[nodiscard]] int RDIELC(Translation& TRANSLATION, int TY, int J, int& REFERENCE);
// The regular grid of places for J points of an element type. Each place has the number of a point
// in the old file's order, or noPoint. Answers noPointGrid when there is none.
constexpr int noPoint = -1, noPointGrid = 1;
[[nodiscard]] int PNTGRD(int TY, int J, std::vector<int>& PLACES, int& N1, int& N2, int& N3);
struct StressPoints {
  int element = 0, type = 0, points = 0;
  int coordinateSet = 0;                 // its RDIELCOR
  std::vector<float> coordinates, axes;  // 3 for each point, 9 for each system of axes
};
// Stores an element's RDPOINTS. Answers noPointGrid when its points have no grid.
[[nodiscard]] int RDPNTS(Translation& TRANSLATION, const StressPoints& ENTRY);
// The list of values of one kind at the present place of a group, for the result cases.
void RRFVAL(Translation& TRANSLATION, RealGroup& WORDS, int KIND);
void readValueLists(Translation& translation, RealGroup& words, int lastKind);

struct CaseOfResults {
  int reference = 0;
  int valuesEach = 1;  // 2: complex results
};
std::vector<CaseOfResults> casesOfResults(Translation& translation);

}  // namespace quandel
