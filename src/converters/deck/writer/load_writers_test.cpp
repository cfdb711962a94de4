// The load cases of a deck: load records of the model, and the load block of the wave-load input.
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "converters/deck/writer/sacs_load_writer.h"
#include "converters/deck/writer/script_conditions.h"
#include "converters/deck/writer/seastate_cards.h"
#include "converters/deck/writer/strucad_load_writer.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Rounds to six significant digits by printing and reading back, so that values that were floats
// compare exactly with plain literals: 3.2653061 becomes 3.26531.
double sixDigits(double value) {
  char text[40];
  std::snprintf(text, sizeof text, "%.6g", value);
  return std::strtod(text, nullptr);
}

// A member of 10 m from joint 1 to joint 2 along Y, and load cases for it.
struct LoadRun : DeckRun {
  // The geometry is set by hand: the member's own x axis is global Y, its y axis is negative
  // global X, and its z axis stays vertical. Without offsets the flexible length equals the 10000
  // mm between the joints. The member must get row 1, since load() refers to it by that number.
  LoadRun() {
    joint("1");
    joint("2", 0, 10000, 0);
    Member member;
    member.end = {JointName::right("1"), JointName::right("2")};
    EXPECT_EQ(model.MEMBERLIST.add(member), 1);
    MemberGeometry geometry;
    geometry.axis = {Vector{0, 1, 0}, Vector{-1, 0, 0}, Vector{0, 0, 1}};
    geometry.jointDistance = geometry.flexibleLength = 10000;
    EXPECT_EQ(model.MEMGEOM.add(geometry), 1);
  }
  // Name and case are added together, so that a case has the same row number in both tables. The
  // tests finish with the returned reference before they add the next case.
  LoadCase& add(std::string_view name) {
    model.LCNAMES.add(name);
    return model.LOADCASES(model.LOADCASES.add({}));
  }
  // Values not given are zero. A distributed load has start, first intensity, length and last
  // intensity; a concentrated one has distance and force; a moment has its distance and size in
  // the last two places. Direction 3 is global Z unless the reference of the load is changed.
  static Load load(LoadKind kind, std::array<float, 6> value, int direction = 3) {
    Load load;
    load.joint = {JointName::right("1"), JointName::right("2")};
    // A joint load is found by its first joint alone, so it carries no member number.
    if (kind != LoadKind::joint) load.member = 1;
    load.kind = kind;
    load.value = value;
    load.direction = static_cast<std::int8_t>(direction);
    return load;
  }
  // The numbers of the model's records with this name, those of a record behind each other.
  std::vector<std::vector<double>> records(std::string_view name) const {
    std::vector<std::vector<double>> found;
    bool isIn = false;
    for (const std::string& card : CONVERSIONRUN.output(Output::model).kept) {
      // A card that starts in the first column opens a new record, and one with a leading blank
      // continues it. The blank put behind the name keeps BELOAD from matching BELOAD1.
      if (card[0] != ' ') {
        isIn = card.starts_with(std::string(name) + " ");
        if (isIn) found.emplace_back();
      }
      // Text cards, such as the one with LC_100, are shorter than 72 columns and have no numbers
      // to read.
      if (!isIn || card.size() < 72) continue;
      // Four numbers of 16 columns each stand behind the first eight columns, at 8, 24, 40 and 56.
      for (std::size_t column = 8; column < 72; column += 16)
        found.back().push_back(sixDigits(std::stod(card.substr(column, 16))));
    }
    return found;
  }
};
using Numbers = std::vector<double>;

