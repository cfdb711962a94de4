/*
 * Checks that a named group becomes records of internal numbers, with nodes and elements apart and
 * long lists divided. The fixture writes the packet for set 7 from pairs of type and number, and
 * its ReadState must know the nodes and elements before a packet is read.
 */
#include "converters/neutral/named_components.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class NeutralNamedComponents : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  int read(const std::string& name, const std::vector<std::array<int, 2>>& items) {
    // Five pairs to a card, rounded up; the header counts the name card as well.
    const int cards = static_cast<int>(items.size() + 4) / 5;
    std::string text = "21";
    for (const int number : {7, 2 * static_cast<int>(items.size()), 1 + cards})
      text += integerColumns(number, 8);
    text += "\n" + name + "\n";
    for (std::size_t i = 0; i < items.size(); ++i) {
      text += integerColumns(items[i][0], 8) + integerColumns(items[i][1], 8);
      if (i % 5 == 4 || i + 1 == items.size()) text += "\n";
    }
    return readPacket(READ, text, PAGP21);
  }
};

TEST_F(NeutralNamedComponents, NodesAndElementsHaveTheirOwnRecords) {
  for (const int number : {10, 20, 30}) READ.addNode(number, {number, 6, {}});
  for (const int number : {70, 80}) READ.addElement(number, {number, 24});
  READ.leaveOutElement(90);
  // Node 99 is unknown and the only member counted as lost. Type 19 is passed over, and element 90
  // was left out before. The pair of zeros ends the second card, so that 80 is not taken twice.
  ASSERT_EQ(read("Wing.Left",
                 {{5, 10}, {5, 99}, {8, 80}, {19, 1}, {5, 30}, {8, 90}, {7, 70}, {0, 0}, {8, 80}}),
            0)
      << messages.text();
  EXPECT_EQ(storedNumbers("GSETMEMB", {7, 1, 1}), (Numbers{7, 7, 1, 1, 0, 1, 3}));
  EXPECT_EQ(storedNumbers("GSETMEMB", {7, 1, 2}), (Numbers{7, 7, 1, 2, 0, 2, 1}));
  EXPECT_TRUE(messages.has("WING_LEFT"));
  EXPECT_TRUE(messages.has("External node number       99 not found"));
  EXPECT_EQ(READ.leftOut().at("members of sets"), 1);
}

TEST_F(NeutralNamedComponents, LargeSetsHaveSeveralRecords) {
  std::vector<std::array<int, 2>> items;
  for (int i = 1; i <= 1200; ++i) {
    READ.addNode(i, {i, 6, {}});
    items.push_back({5, i});
  }
  ASSERT_EQ(read("ALL", items), 0);
  const Numbers first = storedNumbers("GSETMEMB", {7, 1, 1}),
                second = storedNumbers("GSETMEMB", {7, 2, 1});
  // Five numbers precede the members: 995 + 5 = 1000, and the remaining 205 + 5 = 210.
  ASSERT_EQ(first.size(), 1000U);
  ASSERT_EQ(second.size(), 210U);
  EXPECT_EQ(first.back(), 995);
  EXPECT_EQ(second.back(), 1200);
}

}  // namespace
}  // namespace quandel
