/*
 * Checks through renewCaseLists that equal cases in superelements 2 and 3 end up under one
 * reference, with superelement 1 as the top that lists them. The tests store records under
 * deliberately different references, renew the lists and read the records back. Many renew once in
 * between, so that the top already lists a case before its twin comes into the other superelement.
 * Covered are plain cases, waves with their loads, names at the top and the SET COPY protection.
 */
#include "operations/copy/case_references.h"

#include "database/results/delete_records.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/copy_test_files.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/copy/result_case_names.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// Superelements 2 and 3 have the same cases under different references.
class CaseReferencesTest : public CopyFiles {
 protected:
  // The copy settings are global, so what an earlier test left there has to be cleared.
  CaseReferencesTest() {
    storeHierarchy(destination);
    for (const int superelement : {2, 3}) store(destination, superelement, model());
    COPYSETTINGS = {};
  }
  // A wave moves by its displacement; its force has the same value.
  static Rows wave(double r, double displacement) {
    // The reference comes back as load case number in RBLODCMB, W1EXFORC and the load, so a wave
    // that moves has to be renumbered in all of them. The attributes do not depend on it: waves
    // with different r are the same case.
    return {{"RDRESREF", {r, 1, 9, 2, 0, 1, 7, 1, 0.25}}, {"RBLODCMB", {r, 0, 1, r, 1, 0}},
            {"RVNODDIS", {r, 1, 1, displacement}},        {"WDRESREF", {r, 1, 1, 2, 1, 0.25}},
            {"W1EXFORC", {1, r, displacement, 0}},        load(int(r), 1, displacement)};
  }
  static void expectWave(int superelement, int r, double displacement) {
    for (const Row& row : wave(r, displacement)) {
      // W1EXFORC has the load case as its second key, the others have their reference first.
      const bool isForce = row.name == "W1EXFORC";
      EXPECT_EQ(stored(destination, superelement, row.name, {isForce ? 1 : r, isForce ? r : 1}),
                row.numbers)
          << superelement << " " << row.name;
    }
  }
  // Clears the output so that messages belong to this renewal alone.
  void renew() {
    output.clear();
    EXPECT_EQ(renewCaseLists(destination), 0) << output.text();
  }
};

TEST_F(CaseReferencesTest, AllThatBelongsToACaseGoesWithIt) {
  store(destination, 2, staticCase(1, 5, 1, 0.5));
  store(destination, 2, staticCase(2, 6, 1, 0.25));
  renew();
  // They change places: what stands under one reference must not get into the other one. Case 7
  // comes into the place of case 8, which goes further.
  store(destination, 2, staticCase(7, 7, 1, 0.5));
  // After this renewal the top lists cases 5, 6, 7 and 8 under 1, 2, 7 and 8. These references win
  // over those that superelement 3 brings.
  store(destination, 2, staticCase(8, 8, 1, 0.5));
  renew();
  store(destination, 3, staticCase(8, 7, 1, 7));
  store(destination, 3, staticCase(7, 9, 1, 9));
  store(destination, 3, staticCase(1, 6, 1, 0.75));
  store(destination, 3, staticCase(2, 5, 1, 1.5));
  store(destination, 3,
        {{"RDRESREF", {3, 1, 50, 100, 0, 0}}, {"RDRESCMB", {3, 0, 2, 1, 2, 0, 2, 3, 0}}});
  store(destination, 3, {{"RDSERIES", {1, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 1, 1}}});
  renew();
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {1}), (Numbers{1, 1, 5, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {1, 2}), (Numbers{1, 2, 1, 3}));
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 1.5}));
  // The combination named 1 with factor 2 and 2 with factor 3. The references are exchanged and
  // the factors stay with their cases.
  EXPECT_EQ(stored(destination, 3, "RDRESCMB", {3}), (Numbers{3, 0, 2, 2, 2, 0, 1, 3, 0}));
  EXPECT_EQ(stored(destination, 3, "RDSERIES", {1}).at(1), 1);
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {7, 1}).back(), 7);
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {8}), Numbers());
  // Case 9 stood under 7, which case 7 gets as the listed one. With no other reference to wish
  // for, it receives the next number behind 8.
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {9, 1}).back(), 9);
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {2}), (Numbers{2, 1, 6, 0, 0, 0}));
}

