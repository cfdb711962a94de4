/*
 * Translates section, shell, solid, spring and damper properties between the model's records and
 * the property packets of a neutral file. PropertyWriter goes through the records by type and
 * writes a packet for each use of a property, checking shaped sections against the section library
 * or adding them to it. PropertyReader handles one packet: it reads the cards by shape and kind,
 * stores the records, and then completes the references of the elements that wait for this
 * property. Both directions must agree on the order and width of the card fields. A nonzero status
 * ends the work and goes up to the caller.
 */
#include "converters/neutral/library_properties.h"

#include <algorithm>
#include <array>
#include <set>
#include <string>

#include "converters/neutral/element_shapes.h"
#include "converters/neutral/neutral_write.h"
#include "converters/neutral/property_users.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/section_library.h"
#include "converters/neutral/section_shapes.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr int nameWidth = 16, fileWidth = 32;

// N5 of the properties of line elements.
enum LineProperty {
  generalSection = 0,
  librarySection = 1,
  shapeDefinition = 2,
  // hasSection takes the kinds up to this one as sections and those after it as springs and
  // dampers, so a new kind must be put on the right side.
  rod = 3,
  axialSpring = 4,
  axialDamper = 5,
};
constexpr int shellKind = 3;

// --- writing ------------------------------------------------------------------------------------

class PropertyWriter {
 public:
  PropertyWriter(WriteState& state, SectionLibrary& library) : WRITE(state), LIBRARY(library) {}
  int writeAll();

 private:
  template <class Take>
  int forEach(std::string_view datatype, Take take);
  // `cards` writes the data cards.
  template <class Cards>
  int write(const PropertySource& source, PacketHeader header, Cards cards);

  int sectionName(int number, std::string& name);
  void makeUnique(std::string& name, int number);
  int writeShape(const SectionShape& shape, const Record& record);
  int writeGeneral(std::string_view datatype, const GBEAMG& section);
  int writeGeneralSections();
  int writeOthers();
  int tellMatrices();

  WriteState& WRITE;
  SectionLibrary& LIBRARY;
  std::set<std::string> namesInLibrary_;  // in capitals
  // Counted while the cards are written, so a section with several packets counts once for each of
  // them.
  int moduliLeftOut_ = 0;
};

// Stops at the first nonzero status, whether it comes from fetching a record or from `take`. A
// type without records gives the status of the first call and never calls `take`.
template <class Take>
int PropertyWriter::forEach(std::string_view datatype, Take take) {
  bool isThere = false;
  int status = WRITE.first(datatype, isThere);
  for (Record record; status == 0 && isThere;) {
    status = WRITE.next(datatype, record, isThere);
    if (status == 0 && isThere) status = take(record);
  }
  return status;
}

// A property used with several materials needs several packets, so the cards may be written
// repeatedly and `cards` must give the same ones each time. The identifier and material are set
// anew for each use; springs and dampers have no material and get 0.
template <class Cards>
int PropertyWriter::write(const PropertySource& source, PacketHeader header, Cards cards) {
  return writeForUsers(WRITE, source, [&](const PropertyUse& use) {
    header.IT = propertyPacket;
    header.ID = use.identifier;
    header.IV = source.kind == matrixProperty ? 0 : use.material;
    WRITE.begin(header);
    cards(WRITE.cards);
    return 0;
  });
}

// "*" when the section has none. The library's lines need names without blanks.
int PropertyWriter::sectionName(int number, std::string& name) {
  std::vector<std::string> lines;
  bool isThere = false;
  const int status = WRITE.fetchText("TDSECT", {number}, name, lines, isThere);
  name = trimmedBoth(isThere ? name : "");
  // Cut to the width of the card field, then trimmed again, since the cut can leave a blank at the
  // end that would become an underscore. "HE 200 B" becomes "HE_200_B".
  name = trimmed(std::string_view(name).substr(0, nameWidth));
  std::ranges::replace(name, ' ', '_');
  if (name.empty()) name = "*";
  return status;
}

