/*
 * Finds the geometry under an element and the axes of that geometry at a parametric point. NEUBHX
 * looks the element up in the tables that the packet readers filled in READ and hands back kind,
 * coefficients and node parameters. NEUBHT takes such a kind and coefficients and gets the axes
 * from differences between nearby points. The geometry packets must therefore be read before
 * NEUBHX is called.
 */
#include "converters/neutral/patran/geometry_directions.h"

#include <string>
#include <string_view>

#include "converters/neutral/patran/cubic_geometry.h"
#include "converters/neutral/read_state.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

using Vector = SpaceVector<float>;

std::string_view nameOfKind(int kind) {
  constexpr std::array<std::string_view, 3> names{"LINE", "PATCH", "HYPERPATCH"};
  // The kind must lie between lineGeometry and hyperpatchGeometry, which PAGP45 checks before it
  // stores one.
  return names[kind - lineGeometry];
}

int reportMissing(const ReadState& state, std::string_view record, int kind) {
  (void)state.report(recordNotEstablished, "GRES73", std::string(record) + std::to_string(kind));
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
    say(asError,
        {"Only patch and hyperpatch is implemented", "Element $$$$$$$$ is on a line $$$$$$$$"},
        READ.elements[ELEMENT - 1].number, number);
  }
  const auto& ofKind = READ.geometries[kind];
  const auto geometry = ofKind.find(number);
  // Nodes can be stored without coefficients, so an entry alone does not prove that the geometry
  // was read.
  if (geometry == ofKind.end() || geometry->second.coefficients.empty())
    return reportMissing(READ, "UNEUB3", kind);
  GEOMETRY.kind = kind;
  // This is a view into READ and holds only while the stored coefficients stay unchanged.
  GEOMETRY.coefficients = geometry->second.coefficients;

  const std::vector<GeometryNode>& nodes = geometry->second.nodes;
  // Entries count from 1 in the node table and stand in the file's order. With ORDER 1, 2, 4, 3
  // the third entry fills parameters[3].
  for (std::size_t i = 0; i < entries.size() && i < ORDER.size(); ++i) {
    const int entry = entries[i];
    if (entry >= 1 && entry <= std::ssize(nodes)) {
      if (ORDER[i] < 1) continue;  // more entries than the element has nodes
      GEOMETRY.parameters[ORDER[i] - 1] = nodes[entry - 1].parameters;
      continue;
    }
    say(asText,
        {"Not able to retrive parametric coordinates",
         "on $$$$$$$$$$$ id $$$$$$$ for internal node $$$$$$$$"},
        nameOfKind(kind), number, entry);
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
  // For y equal to the first parameter and z to twice the second, the differences are (0, 0.01, 0)
  // and (0, 0, 0.02), and their cross product points along x.
  Vector a = pointAt(0, step) - here, b = pointAt(1, step) - here;
  // Coefficients that are all zero give differences without length, which lead to the global
  // directions below.
  bool isDefined = normalise(a) && normalise(b);
  Vector c = KIND == patchGeometry ? cross(a, b) : pointAt(2, step) - here;
  isDefined = isDefined && normalise(c);
  if (isDefined) {
    DIRECTIONS = byColumns(a, b, c);
    return 0;
  }
  say(asHarmless,
      {"Direction of the load vector ", "in $$$$$$$$$$$ coordinate system can not be computed",
       "Load is applied in GLOBAL coordinates"},
      nameOfKind(KIND));
  DIRECTIONS = globalDirections;
  return 1;
}

}  // namespace quandel
