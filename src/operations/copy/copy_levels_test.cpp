// COPY of models whose superelements consist of others.
#include <sstream>

#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/result_case_names.h"
#include "operations/copy/run_loads.h"
#include "platform/interrupt.h"
#include "testing/cards.h"
#include "testing/file_commands.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

// Works on models of five superelements, read from card files that the tests write. A case with
// value v gives superelement n the displacement v + n, so 104 is superelement 4 of a case with
// 100, and 204 is that of a case with 200. A displacement thus tells both from which data base and
// from which superelement it comes.
class CopyLevels : public FileCommands {
 protected:
  // Files of the same name are overwritten, so a later call decides what the next READ finds.
  void writeAll(const std::map<std::string, std::string>& files) {
    for (const auto& [name, text] : files) write(name, text);
  }
  // A data base of its own with these cases.
  void makeDataBase(const std::string& name, const std::vector<LevelCase>& cases,
                    const std::vector<int>& without = {}) {
    // The data base stays open afterwards: a test that makes several copies into the one made
    // last, and an earlier one serves as source. `without` names superelements that get a model
    // but no results.
    writeAll(threeLevelFiles(cases, without));
    ASSERT_EQ(run("OPEN KIN ' ' " + name + " NEW"), 0) << output.text();
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  }
  // 0 stands for a record that isn't there, which works as long as the cases have values other
  // than 0, like 100 + n.
  static double displacement(int superelement, int reference) {
    const std::vector<float> record = stored(superelement, "RVNODDIS", {reference, 1});
    return record.empty() ? 0 : record.back();
  }
};

TEST_F(CopyLevels, EverythingComesIntoANewDataBase) {
  makeDataBase("SOURCE", {{.number = 1, .value = 100}});
  ASSERT_EQ(run("OPEN KIN ' ' COPY NEW"), 0) << output.text();
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' SOURCE"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(run("COPY ALL ALL"), 0) << output.text();
  for (const int superelement : {1, 2, 3, 4, 5}) {
    EXPECT_EQ(displacement(superelement, 1), 100 + superelement) << output.text();
    // This coordinate is the number of the superelement, so a mesh that lands in the wrong one is
    // seen.
    EXPECT_EQ(stored(superelement, "GCOORD", {2}).at(3), superelement);
    EXPECT_EQ(stored(superelement, "BNLOAD", {1, 1}).at(7), 100);
  }
}

// Identification and hierarchy stand in either order.
TEST_F(CopyLevels, FilesOfACopyBeginLikeThoseOfItsSource) {
  // Gives the record names up to the first GCOORD, each followed by a blank. Lines that begin with
  // a blank yield an empty name and are skipped, so are first words with a minus, and repeats in a
  // row count once.
  const auto beginning = [&](const std::string& file) {
    std::istringstream text(read(file));
    std::string names;
    for (std::string line; std::getline(text, line);) {
      const std::string name = line.substr(0, line.find(' '));
      if (!name.empty() && name.find('-') == std::string::npos && !names.ends_with(name + " "))
        names += name + " ";
    }
    return names.substr(0, names.find("GCOORD"));
  };
  for (const bool isIdentFirst : {true, false}) {
    auto files = threeLevelFiles({{.number = 1}});
    std::string& top = files["R9.KIF"];
    const std::string ident = top.substr(0, top.find("HIERARCH"));
    // The identification is cut off the front and put in again before GNODE. That place was
    // counted in the uncut text, hence less the length cut.
    if (!isIdentFirst)
      top = top.substr(ident.size()).insert(top.find("GNODE") - ident.size(), ident);
    writeAll(files);
    ASSERT_EQ(run("OPEN KIN ' ' SOURCE NEW"), 0) << output.text();
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    ASSERT_EQ(run("WRITE KIF S- R9 ALL"), 0) << output.text();
    ASSERT_EQ(run("OPEN KIN ' ' COPY NEW"), 0) << output.text();
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' SOURCE"), 0) << output.text();
    ASSERT_EQ(run("COPY ALL ALL"), 0) << output.text();
    ASSERT_EQ(run("WRITE KIF C- R9 ALL"), 0) << output.text();
    const std::string expected = isIdentFirst ? "IDENT HIERARCH GNODE " : "HIERARCH IDENT GNODE ";
    EXPECT_EQ(beginning("S-R9.KIF"), expected);
    EXPECT_EQ(beginning("C-R9.KIF"), expected);
  }
}

