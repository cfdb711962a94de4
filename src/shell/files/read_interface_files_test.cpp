/*
 * Runs READ and WRITE commands on small interface files that are made on the spot, and checks what
 * the working file then holds. A test writes card text to disk, calls run() with one command line,
 * and looks at its return value, the messages in output and the stored records of a superelement.
 * The return value and RUNOUTCOME.exitStatus are separate: a command may return 0 and still leave
 * status 1 because a part of the model was lost or differs. RUNOUTCOME outlives a single command,
 * so tests that compare the status in a loop set it back before the read. Names of the files carry
 * meaning: the type, and behind H the reference number, of a superelement must fit the hierarchy
 * card that leads to the file.
 */
#include <algorithm>
#include <chrono>
#include <filesystem>

#include <sys/stat.h>

#include "database/storage/allocation_accounts.h"
#include "foundation/messages/run_outcome.h"
#include "testing/file_commands.h"
#include "testing/old_results_file.h"
#include "testing/stored_records.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// Gives one card of the hierarchy: reference and type of the superelement, its level, its parent
// (0 for the top one) and the references of those below it. The file name of a part follows from
// it: reference 2 of type 5 belongs to R5H2.KIF.
std::string hierarchyCard(int reference, int type, int level, int parent,
                          const std::vector<double>& below = {}) {
  // The first number is the length of the record, itself included, so it has to grow with the list
  // at the end. For (1, 9, 2, 0, {2, 3}) the card holds 10, 1, 9, 1, 2, 0, 0, 2, 2, 3.
  std::vector<double> numbers = {static_cast<double>(8 + below.size()),
                                 double(reference),
                                 double(type),
                                 1,
                                 double(level),
                                 0,
                                 double(parent),
                                 static_cast<double>(below.size())};
  numbers.insert(numbers.end(), below.begin(), below.end());
  return card("HIERARCH", numbers);
}

// One node at x, and result cases with their run numbers.
std::string block(int type, double x, const std::vector<int>& runs = {}) {
  // The text ends without a last record, so that a caller can put further cards or a damaged line
  // behind it before endCard() closes it.
  std::string text = card("IDENT", {1, double(type), 3, 0}) + card("GCOORD", {1, x, 0, 0});
  for (std::size_t i = 0; i < runs.size(); ++i) {
    // The case number is the position in the list, counted from 1. With runs {1, 1, 4} the third
    // card is 7, 3, 4, 3, 1, 0, 0.
    text += card("RDRESREF", {7, double(i + 1), double(runs[i]), double(i + 1), 1, 0, 0});
  }
  return text;
}

// Fixture for all tests here; it adds a ready-made top file and a short way to ask which file a
// superelement came from. Since the tests give each file its own x for node 1, that one number
// tells the origin of the data.
class ReadInterfaceFiles : public FileCommands {
 protected:
  // A top file with the first-level superelements 2 of type 5 and 3 of type 7.
  static std::string twoSuperelements() {
    // The top file has no node of its own. Its two parts are to be found in R5H2 and R7H3 for KIF,
    // and in T5 and T7 for FEM, where the name has the type alone.
    return card("IDENT", {2, 9, 3, 0}) + hierarchyCard(1, 9, 2, 0, {2, 3}) +
           hierarchyCard(2, 5, 1, 1) + hierarchyCard(3, 7, 1, 1) + endCard(1);
  }
  static float x(int superelement) {
    // A stored GCOORD has its length in front of the numbers of the card, which moves x from place
    // 1 to place 2. Records whose card begins with the length, such as RDRESREF, keep their
    // places.
    const Numbers point = stored(superelement, "GCOORD", {1});
    // The answer -1 means that the superelement has no node 1. No test may therefore use -1 as a
    // coordinate.
    return point.size() > 2 ? point[2] : -1;
  }
};

// Without a hierarchy there is nothing to look for beside the file itself, so no further file may
// be announced.
TEST_F(ReadInterfaceFiles, ASingleFileIsReadAsItStands) {
  write("R1.KIF", block(1, 4) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 1 END"), 0) << output.text();
  EXPECT_EQ(x(1), 4);
  EXPECT_TRUE(output.has("INPUT FILE OR DIRECT ANALYSIS"));
  EXPECT_FALSE(output.has("READING FILE: "));
}

TEST_F(ReadInterfaceFiles, ANodeThatAnElementHasAndTheModelHasNotIsTold) {
  const std::string nodes = card("GNODE", {11, 1, 6, 123456}) + card("GNODE", {13, 3, 6, 123456});
  // The message names an element by its first number, which is 100 more than the second:
  // element(2, ...) is told as 102.
  const auto element = [](int number, double first, double second) {
    return card("GELMNT1", {100.0 + number, double(number), 15, 0, first, second, 0, 0});
  };
  // The model has the nodes 1 and 3. Element 101 uses just these, 102 needs node 2 and 103 needs
  // node 9, so two of the three must be told.
  const std::string whole = element(1, 1, 3), broken = element(2, 3, 2) + element(3, 9, 1);
  // Elements may stand in front of the nodes or behind them. A check made while the elements are
  // read would report good nodes in the first of the two orders.
  for (const std::string& model : {whole + broken + nodes, nodes + whole + broken}) {
    write("R1.KIF", block(1, 4) + model + endCard());
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    EXPECT_FALSE(output.has("ELEMENT      101 HAS NODE"));
    EXPECT_TRUE(output.has("ELEMENT      102 HAS NODE        2, WHICH DOES NOT EXIST."));
    EXPECT_TRUE(output.has("ELEMENT      103 HAS NODE        9, WHICH")) << output.text();
  }
  // The second model has elements with nodes 2 and 9 but no GNODE at all. With no list of nodes to
  // compare with, nothing is told.
  for (const std::string& model : {nodes + whole, whole + broken}) {
    write("R1.KIF", block(1, 4) + model + endCard());
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    EXPECT_FALSE(output.has("WHICH DOES NOT EXIST")) << "elements alone are a valid file, too";
  }
}

TEST_F(ReadInterfaceFiles, SelectedSuperelementsAreReadFromTheirFiles) {
  // The files are written with a small m and asked for with a capital one, so the search for a
  // file has to accept the other case.
  write("m_R9.KIF", twoSuperelements());
  write("m_R5H2.KIF", block(5, 50, {1, 1}) + endCard());
  // One of the two parts has no file, yet the command succeeds, because the other one was read. If
  // none can be read the command fails, as AReadThatBringsNoneOfItsPartsHasFailed shows.
  ASSERT_EQ(run("READ KIF M_ R9 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("READING FILE: M_R5H2.KIF")) << output.text();
  EXPECT_TRUE(output.has("FILE NAME = M_R7H3.KIF")) << "missing, and the other one is read";
  EXPECT_EQ(x(2), 50);
  EXPECT_EQ(x(3), -1);

  write("m_R7H3.KIF", block(7, 70, {1, 1, 4}) + endCard());
  // The number in the command is the position among the superelements of the lowest level, not the
  // reference: 2 selects superelement 3, whose file is R7H3. What an earlier READ of the same
  // model brought has to stay.
  ASSERT_EQ(run("READ KIF M_ R9 2 END"), 0) << output.text();
  EXPECT_FALSE(output.has("R5H2"));
  EXPECT_EQ(x(2), 50) << "read before";
  EXPECT_EQ(x(3), 70);
  // This is the third card of block(7, 70, {1, 1, 4}), which superelement 2 does not have. The top
  // one must get it from superelement 3.
  const Numbers lastCase = {7, 3, 4, 3, 1, 0, 0};
  EXPECT_EQ(stored(1, "RDRESREF", {3}), lastCase) << "the top superelement knows all result cases";
  EXPECT_EQ(stored(1, "RDRESREF", {1}).size(), 7U);
}

// Case 2 belongs to run 1 in superelement 2 and to run 2 in superelement 3, which is the
// contradiction. Case 3 exists in one of them alone and is no contradiction, so it still reaches
// the top.
TEST_F(ReadInterfaceFiles, ResultCasesThatDisagreeAreReported) {
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50, {1, 1}) + endCard());
  write("R7H3.KIF", block(7, 70, {1, 2, 4}) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0);
  EXPECT_TRUE(output.has("Resultcase: 2")) << output.text();
  EXPECT_TRUE(output.has("Superelements has inconsistent Result attributes."));
  EXPECT_EQ(stored(1, "RDRESREF", {3}).size(), 7U) << "the top one has the cases behind it, too";
}

// The others have the cases 1 and 2 of run 1.
TEST_F(ReadInterfaceFiles, AnotherOrderOfResultCasesIsNoDifference) {
  const std::vector<LevelCase> all = {{1, 1, 100}, {2, 1, 200}};
  // Order is told as a remark and leaves the exit status at 0, while Difference sets it to 1.
  // Cases are compared by their numbers and not by their places, so a list that lacks a case or
  // has one of its own is an Order as well.
  enum Told { Nothing, Order, Difference };
  const struct {
    std::string what;
    std::vector<LevelCase> cases;
    // In the last model both things happen at once: the cases change places and case 1 has another
    // analysis. The difference has to be found in spite of the order, and the remark about the
    // order is then left out.
    Told told;
  } models[] = {{"the same", all, Nothing},
                {"the other way round", {all[1], all[0]}, Order},
                {"one of them", {all[1]}, Order},
                {"a case of its own", {{5, 1, 500}}, Order},
                {"another run of case 2", {all[0], {2, 2, 200}}, Difference},
                {"another analysis of case 1", {{1, 1, 100, 2}, all[1]}, Difference},
                {"the same in another order", {all[1], {1, 1, 100, 2}}, Difference}};
  for (const auto& [name, text] : threeLevelFiles(all)) write(name, text);
  for (const auto& [what, cases, told] : models) {
    write("R7H3.KIF", levelModel(7, 3, cases));
    // Some of the models end with status 1, so each round starts from a fresh outcome.
    RUNOUTCOME = {};
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, told == Difference ? 1 : 0) << what << output.text();
    EXPECT_EQ(output.has("inconsistent Result attributes"), told == Difference) << what;
    EXPECT_EQ(output.has("list their resultcases in different orders"), told == Order) << what;
  }
}

