// COPY of result cases: their places, names, and what they replace.
#include "database/results/delete_records.h"
#include "foundation/messages/run_outcome.h"
#include "operations/copy/cases_underway.h"
#include "operations/copy/copy_test_files.h"
#include "operations/copy/result_case_names.h"

namespace quandel {
namespace {

// Holds the rows shared by the tests in which a sum has to follow a step that COPY replaces.
class ResultCopyTest : public CopyRuns {
 protected:
  // Reference 1 is a step with the number 1, reference 2 a sum with the number 9, whose RDRESCMB
  // adds up case 1 with the factor 2. The sum repeats the step's 1, 2, 1, 0.5, and its fourth
  // number is the step's plus 100: 105 for 5. When the step is replaced, these numbers show
  // whether the sum has followed.
  const Rows stepAndSum = {{"RDRESREF", {1, 1, 1, 5, 0, 1, 2, 1, 0.5}},
                           {"RVNODDIS", {1, 1, 1, 1}},
                           {"RDRESREF", {2, 1, 9, 105, 0, 1, 2, 1, 0.5}},
                           {"RDRESCMB", {2, 0, 1, 1, 2, 0}}};
};

// Source case 4 of run 1 becomes case 7 of run 3. It gets reference 2, the next one behind the
// case that is there, and its loads move behind the destination's load cases, so that the old case
// keeps its own.
TEST_F(ResultCopyTest, ResultCaseGetsNewNumbersAndItsLoads) {
  storeModels();
  for (const int superelement : {2, 3}) {
    // The arguments are load case, node and value, so load cases 1 and 2 are taken in the
    // destination before COPY.
    store(destination, superelement, {load(1, 1, 10), load(2, 1, 11)});
    store(destination, superelement, staticCase(1, 1, 1, 0.5));
    store(source, superelement, {load(1, 2, 20), load(1, 2, 21)});
    store(source, superelement, staticCase(1, 1, 1, 0.25));
    store(source, superelement, staticCase(2, 4, 1, 0.125));
  }
  // An answer is a pair of threes, first the case in the source and then its new name: 4 1 0
  // becomes 7 3 0. Source case 1 isn't named here.
  EXPECT_EQ(set("RESULTCASES 4 1 0 7 3 0 END"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination resultcase does not exist : 7 3 0")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("Superelement Type.Index : 11.1  Reference: 2")) << output.text();
  EXPECT_TRUE(output.has("Rename completed."));

  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {2}), (Numbers{2, 3, 7, 0, 0, 0}));
    // staticCase gives a node its last argument times the node number: 0.125 at node 1 and 0.25 at
    // node 2.
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 1}), (Numbers{2, 1, 1, 0.125}));
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 0.25}));
    // The source's load case 1 lies behind the two of the destination.
    EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}), (Numbers{2, 0, 1, 3, 1, 0}));
    // Two loads act on the same node, and stored returns both records in a row, seven numbers
    // each, ending in 20 and 21.
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {3, 2}),
              (Numbers{3, 1, 0, 0, 2, 6, 20, 3, 1, 0, 0, 2, 6, 21}));
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  }
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {2}), (Numbers{2, 3, 7, 0, 0, 0}))
      << "the top lists all cases";
  // COPY with ALL uses the answers up, so a second one ends with status 1 instead of adding the
  // case again.
  EXPECT_EQ(copy("ALL RESULTS"), 1) << "nothing is asked for any more";
  EXPECT_TRUE(output.has("resultcases have not been defined.")) << output.text();
}

