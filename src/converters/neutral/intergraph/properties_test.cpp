/*
 * Checks the element properties of INTERGRAPH files in both directions: sections and materials of
 * a stored model become packets, and packets, written here or made up by hand, become records. The
 * fixture keeps a section library on a unit of its own and starts it for writing, so a test that
 * looks sections up first calls useLibrary with READ. Tests that write and then read open a new
 * model in between, so that what they find can come from the packets alone.
 */
#include "converters/neutral/intergraph/properties.h"

#include "converters/neutral/intergraph/section_library.h"
#include "testing/neutral_files.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

SectionLibrary testLibrary;  // each test runs in a process of its own
int readProperty(ReadState& state) { return PAGI04(state, testLibrary); }

class IntergraphProperties : public NeutralFiles {
 protected:
  static constexpr int libraryUnit = 42;

  IntergraphProperties() {
    const std::string name = files.folder.file("sections");
    EXPECT_EQ(openUnit(libraryUnit, name, OpenMode::Unknown, RecordForm::Formatted), 0);
    useLibrary("WRITE");
  }
  // Replaces the whole object, so nothing that it gathered under an earlier status carries over.
  static void useLibrary(std::string_view status) {
    testLibrary = sectionLibrary(libraryUnit, "SHIPS", status, {1000, 0.01F, 0.01F});
  }
  // Internal numbers count from 1 within a test, and the elements share nodes 1 and 2. The
  // material is the third number of GELREF1 and the section the tenth.
  void element(int type, double material, double section) {
    const double internal = ++elements_;
    store({{"GELMNT1", {7, 100 + internal, internal, static_cast<double>(type), 0, 1, 2}},
           {"GELREF1", {13, internal, material, 0, 0, 0, 0, 0, 0, section, 0, 0, 0}}});
  }
  std::string write() {
    WriteState WRITE = startWriting(intergraphFile);
    EXPECT_EQ(PAPI04(WRITE, testLibrary), 0) << messages.text();
    // Copied, because the write state ends with this method while the tests look at the tallies
    // afterwards.
    leftOut = WRITE.leftOut();
    return written();
  }
  // The numbers are ID, IV, KC and N1 to N5, in columns of eight behind the packet type.
  static std::string header(std::array<int, 8> numbers) {
    std::string card = " 4";
    for (const int number : numbers) card += integerColumns(number, 8);
    return card + "\n";
  }
  std::map<std::string, int, std::less<>> leftOut;

 private:
  int elements_ = 0;
};

// A section gets one packet for each material it is used with, so section 5 with materials 3 and 4
// gives packets 1 and 2. Without a name it becomes S5. Sections 6 and 7 have names that differ in
// case alone; the first keeps its name, with an underscore for the blank, and the second becomes
// S7.
TEST_F(IntergraphProperties, ShapesGoThroughTheLibrary) {
  element(15, 3, 5);
  element(15, 4, 5);
  element(15, 3, 6);
  element(15, 3, 7);
  store({{"GBARM", {7, 5, 0.5, 0.25, 0.25, 1, 1}},
         {"GBARM", {7, 6, 0.75, 0.25, 0.25, 1, 1}},
         {"GBARM", {7, 7, 1, 0.25, 0.25, 1, 1}}});
  ReadState names(intergraphFile, unit);
  ASSERT_EQ(names.storeText("TDSECT", {6}, "DECK BEAM", {}), 0);
  ASSERT_EQ(names.storeText("TDSECT", {7}, "Deck beam", {}), 0);  // another one of that name
  const auto packet = [](int identifier, int material, const std::string& name) {
    return header({identifier, material, 1, 2, 0, 0, 0, 1}) + padded("SHIPS", 32) +
           padded(name, 16) + "\n";
  };
  const std::string text = write();
  EXPECT_EQ(text, packet(1, 3, "S5") + packet(2, 4, "S5") + packet(3, 3, "DECK_BEAM") +
                      packet(4, 3, "S7"));
  EXPECT_TRUE(leftOut.empty());

  files.open(2, "NEW");
  useLibrary("READ");
  ReadState READ(intergraphFile, unit);
  // The name is sought in capitals, so the small letters of this card still find DECK_BEAM.
  ASSERT_EQ(readPacket(READ, packet(9, 3, "deck_beam"), readProperty), 0);
  const std::vector<double> record = storedNumbers("GBARM", {1});
  ASSERT_EQ(record.size(), 7U);
  EXPECT_FLOAT_EQ(static_cast<float>(record[2]), 0.75);
  // The area of the bar of section 6: 0.75 x 0.25.
  EXPECT_FLOAT_EQ(static_cast<float>(storedNumbers("GBEAMG", {1})[3]), 0.1875);
  // A name that the library lacks is no error: the reading goes on, stores no section and tallies
  // one loss.
  ASSERT_EQ(readPacket(READ, packet(10, 3, "UNKNOWN"), readProperty), 0);
  EXPECT_TRUE(storedNumbers("GBEAMG", {2}).empty());
  EXPECT_EQ(READ.leftOut().size(), 1U);
}

