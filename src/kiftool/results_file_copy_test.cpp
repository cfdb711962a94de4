/*
 * Most tests here make round trips: text is written to a file, read into a data base, saved to
 * another file and compared byte by byte with what is expected. The helpers read and save open the
 * unit, set both slots with SRES73, call MRES73 and close the unit again, so a test needs its data
 * base file open before it uses them. A second fixture cuts off or damages such files and looks at
 * the status, the printed failure and what can still be saved. The random generators have fixed
 * seeds, so a failing round comes back in the next run.
 */
#include "kiftool/results_file_copy.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <numeric>
#include <random>
#include <string>
#include <vector>

#include "cmdinput/input_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/storage/error_reports.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_copy.h"
#include "platform/interrupt.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"
#include "testing/captured_output.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

constexpr int readUnit = 24, writeUnit = 25;

// A record as it stands on cards, four numbers to each.
std::string cards(std::string_view name, const std::vector<double>& numbers, bool wide = false) {
  // Nine numbers make three lines: the name stands on the first, eight blanks on the other two. A
  // narrow number goes through float first, so 0.1 is printed as 1.00000001E-01, just as a number
  // held in single precision comes out again.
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

// The base of all tests here. Its default options suit one superelement: read uses 10, which keeps
// the output's selection, and save uses 0, which takes all groups.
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
    // Binary mode keeps the bytes as they are, which unformatted files and the exact comparisons
    // need.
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
    // The status is kept until the unit is closed, so that a failed copy does not leave the unit
    // open for the next call.
    const int status = MRES73(option);
    EXPECT_EQ(closeUnit(readUnit), 0);
    return status;
  }
  int save(const std::string& name, RecordForm form, int number = 1, int option = 0) {
    // The unit is opened as new, and several tests save under the same name again and again.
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
  // The first number of this record is its own length, 3000, which makes it far longer than its
  // neighbours. The GELMNT1 record below has 6000 numbers, or 1500 cards.
  std::vector<double> longOne{3000, 7, 1, 7};
  for (int i = 5; i <= 3000; ++i) longOne.push_back(i * 0.5);
  std::vector<double> longCards{1, 1, 15, 0};
  for (int i = 5; i <= 6000; ++i) longCards.push_back(i);
  std::string lines;
  // The 300 lines of 72 characters are what the TEXT record announces in its third and fourth
  // number. The two BNLOAD records further down differ only in their ninth number, 100 and 200,
  // and both have to survive.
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

// Such a card changes the width of the numbers behind it, to 24 or back to 16 columns.
std::string formatCard(int width) {
  return "FORMAT" + std::to_string(width) + "            2.00           " +
         (width == 24 ? "24.16" : "16.80") + "\n";
}

const std::string endCard =
    "IEND                1.00            0.00            0.00            0.00\n";

// The header of RVSTRESS stands before the change to 24 columns and is narrow itself. The card for
// 16 columns must come before RVSTRAIN, whose numbers are narrow again.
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
    // Reading stops at the IEND card and says so, whereas saving walks the data base to its end
    // and gives 0.
    ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement) << files.printed.text();
    ASSERT_EQ(save("cards", RecordForm::Formatted), 0) << files.printed.text();
    EXPECT_EQ(content("cards"), records + endCard);
    // The second way leads through an unformatted file into data base 2. Its text must equal the
    // first, so nothing may be lost or rounded in the binary form.
    ASSERT_EQ(save("binary", RecordForm::Unformatted), 0) << files.printed.text();
    ASSERT_EQ(read("binary", RecordForm::Unformatted, 2), endOfSuperelement)
        << files.printed.text();
    ASSERT_EQ(save("cards again", RecordForm::Formatted, 2), 0) << files.printed.text();
    EXPECT_EQ(content("cards again"), records + endCard);
  }
}

