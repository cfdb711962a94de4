// The examples run from the folder of the program as the README shows them.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class Examples : public TemporaryFolder {
 protected:
  Examples() { std::filesystem::create_symlink(QUANDEL_SOURCE_DIR "/examples", "examples"); }
  static int start(const std::string& name) {
    const std::string command =
        "'" QUANDEL_PROGRAM "' examples/" + name + " </dev/null >output 2>&1";
    return WEXITSTATUS(std::system(command.c_str()));
  }
  static bool has(const std::string& file, const std::string& part) {
    return read(file).find(part) != std::string::npos;
  }
};

TEST_F(Examples, AModelIsReadWithItsLoadsAndWrittenInAnotherForm) {
  ASSERT_EQ(start("first.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "File name = EXAMPLES/L1.FEM")) << read("output");
  EXPECT_TRUE(has("output", "DINNER") || has("output", "Dinner")) << "the load case";
  EXPECT_TRUE(has("TABLE.KIF", "GELMNT1 "));
  EXPECT_TRUE(has("TABLE.KIF", "BNLOAD  "));
}

TEST_F(Examples, ResultsAreMergedAndLookedAt) {
  ASSERT_EQ(start("merge.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "INTERNAL RESULTCASE OFFSET :      1"));
  ASSERT_EQ(start("look.jnl"), 0) << read("output");
  EXPECT_TRUE(has("output", "Dinner")) << read("output");
  EXPECT_TRUE(has("output", "Dance"));
}

}  // namespace
}  // namespace quandel
