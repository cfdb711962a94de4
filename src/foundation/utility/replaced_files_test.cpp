#include "foundation/utility/replaced_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <set>

#include "foundation/messages/message_library.h"
#include "foundation/utility/case_list.h"
#include "foundation/utility/file_opening.h"
#include "platform/word_files.h"
#include "testing/captured_output.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int unit = 31;

class ReplacedFiles : public TemporaryFolder {
 protected:
  ReplacedFiles() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    beginRun("WRITE");
  }
  static void beginRun(const std::string& command, const std::string& source = "MODEL.KIF") {
    RUNNINGOUTPUT = {.command = command, .source = source, .isUnattended = true};
    FILESOFRUN = {};
  }
  static int output(const std::string& name, const std::string& text) {
    if (const int opened = OPENRF(unit, "", name, "", "NEW", "FORMATTED"); opened != 0)
      return opened;
    EXPECT_EQ(writeLine(unit, text), 0);
    return CLOSRF(unit);
  }
  // In a run of its own.
  static void nightly(const std::string& name, const std::string& text) {
    beginRun(RUNNINGOUTPUT.command, RUNNINGOUTPUT.source);
    ASSERT_EQ(output(name, text), 0);
  }
  std::map<std::string, std::string> files() const {
    std::map<std::string, std::string> found;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      std::string text = read(entry.path());
      if (text.ends_with('\n')) text.pop_back();
      found[entry.path().filename()] = text;
    }
    return found;
  }
  using Files = std::map<std::string, std::string>;
  const CapturedOutput told;
};

TEST_F(ReplacedFiles, EachNightsOutputReplacesTheOneBeforeWithoutAWord) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const char* night : {"1", "2", "3", "4"}) nightly("R1.KIF", night);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "4"}, {"R1.KIF.bak", "3"}}));
  EXPECT_EQ(told.text(), "");
}

// A folder for each night holds the same model; one with another name may hold another one. Of
// these the first ones stay, but no disk is filled.
TEST_F(ReplacedFiles, OutputsOfDatedFoldersReplaceEachOther) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const char* form : {"/runs/2027-01-%s/R1.KIF", "/runs/202701%s/R1.KIF",
                           "/runs/%s.01.2027.KIF", "/runs/2027/01/%s/R1.KIF"}) {
    for (const char* day : {"28", "29", "30", "31"}) {
      std::string source = form;
      source.replace(source.find("%s"), 2, day);
      beginRun("WRITE", source);
      ASSERT_EQ(output("OUT", day), 0);
    }
    EXPECT_EQ(files(), (Files{{"OUT", "31"}, {"OUT.bak", "30"}})) << form;
    EXPECT_EQ(told.text(), "") << form;
    ASSERT_EQ(std::system("rm -f *"), 0);
  }
  for (const std::string project : {"2027001", "2027002", "2027003"}) {
    beginRun("WRITE", "/projects/" + project + "/R1.KIF");
    ASSERT_EQ(output("OUT", project), 0);
  }
  EXPECT_EQ(files(), (Files{{"OUT", "2027003"}, {"OUT.bak", "2027001"}, {"OUT.bak2", "2027002"}}));
  // Neither is a longer number that begins like a date.
  ASSERT_EQ(std::system("rm -f *"), 0);
  for (const std::string project : {"2027001", "202701021", "202701031", "202702011"}) {
    beginRun("WRITE", "/projects/" + project + "/R1.KIF");
    ASSERT_EQ(output("OUT", project), 0);
  }
  EXPECT_EQ(files().size(), 4U);
  for (int job = 1; job <= 20; ++job) {
    beginRun("WRITE", "/jobs/" + std::to_string(job) + "/R1.KIF");
    ASSERT_EQ(output("OUT", std::to_string(job)), 0);
  }
  EXPECT_EQ(files().size(), 10U);
  EXPECT_EQ(read("OUT.bak"), "2027001\n");
  EXPECT_EQ(read("OUT.bak9"), "19\n");
  std::string text = told.text();
  std::erase_if(text, [](char c) { return c == ' ' || c == '\n'; });
  EXPECT_NE(text.find("KEPTAS:OUT.bak8"), text.npos) << told.text();
  EXPECT_EQ(text.find("KEPTAS:OUT.bak9"), text.npos) << "what is said to be kept stays";

  // Lists of cases that are too long to be compared, as of a data base that grows each night.
  for (int night = 1; night <= 20; ++night) {
    beginRun("WRITE", "/jobs/R1.KIF");
    RUNNINGOUTPUT.model = "1";
    RUNNINGOUTPUT.cases = digestOfCases(std::to_string(night));
    ASSERT_EQ(output("LONG", std::to_string(night)), 0);
  }
  EXPECT_EQ(read("LONG.bak8"), "8\n");
  EXPECT_EQ(read("LONG.bak9"), "19\n");
  EXPECT_FALSE(std::filesystem::exists("LONG.bak10"));

  // Other models all stay.
  for (int model = 1; model <= 12; ++model) {
    beginRun("WRITE", "/jobs/R1.KIF");
    RUNNINGOUTPUT.model = std::to_string(model);
    ASSERT_EQ(output("ALL", std::to_string(model)), 0);
  }
  EXPECT_EQ(read("ALL.bak11"), "11\n");
  EXPECT_EQ(read("ALL.bak9"), "9\n");
}

