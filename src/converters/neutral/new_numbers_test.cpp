#include "converters/neutral/new_numbers.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(NeutralNewNumbers, NeverMeetThoseOfTheModel) {
  const NewNumbers three{3, {10005, 7, 10001, 10002}};
  EXPECT_FALSE(three.areFree(10000));
  EXPECT_FALSE(three.areFree(10003));  // the last one is in use
  EXPECT_TRUE(three.areFree(10006));
  EXPECT_FALSE(three.areFree(0));
  EXPECT_FALSE(three.areFree(16777215));
  EXPECT_EQ(three.firstFree(10001), 10006);
  EXPECT_EQ(three.firstFree(20000), 20000);
  EXPECT_EQ(three.firstFree(16777215), 1);  // no room above
  EXPECT_EQ((NewNumbers{0, {1}}).firstFree(1), 1);
}

}  // namespace
}  // namespace quandel
