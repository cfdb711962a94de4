/*
 * Puts whole neutral files together from short text cards, runs them through NEUBRO, and compares
 * the status, the messages and the stored records. NeutralRead::read writes the text to a file,
 * opens it on a unit and hands it to the reader. It clears the messages first, but neither
 * RUNOUTCOME nor the data base, so a test with several reads opens a new data base and resets the
 * outcome itself. The dialogue tests type answers into NEUBMN instead and look at LCSLOTS
 * afterwards.
 */
#include "converters/neutral/neutral_read.h"

#include "converters/neutral/intergraph/section_library.h"
#include "foundation/messages/run_outcome.h"
#include "testing/neutral_files.h"
#include "testing/typed_input.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

// Packets as they follow each other in a file.
std::string headerCard(std::array<int, 6> numbers) {
  // The type takes two columns and the five numbers behind it eight each, in the order ID, IV, KC,
  // N1, N2. N3 to N5 are not written, which reads as 0.
  std::string card = integerColumns(numbers[0], 2);
  for (std::size_t i = 1; i < numbers.size(); ++i) card += integerColumns(numbers[i], 8);
  return card + "\n";
}
// The fourth number is KC, the one card with the time; the announced nodes and elements travel in
// N1 and N2.
std::string summary(int nodes, int elements) {
  return headerCard({26, 0, 0, 1, nodes, elements}) + "12-JAN-1998 10:11:12\n";
}
std::string node(int number) {
  return headerCard({1, number, 0, 2, 0, 0}) + " 0.100000000E+01\n0G       6       0       0\n";
}

class NeutralRead : public NeutralFiles {
 protected:
  int read(const std::string& text) {
    const std::string name = files.folder.file("model");
    std::ofstream(name, std::ios::binary) << text;
    EXPECT_EQ(openUnit(unit, name, OpenMode::ReadOnly, RecordForm::Formatted), 0);
    ReadState READ(patranFile, unit);
    SectionLibrary library;
    messages.clear();
    const int status = NEUBRO(READ, library);
    // NEUBRO leaves the unit open, unlike NEUBMN, and the next read of the same test needs it
    // again.
    EXPECT_EQ(closeUnit(unit), 0);
    return status;
  }
};

TEST_F(NeutralRead, CountsOfTheSummaryHold) {
  // Without a summary the announced count stays 0, so a single node is already one too many.
  EXPECT_EQ(read(node(1)), fatalInconsistency);
  EXPECT_TRUE(messages.has("Number of nodes given in file header =        0"));
  EXPECT_TRUE(messages.has("is less than number of nodes found   =        1"));

  files.open(2, "NEW");
  // The element header ends the nodes, and 1 of 2 is noticed there. Its two data cards are absent,
  // yet the status is the inconsistency and not the end of the file.
  EXPECT_EQ(read(summary(2, 1) + node(1) + headerCard({2, 1, 2, 2, 0, 0})), fatalInconsistency);
  EXPECT_TRUE(messages.has("Number of nodes given in file header  =        2"));
  EXPECT_TRUE(messages.has("is greater than number of nodes found =        1"));

  files.open(3, "NEW");
  // Here the nodes agree, and the material header shows that the announced element did not come.
  EXPECT_EQ(read(summary(1, 1) + node(1) + headerCard({3, 1, 1, 20, 0, 0})), fatalInconsistency);
  EXPECT_TRUE(messages.has("is greater than number of elements found =        0"));
}