// One mode is there and three come. The first replaces the old one, and the other two are new,
// with references 2 and 3.
TEST_F(ResultCopyTest, CaseThatIsReplacedTakesAllDescriptionsOfTheNewOne) {
  storeModels();
  // Modes of an eigenvalue analysis: the frequency belongs to the displacements.
  const auto mode = [](int reference, double frequency, double displacement) {
    // The braces below take no int variable where a double is wanted, so the reference is
    // converted first.
    const double r = reference;
    return Rows{{"RDRESREF", {r, 1, 1, 1, 0, 1, 1, r, frequency}},
                {"RVNODDIS", {r, 1, 1, displacement}}};
  };
  store(destination, 2, mode(1, 0.5, 1));
  // The old mode has velocities and the new one has none. If they stayed, one case would show
  // results of two analyses.
  store(destination, 2, {{"RVNODVEL", {1, 1, 1, 9}}});
  for (const int reference : {1, 2, 3})
    store(source, 2, mode(reference, 0.125 * reference, 10 * reference));

  // A case in the destination is protected until this is set, and COPY would leave it as it is.
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  for (const double r : {1, 2, 3}) {
    const auto at = static_cast<std::int64_t>(r);
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {at}),
              (Numbers{r, 1, 1, 1, 0, 1, 1, r, 0.125 * r}));
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {at, 1}), (Numbers{r, 1, 1, 10 * r}));
  }
  EXPECT_FALSE(output.has("inconsistent")) << "the top takes over what was replaced";
  // The frequency is 0.125 and no longer 0.5: the list at the top is renewed as well, though the
  // keys name only superelement 2.
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 1, 1, 1, 0, 1, 1, 1, 0.125}));
  EXPECT_EQ(stored(destination, 2, "RVNODVEL", {1, 1}), Numbers()) << "the new one has none";
  // GTXT73 takes no superelement and reads from the selected one, so the selection has to come
  // first.
  ASSERT_FALSE(useSuperelement(destination, 2));
  std::string name;
  std::vector<std::string> lines;
  int names = 0, count = 0;
  // The description of mode 3 holds its frequency as text: 3 times 0.125 is 0.375.
  EXPECT_EQ(GTXT73("TDRESREF", std::array{3}, 1, name, names, 4, lines, count), 0);
  EXPECT_EQ(name, "EIGENVALUE     3");
  EXPECT_EQ(lines, std::vector<std::string>{"FREQUENCY  0.37500000E+00"});
}

// Superelement 2 of the source has other kinds of results and fewer nodes with any; 3 has none.
TEST_F(ResultCopyTest, ReplacedCaseGoesWhole) {
  // In the destination case 7 has two nodes, velocities and a WDRESREF record, in the source one
  // node alone. What the new case doesn't overwrite has to be deleted, or the case would be half
  // old.
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, {{"RDRESREF", {1, 1, 7, 0, 1, 0}}});  // complex
    store(destination, superelement, {{"RVNODDIS", {1, 1, 1, 0.5, 5}}, {"RVNODDIS", {1, 2, 1, 1}}});
    store(destination, superelement,
          {{"RVNODVEL", {1, 2, 1, 9}}, {"WDRESREF", {1, 0, 1, 1, 4, 30}}});
    store(destination, superelement, staticCase(2, 8, 2, 0.75));
    store(destination, superelement,
          {{"RDRESREF", {3, 1, 50, 100, 0, 0}}, {"RDRESCMB", {3, 0, 1, 1, 2, 0}}});
  }
  // The source has the case under reference 4. It has to land under 1, where the old one was.
  store(source, 2, {{"RDRESREF", {4, 1, 7, 0, 0, 0}}, {"RVNODDIS", {4, 1, 1, 0.25}}});
  // Lifting the protection of this one case is enough, as no other is replaced.
  EXPECT_EQ(set("PROTECTION 7 1 0 UNPROTECTED END"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 2}), Numbers()) << superelement;
    EXPECT_EQ(stored(destination, superelement, "RVNODVEL", {1, 2}), Numbers()) << superelement;
    EXPECT_EQ(stored(destination, superelement, "WDRESREF", {1}), Numbers()) << superelement;
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 1.5}));
    // The combination goes on naming reference 1, also in superelement 3, where no case is left
    // under it.
    EXPECT_EQ(stored(destination, superelement, "RDRESCMB", {3}), (Numbers{3, 0, 1, 1, 2, 0}));
  }
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {1}), Numbers()) << "the source has none there";
}

