/*
 * Runs the READ command on small old results files and compares what the working file then holds
 * with expected records. A test takes a sound superelement block, changes words or whole groups in
 * it, writes it to OLD.RES through the fixture, runs the command and looks at the status, the
 * printed text and the stored records. The tests cover whole translations, damaged files, model
 * and load files that lie beside the results, and hierarchies of several superelements. Expected
 * records and word positions are written for exactly this sample block, so a change to the block
 * must be carried into the tables that refer to it.
 */
#include <cmath>
#include <limits>
#include <numeric>

#include "testing/file_commands.h"
#include "testing/old_results_file.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// Gives from, from + 1 and so on, count numbers in all. Running numbers let a misplaced value show
// where it was taken from: if 28 stands where 19 is expected, the reader was 9 words too far. The
// count must not be negative, as it becomes an unsigned size.
Numbers counting(int from, int count) {
  Numbers numbers(static_cast<std::size_t>(count));
  std::iota(numbers.begin(), numbers.end(), static_cast<float>(from));
  return numbers;
}
// Joins two lists, so that a group can be written as a head, its values and a tail in one
// expression. The left side is a copy, and the operands stay as they are.
Numbers operator+(Numbers first, const Numbers& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

// A number from the environment, for longer runs.
std::uint32_t seed(const char* name, std::uint32_t usual) {
  // An unset variable gives the usual number. Text that does not start with a number gives 0
  // through atoi, which for a count of rounds means that the loop does not run.
  const char* given = std::getenv(name);
  return given == nullptr ? usual : static_cast<std::uint32_t>(std::atoi(given));
}

// Four nodes of a square, with a beam along one side, a shell and a truss; a static result case and
// two complex ones at 0.5 and 1 Hz.
OldResultsBlock squareWithBeam() {
  // Group 2 holds counts that the other groups are read by: word 1 the stress entries of group 36,
  // word 3 the element entries of group 10, word 11 the combinations of group 16 and word 12 the
  // load cases of group 15, all counted from 0. Whoever adds an entry to one of those groups must
  // raise its count here as well.
  OldResultsBlock block;
  block.type = 12;
  // Group 6 is a run of element types with their nodes, without lengths: 15 takes 2 nodes, 24
  // takes 4 and 10 takes 2, so the type alone tells where the next element starts. Groups 10 and
  // 12 do carry lengths, which count themselves: 5, 2, 7, 8, 9 is an entry of 5 words for element
  // 2. Group 17 is empty on purpose, for the message about it.
  block.integers = {
      {2, {0, 2, 0, 1, 0, 0, 0, 0, 0, 0, 0, 2, 2}},
      {3, {11, 12, 13, 14}},
      {4, {101, 102, 103}},
      {5, {1, 2, 3}},
      {6, {15, 1, 2, 24, 1, 2, 3, 4, 10, 1, 3}},
      {9, {7, 0, 1, 8, 2, 2}},
      {10, {3, 1, 7}},
      {12, {5, 2, 7, 8, 9, 3, 1, 99}},
      {17, {}},
  };
  // A list of result case values: its length with itself, 4, then a run of 2 values, 0.5 and 1.
  // Groups 30, 35 and 36 each carry this list in front of their results.
  const Numbers frequencies = {4, 2, 0.5F, 1};
  // Results follow case by case, and a complex case takes twice the words of the static one. Group
  // 30 has 6 components, so 6 + 12 + 12 words; group 35 has 3 points of 6 forces, so 18 * 5; group
  // 36 has 10 points of 3 stresses and 1 of the truss, so 31 * 5. The factor 5 is 1 static case
  // and 2 complex ones of 2 parts each.
  block.reals = {
      {7, {0, 0, 0, 0, 10, 0, 0, 10, 10, 0, 0, 10, 0}},
      {11, Numbers{2, 18, 7, 0, 1} + counting(21, 12) + Numbers{0.5F, 0.02F, 16, 8, 0, 13} +
               counting(0, 12)},
      {13, {1, 7, 0.012F}},
      {14, {0, 1, 1, 0, 0, 0, 0, 1, 0, -1, 0, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
      {15, {26, 1,    1, 1.0F, 1, 2, 1,    2, 3, 4, 5, 6,          // load case 1
            2,  2.0F, 4, 0,    7, 0, 2.5F, 5, 1, 0, 0, 0, 0, 1}},  // load case 2
      {16, {1.5F, -1, 0, 0}},
      {18, {1, 2, 3, 4, 5}},
      {20, {1, 6, 90, 4, 2.5F, 8}},
      {30, Numbers{0, 0, 0, 2, 0, 2, 1} + counting(1, 9) + Numbers{2, 0, 0, 0, 1, 0, 0, 0, 1} +
               frequencies + counting(1, 6 + 12 + 12)},
      {34, {1, 2, 3, 4}},
      {35, Numbers{0, 1, 3, 0, 0, 0, 6} + frequencies + counting(1, 18 * 5)},
      {36, Numbers{0, 2, 24, 2, 10} + counting(1, 30 + 9) + Numbers{3, 0, 3, 10, 0, 1, 5, 6, 7, 1} +
               frequencies + counting(1, 31 * 5)},
  };
  return block;
}

// The common ground of the tests: OLD.RES is written by writeFile and read by read, so a test that
// calls writeFile again replaces the file that the next read sees.
class OldResults : public FileCommands {
 protected:
  // The two words FORMATTED are the forms of the model and the load file, not of the results file,
  // whose form is part of the command's name. The last words select the superelements and may be a
  // list such as "1 2 END". The status is 0, or -1 when the command failed.
  int read(const std::string& form = "FORMATTED", const std::string& which = "ALL") {
    return run("READ RES-" + form + " ' ' OLD ' ' FORMATTED FORMATTED " + which);
  }
  // A file of one superelement.
  static void writeFile(const OldResultsBlock& block, bool isFormatted = true) {
    // The hierarchy must come first, as it opens the file. Behind its two leading words stands one
    // entry, 0, 1, 0: reference 1 with a path of length 0, which makes it the top. That is why the
    // tests look for the results in superelement 1.
    OldResultsText file(isFormatted);
    file.integers(100, {0, 0, 0, 1, 0});
    file.block(block);
    write("OLD.RES", file.text);
  }
};

TEST_F(OldResults, AModelWithItsResultsIsTranslated) {
  // Both forms must lead to the same records, so the whole table is checked for each of them.
  for (const bool isFormatted : {true, false}) {
    writeFile(squareWithBeam(), isFormatted);
    ASSERT_EQ(read(isFormatted ? "FORMATTED" : "UNFORMATTED"), 0) << output.text();
    EXPECT_TRUE(output.has("SUPERELEMENT TYPE       12 IS TRANSLATED.")) << output.text();
    EXPECT_TRUE(output.has("UNKNOWN BEAM CROSS-SECTION TYPE NO:     13 ENCOUNTERED."));
    EXPECT_TRUE(output.has("DATA GROUP 34 IS IGNORED."));
    EXPECT_TRUE(output.has("DATA GROUP 17 IS EMPTY."));
    EXPECT_TRUE(output.has("1 NEGATIVE FACTORS OF LOAD CASES ARE IGNORED."));

    // The frequencies are stored as angular ones: 0.5 Hz becomes 2 * pi * 0.5 = pi, and 1 Hz
    // becomes 2 * pi. The direction of 90 degrees from group 20 is stored as pi / 2.
    const float pi = 3.14159265F;
    // Each record starts with its own length, which counts itself, and an empty list says that no
    // such record may exist. Second combinations are such a case: their factors are 0, and the
    // negative factor of the first one is left out. The pipe shows a derived value, the inner
    // diameter 0.5 - 2 * 0.02 = 0.46. RVFORCES of case 3 starts at 55, behind 18 static and 36
    // complex values.
    const struct {
      std::string_view name;
      std::initializer_list<int> references;
      Numbers numbers;
    } records[] = {
        {"IDENT", {1}, {4, 1, 12, 0}},
        {"HIERARCH", {1}, {8, 1, 12, 1, 1, 0, 0, 0}},
        {"GNODE", {4}, {5, 14, 4, 0, 0}},
        {"GCOORD", {4}, {5, 4, 0, 10, 0}},
        {"GELMNT1", {2}, {9, 102, 2, 24, 0, 1, 2, 3, 4}},
        {"GELREF1", {1}, {13, 1, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0}},
        {"GELREF1", {2}, {16, 2, 0, 0, 0, 0, 0, 0, 0, -1, 0, 0, 0, 7, 8, 9}},
        {"GBEAMG", {1}, Numbers{17, 7, 0} + counting(21, 12) + Numbers{0, 0}},
        {"GBEAMG", {2}, {}},
        {"GPIPE", {1}, {7, 7, 0.46F, 0.5F, 0.02F, 1, 1}},
        {"GELTH", {7}, {3, 7, 0.012F}},
        {"RDRESREF", {1}, {7, 1, 1, 7, 0, 0, 0}},
        {"RDRESREF", {2}, {16, 2, 1, 8, 2, 1, 3, 7, 1, pi, 5, 1, pi / 2, 6, 1, 2.5F}},
        {"RDRESREF", {3}, {16, 3, 1, 8, 2, 1, 3, 7, 2, 2 * pi, 5, 1, pi / 2, 6, 1, 2.5F}},
        {"RDPOINTS", {1, 1}, {30, 1, 1, 15, 15, 3, 10103, 1, 0, 1, 0, 0, 0, 2,  5,
                              0,  0, 3, 10, 0,  0, 1,     0, 0, 0, 0, 1, 0, -1, 0}},
        {"RDIELCOR", {15}, {8, 15, 0, 0, 0, -1, 0, 1}},
        {"BELOAD1", {1, 1}, {16, 1, 1, 0, 0, 1, 1, 2, 6, 0, 1, -3, 2, 4, -6, 5}},
        {"RBLODCMB", {1}, {7, 1, 0, 1, 1, 1.5F, 0}},
        {"RBLODCMB", {2}, {}},
        {"RVNODDIS", {1, 1}, {7, 1, 1, 2, 0, 1, 2}},
        {"RVNODDIS", {2, 2}, {9, 2, 2, 2, 1, 11, 12, 13, 14}},
        {"RVNODDIS", {3, 4}, {7, 3, 4, 1, 0, 29, 30}},
        {"RDNODRES", {2}, {5, 2, 2, 1, 2}},
        {"BNTRCOS", {2}, Numbers{11, 2} + counting(1, 9)},
        {"BNDOF", {2}, {4, 2, 2, 2}},
        {"RVFORCES", {1, 1}, Numbers{23, 1, 1, 1, 15} + counting(1, 18)},
        {"RVFORCES", {3, 1}, Numbers{41, 3, 1, 1, 15} + counting(55, 36)},
        {"RDFORCES", {15}, {9, 15, 6, 1, 2, 3, 10, 11, 12}},
        {"RDSTRESS", {24}, {6, 24, 3, 1, 2, 4}},
        {"RDIELCOR", {24}, {11, 24, 0, -1, 1, -1, 0, 1, -1, 0, 1}},
        // Ten points on a grid of 2 x 3 x 3 places; the old file's order is 1 3 9 7 5 2 4 10 8 6.
        {"RDPOINTS",
         {1, 2},
         Numbers{66, 1,  2,  24, 24, 10, 20303, 1,  0,  1,  1, 2,  3,  -1, 2,  7,  8,  9,  -1,
                 3,  25, 26, 27, -1, 4,  19,    20, 21, -1, 5, 13, 14, 15, 6,  4,  5,  6,  -1,
                 7,  10, 11, 12, -1, 8,  28,    29, 30, -1, 9, 22, 23, 24, -1, 10, 16, 17, 18} +
             counting(31, 9)},
        {"RVSTRESS", {1, 2}, {35, 1,  2, 1, 24, 1,  2,  3,  7,  8,  9,  25, 26, 27, 19, 20, 21, 13,
                              14, 15, 4, 5, 6,  10, 11, 12, 28, 29, 30, 22, 23, 24, 16, 17, 18}},
        {"RVSTRESS", {1, 3}, {6, 1, 3, 1, 10, 31}},
        {"RVSTRESS", {3, 3}, {7, 3, 3, 1, 10, 154, 155}},
    };
    // The last stress of the truss shows how far the reader has come: 31 + 62 + 62 = 155 words, so
    // case 3 ends with 154 and 155.
    for (const auto& record : records) {
      const Numbers found = stored(1, record.name, record.references);
      const std::string which =
          std::string(record.name) + " " + std::to_string(*record.references.begin());
      // The sizes must agree before the loop, which uses the index for both lists. For a record
      // that must be missing both are 0, and the loop does nothing.
      ASSERT_EQ(found.size(), record.numbers.size()) << which;
      for (std::size_t i = 0; i < found.size(); ++i)
        EXPECT_FLOAT_EQ(found[i], record.numbers[i]) << which << " number " << i + 1;
    }

    // A force at a point: a hundredth of the beam is loaded, with ten times the force.
    const std::vector<double> forces = storedNumbers("BELOAD1", {2, 1, 0});
    // Two records stand one behind the other, 16 and 22 numbers long. The beam is 10 long and the
    // force stands at 4, so the load leaves 3.95 free at one end and 5.95 at the other and covers
    // 0.1. The force of 7 becomes 70 per length, as 70 * 0.1 = 7. The second load is complex, with
    // 6 more numbers for its imaginary part.
    const Numbers expected = {16, 2, 2,  0,  0, 1, 3.95F, 5.95F, 6, 0,     0,     0, 70,
                              0,  0, 70, 22, 2, 2, 1,     0,     1, 4.95F, 4.95F, 6, 0,
                              10, 0, 0,  10, 0, 0, 0,     -10,   0, 0,     -10,   0};
    // A wrong number of records ends the test here, before the loop reads past the end of the
    // shorter list.
    ASSERT_EQ(forces.size(), expected.size());
    for (std::size_t i = 0; i < forces.size(); ++i)
      EXPECT_FLOAT_EQ(float(forces[i]), expected[i]) << i;
  }
}

TEST_F(OldResults, EverySectionHasItsRecord) {
  // The type's own values are 2, 3, 4 and so on; 1 stands for the factors of shear areas.
  const struct {
    // The name is that of the record, and the place in the table is the section type in the old
    // file: the first entry is type 1. Entries must therefore keep their order.
    std::string_view name;
    int ownValues;
    Numbers numbers;  // behind the geometry number
  } sections[] = {
      {"GPIPE", 2, {2 - 2 * 3, 2, 3, 1, 1}},        {"GIORH", 6, {2, 3, 4, 5, 6, 7, 1, 1}},
      {"GUSYI", 8, {2, 3, 4, 5, 6, 7, 8, 9, 1, 1}}, {"GBARM", 3, {2, 3, 4, 1, 1}},
      {"GCHAN", 5, {2, 3, 4, 5, 1, 1, 0, 6}},       {"GBOX", 5, {2, 3, 4, 5, 6, 1, 1}},
      {"GTONP", 6, {2, 3, 4, 5, 6, 7, 1, 1}},       {"GDOBO", 5, {2, 3, 4, 5, 6, 1, 1}},
      {"GLSEC", 5, {2, 3, 4, 5, 1, 1, 6}},          {"GIORHR", 8, {2, 3, 4, 5, 6, 7, 1, 1, 8, 9}},
      {"GCHANR", 6, {2, 3, 4, 5, 1, 1, 0, 6, 7}},   {"GLSECR", 6, {2, 3, 4, 5, 1, 1, 6, 7}},
  };
  // Only group 11 is replaced. Element 1 still refers to geometry 7, which is none of the sections
  // written here, and the translation is expected to succeed all the same.
  OldResultsBlock block = squareWithBeam();
  // The number of sections, which must equal the number of table entries.
  Numbers words = {12};
  float type = 0;
  for (const auto& section : sections) {
    ++type;
    // A section has 4 words in front, 12 common values and its own ones, and its first word is the
    // sum: type 1 with 2 own values has 18 words. Its geometry number is 30 plus the type.
    words = words + Numbers{16.0F + section.ownValues, 30 + type, 0, type} + counting(21, 12) +
            counting(2, section.ownValues);
  }
  block.reals[11] = words;
  writeFile(block);
  ASSERT_EQ(read(), 0) << output.text();
  // Counted up in step with the type above, so that the first section is looked for with geometry
  // 31 and the last with 42.
  int geometry = 30;
  for (const auto& section : sections) {
    ++geometry;
    // Every name occurs once in the table, so each record is the first of its name. The length is
    // that of the listed numbers plus 2, for the length itself and the geometry number.
    EXPECT_EQ(stored(1, section.name, {1}),
              Numbers({2.0F + section.numbers.size(), float(geometry)}) + section.numbers)
        << section.name;
  }
}

TEST_F(OldResults, ComplexLoadsKeepBothParts) {
  OldResultsBlock block = squareWithBeam();
  // A code that ends in .5 marks a complex load. The line load 1.5 has two distances and 12
  // values, the point load 2.5 has one distance and 6 values, and the 0 at the end says that load
  // case 2 has no loads. With the three words in front this makes the 27 words that the group
  // starts with.
  block.reals[15] = Numbers{27, 1, 2, 1.5F, 0.25F, 0.5F} + counting(1, 12) + Numbers{2.5F, 5} +
                    counting(1, 6) + Numbers{0};
  writeFile(block);
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_FALSE(stored(1, "BELOAD1", {1, 1}).empty());
  const std::vector<double> loads = storedNumbers("BELOAD1", {1, 1, 0});
  // Two complex records of 22 numbers each, whose loads start at place 10. The second one's
  // therefore start at 22 + 10 = 32.
  ASSERT_EQ(loads.size(), 44U);
  // The beam's y and z axis are the global z and -y.
  const std::vector<double> line = {1, -3, 2, 4, -6, 5, 7, -9, 8, 10, -12, 11},
                            point = {10, -30, 20, 10, -30, 20, 40, -60, 50, 40, -60, 50};
  EXPECT_EQ(std::vector(loads.begin() + 10, loads.begin() + 22), line);
  for (std::size_t i = 0; i < point.size(); ++i) EXPECT_FLOAT_EQ(float(loads[32 + i]), point[i]);
}

TEST_F(OldResults, TheWorkingFileIsWrittenAndOpenedAgain) {
  write("R1.KIF", card("IDENT", {1, 5, 3, 0}) + card("GCOORD", {1, 4, 0, 0}) + endCard());
  writeFile(squareWithBeam());
  // With and without a model in the working file the outcome must be the same. The model of R1 has
  // type 5, so a HIERARCH record with type 12 shows that it was replaced.
  for (const bool hadModel : {false, true}) {
    ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
    if (hadModel) {
      ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
    }
    ASSERT_EQ(read(), 0) << output.text();
    ASSERT_EQ(run("WRITE KIF ' ' A ALL"), 0) << output.text();
    // Opening the file again makes the checks below use what was written to it, not what was still
    // in memory.
    ASSERT_EQ(run("OPEN KIN ' ' W OLD"), 0);
    EXPECT_EQ(stored(1, "HIERARCH", {1}), (Numbers{8, 1, 12, 1, 1, 0, 0, 0})) << hadModel;
    EXPECT_EQ(stored(1, "GCOORD", {2}), (Numbers{5, 2, 10, 0, 0}));
    EXPECT_EQ(stored(1, "RVNODDIS", {1, 1}), (Numbers{7, 1, 1, 2, 0, 1, 2}));
    ASSERT_EQ(run("WRITE KIF ' ' B ALL"), 0) << output.text();
    // Only the sizes are compared, so this finds records that were lost or added between the two
    // writings, but no changed values.
    EXPECT_EQ(TemporaryFolder::read("A.KIF").size(), TemporaryFolder::read("B.KIF").size());

    // A new working file makes sure that the results below come from A.KIF alone.
    ASSERT_EQ(run("OPEN KIN ' ' V NEW"), 0);
    ASSERT_EQ(run("READ KIF ' ' A ALL"), 0) << output.text();
    EXPECT_EQ(stored(1, "RVSTRESS", {3, 3}), (Numbers{7, 3, 3, 1, 10, 154, 155})) << output.text();
    EXPECT_EQ(stored(1, "RVNODDIS", {3, 4}), (Numbers{7, 3, 4, 1, 0, 29, 30}));
  }
}

// --- damaged files --------------------------------------------------------------------------

TEST_F(OldResults, DamagedGroupsEndTheTranslationWithAMessage) {
  // A model of one node at x = 4. It is read again before each damaged file, and must still be
  // there after the failed command.
  write("R1.KIF", card("IDENT", {1, 5, 3, 0}) + card("GCOORD", {1, 4, 0, 0}) + endCard());
  // The places count from 0 in the groups of the sample block. In group 36, for example, 5 words
  // in front, 30 coordinates and 9 direction cosines put the number of components at word 44.
  // 16777217 is 2^24 + 1, the first whole number that a float cannot hold, and so cannot stand in
  // a record.
  const struct {
    std::string what;
    int group;
    std::size_t word;  // of its data, from 0
    double value;
    std::string message;
  } cases[] = {
      {"more element entries than there are", 2, 3, 2000000000, "DATA GROUP 10:"},
      {"more stress entries", 2, 1, 3, "DATA GROUP 36:"},
      {"more load cases", 2, 12, 3, "DATA GROUP 15:"},
      {"more combinations", 2, 11, 2000000000, "DATA GROUP 16:"},
      {"a number that no record can hold", 3, 0, 16777217, "IS TOO LARGE."},
      {"an unknown element type", 6, 0, 4711, "ELEMENT TYPE 4711 IS NOT KNOWN."},
      {"an element with more nodes", 6, 0, 24, "DATA GROUP 6:"},
      {"result cases without end", 9, 2, 2000000000, "DATA GROUP 9:"},
      {"a negative number of result cases", 9, 2, -1, "DATA GROUP 9:"},
      {"an entry of 0 words", 10, 0, 0, "DATA GROUP 10:"},
      {"an entry of 0 words", 12, 0, 0, "DATA GROUP 12:"},
      {"an element that is not there", 12, 1, 1000000000, "FOR ELEMENT 1000000000"},
      {"a section of 0 words", 11, 1, 0, "DATA GROUP 11:"},
      {"a section without its own values", 11, 4, 2, "SECTION 1 HAS TOO FEW WORDS."},
      {"a billion thicknesses", 13, 0, 1e9, "DATA GROUP 13:"},
      {"axes of an element that is not there", 14, 1, 9, "ELEMENT 9 HAS NO TWO NODES."},
      {"loads of 0 words", 15, 0, 0, "DATA GROUP 15:"},
      {"loads of an element without axes", 15, 1, 2, "ELEMENT 2 HAS LOADS BUT NO AXES."},
      {"an unknown load code", 15, 3, 3, "UNKNOWN CODE 3"},
      {"a million loads", 15, 2, 1e6, "DATA GROUP 15:"},
      {"a direction without words", 20, 1, 3, "DATA GROUP 20:"},
      {"a height of 0 words", 20, 3, 0, "DATA GROUP 20:"},
      {"an unknown result case", 20, 5, 3, "RESULT CASE 3 IS NOT KNOWN."},
      {"seven components", 30, 3, 7, "NODE 1 HAS 7 COMPONENTS."},
      {"axes with an illegal number", 30, 5, 3e9, "NODE 2 HAS AXES"},
      {"no run of values", 30, 26, 0, "THE LIST OF RESULT CASE VALUES IS TOO SHORT."},
      {"a run longer than the list", 30, 26, 1, "THE LIST OF RESULT CASE VALUES IS TOO SHORT."},
      {"an empty list of values", 30, 25, 0, "DATA GROUP 30:"},
      {"a billion points", 35, 2, 1e9, "DATA GROUP 35:"},
      {"forces of an element that is not there", 35, 1, 0, "FORCES OF ELEMENT 0"},
      {"stresses of an unknown type", 36, 2, 15, "OF ELEMENT TYPE 15 ARE NOT KNOWN."},
      {"an unknown kind of axes", 36, 3, 3, "THE STRESS POINTS OF ELEMENT 2 ARE ILLEGAL."},
      {"a negative number of points", 36, 4, -10, "DATA GROUP 36:"},
      {"components that fit no type", 36, 44, 4, "4 STRESS COMPONENTS OF ELEMENT TYPE 24"},
  };
  for (const auto& damaged : cases) {
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    OldResultsBlock block = squareWithBeam();
    // A group is either in the integer or in the real map, and the number tells which. Values such
    // as 3e9 do not fit an int, so they may be used for real groups only. With at, a place outside
    // the group fails the test instead of damaging nothing.
    if (block.integers.contains(damaged.group)) {
      block.integers[damaged.group].at(damaged.word) = static_cast<int>(damaged.value);
    } else {
      block.reals[damaged.group].at(damaged.word) = static_cast<float>(damaged.value);
    }
    writeFile(block);
    EXPECT_EQ(read(), -1) << damaged.what;
    EXPECT_TRUE(output.has("ERROR: THE OLD RESULTS FILE CANNOT BE TRANSLATED.")) << damaged.what;
    EXPECT_TRUE(output.has(damaged.message)) << damaged.what << "\n" << output.text();
    // The failed command has left the former model as it was: node 1 is still at x = 4, not at the
    // sample's 0.
    EXPECT_EQ(stored(1, "GCOORD", {1}), (Numbers{5, 1, 4, 0, 0})) << damaged.what;
  }
}

// Words of all kinds in all places, and files that end too early: the command ends in order, and
// the next one works.
TEST_F(OldResults, NoDamageDoesMoreThanEndTheCommand) {
  const OldResultsBlock sound = squareWithBeam();
  // Kept as double, since float cannot hold 2147483647 and int is needed for the integer groups.
  // Each value fits an int, so the conversion below is defined.
  constexpr double wrong[] = {0, 1, 2, 3, 15, 24, -1, -7, 1000, 2147483647, -2147483648.0};
  // The same seed gives the same files in each run. The state goes on from round to round, so a
  // failure in round 57 is repeated by running the rounds before it too, not by seeding with 57.
  std::uint32_t random = seed("QUANDEL_SEED", 1);
  const auto draw = [&](std::size_t choices) {
    // The product wraps at 32 bits, as unsigned numbers do. The lowest bits of such a generator
    // repeat after a few steps, so the lowest 8 are dropped before the remainder is taken.
    random = random * 1664525U + 1013904223U;
    return static_cast<std::size_t>(random >> 8) % choices;
  };
  for (int round = 0; round < static_cast<int>(seed("QUANDEL_ROUNDS", 100)); ++round) {
    OldResultsBlock block = sound;
    for (std::size_t changes = 1 + draw(2); changes > 0; --changes) {
      const double value = wrong[draw(std::size(wrong))];
      // Places beyond the group's end wrap around by the remainder: place 45 in group 3 with 4
      // words becomes word 1. Short groups are thus hit in all their words.
      const std::size_t place = draw(60);  // the words in front tell what follows
      if (draw(2) == 0) {
        auto group =
            std::next(block.integers.begin(), static_cast<int>(draw(block.integers.size())));
        // Group 17 has no words, and a remainder by 0 is not defined. The real groups of the
        // sample all have words and need no such question.
        if (!group->second.empty())
          group->second[place % group->second.size()] = static_cast<int>(value);
      } else {
        auto group = std::next(block.reals.begin(), static_cast<int>(draw(block.reals.size())));
        group->second[place % group->second.size()] = static_cast<float>(value);
      }
    }
    writeFile(block);
    // One file in eight is also cut. The new size is below the old one, so at least one byte is
    // missing, and it may be 0.
    if (draw(8) == 0)
      std::filesystem::resize_file("OLD.RES", draw(std::filesystem::file_size("OLD.RES")));
    const int status = read();
    EXPECT_TRUE(status == 0 || status == -1) << round << "\n" << output.text();
    // Success or failure, the unit of the file must be closed, or the next command would find it
    // in use.
    EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceRead));
    // The status and the text must agree: a failure names an error, and a success prints none.
    EXPECT_EQ(output.has("ERROR"), status != 0) << round << "\n" << output.text();
  }
  writeFile(sound);
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_EQ(stored(1, "RVSTRESS", {3, 3}), (Numbers{7, 3, 3, 1, 10, 154, 155}));
}

TEST_F(OldResults, ElementsWithoutAPlaceForTheirStressesAreLeftOut) {
  OldResultsBlock block = squareWithBeam();
  block.integers[2][1] = 2;
  const Numbers frequencies = {4, 2, 0.5F, 1};
  // A solid with three points, which has none in the working file, in front of the truss.
  block.reals[36] = Numbers{0, 1, 20, 0, 3} + counting(1, 9) +
                    Numbers{6, 0, 3, 10, 0, 1, 5, 6, 7, 1} + frequencies + counting(1, 19 * 5);
  writeFile(block);
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("SKIPPED INT. ELEMENT      1, TYPE:  20")) << output.text();
  EXPECT_TRUE(stored(1, "RVSTRESS", {1, 1}).empty());
  EXPECT_EQ(stored(1, "RVSTRESS", {1, 3}), (Numbers{6, 1, 3, 1, 10, 19}));
  EXPECT_EQ(stored(1, "RVSTRESS", {2, 3}), (Numbers{7, 2, 3, 1, 10, 56, 57}));

  // Word 2 is the type of the first entry. An unknown one ends the translation, while the solid
  // above was only left out.
  block.reals[36].at(2) = 31;  // a type whose points nothing describes
  writeFile(block);
  EXPECT_EQ(read(), -1);
  EXPECT_TRUE(output.has("UNKNOWN ELEMENT TYPE :        31")) << output.text();
}

