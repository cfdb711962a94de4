/*
 * Tests the head, the real constants and the beam sections by the exact lines that the writers
 * give. Each test fills the stores, calls a writer through written() and compares the text, its
 * columns included, so a changed width or blank shows at once. Some tests write again after
 * changing an option or adding a record, and their later lines rest on all that was stored before.
 */
#include "converters/ansys/write/model_file_output.h"

#include "converters/ansys/material_store.h"
#include "testing/ansys_model.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

class AnsysModelFile : public AnsysModel {
 protected:
  AnsysModelFile() {
    ANSCOM.options = {};
    EXPECT_EQ(ALRCBD(0) + ALMATD(0) + ALNBDT(0) + ALEBDT(0), 0);
    declareWrittenTypes();
  }
  static void add(RealConstantSet set) { EXPECT_EQ(PRCREC(std::move(set)), 0); }
  // A set without a section code, so it goes out as real constants; a test makes it a section by
  // setting the code.
  static RealConstantSet plain(int number, std::vector<float> values) {
    RealConstantSet set;
    set.number = number;
    set.values = std::move(values);
    return set;
  }
};

TEST_F(AnsysModelFile, TheHeadDeclaresTheTypesOfTheRelease) {
  AnsysNode node;
  node.number = 250;
  ASSERT_EQ(PNBREC(node), 0);
  Lines head = written(ANPP27);
  // 16 fixed lines, 8 types and the keyopt line of type 7.
  ASSERT_EQ(head.size(), 25U);
  EXPECT_EQ(head[3], "/title," + std::string(40, ' '));
  EXPECT_EQ(head[8], "NUMOFF,NODE,       250");
  EXPECT_EQ(head[12], "NUMOFF,TYPE,         8");
  EXPECT_EQ(head[15], "et,  1,  63");
  EXPECT_EQ(head[22], "keyopt,  7,3,3");
  EXPECT_EQ(head[23], "et,  8,   8");

  ANSCOM.options.olderRelease = true;
  head = written(ANPP27);
  // Types 7 and 8 are no longer declared, as no element has them; the list now ends with type 6.
  EXPECT_EQ(head[12], "NUMOFF,TYPE,         7");
  EXPECT_EQ(head[20], "et,  6, 189");
  EXPECT_EQ(head[21], "!");

  AnsysElement truss;
  truss.type = slotLink8;
  ASSERT_EQ(PEBREC(truss), 0);
  head = written(ANPP27);
  EXPECT_EQ(head[12], "NUMOFF,TYPE,         8");
  // One element of type 8 brings its line back, while type 7 stays out and its keyopt line with
  // it.
  EXPECT_EQ(head[21], "et,  8,   8");

  ANSCOM.options.olderRelease = false;
  RealConstantSet section = plain(12, {80, 100});
  section.code = sectionPipe;
  add(section);
  // The line for sections comes after that for types and appears only once there is a section.
  EXPECT_EQ(written(ANPP27)[13], "NUMOFF,SECN,        12");
}

TEST_F(AnsysModelFile, RealConstantsInABlock) {
  EXPECT_EQ(written(WRCDAT), Lines{});
  add(plain(3, {3.5F, 7}));
  add(plain(12, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14}));
  const std::string zero = "             0.0";
  const auto number = [](const std::string& text) {
    return std::string(16 - text.size(), ' ') + text;
  };
  const Lines lines = written(WRCDAT);
  // The comment, three lines that open the block, one line for the first set and three for the
  // second.
  ASSERT_EQ(lines.size(), 8U);
  // Two sets, 12 as the highest number, 14 as the most values, and 7 values on a full line.
  EXPECT_EQ(lines[1], "rlblock,      2,    12,    14,     7");
  EXPECT_EQ(lines[2], "(2i8, 6g16.9)");
  EXPECT_EQ(lines[4],
            "       3       6" + number("3.5") + number("7.0") + zero + zero + zero + zero);
  EXPECT_EQ(lines[5].substr(0, 32), "      12      14" + number("1.0"));
  EXPECT_EQ(lines[6].substr(0, 32), number("7.0") + number("8.0"));
  EXPECT_EQ(lines[7], number("14.0"));
  EXPECT_EQ(counts[realConstantPacket], 2);
}

TEST_F(AnsysModelFile, RealConstantsAsCommands) {
  ANSCOM.options.realConstantsBlocked = false;
  // The fourth value starts a second command, which must be filled up with zeros.
  add(plain(3, {1, 2, 3, -1.5e-20F}));
  EXPECT_EQ(
      written(WRCDAT),
      (Lines{"/com, Reading Real Constants data",
             "r,r5.0,      3,loc,      1,             1.0,             2.0,             3.0",
             "r,r5.0,      3,loc,      4,        -1.5E-20,             0.0,             0.0"}));
}

TEST_F(AnsysModelFile, BeamSections) {
  ANSCOM.options.realConstantsBlocked = false;
  RealConstantSet pipe = plain(12, {0.0036F, 0.0186F});
  pipe.code = sectionPipe;
  pipe.kind = kavelBeam;
  pipe.name = "BRACE";
  add(pipe);
  // add() takes its set by value, so the same object can be changed and stored again as a second
  // section.
  pipe.number = 13;
  pipe.offsetText = "USER";
  // The 9 must not show up in the file, since only the second and third offsets are written.
  pipe.offsets = {9, 0.5F, -100};
  add(pipe);
  EXPECT_EQ(written(WRCDAT),
            (Lines{"/com, Reading Real Constants data", "sectype,    12,beam,CTUBE,BRACE     ",
                   "secdata,0.0036,0.0186", "sectype,    13,beam,CTUBE,BRACE     ",
                   "secdata,0.0036,0.0186", "secoffset,user, 0.500000000    , -100.000000    "}));
}

}  // namespace
}  // namespace quandel
