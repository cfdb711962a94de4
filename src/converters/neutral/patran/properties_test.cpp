/*
 * Tests the packets of element properties in both directions. For writing, records are stored in
 * the database, a writer runs and its text is compared with packets built by property(). For
 * reading, such a packet goes through NEUB04 or PAGM04 and the stored records are checked. Many
 * tests also check the counts of what was left out, because a loss of data does not make the call
 * fail.
 */
#include "converters/neutral/patran/properties.h"

#include "converters/neutral/element_packets.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

class NeutralPropertyPackets : public NeutralFiles {
 protected:
  // Node 1 at the origin and node 2 at (1, 0, 0), and elements between them.
  void storeNodes() {
    // The unit vector has number 9, to which the last value of GELREF1 in element() refers.
    store({{"GNODE", {5, 10, 1, 6, 123456}},
           {"GCOORD", {5, 1, 0, 0, 0}},
           {"GNODE", {5, 20, 2, 6, 123456}},
           {"GCOORD", {5, 2, 1, 0, 0}},
           {"GUNIVEC", {5, 9, 0, 0, 1}}});
  }
  // Elements are numbered in the order of the calls, from 1, and their external number is 100
  // higher. The tests rely on this order when they expect property numbers.
  void element(int type, double material, double section, std::vector<double> nodes = {1, 2},
               double fixation = 0) {
    const double internal = ++elements_;
    std::vector<double> record{0, 100 + internal, internal, static_cast<double>(type), 0};
    record.insert(record.end(), nodes.begin(), nodes.end());
    // The first value of a record is its own length, known only after the nodes are added: 7 for
    // two nodes.
    record[0] = static_cast<double>(record.size());
    store({{"GELMNT1", record},
           {"GELREF1", {13, internal, material, 0, 0, 0, 0, 0, 0, section, fixation, 0, 9}}});
  }
  // One packet: the property's number, material, shape, nodes, configuration and values.
  static std::string property(std::array<int, 5> header, const std::vector<double>& values) {
    // The third number of the header is that of the cards that follow, at five values a card:
    // seven values need (7 + 4) / 5 = 2 cards, and no values need none.
    std::string cards = " 4";
    const int count = static_cast<int>(values.size());
    for (const int number :
         {header[0], header[1], (count + 4) / 5, header[2], header[3], header[4], count, 0})
      cards += integerColumns(number, 8);
    // The line break comes before each group of five, so it also ends the header card.
    for (std::size_t i = 0; i < values.size(); ++i)
      cards += (i % 5 == 0 ? "\n" : "") + exponentColumns(values[i], 16, 9);
    return cards + "\n";
  }
  std::string write(int (*writer)(WriteState&) = PAPP04) {
    WriteState WRITE = startWriting(patranFile);
    EXPECT_EQ(writer(WRITE), 0) << messages.text();
    // The counts are copied because WRITE ends with this function, while the tests look at them
    // afterwards.
    leftOut = WRITE.leftOut();
    return written();
  }
  // A model of elements that all refer to property 7.
  static void addElements(ReadState& state, std::initializer_list<int> types) {
    // GELREF1 has material 0 and section 7 here. The entry in elementsBySection is what lets
    // NEUB04 find the elements waiting for property 7 and complete their records.
    for (const int type : types) {
      const int internal = state.nextElement(), number = 100 + internal;
      const double i = internal;
      store({{"GELMNT1", {7, 100 + i, i, static_cast<double>(type), 0, 1, 2}},
             {"GELREF1", {13, i, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0}}});
      state.addElement(number, {number, type});
      state.elementsBySection.add(7, internal);
    }
  }
  std::map<std::string, int, std::less<>> leftOut;

 private:
  int elements_ = 0;
};