TEST(DeckLoadWriter, StaticLoads) {
  LoadRun run;
  LoadCase& first = run.add("100");
  first.dead.given = true;
  first.dead.direction = "-Z";
  // The second concentrated load stands on the very end, where a band of 100 mm cannot be centred.
  // Its band lies from 2.5 to 102.5 and runs from 415 to -215 N/mm. The mean of 100 N/mm keeps the
  // 10000 N, and the moment of -25000 N mm about the start of the band puts the resultant 2.5 mm
  // before it, which is the joint.
  first.loads = {LoadRun::load(LoadKind::joint, {1, 2, 3, 4, 5, 6}),
                 LoadRun::load(LoadKind::concentrated, {5000, 10000}, 1),
                 LoadRun::load(LoadKind::concentrated, {0, 10000}),
                 LoadRun::load(LoadKind::distributed, {2000, 4, 3000, 0}),
                 LoadRun::load(LoadKind::distributed, {0, 4, 0, 8})};
  first.loads[4].reference = 2;  // along the member's own z axis, then x
  // The copy acts along the member's own x axis, which is global Y, so its 4 and 8 land in the
  // second component and not in the third. Their length of 0 means up to the end of the member.
  first.loads.push_back(first.loads[4]);
  first.loads.back().direction = 1;
  run.add("STRM");
  ASSERT_EQ(WRITLOADSACS(run.model), 0);

  // Case 100 is named LC_100, and 106 ends in the length of that name.
  EXPECT_EQ(run.records("TDLOAD"), (std::vector<Numbers>{{4, 1, 106, 0}, {4, 2, 104, 0}}));
  EXPECT_NE(run.lines(Output::model).find("\n        LC_100   \n"), std::string::npos);
  // Gravity is in mm/s2. The second case has no dead card and therefore no record.
  EXPECT_EQ(run.records("BGRAV"), (std::vector<Numbers>{{1, 0, 0, 0, 0, 0, -9806.65, 0}}));
  EXPECT_EQ(run.records("BNLOAD"), (std::vector<Numbers>{{1, 0, 0, 0, 1, 6, 1, 2, 3, 4, 5, 6}}));
  // The sixth and seventh numbers are the unloaded lengths at both ends. From the tenth on stand
  // three components at the start of the load and three at its end. The force of 10000 N at 5000
  // mm becomes 100 N/mm over the 100 mm that 4950 and 4950 leave free.
  const std::vector<Numbers> expected = {
      {1, 2, 0, 0, 1, 4950, 4950, 6, 0, 100, 0, 0, 100, 0, 0, 0},
      {1, 2, 0, 0, 1, 2.5, 9897.5, 6, 0, 0, 0, 415, 0, 0, -215, 0},
      {1, 1, 0, 0, 1, 2000, 5000, 6, 0, 0, 0, 4, 0, 0, 0, 0},
      {1, 1, 0, 0, 1, 0, 0, 6, 0, 0, 0, 4, 0, 0, 8, 0},
      {1, 1, 0, 0, 1, 0, 0, 6, 0, 0, 4, 0, 0, 8, 0, 0},
  };
  EXPECT_EQ(run.records("BELOAD1"), expected);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
}

TEST(DeckLoadWriter, OutputUnits) {
  LoadRun run;
  // With both factors at 0.001, forces shrink by 1000 and moments by 1000000, while an intensity
  // takes the quotient of the factors: 5 N/mm stays 5 kN/m.
  run.model.LENFAC = 0.001;
  run.model.FORCEFAC = 0.001;
  LoadCase& one = run.add("1");
  one.loads = {LoadRun::load(LoadKind::joint, {1000, 0, 0, 2000000, 0, 0}),
               LoadRun::load(LoadKind::distributed, {0, 5, 0, 5}),
               LoadRun::load(LoadKind::moment, {0, 0, 0, 0, 5000, 2000000})};
  ASSERT_EQ(WRITLOADSACS(run.model), 0);
  EXPECT_NEAR(run.records("BNLOAD")[0][6], 1, 1E-6);
  EXPECT_NEAR(run.records("BNLOAD")[0][9], 2, 1E-6);    // kN m
  EXPECT_NEAR(run.records("BELOAD1")[0][11], 5, 1E-6);  // kN/m
  const Numbers moment = run.records("BELOAD1")[1];
  EXPECT_EQ(moment[1], 4);
  // The band for the moment is centred on 5 m, so it begins half of its 0.1 m earlier.
  EXPECT_NEAR(moment[5], 4.95, 1E-6);
  EXPECT_NEAR(moment[11] * 0.1, 2, 1E-6);  // over a tenth of a metre
}

