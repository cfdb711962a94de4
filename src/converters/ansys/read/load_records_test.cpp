// The loads of a file as records of the working data base.
#include "converters/ansys/read/input_parser.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/model_records.h"
#include "converters/ansys/read/read_driver.h"
#include "converters/ansys/read/reading_state.h"
#include "testing/scratch_lines.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// A beam along x with its z axis upwards, one with three nodes, and shells of four, eight and three
// nodes in the plane of x and y.
class AnsysLoadRecords : public ToolkitData {
 protected:
  // The model is read, numbered and written before any load, since the load writers look up the
  // internal numbers of nodes and elements and count a load without one as lost. The tests then
  // start from a count of 0 and no messages, so what they find there comes from their own loads.
  AnsysLoadRecords() {
    QDREAN();
    // Nodes 10, 20 and 30 get the internal numbers 1, 2 and 3, and elements 5 to 9 get 1 to 5; the
    // tests fetch records by these. Beam 5 runs from x = 0 to x = 4, which gives the length that
    // relative distances are multiplied with. Element 9 names node 30 twice and so is a triangle.
    read({"et,1,4",
          "et,2,189",
          "et,3,63",
          "et,4,93",
          "r,r5.0,1,loc,1,1,1,1",
          "r,r5.0,1,loc,4,1,1",
          "r,r5.0,1,loc,8,1",
          "r,r5.0,2,loc,1,1",
          "sectype,1,beam,rect",
          "secdata,1,1",
          "mp,ex,1,1",
          "n,r5.3,loc,10,0,0,0,0,0",
          "n,r5.3,loc,20,0,0,4,0,0",
          "n,r5.3,loc,30,0,0,4,4,0",
          "n,r5.3,loc,40,0,0,0,4,0",
          "n,r5.3,loc,50,0,0,2,0,.5",
          "n,r5.3,loc,60,0,0,4,2,0",
          "n,r5.3,loc,70,0,0,2,4,0",
          "n,r5.3,loc,80,0,0,0,2,0",
          "n,r5.3,loc,90,0,0,0,0,5",
          "en,r5.5,attr,3,1,1,1,0,0,5",
          "en,r5.5,node,10,20,90",  //
          "en,r5.5,attr,4,1,2,1,1,0,6",
          "en,r5.5,node,10,20,50,90",
          "en,r5.5,attr,4,1,3,2,0,0,7",
          "en,r5.5,node,10,20,30,40",  //
          "en,r5.5,attr,8,1,4,2,0,0,8",
          "en,r5.5,node,10,20,30,40,50,60,70,80",
          "en,r5.5,attr,4,1,3,2,0,0,9",
          "en,r5.5,node,10,20,30,30",
          "finish"});
    ANINUM();
    EXPECT_EQ(ANEMIT(false), 0) << messages.text();
    EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
    messages.clear();
  }
  static void read(const std::vector<std::string>& lines) {
    const ScratchLines file(lines);
    EXPECT_EQ(ANPARS(ScratchLines::unit), 0);
  }
  // A loadstep file.
  void readLoads(int loadStep, const std::vector<std::string>& lines) {
    // This comes before the lines are read, so that they are filed under the new load case. With
    // the number of the last call it returns at once and the stores keep their records, which is
    // how a second call for the same step adds to the first.
    startLoadStep(loadStep);
    read(lines);
    EXPECT_EQ(ANEMIT(true), 0) << messages.text();
  }
};

