/*
 * Checks the limits of the comparison on a pipe and an angle section. Each case changes one
 * general property and leaves the others as the shape has them, so the answer depends on that
 * property alone. Afterwards the collected messages are searched for the section, the property and
 * the size of the difference.
 */
#include "converters/section_comparison.h"

#include <gtest/gtest.h>

#include <array>

#include "foundation/messages/message_library.h"
#include "foundation/sections/beam_sections.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

TEST(SectionComparison, TellsWhatDiffers) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  std::array<float, 14> pipe{}, angle{};
  SECPIP(std::array{0.0F, 0.1F, 0.01F, 1.0F, 1.0F}, pipe);
  SECLSC(std::array{0.1F, 0.01F, 0.1F, 0.01F, 1.0F, 1.0F}, angle);
  // Were it 0, the case that reverses its sign would change nothing and could not be told.
  ASSERT_NE(angle[productOfInertia], 0);
  // Values stand on both sides of a limit: 1.005 and 1.02 about the 1.01 of the area, 0.6 and 0.01
  // against the factor 2 of the torsional constant. A 0 has to pass even where the shape has
  // another value.
  const struct {
    std::array<float, 14>& shape;
    SectionProperty place;
    float value;  // that GBEAMG has there, the others are those of the shape
    bool isOther;
  } cases[] = {
      {pipe, sectionArea, 1.005F * pipe[sectionArea], false},
      {pipe, sectionArea, 1.02F * pipe[sectionArea], true},
      {pipe, inertiaY, 1.02F * pipe[inertiaY], true},
      {pipe, inertiaZ, 0.98F * pipe[inertiaZ], true},
      {pipe, torsionalConstant, 0.6F * pipe[torsionalConstant], false},
      {pipe, torsionalConstant, 0.01F * pipe[torsionalConstant], true},
      {pipe, torsionalConstant, 0, false},
      {pipe, shearAreaY, 1.8F * pipe[shearAreaY], false},
      {pipe, shearAreaY, 0.1F * pipe[shearAreaY], true},
      {pipe, shearAreaZ, 3 * pipe[shearAreaZ], true},
      {pipe, productOfInertia, 0.1F * pipe[inertiaY], true},
      {pipe, shearCentreY, -0.02F, true},
      {pipe, shearCentreZ, 0.02F, true},
      {angle, productOfInertia, 0, false},
      {angle, productOfInertia, -angle[productOfInertia], true},
      {angle, shearCentreY, 0, false},
  };
  for (const auto& one : cases) {
    // A copy, because `shape` refers to an array that other cases use too.
    std::array<float, 14> general = one.shape;
    general[one.place] = one.value;
    EXPECT_EQ(tellOtherProperties(7, "LEG", general, one.shape), one.isOther)
        << one.place << " is " << one.value;
  }
  // The output was not cleared between the cases, so messages of different cases can be looked for
  // here.
  for (const char* text : {"section        7 differ from its shape:", "LEG: area (1.02 times).",
                           "LEG: shear centre along y (-2.0E-02, not 0)."}) {
    EXPECT_TRUE(output.has(text)) << text << "\n" << output.text();
  }
}

}  // namespace
}  // namespace quandel
