/*
 * Tries the renewal of a sum's description with a table: each row has the former cases, the sum as
 * stored, the new cases and the two results expected. The loop replaces the former cases by the
 * new ones and then brings the former back on the same sum, so the second result builds on the
 * first. Sums are compared as text, in which the order of the attributes counts.
 */
#include "operations/sum_attributes.h"

#include <gtest/gtest.h>

#include <string>

namespace quandel {
namespace {

using Attributes = std::vector<CaseAttribute>;
constexpr int frequency = 1, timeInstant = 2, loadParameter = 4, height = 6, staticLoadVector = 10;

// Each case has analysis 4, so the cases of a row differ by their attributes alone.
std::vector<RDRESREF> casesWith(const std::vector<Attributes>& all) {
  std::vector<RDRESREF> cases;
  for (const Attributes& one : all) cases.push_back({.analysis = 4, .attributes = one});
  return cases;
}
// A sum of like cases with the attribute late reads "104 2:2:0.750000", so a failure shows both
// states in full.
std::string textOf(const RDRESREF& sum) {
  std::string text = std::to_string(sum.analysis);
  for (const CaseAttribute& one : sum.attributes)
    text += " " + std::to_string(one.code) + ":" + std::to_string(one.number) + ":" +
            std::to_string(one.value);
  return text;
}

// What a sum of number 9 has after its cases were replaced, and after they have come back.
TEST(SumAttributes, WhatAUserGaveStays) {
  // A sum of differing cases falls back to none: a static load vector with the sum's own number 9
  // and the value 0.
  const CaseAttribute given{loadParameter, 1, 2.5}, none{staticLoadVector, 9, 0},
      early{timeInstant, 1, 0.5}, late{timeInstant, 2, 0.75}, low{height, 1, 3}, high{height, 1, 4},
      own{timeInstant, 1, 0.625}, level{loadParameter, 1, 1}, later{loadParameter, 2, 1},
      next{loadParameter, 2, 2}, mode{frequency, 1, 0.125};
  // A sum has 100 plus the analysis 4 of its cases, or 100 alone when they differ and it is not
  // complex.
  constexpr int alike = 104, apart = 100;
  struct Sum {
    int analysis;
    Attributes attributes;
  };
  // Level and later differ by number alone, yet cases with one each count as differing. The level
  // of such a sum cannot come from them, so it is taken as given and stays.
  const struct {
    std::string_view what;
    std::vector<Attributes> former;
    // The analysis decides about a time that the former cases lack: in a sum with 104 whose former
    // cases give 100 it is a remnant and goes, in one with 100 it was given and stays.
    Sum sum;
    std::vector<Attributes> cases;
    // The second result need not equal the stored sum: given attributes move behind those of the
    // cases, and 100 becomes 104 when the cases that come back are alike.
    Sum renewed, again;
  } trials[] = {
      {"nothing given",
       {{early}, {early}},
       {alike, {early}},
       {{late}, {late}},
       {alike, {late}},
       {alike, {early}}},
      {"they differ now",
       {{early, low}, {early, low}},
       {alike, {early, low}},
       {{early, low}, {early, high}},
       {apart, {none}},
       {alike, {early, low}}},
      {"load parameter beside the time",
       {{early}},
       {alike, {given, early}},
       {{late}},
       {alike, {late, given}},
       {alike, {early, given}}},
      {"beside what is lost",
       {{early}, {early}},
       {alike, {early, given}},
       {{late}, {early}},
       {apart, {given}},
       {alike, {early, given}}},
      {"of static cases",
       {{}, {}},
       {apart, {given}},
       {{}, {high}},
       {apart, {given}},
       {alike, {given}}},
      {"of cases that differed",
       {{low}, {high}},
       {apart, {given}},
       {{late}, {late}},
       {alike, {late, given}},
       {apart, {given}}},
      {"over a level of theirs",
       {{level}},
       {alike, {given}},
       {{next}},
       {alike, {given}},
       {alike, {given}}},
      {"their level", {{level}}, {alike, {level}}, {{next}}, {alike, {next}}, {alike, {level}}},
      {"their level, which they don't have in common",
       {{level}, {later}},
       {apart, {level}},
       {{next}, {next}},
       {alike, {level}},
       {apart, {level}}},
      {"a kind that no case has",
       {{low}, {high}},
       {apart, {mode}},
       {{high}, {low}},
       {apart, {mode}},
       {apart, {mode}}},
      {"a time, as theirs differ",
       {{early}, {late}},
       {apart, {own}},
       {{late}, {early}},
       {apart, {own}},
       {apart, {own}}},
      {"another time than theirs",
       {{early}},
       {alike, {own}},
       {{late}},
       {alike, {late}},
       {alike, {early}}},
      // Older versions left it when cases without time replaced others.
      {"the time of still earlier ones",
       {{}, {low}},
       {alike, {early}},
       {{}, {low}},
       {apart, {none}},
       {apart, {none}}},
      {"no case was known",
       {},
       {alike, {early, given}},
       {{late}},
       {alike, {late, given}},
       {apart, {given}}},
  };
  for (const auto& trial : trials) {
    const std::vector<RDRESREF> former = casesWith(trial.former), cases = casesWith(trial.cases);
    const auto expect = [&](const RDRESREF& sum, const Sum& expected) {
      EXPECT_EQ(textOf(sum),
                textOf({.analysis = expected.analysis, .attributes = expected.attributes}))
          << trial.what;
    };
    // The number must be set before the call, since the static load vector takes it from the sum.
    RDRESREF sum{.number = 9, .analysis = trial.sum.analysis, .attributes = trial.sum.attributes};
    describeSumAnew(sum, former, cases);
    expect(sum, trial.renewed);
    // Starts from the renewed sum with the two lists exchanged: what the first call dropped can
    // only come back from the cases, and what was given must have survived it.
    describeSumAnew(sum, cases, former);
    expect(sum, trial.again);
  }
}

}  // namespace
}  // namespace quandel
