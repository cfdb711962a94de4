// element_types.h: which ANSYS element stands for which element of the suite, and the element types
// ("et,") that an ANSYS file declares.
#pragma once
#include <array>
#include <span>

namespace quandel {

struct AnsysCounterpart {
  int kavelType = 0;  // 0: no counterpart, and all else is 0
  int corners = 0;
  int nodesTaken = 0;  // nodes of the suite's element
  int ansysType = 0;
  int ansysNodes = 0;
  // For each ANSYS node the place (from 1) in the suite's node list. One behind nodesTaken: the
  // orientation node of a beam.
  std::array<int, 8> order{};
};

enum KavelType : int {
  kavelTruss = 10,
  kavelPointMass = 11,
  kavelBeam = 15,
  kavelCurvedBeam = 23,
  kavelQuadrilateral = 24,
  kavelTriangle = 25,
  kavelTriangle6 = 26,
  kavelQuadrilateral8 = 28
};
constexpr bool isBeam(int kavelType) {
  return kavelType == kavelBeam || kavelType == kavelCurvedBeam;
}
constexpr bool isShell(int kavelType) {
  return kavelType == kavelQuadrilateral || kavelType == kavelTriangle ||
         kavelType == kavelTriangle6 || kavelType == kavelQuadrilateral8;
}

// By the suite's type. Null outside 1 to 61; an entry of zeros for a type without counterpart.
const AnsysCounterpart* ELBANS(int KAVELTYPE);
// By the number of corners and the ANSYS type (188 for the types 4 and 44). Null: none.
const AnsysCounterpart* ANKELT(int CORNERS, int ANSYSTYPE);
// The corners of an ANSYS element: 1 point, 2 line, 3 triangle, 4 quadrilateral, 0 unknown type.
// NODES: its node list; a triangle repeats a node.
int ELSHAP(int ANSYSTYPE, std::span<const int> NODES);
// Types 4 and 44 correspond to what 188 does.
constexpr int correspondingType(int ansysType) {
  return ansysType == 4 || ansysType == 44 ? 188 : ansysType;
}

// The declared element types: slot n is what "et,n," declared.
struct AnsysTypeSlots {
  static constexpr int maximum = 1000;
  int count = 0;  // the highest slot in use
  std::array<int, maximum + 1> type{};
  // READ: the third key option. Of MASS21 it says which masses its real constants are.
  std::array<int, maximum + 1> keyOption3{};
  // READ: SHELL181, whose thickness is that of its section when it has one.
  std::array<bool, maximum + 1> usesShellSections{};
};
extern AnsysTypeSlots ANSYSTYPES;

enum AnsysSlot : int {  // what WRITE always declares
  slotShell63 = 1,
  slotBeam4,
  slotBeam44,
  slotShell93,
  slotMass21,
  slotBeam189,
  slotBeam188,
  slotLink8
};
void declareWrittenTypes();
// The slot of an element that is written; 0: no counterpart. A beam whose section is written as a
// beam section moves on to slotBeam188 or slotBeam189.
int ANTSLT(int KAVELTYPE, int ECCENTRICITY);
// The ANSYS type that a slot holds; -1: none.
int ANATYP(int SLOT);

}  // namespace quandel
