/*
 * Finds where a beam begins and ends, how long it is and which way its local axes point.
 * findBeamAxes fetches the element and its references, lets checkEccentricities choose between
 * offset ends and plain nodes, and then builds the axes from the ends and a unit vector. The ends
 * must come first, since the x axis is their difference. A status other than 0 stops the work and
 * goes to the caller.
 */
#include "converters/neutral/beam_axes.h"

#include <algorithm>

#include "converters/far_places.h"
#include "converters/neutral/translation.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "kiftool/model_lookups.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Point = std::array<float, 3>;

// The ends of a beam that has no offsets are its nodes.
int findOuterNodes(NeutralTranslation& state, const GELMNT1& element, BeamAxes& axes) {
  for (const std::size_t end : {0, 1}) {
    ModelNode node;
    const int internal = end == 0 ? element.nodes.front() : element.nodes.back();
    if (const int status = state.findModelNode(internal, node); status != 0) return status;
    std::ranges::copy(node.position, axes.ends.begin() + 3 * end);
  }
  axes.length = PDIST(3, std::span(axes.ends).first(3), std::span(axes.ends).last(3));
  return 0;
}

// Far from the origin the ends count from the first node: KIFELG would lose the offsets.
int findFarEnds(NeutralTranslation& state, const GELMNT1& element, const GELREF1& references,
                const ExactPlace& origin, BeamAxes& axes) {
  for (const std::size_t end : {0, 1}) {
    ModelNode node;
    // Fresh for each end, so that an end without an eccentricity number does not take over the
    // vector of the other.
    GECCEN offset;
    int status = state.findModelNode(element.nodes[end], node);
    if (const int number = references.eccentricity.at(end); status == 0 && number != 0)
      status = state.fetch({number}, offset);
    if (status != 0) return status;
    VADD(countedFrom(origin, node.position), offset.vector, 3,
         std::span(axes.ends).subspan(3 * end, 3));
  }
  axes.length = PDIST(3, std::span(axes.ends).first(3), std::span(axes.ends).last(3));
  return 0;
}

int findOffsetEnds(NeutralTranslation& state, const GELMNT1& element, const GELREF1& references,
                   BeamAxes& axes) {
  ModelNode first;
  int status = state.findModelNode(element.nodes.front(), first);
  if (status != 0) return status;
  const ExactPlace origin = originNear(first.position);
  if (origin != ExactPlace{}) {
    status = findFarEnds(state, element, references, origin, axes);
    if (status != 0) return status;
  } else if (status = KIFELG(element.internal, axes.length, axes.ends); status != 0) {
    return state.report(status, "KIFELG", GELMNT1::datatype);
  }
  std::array<Point, 2> places{}, offsets{};
  for (const std::size_t end : {0, 1}) {
    ModelNode node;
    if (const int failure = state.findModelNode(element.nodes[end], node); failure != 0)
      return failure;
    // Nodes and ends have to count from the same origin, or the difference would hold more than
    // the offset. With nodes at x = 0 and 1 and the second end moved by 0.5 along y, the offsets
    // are (0, 0, 0) and (0, 0.5, 0).
    places[end] = countedFrom(origin, node.position);
    VSUB(std::span(axes.ends).subspan(3 * end, 3), places[end], 3, offsets[end]);
  }
  axes.flexible = flexibleAxis(places[1] - places[0], offsets);
  return 0;
}

}  // namespace

int checkEccentricities(NeutralTranslation& state, const GELREF1& references, bool& areKnown) {
  areKnown = true;
  GECCEN offset;
  for (const std::size_t end : {0, 1}) {
    const int number = references.eccentricity.at(end);
    // Once one eccentricity is missing the other is not fetched, as that would set areKnown anew.
    if (number == 0 || !areKnown) continue;
    if (const int status = state.fetchIfAny({number}, offset, areKnown); status != 0) return status;
  }
  return 0;
}

int findBeamAxes(NeutralTranslation& state, int elementNumber, BeamAxes& axes) {
  axes = {};
  GELMNT1 element;
  int status = state.fetch({elementNumber}, element);
  if (status != 0 || (element.type != kavelBeam && element.type != kavelCurvedBeam)) return status;
  GELREF1 references;
  status = state.fetch({elementNumber}, element.nodes.size(), references);
  // Stays false for curved beams, so their ends are the first and the last node.
  bool hasOffsets = false;
  if (status == 0 && element.type == kavelBeam)
    status = checkEccentricities(state, references, hasOffsets);
  if (status != 0) return status;
  status = hasOffsets ? findOffsetEnds(state, element, references, axes)
                      : findOuterNodes(state, element, axes);
  if (status != 0) return status;

  const int number = references.axes.at(0);
  if (number < 1) return 0;
  GUNIVEC normal;
  bool isThere = false;
  status = state.fetchIfAny({number}, normal, isThere);
  if (status != 0 || !isThere) return status;
  // The unit vector may be oblique: the local z axis is square to the beam.
  Point x{}, y{}, z{};
  VSUB(std::span(axes.ends).last(3), std::span(axes.ends).first(3), 3, x);
  // With x = (2, 0, 0) and the unit vector (0.5, 0, 1), y is (0, 2, 0) and z becomes (0, 0, 1):
  // the oblique part is gone.
  VCROSS(normal.vector, x, y);
  const float area = VLENGT(3, y);
  // The area is both lengths times the sine of the angle between them, so the limit is a sine of
  // about 1.0E-6 at any scale. A beam without length gives 0 > 0 and gets no axes, before VNORML
  // would meet a zero vector.
  axes.isDefined = area > 1.0E-6F * axes.length * VLENGT(3, normal.vector);
  if (!axes.isDefined) return 0;
  VNORML(x, 3, x);
  VNORML(y, 3, y);
  VCROSS(x, y, z);
  axes.directions = {x[0], x[1], x[2], y[0], y[1], y[2], z[0], z[1], z[2]};
  return 0;
}

}  // namespace quandel
