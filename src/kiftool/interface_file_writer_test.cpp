/*
 * Writes small databases as formatted interface files and reads the lines back. The fixture opens
 * a scratch unit, makes it the output file, runs KIFOUT and rewinds before reading; one helper
 * returns whole lines, the other boils them down to the names of datatypes. The first test is
 * about which datatypes come and in what order, the second about the exact text of the lines.
 */
#include "kiftool/interface_file_writer.h"

#include <gtest/gtest.h>

#include "foundation/messages/run_outcome.h"
#include "platform/record_files.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

class InterfaceFileWriter : public ToolkitData {
 protected:
  std::vector<std::string> writtenLines(const std::vector<std::string>& categories) {
    constexpr int unit = 25;
    EXPECT_EQ(openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted), 0);
    int input = 1, number = unit;
    EXPECT_EQ(SRES73(input, "DARVIK", number, "FORMATTED", 0), 0);
    EXPECT_EQ(KIFOUT(categories, 1), 0) << messages.text();
    EXPECT_EQ(rewindUnit(unit), 0);
    std::vector<std::string> lines;
    for (std::string line; readLine(unit, line) == 0;) lines.push_back(line);
    return lines;
  }
  // The names of the records written, those of one datatype once.
  std::vector<std::string> written(const std::vector<std::string>& categories) {
    std::vector<std::string> names;
    for (const std::string& line : writtenLines(categories)) {
      // The name fills the first 8 columns of a record's first line; lines that carry a record on
      // are blank there and drop out.
      const std::string name(trimmed(line.substr(0, 8)));
      if (!name.empty() && (names.empty() || names.back() != name)) names.push_back(name);
    }
    return names;
  }
};

TEST_F(InterfaceFileWriter, DataComeInDictionaryOrder) {
  createTable("RVSTRESS");
  // The order here differs from that of the dictionary, so the expected lists can't come from the
  // order of storing. HIERARCH, of category HIER, is not in the first list but in the second,
  // which asks for everything.
  store({{"RVSTRESS", {5, 1, 1, 1, 1}},
         {"BNLOAD", {7, 1, 1, 0, 0, 1, 5}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GNODE", {5, 1, 1, 6, 123456}},
         {"HIERARCH", {8, 1, 1, 1, 1, 0, 0, 0}},
         {"IDENT", {5, 1, 1, 3, 0}},
         {"GELSTRP", {5, 1, 0, 0, 0}}});
  EXPECT_EQ(written({"MODL", "LOAD"}),
            (std::vector<std::string>{"IDENT", "GNODE", "GCOORD", "BNLOAD", "IEND"}));
  EXPECT_TRUE(messages.has("Data type GNODE    has        1 instances")) << messages.text();
  EXPECT_TRUE(messages.has("Data type GELSTRP  is not in the dictionary and is not written."))
      << messages.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << "its record is lost";
  EXPECT_EQ(written({}), (std::vector<std::string>{"IDENT", "HIERARCH", "GNODE", "GCOORD", "BNLOAD",
                                                   "RVSTRESS", "IEND"}));
}

TEST_F(InterfaceFileWriter, RecordsAreCardsOfFourNumbers) {
  std::vector<double> longOne{3000, 7, 1, 2};
  for (int i = 5; i <= 3000; ++i) longOne.push_back(i);
  store({{"IDENT", {5, 1, 12, 3, 0}},
         {"GNODE", {5, 101, 1, 6, 123456}},
         {"GCOORD", {5, 1, 0.5, -2.25, 0.0009765625}},
         {"GSETMEMB", longOne},
         {"BNLOAD", {13, 1, 1, 0, 0, 1, 6, 0, 0, -1000, 0, 0, 0}}});
  const std::vector<std::string> lines = writtenLines({"MODL", "LOAD"});
  // Four numbers a line: one line each for IDENT, GNODE and GCOORD, 3000 / 4 = 750 for GSETMEMB,
  // whose length is written, too, 12 / 4 = 3 for BNLOAD, whose length 13 is left out, and one for
  // IEND.
  ASSERT_EQ(lines.size(), 3u + 750u + 3u + 1u);
  EXPECT_EQ(std::vector(lines.begin(), lines.begin() + 5),
            (std::vector<std::string>{
                "IDENT     1.00000000E+00  1.20000000E+01  3.00000000E+00  0.00000000E+00",
                "GNODE     1.01000000E+02  1.00000000E+00  6.00000000E+00  1.23456000E+05",
                "GCOORD    1.00000000E+00  5.00000000E-01 -2.25000000E+00  9.76562500E-04",
                "GSETMEMB  3.00000000E+03  7.00000000E+00  1.00000000E+00  2.00000000E+00",
                "          5.00000000E+00  6.00000000E+00  7.00000000E+00  8.00000000E+00"}));
  // The last line of GSETMEMB is full, 2997 to 3000: the long record is written to its end. IEND
  // has its zeros in another number format.
  EXPECT_EQ(std::vector(lines.end() - 5, lines.end()),
            (std::vector<std::string>{
                "          2.99700000E+03  2.99800000E+03  2.99900000E+03  3.00000000E+03",
                "BNLOAD    1.00000000E+00  1.00000000E+00  0.00000000E+00  0.00000000E+00",
                "          1.00000000E+00  6.00000000E+00  0.00000000E+00  0.00000000E+00",
                "         -1.00000000E+03  0.00000000E+00  0.00000000E+00  0.00000000E+00",
                "IEND                0.00            0.00            0.00            0.00"}));
}

}  // namespace
}  // namespace quandel
