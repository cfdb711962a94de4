// COPY of loads and waves, also those that come with result cases.
#include <array>
#include <map>
#include <set>
#include <sstream>

#include "database/results/delete_records.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/copy_test_files.h"
#include "operations/copy/result_case_names.h"
#include "operations/copy/run_loads.h"
#include "testing/random_rounds.h"

namespace quandel {
namespace {

class LoadCopyTest : public CopyRuns {
 protected:
  // For another round of a test: nothing of the one before is left.
  void storeModelsAnew() {
    // The settings don't belong to the files. Requests and unprotected numbers of the last round
    // would act on the new files if they stayed. RUNLOADS is not set anew here; a test that needs
    // this does it itself.
    COPYSETTINGS = {};
    files.open(source, "NEW");
    files.open(destination, "NEW");
    storeModels();
  }
};

// Load case 1 is taken here by a force of 10, so that of the source, with 20, comes as 2, and load
// case 2 as 3. What follows asks for the same loads in other ways and checks that they don't come
// again under 4 or 5.
TEST_F(LoadCopyTest, LoadsComeOnceWithSeveralResultCases) {
  storeModels();
  store(destination, 2, {load(1, 1, 10)});
  store(source, 2, {load(1, 1, 20), load(2, 2, 30)});
  for (const int reference : {1, 2})
    store(source, 2, staticCase(reference, reference, reference, 1));
  for (const int reference : {3, 4}) store(source, 2, staticCase(reference, reference, 1, 1));
  for (const std::string number : {"1", "2"}) {
    EXPECT_EQ(set("RESULTCASES " + number + " 1 0 " + number + " 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  }
  // The fourth number of RBLODCMB is the load case. Result case 1 named load case 1 in the source
  // and must name 2 here, or it would pass for a result of the force of 10.
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 2, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2}), (Numbers{2, 0, 1, 3, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 2}), (Numbers{3, 1, 0, 0, 2, 6, 30}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {4, 1}), Numbers());
  EXPECT_EQ(copy("ALL LOADS"), 0) << output.text();
  // The loads came with the results. A COPY of all loads finds them by their contents and tells
  // their numbers here instead of bringing them once more.
  EXPECT_TRUE(output.has("1 as 2, 2 as 3")) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {5, 2}), Numbers());
  // Nothing has changed since the last command. A load that the case does not need is asked for.
  EXPECT_EQ(set("RESULTCASES CLEAR 3 1 0 3 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES CLEAR 4 1 0 4 1 0 END"), 0) << output.text();
  // Load case 2 is here already, as 3. To ask for it by number brings it all the same, as 8, while
  // result case 4 goes on using load case 2, where the source's first load stands.
  EXPECT_EQ(set("LOADCASES 2 8 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {4}), (Numbers{4, 0, 1, 2, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {8, 2}), (Numbers{8, 1, 0, 0, 2, 6, 30}));
}

// The source has load case 1 of both, and load case 3 of neither.
TEST_F(LoadCopyTest, ResultsWithoutTheirLoadsGetNoneOfOthers) {
  storeModels();
  store(destination, 2, {load(1, 1, 10), load(3, 1, 30)});
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  store(source, 2, {load(1, 1, 10)});
  // Result case 1 names load case 3, which the source lacks. The destination has a load case 3 of
  // its own, with a force of 30, and the copied case must not seem to belong to it. So it gets 4,
  // the first number behind those in use.
  store(source, 2, staticCase(1, 1, 3, 0.25));
  store(source, 2, staticCase(2, 2, 1, 0.25));
  // The second order replaces what the first one brought. The number must be 4 again and not move
  // on to 5. Load case 1 is equal in both files, so result case 2 keeps it.
  for (const std::string order : {"ALL", "1 1"}) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    EXPECT_EQ(copy(order + " RESULTS"), 0) << output.text();
    EXPECT_TRUE(output.has("NOTE: The source lacks the loads of 1 load cases")) << output.text();
    EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 4, 1, 0}));
    EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2}), (Numbers{2, 0, 1, 1, 1, 0}));
  }
  // It has them in a superelement that isn't copied: nothing of load case 3 acts on this one.
  store(source, 3, {load(3, 1, 30)});
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 4, 1, 0}));
}

TEST_F(LoadCopyTest, ReplacedLoadCaseGoesWhole) {
  storeModels();
  // Two loads on node 1, one on node 2 and a gravity load share number 1. The new load case has a
  // single force, so whatever isn't removed would act together with it.
  store(destination, 2, {load(1, 1, 10), load(1, 1, 11), load(1, 2, 12), load(2, 2, 13)});
  store(destination, 2, {{"BGRAV", {1, 0, 0, 0, 0, 0, -9.81}}});
  store(source, 2, {load(3, 1, 20)});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("LOADCASES 3 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 2}), Numbers());
  // Gravity is a record of another kind than the one that comes. It must go although nothing takes
  // its place, and load case 2 must stay.
  EXPECT_EQ(stored(destination, 2, "BGRAV", {1}), Numbers());
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 2}), (Numbers{2, 1, 0, 0, 2, 6, 13}));
}

// A force on hull 1 must not pass for one on another hull.
TEST_F(LoadCopyTest, BodiesOfWavesAreThoseOfTheDestinationOrTold) {
  const Rows hull = {{"WBODCON", {1, 1, 5.5}}};
  storeModels();
  for (Rows rows : {staticCase(1, 1, 1, 0.25), Rows{{"W1EXFORC", {1, 1, 70, 80}}}, hull})
    store(source, 2, rows);
  store(source, 2, staticCase(2, 2, 1, 0.5));
  // By row: a result case without wave forces, of which nothing is said; forces for a hull that is
  // unknown here, which gives a note; the same hull with 5.5 in both files; and the same number
  // with 7.5, where the results of waves are not copied.
  const struct {
    std::string request, told;
    Rows there;
  } cases[] = {{"RESULTCASES 2 1 0 2 1 0 END", "", {}},
               {"RESULTCASES 1 1 0 3 1 0 END", "  * NOTE: The destination lacks", {}},
               {"RESULTCASES 1 1 0 4 1 0 END", "", hull},
               {"RESULTCASES 1 1 0 5 1 0 END",
                " ** NOT COPIED: The results of waves belong to",
                {{"WBODCON", {1, 1, 7.5}}}}};
  for (const auto& [request, told, there] : cases) {
    // The WBODCON of an earlier row must go first. Without this the last row would find 5.5 beside
    // its 7.5, and it would be open which of them was compared.
    if (!there.empty()) {
      int released = 0, superelement = 2;
      ASSERT_FALSE(useSuperelement(destination, superelement));
      (void)DREC73("WBODCON", released, std::array{1}, 1);
      store(destination, 2, there);
    }
    ASSERT_EQ(set(request), 0) << output.text();
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_TRUE(output.has(told)) << output.text();
    // Both phrases are checked either way, so that a row that expects no message fails if one is
    // given.
    EXPECT_EQ(output.has("results of waves"), !told.empty()) << output.text();
    EXPECT_EQ(output.has("1 WBODCON"), !told.empty()) << output.text();
    ASSERT_EQ(set("RESULTCASES CLEAR END"), 0);
  }
}

// Without LOADCASES the loads go behind those that are here: the last number is 1, so 1 comes as 2
// and 2 as 3. The force of 10 under number 1 stays, though nothing was said about its protection.
TEST_F(LoadCopyTest, LoadsAreAppendedOrCopiedCaseByCase) {
  storeModels();
  store(destination, 2, {load(1, 1, 10)});
  store(source, 2, {load(1, 1, 20), load(2, 2, 30)});
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 1}), (Numbers{2, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 2}), (Numbers{3, 1, 0, 0, 2, 6, 30}));
}

