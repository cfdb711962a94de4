#include "converters/deck/writer/section_writer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

struct Sections : DeckRun {
  int add(Section section) { return model.SECTIONLIST.add(std::move(section)); }
  // The cards that were written, from a record to the next one.
  std::string record(std::string_view name, int number) const {
    const std::string text = lines(Output::model);
    const std::string start = quandel::card(name, {double(number)});
    const std::size_t first = text.find(start.substr(0, 24));
    if (first == text.npos) return "";
    std::size_t end = text.find('\n', first) + 1;
    while (text.compare(end, 8, "        ") == 0) end = text.find('\n', end) + 1;
    return text.substr(first, end - first);
  }
  // Field `place` (from 1) of the record.
  double field(std::string_view name, int number, int place) const {
    const std::string text = record(name, number);
    const std::size_t card = (place - 1) / 4, column = (place - 1) % 4;
    return text.empty() ? NAN : std::stod(text.substr(card * 73 + 8 + column * 16, 16));
  }
};

constexpr int area = 3, torsion = 4, inertia = 5, modulus = 9, shearY = 11, shearZ = 12,
              firstMoment = 15;  // fields of GBEAMG

TEST(DeckSections, EachKindHasItsRecord) {
  struct Case {
    std::string_view kind;
    std::array<float, 6> size;
    std::string_view record;
    std::vector<double> fields;  // behind the number
    double area;                 // by hand
    std::string_view type;
  };
  const Case cases[] = {
      {"TUB", {1000, 25}, "GPIPE", {0, 1000, 25, 1, 1, 0, 0}, M_PI * 25 * 975, "Pipe Section"},
      {"DTB", {100, 10}, "GPIPE", {0, 100, 10, 1, 1, 0, 0}, M_PI * 900, "Pipe Section, dented"},
      {"CON", {800, 20, 1200}, "GPIPE", {0, 1000, 20, 1, 1, 0, 0}, M_PI * 19600, "Cone Section"},
      {"WF",
       {300, 20, 600, 12},
       "GIORH",
       {600, 12, 300, 20, 300, 20, 1, 1, 0, 0, 0},
       18720,
       "I Section"},
      {"WFC",
       {300, 20, 600, 12},
       "GIORH",
       {600, 12, 300, 20, 300, 20, 1, 1, 0, 0, 0},
       18720,
       "I Section"},
      {"PGU",
       {300, 20, 600, 10, 400, 30},
       "GIORH",
       {600, 10, 300, 20, 400, 30, 1, 1, 0, 0, 0},
       23500,
       "Unsymmetrical I Section"},
      {"BOX",
       {500, 10, 400, 20},
       "GBOX",
       {500, 10, 20, 20, 400, 1, 1, 0, 0, 0, 0},
       25200,
       "Box Section"},
      {"CHL",
       {200, 75, 8, 11},
       "GCHAN",
       {200, 8, 75, 11, 1, 1, 0, 0, 0, 0, 0},
       3074,
       "Channel Section"},
      {"ANG", {100, 75, 10}, "GLSEC", {100, 10, 75, 10, 1, 1, 1, 0, 0, 0, 0}, 1650, "L Section"},
      {"PRI", {200, 0, 50}, "GBARM", {200, 50, 50, 1, 1, 0, 0}, 10000, "Bar Section"},
  };
  for (const Case& row : cases) {
    Sections run;
    run.add({.name = "AB", .kind = row.kind, .dimension = row.size});
    ASSERT_EQ(WRITSECT(run.model), 0);
    std::vector<double> fields = row.fields;
    fields.insert(fields.begin(), 1);
    EXPECT_EQ(run.record(row.record, 1), quandel::card(row.record, fields)) << row.kind;
    EXPECT_NEAR(run.field("GBEAMG", 1, area), row.area, 1.0E-5 * row.area) << row.kind;
    EXPECT_TRUE(run.lines(Output::model)
                    .ends_with(quandel::card("TDSECT", {4, 1, 102, 0}) + "        AB      \n"));
    EXPECT_TRUE(
        run.lines(Output::check).ends_with("\nAB          " + std::string(row.type) + "\n"));
  }
}

TEST(DeckSections, ATeeHasHardlyASecondFlange) {
  Sections run;
  run.add({.name = "T", .kind = "TEE", .dimension = {200, 100, 10, 20}});
  ASSERT_EQ(WRITSECT(run.model), 0);
  EXPECT_EQ(run.record("GIORH", 1),
            quandel::card("GIORH", {1, 200, 10, 100, 20, 1.001F * 10, 20, 1, 1, 0, 0, 0}));
}

