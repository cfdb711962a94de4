// Ctrl-C while a command works: a command counts when it is saved, a file when it has its name.
// Before that all of it is undone, and after it nobody says that it was ended. The journal, run
// again in another folder, gives what was left.
#include <gtest/gtest.h>

#include <set>

#include "cmdinput/command_window.h"
#include "testing/old_results_file.h"
#include "testing/program_runs.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

namespace fs = std::filesystem;

// Somebody who types lines, and presses Ctrl-C at a counted look for it within one of them.
struct Keyboard {
  std::vector<std::string> lines;
  std::size_t next = 0, command = 0;  // the line that is broken off
  // Looks are counted from 1, so pressedAt 0 means that Ctrl-C is not pressed at all.
  int pressedAt = 0, looks = 0;
};
// Shared by typeLine and pressKey, and filled anew for each run by type.
Keyboard keyboard;

int typeLine(int, std::string& line) {
  // Asking for the line behind the command means that the command is over, so its number of looks
  // is final. It goes into a file in the folder of the run, where the test reads it to choose its
  // moments.
  if (keyboard.next == keyboard.command + 1) std::ofstream("looks") << keyboard.looks;
  if (keyboard.next == keyboard.lines.size()) return -1;
  line = keyboard.lines[keyboard.next++];
  return 1;
}
int pressKey() {
  // While next is one past the command, that command is at work. Looks during other lines are not
  // counted, since the comparison in front stops the increment, and the key counts as pressed at
  // exactly one look.
  return keyboard.next == keyboard.command + 1 && ++keyboard.looks == keyboard.pressedAt ? 1 : 0;
}

// A wholeCommand leaves everything or nothing when it is broken off. One withItems finishes
// several pieces one after the other, and those that were finished stay.
enum Kind { wholeCommand, withItems };  // that are kept when they were finished
constexpr const char* firstModel = "READ KIF ' ' FIRST ALL";
struct Case {
  const char* name;
  std::string text;
  Kind kind = wholeCommand;
  std::string model = firstModel;
  std::vector<std::string> settings = {};  // typed in front of the command
};
// GoogleTest prints a failing parameter through this, by its name instead of its bytes.
void PrintTo(const Case& one, std::ostream* out) { *out << one.name; }

// Without the lines that tell when the program has written the file: midnight can pass, too.
std::string withoutTimes(const std::string& text) {
  // Dates are taken out first; then each line with KAVEL is dropped as a whole, so that two runs
  // at different times can be compared.
  std::istringstream lines(withoutDates(text));
  std::string kept;
  for (std::string line; std::getline(lines, line);)
    if (line.find("KAVEL") == line.npos) kept += line + "\n";
  return kept;
}

using Files = std::map<std::string, std::string>;

// The names of files that differ, and where.
std::string difference(const Files& one, const Files& other) {
  std::string found;
  Files all = one;
  all.insert(other.begin(), other.end());
  for (const auto& [name, text] : all) {
    if (!one.contains(name) || !other.contains(name)) {
      found += name + (one.contains(name) ? " is new\n" : " is missing\n");
      continue;
    }
    const std::string &first = one.at(name), &second = other.at(name);
    // The comparison stops at the end of the shorter text, so this place lies within both and
    // neither substr below can throw. Up to 80 characters from there are shown.
    const auto at = std::ranges::mismatch(first, second).in1 - first.begin();
    if (first != second)
      found += name + ": " + first.substr(at, 80) + " | " + second.substr(at, 80) + "\n";
  }
  return found;
}
constexpr std::string_view wasEnded = "TERMINATED BY CONTROL-C";

// Each test gets a folder named input with everything that the commands read, and runs the program
// in copies of it. The parameter tells whether the working file is a named data base or a scratch
// file, and which command is broken off.
class BrokenOff : public ProgramRuns, public testing::WithParamInterface<std::tuple<bool, Case>> {
 protected:
  BrokenOff() {
    fs::create_directory("input");
    write("input/FIRST.KIF", stressModel(10));
    write("input/MORE.KIF", stressModel(20));
    // The same three levels twice, the second time with another value, so that loads copied from
    // the one into the other make a visible difference.
    for (const auto& [name, text] : threeLevelFiles({{.number = 1}})) write("input/" + name, text);
    for (const auto& [name, text] : threeLevelFiles({{.number = 1, .value = 200}}))
      write("input/OTHER-" + name, text);
    fs::copy(QUANDEL_SOURCE_DIR "/examples", "input/examples");
    write("input/S.TXT", "  0.0     1.0 2.0\n  1.0     3.0 4.0\n");
    write("input/OLD.RES", oldBeamAndShell());
    // The program makes its own input for later commands: the data bases L and S, and the ANSYS,
    // PATRAN and INTERGRAPH files. DINNER takes the place of MORE in S for the INTERGRAPH file, so
    // MORE is read once more at the end and is what S holds.
    EXPECT_EQ(
        run("input",
            "OPEN KIN ' ' L NEW\nREAD KIF OTHER- R9 ALL\nOPEN KIN ' ' S NEW\nREAD KIF ' ' MORE "
            "ALL\nWRITE ANSYS ' ' A 1 1\n"
            "WRITE PATRAN ' ' P 1 10000\nREAD KIF examples/ DINNER ALL\n"
            "WRITE INTERGRAPH ' ' I ' ' I WRITE METRES 0.01 0.01 1 0\nREAD KIF ' ' MORE ALL\n"),
        0)
        << read("input/output");
  }