// In the last superelement the source has records that can't be stored.
TEST_F(ResultCopyTest, CaseThatCannotBeCopiedLeavesWhatItShouldReplace) {
  // Superelement 2 has had its turn when superelement 3 fails, so its old cases have to come back.
  // The checks for 2 matter as much as those for 3.
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, staticCase(1, 7, 1, 0.5));
    store(destination, superelement, staticCase(2, 8, 1, 0.75));
    store(source, superelement, staticCase(1, 7, 1, 0.25));
    // Case 8 comes without displacements, so new values can't hide that the old ones were lost.
    store(source, superelement, {{"RDRESREF", {2, 1, 8, 0, 0, 0}}});
  }
  ASSERT_FALSE(useSuperelement(source, 3));
  // The table for RVNODACC is set up by hand and not through store. COPY stops at it, as the
  // message about its NREF below shows.
  ASSERT_EQ(PTAB73("RVNODACC", std::array{0, 0, 0}, 1), 0);
  ASSERT_EQ(storeNumbers("RVNODACC", {5, 1, 1, 1, 9}), 0);
  ASSERT_GE(PSEL73(3), 0);
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  // Source case 7 is asked for twice: it replaces 7 and also becomes the new case 9. A failure has
  // to undo the replacement as well as the addition.
  EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 8 1 0 8 1 0 7 1 0 9 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), -1) << output.text();
  EXPECT_TRUE(output.has("Illegal NREF specified for RVNODACC")) << output.text();
  for (const int each : {2, 3}) {
    EXPECT_EQ(stored(destination, each, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
    // The destination's value is 0.5; with 0.25 the source's case would have stayed.
    EXPECT_EQ(stored(destination, each, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5})) << each;
    EXPECT_EQ(stored(destination, each, "RVNODDIS", {1, 2}), (Numbers{1, 2, 1, 1})) << each;
    EXPECT_EQ(stored(destination, each, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 1.5})) << each;
    // Case 9 would have had reference 3, the next one behind the two old cases.
    EXPECT_EQ(stored(destination, each, "RDRESREF", {3}), Numbers()) << "neither is the new one";
  }
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
}

// Each superelement is searched for the number and run of a case. In the destination a reference
// then means the same case in both: 9 comes first in the answers and gets 1, 6 gets 2.
TEST_F(ResultCopyTest, CasesAreFoundUnderWhateverReferenceASuperelementHasThem) {
  storeModels();
  // Only superelement 3 has case 6, under the reference that case 9 has in the other one.
  store(source, 2, staticCase(1, 5, 1, 0.5));
  // Reference 2 is case 9 here and case 6 in superelement 3. If this reference were used for both,
  // 6.5 would be copied as case 9.
  store(source, 2, staticCase(2, 9, 1, 0.25));
  store(source, 3, staticCase(1, 5, 1, 5.5));
  store(source, 3, staticCase(2, 6, 1, 6.5));
  store(source, 3, staticCase(3, 9, 1, 9.5));
  EXPECT_EQ(set("RESULTCASES 9 1 0 9 1 0 6 1 0 6 1 0 END"), 0) << output.text();
  EXPECT_FALSE(output.has("not unique")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 9.5}));
  // Reference 2 now belongs to case 6, which superelement 2 lacks, so its place stays empty.
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), Numbers());
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {2, 1}), (Numbers{2, 1, 1, 6.5}));
}

// The source's top superelement has the hierarchy alone, or lists the cases of the others, too.
TEST_F(ResultCopyTest, SuperelementsThatGetNothingLoseTheReplacedCase) {
  storeModels();
  store(destination, 1, model());
  for (const int superelement : {1, 2, 3}) {
    store(destination, superelement, staticCase(1, 7, 1, 0.5));
    store(destination, superelement, staticCase(2, 8, 1, 0.75));
  }
  for (const int superelement : {2, 3}) {
    store(source, superelement, staticCase(1, 7, 1, 0.25));
    store(source, superelement, staticCase(2, 8, 1, 0.125));
  }
  // In the first pass the source's top has no cases, in the second it lists 7 and 8 without
  // displacements. Either way the top gets none, and its old ones for the replaced case have to
  // go.
  for (const std::string number : {"7", "8"}) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES " + number + " 1 0 " + number + " 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
    EXPECT_TRUE(output.has("What it had in the place of the case goes.")) << output.text();
    const int reference = number == "7" ? 1 : 2;
    EXPECT_EQ(stored(destination, 1, "RVNODDIS", {reference, 1}), Numbers());
    // Case 8 keeps its displacements at the top in the first pass and loses them in the second,
    // when it is the one replaced.
    EXPECT_EQ(stored(destination, 1, "RVNODDIS", {2, 1}).empty(), reference == 2);
    EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
    if (number == "8") break;
    // These rows have to come between the passes. Stored before the loop, they would make both
    // passes alike.
    store(source, 1, model());
    store(source, 1, {{"RDRESREF", {1, 1, 7, 0, 0, 0}}, {"RDRESREF", {2, 1, 8, 0, 0, 0}}});
  }
}

