// Command files, typed work and changes from outside take turns in one folder. Whatever comes
// through the same few names, nothing that somebody has made may vanish, and what was said to be
// kept is still there, whole. An output goes only for a newer one of the same model that has all
// its result cases.
//
// QUANDEL_ROUNDS=100-200 in the environment runs these rounds in place of the few of the suite.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <ranges>
#include <set>
#include <string>
#include <vector>

#include "testing/cards.h"
#include "testing/terminal_session.h"

namespace quandel {
namespace {

// What a file holds. Each one that is made has a coordinate of its own, by which it is found again.
struct Contents {
  int stamp = 0, model = 0;
  std::set<int> cases;
  std::set<int> frames = {};  // the INTERGRAPH files for which its sections were written
};

class RandomNights : public TerminalSession {
 protected:
  std::mt19937 random;
  std::map<int, Contents> known;       // by stamp
  std::map<std::string, int> present;  // stamps of the files that are there; 0: others
  std::map<std::string, int> kept;     // what the program has told
  std::vector<std::string> history;
  int lastStamp = 0;

  int below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }

  std::string structure(int model, const std::set<int>& cases) {
    known[++lastStamp] = {lastStamp, model, cases};
    std::string text = card("IDENT", {1, 1, 3, 0});
    for (int n = 1; n <= model + 2; ++n) text += card("GNODE", {1.0 * n, 1.0 * n, 6, 123456});
    for (int n = 1; n <= model + 2; ++n)
      text += card("GCOORD", {1.0 * n, 1.0 * n, 0, n == 1 ? 0.0 : 5000.0 + lastStamp});
    for (int n = 1; n <= model + 1; ++n)
      text += card("GELMNT1", {1.0 * n, 1.0 * n, 15, 0, 1.0 * n, 1.0 * n + 1});
    for (int n = 1; n <= model + 1; ++n)
      text += card("GELREF1", {1.0 * n, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
    text += card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 1.2E-5}) +
            card("GPIPE", {1, 0, 0.5 + 0.001 * lastStamp, 0.02, 1, 1});
    for (const int one : cases) text += card("RDRESREF", {7, 1.0 * one, 1, 1.0 * one, 1, 0, 0});
    return text + endCard();
  }

