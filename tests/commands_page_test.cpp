// docs/commands.md names all that the program's menus offer, and its lines run as they stand.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <iterator>
#include <regex>
#include <sstream>
#include <vector>

#include "testing/cards.h"
#include "testing/page_blocks.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// The lines of the page act on a table that is already open, so run() puts this in front of them.
const std::string openTable = "OPEN KIN-DIRECT-ACCESS ' ' TABLE OLD WRITE-PERMITTED\n";

class CommandsPage : public TemporaryFolder {
 protected:
  // The folder as the first lines of the page leave it.
  CommandsPage() {
    std::filesystem::copy(QUANDEL_SOURCE_DIR "/examples", "examples");
    std::filesystem::create_symlink(QUANDEL_PROGRAM, "quandel");
    // set -e ends the script at the first command that fails; without it the exit code would be
    // that of the last line alone.
    write("lines", "set -e\n" + pageBlocks("docs/commands.md", "```sh").at(0));
    EXPECT_EQ(shell("sh lines"), 0) << read("output");
  }
  static int shell(const std::string& command) {
    return WEXITSTATUS(std::system((command + " </dev/null >output 2>&1").c_str()));
  }
  static int run(const std::string& commands) {
    write("run.jnl", openTable + commands + "EXIT\n");
    return shell("'" QUANDEL_PROGRAM "' run.jnl");
  }
};

TEST_F(CommandsPage, ItsLinesRun) {
  // The table is put aside so that each block starts from a fresh copy and can't lean on what an
  // earlier block did.
  std::filesystem::rename("TABLE.KIN", "table");
  const std::vector<std::string> all = pageBlocks("docs/commands.md", "```");
  // Guards against a loop over nothing, should the page mark its blocks differently.
  ASSERT_GT(all.size(), 10U);
  for (const std::string& block : all) {
    std::filesystem::copy_file("table", "TABLE.KIN",
                               std::filesystem::copy_options::overwrite_existing);
    EXPECT_EQ(run(block), 0) << block << read("output");
  }
}

TEST_F(CommandsPage, ItsLinesRunFromTopToBottom) {
  std::string all;
  for (const std::string& block : pageBlocks("docs/commands.md", "```")) all += block;
  EXPECT_EQ(run(all), 0) << read("output");
  // The blanks behind EXTEND keep longer names that begin with it from counting.
  const auto goesOn = [](const std::string& file) {
    return read(file).find("EXTEND  ") != std::string::npos;
  };
  EXPECT_TRUE(goesOn("TABLE.KIN"));
  EXPECT_FALSE(goesOn("TANK.KIN"));
}

// The sum of a dinner and one and a half times the dance has no time, and gets the load parameter
// of the page.
TEST_F(CommandsPage, SumsWithALoadParameterStandInSeries) {
  ASSERT_EQ(run("CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1.0 0 1 2 ALL 1.5 0 END END\n"
                "WRITE KIF ' ' SUM ALL\n"),
            0)
      << read("output");
  std::string file = read("SUM.KIF");
  const std::string name = "RDRESREF  1.00000000E+01  3.00000000E+00";
  const std::size_t at = file.find(name);
  ASSERT_NE(at, file.npos) << file;
  // A record may be wrapped in the page, so runs of white space become one blank before the
  // search.
  const std::string page =
      std::regex_replace(read(QUANDEL_SOURCE_DIR "/docs/commands.md"), std::regex("\\s+"), " ");
  std::smatch shown;
  ASSERT_TRUE(std::regex_search(page, shown, std::regex("`(10 3 1 10 100 0 1 4 1 2.5)`")));
  std::istringstream numbers(shown[1]);
  const std::vector<double> record{std::istream_iterator<double>(numbers), {}};
  // The nested finds step over three line ends, so the old record goes as a whole, its last line
  // end included.
  file.replace(at, file.find("\n", file.find("\n", file.find("\n", at) + 1) + 1) + 1 - at,
               card("RDRESREF", record));
  write("SUM.KIF", file);
  ASSERT_EQ(run("READ KIF ' ' SUM ALL\nCREATE SERIES 1 NEW KIF ' ' SUMS LOAD-PARAMETERS "
                "NODAL-DISPLACEMENT 1 Z END END END END\n"),
            0)
      << read("output");
  EXPECT_NE(read("SUMS.KIF").find("-1.485036"), std::string::npos) << read("SUMS.KIF");
}

TEST_F(CommandsPage, NamesAllThatTheMenusOffer) {
  const std::string text = read(QUANDEL_SOURCE_DIR "/docs/commands.md");
  std::string shown;
  for (const std::string menu :
       {"WRITE", "MERGE", "PRINT", "PRINT RESULTCASES", "CHANGE", "COPY ALL", "CREATE", "CONVERT",
        "TRANSFORM", "TRANSFORM REFERENCE", "TRANSFORM SELECT", "SET", "SET COPY",
        "SET KALDRIN-SELECTION", "SET TORMALINE-SELECTION", "HELP", "READ"}) {
    // The menus are asked on standard input, not by a journal, and a "?" brings out the
    // alternatives. The next run overwrites the output, so it is gathered in `shown`.
    write("questions", openTable + "SET COPY SOURCE-FILE ' ' EVENING END\n?\n" + menu + " ?\n");
    (void)std::system("'" QUANDEL_PROGRAM "' <questions >output 2>&1");  // a "?" is no answer
    shown += read("output");
  }

  std::istringstream lines(shown);
  int offered = 0;
  // An alternative stands alone on its line behind five or seven blanks. regex_match wants the
  // whole line, so other text with capitals is passed over.
  const std::regex alternative("(     |       )([A-Z#][A-Z-]*)");
  std::smatch match;
  for (std::string line; std::getline(lines, line);) {
    if (!std::regex_match(line, match, alternative)) continue;
    ++offered;
    EXPECT_NE(text.find(match[2]), text.npos) << match[2];
  }
  // If the layout of the menus changed, the loop would find nothing and pass; this count makes
  // that fail. A name counts again for each menu that offers it.
  EXPECT_GT(offered, 250);
}

}  // namespace
}  // namespace quandel