// Superelements were merged one after the other: 3 has case 7 under another reference, and another
// case under that of case 7.
TEST_F(ResultCopyTest, NoOtherCaseGivesWayWhereReferencesDiffer) {
  // First case 7 is under reference 1 in superelement 2 and under 4 in superelement 3, and has to
  // end under 1 in both. Then reference 5 is case 9 in one and case 10 in the other, and replacing
  // 9 must not cost case 10 its results.
  storeModels();
  store(destination, 2, staticCase(1, 7, 1, 0.5));
  store(destination, 3, staticCase(4, 7, 1, 0.5));
  for (const int superelement : {2, 3}) store(source, superelement, staticCase(1, 7, 1, 0.25));
  const auto replace = [&](int status) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), status) << output.text();
  };
  replace(0);
  for (const int superelement : {2, 3})
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {4}), Numbers()) << "it would be there twice";

  store(destination, 2, staticCase(5, 9, 1, 0.5));
  store(destination, 3, staticCase(5, 10, 1, 0.75));
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  // Case 9 has reference 5, which is case 10 in superelement 3. COPY reports this, returns 0 and
  // leaves case 9 with its old 0.5.
  EXPECT_EQ(set("RESULTCASES 7 1 0 9 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("another case under its reference, 5")) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {5, 1}), (Numbers{5, 1, 1, 0.5}));
  // Case 10 has moved from 5 to 6 with its value 0.75, so reference 5 now stands for case 9 alone.
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {6, 1}), (Numbers{6, 1, 1, 0.75}))
      << "it has a reference of its own from now on";
}

// The file is a mixture when an old case can't come back: nothing of the command may be saved.
TEST_F(ResultCopyTest, ACaseThatCannotComeBackEndsTheCommand) {
  storeModels();
  store(destination, 2, staticCase(1, 7, 1, 0.5));
  CasesUnderway cases(resultCasePortion, {{.reference = 1, .wave = 1}}, 1, nullptr);
  // Room has to be made while the file is open; only then is there an old case that settle must
  // bring back.
  ASSERT_EQ(cases.makeRoom(0, 2, true), CasesUnderway::Room::Made);
  cases.noteFailed(0);
  // The file is closed between the failure and settle, so the old case can't be written again.
  files.close();
  EXPECT_FALSE(cases.settle());
  EXPECT_TRUE(RUNOUTCOME.givesUpCommand);
}

// Modes come beside those that are there, and no two take one place.
TEST_F(ResultCopyTest, EachModeHasItsPlace) {
  const auto mode = [](int reference, int run, int number) {
    const double r = reference;
    return Row{"RDRESREF", {r, double(run), 9, 1, 0, 1, 1, double(number), 0.5}};
  };
  storeModels();
  store(destination, 2, {mode(1, 1, 1)});
  // Mode 2 has the same reference in the source as mode 1 in the destination, and must not replace
  // it: the eighth number tells modes apart.
  store(source, 2, {mode(1, 1, 2), mode(2, 1, 3)});
  store(destination, 3, {{"RDRESREF", {2, 1, 8, 1, 0, 0}}});  // that any mode of case 8 replaces
  // The two modes come from runs 1 and 2, and ALL 1 puts both into run 1. The first takes the old
  // entry's reference 2, the second needs one of its own.
  store(source, 3, {{"RDRESREF", {3, 1, 8, 1, 0, 1, 1, 1, 0.5}}});
  store(source, 3, {{"RDRESREF", {4, 2, 8, 1, 0, 1, 1, 2, 0.5}}});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  // Reference 2 is taken by superelement 3, so the new modes 2 and 3 get references 3 and 4, which
  // makes the mode r - 1. Reference 1 keeps mode 1.
  for (const int r : {1, 3, 4})
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {r}), mode(r, 1, r == 1 ? 1 : r - 1).numbers);
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {2}), (Numbers{2, 1, 8, 1, 0, 1, 1, 1, 0.5}));
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {5}), (Numbers{5, 1, 8, 1, 0, 1, 1, 2, 0.5}));
}

