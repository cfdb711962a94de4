/*
 * Turns columns of a parsed section library into sections of the model and finds the one that a
 * caller names or holds. The first search parses the library into a SectionIndex, which the
 * SectionLibrary keeps for later ones. PAPIVS picks columns by name or by type and depth;
 * sectionAt converts them through PAPICK when first asked for and keeps the result. For a check,
 * SoughtSection compares the model's section with the converted ones until one agrees. Conversion
 * works in library units and scales to those of the model at its end.
 */
#include "converters/neutral/intergraph/section_search.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "converters/neutral/intergraph/section_scaling.h"
#include "converters/neutral/section_shapes.h"
#include "database/results/record.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"

namespace quandel {
namespace {

using enum LibraryColumn::Line;

// A negative area is reported but stays as it is. pickShape later takes no shear factors from a
// column whose area is not positive or one of whose shear areas is negative.
void tellNegativeAreas(const LibraryColumn& column) {
  constexpr std::pair<LibraryColumn::Line, std::string_view> lines[] = {
      {area, "Area is negative for section name $$$$$$$$$$$$$$$$ "},
      {shearAreaX, "Shear area X, negative for section name $$$$$$$$$$$$$$$$ "},
      {shearAreaYY, "Shear area Y, negative for section name $$$$$$$$$$$$$$$$ "}};
  for (const auto& [line, text] : lines) {
    if (column.values[line] < 0) say(asHarmless, text, column.name);
  }
}

// Says where the library's own properties are far from those of its dimensions. False: nowhere.
bool tellOtherValues(const LibraryColumn& column, const SectionProperties& derived) {
  struct Comparison {
    LibraryColumn::Line line;
    SectionProperty property;
    std::string_view text;
  };
  constexpr Comparison comparisons[] = {{area, sectionArea, "      AREA  : $$$$ % different."},
                                        {inertiaX, inertiaY, "      IXX   : $$$$ % different."},
                                        {inertiaYY, inertiaZ, "      IYY   : $$$$ % different."}};
  bool isFirst = true;
  for (const auto& [line, property, text] : comparisons) {
    const float given = column.values[line];
    // SectionProperties has one place ahead of the area, hence the 1 added to the property's
    // number here and elsewhere.
    const float difference = std::abs(derived[1 + static_cast<std::size_t>(property)] - given);
    // A property that the library leaves at 0 is not compared. Otherwise more than 20 % of the
    // library's value counts: with 100 given and 125 derived the difference is 25, above 20, and
    // the message tells 25 %.
    if (given == 0 || difference <= 0.2F * std::abs(given)) continue;
    // The heading with the section's name comes once, before the first differing property. The
    // same flag gives the result: it is still true at the end when nothing differed.
    if (std::exchange(isFirst, false)) {
      say(asHarmless,
          {"Derived properties for section type $$$$$$$$$$$$$$$$ ", "is different from STL file."},
          column.name);
    }
    say(asHarmless, text, nearestInteger(100.0 * difference / std::abs(given)));
  }
  return !isFirst;
}

// For library types without a shape in SECTIONSHAPES: the library's own numbers become the
// properties, X going to Y and YY to Z. No dimensions are kept, so a later check of a shape can't
// match such a section.
void pickGeneral(const LibraryColumn& column, StlSection& section) {
  const auto& value = column.values;
  const float b = value[breadth], d = value[depth];
  if (value[tangent] != 0) {
    section.isOther = true;
    say(asLost(0),
        {"TAN_A = $$$$$G$$$, for section named: $$$$$$$$ in STL file.",
         "This Indicates unsymmetric section, but IYZ is set to zero."},
        value[tangent], std::string_view(column.name).substr(0, 8));
  }
  section.record = "GBEAMG";
  // The moduli are inertias over half the depth or breadth, the torsional one over half the
  // diagonal: breadth 60 and depth 80 give hypot(30, 40) = 50. A missing dimension leaves its
  // modulus 0 instead of dividing by zero.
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
  completeWall(shape.record, geometry);
  // Factors of 1 make the first derivation give the plain shear areas, which pickShape needs as
  // divisors.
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
    // With a derived shear area of 400 and 300 in the library the factor becomes 0.75. A derived
    // area of 0 keeps the factor 1. The properties must be derived again afterwards, since they
    // still hold the areas for factors of 1.
    if (derivedX != 0) factors[0] = x / derivedX;
    if (derivedY != 0) factors[1] = y / derivedY;
    section.properties = derivedProperties(shape, section.geometry);
  }
  section.isOther = tellOtherValues(column, section.properties);
}

}  // namespace