TEST_F(CopyLevels, AReplacedCaseIsReplacedEverywhere) {
  // The data base made last is open and so is the destination: 200 comes from TONIGHT and replaces
  // the 100.
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}});
  makeDataBase("YESTERDAY", {{.number = 1, .value = 100}});
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
  ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
  for (const int superelement : {1, 2, 3, 4, 5})
    EXPECT_EQ(displacement(superelement, 1), 200 + superelement) << output.text();
}

// The parts have a time step in place of the static case already, which the top lists beside its
// own.
TEST_F(CopyLevels, ACaseOfAnotherKindIsReplacedAtTheTopToo) {
  auto files = threeLevelFiles({{.value = 200}});
  // The first number counts the words of the record with itself: 7 without attributes, 10 with
  // one, whose type 2, occurrence 1 and value 0.5 follow the number of attributes.
  const std::string isStatic = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}),
                    isTimeStep = card("RDRESREF", {10, 1, 1, 1, 1, 0, 1, 2, 1, 0.5});
  for (auto& [name, text] : files) text.replace(text.find(isStatic), isStatic.size(), isTimeStep);
  writeAll(files);
  ASSERT_EQ(run("OPEN KIN ' ' TONIGHT NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  makeDataBase("YESTERDAY", {{.value = 100}});
  // The combination points to case 1 by its reference, and has to follow when the new case gets
  // another one.
  ASSERT_EQ(run("CREATE RESULT-COMBINATION 9 1 REAL 1 1 ALL 2 0 END END"), 0) << output.text();
  for (const std::string order : {"1 1", "2 2", "3 3", "ALL"}) {
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    ASSERT_EQ(run("COPY " + order + " RESULTS"), 0) << output.text();
  }
  for (const int superelement : {1, 2, 3, 4, 5}) {
    std::map<int, double> values, sums;  // by reference, and those behind the sums
    // The new case need not keep reference 1, so references 1 to 8 are searched for values and for
    // sums.
    for (int reference = 1; reference < 9; ++reference) {
      const double value = displacement(superelement, reference);
      const auto sum = stored(superelement, "RDRESCMB", {reference});
      if (value != 0) values[reference] = value;
      if (!sum.empty()) sums[reference] = displacement(superelement, int(sum.at(4)));
    }
    // One case with a value and no second: neither has the static one stayed beside the step, nor
    // has the step come in twice.
    ASSERT_EQ(values.size(), 1U) << superelement;
    EXPECT_EQ(values.begin()->second, 200 + superelement);
    ASSERT_EQ(sums.size(), 1U) << superelement;
    EXPECT_EQ(sums.begin()->second, 200 + superelement);
  }
}

// After a change of the model the same superelements may have other references, and equal meshes.
TEST_F(CopyLevels, ResultsComeToTheSamePartOfTheModelOrNowhere) {
  // Builds the HIERARCH card of a superelement, with `changed` written over its numbers from the
  // second on. An empty `changed` gives the card as it stands in the files, which the replacement
  // below looks for. The count put in front includes itself.
  const auto hierarchy = [](int reference, std::vector<double> changed) {
    std::vector<double> numbers = threeLevels[std::size_t(reference) - 1];
    std::ranges::copy(changed, numbers.begin() + 1);
    numbers.insert(numbers.begin(), double(numbers.size() + 1));
    return card("HIERARCH", numbers);
  };
  const struct {
    std::string what;
    std::map<int, std::vector<double>> changed;  // type, index, level, transformation, parent
    bool isRefused;
  } cases[] = {{"4 and 5 have changed places", {{4, {8, 2}}, {5, {8, 1}}}, true},
               {"so has the row that they are in", {{2, {5, 2}}}, true},
               {"4 is the part of another one", {{4, {8, 1, 1, 0, 1}}}, true},
               {"the same parts, turned", {{4, {8, 1, 1, 7}}}, false}};
  for (const auto& one : cases) {
    auto files = threeLevelFiles({{.number = 1, .value = 200}});
    for (const auto& [reference, numbers] : one.changed) {
      std::string& text = files["R9.KIF"];
      const std::string former = hierarchy(reference, {});
      text.replace(text.find(former), former.size(), hierarchy(reference, numbers));
    }
    writeAll(files);
    ASSERT_EQ(run("OPEN KIN ' ' TONIGHT NEW"), 0);
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    makeDataBase("YESTERDAY", {{.number = 1, .value = 100}});
    for (const std::string order : {"ALL", "1 1"}) {
      ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
      ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
      ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
      // ALL pairs the superelements by itself and refuses when type, index or parent no longer
      // fit; a part that is merely turned still does. With 1 1 the user names the pair, so it is
      // copied regardless.
      const bool isRefused = one.isRefused && order == "ALL";
      EXPECT_EQ(run("COPY " + order + " RESULTS"), isRefused ? 1 : 0) << one.what << output.text();
      EXPECT_EQ(displacement(4, 1), isRefused ? 104 : 204) << one.what << order;
    }
  }
}

// Superelement 2 has a model alone in the source.
TEST_F(CopyLevels, NothingIsMissingWhereNeitherFileHasResults) {
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}}, {2});
  for (const bool hasResults : {false, true}) {
    makeDataBase("YESTERDAY", {{.number = 1, .value = 100}},
                 hasResults ? std::vector<int>{} : std::vector{2});
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
    ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
    EXPECT_EQ(output.has("NOT COPIED"), hasResults) << output.text();
    // In the second round superelement 2 had 102 before the copy: the replaced case goes from
    // there though nothing comes for it.
    EXPECT_EQ(displacement(2, 1), 0);
    EXPECT_EQ(displacement(4, 1), 204);
  }
}