TEST_F(IntergraphProperties, SectionsThatTheLibraryTellsOtherwiseCount) {
  std::vector<std::string> lines = {" NAME              ODD",      " TYPE              3 0 0",
                                    " DEPTH             200 0 0",  " BREADTH           100 0 0",
                                    " AREA XSEC         5000 0 0", " IX                2.0E7 0 0",
                                    " TAN A             0.3 0 0"};  // unsymmetric
  // The seven lines above are filled up to 48 with lines of zeros.
  lines.resize(48, " K                 0 0 0");
  const std::string name = files.folder.file("sections");
  // The fixture holds the file open on this unit, so it is closed before the file gets its new
  // lines and opened again for reading.
  EXPECT_EQ(closeUnit(libraryUnit), 0);
  writeTextFile(name, lines);
  EXPECT_EQ(openUnit(libraryUnit, name, OpenMode::ReadOnly, RecordForm::Formatted), 0);
  useLibrary("READ");
  ReadState READ(intergraphFile, unit);
  ASSERT_EQ(
      readPacket(READ,
                 header({9, 3, 1, 2, 0, 0, 0, 1}) + padded("SHIPS", 32) + padded("ODD", 16) + "\n",
                 readProperty),
      0)
      << messages.text();
  // The packet is accepted all the same; the section is stored and the difference tallied.
  EXPECT_EQ(READ.leftOut().at("properties of library sections"), 1);
}

// Section number 5 stands for a beam section and for a shell thickness, which are separate records
// and get separate packets. Material 9 is referred to by two elements, yet there is one damper
// packet.
TEST_F(IntergraphProperties, OthersComeBackFromTheirCards) {
  element(15, 3, 5);
  element(24, 3, 5);
  element(21, 3, 0);
  element(16, 8, 0);
  element(17, 9, 0);
  element(18, 9, 0);
  // Section moduli and first moments are zero here, as the packet has no place for them; otherwise
  // the record could not come back equal.
  const std::vector<double> section{17, 5, 0, 1, 2, 3, 4, 5, 0, 0, 0, 9, 10, 11, 12, 0, 0};
  store({{"GBEAMG", section},
         {"GELTH", {3, 5, 0.5}},
         {"MISOSEL", {7, 3, 2, 0, 0, 0, 0}},
         {"MAXSPR", {3, 8, 500}},
         {"MAXDMP", {3, 9, 600}},
         {"MGSPRNG", {9, 9, 3, 1, 0, 0, 1, 0, 1}}});
  const std::string text = write();
  EXPECT_TRUE(messages.has("  MGSPRNG  card is not translated to Intergraph"));
  EXPECT_EQ(leftOut.at("properties"), 1);

  files.open(2, "NEW");
  ReadState READ(intergraphFile, unit);
  std::size_t from = 0;
  for (int packets = 0; packets < 5; ++packets) {
    // A packet ends with the newline before the next " 4 ". For the last one find gives npos,
    // which the minimum turns into the final newline, so `end` becomes the size of the text.
    const std::size_t end = std::min(text.find("\n 4 ", from), text.size() - 1) + 1;
    ASSERT_EQ(
        readPacket(READ, text.substr(from, end - from),
                   [](ReadState& state) {
                     const int status = readProperty(state);
                     // The reader takes five of the six cards of a general section; without this
                     // the count of cards would not come out even.
                     state.cards.pass(state.HEADER.KC - state.cards.taken());  // as the driver does
                     return status;
                   }),
        0);
    from = end;
  }
  EXPECT_EQ(from, text.size());
  std::vector<double> expected = section;
  // The model's number 5 is not in the file: the packets are numbered through over the kinds, so
  // the beam section returns as 1, the thickness as 2, the spring as 4 and the damper as 5.
  expected[1] = 1;  // the identifier
  EXPECT_EQ(storedNumbers("GBEAMG", {1}), expected);
  EXPECT_EQ(storedNumbers("GELTH", {2}), (std::vector<double>{3, 2, 0.5}));
  EXPECT_EQ(storedNumbers("MAXSPR", {1}), (std::vector<double>{3, 4, 500}));
  EXPECT_EQ(storedNumbers("MAXDMP", {1}), (std::vector<double>{3, 5, 600}));
  EXPECT_TRUE(messages.has("Spring property                4 ")) << messages.text();
}

