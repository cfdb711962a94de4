/*
 * Checks materials on their way to a neutral file and back, and the record that each type is read
 * into. The fixture builds the text of a packet from a few values, readPacket hands it to PAGP03,
 * and the stored numbers are compared one by one. Within a test the ReadState remembers earlier
 * packets and the records pile up, so the order of the reads matters.
 */
#include "converters/neutral/material_packets.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

class NeutralMaterialPackets : public NeutralFiles {
 protected:
  // A packet with the given values, from 1, and zeros.
  static std::string material(int number, int type, const std::map<int, double>& values,
                              const std::string& name = "") {
    std::string cards = " 3" + integerColumns(number, 8) + integerColumns(type, 8) + "      20\n";
    for (int i = 1; i <= 96; ++i) {
      const auto value = values.find(i);
      cards += exponentColumns(value == values.end() ? 0 : value->second, 16, 9);
      if (i == 96) cards += name;
      // A new line after every fifth value and after the last makes 19 full cards and one with
      // value 96, which the name follows directly.
      if (i % 5 == 0 || i == 96) cards += '\n';
    }
    return cards;
  }
};

TEST_F(NeutralMaterialPackets, IsotropicOnesComeBack) {
  // The first number is the length of the record. The others are exact as floats, so they can be
  // compared for equality after the round trip.
  const std::vector<double> steel{7, 12, 2097152, 0.25, 7850, 0.5, 0.125};
  store({{"MISOSEL", steel}, {"MORSMEL", {18, 13, 1}}});
  std::array<std::string, 3> cards;
  for (const int FILETYPE : {patranFile, intergraphFile}) {
    WriteState WRITE = startWriting(FILETYPE);
    // Material 12 has a packet and 14 has none, so only 14 may be told.
    for (const int number : {12, 14})
      WRITE.properties.inOrder.push_back({beamProperty + 1, number});
    ASSERT_EQ(PAPP03(WRITE), 0) << messages.text();
    EXPECT_FALSE(messages.has("Material number      12 of beams"));
    EXPECT_TRUE(messages.has("Material number      14 of beams or shells has no packet"));
    EXPECT_EQ(WRITE.leftOut().at("materials"), 1);
    cards[FILETYPE] = written();
  }
  // The Intergraph cards differ by the name at the end. Starting one character before the end of
  // the other text, at its line end, leaves the name, padded to 16, and the line end. No name is
  // stored, hence M12.
  EXPECT_EQ(cards[intergraphFile].substr(cards[patranFile].size() - 1), "M12             \n");
  for (const int FILETYPE : {patranFile, intergraphFile}) {
    // A new model file for each type of neutral file, so that record 1 is the one just read.
    files.open(FILETYPE + 1, "NEW");
    ReadState READ(FILETYPE, unit);
    EXPECT_EQ(readPacket(READ, cards[FILETYPE], PAGP03), 0);
    EXPECT_EQ(storedNumbers("MISOSEL", {1}), steel);
  }
}

TEST_F(NeutralMaterialPackets, ReadsTheKindsThatTheModelHas) {
  ReadState READ(patranFile, unit);
  const auto read = [&](int number, int type, const std::map<int, double>& values) {
    EXPECT_EQ(readPacket(READ, material(number, type, values), PAGP03), 0) << messages.text();
  };
  // The ratio becomes 2E11 / 1.6E11 - 1 = 0.25; the given 0.26 is near enough to raise no message.
  read(1, 0, {{27, 2E11}, {30, 0.26}, {33, 8E10}});
  EXPECT_EQ(storedNumbers("MISOSEL", {1}), (std::vector<double>{7, 1, 2E11F, 0.25, 0, 0, 0}));
  EXPECT_TRUE(messages.has("Material number        1 is assumed as ISO"));

  std::map<int, double> values{{2, 7850}, {6, 0.5}, {9, 1}, {10, 2}, {11, 3}};
  // Each value equals its place, so the stored matrix shows where every number was taken from.
  for (int i = 37; i <= 57; ++i) values[i] = i;
  read(2, 2, values);
  EXPECT_EQ(storedNumbers("MORSMEL", {1}), (std::vector<double>{18, 2, 1, 0, 0, 7850, 37, 38, 40,
                                                                39, 41, 42, 0, 0, 0.5, 0.5, 1, 2}));
  read(3, 6, values);
  EXPECT_EQ(
      storedNumbers("MORSSOL", {1}),
      (std::vector<double>{31, 3,  7850, 37, 38, 40, 39, 41, 42,  49,  52,  55, 43, 50, 53, 56,
                           44, 46, 51,   54, 57, 45, 47, 48, 0.5, 0.5, 0.5, 1,  2,  3,  0}));
  EXPECT_TRUE(READ.leftOut().empty());
  read(6, 1, {{27, 2E11}, {30, 0.4}, {33, 8E10}});  // which do not go together
  EXPECT_EQ(storedNumbers("MISOSEL", {2})[3], 0.25);
  // The same digest: nothing is stored and no second definition is counted.
  read(6, 1, {{27, 2E11}, {30, 0.4}, {33, 8E10}});
  EXPECT_EQ(READ.leftOut().size(), 1U) << "the same once more";
  // Other values under the same number: the first definition stays and no third record appears.
  read(6, 1, {{27, 7E10}, {30, 0.3}});  // once more
  EXPECT_EQ(storedNumbers("MISOSEL", {2})[2], 2E11F);
  EXPECT_TRUE(storedNumbers("MISOSEL", {3}).empty());
  EXPECT_EQ(READ.leftOut().at("second definitions of materials"), 1);
  // Type 3 has a name and type 20 has none. The messages differ, but both count as materials left
  // out.
  read(4, 3, values);
  EXPECT_TRUE(messages.has("Type number    3 name ORT"));
  read(5, 20, values);
  EXPECT_TRUE(messages.has("Type number   20 is unknown"));
  EXPECT_EQ(READ.leftOut().at("materials"), 2);
}

TEST_F(NeutralMaterialPackets, NameOfIntergraphMaterialIsKept) {
  ReadState READ(intergraphFile, unit);
  ASSERT_EQ(readPacket(READ, material(12, 1, {{27, 1}}, "  STEEL-A"), PAGP03), 0);
  std::string name;
  std::vector<std::string> lines;
  bool isThere = false;
  EXPECT_EQ(READ.fetchText("TDMATER", {12}, name, lines, isThere), 0);
  EXPECT_EQ(name, "STEEL-A");
}

}  // namespace
}  // namespace quandel
