#include "foundation/system/system_information.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace quandel {
namespace {

TEST(WordBlocks, KeepTheirWordsWhenTheyGrow) {
  int first = 0, second = 0;
  ASSERT_EQ(WordRealloc(2, first), 0);
  WordAlloc(3, second);
  ASSERT_GT(first, 0);
  ASSERT_GT(second, 0);
  WordBlock(first)[1] = 17;
  WordBlock(second)[2] = 18;
  ASSERT_EQ(WordRealloc(100000, first), 0);
  EXPECT_EQ(WordBlock(first).size(), 100000u);
  EXPECT_EQ(WordBlock(first)[1], 17);
  EXPECT_EQ(WordBlock(second)[2], 18);

  const int stale = first;
  EXPECT_EQ(WordRealloc(0, first), 0);
  EXPECT_EQ(first, 0);
  EXPECT_TRUE(WordBlock(stale).empty());
  WordFree(first);
  WordFree(second);
  EXPECT_EQ(second, 0);
  WordAlloc(-1, second);
  EXPECT_EQ(second, 0);
}

TEST(SystemInformation, GivesTheEnvironmentAsItStands) {
  setenv("QUANDEL_TEST_VALUE", "a value", 1);
  std::string value = "before";
  GetEnvF("QUANDEL_TEST_VALUE", value);
  EXPECT_EQ(value, "a value");
  GetEnvF("QUANDEL_TEST_NO_VALUE", value);
  EXPECT_EQ(value, "");
  const std::string longName(80, 'Q');
  setenv(longName.c_str(), "never", 1);
  GetEnvF(longName, value);
  EXPECT_EQ(value, "");
}

TEST(SystemInformation, RenamingReplacesTheTargetOnlyWhenThereIsSomethingToRename) {
  std::string pattern = testing::TempDir() + "system_information_XXXXXX";
  ASSERT_NE(mkdtemp(pattern.data()), nullptr);
  const std::string oldName = pattern + "/old", newName = pattern + "/new";
  std::ofstream(newName) << "kept";
  EXPECT_EQ(RenameFileF(oldName, newName), 1);
  EXPECT_EQ(std::filesystem::file_size(newName), 4u);
  std::ofstream(oldName) << "moved here";
  EXPECT_EQ(RenameFileF(oldName, newName), 0);
  EXPECT_FALSE(std::filesystem::exists(oldName));
  EXPECT_EQ(std::filesystem::file_size(newName), 10u);
  EXPECT_EQ(RenameFileF(newName, pattern + "/no folder/new"), -1);
  EXPECT_TRUE(std::filesystem::exists(newName));
  std::filesystem::remove_all(pattern);
}

TEST(SystemInformation, TheMachineNamesFitTheFieldsOfFiles) {
  std::string processor, system;
  GetCpuTypeF(processor);
  GetOsVersionF(system);
  for (const std::string& text : {processor, system}) {
    EXPECT_FALSE(text.empty());
    EXPECT_LE(text.size(), 20u);
  }
  EXPECT_GT(GetPidF(), 0);
  int adapter = -1;
  GetAdapterId(adapter, {});
  EXPECT_GE(adapter, 0);
}

}  // namespace
}  // namespace quandel