// A wave needs a number that is free for its load case, too.
TEST_F(CaseReferencesTest, AWaveTakesItsLoadsAlongToANumberThatIsFree) {
  for (const bool isTaken : {false, true}) {
    // The first round uses 1 and 4, the second 11 and 14, so that leftovers under one number do
    // not disturb the other round.
    const int first = isTaken ? 11 : 1, other = first + 3;
    store(destination, 2, wave(first, 0.5));
    renew();
    // Both references are unprotected, so the case must remain so under its final one, and the
    // former ones must vanish from the set.
    COPYSETTINGS.unprotectedCases = {first, other};
    // Its loads may be in another file.
    if (isTaken) store(destination, 3, {{"RBLODCMB", {12, 0, 1, double(first), 1, 0}}});
    store(destination, 3, wave(other, 0.75));
    renew();
    // In the first round 4 goes to 1. In the second, load 11 is named by another record in
    // superelement 3, so the wave can't come there from 14. Both superelements then go to 15, the
    // next number behind 14.
    const int now = isTaken ? other + 1 : first;
    expectWave(2, now, 0.5);
    expectWave(3, now, 0.75);
    EXPECT_EQ(COPYSETTINGS.unprotectedCases, std::set{now});
    EXPECT_EQ(stored(destination, 1, "RDRESREF", {other}), Numbers()) << "the top lists it once";
    EXPECT_EQ(stored(destination, 1, "RDRESREF", {now}).at(2), 9);
    // Load 1 came along from 4 in the first round; nothing may come to the occupied 11 in the
    // second.
    EXPECT_EQ(stored(destination, 3, "BNLOAD", {first, 1}).empty(), isTaken);
    // Both rounds use equal attributes. If the case remained under 1, superelement 2 would have it
    // twice in the second round, and it would stay where it is.
    int released = 0;  // the next ones are others
    for (int superelement : {1, 2, 3}) {
      ASSERT_FALSE(useSuperelement(destination, superelement));
      for (const char* group : {"RDRESREF", "WDRESREF", "RBLODCMB"})
        (void)DREC73(group, released, std::array{now}, 1);
      ASSERT_GE(PSEL73(superelement), 0);
    }
  }
}

// Nobody knows where BSELL names the load cases of subelements: they keep their numbers.
TEST_F(CaseReferencesTest, AResultCaseGoesAloneWhereItsLoadsAreNamedInAHiddenPlace) {
  ASSERT_FALSE(useSuperelement(destination, 1));
  ASSERT_GE(PTAB73("BSELL", std::array{0, 0, 0}, 2), 0);
  store(destination, 1, {{"BSELL", {1, 1, 1, 4, 1}}});
  store(destination, 2, wave(1, 0.5));
  store(destination, 3, wave(4, 0.75));
  renew();
  expectWave(2, 1, 0.5);
  // The results go from 4 to 1, the lower of two equally frequent references. RBLODCMB goes along
  // but still names load 4, and the force and the load keep that number.
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.75}));
  EXPECT_EQ(stored(destination, 3, "RBLODCMB", {1}), (Numbers{1, 0, 1, 4, 1, 0}));
  EXPECT_EQ(stored(destination, 3, "W1EXFORC", {1, 4}), (Numbers{1, 4, 0.75, 0}));
  EXPECT_EQ(stored(destination, 3, "BNLOAD", {4, 1}).back(), 0.75);
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {4}), Numbers());

  // Its number alone tells the wave.
  for (const int superelement : {2, 3}) {
    const int r = 10 * superelement;
    Rows plain = wave(r, 0.25);
    // Takes out RBLODCMB, the only record that could name the loads once the result case has
    // another number. Case number 8 sets it apart from the case above.
    plain.erase(plain.begin() + 1);
    plain.front().numbers[2] = 8;
    store(destination, superelement, plain);
  }
  renew();
  // Moving 30 to 20 would cut the case off from its wave, so both references remain and the user
  // is told.
  EXPECT_TRUE(output.has("NOTE: Resultcase 8 1 is listed twice")) << output.text();
  for (const int superelement : {2, 3})
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {10 * superelement, 1}).back(), 0.25);
}

