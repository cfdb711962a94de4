/*
 * Feeds small tables to READ TIMESERIES and checks the stored records, the messages and the exit
 * status. readTable writes the text to RUN.DAT and runs the command on it; series and stored then
 * look up what came of it. In the records compared here the first number is the length, itself
 * included. A second table read within a test gets series numbers behind those of the first, so
 * the order of the readTable calls matters.
 */
#include "database/results/text_groups.h"
#include "foundation/messages/run_outcome.h"
#include "shell/files/read_files.h"
#include "shell/files/time_table.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

class ReadTables : public FileCommands {
 protected:
  // The names answer the questions of the command. The default is one blank name with a blank
  // description, which ends the questions at once.
  int readTable(const std::string& table, const std::string& names = "' ' ' '") {
    write("RUN.DAT", table);
    return run("READ TIMESERIES ' ' RUN .DAT " + names);
  }
  // Name and description of a series, as they are stored.
  static std::string series(int number) {
    std::string name;
    std::vector<std::string> lines;
    int names = 0, count = 0;
    // Only a description of exactly one line is shown: none or several give a dash, and a failed
    // lookup gives "none".
    if (GTXT73("TDSERIES", std::array{number}, 1, name, names, 9, lines, count) != 0) return "none";
    return (names == 1 ? name : "-") + ": " + (count == 1 ? lines[0] : "-");
  }
};

TEST_F(ReadTables, LongNamesOfSeriesAreCutAndToldButNeverBecomeTheSame) {
  (void)readTable("1 10 11 12\n2 20 21 22\n", "DEFLECTION TOP DEFLECTING BOTTOM ' ' ' '");
  EXPECT_TRUE(output.has("THE NAME DEFLECTION IS CUT TO DEFLECTI")) << output.text();
  EXPECT_TRUE(output.has("ANOTHER ONE BEGINS ALIKE")) << output.text();
  EXPECT_EQ(series(1), "DEFLECTI: TOP");
  EXPECT_EQ(series(2), "none");
  EXPECT_EQ(stored(1, "RVORDINA", {2, 1}).back(), 21) << "the series itself stays";
  // The name that is offered is what was left of the last one.
  EXPECT_EQ(readTable("1 10 11\n2 20 21\n", "DEFLECTION TOP;"), 0) << output.text();
  // The three columns of the first table are series 1 to 3, so the two of this one are 4 and 5.
  EXPECT_EQ(series(5), "DEFLECTI: TOP");
}

TEST_F(ReadTables, ATableBecomesSeriesInParts) {
  std::string table = "Time      Uz  Uy  Ux\n";
  // With 1000 steps to a part, 2500 steps make parts of 1000, 1000 and 500: full ones and a last
  // one that is partly filled.
  for (int i = 1; i <= 2500; ++i) {
    table += "  " + std::to_string(i) + ".5     " + std::to_string(i) + ", 0.25 -1E-3\n";
  }
  ASSERT_EQ(readTable(table + "IEND\nnot read\n", "UZ 'Vertical, at the tip' UY ' ' ' ' ' '"), 0)
      << output.text();
  EXPECT_TRUE(output.has(" Time      Uz  Uy  Ux")) << "a line without numbers is shown";
  EXPECT_TRUE(output.has(" 2500 Timesteps read.")) << output.text();
  EXPECT_TRUE(output.has(" 3 components selected."));
  EXPECT_FALSE(output.has("not read"));

  // The third part has 4 leading numbers and the times of steps 2001 to 2500, hence 504 numbers
  // and 2001.5 as its first time.
  const Numbers last = stored(1, "RVABSCIS", {1, 3});
  ASSERT_EQ(last.size(), 504U);
  EXPECT_EQ(Numbers(last.begin(), last.begin() + 5), (Numbers{504, 1, 3, 0, 2001.5}));
  const Numbers values = stored(1, "RVORDINA", {1, 2});
  ASSERT_EQ(values.size(), 1004U);
  EXPECT_EQ(values.back(), 2000);
  EXPECT_EQ(stored(1, "RVORDINA", {3, 1}).back(), -1e-3F);
  EXPECT_EQ(stored(1, "RDSERIES", {3}),
            (Numbers{14, 3, 0, 11, 0, 0, 2, 1, 3, 1.5, 2500.5, 2500, 1, 3}));
  EXPECT_EQ(stored(1, "IDENT", {1}), (Numbers{5, 1, 1, 0, 0}));
  EXPECT_EQ(series(1), "UZ: VERTICAL, AT THE TIP");
  EXPECT_EQ(series(2), "UY: -");
  EXPECT_EQ(series(3), "none") << "the first without name and description ends the questions";

  // The next table goes behind the first one. Its times go back.
  ASSERT_EQ(readTable("2 10\n1 20\n"), 0) << output.text();
  // The times come as 2 and then 1, yet the record says 1, 2: it notes the smallest and the
  // largest time, not the first and the last.
  EXPECT_EQ(stored(1, "RDSERIES", {4}), (Numbers{14, 4, 0, 11, 0, 0, 2, 1, 1, 1, 2, 2, 2, 4}));
  // The values keep the order of the lines, 10 before 20, although the times fall.
  EXPECT_EQ(stored(1, "RVORDINA", {4, 1}), (Numbers{6, 4, 1, 0, 10, 20}));
  EXPECT_EQ(stored(1, "RVABSCIS", {1, 3}), last);
}

