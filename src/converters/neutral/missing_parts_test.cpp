// What a whole file lacks, or says otherwise for each of its load sets.
#include "converters/neutral/missing_parts.h"

#include "converters/neutral/intergraph/section_library.h"
#include "converters/neutral/neutral_read.h"
#include "foundation/messages/run_outcome.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

std::string packet(int type, std::initializer_list<int> header) {
  return integerColumns(type, 2) + numbers(header) + "\n";
}
// The node stands at x = number, y = 0. Each digit of supports is a degree of freedom, 1 if held.
std::string node(int number, int freedoms = 6, const std::string& supports = "000000",
                 double z = 0) {
  return packet(1, {number, 0, 2}) + realCard({1.0 * number, 0, z}) + "0G" + numbers({freedoms}) +
         numbers({0, 0}) + "  " + supports + "\n";
}
// Runs from node 1 to secondNode along x. With above = 0 the three reals lie along the bar and
// give it no direction across.
std::string beam(int number, int property, int secondNode = 2, double above = 1) {
  return packet(2, {number, 2, 2}) + numbers({2, 1, property, 0}) + reals({1, 0, above}) + "\n" +
         numbers({1, secondNode}) + "\n";
}
std::string steel() {
  std::string cards = packet(3, {5, 1, 20});
  // The sixth card has values 26 to 30: Young's modulus is 27 and Poisson's ratio 30. The other
  // cards are blank.
  for (int i = 1; i <= 20; ++i) cards += i == 6 ? realCard({0, 2.1E11, 0, 0, 0.3}) : "\n";
  return cards;
}
// A bar of another program with the material in the header: material, area and so on.
std::string bar(int material, std::vector<double> values = {5, 0.01, 2E-5, 8E-5, 4E-5}) {
  // Property 7, with the number of cards rounded up: 5 values take one card, 17 take (17 + 4) / 5
  // = 4.
  std::string cards = packet(4, {7, material, (static_cast<int>(values.size()) + 4) / 5, 2, 2, 0,
                                 static_cast<int>(values.size())});
  for (std::size_t i = 0; i < values.size(); ++i)
    cards += reals({values[i]}) + (i % 5 == 4 || i + 1 == values.size() ? "\n" : "");
  return cards;
}
std::string support(int node, int loadSet, const std::string& flags) {
  const auto count = std::ranges::count(flags, '1');
  // A single flag is followed by one displacement, several flags by three; all are 0, so that the
  // node is just held.
  return packet(8, {node, loadSet, 2}) + numbers({0}) + flags + "\n" +
         (count == 1 ? realCard({0}) : realCard({0, 0, 0}));
}

class NeutralMissingParts : public NeutralFiles {
 protected:
  // The status that an unattended run would have.
  int read(const std::string& packets, int elements = 1) {
    const std::string name = files.folder.file("model");
    files.close();
    // Every call starts from an empty folder, a new model and cleared messages, so that a status
    // or message belongs to this file alone.
    for (const auto& file : std::filesystem::directory_iterator(files.folder.path()))
      std::filesystem::remove(file);
    files.open(1, "NEW");
    RUNOUTCOME = {};
    messages.clear();
    // The stream is a temporary: it is closed at the end of the statement, before the file is
    // opened for reading.
    std::ofstream(name, std::ios::binary)
        << packet(26, {0, 0, 1, 2, elements}) + "\n" + packets + packet(99, {0, 0, 1}) + "\n";
    EXPECT_EQ(openUnit(unit, name, OpenMode::ReadOnly, RecordForm::Formatted), 0);
    ReadState READ(patranFile, unit);
    READ.isSuperelementAnalysis = false;
    SectionLibrary library;
    EXPECT_EQ(NEUBRO(READ, library), 0) << messages.text();
    EXPECT_EQ(closeUnit(unit), 0);
    return RUNOUTCOME.exitStatus;
  }
};

