/*
 * Runs FILDLG with typed answers and with arguments of the command line, and compares the three
 * fields joined by "|". The settle helper starts each time from prefix P and name N, so a P or N
 * in a result shows a value that was kept.
 */
#include "cmdinput/file_dialogue.h"

#include <gtest/gtest.h>

#include "cmdinput/interrupt_check.h"
#include "foundation/system/arguments.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

struct Settled {
  std::string prefix = "P", name = "N", status;
  bool fromCommandLine = false;
  int error = 0;
  std::string text() const { return prefix + "|" + name + "|" + status; }
};

Settled settle(const std::string& status, const std::string& name = "N") {
  Settled file;
  file.status = status;
  file.name = name;
  file.error = FILDLG("Journal File", file.prefix, file.name, file.status, file.fromCommandLine);
  return file;
}

TEST(FileDialogue, asksWithTheCurrentValuesAsDefaults) {
  // The first call keeps P, reads FILE in capitals and completes "n" to NEW. In the second, ".."
  // ends the command at the name: DIR has already been stored, while name and status stay as they
  // were.
  TypedInput input({"", "file", "n", "dir", "..", "a b"});
  EXPECT_EQ(settle("OLD").text(), "P|FILE|NEW");
  EXPECT_EQ(settle("OLD").text(), "DIR|N|OLD");  // ended at the name
  EXPECT_TRUE(TRMNAT());
}

TEST(FileDialogue, leavesFieldsAloneOnRequest) {
  // One answer is enough, since only the prefix is asked for.
  TypedInput input({"dir"});
  EXPECT_EQ(settle("_NOT_ASK_", "_NOT_ASK_").text(), "DIR|_NOT_ASK_|_NOT_ASK_");
}

TEST(FileDialogue, takesTheValuesOfTheCommandLine) {
  struct Case {
    std::string arguments;
    std::string entryStatus;
    std::string result;
  };
  TypedInput input({"", "", ""});
  const Case cases[] = {{"/NAME=given", "NEW", "P|given|NEW"},
                        {"/STATUS=N", "OLD", "P|given|NEW"},
                        {"/STATUS=UNKNOWN", "OLD", "P|given|UNKNOWN"}};
  // Arguments add up from case to case: NAME is given only in the first one, yet "given" appears
  // in all results.
  for (const Case& c : cases) {
    ParseArgString(c.arguments);
    const Settled file = settle(c.entryStatus);
    EXPECT_EQ(file.text(), c.result);
    EXPECT_TRUE(file.fromCommandLine);
  }
  EXPECT_EQ(settle("NO-PROMPT").text(), "P|given|NO-PROMPT");  // asked, and accepted
}

}  // namespace
}  // namespace quandel
