// element_store.h: elements as ANSYS has them, in the order in which they arrived.
#pragma once
#include <array>
#include <span>

#include "converters/ansys/element_types.h"
#include "converters/ansys/growable_store.h"

namespace quandel {

struct AnsysElement {
  static constexpr int maximumNodes = 8;
  // The eleven attributes, in the order of a data line of EBLOCK.
  int material = 0;
  int type = 0;     // slot of its element type
  int real = 0;     // real-constant set; WRITE: -1 none
  int section = 0;  // beam section; WRITE: -1 none
  int system = 0;   // element coordinate system
  int birthDeath = 0;
  int solidModel = 0;
  int shape = 0;           // its corners as of ELSHAP; 0: as its type and nodes tell
  int nodeCountField = 0;  // as the file had it; nodeCount is what counts
  int exclusion = 0;
  int number = 0;

  int nodeCount = 0;
  std::array<int, maximumNodes> nodes{};  // ANSYS node numbers, 0 behind the last

  // Set by checkElements.
  const AnsysCounterpart* counterpart = nullptr;  // null: it is not converted
  int internal = 0;  // READ: its number in the working data base, 0 until it has one

  std::int64_t key() const { return number; }
  std::array<int, 11> attributes() const;
  void setAttributes(std::span<const int> values);  // as many as there are
  std::span<const int> nodeList() const { return std::span(nodes).first(nodeCount); }
  // The last node of a beam with as many nodes as ANSYS can give it is its orientation node.
  bool hasOrientationNode() const {
    return counterpart != nullptr && isBeam(counterpart->kavelType) &&
           nodeCount == counterpart->ansysNodes;
  }
};
extern GrowableStore<AnsysElement> ELMDAT;

constexpr int elementTooLarge = -1;  // more than 8 nodes: refused, and said so

[[nodiscard]] int ALEBDT(long long CAPACITY);  // empties the store and makes room; 0 or outOfMemory
void DAEBDT();                                 // empties it and gives its memory back
// Both answer 0, elementTooLarge or outOfMemory. They only store: whether the element can be
// converted is for checkElements, when all types and nodes are known.
[[nodiscard]] int PEBREC(const AnsysElement& ELEMENT);
// Updates the element of this number, or appends it. A node 0 leaves the stored one in place.
[[nodiscard]] int UEBREC(const AnsysElement& ELEMENT);
AnsysElement* GEBREC(int NUMBER);  // null: none
int GEBNUM(int POSITION);          // the number of the element there, -1: none
int GMXELM();                      // the highest number
int GLSTEL();                      // the element last stored or updated, 0: none

// Once all elements, types and nodes are there, before anything is numbered or written: finds each
// element's counterpart and marks the nodes of those that have one. Each other one (no type, shape
// or counterpart, nodes missing or too many) is reported and keeps a null counterpart; a type that
// is never converted has one line with its count. Answers how many are left out, those refused by
// PEBREC included; the caller tells the sum and counts them. A second call begins anew.
[[nodiscard]] int checkElements();

}  // namespace quandel
