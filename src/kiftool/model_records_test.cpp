/*
 * Checks how structs become rows of floats and come back, and what happens to counts and cells
 * that do not fit. The struct by struct cases go through expectBothWays; the others unpack
 * hand-written records, some into a struct used before, to see that nothing old remains. The first
 * cell of a packed record is its own length.
 */
#include "kiftool/model_records.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace quandel {
namespace {

using Numbers = std::vector<float>;

template <class Type>
Numbers packed(const Type& fields) {
  Record record(64);  // with room behind
  EXPECT_TRUE(pack(fields, record));
  const auto numbers = record.cells().first(record.length());
  return {numbers.begin(), numbers.end()};
}

// Cells are compared instead of members, so Type needs no equality operator. The second packing
// shows that unpack keeps whatever pack writes.
template <class Type>
void expectBothWays(const Type& fields, const Numbers& numbers) {
  SCOPED_TRACE(Type::datatype);
  EXPECT_EQ(packed(fields), numbers);
  Type again;
  unpack(std::span(numbers), again);
  EXPECT_EQ(packed(again), numbers);
}

TEST(ModelRecords, NumbersStandWhereTheRecordHasThem) {
  expectBothWays(GNODE{.number = 101, .internal = 1}, {5, 101, 1, 6, 123456});
  expectBothWays(BNBCD{.node = 4, .codes = {1, 0, 4}}, {6, 4, 3, 1, 0, 4});
  // The 2 in the fifth cell counts the terms, and each term takes four cells: 5 + 2 * 4 = 13.
  expectBothWays(BLDEP{2, 1, 1, {{3, 3, 1}, {3, 5, -0.5F}}},
                 {13, 2, 1, 1, 2, 3, 3, 1, 0, 3, 5, -0.5F, 0});
  expectBothWays(BELFIX{.number = 8, .values = {1, 1, 1, 1, 0, 0}},
                 {11, 8, 1, 0, 0, 1, 1, 1, 1, 0, 0});
  expectBothWays(GCHAN{.number = 3,
                       .height = 200,
                       .webThickness = 8,
                       .flangeWidth = 75,
                       .flangeThickness = 11,
                       .isMirrored = 1},
                 {10, 3, 200, 8, 75, 11, 1, 1, 0, 1});
  expectBothWays(MISOSEL{1, 2.1e11F, 0.3F, 7850, 0, 1.2e-5F},
                 {7, 1, 2.1e11F, 0.3F, 7850, 0, 1.2e-5F});
  expectBothWays(GSETMEMB{.set = 2, .part = 1, .kind = setOfNodes, .members = {4, 5}},
                 {7, 2, 1, 1, 0, 4, 5});
}

TEST(ModelRecords, ElementsHaveTheNodesAndListsOfTheirType) {
  // A triangle as its two cards give it, with a zero at the end.
  const auto triangle = recordAs<GELMNT1>({9, 7, 1, 25, 0, 4, 5, 6, 0});
  EXPECT_EQ(triangle.nodes, (std::vector{4, 5, 6}));
  EXPECT_EQ(packed(triangle), (Numbers{8, 7, 1, 25, 0, 4, 5, 6}));

  // Ends 1 and 2 of a beam have fixations 3 and 0 and eccentricities 8 and 9.
  const Numbers numbers{17, 2, 1, 0, 0, 0, 0, 0, 0, 5, -1, -1, 2, 3, 0, 8, 9};
  Record record;
  for (std::size_t i = 0; i < numbers.size(); ++i) record.set(i + 1, numbers[i]);
  GELREF1 references;
  // The argument 2 is the number of nodes, which splits the cells behind the 13th. A -1 in cells
  // 11 and 12 says that both lists stand there node by node: 13 + 2 * 2 = 17 cells.
  unpack(record, 2, references);
  EXPECT_EQ(references.section.at(1), 5);
  EXPECT_EQ(references.fixation.at(0), 3);
  EXPECT_EQ(references.fixation.at(1), 0);
  EXPECT_EQ(references.eccentricity.at(1), 9);
  EXPECT_EQ(references.axes.at(1), 2);
  EXPECT_EQ(packed(references), numbers);

  // The same struct, then used for an element without lists.
  unpack(Record{13, 3, 1, 0, 0, 0, 0, 0, 0, 6, 0, 4, 0}, 2, references);
  EXPECT_EQ(references.fixation.at(0), 0);
  // Without -1 the single value in cell 12 holds for both nodes. Lists left over from the first
  // record would make 17 cells again.
  EXPECT_EQ(references.eccentricity.at(1), 4);
  EXPECT_EQ(packed(references).size(), 13U);
}

TEST(ModelRecords, ComplexLoadsHaveImaginaryPartsBehindTheRealOnes) {
  BNLOAD load;
  unpack(Record{13, 1, 1, 1, 0, 4, 3, 10, 20, 30, 1, 2, 3}, load);
  EXPECT_EQ(load.values, (Numbers{10, 20, 30}));
  EXPECT_EQ(load.imaginary, (Numbers{1, 2, 3}));
  // The fourth cell is now 0, so the imaginary parts from before must go.
  unpack(Record{10, 1, 1, 0, 0, 4, 3, 10, 20, 30}, load);
  EXPECT_TRUE(load.imaginary.empty());
}

TEST(ModelRecords, APipeKeepsTheDigitsOfItsInnerDiameter) {
  GPIPE pipe{.innerDiameter = 0.034F, .outerDiameter = 0.04F, .thickness = 0.003F};
  EXPECT_EQ(pipe.insideDiameter(), 0.034F);
  pipe.innerDiameter = 0;
  // A zero inner diameter is derived from the others, 0.04 - 2 * 0.003, so rounding has to be
  // allowed for.
  EXPECT_FLOAT_EQ(pipe.insideDiameter(), 0.034F);
}

TEST(ModelRecords, ACountBeyondTheRecordIsNotBelieved) {
  // Two cells follow the count, so two codes are read whatever it says.
  EXPECT_EQ(recordAs<BNBCD>({5, 1, 2e9F, 1, 1}).codes, (std::vector{1, 1}));
  EXPECT_TRUE(recordAs<BNBCD>({3, 1, -5}).codes.empty());
  EXPECT_LE(recordAs<MGMASS>({4, 1, 2e9F, 1}).matrix.size(), 78U);
  EXPECT_EQ(recordAs<GCOORD>({3, 1, 2.5F}).z, 0);
}

TEST(ModelRecords, AnIntegerThatARecordCannotTellExactlyIsRefused) {
  Record record;
  EXPECT_TRUE(pack(GNODE{.number = 16777216, .internal = 1}, record));
  // A float holds whole numbers without gaps up to 2^24 = 16777216; one more would be rounded to a
  // different node number.
  EXPECT_FALSE(pack(GNODE{.number = 16777217, .internal = 1}, record));
}

}  // namespace
}  // namespace quandel
