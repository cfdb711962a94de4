// Many programs at once in one folder, some of them killed: what each of them wrote is whole.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <map>
#include <sstream>
#include <vector>

#include "platform/record_files.h"
#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int programs = 8;

class ParallelRuns : public TemporaryFolder {
 protected:
  // A program of its own in batch mode, which writes its errors to a file.
  static pid_t start(const std::string& name, const std::string& commands) {
    // The journal must be complete before the fork, as the child may start reading it at once. The
    // parent returns without waiting, so that several programs can run; endOf must follow for each
    // of them.
    write(name + ".jnl", commands + "EXIT\n");
    const pid_t child = fork();
    if (child != 0) return child;
    // Output and errors share one file: "w" empties it and "a" then adds to it.
    if (std::freopen("/dev/null", "r", stdin) != nullptr &&
        std::freopen((name + ".errors").c_str(), "w", stdout) != nullptr &&
        std::freopen((name + ".errors").c_str(), "a", stderr) != nullptr) {
      execl(QUANDEL_PROGRAM, "quandel", "/RUN-MODE=BATCH", (name + ".jnl").c_str(), nullptr);
    }
    // Reached if a stream could not be replaced or the program not started. _exit skips the
    // cleanup of the test that the child has inherited, and 99 is neither of the results that the
    // test accepts.
    _exit(99);
  }
  // Gives -1 for a program that was ended by a signal, which no exit code can be. Call it once for
  // each child, since waiting also removes its entry.
  static int endOf(pid_t child) {
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
  static int run(const std::string& name, const std::string& commands) {
    return endOf(start(name, commands));
  }

  static std::vector<std::string> linesOf(const std::string& file) {
    std::istringstream text(read(file));
    std::vector<std::string> lines;
    for (std::string line; std::getline(text, line);) lines.push_back(line);
    return lines;
  }
  static std::string contents(const std::string& file) { return withoutDates(read(file)); }
  static std::vector<std::string> filesWith(const std::string& extension) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(".")) {
      const std::string name = entry.path().filename();
      if (name.starts_with("QUANDEL") && name.ends_with(extension)) names.push_back(name);
    }
    return names;
  }
};

// The commands that a program of this name is given, one a line.
std::vector<std::string> commandsOf(const std::string& name) {
  // One OPEN and ten rounds of three commands make 31. The file with the program's own name has
  // one writer, while SHARED has all the programs writing it at once.
  std::vector<std::string> commands = {"OPEN KIN-DIRECT-ACCESS ' ' " + name + " NEW"};
  for (int times = 0; times < 10; ++times) {
    commands.push_back("READ KIF-FORMATTED ' ' MODEL ALL");
    commands.push_back("WRITE KIF-FORMATTED ' ' " + name + " ALL");
    commands.push_back("WRITE KIF-FORMATTED ' ' SHARED ALL");
  }
  return commands;
}

// Whether the lines hold these commands one behind the other, each behind `sign`.
bool holdInOrder(const std::vector<std::string>& lines, const std::string& sign,
                 const std::vector<std::string>& commands) {
  // Lines without the sign are dropped first, so messages between the commands do no harm. The
  // commands must then follow each other directly: one of another program among them makes the
  // search fail.
  std::vector<std::string> given;
  for (const std::string& line : lines) {
    if (line.starts_with(sign)) given.push_back(line.substr(sign.size()));
  }
  return std::ranges::search(given, commands).begin() != given.end();
}

// Eight programs read and write at once and three of them are killed. Afterwards each file must
// equal what a run that was alone has written.
TEST_F(ParallelRuns, LeaveWholeFiles) {
  std::filesystem::copy(QUANDEL_SOURCE_DIR "/examples/DINNER.KIF", "MODEL.KIF");
  ASSERT_EQ(run("first", "READ KIF ' ' MODEL ALL\nWRITE KIF ' ' RIGHT ALL\n"), 0);
  const std::string right = contents("RIGHT.KIF");
  // Some run is always at work: else one that starts late makes a backup of a finished one's log.
  constexpr int log = 77;
  ASSERT_EQ(openOwnUnit(log, "QUANDEL-2.MLG", OlderFile::GoesOn, RecordForm::Formatted), ioSuccess);

  std::map<std::string, pid_t> running;
  for (int i = 0; i < programs; ++i) {
    const std::string name = "W" + std::to_string(i);
    std::string text;
    for (const std::string& command : commandsOf(name)) text += command + "\n";
    // The number is kept under the program's name, to kill it and to wait for it later.
    running[name] = start(name, text);
  }
  for (const std::string name : {"W2", "W5", "W6"}) {
    // The pauses let the kills fall at different times, about 15, 30 and 45 milliseconds after the
    // last start. Nobody has waited for these children yet, so their numbers can't have passed to
    // other processes.
    usleep(15000);
    kill(running[name], SIGKILL);
  }

  std::vector<std::string> finished;
  for (const auto& [name, child] : running) {
    const int status = endOf(child);
    // A program may have finished before its kill came, so both results are allowed for any name;
    // other exit codes are failures.
    EXPECT_TRUE(status == 0 || status == -1) << name << "\n" << read(name + ".errors");
    if (status == 0) finished.push_back(name);
    // A killed program need not have written its file, but if the file is there it must be whole.
    if (status == 0 || std::filesystem::exists(name + ".KIF")) {
      EXPECT_EQ(contents(name + ".KIF"), right) << name;
    }
  }
  // Eight programs less the three killed ones leave at least five.
  EXPECT_GE(finished.size(), 5u);
  EXPECT_EQ(contents("SHARED.KIF"), right);
  // The backup is a former SHARED.KIF, so it too must be a whole file and not one that was
  // replaced while being written.
  EXPECT_EQ(contents("SHARED.KIF.bak"), right);

  // The names of the logs don't tell which program wrote them, so all are searched. One file must
  // hold all 31 commands of the program in a row, which fails if two programs wrote into the same
  // log.
  const auto isToldInOneOf = [&](const std::string& extension, const std::string& sign,
                                 const std::string& name) {
    return std::ranges::any_of(filesWith(extension), [&](const std::string& file) {
      return holdInOrder(linesOf(file), sign, commandsOf(name));
    });
  };
  for (const std::string& name : finished) {
    EXPECT_TRUE(isToldInOneOf(".JNL", " ", name)) << name;
    EXPECT_TRUE(isToldInOneOf(".MLG", " # ", name)) << name;
  }

  ASSERT_EQ(closeUnit(log), ioSuccess);

  // Every data base can be opened, and what the killed programs had begun is gone.
  for (const auto& [name, child] : running) {
    // A program that was killed early may not have made its data base yet.
    if (!std::filesystem::exists(name + ".KIN")) continue;
    // Opening for writing and doing the work once more shows that a kill leaves nothing behind
    // that blocks the next run. The .part file of the killed program must be gone after it.
    const int status = run("last", "OPEN KIN ' ' " + name + " OLD WRITE\nREAD KIF ' ' MODEL ALL\n" +
                                       "WRITE KIF ' ' " + name + " ALL\n");
    EXPECT_EQ(status, 0) << name << read("last.errors");
    EXPECT_EQ(contents(name + ".KIF"), right) << name;
    EXPECT_FALSE(std::filesystem::exists(name + ".KIF.part")) << name;
  }
}

}  // namespace
}  // namespace quandel
