/*
 * Checks that PASCAL scales a value by the factor to the power of its length dimension, in place.
 */
#include "converters/neutral/intergraph/section_scaling.h"

#include <gtest/gtest.h>

#include <array>

namespace quandel {
namespace {

TEST(SectionScaling, EachValueByItsOwnPowerOfLength) {
  std::array<float, 17> general;
  general.fill(1);
  PASCAL("GBEAMG", 10, general);
  EXPECT_EQ(general, (std::array<float, 17>{1, 1E2, 1E4, 1E4, 1E4, 1E4, 1E3, 1E3, 1E3, 1E2, 1E2, 10,
                                            10, 1E3, 1E3, 1, 1}));
  // The two values behind the three lengths of a pipe are plain ratios and stay 1 under any
  // factor.
  std::array<float, 5> pipe{1, 1, 1, 1, 1};
  PASCAL("GPIPE", 25.4F, pipe);
  EXPECT_EQ(pipe, (std::array<float, 5>{25.4F, 25.4F, 25.4F, 1, 1}));
  std::array<float, 3> cutOff{2, 3, 4};
  PASCAL("GIORH", 0.5F, cutOff);
  EXPECT_EQ(cutOff, (std::array<float, 3>{1, 1.5F, 2}));
  EXPECT_EXIT(PASCAL("GELTH", 1, cutOff), testing::ExitedWithCode(1), "");
}

}  // namespace
}  // namespace quandel
