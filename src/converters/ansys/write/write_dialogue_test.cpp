/*
 * Runs whole READ and WRITE ANSYS commands and checks their status, messages and files, and the
 * shared state they leave in ANSCOM and LSTFIL. The fixture reads a small truss model first; tests
 * that need loads, losses or a higher level write and read a model of their own. The words behind
 * the file name answer the questions in order: the superelement, 1 for default values or 0 to be
 * asked, and then the options.
 */
#include "converters/ansys/write/write_dialogue.h"

#include <sys/resource.h>

#include <csignal>
#include <sstream>

#include "converters/ansys/shared_state.h"
#include "foundation/messages/run_outcome.h"
#include "platform/record_files.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

// A model of two nodes and a truss in the working file.
class WriteAnsys : public FileCommands {
 protected:
  WriteAnsys() {
    write("T1.FEM", card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                        card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, 0, 0, 0}) +
                        card("GCOORD", {2, 5, 0, 0}) + card("GELMNT1", {7, 1, 10, 0, 1, 2}) +
                        card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}) +
                        card("GBEAMG", {1, 0, 100, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) +
                        card("MISOSEL", {1, 210000, 0.3, 0, 0, 0}) + endCard());
    EXPECT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL"), 0) << output.text();
  }
};

TEST_F(WriteAnsys, WritesBothFilesAndClosesThem) {
  EXPECT_EQ(run("WRITE ANSYS ' ' OUT 1 1"), 0) << output.text();
  EXPECT_TRUE(output.has("Translation to ANSYS      completed")) << output.text();
  const std::string model = read("out.cdb");
  EXPECT_NE(model.find("eblock, 19,solid"), model.npos) << model;
  EXPECT_TRUE(model.ends_with("/go\nfinish\n")) << model;
  // T1 has no load case, so nothing is written to the unit of the loads.
  EXPECT_EQ(read("out.inp"), "");
  EXPECT_FALSE(unitIsOpen(ANGETU()));
  EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceWrite));
}

