/*
 * Makes elements from the attributes set last and the nodes of a line. APEATT changes one
 * attribute in ANSREAD.current, and APEADD copies that record, adds nodes and a number and stores
 * it, so an attribute affects only the elements read after it. A node can also be given by its
 * place, which is looked up in ANSREAD.places.
 */
#include "converters/ansys/read/current_element.h"

#include <algorithm>
#include <string>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/reading_state.h"

namespace quandel {

namespace {

// The node of "E,NODE(x,y,z)", as WRITE names those of point masses. 0: there is no such node, or
// several.
int nodeAtPlace(const AnsysFields& fields) {
  constexpr std::string_view function = "NODE(";
  const std::string& text = fields.text();
  const std::size_t first = text.find(function), last = text.find(')');
  if (first == text.npos || last == text.npos || last < first) return 0;
  const std::size_t begin = first + function.size();
  AnsysFields arguments;
  arguments.split(std::string_view(text).substr(begin, last - begin));
  AnsysNumbers numbers(arguments);
  const WrittenPlace place = writtenPlace({numbers.real(1), numbers.real(2), numbers.real(3)});
  if (!numbers.legal || arguments.count() > 3) return 0;

  AnsysReadingState::Places& known = ANSREAD.places;
  // Only nodes stored since the last call are entered, so a long run of such lines does not go
  // through all nodes each time. A place met twice gets 0, as it no longer names one node.
  for (; known.nodes < NODDAT.count(); ++known.nodes) {
    const AnsysNode& node = NODDAT[known.nodes + 1];
    const auto [at, isNew] = known.numbers.try_emplace(writtenPlace(node.place), node.number);
    if (!isNew) at->second = 0;
  }
  const auto found = known.numbers.find(place);
  const AnsysNode* const node = found == known.numbers.end() ? nullptr : GNBREC(found->second);
  // An entry is not renewed when its node changes, so the place is compared again with the node's
  // present one.
  return node != nullptr && writtenPlace(node->place) == place ? node->number : 0;
}

}  // namespace

int APEADD(int, const AnsysFields& FIELDS) {
  constexpr int highestNumber = 2147483647;
  AnsysNumbers numbers(FIELDS);
  AnsysElement element = ANSREAD.current;
  if (FIELDS[2].starts_with("NODE(")) {
    element.nodes[0] = nodeAtPlace(FIELDS);
    element.nodeCount = 1;
    numbers.legal = element.nodes[0] != 0;
  } else {
    // "E,5,6,7" has 4 fields and gives 3 nodes, from fields 2 to 4; nodes above the maximum are
    // dropped.
    element.nodeCount = std::min(FIELDS.count() - 1, AnsysElement::maximumNodes);
    for (int i = 0; i < element.nodeCount; ++i) {
      element.nodes[i] = numbers.integer(i + 2);
    }
  }
  // At the highest int the next number would overflow, so the line is refused.
  if (!numbers.legal || element.nodeCount < 1 || GMXELM() == highestNumber) {
    return refuseCommand("E");
  }
  element.number = GMXELM() + 1;
  return storedBy("APEADD", "Error in PEBREC called from $$$$$$ !!", PEBREC(element));
}

int APEATT(int, const AnsysFields& FIELDS) {
  AnsysNumbers numbers(FIELDS);
  const int number = numbers.integer(2, 1);
  if (!numbers.legal || number < 0) return refuseCommand(FIELDS[1]);
  AnsysElement& current = ANSREAD.current;
  // Any name but these four sets the system, so callers may pass no unrelated command.
  int& attribute = FIELDS[1] == "TYPE"     ? current.type
                   : FIELDS[1] == "REAL"   ? current.real
                   : FIELDS[1] == "MAT"    ? current.material
                   : FIELDS[1] == "SECNUM" ? current.section
                                           : current.system;
  attribute = number;
  return 0;
}

}  // namespace quandel
