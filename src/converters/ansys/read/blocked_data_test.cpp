/*
 * Feeds whole inputs with blocked commands to the reader and checks the stores, the messages and
 * the command counts that result. The inputs hold complete blocks, elements that are too large or
 * repeated, broken blocks and blocks without their end mark. The command behind a block is checked
 * as well, because a reader that stops at the wrong line would lose it or take data for commands.
 */
#include "converters/ansys/read/blocked_data.h"

#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysBlocks = AnsysInput;
using Lines = std::vector<std::string>;
using Numbers = std::vector<int>;

// An element that is not stored gives an empty list, so a comparison fails instead of reading
// through null.
Numbers nodesOf(int element) {
  const AnsysElement* const found = GEBREC(element);
  if (found == nullptr) return {};
  return {found->nodeList().begin(), found->nodeList().end()};
}

// What later releases write.
TEST_F(AnsysBlocks, ReadsAWholeModel) {
  // Real set 7 announces 9 values: its first line holds six, so 7, 8 and 9 come from the next line
  // in the second format. In the EBLOCK line field 2 is the type, field 3 the real set, field 9
  // the node count 4 and field 11 the element number 5; the nodes follow.
  EXPECT_EQ(
      read({"RLBLOCK,       2,       7,       9,       7",
            "(2i8,6g16.9)",
            "(7g16.9)",
            "       1       1  12.5000000    ",
            "       7       9  1.00000000      2.00000000      3.00000000      4.00000000      "
            "5.00000000    -0.600000000E-03",
            "  7.00000000      8.00000000      9.00000000    ",
            "NBLOCK,6,SOLID,      13,       3",
            "(3i9,6e21.13e3)",
            "        1        0        0 1.0000000000000E+000-2.5000000000000E-001 "
            "3.0000000000000E+002",
            "       13        4        5",
            "",
            "       20        0        0 1.0000000000000E+000 0.0000000000000E+000 "
            "0.0000000000000E+000"
            " 3.0000000000000E+001",
            "N,UNBL,LOC,       -1,",
            "EBLOCK,19,SOLID,         5,         1",
            "(19i9)",
            "        1        2        7        1        0        0        0        0        4     "
            "   0"
            "        5        1       13       20        1",
            "       -1",
            "CMBLOCK,A_LONG_NAME,ELEM,       9  ! users element component definition",
            "(8i10)",
            "         5        -8        10        11        12        13        14        15",
            "        16",
            "FINISH"}),
      0);
  EXPECT_EQ(messages.text(), "");
  EXPECT_EQ(ANCMDR(), 0);
  ASSERT_EQ(RCDATA.count(), 2);
  EXPECT_EQ(RCDATA[1].values, std::vector<float>{12.5F});
  EXPECT_EQ(RCDATA[2].number, 7);
  EXPECT_EQ(RCDATA[2].values, (std::vector<float>{1, 2, 3, 4, 5, -0.0006F, 7, 8, 9}));
  ASSERT_EQ(NODDAT.count(), 3);
  EXPECT_EQ(GNBREC(1)->place, (Vector3{1, -0.25F, 300}));
  // The line of node 13 ends after its integers, so its coordinates are zero, and the empty line
  // behind it adds no node.
  EXPECT_EQ(GNBREC(13)->place, Vector3{});
  EXPECT_EQ(GNBREC(13)->solidModel, (std::array{4, 5}));
  EXPECT_EQ(GNBREC(20)->angles, (Vector3{30, 0, 0}));
  ASSERT_EQ(ELMDAT.count(), 1);
  EXPECT_EQ(nodesOf(5), (Numbers{1, 13, 20, 1}));
  EXPECT_EQ(GEBREC(5)->type, 2);
  EXPECT_EQ(GEBREC(5)->real, 7);
  ASSERT_EQ(CMBLOCKS.count(), 1);
  EXPECT_EQ(CMBLOCKS[1].name, "A_LONG_NAME");
  // The 9 members take two lines of up to eight, and -8, which closes the range from 5, stays as
  // written.
  EXPECT_EQ(CMBLOCKS[1].members, (Numbers{5, -8, 10, 11, 12, 13, 14, 15, 16}));
}

// Behind 11 leading numbers a line of 19 fields has room for 8 of the 20 nodes, so the other 12
// fill a second line, which must be passed too or it would be read as an element.
TEST_F(AnsysBlocks, LargeElementsAreLeftOutWithAllTheirLines) {
  EXPECT_EQ(
      read({"eblock,19,solid", "(19i5)",
            "    1    1    1    1    0    0    0    0   20    0    7    1    2    3    4    5    6"
            "    7    8",
            "    9   10   11   12   13   14   15   16   17   18   19   20",
            "    1    1    1    1    0    0    0    0    3    0    8    1    2    0    4", "   -1",
            "finish"}),
      0);
  EXPECT_EQ(ELMDAT.count(), 1);
  // The line states 3 nodes but holds four places; the 0 keeps its place, so 4 remains the fourth
  // node.
  EXPECT_EQ(nodesOf(8), (Numbers{1, 2, 0, 4}));
  EXPECT_TRUE(messages.has("Cannot handle element with more than 8 nodes!!")) << messages.text();
  EXPECT_EQ(errorsOf("EBLOCK"), 1);
}

