// Whoever reads, merges and writes Interface Files at night finds on standard error what the
// program knows, and nothing else.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <regex>
#include <utility>
#include <vector>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Files = std::vector<std::pair<std::string, std::string>>;

class InterfaceFilesAtNight : public TemporaryFolder {
 protected:
  struct Outcome {
    int status = 0;
    std::string errors;
  };
  static Outcome run(const std::string& commands) {
    write("run.jnl", commands + "\nEXIT\n");
    const int status =
        std::system("'" QUANDEL_PROGRAM "' /RUN-MODE=BATCH run.jnl </dev/null >output 2>errors");
    return {WEXITSTATUS(status), read("errors")};
  }
};

// What a model of two plates has; each test changes a part of it.
struct Plates {
  double thickness = 0.01, modulus = 2.1e11, held = 1, section = 1, firstElement = 1, type = 1,
         material = 1;
  std::string text() const {
    std::string cards = card("IDENT", {1, type, 3, 0});
    for (double node = 1; node <= 6; ++node)
      cards += card("GNODE", {100 + node, node, 6, 123456}) + card("GCOORD", {node, node, 0, 0});
    cards += card("MISOSEL", {1, modulus, 0.3, 7850, 0, 0, 0, 0}) +
             card("GELTH", {1, thickness, 0, 0}) + card("GELTH", {2, 0.5, 0, 0}) +
             card("BNBCD", {1, 6, 1, 1, held, 0, 0, 0});
    for (double element = 1; element <= 2; ++element)
      cards += card("GELMNT1", {firstElement + element, element, 24, 0, element, element + 1,
                                element + 3, element + 4}) +
               card("GELREF1", {element, material, 0, 0, 0, 0, 0, 0, section, 0, 0, 0});
    return cards;
  }
};
// Displacements of a node in two result cases, and the load cases behind them.
std::string results(double value, bool withLoadCases = false) {
  std::string cards = card("RDNODRES", {4, 1, 1, 3});
  for (double one = 1; one <= 2; ++one) {
    cards += card("RDRESREF", {7, one, 1, one, 0, 0, 0});
    if (withLoadCases) cards += card("RBLODCMB", {7, one, 0, 1, one, 1, 0});
    cards += card("RVNODDIS", {6, one, 1, 1, 0, one * value});
  }
  return cards;
}
std::string load(double loadCase, double force) {
  return card("BNLOAD", {loadCase, 1, 0, 0, 1, 6, 0, 0, force, 0, 0, 0});
}
std::string hierarchy(double type) {
  return card("IDENT", {2, type, 3, 0}) + card("HIERARCH", {10, 1, type, 1, 3, 0, 0, 2, 2, 4}) +
         card("HIERARCH", {9, 2, 8, 1, 2, 0, 1, 1, 3}) +
         card("HIERARCH", {8, 3, 5, 1, 1, 0, 2, 0}) +
         card("HIERARCH", {9, 4, 6, 1, 2, 0, 1, 1, 5}) +
         card("HIERARCH", {8, 5, 7, 1, 1, 0, 4, 0}) + endCard(1);
}