// The steps build on each other: the boundary codes and the counts in ANSREAD.supports go on from
// one load case to the next, so neither their order nor their supports can be changed singly.
TEST_F(AnsysLoadRecords, SupportsHoldInAllLoadCases) {
  readLoads(1, {"d,10,ux", "d,10,rotz,.5", "d,20,all"});
  // The codes are 0 for a free freedom, 1 for a fixed one and 2 for one with a displacement. Rotz
  // of node 10 is given .5 and gets 2, ux without a value gets 1.
  EXPECT_EQ(storedNumbers("BNBCD", {1}), (Numbers{9, 1, 6, 1, 0, 0, 0, 0, 2}));
  EXPECT_EQ(storedNumbers("BNBCD", {2}), (Numbers{9, 2, 6, 1, 1, 1, 1, 1, 1}));
  EXPECT_EQ(storedNumbers("BNDISPL", {1, 1}), (Numbers{13, 1, 1, 0, 0, 1, 6, 0, 0, 0, 0, 0, 0.5}));
  // Node 20 is held but not moved, and displacements that are all 0 get no record.
  EXPECT_TRUE(storedNumbers("BNDISPL", {1, 2}).empty());

  // A code can rise but not fall: ux goes from 1 to 2 because of its 3, while rotz stays at 2
  // although this step gives it no displacement.
  readLoads(2, {"d,10,ux,3", "d,10,rotz", "d,20,all"});
  EXPECT_EQ(storedNumbers("BNBCD", {1}), (Numbers{9, 1, 6, 2, 0, 0, 0, 0, 2}));
  EXPECT_EQ(storedNumbers("BNDISPL", {2, 1}), (Numbers{13, 2, 1, 0, 0, 1, 6, 3, 0, 0, 0, 0, 0}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // Uy of node 10 was free until now. It is held in load cases 1 and 2 as well from here on, which
  // is the one loss counted.
  readLoads(3, {"d,10,uy"});
  EXPECT_EQ(storedNumbers("BNBCD", {1}), (Numbers{9, 1, 6, 2, 1, 0, 0, 0, 2}));
  EXPECT_TRUE(messages.has("hold in all load cases.")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
  readLoads(4, {"f,20,fx,1"});
  EXPECT_EQ(ANSCOM.notConverted, 1) << messages.text();
  // Five translations are held by now, ux and uy of node 10 and three of node 20, and this file
  // gives all five. It gives no rotation at all, so the four rotations held are not missed.
  const std::vector<std::string> without = {"_LSNUM=5", "d,10,ux", "d,10,uy",
                                            "d,20,ux",  "d,20,uy", "d,20,uz"};
  readLoads(5, without);  // as ANSYS writes the supports of trusses
  EXPECT_EQ(ANSCOM.notConverted, 1) << messages.text();
  // Only two of the five translations are given, and the _LSNUM line makes the step count as one
  // that lists all its supports.
  readLoads(5, {"_LSNUM=5", "d,10,ux", "d,10,uy"});
  EXPECT_TRUE(messages.has("Supports that load case   5 does not have")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
  readLoads(6, {"d,10,ux"});  // typed: it may tell what it adds
  EXPECT_EQ(ANSCOM.notConverted, 2) << messages.text();
  readLoads(7, {"d,10,ux", "d,10,uy"});
  // The file before gave uy of node 10 in the same load case, but ANWDOF clears the given flags
  // once they are written. This file is therefore counted alone: four translations against five
  // held.
  readLoads(7, {"_LSNUM=7", "d,10,ux", "d,20,ux", "d,20,uy", "d,20,uz"});
  EXPECT_EQ(ANSCOM.notConverted, 3) << "what another file gave holds here, too";
}

// Nodes that are turned by 90 degrees about z.
TEST_F(AnsysLoadRecords, SupportsOfTurnedNodesAreToldWhenTheyGoAnotherWay) {
  // The turn maps x to y and leaves z, so uz and rotz stay what they are, and ux with uy hold the
  // same plane. Ux alone would become uy, and rotx would become roty. Node 70 holds both
  // directions, but its displacement (.5, .5) would become (-.5, .5), so it is lost for its values
  // and not for its codes.
  const struct {
    int node;
    std::vector<std::string> supports;
    int lost;
  } cases[] = {
      {10, {"uz", "rotz"}, 0},     {20, {"ux", "uy"}, 0}, {30, {"all"}, 0},
      {40, {"uz,.5"}, 0},          {50, {"ux"}, 1},       {60, {"rotx", "rotz"}, 1},
      {70, {"ux,.5", "uy,.5"}, 1},
  };
  for (const auto& [node, supports, lost] : cases) {
    const std::string number = std::to_string(node);
    read({"n,r5.3,ang," + number + ",0,0,90", "finish"});
    std::vector<std::string> lines;
    for (const std::string& support : supports) lines.push_back("d," + number + "," + support);
    // The count starts again for each node, because each row expects its own losses only.
    ANSCOM.notConverted = {};
    // All nodes are held in load case 1. A fresh support in another load case would add a message
    // of its own and spoil the count.
    readLoads(1, lines);
    EXPECT_EQ(ANSCOM.notConverted, lost) << number << "\n" << messages.text();
  }
  EXPECT_TRUE(messages.has("Rotation angles of node       50 are not")) << messages.text();
  // The node remembers that its axes were told, so the count stays 0 in the next load step, too.
  ANSCOM.notConverted = {};
  readLoads(2, {"d,50,ux"});
  EXPECT_EQ(ANSCOM.notConverted, 0) << "once is enough";
}

// ANSYS has them along the axes of the node, here turned by 90 degrees about z.
TEST_F(AnsysLoadRecords, ForcesOnATurnedNodeBecomeGlobal) {
  read({"n,r5.3,ang,20,0,0,90"});
  // The force (7, 0, 2) turns to (0, 7, 2) and the moment (0, 3, 0) to (-3, 0, 0). The imaginary
  // moment of 4 turns the same way to -4 and makes the record a complex one, with six more values
  // behind the real ones.
  readLoads(1, {"f,20,fx,7", "f,20,fz,2", "f,20,my,3,4"});
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}),
            (Numbers{19, 1, 0, 1, 0, 2, 6, 0, 7, 2, -3, 0, 0, 0, 0, 0, -4, 0, 0}));
}

// A command replaces what it gives itself; all else stays.
TEST_F(AnsysLoadRecords, ALoadStepAddsToTheLoadsOfTheModelFile) {
  readLoads(1, {"f,20,fx,10", "f,20,fx,5", "f,30,my,1,2", "acel,0,0,9.81", "cgloc,1,2,3"});
  // The second fx replaces the 10 with 5, it is not added. A real load ends after six values and
  // has 13 numbers, the complex one of node 30 has 19.
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}), (Numbers{13, 1, 0, 0, 0, 2, 6, 5, 0, 0, 0, 0, 0}));
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 3}),
            (Numbers{19, 1, 0, 1, 0, 3, 6, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 2, 0}));
  // The length is 9 + 3 * 1 = 12, since the linear acceleration is the highest kind given so far.
  EXPECT_EQ(storedNumbers("BRIGAC", {1}),
            (Numbers{12, 1, 0, 0, 0, 1, 2, 3, 0, 0, 0, static_cast<double>(9.81F)}));
  readLoads(1, {"f,20,fz,7", "domega,1,0", "d,10,ux,3", "sfbeam,5,1,pres,2", "sfe,7,1,pres,0,5"});
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}), (Numbers{13, 1, 0, 0, 0, 2, 6, 5, 0, 7, 0, 0, 0}));
  // Turning adds a kind, so the record grows to 15. The cross product of (1, 0, 0) and the centre
  // (1, 2, 3) is (0, -3, 2), which is added to (0, 0, 9.81).
  EXPECT_EQ(storedNumbers("BRIGAC", {1}),
            (Numbers{15, 1, 0, 0, 0, 1, 2, 3, 0, 0, -3, static_cast<double>(9.81F + 2), 1, 0, 0}));
  readLoads(1, {"d,10,uy", "sfbeam,5,2,pres,4", "sfe,7,2,pres,0,2", "f,20,fx"});
  EXPECT_EQ(storedNumbers("BNDISPL", {1, 1}), (Numbers{13, 1, 1, 0, 0, 1, 6, 3, 0, 0, 0, 0, 0}));
  // The pressure of 2 on key 1 came with the file before and acts against z, the new 4 on key 2
  // against y. Both have the distances 0 and 0, so they share one record.
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 1}),
            (Numbers{17, 1, 0, 0, 1, 1, 0, 0, 6, 0, 0, -4, -2, 0, -4, -2, 0}));
  // The value at each node is face 1 less face 2, here 5 - 2 = 3.
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 3}), (Numbers{13, 1, 1, 0, 0, 3, 4, 0, 1, 3, 3, 3, 3}));
  // With ux back at 0 no displacement of the node is left and its record is deleted. The node load
  // stays because fz still has its 7.
  readLoads(1, {"d,10,ux,0", "f,20,fx,0"});
  EXPECT_TRUE(storedNumbers("BNDISPL", {1, 1}).empty());
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}), (Numbers{13, 1, 0, 0, 0, 2, 6, 0, 0, 7, 0, 0, 0}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysLoadRecords, ALoadStepThatClearsItsLoadsStandsAlone) {
  const std::vector<std::string> loads{"d,10,all",          "f,20,fx,10",       "sfbeam,5,1,pres,2",
                                       "sfbeam,6,1,pres,2", "sfe,7,1,pres,0,5", "acel,0,0,9.81",
                                       "d,20,uz,-1"};
  // Counts the records of one load case. Items 1 to 4 are enough for the internal numbers that
  // these loads use.
  const auto count = [](int loadCase) {
    int found = 0;
    for (const char* const datatype : {"BNLOAD", "BNDISPL", "BELOAD1", "BELLO2", "BEUSLO"}) {
      for (int item = 1; item <= 4; ++item) {
        found += storedNumbers(datatype, {loadCase, item}).empty() ? 0 : 1;
      }
    }
    return found + (storedNumbers("BRIGAC", {loadCase}).empty() ? 0 : 1);
  };
  readLoads(1, loads);
  readLoads(2, loads);
  // One record each for the node load, the displacement of node 20, both beams, the shell and the
  // acceleration. Node 10 is only held and adds none.
  EXPECT_EQ(count(1), 6);
  // The supports are given again in full, as a step that clears its loads is compared with all
  // that is held. Only the displacement and the node load are left.
  readLoads(1, {"lsclear,all", "d,10,all", "d,20,uz,-1", "f,20,fx,7"});
  EXPECT_EQ(count(1), 2);
  EXPECT_EQ(count(2), 6);
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // Uz of node 20 is missing, so three translations stand against four held. After lsclear this is
  // told without a _LSNUM line.
  readLoads(3, {"lsclear,all", "d,10,all"});
  EXPECT_TRUE(messages.has("Supports that load case   3 does not have")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
  // The stores dropped the loads of step 2 when step 1 began again. The zeros still have to delete
  // the records in the data base, which takes the count from 6 to 4.
  readLoads(2, {"sfe,7,1,pres,0,0", "sfbeam,5,1,pres,0"});
  EXPECT_EQ(count(2), 4);
}

// Both directions of a load have a part of the beam of their own.
TEST_F(AnsysLoadRecords, EachDirectionOfABeamLoadKeepsItsPart) {
  readLoads(1, {"sfbeam,5,1,pres,2,2,,,.5", "sfbeam,5,2,pres,4"});
  // The distances differ, .5 and 0 against 0 and 0, so each key gets a record of its own. Both
  // have the same load case and element and come back one after the other.
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 1}),
            (Numbers{17, 1, 0, 0, 1, 1, 0.5, 0, 6, 0, 0, 0,  -2, 0, 0,  -2, 0,  //
                     17, 1, 0, 0, 1, 1, 0,   0, 6, 0, 0, -4, 0,  0, -4, 0,  0}));
}

