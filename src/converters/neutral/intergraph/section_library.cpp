#include "converters/neutral/intergraph/section_library.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "converters/neutral/intergraph/section_scaling.h"
#include "converters/neutral/section_shapes.h"
#include "converters/translator_report.h"
#include "database/results/record.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

constexpr std::size_t nameWidth = 16;

// The lines of a block, as LibraryColumn::values has them. Behind them in the list of all labels:
// the name and the type.
enum ValueLine : std::size_t {
  depth = 0,
  breadth = 1,
  webThickness = 2,
  area = 3,
  flangeThickness = 4,
  inertiaX = 17,  // the library's x axis is the section's y axis
  inertiaYY = 20,
  torsion = 23,
  shearCentreX = 26,
  shearCentreYY = 27,
  shearAreaX = 41,
  shearAreaYY = 42,
  tangent = 43,  // of the angle of the principal axes
};
const std::vector<std::string> labels = {"DEPTH",
                                         "BREADTH",
                                         "WEB THK",
                                         "AREA XSEC",
                                         "FLG THK",
                                         "K",
                                         "FILLET R",
                                         "Min Holes",
                                         "Max Holes",
                                         "BTF",
                                         "Fy'",
                                         "DTW",
                                         "Fy'''",
                                         "R(F+.3W)",
                                         "D/Af",
                                         "RI",
                                         "NT",
                                         "IX",
                                         "SX",
                                         "RX",
                                         "IY",
                                         "SY",
                                         "RY",
                                         "XJ",
                                         "ZX",
                                         "ZY",
                                         "X SH CENTR",
                                         "Y SH CENTR",
                                         "X CENTROID",
                                         "Y CENTROID",
                                         "QXX",
                                         "QYY",
                                         "RZ",
                                         "MAX PRINCIPAL I",
                                         "MIN PRINCIPAL I",
                                         "I POLAR",
                                         "PROJ WIDTH",
                                         "PROJ DEPTH",
                                         "PERIMETER",
                                         "AVAILABLE",
                                         "BUILT UP",
                                         "X SH AREA",
                                         "Y SH AREA",
                                         "TAN A",
                                         "BACK SPACING",
                                         "WARP. CONST.",
                                         "NAME",
                                         "TYPE"};
constexpr std::size_t valueLines = 46, nameLabel = 46, typeLabel = 47, thirdYield = 12;

bool isInteger(std::size_t line) {
  constexpr std::size_t integers[] = {7, 8, 16, 39, 40};
  return std::ranges::find(integers, line) != std::end(integers);
}

}  // namespace

SectionLibrary sectionLibrary(int UNIT, std::string_view FILE, std::string_view STATUS,
                              const ConverterSettings& SETTINGS) {
  SectionLibrary library;
  library.UNIT = UNIT;
  library.FILE = FILE;
  library.STATUS = STATUS;
  library.UNITFACTOR = SETTINGS[0];
  library.GEOMETRYTOLERANCE = SETTINGS[1];
  library.PROPERTYTOLERANCE = SETTINGS[2];
  return library;
}

// --- the dialogue -------------------------------------------------------------------------------

int PAINOP(int LIBRARYUNIT, std::string& PREFIX, std::string& NAME, std::string& LIBRARYSTATUS,
           ConverterSettings& SETTINGS) {
  const Words statuses = {"READ", "WRITE", "NONE"};
  const Words units = {"METRES", "MILLIMETRES", "INCHES", "FEET"};
  constexpr std::array<float, 4> millimetres{1000, 1, 25.4F, 304.8F};

  if (!askText(PREFIX, PREFIX, "STL library file prefix")) return 0;
  TXTKEP();
  if (!askText(NAME, "", "STL library file name")) return 0;
  int status = 1, unit = 1;
  if (!askAlternative(status, 1, "STL library file status", statuses)) return 0;
  LIBRARYSTATUS = statuses[status - 1];
  ConverterSettings settings{};
  if (!askAlternative(unit, 1, "Current units", units) ||
      !askReal(settings[1], 0.01F, "Geometry verification tolerance") ||
      !askReal(settings[2], 0.01F, "Property verification tolerance"))
    return 0;
  settings[0] = millimetres[unit - 1];
  SETTINGS = settings;

  if (LIBRARYSTATUS == "NONE") return 0;
  const std::string_view word = LIBRARYSTATUS == "READ" ? "OLD" : "NEW";
  const int opened = OPENRF(LIBRARYUNIT, PREFIX, NAME, ".STL", word, "FORMATTED");
  if (opened == 0) return 0;
  std::string file, reason;
  FILNAM(PREFIX, NAME, ".STL", file);
  IOSTXT(opened, reason);
  say(asError, {"{}", "FILE NAME = {}"}, reason, file);
  return -1;
}

