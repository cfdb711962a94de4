/*
 * Types answers to SET into a session, runs the command, and looks at what it left behind: the
 * stored selection, the global work state, the working files on disk and the messages. The fixture
 * makes the slot in which result cases are kept, runs whole commands with `set`, and turns the
 * slot into text with `selected`. Answers are used up strictly in the order of the questions, so a
 * line needs an END for each menu that is still open, and an empty answer between commas takes the
 * default. Several tests lean on such defaults and fail when an offered value changes.
 */
#include "shell/set/set_command.h"

#include "database/results/scratch_slots.h"
#include "database/storage/md_file_table.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/result_definitions.h"
#include "shell/set/result_case_selection.h"
#include "shell/set/set_selections.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

class SetCommand : public FileCommands {
 protected:
  SetCommand() {
    CMPNMS();
    // SELRES stores an empty selection before it asks anything, so the slot must exist by then.
    EXPECT_EQ(ASCR73("TEST", "SELECTED RESULTCASES", session.selectionSlot), 0);
  }
  void set(const std::string& answers) {
    output.clear();
    input.type({"SET " + answers});
    int command = 0;
    // Takes the word SET off the typed line; what remains are the answers that SPRSET reads.
    NXTCOM(command, "#", {"SET"});
    EXPECT_FALSE(TRMNAT()) << answers;
    SPRSET(session.selectionSlot, session.commandFileOpen, session.COPYSRC,
           session.commandInputUnit);
  }
  // What is selected: case/occurrence/run/reference, "all" when nothing is stored.
  std::string selected() const {
    const ResultCaseSelection selection = readSelection(session.selectionSlot);
    if (selection.all) return "all";
    std::string text;
    for (const SelectedCase& one : selection.cases) {
      for (const int number : {one.number, one.occurrence, one.run})
        text += std::to_string(number) + '/';
      text += std::to_string(one.reference) + ' ';
    }
    return text;
  }
};

// A group is first, last and increment: 1 5 2 gives cases 1, 3 and 5, while 5 1 1 gives none and
// so leaves everything selected. Refused answers are asked for again, as the increment 0 before
// -2, or the occurrence 1000000 before 3. A group of 2000000000 cases is over the limit and is
// dropped whole.
TEST_F(SetCommand, ResultCasesAreSelectedAsAnswered) {
  const struct {
    std::string answers, selected;
  } cases[] = {
      {"ALL ALL ALL", "all"},
      {"END", "all"},
      {"GROUP 1 5 2 ALL 1 END", "1/-1/1/-1 3/-1/1/-1 5/-1/1/-1 "},
      {"GROUP 5 1 1 ALL ALL END", "all"},
      {"GROUP 5 1 0 -2 2 ALL END", "5/2/-1/-1 3/2/-1/-1 1/2/-1/-1 "},
      {"4 WAVE-DIRECTION 3 ALL END", "4/5000003/-1/-1 "},
      {"4 GROUP 1 3 2 2 6 7 ALL END", "4/1/2/-1 4/3/2/-1 6/7/-1/-1 "},
      {"0 4 ALL ALL ..", "4/-1/-1/-1 "},
      {"4 WAVE-DIRECTION 1000000 3 ALL END", "4/5000003/-1/-1 "},
      {"GROUP 1 2000000000 1 ALL ALL END", "all"},
  };
  for (const auto& one : cases) {
    output.clear();
    // Each answer on a line of its own: one that is refused drops the rest of its line.
    std::vector<std::string> lines;
    std::istringstream words(one.answers);
    for (std::string word; words >> word;) lines.push_back(word);
    input.type({"SET"});
    int command = 0;
    NXTCOM(command, "#", {"SET"});
    ASSERT_FALSE(TRMNAT());
    input.type(lines);
    // A positive status passes, too: there are no results here for SELINT to compare with, so the
    // references stay at -1.
    EXPECT_GE(SELRES(session.selectionSlot), 0);
    EXPECT_EQ(selected(), one.selected) << one.answers << '\n' << output.text();
  }
}