TEST_F(InterfaceFilesAtNight, StandardErrorHasWhatSomebodyMustKnow) {
  const Plates usual;
  const auto part = [](double type) { return Plates{.type = type}.text() + endCard(); };
  const std::string plain = usual.text() + results(1) + endCard(),
                    readAndMerge = "READ KIF ' ' R1 ALL\nMERGE KIF ' ' R2 ALL";
  const auto merged = [&](const Plates& other) {
    return Files{{"R1.KIF", plain}, {"R2.KIF", other.text() + results(2) + endCard()}};
  };
  const Files levels = {{"R9.KIF", hierarchy(9)},
                        {"R8H2.KIF", part(8)},
                        {"R5H3.KIF", part(5)},
                        {"R6H4.KIF", part(6)},
                        {"R7H5.KIF", part(7)}};
  const auto with = [](Files files, const Files& more) {
    files.insert(files.end(), more.begin(), more.end());
    return files;
  };
  const Files withBeam = {
      {"R1.KIF", usual.text() + card("GIORH", {3, 0.3, 0.01, 0.1, 0.01, 0.1, 0.01, 1, 1}) +
                     card("GELMNT1", {9, 3, 15, 0, 1, 2, 0, 0}) +
                     card("GELREF1", {3, 1, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0}) + endCard()}};
  const std::string readLevels = "READ KIF ' ' R9 ALL";
  const struct {
    const char* what;
    Files files;
    std::string commands, told;  // empty: nothing
    int status = 0;
  } cases[] = {
      {"equal models", merged(usual), readAndMerge, ""},
      {"30 mm on 10 mm", merged({.thickness = 0.03}), readAndMerge, "THICKNESS 1\n"},
      {"aluminium", merged({.modulus = 7e10}), readAndMerge, "MATERIAL 1\n"},
      {"another support", merged({.held = 0}), readAndMerge, "SUPPORTS\n"},
      {"another section of the elements", merged({.section = 2}), readAndMerge,
       "2 ELEMENTS HAVE OTHER MATERIALS OR SECTIONS"},
      {"another material of the elements", merged({.material = 2}), readAndMerge,
       "2 ELEMENTS HAVE OTHER MATERIALS OR SECTIONS"},
      {"other element numbers", merged({.firstElement = 7}), readAndMerge,
       "2 ELEMENTS HAVE OTHER NUMBERS IN THE MERGED FILE. THE FIRST ONE IS 8."},
      {"the same results", {{"R1.KIF", plain}, {"R2.KIF", plain}}, readAndMerge, ""},
      {"two spellings", with(merged(usual), {{"r2.kif", plain}}), readAndMerge,
       "R2.KIF IS READ, AND NOT r2.kif."},
      {"a changed scratch model is dropped", merged(usual), readAndMerge + "\nREAD KIF ' ' R2 ALL",
       "THE MODEL IN THE SCRATCH WORKING FILE WAS CHANGED, AND IS DROPPED NOW."},
      {"the same by OPEN", merged(usual), readAndMerge + "\nOPEN KIN ' ' W NEW",
       "THE MODEL IN THE SCRATCH WORKING FILE WAS CHANGED, AND IS DROPPED NOW."},
      {"there is a file of it", merged(usual),
       readAndMerge + "\nWRITE KIU ' ' BOTH ALL\nREAD KIF ' ' R2 ALL\nOPEN KIN ' ' W NEW", ""},
      {"READ makes a working file", merged(usual),
       "OPEN KIN ' ' W NEW\nREAD KIF ' ' R1 ALL\nOPEN KIN ' ' V NEW\nREAD KIN ' ' W\n"
       "MERGE KIF ' ' R2 ALL",
       "SINCE 'READ' THIS IS THE WORKING FILE, AND THE COMMAND HAS CHANGED IT:\n"},
      {"which it was already", merged(usual),
       "OPEN KIN ' ' W NEW\nREAD KIF ' ' R1 ALL\nREAD KIN ' ' W\nMERGE KIF ' ' R2 ALL", ""},
      {"which stays as it is", merged(usual),
       "OPEN KIN ' ' W NEW\nREAD KIF ' ' R1 ALL\nREAD KIN ' ' W\nWRITE KIF ' ' OUT ALL", ""},
      {"beams that may be turned wrongly", withBeam, "READ KIF ' ' R1 ALL\nWRITE ANSYS ' ' OUT 1 1",
       "1 beams have no local z axis: it points upwards.\n"},
      {"the same for PATRAN", withBeam, "READ KIF ' ' R1 ALL\nWRITE PATRAN ' ' OUT 1 10000",
       "1 beams have no local z axis, and none in the file.\n"},
      {"shells without thickness for PATRAN",
       {{"R1.KIF", Plates{.thickness = 0}.text() + endCard()}},
       "READ KIF ' ' R1 ALL\nWRITE PATRAN ' ' OUT 1 10000",
       "Shells have thickness 0: 1 section(s). The first one is 1."},
      {"shells without thickness from ANSYS",
       {{"M.cdb",
         "ET,1,63\nRLBLOCK,1,1,6,7\n(2i8,6g16.9)\n(7g16.9)\n       1       1 0.000000000\n"
         "MP,EX,1,2e11\nN,1,0,0\nN,2,1,0\nN,3,1,1\nN,4,0,1\nREAL,1\nE,1,2,3,4\nFINISH\n"}},
       "READ ANSYS ' ' M 0 1",
       "Shells with real constant      1 have thickness 0."},
      {"pipes that can't",
       {{"R1.KIF", usual.text() + card("GPIPE", {3, 0.1, 0.12, 0.01, 1, 1}) +
                       card("GELMNT1", {9, 3, 15, 0, 1, 2, 0, 0}) +
                       card("GELREF1", {3, 1, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0}) + endCard()}},
       "READ KIF ' ' R1 ALL\nWRITE ANSYS ' ' OUT 1 1",
       ""},
      {"a value that is no number",
       {{"R1.KIF", std::regex_replace(usual.text() + results(1.25) + endCard(),
                                      std::regex("1.25000000E.00"), "           NaN")}},
       "READ KIF ' ' R1 ALL",
       "RVNODDIS: VALUES THAT ARE NO NUMBERS: 1."},
      {"a whole model", levels, readLevels, ""},
      {"a part far from the origin",
       {levels[0],
        levels[1],
        levels[3],
        levels[4],
        {"R5H3.KIF", card("IDENT", {1, 5, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                         card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, 6700000, 0, 0}) +
                         card("GCOORD", {2, 6700000.8, 0, 0}) +
                         card("GELMNT1", {1, 1, 15, 0, 1, 2, 0, 0}) + endCard()}},
       readLevels,
       "1 ELEMENTS CHANGE THEIR SIZE BY MORE THAN 1 %.",
       1},
      {"the top superelement gets no results",
       with(levels, {{"R9.KIF", std::regex_replace(hierarchy(9), std::regex("IEND(.|\n)*"), "") +
                                    results(1) + endCard()},
                     {"X_R8H2.KIF", part(8)},
                     {"X_R5H3.KIF", usual.text() + results(2) + endCard()},
                     {"X_R6H4.KIF", part(6)},
                     {"X_R7H5.KIF", usual.text() + results(2) + endCard()}}),
       "READ KIF ' ' R9 ALL\nMERGE KIF X_ R9 ALL",
       "THE HIGHEST LEVEL HAS RESULTS, AND GETS NONE OF THIS ANALYSIS.", 1},
      {"an upper part without file",
       {levels[0], levels[1], levels[2], levels[4]},
       readLevels,
       "THERE IS NO FILE R6H4.KIF."},
      {"the same for its part alone",
       {levels[0], levels[1], levels[2], levels[4]},
       "READ KIF ' ' R9 2 END",
       "THERE IS NO FILE R6H4.KIF."},
      {"parts of another prefix", with(levels, {{"n2-R9.KIF", hierarchy(9)}}),
       "READ KIF ' ' n2-R9 ALL", "N2-R9.KIF HAS NO SUPERELEMENTS WITH ITS PREFIX:\n"},
      {"parts of two prefixes",
       with(levels, {{"n2-R9.KIF", hierarchy(9)},
                     {"n2-R8H2.KIF", part(8)},
                     {"n2-R5H3.KIF", part(5) + " "},
                     {"n2-R6H4.KIF", part(6)},
                     {"n2-R7H5.KIF", part(7)}}),
       "READ KIF ' ' n2-R9 ALL", ""},
      {"an older part stays", levels, "READ KIF ' ' R9 1 END\nWRITE KIF ' ' R9 ALL",
       "R7H5.KIF IS AN OLDER FILE, AND STAYS BESIDE THE NEW ONES:", 1},
      {"no older part", levels, "READ KIF ' ' R9 1 END\nWRITE KIF new- R9 ALL", ""},
      {"a model without loads",
       {{"T1.FEM", usual.text() + endCard()}},
       "READ FEM ' ' T1 ALL",
       "THE MODEL HAS NO LOADS, AND THERE IS NO FILE WITH THEM."},
      {"names that both files have",
       {{"T1.FEM", usual.text() + card("TDLOAD", {4, 1, 104, 0}) + "        DEAD\n" + endCard()},
        {"L1.FEM", card("IDENT", {1, 1, 3, 0}) + card("TDLOAD", {4, 1, 104, 0}) + "        DEAD\n" +
                       load(1, 5) + endCard()}},
       "READ FEM ' ' T1 ALL",
       ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    for (const auto& file : std::filesystem::directory_iterator("."))
      std::filesystem::remove_all(file.path());
    for (const auto& [name, text] : one.files) write(name, text);
    const Outcome outcome = run(one.commands);
    EXPECT_EQ(outcome.status, one.status) << outcome.errors;
    if (one.told.empty()) {
      EXPECT_EQ(outcome.errors, "");
    } else {
      EXPECT_NE(outcome.errors.find(one.told), std::string::npos) << outcome.errors;
    }
  }
}

// They name load cases by the numbers of their analysis.
TEST_F(InterfaceFilesAtNight, ResultsWithoutLoadsReferToThoseOfTheModelOrToNone) {
  const Plates model;
  const auto loadsBehind = [](const std::string& file) {
    std::vector<std::string> found;
    const std::string text = read(file);
    const std::regex record(R"(RBLODCMB  7.0\S+  (\d)\S+  0\S+  1\S+\n +(\d))");
    for (std::sregex_iterator one(text.begin(), text.end(), record), end; one != end; ++one)
      found.push_back((*one)[1].str() + ":" + (*one)[2].str());
    return found;
  };
  using Found = std::vector<std::string>;
  write("R1.KIF", model.text() + load(1, 10) + load(2, 20) + endCard());
  write("R2.KIF", model.text() + results(1, true) + endCard());
  write("R3.KIF", model.text() + load(1, 30) + load(2, 40) + results(3, true) + endCard());
  EXPECT_EQ(run("READ KIF ' ' R1 ALL\nMERGE KIF ' ' R2 ALL\nWRITE KIF ' ' A ALL").errors, "");
  EXPECT_EQ(loadsBehind("A.KIF"), (Found{"1:1", "2:2"}));
  const Outcome others = run("READ KIF ' ' R3 ALL\nMERGE KIF ' ' R2 ALL\nWRITE KIF ' ' B ALL");
  EXPECT_EQ(others.status, 0);
  EXPECT_NE(others.errors.find("SINCE OTHER RESULTS USE LOAD CASES 1, 2."), std::string::npos)
      << others.errors;
  EXPECT_EQ(loadsBehind("B.KIF"), (Found{"1:1", "2:2"})) << "of the first results alone";
  EXPECT_EQ(run("READ KIF ' ' R1 ALL\nMERGE KIF ' ' R3 ALL\nWRITE KIF ' ' C ALL").errors, "");
  EXPECT_EQ(loadsBehind("C.KIF"), (Found{"1:3", "2:4"})) << "their own";
}

}  // namespace
}  // namespace quandel
