/*
 * Puts short decks into CONVERSIONRUN, runs sortCards and, where units matter, settleUnits behind
 * it, and looks at the lists of cards, the model, the output and leftOut. SortRun holds the model
 * and the SortedDeck that carry the results of the first call to the second. A new SortRun begins
 * with leftOut at 0, which lets one test run several decks. leftOut is what tells lines that are
 * merely listed from those that cost the model something.
 */
#include "converters/deck/reader/sacs/card_sorting.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

struct SortRun : DeckRun {
  SortedDeck sorted;
  int sort(const std::vector<std::string>& lines) {
    CONVERSIONRUN.deck = lines;
    // The names of the load cases, in columns 7-10, must be known before sortCards runs, as it
    // looks at them to rename.
    for (const std::string& line : lines) {
      if (isLoadCase(line)) model.LCNAMES.add(line.substr(6, 4));
    }
    return sortCards(model, sorted);
  }
  std::vector<std::string> cards(const CardList& kind) const {
    // dataCards drops the head lines of blocks, so the tests compare cards alone.
    const auto data = dataCards(kind);
    return {data.begin(), data.end()};
  }
};
using Lines = std::vector<std::string>;

// CDMX agrees with CDM in three letters and must still be unknown. It and SURFWT make the 2 left
// out: one is counted when it is met, the other in the summary. The remark and the line that
// begins with a blank appear nowhere.
TEST(DeckCardSorting, CardsGoToTheirKinds) {
  SortRun run;
  ASSERT_EQ(run.sort({"JOINT", "*JOINT 1", " JOINT 1", "", "joint  101", "JOINT", "CDM", "CDMX  1",
                      "SURFWT 1", "LCOMB 1", "ENDING", "JOINT  102"}),
            0);
  EXPECT_EQ(run.cards(lists::joints), (Lines{"joint  101"})) << "nothing behind END";
  EXPECT_TRUE(run.cards(lists::dragInertia).empty());
  EXPECT_TRUE(run.model.LCOMBFOUND);
  EXPECT_EQ(run.lines(Output::log),
            "\nSummary of unprocessed data follows:\nCard name    Count\n------------------\n"
            "CDMX             1\n");
  EXPECT_EQ(run.lines(Output::check), "CDMX  1\nWarning: 1 SURFWT card(s) not converted.\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
}

// LCSEL ST stands where a title may and has two words, but its key keeps it a card. Both cards
// come before JOINT, the first card of the model, so they are counted in the summary and not as
// left out.
TEST(DeckCardSorting, HeadingsInFrontOfTheModelAreListedOnly) {
  SortRun run;
  ASSERT_EQ(run.sort({"A JACKET", "LDOPT", "LCSEL ST", "LCSEL EX", "JOINT"}), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  EXPECT_NE(run.lines(Output::log).find("LCSEL            2\n"), std::string::npos);
}

// LDCOND shares its first four letters with LDCOMB. Only the MB in columns 5-6 makes a
// combination, so LCOMBFOUND stays false.
TEST(DeckCardSorting, CardsOfDesignChecksDontCount) {
  SortRun run;
  ASSERT_EQ(run.sort({"AMOD", "AMOD     1 1.33", "HYDRO", "JOINT", "SPAN", "MEMSET A", "ENDSET A",
                      "LDCOND A", "CODE MS", "RETAIN"}),
            0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "RETAIN ties joints together";
  EXPECT_FALSE(run.model.LCOMBFOUND);
}

TEST(DeckCardSorting, FactorsOfStaticLoadCasesCount) {
  SortRun run;
  // Of these only the 1.50 counts: a factor of 1.00 changes nothing, DY is no static case and the
  // third card has no factor. It counts although JOINT comes later, unlike other cards in front of
  // the model.
  ASSERT_EQ(run.sort({"OPTIONS", "LCFAC       1.00   1   2", "LCFAC DY    2.00   1",
                      "LCFAC           1   2", "LCFAC       1.50   1", "JOINT"}),
            0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  EXPECT_NE(run.lines(Output::log).find("not converted:\nLCFAC       1.50"), std::string::npos);
  // The three places where a title could stand: the first line, behind LDOPT, and between LDOPT
  // and OPTIONS.
  for (const Lines& deck :
       {Lines{"LCFAC ST  1.5   1", "LDOPT", "JOINT"}, Lines{"LDOPT", "LCFAC ST  1.5   1", "JOINT"},
        Lines{"LDOPT", "LCFAC ST  1.5   1", "OPTIONS", "JOINT"}}) {
    SortRun early;
    ASSERT_EQ(early.sort(deck), 0);
    EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "it is no title";
  }
}

// Sorted by their first four letters, these titles would go to lists such as plates, loads or
// options. WAVE ANALYSIS would also get into the overrides, which the check of groupOverrides
// would show.
TEST(DeckCardSorting, ATitleMayBeginLikeACard) {
  for (const char* title :
       {"PLATFORM A-12, IN PLACE", "Loadout of the jacket", "OPTIMUM LEGS 2", "DEAD AND LIVE LOADS",
        "WAVE ANALYSIS", "CENTRAL PLATFORM", "WIND ON DECK", "AREA 5 MODULE"}) {
    SCOPED_TRACE(title);
    SortRun run;
    ASSERT_EQ(run.sort({"LDOPT", title, "OPTIONS", "LCSEL ST", "JOINT", "PLATE", "GRPOV",
                        "GRPOV  1", "LOAD", "LOADCN   1"}),
              0);
    EXPECT_EQ(run.lines(Output::check), std::string(title) + "\nLCSEL ST\n");
    EXPECT_EQ(run.cards(lists::groupOverrides), (Lines{"GRPOV  1", "LOADCN   1"}));
    EXPECT_TRUE(run.cards(lists::plates).empty());
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
  SortRun run;
  // The other way round: LOADCNDEAD stands in the place of a title, but no OPTIONS card follows
  // and it remains a card.
  ASSERT_EQ(run.sort({"LDOPT", "LOADCNDEAD", "LOAD Z  101", "WAVE1.00STRE"}), 0);
  EXPECT_EQ(run.cards(lists::loads), (Lines{"LOADCNDEAD", "LOAD Z  101", "WAVE1.00STRE"}))
      << "these are cards";
}

// The LOADCN and WAVE cards go to both lists of overrides, in the order of the deck, while CURR,
// DEAD and WIND cards go to neither. Head lines must not change the result.
TEST(DeckCardSorting, BlocksMayHaveHeadLinesOrNot) {
  const Lines cards{"LOADCN   1", "WAVE 1", "CURR 1", "DEAD 1", "GRPOV 1", "MEMOV 1",
                    "LOADCN   2", "WAVE 2", "WIND 2", "DEAD 2", "GRPOV 2", "MEMOV 2"};
  for (const bool hasHeads : {false, true}) {
    SortRun run;
    Lines deck;
    for (const std::string& card : cards) {
      const std::string name = card.substr(0, card.find(' '));
      if (hasHeads) deck.push_back(name == "LOADCN" ? "LOAD" : name);
      deck.push_back(card);
    }
    ASSERT_EQ(run.sort(deck), 0);
    EXPECT_EQ(run.cards(lists::groupOverrides),
              (Lines{"LOADCN   1", "WAVE 1", "GRPOV 1", "LOADCN   2", "WAVE 2", "GRPOV 2"}));
    EXPECT_EQ(run.cards(lists::memberOverrides),
              (Lines{"LOADCN   1", "WAVE 1", "MEMOV 1", "LOADCN   2", "WAVE 2", "MEMOV 2"}));
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
}

TEST(DeckCardSorting, AModelAndItsSeaFileMayBeJoined) {
  // The density and the depth vary, the mudline and the units stay the same, so only a changed
  // value can make a difference between two cards.
  const auto ldopt = [](std::string_view density, std::string_view depth) {
    return card({{1, "LDOPT"}, {17, density}, {33, "  -80.00"}, {41, depth}, {53, "MN"}});
  };
  SortRun run;
  // The second half repeats LDOPT and OPTIONS with blank fields. What the first half gave, the
  // density, FX and UC, must survive. GRPOV 0 behind the second LDOPT card is again for all load
  // cases and not for load case 1.
  ASSERT_EQ(
      run.sort({ldopt("   1.025", "   80.00"), "JACKET",
                card({{1, "OPTIONS"}, {14, "MN"}, {21, "FX"}, {25, "UC"}}), "JOINT", "GRPOV 0",
                "LOAD", "LOADCN   1", "GRPOV 1", ldopt("", "   80.00"), "JKT A, STORM 2020",
                "OPTIONS      MN", "FILE B", "GRPOV", "GRPOV 0", "LOADCN   2"}),
      0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << run.lines(Output::log) << run.lines(Output::check);
  EXPECT_FLOAT_EQ(run.model.SEADENS, 1.025F) << "the blank field keeps it";
  EXPECT_TRUE(run.model.ignoresReleases);
  EXPECT_EQ(run.model.CODECHECK, "UC");
  EXPECT_EQ(
      run.cards(lists::groupOverrides),
      (Lines{"GRPOV 0", "LOADCN   1", "GRPOV 1", ldopt("", "   80.00"), "GRPOV 0", "LOADCN   2"}))
      << "the second LDOPT card ends the load case";
  SortRun seaFirst;
  // JACKET 2020 stands behind a LOADCN card and has a single word without a digit. Only the
  // OPTIONS card behind it makes it a title.
  ASSERT_EQ(seaFirst.sort({ldopt("", "   80.00"), "FILE B", "LOADCN   1", "JACKET 2020",
                           "OPTIONS      MN", "JOINT"}),
            0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << seaFirst.lines(Output::check);
  SortRun other;
  // Depths of 80 and 90 contradict each other. That is counted as left out, but doesn't stop the
  // sorting.
  ASSERT_EQ(other.sort({ldopt("", "   80.00"), ldopt("", "   90.00")}), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  // A mudline at 0 is one where the water has a depth.
  for (const bool hasDepth : {false, true}) {
    // The second card has its mudline at -80. Against a 0 without a depth that is the first real
    // value and nothing is lost; against a 0 with a depth of 80 it is a difference.
    const std::string first =
        card({{33, "    0.00"}, {41, hasDepth ? "   80.00" : ""}, {53, "MN"}});
    SortRun atZero;
    ASSERT_EQ(atZero.sort({"LDOPT" + first.substr(5), ldopt("", "   80.00")}), 0);
    EXPECT_EQ(CONVERSIONRUN.leftOut, hasDepth ? 1 : 0);
  }
}

TEST(DeckCardSorting, LoadCasesGetPlainNames) {
  SortRun run;
  ASSERT_EQ(run.sort({"LOAD", "LOADCN A=1  1.0"}), 0);
  EXPECT_TRUE(run.sorted.hasRenamed);
  EXPECT_EQ(run.cards(lists::loads).at(0), "LOADCNAE1   1.0");
  EXPECT_EQ(run.cards(lists::groupOverrides).at(0), "LOADCNAE1   1.0");
}

TEST(DeckCardSorting, NoMoreThanAHundredUnknownKindsAreCounted) {
  SortRun run;
  Lines deck;
  // These are Q100 to Q200, each a kind of its own by its four characters. Q199 is the hundredth
  // and the last in the summary, while the check file gets every line.
  for (int i = 0; i < 101; ++i) deck.push_back("Q" + std::to_string(100 + i));
  deck.emplace_back("Q100");
  ASSERT_EQ(run.sort(deck), 0);
  const std::string log = run.lines(Output::log);
  EXPECT_NE(log.find("Q199             1\n"), std::string::npos);
  EXPECT_EQ(log.find("Q200"), std::string::npos);
  EXPECT_NE(run.lines(Output::check).find("Q200\nQ100\n"), std::string::npos);
}

TEST(DeckCardSorting, UnitsOfTheDeck) {
  const auto ldopt = [](std::string_view units) {
    return card({{1, "LDOPT"},
                 {17, "   1.025"},
                 {25, "       8"},
                 {33, "  -80.00"},
                 {41, "   80.00"},
                 {53, units}});
  };
  const auto options = [](std::string_view units) {
    return card({{1, "OPTIONS"}, {14, units}, {25, "UC"}, {33, "b"}});
  };
  const struct {
    const char* what;
    Lines deck;
    int status;
    const char* message;
  } cases[] = {
      {"metric", {ldopt("MN"), options("mn")}, 0, "SACS model in Metric units"},
      {"English", {options("EN")}, 0, "SACS model in English units"},
      {"blank counts as EN", {ldopt("MN"), options("")}, -1, "Different units defined"},
      {"blank alone", {ldopt("")}, 0, "SACS model in English units"},
      {"none", {"JOINT"}, -1, "Neither LDOPT nor OPTIONS defined"},
      {"bad LDOPT", {ldopt("XX")}, -2, "Error reading LDOPT card."},
      {"unknown units", {ldopt("SI")}, -2, "SACS units not currently handled"},
      {"kilograms of force", {ldopt("ME"), options("ME")}, 0, "SACS model in Metric units"},
      {"two kinds of metric units", {ldopt("ME"), options("MN")}, -1, "Different units defined"},
      {"bad number", {card({{1, "LDOPT"}, {17, "1.x"}, {53, "MN"}})}, -2, "reading LDOPT card"},
      {"bad OPTIONS", {options("XX")}, -3, "Error reading OPTION card."},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    SortRun run;
    int status = run.sort(test.deck);
    // The -2 and -3 come from sortCards, the -1 from settleUnits, which may only run after a 0.
    if (status == 0) status = settleUnits(run.model, run.sorted);
    EXPECT_EQ(status, test.status);
    EXPECT_TRUE(run.screen.has(test.message)) << run.screen.text();
  }
  SortRun run;
  ASSERT_EQ(run.sort({ldopt("MN"), options("MN")}), 0);
  ASSERT_EQ(settleUnits(run.model, run.sorted), 0);
  // With MN a length is multiplied by 1000 and a density by 1E-9. The mudline of -80 keeps its
  // sign.
  EXPECT_FLOAT_EQ(run.model.SEADENS, 1.025E-9F);
  EXPECT_FLOAT_EQ(run.model.MEMBDENS, 8.0E-9F) << "without a point as typed";
  EXPECT_EQ(run.model.MUDLINEZ, -80000);
  EXPECT_EQ(run.model.WATERDEPTH, 80000);
  EXPECT_EQ(run.model.CODECHECK, "UC");
  EXPECT_EQ(run.model.OPTCOL33, 'B');
}

TEST(DeckCardSorting, AWaveGivesTheDepthThatLdoptLacks) {
  const std::string wave =
      card({{1, "WAVE1.00STOK"}, {13, "  12.0"}, {19, "  60.0"}, {45, " -60.0"}});
  for (const char* ldoptDepth : {"", "   55.00"}) {
    SortRun run;
    // The WAVE cards fail one after the other: a head line, one without a depth, one with 70 but
    // no mudline. The last gives 60 and -60. With 55 on the LDOPT card none of them is used, and
    // the mudline stays 0.
    ASSERT_EQ(run.sort({card({{1, "LDOPT"}, {41, ldoptDepth}, {53, "MN"}}), "LOAD", "LOADCN   1",
                        "WAVE", card({{1, "WAVE1.00STOK"}, {13, "  12.0"}}),
                        card({{1, "WAVE1.00STOK"}, {13, "  12.0"}, {19, "  70.0"}}), wave}),
              0);
    ASSERT_EQ(settleUnits(run.model, run.sorted), 0);
    const bool isGiven = *ldoptDepth != '\0';
    EXPECT_EQ(run.model.WATERDEPTH, isGiven ? 55000 : 60000);
    EXPECT_EQ(run.model.MUDLINEZ, isGiven ? 0 : -60000);
  }
}

}  // namespace
}  // namespace quandel::deck
