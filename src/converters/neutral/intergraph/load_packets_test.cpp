/*
 * Checks the load packets in both directions: records are stored and the written cards compared
 * with expected text, and cards are fed to the readers and the stored numbers compared. The
 * fixture keeps one ReadState for a whole test, so its counts of left out loads add up from packet
 * to packet, while each call of write starts a new WriteState. Tests of distributed loads call
 * storeModel first, since the loads refer to its elements. Failures are told apart by status: 0
 * for loads passed over, fatalInconsistency for cards that can not be meant.
 */
#include "converters/neutral/intergraph/load_packets.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// The type takes 2 columns and each value 8. The values begin with the element, the node or load
// case, the card count and one more number; a test may stop early when the rest does not matter.
std::string header(int type, std::initializer_list<int> values) {
  std::string columns = integerColumns(type, 2);
  for (const int value : values) columns += integerColumns(value, 8);
  return columns + "\n";
}
// Sixteen columns for each text, the width that the reader and the writer use.
std::string texts(std::initializer_list<std::string> values) {
  std::string columns;
  for (const std::string& value : values) columns += padded(value, 16);
  return columns + "\n";
}

class NeutralIntergraphLoads : public NeutralFiles {
 protected:
  ReadState READ{intergraphFile, unit};
  // Shell 70 of nodes 1 to 4, and beam 80, 4 long, between nodes 1 and 2.
  void storeModel() {
    // The model is entered twice, as records for the writers and in READ for the readers, and both
    // must agree.
    for (double i = 1; i <= 4; ++i) {
      store({{"GNODE", {5, 10 * i, i, 6, 123456}}, {"GCOORD", {5, i, i == 2 ? 4.0 : 0.0, 0, 0}}});
      // Numbers in the file are ten times those in the model, so that a mix-up of the two shows in
      // the results.
      const auto number = static_cast<int>(10 * i);
      READ.addNode(number, {number, 6, {i == 2 ? 4.0F : 0.0F, 0, 0}});
    }
    store({{"GELMNT1", {9, 70, 1, 24, 0, 1, 2, 3, 4}},
           {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 5, 0, 0, 0}},
           {"GELMNT1", {7, 80, 2, 15, 0, 1, 2}},
           {"GELREF1", {13, 2, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0}}});
    // The order matters: shell 70 becomes element 1 and beam 80 element 2, as in the records
    // above.
    READ.addElement(70, {70, 24});
    READ.addElement(80, {80, 15});
  }
  // The losses are copied to leftOut because WRITE does not outlive the call.
  std::string write(int (*writer)(WriteState&)) {
    WriteState WRITE = startWriting(intergraphFile);
    EXPECT_EQ(writer(WRITE), 0) << messages.text();
    leftOut = WRITE.leftOut();
    return written();
  }
  // Builds a packet of load case 5. A direction adds a fourth card, and the header's count follows
  // from whether one is given.
  int readLoad(int element, const std::string& kind, std::initializer_list<std::string> words,
               std::initializer_list<double> values, const std::string& direction = {}) {
    return readPacket(READ,
                      header(93, {element, 5, direction.empty() ? 3 : 4}) + kind + "\n" +
                          texts(words) + realCard(values) + direction,
                      PAGI93);
  }
  std::map<std::string, int, std::less<>> leftOut;
};

