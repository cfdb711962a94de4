/*
 * Lets the user choose a library of beam sections, writes sections to it as text and parses such
 * text back. A block has three sections side by side: PAPIST scales a section to millimetres, puts
 * it in the next column of the pending block and writes the block once the third is taken, so a
 * call with LASTCALL has to end the writing. parseLibrary goes the other way: it finds the label
 * of a line and fills a block until 46 value lines have come. Both directions use the position in
 * `labels` as the index into a column's values.
 */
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
#include "platform/file_names.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"
#include "workspace/file_choices.h"

namespace quandel {
namespace {

using enum LibraryColumn::Line;

// Of the lines of a block. Behind those of the values: the name and the type.
// clang-format off
const std::vector<std::string> labels = {
    "DEPTH", "BREADTH", "WEB THK", "AREA XSEC", "FLG THK", "K",
    "FILLET R", "Min Holes", "Max Holes", "BTF", "Fy'", "DTW",
    "Fy'''", "R(F+.3W)", "D/Af", "RI", "NT", "IX",
    "SX", "RX", "IY", "SY", "RY", "XJ",
    "ZX", "ZY", "X SH CENTR", "Y SH CENTR", "X CENTROID", "Y CENTROID",
    "QXX", "QYY", "RZ", "MAX PRINCIPAL I", "MIN PRINCIPAL I", "I POLAR",
    "PROJ WIDTH", "PROJ DEPTH", "PERIMETER", "AVAILABLE", "BUILT UP", "X SH AREA",
    "Y SH AREA", "TAN A", "BACK SPACING", "WARP. CONST.", "NAME", "TYPE"};
// clang-format on
constexpr std::size_t valueLines = 46, nameLabel = 46, typeLabel = 47, thirdYield = 12;

// Positions in `labels` from 0: 7 is Min Holes, 40 is BUILT UP. This matters for writing alone;
// the values are kept as floats, and takeLine reads these lines as real numbers too.
bool isInteger(std::size_t line) {
  constexpr std::size_t integers[] = {7, 8, 16, 39, 40};
  return std::ranges::find(integers, line) != std::end(integers);
}

}  // namespace

SectionLibrary sectionLibrary(int unit, std::string_view file, std::string_view status,
                              const ConverterSettings& settings) {
  SectionLibrary library;
  library.UNIT = unit;
  library.FILE = file;
  library.STATUS = status;
  library.UNITFACTOR = settings[0];
  library.GEOMETRYTOLERANCE = settings[1];
  library.PROPERTYTOLERANCE = settings[2];
  return library;
}

// --- the dialogue -------------------------------------------------------------------------------

int PAINOP(int LIBRARYUNIT, std::string& PREFIX, std::string& NAME, std::string& LIBRARYSTATUS,
           ConverterSettings& SETTINGS, std::string_view MODEL) {
  const Words statuses = {"READ", "WRITE", "NONE"};
  const Words units = {"METRES", "MILLIMETRES", "INCHES", "FEET"};
  // Runs parallel to `units`: FEET is answer 4 and takes entry 3, 304.8.
  constexpr std::array<float, 4> millimetres{1000, 1, 25.4F, 304.8F};

  if (!askFilePrefix(PREFIX, PREFIX, "STL library file prefix")) return 0;
  TXTKEP();
  if (!askFileName(NAME, "", "STL library file name")) return 0;
  int status = 1, unit = 1;
  if (!askAlternative(status, 1, "STL library file status", statuses)) return 0;
  LIBRARYSTATUS = statuses[status - 1];
  // Filled apart from SETTINGS, so that a dialogue broken off at the units or tolerances leaves
  // the caller's settings as they were. LIBRARYSTATUS has changed by then.
  ConverterSettings settings{};
  if (!askAlternative(unit, 1, "Current units", units) ||
      !askReal(settings[1], 0.01F, "Geometry verification tolerance") ||
      !askReal(settings[2], 0.01F, "Property verification tolerance"))
    return 0;
  settings[0] = millimetres[unit - 1];
  SETTINGS = settings;

  // NONE opens no file, yet the units and tolerances just given stay in force.
  if (LIBRARYSTATUS == "NONE") return 0;
  const std::string_view word = LIBRARYSTATUS == "READ" ? "OLD" : "NEW";
  std::string file, reason;
  FILNAM(PREFIX, NAME, ".STL", file);
  // The prefix goes before the model's name unless that begins with it already, capitals or not:
  // with prefix "a/", both "M" and "A/M" get it just once. For reading, the name from FILNAM is
  // kept when that file exists and the one called like the model does not.
  if (isBlank(NAME)) {
    const std::string prefix(trimmed(PREFIX)),
        called = (upperCase(MODEL).starts_with(upperCase(prefix)) ? "" : prefix) +
                 std::string(MODEL) + ".STL";
    // Earlier ones had no name at all.
    if (word == "NEW" || fileExists(called) || !fileExists(file)) file = called;
  }
  // Both are looked up before the opening, so that they describe the directory without the new
  // file; the message below depends on that.
  const ResolvedName other = resolveFileName(file), own = resolveNewFileName(file);
  const int opened = OPENRF(LIBRARYUNIT, "", file, "", word, "FORMATTED");
  if (opened == 0) {
    if (word == "OLD") tellOtherCase(file);
    if (word == "NEW" && other.exists && !own.exists)
      say(asNews, {"{} IS WRITTEN, AND {} STAYS.", "THEIR NAMES DIFFER IN CAPITALS ALONE."},
          own.path, other.path);
    return 0;
  }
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
  // After the first failure nothing more is written and the status stays, so a caller can write a
  // whole block and look at status() once.
  void line(std::string_view text) {
    if (status_ == 0) status_ = writeLine(unit_, text);
  }
  template <class Field>
  void row(std::string_view label, const LibraryBlock& block, Field field) {
    std::string text = " " + padded(label, sectionNameWidth) + " ";
    for (const LibraryColumn& column : block) text += field(column) + " ";
    line(text);
  }
  int status() const { return status_; }

 private:
  int unit_, status_ = 0;
};

// The name and type must go out before the values, because parseLibrary closes a block at its 46th
// value line. Columns that were not filled are written with a blank name, type 0 and zeros.
int writeBlock(const SectionLibrary& library) {
  constexpr int width = sectionNameWidth;
  const LibraryBlock& block = library.pending;
  BlockWriter writer(library.UNIT);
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
  // The reader passes over this line, as it does over the blank ones: behind the first column
  // there is no label.
  writer.line("\f");
  if (writer.status() == 0) return 0;
  std::string reason;
  IOSTXT(writer.status(), reason);
  say(asFault, {"{}", "FILE NAME = {}"}, reason, finalFileName(library.UNIT));
  XLTERR(translationAbandoned, {}, "PAPIST", "STL");
  return neutralReadError;
}

// Moves to the next column, 0, 1, 2 and back to 0. The block is emptied after writing even if that
// failed; otherwise a later block of one or two sections would repeat old ones beside them.
int endColumn(SectionLibrary& library, bool isFull) {
  library.column = (library.column + 1) % library.pending.size();
  if (!isFull) return 0;
  const int status = writeBlock(library);
  library.pending = {};
  return status;
}

// The library has one value where the section has two.
struct Average {
  std::string_view title, values;
  float first, second;
  // Measured against `first`: 200 and 203 differ by 3, more than the 2 allowed. If `first` is 0, a
  // difference of whatever size counts.
  bool isFar() const { return std::abs(first - second) > 0.01F * std::abs(first); }
};

// Tells each pair that is far apart, but counts the section once, even when both width and
// thickness differ.
void tellAverage(SectionLibrary& library, std::initializer_list<Average> averages) {
  bool isChanged = false;
  for (const Average& average : averages) {
    if (!average.isFar()) continue;
    say(asHarmless, {average.title, average.values}, average.first, average.second);
    isChanged = true;
  }
  if (isChanged) ++library.averaged;
}

// Dimensions by the library's labels, from a record's values in millimetres.
void setDimensions(SectionLibrary& library, std::string_view record, std::span<const float, 17> g,
                   LibraryColumn& column) {
  // What a shape lacks is passed as 0: a pipe has no breadth or flange thickness, a massive
  // rectangle neither of the thicknesses.
  const auto set = [&](float d, float w, float b, float f) {
    column.values[depth] = d;
    column.values[webThickness] = w;
    column.values[breadth] = b;
    column.values[flangeThickness] = f;
  };
  constexpr std::string_view symmetric =
      "Average value is assumed for double symmetric I-section with :";
  // The top flange is in g[2] and g[3], the bottom one in g[4] and g[5]. Widths of 200 and 203 go
  // out as 201.5; small differences are averaged as well, just without a message.
  if (record == "GIORH") {
    set(g[0], g[1], (g[2] + g[4]) / 2, (g[3] + g[5]) / 2);
    tellAverage(
        library,
        {{symmetric, "Width : Top flange = $$$$$G$$$, Bottom flange = $$$$$G$$$ ", g[2], g[4]},
         {symmetric, "Thickness : Top flange = $$$$$G$$$, Bottom flange = $$$$$G$$$", g[3], g[5]}});
  } else if (record == "GBOX") {
    set(g[0], g[1], g[4], (g[2] + g[3]) / 2);
    // Here the bottom thickness, g[2], comes before the top one in the record, so the two are
    // passed in reverse to fit the text.
    tellAverage(library,
                {{"Average value is assumed for Box section with :",
                  "Thickness : Top flange = $$$$$G$$$, Bottom flange = $$$$$G$$$ ", g[3], g[2]}});
  } else if (record == "GPIPE") {
    set(g[1], g[2], 0, 0);
  } else if (record == "GBARM") {
    set(g[0], 0, (g[1] + g[2]) / 2, 0);
    tellAverage(library, {{"Average value is assumed for massiv Rectangular section.",
                           "Width : Top  = $$$$$G$$$, Bottom = $$$$$G$$$ ", g[1], g[2]}});
  } else {
    set(g[0], g[1], g[2], g[3]);
  }
}

}  // namespace