TEST_F(LoadCopyTest, LoadCaseGetsTheNumberThatWasAskedFor) {
  storeModels();
  store(source, 2, {load(1, 1, 20), {"BGRAV", {2, 0, 0, 0, 0, 0, -9.81}}});
  store(destination, 2, {load(1, 1, 10)});
  // The result cases that were asked for are no load cases.
  store(source, 2, staticCase(1, 1, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  // Three pairs of source and destination. The last one asks for number 1, which is in use and
  // protected, and is refused alone: the command still returns 0, and load case 1 comes as 7 and 2
  // as 5.
  EXPECT_EQ(set("LOADCASES 1 7 2 5 1 1 END"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination loadcase is protected,")) << output.text();
  EXPECT_EQ(copy("ALL LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {7, 1}), (Numbers{7, 1, 0, 0, 1, 6, 20}));
  // The file gives the number back in single precision, hence the F. A comparison with the double
  // -9.81 would fail.
  EXPECT_EQ(stored(destination, 2, "BGRAV", {5}), (Numbers{5, 0, 0, 0, 0, 0, -9.81F}));
}

// Number 1 is in use and unprotected, number 4 is free. For both, the same pair may be said twice,
// but load case 2 must not be sent to the number that load case 1 has: two loads would end up
// under one number.
TEST_F(LoadCopyTest, ANumberIsGivenOnce) {
  storeModels();
  store(destination, 2, {load(1, 1, 5)});
  store(source, 2, {load(1, 1, 10), load(2, 1, 20)});
  for (const std::string number : {"1", "4"}) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    for (const std::string load : {"1", "1", "2"}) {
      const int status = set("LOADCASES " + load + " " + number + " END");
      // The refusal may show as a message or as a status, and must come for load case 2 alone.
      EXPECT_EQ(output.has("SET COPY request is ignored.") || status != 0, load == "2")
          << output.text();
    }
    COPYSETTINGS = {};
  }
}

// Those behind the last load case here would be 2, 3 and 4.
TEST_F(LoadCopyTest, NoLoadGetsTheNumberThatAnotherOneWasGiven) {
  // Load case 1 is sent to 3, which load case 2 would get by counting on: 1 + 2 = 3. In the second
  // round 5 is given away too. If a number were used twice, one of the forces 10, 20 and 30 would
  // be lost or stand with a stranger.
  for (const std::string asked : {"1 3", "1 3 3 5"}) {
    storeModelsAnew();
    store(destination, 2, {load(1, 1, 5)});
    for (const int r : {1, 2, 3}) {
      store(source, 2, {load(r, 1, 10 * r)});
      store(source, 2, staticCase(r, r, r, 0.25));
    }
    ASSERT_EQ(set("LOADCASES " + asked + " END"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    ASSERT_EQ(copy("1 1 ALL"), 0) << output.text();
    for (const int r : {1, 2, 3}) {
      // The test doesn't fix the numbers of the loads that weren't named. It follows the result
      // case to its load case and checks that the force there is that of its own source case.
      const int number = static_cast<int>(stored(destination, 2, "RBLODCMB", {r}).at(3));
      EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}), load(number, 1, 10 * r).numbers)
          << asked;
    }
  }
}

// A wave shares its number with a load case. Here wave 2 has no load, so load case 2 looks free,
// but the load that comes must go to 3, or its wave would meet the 0.5 of that one.
TEST_F(LoadCopyTest, LoadCasesKeepTheirWaves) {
  storeModels();
  const auto wave = [](double number, double direction) {
    return Row{"WDRESREF", {number, 1, 2, 1, 1, direction, 2, 1, 0.5}};
  };
  store(source, 2, staticCase(1, 4, 1, 0.25));
  store(source, 2, {load(1, 1, 10), load(2, 1, 11), wave(1, 0.75)});
  store(destination, 2, {load(1, 1, 20), wave(1, 0.25), wave(2, 0.5)});
  store(destination, 2, staticCase(1, 1, 1, 0.5));

  EXPECT_EQ(set("RESULTCASES 4 1 0 4 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  // The reference of the result case is 3 as well, though 2 would be free among the results. Load,
  // wave and result case keep one number this way.
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3}), (Numbers{3, 1, 4, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {3}), wave(3, 0.75).numbers);
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), wave(2, 0.5).numbers) << "that of load case 2";

  EXPECT_EQ(set("LOADCASES 2 9 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  // Load case 2 of the source has no wave to rename. This is told, but the copy still succeeds.
  EXPECT_TRUE(output.has("Rename not performed.")) << "this one has no wave" << output.text();
}

// Case r has wave r, whose load is case r.
TEST_F(LoadCopyTest, WaveLoadAndResultHaveOneNumber) {
  storeModels();
  const auto wave = [](double number) {
    return Row{"WDRESREF", {number, 1, 1, 1, number, 0.25 * number}};
  };
  for (const double r : {1, 2})
    store(source, 2, {load(r, 1, 10 * r), wave(r), {"W1EXFORC", {1, r, 5 * r}}});
  for (const int r : {1, 2}) store(source, 2, staticCase(r, r, r, r));
  // The results here take references 1 to 3 and name load case 7, which has no records. The search
  // for a free number must look at what results refer to, too, and so begins at 8.
  for (const int r : {1, 2, 3}) store(destination, 2, staticCase(r, 10 + r, 7, 0.5));
  store(destination, 2, {load(1, 2, 99)});
  // One number must lead to the load, the wave and the forces of the wave. The values 10, 0.25 and
  // 5, each times r, tell whose they are.
  const auto isWhole = [&](int number, int r) {
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}),
              (Numbers{double(number), 1, 0, 0, 1, 6, 10.0 * r}));
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {number}).back(), 0.25 * r);
    EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, number}),
              (Numbers{1, double(number), 5.0 * r}));
  };
  // Load case 7 may still come: results refer to it.
  for (const std::string r : {"1", "2"}) {
    EXPECT_EQ(set("RESULTCASES CLEAR " + r + " 1 0 " + r + " 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    // Behind 7 come 8 for the first command and 9 for the second one.
    const int number = 7 + std::stoi(r);
    isWhole(number, std::stoi(r));
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {number})[2], std::stoi(r));
    EXPECT_EQ(stored(destination, 2, "RBLODCMB", {number})[3], number);
  }
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {10, 1}), Numbers()) << "they came once";
  // Waves with other forces are others.
  int released = 0;
  ASSERT_FALSE(useSuperelement(destination, 2));
  // The copy of wave 2 stands here as 9. With its force changed from 10 to 7 it no longer equals
  // that of the source, so wave 2 has to come once more.
  ASSERT_GE(DREC73("W1EXFORC", released, std::array{1, 9}, 2), 0);
  store(destination, 2, {{"W1EXFORC", {1, 9, 7}}});
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {10, 1}), Numbers());
  // The last number here is 9, and all loads move on by that: 2 becomes 11. Number 10 would be
  // that of load case 1, which is here as 8 and doesn't come.
  isWhole(11, 2);
  // Number 3 is the reference of a result case here, so a wave can't have it, and that pair is
  // refused. Number 7 is named by results but has no records, and may be used.
  EXPECT_EQ(set("LOADCASES 1 3 1 7 END"), 0) << output.text();
  EXPECT_TRUE(output.has("Loadcase 3: a wave can't have the number of another resultcase."));
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  isWhole(7, 1);
}

// Each command sees one pair of superelements, but a load case is one thing in the whole model.
// The second command must choose number 2 again, although the first one has already brought a load
// case 2.
TEST_F(LoadCopyTest, ALoadCaseHasOneNumberWhenSuperelementsAreCopiedOneByOne) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, {load(1, 1, 10)});
    store(source, superelement, {load(1, 2, 20), {"WDRESREF", {1, 0, 1, 1, 1, 45}}});
    store(source, superelement, staticCase(1, 4, 1, 0.25));
  }
  EXPECT_EQ(set("RESULTCASES 4 1 0 4 1 0 END"), 0) << output.text();
  for (const std::string pair : {"1 1", "2 2"})
    EXPECT_EQ(copy(pair + " RESULTS"), 0) << output.text();
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {2}), (Numbers{2, 1, 4, 0, 0, 0}));
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {2, 2}), load(2, 2, 20).numbers);
    EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}), (Numbers{2, 0, 1, 2, 1, 0}));
    // A wave 3 would show that the second step had counted on from what the first one brought.
    EXPECT_EQ(stored(destination, superelement, "WDRESREF", {3}), Numbers());
  }
}

// The hook lifts 65 now, not 50. In the last round its result case can't be copied.
TEST_F(LoadCopyTest, ALoadThatIsNamedIsReplacedTogetherWithItsResults) {
  for (const bool canBeCopied : {true, false}) {
    storeModelsAnew();
    for (const int file : {source, destination}) {
      const double hook = file == source ? 65 : 50;
      for (const int superelement : {2, 3}) {
        // Load case 1 differs as well, 13 against 10, but nobody asks for it. It must stay at 10
        // here and not come as 3, while load case 2 goes from 50 to 65.
        store(file, superelement, {load(1, 1, hook / 5), load(2, 1, hook)});
        for (const int r : {1, 2}) store(file, superelement, staticCase(r, r, r, hook));
      }
    }
    // The record that can't be copied is in superelement 3 alone. Superelement 2 could go through,
    // and yet both must be as before at the end: a new load with old results, or one superelement
    // ahead of the other, would be wrong.
    if (!canBeCopied) {
      int superelement = 3;
      ASSERT_FALSE(useSuperelement(source, superelement));
      ASSERT_EQ(PTAB73("RVNODACC", std::array{0, 0, 0}, 1), 0);
      ASSERT_EQ(storeNumbers("RVNODACC", {5, 2, 1, 1, 9}), 0);
      ASSERT_GE(PSEL73(3), 0);
    }
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("LOADCASES 2 2 END"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES 2 1 0 2 1 0 END"), 0) << output.text();
    // The failure must be reported as well, by -1, and not just leave the files unchanged.
    EXPECT_EQ(copy("ALL ALL"), canBeCopied ? 0 : -1) << output.text();
    const double hook = canBeCopied ? 65 : 50;
    for (const int superelement : {2, 3}) {
      EXPECT_EQ(stored(destination, superelement, "BNLOAD", {2, 1}), load(2, 1, hook).numbers);
      EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 1}).back(), hook);
      EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}).at(3), 2);
      EXPECT_EQ(stored(destination, superelement, "BNLOAD", {1, 1}), load(1, 1, 10).numbers);
      EXPECT_EQ(stored(destination, superelement, "BNLOAD", {3, 1}), Numbers());
    }
  }
}

