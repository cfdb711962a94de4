/*
 * Runs CRSERI, the dialogue that gathers result values over time steps or frequencies into series,
 * on small models and checks what it tells and what it writes. A test builds a model as card text,
 * has readModel take it in, plays a string of answers through series and then compares the
 * messages in output, the return value, the exit status in RUNOUTCOME and the records of the
 * written file. The model has to be read before the answers are played, and where the exit status
 * counts, RUNOUTCOME is cleared beforehand. The expected numbers follow by hand from the cards, so
 * a changed card changes them too.
 */
#include <sys/resource.h>

#include <csignal>
#include <set>

#include "foundation/messages/run_outcome.h"
#include "operations/create/create_test_data.h"

namespace quandel {
namespace {

// Kinds of quantity that a case carries in RDRESREF. SER TIME gathers the cases of kind 2, SER
// RESPONSE those of kind 1; a case with just another kind, such as 10, belongs to neither.
constexpr double frequency = 1, timeInstant = 2;

class Series : public CreateCommands {
 protected:
  // In these tests 0 means that series were written and -1 that none was made or that reading or
  // writing failed. A -1 does not mean that the file is empty: series that succeeded before or
  // after a failed one can still stand in it.
  int series(const std::string& answers) {
    std::string prefix;
    return create(answers, [&] { return CRSERI(prefix); });
  }
  // The reference serves as case number and as number of the step too, in run 1. The sixth number
  // counts the groups of attribute, number and value behind it, here one: resultCase(2,
  // timeInstant, 1) is case 2 at time 1. Type 101 marks a combination, whose terms stand in
  // RDRESCMB.
  static std::string resultCase(int reference, double attribute, double value, int complexFlag = 0,
                                int type = 1) {
    return counted("RDRESREF", {double(reference), 1, double(reference), double(type),
                                double(complexFlag), 1, attribute, double(reference), value});
  }
  // Displacements as definition 1 tells.
  static std::string displacement(int resultCase, int node, const std::vector<double>& values) {
    // The third number names the definition in RDNODRES that tells which components the values
    // are; the fourth is 1 where they stand along the node's own axes. A complex case gives two
    // values for a component, so {3, 4} is a real part 3 and an imaginary part 4.
    std::vector<double> numbers = {double(resultCase), double(node), 1, 0};
    numbers.insert(numbers.end(), values.begin(), values.end());
    return counted("RVNODDIS", numbers);
  }
  // Records of one name in a file, one behind the other.
  static std::string records(const std::string& text, const std::string& name) {
    std::string kept;
    bool isWanted = false;
    for (const std::string& line : linesOf(text)) {
      // A record has its name in the first eight columns and goes on in lines that begin with a
      // blank, so the choice made at the name holds until the next name. For an empty line line[0]
      // is the closing null character, so it counts as a new name and ends the record.
      if (line[0] != ' ') isWanted = trimmed(line.substr(0, 8)) == name;
      if (isWanted) kept += line + "\n";
    }
    return kept;
  }
};

TEST_F(Series, TheFileHoldsModelAndSeriesInTheOrderOfTime) {
  // Nodes have an outer number, used in the answers, and an inner one, used on the result cards:
  // 70 is node 1 and 50 is node 2.
  const std::string model =
      node(70, 1) + node(50, 2) + card("GCOORD", {1, 0.5, 0, 0}) + card("GCOORD", {2, 1.5, 0, 0});
  // Case 1 has the later time, so the order of the cases and that of time differ. Definition 1 has
  // the components 1 and 3, X and Z. Node 70 has Z = 8 at time 2 and 9 at time 1, hence the
  // ordinates 9, 8; node 50 has X = 0.125, then 0.25, and Z = 0 in both.
  readModel(model + resultCase(1, timeInstant, 2) + resultCase(2, timeInstant, 1) +
            counted("RDNODRES", {1, 2, 1, 3}) + displacement(1, 1, {7, 8}) +
            displacement(1, 2, {0.25, 0}) + displacement(2, 1, {7, 9}) +
            displacement(2, 2, {0.125, 0}));
  ASSERT_EQ(series("1 NEW KIF out_ SER TIME NODAL-DISP 50 X Z END 70 Z END END END END"), 0)
      << output.text();
  EXPECT_TRUE(output.has("FOUND     2 TIME-STEPS")) << output.text();
  EXPECT_TRUE(output.has("ALL VALUES FOR ( Z        ) ARE = 0.0, NO SERIES CREATED."));
  EXPECT_TRUE(output.has("SERIES CREATED FOR ( Z        ) WITH IDENT =       2"));
  EXPECT_TRUE(output.has("1 SERIES ARE NOT MADE, ALL THEIR VALUES ARE 0.")) << output.text();
  EXPECT_TRUE(output.has("NODAL-DISPLACEMENT 50 Z"));

  // The second ordinate was used up by the zeros; both series have the abscissa 1.
  EXPECT_EQ(withoutDates(read("OUT_SER.KIF")),
            card("IDENT", {1, 1, 3, 0}) + model + card("RVABSCIS", {-4, 2, 1, 1}) +
                card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {6, 1, 1, 0, 0.125, 0.25}) +
                card("RVABSCIS", {6, 1, 1, 0, 1, 2}) +
                card("RDSERIES", {14, 1, 0, 2, 2, -1, 2, 1, 1, 1, 2, 2, 1, 1}) +
                card("RVORDINA", {6, 3, 1, 0, 9, 8}) +
                card("RDSERIES", {14, 2, 0, 2, 1, -1, 2, 1, 3, 1, 2, 2, 1, 3}) + endCard(1));
  // The written file must also be one that the program itself can read back.
  EXPECT_EQ(run("READ KIF out_ SER ALL"), 0) << output.text();
}

TEST_F(Series, LongOnesGoOnInFurtherRecords) {
  // A record holds 1024 numbers, four of them in front of the values, so 1020 real values or 510
  // complex ones fit. Both counts are one more than that, which forces a second record with a
  // single value.
  constexpr int real = 1021, complex = 511;
  std::string text = node(1, 1) + counted("RDNODRES", {1, 1, 2});
  for (int i = 1; i <= real; ++i)
    text += resultCase(i, timeInstant, i) + displacement(i, 1, {double(i)});
  // The references go on behind the real cases, since both kinds stand in one model. The last one
  // is 1532, which is also its frequency and its value.
  for (int i = real + 1; i <= real + complex; ++i)
    text += resultCase(i, frequency, i, 1) + displacement(i, 1, {double(i), -double(i)});
  readModel(text);
  ASSERT_EQ(series("1 NEW KIU ' ' SER TIME NODAL-DISP 1 Y END END END "
                   "RESPONSE NODAL-DISP 1 Y END END END END"),
            0)
      << output.text();

  // The series are read back so that stored can look them up by ident and number of the record:
  // {1, 2} is the second record of ident 1.
  ASSERT_EQ(run("READ KIU ' ' SER ALL"), 0) << output.text();
  const auto first = stored(1, "RVORDINA", {1, 1}), second = stored(1, "RVORDINA", {1, 2});
  ASSERT_EQ(first.size(), 1024U);
  EXPECT_EQ(first.back(), 1020);
  // Five numbers in the record, ident 1, second record, 0 for real values, then value 1021, the
  // one that did not fit.
  EXPECT_EQ(second, (std::vector<float>{5, 1, 2, 0, 1021}));
  EXPECT_EQ(stored(1, "RVABSCIS", {1, 2}), (std::vector<float>{5, 1, 2, 0, 1021}));
  EXPECT_EQ(stored(1, "RVORDINA", {2, 1}).size(), 1024U);
  EXPECT_EQ(stored(1, "RVORDINA", {2, 2}), (std::vector<float>{6, 2, 2, 1, 1532, -1532}));
  // Abscissae are real even for complex ordinates, so 511 of them and the four leading numbers
  // make 515 and need no second record.
  EXPECT_EQ(stored(1, "RVABSCIS", {2, 1}).size(), 515U);
}

TEST_F(Series, ElementResultsAreTakenAtTheirPointByTheDefinitionOfEachCase) {
  // Case 1 has SIGXX and TAUXY, case 2 also SIGYY; two points.
  readModel(card("GELMNT1", {12, 1, 8, 0, 1, 2, 3, 4}) + resultCase(1, timeInstant, 1) +
            resultCase(2, timeInstant, 2) + counted("RDSTRESS", {8, 2, 1, 4}) +
            counted("RDSTRESS", {9, 3, 1, 2, 4}) +
            counted("RVSTRESS", {1, 1, 1, 8, 11, 14, 21, 24}) +
            counted("RVSTRESS", {2, 1, 1, 9, 110, 120, 140, 210, 220, 240}));
  ASSERT_EQ(series("1 NEW KIF ' ' SER TIME ELEMENT-STRESS 12 2 TAUXY END END END END"), 0)
      << output.text();
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {6, 1, 1, 0, 24, 240}));
  // Here the fourth number is 1 for an element, where nodes have 2, and the sixth is the point,
  // where nodes have -1.
  EXPECT_EQ(records(read("SER.KIF"), "RDSERIES"),
            card("RDSERIES", {14, 1, 0, 1, 1, 2, 2, 4, 4, 1, 2, 2, 1, 1}));
}