// Case 5 has the reference of another one, and gets one behind those that are there.
TEST_F(ReadInterfaceFiles, ADamagedLoadCaseLeavesRoomForNewReferences) {
  for (const auto& [name, text] : threeLevelFiles({{1, 1, 100}, {2, 1, 200}})) write(name, text);
  // Neither number can serve as a basis for counting on. From 16777216 a float no longer holds
  // every whole number, so adding 1 may change nothing, and 3e9 does not fit into a 32-bit int.
  for (const double load : {16777216.0, 3e9}) {
    std::string text = levelModel(7, 3, {{5, 1, 500}});
    // This must be exactly the card that levelModel() writes for case 5. If that text changes,
    // find() returns npos and replace() throws, so the test cannot pass with an undamaged file.
    const std::string sound = card("RBLODCMB", {7, 1, 0, 1, 5, 1, 0});
    text.replace(text.find(sound), sound.size(), card("RBLODCMB", {7, 1, 0, 1, load, 1, 0}));
    write("R7H3.KIF", text);
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    // The other superelements have taken the references 1 and 2, so the displacements of case 5
    // are looked up under reference 3, at node 1. The damaged load number must not push that
    // reference elsewhere.
    EXPECT_EQ(stored(3, "RVNODDIS", {3, 1}).at(5), 503) << output.text();
  }
}

TEST_F(ReadInterfaceFiles, ATimeStepDiffersWhenItsTimeDoes) {
  write("R9.KIF", twoSuperelements());
  // The last two numbers are the step and its time; all else is equal in both superelements.
  const auto step = [](double number, double time) {
    return card("RDRESREF", {10, 1, 1, 5, 1, 0, 1, 2, number, time}) + endCard();
  };
  write("R5H2.KIF", block(5, 50) + step(1, 0.5));
  // Superelement 2 has step 1 at time 0.5. Step 1 at 0.75 contradicts it and gives status 1,
  // whereas step 2 at 0.75 is simply another step and gives 0.
  for (const double number : {1, 2}) {
    write("R7H3.KIF", block(7, 70) + step(number, 0.75));
    RUNOUTCOME = {};
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, number == 1 ? 1 : 0) << output.text();
  }
}

// Three models follow each other in one working file, and each must be read as if the file were
// empty. The files of the first model stay on the disk, so a hierarchy left behind would find them
// and show up in the output.
TEST_F(ReadInterfaceFiles, ANewModelTakesThePlaceOfTheOldOne) {
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50) + endCard());
  write("R7H3.KIF", block(7, 70) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0);
  write("R1.KIF", block(1, 4) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  EXPECT_FALSE(output.has("READING FILE")) << "the hierarchy of the old model is gone\n"
                                           << output.text();
  EXPECT_EQ(x(1), 4);

  // Superelement 2 is now of type 6. R5H2.KIF still exists with x = 50, so 60 proves that the name
  // was made from the new hierarchy.
  write("R8.KIF", card("IDENT", {2, 8, 3, 0}) + hierarchyCard(1, 8, 2, 0, {2}) +
                      hierarchyCard(2, 6, 1, 1) + endCard(1));
  write("R6H2.KIF", block(6, 60) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R8 ALL"), 0);
  EXPECT_EQ(x(2), 60) << output.text();
}

// The first block has but the list of superelements, and was saved before.
TEST_F(ReadInterfaceFiles, TheFormerModelStaysWhenTheSecondBlockIsDamaged) {
  write("R1.KIF", block(1, 4) + endCard());
  // The good part of the second block has x = 5, and so a mixture of the old and the new model
  // would be seen at once.
  write("R2.KIF", card("IDENT", {1, 1, 3, 0}) + hierarchyCard(1, 1, 1, 0) + endCard() +
                      block(1, 5) + "GCOORD  what is this?\n" + endCard());
  for (const char* status : {"NEW", "SCRATCH"}) {
    ASSERT_EQ(run(std::string("OPEN KIN ' ' W ") + status), 0);
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    // The first model has to be saved before the bad read, as it is this state that must come
    // back.
    save();
    EXPECT_EQ(run("READ KIF ' ' R2 ALL"), -1) << output.text();
    // Saving after the failure is the real test: what had been read of the bad file must not get
    // into the data base by it.
    save();
    EXPECT_EQ(x(1), 4) << status << output.text();
  }
}

TEST_F(ReadInterfaceFiles, AReadThatBringsNoneOfItsPartsHasFailed) {
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50) + endCard());
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  // Reads superelement 2 alone, so that there is something to keep while the read of superelement
  // 3 fails twice.
  ASSERT_EQ(run("READ KIF ' ' R9 1 END"), 0) << output.text();
  save();
  for (const char* text : {"", "GCOORD  what is this?\n"}) {
    // A text without characters is not written, so in that round R7H3.KIF does not exist. In the
    // other round it exists and breaks off at a bad line behind a good node, which must not be
    // kept either.
    if (*text != 0) write("R7H3.KIF", block(7, 70) + text);
    EXPECT_EQ(run("READ KIF ' ' R9 2 END"), -1) << output.text();
    save();
    EXPECT_EQ(x(2), 50) << output.text();
    EXPECT_EQ(x(3), -1) << output.text();
  }
}

