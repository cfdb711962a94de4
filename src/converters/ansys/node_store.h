// node_store.h: nodes by ANSYS node number, in the order in which they arrived.
#pragma once
#include <array>

#include "converters/ansys/growable_store.h"
#include "converters/far_places.h"

namespace quandel {

enum AnsysNodeMark : int {
  unusedNode = 0,
  ordinaryNode = 1,  // of an element, or with a load or support
  guidingNode = -1   // only gives beams their orientation: not converted by READ
};

struct AnsysNode {
  int number = 0;
  std::array<int, 2> solidModel{};  // carried unchanged
  Vector3 place{};
  Vector3 finerPlace{};      // READ: what single precision has left of the place
  Vector3 angles{};          // THXY, THYZ, THZX in degrees
  bool areAxesTold = false;  // READ: something follows them that is not converted
  int freedoms = 6;
  int mark = unusedNode;
  int internal = 0;  // READ: its number in the working data base, 0 until it has one
  std::int64_t key() const { return number; }
};
extern GrowableStore<AnsysNode> NODDAT;
void setPlace(AnsysNode& node, const std::array<double, 3>& exact);
ExactPlace exactPlace(const AnsysNode& node);

[[nodiscard]] int ALNBDT(long long CAPACITY);  // empties the store and makes room; 0 or outOfMemory
void DANBDT();                                 // empties it and gives its memory back
// Appends a node. Of a number given twice the first record counts.
[[nodiscard]] int PNBREC(const AnsysNode& NODE);
// Updates what the node was given (its mark and internal number stay), or appends it.
[[nodiscard]] int UNBREC(const AnsysNode& NODE);
AnsysNode* GNBREC(int NUMBER);  // null: none
// Marks a node; an ordinary one stays ordinary. False, without a message: there is no such node.
[[nodiscard]] bool MRKNOD(int NUMBER, AnsysNodeMark MARK);
// READ: its number in the working data base; 0 for a node that has none.
int GNBINT(int NUMBER);
int GMXNOD();  // the highest number

}  // namespace quandel