TEST(DeckLoadWriter, ALoadOnAJointThatBecameOneWithAnother) {
  LoadRun run;
  run.joint("3", 0, 10005, 0);
  run.joint("4", 0, 10007, 0);
  // The entries go by joint row, and 0 marks a joint that stays. Row 3 leads to 4 and row 4 to 2,
  // so the map must be followed to its end: stopping after one step would load node 4, which has
  // no element.
  run.model.JOINTMAP = {0, 0, 4, 2};
  LoadCase& one = run.add("1");
  one.loads = {LoadRun::load(LoadKind::joint, {1})};
  one.loads[0].joint[0] = JointName::right("3");
  ASSERT_EQ(WRITLOADSACS(run.model), 0);
  EXPECT_EQ(run.records("BNLOAD")[0][4], 2) << "the node that has an element";
}

TEST(DeckLoadWriter, FactorsThatTheModelLacksAreNamed) {
  LoadRun run;
  run.add("1");
  // A factor in any place must bring its case into the message, so one case sets the fourth and
  // the other the first. The leading blanks of the second name are not repeated in the list.
  run.add("A").factor[3] = 1.35F;
  run.add("   7").factor[0] = -1;
  ASSERT_EQ(WRITLOADSACS(run.model), 0);
  WRITLCNDJS(run.model);
  EXPECT_TRUE(run.screen.has("     A 7")) << run.screen.text();
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << "the script has them";
}

TEST(DeckLoadWriter, WhatCannotBeLoadedIsTold) {
  LoadRun run;
  LoadCase& one = run.add("1");
  // The load would run from 8000 to 12000 mm, falling from 6 to 2. At the member's end, 10000,
  // half of its length is used up, so the cut load ends with 4 and not with 2.
  one.loads = {LoadRun::load(LoadKind::distributed, {8000, 6, 4000, 2})};
  ASSERT_EQ(WRITLOADSACS(run.model), 0);
  // It is cut at the end of the member.
  EXPECT_EQ(run.records("BELOAD1"),
            (std::vector<Numbers>{{1, 1, 0, 0, 1, 8000, 0, 6, 0, 0, 0, 6, 0, 0, 4, 0}}));
  EXPECT_NE(run.lines(Output::log).find("is cut there:\nLOADCN 1   :     1    2\n"),
            std::string::npos)
      << run.lines(Output::log);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);

  one.loads = {LoadRun::load(LoadKind::joint, {1})};
  // The model has no joint 9. Such a load stops the writer with -1, whereas the cut one above is
  // only counted and named in the log.
  one.loads[0].joint[0] = JointName::right("9");
  EXPECT_EQ(WRITLOADSACS(run.model), -1);
}

