// Sections and materials of the model from the element properties of INTERGRAPH files.
#include "converters/neutral/intergraph/properties.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <utility>

#include "converters/neutral/element_shapes.h"
#include "converters/neutral/intergraph/section_search.h"
#include "converters/neutral/property_users.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/section_shapes.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

// A text of a card, as names are compared.
std::string word(CardReader& cards) {
  // Takes the full width of the field even when it is blank, so the fields behind it stay in
  // place.
  return std::string(trimmedBoth(cards.text(sectionNameWidth)));
}

// Reads one packet. read() chooses by the shape in N1, the method for that kind takes the cards
// and stores the records, and then the elements that refer to the property get their material and
// section. name_, isMissing_ and width_ carry what the cards gave to these later steps, so an
// object serves a single packet.
class PropertyReader {
 public:
  PropertyReader(ReadState& state, SectionLibrary& library) : READ(state), LIBRARY(library) {}
  int read();

 private:
  int readLineProperty();
  int readGeneralSection();
  int readLibrarySection();
  int readShapeDefinition();
  int readRod();
  int readAxial();
  int readShell();
  int storeSection(const SectionShape* shape, std::span<const float> geometry,
                   const SectionProperties& properties);
  bool hasSection() const;
  int compareWithLength(int element);
  int completeElements();
  void list() const;
  int failure() const { return READ.cardFailure("PAGI04", "GELREF1"); }
  void tellTranslated(std::string_view kind) const;
  int refuse() const { return READ.inconsistent("PAGI04", "GELREF1"); }  // after a message

  ReadState& READ;
  SectionLibrary& LIBRARY;
  std::string name_;
  bool isMissing_ = false;  // the library has no such section
  // Stays 0 for other kinds, and then completeElements compares no lengths.
  float width_ = 0;         // of one that it has
};

void PropertyReader::tellTranslated(std::string_view kind) const {
  say(asText, "$$$$$$$$$$$$$$$$$$$$$$$ $$$$$$$$ $$$$$$$$$$$$$$$$ translated", kind, READ.HEADER.ID,
      name_);
}

// A record of the shape, when there is one, and one of its properties.
int PropertyReader::storeSection(const SectionShape* shape, std::span<const float> geometry,
                                 const SectionProperties& properties) {
  const int number = READ.HEADER.ID;
  if (shape != nullptr) {
    if (shape->record == GPIPE::datatype) READ.missing.addRoundSection(number);
    const std::vector<float> record = shapeRecord(number, geometry.first(shape->values));
    if (const int status = READ.store(shape->record, record); status != 0) return status;
  }
  GBEAMG general{number, {}};
  // The first entry of the properties has no place in the record, so entry 1 goes to its first
  // place.
  std::copy_n(properties.begin() + 1, general.properties.size(), general.properties.begin());
  return READ.store(general);
}

int PropertyReader::readGeneralSection() {
  CardReader& cards = READ.cards;
  const int count = READ.HEADER.KC;
  GBEAMG section{READ.HEADER.ID, {}};
  auto& p = section.properties;
  cards.next();
  // The card has the inertia about Z before that about Y, and below the shear areas likewise; the
  // loops follow the card, not the record.
  for (const SectionProperty property : {sectionArea, inertiaZ, inertiaY, productOfInertia})
    p[property] = cards.real();
  const float further = cards.real();  // beside the others it can only be a mass
  cards.next();
  name_ = word(cards);
  const std::string code = upperCase(word(cards));
  for (const SectionProperty property : {shearAreaZ, shearAreaY, shearCentreZ})
    p[property] = cards.real();
  // Files may leave out the later cards, and what was on them stays 0. The fourth is passed over
  // just to reach the fifth, which begins with the torsional constant.
  if (count >= 3 && cards.next()) p[shearCentreY] = cards.real();
  if (count >= 4) cards.next();
  if (count >= 5 && cards.next()) p[torsionalConstant] = cards.real();
  if (cards.status() != 0) return failure();
  tellTranslated("Beam prismatic property");
  if (further != 0) {
    say(asLost(0), "The fifth value of beam property $$$$$$$$ is not translated", READ.HEADER.ID);
    READ.leaveOut("further values of beam properties");
  }

  // Without a code the shear values are taken as areas. Factors are turned into areas with the
  // area of the first card: 0.5 of 10 gives 5. An unknown code refuses the packet before anything
  // is stored.
  const bool areFactors = code == "FACTOR" || code == "F";
  if (!areFactors && !code.empty() && code != "AREA" && code != "A") {
    say(asError, "Stress recovery code is $$$$$$$$$$$$$$$$, should be FACTOR or AREA.", code);
    return refuse();
  }
  if (areFactors)
    for (const SectionProperty property : {shearAreaZ, shearAreaY}) p[property] *= p[sectionArea];
  return READ.store(section);
}

