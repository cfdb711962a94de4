/*
 * Tests the section library through real files on unit 42 and the messages that TypedInput
 * collects. Sections go out with PAPIST and are searched with PAPIVS, or a text is put in place of
 * the file to show what parsing makes of foreign, faulty and shortened blocks. The dialogue is
 * tested apart, with typed answers.
 */
#include "converters/neutral/intergraph/section_search.h"

#include <gtest/gtest.h>

#include "converters/neutral/section_shapes.h"
#include "foundation/utility/file_opening.h"
#include "platform/record_files.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

// The unit is open from the constructor to the destructor. A test adds sections and calls finish()
// before it searches, or replaces the file.
class SectionLibraryFile : public testing::Test {
 protected:
  static constexpr int unit = 42;
  TypedInput input{{}};
  // The model is in metres, so 1000 turns its lengths into the millimetres of the file.
  SectionLibrary library = sectionLibrary(unit, "LIB", "WRITE", {1000, 0.01F, 0.01F});

  SectionLibraryFile() {
    EXPECT_EQ(openUnit(unit, testFile("library"), OpenMode::Unknown, RecordForm::Formatted), 0);
  }
  ~SectionLibraryFile() override { (void)closeUnit(unit); }

  // Derives the properties from the geometry, as the writer takes both from the section. The
  // record must have a shape, because the pointer from sectionShape is used unchecked.
  static StlSection section(std::string name, std::string record, std::array<float, 17> values) {
    StlSection made{std::move(name), std::move(record), 0, values, {}};
    made.properties = derivedProperties(*sectionShape(made.record), values);
    return made;
  }
  void add(const StlSection& added) { EXPECT_EQ(PAPIST(library, added, false), 0); }
  // Ends the writing; every search reads the file anew.
  std::string finish() {
    // Without this call the sections of an unfinished block would be missing from the file.
    EXPECT_EQ(PAPIST(library, {}, true), 0);
    // The text is read by file name next, not through the unit, so it must have left the unit's
    // buffer.
    EXPECT_EQ(flushUnit(unit), 0);
    std::string text;
    for (const std::string& line : readTextFile(testFile("library"))) text += line + "\n";
    return text;
  }
  void replaceFile(const std::vector<std::string>& lines) {
    (void)closeUnit(unit);
    writeTextFile(testFile("library"), lines);
    EXPECT_EQ(openUnit(unit, testFile("library"), OpenMode::ReadOnly, RecordForm::Formatted), 0);
    // An index from an earlier search would describe the old text.
    library.index.reset();
  }
  StlSection found;
  std::string name;
};

// Four sections make one full block and one with a single column in use, hence two form feeds.
TEST_F(SectionLibraryFile, BlocksOfThreeComeBackInTheModelsUnits) {
  // 1.5 % between the flanges: the mean is told; the pipe's is a shape of its own.
  add(section("I1", "GIORH", {0.5, 0.0078125, 0.2, 0.015625, 0.203, 0.015625, 1, 1}));
  add(section("P1", "GPIPE", {0, 0.25, 0.015625, 1, 1}));
  add(section("B1", "GBOX", {0.5, 0.03125, 0.0625, 0.0625, 0.25, 1, 1}));
  add(section("R1", "GBARM", {0.5, 0.25, 0.25, 0.5, 0.75}));
  EXPECT_TRUE(input.output.has("Average value is assumed for double symmetric I-section with :"));
  // Of the four, I1 alone has unequal values: widths of 200 and 203 mm, with equal flange
  // thicknesses.
  EXPECT_EQ(library.averaged, 1);

  const std::string text = finish();
  EXPECT_EQ(std::ranges::count(text, '\f'), 2);
  // Depths of I1, P1 and B1 in millimetres; the pipe gives its outer diameter, 0.25 m, as depth.
  EXPECT_NE(text.find("\n DEPTH                5.000000E+02     2.500000E+02     5.000000E+02 \n"),
            std::string::npos)
      << text;
  // Asked for in small letters; the name comes back as the library spells it.
  ASSERT_EQ(PAPIVS(library, "r1", 7, false, found, name), 0);
  EXPECT_EQ(name, "R1");
  EXPECT_EQ(found.record, "GBARM");
  EXPECT_FLOAT_EQ(found.geometry[0], 0.5);
  // 0.5 times 0.25, which the file has as 125000 square millimetres.
  EXPECT_FLOAT_EQ(found.properties[1], 0.125);
  EXPECT_FLOAT_EQ(found.geometry[3], 0.5);  // shear factors
  EXPECT_FLOAT_EQ(found.geometry[4], 0.75);
  EXPECT_FALSE(found.isOther);
  ASSERT_EQ(PAPIVS(library, "P1", 7, false, found, name), 0);
  EXPECT_EQ(found.count, 5);
  EXPECT_FLOAT_EQ(found.geometry[2], 0.015625);
  EXPECT_FLOAT_EQ(found.geometry[3], 1);
  // A name that is not in the library gives 1, and the message repeats the number 12 from the
  // call.
  EXPECT_EQ(PAPIVS(library, "I2", 12, false, found, name), 1);
  EXPECT_TRUE(input.output.has(" IGEONO =      12, and Section name I2"));
}

