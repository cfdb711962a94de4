// Element properties of INTERGRAPH files from the sections and materials of the model.
#include "converters/neutral/intergraph/properties.h"

#include <algorithm>
#include <set>
#include <string>

#include "converters/neutral/element_shapes.h"
#include "converters/neutral/intergraph/section_search.h"
#include "converters/neutral/property_users.h"
#include "converters/neutral/section_shapes.h"
#include "converters/neutral/write_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

// N5 in the packets of shells.
constexpr int shellKind = 3;

// Writes packet 4 for the sections and materials of the model. writeAll goes through the record
// types; a method for each group turns a record into cards, and write() repeats the packet for
// each use of it. Shapes are named after a section of the library, other beam sections are written
// out in numbers, and what the file has no place for is tallied in WRITE.
class PropertyWriter {
 public:
  PropertyWriter(WriteState& state, SectionLibrary& library) : WRITE(state), LIBRARY(library) {}
  int writeAll();

 private:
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
  int moduliLeftOut_ = 0;
};

template <class Cards>
int PropertyWriter::write(const PropertySource& source, PacketHeader header, Cards cards) {
  // `cards` runs once for each use, so a section with two materials is written twice, under two
  // identifiers. Springs and dampers have IV 0, as the record is itself the material.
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
  // Trimmed again, because the cut can fall just behind a blank, which would then become an
  // underscore at the end.
  name = trimmed(std::string_view(name).substr(0, sectionNameWidth));
  std::ranges::replace(name, ' ', '_');
  if (name.empty()) name = "*";
  return status;
}

// Two sections of one name would be one section when the file is read.
void PropertyWriter::makeUnique(std::string& name, int number) {
  // Compared in capitals, as the reader seeks names: "Deck beam" and "DECK BEAM" are one name to
  // it.
  if (!namesInLibrary_.contains(upperCase(name))) {
    namesInLibrary_.insert(upperCase(name));
    return;
  }
  const std::string before = name;
  // If section 7 clashes it becomes S7, or S7_ when that is taken too, and so on until the set
  // accepts the name.
  name = "S" + std::to_string(number);
  while (!namesInLibrary_.insert(upperCase(name)).second) name += "_";
  say(asHarmless,
      {"Section $$$$$$$$ goes to the library as $$$$$$$$$$$$$$$$",
       "since another section is named          $$$$$$$$$$$$$$$$"},
      number, name, before);
}

int PropertyWriter::writeShape(const SectionShape& shape, const Record& record) {
  const int number = record.integer(2);
  StlSection section;
  section.record = shape.record;
  const std::span<const float> values = sectionFields(record);
  std::copy_n(values.begin(), std::min(values.size(), section.geometry.size()),
              section.geometry.begin());
  // The properties are derived from the completed geometry, so the wall has to be filled in first.
  completeWall(shape.record, section.geometry);
  section.properties = derivedProperties(shape, section.geometry);
  std::string& name = section.name;
  if (const int status = sectionName(number, name); status != 0) return status;

  // An existing library is only searched. A positive status becomes 0, so the section is passed
  // over and the writing goes on, whereas a negative one is returned as a failure. Otherwise the
  // packet takes the name under which the section was found.
  if (LIBRARY.STATUS == "READ") {
    std::string found;
    const int status = PAPIVS(LIBRARY, name, number, true, section, found);
    if (status != 0) return std::min(status, 0);  // the section is not there: no packet
    name = found;
  } else {
    if (name == "*") name = "S" + std::to_string(number);
    if (LIBRARY.STATUS == "WRITE") {
      makeUnique(name, number);
      // Once per section, before its packets, however many materials it is used with; `false`
      // since more sections may follow.
      if (const int status = PAPIST(LIBRARY, section, false); status != 0) return status;
    } else if (LIBRARY.STATUS != "NONE") {
      MSGSYSERR("PAPI04");
    }
  }
  // The place of the mirror mark depends on the shape. Such a section is still written,
  // unmirrored, and tallied.
  const bool isMirrored = (shape.record == "GCHAN" && section.geometry[7] != 0) ||
                          (shape.record == "GLSEC" && section.geometry[6] != 0);
  if (isMirrored) {
    say(asLost(0), "Section number $$$$$$$ is mirrored, which the section library cannot tell",
        number);
    WRITE.leaveOut("mirrored sections");
  }
  return write({shape.record, beamProperty, number},
               {0, 0, 0, 1, barShape, 0, 0, 0, librarySection}, [&](CardWriter& cards) {
                 cards.text(LIBRARY.FILE, libraryNameWidth);
                 cards.text(name, sectionNameWidth);
                 cards.end();
               });
}

