/*
 * Runs CHANGE on a results file in which superelements 2 and 3 share case 5 1, and checks what the
 * records hold afterwards. The fixture's constructor stores the data, change() feeds the answers
 * to CHGMEN, and the tests look at the messages in output, at stored() records and at name(). A
 * refused change returns 0 too, so the message and the unchanged record are what tell it from a
 * done one. In the answers, key 1 means superelement 2 and key 2 means superelement 3.
 */
#include "foundation/messages/run_outcome.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_test_files.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// Both superelements get case 5 1 under reference 1, and superelement 3 also case 6 1 under
// reference 2. In RDRESREF the reference is followed by the run and then the number, so 5 1 reads
// {1, 1, 5, ...} and 8 4 reads {1, 4, 8, ...}. Position 5 counts the attributes, and each takes
// three places from 6 on: type, occurrence, value.
class ChangeCommandTest : public CopyFiles {
 protected:
  ChangeCommandTest() {
    storeHierarchy(destination);
    for (const int superelement : {2, 3}) {
      store(destination, superelement, model());
      store(destination, superelement, staticCase(1, 5, 1, 0.5));
    }
    store(destination, 3, staticCase(2, 6, 1, 0.5));
  }
  int change(const std::string& answers) { return run(answers, CHGMEN); }
  // Selects the superelement first, since readCaseName takes none. Of a description just the first
  // line follows, after a slash.
  static std::string name(int superelement, int reference) {
    CaseName found;
    EXPECT_FALSE(useSuperelement(destination, superelement));
    EXPECT_FALSE(readCaseName(reference, found));
    return found.lines.empty() ? found.name : found.name + "/" + found.lines.front();
  }
};

TEST_F(ChangeCommandTest, NumberChangesInAllSuperelementsOrInNone) {
  // Superelement 3 has a case 6 already.
  EXPECT_EQ(change("RESULTCASE-NUMBER ALL 5 1 0 6 1 0 END"), 0);
  EXPECT_TRUE(output.has("New resultcase 6 1 0, already exist in s.el. 12 1")) << output.text();
  // Superelement 2 has no case 6 and could take the number, but stays at 5 1 because superelement
  // 3 can't.
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {1}), (Numbers{1, 1, 5, 0, 0, 0}));
  }
  EXPECT_EQ(change("RESULTCASE-NUMBER ALL 5 1 0 8 4 0 END"), 0);
  EXPECT_TRUE(output.has("Resultcase 5 1 0 re-numbered to 8 4 0 in s.el. 11 1")) << output.text();
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {1}), (Numbers{1, 4, 8, 0, 0, 0}));
  }
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 4, 8, 0, 0, 0}));
  // What one superelement alone calls the case is not its name in all.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 8 4 0 7 4 0 END"), 0);
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 4, 8, 0, 0, 0}));
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 0 10 1 0 END"), 0);
  EXPECT_TRUE(output.has("Old resultcase 9 1 0, not found in s.el. 11 1")) << output.text();
}

// The top superelement has results of its own, and lists a case that only fits as well.
TEST_F(ChangeCommandTest, ResultsOfTheTopFollowWhateverItLists) {
  store(destination, 1, model());
  store(destination, 1, staticCase(1, 5, 1, 0.75));
  store(destination, 1, {{"RDRESREF", {4, 1, 5, 0, 0, 1, 10, 2, 0}}});
  // In the top, 5 1 0 fits both reference 1 and reference 4. What would not be unique in another
  // superelement is no obstacle there.
  EXPECT_EQ(change("RESULTCASE-NUMBER ALL 5 1 0 8 1 0 END"), 0) << output.text();
  for (const int superelement : {1, 2, 3})
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {1}), (Numbers{1, 1, 8, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 1, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.75}));
}