// The library's depth of 0.302 is 0.7 % from the model's 0.3, within the tolerance of 1 %. From
// 0.298 it is 1.3 % away, which is too much.
TEST_F(SectionLibraryFile, VerifiesWithinTheTolerances) {
  add(section("OTHER", "GPIPE", {0, 0.302, 0.01, 1, 1}));
  add(section("A", "GBARM", {0.302, 0.1, 0.1, 1, 1}));
  (void)finish();  // one named column is empty
  StlSection model = section("", "GBARM", {0.3, 0.1, 0.1, 1, 1});
  EXPECT_EQ(PAPIVS(library, "a", 5, true, model, name), 0);
  EXPECT_EQ(name, "A");
  // An asterisk leaves the name open and searches by the section itself. The pipe OTHER comes
  // first in the file but does not fit a rectangle.
  EXPECT_EQ(PAPIVS(library, "*", 5, true, model, name), 0);
  EXPECT_EQ(name, "A");  // what the file calls it is found there again
  // The name exists, but as a pipe, so the result is the same as for a missing one.
  EXPECT_EQ(PAPIVS(library, "OTHER", 5, true, model, name), 1);
  model = section("", "GBARM", {0.298, 0.1, 0.1, 1, 1});
  EXPECT_EQ(PAPIVS(library, "A", 5, true, model, name), 1);
  // A pipe whose record tells the inner diameter, which the library does not.
  model = section("", "GPIPE", {0.282, 0.302, 0.01, 1, 1});
  // The inner diameter is 0.302 less twice 0.01. The file has just the outer diameter and the
  // thickness, and these must be enough for a match.
  EXPECT_EQ(PAPIVS(library, "*", 6, true, model, name), 0);
}

// A block in which all is 0 but the given lines.
std::vector<std::string> block(const std::vector<std::string>& lines) {
  std::vector<std::string> text = lines;
  // Takes the first two lines as name and type and tops up the rest to 46 value lines, so five
  // values get 41 lines of K. An unknown label among them uses up a place and leaves the block one
  // short.
  const std::size_t values = lines.size() - 2;  // behind name and type
  for (std::size_t i = values; i < 46; ++i) text.emplace_back(" K                 0 0 0");
  return text;
}

TEST_F(SectionLibraryFile, ReadsGeneralSectionsOfOtherPrograms) {
  replaceFile(
      block({" name              ODD", " TYPE              3 0 0", " depth             200 0 0",
             " BREADTH           100 0 0", " AREA XSEC         5000 0 0",
             " IX                2.0E7 0 0", " TAN A             0.3 0 0", " WHATEVER   1 2 3 4"}));
  // The model is in millimetres here, so numbers come back as the file has them. Labels in small
  // letters are found as well.
  library.UNITFACTOR = 1;
  // The unknown line does not count: one value line is missing, the block is not whole.
  EXPECT_EQ(PAPIVS(library, "ODD", 1, false, found, name), 1);
  replaceFile(
      block({" name              ODD", " TYPE              3 0 0", " depth             200 0 0",
             " BREADTH           100 0 0", " AREA XSEC         5000 0 0",
             " IX                2.0E7 0 0", " TAN A             0.3 0 0"}));
  ASSERT_EQ(PAPIVS(library, "ODD", 1, false, found, name), 0);
  EXPECT_EQ(found.record, "GBEAMG");
  EXPECT_EQ(found.properties[1], 5000);
  EXPECT_EQ(found.properties[7], 2.0E5F);  // 2.0E7 / (200 / 2)
  EXPECT_TRUE(input.output.has("This Indicates unsymmetric section, but IYZ is set to zero."));
  EXPECT_TRUE(found.isOther);
}

