// What a user finds when a deck was mistyped, corrected, or is one of two files.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <sstream>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Converts small decks with the built program and checks the exit code, standard error and the
// files that are left. A test changes a deck between conversions and keeps the folder, because
// what an earlier conversion left there is part of the case. The helpers share the file "errors",
// which each conversion overwrites, so isTold speaks of the latest one.
class DeckFailures : public TemporaryFolder {
 protected:
  // Converts a deck alone; what standard error has is in the file "errors".
  static int convert(const std::string& kind, const std::string& deck) {
    // The closing 1 is the same for each deck, so all conversions made here aim at T1.FEM.
    write("run.jnl", "CONVERT " + kind + " " + deck + " METER KILONEWTON ' ' 1\nEXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors"));
  }
  static bool isTold(const std::string& text) {
    return read("errors").find(text) != std::string::npos;
  }
  // Columns count from 1, as on a punched card: card("LDOPT", 53, "MN") adds 47 blanks and puts MN
  // in columns 53 and 54. A text that already reaches the column is cut there, so nested calls
  // have to go from left to right.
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
  // 1.x0 is no number, so this conversion fails and T1.FEM still has the model of the first one.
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
  if (!diskHasMarks()) GTEST_SKIP() << "nobody knows reports without tables here";
  EXPECT_EQ(read("A.CHK"), "Second try\n");
  // Once somebody else has written A.CHK it is no report of the program any more, and the next
  // conversion has to leave it alone.
  write("A.CHK", "My own notes\n");
  ASSERT_EQ(convert("STRUCAD", "A"), 0);
  EXPECT_EQ(read("A.CHK"), "My own notes\n");
}

TEST_F(DeckFailures, AModelAndItsSeaFileAreTwoFiles) {
  write("sacinp.a", "OPTIONS      MN\n" + joint + "LOAD\nLOADCN   1\nEND\n");
  write("seainp.a", card("LDOPT", 53, "MN") + "\nFILE B\nLOAD\nLOADCN   2\nEND\n");
  ASSERT_EQ(convert("SACS", "sacinp.a"), 0) << read("output");
  EXPECT_TRUE(isTold("LOAD CASES IN seainp.a ARE NOT CONVERTED")) << read("errors");
  // The sea file has loads but no joints, so it can't be converted by itself.
  EXPECT_EQ(convert("SACS", "seainp.a"), 1);
  EXPECT_TRUE(isTold("its model is in another file")) << read("errors");

  // The first line takes 16 characters with its line break, so 17 + 16 is column 17 of the LCSEL
  // card. That card names cases 1 and 2 while the deck has case 1 alone, which gives the 1 missing
  // case told below.
  write("other.inp", card("OPTIONS      MN\nLCSEL", 17 + 16, "   1    2") + "\n" + joint +
                         "LOAD\nLOADCN   1\nEND\n");
  ASSERT_EQ(convert("SACS", "other"), 0) << read("output");
  if (diskHasMarks()) {
    EXPECT_TRUE(isTold("FILES ARE REPLACED")) << read("errors");
  }
  EXPECT_TRUE(isTold("THE DECK LACKS 1 LOAD CASE(S) THAT ITS LCSEL CARDS NAME, SUCH AS 2."))
      << read("errors");

  // Simply joined, the END card of the model stands in the middle and hides the load case behind
  // it. Cut off before END, the model and the sea file give one deck with both cases.
  write("all.inp", read("sacinp.a") + read("seainp.a"));
  EXPECT_EQ(convert("SACS", "all"), 1);
  EXPECT_TRUE(isTold("behind the first END card")) << read("errors");
  const std::string model = read("sacinp.a");
  write("all.inp", model.substr(0, model.find("END")) + read("seainp.a"));
  EXPECT_EQ(convert("SACS", "all"), 0) << read("errors");
  EXPECT_NE(read("output").find("Finished reading      2 load cases"), std::string::npos);
}

