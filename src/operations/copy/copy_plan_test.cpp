/*
 * Checks what COPY decides, on inputs that are built in memory. Lists of result cases, requests
 * and LoadsFound go into settleModel, settlePlaces, settleCases and caseInPlace, and the tests
 * compare the references, waves, load numbers and refusals that come out. The longer tests change
 * one set of inputs line by line and settle again, so each expectation rests on all changes above
 * it, and moving a line changes what is tested. One test at the end follows cases that are already
 * being copied.
 */
#include "operations/copy/copy_plan.h"

#include <gtest/gtest.h>

#include "operations/copy/cases_underway.h"

namespace quandel {
namespace {

using Numbers = std::map<int, int>;

// Without attributes the case counts as static. Tests that need a step or a wave add attributes to
// what this returns.
RDRESREF staticCase(int reference, int number, int run = 1) {
  return {.reference = reference, .run = run, .number = number};
}
// The wanted case is the source with another number and run, so its attributes stay those of the
// source. The case to replace is named by the same number and run, without attributes.
CaseRequest request(const RDRESREF& source, int number, int run = 1) {
  CaseRequest one{source, source, {number, run, {}}};
  one.wanted.number = number;
  one.wanted.run = run;
  return one;
}

TEST(CopyPlan, ModelsAreBroughtCompletedOrRefused) {
  using Model = CopyWish::Model;
  // The third column matters where the destination lacks the superelement: copyResults then leaves
  // a model that has nodes elsewhere, but brings one when there are none. copyAll brings it in
  // either case.
  const struct {
    CopyAnswer answer;
    int found;
    bool hasModel;
    ModelStep step;
  } cases[] = {{copyModel, identical, true, ModelStep::Complete},
               {copyAll, absentInDestination, true, ModelStep::Bring},
               {copyAll, absentInBoth, false, ModelStep::Skip},
               {copyAll, different, true, ModelStep::Refuse},
               {copyResults, identical, true, ModelStep::Leave},
               {copyResults, absentInDestination, true, ModelStep::Leave},
               {copyResults, absentInDestination, false, ModelStep::Bring},
               {copyResults, absentInSource, true, ModelStep::Refuse},
               {copyLoads, identical, true, ModelStep::Leave},
               {copyLoads, absentInDestination, false, ModelStep::Refuse},
               {copyLoads, absentInBoth, false, ModelStep::Leave}};
  // The wish is settled with requests and for a destination that isn't empty, so that only the
  // answer, the comparison and the nodes vary between the rows.
  for (const auto& one : cases) {
    EXPECT_EQ(settleModel(wishOf(one.answer, true, false).model, one.found, one.hasModel), one.step)
        << one.answer << " " << one.found;
  }
  EXPECT_EQ(wishOf(copyStructure, true, false).model, Model::None);
  EXPECT_FALSE(wishOf(copyLoads, false, true).structure) << "loads need a model that is there";
  EXPECT_TRUE(wishOf(copyResults, false, true).structure);
  // Without requests for result cases copyAll falls back to the loads alone; with them it takes
  // the results.
  EXPECT_EQ(wishOf(copyAll, false, false).cases, CopyWish::Cases::Loads);
  EXPECT_EQ(wishOf(copyAll, true, false).cases, CopyWish::Cases::Results);
}

TEST(CopyPlan, CasesReplaceWhatIsUnprotectedOrGoBehind) {
  ResultCases there;
  for (const int number : {1, 2, 3}) there.set(staticCase(number, number));
  // Case 9 has number 2 like case 2, so the first request fits both. It replaces 2 and notes by
  // hasOthersInPlace that another could stand there.
  there.set(staticCase(9, 2));  // in some superelements
  const std::vector<CaseRequest> requests = {
      request(staticCase(1, 5), 2), request(staticCase(2, 6), 3), request(staticCase(3, 7), 7),
      request(staticCase(4, 8), 7)};
  // Cases 2 and 9 may be replaced, but 3 may not. The second request fits 3 and is therefore
  // refused, not moved to a new reference.
  const CasePlan plan = settleCases(there, requests, {2, 9}, {});
  ASSERT_EQ(plan.cases.size(), 4U);
  EXPECT_EQ(plan.cases[0].reference, 2);
  EXPECT_TRUE(plan.cases[0].isReplaced());
  EXPECT_TRUE(plan.cases[0].hasOthersInPlace);
  EXPECT_EQ(plan.cases[1].refusal, CaseRefusal::Protected);
  // The new case goes behind the highest reference, 9 + 1 = 10. The gap from 4 to 8 isn't filled.
  EXPECT_EQ(plan.cases[2].reference, 10);
  EXPECT_TRUE(plan.cases[2].isNew);
  EXPECT_EQ(plan.cases[3].refusal, CaseRefusal::Place) << "the same place twice";
}

// A plain case can't take the place of one of several waves.
TEST(CopyPlan, OneOfSeveralIsReplacedOnlyByTheSame) {
  // Both waves have number 7 and differ only in their attribute. The plain request fits the two
  // and equals neither, which refuses it although both are unprotected; with attribute number 2 it
  // equals reference 2.
  ResultCases there;
  for (const int number : {1, 2}) {
    RDRESREF wave = staticCase(number, 7);
    wave.attributes = {{.code = 5, .number = number}};
    there.set(wave);
  }
  CaseRequest one = request(staticCase(3, 7), 7);
  EXPECT_EQ(settlePlaces(there, {one}, {1, 2}).front().refusal, CaseRefusal::Place);
  one.wanted.attributes = {{.code = 5, .number = 2}};
  EXPECT_EQ(settlePlaces(there, {one}, {1, 2}).front().reference, 2);
}

// Nothing tells the protected one from either of the waves.
TEST(CopyPlan, AProtectedCaseKeepsItsPlaceFromAll) {
  ResultCases there;
  there.set(staticCase(1, 7));
  std::vector<CaseRequest> requests;
  for (const int number : {1, 2}) {
    requests.push_back(request(staticCase(number, 7), 7));
    requests.back().wanted.attributes = {{.code = 5, .number = number}};
  }
  // The empty set leaves case 1 protected. Neither request may fall back to a new reference beside
  // it, since number 7 would then stand for cases that can't be told apart.
  for (const PlannedCase& one : settleCases(there, requests, {}, {}).cases)
    EXPECT_EQ(one.refusal, CaseRefusal::Protected);
}

// The only step that is there has the number of both, and sums refer to it.
TEST(CopyPlan, ACaseGoesToItsOwnPlaceAlsoBehindOthers) {
  // Steps share number 1 and run 2 and differ only in the number of their time attribute, so that
  // this alone decides which one is the same.
  const auto step = [](int reference, int number) {
    RDRESREF one = staticCase(reference, 1, 2);
    one.attributes = {{.code = caseAttribute::timeInstant, .number = number}};
    return one;
  };
  ResultCases there;
  there.set(step(1, 3));
  std::vector<CaseRequest> requests;
  for (const int number : {2, 3})
    requests.push_back({step(number, number), step(number, number), {1, 2, {}}});
  // Step 2 is asked first and would fit case 1 by number and run, but step 3 is the same as that
  // case. An exact match must win over the order of the requests, so step 2 becomes new.
  const std::vector<PlannedCase> places = settlePlaces(there, requests, {1});
  EXPECT_TRUE(places[0].isNew);
  EXPECT_EQ(places[1].reference, 1);
  EXPECT_EQ(settlePlaces(there, {requests[0]}, {1}).front().reference, 1) << "it is alone";
  there.set(staticCase(2, 1, 2));
  // The address now names step 2, while the destination has step 3 and a static case. Neither is
  // what was named, so nothing is replaced.
  requests[0].replaced = {1, 2, {{.code = caseAttribute::timeInstant, .number = 2}}};
  EXPECT_TRUE(settlePlaces(there, {requests[0]}, {1, 2}).front().isNew) << "the static case stays";
}

// Each superelement may have something else there: what the user can't have meant stays.
TEST(CopyPlan, WhatIsMeantGivesWayWhereASuperelementHasOtherCases) {
  // Step 0 adds no attribute and so gives a static case, as the table below uses it.
  const auto withStep = [](int reference, int step) {
    RDRESREF one = staticCase(reference, 1, 2);
    if (step > 0) one.attributes = {{.code = caseAttribute::timeInstant, .number = step}};
    return one;
  };
  const CaseAddress plain{1, 2, {}},
      stepOne{1, 2, {{.code = caseAttribute::timeInstant, .number = 1}}};
  const struct {
    std::string what;
    std::vector<int> steps;  // 0: a static case; references from 10 on
    int replaced;
    CaseAddress asked;
    int reference;
    bool keepsOther;
  } cases[] = {{"the same under another reference", {2, 1}, 1, stepOne, 11, false},
               {"the only one of this number and run", {0}, 1, plain, 10, false},
               {"it is not what was named", {0}, 1, stepOne, 0, true},
               {"none of the steps of a series", {1, 2, 3}, 0, plain, 0, true},
               {"steps are told apart", {2, 3}, 1, stepOne, 0, false}};
  for (const auto& one : cases) {
    ResultCases own;
    std::set<int> references;
    for (const int step : one.steps) {
      // The size is read before the insertion, so the references run 10, 11, 12. In the first row
      // step 2 gets 10 and step 1 gets 11, which is the one expected.
      references.insert(10 + int(references.size()));
      own.set(withStep(*references.rbegin(), step));
    }
    const auto found = [&](const std::set<int>& places, const std::set<int>& unprotected) {
      // The replaced case has reference 5, which no superelement of the table has. The search must
      // therefore go by number, run and attributes.
      return caseInPlace(own, withStep(5, one.replaced), one.asked, places, unprotected);
    };
    const CaseInPlace free = found({5}, references);
    EXPECT_EQ(free.reference, one.reference) << one.what;
    EXPECT_EQ(free.keepsOther, one.keepsOther) << one.what;
    if (one.what.starts_with("the same")) continue;
    EXPECT_EQ(found({5}, {}).reference, 0) << "protected: " << one.what;
    // Here the superelement's own references are all among the places of what is copied, so none
    // of them counts as another case that stays.
    EXPECT_FALSE(found(references, references).keepsOther) << "replaced as well: " << one.what;
  }
}

// Three waves with loads in both files. Wave 2 of the source is that of the destination, or not.
TEST(CopyPlan, AnotherWaveGoesBehindWithItsForcesAndLoads) {
  ResultCases there;
  // Source and destination start with the same waves 1 to 3, at 0.25, 0.5 and 0.75, each with
  // forces and a load case of its number.
  LoadsFound loads{.hasLoads = true, .last = 3, .forces = {1, 2, 3}};
  LoadsOfCases named;
  // The plan sees `named` through this pointer, so later additions to it take effect without
  // touching `loads`.
  loads.there = &named;
  for (const int number : {1, 2, 3}) {
    loads.loads[number] = {false, {number}};
    there.set(staticCase(number, number));
    loads.waves[number] = loads.wavesThere[number] = {{2, 0.25F * number}};
    loads.loadsThere.insert(number);
  }
  const std::vector<CaseRequest> requests = {request(staticCase(2, 2), 2)};
  // The numbers taken are set anew for each call, so that one settling doesn't push the numbers of
  // the next one further up.
  const auto settled = [&](int highest) {
    loads.taken = {};
    loads.taken.add(highest, highest, highest);
    return settleCases(there, requests, {2}, loads);
  };
  CasePlan plan = settled(3);
  EXPECT_EQ(numbersOfComing(plan.loads), Numbers());
  EXPECT_EQ(plan.cases[0].wave, 2);
  // Number 20 is nowhere in the destination, so the case is new and its load can't stay at 2. It
  // is raised by the highest number taken, 2 + 3 = 5.
  plan = settleCases(there, {request(staticCase(2, 2), 20)}, {}, loads);
  EXPECT_EQ(numbersOfComing(plan.loads), (Numbers{{2, 5}}))
      << "its forces would become those of case 2, which stays";
  for (const int one : {2, 3}) named.add(one, 2);
  EXPECT_EQ(numbersOfComing(settled(3).loads), (Numbers{{2, 5}}))
      << "its forces would become those of case 3";
  loads.forces = {};
  EXPECT_EQ(settled(3).cases[0].wave, 2) << "it brings none";
  EXPECT_TRUE(settled(3).cases[0].keepsWave) << "case 3 needs those that are there";
  loads.forces = {1, 2, 3};
  // The object is emptied in place, so the pointer in `loads` stays valid. From here on no case
  // shares load 2.
  named = {};

  // Wave 2 of the source now differs from the one that is there, 0.75 against 0.5. It comes as 5
  // while its result case still replaces 2, so reference and wave part.
  loads.waves[2] = {{2, 0.75F}};
  plan = settled(3);
  EXPECT_EQ(numbersOfComing(plan.loads), (Numbers{{2, 5}}));
  EXPECT_EQ(plan.cases[0].reference, 2) << "the result case keeps its number";
  EXPECT_EQ(plan.cases[0].wave, 5);

  // Its loads are in neither file: the wave alone goes behind.
  loads.hasLoads = false;
  plan = settled(3);
  // Without loads to move, the wave takes the next free number, 3 + 1 = 4, and not 5. loadOfWave
  // keeps the source's load case 2 that belongs to it.
  EXPECT_EQ(plan.cases[0].wave, 4);
  EXPECT_EQ(plan.cases[0].loadOfWave, 2);
  loads.wavesThere.erase(2);
  EXPECT_EQ(settled(3).cases[0].wave, 4) << "nothing tells that these are its loads";
  // This entry ties the load to its case, so the wave may have number 2 again even though there is
  // no wave data to compare.
  loads.namedLoads[2] = {2};
  EXPECT_EQ(settled(3).cases[0].wave, 2);
  loads.loadsThere.clear();
  EXPECT_EQ(settled(3).cases[0].wave, 2) << "the replaced one goes whole";
  EXPECT_FALSE(settled(3).cases[0].keepsWave);
  for (const int one : {2, 3}) named.add(one, 2);
  EXPECT_EQ(settled(3).cases[0].wave, 4) << "case 3 belongs to it, too";
  EXPECT_TRUE(settled(3).cases[0].keepsWave);
}

// Results without their loads, from a file that has those of others.
TEST(CopyPlan, LoadsOfOthersDontStandForAbsentOnes) {
  ResultCases there;
  for (const int number : {1, 2}) there.set(staticCase(number, number));
  LoadsFound loads{.hasLoads = true, .loads = {{1, {false, {2}}}}, .last = 2};
  loads.absentLoads = {{2, {4}}};
  LoadsOfCases named;
  loads.there = &named;
  loads.taken.add(6, 2, 0);
  const std::vector<CaseRequest> requests = {request(staticCase(4, 1), 1)};
  // `at` throws when the plan has no place for load 2, so a lost load fails the test as well.
  const auto settled = [&] { return settleCases(there, requests, {1}, loads).loads.at(2).number; };
  EXPECT_EQ(settled(), 3) << "nobody has it";
  // The copy holds the same pointer to `named`, so restoring it brings back the loads but not what
  // was added there.
  const LoadsFound before = loads;
  loads.loads[3] = {false, {}};
  loads.namedLoads[3] = {4};
  loads.areChosen = true;
  loads.asked = {{3, 9}};
  loads.namedLoads[1] = {4};
  EXPECT_EQ(settled(), 3) << "LOADCASES speaks of another one";
  loads = before;
  // Number 3 is now taken by a wave alone. The load goes behind the highest one taken, 6 + 1 = 7.
  loads.wavesThere = {{3, {{2, 0.5F}}}};
  EXPECT_EQ(settled(), 7) << "a wave without loads has it";
  loads.wavesThere = {};
  loads.loadsThere = {1, 2, 3};
  EXPECT_EQ(settled(), 7);
  // Load 4 is named by case 2, load 5 by both cases and load 6 by case 1 alone. Since case 1 is
  // replaced, only 6 becomes free.
  for (const auto& [one, load] : {std::pair{2, 4}, {1, 5}, {2, 5}, {1, 6}}) named.add(one, load);
  EXPECT_EQ(settled(), 6) << "only the replaced case names it";
}

TEST(CopyPlan, AbsentLoadsOfSeveralCasesStayApart) {
  ResultCases there;
  LoadsFound loads{.hasLoads = true, .loads = {{1, {false, {1}}}}, .last = 4};
  loads.absentLoads = {{2, {2}}, {3, {3}}, {4, {4}}};
  loads.loadsThere = {1, 2, 3, 4};
  loads.taken.add(4, 0, 0);
  // A set drops duplicates, so four members for four loads prove that no two of them got the same
  // number.
  std::set<int> numbers;
  for (const auto& [load, place] :
       settleCases(there, {request(staticCase(2, 2), 2)}, {}, loads).loads)
    numbers.insert(place.number);
  EXPECT_EQ(numbers, (std::set{1, 5, 6, 7}));
  // LOADCASES gives their numbers to others.
  LoadsFound asked{.hasLoads = true, .loads = {{1, {}}}, .last = 1, .asked = {{1, 3}}};
  // Load 1 is to come as 3, which is also the number of an absent load. The three must still end
  // on different numbers.
  asked.absentLoads = {{2, {2}}, {3, {2}}};
  numbers.clear();
  for (const auto& [load, place] :
       settleCases(there, {request(staticCase(2, 2), 2)}, {}, asked).loads)
    numbers.insert(place.number);
  EXPECT_EQ(numbers, (std::set{2, 3, 4}));
}

// The part could not be copied into a further superelement.
TEST(CopyPlan, ASumIsNotWholeWithoutItsParts) {
  const std::vector<PlannedCase> planned = {{.reference = 1, .isNew = true},
                                            {.reference = 2, .isNew = true}};
  CasesUnderway cases(resultCasePortion, planned, 1, nullptr);
  for (const std::size_t i : {0, 1}) cases.noteCopied(i, false);
  // These are positions in `planned`, not references: the case at 1 has the one at 0 as a part.
  // When the part fails, the sum no longer counts as whole, although it was copied itself.
  cases.notePart(1, 0);
  EXPECT_TRUE(cases.isWhole(1));
  cases.noteFailed(0);
  EXPECT_FALSE(cases.isWhole(1));
}

// Load cases without results have numbers, too: a wave goes behind all numbers, not behind the last
// load case.
TEST(CopyPlan, WavesGetNumbersThatAreFreeForAllOfThem) {
  ResultCases there;
  for (int number = 1; number <= 7; ++number) there.set(staticCase(number, number));
  LoadsFound loads{.hasLoads = true, .loads = {{1, {false, {}}}}, .last = 2};
  loads.waves = {{1, {{2, 0.5F}}}};
  // Load cases reach 3 and results 7. A load with a wave must be free in both, so 1 becomes 1 + 7
  // = 8.
  loads.taken.add(3, 7, 0);
  const CasePlan plan = settleCases(there, {request(staticCase(1, 20), 20)}, {}, loads);
  EXPECT_EQ(plan.loads.at(1).number, 8);
  EXPECT_EQ(plan.cases[0].reference, 8);
  EXPECT_EQ(plan.cases[0].wave, 8);
  const CasePlan both = settleCases(
      there, {request(staticCase(2, 30), 30), request(staticCase(1, 20), 20)}, {}, loads);
  // The first request would get 8 as the next reference, 7 + 1, but that number is kept for the
  // case whose wave has it.
  EXPECT_EQ(both.cases[1].reference, 8) << "its own number, also behind a case without waves";
  loads.waves.clear();
  // Without a wave only the numbers of load cases count, which gives 1 + 3 = 4.
  EXPECT_EQ(settleCases(there, {request(staticCase(1, 20), 20)}, {}, loads).loads.at(1).number, 4);
}

}  // namespace
}  // namespace quandel
