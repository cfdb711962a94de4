/*
 * Tests the readers of definitions, the combination of result cases and, through RDSRCH, the
 * treatment of duplicate definitions. Each test stores small records through the fixture and
 * checks what the routines return, which messages appear or what the stored records say
 * afterwards. The records are written out in full, with their length as number 1, so a change to
 * one of them has to keep that number right.
 */
#include "kiftool/result_definitions.h"

#include <gtest/gtest.h>

#include <array>
#include <numbers>

#include "database/results/result_status.h"
#include "kiftool/duplicate_definitions.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using ResultDefinitions = ToolkitData;

TEST_F(ResultDefinitions, ComponentsOfADefinition) {
  // References 3 and 5 are stored and 4 is not: asking for 0 has to end at 3, the first, and
  // asking for 4 has to fail.
  ASSERT_EQ(storeNumbers("RDSTRESS", {6, 3, 3, 1, 2, 4}), 0);
  ASSERT_EQ(storeNumbers("RDSTRESS", {4, 5, 1, 30}), 0);
  std::vector<int> codes;
  int reference = 5;
  EXPECT_EQ(KIFRDC("RDSTRESS", reference, codes), 0);
  EXPECT_EQ(codes, (std::vector<int>{30}));
  reference = 0;
  EXPECT_EQ(KIFRDC("RDSTRESS", reference, codes), 0);
  EXPECT_EQ(reference, 3);
  EXPECT_EQ(codes, (std::vector<int>{1, 2, 4}));
  EXPECT_EQ(KIFRDC("RDPOINTS", reference, codes), -1);
  reference = 4;
  EXPECT_EQ(KIFRDC("RDSTRESS", reference, codes), recordNotEstablished);
}

TEST_F(ResultDefinitions, PointsOfAnElement) {
  createTable("RDPOINTS");
  std::vector<double> record{0, 2, 7, 24, 4, 0, 10302, 0, 9};  // 1 x 3 x 2 points
  // Nine numbers in front, five points of four numbers each and a last place with -1 alone make a
  // record of 30.
  for (int i = 1; i <= 5; ++i) record.insert(record.end(), {1.0 * i, i + 0.25, 0, -1});
  record.push_back(-1);
  record[0] = static_cast<double>(record.size());
  ASSERT_EQ(storeNumbers("RDPOINTS", record), 0);

  ResultPoints points;
  points.ND2 = 2;  // less than the three columns: they become rows
  ASSERT_EQ(KIFDPT(7, 2, points), 0);
  EXPECT_EQ((std::array{points.N4, points.N5, points.N6, points.N9}), (std::array{24, 4, 0, 9}));
  EXPECT_EQ((std::array{points.ND1, points.ND2, points.NK}), (std::array{3, 1, 2}));
  EXPECT_EQ(points.IPNT, (std::vector<int>{1, 2, 3, 4, 5, -1}));
  ASSERT_EQ(points.COORD.size(), 15u);
  // Each point has three coordinates, so index 12 is the first one of the fifth point.
  EXPECT_EQ(points.COORD[12], 5.25F);
  // The call before has put 1 here, so the wanted number of columns must be set anew.
  points.ND2 = 3;
  ASSERT_EQ(KIFDPT(7, 2, points), 0);
  EXPECT_EQ((std::array{points.ND1, points.ND2}), (std::array{1, 3}));

  record[0] = 12;  // the counts say more than there is
  // A layout number of its own, so that layout 2 is not touched. Its first point needs numbers 10
  // to 13, but the record ends at 12.
  record[1] = 3;
  record.resize(12);
  ASSERT_EQ(storeNumbers("RDPOINTS", record), 0);
  EXPECT_EQ(KIFDPT(7, 3, points), -recordDestroyed);
  EXPECT_TRUE(messages.has("STRESS POINT ALTERNATIVE:      3")) << messages.text();

  record = {12, 4, 7, 24, 1, 0, 10101, 0, 9, 1, 0.5, 0.5};  // the point lacks a coordinate
  ASSERT_EQ(storeNumbers("RDPOINTS", record), 0);
  EXPECT_EQ(KIFDPT(7, 4, points), -recordDestroyed);
}

