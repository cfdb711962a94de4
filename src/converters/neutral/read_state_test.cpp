/*
 * Checks how external numbers are found again, how left out items are told, and how records are
 * stored and fetched. The number map is tested alone; the other tests use a fixture whose
 * `messages` shows what was written to the user. Their steps build on each other, so the order of
 * calls within a test matters.
 */
#include "converters/neutral/read_state.h"

#include <gtest/gtest.h>

#include "converters/neutral/translation.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

TEST(NeutralNumberMap, FindsNumbersOfEverySizeInAnyOrder) {
  NumberMap map;
  // Only 5, 7 and 0 get into the dense list. The 10000 numbers run down from 99999 to 90000, and
  // even at the last of these 10007 adds the reach is 4096 + 8 * 10007 = 84152, so they stay in
  // the sparse map.
  std::vector<int> numbers{99999999, 5, 20000, 40000, 7, 0, -3};
  for (int i = 1; i <= 10000; ++i) numbers.push_back(100000 - i);
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    map.add(numbers[i], static_cast<int>(i) + 1);
    ASSERT_EQ(map.find(99999999).internal, 1);
  }
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    const NumberMap::Answer answer = map.find(numbers[i]);
    ASSERT_EQ(answer.outcome, NumberMap::found) << numbers[i];
    ASSERT_EQ(answer.internal, static_cast<int>(i) + 1);
  }
  EXPECT_EQ(map.find(6).outcome, NumberMap::unknown);
  map.addLeftOut(6);
  EXPECT_EQ(map.find(6).outcome, NumberMap::leftOut);
  map.add(5, 77);
  EXPECT_EQ(map.find(5).outcome, NumberMap::ambiguous);
}

class NeutralRecords : public ToolkitData {};

TEST_F(NeutralRecords, KnowsNodesAndElements) {
  ReadState READ(patranFile, 41);
  READ.addNode(70, {70, 6, {1, 2, 3}});
  READ.addElement(8, {8, 15});
  READ.leaveOutElement(9);
  int internal = 0;
  EXPECT_EQ(READ.findNode(70, "GNODE", internal), 0);
  EXPECT_EQ(internal, 1);
  EXPECT_EQ(READ.findNode(71, "GNODE", internal), fatalInconsistency);
  EXPECT_TRUE(messages.has("External node number       71 not found"));
  EXPECT_EQ(READ.findElement(8, "BEISTE", internal), 0);
  EXPECT_EQ(internal, 1);
  // The unknown node above has been reported as a failure. Its messages must go before the check
  // that a left out element brings no fatal one.
  messages.clear();
  EXPECT_EQ(READ.findElement(9, "BEISTE", internal), 0);  // told, and passed over
  EXPECT_EQ(internal, 0);
  EXPECT_TRUE(messages.has("External element number        9 not found"));
  EXPECT_FALSE(messages.has("Fatal"));
  EXPECT_EQ(READ.findElement(10, "BEISTE", internal), fatalInconsistency);
  READ.reportLeftOut();
  EXPECT_TRUE(messages.has("       1 elements"));
}

TEST_F(NeutralRecords, EachKindLeftOutIsShown) {
  NeutralTranslation translation(patranFile);
  for (char kind = 'a'; kind <= 'p'; ++kind) translation.leaveOut(std::string("kind ") + kind, 3);
  translation.reportLeftOut();
  for (char kind = 'a'; kind <= 'p'; ++kind)
    EXPECT_TRUE(messages.has(std::string("       3 kind ") + kind)) << messages.text();
}

TEST_F(NeutralRecords, StoresAndFetchesRecords) {
  NeutralTranslation translation(patranFile);
  // The first value is the length of the record, 5 and 9 here. Record::integer counts from 1, so
  // integer(2) of the node is the 12.
  const std::vector<float> node{5, 12, 1, 6, 123456}, load{9, 1, 1, 0, 0, 1, 2, 3, 4};
  Record record;
  bool isThere = true;
  EXPECT_EQ(translation.fetchIfAny("GNODE", {1}, record, isThere), 0);
  EXPECT_FALSE(isThere);
  EXPECT_EQ(translation.first("GNODE", isThere), 0);
  EXPECT_FALSE(isThere);
  ASSERT_EQ(translation.store("GNODE", node), 0);
  ASSERT_EQ(translation.store("BNLOAD", load), 0);
  ASSERT_EQ(translation.store("BNLOAD", load), 0);  // loads of a node add up
  EXPECT_EQ(translation.fetch("GNODE", {1}, record), 0);
  EXPECT_EQ(record.integer(2), 12);
  int count = 0;
  EXPECT_EQ(translation.count("GNODE", count), 0);
  EXPECT_EQ(count, 1);

  EXPECT_EQ(translation.first("BNLOAD", isThere), 0);
  int read = 0;
  // The flag is asked again after `next`, because reaching the end also answers 0 and must not be
  // counted as a record.
  while (isThere && translation.next("BNLOAD", record, isThere) == 0 && isThere) {
    ++read;
    EXPECT_EQ(record.integer(9), 4);
  }
  EXPECT_EQ(read, 2);

  EXPECT_EQ(translation.rewrite("GNODE", {1}, std::vector<float>{5, 13, 1, 6, 123456}), 0);
  EXPECT_EQ(translation.fetch("GNODE", {1}, record), 0);
  EXPECT_EQ(record.integer(2), 13);
  // Key 1 is taken, which is no failure here: the answer is 0 and the flag false. Plain `store` of
  // the same record below answers 7307.
  EXPECT_EQ(translation.storeIfNew("GNODE", node, isThere), 0);
  EXPECT_FALSE(isThere);
  EXPECT_FALSE(messages.has("Last routine"));
  EXPECT_EQ(translation.store("GNODE", node), 7307);
  EXPECT_EQ(translation.fetch("GNODE", {2}, record), 7305);
  EXPECT_TRUE(messages.has("Last routine called was GRES73"));

  std::string name;
  std::vector<std::string> lines;
  EXPECT_EQ(translation.fetchText("TDMATER", {4}, name, lines, isThere), 0);
  EXPECT_FALSE(isThere);
  EXPECT_EQ(translation.storeText("TDMATER", {4}, "STEEL", {}), 0);
  EXPECT_EQ(translation.fetchText("TDMATER", {4}, name, lines, isThere), 0);
  EXPECT_TRUE(isThere);
  EXPECT_EQ(name, "STEEL");
  EXPECT_TRUE(lines.empty());
}

}  // namespace
}  // namespace quandel