TEST_F(OldResults, AxesOfStressPointsGoWithTheirPoints) {
  OldResultsBlock block = squareWithBeam();
  // Kind 1 gives each point axes of its own, 9 numbers, so 36 for the 4 points. They start at 101
  // to stand apart from the coordinates. Each case has 4 * 3 + 1 = 13 stresses.
  block.reals[36] = Numbers{0, 2, 8, 1, 4} + counting(1, 12) + counting(101, 36) +
                    Numbers{3, 0, 3, 10, 0, 1, 5, 6, 7, 1, 4, 2, 0.5F, 1} + counting(1, 13 * 5);
  writeFile(block);
  ASSERT_EQ(read(), 0) << output.text();
  // The old file's points 1 2 3 4 stand at the places 1 2 4 3.
  EXPECT_EQ(stored(1, "RVSTRESS", {1, 2}),
            (Numbers{17, 1, 2, 1, 8, 1, 2, 3, 4, 5, 6, 10, 11, 12, 7, 8, 9}));
  const Numbers points = stored(1, "RDPOINTS", {1, 2});
  // 9 words in front, then 4 points with a number and 3 coordinates each, then 4 times 9 direction
  // cosines.
  ASSERT_EQ(points.size(), 9U + 16 + 36);
  // The axes of the old points 3 and 4 change places with them: those of point 4 start at 101 + 27
  // = 128, those of point 3 at 101 + 18 = 119.
  EXPECT_EQ(Numbers(points.end() - 36, points.end()),
            counting(101, 18) + counting(128, 9) + counting(119, 9));
}