// Case 1 with a wave and gravity, 2 with wind and gravity, 3 with a current alone.
TEST(DeckLoadWriter, SeastatesAndTheirLoadCases) {
  LoadRun run;
  run.model.LENFAC = 0.001;
  run.model.WATERDEPTH = 100000;
  run.model.MUDLINEZ = -100000;
  CONVERSIONRUN.ALLDRY = false;
  for (const char* name : {"1", "2", "3"}) run.add(name);
  // The cases are fetched by number after the last add, so nothing here depends on rows staying in
  // place while the table grows.
  LoadCase &first = run.model.LOADCASES(1), &second = run.model.LOADCASES(2),
           &third = run.model.LOADCASES(3);
  first.wave = {.accepted = true,
                .kinematicsFactor = 0.9F,
                .theory = 5,
                .height = 12000,
                .period = 10,
                .direction = 45,
                .crestUnit = 2,
                .crestStep = 10,
                .stepCount = 36,
                .criterion = 3};
  // Gravity gives the first two cases a still-water seastate and a repeated one; the third case
  // has neither.
  first.dead.given = second.dead.given = true;
  second.wind = WindCard{.velocity = 40000, .pressure = 10000, .direction = 90};
  first.current = {.points = {{0, 1000, 45}}, .factor = 0.75F};
  third.current = {.points = {{0, 1000, 30}, {-50000, 500, 30}}, .factor = 0.85F};
  ASSERT_EQ(WRITLOADSACS(run.model), 0);

  // The wave keeps the number of its case, 1. Wind and current follow behind the three case
  // numbers as 4 and 5, and the seastates that accompany them take 6 to 9. A seastate that a case
  // lacks is -1.
  EXPECT_EQ(run.model.NWINDIDX, 9);
  const auto numbers = [&](int i) {
    const SeastateCases& c = run.model.WINDIDX[i - 1];
    return std::array{c.wave, c.stillWater, c.repeated, c.wind, c.current};
  };
  EXPECT_EQ(numbers(1), (std::array{1, 7, 6, -1, -1}));
  EXPECT_EQ(numbers(2), (std::array{-1, 8, 9, 4, -1}));
  EXPECT_EQ(numbers(3), (std::array{-1, -1, -1, -1, 5}));
  // The end of a SEA card without a wave: height, period and direction are zero, and one step is
  // enough.
  const std::string calm = " 9.00     0.000     0.000     0.000               0.000        1.\n";
  // Lengths appear in metres. The current given at one point is repeated at 200.000, twice the
  // depth, and the one that ends at -50 keeps its last speed down to -100.000. On the SEAOPT cards
  // the fifth number from the end is 5 for a main seastate, 6 for its repetition and 3 for still
  // water. The cards follow the load cases, not the seastate numbers, hence 1, 6, 7, then 4, 8, 9,
  // then 5.
  EXPECT_EQ(run.lines(Output::waveLoad),
            "C    ---------------------------------\n"
            "LOAD   \n"
            "C      \n"
            "MOMT            0.00      0.00   -100.00\n"
            "DPTH          100.00 0.00\n"
            "C      \n"
            "CRNT   1.0                                   0.000     1.000    45.000       0.0\n"
            "                                           200.000     1.000    45.000\n"
            "CRNT   5.0                                   0.000     1.000    30.000       0.0\n"
            "                                           -50.000     0.500    30.000\n"
            "                                          -100.000     0.500    30.000\n"
            "WINX   4.0    40.000    90.000     1.000    10.000   0.01000   0.00000 0.00 1.00\n"
            "SEA          1. 5.00    12.000    10.000     0.000              10.000      -36.\n"
            "SEAOPT       1.  45. 0.90   1. 0.75  -1.   5.   3.   0.        0.  -1.\n"
            "SEA          6. 5.00    12.000    10.000     0.000              10.000      -36.\n"
            "SEAOPT       6.  45. 0.90   1. 0.75  -1.   6.   3.   0.        0.  -1.\n"
            "SEA          7." +
                calm +
                "SEAOPT       7.   0. 1.00   0. 1.00  -1.   3.   0.   0.        1.  -1.\n"
                "SEA          4." +
                calm +
                "SEAOPT       4.   0. 1.00   0. 1.00  -1.   5.   0.   4.        1.  -1.\n"
                "SEA          8." +
                calm +
                "SEAOPT       8.   0. 1.00   0. 1.00  -1.   3.   0.   0.        1.  -1.\n"
                "SEA          9." +
                calm +
                "SEAOPT       9.   0. 1.00   0. 1.00  -1.   6.   0.   0.        1.  -1.\n"
                "SEA          5." +
                calm +
                "SEAOPT       5.   0. 1.00   5. 0.85  -1.   5.   0.   0.        1.  -1.\n"
                "END\n");
  // Only the case with wind is in the map: case 2 has its wind in seastate 4.
  EXPECT_EQ(run.lines(Output::windMap), "           2;           4;\n");
}

TEST(DeckLoadWriter, TheElevationsOfACurrentMayBePercentagesOfTheDepth) {
  LoadRun run;
  run.model.LENFAC = 0.001;
  run.model.WATERDEPTH = 80000;
  // With WD as the fourth option, 50 is half of the 80 m and is written as 40.000. The last speed
  // is then repeated at the full depth, 80.000.
  run.add("1").current = {.points = {{0, 500, 45}, {50, 1000, 45}}, .option = {"", "", "", "WD"}};
  ASSERT_EQ(WRITLOADSACS(run.model), 0);
  const std::string cards = run.lines(Output::waveLoad);
  EXPECT_NE(cards.find("    40.000     1.000    45.000\n" + std::string(40, ' ') +
                       "    80.000     1.000    45.000\n"),
            cards.npos)
      << cards;
}