TEST_F(Series, APointThatLiesElsewhereInSomeCasesIsTold) {
  // The cases use two layouts of points with different numbers. At x = 1 both put the point in the
  // same place and nothing is told; at x = 5 they differ. It is the place that counts, not the
  // number of the layout.
  for (const double x : {1.0, 5.0}) {
    const auto onePoint = [](double layout, double at) {
      return counted("RDPOINTS", {layout, 1, 0, 24, 1, 10101, 0, 0, 1, at, 0, 0});
    };
    readModel(card("GELMNT1", {12, 1, 24, 0, 1, 2, 3, 4}) + resultCase(1, timeInstant, 1) +
              resultCase(2, timeInstant, 2) + counted("RDSTRESS", {8, 1, 1}) + onePoint(1, 1) +
              onePoint(2, x) + counted("RVSTRESS", {1, 1, 1, 8, 11}) +
              counted("RVSTRESS", {2, 1, 2, 8, 21}));
    // The status that a former round left must not count for this one.
    RUNOUTCOME = {};
    ASSERT_EQ(series("1 NEW KIF ' ' SER TIME ELEMENT-STRESS 12 1 SIGXX END END END END"), 0)
        << output.text();
    // The difference is a warning: the series is written and the call returns 0, but the exit
    // status becomes 1.
    EXPECT_EQ(output.has("ELEMENT       12 HAS OTHER RESULT POINTS"), x != 1) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, x != 1 ? 1 : 0);
  }
}

