/*
 * Runs CRTORF on small models made of records and compares the written file, the messages and the
 * exit status. The fixture builds the records and reads the values back from the WGRESPON form. An
 * answer string gives prefix, file name and superelement, then for each response the type, the
 * element or node, the points of an element and the component, and at last END. RUNOUTCOME is
 * shared by the runs, so tests that look at its exit status clear it first.
 */
#include <map>

#include "foundation/messages/run_outcome.h"
#include "operations/create/create_test_data.h"

namespace quandel {
namespace {

// Kept in double and narrowed to float where files are compared, since the records hold float
// values.
constexpr double quarterTurn = 1.5707964;

class Responses : public CreateCommands {
 protected:
  int responses(int mode, const std::string& answers) {
    std::string prefix;
    return create(answers, [&] { return CRTORF(mode, prefix); });
  }
  // A dynamic case with a frequency and a wave direction.
  static std::string waveCase(int reference, double frequency, double direction,
                              int complexFlag = 1) {
    // Each case has direction number 1 and frequency number 3 whatever its values, so different
    // values contend for the same numbers.
    constexpr double waveDirection = 5, excitationFrequency = 7;
    return counted("RDRESREF", {double(reference), 1, double(reference), 2, double(complexFlag), 2,
                                waveDirection, 1, direction, excitationFrequency, 3, frequency});
  }
  // Element 12 is a shell of type 28 with four points in each of two layers.
  static std::string pointsOfShell() {
    // Layout 1 of internal element 1. All places are zero, which lets another layout agree with it
    // or differ as a test needs.
    std::vector<double> points = {1, 1, 28, 28, 8, 20202, 0, 0};
    for (int point = 1; point <= 8; ++point) points.insert(points.end(), {double(point), 0, 0, 0});
    return counted("RDPOINTS", points);
  }
  static std::string shell() {
    // External number 12 is internal number 1. The stress definition 28 has the three components
    // 1, 2 and 4.
    return card("GELMNT1", {12, 1, 28, 0, 1, 2, 3, 4}) + pointsOfShell() +
           counted("RDSTRESS", {28, 3, 1, 2, 4});
  }
  static std::string stress(int resultCase, const std::vector<double>& values) {
    // Result case, internal element, layout and stress definition stand in front of the values.
    std::vector<double> numbers = {double(resultCase), 1, 1, 28};
    numbers.insert(numbers.end(), values.begin(), values.end());
    return counted("RVSTRESS", numbers);
  }
  // SIGXX of the eight points, the other components 0.
  static std::string axialStress(int resultCase, const std::vector<double>& sigxx) {
    std::vector<double> values;
    // Three components a point, as the definition in shell has them.
    for (const double value : sigxx) values.insert(values.end(), {value, 0, 0});
    return stress(resultCase, values);
  }
  // Point, real and imaginary part of each response in the hydrodynamic file.
  static std::vector<std::array<float, 3>> values(const std::string& file) {
    std::vector<std::array<float, 3>> found;
    const std::vector<std::string> lines = linesOf(read(file));
    for (std::size_t i = 0; i < lines.size(); ++i) {
      // A response begins with 11, written as 1.1 with an exponent; the table record in front of
      // them begins with -5 and is passed over.
      if (!lines[i].starts_with("WGRESPON  1.1")) continue;
      const auto number = [&](std::size_t line, std::size_t column) {
        return std::stof(lines[i + line].substr(8 + 16 * column, 16));
      };
      // With four cells a line, point, real and imaginary part are cells 9 to 11 and so open the
      // third line.
      found.push_back({number(2, 0), number(2, 1), number(2, 2)});
    }
    return found;
  }
};

TEST_F(Responses, BothFilesHoldTheCasesByDirectionAndFrequency) {
  // Sorted by direction, then frequency, the cases come out as 2, 3, 1. Node 70 stores components
  // 1 and 3, each with real and imaginary part: Z of case 2 is 13 and 14, with the quantity 303.
  readModel(node(70, 1) + waveCase(1, 0.2, quarterTurn) + waveCase(2, 0.3, 0) +
            waveCase(3, 0.1, quarterTurn) + counted("RDNODRES", {1, 2, 1, 3}) +
            counted("RVNODDIS", {1, 1, 1, 0, 1, 2, 11, 12}) +
            counted("RVNODDIS", {2, 1, 1, 0, 3, 4, 13, 14}) +
            counted("RVNODDIS", {3, 1, 1, 0, 5, 6, 15, 16}));
  ASSERT_EQ(responses(torfResponses, "' ' T 1 NODAL 70 Z END"), 0) << output.text();
  const double turn = float(quarterTurn);
  EXPECT_EQ(read("T.FEM"),
            card("GRESPON", {1, 1, 1, 303, 70, 1, 3781, 0, 0, 0, float(0.3), 0, 13, 14}) +
                card("GRESPON", {2, 1, 1, 303, 70, 1, 3781, 0, turn, 0, float(0.1), 0, 15, 16}) +
                card("GRESPON", {3, 1, 1, 303, 70, 1, 3781, 0, turn, 0, float(0.2), 0, 11, 12}) +
                card("IEND", {1}));

  ASSERT_EQ(responses(hydrodynamicResponses, "' ' G1 1 NODAL 70 X END"), 0) << output.text();
  // All directions are number 1 and all frequencies 3, as of several analyses.
  const auto wave = [](int number, int ofDirection, double direction, int ofFrequency,
                       double frequency) {
    return card("WDRESREF", {10, double(number), 1, 2, 1, double(ofDirection), direction, 2,
                             double(ofFrequency), float(frequency)});
  };
  // Numbers are claimed in order of reference: case 1 keeps 1 for the quarter turn and 3 for
  // frequency 0.2. Direction 0 then gets 2, the next free one; 0.3 gets 1 and 0.1 gets 2.
  EXPECT_EQ(read("G1.KIF"), card("IDENT", {1, 1, 0, 0}) + card("WBODCON", {7, 1, 1, 1, 1, 1, 0}) +
                                wave(1, 2, 0, 1, 0.3) + wave(2, 1, turn, 2, 0.1) +
                                wave(3, 1, turn, 3, 0.2) + card("WGRESPON", {-5, 3, 1, 1, 1}) +
                                card("WGRESPON", {11, 1, 1, 1, 1, 70, 1, 1, 0, 3, 4}) +
                                card("WGRESPON", {11, 1, 1, 2, 1, 70, 1, 1, 0, 5, 6}) +
                                card("WGRESPON", {11, 1, 1, 3, 1, 70, 1, 1, 0, 1, 2}) + endCard(1));
}

TEST_F(Responses, WhatTheFirstWaveHasIsOffered) {
  readModel(shell() + node(70, 1) + waveCase(1, 0.2, 0, 0) + counted("RDNODRES", {1, 1, 1}) +
            counted("RDRESREF", {2, 1, 2, 0, 0, 0}) + counted("RVNODDIS", {1, 1, 1, 0, 7}) +
            axialStress(2, {1, 2, 3, 4, 5, 6, 7, 8}));
  // Only case 2 has stresses and it is no wave, so displacements remain the usual type. The empty
  // answers then take node 70 and its first component, 7 in wave 1.
  ASSERT_EQ(responses(hydrodynamicResponses, "' ' G1 1,,,, END"), 0) << output.text();
  EXPECT_EQ(values("G1.KIF"), (std::vector<std::array<float, 3>>{{0, 7, 0}}));
}

TEST_F(Responses, AWaveOfSeveralCasesIsTold) {
  const std::string cases = node(70, 1) + waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0);
  for (const bool isTwice : {false, true}) {
    // The third case repeats direction 0 and frequency 0.2 of the first. This is a warning: it
    // raises the exit status, while the command still returns 0.
    readModel(cases + (isTwice ? waveCase(3, 0.2, 0, 0) : ""));
    RUNOUTCOME = {};
    ASSERT_EQ(responses(hydrodynamicResponses, "' ' G1 1 END"), 0) << output.text();
    EXPECT_EQ(output.has("WAVE: DIRECTION 0.0, FREQUENCY 0.2 COMES 2 TIMES, IN"), isTwice)
        << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, isTwice ? 1 : 0);
  }
}