  // The stamp in an Interface File, also of a data base that is written to one.
  int stampIn(const std::string& text) const {
    const std::size_t at = text.find("GCOORD    2.0");
    if (at == text.npos) return 0;
    std::size_t blank = text.find('\n', at);
    const double z = std::atof(text.substr(blank - 16, 16).c_str());
    return static_cast<int>(z) - 5000;
  }
  // The diameter of the pipe in a section library, in mm.
  static int stampInLibrary(const std::string& text) {
    const std::size_t at = text.find(" DEPTH ");
    return at == text.npos ? 0 : static_cast<int>(std::atof(text.c_str() + at + 7) + 0.5) - 500;
  }
  int stampOf(const std::string& name) {
    if (name.find(".STL") != name.npos) return stampInLibrary(read(name));
    if (name.find(".KIN") == name.npos) return stampIn(read(name));
    std::filesystem::create_directories("look");
    std::filesystem::copy_file(name, "look/LOOK.KIN",
                               std::filesystem::copy_options::overwrite_existing);
    std::filesystem::remove("look/OUT.KIF");
    write("look/run.jnl", "OPEN KIN ' ' LOOK OLD READ\nWRITE KIF ' ' OUT ALL\nEXIT\n");
    (void)std::system("cd look && '" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl >/dev/null 2>&1");
    return std::filesystem::exists("look/OUT.KIF") ? stampIn(read("look/OUT.KIF")) : 0;
  }
  std::map<std::string, int> look() {
    std::map<std::string, int> found;
    for (const auto& entry : std::filesystem::directory_iterator(".")) {
      const std::string name = entry.path().filename();
      if (entry.is_regular_file() && (name.starts_with("OUT") || name.starts_with("T1")))
        found[name] = stampOf(name);
    }
    return found;
  }

  std::string batch(const std::string& commands) {
    history.push_back("run: " + commands);
    write("run.jnl", commands + "EXIT\n");
    (void)std::system("'" QUANDEL_PROGRAM "' run.jnl >shown 2>&1 </dev/null");
    return read("shown");
  }
  std::string typed(const std::string& commands) {
    history.push_back("typed: " + commands);
    shown.clear();
    seen = 0;
    start("/HEADER=NONE");
    EXPECT_TRUE(type(commands + "exit\n", "EXIT")) << shown;
    EXPECT_EQ(end(), 0);
    std::erase(shown, '\r');
    return shown;
  }

  // The names behind "KEPT AS:".
  void noteKept(const std::string& text) {
    constexpr std::string_view words = "KEPT AS:\n";
    for (std::size_t at = 0; (at = text.find(words, at)) != text.npos;) {
      at += words.size();
      const std::size_t begin = text.find_first_not_of(' ', at), end = text.find('\n', begin);
      const std::string path = text.substr(begin, end - begin),
                        name = path.substr(path.find_last_of('/') + 1);
      ASSERT_TRUE(present.contains(name)) << name << " was named\n" << text;
      kept[name] = present[name];
    }
  }
  // Whether a file of this name has all that the lost one had.
  bool isOutdated(const std::string& name, const Contents& lost) const {
    const std::string stem = name.substr(0, name.find(".bak"));
    for (const auto& [other, stamp] : present) {
      const auto found = known.find(stamp);
      if (!other.starts_with(stem) || found == known.end()) continue;
      const bool hasAll = name.find(".STL") != name.npos
                              ? found->second.frames == lost.frames
                              : std::ranges::includes(found->second.cases, lost.cases);
      if (hasAll && found->second.model == lost.model && found->second.stamp >= lost.stamp)
        return true;
    }
    return false;
  }

  void check(const std::string& told, const std::set<std::string>& handMade = {}) {
    const std::map<std::string, int> before = std::exchange(present, look());
    history.push_back("  there:");
    for (const auto& [name, stamp] : present)
      history.back() +=
          " " + name + "=" + std::to_string(stamp) + "/" + std::to_string(known[stamp].model) +
          "/" + std::to_string(known[stamp].cases.size()) +
          (known[stamp].cases.contains(3) ? "(3)" : "") + (byHand.contains(name) ? "!" : "");
    for (const auto& [name, stamp] : before) {
      if (stamp == 0) continue;
      const bool isThere =
          std::ranges::any_of(present, [&](const auto& file) { return file.second == stamp; });
      const bool mayGo = !byHand.contains(name) && isOutdated(name, known[stamp]);
      EXPECT_TRUE(isThere || mayGo) << name << " with " << stamp << " of " << known[stamp].model;
    }
    for (const auto& [name, stamp] : kept) EXPECT_EQ(present[name], stamp) << name << " was kept";
    noteKept(told);
    // A file that became a backup is still somebody's.
    std::set<std::string> now;
    for (const auto& [name, stamp] : present) {
      const bool wasByHand = std::ranges::any_of(before, [&](const auto& file) {
        return file.second == stamp && stamp != 0 && byHand.contains(file.first);
      });
      if (handMade.contains(name) || (wasByHand && !writtenNow(name, stamp, before)))
        now.insert(name);
    }
    byHand = now;
  }
  static bool writtenNow(const std::string& name, int stamp,
                         const std::map<std::string, int>& before) {
    const auto former = before.find(name);
    return name.find(".bak") == name.npos && (former == before.end() || former->second != stamp);
  }
  std::set<std::string> byHand;

  void night() {
    const std::set<int> cases[] = {{1}, {1, 2}, {1, 2, 3}, {1, 3}, {}};
    const int model = 1 + below(3);
    if (below(3) != 0) write("R1.KIF", structure(model, cases[below(5)]));
    const std::string read = "READ KIF ' ' R1 ALL\n", create = "OPEN KIN ' ' T1 NEW\n",
                      open = "OPEN KIN ' ' T1 OLD WRITE\n";
    switch (below(11)) {
      case 0:
      case 1:
        return check(batch(read + "WRITE KIF ' ' OUT ALL\n"));
      case 2:
        return check(typed("read kif ' ' r1 all\nwrite kif ' ' out all\n"));
      case 3:
      case 4:
        return check(batch(create + read));
      case 5:
        if (!present.contains("T1.KIN")) return;
        return check(batch(open + read));
      case 6:
        return check(typed((present.contains("T1.KIN") && below(2) == 0
                                ? std::string("open kin ' ' t1 old write\n")
                                : std::string("open kin ' ' t1 new\n")) +
                           "read kif ' ' r1 all\n"),
                     {"T1.KIN"});
      case 7:
        if (!present.contains("T1.KIN")) return;
        return check(batch("OPEN KIN ' ' T1 OLD READ\nWRITE KIF ' ' OUT ALL\n"));
      case 8:
      case 9: {
        const int frame = 1 + below(2);
        known[lastStamp].frames.insert(frame);
        return check(batch(read + "WRITE INTERGRAPH ' ' OUT" + std::to_string(frame) +
                           " ' ' OUT WRITE METRES 0.01 0.01 1 0\n"));
      }
      default:
        break;
    }
    // A colleague.
    const std::string name = below(2) == 0 ? "OUT.KIF" : "OUT.KIF.bak";
    if (kept.contains(name) || byHand.contains(name)) return;
    history.push_back("a colleague writes " + name);
    write(name, structure(model, {1}));
    present = look();
    byHand.insert(name);
  }

  // Nobody reads a word that stands there each night, nor clears a folder that grows. What was
  // typed before them stays.
  void repeatNight() {
    const int model = 1 + below(3);
    write("R1.KIF", structure(model, {1}));
    check(typed("open kin ' ' t1 new\nread kif ' ' r1 all\n"), {"T1.KIN"});
    write("R1.KIF", structure(model, {1, 2}));
    // Behind a larger model the data base becomes shorter when it is closed.
    constexpr int large = 2000;
    write("LARGE.KIF", structure(large, {1}));
    const std::string read = "READ KIF ' ' R1 ALL\n",
                      readTwice = read + "READ KIF ' ' LARGE ALL\n" + read;
    std::map<std::string, int> before;
    for (int one = 0; one < 4; ++one) {
      before = present;
      for (const std::string& commands :
           {read + "WRITE KIF ' ' OUT ALL\nOPEN KIN ' ' T1 NEW\n" + readTwice,
            "OPEN KIN ' ' T1 OLD WRITE\n" + read}) {
        const std::string told = batch(commands);
        EXPECT_TRUE(one < 3 || told.find("KEPT AS") == told.npos) << told;
        check(told);
      }
    }
    EXPECT_TRUE(std::ranges::equal(std::views::keys(before), std::views::keys(present)));
  }
};

TEST_F(RandomNights, NothingThatSomebodyHasMadeVanishes) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  unsigned first = 11, last = 18;
  if (const char* rounds = std::getenv("QUANDEL_ROUNDS"))
    std::sscanf(rounds, "%u-%u", &first, &last);
  for (unsigned round = first; round <= last && !HasFailure(); ++round) {
    random.seed(round);
    known.clear();
    present.clear();
    kept.clear();
    byHand.clear();
    history.clear();
    ASSERT_EQ(std::system("rm -rf *"), 0);
    write("R1.KIF", structure(1, {1}));
    for (int one = 0; one < 12 && !HasFailure(); ++one) night();
    if (!HasFailure()) repeatNight();
    if (HasFailure()) {
      for (const std::string& line : history) std::printf("%s\n", line.c_str());
      std::printf("round %u\n", round);
    }
  }
}

// The result cases of most analyses are numbered from 1: what was merged with the same model
// counts.
TEST_F(RandomNights, AnotherAddedAnalysisReplacesNone) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string model = structure(3, {1});
  for (const std::string name : {"A", "B", "C"}) {
    write(name + ".KIF", model);
    batch("OPEN KIN ' ' " + name + " NEW\nREAD KIF ' ' " + name + " ALL\n");
  }
  enum Way { merged, copied, inDataBase };
  const auto isNamed = [&](Way way, const std::string& other) {
    const std::string out = "WRITE KIF ' ' OUT ALL\n",
                      begin = "OPEN KIN ' ' T1 NEW\nREAD KIF ' ' A ALL\n",
                      merge = "MERGE KIF ' ' " + other + " ALL\n",
                      copy = "SET COPY SOURCE-FILE ' ' " + other +
                             " END\nSET COPY RESULTCASES ALL 2 END END\nCOPY ALL RESULTS\n";
    if (way == inDataBase) batch(begin + merge);
    const std::string told = way == inDataBase
                                 ? batch("OPEN KIN ' ' T1 OLD READ\n" + out)
                                 : batch(begin + (way == merged ? merge : copy) + out);
    return told.find("OUT.KIF IS REPLACED") != std::string::npos;
  };
  for (const Way way : {merged, copied, inDataBase}) {
    SCOPED_TRACE(way);
    ASSERT_EQ(std::system("rm -f OUT* T1*"), 0);
    EXPECT_FALSE(isNamed(way, "B"));
    EXPECT_FALSE(isNamed(way, "B"));
    EXPECT_TRUE(isNamed(way, "C"));
    for (int again = 0; again < 3; ++again) EXPECT_FALSE(isNamed(way, "C"));
  }
}