// An unknown record type is refused before the pending block is touched, so the sections that wait
// there are kept and the next one takes the same column.
int PAPIST(SectionLibrary& LIBRARY, const StlSection& SECTION, bool LASTCALL) {
  // SECTION is not looked at here. With column 0 nothing waits, and no empty block is written.
  if (LASTCALL) return LIBRARY.column == 0 ? 0 : endColumn(LIBRARY, true);
  const SectionShape* const shape = sectionShape(SECTION.record);
  if (shape == nullptr) {
    say(asError,
        {"Cardtype $$$$$$$$ not recognised as beam section",
         "Error writing section data to STL file"},
        SECTION.record);
    return -1;
  }
  // Copies, because PASCAL scales in place and SECTION must stay in the model's units. With a
  // factor of 1000 a depth of 0.5 becomes 500, and an area of 0.125 becomes 125000.
  std::array<float, 17> dimensions = SECTION.geometry;
  SectionProperties properties = SECTION.properties;
  PASCAL(shape->record, LIBRARY.UNITFACTOR, dimensions);
  PASCAL("GBEAMG", LIBRARY.UNITFACTOR, properties);
  LIBRARY.units.addWritten(widthOfSection(std::span(properties).subspan(1)));

  LibraryColumn& column = LIBRARY.pending[LIBRARY.column];
  // The empty braces set the values to 0, which is what goes out for lines that neither
  // setDimensions nor the table below fills, such as SX or PERIMETER.
  column = {SECTION.name, shape->libraryType, {}};
  setDimensions(LIBRARY, shape->record, dimensions, column);
  constexpr std::pair<LibraryColumn::Line, SectionProperty> lines[] = {
      {area, sectionArea},          {inertiaX, inertiaY},         {inertiaYY, inertiaZ},
      {torsion, torsionalConstant}, {shearCentreX, shearCentreY}, {shearCentreYY, shearCentreZ},
      {shearAreaX, shearAreaY},     {shearAreaYY, shearAreaZ}};
  // The properties begin with an unused value, hence the 1 that is added to the index.
  for (const auto& [line, property] : lines)
    column.values[line] = properties[1 + static_cast<std::size_t>(property)];
  // Worked out before endColumn moves on: a section in column 2 makes the block full, as 2 + 1 is
  // 3.
  return endColumn(LIBRARY, LIBRARY.column + 1 == LIBRARY.pending.size());
}

