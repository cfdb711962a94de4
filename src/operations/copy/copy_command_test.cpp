// What COPY is asked for, refuses and forgets.
#include <array>

#include "database/results/pointer_tables.h"
#include "database/results/record_access.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/copy_test_files.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

// copy() can return 0 although a case was refused as protected, so the tests read the stored
// values as well.
class CopyCommandTest : public CopyRuns {};

// The user has read another model since, or opened another file; or the source is another one.
TEST_F(CopyCommandTest, WhatWasAskedForEndsWithItsFiles) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, staticCase(1, 9, 1, 0.5));
  // Each entry makes the requests stale in its own way: the first by a new count of the model, the
  // second by an explicit call.
  const std::pair<std::string_view, void (*)()> changes[] = {
      {"another model", [] { ++WORKINGMODEL; }},
      {"another source", [] { forgetCopyRequests(true); }}};
  for (const auto& [what, change] : changes) {
    // Lets the request below aim at case 9, which the destination has; hence the warning about
    // overwriting.
    EXPECT_EQ(set("PROTECTION 9 1 0 UNPROTECTED END"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 1 1 0 9 1 0 END"), 0) << output.text();
    EXPECT_TRUE(output.has("COPY will overwrite existing data.")) << output.text();
    EXPECT_EQ(set("VERIFICATION GCOORD OFF"), 0) << output.text();
    change();
    EXPECT_EQ(copy("ALL RESULTS"), 1) << what;
    EXPECT_TRUE(VEROFF.empty()) << what;
    EXPECT_TRUE(output.has("resultcases have not been defined.")) << output.text();
    // The old value shows that the forgotten request from 1 1 0 to 9 1 0 wasn't carried out; it
    // would be 0.25 then.
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  }
  VEROFF = {"GCOORD"};
  forgetCopyRequests(false);
  EXPECT_EQ(VEROFF.size(), 1U) << "what is said before the first source is meant for it";
}

TEST_F(CopyCommandTest, CasesThatCameSinceKeepTheirPlace) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES 1 1 0 9 1 0 END"), 0) << output.text();
  // Takes reference 1 after the request was made, so a place fixed at SET COPY would be wrong:
  // case 9 has to come in as reference 2.
  store(destination, 2, staticCase(1, 8, 1, 0.5));  // as MERGE or CREATE does
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {2}), (Numbers{2, 1, 9, 0, 0, 0}));
  // What came under the same number is protected like all that is there.
  EXPECT_EQ(set("RESULTCASES 1 1 0 7 1 0 END"), 0) << output.text();
  // Case 7 wasn't there when the request was accepted. COPY must check the protection again, or
  // 0.25 would replace the 0.75.
  store(destination, 2, staticCase(3, 7, 1, 0.75));
  store(source, 2, {load(1, 1, 20)});
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("NOT COPIED: Destination was protected.")) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {3, 1}), (Numbers{3, 1, 1, 0.75}));
  EXPECT_TRUE(stored(destination, 2, "BNLOAD", {1, 1}).empty()) << "loads come with results";
}

TEST_F(CopyCommandTest, RefusalsLeaveTheDestinationAsItWas) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  // Reference 1 must keep its 0.5, and no reference 2 may appear, which would be a case that was
  // added.
  const auto isUntouched = [&] {
    return stored(destination, 2, "RVNODDIS", {1, 1}) == Numbers{1, 1, 1, 0.5} &&
           stored(destination, 2, "RDRESREF", {2}).empty();
  };
  EXPECT_EQ(copy("ALL RESULTS"), 1);
  EXPECT_TRUE(output.has("Can not copy results, since source & destination"));
  EXPECT_EQ(copy("9"), 1);
  EXPECT_TRUE(output.has("No such source superelement key, key limits = [1,2].")) << output.text();

  // The existing case is protected; the new one cannot be copied since the models differ.
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0);
  EXPECT_TRUE(output.has("Destination resultcase is protected,")) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0);
  EXPECT_TRUE(output.has("NOT COPIED: Destination was protected."));
  EXPECT_TRUE(isUntouched());
  // CLEAR empties the list first; then 1 1 goes to 2 1, and the same wish again is refused.
  EXPECT_EQ(set("RESULTCASES CLEAR 1 1 0 2 1 0 1 1 0 2 1 0 END"), 0);
  EXPECT_TRUE(output.has("cannot copy twice to same destination.")) << output.text();
  // Source key 1 goes to destination key 2, that is superelement 3, so superelement 2 stays as it
  // was.
  EXPECT_EQ(copy("1 2 RESULTS"), 0) << "the models of 2 and 3 are the same";
  EXPECT_TRUE(isUntouched());

  ASSERT_FALSE(useSuperelement(source, 2));
  store(source, 2, {{"GCOORD", {3, 1, 1, 1}}});
  EXPECT_EQ(copy("1 1 RESULTS"), 1);
  EXPECT_TRUE(output.has("Number of instances not identical"));
  EXPECT_TRUE(output.has("Number of verification error(s) =")) << output.text();
  EXPECT_TRUE(isUntouched());
  store(destination, 2, {{"GCOORD", {3, 1, 1, 1}}, {"GCOORD", {4, 1, 1, 2}}});
  EXPECT_EQ(copy("1 1 RESULTS"), 1) << "the destination has a node more";
  EXPECT_TRUE(isUntouched());

  fromSource = 0;
  EXPECT_EQ(copy(""), 1);
  EXPECT_TRUE(output.has("ERROR: COPY source file is undefined."));
}

