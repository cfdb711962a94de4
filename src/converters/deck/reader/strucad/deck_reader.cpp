/*
 * Takes a deck from its lines to the filled tables of the model. CardSorter goes through the lines
 * once, puts the cards it keeps into the lists of CONVERSIONRUN and gathers what the option cards
 * say about units. The units are settled only after that, since a later card can still change
 * them, and before the readers run, since these multiply by the factors in the model. The readers
 * then take their cards from the lists, not from the deck. A status other than 0 ends the work at
 * once, while cards that can't be used are reported and passed over.
 */
#include "converters/deck/reader/strucad/deck_reader.h"

#include <algorithm>
#include <string>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/load_options.h"
#include "converters/deck/reader/reader_steps.h"
#include "converters/deck/reader/strucad/combination_cards.h"
#include "converters/deck/reader/strucad/joint_cards.h"
#include "converters/deck/reader/strucad/load_cards.h"
#include "converters/deck/reader/strucad/member_and_plate_cards.h"
#include "converters/deck/reader/strucad/section_and_group_cards.h"
#include "converters/deck/reader/usual_steel.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Columns without which a card says nothing.
struct NameColumns {
  std::string_view key;
  int first = 0, last = 0;
};
constexpr NameColumns nameColumns[] = {
    {"SECT", 6, 12}, {"GRUP", 6, 8},  {"MEMB", 8, 15}, {"JOIN", 7, 10},  {"PGRU", 7, 10},
    {"PLAT", 7, 15}, {"LOAD", 6, 15}, {"LDCO", 8, 10}, {"GRPO", 16, 18},
};

class CardSorter {
 public:
  explicit CardSorter(DeckModel& model) : model_(model) {}

  // Fails only when an LDOPT card can't be read. Lines behind the end of the deck are not looked
  // at.
  int sortAll() {
    for (const std::string& line : CONVERSIONRUN.deck) {
      if (endsDeck(line)) break;
      if (isPassedOver(line)) continue;
      if (!sort(line)) return -1;
    }
    model_.LCOMBFOUND = !dataCards(lists::combinations).empty();
    return 0;
  }

  // Must run once, after sortAll: the sea density, member density, mudline and water depth are
  // still in the units of the deck and are multiplied in place, so a second call would convert
  // them twice.
  int settleUnits() {
    // letter_ starts as "U", so without this test a metric deck that lacks its UNIT card would be
    // taken for one in those units.
    if (!hasUnit_ && isMetric_) {
      say(asError, "Error: LDOPT or OPTIONS ask for metric units, but there is no UNIT card.");
      isUnsupported_ = true;
    }
    const DeckUnits* units = findStrucadUnits(letter_);
    if (isUnsupported_ || units == nullptr) {
      SACSMSG(messages::unsupportedUnits);
      return -1;
    }
    model_.units = *units;
    // Has to come before SEADENS is replaced below, because afterwards a density that was not
    // given can't be told from one that was.
    if (!(model_.SEADENS > 0)) tellUsualSeaDensity();
    SACSMSG(*units->message);
    model_.SEADENS = densityOr(model_.SEADENS * units->density, units->seaDensity);
    model_.MEMBDENS = densityOr(model_.MEMBDENS * units->density, units->steel.density);
    model_.MUDLINEZ *= units->coarse;
    model_.WATERDEPTH *= units->coarse;
    return 0;
  }

 private:
  bool sort(const std::string& line) {
    const CardKind* kind = kindOf(line);
    // Until the first model card a line that looks like a title is one, even if its first letters
    // match a kind of card. OPTI is the exception, so that an OPTIONS card among the titles still
    // gets read.
    const bool isHeading = !isModel_ && isTitle(line) && cardKey(line) != "OPTI";
    if (kind == nullptr || isOfChecks(line) || isHeading) {
      const bool hasFactors = nameCaseFactors(line);
      const bool isLeftOut = isModel_ && !hasFactors && !isOfChecks(line);  // titles come before it
      nameLeftOut(Output::check, {line}, isLeftOut ? 1 : 0);
      return true;
    }
    // Option cards leave before isModel_ is set, so titles may still follow them.
    if (kind->cards == lists::options) return readOptions(line);
    isModel_ = true;
    // Kinds that are not in nameColumns pass without a test. A MEMB card with columns 8 to 15
    // blank is kept only if it is a head line.
    const auto* name = std::ranges::find(nameColumns, cardKey(line), &NameColumns::key);
    const bool hasName =
        name == std::end(nameColumns) || !CardFields(line).isBlank(name->first, name->last);
    if (hasName || isHeadLine(line)) {
      CONVERSIONRUN.cards(kind->cards).push_back(line);
    } else {
      nameLeftOut(Output::check, {"Warning: Card without a name or joint skipped:", line});
    }
    return true;
  }