// By it a data base is known to hold less than its backup.
TEST_F(ReadInterfaceFiles, AReadThatFailsTakesNoRoom) {
  std::string nodes;
  // These nodes stand in front of the bad line, so a read that kept or leaked what came before it
  // would raise the number of words in use.
  for (int node = 1; node <= 500; ++node) nodes += card("GCOORD", {double(node), 4, 0, 0});
  write("R1.KIF", block(1, 4) + endCard());
  write("R2.KIF", block(1, 5) + nodes + "GCOORD  what is this?\n" + endCard());
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  save();
  // The count is taken after a save, as is the one it is compared with, so both describe the same
  // state of the file.
  const std::int64_t words = wordsInUse(1);
  EXPECT_EQ(run("READ KIF ' ' R2 ALL"), -1) << output.text();
  save();
  EXPECT_EQ(wordsInUse(1), words);
  EXPECT_EQ(x(1), 4) << output.text();
}

// Reads the same model eight times with new values. Without reuse of room the file would come near
// eight times its first size; less than three times is allowed.
TEST_F(ReadInterfaceFiles, AModelThatIsReadAgainTakesTheRoomOfTheFormerOnes) {
  constexpr int nodes = 3000, cases = 3;
  // The argument becomes x of all nodes and the first displacement of each record, so a record
  // that an earlier reading left behind has a wrong number in it. Each model has 3 * 3000 = 9000
  // displacement records.
  const auto model = [&](double x) {
    std::string text = block(1, x, {1, 1, 1});
    for (int node = 2; node <= nodes; ++node) text += card("GCOORD", {double(node), x, 0, 0});
    // The negative length marks a card that gives the number of keys, 2, and their greatest
    // values, ahead of the records themselves.
    text += card("RVNODDIS", {-4, 2, cases, nodes});
    for (int load = 1; load <= cases; ++load) {
      for (int node = 1; node <= nodes; ++node)
        text += card("RVNODDIS", {7, double(load), double(node), 1, x, 0, 0});
    }
    return text + endCard();
  };
  std::uintmax_t once = 0;
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  for (int reading = 1; reading <= 8; ++reading) {
    write("R1.KIF", model(reading));
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    // After the readings 1, 3, 5 and 7 the data base is opened again. So a model is replaced both
    // in a file just opened and in one that has already taken a model.
    if (reading % 2 == 0) continue;  // twice in each run
    ASSERT_EQ(run("OPEN KIN ' ' W OLD WRITE"), 0) << output.text();
    if (reading == 1) once = std::filesystem::file_size("W.KIN");
    // The last node of the last case is asked for, which shows that the whole model was replaced
    // and not just its beginning.
    EXPECT_EQ(stored(1, "RVNODDIS", {cases, nodes})[4], reading);
    EXPECT_EQ(stored(1, "GCOORD", {nodes})[2], reading);
  }
  EXPECT_LT(std::filesystem::file_size("W.KIN"), 3 * once);
}

// Both models have a superelement 3, of type 7 in the first and of type 6 in the second. Until its
// own file is read, the new one must be absent and must not show the 70 of the old one.
TEST_F(ReadInterfaceFiles, SuperelementsOfTheModelBeforeAreAbsent) {
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50) + endCard());
  write("R7H3.KIF", block(7, 70) + endCard());
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  // The new model has another superelement 3, which is read in a second step.
  write("R8.KIF", card("IDENT", {2, 8, 3, 0}) + hierarchyCard(1, 8, 2, 0, {2, 3}) +
                      hierarchyCard(2, 5, 1, 1) + hierarchyCard(3, 6, 1, 1) + endCard(1));
  write("R5H2.KIF", block(5, 55) + endCard());
  write("R6H3.KIF", block(6, 60) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R8 1 END"), 0) << output.text();
  EXPECT_EQ(x(2), 55);
  EXPECT_EQ(x(3), -1);
  // Writing everything must leave out a superelement that has not been read, or the old data would
  // go out under the new name.
  ASSERT_EQ(run("WRITE KIF out_ ; ALL"), 0);
  EXPECT_FALSE(std::filesystem::exists("OUT_R6H3.KIF")) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R8 2 END"), 0) << output.text();
  // The data base is opened again for reading, so the checks below see what is in the file on the
  // disk.
  ASSERT_EQ(run("OPEN KIN ' ' W OLD READ"), 0) << output.text();
  EXPECT_EQ(x(2), 55);
  EXPECT_EQ(x(3), 60);
}

// Two load cases at node 1 with six components each, of which the third is -7 or -8. Behind the
// length that is stored in front it stands at place 9.
const std::string loads = card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}) +
                          card("BNLOAD", {2, 1, 0, 0, 1, 6, 0, 0, -8, 0, 0, 0});

// Each model file T with a type brings the load file L with the same type. The top superelement
// has type 9 and no L9, which is told but is no failure.
TEST_F(ReadInterfaceFiles, ModelFilesBringTheirLoads) {
  write("T9.FEM", twoSuperelements());
  write("T5.FEM", block(5, 50) + endCard());
  write("T7.FEM", block(7, 70) + endCard());
  write("L5.FEM", card("IDENT", {1, 5, 3, 0}) + loads + endCard());
  write("L7.FEM", loads + endCard());  // no identification in front
  ASSERT_EQ(run("READ FEM ' ' T9 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("READING FILE: T5.FEM"));
  EXPECT_TRUE(output.has("File name = L7.FEM"));
  EXPECT_TRUE(output.has("FILE NAME = L9.FEM")) << "the top superelement has none";
  for (const int superelement : {2, 3}) {
    const Numbers load = stored(superelement, "BNLOAD", {2, 1});
    // The length is asserted first, since the next line reaches for place 9.
    ASSERT_GE(load.size(), 10U) << superelement;
    EXPECT_EQ(load[9], -8);
    EXPECT_EQ(stored(superelement, "BNLOAD", {1, 1}).size(), load.size());
    // The identification of a load file serves to check it. It must not be stored as a second one
    // beside that of the model.
    EXPECT_TRUE(stored(superelement, "IDENT", {2}).empty());
  }
}

// Who copies a model renames its files, and the number in them stays.
TEST_F(ReadInterfaceFiles, ACopiedModelHasItsOwnLoads) {
  // The type in IDENT says to which model the loads belong, whatever the file is called. The tests
  // give -7 to one file and -1 to the other, so the force tells which was read.
  const auto loadFile = [](int type, double force) {
    return card("IDENT", {1, double(type), 3, 0}) +
           card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, force, 0, 0, 0}) + endCard();
  };
  // T7 holds a model of type 1, so both L7 and L1 may be meant. L7 goes first if it is of type 1
  // as well; if it is of type 7 it belongs to another model and L1 is read. L1 also serves when
  // there is no L7.
  const struct {
    std::string own, usual;  // what L7 and L1 hold
    int force;
    std::string told;
  } cases[] = {
      {loadFile(1, -7), "", -7, ""},
      {loadFile(1, -7), loadFile(1, -7), -7, ""},
      {loadFile(1, -7), loadFile(1, -1), -7, "L1.FEM HAS OTHER ONES, AND IS NOT READ."},
      {loadFile(7, -7), loadFile(1, -1), -1, "L7.FEM IS NOT READ"},
      {"", loadFile(1, -1), -1, ""},
      {"", "", 0, "FILE NAME = L1.FEM"},
  };
  write("T7.FEM", block(1, 4) + endCard());
  for (const auto& one : cases) {
    SCOPED_TRACE(one.own + one.usual);
    for (const auto& [name, content] : {std::pair("L7.FEM", one.own), {"L1.FEM", one.usual}}) {
      // Files of the round before are removed, since a case may need one of the two to be absent.
      std::filesystem::remove(name);
      if (!content.empty()) write(name, content);
    }
    RUNOUTCOME = {};
    ASSERT_EQ(run("READ FEM ' ' T7 ALL"), 0) << output.text();
    const Numbers load = stored(1, "BNLOAD", {1, 1});
    EXPECT_EQ(load.empty() ? 0 : load[9], one.force);
    EXPECT_TRUE(output.has(one.told)) << output.text();
    // This remark belongs to the third case alone, where both files are of type 1 and differ.
    // Equal files are passed over in silence.
    EXPECT_EQ(output.has("AND IS NOT READ."), one.told.starts_with("L1.FEM HAS"));
    EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
  }
}

