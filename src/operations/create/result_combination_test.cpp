/*
 * Types CREATE commands into the dialogue against small models written as cards, and checks what
 * RESCMB then answers, tells and stores. A test first brings in its model, then calls combine,
 * which clears the output and leaves the answers to RESCMB, and last compares whole records
 * fetched by their reference. Only the output is cleared, so a combination made earlier in a test
 * still takes up its reference and name until another model is read. Expected records begin with
 * their own length, so a missing or surplus case shows at once.
 */
#include "database/results/text_groups.h"
#include "operations/create/create_test_data.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;
// Attribute codes as they stand in the cards. In an expected RDRESREF record the code is the
// eighth cell: the 10 there is loadVector, while the 10 in front is the length.
constexpr double loadVector = 10, responseFrequency = 1, timeInstant = 2;

class ResultCombination : public CreateCommands {
 protected:
  // CREATE has to be taken off the input first, since RESCMB goes on behind it. The strings of
  // `more` become lines of their own; tests put there what follows a refused answer.
  int combine(const std::string& answers, const std::vector<std::string>& more = {}) {
    output.clear();
    std::vector<std::string> lines = {"CREATE " + answers};
    lines.insert(lines.end(), more.begin(), more.end());
    input.type(lines);
    int word = 0;
    NXTCOM(word, "#", {"CREATE"});
    EXPECT_FALSE(TRMNAT());
    return RESCMB();
  }
  // A case with one attribute.
  static std::string resultCase(int reference, int number, double attribute, int occurrence,
                                int type = 1) {
    // Nine cells, with 0.5 as the value of the attribute. Type 101 makes the case a combined one,
    // which must not be used in a further combination.
    return counted("RDRESREF", {double(reference), 1, double(number), double(type), 0, 1, attribute,
                                double(occurrence), 0.5});
  }
};

TEST_F(ResultCombination, FactorsAndPhasesAreStored) {
  // Reference 4 carries number 3, so that a mix-up of the two shows: the second combination asks
  // for case 3 and has to store reference 4.
  readModel(resultCase(1, 1, loadVector, 1) + resultCase(2, 2, loadVector, 1) +
            resultCase(4, 3, responseFrequency, 1));
  // A basic case is typed as number, run, occurrence, factor and phase. The 180 degrees of case 2
  // are expected as 3.1415927 in the record.
  ASSERT_EQ(combine("99 1 REAL 1 1 0 1 0 2 1 0 -1.5 180 END "
                    "NAME 'DEAD AND LIVE' 'both loads' 100 2 COMPLEX 1 1 0 1 0 3 1 0 2 0 END END"),
            0)
      << output.text();
  EXPECT_TRUE(output.has("THERE ARE    3 RESULTCASES REGISTERED.")) << output.text();
  EXPECT_TRUE(output.has("COMBINED RESULTCASE     99 WRITTEN TO    1 SUPERELEMENT(S)."));

  // Reference 3 is free, but 5 is the first one behind all others.
  EXPECT_EQ(stored(1, "RDRESCMB", {5}), (Numbers{10, 5, 0, 2, 1, 1, 0, 2, -1.5F, 3.1415927F}));
  EXPECT_EQ(stored(1, "RDRESREF", {5}), (Numbers{10, 5, 1, 99, 101, 0, 1, 10, 99, 0.5F}))
      << "both are alike: so is their sum";
  // The length counts itself: four cells in front and three for each basic case, so 4 + 2 * 3 =
  // 10.
  EXPECT_EQ(stored(1, "RDRESCMB", {6}), (Numbers{10, 6, 1, 2, 1, 1, 0, 4, 2, 0}));
  // The basic cases have different attributes here, so no common value remains: 0 stands where the
  // first sum has 0.5.
  EXPECT_EQ(stored(1, "RDRESREF", {6}), (Numbers{10, 6, 2, 100, 106, 1, 1, 10, 100, 0}));

  useWorkingFile("TEST");
  int top = 0, hasName = 0, lines = 0;
  ASSERT_EQ(CSEL73(top), 0);
  std::string name;
  std::vector<std::string> text;
  EXPECT_EQ(GTXT73("TDRESREF", std::array{6}, 1, name, hasName, 5, text, lines), 0);
  EXPECT_EQ(name, "DEAD AND LIVE");
  EXPECT_EQ(text, std::vector<std::string>{"BOTH LOADS"});

  // The blank name that is offered is none, whatever names there are.
  ASSERT_EQ(combine("NAME '' '' 101 1 REAL 1 1 0 1 0 END END"), 0) << output.text();
  EXPECT_EQ(stored(1, "RDRESCMB", {7}), (Numbers{7, 7, 0, 1, 1, 1, 0}));
}