TEST_F(NeutralRead, PassesOverWhatItDoesNotKnow) {
  // Two packets that nobody reads, cards that no reader wants, then a card that is no header.
  const std::string text = headerCard({12, 1, 0, 2, 0, 0}) + "a\nb\n" +
                           headerCard({12, 2, 0, 1, 0, 0}) + "c\n" +
                           headerCard({33, 1, 0, 1, 0, 0}) + "d\n" +
                           headerCard({26, 0, 0, 3, 1, 0}) + "e\nf\ng\n" + node(5) + "\n";
  // The two packets of type 12 are counted as 2 although they have three cards between them. The
  // summary announces three cards, and those it does not want must be skipped, or node 5 would not
  // be found. The blank last card gives type 0, which ends the READ.
  EXPECT_EQ(read(text), unknownPacketType) << messages.text();
  EXPECT_TRUE(messages.has("Packet 12 : is not translated"));
  EXPECT_TRUE(messages.has("Packet 12 : number of records read        2"));
  EXPECT_TRUE(messages.has("Patch/Hyperpatch data found, but not required in this run"));
  EXPECT_TRUE(messages.has("Packet numbers are not in increasing order : 26 follows 33"));
  // A node packet may follow the summary although its number is lower; 26 after 33 is what gets
  // the message.
  EXPECT_FALSE(messages.has(" 1 follows 26"));
  EXPECT_TRUE(messages.has("       2 packets of type 12, DOF lists"));
  EXPECT_TRUE(messages.has("ERROR status detected =        3"));
}

// The status tells that something is missing; what came is there.
TEST_F(NeutralRead, KeepsWhatCameBeforeAnEarlyEnd) {
  // A summary alone leaves nothing to keep, so this is an error, whereas the files below with two
  // nodes give status 0.
  EXPECT_EQ(read(summary(3, 1)), endOfNeutralFile);
  const std::string twoOfThree = summary(3, 1) + node(1) + node(2);
  // Both files lack one node (3 announced, 2 complete) and one element. In the second, node 3 has
  // a header that announces two cards but only one of them, so it must not be stored or counted.
  for (const std::string& text :
       {twoOfThree, twoOfThree + headerCard({1, 3, 0, 2, 0, 0}) + " 0.100000000E+01\n"}) {
    files.open(text == twoOfThree ? 2 : 3, "NEW");
    RUNOUTCOME = {};
    EXPECT_EQ(read(text), 0) << messages.text();
    EXPECT_TRUE(messages.has("End of file detected before reaching packet 99"));
    EXPECT_TRUE(messages.has("       1 nodes that the file announces"));
    EXPECT_TRUE(messages.has("       1 elements that the file announces"));
    // The status 0 keeps the model, and the exit status 1 tells an unattended run that it is
    // incomplete.
    EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
    EXPECT_EQ(storedNumbers("GNODE", {2}), (std::vector<double>{5, 2, 2, 6, 123456}));
    EXPECT_TRUE(storedNumbers("GNODE", {3}).empty());
  }
}

// The header of packet 99 announces a card, which some files have.
TEST_F(NeutralRead, TellsWhatStandsBehindTheEnd) {
  const std::string model = summary(1, 0) + node(1) + headerCard({99, 0, 0, 1, 0, 0});
  int file = 1;
  for (const auto& [rest, status] :
       {std::pair{"", 0}, {"\n", 0}, {" END\n\n\n", 0}, {" 7       1       1       2\n 1\n", 1}}) {
    // The first round uses the data base that is already open; each later one needs a new one,
    // since node 1 comes again.
    if (file > 1) files.open(file, "NEW");
    ++file;
    RUNOUTCOME = {};
    EXPECT_EQ(read(model + rest), 0);
    EXPECT_EQ(RUNOUTCOME.exitStatus, status) << rest << messages.text();
  }
}