TEST_F(ReadInterfaceFiles, LoadsThatAreThereAndCannotBeReadAreLost) {
  // Two files differ from L5.FEM only in the case of letters, so it is open which of them is
  // meant, and neither is read. This needs a file system that tells capital and small letters
  // apart.
  write("L5.fem", card("IDENT", {1, 5, 3, 0}) + loads + endCard());
  write("l5.fem", card("IDENT", {1, 5, 3, 0}) + loads + endCard());
  write("T5.FEM", block(5, 50) + endCard());
  ASSERT_EQ(run("READ FEM ' ' T5 ALL"), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << output.text();

  RUNOUTCOME = {};
  std::filesystem::remove("l5.fem");
  // Without IDENT the type of the model is unknown, and with it the name of the load file. The
  // nodes are read, but status 1 says that loads may be lacking.
  write("T5.FEM", card("GCOORD", {1, 2, 3, 4}) + endCard());
  ASSERT_EQ(run("READ FEM ' ' T5 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("Superelement type not available")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << output.text();

  write("T5.FEM", block(5, 50) + endCard());
  // Files that hold nothing, or just blank lines, count as cut off. One with a second set of loads
  // behind its end counts as damaged too, as it cannot be known which set is wanted.
  const struct {
    std::string loads, told;
  } lost[] = {{"", "ENDS WITHOUT IEND"},
              {"\n   \n\n", "ENDS WITHOUT IEND"},
              {loads + endCard() + loads + endCard(), "THE FILE GOES ON"}};
  for (const auto& one : lost) {
    RUNOUTCOME = {};
    write("L5.fem", one.loads);
    ASSERT_EQ(run("READ FEM ' ' T5 ALL"), 0) << output.text();
    EXPECT_TRUE(output.has(one.told)) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << output.text();
  }
  // The outcome is global, so the status 1 that was provoked here is taken away again.
  RUNOUTCOME = {};
}

// All that belongs to a file in a folder is there, too, wherever the user has typed the folder.
TEST_F(ReadInterfaceFiles, AFolderInTheNameIsThatOfAllFiles) {
  std::filesystem::create_directory("ship");
  write("ship/R9.KIF", twoSuperelements());
  write("ship/R5H2.KIF", block(5, 50) + endCard());
  write("R7H3.KIF", block(7, 70) + endCard());
  // R7H3.KIF exists, but in the working folder and not in ship. Superelement 3 must stay absent,
  // or parts of two models would be mixed.
  ASSERT_EQ(run("READ KIF ' ' ship/R9 ALL"), 0) << output.text();
  EXPECT_EQ(x(2), 50) << output.text();
  EXPECT_EQ(x(3), -1) << "another model";
  // The parts are written beside the new top file. There is already a ship/R5H2.KIF, which is kept
  // as .bak, and nothing may appear in the working folder.
  ASSERT_EQ(run("WRITE KIF ' ' ship/OUT 1 END"), 0) << output.text();
  EXPECT_TRUE(std::filesystem::exists("ship/R5H2.KIF.bak"));
  EXPECT_FALSE(std::filesystem::exists("R5H2.KIF"));

  write("ship/T5.FEM", block(5, 50) + endCard());
  write("ship/L5.FEM", loads + endCard());
  // The two commas leave an answer out, so the default is taken. If the folder had crept into the
  // default prefix, the name would become ship/ship/T5.
  ASSERT_EQ(run("READ FEM,,ship/T5 ALL"), 0) << "the prefix is offered as it was typed";
  EXPECT_GE(stored(1, "BNLOAD", {2, 1}).size(), 10U) << output.text();
}

// The text in front of R9 is part of a name here, not a prefix in the command. Whether it holds
// for the parts as well depends on the files that exist.
TEST_F(ReadInterfaceFiles, SuperelementsOfACopyAreNotThoseOfTheOriginal) {
  for (const std::string kind : {"KIF", "FEM"}) {
    const bool isFem = kind == "FEM";
    const std::string top = isFem ? "T9" : "R9", second = isFem ? "T5." : "R5H2.",
                      third = isFem ? "T7." : "R7H3.";
    write("ship-" + top + "." + kind, twoSuperelements());
    write(second + kind, block(5, 50) + endCard());
    write(third + kind, block(7, 70) + endCard());
    // No part has the front ship-, so the plain names are used as a way out.
    ASSERT_EQ(run("READ " + kind + " ' ' ship-" + top + " ALL"), 0);
    EXPECT_EQ(x(2), 50) << "the top file alone has another name\n" << output.text();

    // One part with the front is enough to make the set a copy of its own. Then ship-R7H3 is
    // reported as absent although R7H3 is there, because that one belongs to the model that was
    // copied.
    write("ship-" + second + kind, block(5, 55) + endCard());
    ASSERT_EQ(run("READ " + kind + " ' ' ship-" + top + " ALL"), 0);
    EXPECT_EQ(x(2), 55) << output.text();
    EXPECT_TRUE(output.has("FILE NAME = SHIP-" + third + kind)) << "missing, as beside a prefix";
    EXPECT_TRUE(output.has(upperCase(second) + kind + " IS ANOTHER ONE")) << output.text();
  }
}

TEST_F(ReadInterfaceFiles, SuperelementsBetweenTopAndBottomAreReadAndWritten) {
  // The top superelement 1 has 2 and 4 below it; 2 contains 3, and 4 contains 5. Just 3 and 5 are
  // of the lowest level and can be selected, as 1 and 2.
  const std::string top = card("IDENT", {3, 9, 3, 0}) + hierarchyCard(1, 9, 3, 0, {2, 4}) +
                          hierarchyCard(2, 8, 2, 1, {3}) + hierarchyCard(3, 5, 1, 2) +
                          hierarchyCard(4, 6, 2, 1, {5}) + hierarchyCard(5, 7, 1, 4) + endCard(1);
  write("R9.KIF", top);
  write("R8H2.KIF", block(8, 80) + endCard());
  write("R5H3.KIF", block(5, 50) + endCard());
  write("R7H5.KIF", block(7, 70) + endCard());
  RUNOUTCOME = {};
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  // A superelement between top and bottom may consist of its parts alone, so a file that does not
  // exist is told for it and leaves the status at 0.
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << "R6H4 isn't there\n" << output.text();
  EXPECT_TRUE(output.has("THERE IS NO FILE R6H4.KIF")) << "the other one has its file";
  EXPECT_EQ(x(2), 80);
  EXPECT_EQ(x(3), 50);
  ASSERT_EQ(run("WRITE KIF OUT_ R9 ALL"), 0) << output.text();
  EXPECT_NE(read("OUT_R8H2.KIF").find(card("GCOORD", {1, 80, 0, 0})), std::string::npos);
  EXPECT_FALSE(std::filesystem::exists("OUT_R6H4.KIF"));
  // Selection 2 is superelement 5, which hangs on 4. The way up from it does not pass 2, and so
  // R8H2 is not touched.
  ASSERT_EQ(run("READ KIF OUT_ R9 2 END"), 0) << output.text();
  EXPECT_FALSE(output.has("R8H2")) << "it has no part in the superelement that is read";
}

// It has no key: whoever wants all of the model gets it.
TEST_F(ReadInterfaceFiles, ASuperelementOfAHigherLevelMayHaveNoParts) {
  // Superelement 3 is of level 2 but has an empty list below it. A search that only follows the
  // lowest level would pass it by, in reading as well as in writing.
  write("R9.KIF", card("IDENT", {3, 9, 3, 0}) + hierarchyCard(1, 9, 3, 0, {2, 3}) +
                      hierarchyCard(2, 8, 1, 1) + hierarchyCard(3, 5, 2, 1) + endCard(1));
  write("R8H2.KIF", block(8, 80) + endCard());
  write("R5H3.KIF", block(5, 50) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  EXPECT_EQ(x(3), 50) << output.text();
  ASSERT_EQ(run("WRITE KIF OUT_ R9 ALL"), 0) << output.text();
  EXPECT_TRUE(std::filesystem::exists("OUT_R5H3.KIF"));
}

// The model is good and is kept, so the command returns 0; the loss of the loads shows in the
// status. The two sound loads in front of the bad line are dropped with it, since half of the
// loads would pass for all of them.
TEST_F(ReadInterfaceFiles, ADamagedLoadFileIsNoSuccess) {
  write("T5.FEM", block(5, 50) + endCard());
  write("L5.FEM", card("IDENT", {1, 5, 3, 0}) + loads + "BNLOAD  what is this?\n" + endCard());
  ASSERT_EQ(run("READ FEM ' ' T5 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("ERROR: THE LOADS COULD NOT BE READ.")) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  EXPECT_TRUE(stored(1, "BNLOAD", {1, 1}).empty()) << "of a part nothing is kept";
}

// WRITE FEM puts all loads into the model file, beside the load file that they came from.
TEST_F(ReadInterfaceFiles, LoadsThatBothFilesHaveCountOnce) {
  const auto load = [](double force) {
    return card("BNLOAD", {1, 1, 0, 0, 1, 6, 100, 0, force});  // WRITE fills the last line
  };
  const auto forces = [] {
    EXPECT_FALSE(stored(1, "IDENT", {1}).empty());
    // Records with the same keys come one behind the other in a single list. Each begins with its
    // length, which counts itself, so adding it to i leads to the next record.
    const std::vector<double> records = storedNumbers("BNLOAD", {1, 1});
    Numbers all;
    for (std::size_t i = 0; i < records.size(); i += static_cast<std::size_t>(records[i]))
      all.push_back(float(records.at(i + 9)));
    return all;
  };
  write("T1.FEM", block(1, 4) + endCard());
  // The same force twice is twice the force.
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + load(100) + load(100) + load(0.1) +
                      card("TDLOAD", {4, 1, 104, 0}) + "        DEAD\n" + endCard());
  // In round 1 the loads come from L1 alone. WRITE then puts them into T1, so from round 2 on both
  // files have them and all three of L1 are left out.
  for (int round = 1; round <= 3; ++round) {
    ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
    EXPECT_EQ(output.has("0 LOAD RECORDS ARE ADDED, 3 ARE LEFT OUT"), round > 1) << output.text();
    // Two equal forces have to survive, so loads are matched one to one and not merely by whether
    // an equal one exists. The 0.1 must still be found equal after it has been written as text and
    // read again.
    EXPECT_EQ(forces(), (Numbers{100, 100, 0.1F})) << round;
    ASSERT_EQ(run("WRITE FEM ' ' T1 1"), 0) << output.text();
  }
}

// Loads as their load case, node and force; those of case 0 are masses of the node.
struct Load {
  int loadCase, node;
  double value;
  // The order is by load case, node and value, which sorts the masses to the front. The defaulted
  // comparison also brings the == that the comparison of whole lists needs.
  auto operator<=>(const Load&) const = default;
};
using Loads = std::vector<Load>;
// The value stands behind three numbers in a mass card's stored form and behind seven in that of a
// load, the length included. The test below picks it out at places 3 and 7.
std::string loadCards(const Loads& all) {
  std::string text;
  for (const auto& [loadCase, node, value] : all) {
    text += loadCase == 0 ? card("BNMASS", {double(node), 1, value, 0})
                          : card("BNLOAD", {double(loadCase), 1, 0, 0, double(node), 1, value, 0});
  }
  return text;
}

TEST_F(ReadInterfaceFiles, AnEditedModelFileIsRight) {
  constexpr double gravity = -9.81;  // of the model file alone, in case 1
  // Collects all loads and masses of three nodes and three cases, in sorted order. The expected
  // lists must be written in the same order, as the lists are compared place by place.
  const auto read = [&] {
    Loads all;
    for (const int node : {1, 2, 3}) {
      for (const int loadCase : {1, 2, 3}) {
        const std::vector<double> records = storedNumbers("BNLOAD", {loadCase, node});
        for (std::size_t i = 0; i < records.size(); i += static_cast<std::size_t>(records[i]))
          all.push_back({loadCase, node, records.at(i + 7)});
      }
      const std::vector<double> masses = storedNumbers("BNMASS", {node});
      for (std::size_t i = 0; i < masses.size(); i += static_cast<std::size_t>(masses[i]))
        all.push_back({0, node, masses.at(i + 3)});
    }
    std::ranges::sort(all);
    return all;
  };
  // Where both files load the same case, the loads of the model file stand. They are told as
  // different if the load file has one that the model lacks, equal ones being counted: 40 once
  // against 40 twice is a difference. Cases of the load file alone are added, and masses are
  // treated like a case of their own.
  const struct {
    const char* what;
    Loads model, loads, expected;
    std::string told;  // of the cases that differ
    // T1 and L1 belong together by their names. DECK only has the type in common with L1, and so a
    // contradiction in case 2 keeps out case 3 of the load file, too.
    const char* name = "T1";
  } cases[] = {
      {"equal", {{2, 1, 40}, {2, 2, 40}}, {{2, 2, 40}, {2, 1, 40}}, {{2, 1, 40}, {2, 2, 40}}, ""},
      {"changed",
       {{2, 1, 50}, {2, 2, 50}},
       {{2, 1, 40}, {2, 2, 40}},
       {{2, 1, 50}, {2, 2, 50}},
       "LOAD CASE 2."},
      {"taken out", {{2, 1, 40}}, {{2, 1, 40}, {2, 2, 40}}, {{2, 1, 40}}, "LOAD CASE 2."},
      {"one of equal ones taken out",
       {{2, 1, 40}},
       {{2, 1, 40}, {2, 1, 40}},
       {{2, 1, 40}},
       "LOAD CASE 2."},
      {"moved, beside others",
       {{2, 1, 40}, {3, 2, 7}},
       {{2, 2, 40}, {3, 2, 7}},
       {{2, 1, 40}, {3, 2, 7}},
       "LOAD CASE 2."},
      {"changed in one place, moved in another",
       {{2, 1, 40}},
       {{2, 1, 50}, {2, 2, 5}},
       {{2, 1, 40}},
       "LOAD CASE 2."},
      {"added", {{2, 1, 40}, {2, 2, 40}}, {{2, 1, 40}}, {{2, 1, 40}, {2, 2, 40}}, ""},
      {"other cases", {{2, 1, 40}}, {{1, 2, 5}, {3, 1, 7}}, {{1, 2, 5}, {2, 1, 40}, {3, 1, 7}}, ""},
      {"masses", {{0, 1, 50}, {2, 1, 40}}, {{0, 1, 60}}, {{0, 1, 50}, {2, 1, 40}}, "MASSES."},
      {"both",
       {{0, 1, 50}, {2, 1, 40}, {3, 1, 1}},
       {{0, 1, 60}, {2, 1, 4}, {3, 1, 2}},
       {{0, 1, 50}, {2, 1, 40}, {3, 1, 1}},
       "LOAD CASES 2, 3 AND MASSES."},
      {"another model's",
       {{2, 1, 40}},
       {{2, 2, 5}, {3, 2, 5}},
       {{2, 1, 40}},
       "LOAD CASES 2, 3.",
       "DECK"},
  };
  for (const auto& one : cases) {
    // The loads that are chosen do not depend on the age of the files, but the status does. A
    // newer load file whose changes are passed over gives status 1.
    for (const bool isLoadFileNewer : {false, true}) {
      SCOPED_TRACE(one.what);
      const std::string name = one.name, model = name + ".FEM";
      write(model, block(1, 4) + card("BGRAV", {1, 0, 0, 0, 0, 0, gravity, 0}) +
                       loadCards(one.model) + endCard());
      write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + loadCards(one.loads) + endCard());
      const auto time = std::filesystem::last_write_time(model);
      // The time is set by hand, because two files written in quick succession may get equal times
      // or not. With 0 hours the load file is exactly as old as the model.
      std::filesystem::last_write_time("L1.FEM",
                                       time + std::chrono::hours(isLoadFileNewer ? 1 : 0));
      RUNOUTCOME = {};
      ASSERT_EQ(run("READ FEM ' ' " + name + " ALL"), 0) << output.text();
      EXPECT_EQ(read(), one.expected) << output.text();
      // A load that the model has beyond the load file looks like an addition while the load file
      // is no newer. If the load file is newer, it may have been taken out there, so case 2 is
      // named.
      const bool wasTakenOut = isLoadFileNewer && one.what == std::string("added");
      const std::string told = wasTakenOut ? "LOAD CASE 2." : one.told;
      EXPECT_EQ(output.has(model + " AND L1.FEM DIFFER IN " + told), !told.empty())
          << output.text();
      EXPECT_EQ(RUNOUTCOME.exitStatus, isLoadFileNewer && !told.empty()) << output.text();
    }
  }
  RUNOUTCOME = {};
}

// A crane that was moved would be there twice.
TEST_F(ReadInterfaceFiles, LoadCasesWithTheLoadsOfBothFilesAreNamed) {
  // No load of one file has its place in the other: case 1 acts on node 1 here and on node 2
  // there. The files then pass for two halves of one model and both loads are kept, with a remark
  // that names the case.
  write("T1.FEM", block(1, 4) + loadCards({{1, 1, 5}, {2, 1, 5}}) + endCard());
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + loadCards({{1, 2, 5}, {3, 2, 7}}) + endCard());
  ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("THE LOADS OF BOTH FILES ACT IN LOAD CASE 1.")) << output.text();
}

// Results of steel and of aluminium in one file would look alike.
TEST_F(ReadInterfaceFiles, TheModelFileHasItsOwnMaterialsAndSections) {
  const auto steel = card("MISOSEL", {1, 2.1E11, 0.3, 7850}),
             aluminium = card("MISOSEL", {1, 7E10});
  const auto pipe = card("GPIPE", {2, 0, 0.5, 0.01, 1, 1});
  write("T1.FEM", block(1, 4) + steel + pipe + loadCards({{1, 1, 5}}) + endCard());
  // The model has material 1 and section 2. A record of L1 with the same number is left out and
  // told, unless it is equal; material 3 is new and is added.
  const struct {
    std::string loads, told;
    std::size_t materials = 1;
  } cases[] = {
      {steel + pipe, ""},
      {aluminium, "MISOSEL: RECORDS DEFINED TWICE: 1. THE FIRST ONES COUNT."},
      {aluminium, "FILE NAME = L1.FEM, READ BEHIND T1.FEM"},
      {card("GBOX", {2, 0.5, 0.01, 0.01, 0.01, 0.3, 1, 1}), "GBOX: RECORDS DEFINED TWICE: 1."},
      {card("GBEAMG", {2, 0, 0.01, 1, 1, 1, 0, 0, 0, 0, 0, 0}),
       "GBEAMG: RECORDS DEFINED TWICE: 1."},
      {card("MISOSEL", {3, 7E10}), "", 2},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.loads);
    write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + one.loads + loadCards({{1, 1, 5}}) + endCard());
    ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
    EXPECT_TRUE(output.has(one.told)) << output.text();
    EXPECT_EQ(output.has("DEFINED TWICE"), !one.told.empty()) << output.text();
    output.clear();
    ASSERT_EQ(run("WRITE FEM ' ' OUT 1"), 0) << output.text();
    std::ifstream file("OUT.FEM");
    std::size_t materials = 0, others = 0;
    for (std::string line; std::getline(file, line);) {
      // The comparison counts as 1 when it is true. The blank behind the name keeps longer record
      // names out of the count.
      materials += line.starts_with("MISOSEL ");
      others += line.starts_with("GBOX ") || line.starts_with("GBEAMG ");
    }
    EXPECT_EQ(materials, one.materials);
    // A section number is shared by all kinds of sections: the pipe 2 of the model keeps out a box
    // 2 or a beam 2, though their records have other names.
    EXPECT_EQ(others, 0U);
  }
}

