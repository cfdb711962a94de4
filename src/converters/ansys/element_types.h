// element_types.h: all that is known of each ANSYS element type, which element of the suite it
// stands for, and the element types ("et,") that an ANSYS file declares.
#pragma once
#include <array>
#include <span>
#include <string_view>

#include "foundation/elements/kavel_types.h"

namespace quandel {

// The element of the suite that an ANSYS element of one shape stands for.
struct AnsysCounterpart {
  int kavelType = 0;  // 0: no counterpart, and all else is 0
  int corners = 0;
  int nodesTaken = 0;  // nodes of the suite's element
  int ansysNodes = 0;
  // For each ANSYS node the place (from 1) in the suite's node list. One behind nodesTaken: the
  // orientation node of a beam.
  std::array<int, 8> order{};
};

// What an element's real-constant set, or its section, tells.
enum AnsysPropertyUse : int { asThickness, asMass, asTruss, asBeam4, asBeam44, asSection };

// Where the real constants of a beam have its properties, from 1; 0: nowhere.
struct BeamConstants {
  int least = 0;  // values that a set must have
  int torsion = 0;
  int shearZ = 0, shearY = 0;
  int angle = 0;         // by which a beam without orientation node is turned about its axis
  int eccentricity = 0;  // three values, and three more for the second end
  int shearCentreZ = 0, shearCentreY = 0;
  float thicknessFactor = 0;  // the thickness is that of the whole section, or from its centre
};

struct AnsysElementType {
  int number = 0;         // as "et," has it
  std::string_view name;  // as "esel,,ename" has it
  int slot = 0;           // in which WRITE declares it, 0: it is only read
  int readAs = 0;         // the type for which READ says that it takes it, 0: for itself
  AnsysPropertyUse properties = asThickness;
  bool hasShellSections = false;  // its thickness is that of its section if it has one
  // Key options that take a part of its stiffness away, or make something else of its properties.
  struct {
    int first = 0, last = 0;
  } otherMeanings;
  std::array<AnsysCounterpart, 2> shapes{};  // one that repeats a node comes first
  BeamConstants constants{};
};
// All types that are converted, those of WRITE in the order of their slots.
std::span<const AnsysElementType> ansysElementTypes();
const AnsysElementType& ansysElementType(int ansysType);  // one without a number: not converted

// By the suite's type. Null outside 1 to 61; an entry of zeros for a type without counterpart.
const AnsysCounterpart* ELBANS(int KAVELTYPE);
// By the number of corners and the ANSYS type. Null: none.
const AnsysCounterpart* ANKELT(int CORNERS, int ANSYSTYPE);
// The corners of an ANSYS element: 1 point, 2 line, 3 triangle, 4 quadrilateral, 0 unknown type.
// NODES: its node list; a triangle repeats a node.
int ELSHAP(int ANSYSTYPE, std::span<const int> NODES);

// The declared element types: slot n is what "et,n," declared.
struct AnsysTypeSlots {
  static constexpr int maximum = 1000;
  int count = 0;  // the highest slot in use
  std::array<int, maximum + 1> type{};
  // READ: key options. Of MASS21 the second one is 1 when its masses go along the axes of the node,
  // and the third one says which masses its real constants are. Of BEAM4 and BEAM44 the tenth one
  // is 1 when distances of loads are parts of the length.
  std::array<int, maximum + 1> keyOption2{}, keyOption3{}, keyOption10{};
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
const AnsysElementType& declaredType(int slot);

}  // namespace quandel