TEST_F(Responses, WhatIsNotThereIsAskedAgain) {
  readModel(shell() + card("GELMNT1", {13, 2, 28, 0, 1, 2, 3, 4}) + waveCase(1, 0.2, 0, 0) +
            axialStress(1, {1, 2, 3, 4, 5, 6, 7, 8}));
  // The last answer of each line but the final one is refused, and the next line begins with its
  // replacement: 2 by 1, NODAL by ELEMENT-S, 99 by 13, 13 by 12, and point 9 by 8.
  input.type({"CREATE ' ' R 2", "1 NODAL", "ELEMENT-S 99", "13", "12 9", "8 SIGXX END"});
  int word = 0;
  NXTCOM(word, "#", {"CREATE"});
  std::string prefix;
  ASSERT_FALSE(TRMNAT());
  EXPECT_EQ(CRTORF(hydrodynamicResponses, prefix), 0);
  for (const std::string_view refusal :
       {"NO SUCH SUPERELEMENT KEY, PLEASE RESPECIFY.", "NO SUCH RESULTS EXIST, PLEASE RESPECIFY.",
        "ELEMENT DOES NOT EXIST, PLEASE RESPECIFY.",
        "Results not available for element, please respecify.",
        "POINT DOES NOT EXIST, MIN=1, MAX=     8"}) {
    EXPECT_TRUE(output.has(refusal)) << refusal << "\n" << output.text();
  }
  EXPECT_EQ(values("R.KIF"), (std::vector<std::array<float, 3>>{{8, 8, 0}}));
}

