// What a user finds when a deck was mistyped, corrected, or is one of two files.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "platform/file_marks.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class DeckFailures : public TemporaryFolder {
 protected:
  // Converts a deck alone; what standard error has is in the file "errors".
  static int convert(const std::string& kind, const std::string& deck) {
    write("run.jnl", "CONVERT " + kind + " " + deck + " METER KILONEWTON ' ' 1\nEXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors"));
  }
  static bool isTold(const std::string& text) {
    return read("errors").find(text) != std::string::npos;
  }
  static std::string card(std::string text, std::size_t column, const std::string& field) {
    text.resize(column - 1, ' ');
    return text + field;
  }

  const std::string joint = "JOINT   1    1.00\n";
};

TEST_F(DeckFailures, TheModelOfYesterdayIsNamed) {
  write("A.INP", "OPTIONS      MN\n" + joint + "END\n");
  ASSERT_EQ(convert("SACS", "A"), 0) << read("output");
  EXPECT_FALSE(isTold("EARLIER CONVERSION"));
  write("A.INP", "OPTIONS      MN\n" + joint + "JOINT   2    1.x0\nEND\n");
  EXPECT_EQ(convert("SACS", "A"), 1);
  EXPECT_TRUE(isTold("THE MODEL IN T1.FEM IS THAT OF AN EARLIER CONVERSION")) << read("errors");
  EXPECT_EQ(convert("SACS", "B"), 1);
  EXPECT_TRUE(isTold("EARLIER CONVERSION")) << "also when the deck isn't there";
}

TEST_F(DeckFailures, ACorrectedDeckHasItsNewReportUnderTheOldName) {
  const auto deck = [&](const std::string& title) {
    return title + "\nUNITI M\n" + joint + "END\n";
  };
  write("A.S3D", deck("First try"));
  ASSERT_EQ(convert("STRUCAD", "A"), 0) << read("output");
  write("A.S3D", deck("Second try"));
  ASSERT_EQ(convert("STRUCAD", "A"), 0);
  if (hasNoMarks("A.CHK")) GTEST_SKIP() << "nobody knows reports without tables here";
  EXPECT_EQ(read("A.CHK"), "Second try\n");
  write("A.CHK", "My own notes\n");
  ASSERT_EQ(convert("STRUCAD", "A"), 0);
  EXPECT_EQ(read("A.CHK"), "My own notes\n");
}

TEST_F(DeckFailures, AModelAndItsSeaFileAreTwoFiles) {
  write("sacinp.a", "OPTIONS      MN\n" + joint + "LOAD\nLOADCN   1\nEND\n");
  write("seainp.a", card("LDOPT", 53, "MN") + "\nFILE B\nLOAD\nLOADCN   2\nEND\n");
  ASSERT_EQ(convert("SACS", "sacinp.a"), 0) << read("output");
  EXPECT_TRUE(isTold("LOAD CASES IN seainp.a ARE NOT CONVERTED")) << read("errors");
  EXPECT_EQ(convert("SACS", "seainp.a"), 1);
  EXPECT_TRUE(isTold("its model is in another file")) << read("errors");

  write("other.inp", card("OPTIONS      MN\nLCSEL", 17 + 16, "   1    2") + "\n" + joint +
                         "LOAD\nLOADCN   1\nEND\n");
  ASSERT_EQ(convert("SACS", "other"), 0) << read("output");
  if (!hasNoMarks("other.inp")) {
    EXPECT_TRUE(isTold("THE sacstmp_ FILES OF sacinp.a ARE REPLACED")) << read("errors");
  }
  EXPECT_TRUE(isTold("THE DECK LACKS 1 LOAD CASE(S) THAT ITS LCSEL CARDS NAME, SUCH AS 2."))
      << read("errors");

  write("all.inp", read("sacinp.a") + read("seainp.a"));
  EXPECT_EQ(convert("SACS", "all"), 1);
  EXPECT_TRUE(isTold("behind the first END card")) << read("errors");
  const std::string model = read("sacinp.a");
  write("all.inp", model.substr(0, model.find("END")) + read("seainp.a"));
  EXPECT_EQ(convert("SACS", "all"), 0) << read("errors");
  EXPECT_NE(read("output").find("Finished reading      2 load cases"), std::string::npos);
}

}  // namespace
}  // namespace quandel