TEST_F(NeutralIntergraphLoads, GravityIsASizeAndADirection) {
  // The second load has no size; it must go out with zeros and not with a direction divided by 0.
  // The first number of a record is its length, itself included.
  store({{"BGRAV", {8, 2, 0, 0, 1, 0, 0, -9.81}}, {"BGRAV", {8, 3, 0, 0, 0, 0, 0, 0}}});
  (void)write(PAPI90);
  EXPECT_FALSE(messages.has("Stiff ends")) << "no beam has any";
  // Gives a beam a stiff end, so the same gravity is written again, now with a message.
  store({{"GECCEN", {5, 1, 0.5, 0, 0}}});
  const std::string cards = write(PAPI90);
  const std::string first = header(90, {0, 2, 2, 0, 0, 0, 0, 0}) + "       0" +
                            realCard({0, 0, 0}) + realCard({9.81F, 0, 0, -1});
  EXPECT_EQ(cards, first + header(90, {0, 3, 2, 0, 0, 0, 0, 0}) + "       0" + realCard({0, 0, 0}) +
                       realCard({0, 0, 0, 0}));
  EXPECT_TRUE(messages.has("loadcase no.:        2 Only flexible part translated."));
  // Opened anew, so that the numbers checked below come from the reader.
  files.open(2, "NEW");
  ASSERT_EQ(readPacket(READ, first, PAGI90), 0);
  EXPECT_EQ(storedNumbers("BGRAV", {2}), (Numbers{8, 2, 0, 0, 0, 0, 0, -9.81F}));
  const std::string values = realCard({0, 0, 0}) + realCard({1, 1, 0, 0});
  // The 1 at the end of the header makes the load rotational; in the next packet the 1 on the
  // first card makes it transformed. Both are passed over with status 0.
  EXPECT_EQ(readPacket(READ, header(90, {0, 4, 2, 1}) + "       0" + values, PAGI90), 0);
  EXPECT_TRUE(messages.has("Rotational INERTIA LOAD case    4 ignored"));
  EXPECT_EQ(readPacket(READ, header(90, {0, 5, 2, 0}) + "       1" + values, PAGI90), 0);
  EXPECT_EQ(READ.leftOut().at("inertia loads"), 2);
  EXPECT_TRUE(storedNumbers("BGRAV", {4}).empty());
  // Load set 0 is below the first valid one and ends the reading, although the cards themselves
  // are in order.
  EXPECT_EQ(readPacket(READ, header(90, {0, 0, 2}) + "       0" + values, PAGI90),
            fatalInconsistency);
}

TEST_F(NeutralIntergraphLoads, NodeMassesHaveOneNumberForEachFreedom) {
  store({{"GNODE", {5, 10, 1, 6, 123456}}, {"GCOORD", {5, 1, 0, 0, 0}}});
  store({{"BNMASS", {9, 1, 6, 1, 2, 3, 4, 5, 6}}});
  const std::string cards = write(PAPI92);
  // The six masses are split into five and one, and the three columns behind them are filled with
  // zeros.
  EXPECT_EQ(cards, header(92, {0, 10, 2, 0, 0, 0, 0, 0}) + realCard({1, 2, 3, 4, 5}) +
                       realCard({6, 0, 0, 0}));
  files.open(2, "NEW");
  READ.addNode(10, {10, 6, {}});
  // This node has three freedoms, so only three of the nine masses on the cards have a place.
  READ.addNode(20, {20, 3, {}});
  ASSERT_EQ(readPacket(READ, cards, PAGI92), 0) << messages.text();
  EXPECT_EQ(storedNumbers("BNMASS", {1}), (Numbers{9, 1, 6, 1, 2, 3, 4, 5, 6}));
  ASSERT_EQ(readPacket(READ,
                       header(92, {0, 20, 3}) + realCard({1, 2, 3}) + realCard({0}) +
                           realCard({0.5, 0, 0}),
                       PAGI92),
            0);
  EXPECT_EQ(storedNumbers("BNMASS", {2}), (Numbers{6, 2, 3, 1, 2, 3}));
  EXPECT_TRUE(messages.has("Nodal mass offsets neglected"));
  EXPECT_TRUE(READ.leftOut().contains("offsets of node masses"));
  // The masses behind the third are all 0 here, so the offsets are the only loss.
  EXPECT_EQ(READ.leftOut().size(), 1U);
  ASSERT_EQ(readPacket(READ, header(92, {0, 20, 2}) + realCard({1, 2, 3, 4}) + "\n", PAGI92), 0);
  EXPECT_EQ(READ.leftOut().size(), 2U);  // the fourth one has no place
  // Node 99 was never added, which is an error and not a loss.
  EXPECT_EQ(readPacket(READ, header(92, {0, 99, 2}) + "\n\n", PAGI92), fatalInconsistency);
}