  static void beginFolder(const std::string& name) {
    fs::remove_all(name);
    fs::copy("input", name, fs::copy_options::recursive);
    // What the preparing run left behind must go, or its journal and messages would mix with those
    // that the test reads after its own run.
    for (const char* of : {"QUANDEL.JNL", "QUANDEL.MLG", "output", "run.jnl"})
      fs::remove(name + "/" + of);
  }

  // All that a folder holds but the data base, whose model is written into a file at the end.
  static Files files(const std::string& folderName) {
    Files found;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(folderName)) {
      const std::string name = file.path().string().substr(folderName.size() + 1);
      const bool isOfRun =
          name.starts_with("QUANDEL.") || name == "output" || name == "run.jnl" || name == "looks";
      if (isOfRun || !file.is_regular_file()) continue;
      // Of a data base and its backups only the presence is compared, by an empty text. Their
      // content is seen through the STATE file that type writes.
      const bool isDataBase = name.find(".KIN") != name.npos;
      found[name] = isDataBase ? "" : withoutTimes(read(file.path().string()));
    }
    return found;
  }

  // Types the command and what shows its state behind it, with Ctrl-C at this look, if any.
  static void type(const std::string& folderName, const std::string& command, int look) {
    const auto& [isNamed, one] = GetParam();
    beginFolder(folderName);
    std::vector<std::string> lines;
    // Without this line the model goes into the scratch file, which is the other half of the test.
    if (isNamed) lines.emplace_back("OPEN KIN ' ' W NEW");
    lines.push_back(one.model);
    lines.insert(lines.end(), one.settings.begin(), one.settings.end());
    // The position of the command in the lines. Without a command it is that of WRITE, which does
    // no harm as look is 0 then.
    const std::size_t at = lines.size();
    if (!command.empty()) lines.push_back(command);
    // Written behind the command, so what it did to the model shows up as a file that can be
    // compared.
    lines.insert(lines.end(), {"WRITE KIF ' ' STATE ALL", "EXIT"});
    // At the keyboard of the command window.
    const int status = start(folderName, {"/INTERFACE=COMMAND"}, [&] {
      keyboard = {lines, 0, at, look};
      CMDWINSTATE.active = true;
      CMDWINSTATE.readLine = typeLine;
      CMDWINSTATE.abortKey = pressKey;
    });
    // Ctrl-C ends the command and not the program, so the run has to finish well in either case.
    ASSERT_EQ(status, 0) << read(folderName + "/QUANDEL.MLG");
  }
};

TEST_P(BrokenOff, IsUndoneOrCounts) {
  const auto& [isNamed, one] = GetParam();
  // The two allowed outcomes: the folder without the command, and with the command undisturbed.
  type("before", "", 0);
  type("after", one.text, 0);
  const auto before = files("before"), after = files("after");
  // A command that changes nothing visible could not show whether it was undone.
  ASSERT_NE(difference(after, before), "") << read("after/QUANDEL.MLG");
  // Its begin and end, and some in between.
  const int last = std::stoi(read("after/looks"));
  // With 40 looks these are 1, 37, 38, 39 and 40, and the loop adds 10, 20 and 30. The last ones
  // matter most, since the command is saved and its files get their names near the end. In short
  // commands some fall together or below 1; the set and the check in the loop take care of that.
  std::set<int> looks = {1, last - 3, last - 2, last - 1, last};
  for (int part = 1; part < 4; ++part) looks.insert(last * part / 4);
  int ended = 0, withSomeItems = 0;
  for (const int look : looks) {
    if (look < 1) continue;
    SCOPED_TRACE(look);
    type("work", one.text, look);
    const Files left = files("work");
    const std::string said = read("work/QUANDEL.MLG");
    // The message decides which outcome must be found: when it is there, everything has to be
    // undone, and without it the command has to count in full.
    const bool isEnded = said.find(wasEnded) != said.npos;
    if (isEnded) {
      ++ended;
      withSomeItems += difference(left, before).empty() ? 0 : 1;
      // A COPY that was ended must not also claim to have replaced something.
      EXPECT_EQ(said.find("COPY has replaced"), said.npos) << said;
    }
    // For commands with items the state left behind is compared with itself, as it may lie between
    // the two outcomes. They are checked by the journal below.
    const Files& expected = one.kind == withItems ? left : isEnded ? before : after;
    ASSERT_EQ(difference(left, expected), "") << said;

    // The journal is run in a fresh folder without any Ctrl-C and must give the same files. So it
    // may not hold a command that was undone, nor lack an item that was kept.
    beginFolder("again");
    (void)run("again", read("work/QUANDEL.JNL"));
    ASSERT_EQ(difference(files("again"), left), "")
        << said << read("work/QUANDEL.JNL") << read("again/QUANDEL.MLG");
  }
  // Had no look ended the command, the loop would have tested only undisturbed runs.
  EXPECT_GT(ended, 0);
  // Those of the others end between the looks that are tried.
  const bool hasShortItems = one.kind == withItems && one.text.starts_with("CHANGE");
  EXPECT_TRUE(withSomeItems > 0 || !hasShortItems) << "what was finished stays";
}

