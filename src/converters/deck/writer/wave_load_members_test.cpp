/*
 * Drives the head and member writers with small models and compares whole lines of the wave-load,
 * check and log output. WaveLoadRun sets the superelement and the length factor, adds members and
 * calls the writers in the order they need: add() for each member, then end(), then the tables.
 * The expected text also fixes the order of the cards, which depends on when a run ends and not on
 * the kind of card.
 */
#include "converters/deck/writer/wave_load_members.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// A card for elements: columns 11-40, and what follows the superelement 7.
std::string elementLine(std::string_view name, std::string_view elements, std::string_view data) {
  return card({{1, name}, {11, elements}, {42, "  7."}, {51, data}}) + "\n";
}
constexpr std::string_view unused = "-1.00-1.00-1.00-1.00";

struct WaveLoadRun : DeckRun {
  WaveLoadRun() {
    CONVERSIONRUN.superelement = 7;
    model.LENFAC = 0.001F;
  }
  Member& member() {
    // The check tables print these ends and this group; in the grouted test the group also leads
    // to the section.
    const int row = model.MEMBERLIST.add({.cardEnd = {"  101", "  102"}, .group = "LG1"});
    return model.MEMBERLIST(row);
  }
  void diameters(std::initializer_list<float> values) {
    for (const float value : values) member().diameter = value;
  }
  std::string sacsCards() {
    WaveLoadMembers cards;
    // There are no inner tubes here, so add() gets 0 and putInnerTubes() is left out.
    for (int i = 1; i <= model.MEMBERLIST.size(); ++i) cards.add(model, i, 0);
    cards.end(model);
    cards.putBuoyancyTables(model);
    return lines(Output::waveLoad);
  }
  std::string strucadCards() {
    StrucadWaveLoadMembers cards;
    // With no rows behind NMEMBWRITE, end() writes no card for inner tubes.
    model.NMEMBWRITE = model.MEMBERLIST.size();
    for (int i = 1; i <= model.MEMBERLIST.size(); ++i) cards.add(model, i);
    cards.end(model);
    return lines(Output::waveLoad);
  }
};

TEST(DeckWaveLoadMembers, NeighboursWithTheSameDiameterShareACard) {
  WaveLoadRun run;
  // 0.0004 is cut to 0 thousandths, so member 6 has no card and parts 5 from 7 although both have
  // 600. 3.0E9 times 1000 is more than an int holds and still has to come out as 3.0E6.
  run.diameters({500, 500, 500, 500, 600, 0.0004F, 600, 3.0E9F});
  const auto spex = [](std::string_view elements, std::string_view diameter) {
    return elementLine("SPEX", elements, std::string(diameter) + std::string(unused));
  };
  EXPECT_EQ(run.sacsCards(), spex("        1.        4.        1.", " 0.500E+00") +
                                 spex("        5.", " 0.600E+00") +
                                 spex("        7.", " 0.600E+00") +
                                 spex("        8.", " 0.300E+07"));
}

TEST(DeckWaveLoadMembers, CoefficientsThatOnlyAddUpToTheSameAreNotShared) {
  WaveLoadRun run;
  // The card has the second value first: {1, 0.7} is written as 0.700 and 1.000.
  const HydroCoefficients usual{1, 0.7F, 1, 2, 1, 2}, others{0.7F, 0.85F, 1, 2, 1, 2};
  // Member 4 has no coefficients and gets no card. Member 5 adds up to 11, too much for three
  // decimals, so it is written with two.
  for (const auto& c : {usual, usual, others, HydroCoefficients(), HydroCoefficients{0, 6, 5}}) {
    run.member().hydro = {c};
  }
  // Members 6 and 7 are equal neighbours, but they form the last run.
  run.member().hydro = run.member().hydro = {usual};
  const std::string_view values = "0.7001.0001.0001.0002.0002.000";
  EXPECT_EQ(run.sacsCards(),
            elementLine("CDIX", "        1.        2.        1.", values) +
                elementLine("CDIX", "        3.", "0.8500.7001.0001.0002.0002.000") +
                elementLine("CDIX", "        5.", " 6.00 0.00 5.00 0.00 0.00 0.00") +
                elementLine("CDIX", "        6.", values) +
                elementLine("CDIX", "        7.", values))
      << "the last run has a card for each element";
}

