#include "converters/deck/reader/strucad/deck_reader.h"

#include <algorithm>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/deck_title.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/reader_steps.h"
#include "converters/deck/reader/strucad/combination_cards.h"
#include "converters/deck/reader/strucad/joint_cards.h"
#include "converters/deck/reader/strucad/load_cards.h"
#include "converters/deck/reader/strucad/member_and_plate_cards.h"
#include "converters/deck/reader/strucad/section_and_group_cards.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

struct CardKind {
  std::string_view key;
  int first = 0, last = 0;  // columns with data, unless the card is a heading
  Cards cards = Cards::count;
};
constexpr CardKind copiedKinds[] = {
    {"SECT", 6, 12, Cards::sections},        {"GRUP", 6, 12, Cards::groups},
    {"MEMB", 8, 14, Cards::members},         {"JOIN", 7, 13, Cards::joints},
    {"PGRU", 7, 13, Cards::plateGroups},     {"PLAT", 7, 15, Cards::plates},
    {"LOAD", 6, 12, Cards::loads},           {"LDCO", 8, 14, Cards::combinations},
    {"GRPO", 13, 19, Cards::groupOverrides}, {"DEAD", 6, 12, Cards::loads},
    {"CURR", 8, 32, Cards::loads},           {"WAVE", 8, 14, Cards::loads},
};

struct UnitSystem {
  std::string_view code;
  char letter;
  float force, length, density;    // factors to N, mm and t/mm3
  float seaDensity, steelDensity;  // when the deck gives none
  float depth;                     // factor of the lengths on the LDOPT card
  Message message;
};
constexpr UnitSystem unitSystems[] = {
    {"ME", 'M', 10.0F, 10.0F, 1.0E-12F, 1028.0F, 7854.0F, 1000.0F, Message::metricStrucadDeck},
    {"SI", 'S', 1000.0F, 10.0F, 1.019368E-10F, 10.08F, 77.0F, 1000.0F, Message::siStrucadDeck},
    {"US", 'U', 4448.22F, 25.4F, 1.60185E-11F, 64.2F, 490.0F, 304.8F, Message::usStrucadDeck},
};

class CardSorter {
 public:
  explicit CardSorter(DeckModel& model) : model_(model) {}

  int sortAll() {
    for (const std::string& line : CONVERSIONRUN.deck) {
      const std::string key = upperCase(padded(line, 4));
      if (key.starts_with("END")) break;
      if (key[0] == ' ' || key[0] == '*') continue;
      CardFields card(line);
      if (key == "LDOP") {
        if (!readOptions(card)) return refuse("LDOPT", line);
      } else if (key == "UNIT") {
        readUnit(card);
      } else if (key != "OPTI") {
        sort(key, line, card);
      }
    }
    model_.LCOMBFOUND = !CONVERSIONRUN.cards(Cards::combinations).empty();
    return 0;
  }

  int settleUnits() {
    const auto* system = std::ranges::find(unitSystems, letter_, &UnitSystem::letter);
    if (isUnsupported_ || system == std::end(unitSystems)) {
      SACSMSG(Message::unsupportedUnits);
      return -1;
    }
    if (!hasSeaDensity_) model_.SEADENS = system->seaDensity;
    if (!hasSteelDensity_) model_.MEMBDENS = system->steelDensity;
    model_.UNITSYS = system->code;
    model_.INFORCEFAC = system->force;
    model_.INLENFAC = system->length;
    model_.INDENSFAC = system->density;
    SACSMSG(system->message);
    model_.SEADENS *= system->density;
    model_.MUDLINEZ *= system->depth;
    model_.WATERDEPTH *= system->depth;
    return 0;
  }

 private:
  static int refuse(std::string_view name, const std::string& line) {
    say(asError, {"Error: The {} card can't be read:", "{}"}, name, line);
    return -1;
  }

  void sort(const std::string& key, const std::string& line, const CardFields& card) {
    const auto* kind = std::ranges::find(copiedKinds, key, &CardKind::key);
    if (kind == std::end(copiedKinds) || (!isModel_ && isTitle(line))) {
      put(Output::check, line);
      if (isModel_ && !choosesOutput(line))
        ++CONVERSIONRUN.leftOut;  // what comes before it are titles
      return;
    }
    isModel_ = true;
    const bool isHeading = card.isBlank(kind->first, kind->last) ||
                           (kind->cards == Cards::members && upperCase(card.text(5, 5)) != "E");
    constexpr std::size_t nameColumns = 6;
    if (!isHeading) {
      CONVERSIONRUN.cards(kind->cards).push_back(line);
    } else if (line.size() > nameColumns &&
               line.find_first_of("0123456789", nameColumns) != std::string::npos) {
      nameLeftOut(Output::check, {"Warning: Card without a name or joint skipped:", line});
    }
  }