int PropertyWriter::writeGeneral(std::string_view datatype, const GBEAMG& section) {
  std::string name;
  if (const int status = sectionName(section.number, name); status != 0) return status;
  // The reader takes "*" for a name like any other, so a nameless section 5 becomes P5.
  if (name == "*") name = "P" + std::to_string(section.number);
  const auto& p = section.properties;
  const bool hasModuli = p[torsionalModulus] != 0 || p[sectionModulusY] != 0 ||
                         p[sectionModulusZ] != 0 || p[firstMomentY] != 0 || p[firstMomentZ] != 0;
  return write({datatype, beamProperty, section.number},
               {0, 0, 0, 6, barShape, 0, 0, 0, generalSection}, [&](CardWriter& cards) {
                 const auto reals = [&](std::initializer_list<float> values) {
                   for (const float value : values) cards.real(value);
                 };
                 // The order in which readGeneralSection takes them; its fifth value would be
                 // reported as lost, so it is 0.
                 reals({p[sectionArea], p[inertiaZ], p[inertiaY], p[productOfInertia], 0});
                 cards.end();
                 cards.text(name, sectionNameWidth);
                 // Tells the reader that the shear values are areas; with FACTOR it would multiply
                 // them by the section's area.
                 cards.text("            AREA", sectionNameWidth);
                 reals({p[shearAreaZ], p[shearAreaY], p[shearCentreZ]});
                 cards.end();
                 reals({p[shearCentreY]});
                 cards.text("", sectionNameWidth);
                 reals({0, 0, 0});
                 cards.end();
                 // Cards four and five, of which the fifth begins with the torsional constant.
                 // With the one below they make the six announced in the header; the two numbers
                 // have to change together.
                 for (const float first : {0.0F, p[torsionalConstant]}) {
                   reals({first, 0, 0, 0, 0});
                   cards.end();
                 }
                 reals({0, 0, 0});
                 cards.end();
                 // Counts packets, not sections: one that is used with two materials counts twice.
                 if (hasModuli) ++moduliLeftOut_;
               });
}

int PropertyWriter::writeGeneralSections() {
  int status = WRITE.forEachRecord(GBEAMG::datatype, [&](const Record& record) {
    return writeGeneral(GBEAMG::datatype, recordAs<GBEAMG>(record));
  });
  // The one shape that the library does not know and whose properties follow from it.
  if (status == 0) {
    status = WRITE.forEachRecord("GUSYI", [&](const Record& record) {
      // Takes the number of the GUSYI record and properties computed from its fields. The packet
      // is written with GUSYI as its source, so that the users of that record are the ones sought.
      GBEAMG section{record.integer(2), {}};
      SECUSI(sectionFields(record), section.properties);
      return writeGeneral("GUSYI", section);
    });
  }
  if (status != 0 || moduliLeftOut_ == 0) return status;
  say(asLost(0), "Section moduli and first moments of general sections are not translated");
  WRITE.leaveOut("section moduli", moduliLeftOut_);
  return 0;
}