// Sum 3 adds up cases 1 and 2. After the first COPY their times are 1.5 and 1, and the sum has no
// time: 100 with 10, 9, 0, where 9 is its own number. After the second both are 1.5, and it is 104
// with that time.
TEST_F(ResultCopyTest, ASumHasTheTimeThatItsCasesHaveNow) {
  const auto step = [](double r, double time) {
    return Rows{{"RDRESREF", {r, 1, r, 4, 0, 1, 2, 1, time}}, {"RVNODDIS", {r, 1, 1, time}}};
  };
  storeModels();
  for (const int reference : {1, 2}) {
    store(destination, 2, step(reference, 1));
    store(source, 2, step(reference, 1.5));
  }
  // The last two numbers, 7 and 1.25, don't agree with the 1 and 1 of case 5, which this sum adds
  // up. As case 5 isn't replaced, the record has to stay as it is.
  const Numbers ofAnotherProgram = {4, 1, 8, 104, 0, 1, 2, 7, 1.25};
  store(destination, 2, step(5, 1));
  store(destination, 2,
        {{"RDRESREF", {3, 1, 9, 104, 0, 1, 2, 1, 1}},
         {"RDRESCMB", {3, 0, 2, 1, 1, 0, 2, 1, 0}},
         {"RDRESREF", ofAnotherProgram},
         {"RDRESCMB", {4, 0, 1, 5, 1, 0}}});
  for (const auto& [number, sum] : {std::pair("1", Numbers{3, 1, 9, 100, 0, 1, 10, 9, 0}),
                                    {"2", {3, 1, 9, 104, 0, 1, 2, 1, 1.5}}}) {
    const std::string one = std::string(number) + " 1 0 ";
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES " + one + one + "END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {3}), sum) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {4}), ofAnotherProgram);
  }
}

// A static case in the place of a time step: the record of each sum gets shorter.
TEST_F(ResultCopyTest, AllSumsOfAReplacedCaseAreRenewed) {
  // The sixth number counts the groups of three behind it: 2 for 5, 1, 45 and 6, 1, 3. A static
  // case has none, so a sum with one in it can't keep the groups of the old step.
  storeModels();
  for (const int superelement : {2, 3}) {
    for (const double r : {1, 2}) {
      store(destination, superelement,
            {{"RDRESREF", {r, 1, r, 6, 0, 2, 5, 1, 45, 6, 1, 3}}, {"RVNODDIS", {r, 1, 1, r}}});
    }
    // Three sums add up the same two cases, so renewing the first one found is not enough.
    for (const double r : {3, 4, 5})
      store(destination, superelement,
            {{"RDRESREF", {r, 1, r, 106, 0, 2, 5, 1, 45, 6, 1, 3}},
             {"RDRESCMB", {r, 0, 2, 1, 1, 0, 2, 1, 0}}});
    // To this one a user gave a load parameter.
    store(destination, superelement,
          {{"RDRESREF", {6, 1, 6, 106, 0, 3, 5, 1, 45, 6, 1, 3, 4, 1, 2.5}},
           {"RDRESCMB", {6, 0, 1, 1, 2, 0}}});
    store(source, superelement, staticCase(1, 1, 1, 0.25));
  }
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  // The old groups give way to a single one of 10, the sum's number and 0. The record shrinks from
  // twelve numbers to nine, and the comparison would show any left behind.
  for (const int superelement : {1, 2, 3}) {  // the top lists them
    for (const double r : {3, 4, 5})
      EXPECT_EQ(stored(destination, superelement, "RDRESREF", {std::int64_t(r)}),
                (Numbers{r, 1, r, 100, 0, 1, 10, r, 0}))
          << superelement << output.text();
    // Of the three groups only the user's 4, 1, 2.5 stays, and the count goes from 3 to 1.
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {6}),
              (Numbers{6, 1, 6, 100, 0, 1, 4, 1, 2.5}));
  }
}

// Behind the first COPY the other superelement has the old case under a reference of its own.
TEST_F(ResultCopyTest, SumsFollowACaseThatComesByKeys) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, stepAndSum);
    store(source, superelement, staticCase(1, 1, 1, 0.25));
  }
  // Keys 1 and 2 stand for superelements 2 and 3. The answers are given again before each COPY.
  for (const std::string key : {"1", "2"}) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy(key + " " + key + " RESULTS"), 0) << output.text();
    EXPECT_FALSE(output.has("can't be worked out")) << output.text();
  }
  for (const int superelement : {2, 3}) {
    Numbers sum;
    int reference = 1;  // settled anew by each COPY
    // The search begins at 2, as reference 1 is the case itself. If no sum turns up below 9, it
    // stays empty and the comparison fails.
    while (sum.empty() && ++reference < 9)
      sum = stored(destination, superelement, "RDRESREF", {reference});
    const double r = reference;
    // A static case has no step to pass on, so 105 has become 100 and the group is gone. The
    // factor 2 for case 1 stays.
    EXPECT_EQ(sum, (Numbers{r, 1, 9, 100, 0, 0})) << superelement;
    EXPECT_EQ(stored(destination, superelement, "RDRESCMB", {reference}),
              (Numbers{r, 0, 1, 1, 2, 0}));
  }
}