TEST(DeckWaveLoadMembers, BuoyancyAreasThatMayBeRefusedAreListed) {
  WaveLoadRun run;
  // With a factor of 1 the areas go out as they are given.
  run.model.LENFAC = 1;
  // The first area is filled in, as 0.5 is not above the limit of 1. Member 2 is listed because
  // 1.5 is below 2. With 30, member 3 keeps its first area missing, which is written as -1.
  run.member().buoyancyArea = {0, 0.5F};
  run.member().buoyancyArea = {2, 1.5F};
  run.member().buoyancyArea = {0, 30};
  run.member().withoutMarineGrowth = true;
  EXPECT_EQ(run.sacsCards(), elementLine("BUOA", "        1.", " 0.500E+00 0.500E+00") +
                                 elementLine("BUOA", "        2.", " 0.150E+01 0.200E+01") +
                                 elementLine("BUOA", "        3.", " 0.300E+02-0.100E+01") +
                                 elementLine("MEMGRW", "        4.", "  10."));
  const std::string table =
      "Manual changes may be necessary for these members:\n"
      "SACS:End1     End2    GRUP\n"
      "--------------------------\n"
      "      101      102    LG1\n";
  // The first table is about member 2, the second about member 1; they read the same because the
  // members share their ends and group.
  EXPECT_EQ(run.lines(Output::check),
            "\nWarning: Flooded buoyancy area data of GRPOV/MEMOV card may cause Breka to fail.\n" +
                table +
                "\nWarning: Flooded buoyancy area data of GRPOV/MEMOV card has been modified to "
                "prevent Breka from failing.\n" +
                table);
  // One member of each list makes 2.
  EXPECT_TRUE(run.screen.has("WARNING: 2 MEMBER(S) HAVE BUOYANCY AREAS")) << run.screen.text();
}

// Member 2 of 3 has an inner tube, element 4.
std::string groutedCards(std::array<float, 2> areas) {
  WaveLoadRun run;
  EXPECT_NE(run.model.GROUPLIST.add({.label = "LG1", .section = "LEG"}), 0);
  EXPECT_NE(
      run.model.SECTIONLIST.add({.name = "LEG", .kind = "GRTUB", .dimension = {1000, 25, 800, 20}}),
      0);
  for (int i = 0; i < 3; ++i) run.member();
  run.model.MEMBERLIST(2).buoyancyArea = areas;
  // The three members of the deck; the row appended below lies behind this number and so counts as
  // a tube.
  run.model.NMEMBWRITE = 3;
  WaveLoadMembers cards;
  cards.add(run.model, 1, 0);
  // Appended between two calls of add(), so member 3 is no longer the last row when its turn
  // comes.
  run.member();
  cards.add(run.model, 2, 4);
  cards.add(run.model, 3, 0);
  // The tube has no data of its own here; as the last row it closes the runs that are still open.
  cards.add(run.model, 4, 0);
  cards.end(run.model);
  EXPECT_EQ(cards.putInnerTubes(run.model), 0);
  return run.lines(Output::waveLoad);
}

TEST(DeckWaveLoadMembers, GroutedTubesShareTheirBuoyancy) {
  const std::string range = "        4.        4.        1.";
  const std::string head = elementLine("SPEX", range, " 0.100E-04" + std::string(unused)) +
                           elementLine("MEMGRW", range, "  10.");
  // Steel pi 975 25, inside pi/4 950^2, without the hollow of the inner tube pi/4 760^2.
  EXPECT_EQ(groutedCards({}), head + elementLine("BUOA", "        2.", " 0.766E-01 0.766E-01") +
                                  elementLine("BUOA", "        4.", " 0.709E+00 0.255E+00"));
  // 2.0E5 * 0.001^2 = 0.2, and the second area comes first. This card is written while the members
  // are added, so it stands ahead of the cards of the tube, whose own areas are 0.
  EXPECT_EQ(groutedCards({1.0E5F, 2.0E5F}),
            elementLine("BUOA", "        2.", " 0.200E+00 0.100E+00") + head +
                elementLine("BUOA", "        4.", " 0.000E+00 0.000E+00"));
}