TEST_F(ReadTables, AFullPartIsFollowedByAnEmptyOne) {
  std::string table;
  for (int i = 1; i <= 1000; ++i) table += std::to_string(i) + "  7\n";
  // Exactly 1000 steps fill the first part with 4 + 1000 numbers. The second one then consists of
  // its four leading numbers alone.
  ASSERT_EQ(readTable(table), 0);
  EXPECT_EQ(stored(1, "RVABSCIS", {1, 1}).size(), 1004U);
  EXPECT_EQ(stored(1, "RVABSCIS", {1, 2}), (Numbers{4, 1, 2, 0}));
}

// Twelve blanks in place of a time make a line go on with the step above it.
const std::string continued(12, ' ');

TEST_F(ReadTables, EachValueOfAStepGoesToItsOwnSeries) {
  ASSERT_EQ(readTable("1  11 12 13 14 15 16\n" + continued + "17 18\n"), 0) << output.text();
  for (int j = 1; j <= 8; ++j)
    EXPECT_EQ(stored(1, "RVORDINA", {j, 1}), (Numbers{5, float(j), 1, 0, 10.0F + j}));
}

TEST_F(ReadTables, StepsOfSeveralLinesHaveAsManyComponents) {
  std::string table;
  // Six values on each of two lines make 12 components. The empty line between them does not end
  // the step.
  for (const char* time : {"1.0", "2.0"}) {
    table += std::string(time) + " 11 12 13 14 15 16\n\n" + continued + "21 22 23 24 25 26\n";
  }
  // The last value of this step is missing.
  table += "3.0 11 12 13 14 15 16\n" + continued + "21 22 23 24 25\n";
  ASSERT_EQ(readTable(table), 0) << output.text();
  EXPECT_TRUE(output.has("1 STEPS LEFT OUT,")) << output.text();
  // Series 8 is the second value of the second line, 22 in both whole steps. The third step has 11
  // values instead of 12 and adds nothing.
  EXPECT_EQ(stored(1, "RVORDINA", {8, 1}), (Numbers{6, 8, 1, 0, 22, 22}));
  EXPECT_EQ(stored(1, "RDSERIES", {8})[8], 2) << "the column within its row";
  EXPECT_TRUE(stored(1, "RDSERIES", {13}).empty());
}

TEST_F(ReadTables, TheLastLineOfAStepMayBeShort) {
  std::string table;
  for (const char* time : {"1.0", "2.0"})
    table += std::string(time) + " 11 12 13 14 15 16\n" + continued + "21 22 23\n";
  ASSERT_EQ(readTable(table), 0) << output.text();
  EXPECT_TRUE(output.has(" 9 components selected.")) << output.text();
  EXPECT_EQ(stored(1, "RVORDINA", {9, 1}), (Numbers{6, 9, 1, 0, 23, 23}));
  EXPECT_TRUE(stored(1, "RDSERIES", {10}).empty());
}

// A step that does not have the values of the others would give a series wrong numbers.
TEST_F(ReadTables, StepsWithOtherValuesAreLeftOut) {
  std::string manyRows = "3 1 2 3 4 5 6\n";
  for (int i = 0; i < 7; ++i) manyRows += continued + "1 2 3 4 5 6\n";
  // Steps 1, 4 and 8 remain; 2*9 stands for two values of 9. Step 2 has one value, step 3 has too
  // many lines and step 7 has three values, which makes three steps left out. The lines of steps 5
  // and 6 are the two unreadable ones.
  ASSERT_EQ(readTable("1 5 50\n2 6\n" + manyRows + "4 8 80\n5 9 x\n6 1e99 3\n7 3*4\n8 2*9\n"), 0);
  EXPECT_EQ(stored(1, "RVABSCIS", {1, 1}), (Numbers{7, 1, 1, 0, 1, 4, 8})) << output.text();
  EXPECT_EQ(stored(1, "RVORDINA", {2, 1}), (Numbers{7, 2, 1, 0, 50, 80, 9}));
  EXPECT_TRUE(output.has("3 STEPS LEFT OUT,       2 LINES UNREADABLE,       2 LINES TOO MANY,"))
      << output.text();
}

