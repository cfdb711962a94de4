/*
 * Answers which element of the suite an ANSYS element stands for, and the reverse, from one
 * constant table with a row for each ANSYS type. The searches take the first row that fits, so the
 * order of the rows matters. Slots are a second step: ANSYSTYPES holds the ANSYS type of each
 * slot, and a slot is first turned into that number and then into its row. It must therefore be
 * filled before slots are looked up.
 */
#include "converters/ansys/element_types.h"

#include <algorithm>

namespace quandel {

// Slots count from 1, so entry 0 of its arrays stays unused.
AnsysTypeSlots ANSYSTYPES;

namespace {

// The suite's type, its corners and nodes, the nodes of ANSYS and their order.
constexpr AnsysCounterpart truss{kavelTruss, 2, 2, 2, {1, 2}};
constexpr AnsysCounterpart pointMass{kavelPointMass, 1, 1, 1, {1}};
constexpr AnsysCounterpart beam{kavelBeam, 2, 2, 3, {1, 2, 3}};
// ANSYS gives both ends first and the middle node third: its nodes 10, 11, 12 become 10, 12, 11 in
// the suite's list. The fourth is the orientation node.
constexpr AnsysCounterpart curvedBeam{kavelCurvedBeam, 2, 3, 4, {1, 3, 2, 4}};
constexpr AnsysCounterpart triangle{kavelTriangle, 3, 3, 4, {1, 2, 3, 3}};
constexpr AnsysCounterpart quadrilateral{kavelQuadrilateral, 4, 4, 4, {1, 2, 3, 4}};
// ANSYS nodes 3, 4 and 7 all fall on place 3, the corner in which the quadrilateral's side has
// shrunk to a point.
constexpr AnsysCounterpart triangle6{kavelTriangle6, 3, 6, 8, {1, 2, 3, 3, 4, 5, 3, 6}};
// Corners take the odd places and middle nodes the even ones: ANSYS node 5 goes to place 2,
// between the first two corners.
constexpr AnsysCounterpart quadrilateral8{kavelQuadrilateral8, 4, 8, 8, {1, 3, 5, 7, 2, 4, 6, 8}};

constexpr BeamConstants ofBeam4{
    .least = 5, .torsion = 8, .shearZ = 9, .shearY = 10, .angle = 6, .thicknessFactor = 2};
constexpr BeamConstants ofBeam44{.least = 6,
                                 .torsion = 6,
                                 .shearZ = 19,
                                 .shearY = 20,
                                 .angle = 53,
                                 .eccentricity = 13,
                                 .shearCentreZ = 31,
                                 .shearCentreY = 32,
                                 .thicknessFactor = 1};

// clang-format off
constexpr AnsysElementType elementTypes[] = {
    // number, name, slot, read as, properties, shell sections, other meanings, shapes, constants
    {63,  "shell63",  slotShell63, 0,   asThickness, false, {1, 1}, {triangle, quadrilateral}},
    {4,   "beam4",    slotBeam4,   0,   asBeam4,     false, {},     {beam}, ofBeam4},
    {44,  "beam44",   slotBeam44,  0,   asBeam44,    false, {7, 8}, {beam}, ofBeam44},
    {93,  "shell93",  slotShell93, 0,   asThickness, false, {},     {triangle6, quadrilateral8}},
    {21,  "mass21",   slotMass21,  0,   asMass,      false, {1, 1}, {pointMass}},
    {189, "beam189",  slotBeam189, 0,   asSection,   false, {},     {curvedBeam}},
    {188, "beam188",  slotBeam188, 0,   asSection,   false, {},     {beam}},
    {8,   "link8",    slotLink8,   0,   asTruss,     false, {},     {truss}, ofBeam4},
    {181, "shell181", 0,           63,  asThickness, true,  {1, 1}, {triangle, quadrilateral}},
    {288, "pipe288",  0,           188, asSection,   false, {},     {beam}},
};
// clang-format on
constexpr AnsysElementType noElementType{};
constexpr AnsysCounterpart noCounterpart{};
constexpr int highestKavelType = 61;

}  // namespace

std::span<const AnsysElementType> ansysElementTypes() { return elementTypes; }

const AnsysElementType& ansysElementType(int ansysType) {
  const auto found = std::ranges::find(elementTypes, ansysType, &AnsysElementType::number);
  return found == std::end(elementTypes) ? noElementType : *found;
}

// Several rows can share a counterpart; the first one answers. The range check also keeps 0 from
// matching the empty second shape of a row.
const AnsysCounterpart* ELBANS(int KAVELTYPE) {
  if (KAVELTYPE < 1 || KAVELTYPE > highestKavelType) return nullptr;
  for (const AnsysElementType& type : elementTypes) {
    for (const AnsysCounterpart& shape : type.shapes) {
      if (shape.kavelType == KAVELTYPE) return &shape;
    }
  }
  return &noCounterpart;
}

const AnsysCounterpart* ANKELT(int CORNERS, int ANSYSTYPE) {
  const auto& shapes = ansysElementType(ANSYSTYPE).shapes;
  const auto found = std::ranges::find(shapes, CORNERS, &AnsysCounterpart::corners);
  // Empty shapes have 0 corners, so a search for 0 would find one of them; hence the test of
  // CORNERS.
  return CORNERS < 1 || found == shapes.end() ? nullptr : &*found;
}

int ELSHAP(int ANSYSTYPE, std::span<const int> NODES) {
  const auto& [first, second] = ansysElementType(ANSYSTYPE).shapes;
  // With a single shape the nodes are not looked at. An unknown type has two empty shapes and so
  // gives 0.
  if (second.kavelType == 0) return first.corners;
  // A triangle has one node in several places; the last ones may be left out.
  const auto node = [&](int place) {
    return place < static_cast<int>(NODES.size()) ? NODES[place] : 0;
  };
  // Looks at the places that a triangle fills with its third node. For type 63, nodes 1, 2, 3, 4
  // have 4 where 3 should be repeated, which gives 4 corners; 1, 2, 3, 3 and 1, 2, 3 give 3.
  for (int place = first.corners; place < first.ansysNodes; ++place) {
    const bool isRepeated = first.order[place] == first.corners && node(place) != 0;
    if (isRepeated && node(place) != node(first.corners - 1)) return second.corners;
  }
  return first.corners;
}

void declareWrittenTypes() {
  // Clears the key options too, and slots that a file has declared.
  ANSYSTYPES = {};
  for (const AnsysElementType& type : elementTypes) {
    if (type.slot == 0) continue;
    ANSYSTYPES.type[type.slot] = type.number;
    ANSYSTYPES.count = std::max(ANSYSTYPES.count, type.slot);
  }
}

int ANTSLT(int KAVELTYPE, int ECCENTRICITY) {
  // Beams are settled before the search, by eccentricity alone, so a curved beam gets slotBeam4 or
  // slotBeam44 as well. For other types the rows with a slot must stand before those that are only
  // read, or the search would end with slot 0.
  if (isBeam(KAVELTYPE)) return ECCENTRICITY != 0 ? slotBeam44 : slotBeam4;
  for (const AnsysElementType& type : elementTypes) {
    for (const AnsysCounterpart& shape : type.shapes) {
      if (KAVELTYPE > 0 && shape.kavelType == KAVELTYPE) return type.slot;
    }
  }
  return 0;
}

int ANATYP(int SLOT) {
  // Slots within the range may still be undeclared, because count is only the highest one in use;
  // they hold 0 and also give -1.
  if (SLOT < 1 || SLOT > ANSYSTYPES.count) return -1;
  const int type = ANSYSTYPES.type[SLOT];
  return type == 0 ? -1 : type;
}

const AnsysElementType& declaredType(int slot) { return ansysElementType(ANATYP(slot)); }

}  // namespace quandel
