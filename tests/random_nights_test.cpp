// Command files, typed work and changes from outside take turns in one folder, through a few names.
// After each of them every file is what the rule says (foundation/utility/replaced_files.h), which
// stands here once more: nothing that somebody has made may vanish.
//
// QUANDEL_ROUNDS=100-200 in the environment runs these rounds in place of the few of the suite.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "foundation/utility/replaced_files.h"
#include "testing/cards.h"
#include "testing/terminal_session.h"

namespace quandel {
namespace {

// The rule is played in `files` beside the program: replace() foretells the backups, run() lets
// the program work, and check() takes in the new outputs and compares the folder with what was
// foretold. The order matters, as replace() needs the former bytes, kinds and sizes.
class RandomNights : public TerminalSession {
 protected:
  // What an output is known by: command, input and name. Empty for what somebody has made.
  using Kind = std::string;
  struct File {
    std::string bytes;
    Kind kind;
    std::string source = {};  // of a data base: the file that was read into it
    double size = 0;          // of what it holds
  };
  std::map<std::string, File> files;  // that should be there
  // Filled by replace(), compared and emptied by check().
  std::vector<std::string> news;      // backups that standard error should name
  std::vector<std::string> history;
  std::mt19937 random;

  int below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }

  // --- the rule -----------------------------------------------------------------------------

  static std::string backup(const std::string& name, int number) {
    // The first has no number: OUT.KIF.bak, then OUT.KIF.bak2, OUT.KIF.bak3.
    return name + ".bak" + (number == 1 ? "" : std::to_string(number));
  }
  // Whether the former file may take the place of this backup. A free name will do. Otherwise both
  // must come from the same known work, and the former must hold at least 98 parts in 100 of what
  // the backup holds: 98 may follow 100, 97 may not.
  bool maySucceed(const File& former, const std::string& backup) const {
    const auto there = files.find(backup);
    return there == files.end() || (!former.kind.empty() && former.kind == there->second.kind &&
                                    former.size >= 0.98 * there->second.size);
  }
  // Outputs that belong together take these names. Those of a data base that is read into stay
  // until then.
  void replace(const std::vector<std::string>& names, const Kind& next) {
    // Files that belong together get one number, the first that suits them all. If the backup of
    // OUT.STL was made by somebody, OUT1.IRM goes to .bak2 as well, even with its own .bak free.
    // Names without a file ask for nothing.
    int number = 1;
    while (!std::ranges::all_of(names, [&](const std::string& name) {
      return !files.contains(name) || maySucceed(files[name], backup(name, number));
    }))
      ++number;
    for (const std::string& name : names) {
      if (!files.contains(name)) continue;
      // The usual case, the same work run again with a first backup, is not worth a message. Nor
      // is a backup that takes the place of an older one.
      const bool isFirst = number == 1 && files[name].kind == next && !next.empty();
      if (!files.contains(backup(name, number)) && !isFirst) news.push_back(backup(name, number));
      // A copy, as the entry under the old name holds until check() puts the new output there.
      files[backup(name, number)] = files[name];
    }
  }

  // --- the nights ---------------------------------------------------------------------------

  // A model of so many nodes; another coordinate makes it another file of the same length.
  std::string structure(int type, int nodes) {
    std::string text = card("IDENT", {1, 1.0 * type, 3, 0});
    for (int n = 1; n <= nodes; ++n) text += card("GNODE", {1.0 * n, 1.0 * n, 6, 123456});
    for (int n = 1; n <= nodes; ++n)
      text += card("GCOORD", {1.0 * n, 1.0 * n, 0, n == 1 ? 0.0 : 5000.0 + below(1000)});
    for (int n = 1; n < nodes; ++n)
      text += card("GELMNT1", {1.0 * n, 1.0 * n, 15, 0, 1.0 * n, 1.0 * n + 1});
    for (int n = 1; n < nodes; ++n)
      text += card("GELREF1", {1.0 * n, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
    return text + card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 1.2E-5}) +
           card("GPIPE", {1, 0, 0.5, 0.02, 1, 1}) + card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) +
           endCard();
  }
  void writeInputs(const std::string& place) {
    // Three times in five the model has its full size. One of 12 or 5 nodes is far below the 98
    // parts in 100, so its outputs must not push out a backup of a full one.
    constexpr int nodes[] = {20, 20, 20, 12, 5};  // the input may be cut
    write(place + "A.KIF", structure(1, nodes[below(5)]));
    write(place + "B.KIF", structure(1, nodes[below(5)]));
    write(place + "R7H2.KIF", structure(7, nodes[below(5)]));
    write(place + "R8H3.KIF", structure(8, 5));
    write(place + "R9.KIF", card("IDENT", {2, 9, 3, 0}) +
                                card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                                card("HIERARCH", {8, 2, 7, 1, 1, 0, 1, 0}) +
                                card("HIERARCH", {8, 3, 8, 1, 1, 0, 1, 0}) + endCard());
  }

