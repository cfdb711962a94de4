/*
 * Reads the selected nodes, elements and frames into the write state and gives elements with equal
 * references one shared property identifier. The steps build on each other: reading the nodes also
 * loads the parts that the element step asks, and the element step appends one PropertyUse for
 * each element it keeps. Numbering then sorts those uses and counts a new identifier wherever the
 * combination changes. The sorted order stays in the state, because later lookups by key depend on
 * it. A step that returns a status other than 0 ends the run.
 */
#include "converters/neutral/property_ids.h"

#include <algorithm>
#include <tuple>

#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "converters/neutral/intergraph/offset_nodes.h"
#include "converters/neutral/write_state.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

// Decides what a key is built on: the section for Beam and Shell, the material for Solid and
// Matrix. Other gets no key, so its elements have no property.
enum class Family { Beam, Shell, Solid, Matrix, Other };

Family familyOf(int type) {
  switch (type) {
    case kavelTruss:
    case kavelBeam:
      return Family::Beam;
    case kavelMembraneTriangle:
    case kavelMembraneTriangle6:
    case kavelMembrane8:
    case kavelMembrane:
    case kavelQuadrilateral:
    case kavelTriangle:
    case kavelTriangle6:
    case kavelQuadrilateral8:
      return Family::Shell;
    case kavelHexahedron20:
    case kavelHexahedron:
    case kavelPrism15:
    case kavelTetrahedron10:
    case kavelPrism:
    case kavelTetrahedron:
      return Family::Solid;
    case kavelPointMass:
    case kavelTwoNodeMass:
    case kavelTwoNodeDamper:
    case kavelAxialSpring:
    case kavelAxialDamper:
    case kavelGroundSpring:
    case kavelGroundDamper:
    case kavelTwoNodeSpring:
      return Family::Matrix;
    default:
      return Family::Other;
  }
}

// Key, material and hinges of an element; all 0 after a report when it lacks a reference. Those of
// a mesh alone may refer to something or not.
PropertyUse useOf(const GELMNT1& element, const GELREF1& references, bool hasHinges,
                  bool isMeshAlone) {
  // Key and material stay 0 until the checks of a case are passed, so an element that fails equals
  // a default PropertyUse and later gets identifier 0. The failure is reported but not returned as
  // a status, and the reading goes on.
  PropertyUse use;
  const int material = references.material, section = references.section.common;
  if (material < 1 && !isMeshAlone) {
    say(asError, "Missing material reference for element : $$$$$$$$ ", element.number);
    return use;
  }
  switch (familyOf(element.type)) {
    case Family::Beam:
      if (section < 1 && !isMeshAlone) {
        say(asError, "Missing geometry reference for element number : $$$$$$$$ ", element.number);
        return use;
      }
      use.key = beamProperty + section;
      // Without hinges a truss and a beam that both have section 7 and material 3 share one
      // identifier; with them the type keeps the two apart.
      if (hasHinges) {
        use.hinge1 = references.fixation.at(0);
        use.hinge2 = references.fixation.at(1);
        use.type = element.type;
      }
      break;
    case Family::Shell:
      if (references.section.isPerNode()) {
        say(asError, "Varying thickness not implemented. Element no. : $$$$$$$$ ", element.number);
        return use;
      }
      if (section < 1 && !isMeshAlone) {
        say(asHarmless, "Missing geometric property for element no. : $$$$$$$$ ", element.number);
        return use;
      }
      use.key = shellProperty + section;
      break;
    case Family::Solid:
      use.key = solidProperty + material;
      break;
    case Family::Matrix:
      // A spring and a damper may refer to the same material number. Material 5 under types 16 and
      // 17 gives one key, and only the type makes two combinations of it.
      use.key = matrixProperty + material;
      use.type = element.type;
      break;
    case Family::Other:
      say(asError,
          {"Unknown element type detected : $$$$$$$$ ",
           "           for element number : $$$$$$$$ "},
          element.type, element.number);
      return use;
  }
  use.material = material;
  return use;
}

// The order of these fields is the sorting order. The key must come first, as withKey searches by
// it alone. A field added to PropertyUse separates properties only once it is listed here.
auto combination(const PropertyUse& use) {
  return std::tie(use.key, use.material, use.hinge1, use.hinge2, use.type);
}

