// A whole run that brings an old results file into an Interface File.
#include <sys/wait.h>

#include "testing/cards.h"
#include "testing/old_results_file.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class OldResultsRun : public TemporaryFolder {
 protected:
  // Unlike a run that mixes both streams, this one keeps messages in "output" and errors in
  // "errors", so a test can look for a text in the right one. Each start overwrites both files.
  static int start(const std::string& commands) {
    write("run.jnl", commands + "EXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors"));
  }
};

TEST_F(OldResultsRun, ABeamAndAShellWithTheirForcesAreReadAndWritten) {
  const std::string results = oldBeamAndShell();
  write("RESULTS.RES", results);
  const std::string reading = "READ RES-FORMATTED ' ' RESULTS ' ' FORMATTED UNFORMATTED ALL\n";
  EXPECT_EQ(start(reading + "WRITE KIF-FORMATTED ' ' NEW ALL\n"), 0) << read("output");
  const std::string written = read("NEW.KIF");
  // The first two are beginnings of records. The third starts with blanks in place of a name, so
  // it is a further line of a record and shows that the values behind the first line came along
  // too.
  for (const char* card :
       {"RVFORCES  1.10000000E+01  1.00000000E+00  1.00000000E+00",
        "RVSTRESS  8.00000000E+00  1.00000000E+00  2.00000000E+00",
        "          3.00000000E+00  2.10000000E+01  2.20000000E+01  2.30000000E+01"}) {
    EXPECT_NE(written.find(card), written.npos) << card << "\n" << written;
  }

  // Half of the same text ends in the middle, so the run must fail with 1 and say so instead of
  // keeping what it could read.
  write("RESULTS.RES", results.substr(0, results.size() / 2));
  EXPECT_EQ(start(reading), 1) << "a file that is cut off";
  EXPECT_NE(read("output").find("CANNOT BE TRANSLATED"), std::string::npos) << read("output");
}

// The model in the data base must survive a reading that fails halfway, be it of one superelement
// or of two.
TEST_F(OldResultsRun, AFileThatIsCutOffLeavesTheFormerModel) {
  const std::string reading = "READ RES-FORMATTED ' ' RESULTS ' ' FORMATTED UNFORMATTED ALL\n";
  for (const int superelements : {1, 2}) {
    const std::string results = oldBeamAndShell(superelements);
    write("RESULTS.RES", results);
    // BEFORE.KIF records what the data base A holds after a good reading. The later comparison
    // rests on it, hence the ASSERT.
    ASSERT_EQ(start("OPEN KIN ' ' A NEW\n" + reading + "WRITE KIF ' ' BEFORE ALL\n"), 0);
    write("RESULTS.RES", results.substr(0, results.size() / 3));
    EXPECT_EQ(start("OPEN KIN ' ' A OLD WRITE\n" + reading), 1) << read("errors");
    // A new run that opens A for reading sees what is stored there, not what the failed run had in
    // memory.
    EXPECT_EQ(start("OPEN KIN ' ' A OLD READ\nWRITE KIF ' ' AFTER ALL\n"), 0) << read("errors");
    // The two files were written by different runs, so their dates are taken out before comparing.
    EXPECT_EQ(withoutDates(read("AFTER.KIF")), withoutDates(read("BEFORE.KIF"))) << superelements;
  }
}

// Results of last week and of today.
TEST_F(OldResultsRun, TheModelTakesFurtherResultsAndSums) {
  const std::string reading = "READ RES-FORMATTED ' ' RESULTS ' ' FORMATTED UNFORMATTED ALL\n";
  for (const int superelements : {1, 2}) {
    write("RESULTS.RES", oldBeamAndShell(superelements));
    // TODAY is kept both as a data base and as a KIF file, because copying takes the first as its
    // source and merging the second.
    EXPECT_EQ(start("OPEN KIN ' ' TODAY NEW\n" + reading + "WRITE KIF ' ' TODAY ALL\n"), 0);
    // A model that was read from cards has zeros behind its records.
    EXPECT_EQ(start("READ KIF ' ' TODAY ALL\nSET COPY SOURCE-FILE ' ' TODAY END\n"
                    "SET COPY RESULTCASES ALL 2 END END\nCOPY ALL RESULTS\n"),
              0)
        << read("errors");
    // Further results can come by merging or by copying. Both must leave a model on which a
    // combination can be formed.
    for (const std::string how : {"MERGE KIF ' ' TODAY ALL\n",
                                  "SET COPY SOURCE-FILE ' ' TODAY END\n"
                                  "SET COPY RESULTCASES ALL 2 END END\nCOPY ALL RESULTS\n"}) {
      // Combination 5 adds cases 1 and 2, and case 2 exists only if the merge or the copy before
      // it has worked.
      EXPECT_EQ(start(reading + how +
                      "CREATE RESULT-COMBINATION 5 1 REAL 1 1 ALL 1 0 1 2 ALL 2 0 END END\n"
                      "WRITE KIF ' ' SUM ALL\n"),
                0)
          << read("errors");
      EXPECT_NE(read("SUM.KIF").find("RDRESREF"), std::string::npos) << how;
      // The numbers 1 and 5 side by side are the trace of the new case 5 in the written file.
      EXPECT_NE(read("SUM.KIF").find("1.00000000E+00  5.00000000E+00"), std::string::npos) << how;
    }
  }
}

}  // namespace
}  // namespace quandel