TEST_F(OldResults, SolidsOfOneTypeMayHaveDifferentNumbersOfStressPoints) {
  OldResultsBlock block = squareWithBeam();
  // Element 2 has 8 points and element 3 has 27, both of type 20 with 6 stresses at a point. That
  // makes 48 + 162 words for the static case.
  block.reals[36] = Numbers{0, 2, 20, 0, 8} + counting(1, 24) + Numbers{6, 0, 3, 20, 0, 27} +
                    counting(1, 81) + Numbers{6, 4, 2, 0.5F, 1} + counting(1, (48 + 162) * 5);
  writeFile(block);
  ASSERT_EQ(read(), 0) << output.text();
  // The places of the integration points by Gauss for two and three points in a direction: 1 /
  // sqrt(3) and sqrt(0.6).
  constexpr float g = 0.5773503F, s = 0.7745967F;
  EXPECT_EQ(stored(1, "RDIELCOR", {20}), (Numbers{9, 20, 0, -g, g, -g, g, -g, g}));
  const Numbers points = stored(1, "RDPOINTS", {1, 3});
  ASSERT_EQ(points.size(), 9U + 27 + 81) << output.text();
  EXPECT_EQ(points[6], 30303);
  // The number of the point places is taken from RDPOINTS, as 20 already stands for the grid of
  // two points in each direction. A second grid for the same type needs a number of its own.
  EXPECT_EQ(stored(1, "RDIELCOR", {static_cast<int>(points[3])}),
            (Numbers{12, points[3], 0, -s, 0, s, -s, 0, s, -s, 0, s}));
  EXPECT_EQ(stored(1, "RVSTRESS", {1, 3}), (Numbers{167, 1, 3, 1, 20} + counting(49, 162)));
}