// The source has no results of superelement 3.
TEST_F(CopyLevels, ASumThatHasLostACaseIsNamedOnce) {
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}}, {3});
  makeDataBase("YESTERDAY", {{.number = 1, .value = 100}, {.number = 2, .value = 300}});
  ASSERT_EQ(run("CREATE RESULT-COMBINATION 9 1 REAL 1 1 ALL 1 0 2 1 ALL 1 0 END END"), 0);
  // The same copy twice. At first superelement 3, called 7.1, loses case 1 and the sum there has
  // case 2 alone; the second time nothing more is lost, so nothing is told and the exit status
  // stays 0.
  for (const bool isFirst : {true, false}) {
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
    RUNOUTCOME = {};
    ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, isFirst ? 1 : 0) << output.text();
    EXPECT_EQ(output.has("Combination 9 1 of superelement 7.1 can't be worked out"), isFirst);
    EXPECT_EQ(output.has("it lacks 1 of its 2 resultcases there."), isFirst) << output.text();
    EXPECT_FALSE(output.has("superelement 8.1 can't")) << "it has the new one";
  }
  // It gets this one again, and loses the other.
  writeAll(threeLevelFiles({{.number = 1}, {.number = 2}}));
  // Overwrites one file of the set: in MIXED superelement 3 has case 1 but not case 2, while the
  // others have both.
  write("R7H3.KIF", levelModel(7, 3, {{.number = 1}}));
  ASSERT_EQ(run("OPEN KIN ' ' MIXED NEW"), 0) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  ASSERT_EQ(run("OPEN KIN ' ' YESTERDAY OLD WRITE-PERMITTED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' MIXED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
  // Case 1 is back, but case 2 is now the missing one: a new loss is told though the sum was
  // reported before.
  EXPECT_TRUE(output.has("Combination 9 1 of superelement 7.1 can't be worked out"))
      << output.text();
}

// The others have the new case under another reference before the last one gets it.
TEST_F(CopyLevels, ASumFindsACaseAgainThatComesByKeysAsATimeStep) {
  // In TONIGHT superelements 4 and 5 alone have results; in the other two data bases superelement
  // 3 has them as well.
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}}, {1, 2, 3});
  auto files = threeLevelFiles({{.number = 1, .value = 300}}, {1, 2});
  for (auto& [name, text] : files) {
    const std::string former = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
    if (const std::size_t at = text.find(former); at != text.npos)
      text.replace(at, former.size(), card("RDRESREF", {10, 1, 1, 1, 4, 0, 1, 2, 1, 0.5}));
  }
  writeAll(files);
  ASSERT_EQ(run("OPEN KIN ' ' TOMORROW NEW"), 0) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  makeDataBase("YESTERDAY", {{.number = 1, .value = 100}}, {1, 2});
  ASSERT_EQ(run("CREATE RESULT-COMBINATION 9 1 REAL 1 1 ALL 1 0 END END"), 0);
  // ALL from TONIGHT takes the old case from superelement 3, whose sum then lacks it. TOMORROW
  // comes key by key, and there the time step has to take the place of the case that went.
  for (const std::string source : {"TONIGHT", "TOMORROW"}) {
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' " + source), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    if (source == "TONIGHT") (void)run("COPY ALL RESULTS");
    for (const std::string key : {"1", "2", "3"}) {
      if (source == "TOMORROW") (void)run("COPY " + key + " " + key + " RESULTS");
    }
  }
  for (const int superelement : {3, 4, 5}) {
    std::vector<float> sum;
    for (int reference = 1; sum.empty() && reference < 9; ++reference)
      sum = stored(superelement, "RDRESCMB", {reference});
    ASSERT_EQ(sum.size(), 7U) << superelement;
    // Follows the reference in the sum, so a link left on the old case would give 0 or 200 + n.
    EXPECT_EQ(displacement(superelement, static_cast<int>(sum[4])), 300 + superelement);
  }
}

