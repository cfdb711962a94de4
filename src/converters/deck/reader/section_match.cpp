/*
 * Converts a section to mm and finds unused names for the sections of segments. The two functions
 * share no state.
 */
#include "converters/deck/reader/section_match.h"

#include <string>
#include <string_view>

namespace quandel::deck {

void settleSection(Section& section, float unit) {
  const auto& size = section.dimension;
  if (section.kind == "TUB" && size[2] > 0 && size[3] > 0) section.kind = "GRTUB";
  const float square = unit * unit;
  for (int i = 0; i < 6; ++i) {
    // A PRI has areas in its last three sizes: with a unit of 10, 5.0 becomes 500 and not 50.
    const bool isShearArea = section.kind == "PRI" && i >= 3;
    section.dimension[i] *= isShearArea ? square : unit;
  }
  section.area *= square;
  for (float* value : {&section.torsionConstant, &section.inertiaY, &section.inertiaZ}) {
    *value *= square * square;
  }
}

SectionName freeSectionName(const DeckModel& model, char first, int segment,
                            const GroupLabel& label) {
  constexpr std::string_view digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  constexpr int base = 36;
  const bool hasDigit = segment < base;
  std::string suffix{'_', digits[hasDigit ? segment : 0], '_'};
  // Segment 2 first tries "_2_" and, if that name is taken, goes on with "001", "002". From
  // segment 36 on there is no single digit left, so the counter starts at the segment itself: 36
  // gives "010".
  for (int counter = hasDigit ? 0 : segment;; ++counter) {
    if (counter > 0) {
      suffix = {digits[counter / base / base % base], digits[counter / base % base],
                digits[counter % base]};
    }
    const SectionName name = first + suffix + label.text();
    if (model.SECTIONLIST.find(name) == 0) return name;
  }
}

}  // namespace quandel::deck