// WRITE has put all loads into the model file, and the user goes on with the other one.
TEST_F(ReadInterfaceFiles, ALoadCaseThatWasTakenOutOfTheLoadFileIsNamed) {
  // Both cases are in L1 at first, and WRITE copies them into T1. What is later deleted from L1 is
  // therefore still in the model and goes on acting.
  const std::string begin = card("IDENT", {1, 1, 3, 0}), one = loadCards({{1, 1, 5}});
  write("T1.FEM", block(1, 4) + endCard());
  write("L1.FEM", begin + one + loadCards({{3, 2, 7}}) + endCard());
  ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE FEM ' ' T1 1"), 0) << output.text();
  const auto written = std::filesystem::last_write_time("T1.FEM");
  // With case 1 left in the load file, case 3 is named; with no load left, both are.
  for (const auto& [left, told] :
       {std::pair(one, "IN LOAD CASE 3."), {"", "IN LOAD CASES 1, 3."}}) {
    write("L1.FEM", begin + left + endCard());
    // The load file must be newer than the model that was written, for only then can the lack of a
    // case mean that it was taken out.
    std::filesystem::last_write_time("L1.FEM", written + std::chrono::hours(1));
    RUNOUTCOME = {};
    ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
    EXPECT_TRUE(output.has(told)) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  }
  RUNOUTCOME = {};
}