// Two sections of one name would be one section when the file is read.
void PropertyWriter::makeUnique(std::string& name, int number) {
  // Names are compared in capitals because PAPIVS searches that way. A repeated name gives way to
  // "S" and the section number, with underscores added until it is free: section 12 becomes "S12",
  // or "S12_" if that is taken.
  if (!namesInLibrary_.contains(upperCase(name))) {
    namesInLibrary_.insert(upperCase(name));
    return;
  }
  const std::string before = name;
  name = "S" + std::to_string(number);
  while (!namesInLibrary_.insert(upperCase(name)).second) name += "_";
  MSGPUT("Section $$$$$$$$ goes to the library as $$$$$$$$$$$$$$$$");
  MSGPUT("since another section is named          $$$$$$$$$$$$$$$$");
  MSGSETINT(number);
  MSGSETTXT(name);
  MSGSETTXT(before);
  MSGUSE(asWarning);
}

// What happens to the name depends on the library's STATUS. READ replaces it by the library's name
// for a section that agrees, WRITE makes it unique and stores the section, and NONE just refers to
// it. In each case the packet holds a reference to the library and no dimensions.
int PropertyWriter::writeShape(const SectionShape& shape, const Record& record) {
  const int number = record.integer(2);
  StlSection section;
  section.record = shape.record;
  const std::span<const float> values = sectionFields(record);
  std::copy_n(values.begin(), std::min(values.size(), section.geometry.size()),
              section.geometry.begin());
  // The properties must be there before the library is used: the search compares them along with
  // the dimensions, and PAPIST gets the whole section.
  section.properties = derivedProperties(shape, section.geometry);
  std::string& name = section.name;
  if (const int status = sectionName(number, name); status != 0) return status;

  if (LIBRARY.STATUS == "READ") {
    std::string found;
    const int status = PAPIVS(LIBRARY, name, number, true, section, found);
    // PAPIVS has already reported the failure. Its 1 becomes 0, so that the next sections are
    // still written, while -1 for a bad library line stays and ends the writing.
    if (status != 0) return std::min(status, 0);  // the section is not there: no packet
    name = found;
  } else {
    // With READ the "*" has to survive until PAPIVS, where it asks for the first section that
    // agrees. Here nothing is searched, and section 12 simply becomes "S12".
    if (name == "*") name = "S" + std::to_string(number);
    if (LIBRARY.STATUS == "WRITE") {
      makeUnique(name, number);
      if (const int status = PAPIST(LIBRARY, section, false); status != 0) return status;
    } else if (LIBRARY.STATUS != "NONE") {
      MSGSYSERR("PAPI04");
    }
  }
  const bool isMirrored = (shape.record == "GCHAN" && section.geometry[7] != 0) ||
                          (shape.record == "GLSEC" && section.geometry[6] != 0);
  // The packet is written all the same, without the mirroring, which is warned of and counted as
  // left out.
  if (isMirrored) {
    MSGPUT("Section number $$$$$$$ is mirrored, which the section library cannot tell");
    MSGSETINT(number);
    MSGUSE(asWarning);
    WRITE.leaveOut("mirrored sections");
  }
  return write({shape.record, beamProperty, number},
               {0, 0, 0, 1, barShape, 0, 0, 0, librarySection}, [&](CardWriter& cards) {
                 // readLibrarySection passes over the file name by its width and takes the name
                 // behind it, so the two widths must stay alike on both sides.
                 cards.text(LIBRARY.FILE, fileWidth);
                 cards.text(name, nameWidth);
                 cards.end();
               });
}

// The 6 in the header is the number of cards ended below, and readGeneralSection decides by that
// count which cards to expect. Adding or dropping a card means changing both. The file has the Z
// inertia and Z shear area ahead of those for Y, unlike the record.
int PropertyWriter::writeGeneral(std::string_view datatype, const GBEAMG& section) {
  std::string name;
  if (const int status = sectionName(section.number, name); status != 0) return status;
  if (name == "*") name = "P" + std::to_string(section.number);
  const auto& p = section.properties;
  const bool hasModuli = p[torsionalModulus] != 0 || p[sectionModulusY] != 0 ||
                         p[sectionModulusZ] != 0 || p[firstMomentY] != 0 || p[firstMomentZ] != 0;
  return write({datatype, beamProperty, section.number},
               {0, 0, 0, 6, barShape, 0, 0, 0, generalSection}, [&](CardWriter& cards) {
                 const auto reals = [&](std::initializer_list<float> values) {
                   for (const float value : values) cards.real(value);
                 };
                 reals({p[sectionArea], p[inertiaZ], p[inertiaY], p[productOfInertia], 0});
                 cards.end();
                 cards.text(name, nameWidth);
                 // Tells the reader that the shear values are areas, not factors of the section
                 // area.
                 cards.text("            AREA", nameWidth);
                 reals({p[shearAreaZ], p[shearAreaY], p[shearCentreZ]});
                 cards.end();
                 reals({p[shearCentreY]});
                 cards.text("", nameWidth);
                 reals({0, 0, 0});
                 cards.end();
                 // Writes the fourth and fifth cards. The fourth holds zeros and is passed over
                 // when read; the torsional constant opens the fifth.
                 for (const float first : {0.0F, p[torsionalConstant]}) {
                   reals({first, 0, 0, 0, 0});
                   cards.end();
                 }
                 reals({0, 0, 0});
                 cards.end();
                 if (hasModuli) ++moduliLeftOut_;
               });
}

