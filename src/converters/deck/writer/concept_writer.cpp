/*
 * Writes the members as concepts: each chain of segments becomes one named concept, with records
 * that tie every segment to its beam element and, if a segment has code-check data, with one set
 * of properties. The writer starts at each member that is a first segment and follows nextSegment
 * from there. Inner tubes have to be linked into such chains first, which changes the model.
 * Concepts and segments share one run of numbers: a concept with 2 segments takes 1 to 3, and the
 * next one starts at 4.
 */
#include "converters/deck/writer/concept_writer.h"

#include <algorithm>
#include <span>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/code_check_properties.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/member_section.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr std::size_t mostSegments = 50;

class ConceptWriter {
 public:
  explicit ConceptWriter(DeckModel& model) : model_(model) {}

  int writeAll() {
    for (int member = 1; member <= model_.MEMBERLIST.size(); ++member) {
      // Later segments are reached through the first one of their chain.
      if (model_.MEMBERLIST(member).segment != 1) continue;
      if (isInnerTube(member) && !linkInnerTubes(member)) return -1;
      if (write(member) != 0) return -1;
    }
    return 0;
  }

 private:
  bool isInnerTube(int member) const { return member > model_.NMEMBWRITE; }

  // Returns false so that a caller can give the message and fail in one statement.
  static bool refuse() {
    SACSMSG(messages::tooManySegments, mostSegments);
    return false;
  }

  // The segments of an inner tube follow it, with the same ends.
  bool linkInnerTubes(int first) {
    // Each row goes to the place of its segment number, so the rows may come in any order; a 0
    // marks a number that does not occur.
    std::array<int, mostSegments> chain{first};
    for (int row = first + 1; row <= model_.MEMBERLIST.size(); ++row) {
      const Member& member = model_.MEMBERLIST(row);
      // Rows of other members may lie in between and are passed over.
      if (member.deckEnd != model_.MEMBERLIST(first).deckEnd) continue;
      if (member.segment == 1) break;  // a parallel member's
      if (member.segment < 1 || member.segment > static_cast<int>(mostSegments)) return refuse();
      chain[member.segment - 1] = row;
    }
    int last = first;
    // Gaps are skipped: segments 1, 2 and 4 in rows 8, 10 and 9 are linked as 8, 10, 9, and the
    // last one gets -1.
    for (const int row : std::span(chain).subspan(1)) {
      if (row == 0) continue;
      model_.MEMBERLIST(last).nextSegment = row;
      last = row;
    }
    model_.MEMBERLIST(last).nextSegment = -1;
    return true;
  }

  std::string nameOf(int member) const {
    if (CONVERSIONRUN.CONCEPTWOPT == 0) return "Bm" + std::to_string(member);
    std::string name = "Bm";
    for (const int joint : model_.MEMBERLIST(member).deckEnd) {
      name += "_" + std::string(model_.JOINTLIST(joint).name.left().trimmed());
    }
    // An inner tube has the same joints as the member around it, and only the ending keeps their
    // names apart.
    return isInnerTube(member) ? name + "_I" : name;
  }

  int write(int first) {
    std::vector<int> segments;
    for (int row = first; row > 0; row = model_.MEMBERLIST(row).nextSegment) {
      // The limit also stops a chain that leads back into itself. As refuse() returns false, the
      // result is -1.
      if (segments.size() == mostSegments) return refuse() ? 0 : -1;
      segments.push_back(row);
    }
    const int count = segments.size(), number = next_;
    next_ += count + 1;
    putNamed("TDSCONC", number, nameOf(first), 20, 5);
    fem::SCONCEPT member{.number = number};
    for (int s = 1; s <= count; ++s) member.segments.push_back(number + s);
    putCounted(member);
    bool isTubular = false;
    int checked = 0;  // the first segment with code-check data
    GroupLengths lengths{};
    for (int s = 1; s <= count; ++s) {
      const int element = segments[s - 1];
      int section = 0, group = 0;
      if (FINDMEMSECT(model_, element, section, group) != 0) return -1;
      const SectionName kind = kindOf(section);
      const bool isCone = kind == "CON";
      // One tubular segment makes the whole member tubular. A cone counts as such only outside of
      // inner tubes.
      isTubular |= kind == "TUB" || kind == "DTB" || (isCone && !isInnerTube(element));
      putCounted(fem::SCONCEPT{.number = number + s,
                               .kind = fem::SCONCEPT::segment,
                               .form = isCone ? fem::SCONCEPT::cone : fem::SCONCEPT::usual,
                               .parent = number});
      putCounted(fem::SCONMESH{.number = number + s, .element = element});
      // NEEDCODECHK must stand first in the condition: it has to run for every segment to collect
      // the lengths of its group, even when the first segment with data is already known.
      if (NEEDCODECHK(model_, element, lengths) && checked == 0) checked = element;
    }
    if (checked == 0) return 0;
    // The properties take the number of the concept, so no second count is needed.
    putCounted(fem::SCONPLIS{.number = number, .properties = number});
    putCounted(fem::SPROSELE{.number = number, .properties = number});
    WRITSPROCODE(model_, number, checked, isTubular, lengths);
    return 0;
  }

  // Inner tubes have numbers behind those of the sections.
  SectionName kindOf(int section) const {
    // With 10 sections, number 12 has the kind of section 2. A number outside both ranges gives a
    // blank kind, which is neither a tube nor a cone.
    const int count = model_.SECTIONLIST.size();
    if (section > count) section -= count;
    return section >= 1 && section <= count ? model_.SECTIONLIST(section).kind : SectionName();
  }

  DeckModel& model_;
  int next_ = 1;  // concept number
};

}  // namespace

int WRITCONCEPT(DeckModel& MODEL) { return ConceptWriter(MODEL).writeAll(); }

}  // namespace quandel::deck