// A case is replaced in each superelement, also by one with the number of another step.
TEST_F(ResultCopyTest, AnotherStepComesByKeysInThePlaceOfTheFormerOne) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, stepAndSum);
    // Number and run are those of the old step, but the last two numbers are 4 and 0.75. It has to
    // replace the old step and not come beside it.
    store(source, superelement,
          {{"RDRESREF", {1, 1, 1, 5, 0, 1, 2, 4, 0.75}}, {"RVNODDIS", {1, 1, 1, 0.25}}});
  }
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  // One set of answers serves both commands: a COPY by keys doesn't use them up as ALL does.
  for (const std::string key : {"1", "2"})
    EXPECT_EQ(copy(key + " " + key + " RESULTS"), 0) << output.text();
  for (const int superelement : {2, 3}) {
    std::vector<Numbers> cases;
    for (int reference = 1; reference < 9; ++reference) {
      const Numbers one = stored(destination, superelement, "RDRESREF", {reference});
      // Reference and run are cut off, so that the comparison rests on the cases alone.
      if (!one.empty()) cases.emplace_back(one.begin() + 2, one.end());
    }
    // A step left over would make three entries. The sum has taken over 4 and 0.75.
    EXPECT_EQ(cases, (std::vector<Numbers>{{1, 5, 0, 1, 2, 4, 0.75}, {9, 105, 0, 1, 2, 4, 0.75}}))
        << superelement;
  }
}

// The source lacks the case in one superelement at first.
TEST_F(ResultCopyTest, ASumFindsItsCaseAgain) {
  // First superelement 2 alone gets the case. Then ALL takes the old one from superelement 3,
  // where the source has none, and its sum stands without a case. At last the source has it there,
  // too, and the sum has to add it up again.
  storeModels();
  for (const int superelement : {2, 3}) store(destination, superelement, stepAndSum);
  store(source, 2, staticCase(1, 1, 1, 0.25));
  const auto replace = [&](const std::string& what) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy(what + " RESULTS"), 0) << output.text();
  };
  replace("1 1");
  replace("ALL");
  EXPECT_TRUE(output.has("can't be worked out")) << output.text();
  store(source, 3, staticCase(1, 1, 1, 0.25));
  replace("ALL");
  for (const int superelement : {2, 3}) {
    Numbers sum;
    int reference = 0;  // settled anew by each COPY
    while (sum.empty() && ++reference < 9)
      sum = stored(destination, superelement, "RDRESCMB", {reference});
    // This has to end the test, as sum[3] is read next.
    ASSERT_EQ(sum.size(), 6U) << superelement;
    // The fourth number of RDRESCMB is the reference of the case added up. The last check follows
    // it to see that it is case 1.
    const auto part = static_cast<int>(sum[3]);
    const double r = reference, one = part;
    EXPECT_EQ(sum, (Numbers{r, 0, 1, one, 2, 0}));
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {reference}),
              (Numbers{r, 1, 9, 100, 0, 0}));
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {part}), (Numbers{one, 1, 1, 0, 0, 0}))
        << superelement;
  }
}

// Its level then was that of the case, which another superelement without sums still has.
TEST_F(ResultCopyTest, ASumFollowsACaseThatItHasLackedForANight) {
  storeModels();
  const auto caseOfLevel = [](double level) {
    return Rows{{"RDRESREF", {1, 1, 1, 4, 0, 1, 4, 1, level}}, {"RVNODDIS", {1, 1, 1, level}}};
  };
  for (const int superelement : {2, 3}) store(destination, superelement, caseOfLevel(1));
  store(destination, 3,
        {{"RDRESREF", {2, 1, 9, 104, 0, 1, 4, 1, 1}}, {"RDRESCMB", {2, 0, 1, 1, 1, 0}}});
  // The source gets its superelements one per pass. In the first, superelement 3 loses the old
  // case, and its sum stays with level 1. The second brings the case with level 3, which the sum
  // has to take over.
  for (const int superelement : {2, 3}) {
    store(source, superelement, caseOfLevel(3));
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  }
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {2}), (Numbers{2, 1, 9, 104, 0, 1, 4, 1, 3}));
}