TEST_F(SetCommand, SelectedCasesAreFoundAmongTheResults) {
  // Each record starts with its own length. Its seventh number counts the triples behind it, and a
  // triple starts with attribute and occurrence: 1, 4 in the first card and 2, 4 in the second. In
  // the third card 34 is 7 + 9 * 3, and the ninth triple holds attribute 2 with occurrence 44.
  write("R1.KIF", card("IDENT", {1, 1, 3, 0}) +
                      card("RDRESREF", {10, 2, 1, 3, 1, 0, 1, 1, 4, 0.5}) +
                      card("RDRESREF", {10, 5, 1, 3, 1, 0, 1, 2, 4, 0.5}) +
                      // The attribute that is asked for is the ninth.
                      card("RDRESREF", {34, 9, 1, 6, 1, 0, 9, 1, 1, 0, 1, 2, 0, 1, 3, 0,  1,
                                        4,  0, 1, 5, 0, 1, 6, 0, 1, 7, 0, 1, 8, 0, 2, 44, 0}) +
                      endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  set("KALDRIN RESULTCASE 3 ALL ALL 6 TIME-INSTANT 44 ALL END END END");
  // Case 3 fits references 2 and 5. The answered entry gets 2; the further one goes behind all
  // answered entries, with its own run 1 in place of any.
  EXPECT_EQ(selected(), "3/-1/-1/2 6/2000044/-1/9 3/-1/1/5 ");
  EXPECT_TRUE(output.has("\"SELINT\" ISERES      3 IERES      3 IRES      5")) << output.text();

  set("KALDRIN RESULTCASE 3 TIME-INSTANT 4 ALL END END END");
  // With the attribute named, only the second card fits. The plain occurrence 4 below fits both,
  // whatever their attribute.
  EXPECT_EQ(selected(), "3/2000004/-1/5 ");
  set("KALDRIN RESULTCASE 3 4 ALL END END END");
  EXPECT_EQ(selected(), "3/4/-1/2 3/4/1/5 ");
  EXPECT_TRUE(output.has("Time instant              4 Run    1 is also selected. (IRES      5)"))
      << output.text();
}

TEST_F(SetCommand, LayersAreKeptInIncreasingOrder) {
  set("KALDRIN SANDWICH GROUP 9 1 -2 END END END");
  // The falling group 9 1 -2 is turned round before it is stored.
  EXPECT_EQ(LAYERSELECTION.layers, (std::vector{1, 3, 5, 7, 9}));
  set("KALDRIN SANDWICH 2 4 GROUP 1 5 1 END END END");
  // The list becomes 2 4 1 3 5, which is not increasing, so the whole selection falls back to all
  // layers.
  EXPECT_TRUE(LAYERSELECTION.all);
  EXPECT_TRUE(output.has("ALL LAYERS ARE SELECTED.")) << output.text();

  set("KALDRIN SANDWICH GROUP 1 2000000000 2 7 END END END");
  ASSERT_EQ(LAYERSELECTION.layers.size(), 300U);
  // The 300 places take 1, 3, ... up to 1 + 299 * 2 = 599, so 601 is the first one lost. The 7
  // typed afterwards meets a full list and brings the milder note.
  EXPECT_EQ(LAYERSELECTION.layers.back(), 599);
  EXPECT_TRUE(output.has("WARNING: LAYER SPECIFICATION LIST IS FULL.")) << output.text();
  EXPECT_TRUE(output.has("IGNORED FROM LAYER NO.        601 ON"));
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1) << "layers that were asked for are missing";
  EXPECT_TRUE(output.has("NOTE: LAYER SPECIFICATION LIST IS FULL."));
}

