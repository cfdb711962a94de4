/*
 * Feeds command lines through the reader and looks at the nodes and elements stored by them.
 * Refused commands do not make read fail, so the tests count errors by command name and look for
 * the messages.
 */
#include "converters/ansys/read/node_and_element_commands.h"

#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysNodeCommands = AnsysInput;
using Numbers = std::vector<int>;

// An element that isn't stored gives an empty list, so a comparison fails instead of following a
// null pointer.
Numbers nodesOf(int element) {
  const AnsysElement* const found = GEBREC(element);
  if (found == nullptr) return {};
  return {found->nodeList().begin(), found->nodeList().end()};
}

TEST_F(AnsysNodeCommands, NodesGetPlaceAndAnglesInAnyOrder) {
  EXPECT_EQ(read({"n,r5.3,loc,    5,    0,    0,    1.000000,    2.000000,    3.000000",
                  "N,UNBL,ANG,5,,,10", "n,r5.3,loc,,7,8,,,4.", "n,7,,,3.", "n,r5.3,ang,9,0,0,1",
                  "n,8", "N,R5.1,LOC,      -1,", "EN,R5.5,ATTR,     -1,", "finish"}),
            0);
  EXPECT_EQ(GNBREC(5)->place, (Vector3{1, 2, 3}));
  EXPECT_EQ(GNBREC(5)->angles, (Vector3{10, 0, 0}));
  // The number was blank and the highest one so far was 5. Fields 5 and 6 went to the solid model,
  // and blank coordinates became 0.
  EXPECT_EQ(GNBREC(6)->place, (Vector3{0, 0, 4}));  // the next number
  EXPECT_EQ(GNBREC(6)->solidModel, (std::array{7, 8}));
  EXPECT_EQ(GNBREC(7)->place, (Vector3{0, 0, 3}));
  EXPECT_EQ(GNBREC(8)->place, Vector3{});  // blank coordinates are 0
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
}

TEST_F(AnsysNodeCommands, PlacesInOtherCoordinateSystemsAreRefused) {
  EXPECT_EQ(
      read({"csys,1", "n,1,10,90", "N,R5.3,LOC,2,0,0,1,2,3", "csys", "n,3,10", "csys,c", "n,4,10",
            "csys,0", "local,11,1", "n,4,10", "csys,0", "cs,12,1,1,2,3", "n,4,10", "finish"}),
      0);
  EXPECT_EQ(GNBREC(1), nullptr);
  EXPECT_NE(GNBREC(2), nullptr);  // ANSYS writes all places along the global axes
  EXPECT_NE(GNBREC(3), nullptr);
  EXPECT_EQ(GNBREC(4), nullptr);
  // Refused are node 1 and the three tries for node 4. LOCAL and CS make their new system the
  // active one, which is why CSYS,0 is needed before each of them.
  EXPECT_EQ(errorsOf("N"), 4) << messages.text();
}

TEST_F(AnsysNodeCommands, BadNodesAreRefused) {
  const std::string bad[] = {"n,0",
                             "n,r5.3,loc,5",
                             "n,r5.3,loc,-5,0,0,1,1,1",
                             "n,r5.3,loc,5,0,0,1,1,x",
                             "n,r5.3,foo,5,0,0,1,1,1",
                             "n,7,p",
                             "n,7,l/2,0,0",
                             "n,all,1,1,1",
                             "n,all"};
  int errors = 0;
  for (const std::string& line : bad) {
    // Errors add up over the calls, hence the running count. Each line must add exactly one error
    // and leave the store empty.
    EXPECT_EQ(read({line, "finish"}), 0);
    EXPECT_EQ(errorsOf("N"), ++errors) << line;
    EXPECT_EQ(NODDAT.count(), 0) << line;
  }
  EXPECT_TRUE(messages.has("N command has unknown data type FOO")) << messages.text();
  EXPECT_TRUE(messages.has("N command is skipped"));
}

TEST_F(AnsysNodeCommands, ElementsComeInTwoLines) {
  EXPECT_EQ(read({"en,r5.5,attr,    4,    1,    2,    3,    6,    0,   50,    0,    0,    0",
                  "en,r5.5,node,   11,   12,   13,   14", "en,r5.1,attr,3,1,2,3,51,0,8,9,10",
                  "en,r5.1,node,11,12,,,", "EN,UNBL,ATTR,2,1,1,1,1,0,52", "EN,UNBL,NODE,1,2,3",
                  "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_EQ(nodesOf(50), (Numbers{11, 12, 13, 14}));
  EXPECT_EQ(GEBREC(50)->attributes(), (std::array{1, 2, 3, 6, 0, 0, 0, 0, 0, 0, 50}));
  EXPECT_EQ(nodesOf(51), (Numbers{11, 12, 0}));
  // In R5.1 the fields behind number 51 are system 0, solid model 8, birth and death 9 and
  // exclusion 10. The section has no field and stays 0.
  EXPECT_EQ(GEBREC(51)->attributes(), (std::array{1, 2, 3, 0, 0, 9, 8, 0, 0, 10, 51}));
  // Three nodes were given, but the attribute line announced two.
  EXPECT_EQ(nodesOf(52), (Numbers{1, 2}));
}

TEST_F(AnsysNodeCommands, NodesOfARefusedElementGoToNoOther) {
  EXPECT_EQ(
      read({"en,r5.5,node,1,2", "en,r5.5,attr,2,1,1,1,1,0,7", "en,r5.5,node,1,2",
            "en,r5.5,attr,20,1,1,1,1,0,8", "en,r5.5,node,3,4,5,6,7,8,9,10",
            "en,r5.5,attr,2,1,1,1,1,0,9x", "en,r5.5,node,5,6", "en,r5.1,attr,4,1,1,1", "finish"}),
      0);
  EXPECT_EQ(ELMDAT.count(), 1);
  EXPECT_EQ(nodesOf(7), (Numbers{1, 2}));
  // Three node lines have no element to go to: the first one and those behind the refused elements
  // 8 and 9. The other three errors are the attribute lines of 8 and 9 and the one that is too
  // short.
  EXPECT_EQ(errorsOf("EN"), 6) << messages.text();
  EXPECT_TRUE(messages.has("EN command is illegal - too few arguments"));
}

TEST_F(AnsysNodeCommands, ShortElementsHaveTheAttributesThatWereSet) {
  EXPECT_EQ(read({"et,2,44", "type,2", "mat,4", "real,6", "en,9,1,2", "finish"}), 0);
  // The fourth number is the section: it is 1 although no command has set it.
  EXPECT_EQ(GEBREC(9)->attributes(), (std::array{4, 2, 6, 1, 0, 0, 0, 0, 0, 0, 9}));
  EXPECT_FALSE(messages.has("not be complete")) << messages.text();
}

TEST_F(AnsysNodeCommands, ShortElementsMayHaveNoAttributes) {
  EXPECT_EQ(read({"en,3,10,11,12,13", "en,4,1,2,3,4,5,6,7,8", "en,5,1,2,3,4,5,6,7,8,9", "en,6,p",
                  "finish"}),
            0);
  EXPECT_EQ(nodesOf(3), (Numbers{10, 11, 12, 13}));
  EXPECT_EQ(nodesOf(4), (Numbers{1, 2, 3, 4, 5, 6, 7, 8}));
  // Elements 3 and 4 are stored even without a known type. Element 5 has nine nodes, one too many,
  // and element 6 is the skipped P form.
  EXPECT_EQ(ELMDAT.count(), 2);
  EXPECT_TRUE(messages.has("The data of element      3 will not be complete."));
}

}  // namespace
}  // namespace quandel
