// result_definitions.h: what the numbers of result records mean, and combined result cases.
#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "database/results/record.h"

namespace quandel {

// Component codes of a definition (RDNODRES, RDSTRESS, RDSTRAIN, RDFORCES); IREF below 1: of the
// first one, whose reference it returns. -1: another datatype.
[[nodiscard]] int KIFRDC(std::string_view NAME, int& IREF, std::vector<int>& ICODES);
struct ResultPoints {
  int N4 = 0, N5 = 0, N6 = 0, N9 = 0;
  int ND1 = 0, ND2 = 0, NK = 0;  // in: ND2 of the wanted layout; out: the counts used
  std::vector<int> IPNT;         // point indexes, third index fastest
  std::vector<float> COORD;      // three numbers for each index other than -1
};
// The result points of element IEL in alternative IRPA.
[[nodiscard]] int KIFDPT(int IEL, int IRPA, ResultPoints& POINTS);
struct BasicCase {
  int reference = 0;
  float factor = 0;
  float phase = 0;  // radians
};
// The sum of the basic cases' records of group NAME for element or node IREF2. IOUT 1: real and
// imaginary part of each value, 0: real parts. -1, -2: their numbers 4 or 5 differ; layouts of an
// element may have several numbers.
[[nodiscard]] int GRESCB(std::string_view NAME, int& NW, int IREF2,
                         std::span<const BasicCase> ITEMS, int IOUT, Record& REC);

struct LayerSelection {
  bool all = true;
  std::vector<int> layers;  // increasing numbers from 1
};
extern LayerSelection LAYERSELECTION;
// Selects sandwich layers; NLAY -1: all. -1 a number below 1, -2 not increasing: all, too.
[[nodiscard]] int KIFLAY(int NLAY, std::span<const int> LAYLST);

}  // namespace quandel