TEST_F(Series, AComponentThatTheFirstStepLacksCanBeChosen) {
  // Case 1 follows definition 1 with Z alone, case 2 definition 2 with X alone. X must be offered
  // though the first step lacks it, and the series keeps the one value 4.
  readModel(node(1, 1) + resultCase(1, timeInstant, 1) + resultCase(2, timeInstant, 2) +
            counted("RDNODRES", {1, 1, 3}) + counted("RDNODRES", {2, 1, 1}) +
            displacement(1, 1, {3}) + counted("RVNODDIS", {2, 1, 2, 0, 4}));
  ASSERT_EQ(series("1 NEW KIF ' ' SER TIME NODAL-DISP 1 X END END END END"), 0) << output.text();
  EXPECT_TRUE(output.has("1 OF 2 TIME-STEPS HAVE NO SUCH VALUE")) << output.text();
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {5, 1, 1, 0, 4}));
}

// Time step 1 has displacements alone.
TEST_F(Series, AFirstStepWithoutStressesIsLeftOut) {
  readModel(node(1, 1) + card("GELMNT1", {12, 1, 8, 0, 1, 2, 3, 4}) +
            resultCase(1, timeInstant, 1) + resultCase(2, timeInstant, 2) +
            counted("RDNODRES", {1, 1, 1}) + displacement(1, 1, {3}) + displacement(2, 1, {4}) +
            counted("RDSTRESS", {8, 1, 1}) + counted("RVSTRESS", {2, 1, 1, 8, 11}));
  // The first step is passed over, not taken as zero, so the series has the single value 11 of
  // step 2.
  ASSERT_EQ(series("1 NEW KIF ' ' SER TIME ELEMENT-STRESS 12 1 SIGXX END END END END"), 0);
  EXPECT_TRUE(output.has("1 OF 2 TIME-STEPS HAVE NO SUCH VALUE")) << output.text();
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {5, 1, 1, 0, 11}));
}

// The cases of the sums have no time. Element 12 has a second point in time step 2 alone.
TEST_F(Series, WhatAnyStepHasCanBeChosen) {
  // Cases 1 and 2 are combinations of one term each, twice case 3 and twice case 4. Their
  // components and points therefore have to be found through the terms, not on cards of their own.
  readModel(node(1, 1) + card("GELMNT1", {12, 1, 8, 0, 1, 2, 3, 4}) +
            counted("RDRESREF", {3, 1, 3, 1, 0, 0}) + counted("RDRESREF", {4, 1, 4, 1, 0, 0}) +
            resultCase(1, timeInstant, 1, 0, 101) + resultCase(2, timeInstant, 2, 0, 101) +
            counted("RDRESCMB", {1, 0, 1, 3, 2, 0}) + counted("RDRESCMB", {2, 0, 1, 4, 2, 0}) +
            counted("RDNODRES", {1, 1, 3}) + counted("RDNODRES", {2, 1, 1}) +
            displacement(3, 1, {3}) + counted("RVNODDIS", {4, 1, 2, 0, 4}) +
            counted("RDSTRESS", {8, 1, 1}) + counted("RVSTRESS", {3, 1, 1, 8, 5}) +
            counted("RVSTRESS", {4, 1, 1, 8, 6, 7}));
  // Z comes from case 3, 2 x 3 = 6, X from case 4, 2 x 4 = 8, and point 2 from case 4, 2 x 7 = 14.
  // Each is missing in the other step.
  const std::pair<std::string, double> cases[] = {
      {"NODAL-DISP 1 Z", 6}, {"NODAL-DISP 1 X", 8}, {"ELEMENT-STRESS 12 2 SIGXX", 14}};
  for (const auto& [answers, value] : cases) {
    ASSERT_EQ(series("1 NEW KIF ' ' SER TIME " + answers + " END END END END"), 0) << output.text();
    EXPECT_TRUE(output.has("1 OF 2 TIME-STEPS HAVE NO SUCH VALUE")) << output.text();
    EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
              card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {5, 1, 1, 0, value}));
  }
}