// --- writing ------------------------------------------------------------------------------------

namespace {

// A line of a block: the label and three fields, each of 16 columns and followed by a blank.
class BlockWriter {
 public:
  explicit BlockWriter(int unit) : unit_(unit) {}
  void line(std::string_view text) {
    if (status_ == 0) status_ = writeLine(unit_, text);
  }
  template <class Field>
  void row(std::string_view label, const LibraryBlock& block, Field field) {
    std::string text = " " + padded(label, nameWidth) + " ";
    for (const LibraryColumn& column : block) text += field(column) + " ";
    line(text);
  }
  int status() const { return status_; }

 private:
  int unit_, status_ = 0;
};

int writeBlock(const SectionLibrary& LIBRARY) {
  constexpr int width = nameWidth;
  const LibraryBlock& block = LIBRARY.pending;
  BlockWriter writer(LIBRARY.UNIT);
  writer.line(" ");
  writer.row(labels[nameLabel], block,
             [](const LibraryColumn& column) { return padded(column.name, width); });
  writer.line(" ");
  writer.row(labels[typeLabel], block,
             [](const LibraryColumn& column) { return integerColumns(column.type, width); });
  writer.line(" ");
  for (std::size_t i = 0; i < valueLines; ++i) {
    writer.row(labels[i], block, [i](const LibraryColumn& column) {
      return isInteger(i) ? integerColumns(nearestInteger(column.values[i]), width)
                          : exponentColumns(column.values[i], width, 6, 1);
    });
  }
  writer.line("\f");
  if (writer.status() == 0) return 0;
  std::string reason;
  IOSTXT(writer.status(), reason);
  say(asFault, reason);
  XLTERR(neutralReadError, {}, "PAPIST", "STL");
  return neutralReadError;
}

int endColumn(SectionLibrary& LIBRARY, bool isFull) {
  LIBRARY.column = (LIBRARY.column + 1) % LIBRARY.pending.size();
  if (!isFull) return 0;
  const int status = writeBlock(LIBRARY);
  LIBRARY.pending = {};
  return status;
}

// The library has one value where the section has two.
struct Average {
  std::string_view title, values;
  float first, second;
  bool isFar() const { return std::abs(first - second) > 0.01F * std::abs(first); }
};

void tellAverage(SectionLibrary& LIBRARY, std::initializer_list<Average> averages) {
  bool isChanged = false;
  for (const Average& average : averages) {
    if (!average.isFar()) continue;
    say(asWarning, {average.title, average.values}, average.first, average.second);
    isChanged = true;
  }
  if (isChanged) ++LIBRARY.averaged;
}

// Dimensions by the library's labels, from a record's values in millimetres.
void setDimensions(SectionLibrary& LIBRARY, std::string_view record, std::span<const float, 17> g,
                   LibraryColumn& column) {
  const auto set = [&](float d, float w, float b, float f) {
    column.values[depth] = d;
    column.values[webThickness] = w;
    column.values[breadth] = b;
    column.values[flangeThickness] = f;
  };
  constexpr std::string_view symmetric =
      "Average value is assumed for double symmetric I-section with :";
  if (record == "GIORH") {
    set(g[0], g[1], (g[2] + g[4]) / 2, (g[3] + g[5]) / 2);
    tellAverage(
        LIBRARY,
        {{symmetric, "Width : Top flange = $$$$$G$$$, Bottom flange = $$$$$G$$$ ", g[2], g[4]},
         {symmetric, "Thickness : Top flange = $$$$$G$$$, Bottom flange = $$$$$G$$$", g[3], g[5]}});
  } else if (record == "GBOX") {
    set(g[0], g[1], g[4], (g[2] + g[3]) / 2);
    tellAverage(LIBRARY,
                {{"Average value is assumed for Box section with :",
                  "Thickness : Top flange = $$$$$G$$$, Bottom flange = $$$$$G$$$ ", g[3], g[2]}});
  } else if (record == "GPIPE") {
    set(g[1], g[2], 0, 0);
  } else if (record == "GBARM") {
    set(g[0], 0, (g[1] + g[2]) / 2, 0);
    tellAverage(LIBRARY, {{"Average value is assumed for massiv Rectangular section.",
                           "Width : Top  = $$$$$G$$$, Bottom = $$$$$G$$$ ", g[1], g[2]}});
  } else {
    set(g[0], g[1], g[2], g[3]);
  }
}

}  // namespace

