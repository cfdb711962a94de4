/*
 * Runs TRANSFORM on small models written as card files and checks the stresses, messages and
 * settings it leaves behind. A test writes its files with the helpers of the fixture, reads them
 * in with a READ command, hands typed answers to transform() and looks at the stored RVSTRESS
 * records. The expected tensors are worked out by hand from one tensor, 11 22 33 12 13 23, in the
 * order xx, yy, zz, xy, xz, yz. Several tests give commands in a row, because the settings and the
 * axes of the stored stresses carry over from one command to the next.
 */
#include "operations/transform/transform_command.h"

#include "foundation/messages/run_outcome.h"
#include "operations/transform/point_axes.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// Gives the tests a model, a way to type the command and a way to read the stresses back. The
// number in front of an expected tensor is that of the stress definition: 1 as read, 96 after a
// Cartesian transform, 97 after a cylindrical or spherical one.
class TransformCommand : public FileCommands {
 protected:
  // One element with a stress point at (0, 3, 1), in an element set called Wall.
  static std::string model(int type, const std::string& more = "") {
    const std::string twoReferences =
        " -4.00000000E+00  2.00000000E+00  3.00000000E+00  1.00000000E+00\n";
    // The fifth number of the RVSTRESS card, 1, refers to the RDSTRESS card with that number. A
    // test that takes the definition away therefore leaves stresses whose components are unknown.
    return card("IDENT", {1, double(type), 3, 0}) + card("GELMNT1", {101, 1, 24, 0, 1, 2, 3, 4}) +
           card("TDSETNAM", {4, 1, 104, 0}) + "        Wall\n" +
           card("GSETMEMB", {6, 1, 1, 2, 0, 1, 0, 0}) + card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) +
           card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6}) + more + "RDPOINTS" + twoReferences +
           card("RDPOINTS", {13, 1, 1, 0, 24, 1, 10101, 0, 0, 1, 0, 3, 1}) + "RVSTRESS" +
           twoReferences + card("RVSTRESS", {11, 1, 1, 1, 1, 11, 22, 33, 12, 13, 23}) + endCard();
  }
  // Superelements 2 and 3. The first one's coordinates are 10 larger in x than the global ones.
  static void writeTwoSuperelements() {
    write("R9.KIF", card("IDENT", {2, 9, 3, 0}) +
                        card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                        card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                        card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + endCard(1));
    // The last four numbers of the matrix, 10 0 0 1, hold the shift: a global x of -10 is 0 in
    // superelement 2. Superelement 3 gets no such card, so both cases are met in one model.
    const std::string moved =
        card("RSUPTRAN", {18, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 10, 0, 0, 1});
    // Files below the top are named by type and number: R5H2 is superelement 2 of type 5, as its
    // HIERARCH card says.
    write("R5H2.KIF", model(5, moved));
    write("R7H3.KIF", model(7));
  }
  // `again`: typed after answers that were refused.
  int transform(const std::string& answers, bool hasData = true, const std::string& again = "..") {
    // Messages of earlier commands go first, so that output.has() judges the last command alone.
    output.clear();
    input.type({"TRANSFORM " + answers, again});
    int command = 0;
    NXTCOM(command, "#", {"TRANSFORM"});
    EXPECT_FALSE(TRMNAT());
    // Set for every call, so a test can have the command refused for want of data whatever was
    // read before.
    WORKINGFILE.hasData = hasData;
    return TRMAIN();
  }
  static Numbers stresses(int superelement) {
    const Numbers record = stored(superelement, "RVSTRESS", {1, 1});
    // Leaves out the first four numbers, so the list starts with the definition number and the six
    // stresses follow. A shorter or missing record gives an empty list instead of a range that
    // starts behind its end.
    return {record.begin() + std::min<std::ptrdiff_t>(4, std::ssize(record)), record.end()};
  }
  // At the point (0, 3, 1), with r = y and c = -x: rr = yy = 22, cc = xx = 11, rc = -xy = -12, rz
  // = yz = 23 and cz = -xz = -13.
  const Numbers asRead = {1, 11, 22, 33, 12, 13, 23},
                aboutZ = {97, 22, 11, 33, -12, 23, -13};  // radial is y, circumferential -x
};