// Each night: the first load is here, the second one comes once.
TEST_F(LoadCopyTest, AllLoadsComeOnceHoweverTheyAreAskedFor) {
  const auto wave = [](double r) { return Row{"WDRESREF", {r, 0, 1, 1, 1, 45 * r}}; };
  for (const std::string asked : {"", "LOADCASES ALL END"}) {
    for (const bool areWaves : {false, true}) {
      SCOPED_TRACE(asked + (areWaves ? " waves" : ""));
      storeModelsAnew();
      for (const int file : {source, destination}) {
        for (const int r : {1, 2}) {
          // Load case 1 is 10 in both files, load case 2 is 65 against 20. So one of them is found
          // here, and the other one has to come.
          const double force = r == 2 && file == source ? 65 : 10 * r;
          store(file, 2, {load(r, 1, force)});
          if (areWaves) store(file, 2, {wave(r), {"W1EXFORC", {1, double(r), force / 5}}});
        }
      }
      // Each night starts with empty settings and the same commands. What is known about the night
      // before must come from the files or from notes kept elsewhere than in COPYSETTINGS.
      for (int night = 1; night <= 3; ++night) {
        COPYSETTINGS = {};
        EXPECT_TRUE(asked.empty() || set(asked) == 0) << output.text();
        EXPECT_EQ(copy("ALL LOADS"), 0) << output.text();
      }
      EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 1}), Numbers());
      // The numbers here end at 2, so load case 2 moves by 2 and becomes 4. Number 3 would be that
      // of load case 1 and stays empty, because that one is here.
      EXPECT_EQ(stored(destination, 2, "BNLOAD", {4, 1}), load(4, 1, 65).numbers);
      EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 4}),
                areWaves ? (Numbers{1, 4, 13}) : Numbers());
      // A load case that isn't recognised would come again under one of these on the second or
      // third night.
      for (const int further : {5, 6, 7, 8})
        EXPECT_EQ(stored(destination, 2, "BNLOAD", {further, 1}), Numbers()) << further;
    }
  }
}

// Each night, one superelement after the other: the first load acts in one of them, and is here. Of
// the second one, which comes once, a part alone is here.
TEST_F(LoadCopyTest, LoadsAloneComeWholeAndOnceInSteps) {
  using Forces = std::array<double, 2>;  // in superelements 2 and 3
  // Load case 2 has {0, 50} here and {20, 50} in the source. In superelement 3 alone they look
  // equal, so a step that copies 3 first must also look at superelement 2 to see that it is
  // another load.
  const std::array<Forces, 2> there = {{{10, 0}, {0, 50}}}, tonight = {{{10, 0}, {20, 50}}};
  for (const std::string asked : {"", "LOADCASES ALL END"}) {
    for (const std::string order : {"12", "21"}) {
      storeModelsAnew();
      for (const int superelement : {2, 3}) {
        for (const int r : {1, 2}) {
          for (const int file : {source, destination}) {
            const double force = (file == source ? tonight : there)[r - 1][superelement - 2];
            if (force > 0) store(file, superelement, {load(r, 1, force)});
            // The result cases are stored for both load cases, also where a load case has no
            // force. So each load case is at least named in both superelements.
            store(file, superelement, staticCase(r, r, r, 0.5));
          }
        }
      }
      for (int night = 1; night <= 3; ++night) {
        COPYSETTINGS = {};
        EXPECT_TRUE(asked.empty() || set(asked) == 0) << output.text();
        for (const char key : order)
          EXPECT_EQ(copy(std::string{key, ' ', key} + " LOADS"), 0) << output.text();
      }
      for (const int superelement : {2, 3}) {
        SCOPED_TRACE(asked + " " + order + " " + std::to_string(superelement));
        // Both parts must stand under 4, 20 in superelement 2 and 50 in 3, though the 50 is also
        // here under 2. A load case 4 with one part alone would lack a force.
        const double force = tonight[1][superelement - 2];
        EXPECT_EQ(stored(destination, superelement, "BNLOAD", {4, 1}), load(4, 1, force).numbers);
        for (const int further : {3, 5, 6, 7, 8})
          EXPECT_EQ(stored(destination, superelement, "BNLOAD", {further, 1}), Numbers());
      }
    }
  }
}

// Each step has the forces of its own superelement; the next night none of it comes again.
TEST_F(LoadCopyTest, WavesAloneComeOnceInSteps) {
  for (const std::string order : {"12", "21"}) {
    storeModelsAnew();
    store(source, 2, {load(1, 1, 20)});  // superelement 3 has its forces alone
    // The force equals the number of the superelement, which shows at the end that no step took
    // the forces of the other one.
    for (const double superelement : {2, 3})
      store(source, int(superelement),
            {{"WDRESREF", {1, 0, 1, 1, 1, 45}}, {"W1EXFORC", {1, 1, superelement}}});
    // The destination has load case 1 in superelement 2 alone. In 3 the number 1 would be free,
    // but the wave must be 2 there, too, also when 3 is copied first.
    store(destination, 2, {load(1, 1, 10), {"WDRESREF", {1, 0, 1, 1, 1, 30}}});
    for (int night = 1; night <= 2; ++night) {
      COPYSETTINGS = {};
      for (const char key : order)
        EXPECT_EQ(copy(std::string{key, ' ', key} + " LOADS"), 0) << output.text();
    }
    for (const double superelement : {2, 3}) {
      SCOPED_TRACE(order + " " + std::to_string(superelement));
      EXPECT_EQ(stored(destination, int(superelement), "W1EXFORC", {1, 2}),
                (Numbers{1, 2, superelement}));
      for (const int further : {3, 4, 5})
        EXPECT_EQ(stored(destination, int(superelement), "W1EXFORC", {1, further}), Numbers());
    }
  }
}

// The number is in use by then, and not unprotected.
TEST_F(LoadCopyTest, ANewNumberMayBeAskedForAgainForTheNextSuperelement) {
  storeModels();
  for (const int superelement : {2, 3}) {
    // The forces are 20 and 30, so the parts of load case 3 differ. Both are to stand under 9,
    // each in its own superelement.
    store(source, superelement, {load(3, 1, 10 * superelement)});
    store(source, superelement, staticCase(1, 1, 3, 0.5));
  }
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  for (const std::string one : {"1 1", "2 2"}) {
    // After the first step 9 is in use here. It is the load case that this request brought, so the
    // same line is accepted again for the next superelement, without any UNPROTECTED.
    EXPECT_EQ(set("LOADCASES 3 9 END"), 0);
    EXPECT_FALSE(output.has("ignored")) << output.text();
    EXPECT_EQ(copy(one + " RESULTS"), 0) << output.text();
  }
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {1}).at(3), 9);
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {9, 1}),
              load(9, 1, 10 * superelement).numbers);
  }
}

// Scripts that copy in steps say it again for each.
TEST_F(LoadCopyTest, ALoadCaseThatIsProtectedAgainStays) {
  storeModels();
  for (const int file : {source, destination}) {
    const double hook = file == source ? 65 : 50;
    store(file, 2, {load(3, 1, hook)});
    store(file, 2, staticCase(1, 1, 3, hook));
  }
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  // The second time 3 is already asked for by the same load case, which must be accepted like the
  // first time.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(set("LOADCASES 3 3 END"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  // The request was accepted while 3 was unprotected, and the protection comes back before COPY
  // runs. So the check has to be made again then, and not just when the request is given.
  COPYSETTINGS.unprotectedLoads.clear();
  EXPECT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("Load case 3 can't come as 3: that one is here, and is protected."));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 1}), load(3, 1, 50).numbers);
  // The load isn't lost: it goes behind the last number, 3 + 3 = 6, and the result case names 6.
  // The force of 50 under 3 stays.
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {6, 1}), load(6, 1, 65).numbers);
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}).at(3), 6);
}