int PAPIST(SectionLibrary& LIBRARY, const StlSection& SECTION, bool LASTCALL) {
  if (LASTCALL) return LIBRARY.column == 0 ? 0 : endColumn(LIBRARY, true);
  const SectionShape* const shape = sectionShape(SECTION.record);
  if (shape == nullptr) {
    say(asError,
        {"Cardtype $$$$$$$$ not recognised as beam section",
         "Error writing section data to STL file"},
        SECTION.record);
    return -1;
  }
  std::array<float, 17> dimensions = SECTION.geometry;
  SectionProperties properties = SECTION.properties;
  PASCAL(shape->record, LIBRARY.UNITFACTOR, dimensions);
  PASCAL("GBEAMG", LIBRARY.UNITFACTOR, properties);

  LibraryColumn& column = LIBRARY.pending[LIBRARY.column];
  column = {SECTION.name, shape->libraryType, {}};
  setDimensions(LIBRARY, shape->record, dimensions, column);
  constexpr std::pair<ValueLine, SectionProperty> lines[] = {
      {area, sectionArea},          {inertiaX, inertiaY},         {inertiaYY, inertiaZ},
      {torsion, torsionalConstant}, {shearCentreX, shearCentreY}, {shearCentreYY, shearCentreZ},
      {shearAreaX, shearAreaY},     {shearAreaYY, shearAreaZ}};
  for (const auto& [line, property] : lines)
    column.values[line] = properties[1 + static_cast<std::size_t>(property)];
  return endColumn(LIBRARY, LIBRARY.column + 1 == LIBRARY.pending.size());
}

// --- reading ------------------------------------------------------------------------------------

// Whole blocks, up to the end of the file or the first bad line.
struct ParsedLibrary {
  std::vector<LibraryColumn> columns;
  bool isBad = false;
  std::string reason;         // why, above the usual lines; may be empty
  bool isUnreadable = false;  // the file, not its text
};

namespace {

using Fields = std::vector<std::string_view>;

Fields fieldsBehindLabel(std::string_view line) {
  constexpr std::size_t labelEnd = 16;  // the 17th column, from 0
  Fields fields;
  for (std::size_t at = std::min(labelEnd, line.size());;) {
    at = line.find_first_not_of(' ', at);
    if (at == std::string_view::npos) return fields;
    const std::size_t end = std::min(line.find(' ', at), line.size());
    fields.push_back(line.substr(at, end - at));
    at = end;
  }
}

// Which label a line has; labels.size() for one that the library does not need.
std::size_t findLabel(std::string_view line) {
  const std::string_view label =
      trimmedBoth(line.substr(std::min<std::size_t>(1, line.size()), nameWidth));
  if (label.empty()) return labels.size();
  if (label == labels[thirdYield]) return thirdYield;
  const int found = TXFIND(label, labels);
  return found > 0 ? static_cast<std::size_t>(found - 1) : labels.size();
}

// False when the line is bad; `reason` may say why.
bool takeLine(std::size_t label, const Fields& fields, LibraryBlock& block, std::string& reason) {
  const bool isName = label == nameLabel;
  if (fields.size() > block.size() || fields.empty() || (fields.size() < block.size() && !isName))
    return false;
  for (std::size_t i = 0; i < fields.size(); ++i) {
    LibraryColumn& column = block[i];
    if (isName) {
      column.name = fields[i].substr(0, nameWidth);
    } else if (label == typeLabel) {
      if (TXTOI4(fields[i], column.type) == 0) continue;
      reason = "Not integer number on expected place in STL file";
      return false;
    } else if (TXTOR4(fields[i], column.values[label]) != 0) {
      reason = "Not REAL number on expected place in STL file.";
      return false;
    }
  }
  return true;
}

ParsedLibrary parse(int unit) {
  constexpr std::size_t longestLine = 132;
  ParsedLibrary library;
  if (!unitIsOpen(unit)) return library;  // the user has none
  LibraryBlock block;
  std::size_t values = 0;
  std::string text;
  int status = rewindUnit(unit);
  while (status == 0 && (status = readLine(unit, text)) == 0) {
    const std::string_view line = std::string_view(text).substr(0, longestLine);
    const std::size_t label = findLabel(line);
    if (label == labels.size()) continue;
    if (!takeLine(label, fieldsBehindLabel(line), block, library.reason)) {
      library.isBad = true;
      return library;
    }
    if (label >= valueLines || ++values < valueLines) continue;
    library.columns.insert(library.columns.end(), block.begin(), block.end());
    block = {};
    values = 0;
  }
  library.isBad = library.isUnreadable = status != ioEndOfFile;
  return library;
}

void tellBadLine(const ParsedLibrary& library) {
  constexpr std::string_view line = "Error reading Intergraph STL section file";
  if (!library.reason.empty()) say(asError, library.reason);
  if (library.isUnreadable) return say(asError, {line, "Not able to read next line"});
  const std::string last = library.columns.empty() ? "" : library.columns.back().name;
  say(asError, {line, "Last section name translated $$$$$$$$$$$$$$$"}, last.substr(0, 15));
}

}  // namespace

