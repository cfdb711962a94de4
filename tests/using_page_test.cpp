// The lines for the shell in docs/using-quandel.md do what the page says.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <regex>

#include "testing/cards.h"
#include "testing/page_blocks.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class UsingPage : public TemporaryFolder {
 protected:
  // Both are reached by relative names: examples/ by the READ commands, ./quandel by run().
  UsingPage() {
    std::filesystem::copy(QUANDEL_SOURCE_DIR "/examples", "examples");
    std::filesystem::create_symlink(QUANDEL_PROGRAM, "quandel");
  }
  // The shell goes on after a command that fails, so the status is that of the last command in
  // lines, unless they end it earlier.
  static int shell(const std::string& lines) {
    write("lines", lines);
    return WEXITSTATUS(std::system("sh lines </dev/null >output 2>&1"));
  }
  // The runs until now were made on that day.
  static int run(const std::string& commands, const std::string& day) {
    write("run.jnl", commands + "EXIT\n");
    const int status = shell("./quandel run.jnl");
    // Searching from the end finds the heading of the run just made, so earlier days keep their
    // dates. The lookahead requires the time and the PROGRAM line behind the date but leaves them
    // as they are. A journal without any heading would make substr throw.
    const std::regex today(
        "OPENED DATE: [0-9]{2}-[A-Z]{3}-[0-9]{4}(?=  [0-9:]{8}\n%%\n%% PROGRAM)");
    const std::string journal = read("QUANDEL.JNL");
    const std::size_t last = journal.rfind("%% OPENED");
    write("QUANDEL.JNL", journal.substr(0, last) + std::regex_replace(journal.substr(last), today,
                                                                      "OPENED DATE: " + day));
    return status;
  }
  // Makes two data bases comparable as text without dates. If the look fails, the program's output
  // is returned, and two failures could compare equal; hence the tests first make sure that GCOORD
  // is in the text. The cd is done in the child process, so the test stays in its own folder.
  static std::string contents(const std::string& folder) {
    write("seen.jnl", "OPEN KIN ' ' TABLE OLD R\nWRITE KIF ' ' SEEN ALL\nEXIT\n");
    const int status =
        shell("cd " + folder + " && rm -f SEEN.KIF && " QUANDEL_PROGRAM " /PREFIX=look- " +
              std::filesystem::absolute("seen.jnl").string() + "");
    return status == 0 ? withoutDates(read(folder + "/SEEN.KIF")) : read("output");
  }
  const std::vector<std::string> blocks = pageBlocks("docs/using-quandel.md", "```sh"),
                                 commands = pageBlocks("docs/using-quandel.md", "```");
};

TEST_F(UsingPage, ItsLinesRun) {
  // These are the places of the blocks on the page, counted from 0: a block that moves there has
  // to move here as well.
  enum { oneBack, backup, tuesday };
  ASSERT_GT(blocks.size(), 6U);
  const std::string again = "OPEN KIN ' ' TABLE OLD WRITE\n";
  ASSERT_EQ(run("OPEN KIN ' ' TABLE NEW\nREAD KIF examples/ TANK ALL\n", "04-JAN-2027"), 0);
  ASSERT_EQ(run(again + "READ KIF examples/ DINNER ALL\nSET EXTENSION\n\n\n1000\nEND\n"
                        "MERGE KIF examples/ SWING ALL\n",
                "05-JAN-2027"),
            0)
      << read("output");
  // The state to get back to, left by the run of 5 January 2027. That day is a Tuesday, which is
  // why the folder tuesday has to show the same contents further down.
  const std::string before = contents(".");
  ASSERT_NE(before.find("GCOORD"), before.npos) << before;
  ASSERT_TRUE(std::filesystem::exists("TABLE.KIN2")) << read("output");
  EXPECT_EQ(shell(blocks[backup]), 0) << read("output");
  ASSERT_EQ(run(again + "READ KIF examples/ DANCE ALL\n", "06-JAN-2027"), 0);
  // Reading DINNER over TANK left the first backup, and reading DANCE leaves the second. The block
  // that goes one back must therefore pick the newer of them.
  ASSERT_TRUE(std::filesystem::exists("TABLE.KIN.bak2")) << "the backup is not the first one";
  const std::string today = contents(".");
  EXPECT_NE(today, before);
  EXPECT_EQ(shell(blocks[oneBack]), 0) << read("output");
  EXPECT_EQ(contents("."), before);
  EXPECT_EQ(contents("today"), today);
  EXPECT_NE(shell(blocks[oneBack]), 0) << "the folder is there already";
  EXPECT_EQ(contents("."), before);
  ASSERT_EQ(run(again + "MERGE KIF examples/ DANCE ALL\n", "07-JAN-2027"), 0);
  EXPECT_EQ(shell("cp -p backup/TABLE.KIN* ."), 0);
  EXPECT_EQ(contents("."), before);

  EXPECT_EQ(shell(blocks[tuesday]), 0) << read("output");
  EXPECT_EQ(contents("tuesday"), before);
  // A block that starts with READ brings its own model; the others work on the data base, which
  // has to be opened first.
  for (const std::string& block : commands)
    EXPECT_EQ(run((block.starts_with("READ") ? "" : again) + block, "08-JAN-2027"), 0) << block;
  for (std::size_t i = tuesday + 1; i < blocks.size(); ++i)
    EXPECT_EQ(shell(blocks[i]), 0) << blocks[i] << read("output");
  for (const char* written : {"NEW-DINNER.KIF", "SERIES.KIF"})
    EXPECT_TRUE(std::filesystem::exists(written)) << written;
  EXPECT_NE(read("table.txt").find("Dinner"), std::string::npos);
}