// Static cases have their own number as an attribute, too: it tells them apart when it is given.
TEST_F(ChangeCommandTest, NumberOfAnotherCaseNeedsAnOccurrence) {
  for (const double number : {20, 30})
    store(destination, 2, {{"RDRESREF", {number, 1, number, 0, 0, 1, 10, number, 0}}});
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 30 1 0 20 1 0 END"), 0);
  EXPECT_TRUE(output.has("New resultcase 20 1 0, already exist in s.el. 11 1")) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {30})[2], 30);
  // The existing case 20 has occurrence 20. With occurrence 30 the two differ, so both can be
  // called 20 1.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 30 1 0 20 1 STATIC-LOADVECTOR-NUMBER 30 END"), 0);
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {30})[2], 20) << output.text();
}

TEST_F(ChangeCommandTest, WhatNoCaseCanHaveIsRefused) {
  // Case 5 has no attributes, so the last wish fails on the attribute although its numbers are in
  // range.
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"-5 1 0", "-5 1 0: the numbers must lie between 1 and 16777216."},
      {"5 0 0", "5 0 0: the numbers"},
      {"99999999 1 0", "99999999 1 0: the numbers"},
      {"5 1 LOAD-PARAMETER 7", "5 1 7: it has no such attribute."}};
  for (const auto& [wanted, refusal] : cases) {
    // An exit status of 1 left from the round before would let the check below pass by itself.
    RUNOUTCOME = {};
    EXPECT_EQ(change("RESULTCASE-NUMBER ALL 5 1 0 " + std::string(wanted) + " END"), 0);
    EXPECT_TRUE(output.has(refusal)) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << wanted;
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {1}), (Numbers{1, 1, 5, 0, 0, 0})) << wanted;
  }
}

TEST_F(ChangeCommandTest, EverythingThatTellsCasesApartCounts) {
  // Waves from two directions with two frequencies: no single attribute names one of them.
  int reference = 2;
  // References 3 to 6 become direction/frequency 1/1, 1/2, 2/1 and 2/2.
  for (const double direction : {1, 2}) {
    for (const double frequency : {1, 2}) {
      store(destination, 2,
            {{"RDRESREF",
              {double(++reference), 1, 9, 0, 0, 2, 5, direction, 45, 7, frequency, 0.5}}});
    }
  }
  const auto frequencyOfLast = [] { return stored(destination, 2, "RDRESREF", {6})[10]; };
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 WAVE-DIRECTION-NUMBER 2 8 1 0 END"), 0);
  EXPECT_TRUE(output.has("Old resultcase 9 1 2, not unique in s.el. 11 1")) << output.text();
  // Both occurrences together single out reference 6. The new address names the frequency alone;
  // the direction that it leaves out stays 2.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 WAVE-DIRECTION-NUMBER 2 "
                   "EXCITATION-FREQUENCY-NUMBER 2 9 1 EXCITATION-FREQUENCY-NUMBER 3 END"),
            0);
  EXPECT_EQ(frequencyOfLast(), 3) << output.text();
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 WAVE-DIRECTION 2 EXCITATION-FREQ 3 "
                   "9 1 EXCITATION-FREQ 1 END"),
            0);
  EXPECT_TRUE(output.has("already exist in s.el. 11 1")) << output.text();
  EXPECT_EQ(frequencyOfLast(), 3);
}

TEST_F(ChangeCommandTest, OccurrenceOfAnAttributeIsGivenOnce) {
  // Case 9 for two wave directions.
  const auto directions = [] {
    return Numbers{stored(destination, 2, "RDRESREF", {3})[7],
                   stored(destination, 2, "RDRESREF", {4})[7]};
  };
  store(destination, 2,
        {{"RDRESREF", {3, 1, 9, 0, 0, 1, 5, 1, 45}}, {"RDRESREF", {4, 1, 9, 0, 0, 1, 5, 2, 90}}});
  // The bare third number is an occurrence here: these cases have one attribute, so its type
  // needn't be said. Occurrence 2 belongs to reference 4 already.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 1 9 1 2 END"), 0);
  EXPECT_TRUE(output.has("New resultcase 9 1 2, already exist in s.el. 11 1")) << output.text();
  EXPECT_EQ(directions(), (Numbers{1, 2}));
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 1 9 1 3 END"), 0);
  EXPECT_TRUE(output.has("Resultcase 9 1 1 re-numbered to 9 1 3 in s.el. 11 1")) << output.text();
  EXPECT_EQ(directions(), (Numbers{3, 2}));
  // Nothing tells of which attribute it is the occurrence.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 5 1 0 5 1 2 END"), 0);
  EXPECT_TRUE(output.has("Specify attribute type before occurrence.")) << output.text();
  EXPECT_FALSE(output.has("re-numbered to"));
}

