/*
 * Tests RSTORF on small sets of records: the order of the cases, waves taken from load cases,
 * loads with factor zero, and a case's own wave beside that of its load case. storeCase writes a
 * result case, the tests add RBLODCMB and WDRESREF records where needed, and order runs RSTORF and
 * returns the references in sequence. Records add up within a test, so a later call of order also
 * sees the earlier cases.
 */
#include "operations/create/dynamic_case_order.h"

#include "testing/toolkit_data.h"

namespace quandel {
namespace {

class DynamicCaseOrder : public ToolkitData {
 protected:
  using Attributes = std::vector<std::array<double, 3>>;  // code, number, value
  static void storeCase(int reference, int type, const Attributes& attributes) {
    std::vector<double> numbers = {0, double(reference),        1, 1, double(type),
                                   1, double(attributes.size())};
    for (const auto& one : attributes) numbers.insert(numbers.end(), one.begin(), one.end());
    // The first number is the length of the record, itself included, and is known just now: 7
    // without attributes, 13 with two.
    numbers[0] = double(numbers.size());
    store({{"RDRESREF", numbers}});
  }
  std::vector<int> order(std::vector<DynamicCase>& found) {
    // RSTORF clears both lists, so withoutWave belongs to the latest call.
    EXPECT_EQ(RSTORF(found, withoutWave), 0);
    std::vector<int> references;
    for (const DynamicCase& one : found) references.push_back(one.resultCase.reference);
    return references;
  }
  std::vector<DynamicCase> cases;
  std::vector<RDRESREF> withoutWave;
};

// east, north and west are angles in radians; the others are attribute codes, for the first place
// of an entry in Attributes.
constexpr double east = 0, north = 1.5707964, west = 3.1415927, responseFrequency = 1,
                 timeInstant = 2, direction = 5, excitationFrequency = 7;

TEST_F(DynamicCaseOrder, ByDirectionThenFrequencyThenReference) {
  EXPECT_EQ(order(cases), std::vector<int>{}) << "no results at all";
  storeCase(1, 2, {{direction, 1, north}, {responseFrequency, 1, 0.2}});
  storeCase(2, 6, {{direction, 1, north}, {excitationFrequency, 1, 0.1}});
  storeCase(3, 2, {{excitationFrequency, 1, 0.2}, {direction, 1, east}});
  // 0.200001 gets the same frequency key as the 0.2 of case 3, so 5 follows 3 because it was
  // stored later.
  storeCase(5, 2, {{excitationFrequency, 1, 0.200001}, {direction, 1, east}});
  storeCase(6, 2, {{excitationFrequency, 1, 0.1}, {direction, 1, east}});
  storeCase(7, 1, {{direction, 1, east}, {responseFrequency, 1, 0.2}});  // a static case
  storeCase(8, 2, {{responseFrequency, 1, 0.2}});
  storeCase(9, 102, {{direction, 1, east}, {responseFrequency, 1, 0.2}});  // a combined one
  // About -185.7 degrees, whose key 3543 is that of 174.3 degrees. It comes before case 11, where
  // 180 degrees gives 3600.
  storeCase(10, 2, {{direction, 1, -west - 0.1}, {responseFrequency, 1, 0.2}});
  storeCase(11, 2, {{direction, 1, west}, {direction, 2, east}, {responseFrequency, 1, 0.2}});
  storeCase(12, 6, {{timeInstant, 1, 0.2}});
  EXPECT_EQ(order(cases), (std::vector{6, 3, 5, 2, 1, 10, 11}))
      << "-186 degrees is 174, and the first of two directions counts";
  ASSERT_EQ(withoutWave.size(), 1U) << "time steps are no waves";
  EXPECT_EQ(withoutWave[0].reference, 8);
  EXPECT_TRUE(messages.has("     1 COMBINATIONS ARE LEFT OUT.")) << messages.text();
}

// Behind an eigenvalue case, result case 2 is that of load case 1.
TEST_F(DynamicCaseOrder, WithoutAWaveOfItsOwnACaseHasThatOfItsLoadCase) {
  storeCase(1, 1, {});
  for (const int reference : {2, 3, 4}) {
    storeCase(reference, 2, {});
    // One load: its reference, one below that of the case, then factor 1.
    store({{"RBLODCMB", {7, double(reference), 0, 1, double(reference - 1), 1, 0}}});
  }
  // Nothing tells the load cases of 5 and 7; wave 5 is that of case 6.
  for (const int reference : {5, 6, 7}) storeCase(reference, 2, {});
  // Names load case 5 for case 6. Case 5 may then not take wave 5 by its number and is left out,
  // while case 7 still takes wave 7.
  store({{"RBLODCMB", {7, 6, 0, 1, 5, 1, 0}}});
  // One pair, and two pairs of number and value to an entry.
  store({{"WDRESREF", {10, 1, 1, 2, 2, 8, 0.4, 1, 9, east}},
         {"WDRESREF", {14, 2, 2, 2, 1, 1, east, 0, 0, 2, 2, 0.3, 0, 0}},
         {"WDRESREF", {10, 3, 1, 2, 1, 1, north, 2, 1, 0.2}},
         {"WDRESREF", {10, 5, 1, 2, 1, 1, north, 2, 1, 0.1}},
         {"WDRESREF", {10, 7, 1, 2, 1, 1, north, 2, 1, 0.3}}});
  // East comes first with 0.3 and 0.4, which cases 3 and 2 have from waves 2 and 1; then north
  // with 0.1, 0.2 and 0.3.
  EXPECT_EQ(order(cases), (std::vector{3, 2, 6, 4, 7}));
  EXPECT_EQ(cases[0].frequency.value, 0.3F);
  EXPECT_EQ(cases[1].direction.number, 9);
  EXPECT_FALSE(messages.has("ANOTHER WAVE")) << messages.text();
  EXPECT_TRUE(messages.has("     1 DYNAMIC RESULT CASES ARE LEFT OUT")) << messages.text();
}

TEST_F(DynamicCaseOrder, ALoadCaseWithFactorZeroIsNotBehindACase) {
  storeCase(1, 2, {});
  // Load case 1 has factor 0 and load case 2 factor 1, so just wave 2 stands behind the case. If
  // wave 1 counted too, the two would contradict each other and direction number 1 would be taken.
  store({{"RBLODCMB", {10, 1, 0, 2, 1, 0, 0, 2, 1, 0}},
         {"WDRESREF", {10, 1, 1, 2, 1, 1, east, 2, 1, 0.1}},
         {"WDRESREF", {10, 2, 1, 2, 1, 2, north, 2, 2, 0.3}}});
  ASSERT_EQ(order(cases), std::vector{1});
  EXPECT_EQ(cases[0].direction.number, 2);
  EXPECT_FALSE(messages.has("ANOTHER WAVE")) << messages.text();
}

TEST_F(DynamicCaseOrder, ItsOwnWaveCounts) {
  storeCase(1, 2, {{direction, 4, north}, {responseFrequency, 5, 0.2}});
  storeCase(2, 2, {{direction, 6, east}, {responseFrequency, 7, 0.1}});
  // Wave 1 contradicts case 1, which therefore appears once with its own values. Wave 2 points a
  // full turn from east, which is the same direction, so case 2 appears twice.
  store({{"WDRESREF", {10, 1, 1, 2, 1, 1, east, 2, 1, 0.1}},
         {"WDRESREF", {10, 2, 1, 2, 1, 8, 2 * west, 2, 9, 0.1}}});
  EXPECT_EQ(order(cases), (std::vector{2, 2, 1})) << "2 qualifies twice";
  // The case's own attribute has number 6, that of the load case 8.
  EXPECT_EQ(cases[1].direction.number, 6);
  EXPECT_EQ(cases[2].frequency.value, 0.2F);
  EXPECT_TRUE(messages.has("     1 RESULT CASES HAVE ANOTHER WAVE")) << messages.text();
  EXPECT_TRUE(messages.has("RESULTCASE 1 RUN 1"));
  // The wave of its load case may have another number.
  storeCase(3, 2, {{direction, 1, north}, {responseFrequency, 1, 0.3}});
  // Case 3 finds its wave through load case 5, and the match doubles it just as an equal number
  // would.
  store({{"RBLODCMB", {7, 3, 0, 1, 5, 1, 0}}, {"WDRESREF", {10, 5, 1, 2, 1, 1, north, 2, 1, 0.3}}});
  EXPECT_EQ(order(cases), (std::vector{2, 2, 1, 3, 3}));
}

}  // namespace
}  // namespace quandel