TEST_F(Responses, AModelWithoutWavesHasNone) {
  // No case is a wave here, so the T.FEM that was there must keep its content.
  readModel(counted("RDRESREF", {1, 1, 1, 1, 0, 0}));
  write("T.FEM", "good");
  EXPECT_EQ(responses(torfResponses, "' ' T 1"), -1);
  EXPECT_EQ(read("T.FEM"), "good");
  EXPECT_TRUE(output.has("NO RELEVANT DYNAMIC RESULTS FOUND, COMMAND TERMINATED."));
  EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceWrite));
  EXPECT_EQ(responses(torfResponses, "no-such-folder/ T"), -1);
  EXPECT_TRUE(output.has("ERROR, UNABLE TO OPEN NEW FILE, IOSTAT=")) << output.text();
}

TEST_F(Responses, StressesAtPointsMidplaneAndSurface) {
  // Points 1 to 4 pair with 5 to 8. Points 1 and 5 have 100 and 20, so the midplane has 60 at
  // either; the other pairs give 26.5, 5 and 6, which makes 60 the largest there too.
  readModel(shell() + waveCase(1, 0.2, 0, 0) + axialStress(1, {100, -7, 3, 4, 20, 60, 7, 8}));
  // All stresses are uniaxial: the principal stress at point 2 keeps the sign of -7, the
  // equivalent one is 7. SIGYY is zero at all points, so MAX names point 0.
  const struct {
    std::string answers;
    std::vector<std::array<float, 3>> expected;
  } cases[] = {
      {"5 SIGXX", {{5, 20, 0}}},
      {"ALL SIGXX",
       {{1, 100, 0},
        {2, -7, 0},
        {3, 3, 0},
        {4, 4, 0},
        {5, 20, 0},
        {6, 60, 0},
        {7, 7, 0},
        {8, 8, 0}}},
      {"MAX SIGXX", {{1, 100, 0}}},
      {"MAX SIGYY", {{0, 0, 0}}},
      {"MIDPLANE 5 SIGXX", {{5, 60, 0}}},
      {"SURFACE 1 SIGXX", {{1, 129.28203F, 0}}},  // 60 + 80 sqrt(3) / 2
      {"2 VON-MISES", {{2, 7, 0}}},
      {"2 PRINCIPAL", {{2, -7, 0}}},
      {"MAX VON-MISES", {{1, 100, 0}}},
      {"MIDPLANE MAX PRINCIPAL", {{1, 60, 0}}},
  };
  for (const auto& one : cases) {
    ASSERT_EQ(
        responses(hydrodynamicResponses, "' ' S 1 ELEMENT-STRESSES 12 " + one.answers + " END"), 0)
        << one.answers << output.text();
    const auto found = values("S.KIF");
    ASSERT_EQ(found.size(), one.expected.size()) << one.answers;
    for (std::size_t i = 0; i < found.size(); ++i) {
      EXPECT_EQ(found[i][0], one.expected[i][0]) << one.answers;
      EXPECT_FLOAT_EQ(found[i][1], one.expected[i][1]) << one.answers;
      EXPECT_EQ(found[i][2], 0) << one.answers;
    }
  }
}

