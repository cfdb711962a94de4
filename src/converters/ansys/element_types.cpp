#include "converters/ansys/element_types.h"

#include <algorithm>

namespace quandel {

AnsysTypeSlots ANSYSTYPES;

namespace {

constexpr AnsysCounterpart ansysElementTypes[] = {
    // type, corners, nodes taken, ANSYS type, ANSYS nodes, order
    {kavelTruss, 2, 2, 8, 2, {1, 2}},
    {kavelPointMass, 1, 1, 21, 1, {1}},
    {kavelBeam, 2, 2, 188, 3, {1, 2, 3}},
    {kavelCurvedBeam, 2, 3, 189, 4, {1, 3, 2, 4}},
    {kavelQuadrilateral, 4, 4, 63, 4, {1, 2, 3, 4}},
    {kavelTriangle, 3, 3, 63, 4, {1, 2, 3, 3}},
    {kavelTriangle6, 3, 6, 93, 8, {1, 2, 3, 3, 4, 5, 3, 6}},
    {kavelQuadrilateral8, 4, 8, 93, 8, {1, 3, 5, 7, 2, 4, 6, 8}},
};
constexpr AnsysCounterpart noCounterpart{};
constexpr int highestKavelType = 61;

}  // namespace

const AnsysCounterpart* ELBANS(int KAVELTYPE) {
  if (KAVELTYPE < 1 || KAVELTYPE > highestKavelType) return nullptr;
  for (const AnsysCounterpart& entry : ansysElementTypes) {
    if (entry.kavelType == KAVELTYPE) return &entry;
  }
  return &noCounterpart;
}

const AnsysCounterpart* ANKELT(int CORNERS, int ANSYSTYPE) {
  for (const AnsysCounterpart& entry : ansysElementTypes) {
    if (entry.corners == CORNERS && entry.ansysType == ANSYSTYPE) return &entry;
  }
  return nullptr;
}

int ELSHAP(int ANSYSTYPE, std::span<const int> NODES) {
  const auto node = [&](std::size_t place) { return place <= NODES.size() ? NODES[place - 1] : 0; };
  switch (ANSYSTYPE) {
    case 4:
    case 8:
    case 44:
    case 188:
    case 189:
      return 2;
    case 21:
      return 1;
    case 63:
      return node(4) == node(3) || node(4) == 0 ? 3 : 4;
    case 93:
      return node(4) == node(3) && node(7) == node(3) ? 3 : 4;
    default:
      return 0;
  }
}

void declareWrittenTypes() {
  ANSYSTYPES = {};
  for (const int type : {63, 4, 44, 93, 21, 189, 188, 8}) {
    ANSYSTYPES.type[++ANSYSTYPES.count] = type;
  }
}

int ANTSLT(int KAVELTYPE, int ECCENTRICITY) {
  switch (KAVELTYPE) {
    case kavelTruss:
      return slotLink8;
    case kavelPointMass:
      return slotMass21;
    case kavelBeam:
    case kavelCurvedBeam:
      return ECCENTRICITY != 0 ? slotBeam44 : slotBeam4;
    case kavelQuadrilateral:
    case kavelTriangle:
      return slotShell63;
    case kavelTriangle6:
    case kavelQuadrilateral8:
      return slotShell93;
    default:
      return 0;
  }
}

int ANATYP(int SLOT) {
  if (SLOT < 1 || SLOT > ANSYSTYPES.count) return -1;
  const int type = ANSYSTYPES.type[SLOT];
  return type == 0 ? -1 : type;
}

}  // namespace quandel
