/*
 * Connects sections and materials with the properties that use them, through the sorted uses in
 * PropertyIds. On writing, writeForUsers has one packet written for each identifier and then sets
 * it to 0; whatever is still set has no packet, and tellUnwrittenProperties counts it, so that
 * count must come after the records are written. Two further functions report what is lost about
 * beam sections with shapes, looking only at sections in use. On reading, completeReferences puts
 * material and section into the stored references of an element.
 */
#include "converters/neutral/property_users.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <vector>

#include "converters/neutral/read_state.h"
#include "converters/neutral/section_shapes.h"
#include "converters/neutral/write_state.h"
#include "converters/section_comparison.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

// Which elements the records of springs, dampers and masses are for: their material numbers may be
// the same.
bool isFor(std::string_view datatype, int type) {
  constexpr std::pair<std::string_view, int> types[] = {
      {"MGMASS", 11}, {"MGLMASS", 12}, {"MGLDAMP", 13}, {"MAXSPR", 16},
      {"MAXDMP", 17}, {"MGSPRNG", 18}, {"MGDAMP", 19},  {"MSHGLSP", 40}};
  // Both halves of the pair must match: MAXSPR is for type 16 only, so MAXSPR with 17 is false, as
  // is a datatype that is not in the table.
  return std::ranges::find(types, std::pair{datatype, type}) != std::end(types);
}

void tellWritten(const PropertySource& source, const PropertyUse& use) {
  // For beams and shells the number is that of the section, and the material comes from the use.
  // For the other two kinds the number is the material itself.
  const auto& [datatype, kind, number] = source;
  switch (kind) {
    case beamProperty:
      return say(asText,
                 "Prop. ID $$$$$ : Beam section    ($$$$$$$) id $$$$$$$$, material $$$$$$$$",
                 use.identifier, datatype, number, use.material);
    case shellProperty:
      return say(asText,
                 "Prop. ID $$$$$ : Shell thickness ($$$$$$$) id $$$$$$$$, material $$$$$$$$",
                 use.identifier, datatype, number, use.material);
    case solidProperty:
      return say(asText, "Prop. ID $$$$$ : Solid material  ($$$$$$$) id $$$$$$$$", use.identifier,
                 datatype, number);
    case matrixProperty:
      return say(asText, "Prop. ID $$$$$ : Matrix material ($$$$$$$) id $$$$$$$$", use.identifier,
                 datatype, number);
  }
}

// It explains nothing when the command fails.
void tellUnused(const PropertySource& source, PropertyIds& properties) {
  switch (source.kind) {
    case solidProperty:
      return say(asNote,
                 {"Material number $$$$$$$ is not in use from solid elements,",
                  "but may be used from beam or shell elements"},
                 source.number);
    case matrixProperty:
      return say(asNote, "Material number $$$$$$$ is not in use from explicit elements",
                 source.number);
    default:
      // Sections are only collected here and told together in tellUnwrittenProperties. As this is
      // a set, a number unused both as a beam and as a shell section counts once.
      properties.unusedSections.insert(source.number);
  }
}

// The key of a section or material; one that nothing has for a number below 1.
std::int64_t keyOf(PropertyKind kind, int number) { return number >= 1 ? kind + number : -1; }

}  // namespace

int writeForUsers(WriteState& state, const PropertySource& source,
                  const std::function<int(const PropertyUse&)>& write) {
  bool isUsed = false;
  int written = 0;
  // Uses of one identifier are neighbours in this span, so comparing with the last one written is
  // enough. Four beams with identifiers 1, 2, 2 and 3 lead to three calls of write.
  for (PropertyUse& use : state.properties.withKey(keyOf(source.kind, source.number))) {
    // Materials of different datatypes can share a key. For MAXSPR 5 a damper of type 17 with
    // material 5 is passed over and keeps its identifier for MAXDMP 5.
    if (source.kind == matrixProperty && !isFor(source.datatype, use.type)) continue;
    // Set before the identifier is looked at, so a section whose packets an earlier call wrote
    // still counts as used.
    isUsed = true;
    if (use.identifier != 0 && use.identifier != written) {
      if (const int status = write(use); status != 0) return status;
      tellWritten(source, use);
      written = use.identifier;
    }
    // Comes after write and tellWritten, which both get the use with its identifier. If write
    // fails, the identifier stays set and the property counts as unwritten.
    use.identifier = 0;
  }
  if (!isUsed) tellUnused(source, state.properties);
  return 0;
}

