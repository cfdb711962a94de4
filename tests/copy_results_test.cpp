// A result case goes from one data base file into another, under other numbers, and out again.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <filesystem>
#include <regex>
#include <string>
#include <vector>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Runs the built program as a child process on command journals and judges it by the text it
// leaves behind. The tests write KIF input, read it into KIN data bases, copy results between
// them, and then look at a formatted export, the messages or the log. State passes from run to run
// through files in the test's folder, so a data base has to be made before a later command opens
// it as OLD or names it as a source. Tests that must tell standard error from the rest call
// std::system themselves, because the fixture's helper joins both streams.
class CopyResults : public TemporaryFolder {
 protected:
  // Holds the text of the last run alone, so a check has to come before the next call of run.
  std::string output;

  int run(const std::string& commands) {
    write("run.jnl", commands);
    // Standard input is empty, so a program that asks for more gets an end of file and the test
    // can't hang on a terminal. The order of the redirections matters: 2>&1 behind >output sends
    // both streams to the file.
    const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
    output = read("output");
    // std::system gives a wait status, in which an exit code of 1 commonly stands as 256; the
    // macro takes the code out again.
    return WEXITSTATUS(status);
  }

  // One superelement: two nodes, and a result case with the displacement of node 2.
  static std::string model(int resultCase, double displacement) {
    // Two models differ in the case number and the displacement alone, so a record found later
    // tells which file it came from. The second value, 1, of RDRESREF and RVNODDIS ties the
    // displacement to its case.
    return card("IDENT", {1, 7, 3, 0}) + card("GNODE", {101, 1, 6, 123456}) +
           card("GNODE", {102, 2, 6, 123456}) + card("GCOORD", {1, 0, 0, 0}) +
           card("GCOORD", {2, 2.5, 0, 0}) +
           card("RDRESREF", {7, 1, 1, double(resultCase), 0, 0, 0}) +
           card("RVNODDIS", {8, 1, 2, 1, displacement, 0, 0, 0}) +
           "IEND                0.00            0.00            0.00            0.00\n";
  }
};

TEST_F(CopyResults, CaseIsCopiedUnderOtherNumbers) {
  // Both displacements are exact binary fractions, so storing them rounds nothing and the export
  // can be searched for the very same cards.
  write("R1.KIF", model(1, 0.5));
  write("R2.KIF", model(4, 0.125));
  ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' FIRST NEW\n"
                "READ KIF-FORMATTED '' R1 ALL\n"
                "EXIT\n"),
            0)
      << output;
  ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' SECOND NEW\n"
                "READ KIF-FORMATTED '' R2 ALL\n"
                "EXIT\n"),
            0)
      << output;
  // The source is case 4, run 1, and it becomes case 9, run 3. FIRST already has case 1, run 1,
  // which has to survive the copy.
  ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' FIRST OLD WRITE-PERMITTED\n"
                "SET COPY SOURCE-FILE '' SECOND END\n"
                "SET COPY RESULTCASES 4 1 0 9 3 0 END END\n"
                "COPY ALL RESULTS\n"
                "EXIT\n"),
            0)
      << output;
  EXPECT_NE(output.find("COPY of results completed."), output.npos) << output;

  // The next day everything is there.
  ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' FIRST OLD READ-ONLY\n"
                "WRITE KIF-FORMATTED '' OUT ALL\n"
                "EXIT\n"),
            0)
      << output;
  const std::string written = read("OUT.KIF");
  // The copied case gets the next internal number: {7, 1, 1, 4, ...} in R2 is {7, 2, 3, 9, ...}
  // here, with run 3 before case 9. Its displacement has to follow, so the second value of its
  // RVNODDIS card goes from 1 to 2 as well.
  for (const std::string& record :
       {card("RDRESREF", {7, 1, 1, 1, 0, 0, 0}), card("RDRESREF", {7, 2, 3, 9, 0, 0, 0}),
        card("RVNODDIS", {8, 1, 2, 1, 0.5, 0, 0, 0}),
        card("RVNODDIS", {8, 2, 2, 1, 0.125, 0, 0, 0})}) {
    EXPECT_NE(written.find(record), written.npos) << record << written;
  }

  // The working file cannot be its own source, and a file that is not there is none.
  EXPECT_EQ(run("OPEN KIN-DIRECT-ACCESS '' FIRST OLD WRITE-PERMITTED\n"
                "SET COPY SOURCE-FILE '' FIRST END\n"
                "EXIT\n"),
            1);
  EXPECT_NE(output.find("FILE NOT OPENED, STATUS= IN USE"), output.npos) << output;
  // No data base NONE was made, so the source stays undefined, and the message checked is the one
  // COPY gives for that.
  EXPECT_EQ(run("OPEN KIN-DIRECT-ACCESS '' FIRST OLD WRITE-PERMITTED\n"
                "SET COPY SOURCE-FILE '' NONE END\n"
                "COPY ALL MODEL\n"
                "EXIT\n"),
            1);
  EXPECT_NE(output.find("ERROR: COPY source file is undefined."), output.npos) << output;
}

