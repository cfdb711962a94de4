// CHANGE and CREATE RESULT-COMBINATION in a model of three levels.
#include <map>

#include "foundation/messages/run_outcome.h"
#include "testing/file_commands.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// A model of five superelements is written to files and read anew, then changed by commands. A
// case is known to the user by number and run, but its records are stored under a reference; the
// helpers look at the records by reference, so the tests see both sides.
class CaseLevels : public FileCommands {
 protected:
  // Each with the cases 1 and 2 but for those in WITHOUT.
  void readModel(const std::vector<int>& without = {}) {
    // The last number of a case is the base of its displacements, to which the superelement's own
    // number is added: superelement 3 has 103 for case 1 and 203 for case 2. Such values tell
    // later whose results were moved.
    for (const auto& [name, text] : threeLevelFiles({{1, 1, 100}, {2, 1, 200}}, without))
      write(name, text);
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    // Reading may leave its mark on the outcome; the tests look at the exit status of their own
    // commands.
    RUNOUTCOME = {};
  }
  // Run and number of a case.
  static std::pair<float, float> address(int superelement, int reference) {
    // A missing record answers 0 and 0, which the tests take as an unused reference.
    const Numbers record = stored(superelement, "RDRESREF", {reference});
    return record.empty() ? std::pair(0.0F, 0.0F) : std::pair(record[2], record[3]);
  }
  static float displacement(int superelement, int reference) {
    const Numbers record = stored(superelement, "RVNODDIS", {reference, 1});
    return record.empty() ? 0 : record.back();
  }
  static constexpr int all[] = {1, 2, 3, 4, 5};
};