TEST_F(TransformCommand, PointsAreGivenInTheAxesOfTheSuperelementOrOfTheTop) {
  writeTwoSuperelements();
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  // The axis passes through global x = -10. In superelement 2 that is its own origin, so the
  // result is that of a cylinder about z. Superelement 3 takes the point as its own, which puts
  // the axis 10 away from it.
  ASSERT_EQ(transform("CYLINDRICAL -10 0 0 Z-AXIS REFERENCE GLOBAL-TOPLEVEL END"), 0);
  EXPECT_EQ(stresses(2), aboutZ) << output.text();
  ASSERT_EQ(stresses(3).size(), 7U);
  // The cylinder's radius there is (10, 3), and the sum of the normal stresses stays.
  EXPECT_NEAR(stresses(3)[1], (100 * 11.0 + 9 * 22 + 60 * 12) / 109, 1e-4);
  EXPECT_NEAR(stresses(3)[1] + stresses(3)[2], 33, 1e-4);
  EXPECT_TRUE(output.has("SUPERELEMENTS WITHOUT A TRANSFORMATION FROM THE TOP LEVEL: 3"));
  EXPECT_TRUE(output.has("... FOUND     1 RESULTCASE(S)"));

  // The system and the choice of superelements are kept.
  ASSERT_EQ(transform("REFERENCE LOCAL CARTESIAN X-AXIS Y-AXIS SELECT SUPERELEMENT 1 END END"), 0);
  // The tensor comes back to the values first read, so the command starts from the axes the
  // stresses stand in now and not from those of the file. Superelement 3 was not selected and
  // keeps its 97.
  EXPECT_EQ(stresses(2), (Numbers{96, 11, 22, 33, 12, 13, 23}));
  EXPECT_EQ(stresses(3)[0], 97);
  ASSERT_EQ(transform("SPHERICAL 0 0 1 Z-AXIS END"), 0);
  // Radial is y, meridional z, and their product x.
  EXPECT_EQ(stresses(2), (Numbers{97, 22, 33, 11, 23, 12, 13}));
  EXPECT_EQ(stresses(3)[0], 97);

  // Another model: all of its superelements.
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  // Reading a model again gives up the choice of superelement 2 alone, so superelement 3 is now
  // changed from 97 to 96 as well.
  ASSERT_EQ(transform("CARTESIAN X-AXIS Y-AXIS END"), 0);
  EXPECT_EQ(stresses(3)[0], 96);
  write("R1.KIF", model(1));
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(transform("CYLINDRICAL 0 0 0 VECTOR 0 0 2 END"), 0);
  EXPECT_EQ(stresses(1), aboutZ) << output.text();
  // The vector is kept as typed, with its length of 2.
  EXPECT_EQ(TRANSFORMSETTINGS.P2, (std::array<float, 3>{0, 0, 2}));
}