int PropertyWriter::writeGeneralSections() {
  int status = forEach(GBEAMG::datatype, [&](const Record& record) {
    return writeGeneral(GBEAMG::datatype, recordAs<GBEAMG>(record));
  });
  // The one shape that the library does not know and whose properties follow from it.
  if (status == 0) {
    status = forEach("GUSYI", [&](const Record& record) {
      GBEAMG section{record.integer(2), {}};
      // Derives the properties from the dimensions, so the section goes out as a general one. Its
      // packet is still written under GUSYI, the type by which its users are looked up.
      SECUSI(sectionFields(record), section.properties);
      return writeGeneral("GUSYI", section);
    });
  }
  // One warning covers all general sections, which is why it waits until both types are written.
  if (status != 0 || moduliLeftOut_ == 0) return status;
  say(asWarning, "Section moduli and first moments of general sections are not translated");
  WRITE.leaveOut("section moduli", moduliLeftOut_);
  return 0;
}

int PropertyWriter::writeOthers() {
  int status = forEach(GELTH::datatype, [&](const Record& record) {
    const GELTH section = recordAs<GELTH>(record);
    return write({GELTH::datatype, shellProperty, section.number},
                 {0, 0, 0, 1, quadShape, 0, 0, 0, shellKind}, [&](CardWriter& cards) {
                   // Three zeros and an empty name follow the thickness. readShell skips the zeros
                   // as three fields of the name's width.
                   for (const float value : {section.thickness, 0.0F, 0.0F, 0.0F})
                     cards.real(value);
                   cards.text("", nameWidth);
                   cards.end();
                 });
  });
  if (status == 0) {
    status = forEach(MISOSEL::datatype, [&](const Record& record) {
      // A solid has no section data, so the card is just filled with zeros and a blank name; the
      // packet itself carries the number and the material.
      return write({MISOSEL::datatype, solidProperty, record.integer(2)},
                   {0, 0, 0, 1, hexShape, 0, 0, 0, 0}, [&](CardWriter& cards) {
                     cards.integer(0, nameWidth);
                     cards.text("", nameWidth);
                     cards.real(0);
                     cards.end();
                   });
    });
  }
  constexpr std::pair<std::string_view, int> axial[] = {{MAXSPR::datatype, axialSpring},
                                                        {MAXDMP::datatype, axialDamper}};
  for (const auto& [datatype, kind] : axial) {
    if (status != 0) return status;
    status = forEach(datatype, [&](const Record& record) {
      // Springs and dampers go out as line elements, told apart by the last number of the header.
      // As matrix properties they get material 0.
      return write({datatype, matrixProperty, record.integer(2)},
                   {0, 0, 0, 1, barShape, 0, 0, 0, kind}, [&](CardWriter& cards) {
                     cards.text("", nameWidth);
                     cards.real(record.number(3));
                     // A damper has a second value, the rotational damping, which the model's
                     // record does not give. readAxial expects it for dampers alone.
                     if (kind == axialDamper) cards.real(0);
                     cards.end();
                   });
    });
  }
  return status;
}

