// Result cases are combined, and a series is made of them and of the combination; the next day the
// combination is still there, and the same series gives the same file.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdlib>
#include <string>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class CreateResults : public TemporaryFolder {
 protected:
  static int run(const std::string& commands) {
    write("run.jnl", commands);
    const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors");
    return WEXITSTATUS(status);
  }
};

TEST_F(CreateResults, ACombinationJoinsTheSeriesOfItsBasicCases) {
  // Two harmonic cases of one frequency number, with the displacement 3 + 4i and 1 - 2i of node 7.
  const std::string model = card("IDENT   ", {1, 1, 3, 0}) + card("GNODE   ", {7, 1, 6, 123456}) +
                            card("GCOORD  ", {1, 0.5, 0, 0});
  std::string results = card("RDNODRES", {4, 1, 1, 3});
  for (const double one : {1.0, 2.0})
    results += card("RDRESREF", {10, one, 1, one, 2, 1, 1, 1, 5, 0.25});
  results += card("RVNODDIS", {7, 1, 1, 1, 0, 3, 4}) + card("RVNODDIS", {7, 2, 1, 1, 0, 1, -2});
  write("R1.KIF", model + results + card("IEND    ", {0, 0, 0, 0}));

  ASSERT_EQ(
      run("OPEN KIN ' ' W NEW\nREAD KIF ' ' R1 ALL\n"
          "CREATE RESULT-COMBINATION 3 1 COMPLEX 1 1 0 2 0 2 1 0 1 90 END END\n"
          "CREATE SERIES 1 NEW KIF ' ' FIRST RESPONSE NODAL-DISP 7 Z END END END END\nEXIT\n"),
      1)
      << "both cases have the same frequency\n"
      << read("output");
  ASSERT_EQ(run("OPEN KIN ' ' W OLD READ-ONLY\n"
                "CREATE SERIES 1 NEW KIF ' ' SECOND RESPONSE NODAL-DISP 7 Z END END END END\n"
                "EXIT\n"),
            1)
      << read("output");

  // 2 (3 + 4i) + i (1 - 2i) = 8 + 9i, as near as single precision has a quarter turn.
  const std::string series = withoutDates(read("FIRST.KIF"));
  EXPECT_EQ(series,
            model + card("RVABSCIS", {-4, 2, 1, 1}) + card("RVORDINA", {-4, 2, 1, 1}) +
                card("RVORDINA", {10, 1, 1, 1, 3, 4, 1, -2, 8, 9}) +
                card("RVABSCIS", {7, 1, 1, 0, 0.25, 0.25, 0.25}) +
                card("RDSERIES", {14, 1, 0, 2, 1, -1, 1, 1, 3, 0.25, 0.25, 3, 1, 1}) +
                "IEND                1.00            0.00            0.00            0.00\n");
  EXPECT_EQ(withoutDates(read("SECOND.KIF")), series);

  // On a read-only file nothing can be combined.
  EXPECT_EQ(run("OPEN KIN ' ' W OLD READ-ONLY\nCREATE RESULT-COMBINATION 4 1 REAL END END\nEXIT\n"),
            1);
}

// Cases 2 and 3 have the same load parameter, and case 2 an angle, too. All displacements Z are 0.
TEST_F(CreateResults, WhatASeriesLeavesOutStandsOnStandardError) {
  std::string results = card("RDNODRES", {5, 1, 2, 1, 3});
  for (const double one : {1.0, 2.0})
    results += card("RDRESREF", {13, one, 1, one, 4, 0, 2, 4, 1, 1 + one, 3, 1, one});
  results += card("RDRESREF", {10, 3, 1, 3, 4, 0, 1, 4, 1, 3});
  for (const double one : {1.0, 2.0, 3.0})
    results += card("RVNODDIS", {7, one, 1, 1, 0, 10 * one, 0});
  write("R1.KIF", card("IDENT   ", {1, 1, 3, 0}) + card("GNODE   ", {7, 1, 6, 123456}) + results +
                      card("IEND    ", {0, 0, 0, 0}));
  EXPECT_EQ(
      run("READ KIF ' ' R1 ALL\nCREATE RESULT-COMBINATION 9 1 REAL 2 1 0 1 0 3 1 0 1 0 END END\n"
          "CREATE SERIES 1 NEW KIF ' ' S LOAD NODAL-DISP 7 Z X END END END END\nEXIT\n"),
      1);
  const std::string errors = read("errors");
  EXPECT_NE(errors.find("LEAVE OUT 1 SUMS:\n    COMBINATION 9 RUN 1."), errors.npos) << errors;
  EXPECT_NE(errors.find("NODAL-DISPLACEMENT 7 Z"), errors.npos) << errors;
}

}  // namespace
}  // namespace quandel
