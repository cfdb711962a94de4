// frame_solver.h: the displacements of a frame of straight beams and flat plates. Tests solve one
// structure as two programs describe it: their numbers mean the same when the displacements are the
// same. Loads along beams act as the forces and moments that hold a beam with fixed ends, those on
// plates as forces at the corners.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <utility>
#include <vector>

#include "foundation/mathematics/space_vectors.h"

namespace quandel::frames {

using Vector = std::array<double, 3>;
using Displacements = std::map<int, std::array<double, 6>>;  // of each node, and its rotations

// About the centroid, along the beam's y and z axes.
struct Section {
  double area = 0, torsion = 0, inertiaY = 0, inertiaZ = 0, product = 0;
  double shearAreaY = 0, shearAreaZ = 0;  // 0: shear does not bend it
  double shearCentreY = 0, shearCentreZ = 0;
};

struct Beam {
  std::array<int, 2> nodes{};
  std::array<Vector, 2> offsets{};  // from a node to the centroid at that end
  Vector z{};                       // towards its z axis
  Section section;
  double youngsModulus = 0, shearModulus = 0, density = 0;
  // It stays straight, as an element with linear shape functions does.
  bool isLinear = false;
};

// Of three or four corners. It carries in its plane; square to that each corner stands on a spring.
struct Plate {
  std::vector<int> nodes;
  double thickness = 0, density = 0;
  std::array<double, 4> stiffness{};  // 11, 21, 22 and 33, along its material's axes
  Vector x{};                         // towards the x axis of the material
};

using Freedom = std::pair<int, int>;  // a node, and 0 to 5
struct Frame {
  std::map<int, Vector> nodes;
  std::vector<Beam> beams;
  std::vector<Plate> plates;
  std::map<int, Vector> masses;        // along x, y and z
  std::map<Freedom, double> supports;  // with their displacements
  std::map<Freedom, double> loads;
};

using BeamMatrix = std::array<std::array<double, 12>, 12>;

// Bending in one plane. AT: the deflection and the rotation of the first end, then of the second.
inline void addBending(BeamMatrix& matrix, const std::array<int, 4>& at, double length,
                       double stiffness, double shearStiffness, double sign, bool isLinear) {
  double shear = shearStiffness > 0 ? 12 * stiffness / (shearStiffness * length * length) : 0;
  if (isLinear) shear += 1.0E-7 - 1;
  const double d = 12 * stiffness / (length * length * length * (1 + shear));
  const double r = sign * d * length / 2;
  const double near = stiffness * (4 + shear) / (length * (1 + shear));
  const double far = stiffness * (2 - shear) / (length * (1 + shear));
  const double rows[4][4] = {
      {d, r, -d, r}, {r, near, -r, far}, {-d, -r, d, -r}, {r, far, -r, near}};
  for (int i = 0; i < 4; ++i) {
    for (int j = 0; j < 4; ++j) matrix[at[i]][at[j]] += rows[i][j];
  }
}

// The beam's stiffness against displacements of its nodes along the global axes.
inline BeamMatrix stiffness(const Beam& beam, const std::array<Vector, 2>& nodes) {
  const Vector along = nodes[1] + beam.offsets[1] - nodes[0] - beam.offsets[0];
  const Section& s = beam.section;
  // The section's principal axes, from its own by this angle about x.
  const double angle = std::atan2(2 * s.product, s.inertiaZ - s.inertiaY) / 2;
  const double c = s.product == 0 ? 1 : std::cos(angle), t = s.product == 0 ? 0 : std::sin(angle);
  const double aboutZ = c * c * s.inertiaZ + 2 * t * c * s.product + t * t * s.inertiaY;
  const double aboutY = s.inertiaY + s.inertiaZ - aboutZ;
  const Vector x = unit(along), y0 = unit(cross(beam.z, x)), z0 = cross(x, y0);
  const std::array<Vector, 3> axes{x, y0 * c + z0 * t, z0 * c - y0 * t};
  const double shearY = c * s.shearCentreY + t * s.shearCentreZ;
  const double shearZ = c * s.shearCentreZ - t * s.shearCentreY;

  const double size = length(along), e = beam.youngsModulus, g = beam.shearModulus;
  BeamMatrix local{};
  for (int i = 0; i < 12; i += 6) {
    for (int j = 0; j < 12; j += 6) {
      const double sign = i == j ? 1 : -1;
      local[i][j] = sign * e * s.area / size;
      local[i + 3][j + 3] = sign * g * s.torsion / size;
    }
  }
  addBending(local, {1, 5, 7, 11}, size, e * aboutZ, g * s.shearAreaY, 1, beam.isLinear);
  addBending(local, {2, 4, 8, 10}, size, e * aboutY, g * s.shearAreaZ, -1, beam.isLinear);

  // What each global displacement of a node moves: the ends' centroids along the beam, their shear
  // centres across it.
  BeamMatrix turned{}, global{};
  for (int end = 0; end < 2; ++end) {
    for (int i = 0; i < 3; ++i) {
      const Vector toShearCentre = axes[1] * shearY + axes[2] * shearZ;
      const Vector arm = beam.offsets[end] + (i == 0 ? Vector{} : toShearCentre);
      const Vector byRotation = cross(arm, axes[i]);
      for (int j = 0; j < 3; ++j) {
        turned[6 * end + i][6 * end + j] = turned[6 * end + i + 3][6 * end + j + 3] = axes[i][j];
        turned[6 * end + i][6 * end + j + 3] = byRotation[j];
      }
    }
  }
  BeamMatrix half{};
  for (int i = 0; i < 12; ++i) {
    for (int j = 0; j < 12; ++j) {
      for (int k = 0; k < 12; ++k) half[i][j] += local[i][k] * turned[k][j];
    }
  }
  for (int i = 0; i < 12; ++i) {
    for (int j = 0; j < 12; ++j) {
      for (int k = 0; k < 12; ++k) global[i][j] += turned[k][i] * half[k][j];
    }
  }
  return global;
}

// --- plates -----------------------------------------------------------------------------------

// A triangle of a plate, by its nodes.
struct Triangle {
  std::array<int, 3> nodes{};
  std::array<Vector, 3> places{};
  Vector normal{};
  double area = 0;
};
inline std::vector<Triangle> trianglesOf(const Frame& frame, const Plate& plate) {
  std::vector<Triangle> triangles;
  for (std::size_t i = 2; i < plate.nodes.size(); ++i) {
    Triangle triangle{.nodes = {plate.nodes[0], plate.nodes[i - 1], plate.nodes[i]}};
    for (int j = 0; j < 3; ++j) triangle.places[j] = frame.nodes.at(triangle.nodes[j]);
    const auto& [a, b, c] = triangle.places;
    const Vector square = cross(b - a, c - a);
    triangle.area = length(square) / 2;
    triangle.normal = unit(square);
    triangles.push_back(triangle);
  }
  return triangles;
}

using PlateMatrix = std::array<std::array<double, 18>, 18>;

// Of constant strain, with a spring of the same order in all other freedoms.
inline PlateMatrix stiffness(const Plate& plate, const Triangle& triangle) {
  const Vector n = triangle.normal, x = unit(plate.x - n * dot(n, plate.x)), y = cross(n, x);
  const auto& [d11, d21, d22, d33] = plate.stiffness;
  const double D[3][3] = {{d11, d21, 0}, {d21, d22, 0}, {0, 0, d33}};
  double B[3][18]{};  // the strains of each displacement
  for (int i = 0; i < 3; ++i) {
    const Vector opposite = triangle.places[(i + 2) % 3] - triangle.places[(i + 1) % 3];
    const double alongX = -dot(opposite, y) / (2 * triangle.area);
    const double alongY = dot(opposite, x) / (2 * triangle.area);
    for (int j = 0; j < 3; ++j) {
      B[0][6 * i + j] = alongX * x[j];
      B[1][6 * i + j] = alongY * y[j];
      B[2][6 * i + j] = alongY * x[j] + alongX * y[j];
    }
  }
  PlateMatrix matrix{};
  for (int i = 0; i < 18; ++i) {
    for (int j = 0; j < 18; ++j) {
      for (int k = 0; k < 3; ++k) {
        for (int m = 0; m < 3; ++m) {
          matrix[i][j] += plate.thickness * triangle.area * B[k][i] * D[k][m] * B[m][j];
        }
      }
      const bool isOneNode = i / 6 == j / 6, isTurning = i % 6 > 2;
      const double direction = isTurning ? (i == j) : j % 6 > 2 ? 0 : n[i % 6] * n[j % 6];
      if (isOneNode) matrix[i][j] += plate.thickness * d11 * direction;
    }
  }
  return matrix;
}

// --- loads ------------------------------------------------------------------------------------

// ARM: from the node to where the force acts.
inline void addForce(Frame& frame, int node, const Vector& arm, const Vector& force) {
  const Vector moment = cross(arm, force);
  for (int i = 0; i < 3; ++i) {
    frame.loads[{node, i}] += force[i];
    frame.loads[{node, i + 3}] += moment[i];
  }
}

// From START to END along the beam, as its first end sees it; below 0 and beyond its length, too.
inline void addLineLoad(Frame& frame, const Beam& beam, double start, double end,
                        const Vector& first, const Vector& last) {
  const Vector axis = frame.nodes.at(beam.nodes[1]) + beam.offsets[1] -
                      frame.nodes.at(beam.nodes[0]) - beam.offsets[0];
  const double span = length(axis);
  const Vector x = unit(axis);
  const auto addPoint = [&](double place, const Vector& load) {
    if (place < 0 || place > span) {  // on a stiff end
      const int near = place < 0 ? 0 : 1;
      const double beyond = place < 0 ? place : place - span;
      addForce(frame, beam.nodes[near], beam.offsets[near] + x * beyond, load);
      return;
    }
    const double s = place / span;
    const Vector along = x * dot(x, load), across = load - along, moment = cross(x, load) * span;
    addForce(frame, beam.nodes[0], beam.offsets[0],
             along * (1 - s) + across * (1 - 3 * s * s + 2 * s * s * s));
    addForce(frame, beam.nodes[1], beam.offsets[1],
             along * s + across * (3 * s * s - 2 * s * s * s));
    for (int i = 0; i < 3; ++i) {
      frame.loads[{beam.nodes[0], i + 3}] += moment[i] * (s - 2 * s * s + s * s * s);
      frame.loads[{beam.nodes[1], i + 3}] += moment[i] * (s * s * s - s * s);
    }
  };
  // Three points of each part are exact (Gauss).
  const double borders[] = {start, std::clamp(0.0, start, end), std::clamp(span, start, end), end};
  for (int part = 0; part < 3; ++part) {
    const double from = borders[part], half = (borders[part + 1] - from) / 2;
    for (const auto& [at, weight] : {std::pair{-std::sqrt(0.6), 5.0 / 9}, std::pair{0.0, 8.0 / 9},
                                     std::pair{std::sqrt(0.6), 5.0 / 9}}) {
      const double place = from + half * (1 + at), share = (place - start) / (end - start);
      addPoint(place, (first * (1 - share) + last * share) * (weight * half));
    }
  }
}

// AT: at each corner, in the direction in which its nodes turn like a screw.
inline void addPressure(Frame& frame, const Plate& plate, const std::vector<double>& at) {
  for (const Triangle& triangle : trianglesOf(frame, plate)) {
    for (const int node : triangle.nodes) {
      const auto corner =
          std::find(plate.nodes.begin(), plate.nodes.end(), node) - plate.nodes.begin();
      addForce(frame, node, {}, triangle.normal * (at[corner] * triangle.area / 3));
    }
  }
}

// How the structure is moved: its mass pulls the other way.
struct Motion {
  Vector acceleration{}, turning{}, centre{};
};
inline void addInertia(Frame& frame, const Motion& motion) {
  const auto add = [&](int node, const Vector& arm, const Vector& mass) {
    const Vector place = frame.nodes.at(node) + arm;
    Vector force = motion.acceleration + cross(motion.turning, place - motion.centre);
    for (int i = 0; i < 3; ++i) force[i] *= -mass[i];
    addForce(frame, node, arm, force);
  };
  for (const Beam& beam : frame.beams) {
    const double span = length(frame.nodes.at(beam.nodes[1]) + beam.offsets[1] -
                               frame.nodes.at(beam.nodes[0]) - beam.offsets[0]);
    const double half = beam.density * beam.section.area * span / 2;
    for (int i = 0; i < 2; ++i) add(beam.nodes[i], beam.offsets[i], {half, half, half});
  }
  for (const Plate& plate : frame.plates) {
    for (const Triangle& triangle : trianglesOf(frame, plate)) {
      const double third = plate.density * plate.thickness * triangle.area / 3;
      for (const int node : triangle.nodes) add(node, {}, {third, third, third});
    }
  }
  for (const auto& [node, mass] : frame.masses) add(node, {}, mass);
}

// Of all nodes that have beams or plates.
inline Displacements displacementsOf(const Frame& frame) {
  std::map<int, int> places;
  for (const Beam& beam : frame.beams) {
    for (const int node : beam.nodes) places.try_emplace(node, 6 * static_cast<int>(places.size()));
  }
  for (const Plate& plate : frame.plates) {
    for (const int node : plate.nodes)
      places.try_emplace(node, 6 * static_cast<int>(places.size()));
  }
  const std::size_t size = 6 * places.size();
  std::vector<std::vector<double>> equations(size, std::vector<double>(size + 1));
  // Any element's stiffness, with six freedoms at each of its nodes.
  const auto add = [&](const auto& nodes, const auto& matrix) {
    for (std::size_t i = 0; i < 6 * nodes.size(); ++i) {
      for (std::size_t j = 0; j < 6 * nodes.size(); ++j) {
        equations[places[nodes[i / 6]] + i % 6][places[nodes[j / 6]] + j % 6] += matrix[i][j];
      }
    }
  };
  for (const Beam& beam : frame.beams) {
    add(beam.nodes,
        stiffness(beam, {frame.nodes.at(beam.nodes[0]), frame.nodes.at(beam.nodes[1])}));
  }
  for (const Plate& plate : frame.plates) {
    for (const Triangle& triangle : trianglesOf(frame, plate)) {
      add(triangle.nodes, stiffness(plate, triangle));
    }
  }
  for (const auto& [freedom, load] : frame.loads) {
    equations[places.at(freedom.first) + freedom.second][size] += load;
  }
  for (const auto& [freedom, displacement] : frame.supports) {
    const int row = places.at(freedom.first) + freedom.second;
    std::fill(equations[row].begin(), equations[row].end(), 0.0);
    equations[row][row] = 1;
    equations[row][size] = displacement;
  }
  for (std::size_t i = 0; i < size; ++i) {
    std::size_t pivot = i;
    for (std::size_t row = i; row < size; ++row) {
      if (std::abs(equations[row][i]) > std::abs(equations[pivot][i])) pivot = row;
    }
    std::swap(equations[i], equations[pivot]);
    for (std::size_t row = 0; row < size; ++row) {
      const double factor = row == i ? 0 : equations[row][i] / equations[i][i];
      for (std::size_t j = i; factor != 0 && j <= size; ++j) {
        equations[row][j] -= factor * equations[i][j];
      }
    }
  }
  Displacements displacements;
  for (const auto& [node, place] : places) {
    for (int i = 0; i < 6; ++i) {
      displacements[node][i] = equations[place + i][size] / equations[place + i][place + i];
    }
  }
  return displacements;
}

}  // namespace quandel::frames
