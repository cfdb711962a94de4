// A model that goes out as a neutral file and comes back.
#include <gtest/gtest.h>

#include "converters/neutral/neutral_read.h"
#include "converters/neutral/neutral_write.h"
#include "database/results/superelement_selection.h"
#include "foundation/utility/file_opening.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// Three beams of two sections with an offset each, between nodes without gaps in their numbers. The
// numbers of the elements reach over the one from which masses usually begin.
class NeutralRoundTrip : public testing::Test {
 protected:
  static constexpr int unit = 41, libraryUnit = 42;
  TypedInput input{{}};
  ResultDataBase files;
  ConverterSettings settings{1000, 0.01F, 0.01F};

  NeutralRoundTrip() {
    files.open(1, "NEW");
    // Each record starts with its own length. The pipe is consistent in itself, (0.25 - 0.21875) /
    // 2 = 0.015625, and its dimensions are binary fractions, which a float holds exactly.
    const std::vector<std::pair<std::string_view, Numbers>> records = {
        {"IDENT", {5, 1, 3, 0, 0}},
        {"MISOSEL", {7, 1, 2.0E11F, 0.25, 7850, 0, 0}},
        {"GIORH", {10, 1, 0.5, 0.0078125, 0.25, 0.015625, 0.25, 0.015625, 1, 1}},
        {"GPIPE", {7, 2, 0.21875, 0.25, 0.015625, 1, 1}},
        {"GUNIVEC", {5, 1, 0, 0, 1}},
        {"GECCEN", {5, 1, 0, 0.5, 0.25}},
        {"BNMASS", {9, 2, 6, 10, 10, 10, 1, 2, 3}},
        {"BNMASS", {9, 4, 6, 20, 20, 20, 0, 0, 0}}};
    for (const auto& [name, numbers] : records) EXPECT_EQ(storeNumbers(name, numbers), 0) << name;
    for (double i = 1; i <= 4; ++i) {
      EXPECT_EQ(storeNumbers("GNODE", {5, i, i, 6, 123456}), 0);
      EXPECT_EQ(storeNumbers("GCOORD", {5, i, 2 * i, i, 0}), 0);
    }
    // The beams have external numbers 10000 to 10002 and join nodes 1-2, 2-3 and 3-4. Only the
    // middle one refers to section 2, so a mix-up of the order of sections would show.
    for (double i = 1; i <= 3; ++i) {
      EXPECT_EQ(storeNumbers("GELMNT1", {7, 9999 + i, i, 15, 0, i, i + 1}), 0);
      EXPECT_EQ(
          storeNumbers("GELREF1", {15, i, 1, 0, 0, 0, 0, 0, 0, i == 2 ? 2.0 : 1.0, 0, -1, 1, 0, 1}),
          0);
    }
    EXPECT_EQ(PSEL73(1), 0);
  }
  // The library of the first WRITE is read by all that follow.
  void write(int fileType, std::string_view libraryStatus) {
    // The library is made anew only by the write that fills it; a later one needs the file that is
    // there.
    open("NEW", libraryStatus == "WRITE" ? "NEW" : "OLD");
    input.type({"1", ""});  // the number that is offered
    EXPECT_EQ(QDWRPI(fileType, unit, 6, libraryUnit, "LIB", libraryStatus, settings), 0)
        << input.output.text();
  }
  void read(int fileType) {
    open("OLD", "OLD");
    input.type({"3 DIRECT SPECIFIED", "END"});
    EXPECT_EQ(NEUBMN(fileType, unit, libraryUnit, settings), 0) << input.output.text();
  }
  void open(std::string_view status, std::string_view libraryStatus) {
    EXPECT_EQ(OPENRF(unit, "", files.folder.file("model"), "", status, "FORMATTED"), 0);
    EXPECT_EQ(OPENRF(libraryUnit, "", files.folder.file("library"), "", libraryStatus, "FORMATTED"),
              0);
  }
  static void expectNear(std::string_view name, int reference, const Numbers& expected) {
    const Numbers found = storedNumbers(name, {reference});
    // A different length ends this helper before the loop could read past the shorter list. The
    // caller goes on.
    ASSERT_EQ(found.size(), expected.size()) << name << reference;
    for (std::size_t i = 0; i < found.size(); ++i)
      EXPECT_NEAR(found[i], expected[i], 1.0E-6 * (1 + std::abs(expected[i])))
          << name << reference << " " << i;
  }
  // The inner diameter of the pipe is the one value that depends on the file type, so the caller
  // gives it.
  static void expectModel(double innerDiameter) {
    for (double i = 1; i <= 4; ++i) {
      const int node = static_cast<int>(i);
      EXPECT_EQ(storedNumbers("GNODE", {node}), (Numbers{5, i, i, 6, 123456}));
      EXPECT_EQ(storedNumbers("GCOORD", {node}), (Numbers{5, i, 2 * i, i, 0}));
    }
    for (int i = 1; i <= 3; ++i) {
      EXPECT_EQ(storedNumbers("GELMNT1", {i})[1], 9999 + i);
      // The model began with a single GECCEN record, to which all three beams referred. After
      // reading, each beam has a record of its own, with the number of the element and the same
      // offset.
      expectNear("GECCEN", i, {5, static_cast<double>(i), 0, 0.5, 0.25});
      // Sections have the numbers of their properties, in the same order.
      EXPECT_EQ(storedNumbers("GELREF1", {i})[9], i == 2 ? 2 : 1);
    }
    expectNear("GIORH", 1, {10, 1, 0.5, 0.0078125, 0.25, 0.015625, 0.25, 0.015625, 1, 1});
    // The 1 picks the first GPIPE record, not section 1: the section number is the 2 among the
    // expected values.
    expectNear("GPIPE", 1, {7, 2, innerDiameter, 0.25, 0.015625, 1, 1});
  }
};