// The same stress of 100 along x, and along the axes y, -x, z. Node 1 has axes of its own, y, -x
// and z as well, node 2 none. What stands along z means the same in both cases.
TEST_F(Series, ValuesAlongOtherAxesAreTold) {
  // The seventh number tells whether axes follow. Where it is 1, nine numbers stand behind the
  // coordinates of the point, three for each axis in turn.
  const auto points = [](double layout, const std::vector<double>& axes) {
    std::vector<double> numbers = {layout, 1, 0, 24, 1, 10101, axes.empty() ? 0.0 : 1.0,
                                   0,      1, 1, 0,  0};
    numbers.insert(numbers.end(), axes.begin(), axes.end());
    return counted("RDPOINTS", numbers);
  };
  const auto ofNode = [](double resultCase, double node, double own) {
    return counted("RVNODDIS", {resultCase, node, 1, own, 7, 8, 9});
  };
  // BNTRCOS gives the same axes as the second layout in another order: the first, fourth and
  // seventh of its nine numbers make the first axis, 0, 1, 0. BNDOF ties them to node 1.
  readModel(node(1, 1) + node(2, 2) + card("BNDOF", {1, 5, 0, 0}) +
            card("BNTRCOS", {5, 0, -1, 0, 1, 0, 0, 0, 0, 1}) +
            card("GELMNT1", {12, 1, 24, 0, 1, 2, 3, 4}) + resultCase(1, timeInstant, 1) +
            resultCase(2, timeInstant, 2) + counted("RDNODRES", {1, 3, 1, 3, 4}) + ofNode(1, 1, 0) +
            ofNode(2, 1, 1) + ofNode(1, 2, 0) + ofNode(2, 2, 1) +
            counted("RDSTRESS", {8, 5, 1, 2, 3, 4, 30}) + points(1, {}) +
            points(2, {0, 1, 0, -1, 0, 0, 0, 0, 1}) + points(3, {1, 0, 0, 0, 1, 0, 0, 0, 1}) +
            counted("RVSTRESS", {1, 1, 1, 8, 100, 0, 5, 6, 100}) +
            counted("RVSTRESS", {2, 1, 2, 8, 0, 100, 5, -6, 100}));
  // SIGXX turns from 100 to 0 and TAUXY from 6 to -6 although the stress is the same, so a series
  // of them would mislead. SIGZZ stays 5, as z is shared, and SIGEQU stays 100, as it does not
  // depend on axes.
  const struct {
    std::string answers, warning;
  } cases[] = {{"ELEMENT-STRESS 12 1 SIGXX", "RESULTS OF ELEMENT       12 STAND ALONG OTHER AXES"},
               {"ELEMENT-STRESS 12 1 TAUXY", "RESULTS OF ELEMENT       12 STAND ALONG OTHER AXES"},
               {"ELEMENT-STRESS 12 1 SIGZZ", ""},
               {"ELEMENT-STRESS 12 1 SIGEQU", ""},
               {"NODAL-DISP 1 X", "RESULTS OF NODE        1 STAND ALONG OTHER AXES"},
               {"NODAL-DISP 1 Z", ""},
               {"NODAL-DISP 1 RX", ""},
               {"NODAL-DISP 2 X", ""}};
  for (const auto& one : cases) {
    RUNOUTCOME = {};
    ASSERT_EQ(series("1 NEW KIF ' ' SER TIME " + one.answers + " END END END END"), 0)
        << output.text();
    EXPECT_TRUE(output.has(one.warning)) << output.text();
    // Where no warning is expected, this line does the check: no message about axes may appear at
    // all.
    EXPECT_EQ(output.has("OTHER AXES"), !one.warning.empty()) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, one.warning.empty() ? 0 : 1) << one.answers;
  }
}

