/*
 * Finds three local directions at a point, for loads that are given in a coordinate frame or along
 * the geometry under a mesh. PAULDR takes them from a frame and the point's position. For
 * geometry, NEUBHX looks up an element's coefficients and the parameters of its nodes, which are
 * the kind of input that NEUBHT needs to derive directions by small steps along the surface or
 * solid. Where directions are not defined, PAULDR and NEUBHT warn and give the global ones, PAULDR
 * with status 0 and NEUBHT with 1.
 */
#include "converters/neutral/load_directions.h"

#include <string>
#include <string_view>

#include "converters/neutral/cubic_geometry.h"
#include "converters/neutral/read_state.h"
#include "database/results/result_status.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

using Vector = std::array<float, 3>;
enum FrameType { rectangular = 1, cylindrical = 2, spherical = 3 };

// Makes it 1 long. False for one without length.
bool normalise(Vector& vector) {
  constexpr float shortest = 1.0E-6F;
  // Written as a negation so that a length that is not a number fails, too. The vector is then
  // left as it was.
  if (!(VLENGT(3, vector) > shortest)) return false;
  VNORML(vector, 3, vector);
  return true;
}

Vector difference(std::span<const float, 3> to, std::span<const float, 3> from) {
  Vector result{};
  VSUB(to, from, 3, result);
  return result;
}

Directions byColumns(const Vector& a, const Vector& b, const Vector& c) {
  return {a[0], a[1], a[2], b[0], b[1], b[2], c[0], c[1], c[2]};
}

// From a cylindrical frame's axis to a point, square to the axis. False when the frame's matrix has
// no inverse.
bool findRadius(const CoordinateFrame& frame, std::span<const float, 3> point, Vector& radius) {
  std::array<float, 9> inverse{};
  std::array<float, 15> work{};
  std::array<int, 3> order{};
  if (MINVRS(frame.matrix, 3, inverse, work, order) != 0) return false;
  // The point goes into the frame's own axes, loses its part along the third one and comes back:
  // local (3, 4, 7) becomes (3, 4, 0), a radius of length 5. The origin is not added again, since
  // a direction is wanted.
  const Vector fromOrigin = difference(point, frame.origin);
  Vector local{};
  MMULT(inverse, fromOrigin, local, 3, 3, 1);
  local[2] = 0;
  MMULT(frame.matrix, local, radius, 3, 3, 1);
  return true;
}

void tellNoDirections(bool isCylindrical) {
  if (isCylindrical) {
    say(asWarning, {"Direction of the load vector at a point on the z-axis of",
                    "a CYLINDRICAL coordinate system can not be computed"});
  } else {
    say(asWarning, {"Direction of the load vector at the origin of",
                    "a SPHERICAL coordinate system can not be computed"});
  }
  say(asText, "Load is applied in GLOBAL coordinates");
}

}  // namespace

int PAULDR(const ReadState& READ, int FRAME, std::span<const float, 3> POINT,
           Directions& DIRECTIONS) {
  const auto place = READ.frames.find(FRAME);
  if (place == READ.frames.end()) {
    MSGPUT("Transformation number $$$$$$ does not exist");
    MSGSETINT(FRAME);
    MSGUSE(asError);
    return READ.report(recordNotEstablished, "GRES73", "UNEUB05");
  }
  const CoordinateFrame& frame = place->second;
  if (frame.type == rectangular) {
    DIRECTIONS = frame.matrix;
    return 0;
  }

  // Any type other than rectangular and cylindrical is treated as spherical from here on.
  const bool isCylindrical = frame.type == cylindrical;
  Vector axis = difference(frame.onAxis, frame.origin);
  // This is the final radius for a spherical frame; findRadius replaces it for a cylindrical one.
  Vector radius = difference(POINT, frame.origin);
  if (isCylindrical && !findRadius(frame, POINT, radius)) {
    say(asError, "Error inverting transformation matrix");
    return READ.inconsistent("MINVRS", "UNEUB05");
  }
  bool isDefined = normalise(axis) && normalise(radius);
  Vector tangent = cross(axis, radius);
  // In a spherical frame, a radius along the axis leaves no tangent, so this test fails on the
  // whole axis and not just at the origin.
  isDefined = isDefined && normalise(tangent);
  if (!isDefined) {
    tellNoDirections(isCylindrical);
    DIRECTIONS = globalDirections;
    return 0;
  }
  // The columns are radial, tangential and a third one square to both. With the axis along z and
  // the point on x they are x, y and z for both types. The spherical third column turns with the
  // point, while the cylindrical one stays on the axis.
  DIRECTIONS = byColumns(radius, tangent, isCylindrical ? axis : cross(radius, tangent));
  return 0;
}

