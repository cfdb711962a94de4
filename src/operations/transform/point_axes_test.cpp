/*
 * Checks LOCAXS and isWhole on records built number by number. The fixture keeps one record:
 * place() fills it, turn() calls LOCAXS and then sets the new length and number of systems as a
 * caller has to. A second turn() therefore starts from the axes that the first one stored.
 */
#include "operations/transform/point_axes.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

constexpr Matrix3 identity = {1, 0, 0, 0, 1, 0, 0, 0, 1};
constexpr Matrix3 quarter = {0, 1, 0, -1, 0, 0, 0, 0, 1};  // axes y, -x, z

class PointAxes : public testing::Test {
 protected:
  CapturedOutput output;
  Record record;
  std::vector<Matrix3> turns;
  int before = -1, now = -1;

  PointAxes() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }
  // An element with these points and two places without any behind the first one.
  void place(const std::vector<Numbers>& points, const std::vector<Matrix3>& systems = {}) {
    const auto count = static_cast<int>(points.size());
    // Number 7 packs the grid: four points give 60101, that is 6 * 1 * 1 places. Number 1, the
    // length, is set at the end, when it is known.
    Numbers numbers = {0,
                       1,
                       7,
                       0,
                       24,
                       static_cast<float>(count),
                       static_cast<float>(10000 * (count + 2) + 101),
                       static_cast<float>(systems.size()),
                       0};
    for (std::size_t p = 0; p < points.size(); ++p) {
      numbers.push_back(static_cast<float>(p + 1));
      numbers.insert(numbers.end(), points[p].begin(), points[p].end());
      if (p == 0) numbers.insert(numbers.end(), 2, -1.0F);
    }
    for (const Matrix3& system : systems)
      numbers.insert(numbers.end(), system.begin(), system.end());
    record = Record(numbers.size());
    for (std::size_t i = 0; i < numbers.size(); ++i) record.set(i + 1, numbers[i]);
    record.set(1, static_cast<double>(numbers.size()));
  }
  void turn(int kind, const Numbers& p1, const Numbers& p2, const Numbers& p3) {
    ASSERT_TRUE(isWhole(record));
    LOCAXS(7, kind, stressPointLayout(record).points, before, p1, p2, p3, record, now, turns);
    // base() does not depend on the number of systems. Four points on six places: 9 + 12 + 6 = 27,
    // and 63 with four systems.
    record.set(1, static_cast<double>(stressPointLayout(record).base()) + 9.0 * now);
    record.set(8, now);
  }
  Matrix3 stored(int system) const {
    Matrix3 axes{};
    const std::size_t first =
        stressPointLayout(record).base() + 9 * static_cast<std::size_t>(system - 1);
    for (std::size_t k = 0; k < axes.size(); ++k) axes[k] = record.number(first + k + 1);
    return axes;
  }
};

TEST_F(PointAxes, CylinderHasRadialCircumferentialAndAxialDirections) {
  place({{2, 0, 5}, {0, 3, 1}, {0, 0, 4}, {-3, 0, 0}});
  turn(cylindricalSystem, {0, 0, 0}, {0, 0, 2}, {});
  EXPECT_EQ(before, 0);
  EXPECT_EQ(now, 4);
  // The second point lies towards y, so its radial axis is y and its circumferential one -x. No
  // axes were stored before, so each turn equals the new axes.
  EXPECT_EQ(turns,
            (std::vector<Matrix3>{identity, quarter, identity, {-1, 0, 0, 0, -1, 0, 0, 0, 1}}));
  for (int p = 1; p <= 4; ++p) EXPECT_EQ(stored(p), turns[p - 1]);
  EXPECT_TRUE(output.has("Original axes will remain.")) << "the third point lies on the axis";
}

TEST_F(PointAxes, SphereHasRadialAndMeridionalDirections) {
  place({{2, 1, 1}, {1, 1, 5}});
  turn(sphericalSystem, {1, 1, 1}, {}, {1, 1, 2});
  // Radial is x, the pole lies towards z, and x cross z is -y. The second point lies on the line
  // to the pole and has no meridional direction.
  EXPECT_EQ(turns[0], (Matrix3{1, 0, 0, 0, 0, 1, 0, -1, 0}));
  EXPECT_EQ(turns[1], identity);
  EXPECT_TRUE(output.has("Local axes unchanged for point")) << output.text();
}

TEST_F(PointAxes, AxesThatResultsHaveAlreadyAreTurnedOn) {
  // One system for all points: from y, -x, z to the axes of a cylinder.
  place({{2, 0, 5}, {0, 3, 1}, {0, 0, 4}}, {quarter});
  turn(cylindricalSystem, {0, 0, 0}, {0, 0, 1}, {});
  EXPECT_EQ(before, 1);
  // The transpose of quarter, as the new axes of the first point are the identity.
  const Matrix3 back = {0, -1, 0, 1, 0, 0, 0, 0, 1};
  EXPECT_EQ(turns, (std::vector<Matrix3>{back, identity, identity}));
  EXPECT_EQ(stored(1), identity);
  EXPECT_EQ(stored(2), quarter);
  EXPECT_EQ(stored(3), quarter) << "on the axis: as it was";

  // One system for each point, to one for all.
  turn(cartesianSystem, {0, 0, 0}, {0, 5, 0}, {-1, 0, 0});
  EXPECT_EQ(now, 1);
  // The old axes were identity, quarter, quarter and the new ones are quarter, so just the first
  // point turns.
  EXPECT_EQ(turns, (std::vector<Matrix3>{quarter, identity, identity}));
  EXPECT_EQ(stored(1), quarter);

  // The third point lies on the first axis and gives no side for the second one.
  turn(cartesianSystem, {0, 0, 0}, {0, 5, 0}, {0, 1, 0});
  EXPECT_EQ(turns, (std::vector<Matrix3>(3, identity)));
  EXPECT_EQ(stored(1), quarter);
  EXPECT_TRUE(output.has("Local axes unchanged for element        7")) << output.text();
}

TEST_F(PointAxes, RecordThatIsShorterThanItTellsIsNotWhole) {
  place({{2, 0, 5}, {0, 3, 1}}, {identity});
  EXPECT_TRUE(isWhole(record));
  // Two systems would end at 19 + 18 = 37, but the record has 28 numbers.
  record.set(8, 2);
  EXPECT_FALSE(isWhole(record)) << "a system is missing";
  record.set(8, 0);
  // 0 and 10101 give fewer places than there are points. 999999 is cut to 28 places, the record's
  // length, which puts base() at 9 + 6 + 28 = 43, behind the end.
  for (const int grid : {0, 10101, 999999}) {
    record.set(7, grid);
    EXPECT_FALSE(isWhole(record)) << grid;
  }
}

}  // namespace
}  // namespace quandel