TEST_F(SetCommand, ResultsOfPointsAreSwitchedOnAndOff) {
  const auto names = [](std::size_t kind) {
    std::string text;
    for (int i = 0; i < WORKSTATE.resultPointCounts[kind]; ++i) {
      text += WORKSTATE.resultPointNames[i][kind] + ' ';
    }
    return text;
  };
  set("KALDRIN GAUSSIAN G-STRESS OFF D-STRESS ON D-STRESS ON R-STRESS OFF END END END");
  // S-FORCE was the last name and fills the gap that G-STRESS leaves. D-STRESS is added once
  // although it is switched on twice, and switching off R-STRESS, which is not in the list,
  // changes nothing.
  EXPECT_EQ(names(0), "S-FORCE P-STRESS B-STRESS G-FORCE G-STRAIN D-STRESS ");
  set("KALDRIN,,DEFAULT END NODAL VELOCITY ON END END END");
  EXPECT_EQ(names(0), "G-STRESS P-STRESS B-STRESS G-FORCE G-STRAIN S-FORCE ");
  EXPECT_EQ(names(1), "G-STRESS G-FORCE G-STRAIN S-FORCE ");
  EXPECT_EQ(names(2), "DISPLACE G-STRESS VELOCITY ");
}

TEST_F(SetCommand, SettingsKeepTheirValueWhenARefusedOneIsGiven) {
  set("KALDRIN AVERAGE TOLERANCE 180. AVERAGE TOLERANCE 180.5 END END");
  // Both ends of the range count as valid, so 180 is kept and 180.5 is refused.
  EXPECT_EQ(WORKSTATE.nodalAverageTolerance, 180.0F);
  EXPECT_TRUE(output.has("Tolerance value ignored, should be [0.,180.]")) << output.text();

  set("TORMALINE IGNORE 4 IGNORE -1 ELEMENT OFF NODAL,,FATIGUE DETERMINISTIC FATIGUE END END END");
  int ignored = 0;
  PFROFF(1, ignored);
  EXPECT_EQ(ignored, 4);
  EXPECT_TRUE(output.has("Given value is ignored: -1")) << output.text();
  // NODAL with an empty answer confirms the present setting, 1. END at the second FATIGUE question
  // keeps DETERMINISTIC, which is 2, and the third entry is touched by no question.
  EXPECT_EQ(WORKSTATE.tormaline, (std::array{1, 2, -1, 2}));
}

TEST_F(SetCommand, ElementTypesAreLeftOutOfNodalAverages) {
  const auto takesPart = [](int type) {
    int flag = -1;
    AVFTYP(2, type, flag);
    return flag == 1;
  };
  int type = 24;
  std::string name;
  ASSERT_EQ(ELTNAM(1, type, name), 0);
  set("KALDRIN AVERAGE ELEMENT-TYPE '" + name + "',,END END");
  // The empty answer takes the opposite of the present state: EXCLUDE here, as the type was
  // included, and INCLUDE in the second command, after ALL was excluded.
  EXPECT_FALSE(takesPart(type)) << output.text();
  EXPECT_TRUE(takesPart(15));
  set("KALDRIN AVERAGE ELEMENT-TYPE ALL EXCLUDE AVERAGE ELEMENT-TYPE '" + name + "',,END END");
  EXPECT_TRUE(takesPart(type)) << output.text();
  EXPECT_FALSE(takesPart(15));
}