// Some programs number time steps from 0.
TEST_F(ChangeCommandTest, ATimeStepMayHaveNumberZero) {
  const auto step = [](int reference) {
    return stored(destination, 2, "RDRESREF", {reference})[7];
  };
  store(destination, 2,
        {{"RDRESREF", {3, 1, 9, 1, 0, 1, 2, 4, 0.5}}, {"RDRESREF", {4, 1, 9, 1, 0, 1, 2, 5, 1}}});
  // With the word for the attribute, 0 is a step number, whereas in 5 1 0 it means that none is
  // given.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 TIME-INSTANT 4 9 1 TIME-INSTANT 0 END"), 0);
  EXPECT_EQ(step(3), 0) << output.text();
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 TIME-INSTANT 5 9 1 TIME-INSTANT 0 END"), 0);
  EXPECT_TRUE(output.has("New resultcase 9 1 0, already exist in s.el. 11 1")) << output.text();
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 9 1 TIME-INSTANT 0 9 1 TIME-INSTANT 4 END"), 0);
  EXPECT_EQ(step(3), 4) << output.text();
  EXPECT_EQ(step(4), 5);
  // The only one with this number and run has another number.
  store(destination, 2, {{"RDRESREF", {5, 1, 8, 1, 0, 1, 2, 1, 0.5}}});
  // Case 8 1 has step 1 alone. The explicit 0 must not fall back to it merely because it is the
  // sole candidate.
  EXPECT_EQ(change("RESULTCASE-NUMBER 1 END 8 1 TIME-INSTANT 0 7 1 TIME-INSTANT 0 END"), 0);
  EXPECT_TRUE(output.has("Old resultcase 8 1 0, not found in s.el. 11 1")) << output.text();
  EXPECT_EQ(step(5), 1);
}

TEST_F(ChangeCommandTest, NameIsGivenOnceAndKeptWithADescription) {
  EXPECT_EQ(change("RESULTCASE-NAME ALL 5 1 0 'STILL WATER' 'FULL TANKS' END"), 0) << output.text();
  EXPECT_EQ(name(2, 1), "STILL WATER/FULL TANKS");
  EXPECT_EQ(name(3, 1), "STILL WATER/FULL TANKS");
  // The name of another case is refused, which another superelement may have, but not its
  // beginning; a case may keep its own one.
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 6 1 0 'STILL WATER'|STILL '' END"), 0);
  EXPECT_TRUE(output.has("Resultcase name is already in use.")) << output.text();
  // The answer after the bar replaces the refused one. STILL is just the beginning of the other
  // name and so counts as a different one.
  EXPECT_EQ(name(3, 2), "STILL") << output.text();
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 5 1 0 'STILL WATER' 'NO TANKS' END"), 0);
  EXPECT_EQ(name(3, 1), "STILL WATER/NO TANKS");
  EXPECT_EQ(name(2, 1), "STILL WATER/FULL TANKS");
  ASSERT_FALSE(useSuperelement(destination, 3));
  ASSERT_FALSE(replaceCaseName({2, true, "WAVE", {"45 DEGREES", "10 SECONDS", "3", "4", "5"}}));
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 6 1 0 SWELL '30 DEGREES' END"), 0);
  CaseName swell;
  ASSERT_FALSE(useSuperelement(destination, 3));
  ASSERT_FALSE(readCaseName(2, swell));
  EXPECT_EQ(swell.name, "SWELL");
  EXPECT_EQ(swell.lines, (std::vector<std::string>{"30 DEGREES", "10 SECONDS", "3", "4", "5"}));
  // An empty answer keeps what is there, for the name and the description separately.
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 5 1 0 '' '' END"), 0);
  EXPECT_EQ(name(3, 1), "STILL WATER/NO TANKS");
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 5 1 0 '' 'HALF TANKS' END"), 0);
  EXPECT_EQ(name(3, 1), "STILL WATER/HALF TANKS");
}