// An analysis, the user's own copies, an output that was changed, one of another command or model.
TEST_F(ReplacedFiles, WhatSomebodyElseHasMadeStays) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  write("R1.KIF", "analysis");
  for (const char* night : {"1", "2", "3", "4"}) nightly("R1.KIF", night);
  const Files analysis = {{"R1.KIF", "4"}, {"R1.KIF.bak", "analysis"}, {"R1.KIF.bak2", "3"}};
  EXPECT_EQ(files(), analysis);
  EXPECT_TRUE(told.has("R1.KIF IS REPLACED")) << told.text();

  for (const char* copy : {"cp -a OUT OUT.bak", "cp OUT OUT.bak", "mv OUT OUT.bak",
                           "cp -a OUT x; mv x OUT", "echo mine >OUT", "touch -d yesterday OUT"}) {
    SCOPED_TRACE(copy);
    ASSERT_EQ(std::system("rm -f *"), 0);
    nightly("OUT", "mine");
    ASSERT_EQ(std::system(copy), 0);
    for (const char* night : {"2", "3", "4"}) nightly("OUT", night);
    const Files kept = {{"OUT", "4"}, {"OUT.bak", "mine"}, {"OUT.bak2", "3"}};
    EXPECT_EQ(files(), kept);
  }
  ASSERT_EQ(std::system("rm -f *"), 0);
  nightly("R1.KIF", "series");
  beginRun("CREATE SERIES");
  for (const char* night : {"2", "3"}) nightly("R1.KIF", night);
  beginRun("CREATE SERIES", "OTHER.KIF");
  for (const char* night : {"4", "5", "6"}) nightly("R1.KIF", night);
  EXPECT_EQ(
      files(),
      (Files{
          {"R1.KIF", "6"}, {"R1.KIF.bak", "series"}, {"R1.KIF.bak2", "3"}, {"R1.KIF.bak3", "5"}}));
}

TEST_F(ReplacedFiles, AnOutputWithResultsStaysWhenTheNewOneHasNone) {
  RUNNINGOUTPUT.hasResults = true;
  ASSERT_EQ(output("R1.KIF", "results"), 0);
  for (const char* night : {"1", "2", "3"}) nightly("R1.KIF", night);
  EXPECT_EQ(read("R1.KIF.bak"), "results\n");
  EXPECT_EQ(read("R1.KIF.bak2"), "2\n");
}

