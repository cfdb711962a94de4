// frame_solver.h: the displacements of a frame of straight beams. Tests solve one structure as two
// programs describe it: their numbers mean the same when the displacements are the same.
#pragma once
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
  double youngsModulus = 0, shearModulus = 0;
  // It stays straight, as an element with linear shape functions does.
  bool isLinear = false;
};

using Freedom = std::pair<int, int>;  // a node, and 0 to 5
struct Frame {
  std::map<int, Vector> nodes;
  std::vector<Beam> beams;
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

// Of all nodes that have beams.
inline Displacements displacementsOf(const Frame& frame) {
  std::map<int, int> places;
  for (const Beam& beam : frame.beams) {
    for (const int node : beam.nodes) places.try_emplace(node, 6 * static_cast<int>(places.size()));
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
