// A whole run that brings an old results file into an Interface File.
#include <sys/wait.h>

#include "testing/old_results_file.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class OldResultsRun : public TemporaryFolder {
 protected:
  static int start(const std::string& commands) {
    write("run.jnl", commands + "EXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors"));
  }
};

TEST_F(OldResultsRun, ABeamAndAShellWithTheirForcesAreReadAndWritten) {
  OldResultsBlock block;
  block.type = 7;
  block.integers = {{2, {0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
                    {3, {1, 2, 3}},
                    {4, {1, 2}},
                    {6, {15, 1, 2, 3, 1, 2, 3}},
                    {9, {1, 0, 1}}};
  block.reals = {{7, {0, 0, 0, 0, 4, 0, 0, 0, 3, 0}},
                 {35, {0, 1, 1, 0, 6, 11, 12, 13, 14, 15, 16}},
                 {36, {0, 2, 3, 0, 1, 1, 1, 0, 3, 21, 22, 23}}};
  OldResultsText file(true);
  file.integers(100, {0, 0, 0, 1, 0});
  file.block(block);
  write("RESULTS.RES", file.text);
  const std::string reading = "READ RES-FORMATTED ' ' RESULTS ' ' FORMATTED UNFORMATTED ALL\n";
  EXPECT_EQ(start(reading + "WRITE KIF-FORMATTED ' ' NEW ALL\n"), 0) << read("output");
  const std::string written = read("NEW.KIF");
  for (const char* card :
       {"RVFORCES  1.10000000E+01  1.00000000E+00  1.00000000E+00",
        "RVSTRESS  8.00000000E+00  1.00000000E+00  2.00000000E+00",
        "          3.00000000E+00  2.10000000E+01  2.20000000E+01  2.30000000E+01"}) {
    EXPECT_NE(written.find(card), written.npos) << card << "\n" << written;
  }

  write("RESULTS.RES", file.text.substr(0, file.text.size() / 2));
  EXPECT_EQ(start(reading), 1) << "a file that is cut off";
  EXPECT_NE(read("output").find("CANNOT BE TRANSLATED"), std::string::npos) << read("output");
}

}  // namespace
}  // namespace quandel
