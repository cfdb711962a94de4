// What is stored comes back the same, whatever the kind of file, the width of its numbers and the
// precision of either side.
#include "database/results/fetch_part.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/store_part.h"
#include "database/results/store_record.h"
#include "database/storage/text_record.h"
#include "platform/record_files.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

// Interface File runs write, rewind and read back on this one unit; data base runs open unit 1
// instead.
constexpr int unit = 21;

// A record as its cells: numbers, or in a text group from `text` on elements of text.
struct Stored {
  std::string name;
  // Split by decimal digits when references are asked for: 52 goes to recordReferences as 2 and 5.
  // Codes 40 and 41 mark the records whose later cells are text.
  int code;
  std::vector<float> cells;
};

// Continues the given start with index / 7, then puts the count into cell 0, so the leading 0 in
// the lists below is a placeholder. numbers(4, {0, 1}) gives 4, 1, 2/7, 3/7. The count must be at
// least 1, since cell 0 is written even when the start is empty.
std::vector<float> numbers(std::size_t count, std::initializer_list<float> first) {
  std::vector<float> record(first);
  while (record.size() < count) record.push_back(static_cast<float>(record.size()) / 7);
  record[0] = static_cast<float>(count);
  return record;
}
// Appends `count` texts of `width` bytes each: \xFF, the decimal number, then \xFE up to the
// width. Number 12 at width 72 takes 1 + 2 + 69 bytes. The numbers make the texts differ, so a
// lost or swapped one shows. The width must exceed the digits of the highest number.
std::vector<float> texts(std::initializer_list<float> first, int count, std::size_t width) {
  std::vector<float> record(first);
  for (int i = 0; i < count; ++i) {
    std::array<std::int32_t, maximumTextElements> elements{};
    const int length = packText(
        "\xFF" + std::to_string(i) + std::string(width - 1 - std::to_string(i).size(), '\xFE'),
        elements);
    // A plain assignment would convert the integer to a number and lose its bit pattern.
    for (int j = 0; j < length; ++j) setTextElement(record.emplace_back(), elements[j]);
  }
  record[0] = static_cast<float>(record.size());
  return record;
}

// Ordinary, card by card, chained and text records; shorter than a card, longer than every buffer.
const std::vector<Stored>& records() {
  // Both loops of the test walk this one list in the same order. On Interface Files that order
  // alone pairs a record read with the one expected.
  static const std::vector<Stored> all{
      {"HIERARCH", 1, numbers(4, {0, 1})},
      {"HIERARCH", 1, numbers(3, {0, 2})},
      {"HIERARCH", 1, numbers(5000, {0, 3})},
      {"ASTR", 0, numbers(1030, {})},
      {"GNODE", 31, numbers(5, {0, 77, 1})},
      {"GNODE", 31, numbers(9, {0, 78, 2})},
      {"GCOORD", 21, numbers(4001, {0, 1})},
      {"BNLOAD", 52, numbers(9, {0, 1, 0, 0, 0, 3})},
      {"BNLOAD", 52, numbers(13, {0, 1, 0, 0, 0, 3})},
      {"BNLOAD", 52, numbers(2001, {0, 1, 0, 0, 0, 3})},
      {"BNLOAD", 52, numbers(3001, {0, 1, 0, 0, 0, 3})},
      {"W1PANEL", 2, numbers(7, {0, 4, 5})},
      {"AMDSTIFF", 3, numbers(11, {0, 1, 2, 3})},
      {"TEXT", 40, texts({0, 1, 2, 60, 72}, 60, 72)},
      {"DATE", 40, texts({0, 1, 2, 1, 72}, 1, 72)},
      {"TDLOAD", 41, texts({0, 9, 108, 308}, 4, 8)},
      {"TDLOAD", 41, texts({0, 10, 164, 7064}, 71, 64)},
  };
  return all;
}

template <class Number>
std::vector<Number> widened(const Stored& record) {
  // The first 5 cells of code 40 and the first 4 of code 41 are numbers and are converted by
  // value. The cells behind them go over as text elements, because a conversion from float to
  // double would change their bits.
  const std::size_t text = record.code == 40 ? 5 : record.code == 41 ? 4 : record.cells.size();
  std::vector<Number> all(record.cells.begin(),
                          record.cells.begin() + static_cast<std::ptrdiff_t>(text));
  for (std::size_t i = text; i < record.cells.size(); ++i) {
    setTextElement(all.emplace_back(), textElement(record.cells[i]));
  }
  return all;
}