// One name for everything: R1.KIF holds another structure each day.
TEST_F(ReplacedFiles, WhatHeldAnotherModelIsNamedOnceAndStays) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const auto day = [&](const std::string& model, const std::string& text,
                       const std::string& cases = "1:1-9") {
    const std::size_t before = told.text().rfind("WARNING");
    beginRun("WRITE");
    RUNNINGOUTPUT.model = model;
    RUNNINGOUTPUT.cases = cases;
    RUNNINGOUTPUT.hasResults = !cases.empty();
    EXPECT_EQ(output("OUT", text), 0);
    return told.text().rfind("WARNING") != before;
  };
  // With a model, a new load and further results are the same one, a further element is not.
  EXPECT_FALSE(day("A", "A1"));
  EXPECT_FALSE(day("A", "A2"));
  EXPECT_FALSE(day("A", "A3", "1:1-12 2:1"));
  EXPECT_TRUE(day("A+", "A+1"));
  for (const char* text : {"A+2", "A+3", "A+4"}) EXPECT_FALSE(day("A+", text)) << told.text();
  EXPECT_EQ(files(), (Files{{"OUT", "A+4"}, {"OUT.bak", "A3"}, {"OUT.bak2", "A+3"}}));

  // Three of them each night: no file more from the third night on, and nothing is ever lost.
  ASSERT_EQ(std::system("rm -f *"), 0);
  Files before;
  for (int night = 1; night <= 6; ++night) {
    for (const std::string model : {"A", "B", "C"})
      EXPECT_EQ(day(model, model + std::to_string(night)),
                night == 1 ? model != "A" : night == 2 && model == "A");
    if (night > 3) {
      EXPECT_EQ(files().size(), before.size());
    }
    before = files();
  }
  for (const char* model : {"A", "B", "C"}) {
    const auto has = [&](int night) {
      return std::ranges::any_of(
          before, [&](const auto& file) { return file.second == model + std::to_string(night); });
    };
    EXPECT_TRUE(has(1) && has(model[0] == 'C' ? 5 : 6)) << model;
  }
}

// Two analyses on Monday, one of them on Tuesday.
TEST_F(ReplacedFiles, ABackupStaysWhenTheNextOneLacksItsResults) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const char* cases : {"1:1 2:1", "1:1", "1:1 3:1", "1:1 3:1-2"}) {
    beginRun("WRITE");
    RUNNINGOUTPUT.model = "A";
    RUNNINGOUTPUT.cases = cases;
    RUNNINGOUTPUT.hasResults = true;
    ASSERT_EQ(output("OUT", cases), 0);
  }
  EXPECT_EQ(files(),
            (Files{{"OUT", "1:1 3:1-2"}, {"OUT.bak", "1:1 2:1"}, {"OUT.bak2", "1:1 3:1"}}));
}

// What is known of two outputs decides alone whether one is an older one of the other.
TEST(Succession, NeedsAllThatTheOlderOneHad) {
  const auto facts = [](const auto& change) {
    OutputFacts output{.command = "WRITE",
                       .source = "/a/2027-01-01/R1.KIF",
                       .hasResults = true,
                       .model = "A",
                       .cases = "1:1-3",
                       .goesWith = "/a/2027-01-01.KIF",
                       .loadFiles = 1,
                       .losses = {3},  // as the model always has
                       .time = {},
                       .isKnown = true};
    change(output);
    return output;
  };
  const auto nothing = [](OutputFacts&) {};
  enum Side { older, newer, both };
  using enum Succession;
  const struct {
    const char* what;
    Side side;  // which of them is another one
    void (*change)(OutputFacts&);
    Succession expected;
  } cases[] = {
      {"the same again", both, [](OutputFacts&) {}, Whole},
      {"of a file that somebody has put there", older,
       [](OutputFacts& one) { one.isKnown = false; }, None},
      {"in front of one", newer, [](OutputFacts& one) { one.isKnown = false; }, None},
      {"put back", older, [](OutputFacts& one) { one.time += std::chrono::hours(1); }, None},
      {"another command", newer, [](OutputFacts& one) { one.command = "CREATE SERIES"; }, None},
      {"another model", newer, [](OutputFacts& one) { one.model = "B"; }, None},
      {"a report without a model", newer, [](OutputFacts& one) { one.model = one.cases = ""; },
       Whole},
      {"without results", newer, [](OutputFacts& one) { one.hasResults = false; }, None},
      {"with the first results", older, [](OutputFacts& one) { one.hasResults = false; }, Whole},
      {"one case less", newer, [](OutputFacts& one) { one.cases = "1:1-2"; }, None},
      {"one case more", older, [](OutputFacts& one) { one.cases = "1:1-2"; }, Whole},
      {"more cases than can be compared", older,
       [](OutputFacts& one) { one.cases = digestOfCases("1:1"); }, Elsewhere},
      {"a load file is missing", newer, [](OutputFacts& one) { one.loadFiles = 0; }, None},
      {"it is there again", older, [](OutputFacts& one) { one.loadFiles = 0; }, Whole},
      {"the input was cut", newer, [](OutputFacts& one) { one.losses.insert(7); }, None},
      {"it is whole again", older, [](OutputFacts& one) { one.losses.insert(7); }, Whole},
      {"nothing is lost any more", newer, [](OutputFacts& one) { one.losses = {}; }, Whole},
      {"of the next day", newer, [](OutputFacts& one) { one.source = "/a/2027-01-02/R1.KIF"; },
       Whole},
      {"of another analysis", newer, [](OutputFacts& one) { one.source = "/b/R1.KIF"; }, Elsewhere},
      {"changed by other commands", newer, [](OutputFacts& one) { one.steps = "7"; }, Elsewhere},
      {"for another file", newer, [](OutputFacts& one) { one.goesWith = "/a/GALE.KIF"; },
       Elsewhere},
      {"for one more file", newer, [](OutputFacts& one) { one.goesWith += "\t/a/GALE.KIF"; },
       Whole},
      {"for one file less", older, [](OutputFacts& one) { one.goesWith += "\t/a/GALE.KIF"; },
       Elsewhere},
      {"for that of the next day", newer,
       [](OutputFacts& one) { one.goesWith = "/a/2027-01-02.KIF"; }, Elsewhere},
      {"beside no other file", newer, [](OutputFacts& one) { one.goesWith = ""; }, Whole},
  };
  for (const auto& one : cases) {
    const OutputFacts changed = facts(one.change), usual = facts(nothing);
    EXPECT_EQ(
        successionOf(one.side == newer ? usual : changed, one.side == older ? usual : changed),
        one.expected)
        << one.what;
  }
}

