/*
 * Runs READ ANSYS as a user would, from typed answers to the stored records. Each test writes its
 * input files, gives the command with its answers, and then looks at records, output and the units
 * that must be closed. The fixture's BAR.cdb is the model of most tests, and loadstep files add
 * load cases to it.
 */
#include "converters/ansys/read/read_driver.h"

#include "converters/ansys/shared_state.h"
#include "platform/record_files.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// Two nodes with a truss, and a force on the second one.
class ReadAnsys : public FileCommands {
 protected:
  // The file's element 7 joins nodes 10 and 20, which become internal nodes 1 and 2. Records are
  // sought by those internal numbers.
  ReadAnsys() {
    write("BAR.cdb",
          "et,1,8\nr,r5.0,1,loc,1,2\nmp,ex,1,5\nn,r5.3,loc,10,0,0,0,0,0\nn,r5.3,loc,20,0,0,3,0,0\n"
          "en,r5.5,attr,2,1,1,1,0,0,7\nen,r5.5,node,10,20\nf,20,fx,1\nfinish\n");
  }
  // Internal node 2 is node 20 of the file, the loaded one. Its force along x is at index 7.
  static Numbers forceOf(int loadCase) { return stored(1, "BNLOAD", {loadCase, 2}); }
  bool isClosed() const { return !unitIsOpen(WORKSTATE.interfaceRead) && !unitIsOpen(ANGETU()); }
};

TEST_F(ReadAnsys, StoresTheModelAsASuperelement) {
  // The answer 0 declines loadstep files, and 5 is the superelement type, the third number of
  // IDENT.
  EXPECT_EQ(run("READ ANSYS ' ' BAR 0 5"), 0) << output.text();
  EXPECT_EQ(stored(1, "IDENT", {1}), (Numbers{5, 1, 5, 0, 0}));
  EXPECT_EQ(stored(1, "GELMNT1", {1}), (Numbers{7, 7, 1, 10, 0, 1, 2}));
  EXPECT_TRUE(output.has("conversion successfully completed")) << output.text();
  EXPECT_TRUE(isClosed());
}

TEST_F(ReadAnsys, LoadstepFilesAreLoadCases) {
  // RUN.s02 is left out on purpose: a gap must neither stop the reading nor use up a load case.
  write("RUN.s01", "f,20,fx,11\n");
  write("RUN.s03", "f,20,fx,13\n");
  write("RUN.s04", "_LSNUM=  9\nf,20,fx,14\n");
  write("RUN.s05", "f,20,fx,15\n");
  // Answers out of range are asked for again.
  EXPECT_EQ(run("READ ANSYS ' ' BAR 2", {"1 0", "1000", "5 ' ' RUN 1"}), 0) << output.text();
  EXPECT_EQ(forceOf(1)[7], 11) << "in place of that of the model file";
  // The third file is the second that could be opened, hence load case 2.
  EXPECT_EQ(forceOf(2)[7], 13);
  // The file names its own load case, and the next file goes on from there with 10.
  EXPECT_EQ(forceOf(9)[7], 14);
  EXPECT_EQ(forceOf(10)[7], 15);
  EXPECT_TRUE(output.has("RUN.s02")) << output.text();
  EXPECT_TRUE(output.has("Number of loadstep files read:        4"));
  // The missing file counts as not converted, which changes the closing message but not the status
  // 0 of the command.
  EXPECT_TRUE(output.has("conversion completed with error status"));
  EXPECT_TRUE(isClosed());
}

TEST_F(ReadAnsys, AFileWithoutModelLeavesTheOneThatWasThere) {
  write("EMPTY.cdb", "/prep7\nfinish\n");
  EXPECT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  EXPECT_EQ(run("READ ANSYS ' ' BAR 0 5"), 0) << output.text();
  EXPECT_NE(run("READ ANSYS ' ' EMPTY 0 6"), 0);
  EXPECT_TRUE(output.has("ERROR: THE FILE HOLDS NO DATA.")) << output.text();
  // The failed run worked apart from the saved data, so the model of type 5 is still there.
  EXPECT_EQ(stored(1, "IDENT", {1}), (Numbers{5, 1, 5, 0, 0}));
  EXPECT_TRUE(isClosed());
}

// Beams of 0.8 m at 6,700 km. Node 1 is at the origin, as a reference point often is.
TEST_F(ReadAnsys, ElementsThatAreLostFarFromTheOriginAreCounted) {
  // Single precision has steps of 0.5 at 6.7e6: 6700000.8 would become 6700001 and 6700001.6 would
  // become 6700001.5, so the lengths of 0.8 would turn into 1 and 0.5.
  write(
      "FAR.cdb",
      "et,1,4\nr,r5.0,1,loc,1,1,1,1\nr,r5.0,1,loc,4,1,1\nmp,ex,1,5\nmp,nuxy,1,.3\nnblock,6,solid\n"
      "(3i8,6e20.13)\n       1       0       0\n"
      "       2       0       0 6.7000000000000E+06\n"
      "       3       0       0 6.7000008000000E+06\n"
      "       4       0       0 6.7000016000000E+06\nn,r5.3,loc,-1\n"
      "e,2,3,1\ne,3,4,1\nfinish\n");
  EXPECT_EQ(run("READ ANSYS ' ' FAR 0 1"), 0) << output.text();
  EXPECT_TRUE(output.has("2 ELEMENTS CHANGE THEIR SIZE")) << output.text();
}

TEST_F(ReadAnsys, AnEndedCommandReadsNothing) {
  // The two dots end the command at the question after the 1. The model file is open by then and
  // must still be closed.
  EXPECT_EQ(run("READ ANSYS ' ' BAR 1 .."), 0);
  EXPECT_TRUE(wasEnded());
  EXPECT_FALSE(output.has("Start converting"));
  EXPECT_TRUE(isClosed());
}

}  // namespace
}  // namespace quandel
