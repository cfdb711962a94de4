/*
 * Feeds cards to READLDCOMB and READAMOD and compares the tables, the outputs and the count of
 * things left out with what is expected. Each test has its own model with three load cases, puts
 * cards into the global CONVERSIONRUN and runs a reader; most then compare the stored combinations
 * as one line of text. The columns in the card strings matter, since the readers cut names and
 * factors out by position. Cards and outputs belong to CONVERSIONRUN and not to the model, so they
 * are set right before each reader runs.
 */
#include "converters/deck/reader/sacs/combination_reader.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// The load cases are 1, 2 and A.B. RENAMELC makes APB of the last one and notes it in renamed,
// where the readers find it by the name on the card.
struct CombinationRun : DeckRun {
  CombinationRun() {
    for (const char* name : {"   1", "   2", "A.B"}) {
      model.LCNAMES.add(name);
      std::string line = card({{1, "LOADCN"}, {7, name}});
      bool hasChanged = false;
      RENAMELC(model.LCNAMES, renamed, line, hasChanged);
    }
  }
  int read(std::string_view head, const std::vector<std::string>& lines) {
    // Replaces the whole list, so a second run in the same test doesn't read the cards of the
    // first.
    std::vector<std::string>& cards = CONVERSIONRUN.cards(lists::combinations);
    cards = {std::string(head)};
    cards.insert(cards.end(), lines.begin(), lines.end());
    return READLDCOMB(model, renamed);
  }
  // "1001: 1*0.5 2*1 "
  std::string combinations() const {
    std::string all;
    for (int i = 1; i <= model.LCOMBLIST.size(); ++i) {
      all += std::string(trimmedBoth(model.LCOMBNAMES(i).view())) + ": ";
      // Factors have three significant digits: 1.1 shows as 1.10 and 0.5 as 0.500. Positions of
      // waves don't show, so their test looks at the components directly.
      for (const auto& component : model.LCOMBLIST(i).components) {
        all += std::string(trimmedBoth(component.name.view())) + "*" +
               std::string(trimmedBoth(generalColumns(component.factor, 12, 3))) + " ";
      }
    }
    return all;
  }
  RenamedCases renamed;
};

TEST(DeckCombinationReader, EitherFormOfTheCards) {
  // The columns alone tell the form. At the left edge the point of "100." is in column 14, the
  // first place that LDCOMBFORM() accepts. Without points, 150 and the name 1 both reach into
  // columns 16 to 21, and the blank between them decides. In the two cases with an old head and
  // names first, neither sign is there, and the factors aren't divided by 100.
  const struct {
    const char *what, *head;
    std::string line;
    const char* expected;
  } cases[] = {
      {"names first", "LCOMB", card({{1, "LCOMB"}, {7, "1001"}, {12, "   1  1.10   2   0.5"}}),
       "1001: 1*1.10 2*0.500 "},
      {"percentages first", "LDCOMB",
       card({{1, "LDCOMB"}, {7, "1001"}, {11, "  100.0  1   50.0  2"}}), "1001: 1*1.00 2*0.500 "},
      {"at the left edge", "ldcomb", card({{1, "LDCOMB"}, {7, "1001"}, {11, "100.     1"}}),
       "1001: 1*1.00 "},
      {"the old head with names first", "LDCOMB",
       card({{1, "LDCOMB"}, {7, "1001"}, {12, "   1  1.10"}}), "1001: 1*1.10 "},
      {"names and factors at the left edge", "LDCOMB",
       card({{1, "LDCOMB"}, {7, "1001"}, {12, "1   1.5   2   0.5"}}), "1001: 1*1.50 2*0.500 "},
      {"percentages without points", "LDCOMB",
       card({{1, "LDCOMB"}, {7, "1001"}, {11, "    150  1     50  2"}}), "1001: 1*1.50 2*0.500 "},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    CombinationRun run;
    ASSERT_EQ(run.read(test.head, {test.line}), 0) << run.screen.text();
    EXPECT_EQ(run.combinations(), test.expected);
  }
}

TEST(DeckCombinationReader, OldAndNewCardsInOneDeck) {
  const std::string old = card({{1, "LDCOMB"}, {7, "1001"}, {11, "  110.0  1   50.0  2"}});
  const std::string young = "LCOMB 1002 1   1.5   2   0.5";
  // Has no point and no blank inside a field, so it can only be read as 100 percent of load case 2
  // because card 1001 has settled the form before it.
  const std::string oldWithoutPoint = card({{1, "LDCOMB"}, {7, "1003"}, {11, "100      2"}});
  // In the second order an LCOMB card and a bare LDCOMB come first. Neither may settle the form
  // for the LDCOMB cards behind them.
  for (const auto& lines : {std::vector{old, young, oldWithoutPoint},
                            std::vector{young, std::string("LDCOMB"), old, oldWithoutPoint}}) {
    CombinationRun run;
    ASSERT_EQ(run.read(lines[0] == old ? "LDCOMB" : "LCOMB", lines), 0);
    const std::string all = run.combinations();
    EXPECT_NE(all.find("1001: 1*1.10 2*0.500 "), std::string::npos) << all;
    EXPECT_NE(all.find("1002: 1*1.50 2*0.500 "), std::string::npos) << all;
    EXPECT_NE(all.find("1003: 2*1.00 "), std::string::npos) << all;
  }
}

