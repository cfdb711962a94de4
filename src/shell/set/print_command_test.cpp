/*
 * Gives PRINT commands to a small model and compares the lines that come out. A test puts its
 * Interface File together with `card` and `text`, has it read by readModel and then calls `print`,
 * which runs MPRINT and returns only what follows the table of superelements. The expected texts
 * therefore begin with the head of the first superelement shown, or with the message of a refusal.
 */
#include "shell/set/print_command.h"

#include "testing/file_commands.h"

namespace quandel {
namespace {

class PrintCommand : public FileCommands {
 protected:
  // The lines behind the table of superelements, without their margin.
  std::string print(const std::string& answers, bool hasData = true) {
    input.type({"PRINT " + answers});
    int command = 0;
    // Takes the word PRINT from the input, so that MPRINT finds the answers next.
    NXTCOM(command, "#", {"PRINT"});
    EXPECT_FALSE(TRMNAT()) << answers;
    // Drops what reading the model and NXTCOM have written.
    output.clear();
    WORKINGFILE.hasData = hasData;
    MPRINT();
    // The table ends with 75 dashes. All text up to such a line is thrown away; after a refusal
    // there is no table, and every line is kept.
    const std::string margin(4, ' '), endOfTable = margin + ' ' + std::string(75, '-');
    std::string text;
    for (const CapturedOutput::Call& line : output.lines) {
      // A line may be shorter than the margin, and substr throws when it starts behind the end.
      text += line.text.substr(std::min(line.text.size(), margin.size())) + '\n';
      if (line.text == endOfTable) text.clear();
    }
    return text;
  }
  void readModel(const std::string& cards) {
    // The 12 is the superelement type that the expected heads show.
    write("R1.KIF", card("IDENT", {1, 12, 3, 0}) + cards + endCard());
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  }
  // Name and line are announced by 100 plus their length: "DECK" gives 104, "all plates" gives
  // 110. An empty line gives 0 and is not written at all.
  static std::string text(std::string_view group, int reference, std::string_view name,
                          std::string_view line) {
    return card(group, {4, double(reference), 100.0 + double(name.size()),
                        line.empty() ? 0 : 100.0 + double(line.size())}) +
           "        " + std::string(name) + '\n' +
           (line.empty() ? "" : "        " + std::string(line) + '\n');
  }
};

// A RDRESREF card holds its length, the reference, run, number, type, complex flag and count of
// attributes, then code, number and value of each attribute. Types 100 and 104 are listed as
// combined, with the names of 0 and 4. Reference 5 is combined but has no RDRESCMB record, so its
// contributions are not defined.
TEST_F(PrintCommand, ResultCasesWithAndWithoutWhatDescribesThem) {
  // Reference 2 is missing; 4 has codes without a name.
  readModel(card("RDRESREF", {13, 1, 1, 7, 2, 1, 2, 7, 3, 0.25, 5, 2, 90}) +
            card("RDRESREF", {7, 3, 1, 8, 100, 0, 0}) +
            card("RDRESREF", {10, 4, 2, 9, 17, 2, 1, 33, 1, 1500}) +
            card("RDRESREF", {7, 5, 2, 10, 104, 0, 0}) +
            text("TDRESREF", 1, "Waves, $$ case", "Costs 5 $ a day") +
            text("TDRESREF", 4, std::string(56, 'x'), "") +
            card("RDRESCMB", {10, 3, 1, 2, 1, 1.5, 0, 4, -0.5, 3.1415927}));
  const std::string head =
      "\nSUPERELEMENT TYPE       12 REFERENCE        1\n\n"
      "       RESULT ! RUN ! TYPE    ! ANALYSIS TYPE\n"
      "        CASE  ! NO. !         !\n" +
      std::string(62, '-') + "\n";
  EXPECT_EQ(print("RESULTCASES EXCLUDING ALL"),
            head +
                "Name : Waves, $$ case\n"
                "Basic:      7 !   1 ! Complex ! Forced linear harmonic (F-dom)\n"
                "Comb.:      8 !   1 ! Real    ! Static linear\n"
                "Name : " +
                std::string(56, 'x') +
                "\n"
                "Basic:      9 !   2 ! ERROR   ! 17\n"
                "Comb.:     10 !   2 ! Real    ! Static non-linear\n");
  // The combination stands before reference 4, one of its parts, and still names it as case 9 of
  // run 2.
  EXPECT_EQ(print("RESULTCASES INCLUDING ALL"),
            head +
                "\n"
                "Name : Waves, $$ case\n"
                "Text : Costs 5 $ a day\n"
                "Basic:      7 !   1 ! Complex ! Forced linear harmonic (F-dom)\n"
                "            Excitation frequency     =       0.25  (NO:     3)\n"
                "            Wave direction           =         90  (NO:     2)\n"
                "Comb.:      8 !   1 ! Real    ! Static linear\n"
                "            Contribution        7 Run   1 Factor        1.5          0\n"
                "            Contribution        9 Run   2 Factor       -0.5        180\n"
                "\n"
                "Name : " +
                std::string(56, 'x') +
                "\n"
                "Basic:      9 !   2 ! ERROR   ! 17\n"
                "            33                       =       1500  (NO:     1)\n"
                "Comb.:     10 !   2 ! Real    ! Static non-linear\n"
                "            Contribution not defined.\n");
}

// Both basic cases are number 7 of run 1 and differ only in the wave direction, 90 or 123.4567.
// The combination uses reference 2, so the direction of that one has to follow its contribution.
TEST_F(PrintCommand, CombinedCasesAreNamedSoThatUsersFindThem) {
  readModel(card("RDRESREF", {10, 1, 1, 7, 2, 0, 1, 5, 1, 90}) +
            card("RDRESREF", {10, 2, 1, 7, 2, 0, 1, 5, 2, 123.4567}) +
            card("RDRESREF", {7, 3, 2, 1, 100, 0, 0}) +
            card("RDRESCMB", {7, 3, 1, 1, 2, 1.234567, 0}));
  const std::string listed = print("RESULTCASES INCLUDING ALL");
  EXPECT_TRUE(
      listed.ends_with("Contribution        7 Run   1 Factor   1.234567          0\n"
                       "            Wave direction           =   123.4567  (NO:     2)\n"))
      << listed;
}

// Load case 2 has a BNLOAD record but no text, and must be listed with an empty name. The two DATE
// texts have two lines and one line, and keep their order and leading spaces.
TEST_F(PrintCommand, TextsOfLoadCasesSetsAndTheHistory) {
  readModel(
      "DATE      1.00000000E+00  0.00000000E+00  2.00000000E+00  7.20000000E+01\nWritten today\n  "
      "by hand\n"
      "DATE      1.00000000E+00  0.00000000E+00  1.00000000E+00  7.20000000E+01\nChanged\n" +
      text("TDLOAD", 1, "Dead $ load", "steel only") + text("TDLOAD", 3, "Snow", "") +
      card("BNLOAD", {2, 1, 0, 0, 4, 6, 0, 0, -7, 0, 0, 0}) +
      text("TDSETNAM", 2, "DECK", "all plates"));
  EXPECT_EQ(print("LOADCASES ALL"),
            "\nSUPERELEMENT TYPE       12 REFERENCE        1\n     LLC  Name & text\n"
            "LLC:       1 Name:  Dead $ load\nText:  steel only\n\n"
            "LLC:       2 Name:\n\n"
            "LLC:       3 Name:  Snow\n\n");
  EXPECT_EQ(print("SET-NAMES 1 END"),
            "\nSUPERELEMENT TYPE       12 REFERENCE        1\nDECK\nall plates\n\n");
  EXPECT_TRUE(
      print("HISTORY ALL")
          .starts_with(
              "\nSUPERELEMENT TYPE       12 REFERENCE        1\nWritten today\n  by hand\n\n"
              "Changed\n\n"))
      << output.text();
}

// The same cards serve as input and as expected output, so the columns must come back unchanged:
// the 12 numbers of a BNLOAD record in three lines of four.
TEST_F(PrintCommand, RecordsStandAsOnAnInterfaceFile) {
  const std::string loads = card("BNLOAD", {1, 1, 0, 0, 4, 6, 0, 0, -100, 0, 0, 0}) +
                            card("BNLOAD", {2, 1, 0, 0, 4, 6, 0, 0, -7, 0, 0, 0}),
                    support = card("BNBCD", {5, 3, 1, 1, 1, 0, 0, 0});
  readModel(loads + support);
  const std::string head = "\nSUPERELEMENT TYPE       12 REFERENCE        1\n";
  EXPECT_EQ(print("RECORD BNLOAD ALL"), head + loads);
  EXPECT_EQ(print("RECORD BNBCD ALL"), head + support);
  EXPECT_EQ(print("RECORD BNMASS ALL"), head + "NO RECORDS OF TYPE BNMASS\n");
}

// No model is read here. The first call is refused for the flag in WORKINGFILE, the second passes
// that check and fails for want of a data base.
TEST_F(PrintCommand, RefusesWithoutDataButShowsTheSelectionOfResults) {
  CMPNMS();
  EXPECT_EQ(print("LOADCASES", 0), "ERROR: NO INPUT DATA READ.\n");
  EXPECT_EQ(print("LOADCASES"), "ERROR: NO DATA AVAILABLE, USE READ-COMMAND.\n");
  // With a count of 0 the line for ELEMENT must be gone from the list below.
  WORKSTATE.resultPointCounts[1] = 0;
  EXPECT_EQ(print("KALDRIN", 0),
            "GAUSSIAN: G-STRESS P-STRESS B-STRESS G-FORCE  G-STRAIN\n          S-FORCE\nNODAL   : "
            "DISPLACE G-STRESS\n");
}

// An answer left empty between commas takes what is offered. The first expectation rests on the
// initial printDefaults, which live as long as the process; the last command leaves both questions
// empty and must still show the attributes.
TEST_F(PrintCommand, OffersWhatWasChosenLast) {
  readModel(card("RDRESREF", {10, 1, 1, 7, 2, 0, 1, 7, 3, 0.25}));
  EXPECT_EQ(print("RESULTCASES,,ALL").find("Excitation"), std::string::npos)
      << "attributes are left out at first";
  EXPECT_NE(print(",,INCLUDING ALL").find("Excitation"), std::string::npos);
  EXPECT_NE(print(",,,ALL").find("Excitation"), std::string::npos);
}

}  // namespace
}  // namespace quandel