// CREATE SERIES was ended, or the input was cut: the last whole one stays.
TEST_F(ReplacedFiles, AnUnfinishedFileReplacesNoWholeBackup) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  nightly("R1.KIF", "whole 1");
  nightly("R1.KIF", "whole 2");
  for (const char* part : {"part 1", "part 2", "part 3", "part 4"}) {
    beginRun("WRITE");
    RUNNINGOUTPUT.losses = {7};
    ASSERT_EQ(output("R1.KIF", part), 0);
  }
  EXPECT_TRUE(told.has("R1.KIF IS REPLACED")) << told.text();
  const Files there = files();
  EXPECT_EQ(there,
            (Files{{"R1.KIF", "part 4"}, {"R1.KIF.bak", "whole 2"}, {"R1.KIF.bak2", "part 3"}}));
  // Whole and cut ones in turn: one is named, and no night needs a file more.
  const std::string before = told.text();
  for (int week = 1; week <= 5; ++week) {
    for (const char* text : {"whole 3", "whole 4", "part 5", "part 6"}) {
      beginRun("WRITE");
      if (text[0] == 'p') RUNNINGOUTPUT.losses = {7};
      ASSERT_EQ(output("R1.KIF", text), 0);
    }
    EXPECT_EQ(files(), (Files{{"R1.KIF", "part 6"},
                              {"R1.KIF.bak", "whole 2"},
                              {"R1.KIF.bak2", "whole 4"},
                              {"R1.KIF.bak3", "part 5"}}));
  }
  EXPECT_EQ(told.text().rfind("IS REPLACED"), before.rfind("IS REPLACED")) << told.text();
}