// The hook hangs in superelement 3, and lifts more than yesterday. Load case 2 of both is that
// hook.
TEST_F(LoadCopyTest, ALoadThatDiffersInOneSuperelementIsAnotherOneInAll) {
  for (const std::string order : {"1 1|2 2", "2 2|1 1", "ALL"}) {
    storeModelsAnew();
    for (const int file : {source, destination}) {
      for (const int superelement : {2, 3}) {
        store(file, superelement, {load(1, 1, 10), load(2, 1, 20)});
        store(file, superelement, staticCase(1, 1, 1, 0.5));
        store(file, superelement, staticCase(2, 2, 2, 0.5));
      }
      // In superelement 2 the load cases 2 are equal in both files. The second force, in 3 alone,
      // makes them different ones, so the number must be 4 in superelement 2 as well.
      store(file, 3, {load(2, 2, file == source ? 65 : 50)});
    }
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES 2 1 0 2 1 0 END"), 0) << output.text();
    // Each part between bars is a COPY of its own. "ALL" has no bar: find() gives npos, substr()
    // takes the rest, and the loop ends after one command.
    for (std::size_t at = 0; at != std::string::npos;) {
      const std::size_t end = order.find('|', at);
      EXPECT_EQ(copy(order.substr(at, end - at) + " RESULTS"), 0) << output.text();
      at = end == std::string::npos ? end : end + 1;
    }
    for (const int superelement : {2, 3}) {
      // Load case 1 is equal in both superelements and keeps its number. Load case 2 becomes 2 + 2
      // = 4, and what was under 2 stays complete, with 20 and 50.
      EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {1}).at(3), 1);
      EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}).at(3), 4) << order;
      EXPECT_EQ(stored(destination, superelement, "BNLOAD", {4, 1}), load(4, 1, 20).numbers);
      EXPECT_EQ(stored(destination, superelement, "BNLOAD", {2, 1}), load(2, 1, 20).numbers);
    }
    EXPECT_EQ(stored(destination, 3, "BNLOAD", {4, 2}), load(4, 2, 65).numbers);
    EXPECT_EQ(stored(destination, 3, "BNLOAD", {2, 2}), load(2, 2, 50).numbers);
  }
}

// Each night the same rerun comes, part by part: its hook lifts 65, and hangs in superelement 3
// alone.
TEST_F(LoadCopyTest, LoadsOfTheSameRerunComeOnceInAnyOrder) {
  for (const std::string order : {"12", "21"}) {
    storeModelsAnew();
    for (const int file : {source, destination}) {
      for (const int superelement : {2, 3}) {
        store(file, superelement, {load(1, 1, 10), load(2, 1, 20)});
        for (const int r : {1, 2}) store(file, superelement, staticCase(r, r, r, 0.5));
      }
      store(file, 3, {load(2, 2, file == source ? 65 : 50)});
    }
    for (int night = 1; night <= 3; ++night) {
      COPYSETTINGS = {};
      ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
      ASSERT_EQ(set("RESULTCASES 2 1 0 2 1 0 END"), 0) << output.text();
      // The key stands for both halves of the pair: '1' becomes "1 1", which is superelement 2,
      // and '2' becomes "2 2", which is 3.
      for (const char key : order)
        EXPECT_EQ(copy(std::string{key, ' ', key} + " RESULTS"), 0) << output.text();
      for (const int superelement : {2, 3}) {
        // From the second night on, result case 2 here names load case 4. The rerun must be
        // compared with that one, too: against load case 2 alone it would look new each night and
        // take 5 or 6.
        EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}).at(3), 4) << order << night;
        EXPECT_EQ(stored(destination, superelement, "BNLOAD", {4, 1}), load(4, 1, 20).numbers);
        for (const int further : {5, 6, 7, 8})
          EXPECT_EQ(stored(destination, superelement, "BNLOAD", {further, 1}), Numbers()) << night;
      }
    }
  }
}

// Both hooks of the rerun equal load case 1 in superelement 2, and differ from it in 3.
TEST_F(LoadCopyTest, LoadsThatDifferInALaterSuperelementAreWholeInAll) {
  for (const std::string what : {"LOADS", "RESULTS"}) {
    storeModelsAnew();
    for (const int superelement : {2, 3}) {
      store(destination, superelement, {load(1, 1, 10)});
      for (const int r : {1, 2}) {
        // In superelement 2 both load cases are 10, like number 1 here. In 3 they are 20 and 40
        // against 10. The first step must not settle for number 1, nor join the two because they
        // are equal there.
        store(source, superelement, {load(r, 1, superelement == 2 ? 10 : 20 * r)});
        store(source, superelement, staticCase(r, r, r, 0.5));
      }
    }
    if (what == "RESULTS") {
      ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 2 1 0 2 1 0 END"), 0) << output.text();
    }
    for (const std::string pair : {"1 1 ", "2 2 "})
      EXPECT_EQ(copy(pair + what), 0) << output.text();
    for (const int r : {1, 2}) {
      // One number is taken here, so 1 becomes 2 and 2 becomes 3. Both have to bring their own 10
      // to superelement 2, where three equal loads then stand under three numbers.
      const int number = r + 1;
      EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}), load(number, 1, 10).numbers) << what;
      EXPECT_EQ(stored(destination, 3, "BNLOAD", {number, 1}), load(number, 1, 20 * r).numbers);
      for (const int superelement : {2, 3}) {
        if (what == "RESULTS") {
          EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {r}).at(3), number);
        }
      }
    }
  }
}

// The load case that is replaced acts in superelement 3 as well, the new one in 2 alone.
TEST_F(LoadCopyTest, ALoadThatIsNamedGoesWholeInAnyOrder) {
  for (const std::string order : {"12", "21"}) {
    storeModelsAnew();
    for (const int superelement : {2, 3}) {
      store(destination, superelement, {load(1, 1, 10)});
      for (const int file : {source, destination})
        store(file, superelement, staticCase(1, 1, 1, 0.5));
    }
    // The source has nothing to copy for superelement 3, and still that step must remove the 10
    // there. Else load case 1 would be the new 65 in one superelement and yesterday's load in the
    // other.
    store(source, 2, {load(1, 1, 65)});
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("LOADCASES 1 1 END"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    for (const char key : order)
      EXPECT_EQ(copy(std::string{key, ' ', key} + " ALL"), 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), load(1, 1, 65).numbers) << order;
    EXPECT_EQ(stored(destination, 3, "BNLOAD", {1, 1}), Numbers()) << order;
  }
}

// Superelement 2 comes first, and has results alone: its numbers must hold in 3, too.
TEST_F(LoadCopyTest, LoadsOfALaterSuperelementStayApart) {
  struct Case {
    int there;  // who has load case 1 here
    std::vector<int> cases;
  };
  // First the number is in use where the loads come later, then in the superelement that is copied
  // first, and last for a single result case that isn't the first one.
  for (const auto& [there, cases] : {Case{3, {1, 2}}, {2, {1, 2}}, {2, {2}}}) {
    storeModelsAnew();
    store(destination, there, {load(1, 1, 10)});
    store(source, 3, {load(1, 1, 20), load(2, 1, 30)});
    std::string requests;
    for (const int r : cases) {
      const std::string name = std::to_string(r) + " 1 0 ";
      // RESULTCASES takes the name of the case in the source and then that in the destination.
      // Twice the same means that it keeps its name.
      requests += name + name;
      for (const int superelement : {2, 3}) store(source, superelement, staticCase(r, r, r, 0.5));
    }
    ASSERT_EQ(set("RESULTCASES " + requests + "END"), 0) << output.text();
    for (const std::string pair : {"1 1 ", "2 2 "})
      EXPECT_EQ(copy(pair + "RESULTS"), 0) << output.text();
    int reference = 0;
    for (const int r : cases) {
      // Result cases get their references here in the order in which they come. With {2} alone,
      // result case 2 is reference 1, so the reference is counted apart from r.
      ++reference;
      const int number = static_cast<int>(stored(destination, 3, "RBLODCMB", {reference}).at(3));
      EXPECT_GT(number, 1) << r << there;
      EXPECT_EQ(stored(destination, 3, "BNLOAD", {number, 1}),
                load(number, 1, 10 + 10 * r).numbers);
      // The first step wrote this number before any load had come. It is right only if the second
      // step puts the load, 20 or 30, under the very same one.
      EXPECT_EQ(stored(destination, 2, "RBLODCMB", {reference}).at(3), number);
    }
    for (const int superelement : {2, 3}) {
      EXPECT_EQ(stored(destination, superelement, "BNLOAD", {1, 1}),
                superelement == there ? load(1, 1, 10).numbers : Numbers());
    }
  }
}

