/*
 * Turns the sections, thicknesses, solid materials, springs, dampers and masses of the model into
 * property packets of the neutral file. The method for a kind of record lays out its values with a
 * gap for the number that depends on the user; writeForUsers then hands over the uses, and
 * writeFor fills the gap, appends the fixations of beam ends and writes the header and the values.
 * Masses of nodes take a shorter way without users and are numbered on from
 * state.properties.count, which must be settled by then. The lengths and codes written here are
 * what the reading side tells the forms by, so both have to change together.
 */
#include "converters/neutral/patran/properties.h"

#include <vector>

#include "converters/freedom_directions.h"
#include "converters/neutral/element_shapes.h"
#include "converters/neutral/property_users.h"
#include "converters/neutral/section_shapes.h"
#include "converters/neutral/write_state.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Values = std::vector<float>;

// The property's values. Those that depend on who uses it, a material or the identifier, are put in
// where they stand.
struct PropertyCards {
  Values values;
  // Counted from 0. It is 1 where a leading 0 marks the values, so that the 0 stays in front.
  std::size_t identifierAt = 0;  // of springs, dampers and masses; others have the material first
};

class PropertyWriter {
 public:
  explicit PropertyWriter(WriteState& state) : WRITE(state) {}
  int writeAll();

 private:
  int writeSections(std::string_view datatype, int code, std::size_t values);
  int writeGeneralSections();
  int writeDerivedSections(std::string_view datatype,
                           void (*derive)(std::span<const float>, std::span<float>));
  int writeThicknesses();
  int writeSolidMaterials();
  template <class Matrix>
  int writeNodeMatrices();
  template <class Matrix>
  int writeTwoNodeMatrices();
  int writeAxialValues(std::string_view datatype);
  int write(const PropertySource& source, const PropertyCards& cards);
  int writeFor(const PropertyUse& use, PropertyKind kind, PropertyCards cards);
  int addFixation(int number, Values& values);

  WriteState& WRITE;
};

// The cards are shared by all uses of a record, so writeFor takes them by value and can change its
// copy without touching the next use.
int PropertyWriter::write(const PropertySource& source, const PropertyCards& cards) {
  return writeForUsers(WRITE, source,
                       [&](const PropertyUse& use) { return writeFor(use, source.kind, cards); });
}

// The option and the six values, or zeros for an end without fixation.
int PropertyWriter::addFixation(int number, Values& values) {
  BELFIX fixation;
  bool isThere = false;
  if (number > 0)
    if (const int status = WRITE.fetchIfAny({number}, fixation, isThere); status != 0)
      return status;
  // Others were told with the elements.
  if (!isThere || (fixation.option != 1 && fixation.option != 2)) fixation = {.option = 0};
  values.push_back(fixation.option);
  values.insert(values.end(), fixation.values.begin(), fixation.values.end());
  return 0;
}

int PropertyWriter::writeFor(const PropertyUse& use, PropertyKind kind, PropertyCards cards) {
  Values& values = cards.values;
  const bool isMatrix = kind == matrixProperty;
  values[cards.identifierAt] = isMatrix ? use.identifier : use.material;
  // One hinge is enough to write both ends, because the reader looks for exactly 14 values at the
  // end of the packet. A pipe of 7 values then has 21.
  if (use.hinge1 > 0 || use.hinge2 > 0) {
    for (const int hinge : {use.hinge1, use.hinge2})
      if (const int status = addFixation(hinge, values); status != 0) return status;
  }
  // Elements are counted from 1. The header gets the shape, nodes and configuration of the element
  // that stands for this use, not of the section.
  const int type = WRITE.elements[use.element - 1].type;
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  if (ELBPAT(type, shape, configuration, nodes, order) != 0)
    return WRITE.report(fatalInconsistency, "ELBPAT", "GELMNT1");
  // The cards hold five values each, so the number is rounded up: 7 values need 2 cards and 16
  // need 4. A matrix has 0 as material in the header, since its identifier stands among the
  // values.
  const int count = values.size();
  WRITE.begin({propertyPacket, use.identifier, isMatrix ? 0 : use.material, (count + 4) / 5, shape,
               nodes, configuration, count});
  WRITE.cards.reals(values);
  return 0;
}

// --- sections and materials ---------------------------------------------------------------------

int PropertyWriter::writeSections(std::string_view datatype, int code, std::size_t values) {
  return WRITE.forEachRecord(datatype, [&](const Record& record) {
    const std::span<const float> fields = sectionFields(record);
    PropertyCards cards{{0, static_cast<float>(code)}};
    cards.values.insert(cards.values.end(), fields.begin(),
                        fields.begin() + std::min(fields.size(), values));
    cards.values.resize(2 + values);
    // Replaces the first dimension by the inside diameter, before completeWall works on the
    // dimensions.
    if (datatype == GPIPE::datatype) cards.values[2] = recordAs<GPIPE>(record).insideDiameter();
    completeWall(datatype, std::span(cards.values).subspan(2));
    return write({datatype, beamProperty, record.integer(2)}, cards);
  });
}

