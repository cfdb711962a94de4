/*
 * Tests the index through its handle functions. Entries are inserted, read back with BTRFND or
 * with a walk that BTRFST begins and BTRNXT continues, and compared by key, sequence word and
 * record. The longest test keeps a std::map beside the index as a model, which works out the
 * sequence words by the same rule; another checks BTRCMP without an index. Tests make and free
 * indexes of their own, but the handles come from one table shared by the process.
 */
#include "foundation/mathematics/ordered_index.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <random>
#include <utility>
#include <vector>

namespace quandel {
namespace {

using Key = std::array<int, 2>;
using Entry = std::pair<Key, int>;  // key and sequence word

// Every entry in order, with its record.
std::vector<std::pair<Entry, int>> walk(int index) {
  std::vector<std::pair<Entry, int>> entries;
  Key key;
  int sequence, record[1];
  bool found;
  // BTRNXT goes on from the key and sequence the previous call left, so the loop body must not
  // change them.
  for (BTRFST(index, key, sequence, record, found); found;
       BTRNXT(index, key, sequence, record, found)) {
    entries.push_back({{key, sequence}, record[0]});
  }
  return entries;
}

TEST(OrderedIndex, UniqueKeysKeepTheirFirstRecord) {
  int index = 0, inserted = -1, sequence = 0, record[1] = {};
  bool found = true;
  BTRINI(index, 1, 1, true, false);
  ASSERT_NE(index, 0);
  const int key[] = {7}, first[] = {70}, second[] = {71};
  BTRFND(index, key, sequence, record, found);
  EXPECT_FALSE(found);
  BTRINS(index, key, first, inserted);
  EXPECT_EQ(inserted, 1);
  BTRINS(index, key, second, inserted);
  EXPECT_EQ(inserted, 0);
  // A negative sequence counts as 0 and so finds the last entry of the key, here the only one,
  // with sequence 1.
  sequence = -5;
  BTRFND(index, key, sequence, record, found);
  EXPECT_TRUE(found);
  EXPECT_EQ(sequence, 1);
  EXPECT_EQ(record[0], 70);
  BTRFRE(index);
  EXPECT_EQ(index, 0);
}

TEST(OrderedIndex, EqualKeysAreToldApartBySequence) {
  int index = 0, inserted, record[1];
  bool found;
  BTRINI(index, 1, 1, false, false);
  const int key[] = {7};
  // The three entries get the sequence words 1, 2 and 3.
  for (int value : {70, 71, 72}) BTRINS(index, key, std::array{value}, inserted);
  struct {
    int sequence;
    bool found;
    int foundSequence, record;
  } cases[] = {{0, true, 3, 72}, {2, true, 2, 71}, {1, true, 1, 70}, {4, false, 4, 0}};
  for (const auto& c : cases) {
    int sequence = c.sequence;
    // The last case finds nothing: 0 shows that the record is left alone, and 4 that the sequence
    // is.
    record[0] = 0;
    BTRFND(index, key, sequence, record, found);
    EXPECT_EQ(found, c.found);
    EXPECT_EQ(sequence, c.foundSequence);
    EXPECT_EQ(record[0], c.record);
  }
}

TEST(OrderedIndex, KeysWithoutRecordsCompareAsSignedIntegersWordByWord) {
  int index = 0, inserted;
  BTRINI(index, 2, 0, true, false);
  // With no record words an empty span will do. The first words 2, 1 and -3 already settle the
  // order.
  for (Key key : {Key{2, -7}, Key{1, 5}, Key{-3, 9}}) BTRINS(index, key, {}, inserted);
  Key key;
  int sequence;
  bool found;
  std::vector<Key> order;
  for (BTRFST(index, key, sequence, {}, found); found; BTRNXT(index, key, sequence, {}, found)) {
    order.push_back(key);
  }
  EXPECT_EQ(order, (std::vector<Key>{{-3, 9}, {1, 5}, {2, -7}}));
}

// Many insertions and deletions against an ordinary map: few keys, so that equal ones spread over
// several nodes, and many keys; at the end everything is deleted and the index used again.
TEST(OrderedIndex, AgreesWithAMapThroughInsertionsAndDeletions) {
  std::mt19937 random(1);
  for (int differentKeys : {3, 40, 100000}) {
    int index = 0, inserted;
    BTRINI(index, 2, 1, false, true);
    std::map<Entry, int> expected;
    auto insert = [&](int value) {
      // The - 1 brings in a negative key word: 3 different keys are -1, 0 and 1.
      const Key key{static_cast<int>(random() % static_cast<unsigned>(differentKeys)) - 1, 4};
      // No sequence word is above the largest int, so the entry before `next` is the last of the
      // key, if it has one.
      auto next = expected.upper_bound({key, std::numeric_limits<int>::max()});
      int sequence = 1;
      if (next != expected.begin() && std::prev(next)->first.first == key) {
        sequence = std::prev(next)->first.second + 1;
      }
      expected[{key, sequence}] = value;
      BTRINS(index, key, std::array{value}, inserted);
      ASSERT_EQ(inserted, 1);
    };
    auto check = [&] {
      ASSERT_EQ(walk(index),
                (std::vector<std::pair<Entry, int>>(expected.begin(), expected.end())));
    };
    for (int round = 0; round < 4; ++round) {
      for (int i = 0; i < 2000; ++i) insert(i);
      check();
      // The first rounds leave 100, 200 and 300 entries; the last one deletes all 2300.
      const int deletions = round == 3 ? static_cast<int>(expected.size()) : 1900;
      for (int i = 0; i < deletions; ++i) {
        // From both ends, from the middle of a run, and anywhere.
        auto victim =
            i % 3 == 0 ? expected.begin()
            : i % 3 == 1
                ? std::prev(expected.end())
                : expected.lower_bound(
                      {{static_cast<int>(random() % static_cast<unsigned>(differentKeys)), 4}, 5});
        // The drawn key can lie behind every entry left.
        if (victim == expected.end()) victim = expected.begin();
        BTRDEL(index, victim->first.first, victim->first.second);
        // Copied now, since erasing ends the life of what victim points to.
        const Key key = victim->first.first;
        expected.erase(victim);
        // The last entry of that key is still found.
        auto next = expected.upper_bound({key, std::numeric_limits<int>::max()});
        const bool left = next != expected.begin() && std::prev(next)->first.first == key;
        int sequence = 0, record[1];
        bool found;
        BTRFND(index, key, sequence, record, found);
        ASSERT_EQ(found, left);
        if (left) {
          ASSERT_EQ(sequence, std::prev(next)->first.second);
        }
      }
      check();
    }
    EXPECT_TRUE(expected.empty());
    // The emptied index must take entries again, starting with sequence 1.
    insert(1);
    check();
    BTRFRE(index);
  }
}

TEST(OrderedIndex, AscendingKeysAndSeveralIndexesAtOnce) {
  int first = 0, second = 0, inserted;
  BTRINI(first, 1, 1, true, false);
  BTRINI(second, 1, 1, true, false);
  EXPECT_NE(first, second);
  // Ascending keys split at the end of the index and descending ones at its front, so both ways of
  // dividing a full node are used.
  for (int i = 0; i < 20000; ++i) {
    BTRINS(first, std::array{i}, std::array{2 * i}, inserted);
    BTRINS(second, std::array{-i}, std::array{3 * i}, inserted);
  }
  int record[1];
  bool found;
  for (int i = 0; i < 20000; ++i) {
    int sequence = 0;
    BTRFND(first, std::array{i}, sequence, record, found);
    ASSERT_TRUE(found && record[0] == 2 * i);
    sequence = 0;
    BTRFND(second, std::array{-i}, sequence, record, found);
    ASSERT_TRUE(found && record[0] == 3 * i);
  }
  BTRFRE(first);
  int sequence = 0;
  // Freeing the first index must leave the second one as it was.
  BTRFND(second, std::array{-5}, sequence, record, found);
  EXPECT_TRUE(found);
}

TEST(OrderedIndex, OrderOfEntriesWithTheSpecialSequences) {
  const int key[] = {1, 5}, larger[] = {2, -7};
  struct {
    int sequence, result;
  } cases[] = {{0, 0}, {3, 0}, {2, -1}, {4, 1}, {-2, -1}, {-1, 1}};
  int result;
  for (const auto& c : cases) {
    BTRCMP(key, 3, key, c.sequence, result);
    EXPECT_EQ(result, c.result) << c.sequence;
  }
  // The key words decide before the sequence: -2 alone would give -1.
  BTRCMP(key, 3, larger, -2, result);
  EXPECT_EQ(result, 1);
}

}  // namespace
}  // namespace quandel