TEST_F(AnsysLoadRecords, DistancesCanBePartsOfTheLength) {
  read({"keyopt,1,10,1", "finish"});
  // The distances are .25 * 4 = 1 and .5 * 4 = 2 in the record.
  readLoads(1, {"sfbeam,5,1,pres,2,2,,,.25,.5", "sfbeam,5,2,pres,4"});  // of 4
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 1}),
            (Numbers{17, 1, 0, 0, 1, 1, 1, 2, 6, 0, 0, 0,  -2, 0, 0,  -2, 0,  //
                     17, 1, 0, 0, 1, 1, 0, 0, 6, 0, 0, -4, 0,  0, -4, 0,  0}));
  // Declaring the type anew takes its key option back, and .25 is a length again.
  read({"et,1,4", "finish"});
  readLoads(1, {"sfbeam,5,1,pres,2,2,,,.25,.5"});
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 1})[6], 0.25);
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

// An acceleration about the centre is one about the global origin with a translation.
TEST_F(AnsysLoadRecords, TurningIsAboutTheGlobalOrigin) {
  readLoads(1, {"acel,0,0,9", "domega,0,0,2", "cgloc,3,0,0"});
  // The cross product of (0, 0, 2) and (3, 0, 0) is (0, 6, 0), added to (0, 0, 9).
  EXPECT_EQ(storedNumbers("BRIGAC", {1}), (Numbers{15, 1, 0, 0, 0, 3, 0, 0, 0, 0, 6, 9, 0, 0, 2}));
}

