/*
 * Checks how the load cards of a deck fill the load cases. The tests build cards by column, read
 * them through LoadCardRun, which sets the limits and puts a head line in front, and compare the
 * load case with values in newtons and millimetres. Beside the values they check what the user is
 * told: texts in the log, the relation table in the check file, messages on the screen and the
 * number of left out cards. Together they show which cards are only reported and which ones end
 * the reading.
 */
#include "converters/deck/reader/sacs/load_cards.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// A DeckRun with shortcuts for one list of cards. Load cases are counted from 1, so the default
// argument is the first one.
struct LoadCardRun : DeckRun {
  using DeckRun::DeckRun;
  int read(const std::vector<std::string>& lines, int cases = 10, int loads = 10) {
    // The limits have to be set before READLOAD runs, which compares against them at every load
    // case and load.
    CONVERSIONRUN.NLCEST = cases;
    CONVERSIONRUN.NLDEST = loads;
    std::vector<std::string>& cards = CONVERSIONRUN.cards(lists::loads);
    cards = {"LOAD"};
    cards.insert(cards.end(), lines.begin(), lines.end());
    return READLOAD(model);
  }
  const LoadCase& loadCase(int number = 1) const { return model.LOADCASES(number); }
  bool logHas(std::string_view text) const {
    return lines(Output::log).find(text) != std::string::npos;
  }
};

const std::string firstCase = "LOADCN   1";

// The numbers 1 to 6 stand in their columns, so each expected value shows which field it came
// from. Column 45 is left out between the fourth and the fifth.
std::string loadCard(std::string_view direction, std::string_view kind,
                     std::string_view reference = "GLOB") {
  return card({{1, "LOAD"},
               {6, direction},
               {8, " 101 102"},
               {17, "    1.0"},
               {24, "    2.0"},
               {31, "    3.0"},
               {38, "    4.0"},
               {46, "    5.0"},
               {53, "    6.0"},
               {61, reference},
               {66, kind}});
}

TEST(DeckLoadCards, TheSixNumbersOfALoadInNewtonsAndMillimetres) {
  // How the numbers convert depends on the kind. For UNIF distances and intensities alternate: 1 m
  // is 1000 mm, 2 kN/m is 2 N/mm. In an English deck 2 kip/ft is 2 * 4448.22 / 304.8 = 29.187795
  // N/mm, and a joint moment of 4 kip in is 4 * 4448.22 * 25.4 = 451939.15 N mm.
  const struct {
    const char *units, *kind;
    std::array<float, 6> value;
  } cases[] = {
      // MN: kN and m, moments in kN m. EN: kip and ft, moments in kip in.
      {"MN", "JOIN", {1000, 2000, 3000, 4e6F, 5e6F, 6e6F}},
      {"MN", "CONC", {1000, 2000}},
      {"MN", "UNIF", {1000, 2, 3000, 4}},
      {"MN", "MOMT", {0, 0, 0, 0, 5000, 6e6F}},
      {"EN", "UNIF", {304.8F, 29.187795F, 914.4F, 58.37559F}},
      {"EN", "JOIN", {4448.22F, 8896.44F, 13344.66F, 451939.15F, 564923.94F, 677908.73F}},
  };
  for (const auto& test : cases) {
    LoadCardRun run(test.units);
    ASSERT_EQ(run.read({firstCase, loadCard(" ", test.kind)}), 0) << run.screen.text();
    const Load& load = run.loadCase().loads.at(0);
    EXPECT_EQ(load.joint[1].text(), "  102");
    // Column 6 is blank, which stands for the third direction.
    EXPECT_EQ(load.direction, 3);
    for (int i = 0; i < 6; ++i) {
      EXPECT_FLOAT_EQ(load.value[i], test.value[i]) << test.units << test.kind << i;
    }
  }
}