// Models of several superelements have files of their own, and those of the lower superelements in
// common. Each night's command file writes all of them, in this order.
TEST_F(ReplacedFiles, OutputsThatShareFilesHaveABackupEach) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const auto write = [&](const std::string& names, const std::string& text) {
    for (const char name : names) {
      RUNNINGOUTPUT.goesWith = std::string(150, '/') + name;
      FilesTogether together;
      EXPECT_EQ(output(std::string(1, name), text), 0);
      EXPECT_EQ(output("PART", text), 0);
      EXPECT_EQ(together.keep(), "");
    }
  };
  for (const std::string names : {"AB", "ABA", "ABCAB"}) {
    ASSERT_EQ(std::system("rm -f *"), 0);
    Files expected;
    for (const char* night : {"1", "2", "3", "4", "5"}) {
      beginRun("WRITE");
      write(names, night);
      tellWrittenOver();
    }
    for (const char name : names)
      expected[{name}] = "5", expected[name + std::string(".bak")] = "4";
    expected["PART"] = "5", expected["PART.bak"] = "4";
    EXPECT_EQ(files(), expected) << names;
    EXPECT_FALSE(told.has("KEPT AS")) << told.text();
  }
  // One that is not written again has lost its part: that is told once, and stays.
  for (const char* night : {"6", "7", "8", "9"}) {
    beginRun("WRITE");
    write("A", night);
    EXPECT_EQ(told.has("PART IS REPLACED"), night[0] > '6') << told.text();
    tellWrittenOver();
  }
  EXPECT_EQ(read("PART.bak"), "5\n");
  EXPECT_EQ(files().size(), 10U);
  EXPECT_EQ(told.text().find("PART IS"), told.text().rfind("PART IS")) << told.text();
}

// A command writes beside its input, which has a folder for each day, and here.
TEST_F(ReplacedFiles, EachFolderHasBackupsWithItsOwnEnding) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const std::string day : {"2027-01-28", "2027-01-29", "2027-01-30"}) {
    std::filesystem::create_directory(day);
    for (const char* time : {" 1", " 2"}) {
      beginRun("CONVERT", day + "/DECK");
      FilesTogether together;
      for (const std::string& name : {day + "/LOG", std::string("OUT")})
        ASSERT_EQ(output(name, day + time), 0);
      ASSERT_EQ(together.keep(), "");
    }
    EXPECT_EQ(read(day + "/LOG.bak"), day + " 1\n");
  }
  EXPECT_EQ(read("OUT.bak"), "2027-01-30 1\n");
  EXPECT_FALSE(std::filesystem::exists("OUT.bak2"));
}

// Each night two models and a third one that only some nights have: endings that are free for all
// files of an output leave gaps between the backups of one.
TEST_F(ReplacedFiles, BackupsWithGapsDoNotGrow) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  std::size_t before = 0;
  for (int night = 1; night <= 12; ++night) {
    for (const char* names : {"ab", "bc", "a"}) {
      beginRun("WRITE");
      RUNNINGOUTPUT.model = names;
      FilesTogether together;
      for (const char* name = names; *name != 0; ++name)
        ASSERT_EQ(output({*name}, names + std::to_string(night)), 0);
      ASSERT_EQ(together.keep(), "");
    }
    if (night == 6) before = files().size();
  }
  EXPECT_EQ(files().size(), before);
}

// What READ, MERGE and COPY take has the losses of its mark as long as nobody has changed it.
TEST_F(ReplacedFiles, WhatAnInputLackedIsKnown) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  const std::set<std::uint32_t> lost = {7, 9}, nothing;
  const std::pair<const char*, std::set<std::uint32_t>> cases[] = {
      {"mv MID IN", lost},
      {"cp -a MID IN", lost},
      {"cp MID IN", nothing},
      {"mv MID IN; echo END >>IN", nothing}};
  for (const auto& [command, expected] : cases) {
    beginRun("WRITE");
    RUNNINGOUTPUT.losses = lost;
    ASSERT_EQ(output("MID", "cut"), 0);
    ASSERT_EQ(std::system(command), 0);
    noteInput("IN");
    EXPECT_EQ(FILESOFRUN.inputs.losses, expected) << command;
  }
  // A data base that goes on for years, each night with another command.
  OutputFacts dataBase{.command = "DATA BASE", .losses = lost};
  for (int command = 1; command <= 300; ++command)
    dataBase.intakes[shortDigest(std::to_string(command))] = {1, {command % 2 == 0 ? 7U : 9U}};
  noteOutput("IN", dataBase);
  const Intake all = sumOf(factsOfOutput("IN").intakes);
  EXPECT_EQ(all.losses, lost);
  EXPECT_EQ(all.loadFiles, 300);
}