TEST_F(NeutralMissingParts, AreNamedAndCounted) {
  const std::string nodes = node(1) + node(2);
  // The first value stays 0 in both, which is no loss: the material is taken from the header of
  // the packet.
  std::vector<double> heavy(17), stressed(17);
  heavy[1] = stressed[1] = 0.01;
  heavy[5] = heavy[16] = 3;                        // mass and product of inertia
  for (int i = 6; i < 14; ++i) stressed[i] = 0.1;  // points where stresses are wanted
  // An empty line means that nothing is lost and the status is 0; otherwise the status is 1 and
  // the line has to be among the messages. Bars of equal moments of inertia, 2E-5 twice, count as
  // round and may lack axes. A node with three degrees of freedom and six supports loses three,
  // since the beam turns with it.
  const struct {
    std::string packets, line;
  } cases[] = {
      {nodes + beam(1, 7) + steel() + bar(5), ""},
      {nodes + beam(1, 7) + steel() + bar(5, stressed), ""},
      {nodes + bar(5) + beam(1, 7) + steel(), ""},
      {nodes + beam(1, 7) + steel() + bar(5, heavy), "       1 products of inertia"},
      {nodes + beam(1, 7) + steel() + bar(5, heavy), "       1 masses of properties"},
      {nodes + beam(1, 7) + bar(5), "Material        5 is not in the file:        1 elements"},
      {nodes + beam(1, 7) + steel() + bar(0), "       1 elements without material"},
      {nodes + beam(1, 8) + steel() + bar(5), "Property        8 is not in the file:        1"},
      {nodes + beam(1, 0) + steel() + bar(5), "       1 elements without property"},
      {nodes + beam(1, 7, 0) + steel() + bar(5), "       1 elements that lack nodes"},
      {nodes + beam(1, 7, 2, 0) + steel() + bar(5), "       1 local coordinate systems of beams"},
      {nodes + beam(1, 7, 2, 0) + steel() + bar(5, {5, 0.01, 2E-5, 2E-5, 4E-5}), ""},
      {node(1, 3, "111111") + node(2) + beam(1, 7) + steel() + bar(5),
       "       3 supports on degrees of freedom that nodes have not"},
      {node(1, 0, "100000") + node(2) + beam(1, 7) + steel() + bar(5),
       "       1 supports on degrees of freedom that nodes have not"},
  };
  // The folder is renewed in read, so the cases do not depend on each other.
  for (const auto& [packets, line] : cases) {
    EXPECT_EQ(read(packets), line.empty() ? 0 : 1) << line << "\n" << messages.text();
    EXPECT_TRUE(line.empty() || messages.has(line)) << line << "\n" << messages.text();
  }
  EXPECT_EQ(read(node(1, 0) + node(2, 0) + beam(1, 7) + steel() + bar(5)), 1);
  EXPECT_TRUE(messages.has("       2 nodes of elements have no degrees of freedom"));
  // A mesh has neither materials nor properties, and its bars point nowhere.
  EXPECT_EQ(read(nodes + beam(1, 0, 2, 0)), 0) << messages.text();
  // The beam has no property and no direction across, but neither is told as a loss: the report
  // ends before it comes to them.
  EXPECT_TRUE(messages.has("it is a mesh alone"));
}

TEST_F(NeutralMissingParts, SupportsHoldInAllLoadCases) {
  const std::string model = node(1, 6, "100000") + node(2);
  // Three load cases, each with the load set of its own number.
  for (const int loadSet : {1, 2, 3}) LCSLOTS[loadSet] = {loadSet, normalLoads};
  // Load set 3 has none of its own. What the node has itself holds in all of them.
  EXPECT_EQ(read(model + support(2, 1, "111000") + support(2, 2, "111000"), 0), 0);
  // The extra support of node 1 in set 2 repeats what the node holds itself, so the sets still
  // agree.
  EXPECT_EQ(
      read(model + support(2, 1, "111000") + support(2, 2, "111000") + support(1, 2, "100000"), 0),
      0)
      << messages.text();
  // Set 1 holds degrees of freedom 1 to 3 of both nodes, set 2 only the second of node 2. Node 1
  // holds its first by itself. That leaves 2 and 3 of node 1, and 1 and 3 of node 2: four that
  // differ.
  EXPECT_EQ(
      read(model + support(2, 2, "010000") + support(1, 1, "111000") + support(2, 1, "111000"), 0),
      1);
  EXPECT_TRUE(messages.has("       4 supports that differ between load sets")) << messages.text();
}

TEST_F(NeutralMissingParts, SupportsOfLoadSetsNeedTheirFreedoms) {
  for (const int loadSet : {1, 2}) LCSLOTS[loadSet] = {loadSet, normalLoads};
  // Both sets hold the same three rotations of node 2. They count once, so that 3 are told and not
  // 6.
  const std::string held = support(2, 1, "000111") + support(2, 2, "000111");
  EXPECT_EQ(read(node(1) + node(2, 3) + held, 0), 0);  // nothing turns there
  // The beam turns with node 2, which has translations only: the same supports are now a loss.
  EXPECT_EQ(read(node(1) + node(2, 3) + beam(1, 7) + steel() + bar(5) + held), 1);
  EXPECT_TRUE(messages.has("       3 supports on degrees of freedom that nodes have not"))
      << messages.text();
}

TEST_F(NeutralMissingParts, AFlatModelNeedsNoSupportsAcrossItsPlane) {
  // Both nodes have height 0 and two degrees of freedom, so what is held beyond these cannot move
  // anyway.
  EXPECT_EQ(read(node(1, 2, "011111") + node(2, 2, "001111"), 0), 0) << messages.text();
  // Node 2 now stands at height 5 and the model is not flat. Node 1 holds 2 to 6 but has only two
  // degrees of freedom, so four supports are lost.
  EXPECT_EQ(read(node(1, 2, "011111") + node(2, 2, "000000", 5), 0), 1);
  EXPECT_TRUE(messages.has("       4 supports on degrees of freedom that nodes have not"));
}

TEST_F(NeutralMissingParts, LoadsOfOneSetInTwoLoadCasesAreTold) {
  LCSLOTS[1] = {1, normalLoads};
  // Chains a second slot to load set 1, which thereby stands in load cases 1 and 2. That is told,
  // but the status stays 0.
  LCSLOTS[1].next = 1001;
  LCSLOTS[1001] = {2, temperatureLoads};
  const std::string force = packet(7, {1, 1, 2}) + numbers({0}) + "100000\n" + realCard({500});
  EXPECT_EQ(read(node(1) + node(2) + force, 0), 0);
  EXPECT_TRUE(messages.has("load set 1 stand in load cases 1, 2.")) << messages.text();
}

}  // namespace
}  // namespace quandel