// Many records are moved at a time, but where they are traced. Nobody can tell from the file, not
// even where a record is damaged.
TEST_F(ResultsFileCopy, RecordsGoTogetherAsEachByItself) {
  const std::string_view name = "RVSTRESS";
  // This makes 2100 possible records. Number i belongs to case i / 70 + 1 and element i % 70 + 1,
  // so 1277 is case 19, element 18.
  constexpr int cases = 30, elements = 70;
  files.open(1, "NEW");
  ASSERT_EQ(PTAB73(name, std::array{-1, -1, 0}, 2), 0);
  std::mt19937 random(7);
  std::vector<int> order(cases * elements);
  std::iota(order.begin(), order.end(), 0);
  // The first 900 stay in order and the others are mixed, so there are records stored in sequence
  // as well as scattered ones.
  std::shuffle(order.begin() + 900, order.end(), random);
  for (const int i : order) {
    if (i % 11 == 3) continue;  // not there
    // Records have 3 to 42 numbers, but each 97th has 3000. All numbers behind the first three are
    // i, so a record that lands in the wrong place shows.
    std::vector<double> numbers(i % 97 == 0 ? 3000 : 3 + random() % 40, i);
    numbers[0] = static_cast<double>(numbers.size());
    numbers[1] = i / elements + 1;
    numbers[2] = i % elements + 1;
    ASSERT_EQ(storeNumbers(name, numbers), 0);
    // Storing into another group in between keeps the records of RVSTRESS from simply following
    // one another.
    ASSERT_EQ(storeNumbers("GCOORD", {5, i + 1.0, 0.5, 2, i + 0.25}), 0);
  }
  ASSERT_EQ(PSEL73(1), 0);
  // The first round leaves the data as they are. The last value is not a number; it differs from 0
  // in the comparison below and so is written too.
  for (const float damage : {0.0F, 1e-3F, -7.0F, 20.0F, 5e6F, 1e30F, 0.0F / 0.0F}) {
    if (damage != 0) {
      DataGroup& group = *IDGW73(name).group;
      // Case 20, element 7 is i = 1336. As 1336 % 11 is 5, the record was not left out above.
      const std::int64_t record = readEntry(group, entryNumber(group, {20, 7, 1}));
      ASSERT_TRUE(writeNumbers(group, record, 1, std::span(&damage, 1)));
    }
    for (const RecordForm form : {RecordForm::Unformatted, RecordForm::Formatted}) {
      RESULTFILES.printSwitch = 0;
      const int together = save("together", form);
      // The failure of one save must not reach the next, or the two would not start alike.
      clearStorageError();
      RESULTFILES.printSwitch = 4;
      // The status has to agree as well as the bytes, also where the damage makes both copies
      // fail.
      EXPECT_EQ(save("each", form), together) << damage;
      RESULTFILES.printSwitch = 0;
      clearStorageError();
      // Two empty files would be equal too, so the size is looked at first.
      EXPECT_GT(content("each").size(), 10000U);
      // EXPECT_TRUE keeps a failure from printing both files in full.
      EXPECT_TRUE(content("together") == content("each")) << damage;
      // Both slots go back to data base 1, so that neither names the unit save has just closed.
      int input = 1, output = 1;
      ASSERT_GE(SRES73(input, "DARVIK", output, "DARVIK", 0), 0);
    }
  }
}

TEST_F(ResultsFileCopy, TheHierarchyTravelsAlone) {
  const std::string model = cards("GCOORD", {1, 0, 0, 0}),
                    hierarchy = cards("HIERARCH", {8, 1, 12, 1, 1, 0, 0, 0});
  // HSUPSTAT begins like HSUPTRAN but belongs to the rest, so it must come with the model and not
  // with the hierarchy.
  const std::string rest = cards("HSUPSTAT", {4, 1, 0, 0});
  write("in", model + hierarchy + rest + endCard);
  files.open(1, "NEW");
  ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  // Option 11 is tens digit 1 with portion 1, all but the hierarchy; option 2 below is the
  // hierarchy alone.
  EXPECT_EQ(save("without", RecordForm::Formatted, 1, 11), 0);
  EXPECT_EQ(content("without"), model + rest + endCard);
  EXPECT_EQ(save("alone", RecordForm::Formatted, 1, 2), 0);
  EXPECT_EQ(content("alone"), hierarchy + endCard);
}