  bool runIsTyped = false;
  // Gives what standard error said. A typed session gives an empty text, and check() then asks for
  // no messages.
  std::string run(const std::string& commands) {
    history.push_back((runIsTyped ? "typed: " : "run: ") + commands);
    if (!runIsTyped) {
      write("run.jnl", commands + "EXIT\n");
      (void)std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl >shown 2>told </dev/null");
      return read("told");
    }
    // What an earlier session has shown must not be taken for the answer of this one.
    shown.clear();
    seen = 0;
    start("/HEADER=NONE");
    EXPECT_TRUE(type(commands + "exit\n", "EXIT")) << shown;
    EXPECT_EQ(end(), 0);
    return {};
  }

  // Whether the folder has what the rule says; `written` are new.
  void check(const std::vector<std::string>& written, const Kind& kind, const std::string& told) {
    for (const std::string& name : written) {
      files[name].bytes = read(name);
      // The size comes from formerFile(), which the program's own rule uses, and not from the
      // length of the text.
      files[name].size = static_cast<double>(formerFile(name).bytes);
      files[name].kind = kind;
    }
    // What is found is struck from a copy, and what remains is missing. Names that do not begin
    // with OUT are inputs or by-products and do not count.
    std::map<std::string, File> left = files;
    for (const auto& entry : std::filesystem::directory_iterator(".")) {
      const std::string name = entry.path().filename();
      if (!entry.is_regular_file() || !name.starts_with("OUT")) continue;
      EXPECT_TRUE(left.contains(name)) << name << " is too many";
      EXPECT_TRUE(read(name) == left[name].bytes) << name;
      left.erase(name);
    }
    for (const auto& [name, file] : left) ADD_FAILURE() << name << " is missing";
    if (!runIsTyped) {
      for (const std::string& name : news) EXPECT_NE(told.find(name), told.npos) << name << told;
      // Without an expected backup no message at all may speak of one.
      if (news.empty()) {
        EXPECT_EQ(told.find("KEPT AS"), told.npos) << told;
      }
    }
    news.clear();
  }

  void writeFiles() {
    const std::string place = below(2) == 0 ? "" : "job" + std::to_string(below(9)) + "/";
    if (!place.empty()) std::filesystem::create_directory(place);
    // In a third of the cases the inputs of the folder itself stay as they are, and the same work
    // may run again on the same bytes. A job folder gets new ones each time.
    if (below(3) != 0 || !place.empty()) writeInputs(place);
    const struct {
      std::string input, command;
      std::vector<std::string> written;
    } ways[] = {
        {"A", "WRITE KIF ' ' OUT ALL\n", {"OUT.KIF"}},
        {"B", "WRITE KIF ' ' OUT ALL\n", {"OUT.KIF"}},
        {"A",
         "WRITE INTERGRAPH ' ' OUT1 ' ' OUT WRITE METRES 0.01 0.01 1 0\n",
         {"OUT1.IRM", "OUT.STL"}},
        {"A",
         "WRITE INTERGRAPH ' ' OUT2 ' ' OUT WRITE METRES 0.01 0.01 1 0\n",
         {"OUT2.IRM", "OUT.STL"}},
        {"R9", "WRITE KIF OUT CALM-R9 ALL\n", {"OUTCALM-R9.KIF", "OUTR7H2.KIF", "OUTR8H3.KIF"}},
        {"R9", "WRITE KIF OUT GALE-R9 ALL\n", {"OUTGALE-R9.KIF", "OUTR7H2.KIF", "OUTR8H3.KIF"}},
    };
    const auto& [input, command, written] = ways[below(6)];
    // Job folders count as one, whatever their number: what job3 wrote is of the same kind as the
    // output of job7, but not as that of the folder itself.
    const Kind kind = (place.empty() ? "" : "job/") + input + command;
    // This must come before the run, while `files` still describes what the run will replace.
    replace(written, kind);
    const std::string prefix = place.empty() ? "' '" : place;
    check(written, kind, run("READ KIF " + prefix + " " + input + " ALL\n" + command));
  }