int PAPIRD(SectionLibrary& LIBRARY, LibraryColumn& COLUMN) {
  if (LIBRARY.parsed == nullptr)
    LIBRARY.parsed = std::make_shared<const ParsedLibrary>(parse(LIBRARY.UNIT));
  const ParsedLibrary& library = *LIBRARY.parsed;
  if (LIBRARY.next < library.columns.size()) {
    COLUMN = library.columns[LIBRARY.next++];
    return 0;
  }
  if (!library.isBad) return 1;
  tellBadLine(library);
  return -1;
}

namespace {

void tellNegativeAreas(const LibraryColumn& column) {
  constexpr std::pair<ValueLine, std::string_view> lines[] = {
      {area, "Area is negative for section name $$$$$$$$$$$$$$$$ "},
      {shearAreaX, "Shear area X, negative for section name $$$$$$$$$$$$$$$$ "},
      {shearAreaYY, "Shear area Y, negative for section name $$$$$$$$$$$$$$$$ "}};
  for (const auto& [line, text] : lines) {
    if (column.values[line] >= 0) continue;
    say(asWarning, text, column.name);
  }
}

// Says where the library's own properties are far from those of its dimensions.
void compareProperties(const LibraryColumn& column, const SectionProperties& derived) {
  struct Comparison {
    ValueLine line;
    SectionProperty property;
    std::string_view text;
  };
  constexpr Comparison comparisons[] = {{area, sectionArea, "      AREA  : $$$$ % different."},
                                        {inertiaX, inertiaY, "      IXX   : $$$$ % different."},
                                        {inertiaYY, inertiaZ, "      IYY   : $$$$ % different."}};
  bool isFirst = true;
  for (const auto& [line, property, text] : comparisons) {
    const float given = column.values[line];
    const float difference = std::abs(derived[1 + static_cast<std::size_t>(property)] - given);
    if (given == 0 || difference <= 0.2F * std::abs(given)) continue;
    if (std::exchange(isFirst, false)) {
      say(asWarning,
          {"Derived properties for section type $$$$$$$$$$$$$$$$ ", "is different from STL file."},
          column.name);
    }
    say(asWarning, text, nearestInteger(100.0 * difference / std::abs(given)));
  }
}

void pickGeneral(const LibraryColumn& column, StlSection& section) {
  const auto& value = column.values;
  const float b = value[breadth], d = value[depth];
  if (value[tangent] != 0) {
    say(asText,
        {"TAN_A = $$$$$G$$$, for section named: $$$$$$$$ in STL file.",
         "This Indicates unsymmetric section, but IYZ is set to zero."},
        value[tangent], column.name, 8);
  }
  section.record = "GBEAMG";
  section.properties = {0,
                        value[area],
                        value[torsion],
                        value[inertiaX],
                        value[inertiaYY],
                        0,
                        d != 0 && b != 0 ? value[torsion] / std::hypot(b / 2, d / 2) : 0,
                        d != 0 ? value[inertiaX] / (d / 2) : 0,
                        b != 0 ? value[inertiaYY] / (b / 2) : 0,
                        value[shearAreaX],
                        value[shearAreaYY],
                        value[shearCentreX],
                        value[shearCentreYY]};
}

std::array<float, 17> geometryOf(const SectionShape& shape, const LibraryColumn& column) {
  const float d = column.values[depth], b = column.values[breadth], w = column.values[webThickness],
              f = column.values[flangeThickness];
  std::array<float, 17> geometry{d, w, b, f};
  if (shape.record == "GIORH") geometry = {d, w, b, f, b, f};
  if (shape.record == "GBOX") geometry = {d, w, f, f, b};
  if (shape.record == "GPIPE") geometry = {0, d, w};
  if (shape.record == "GBARM") geometry = {d, b, b};
  geometry[shape.shearFactors] = geometry[shape.shearFactors + 1] = 1;
  return geometry;
}

void pickShape(const SectionShape& shape, const LibraryColumn& column, StlSection& section) {
  section.record = shape.record;
  section.count = static_cast<int>(shape.values);
  section.geometry = geometryOf(shape, column);
  section.properties = derivedProperties(shape, section.geometry);
  // Factors that give the shear areas of the library.
  const float x = column.values[shearAreaX], y = column.values[shearAreaYY];
  if (column.values[area] > 0 && x >= 0 && y >= 0) {
    const float derivedX = section.properties[1 + shearAreaY],
                derivedY = section.properties[1 + shearAreaZ];
    float* const factors = &section.geometry[shape.shearFactors];
    if (derivedX != 0) factors[0] = x / derivedX;
    if (derivedY != 0) factors[1] = y / derivedY;
    section.properties = derivedProperties(shape, section.geometry);
  }
  compareProperties(column, section.properties);
}

}  // namespace

