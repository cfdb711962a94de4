/*
 * Compares the written text, line by line, with what ANSYS is expected to read. Nodes and elements
 * are put straight into the stores, without a model to convert. Each call of written uses a new
 * scratch file, while the stores and counts carry on through a test, so later calls write the
 * earlier items again.
 */
#include "converters/ansys/write/node_and_element_output.h"

#include <gtest/gtest.h>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "testing/scratch_lines.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

class AnsysModelOutput : public testing::Test {
 protected:
  AnsysCounts counts{};
  AnsysModelOutput() {
    // The stores are shared between tests and have to be set up anew before anything is added.
    EXPECT_EQ(ALNBDT(0), 0);
    EXPECT_EQ(ALEBDT(0), 0);
    declareWrittenTypes();
  }
  static void addNode(int number, Vector3 place, Vector3 angles = {}) {
    AnsysNode node;
    node.number = number;
    node.place = place;
    node.angles = angles;
    ASSERT_EQ(PNBREC(node), 0);
  }
  // Nodes 10 and 11 need not be stored, as the writer puts out their numbers without looking them
  // up.
  static void addBeam(int number) {
    AnsysElement beam;
    beam.material = 1;
    beam.type = slotBeam188;
    beam.real = -1;
    beam.section = 4;
    beam.nodeCount = 2;
    beam.nodes = {10, 11};
    beam.number = number;
    ASSERT_EQ(PEBREC(beam), 0);
  }
  template <class Write>
  Lines written(Write write) {
    ScratchLines file;
    EXPECT_EQ(write(file.unit, counts), 0);
    return file.lines();
  }
};

TEST_F(AnsysModelOutput, NodesInABlock) {
  // An empty store gives no heading and no block either.
  EXPECT_EQ(written(WNBDAT), Lines{});
  addNode(10, {1, -2.5F, 0});
  // A negative value fills its 16 columns completely, which is why it follows the one before it
  // without a space.
  EXPECT_EQ(
      written(WNBDAT),
      (Lines{"/com, Reading Node data", "nblock, 6,solid,        10,         1", "(3i8, 6e16.9)",
             "      10       0       0 0.100000000E+01-0.250000000E+01 0.000000000E+00"
             " 0.000000000E+00 0.000000000E+00 0.000000000E+00",
             "n,r5.3,loc,     -1"}));
  addNode(1234567890, {});
  const Lines wide = written(WNBDAT);
  EXPECT_EQ(wide[2], "(3i10, 6e16.9)");
  // The ten digits set the width for all three integer fields, so the zeros move to 10 columns as
  // well.
  EXPECT_EQ(wide[4].substr(0, 30), "1234567890         0         0");
  // The three calls wrote 0, 1 and 2 nodes, and the counts add up.
  EXPECT_EQ(counts[nodePacket], 3);
}

TEST_F(AnsysModelOutput, NodesAsCommands) {
  ANSCOM.options.nodesBlocked = false;
  addNode(10, {1, 2, 3});
  // Six digits run over the usual 5 columns, and the angle calls for a second command.
  addNode(100000, {0, 0, 0}, {0, 0, 15});
  EXPECT_EQ(
      written(WNBDAT),
      (Lines{"/com, Reading Node data",
             "n,r5.3,loc,   10,    0,    0, 0.100000000E+01, 0.200000000E+01, 0.300000000E+01",
             "n,r5.3,loc,100000,    0,    0, 0.000000000E+00, 0.000000000E+00, 0.000000000E+00",
             "n,r5.3,ang,100000,    0,    0, 0.000000000E+00, 0.000000000E+00, "
             "0.150000000E+02"}));
}

TEST_F(AnsysModelOutput, ElementsInABlock) {
  EXPECT_EQ(written(WEBDAT), Lines{});
  addBeam(7);
  AnsysElement spring;  // without counterpart: the file has no type for it
  spring.number = 8;
  ASSERT_EQ(PEBREC(spring), 0);
  // The spring shows nowhere: the heading gives 7 as the highest number and 1 as the count,
  // although element 8 is stored.
  EXPECT_EQ(written(WEBDAT),
            (Lines{"/com, Reading Element data", "eblock, 19,solid,         7,         1", "(19i7)",
                   "      1      7     -1      4      0      0      0      0      0"
                   "      0      7     10     11",
                   "     -1"}));
  EXPECT_EQ(counts[elementPacket], 1);
  addBeam(12345678);
  const Lines wide = written(WEBDAT);
  EXPECT_EQ(wide[2], "(19i8)");
  // Ten fields of 8 columns come before this point, so the text starts with the eleventh, the
  // element number, and goes on with the nodes.
  EXPECT_EQ(wide[4].substr(80), "12345678      10      11");
}

TEST_F(AnsysModelOutput, ElementsAsCommandsOfEachRelease) {
  addBeam(7);
  ANSCOM.options.elementsBlocked = false;
  EXPECT_EQ(written(WEBDAT),
            (Lines{"/com, Reading Element data",
                   "en,r5.5,attr,    2,    1,    7,   -1,    4,    0,    7,    0,    0,    0",
                   "en,r5.5,node,   10,   11"}));
  // Blocks are asked for again on purpose: the older release must still get commands.
  ANSCOM.options.elementsBlocked = true;
  ANSCOM.options.olderRelease = true;
  EXPECT_EQ(written(WEBDAT),
            (Lines{"/com, Reading Element data",
                   "en,r5.1,attr,    2,    1,    7,   -1,    7,    0,    0,    0,    0",
                   "en,r5.1,node,   10,   11"}));
}

}  // namespace
}  // namespace quandel