// Other programs write them; they are copied with ALL.
TEST_F(ResultCopyTest, ASumOfSumsStaysOne) {
  // Case 3 adds up case 2, which adds up case 1. The source brings 1 and 2 with the time 1.5, and
  // 3 has to get it through case 2.
  storeModels();
  for (const auto& [file, time] : {std::pair(destination, 1.0), {source, 1.5}}) {
    store(file, 2,
          {{"RDRESREF", {1, 1, 1, 4, 0, 1, 2, 1, time}},
           {"RVNODDIS", {1, 1, 1, time}},
           {"RDRESREF", {2, 1, 2, 104, 0, 1, 2, 1, time}},
           {"RDRESCMB", {2, 0, 1, 1, 2, 0}}});
  }
  store(destination, 2,
        {{"RDRESREF", {3, 1, 3, 104, 0, 1, 2, 1, 1}}, {"RDRESCMB", {3, 0, 1, 2, 1, 0}}});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3}), (Numbers{3, 1, 3, 104, 0, 1, 2, 1, 1.5}));
}

// A combination names its cases by reference, so it can come along only where they keep the same
// ones. That holds in the empty destination, and no longer when run 7 goes behind run 1.
TEST_F(ResultCopyTest, CombinationIsCopiedWhenItsCasesKeepTheirReferences) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(source, superelement, staticCase(1, 1, 1, 0.25));
    store(source, superelement,
          {{"RDRESREF", {2, 1, 50, 100, 0, 0}}, {"RDRESCMB", {2, 0, 1, 1, 2, 0}}});
  }
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_FALSE(output.has("cannot copy:")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESCMB", {2}), (Numbers{2, 0, 1, 1, 2, 0}));

  // Behind the two that are there now case 1 would become 3.
  EXPECT_EQ(set("RESULTCASES ALL 7 END"), 0) << output.text();
  // Only the combination is refused. Case 1 still comes, as reference 3 of run 7.
  EXPECT_TRUE(output.has("cannot copy: 50 1 0")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3}), (Numbers{3, 7, 1, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {4}), Numbers());
}

// In superelement 3 of the source the two cases have each other's reference.
TEST_F(ResultCopyTest, ACombinationNeedsItsCasesUnderTheirReferences) {
  storeModels();
  for (const int superelement : {2, 3}) {
    // Superelement 2 has case 1 under reference 1, superelement 3 under 2. The other case gets 3 -
    // first, which turns 1 into 2 and 2 into 1.
    const int first = superelement == 2 ? 1 : 2;
    store(source, superelement, staticCase(first, 1, 1, 0.25));
    store(source, superelement, staticCase(3 - first, 2, 1, 0.5));
    store(source, superelement,
          {{"RDRESREF", {3, 1, 50, 100, 0, 0}},
           {"RDRESCMB", {3, 0, 2, double(first), 2, 0, double(3 - first), 5, 0}}});
  }
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("The cases of the combination get other references.")) << output.text();
  // Case 1 has moved from reference 2 to 1 here. The combination as it stands, twice reference 2
  // and five times reference 1, would now weight the wrong cases, so it has to be missing.
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {1, 1}).back(), 0.25);
  EXPECT_EQ(stored(destination, 3, "RDRESCMB", {3}), Numbers());
}

// Nodes 1, 2 and 4 exist in both models.
TEST_F(ResultCopyTest, ResultsOfANodeBetweenOthersThatIsMissingAreTold) {
  storeModels();
  for (const int file : {source, destination})
    store(file, 2, {{"GNODE", {104, 4, 6, 123456}}, {"GCOORD", {4, 1, 1, 0}}});
  store(source, 2, staticCase(1, 1, 1, 0.25));
  // Node 3 has results and is in neither model. As node 4 behind it exists, comparing the highest
  // numbers would not find the gap.
  for (const double node : {3, 4}) store(source, 2, {{"RVNODDIS", {1, node, 1, 0.25 * node}}});
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("RVNODDIS: NODES THAT DO NOT EXIST: 1. THE FIRST ONE IS 3"))
      << output.text();
}