// Nothing is written for these types. Those that the model uses are warned of and counted, and the
// translation goes on.
int PropertyWriter::tellMatrices() {
  for (const std::string_view datatype :
       {"MGSPRNG", "MGDAMP", "MGMASS", "MSHGLSP", "MGLDAMP", "MGLMASS"}) {
    int count = 0;
    if (const int status = WRITE.count(datatype, count); status != 0) return status;
    if (count == 0) continue;
    MSGPUT("  $$$$$$$$ card is not translated to Intergraph");
    MSGSETTXT(datatype);
    MSGPUT("  Spring,mass or damper properties is not implemented.");
    MSGUSE(asWarning);
    WRITE.leaveOut("springs, dampers and masses", count);
  }
  return 0;
}

// The shapes go first, as they fill the section library, and PAPIST is called with true once after
// the last of them. A failure skips the steps behind it, including that call and the closing
// reports.
int PropertyWriter::writeAll() {
  int status = 0;
  for (const std::string_view datatype : {"GPIPE", "GBOX", "GBARM", "GLSEC", "GCHAN", "GIORH"}) {
    if (status == 0) {
      status = forEach(datatype, [&](const Record& record) {
        // The pointer is used unchecked, so a type added to this list must also be known to
        // sectionShape.
        return writeShape(*sectionShape(datatype), record);
      });
    }
  }
  if (status == 0) status = writeGeneralSections();
  if (status == 0) status = writeOthers();
  if (status == 0) status = tellMatrices();
  if (status == 0) status = PAPIST(LIBRARY, {}, true);
  if (status != 0) return status;
  if (LIBRARY.averaged > 0) WRITE.leaveOut("unsymmetric sections", LIBRARY.averaged);
  tellUnwrittenProperties(WRITE);
  return tellShapesLeftOut(WRITE, {"GUSYI", "GTONP", "GDOBO", "GIORHR", "GCHANR", "GLSECR"});
}

// --- reading ------------------------------------------------------------------------------------

// A text of a card, as names are compared.
std::string word(CardReader& cards) { return std::string(trimmedBoth(cards.text(nameWidth))); }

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
  int completeElements();
  void list() const;
  int failure() const { return READ.cardFailure("PAGI04", "GELREF1"); }
  void tellTranslated(std::string_view kind) const;
  int refuse() const;

  ReadState& READ;
  SectionLibrary& LIBRARY;
  std::string name_;
  bool isMissing_ = false;  // the library has no such section
};

// The callers pad `kind` to 23 characters, so that the numbers and names stand in columns.
void PropertyReader::tellTranslated(std::string_view kind) const {
  MSGPUT(std::string(kind) + " $$$$$$$$ $$$$$$$$$$$$$$$$ translated");
  MSGSETINT(READ.HEADER.ID);
  MSGSETTXT(name_);
  MSGUSE(asText);
}

// The message that the caller has put ends the READ.
int PropertyReader::refuse() const {
  MSGUSE(asError);
  return READ.inconsistent("PAGI04", "GELREF1");
}

// A record of the shape, when there is one, and one of its properties.
int PropertyReader::storeSection(const SectionShape* shape, std::span<const float> geometry,
                                 const SectionProperties& properties) {
  const int number = READ.HEADER.ID;
  if (shape != nullptr) {
    // The record starts with its own length, which counts itself and the section number: a shape
    // with 5 values gives 7, the number and the 5 values.
    std::vector<float> record{static_cast<float>(shape->values + 2), static_cast<float>(number)};
    record.insert(record.end(), geometry.begin(),
                  geometry.begin() + static_cast<std::ptrdiff_t>(shape->values));
    if (const int status = READ.store(shape->record, record); status != 0) return status;
  }
  GBEAMG general{number, {}};
  // Leaves out the place ahead of the area, which GBEAMG does not have. This record is stored for
  // shapes too; a section without a shape gets nothing else.
  std::copy_n(properties.begin() + 1, general.properties.size(), general.properties.begin());
  return READ.store(general);
}

