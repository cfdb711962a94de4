/*
 * Checks the node records and the joint table for the ways of numbering and naming joints. The
 * tests fill a DeckRun, set the run options where needed, and compare both the model output and
 * the check file, whose heading they share in tableHead.
 */
#include "converters/deck/writer/node_writer.h"

#include <gtest/gtest.h>

#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

const std::string tableHead =
    "\nRelation table: SACS JOINT - Velto concept and node data\n"
    "SACS           Velto                       \n"
    "Joint name     Concept name   Node number   X           Y           Z            \n" +
    std::string(81, '-') + "\n";

TEST(DeckNodes, JointsBecomeNamedNodes) {
  DeckRun run;
  run.model.LENFAC = 0.001;
  run.joint("101", 12500, 0, -250);
  run.joint("10001");  // five characters: no name
  WRITJOINT(run.model);
  // The factor 0.001 turns 12500 into 12.5. Joint 10001 has a number and coordinates but no
  // TDNODE, and so no row in the table either.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("GNODE", {101, 1, 6, 123456}) + quandel::card("TDNODE", {4, 1, 105, 0}) +
                "        Jt101   \n" + quandel::card("GNODE", {10001, 2, 6, 123456}) +
                quandel::card("GCOORD", {1, 12.5, 0, -0.25}) +
                quandel::card("GCOORD", {2, 0, 0, 0}));
  EXPECT_EQ(
      run.lines(Output::check),
      tableHead +
          "101            Jt101                  101       12.500       0.000      -0.250  \n");
}

TEST(DeckNodes, AreNumberedByPositionWhenNamesAreNoNumbers) {
  DeckRun run;
  CONVERSIONRUN.JOINTALNUM = true;
  CONVERSIONRUN.REPORTFLAG = false;
  // The name reads as a number, yet the flag makes the position 1 the external number.
  run.joint("0101");
  WRITJOINT(run.model);
  EXPECT_TRUE(run.lines(Output::model).starts_with(quandel::card("GNODE", {1, 1, 6, 123456})));
  EXPECT_EQ(run.lines(Output::check), "");
}

TEST(DeckNodes, AreaJointsAreNamedOnceWhenNoOthersAre) {
  DeckRun run;
  run.joint("5");
  run.joint("101", 1, 2, 3);
  // Two spellings of 101 must give one name, the blank entry none, and two spellings of the
  // unknown 77 one message.
  EXPECT_NE(run.model.AREALIST.add({"A1", {"101 ", " 101", "", "77", " 77"}}), 0);
  EXPECT_EQ(WRITAREAJNT(run.model), 0);
  EXPECT_EQ(run.lines(Output::model), "") << "WRITJOINT names all";
  CONVERSIONRUN.RELTABLES = 0;
  WRITJOINT(run.model);
  EXPECT_EQ(run.lines(Output::model).find("TDNODE"), std::string::npos);
  // Clears what WRITJOINT put, so that the comparisons below see the output of WRITAREAJNT alone.
  CONVERSIONRUN.output(Output::model).kept.clear();
  CONVERSIONRUN.output(Output::check).kept.clear();
  EXPECT_EQ(WRITAREAJNT(run.model), 0);
  // Joint 5 is not in the area and stays unnamed. The name takes nine columns here, one blank more
  // than from WRITJOINT.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("TDNODE", {4, 2, 105, 0}) + "        Jt101    \n");
  EXPECT_EQ(
      run.lines(Output::check),
      tableHead +
          "101            Jt101                   101        1.000       2.000       3.000  \n");
  EXPECT_EQ(run.screen.lines.size(), 1U) << run.screen.text();
  EXPECT_TRUE(run.screen.has("non-structural boundary joint 77    not found"));
}

}  // namespace
}  // namespace quandel::deck