// The stresses of all parts stand along global axes: part 3 is turned by 90 degrees about z, and 4
// below it about x once more.
TEST_F(TransformCommand, TheWayThroughTheHierarchyTellsHowAPartStands) {
  // Type and number of a part are the same here, so part 2 is in the file R2H2. The first number
  // counts the whole record: 8, and one more for each part below.
  const auto part = [](double reference, double level, double transformation, double above,
                       std::vector<double> below) {
    std::vector<double> numbers = {
        8.0 + double(below.size()), reference, reference, 1, level, transformation, above,
        double(below.size())};
    numbers.insert(numbers.end(), below.begin(), below.end());
    return card("HIERARCH", numbers);
  };
  const auto stressed = [](int type, const Numbers& tensor) {
    // The card looked for must equal the one model() writes to the letter. If they differ, find()
    // gives npos and replace() throws.
    std::string text = model(type);
    const std::string usual = card("RVSTRESS", {11, 1, 1, 1, 1, 11, 22, 33, 12, 13, 23});
    std::vector<double> numbers = {11, 1, 1, 1, 1};
    numbers.insert(numbers.end(), tensor.begin(), tensor.end());
    return text.replace(text.find(usual), usual.size(), card("RVSTRESS", numbers));
  };
  const std::string turnAboutZ =
                        card("HSUPTRAN", {18, 5, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 3, 4, 5, 1}),
                    turnAboutX =
                        card("HSUPTRAN", {18, 6, 1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, 7, 8, 9, 1});
  // Part 2 has its x along global y and its y along global -x, so its xx is 22 and its xy is -12.
  // Part 4 is turned once more about x: its y is global z and its z global x, which gives 22 33 11
  // and xy = yz = 23. The shifts in the matrices do not matter for a tensor.
  const Numbers ofPart2 = {22, 11, 33, -12, 23, -13}, ofPart4 = {22, 33, 11, 23, 12, 13};
  // Without the second matrix the way from part 4 to the top is broken. Part 2 must still be
  // transformed and part 4 left as it was.
  for (const bool isWhole : {true, false}) {
    write("R1.KIF", card("IDENT", {3, 1, 3, 0}) + part(1, 3, 0, 0, {2, 3}) + part(2, 1, 5, 1, {}) +
                        part(3, 2, 5, 1, {4}) + part(4, 1, 6, 3, {}) + turnAboutZ +
                        (isWhole ? turnAboutX : "") + endCard(1));
    write("R2H2.KIF", stressed(2, ofPart2));
    write("R3H3.KIF", card("IDENT", {2, 3, 3, 0}) + endCard());
    write("R4H4.KIF", stressed(4, ofPart4));
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    // Reset after READ, so that the exit status checked below comes from TRANSFORM.
    RUNOUTCOME = {};
    ASSERT_EQ(transform("REFERENCE GLOBAL CARTESIAN X-AXIS Y-AXIS END"), 0) << output.text();
    const Numbers global = {96, 11, 22, 33, 12, 13, 23};
    EXPECT_EQ(stresses(2), global) << output.text();
    Numbers asItWas = {1};
    asItWas.insert(asItWas.end(), ofPart4.begin(), ofPart4.end());
    EXPECT_EQ(stresses(4), isWhole ? global : asItWas) << output.text();
    EXPECT_EQ(output.has("SUPERELEMENTS STAND: 4"), !isWhole) << output.text();
    EXPECT_FALSE(output.has("TAKEN TO BE")) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, isWhole ? 0 : 1);
  }
}

TEST_F(TransformCommand, ElementSetIsFoundByItsNameForOneCommand) {
  write("R1.KIF", model(1));
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  // No set is called ROOF. The command is refused before a stress changes, yet the cylinder typed
  // with it is kept: the next command names only a set and gets the cylindrical result.
  ASSERT_EQ(transform("CYLINDRICAL 0 0 0 Z-AXIS SELECT ELEMENT-SET ROOF END"), -1);
  EXPECT_TRUE(output.has("NOTHING IS TRANSFORMED.")) << output.text();
  EXPECT_EQ(stresses(1), asRead);
  ASSERT_EQ(transform("SELECT ELEMENT-SET WALL END"), 0);
  EXPECT_EQ(stresses(1), aboutZ) << output.text();
  EXPECT_TRUE(output.has("... SET  WALL       LOCATED.")) << output.text();
  constexpr std::string_view note = "ELEMENT SET WALL WAS CHOSEN FOR THE TRANSFORM BEFORE ALONE.";
  ASSERT_EQ(transform("CARTESIAN X-AXIS Y-AXIS SELECT ELEMENT-SET WALL END"), 0);
  EXPECT_FALSE(output.has(note)) << output.text();
  ASSERT_EQ(transform("CARTESIAN X-AXIS Y-AXIS END"), 0);
  // The set held for one command. The next one that names none works without it and says so a
  // single time; a command that names the set again has nothing to tell.
  EXPECT_TRUE(output.has(note)) << output.text();
  EXPECT_EQ(stresses(1)[0], 96);
  ASSERT_EQ(transform("CARTESIAN X-AXIS Y-AXIS END"), 0);
  EXPECT_FALSE(output.has(note)) << "once";
}