TEST(DeckSections, ImpossibleDimensionsAreNamed) {
  Sections run;
  run.add({.name = "L150", .kind = "ANG", .dimension = {150, 150, 15}});
  run.add({.name = "TURNED", .kind = "ANG", .dimension = {150, 15, 150}});
  run.add({.name = "NO WALL", .kind = "TUB", .dimension = {500}});
  ASSERT_EQ(WRITSECT(run.model), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
  EXPECT_NE(run.lines(Output::log).find("Section TURNED  can't have"), std::string::npos);
}

TEST(DeckSections, AreWrittenInTheOutputUnits) {
  Sections run;
  run.model.LENFAC = 0.001;
  run.add({.kind = "PRI", .dimension = {200, 0, 100}});
  ASSERT_EQ(WRITSECT(run.model), 0);
  EXPECT_NEAR(run.field("GBARM", 1, 2), 0.2, 1.0E-7);
  EXPECT_NEAR(run.field("GBEAMG", 1, area), 0.02, 1.0E-8);
  EXPECT_NEAR(run.field("GBEAMG", 1, inertia), 0.1 * 0.008 / 12, 1.0E-10);
  EXPECT_NEAR(run.field("GBEAMG", 1, modulus), 0.1 * 0.04 / 6, 1.0E-9);
  EXPECT_NEAR(run.field("GBEAMG", 1, shearZ), 0.02 / 1.5, 1.0E-7);
  EXPECT_NEAR(run.field("GBEAMG", 1, firstMoment), 0.1 * 0.04 / 8, 1.0E-9);
}

TEST(DeckSections, ANamedTubeHasTheAreaOfItsCard) {
  struct Case {
    std::string_view name;
    float diameter, area;
    double thickness;
    bool isWarned;
  };
  for (const Case& row : {Case{"T", 1000, 75000, 24.47, false}, Case{"T", 100, 10000, 1, true},
                          Case{"T", 100, 9.9F, 5, false}, Case{"", 1000, 75000, 5, false}}) {
    Sections run;
    run.add({.name = row.name, .kind = "TUB", .dimension = {row.diameter, 5}, .area = row.area});
    ASSERT_EQ(WRITSECT(run.model), 0);
    EXPECT_NEAR(run.field("GPIPE", 1, 4), row.thickness, 0.005);
    EXPECT_EQ(run.lines(Output::log),
              row.isWarned ? "Warning: Unable to define correct thk for section T      \n"
                             " 1/100 of diameter will be used\n"
                           : "");
    EXPECT_EQ(CONVERSIONRUN.leftOut, row.isWarned ? 1 : 0);
  }
}

TEST(DeckSections, AnInnerTubeIsASectionOfItsOwn) {
  Sections run;
  run.add({.name = "P1", .kind = "GRTUB", .dimension = {1000, 25, 800, 20}});
  run.add({.name = "LONGER", .kind = "GRTUB", .dimension = {1000, 25, 800, 20}, .area = 9000});
  ASSERT_EQ(WRITSECT(run.model), 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "the area of its card";
  EXPECT_EQ(run.record("GPIPE", 1), quandel::card("GPIPE", {1, 0, 1000, 25, 1, 1, 0, 0}));
  EXPECT_EQ(run.record("GPIPE", 3), quandel::card("GPIPE", {3, 0, 800, 20, 1, 1, 0, 0}));
  EXPECT_NEAR(run.field("GBEAMG", 3, area), M_PI * 20 * 780, 0.1);
  const std::string text = run.lines(Output::model);
  EXPECT_NE(text.find(quandel::card("TDSECT", {4, 3, 104, 0}) + "        P1_I    \n"), text.npos);
  EXPECT_NE(text.find(quandel::card("TDSECT", {4, 4, 108, 0}) + "        LONGER_ \n"), text.npos);
  EXPECT_NE(run.lines(Output::check).find("P1_I        Concentric Pipe Section\n"), text.npos);
}

TEST(DeckSections, PropertiesOfABarTakeThePlaceOfTheRectangles) {
  Sections run;
  run.add({.name = "A", .kind = "PRI", .dimension = {200, 0, 100}, .area = 5000});
  run.add({.name = "B",
           .kind = "PRI",
           .dimension = {30, 0, 40, 700, 800},
           .torsionConstant = 5.0E6F,
           .inertiaY = 6.0E6F});
  run.add({.name = "C",
           .kind = "PRI",
           .dimension = {0, 0, 0, 900, 900},
           .area = 900,
           .torsionConstant = 1.0E6F,
           .inertiaY = 2.0E6F,
           .inertiaZ = 3.0E6F});
  ASSERT_EQ(WRITSECT(run.model), 0);
  const std::string text = run.lines(Output::model);
  EXPECT_EQ(text.find("GBARM"), text.npos);
  EXPECT_EQ(run.field("GBEAMG", 1, area), 5000);
  EXPECT_NEAR(run.field("GBEAMG", 1, inertia), 100 * 8.0E6 / 12, 100);

  EXPECT_EQ(run.field("GBEAMG", 2, area), 1200);
  EXPECT_EQ(run.field("GBEAMG", 2, 8), 5.0E6 / 25) << "torsional modulus: half the diagonal is 25";
  EXPECT_EQ(run.field("GBEAMG", 2, modulus), 4.0E5);
  EXPECT_EQ(run.field("GBEAMG", 2, firstMoment), 3.0E5) << "0.75 times the modulus is more";
  EXPECT_EQ(run.field("GBEAMG", 2, shearY), 700);
  EXPECT_EQ(run.field("GBEAMG", 2, shearZ), 800);

  EXPECT_EQ(run.record("GBEAMG", 3), quandel::card("GBEAMG", {3, 0, 900, 1.0E6, 2.0E6, 3.0E6, 0, 0,
                                                              0, 0, 900, 900, 0, 0, 0, 0}))
      << "what needs dimensions is 0";
}

TEST(DeckSections, TheLegsOfAnAngleLieWhereTheirSignsSay) {
  // The first leg stands on the corner towards z, the second one lies towards negative y.
  struct Case {
    float height, width;
    int product;
    bool hasShape;
  };
  for (const Case& test : {Case{100, 75, 1, true}, Case{100, -75, -1, true},
                           Case{-100, 75, -1, false}, Case{-100, -75, 1, false}}) {
    SCOPED_TRACE(testing::Message() << test.height << " " << test.width);
    Sections run;
    run.add({.name = "L", .kind = "ANG", .dimension = {test.height, test.width, 10}});
    ASSERT_EQ(WRITSECT(run.model), 0);
    EXPECT_FLOAT_EQ(run.field("GBEAMG", 1, area), 1650);
    // Two legs of 90 x 10 and 75 x 10; their centres lie (32.5, 50) apart.
    const double product = 900.0 * 750 / 1650 * 32.5 * 50;
    EXPECT_NEAR(run.field("GBEAMG", 1, inertia + 2), test.product * product, 0.01 * product);
    EXPECT_EQ(run.record("GLSEC", 1).empty(), !test.hasShape);
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
}

TEST(DeckSections, ValuesOfTheCardHoldOverThoseOfTheDimensions) {
  Sections run;
  run.add({.name = "W",
           .kind = "WF",
           .dimension = {300, 20, 600, 12},
           .area = 20000,
           .torsionConstant = 2.0E6F,
           .inertiaY = 1.3E9F,
           .inertiaZ = 9.5E7F});
  run.add({.name = "FILLET", .kind = "WF", .dimension = {300, 20, 600, 12, 20}});
  run.add({.name = "BAR", .kind = "PRI", .dimension = {200, 0, 100, 700, 800}});
  ASSERT_EQ(WRITSECT(run.model), 0);
  EXPECT_EQ(run.field("GBEAMG", 1, area), 20000);
  EXPECT_EQ(run.field("GBEAMG", 1, torsion), 2.0E6);
  EXPECT_FLOAT_EQ(run.field("GBEAMG", 1, inertia), 1.3E9F);
  EXPECT_FLOAT_EQ(run.field("GBEAMG", 1, modulus), 1.3E9F / 300);
  EXPECT_FALSE(run.record("GIORH", 1).empty());
  EXPECT_NEAR(run.field("GBEAMG", 2, area), 18720 + (4 - M_PI) * 400, 0.1);
  EXPECT_FLOAT_EQ(run.field("GBEAMG", 3, area), 20000);
  EXPECT_FLOAT_EQ(run.field("GBEAMG", 3, shearY), 700);
  EXPECT_FLOAT_EQ(run.field("GBEAMG", 3, shearZ), 800);
}

TEST(DeckSections, AnUnknownKindEndsTheWriter) {
  Sections run;
  CONVERSIONRUN.REPORTFLAG = false;
  run.add({.name = "A", .kind = "XYZ12"});
  EXPECT_EQ(WRITSECT(run.model), -1);
  EXPECT_TRUE(run.screen.has("Error: SECTYP XYZ      not understood")) << run.screen.text();
  EXPECT_EQ(run.lines(Output::model) + run.lines(Output::check), "");
}

TEST(DeckWaveLoadGeometry, NeighbouringFloodedMembersShareACard) {
  Sections run;
  run.model.LENFAC = 0.001;
  run.model.MUDLINEZ = -100000;
  run.model.CDMTABLE = {{.diameter = ownDragTable}};
  EXPECT_NE(run.model.GROUPLIST.add({.label = "LEG"}), 0);
  for (int i = 1; i <= 10; ++i) {
    const bool isFlooded = (i >= 3 && i <= 5) || i == 9;
    EXPECT_NE(run.model.MEMBERLIST.add({.group = "LEG", .flooding = isFlooded ? 1 : -1}), 0);
  }
  EXPECT_EQ(WRITSECT(run.model), 0);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "API       -1.00 0.00 0.00 0.00\n"
            "C    ---------------------------------\n"
            "GEOM   \n"
            "C      \n"
            "MUDP         -100.00\n"
            "C      \n"
            "FLOO              3.        5.        1.        1.\n"
            "FLOO              9.                            1.\n");
  EXPECT_NE(run.model.MEMBERLIST.add({.group = "XX"}), 0);
  EXPECT_EQ(WRITSECT(run.model), 1);
  EXPECT_TRUE(run.screen.has("GRUP NOT FOUND WRITSECT, XX")) << run.screen.text();
}

}  // namespace
}  // namespace quandel::deck
