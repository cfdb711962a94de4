/*
 * Gives beams their local axes and the eccentricities of their ends, and turns directions of local
 * systems into global ones. SGUNVC finds a z direction from the orientation node, or else from the
 * usual one turned by an angle, and stores it as a GUNIVEC. SGECCN has ANCTRA fetch that vector to
 * build the axes, with which it makes global GECCEN records of the offsets. It therefore needs the
 * references that SGUNVC has filled.
 */
#include "converters/ansys/read/beam_orientation.h"

#include <cmath>
#include <numbers>

#include "converters/ansys/cross_sections.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/property_records.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_writer.h"

namespace quandel {

namespace {

// An orientation node that is not given, or is one of the beam's own ends, says nothing.
const AnsysNode* orientationNodeOf(const AnsysElement& element) {
  if (!element.hasOrientationNode()) return nullptr;
  // The orientation node stands last in the list and may repeat one of the first two.
  const int node = element.nodeList().back();
  for (const int other : beamEnds(element)) {
    if (other == node) return nullptr;
  }
  return GNBREC(node);
}

// The angle by which a beam without orientation node is turned about its axis, in degrees.
float turnedBy(const AnsysElement& element) {
  const RealConstantSet* const set = setOf(element);
  if (set == nullptr || set->kind == readSection) return 0;
  return set->value(declaredType(element.type).constants.angle);
}

// From the beam's axis towards a node, square to the axis; 0 for a node that lies on it.
Vector3 towards(const Vector3& first, const Vector3& last, const Vector3& node) {
  Vector3 foot{};
  float distance = 0, place = 0;
  PNTLIN(node, first, last, 3, foot, distance, place);
  const Vector3 along = last - first, across = node - foot;
  // The distance is measured against the beam's length. The negated comparison also treats a NaN
  // as lying on the axis.
  if (!(distance > ANSCOM.tolerance * length(along))) return {};
  // The double product removes any part along the axis. For an axis (4, 0, 0) and a node at (2, 7,
  // 0), across is (0, 7, 0) and the result (0, 1, 0).
  return unit(cross(along, cross(across, along)));
}

}  // namespace

std::span<const int> beamEnds(const AnsysElement& element) { return element.nodeList().first(2); }

int SGUNVC(const AnsysElement& ELEMENT, AnsysElementReferences& REFERENCES) {
  REFERENCES.transformation = 0;
  const std::span<const int> nodes = beamEnds(ELEMENT);
  // The places used here are counted from one origin near the first node, so that short beams far
  // away keep the digits that single precision would drop.
  const ExactPlace origin = originNear(GNBREC(nodes.front())->place);
  const auto placeOf = [&origin](const AnsysNode& node) {
    return origin == ExactPlace{} ? node.place : countedFrom(origin, exactPlace(node));
  };
  const Vector3 first = placeOf(*GNBREC(nodes.front())), last = placeOf(*GNBREC(nodes.back()));
  const Vector3 along = last - first;
  if (!(length(along) > 0)) {
    say(asLost(1, asError), "Element $$$$$$$$ has no length and gets no local axes.",
        ELEMENT.number);
    // The references keep transformation 0, and the status lets reading go on.
    return 0;
  }
  Vector3 z{};
  const AnsysNode* const orientation = orientationNodeOf(ELEMENT);
  if (orientation != nullptr) {
    z = towards(first, last, placeOf(*orientation));
    if (!(length(z) > 0)) {
      say(asLost(1, asError),
          "Orientation node of element $$$$$$$$ lies on its axis and is not used.", ELEMENT.number);
    }
  }
  if (!(length(z) > 0)) {
    z = usualBeamZ(along);
    // The angle counts only without an orientation node; one that lies on the axis leaves it at 0.
    // For a beam along x with z (0, 0, 1), y is (0, 1, 0), and 90 degrees turn z to (0, -1, 0).
    const float angle = orientation == nullptr ? turnedBy(ELEMENT) * 3.1415927F / 180.0F : 0.0F;
    const Vector3 y = cross(z, unit(along));
    for (std::size_t i = 0; i < 3; ++i) z[i] = std::cos(angle) * z[i] - std::sin(angle) * y[i];
  }
  // The element's own number serves for the record, as an element stores at most one.
  REFERENCES.transformation = REFERENCES.element;
  RecordWriter records(ANEMSG);
  (void)records.store(GUNIVEC{.number = REFERENCES.transformation, .vector = z});
  return records.status();
}

int ANCTRA(int TRANSFORMATION, std::span<const int> NODES, BeamAxes& AXES) {
  const AnsysNode* const first = NODES.empty() ? nullptr : GNBREC(NODES.front());
  const AnsysNode* const last = NODES.empty() ? nullptr : GNBREC(NODES.back());
  if (first == nullptr || last == nullptr) {
    ANEMSG(-referenceNotFound, "GNBREC", GCOORD::datatype);
    return -referenceNotFound;
  }
  const Vector3 along = last->place - first->place;
  GUNIVEC direction;
  RecordReader reader;
  const int status = reader.fetch(direction, {TRANSFORMATION});
  if (status < 0) {
    ANEMSG(status, "GRES73", GUNIVEC::datatype);
    return status;
  }
  // Without a stored vector the axes fall back on the usual z that SGUNVC starts from, without an
  // angle.
  if (!isRecordThere(status)) direction.vector = usualBeamZ(along);
  AXES = ANLAXS(along, direction.vector);
  return 0;
}

// --- eccentricities -----------------------------------------------------------------------------

namespace {

// From the node to the centroid at both ends, along the beam's axes.
using EndOffsets = std::array<Vector3, 2>;

EndOffsets ofBeam44(const RealConstantSet& set, int place) {
  const auto at = [&](int first) {
    return Vector3{set.value(first), set.value(first + 1), set.value(first + 2)};
  };
  // Six constants in a row: three for the first end, then three for the last.
  return {at(place), at(place + 3)};
}

// SECOFFSET tells where the node is, as the section's origin sees it.
EndOffsets ofSection(const RealConstantSet& set) {
  const bool isAtOrigin = set.offsetText == "ORIGIN";
  // Another location gives no offset. With the centroid at 0, a USER node at (0, 0.5, 3) gives (0,
  // -0.5, -3).
  if (set.offsetText != "USER" && !isAtOrigin) return {};
  const Vector3 node = isAtOrigin ? Vector3{} : set.offsets;
  const Vector3 offset = ANCCRS(set.code, set.values) - node;
  return {offset, offset};
}

}  // namespace

int SGECCN(const AnsysElement& ELEMENT, AnsysElementReferences& REFERENCES) {
  REFERENCES.eccentricities = {};
  const RealConstantSet* const set = setOf(ELEMENT);
  if (set == nullptr) return 0;
  const AnsysElementType& type = declaredType(ELEMENT.type);
  const EndOffsets local = type.properties == asSection ? ofSection(*set)
                           : type.constants.eccentricity != 0
                               ? ofBeam44(*set, type.constants.eccentricity)
                               : EndOffsets{};
  if (local == EndOffsets{}) return 0;

  BeamAxes axes{};
  if (const int status = ANCTRA(REFERENCES.transformation, beamEnds(ELEMENT), axes); status != 0) {
    return status;
  }
  RecordWriter records(ANEMSG);
  for (std::size_t end = 0; end < local.size(); ++end) {
    int& number = REFERENCES.eccentricities[end];
    // Equal ends share one record, so the last end gets its own only when it differs.
    if (end > 0 && local[end] == local[0]) {
      number = REFERENCES.eccentricities[0];
    } else if (local[end] != Vector3{}) {
      // Records of last ends are numbered behind those of first ends: with 100 elements, element 7
      // has 7 and 107.
      number = REFERENCES.element + (end == 0 ? 0 : ANSREAD.elements);
      GECCEN eccentricity{.number = number, .vector = {}};
      for (std::size_t i = 0; i < 3; ++i) {  // axis x, y and z have their components 3 apart
        const float* const row = &axes[3 * i];
        eccentricity.vector[i] =
            local[end][0] * row[0] + local[end][1] * row[1] + local[end][2] * row[2];
      }
      if (records.store(eccentricity)) ++ANSCOM.counts.GECCEN;
    }
  }
  return records.status();
}

// --- local coordinate systems -------------------------------------------------------------------

Vector3 alongGlobalAxes(const Vector3& angles, const Vector3& vector) {
  // THXY turns the system about z, THYZ about the new x axis, THZX about the y axis that both have
  // made.
  const auto radians = [](double degrees) { return degrees * std::numbers::pi / 180; };
  const double a = radians(angles[0]), b = radians(angles[1]), c = radians(angles[2]);
  const double sa = std::sin(a), sb = std::sin(b), sc = std::sin(c);
  const double ca = std::cos(a), cb = std::cos(b), cc = std::cos(c);
  const auto rounded = [](double cosine) {  // a right angle has no trace of another direction
    // The cosine of 90 degrees comes out near 6E-17 in double precision and is made 0 here.
    return std::abs(cosine) < 1.0E-9 ? 0.0F : static_cast<float>(cosine);
  };
  // Angles of 30, 90 and 90 give sa = 0.5, ca = 0.866, sb = sc = 1 and cb = cc = 0, so x is (-0.5,
  // 0.866, 0).
  const Vector3 x{rounded(cc * ca - sc * sb * sa), rounded(cc * sa + sc * sb * ca),
                  rounded(-sc * cb)};
  const Vector3 y{rounded(-cb * sa), rounded(cb * ca), rounded(sb)};
  const Vector3 z{rounded(sc * ca + cc * sb * sa), rounded(sc * sa - cc * sb * ca),
                  rounded(cc * cb)};
  return x * vector[0] + y * vector[1] + z * vector[2];
}

NodeAxes axesAt(const Vector3& angles) {
  return {alongGlobalAxes(angles, {1, 0, 0}), alongGlobalAxes(angles, {0, 1, 0}),
          alongGlobalAxes(angles, {0, 0, 1})};
}

bool GLOCDT(int SYSTEM, Vector3& DIRECTION) {
  // Set before the lookup, so that it also holds when the answer is false.
  DIRECTION = {1, 0, 0};
  const AnsysLocalSystem* const system = SYSTEM == 0 ? nullptr : LOCDATA.find(SYSTEM);
  if (system == nullptr) return false;
  const auto& angles = system->groups[systemAngles - 1];
  DIRECTION = alongGlobalAxes({angles[0], angles[1], angles[2]}, DIRECTION);
  return true;
}

}  // namespace quandel