TEST_F(ReadInterfaceFiles, SupportsThatWereTakenOutOfTheModelFileStayOut) {
  const auto supports = [](const std::vector<int>& nodes) {
    std::string text;
    for (const int node : nodes) text += card("BNBCD", {double(node), 1, 1, 0});
    return text;
  };
  // If the files have a supported node in common, the list of the model file counts: {1} against
  // {1, 2, 3} leaves 1. If they have none in common, as {1, 2} and {3}, the lists are joined.
  const struct {
    std::vector<int> model, loads, expected;
    bool isTold;
  } cases[] = {
      {{1, 2}, {1, 2}, {1, 2}, false},
      {{1}, {1, 2, 3}, {1}, true},
      {{1, 2}, {3}, {1, 2, 3}, false},
      {{}, {1, 2}, {1, 2}, false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(testing::PrintToString(one.loads));
    write("T1.FEM", block(1, 4) + supports(one.model) + endCard());
    write("L1.FEM",
          card("IDENT", {1, 1, 3, 0}) + supports(one.loads) + loadCards({{1, 1, 5}}) + endCard());
    ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
    std::vector<int> nodes;
    for (const int node : {1, 2, 3})
      if (!stored(1, "BNBCD", {node}).empty()) nodes.push_back(node);
    EXPECT_EQ(nodes, one.expected);
    EXPECT_EQ(output.has("T1.FEM AND L1.FEM DIFFER IN SUPPORTS."), one.isTold) << output.text();
  }
}

// A load case that is deleted from the model file alone comes back: the user learns from where.
TEST_F(ReadInterfaceFiles, ALoadCaseOfTheLoadFileAloneIsNamed) {
  // Case 3 is not in the model file and is read from L1. It is added, and the message says where
  // it came from.
  write("T1.FEM", block(1, 4) + loadCards({{1, 1, 5}}) + endCard());
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + loadCards({{1, 1, 5}, {3, 2, 7}}) + endCard());
  ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("ONLY THERE: LOAD CASE 3.")) << output.text();
}