// Three analyses of one structure come through the same name in turn. Who looks at nothing but
// standard error learns once of each backup.
TEST_F(RandomNights, TheDataBaseOfEachAnalysisStays) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (int night = 1; night <= 9; ++night) {
    const std::string name(1, "ABC"[night % 3]);
    write(name + ".KIF", structure(1, {1}));
    write("run.jnl", "OPEN KIN ' ' T1 NEW\nREAD KIF ' ' " + name + " ALL\nEXIT\n");
    ASSERT_EQ(std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl >shown 2>told </dev/null"),
              0);
    EXPECT_EQ(read("told").find("T1.KIN.bak") != std::string::npos, night >= 2 && night <= 4)
        << read("told");
    present = look();
    EXPECT_EQ(std::ssize(present), std::min(night, 4));
    for (int stamp = std::max(1, night - 2); stamp <= night; ++stamp)
      EXPECT_TRUE(std::ranges::count(std::views::values(present), stamp)) << night << " " << stamp;
  }
}

// Each night the results of the day come into the data base, and all of them are written: what the
// nights before have added is in the new output, too.
TEST_F(RandomNights, ADataBaseThatGrowsIsWrittenWithoutAWord) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  write("R1.KIF", structure(3, {1}));
  batch("OPEN KIN ' ' DAY NEW\nREAD KIF ' ' R1 ALL\n");
  const std::string begin = "OPEN KIN ' ' T1 NEW\nREAD KIF ' ' R1 ALL\n";
  for (const bool isTyped : {false, true}) {
    for (const bool isCopied : {false, true}) {
      SCOPED_TRACE(std::string(isTyped ? "typed, " : "") + (isCopied ? "COPY" : "MERGE"));
      ASSERT_EQ(std::system("rm -f OUT* T1*"), 0);
      isTyped ? typed(begin) : batch(begin);
      for (int run = 2; run < 6; ++run) {
        const std::string add = isCopied ? "SET COPY SOURCE-FILE ' ' DAY END\nSET COPY RESULTCASES "
                                           "ALL " +
                                               std::to_string(run) + " END END\nCOPY ALL ALL\n"
                                         : "MERGE KIF ' ' R1 ALL\n",
                          told = batch("OPEN KIN ' ' T1 OLD WRITE\n" + add +
                                       "WRITE KIF ' ' OUT ALL\n");
        EXPECT_EQ(told.find("IS REPLACED"), told.npos) << told;
        EXPECT_FALSE(std::filesystem::exists("OUT.KIF.bak2"));
      }
    }
  }
}