// Result cases come with their loads, the model whole or one superelement after the other, tonight
// and again tomorrow. What was here stays, and what has come doesn't come again.
TEST_F(LoadCopyTest, EachCaseKeepsItsLoadInAnyOrder) {
  using Forces = std::map<int, std::array<double, 2>>;  // by load case, in superelements 2 and 3
  // Reads the forces on node 1 back from a file. A load case that acts in one of the superelements
  // gets 0 for the other, and one that acts in neither has no entry. So two maps are equal if the
  // loads are.
  const auto forcesIn = [](int file) {
    Forces forces;
    for (int load = 1; load < 40; ++load) {
      for (const int i : {0, 1}) {
        const Numbers there = stored(file, i + 2, "BNLOAD", {load, 1});
        if (!there.empty()) forces[load][i] = there.at(6);
      }
    }
    return forces;
  };
  for (RandomRounds random(25); random.next();) {
    storeModelsAnew();
    std::array<int, 2> loadOf{};  // of the source's cases 1 and 2
    for (const int file : {destination, source}) {
      random.journal += file == source ? "source:" : "here:";
      const int count = random.draw(1, 3);
      for (int r = 1; r <= count; ++r) {
        for (const int superelement : {2, 3}) {
          // Few forces, so that some are equal.
          const int force = r > 1 && random.chance(25) ? 0 : 10 * random.draw(1, 3);
          if (force > 0) store(file, superelement, {load(r, 1, force)});
          random.journal += " " + std::to_string(force);
        }
      }
      for (const int r : {1, 2}) {
        const int named = loadOf[r - 1] = random.draw(1, count);
        random.journal += ", case " + std::to_string(r) + " with " + std::to_string(named);
        for (const int superelement : {2, 3}) store(file, superelement, staticCase(r, r, named, r));
      }
      random.journal += "\n";
    }
    std::vector<int> cases = {1, 2};
    if (random.chance(60)) cases = {random.draw(1, 2)};
    std::string settings = "RESULTCASES";
    for (const int r : cases) {
      const std::string name = " " + std::to_string(r) + " 1 0";
      settings += name + name;
    }
    settings += " END|";
    int replaced = 0;
    if (random.chance(40)) {
      // Load case 1 of the source is sent to a number from 1 to 6. With at most three load cases
      // here, that number may be in use or free.
      replaced = random.draw(1, 6);
      settings += "LOADCASES 1 " + std::to_string(replaced) + " END|";
    } else if (random.chance(20)) {
      settings += "LOADCASES ALL END|";
    }
    // Some copy one superelement alone each night.
    std::vector<int> copied = {0, 1};
    if (random.chance(30)) copied = {random.draw(0, 1)};
    // Taken once, before the first night. The second night is measured against this too, so a load
    // that was here can't get lost in two steps.
    const Forces before = forcesIn(destination), wanted = forcesIn(source);
    const auto forceOf = [](const Forces& forces, int load, int i) {
      const auto found = forces.find(load);
      return found == forces.end() ? 0 : found->second[i];
    };
    Forces after;
    for (const bool isAgain : {false, true}) {
      COPYSETTINGS = {};
      std::istringstream all("PROTECTION ALL UNPROTECTED|" + settings);
      for (std::string one; std::getline(all, one, '|');)
        ASSERT_EQ(set(one), 0) << one << output.text();
      std::vector<std::string> commands = {"ALL"};
      // If one superelement alone is copied, ALL would bring too much, so a pair is named.
      // Otherwise it is all at once, or one after the other in an order that is drawn.
      if (copied.size() == 1 || random.chance(70)) {
        commands.clear();
        random.shuffle(copied);
        for (const int i : copied)
          commands.push_back(std::to_string(i + 1) + " " + std::to_string(i + 1));
      }
      for (const std::string& command : commands) {
        random.journal += settings + "COPY " + command + "\n";
        EXPECT_EQ(copy(command + " RESULTS"), 0) << output.text();
        EXPECT_FALSE(output.has("can't come as")) << output.text();
      }
      const Forces now = forcesIn(destination);
      for (const int r : cases) {
        std::set<double> numbers;
        for (const int i : copied) {
          // The way goes from the result case here to its load case and to the force, which must
          // be that of the load case that the case had in the source. The set shows that the
          // number is one in the superelements that were copied.
          const double number = stored(destination, i + 2, "RBLODCMB", {r}).at(3);
          numbers.insert(number);
          EXPECT_EQ(forceOf(now, int(number), i), forceOf(wanted, loadOf[r - 1], i)) << r;
        }
        EXPECT_EQ(numbers.size(), 1U) << r;
      }
      for (const auto& [load, forces] : before) {
        for (const int i : {0, 1}) {
          const double force = forceOf(now, load, i);
          // What was here stays. The one exception is the number that LOADCASES gave to load case
          // 1: it may have the new force or still the old one, as the load is replaced only if a
          // result case needs it.
          EXPECT_TRUE(force == forces[i] || (load == replaced && force == wanted.at(1)[i])) << load;
        }
      }
      // The commands of the second night may be split or ordered in another way. Nothing may
      // change by them, neither a force nor a number.
      EXPECT_TRUE(!isAgain || now == after) << "more came on the second night";
      after = now;
    }
    ASSERT_FALSE(HasFailure()) << random.journal;
  }
}

// Each result case finds the force that it has in the source, and no load comes twice.
TEST_F(LoadCopyTest, StepsOfAllKindsBringEachLoadOnce) {
  struct Case {
    std::array<std::vector<double>, 2> forces;  // of the source in superelements 2 and 3; 0: none
    std::vector<std::string> steps;
  };
  const std::vector<double> all = {101, 102, 103}, two = {101, 102, 0};
  // The last row has a force of 10 for load case 1 in superelement 3 alone, while the destination
  // has 10 in both. So it is another load, though equal where it acts. Load case 3 has no force
  // there at all, and a result case still names it.
  const Case cases[] = {
      {{two, two},
       {"RESULTCASES 1 1 0 7 1 0 END", "1 1 RESULTS", "RESULTCASES 2 1 0 8 1 0 END", "1 1 RESULTS",
        "ALL RESULTS"}},
      {{all, all}, {"LOADCASES ALL END", "1 1 LOADS", "RESULTCASES 1 1 0 7 1 0 END", "2 2 ALL"}},
      {{all, all},
       {"LOADCASES ALL END", "RESULTCASES 1 1 0 7 1 0 END", "1 1 RESULTS", "2 2 LOADS",
        "1 1 LOADS"}},
      {{{{0, 102, 0}, {10, 102, 0}}},
       {"LOADCASES ALL END", "RESULTCASES 3 1 0 9 1 0 END", "2 2 RESULTS", "ALL LOADS"}}};
  for (const auto& [forces, steps] : cases) {
    storeModelsAnew();
    for (const int superelement : {2, 3}) {
      for (const int r : {1, 2, 3}) {
        store(destination, superelement, {load(r, 1, 10 * r)});
        store(destination, superelement, staticCase(r, r, r, 0.25));
        const double force = forces[superelement - 2][r - 1];
        if (force > 0) store(source, superelement, {load(r, 1, force)});
        store(source, superelement, staticCase(r, r, r, r));
      }
    }
    std::string journal;
    for (const std::string& step : steps) {
      journal += step + "\n";
      // Steps that end in END are settings, the others are pairs or ALL for COPY. The journal has
      // the steps so far, so that a failure shows after which one it came.
      EXPECT_EQ(step.ends_with("END") ? set(step) : copy(step), 0) << journal << output.text();
      EXPECT_FALSE(output.has("can't come as")) << journal << output.text();
    }
    for (const int superelement : {2, 3}) {
      const auto forceOf = [&](double number) {
        const Numbers found = stored(destination, superelement, "BNLOAD", {int(number), 1});
        return found.empty() ? 0 : found.back();
      };
      for (const int r : {7, 8, 9}) {
        const Numbers own = stored(destination, superelement, "RBLODCMB", {r});
        if (own.empty()) continue;
        EXPECT_EQ(forceOf(own.at(3)), forces[superelement - 2][r - 7]) << journal << superelement;
      }
      std::set<double> come;
      for (int number = 4; number < 15; ++number) {
        const double force = forceOf(number);
        // Those that came stand behind 3. The insertion fails if the same force was already found
        // under another number, which means that a load came twice. A force of 0 stands for no
        // load and may occur often.
        EXPECT_TRUE(force == 0 || come.insert(force).second) << journal << superelement;
      }
    }
  }
}

