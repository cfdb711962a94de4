// Whoever ends a command before it is done finds the working file and all written files as they
// were before it. The journal gives the same working file again.
#include <gtest/gtest.h>

#include <regex>

#include "cmdinput/command_window.h"
#include "testing/program_runs.h"

namespace quandel {
namespace {

int checksLeft = 0;  // of the process that runs the program
int abortAtLast() { return --checksLeft == 0 ? 1 : 0; }

std::string withoutTime(const std::string& text) {
  return std::regex_replace(withoutDates(text), std::regex("\\d\\d:\\d\\d:\\d\\d"), "");
}

struct Command {
  const char* name;
  std::string text;
  std::string file = {};  // that it writes
};
void PrintTo(const Command& command, std::ostream* out) { *out << command.name; }

class AbandonedCommand : public ProgramRuns, public testing::WithParamInterface<Command> {
 protected:
  AbandonedCommand() {
    write("FIRST.KIF", stressModel(10));
    write("MORE.KIF", stressModel(20));
    std::filesystem::copy_file(QUANDEL_SOURCE_DIR "/examples/JACKET.INP", "JACKET.INP");
    EXPECT_EQ(run(".", "OPEN KIN ' ' S NEW\nREAD KIF ' ' MORE ALL\n"), 0);
    EXPECT_EQ(run(".", "OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n"), 0);
  }
};

TEST_P(AbandonedCommand, HasChangedNothing) {
  const std::string dataBase = read("W.KIN"), before = contents(".");
  const std::string open = "OPEN KIN ' ' W OLD WRITE\n" + GetParam().text, file = GetParam().file;
  ASSERT_EQ(run(".", open), 0) << read("output");
  const std::string after = contents("."), whole = file.empty() ? "" : withoutTime(read(file));
  ASSERT_TRUE(after != before || !whole.empty());
  int abandoned = 0, step = 1;
  for (int at = 1;; at += step) {
    SCOPED_TRACE(at);
    write("W.KIN", dataBase);
    std::filesystem::remove("QUANDEL.JNL");
    if (!file.empty()) write(file, "old");
    std::filesystem::remove(file + ".bak");
    const int status = run(".", open, [&] {
      checksLeft = at;
      CMDWINSTATE.abortKey = abortAtLast;
    });
    const bool wasEnded = read("output").find("TERMINATED BY CONTROL-C") != std::string::npos;
    if (!wasEnded) break;
    ++abandoned;
    const std::string journal = read("QUANDEL.JNL"), now = contents(".");
    ASSERT_TRUE(now == before || now == after) << read("output");
    ASSERT_EQ(std::system("! ls | grep part"), 0);
    ASSERT_TRUE(status != 0 || now == after);
    if (!file.empty()) {
      const std::string written = withoutTime(read(file));
      ASSERT_TRUE(written == "old\n" || written == whole) << written.substr(0, 500);
      ASSERT_EQ(std::filesystem::exists(file + ".bak"), written == whole);
    } else {
      write("W.KIN", dataBase);
      (void)run(".", journal);
      ASSERT_EQ(contents(".") == after, now == after) << journal;
    }
    step = at < 30 ? 1 : 7;
  }
  EXPECT_GT(abandoned, 5);
}

INSTANTIATE_TEST_SUITE_P(
    Commands, AbandonedCommand,
    testing::Values(Command{"Merge", "MERGE KIF ' ' MORE ALL\n"},
                    Command{"Copy",
                            "SET COPY SOURCE-FILE ' ' S END END\n"
                            "SET COPY RESULTCASES 1 1 0 3 1 0 2 1 0 4 1 0 END END\n"
                            "COPY ALL RESULTS\n"},
                    Command{"WriteCards", "WRITE KIF ' ' O ALL\n", "O.KIF"},
                    Command{"WriteModel", "WRITE FEM ' ' O 1\n", "O.FEM"},
                    Command{"WriteAnsys", "WRITE ANSYS ' ' O 1 1\n", "o.cdb"},
                    Command{"WritePatran", "WRITE PATRAN ' ' O 1 1000\n", "O.OUT"},
                    Command{"WriteIntergraph",
                            "WRITE INTERGRAPH ' ' O ' ' O WRITE METRES 0.01 0.01 1 0\n", "O.IRM"},
                    Command{"Convert", "CONVERT SACS-TO-FEM JACKET METER NEWTON ' ' 3\n",
                            "T3.FEM"}),
    [](const auto& one) { return std::string(one.param.name); });

}  // namespace
}  // namespace quandel