TEST_F(AnsysLoadRecords, BeamLoadsTurnToGlobalAxes) {
  readLoads(1, {"sfbeam,5,1,pres,2,3,,,.5,.25", "sfbeam,5,2,pres,4,,,,.5,.25",
                "sfbeam,5,3,pres,1,,,,.5,.25", "sfbeam,6,1,pres,1,3"});
  // All three keys have the same distances and go into one record. Key 3 acts along x with its own
  // sign, keys 1 and 2 against their axes.
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 1}),
            (Numbers{17, 1, 0, 0, 1, 1, 0.5, 0.25, 6, 0, 1, -4, -2, 1, -4, -3, 0}));
  // The beam with three nodes gets a value for its middle, too: -1 and -3 at the ends give -2
  // between them.
  EXPECT_EQ(storedNumbers("BELLO2", {1, 2}),
            (Numbers{23, 1, 0, 0, 0, 2, 9, 0, 0, 0, 0, 0, -1, 0, 0, -2, 0, 0, -3, 0, 0, 0, 0}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // The distance on the beam with three nodes is one loss, the load on the end of beam 5 the
  // other.
  readLoads(2, {"sfbeam,6,1,pres,1,1,,,.5", "sfbeam,5,4,pres,1"});
  EXPECT_EQ(ANSCOM.notConverted, 2) << messages.text();
}

TEST_F(AnsysLoadRecords, PressuresStandAtTheNodes) {
  readLoads(1, {"sfe,7,1,pres,0,5", "sfe,7,2,pres,0,2", "sfe,8,1,pres,0,1,2,3,8",
                "sfe,9,1,pres,0,1,2,3"});
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 3}), (Numbers{13, 1, 1, 0, 0, 3, 4, 0, 1, 3, 3, 3, 3}));
  // Corners and nodes between them take turns in the record. The last two means are (3 + 8) / 2 =
  // 5.5 and (8 + 1) / 2 = 4.5.
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 4}),
            (Numbers{17, 1, 1, 0, 0, 4, 8, 0, 1, 1, 1.5, 2, 2.5, 3, 5.5, 8, 4.5}));
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 5}), (Numbers{12, 1, 1, 0, 0, 5, 3, 0, 1, 1, 2, 3}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysLoadRecords, LoadsOnWhatIsNotThereAreToldAndTheOthersStored) {
  readLoads(1, {"d,99,ux", "d,10,ux", "f,99,fx,1", "f,10,fx,1", "sfbeam,99,1,pres,1",
                "sfbeam,7,1,pres,1", "sfbeam,5,1,pres,1", "sfe,99,1,pres,0,1", "sfe,5,1,pres,0,1",
                "sfe,7,3,pres,0,1", "sfe,7,1,pres,0,1"});
  for (const char* text :
       {"Internal name of node       99 not found", "Data of beam       99 not found",
        "Beam        7 has illegal", "Internal name of element       99 not found",
        "Surface load of element        5 is not", "faces than 1 or 2 /top/bottom)"}) {
    EXPECT_TRUE(messages.has(text)) << text << "\n" << messages.text();
  }
  // Six texts stand for seven losses, as node 99 is missed by its support and by its force. Face 3
  // of element 7 is told, yet face 1 is stored.
  EXPECT_EQ(ANSCOM.notConverted, 7);
  EXPECT_FALSE(storedNumbers("BNBCD", {1}).empty());
  EXPECT_FALSE(storedNumbers("BNLOAD", {1, 1}).empty());
  EXPECT_FALSE(storedNumbers("BELOAD1", {1, 1}).empty());
  EXPECT_FALSE(storedNumbers("BEUSLO", {1, 3}).empty());
}

}  // namespace
}  // namespace quandel