TEST_F(IntergraphProperties, ReadsWhatOtherProgramsDefine) {
  ReadState READ(intergraphFile, unit);
  READ.addElement(70, {70, 15});
  // Element 1 waits for property 1; its GELREF1 has material 0 until the packet brings material 3.
  READ.elementsBySection.add(1, 1);
  store({{"GELREF1", {13, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}}});
  // Two cards only, with shear factors.
  ASSERT_EQ(readPacket(READ,
                       header({1, 3, 2, 2, 0, 0, 0, 0}) + reals({10, 1, 2, 3}) + "\n" +
                           padded("BEAM", 16) + padded("factor", 16) + reals({0.5, 0.25, 7}) + "\n",
                       readProperty),
            0);
  // The factors are multiplied by the area 10: 0.5 gives 5 and 0.25 gives 2.5, and the record has
  // the Y value first. The torsional constant would be on the fifth card, so it stays 0.
  EXPECT_EQ(storedNumbers("GBEAMG", {1}),
            (std::vector<double>{17, 1, 0, 10, 0, 2, 1, 3, 0, 0, 0, 2.5, 5, 0, 7, 0, 0}));
  EXPECT_EQ(storedNumbers("GELREF1", {1}),
            (std::vector<double>{13, 1, 3, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0}));

  EXPECT_TRUE(READ.leftOut().empty());

  const auto shape = [&](int number, const std::string& type, double d3) {
    return readPacket(READ,
                      header({number, 3, 2, 2, 0, 0, 0, 2}) + padded("", 16) + padded(type, 16) +
                          reals({4, 8, d3}) + "\n" + reals({0.5, 0}) + "\n",
                      readProperty);
  };
  ASSERT_EQ(shape(2, "B", 0), 0);
  // A third dimension of 0 means a solid bar, 8 high and 4 wide at top and bottom.
  EXPECT_EQ(storedNumbers("GBARM", {1}), (std::vector<double>{7, 2, 8, 4, 4, 1, 1}));
  ASSERT_EQ(shape(3, "RECTANGULAR", 1), 0);
  EXPECT_EQ(storedNumbers("GBOX", {1}), (std::vector<double>{9, 3, 8, 1, 1, 1, 4, 1, 1}));
  EXPECT_EQ(storedNumbers("GBEAMG", {3})[3], 20);  // 8 x 4 less 6 x 2
  EXPECT_EQ(shape(4, "STAR", 1), fatalInconsistency);
  // A round bar has a diameter alone.
  ASSERT_EQ(readPacket(READ,
                       header({6, 3, 2, 2, 0, 0, 0, 2}) + padded("", 16) + padded("ROUND", 16) +
                           reals({2, 0, 0}) + "\n" + reals({0, 0}) + "\n",
                       readProperty),
            0);
  // The card gives no wall; the record has a wall of 1, half the diameter, which makes the pipe a
  // full circle with an area of pi.
  EXPECT_EQ(storedNumbers("GPIPE", {1}), (std::vector<double>{7, 6, 0, 2, 1, 1, 1}));
  EXPECT_NEAR(storedNumbers("GBEAMG", {4})[3], 3.1415927, 1.0E-6);
  EXPECT_TRUE(messages.has("Shapetype STAR                     is not translated"));
  // The web is thinner than the flanges are wide, whichever of them comes first.
  for (const auto& [number, first, third] : {std::tuple{8, 0.25, 2.0}, std::tuple{9, 2.0, 0.25}}) {
    ASSERT_EQ(readPacket(READ,
                         header({number, 3, 2, 2, 0, 0, 0, 2}) + padded("", 16) + padded("I", 16) +
                             reals({first, 4, third}) + "\n" + reals({0.5, 0}) + "\n",
                         readProperty),
              0);
    // Packets 8 and 9 give records 1 and 2, which are alike but for their number.
    EXPECT_EQ(storedNumbers("GIORH", {number - 7}),
              (std::vector<double>{10, 1.0 * number, 4, 0.25, 2, 0.5, 2, 0.5, 1, 1}));
  }
  // Of a shell only the thickness has a place.
  EXPECT_TRUE(READ.leftOut().empty());
  ASSERT_EQ(readPacket(READ,
                       header({7, 3, 2, 4, 0, 0, 0, 3}) + reals({0.25, 0, 0.5, 0}) +
                           padded("PLATE", 16) + "\n" + reals({0, 12}) + padded("NSM", 16) + "\n",
                       readProperty),
            0);
  EXPECT_EQ(storedNumbers("GELTH", {7}), (std::vector<double>{3, 7, 0.25}));
  // The 0.5 of the first card and the 12 of the second; zeros do not count, nor do the texts.
  EXPECT_EQ(READ.leftOut().at("further values of shell properties"), 2);
  EXPECT_EQ(readPacket(READ, header({5, 3, 1, 3, 0, 0, 0, 0}) + "\n", readProperty),
            fatalInconsistency);
  EXPECT_TRUE(messages.has("Properties for SHAPE TRIA  not translated"));
  // The blank second card leaves the stress recovery code empty, which is accepted; the fifth
  // value, 4, is what gets tallied.
  ASSERT_EQ(readPacket(READ, header({10, 3, 2, 2, 0, 0, 0, 0}) + reals({10, 1, 2, 3, 4}) + "\n\n",
                       readProperty),
            0);
  EXPECT_EQ(READ.leftOut().at("further values of beam properties"), 1);
}

}  // namespace
}  // namespace quandel