TEST_F(ReadInterfaceFiles, LoadFilesMayHaveTheOtherForm) {
  // Its records are those that the program itself writes.
  write("R1.KIF", block(1, 4) + loads + endCard());
  // The loads are read and written once to obtain a file in the unformatted form, which then gets
  // the name of a load file. The reader has to find out the form from the content, since the name
  // says nothing about it.
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  ASSERT_EQ(run("WRITE KIU ' ' LOADS ALL"), 0);
  std::filesystem::rename("LOADS.KIU", "L1.FEM");
  write("T1.FEM", card("IDENT", {1, 1, 3, 0}) + endCard());
  ASSERT_EQ(run("READ FEM ' ' T1 ALL"), 0);
  EXPECT_TRUE(output.has("Trying UNFORMATTED read instead.")) << output.text();
  EXPECT_GE(stored(1, "BNLOAD", {2, 1}).size(), 10U);
}

// The model in L1.FEM is of type 1, so the load file that belongs to it would be L1.FEM again.
// Reading it a second time would compare the loads with themselves.
TEST_F(ReadInterfaceFiles, ALoadFileThatIsReadByItselfIsNotItsOwnLoadFile) {
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + loads + endCard());
  ASSERT_EQ(run("READ FEM ' ' L1 ALL"), 0);
  EXPECT_GE(stored(1, "BNLOAD", {2, 1}).size(), 10U);
  EXPECT_FALSE(output.has("ARE ADDED TO THE MODEL") || output.has("ARE LEFT OUT")) << output.text();
}

TEST_F(ReadInterfaceFiles, AHierarchyOfOneSuperelementHasItsDataInTheSecondBlock) {
  const std::string top = card("IDENT", {1, 1, 3, 0}) + hierarchyCard(1, 1, 1, 0);
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) + loads + endCard());
  for (const char* kind : {"KIF", "FEM"}) {
    // In A the first block has the hierarchy alone and the node is in the second; in B the node is
    // in the first and there is no other block. Both layouts must give superelement 1 its data.
    write(std::string("A.") + kind, top + endCard(1) + block(1, 8) + endCard(1) + endCard(2));
    write(std::string("B.") + kind, top + card("GCOORD", {1, 4, 0, 0}) + endCard());
    ASSERT_EQ(run(std::string("READ ") + kind + " ' ' A ALL"), 0) << output.text();
    EXPECT_EQ(x(1), 8) << kind;
    // The L file goes with FEM alone; a KIF model must not take its loads although the type fits.
    EXPECT_EQ(stored(1, "BNLOAD", {2, 1}).empty(), kind == std::string("KIF"));
    ASSERT_EQ(run(std::string("READ ") + kind + " ' ' B ALL"), 0) << output.text();
    EXPECT_EQ(x(1), 4) << "a file without a second block keeps its first one";
  }
}

TEST_F(ReadInterfaceFiles, ASecondBlockThatIsNoRepetitionAddsItsDataOrIsTold) {
  const auto results = [](double value) {
    return card("RDRESREF", {7, 1, 1, 1, 0, 0, 0}) + card("RVNODDIS", {6, 1, 1, 1, 0, value});
  };
  // With the length in front such a load has 13 stored numbers, so the two of the model give 26. A
  // block that was added without comparison would give 52.
  const std::string load = card("BNLOAD", {5, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0});
  const std::string model = block(1, 4) + load + load;
  // A second block may repeat the first or bring records that the first lacks. If it contradicts
  // the first, or has one load more, the first block stands alone, the rest is told and the status
  // is 1.
  const struct {
    std::string what, first, second;
    bool isTold;
    std::size_t loads;  // numbers of both
    float value;
  } files[] = {{"the same twice", model + results(1), model + results(1), false, 26, 1},
               {"a model and its results", model, block(1, 4) + results(1), false, 26, 1},
               {"results and their model", results(1), model, false, 26, 1},
               {"two analyses", model + results(1), model + results(2), true, 26, 1},
               {"results of two analyses", results(1), results(2), true, 0, 1},
               {"a load more", model, model + load + results(1), true, 26, 0}};
  for (const auto& file : files) {
    // The card of a hierarchy with one superelement in front is what lets a second block follow.
    write("R1.KIF", hierarchyCard(1, 1, 1, 0) + file.first + endCard(1) + file.second + endCard());
    RUNOUTCOME = {};
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << file.what << output.text();
    EXPECT_EQ(output.has("THE FILE GOES ON"), file.isTold) << file.what << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, file.isTold ? 1 : 0) << file.what;
    EXPECT_EQ(storedNumbers("BNLOAD", {5, 1}).size(), file.loads) << file.what;
    const Numbers displacements = stored(1, "RVNODDIS", {1, 1});
    EXPECT_EQ(displacements.empty() ? 0 : displacements.back(), file.value) << file.what;
  }

  // The list of cases may stand in front alone.
  const std::string all = results(1), cases = all.substr(0, all.find("RVNODDIS"));
  write("R1.KIF", hierarchyCard(1, 1, 1, 0) + cases + endCard(1) + model +
                      all.substr(cases.size()) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_FALSE(storedNumbers("RDRESREF", {1}).empty());
  // What a user has put behind the end of the file is no second block.
  write("R1.KIF", hierarchyCard(1, 1, 1, 0) + block(1, 4) + endCard() + load + endCard());
  RUNOUTCOME = {};
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << output.text();
  EXPECT_TRUE(storedNumbers("BNLOAD", {5, 1}).empty());
}