// A file holds one superelement behind the other. Each call takes one.
TEST_F(ResultsFileCopy, ACopyEndsWithItsSuperelement) {
  const std::string wide = formatCard(24) + cards("GCOORD", {1, 0.1, 0, 0}, true);
  // The second superelement has neither a FORMAT card nor an IEND of its own: the 24 columns set
  // before the first IEND must still hold behind it.
  write("in",
        cards("GNODE", {1, 1, 6, 123456}) + wide + endCard + cards("GCOORD", {2, 0.1, 0, 0}, true));
  files.open(1, "NEW");
  // The unit stays open over three calls, which read would not allow since it closes the file
  // after one.
  ASSERT_EQ(openUnit(readUnit, path("in"), OpenMode::ReadOnly, RecordForm::Formatted), 0);
  int input = readUnit, number = 1;
  ASSERT_EQ(SRES73(input, "FORMATTED", number, "DARVIK", 0), 0);
  EXPECT_EQ(MRES73(10), endOfSuperelement);
  EXPECT_EQ(messages.text(), "");
  // The second superelement ends with the file, which brings the warning. A further call finds
  // nothing more and gives the same status.
  EXPECT_EQ(MRES73(10), endOfResults);
  EXPECT_TRUE(messages.has("ENDS WITHOUT IEND")) << messages.text();
  EXPECT_EQ(MRES73(10), endOfResults);
  // Option 10 put both superelements into the same data base, so they come out as one: one header,
  // one change to 24 columns and both GCOORD records.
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
  // The headers that appear were not in the input. In {-4, 2, 1, 2} the 2 is the number of
  // references and 1, 2 are the highest ones found; WGRESPON has three references, up to 1, 1 and
  // 2.
  EXPECT_EQ(content("out"), cards("RVSTRESS", {-4, 2, 1, 2}) +
                                records.substr(0, records.find("WGRES")) +
                                cards("WGRESPON", {-5, 3, 1, 1, 2}) +
                                records.substr(records.find("WGRES")) + endCard);
}

TEST_F(ResultsFileCopy, ADamagedFileIsReportedAndWhatWasReadStays) {
  // The second record claims 1e9 numbers but has seven, so reading runs into the end of the file
  // inside it.
  write("in", cards("GCOORD", {1, 0.5, 0, 0}) + cards("GSETMEMB", {1e9, 1, 1, 1, 0, 5, 6}));
  files.open(1, "NEW");
  EXPECT_EQ(read("in", RecordForm::Formatted), -formattedReadError);
  EXPECT_TRUE(files.printed.has("ERROR RETURN FROM MRES73, ERROR FLAG = -7326"))
      << files.printed.text();
  // The record before the damaged one was stored already and can be saved as usual.
  ASSERT_EQ(save("out", RecordForm::Formatted), 0);
  EXPECT_EQ(content("out"), cards("GCOORD", {1, 0.5, 0, 0}) + endCard);
}

// Every superelement of a file announces its groups again.
TEST_F(ResultsFileCopy, HeadersOfGroupsThatAreThereAreNoRecords) {
  // The factor 1.0 makes the reference a double, as an int variable would be a narrowing
  // conversion in the braces.
  const auto records = [](int reference) {
    return std::array{cards("TDMINE", {4, 1.0 * reference, 109, 0}) + "        Deck load\n",
                      cards("MYNODE", {1.0 * reference, 5, 6, 7, 8, 9, 10, 11}),
                      cards("GCOORD", {1.0 * reference, 0.1, 0.2, 0.3}, true)};
  };
  const std::array headers{cards("TDMINE", {-4, 41, 2, 0}), cards("MYNODE", {-4, 21, 2, 0}),
                           cards("GCOORD", {-4, 221, 2, 24.16}) + formatCard(24)};
  // Input goes by superelement, but a data base gives its records back by group. The expected text
  // therefore has each header once, with the records of both superelements behind it.
  const auto first = records(1), second = records(2);
  std::string all;
  for (std::size_t i = 0; i < headers.size(); ++i) all += headers[i] + first[i] + second[i];
  all += formatCard(16) + endCard;

  files.open(1, "NEW");
  // Both parts go into the same data base. In the second round the groups exist already, and their
  // headers must not be stored as data.
  for (const auto& part : {first, second}) {
    write("in", headers[0] + part[0] + headers[1] + part[1] + headers[2] + part[2] +
                    formatCard(16) + endCard);
    ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement) << files.printed.text();
  }
  ASSERT_EQ(save("out", RecordForm::Formatted), 0);
  EXPECT_EQ(content("out"), all);
}

// ---- Files that are cut off or damaged