TEST_F(CaseLevels, AllMeansTheWholeModelForChange) {
  // Case 1 1 0 becomes 901 1 0 first, then 2 1 0 takes the number that has become free. Reference
  // 1 must end as 901 and reference 2 as 1; the other way round, the new number would still be
  // taken. The name goes to 901, so it needs the numbers changed before.
  const std::string numbers = "1 1 0 901 1 0 2 1 0 1 1 0 END", names = " 901 1 0 DEAD '' END";
  // One superelement lacks both: between the levels, or of the lowest one.
  const std::pair<int, std::string> cases[] = {
      {2, "ALL "}, {2, "3 1 2 END "}, {3, "ALL "}, {5, "ALL "}};
  // Every round begins with a new model, since the commands of the last one have used up the old
  // numbers.
  for (const auto& [without, choice] : cases) {
    readModel({without});
    ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER " + choice + numbers), 0) << output.text();
    ASSERT_EQ(run("CHANGE RESULTCASE-NAME " + choice + names), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
    for (const int superelement : all) {
      // It never had the cases, and the commands must not fail for that.
      if (superelement == without) continue;
      EXPECT_EQ(address(superelement, 1), std::pair(1.0F, 901.0F)) << superelement;
      EXPECT_EQ(address(superelement, 2), std::pair(1.0F, 1.0F)) << superelement;
      EXPECT_FALSE(stored(superelement, "TDRESREF", {1}).empty()) << superelement;
    }
  }
  // Numbers that are taken between the levels are taken.
  write("R5H2.KIF", levelModel(5, 2, {{7, 1, 100}}));
  (void)run("READ KIF ' ' R9 ALL");
  // The command answers 0 although it is refused, so the message and the unchanged case have to
  // show it.
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER ALL 1 1 0 7 1 0 END"), 0);
  EXPECT_TRUE(output.has("New resultcase 7 1 0, already exist in s.el. 5 1")) << output.text();
  // Superelement 4 has no case 7 and could have been changed, but the refusal holds for the whole
  // model.
  EXPECT_EQ(address(4, 1), std::pair(1.0F, 1.0F));
}

// An analysis may have results of the upper superelements alone.
TEST_F(CaseLevels, ACaseThatOnlyUpperSuperelementsHaveIsChanged) {
  // Cases remain in the superelements 1 and 2 alone.
  readModel({3, 4, 5});
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER ALL 1 1 0 901 1 0 END"), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
  for (const int superelement : {1, 2})
    EXPECT_EQ(address(superelement, 1), std::pair(1.0F, 901.0F)) << output.text();
  // Case 1 has become 901 by now, so the old number is not found again.
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER ALL 1 1 0 902 1 0 END"), 0);
  EXPECT_TRUE(output.has("Old resultcase 1 1 0, not found in s.el. 8 1")) << output.text();
}

// By a reference the results of several superelements are put together.
TEST_F(CaseLevels, AnotherCaseInOneSuperelementGetsAReferenceOfItsOwn) {
  readModel();
  // In superelement 3 alone, case 1 goes from run 1 to run 7. The others keep run 1 under
  // reference 1, so it must leave that reference and gets 3, the first behind those of the cases 1
  // and 2.
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER 3 END 1 1 0 1 7 0 END"), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
  EXPECT_EQ(address(3, 1), std::pair(0.0F, 0.0F));
  EXPECT_EQ(address(3, 3), std::pair(7.0F, 1.0F));
  // The results have moved with the case: 100 for case 1 and 3 for the superelement.
  EXPECT_EQ(displacement(3, 3), 103);
  // The second number is the reference, which has become 3; the fifth stays 1.
  EXPECT_EQ(stored(3, "RBLODCMB", {3}), (Numbers{7, 3, 0, 1, 1, 1, 0}));
  EXPECT_EQ(address(4, 1), std::pair(1.0F, 1.0F));
  EXPECT_EQ(address(1, 1), std::pair(1.0F, 1.0F)) << "the top lists both";
  EXPECT_EQ(address(1, 3), std::pair(7.0F, 1.0F));
  ASSERT_EQ(run("CREATE RESULT-COMBINATION 9 1 REAL 1 7 0 2 0 END END"), 0) << output.text();
  // Length 7, reference 4, one part: reference 3 with the factor 2.
  EXPECT_EQ(stored(3, "RDRESCMB", {4}), (Numbers{7, 4, 0, 1, 3, 2, 0}));
  // It becomes the case again that the others have, and the combination goes with it.
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER 3 END 1 7 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(address(3, 1), std::pair(1.0F, 1.0F));
  EXPECT_EQ(displacement(3, 1), 103);
  // The part is stored by reference, so it has to change from 3 to 1 with the case, or the sum
  // would point at nothing.
  EXPECT_EQ(stored(3, "RDRESCMB", {4}), (Numbers{7, 4, 0, 1, 1, 2, 0}));
  // The top must give up the reference as well, now that no superelement below uses it.
  for (const int superelement : {1, 3})
    EXPECT_EQ(address(superelement, 3), std::pair(0.0F, 0.0F)) << superelement;
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
}

TEST_F(CaseLevels, ACombinationStandsWhereverThereAreResults) {
  const std::string command = "CREATE RESULT-COMBINATION 9 1 REAL 1 1 0 1 0 2 1 0 2 0 END END";
  // Superelement 5 has no results at all. It gets no combination, and that is not an error.
  readModel({5});
  ASSERT_EQ(run(command), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
  for (const int superelement : all) {
    // Length 10, reference 3 and two parts of three numbers each: reference 1 with the factor 1,
    // reference 2 with the factor 2.
    const Numbers expected = {10, 3, 0, 2, 1, 1, 0, 2, 2, 0};
    EXPECT_EQ(stored(superelement, "RDRESCMB", {3}), superelement == 5 ? Numbers() : expected)
        << superelement;
  }
  // Superelement 2 has the first of them alone.
  readModel();
  // Case 2 is missing here, so one part of the sum has no results in superelement 2.
  write("R5H2.KIF", levelModel(5, 2, {{1, 1, 100}}));
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  ASSERT_EQ(run(command), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << "sums pass over it";
  EXPECT_TRUE(output.has("SUPERELEMENT TYPE      5, INDEX    1")) << output.text();
  // No shortened sum is stored: the combination is left out here and the exit status tells it.
  EXPECT_EQ(stored(2, "RDRESCMB", {3}), Numbers());
  // Superelement 3 has them the other way round, which ends now.
  write("R7H3.KIF", levelModel(7, 3, {{2, 1, 200}, {1, 1, 100}}));
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  ASSERT_EQ(run(command), 0) << output.text();
  // By now case 1 has reference 1 here as well. The same record is right for all, and the
  // displacements 103 and 203 show that the results went along with their cases.
  EXPECT_EQ(stored(3, "RDRESCMB", {3}), (Numbers{10, 3, 0, 2, 1, 1, 0, 2, 2, 0}));
  EXPECT_EQ(displacement(3, 1), 103);
  EXPECT_EQ(displacement(3, 2), 203);
}

// Other superelements have another analysis in run 2, or its cases in another order.
TEST_F(CaseLevels, ACaseHasOneReferenceWhateverCameBefore) {
  const auto writeFiles = [&](const std::string& prefix, const std::vector<LevelCase>& cases) {
    for (const auto& [name, text] : threeLevelFiles(cases)) write(prefix + name, text);
  };
  // T and U have the same two cases with the same results in opposite order, so that their
  // references would differ if they were taken from the files. X has a case that neither of them
  // has.
  writeFiles("T", {{1, 1, 300}, {2, 1, 400}});
  writeFiles("U", {{2, 1, 400}, {1, 1, 300}});
  writeFiles("X", {{3, 1, 500}});
  // Case 1 waits as number 8 while case 2 takes its place, since a number in use is refused. An
  // odd count of swaps has the effect of one: 300 and 400 end as 400 and 300.
  const std::string swap = "CHANGE RESULTCASE-NUMBER 1 END 1 2 0 8 2 0 2 2 0 1 2 0 8 2 0 2 2 0 END";
  using Moved = std::map<int, float>;  // by the cases of run 2
  // Each session is a list of commands for a new model and, by superelement, the values that the
  // cases of run 2 must have in the end.
  const struct {
    std::vector<std::string> commands;
    std::map<int, Moved> moved;  // by superelement
  } sessions[] = {
      {{"MERGE KIF ' ' TR9 1 END", "MERGE KIF ' ' UR9 2 END", "MERGE KIF ' ' TR9 3 END"},
       {{4, {{1, 300}, {2, 400}}}, {5, {{1, 300}, {2, 400}}}, {3, {{1, 300}, {2, 400}}}}},
      {{"MERGE KIF ' ' UR9 1 END", swap, "MERGE KIF ' ' TR9 3 2 END", swap, swap},
       {{4, {{1, 400}, {2, 300}}}, {5, {{1, 300}, {2, 400}}}, {3, {{1, 300}, {2, 400}}}}},
      {{"MERGE KIF ' ' XR9 1 END", "MERGE KIF ' ' TR9 2 3 END",
        "CHANGE RESULTCASE-NUMBER 1 END 3 2 0 2 2 0 END"},
       {{4, {{2, 500}}}, {5, {{1, 300}, {2, 400}}}, {3, {{1, 300}, {2, 400}}}}},
      {{"MERGE KIF ' ' XR9 2 END", "MERGE KIF ' ' UR9 1 END", "MERGE KIF ' ' TR9 3 END",
        "CREATE RESULT-COMBINATION 9 2 REAL 1 2 0 1 0 2 2 0 2 0 END END", swap},
       {{4, {{1, 400}, {2, 300}, {9, 1100}}},
        {5, {{3, 500}}},
        {3, {{1, 300}, {2, 400}, {9, 1100}}}}}};
  for (const auto& [commands, moved] : sessions) {
    readModel();
    for (const std::string& command : commands) ASSERT_EQ(run(command), 0) << output.text();
    // Filled by the first superelement that has a case and compared with the later ones. Both are
    // new for each session, as references need to agree within one model.
    std::map<std::pair<float, float>, int> references;
    std::map<int, std::pair<float, float>> cases;
    for (const int superelement : all) {
      Moved found;
      for (int reference = 1; reference < 20; ++reference) {
        const auto one = address(superelement, reference);
        if (one == std::pair(0.0F, 0.0F)) continue;
        // try_emplace keeps what is there, so this compares with the reference seen first. The
        // next line asks the reverse: one reference must not stand for two cases.
        EXPECT_EQ(references.try_emplace(one, reference).first->second, reference) << superelement;
        EXPECT_EQ(cases.try_emplace(reference, one).first->second, one) << superelement;
        // Without the superelement's own number the base is left, which is the same in all
        // superelements: 300, 400 or 500.
        float sum = displacement(superelement, reference) - float(superelement);
        const Numbers parts = stored(superelement, "RDRESCMB", {reference});
        if (!parts.empty()) sum = 0;
        // A combination is summed from its parts: 300 + 2 x 400 = 1100. The swap later must not
        // change it, as the parts are references; by case numbers it would become 400 + 2 x 300 =
        // 1000.
        for (std::size_t at = 4; at < parts.size(); at += 3)
          sum += parts[at + 1] * (displacement(superelement, int(parts[at])) - float(superelement));
        // The cases of run 1 and those of the top are checked for their references but not for
        // their values.
        if (one.first == 2 && superelement != 1) found[int(one.second)] = sum;
      }
      const auto expected = moved.find(superelement);
      // A superelement that the session does not list must have no case of run 2.
      EXPECT_EQ(found, expected == moved.end() ? Moved() : expected->second)
          << commands.back() << superelement;
    }
  }
}

}  // namespace
}  // namespace quandel