TEST(DeckLoadWriter, WhatHasNoEffectIsNamed) {
  // Gravity without a direction is left out and counted. A water density of 0 matters only when
  // there is a wave, so the first row has it and still expects no remark.
  const struct {
    const char *what, *direction;
    bool hasWave;
    float density;
    int leftOut;
  } cases[] = {{"gravity", "-Z", false, 0, 0},
               {"no direction", "", false, 0, 1},
               {"a wave", "-Z", true, 1.0E-9F, 0},
               {"a wave in water of no density", "-Z", true, 0, 1}};
  for (const auto& test : cases) {
    LoadRun run;
    // The depth is set because a wave in a model without one would be counted as well.
    run.model.WATERDEPTH = 100000;
    run.model.SEADENS = test.density;
    LoadCase& one = run.add("STRM");
    one.dead = {.given = true, .direction = test.direction};
    if (test.hasWave) one.wave = {.accepted = true, .period = 10, .crestUnit = 3, .stepCount = 18};
    ASSERT_EQ(WRITLOADSACS(run.model), 0);
    // The count must start from zero with each LoadRun, or the third row could not expect 0 after
    // the second has counted one.
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << test.what << run.lines(Output::log);
  }
}

TEST(DeckLoadWriter, WindCodesAndCrestPositions) {
  struct Case {
    std::string_view code;
    std::string_view card;  // behind velocity and direction; empty: none
  };
  // The two digits behind AP give the exponent as their reciprocal: 10 becomes 0.10000. For 00
  // there is no reciprocal, and 4F is no number, so neither yields a card. AP10 takes its height
  // from the pressure field, while 21AP and ABS2 use 10000 mm whatever that field holds.
  const Case cases[] = {{"21AP", "     0.000 10000.000   0.00000   2.00000 3.00 1.00"},
                        {"AP10", "     1.000     2.000   0.10000   0.00000 0.00 1.00"},
                        {"ABS2", "     1.000 10000.000   2.00000   0.00000 4.00 1.00"},
                        {"AP4F", ""},
                        {"AP00", ""},
                        {"XYZ", ""}};
  for (const Case& test : cases) {
    LoadRun run;
    run.add("1").wind = WindCard{.velocity = 1, .pressure = 2, .code = test.code};
    ASSERT_EQ(WRITLOADSACS(run.model), 0);
    const std::string lines = run.lines(Output::waveLoad);
    EXPECT_EQ(lines.find("WINX") != std::string::npos, !test.card.empty()) << test.code;
    // An empty text is found in any string, so for codes without a card the check above is the one
    // that counts.
    EXPECT_NE(lines.find(test.card), std::string::npos) << test.code << "\n" << lines;
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.card.empty() ? 1 : 0);
  }
}

TEST(DeckLoadWriter, CrestPositionsGoByTheLengthOfTheWaveInItsWater) {
  // A wave of 15 s is 351.17 m long in deep water, and in 40 m 351.17 tanh(2 pi 40 / 261.53) =
  // 261.53.
  const struct {
    // The crest is given as a length and is wanted in degrees: 360 * 130764 / 261527 is 180. In
    // deep water 10 s gives 156.08 m, half of which is 78.04 m. When a length is given it decides
    // the period, so the last two rows get 15 s, whether their own period is 0 or 9.
    float waterDepth, period, length, crest, degrees, wantedPeriod;
  } cases[] = {{1.0E6F, 10, 0, 78038.8F, 180, 10},
               {40000, 15, 0, 130764, 180, 15},
               {40000, 0, 261527, 130764, 180, 15},
               {40000, 9, 261527, 130764, 180, 15}};
  for (const auto& test : cases) {
    LoadRun run;
    run.model.WATERDEPTH = test.waterDepth;
    run.add("1").wave = {.accepted = true,
                         .period = test.period,
                         .length = test.length,
                         .crestUnit = 1,
                         .crestStart = test.crest};
    SeaCard card;
    ASSERT_TRUE(seaCardOf(run.model, 1, card));
    EXPECT_NEAR(card.crestStart, test.degrees, 0.05);
    EXPECT_NEAR(card.period, test.wantedPeriod, 0.005);
  }
}

TEST(DeckLoadWriter, FactorsKeepTheDecimalsThatTheirColumnsHold) {
  // At least two decimals are written in the five columns, and more only where the value needs
  // them. Below 1 the leading zero gives way to the third decimal: 0.865 becomes .865.
  const std::pair<float, const char*> cases[] = {
      {1, " 1.00"}, {0.87F, " 0.87"}, {0.865F, " .865"}, {0.8655F, ".8655"}, {1.125F, "1.125"}};
  for (const auto& [factor, columns] : cases) EXPECT_EQ(factorColumns(factor), columns);
}