// Elements that agree in section, material and releases share one packet. Six elements thus give
// three pipe packets and one for the channel, while section 8 has nothing to write.
TEST_F(NeutralPropertyPackets, SectionsGoOutOnceForEachUse) {
  storeNodes();
  element(15, 3, 5);
  element(15, 3, 5);
  element(15, 4, 5);
  element(15, 3, 5, {1, 2}, 2);
  element(15, 3, 6);  // a channel without properties of its own
  element(15, 3, 8);  // no record at all
  store({{"GPIPE", {7, 5, 0, 0.5, 0.125, 1, 1}},
         {"GBEAMG", {17, 5, 0, 1}},
         {"GPIPE", {7, 77, 0, 0.5, 0.125, 1, 1}},
         {"GCHAN", {10, 6, 4, 1, 4, 1, 1, 1, 0, 0}},
         {"BELFIX", {11, 2, 1, 0, 0, 1, 1, 1, 1, 0, 0.5}}});
  // The wall of 0.125 on both sides takes the outer 0.5 down to the inner 0.25. The values of an
  // end are the option of BELFIX and its six numbers.
  const std::vector<double> pipe{3, 1, 0.25, 0.5, 0.125, 1, 1}, end{1, 1, 1, 1, 1, 0, 0.5};
  std::vector<double> hinged = pipe, other = pipe;
  other[0] = 4;
  // A single positive fixation number holds for both nodes, so the same seven values go out twice.
  for (int i = 0; i < 2; ++i) hinged.insert(hinged.end(), end.begin(), end.end());
  const std::string text = write();
  // The numbers do not follow the elements: the fourth element, with releases, gets property 2 and
  // the third, of material 4, gets property 3.
  const std::string pipes = property({1, 3, 2, 2, 1}, pipe) + property({2, 3, 2, 2, 1}, hinged) +
                            property({3, 4, 2, 2, 1}, other);
  EXPECT_EQ(text.substr(0, pipes.size()), pipes);
  // Area of the channel: a web of 4 x 1 and two flanges of 3 x 1.
  const std::string channel = text.substr(pipes.size());
  EXPECT_EQ(channel.substr(0, 10), " 4       4");
  EXPECT_NE(channel.find(exponentColumns(3, 16, 9) + exponentColumns(0, 16, 9) +
                         exponentColumns(10, 16, 9)),
            std::string::npos)
      << channel;
  EXPECT_TRUE(messages.has("Section number      77 is not in use"));
  EXPECT_EQ(leftOut.at("properties"), 1);
  EXPECT_EQ(leftOut.at("shapes of beam sections"), 1);
}

// The -1 in GELREF1 says that each node has its own fixation number behind the unit vector, here 0
// and 2. The first end must therefore go out as seven zeros and the second with the values of
// BELFIX 2; in the other order the hinge would change ends.
TEST_F(NeutralPropertyPackets, AHingeStaysAtItsEnd) {
  storeNodes();
  store({{"GELMNT1", {7, 101, 1, 15, 0, 1, 2}},
         {"GELREF1", {15, 1, 3, 0, 0, 0, 0, 0, 0, 5, -1, 0, 9, 0, 2}},
         {"GPIPE", {7, 5, 0.25, 0.5, 0.125, 1, 1}},
         {"BELFIX", {11, 2, 1, 0, 0, 1, 1, 1, 1, 0, 0.5}}});
  EXPECT_EQ(write(), property({1, 3, 2, 2, 1}, {3, 1, 0.25, 0.5, 0.125, 1, 1,  //
                                                0, 0, 0,    0,   0,     0, 0,  //
                                                1, 1, 1,    1,   1,     0, 0.5}));
}

// Both bars measure 0.5 by 0.25, so their area of 0.125 agrees with GBEAMG. Only section 5 also
// gives a torsional constant, and it differs. Section 6 leaves it out, and a value that is not
// given must not count as a difference, hence the count of 1.
TEST_F(NeutralPropertyPackets, ShapesAreComparedWithTheirGeneralProperties) {
  storeNodes();
  element(15, 3, 5);
  element(15, 3, 6);
  store({{"GBARM", {7, 5, 0.5, 0.25, 0.25, 1, 1}},
         {"GBEAMG", {17, 5, 0, 0.125, 0.00001}},  // its torsional constant is another one
         {"GBARM", {7, 6, 0.5, 0.25, 0.25, 1, 1}},
         {"GBEAMG", {17, 6, 0, 0.125}}});
  (void)write();
  EXPECT_EQ(leftOut.at("general properties beside shapes"), 1);
  EXPECT_TRUE(messages.has("section        5 differ from its shape:")) << messages.text();
}

