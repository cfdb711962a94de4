/*
 * Checks how point masses turn into mass elements and sets into components. Each test stores
 * records in the fixture's model, calls fillStores and then ANPP16 or ANPP13, and looks at the
 * text written by ANPP15, the blocks in CMBLOCKS or the messages. Records name nodes and elements
 * by their place in the model (1, 2, 3), while the expected output has their outer numbers (10,
 * 20, 30).
 */
#include "converters/ansys/write/point_masses_and_sets.h"

#include "converters/ansys/component_store.h"
#include "testing/ansys_model.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;
using Numbers = std::vector<int>;

class AnsysMassesAndSets : public AnsysModel {
 protected:
  AnsysMassesAndSets() { ANSCOM.options = {}; }
  // Puts the nodes at x = 1, 2, 3 and so on, so no two of one call share a place and a mass
  // element can find its node by coordinates.
  void addNodes(const Numbers& numbers) {
    float x = 0;
    for (const int number : numbers) addNode(number, x += 1, 0, 0);
  }
  void addSet(int set, int part, int kind, Numbers members) {
    EXPECT_TRUE(records.store(GSETMEMB{set, part, kind, std::move(members)}));
  }
};

// Masses 1, 1, 2 and 0 need three sets: nodes 10 and 20 share 2001, node 30 has 2002 and node 40
// has 2003. Node 40 is named by number because node 50 lies at the same coordinates, where a
// search by place could find either.
TEST_F(AnsysMassesAndSets, EqualMassesShareASet) {
  addNodes({10, 20, 30, 40});
  addNode(50, 4, 0, 0);  // where node 40 is
  ANSCOM.options.groupedNaming = true;
  const float masses[] = {1, 1, 2, 0};
  for (int node = 1; node <= 4; ++node) {
    const float mass = masses[node - 1];
    EXPECT_TRUE(records.store(BNMASS{node, {mass, mass, mass}}));
  }
  fillStores();
  ASSERT_EQ(ANPP16(), 0);
  EXPECT_TRUE(messages.has("NODE       40 HAS NEGATIVE POINT MASS SUM")) << messages.text();
  EXPECT_EQ(written(ANPP15),
            (Lines{"/com, Reading Point mass data", "allsel", "type,5", "real,   2001",
                   "e, node(    0.100000E+01,    0.000000E+00,    0.000000E+00)",
                   "e, node(    0.200000E+01,    0.000000E+00,    0.000000E+00)", "real,   2002",
                   "e, node(    0.300000E+01,    0.000000E+00,    0.000000E+00)", "real,   2003",
                   "e,      40"}));
  EXPECT_EQ(counts[pointMassPacket], 4);
}