TEST_F(ReadTables, LostNumbersMakeTheRunFail) {
  // Titles, units and notes cost nothing, but a lost value or step does. Near 36000 neighbouring
  // floats are about 0.004 apart, so times that differ by 0.001 can become equal; both of the last
  // two tables have such a pair, and only the last one has to fail.
  const struct {
    const char* table;
    bool isWhole;
  } cases[] = {
      {"Time  Value\n            [s]\n0 1\n# a note\n1 2\n", true},
      {"\xEF\xBB\xBF"
       "0 1\n1 2\n",
       true},
      {"0,1\n0.5,2\n", true},
      {"0 1\n1 x\n2 3\n", false},
      {"0 1\n********** 2\n2 3\n", false},
      {"0 1\n       NaN 2\n2 3\n", false},
      {"** Run 7 **\n**********\n0 1\n2 3\n", true},
      {"0 1 2 3 4 5 6 7\n", false},
      {"0 7*1\n", false},
      {"          9.5 1\n         10.5 2\n", false},
      {"0 1\n0,5 1,25\n", false},
      {"0 1\n1 2 3\n", false},
      {"0.001 1\n0.002 2\n36000.5 3\n36000.501 4\n", true},
      {"36000.001 1\n36000.002 2\n36000.003 3\n", false},
  };
  for (const auto& one : cases) {
    // The outcome is global: without this a failure in one case would still be there in the next.
    RUNOUTCOME = {};
    // Lost numbers do not make the command itself fail. They show in the exit status alone.
    ASSERT_EQ(readTable(one.table), 0) << one.table << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, one.isWhole ? 0 : 1) << one.table << output.text();
  }
  RUNOUTCOME = {};
}

// Half a number looks like a whole one. Many programs end no last line, though.
TEST_F(ReadTables, ANumberThatMayBeCutOffIsNotRead) {
  // Dropping the last four characters of this row takes away E+00 and leaves 2.000, which still
  // reads as a number. Only the comparison with the lines before can raise doubt.
  const std::string row = continued + "1.000E+00 2.000E+00",
                    six = " 1.000E+00 2.000E+00 3.000E+00 4.000E+00 5.000E+00 6.000E+00\n";
  const struct {
    std::string table;
    bool isWhole;
  } cases[] = {
      {"0.0 1.1000E+05\n1.0 1.2000E+05\n2.0 1.2", false},
      {"0.0 1.1000E+05\n1.0 1.2000E+05\n2.0 1.2\n", true},
      {"0.0 1.1000E+05\n1.0 1.2000E+05\n2.0 1.2000E+05", true},
      {"0.0 1.1000E+05 \r\n1.0 1.2000E+05 \r\n2.0 1.2000E+05", true},
      {"0.0 1.1000E+05\r\n1.0 1.2000E+05\r\n2.0 1.2000E+0", false},
      {"0 100\n1 20\n2 35", true},
      {"9 1.2000E+05\n10 -1.2000E+0", false},
      {"9 1.2000E+05\n10 1.2000E+05", true},
      {"9 10.5\n10 9.5", true},
      {"t  F\n0.0 1.1000E+05\n1.0 1.2000E+05\n2.0 1.2", false},
      {"0.0" + six + row + "\n1.0" + six + row, true},
      {"0.0" + six + row + "\n1.0" + six + row.substr(0, row.size() - 4), false},
      {"0.0" + six + row, true},
  };
  for (const auto& one : cases) {
    RUNOUTCOME = {};
    // The message must also be absent for whole tables, so that of an earlier case may not linger
    // in the output.
    output.clear();
    ASSERT_EQ(readTable(one.table), 0) << one.table << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, one.isWhole ? 0 : 1) << one.table << output.text();
    EXPECT_EQ(output.has("MAY BE CUT OFF"), !one.isWhole) << one.table << output.text();
  }
  RUNOUTCOME = {};
}

TEST_F(ReadTables, TablesWithoutStepsAreRefused) {
  // Nothing at all, numbers only behind IEND, and text alone: none of them gives a step.
  for (const char* table : {"", "IEND\n1 2\n", "no numbers here\n"}) {
    EXPECT_LT(readTable(table), 0) << table;
    EXPECT_TRUE(output.has("ERROR: THE FILE HOLDS NO TIME STEP.")) << output.text();
    // The file has to be closed after a refusal too.
    EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceRead));
  }
  EXPECT_TRUE(stored(1, "RDSERIES", {1}).empty());
}

}  // namespace
}  // namespace quandel