// A wall of 0 in the record is worked out from the two diameters: (0.5 - 0.25) / 2 = 0.125, and
// 0.25 for a pipe without a hole.
TEST_F(NeutralPropertyPackets, PipesHaveAWallInBothDirections) {
  storeNodes();
  element(15, 3, 5);
  element(15, 3, 6);
  store({{"GPIPE", {7, 5, 0.25, 0.5, 0, 1, 1}}, {"GPIPE", {7, 6, 0, 0.5, 0, 1, 1}}});
  EXPECT_EQ(write(), property({1, 3, 2, 2, 1}, {3, 1, 0.25, 0.5, 0.125, 1, 1}) +
                         property({2, 3, 2, 2, 1}, {3, 1, 0, 0.5, 0.25, 1, 1}));

  ReadState READ(patranFile, unit);
  // Reading does the same: diameters 1 and 3 give a wall of (3 - 1) / 2 = 1, and an area of pi (9
  // - 1) / 4, which is 2 pi.
  ASSERT_EQ(readPacket(READ, property({7, 3, 2, 2, 1}, {3, 1, 1, 3, 0, 1, 1}), NEUB04), 0);
  EXPECT_EQ(storedNumbers("GPIPE", {3}), (std::vector<double>{7, 7, 1, 3, 1, 1, 1}));
  EXPECT_NEAR(storedNumbers("GBEAMG", {1})[3], 2 * 3.1415927, 1.0E-6);  // the area
}

// The records hold the upper triangle, six values for three freedoms. If only the diagonal has
// values, the packet starts with 0, its number and the freedoms, followed by the diagonal. The 1
// beside the diagonal of spring 4 forces the whole form, which starts with the number itself. Mass
// 3 and spring 3 share a material number but must stay two properties.
TEST_F(NeutralPropertyPackets, MatricesGoOutWholeOrAsDiagonal) {
  storeNodes();
  element(18, 3, 0, {1});
  element(18, 4, 0, {1});
  element(11, 3, 0, {1});  // a mass whose number a spring has, too
  element(16, 5, 0);
  element(18, 6, 0, {1});
  store({{"MGSPRNG", {9, 3, 3, 10, 0, 0, 20, 0, 30}},
         {"MGSPRNG", {9, 4, 3, 10, 1, 0, 20, 0, 30}},
         {"MGSPRNG", {13, 6, 4, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}},  // four freedoms: skipped
         {"MGMASS", {9, 3, 3, 5, 0, 0, 5, 0, 5}},
         {"MAXSPR", {3, 5, 500}}});
  EXPECT_EQ(write(), property({2, 0, 2, 2, 11}, {0, 2, 3, 10, 20, 30}) +
                         property({3, 0, 2, 2, 11}, {3, 3, 10, 1, 0, 20, 0, 30}) +
                         property({1, 0, 2, 2, 35}, {0, 1, 3, 5, 5, 5}) +
                         property({4, 0, 2, 2, 31}, {0, 4, 500}));
  EXPECT_TRUE(messages.has("for material number       6, must be =3 or =6"));
  EXPECT_EQ(leftOut.at("springs, dampers and masses"), 1);
}

// Masses at nodes use the diagonal form too, under configuration 13: a 0, the property number,
// three freedoms and their values.
TEST_F(NeutralPropertyPackets, NodeMassesHaveTheirOwn) {
  storeNodes();
  element(25, 3, 5);
  store({{"BNMASS", {6, 2, 3, 7, 8, 9}}});
  EXPECT_EQ(write(PAPM04), property({2, 0, 2, 2, 13}, {0, 2, 3, 7, 8, 9}));
}

