/*
 * Writes small results files into a temporary folder, reads them back through the group routines
 * and checks words, statuses and messages. The fixture opens a message unit for the whole test;
 * open() connects old.res and declares it afresh as file 1, and group() makes the text of
 * formatted integer groups. Three tests read good files of both kinds and forms, one makes calls
 * out of order or out of range, and one reads damaged files.
 */
#include "foundation/utility/grouped_reader.h"

#include <numeric>

#include "platform/number_editing.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int unit = 31, messageUnit = 32;

class GroupedReader : public TemporaryFolder {
 protected:
  GroupedReader() {
    EXPECT_EQ(openUnit(messageUnit, "messages", OpenMode::New, RecordForm::Formatted), ioSuccess);
  }
  static std::string messages() {
    EXPECT_EQ(flushUnit(messageUnit), ioSuccess);
    return read("messages");
  }
  static void open(RecordForm form) {
    ASSERT_EQ(openUnit(unit, "old.res", OpenMode::Old, form), ioSuccess);
    ASSERT_EQ(INIGET(std::vector{unit}, {form == RecordForm::Formatted}, messageUnit), 0);
  }
  // A formatted integer group whose data are 3, 4, 5 ...
  static std::string group(int number, int length) {
    std::string text;
    for (int i = 0; i < (length + 7) / 8 * 8; ++i) {
      // Fields are 10 wide. Length 10 gives 16 of them: the number, 10, then 3 to 10, and six
      // zeros as padding.
      text += integerColumns(i == 0 ? number : i == 1 ? length : i < length ? i + 1 : 0, 10);
      if (i % 8 == 7) text += '\n';
    }
    return text;
  }
};

TEST_F(GroupedReader, ReadsGroupsInAnyPortions) {
  // The lengths go beyond the buffer of 800 words, hold a bare header, fill the buffer exactly and
  // end in padding.
  write("old.res", group(7, 1000) + group(8, 2) + group(9, 800) + group(10, 10));
  open(RecordForm::Formatted);
  for (const int length : {1000, 2, 800, 10}) {
    int number = -1, found = 0;
    ASSERT_EQ(BEGIG(1), 0);
    ASSERT_EQ(GETIGL(1, number, found), 0);
    ASSERT_EQ(found, length);
    std::vector<int> words(static_cast<std::size_t>(length)), expected(words.size());
    std::iota(expected.begin(), expected.end(), 1);
    words[0] = 1;
    words[1] = 2;
    for (int at = 2; at < length;) {
      // 998 words go in portions of 333, 333 and 332, the last of which crosses the end of the
      // buffer. For length 2 the loop is skipped, and ENDIG must still accept the group.
      const int count = std::min(333, length - at);
      ASSERT_EQ(GETIG(1, std::span(words).subspan(at), count), 0);
      at += count;
    }
    EXPECT_EQ(words, expected);
    EXPECT_EQ(ENDIG(1), 0);
  }
  EXPECT_EQ(messages(), "");
}

TEST_F(GroupedReader, ReadsRealsFormattedAndUnformatted) {
  // Length 7 needs two records of five, with three words of padding; the five data words run over
  // the record boundary.
  const float records[2][5] = {{12, 7, 1.5F, -2.5F, 3e10F}, {4, 5, 0, 0, 0}};
  ASSERT_EQ(openUnit(unit, "old.res", OpenMode::New, RecordForm::Unformatted), ioSuccess);
  std::string text;
  for (const auto& record : records) {
    ASSERT_EQ(writeRecord(unit, std::as_bytes(std::span(record))), ioSuccess);
    for (float value : record) text += exponentColumns(value, 16, 8);
    text += '\n';
  }
  ASSERT_EQ(closeUnit(unit), ioSuccess);

  for (const RecordForm form : {RecordForm::Unformatted, RecordForm::Formatted}) {
    if (form == RecordForm::Formatted) write("old.res", text);
    open(form);
    int number = 12, length = 0;
    std::vector<float> values(5);
    ASSERT_EQ(BEGRG(1), 0);
    ASSERT_EQ(GETRGL(1, number, length), 0);
    EXPECT_EQ(length, 7);
    ASSERT_EQ(GETRG(1, values, 5), 0);
    EXPECT_EQ(values, (std::vector<float>{1.5F, -2.5F, 3e10F, 4, 5}));
    EXPECT_EQ(ENDRG(1), 0);
  }
}

