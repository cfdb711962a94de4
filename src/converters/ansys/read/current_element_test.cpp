/*
 * Reads short inputs and checks which elements E makes of them: their numbers, attributes and
 * nodes, and what is refused. Each test calls read() and then looks into the stores, which a
 * second read() in the same test finds as the first one left them.
 */
#include "converters/ansys/read/current_element.h"

#include "converters/ansys/element_store.h"
#include "converters/ansys/read/load_stores.h"
#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysCurrentElement = AnsysInput;

TEST_F(AnsysCurrentElement, HasTheNextNumberAndTheAttributesInForce) {
  // The element 40 makes 41 the next number.
  EXPECT_EQ(read({"en,r5.5,attr,2,1,1,1,1,0,40", "en,r5.5,node,1,2", "e,3,4", "type,2", "real,7",
                  "mat,3", "secnum,5", "esys,11", "e,5,6,,8"}),
            0);
  const AnsysElement& first = *GEBREC(41);
  EXPECT_EQ(first.attributes(), (std::array{1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 41}));
  EXPECT_EQ(first.nodes, (std::array{3, 4, 0, 0, 0, 0, 0, 0}));
  const AnsysElement& second = *GEBREC(42);
  // MAT 3 comes first, then TYPE 2, REAL 7, SECNUM 5 and ESYS 11.
  EXPECT_EQ(second.attributes(), (std::array{3, 2, 7, 5, 11, 0, 0, 0, 0, 0, 42}));
  EXPECT_EQ(second.nodes, (std::array{5, 6, 0, 8, 0, 0, 0, 0}));
}

// As WRITE has the masses of nodes: with 6 digits, and gravity that is no load of the model.
TEST_F(AnsysCurrentElement, ItsNodeCanBeGivenByItsPlace) {
  // 1.2345678 with 6 digits is 0.123457E+01, which still has to find node 7.
  EXPECT_EQ(read({"n,r5.3,loc,7,0,0,1.2345678,0,-0.0", "n,r5.3,loc,8,0,0,5,5,5",
                  "n,r5.3,loc,9,0,0,5,5,5", "/com, Reading Point mass data", "acel,0,0,9810",
                  "e, node(    0.123457E+01,    0.000000E+00,    0.000000E+00)"}),
            0);
  ASSERT_NE(GEBREC(1), nullptr);
  EXPECT_EQ(GEBREC(1)->nodes[0], 7);
  EXPECT_EQ(GEBREC(1)->nodeCount, 1);
  EXPECT_EQ(ACCDATA.count(), 0);

  // Two nodes stand there, and none.
  EXPECT_EQ(read({"e,node(5,5,5)", "e,node(1,1,1)", "e,all", "acel,0,0,9810"}), 0);
  EXPECT_EQ(ELMDAT.count(), 1);
  EXPECT_TRUE(messages.has("E command is illegal"));
  // Without the heading before it the same ACEL line is a load.
  EXPECT_EQ(ACCDATA.count(), 1);
}

}  // namespace
}  // namespace quandel