TEST_F(WriteAnsys, ALoadstepFileThatIsNotWholeEndsTheCommand) {
  std::string model = card("IDENT", {1, 1, 3, 0});
  // Sixty nodes with loads and supports make the load step file larger than the limit set below.
  for (double node = 1; node <= 60; ++node) {
    model += card("GNODE", {node, node, 6, 123456}) + card("GCOORD", {node, node, 0, 0}) +
             card("BNLOAD", {1, 1, 0, 0, node, 6, 1, 2, 3, 4, 5, 6}) +
             card("BNBCD", {node, 6, 1, 1, 1, 1, 1, 1});
  }
  write("MANY.FEM", model + endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' MANY ALL"), 0) << output.text();

  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // By default this signal ends the process when a file grows past the limit. Ignored, it lets the
  // write fail with an error that the command can report.
  std::signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit is lowered. The hard one stays, since a process without privileges could
  // not raise it again.
  const rlimit small{11000, before.rlim_max};  // the model file fits
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
  // The answers are superelement 1, no defaults, newer release, blocked output, simple naming, the
  // title, no independent file, load step files wanted, and their prefix and name.
  const int status = run("WRITE ANSYS ' ' OUT 1 0 1 1 1 'TITLE' 0 1 ' ' STEP");
  // The limit holds for the whole process, so it goes back before the checks, which may write
  // output themselves.
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_NE(status, 0);
  EXPECT_TRUE(output.has("Error return from CLOSRF")) << output.text();
  EXPECT_TRUE(output.has("THE FILE COULD NOT BE WRITTEN COMPLETELY.")) << output.text();
}

// So small a file reaches the disk when it is closed.
TEST_F(WriteAnsys, ASmallFileThatDoesNotFitSaysWhy) {
  write("ONE.FEM", card("IDENT", {1, 1, 3}) + card("GNODE", {1, 1, 6, 123456}) +
                       card("GCOORD", {1, 1, 0, 0}) + endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' ONE ALL"), 0) << output.text();
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, SIG_IGN);
  // Here even the model file is too large. The text waits in a buffer, so the error appears only
  // when the unit is closed.
  const rlimit small{100, before.rlim_max};
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
  const int status = run("WRITE ANSYS ' ' OUT 1 1");
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_NE(status, 0);
  EXPECT_TRUE(output.has("THE FILE COULD NOT BE WRITTEN COMPLETELY.")) << output.text();
}

// BNTEMP is not among the load types that tellOtherRecords takes as converted, so its single
// record counts as one loss. The command still ends with status 0.
TEST_F(WriteAnsys, LoadsThatAnsysDoesNotGetAreTold) {
  write("HOT.FEM", card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                       card("GCOORD", {1, 0, 0, 0}) + card("BNTEMP", {1, 1, 0, 0, 1, 1, 80}) +
                       endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' HOT ALL"), 0) << output.text();
  EXPECT_EQ(run("WRITE ANSYS ' ' HOT 1 1"), 0) << output.text();
  EXPECT_TRUE(output.has("1 records of type BNTEMP   are not converted:")) << output.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

// The first model loses three things and is written all the same: the truss that carries tension
// alone and the two prescribed displacements. The second has level 2 in its IDENT card and is
// refused.
TEST_F(WriteAnsys, WhatNoFileCanTellIsNamed) {
  const std::string bar = card("GNODE", {1, 1, 6, 123456}) + card("GNODE", {2, 2, 6, 123456}) +
                          card("GCOORD", {1, 0, 0, 0}) + card("GCOORD", {2, 5, 0, 0}) +
                          card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}) +
                          card("GBEAMG", {1, 0, 100, 0}) + card("MISOSEL", {1, 210000, 0.3, 0});
  write("GAP.FEM", card("IDENT", {1, 1, 3, 0}) + bar + card("GELMNT1", {7, 1, 10, 2, 1, 2}) +
                       card("BNBCD", {1, 6, 1, 1, 1, 0, 0, 0}) +
                       card("BNDISPL", {1, 1, 0, 0, 1, 6, 0.5, 0, 0, 0, 0, 0}) +
                       card("BNDISPL", {1, 1, 0, 0, 2, 6, 0.5, 0, 0, 0, 0, 0}) + endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' GAP ALL"), 0) << output.text();
  EXPECT_EQ(run("WRITE ANSYS ' ' GAP 1 1"), 0) << output.text();
  EXPECT_TRUE(output.has("Element        7 carries tension alone")) << output.text();
  EXPECT_EQ(ANSCOM.notConverted, 3);

  write("TOP.FEM", card("IDENT", {2, 1, 3, 0}) + bar + endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' TOP ALL"), 0) << output.text();
  EXPECT_NE(run("WRITE ANSYS ' ' TOP 1 1"), 0);
  EXPECT_TRUE(output.has("Cannot translate higher level superelements")) << output.text();
}

TEST_F(WriteAnsys, TheOptionsOfAnEarlierCommandAreForgotten) {
  // The answers choose the older release, unblocked output, grouped naming with its default
  // numbers, the title, the independent file and load step files. T1 has no loads, so
  // LSTFIL.wanted is set without any step file being written.
  EXPECT_EQ(run("WRITE ANSYS ' ' OUT 1 0 2 2 2 1 'A TITLE' 1 1 ' ' STEP"), 0) << output.text();
  EXPECT_TRUE(ANSCOM.options.olderRelease && ANSCOM.options.groupedNaming && LSTFIL.wanted);
  EXPECT_FALSE(ANSCOM.options.nodesBlocked || ANSCOM.options.materialsInMpdata);
  EXPECT_NE(read("out.cdb").find("/title,A TITLE"), std::string::npos);
  // Default values ask no further question, so what the first command set can vanish only through
  // the reset at the start of the dialogue.
  EXPECT_EQ(run("WRITE ANSYS ' ' OUT 1 1"), 0) << output.text();
  EXPECT_FALSE(ANSCOM.options.olderRelease || ANSCOM.options.groupedNaming || LSTFIL.wanted);
  EXPECT_TRUE(ANSCOM.options.nodesBlocked && ANSCOM.options.materialsInMpdata);
  EXPECT_EQ(ANSCOM.options.title, "");
}

// Whoever joins two models lets ANSYS begin there, as the page on its files says.
TEST_F(WriteAnsys, TheLoadsOfALoadstepFileBeginWithLineFive) {
  write("LOAD.FEM", card("IDENT", {1, 1, 3}) + card("GNODE", {1, 1, 6, 123456}) +
                        card("GCOORD", {1, 1, 0, 0}) + card("BNBCD", {1, 6, 1, 1, 1, 0, 0, 0}) +
                        card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, 0, 4, 5, 6}) + endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' LOAD ALL"), 0) << output.text();
  EXPECT_EQ(run("WRITE ANSYS ' ' HALL 1 0 1 1 1 ' ' 0 1 ' ' HALL"), 0) << output.text();
  std::istringstream file(read("HALL.s01"));
  std::string line;
  // The first three lines are the head, /nopr and /title. The fourth clears the loads, and a
  // reader who begins with line five skips it. Another lsclear further down would wipe the loads
  // of the model joined before.
  for (int i = 1; i <= 4; ++i) std::getline(file, line);
  EXPECT_EQ(line, "lsclear,all");
  while (std::getline(file, line)) EXPECT_FALSE(line.starts_with("lsclear")) << line;
}

// Superelement 2 is refused because there is only number 1. In the second line the 5 is no answer
// to the load step question, so its four answers are dropped and the naming is asked again. The
// third line then gives grouped naming with default numbers and the title that stays.
TEST_F(WriteAnsys, AnswersOutOfRangeAreAskedForAgain) {
  EXPECT_EQ(run("WRITE ANSYS ' ' OUT 2", {"1 0 1 1", "1 'FIRST' 0 5", "2 1 'SECOND' 0 0"}), 0)
      << output.text();
  EXPECT_TRUE(output.has("Key values must be in range 1 -    1")) << output.text();
  EXPECT_TRUE(ANSCOM.options.groupedNaming);
  EXPECT_EQ(ANSCOM.options.title, "SECOND");
}

TEST_F(WriteAnsys, AnEndedCommandWritesNothing) {
  // The two dots stand where the title is asked, after the naming. Ending a command is no error,
  // so the status is 0, yet both files opened for it must be gone or empty and their units closed.
  EXPECT_EQ(run("WRITE ANSYS ' ' OUT 1 0 1 1 1 .."), 0) << output.text();
  EXPECT_TRUE(wasEnded());
  EXPECT_EQ(read("out.cdb") + read("out.inp"), "");
  EXPECT_FALSE(unitIsOpen(ANGETU()));
}

}  // namespace
}  // namespace quandel