int PropertyReader::readGeneralSection() {
  CardReader& cards = READ.cards;
  const int count = READ.HEADER.KC;
  GBEAMG section{READ.HEADER.ID, {}};
  auto& p = section.properties;
  cards.next();
  for (const SectionProperty property : {sectionArea, inertiaZ, inertiaY, productOfInertia})
    p[property] = cards.real();
  cards.next();
  name_ = word(cards);
  const std::string code = upperCase(word(cards));
  for (const SectionProperty property : {shearAreaZ, shearAreaY, shearCentreZ})
    p[property] = cards.real();
  // The cards from the third on are optional. What a shorter packet does not give stays 0.
  if (count >= 3 && cards.next()) p[shearCentreY] = cards.real();
  if (count >= 4) cards.next();
  if (count >= 5 && cards.next()) p[torsionalConstant] = cards.real();
  // One check behind the last field is enough, since the reader keeps its status; nothing is
  // stored before it.
  if (cards.status() != 0) return failure();
  tellTranslated("Beam prismatic property");

  const bool areFactors = code == "FACTOR" || code == "F";
  if (!areFactors && !code.empty() && code != "AREA" && code != "A") {
    MSGPUT("Stress recovery code is $$$$$$$$$$$$$$$$, should be FACTOR or AREA.");
    MSGSETTXT(code);
    return refuse();
  }
  if (areFactors)
    for (const SectionProperty property : {shearAreaZ, shearAreaY}) p[property] *= p[sectionArea];
  return READ.store(section);
}

int PropertyReader::readLibrarySection() {
  CardReader& cards = READ.cards;
  cards.next();
  // The file named on the card is not opened; the search uses the library that the caller gave.
  cards.skip(fileWidth);
  const std::string sought = upperCase(word(cards));
  if (cards.status() != 0) return failure();
  StlSection section;
  // Without verifying, the library's section is copied into `section`, already in the model's
  // units, and name_ gets the library's own spelling.
  const int status = PAPIVS(LIBRARY, sought, READ.HEADER.ID, false, section, name_);
  if (status < 0) return READ.report(status, "PAPIVS", "GELREF1");
  // A missing section is no failure. The flag makes readLineProperty store no name and read()
  // leave the property out, and the READ goes on.
  isMissing_ = status != 0;
  if (isMissing_) return 0;
  return storeSection(sectionShape(section.record), section.geometry, section.properties);
}

struct DefinedShape {
  std::string_view record;
  std::array<float, 17> values;
};

// What the shape types mean; no record for an unknown one.
DefinedShape definedShape(std::string_view type, const std::array<float, 5>& d) {
  // Rearranges the dimensions of the card into the order of the record. The two ones behind the
  // dimensions are shear factors, which leave the derived shear areas unchanged.
  if (type == "R" || type == "ROUND") return {"GPIPE", {0, d[0], d[1], 1, 1}};
  if (type == "B" || type == "RECTANGULAR") {
    // Without a wall thickness the rectangle is solid: 100, 200, 0 gives the bar 200, 100, 100.
    // With 8 as the third dimension it is a box of 200, 8, 8, 8, 100.
    if (d[2] == 0) return {"GBARM", {d[1], d[0], d[0], 1, 1}};
    return {"GBOX", {d[1], d[2], d[2], d[2], d[0], 1, 1}};
  }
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
    // The name, the type and three dimensions fill the first card; the last two stand on the
    // second.
    if (i == 3) cards.next();
    dimensions[i] = cards.real();
  }
  if (cards.status() != 0) return failure();
  tellTranslated("Beam shape def property");
  const DefinedShape defined = definedShape(upperCase(type), dimensions);
  const SectionShape* const shape = sectionShape(defined.record);
  // An unknown type gives an empty record name, for which there is no shape. This ends the READ,
  // unlike a section that the library lacks.
  if (shape == nullptr) {
    MSGPUT("Shapetype $$$$$$$$$$$$$$$$$$$$$$$$ is not translated");
    MSGSETTXT(type);
    return refuse();
  }
  return storeSection(shape, defined.values, derivedProperties(*shape, defined.values));
}

int PropertyReader::readRod() {
  READ.cards.next();
  name_ = word(READ.cards);
  const float area = READ.cards.real();
  if (READ.cards.status() != 0) return failure();
  tellTranslated("Rod (truss) property   ");
  // Just the start of a GBEAMG record: its length 5, the number, the place ahead of the area, the
  // area, and a torsional constant of 0. A rod has no bending properties to store.
  const std::array<float, 5> record{5, static_cast<float>(READ.HEADER.ID), 0, area, 0};
  return READ.store(GBEAMG::datatype, record);
}