TEST(DeckLoadCards, LoadsThatAreNotTransferredAreNamed) {
  LoadCardRun run;
  // The first load is fine although typed in lower case. The next has no valid direction, the
  // third a kind that is not converted, and the last card is no load line at all.
  ASSERT_EQ(run.read({firstCase, loadCard("x", "unif", "memb"), loadCard("W", "UNIF"),
                      loadCard("Y", "PRES"), "LOADXX"}),
            0);
  // Loads that are not transferred keep their place in the list with the kind none; LOADXX never
  // gets that far.
  ASSERT_EQ(run.loadCase().loads.size(), 3U);
  EXPECT_EQ(run.loadCase().loads[0].kind, LoadKind::distributed);
  EXPECT_EQ(run.loadCase().loads[0].direction, 1);
  EXPECT_EQ(run.loadCase().loads[0].reference, 2);
  EXPECT_EQ(run.loadCase().loads[1].kind, LoadKind::none);
  EXPECT_EQ(run.loadCase().loads[2].kind, LoadKind::none);
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Load not transferred, error in direction: \n"
            "Member:  101 102 Loadcase:    1 Line:    2\n"
            "LOADCN 1: LOAD W  101 102     1.0    2.0    3.0    4.0     5.0    6.0 GLOB UNIF\n"
            "Warning: Load on member not transferred: \n"
            "Member:  101 102 Type: GLOB PRES Loadcase:    1 Line:    3\n"
            "LOADCN 1: LOAD Y  101 102     1.0    2.0    3.0    4.0     5.0    6.0 GLOB PRES\n"
            "Warning: LOAD card not understood:\nLOADXX\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3);
}

TEST(DeckLoadCards, HeadersAreListedAndCompleted) {
  LoadCardRun run;
  // The second load case has its name directly after the key and gives only its second and third
  // factor.
  ASSERT_EQ(run.read({"LOADCN   1", "LOADLB   1 Dead load",
                      card({{1, "LOADCNSTRM"}, {19, "    2.5"}, {26, "    3.0"}})}),
            0);
  EXPECT_EQ(run.loadCase(1).factor, (std::array{1.0F, 1.0F, 1.0F, 1.0F, 1.0F}));
  // The blank fifth factor follows the second, 2.5, and not the default of 1.
  EXPECT_EQ(run.loadCase(2).factor, (std::array{1.0F, 2.5F, 3.0F, 1.0F, 2.5F}));
  const std::string check = run.lines(Output::check);
  // The label is listed between the two load cases, just as it stands in the deck.
  EXPECT_NE(check.find("\nLOADCN   1                 1\n     LOADLB   1 Dead load\n"
                       "LOADCNSTRM                 2\n"),
            std::string::npos)
      << check;
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);

  LoadCardRun zero;
  // The 0.00 stands in columns 19 to 25 and is the factor that becomes 1.
  ASSERT_EQ(zero.read({"LOADCN   1    1.00   0.00"}), 0);
  EXPECT_EQ(zero.loadCase().factor[1], 1);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "whoever types 0 may want no weight";
}

std::string windCard(std::string_view code, std::string_view second = "") {
  // The M in column 8 matters to English decks only, which the test below shows with the same
  // card.
  return card({{1, "WIND"}, {8, "M"}, {9, "   10.0"}, {17, second}, {25, "   45.0"}, {41, code}});
}

TEST(DeckLoadCards, TheSecondNumberOfAWindDependsOnItsCode) {
  // Blank fields show the defaults: 1 for 21AP and 10 m for AP10. A height of 20.0 becomes 20000
  // mm with AP10 in either case or without a code. ABS2 and an unknown code keep 1.5 as typed,
  // ABS2 because the card has a velocity.
  const struct {
    const char *code, *given;
    float value;
  } cases[] = {{"21AP", "", 1},          {"21AP", "  2.0", 2}, {"AP10", "", 10000},
               {"ap10", " 20.0", 20000}, {"", " 20.0", 20000}, {"ABS2", "  1.5", 1.5F},
               {"XYZ", "  1.5", 1.5F}};
  for (const auto& test : cases) {
    LoadCardRun run;
    run.model.WATERDEPTH = 80000;
    ASSERT_EQ(run.read({firstCase, windCard(test.code, test.given)}), 0);
    const WindCard& wind = *run.loadCase().wind;
    EXPECT_FLOAT_EQ(wind.pressure, test.value) << test.code;
    EXPECT_EQ(wind.velocity, 10000);
  }
  // Here the M counts: 10 miles per hour are 4470.4 mm/s.
  LoadCardRun english("EN");
  ASSERT_EQ(english.read({firstCase, windCard("AP10")}), 0);
  EXPECT_FLOAT_EQ(english.loadCase().wind->velocity, 4470.4F);
  EXPECT_FLOAT_EQ(english.loadCase().wind->pressure, 10058.4F) << "33 ft above the water";
}