// Case 1 is of an analysis with one stress point, case 2 of one with all eight.
TEST_F(Responses, EachCaseHasTheStressPointsThatItsRecordNames) {
  // Layout 2 has its one point at a place where layout 1 has none.
  const std::string onePoint = counted("RDPOINTS", {2, 1, 28, 28, 1, 10101, 0, 0, 1, 0.5, 0.5, 0});
  readModel(shell() + onePoint + waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0) +
            counted("RVSTRESS", {1, 1, 2, 28, 50, 0, 0}) +
            axialStress(2, {1, 2, 3, 4, 5, 6, 7, -80}));
  const std::string element = "' ' S 1 ELEMENT-STRESSES 12 ";
  RUNOUTCOME = {};
  // MAX takes each case with its own points: 50 at the only one, and -80 at point 8 by amplitude.
  // Differing places do not matter for it, so no warning comes.
  ASSERT_EQ(responses(hydrodynamicResponses, element + "MAX SIGXX END"), 0) << output.text();
  EXPECT_EQ(values("S.KIF"), (std::vector<std::array<float, 3>>{{1, 50, 0}, {8, -80, 0}}));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
  ASSERT_EQ(responses(hydrodynamicResponses, element + "ALL SIGXX END"), 0) << output.text();
  // One value of case 1 and eight of case 2. Point 1 lies elsewhere in the two layouts, which is
  // told as well.
  EXPECT_EQ(values("S.KIF").size(), 9U);
  EXPECT_TRUE(output.has("HAS OTHER RESULT POINTS IN SOME RESULT CASES")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

TEST_F(Responses, StoredComponentsAreWrittenAsTheyStandInTheRecord) {
  // SIGXX and SIGEQU at eight points; forces at the first two of them.
  std::vector<double> numbers;
  for (int point = 1; point <= 8; ++point) numbers.insert(numbers.end(), {double(point), 1000.0});
  const std::string model = card("GELMNT1", {12, 1, 28, 0, 1, 2, 3, 4}) + pointsOfShell() +
                            counted("RDSTRESS", {28, 2, 1, 30}) + counted("RDFORCES", {15, 1, 1}) +
                            counted("RVFORCES", {1, 1, 1, 15, 0.5, 0.25});
  readModel(model + waveCase(1, 0.2, 0, 0) + stress(1, numbers));
  // At point 2 the stored SIGEQU gives 1000, while VON-MISES is formed from SIGXX alone and gives
  // 2. The force record has two of eight points, enough for point 2.
  const std::pair<std::string, std::array<float, 3>> cases[] = {
      {"ELEMENT-STRESSES 12 2 SIGEQU", {2, 1000, 0}},
      {"ELEMENT-STRESSES 12 2 VON-MISES", {2, 2, 0}},
      {"ELEMENT-FORCES 12 2 NXX", {2, 0.25, 0}},
  };
  for (const auto& [answers, expected] : cases) {
    ASSERT_EQ(responses(hydrodynamicResponses, "' ' S 1 " + answers + " END"), 0)
        << answers << output.text();
    EXPECT_EQ(values("S.KIF"), (std::vector{expected})) << answers;
  }
}

TEST_F(Responses, TheLargestComplexStressIsThatOfTheLargestAmplitude) {
  // Two points: 5 in phase, and 1 + 9i.
  std::vector<double> stresses(8 * 3 * 2);
  // Six numbers a point: three components with two parts each. Index 6 is therefore SIGXX of point
  // 2, whose amplitude of 9.06 beats 5 although its real part is only 1.
  stresses[0] = 5;
  stresses[6] = 1;
  stresses[7] = 9;
  readModel(shell() + waveCase(1, 0.2, 0) + stress(1, stresses));
  ASSERT_EQ(responses(hydrodynamicResponses, "' ' S 1 ELEMENT-STRESSES 12 MAX SIGXX END"), 0)
      << output.text();
  EXPECT_EQ(values("S.KIF"), (std::vector<std::array<float, 3>>{{2, 1, 9}}));
}

// An element of one point with a stress definition of its own.
TEST_F(Responses, MeasuresNeedAllThatTheElementHas) {
  constexpr double solid = 20, axisymmetric = 9, beam = 15, shellType = 28;
  // Shear stresses of 50 in three planes have the principal values 100, -50 and -50 and the
  // equivalent stress sqrt(9 * 2500) = 150. A beam that stores only its axial stress has measures;
  // with bending or shear stresses beside it they are refused.
  const struct {
    double type;
    std::vector<double> codes, stresses;
    std::string measure;
    float expected;  // 0: refused
  } cases[] = {
      {solid, {1, 2, 3, 4, 5, 6}, {0, 0, 0, 50, 50, 50}, "PRINCIPAL", 100},
      {solid, {1, 2, 3, 4, 5, 6}, {0, 0, 0, 50, 50, 50}, "VON-MISES", 150},
      {axisymmetric, {24, 3, 25, 26}, {0, -200, 0, 30}, "PRINCIPAL", -200},
      {shellType, {1, 2, 3, 4, 5, 6}, {10, 0, 100, 0, 0, 0}, "PRINCIPAL", 100},
      {shellType, {1, 2, 4, 5, 6}, {10, 0, 0, 50, 50}, "PRINCIPAL", 10},
      {beam, {1}, {-30}, "VON-MISES", 30},
      {beam, {1, 9, 10}, {100, 50, 25}, "VON-MISES", 0},
      {beam, {1, 15}, {100, 50}, "PRINCIPAL", 0},
  };
  for (const auto& one : cases) {
    std::vector<double> definition = {28, double(one.codes.size())};
    definition.insert(definition.end(), one.codes.begin(), one.codes.end());
    readModel(card("GELMNT1", {12, 1, one.type, 0, 1, 2, 3, 4}) +
              counted("RDPOINTS", {1, 1, one.type, one.type, 1, 10101, 0, 0, 0, 0, 1, 0, 0, 0}) +
              counted("RDSTRESS", definition) + waveCase(1, 0.2, 0, 0) + stress(1, one.stresses));
    const bool isRefused = one.expected == 0;
    ASSERT_EQ(
        responses(hydrodynamicResponses, "' ' S 1 ELEMENT-STRESSES 12 1 " + one.measure + " END"),
        isRefused ? -1 : 0)
        << output.text();
    EXPECT_EQ(output.has("NO " + one.measure + " OF BENDING"), isRefused) << output.text();
    if (isRefused) continue;
    const auto found = values("S.KIF");
    ASSERT_EQ(found.size(), 1U) << one.measure << output.text();
    for (const auto& value : found) EXPECT_FLOAT_EQ(value[1], one.expected) << one.measure;
  }
}

TEST_F(Responses, ACaseWithoutTheComponentIsNoZero) {
  // Definition 1 has components 1 and 3, definition 2 only 1. Case 2 uses definition 2 and so has
  // X but no Z.
  readModel(node(1, 1) + waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0) +
            counted("RDNODRES", {1, 2, 1, 3}) + counted("RDNODRES", {2, 1, 1}) +
            counted("RVNODDIS", {1, 1, 1, 0, 7, 8}) + counted("RVNODDIS", {2, 1, 2, 0, 9}));
  RUNOUTCOME = {};
  EXPECT_EQ(responses(hydrodynamicResponses, "' ' S 1 NODAL 1 X END"), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
  // Z is written for case 1 alone, with a warning for case 2 instead of a zero; X follows from
  // both.
  EXPECT_EQ(responses(hydrodynamicResponses, "' ' S 1 NODAL 1 Z NODAL 1 X END"), 0);
  EXPECT_TRUE(output.has("RESULTCASE 2 RUN 1.")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  EXPECT_EQ(values("S.KIF"), (std::vector<std::array<float, 3>>{{0, 8, 0}, {0, 7, 0}, {0, 9, 0}}));
}

// A numbered wave of run 1 keeps its numbers, one of run 2 gets the next ones: unless they agree.
TEST_F(Responses, DirectionsAndFrequenciesOfSeveralAnalysesHaveNumbersOfTheirOwn) {
  const auto wave = [](int reference, int direction, double radians, int frequency, double value) {
    return counted("RDRESREF", {double(reference), 1, double(reference), 2, 0, 2, 5,
                                double(direction), radians, 7, double(frequency), value});
  };
  // The half turn finds 1 taken by direction 0 and gets 3, the next free number. The last two
  // cases share a direction that came as 7 and 8, and it keeps 7. Frequency 0.625 came as 2 and as
  // 1 and stays at 2.
  readModel(node(1, 1) + wave(1, 1, 0, 1, 0.5) + wave(2, 2, quarterTurn, 2, 0.625) +
            wave(3, 1, 2 * quarterTurn, 1, 0.625) + wave(4, 7, -quarterTurn, 4, 0.25) +
            wave(5, 8, -quarterTurn, 3, 0.75));
  ASSERT_EQ(responses(hydrodynamicResponses, "' ' S 1 END"), 0) << output.text();
  std::map<float, float> directions, frequencies;
  const std::vector<std::string> lines = linesOf(read("S.KIF"));
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (!lines[i].starts_with("WDRESREF")) continue;
    const auto number = [&](std::size_t line, std::size_t column) {
      return std::stof(lines[i + line].substr(8 + 16 * column, 16));
    };
    directions[number(1, 2)] = number(1, 1);
    frequencies[number(2, 1)] = number(2, 0);
  }
  EXPECT_EQ(
      directions,
      (std::map<float, float>{
          {float(-quarterTurn), 7}, {0, 1}, {float(quarterTurn), 2}, {float(2 * quarterTurn), 3}}));
  EXPECT_EQ(frequencies, (std::map<float, float>{{0.25, 4}, {0.5, 1}, {0.625, 2}, {0.75, 3}}));
}

// 120 degrees, as two analyses round them.
TEST_F(Responses, ADirectionThatIsRoundedDifferentlyHasOneNumber) {
  const auto wave = [](int reference, double radians, int frequency, double value) {
    return counted("RDRESREF", {double(reference), 1, double(reference), 2, 0, 2, 5,
                                double(reference), radians, 7, double(frequency), value});
  };
  // Waves 1 and 3 have the frequency 0.5, and their directions differ only in the rounding, so
  // they count as one wave that comes twice.
  readModel(node(1, 1) + wave(1, 2.0943949, 1, 0.5) + wave(2, 2.0943952, 2, 0.625) +
            wave(3, 2.0944, 1, 0.5));
  ASSERT_EQ(responses(hydrodynamicResponses, "' ' S 1 END"), 0) << output.text();
  const std::vector<std::string> lines = linesOf(read("S.KIF"));
  const auto isNumberOne = [&](const std::string& line) {
    return line.starts_with("WDRESREF") && std::stof((&line)[1].substr(8, 16)) == 1;
  };
  EXPECT_EQ(std::ranges::count_if(lines, isNumberOne), 3) << read("S.KIF");
  EXPECT_TRUE(output.has("COMES 2 TIMES, IN")) << output.text();
}

// Wave 1 or 2 has only the first four points of the shell.
TEST_F(Responses, AWaveWithoutThePointHasNoRecordAndAllOthersAreWritten) {
  // Layout 2 has the first four points at the same places as layout 1, so only the lacking points
  // are told and not other places.
  const std::string fewPoints = counted(
      "RDPOINTS", {2, 1, 28, 28, 4, 20201, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 4, 0, 0, 0});
  // Both orders are tried, as the layout of the first wave is what OfferedWaves starts from.
  for (const int lacking : {1, 2}) {
    std::string results;
    for (const int wave : {1, 2}) {
      // Point p of wave k has the stress 10 k + p: 26 is point 6 of wave 2.
      const double w = 10 * wave;
      results += wave == lacking
                     ? counted("RVSTRESS", {double(wave), 1, 2, 28, w + 1, 0, 0, w + 2, 0, 0, w + 3,
                                            0, 0, w + 4, 0, 0})
                     : axialStress(wave, {w + 1, w + 2, w + 3, w + 4, w + 5, w + 6, w + 7, w + 8});
    }
    readModel(shell() + fewPoints + node(70, 1) + waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0) +
              counted("RDNODRES", {1, 1, 1}) + counted("RVNODDIS", {1, 1, 1, 0, 7}) +
              counted("RVNODDIS", {2, 1, 1, 0, 8}) + results);
    RUNOUTCOME = {};
    // Point 6 is lacking in one wave, while point 3 and node 70 are in both: the gap in the first
    // response must not touch the other two.
    ASSERT_EQ(responses(hydrodynamicResponses,
                        "' ' S 1 ELEMENT-S 12 6 SIGXX ELEMENT-S 12 3 SIGXX NODAL 70 X END"),
              0)
        << output.text();
    EXPECT_TRUE(output.has("1 WAVES HAVE NO VALUE FOR ELEMENT-STRESSES 12, RESPONSE 1:"));
    EXPECT_TRUE(output.has("RESULTCASE " + std::to_string(lacking) + " RUN 1.")) << output.text();
    EXPECT_FALSE(output.has("HAS OTHER RESULT POINTS")) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
    EXPECT_EQ(
        values("S.KIF"),
        (std::vector<std::array<float, 3>>{
            {6, lacking == 1 ? 26.0F : 16.0F, 0}, {3, 13, 0}, {3, 23, 0}, {0, 7, 0}, {0, 8, 0}}));
    ASSERT_EQ(responses(hydrodynamicResponses, "' ' S 1 ELEMENT-S 12 ALL SIGXX END"), 0);
    EXPECT_TRUE(output.has("RESULTCASE " + std::to_string(lacking) + " RUN 1.")) << output.text();
    EXPECT_EQ(values("S.KIF").size(), 12U);
  }
}

