/*
 * Computes with 4 by 4 matrices and takes points between user, window, normalized and raster
 * coordinates. USRWIN works through the shared KRNSTA.primitive.point, which TRNPNT multiplies by
 * the view matrix; WINUSR goes back with an inverse that it keeps in KRNSTA.view. WINNDC, DEVMAT,
 * WINOUT and WINCUT read the bounds, extents and centres stored there, so window and viewport have
 * to be set before. The entry routines ask ENTCHK first and leave their results untouched when it
 * refuses.
 */
#include "graphics/kernel/transformations.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <utility>

#include "graphics/kernel/devices.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

constexpr int singularMatrix = 503;

enum TransformationRoutine { savtrn = 34, winndc = 248, winusr = 249, usrwin = 250 };

// Row and column from 0.
template <class Elements>
auto& at(Elements& matrix, std::size_t row, std::size_t column) {
  // Matrices are stored by columns: row 0 of column 3, the shift in x, is element 12.
  return matrix[column * 4 + row];
}

float& coordinate(HomogeneousPoint& point, int axis) {
  return axis == 0 ? point.x : axis == 1 ? point.y : point.z;
}
float coordinate(const HomogeneousPoint& point, int axis) {
  return axis == 0 ? point.x : axis == 1 ? point.y : point.z;
}

// Divides each column, and each row whose largest element is below 1, by its largest element.
struct Equilibration {
  std::array<float, 4> rows = {1, 1, 1, 1}, columns = {1, 1, 1, 1};

  explicit Equilibration(TransformMatrix& m) {
    for (std::size_t column = 0; column < 4; ++column) {
      float largest = 0;
      for (std::size_t row = 0; row < 4; ++row)
        largest = std::max(largest, std::abs(at(m, row, column)));
      // A column of zeros keeps the factor 1 instead of being divided by zero; MATINV then finds
      // no pivot for it.
      if (!(largest > 0)) continue;
      columns[column] = largest;
      for (std::size_t row = 0; row < 4; ++row) at(m, row, column) /= largest;
    }
    for (std::size_t row = 0; row < 4; ++row) {
      float largest = 0;
      for (std::size_t column = 0; column < 4; ++column)
        largest = std::max(largest, std::abs(at(m, row, column)));
      // After the columns no element exceeds 1, so a row either has a 1 already or is raised to
      // it. A last row 0 0 0 1 whose column was divided by 3 gets the factor 1/3.
      if (!(largest > 0 && largest < 1)) continue;
      rows[row] = largest;
      for (std::size_t column = 0; column < 4; ++column) at(m, row, column) /= largest;
    }
  }

  // Rows and columns change places in an inverse, so the column factors now divide the rows and
  // the row factors the columns.
  void undoOnInverse(TransformMatrix& inverse) const {
    for (std::size_t column = 0; column < 4; ++column)
      for (std::size_t row = 0; row < 4; ++row)
        at(inverse, row, column) /= columns[row] * rows[column];
  }
};

void swapRows(TransformMatrix& m, std::size_t a, std::size_t b) {
  for (std::size_t column = 0; column < 4; ++column) std::swap(at(m, a, column), at(m, b, column));
}
void swapColumns(TransformMatrix& m, std::size_t a, std::size_t b) {
  for (std::size_t row = 0; row < 4; ++row) std::swap(at(m, row, a), at(m, row, b));
}

// One step of the elimination, with the pivot on the diagonal.
void eliminate(TransformMatrix& m, std::size_t k) {
  // The inverse grows in the place of the matrix: the 1 put in for the pivot becomes 1 / pivot in
  // the division below.
  const float pivot = std::exchange(at(m, k, k), 1.0F);
  for (std::size_t column = 0; column < 4; ++column) at(m, k, column) /= pivot;
  for (std::size_t row = 0; row < 4; ++row) {
    if (row == k) continue;
    // The 0 put in here becomes -factor / pivot: with pivot 4 and factor 8 it ends as -2, the
    // element of the inverse.
    const float factor = std::exchange(at(m, row, k), 0.0F);
    for (std::size_t column = 0; column < 4; ++column)
      at(m, row, column) -= factor * at(m, k, column);
  }
}

}  // namespace