// A static case at frequency 0 beside complex ones.
TEST_F(Series, RealValuesAmongComplexOnesHaveNoImaginaryPart) {
  // The static case comes second in the model but first in the series, as frequency 0 lies before
  // 0.5. One complex case makes the whole series complex, so the real 7 is written as 7, 0 in
  // front of 3, 4.
  readModel(node(1, 1) + counted("RDNODRES", {1, 1, 1}) + resultCase(1, frequency, 0.5, 1) +
            resultCase(2, frequency, 0) + displacement(1, 1, {3, 4}) + displacement(2, 1, {7}));
  ASSERT_EQ(series("1 NEW KIF ' ' SER RESPONSE NODAL-DISP 1 X END END END END"), 0)
      << output.text();
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {8, 1, 1, 1, 7, 0, 3, 4}));
}

TEST_F(Series, AFileWithoutSeriesReplacesNone) {
  readModel(node(1, 1) + resultCase(1, frequency, 0.5));
  // An older file of that name must outlive a dialogue that ends without a series.
  write("SER.KIF", "good");
  EXPECT_EQ(series("1 NEW KIF ' ' SER END"), -1);
  EXPECT_EQ(read("SER.KIF"), "good");
  EXPECT_TRUE(output.has("NO SERIES CREATED."));
}

TEST_F(Series, ValuesThatComeTwiceAreNamed) {
  // Run 2 has the second time instant as well; case 9 is a combination there.
  const auto ofRun = [](int reference, int run, int number, double time, int type) {
    return counted("RDRESREF", {double(reference), double(run), double(number), double(type), 0, 1,
                                timeInstant, 1, time});
  };
  // Reference 3 is twice case 1, so it has the value 20 at time 1.5, where case 2 has 20 as well.
  const std::string results = node(1, 1) + counted("RDNODRES", {1, 1, 1}) + ofRun(1, 1, 1, 0.5, 1) +
                              ofRun(2, 1, 2, 1.5, 1) + ofRun(3, 1, 9, 1.5, 101) +
                              counted("RDRESCMB", {3, 0, 1, 1, 2, 0}) + displacement(1, 1, {10}) +
                              displacement(2, 1, {20});
  const std::string answers = "1 NEW KIF ' ' SER TIME NODAL-DISP 1 X END END END END";
  readModel(results);
  RUNOUTCOME = {};
  ASSERT_EQ(series(answers), 0);
  EXPECT_TRUE(output.has("1.5 COMES 2 TIMES, IN")) << output.text();
  EXPECT_TRUE(output.has("RESULTCASE 2 RUN 1, COMBINATION 9 RUN 1.")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << "a combination belongs there";

  // A basic case of another run at the same time is a doubt worth exit status 1, while the
  // combination alone was merely told. Values that share a time stay in the series: 10, 20, 20,
  // 30.
  readModel(results + ofRun(4, 2, 2, 1.5, 1) + displacement(4, 1, {30}));
  ASSERT_EQ(series(answers), 0);
  EXPECT_TRUE(output.has("1.5 COMES 3 TIMES")) << output.text();
  EXPECT_FALSE(output.has("0.5 COMES"));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {8, 1, 1, 0, 10, 20, 20, 30}));
}

// A structure that floats has six modes of frequency 0.
TEST_F(Series, ModesOfOneAnalysisMayShareAFrequency) {
  const auto mode = [](int reference, int run) {
    return counted("RDRESREF", {double(reference), double(run), double(reference), 1, 0, 1,
                                frequency, double(reference), 0}) +
           displacement(reference, 1, {double(reference)});
  };
  // Three modes of one run at frequency 0 are told without a warning status; once the last belongs
  // to run 2, the cases come from two analyses and the status is 1.
  for (const int runOfLast : {1, 2}) {
    readModel(node(1, 1) + counted("RDNODRES", {1, 1, 1}) + mode(1, 1) + mode(2, 1) +
              mode(3, runOfLast));
    RUNOUTCOME = {};
    ASSERT_EQ(series("1 NEW KIF ' ' SER RESPONSE NODAL-DISP 1 X END END END END"), 0);
    EXPECT_TRUE(output.has("0.0 COMES 3 TIMES")) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, runOfLast == 1 ? 0 : 1);
  }
}