TEST_F(NeutralRead, NeedsTheLastPacket) {
  // Nobody knows how many loads there should be.
  RUNOUTCOME = {};
  // The counts agree here, so the exit status 1 comes from the lack of packet 99 alone.
  EXPECT_EQ(read(summary(1, 0) + node(1)), 0);
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

TEST_F(NeutralRead, EndsWhereNoPacketCanBeRead) {
  EXPECT_EQ(read(""), endOfNeutralFile);
  EXPECT_TRUE(messages.has("ERROR: THE FILE HOLDS NO DATA."));
  files.open(2, "NEW");
  EXPECT_EQ(read(summary(1, 0) + " 1     a.b       0       2\n"), neutralReadError);
  EXPECT_TRUE(messages.has("Line 3, columns 3 to 10: \"a.b\" is no whole number"));
}

// The dialogue fills the slots; a file that is not there then ends the READ at once.
class NeutralReadDialogue : public testing::Test {
 protected:
  ResultDataBase files;
  // The file is empty, so the translation stops after the dialogue and LCSLOTS still holds what
  // the answers put there. NEUBMN has to close unit 41 even then.
  int read(int mode, const std::vector<std::string>& answers) {
    files.open(1, "NEW");
    input.output.clear();
    input.type(answers);
    std::string name = files.folder.file("empty");
    std::ofstream(name).close();
    EXPECT_EQ(openUnit(41, name, OpenMode::ReadOnly, RecordForm::Formatted), 0);
    ConverterSettings settings{1000, 0.01F, 0.01F};
    const int status = NEUBMN(mode, 41, 42, settings);
    EXPECT_FALSE(unitIsOpen(41));
    return status;
  }
  TypedInput input{{}};
};

TEST_F(NeutralReadDialogue, KeepsEachLoadCaseWithItsMeaning) {
  (void)read(patranFile, {"3 DIRECT 6-DOF", "5", "NORMAL OUTSIDE", "5", "GRAVITY 0 0 -10",
                          "GROUP 2 4 2", "VECTOR TRANSFORMED 12 1 2 3 ;", "END"});
  EXPECT_EQ(LCSLOTS[5].interpretation, normalLoads) << input.output.text();
  EXPECT_EQ(LCSLOTS[5].surface, 3);
  // Load case 5 is given twice. Slot 5 keeps the first meaning, and the second, gravity, goes to
  // slot 1001.
  EXPECT_EQ(LCSLOTS[1001].components, (std::array<float, 3>{0, 0, -10}));
  // GROUP 2 4 2 runs from 2 to 4 in steps of 2, so slots 2 and 4 share one answer: frame 12 and
  // the vector 1, 2, 3.
  EXPECT_EQ(LCSLOTS[2].coordinates, 12);
  EXPECT_EQ(LCSLOTS[2].surface, 2);
  EXPECT_EQ(LCSLOTS[4].loadCase, 4);
  EXPECT_EQ(LCSLOTS[4].components, (std::array<float, 3>{1, 2, 3}));
}

TEST_F(NeutralReadDialogue, AnswersMayStandOnOneLine) {
  (void)read(patranFile, {"1 DIRECT SPECIFIED 5 NORMAL OUTSIDE 6 GRAVITY ; END"});
  EXPECT_EQ(LCSLOTS[5].surface, 3) << input.output.text();
  // GRAVITY without components means 9.81 downwards along the third axis.
  EXPECT_EQ(LCSLOTS[6].components, (std::array<float, 3>{0, 0, -9.81F}));
  EXPECT_TRUE(input.output.has("ERROR: THE FILE HOLDS NO DATA."));  // nothing was asked again
  (void)read(patranFile, {"1 ;", "7 NORMAL ;", "END"});
  // Without OUTSIDE the surface is 2, where NORMAL OUTSIDE gave 3.
  EXPECT_EQ(LCSLOTS[7].surface, 2) << input.output.text();
}

TEST_F(NeutralReadDialogue, IntergraphKeepsItsLoadCaseNumbers) {
  // The answers run out after the refused one, so the question that is asked again ends the
  // command.
  EXPECT_EQ(read(intergraphFile, {"1 DIRECT 6-DOF", "2"}), translationAbandoned);
  EXPECT_TRUE(input.output.has("Loadcase numbers may not be renumbered, but must be"));
  EXPECT_EQ(read(intergraphFile, {"1 DIRECT 6-DOF", "1", "GRAVITY"}), translationAbandoned);
  EXPECT_TRUE(input.output.has("Option GRAVITY        not available"));
}

}  // namespace
}  // namespace quandel