int readNodes(WriteState& state) {
  state.freedomDirections.clear();
  state.parts.read();
  state.nodes.assign(state.parts.highestNode(), {});
  GNODE node;
  GCOORD place;
  for (int i = 1; i <= state.parts.highestNode(); ++i) {
    // A gap in the numbers keeps its default entry, so that an index in nodes remains the internal
    // number less 1.
    if (!state.parts.hasNode(i)) continue;
    int status = state.fetch({i}, node);
    if (status == 0) status = state.fetch({i}, place);
    if (status != 0) return status;
    bool isLost = false;
    if (auto directions = freedomDirections(node, isLost); !directions.empty())
      state.freedomDirections.emplace(i, std::move(directions));
    if (isLost) state.leaveOut("directions of degrees of freedom");
    state.nodes[i - 1] = {node.number, node.freedoms, {place.x, place.y, place.z}};
  }
  return 0;
}

int readElements(WriteState& state) {
  const int highest = state.parts.highestElement();
  const bool isMeshAlone = highest > 0 && tellMeshAlone();
  state.properties.isMeshAlone = isMeshAlone;
  state.elements.assign(highest, {});
  state.properties.inOrder.reserve(state.parts.elements());
  GELMNT1 element;
  GELREF1 references;
  std::size_t withoutProperty = 0;
  int lost = 0;
  for (int i = 1; i <= highest; ++i) {
    if (!state.parts.hasElement(i)) continue;
    if (const int status = state.fetch({i}, element); status != 0) return status;
    if (state.parts.lacksPlaces(element)) return translationAbandoned;
    // An element dropped here leaves a default entry in elements and gets no PropertyUse, so its
    // place in ofElement stays 0.
    if (!state.parts.keep(element)) {
      ++lost;
      continue;
    }
    if (const int status = state.fetch({i}, element.nodes.size(), references); status != 0)
      return status;
    const auto at = static_cast<std::size_t>(i - 1);
    state.elements[at] = {element.number, element.type};
    PropertyUse& use = state.properties.inOrder.emplace_back();
    // In a mesh alone, an element without any reference is nothing to report: it keeps key 0 and
    // is not counted as lacking a property. Types of Family::Other still go on to useOf, which
    // reports them.
    const bool refersToNothing = references.material < 1 && references.section.common < 1;
    if (isMeshAlone && refersToNothing && familyOf(element.type) != Family::Other) {
      use.element = i;
      continue;
    }
    use = useOf(element, references, !state.isIntergraph(), isMeshAlone);
    // Must follow the assignment above, which overwrites the whole use, element included.
    use.element = i;
    if (use.key == 0) ++withoutProperty;
  }
  if (withoutProperty > 0)
    state.leaveOut("properties of elements", static_cast<int>(withoutProperty));
  if (lost > 0) state.leaveOut("elements whose nodes do not exist", lost);
  if (const int nodes = state.parts.tellNodesWithoutPlace(); nodes > 0)
    state.leaveOut("nodes without coordinates", nodes);
  return lost > 0 && state.NODEINIT > 0 ? countOffsetEnds(state) : 0;
}

int readFrames(WriteState& state) {
  state.frames.clear();
  return state.forEach<BNTRCOS>([&](const BNTRCOS& frame) {
    state.frames.insert(frame.number);
    return 0;
  });
}

void number(PropertyIds& properties, std::size_t elements) {
  // Stable, so elements of one combination stay in ascending internal number, as readElements
  // appended them.
  std::ranges::stable_sort(properties.inOrder, [](const PropertyUse& a, const PropertyUse& b) {
    return combination(a) < combination(b);
  });
  properties.ofElement.resize(elements);
  // Equals the combination of elements without references. Their key 0 sorts them first, so they
  // get identifier 0 before the count rises.
  PropertyUse before;
  for (PropertyUse& use : properties.inOrder) {
    // Beams of section 7 with material 2, material 3 twice, and material 3 with hinge 4 come in
    // this order and get 1, 2, 2 and 3.
    if (combination(use) != combination(before)) ++properties.count;
    use.identifier = properties.count;
    // This copy outlasts the identifier in the use, which writeForUsers sets to 0.
    properties.ofElement[use.element - 1] = properties.count;
    before = use;
  }
}

int identify(WriteState& state) {
  // Clears an earlier run: number continues from count, and its resize would keep old entries of
  // ofElement.
  state.properties = {};
  if (const int status = readNodes(state); status != 0) return status;
  if (const int status = readElements(state); status != 0) return status;
  if (const int status = readFrames(state); status != 0) return status;
  number(state.properties, state.elements.size());
  return 0;
}

}  // namespace

std::span<PropertyUse> PropertyIds::withKey(std::int64_t key) {
  // Works only once number has sorted inOrder. The span points into inOrder, so a caller may
  // change identifiers through it but must leave the keys alone.
  const auto found = std::ranges::equal_range(inOrder, key, {}, &PropertyUse::key);
  return {found.begin(), found.end()};
}

int PAUPID(WriteState& WRITE) { return errorReturnFrom("PAUPID", identify(WRITE)); }

}  // namespace quandel