// The input is cut for two nights, and reaches the output on a way. Whatever it has passed, the
// last whole output stays, and is named once; when all is whole again, no night needs a file more.
TEST_F(RandomNights, AWholeOutputStaysWhileItsInputIsCut) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string out = "WRITE KIF out/ OUT ALL\n",
                    again = "READ KIF ' ' R1 ALL\nWRITE KIF ' ' MID ALL\n";
  const struct {
    const char* what;
    std::vector<std::string> runs;  // "!": of the shell
    std::string output = "OUT.KIF";
  } ways[] = {
      {"written in between", {again, "READ KIF ' ' MID ALL\n" + out}},
      {"renamed", {again, "!mv MID.KIF IN.KIF", "READ KIF ' ' IN ALL\n" + out}},
      {"merged", {again, "READ KIF ' ' R2 ALL\nMERGE KIF ' ' MID ALL\n" + out}},
      {"copied",
       {"OPEN KIN ' ' SRC NEW\nREAD KIF ' ' R1 ALL\nOPEN KIN ' ' T1 NEW\nREAD KIF ' ' R2 ALL\n"
        "SET COPY SOURCE-FILE ' ' SRC END\nSET COPY RESULTCASES ALL 2 END END\nCOPY ALL RESULTS\n" +
        out}},
      {"read in parts, into a data base that goes on",
       {"OPEN KIN ' ' PARTS OLD WRITE\nREAD KIF ' ' R9 1 END\n",
        "OPEN KIN ' ' PARTS OLD WRITE\nREAD KIF ' ' R9 2 END\n",
        "OPEN KIN ' ' PARTS OLD READ\nWRITE KIF out/ R9 ALL\n"},
       "R7H2.KIF"},
  };
  const std::string top = card("IDENT", {2, 9, 3, 0}) +
                          card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                          card("HIERARCH", {8, 2, 7, 1, 1, 0, 1, 0}) +
                          card("HIERARCH", {8, 3, 8, 1, 1, 0, 1, 0}) + endCard();
  const auto ofType = [](double type, const std::string& text) {
    const std::string head = card("IDENT", {1, type, 3, 0});
    return head + text.substr(head.size());
  };
  for (const auto& way : ways) {
    SCOPED_TRACE(way.what);
    ASSERT_EQ(std::system("rm -rf *; mkdir out"), 0);
    int lastWhole = 0, named = 0;
    std::size_t count = 0;
    for (int night = 0; night < 16; ++night) {
      const bool isCut = night % 4 >= 2;
      const std::string whole = structure(1, {1}), cut = whole.substr(0, whole.rfind("IEND"));
      write("R1.KIF", isCut ? cut : whole);
      write("R2.KIF", whole);
      write("R9.KIF", top);
      write("R7H2.KIF", ofType(7, isCut ? cut : whole));
      write("R8H3.KIF", ofType(8, whole));
      if (night == 0) batch("OPEN KIN ' ' PARTS NEW\nREAD KIF ' ' R9 ALL\n");
      std::string told;
      for (const std::string& commands : way.runs)
        told += commands[0] != '!' ? batch(commands)
                                   : std::to_string(std::system(commands.c_str() + 1));
      if (!isCut) lastWhole = lastStamp;
      named += told.find(way.output + " IS REPLACED") != told.npos ? 1 : 0;
      std::set<int> stamps;
      std::size_t backups = 0;
      for (const auto& entry : std::filesystem::recursive_directory_iterator(".")) {
        const std::string name = entry.path().filename();
        backups += name.find(".K") != name.npos && name.find(".bak") != name.npos ? 1 : 0;
        if (entry.path().parent_path() == "./out" && name.starts_with(way.output))
          stamps.insert(stampIn(read(entry.path())));
      }
      EXPECT_TRUE(stamps.contains(lastWhole)) << "night " << night << "\n" << told;
      if (night == 11) count = backups;
      EXPECT_LE(backups, night < 11 ? backups : count) << night;
    }
    EXPECT_EQ(named, 1);
  }
}