std::string currentCard(std::string_view elevation, std::string_view velocity,
                        std::string_view direction = "", std::string_view option = "") {
  // The direction text starts at column 25 and may run on into the factor: 20 blanks and 0.85 end
  // in column 48, where the factor of the profile ends.
  return card({{1, "CURR"}, {9, elevation}, {17, velocity}, {25, direction}, {67, option}});
}

TEST(DeckLoadCards, BlankColumnsOfALoad) {
  LoadCardRun run;
  // The first card gives only the second number, the next one only the fourth, and the last one
  // has a letter in column 6 that would be refused on a member load.
  ASSERT_EQ(run.read({firstCase,  //
                      "LOAD    101 102           2.00                              GLOB UNIF",
                      "LOAD Y  101 102                         3.00                     UNIF",
                      "LOAD W  101        1.00                                          JOIN"}),
            0);
  const std::vector<Load>& loads = run.loadCase().loads;
  EXPECT_EQ(loads.at(0).value, (std::array<float, 6>{0, 2, 0, 0})) << "falls to 0 at its end";
  EXPECT_EQ(loads.at(1).value, (std::array<float, 6>{0, 0, 0, 3}));
  EXPECT_EQ(loads.at(1).reference, 1) << "global axes";
  EXPECT_EQ(loads.at(1).kind, LoadKind::distributed);
  EXPECT_EQ(loads.at(2).kind, LoadKind::joint) << "column 6 means nothing there";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << run.lines(Output::log);
}

// Some have texts where others have numbers.
TEST(DeckLoadCards, OtherKindsOfLoadsAreLeftOutOneByOne) {
  LoadCardRun run;
  // The words and signs in the number columns must not make the cards unreadable. Each of the
  // first three is reported alone and the load after them is still read.
  ASSERT_EQ(run.read({firstCase,  //
                      "LOAD  DECK AREA SOUTH  12.50                                     ZONE",
                      "LOAD +      P01    5.00  1.025+Z                            PRES SUBM",
                      "LOAD SPC   1  20  0.001  0.001                            ",
                      "LOAD    101 102           2.00                              GLOB UNIF"}),
            0)
      << run.screen.text();
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3);
  EXPECT_TRUE(run.logHas("LOADCN 1: LOAD  DECK AREA SOUTH  12.50")) << run.lines(Output::log);
  // The fourth place shows that the three loads before it are in the list too.
  EXPECT_EQ(run.loadCase().loads.at(3).kind, LoadKind::distributed);
}

TEST(DeckLoadCards, ACurrentProfileBeginsAtTheBottom) {
  LoadCardRun run;
  // The first profile starts at 25 m and gets a point at the bottom, so two cards give three
  // points. The second starts at 0 and gets none.
  ASSERT_EQ(run.read({firstCase, currentCard("   25.0", "    0.5", "   30.0"),
                      currentCard("   50.0", "    1.0"), "LOADCN   2",
                      currentCard("    0.0", "    0.5", "                    0.85", "WD"),
                      currentCard("  100.0", " 1.0")}),
            0);
  const auto& points = run.loadCase(1).current.points;
  ASSERT_EQ(points.size(), 3U);
  EXPECT_EQ(points[0].elevation, 0);
  EXPECT_EQ(points[0].direction, 30);
  EXPECT_EQ(points[1].elevation, 25000);
  EXPECT_EQ(points[1].velocity, 500);
  EXPECT_EQ(points[2].direction, 30) << "that of the point before";
  EXPECT_EQ(run.loadCase(1).current.factor, 1);
  EXPECT_EQ(run.loadCase(2).current.factor, 0.85F);
  EXPECT_EQ(run.loadCase(2).current.points.at(1).elevation, 100) << "percent of the water depth";
}