TEST_F(OldResults, ModesHaveTheirLoadFactors) {
  OldResultsBlock block = squareWithBeam();
  block.integers[9] = {1, 1, 2, 5, 8, 1};
  // All other real groups go, so the modes stand without displacements, forces or stresses. Group
  // 19 starts with 3, the components of a mode, followed by 1 2 3 for the first mode and 4 5 6 for
  // the second.
  block.reals = {{19, {3, 1, 2, 3, 4, 5, 6}}};
  writeFile(block);
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_EQ(stored(1, "RDRESREF", {2}), (Numbers{10, 2, 1, 1, 1, 0, 1, 1, 2, 0}));
  EXPECT_EQ(stored(1, "RDRESREF", {3}), (Numbers{10, 3, 1, 5, 8, 0, 1, 3, 1, 0}));
  EXPECT_EQ(stored(1, "RDMLFACT", {2}), (Numbers{6, 2, 3, 4, 5, 6}));
  EXPECT_EQ(stored(1, "RDNODRES", {3}), (Numbers{6, 3, 3, 1, 2, 3}));
}

// --- the model files beside -----------------------------------------------------------------

// The model of the square in a file of its own, one unit higher.
std::string modelFile(int lastNode = 14) {
  const double height = 1;
  return card("IDENT", {1, 12, 3, 0}) + card("GNODE", {11, 1, 6, 123456}) +
         card("GNODE", {12, 2, 6, 123456}) + card("GNODE", {13, 3, 6, 123456}) +
         card("GNODE", {double(lastNode), 4, 6, 123456}) + card("GCOORD", {1, 0, 0, height}) +
         card("GCOORD", {2, 10, 0, height}) + card("GCOORD", {3, 10, 10, height}) +
         card("GCOORD", {4, 0, 10, height}) + card("GELMNT1", {101, 1, 15, 0, 1, 2}) +
         card("GELMNT1", {102, 2, 24, 0, 1, 2, 3, 4}) + card("GELMNT1", {103, 3, 10, 0, 1, 3});
}

