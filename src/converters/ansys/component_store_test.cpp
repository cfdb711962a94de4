/*
 * Fills the global stores by hand and checks the two ways out of the component store: WCMDAT,
 * which writes the ANSYS file, and ANWSET, which makes sets in the data base. The fixture empties
 * the stores for components, nodes and elements first, so that no test sees what another one left
 * there. The tests of the file compare its lines through written(); the test of the sets needs
 * nodes with internal numbers and compares stored records and messages.
 */
#include "converters/ansys/component_store.h"

#include <gtest/gtest.h>

#include <numeric>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "database/results/text_groups.h"
#include "testing/scratch_lines.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

class AnsysComponents : public ToolkitData {
 protected:
  AnsysCounts counts{};
  AnsysComponents() {
    EXPECT_EQ(ALCMBD(0), 0);
    EXPECT_EQ(ALNBDT(0), 0);
    EXPECT_EQ(ALEBDT(0), 0);
  }
  Lines written() {
    ScratchLines file;
    EXPECT_EQ(WCMDAT(file.unit, counts), 0);
    return file.lines();
  }
  // Node 10 i has the internal number i.
  static void addNodes(int count) {
    // With 10 i outside and i inside, a set that kept the ANSYS numbers would show at once.
    for (int i = 1; i <= count; ++i) {
      AnsysNode node;
      node.number = 10 * i;
      node.internal = i;
      ASSERT_EQ(PNBREC(node), 0);
    }
  }
};

// The header counts entries, not nodes: 1 to 9 and -20 are ten entries, though they stand for the
// twenty nodes 1 to 20.
TEST_F(AnsysComponents, InBlocksOfEightToALine) {
  EXPECT_EQ(written(), Lines{});
  std::vector<int> members(9);
  std::iota(members.begin(), members.end(), 1);
  members.push_back(-20);
  ASSERT_EQ(PCMREC({"DECK", "node", members}), 0);
  EXPECT_EQ(
      written(),
      (Lines{"/com, Reading Component data", "cmblock,DECK    ,node,    10", "(8i10)",
             "         1         2         3         4         5         6         7         8",
             "         9       -20"}));
  EXPECT_EQ(counts[componentPacket], 1);
}

// Only the whole word counts, in any case: Stat gets a number, while ALLES, which merely begins
// with ALL, stays as it is.
TEST_F(AnsysComponents, WordsThatAnsysKeepsForItselfAreNoNames) {
  for (const char* const name : {"ALL", "Stat", "DEFA", "ALLES"}) {
    ASSERT_EQ(PCMREC({name, "node", {7}}), 0);
  }
  const Lines lines = written();
  for (const char* const line : {"cmblock,ALL_2   ,node,     1", "cmblock,Stat_2  ,node,     1",
                                 "cmblock,DEFA_2  ,node,     1", "cmblock,ALLES   ,node,     1"}) {
    EXPECT_EQ(std::ranges::count(lines, line), 1) << line;
  }
}

// Names are compared without regard to case after the cut to eight characters. pile_leg_b meets
// PILE_LEG and becomes pile_l_2; PILE_LEG_C finds 2 and 3 taken and gets 4.
TEST_F(AnsysComponents, NamesThatBeginAlikeGetTheLowestFreeNumber) {
  for (const char* const name :
       {"PILE_LEG_A", "pile_leg_b", "PILE_L_3", "PILE_LEG_C", "PILE", "PILE", "PILE_2"})
    ASSERT_EQ(PCMREC({name, "node", {7}}), 0);
  // Eight more of them use up 5 to 9 and go on to 10, where the stem gives up one more character
  // to stay within eight.
  for (int i = 0; i < 8; ++i) ASSERT_EQ(PCMREC({"PILE_LEG_D", "node", {7}}), 0);
  std::vector<std::string> names;
  for (const std::string& line : written())
    if (line.starts_with("cmblock,")) names.push_back(line.substr(8, 8));
  EXPECT_EQ(names, (Lines{"PILE_LEG", "pile_l_2", "PILE_L_3", "PILE_L_4", "PILE    ", "PILE_2  ",
                          "PILE_2_2", "PILE_L_5", "PILE_L_6", "PILE_L_7", "PILE_L_8", "PILE_L_9",
                          "PILE__10", "PILE__11", "PILE__12"}));
}