// Run again, it would count as a READ that has failed.
TEST_F(RandomNights, AReadThatSomebodyHasEndedIsACommentOfTheJournal) {
  write("R1.KIF", structure(1, {1}));
  typed("READ KIF ' ' R1 ALL\nREAD KIF ' ' R1 END\nWRITE KIF ' ' OUT ALL\n");
  std::filesystem::rename("QUANDEL.JNL", "typed.jnl");
  std::filesystem::remove("OUT.KIF");
  batch(read("typed.jnl"));
  EXPECT_EQ(look()["OUT.KIF"], lastStamp);
}

// What a data base lacks is known also when somebody has worked on it.
TEST_F(RandomNights, AWholeOutputStaysWhenSomebodyReadsACutFile) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::string whole = structure(1, {1}),
                    out = "OPEN KIN ' ' T1 OLD READ\nWRITE KIF ' ' OUT ALL\n";
  const int stamp = lastStamp;
  write("R1.KIF", whole);
  typed("OPEN KIN ' ' T1 NEW\nREAD KIF ' ' R1 ALL\n");
  batch(out);
  const std::string later = structure(1, {1});
  write("R1.KIF", later.substr(0, later.rfind("IEND")));
  typed("OPEN KIN ' ' T1 OLD WRITE\nREAD KIF ' ' R1 ALL\n");
  for (int night = 0; night < 3; ++night) batch(out);
  EXPECT_EQ(look()["OUT.KIF"], lastStamp);
  EXPECT_EQ(look()["OUT.KIF.bak"], stamp);
}