// SECTION is emptied first, so nothing of an earlier section remains. Scaling must come last: the
// comparisons with the library's properties need both sides in library units.
void PAPICK(const SectionLibrary& LIBRARY, const LibraryColumn& COLUMN, StlSection& SECTION) {
  SECTION = {};
  SECTION.name = COLUMN.name;
  tellNegativeAreas(COLUMN);
  const auto* shape = std::ranges::find(SECTIONSHAPES, COLUMN.type, &SectionShape::libraryType);
  if (shape == std::end(SECTIONSHAPES))
    pickGeneral(COLUMN, SECTION);
  else
    pickShape(*shape, COLUMN, SECTION);
  // UNITFACTOR leads from the model's lengths to the library's, so its reciprocal is used here.
  // With metres in the model and millimetres in the library it is 1000, and a depth of 200 becomes
  // 0.2.
  const float factor = LIBRARY.UNITFACTOR > 0 ? 1 / LIBRARY.UNITFACTOR : 1;
  PASCAL(SECTION.record, factor, SECTION.geometry);
  PASCAL("GBEAMG", factor, SECTION.properties);
}

// --- the index ----------------------------------------------------------------------------------

struct SectionIndex {
  ParsedLibrary library;
  std::unordered_map<std::string, std::size_t> byName;  // in capitals: the first of each name
  std::vector<std::size_t> byDepth;                     // these, by type and depth
  std::vector<std::optional<StlSection>> sections;      // of columns that somebody asked for
};

namespace {

auto typeAndDepth(const LibraryColumn& column) {
  return std::pair(column.type, column.values[depth]);
}

// Parses and sorts once per library. Later calls return the same index, so changes to the
// library's file after the first search go unnoticed.
SectionIndex& indexOf(SectionLibrary& library) {
  if (library.index != nullptr) return *library.index;
  library.index = std::make_shared<SectionIndex>();
  SectionIndex& index = *library.index;
  index.library = parseLibrary(library.UNIT);
  const std::vector<LibraryColumn>& columns = index.library.columns;
  index.sections.resize(columns.size());
  // Nameless columns are left out, and so are repeated names, since emplace succeeds for the first
  // one only. A search for "*" therefore can't find a repeated name's later columns either.
  for (std::size_t i = 0; i < columns.size(); ++i)
    if (!columns[i].name.empty() && index.byName.emplace(upperCase(columns[i].name), i).second)
      index.byDepth.push_back(i);
  std::ranges::stable_sort(index.byDepth, {},
                           [&](std::size_t i) { return typeAndDepth(columns[i]); });
  return index;
}

// Converting on demand makes the messages of PAPICK appear once, and only for columns that were
// looked at. The returned reference stays valid because indexOf gives the vector its full size at
// the start.
const StlSection& sectionAt(const SectionLibrary& library, SectionIndex& index,
                            std::size_t column) {
  std::optional<StlSection>& section = index.sections[column];
  if (!section) PAPICK(library, index.library.columns[column], section.emplace());
  return *section;
}

// --- sections of a model ------------------------------------------------------------------------

bool isNear(float model, float library, float tolerance) {
  // The tolerance is a share of the library's value: 200 with 0.01 accepts 198 to 202. A library
  // value of 0 demands exactly 0 of the model.
  return std::abs(model - library) <= std::abs(library) * tolerance;
}

// A section of the model, held beside those of the library.
class SoughtSection {
 public:
  // Keeps references to both arguments, which must outlive the object. SCTPCL tells the kind of
  // each field, and the places of lengths are noted, so that shear factors and other plain numbers
  // are not compared as dimensions.
  SoughtSection(const SectionLibrary& library, const StlSection& section)
      : LIBRARY(library), section_(section) {
    constexpr int mostFields = 17, length = 1;
    std::vector<int> kinds, defaults;
    int fields = 0;
    if (SCTPCL(section.record, mostFields, kinds, defaults, fields) != 0) MSGSYSERR("PAPIVS");
    // The library does not tell the inner diameter of pipes.
    for (std::size_t i = section.record == "GPIPE" ? 1 : 0; i < kinds.size(); ++i)
      if (kinds[i] == length) lengths_.push_back(i);
  }

  bool agreesWith(const StlSection& found) const {
    constexpr std::size_t comparedProperties = 3;
    if (section_.record != found.record) return false;
    for (const std::size_t i : lengths_)
      if (!isNear(section_.geometry[i], found.geometry[i], LIBRARY.GEOMETRYTOLERANCE)) return false;
    for (std::size_t i = 0; i < comparedProperties; ++i)
      if (!isNear(section_.properties[i], found.properties[i], LIBRARY.PROPERTYTOLERANCE))
        return false;
    return true;
  }