// The words for attributes can be abbreviated: a case is called so when it lacks the attribute, or
// when its number is enough.
TEST_F(ChangeCommandTest, ANameMayBeginAsAnAttribute) {
  store(destination, 2,
        {{"RDRESREF", {3, 1, 9, 2, 0, 2, 5, 1, 0.5, 7, 1, 0.25}},
         {"RDRESREF", {4, 1, 9, 2, 0, 2, 5, 2, 0.5, 7, 1, 0.25}}});
  // LOAD could begin LOAD-PARAMETER, but case 9 has no such attribute, so it is the name.
  // EXCITATION is one that the case has, so with its 1 it still belongs to the address; ANGLE is
  // the name and 7 the description.
  EXPECT_EQ(change("RESULTCASE-NAME 1 END 5 1 0 WIND '' 9 1 WAVE-DIR 1 LOAD 'A TEXT' "
                   "9 1 WAVE-DIR 2 EXCITATION 1 ANGLE 7 END"),
            0)
      << output.text();
  EXPECT_EQ(name(2, 1), "WIND");
  EXPECT_EQ(name(2, 3), "LOAD/A TEXT");
  EXPECT_EQ(name(2, 4), "ANGLE/7");
}

TEST_F(ChangeCommandTest, NamesThatACutMakesEqualAreRefused) {
  const std::string longest(64, 'N');
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 5 1 0 " + longest + "1 '' END"), 0);
  EXPECT_TRUE(output.has("WARNING: Only 64 letters of a text can be kept:")) << output.text();
  // Cut to 64 letters, this name equals the one kept for case 5, though the texts typed differ in
  // letter 65. Comparing before the cut would let both in.
  EXPECT_EQ(change("RESULTCASE-NAME 2 END 6 1 0 " + longest + "2|OTHER '' END"), 0);
  EXPECT_TRUE(output.has("Resultcase name is already in use.")) << output.text();
  EXPECT_EQ(name(3, 1), longest);
  EXPECT_EQ(name(3, 2), "OTHER");
}

TEST_F(ChangeCommandTest, CasesAreFoundByAnOccurrence) {
  // Type 1 carries the reference as occurrence and type 2 has 7 in each case, so the searches
  // below can tell the types apart.
  for (const double r : {3, 4, 6})
    store(destination, 2, {{"RDRESREF", {r, 1, 9, 1, 0, 2, 1, r, 0.5, 2, 7, 1}}});
  ASSERT_FALSE(useSuperelement(destination, 2));
  ResultCases cases;
  ASSERT_EQ(cases.addStored(), 0);
  const auto references = [&](const CaseAddress& address) {
    std::vector<int> found;
    for (const RDRESREF* one : cases.fitting(address)) found.push_back(one->reference);
    return found;
  };
  EXPECT_EQ(references({9, 1, {}}), (std::vector{3, 4, 6}));
  // Type 0 matches an occurrence of whichever type: 4 is found under type 1.
  EXPECT_EQ(references({9, 1, {{0, 4}}}), std::vector{4});
  EXPECT_EQ(references({9, 1, {{2, 7}, {1, 6}}}), std::vector{6});
  // Reference 4 has the occurrence 4 under type 1, not under type 2.
  EXPECT_TRUE(references({9, 1, {{2, 4}}}).empty());
  EXPECT_TRUE(references({9, 2, {}}).empty());
  EXPECT_EQ(cases.highestReference(), 6);
}

}  // namespace
}  // namespace quandel