// A good result is put back under its name.
TEST_F(ReplacedFiles, ABackupThatGotItsFormerNameIsSomebodys) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const char* back :
       {"mv OUT.bak OUT", "cp -a OUT.bak OUT", "mv OUT x; mv OUT.bak OUT; mv x OUT.bak",
        "mkdir good; mv OUT.bak good/; mv good/OUT.bak OUT"}) {
    SCOPED_TRACE(back);
    ASSERT_EQ(std::system("rm -rf *"), 0);
    for (const char* night : {"1", "good", "bad"}) nightly("OUT", night);
    ASSERT_EQ(std::system(back), 0);
    for (const char* night : {"4", "5", "6", "7"}) nightly("OUT", night);
    EXPECT_LE(files().size(), 4U);
    EXPECT_TRUE(
        std::ranges::any_of(files(), [](const auto& file) { return file.second == "good"; }));
  }
}

// Load steps: five files of one night, three of the later ones.
TEST_F(ReplacedFiles, OneEndingHasTheFilesOfOneOutput) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (int night = 1; night <= 6; ++night) {
    beginRun("WRITE");
    FilesTogether together;
    for (int step = 1; step <= 5; ++step) {
      const std::string name = "m.s0" + std::to_string(step);
      if (step <= 3 || night % 5 == 1) {
        ASSERT_EQ(output(name, std::to_string(night)), 0);
      } else {
        EXPECT_EQ(together.withdraw(name), night == 2);
      }
    }
    EXPECT_EQ(together.keep(), "");
    std::map<std::string, std::set<std::string>> nights;
    for (const auto& [name, text] : files()) nights[name.substr(5)].insert(text);
    for (const auto& [ending, texts] : nights) EXPECT_EQ(texts.size(), 1U) << night << ending;
    EXPECT_LE(nights.size(), 3U) << night;
    if (night > 1) {
      EXPECT_EQ(read("m.s05.bak"), "1\n");
    }
  }
}

TEST_F(ReplacedFiles, OneRunKeepsWhatWasThereBeforeIt) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  nightly("R1.KIF", "yesterday");
  beginRun("WRITE");
  for (const char* text : {"1", "2", "3"}) ASSERT_EQ(output("R1.KIF", text), 0);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "3"}, {"R1.KIF.bak", "yesterday"}}));
  EXPECT_EQ(told.text(), "");
  tellWrittenOver();
  EXPECT_TRUE(told.has("R1.KIF")) << told.text();
  RUNNINGOUTPUT.isUnattended = false;  // who types is told at once
  ASSERT_EQ(output("R1.KIF", "4"), 0);
  EXPECT_TRUE(told.has("THAT THIS RUN HAS WRITTEN BEFORE")) << told.text();
}

// ... but not what somebody has made of it meanwhile, if only another letter.
TEST_F(ReplacedFiles, AnOutputThatWasChangedDuringTheRunStays) {
  nightly("OUT", "yesterday");
  nightly("OUT", "made");
  ASSERT_EQ(std::system("printf 'MADE\\n' >OUT; touch -d '1 hour ago' OUT"), 0);
  ASSERT_EQ(output("OUT", "last"), 0);
  EXPECT_EQ(read("OUT.bak2"), "MADE\n");
}

TEST_F(ReplacedFiles, WithoutMarksTheFirstBackupStays) {
  FILESYSTEMFEATURES.marks = false;
  write("R1.KIF", "analysis");
  for (const char* night : {"1", "2", "3", "4"}) nightly("R1.KIF", night);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "4"}, {"R1.KIF.bak", "analysis"}, {"R1.KIF.bak2", "3"}}));
  // What one run has kept it does not replace.
  beginRun("WRITE");
  for (const char* other : {"of a colleague", "of another one"}) {
    write("R1.KIF", other);
    ASSERT_EQ(output("R1.KIF", "5"), 0);
  }
  FILESYSTEMFEATURES.marks = true;
  EXPECT_EQ(read("R1.KIF.bak2"), "of a colleague");
  EXPECT_EQ(read("R1.KIF.bak3"), "of another one");
}

