// README.md and the pages of docs/: their links lead somewhere, and what they show runs. The pages
// on commands, on daily use and on records have tests of their own.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cctype>
#include <regex>
#include <set>
#include <sstream>

#include "testing/page_blocks.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

const std::filesystem::path sources = QUANDEL_SOURCE_DIR;

// Takes the pages that lie directly in docs/, not those of folders below it. Their order is that
// of the file system, so no test may rely on it.
std::vector<std::string> pages() {
  std::vector<std::string> found = {"README.md"};
  for (const auto& entry : std::filesystem::directory_iterator(sources / "docs"))
    if (entry.path().extension() == ".md")
      found.push_back("docs/" + entry.path().filename().string());
  return found;
}

class Pages : public TemporaryFolder {
 protected:
  // The relative names work because the base class has already been set up. Without options, copy
  // takes the files of examples/ but not its subfolders. The link lets the lines of the pages call
  // ./quandel as they stand.
  Pages() {
    std::filesystem::copy(sources / "examples", "examples");
    std::filesystem::create_symlink(QUANDEL_PROGRAM, "quandel");
  }
  // The lines go through a file, so their quotes need no escaping. The result is the exit code of
  // the last command, so an earlier line that fails does not show by itself.
  static int shell(const std::string& lines) {
    write("lines", lines);
    return WEXITSTATUS(std::system("sh lines </dev/null >output 2>&1"));
  }
  // The names by which others link to the headings of a page.
  static std::set<std::string> headings(const std::filesystem::path& page) {
    std::set<std::string> found;
    std::istringstream lines(read(page));
    bool isShown = false;
    for (std::string line; std::getline(lines, line);) {
      // A line with # inside a shown block is a note of the shell, not a heading.
      if (line.starts_with("```")) isShown = !isShown;
      if (isShown || !line.starts_with("#")) continue;
      std::string name;
      // Letters become small, blanks become hyphens and other signs fall out: "## Daily use, in
      // short" gives "daily-use-in-short". The type is unsigned because isalnum and tolower are
      // not defined for negative values, which bytes beyond ASCII may have as plain char.
      for (const unsigned char letter : line.substr(line.find(' ') + 1)) {
        if (std::isalnum(letter) != 0 || letter == '-')
          name += static_cast<char>(std::tolower(letter));
        if (letter == ' ') name += '-';
      }
      found.insert(name);
    }
    return found;
  }
};

TEST_F(Pages, LinksLeadSomewhere) {
  // The first group is the file and the second the heading: "](decks.md#units)" gives "decks.md"
  // and "units", while "](#units)" leaves the file empty and means the page itself.
  const std::regex link(R"(\]\(([^)#]*)#?([^)]*)\))");
  int links = 0;
  for (const std::string& page : pages()) {
    const std::string text = read(sources / page);
    for (std::sregex_iterator at(text.begin(), text.end(), link), end; at != end; ++at) {
      const std::string file = (*at)[1], heading = (*at)[2];
      if (file.starts_with("http")) continue;
      // A link counts from the folder of its page, so one in docs/ needs "../" to reach the
      // README.
      const auto target = file.empty() ? sources / page : (sources / page).parent_path() / file;
      EXPECT_TRUE(std::filesystem::exists(target)) << page << ": " << at->str();
      EXPECT_TRUE(heading.empty() || headings(target).contains(heading))
          << page << ": " << at->str();
      ++links;
    }
  }
  // If the pattern stopped matching, the loop would check nothing and pass; this count prevents
  // that. Links that start with http are not in it.
  EXPECT_GT(links, 30);
}

// A note behind a line of the shell would be taken for a part of it.
TEST_F(Pages, NotesCanBeCopiedWithTheLines) {
  // Finds three or more blanks followed by a small letter, as in "ls -l   shows the files". With
  // "# shows the files" behind the blanks it does not match, and the shell ignores the note.
  const std::regex note("[^ #]   +[a-z]");
  for (const std::string& page : pages()) {
    for (const std::string& block : pageBlocks(page, "```sh")) {
      // With -n the shell checks the syntax and runs nothing. The quotes around END keep the outer
      // shell from replacing variables in the block.
      EXPECT_EQ(shell("sh -n <<'END'\n" + block + "END\n"), 0) << page << "\n" << block;
      EXPECT_FALSE(std::regex_search(block, note)) << page << "\n" << block;
    }
  }
}