TEST_F(CopyLevels, OnePairLeavesTheResultsOfTheTopWhatTheyAre) {
  // Analysis 2, against the 1 of YESTERDAY, shows at position 4 of RDRESREF whose case the top
  // lists.
  makeDataBase("TONIGHT", {{.number = 1, .value = 200, .analysis = 2}});
  for (const bool hasOwn : {true, false}) {
    makeDataBase("YESTERDAY", {{.number = 1, .value = 100}},
                 hasOwn ? std::vector<int>{} : std::vector{1});
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
    (void)run("COPY 1 1 RESULTS");  // others have another analysis
    EXPECT_EQ(displacement(4, 1), 204) << output.text();
    EXPECT_EQ(displacement(1, 1), hasOwn ? 101 : 0);
    // With results of its own the top keeps the old case and its analysis 1; without them it just
    // lists, and takes over the 2 from superelement 4.
    EXPECT_EQ(stored(1, "RDRESREF", {1}).at(4), hasOwn ? 1 : 2) << output.text();
  }
}

// Superelement 2 has no results: all that lie below the top one get the new case.
TEST_F(CopyLevels, OldResultsOfTheTopKeepTheirName) {
  const auto make = [&](const std::string& name, const LevelCase& one) {
    makeDataBase(name, {one}, {2});
    ASSERT_EQ(run("CHANGE RESULTCASE-NAME ALL 1 1 0 " + name + " '' END"), 0) << output.text();
  };
  make("TONIGHT", {.number = 1, .value = 200, .analysis = 2});
  make("YESTERDAY", {.number = 1, .value = 100});
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
  ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
  // The three keys reach superelements 4, 5 and 3. The top isn't among them and keeps 101 with its
  // old name.
  for (const std::string key : {"1", "2", "3"}) (void)run("COPY " + key + " " + key + " RESULTS");
  for (const int superelement : {1, 3, 4, 5}) {
    const bool isOld = superelement == 1;
    EXPECT_EQ(displacement(superelement, 1), (isOld ? 100 : 200) + superelement);
    EXPECT_EQ(stored(superelement, "RDRESREF", {1}).at(4), isOld ? 1 : 2);
    CaseName name;
    EXPECT_FALSE(readCaseName(1, name));
    EXPECT_EQ(name.name, isOld ? "YESTERDAY" : "TONIGHT") << superelement;
  }
}

