/*
 * Prepares load cases, counts and member data for later steps of the conversion. COUNTLOADS first
 * changes the deck in CONVERSIONRUN itself, giving names to load cases without one and separating
 * equal ones, and only then counts, so that LCNAMES has the final names. The other counts come
 * from the lines of the deck or from the load cases of the model. GRPOVTOMEM and PRIDIAM work on
 * the member rows and need their groups, and GRPOVTOMEM also needs the chains of segments.
 */
#include "converters/deck/reader/sacs/pre_passes.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/load_case_names.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// A distributed load may be divided among the segments of its member.
int weightOf(const std::string& line) {
  // Each one counts as 5 loads, so the sum is an estimate: three distributed loads and two others
  // give 17.
  constexpr int distributedLoad = 5;
  const CardFields card(line);
  const bool isDistributed =
      equalIgnoringCase(card.text(61, 64), "GLOB") && equalIgnoringCase(card.text(66, 69), "UNIF");
  return isDistributed ? distributedLoad : 1;
}

// Gives load cases without a name the one behind that of the case before. A wave that stands in all
// positions has a name for each.
void nameLoadCases() {
  LoadName name;
  int positions = 1;
  for (std::string& line : CONVERSIONRUN.deck) {
    if (endsDeck(line)) break;
    CardFields card(line);
    // The number of positions moves the next name on: behind load case 1 with 4 positions comes 5.
    // At least 1 is taken, so that the name does move.
    if (cardKey(line) == "WAVE" && equalIgnoringCase(card.text(69, 70), "AL")) {
      positions = std::max(card.integer(67, 68), 1);
    }
    if (!isLoadCase(line)) continue;
    if (nameOfCase(line).blank()) {
      // If nextName finds none, the name is blank, and the next case without a name starts at 1
      // again. A repetition that results is left to separateNames.
      name = name.blank() ? LoadName("   1") : nextName(name, positions);
      renameCase(line, name);
      if (name.blank()) {
        nameLeftOut(Output::log, {"Warning: LOADCN without a name, and none follows on that of the "
                                  "load case before:",
                                  line});
      }
    } else {
      name = nameOfCase(line);
    }
    // The positions belong to one load case and must not move the name after the next.
    positions = 1;
  }
}

// Combinations, the model and the script know load cases by their names alone. Where a joined deck
// has one twice, the later load case gets another name: DEAB behind DEAD, 1B behind 1.
void separateNames() {
  // A new name must not meet one further down the deck either, so all is filled before the first
  // change. The other list, met, has only the names up to the present line.
  LoadNames all, met;
  const auto lines =
      std::span(CONVERSIONRUN.deck)
          .first(std::ranges::find_if(CONVERSIONRUN.deck, endsDeck) - CONVERSIONRUN.deck.begin());
  for (const std::string& line : lines) {
    if (isLoadCase(line)) all.add(nameOfCase(line));
  }
  for (std::string& line : lines) {
    if (!isLoadCase(line)) continue;
    const LoadName name = nameOfCase(line);
    // Blank names are not compared, so several load cases may be without one.
    const int first = name.blank() ? 0 : met.findJustified(name);
    met.add(name);
    if (first == 0) continue;
    const std::string stem(name.left().trimmed().substr(0, 3));  // room for a letter
    for (const char letter : std::string_view("BCDEFGHIJKLMNOPQRSTUVWXYZ")) {
      const LoadName other = LoadName::right(stem + letter);
      if (all.findJustified(other) != 0) continue;
      nameLeftOut(
          Output::log,
          {"Warning: LOADCN has the name of load case " + std::string(name.left().trimmed()) +
               ", which combinations have. It is " + std::string(other.left().trimmed()) + " now:",
           line});
      // The next repetition then takes another letter: three load cases named 1 become 1, 1B and
      // 1C. The warning comes before the change, so it shows the line with its old name.
      all.add(other);
      renameCase(line, other);
      break;
    }
  }
}

}  // namespace