TEST_F(AnsysBlocks, AnElementThatIsGivenAgainHasItsNewNodes) {
  const std::string before = "    1    1    1    1    0    0    0    0    2    0    7";
  EXPECT_EQ(read({"eblock,19,solid", "(19i5)", before + "    1    2", before + "    3    4",
                  "   -1", "finish"}),
            0);
  EXPECT_EQ(ELMDAT.count(), 1);
  EXPECT_EQ(nodesOf(7), (Numbers{3, 4}));
}

struct BrokenBlock {
  std::string_view command;
  Lines lines;
  std::string_view message;
};

// The file then stands behind the data: the node 99 that follows is there, and nothing is unknown.
TEST_F(AnsysBlocks, ABrokenBlockIsOneErrorAndTheNextCommandIsRead) {
  const std::string format = "(3i8,6e16.9)", elements = "(19i8)";
  // In the case without a format line, the node line added below stands where the format is
  // expected and must still be read as a command. The counts 2000000 and 2000000000 are far above
  // the data given and have to end in a message, too.
  const BrokenBlock blocks[] = {
      {"NBLOCK", {"nblock,3,,5", "(1i9,3e20.9e3)", "        1  0.0", "-1"}, "Error in NBLOCK"},
      {"NBLOCK", {"nblock,6,solid", format, "       1       x", "       2"}, "internal file READ"},
      {"NBLOCK", {"nblock,6,solid", "(3i8,6q16.9)", "       1", "n,r5.3,loc,-1"}, "internal file"},
      {"NBLOCK", {"nblock,6,solid"}, "Data of NBLOCK   are not complete"},
      {"EBLOCK", {"eblock,19", elements, "       1       1", "      -1"}, "Error in EBLOCK"},
      {"EBLOCK", {"eblock,19,solid", "(5i8)", "       1       1", "      -1"}, "Error in EBLOCK"},
      {"EBLOCK", {"eblock,-1,solid", elements, "       1", "      -1"}, "Error in EBLOCK"},
      {"RLBLOCK",
       {"rlblock,1,1", "(2i8,6g16.9)", "(7g16.9)", "       1"},
       "Error in RLBLOCK  header"},
      {"RLBLOCK",
       {"rlblock,1,1,6,7", "(2i8,6g16.9)", "(7g16.9)", "       1 2000000     1.0"},
       "Data of RLBLOCK  are not complete"},
      {"CMBLOCK", {"cmblock,a,node", "(8i10)", "         1"}, "Error in CMBLOCK  header"},
      {"CMBLOCK", {"cmblock,a,volu,1", "(8i10)", "         1"}, "Error in CMBLOCK  header"},
      {"CMBLOCK", {"cmblock,a,node,2000000000", "(8i10)", "         1"}, "are not complete"},
  };
  for (const BrokenBlock& block : blocks) {
    // All cases share one fixture, so counts left from one NBLOCK case would add to those of the
    // next.
    INLOGD();
    messages.clear();
    DANBDT();
    DARCBD();
    Lines lines = block.lines;
    lines.insert(lines.end(), {"n,r5.3,loc,99,0,0,1,1,1", "finish"});
    EXPECT_EQ(read(lines), 0);
    EXPECT_TRUE(messages.has(block.message)) << block.lines[0] << "\n" << messages.text();
    EXPECT_EQ(errorsOf(block.command), 1) << block.lines[0];
    EXPECT_NE(GNBREC(99), nullptr) << block.lines[0];
    // A data line left unread would be taken for a command and counted as unknown; "?" is a name
    // that the table does not hold.
    EXPECT_EQ(countOf("?").total, 0) << block.lines[0] << "\n" << messages.text();
    // Nodes are not in this sum, since node 99 is there in every case.
    EXPECT_EQ(ELMDAT.count() + CMBLOCKS.count() + RCDATA.count(), 0) << block.lines[0];
  }
}

TEST_F(AnsysBlocks, ABlockWithoutItsMarkEndsAtTheNextCommand) {
  // ET ends the block and is still carried out; node 1 is kept, and the missing mark is only a
  // warning.
  EXPECT_EQ(read({"nblock,0,solid", "(3i8,6e16.9)", "       1", "et,1,63", "finish"}), 0);
  EXPECT_TRUE(messages.has("Unexpected terminations of node-block")) << messages.text();
  EXPECT_EQ(NODDAT.count(), 1);
  EXPECT_EQ(countOf("ET").total, 1);
  EXPECT_EQ(countOf("NBLOCK").warnings, 1);

  // Here the file itself ends inside the block, which is an error, yet node 2 is stored beside
  // node 1 from the first read.
  EXPECT_EQ(read({"nblock,6,solid", "(3i8,6e16.9)", "       2"}), 0);
  EXPECT_TRUE(messages.has("ERROR in external file READ =")) << messages.text();
  EXPECT_EQ(NODDAT.count(), 2);
  EXPECT_EQ(errorsOf("NBLOCK"), 1);
}

}  // namespace
}  // namespace quandel