TEST_F(ReplacedFiles, ProtectedFilesAreRefusedAlsoForTheAdministrator) {
  write("R1.KIF", "approved");
  chmod("R1.KIF", 0444);
  EXPECT_EQ(output("R1.KIF", "new"), ioReadOnly);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "approved"}}));
  ASSERT_EQ(OPENRF(unit, "", "R2.KIF", "", "NEW", "FORMATTED"), 0);
  write("R2.KIF", "approved meanwhile");
  chmod("R2.KIF", 0444);
  EXPECT_NE(CLOSRF(unit), 0);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "approved"}, {"R2.KIF", "approved meanwhile"}}));
  // A backup, too.
  nightly("OUT", "1");
  nightly("OUT", "2");
  chmod("OUT.bak", 0444);
  nightly("OUT", "3");
  EXPECT_EQ(read("OUT.bak"), "1\n");
  EXPECT_EQ(read("OUT.bak2"), "2\n");
}

TEST_F(ReplacedFiles, AColleaguesFileThatOthersMayOnlyReadIsRefused) {
  if (geteuid() != 0) GTEST_SKIP() << "for the administrator alone";
  std::filesystem::permissions(".", std::filesystem::perms::all);
  write("OUT", "approved");
  chmod("OUT", 0644);
  const pid_t child = fork();
  if (child == 0) {
    constexpr uid_t somebody = 4321;
    const bool isOther = setgid(somebody) == 0 && setuid(somebody) == 0;
    _exit(isOther && output("OUT", "new") == ioReadOnly && output("OWN", "new") == 0 ? 0 : 1);
  }
  int status = 1;
  ASSERT_EQ(waitpid(child, &status, 0), child);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(read("OUT"), "approved");
}

TEST_F(ReplacedFiles, ALinkIsWrittenWhereItPoints) {
  std::filesystem::create_directories("disk/deep");
  write("disk/deep/LARGE.KIF", "before");
  std::filesystem::create_symlink("deep/LARGE.KIF", "disk/NEXT.KIF");
  std::filesystem::create_symlink("disk/NEXT.KIF", "R1.KIF");
  std::filesystem::create_symlink("disk/deep/new.KIF", "R2.KIF");
  for (const char* name : {"R1.KIF", "R2.KIF"}) {
    ASSERT_EQ(output(name, "new"), 0);
    EXPECT_TRUE(std::filesystem::is_symlink(name));
    EXPECT_EQ(read(name), "new\n");
  }
  EXPECT_EQ(read("disk/deep/LARGE.KIF.bak"), "before");
  EXPECT_FALSE(std::filesystem::exists("R1.KIF.bak"));
  std::filesystem::create_symlink("R3.KIF", "R3.KIF");  // to itself
  EXPECT_NE(output("R3.KIF", "new"), 0);
}

// The backups of one output can be put back together.
TEST_F(ReplacedFiles, FilesThatBelongTogetherGetBackupsWithOneEnding) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  write("m.inp", "deck");
  for (const char* night : {"1", "2", "3"}) {
    beginRun("WRITE");
    FilesTogether files;
    ASSERT_EQ(output("m.cdb", night), 0);
    ASSERT_EQ(output("m.inp", night), 0);
    if (night[0] == '1') {
      ASSERT_EQ(output("m.s02", night), 0);
    }
    if (night[0] == '3') {
      EXPECT_TRUE(files.withdraw("m.s02"));
    }
    EXPECT_FALSE(files.withdraw("m.s03"));
    EXPECT_EQ(files.keep(), "");
  }
  EXPECT_EQ(files(), (Files{{"m.cdb", "3"},
                            {"m.cdb.bak2", "2"},
                            {"m.inp", "3"},
                            {"m.inp.bak", "deck"},
                            {"m.inp.bak2", "2"},
                            {"m.s02.bak2", "1"}}));
}

// ... also when one run writes them twice.
TEST_F(ReplacedFiles, FilesWrittenTwiceInOneRunGetNoBackupBesideSomebodyElses) {
  write("m.inp", "deck");
  for (const char* text : {"1", "2", "3", "4"}) {
    if (text[0] == '3') beginRun("WRITE");
    FilesTogether files;
    ASSERT_EQ(output("m.cdb", text), 0);
    ASSERT_EQ(output("m.inp", text), 0);
    EXPECT_EQ(files.keep(), "");
  }
  EXPECT_EQ(read("m.cdb.bak2"), "2\n");
  EXPECT_EQ(read("m.inp.bak2"), "2\n");
  EXPECT_EQ(read("m.inp.bak"), "deck");
}