// The next day the file has the new case alone, and the next command uses the room of the old one.
TEST_F(CopyResults, ReplacedCaseIsGoneTheNextDay) {
  // Has to be the same text as the last line of model, since its length gives the place where more
  // records go in.
  const std::string end =
      "IEND                0.00            0.00            0.00            0.00\n";
  std::string old = model(1, 0.5);
  // The old case gets values at node 1 that the new case lacks, and a whole kind of record,
  // RVNODVEL. A copy that overwrote just the matching records would leave them behind.
  old.insert(old.size() - end.size(), card("RVNODDIS", {8, 1, 1, 1, 0.75, 0, 0, 0}) +
                                          card("RVNODVEL", {8, 1, 1, 1, 0.25, 0, 0, 0}));
  write("R1.KIF", old);
  write("R2.KIF", model(4, 0.125));
  for (const char* name : {"1", "2"}) {
    const std::string number = name;
    ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' F" + number + " NEW\nREAD KIF-FORMATTED '' R" +
                  number + " ALL\nEXIT\n"),
              0)
        << output;
  }
  // The second round replaces a case that was itself copied, in a file that another process has
  // closed.
  for (int times = 0; times < 2; ++times) {
    // Source 4 1 0 goes to 1 1 0, which F1 already has. Without UNPROTECTED such a copy is
    // refused, as the test of standard error below shows.
    ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' F1 OLD WRITE-PERMITTED\n"
                  "SET COPY SOURCE-FILE '' F2 END\n"
                  "SET COPY PROTECTION ALL UNPROTECTED END\n"
                  "SET COPY RESULTCASES 4 1 0 1 1 0 END END\n"
                  "COPY ALL RESULTS\n"
                  "EXIT\n"),
              0)
        << output;
  }
  ASSERT_EQ(run("OPEN KIN-DIRECT-ACCESS '' F1 OLD READ-ONLY\n"
                "WRITE KIF-FORMATTED '' OUT ALL\n"
                "EXIT\n"),
            0)
      << output;
  const std::string written = read("OUT.KIF");
  // The new case has taken over internal number 1, so the three searches differ from the old cards
  // in node and value, not in the case.
  EXPECT_NE(written.find(card("RVNODDIS", {8, 1, 2, 1, 0.125, 0, 0, 0})), written.npos) << written;
  EXPECT_EQ(written.find(card("RVNODDIS", {8, 1, 1, 1, 0.75, 0, 0, 0})), written.npos) << written;
  EXPECT_EQ(written.find(card("RVNODVEL", {8, 1, 1, 1, 0.25, 0, 0, 0})), written.npos) << written;
}

