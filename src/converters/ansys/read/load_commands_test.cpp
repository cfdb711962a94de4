/*
 * Runs the load commands through the reader and compares the records they leave, mostly after a
 * verdict of 0 that shows nothing was lost. expectError then tries single lines that must fail
 * with a given message. It clears counts and messages but not the stores, so records made earlier
 * in a test are still there, and later checks of their number build on that.
 */
#include "converters/ansys/read/load_commands.h"

#include "converters/ansys/read/reading_state.h"
#include "testing/ansys_input.h"

namespace quandel {
namespace {

class AnsysLoadCommands : public AnsysInput {
 protected:
  // Reads under load step 3, so a record that took its step from elsewhere would stand out.
  AnsysLoadCommands() { ANSREAD.loadStep = 3; }
  // What a line is answered, by its command's errors, and whether a message has this text.
  void expectError(const std::string& line, std::string_view message) {
    // Without the reset an earlier error or text could satisfy the checks in place of this line.
    INLOGD();
    messages.clear();
    EXPECT_EQ(read({line, "finish"}), 0);
    EXPECT_EQ(ANCMDR(), -1) << line;
    EXPECT_TRUE(messages.has(message)) << line << "\n" << messages.text();
  }
};

TEST_F(AnsysLoadCommands, SupportsOfANodeMakeOneRecord) {
  // Node 12 is named twice and keeps one record. The end node 12 of its second line is the node
  // itself and no range, so the verdict stays 0.
  EXPECT_EQ(read({"D,      12,UX  ,  0.00000000    ,  0.00000000    ", "d,12,rotz,.5,,12",
                  "d,13,all", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(DOFDATA.count(), 2);
  EXPECT_EQ(DOFDATA[1].loadStep, 3);
  EXPECT_EQ(DOFDATA[1].given, (std::array{true, false, false, false, false, true}));
  EXPECT_EQ(DOFDATA[1].values[5], (FourValues{0.5F}));
  EXPECT_EQ(DOFDATA[2].given, (std::array{true, true, true, true, true, true}));
}

TEST_F(AnsysLoadCommands, WhatSupportsCannotHaveIsTold) {
  // These three lines report an error and still store node 12, which is the one record counted
  // below; the lines further down add none.
  expectError("d,12,ux,0,1.5", "contains an imaginary DOF value.");
  expectError("d,12,ux,0,,20", "range of nodes. This is not handled.");
  expectError("d,12,ux,0,,,,uy,uz", "additional degrees of freedom. This is not handled.");
  EXPECT_EQ(DOFDATA.count(), 1);
  expectError("d,14,temp,20", "D command has unknown degree of freedom TEMP");
  for (const char* line : {"d,all,ux", "d,14", "d,14,ux,%table%", "d,,ux", "d,14,ux $ d,15,ux"}) {
    expectError(line, "D command is illegal");
  }
  EXPECT_EQ(DOFDATA.count(), 1);
}

TEST_F(AnsysLoadCommands, ForcesHaveARealAndAnImaginaryPart) {
  // The second FZ replaces -1000 by -500. Only the 2 of MX makes the record of node 7 complex; FZ
  // has a written 0 there.
  EXPECT_EQ(read({"F,       7,FZ  , -1000.00000    ,  0.00000000    ", "f,7,fz,-500", "f,7,mx,1,2",
                  "f,8,fx,1,,8", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(NLODATA.count(), 2);
  EXPECT_EQ(NLODATA[1].real, (std::array<float, 6>{0, 0, -500, 1}));
  EXPECT_EQ(NLODATA[1].imaginary, (std::array<float, 6>{0, 0, 0, 2}));
  EXPECT_TRUE(NLODATA[1].complex);
  EXPECT_FALSE(NLODATA[2].complex);
  expectError("f,9,fx,1,,20", "range of nodes. This is not handled.");
  expectError("f,9,heat,1", "F command has unknown force HEAT");
  expectError("f,9,fx", "F command is illegal");
  expectError("f,9,fx,2*p", "F command is illegal");
}

TEST_F(AnsysLoadCommands, BeamLoadsHaveValuesOnTheirLineOrTheNext) {
  // The third command has its values on the next line, so 1.5 and 2.5 behind the mark are offsets.
  // Element 7 gets a record though its pressures are 0.
  EXPECT_EQ(read({"sfbeam,     5, 1,PRES,0.100000E+02,0.200000E+02,,,0.500000E+00,0.250000E+00",
                  "sfbeam,5,2,pres,,3", "SFBEAM,       6, 1,PRES,R5.0,  1.5, 2.5",
                  "  1.00000000     -0.200000000E-03  3.00000000      4.00000000    ",
                  "sfbeam,7,1,pres,0,0", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(SLBDATA.count(), 3);
  EXPECT_EQ(SLBDATA[1].values[0], (FourValues{10, 20}));
  EXPECT_EQ(SLBDATA[1].values[1], (FourValues{0, 3, 0, 0}));
  EXPECT_EQ(SLBDATA[1].offsets[0], (std::array{0.5F, 0.25F}));
  EXPECT_EQ(SLBDATA[2].values[0], (FourValues{1, -0.0002F, 3, 4}));
  EXPECT_EQ(SLBDATA[2].offsets[0], (std::array{1.5F, 2.5F}));
  // Load keys 6 and 0 are legal numbers, so the message comes from storing them and not from the
  // command.
  expectError("sfbeam,5,6,pres,1", "SURFACE LOAD ON BEAM data is illegal!!");
  expectError("sfbeam,5,0,pres,1", "SURFACE LOAD ON BEAM data is illegal!!");
  expectError("sfbeam,5,1,conv,1", "unknown surface load on beam type CONV");
  // Field 10 holds the -1 of a point load; in the line below, field 11 makes the offsets ratios.
  expectError("sfbeam,5,1,pres,1,,,,0.2,-1", "has a point load or relative offsets");
  expectError("sfbeam,5,1,pres,1,1,,,0.2,0.3,1", "has a point load or relative offsets");
  expectError("sfbeam,all,1,pres,1", "SFBEAM command is illegal");
}

TEST_F(AnsysLoadCommands, PressuresHaveFourValues) {
  EXPECT_EQ(
      read({"sfe,9,1,pres,0,5", "sfe,9,2,pres,,5,,6", "sfe,9,3,pres,,5,,,6",
            "SFE,      10, 1,PRES,0,R5.0",
            "  1.0000000000000      2.0000000000000     -3.0000000000000      4.0000000000000",
            "SFE,11,1,PRES,0,UNBL",
            "-1.23456789E+010-2.34567890E-001 0.34567890E+000 0.45678900E+000", "finish"}),
      0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(SLODATA.count(), 3);
  // Faces count from 1, the values from 0. The first line gives one pressure for four corners, the
  // others leave blanks that become 0.
  EXPECT_EQ(SLODATA[1].values[0], (FourValues{5, 5, 5, 5}));
  EXPECT_EQ(SLODATA[1].values[1], (FourValues{5, 0, 6, 0}));
  EXPECT_EQ(SLODATA[1].values[2], (FourValues{5, 0, 0, 6}));
  EXPECT_EQ(SLODATA[1].highestFace, 3);
  EXPECT_EQ(SLODATA[2].values[0], (FourValues{1, 2, -3, 4}));
  EXPECT_EQ(SLODATA[3].values[0],
            (FourValues{-1.23456789e10F, -0.23456789F, 0.3456789F, 0.456789F}));
  expectError("sfe,9,7,pres,0,5", "SURFACE LOAD data is illegal!!");
  expectError("sfe,9,1,conv,0,5", "SFE command has unknown surface load type CONV");
  expectError("sfe,9,1,pres,2,5", "contains imaginary values.");
  expectError("sfe,9,1,pres,0", "SFE command is illegal");

  INLOGD();
  EXPECT_EQ(read({"sfe,9,1,pres,0,r5.0", "  1.0  x", "finish"}), 0);  // the line is not a command
  EXPECT_EQ(countOf("?").total, 0);
  EXPECT_EQ(errorsOf("SFE"), 1);
}

TEST_F(AnsysLoadCommands, AccelerationsReplaceEachOther) {
  // acel,,, sets three zeros over the 9.81, and acel,,,1 then leaves just the last component.
  EXPECT_EQ(read({"ACEL,  0.00000000    ,  0.00000000    ,  9.81000000    ", "acel,,,", "acel,,,1",
                  "cgloc,1,2,3", "domega,,.5", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(ACCDATA.count(), 1);
  EXPECT_EQ(ACCDATA[1].location, (Vector3{1, 2, 3}));
  EXPECT_EQ(ACCDATA[1].vectors[0], (Vector3{0, 0, 1}));
  EXPECT_EQ(ACCDATA[1].vectors[1], (Vector3{0, 0.5F, 0}));
  EXPECT_EQ(ACCDATA[1].highestKind, angularAcceleration);
  expectError("acel", "ACCEL command is illegal");
  expectError("cgloc,x", "CGLOC command is illegal");
  // Called directly, since the command's table leads to no kind outside the range.
  EXPECT_EQ(UACCRC(1, {}, {}, -1), commandError);
  EXPECT_EQ(UACCRC(1, {}, {}, 5), commandError);
}

TEST_F(AnsysLoadCommands, ForcesReplaceEachOtherUnlessTheyAreToAdd) {
  // FX ends at 5 as the later value replaces 10; FY is 20 + 3 = 23 under ADD. After REPL the 0
  // takes the place of the 4.
  EXPECT_EQ(read({"f,1,fx,10", "f,1,fy,20", "f,1,fx,5", "fcum,add", "f,1,fy,3", "fcum,repl",
                  "f,2,mx,4", "f,2,mx,0", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_EQ(NLODATA[1].real, (std::array<float, 6>{5, 23}));
  EXPECT_EQ(NLODATA[2].real, (std::array<float, 6>{}));
  expectError("fcum,add,0.5", "FCUM command is illegal");
  expectError("fcum,igno", "FCUM command is illegal");
}

TEST_F(AnsysLoadCommands, LsclearForgetsWhatItsLoadStepHad) {
  // Step 1 keeps its force of 10, since lsclear works on step 2 only. What follows lsclear,all is
  // stored as usual, so in step 2 node 3 has 7 and node 1 has no record.
  EXPECT_EQ(read({"_LSNUM=1", "f,1,fx,10", "_LSNUM=2", "d,1,all", "f,1,fx,20", "f,3,fx,20",
                  "sfbeam,5,1,pres,1", "sfe,9,1,pres,0,5", "acel,0,0,9.81", "lsclear,iner",
                  "lsclear,all", "f,3,fx,7", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_EQ(DOFDATA.count() + SLBDATA.count() + SLODATA.count() + ACCDATA.count(), 0);
  ASSERT_EQ(NLODATA.count(), 2);
  EXPECT_EQ(NLODATA[1].real[0], 10);
  EXPECT_EQ(NLODATA.find(pairKey(2, 3))->real[0], 7);
  EXPECT_EQ(NLODATA.find(pairKey(2, 1)), nullptr);

  EXPECT_EQ(read({"acel,0,0,9.81", "f,3,fx,7", "lsclear,iner", "finish"}), 0);
  EXPECT_EQ(ACCDATA.count(), 0);
  EXPECT_NE(NLODATA.find(pairKey(2, 3)), nullptr);
  EXPECT_TRUE(ANSREAD.areAccelerationsForgotten);
  // The flag of the earlier lsclear,all is gone, so each read() starts with its own flags.
  EXPECT_FALSE(ANSREAD.areLoadsForgotten);
}

TEST_F(AnsysLoadCommands, LocalSystemsKeepTheirGroups) {
  // Both lines name system 11 and fill one record. The type stays 0 from the first, though the ANG
  // line has 1; its 30 goes to the second group.
  EXPECT_EQ(
      read({"LOCAL,R5.0,LOC,     11, 0,  1.0,  2.0, 3.0", "LOCAL,UNBL,ANG,11,1,30", "finish"}), 0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(LOCDATA.count(), 1);
  EXPECT_EQ(LOCDATA[1].type, 0);
  EXPECT_EQ(LOCDATA[1].groups[0], (std::array<float, 6>{1, 2, 3}));
  EXPECT_EQ(LOCDATA[1].groups[1], (std::array<float, 6>{30}));
  EXPECT_EQ(LOCDATA[1].labels[1], "ANG");
  expectError("local,11,0,1,2,3", "Only the LOCAL,R5.0 syntax is supported!!");
  expectError("local,r5.0,foo,11,0", "Illegal local coordinate system label FOO    used!!");
  expectError("local,r5.0,loc,11", "LOCAL command is illegal");
}

}  // namespace
}  // namespace quandel