int PropertyReader::readAxial() {
  const int number = READ.HEADER.ID;
  const bool isSpring = READ.HEADER.N5 == axialSpring;
  READ.cards.next();
  name_ = word(READ.cards);
  // The second value is read for dampers only, as a spring's card ends after the first.
  const float value = READ.cards.real(), rotational = isSpring ? 0 : READ.cards.real();
  if (READ.cards.status() != 0) return failure();
  tellTranslated(isSpring ? "Spring property        " : "Damper property        ");
  if (rotational != 0) {
    say(asWarning, "Rotational damping coefficient is not translated");
    READ.leaveOut("rotational dampers");
  }
  // The record is stored under the property number, which completeElements then gives the elements
  // as their material.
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
      // Leaves at once, because a spring or damper has no section that a TDSECT name could belong
      // to.
      return readAxial();
    default:
      MSGPUT("Unknown line element code $$$$");
      MSGSETINT(kind);
      return refuse();
  }
  // No name is stored after a failure, for a nameless property, or for a section that the library
  // lacks, where the name would belong to no record.
  if (status != 0 || name_.empty() || isMissing_) return status;
  return READ.storeText("TDSECT", {READ.HEADER.ID}, name_, {});
}

int PropertyReader::readShell() {
  CardReader& cards = READ.cards;
  cards.next();
  const float thickness = cards.real();
  cards.skip(3 * nameWidth);
  // The name serves the message and the list; it is not stored for shells.
  name_ = word(cards);
  if (cards.status() != 0) return failure();
  tellTranslated("Shell element  property");
  return READ.store(GELTH{READ.HEADER.ID, thickness});
}

bool PropertyReader::hasSection() const {
  return READ.HEADER.N1 == quadShape || (READ.HEADER.N1 == barShape && READ.HEADER.N5 <= rod);
}

// Runs after the property's records are stored. Elements of springs and dampers take the property
// number as material, since their data stand in a material record; the others take the material of
// the packet header.
int PropertyReader::completeElements() {
  const int number = READ.HEADER.ID;
  const bool isAxial = READ.HEADER.N1 == barShape && !hasSection();
  const std::vector<int> elements = READ.elementsBySection.of(number);
  GELREF1 references;
  for (const int element : elements) {
    const int material = isAxial ? number : READ.HEADER.IV;
    const int status = completeReferences(READ, element, material, hasSection(), references);
    if (status != 0) return status;
  }
  READ.elementsBySection.setComplete(number);
  if (!hasSection()) READ.elementsBySection.clear(number);
  return 0;
}

void PropertyReader::list() const {
  if (READ.PRINTUNIT < 1) return;
  const PacketHeader& header = READ.HEADER;
  if (READ.isFirstOfType())
    printUnder(READ.PRINTUNIT, "(/,1X,' PROP-NO',2X,'PROP-ID',12X,'TYPE',2X,'MAT-NO',/)", {});
  // The same choice of material as in completeElements, so the list shows what the elements were
  // given.
  const bool isAxial = header.N1 == barShape && !hasSection();
  printUnder(READ.PRINTUNIT, "(1X,I8,2X,A16,2X,A5,8X,I8)",
             {header.ID, padded(name_, nameWidth), padded(shapeName(header.N1), 5),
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
      // Nothing is stored for a solid. The card is read for its name, and the packet matters for
      // the material that completeElements passes on.
      READ.cards.next();
      READ.cards.skip(nameWidth);
      name_ = word(READ.cards);
      if (READ.cards.status() != 0) return failure();
      tellTranslated("Solid element  property");
      break;
    default:
      MSGPUT("Properties for SHAPE $$$$$ not translated");
      MSGSETTXT(shapeName(READ.HEADER.N1));
      return refuse();
  }
  if (status != 0) return status;
  // Must come before completeElements, which would otherwise make elements refer to a section that
  // was never stored. The loss is counted and the READ continues.
  if (isMissing_) {
    READ.leaveOut("sections that the library does not have");
    return 0;
  }
  if (status = completeElements(); status != 0) return status;
  list();
  return 0;
}

}  // namespace

int PAPI04(WriteState& WRITE, SectionLibrary& LIBRARY) {
  return errorReturnFrom("PAPI04", PropertyWriter(WRITE, LIBRARY).writeAll());
}
int PAGI04(ReadState& READ, SectionLibrary& LIBRARY) {
  // A new reader for each packet, so the name and the mark of a missing section can't carry over
  // to the next property.
  return PropertyReader(READ, LIBRARY).read();
}

}  // namespace quandel
