/*
 * Builds axes from three points, puts them into a stress point record and returns for each point
 * the turn from the old axes to the new ones. LOCAXS takes the layout from the record, copies the
 * old axes, then computes and stores the new ones. isWhole has to accept the record first, since
 * LOCAXS walks its grid without looking for the end. Numbers 1 and 8 of the record, its length and
 * its count of systems, stay as they were; the caller sets them from NNEW.
 */
#include "operations/transform/point_axes.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "operations/transform/matrix_kernels.h"

namespace quandel {
namespace {

using Point = std::span<const float>;

constexpr Matrix3 identity = {1, 0, 0, 0, 1, 0, 0, 0, 1};
constexpr std::size_t systemLength = 9;

// Unit vectors e1 from the origin to the first point, e2 on the side of the second one, e3.
std::optional<Matrix3> axesOf(Point origin, Point first, Point second) {
  constexpr float tolerance = 1.0E-5F;
  std::array<float, 12> rows{};  // the vectors are the rows of a 3 x 3 matrix
  if (LOCSYS(origin, first, second, tolerance, rows) != 0) return {};
  Matrix3 axes{};
  // Turns rows into columns: the third component of e2 moves from rows[7] to axes[5].
  for (std::size_t vector = 0; vector < 3; ++vector) {
    for (std::size_t i = 0; i < 3; ++i) axes[3 * vector + i] = rows[3 * i + vector];
  }
  return axes;
}

// For a cylinder, e1 runs along the axis and e2 from the axis towards the point. Moving the first
// vector to the end is a cyclic change, so the axes stay right-handed.
std::optional<Matrix3> axesAt(int kind, Point point, Point p1, Point p2, Point p3) {
  if (kind == sphericalSystem) return axesOf(p1, point, p3);
  std::optional<Matrix3> axes = axesOf(p1, p2, point);  // axial, radial, circumferential
  if (axes) std::ranges::rotate(*axes, axes->begin() + 3);
  return axes;
}

// The axes in the record, as they are before it is changed.
class StoredAxes {
 public:
  StoredAxes(const Record& record, const StressPointLayout& layout) {
    for (int i = 0; i < layout.systems; ++i) {
      Matrix3& axes = systems_.emplace_back();
      for (std::size_t k = 0; k < systemLength; ++k)
        axes[k] = record.number(layout.base() + systemLength * i + k + 1);
    }
  }
  // Of point p, counted from 0. Those of the superelement when the record has none.
  const Matrix3& of(std::size_t p) const {
    return systems_.empty() ? identity : systems_[systems_.size() == 1 ? 0 : p];
  }
  Matrix3 turnedTo(const Matrix3& axes, std::size_t p) const {
    if (systems_.empty()) return axes;
    Matrix3 T{};
    // Element (i, j) of T is old axis i times new axis j, hence T = old^T new.
    MTMUL3(of(p), 3, 3, 3, axes, T, 1);
    return T;
  }

 private:
  std::vector<Matrix3> systems_;
};

constexpr std::string_view undefined = "LOCAL COORDINATE SYSTEM UNDEFINED.";

void storeAxes(Record& record, const StressPointLayout& layout, std::size_t p,
               const Matrix3& axes) {
  for (std::size_t k = 0; k < systemLength; ++k)
    record.set(layout.base() + systemLength * p + k + 1, axes[k]);
}

}  // namespace

StressPointLayout stressPointLayout(const Record& points) {
  const int packed = std::max(points.integer(7), 0);
  // A packed 40101 means 4 * 1 * 1 = 4 places.
  const long long places =
      static_cast<long long>(packed / 10000) * (packed / 100 % 100) * (packed % 100);
  // No record is as long as to have more.
  return {std::max(points.integer(6), 0),
          static_cast<int>(std::min<long long>(places, points.length())),
          std::max(points.integer(8), 0)};
}

bool isWhole(const Record& pointRecord) {
  const StressPointLayout layout = stressPointLayout(pointRecord);
  // Comes before base(), which multiplies the number of points by 3 as an int.
  if (layout.points < 1 || layout.points > layout.places) return false;
  if (layout.systems > 1 && layout.systems != layout.points) return false;
  if (layout.base() + systemLength * layout.systems >
      static_cast<std::size_t>(pointRecord.length()))
    return false;
  int points = 0;
  std::size_t place = layout.firstPlace;
  for (int i = 0; i < layout.places; ++i) {
    // A place with a point takes four numbers, the point's own and three coordinates; an empty one
    // takes one.
    const bool hasPoint = pointRecord.number(place) >= 0;
    points += hasPoint ? 1 : 0;
    place += hasPoint ? 4 : 1;
  }
  return points == layout.points;
}

void LOCAXS(int IELEM, int KIND, int NSP, int& NLOC, std::span<const float> P1,
            std::span<const float> P2, std::span<const float> P3, Record& REC, int& NNEW,
            std::vector<Matrix3>& TMAT) {
  const StressPointLayout layout = stressPointLayout(REC);
  // Has to be a copy: with one old system, the new axes of the first point overwrite numbers that
  // the other points still need.
  const StoredAxes stored(REC, layout);
  const std::size_t points = std::max(NSP, 0);
  NLOC = layout.systems;
  TMAT.assign(points, identity);

  if (KIND == cartesianSystem) {
    const std::optional<Matrix3> axes = axesOf(P1, P2, P3);
    NNEW = axes ? 1 : NLOC;
    if (!axes) return say(asError, {undefined, "Local axes unchanged for element $$$$$$$$"}, IELEM);
    // One new system, but a turn for each point, since the old axes may differ from point to
    // point.
    for (std::size_t p = 0; p < points; ++p) TMAT[p] = stored.turnedTo(*axes, p);
    storeAxes(REC, layout, 0, *axes);
    return;
  }

  std::size_t place = layout.firstPlace;
  // The search for the next place that is not negative ends because isWhole has counted the
  // points.
  for (std::size_t p = 0; p < points; ++p) {
    while (REC.number(place) < 0) ++place;
    const std::array<float, 3> X = {REC.number(place + 1), REC.number(place + 2),
                                    REC.number(place + 3)};
    place += 4;
    const std::optional<Matrix3> axes = axesAt(KIND, X, P1, P2, P3);
    if (axes) {
      TMAT[p] = stored.turnedTo(*axes, p);
    } else if (KIND == cylindricalSystem) {
      say(asError, {undefined, "Original axes will remain."});
    } else {
      say(asError, {undefined, "Local axes unchanged for point.$$$"}, p + 1);
    }
    // Stored even without new axes: NNEW counts one system for each point, so a shared old one has
    // to be written out. TMAT stays the identity there.
    storeAxes(REC, layout, p, axes ? *axes : stored.of(p));
  }
  NNEW = NSP;
}

}  // namespace quandel