void PAPICK(const SectionLibrary& LIBRARY, const LibraryColumn& COLUMN, StlSection& SECTION) {
  SECTION = {};
  SECTION.name = COLUMN.name;
  tellNegativeAreas(COLUMN);
  const auto* shape = std::ranges::find(SECTIONSHAPES, COLUMN.type, &SectionShape::libraryType);
  if (shape == std::end(SECTIONSHAPES))
    pickGeneral(COLUMN, SECTION);
  else
    pickShape(*shape, COLUMN, SECTION);
  const float factor = LIBRARY.UNITFACTOR > 0 ? 1 / LIBRARY.UNITFACTOR : 1;
  PASCAL(SECTION.record, factor, SECTION.geometry);
  PASCAL("GBEAMG", factor, SECTION.properties);
}

// --- searching ----------------------------------------------------------------------------------

namespace {

bool isNear(float model, float library, float tolerance) {
  return std::abs(model - library) <= std::abs(library) * tolerance;
}

// Whether a section of the model is the one that the library has.
bool agrees(const SectionLibrary& LIBRARY, const StlSection& model, const StlSection& library) {
  constexpr int mostFields = 17, length = 1;
  constexpr std::size_t comparedProperties = 3;
  if (model.record != library.record) return false;
  std::vector<int> kinds, defaults;
  int fields = 0;
  if (SCTPCL(model.record, mostFields, kinds, defaults, fields) != 0) MSGSYSERR("PAPIVS");
  // The library does not tell the inner diameter of pipes.
  for (std::size_t i = model.record == "GPIPE" ? 1 : 0; i < kinds.size(); ++i)
    if (kinds[i] == length &&
        !isNear(model.geometry[i], library.geometry[i], LIBRARY.GEOMETRYTOLERANCE))
      return false;
  for (std::size_t i = 0; i < comparedProperties; ++i)
    if (!isNear(model.properties[i], library.properties[i], LIBRARY.PROPERTYTOLERANCE))
      return false;
  return true;
}

}  // namespace

int PAPIVS(SectionLibrary& LIBRARY, std::string_view NAME, int GEOMETRYNUMBER, bool VERIFY,
           StlSection& SECTION, std::string& FOUNDNAME) {
  const bool isAny = VERIFY && NAME == "*";
  FOUNDNAME.clear();
  LIBRARY.next = 0;
  int status = 0;
  for (LibraryColumn column; (status = PAPIRD(LIBRARY, column)) == 0;) {
    if (column.name.empty() || !(isAny || equalIgnoringCase(column.name, NAME))) continue;
    StlSection found;
    PAPICK(LIBRARY, column, found);
    if (VERIFY && !agrees(LIBRARY, SECTION, found)) continue;
    if (!VERIFY) SECTION = found;
    FOUNDNAME = isAny ? "S" + std::to_string(GEOMETRYNUMBER) : found.name;
    return 0;
  }
  if (status < 0) return status;
  say(asWarning,
      {"No matching section found on STL file, for section with",
       " IGEONO = $$$$$$$, and Section name $$$$$$$$$$$$"},
      GEOMETRYNUMBER, NAME, 12);
  return status;
}

}  // namespace quandel
