/*
 * Runs the questions against scripted input: TypedInput supplies the lines, NXTCOM reads the
 * command GO, and the questions take what follows on its line or the next ones. TRMNAT is called
 * between the command and its first question, since GETPAR reports an error without it.
 */
#include "cmdinput/questions.h"

#include <gtest/gtest.h>

#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "foundation/system/arguments.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

TEST(Questions, AskUntilTheNumberIsInItsRange) {
  // 7 from the command line and -1 are refused, then 2 is taken. In the second command 9 is
  // refused and ".." ends it.
  TypedInput input({"GO 7", "-1", "2", "GO 9", ".."});
  int command = 0, answer = 5;
  NXTCOM(command, "#", {"GO"});
  EXPECT_FALSE(TRMNAT());
  EXPECT_TRUE(askInteger(answer, 1, "Key", {1, 3}, {"Key values must be in range 1 - $$$$"}));
  EXPECT_EQ(answer, 2);
  EXPECT_TRUE(input.output.has("Key values must be in range 1 -    3")) << input.output.text();

  NXTCOM(command, "#", {"GO"});
  EXPECT_FALSE(TRMNAT());
  EXPECT_FALSE(askInteger(answer, 1, "Yes or no", {0, 1}));
  EXPECT_EQ(answer, 2) << "an ended command changes nothing";
  EXPECT_TRUE(input.output.has("?9?  MUST BE 0 TO 1")) << input.output.text();
}

// `test/` and `TEST/` may both be there. The journal leads to the same one again.
TEST(Questions, FoldersAreNamedAsTyped) {
  // The second path needs its quotes: without them ".." would end the command and the blank would
  // end the item.
  TypedInput input({"go test/r- '../Old Ones/x' word", "MODELS\\deep\\r5"});
  int command = 0;
  NXTCOM(command, "#", {"GO"});
  EXPECT_FALSE(TRMNAT());
  std::string prefix, name, word, other;
  EXPECT_TRUE(askFilePrefix(prefix, "", "Prefix") && askFileName(name, "", "Name") &&
              askText(word, "", "Word") && askFileName(other, "", "Name"));
  EXPECT_EQ(prefix + "|" + name + "|" + word + "|" + other,
            "test/R-|../Old Ones/X|WORD|MODELS\\deep\\R5");
  EXPECT_EQ(QINSTATE.ECHOLN, "GO test/R- '../Old Ones/X' WORD MODELS\\deep\\R5");
}

TEST(Questions, ARefusedDefaultEndsItsCommand) {
  // The semicolon gives the default 1 to every further request, the comma only once, so that the 2
  // on the next line is read.
  TypedInput input({"GO;", "GO ,", "2"});
  int command = 0, answer = 0;
  NXTCOM(command, "#", {"GO"});
  EXPECT_FALSE(TRMNAT());
  EXPECT_FALSE(askInteger(answer, 1, "Key", {2, 3})) << "it would be given without end";
  NXTCOM(command, "#", {"GO"});
  EXPECT_FALSE(TRMNAT());
  EXPECT_TRUE(askInteger(answer, 1, "Key", {2, 3})) << "a single one can be mended";
  EXPECT_EQ(answer, 2);
}

TEST(Questions, ARefusalIsAnErrorInBatchMode) {
  ParseArgString("/RUN-MODE=BATCH");
  TypedInput input({"GO 1"});
  int command = 0, answer = 0;
  NXTCOM(command, "#", {"GO"});
  EXPECT_FALSE(TRMNAT());
  EXPECT_FALSE(askInteger(answer, 1, "Key", {2, 3}, {"Key values must be in range 2 - $$$$"}));
  // The refusal has the level asHarmless by default; batch mode raises it to asError, which the
  // stars show.
  EXPECT_TRUE(input.output.has(" ** Key values must")) << input.output.text();
}

}  // namespace
}  // namespace quandel
