// The cards that docs/records.md shows make a file; the program reads it and gives it back.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

#include "testing/cards.h"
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
  static std::string cardsOfPage() {
    std::istringstream page(read(QUANDEL_SOURCE_DIR "/docs/records.md"));
    std::string cards, fence;  // "```text" begins what belongs to another file
    for (std::string line; std::getline(page, line);) {
      if (line.starts_with("```"))
        fence = fence.empty() ? line : "";
      else if (fence == "```")
        cards += line + "\n";
    }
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

TEST_F(RecordsPage, AllItsCardsAreReadAndWritten) {
  const std::string page = cardsOfPage();
  write("PAGE.KIF", page + endCard());
  ASSERT_EQ(run("READ KIF-FORMATTED ' ' PAGE ALL\nWRITE KIF-FORMATTED ' ' OUT ALL\nEXIT\n"), 0)
      << read("output");
  const std::vector<std::string> written = recordsOf(read("OUT.KIF")), shown = recordsOf(page);
  EXPECT_GT(shown.size(), 50U);
  for (const std::string& record : shown)
    EXPECT_EQ(std::ranges::count(written, record), std::ranges::count(shown, record)) << record;
}

}  // namespace
}  // namespace quandel