  bool readOptions(CardFields& card) {
    hasSeaDensity_ = !card.isBlank(17, 24);
    hasSteelDensity_ = !card.isBlank(25, 32);
    model_.SEADENS = card.real(17, 24, 2);
    model_.MEMBDENS = card.real(25, 32, 2);
    model_.MUDLINEZ = card.real(33, 40, 2);
    model_.WATERDEPTH = card.real(41, 48, 2);
    return card.status() == ioSuccess;
  }

  void readUnit(const CardFields& card) {
    const std::string kind = upperCase(card.text(5, 5));
    if (kind == "I") {
      isUnsupported_ = false;
      const std::string letter = upperCase(card.text(7, 7));
      letter_ = letter.empty() ? 'U' : letter[0];
    } else if (kind != "O" && !card.isBlank(5, 7)) {
      isUnsupported_ = true;  // "UNIT SI" must not become a deck in feet
    }
    if (!card.isBlank(8, 77)) isUnsupported_ = true;
  }

  DeckModel& model_;
  bool isModel_ = false;  // a card of the model was there
  char letter_ = 'U';
  bool isUnsupported_ = false;
  bool hasSeaDensity_ = false, hasSteelDensity_ = false;
};

// A deck without sections may have them in a file beside it.
int readUserSections() {
  const int unit = CONVERSIONRUN.inputUnit;
  if (unit <= 0 || OPNFIL(unit, "", "USERSEC", "", "READ", "FORMATTED") != ioSuccess) return 0;
  std::vector<std::string> lines;
  const int status = readDeck(unit, lines);
  (void)CLOSUN(unit);  // it was only read
  for (const std::string& line : lines) {
    if (upperCase(padded(line, 4)) == "SECT") CONVERSIONRUN.cards(Cards::sections).push_back(line);
  }
  if (status == ioSuccess) return 0;
  say(asError, {"Error: The file USERSEC can't be read to its end.", "{}"}, IOSTXT(status));
  return -1;
}

int runReaders(DeckModel& model) {
  using enum Message;
  Readers readers;
  const auto read = [&](Cards kind, Message before, auto reader, Message after, const auto& table) {
    readers.run(
        !CONVERSIONRUN.cards(kind).empty(), before, [&] { return reader(model); }, after,
        [&] { return table.size(); });
  };
  read(Cards::joints, readingJoints, READS3DJOIN, jointsRead, model.JOINTLIST);
  read(Cards::members, readingMembers, READS3DMEMB, membersRead, model.MEMBERLIST);
  read(Cards::sections, readingSections, READS3DSECT, sectionsRead, model.SECTIONLIST);
  const int sections = model.SECTIONLIST.size();
  read(Cards::groups, readingGroups, READS3DGRUP, groupsRead, model.GROUPLIST);
  const int newSections = model.SECTIONLIST.size() - sections;
  if (readers.status() == 0 && newSections > 0) SACSMSG(tubesAdded, newSections);
  read(Cards::plateGroups, readingPlateGroups, READS3DPGRUP, plateGroupsRead, model.PGRUPLIST);
  const int plateGroups = model.PGRUPLIST.size();
  read(Cards::plates, readingPlates, READS3DPLATE, platesRead, model.PLATELIST);
  const int newPlateGroups = model.PGRUPLIST.size() - plateGroups;
  if (readers.status() == 0 && newPlateGroups > 0) SACSMSG(thicknessesAdded, newPlateGroups);
  read(Cards::loads, readingLoads, READS3DLOAD, loadCasesRead, model.LOADCASES);
  read(Cards::combinations, readingCombinations, READS3DLCOMB, combinationsRead, model.LCOMBLIST);
  read(Cards::groupOverrides, readingGroupOverrides, READS3DGRPOV, strucadGroupOverridesRead,
       model.GROUPLIST);
  return readers.status();
}

}  // namespace

int READS3D(DeckModel& MODEL) {
  CardSorter sorter(MODEL);
  if (const int status = sorter.sortAll(); status != 0) return status;
  if (CONVERSIONRUN.cards(Cards::sections).empty() && readUserSections() != 0) return -1;
  PRESCANJOIN();
  if (const int status = sorter.settleUnits(); status != 0) return status;
  return runReaders(MODEL);
}

}  // namespace quandel::deck