TEST_F(NeutralIntergraphLoads, DistributedLoadsGoOut) {
  storeModel();
  // The beam load begins 1 from end 1, ends 0.5 from end 2 and has nothing along Y, so two packets
  // are expected, for X and Z.
  store({{"BELOAD1", {16, 5, 1, 0, 0, 2, 1, 0.5, 6, 0, 3, 0, 0, 4, 0, 7}},
         {"BEUSLO", {13, 5, 1, 0, 0, 1, 4, 0, 2, 1, 2, 3, 4}},
         // Along one line, to both sides.
         {"BEUSLO", {21, 6, 2, 0, 0, 1, 12, 0, 2, 0, 3, 4, 0, -3, -4, 0, 0, 0, 0, 6, 8}}});
  const std::string kind0 = "000000\n", kind1 = "100000\n";
  const std::string ofBeam = header(93, {80, 5, 3, 0, 0, 0, 0, 0}) + kind0;
  // The vectors 0, 3, 4 and 0, -3, -4 and 0, 0, 0 and 0, 6, 8 lie on one line. Their direction is
  // 0, 0.6, 0.8 and their values are 5, -5, 0 and 10.
  EXPECT_EQ(write(PAPI93),
            ofBeam + texts({"X", "GLO", "ABS", "PT"}) + realCard({3, 4, 1, 3.5}) + ofBeam +
                texts({"Z", "GLO", "ABS", "PT"}) + realCard({0, 7, 1, 3.5}) +
                header(93, {70, 5, 3, 0, 0, 0, 0, 0}) + kind1 + texts({"LOC", "PRESSURE"}) +
                realCard({1, 2, 3, 4}) + header(93, {70, 6, 4, 0, 0, 0, 0, 0}) + kind1 +
                texts({"GLO", "VECTOR"}) + realCard({5, -5, 0, 10}) + realCard({0, 0.6F, 0.8F}));
  EXPECT_TRUE(leftOut.empty());
}