TEST_F(NeutralPropertyPackets, ReadsWhatWriteMakes) {
  ReadState READ(patranFile, unit);
  addElements(READ, {15, 10});
  // The 4 behind the material is the code of a bar, and 2 by 1 are its sides, which give the area
  // of 2.
  ASSERT_EQ(readPacket(READ, property({7, 3, 2, 2, 1}, {3, 4, 2, 1, 1, 1, 1}), NEUB04), 0);
  EXPECT_EQ(storedNumbers("GBARM", {1}), (std::vector<double>{7, 7, 2, 1, 1, 1, 1}));
  EXPECT_EQ(storedNumbers("GBEAMG", {1})[3], 2);  // the area
  // The element had material 0 until the property brought material 3.
  EXPECT_EQ(storedNumbers("GELREF1", {1}),
            (std::vector<double>{13, 1, 3, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0}));
  EXPECT_EQ(storedNumbers("GELMNT1", {2})[3], 15);  // the property makes the truss a beam
  EXPECT_TRUE(messages.has("Different element type on element record and property record"));
  // Masses: the form of WRITE, for two matrices whose other form would read differently.
  ASSERT_EQ(readPacket(READ, property({8, 0, 2, 2, 35}, {0, 8, 3, 5, 6, 7}), NEUB04), 0);
  // The leading 0 marks the diagonal form, so 5, 6 and 7 are spread over the triangle with zeros
  // between them.
  EXPECT_EQ(storedNumbers("MGMASS", {1}), (std::vector<double>{9, 8, 3, 5, 0, 0, 6, 0, 7}));
  // Here the packet starts with its own number, 9, so the six values are taken as the whole
  // triangle.
  ASSERT_EQ(readPacket(READ, property({9, 0, 2, 2, 35}, {9, 3, 1, 2, 3, 4, 5, 6}), NEUB04), 0);
  EXPECT_EQ(storedNumbers("MGMASS", {2}), (std::vector<double>{9, 9, 3, 1, 2, 3, 4, 5, 6}));
  EXPECT_TRUE(READ.leftOut().empty());
}

// An I section up to its upper flange, and one with the shear factors missing.
TEST_F(NeutralPropertyPackets, WhatASectionLacksIsCounted) {
  ReadState READ(patranFile, unit);
  const auto lost = [&] {
    const auto found = READ.leftOut().find("values of sections");
    return found == READ.leftOut().end() ? 0 : found->second;
  };
  // This form has ten values with material and code. The next packets have six and eight, so 4 and
  // then 2 are missing, and the count in READ grows from 4 to 6.
  ASSERT_EQ(readPacket(READ, property({7, 3, 2, 2, 1}, {3, 3, 9, 1, 5, 2, 6, 2, 1, 1}), NEUB04), 0);
  EXPECT_EQ(lost(), 0);
  ASSERT_EQ(readPacket(READ, property({8, 3, 2, 2, 1}, {3, 3, 9, 1, 5, 2}), NEUB04), 0);
  EXPECT_EQ(lost(), 4);
  ASSERT_EQ(readPacket(READ, property({9, 3, 2, 2, 1}, {3, 3, 9, 1, 5, 2, 6, 2}), NEUB04), 0);
  EXPECT_EQ(lost(), 6);
}

// Goes through the file and back: beam elements and their properties are written, the database is
// begun anew, and the packets are read in the order elements, then properties. The releases come
// back as one BELFIX for each end, and the section has the number of its property, 1, in place of
// 5.
TEST_F(NeutralPropertyPackets, ReleasesOfBeamsGetTheirStiffness) {
  storeNodes();
  element(15, 3, 5, {1, 2}, 2);
  store({{"GBEAMG", {17, 5, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14}},
         {"BELFIX", {11, 2, 2, 0, 0, -1, -1, -1, -1, -1, 500}}});
  const std::string elements = write(PAPP02), properties = write();
  // Both texts must be made before this, since the new file no longer has the records they are
  // written from.
  files.open(2, "NEW");
  ReadState READ(patranFile, unit);
  for (const int number : {1, 2})
    READ.addNode(10 * number, {10 * number, 6, {static_cast<float>(number - 1), 0, 0}});
  ASSERT_EQ(readPacket(READ, elements, PAGP02), 0);
  ASSERT_EQ(readPacket(READ, properties, NEUB04), 0);
  for (const int end : {1, 2}) {
    EXPECT_EQ(storedNumbers("BELFIX", {end}), (std::vector<double>{11, static_cast<double>(end), 2,
                                                                   0, 0, -1, -1, -1, -1, -1, 500}));
  }
  EXPECT_EQ(storedNumbers("GBEAMG", {1}),
            (std::vector<double>{17, 1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14}));
  EXPECT_FALSE(messages.has("possibly too"));
}

