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
// The first 21 numbers of a beam's RDPOINTS; empty, and the translation has ended, when the element
// has no two nodes with coordinates.
std::vector<float> beamPoints(Translation& TRANSLATION, int GROUP, int IELEM);
void describeBeamCoordinates(Translation& TRANSLATION);  // RDIELCOR of beams, when missing

// --- results --------------------------------------------------------------------------------
[[nodiscard]] int RESF09(Translation& TRANSLATION);  // result cases
[[nodiscard]] int RESF19(Translation& TRANSLATION);  // modal load factors
[[nodiscard]] int RESF20(Translation& TRANSLATION);  // directions and heights of result cases
[[nodiscard]] int RESF30(Translation& TRANSLATION);  // displacements
[[nodiscard]] int RESF35(Translation& TRANSLATION);  // beam forces
[[nodiscard]] int RESF36(Translation& TRANSLATION);  // stresses
// The list of values of one kind at the present place of a group, for the result cases.
void RRFVAL(Translation& TRANSLATION, RealGroup& WORDS, int KIND);
void readValueLists(Translation& TRANSLATION, RealGroup& WORDS, int LASTKIND);

struct CaseOfResults {
  int reference = 0;
  int valuesEach = 1;  // 2: complex results
};
std::vector<CaseOfResults> casesOfResults(Translation& TRANSLATION);

}  // namespace quandel