TEST_F(Series, WhatWasMadeIsKept) {
  readModel(node(1, 1) + counted("RDNODRES", {1, 2, 1, 3}) + resultCase(1, timeInstant, 1) +
            displacement(1, 1, {10, 20}));
  write("SER.KIF", "good");
  // The answer .. breaks the dialogue off. Before a component is chosen there is nothing to keep
  // and the old file stays; after X the series is whole, so the call returns 0 and the file is
  // closed with its end card.
  const std::string begun = "1 NEW KIF ' ' SER TIME NODAL-DISP 1 ";
  (void)series(begun + "..");
  EXPECT_EQ(read("SER.KIF"), "good") << "no series yet";
  EXPECT_EQ(series(begun + "X .."), 0) << output.text();
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {5, 1, 1, 0, 10}));
  EXPECT_TRUE(read("SER.KIF").ends_with(endCard(1)));
}

// Node 2 has no results: they are looked for in all time steps.
TEST_F(Series, BrokenOffItKeepsTheSeriesThatWereFinished) {
  std::string model = node(1, 1) + node(2, 2) + counted("RDNODRES", {1, 2, 1, 3});
  for (const int step : {1, 2, 3})
    model += resultCase(step, timeInstant, step) + displacement(step, 1, {10.0 * step, 20});
  readModel(model);
  const std::string first = card("RVORDINA", {7, 1, 1, 0, 10, 20, 30}),
                    second = card("RVORDINA", {7, 2, 1, 0, 20, 20, 20});
  std::set<std::string> kept;
  // Each round breaks off one check later than the round before, until the dialogue runs through
  // without being stopped. The old file is put back each time, so that its text shows when nothing
  // was written.
  for (int check = 1;; ++check) {
    write("SER.KIF", "good");
    std::string prefix;
    const bool isBrokenOff = breakOff("1 NEW KIF ' ' SER TIME NODAL-DISP 1 X Z END 2 ..", check,
                                      [&] { return CRSERI(prefix); });
    if (!isBrokenOff) break;
    const std::string text = read("SER.KIF");
    kept.insert(text == "good" ? "" : records(text, "RVORDINA"));
    ASSERT_TRUE(text == "good" || text.ends_with(endCard(1))) << text;
  }
  const std::string table = card("RVORDINA", {-4, 2, 1, 1});
  // Comparing the sets demands that each of the three states was met at some check and that no
  // other was, such as a series cut short.
  EXPECT_EQ(kept, (std::set<std::string>{"", table + first, table + first + second}));
}

TEST_F(Series, StaticCasesHaveNone) {
  // Kind 10 is neither a time nor a frequency. The answers behind SER are left over and must not
  // be refused as illegal on top of the real message.
  readModel(node(1, 1) + resultCase(1, 10, 1));
  EXPECT_EQ(series("1 NEW KIF ' ' SER TIME NODAL-DISP"), -1);
  EXPECT_TRUE(output.has("SERIES GO OVER TIME STEPS, FREQUENCIES OR LOAD PARAMETERS."));
  EXPECT_FALSE(output.has("ILLEGAL")) << output.text();
}