// Two nights lack a file of what the command file reads.
TEST_F(RandomNights, AWholeOutputStaysOnlyWhileSomethingIsMissingInTheNextOnes) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const struct {
    const char* what;
    std::string commands;
    bool isMissing;  // in the output
  } cases[] = {
      {"a table that is added",
       "READ KIF ' ' R1 ALL\nREAD TIMESERIES-TABLE ' ' LATE .KIF A '' ' ' ' '\n", true},
      {"a model whose place another one takes", "READ KIF ' ' LATE ALL\nREAD KIF ' ' R1 ALL\n",
       false},
  };
  for (const auto& [what, commands, isMissing] : cases) {
    SCOPED_TRACE(what);
    ASSERT_EQ(std::system("rm -rf *"), 0);
    int named = 0, lastWhole = 0;
    for (int night = 1; night <= 7; ++night) {
      const bool isLate = night == 3 || night == 4;
      write("R1.KIF", structure(1, {1}));
      if (!isLate || !isMissing) lastWhole = lastStamp;
      write("LATE.KIF",
            isMissing ? "       0.0       1.0\n       0.5       2.0\n" : read("R1.KIF"));
      if (isLate) std::filesystem::remove("LATE.KIF");
      const std::string told = batch(commands + "WRITE KIF ' ' OUT ALL\n");
      named += told.find("OUT.KIF IS REPLACED") != told.npos ? 1 : 0;
      std::set<int> stamps;
      for (const auto& entry : std::filesystem::directory_iterator("."))
        if (entry.path().filename().string().starts_with("OUT"))
          stamps.insert(stampIn(read(entry.path())));
      EXPECT_TRUE(stamps.contains(lastWhole)) << night << "\n" << told;
      EXPECT_LE(stamps.size(), isMissing ? 3U : 2U) << night;
    }
    EXPECT_EQ(named, isMissing ? 1 : 0);
  }
}

}  // namespace
}  // namespace quandel
