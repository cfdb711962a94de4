/*
 * Translates group 11 of an old result file, the cross-sections of beams, into a GBEAMG record
 * with the general properties and, where the type has one, a record of the shape. RESF11 cuts the
 * group into sections and picks the table entry by the section type; storeSection then builds the
 * records from the words. What the model has brought goes first: with GBEAMG records present the
 * whole group is skipped, and a shape already there is not stored again.
 */
#include <algorithm>
#include <iterator>
#include <set>
#include <string>
#include <vector>

#include "database/results/read_in_sequence.h"
#include "foundation/messages/message_library.h"
#include "kiftool/whole_record.h"
#include "operations/translate/translators.h"

namespace quandel {
namespace {

// How a section record is made behind its geometry number: 1 to 8 the type's own values, or:
enum Field : signed char { none = 0, factorOne = -1, zero = -2, innerDiameter = -3 };

// The type itself is the index into the table, so the order of its rows must not change. ownValues
// is how many values the old file must give; fields tells where they go in the new record. Places
// not listed are 0, that is `none`, and end the list.
struct SectionRecord {
  std::string_view name;
  int ownValues;
  signed char fields[11];
};
// By the section type of the old file. Every section has a GBEAMG record beside.
constexpr SectionRecord sectionRecords[] = {
    {"", 0, {}},
    {"GPIPE", 2, {innerDiameter, 1, 2, factorOne, factorOne}},
    {"GIORH", 6, {1, 2, 3, 4, 5, 6, factorOne, factorOne}},
    {"GUSYI", 8, {1, 2, 3, 4, 5, 6, 7, 8, factorOne, factorOne}},
    {"GBARM", 3, {1, 2, 3, factorOne, factorOne}},
    {"GCHAN", 5, {1, 2, 3, 4, factorOne, factorOne, zero, 5}},
    {"GBOX", 5, {1, 2, 3, 4, 5, factorOne, factorOne}},
    {"GTONP", 6, {1, 2, 3, 4, 5, 6, factorOne, factorOne}},
    {"GDOBO", 5, {1, 2, 3, 4, 5, factorOne, factorOne}},
    {"GLSEC", 5, {1, 2, 3, 4, factorOne, factorOne, 5}},
    {"GIORHR", 8, {1, 2, 3, 4, 5, 6, factorOne, factorOne, 7, 8}},
    {"GCHANR", 6, {1, 2, 3, 4, factorOne, factorOne, zero, 5, 6}},
    {"GLSECR", 6, {1, 2, 3, 4, factorOne, factorOne, 5, 6}},
};

// Words of a section in front of its own values: geometry number, one without use, type, and twelve
// general properties.
constexpr std::ptrdiff_t propertiesAt = 3, ownValuesAt = 15;

// The sections whose shape the model Interface File has brought.
std::set<int> sectionsWithShape() {
  // Collects geometry numbers over the shape records of all types, since a number stands for one
  // section whatever its shape. The number is at place 1, where storeSection() puts it too.
  std::set<int> sections;
  for (const SectionRecord& shape : sectionRecords) {
    std::string name(shape.name);
    if (name.empty() || SFIR73(name, 0) != 0) continue;
    std::vector<float> record;
    for (int length = 0; readWhole(baseReading, name, record, length).status == 0;)
      sections.insert(nearestInteger(record[1]));
  }
  return sections;
}

// Needs a section of at least 15 words plus the type's own values, which RESF11 checks before the
// call.
void storeSection(Translation& translation, const SectionRecord& shape,
                  const std::vector<float>& section, const std::set<int>& withShape) {
  const float geometry = section[0];
  GBEAMG general{.number = nearestInteger(geometry)};  // the old file has no first moments
  std::copy(section.begin() + propertiesAt, section.begin() + ownValuesAt,
            general.properties.begin());
  translation.store(general);
  if (shape.name.empty() || withShape.contains(nearestInteger(geometry))) return;

  // Counts from 1 like the table: own(1) is section[15].
  const auto own = [&](int value) { return section[ownValuesAt - 1 + value]; };
  std::vector<float> record = {0, geometry};
  // A GPIPE with the values 100 and 5 gets 100 - 2 * 5 = 90 as its inner diameter, and the record
  // goes on behind the geometry number with 90, 100, 5, 1, 1.
  for (const signed char field : shape.fields) {
    if (field == none) break;
    record.push_back(field == factorOne       ? 1.0F
                     : field == zero          ? 0.0F
                     : field == innerDiameter ? own(1) - 2 * own(2)
                                              : own(field));
  }
  translation.store(shape.name, std::move(record));
}

}  // namespace

int RESF11(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 11);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  if (TRANSLATION.hasRecords("GBEAMG")) return words.skipRest("IS IGNORED.");
  const int count = words.count(1);
  if (count == 0) return words.end("IS EMPTY.");

  // Gathered before the first section is stored, so it holds shapes of the model alone.
  const std::set<int> withShape = sectionsWithShape();
  std::vector<float> section;
  for (int i = 0; i < count && words; ++i) {
    section.clear();
    const int wordCount = words.integer();
    // The count includes itself: a GPIPE has 15 + 2 = 17 words behind a count of 18.
    words.append(section, std::int64_t{wordCount} - 1);
    if (!words) break;
    // A section too short to have a type counts as type 0 and is then refused below for its
    // length.
    const int type = section.size() > 2 ? nearestInteger(section[2]) : 0;
    if (type < 0 || type >= std::ssize(sectionRecords)) {
      say(asLost(1),
          {"UNKNOWN BEAM CROSS-SECTION TYPE NO: $$$$$$ ENCOUNTERED.", "SECTION DATA IGNORED."},
          type);
      // Only this section is lost. Its words have all been read, so the next one starts at the
      // right place.
      continue;
    }
    const SectionRecord& shape = sectionRecords[type];
    if (std::ssize(section) < ownValuesAt + shape.ownValues)
      return words.refuse("SECTION " + std::to_string(i + 1) + " HAS TOO FEW WORDS.");
    storeSection(TRANSLATION, shape, section, withShape);
  }
  return words.end("IS TRANSLATED.");
}

}  // namespace quandel
