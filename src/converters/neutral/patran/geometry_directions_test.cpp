#include "converters/neutral/patran/geometry_directions.h"

#include "converters/neutral/patran/geometry_tables.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Point = std::array<float, 3>;

class NeutralGeometry : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  static std::string reals(const std::vector<double>& values) {
    std::string cards;
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (i > 0 && i % 5 == 0) cards += "\n";
      cards += exponentColumns(values[i], 16, 9);
    }
    return cards + "\n";
  }
  static std::string integers(std::initializer_list<int> values, int width = 8) {
    std::string card;
    for (const int value : values) card += integerColumns(value, width);
    return card + "\n";
  }
};

// A patch in the plane x = 0 whose parameters run along y and z, and one quadrilateral on it.
TEST_F(NeutralGeometry, OfTheGeometryUnderAnElement) {
  for (const int number : {10, 20, 30, 40}) READ.addNode(number, {number, 6, {}});
  READ.addElement(70, {70, 24});
  READ.addElement(71, {71, 24});
  // Corner values, then slopes: y is the first parameter, z twice the second.
  std::vector<double> patch(48, 0);
  const auto set = [&](std::size_t component, std::size_t along0, std::size_t along1,
                       double value) { patch[16 * component + 4 * along1 + along0] = value; };
  for (const std::size_t end : {0U, 1U}) {
    set(1, 1, end, 1);  // y = 1 at the end of the first parameter
    set(1, 2, end, 1);
    set(1, 3, end, 1);
    set(2, end, 1, 2);  // z = 2 at the end of the second one
    set(2, end, 2, 2);
    set(2, end, 3, 2);
  }
  std::string cards = reals(patch);
  cards.back() = ' ';  // integers stand behind the last three
  EXPECT_EQ(readPacket(READ, "33" + integers({5, 0, 10}) + cards + "\n", NEUB34), 0);

  std::string table =
      "43" + integers({5, 0, 9}) + "\n\n\n\n" + integers({0, 0, 0, 0, 0, 0, 0, 0, 0, 4});
  const double corners[4][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  for (int i = 0; i < 4; ++i) {
    table += exponentColumns(corners[i][0], 16, 9) + exponentColumns(corners[i][1], 16, 9) +
             exponentColumns(0, 16, 9) + integers({0, -10 * (i + 1)});
  }
  EXPECT_EQ(readPacket(READ, table, NEUB44), 0) << messages.text();

  // Two elements of 5 numbers each fill one card.
  READ.leaveOutElement(72);
  EXPECT_EQ(readPacket(READ,
                       "45" + integers({0, 2, 3}) + integers({0, 5}) + integers({5, 0, 0, 0, 3}) +
                           integers({1, 2, 3, 4, -70, 4, 3, 2, 1, 72}),
                       PAGP45),
            0)
      << messages.text();

  const NodeOrder order{1, 2, 4, 3};
  ElementOnGeometry geometry;
  ASSERT_EQ(NEUBHX(READ, 1, order, geometry), 0) << messages.text();
  EXPECT_EQ(geometry.kind, patchGeometry);
  EXPECT_EQ(geometry.parameters[3], (Point{1, 1, 0}));  // the third of the file
  Directions found{};
  ASSERT_EQ(NEUBHT(Point{0.5, 0.5, 0}, geometry.kind, geometry.coefficients, found), 0);
  const Directions expected{0, 1, 0, 0, 0, 1, 1, 0, 0};
  for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-5) << i;

  EXPECT_EQ(NEUBHX(READ, 2, order, geometry), 1);
  EXPECT_TRUE(messages.has("with element (CFEG table data is missing)"));
  const std::vector<float> point(48, 0);
  EXPECT_EQ(NEUBHT(Point{}, patchGeometry, point, found), 1);
  EXPECT_EQ(found, globalDirections);
}

TEST_F(NeutralGeometry, DamagedGeometryTablesAreRefused) {
  READ.addNode(10, {10, 6, {}});
  READ.addElement(70, {70, 24});
  const auto table = [](int size, int kind) {
    return "45" + integers({0, 1, 3}) + integers({0, 5}) + integers({size, 0, 0, 0, kind}) +
           integers({9, 70});
  };
  EXPECT_EQ(readPacket(READ, table(22, 3), PAGP45), fatalInconsistency);
  EXPECT_EQ(readPacket(READ, table(2, 7), PAGP45), fatalInconsistency);
  ASSERT_EQ(readPacket(READ, table(2, 4), PAGP45), 0);
  ElementOnGeometry geometry;
  EXPECT_EQ(NEUBHX(READ, 1, {}, geometry), -1);  // the hyperpatch is not there
  READ.geometries[hyperpatchGeometry][5].coefficients.resize(192);
  EXPECT_EQ(NEUBHX(READ, 1, {}, geometry), -1);  // nor is entry 9
  EXPECT_TRUE(messages.has("on HYPERPATCH  id       5 for internal node        9"));
}

}  // namespace
}  // namespace quandel