// The first range of a component selects anew (s) and the next ones add to it (a). A single number
// is a range from itself to itself, and the closing allsel lifts the last selection.
TEST_F(AnsysComponents, AsSelectionsOfTheirOwnKind) {
  ANSCOM.options.componentsBlocked = false;
  ASSERT_EQ(PCMREC({"E", "elem", {1, -5, 9}}), 0);
  ASSERT_EQ(PCMREC({"N", "node", {7}}), 0);
  EXPECT_EQ(written(), (Lines{"/com, Reading Component data", "esel,s,elem,,       1,       5",
                              "esel,a,elem,,       9,       9", "cm,E       ,elem",
                              "nsel,s,node,,       7,       7", "cm,N       ,node", "allsel"}));
}

TEST_F(AnsysComponents, NamesThatWereCutStayDifferent) {
  ASSERT_EQ(PCMREC({"TOPSIDE_1", "node", {1}}), 0);
  ASSERT_EQ(PCMREC({"TOPSIDE_2", "node", {2}}), 0);
  const Lines lines = written();
  // Behind the /com line each component takes three lines here, so the second one begins at index
  // 4.
  EXPECT_EQ(lines[1], "cmblock,TOPSIDE_,node,     1");
  EXPECT_EQ(lines[4], "cmblock,TOPSID_2,node,     1");
  EXPECT_TRUE(messages.has("Set TOPSIDE_2")) << messages.text();
  EXPECT_TRUE(messages.has("is named TOPSID_2 in the ANSYS file.")) << messages.text();
}

TEST_F(AnsysComponents, BecomeSetsOfInternalNumbers) {
  addNodes(2500);
  GNBREC(30)->internal = 0;  // nothing uses it
  // This range runs from 70 down to 30 and so has no members; the set gets no record.
  ASSERT_EQ(PCMREC({"EMPTY", "NODE", {70, -30}}), 0);
  ASSERT_EQ(PCMREC({"A_LONGER_NAME", "NODE", {10, -50, 25000, 90}}), 0);
  // The end may lie far above the highest node: this means all nodes from 40 on.
  ASSERT_EQ(PCMREC({"ALL", "NODE", {40, -2000000000}}), 0);
  for (const int unused : {60, 80}) GNBREC(unused)->internal = 0;
  ASSERT_EQ(PCMREC({"UNUSED", "NODE", {30, 60, 80}}), 0);
  ASSERT_EQ(PCMREC({"GONE", "NODE", {10, 7, 8, 9}}), 0);
  ANSCOM.notConverted = {};
  ASSERT_EQ(ANWSET(), 0) << messages.text();
  EXPECT_TRUE(messages.has("       3 nodes marked as inactive -> excluded from set UNUSED."))
      << messages.text();
  EXPECT_TRUE(messages.has("       3 members of set GONE are not in the model. First: 7"));
  EXPECT_EQ(ANSCOM.notConverted, 3) << "no structure misses nodes that nothing uses";

  EXPECT_EQ(storedNumbers("GSETMEMB", {1, 1, 1}), std::vector<double>{});
  // Eleven numbers in all: five in front, then six members in the order given. 10 to 50 yields 1,
  // 2, 4 and 5 without the inactive node 30.
  EXPECT_EQ(storedNumbers("GSETMEMB", {2, 1, 1}),
            (std::vector<double>{11, 2, 1, 1, 0, 1, 2, 4, 5, 2500, 9}));
  EXPECT_TRUE(messages.has("Node       30 marked as inactive -> excluded from set A_LONGER"))
      << messages.text();
  const std::vector<double> last = storedNumbers("GSETMEMB", {3, 3, 1});
  // Nodes 40 to 25000 are 2497, less the inactive 60 and 80. A record takes 1019 members, so the
  // third one holds the remaining 457.
  ASSERT_EQ(last.size(), 5U + 2495 - 2 * 1019);
  EXPECT_EQ(last[5], 6 + 2 * 1019);
  EXPECT_EQ(last.back(), 2500);
  std::string name;
  std::vector<std::string> text;
  int names = 0, count = 0;
  ASSERT_EQ(GTXT73("TDSETNAM", std::array{2}, 1, name, names, 0, text, count), 0);
  // The set keeps its full name; only the message above shows it cut to eight characters.
  EXPECT_EQ(name, "A_LONGER_NAME");
}

}  // namespace
}  // namespace quandel