// Answers that follow a refused one are those to questions that aren't asked.
TEST_F(CopyCommandTest, ARefusedCaseShiftsNoAnswers) {
  storeModels();
  for (const int reference : {1, 2})
    store(source, 2, staticCase(reference, reference, reference, 1));
  store(source, 2, {{"RDRESREF", {3, 1, 50, 100, 0, 0}}, {load(1, 1, 10)}, {load(2, 1, 20)}});
  for (const std::string refused : {"92 3 0", "50 1 0"}) {
    // After the refusal the rest up to the bar is dropped. If it were read on, 1 1 0 2 1 0 would
    // become a request; so the single one is from 2 to 5.
    EXPECT_EQ(set("RESULTCASES CLEAR " + refused + " 1 1 0 2 1 0|2 1 0 5 1 0 END"), 0);
    const auto& requests = COPYSETTINGS.resultCases.requests;
    ASSERT_EQ(requests.size(), 1U) << output.text();
    EXPECT_EQ(requests[0].source.number, 2);
    EXPECT_EQ(requests[0].wanted.number, 5);
  }
  // Load 9 isn't in the source, so the 1 2 before the bar goes too, and load 1 to 7 is what
  // remains.
  EXPECT_EQ(set("LOADCASES 9 1 2|1 7 END"), 0) << output.text();
  ASSERT_EQ(COPYSETTINGS.loadCases.requests.size(), 1U) << output.text();
  EXPECT_EQ(COPYSETTINGS.loadCases.requests[0].destination, 7);
}

// Two steps want the place of the one that is there: both are refused, and the plain case gets it.
TEST_F(CopyCommandTest, SetCopyTellsWhatCopyOverwrites) {
  // The steps differ in reference and run alone. ALL 1 puts both into run 1, where they would have
  // the same address as the step in the destination.
  const auto step = [](double reference, double run) {
    return Row{"RDRESREF", {reference, run, 1, 5, 0, 1, 2, 1, 0.5}};
  };
  storeModels();
  store(destination, 2, {step(1, 1)});
  store(source, 2, {{"RDRESREF", {1, 1, 1, 0, 0, 0}}, step(2, 2), step(3, 3)});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  // Ties what SET COPY announced to what COPY does: overwriting leaves the plain case at reference
  // 1, adding it gives a reference 2.
  const bool isOverwritten = output.has("COPY will overwrite existing data.");
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {2}).empty(), isOverwritten) << output.text();
}

TEST_F(CopyCommandTest, VerificationAndTolerancesAreSettled) {
  storeModels();
  // The two values differ by 0.0000002, that is 2e-5 of 0.01: too much at first, but within the
  // relative tolerance of 0.001 set below.
  store(source, 2, {{"GECCEN", {1, 0.01}}});
  store(destination, 2, {{"GECCEN", {1, 0.0100002}}});
  EXPECT_EQ(copy("1 1 MODEL"), 1);
  EXPECT_TRUE(output.has("Relative tolerance violation")) << output.text();
  EXPECT_TRUE(output.has("Field   3, Source value =")) << output.text();
  EXPECT_EQ(set("VERIFICATION GECCEN OFF"), 0);
  EXPECT_EQ(copy("1 1 MODEL"), 0) << output.text();
  EXPECT_EQ(set("VERIFICATION GECCEN ON"), 0);
  EXPECT_EQ(set("TOLERANCE 0.0 0.001"), 0);
  EXPECT_EQ(copy("1 1 MODEL"), 0) << output.text();
  EXPECT_FLOAT_EQ(WORKSTATE.relativeTolerance, 0.001F);
  // A node has no tolerance.
  EXPECT_FALSE(output.has("SUPPORTS")) << output.text();
  // 200001 and 200002 differ by 5e-6 of their size, far less than the 0.001 now allowed, but they
  // name different nodes and so must agree exactly.
  store(source, 2, {{"BNIEQ", {1, 200001, 1}}});
  store(destination, 2, {{"BNIEQ", {1, 200002, 1}}});
  (void)copy("1 1 MODEL");
  EXPECT_TRUE(output.has("SUPPORTS")) << output.text();
}

// Such a number would take all memory, when there was room for each load case up to it.
TEST_F(CopyCommandTest, ALoadWithADamagedNumberIsNoLoadCase) {
  storeModels();
  store(destination, 2, {load(1, 1, 20)});
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(source, 2, {{"BNWALO", {1, 1, 2, 3}}});
  std::array<float, 1> damaged{1e18F};
  int superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  DataGroup& loads = *IDGW73("BNWALO").group;
  // Writes 1e18 straight into the stored entry. It is far beyond what an int holds, so a plain
  // conversion of it would be undefined.
  ASSERT_TRUE(writeNumbers(loads, readEntry(loads, entryNumber(loads, {1, 1, 0})), 2, damaged));
  ASSERT_GE(PSEL73(superelement), 0);
  EXPECT_EQ(set("RESULTCASES 1 1 0 9 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
}

TEST(CopySettings, DatatypeNamesStandForThemselvesAlone) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  int off = 0, on = 1, state = 0;
  // Switched off in an order that isn't alphabetical; VEROFF comes out sorted at the end.
  for (const char* name : {"GCHANR", "GNODE", "GCOORD"}) VERSWT(1, name, off);
  output.clear();
  VERSWT(1, "GNODE", off);
  EXPECT_TRUE(output.lines.empty()) << "it was off already";
  // With 2 the state is asked: GCHAN is on, though GCHANR, which begins alike, is off.
  VERSWT(2, "GCHAN", state);
  EXPECT_EQ(state, 1);
  VERSWT(1, "GCHANR", on);
  EXPECT_EQ(VEROFF, (std::vector<std::string>{"GCOORD", "GNODE"}));
}

}  // namespace
}  // namespace quandel
