/*
 * Checks numbering and the records of nodes and elements against stores that the fixture's helpers
 * fill directly, without reading commands. Apart from the header test, each test fills the stores,
 * calls ANINUM and then the writers, and looks records up by internal number. An expected record
 * begins with its own length: {5, 20, 1, 6, 123456} is five numbers long.
 */
#include "converters/ansys/read/model_records.h"

#include <gtest/gtest.h>

#include "converters/ansys/read/load_stores.h"
#include "database/results/text_groups.h"
#include "testing/ansys_stores.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class AnsysModelRecords : public AnsysStores {};

TEST_F(AnsysModelRecords, TheHeaderTellsTheSuperelementAndItsOrigin) {
  ASSERT_EQ(ANWHEA(7), 0) << messages.text();
  EXPECT_EQ(storedNumbers("IDENT", {1}), (Numbers{5, 1, 7, 0, 0}));
  std::string name;
  std::vector<std::string> lines;
  int nameLength = 0, lineCount = 0;
  EXPECT_EQ(GTXT73("DATE", std::array{1}, 1, name, nameLength, 10, lines, lineCount), 0);
  EXPECT_EQ(lineCount, 4);
}

// Store order counts, not the size of the numbers: 70 is unused and gets none, 20 becomes 1 and 10
// becomes 2. Node 5 only gives the beam its direction, so it is neither written nor told.
TEST_F(AnsysModelRecords, NodesInUseAreNumberedInTheirOrder) {
  addNode(70, 1, 2, 3);
  addNode(20, 0, 0, 0);
  addNode(10, 4, 0, 0, {0, 0, 15});
  addNode(5, 0, 9, 0);  // only guides
  addConstants(1, {1, 1, 1, 1, 1, 0, 0, 1});
  addElement({.type = beam4, .real = 1, .number = 3}, {20, 10, 5});
  ANINUM();
  ASSERT_EQ(ANWNOD(), 0);
  EXPECT_EQ(storedNumbers("GNODE", {1}), (Numbers{5, 20, 1, 6, 123456}));
  EXPECT_EQ(storedNumbers("GCOORD", {2}), (Numbers{5, 2, 4, 0, 0}));
  EXPECT_TRUE(messages.has("Node       70 is inactive and will not be converted."));
  EXPECT_EQ(ANSCOM.notConverted, 0) << "nobody misses node 70, nor the angles of node 10";
  EXPECT_EQ(ANSCOM.counts.GNODE, 2);
}

TEST_F(AnsysModelRecords, NodesOfSolidsAloneDoNotTurn) {
  for (int i = 1; i <= 8; ++i) addNode(i, static_cast<float>(i), 0, static_cast<float>(i % 3));
  addConstants(1, {0.5F});
  addElement({.type = shell63, .real = 1, .number = 5}, {1, 2, 3, 4});
  addElement({.type = shell63, .real = 1, .number = 6}, {3, 4, 5, 6});
  ANINUM();
  // Put in after ANINUM, so the numbering is still that of two shells. Nodes 5 and 6 then belong
  // to the solid alone, while 3 and 4 are shared with the shell and must keep six freedoms.
  constexpr AnsysCounterpart solid{kavelTetrahedron, 4, 4, 4, {1, 2, 3, 4}};
  GEBREC(6)->counterpart = &solid;
  ASSERT_EQ(ANWNOD(), 0);
  EXPECT_EQ(storedNumbers("GNODE", {4}), (Numbers{5, 4, 4, 6, 123456})) << "a shell has it, too";
  EXPECT_EQ(storedNumbers("GNODE", {5}), (Numbers{5, 5, 5, 3, 123}));

  ASSERT_EQ(ANWELM(), 0) << messages.text();
  // The solid refers to no property, although its real constant set 1 exists.
  EXPECT_EQ(referencesOf(2), (Numbers{13, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  ASSERT_EQ(UNLORC(1, 5, 10, 0, 3, false), 0);
  ASSERT_EQ(ANWNLO(), 0) << messages.text();
  // A node with three freedoms gets three load values, here 0, 0 and 10 behind the count 3.
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 5}), (Numbers{10, 1, 0, 0, 0, 5, 3, 0, 0, 10}));
}