TEST(DeckCombinationReader, ComponentsAreLoadCasesAndEarlierCombinations) {
  CombinationRun run;
  // The 0.0 for load case 2 is passed over without a report. A-B is not A.B and is dropped, as are
  // 1002 inside itself and the unknown 1003. The later card of 1001 adds 2*3.00 to what the first
  // one gave.
  ASSERT_EQ(run.read("LCOMB", {"LCOMB 1001    1   1.0 A.B   2.0", "LCOMB 1001    2   0.0 A-B   1.0",
                               "LCOMB", "LCOMB 1002 1001   1.01002   1.01003   1.0",
                               "LCOMB 1001    2   3.0", "LCOMB         2   3.0"}),
            0);
  EXPECT_EQ(run.combinations(), "1001: 1*1.00 APB*2.00 2*3.00 1002: 1001*1.00 ");
  EXPECT_EQ(run.lines(Output::log),
            "\nNon-existing load cases/combinations in load combinations detected. See CHK file "
            "for more information.\n");
  EXPECT_EQ(run.lines(Output::check),
            "Warning: Load combination without a name skipped:\n"
            "LCOMB         2   3.0\n"
            "\nNon-existing load cases/combinations in load combinations detected.\n"
            "Delete the following load cases/combinations in load combinations from SACS input "
            "file prior to import:\n A-B\n1002\n1003\n");
  // Three dropped names and the card without a name; the bare LCOMB card doesn't count.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 4);

  CombinationRun empty;
  EXPECT_EQ(empty.read("LCOMB", {}), 0);
  EXPECT_EQ(empty.combinations(), "");
}

// It stands a column beside its place, or the name was forgotten.
TEST(DeckCombinationReader, AFactorWithoutLoadCaseIsCounted) {
  CombinationRun run;
  // The -50.0 ends in column 27, and columns 28 to 30, where its name belongs, are blank. Only
  // this pair is left out: 110 percent of load case 1 stays as 1.10.
  const std::string line = card({{1, "LDCOMB"}, {7, "1001"}, {11, "  110.0  1  -50.0"}});
  ASSERT_EQ(run.read("LDCOMB", {line}), 0);
  EXPECT_EQ(run.combinations(), "1001: 1*1.10 ");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  EXPECT_EQ(run.lines(Output::check), "Warning: A factor has no load case:\n" + line + "\n");
}

TEST(DeckCombinationReader, ACombinationGoesOnBehindOthers) {
  CombinationRun run;
  // C1 goes on in the fourth card, where it names C3 and C2. C2 contains C1 since the second card,
  // so that pair is dropped. Storing begins with C1, which fetches C3 first, and C2 comes last.
  ASSERT_EQ(run.read("LCOMB", {"LCOMB C1      1   1.0", "LCOMB C2     C1   2.0",
                               "LCOMB C3      2   1.0", "LCOMB C1     C3   1.5C2     1.0"}),
            0);
  EXPECT_EQ(run.combinations(), "C3: 2*1.00 C1: 1*1.00 C3*1.50 C2: C1*2.00 ")
      << "each one behind those that it refers to";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "C2 has C1 already";
}

TEST(DeckCombinationReader, EachPositionOfAWaveHasAName) {
  CombinationRun run;
  for (int i = 1; i <= 3; ++i) EXPECT_EQ(run.model.LOADCASES.add({}), i);
  // With three steps, load case 2 also answers to the names 3 and 4, for its positions 2 and 3.
  // Position 0 in the second component means the whole wave.
  run.model.LOADCASES(2).wave = {.accepted = true, .stepCount = 3};
  ASSERT_EQ(run.read("LCOMB", {"LCOMB C1      4   1.5   2   1.0   5   1.0"}), 0);
  const auto& components = run.model.LCOMBLIST(1).components;
  ASSERT_EQ(components.size(), 2U) << "the wave has no position 5";
  EXPECT_EQ(components[0].name.trimmed(), "2");
  EXPECT_EQ(components[0].position, 3);
  EXPECT_EQ(components[1].position, 0);
}