class DamagedResultsFile : public ResultsFileCopy {
 protected:
  // An empty data base file.
  void renew(int number) {
    // The old file has to be closed and removed first, so that each round starts from nothing and
    // not from what the last one left.
    ResultDataBase::close();
    std::filesystem::remove(files.name(number));
    ASSERT_EQ(files.open(number, "NEW"), "EMPTY") << files.printed.text();
  }
  // Whether the last thing printed is the failure of the copy.
  bool isReported(int status) {
    // Only the last line counts: anything printed after the error return would make this false.
    const std::vector<std::string> lines = files.printed.take();
    return !lines.empty() && lines.back() == " *** ERROR RETURN FROM MRES73, ERROR FLAG =" +
                                                 integerColumns(status, 6);
  }
  static std::string smallModel() {
    return cards("IDENT", {1, 12, 3, 0}) + cards("TEXT", {1, 0, 2, 72}) + padded("Deck", 72) +
           "\n" + padded("of a barge", 72) + "\n" + cards("GNODE", {101, 1, 6, 123456}) +
           cards("GCOORD", {1, 0.1, -2.5, 1e-20}) + cards("GCOORD", {2, 3, 4e30, 5}) +
           cards("GELMNT1", {1, 1, 15, 0, 5, 6, 7, 8}) + cards("TDLOAD", {4, 1, 109, 0}) +
           "        Deck load\n" + cards("GSETMEMB", {7, 1, 1, 1, 0, 5, 6}) +
           cards("BNLOAD", {1, 1, 0, 0, 2, 6, 0, 0, 100, 0, 0, 0}) +
           cards("BNLOAD", {1, 1, 0, 0, 2, 6, 0, 0, 200, 0, 0, 0}) +
           cards("RVSTRESS", {-4, 2, 2, 2}) + cards("RVSTRESS", {6, 1, 1, 1, 1, 0.125}) +
           cards("RVSTRESS", {6, 2, 2, 1, 1, 0.1});
  }

  // Changes, takes away or repeats bytes, or cuts the file off.
  std::string damaged(std::string bytes, bool isText) {
    // One to three changes are made, and fewer if a cut leaves no bytes.
    for (unsigned changes = 1 + random_() % 3; changes > 0 && !bytes.empty(); --changes) {
      std::size_t at = random_() % bytes.size();
      // Zero bytes are passed over so that the change more often meets real data. The limit of
      // 1000 tries ends the search in a file of nothing but zeros.
      for (int i = 0; i < 1000 && bytes[at] == 0; ++i) at = random_() % bytes.size();
      // Five of the eight numbers overwrite a single byte. The other three take away up to 20
      // bytes, repeat up to 89 or cut the file off.
      switch (random_() % 8) {
        case 0:
          bytes.erase(at, 1 + random_() % 20);
          break;
        case 1:
          bytes.insert(at, bytes.substr(random_() % bytes.size(), random_() % 90));
          break;
        case 2:
          bytes.resize(at);
          break;
        default:
          // In a text file the new byte lies between blank and '[', so it is printable and never a
          // line end.
          bytes[at] = static_cast<char>(isText ? ' ' + random_() % 60 : random_());
      }
    }
    return bytes;
  }
  std::mt19937 random_{3};
};

// Wherever a file ends too early, what comes out is the beginning of what was in it.
TEST_F(DamagedResultsFile, ACutOffFileShowsNothingThatWasNotThere) {
  const std::string model = smallModel();
  write("in", model + endCard);
  files.open(1, "NEW");
  ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  ASSERT_EQ(save("binary", RecordForm::Unformatted), 0);
  // The header of a group tells how far its references go: of a part not so far.
  const auto withoutExtents = [](std::string text) {
    // The name takes 8 columns and each number 16, so the third number begins at 8 + 2 x 16 = 40,
    // and two numbers make 32 characters.
    const std::size_t header = text.find("RVSTRESS -4");
    return header == text.npos ? text : text.replace(header + 40, 32, 32, '-');
  };
  for (const RecordForm form : {RecordForm::Formatted, RecordForm::Unformatted}) {
    const std::string whole = form == RecordForm::Formatted ? model : content("binary");
    // A full card has 73 bytes with its line end. As 17 and 73 share no factor, the cuts move
    // through the card and do not keep to one column.
    for (std::size_t length = 0; length < whole.size(); length += 17) {
      SCOPED_TRACE(length);
      write("cut", whole.substr(0, length));
      renew(1);
      const int status = read("cut", form);
      if (status == endOfResults) {
        // Pieces under 80 bytes are let off the warning.
        EXPECT_TRUE(length < 80 || messages.has("ENDS WITHOUT IEND"));
      } else {
        EXPECT_LT(status, 0);
        EXPECT_TRUE(isReported(status)) << status;
      }
      // Whatever the copy into the data base gave, saving what arrived must succeed.
      ASSERT_EQ(save("out", RecordForm::Formatted), 0);
      const std::string out = content("out");
      ASSERT_TRUE(out.ends_with(endCard));
      // The end card is taken off the output before the comparison, and the extents are masked on
      // both sides, because a part of the records may have lower ones than the whole model.
      ASSERT_TRUE(withoutExtents(model).starts_with(
          withoutExtents(out).substr(0, out.size() - endCard.size())))
          << out;
    }
  }
}

