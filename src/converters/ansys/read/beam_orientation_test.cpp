/*
 * Runs beams through SGUNVC and SGECCN and compares the records they stored with directions worked
 * out by hand. orientationOf adds an element, has ANINUM number the model and calls the two in the
 * order they need, the second with the references of the first. Nodes and constants stay in the
 * stores during a test, so its later beams use them again. The last test covers GLOCDT alone.
 */
#include "converters/ansys/read/beam_orientation.h"

#include <gtest/gtest.h>

#include "converters/ansys/read/load_stores.h"
#include "testing/ansys_stores.h"

namespace quandel {
namespace {

class AnsysBeamOrientation : public AnsysStores {
 protected:
  // The z axis of a beam between two nodes, and the eccentricities of its ends.
  struct Orientation {
    Vector3 z{}, eccentricity{}, atLast{};
  };
  Orientation orientationOf(AnsysElement element, const std::vector<int>& nodes) {
    element.number = ++elements_;
    addElement(element, nodes);
    // Internal numbers have to be there before the references are made, as the records are
    // numbered by them.
    ANINUM();
    const AnsysElement& stored = *GEBREC(elements_);
    AnsysElementReferences references{.element = stored.internal};
    EXPECT_EQ(SGUNVC(stored, references), 0) << messages.text();
    EXPECT_EQ(SGECCN(stored, references), 0) << messages.text();
    return {vectorOf("GUNIVEC", references.transformation),
            vectorOf("GECCEN", references.eccentricities[0]),
            vectorOf("GECCEN", references.eccentricities[1])};
  }
  static void expectNear(const Vector3& actual, const Vector3& wanted) {
    for (std::size_t i = 0; i < 3; ++i)
      EXPECT_NEAR(actual[i], wanted[i], 1e-6) << "component " << i;
  }