TEST_F(OldResults, TheModelComesFromItsFileWhenThereIsOne) {
  writeFile(squareWithBeam());
  // The 12 in the name is the superelement type of the block. A file with another number would not
  // be taken for this superelement.
  write("T12.FEM", modelFile() + endCard());
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("INPUT INTERFACE FILE IS READ.")) << output.text();
  EXPECT_TRUE(output.has("NOTE: LOADS INTERFACE FILE NOT FOUND."));
  EXPECT_TRUE(output.has("DATA GROUP  3 IS CHECKED."));
  EXPECT_TRUE(output.has("DATA GROUP  7 IS IGNORED."));
  // The height of 1 tells the sources apart: a 1 comes from the model file, a 0 from group 7 of
  // the results file.
  EXPECT_EQ(stored(1, "GCOORD", {1}).at(4), 1);
  EXPECT_EQ(stored(1, "RDPOINTS", {1, 1}).at(12), 1) << "the beam lies where the model has it";
  EXPECT_EQ(stored(1, "IDENT", {2}).size(), 0U);

  // Loads of nodes stay, those of beams come from the results file.
  write("L12.FEM",
        card("IDENT", {1, 12, 3, 0}) + card("BNLOAD", {5, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}) +
            card("BELOAD1", {5, 1, 0, 0, 1, 0, 0, 6, 0, 1, 1, 1, 1, 1, 1, 0}) + endCard());
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("LOADS INTERFACE FILE IS READ.")) << output.text();
  EXPECT_TRUE(output.has("BEAM LOADS ON RESULT FILE IS USED."));
  EXPECT_FALSE(stored(1, "BNLOAD", {5, 1}).empty());
  EXPECT_TRUE(stored(1, "BELOAD1", {5, 1}).empty());
  EXPECT_FALSE(stored(1, "BELOAD1", {1, 1}).empty());
}