void tellUnwrittenProperties(WriteState& state) {
  const std::set<int>& unused = state.properties.unusedSections;
  if (unused.size() == 1) say(asNote, "Section number $$$$$$$ is not in use", *unused.begin());
  // The set is ordered, so the smallest number is named: 3, 5 and 9 give section 3 and 2 others.
  if (unused.size() > 1)
    say(asNote, "Section number $$$$$$$ is not in use, nor are {} others", *unused.begin(),
        unused.size() - 1);
  if (state.properties.isMeshAlone) return;
  int count = 0, before = 0;
  for (const PropertyUse& use : state.properties.inOrder) {
    // Counts properties, not elements: identifiers left as 0, 0, 2, 2, 3 give 2.
    if (use.identifier != 0 && use.identifier != before) ++count;
    before = use.identifier;
  }
  if (count == 0) return;
  say(asLost(0), "$$$$$$$$ properties in use have no packet in the file", count);
  state.leaveOut("properties", count);
}

int tellPropertiesBesideShapes(WriteState& state, std::span<const std::string_view> shapes) {
  std::unordered_map<int, SectionProperties> ofShapes;
  for (const std::string_view record : shapes) {
    // Each name in shapes must be one that sectionShape knows, as its result is dereferenced.
    const SectionShape& shape = *sectionShape(record);
    const int status = state.forEachRecord(record, [&](const Record& section) {
      const int number = section.integer(2);
      if (state.properties.withKey(keyOf(beamProperty, number)).empty()) return 0;
      const std::span<const float> fields = sectionFields(section);
      std::vector<float> values(fields.begin(), fields.end());
      // Only lengthens: missing values at the end become 0, while a record with more values than
      // the shape needs keeps them. completeWall and derivedProperties then find at least
      // shape.values entries.
      values.resize(std::max(values.size(), shape.values));
      completeWall(record, values);
      // If a section number comes up again, emplace keeps the properties of the first shape.
      ofShapes.emplace(number, derivedProperties(shape, values));
      return 0;
    });
    if (status != 0) return status;
  }
  if (ofShapes.empty()) return 0;
  return state.forEach<GBEAMG>([&](const GBEAMG& general) {
    const auto shape = ofShapes.find(general.number);
    if (shape == ofShapes.end()) return 0;
    std::string name;
    std::vector<std::string> lines;
    bool isNamed = false;
    const int status = state.fetchText("TDSECT", {general.number}, name, lines, isNamed);
    // The first derived property is left out, so the comparison of general.properties begins with
    // the second.
    if (tellOtherProperties(general.number, isNamed ? name : "", general.properties,
                            std::span(shape->second).subspan(1)))
      state.leaveOut("general properties beside shapes");
    return status;
  });
}

int tellShapesLeftOut(WriteState& state, std::initializer_list<std::string_view> groups) {
  for (const std::string_view group : groups) {
    int used = 0;
    const int status = state.forEachRecord(group, [&](const Record& section) {
      // Counts sections that at least one beam or truss refers to, not the elements. A group
      // without any is passed over silently.
      if (!state.properties.withKey(keyOf(beamProperty, section.integer(2))).empty()) ++used;
      return 0;
    });
    if (status != 0) return status;
    if (used == 0) continue;
    say(asLost(0), "$$$$$$$$ sections are not told by their shape: $$$$$$$$", group, used);
    state.leaveOut("shapes of beam sections", used);
  }
  return 0;
}

int completeReferences(ReadState& state, int element, int material, int section,
                       GELREF1& references) {
  int nodes = 0;
  // The type must already be in state.elements, whose index is the internal number less 1. If no
  // node count can be had for it, the record is fetched with 0 nodes.
  if (ELTNND(state.elements[element - 1].type, nodes) != 0) nodes = 0;
  const auto size = static_cast<std::size_t>(std::max(nodes, 0));
  if (const int status = state.fetch({element}, size, references); status != 0) return status;
  // Only these two fields change; the rest of the record goes back as it was fetched. The caller's
  // references hold the changed record afterwards.
  references.material = material;
  references.section.common = section;
  return state.rewrite({element}, references);
}

}  // namespace quandel
