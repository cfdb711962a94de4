// Whole runs of the program, one folder a case in tests/runs:
//
//   1.jnl, 2.jnl ...  the commands of each run, in this order; "%% STATUS 1" in one of them says
//                     that the run ends with status 1 and not 0
//   expected/         what must be there after the last run, line by line: written files,
//                     QUANDEL.JNL with the messages of the runs, 1.out for what the first one shows
//   everything else   the files that the runs find in their folder
//
// Dates, times, names and trailing blanks do not count. The journal of all runs, given back as a
// command file, must write the same files again.
//
// A change that is meant: QUANDEL_ACCEPT=1 ./check WholeRuns writes what came out into expected/,
// and git diff shows what is new there. For a new case it fills the files that stand there empty.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <map>
#include <regex>
#include <sstream>
#include <vector>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

namespace fs = std::filesystem;

const fs::path casesFolder = QUANDEL_SOURCE_DIR "/tests/runs";

std::vector<std::string> sortedNames(const fs::path& folder) {
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
  std::ranges::sort(names);
  return names;
}

// What differs from run to run is put out of the text.
std::string masked(const std::string& text) {
  static const std::regex date("[0-9]{2}-[A-Z]{3}-[0-9]{4}"), time("[0-9]{2}:[0-9]{2}:[0-9]{2}"),
      names("(COMPUTER|USER): .*"), dateOfIntergraph("[A-Z]{3} [0-9]{2} (HH:MM:SS) [0-9]{4}");
  std::istringstream lines(text);
  std::string result;
  for (std::string line; std::getline(lines, line);) {
    line = std::regex_replace(line, date, "DD-MMM-YYYY");
    line = std::regex_replace(line, time, "HH:MM:SS");
    line = std::regex_replace(line, dateOfIntergraph, "MMM DD $1 YYYY");
    line = std::regex_replace(line, names, "$1:");
    result += line.substr(0, line.find_last_not_of(" \r") + 1) + "\n";
  }
  return result;
}

// What a run shows behind its start.
std::string withoutStart(const std::string& output) {
  const std::size_t lastLine = output.find("PICTURE WINDOWS ARE NOT AVAILABLE.");
  return lastLine == output.npos ? output : output.substr(output.find('\n', lastLine) + 1);
}

// The commands of a journal without comments.
std::string commandsOf(const std::string& journal) {
  std::istringstream lines(journal);
  std::string result;
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with("%%")) result += line.substr(line.find_first_not_of(' ')) + "\n";
  }
  return result;
}

class WholeRuns : public TemporaryFolder, public testing::WithParamInterface<std::string> {
 protected:
  const fs::path source = casesFolder / GetParam();

  // A folder of its own with the input files.
  void enter(const char* name) const {
    fs::create_directory(folder / name);
    fs::current_path(folder / name);
    for (const std::string& file : sortedNames(source)) {
      if (file != "expected") fs::copy(source / file, file, fs::copy_options::recursive);
    }
  }
  static int start(const std::string& commandFile, const std::string& output) {
    const std::string command =
        "'" QUANDEL_PROGRAM "' " + commandFile + " </dev/null >" + output + " 2>&1";
    return WEXITSTATUS(std::system(command.c_str()));
  }
  // Puts what came out in the place of what was expected. A line that differs in nothing that
  // counts stays as it is.
  static void accept(const std::string& file, const fs::path& expected) {
    std::map<std::string, std::string> known;
    std::istringstream before(read(expected));
    for (std::string line; std::getline(before, line);) known.emplace(masked(line), line + "\n");
    std::string accepted;
    std::istringstream now(masked(read(file)));
    for (std::string line; std::getline(now, line);)
      accepted += known.try_emplace(line + "\n", line + "\n").first->second;
    write(expected, accepted);
  }
};

TEST_P(WholeRuns, GiveWhatIsExpected) {
  enter("first");
  int runs = 0;
  for (; fs::exists(std::to_string(runs + 1) + ".jnl"); ++runs) {
    const std::string run = std::to_string(runs + 1);
    const bool isRefused = read(run + ".jnl").find("%% STATUS 1") != std::string::npos;
    const int status = start(run + ".jnl", run + ".out");
    EXPECT_EQ(status, isRefused ? 1 : 0) << run << ".jnl:\n" << withoutStart(read(run + ".out"));
    write(run + ".out", withoutStart(read(run + ".out")));
  }
  ASSERT_GT(runs, 0);
  const std::vector<std::string> expected = sortedNames(source / "expected");
  for (const std::string& file : expected) {
    if (std::getenv("QUANDEL_ACCEPT") != nullptr && fs::exists(file))
      accept(file, source / "expected" / file);
    EXPECT_EQ(masked(read(file)), masked(read(source / "expected" / file))) << file;
  }
  const std::string journal = read("QUANDEL.JNL");

  enter("again");
  write("again.jnl", journal);
  start("again.jnl", "again.out");
  for (const std::string& file : expected) {
    if (file == "QUANDEL.JNL" || file.ends_with(".out")) continue;
    EXPECT_EQ(masked(read(file)), masked(read(source / "expected" / file)))
        << file << " of the journal that was given back:\n"
        << withoutStart(read("again.out"));
  }
  EXPECT_EQ(commandsOf(read("QUANDEL.JNL")), commandsOf(journal));
}

INSTANTIATE_TEST_SUITE_P(Case, WholeRuns, testing::ValuesIn(sortedNames(casesFolder)),
                         [](const auto& test) { return test.param; });

}  // namespace
}  // namespace quandel