// Models that some cases read in place of the usual FIRST, because their command needs other
// content.
const std::string tank = "READ KIF examples/ TANK ALL", party = "READ KIF examples/ SWING ALL",
                  levels = "READ KIF ' ' R9 ALL";
// The sources are the data bases S and L that the constructor has made; these lines are typed
// before the command and so belong to both the before and the after run.
const std::vector<std::string>
    someResults = {"SET COPY SOURCE-FILE ' ' S END END",
                   "SET COPY RESULTCASES 1 1 0 3 1 0 2 1 0 4 1 0 END END"},
    firstLoads = {"SET COPY SOURCE-FILE ' ' L END END",
                  "SET COPY PROTECTION ALL UNPROTECTED END END", "SET COPY LOADCASES 1 1 END END"};

// Combine runs each case twice, once in a named data base and once in the scratch file.
INSTANTIATE_TEST_SUITE_P(
    Commands, BrokenOff,
    testing::Combine(
        testing::Bool(),
        testing::Values(
            Case{"ReadCards", "READ KIF ' ' MORE ALL"}, Case{"ReadLevels", "READ KIF ' ' R9 ALL"},
            Case{"ReadLoads", "READ FEM examples/ T1 ALL"},
            Case{"ReadAnsys", "READ ANSYS ' ' A 0 1"},
            Case{"ReadPatran", "READ PATRAN ' ' P 1 DIRECT SPECIFIED END"},
            Case{"ReadIntergraph",
                 "READ INTERGRAPH ' ' I ' ' I READ METRES 0.01 0.01 1 DIRECT SPECIFIED 1 NORMAL "
                 "MID-SURFACE END"},
            Case{"ReadDataBase", "READ KIN ' ' S"}, Case{"OpenOld", "OPEN KIN ' ' S OLD WRITE"},
            Case{"OpenNew", "OPEN KIN ' ' S NEW"},
            Case{"SetWorkingFile", "SET PERMANENT-WORKING-FILE ' ' N END", withItems},
            Case{"ReadTable", "READ TIMESERIES-TABLE ' ' S .TXT X 'One' Y 'Two'"},
            Case{"ReadOldResults", "READ RES-FORMATTED ' ' OLD ' ' FORMATTED UNFORMATTED ALL"},
            Case{"Merge", "MERGE KIF ' ' MORE ALL"},
            Case{"Copy", "COPY ALL RESULTS", wholeCommand, firstModel, someResults},
            Case{"CopyLoads", "COPY ALL LOADS", wholeCommand, levels, firstLoads},
            Case{"Transform", "TRANSFORM CYLINDRICAL 0 0 0 Z-AXIS END"},
            Case{"WriteCards", "WRITE KIF ' ' O ALL"}, Case{"WriteModel", "WRITE FEM ' ' T8 1"},
            Case{"WriteAnsys", "WRITE ANSYS ' ' O 1 1"},
            Case{"WritePatran", "WRITE PATRAN ' ' O 1 10000"},
            Case{"WriteIntergraph", "WRITE INTERGRAPH ' ' O ' ' O WRITE METRES 0.01 0.01 1 0"},
            Case{"Convert", "CONVERT SACS-TO-FEM examples/JACKET METER KILONEWTON ' ' 8"},
            Case{"CreateResponses",
                 "CREATE HYDRODYNAMIC-INTERFACE ' ' WAVES 1 NODAL 1 Z NODAL 1 X END", wholeCommand,
                 tank},
            Case{"CreateSeries",
                 "CREATE SERIES 1 NEW-FILE KIF ' ' SER TIME-STEPS NODAL-DISPLACEMENT 1 Z X END 2 Z "
                 "END END END END",
                 withItems, party},
            Case{"CreateSum",
                 "CREATE RESULT-COMBINATION 10 1 REAL 1 1 ALL 1.0 0 END 11 1 REAL 1 1 "
                 "ALL 3.0 0 END END",
                 withItems},
            Case{"ChangeNumbers", "CHANGE RESULTCASE-NUMBER ALL 1 1 0 5 2 0 2 1 0 6 2 0 END",
                 withItems},
            Case{"ChangeNames", "CHANGE RESULTCASE-NAME ALL 1 1 0 ONE 'First' 2 1 0 TWO 'Next' END",
                 withItems})),
    [](const auto& one) {
      // The ending keeps the two runs of a case apart, as in MergeInDataBase and
      // MergeInScratchFile; GoogleTest requires test names to be unique.
      return std::string(std::get<1>(one.param).name) +
             (std::get<0>(one.param) ? "InDataBase" : "InScratchFile");
    });

}  // namespace
}  // namespace quandel