// They are those of its freedoms. The axes of nodes 1 to 3 are turned by 90 degrees about z.
TEST_F(AnsysMassesAndSets, MassesThatDifferAlongTheAxesOfTheirNodeAreTold) {
  // A quarter turn about z swaps x and y. {5, 5, 1} is the same after it, but {5, 1, 1} is not,
  // nor are the last three values 1, 2, 2 of node 3. Node 4 has unequal masses too but keeps the
  // global axes, so two losses remain.
  addNodes({10, 20, 30, 40});
  EXPECT_TRUE(records.store(BNTRCOS{5, {0, -1, 0, 1, 0, 0, 0, 0, 1}}));
  for (const int node : {1, 2, 3}) EXPECT_TRUE(records.store(BNDOF{node, 5, 5}));
  EXPECT_TRUE(records.store(BNMASS{1, {5, 5, 1}}));
  EXPECT_TRUE(records.store(BNMASS{2, {5, 1, 1}}));
  EXPECT_TRUE(records.store(BNMASS{3, {5, 5, 5, 1, 2, 2}}));
  EXPECT_TRUE(records.store(BNMASS{4, {5, 1, 1}}));
  fillStores();
  ASSERT_EQ(ANPP16(), 0);
  EXPECT_TRUE(messages.has("Masses of node       20 differ")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

// ANSYS may still have the set that the file of another superelement ended with.
TEST_F(AnsysMassesAndSets, TheFirstMassNamesItsSet) {
  addNodes({10});
  EXPECT_TRUE(records.store(BNMASS{1, {5, 5, 5}}));
  fillStores();
  ASSERT_EQ(ANPP16(), 0);
  EXPECT_EQ(written(ANPP15)[3], "real,      1");
}

// Not even the heading or the type line may appear when there is no mass.
TEST_F(AnsysMassesAndSets, WithoutMassesNothingIsWritten) {
  addNodes({1});
  fillStores();
  ASSERT_EQ(ANPP16(), 0);
  ASSERT_EQ(ANPP13(), 0);
  EXPECT_EQ(written(ANPP15), Lines{});
  EXPECT_EQ(CMBLOCKS.count(), 0);
}

// A negative number closes a range: 10, 11, 12, 20 becomes 10, -12, 20. Members keep their stored
// order, and the two parts of set 3 are joined into one component. Set 2 has no stored name and is
// called SET2.
TEST_F(AnsysMassesAndSets, NumbersThatFollowEachOtherBecomeRanges) {
  addNodes({10, 11, 12, 20, 30});
  addSet(1, 1, setOfNodes, {1, 2, 3, 4});
  addSet(2, 1, setOfNodes, {1, 4, 5});
  addSet(3, 1, setOfNodes, {5, 1, 2, 3});
  addSet(3, 2, setOfNodes, {4});
  EXPECT_TRUE(records.storeName("TDSETNAM", 1, "DECK"));
  fillStores();
  ASSERT_EQ(ANPP13(), 0);
  ASSERT_EQ(CMBLOCKS.count(), 3);
  EXPECT_EQ(CMBLOCKS[1].name, "DECK");
  EXPECT_EQ(CMBLOCKS[1].kind, "node");
  EXPECT_EQ(CMBLOCKS[1].members, (Numbers{10, -12, 20}));
  EXPECT_EQ(CMBLOCKS[2].name, "SET2");
  EXPECT_EQ(CMBLOCKS[2].members, (Numbers{10, 20, 30}));
  EXPECT_EQ(CMBLOCKS[3].members, (Numbers{30, -30, 10, -12, 20}));
}

// Element 8 gets no ANSYS element, so set 2, which holds nothing else, becomes no component. In
// set 1 the members 7, 9 and 10 remain, and 20 joins them as the second half of the curved beam.
TEST_F(AnsysMassesAndSets, ElementsThatAreNotThereAreLeftOut) {
  addNodes({1, 2, 3, 4});
  EXPECT_TRUE(records.store(GELTH{1, 5}));
  EXPECT_TRUE(records.store(MISOSEL{.number = 1, .youngsModulus = 1}));
  for (const int number : {7, 8, 9})
    addElement(number, number == 8 ? 18 : kavelQuadrilateral, {1, 2, 3, 4},
               {.material = 1, .section = {1}});
  EXPECT_TRUE(records.store(GBEAMG{2, {1, 1, 1, 1}}));
  addElement(10, kavelCurvedBeam, {1, 2, 3}, {.material = 1, .section = {2}});  // in two halves
  addSet(1, 1, setOfElements, {1, 2, 3, 4});
  addSet(2, 1, setOfElements, {2});
  addSet(3, 1, setOfNodes, {1, 99});
  addSet(4, 1, setOfNodes, {});  // nothing is lost with it
  fillStores();
  // Starts the count anew, so that losses counted while the stores were filled stay out of the
  // total below.
  ANSCOM.notConverted = {};
  ASSERT_EQ(ANPP13(), 0);
  ASSERT_EQ(CMBLOCKS.count(), 2);
  EXPECT_EQ(CMBLOCKS[1].members, Numbers{1});  // sets of nodes come first
  EXPECT_EQ(CMBLOCKS[2].members, (Numbers{7, 9, -10, 20}));
  EXPECT_TRUE(messages.has("Set SET2")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

}  // namespace
}  // namespace quandel