TEST_F(ResultDefinitions, BasicCasesAreCombined) {
  createTable("RVSTRESS");
  for (const auto& record :
       std::vector<std::vector<double>>{{7, 1, 9, 4, 5, 10, 20},      // real
                                        {9, 2, 9, 4, 5, 1, 2, 3, 4},  // complex: 1+2i, 3+4i
                                        {7, 3, 9, 4, 6, 10, 20}}) {
    ASSERT_EQ(storeNumbers("RVSTRESS", record), 0);
    // Number 6 is the complex flag that GRESCB goes by, 1 for case 2 and 0 for the others.
    ASSERT_EQ(
        storeNumbers("RDRESREF", {7, record[1], 1, record[1], 1, record[1] == 2 ? 1.0 : 0.0, 0}),
        0);
  }
  const auto combine = [](std::vector<BasicCase> cases, int option) {
    Record record;
    int length = 0;
    const int status = GRESCB("RVSTRESS", length, 9, cases, option, record);
    std::vector<float> values(record.cells().begin(), record.cells().end());
    return std::pair(status, values);
  };
  const float quarter = std::numbers::pi_v<float> / 2;
  EXPECT_EQ(combine({{1, 2, 0}}, 0).second, (std::vector<float>{7, 1, 9, 4, 5, 20, 40}));
  // At phase 0 each value gets an imaginary part of 0, and the length grows from 7 to 9.
  EXPECT_EQ(combine({{1, 2, 0}}, 1).second, (std::vector<float>{9, 1, 9, 4, 5, 20, 0, 40, 0}));
  // 2 x (10, 20) + i x (1+2i, 3+4i) = (18+i, 36+3i)
  const auto [status, values] = combine({{1, 2, 0}, {2, 1, quarter}}, 1);
  EXPECT_EQ(status, 0);
  ASSERT_EQ(values.size(), 9u);
  const std::array expected{18.0F, 1.0F, 36.0F, 3.0F};
  // Not compared exactly, since the cosine of a rounded pi/2 is not quite 0.
  for (std::size_t i = 0; i < 4; ++i) EXPECT_NEAR(values[5 + i], expected[i], 1e-5F) << i;

  // Case 3 has 6 in number 5 where case 1 has 5. Their numbers 4 agree; otherwise the answer would
  // be -1, as that is compared first.
  EXPECT_EQ(combine({{1, 1, 0}, {3, 1, 0}}, 0).first, -2);
  EXPECT_TRUE(messages.has("VALUE NUMBER 5 ON CARD RVSTRESS IS NOT")) << messages.text();
  // Along other axes there is no sum, whatever the numbers of the layouts are.
  createTable("RDPOINTS");
  ASSERT_EQ(storeNumbers("RVSTRESS", {7, 4, 9, 7, 5, 10, 20}), 0);
  ASSERT_EQ(storeNumbers("RDRESREF", {7, 4, 1, 4, 1, 0, 0}), 0);
  // Case 4 refers to layout 7 and case 1 to layout 4. Neither is stored yet, so they can't be
  // found equal.
  EXPECT_EQ(combine({{1, 1, 0}, {4, 1, 0}}, 0).first, -1);
  for (const double layout : {4, 7, 8}) {
    // The last nine numbers are axes. With x = 1 layouts 4 and 7 get the unit axes; with x = 0
    // layout 8 is turned by a quarter about the third axis.
    const double x = layout == 8 ? 0 : 1;
    ASSERT_EQ(storeNumbers("RDPOINTS", {22, layout, 9, 0,     24, 1,     10101, 1, 0, 1, 0,
                                        0,  0,      x, 1 - x, 0,  x - 1, x,     0, 0, 0, 1}),
              0);
  }
  // Layouts 4 and 7 now differ in number alone, so 10 + 10 and 20 + 20 are formed, and layout 4 of
  // the first case stays in the sum.
  EXPECT_EQ(combine({{1, 1, 0}, {4, 1, 0}}, 0).second, (std::vector<float>{7, 1, 9, 4, 5, 20, 40}));
  ASSERT_EQ(storeNumbers("RVSTRESS", {7, 5, 9, 8, 5, 10, 20}), 0);
  ASSERT_EQ(storeNumbers("RDRESREF", {7, 5, 1, 5, 1, 0, 0}), 0);
  EXPECT_EQ(combine({{1, 1, 0}, {5, 1, 0}}, 0).first, -1);
  EXPECT_EQ(combine({{8, 1, 0}}, 0).first, referenceOutsideTable);
  EXPECT_TRUE(messages.has("BASIC RESULTCASE WITH REFERENCE =       8")) << messages.text();
}

