/*
 * Turns the SECT cards of a deck into rows of SECTIONLIST. READSECT takes one card at a time: it
 * parses the card in deck units, checks the name, converts to mm with settleSection, names what
 * the model cannot hold, and only then adds the row. The order counts: nameWhatIsLost relies on
 * the kind that settleSection has set, and looks up the name while the card's own row is not yet
 * in the list. Blank cards and unsupported kinds are passed over, while an unreadable number or a
 * full table ends the reading.
 */
#include "converters/deck/reader/sacs/section_reader.h"

#include <algorithm>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/section_match.h"
#include "converters/deck/run_state.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

constexpr std::string_view supportedKinds[] = {"TUB", "CON", "WF",  "WFC", "PLG", "BOX",
                                               "PRI", "CHL", "ANG", "TEE", "PGU", "DTB"};

void checkName(const SectionName& name) {
  const std::string named = "SECT " + name.text();
  if (HASSPECCHR(name.view())) SACSMSG(messages::specialCharacters, 0, named);
  if (STARTDIGIT(name.view())) SACSMSG(messages::startsWithDigit, 0, named);
}

// The values of the card, in the units of the deck.
Section sectionOf(CardFields& card) {
  Section section{.name = SectionName::left(card.text(6, 12)),
                  .kind = SectionName::left(upperCase(card.text(16, 18)))};
  auto& size = section.dimension;
  // The six fields follow each other without a gap from column 50 to 80, and their meaning depends
  // on the kind.
  size = {card.real(50, 55), card.real(56, 60), card.real(61, 66),
          card.real(67, 71), card.real(72, 76), card.real(77, 80)};
  if (section.kind != "ANG") {  // it has no values of its own
    section.area = card.real(19, 24);
    section.torsionConstant = card.real(25, 32);
    section.inertiaY = card.real(33, 40);
    section.inertiaZ = card.real(41, 48);
  }
  return section;
}

void nameWhatIsLost(const DeckModel& model, const Section& section) {
  const std::string name = section.name.text();
  if (section.kind == "DTB") {
    sayLeftOut(messages::dentedTube, 0, "SECT " + name);
  }
  const auto& [top, topThickness, inner, innerWall, bottom, bottomThickness] = section.dimension;
  // settleSection has already made a GRTUB of a tube with both inner values, so a TUB with one of
  // them here lacks the other, such as 400 and 0.
  if (section.kind == "TUB" && (inner != 0 || innerWall != 0)) {
    nameLeftOut(Output::check, {"Warning: The inner tube of SECT " + name +
                                "lacks its diameter or its wall. It is not converted."});
  }
  if (section.kind == "PGU" && (top != bottom || topThickness != bottomThickness)) {
    nameLeftOut(Output::log, {"Warning: The joints at beams of SECT " + name +
                              "lie halfway between its flanges in SACS. In the model they lie at "
                              "its neutral axis."});
  }
  // Rows count from 1 and 0 means not found. The repeated section is still added after this
  // warning.
  if (!section.name.blank() && model.SECTIONLIST.find(section.name) != 0) {
    nameLeftOut(Output::check, {"Warning: SECT " + name +
                                " is defined again. Its members have the first definition."});
  }
}

}  // namespace

int READSECT(DeckModel& MODEL) {
  for (const std::string& card : dataCards(lists::sections)) {
    CardFields fields(card);
    if (fields.isBlank(6, 80)) continue;
    const std::string kind = upperCase(trimmedBoth(fields.text(16, 18)));
    // The kind was trimmed and put in capitals before, so that "wf " on a card equals "WF" here.
    if (std::ranges::find(supportedKinds, kind) == std::end(supportedKinds)) {
      nameLeftOut(Output::check, {"Warning: Kind of section not converted:", card});
      continue;
    }
    Section section = sectionOf(fields);
    // One test after sectionOf covers all its numbers, and it comes before a half-read section can
    // reach the table.
    if (fields.status() != ioSuccess) return unreadableCard(messages::badSection, card, fields);
    checkName(section.name);
    settleSection(section, MODEL.units.size);
    nameWhatIsLost(MODEL, section);
    if (MODEL.SECTIONLIST.add(section) == 0) {
      return tableFull("sections", MODEL.SECTIONLIST.limit(), messages::badSection);
    }
  }
  return 0;
}

}  // namespace quandel::deck