  // Columns of its type and about its depth, in the order of the library.
  std::vector<std::size_t> candidates(const SectionIndex& index) const {
    const SectionShape* const shape = sectionShape(section_.record);
    if (shape == nullptr) return {};
    // Bounds the library depths that isNear could accept. From |m - l| <= l * t follows l between
    // m / (1 + t) and m / (1 - t): 200 with 0.01 gives about 198.0 to 202.0. From a tolerance of 1
    // on there is no upper bound.
    const float middle = section_.geometry[lengths_.front()] * LIBRARY.UNITFACTOR;
    const float tolerance = LIBRARY.GEOMETRYTOLERANCE + 1.0E-5F;  // more than rounding takes
    constexpr float any = std::numeric_limits<float>::max();
    const std::pair least(shape->libraryType, middle / (1 + tolerance)),
        most(shape->libraryType, tolerance < 1 ? middle / (1 - tolerance) : any);
    const auto key = [&](std::size_t i) { return typeAndDepth(index.library.columns[i]); };
    std::vector<std::size_t> found(std::ranges::lower_bound(index.byDepth, least, {}, key),
                                   std::ranges::upper_bound(index.byDepth, most, {}, key));
    // The range comes in order of depth; sorting the column numbers restores the library's order,
    // by which the first agreeing section is chosen.
    std::ranges::sort(found);
    return found;
  }

 private:
  const SectionLibrary& LIBRARY;
  const StlSection& section_;
  std::vector<std::size_t> lengths_;  // places in the geometry, the depth first
};

void tellEarlyEnd(SectionLibrary& library) {
  // Clearing the flag as it is read makes the message appear once per library, however many
  // searches fail.
  if (!std::exchange(library.index->library.endsEarly, false)) return;
  say(asError, {"The section library ends within a section: it may be cut off.", "FILE NAME = {}"},
      finalFileName(library.UNIT));
}

void tellBadLine(const ParsedLibrary& library) {
  constexpr std::string_view line = "Error reading Intergraph STL section file";
  if (!library.reason.empty()) say(asError, library.reason);
  if (library.isUnreadable) return say(asError, {line, "Not able to read next line"});
  const std::string last = library.columns.empty() ? "" : library.columns.back().name;
  say(asError, {line, "Last section name translated $$$$$$$$$$$$$$$", "{}"}, last.substr(0, 15),
      trimmedBoth(library.badLine));
}

// 1 or -1, after a message.
int tellNotFound(const ParsedLibrary& library, std::string_view name, int geometryNumber) {
  // Columns before a bad line are indexed all the same, so the bad line becomes an error only when
  // a search finds nothing.
  if (library.isBad) {
    tellBadLine(library);
    return -1;
  }
  say(asHarmless,
      {"No matching section found on STL file, for section with",
       " IGEONO = $$$$$$$, and Section name $$$$$$$$$$$$"},
      geometryNumber, name.substr(0, 12));
  return 1;
}

}  // namespace

int PAPIVS(SectionLibrary& LIBRARY, std::string_view NAME, int GEOMETRYNUMBER, bool VERIFY,
           StlSection& SECTION, std::string& FOUNDNAME) {
  FOUNDNAME.clear();
  SectionIndex& index = indexOf(LIBRARY);
  std::vector<std::size_t> columns;
  if (const auto named = index.byName.find(upperCase(NAME)); named != index.byName.end())
    columns = {named->second};
  if (VERIFY) {
    const SoughtSection sought(LIBRARY, SECTION);
    if (NAME == "*") columns = sought.candidates(index);
    // Dropping the columns before the first that agrees leaves that one in front, or nothing when
    // none agrees. A given name offers at most one column; "*" replaces it by the candidates of
    // like type and depth.
    const auto first = std::ranges::find_if(columns, [&](std::size_t column) {
      return sought.agreesWith(sectionAt(LIBRARY, index, column));
    });
    columns.erase(columns.begin(), first);
  }
  if (columns.empty()) {
    tellEarlyEnd(LIBRARY);
    return tellNotFound(index.library, NAME, GEOMETRYNUMBER);
  }
  const StlSection& found = sectionAt(LIBRARY, index, columns.front());
  // When verifying, the model's section stays untouched and the caller learns just the library's
  // name for it.
  if (!VERIFY) SECTION = found;
  FOUNDNAME = found.name;
  return 0;
}

}  // namespace quandel
