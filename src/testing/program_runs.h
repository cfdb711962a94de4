// program_runs.h: a fixture that runs the whole program in a folder, in a process of its own, and
// reads what a data base W.KIN holds afterwards.
//
//   write("work/FIRST.KIF", stressModel(10));
//   run("work", "OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n", [] { DISKFAULT = fail; });
//   EXPECT_EQ(contents("work"), before);
#pragma once
#include <sys/wait.h>

#include <cstdio>
#include <functional>
#include <string>
#include <vector>

#include "platform/terminal.h"
#include "platform/word_files.h"
#include "shell/program_entry.h"
#include "testing/cards.h"
#include "testing/stress_model.h"
#include "testing/temporary_folder.h"

namespace quandel {

// Sweeps over all changes on the disk take each of them, and every seventh under the sanitizers,
// where a run takes ten times as long: always the last one, and of each kind some.
#ifdef __SANITIZE_ADDRESS__
inline constexpr int sweepStep = 7;
#else
inline constexpr int sweepStep = 1;
#endif
constexpr int firstOfSweep(int first, int last) { return first + (last - first) % sweepStep; }

class ProgramRuns : public TemporaryFolder {
 protected:
  // Runs commands and EXIT; the exit status, or -1 when the process was killed. `prepare` is called
  // in it before the program starts. What it shows goes into the file "output".
  static int run(const std::string& folderName, const std::string& commands,
                 const std::function<void()>& prepare = {}) {
    write(folderName + "/run.jnl", commands + "EXIT\n");
    return start(folderName, {"run.jnl"}, prepare);
  }
  static int start(const std::string& folderName, const std::vector<std::string>& arguments,
                   const std::function<void()>& prepare) {
    const pid_t child = fork();
    if (child == 0) {
      std::filesystem::current_path(folderName);
      const bool isReady = std::freopen("/dev/null", "r", stdin) != nullptr &&
                           std::freopen("output", "w", stdout) != nullptr &&
                           std::freopen("output", "a", stderr) != nullptr;
      openStandardStreams();
      if (prepare) prepare();
      ExitWithStatus(isReady ? runProgram(arguments) : 99);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }

  // What the data base of a folder holds, opened with this protection.
  static std::string contents(const std::string& folderName,
                              const std::string& protection = "READ") {
    std::filesystem::remove(folderName + "/OUT.KIF");
    if (run(folderName, "OPEN KIN ' ' W OLD " + protection + "\nWRITE KIF ' ' OUT ALL\n") != 0)
      return "not readable:\n" + read(folderName + "/output");
    return withoutDates(read(folderName + "/OUT.KIF"));
  }
};

}  // namespace quandel