int PropertyWriter::writeGeneralSections() {
  return WRITE.forEachRecord(GBEAMG::datatype, [&](const Record& record) {
    const GBEAMG section = recordAs<GBEAMG>(record);
    // The second 0 is the code of a general section, which the reader tells from an area by its
    // being 0.
    PropertyCards cards{{0, 0}};
    cards.values.insert(cards.values.end(), section.properties.begin(), section.properties.end());
    return write({GBEAMG::datatype, beamProperty, section.number}, cards);
  });
}

// Shapes that the file does not know: by their properties, where no GBEAMG record has told them.
int PropertyWriter::writeDerivedSections(std::string_view datatype,
                                         void (*derive)(std::span<const float>, std::span<float>)) {
  return WRITE.forEachRecord(datatype, [&](const Record& record) {
    // The first two of the 16 values stay 0 for the material and the code of a general section;
    // the function fills the 14 behind them.
    PropertyCards cards{Values(16)};
    derive(sectionFields(record), std::span(cards.values).subspan(2));
    return write({datatype, beamProperty, record.integer(2)}, cards);
  });
}

int PropertyWriter::writeThicknesses() {
  return WRITE.forEachRecord(GELTH::datatype, [&](const Record& record) {
    const GELTH section = recordAs<GELTH>(record);
    // The count of packets shows whether any were written for this section. A thickness without
    // users is not noted, as no packet in the file has it.
    const int before = WRITE.COUNTS[propertyPacket];
    const int status =
        write({GELTH::datatype, shellProperty, section.number}, {{0, section.thickness}});
    if (WRITE.COUNTS[propertyPacket] > before)
      WRITE.noteThickness(section.number, section.thickness);
    return status;
  });
}

int PropertyWriter::writeSolidMaterials() {
  return WRITE.forEachRecord(MISOSEL::datatype, [&](const Record& record) {
    // The material is the only value, put in by writeFor.
    return write({MISOSEL::datatype, solidProperty, record.integer(2)}, {{0}});
  });
}

// --- springs, dampers and masses ----------------------------------------------------------------

bool isDiagonal(const NodeMatrix& matrix, Values& diagonal) {
  diagonal.clear();
  std::size_t at = 0;
  for (int column = matrix.freedoms; column > 0; --column) {
    diagonal.push_back(matrix.matrix[at++]);
    for (int row = 1; row < column; ++row)
      if (matrix.matrix[at++] != 0) return false;
  }
  return true;
}

template <class Matrix>
int PropertyWriter::writeNodeMatrices() {
  return WRITE.forEachRecord(Matrix::datatype, [&](const Record& record) {
    const Matrix matrix = recordAs<Matrix>(record);
    if (matrix.freedoms != 3 && matrix.freedoms != 6) {
      say(asError,
          {"Illegal number of degrees of freedom", "for material number $$$$$$$, must be =3 or =6",
           "for spring or damper to ground or mass", "Number of degrees of freedom is $$$"},
          matrix.number, matrix.freedoms);
      // Only this matrix is left out; the 0 returned lets the following records be written.
      WRITE.leaveOut("springs, dampers and masses");
      return 0;
    }
    const auto freedoms = static_cast<float>(matrix.freedoms);
    Values diagonal;
    PropertyCards cards;
    if (isDiagonal(matrix, diagonal)) {
      // A diagonal of 6 freedoms makes 0, identifier, 6 and six values, 9 in all; a full matrix
      // makes identifier, 6 and 21 values, 23 in all. The leading 0 is told from an identifier by
      // being below 1.
      cards = {{0, 0, freedoms}, 1};
      cards.values.insert(cards.values.end(), diagonal.begin(), diagonal.end());
    } else {
      cards = {{0, freedoms}};
      cards.values.insert(cards.values.end(), matrix.matrix.begin(), matrix.matrix.end());
    }
    return write({Matrix::datatype, matrixProperty, matrix.number}, cards);
  });
}