TEST_F(Series, CombinedCasesAreFormedAndMissingOnesLeftOut) {
  // Case 3 is twice case 1 less case 2; node 2 has no result in case 2.
  readModel(node(1, 1) + node(2, 2) + counted("RDNODRES", {1, 1, 1}) +
            resultCase(1, timeInstant, 1) + resultCase(2, timeInstant, 2) +
            resultCase(3, timeInstant, 3, 0, 101) +
            counted("RDRESCMB", {3, 0, 2, 1, 2, 0, 2, -1, 0}) + displacement(1, 1, {10}) +
            displacement(2, 1, {5}) + displacement(1, 2, {10}));
  RUNOUTCOME = {};
  ASSERT_EQ(series("1 NEW KIF ' ' SER TIME NODAL-DISP 1 X END 2 X END 1 X END END END END"), 0);
  EXPECT_TRUE(output.has("2 OF 3 TIME-STEPS HAVE NO SUCH VALUE")) << output.text();
  EXPECT_TRUE(output.has("THE FIRST ONE: RESULTCASE      2 RUN    1")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  // Node 1 is asked for twice and gets the same values under two ordinate idents.
  const auto whole = [](int ordinate) {
    return card("RVORDINA", {7, double(ordinate), 1, 0, 10, 5, 15});
  };
  const std::string text = read("SER.KIF");
  EXPECT_EQ(records(text, "RVORDINA"), card("RVORDINA", {-4, 2, 1, 1}) + whole(1) +
                                           card("RVORDINA", {5, 2, 1, 0, 10}) + whole(3));
  // An abscissa is shared as long as the steps are the same. Node 2 has one step left and needs
  // abscissa 2, and the third series goes back to abscissa 1.
  EXPECT_EQ(records(text, "RVABSCIS"), card("RVABSCIS", {-4, 2, 1, 1}) +
                                           card("RVABSCIS", {7, 1, 1, 0, 1, 2, 3}) +
                                           card("RVABSCIS", {5, 2, 1, 0, 1}));
  EXPECT_EQ(records(text, "RDSERIES"),
            card("RDSERIES", {14, 1, 0, 2, 1, -1, 2, 1, 1, 1, 3, 3, 1, 1}) +
                card("RDSERIES", {14, 2, 0, 2, 2, -1, 2, 1, 1, 1, 1, 1, 2, 2}) +
                card("RDSERIES", {14, 3, 0, 2, 1, -1, 2, 1, 1, 1, 3, 3, 1, 3}));
  EXPECT_TRUE(read("SER.KIF").ends_with(endCard(1)));
}

// The basic cases of the sum have the node's own axes and the global ones.
TEST_F(Series, ASumThatCannotBeFormedIsLeftOut) {
  // Numbers along different axes cannot be added, so case 3 has no value. The two basic cases stay
  // in the series as 10, 5, and the status is 1.
  readModel(node(1, 1) + counted("RDNODRES", {1, 1, 1}) + resultCase(1, timeInstant, 1) +
            resultCase(2, timeInstant, 2) + resultCase(3, timeInstant, 3, 0, 101) +
            counted("RDRESCMB", {3, 0, 2, 1, 2, 0, 2, -1, 0}) + displacement(1, 1, {10}) +
            counted("RVNODDIS", {2, 1, 1, 1, 5}));
  RUNOUTCOME = {};
  ASSERT_EQ(series("1 NEW KIF ' ' SER TIME NODAL-DISP 1 X END END END END"), 0) << output.text();
  EXPECT_TRUE(output.has("UNABLE TO CALCULATE COMBINED RESULTS.")) << output.text();
  EXPECT_TRUE(output.has("1 OF 3 TIME-STEPS HAVE NO SUCH VALUE")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  EXPECT_TRUE(read("SER.KIF").find(card("RVORDINA", {6, 1, 1, 0, 10, 5})) != std::string::npos);
}

TEST_F(Series, ValuesThatCannotBeReadLeaveAFileUnfinished) {
  readModel(node(1, 1) + node(2, 2) + counted("RDNODRES", {1, 1, 1}) +
            resultCase(1, timeInstant, 1) + resultCase(2, timeInstant, 2) +
            displacement(1, 1, {10}) + displacement(2, 1, {20}) + displacement(1, 2, {30}) +
            displacement(2, 2, {40}));
  // The displacement of node 1 in case 2 becomes unreadable. Unlike a missing value this fails the
  // call and drops the whole series, yet node 2 is still written. Its ordinate has ident 2, as
  // ident 1 was used up by the failed one.
  damage("RVNODDIS", 2, 1);
  EXPECT_EQ(series("1 NEW KIF ' ' SER TIME NODAL-DISP 1 X END 2 X END END END END"), -1);
  EXPECT_TRUE(output.has("HAS NO SUCH VALUE,")) << output.text();
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {6, 2, 1, 0, 30, 40}));
}

