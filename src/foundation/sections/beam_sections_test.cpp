/*
 * Checks the section routines against results obtained without them. Area, inertias, moduli, first
 * moments and centroids are integrated in double precision over rectangles that make up the same
 * section, while torsion, shear areas and the shear centre are compared with tabled numbers. The
 * routines share one signature, so a table row can hold the routine beside its fields and expected
 * result. The last test covers empty input and a property vector that is too short.
 */
#include "foundation/sections/beam_sections.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

namespace quandel {
namespace {

using Routine = void (*)(std::span<const float>, std::span<float>);
using Properties = std::array<float, sectionPropertyCount>;

// The tolerance is relative for large values and absolute near zero: an expected 0 may be off by
// 2e-5, an expected 181.5667 by about 0.0037. A purely relative one would let nothing but an exact
// 0 pass for a symmetric section.
void expectClose(double actual, double expected, const char* what) {
  EXPECT_NEAR(actual, expected, 2e-5 * (std::abs(expected) + 1)) << what;
}

// Area properties integrated over the rectangles that a section consists of.
struct Rectangle {
  // The edges must be in rising order, since a swapped pair makes the area negative and upsets
  // each sum built on it. The rectangles of one section must not overlap either, or the overlap
  // counts twice.
  double y0, y1, z0, z1;
  double area() const { return (y1 - y0) * (z1 - z0); }
};

// The first pass finds the centroid and the outermost edges, and the second takes moments about
// that centroid, so the two cannot be merged. For the L of 6 x 2 and 1 x 8 the area is 12 + 8 =
// 20, yc = 40 / 20 = 2 and zc = 60 / 20 = 3.
void expectAreaProperties(const Properties& p, const std::vector<Rectangle>& parts) {
  double area = 0, yc = 0, zc = 0, top = -1e9, bottom = 1e9;
  for (const Rectangle& r : parts) {
    area += r.area();
    yc += r.area() * (r.y0 + r.y1) / 2;
    zc += r.area() * (r.z0 + r.z1) / 2;
    top = std::max(top, r.z1);
    bottom = std::min(bottom, r.z0);
  }
  yc /= area;
  zc /= area;
  double inertiaYY = 0, inertiaZZ = 0, product = 0, firstMoment = 0;
  for (const Rectangle& r : parts) {
    const double y = (r.y0 + r.y1) / 2 - yc, z = (r.z0 + r.z1) / 2 - zc;
    // Parallel axis theorem: the shift to the common centroid plus the rectangle's own height
    // squared over 12. In the same L this gives 12 (4 + 4/12) + 8 (9 + 64/12) = 166.67.
    inertiaYY += r.area() * (z * z + std::pow(r.z1 - r.z0, 2) / 12);
    inertiaZZ += r.area() * (y * y + std::pow(r.y1 - r.y0, 2) / 12);
    // A rectangle parallel to the axes has no product of inertia about its own centre, so only the
    // shift counts; the L gives -24 - 36 = -60.
    product += r.area() * y * z;
    // The part of it above the centroid.
    const double low = std::max(r.z0, zc) - zc, high = std::max(r.z1, zc) - zc;
    // This is the integral of width times height above the centroid. A rectangle wholly below it
    // has low = high = 0 and adds nothing; the upright of the L runs from 0 to 7 above it and adds
    // 49 / 2 = 24.5.
    firstMoment += (r.y1 - r.y0) * (high * high - low * low) / 2;
  }
  expectClose(p[sectionArea], area, "area");
  expectClose(p[inertiaY], inertiaYY, "inertia about y");
  expectClose(p[inertiaZ], inertiaZZ, "inertia about z");
  expectClose(p[productOfInertia], product, "product of inertia");
  // The farther edge governs the modulus: in the L the top is 7 away and the bottom 3, so 166.67
  // is divided by 7.
  expectClose(p[sectionModulusY], inertiaYY / std::max(top - zc, zc - bottom), "modulus about y");
  expectClose(p[firstMomentY], firstMoment, "first moment about y");
  expectClose(p[centroidZ], zc, "centroid z");
  expectClose(p[centroidY], yc, "centroid y");
}

// Positions are measured from the reference edges of each routine, so that the centroid agrees.
TEST(BeamSections, AreaPropertiesAreThoseOfTheirRectangles) {
  struct {
    Routine routine;
    std::vector<float> fields;
    std::vector<Rectangle> parts;
  } cases[] = {
      {SECBAR, {3, 2, 2, 1, 1}, {{0, 2, 0, 3}}},
      {SECLSC, {10, 1, 6, 2, 1, 1, 0, 0}, {{0, 6, 0, 2}, {0, 1, 2, 10}}},
      {SECLSC, {10, 1, 6, 2, 1, 1, .5f, 0}, {{0, 6, 0, 2}, {5, 6, 2, 10}}},
      {SECIOR, {20, 1, 10, 2, 12, 3, 1, 1}, {{0, 12, 0, 3}, {5.5, 6.5, 3, 18}, {1, 11, 18, 20}}},
      {SECCHN, {20, 1, 8, 2, 1, 1, 0, 0}, {{0, 8, 0, 2}, {0, 1, 2, 18}, {0, 8, 18, 20}}},
      {SECCHN, {20, 1, 8, 2, 1, 1, 0, 1}, {{0, 8, 0, 2}, {7, 8, 2, 18}, {0, 8, 18, 20}}},
      {SECBOX,
       {10, .5f, 1, 2, 6, 1, 1},
       {{0, 6, 0, 1}, {0, .5, 1, 8}, {5.5, 6, 1, 8}, {0, 6, 8, 10}}},
      // The web's centre line is 12 - 4 from the edge of the bottom flange.
      {SECUSI,
       {20, 1, 10, 7, 2, 12, 4, 3, 1, 1},
       {{0, 12, 0, 3}, {7.5, 8.5, 3, 18}, {5, 15, 18, 20}}},
  };
  for (const auto& c : cases) {
    // The trace carries the row's position in the table, counted from 0, since a failure inside
    // the helper would not tell which case it belongs to.
    SCOPED_TRACE(&c - cases);
    Properties p{};
    c.routine(c.fields, p);
    expectAreaProperties(p, c.parts);
  }
}

TEST(BeamSections, TrapezoidIsIntegratedStripByStrip) {
  // Top 2, bottom 4, height 3; the first moment belongs to the part above the centroid.
  std::vector<Rectangle> strips;
  // With a height of 3 each strip is 0.001 thick, which keeps the errors of the sums below the
  // tolerances used further on.
  const int count = 3000;
  for (int i = 0; i < count; ++i) {
    // Here z runs down from the top edge. The half width at the middle of a strip grows from 1 to
    // 2 around y = 1, so the full width goes from 2 to 4.
    const double half = 1 + (i + .5) / count;
    strips.push_back({1 - half, 1 + half, 3. * i / count, 3. * (i + 1) / count});
  }
  double above = 0;
  const double centroid = 3 * 10 / 18.;  // below the top: h (a + 2b) / 3 (a + b)
  for (const Rectangle& r : strips) {
    // The strip that the centroid cuts is left out whole. What it would add is below 1e-6, far
    // less than the 1e-3 allowed.
    if (r.z1 <= centroid) above += r.area() * (centroid - (r.z0 + r.z1) / 2);
  }
  Properties p{};
  SECBAR(std::array{3.f, 2.f, 4.f, 1.f, 1.f}, p);
  EXPECT_NEAR(p[firstMomentY], above, 1e-3);
  EXPECT_NEAR(p[centroidZ], centroid, 1e-6);
  double inertiaYY = 0, inertiaZZ = 0;
  for (const Rectangle& r : strips) {
    // The strips' own inertia about y is dropped: over the whole area it is 9 x 0.001 squared /
    // 12, under 1e-6, beside a total of about 6.5.
    inertiaYY += r.area() * std::pow((r.z0 + r.z1) / 2 - centroid, 2);
    inertiaZZ += r.area() * std::pow(r.y1 - r.y0, 2) / 12;
  }
  expectClose(p[sectionArea], 9, "area");
  expectClose(p[inertiaY], inertiaYY, "inertia about y");
  expectClose(p[inertiaZ], inertiaZZ, "inertia about z");
}

// The side that is compared with the height is worked out, and rounded.
TEST(BeamSections, SquareBarsOfEverySizeAreSquare) {
  // Rounding strikes only some sizes, so a single one would prove little; the sweep covers sides
  // from 0.001 to 1.
  for (int size = 1; size <= 1000; ++size) {
    const float side = static_cast<float>(size) * 0.001F;
    Properties p{};
    SECBAR(std::array{side, side, side, 1.F, 1.F}, p);
    EXPECT_FLOAT_EQ(p[torsionalModulus], 0.208F * side * side * side) << side;
  }
}

// Worked out apart from the program, in double precision.
TEST(BeamSections, TorsionShearAreasAndShearCentre) {
  // The two rows marked as mirrored measure the web from the other end of each flange, 10 - 4 = 6
  // and 12 - 5 = 7. Only the sign of shear centre y may differ between them. The row after them
  // has its web in the middle of both flanges and so expects 0 there.
  struct {
    Routine routine;
    std::vector<float> fields;
    // torsional constant and modulus, shear areas y and z, shear centre y and z
    std::array<double, 6> expected;
  } cases[] = {
      {SECBAR, {3, 2, 4, 1, 0.5f}, {9.852689, 4.90439, 6.428571, 3.07125, 0, 0.1873333}},
      {SECBAR, {4, 4, 4, 1, 1}, {36.096, 13.312, 10.66667, 10.66667, 0, 0}},
      {SECBAR, {8, 2, 3, 1, 1}, {34.34287, 13.87536, 13.68421, 13.45026, 0, 0.2997333}},
      {SECLSC, {10, 1, 6, 2, 1, 0.5f, 0, 0}, {15.76512, 7.882562, 8.333333, 3.401361, -1.5, -2}},
      {SECLSC,
       {10, 1.5f, 6, 1, 1, 1, 0.5f, 0.25f},
       {11.94402, 7.460254, 3.999704, 10.71196, 0.6913163, -3.458815}},
      {SECIOR,
       {20, 1, 10, 2, 12, 3, 1, 0.5f},
       {181.5667, 60.52222, 37.08913, 8.345767, 0, -1.959048}},
      {SECIOR, {20, 1, 10, 1, 12, 1, 1, 1}, {12.93333, 12.93333, 13.97455, 17.03779, 0, -2.060191}},
      {SECCHN, {20, 1, 8, 2, 1, 0.5f, 0, 0}, {53.76, 26.88, 22.67638, 8.363636, -5.458333, 0}},
      {SECCHN, {20, 1, 8, 1, 1, 1, 0, 1}, {10.46667, 10.46667, 11.12756, 16.57797, 4.275586, 0}},
      {SECBOX, {10, 0.5f, 1, 2, 6, 1, 0.5f}, {206.9172, 61.9645, 13.89189, 3.977788, 0, 0.4666667}},
      {SECPIP, {0, 2, 0.1f, 1, 0.5f}, {0.5401969, 0.5401969, 0.299002, 0.149501, 0, 0}},
      {SECUSI,
       {20, 1, 10, 7, 2, 12, 4, 3, 1, 0.5f},
       {153.6333, 51.21111, 43.991887, 8.345767, -0.2121364, -1.869407}},
      {SECUSI,
       {20, 1, 10, 4, 1, 12, 5, 1, 1, 1},
       {12.46667, 12.46667, 13.392235, 17.03779, 1.343846, -2.006218}},
      {SECUSI,  // the same, mirrored
       {20, 1, 10, 6, 1, 12, 7, 1, 1, 1},
       {12.46667, 12.46667, 13.392235, 17.03779, -1.343846, -2.006218}},
      {SECUSI,
       {20, 2, 10, 5, 1, 12, 6, 3, 1, 1},
       {169.4, 56.46667, 28.24161, 31.24123, 0, -3.353417}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    Properties p{};
    c.routine(c.fields, p);
    expectClose(p[torsionalConstant], c.expected[0], "torsional constant");
    expectClose(p[torsionalModulus], c.expected[1], "torsional modulus");
    expectClose(p[shearAreaY], c.expected[2], "shear area y");
    expectClose(p[shearAreaZ], c.expected[3], "shear area z");
    expectClose(p[shearCentreY], c.expected[4], "shear centre y");
    expectClose(p[shearCentreZ], c.expected[5], "shear centre z");
  }
}

TEST(BeamSections, FillsWhatTheCallerHasRoomForWithFiniteNumbersOnly) {
  for (Routine routine : {SECBAR, SECLSC, SECIOR, SECCHN, SECBOX, SECPIP, SECUSI}) {
    Properties p;
    // The 7 marks positions that a routine has not written, which a 0 could not do, as 0 is also a
    // valid result.
    p.fill(7);
    routine({}, std::span(p).first(14));
    for (int i = 0; i < 14; ++i) EXPECT_EQ(p[i], 0);
    // This is position 14, the first one beyond the span handed over.
    EXPECT_EQ(p[centroidY], 7);
  }
  Properties pipe;
  pipe.fill(7);
  SECPIP(std::array{0.f, 2.f, .1f, 1.f, 1.f}, pipe);
  EXPECT_NEAR(pipe[sectionArea], 0.59690, 1e-5);  // pi x 0.1 x 1.9
  // The vector has room for the centroid here, yet the pipe routine leaves both positions as the
  // caller set them.
  EXPECT_EQ(pipe[centroidY], 7);
  EXPECT_EQ(pipe[centroidZ], 7);
}

}  // namespace
}  // namespace quandel