// Whatever was made anew before.
TEST_F(UsingPage, ItsLinesBringBackADataBaseWithItsExtension) {
  const std::string make = "OPEN KIN ' ' TABLE NEW\nREAD KIF examples/ DINNER ALL\n",
                    extend = "SET EXTENSION\n\n\n1000\nEND\nMERGE KIF examples/ SWING ALL\n";
  for (const int nights : {1, 3}) {
    // Three nights leave older backups beside the one that is wanted, while one night leaves no
    // such choice.
    for (int night = 0; night < nights; ++night) ASSERT_EQ(run(make + extend, "04-JAN-2027"), 0);
    const std::string before = contents(".");
    ASSERT_NE(before.find("GCOORD"), before.npos) << before;
    ASSERT_EQ(run("OPEN KIN ' ' TABLE NEW\n", "05-JAN-2027"), 0) << "by mistake";
    EXPECT_EQ(shell(blocks.front()), 0) << read("output");
    EXPECT_EQ(contents("."), before);
    // The block fails if the folder today is there already, and backups that stayed would add to
    // those of the next round.
    EXPECT_EQ(std::system("rm -r today TABLE*"), 0);
  }
}

// With a model of two superelements, as the page on records has it.
TEST_F(UsingPage, WrittenFilesHaveTheNamesOfItsTables) {
  const std::string frame = read("examples/FRAME.KIF");
  write("R10.KIF", pageBlocks("docs/records.md", "```text").back() + endCard());
  // Both parts are FRAME from its GNODE cards on, under a new IDENT card that makes them type 5;
  // H2 and H3 tell the two uses of that type apart.
  for (const std::string part : {"R5H2.KIF", "R5H3.KIF"})
    write(part, card("IDENT", {1, 5}) + frame.substr(frame.find("GNODE")));
  const std::string page = read(QUANDEL_SOURCE_DIR "/docs/using-quandel.md");
  const std::regex row(R"((WRITE KIF[^`]+)` \| `([^`]+)`[^|\n]*\|(?: `([^`]+)`)?)");
  int rows = 0;
  for (std::sregex_iterator at(page.begin(), page.end(), row), end; at != end; ++at, ++rows) {
    const std::string command = (*at)[1];
    EXPECT_EQ(run("READ KIF ' ' R10 ALL\n" + command + "\n", "01-JAN-2027"), 0) << read("output");
    // The third column may have no name. Its group is then empty, and "." stands in for it because
    // the current folder exists.
    for (const std::string& file : {(*at)[2].str(), (*at)[3].str()})
      EXPECT_TRUE(std::filesystem::exists(file.empty() ? "." : file)) << command << ": " << file;
  }
  // If the table changed its form, the pattern would find no row and the loop would check nothing;
  // the count makes that a failure.
  EXPECT_EQ(rows, 4);
}

}  // namespace
}  // namespace quandel
