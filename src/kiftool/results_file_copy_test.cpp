#include "kiftool/results_file_copy.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "cmdinput/input_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_copy.h"
#include "platform/interrupt.h"
#include "platform/record_files.h"
#include "testing/captured_output.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

constexpr int readUnit = 24, writeUnit = 25;

// A record as it stands on cards, four numbers to each.
std::string cards(std::string_view name, const std::vector<double>& numbers, bool wide = false) {
  std::string text;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    char column[40];
    std::snprintf(column, sizeof column, wide ? "%24.16E" : "%16.8E",
                  wide ? numbers[i] : static_cast<float>(numbers[i]));
    if (i % 4 == 0) text += (i == 0 ? "" : "\n") + padded(i == 0 ? name : "", 8);
    text += column;
  }
  return text + "\n";
}

class ResultsFileCopy : public testing::Test {
 protected:
  ResultDataBase files;
  CapturedOutput messages;
  ResultsFileCopy() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }

  std::string path(const std::string& name) const { return files.folder.file(name); }
  std::string content(const std::string& name) const {
    std::ifstream file(path(name), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  void write(const std::string& name, const std::string& text) const {
    std::ofstream(path(name)) << text;
  }

  static std::string_view kind(RecordForm form) {
    return form == RecordForm::Formatted ? "FORMATTED" : "UNFORMATTED";
  }

  // Copies an Interface File into a data base file, and that into another Interface File.
  int read(const std::string& name, RecordForm form, int number = 1, int option = 10) {
    EXPECT_EQ(openUnit(readUnit, path(name), OpenMode::ReadOnly, form), 0);
    int input = readUnit, output = number;
    EXPECT_GE(SRES73(input, kind(form), output, "DARVIK", 0), 0);
    const int status = MRES73(option);
    EXPECT_EQ(closeUnit(readUnit), 0);
    return status;
  }
  int save(const std::string& name, RecordForm form, int number = 1, int option = 0) {
    std::filesystem::remove(path(name));
    EXPECT_EQ(openUnit(writeUnit, path(name), OpenMode::New, form), 0);
    int input = number, output = writeUnit;
    EXPECT_GE(SRES73(input, "DARVIK", output, kind(form), 0), 0);
    const int status = MRES73(option);
    EXPECT_EQ(closeUnit(writeUnit), 0);
    return status;
  }
};

// Records of every type and number of references, in the order in which a data base gives them
// back.
std::string everyKindOfRecord() {
  std::vector<double> longOne{3000, 7, 1, 7};
  for (int i = 5; i <= 3000; ++i) longOne.push_back(i * 0.5);
  std::vector<double> longCards{1, 1, 15, 0};
  for (int i = 5; i <= 6000; ++i) longCards.push_back(i);
  std::string lines;
  for (int i = 1; i <= 300; ++i) lines += padded("Line " + std::to_string(i), 72) + "\n";
  return cards("IDENT", {1, 12, 3, 0}) + cards("TEXT", {1, 0, 300, 72}) + lines +
         cards("GNODE", {101, 1, 6, 123456}) + cards("GNODE", {102, 2, 6, 123456}) +
         cards("GCOORD", {1, 0.1, -2.5, 1e-20}) + cards("GCOORD", {2, 3, 4e30, 5}) +
         cards("GELMNT1", longCards) + cards("TDLOAD", {4, 1, 109, 224}) + "        Deck load\n" +
         "        Containers in two layers\n        Lashed, no wind         \n" +
         cards("HIERARCH", {9, 1, 12, 1, 1, 0, 0, 1, 0}) +
         cards("GSETMEMB", {7, 1, 1, 1, 0, 5, 6}) + cards("GSETMEMB", longOne) +
         cards("BNLOAD", {1, 1, 0, 0, 2, 6, 0, 0, 100, 0, 0, 0}) +
         cards("BNLOAD", {1, 1, 0, 0, 2, 6, 0, 0, 200, 0, 0, 0}) +
         cards("RVSTRESS", {-4, 2, 2, 2}) + cards("RVSTRESS", {6, 1, 1, 1, 1, 0.125}) +
         cards("RVSTRESS", {6, 2, 2, 1, 1, 0.1});
}

std::string formatCard(int width) {
  return "FORMAT" + std::to_string(width) + "            2.00           " +
         (width == 24 ? "24.16" : "16.80") + "\n";
}

const std::string endCard =
    "IEND                1.00            0.00            0.00            0.00\n";

std::string wideRecords() {
  return cards("GCOORD", {1, 0.1, 0.2, 0.3}) + cards("RVSTRESS", {-5, 202, 1, 2, 24.16}) +
         formatCard(24) + cards("RVSTRESS", {6, 1, 1, 1, 1, 0.1}, true) +
         cards("RVSTRESS", {5, 1, 2, 1e-9, 1.0 / 3}, true) + formatCard(16) +
         cards("RVSTRAIN", {-4, 2, 1, 1}) + cards("RVSTRAIN", {4, 1, 1, 0.1});
}

TEST_F(ResultsFileCopy, WhatWasReadIsWrittenAgain) {
  for (const std::string& records : {everyKindOfRecord(), wideRecords()}) {
    write("in", records + endCard);
    files.open(1, "NEW");
    files.open(2, "NEW");
    ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement) << files.printed.text();
    ASSERT_EQ(save("cards", RecordForm::Formatted), 0) << files.printed.text();
    EXPECT_EQ(content("cards"), records + endCard);
    ASSERT_EQ(save("binary", RecordForm::Unformatted), 0) << files.printed.text();
    ASSERT_EQ(read("binary", RecordForm::Unformatted, 2), endOfSuperelement)
        << files.printed.text();
    ASSERT_EQ(save("cards again", RecordForm::Formatted, 2), 0) << files.printed.text();
    EXPECT_EQ(content("cards again"), records + endCard);
  }
}