TEST(DeckCombinationReader, TheNameOfALoadCaseIsNamed) {
  CombinationRun run;
  // The first combination has the name of load case 1, which gives the one counted warning. The 1
  // on the second card means the load case.
  ASSERT_EQ(run.read("LCOMB", {"LCOMB 1       2   1.0", "LCOMB 3       1   1.0"}), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckCombinationReader, SpecialCharactersInNames) {
  CombinationRun run;
  // EX+ becomes EXP. EX- can't become EXN, which the third card has, and gets EX1; A+B can't
  // become APB, the new name of load case A.B, and gets A1B. EXN shows the new names of its
  // components because they were kept as numbers.
  ASSERT_EQ(run.read("LCOMB", {"LCOMB EX+     1   1.0", "LCOMB EX-     2   1.0",
                               "LCOMB EXN   EX+   0.5 EX-   0.5", "LCOMB A-B     1   1.0",
                               "LCOMB A+B     1   1.0"}),
            0);
  EXPECT_EQ(run.combinations(),
            "EXP: 1*1.00 EX1: 2*1.00 EXN: EXP*0.500 EX1*0.500 ANB: 1*1.00 A1B: 1*1.00 ")
      << "EXN is a combination, APB a load case";
  EXPECT_EQ(run.lines(Output::nameMap), "EX+ ; EXP ;\nEX- ; EX1 ;\nA-B ; ANB ;\nA+B ; A1B ;\n");
  run.model.CODECHECK = "UC";
  // The AMOD card has the name as the deck wrote it, and READAMOD finds EX1 through what
  // READLDCOMB added to renamed.
  run.cards(lists::stressModifiers, {"AMOD", "AMOD   EX-   1.33"});
  ASSERT_EQ(READAMOD(run.model, run.renamed), 0);
  EXPECT_EQ(run.model.AMODLIST(1).pairs[0].name, "EX1");
}

TEST(DeckCombinationReader, LimitsAndBadCardsStopTheConversion) {
  // 17 cards of six pairs make 102, so the 101st pair meets the limit in the last card. The same
  // load case counts each time it is named.
  std::vector<std::string> lines(17,
                                 "LCOMB 1001    1   1.0   1   1.0   1   1.0"
                                 "   1   1.0   1   1.0   1   1.0");
  CombinationRun components;
  EXPECT_EQ(components.read("LCOMB", lines), -1);
  EXPECT_TRUE(components.screen.has("combination (    100 ) exceed")) << components.screen.text();

  lines.clear();
  // The names 1000 to 1999 fill the table exactly, and 2000 is one too many.
  for (int i = 0; i < 1000; ++i) lines.push_back("LCOMB " + std::to_string(1000 + i));
  for (std::string& line : lines) line += "   1   1.0";
  CombinationRun most, tooMany;
  EXPECT_EQ(most.read("LCOMB", lines), 0);
  EXPECT_EQ(most.model.LCOMBLIST.size(), 1000);
  lines.push_back("LCOMB 2000   1   1.0");
  EXPECT_EQ(tooMany.read("LCOMB", lines), -1);
  EXPECT_TRUE(tooMany.screen.has("Max number of load combinations (  1000)  exceeded."));

  CombinationRun bad;
  // The comma makes the factor unreadable, and this is what fails: an unknown name such as A-B
  // would only be dropped.
  EXPECT_EQ(bad.read("LCOMB", {"LCOMB 1001 A-B   1.0   1   1,0"}), -1);
  EXPECT_TRUE(bad.screen.has("Error: Reading LDCOMB from scratch file"));
}

TEST(DeckStressModifiers, PairsOfNamesAndFactors) {
  CombinationRun run;
  ASSERT_EQ(run.read("LCOMB", {"LCOMB 1001    1   1.0"}), 0);
  // The unknown 9999 leaves the second pair at its default factor of 0, and 1001 keeps its place
  // as the third. This also shows that AMOD cards can name combinations.
  run.cards(lists::stressModifiers,
            {"AMOD", card({{1, "AMOD"}, {8, " A.B 1.33"}, {18, "9999 1.33"}, {28, "1001  1.7"}})});
  run.model.CODECHECK = "UC";
  ASSERT_EQ(READAMOD(run.model, run.renamed), 0);
  const auto& pairs = run.model.AMODLIST(1).pairs;
  EXPECT_EQ(pairs[0].name, "APB");
  EXPECT_FLOAT_EQ(pairs[0].factor, 1.33F);
  EXPECT_EQ(pairs[1].factor, 0);
  EXPECT_EQ(pairs[2].name, "1001");
  EXPECT_FLOAT_EQ(pairs[2].factor, 1.7F);
  EXPECT_TRUE(run.lines(Output::check).ends_with("file prior to import:\n9999\n"));

  run.model.CODECHECK = "LR";
  ASSERT_EQ(READAMOD(run.model, run.renamed), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << "design checks don't change the model";

  run.model.CODECHECK = "XX";
  // AMODLIST keeps its 2 entries from the calls above, so 98 of these cards fill it up to 100 and
  // the others are logged.
  CONVERSIONRUN.cards(lists::stressModifiers).resize(103, "AMOD      1  1.0");
  CONVERSIONRUN.output(Output::log).kept.clear();
  ASSERT_EQ(READAMOD(run.model, run.renamed), 0);
  EXPECT_EQ(run.model.AMODLIST.size(), 100);
  EXPECT_NE(run.lines(Output::log).find("Max number of AMOD cards (100) exceeded\nAMOD      1"),
            std::string::npos);
  EXPECT_NE(run.lines(Output::log)
                .find("Warning: 100 AMOD cards read but Code Check Options XX (OPTION card) is not "
                      "supported. No AMOD data generated."),
            std::string::npos);
}

}  // namespace
}  // namespace quandel::deck
