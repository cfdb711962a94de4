// The readers of StruCAD*3D decks, on decks as they are typed.
#include <gtest/gtest.h>

#include <fstream>

#include "converters/deck/reader/strucad/deck_reader.h"
#include "testing/deck_run.h"
#include "testing/temporary_folder.h"

namespace quandel::deck {
namespace {

// Puts the lines into the global CONVERSIONRUN and runs the whole reader on them. Tests with
// several cases make a new StrucadRun for each, so that counts and output of one case do not show
// up in the next.
struct StrucadRun : DeckRun {
  int read(const std::vector<std::string>& lines) {
    CONVERSIONRUN.deck = lines;
    return READS3D(model);
  }
};

// Pairs of column and text, with columns counted from 1: the unit letter stands in column 7, one
// blank behind UNITI.
std::string unitCard(std::string_view letter) { return card({{1, "UNITI"}, {7, letter}}); }
// The name starts in column 7, the coordinates in column 12 and the fixity in column 55. An empty
// text leaves its field blank.
std::string jointCard(std::string_view name, std::string_view numbers, std::string_view fixity) {
  return card({{1, "JOINT"}, {7, name}, {12, numbers}, {55, fixity}});
}

TEST(StrucadCards, UnitsAndTheirUsualDensities) {
  struct Case {
    std::string unit;
    std::string_view system;
    float seaDensity, memberDensity;
  };
  // The factors turn lb/ft3 and kN/m3 into t/mm3, so the three systems agree closely: 490 lb/ft3,
  // 7854 kg/m3 and 77 kN/m3 all come to about 7.85E-9. Without a unit card the system is U. A
  // small letter and a card number in column 73 make no difference.
  const Case cases[] = {{"* no unit card", "U", 64.2F * 1.60185E-11F, 490 * 1.60185E-11F},
                        {unitCard("M"), "M", 1028.0E-12F, 7854.0E-12F},
                        {unitCard("s"), "S", 10.08F * 1.019368E-10F, 77 * 1.019368E-10F},
                        {card({{1, "UNITI M"}, {73, "00000020"}}), "M", 1028.0E-12F, 7854.0E-12F}};
  for (const Case& test : cases) {
    StrucadRun run;
    // The line behind END must leave no trace: it is neither read nor named, and the check output
    // holds just the title.
    EXPECT_EQ(run.read({"A title", test.unit, "END", "JOINT behind the end"}), 0);
    EXPECT_EQ(run.model.units.word, test.system);
    EXPECT_FLOAT_EQ(run.model.SEADENS, test.seaDensity);
    EXPECT_FLOAT_EQ(run.model.MEMBDENS, test.memberDensity);
    EXPECT_EQ(run.lines(Output::check), "A title\n");
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
  // An unknown letter, two letters, and UNIT without its I. Each must stop the run before the
  // joint is stored, since its coordinates could not be converted.
  for (const std::string& unit :
       {unitCard("X"), card({{1, "UNITI"}, {7, "MX"}}), std::string("UNIT SI")}) {
    StrucadRun run;
    EXPECT_EQ(run.read({unit, jointCard("1", "1.0", "")}), -1);
    EXPECT_NE(run.screen.text().find("Unit specification not supported"), std::string::npos);
    EXPECT_TRUE(run.model.JOINTLIST.empty());
  }
}

TEST(StrucadCards, AModulusBelowATenthCountsAsBlankAndIsReported) {
  // Modulus and yield stress are the numbers the report shows, in units of the deck; youngsModulus
  // is what the model holds, in N/mm2. For U that is 29000 ksi times 6.894757.
  const struct {
    std::string_view unit, modulus, yield;
    float youngsModulus;
  } cases[] = {{"U", "29000", "36", 29000 * 6.894757F},
               {"M", "2100000", "2300", 210000},
               {"S", "210000", "230", 210000}};
  for (const auto& test : cases) {
    StrucadRun run;
    const std::string group = card({{1, "GRUP"}, {6, "DUM"}, {18, " 50.00"}, {24, " 2.500"}});
    // The group ends in column 29, so behind one blank the second part starts in column 31. Its
    // 0.01 falls into the field of Young's modulus (31 to 35) and its 0.05 into that of the yield
    // stress (41 to 45). The shear modulus stays blank and must not be reported.
    const std::string soft = group + " " + card({{1, " 0.01"}, {11, " 0.05"}});
    const std::string plates = card({{1, "PGRUP"}, {7, "P1"}, {11, " 10.00"}, {18, "  0.05"}});
    ASSERT_EQ(run.read({unitCard(test.unit), group, soft, plates}), 0);
    // The second row is the soft segment; both rows carry the label DUM.
    EXPECT_NEAR(run.model.GROUPLIST(2).youngsModulus, test.youngsModulus, 1);
    EXPECT_NEAR(run.model.PGRUPLIST(1).youngsModulus, test.youngsModulus, 1);
    const std::string report = run.lines(Output::check);
    const std::string got =
        " count as blank. It gets a Young's modulus of " + std::string(test.modulus);
    EXPECT_NE(report.find("GRUP DUM has values below 0.1, which" + got), report.npos) << report;
    EXPECT_NE(report.find(", a yield stress of " + std::string(test.yield)), report.npos) << report;
    EXPECT_NE(report.find("PGRUP P1 has values below 0.1, which" + got), report.npos) << report;
    const std::string warning = "GRUP DUM has values";
    // The first and the last occurrence are the same, so the warning stands there once. It belongs
    // to the second card, because the first has blank fields.
    EXPECT_EQ(report.find(warning), report.rfind(warning)) << "a blank field is no value";
    // A value that counts as blank is reported through put() and does not raise the count of
    // things left out.
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
}

TEST(StrucadCards, ATitleMayBeginLikeACard) {
  StrucadRun run;
  // Both titles stand in front of the first JOINT line, one of them behind the unit card. Their
  // first letters are those of PLATE and DEAD cards, yet no plate and no load case may come of
  // them.
  ASSERT_EQ(run.read({"PLATFORM C INPLACE ANALYSIS", unitCard("S"), "DEAD WEIGHT STUDY", "JOINT",
                      jointCard("1", "", "")}),
            0);
  EXPECT_TRUE(run.model.PLATELIST.empty());
  EXPECT_TRUE(run.model.LOADCASES.empty());
  EXPECT_EQ(run.lines(Output::check), "PLATFORM C INPLACE ANALYSIS\nDEAD WEIGHT STUDY\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
}

TEST(StrucadCards, JointsAndSupports) {
  StrucadRun run;
  // Small letters are read like capitals. The first joint has 12.5 in metres and 3.0 in
  // centimetres for x, which together make 12500 + 30 = 12530 mm.
  ASSERT_EQ(run.read({unitCard("M"), "JOINT", "joint 1     12.5         -3.0    3.0",
                      jointCard("2", "   1250", "111000"), jointCard("3", "", "222111"),
                      jointCard("4", "", "PILEHD"), jointCard("4", "  100.0", "ELASTI")}),
            0);
  ASSERT_EQ(run.model.JOINTLIST.size(), 4);
  EXPECT_EQ(run.model.JOINTLIST(1).at, (Vector{12530, 0, -3000}));
  EXPECT_EQ(run.model.JOINTLIST(2).at[0], 12500);  // the point stands two digits from the right
  using Six = std::array<float, 6>;
  // Three supports for four joints: the elastic one is left out, though its joint is stored.
  ASSERT_EQ(run.model.SUPPORTLIST.size(), 3);
  EXPECT_EQ(run.model.SUPPORTLIST(1).fixity, (Six{1, 1, 1, 0, 0, 0}));
  // A 2 on the card becomes a 4 in the table, while 1 stays 1. PILEHD gives a 4 in all six places.
  EXPECT_EQ(run.model.SUPPORTLIST(2).fixity, (Six{4, 4, 4, 1, 1, 1}));
  EXPECT_EQ(run.model.SUPPORTLIST(3).fixity, (Six{4, 4, 4, 4, 4, 4}));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);  // the spring
  EXPECT_FALSE(CONVERSIONRUN.JOINTALNUM);
}

TEST(StrucadCards, GroupsGetTubesAndUsualMaterial) {
  StrucadRun run;
  const auto group = [](std::string_view label, std::string_view diameter) {
    return card({{1, "GRUP"}, {6, label}, {18, diameter}, {24, " 2.500"}, {77, " 2.0"}});
  };
  // Three groups, but two tubes: LG2 has the size of the first segment of LG1 and shares its
  // section. The SECT cards come last in the deck and still fill row 1, so the sections are read
  // ahead of the groups.
  ASSERT_EQ(run.read({unitCard("M"), group("LG1", " 50.00"), group("LG1", " 60.00"),
                      group("LG2", " 50.00"),
                      card({{1, "SECT"}, {6, "W1"}, {16, "WF"}, {50, " 30.0"}, {56, " 2.0"}}),
                      card({{1, "SECT"}, {6, "T1"}, {16, "TEE"}, {50, " 30.0"}})}),
            0);
  ASSERT_EQ(run.model.SECTIONLIST.size(), 3);
  // 30.0 cm in a metric deck, stored as 300 mm.
  EXPECT_EQ(run.model.SECTIONLIST(1).dimension[0], 300);
  EXPECT_EQ(run.model.SECTIONLIST(2).name, "G_1_LG1");
  EXPECT_EQ(run.model.SECTIONLIST(3).name, "G_2_LG1");
  EXPECT_EQ(run.model.SECTIONLIST(3).dimension[0], 600);
  const Group& first = run.model.GROUPLIST(1);
  EXPECT_FLOAT_EQ(first.youngsModulus, 210000);
  EXPECT_FLOAT_EQ(first.shearModulus, 80000);
  EXPECT_FLOAT_EQ(first.yieldStress, 230);
  EXPECT_FLOAT_EQ(first.density, 7854.0E-12F);
  EXPECT_FLOAT_EQ(first.segmentLength, 2000);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);  // the tee
}

TEST(StrucadCards, MembersWithOffsetsAndTheirList) {
  StrucadRun run;
  // An offset card has its x values in column 36 for the first end and in column 54 for the
  // second. 10.0 cm become 100 mm.
  const std::string offsets = card({{1, "MEMBER"}, {8, "OFFSETS"}, {36, "  10.0"}, {54, " -10.0"}});
  // The 1 behind MEMBER announces that an offset card follows, the 0 that none does. The name
  // field holds two joints of four columns each, so "  1 12" reads as joints 1 and 12.
  ASSERT_EQ(run.read({unitCard("M"), jointCard("1", "", ""), jointCard("12", "   10.0", ""),
                      card({{1, "MEMBER1"},
                            {8, "  1 12"},
                            {17, "LG1"},
                            {23, "000110"},
                            {36, "  45.0"},
                            {46, "F"},
                            {81, "brace"}}),
                      offsets, card({{1, "MEMBER0"}, {8, "1   12"}, {17, "LG1"}, {65, "7.0"}})}),
            0);
  ASSERT_EQ(run.model.MEMBERLIST.size(), 2);
  const Member& member = run.model.MEMBERLIST(1);
  EXPECT_EQ(member.offset, (std::array{Vector{100, 0, 0}, Vector{-100, 0, 0}}));
  EXPECT_EQ(member.orientation, 1);
  EXPECT_EQ(member.flooding, 1);
  // The six digits "000110" go one by one to the releases of the first end.
  EXPECT_EQ(member.release[0], (std::array{0, 0, 0, 1, 1, 0}));
  const std::string list = run.lines(Output::memberList);
  EXPECT_NE(list.find("%       StruCAD --> FEM: MEMBER AND ELEMENT LIST"), std::string::npos);
  // The name is made of both joint fields with their blanks turned into underscores: "  1 " and
  // "12  " give __1_12__.
  EXPECT_NE(list.find("% element=     1 node1=     1 node2=    12  brace\n"
                      "CREATE MEMBER __1_12__    1   12 END \n"),
            std::string::npos)
      << list;
  // The density 7.0 in column 65 of the second member has no place in the model. It is named and
  // makes up the one thing left out.
  EXPECT_NE(run.lines(Output::check).find("Member density over-ride not handled: 7.00 see below"),
            std::string::npos);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(StrucadCards, OffsetsAndMembersAreToldApart) {
  const std::string offsets = card({{1, "MEMBER"}, {8, "OFFSETS"}, {36, "  10.0"}});
  StrucadRun run;
  // The first member announces offsets but a member follows, and the second announces none but an
  // offset card follows. Each mismatch counts once, and the late card must not reach the first
  // member.
  ASSERT_EQ(run.read({unitCard("M"), jointCard("1", "", ""), jointCard("2", "   10.0", ""),
                      card({{1, "MEMBER1"}, {8, "1   2"}, {17, "LG1"}}),
                      card({{1, "MEMBER0"}, {8, "2   1"}, {17, "LG1"}}), offsets}),
            0);
  ASSERT_EQ(run.model.MEMBERLIST.size(), 2);
  EXPECT_EQ(run.model.MEMBERLIST(1).offsetKind, 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);  // the offsets that are missing, and those of no member
}

TEST(StrucadCards, PlatesWithTheirOwnPropertiesShareGroups) {
  StrucadRun run;
  const auto plate = [](std::string_view corners, std::string_view thickness) {
    return card({{1, "PLATE"}, {7, "P1"}, {12, corners}, {33, thickness}});
  };
  // Thicknesses 12, 12, 14 and blank give group rows 1, 1, 2 and 2. The second plate finds the
  // group of the first again instead of adding a row.
  ASSERT_EQ(run.read({unitCard("S"), plate("   1   2   3   3", " 12.00"),
                      plate("   1   2   3   4", " 12.00"), plate("   1   2   3   4", " 14.00"),
                      plate("   2   3   4", "")}),
            0);
  ASSERT_EQ(run.model.PLATELIST.size(), 4);
  EXPECT_EQ(run.model.PLATELIST(4).groupRow, 2) << "the properties of the plate before";
  // A third corner typed twice means a triangle, so its fourth corner is stored blank.
  EXPECT_TRUE(run.model.PLATELIST(1).corner[3].blank());
  EXPECT_EQ(run.model.PLATELIST(2).groupRow, 1);
  EXPECT_EQ(run.model.PLATELIST(3).groupRow, 2);
  EXPECT_EQ(run.model.PGRUPLIST(1).thickness, 12);
  EXPECT_FLOAT_EQ(run.model.PGRUPLIST(1).youngsModulus, 210000);
}

// Builds a load on a member or a joint: the direction in column 6, the joints from 8, the numbers
// from 17 and the kind from 66, in global axes.
std::string loadCard(std::string_view direction, std::string_view joints, std::string_view values,
                     std::string_view kind) {
  return card({{1, "LOAD"}, {6, direction}, {8, joints}, {17, values}, {61, "GLOB"}, {66, kind}});
}

TEST(StrucadCards, CardsThatResembleHeadLinesAreReadOrNamed) {
  StrucadRun run;
  // MEMBER and CURR by themselves are head lines and pass in silence. MEMB2 with data is no head
  // line and has to be named, and CURR cards with numbers are read as points of the current.
  ASSERT_EQ(run.read({unitCard("S"), "MEMBER", "MEMB2    101 12.5", "LOADCN   1", "CURR",
                      card({{1, "CURR"}, {9, "       0"}, {17, "   1.000"}}),
                      card({{1, "CURR"}, {9, "      20"}, {17, "   2.000"}})}),
            0);
  EXPECT_EQ(run.model.LOADCASES(1).current.points.size(), 2U);
  EXPECT_NE(run.lines(Output::check).find("MEMB2    101 12.5\n"), std::string::npos);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(StrucadCards, DataWithoutACounterpartAreNamed) {
  // Each deck holds exactly one thing that the model cannot take. The X behind " 10.00" lands in
  // column 17, the type of a PGRUP; ST1 lies within columns 36 to 72; the B of LG1B is column 9,
  // the taper. In the last case the current turns from 90 to 45 degrees at its third point.
  const struct {
    const char* what;
    std::vector<std::string> deck;
  } cases[] = {
      {"section", {card({{1, "SECT"}, {6, "W1"}, {16, "WF"}, {19, " 100.0"}, {50, " 300.0"}})}},
      {"stiffeners", {card({{1, "PGRUP"}, {7, "P1"}, {11, " 10.00"}, {45, "ST1"}})}},
      {"corrugated plate", {card({{1, "PGRUP"}, {7, "P1"}, {11, " 10.00X"}})}},
      {"taper", {card({{1, "GRUP LG1B"}, {18, " 50.00"}, {24, " 2.500"}})}},
      {"small angle",
       {jointCard("1", "", ""), jointCard("2", "   10.0", ""),
        card({{1, "MEMBER"}, {8, "   1   2"}, {17, "LG1"}, {36, "    45"}})}},
      {"turning current",
       {"LOADCN   1", card({{1, "CURR"}, {9, "     0.0"}, {17, "     1.0"}, {25, "    90.0"}}),
        card({{1, "CURR"}, {9, "    20.0"}, {17, "     1.0"}, {25, "    90.0"}}),
        card({{1, "CURR"}, {9, "    30.0"}, {17, "     1.0"}, {25, "    45.0"}})}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    StrucadRun run;
    std::vector<std::string> deck{unitCard("S")};
    deck.insert(deck.end(), test.deck.begin(), test.deck.end());
    // Data left out are counted and named, but the run still succeeds.
    ASSERT_EQ(run.read(deck), 0) << run.screen.text();
    EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << run.lines(Output::check);
  }
}

TEST(StrucadCards, LoadsInNewtonAndMillimetres) {
  StrucadRun run;
  // C1 is spread over two cards and must come out as one combination. Load Q has a direction that
  // does not exist, and A1 is a load case whose name is no number.
  ASSERT_EQ(run.read({unitCard("S"), "LOADCN  10", "LOADLB first storm",
                      loadCard("X", "   1   2", "   2.00   5.00   3.00   7.00", "UNIF"),
                      loadCard("Q", "   1   2", "   2.00", "UNIF"),
                      card({{1, "CURR"}, {9, "    10.0"}, {17, "   2.000"}, {25, "   90.00"}}),
                      "LOADCN  A1", "LOADCN  20", loadCard("", "   1", "   1.00", "JOIN"),
                      card({{1, "DEAD"}, {11, "-Z"}}),
                      card({{1, "LDCOMB"},
                            {8, "C1"},
                            {11, " 150.00"},
                            {19, "20"},
                            {21, " 100.00"},
                            {29, "A1"}}),
                      card({{1, "LDCOMB"}, {8, "C1"}, {11, "  50.00"}, {19, "10"}})}),
            0);
  ASSERT_EQ(run.model.LOADCASES.size(), 3);
  const LoadCase& first = run.model.LOADCASES(1);
  // Distances and loads take turns: 2.00 m and 3.00 m become 2000 and 3000 mm, while 5.00 and 7.00
  // kN/m keep their numbers because 1 kN/m is 1 N/mm.
  EXPECT_EQ(first.loads[0].value, (std::array<float, 6>{2000, 5, 3000, 7, 0, 0}));
  EXPECT_EQ(first.loads[0].direction, 1);
  // The load that could not be transferred keeps its place in the list, as an entry of kind none.
  EXPECT_EQ(first.loads[1].kind, LoadKind::none);
  // Two knots: 2 * 1852 m / 3600 s is 1.0288889 m/s, stored in mm/s.
  EXPECT_FLOAT_EQ(first.current.points[0].velocity, 1028.8889F);
  // A joint load of 1.00 kN, in newtons.
  EXPECT_EQ(run.model.LOADCASES(3).loads[0].value[0], 1000);
  EXPECT_EQ(run.model.LOADCASES(3).dead.direction, "-Z");
  // A component goes by the name of its load case, when that is a number.
  ASSERT_EQ(run.model.LCOMBLIST.size(), 1);
  const auto& components = run.model.LCOMBLIST(1).components;
  ASSERT_EQ(components.size(), 2U);
  // Load case 20 is the third of the deck, so the component points to 3. The percentage 150.00
  // becomes the factor 1.5.
  EXPECT_EQ(components[0].loadCase, 3);
  EXPECT_FLOAT_EQ(components[0].factor, 1.5F);
  EXPECT_EQ(components[1].loadCase, 1);
  // The text is compared as a whole, so the order of the messages counts too: first the load cases
  // as they come, then the combinations.
  EXPECT_EQ(run.lines(Output::check),
            "StruCAD LoadCN: LOADCN  10  ==> KAVEL LoadCase:   1\n"
            " LOADLB first storm\n"
            "Warning: Load not transferred, error in direction: \n"
            "Member:    1   2 Loadcase:  1 Line:  2\n"
            "LOAD Q    1   2    2.00                                     GLOB UNIF\n"
            "StruCAD LoadCN: LOADCN  A1  ==> KAVEL LoadCase:   2\n"
            "StruCAD LoadCN: LOADCN  20  ==> KAVEL LoadCase:   3\n"
            "LoadCase A1 in combination C1  not included,\n"
            "cannot handle alphanumeric load names in combinations.\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
}

TEST(StrucadCards, TwoThousandCombinations) {
  StrucadRun run;
  std::vector<std::string>& deck = CONVERSIONRUN.deck;
  deck = {unitCard("M"), "LOADCN   1"};
  // Names are three digits to the base 16, from 000 to 7CF for i = 1999. They have to differ,
  // because cards with the same name go into one combination.
  for (int i = 0; i < 2000; ++i) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    const std::string name{digits[i / 256], digits[i / 16 % 16], digits[i % 16]};
    deck.push_back(card({{1, "LDCOMB"}, {8, name}, {11, " 100.00"}, {19, " 1"}}));
  }
  EXPECT_EQ(READS3D(run.model), 0);
  EXPECT_EQ(run.model.LCOMBLIST.size(), 2000);
}

TEST(StrucadCards, CombinationsOfLoadCasesWithThreeDigits) {
  StrucadRun run;
  // No blank parts a factor of seven columns from a name of three: " 100.00" and "112", then "
  // 50.00" and " 12". Case 112 is the second of the deck and case 12 the first, hence components 2
  // and 1.
  ASSERT_EQ(run.read({unitCard("M"), "LOADCN  12", "LOADCN 112",
                      card({{1, "LDCOMB"}, {8, "C01"}, {11, " 100.00112  50.00 12"}})}),
            0);
  const auto& components = run.model.LCOMBLIST(1).components;
  ASSERT_EQ(components.size(), 2U);
  EXPECT_EQ(components[0].loadCase, 2);
  EXPECT_EQ(components[1].loadCase, 1);
}

TEST(StrucadCards, WavesThatCannotBeTransferredAreNamed) {
  const auto wave = [](std::string_view type, std::string_view crest, std::string_view criterion) {
    return card({{1, "WAVE"},
                 {5, " 1.0"},
                 {9, type},
                 {13, " 10.00"},
                 {25, " 12.00"},
                 {39, "292.25"},
                 {51, crest},
                 {52, "  20.00"},
                 {69, criterion},
                 {77, " 9"}});
  };
  StrucadRun run;
  ASSERT_EQ(run.read({unitCard("M"), "LOADCN   1", wave("STRE", "L", "MM"), "LOADCN   2",
                      wave("AIRY", "X", "AL")}),
            0);
  const WaveCard& first = run.model.LOADCASES(1).wave;
  EXPECT_EQ(first.direction, 292.25F);
  EXPECT_TRUE(first.accepted);
  // The 9 from column 77 shows up in the decimals of the theory, 6.09 for STRE.
  EXPECT_FLOAT_EQ(first.theory, 6.09F);
  EXPECT_FLOAT_EQ(first.height, 10000);
  EXPECT_FLOAT_EQ(first.crestStart, 20000);
  EXPECT_EQ(first.criterion, 3);
  // The second wave is not accepted, but the run goes on and still returns 0.
  EXPECT_FALSE(run.model.LOADCASES(2).wave.accepted);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3);
}

TEST(StrucadCards, GroupOverridesGoToTheSegments) {
  const std::string group = card({{1, "GRUP"}, {6, "LG1"}, {18, " 50.00"}, {24, " 2.500"}});
  const std::string override =
      card({{1, "GRPOV"}, {16, "LG1"}, {34, "  100.0"}, {41, " 10.00"}, {47, " 12.00"}});
  const std::string byArea = card({{1, "GRPOV"}, {16, "LG1"}, {34, " 314.16"}, {41, " 10.00"}});
  StrucadRun run;
  // The cards go to the segments in turn: the first to segment 1, byArea to segment 2, and the
  // third finds no segment left.
  ASSERT_EQ(run.read({unitCard("M"), group, group, override, byArea, override,
                      card({{1, "GRPOV"}, {16, "LG9"}, {34, "  100.0"}})}),
            0);
  // Of the two sizes, 10.00 and 12.00 cm, the second gives the 120 mm.
  EXPECT_EQ(run.model.GROUPLIST(1).diameter, 120);
  // 2 * sqrt(314.16 / pi) is 20 cm, or 200 mm.
  EXPECT_NEAR(run.model.GROUPLIST(2).diameter, 200, 0.01) << "of a circle of 314.16 cm2";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3);  // two sizes, one card too many, and an unknown group
}

TEST(StrucadCards, RulesOfSacsDecksHold) {
  const auto load = [](std::string_view direction) { return card({{1, "DEAD"}, {11, direction}}); };
  // Period and length can be left empty separately, so that one case gives a wave by its length
  // alone.
  const auto wave = [](std::string_view period, std::string_view length) {
    return card({{1, "WAVE"},
                 {9, "STOK"},
                 {13, " 10.00"},
                 {25, period},
                 {31, length},
                 {51, "L"},
                 {59, "  5.00"},
                 {65, "  10MM"}});
  };
  // The number is how many things must be left out. Pairs of cases mark the borders: a head line
  // of the weight is no second direction, LCFAC counts for ST but not for DY, and a T in column 30
  // of a GRUP is named while a K factor is not.
  const struct {
    const char* what;
    std::vector<std::string> deck;
    int leftOut;
  } cases[] = {
      {"head lines with card numbers",
       {card({{1, "JOINT"}, {73, "00000120"}}), card({{1, "MEMBER"}, {81, "00000130"}})},
       0},
      {"a card without a name", {card({{1, "JOINT"}, {12, "   10.0"}})}, 1},
      {"cards of checks", {"JOINT", "HYDRO", "CODE MS", "SPAN 1", "MEMSET A", "REPORT"}, 0},
      {"an unknown card", {"JOINT", "PSTIF 1"}, 1},
      {"a head line of the weight", {"LOADCN   1", "DEAD", load("-Z")}, 0},
      {"two directions of the weight", {"LOADCN   1", load("-Z"), load("-X")}, 1},
      {"a wave", {"LOADCN   1", "WAVE", wave(" 12.00", "")}, 0},
      {"two waves", {"LOADCN   1", wave(" 12.00", ""), wave(" 13.00", "")}, 1},
      {"the length of a wave, by linear theory", {"LOADCN   1", wave("", "  200.00")}, 1},
      {"a factor of a load case", {"LCFAC ST  1.5   1", "JOINT"}, 1},
      {"a factor of masses", {"LCFAC DY  1.5   1", "JOINT"}, 0},
      {"a factor of all loads", {card({{1, "LOADCN   1"}, {12, "   1.10"}})}, 1},
      {"all members flooded", {card({{1, "LDOPT"}, {13, "FL"}})}, 1},
      {"a gap element", {card({{1, "GRUP LG1"}, {18, " 50.00"}, {24, " 2.500"}, {30, "T"}})}, 1},
      {"a K factor", {card({{1, "GRUP LG1"}, {18, " 50.00"}, {24, " 2.500"}, {52, " 0.8"}})}, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    StrucadRun run;
    std::vector<std::string> deck{unitCard("M")};
    deck.insert(deck.end(), test.deck.begin(), test.deck.end());
    ASSERT_EQ(run.read(deck), 0) << run.screen.text();
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut)
        << run.lines(Output::log) << run.lines(Output::check);
  }
}

TEST(StrucadCards, ADensityOfZeroIsBlankAndLettersOfMembersHold) {
  StrucadRun run;
  // The zeros on the LDOPT card and in columns 71 to 76 of the group both count as blank, so the
  // density of steel remains.
  ASSERT_EQ(run.read({unitCard("M"), card({{1, "LDOPT"}, {17, "    0.00    0.00"}}),
                      card({{1, "GRUP LG1"}, {18, " 50.00"}, {24, " 2.500"}, {70, "N  0.00"}}),
                      jointCard("1", "", ""), jointCard("2", "     20", ""),
                      card({{1, "MEMBER"}, {8, "   1   2"}, {17, "LG1"}, {46, "F"}})}),
            0);
  EXPECT_FLOAT_EQ(run.model.GROUPLIST(1).density, 7854.0E-12F);
  EXPECT_EQ(run.model.GROUPLIST(1).flooding, "GN") << "for members without a letter";
  // The F of the member goes before the N of its group.
  EXPECT_EQ(run.model.MEMBERLIST(1).flooding, 1);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  // The one card is that of joint 2, whose 20 has no point.
  EXPECT_NE(run.lines(Output::check).find("Note: 1 card(s) have numbers without a point"),
            std::string::npos);
}

TEST(StrucadCards, ACombinationGoesOnBehindOthers) {
  StrucadRun run;
  const auto combination = [](std::string_view name, std::string_view pair) {
    return card({{1, "LDCOMB"}, {8, name}, {11, pair}});
  };
  // The third card returns to combination 10 after 11 has begun, and its component has to join the
  // first row instead of opening a third.
  ASSERT_EQ(run.read({unitCard("M"), "LOADCN   1", "LOADCN   2", "LDCOMB",
                      combination(" 10", " 100.00  1"), combination(" 11", " 100.00  1"),
                      combination(" 10", " 0.0002  2")}),
            0);
  ASSERT_EQ(run.model.LCOMBLIST.size(), 2);
  ASSERT_EQ(run.model.LCOMBLIST(1).components.size(), 2U);
  // 0.0002 percent is kept as 2.0E-6: small percentages are not taken for blank, unlike small
  // moduli.
  EXPECT_FLOAT_EQ(run.model.LCOMBLIST(1).components[1].factor, 2.0E-6F);
}

TEST(StrucadCards, MetricDecksNeedTheirUnitCard) {
  // MN asks for metric units on either card, but by itself it is not enough. With a unit card the
  // same deck is read, even when that card comes behind the options.
  for (const std::string& options :
       {card({{1, "LDOPT"}, {53, "MN"}}), card({{1, "OPTIONS"}, {14, "MN"}})}) {
    StrucadRun run;
    EXPECT_EQ(run.read({options, jointCard("1", "    1.0", "")}), -1);
    EXPECT_TRUE(run.screen.has("there is no UNIT card"));
    StrucadRun other;
    EXPECT_EQ(other.read({options, unitCard("M"), jointCard("1", "    1.0", "")}), 0);
  }
}

struct StrucadSectionFile : TemporaryFolder {};

TEST_F(StrucadSectionFile, ServesADeckWithoutSections) {
  // The stream is a temporary that closes at the end of the statement, so the file is complete
  // before the deck is read. Its first line is a comment.
  std::ofstream("USERSEC") << "* ours\n"
                           << card({{1, "SECT"}, {6, "W1"}, {16, "WF"}, {50, " 300.0"}}) << "\n";
  StrucadRun run;
  CONVERSIONRUN.inputUnit = 40;
  // The deck has no SECT card, so the one section must come from USERSEC.
  ASSERT_EQ(run.read({unitCard("S"), jointCard("1", "", "")}), 0);
  ASSERT_EQ(run.model.SECTIONLIST.size(), 1);
  EXPECT_EQ(run.model.SECTIONLIST(1).dimension[0], 300);
}

}  // namespace
}  // namespace quandel::deck