TEST(DeckLoadWriter, ANeglectedWindIsNoPartOfTheSea) {
  const struct {
    bool hasWave;  // else a current
    char option;
    const char* wind;  // its number on the SEAOPT card
  } cases[] = {{true, ' ', "1."}, {true, 'I', "0."}, {false, ' ', "2."}, {false, 'I', "0."}};
  for (const auto& [hasWave, option, number] : cases) {
    LoadRun run;
    LoadCase& one = run.add("1");
    if (hasWave) {
      one.wave = {.accepted = true, .period = 10, .crestUnit = 3, .crestStep = 1, .stepCount = 9};
    } else {
      one.current.points = {{0, 1000, 45}};
    }
    one.wind = WindCard{.velocity = 40000, .option = {' ', option, ' '}, .code = "21AP"};
    ASSERT_EQ(WRITLOADSACS(run.model), 0);
    const std::string lines = run.lines(Output::waveLoad);
    const std::size_t card = lines.find("SEAOPT");
    ASSERT_NE(card, std::string::npos);
    // The wind's number ends in columns 53 and 54 of the card, counted from 0.
    EXPECT_EQ(lines.substr(card + 53, 2), number) << lines;
  }
}

TEST(DeckLoadWriter, SeveralWaterDepths) {
  LoadRun run;
  run.model.LENFAC = 0.001;
  run.model.WATERDEPTH = 100000;
  // With this switch each new depth gets a number of its own in the order in which the cases bring
  // it up: 100, 120, then 80 m.
  CONVERSIONRUN.MULTIDEPTH = 1;
  run.add("1").wave = {.accepted = true, .depth = 100000, .period = 10, .crestUnit = 3};
  const DeadCard dead{.given = true, .direction = "-Z", .waterDepth = 80000};
  LoadCase& second = run.add("2");
  // The wave's depth of 120 m goes before the 80 m of the dead card, also for the still water and
  // the repetition of this case.
  second.wave = {.accepted = true, .depth = 120000, .period = 10, .crestUnit = 3};
  second.dead = dead;
  run.add("3").dead = dead;
  LoadCase& fourth = run.add("4");
  fourth.wind = WindCard{.velocity = 40000, .code = "21AP"};
  fourth.dead = dead;
  LoadCase& fifth = run.add("5");
  fifth.current.points = {{0, 1000, 45}};
  fifth.dead = dead;
  CONVERSIONRUN.ALLDRY = false;
  ASSERT_EQ(WRITLOADSACS(run.model), 0);
  const std::string lines = run.lines(Output::waveLoad);
  EXPECT_NE(lines.find("DPTH          100.00 1.00\nDPTH          120.00 2.00\nDPTH           80.00 "
                       "3.00\n"),
            std::string::npos);
  // Twelve seastates are expected: one for case 1, three for case 2, two for the weight alone in
  // case 3, and three each for cases 4 and 5.
  std::string numbers;  // of the depths, for each seastate
  for (const std::string& line : CONVERSIONRUN.output(Output::waveLoad).kept) {
    if (line.starts_with("SEAOPT")) numbers += line.substr(63, 1);
  }
  // A wave; one with its repetition and still water; wind, current and weight with theirs.
  EXPECT_EQ(numbers, "122233333333") << lines;
}

