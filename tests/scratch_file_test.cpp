// A command that is given up leaves a scratch working file as it was, like one with a name: the
// same commands on both, broken off at the same places.
//
// QUANDEL_ROUNDS=1000-2000 in the environment runs these rounds in place of the few of the suite.
#include <cstdio>
#include <cstdlib>
#include <random>
#include <set>

#include "cmdinput/command_window.h"
#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/run_outcome.h"
#include "testing/file_commands.h"
#include "testing/stress_model.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

// That of Interface Files.
constexpr std::string (*undated)(const std::string&) = withoutDates;

struct Step {
  std::string command;
  int breakAt = 0;      // the look for the abort key at which it is given up; 0 never
  bool goesOn = false;  // to its end, all the same
};

// Of the running command.
int looks = 0;
Step running;

int pressAtLook() {
  // As when the memory is full: else little reaches the disk before the command ends.
  if (looks % 3 == 0) writeBackBlocks(headerIndex(fileNumber(workingFile.unit)));
  if (++looks != running.breakAt) return 0;
  giveUpCommand();
  return running.goesOn ? 0 : 1;
}

class ScratchFile : public FileCommands {
 protected:
  ScratchFile() {
    for (const auto& [name, text] : threeLevelFiles({{.number = 1}, {.number = 2}}))
      write(name, text);
    write("FLAT.KIF", stressModel(10));
    write("MORE.KIF", stressModel(20));
    for (const char* command : {"OPEN KIN ' ' S NEW", "READ KIF ' ' MORE ALL"}) take({command});
    CMDWINSTATE.abortKey = pressAtLook;
  }

  // The end of a scratch file and what is free in it.
  static std::vector<std::int64_t> room() {
    const MdFileEntry& file = *mdFile(workingFile.unit);
    if (!file.isScratch) return {};
    std::vector<std::int64_t> numbers = {file.endOfData, file.lengthLimit, file.extensionLink};
    for (const FreeArea& area : allocationAccount(fileNumber(workingFile.unit))->freeAreas.sorted())
      numbers.insert(numbers.end(), {area.START, area.END});
    return numbers;
  }

  void take(const Step& step) {
    const std::vector<std::int64_t> before = room();
    running = step;
    looks = 0;
    (void)run(step.command);
    running = {};
    (void)TRMNAT();
    if (save() == CommandSaving::TakenBack) {
      EXPECT_EQ(room(), before) << step.command << " " << step.breakAt;
    }
  }

  static std::set<std::string> filesIn(const std::string& folderName) {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folderName))
      names.insert(entry.path().filename().string());
    return names;
  }

  // What the working file holds after each of the steps.
  std::vector<std::string> play(const std::string& status, const std::vector<Step>& steps) {
    std::vector<std::string> states;
    take({"OPEN KIN ' ' W" + std::to_string(++files_) + " " + status});
    for (const Step& step : steps) {
      take(step);
      std::filesystem::create_directory("out");
      if (WORKINGFILE.hasData) take({"WRITE KIF out/ M ALL"});
      std::string& state = states.emplace_back();
      for (const std::string& name : filesIn("out"))
        state += name + "\n" + undated(read("out/" + name));
      std::filesystem::remove_all("out");
    }
    return states;
  }

 private:
  int files_ = 0;
};

TEST_F(ScratchFile, HoldsWhatANamedOneHolds) {
  const std::vector<std::string> commands = {
      "READ KIF ' ' FLAT ALL",
      "READ KIF ' ' MORE ALL",
      "READ KIF ' ' R9 ALL",
      "MERGE KIF ' ' MORE ALL",
      "MERGE KIF ' ' FLAT ALL",
      "TRANSFORM CYLINDRICAL 0 0 0 X-AXIS END",
      "CHANGE RESULTCASE-NAME ALL 2 1 0 LONGER 'Another text' END",
      "CHANGE RESULTCASE ALL 1 1 0 7 1 0 END",
      "CREATE RESULT-COMBINATION 3 1 REAL 1 1 0 2 0 2 1 0 1 0 END END",
      "COPY ALL RESULTS",
      "SET EXTENSION ' ' E 200000 END"};
  int first = 1, last = 25, givenUp = 0;
  if (const char* rounds = std::getenv("QUANDEL_ROUNDS")) {
    ASSERT_EQ(std::sscanf(rounds, "%d-%d", &first, &last), 2);
  }
  for (int seed = first; seed <= last; ++seed) {
    std::mt19937 random(static_cast<std::uint32_t>(seed));
    std::vector<Step> steps = {{commands[random() % 3]}};
    for (int left = 12; left > 0; --left) {
      Step step{commands[random() % commands.size()]};
      if (random() % 2 == 0) step.breakAt = 1 + static_cast<int>(random() % 40);
      step.goesOn = random() % 2 == 0;
      if (step.command.starts_with("COPY")) {
        steps.insert(steps.end(), {{"SET COPY SOURCE ' ' S END"},
                                   {"SET COPY RESULTCASES ALL 1 END END"},
                                   {"SET COPY PROTECTION ALL UNPROTECTED END"}});
      } else if (step.command.starts_with("SET")) {  // each extension needs a name of its own
        step.command.insert(19, std::to_string(left) + "S" + std::to_string(seed));
      }
      steps.push_back(step);
    }
    const std::vector<std::string> named = play("NEW", steps), scratch = play("SCRATCH", steps);
    for (std::size_t i = 0; i < steps.size(); ++i) {
      ASSERT_TRUE(named[i] == scratch[i])
          << "QUANDEL_ROUNDS=" << seed << "-" << seed << ", step " << i << ": " << steps[i].command
          << " at " << steps[i].breakAt << "\n"
          << named[i].substr(0, 500) << "\n"
          << scratch[i].substr(0, 500);
      givenUp += i > 0 && steps[i].breakAt > 0 && named[i] == named[i - 1] ? 1 : 0;
    }
  }
  EXPECT_GT(givenUp, last - first);
}

}  // namespace
}  // namespace quandel