TEST_F(SetCommand, ANewWorkingFileTakesThePlaceOfTheFormerOne) {
  write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + card("GCOORD", {1, 2, 3, 4}) + endCard());
  // What is stored has the record length 5 in front of the four numbers of the card.
  const std::vector<float> point = {5, 1, 2, 3, 4};
  ASSERT_EQ(run("OPEN KIN ' ' OLDONE NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  WORKINGFILE.hasData = true;
  set(",,' ' NEWONE END");
  EXPECT_TRUE(output.has("NEW (EMPTY) WORKING FILE OPENED.")) << output.text();
  EXPECT_FALSE(WORKINGFILE.hasData);
  EXPECT_EQ(WORKINGFILE.mode, writableFile);
  EXPECT_TRUE(stored(1, "GCOORD", {1}).empty());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();

  // A folder that is not there: a scratch file serves, and what was there is kept.
  WORKINGFILE.hasData = true;
  set("PERMANENT ' ' 'no/such/folder' END");
  EXPECT_TRUE(output.has("ERROR CREATING FILE, STATUS= ERROR")) << output.text();
  EXPECT_FALSE(WORKINGFILE.hasData);
  EXPECT_EQ(WORKINGFILE.mode, scratchFile);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_EQ(stored(1, "GCOORD", {1}), point);
  for (const char* name : {"OLDONE", "NEWONE"}) {
    ASSERT_EQ(run(std::string("OPEN KIN ' ' ") + name + " OLD READ"), 0)
        << output.text() << printed.text();
    // NEWONE has the point only because the file was read again after the change; OLDONE shows
    // that the change left the former file's data alone.
    EXPECT_EQ(stored(1, "GCOORD", {1}), point) << name;
  }
}

TEST_F(SetCommand, TheWorkingFileGoesOnInThreeExtensions) {
  ASSERT_EQ(run("OPEN KIN ' ' MAIN NEW"), 0);
  set("EXTENSION 'no/such/' A,,EXTENSION ' ' A 4000000 EXTENSION,,,,EXTENSION,,,,EXTENSION,,,,END");
  EXPECT_TRUE(output.has("ERROR CREATING FILE, STATUS= ERROR")) << output.text();
  EXPECT_TRUE(output.has("EXTENSION WORKING FILE OPENED."));
  EXPECT_TRUE(output.has("MAXIMUM NUMBER OF EXTENSION FILES HAS BEEN EXCEEDED."));
  for (const char* name : {"A.KIN2", "A.KIN3", "A.KIN4"})
    EXPECT_TRUE(std::filesystem::exists(name)) << name;
  // The limit is kept in words of 8 bytes: 4000000 / 8 = 500000.
  EXPECT_EQ(mdFile(1)->lengthLimit, 500000);
  EXPECT_EQ(mdFile(4)->lengthLimit, 500000) << "the size is offered again";

  ASSERT_EQ(run("OPEN KIN ' ' MAIN OLD READ"), 0) << output.text();
  set("EXTENSION END");
  // MAIN was opened for reading only, so the request is refused before any question about the
  // extension is asked.
  EXPECT_TRUE(output.has("ERROR: File is protected against writing.")) << output.text();
}

// Else the extension of a second data base would take the name of the first one's.
TEST_F(SetCommand, AnExtensionIsOfferedTheNameAndPlaceOfItsDataBase) {
  std::filesystem::create_directory("sub");
  for (const char* open : {"OPEN KIN ' ' ONE NEW", "OPEN KIN 'sub/' TWO NEW"}) {
    ASSERT_EQ(run(open), 0) << output.text();
    set("EXTENSION,,,,EXTENSION,,,,END");
  }
  for (const char* name : {"ONE.KIN2", "ONE.KIN3", "sub/TWO.KIN2", "sub/TWO.KIN3"})
    EXPECT_TRUE(std::filesystem::exists(name)) << name;
}

TEST_F(SetCommand, CommandsCanBeTakenFromAFileThatIsThere) {
  write("RUNS.JNL", " PRINT\n");
  set("COMMAND ' ' RUNS END");
  EXPECT_TRUE(session.commandFileOpen) << output.text();
  EXPECT_EQ(session.commandInputUnit, 29);
  set("COMMAND ' ' MISSING END");
  // The failed opening clears the flag that the successful one had set.
  EXPECT_FALSE(session.commandFileOpen);
  EXPECT_TRUE(output.has("FILE NAME = MISSING.JNL")) << output.text();
}

}  // namespace
}  // namespace quandel