// The names A, B and C stand in a whole block before the bad line, so B is found without a
// complaint. The search for D gets past them and meets 1.5, which is no integer for a type.
TEST_F(SectionLibraryFile, BadLineEndsOnlySearchesThatReachIt) {
  std::vector<std::string> lines = block({" NAME              A B C", " TYPE              9 9 9"});
  lines.emplace_back(" TYPE              1.5 0 0");
  replaceFile(lines);
  EXPECT_EQ(PAPIVS(library, "B", 1, false, found, name), 0);
  EXPECT_FALSE(input.output.has("Error reading"));
  EXPECT_EQ(PAPIVS(library, "D", 1, false, found, name), -1);
  EXPECT_TRUE(input.output.has("Not integer number on expected place in STL file"));
  EXPECT_TRUE(input.output.has("Last section name translated C"));
}

TEST_F(SectionLibraryFile, OneThatWasCutOffSaysSo) {
  const std::vector<std::string> whole =
      block({" NAME              A B C", " TYPE              9 9 9"});
  replaceFile(whole);
  EXPECT_EQ(PAPIVS(library, "D", 1, false, found, name), 1);
  EXPECT_FALSE(input.output.has("may be cut off")) << input.output.text();
  // With the last line gone there are 45 value lines. The block is dropped, but no line is bad, so
  // the result stays 1.
  replaceFile({whole.begin(), whole.end() - 1});
  EXPECT_EQ(PAPIVS(library, "D", 1, false, found, name), 1);
  EXPECT_TRUE(input.output.has("may be cut off")) << input.output.text();
  input.output.clear();
  std::vector<std::string> withinALine(whole.begin(), whole.end() - 1);
  // Two numbers instead of three make the line bad, hence -1; as nothing follows it, the file
  // still counts as cut off.
  withinALine.back() = " K                 0 0";
  replaceFile(withinALine);
  EXPECT_EQ(PAPIVS(library, "D", 1, false, found, name), -1);
  EXPECT_TRUE(input.output.has("may be cut off")) << input.output.text();
}

TEST(SectionLibraryDialogue, AsksAndOpens) {
  // The last answer serves four questions at once: status, units and both tolerances.
  TypedInput input({"", "none", "NONE FEET 0.5 0.25"});
  std::string prefix, name, status = "NONE";
  ConverterSettings settings{};
  EXPECT_EQ(PAINOP(42, prefix, name, status, settings), 0);
  EXPECT_EQ(name, "none");
  EXPECT_EQ(settings, (ConverterSettings{304.8F, 0.5F, 0.25F}));
  EXPECT_FALSE(unitIsOpen(42));

  // Empty answers take the defaults, READ, METRES and 0.01 twice. Reading needs an existing file,
  // so the opening fails after the settings have been taken over.
  input.type({"", testFile("missing"), "", "", "", ""});
  EXPECT_EQ(PAINOP(42, prefix, name, status, settings), -1);
  EXPECT_EQ(settings, (ConverterSettings{1000, 0.01F, 0.01F}));
  EXPECT_TRUE(input.output.has("FILE NAME = " + testFile("missing") + ".STL"));

  // One without a name is that of the model.
  const std::string model = testFile("MODEL");
  // A quoted blank is an answer of its own, unlike an empty line, and leaves prefix and name
  // blank.
  input.type({"' '", "' '", "WRITE", "", "", ""});
  EXPECT_EQ(PAINOP(42, prefix, name, status, settings, model), 0);
  EXPECT_EQ(finalFileName(42), model + ".STL");
  discardFile(42);
}

}  // namespace
}  // namespace quandel