// The load acts in all superelements. Keys 1 to 3 are superelements 4, 5 and 3.
TEST_F(CopyLevels, OldResultsOfAReplacedLoadAreNamed) {
  using Names = std::vector<std::string>;
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}});
  for (const bool comesBefore : {true, false}) {
    makeDataBase("YESTERDAY", {{.number = 1, .value = 100}, {.number = 2, .value = 300}});
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY LOADCASES 1 1 END"), 0) << output.text();
    if (comesBefore) {
      // Replaces the load in the five superelements but no results, so those of case 1 are old
      // throughout; the empty list stands for this.
      ASSERT_EQ(run("COPY ALL LOADS"), 0) << output.text();
      ASSERT_EQ(runLoads(copyDestination).outdatedNow.size(), 1U);
      EXPECT_EQ(runLoads(copyDestination).outdatedNow.front().superelements, Names()) << "all";
    }
    ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
    // Each copy takes one superelement off the list: 8.1 is missing from the start as key 1
    // brought it, then 7.1 goes with key 3 and 8.2 with key 2. Case 2, whose load stays, doesn't
    // appear.
    for (const auto& [key, old] : {std::pair("1", Names{"8.2", "7.1", "5.1", "9.1"}),
                                   {"3", {"8.2", "5.1", "9.1"}},
                                   {"2", {"5.1", "9.1"}}}) {
      ASSERT_EQ(run("COPY " + std::string(key) + " " + key + " RESULTS"), 0) << output.text();
      ASSERT_EQ(runLoads(copyDestination).outdatedNow.size(), 1U) << key;
      EXPECT_EQ(runLoads(copyDestination).outdatedNow.front().resultCase.number, 1);
      EXPECT_EQ(runLoads(copyDestination).outdatedNow.front().superelements, old) << key;
    }
    ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
    EXPECT_TRUE(runLoads(copyDestination).outdatedNow.empty());
  }
}

// It has changed in superelement 4 alone, and the whole structure answers otherwise.
TEST_F(CopyLevels, ResultsAreOldAlsoWhereTheLoadIsTheSame) {
  using Names = std::vector<std::string>;
  const auto former = threeLevelFiles({{.value = 100}});
  auto files = threeLevelFiles({{.value = 200}});
  for (auto& [name, text] : files) {
    const std::string& before = former.at(name);
    // Joins what stands before the results in the old file to the results of the new one. So
    // superelement 4 alone has the new load, while the displacements are new in all five.
    if (name != "R8H4.KIF")
      text = before.substr(0, before.find("RDNODRES")) + text.substr(text.find("RDNODRES"));
  }
  writeAll(files);
  ASSERT_EQ(run("OPEN KIN ' ' TONIGHT NEW"), 0) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  makeDataBase("YESTERDAY", {{.value = 100}});
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
  // Key 2 is superelement 5, or 8.2, where the load is equal in both files; the others are old all
  // the same. In the second round 8.2 has the new results already and isn't listed, though the
  // record of the run was renewed.
  for (const auto& [key, old] :
       {std::pair("2", Names{"8.1", "7.1", "5.1", "9.1"}), {"3", {"8.1", "5.1", "9.1"}}}) {
    RUNLOADS = std::make_shared<RunLoadsOfFiles>();  // each in a run of its own
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY LOADCASES CLEAR 1 1 END"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES CLEAR 1 1 0 1 1 0 END"), 0) << output.text();
    ASSERT_EQ(run("COPY " + std::string(key) + " " + key + " RESULTS"), 0) << output.text();
    ASSERT_EQ(runLoads(copyDestination).outdatedNow.size(), 1U) << key;
    EXPECT_EQ(runLoads(copyDestination).outdatedNow.front().superelements, old) << key;
  }
}