TEST_F(OldResults, LoadsThatTheModelFileHasAsWellCountOnce) {
  writeFile(squareWithBeam());
  const std::string load = card("BNLOAD", {5, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0});
  write("T12.FEM", modelFile() + load + endCard());
  write("L12.FEM", card("IDENT", {1, 12, 3, 0}) + load + endCard());
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("0 LOAD RECORDS ARE ADDED, 1 ARE LEFT OUT")) << output.text();
  EXPECT_FALSE(stored(1, "BNLOAD", {5, 1}).empty());
  // Exactly one record: 12 numbers and the length in front. A second copy would double the load.
  EXPECT_EQ(storedNumbers("BNLOAD", {5, 1}).size(), 13U);
}

TEST_F(OldResults, AModelFileWithoutLoadsWantsALoadFile) {
  OldResultsBlock block = squareWithBeam();
  // Without group 15 the results file has no beam loads of its own, which would otherwise keep the
  // note away.
  block.reals.erase(15);
  writeFile(block);
  constexpr std::string_view told = "* THE MODEL HAS NO LOADS, AND THERE IS NO FILE WITH THEM.";
  ASSERT_EQ(read(), 0);
  EXPECT_FALSE(output.has(told)) << "results alone need none";
  write("T12.FEM", modelFile() + endCard());
  ASSERT_EQ(read(), 0);
  EXPECT_TRUE(output.has(told)) << output.text();
  // T12.FEM still lies there, so the only difference from the step before is group 15.
  writeFile(squareWithBeam());
  ASSERT_EQ(read(), 0);
  EXPECT_FALSE(output.has(told)) << "the results file has some";
}

TEST_F(OldResults, NothingStaysOfAModelFileThatCannotBeRead) {
  writeFile(squareWithBeam());
  // The bad line comes behind a whole model, so records have already been read when the error is
  // found. Height 0 below shows that they were given up for the geometry of the results file.
  write("T12.FEM", modelFile() + "GCOORD    no number at all\n" + endCard());
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("ERROR RETURN FROM FEMREA")) << output.text();
  EXPECT_TRUE(output.has("RES-FILE GEOMETRY DATA WILL BE USED INSTEAD."));
  EXPECT_EQ(stored(1, "GCOORD", {1}).at(4), 0);

  write("T12.FEM", modelFile() + endCard());
  // The first load is sound and the second is not. Neither may stay, while the model read before
  // them does.
  write("L12.FEM", card("BNLOAD", {5, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}) + "BNLOAD   wrong\n");
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("INPUT LOADS ARE IGNORED.")) << output.text();
  EXPECT_EQ(stored(1, "GCOORD", {1}).at(4), 1);
  EXPECT_TRUE(stored(1, "BNLOAD", {5, 1}).empty());
}