// Superelements may leave the names of their cases to the top one.
TEST_F(CaseReferencesTest, NamesAtTheTopGoWithTheirCases) {
  store(destination, 2, staticCase(1, 5, 1, 0.5));
  store(destination, 3, staticCase(1, 6, 1, 0.5));
  store(destination, 3, staticCase(3, 5, 1, 0.75));
  store(destination, 1, {{"RDRESREF", {1, 1, 6, 0, 0, 0}}, {"RDRESREF", {3, 1, 5, 0, 0, 0}}});
  for (const auto& [reference, name] : {std::pair{1, "SIX"}, {3, "FIVE"}})
    ASSERT_FALSE(storeCaseName({reference, true, name, {}}));
  ASSERT_GE(PSEL73(1), 0);
  renew();
  for (const auto& [number, name] : {std::pair{5, "FIVE"}, {6, "SIX"}}) {
    ASSERT_FALSE(useSuperelement(destination, 1));
    ResultCases listed;
    ASSERT_EQ(listed.addStored(), 0);
    // Looks the cases up by number, not by reference, since what counts is that each name is still
    // with its case.
    const std::vector<const RDRESREF*> found = listed.fitting({number, 1, {}});
    ASSERT_EQ(found.size(), 1U) << number;
    CaseName own;
    ASSERT_FALSE(readCaseName(found.front()->reference, own));
    EXPECT_EQ(own.name, name);
  }
}

// The top superelement alone has the name, and lists the case where no other has it any more.
TEST_F(CaseReferencesTest, ANameGoesAlongToTheNewReference) {
  // Both superelements have 2 and the top lists 1 without results, so only the entry in the list
  // has to change, and the name with it.
  for (const int superelement : {2, 3}) store(destination, superelement, staticCase(2, 5, 1, 0.5));
  store(destination, 1, {{"RDRESREF", {1, 1, 5, 0, 0, 0}}});
  ASSERT_FALSE(storeCaseName({1, true, "FIVE", {}}));
  ASSERT_GE(PSEL73(1), 0);
  renew();
  CaseName name;
  ASSERT_FALSE(useSuperelement(destination, 1));
  ASSERT_FALSE(readCaseName(2, name));
  EXPECT_EQ(name.name, "FIVE");
}

// A case was free to be replaced in one superelement alone, under another reference.
TEST_F(CaseReferencesTest, ACaseIsProtectedUnlessItWasFreeEverywhere) {
  for (const bool isFree : {false, true}) {
    // Different numbers and references keep the second round apart from the case that the first
    // one leaves behind.
    const int number = isFree ? 7 : 5, first = isFree ? 11 : 1, other = first + 1;
    store(destination, 2, staticCase(first, number, 1, 0.5));
    renew();
    store(destination, 3, staticCase(other, number, 1, 0.5));
    COPYSETTINGS.unprotectedCases = {first};
    if (isFree) COPYSETTINGS.unprotectedCases.insert(other);
    renew();
    // Reference 2 or 12 gives way to the listed 1 or 11. With 1 alone unprotected nothing remains
    // in the set; with both 11 and 12 in it, 11 does.
    EXPECT_EQ(COPYSETTINGS.unprotectedCases, isFree ? std::set{first} : std::set<int>());
  }
}

}  // namespace
}  // namespace quandel
