/*
 * Feeds typed answers to the two dialogues and checks the text shown and what SESSION holds
 * afterwards. The CREATE cases cover refusals and the missing default. The CONVERT cases need a
 * deck in a temporary folder and cover kept answers, repeated questions and an early end.
 */
#include "shell/create_convert_dialogues.h"

#include <gtest/gtest.h>

#include "shell/command_loop.h"
#include "testing/temporary_folder.h"
#include "testing/typed_input.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

// The answers are shortened words of the menu. The last case needs the read-only mode, because its
// row has changesModel; its advice is that row's whenProtected text.
TEST(CreateDialogue, RefusesWhatCannotBeCreated) {
  const struct {
    std::string answer;
    WorkingFileMode mode;
    std::string reason, advice;
  } cases[] = {
      {"KALDRIN", scratchFile, "ERROR: It is no longer possible to create aKALDRIN database.",
       "       A previous version of QUANDEL must be used."},
      {"TORM", scratchFile, "ERROR: It is no longer possible to create aTORMALINE database.",
       "       A previous version of QUANDEL must be used."},
      {"RESULT", readOnlyFile, "ERROR: File is protected against writing.",
       "       Result-Combinations cannot be defined."},
  };
  for (const auto& one : cases) {
    TypedInput input({one.answer});
    WORKINGFILE.mode = one.mode;
    createDialogue();
    EXPECT_TRUE(input.output.has(one.reason)) << input.output.text();
    EXPECT_TRUE(input.output.has(one.advice)) << input.output.text();
  }
}

TEST(CreateDialogue, EmptyAnswerTakesNoDefault) {
  TypedInput input({"", "KALDRIN"});
  // A valid earlier answer, which would be taken if CREATE had a default. The empty answer must
  // lead to a new question instead, and KALDRIN then stores 1.
  SESSION.lastCreate = 5;
  createDialogue();
  EXPECT_TRUE(input.output.has("GIVE")) << input.output.text();
  EXPECT_EQ(SESSION.lastCreate, 1);
}

struct ConvertDialogue : TemporaryFolder {
  // An empty file is enough for the deck to count as present.
  ConvertDialogue() { write("deck.inp", ""); }
};

TEST_F(ConvertDialogue, KeepsItsAnswersAndAsksAgainForANumberOutOfRange) {
  // 0 and 100001 lie just outside the range and are asked again; 100000 is the upper limit and is
  // taken.
  TypedInput input({"STRUCAD", "deck.inp", "FEET", "KIP", "run_", "0", "100001", "100000"});
  convertDialogue();
  EXPECT_TRUE(input.output.has("Value must be in the range 1 - 100000")) << input.output.text();
  EXPECT_EQ(SESSION.lastConvert, 2);
  EXPECT_EQ(SESSION.converterFile, "DECK.INP");
  EXPECT_EQ(SESSION.lastLengthUnit, 3);
  EXPECT_EQ(SESSION.lastForceUnit, 3);
  EXPECT_EQ(SESSION.converterPrefix, "RUN_");

  // All answers are offered again.
  input.output.clear();
  // Six commas leave six answers empty, one for each question, so each takes its default.
  input.type({",,,,,,"});
  convertDialogue();
  EXPECT_FALSE(input.output.has("END COMMAND")) << input.output.text();
  EXPECT_EQ(SESSION.lastConvert, 2);
  EXPECT_EQ(SESSION.converterFile, "DECK.INP");
}

TEST_F(ConvertDialogue, ADeckThatIsNotThereIsToldBeforeTheOtherQuestions) {
  // OTHER is not found and is not stored; DECK is, and the two dots then end the command at the
  // length unit.
  TypedInput input({"SACS", "other", "deck", ".."});
  convertDialogue();
  EXPECT_TRUE(input.output.has("Looked for OTHER.INP")) << input.output.text();
  EXPECT_EQ(SESSION.converterFile, "DECK");
}

TEST_F(ConvertDialogue, AnswerBeforeTheAbortIsKept) {
  TypedInput input({"SACS", "deck.inp", ".."});
  convertDialogue();
  EXPECT_EQ(SESSION.converterFile, "DECK.INP");
  EXPECT_EQ(SESSION.lastLengthUnit, 1);
}

}  // namespace
}  // namespace quandel