TEST_F(TransformCommand, OnlyAWholeDefinitionIsTaken) {
  write("R1.KIF", model(1));
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_EQ(transform("END .."), 0);
  EXPECT_TRUE(output.has("New local coordinate system")) << output.text();
  EXPECT_TRUE(wasEnded());
  EXPECT_EQ(transform("CYLINDRICAL 1 2 3 .."), 0);
  EXPECT_EQ(transform("CARTESIAN X-AXIS X-AXIS .."), 0);
  EXPECT_TRUE(output.has("LOCAL COORDINATE SYSTEM UNDEFINED.")) << output.text();
  // Neither the cylinder without an axis nor the two equal axes may leave a half-defined system
  // for the next command.
  EXPECT_EQ(TRANSFORMSETTINGS.systemKind, noSystem);
  EXPECT_EQ(transform("CARTESIAN;"), 0) << "the default is refused, and not asked for again";
  // After the refusal both axes are asked for again: x becomes the old y and y the old -x. The
  // stresses are those of the cylinder about z, but with the Cartesian number 96.
  EXPECT_EQ(transform("CARTESIAN X-AXIS X-AXIS", 1, "Y-AXIS VECTOR -1 0 0 END"), 0);
  EXPECT_EQ(stresses(1), (Numbers{96, 22, 11, 33, -12, 23, -13}));
}

TEST_F(TransformCommand, ChangesNothingWhenADefinitionIsMissing) {
  writeTwoSuperelements();
  std::string incomplete = model(7);
  const std::string definition = card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6});
  // Only superelement 3 loses its definition. Superelement 2 is complete and would be changed if
  // the command wrote one superelement before it had checked the next.
  incomplete.erase(incomplete.find(definition), definition.size());
  write("R7H3.KIF", incomplete);
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  EXPECT_EQ(transform("CYLINDRICAL 0 0 0 Z-AXIS END"), -1);
  EXPECT_TRUE(output.has("ERROR READING CARD: RDSTRESS")) << output.text();
  EXPECT_TRUE(output.has("NOTHING IS TRANSFORMED."));
  EXPECT_EQ(stresses(2), asRead);
  EXPECT_EQ(stresses(3), asRead);
}

TEST_F(TransformCommand, IsRefusedWithoutDataOrLeaveToWrite) {
  EXPECT_EQ(transform("", false), -1);
  EXPECT_TRUE(output.has("ERROR: No input data read, use READ command.")) << output.text();
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0) << output.text();
  EXPECT_EQ(transform("", false), -1);
  EXPECT_TRUE(output.has("ERROR: No input data read, use READ command.")) << output.text();
  // The data are there this time, so the mode of the file is the one reason left to refuse.
  WORKINGFILE.mode = readOnlyFile;
  EXPECT_EQ(transform(""), -1);
  EXPECT_TRUE(output.has("TRANSFORM command cannot be used.")) << output.text();
}

TEST_F(TransformCommand, KindsOfResultsAreSelectedForEachKindOfPoint) {
  CMPNMS();
  const auto isSelected = [](std::string_view point, std::string_view result) {
    // Starts at -1, so a call that leaves the number alone does not count as selected.
    int found = -1;
    SELKND(point, result, found);
    return found == 1;
  };
  EXPECT_FALSE(isSelected("ELEMENT", "S-LOAD"));
  EXPECT_TRUE(isSelected("GAUSSIAN", "B-STRESS"));
  // The empty text stands for GAUSSIAN, asked for in the line before; the order of these calls
  // matters.
  EXPECT_TRUE(isSelected("", "B-STRESS"));
  EXPECT_FALSE(isSelected("NODAL", "B-STRESS"));
  EXPECT_TRUE(isSelected("NODAL", "AVERAGED-SURFACE"));
  // The first index is that of the name, the second that of the kind of point. The count must
  // become 5 as well, or the fifth name would lie outside the names in use.
  WORKSTATE.resultPointNames[4][1] = "S-LOAD";
  WORKSTATE.resultPointCounts[1] = 5;
  EXPECT_TRUE(isSelected("ELEMENT", "S-LOAD"));
}

TEST_F(TransformCommand, SuperelementsAreNamedByTheirType) {
  writeTwoSuperelements();
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  std::string name;
  int index = 0;
  EXPECT_EQ(GSUPID(3, name, index), 0);
  // The number is looked up in the hierarchy, where superelement 3 has type 7.
  EXPECT_EQ(name, "T7");
  EXPECT_EQ(GSUPID(8, name, index), 0) << "not in the hierarchy: as the file is identified";
  EXPECT_EQ(name, "T9");
  EXPECT_EQ(index, 1);
}

}  // namespace
}  // namespace quandel
