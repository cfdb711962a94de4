/*
 * Exercises the store through small records with a number as key, covering both ways to a
 * position: directly, where key and position agree, and through the index.
 */
#include "converters/ansys/growable_store.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

struct Item {
  int number = 0;
  std::string text;
  std::int64_t key() const { return number; }
};

TEST(AnsysGrowableStore, RecordsAreFoundByTheirKeyHoweverTheyAreNumbered) {
  GrowableStore<Item> store("ITEMS");
  ASSERT_EQ(store.allocate("TEST", 0), 0);
  constexpr int count = 20000;
  // Dense at first, then sparse, negative and far apart.
  const auto number = [](int i) { return i <= 100 ? i : i % 2 == 0 ? -i : i * 100003; };
  for (int i = 1; i <= count; ++i) {
    ASSERT_EQ(store.append("TEST", "full", {number(i), std::to_string(i)}), 0);
  }
  for (int i = 1; i <= count; ++i) ASSERT_EQ(store.position(number(i)), i);
  // Record 101 has the number 101 * 100003, so the direct look at position 101 must notice the
  // other key.
  EXPECT_EQ(store.find(101), nullptr);
  // The largest number, 1999959997, still fits into an int.
  EXPECT_EQ(store.highestNumber(), 19999 * 100003);

  ASSERT_EQ(store.allocate("TEST", 10), 0);
  EXPECT_EQ(store.count(), 0);
  EXPECT_EQ(store.find(number(101)), nullptr);
  EXPECT_EQ(store.highestNumber(), 0);
}

TEST(AnsysGrowableStore, TheFirstRecordOfANumberCounts) {
  GrowableStore<Item> store("ITEMS");
  // 7 comes at positions 3 and 5.
  for (const int number : {10, 20, 7, 30, 7}) {
    ASSERT_EQ(store.append("TEST", "full", {number, ""}), 0);
  }
  EXPECT_EQ(store.position(7), 3);
}

TEST(AnsysGrowableStore, PairsKeepTheirSigns) {
  EXPECT_NE(pairKey(3, -1), pairKey(2, -1));
  EXPECT_NE(pairKey(3, -1), pairKey(3, 1));
  EXPECT_NE(pairKey(-3, 1), pairKey(3, 1));
}

}  // namespace
}  // namespace quandel