TEST_F(ReplacedFiles, WhenABackupFailsAllIsAsBefore) {
  nightly("a", "1");
  write("b", "2");
  for (const char* taken : {"", "2", "3", "4", "5", "6", "7", "8", "9"})
    std::filesystem::create_directory(std::string("b.bak") + taken);
  // ".bak10" makes this one too long.
  const std::string longest(250, 'c');
  write(longest, "3");
  FilesTogether together;
  ASSERT_EQ(output("a", "new"), 0);
  ASSERT_EQ(output(longest, "new"), 0);
  ASSERT_EQ(output("b", "new"), 0);
  EXPECT_EQ(together.keep(), longest) << "the one that can't be kept";
  EXPECT_EQ(files()["a"], "1");
  EXPECT_FALSE(std::filesystem::exists("a.bak10"));
  EXPECT_EQ(files()["b"], "2");
  EXPECT_EQ(files()[longest], "3");
  for (const std::string& name : {std::string("a"), std::string("b"), longest})
    EXPECT_FALSE(std::filesystem::exists(name + ".part")) << name;
}

// Another program replaces the file while this one writes.
TEST_F(ReplacedFiles, WhatCameMeanwhileIsKeptToo) {
  ASSERT_EQ(OPENRF(unit, "", "OUT", "", "NEW", "FORMATTED"), 0);
  write("OUT", "of a colleague");
  ASSERT_EQ(CLOSRF(unit), 0);
  EXPECT_EQ(read("OUT.bak"), "of a colleague");
}

TEST_F(ReplacedFiles, AnUnfinishedFileOfAnotherRunIsNeverTaken) {
  for (const bool hasLocks : {true, false}) {
    FILESYSTEMFEATURES.locks = hasLocks;
    ASSERT_EQ(OPENRF(unit, "", "OUT", "", "NEW", "FORMATTED"), 0);
    ASSERT_EQ(OPENRF(unit + 1, "", "OUT", "", "NEW", "FORMATTED"), 0);
    EXPECT_EQ(writeLine(unit, "first"), 0);
    EXPECT_EQ(writeLine(unit + 1, "second"), 0);
    EXPECT_EQ(CLOSRF(unit + 1), 0);
    EXPECT_EQ(CLOSRF(unit), 0);
    EXPECT_EQ(read("OUT"), "first\n");
    // One that lost its file all the same doesn't give its name to another one.
    ASSERT_EQ(OPENRF(unit, "", "OUT", "", "NEW", "FORMATTED"), 0);
    std::filesystem::remove("OUT.part");
    write("OUT.part", "of somebody else");
    EXPECT_NE(CLOSRF(unit), 0);
    EXPECT_EQ(read("OUT"), "first\n");
    EXPECT_EQ(read("OUT.part"), "of somebody else");
    std::filesystem::remove("OUT.part");
  }
  // Without locks, one that was left behind goes after a day.
  write("OUT.part", "left");
  ASSERT_EQ(std::system("touch -d '2 days ago' OUT.part"), 0);
  ASSERT_EQ(output("OUT", "new"), 0);
  FILESYSTEMFEATURES.locks = true;
  EXPECT_FALSE(std::filesystem::exists("OUT.part"));
}

TEST_F(ReplacedFiles, TheAdministratorsOutputBelongsToTheFormerOwner) {
  if (geteuid() != 0) GTEST_SKIP() << "for the administrator alone";
  write("OUT", "of a user");
  ASSERT_EQ(chown("OUT", 4321, 1234), 0);
  chmod("OUT", 0600);
  ASSERT_EQ(output("OUT", "by night"), 0);
  struct stat facts = {};
  ASSERT_EQ(stat("OUT", &facts), 0);
  EXPECT_EQ(facts.st_uid, 4321u);
  EXPECT_EQ(facts.st_gid, 1234u);
  EXPECT_EQ(facts.st_mode & 0777, 0600u);
}

}  // namespace
}  // namespace quandel