HomogeneousPoint VECMAT(const HomogeneousPoint& V, const TransformMatrix& M) {
  const std::array<float, 4> from = {V.x, V.y, V.z, V.w};
  std::array<float, 4> to{};
  for (std::size_t column = 0; column < 4; ++column) {
    if (from[column] == 0) continue;  // adds nothing, whatever the column holds
    for (std::size_t row = 0; row < 4; ++row) to[row] += from[column] * at(M, row, column);
  }
  return {to[0], to[1], to[2], to[3]};
}

TransformMatrix MATPRD(const TransformMatrix& P, const TransformMatrix& Q) {
  TransformMatrix product{};
  for (std::size_t column = 0; column < 4; ++column) {
    for (std::size_t k = 0; k < 4; ++k) {
      for (std::size_t row = 0; row < 4; ++row) {
        // Zeros of P are passed over, since zero times an infinite element of Q would make the sum
        // not a number.
        if (at(P, row, k) != 0) at(product, row, column) += at(P, row, k) * at(Q, k, column);
      }
    }
  }
  return product;
}

// Inverts a scaled copy in place, taking the largest remaining element as pivot in each step. The
// scaling lets one limit for the pivot serve matrices of very different sizes.
std::optional<TransformMatrix> MATINV(const TransformMatrix& M) {
  constexpr float leastPivot = 1e-6F;
  TransformMatrix m = M;
  const Equilibration equilibration(m);
  std::array<std::size_t, 4> pivotRow{}, pivotColumn{};
  for (std::size_t k = 0; k < 4; ++k) {
    // Below any absolute value, so that even a remainder of zeros sets a pivot position before it
    // is refused.
    float largest = -1;
    for (std::size_t column = k; column < 4; ++column) {
      for (std::size_t row = k; row < 4; ++row) {
        if (std::abs(at(m, row, column)) <= largest) continue;
        largest = std::abs(at(m, row, column));
        pivotRow[k] = row;
        pivotColumn[k] = column;
      }
    }
    // The rows 1 2 and 2 4 become equal by the scaling, the first step leaves zeros, and the
    // matrix is refused here.
    if (!(largest > leastPivot) || !std::isfinite(largest)) return std::nullopt;
    swapRows(m, k, pivotRow[k]);
    swapColumns(m, k, pivotColumn[k]);
    eliminate(m, k);
  }
  // The exchanges are undone last to first, with rows and columns swapped, because the inverse has
  // them the other way round. This comes before the factors, which belong to the original
  // positions.
  for (std::size_t k = 4; k-- > 0;) {
    swapRows(m, k, pivotColumn[k]);
    swapColumns(m, k, pivotRow[k]);
  }
  equilibration.undoOnInverse(m);
  return m;
}

void TRNPNT() { KRNSTA.primitive.point = VECMAT(KRNSTA.primitive.point, KRNSTA.view.matrix); }

TransformMatrix PLNROT(float NX, float NY, float NZ) {
  constexpr int illegalValue = 113;
  TransformMatrix m = identityMatrix;
  const float length = std::hypot(NX, NY, NZ);
  // Written so that a direction that is not a number is refused like one that is too short.
  if (!(length > KRNSTA.view.tolerance)) {
    ERRREC(illegalValue, 0);
    return m;
  }
  const float ux = NX / length, uy = NY / length, uz = NZ / length;
  const auto setRow = [&](std::size_t row, float x, float y, float z) {
    at(m, row, 0) = x;
    at(m, row, 1) = y;
    at(m, row, 2) = z;
  };
  setRow(2, ux, uy, uz);
  const float f = std::hypot(NX, NZ);
  // The first row is level and at right angles to the direction, which needs a division by f. For
  // a direction almost along y, f vanishes, so the x axis is kept instead.
  if (f / length >= 1e-5F) {
    setRow(0, NZ / f, 0, -NX / f);
    setRow(1, -uy * NX / f, uz * NZ / f + ux * NX / f, -uy * NZ / f);
  } else {
    setRow(1, 0, uz, -uy);
  }
  return m;
}

TransformMatrix DEVMAT() {
  const DeviceSurface surface = deviceSurface();
  const ViewState& view = KRNSTA.view;
  TransformMatrix m = identityMatrix;
  const auto setAxis = [&](std::size_t axis, float step) {
    // A step of 0.001 as it is stored makes 999.9999 points.
    const float points = std::trunc(1 / step + 0.01F);
    const float size = view.viewport[2 * axis], centre = view.viewport[2 * axis + 1];
    const float extent = view.window[2 * axis], middle = view.window[2 * axis + 1];
    const float scale = points * size / extent;
    at(m, axis, axis) = scale;
    // Puts the lower window edge on the lower viewport edge. For a window from 0 to 10, a viewport
    // of size 0.5 around 0.75 and 16000 points, the scale is 800 and the shift 12000 - 4000 =
    // 8000.
    at(m, axis, 3) = points * centre - points * size / 2 - scale * (middle - extent / 2);
  };
  setAxis(0, surface.stepX);
  setAxis(1, surface.stepY);
  return m;
}