// Which results are old is found in single precision; they are copied as they are.
TEST_F(CopyLevels, ResultsOutOfRangeAreComparedWithoutAWord) {
  for (const auto& [name, load] : {std::pair("TONIGHT", 200), {"YESTERDAY", 100}}) {
    // The displacements are 2e52 and 1e52, beyond the roughly 3.4e38 of single precision, hence
    // the wide cards. Comparing them must not bring up a message about the range.
    write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                        card("GCOORD", {1, 0, 0, 0}) +
                        card("BNLOAD", {1, 1, 0, 0, 1, 6, double(load), 0, 0, 0, 0, 0}) +
                        card("RDRESREF", {7, 1, 1, 1, 0, 0, 0}) +
                        card("RBLODCMB", {7, 1, 0, 1, 1, 1, 0}) +
                        wideCards(card("RVNODDIS", {6, 1, 1, 1, 0, load * 1e50})) + endCard());
    ASSERT_EQ(run("OPEN KIN ' ' " + std::string(name) + " NEW"), 0) << output.text();
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  }
  ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
  ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(run("SET COPY LOADCASES 1 1 END"), 0) << output.text();
  ASSERT_EQ(run("SET COPY RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(run("COPY 1 1 RESULTS"), 0) << output.text();
  EXPECT_FALSE(output.has("OUT OF RANGE")) << output.text();
  EXPECT_EQ(stored(1, "BNLOAD", {1, 1}).at(7), 200);
}

TEST_F(CopyLevels, AnOldCaseThatStaysInOnePairIsTold) {
  makeDataBase("TONIGHT", {{.number = 1, .value = 200}}, {4});
  makeDataBase("YESTERDAY", {{.number = 1, .value = 100}});
  for (const bool isThere : {true, false}) {
    const std::string place = isThere ? "1 1 0" : "7 1 0";
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES CLEAR 1 1 0 " + place + " END"), 0) << output.text();
    RUNOUTCOME = {};
    EXPECT_EQ(run("COPY 1 1 RESULTS"), 0) << output.text();
    // With 1 1 0 the old case stays where a new one was asked for, which sets the status to 1.
    // There is no case 7, so nothing old is left in its place. The 104 stays in both rounds.
    EXPECT_EQ(RUNOUTCOME.exitStatus, isThere ? 1 : 0) << output.text();
    EXPECT_EQ(displacement(4, 1), 104);
  }
}

// Run 2 came from two analyses: case 1 is a wave in superelements 4 and 5, a static case in 3. The
// copied wave is in 4 and 5 alone.
TEST_F(CopyLevels, WhatGoesAndWhatStaysOfAnotherAnalysisIsTold) {
  // Writes superelements 4 and 5 with their static case turned into a wave of direction 1 and
  // frequency 1. The record grows from 7 to 13 words by two attributes of three.
  const auto writeWaves = [&](const std::string& prefix, double value) {
    for (const int superelement : {4, 5}) {
      std::string text = levelModel(8, superelement, {{1, 1, value}});
      const std::string isStatic = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
      text.replace(text.find(isStatic), isStatic.size(),
                   card("RDRESREF", {13, 1, 1, 1, 1, 0, 2, 5, 1, 0.5, 7, 1, 0.25}));
      write(prefix + "R8H" + std::to_string(superelement) + ".KIF", text);
    }
  };
  // First the five superelements without results, then the files of 4 and 5 again with waves; so
  // superelement 3 has nothing in TONIGHT.
  writeAll(threeLevelFiles({{.number = 1, .value = 100}}, {1, 2, 3, 4, 5}));
  writeWaves("", 900);
  ASSERT_EQ(run("OPEN KIN ' ' TONIGHT NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  for (const std::string protection : {"ALL", "1 2 WAVE-DIRECTION 1"}) {
    makeDataBase("YESTERDAY", {{.number = 1, .value = 100}, {.number = 2, .value = 200}});
    writeWaves("T", 300);
    write("TR9.KIF", "");
    // Keys 1 and 2 bring the waves and key 3 the static case, in separate steps, so they get
    // references 3 and 4 in run 2.
    ASSERT_EQ(run("MERGE KIF ' ' TR9 1 2 END"), 0) << output.text();
    write("TR7H3.KIF", levelModel(7, 3, {{1, 1, 500}}));
    ASSERT_EQ(run("MERGE KIF ' ' TR9 3 END"), 0) << output.text();
    ASSERT_EQ(displacement(4, 3), 304);
    ASSERT_EQ(displacement(3, 4), 503) << output.text();
    ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' TONIGHT"), 0) << output.text();
    // ALL frees both cases 1 2; the other answer frees the wave alone, and the static case of
    // superelement 3 stays protected.
    ASSERT_EQ(run("SET COPY PROTECTION " + protection + " UNPROTECTED END"), 0) << output.text();
    ASSERT_EQ(run("SET COPY RESULTCASES ALL 2 END"), 0) << output.text();
    RUNOUTCOME = {};
    ASSERT_EQ(run("COPY ALL RESULTS"), 0) << output.text();
    const bool isFree = protection == "ALL";
    EXPECT_EQ(displacement(4, 3), 904) << output.text();
    // Nothing comes from the source for superelement 3, so the static case either goes with the
    // replaced wave, leaving 0, or stays as 500 + 3.
    EXPECT_EQ(displacement(3, 4), isFree ? 0 : 503) << output.text();
    EXPECT_EQ(stored(1, "RDRESREF", {4}).empty(), isFree) << "the top lists what is there";
    EXPECT_EQ(output.has("What it had in the place of the case goes."), isFree) << output.text();
    EXPECT_EQ(output.has("Another resultcase 1 2 stays there"), !isFree) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, isFree ? 0 : 1);
    EXPECT_EQ(displacement(3, 1), 103);
  }
}

// Ctrl-C when some superelements have what was asked for.
TEST_F(CopyLevels, WhatIsBrokenOffWasNeverThere) {
  makeDataBase("SOURCE", {{.number = 1, .value = 100}, {.number = 2, .value = 200}});
  makeDataBase("OLD", {{.number = 1, .value = 300}});
  // outputLine is a function pointer, so the lambda below can't capture; what it uses must be
  // static.
  static auto* const shown = SHELLSERVICES.outputLine;
  const struct {
    std::string command, breakAt;
  } cases[] = {{"COPY ALL RESULTS", "Copy to destination resultcase: 2 1 0"},
               {"COPY ALL MODEL", "Data type copied: GNODE"},
               {"COPY ALL LOADS", "Data type copied: BNLOAD"}};
  for (const bool isNamed : {true, false}) {
    for (const auto& one : cases) {
      static std::string breakAt;
      // Assigned apart from the declaration, as a static is initialised just once and would keep
      // the text of the first round.
      breakAt = one.breakAt;
      const bool ofModel = one.command == "COPY ALL MODEL";
      const std::string kind = isNamed ? "NEW" : "SCRATCH";
      ASSERT_EQ(run("OPEN KIN ' ' W " + kind), 0) << output.text();
      // R9 holds case 1 with 300 here, as the files written for OLD came last. The model command
      // starts from an empty data base instead.
      if (!ofModel) {
        ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
      }
      save();
      ASSERT_EQ(run("SET COPY SOURCE-FILE ' ' SOURCE"), 0) << output.text();
      if (!ofModel) {
        ASSERT_EQ(run("SET COPY PROTECTION ALL UNPROTECTED"), 0) << output.text();
      }
      ASSERT_EQ(run("SET COPY RESULTCASES ALL 1 END"), 0) << output.text();
      // Raises the interrupt as soon as the awaited message is shown, thus in the middle of the
      // copy, and still passes the text on.
      SHELLSERVICES.outputLine = [](int mode, int flag, std::string_view text) {
        if (text.find(breakAt) != std::string_view::npos) raiseInterrupt();
        shown(mode, flag, text);
      };
      (void)run(one.command);
      // Put back before anything else is written, or a later message with the same text would
      // break off again.
      SHELLSERVICES.outputLine = shown;
      EXPECT_TRUE(RUNOUTCOME.givesUpCommand) << output.text();
      save();
      // 304 is the value from before the copy. It is read after save(), so what was broken off
      // hasn't come in by saving either.
      EXPECT_EQ(displacement(4, 1), ofModel ? 0 : 304) << one.command << output.text();
      EXPECT_EQ(displacement(4, 2), 0) << one.command << output.text();
      EXPECT_EQ(stored(4, "GNODE", {1}).empty(), ofModel) << output.text();
      EXPECT_TRUE(stored(4, "BNLOAD", {2, 1}).empty()) << output.text();
    }
  }
  // The command given up last would otherwise weigh on the tests that follow.
  RUNOUTCOME = {};
}

}  // namespace
}  // namespace quandel
