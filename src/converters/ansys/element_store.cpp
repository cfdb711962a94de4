#include "converters/ansys/element_store.h"

#include <algorithm>
#include <unordered_set>

#include "converters/ansys/node_store.h"

namespace quandel {

GrowableStore<AnsysElement> ELMDAT("ELMDAT");

std::array<int, 11> AnsysElement::attributes() const {
  return {material,   type,  real,           section,   system, birthDeath,
          solidModel, shape, nodeCountField, exclusion, number};
}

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

int refuseTooLarge() {
  ++ANSCOM.largeElements;
  say(asWarning, "Cannot handle element with more than 8 nodes!!");
  return elementTooLarge;
}

void tell(std::string_view text, int number) {
  MSGPUT(text);
  MSGSETINT(number);
  MSGUSE(asWarning);
}

void tellNodeCount(int element) {
  MSGPUT("Unexpected number of nodes found");
  MSGPUT("for element number $$$$$$$$");
  MSGSETINT(element);
  MSGUSE(asWarning);
}

// Each type once: a model may have many elements of it.
void tellType(int type, std::unordered_set<int>& toldTypes) {
  if (toldTypes.insert(type).second) tell("Ansys element type $$$ is not converted.", type);
}

const AnsysCounterpart* counterpartOf(const AnsysElement& element,
                                      std::unordered_set<int>& toldTypes) {
  const int type = ANATYP(element.type);
  if (type < 0) {
    tell("Type of element $$$$$$$$ not found", element.number);
    return nullptr;
  }
  const int shape = element.shape != 0 ? element.shape : ELSHAP(type, element.nodeList());
  if (shape == 0) {
    tellType(type, toldTypes);
    tell("Shape of element number $$$$$$$$ not found", element.number);
    return nullptr;
  }
  const AnsysCounterpart* const counterpart = ANKELT(shape, correspondingType(type));
  if (counterpart == nullptr) {
    MSGPUT("No corresponding KAVEL element found");
    MSGPUT("for element number $$$$$$$$ with");
    MSGSETINT(element.number);
    MSGPUT(correspondingType(type) > 99 ? "SHAPE/NODES/TYPE as $$$$$/$$/$$$"
                                        : "SHAPE/NODES/TYPE as $$$$$/$$/$$");
    MSGSETINT(shape);
    MSGSETINT(element.nodeCount);
    MSGSETINT(correspondingType(type));
    MSGUSE(asWarning);
  }
  return counterpart;
}

// Whether the element has all the nodes that its counterpart takes, and all of them exist.
bool hasItsNodes(const AnsysElement& element, const AnsysCounterpart& counterpart) {
  unsigned found = 0;  // a bit for each place in the suite's node list
  for (int i = 0; i < std::min(element.nodeCount, counterpart.ansysNodes); ++i) {
    const auto place = static_cast<std::size_t>(i);
    if (element.nodes[place] != 0) found |= 1U << counterpart.order[place];
  }
  const unsigned wanted = (2U << counterpart.nodesTaken) - 2;
  if (element.nodeCount > counterpart.ansysNodes || (found & wanted) != wanted) {
    tellNodeCount(element.number);
    return false;
  }
  for (const int node : element.nodeList()) {
    if (node == 0 || GNBREC(node) != nullptr) continue;
    const bool isGuiding = element.hasOrientationNode() && node == element.nodeList().back();
    tell(isGuiding ? "Could not mark guiding node $$$$$$$$"
                   : "Could not mark ordianry node $$$$$$$$",
         node);
    tellNodeCount(element.number);
    return false;
  }
  return true;
}

void markNodes(const AnsysElement& element) {
  const int ordinary = element.nodeCount - (element.hasOrientationNode() ? 1 : 0);
  for (int i = 0; i < element.nodeCount; ++i) {
    (void)MRKNOD(element.nodes[i], i < ordinary ? ordinaryNode : guidingNode);
  }
}

}  // namespace

int PEBREC(const AnsysElement& ELEMENT) {
  if (ELEMENT.nodeCount > AnsysElement::maximumNodes) return refuseTooLarge();
  const int status = ELMDAT.append("PEBREC", "element-block array limit error!!", ELEMENT);
  if (status == 0) ANSCOM.lastElement = ELEMENT.number;
  return status;
}

int UEBREC(const AnsysElement& ELEMENT) {
  AnsysElement* const stored = GEBREC(ELEMENT.number);
  if (stored == nullptr) return PEBREC(ELEMENT);
  if (ELEMENT.nodeCount > AnsysElement::maximumNodes) return refuseTooLarge();
  const std::array<int, AnsysElement::maximumNodes> before = stored->nodes;
  *stored = ELEMENT;
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (stored->nodes[i] == 0) stored->nodes[i] = before[i];
  }
  ANSCOM.lastElement = ELEMENT.number;
  return 0;
}

AnsysElement* GEBREC(int NUMBER) { return ELMDAT.find(NUMBER); }

int GEBNUM(int POSITION) {
  return POSITION >= 1 && POSITION <= ELMDAT.count() ? ELMDAT[POSITION].number : -1;
}

int GMXELM() { return ELMDAT.highestNumber(); }
int GLSTEL() { return ANSCOM.lastElement; }

int checkElements() {
  for (AnsysNode& node : NODDAT) node.mark = unusedNode;
  int notConverted = 0;
  std::unordered_set<int> toldTypes;
  for (AnsysElement& element : ELMDAT) {
    element.counterpart = counterpartOf(element, toldTypes);
    if (element.counterpart != nullptr && !hasItsNodes(element, *element.counterpart)) {
      element.counterpart = nullptr;
    }
    if (element.counterpart != nullptr) {
      markNodes(element);
    } else {
      ++notConverted;
    }
  }
  return notConverted;
}

}  // namespace quandel