// Point 2 is there in wave 2 alone, and SIGYY in wave 1.
TEST_F(Responses, AFileWithoutAnyResponseThatWasAskedForReplacesNone) {
  // Wave 1 has SIGYY at one point, wave 2 SIGXX at two. The menus join what the waves have, so
  // point 2 and SIGYY can both be chosen, yet no record has the two together.
  readModel(shell() + counted("RDSTRESS", {1, 1, 1}) + counted("RDSTRESS", {2, 1, 2}) +
            waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0) + counted("RVSTRESS", {1, 1, 1, 2, 5}) +
            counted("RVSTRESS", {2, 1, 1, 1, 6, 7}));
  write("S.KIF", "good");
  EXPECT_EQ(responses(hydrodynamicResponses, "' ' S 1 ELEMENT-S 12 2 SIGYY END"), -1);
  EXPECT_TRUE(output.has("NONE OF THE RESPONSES COULD BE WRITTEN.")) << output.text();
  EXPECT_EQ(read("S.KIF"), "good");
  // One response with a value is enough for the file to replace the old one. The first one still
  // took a number.
  EXPECT_EQ(
      responses(hydrodynamicResponses, "' ' S 1 ELEMENT-S 12 2 SIGYY ELEMENT-S 12 2 SIGXX END"), 0);
  EXPECT_EQ(values("S.KIF"), (std::vector<std::array<float, 3>>{{2, 7, 0}}));
}