TEST_F(AnsysModelRecords, ElementsGetTheirNodesInTheSuitesOrder) {
  for (int i = 1; i <= 8; ++i) addNode(10 * i, static_cast<float>(i), 0, static_cast<float>(i % 3));
  addConstants(1, {0.5F});
  // ANSYS gives the four corners and then the nodes between them; the record alternates. Node 50,
  // fifth here, has internal number 5 and comes second in the record.
  addElement({.type = shell93, .real = 1, .number = 5}, {10, 20, 30, 40, 50, 60, 70, 80});
  // A corner given twice makes a triangle: 40 and 70 are missing here because 30 stands in their
  // places, and six nodes remain. Element 7 shrinks from four nodes to three in the same way.
  addElement({.type = shell93, .real = 1, .number = 6}, {10, 20, 30, 30, 50, 60, 30, 80});
  addElement({.type = shell63, .real = 1, .number = 7}, {10, 20, 30, 30});
  addElement({.type = shell63, .real = 1, .number = 8}, {10, 20, 30, 40});
  ANINUM();
  ASSERT_EQ(ANWELM(), 0) << messages.text();
  const auto element = [](int internal) { return storedNumbers("GELMNT1", {internal}); };
  EXPECT_EQ(element(1), (Numbers{13, 5, 1, 28, 0, 1, 5, 2, 6, 3, 7, 4, 8}));
  EXPECT_EQ(element(2), (Numbers{11, 6, 2, 26, 0, 1, 2, 3, 5, 6, 8}));
  EXPECT_EQ(element(3), (Numbers{8, 7, 3, 25, 0, 1, 2, 3}));
  EXPECT_EQ(element(4), (Numbers{9, 8, 4, 24, 0, 1, 2, 3, 4}));
  EXPECT_EQ(referencesOf(4), (Numbers{13, 4, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}));
}

TEST_F(AnsysModelRecords, ElementsThatCantBeConvertedLeaveNoGap) {
  for (int i = 1; i <= 4; ++i) addNode(i, static_cast<float>(i), 0, static_cast<float>(i % 3));
  addConstants(1, {0.5F});
  addElement({.type = 77, .real = 1, .number = 10}, {1, 2, 3, 4});        // no such slot
  addElement({.type = shell63, .real = 1, .number = 11}, {1, 2, 3, 99});  // no such node
  addElement({.type = shell63, .real = 1, .number = 12}, {1, 2, 3, 4});
  addElement({.type = shell63, .real = 1, .number = 12}, {1, 2, 3, 3});
  ANINUM();
  ASSERT_EQ(ANWELM(), 0) << messages.text();
  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (Numbers{9, 12, 1, 24, 0, 1, 2, 3, 4}));
  EXPECT_TRUE(storedNumbers("GELMNT1", {2}).empty());
  EXPECT_TRUE(messages.has("Number of elements not converted:        2"));
  EXPECT_TRUE(messages.has("Element       12 is given twice"));
  // Two elements were refused by the check, and the second element 12 is lost in ANENUM. The first
  // element 12 still gets internal number 1.
  EXPECT_EQ(ANSCOM.notConverted, 3);
}

// Above 16,777,216 single precision knows even numbers only.
TEST_F(AnsysModelRecords, NumbersThatRecordsCantTellBecomeOthers) {
  // 20000001 is odd and becomes 3, the first number that no node has. 20000002 is even, can be
  // told exactly and stays as it is.
  for (const int number : {1, 2, 20000001, 20000002}) {
    addNode(number, static_cast<float>(number % 7), static_cast<float>(number % 5), 0);
  }
  addConstants(1, {0.5F});
  addElement({.type = shell63, .real = 1, .number = 1}, {1, 2, 20000001, 20000002});
  // Elements have numbers of their own, so the substitute here is 2, as only 1 is taken. The last
  // node is given twice, which leaves a triangle with internal nodes 1, 2 and 3.
  addElement({.type = shell63, .real = 1, .number = 30000001}, {1, 2, 20000001, 20000001});
  ANINUM();
  ASSERT_EQ(ANWNOD(), 0) << messages.text();
  ASSERT_EQ(ANWELM(), 0) << messages.text();
  EXPECT_EQ(storedNumbers("GNODE", {3}), (Numbers{5, 3, 3, 6, 123456}));
  EXPECT_EQ(storedNumbers("GNODE", {4}), (Numbers{5, 20000002, 4, 6, 123456}));
  EXPECT_EQ(storedNumbers("GELMNT1", {2}), (Numbers{8, 2, 2, 25, 0, 1, 2, 3}));
  EXPECT_TRUE(
      messages.has("Element   30000001 has too large a number and becomes element         2"))
      << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

TEST_F(AnsysModelRecords, BeamsAndMassesReferToAllTheyHave) {
  addNode(1, 0, 0, 0);
  addNode(2, 4, 0, 0);
  std::vector<float> values(18, 1.0F);
  addConstants(1, values);
  addConstants(2, {5, 5, 5});
  addElement({.material = 3, .type = beam44, .real = 1, .number = 10}, {1, 2});
  addElement({.material = 3, .type = mass21, .real = 2, .number = 11}, {2});
  ANINUM();
  ASSERT_EQ(ANWELM(), 0) << messages.text();
  EXPECT_EQ(referencesOf(1), (Numbers{13, 1, 3, 0, 0, 0, 0, 0, 0, 1, 0, 1, 1}));
  EXPECT_EQ(storedNumbers("GELMNT1", {2}), (Numbers{6, 11, 2, 11, 0, 2}));
  // The third number is the mass's property 2, not the material 3 that the element was given.
  EXPECT_EQ(referencesOf(2), (Numbers{13, 2, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(storedNumbers("MGMASS", {1}).at(3), 5);
}

}  // namespace
}  // namespace quandel
