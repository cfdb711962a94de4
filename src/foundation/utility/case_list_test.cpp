/*
 * Checks that case lists are written compactly and still answer whether one holds all the cases of
 * another, in full, shortened or as a digest. Lists are built through CaseList and compared as
 * text, and the last test feeds each list into the next, as when an output grows run by run.
 */
#include "foundation/utility/case_list.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(CaseList, TellsWhetherAnotherHasAllItsCases) {
  struct Case {
    int number, run;
    const char* name;
  };
  const auto list = [](std::initializer_list<Case> cases, std::size_t longest = 1500) {
    CaseList found;
    for (const auto& [number, run, name] : cases) found.add(number, run, name);
    return found.text(longest);
  };
  EXPECT_EQ(list({{1, 1, ""}, {3, 1, ""}, {2, 1, ""}, {7, 1, ""}, {2, 1, ""}, {1, 2, ""}}),
            "1:1-3,7 2:1");
  EXPECT_EQ(list({{1, 1, ""}, {3, 1, ""}}), "1:1,3");
  EXPECT_FALSE(hasCasesOf(list({{1, 1, ""}, {3, 1, ""}}), list({{1, 1, ""}, {2, 1, ""}})));
  // Number 11 in run 1 and number 1 in run 11 show that runs and numbers aren't mixed up, and that
  // 1 isn't found inside 11.
  const std::string all = list({{1, 1, "WIND"}, {2, 1, ""}, {3, 1, ""}, {11, 1, ""}, {1, 11, ""}});
  for (const auto& some : {list({}), list({{1, 1, "WIND"}}), list({{2, 1, ""}, {11, 1, ""}}), all})
    EXPECT_TRUE(hasCasesOf(all, some)) << some;
  for (const Case& other : {Case{1, 1, ""}, {1, 1, "SEA"}, {4, 1, ""}, {2, 2, ""}, {11, 11, ""}})
    EXPECT_FALSE(hasCasesOf(all, list({{2, 1, ""}, other}))) << other.number << other.run;
  EXPECT_FALSE(hasCasesOf("", all));
  for (const char* damaged : {" ", "  1:1 ", ":", "~:,-", "1-:1-", "9-1~x:2"}) {
    EXPECT_FALSE(hasCasesOf(damaged, all)) << damaged;
    EXPECT_FALSE(CaseList(damaged).addAsBefore(5, 7)) << damaged;
  }
  // One that is too long is the same one or another.
  const std::string digest = list({{1, 1, ""}, {3, 1, ""}}, 3);
  // The list 1:1,3 has 5 characters and nothing to join, so the limit of 3 leaves its digest: the
  // sign and 16 digits.
  EXPECT_EQ(digest.size(), 17U);
  EXPECT_TRUE(hasCasesOf(list({{1, 1, ""}, {3, 1, ""}}), digest));
  EXPECT_FALSE(hasCasesOf(list({{1, 1, ""}, {3, 1, ""}, {4, 1, ""}}), digest));

  const std::string one = list({{1, 1, ""}}), other = list({{0, 0, "SERIES"}}),
                    both = joinedCases(one, other);
  for (const std::string& part : {one, other}) {
    EXPECT_EQ(joinedCases(part, ""), part);
    EXPECT_TRUE(hasCasesOf(both, part));
    EXPECT_FALSE(hasCasesOf(part, both));
  }
  // Each run has a number of its own, so no two are alike. 250 parts of 7 characters with the
  // blanks between make 1999, more than the 1500 allowed, and text() gives a digest.
  CaseList manyRuns;
  for (int run = 100; run < 350; ++run) manyRuns.add(run, run, "");
  for (const std::string& part : {digest, manyRuns.text()}) {
    EXPECT_EQ(joinedCases(part, other).size(), 17U);
    EXPECT_FALSE(hasCasesOf(joinedCases(part, other), joinedCases(part, one)));
  }
}

TEST(CaseList, KeepsWhatAnEarlierListTells) {
  CaseList first;
  first.add(1, 1, "");
  for (const int number : {3, 4, 5}) first.add(number, 2, "WIND\nR2.KIF");
  first.add(3, 2, "SEA");
  CaseList next(first.text());
  // Number 3 stands in run 2 under two names. One call has to bring back both, or the texts
  // compared at the end would differ.
  for (const int number : {3, 4, 5}) EXPECT_TRUE(next.addAsBefore(number, 2));
  for (const auto& [number, run] : {std::pair(2, 1), {6, 2}, {3, 3}})
    EXPECT_FALSE(next.addAsBefore(number, run));
  EXPECT_TRUE(next.addAsBefore(1, 1));
  EXPECT_EQ(next.text(), first.text());
}

// Each night a run is added to one of many names.
TEST(CaseList, KnowsItsRunsWhenTheirNamesNeedTooMuchRoom) {
  // With digests that differ, 100 names take 1391 characters, which fit until run 10 brings them
  // to 1509. 120 names need 1691 and are joined from the start.
  for (const int names : {100, 120, 2000}) {
    CaseList list, other;
    for (int number = 1; number <= names; ++number) {
      list.add(number, 1, "WIND " + std::to_string(number));
      other.add(number, 1, "SEA " + std::to_string(number));
    }
    std::string before = list.text();
    EXPECT_LE(before.size(), longestCaseList);
    for (int run = 2; run < 400; ++run) {
      CaseList next(before);
      // The joined form loses the single names but keeps the numbers, so the last one is still
      // found in run 1.
      EXPECT_TRUE(next.addAsBefore(names, 1));
      list.add(1, run, "R2.KIF");
      const std::string text = list.text();
      // This has to hold also at the step where the new list has joined names and the one before
      // still has them all.
      EXPECT_TRUE(hasCasesOf(text, before)) << text << "\n" << before;
      EXPECT_FALSE(hasCasesOf(text, other.text()));
      EXPECT_FALSE(hasCasesOf(before, text));
      before = text;
    }
  }
}

}  // namespace
}  // namespace quandel
