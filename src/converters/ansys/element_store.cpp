/*
 * Holds the ANSYS elements in one global store and decides which of them the suite can take.
 * PEBREC and UEBREC fill the store, turn away elements with too many nodes and note the last
 * number in ANSCOM. Once elements, their types and all nodes are in, checkElements gives each
 * stored element its counterpart or none, marks the nodes of those that have one and returns how
 * many are left behind.
 */
#include "converters/ansys/element_store.h"

#include <algorithm>
#include <map>

#include "converters/ansys/node_store.h"

namespace quandel {

GrowableStore<AnsysElement> ELMDAT("ELMDAT");

// The order is shared with setAttributes; a change in one needs the same change in the other.
std::array<int, 11> AnsysElement::attributes() const {
  return {material,   type,  real,           section,   system, birthDeath,
          solidModel, shape, nodeCountField, exclusion, number};
}

// Takes as many values as there are: three set material, type and real and leave the rest alone.
// Values beyond the eleventh are ignored.
void AnsysElement::setAttributes(std::span<const int> values) {
  int* const fields[] = {&material,   &type,  &real,           &section,   &system, &birthDeath,
                         &solidModel, &shape, &nodeCountField, &exclusion, &number};
  for (std::size_t i = 0; i < std::min(values.size(), std::size(fields)); ++i) {
    *fields[i] = values[i];
  }
}

int ALEBDT(long long CAPACITY) {
  ANSCOM.lastElement = 0;
  return ELMDAT.allocate("ALEBDT", CAPACITY);
}

void DAEBDT() {
  ANSCOM.lastElement = 0;
  ELMDAT.release();
}

namespace {

// The element never reaches the store, so this count by type is all that checkElements learns of
// it.
int refuseTooLarge(const AnsysElement& element) {
  ++ANSCOM.largeElements[element.type];
  say(asLost(0),
      {"Element number $$$$$$$$$$$ is not converted:",
       "Cannot handle element with more than 8 nodes!!"},
      element.number);
  return elementTooLarge;
}

void tellNodeCount(int element) {
  say(asLost(0), {"Unexpected number of nodes found", "for element number $$$$$$$$"}, element);
}

// `leftOut` counts the elements of types that are never converted.
const AnsysCounterpart* counterpartOf(const AnsysElement& element, std::map<int, int>& leftOut) {
  const int type = ANATYP(element.type);
  if (type < 0) {
    const bool isTold = element.type == 0 && element.nodeCount == 0;  // by WRITE
    if (!isTold) say(asLost(0), "Type of element $$$$$$$$ not found", element.number);
    return nullptr;
  }
  // A shape that came with the element wins; otherwise it follows from the nodes.
  const int shape = element.shape != 0 ? element.shape : ELSHAP(type, element.nodeList());
  if (shape == 0) {
    // Only counted here, so that checkElements can tell it once for each type and not for each
    // element.
    ++leftOut[type];
    return nullptr;
  }
  const AnsysCounterpart* const counterpart = ANKELT(shape, type);
  if (counterpart == nullptr) {
    say(asLost(0),
        {"No corresponding KAVEL element found", "for element number $$$$$$$$ with",
         "SHAPE/NODES/TYPE as $$$$$/$$/$$"},
        element.number, shape, element.nodeCount, type);
  }
  return counterpart;
}

// Whether the element has all the nodes that its counterpart takes, and all of them exist.
bool hasItsNodes(const AnsysElement& element, const AnsysCounterpart& counterpart) {
  // Bits 1 to nodesTaken are wanted: for 4 nodes (2 << 4) - 2 = 30, which is binary 11110. Bit 0
  // is never asked for.
  unsigned found = 0;  // a bit for each place in the suite's node list
  // The smaller count keeps the index within the places that the counterpart describes; surplus
  // nodes are refused below.
  for (int i = 0; i < std::min(element.nodeCount, counterpart.ansysNodes); ++i) {
    if (element.nodes[i] != 0) found |= 1U << counterpart.order[i];
  }
  const unsigned wanted = (2U << counterpart.nodesTaken) - 2;
  if (element.nodeCount > counterpart.ansysNodes || (found & wanted) != wanted) {
    tellNodeCount(element.number);
    return false;
  }
  // A 0 is an empty place that the counterpart can do without, as the test above has passed.
  for (const int node : element.nodeList()) {
    if (node == 0 || GNBREC(node) != nullptr) continue;
    const bool isGuiding = element.hasOrientationNode() && node == element.nodeList().back();
    say(asLost(0),
        isGuiding ? "Could not mark guiding node $$$$$$$$"
                  : "Could not mark ordianry node $$$$$$$$",
        node);
    tellNodeCount(element.number);
    return false;
  }
  return true;
}

// The orientation node is the last in the list. Call this only after hasItsNodes, which has made
// sure that the nodes named here exist.
void markNodes(const AnsysElement& element) {
  const int ordinary = element.nodeCount - (element.hasOrientationNode() ? 1 : 0);
  for (int i = 0; i < element.nodeCount; ++i) {
    (void)MRKNOD(element.nodes[i], i < ordinary ? ordinaryNode : guidingNode);
  }
}

}  // namespace

int PEBREC(const AnsysElement& ELEMENT) {
  if (ELEMENT.nodeCount > AnsysElement::maximumNodes) return refuseTooLarge(ELEMENT);
  const int status = ELMDAT.append("PEBREC", "element-block array limit error!!", ELEMENT);
  if (status == 0) ANSCOM.lastElement = ELEMENT.number;
  return status;
}

// A new element under a known number replaces the old one, but its empty places keep the old
// nodes: 1, 2, 3, 4 updated with 5, 6, 0, 0 becomes 5, 6, 3, 4. If it has too many nodes, the old
// one stays untouched.
int UEBREC(const AnsysElement& ELEMENT) {
  AnsysElement* const stored = GEBREC(ELEMENT.number);
  if (stored == nullptr) return PEBREC(ELEMENT);
  if (ELEMENT.nodeCount > AnsysElement::maximumNodes) return refuseTooLarge(ELEMENT);
  // Copied before the assignment overwrites them.
  const std::array<int, AnsysElement::maximumNodes> before = stored->nodes;
  *stored = ELEMENT;
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (stored->nodes[i] == 0) stored->nodes[i] = before[i];
  }
  ANSCOM.lastElement = ELEMENT.number;
  return 0;
}

