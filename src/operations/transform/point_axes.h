// point_axes.h: the axes of a cartesian, cylindrical or spherical system at each stress point.
#pragma once
#include <array>
#include <span>
#include <vector>

#include "database/results/record.h"

namespace quandel {

// A 3 x 3 matrix by columns. As axes: the columns are their unit vectors.
using Matrix3 = std::array<float, 9>;

enum SystemKind : int { noSystem = 0, cartesianSystem, cylindricalSystem, sphericalSystem };

// An RDPOINTS record, number by number: the grid of the element's stress points, then the axes to
// which stored results refer.
struct StressPointLayout {
  int points = 0;   // NSP
  int places = 0;   // of the grid; one without a stress point is a single -1
  int systems = 0;  // NLOC: 0, 1 for the whole element, or one for each point
  std::size_t firstPlace = 10;
  std::size_t base() const {  // the axes begin behind this number
    return 9 + 3 * points + static_cast<std::size_t>(places);
  }
};
StressPointLayout stressPointLayout(const Record& points);
// Whether the record holds all that its layout tells.
bool isWhole(const Record& pointRecord);

// Puts the axes of a system into the RDPOINTS record in place of those that it has: NLOC were
// there, NNEW are there now. TMAT returns for each point the matrix T that takes a stress tensor S
// from the old axes to the new ones, T^T S T. KIND: P1, P2, P3 are
//   cartesian    the origin, a point on the first axis, one on the side of the second axis
//   cylindrical  a point on the axis, a second one; the axes are radial, circumferential, axial
//   spherical    the centre, not used, a point towards the pole; the axes are radial, meridional
//   and
//                their cross product
// A point without such axes, as one on the axis of a cylinder, keeps its own, and the user is told.
void LOCAXS(int IELEM, int KIND, int NSP, int& NLOC, std::span<const float> P1,
            std::span<const float> P2, std::span<const float> P3, Record& REC, int& NNEW,
            std::vector<Matrix3>& TMAT);

}  // namespace quandel