// What acts in both superelements tells, also while one of them alone is copied.
TEST_F(LoadCopyTest, OneAfterTheOtherIsLikeAllTogether) {
  using Forces = std::array<double, 2>;  // in superelements 2 and 3
  const struct {
    std::string what;
    Forces there, tonight;
    int number;
  } cases[] = {{"the rerun lacks the second part", {10, 50}, {10, 0}, 4},
               {"the rerun has a second part", {10, 0}, {10, 20}, 4},
               {"the first part is another one", {10, 20}, {15, 20}, 4},
               {"there is no first part", {0, 20}, {0, 25}, 4},
               {"it is the same", {10, 20}, {10, 20}, 2}};
  for (const auto& one : cases) {
    for (const std::string order : {"12", "21"}) {
      storeModelsAnew();
      for (const int file : {source, destination}) {
        const Forces& forces = file == source ? one.tonight : one.there;
        for (const int superelement : {2, 3}) {
          // Load case 1 is the same everywhere and is not asked for. It makes 2 the last number in
          // both superelements, so another load case 2 moves to 4, and 3 stays empty.
          store(file, superelement, {load(1, 1, 70)});
          const double force = forces[superelement - 2];
          if (force > 0) store(file, superelement, {load(2, 1, force)});
          store(file, superelement, staticCase(1, 1, 2, 0.5));
        }
      }
      for (int night = 1; night <= 2; ++night) {
        COPYSETTINGS = {};
        ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
        ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
        for (const char key : order)
          EXPECT_EQ(copy(std::string{key, ' ', key} + " RESULTS"), 0) << output.text();
        for (const int superelement : {2, 3}) {
          // A force of 0 means that there must be no record at all, not one with the value 0.
          const auto expectForce = [&](int number, double force) {
            EXPECT_EQ(stored(destination, superelement, "BNLOAD", {number, 1}),
                      force > 0 ? load(number, 1, force).numbers : Numbers())
                << one.what << order << night << " load case " << number;
          };
          EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {1}).at(3), one.number)
              << one.what << order << night;
          expectForce(one.number, one.tonight[superelement - 2]);
          // Yesterday's load keeps its forces in both superelements, also where tonight's has
          // none. In the last row this looks at the same load case as the line before.
          expectForce(2, one.there[superelement - 2]);
          for (const int further : {3, 5, 6, 7}) expectForce(further, 0);
        }
      }
    }
  }
}

// Superelement 2 alone is copied each night; the hook that is another one acts in 3, too, or there
// alone.
TEST_F(LoadCopyTest, WhoCopiesOneSuperelementGetsItsLoadsOnce) {
  // In the first round superelement 2 has the same 10 in both files. In the second it has no load
  // record at all, and the result case must name another number just the same.
  for (const double force : {10, 0}) {
    storeModelsAnew();
    for (const int file : {source, destination}) {
      if (force > 0) store(file, 2, {load(1, 1, force)});
      store(file, 3, {load(1, 1, file == source ? 65 : 50)});
      for (const int superelement : {2, 3}) store(file, superelement, staticCase(1, 1, 1, 0.5));
    }
    for (int night = 1; night <= 3; ++night) {
      COPYSETTINGS = {};
      ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
      ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
      EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
      EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}).at(3), 2) << force << night;
      // Superelement 3 is not copied, so its result case still names yesterday's load case 1, the
      // hook with 50.
      EXPECT_EQ(stored(destination, 3, "RBLODCMB", {1}).at(3), 1) << force << night;
      // The destination gets no part of load case 2 in superelement 3. On the next night the load
      // is therefore here in part, and must still be known as the one that came, or it would come
      // again as 3.
      EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 1}), Numbers()) << night;
    }
  }
}

// Nothing of wave 1 loads this superelement, but it has forces. Result case 2, whose number it
// gets, is replaced after it.
TEST_F(LoadCopyTest, AWaveWithoutLoadsKeepsTheNumberOfAReplacedCase) {
  storeModels();
  for (const int file : {source, destination}) {
    for (const int r : {1, 2}) {
      store(file, 2, staticCase(r, r, r, 0.5));
      store(file, 2, {{"WDRESREF", {double(r), 1, 1, 2, 1, 0.25 * r}}});
      store(file, 2, {{"W1EXFORC", {1, double(r), 10.0 * r}}});
      // The loads are in the other superelement. In 2 there are just the waves and their forces,
      // so a look at the load records there would not show that these numbers are in use.
      store(file, 3, {load(r, 1, 10 * r)});
    }
  }
  for (int night = 1; night <= 2; ++night) {
    COPYSETTINGS = {};
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    // Wave 1 is to have number 2, which wave 2 has here. Both result cases are copied, so wave 2
    // needs another number, and must not take its place again when its case is replaced after the
    // first one.
    ASSERT_EQ(set("LOADCASES 1 2 END"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 2 1 0 2 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
    for (const int r : {1, 2}) {
      const auto wave = static_cast<int>(stored(destination, 2, "RBLODCMB", {r}).at(3));
      // The number is read from the result case. Number 2 belongs to case 1 and to no other, and
      // the frequency, 0.25 or 0.5, and the force, 10 or 20, show that the wave behind it is the
      // right one.
      EXPECT_EQ(wave == 2, r == 1) << night;
      EXPECT_EQ(stored(destination, 2, "WDRESREF", {wave}),
                (Numbers{double(wave), 1, 1, 2, 1, 0.25 * r}));
      EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, wave}),
                (Numbers{1, double(wave), 10.0 * r}));
    }
  }
}

// Load case 3 is here, but LOADCASES gives its number to the first one each night, which acts as it
// does in the superelement that is copied.
TEST_F(LoadCopyTest, ALoadThatGivesWayComesOnce) {
  storeModels();
  for (const int file : {source, destination}) {
    store(file, 2, {load(1, 1, 10), load(3, 1, 30)});
    // In superelement 3 load case 1 of the source has 20, the same as load case 3 in both files.
    // Equal forces there must not let the two become one.
    store(file, 3, {load(1, 1, file == source ? 20 : 50), load(3, 1, 20)});
    for (const int r : {1, 3}) store(file, 3, staticCase(r, r, r, 0.5));
  }
  for (int night = 1; night <= 3; ++night) {
    COPYSETTINGS = {};
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 3 1 0 3 1 0 END"), 0) << output.text();
    ASSERT_EQ(set("LOADCASES 1 3 END"), 0) << output.text();
    EXPECT_EQ(copy("2 2 RESULTS"), 0) << output.text();
    EXPECT_EQ(stored(destination, 3, "RBLODCMB", {1}).at(3), 3) << night;
    // Load case 3 equals the one here but has lost its number to the first one. It goes behind the
    // last number, 3 + 3 = 6, and must be found there on the later nights instead of moving on.
    EXPECT_EQ(stored(destination, 3, "RBLODCMB", {3}).at(3), 6) << night;
  }
}

// Load case 6 is the same. LOADCASES gives its number to one that is not needed.
TEST_F(LoadCopyTest, AnEqualLoadIsBetterThanAPartOfOne) {
  storeModels();
  // Load case 3 of the source is 30 and 40. Number 3 here has the 30 alone, number 6 has both. In
  // superelement 2, the one that is copied, they look the same.
  store(destination, 2, {load(3, 1, 30), load(6, 1, 30)});
  store(destination, 3, {load(6, 1, 40)});
  store(source, 2, {load(3, 1, 30)});
  store(source, 3, {load(2, 1, 70), load(3, 1, 40)});
  store(source, 2, staticCase(1, 1, 3, 0.5));
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  // This would give 6 to load case 2. The result case doesn't need that load, so it doesn't come,
  // and the equal load case 6 may still be used.
  ASSERT_EQ(set("LOADCASES 2 6 END"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 6, 1, 0}));
}

// The case has the weight, which is the same tonight, and a hook, which is another one.
TEST_F(LoadCopyTest, OfSeveralLoadsTheOneThatWasReplacedIsNoted) {
  storeModels();
  for (const int file : {source, destination}) {
    Rows rows = staticCase(1, 1, 1, 0.5);
    // A case of two loads: the third number is the count, and then come three numbers for each
    // load, of which the first is the load case. So it reads as load cases 1 and 2.
    rows[1] = {"RBLODCMB", {1, 0, 2, 1, 1, 0, 2, 1, 0}};
    store(file, 2, {load(1, 1, 10), load(2, 1, file == source ? 65 : 50)});
    store(file, 2, rows);
  }
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  // The weight keeps number 1, and the hook, 65 against 50, becomes 2 + 2 = 4. Each load of a case
  // is judged by itself.
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 2, 1, 1, 0, 4, 1, 0}));
  // The note must be about the hook. An entry for load case 1 would say that the weight had been
  // replaced, too.
  const auto& left = runLoads(copyDestination).left;
  ASSERT_EQ(left.size(), 1U);
  EXPECT_EQ(left.begin()->first, 2);
  EXPECT_EQ(left.begin()->second.source, 2);
}

