/*
 * Runs commands on a data base to see that a case from a command that was given up leaves no trace
 * in the tables kept between commands.
 */
#include "operations/known_cases.h"

#include "foundation/messages/run_outcome.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

class KnownCasesTest : public FileCommands {
 protected:
  const std::string model = card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456});

  void command(const std::string& line, bool isGivenUp = false) {
    (void)run(line);
    (void)TRMNAT();
    if (isGivenUp) giveUpCommand();
    save();
  }
};

TEST_F(KnownCasesTest, WhatWasGivenUpWasNeverThere) {
  write("MODEL.KIF", model + endCard());
  write("CASE.KIF", model + card("RDRESREF", {7, 1, 1, 5, 1, 0, 0}) + endCard());
  command("OPEN KIN ' ' A NEW");
  command("READ KIF ' ' MODEL ALL");
  command("MERGE KIF ' ' MODEL ALL");  // there are no cases yet

  command("MERGE KIF ' ' CASE ALL", true);
  // The file's case 1 of model 7 must get reference 1, then 2: a remembered case from the given-up
  // merge could have taken the first number.
  for (const float run : {1.0F, 2.0F}) {
    command("MERGE KIF ' ' CASE ALL");
    const int reference = static_cast<int>(run);
    EXPECT_EQ(stored(1, "RDRESREF", {reference}), (std::vector<float>{7, run, run, 5, 1, 0, 0}));
  }
}

}  // namespace
}  // namespace quandel