TEST_F(ResultDefinitions, DuplicatesArePackedBehindTheirUsers) {
  createTable("RVSTRESS");
  double last = 0;
  for (const double reference : {1, 2, 3, 4, 9000}) {  // 1, 3 and 9000 say the same
    ASSERT_EQ(storeNumbers("RDSTRESS",
                           {5, reference, 2, 1, reference == 2 || reference == 4 ? reference : 9}),
              0);
    // Elements 1 to 5 refer to definitions 1, 2, 3, 4 and 9000 in turn, so referredTo lists number
    // 5 of their records in this order.
    ASSERT_EQ(storeNumbers("RVSTRESS", {7, 1, ++last, 1, reference, 0.5, 0.25}), 0);
  }
  const auto referredTo = [] {
    std::vector<double> all;
    for (const std::int64_t element : {1, 2, 3, 4, 5})
      all.push_back(storedNumbers("RVSTRESS", {1, element, 1}).at(4));
    return all;
  };
  // Option 0 reports the duplicates and leaves the references as they are.
  EXPECT_EQ(RDSRCH(0), 0);
  EXPECT_TRUE(files.printed.has("Duplicate RDSTRESS definitions exists.")) << files.printed.text();
  EXPECT_EQ(referredTo(), (std::vector<double>{1, 2, 3, 4, 9000}));
  // Option 1 turns the users of 3 and 9000 to definition 1, the lowest of the equal ones, but
  // definition 9000 itself remains.
  EXPECT_EQ(RDSRCH(1), 0);
  EXPECT_EQ(referredTo(), (std::vector<double>{1, 2, 1, 4, 1}));
  EXPECT_EQ(storedNumbers("RVSTRESS", {1, 5, 1}), (std::vector<double>{7, 1, 5, 1, 1, 0.5, 0.25}));
  EXPECT_EQ(storedNumbers("RDSTRESS", {9000, 1, 1}).size(), 5u);
  // Option 2 also removes the duplicates that are no longer referred to; definition 4 has codes of
  // its own and stays.
  EXPECT_EQ(RDSRCH(2), 0);
  EXPECT_TRUE(storedNumbers("RDSTRESS", {9000, 1, 1}).empty());
  EXPECT_EQ(storedNumbers("RDSTRESS", {4, 1, 1}).size(), 5u);
}

// Modal load factors name their components in number 3, displacements in number 4.
TEST_F(ResultDefinitions, DuplicatesOfNodalResultsLeaveTheValuesAlone) {
  createTable("RVNODDIS");
  // Definition 5 repeats the code of definition 1, so references to 5 have to become 1.
  for (const double reference : {1, 2, 3, 4, 5}) {
    ASSERT_EQ(storeNumbers("RDNODRES", {4, reference, 1, reference == 5 ? 1 : reference}), 0);
  }
  // This record and the next hold a 5 behind the reference as well, which must survive: here
  // number 3 becomes 1 and number 4 stays 5.
  ASSERT_EQ(storeNumbers("RDMLFACT", {5, 1, 5, 5, 0.5}), 0);
  ASSERT_EQ(storeNumbers("RVNODDIS", {6, 1, 1, 5, 5, 0.5}), 0);
  EXPECT_EQ(RDSRCH(2), 0);
  EXPECT_EQ(storedNumbers("RDMLFACT", {1, 1, 1}), (std::vector<double>{5, 1, 1, 5, 0.5}));
  EXPECT_EQ(storedNumbers("RVNODDIS", {1, 1, 1}), (std::vector<double>{6, 1, 1, 1, 5, 0.5}));
}

}  // namespace
}  // namespace quandel