TEST(DeckLoadWriter, WaterDepthsAndDensitiesThatAreLostAreNamed) {
  // A depth or density of 0 on a card means that the model's own holds. A card that repeats the
  // model's value loses nothing, one that differs is counted once, and so is a wave in a model
  // without a depth.
  const struct {
    float depth, waveDepth, deadDepth, deadDensity;
    int leftOut;
  } cases[] = {{100000, 0, 0, 0, 0},       {100000, 100000, 100000, 1.025E-9F, 0},
               {100000, 102500, 0, 0, 1},  {100000, 0, 102500, 0, 1},
               {100000, 0, 0, 1.0E-9F, 1}, {0, 0, 0, 0, 1},
               {0, 102500, 0, 0, 1}};
  for (const auto& test : cases) {
    LoadRun run;
    run.model.WATERDEPTH = test.depth;
    run.model.SEADENS = 1.025E-9F;
    LoadCase& one = run.add("1");
    one.wave = {
        .accepted = true, .depth = test.waveDepth, .period = 10, .crestUnit = 3, .stepCount = 18};
    one.dead.given = true;
    one.dead.direction = "-Z";
    one.dead.waterDepth = test.deadDepth;
    one.dead.density = test.deadDensity;
    ASSERT_EQ(WRITLOADSACS(run.model), 0);
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << run.lines(Output::log);
  }
}

TEST(StrucadLoadWriter, LoadBlockAndLoadsFromTheJoints) {
  LoadRun run;
  CONVERSIONRUN.isStrucad = true;
  // The flexible part begins 500 mm behind joint 1, but the loads are measured from the joint. The
  // first therefore starts at 2500 - 500 = 2000 and leaves 9500 - 2000 - 1000 = 6500 free.
  run.model.MEMGEOM(1).endDistance = {500, 0};
  run.model.MEMGEOM(1).flexibleLength = 9500;
  LoadCase& one = run.add("1");
  one.current.points = {{-100, 10, 45}, {-50, 20, 0}, {10, 30, 0}};
  one.wave = {.accepted = true,
              .kinematicsFactor = 1,
              .theory = 6.09F,
              .height = 10,
              .period = 12,
              .direction = 22.5F,
              .crestUnit = 3,
              .crestStep = 0.5F,
              .stepCount = 8,
              .criterion = 2};
  one.loads = {LoadRun::load(LoadKind::distributed, {2500, 1, 1000, 1}),
               LoadRun::load(LoadKind::distributed, {200, 1, 1000, 1})};
  ASSERT_EQ(WRITLOADS3D(run.model), 0);
  EXPECT_EQ(run.records("BELOAD1")[0],
            (Numbers{1, 1, 0, 0, 1, 2000, 6500, 6, 0, 0, 0, 1, 0, 0, 1, 0}));
  // A load that begins 300 mm before the offset end keeps its force of 1000 N, and its moment of
  // 200 Nm about that end.
  EXPECT_EQ(run.records("BELOAD1")[1],
            (Numbers{1, 1, 0, 0, 1, 0, 8800, 6, 0, 0, 0, 3.26531, 0, 0, -0.408163, 0}));
  // Unlike the cards of the other writer, only the first card of the current has a direction, and
  // the number of steps is positive. The wave direction 22.50 fills its columns, so no blank
  // separates it from the seastate number.
  EXPECT_EQ(run.lines(Output::waveLoad),
            "C    ---------------------------------\n"
            "LOAD   \n"
            "C      \n"
            "MOMT            0.00      0.00      0.00\n"
            "DPTH            0.00\n"
            "C      \n"
            "CRNT   1.0                                -100.000    10.000    45.000       1.0\n"
            "                                           -50.000    20.000\n"
            "                                            10.000    30.000\n"
            "                                            20.000    30.000\n"
            "SEA          1. 6.09    10.000    12.000     0.000     0.500                  8.\n"
            "SEAOPT       1.22.50 1.00   1.            0.0 2.00\n"
            "END\n");
}

TEST(StrucadLoadWriter, ACurrentOfOneCardHoldsForAllHeights) {
  LoadRun run;
  CONVERSIONRUN.isStrucad = true;
  run.model.WATERDEPTH = 30000;
  LoadCase& one = run.add("1");
  // The single point is repeated at 60000, twice the water depth. Lengths stay in mm, as LENFAC is
  // not set here.
  one.current.points = {{0, 500, 45}};
  one.wave = {.accepted = true, .period = 12, .crestUnit = 3, .stepCount = 8};
  ASSERT_EQ(WRITLOADS3D(run.model), 0);
  EXPECT_NE(
      run.lines(Output::waveLoad)
          .find("CRNT   1.0                                   0.000   500.000    45.000       "
                "1.0\n                                         60000.000   500.000\n"),
      std::string::npos)
      << run.lines(Output::waveLoad);
}

}  // namespace
}  // namespace quandel::deck
