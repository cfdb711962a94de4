// The examples run from the folder of the program as the README shows them.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Runs the command files and scripts of the examples on a copy of their folder, and searches what
// they write for texts that show the work was done. start sends what the program prints to the
// file output, which the next run overwrites, so it has to be searched before that. Runs within a
// test share the folder and can build on the files of those before, so their order matters.
// Numbers are compared as text, with the digits and blanks the files have.
class Examples : public TemporaryFolder {
 protected:
  // A copy: what becomes of a deck is written beside it.
  Examples() { std::filesystem::copy(QUANDEL_SOURCE_DIR "/examples", "examples"); }
  // With /dev/null as input a command file that stops too early meets the end of input instead of
  // waiting for somebody. system returns a wait status, not the exit code: an exit with 3 comes as
  // 768, and WEXITSTATUS makes it 3 again.
  static int start(const std::string& name) {
    const std::string command =
        "'" QUANDEL_PROGRAM "' examples/" + name + " </dev/null >output 2>&1";
    return WEXITSTATUS(std::system(command.c_str()));
  }
  // A plain search, not a pattern: blanks count, and a dot is a dot.
  static bool has(const std::string& file, const std::string& part) {
    return read(file).find(part) != std::string::npos;
  }
};

TEST_F(Examples, AModelIsReadWithItsLoadsAndWrittenInAnotherForm) {
  ASSERT_EQ(start("first.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "File name = examples/L1.FEM")) << read("output");
  EXPECT_TRUE(has("output", "DINNER") || has("output", "Dinner")) << "the load case";
  // Names of datatypes fill eight columns, hence the one blank here and the two behind BNLOAD.
  EXPECT_TRUE(has("TABLE.KIF", "GELMNT1 "));
  EXPECT_TRUE(has("TABLE.KIF", "BNLOAD  "));
}

// The page on records begins with it.
TEST_F(Examples, TheFrameOfThePageStandsInTheWind) {
  // Written into the copied folder, since start looks for its command files there. The prefix
  // examples/ is needed all the same, as the program runs one folder above.
  write("examples/frame.jnl",
        "READ KIF-FORMATTED examples/ FRAME ALL\nPRINT LOADCASES ALL\n"
        "WRITE KIF-FORMATTED ' ' OUT ALL\nEXIT\n");
  ASSERT_EQ(start("frame.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "Name:  Wind")) << read("output");
  EXPECT_TRUE(has("OUT.KIF", "BELOAD1 "));
}

TEST_F(Examples, ResultsAreMergedAndLookedAt) {
  ASSERT_EQ(start("merge.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "INTERNAL RESULTCASE OFFSET :      1"));
  // From here on, output has only what look.jnl printed; the text of merge.jnl is gone.
  ASSERT_EQ(start("look.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "Dinner")) << read("output");
  EXPECT_TRUE(has("output", "Dance"));
}

TEST_F(Examples, ResultsAreCombinedFollowedInTimeAndCopied) {
  ASSERT_EQ(start("combine.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "Comb.:     10 !   1 ! Real")) << read("output");
  EXPECT_TRUE(has("output", "Contribution        1 Run   2 Factor        1.5          0"));
  // Three times -1.024163 is -3.072489. The search has the first digits cut off, not rounded, so
  // that more digits may follow.
  EXPECT_TRUE(has("COMBINED.KIF", "-3.0724")) << "three times the dinner\n" << read("COMBINED.KIF");

  // The corner goes down by a thousandth of a millimetre at dinner, and nine times that at the
  // dance.
  ASSERT_EQ(start("series.jnl"), 0) << read("output");
  // In metres: -1.024163e-06 is the thousandth of a millimetre, and nine times that is about
  // -9.2174e-06.
  EXPECT_TRUE(has("SERIES.KIF", "-1.0241")) << read("SERIES.KIF");
  EXPECT_TRUE(has("SERIES.KIF", "-9.2174"));
  // The script is told by the variable QUANDEL which program to use.
  ASSERT_EQ(std::system("QUANDEL='" QUANDEL_PROGRAM "' examples/plot.sh >output 2>&1"), 0)
      << read("output");
  // A line for each point, abscissa first and then the value. The newlines are part of the search,
  // so these four have to follow each other.
  EXPECT_TRUE(has("SERIES.TXT", "1 -1.024163e-06\n2 -9.217468e-06\n3 -8e-06\n3.05 -5.12e-06\n"));
  EXPECT_TRUE(has("SERIES.SVG", "<polyline fill=\"none\" stroke=\"navy\" points=\"0.0,131.4 "));

  // Calls that must fail: with a second argument 2, with a file of another kind and with one that
  // is not there. After each, the text of the good plot must still stand.
  for (const std::string other : {"SERIES.KIF 2", "TABLE.KIN", "NONE.KIF"}) {
    EXPECT_NE(std::system(("examples/plot.sh " + other + " >output 2>&1").c_str()), 0) << other;
    EXPECT_TRUE(has("SERIES.TXT", "1 -1.024163e-06\n")) << "the plot before is gone";
  }

  ASSERT_EQ(start("copy.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "COPY of results completed.")) << read("output");
  EXPECT_TRUE(has("output", "Basic:      2 !   1 ! Real"));
}

TEST_F(Examples, TheHighestDisplacementsAndStressesAreListed) {
  // Checks the exit code alone and leaves the list in output, where the lines below search for it.
  const auto list = [](const std::string& file) {
    EXPECT_EQ(std::system(("examples/extremes.sh " + file + " >output 2>&1").c_str()), 0);
  };
  list("examples/DINNER.KIF");
  EXPECT_TRUE(has("output", "   1   1 displacement Z    -1.0242e-06 1                   0 5\n"));
  list("examples/TANK.KIF");  // complex values, and stresses
  EXPECT_TRUE(has("output", "   5   1 displacement Z            0.5 1                 0.5 1\n"));
  EXPECT_TRUE(has("output", "   1   1 stress       YY     2.799e+06 1           2.799e+06 1\n"));
  // Numbers of 24 columns, as an analysis writes them.
  write("WIDE.KIF", card("RDRESREF", {7, 1, 1, 4}) + card("RDNODRES", {4, 1, 1, 3}) +
                        "RVNODDIS  6.0000000000000000E+00  1.0000000000000000E+00"
                        "  1.0000000000000000E+00  1.0000000000000000E+00\n"
                        "          0.0000000000000000E+00 -2.5000000000000000D-01\n" +
                        endCard());
  // The last number has the exponent D-01 of Fortran, and -2.5D-01 has to be listed as -0.25.
  list("WIDE.KIF");
  EXPECT_TRUE(has("output", "   4   1 displacement Z          -0.25  ")) << read("output");
  // A model without results is to end in an error, not in an empty list.
  EXPECT_NE(std::system("examples/extremes.sh examples/T1.FEM 2>/dev/null"), 0);
}

TEST_F(Examples, ASeriesOfComplexValuesKeepsBothParts) {
  // The first number of each of these records is how many it has, itself included. The ordinates
  // 5, -6, 7, 8 are two pairs of real and imaginary part, for the abscissas 12345.65 and 12345.7.
  write("WAVES.KIF", card("RVORDINA", {8, 1, 1, 1, 5, -6, 7, 8}) +
                         card("RVABSCIS", {6, 1, 1, 0, 12345.65, 12345.7}) +
                         card("RDSERIES", {14, 1, 0, 2, 1, -1, 1, 1, 3, 0, 0, 2, 1, 1}) +
                         endCard());
  ASSERT_EQ(std::system("examples/plot.sh WAVES.KIF >output 2>&1"), 0) << read("output");
  // The whole file is compared, so a line too many fails as well. 12345.65 has seven digits and
  // would be changed by printing with six.
  EXPECT_EQ(read("SERIES.TXT"), "12345.65 5 -6\n12345.7 7 8\n");
  EXPECT_TRUE(has("SERIES.SVG", "series 1, real part"));
}

TEST_F(Examples, AModelGoesToAnsysAndComesBack) {
  ASSERT_EQ(start("ansys.jnl"), 0) << read("output");
  EXPECT_TRUE(has("table.cdb", "sectype,     1,beam,CTUBE"));
  EXPECT_TRUE(has("TABLE.s01", "f,     1,FZ,-.100000E+03"));
  // BACK.KIF is what came back, so the section and the load have to survive both ways.
  EXPECT_TRUE(has("BACK.KIF", "GPIPE "));
  EXPECT_TRUE(has("BACK.KIF", "BNLOAD "));
}

TEST_F(Examples, AModelGoesOutAsANeutralFileAndComesBack) {
  ASSERT_EQ(start("neutral.jnl"), 0) << read("output");
  EXPECT_TRUE(has("TABLE.OUT", "\n 7       1       1       2")) << "the load on the first corner";
  EXPECT_TRUE(has("AGAIN.KIF", "GELMNT1 "));
  // Eight blanks begin a continuation line and a number takes sixteen columns, so the -100 has to
  // be the first number on such a line.
  EXPECT_TRUE(has("AGAIN.KIF", "         -1.00000000E+02")) << read("AGAIN.KIF");
}

TEST_F(Examples, ADeckBecomesAModel) {
  ASSERT_EQ(start("deck.jnl"), 0) << read("output");
  EXPECT_TRUE(has("sacstmp_CMB.JS", "LCOM_10.addCase(LCN_WAVE,    1.0000);"));
  // The second line has to be there as a comment, not as a statement that counts.
  EXPECT_TRUE(has("sacstmp_CMB.JS", "// LCN_WAVE.addCase(ANALYSIS.WLC(1,1   ),    1.0000);"));
  EXPECT_TRUE(has("output", "waves, current, wind and buoyancy of load case(s)")) << read("output");
  EXPECT_TRUE(has("sacstmp_BREKA.INP", "CONS              1.   9.80665 1.025E+00 1.899E-06"));
  // One text over three lines: they have to follow each other directly, with each number in its
  // columns.
  EXPECT_TRUE(
      has("sacstmp_BREKA.INP",
          "WINX   3.0    38.000     0.000     1.000    10.000   0.12500   0.00000 0.00 1.00"
          "\nSEA          3. 5.00    12.000    11.500     0.000              10.000      -18."
          "\nSEAOPT       3.   0. 1.00   3. 1.00  -1.   5.   2.   3.        0.  -1.\n"));
  EXPECT_TRUE(has("JACKET.KIF", "BELOAD1 "));
  EXPECT_TRUE(has("JACKET.KIF", "GECCEN "));
}

// Some files of a conversion have the same names for all decks.
TEST_F(Examples, WhatTheNextDeckReplacesIsTold) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string again = "CONVERT SACS-TO-FEM examples/JACKET METER KILONEWTON ' ' 1\n";
  // The same deck by another name, so only name and number differ between the conversions.
  std::filesystem::copy("examples/JACKET.INP", "OTHER.INP");
  const std::string told = "USES T1 GETS FILES OF T2";
  // The same deck twice with the number 1 replaces its own files, which is no reason for a
  // message.
  write("examples/twice.jnl", again + again + "EXIT\n");
  ASSERT_EQ(start("twice.jnl"), 0) << read("output");
  EXPECT_FALSE(has("output", told)) << read("output");
  // Now the number 2 writes files that the number 1 had written, and that has to be told.
  write("examples/both.jnl", again + "CONVERT SACS-TO-FEM OTHER METER KILONEWTON ' ' 2\nEXIT\n");
  ASSERT_EQ(start("both.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", told)) << read("output");
}

#ifndef __SANITIZE_ADDRESS__
// With the library as it was built for this test.
TEST_F(Examples, AProgramOfOnesOwnDrawsWithTheLibrary) {
  // The folder of the program is given to CMake as the place of the package.
  const std::string library = std::filesystem::path(QUANDEL_PROGRAM).parent_path().string();
  const bool hasMake =
      std::system("command -v make >/dev/null") == 0;  // what CMake takes by itself
  const std::string generator = hasMake ? "" : "-G Ninja ";
  // The brackets send the output of both steps to one file, and && leaves out the build if the
  // configuration fails.
  ASSERT_EQ(std::system(("(cmake " + generator + "-S examples -B build '-Dquandel_DIR=" + library +
                         "' && cmake --build build) >output 2>&1")
                            .c_str()),
            0)
      << read("output");
  ASSERT_EQ(std::system("build/drawing 95 picture.svg >output 2>&1"), 0) << read("output");
  // The closing tag at the very end shows that the picture was written to its end.
  EXPECT_TRUE(read("picture.svg").ends_with("</svg>\n"));
}
#endif

// Whoever runs the examples in the checkout finds nothing new in it.
TEST_F(Examples, LeaveNothingThatGitSees) {
  // With -q the exit code alone answers: 0 for a path that is ignored, anything else for one that
  // is not, or if there is no repository.
  const std::string ignores = "git -C '" QUANDEL_SOURCE_DIR "' check-ignore -q ";
  // A trial with build/, which the checkout ignores: if even this fails, git or the checkout is
  // not there.
  if (std::system((ignores + "build/ 2>/dev/null").c_str()) != 0) GTEST_SKIP() << "no checkout";
  // merge runs twice, so that its second run meets the files of the first.
  for (const std::string name :
       {"first", "merge", "merge", "look", "combine", "series", "copy", "ansys", "neutral", "deck"})
    ASSERT_EQ(start(name + ".jnl"), 0) << name;
  ASSERT_EQ(std::system("QUANDEL='" QUANDEL_PROGRAM "' examples/plot.sh >output 2>&1"), 0);
  const std::filesystem::path checkout = QUANDEL_SOURCE_DIR;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(".")) {
    // Makes examples/T1.FEM of ./examples/T1.FEM, a path that can be looked up in the checkout.
    const std::string name = entry.path().lexically_normal().string();
    // output belongs to this test, and what the checkout has under the same name is nothing new.
    // The rest has to be ignored by git.
    if (name == "output" || std::filesystem::exists(checkout / name)) continue;
    EXPECT_EQ(std::system((ignores + "'" + name + "'").c_str()), 0) << name;
  }
}

}  // namespace
}  // namespace quandel