// The hook has moved to the other superelement, and has no name there.
TEST_F(LoadCopyTest, AReplacedLoadKeepsItsNameWhereverTheNewOneActs) {
  for (const std::string order : {"ALL", "1 1|2 2", "2 2|1 1"}) {
    COPYSETTINGS = {};
    // This is shared between commands, and storeModelsAnew() leaves it as it is. Without new ones
    // the notes of one order could help the next.
    RUNLOADS = std::make_shared<RunLoadsOfFiles>();
    storeModelsAnew();
    for (const int file : {source, destination}) {
      // The force is 50 in both files, but in superelement 3 of the source and in 2 here. To
      // replace the load case means to remove it in one superelement and to store it in the other.
      store(file, file == source ? 3 : 2, {load(1, 1, 50)});
      for (const int superelement : {2, 3}) store(file, superelement, staticCase(1, 1, 1, 0.5));
    }
    int superelement = 2;
    ASSERT_FALSE(useSuperelement(destination, superelement));
    // The name is stored in superelement 2 alone, the one that loses its load. It has to be
    // carried over to 3 in each order, also if 3 is copied before 2.
    ASSERT_FALSE(storeCaseName({1, true, "Hook", {}}, "TDLOAD"));
    ASSERT_GE(PSEL73(2), 0);
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("LOADCASES 1 1 END"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
    for (std::size_t at = 0; at != std::string::npos;) {
      const std::size_t end = order.find('|', at);
      EXPECT_EQ(copy(order.substr(at, end - at) + " ALL"), 0) << output.text();
      at = end == std::string::npos ? end : end + 1;
    }
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), Numbers()) << order;
    EXPECT_EQ(stored(destination, 3, "BNLOAD", {1, 1}), load(1, 1, 50).numbers) << order;
    CaseName ofLoad;
    ASSERT_FALSE(useSuperelement(destination, 3));
    ASSERT_FALSE(readCaseName(1, ofLoad, "TDLOAD"));
    EXPECT_EQ(ofLoad.name, "Hook") << order;
    for (const int of : {2, 3}) {
      CaseName ofCase;
      ASSERT_FALSE(useSuperelement(destination, of));
      // No result case was given a name in this test. Both must have got that of their load.
      ASSERT_FALSE(readCaseName(1, ofCase));
      EXPECT_EQ(ofCase.name, "Hook") << order << of;
    }
  }
}

// Load case 4 would be the next one for load case 1 of the source.
TEST_F(LoadCopyTest, ANumberThatLoadcasesNamesIsLeftToItsLoad) {
  storeModels();
  for (const int r : {1, 2, 3}) {
    store(destination, 2, {load(r, 1, r)});
    store(source, 2, {load(r, 1, 10 * r)});
    store(source, 2, staticCase(r, r, r, 0.25));
  }
  // Three load cases are here, so load case 1 would become 1 + 3 = 4. The number is promised to
  // load case 3, which the first COPY doesn't bring, so the promise has to hold until the second
  // one.
  ASSERT_EQ(set("LOADCASES 3 4 END"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES 3 1 0 3 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  for (const int reference : {1, 2}) {
    const int number = static_cast<int>(stored(destination, 2, "RBLODCMB", {reference}).at(3));
    const int load = reference == 1 ? 1 : 3;
    // Result case 3 is the second one to come and has reference 2. Its load must have 4, and the
    // load of result case 1 must have some other number.
    EXPECT_EQ(number == 4, load == 3) << number;
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}).back(), 10 * load);
  }
}

// Here superelement 3 has loads as well, in the rerun it has none.
TEST_F(LoadCopyTest, ALoadOfOneSuperelementAloneIsNoneOfSeveral) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, {load(1, 1, 10)});
    store(source, superelement, staticCase(1, 4, 1, 0.25));
  }
  // In superelement 2 the load is 10 in both files. The one here also has 10 in superelement 3,
  // where the source has nothing, so they are different load cases.
  store(source, 2, {load(1, 1, 10)});
  EXPECT_EQ(set("RESULTCASES 4 1 0 4 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  for (const int superelement : {2, 3})
    EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {1}).at(3), 2);
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 1}), load(2, 1, 10).numbers);
  // Number 2 is named in superelement 3 too, but stands for no force there. With number 1 the
  // result case would seem to belong to the 10 that is there.
  EXPECT_EQ(stored(destination, 3, "BNLOAD", {2, 1}), Numbers());
}

// Tonight's waves have other frequencies than yesterday's, or the same ones.
TEST_F(LoadCopyTest, ForcesStayWithTheFrequencyOfTheirWave) {
  const auto wave = [](double number, double frequency, double force) {
    return Rows{load(int(number), 1, force),
                {"WDRESREF", {number, 1, 1, 2, 1, frequency}},
                {"W1EXFORC", {1, number, force}}};
  };
  storeModels();
  for (const int r : {1, 2}) {
    store(destination, 2, staticCase(r, r, r, r));
    store(destination, 2, wave(r, 0.25 * r, 10 * r));
    store(source, 2, staticCase(r, r, r, 100 + r));
    store(source, 2, wave(r, 0.25 * r, 10 * r));
  }
  store(source, 2, staticCase(3, 3, 7, 103));  // of no wave
  // Puts a case of the source in place of one that is here. The displacement, 100 and the number
  // of the case, shows that the new results have really come.
  const auto copyOver = [&](const std::string& number, const std::string& place) {
    EXPECT_EQ(set("PROTECTION " + place + " 1 0 UNPROTECTED END"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES CLEAR " + number + " 1 0 " + place + " 1 0 END"), 0);
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {std::stoi(place), 1})[3],
              100 + std::stoi(number));
  };
  const auto expectWave = [&](int number, double frequency, double force) {
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {number}),
              (Numbers{double(number), 1, 1, 2, 1, frequency}));
    EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, number}), (Numbers{1, double(number), force}));
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}), load(number, 1, force).numbers);
  };
  // The wave, its force and its load are the same as here. The results are replaced, and the wave
  // keeps number 2 with no copy of it under 3.
  copyOver("2", "2");
  expectWave(2, 0.5, 20);
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 1}), Numbers()) << "they are there";

  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  for (const auto& [name, references] :
       {std::pair{"WDRESREF", std::vector{2}}, {"W1EXFORC", {1, 2}}})
    ASSERT_EQ(DREC73(name, released, references, std::ssize(references)), 0);
  // The frequency goes from 0.5 to 0.75, while the force of 20 and the load stay as they were. A
  // comparison of forces and loads alone would take this for the wave that is here.
  store(source, 2, {{"WDRESREF", {2, 1, 1, 2, 1, 0.75}}, {"W1EXFORC", {1, 2, 20}}});
  copyOver("2", "2");
  for (const int r : {1, 2}) expectWave(r, 0.25 * r, 10 * r);
  const int behind = int(stored(destination, 2, "RBLODCMB", {2})[3]);
  EXPECT_GT(behind, 2);
  expectWave(behind, 0.75, 20);
  // The result case stays at reference 2, and just its wave and loads moved behind. The link
  // between them is the load case number in RBLODCMB.
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {behind}), Numbers());
  copyOver("2", "2");
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2})[3], behind) << "once is enough";
  expectWave(behind, 0.75, 20);

  // Result case 3 has no wave and takes the place of case 1. Wave 1 isn't removed with the results
  // that it had, because load case 1 still needs it.
  copyOver("3", "1");
  expectWave(1, 0.25, 10);  // it belongs to the loads
}

// Nothing but the number tells tonight's waves from yesterday's.
TEST_F(LoadCopyTest, AWaveOfAnotherNumberIsNamedByItsResultCase) {
  storeModels();
  const auto wave = [](double number, double frequency, double analysis) {
    // These cases have no RBLODCMB: what ties the result to its wave is that they have the same
    // number. Once the wave gets another one, that tie is broken.
    return Rows{{"WDRESREF", {number, 1, 1, 2, 1, frequency}},
                {"W1EXFORC", {1, number, 10 * frequency}},
                {"RDRESREF", {number, 1, number, analysis, 0, 0}},
                {"RVNODDIS", {number, 1, 1, frequency}}};
  };
  for (const int superelement : {2, 3}) {
    for (const double r : {1, 2}) {
      store(destination, superelement, wave(r, 0.25 * r, 2));
      store(destination, superelement, {load(int(r), 1, 10 * r)});
      // The source has the waves 5, 10 and 15 against 0.25 and 0.5 here, and no loads. Result case
      // 3 here is a static one with a load, so number 3 isn't free for a wave either.
      store(source, superelement, wave(r, 5 * r, 2));
    }
    store(destination, superelement, staticCase(3, 3, 3, 0.5));
    store(destination, superelement, {load(3, 1, 99)});
    store(source, superelement, wave(3, 15, 2));
  }
  // Once for all, once more, and one by one: no wave comes twice.
  for (const std::string order : {"ALL", "ALL", "1 1", "2 2"}) {
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    ASSERT_EQ(copy(order + " RESULTS"), 0) << output.text();
    for (const double r : {1, 2, 3}) {
      const auto number = static_cast<std::int64_t>(r);
      for (const int superelement : {2, 3}) {
        // COPY has to write this record, since the source has none. It leads from result case r to
        // wave r + 3, behind the three numbers in use here.
        EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {number}),
                  (Numbers{r, 0, 1, r + 3, 1, 0}));
        EXPECT_EQ(stored(destination, superelement, "WDRESREF", {number + 3}).back(), 5 * r);
        EXPECT_EQ(stored(destination, superelement, "W1EXFORC", {1, number + 3}).back(), 50 * r);
      }
    }
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}).back(), 0.5);
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {3}), Numbers()) << "that is a static load";
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {7}), Numbers()) << order;
  }
  // With loads of its own it goes behind them, too.
  for (const int superelement : {2, 3}) store(source, superelement, {load(1, 2, 70)});
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(copy("ALL RESULTS"), 0) << output.text();
  const int behind = int(stored(destination, 3, "RBLODCMB", {1}).at(3));
  EXPECT_EQ(stored(destination, 3, "WDRESREF", {behind}).back(), 5);
  EXPECT_EQ(stored(destination, 3, "BNLOAD", {behind, 2}), load(behind, 2, 70).numbers);
}

