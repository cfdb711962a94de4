#include "foundation/utility/named_values.h"

#include <unistd.h>

#include "foundation/system/arguments.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

std::string stored(std::string_view key) {
  std::string value = "untouched";
  VALSTO("GET", key, value);
  return value;
}

void store(std::string_view key, std::string value) { VALSTO("PUT", key, value); }

TEST(NamedValues, AHundredKeysAreKeptAndCanBeReplaced) {
  for (int i = 1; i <= 101; ++i) store("KEY" + std::to_string(i), std::to_string(i));
  EXPECT_EQ(stored("KEY100"), "100");
  EXPECT_EQ(stored("KEY101"), "");
  EXPECT_EQ(stored("key1"), "");
  const std::string longName(200, 'n');
  store("KEY1  ", longName);
  EXPECT_EQ(stored("KEY1"), longName);
}

TEST(NamedValues, ABlankProgramNameKeepsTheOneBefore) {
  std::string name = "QUANDEL";
  PRGNAM("put", name);
  name = "   ";
  PRGNAM("PUT", name);
  PRGNAM("GET", name);
  EXPECT_EQ(name, "QUANDEL");
}

struct Configured {
  int found = -1;
  std::vector<std::string> values;
};
Configured configured(std::string_view key, int maximum) {
  Configured answer;
  CFGGET("GET", key, answer.values, maximum, answer.found);
  return answer;
}

TEST(Configuration, AnEntryGoesOnInIndentedLines) {
  setConfigurationLines({"LOCAL-ADDRESSES-OLD no", "LOCAL-ADDRESSES a  b , c", "   d e",
                         "LETTER-CASE UPPER", "LOCAL-ADDRESSES again"});
  const Configured all = configured("LOCAL-ADDRESSES ", 8);
  EXPECT_EQ(all.found, 6);
  EXPECT_EQ(all.values, (std::vector<std::string>{"a", "b", ",", "c", "d", "e", ",", ","}));
  const Configured some = configured("LOCAL-ADDRESSES", 2);
  EXPECT_EQ(some.found, 2);
  EXPECT_EQ(some.values, (std::vector<std::string>{"a", "b"}));
  const Configured none = configured("LOCAL", 2);
  EXPECT_EQ(none.found, 0);
  EXPECT_EQ(none.values, (std::vector<std::string>{",", ","}));
  EXPECT_TRUE(UPCFLG());
}

class NamedValuesInFolder : public TemporaryFolder {};

TEST_F(NamedValuesInFolder, TheConfigurationIsASectionOfTheIniFile) {
  setenv("HOME", folder.c_str(), 1);
  write("kavel.ini",
        "[Kavel]\nINSTALLATION=wrong\n[configuration]\r\n; a remark\r\n"
        "INSTALLATION = North Yard\r\n\r\nMSIZE 200 PC7=300\r\n[Other]\nLETTER-CASE=UPPER\n");
  EXPECT_EQ(configured("INSTALLATION", 2).values, (std::vector<std::string>{"North", "Yard"}));
  EXPECT_EQ(configured("MSIZE", 2).values, (std::vector<std::string>{"200", "PC7=300"}));
  EXPECT_FALSE(UPCFLG());
}

TEST_F(NamedValuesInFolder, WithoutAnIniFileNothingIsConfigured) {
  setenv("HOME", folder.c_str(), 1);
  EXPECT_EQ(configured("INSTALLATION", 1).found, 0);
}

TEST(ScratchNames, FolderUserAndProcessNumberMakeTheStem) {
  const std::string folder = "/tmp/" + std::string(120, 'f');
  setenv("TMPDIR", folder.c_str(), 1);
  std::string stem, again;
  TMPNAM(stem);
  ASSERT_EQ(stem.substr(0, folder.size() + 1), folder + "/");
  const std::string number = std::to_string(10000 + getpid() % 10000).substr(1);
  EXPECT_EQ(stem.substr(stem.size() - 4), number);
  EXPECT_GT(stem.size(), folder.size() + 5);
  setenv("TMPDIR", "/elsewhere", 1);
  TMPNAM(again);
  EXPECT_EQ(again, stem);
}

class BatchMode : public testing::TestWithParam<std::pair<std::string, bool>> {};

TEST_P(BatchMode, IsDecidedByTheCommandLine) {
  ParseArgString(GetParam().first);
  EXPECT_EQ(BATMOD(), GetParam().second);
  ParseArgString("/RUN-MODE=BATCH");
  EXPECT_EQ(BATMOD(), GetParam().second) << "the decision stays";
}

INSTANTIATE_TEST_SUITE_P(CommandLines, BatchMode,
                         testing::Values(std::pair<std::string, bool>{"/STATUS=NEW", false},
                                         std::pair<std::string, bool>{"/INTERFACE=LINE", false},
                                         std::pair<std::string, bool>{
                                             "/INTERFACE=line /FORCED-EXIT", true},
                                         std::pair<std::string, bool>{"/FORCED-EXIT", false},
                                         std::pair<std::string, bool>{"/INTERFACE=COMMAND", true},
                                         std::pair<std::string, bool>{"/RUN-MODE=batch", true},
                                         std::pair<std::string, bool>{"/BATCH=ON", true},
                                         std::pair<std::string, bool>{"/BATCH=OFF", false}));

}  // namespace
}  // namespace quandel