// Gives the templates below the four entry points that match their precision. The general form has
// no definition, so another number type does not compile.
template <class Number>
struct Family;
template <>
struct Family<float> {
  static constexpr auto store = PRES73_R;
  static constexpr auto storeMore = PREM73_R;
  static constexpr auto read = GREC73_R;
  static constexpr auto readMore = GREM73_R;
};
template <>
struct Family<double> {
  static constexpr auto store = PRES73_D;
  static constexpr auto storeMore = PREM73_D;
  static constexpr auto read = GREC73_D;
  static constexpr auto readMore = GREM73_D;
};

std::vector<int> referencesOf(const Stored& record) {
  std::vector<int> references;
  for (const std::int64_t value :
       recordReferences<float>(record.code % 10, record.code % 100 / 10, record.cells)) {
    references.push_back(static_cast<int>(value));
  }
  return references;
}

// Stores as a caller does whose array holds `capacity` numbers.
template <class Number>
void store(const Stored& record, int capacity) {
  std::vector<Number> all = widened<Number>(record);
  const int length = all.size();
  int LREC = std::min(capacity, length);
  // The first part fixes the whole length. 7304 is expected when more must follow: 5000 cells with
  // a capacity of 1025 store 1025 here and leave 3975 to the loop.
  int status = Family<Number>::store(record.name, length, std::span(all).first(LREC), LREC);
  ASSERT_EQ(status, LREC < length ? 7304 : 0) << record.name << length;
  for (int done = LREC; done < length;) {
    int NWR = std::min(capacity, length - done + 4);  // so that the last part is known to be whole
    std::vector<Number> part(all.begin() + done, all.begin() + std::min(done + NWR, length));
    // Fills the cells asked for beyond the end of the record. With 900 cells left, NWR is 904 and
    // the last 4 are zeros.
    part.resize(NWR);
    status = Family<Number>::storeMore(record.name, length - done, referencesOf(record),
                                       record.code % 10, done + 1, part, NWR);
    ASSERT_TRUE(status == 0 || status == 7304) << record.name << " " << status;
    if (status == 0) break;
    // Without progress the loop would never end.
    ASSERT_GT(NWR, 0);
    done += NWR;
  }
}

// Reverses `widened`: number cells by value, text cells by their bits. Also used on the part of a
// record read so far.
template <class Number>
std::vector<float> narrowed(const std::vector<Number>& record, int code) {
  const std::size_t text = std::min<std::size_t>(code == 40   ? 5
                                                 : code == 41 ? 4
                                                              : record.size(),
                                                 record.size());
  std::vector<float> cells;
  for (std::size_t i = 0; i < record.size(); ++i) {
    if (i < text)
      cells.push_back(static_cast<float>(record[i]));
    else
      setTextElement(cells.emplace_back(), textElement(record[i]));
  }
  return cells;
}

// Text cells are bit patterns, for which float equality is the wrong test: a NaN differs from
// itself, and 0 equals -0.
std::vector<std::int32_t> bits(const std::vector<float>& cells) {
  std::vector<std::int32_t> all;
  for (const float cell : cells) all.push_back(textElement(cell));
  return all;
}

struct Way {
  const char* kind;
  int width;
  bool storesDoubles, readsDoubles;
};
// GoogleTest finds this by argument lookup and uses it to show the parameter of a case.
void PrintTo(const Way& way, std::ostream* to) {
  *to << way.kind << " " << way.width << (way.storesDoubles ? " from doubles" : " from singles")
      << (way.readsDoubles ? " to doubles" : " to singles");
}

struct StoringAndReadingTest : testing::TestWithParam<Way> {
  ResultDataBase files;
  // Longer records come in parts. The test raises this where a text record has to be read in one
  // piece.
  int capacity = 1025;