TEST_F(Responses, ValuesThatCannotBeReadLeaveAFileUnfinished) {
  readModel(node(1, 1) + node(2, 2) + waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0) +
            counted("RDNODRES", {1, 1, 1}) + counted("RVNODDIS", {1, 1, 1, 0, 7}) +
            counted("RVNODDIS", {2, 1, 1, 0, 7}) + counted("RVNODDIS", {1, 2, 1, 0, 8}));
  damage("RVNODDIS", 2, 1);
  // Node 1 is refused altogether, though its record in case 1 was not damaged; node 2 is written
  // after it. The return value is -1 all the same.
  EXPECT_EQ(responses(hydrodynamicResponses, "' ' S 1 NODAL 1 X NODAL 2 X END"), -1);
  EXPECT_TRUE(output.has("NO RESPONSE OF NODAL")) << output.text();
  EXPECT_EQ(values("S.KIF"), (std::vector<std::array<float, 3>>{{0, 8, 0}}));
  // The first line of response 2 in case 1: number 1 was skipped by refuse.
  const std::string second = card("WGRESPON", {11, 1, 2, 1});
  EXPECT_NE(read("S.KIF").find(second.substr(0, second.find('\n'))), std::string::npos)
      << "it keeps its number";
}

TEST_F(Responses, BrokenOffTheFileThatWasThereStays) {
  readModel(node(1, 1) + waveCase(1, 0.2, 0, 0) + waveCase(2, 0.3, 0, 0) +
            counted("RDNODRES", {1, 1, 1}) + counted("RVNODDIS", {1, 1, 1, 0, 7}) +
            counted("RVNODDIS", {2, 1, 1, 0, 8}));
  write("S.KIF", "good");
  std::string prefix;
  int check = 1;
  // check tells at which test for a break the command is stopped. The loop raises it until a run
  // gets through; up to then the old file must stay.
  const auto isBrokenOff = [&] {
    return breakOff("' ' S 1 NODAL 1 X NODAL 1 X END", check,
                    [&] { return CRTORF(hydrodynamicResponses, prefix); });
  };
  for (; isBrokenOff(); ++check) ASSERT_EQ(read("S.KIF"), "good") << check;
  EXPECT_GT(check, 8);
  EXPECT_EQ(values("S.KIF").size(), 4U);
}