// The destination has a case under the reference of the one that the combination adds up: first a
// protected one, then several that can't be told apart from it.
TEST_F(ResultCopyTest, ACombinationNeverAddsUpOtherCases) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(source, 2, {{"RDRESREF", {2, 1, 50, 100, 0, 0}}, {"RDRESCMB", {2, 0, 1, 1, 2, 0}}});
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  // While the old case is protected, reference 1 keeps its 0.5, and the combination would add up
  // that instead of the source's 0.25. Without protection the case is replaced, and the
  // combination comes with it.
  for (const bool isProtected : {true, false}) {
    EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    if (!isProtected) {
      EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    }
    // RUNOUTCOME outlives a command, so it is emptied for the exit status below to come from this
    // COPY.
    RUNOUTCOME = {};
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
    // COPY returns 0 in both passes; what was left out shows in the exit status.
    EXPECT_EQ(RUNOUTCOME.exitStatus, isProtected ? 1 : 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDRESCMB", {2}).empty(), isProtected) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {2}).empty(), isProtected);
  }
  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(destination, superelement));
  for (const int reference : {1, 2})
    ASSERT_GE(DREC73("RDRESREF", released, std::array{reference}, 1), 0);
  ASSERT_GE(DREC73("RDRESCMB", released, std::array{2}, 1), 0);
  // Both entries have number 1 and run 1 and differ in the eighth number, so the name 1 1 0 fits
  // two cases.
  for (const double step : {1, 2})
    store(destination, 2, {{"RDRESREF", {step, 1, 1, 1, 0, 1, 2, step, 0.5}}});
  store(source, 2, {{"RDRESREF", {3, 1, 51, 100, 0, 0}}, {"RDRESCMB", {3, 0, 1, 1, 2, 0}}});
  EXPECT_NE(set("RESULTCASES ALL 1 END"), -1) << output.text();
  EXPECT_TRUE(output.has("is not unique  : 1 1 0")) << output.text();
  (void)copy("ALL RESULTS");
  EXPECT_EQ(stored(destination, 2, "RDRESCMB", {3}), Numbers()) << output.text();
}

// Names have to follow when references and numbers change: result case 1 becomes 3, case 2 becomes
// 4, and load case 1 becomes 2, as the destination has a load case 1.
TEST_F(ResultCopyTest, NamesGoWithTheirCases) {
  storeModels();
  const auto name = [](int file, int superelement, std::string_view group, int reference) {
    CaseName found;
    EXPECT_FALSE(useSuperelement(file, superelement));
    EXPECT_FALSE(readCaseName(reference, found, group));
    return found.name;
  };
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, {load(1, 1, 10)});
  // This comes right before PTXT73, which takes no superelement and writes to the selected one.
  store(source, 2, {load(1, 1, 20)});
  for (const auto& [group, text] : {std::pair{"TDRESREF", "STILL WATER"}, {"TDLOAD", "WEIGHT"}})
    ASSERT_EQ(PTXT73(group, std::array{1}, 1, text, 1, {}, 0), 0);
  ASSERT_GE(PSEL73(2), 0);
  // Case 2 has its name at the top alone.
  store(source, 2, staticCase(2, 2, 1, 0.25));
  // The top has case 2 under reference 9, superelement 2 has it under 2. Its name can be found
  // only through number and run.
  store(source, 1, {{"RDRESREF", {9, 1, 2, 0, 0, 0}}});
  ASSERT_EQ(PTXT73("TDRESREF", std::array{9}, 1, "SWELL", 1, {}, 0), 0);
  ASSERT_GE(PSEL73(1), 0);
  EXPECT_EQ(set("RESULTCASES 1 1 0 3 1 0 2 1 0 4 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  for (const int superelement : {1, 2})
    EXPECT_EQ(name(destination, superelement, "TDRESREF", 2), "SWELL") << superelement;
  EXPECT_EQ(name(destination, 2, "TDRESREF", 1), "STILL WATER");
  EXPECT_EQ(name(destination, 1, "TDRESREF", 1), "STILL WATER");
  EXPECT_EQ(name(destination, 2, "TDLOAD", 2), "WEIGHT");
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {1}), Numbers()) << "the source has none there";
}

}  // namespace
}  // namespace quandel