TEST(DeckWaveLoadMembers, OfAStrucadDeck) {
  WaveLoadRun run;
  // Member 3 ends the coefficients of 1 and 2, while their diameter run lasts until member 4
  // brings another value, so CDIX comes out before SPEX. Member 5 has no data and closes what is
  // open, SPEX first.
  run.diameters({25, 25, 0, 12.3456F, 0});
  // The two zeros come out as -1.00.
  run.model.MEMBERLIST(1).hydro = {{0.7F, 0.8F, 1.6F, 0, 1.5F, 0}};
  run.model.MEMBERLIST(2).hydro = {{0.7F, 0.8F, 1.6F, 0, 1.5F, 0}};
  run.model.MEMBERLIST(3).hydro = {{0.8F, 0.7F, 1.6F, 0, 1.5F, 0}};
  const std::string range = "         1         2         1";
  EXPECT_EQ(run.strucadCards(),
            elementLine("CDIX", range, " 0.80 0.70 1.60 1.50-1.00-1.00") +
                elementLine("SPEX", range, " 0.250E-01" + std::string(unused)) +
                elementLine("SPEX", "         4", " 0.123E-01" + std::string(unused)) +
                elementLine("CDIX", "         3", " 0.70 0.80 1.60 1.50-1.00-1.00"));
}

TEST(DeckWaveLoadHead, TellsConstantsAndOptions) {
  DeckRun run;
  CONVERSIONRUN.femPrefix = "JACKET";
  run.model.LENFAC = 0.001F;
  run.model.DENSFAC = 1.0E12F;
  run.model.SEADENS = 1.025E-9F;
  // 3 against 2 sets the method to 1, while the equal mudline counts below give 0. No load cases
  // are added, so the log names none.
  run.model.NDEADM = 3;
  run.model.NDEADRA = run.model.NDEADBML = run.model.NDEADOTH = 2;
  putWaveLoadHead(run.model);
  // The water depth is not set, so the usual depth of 10 is written as 0.01.
  putGrowthProfileCard(run.model);
  const std::string dashes = "C    ---------------------------------\n";
  EXPECT_EQ(run.lines(Output::waveLoad),
            "BREKA\nTITL     - \nFMOD      JACKET\nFWAVE     JACKET\nC        \n"
            "MODE                        1.        1.\nC        \n"
            "CONS              1.   9.80665 1.025E+03 1.899E-06\n"
            "C     Special options\n"
            "OPTI              0.        1.        0.        0.        0.        1.        0.\n"
            "                  0.        0.        0.        1.        0.\n" +
                dashes +
                "HYDR   \nC        \nC     Added mass to the Load Interface File\n"
                "MASS              4.        2.\nC        \n"
                "MGRW            0.00      0.01  0.00E+00  0.00E+00        1.  10. 0.00\n");
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Number of DEAD cards with Buoyancy Calculation Method equal to M is    3.\n"
            "         Number of DEAD cards with Buoyancy Calculation Method equal to R (or A) is "
            "   2.\n"
            "         OPT11-value of OPTI card on sacstmp_BREKA.INP is set according to largest "
            "number.\n"
            "Warning: Number of DEAD cards with Buoyancy Below Mudline option off is    2.\n"
            "         Number of DEAD cards with Buoyancy Below Mudline option on is    2.\n"
            "         OPT12-value of OPTI card on sacstmp_BREKA.INP is set according to largest "
            "number.\n");
}

TEST(DeckWaveLoadHead, OfAStrucadDeckHasItsOptionsWithTheTables) {
  // The text is cut at CONS to leave out the lines before it. The length factor is not set and
  // gravity stays at 9810.00, with the two decimals of this head.
  const auto head = [](bool hasTables) {
    DeckRun run;
    CONVERSIONRUN.REPORTFLAG = hasTables;
    run.model.GRAVACC = 9810;
    run.model.NDEADM = 1;
    putStrucadWaveLoadHead(run.model);
    const std::string all = run.lines(Output::waveLoad);
    return all.substr(all.find("CONS"));
  };
  const std::string constants = "CONS              1.   9810.00 0.000E+00 1.900E+00\n";
  const std::string block = "C    ---------------------------------\nHYDR   \nC        \n";
  EXPECT_EQ(head(false), constants + block);
  // REPORTFLAG brings both the options and the added mass; the constants stay the same.
  EXPECT_EQ(head(true),
            constants +
                "C     Special options\n"
                "OPTI              0.        0.        0.        0.        0.        0.        0.\n"
                "                  0.        0.        0.        1.\n" +
                block +
                "C     Added mass to the Load Interface File\n"
                "MASS              3.        2.\nC        \n");
}

}  // namespace
}  // namespace quandel::deck
