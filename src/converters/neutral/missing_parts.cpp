/*
 * Tells, at the end of reading, which things the elements refer to and the file lacks, and counts
 * them as left out. Notes taken during reading are compared only here, as a packet may come after
 * those that refer to it. Supports are dealt with first; a mesh alone ends there, and otherwise
 * properties, materials, beam axes and degrees of freedom follow.
 */
#include "converters/neutral/missing_parts.h"

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {

void MissingParts::addWithoutProperty(int elementNumber) {
  // Counts every call, but keeps the number of the first element only.
  if (withoutProperty_++ == 0) firstWithoutProperty_ = elementNumber;
}

void MissingParts::tellProperties(ReadState& state) const {
  constexpr std::string_view kind = "elements without property";
  for (const auto& [property, elements] : state.elementsBySection.withoutProperty()) {
    say(asLost(0), "Property $$$$$$$$ is not in the file: $$$$$$$$ elements refer to it", property,
        elements);
    state.leaveOut(kind, elements);
  }
  if (withoutProperty_ == 0) return;
  say(asLost(0), "$$$$$$$$ elements refer to no property, the first is element $$$$$$$$",
      withoutProperty_, firstWithoutProperty_);
  state.leaveOut(kind, withoutProperty_);
}

void MissingParts::tellMaterials(ReadState& state) const {
  for (const auto& [material, elements] : users_) {
    if (materials_.contains(material)) continue;
    // Users that name no material are noted under 0; they need another message but count under the
    // same heading.
    if (material == 0) {
      say(asLost(0), "The properties of $$$$$$$$ elements refer to no material", elements);
    } else {
      say(asLost(0), "Material $$$$$$$$ is not in the file: $$$$$$$$ elements refer to it",
          material, elements);
    }
    state.leaveOut("elements without material", elements);
  }
}

void MissingParts::tellSupports(ReadState& state) const {
  constexpr int inPlane = 2, translations = 3;
  if (lostSupports_.empty()) return;
  const auto height = [](const ModelNode& node) { return node.position[2]; };
  // Looks for two neighbouring nodes of different height. If there are none, all nodes have
  // exactly the same height and the model is flat.
  const bool isFlat = std::ranges::adjacent_find(state.nodes, std::ranges::not_equal_to{},
                                                 height) == state.nodes.end();
  int idle = 0;
  for (const auto& [internal, supports] : lostSupports_) {
    // Internal numbers count from 1.
    const ModelNode& node = state.nodes[internal - 1];
    // A node with three or more degrees of freedom lacks only rotations; one with two also lacks
    // the way across the plane, which is idle only in a flat model. If an element turns with the
    // node, its supports are lost all the same.
    const bool isIdle = node.freedoms >= translations || (node.freedoms == inPlane && isFlat);
    if (isIdle && !neededRotations_.contains(internal)) {
      idle += supports;
      continue;
    }
    say(asLost(0), "Node $$$$$$$$ has only $ degrees of freedom, other supports are neglected",
        node.number, node.freedoms);
    state.leaveOut("supports on degrees of freedom that nodes have not", supports);
  }
  if (idle > 0) {
    say(asHarmless, "$$$$$$$$ supports hold nodes where they do not move or turn", idle);
  }
}

void MissingParts::tellAxes(ReadState& state) const {
  // Whether a section is round may be known only after its beams were read, so it is looked up
  // here.
  for (const auto& [property, beams] : withoutAxes_)  // each was told when it was read
    if (!roundSections_.contains(property))
      state.leaveOut("local coordinate systems of beams", beams);
  // What programs write that know no orientation.
  int beamsTowardsOrigin = 0;
  for (const auto& [property, beams] : towardsOrigin_)
    if (!roundSections_.contains(property)) beamsTowardsOrigin += beams;
  if (beamsTowardsOrigin > 0)
    say(asNews, "$$$$$$$$ beams have the origin as the point that tells their orientation",
        beamsTowardsOrigin);
}

void MissingParts::tellFreedoms(ReadState& state) const {
  if (withoutFreedoms_.empty()) return;
  const int nodes = static_cast<int>(withoutFreedoms_.size());
  say(asLost(0),
      {"$$$$$$$$ nodes of elements have no degrees of freedom in the file",
       "The answers 3-DOF and 6-DOF give them some"},
      nodes);
  state.leaveOut("nodes without degrees of freedom", nodes);
}

void MissingParts::tell(ReadState& state) const {
  // Comes before the test for a mesh alone, since a mesh can have supports too.
  tellSupports(state);
  if (state.COUNTS[materialPacket] == 0 && state.COUNTS[propertyPacket] == 0) {
    if (!state.elements.empty())
      say(asHarmless, "The file has neither materials nor properties: it is a mesh alone");
    return;
  }
  tellProperties(state);
  tellMaterials(state);
  tellAxes(state);
  tellFreedoms(state);
}

}  // namespace quandel