// --- reading ------------------------------------------------------------------------------------

namespace {

using Fields = std::vector<std::string_view>;

// Splits at blanks, not at fixed columns, so numbers need not be aligned. The fields are views
// into `line` and last no longer than its text.
Fields fieldsBehindLabel(std::string_view line) {
  // The last column that findLabel still looks at. No label reaches it: the longest, MAX PRINCIPAL
  // I, has 15 characters and ends a column earlier.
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
  // The first column is skipped, as the writer leaves it blank. Without the minimum, substr would
  // throw on an empty line.
  const std::string_view label =
      trimmedBoth(line.substr(std::min<std::size_t>(1, line.size()), sectionNameWidth));
  if (label.empty()) return labels.size();
  // Fy' at 10 is the beginning of Fy''' at 12, so the longer one is settled by a full comparison
  // before TXFIND looks.
  if (label == labels[thirdYield]) return thirdYield;
  const int found = TXFIND(label, labels);
  return found > 0 ? static_cast<std::size_t>(found - 1) : labels.size();
}

// False when the line is bad; `reason` may say why.
bool takeLine(std::size_t label, const Fields& fields, LibraryBlock& block, std::string& reason) {
  const bool isName = label == nameLabel;
  // A line of names may have fewer than three fields, since a last block can have empty columns;
  // types and values are needed for all three. A wrong number of fields leaves `reason` empty.
  if (fields.size() > block.size() || fields.empty() || (fields.size() < block.size() && !isName))
    return false;
  for (std::size_t i = 0; i < fields.size(); ++i) {
    LibraryColumn& column = block[i];
    if (isName) {
      column.name = fields[i].substr(0, sectionNameWidth);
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

}  // namespace

// Starts from the top of the file at each call. Columns without a name are handed over like the
// others.
ParsedLibrary parseLibrary(int unit) {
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
    // Holds from the first known line of a block until its last value line; a file that ends in
    // between was cut off.
    library.endsEarly = true;
    if (!takeLine(label, fieldsBehindLabel(line), block, library.reason)) {
      library.isBad = true;
      library.badLine = line;
      // Must follow the copy into badLine, because it overwrites the text that `line` views. If
      // nothing comes behind the bad line, the file probably broke off within it.
      library.endsEarly = readLine(unit, text) == ioEndOfFile;
      return library;
    }
    // Name and type do not count. Lines are counted, not different labels, so a label that comes
    // twice counts twice and its later values hold.
    if (label >= valueLines || ++values < valueLines) continue;
    library.columns.insert(library.columns.end(), block.begin(), block.end());
    block = {};
    values = 0;
    library.endsEarly = false;
  }
  // The loop ends at the end of the file or at a read error; just the latter makes the library bad
  // here.
  library.isBad = library.isUnreadable = status != ioEndOfFile;
  return library;
}

}  // namespace quandel