  // LDOPT, OPTIONS and UNIT.
  bool readOptions(const std::string& line) {
    CONVERSIONRUN.cards(lists::options).push_back(line);
    const CardFields card(line);
    const std::string key = cardKey(line);
    if (key == "UNIT") {
      readUnit(card);
      return true;
    }
    const std::string units = upperCase(key == "LDOP" ? card.text(53, 54) : card.text(14, 15));
    const DeckUnits* sacsUnits = findSacsUnits(units);
    // One metric card is enough; a later card in other units does not take it back.
    isMetric_ |= sacsUnits != nullptr && sacsUnits->isMetric;
    constexpr int decimals = 2;
    // The exchange hands over whether an LDOPT card came before: false for the first one, true
    // from then on. Other option cards stop at the first test and count as read.
    if (key != "LDOP" || readLoadOptions(model_, line, std::exchange(hasLdopt_, true), decimals))
      return true;
    say(asError, {"Error: The LDOPT card can't be read:", "{}"}, line);
    return false;
  }

  void readUnit(const CardFields& card) {
    const std::string kind = upperCase(card.text(5, 5));
    if (kind == "I") {
      isUnsupported_ = false;
      hasUnit_ = true;
      letter_ = card.isBlank(7, 7) ? "U" : upperCase(card.text(7, 7));
    } else if (kind != "O" && !card.isBlank(5, 7)) {
      isUnsupported_ = true;  // "UNIT SI" must not become a deck in feet
    }
    if (!card.isBlank(8, 72)) isUnsupported_ = true;  // behind them a card may have its number
  }

  DeckModel& model_;
  bool isModel_ = false;  // a card of the model was there
  std::string letter_ = "U";
  bool isUnsupported_ = false;
  bool hasUnit_ = false, hasLdopt_ = false;
  bool isMetric_ = false;  // by the LDOPT or OPTIONS card
};

// A deck without sections may have them in a file beside it.
int readUserSections() {
  const int unit = CONVERSIONRUN.inputUnit;
  if (unit <= 0 || OPNFIL(unit, "", "USERSEC", "", "READ", "FORMATTED") != ioSuccess) return 0;
  std::vector<std::string> lines;
  // The status is kept until the sections have been sorted in, so those read before a failure are
  // in the list, but the caller still stops with -1.
  const int status = readDeck(unit, lines);
  (void)CLOSUN(unit);  // it was only read
  for (const std::string& line : lines) {
    if (cardKey(line) == "SECT") CONVERSIONRUN.cards(lists::sections).push_back(line);
  }
  if (status == ioSuccess) return 0;
  say(asError, {"Error: The file USERSEC can't be read to its end.", "{}"}, IOSTXT(status));
  return -1;
}

// The order matters: combinations look up load cases, and group overrides change rows that the
// group cards made. Each step goes through Readers, whose status is returned at the end.
int runReaders(DeckModel& model) {
  using namespace messages;
  Readers readers;
  const auto read = [&](const CardList& kind, const Message& before, auto reader,
                        const Message& after, const auto& table) {
    // The table is captured by reference and its size is asked for in a function, so the number
    // can be taken after the reader has filled it.
    readers.run(
        !dataCards(kind).empty(), before, [&] { return reader(model); }, after,
        [&] { return table.size(); });
  };
  read(lists::joints, readingJoints, READS3DJOIN, jointsRead, model.JOINTLIST);
  read(lists::members, readingMembers, READS3DMEMB, membersRead, model.MEMBERLIST);
  read(lists::sections, readingSections, READS3DSECT, sectionsRead, model.SECTIONLIST);
  // Group cards can add sections of their own. The size before and after tells how many: 12 and
  // then 15 rows mean 3 added. Plates and plate groups are counted in the same way below.
  const int sections = model.SECTIONLIST.size();
  read(lists::groups, readingGroups, READS3DGRUP, groupsRead, model.GROUPLIST);
  const int newSections = model.SECTIONLIST.size() - sections;
  if (readers.status() == 0 && newSections > 0) SACSMSG(tubesAdded, newSections);
  read(lists::plateGroups, readingPlateGroups, READS3DPGRUP, plateGroupsRead, model.PGRUPLIST);
  const int plateGroups = model.PGRUPLIST.size();
  read(lists::plates, readingPlates, READS3DPLATE, platesRead, model.PLATELIST);
  const int newPlateGroups = model.PGRUPLIST.size() - plateGroups;
  if (readers.status() == 0 && newPlateGroups > 0) SACSMSG(thicknessesAdded, newPlateGroups);
  read(lists::loads, readingLoads, READS3DLOAD, loadCasesRead, model.LOADCASES);
  read(lists::combinations, readingCombinations, READS3DLCOMB, combinationsRead, model.LCOMBLIST);
  read(lists::groupOverrides, readingGroupOverrides, READS3DGRPOV, strucadGroupOverridesRead,
       model.GROUPLIST);
  return readers.status();
}

}  // namespace

int READS3D(DeckModel& MODEL) {
  CONVERSIONRUN.isStrucad = true;
  CardSorter sorter(MODEL);
  if (const int status = sorter.sortAll(); status != 0) return status;
  // The extra file is read before the units are settled and the readers run, so its sections are
  // treated like those of the deck.
  if (dataCards(lists::sections).empty() && readUserSections() != 0) return -1;
  PRESCANJOIN();
  if (const int status = sorter.settleUnits(); status != 0) return status;
  const int status = runReaders(MODEL);
  if (status != 0) return status;
  nameUnusedColumns();
  remarkOnPoints();
  return 0;
}

}  // namespace quandel::deck