TEST_F(OldResults, AModelThatWasChangedBehindItsAnalysisIsTold) {
  OldResultsBlock block = squareWithBeam();
  // Erasing other groups of the map leaves this reference valid, so it can still be used for the
  // second half of the test.
  Numbers& places = block.reals.at(7);
  // The coordinates start at word 1, so the z values are words 3, 6, 9 and 12.
  for (std::size_t i = 3; i < places.size(); i += 3) places[i] = 1;  // as high as the model
  block.reals.erase(11);                                             // these have other losses
  block.reals.erase(16);
  writeFile(block);
  write("T12.FEM", modelFile() + endCard());
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_FALSE(output.has("OF THE FORMER MODEL")) << output.text();

  // Node 3 has words 7, 8 and 9, so this moves it by 0.5 along x.
  places[7] += 0.5F;                // node 3
  // Types 15 and 10 both have two nodes, so the elements behind it in the group are still read
  // from the right words.
  block.integers.at(6).at(0) = 10;  // the beam was a truss
  writeFile(block);
  // Made in front of the command, so that the count covers what this reading loses.
  const LossMark lost;
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("1 NODES LIE ELSEWHERE IN THE INPUT INTERFACE FILE")) << output.text();
  EXPECT_TRUE(output.has("THE FIRST IS INTERNAL NODE 3.")) << output.text();
  EXPECT_TRUE(output.has("1 ELEMENTS HAVE ANOTHER TYPE")) << output.text();
  EXPECT_EQ(lost.count(), 2) << output.text();
}

TEST_F(OldResults, ABeamWhoseSectionIsUnknownCounts) {
  OldResultsBlock block = squareWithBeam();
  // The ignored negative factor of a combination would count as a loss too, so group 16 goes and
  // the unknown section remains alone.
  block.reals.erase(16);
  writeFile(block);
  const LossMark lost;
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_TRUE(output.has("UNKNOWN BEAM CROSS-SECTION TYPE NO:     13")) << output.text();
  EXPECT_EQ(lost.count(), 1);
}

TEST_F(OldResults, LoadsAreReadInTheFormThatTheyHave) {
  writeFile(squareWithBeam());
  write("T12.FEM", modelFile() + endCard());
  write("L12.FEM", card("IDENT", {1, 12, 3, 0}) +
                       card("BNLOAD", {5, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}) + endCard());
  // The command says UNFORMATTED for the loads, but L12.FEM is written as text. It must be read
  // nevertheless.
  ASSERT_EQ(run("READ RES-FORMATTED ' ' OLD ' ' FORMATTED UNFORMATTED ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("LOADS INTERFACE FILE IS READ.")) << output.text();
  EXPECT_FALSE(stored(1, "BNLOAD", {5, 1}).empty());
}

TEST_F(OldResults, ASectionOfTheModelStandsThereOnce) {
  writeFile(squareWithBeam());
  // The same pipe as section 7 of the results file gives, 0.46 inside and 0.5 outside, so the
  // translated one would be a second copy.
  write("T12.FEM", modelFile() + card("GPIPE", {7, 0.46, 0.5, 0.02, 1, 1}) + endCard());
  ASSERT_EQ(read(), 0) << output.text();
  EXPECT_FALSE(stored(1, "GBEAMG", {1}).empty());
  EXPECT_FALSE(stored(1, "GPIPE", {1}).empty());
  EXPECT_TRUE(stored(1, "GPIPE", {2}).empty());
}

TEST_F(OldResults, ValuesThatAreNoNumbersAreKept) {
  OldResultsBlock block = squareWithBeam();
  Numbers& displacements = block.reals.at(30);
  // The last word of group 30 is the imaginary part at node 4 in result case 3, hence the record
  // with the references 3 and 4 below.
  displacements.back() = std::numeric_limits<float>::quiet_NaN();
  for (const bool isFormatted : {true, false}) {
    writeFile(block, isFormatted);
    ASSERT_EQ(read(isFormatted ? "FORMATTED" : "UNFORMATTED"), 0) << output.text();
    EXPECT_TRUE(output.has("DATA GROUP 30: VALUES THAT ARE NO NUMBERS: 1. THE FIRST ONE IS NaN."))
        << output.text();
    // A NaN is not equal to itself, so a comparison with the expected number would fail even if it
    // was kept.
    EXPECT_TRUE(std::isnan(stored(1, "RVNODDIS", {3, 4}).back()));
  }
}

TEST_F(OldResults, ResultsOfAnotherModelAreRefused) {
  writeFile(squareWithBeam());
  // The fourth node is called 15 in the model file but 14 in group 3, so the results cannot be
  // matched with the nodes.
  write("T12.FEM", modelFile(15) + endCard());
  EXPECT_EQ(read(), -1);
  EXPECT_TRUE(output.has("INCONSISTENCY DETECTED BETWEEN INPUT INTERFACE")) << output.text();
  EXPECT_TRUE(stored(1, "RVNODDIS", {1, 1}).empty());
}

// --- hierarchies ----------------------------------------------------------------------------

class OldHierarchy : public OldResults {
 protected:
  // A file that ends behind its hierarchy.
  int readHierarchy(std::vector<int> words, const std::string& which = "ALL") {
    OldResultsText file(true);
    // The group starts with two words of its own. The tests give only the entries, each of them 0,
    // the reference, the length of the path and its places: 0, 2, 2, 1, 1 is superelement 2 at
    // place 1 below place 1.
    words.insert(words.begin(), {0, 0});
    file.integers(100, words);
    write("OLD.RES", file.text);
    return read("FORMATTED", which);
  }
};

TEST_F(OldHierarchy, SuperelementsGetTheirPlaces) {
  const struct {
    std::string what;
    std::vector<int> words;
    // A HIERARCH record ends with the superelement above, the number of places below and what
    // stands there. In the first case a top is added as 1, and the old references 1, 2 and 3
    // become 2, 3 and 4. In the second, place 2 was not used and holds 0.
    std::vector<Numbers> hierarchy;
  } cases[] = {
      {"side by side",
       {0, 1, 0, 0, 2, 0, 0, 3, 0},
       {{11, 1, 0, 0, 2, 0, 0, 3, 2, 3, 4},
        {8, 2, 0, 1, 1, 0, 1, 0},
        {8, 3, 0, 1, 1, 0, 1, 0},
        {8, 4, 0, 1, 1, 0, 1, 0}}},
      {"below a top that the file has, one place is free",
       {0, 1, 0, 0, 2, 1, 3, 0, 3, 1, 1},
       {{11, 1, 0, 1, 2, 0, 0, 3, 3, 0, 2}, {8, 2, 0, 1, 1, 0, 1, 0}, {8, 3, 0, 1, 1, 0, 1, 0}}},
      // Superelement 4 is implied; it comes behind those that hang below it.
      {"two levels down",
       {0, 2, 2, 1, 1, 0, 3, 2, 1, 2},
       {{9, 1, 0, 1, 3, 0, 0, 1, 4},
        {8, 2, 0, 1, 1, 0, 4, 0},
        {8, 3, 0, 1, 1, 0, 4, 0},
        {10, 4, 0, 1, 2, 0, 1, 2, 2, 3}}},
  };
  for (const auto& one : cases) {
    // The file ends before its first block, so the command fails although the hierarchy itself was
    // translated.
    EXPECT_EQ(readHierarchy(one.words), -1);
    EXPECT_TRUE(output.has("DATA GROUP 100 IS TRANSLATED.")) << one.what << output.text();
    // One reference more than expected is looked for, and must be missing. This also finds records
    // that are left from the case before.
    for (int reference = 1; reference <= std::ssize(one.hierarchy) + 1; ++reference) {
      const bool isThere = reference <= std::ssize(one.hierarchy);
      const Numbers expected = isThere ? one.hierarchy[reference - 1] : Numbers();
      EXPECT_EQ(stored(0, "HIERARCH", {reference}), expected) << one.what << " " << reference;
    }
  }
}

TEST_F(OldHierarchy, TheWorkingFileKeepsItsModelWhenNothingIsRead) {
  writeFile(squareWithBeam());
  ASSERT_EQ(read(), 0);
  EXPECT_EQ(readHierarchy({0, 1, 0, 0, 2, 0}, "END END"), 0) << "no superelement was selected";
  EXPECT_EQ(stored(0, "HIERARCH", {1}), (Numbers{8, 1, 12, 1, 1, 0, 0, 0}));
  EXPECT_EQ(stored(1, "RVNODDIS", {1, 1}).size(), 7U);
  // None of these may touch the working file: each reading must fail before the model and results
  // stored above are replaced. Big references, places and paths are there because they would
  // otherwise become sizes.
  const struct {
    std::string what;
    std::vector<int> words;
  } cases[] = {
      {"none", {}},
      {"reference 0", {0, 0, 0}},
      {"the same twice", {0, 1, 0, 0, 1, 0}},
      {"the same place twice", {0, 2, 1, 1, 0, 3, 1, 1}},
      {"place 0", {0, 2, 1, 0, 0, 3, 1, 1}},
      {"a very high place", {0, 2, 1, 1000000000}},
      {"a long path", {0, 2, 1000000000, 1}},
      {"a negative path", {0, 2, -5, 1}},
      {"1 below itself", {0, 1, 1, 1, 0, 2, 1, 2}},
      {"a reference that no record can hold", {0, 16777217, 0}},
      {"a high reference", {0, 1000000000, 0, 0, 5, 0}},
  };
  for (const auto& damaged : cases) {
    EXPECT_EQ(readHierarchy(damaged.words), -1) << damaged.what;
    EXPECT_TRUE(output.has("ERROR: THE OLD RESULTS FILE CANNOT BE TRANSLATED.")) << damaged.what;
    EXPECT_EQ(stored(1, "RVNODDIS", {1, 1}).size(), 7U) << damaged.what;
    EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceRead));
  }
}