// Neither file has loads. Result case 1 here has wave 1 by its number; copied cases name load
// case 1.
TEST_F(LoadCopyTest, CasesThatNameAWaveDontTakeItFromItsOwn) {
  const auto wave = [](double number, double force) {
    return Rows{{"WDRESREF", {number, 1, 1, 2, 1, 0.25}},
                {"W1EXFORC", {1, number, force}},
                {"RDRESREF", {number, 1, number, 2, 0, 0}}};
  };
  storeModels();
  store(destination, 2, wave(1, 10));
  // The copied case names load case 1, of which neither file has records, and may keep that
  // number. But in the destination wave 1 has it, which so far belongs to result case 1 by its
  // number alone.
  store(source, 2, staticCase(2, 2, 1, 0.5));
  EXPECT_EQ(set("RESULTCASES 2 1 0 5 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {2})[2], 5);
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2}), (Numbers{2, 0, 1, 1, 1, 0}));
  // Result case 1 had no such record before. It is written now so that the wave can still be
  // traced to its own case, when another case names the same number.
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 1, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 1}).back(), 10);
  // The same wave, with other forces.
  store(source, 2, wave(1, 20));
  store(source, 2, {{"RBLODCMB", {1, 0, 1, 1, 1, 0}}});
  EXPECT_EQ(set("RESULTCASES CLEAR 1 1 0 6 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3})[2], 6);
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {3}), (Numbers{3, 0, 1, 3, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 3}).back(), 20);
}

// As COPY leaves it: result case 1 belongs to wave 3, wave 1 to no result case any more.
TEST_F(LoadCopyTest, ForcesComeFromTheWaveThatAResultCaseRefersTo) {
  storeModels();
  // The result case has reference 1 but names load case 3. Forces taken by the reference would be
  // those of wave 1, which are 10 instead of 30.
  store(source, 2, staticCase(1, 1, 3, 0.5));
  for (const double wave : {1, 3}) {
    store(source, 2,
          {load(int(wave), 1, 10 * wave),
           {"WDRESREF", {wave, 1, 1, 2, 1, 0.25 * wave}},
           {"W1EXFORC", {1, wave, 10 * wave}}});
  }
  const auto expectWave = [&](int number, double wave) {
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}), load(number, 1, 10 * wave).numbers);
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {number}).back(), 0.25 * wave);
    EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, number}),
              (Numbers{1, double(number), 10 * wave}));
  };
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  // The destination was empty, so the result case can take reference 3, the number of its wave.
  // Both waves come, also the first one, which no result case needs.
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {3}).at(3), 3) << "one number again";
  for (const int wave : {1, 3}) expectWave(wave, wave);

  // The loads are there by now; the forces of last night are not.
  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  ASSERT_EQ(DREC73("W1EXFORC", released, std::array{1, 3}, 2), 0);
  // The loads are the same as here, but the force of wave 3 is 99 now instead of 30. The wave
  // keeps its number and gets the new force, and nothing of wave 1 changes.
  store(source, 2, {{"W1EXFORC", {1, 3, 99}}});
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES CLEAR 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 3}), (Numbers{1, 3, 99}));
  expectWave(1, 1);
}

// Superelement 3 lacks the replaced case. Its reference there is the number of another case's wave.
TEST_F(LoadCopyTest, ForcesOfOtherWavesStay) {
  storeModels();
  store(destination, 2, staticCase(5, 7, 1, 0.5));
  // In superelement 3 result case 8 has reference 2 and wave 5. Case 7, which is replaced, has
  // reference 5, but in superelement 2 alone. To clear number 5 in both would take away the wave
  // of case 8.
  store(destination, 3, staticCase(2, 8, 5, 0.5));
  const Rows wave = {{"WDRESREF", {5, 1, 1, 2, 1, 0.25}}, {"W1EXFORC", {1, 5, 70, 80}}};
  store(destination, 3, wave);
  store(source, 2, staticCase(1, 7, 1, 0.25));
  store(source, 2, {{"W1EXFORC", {1, 1, 7, 8}}});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  // Superelement 2 must have the new results, 0.25 instead of 0.5, at the old reference 5. This
  // shows that the replacing did take place.
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {5, 1}).back(), 0.25) << output.text();
  for (const Row& row : wave)
    EXPECT_FALSE(stored(destination, 3, row.name, {row.name == "WDRESREF" ? 5 : 1, 5}).empty());
}

// The fifth number of WDRESREF counts waves of the same kind. The last one here has 4, so the one
// that comes gets 5 in place of its own 1, also when a result case that needs it comes in the same
// command.
TEST_F(LoadCopyTest, WavesGoOnCountingAlsoBesideResults) {
  storeModels();
  store(source, 2, staticCase(5, 5, 1, 0.25));
  store(source, 2, {load(1, 1, 10), {"WDRESREF", {1, 1, 1, 1, 1, 45}}});
  store(destination, 2, {load(1, 1, 30), {"WDRESREF", {1, 1, 1, 1, 4, 30}}});
  EXPECT_EQ(set("LOADCASES ALL END"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 5 1 0 5 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 ALL"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), (Numbers{2, 1, 1, 1, 5, 45})) << output.text();
}

// Another wave has come to the number that LOADCASES gives.
TEST_F(LoadCopyTest, AWaveThatStaysKeepsItsCount) {
  storeModels();
  const Row stays = {"WDRESREF", {2, 1, 1, 1, 9, 60}};
  store(source, 2, staticCase(5, 5, 1, 0.25));
  store(source, 2, {load(1, 1, 10), {"WDRESREF", {1, 1, 1, 1, 1, 45}}});
  store(destination, 2, {load(1, 1, 30), {"WDRESREF", {1, 1, 1, 1, 4, 30}}});
  EXPECT_EQ(set("LOADCASES 1 2 END"), 0) << output.text();
  // Stored after LOADCASES, when 2 was still free. COPY finds the number in use by a wave with
  // count 9, which must stay as it is, count included.
  store(destination, 2, {load(2, 1, 77), stays});
  EXPECT_EQ(set("RESULTCASES 5 1 0 5 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 ALL"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), stays.numbers);
}

TEST_F(LoadCopyTest, WavesGoOnCounting) {
  storeModels();
  const auto wave = [](double number, double occurrence) {
    return Row{"WDRESREF", {number, 1, 1, 1, occurrence, 45}};
  };
  store(source, 2, {load(1, 1, 10), load(2, 1, 20), wave(1, 1), wave(2, 2)});
  store(destination, 2, {load(1, 1, 30), wave(1, 4)});
  EXPECT_EQ(set("LOADCASES ALL END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  // The counts 1 and 2 of the source go on from 4 and become 5 and 6.
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), wave(2, 5).numbers);
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {3}), wave(3, 6).numbers);
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("LOADCASES CLEAR 2 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  // A load case that is named takes the place of wave 1, and keeps the count 2 that it has in the
  // source.
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {1}), wave(1, 2).numbers) << "as in the source";
}

// Here the numbers are given while LOADCASES ALL is read, not when COPY runs. The message has the
// number and the count of the wave: 2 behind load case 1, and 5 behind count 4. COPY must then
// keep to both.
TEST_F(LoadCopyTest, LoadCaseGetsANumberThatNoSuperelementHas) {
  storeModels();
  store(source, 2, {load(1, 1, 20), {"WDRESREF", {1, 0, 1, 1, 1, 45}}});
  store(destination, 2, {load(1, 1, 10), {"WDRESREF", {1, 0, 1, 1, 4, 30}}});
  EXPECT_EQ(set("LOADCASES ALL END"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination loadcase does not exist : 2 5")) << output.text();
  EXPECT_EQ(copy("ALL LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 1}), (Numbers{2, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {1}), (Numbers{1, 0, 1, 1, 4, 30}));
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), (Numbers{2, 0, 1, 1, 5, 45}));
}

}  // namespace
}  // namespace quandel
