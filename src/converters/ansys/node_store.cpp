/*
 * Keeps the nodes in the global store NODDAT, with thin functions around it that append, update,
 * mark and find them by ANSYS number. A place is held as two single-precision parts, which
 * setPlace takes apart and exactPlace adds up again.
 */
#include "converters/ansys/node_store.h"

namespace quandel {

GrowableStore<AnsysNode> NODDAT("NODDAT");

void setPlace(AnsysNode& node, const std::array<double, 3>& exact) {
  for (std::size_t i = 0; i < exact.size(); ++i) {
    node.place[i] = static_cast<float>(exact[i]);
    // The difference is taken in double precision: 16777217 gives a place of 16777216 and a finer
    // place of 1.
    node.finerPlace[i] = static_cast<float>(exact[i] - node.place[i]);
  }
}

ExactPlace exactPlace(const AnsysNode& node) {
  ExactPlace exact{};
  for (std::size_t i = 0; i < exact.size(); ++i)
    exact[i] = double{node.place[i]} + node.finerPlace[i];
  return exact;
}

int ALNBDT(long long CAPACITY) { return NODDAT.allocate("ALNBDT", CAPACITY); }
void DANBDT() { NODDAT.release(); }

int PNBREC(const AnsysNode& NODE) {
  return NODDAT.append("PNBREC", "Node-block array limit error!!", NODE);
}

int UNBREC(const AnsysNode& NODE) {
  AnsysNode* const stored = GNBREC(NODE.number);
  if (stored == nullptr) return PNBREC(NODE);
  // Copied field by field, since the freedoms and areAxesTold of the stored node have to stay too,
  // not only its mark and internal number.
  stored->solidModel = NODE.solidModel;
  stored->place = NODE.place;
  stored->finerPlace = NODE.finerPlace;
  stored->angles = NODE.angles;
  return 0;
}

AnsysNode* GNBREC(int NUMBER) { return NODDAT.find(NUMBER); }

bool MRKNOD(int NUMBER, AnsysNodeMark MARK) {
  AnsysNode* const node = GNBREC(NUMBER);
  if (node == nullptr) return false;
  if (node->mark != ordinaryNode) node->mark = MARK;
  return true;
}

int GNBINT(int NUMBER) {
  const AnsysNode* const node = GNBREC(NUMBER);
  return node == nullptr ? 0 : node->internal;
}

int GMXNOD() { return NODDAT.highestNumber(); }

}  // namespace quandel