// One node at x, and the transformation of its superelement.
OldResultsBlock pointAt(int type, float x, const std::vector<Numbers>& shifts) {
  OldResultsBlock block;
  block.type = type;
  block.integers = {{3, {1}}};
  block.reals = {{7, {0, x, 0, 0}}};
  for (const Numbers& shift : shifts) {
    // Stored row by row with the shift in the last row, words 13 to 15. One matrix is given for
    // each step of the path, from the top down.
    const Numbers matrix = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, shift[0], shift[1], shift[2], 1};
    block.reals[8] = block.reals[8] + matrix;
  }
  return block;
}

// The way down goes through the shift first, and then through a quarter turn about z.
TEST_F(OldHierarchy, TransformationsFollowTheWayDown) {
  OldResultsText file(true);
  file.integers(100, {0, 0, 0, 2, 2, 1, 1, 0, 3, 2, 1, 2});
  OldResultsBlock block = pointAt(6, 20, {{100, 0, 0}});
  // The quarter turn is the second step. A row vector is multiplied from the left, so the shift
  // (100, 0, 0) becomes (0, 100, 0) by the turn. In the other order it would stay (100, 0, 0),
  // which the last row expected below rules out.
  block.reals[8] = block.reals[8] + Numbers{0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  file.block(block);
  write("OLD.RES", file.text);
  ASSERT_EQ(read("FORMATTED", "1 END"), 0) << output.text();
  EXPECT_EQ(stored(2, "RSUPTRAN", {1}),
            (Numbers{18, 1, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 100, 0, 1}));
}

TEST_F(OldHierarchy, OnlySelectedSuperelementsAreTranslated) {
  OldResultsText file(true);
  // Superelements 2, 3 and 4 hang at places 1, 2 and 3 below one that the file does not name,
  // which becomes 5. The blocks follow in the order of the entries.
  file.integers(100, {0, 0, 0, 2, 2, 1, 1, 0, 3, 2, 1, 2, 0, 4, 2, 1, 3});
  file.block(pointAt(6, 20, {{100, 0, 0}, {1, 0, 0}}));
  file.block(pointAt(6, 30, {{100, 0, 0}, {2, 0, 0}}));
  write("OLD.RES", file.text);  // the third block is missing, and not needed
  // Selection 2 means the second block, which is superelement 3. The first block must be read past
  // to reach it, and nothing of it may be stored.
  ASSERT_EQ(read("FORMATTED", "2 END"), 0) << output.text();
  EXPECT_TRUE(stored(2, "GCOORD", {1}).empty());
  EXPECT_EQ(stored(3, "GCOORD", {1}).at(2), 30);
  EXPECT_EQ(stored(3, "IDENT", {1}), (Numbers{4, 1, 6, 0}));
  EXPECT_TRUE(stored(3, "IDENT", {2}).empty());

  ASSERT_EQ(read("FORMATTED", "1 2 END"), 0) << output.text();
  EXPECT_EQ(stored(2, "GCOORD", {1}).at(2), 20);
  EXPECT_EQ(stored(3, "HIERARCH", {3}), (Numbers{8, 3, 6, 2, 1, 3, 5, 0})) << "index 2 of its type";
  // Both hang below superelement 5: its shift belongs to the way of each.
  EXPECT_EQ(stored(3, "HSUPTRAN", {5}).at(14), 100);
  // The way of each is the common shift plus its own: 100 + 1 here, and 100 + 2 for the other one.
  EXPECT_EQ(stored(2, "RSUPTRAN", {1}).at(14), 101);
  EXPECT_EQ(stored(3, "RSUPTRAN", {1}).at(14), 102);

  // With ALL the third superelement is wanted but has no block. That is told and not an error, and
  // the two that were there are kept.
  EXPECT_EQ(read(), 0);
  EXPECT_TRUE(output.has("ONLY      2 OF      3 SELECTED SUPERELEMENTS ARE TRANSLATED."))
      << output.text();
  EXPECT_EQ(stored(3, "GCOORD", {1}).at(2), 30);
  // The file now ends with its end mark instead of just stopping, and the outcome must be the
  // same.
  file.endOfFile();
  write("OLD.RES", file.text);
  EXPECT_EQ(read(), 0);
  EXPECT_TRUE(output.has("ONLY      2 OF      3")) << output.text();
}

}  // namespace
}  // namespace quandel