int COUNTLOADS(DeckModel& MODEL) {
  int& mostOfOneCase = CONVERSIONRUN.NLDEST;
  CONVERSIONRUN.NLCEST = mostOfOneCase = 0;
  nameLoadCases();
  separateNames();
  // The case of the last load that was counted, against the case being read: when they differ, the
  // sum is complete.
  LoadName name, countedName;
  int sum = 0;
  const auto closeCase = [&] {
    mostOfOneCase = std::max(mostOfOneCase, sum);
    sum = 0;
  };
  for (const std::string& line : CONVERSIONRUN.deck) {
    if (endsDeck(line)) break;
    const std::string key = cardKey(line);
    if (isPassedOver(line) || key == "CURR" || key == "WAVE" || key == "DEAD") continue;
    if (isLoadCase(line)) {
      name = nameOfCase(line);
      // Tested before the name is added, so LCNAMES does not grow beyond the limit.
      if (CONVERSIONRUN.NLCEST == mostLoadCases) {
        SACSMSG(messages::tooManyLoadCases, mostLoadCases);
        return -1;
      }
      CONVERSIONRUN.NLCEST = MODEL.LCNAMES.add(name);
    } else if (isLoadLine(line)) {
      sum += weightOf(line);
      countedName = name;
      continue;
    }
    // Other lines between the loads of one case do not close it, as the name is still the same.
    if (countedName != name) closeCase();
  }
  // No line follows the last load case to close it.
  closeCase();
  // The product is formed in 64 bits because it may not fit an int. Beyond the limit the estimate
  // is cut and the conversion goes on: 2000 cases with 2001 loads become 2000 loads each. NLCEST
  // is not 0 here, or the product would be 0.
  if (static_cast<std::int64_t>(CONVERSIONRUN.NLCEST) * mostOfOneCase > mostLoads) {
    SACSMSG(messages::tooManyLoads, mostLoads);
    mostOfOneCase = mostLoads / CONVERSIONRUN.NLCEST;
  }
  return 0;
}

int COUNTGRUP() {
  const auto isGroup = [](const std::string& line) {
    return cardKey(line) == "GRUP" && !isHeadLine(line);
  };
  return static_cast<int>(std::ranges::count_if(CONVERSIONRUN.deck, isGroup));
}

void DEADOPTCNT(DeckModel& MODEL) {
  MODEL.NDEADRA = MODEL.NDEADM = 0;
  for (const LoadCase& loadCase : MODEL.LOADCASES) {
    if (!loadCase.dead.given) continue;
    const std::string_view method = trimmedBoth(loadCase.dead.buoyancyMethod.view());
    // A blank method counts as M. The two counts are independent, and a case with another method
    // may be in neither.
    if (method.empty() || method == "M") ++MODEL.NDEADM;
    if (loadCase.dead.isRational()) ++MODEL.NDEADRA;
  }
}

void DEADBMLCNT(DeckModel& MODEL) {
  MODEL.NDEADBML = MODEL.NDEADOTH = 0;
  for (const LoadCase& loadCase : MODEL.LOADCASES) {
    if (!loadCase.dead.given) continue;
    // Each case with a DEAD card is in exactly one of the two counts.
    ++(loadCase.dead.hasBelowMudline() ? MODEL.NDEADBML : MODEL.NDEADOTH);
  }
}

int GRPOVTOMEM(DeckModel& MODEL) {
  if (MODEL.GRPDIRCOEF.rows() == 0) return 0;
  const int count = MODEL.MEMBERLIST.size();
  for (int first = 1; first <= count; ++first) {
    // Later segments are reached through the chain of their first one.
    if (MODEL.MEMBERLIST(first).segment != 1) continue;
    int steps = 0;
    for (int row = first; row != -1; row = MODEL.MEMBERLIST(row).nextSegment) {
      // The row is tested before it is used as an index. More steps than there are members mean
      // that the chain runs in a circle, which would otherwise never end.
      if (row < 1 || row > count || ++steps > count) {
        say(asError, "Broken chain of segments at member {}", first);
        return -1;
      }
      const int group = groupRow(MODEL, MODEL.MEMBERLIST(row));
      if (group != 0) MODEL.MEMDIRCOEF.share(row, MODEL.GRPDIRCOEF, group);
    }
  }
  return 0;
}

void PRIDIAM(DeckModel& MODEL) {
  for (Member& member : MODEL.MEMBERLIST) {
    const int row = groupRow(MODEL, member);
    if (row == 0 || MODEL.GROUPLIST(row).section.blank()) continue;
    const int found = MODEL.SECTIONLIST.find(MODEL.GROUPLIST(row).section);
    if (found == 0) continue;
    const Section& section = MODEL.SECTIONLIST(found);
    // A section with nothing but dimensions gives no diameter.
    const bool hasProperties = section.area > 0 || section.torsionConstant > 0 ||
                               section.inertiaY > 0 || section.inertiaZ > 0;
    // A diameter below 0.001 counts as none; a larger one is the member's own and stays.
    if (section.kind != "PRI" || !hasProperties || member.diameter >= 0.001F) continue;
    // The diagonal of the first and third dimension: 300 and 400 give 500.
    member.diameter = std::hypot(section.dimension[0], section.dimension[2]);
  }
}

}  // namespace quandel::deck
