#include "foundation/utility/model_sketch.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

std::string sketchOf(int first, int last) {
  ModelSketch sketch;
  for (int joint = last; joint >= first; --joint) sketch.add(std::to_string(joint));
  return sketch.text();
}

TEST(ModelSketch, HalfOfTheJointsTellAModel) {
  for (const int joints : {4, 20, 100, 20000}) {
    SCOPED_TRACE(joints);
    const std::string model = sketchOf(1, joints);
    EXPECT_LE(model.size(), 300U);
    EXPECT_TRUE(areOfOneModel(model, sketchOf(1, joints * 5 / 4)));
    EXPECT_TRUE(areOfOneModel(model, sketchOf(1, joints * 8 / 5)));
    EXPECT_TRUE(areOfOneModel(sketchOf(1 + joints / 8, joints), model));
    EXPECT_FALSE(areOfOneModel(model, sketchOf(1, joints * 4)));
    EXPECT_FALSE(areOfOneModel(model, sketchOf(1 + joints * 3 / 4, joints * 7 / 4)));
    EXPECT_FALSE(areOfOneModel(model, "5f1c88a0"));
  }
  EXPECT_TRUE(areOfOneModel(sketchOf(1, 4), sketchOf(1, 8))) << "exactly half";
}

}  // namespace
}  // namespace quandel