TEST_F(GroupedReader, ReadsIntegerAndRealGroupsThatFollowEachOther) {
  using namespace std::string_literals;
  const std::string formatted =
      "         7         3        -5         0         0         0         0         0\n"
      "  1.20000000E+01  4.00000000E+00 -2.50000000E+00  1.00000000E-01  0.00000000E+00\n";
  // The s suffix keeps the zero bytes; as a plain literal the text would end at the first one.
  const std::string unformatted =
      "\x20\0\0\0\x07\0\0\0\x03\0\0\0\xFB\xFF\xFF\xFF"
      "\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\x20\0\0\0"
      "\x14\0\0\0\0\0\x40\x41\0\0\x80\x40\0\0\x20\xC0\xCD\xCC\xCC\x3D\0\0\0\0\x14\0\0\0"s;
  for (const RecordForm form : {RecordForm::Formatted, RecordForm::Unformatted}) {
    write("old.res", form == RecordForm::Formatted ? formatted : unformatted);
    open(form);
    int number = 7, length = 0;
    std::vector<int> words(1);
    ASSERT_EQ(BEGIG(1), 0);
    ASSERT_EQ(GETIGL(1, number, length), 0);
    EXPECT_EQ(length, 3);
    ASSERT_EQ(GETIG(1, words, 1), 0);
    EXPECT_EQ(words[0], -5);
    EXPECT_EQ(ENDIG(1), 0);

    // GETIGL left 7 here, and asking for that again would give -3.
    number = 12;
    std::vector<float> values(2);
    ASSERT_EQ(BEGRG(1), 0);
    ASSERT_EQ(GETRGL(1, number, length), 0);
    EXPECT_EQ(length, 4);
    ASSERT_EQ(GETRG(1, values, 2), 0);
    EXPECT_EQ(values, (std::vector<float>{-2.5F, 0.1F}));
    EXPECT_EQ(ENDRG(1), 0);
  }
}

TEST_F(GroupedReader, TellsWhatTheCallerDidWrong) {
  write("old.res", group(8, 10));
  // Both lists have six entries, so only the limit of five files is broken.
  EXPECT_EQ(INIGET(std::vector<int>(6, unit), std::vector<bool>(6), messageUnit), -1);
  open(RecordForm::Formatted);
  int number = 7, length = 0;
  std::vector<int> words(20);
  EXPECT_EQ(BEGIG(2), -2);
  EXPECT_EQ(GETIGL(1, number, length), -1);
  ASSERT_EQ(BEGIG(1), 0);
  // Refused, but noted as a call; the next GETIGL clears that, which is why the first ENDIG
  // reports NOT CALLED GETIG.
  EXPECT_EQ(GETIG(1, words, 1), -1);
  EXPECT_EQ(GETIGL(1, number, length), -3);  // not the group asked for, but readable
  EXPECT_EQ(number, 8);
  EXPECT_EQ(ENDIG(1), -2);
  EXPECT_EQ(GETIG(1, words, 0), -3);
  EXPECT_EQ(GETIG(1, words, 15), -4);
  EXPECT_EQ(GETIG(1, words, 14), 0);  // the padding of the last record counts
  EXPECT_EQ(ENDIG(1), -2);
  const std::string text = messages();
  // The last number in an ENDIG message is the words handed out less the length: 2 - 10 = -8 after
  // the header, 16 - 10 = 6 with the padding taken.
  for (const char* part : {
           " +++ ERROR RETURN FROM BEGIG: ILLEGAL FILE NUMBER:       2\n",
           " +++ ERROR RETURN FROM GETIGL: NOT CALLED BEGIG\n"
           "           FOR FILE NUMBER (INTERNAL) :     1\n"
           "           FORTRAN UNIT               :    31\n",
           "              GROUP NOT FOUND :    7\n              GROUP FOUND WAS :    8\n",
           " +++ ERROR RETURN FROM ENDIG: NOT CALLED GETIG.\n",
           " +++ ERROR RETURN FROM ENDIG:\n           INCOMPLETE READING FROM FILE.\n",
           "           NUMBER OF WORDS MISSING :      -8\n",
           "           NO OF WORDS LEFT IN GROUP  :      14\n",
           "           NUMBER OF WORDS MISSING :       6\n",
       }) {
    EXPECT_NE(text.find(part), std::string::npos) << part << "\nnot in\n" << text;
  }
}

TEST_F(GroupedReader, ADamagedFileGivesAStatusAndAMessage) {
  const std::string whole = group(7, 1000);
  // A line has 81 characters with its newline: replacing 10 from position 10 changes the length,
  // and position 85 lies in the first field of the second line. 110 of the 125 lines hold 880
  // words, enough for the first 800 but not for the refill. After a failed header GETIG gives -1.
  const struct {
    const char* what;
    std::string text;
    int headerStatus, wordsStatus;
  } cases[] = {
      {"empty file", "", -4, -1},
      {"length 0", group(7, 8).replace(10, 10, "         0"), -5, -1},
      {"negative length", group(7, 8).replace(10, 10, "        -9"), -5, -1},
      {"length beyond the file", group(7, 8).replace(10, 10, "2147483647"), -4, -1},
      {"no number", group(7, 16).replace(85, 1, "x"), -4, -1},
      {"end in the second buffer", whole.substr(0, 110 * 81), 0, -5},
  };
  for (const auto& damaged : cases) {
    write("old.res", damaged.text);
    open(RecordForm::Formatted);
    // Messages of the earlier cases are still in the file, so only its growth shows that this case
    // wrote one.
    const std::size_t before = messages().size();
    int number = -1, length = 0;
    std::vector<int> words(998);
    ASSERT_EQ(BEGIG(1), 0);
    EXPECT_EQ(GETIGL(1, number, length), damaged.headerStatus) << damaged.what;
    EXPECT_EQ(GETIG(1, words, 998), damaged.wordsStatus) << damaged.what;
    EXPECT_EQ(ENDIG(1), -2) << damaged.what;
    EXPECT_GT(messages().size(), before) << damaged.what;
  }
}

}  // namespace
}  // namespace quandel