int PropertyReader::readLibrarySection() {
  CardReader& cards = READ.cards;
  cards.next();
  // The library's name is not compared; the section is sought in the library at hand.
  cards.skip(libraryNameWidth);
  const std::string sought = upperCase(word(cards));
  if (cards.status() != 0) return failure();
  StlSection section;
  const int status = PAPIVS(LIBRARY, sought, READ.HEADER.ID, false, section, name_);
  // Negative means failure and ends the reading. A positive status means that there is no such
  // section: the loss is tallied, 0 is returned, and isMissing_ keeps read() from completing
  // elements with a section that was never stored.
  if (status < 0) return READ.report(status, "PAPIVS", "GELREF1");
  isMissing_ = status != 0;
  if (isMissing_) {
    READ.leaveOut("sections that the library does not have");
    return 0;
  }
  width_ = widthOfSection(std::span<const float>(section.properties).subspan(1));
  if (section.isOther) READ.leaveOut("properties of library sections");
  return storeSection(sectionShape(section.record), section.geometry, section.properties);
}

// Values in the order of the shape's record, without its leading length and number. Places that a
// shape does not use are 0.
struct DefinedShape {
  std::string_view record;
  std::array<float, 17> values;
};

// What the shape types mean; no record for an unknown one. Of the first and the third dimension of
// an open section the smaller one is the thickness of the web, the other the width of the flanges.
DefinedShape definedShape(std::string_view type, std::array<float, 5> d) {
  // The first dimension is the outer diameter and the second the wall; a wall of 0 is filled in
  // later by completeWall.
  if (type == "R" || type == "ROUND") return {"GPIPE", {0, d[0], d[1], 1, 1}};
  if (type == "B" || type == "RECTANGULAR") {
    // The third dimension is the wall of a box: 4, 8 and 1 give a box 8 high and 4 wide with walls
    // of 1, while 4, 8 and 0 give a solid bar.
    if (d[2] == 0) return {"GBARM", {d[1], d[0], d[0], 1, 1}};
    return {"GBOX", {d[1], d[2], d[2], d[2], d[0], 1, 1}};
  }
  // Has to follow the closed shapes, for which the order of the dimensions has a meaning: the wall
  // of a box is mostly smaller than its width and would change places with it. For an I, 2, 4 and
  // 0.25 become 0.25, 4 and 2.
  if (d[2] < d[0]) std::swap(d[0], d[2]);
  if (type == "NL" || type == "NORMAL L") return {"GLSEC", {d[1], d[0], d[2], d[3], 1, 1, 0}};
  if (type == "NC" || type == "NORMAL C") return {"GCHAN", {d[1], d[0], d[2], d[3], 1, 1, 0, 1}};
  if (type == "I") return {"GIORH", {d[1], d[0], d[2], d[3], d[2], d[3], 1, 1}};
  return {};
}