TEST_F(NeutralPropertyPackets, ReadsTheFormsOfOtherPrograms) {
  ReadState READ(patranFile, unit);
  int number = 0;
  const auto read = [&](int configuration, const std::vector<double>& values) {
    ++number;
    EXPECT_EQ(readPacket(READ, property({number, 3, 2, 2, configuration}, values), NEUB04), 0)
        << messages.text();
    std::vector<double> record = storedNumbers("GBEAMG", {number});
    // Length, number and the value behind them are dropped, so index 0 is the area. The minimum
    // keeps an absent record from being cut beyond its end.
    record.erase(record.begin(), record.begin() + std::min<std::ptrdiff_t>(3, std::ssize(record)));
    return record;
  };
  // Area 12, moments of inertia 4 and 36: a rectangle of 6 x 2.
  std::vector<double> section = read(0, {1, 12, 4, 36});
  // The torsional constant of a rectangle is k1 times the long side times the cube of the short
  // one, 6 x 8 = 48. The ratio of the sides is 3, so 0.63 / 3 = 0.21 and 3 to the fifth power is
  // 243.
  const double k1 = (1 - 0.21 + 0.052 / 243) / 3;
  EXPECT_FLOAT_EQ(static_cast<float>(section[1]), static_cast<float>(48 * k1));
  EXPECT_EQ((std::vector(section.begin() + 2, section.begin() + 5)),
            (std::vector<double>{36, 4, 0}));
  // Section moduli are the moments of inertia over half the side: 36 / 3 = 12 and 4 / 1 = 4.
  EXPECT_FLOAT_EQ(static_cast<float>(section[6]), 12);
  EXPECT_FLOAT_EQ(static_cast<float>(section[7]), 4);
  // Equal moments mean a square: a side squared of 12 gives 144 / 12 = 12 for both, and 0.141
  // times the fourth power of the side for torsion.
  EXPECT_FLOAT_EQ(static_cast<float>(read(0, {1, 12, 12, 12})[1]), 0.141F * 144);
  EXPECT_EQ(read(3, {1, 0.5}), (std::vector<double>{0.5, 0}));
  std::vector<double> long31(31);
  long31[1] = 2;     // area
  long31[3] = 30;    // about z
  long31[5] = 20;    // about y
  long31[7] = 10;    // torsion
  long31[27] = 0.5;  // shear factors
  long31[29] = 0.25;
  // The shear factors become shear areas: 2 x 0.5 = 1 and 2 x 0.25 = 0.5.
  EXPECT_EQ(read(0, long31), (std::vector<double>{2, 10, 20, 30, 0, 0, 0, 0, 1, 0.5, 0, 0, 0, 0}));
  std::vector<double> bar16{1, 8, 4, 36, 5};
  bar16.resize(16);
  bar16[14] = 0.5;  // shear factors
  bar16[15] = 0.25;
  section = read(0, bar16);
  EXPECT_EQ(section[1], 5);
  // Again area times factor, with an area of 8: 4 and 2.
  EXPECT_EQ(section[8], 4);
  EXPECT_EQ(section[9], 2);
  // The same under the configurations of WRITE, which has a code in the place of the area.
  for (const float area : {0.25F, 4.0F, 5400.0F}) {
    bar16[1] = area;
    EXPECT_EQ(read(1, bar16)[0], area);
  }
  EXPECT_EQ(read(2, {1, 0.25}), (std::vector<double>{0.25, 0}));
  for (const double area : {1, 2, 3, 4}) {
    EXPECT_EQ(read(2, {1, area}), (std::vector<double>{area, 0}));
    EXPECT_EQ(read(1, {1, area, 0.5, 0.25, 0.125})[0], area);
  }
  EXPECT_TRUE(READ.leftOut().empty());
  (void)read(0, {1, 2, 3, 4, 5, 6, 7});
  // Seventeen packets were read before this one, eight of them in the loop above.
  EXPECT_TRUE(messages.has("Property record id        18 not recognized"));
  EXPECT_EQ(READ.leftOut().at("properties"), 1);
  // The numbers of the second end stand beside those of the first one.
  for (const int place : {2, 4, 6, 8, 28, 30}) long31[place] = long31[place - 1];
  (void)read(0, long31);
  // Equal ends lose nothing, so the only entry is still the one for the packet not recognized.
  EXPECT_EQ(READ.leftOut().size(), 1U);
  // The second end now has 10 beside the 20 of the first. A section has one value for both, so the
  // taper is counted as lost.
  long31[6] = 10;
  (void)read(0, long31);
  EXPECT_EQ(READ.leftOut().at("tapers of beams"), 1);

  // A mass of six freedoms whose first three rows are given.
  ASSERT_EQ(readPacket(READ, property({9, 0, 2, 2, 35}, {1, 0, 11, 21, 22, 31, 32, 33}), NEUB04),
            0);
  const std::vector<double> mass = storedNumbers("MGMASS", {1});
  // The packet runs along the rows of the lower triangle, the record along those of the upper one.
  // After 11 come 21 and 31 and three zeros for the freedoms not given, and 22 then starts the
  // next row.
  EXPECT_EQ((std::vector(mass.begin() + 2, mass.begin() + 16)),
            (std::vector<double>{6, 11, 21, 31, 0, 0, 0, 22, 32, 0, 0, 0, 33, 0}));
}