// By the lines of docs/decks.md: each of the two may lack an LDOPT card, or have it.
TEST_F(DeckFailures, AModelIsJoinedWithItsSeaFile) {
  std::string lines;
  std::istringstream page(read(QUANDEL_SOURCE_DIR "/docs/decks.md"));
  for (std::string line; std::getline(page, line);) {
    // The commands come from the page itself, so the test fails when the page gives lines that
    // don't work. Without such lines no deck named jacket is made, and the conversion fails.
    if (line.find("jacket.inp") != line.npos && line.find(">") != line.npos) lines += line + "\n";
  }
  write("join.sh", lines);
  const std::string ldopt = "LDOPT              1.025    7.85  -40.00   40.00    MN\n";
  const std::string model =
      "GRUP\nGRUP LEG         120.00 4.000 20.50 8.0035.50 1\nMEMBER\nMEMBER    1   2 LEG\n"
      "JOINT\nJOINT    1    0.00   0.00 -40.00                      FIXED\n"
      "JOINT    2    0.00   0.00  10.00\nLOAD\nLOADCN   1\n"
      "LOAD X    2       10.00                                     GLOB JOIN\nEND\n";
  // Gives the leg a diameter of 180.00 in place of the 120.00 on its GRUP card.
  const std::string override = card(card("GRPOV", 16, "LEG F"), 41, "180.00180.00");
  const std::string wave =
      card(card(card("WAVE1.00STOK  12.0", 25, "  10.0"), 51, "D   0.00"), 59, " 20.00   9MS");
  const std::string sea = "JACKET, STORM WAVES\nFILE B\nGRPOV\n" + override +
                          "\nLOAD\nLOADCN   2\nWAVE\n" + wave +
                          "\nLCOMB\nLCOMB  10    1 1.100   2 1.300\nEND\n";
  for (const bool hasLdopt : {false, true}) {
    SCOPED_TRACE(hasLdopt);
    // In each round one of the two files has the LDOPT card and the other lacks it.
    write("sacinp.jacket", (hasLdopt ? ldopt : "") + "OPTIONS      MN\n" + model);
    write("seainp.jacket", (hasLdopt ? "" : ldopt) + sea);
    ASSERT_EQ(std::system("sh ./join.sh"), 0) << lines;
    EXPECT_EQ(convert("SACS", "jacket"), 0) << read("jacket.LOG") << read("jacket.CHK");
    EXPECT_EQ(read("errors"), "");
    // 180.00 centimeters are 1.8 meters, so the value shows that the override of the sea file has
    // reached the result.
    EXPECT_NE(read("sacstmp_BREKA.INP").find("0.180E+01"), std::string::npos)
        << "the leg's diameter: " << read("sacstmp_BREKA.INP");
  }
}

TEST_F(DeckFailures, ADeckThatIsCutOffCounts) {
  const std::string whole = read(QUANDEL_SOURCE_DIR "/examples/JACKET.INP");
  for (const char* where : {"\nJOINT  204", "\nLOAD Z", "\nLCOMB", "\nEND"}) {
    SCOPED_TRACE(where);
    const std::size_t place = whole.find(where);
    ASSERT_NE(place, std::string::npos);
    // Five characters from the line break on leave "JOIN", "LOAD" or "LCOM" as the last line, but
    // the whole END card. So the last cut is the one deck that is complete.
    write("A.INP", whole.substr(0, place + 5));
    EXPECT_EQ(convert("SACS", "A"), std::string_view(where) == "\nEND" ? 0 : 1);
    EXPECT_EQ(isTold("no END card"), std::string_view(where) != "\nEND") << read("errors");
  }
}

// Two decks take turns in a folder, night for night: each has a backup soon, and that is told once.
TEST_F(DeckFailures, FilesThatAllDecksShareAreToldOnce) {
  for (const char* deck : {"A.INP", "B.INP"}) {
    // The comment line with the name makes the two decks differ, though their models are the same.
    write(deck, "OPTIONS      MN\n" + joint + "LOAD\nLOADCN   1\n* " + deck + "\nEND\n");
  }
  if (!diskHasMarks()) GTEST_SKIP() << "nobody knows whose the files are here";
  write("night.jnl",
        "CONVERT SACS A METER NEWTON ' ' 1\nCONVERT SACS B METER NEWTON ' ' 2\nEXIT\n");
  // Backups are told in nights 1 and 2, the mixing of T1 and T2 in night 1. Night 3 is silent, and
  // night 4 shows that it stays so.
  for (int night = 1; night <= 4; ++night) {
    SCOPED_TRACE(night);
    ASSERT_EQ(std::system("'" QUANDEL_PROGRAM "' night.jnl </dev/null >output 2>errors"), 0);
    EXPECT_EQ(isTold("sacstmp_CMB.JS.bak"), night <= 2) << read("errors");
    EXPECT_EQ(isTold("USES T1 GETS FILES OF T2"), night == 1) << read("errors");
    EXPECT_EQ(read("errors").empty(), night > 2) << read("errors");
  }
}

}  // namespace
}  // namespace quandel