int PropertyReader::readShapeDefinition() {
  CardReader& cards = READ.cards;
  std::array<float, 5> dimensions{};
  cards.next();
  name_ = word(cards);
  const std::string type = word(cards);
  for (std::size_t i = 0; i < dimensions.size(); ++i) {
    // The first card is full after two texts and three numbers; the thicknesses are on the second.
    if (i == 3) cards.next();
    dimensions[i] = cards.real();
  }
  if (cards.status() != 0) return failure();
  tellTranslated("Beam shape def property");
  DefinedShape defined = definedShape(upperCase(type), dimensions);
  const SectionShape* const shape = sectionShape(defined.record);
  if (shape == nullptr) {
    say(asError, "Shapetype $$$$$$$$$$$$$$$$$$$$$$$$ is not translated", type);
    return refuse();
  }
  // Goes before the properties, which depend on the wall: a round bar of diameter 2 comes with
  // wall 0 and needs wall 1 to have the area of a full circle.
  completeWall(defined.record, defined.values);
  return storeSection(shape, defined.values, derivedProperties(*shape, defined.values));
}

int PropertyReader::readRod() {
  READ.cards.next();
  name_ = word(READ.cards);
  const float area = READ.cards.real();
  if (READ.cards.status() != 0) return failure();
  tellTranslated("Rod (truss) property");
  return READ.store(TrussSection{READ.HEADER.ID, area});
}

int PropertyReader::readAxial() {
  const int number = READ.HEADER.ID;
  const bool isSpring = READ.HEADER.N5 == axialSpring;
  READ.cards.next();
  name_ = word(READ.cards);
  // The card of a damper has a second value, the rotational one; that of a spring has not.
  const float value = READ.cards.real(), rotational = isSpring ? 0 : READ.cards.real();
  if (READ.cards.status() != 0) return failure();
  tellTranslated(isSpring ? "Spring property" : "Damper property");
  if (rotational != 0) {
    say(asLost(0), "Rotational damping coefficient is not translated");
    READ.leaveOut("rotational dampers");
  }
  // The value is stored as a material under the number of the property, and completeElements
  // refers to it by that number.
  return isSpring ? READ.store(MAXSPR{number, value}) : READ.store(MAXDMP{number, value});
}

int PropertyReader::readLineProperty() {
  const int kind = READ.HEADER.N5;
  int status = 0;
  switch (kind) {
    case generalSection:
      status = readGeneralSection();
      break;
    case librarySection:
      status = readLibrarySection();
      break;
    case shapeDefinition:
      status = readShapeDefinition();
      break;
    case rod:
      status = readRod();
      break;
    case axialSpring:
    case axialDamper:
      // Leaves at once, since the text stored below belongs to sections and this is a material.
      return readAxial();
    default:
      say(asError, "Unknown line element code $$$$", kind);
      return refuse();
  }
  if (status != 0 || name_.empty() || isMissing_) return status;
  return READ.storeText("TDSECT", {READ.HEADER.ID}, name_, {});
}

int PropertyReader::readShell() {
  CardReader& cards = READ.cards;
  cards.next();
  const float thickness = cards.real();
  // Nobody here needs the other values, so one that is no number refuses no file.
  int further = 0;
  // Reads numbers as text, in fields as wide as a name: strtod gives 0 for what is no number, and
  // that counts as nothing lost. With 0, 0.5 and 0 on the first card and 0 and 12 on the second,
  // `further` becomes 2.
  const auto look = [&](int values) {
    for (int i = 0; i < values; ++i)
      if (std::strtod(cards.text(sectionNameWidth).c_str(), nullptr) != 0) ++further;
  };
  look(3);
  name_ = word(cards);
  if (READ.HEADER.KC >= 2 && cards.next()) look(2);
  if (cards.status() != 0) return failure();
  tellTranslated("Shell element  property");
  if (further > 0) {
    say(asLost(0), "Of shell property $$$$$$$$ only the thickness is translated", READ.HEADER.ID);
    READ.leaveOut("further values of shell properties", further);
  }
  READ.noteThickness(READ.HEADER.ID, thickness);
  return READ.store(GELTH{READ.HEADER.ID, thickness});
}

