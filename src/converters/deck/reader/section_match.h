// section_match.h: sections by their size, without going through all of them.
#pragma once
#include <cmath>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Finds rows of SECTIONLIST by their first two dimensions. Rows added meanwhile are found, too.
class SectionsBySize {
 public:
  explicit SectionsBySize(DeckModel& model)
      : sections_(model.SECTIONLIST), sizes_(model.SECTIONSIZES) {}

  // The first section for which `fits` holds, among those whose first two dimensions lie within
  // 0.1 mm of these; 0: none.
  template <class Fits>
  int find(float first, float second, Fits fits) {
    while (sizes_.known < sections_.size()) {
      const auto& dimension = sections_(++sizes_.known).dimension;
      sizes_.rows.add(dimension[0], dimension[1], sizes_.known);
    }
    return sizes_.rows.find(first, second, [&](int row) { return fits(sections_(row)); });
  }
  // The first tube of this diameter and wall thickness, within 0.05 mm; 0: none.
  int findTube(float diameter, float thickness) {
    return find(diameter, thickness, [&](const Section& section) {
      constexpr float tolerance = 0.05F;
      return section.kind == "TUB" && section.area == 0 &&
             std::abs(section.dimension[0] - diameter) < tolerance &&
             std::abs(section.dimension[1] - thickness) < tolerance;
    });
  }

 private:
  const NamedTable<Section, &Section::name>& sections_;
  SectionSizes& sizes_;
};

// What a SECT card has, in `unit`, becomes mm. A tube with an inner tube gets its own kind.
void settleSection(Section& section, float unit);

// A name for the section that a segment of a group gets: "G_2_LG1" for segment 2 of LG1. Three
// characters count further segments, and stand for a name that is taken.
SectionName freeSectionName(const DeckModel& model, char first, int segment,
                            const GroupLabel& label);

}  // namespace quandel::deck