std::string waveCard(std::string_view type, std::string_view crest = "D",
                     std::string_view criterion = "MS") {
  // Type, crest and criterion vary; the other fields are the same for all waves, so one set of
  // expected values does for each case, the refused ones included.
  return card({{1, "WAVE0.95"},
               {9, type},
               {13, "  12.0"},
               {19, "  80.0"},
               {25, "  11.0"},
               {39, "292.25"},
               {51, crest},
               {52, "   10.0"},
               {59, "   5.0"},
               {67, "36"},
               {69, criterion},
               {77, "10"}});
}

TEST(DeckLoadCards, Waves) {
  // The crest letters D, T and L pass and X does not. AIRY keeps its theory of 1.1 when it is
  // refused for its crest or criterion, while an unknown type has theory 0.
  const struct {
    const char* what;
    std::string card;
    bool accepted;
    float theory;
    const char* log;
  } cases[] = {
      {"Stokes", waveCard("STOK"), true, 5, ""},
      {"stream function", waveCard("STRN", "T", "AL"), true, 6.1F, ""},
      {"with its current", waveCard("STRE"), true, 6.1F, "Loadcase:    1 Wavetype: STRE\n"},
      {"crest", waveCard("AIRY", "X"), false, 1.1F, "Loadcase:    1 Wavetype: AIRY Crest pos: X\n"},
      {"criterion", waveCard("AIRY", "L", "XX"), false, 1.1F,
       "Loadcase:    1 Wavetype: AIRY Criterion: XX\n"},
      {"type", waveCard("CNOI"), false, 0,
       "Warning: Wave load not transferred, unsupported type: \nLoadcase:    1 Wavetype: CNOI\n"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    LoadCardRun run;
    ASSERT_EQ(run.read({firstCase, test.card}), 0);
    const WaveCard& wave = run.loadCase().wave;
    EXPECT_EQ(wave.accepted, test.accepted);
    EXPECT_FLOAT_EQ(wave.theory, test.theory);
    EXPECT_EQ(wave.height, 12000);
    EXPECT_EQ(wave.kinematicsFactor, 0.95F);
    EXPECT_EQ(wave.direction, 292.25F);
    EXPECT_EQ(wave.stepCount, 36);
    EXPECT_TRUE(run.logHas(test.log)) << run.lines(Output::log);
    // The STRE wave writes to the log about its current but counts as transferred.
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.accepted ? 0 : 1);
  }
}

// A length wins over the period; a stream function wave that has a period keeps it.
TEST(DeckLoadCards, WavesWithALength) {
  const struct {
    const char *type, *period;
    float length;  // in mm, 0: the period holds
    int leftOut;
  } cases[] = {
      {"AIRY", "  11.5", 150000, 0}, {"AIRY", "", 150000, 0},  {"STOK", "  11.5", 150000, 1},
      {"STOK", "", 150000, 1},       {"STRE", "  11.5", 0, 1}, {"STRE", "", 150000, 1},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(std::string(test.type) + test.period);
    LoadCardRun run;
    std::string line = waveCard(test.type);
    // Offset 24 is column 25. The 14 characters are the period in columns 25 to 30 and the length
    // in 31 to 38, which 150.00 fills as 150000 mm.
    line.replace(24, 14, padded(test.period, 6) + "  150.00");
    ASSERT_EQ(run.read({firstCase, line}), 0);
    EXPECT_EQ(run.loadCase().wave.length, test.length);
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut);
  }
}

TEST(DeckLoadCards, UserDefinedKinematicsAreNamedOnce) {
  LoadCardRun run;
  // HEAD comes first and is named, so the XLOC card of the same load case adds nothing to the log.
  ASSERT_EQ(run.read({firstCase, "WAVE      HEAD  1.0", "WAVE      XLOC  1.0"}), 0);
  EXPECT_EQ(run.lines(Output::log),
            "Warning: User defined wave kinematics not transferred: \n"
            "Loadcase:    1 Wave label: HEAD\n");
}