  template <class Number>
  std::vector<float> read(std::string& name, int code, int& status) {
    std::vector<Number> all(capacity);
    int NW = 0, LREC = capacity;
    status = Family<Number>::read(name, NW, all, LREC);
    // The caller learns of the failure from `status`; the cells are then empty.
    if (status < 0) return {};
    all.resize(std::max(std::min(NW, LREC), 0));
    while (status == 7304) {
      int NWR = 1024, more = static_cast<int>(all.size());
      std::vector<Number> part(1024);
      // The references are taken from the cells already read, not from the expected record, so a
      // wrong beginning also spoils the continuation.
      std::vector<int> IREF = referencesOf({name, code, narrowed(all, code)});
      if (code % 10 == 0) IREF = {1};  // the number of the record, the only one of its group
      // Positions count from 1: with 1025 cells held, the next part begins at 1026.
      const int IPREC = static_cast<int>(all.size()) + 1;
      status = Family<Number>::readMore(name, more, IREF, code % 10, IPREC, part, NWR);
      if (status < 0 || status == 7332) break;
      // The part may be longer than the rest of the record; cells behind the end are not taken
      // over.
      const auto count = static_cast<std::size_t>(std::min(more, NWR));
      all.insert(all.end(), part.begin(), part.begin() + static_cast<std::ptrdiff_t>(count));
    }
    return narrowed(all, code);
  }
};

TEST_P(StoringAndReadingTest, RecordsComeBackAsTheyWere) {
  const Way way = GetParam();
  const bool isDataBase = std::string_view(way.kind) == "DARVIK";
  if (isDataBase) {
    ASSERT_EQ(files.open(1, "NEW"), "EMPTY");
  } else {
    const RecordForm form = *way.kind == 'F' ? RecordForm::Formatted : RecordForm::Unformatted;
    ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch, form), 0);
    int none = 0, output = unit;
    ASSERT_EQ(SRES73(none, "DEFAULT", output, way.kind, 0), 0);
    outputFile().fieldWidth = way.width;
  }
  for (const Stored& record : records()) {
    // Texts of double arrays are not continued on Interface Files.
    const bool mustBeWhole = way.storesDoubles && !isDataBase && record.code / 10 == 4;
    const int room = mustBeWhole ? 10240 : capacity;
    way.storesDoubles ? store<double>(record, room) : store<float>(record, room);
    // A fatal assertion inside `store` leaves just that function, so the test has to stop itself.
    if (HasFatalFailure()) return;
  }

  if (!isDataBase) {
    // The same scratch unit now serves as input and has to start again at its first record.
    ASSERT_EQ(rewindUnit(unit), 0);
    int none = 0, input = unit;
    ASSERT_EQ(SRES73(input, way.kind, none, "NONE", 0), 0);
    inputFile().fieldWidth = way.width;
    inputFile().recordSize = 1024;
  }
  for (const Stored& record : records()) {
    ASSERT_EQ(SFIR73(record.name, 0), 0);  // nothing on an Interface File
  }
  for (const Stored& record : records()) {
    const bool mustBeWhole = way.readsDoubles && !isDataBase && record.code / 10 == 4;
    capacity = mustBeWhole ? 10240 : 1025;
    // An Interface File is read without naming the record, and the name that comes back is checked
    // below. On the data base the name selects the group.
    std::string name = isDataBase ? record.name : "";
    int status = 0;
    std::vector<float> cells = way.readsDoubles ? read<double>(name, record.code, status)
                                                : read<float>(name, record.code, status);
    EXPECT_GE(status, 0) << files.printed.text();
    EXPECT_EQ(name, record.name);
    std::vector<float> expected = record.cells;
    // On an Interface File some records do not carry their length.
    if (!isDataBase && record.code > 9) cells[0] = expected[0];
    ASSERT_EQ(bits(cells), bits(expected)) << record.name << " " << expected.size();
  }
}

// Makes 20 cases: 4 pairs of precision for the data base, and 4 pairs at 2 widths for each of the
// 2 Interface File kinds. The width is not applied to the data base, so a second one would repeat
// its cases.
INSTANTIATE_TEST_SUITE_P(AllWays, StoringAndReadingTest, testing::ValuesIn([] {
                           std::vector<Way> ways;
                           for (const char* kind : {"DARVIK", "FORMATTED", "UNFORMATTED"}) {
                             for (const int width : {16, 24}) {
                               if (*kind == 'D' && width == 24) continue;
                               for (const bool from : {false, true})
                                 for (const bool to : {false, true})
                                   ways.push_back({kind, width, from, to});
                             }
                           }
                           return ways;
                         }()));

}  // namespace
}  // namespace quandel
