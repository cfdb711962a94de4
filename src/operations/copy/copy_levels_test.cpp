// COPY of models whose superelements consist of others.
#include "testing/file_commands.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

class CopyLevels : public FileCommands {
 protected:
  void writeAll(const std::map<std::string, std::string>& files) {
    for (const auto& [name, text] : files) write(name, text);
  }
  // A data base of its own with these cases.
  void makeDataBase(const std::string& name, const std::vector<LevelCase>& cases,
                    const std::vector<int>& without = {}) {
    writeAll(threeLevelFiles(cases, without));
    ASSERT_EQ(run("OPEN KIN ' ' " + name + " NEW"), 0) << output.text();
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  }
  static double displacement(int superelement, int reference) {
    const std::vector<float> record = stored(superelement, "RVNODDIS", {reference, 1});
    return record.empty() ? 0 : record.back();
  }
};

TEST_F(CopyLevels, EverythingComesIntoANewDataBase) {
  makeDataBase("SOURCE", {{.number = 1, .value = 100}});
  ASSERT_EQ(run("OPEN KIN ' ' COPY NEW"), 0) << output.text();
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' SOURCE"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(run("COPY ALL ALL"), 0) << output.text();
  for (const int superelement : {1, 2, 3, 4, 5}) {
    EXPECT_EQ(displacement(superelement, 1), 100 + superelement) << output.text();
    EXPECT_EQ(stored(superelement, "GCOORD", {2}).at(3), superelement);
    EXPECT_EQ(stored(superelement, "BNLOAD", {1, 1}).at(7), 100);
  }
}

TEST_F(CopyLevels, AReplacedCaseIsReplacedEverywhere) {
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}});
  makeDataBase("YESTERDAY", {{.number = 1, .value = 100}});
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
  ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
  for (const int superelement : {1, 2, 3, 4, 5})
    EXPECT_EQ(displacement(superelement, 1), 200 + superelement) << output.text();
}

}  // namespace
}  // namespace quandel