TEST_F(ResultCombination, TheOccurrenceTellsCasesOfOneNumberApart) {
  std::string text;
  for (int i = 1; i <= 3; ++i) text += resultCase(i, 5, responseFrequency, 10 * i);
  readModel(text);
  // By the attribute that is offered, by another one, and one that does not exist.
  ASSERT_EQ(combine("7 1 REAL 5 1 10 1 0 5 1 RESPONSE-FREQ 30 1 0 5 1 40", {"20 1 0 END END"}), 0)
      << output.text();
  EXPECT_TRUE(output.has("NO SUCH OCCURRENCE FOUND")) << output.text();
  // 10 leads to reference 1 and 30 to reference 3. 40 is refused, and the 20 on the next line
  // answers the repeated question with reference 2. The length is 4 + 3 * 3 = 13.
  EXPECT_EQ(stored(1, "RDRESCMB", {4}), (Numbers{13, 4, 0, 3, 1, 1, 0, 3, 1, 0, 2, 1, 0}));

  // Time steps may begin at 0.
  readModel(resultCase(1, 5, timeInstant, 0) + resultCase(2, 5, timeInstant, 1));
  ASSERT_EQ(combine("7 1 REAL 5 1 TIME-INSTANT 0 1 0 END END"), 0) << output.text();
  EXPECT_EQ(stored(1, "RDRESCMB", {3}), (Numbers{7, 3, 0, 1, 1, 1, 0}));

  // Combination 7 carries a number and run that others may have, too, and the only case 8 is not
  // the one that was asked for.
  readModel(resultCase(1, 7, responseFrequency, 1, 101) + resultCase(2, 7, responseFrequency, 2) +
            resultCase(3, 8, responseFrequency, 3));
  ASSERT_EQ(combine("9 1 REAL 7 1 2 1 0 8 1 RESPONSE-FREQ 4", {"3 1 0 END END"}), 0)
      << output.text();
  EXPECT_TRUE(output.has("NO SUCH OCCURRENCE FOUND")) << output.text();
  EXPECT_EQ(stored(1, "RDRESCMB", {4}), (Numbers{10, 4, 0, 2, 2, 1, 0, 3, 1, 0}));
}

TEST_F(ResultCombination, OnlyAWholeNameCounts) {
  const auto named = [](int reference, const std::string& name) {
    return resultCase(reference, reference, loadVector, 1) +
           card("TDRESREF", {4, double(reference), 100.0 + name.size(), 0}) + "        " + name +
           "\n";
  };
  readModel(named(1, "LC1") + named(2, "LC10") + named(3, "Dinner") + named(4, "Wind") +
            named(5, "WIND"));
  ASSERT_EQ(combine("9 1 REAL NAME LC1 1 0 NAME dinner 1 0 NAME LC", {"NAME WIND", "END END"}), 0)
      << output.text();
  // LC1 must not be taken for LC10, and LC fits neither. Capitals make no difference: dinner finds
  // Dinner, but WIND fits both Wind and WIND and is refused. References 1 and 3 remain.
  EXPECT_EQ(stored(1, "RDRESCMB", {6}), (Numbers{10, 6, 0, 2, 1, 1, 0, 3, 1, 0}));
  EXPECT_TRUE(output.has("Resultcase name does not exist")) << output.text();
  EXPECT_TRUE(output.has("Resultcase name is not unique")) << output.text();
  // What is cut is told, and found again as it was typed.
  const std::string longest(64, 'N');
  // DINNER is taken by Dinner, while LC is free although LC1 begins with it. The names ending in 1
  // and 2 have 65 letters and are cut to the same 64, so the second is refused and OTHER answers
  // instead. Combination 12 then finds 11 by its uncut name and refuses it as combined.
  ASSERT_EQ(combine("NAME DINNER", {"LC '' 10 1 REAL 1 1 0 1 0 END NAME " + longest +
                                        "1 '' 11 1 "
                                        "REAL 2 1 0 1 0 END NAME " +
                                        longest + "2",
                                    "OTHER '' 12 1 REAL NAME " + longest + "1", "END END"}),
            0);
  EXPECT_TRUE(output.has("Resultcase name is already in use.")) << output.text();
  EXPECT_TRUE(output.has("WARNING: Only 64 letters of a text can be kept:"));
  EXPECT_TRUE(output.has("Cannot use combined resultcase in further combinations."));
}

