// plate_writer.h: the plate elements of a SACS model.
#pragma once
#include <array>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

using Corners = std::array<Vector, 4>;
bool PLTEDGECHK(const Corners& CORNERS, int NODES, float TOLERANCE);  // true: degenerate
bool PLTDIAGCHK(const Corners& CORNERS, int NODES, float TOLERANCE);

// The joints at the corners of a plate as its card names them; 0, or -1 when one is missing.
struct PlateCorners {
  int count = 0;  // 3 or 4
  std::array<int, 4> joint{};
  Corners at{};
};
[[nodiscard]] int findCorners(const DeckModel& model, const Plate& plate, PlateCorners& corners);
// Whether four corners cross over each other: then the last two change places in the element.
bool areCrossed(const PlateCorners& corners);

bool isDegenerateShape(const PlateCorners& corners);
// Names a plate that becomes no element. Its external number stays free; the internal ones, which
// all records behind the elements use, go on without a gap.
void leaveOutDegenerate(DeckModel& model, int plate);
int plateElements(const DeckModel& model);  // how many plates are elements

// What the plates leave for their sets.
struct PlateElements {
  std::array<std::vector<int>, 5> ofType;  // elements of the types I, M, S, X, Y
};
[[nodiscard]] int putPlateElements(DeckModel& model, PlateElements& elements);  // 0 or -1
void putPlateReferences(const DeckModel& model);

// The plate table of the check file, for both kinds of run; corners in the order of the nodes.
void putPlateTableHead();
void putPlateTableRow(const DeckModel& model, int plate, int nodes,
                      const std::array<int, 4>& joints);

}  // namespace quandel::deck