TEST_F(Responses, ADynamicCaseWithoutAWaveIsALossWhenItHasWhatWasAskedFor) {
  const std::string results = counted("RVNODDIS", {1, 1, 1, 0, 7}) +
                              counted("RVNODDIS", {2, 1, 1, 0, 8}) +
                              counted("RVNODDIS", {2, 2, 1, 0, 9}) + counted("RDNODRES", {1, 1, 1});
  constexpr double timeInstant = 2;
  // Case 2 without direction and frequency is a loss at node 1, where it has a value, but not at
  // node 3, where it has none. With a time instant it is not counted as a case that lacks its
  // wave.
  const struct {
    std::string resultCase, node;
    int status;
  } cases[] = {{counted("RDRESREF", {2, 1, 2, 2, 0, 0}), "1", 1},
               {counted("RDRESREF", {2, 1, 2, 2, 0, 0}), "3", 0},
               {counted("RDRESREF", {2, 1, 2, 6, 0, 1, timeInstant, 1, 0.5}), "1", 0}};
  for (const auto& one : cases) {
    readModel(node(1, 1) + node(2, 2) + node(3, 3) + waveCase(1, 0.2, 0, 0) + one.resultCase +
              results + counted("RVNODDIS", {1, 3, 1, 0, 9}));
    RUNOUTCOME = {};
    ASSERT_EQ(responses(torfResponses, "' ' S 1 NODAL " + one.node + " X END"), 0);
    EXPECT_EQ(output.has("1 RESULT CASES ARE MISSING IN THE RESPONSES:"), one.status == 1)
        << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, one.status);
  }
}

}  // namespace
}  // namespace quandel