TEST_F(ReadInterfaceFiles, AModelBehindOneOfAnOldResultsFileStandsAlone) {
  // A top superelement 1 with 2 and 3 below it; the top one has no data.
  OldResultsText old(true);
  // Gives two superelements below the top one. Their types are set in the loop below, and the last
  // of them ends up as superelement 3.
  old.integers(100, {0, 0, 0, 2, 1, 1, 0, 3, 1, 2});
  OldResultsBlock point;
  point.integers = {{3, {1}}};
  point.reals = {{7, {0, 9, 0, 0}}, {8, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}};
  for (const int type : {5, 7}) {
    point.type = type;
    old.block(point);
  }
  write("OLD.RES", old.text);
  write("R1.KIF", block(5, 4) + endCard());
  ASSERT_EQ(run("READ RES-FORMATTED ' ' OLD ' ' FORMATTED FORMATTED ALL"), 0) << output.text();
  // Makes sure that superelement 3 was there. Without this the -1 further down would prove
  // nothing.
  ASSERT_EQ(x(3), 9) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_EQ(x(1), 4);
  EXPECT_EQ(x(2), -1);
  EXPECT_EQ(x(3), -1);
  ASSERT_EQ(run("WRITE KIF ' ' OUT ALL"), 0) << output.text();
  // The model of one superelement must not inherit the hierarchy either, as a later READ of the
  // written file would look for parts.
  EXPECT_EQ(read("OUT.KIF").find("HIERARCH"), std::string::npos) << read("OUT.KIF");

  // The other way round: an old results file of one superelement.
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50) + endCard());
  write("R7H3.KIF", block(7, 70) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  // The old results now replace a model with parts. The block is the last one of the loop above,
  // so it still has type 7, and its node with x = 9 has to arrive in superelement 1.
  OldResultsText one(true);
  one.integers(100, {0, 0, 0, 1, 0});
  one.block(point);
  write("OLD.RES", one.text);
  ASSERT_EQ(run("READ RES-FORMATTED ' ' OLD ' ' FORMATTED FORMATTED ALL"), 0) << output.text();
  EXPECT_EQ(x(1), 9);
  EXPECT_EQ(x(2), -1);
  EXPECT_EQ(x(3), -1);
}

// Nothing is stored before the last answer, in a file of the user's or a scratch file.
TEST_F(ReadInterfaceFiles, ACommandThatIsEndedKeepsTheModel) {
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50) + endCard());
  write("R7H3.KIF", block(7, 70) + endCard());
  write("R1.KIF", block(1, 4) + endCard());
  write("T1.FEM", block(1, 4) + endCard());
  write("R8.KIF", card("IDENT", {2, 8, 3, 0}) + hierarchyCard(1, 8, 2, 0, {2}) +
                      hierarchyCard(2, 6, 1, 1) + endCard(1));
  OldResultsText old(true);
  old.integers(100, {0, 0, 0, 1, 0});
  write("OLD.RES", old.text);
  for (const char* open : {"OPEN KIN ' ' W NEW", ""}) {
    if (*open != '\0') {
      ASSERT_EQ(run(open), 0);
    }
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    // The commands stop at different questions, by .. or by END, and some do so after the new file
    // has been named or its list of superelements is known. All of them return 0, as giving up is
    // no error.
    for (const char* command :
         {"READ KIF ' ' R1 ..", "READ KIF ' ' R1 END", "READ KIF ' ' R8 ..", "READ KIF ' ' R8 END",
          "READ FEM ' ' T1 ..", "READ RES-FORMATTED ' ' OLD ..",
          "READ RES-FORMATTED ' ' OLD ' ' FORMATTED FORMATTED ..",
          "READ RES-FORMATTED ' ' OLD ' ' FORMATTED FORMATTED END"}) {
      EXPECT_EQ(run(command), 0) << command << output.text();
      EXPECT_TRUE(WORKINGFILE.hasData) << command;
      EXPECT_EQ(x(2), 50) << command;
      EXPECT_EQ(x(3), 70) << command;
      // The hierarchy card of R9 has 8 + 2 = 10 numbers. That of R8 would have 9, so the length
      // shows whether the new hierarchy was stored too early.
      EXPECT_EQ(stored(1, "HIERARCH", {1}).size(), 10U) << command;
    }
  }
}

TEST_F(ReadInterfaceFiles, BadFilesEndTheCommandAndTheOldDataStay) {
  write("R1.KIF", block(1, 4) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  // One sign inside a number is spoiled. In the first case it is the third record, behind the
  // IDENT and GCOORD of block(), and the message has to give that count.
  std::string bad = card("GCOORD", {2, 1, 1, 1});
  bad[30] = 'x';
  // The last case is a ring: superelement 1 lists 2, and 2 lists 1 on the same level. Following
  // such a list downwards would not come to an end.
  const struct {
    std::string content, reason;
  } cases[] = {{block(1, 5) + bad + endCard(), "RECORD          3"},
               {"", "THE FILE HOLDS NO DATA"},
               {"hello\n", "hello IS NOT A KNOWN RECORD"},
               {card("IDENT", {2, 9, 3, 0}) + hierarchyCard(1, 9, 2, 0, {2}) +
                    hierarchyCard(2, 5, 2, 1, {1}),
                "HIERARCHY OF SUPERELEMENTS IS DAMAGED"}};
  for (const auto& one : cases) {
    write("BAD$.KIF", one.content);
    EXPECT_EQ(run("READ KIF ' ' 'BAD$' ALL"), -1) << one.content;
    EXPECT_TRUE(output.has("FILE NAME = BAD$.KIF")) << output.text();
    EXPECT_TRUE(output.has(one.reason)) << output.text();
    // The file must be closed after a failure as well, since the next round writes and reads the
    // same name.
    EXPECT_FALSE(unitIsOpen(WORKSTATE.interfaceRead));
    EXPECT_EQ(x(1), 4);
  }

  // In a model with parts a bad file costs only its own superelement. R5H2 has a good node before
  // the bad record and is dropped as a whole, while R7H3 lacks just its last record and is kept.
  write("R9.KIF", twoSuperelements());
  write("R5H2.KIF", block(5, 50) + bad + endCard());
  write("R7H3.KIF", block(7, 70));  // ends without a last record
  EXPECT_EQ(run("READ KIF ' ' R9 ALL"), 0);
  EXPECT_TRUE(output.has("FILE NAME = R5H2.KIF")) << output.text();
  EXPECT_EQ(x(2), -1) << "nothing of a superelement that was read in part";
  EXPECT_EQ(x(3), 70);
}

}  // namespace
}  // namespace quandel
