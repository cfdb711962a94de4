// Load combinations as load records and as objects of the script.
#include <gtest/gtest.h>

#include "converters/deck/writer/combination_loads.h"
#include "converters/deck/writer/script_combinations.h"
#include "converters/deck/writer/script_conditions.h"
#include "foundation/utility/file_opening.h"
#include "testing/deck_run.h"
#include "testing/temporary_folder.h"

namespace quandel::deck {
namespace {

struct CombinationRun : DeckRun {
  // The three lists grow together, so that one load case has the same place in each. WINDIDX
  // counts from 0, the others from 1: WINDIDX[0] belongs to load case 1.
  LoadCase& loadCase(std::string_view name) {
    model.LCNAMES.add(name);
    model.WINDIDX.emplace_back();
    return model.LOADCASES(model.LOADCASES.add({}));
  }
  // The name and the components must get the same row, as the writers look both up by one number.
  void combination(std::string_view name, std::vector<LoadCombination::Component> components) {
    model.LCOMBNAMES.add(name);
    EXPECT_NE(model.LCOMBLIST.add({std::move(components)}), 0);
  }
  std::string script() const { return lines(Output::combinations); }
};

TEST(DeckScript, LoadConditionWithWaveLoadCases) {
  CombinationRun run;
  CONVERSIONRUN.ANALYSISNAME = "Analysis1";
  for (const char* name : {"W1", "B", "C", "D"}) run.loadCase(name);
  run.model.LOADCASES(1).wave = {.accepted = true, .criterion = 3};
  // The factors are different primes, so each product in the script shows where it comes from: 14
  // = 2 * 7, 10 = 2 * 5, 6 = 2 * 3 and 22 = 2 * 11. The acceleration has 3 / 7 = 0.428571.
  run.model.LOADCASES(1).factor = {2, 3, 5, 7, 11};
  run.model.WINDIDX[0] = {1, 6, 5, -1, -1};
  WRITLCNDJS(run.model);
  const std::string expected =
      "LCN_W1  = LoadCombination(Analysis1);\n"
      "LCN_W1.addCase(LC_W1,   14.0000);\n"
      "LCN_W1.addCase(Analysis1.WLC(1,1   ),   10.0000);\n"  // the wave
      "LCN_W1.addCase(Analysis1.WLC(3,1),    6.0000);\n"     // buoyancy in still water
      "LCN_W1.addCase(Analysis1.WLC(2,1   ),   22.0000);\n"
      "LC_W1.setAcceleration(LC_W1.acceleration()*  0.428571);\n";
  // A static name has its prefix only in front of a digit, as the model has it.
  std::string withNamesOfTheModel = expected;
  // LCN_W1 does not contain the text searched for and keeps its prefix. The loop ends because the
  // replacement does not contain it either.
  for (std::size_t at; (at = withNamesOfTheModel.find("LC_W1")) != std::string::npos;)
    withNamesOfTheModel.replace(at, 5, "W1");
  // Only the part of W1 is compared; B, C and D come after it.
  EXPECT_TRUE(run.script().starts_with(withNamesOfTheModel)) << run.script();
}

TEST(DeckScript, WavesInAllPositionsAreSteppedThrough) {
  CombinationRun run;
  run.loadCase("W1").wave = {.accepted = true, .stepCount = 2};
  run.loadCase("D1");
  run.loadCase("W2").wave = {.accepted = true, .stepCount = 3};
  // The wave has two positions, so this becomes two combinations, and D1 is repeated in both. The
  // name begins with a digit and gets the prefix LCOM_, which TWO does not need.
  run.combination("1001", {{"W1", 0, 1}, {"D1", 0, 1.35F}});
  // Of two waves the one listed first counts: W2 with its three positions gives three
  // combinations, and W1 is left out with a note in the script.
  run.combination("TWO", {{"D1", 0, 1}, {"W2", 0, 1}, {"W1", 0, 1}});
  run.model.CODECHECK = "UC";
  StressModifiers card;
  // The factor 1.33 becomes lcStorm and 1 becomes lcOperating, while 1.2 is written as a number.
  // The last pair, with the factor 0, gives no line. Names that are stepped get a line for each
  // position.
  card.pairs = {{{"1001", 1.33F}, {"D1", 1}, {"W1", 1.2F}, {"D1", 0}}};
  EXPECT_NE(run.model.AMODLIST.add(card), 0);
  WRITLCOMJS(run.model);
  WRITDESCOND(run.model);
  EXPECT_EQ(
      run.script(),
      "LCOM_1001_1  = LoadCombination();\n"
      "LCOM_1001_1.addCase(LCN_W1_1,    1.0000);\n"
      "LCOM_1001_1.addCase(LCN_D1,    1.3500);\n"
      "LCOM_1001_2  = LoadCombination();\n"
      "LCOM_1001_2.addCase(LCN_W1_2,    1.0000);\n"
      "LCOM_1001_2.addCase(LCN_D1,    1.3500);\n"
      "// Illegal multiple wave load cases in load combination TWO. Only first wave component "
      "written.\n"
      "TWO_1  = LoadCombination();\n"
      "TWO_1.addCase(LCN_D1,    1.0000);\n"
      "TWO_1.addCase(LCN_W2_1,    1.0000);\n"
      "TWO_2  = LoadCombination();\n"
      "TWO_2.addCase(LCN_D1,    1.0000);\n"
      "TWO_2.addCase(LCN_W2_2,    1.0000);\n"
      "TWO_3  = LoadCombination();\n"
      "TWO_3.addCase(LCN_D1,    1.0000);\n"
      "TWO_3.addCase(LCN_W2_3,    1.0000);\n"
      "LCOM_1001_1.designCondition = lcStorm;\n"
      "LCOM_1001_2.designCondition = lcStorm;\n"
      "LCN_D1.designCondition = lcOperating;\n"
      "LCN_W1_1.designCondition =     1.2000;\n"
      "LCN_W1_2.designCondition =     1.2000;\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckScript, OnePositionOfAWave) {
  CombinationRun run;
  run.loadCase("W1").wave = {.accepted = true, .stepCount = 2};
  // The fourth value picks position 2 of the wave. With a single position there is nothing to step
  // through, and C1 keeps its name without a number.
  run.combination("C1", {{"W1", 0, 0.5F, 2}});
  run.model.CODECHECK = "UC";
  StressModifiers card;
  // The pair on the card picks a position in the same way, so W1_1 gets no condition.
  card.pairs[0] = {"W1", 1.33F, 2};
  EXPECT_NE(run.model.AMODLIST.add(card), 0);
  WRITLCOMJS(run.model);
  WRITDESCOND(run.model);
  EXPECT_EQ(run.script(),
            "C1  = LoadCombination();\nC1.addCase(LCN_W1_2,    0.5000);\n"
            "LCN_W1_2.designCondition = lcStorm;\n");
}

TEST(DeckScript, ACombinationOfSteppedCombinationsStepsToo) {
  CombinationRun run;
  run.loadCase("W1").wave = {.accepted = true, .stepCount = 2};
  run.loadCase("W2").wave = {.accepted = true, .stepCount = 2};
  run.combination("IN1", {{"W1", 0, 1}});
  run.combination("IN2", {{"W2", 0, 1}});
  // IN1 and W1 depend on the same wave and step together. IN2 brings in the second wave, W2, and
  // is left out.
  run.combination("OUT", {{"IN1", 0, 0.5F}, {"IN2", 0, 1}, {"W1", 0, 2}});
  WRITLCOMJS(run.model);
  // The lines of IN1 and IN2 come first; the comparison starts at the note, the first comment in
  // the script.
  const std::string script = run.script();
  EXPECT_EQ(
      script.substr(script.find("// ")),
      "// Illegal multiple wave load cases in load combination OUT. Only first wave component "
      "written.\n"
      "OUT_1  = LoadCombination();\n"
      "OUT_1.addCase(IN1_1,    0.5000);\n"
      "OUT_1.addCase(LCN_W1_1,    2.0000);\n"
      "OUT_2  = LoadCombination();\n"
      "OUT_2.addCase(IN1_2,    0.5000);\n"
      "OUT_2.addCase(LCN_W1_2,    2.0000);\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

struct CombinationLoads : TemporaryFolder {};

TEST_F(CombinationLoads, AreFactoredCopiesOfTheRecords) {
  constexpr int unit = 40;
  CombinationRun run;
  run.loadCase("A");
  run.loadCase("B");
  run.combination("1001", {{"A", 0, 0.5F}, {"B", 0, 2}});
  ASSERT_EQ(OPNFIL(unit, "", "M", ".FEM", "NEW", "FORMATTED"), 0);
  // From here on the cards go to the file, until the output is reset below.
  CONVERSIONRUN.output(Output::model).unit = unit;
  const auto card = [](std::string_view name, std::initializer_list<double> values) {
    std::string line(name);
    // The name takes 8 columns and each value 16, which is the layout that READFEMLOADS expects.
    line.resize(8, ' ');
    for (const double value : values) {
      char text[20];
      std::snprintf(text, sizeof text, "%16.8E", value);
      line += text;
    }
    put(Output::model, line);
  };
  // Gravity belongs to load case 2, which is B, and the node load below to load case 1, which is
  // A.
  card("BGRAV", {2, 0, 0, 0});
  card("", {0, 0, -10, 0});
  card("BNLOAD", {1, 0, 0, 0});
  card("", {7, 6, 10, 0});
  card("", {-4, 0, 0, 2});
  // The file has to be closed and opened again as an old one before it can be read from its
  // beginning.
  ASSERT_EQ(CLOSUN(unit), 0);
  ASSERT_EQ(OPNFIL(unit, "", "M", ".FEM", "OLD", "FORMATTED"), 0);
  FemLoads loads;
  ASSERT_EQ(READFEMLOADS(unit, loads), 0);
  (void)CLOSUN(unit);
  // Without the reset the cards of the combination would go to the unit just closed, and run.lines
  // would not have them.
  CONVERSIONRUN.output(Output::model) = {};

  ASSERT_EQ(WRITLCOMFEM(run.model, loads), 0);
  // The combination is number 3, after A and B. A with 0.5 turns 10, -4 and 2 into 5, -2 and 1; B
  // with 2 turns -10 into -20. The records follow the order of the components, not that of the
  // file.
  EXPECT_EQ(run.lines(Output::model),
            "TDLOAD    4.00000000E+00  3.00000000E+00  1.09000000E+02  0.00000000E+00\n"
            "        LCOM_1001 \n"
            "BNLOAD    3.00000000E+00  0.00000000E+00  0.00000000E+00  0.00000000E+00\n"
            "          7.00000000E+00  6.00000000E+00  5.00000000E+00  0.00000000E+00\n"
            "         -2.00000000E+00  0.00000000E+00  0.00000000E+00  1.00000000E+00\n"
            "BGRAV     3.00000000E+00  0.00000000E+00  0.00000000E+00  0.00000000E+00\n"
            "          0.00000000E+00  0.00000000E+00 -2.00000000E+01  0.00000000E+00\n");

  // Its only component is itself a combination, which cannot be made from the records read back.
  run.combination("BOTH", {{"1001", 0, 1}});
  EXPECT_EQ(WRITLCOMFEM(run.model, loads), -1);
}

TEST(StrucadCombinations, LackTheLoadsOfWaves) {
  CombinationRun run;
  run.loadCase("D1");
  run.loadCase("W1").wave.accepted = true;
  // The component has the number of its load case and no name, since WRITLCOMS3D goes by the
  // number.
  run.combination("1", {{"", 1, 1}});
  WRITLCOMS3D(run.model, {});
  // W1 has a wave, but no combination uses it yet.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  run.combination("2", {{"", 1, 1}, {"", 2, 1.3F}});
  WRITLCOMS3D(run.model, {});
  EXPECT_EQ(run.lines(Output::log),
            "Warning: The combinations are without the loads of waves: LOADCN W1\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

}  // namespace
}  // namespace quandel::deck