TEST_F(NeutralIntergraphLoads, SurfaceLoadsWithoutPlaceAreTold) {
  storeModel();
  // One load for each way out: a value on the first node alone, three values for four nodes, an
  // unknown type, vectors that are all 0, and a beam load on the shell.
  store({{"BEUSLO", {13, 5, 1, 0, 0, 1, 4, 0, 2, 1, 0, 0, 0}},  // would come back on all nodes
         {"BEUSLO", {12, 5, 1, 0, 0, 1, 3, 0, 2, 1, 1, 1}},
         {"BEUSLO", {10, 5, 3, 0, 0, 1, 1, 0, 2, 1}},
         {"BEUSLO", {21, 5, 2, 0, 0, 1, 12, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
         {"BELOAD1", {16, 5, 1, 0, 0, 1, 0, 0, 6, 0, 1, 1, 1, 1, 1, 1}}});
  // No cards at all, yet write expects status 0: such loads do not stop the writer.
  EXPECT_EQ(write(PAPI93), "");
  EXPECT_TRUE(messages.has("NDOF is  3 on elem.       70,"));
  EXPECT_TRUE(messages.has("Elementload is not translated"));
  // The beam load is not among these four, as it is counted under a name of its own.
  EXPECT_EQ(leftOut["surface loads"], 4);
}

TEST_F(NeutralIntergraphLoads, LineLoadsAreReadInTheirWays) {
  storeModel();
  // The small letters and leading blanks in some rows check that texts are trimmed and put in
  // capitals before they are compared.
  const struct {
    std::string direction, position, type;
    std::array<double, 4> values;
    Numbers stored;  // from the distance at end 1 on
  } cases[] = {
      {"X", "ABS", "D", {5, 0, 0, 0}, {0, 0, 6, 0, 5, 0, 0, 5, 0, 0}},
      {"y", "rel", "ts", {5, 0, 0, 0}, {0, 0, 6, 0, 0, 5, 0, 0, 0, 0}},
      {"Z", "ABS", "TE", {5, 0, 0, 0}, {0, 0, 6, 0, 0, 0, 0, 0, 0, 5}},
      {"  X", "REL", "PD", {5, 0.25, 0.5, 0}, {1, 2, 6, 0, 5, 0, 0, 5, 0, 0}},
      {"X", "ABS", "PT", {5, 6, 1, 3.5}, {1, 0.5, 6, 0, 5, 0, 0, 6, 0, 0}},
  };
  std::size_t before = 0;
  for (const auto& one : cases) {
    SCOPED_TRACE(one.type);
    const auto& [a, b, c, d] = one.values;
    ASSERT_EQ(readLoad(80, "0", {one.direction, "GLO", one.position, one.type}, {a, b, c, d}), 0)
        << messages.text();
    // All rows share a load case and an element, so the records pile up, 16 numbers at a time, and
    // the last ten are those of the newest.
    const Numbers all = storedNumbers("BELOAD1", {5, 2});
    ASSERT_EQ(all.size(), before + 16);
    EXPECT_EQ(Numbers(all.end() - 10, all.end()), one.stored);
    before = all.size();
  }
  // A moment, a load in the local system and an edge load are understood but have no counterpart,
  // so status 0 is right.
  EXPECT_EQ(readLoad(80, "0", {"MX", "GLO", "ABS", "D"}, {1}), 0);
  EXPECT_EQ(readLoad(80, "0", {"X", "LOC", "ABS", "D"}, {1}), 0);
  EXPECT_EQ(readLoad(80, "2", {"X", "GLO"}, {1}), 0);
  EXPECT_EQ(READ.leftOut().at("distributed loads"), 3);
  // What is no load at all ends the reading.
  EXPECT_EQ(readLoad(80, "0", {"Q", "GLO", "ABS", "D"}, {1}), fatalInconsistency);
  EXPECT_EQ(readLoad(80, "0", {"X", "Q", "ABS", "D"}, {1}), fatalInconsistency);
  EXPECT_EQ(readLoad(80, "0", {"X", "GLO", "", "D"}, {1}), fatalInconsistency);
  EXPECT_EQ(readLoad(80, "7", {"X", "GLO"}, {1}), fatalInconsistency);
  EXPECT_EQ(readLoad(99, "0", {"X", "GLO", "ABS", "D"}, {1}), fatalInconsistency);
  // Neither the loads left out nor those refused may have stored a record.
  EXPECT_EQ(storedNumbers("BELOAD1", {5, 2}).size(), before);
}

TEST_F(NeutralIntergraphLoads, SurfaceLoadsAreReadInTheirWays) {
  storeModel();
  // A single value in front of zeros stands for all four nodes.
  ASSERT_EQ(readLoad(70, "1", {"LOC", "PRESSURE"}, {5, 0, 0, 0}), 0) << messages.text();
  EXPECT_EQ(storedNumbers("BEUSLO", {5, 1}), (Numbers{13, 5, 1, 0, 0, 1, 4, 0, 2, 5, 5, 5, 5}));
  // Here a second value is given, so nothing is spread: the last two nodes keep vectors of 0.
  ASSERT_EQ(readLoad(70, "1", {"GLO", "VECTOR"}, {1, 2, 0, 0}, realCard({0, 0, -1})), 0);
  const Numbers all = storedNumbers("BEUSLO", {5, 1});
  ASSERT_EQ(all.size(), 13U + 21U);
  EXPECT_EQ(Numbers(all.begin() + 13, all.end()),
            (Numbers{21, 5, 2, 0, 0, 1, 12, 0, 2, 0, 0, -1, 0, 0, -2, 0, 0, 0, 0, 0, 0}));
  // Pressure in the global system is a pair that can not be translated. The unknown system two
  // lines below is only left out too, where a line load would be refused.
  EXPECT_EQ(readLoad(70, "1", {"GLO", "PRESSURE"}, {1}), 0);
  EXPECT_EQ(readLoad(70, "1", {"PGL", "VECTOR"}, {1}), 0);
  EXPECT_EQ(readLoad(70, "1", {"?", "VECTOR"}, {1}), 0);
  EXPECT_EQ(READ.leftOut().at("distributed loads"), 3);
  // Two loads were stored and three left out; the count takes in all five, because it is raised
  // before the checks.
  EXPECT_EQ(LCSLOTS[5].counts[surfaceLoads], 5);
}

}  // namespace
}  // namespace quandel