TEST_F(NeutralRoundTrip, IntergraphKeepsNodesSectionsOffsetsAndMasses) {
  // The second pass writes the model that the first one has read back, now with an inner diameter
  // of 0, and takes its sections from the library of the first pass. The result must not drift
  // from one pass to the next.
  for (const char* library : {"WRITE", "READ"}) {
    write(intergraphFile, library);
    read(intergraphFile);
    expectModel(0);  // which the library does not tell
    EXPECT_EQ(storedNumbers("BNMASS", {2}), (Numbers{9, 2, 6, 10, 10, 10, 1, 2, 3}));
    EXPECT_EQ(storedNumbers("BNMASS", {4}), (Numbers{9, 4, 6, 20, 20, 20, 0, 0, 0}));
  }
}

TEST_F(NeutralRoundTrip, PatranHasMassesAsElementsOfFreeNumbers) {
  write(patranFile, "WRITE");
  read(patranFile);
  expectModel(0.21875);
  // The beams end at external 10002 and internal 3, so the masses of nodes 2 and 4 follow as
  // elements 10003 and 10004 with internal numbers 4 and 5.
  EXPECT_EQ(storedNumbers("GELMNT1", {4}), (Numbers{6, 10003, 4, 11, 0, 2}));
  EXPECT_EQ(storedNumbers("GELMNT1", {5}), (Numbers{6, 10004, 5, 11, 0, 4}));
  // The number of the mass matrix is given out during reading, so it is taken from the element
  // that refers to it.
  const int mass = static_cast<int>(storedNumbers("GELREF1", {4})[2]);
  // Behind length, number and 6 degrees of freedom stands one triangle of the symmetric matrix, 6
  // + 5 + 4 + 3 + 2 + 1 = 21 values, which makes 24 in all. Each column starts with its diagonal
  // term: 10, 10, 10, 1, 2, 3, the masses of node 2.
  EXPECT_EQ(storedNumbers("MGMASS", {1}), (Numbers{24, static_cast<double>(mass),
                                                   6,  10,
                                                   0,  0,
                                                   0,  0,
                                                   0,  10,
                                                   0,  0,
                                                   0,  0,
                                                   10, 0,
                                                   0,  0,
                                                   1,  0,
                                                   0,  2,
                                                   0,  3}));
}

}  // namespace
}  // namespace quandel