AnsysElement* GEBREC(int NUMBER) { return ELMDAT.find(NUMBER); }

// Positions count from 1; outside the store the answer is -1.
int GEBNUM(int POSITION) {
  return POSITION >= 1 && POSITION <= ELMDAT.count() ? ELMDAT[POSITION].number : -1;
}

int GMXELM() { return ELMDAT.highestNumber(); }
int GLSTEL() { return ANSCOM.lastElement; }

int checkElements() {
  // Clears the marks of an earlier run, since only nodes of elements that are converted now may
  // count as used.
  for (AnsysNode& node : NODDAT) node.mark = unusedNode;
  int notConverted = 0;
  std::map<int, int> leftOut;  // by type
  // Elements refused for their size are not in the store, so the loop below cannot count them.
  for (const auto& [slot, count] : ANSCOM.largeElements) {
    leftOut[ANATYP(slot)] += count;
    notConverted += count;
  }
  for (AnsysElement& element : ELMDAT) {
    element.counterpart = counterpartOf(element, leftOut);
    if (element.counterpart != nullptr && !hasItsNodes(element, *element.counterpart)) {
      // Whatever has no counterpart from here on gets no marks, so its nodes stay unused unless
      // another element needs them.
      element.counterpart = nullptr;
    }
    if (element.counterpart != nullptr) {
      markNodes(element);
    } else {
      ++notConverted;
    }
  }
  for (const auto& [type, count] : leftOut) {
    // Refused elements of an unknown type have a negative key: they are in the returned count but
    // get no line here.
    if (type >= 0)
      say(asLost(0), "Ansys element type $$$ is not converted: {} element(s).", type, count);
  }
  return notConverted;
}

}  // namespace quandel