bool PropertyReader::hasSection() const {
  // Relies on the order of LineProperty: the kinds up to rod are sections, those behind it
  // materials. A new kind has to be put on the right side of rod.
  return READ.HEADER.N1 == quadShape || (READ.HEADER.N1 == barShape && READ.HEADER.N5 <= rod);
}

int PropertyReader::compareWithLength(int element) {
  GELMNT1 beam;
  bool isThere = false;
  if (const int status = READ.fetchIfAny({element}, beam, isThere); status != 0) return status;
  // Node places count from 1, so anything lower is no node and would index before the start of
  // READ.nodes. The length is taken from the first to the last node, whatever lies between.
  if (!isThere || beam.nodes.size() < 2 || beam.nodes.front() < 1 || beam.nodes.back() < 1)
    return 0;
  std::array<float, 3> along{};
  VSUB(READ.nodes[beam.nodes.back() - 1].position, READ.nodes[beam.nodes.front() - 1].position, 3,
       along);
  READ.sectionUnits.addBeam(width_, VLENGT(3, along));
  return 0;
}

int PropertyReader::completeElements() {
  const int number = READ.HEADER.ID;
  const bool isAxial = READ.HEADER.N1 == barShape && !hasSection();
  // A copy of its own, so marking elements as complete in the loop does not disturb it.
  const std::vector<int> elements = READ.elementsBySection.of(number);
  GELREF1 references;
  for (const int element : elements) {
    // For property 4 with IV 3, a beam gets material 3 and section 4, a solid material 3 and no
    // section, and a spring material 4, its own record, and no section.
    const int material = isAxial ? number : READ.HEADER.IV;
    const int section = hasSection() ? number : 0;
    const int status = completeReferences(READ, element, material, section, references);
    if (status != 0) return status;
    if (width_ > 0)
      if (const int failure = compareWithLength(element); failure != 0) return failure;
    READ.elementsBySection.setComplete(element);
  }
  // Springs and dampers do not use the material in IV, so they are not counted among its users.
  if (!isAxial && !elements.empty())
    READ.missing.addUse(READ.HEADER.IV, static_cast<int>(elements.size()));
  return 0;
}

void PropertyReader::list() const {
  if (READ.PRINTUNIT < 1) return;
  const PacketHeader& header = READ.HEADER;
  if (READ.isFirstOfType())
    printUnder(READ.PRINTUNIT, "(/,1X,' PROP-NO',2X,'PROP-ID',12X,'TYPE',2X,'MAT-NO',/)", {});
  const bool isAxial = header.N1 == barShape && !hasSection();
  printUnder(READ.PRINTUNIT, "(1X,I8,2X,A16,2X,A5,8X,I8)",
             {header.ID, padded(name_, sectionNameWidth), padded(shapeName(header.N1), 5),
              isAxial ? header.ID : header.IV});
}

int PropertyReader::read() {
  int status = 0;
  switch (READ.HEADER.N1) {
    case barShape:
      status = readLineProperty();
      break;
    case quadShape:
      status = readShell();
      break;
    case hexShape:
      // Nothing is stored for a solid: its elements need just the material, which is in the
      // header. The name serves the messages and the list.
      READ.cards.next();
      READ.cards.skip(sectionNameWidth);
      name_ = word(READ.cards);
      if (READ.cards.status() != 0) return failure();
      tellTranslated("Solid element  property");
      break;
    default:
      say(asError, "Properties for SHAPE $$$$$ not translated", shapeName(READ.HEADER.N1));
      return refuse();
  }
  if (status != 0 || isMissing_) return status;
  // The lambda has a copy of the reader, so it does not depend on this object, a temporary of
  // PAGI04. width_ is kept in the copy, whereas the header is looked up through READ when the work
  // runs.
  status = READ.forElements([reader = *this]() mutable { return reader.completeElements(); });
  if (status != 0) return status;
  list();
  return 0;
}

}  // namespace

int PAGI04(ReadState& READ, SectionLibrary& LIBRARY) {
  return PropertyReader(READ, LIBRARY).read();
}

}  // namespace quandel