  void workOnDataBase() {
    writeInputs("");
    const std::string input = below(2) == 0 ? "A" : "B", name = "OUT.KIN",
                      readIt = "READ KIF ' ' " + input + " ALL\n",
                      writeIt = "WRITE KIF ' ' OUT ALL\n";
    // 0 makes a new data base, 1 reads into the old one, 2 merges into it, 3 writes a file from
    // it. Without a data base only the first is possible.
    const int what = files.contains(name) ? below(4) : 0;
    std::string told;
    if (what < 2) {
      replace({name}, "data base of " + input);
      told = run("OPEN KIN ' ' OUT " + std::string(what == 0 ? "NEW\n" : "OLD WRITE\n") + readIt);
      files[name].source = input;
      // Set here because the call of check() at the end hands on the kind that it finds in the
      // entry.
      files[name].kind = "data base of " + input;
    } else if (what == 2) {
      // No backup is foretold: a merge adds to the data base and does not replace it.
      told = run("OPEN KIN ' ' OUT OLD WRITE\nMERGE KIF ' ' " + input + " ALL\n");
    } else {
      const std::string& source = files[name].source;
      // An output is known by the file that was read into the data base. After somebody has
      // changed that, the source is empty and the name of the data base stands for it.
      const Kind kind = (source.empty() ? name : source) + writeIt;
      replace({"OUT.KIF"}, kind);
      return check({"OUT.KIF"}, kind, run("OPEN KIN ' ' OUT OLD READ\n" + writeIt));
    }
    // A data base worked on by typed commands counts as made by somebody, so nothing may take its
    // place without a backup that stays.
    check({name}, runIsTyped ? "" : files[name].kind, told);
  }

  // Somebody copies, moves or writes a file.
  void changeFiles() {
    if (files.empty()) return;
    const std::string name = std::next(files.begin(), below(std::ssize(files)))->first,
                      other = "OUT.KIF" + std::string(below(2) == 0 ? "" : ".bak");
    const std::string commands[] = {"rm -f " + other + "; cp -a " + name + " " + other,
                                    "mv " + name + " " + other, "touch -d yesterday " + name};
    // A file cannot be copied or moved onto itself, so then only its time is changed.
    const int way = name == other ? 2 : below(3);
    history.push_back("somebody: " + commands[way]);
    ASSERT_EQ(std::system(commands[way].c_str()), 0);
    if (way == 1) files.erase(name);
    // Even a copy with all its marks, or a file with another time, is somebody's from now on: the
    // kind is empty, and so is the source.
    files[way == 2 ? name : other] = {read(way == 2 ? name : other), ""};
    check({}, "", "");
  }
};

TEST_F(RandomNights, NothingThatSomebodyHasMadeVanishes) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  unsigned first = 11, last = 20;
  if (const char* rounds = std::getenv("QUANDEL_ROUNDS"))
    std::sscanf(rounds, "%u-%u", &first, &last);
  for (unsigned round = first; round <= last && !HasFailure(); ++round) {
    random.seed(round);
    files.clear();
    history.clear();
    // The folder and `files` must start out equally empty, or the first check would find files too
    // many.
    ASSERT_EQ(std::system("rm -rf *"), 0);
    writeInputs("");
    for (int night = 0; night < 25 && !HasFailure(); ++night) {
      // Of ten nights six write files, three work on the data base and one belongs to somebody;
      // one run in five is typed.
      const int what = below(10);
      runIsTyped = below(5) == 0;
      if (what < 6) {
        writeFiles();
      } else if (what < 9) {
        workOnDataBase();
      } else {
        changeFiles();
      }
    }
    if (!HasFailure()) continue;
    // The whole row of commands is printed, as a failure may rest on a file that came about many
    // nights before.
    for (const std::string& line : history) std::printf("%s\n", line.c_str());
    std::printf("round %u\n", round);
  }
}

// Run again, it would count as a READ that has failed.
TEST_F(RandomNights, AReadThatSomebodyHasEndedIsACommentOfTheJournal) {
  writeInputs("");
  runIsTyped = true;
  run("READ KIF ' ' A ALL\nREAD KIF ' ' A END\nWRITE KIF ' ' OUT ALL\n");
  const std::string written = withoutDates(read("OUT.KIF"));
  // The journal of the typed session becomes the command file of the next run, under a name of its
  // own.
  std::filesystem::rename("QUANDEL.JNL", "typed.jnl");
  // Without this the comparison at the end could succeed with the file of the first session.
  std::filesystem::remove("OUT.KIF");
  runIsTyped = false;
  run(read("typed.jnl"));
  EXPECT_EQ(withoutDates(read("OUT.KIF")), written);
}

}  // namespace
}  // namespace quandel