TEST_F(DamagedResultsFile, DamagedInterfaceFilesNeitherHangNorCrash) {
  write("in", smallModel() + wideRecords() + endCard);
  files.open(1, "NEW");
  ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  ASSERT_EQ(save("binary", RecordForm::Unformatted), 0);
  const std::string text = content("in"), binary = content("binary");
  int whole = 0, refused = 0;
  for (int round = 0; round < 200; ++round) {
    SCOPED_TRACE(round);
    // Even rounds damage the cards, odd rounds the unformatted file.
    const bool isText = round % 2 == 0;
    write("bad", damaged(isText ? text : binary, isText));
    renew(1);
    const int status = read("bad", isText ? RecordForm::Formatted : RecordForm::Unformatted);
    if (status < 0) {
      ++refused;
      EXPECT_TRUE(isReported(status)) << status;
    } else {
      ++whole;
      EXPECT_TRUE(status == endOfResults || status == endOfSuperelement) << status;
    }
    clearStorageError();
    EXPECT_EQ(save("out", RecordForm::Formatted), 0) << files.printed.text();
    clearStorageError();
  }
  // Both outcomes must be frequent, or the damage would be too mild or too harsh for the test to
  // mean much.
  EXPECT_GT(whole, 20);
  EXPECT_GT(refused, 20);
}

TEST_F(DamagedResultsFile, DamagedDataBaseFilesNeitherHangNorCrash) {
  write("in", smallModel() + wideRecords() + endCard);
  files.open(1, "NEW");
  ASSERT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  ASSERT_EQ(PSEL73(1), 0);
  // The file is closed before its bytes are taken, so that nothing is still held back from the
  // disk.
  ResultDataBase::close();
  const std::string good = content("1");
  int whole = 0, refused = 0;
  for (int round = 0; round < 200; ++round) {
    SCOPED_TRACE(round);
    write("2", damaged(good, false));
    // Files no longer recognised as results are not copied and count neither as whole nor as
    // refused. This is why the lower limit for refused is only 5 here.
    if (files.open(2, "OLD") == "RESULTS") {
      int superelement = 0;
      (void)CSEL73(superelement);
      clearStorageError();
      const int status = save("out", RecordForm::Formatted, 2);
      if (status != 0) {
        ++refused;
        EXPECT_TRUE(isReported(status)) << status;
      } else {
        ++whole;
      }
      // A damaged count or length must not blow the output up; the limit is far above what the
      // small model needs.
      EXPECT_LT(std::filesystem::file_size(path("out")), 1000000U);
    }
    clearStorageError();
    (void)CLOS73(0);
    clearStorageError();
  }
  EXPECT_GT(whole, 20);
  EXPECT_GT(refused, 5);
}

TEST_F(ResultsFileCopy, AFileIsNotCopiedOntoItself) {
  files.open(1, "NEW");
  // SRES73 is not called here: with only file 1 opened, both slots already stand for the same
  // file.
  EXPECT_EQ(MRES73(0), impossibleFileType);
  EXPECT_TRUE(files.printed.has("Impossible file type for operation."));
}

TEST_F(ResultsFileCopy, ACopyCanBeBrokenOff) {
  std::string records;
  for (int i = 1; i <= 3000; ++i) records += cards("GCOORD", {1.0 * i, 1, 2, 3});
  write("in", records + endCard);
  files.open(1, "NEW");
  // The interrupt is raised before the copy begins, so the copier meets it on its way through the
  // 3000 records.
  raiseInterrupt();
  EXPECT_EQ(read("in", RecordForm::Formatted), copyInterrupted);
  QINSTATE.RDSTAT = true;  // the next command
  EXPECT_EQ(read("in", RecordForm::Formatted), endOfSuperelement);
  raiseInterrupt();
  EXPECT_EQ(save("out", RecordForm::Formatted), copyInterrupted);
  // An IEND would make the part that was written look like a finished superelement.
  EXPECT_EQ(content("out").find("IEND"), std::string::npos);
}

}  // namespace
}  // namespace quandel