// What was compared well is no reason for a failure.
TEST_F(CopyResults, StandardErrorHasTheReasonsAlone) {
  std::string text = model(1, 0.5);
  text.insert(text.find("RDRESREF"), card("GPIPE", {1, 0.9, 1, 0.05, 1, 1}));
  write("R1.KIF", text);
  // A and B are read from the same file, so the comparison of their models finds no difference.
  // The copy fails because case 1 is already in B and nothing lifts its protection.
  write("run.jnl",
        "OPEN KIN-DIRECT-ACCESS '' A NEW\nREAD KIF-FORMATTED '' R1 ALL\n"
        "OPEN KIN-DIRECT-ACCESS '' B NEW\nREAD KIF-FORMATTED '' R1 ALL\n"
        "SET COPY SOURCE-FILE '' A END\nSET COPY RESULTCASES ALL 1 END END\n"
        "COPY ALL RESULTS\nEXIT\n");
  EXPECT_NE(std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl </dev/null 2>errors"), 0);
  const std::string errors = read("errors");
  EXPECT_NE(errors.find("Destination was protected."), errors.npos) << errors;
  EXPECT_EQ(errors.find("Verification of"), errors.npos) << errors;
  // The remark on the comparison isn't lost: it stands in the log, though not on standard error.
  EXPECT_NE(read("QUANDEL.MLG").find("Checked only number of instances"), errors.npos);
}

// A sum has lost its case in superelement 3: that is the reason, and it has a name.
TEST_F(CopyResults, StandardErrorNamesTheSumThatIsIncomplete) {
  // The first card ends with 2 and 3, the numbers of the two cards below it. Both are of
  // superelement 7, and their files are R7H2 and R7H3.
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                      card("HIERARCH", {8, 2, 7, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 3, 7, 2, 1, 0, 1, 0}) +
                      "IEND                0.00            0.00            0.00            0.00\n");
  for (const std::string place : {"here/", "there/"}) {
    std::filesystem::create_directory(place);
    std::filesystem::copy("R9.KIF", place + "R9.KIF");
    write(place + "R7H2.KIF", model(1, 0.5));
    // In there/ the second file has case 2 in place of case 1, so the source lacks case 1 in one
    // of the two superelements 7.
    write(place + "R7H3.KIF", model(place == "here/" ? 1 : 2, 0.5));
  }
  // B is opened last, so the combination and the copy work on B, with A as the source. Combination
  // 5 1 is made of case 1 before the copy takes that case away in one superelement.
  write("run.jnl",
        "OPEN KIN-DIRECT-ACCESS '' A NEW\nREAD KIF-FORMATTED there/ R9 ALL\n"
        "OPEN KIN-DIRECT-ACCESS '' B NEW\nREAD KIF-FORMATTED here/ R9 ALL\n"
        "CREATE RESULT-COMBINATION 5 1 REAL 1 1 0 1 0 END END\n"
        "SET COPY SOURCE-FILE '' A END\nSET COPY PROTECTION ALL UNPROTECTED END\n"
        "SET COPY RESULTCASES 1 1 0 1 1 0 END END\nCOPY ALL RESULTS\nEXIT\n");
  EXPECT_NE(std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl </dev/null 2>errors"), 0);
  const std::string errors = read("errors");
  EXPECT_NE(errors.find("Combination 5 1 of superelement 7.2 can't be worked out"), errors.npos)
      << errors;
  EXPECT_EQ(errors.find("no such case"), errors.npos) << errors;
  EXPECT_NE(read("QUANDEL.MLG").find("What it had in the place of the case goes."), errors.npos);
}

// Case 1 was called CRANE; its load has another name, and other forces tonight.
TEST_F(CopyResults, WhatBelongsTogetherNoMoreIsToldAtTheEnd) {
  // The third value of the card carries the length of the text: CRANE gives 105 and HOOK gives
  // 104.
  const auto name = [](std::string_view group, const std::string& text) {
    return card(group, {4, 1, 100.0 + text.size(), 0}) + "        " + text + "\n";
  };
  // 50 and 65 are whole numbers that a double holds exactly, so the comparisons with 50 below are
  // reliable.
  for (const double force : {50, 65}) {
    std::string text = model(1, force);
    // The load is HOOK in both files; what differs is its force and, further down, the name of the
    // result case.
    text.insert(text.find("RDRESREF"), card("BNLOAD", {1, 1, 0, 0, 2, 6, 0, 0, force, 0, 0, 0}) +
                                           name("TDLOAD", "HOOK") +
                                           card("RBLODCMB", {7, 1, 0, 1, 1, 1, 0}));
    text.insert(text.find("IEND"), name("TDRESREF", force == 50 ? "CRANE" : "HOOK"));
    write(force == 50 ? "R1.KIF" : "R2.KIF", text);
  }
  // DAY is opened after NEW, so the copies go from NEW into DAY.
  const std::string begin =
      "OPEN KIN-DIRECT-ACCESS '' NEW NEW\nREAD KIF-FORMATTED '' R2 ALL\n"
      "OPEN KIN-DIRECT-ACCESS '' DAY NEW\nREAD KIF-FORMATTED '' R1 ALL\n"
      "SET COPY SOURCE-FILE '' NEW END\nSET COPY PROTECTION ALL UNPROTECTED END\n";
  const std::string loads = "SET COPY LOADCASES 1 1 END END\nCOPY ALL LOADS\n",
                    results = "SET COPY RESULTCASES 1 1 0 1 1 0 END END\nCOPY ALL RESULTS\n";
  // Each entry has the commands of one night and the text that standard error must have; an empty
  // text stands for a night with nothing to tell. The second entry opens another file after the
  // copy, and DAY.KIN has to be named all the same.
  const struct {
    std::string commands, told;
  } cases[] = {
      {loads, "COPY has replaced loads in DAY.KIN, and not the results"},
      {loads + "OPEN KIN-DIRECT-ACCESS '' LAST NEW\nREAD KIF-FORMATTED '' R1 ALL\n",
       "COPY has replaced loads in DAY.KIN, and not the results"},
      {results, "Load cases of DAY.KIN that no result case uses any more:"},
      {"COPY ALL LOADS\n" + results, "after SET COPY LOADCASES with the answers:"},
      {"SET COPY PROTECTION ALL PROTECTED END\nSET COPY PROTECTION 1 1 0 UNPROTECTED END END\n" +
           results,
       "after SET COPY PROTECTION ALL UNPROTECTED"},
      {loads + results, ""}};
  for (const auto& [commands, told] : cases) {
    write("run.jnl", begin + commands + "WRITE KIF-FORMATTED '' OUT ALL\nEXIT\n");
    EXPECT_EQ(std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl </dev/null 2>errors"), 0);
    const std::string errors = read("errors");
    // An empty text is found in every string, so for the last entry the next line does the real
    // check.
    EXPECT_NE(errors.find(told), errors.npos) << errors;
    EXPECT_EQ(errors.find("DAY.KIN") != errors.npos, !told.empty()) << errors;
    EXPECT_NE(read("OUT.KIF").find("CRANE"), std::string::npos) << commands;
  }
  // With no OPEN command the results go to the scratch file, which has no name of its own to tell.
  write("run.jnl",
        "READ KIF-FORMATTED '' R1 ALL\nSET COPY SOURCE-FILE '' NEW END\n"
        "SET COPY PROTECTION ALL UNPROTECTED END\n" +
            results + "EXIT\n");
  EXPECT_EQ(std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl </dev/null 2>errors"), 0);
  EXPECT_NE(read("errors").find("Load cases of the scratch file that"), std::string::npos);
}

}  // namespace
}  // namespace quandel