TEST_F(NeutralPropertyPackets, SolidsTakeTheirMaterialAndItsAxes) {
  ReadState READ(patranFile, unit);
  addElements(READ, {21});
  ASSERT_EQ(readPacket(READ, property({7, 3, 8, 8, 1}, {3, 4}), NEUB04), 0);
  EXPECT_EQ(storedNumbers("MTRSOL", {1}), (std::vector<double>{3, 1, 4}));
  // The section number goes from 7 to 0: a solid keeps only the material, while the second value
  // of the property is stored in MTRSOL.
  EXPECT_EQ(storedNumbers("GELREF1", {1}),
            (std::vector<double>{13, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_TRUE(messages.has("Element property    7 has a transformation, but does not refer"));
  // Without values there are no cards either.
  EXPECT_EQ(readPacket(READ, property({8, 3, 8, 8, 1}, {}), NEUB04), 0);
}

// Files may have a packet of one property for each kind of element.
TEST_F(NeutralPropertyPackets, EachShapeOfElementsCanHaveItsPacket) {
  // One property number serves three packets here. The first one, for four nodes, provisionally
  // reaches all elements but the beam. The packet for three nodes then moves the second element to
  // its own thickness. As number 7 is taken, the later sections get 8 and 9.
  ReadState READ(patranFile, unit);
  addElements(READ, {24, 25, 15, 26});
  const auto section = [](int element) { return storedNumbers("GELREF1", {element})[9]; };
  ASSERT_EQ(readPacket(READ, property({7, 3, 4, 4, 1}, {3, 0.25}), NEUB04), 0);
  EXPECT_EQ(READ.elementsBySection.withoutProperty(), (std::map<int, int>{{7, 1}}));  // the beam
  ASSERT_EQ(readPacket(READ, property({7, 3, 3, 3, 1}, {3, 0.5}), NEUB04), 0) << messages.text();
  ASSERT_EQ(readPacket(READ, property({7, 4, 2, 2, 0}, {4, 8, 4, 36, 5}), NEUB04), 0);
  EXPECT_EQ((std::vector{section(1), section(2), section(3), section(4)}),
            (std::vector<double>{7, 8, 9, 7}));
  EXPECT_EQ(storedNumbers("GELTH", {8}), (std::vector<double>{3, 8, 0.5}));
  EXPECT_EQ(storedNumbers("GELREF1", {3})[2], 4);
  EXPECT_TRUE(READ.elementsBySection.withoutProperty().empty());
  ASSERT_EQ(readPacket(READ, property({7, 3, 4, 4, 1}, {3, 0.25}), NEUB04), 0);
  EXPECT_TRUE(READ.leftOut().empty()) << "the same once more";
  // Another thickness for the same number and shape is not taken over: 0.25 stays and the second
  // definition is counted.
  ASSERT_EQ(readPacket(READ, property({7, 3, 4, 4, 1}, {3, 0.75}), NEUB04), 0);
  EXPECT_EQ(section(1), 7);
  EXPECT_EQ(storedNumbers("GELTH", {7}), (std::vector<double>{3, 7, 0.25}));
  EXPECT_EQ(READ.leftOut().at("second definitions of properties"), 1);
}

TEST_F(NeutralPropertyPackets, RefusesWhatCannotBeMeant) {
  ReadState READ(patranFile, unit);
  // The two nodes of this spring are given 3 and 6 freedoms. The next packet has 4 at one node,
  // where a matrix needs 3 or 6.
  EXPECT_EQ(readPacket(READ, property({7, 0, 2, 2, 21}, {7, 3, 6}), NEUB04), fatalInconsistency);
  EXPECT_TRUE(messages.has("Number of degrees of freedom node 2 is   6"));
  EXPECT_EQ(readPacket(READ, property({7, 0, 2, 2, 11}, {7, 4}), NEUB04), fatalInconsistency);
  EXPECT_EQ(readPacket(READ, property({7, 0, 3, 3, 1}, std::vector<double>(1001)), NEUB04),
            fatalInconsistency);
  // Six is no shape with five nodes that an element here could use, but the packet fails only once
  // an element refers to property 7, as the last lines show.
  EXPECT_EQ(readPacket(READ, property({7, 0, 6, 5, 1}, {1}), NEUB04), 0);  // nobody needs it
  addElements(READ, {15});
  EXPECT_EQ(readPacket(READ, property({7, 0, 6, 5, 1}, {1}), NEUB04), fatalInconsistency);
}

// Three freedoms need 3 values for a diagonal or 6 for a triangle. Four values are 2 short of the
// triangle, two are 1 short of the diagonal. Zeros behind a full triangle only fill the card, but
// 8 and 9 there are counted. Two nodes with three freedoms each make a matrix of six, with 6 x 7 /
// 2 = 21 values.
TEST_F(NeutralPropertyPackets, ValuesThatAMatrixLacksOrHasTooManyAreCounted) {
  const struct {
    int configuration;
    std::vector<double> values;
    int lost;
  } cases[] = {
      {11, {7, 3, 1, 2, 3, 4, 5, 6}, 0},        // the whole matrix of three freedoms
      {11, {7, 3, 1, 2, 3}, 0},                 // its diagonal
      {11, {7, 3, 1, 2, 3, 4}, 2},              // neither
      {11, {7, 3, 1, 2}, 1},                    // a part of the diagonal
      {11, {7, 3, 1, 2, 3, 4, 5, 6, 0, 0}, 0},  // filled up
      {11, {7, 3, 1, 2, 3, 4, 5, 6, 0, 8, 9}, 2},
      {21, {7, 3, 3, 1, 2, 3, 4}, 17},  // 4 of 21
  };
  for (const auto& one : cases) {
    // A new state for each case keeps the counts from adding up.
    ReadState READ(patranFile, unit);
    ASSERT_EQ(readPacket(READ, property({7, 0, 2, 2, one.configuration}, one.values), NEUB04), 0);
    const auto lost = READ.leftOut().find("values of matrices");
    EXPECT_EQ(lost == READ.leftOut().end() ? 0 : lost->second, one.lost) << one.values.size();
  }
}

TEST_F(NeutralPropertyPackets, MassesOfNodesFindTheirValues) {
  ReadState READ(patranFile, unit);
  READ.nodeMassSwitch = true;
  READ.addNode(10, {10, 6, {}});
  ASSERT_EQ(
      readPacket(READ, " 2       1       2       2\n       2      13       7       0\n      10\n",
                 PAGP02),
      0);
  // Until its property is read, the mass record holds the property number with a minus sign, -7,
  // in the place of the first value. PAGM04 finds the record by it and puts the masses there.
  EXPECT_EQ(storedNumbers("BNMASS", {1}), (std::vector<double>{9, 1, 6, -7, 0, 0, 0, 0, 0}));
  EXPECT_TRUE(READ.elements.empty());
  ASSERT_EQ(readPacket(READ, property({7, 0, 2, 2, 13}, {0, 7, 3, 1, 2, 3}), PAGM04), 0);
  // The node has six freedoms and the property three values, so the rest stay 0.
  EXPECT_EQ(storedNumbers("BNMASS", {1}), (std::vector<double>{9, 1, 6, 1, 2, 3, 0, 0, 0}));
  // A property that no node waits for is reported but does not stop the reading.
  ASSERT_EQ(readPacket(READ, property({8, 0, 2, 2, 13}, {0, 8, 3, 1, 2, 3}), PAGM04), 0);
  EXPECT_TRUE(messages.has("Node mass property        8 is not referred by any nodes"));
}

}  // namespace
}  // namespace quandel
