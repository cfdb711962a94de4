/*
 * Feeds selection commands and CM lines to the parser and checks which components are stored.
 * Selections last from one read to the next, so later checks begin with allsel.
 */
#include "converters/ansys/read/selected_components.h"

#include "converters/ansys/read/reading_state.h"
#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysSelectedComponents = AnsysInput;
using Members = std::vector<int>;

// As WRITE has components that are not blocked.
TEST_F(AnsysSelectedComponents, HoldTheNumbersThatAreSelected) {
  EXPECT_EQ(
      read({"nsel,s,node,,       3,       3", "nsel,a,node,,       5,       9", "cm,DECK    ,node",
            "esel,s,elem,,7", "cm,HULL,elem", "allsel", "cm,ALL_OF,node"}),
      0);
  ASSERT_EQ(CMBLOCKS.count(), 3) << messages.text();
  EXPECT_EQ(CMBLOCKS[1].name, "DECK");
  EXPECT_EQ(CMBLOCKS[1].members, (Members{3, 5, -9}));
  EXPECT_EQ(CMBLOCKS[2].kind, "ELEM");
  EXPECT_EQ(CMBLOCKS[2].members, (Members{7}));
  // After allsel the range is 1 to the largest int, whatever numbers the model has.
  EXPECT_EQ(CMBLOCKS[3].members, (Members{1, -2147483647}));
}

TEST_F(AnsysSelectedComponents, AreToldWhenTheSelectionIsNotKnown) {
  // Adding node 5 doesn't make the selection by location known. TOP is stored because the elements
  // were never narrowed, and the component of lines is no error.
  EXPECT_EQ(
      read({"nsel,s,loc,z,0", "nsel,a,node,,5", "cm,BOTTOM,node", "cm,TOP,elem", "cm,L,line"}), 0);
  ASSERT_EQ(CMBLOCKS.count(), 1);
  EXPECT_EQ(CMBLOCKS[1].name, "TOP");
  EXPECT_TRUE(messages.has("Component BOTTOM               has an unknown selection."))
      << messages.text();
  EXPECT_EQ(errorsOf("CM"), 1);

  for (const char* const selection : {"cmsel,s,TOP", "nsle,s", "allsel,below,elem"}) {
    EXPECT_EQ(read({"allsel", selection, "cm,A,node"}), 0);
    EXPECT_EQ(CMBLOCKS.count(), 1) << selection;
  }
  // Each command leaves the other kind known, so both components are stored.
  EXPECT_EQ(read({"allsel", "nsle", "cm,A,elem", "allsel", "esln", "cm,A,node"}), 0);
  EXPECT_EQ(CMBLOCKS.count(), 3);
}

}  // namespace
}  // namespace quandel
