/*
 * Turns load combination cards into rows of LCOMBLIST and group override cards into diameters in
 * GROUPLIST. Both readers take their cards from the lists in CONVERSIONRUN and return -1 at a card
 * that can't be read, while data they can't use is only reported. They rest on tables filled
 * earlier: a combination stores the number of a load case and an override walks the rows of a
 * group, so load cases and groups have to be read first.
 */
#include "converters/deck/reader/strucad/combination_cards.h"

#include <algorithm>
#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// The load case whose name is that number, else the one that has it; 0 when there is none.
int findLoadCase(const DeckModel& model, std::string_view field) {
  int number = 0;
  if (TXTOI4(field, number) != 0) return 0;
  // The name goes before the position. If the third load case is named 5, the field "5" gives 3;
  // if no case has that name, it gives 5, provided there are at least five load cases.
  const int named = model.LCNAMES.findJustified(LoadName::left(field));
  if (named != 0) return named;
  return number >= 1 && number <= model.LOADCASES.size() ? number : 0;
}

void nameSkipped(std::string_view field, std::string_view combination) {
  int number = 0;
  const bool isNumber = TXTOI4(field, number) == 0;
  nameLeftOut(Output::check, {"LoadCase " + std::string(field) + " in combination " +
                                  std::string(combination) + " not included,",
                              isNumber ? "there is no such load case."
                                       : "cannot handle alphanumeric load names in combinations."});
}

}  // namespace

int READS3DLCOMB(DeckModel& MODEL) {
  constexpr int mostCombinations = 2000;
  MODEL.LCOMBLIST = Table<LoadCombination>(mostCombinations);
  LoadNames names;  // cards of one name make one combination, whatever stands between them
  for (const std::string& card : CONVERSIONRUN.cards(lists::combinations)) {
    CardFields fields(card);
    const std::string name = padded(fields.text(8, 10), 3);
    int number = names.findJustified(name);
    if (number == 0) {
      number = MODEL.LCOMBLIST.add({});
      if (number == 0) {
        SACSMSG(messages::tooManyCombinations, MODEL.LCOMBLIST.limit());
        return -1;
      }
      // A place in names serves as the row in LCOMBLIST, so the two must grow together: one name
      // for each row added.
      names.add(name);
    }
    LoadCombination& combination = MODEL.LCOMBLIST(number);
    // Each card has six entries of ten columns. The one at column 11 has its factor in 11 to 17
    // and its load case in 19 to 20, or in 18 to 20 when column 18 is filled.
    for (int column = 11; column <= 61; column += 10) {
      const bool isGiven = !fields.isBlank(column, column + 6);
      // Factors are percentages: 75 is stored as 0.75 below, and a blank field counts as 100,
      // which gives 1.0.
      const float factor = isGiven ? fields.real(column, column + 6, 2) : 100.0F;
      const bool hasThreeDigits = !fields.isBlank(column + 7, column + 7);
      const std::string_view loadCase = fields.text(column + (hasThreeDigits ? 7 : 8), column + 9);
      if (isBlank(loadCase) && isGiven && factor != 0)
        nameLeftOut(Output::check, {"Warning: A factor has no load case:", card});
      if (isBlank(loadCase) || factor == 0) continue;
      const int found = findLoadCase(MODEL, loadCase);
      if (found == 0) {
        nameSkipped(loadCase, name);
      } else {
        combination.components.push_back({{}, found, factor / 100});
      }
    }
    if (fields.status() != ioSuccess) return unreadableCard(messages::badCombination, card, fields);
  }
  return 0;
}

int READS3DGRPOV(DeckModel& MODEL) {
  GroupLabel last;
  int count = 0;  // cards of this label, one for each segment of the group
  for (const std::string& card : CONVERSIONRUN.cards(lists::groupOverrides)) {
    CardFields fields(card);
    const GroupLabel label = fields.text(16, 18);
    const float area = fields.real(34, 40, 1);
    const float first = fields.real(41, 46, 2), second = fields.real(47, 52, 2);
    if (fields.status() != ioSuccess)
      return unreadableCard(messages::badGroupOverride, card, fields);
    if (!fields.isBlank(19, 33) || !fields.isBlank(53, 77)) {
      nameLeftOut(Output::check,
                  {" Warning: Unprocessed data on the GRPOV cards", card.substr(0, 80)});
    }
    // Only neighbouring cards count up: the labels A, A, B, A give 1, 2, 1, 1, so the last card
    // changes the first segment of A again.
    count = count > 0 && label == last ? count + 1 : 1;
    last = label;
    int row = MODEL.GROUPLIST.find(label);
    if (row == 0) {
      sayLeftOut(messages::groupOfOverrideNotFound, 0, padded(label.view(), 8));
      continue;
    }
    // The first card stays on the row that was found and the third moves on two rows. Row 0 means
    // that the group has no more segments.
    for (int segment = 1; segment < count && row != 0; ++segment) row = MODEL.GROUPLIST.next(row);
    if (row == 0) {
      nameLeftOut(Output::check, {"Warning: More GRPOV cards than segments of the GRUP:", card});
      continue;
    }
    if (first > 0 && second > 0 && first != second) {
      nameLeftOut(Output::check,
                  {"Warning: GRPOV gives two different sizes to waves (columns 41 to "
                   "52). The larger one holds for both:",
                   card});
    }
    constexpr float pi = 3.1415927F;
    // The diameter of a full circle with this area, from area = pi * d * d / 4: an area of 3.1416
    // gives 2. A negative area counts as 0, since the square root of a negative number would be
    // NaN.
    const float equivalent = std::sqrt(4 * std::max(area, 0.0F) / pi);
    MODEL.GROUPLIST(row).diameter = std::max({equivalent, first, second}) * MODEL.units.size;
  }
  return 0;
}

}  // namespace quandel::deck