TEST_F(Pages, TheReadmeShowsWhatTheFirstRunShows) {
  ASSERT_EQ(shell("./quandel examples/first.jnl"), 0);
  const std::string shown = read("output");
  std::istringstream lines(pageBlocks("README.md", "```").at(0));
  // Each line is looked for by itself, so the order is not checked. A line " ..." stands for
  // output that the page leaves out.
  for (std::string line; std::getline(lines, line);)
    EXPECT_TRUE(line == " ..." || shown.find(line + "\n") != shown.npos) << line << "\n" << shown;
}

TEST_F(Pages, DecksAreConverted) {
  // The blocks run one after the other in the same folder, so files of an earlier one are there
  // for a later one.
  for (const std::string& block : pageBlocks("docs/decks.md", "```")) {
    write("run.jnl", block + "EXIT\n");
    EXPECT_EQ(shell("./quandel run.jnl"), 0) << block << read("output");
  }
  // Without any block on the page the loop would pass; the file shows that a conversion took
  // place.
  EXPECT_TRUE(std::filesystem::exists("T1.FEM"));
}

// The frame comes back with its wind by the answers of the page, of PATRAN first.
TEST_F(Pages, NeutralFilesAreReadByTheAnswersShown) {
  // The answers may be broken over lines in the page. With each run of white space made one blank,
  // the pattern finds them and they fit into the journal.
  const std::string page =
      std::regex_replace(read(sources / "docs/neutral-files.md"), std::regex("\\s+"), " ");
  const std::regex answers("`(1 DIRECT [^`]* END)`");
  std::vector<std::string> shown;
  for (std::sregex_iterator at(page.begin(), page.end(), answers), end; at != end; ++at)
    shown.push_back((*at)[1]);
  // The journal below uses both entries, so the test must stop here if one is missing.
  ASSERT_EQ(shown.size(), 2U);
  // Each neutral file is read by its own answers and then written for ANSYS, as P and as I, so
  // that the wind can be looked up in the same form for both.
  write("run.jnl",
        "READ KIF examples/ FRAME ALL\nWRITE PATRAN ' ' P 1 1000\n"
        "WRITE INTERGRAPH ' ' I ' ' I WRITE METRES 0.01 0.01 1 0\nREAD PATRAN ' ' P " +
            shown[0] +
            "\nWRITE ANSYS ' ' P 1 1\nREAD INTERGRAPH ' ' I ' ' I READ METRES 0.01 0.01 " +
            shown[1] + "\nWRITE ANSYS ' ' I 1 1\nEXIT\n");
  EXPECT_EQ(shell("./quandel run.jnl"), 0) << read("output");
  for (const char* file : {"p.inp", "i.inp"})
    EXPECT_NE(read(file).find("sfbeam,     1, 1,PRES,-.500000E+03"), std::string::npos) << file;
}

TEST_F(Pages, TheSmallInterfaceFileIsRead) {
  write("SMALL.KIF", pageBlocks("docs/interface-file.md", "```").at(0));
  write("run.jnl", "READ KIF ' ' SMALL ALL\nPRINT LOADCASES ALL\nEXIT\n");
  EXPECT_EQ(shell("./quandel run.jnl"), 0) << read("output");
  EXPECT_NE(read("output").find("Deck load"), std::string::npos) << read("output");
}

// With the installation in another folder, and without the administrator's part.
TEST_F(Pages, ExamplesOfAnInstallationAreCopiedAndRun) {
  std::filesystem::create_directory("user");
  // The last shell block of the page is the user's part. Its installation folder is replaced by
  // the temporary one, which has the examples and the program.
  std::string lines = std::regex_replace(pageBlocks("docs/installing.md", "```sh").back(),
                                         std::regex("/opt/quandel"), folder.string());
  // The lines run in a folder of their own and find quandel by the PATH, not beside them.
  EXPECT_EQ(shell("cd user && PATH=" + folder.string() + ":$PATH\n" + lines), 0) << read("output");
  EXPECT_TRUE(std::filesystem::exists("user/TABLE.KIF"));
}

}  // namespace
}  // namespace quandel