TEST_F(Series, OneSuperelementOfSeveralIsWritten) {
  // Superelement 9 on top holds types 5 and 7, each with a result file of its own. The outer node
  // number is the type and the displacement ten times the type, so values from the wrong one would
  // show.
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                      card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + endCard(1));
  for (const int type : {5, 7}) {
    write(type == 5 ? "R5H2.KIF" : "R7H3.KIF",
          card("IDENT", {1, double(type), 3, 0}) + node(type, 1) +
              resultCase(1, timeInstant, type) + counted("RDNODRES", {1, 1, 1}) +
              displacement(1, 1, {10.0 * type}) + endCard());
  }
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  // Key 2 picks type 7. The file then describes that one alone, with its own IDENT and node and
  // the value 70.
  ASSERT_EQ(series("2 NEW KIF ' ' SER TIME NODAL-DISP 7 X END END END END"), 0) << output.text();
  const std::string text = read("SER.KIF");
  EXPECT_EQ(records(text, "IDENT"), card("IDENT", {1, 7, 3, 0}));
  EXPECT_EQ(records(text, "GNODE"), node(7, 1));
  EXPECT_EQ(records(text, "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {5, 1, 1, 0, 70}));
}

TEST_F(Series, WrongAnswersAreAskedAgain) {
  readModel(node(1, 1) + card("GELMNT1", {12, 1, 8, 0, 1, 2, 3, 4}) +
            counted("RDSTRESS", {8, 1, 1}) + resultCase(1, timeInstant, 1) +
            counted("RVSTRESS", {1, 1, 1, 8, 11, 21}));
  input.output.clear();
  // Each of the first six lines ends with an answer that is refused, in the order of the messages
  // below; the next line goes on from there. The last line is right and gives SIGXX at point 2,
  // 21.
  const std::vector<std::string> lines = {
      "CREATE 2",          "1 NEW PATRAN", "KIF ' ' SER RESPONSE",      "TIME NODAL-DISP",
      "ELEMENT-STRESS 13", "12 3",         "12 2 SIGXX END END END END"};
  input.type(lines);
  int word = 0;
  // Takes CREATE off the input, so that CRSERI starts at the key 2.
  NXTCOM(word, "#", {"CREATE"});
  std::string prefix;
  ASSERT_FALSE(TRMNAT());
  EXPECT_EQ(CRSERI(prefix), 0);
  for (const std::string_view refusal :
       {"NO SUCH SUPERELEMENT KEY, PLEASE RESPECIFY.", "?PATRAN?", "NO SUCH RESULTCASE DATA FOUND.",
        "NO SUCH RESULTS DATA FOUND.", "ELEMENT DOES NOT EXIST",
        "POINT DOES NOT EXIST, MIN=1, MAX=     2"}) {
    EXPECT_TRUE(output.has(refusal)) << refusal << "\n" << output.text();
  }
  EXPECT_EQ(records(read("SER.KIF"), "RVORDINA"),
            card("RVORDINA", {-4, 2, 1, 1}) + card("RVORDINA", {5, 1, 1, 0, 21}));
}

// In a command file the next answers follow. Node 2 has no results.
// Both cases have the time 1.5 and another direction of the waves: 5. Case 4 adds up two times.
TEST_F(Series, SumsWithoutATimeOfTheirOwnAreNamed) {
  // A sum has kind 10 and no time, so it cannot enter a series over time by itself.
  const auto sum = [](double reference, double first, double second) {
    return counted("RDRESREF", {reference, 1, reference, 100, 0, 1, 10, reference, 0}) +
           counted("RDRESCMB", {reference, 0, 2, first, 1, 0, second, 1, 0});
  };
  const auto ofWave = [](double reference, double direction, double time) {
    return counted("RDRESREF",
                   {reference, 1, reference, 5, 0, 2, timeInstant, 1, time, 5, 1, direction});
  };
  // Times 1.5 and 1.500001 count as the same, so sum 3 is the one sum of a single time. Sum 4
  // mixes 1.5 with 2.5, and sum 5 adds case 7, which has no time; these two are named apart.
  readModel(node(1, 1) + counted("RDNODRES", {1, 1, 1}) + ofWave(1, 0, 1.5) +
            ofWave(2, 3, 1.500001) + ofWave(6, 3, 2.5) + sum(3, 1, 2) + sum(4, 1, 6) +
            counted("RDRESREF", {7, 1, 7, 1, 0, 0}) + sum(5, 1, 7) + displacement(1, 1, {10}) +
            displacement(2, 1, {20}) + displacement(6, 1, {30}));
  ASSERT_EQ(series("1 NEW KIF ' ' SER TIME NODAL-DISP 1 X END END END END"), 0);
  const std::size_t ofOneTime = output.text().find("SERIES OVER TIME-STEPS LEAVE OUT 1 SUMS:"),
                    ofSeveral = output.text().find("SERIES OVER TIME-STEPS LEAVE OUT 2 SUMS:");
  // A first text that is missing gives npos, the largest value, and fails here too.
  EXPECT_LT(ofOneTime, ofSeveral) << output.text();
  EXPECT_TRUE(output.has("COMBINATION 3 RUN 1.")) << output.text();
  EXPECT_TRUE(output.has("COMBINATION 4 RUN 1, COMBINATION 5 RUN 1.")) << output.text();
}

TEST_F(Series, AFullDiskIsAFailure) {
  std::string text = node(1, 1) + counted("RDNODRES", {1, 1, 1});
  for (int i = 1; i <= 2000; ++i) text += resultCase(i, timeInstant, i) + displacement(i, 1, {1});
  readModel(text);
  // By default this signal ends the process when a file grows past the limit. Ignored, it lets the
  // write fail with an error that the program can report.
  std::signal(SIGXFSZ, SIG_IGN);
  // The limit holds for the files this process writes from here on, so the model is read before.
  // The hard limit is lowered too and an ordinary process cannot raise it again: a test that needs
  // larger files in the same process has to run earlier.
  const rlimit limit = {20000, 20000};  // the file needs 70000 characters
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &limit), 0);
  EXPECT_EQ(series("1 NEW KIF ' ' FULL TIME NODAL-DISP 1 X END END END END"), -1);
  EXPECT_TRUE(output.has("ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.")) << output.text();
  EXPECT_TRUE(output.has("FILE NAME = FULL.KIF"));
}

}  // namespace
}  // namespace quandel
