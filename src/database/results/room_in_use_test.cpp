// Whatever is stored, replaced and deleted, in one run or in many, all records are what they were,
// and the file stays about as large as what it holds.
#include <map>
#include <random>
#include <tuple>

#include "database/results/delete_records.h"
#include "database/results/superelement_selection.h"
#include "database/storage/allocation_accounts.h"
#include "database/storage/md_file_table.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

constexpr int superelements = 3;
// The last digit of the code is the number of references that tell records of the kind apart. 52
// is the chained kind and 202 the one whose numbers take two half words each.
constexpr std::pair<const char*, int> kinds[] = {
    {"ONE", 1}, {"TWO", 2}, {"THREE", 3}, {"CHAIN", 52}, {"DOUBLE", 202}};

// Keeps a model of the data base in memory and compares the two. The test parameter seeds the
// random numbers, so a failing run can be repeated exactly.
struct RoomInUseTest : testing::TestWithParam<int> {
  using Place = std::tuple<int, int, References>;  // superelement, kind and references
  ResultDataBase files{1024};
  std::mt19937 random{static_cast<unsigned>(GetParam())};
  // What the data base should hold now. Each store replaces the entry of its place, and compare
  // reads every one of them back.
  std::map<Place, std::vector<double>> records;
  int selected = 1;

  int below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }

  // The steps are void functions because a failing ASSERT returns from the function it stands in.
  // The caller has to ask HasFatalFailure to learn of it.
  void begin(bool isExtended) {
    if (isExtended) (void)EXTC73(std::array{1, 2});
    ASSERT_EQ(files.open(1, "NEW"), "EMPTY");
    if (isExtended) {
      long long file = 1, extension = 0;
      std::string status = "NEW";
      EXTF73(file, extension, 4000, files.name(1), status);
      ASSERT_EQ(status, "EMPTY") << files.printed.text();
      ResultDataBase::select(1, 1);
    }
    // Each superelement gets its own pointer tables and one first record of every kind before it
    // is saved.
    for (int one = 1; one <= superelements; ++one) {
      selected = one;
      for (int kind = 0; kind < std::ssize(kinds); ++kind) {
        ASSERT_EQ(PTAB73(kinds[kind].first, std::array{-1, -1, -1}, kinds[kind].second), 0);
        store(kind, {1, 1, 1});
      }
      ASSERT_EQ(PSEL73(one), 0);
      ASSERT_EQ(RSEL73(), 0);
    }
    choose(1);
  }
  void choose(int superelement) {
    selected = superelement;
    ASSERT_EQ(CSEL73(superelement), 0) << files.printed.text();
  }
  // A record that was there goes.
  void store(int kind, References at) {
    const auto& [name, code] = kinds[kind];
    // References that the kind does not use become 1, so that equal records have equal keys in the
    // model. Kind ONE at {5, 7, 2} is kept as {5, 1, 1}.
    for (int i = code % 10; i < 3; ++i) at[static_cast<std::size_t>(i)] = 1;
    // A new place gets an empty vector here, which means that nothing has been stored there yet.
    std::vector<double>& record = records[{selected, kind, at}];
    if (!record.empty()) erase(kind, at);
    // About one record in eight is long, with 7 to 1506 numbers; the others have 7 to 26. The
    // minimum of 7 leaves room for the fixed numbers set below, up to index 5.
    record.assign(static_cast<std::size_t>(below(8) == 0 ? 7 + below(1500) : 7 + below(20)), 0);
    for (double& number : record) number = below(1000);
    // The first number is the record's length and the next three its references. They overwrite
    // the random values, so this must come after the loop.
    record[0] = static_cast<double>(record.size());
    for (std::size_t i = 0; i < 3; ++i) record[i + 1] = static_cast<double>(at[i]);
    if (code == 52) record[5] = static_cast<double>(at[1]);
    ASSERT_EQ(storeNumbers(name, record), 0) << name << files.printed.text();
  }
  void erase(int kind, const References& at) {
    const auto& [name, code] = kinds[kind];
    int numbers = 0;
    const std::array<int, 3> references{static_cast<int>(at[0]), static_cast<int>(at[1]),
                                        static_cast<int>(at[2])};
    ASSERT_EQ(DREC73(name, numbers, references, code % 10), 0) << files.printed.text();
  }
  void reopen() {
    // The selected superelement is saved before the file is closed. Positive statuses are accepted
    // here, unlike in begin.
    ASSERT_GE(PSEL73(selected), 0);
    ResultDataBase::close();
    ASSERT_EQ(files.open(1, "OLD"), "RESULTS") << files.printed.text();
    choose(1 + below(superelements));
  }
  void compare() {
    for (int one = 1; one <= superelements; ++one) {
      // Records are read from the selected superelement, so each one is chosen in turn. The last
      // one stays selected afterwards.
      choose(one);
      for (const auto& [place, record] : records) {
        const auto& [superelement, kind, at] = place;
        if (superelement != one) continue;
        ASSERT_EQ(storedNumbers(kinds[kind].first, at), record)
            << one << " " << kinds[kind].first << " " << at[0] << " " << at[1] << " " << at[2];
      }
    }
  }
  std::int64_t wordsOfFile() const {
    // With an extension the data are spread over two files, and the size to judge is their sum.
    std::int64_t words = mdFile(1)->endOfData;
    if (mdFile(1)->extensionLink > 0) words += mdFile(2)->endOfData;
    return words;
  }
};

TEST_P(RoomInUseTest, RandomSessionsLoseNothingAndStaySmall) {
  begin(GetParam() % 2 == 0);
  if (HasFatalFailure()) return;
  for (int session = 0; session < 60 && !HasFatalFailure(); ++session) {
    for (int step = 0; step < 150 && !HasFatalFailure(); ++step) {
      const int kind = below(std::size(kinds));
      // Braces fix the order in which the three numbers are drawn, which keeps a run repeatable
      // for its seed.
      const References at{1 + below(12), 1 + below(12), 1 + below(3)};
      if (below(40) == 0) choose(1 + below(superelements));
      store(kind, at);
    }
    if (HasFatalFailure()) return;
    if (below(3) == 0) compare();
    reopen();
  }
  compare();
  std::int64_t halfWords = 0;
  for (const auto& [place, record] : records)
    halfWords += std::ssize(record) * (kinds[std::get<1>(place)].second == 202 ? 2 : 1);
  // Two half words make a word, and half as much again is allowed: records of 100000 half words
  // may take less than 75000 words of file.
  EXPECT_LT(wordsOfFile(), halfWords / 2 * 3 / 2);
}

// Seeds 1 to 6; the even ones run with an extension file.
INSTANTIATE_TEST_SUITE_P(, RoomInUseTest, testing::Range(1, 7));

}  // namespace
}  // namespace quandel
