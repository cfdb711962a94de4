/*
 * Checks the helpers that both directions of the converter share: the texts told for a status, the
 * numbering of materials, the register of the highest node, beam axes and the extension of
 * loadstep files. Messages are captured and searched; the other results are compared directly.
 */
#include "converters/ansys/shared_state.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

// The fixture sets up the messages but doesn't empty ANSCOM. A test that counts from 1, as that of
// the materials does, relies on no other test having numbered any in the same run.
class AnsysSharedState : public testing::Test {
 protected:
  CapturedOutput output;
  AnsysSharedState() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }
};

TEST_F(AnsysSharedState, AStatusIsToldByWhereItComesFrom) {
  ANEMSG(-3, "ALMATD", "");
  EXPECT_TRUE(output.has("No error message with code     -3 exists")) << output.text();
  EXPECT_TRUE(output.has("Last routine called was ALMATD")) << output.text();
  EXPECT_FALSE(output.has("KIFTOOL"));
  // Without this the next search could succeed on text of the call before.
  output.clear();
  ANEMSG(2, "ANPARS", "");
  EXPECT_TRUE(output.has("Read error on ANSYS Neutral File")) << output.text();
  output.clear();
  EXPECT_EQ(reportFailedStep("ANPP01", "GRES73", "GNODE", -7309), -7309);
  EXPECT_TRUE(output.has("Write or read error on KIF - direct access")) << output.text();
  EXPECT_TRUE(output.has("Status from KIFTOOL :     -7309  Datatype: GNODE")) << output.text();
  EXPECT_TRUE(output.has("Error return from ANPP01")) << output.text();
}

TEST_F(AnsysSharedState, MaterialsAreNumberedInTheOrderTheyAreMet) {
  EXPECT_EQ(ANFMAT(5), 0);
  EXPECT_EQ(ANAMAT(5), 1);
  EXPECT_EQ(ANAMAT(2), 2);
  EXPECT_EQ(ANAMAT(9), 3);
  EXPECT_EQ(ANFMAT(2), 2);
  // Material 3 was never given a number, and looking it up gives it none.
  EXPECT_EQ(ANFMAT(3), 0);
}

TEST_F(AnsysSharedState, HighestNumbersAreNeverLowered) {
  ANMXND(250);
  ANMXND(7);
  EXPECT_EQ(ANGXND(), 250);
}

TEST_F(AnsysSharedState, LocalAxesAreRowsStoredByColumns) {
  EXPECT_EQ(ANLAXS({2, 0, 0}, {0, 0, 3}), (BeamAxes{1, 0, 0, 0, 1, 0, 0, 0, 1}));
  // x along Y, z along Z: y is -X.
  EXPECT_EQ(ANLAXS({0, 5, 0}, {0, 0, 1}), (BeamAxes{0, -1, 0, 1, 0, 0, 0, 0, 1}));
}

TEST_F(AnsysSharedState, BeamsWithoutOrientationPointUpwards) {
  EXPECT_EQ(usualBeamZ({3, 0, 0}), (Vector3{0, 0, 1}));
  EXPECT_EQ(usualBeamZ({0, 0, 2}), (Vector3{-1, 0, 0}));  // y is the global one
  EXPECT_EQ(usualBeamZ({0, 0, -2}), (Vector3{1, 0, 0}));
  // 0.0003 / 2 is 1.5e-4, just above the limit of 1.0e-4 for a vertical beam.
  EXPECT_NEAR(usualBeamZ({0.0003F, 0, 2})[2], 0, 1e-3);  // not quite vertical: y is horizontal
  EXPECT_NEAR(usualBeamZ({0, 0.0003F, 2})[1], -1, 1e-3);
  // y is (0, 3, 0) and x cross y is (-12, 0, 9), of length 15: (-0.8, 0, 0.6).
  const Vector3 sloping = usualBeamZ({3, 0, 4});
  EXPECT_NEAR(sloping[0], -0.8, 1e-6);
  EXPECT_NEAR(sloping[2], 0.6, 1e-6);
  EXPECT_EQ(usualBeamZ({0, 0, 0}), Vector3{});
}

TEST_F(AnsysSharedState, LoadstepFilesHaveTwoDigitsAtLeast) {
  EXPECT_EQ(loadstepExtension(7), ".s07");
  EXPECT_EQ(loadstepExtension(12), ".s12");
  EXPECT_EQ(loadstepExtension(999), ".s999");
}

}  // namespace
}  // namespace quandel
