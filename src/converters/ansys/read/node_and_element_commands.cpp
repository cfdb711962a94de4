/*
 * Stores nodes and elements from N and EN commands whose line is already split into fields. A
 * release mark in field 2 tells a line written by a program, which gives a part of a record, from
 * a typed one, which gives a whole record. Parts are merged into a copy of the stored record, and
 * the copy is stored once its numbers have proved legal. An element comes as an attribute line and
 * then node lines, tied together by the last element stored, so their order matters.
 */
#include "converters/ansys/read/node_and_element_commands.h"

#include <algorithm>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/reading_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {

namespace {

constexpr int highestNumber = 2147483647;

// A blank number is the next one.
int nodeNumber(AnsysNumbers& numbers, int field) {
  // Adding 1 to the highest int would overflow. The 0 given instead fails the test for a positive
  // number below, so a blank number is then refused.
  const int next = GMXNOD() < highestNumber ? GMXNOD() + 1 : 0;
  const int number = numbers.integer(field, next);
  numbers.legal = numbers.legal && number > 0;
  return number;
}

int storeNode(const AnsysNode& node) {
  const int status = UNBREC(node);
  if (status != 0) say(asHarmless, "Error in call to UNBREC of node $$$$$$", node.number);
  return status;
}

// -1 in place of a number ends a list.
bool endsList(const AnsysFields& fields) { return AnsysNumbers(fields).integer(4) == -1; }

// N,R5.3,kind,node,...: the place or the angles of a node, which may be there already.
int readNodePart(const AnsysFields& fields) {
  if (endsList(fields)) return 0;
  // Field 7 is the first coordinate or angle, so a shorter line has nothing to store.
  if (fields.count() < 7) return refuseCommand("N");
  const bool isPlace = fields[3] == "LOC";
  if (!isPlace && fields[3] != "ANG") {
    say(asLost(0), "N command has unknown data type $$$$$$", fields[3]);
    return commandError;
  }
  AnsysNumbers numbers(fields);
  const int number = nodeNumber(numbers, 4);
  // Starting from the stored node lets the LOC and ANG lines come in either order: each replaces
  // its own three values and keeps those of the other.
  const AnsysNode* const stored = GNBREC(number);
  AnsysNode node = stored != nullptr ? *stored : AnsysNode{};
  node.number = number;
  node.solidModel = {numbers.integer(5), numbers.integer(6)};
  if (isPlace) {
    setPlace(node, {numbers.exactReal(7), numbers.exactReal(8), numbers.exactReal(9)});
  } else {
    node.angles = {numbers.real(7), numbers.real(8), numbers.real(9)};
  }
  // One unreadable field anywhere on the line clears legal, so a node is never stored in part.
  return numbers.legal ? storeNode(node) : refuseCommand("N");
}

// As it is typed. Without coordinates it is at 0, 0, 0.
int readWholeNode(const AnsysFields& fields) {
  AnsysNumbers numbers(fields);
  AnsysNode node;
  node.number = nodeNumber(numbers, 2);
  if (!numbers.legal) return refuseCommand("N");
  if (fields[3] == "P") {
    say(asText, "N command is skipped");
    return commandError;
  }
  // Only typed nodes depend on the active system. Lines with a release mark have their places
  // along the global axes and don't pass here.
  if (ANSREAD.nodeSystem != 0) {
    say(asError, "Node $$$$$$$$ is not given in the global Cartesian system.", node.number);
    return commandError;
  }
  setPlace(node, {numbers.exactReal(3), numbers.exactReal(4), numbers.exactReal(5)});
  node.angles = {numbers.real(6), numbers.real(7), numbers.real(8)};
  return numbers.legal ? storeNode(node) : refuseCommand("N");
}

// --- elements -----------------------------------------------------------------------------------

// The lines with the nodes of an element follow that with its attributes. When the latter was
// refused, they must not change the element before.
int refuseElement(int status) {
  // With 0 here, readNodeList finds no last element and refuses the node lines that follow.
  ANSCOM.lastElement = 0;
  return status;
}

int storeElement(const AnsysElement& element) {
  const int status = UEBREC(element);
  if (status == 0) return 0;
  say(asHarmless, "Error in call to UEBREC of element $$$$$$", element.number);
  return refuseElement(status);
}

int readAttributes(const AnsysFields& fields) {
  if (endsList(fields)) return refuseElement(0);
  // R5.1 has no field for the section, so the element number stands in field 8 instead of 10, and
  // what follows the system moves forward by one.
  const bool isOlder = fields[2] == "R5.1";
  const int numberField = isOlder ? 8 : 10;
  if (fields.count() < numberField) {
    say(asText, "EN command is illegal - too few arguments");
    return refuseElement(commandError);
  }
  AnsysNumbers numbers(fields);
  const int number = numbers.integer(numberField);
  const AnsysElement* const stored = GEBREC(number);
  AnsysElement element = stored != nullptr ? *stored : AnsysElement{};
  // A line may end early. Attributes beyond its last field keep the value of the stored element,
  // or the default of a new one.
  const auto take = [&](int& attribute, int field) {
    if (field <= fields.count()) attribute = numbers.integer(field);
  };
  element.number = number;
  take(element.nodeCount, 4);
  take(element.material, 5);
  take(element.type, 6);
  take(element.real, 7);
  if (!isOlder) take(element.section, 8);
  take(element.system, 9);
  take(element.birthDeath, isOlder ? 11 : 12);
  take(element.solidModel, isOlder ? 10 : 11);
  take(element.exclusion, isOlder ? 12 : 13);
  if (!numbers.legal || number < 1 || element.nodeCount < 0) {
    return refuseElement(refuseCommand("EN"));
  }
  return storeElement(element);
}

int readNodeList(const AnsysFields& fields) {
  constexpr int noElement = -2;
  const AnsysElement* const stored = GEBREC(GLSTEL());
  if (GLSTEL() <= 0 || stored == nullptr) {
    say(asHarmless, "Error in call to GLSTEL - last modified element not found");
    return noElement;
  }
  AnsysNumbers numbers(fields);
  AnsysElement element = *stored;
  const int given = std::min(fields.count() - 3, element.nodeCount);
  for (int i = 0; i < given; ++i) {
    element.nodes[i] = numbers.integer(i + 4);
  }
  return numbers.legal ? storeElement(element) : refuseElement(refuseCommand("EN"));
}

// As it is typed. The element has the attributes that were set before.
int readWholeElement(const AnsysFields& fields) {
  if (fields.count() < 3) return refuseCommand("EN");
  if (fields[3] == "P") {
    say(asText, "EN command is skipped");
    return commandError;
  }
  AnsysNumbers numbers(fields);
  // Nodes are counted up from the count in this copy, so the current attributes must hold a node
  // count of 0.
  AnsysElement element = ANSREAD.current;
  element.number = numbers.integer(2);
  for (int field = 3; field <= fields.count(); ++field) {
    // Blank fields are left out and the nodes behind them close up: 1,,2 gives two nodes, not
    // three.
    if (fields[field].empty()) continue;
    const int node = numbers.integer(field);
    if (element.nodeCount < AnsysElement::maximumNodes) {
      element.nodes[element.nodeCount] = node;
    }
    // The count goes on when the array is full, so that an element with too many nodes reaches the
    // store with its true count instead of being cut to fit.
    ++element.nodeCount;
  }
  if (!numbers.legal || element.number < 1) return refuseCommand("EN");
  // The element is stored all the same; the message only warns that its type is unknown.
  if (ANATYP(element.type) < 0) {  // nobody has said what it is
    say(asHarmless,
        {"This EN command has an invalid CD syntax.",
         "The data of element $$$$$$ will not be complete."},
        element.number);
  }
  return storeElement(element);
}

}  // namespace

int APNODE(int, const AnsysFields& FIELDS) {
  return isReleaseMark(FIELDS[2]) ? readNodePart(FIELDS) : readWholeNode(FIELDS);
}

int APELEM(int, const AnsysFields& FIELDS) {
  if (!isReleaseMark(FIELDS[2])) return readWholeElement(FIELDS);
  if (FIELDS.count() < 3) return refuseCommand("EN");
  if (FIELDS[3] == "ATTR") return readAttributes(FIELDS);
  if (FIELDS[3] == "NODE") return readNodeList(FIELDS);
  say(asLost(0), "EN command has unknown data type $$$$$$", FIELDS[3]);
  return commandError;
}

}  // namespace quandel