TEST_F(ResultCombination, NamesMayHaveLettersWithAccents) {
  // 107 is 100 plus the seven letters of the name; a letter with an accent counts once, though it
  // takes two bytes.
  readModel(resultCase(1, 1, loadVector, 1) + card("TDRESREF", {4, 1, 107, 0}) +
            "        Kräne Ü\n");
  std::string letters;  // of two bytes each: the 64th byte is the first half of one
  for (int i = 0; i < 40; ++i) letters += "é";
  ASSERT_EQ(combine("NAME X" + letters + " '' 9 1 REAL NAME 'KRÄNE ü' 1 0 END END"), 0)
      << output.text();
  EXPECT_TRUE(output.has("WARNING: Only 32 letters of a text can be kept:")) << output.text();
  EXPECT_EQ(stored(1, "RDRESCMB", {2}), (Numbers{7, 2, 0, 1, 1, 1, 0}));
  // X and 31 letters take 1 + 62 = 63 bytes, which makes the 32 letters of the warning. One byte
  // more would be half a letter.
  EXPECT_TRUE(output.has("X" + letters.substr(0, 62))) << output.text();
  EXPECT_FALSE(output.has("X" + letters.substr(0, 63))) << output.text();
}

TEST_F(ResultCombination, WhatCannotBeCombinedIsRefused) {
  readModel(resultCase(1, 1, loadVector, 1) + resultCase(2, 2, loadVector, 1, 101));
  EXPECT_EQ(combine("2 1", {"0", "3 0", "1 REAL END", "3 1 REAL 8 1", "END", "END"}), 0)
      << output.text();
  for (const std::string_view refusal :
       {"COMBINATION RESULTCASE ALREADY EXISTS.",
        "NEGATIVE COMBINATION RESULTCASE NUMBER IS IMPOSSIBLE", "NEGATIVE RUN NUMBER IS IMPOSSIBLE",
        "COMBINATION IGNORED: ZERO BASIC RESULTCASES REFERENCED.",
        "BASIC RESULTCASE SPECIFIED IS NOT FOUND."}) {
    EXPECT_TRUE(output.has(refusal)) << refusal << "\n" << output.text();
  }
  // Case 2 is a combined one. Unlike the refusals above, which are asked again, this one ends the
  // command with -1.
  EXPECT_EQ(combine("3 1 REAL 1 1 0 1 0 2 1"), -1);
  EXPECT_TRUE(output.has("CANNOT USE COMBINED RESULTCASESIN FURTHER COMBINATIONS."));
  EXPECT_EQ(combine("3 1 REAL 1 1 0 1 .."), 0) << "ended by the user";
  EXPECT_EQ(stored(1, "RDRESCMB", {3}), Numbers{});
}

TEST_F(ResultCombination, EverySuperelementWithTheBasicCasesGetsIt) {
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) +
                      card("HIERARCH", {11, 1, 9, 1, 2, 0, 0, 3, 2, 3, 4}) +
                      card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 4, 8, 2, 1, 0, 1, 0}) + endCard(1));
  const std::string both = resultCase(1, 1, loadVector, 1) + resultCase(2, 2, loadVector, 1);
  write("R5H2.KIF", card("IDENT", {1, 5, 3, 0}) + both + endCard());
  write("R7H3.KIF",
        card("IDENT", {1, 7, 3, 0}) + both + resultCase(3, 3, loadVector, 1) + endCard());
  write("R8H4.KIF", card("IDENT", {1, 8, 3, 0}) + resultCase(1, 1, loadVector, 1) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  ASSERT_EQ(combine("9 1 REAL 1 1 0 1 0 2 1 0 1 0 END END"), 0) << output.text();
  EXPECT_TRUE(output.has("COMBINATION WRITTEN TO SUPERELEMENT TYPE      7, INDEX   1"))
      << output.text();
  EXPECT_TRUE(output.has("SUPERELEMENT TYPE      8, INDEX    2")) << output.text();
  EXPECT_TRUE(output.has("COMBINED RESULTCASE      9 WRITTEN TO    2 SUPERELEMENT(S)."));
  const Numbers expected = {10, 4, 0, 2, 1, 1, 0, 2, 1, 0};
  // Reference 3 is free in superelement 2 but taken in 3. Both get 4, so that the combination has
  // the same reference everywhere.
  EXPECT_EQ(stored(2, "RDRESCMB", {4}), expected);
  EXPECT_EQ(stored(3, "RDRESCMB", {4}), expected) << "behind the case that only this one has";
  EXPECT_EQ(stored(3, "RDRESREF", {3})[3], 3);
  // Superelement 4 has only basic case 1, and a sum without case 2 must not be written.
  EXPECT_EQ(stored(4, "RDRESCMB", {4}), Numbers{});
}

}  // namespace
}  // namespace quandel