// The point must already be divided by its w, which is not looked at. A point on a boundary counts
// as inside.
int WINOUT(const HomogeneousPoint& POINT) {
  const auto& [xmin, xmax, ymin, ymax, zmin, zmax] = KRNSTA.view.bounds;
  int code = POINT.x > xmax ? 2 : POINT.x < xmin ? 1 : 0;
  if (POINT.y < ymin) code += 4;
  if (POINT.y > ymax) code += 8;
  if (KRNSTA.view.dimensions == 2) return code;
  if (POINT.z < zmin) code += 16;
  if (POINT.z > zmax) code += 32;
  return code;
}

void WINCUT(HomogeneousPoint& A, const HomogeneousPoint& B, int CODE) {
  // Code 5 has its highest bit at 2, the index of ymin in the bounds.
  const int plane = std::bit_width(static_cast<unsigned>(CODE)) - 1;  // from 0
  if (plane < 0 || plane > 5) return;
  const int axis = plane / 2;
  const float bound = KRNSTA.view.bounds[plane];
  const HomogeneousPoint old = A;
  // Both products of two floats are exact: the ends may lie as far away as they like.
  const double a = coordinate(old, axis), b = coordinate(B, axis);
  // The cut coordinate gets the bound itself, so that rounding cannot leave it outside. From (-2,
  // -1, 0) to (2, 1, 4) at y = 0, z becomes (0 * 1 + 4 * 1) / 2 = 2. Adding 0.0 turns a negative
  // zero into a plain one. The ends must differ along the axis.
  for (int other = 0; other < 3; ++other) {
    const double atA = coordinate(old, other), atB = coordinate(B, other);
    coordinate(A, other) =
        other == axis
            ? bound
            : static_cast<float>((atA * b - atB * a + bound * (atB - atA)) / (b - a) + 0.0);
  }
}

void SAVTRN(std::array<float, 16>& MATRIX) {
  if (ENTCHK(savtrn, EntryState::any)) MATRIX = KRNSTA.view.matrix;
}

void USRWIN(float UX, float UY, float UZ, float& WX, float& WY, float& WZ) {
  if (!ENTCHK(usrwin, EntryState::any)) return;
  HomogeneousPoint& point = KRNSTA.primitive.point;
  point = {UX, UY, UZ, 1};
  if (KRNSTA.view.matrixActive) TRNPNT();
  WX = point.x / point.w;
  WY = point.y / point.w;
  WZ = point.z / point.w;
}

void WINNDC(float WX, float WY, float WZ, float& NX, float& NY, float& NZ) {
  if (!ENTCHK(winndc, EntryState::any)) return;
  const ViewState& view = KRNSTA.view;
  const auto convert = [&](std::size_t axis, float w) {
    // With a window from 0 to 10 and a viewport of 0.5 around 0.25, 10 gives (1 - 0.5) * 0.5 +
    // 0.25 = 0.5.
    return ((w - view.bounds[2 * axis]) / view.window[2 * axis] - 0.5F) * view.viewport[2 * axis] +
           view.viewport[2 * axis + 1];
  };
  NX = convert(0, WX);
  NY = convert(1, WY);
  NZ = convert(2, WZ);
}

void WINUSR(int NEW, float WX, float WY, float WZ, float& UX, float& UY, float& UZ) {
  if (!ENTCHK(winusr, EntryState::any)) return;
  // With 0 the inverse of an earlier call is used again, so a caller passes 1 after the matrix has
  // changed. A singular matrix leaves the stored inverse as it was.
  if (checkedArgument(1, NEW, 0, 1) == 1) {
    const std::optional<TransformMatrix> inverse = MATINV(KRNSTA.view.matrix);
    if (!inverse) return ERRREC(singularMatrix, -1);
    KRNSTA.view.inverse = *inverse;
  }
  const HomogeneousPoint user = VECMAT({WX, WY, WZ, 1}, KRNSTA.view.inverse);
  UX = user.x / user.w;
  UY = user.y / user.w;
  UZ = user.z / user.w;
}

}  // namespace quandel