TEST_F(ResultsFileCopy, TheHierarchyTravelsAlone) {
  const std::string model = cards("GCOORD", {1, 0, 0, 0}),
                    hierarchy = cards("HIERARCH", {8, 1, 12, 1, 1, 0, 0, 0});
  const std::string rest = cards("HSUPSTAT", {4, 1, 0, 0});
  write("in", model + hierarchy + rest + endCard);
  files.open(1, "NEW");
  ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  EXPECT_EQ(save("without", RecordForm::Formatted, 1, 11), 0);
  EXPECT_EQ(content("without"), model + rest + endCard);
  EXPECT_EQ(save("alone", RecordForm::Formatted, 1, 2), 0);
  EXPECT_EQ(content("alone"), hierarchy + endCard);
}

// A file holds one superelement behind the other. Each call takes one.
TEST_F(ResultsFileCopy, ACopyEndsWithItsSuperelement) {
  const std::string wide = formatCard(24) + cards("GCOORD", {1, 0.1, 0, 0}, true);
  write("in",
        cards("GNODE", {1, 1, 6, 123456}) + wide + endCard + cards("GCOORD", {2, 0.1, 0, 0}, true));
  files.open(1, "NEW");
  ASSERT_EQ(openUnit(readUnit, path("in"), OpenMode::ReadOnly, RecordForm::Formatted), 0);
  int input = readUnit, number = 1;
  ASSERT_EQ(SRES73(input, "FORMATTED", number, "DARVIK", 0), 0);
  EXPECT_EQ(MRES73(10), endOfSuperelement);
  EXPECT_EQ(messages.text(), "");
  EXPECT_EQ(MRES73(10), endOfResults);
  EXPECT_TRUE(messages.has("ENDS WITHOUT IEND")) << messages.text();
  EXPECT_EQ(MRES73(10), endOfResults);
  ASSERT_EQ(save("out", RecordForm::Formatted), 0);
  // Numbers that came with 17 digits keep them.
  EXPECT_EQ(content("out"), cards("GNODE", {1, 1, 6, 123456}) +
                                cards("GCOORD", {-4, 221, 2, 24.16}) + wide +
                                cards("GCOORD", {2, 0.1, 0, 0}, true) + formatCard(16) + endCard);
}

// Programs that know these datatypes leave their header records out.
TEST_F(ResultsFileCopy, KnownResultsNeedNoHeader) {
  const std::string records = cards("RVSTRESS", {4, 1, 1, 5}) + cards("RVSTRESS", {4, 1, 2, 6}) +
                              cards("WGRESPON", {5, 1, 1, 1, 7}) +
                              cards("WGRESPON", {5, 1, 1, 2, 8});
  write("in", records + endCard);
  files.open(1, "NEW");
  ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  ASSERT_EQ(save("out", RecordForm::Formatted), 0);
  EXPECT_EQ(content("out"), cards("RVSTRESS", {-4, 2, 1, 2}) +
                                records.substr(0, records.find("WGRES")) +
                                cards("WGRESPON", {-5, 3, 1, 1, 2}) +
                                records.substr(records.find("WGRES")) + endCard);
}

TEST_F(ResultsFileCopy, ADamagedFileIsReportedAndWhatWasReadStays) {
  write("in", cards("GCOORD", {1, 0.5, 0, 0}) + cards("GSETMEMB", {1e9, 1, 1, 1, 0, 5, 6}));
  files.open(1, "NEW");
  EXPECT_EQ(read("in", RecordForm::Formatted), -formattedReadError);
  EXPECT_TRUE(files.printed.has("ERROR RETURN FROM MRES73, ERROR FLAG = -7326"))
      << files.printed.text();
  ASSERT_EQ(save("out", RecordForm::Formatted), 0);
  EXPECT_EQ(content("out"), cards("GCOORD", {1, 0.5, 0, 0}) + endCard);
}

TEST_F(ResultsFileCopy, AFileIsNotCopiedOntoItself) {
  files.open(1, "NEW");
  EXPECT_EQ(MRES73(0), impossibleFileType);
  EXPECT_TRUE(files.printed.has("Impossible file type for operation."));
}

TEST_F(ResultsFileCopy, ACopyCanBeBrokenOff) {
  std::string records;
  for (int i = 1; i <= 3000; ++i) records += cards("GCOORD", {1.0 * i, 1, 2, 3});
  write("in", records + endCard);
  files.open(1, "NEW");
  raiseInterrupt();
  EXPECT_EQ(read("in", RecordForm::Formatted), copyInterrupted);
  QINSTATE.RDSTAT = true;   // the next command
  EXPECT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  raiseInterrupt();
  EXPECT_EQ(save("out", RecordForm::Formatted), copyInterrupted);
  EXPECT_EQ(content("out").find("IEND"), std::string::npos);
}

}  // namespace
}  // namespace quandel
