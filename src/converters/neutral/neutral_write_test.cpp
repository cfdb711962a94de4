/*
 * Runs QDWRPI against a result data base with one superelement and checks its status, its messages
 * and the output file, then checks the progress lines of PAPMSG.
 */
#include "converters/neutral/neutral_write.h"

#include <gtest/gtest.h>

#include "converters/neutral/neutral_types.h"
#include "database/results/superelement_selection.h"
#include "foundation/utility/file_opening.h"
#include "platform/record_files.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

class NeutralWrite : public testing::Test {
 protected:
  TypedInput input{{}};
  ResultDataBase files;

  std::string outputName() const { return files.folder.file("out"); }
  // WRITE of a working file whose one superelement is of this level.
  int write(int level, const std::vector<std::string>& answers) {
    // The IDENT record is stored before PSEL73 selects from it. The captured output is cleared
    // later, so that a test sees only what QDWRPI says.
    files.open(1, "NEW");
    EXPECT_EQ(storeNumbers("IDENT", {5, static_cast<double>(level), 3, 0, 0}), 0);
    EXPECT_EQ(PSEL73(1), 0);
    // The file has text of its own before it is opened as NEW, so that a test can tell whether the
    // command has written to it.
    writeTextFile(outputName(), {"an older model"});
    EXPECT_EQ(OPENRF(41, "", outputName(), "", "NEW", "FORMATTED"), 0);
    input.type(answers);
    input.output.clear();
    ConverterSettings settings{1000, 0.01F, 0.01F};
    const int status = QDWRPI(patranFile, 41, 6, 42, "", "NONE", settings);
    EXPECT_FALSE(unitIsOpen(41));
    return status;
  }
};

TEST_F(NeutralWrite, FailureIsAnsweredAndTold) {
  // The key 2 is refused, as the range ends at 1, and the next answer is taken. Level 2 then makes
  // PAPFEM fail with -1.
  EXPECT_EQ(write(2, {"2", "1", "10000"}), translationAbandoned);
  EXPECT_TRUE(input.output.has("Key values must be in range 1 -    1")) << input.output.text();
  EXPECT_TRUE(input.output.has("Cannot translate higher level superelements"));
  EXPECT_TRUE(input.output.has("Translation to PATRAN     is not completed"));
  EXPECT_TRUE(input.output.has("Error status      -1 returned from PAPFEM"));
}

TEST_F(NeutralWrite, NothingIsWrittenWhenTheUserEndsTheCommand) {
  EXPECT_EQ(write(1, {".."}), 0);
  EXPECT_FALSE(input.output.has("Translation")) << input.output.text();
  EXPECT_EQ(readTextFile(outputName()), std::vector<std::string>{"an older model"});
}

TEST(NeutralPackets, ProgressNamesThePacket) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  PacketCounts counts{};
  // Counts are indexed by packet number, so this 7 is what the END line has to show.
  counts[92] = 7;
  PAPMSG("BEGIN", counts, 92);
  PAPMSG("END", counts, 92);
  EXPECT_TRUE(output.has("Packet  92 : Node Mass"));
  EXPECT_TRUE(output.has("Packet  92 : number of records written        7"));
  EXPECT_EQ(nameOfPacketRead(92), "Node mass         (Intergraph)");
  EXPECT_EQ(nameOfPacketRead(19), "?");
}

}  // namespace
}  // namespace quandel