 private:
  static Vector3 vectorOf(std::string_view datatype, int number) {
    // Number 0 means that no record was stored and reads as a zero vector.
    if (number == 0) return {};
    const std::vector<double> record = storedNumbers(datatype, {number});
    return record.size() < 5 ? Vector3{}
                             : Vector3{static_cast<float>(record[2]), static_cast<float>(record[3]),
                                       static_cast<float>(record[4])};
  }
  int elements_ = 0;
};

TEST_F(AnsysBeamOrientation, WithoutAnOrientationNodeTheZAxisPointsUpwards) {
  addNode(1, 0, 0, 0);
  addNode(2, 4, 0, 0);
  addNode(3, 0, 0, -4);
  addConstants(1, {1, 1, 1, 1, 1});
  expectNear(orientationOf({.type = beam4, .real = 1}, {1, 2}).z, {0, 0, 1});
  // This beam points straight down, so upwards is not square to it; the global x axis takes its
  // place.
  expectNear(orientationOf({.type = beam4, .real = 1}, {1, 3}).z, {1, 0, 0});
}

TEST_F(AnsysBeamOrientation, TheAngleOfTheRealConstantsTurnsItAboutTheAxis) {
  addNode(1, 0, 0, 0);
  addNode(2, 4, 0, 0);
  addConstants(1, {1, 1, 1, 1, 1, 90});
  // BEAM44 has its angle as the 53rd constant, BEAM4 as the sixth.
  std::vector<float> values(53, 0.0F);
  values[52] = 90;
  addConstants(2, values);
  // From z about x.
  expectNear(orientationOf({.type = beam4, .real = 1}, {1, 2}).z, {0, -1, 0});
  expectNear(orientationOf({.type = beam44, .real = 2}, {1, 2}).z, {0, -1, 0});
}

TEST_F(AnsysBeamOrientation, TheZAxisPointsTowardsTheOrientationNode) {
  addNode(1, 0, 0, 0);
  addNode(2, 4, 0, 0);
  addNode(3, 2, 7, 0);
  addNode(4, 9, 0, 0);
  addConstants(1, {1, 1, 1, 1, 1});
  // Node 3 is 7 away from the middle of the beam along y, and that direction alone counts, as a
  // unit vector.
  expectNear(orientationOf({.type = beam4, .real = 1}, {1, 2, 3}).z, {0, 1, 0});
  EXPECT_EQ(GNBINT(3), 0) << "it only guides";
  // One on the axis says nothing and is told; one that is an end says nothing.
  expectNear(orientationOf({.type = beam4, .real = 1}, {1, 2, 4}).z, {0, 0, 1});
  EXPECT_TRUE(messages.has("Orientation node of element        2 lies on its axis"));
  EXPECT_EQ(ANSCOM.notConverted, 1);
  // The last node repeats an end: the usual z is taken, and the count of 1 shows that nothing more
  // was told.
  expectNear(orientationOf({.type = beam4, .real = 1}, {1, 2, 2}).z, {0, 0, 1});
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysBeamOrientation, EccentricitiesBecomeGlobal) {
  addNode(1, 0, 0, 0);
  addNode(2, 0, 4, 0);  // x runs along the global y axis, z upwards, y against the global x axis
  std::vector<float> values(18, 0.0F);
  values[12] = values[15] = 0.1F;
  values[13] = values[16] = 0.2F;
  values[14] = values[17] = 0.3F;
  addConstants(1, values);
  const Orientation both = orientationOf({.type = beam44, .real = 1}, {1, 2});
  // 0.1 * (0, 1, 0) + 0.2 * (-1, 0, 0) + 0.3 * (0, 0, 1), the offsets times the beam's axes.
  expectNear(both.eccentricity, {-0.2F, 0.1F, 0.3F});
  expectNear(both.atLast, both.eccentricity);

  // Only y of the last end becomes 0, so that end loses its -0.2 and needs a record of its own.
  values[16] = 0;
  addConstants(2, values);
  const Orientation different = orientationOf({.type = beam44, .real = 2}, {1, 2});
  expectNear(different.eccentricity, both.eccentricity);
  expectNear(different.atLast, {0, 0.1F, 0.3F});
  // Constants that a set does not have count as 0, which leaves the last end without a record.
  values.resize(15);  // without any for the second end
  addConstants(3, values);
  expectNear(orientationOf({.type = beam44, .real = 3}, {1, 2}).atLast, {});
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysBeamOrientation, OffsetsOfASectionAreThePlaceOfItsNode) {
  addNode(1, 0, 0, 0);
  addNode(2, 4, 0, 0);
  RealConstantSet set;
  set.number = 1;
  set.kind = readSection;
  set.code = sectionRectangle;
  set.values = {2, 6};
  set.offsets = {0, 0.5F, 3};
  addSet(set);
  expectNear(orientationOf({.type = beam188, .section = 1}, {1, 2}).eccentricity, {0, 0, 0});
  // CENT is neither USER nor ORIGIN, so the offsets are not looked at.
  RCDATA[1].offsetText = "CENT";
  expectNear(orientationOf({.type = beam188, .section = 1}, {1, 2}).eccentricity, {0, 0, 0});
  RCDATA[1].offsetText = "USER";
  expectNear(orientationOf({.type = beam188, .section = 1}, {1, 2}).eccentricity, {0, -0.5F, -3});
}

TEST_F(AnsysBeamOrientation, ANodeAtTheOriginOfASectionIsBelowItsCentroid) {
  addNode(1, 0, 0, 0);
  addNode(2, 4, 0, 0);
  // With equal flanges and a height of 400 the centroid is 200 above the lower edge. No offsets
  // are set, so USER has to give the same as ORIGIN.
  addSection(1, sectionI, {200, 200, 400, 15, 15, 10});  // the origin is in its lower edge
  for (const std::string_view location : {"USER", "ORIGIN"}) {
    RCDATA[1].offsetText = location;
    const Vector3 eccentricity =
        orientationOf({.type = beam188, .section = 1}, {1, 2}).eccentricity;
    EXPECT_NEAR(eccentricity[1], 0, 1e-3);
    EXPECT_NEAR(eccentricity[2], 200, 1e-3) << location;
  }
}

TEST_F(AnsysBeamOrientation, LocalSystemsGiveTheirXDirection) {
  Vector3 direction{};
  EXPECT_FALSE(GLOCDT(0, direction));
  expectNear(direction, {1, 0, 0});
  EXPECT_FALSE(GLOCDT(12, direction)) << "it is not defined";
  // Each case redefines system 12. For 90, 0 and 30 degrees x first turns to the global y axis and
  // then tips down by 30: cos 30 is 0.866 and -sin 30 is -0.5.
  struct {
    std::array<float, 6> angles;
    Vector3 x;
  } const systems[] = {{{90}, {0, 1, 0}},
                       {{90, 90, 0}, {0, 1, 0}},
                       {{90, 0, 30}, {0, std::sqrt(0.75F), -0.5F}},
                       {{0, 90, 90}, {0, 1, 0}},
                       {{30, 90, 90}, {-0.5F, std::sqrt(0.75F), 0}}};
  for (const auto& [angles, x] : systems) {
    ASSERT_EQ(ULOCRC(12, "", 0, angles, systemAngles), 0);
    EXPECT_TRUE(GLOCDT(12, direction));
    expectNear(direction, x);
  }
}

}  // namespace
}  // namespace quandel