TEST(DeckLoadCards, ADeadCard) {
  LoadCardRun run;
  // The direction is typed in lower case and stored in upper case; the depth of 80 m becomes 80000
  // mm.
  ASSERT_EQ(run.read({firstCase, card({{1, "DEAD"},
                                       {11, "-z"},
                                       {21, "   80.0"},
                                       {37, "   1.025"},
                                       {45, "M"},
                                       {47, "BML"}})}),
            0);
  const DeadCard& dead = run.loadCase().dead;
  EXPECT_EQ(dead.direction, "-Z");
  EXPECT_EQ(dead.waterDepth, 80000);
  EXPECT_FLOAT_EQ(dead.density, 1.025E-9F);
  EXPECT_EQ(dead.belowMudline, "BML");
}

TEST(DeckLoadCards, LimitsAndDamagedCardsEndTheReading) {
  const std::string load = loadCard("Z", "UNIF"), current = currentCard("   1.0", " 1.0");
  const struct {
    std::vector<std::string> lines;
    const char* message;
  } cases[] = {
      {{"LOADCN   1", "LOADCN   2", "LOADCN   3"}, "allowed LOADCN cards (     2 ) exceeded"},
      {{firstCase, load, load, load}, "allowed LOAD cards (     2 ) exceeded"},
      {{firstCase, windCard("AP10"), windCard("AP10")}, "one loading condition (     1 ) ex"},
      {[&] {
         // This makes 31 current cards after the LOADCN card. The first one lies above the bottom
         // and brings an extra point, so the 30 points are reached after 29 cards.
         std::vector<std::string> lines(32, current);
         lines[0] = firstCase;
         return lines;
       }(),
       "allowed CURR cards (    30 ) exceeded"},
      {{firstCase, card({{1, "LOAD"}, {17, "  1.x"}, {66, "CONC"}})},
       "Columns 17 to 23 hold no valid number"},
  };
  for (const auto& test : cases) {
    LoadCardRun run;
    // With both limits at 2 the third load case or load fails; wind and current have limits of
    // their own.
    EXPECT_EQ(run.read(test.lines, 2, 2), -1);
    EXPECT_TRUE(run.screen.has(test.message)) << run.screen.text();
    EXPECT_TRUE(run.screen.has("Error: Reading LOAD from scratch file"));
  }
}

TEST(DeckLoadCards, CardsBeforeTheFirstLoadCaseAreNamed) {
  LoadCardRun run;
  // The bare LOAD line is passed over, while the load and the wind are two cards that belong to no
  // load case.
  ASSERT_EQ(run.read({"LOAD", loadCard("Z", "UNIF"), windCard("AP10"), firstCase}), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
  EXPECT_TRUE(run.logHas("Warning: Card before the first LOADCN card skipped:\nLOAD Z"));

  LoadCardRun withoutHead;
  CONVERSIONRUN.NLCEST = 2;
  // Here the list starts with a load case in place of a head line, and it must not be swallowed as
  // one.
  withoutHead.cards(lists::loads, {"LOADCN   1", "LOADCN   2"});
  ASSERT_EQ(READLOAD(withoutHead.model), 0);
  EXPECT_EQ(withoutHead.model.LOADCASES.size(), 2) << "each load case keeps its name";
}

TEST(DeckLoadCards, LabelsMayStandInFrontOfTheLoadCases) {
  DeckRun run;
  CONVERSIONRUN.NLCEST = 2;
  // The LOAD line between the labels is blank after its key, so it too passes without a report.
  run.cards(lists::loads, {"LOADLB   1 WEIGHT", "LOAD", "LOADLB   2 STORM", "LOADCN   1"});
  ASSERT_EQ(READLOAD(run.model), 0);
  EXPECT_NE(run.lines(Output::check).find("     LOADLB   1 WEIGHT\n"), std::string::npos);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << run.lines(Output::log);
}

}  // namespace
}  // namespace quandel::deck
