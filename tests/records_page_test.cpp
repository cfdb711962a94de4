// The cards that docs/records.md shows make a file; the program reads it and gives it back.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

#include "testing/cards.h"
#include "testing/page_blocks.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class RecordsPage : public TemporaryFolder {
 protected:
  static int run(const std::string& commands) {
    write("run.jnl", commands);
    const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
    return WEXITSTATUS(status);
  }
  // Of the blocks that add to the frame; else the one of another file, which begins with this name.
  static std::string cardsOfPage(const std::string& first) {
    std::string cards;
    for (const std::string& block :
         pageBlocks("docs/records.md", first.empty() ? "```" : "```text"))
      if (block.starts_with(first)) cards += block;
    return cards;
  }
  // A record as its name and numbers, without the zeros that fill the last card; a text line as it
  // is. Header records belong to a file, not to its contents.
  static std::vector<std::string> recordsOf(const std::string& cards) {
    std::istringstream lines(cards);
    std::vector<std::string> records;
    bool isText = false;
    for (std::string line; std::getline(lines, line);) {
      line.resize(std::max<std::size_t>(line.size(), 8), ' ');
      const std::string name = line.substr(0, 8);
      const bool isContinued = name == std::string(8, ' ');
      if (!isContinued) isText = name.starts_with("TD");
      if (isText && isContinued) {
        records.push_back(line.substr(0, line.find_last_not_of(' ') + 1));
        continue;
      }
      if (!isContinued) records.push_back(name);
      for (std::size_t at = 8; at < line.size(); at += 16)
        records.back() += " " + std::to_string(std::stof(line.substr(at, 16)));
    }
    for (std::string& record : records) {
      while (record.ends_with(" 0.000000")) record.resize(record.size() - 9);
    }
    std::erase_if(records, [](const std::string& record) { return record.find(" -4.0") == 8; });
    return records;
  }
};

// They add to the frame, whose shown cards stand in its file.
TEST_F(RecordsPage, AllItsCardsAreReadAndWritten) {
  const std::string frame = read(QUANDEL_SOURCE_DIR "/examples/FRAME.KIF");
  const std::vector<std::string> inFrame = recordsOf(frame);
  for (const std::string& record : recordsOf(cardsOfPage("GELMNT1")))
    EXPECT_EQ(std::ranges::count(inFrame, record), 1) << record;

  const std::string page = cardsOfPage("");
  write("PAGE.KIF", frame.substr(0, frame.find("IEND")) + page + endCard());
  ASSERT_EQ(run("READ KIF-FORMATTED ' ' PAGE ALL\nWRITE KIF-FORMATTED ' ' OUT ALL\nEXIT\n"), 0)
      << read("output");
  const std::vector<std::string> written = recordsOf(read("OUT.KIF")), shown = recordsOf(page);
  EXPECT_GT(shown.size(), 30U);
  for (const std::string& record : shown)
    EXPECT_EQ(std::ranges::count(written, record), std::ranges::count(shown, record)) << record;

  // The y axis of the wall points upwards: what stands along it becomes a stress along z.
  ASSERT_EQ(run("READ KIF ' ' PAGE ALL\nTRANSFORM CARTESIAN X-AXIS Y-AXIS END\n"
                "WRITE KIF ' ' GLOBAL ALL\nEXIT\n"),
            0)
      << read("output");
  EXPECT_NE(read("GLOBAL.KIF")
                .find(" 1.00000000E+06  0.00000000E+00  2.00000000E+06"
                      "\n          0.00000000E+00  5.00000000E+05"),
            std::string::npos)
      << read("GLOBAL.KIF");
}

// Loads on a beam stand along global axes: the wind blows against the column and not along it.
TEST_F(RecordsPage, TheWindBlowsAcrossTheColumn) {
  std::filesystem::copy(QUANDEL_SOURCE_DIR "/examples", "examples");
  ASSERT_EQ(run("READ KIF examples/ FRAME ALL\nWRITE ANSYS ' ' FRAME 1 1\nEXIT\n"), 0)
      << read("output");
  EXPECT_NE(read("frame.inp").find("sfbeam,     1, 1,PRES,-.500000E+03"), std::string::npos)
      << read("frame.inp");
}

// A number too many in a record would move all that stand behind it.
TEST_F(RecordsPage, ItsLoadsHaveTheirValuesWhereTheProgramTakesThem) {
  const std::string frame = read(QUANDEL_SOURCE_DIR "/examples/FRAME.KIF");
  write("PAGE.KIF", frame.substr(0, frame.find("IEND")) + cardsOfPage("") + endCard());
  run("READ KIF ' ' PAGE ALL\nWRITE ANSYS ' ' PAGE 1 1\nEXIT\n");  // names what ANSYS can't have
  const std::string loads = read("page.inp");
  for (const char* line : {"acel,    0.000000E+00,    0.000000E+00,    0.981000E+01\n",
                           "f,     3,FZ,-.100000E+03\n", "sfe,     4, 1,PRES,0,0.100000E+04\n"})
    EXPECT_NE(loads.find(line), std::string::npos) << line << loads;
}

TEST_F(RecordsPage, ItsHierarchyHoldsTwoParts) {
  write("R10.KIF", cardsOfPage("IDENT") + endCard());
  for (const std::string name : {"R5H2.KIF", "R5H3.KIF"}) {
    const std::string frame = read(QUANDEL_SOURCE_DIR "/examples/FRAME.KIF");
    write(name, "IDENT     1.00000000E+00  5.00000000E+00\n" + frame.substr(frame.find("GNODE")));
  }
  ASSERT_EQ(run("READ KIF ' ' R10 ALL\nPRINT SUPERELEMENTS\nWRITE KIF new- R10 ALL\nEXIT\n"), 0)
      << read("output");
  EXPECT_NE(read("NEW-R5H3.KIF").find("GCOORD "), std::string::npos) << read("output");
}

}  // namespace
}  // namespace quandel
