#include "operations/sum_attributes.h"

#include <gtest/gtest.h>

#include <string>

namespace quandel {
namespace {

using Attributes = std::vector<CaseAttribute>;
constexpr int timeInstant = 2, loadParameter = 4, height = 6, staticLoadVector = 10;

std::vector<RDRESREF> casesWith(const std::vector<Attributes>& all) {
  std::vector<RDRESREF> cases;
  for (const Attributes& one : all) cases.push_back({.analysis = 4, .attributes = one});
  return cases;
}
std::string textOf(const Attributes& attributes) {
  std::string text;
  for (const CaseAttribute& one : attributes)
    text += std::to_string(one.code) + ":" + std::to_string(one.number) + ":" +
            std::to_string(one.value) + " ";
  return text;
}

// What a sum of number 9 has after its cases were replaced, and after they have come back.
TEST(SumAttributes, WhatAUserGaveStays) {
  const CaseAttribute given{loadParameter, 1, 2.5}, none{staticLoadVector, 9, 0},
      early{timeInstant, 1, 0.5}, late{timeInstant, 2, 0.75}, low{height, 1, 3}, high{height, 1, 4},
      own{timeInstant, 1, 0.625};
  const struct {
    std::string_view what;
    std::vector<Attributes> former;
    Attributes sum;
    std::vector<Attributes> cases;
    Attributes renewed;
    Attributes again;
    Attributes theirs = {};  // where the sum keeps something else
  } trials[] = {
      {"nothing given", {{early}, {early}}, {early}, {{late}, {late}}, {late}, {early}},
      {"they differ now",
       {{early, low}, {early, low}},
       {early, low},
       {{early, low}, {early, high}},
       {none},
       {early, low}},
      {"load parameter beside the time",
       {{early}, {early}},
       {given, early},
       {{late}, {late}},
       {given, late},
       {given, early}},
      {"beside what is lost",
       {{early}, {early}},
       {early, given},
       {{late}, {early}},
       {given},
       {given, early}},
      {"in place of all", {{low}, {low}}, {given}, {{high}, {high}}, {given}, {given}},
      {"of static cases", {{}, {}}, {given}, {{}, {high}}, {given}, {given}},
      {"of cases that differed",
       {{low}, {high}},
       {given},
       {{late}, {late}},
       {given, late},
       {given}},
      {"they still differ",
       {{low}, {early}},
       {given, none},
       {{high}, {early}},
       {given, none},
       {given, none}},
      {"another value than theirs",
       {{early, low}, {early, low}},
       {own, low},
       {{late, high}, {late, high}},
       {own, high},
       {own, low},
       {late}},
      {"another number for theirs",
       {{early}, {early}},
       {{timeInstant, 7, 0.5}},
       {{late}, {late}},
       {{timeInstant, 7, 0.75}},
       {{timeInstant, 7, 0.5}}},
      // CHANGE has given one case another number since the sum was made.
      {"a case has another number",
       {{early}, {{timeInstant, 3, 0.5}}},
       {early},
       {{late}, {late}},
       {late},
       {none}},
      {"no case was known", {}, {early, given}, {{late}, {late}}, {late, given}, {late, given}},
  };
  for (const auto& trial : trials) {
    const std::vector<RDRESREF> former = casesWith(trial.former), cases = casesWith(trial.cases);
    RDRESREF sum{.number = 9, .analysis = 104, .attributes = trial.sum};
    EXPECT_EQ(textOf(describeSumAnew(sum, former, cases)), textOf(trial.theirs)) << trial.what;
    EXPECT_EQ(textOf(sum.attributes), textOf(trial.renewed)) << trial.what;
    if (!former.empty()) describeSumAnew(sum, cases, former);
    EXPECT_EQ(textOf(sum.attributes), textOf(trial.again)) << trial.what;
  }
}

}  // namespace
}  // namespace quandel
