/*
 * Tests how TRSTRS turns stored element stresses into cylindrical and Cartesian axes. A fixture
 * stores result cases and stress definitions; a test adds elements with their points and stress
 * records, runs the transformation and compares the stored records number by number. Messages and
 * RUNOUTCOME are looked at as well, because a record that keeps its axes has to be reported. Order
 * matters within a test: records are changed in place, so a second run starts from what the first
 * one left.
 */
#include "operations/transform/stress_transformation.h"

#include "foundation/messages/run_outcome.h"
#include "operations/transform/element_sets.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// With the origin as P1 these serve as points and as directions alike: onZ as P2 makes the z axis
// the axis of the cylinder.
constexpr std::array<float, 3> origin = {0, 0, 0}, onZ = {0, 0, 1}, onY = {0, 1, 0},
                               againstX = {-1, 0, 0};

Numbers joined(Numbers first, const Numbers& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

// Records are written out in full, their length first: {4, 2, 1, 30} is four numbers long and
// gives definition 2 one code, 30.
class StressesOfASuperelement : public ToolkitData {
 protected:
  // Real results in cases 1 and 4, complex ones in case 3; there is no case 2. Definition 1 has an
  // equivalent stress (code 30) in front of the tensor, definition 2 has no tensor at all.
  StressesOfASuperelement() {
    for (const std::string_view name : {"RVSTRESS", "RVSTRAIN", "RDPOINTS"}) createTable(name);
    // The sixth number marks a complex case: 1 for case 3, 0 for the cases 1 and 4.
    store({{"RDRESREF", {7, 1, 1, 1, 1, 0, 0}},
           {"RDRESREF", {7, 3, 1, 3, 1, 1, 0}},
           {"RDRESREF", {7, 4, 1, 4, 1, 0, 0}},
           {"RDSTRESS", {10, 1, 7, 30, 1, 2, 3, 4, 5, 6}},
           {"RDSTRESS", {4, 2, 1, 30}}});
  }
  // A 4-node shell with one stress point.
  static void addElement(int number, const Numbers& point) {
    // GELMNT1 holds 100 + number beside the internal number; points and stresses go by the
    // internal one. Ten numbers stand in front of the three coordinates, hence the length 13.
    store({{"GELMNT1", {9, 100.0 + number, 1.0 * number, 24, 0, 1, 2, 3, 4}},
           {"RDPOINTS", joined({13, 1, 1.0 * number, 0, 24, 1, 10101, 0, 0, 1}, point)}});
  }
  static void addStresses(int resultCase, int element, int definition, const Numbers& values) {
    // Five numbers come before the values: length, result case, element, alternative of the stress
    // points and definition. Seven values therefore make a length of 12. The alternative 1 has to
    // match that of addElement.
    store({{"RVSTRESS", joined({5.0 + static_cast<double>(values.size()), 1.0 * resultCase,
                                1.0 * element, 1, 1.0 * definition},
                               values)}});
  }
  static Numbers stresses(int resultCase, int element) {
    // The last key stays 1 even after a run has moved the record to another alternative of points,
    // which is its fourth number.
    return storedNumbers("RVSTRESS", {resultCase, element, 1});
  }
  static int toCylinder(int alternatives, int set = 0) {
    // 4 is the highest result case of the fixture. The caller has to give the highest alternative
    // of points in the file, so it rises from one run to the next.
    return TRSTRS(4, alternatives, cylindricalSystem, set, origin, onZ, origin);
  }
};

// The digits of a value name its axes, 12 being the shear of x and y. With y radial and -x
// circumferential, 22 comes first, 11 second, and their shear is -12; the shears with z become 23
// and -13. The 99 of code 30 is dropped, so the length falls from 12 to 11.
TEST_F(StressesOfASuperelement, AreTurnedIntoTheAxesOfACylinder) {
  addElement(1, {0, 3, 1});
  addElement(2, {5, 0, 1});
  addStresses(1, 1, 1, {99, 11, 22, 33, 12, 13, 23});
  addStresses(3, 1, 1, {99, 98, 11, 1, 22, 2, 33, 3, 12, 4, 13, 5, 23, 6});
  addStresses(4, 1, 1, {99, 1, 2, 3, 4, 5, 6});
  addStresses(4, 2, 1, {99, 1, 2, 3, 4, 5, 6});
  store({{"RVSTRAIN", {6, 4, 1, 1, 1, 0.5}}});
  ASSERT_EQ(toCylinder(1), 0) << messages.text();

  // At (0, 3) the radial direction is y and the circumferential one -x.
  EXPECT_EQ(stresses(1, 1), (Numbers{11, 1, 1, 2, 97, 22, 11, 33, -12, 23, -13}));
  // Real and imaginary parts are turned alike: the pair 12, 4 becomes -12, -4. Both numbers of
  // code 30 are gone, which leaves 5 + 12 = 17.
  EXPECT_EQ(stresses(3, 1),
            (Numbers{17, 3, 1, 2, 97, 22, 2, 11, 1, 33, 3, -12, -4, 23, 6, -13, -5}));
  EXPECT_EQ(stresses(4, 1), (Numbers{11, 4, 1, 2, 97, 2, 1, 3, -4, 6, -5})) << "behind a gap";
  // At (5, 0) the radial direction is x itself, so the values stay while points and definition are
  // new.
  EXPECT_EQ(stresses(4, 2), (Numbers{11, 4, 2, 2, 97, 1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(storedNumbers("RDSTRESS", {97, 1, 1}), (Numbers{9, 97, 6, 24, 26, 3, 4, 25, 6}));
  // The axes are stored behind the coordinates: radial (0, 1, 0), circumferential (-1, 0, 0),
  // axial (0, 0, 1). These nine numbers lengthen the record from 13 to 22, and the eighth number
  // goes from 0 to 1.
  EXPECT_EQ(storedNumbers("RDPOINTS", {2, 1, 1}),
            (Numbers{22, 2, 1, 0, 24, 1, 10101, 1, 0, 1, 0, 3, 1, 0, 1, 0, -1, 0, 0, 0, 0, 1}));
  EXPECT_EQ(storedNumbers("RDPOINTS", {1, 1, 1}).size(), 13U) << "the strains have them";
  // No record of element 2 refers to alternative 1 after the run, so its old points are removed.
  EXPECT_EQ(storedNumbers("RDPOINTS", {1, 2, 1}), Numbers{});
  // One record in case 1, one in case 3 and two in case 4 lost the value of code 30.
  EXPECT_TRUE(messages.has("SIGEQU AND SIGP1 TO SIGP3 OF        4 STRESS RECORDS"))
      << messages.text();

  // Back to the global axes: what was there first, and nothing refers to the cylinder any more.
  ASSERT_EQ(TRSTRS(4, 2, cartesianSystem, 0, origin, std::array<float, 3>{1, 0, 0}, onY), 0);
  // The tensor is back, but not the 99 in front of it, which the first run dropped.
  EXPECT_EQ(stresses(1, 1), (Numbers{11, 1, 1, 3, 96, 11, 22, 33, 12, 13, 23}));
  EXPECT_EQ(stresses(4, 2), (Numbers{11, 4, 2, 3, 96, 1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(storedNumbers("RDSTRESS", {97, 1, 1}), Numbers{});
}

// At 45 degrees 10 along x gives 10 * 0.5 = 5 radially, 5 around the axis and a shear of -5. The
// sum of the normal stresses stays 10.
TEST_F(StressesOfASuperelement, KeepTheirInvariantsAtAnyAngle) {
  addElement(1, {1, 1, 0});
  addStresses(1, 1, 1, {0, 10, 0, 0, 0, 0, 0});  // pulled along x, at 45 degrees
  ASSERT_EQ(toCylinder(1), 0);
  const Numbers turned = stresses(1, 1), expected = {5, 5, 0, -5, 0, 0};
  ASSERT_EQ(turned.size(), 11U);
  // The values begin at index 5. Axes at 45 degrees are no exact floats, so the comparison allows
  // for rounding.
  for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_NEAR(turned[5 + i], expected[i], 2e-6);
}

// Elements 1 to 3 fail for a different reason each. Element 4 shows that a good record behind them
// is still turned.
TEST_F(StressesOfASuperelement, WithoutATensorOrPointsAreKeptAndTold) {
  for (const int element : {1, 2, 4}) addElement(element, {0, 3, 1});
  // Element 3 exists, but gets no RDPOINTS record.
  store({{"GELMNT1", {9, 103, 3, 24, 0, 1, 2, 3, 4}}});
  addStresses(1, 1, 2, {99});
  addStresses(1, 2, 1, {99, 1, 2, 3, 4, 5});  // one value is missing
  addStresses(1, 3, 1, {99, 1, 2, 3, 4, 5, 6});
  addStresses(1, 4, 1, {99, 1, 2, 3, 4, 5, 6});
  ASSERT_EQ(toCylinder(1), 0);
  EXPECT_EQ(stresses(1, 1), (Numbers{6, 1, 1, 1, 2, 99}));
  EXPECT_EQ(stresses(1, 2).size(), 11U);
  EXPECT_EQ(stresses(1, 3), (Numbers{12, 1, 3, 1, 1, 99, 1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(stresses(1, 4), (Numbers{11, 1, 4, 2, 97, 2, 1, 3, -4, 6, -5}));
  EXPECT_TRUE(messages.has("They hold no component of the stress tensor.")) << messages.text();
  EXPECT_TRUE(messages.has("Their number of values does not fit their stress points."));
  EXPECT_TRUE(messages.has("Their stress points are not defined."));
  EXPECT_TRUE(messages.has("result case reference      1, internal element        3"));
}

// An equivalent stress has the same value whatever the axes are, so a record with nothing else may
// stay as it is without raising the exit status.
TEST_F(StressesOfASuperelement, ThatAreTheSameInAllAxesAreNoLoss) {
  addElement(1, {0, 3, 1});
  addStresses(1, 1, 2, {99});
  // Cleared first, so that the status checked below comes from this run.
  RUNOUTCOME = {};
  ASSERT_EQ(toCylinder(1), 0);
  EXPECT_EQ(stresses(1, 1), (Numbers{6, 1, 1, 1, 2, 99}));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << messages.text();
}

// The number in the place of the element type does not hinder the turning when points and
// definition are there. The records of a missing element and of a missing case are the two that
// are counted.
TEST_F(StressesOfASuperelement, AreTurnedOrToldWhateverTheirElementIs) {
  constexpr double noType = 66;
  addElement(3, {0, 3, 1});
  store({{"GELMNT1", {9, 101, 1, noType, 0, 1, 2, 3, 4}},
         {"RDPOINTS", {13, 1, 1, 0, noType, 1, 10101, 0, 0, 1, 0, 3, 1}}});
  const Numbers values = {99, 1, 2, 3, 4, 5, 6};
  addStresses(1, 1, 1, values);
  addStresses(1, 2, 1, values);  // there is no such element
  addStresses(2, 3, 1, values);  // and no case 2
  RUNOUTCOME = {};
  ASSERT_EQ(toCylinder(1), 0);
  EXPECT_EQ(stresses(1, 1), (Numbers{11, 1, 1, 2, 97, 2, 1, 3, -4, 6, -5}));
  // The fifth number is the definition; still 1 means that the record was not turned.
  EXPECT_EQ(stresses(1, 2)[4], 1);
  EXPECT_TRUE(messages.has("       2 STRESS RECORDS KEEP THEIR AXES")) << messages.text();
  EXPECT_TRUE(messages.has("result case reference      1, internal element        2"));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

// Axial, bending and shear stresses of a beam are no tensor: nothing of them may go.
TEST_F(StressesOfASuperelement, OfBeamsAreKeptAndCounted) {
  // Definition 3 mixes the tensor codes 1, 4 and 5 with four others, for which a turned record of
  // six components has no room. Definition 5 has code 1 alone.
  store({{"RDSTRESS", {10, 3, 7, 1, 9, 10, 4, 5, 19, 23}}, {"RDSTRESS", {4, 5, 1, 1}}});
  for (const int element : {1, 2, 3}) addElement(element, {0, 3, 1});
  const Numbers ofBeam = {100, 20, 30, 4, 5, 6, 7};
  addStresses(1, 1, 3, ofBeam);
  addStresses(4, 1, 3, ofBeam);
  addStresses(1, 2, 1, {99, 1, 2, 3, 4, 5, 6});
  addStresses(1, 3, 5, {8});  // a bar
  RUNOUTCOME = {};
  ASSERT_EQ(toCylinder(1), 0);
  EXPECT_EQ(stresses(1, 1), joined({12, 1, 1, 1, 3}, ofBeam));
  EXPECT_EQ(stresses(4, 1), joined({12, 4, 1, 1, 3}, ofBeam));
  EXPECT_EQ(stresses(1, 2), (Numbers{11, 1, 2, 2, 97, 2, 1, 3, -4, 6, -5}));
  // At (0, 3) the x direction is circumferential, so the 8 moves from the first place to the
  // second, and the missing components are filled with 0.
  EXPECT_EQ(stresses(1, 3), (Numbers{11, 1, 3, 2, 97, 0, 8, 0, 0, 0, 0}));
  EXPECT_TRUE(messages.has("       2 STRESS RECORDS KEEP THEIR AXES")) << messages.text();
  EXPECT_TRUE(messages.has("bending, shear or torsion stresses of beams"));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

// The codes 1, 2 and 4 alone would be turned, as the next test shows; the two behind them keep the
// whole record as it is.
TEST_F(StressesOfASuperelement, WithMoreThanATensorAreKeptAndCounted) {
  constexpr double sigmx = 7, sigmy = 8;
  store({{"RDSTRESS", {8, 3, 5, 1, 2, 4, sigmx, sigmy}}});
  addElement(1, {0, 3, 1});
  addStresses(1, 1, 3, {1, 2, 3, 4, 5});
  RUNOUTCOME = {};
  ASSERT_EQ(toCylinder(1), 0);
  EXPECT_EQ(stresses(1, 1), (Numbers{10, 1, 1, 1, 3, 1, 2, 3, 4, 5}));
  EXPECT_TRUE(messages.has("such as SIGMX and SIGMY")) << messages.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

// Each element of a large model can have a definition of its own.
TEST_F(StressesOfASuperelement, LeaveTheDefinitionsOfTheFileAlone) {
  const Numbers own96 = {6, 96, 3, 1, 2, 4}, own97 = {6, 97, 3, 1, 2, 4}, own98 = {4, 98, 1, 1};
  store({{"RDSTRESS", own96}, {"RDSTRESS", own97}, {"RDSTRESS", own98}});
  addElement(1, {0, 3, 1});
  addStresses(1, 1, 97, {11, 22, 12});
  ASSERT_EQ(toCylinder(1), 0);
  // 96 to 98 are taken by the file, so the new definition is 99. Three values become six, with 0
  // for what definition 97 does not have.
  EXPECT_EQ(stresses(1, 1), (Numbers{11, 1, 1, 2, 99, 22, 11, 0, -12, 0, 0}));
  EXPECT_EQ(storedNumbers("RDSTRESS", {99, 1, 1}), (Numbers{9, 99, 6, 24, 26, 3, 4, 25, 6}));
  ASSERT_EQ(toCylinder(2), 0);
  EXPECT_EQ(stresses(1, 1)[4], 99) << "the one that is there already";

  ASSERT_EQ(TRSTRS(4, 3, cartesianSystem, 0, origin, std::array<float, 3>{1, 0, 0}, onY), 0);
  // 99 is still taken when this run needs a number, so it uses 100, and 99 is removed afterwards.
  EXPECT_EQ(stresses(1, 1), (Numbers{11, 1, 1, 2, 100, 11, 22, 0, 12, 0, 0}));
  EXPECT_EQ(storedNumbers("RDSTRESS", {99, 1, 1}), Numbers{}) << "nothing refers to it any more";
  for (const Numbers& own : {own96, own97, own98})
    EXPECT_EQ(storedNumbers("RDSTRESS", {static_cast<int>(own[1]), 1, 1}), own);
}

// Twice the numbers each time would soon fill the disk with the table of all elements.
TEST_F(StressesOfASuperelement, TakeFreeAlternativesWhenTheyWereTurnedBefore) {
  addElement(1, {0, 3, 1});
  addElement(2, {0, 3, 1});
  store({{"RDPOINTS", {13, 3, 2, 0, 24, 1, 10101, 0, 0, 1, 0, 3, 1}}});
  addStresses(1, 1, 1, {0, 1, 2, 3, 4, 5, 6});
  store({{"RVSTRESS", {12, 1, 2, 3, 1, 0, 1, 2, 3, 4, 5, 6}}});
  const auto alternatives = [] { return Numbers{stresses(1, 1)[3], stresses(1, 2)[3]}; };
  ASSERT_EQ(toCylinder(3), 0);
  // Numbered behind the highest alternative 3: 1 + 3 = 4 and 3 + 3 = 6.
  EXPECT_EQ(alternatives(), (Numbers{4, 6}));
  ASSERT_EQ(toCylinder(6), 0);
  // Numbering on behind 6 would have given 10 and 12.
  EXPECT_EQ(alternatives(), (Numbers{5, 7})) << "1 to 3 are those of other files";
  ASSERT_EQ(toCylinder(7), 0);
  EXPECT_EQ(alternatives(), (Numbers{4, 6}));
  // Three runs into the same cylinder give the values of one: the second and third find the
  // stresses in these axes already.
  EXPECT_EQ(stresses(1, 2), (Numbers{11, 1, 2, 6, 97, 2, 1, 3, -4, 6, -5}));
}

TEST_F(StressesOfASuperelement, OfOneElementSetAreTurnedAlone) {
  for (const int element : {1, 2, 3}) {
    addElement(element, {0, 3, 1});
    addStresses(1, element, 1, {0, 1, 2, 3, 4, 5, 6});
  }
  // Set 1 is one of nodes. Set 2 has two records, an element twice and one that does not exist.
  store({{"GSETMEMB", {6, 1, 1, 1, 0, 2}},
         {"GSETMEMB", {9, 2, 1, 2, 0, 3, 77, 3, 0}},
         {"GSETMEMB", {6, 2, 2, 2, 0, 1}}});
  int set = 0, element = 0;
  EXPECT_EQ(TRSETS("       1", set, 0, element), noSet);
  ASSERT_EQ(TRSETS("       2", set, 0, element), 0) << "named by its number";
  EXPECT_EQ(set, 2);
  // Members are counted from 1 across both records, without the 0 that ends the first: 3, 77, 3,
  // 1. The fourth is therefore element 1, and 5 lies behind the end.
  EXPECT_EQ(TRSETS("", set, 4, element), 0);
  EXPECT_EQ(element, 1);
  EXPECT_EQ(TRSETS("", set, 2, element), 0) << "back to the first record";
  EXPECT_EQ(element, 77);
  EXPECT_EQ(TRSETS("", set, 5, element), endOfSet);

  ASSERT_EQ(toCylinder(1, set), 0);
  const auto definition = [](int number) { return stresses(1, number)[4]; };
  // Element 3 is turned once though the set names it twice, the missing 77 does no harm, and
  // element 2 is not in the set.
  EXPECT_EQ((Numbers{definition(1), definition(2), definition(3)}), (Numbers{97, 1, 97}));

  // All of them: definition 97 belongs to no record any more.
  ASSERT_EQ(TRSTRS(4, 2, cartesianSystem, 0, origin, onY, againstX), 0);
  EXPECT_EQ(stresses(1, 1), (Numbers{11, 1, 1, 4, 96, 2, 1, 3, -4, 6, -5}));
  EXPECT_EQ(stresses(1, 2), (Numbers{11, 1, 2, 3, 96, 2, 1, 3, -4, 6, -5}));
}

// Definition 8 is not stored. Without it the meaning of the six values is unknown, and the run
// ends with -1 instead of keeping the record.
TEST_F(StressesOfASuperelement, WithAMissingDefinitionEndTheTransformation) {
  addElement(5, {0, 3, 1});
  addStresses(1, 5, 8, {1, 2, 3, 4, 5, 6});
  EXPECT_EQ(toCylinder(1), -1);
  EXPECT_TRUE(messages.has("ERROR READING CARD: RDSTRESS IN S/R FVSTRS.")) << messages.text();
  EXPECT_TRUE(messages.has("INTERNAL ELEMENT:      5, ERROR STATUS=  -1"));
}

}  // namespace
}  // namespace quandel