int PropertyWriter::writeOthers() {
  int status = WRITE.forEachRecord(GELTH::datatype, [&](const Record& record) {
    const GELTH section = recordAs<GELTH>(record);
    return write({GELTH::datatype, shellProperty, section.number},
                 {0, 0, 0, 1, quadShape, 0, 0, 0, shellKind}, [&](CardWriter& cards) {
                   WRITE.noteThickness(section.number, section.thickness);
                   for (const float value : {section.thickness, 0.0F, 0.0F, 0.0F})
                     cards.real(value);
                   cards.text("", sectionNameWidth);
                   cards.end();
                 });
  });
  if (status == 0) {
    // The model has no section for solids, so the material record is the source, and the card
    // holds zeros and a blank name.
    status = WRITE.forEachRecord(MISOSEL::datatype, [&](const Record& record) {
      return write({MISOSEL::datatype, solidProperty, record.integer(2)},
                   {0, 0, 0, 1, hexShape, 0, 0, 0, 0}, [&](CardWriter& cards) {
                     cards.integer(0, sectionNameWidth);
                     cards.text("", sectionNameWidth);
                     cards.real(0);
                     cards.end();
                   });
    });
  }
  constexpr std::pair<std::string_view, int> axial[] = {{MAXSPR::datatype, axialSpring},
                                                        {MAXDMP::datatype, axialDamper}};
  for (const auto& [datatype, kind] : axial) {
    // Also catches a failure of the shells or solids above, before the first of these records is
    // read.
    if (status != 0) return status;
    status = WRITE.forEachRecord(datatype, [&](const Record& record) {
      return write({datatype, matrixProperty, record.integer(2)},
                   {0, 0, 0, 1, barShape, 0, 0, 0, kind}, [&](CardWriter& cards) {
                     cards.text("", sectionNameWidth);
                     cards.real(record.number(3));
                     // The rotational coefficient, which the reader expects of a damper and not of
                     // a spring.
                     if (kind == axialDamper) cards.real(0);
                     cards.end();
                   });
    });
  }
  return status;
}

int PropertyWriter::tellMatrices() {
  for (const std::string_view datatype :
       {"MGSPRNG", "MGDAMP", "MGMASS", "MSHGLSP", "MGLDAMP", "MGLMASS"}) {
    int count = 0;
    // These records are just counted: a type that is present gives one message and adds its count
    // to the tally.
    if (const int status = WRITE.count(datatype, count); status != 0) return status;
    if (count == 0) continue;
    say(asLost(0),
        {"  $$$$$$$$ card is not translated to Intergraph",
         "  Spring,mass or damper properties is not implemented."},
        datatype);
    WRITE.leaveOut("springs, dampers and masses", count);
  }
  return 0;
}

int PropertyWriter::writeAll() {
  // The order of the packets in the file. sectionShape has to know every name here, as its result
  // is dereferenced unchecked below.
  constexpr std::string_view shapes[] = {"GPIPE", "GBOX", "GBARM", "GLSEC", "GCHAN", "GIORH"};
  int status = 0;
  for (const std::string_view datatype : shapes) {
    if (status == 0) {
      status = WRITE.forEachRecord(datatype, [&](const Record& record) {
        return writeShape(*sectionShape(datatype), record);
      });
    }
  }
  if (status == 0) status = writeGeneralSections();
  if (status == 0) status = writeOthers();
  if (status == 0) status = tellMatrices();
  // The closing call, after the last section has gone to the library; the averaged sections are
  // looked at once it is done.
  if (status == 0) status = PAPIST(LIBRARY, {}, true);
  if (status != 0) return status;
  if (LIBRARY.averaged > 0) WRITE.leaveOut("unsymmetric sections", LIBRARY.averaged);
  LIBRARY.units.tell();
  tellUnwrittenProperties(WRITE);
  status = tellPropertiesBesideShapes(WRITE, shapes);
  if (status != 0) return status;
  // GUSYI is among them although it was written: its properties went out as a general section, but
  // its shape did not.
  return tellShapesLeftOut(WRITE, {"GUSYI", "GTONP", "GDOBO", "GIORHR", "GCHANR", "GLSECR"});
}

}  // namespace

int PAPI04(WriteState& WRITE, SectionLibrary& LIBRARY) {
  return errorReturnFrom("PAPI04", PropertyWriter(WRITE, LIBRARY).writeAll());
}

}  // namespace quandel