// --- on the geometry of a mesh ------------------------------------------------------------------

namespace {

// KIND must lie within the three kinds from lineGeometry on, as it indexes the names unchecked.
std::string_view nameOfKind(int KIND) {
  constexpr std::array<std::string_view, 3> names{"LINE", "PATCH", "HYPERPATCH"};
  return names[KIND - lineGeometry];
}

int reportMissing(const ReadState& READ, std::string_view record, int KIND) {
  (void)READ.report(recordNotEstablished, "GRES73", std::string(record) + std::to_string(KIND));
  return -1;
}

}  // namespace

int NEUBHX(const ReadState& READ, int ELEMENT, const NodeOrder& ORDER,
           ElementOnGeometry& GEOMETRY) {
  const auto element = READ.elementGeometries.find(ELEMENT);
  if (element == READ.elementGeometries.end()) {
    say(asError, {"No line, patch or hyperpatch is associated",
                  "with element (CFEG table data is missing)"});
    return 1;
  }
  const auto& [number, kind, entries] = element->second;
  if (kind == lineGeometry) {
    MSGPUT("Only patch and hyperpatch is implemented");
    MSGPUT("Element $$$$$$$$ is on a line $$$$$$$$");
    MSGSETINT(READ.elements[ELEMENT - 1].number);
    MSGSETINT(number);
    MSGUSE(asError);
  }
  const auto& ofKind = READ.geometries[kind];
  const auto geometry = ofKind.find(number);
  if (geometry == ofKind.end() || geometry->second.coefficients.empty())
    return reportMissing(READ, "UNEUB3", kind);
  GEOMETRY.kind = kind;
  // A view, not a copy: it holds as long as the coefficients in READ stay in place.
  GEOMETRY.coefficients = geometry->second.coefficients;

  const std::vector<GeometryNode>& nodes = geometry->second.nodes;
  // Entries and ORDER both count from 1. Entry 3 with ORDER[i] = 5 copies the parameters of
  // nodes[2] to parameters[4]. An entry outside the geometry's nodes ends the search with an
  // error, after kind and coefficients have already been set.
  for (std::size_t i = 0; i < entries.size() && i < ORDER.size(); ++i) {
    const int entry = entries[i];
    if (entry >= 1 && entry <= std::ssize(nodes)) {
      if (ORDER[i] < 1) continue;  // more entries than the element has nodes
      GEOMETRY.parameters[ORDER[i] - 1] = nodes[entry - 1].parameters;
      continue;
    }
    MSGPUT("Not able to retrive parametric coordinates");
    MSGPUT("on $$$$$$$$$$$ id $$$$$$$ for internal node $$$$$$$$");
    MSGSETTXT(nameOfKind(kind));
    MSGSETINT(number);
    MSGSETINT(entry);
    MSGUSE(-1);
    return reportMissing(READ, "UNEUB4", kind);
  }
  return 0;
}

int NEUBHT(std::span<const float, 3> PARAMETERS, int KIND, std::span<const float> COEFFICIENTS,
           Directions& DIRECTIONS) {
  if (KIND != patchGeometry && KIND != hyperpatchGeometry) MSGSYSERR("NEUBHT");
  const auto pointAt = [&](std::size_t parameter, float step) {
    Vector parameters{PARAMETERS[0], PARAMETERS[1], PARAMETERS[2]}, point{};
    parameters[parameter] += step;
    EVALHG(KIND, COEFFICIENTS, parameters, 3, point);
    return point;
  };
  constexpr float step = 0.01F;
  const Vector here = pointAt(0, 0);
  // The chord over a step of 0.01 stands for the tangent; dividing by the step is needless, as
  // normalise removes the length. Its limit of 1.0E-6 applies to the chord, so a parameter that
  // moves the point at a rate below about 1.0E-4 has no direction.
  Vector a = difference(pointAt(0, step), here), b = difference(pointAt(1, step), here);
  bool isDefined = normalise(a) && normalise(b);
  // A patch has no third parameter, so its normal is used, which vanishes where a and b are
  // parallel. A hyperpatch steps along its third parameter, and its three directions need not be
  // square to each other.
  Vector c = KIND == patchGeometry ? cross(a, b) : difference(pointAt(2, step), here);
  isDefined = isDefined && normalise(c);
  if (isDefined) {
    DIRECTIONS = byColumns(a, b, c);
    return 0;
  }
  MSGPUT("Direction of the load vector ");
  MSGPUT("in $$$$$$$$$$$ coordinate system can not be computed");
  MSGSETTXT(nameOfKind(KIND));
  MSGPUT("Load is applied in GLOBAL coordinates");
  MSGUSE(asWarning);
  DIRECTIONS = globalDirections;
  return 1;
}

}  // namespace quandel