template <class Matrix>
int PropertyWriter::writeTwoNodeMatrices() {
  return WRITE.forEachRecord(Matrix::datatype, [&](const Record& record) {
    const Matrix matrix = recordAs<Matrix>(record);
    const int freedoms = matrix.freedoms1;
    if (freedoms != matrix.freedoms2 || (freedoms != 3 && freedoms != 6)) {
      say(asError,
          {"Illegal number of degrees of freedom", "for material number $$$$$$$, must be =6 or =12",
           "and same for both nodes for 2-node spring, damper or mass",
           "Number of degrees of freedom node 1 is $$$",
           "Number of degrees of freedom node 2 is $$$"},
          matrix.number, matrix.freedoms1, matrix.freedoms2);
      WRITE.leaveOut("springs, dampers and masses");
      return 0;
    }
    // The freedoms stand once for each node, followed by the triangle over both: 3 + 3 freedoms
    // make 3 + 21 = 24 values.
    PropertyCards cards{{0, static_cast<float>(freedoms), static_cast<float>(freedoms)}};
    cards.values.insert(cards.values.end(), matrix.matrix.begin(), matrix.matrix.end());
    return write({Matrix::datatype, matrixProperty, matrix.number}, cards);
  });
}

int PropertyWriter::writeAxialValues(std::string_view datatype) {
  return WRITE.forEachRecord(datatype, [&](const Record& record) {
    // Three values: 0, the identifier and the stiffness or damping, which the reader takes from
    // the third place.
    return write({datatype, matrixProperty, record.integer(2)}, {{0, 0, record.number(3)}, 1});
  });
}

int PropertyWriter::writeAll() {
  struct DimensionedSection {
    std::string_view datatype;
    int code;
    std::size_t values;
  };
  // The codes are the places in the reader's table of shapes, and the last number is the count of
  // dimensions behind the two leading values, 2 less than the length expected there.
  constexpr DimensionedSection sections[] = {
      {"GPIPE", 1, 5}, {"GBOX", 2, 7}, {"GIORH", 3, 8}, {"GBARM", 4, 5}};
  int status = 0;
  // The first status other than 0 skips all further steps and is returned.
  for (const auto& [datatype, code, values] : sections)
    if (status == 0) status = writeSections(datatype, code, values);
  if (status == 0) status = writeGeneralSections();
  if (status == 0) status = writeDerivedSections("GCHAN", SECCHN);
  if (status == 0) status = writeDerivedSections("GLSEC", SECLSC);
  if (status == 0) status = writeDerivedSections("GUSYI", SECUSI);
  if (status == 0) status = writeThicknesses();
  if (status == 0) status = writeSolidMaterials();
  if (status == 0) status = writeNodeMatrices<MGSPRNG>();
  if (status == 0) status = writeNodeMatrices<MGDAMP>();
  if (status == 0) status = writeNodeMatrices<MGMASS>();
  if (status == 0) status = writeTwoNodeMatrices<MSHGLSP>();
  if (status == 0) status = writeTwoNodeMatrices<MGLDAMP>();
  if (status == 0) status = writeTwoNodeMatrices<MGLMASS>();
  if (status == 0) status = writeAxialValues(MAXSPR::datatype);
  if (status == 0) status = writeAxialValues(MAXDMP::datatype);
  if (status != 0) return status;
  // Only after all packets are written can it be told what was not.
  tellUnwrittenProperties(WRITE);
  constexpr std::string_view shapes[] = {"GPIPE", "GBOX", "GIORH", "GBARM"};
  status = tellPropertiesBesideShapes(WRITE, shapes);
  if (status != 0) return status;
  return tellShapesLeftOut(
      WRITE, {"GCHAN", "GLSEC", "GUSYI", "GTONP", "GDOBO", "GIORHR", "GCHANR", "GLSECR"});
}

int writeNodeMasses(WriteState& state) {
  // A copy of the count, raised before use, so the first mass gets the number behind the last one
  // counted. The count in the state is not changed here.
  int identifier = state.properties.count;
  return state.forEachWritable<BNMASS>([&](BNMASS mass) {
    ++identifier;
    // Done before the values are collected, since they are written in the order that the masses
    // have then. The mass is a copy of its own, so the reordering stays here.
    placeByDirection(state.directionsOf(mass.node), mass.masses);
    Values values{0, static_cast<float>(identifier), static_cast<float>(mass.masses.size())};
    values.insert(values.end(), mass.masses.begin(), mass.masses.end());
    const int count = values.size();
    // Bar shape, 2 nodes and this configuration are what PAGM04 demands of a packet of node
    // masses. The leading 0 among the values marks a diagonal.
    state.begin({propertyPacket, identifier, 0, (count + 4) / 5, barShape, 2, nodeMassConfiguration,
                 count});
    state.cards.reals(values);
    say(asText, "Prop. ID $$$$$ : Matrix material ($$$$$$$) id $$$$$$$$", identifier,
        BNMASS::datatype, 0);
    return 0;
  });
}

}  // namespace

int PAPP04(WriteState& WRITE) {
  return errorReturnFrom("PAPP04", PropertyWriter(WRITE).writeAll());
}
int PAPM04(WriteState& WRITE) { return errorReturnFrom("PAPM04", writeNodeMasses(WRITE)); }

}  // namespace quandel
