#include "converters/deck/reader/sacs/card_sorting.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/deck_title.h"
#include "converters/deck/reader/sacs/force_units.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

enum class Treatment {
  copied,
  load,
  combination,
  groupOverride,
  ldopt,
  options,
  dead,
  current,
  wave,
  wind,
  memberOverride,  // sorted in the second pass
  notConverted
};

struct CardKind {
  std::string_view key;
  Treatment treatment = Treatment::copied;
  Cards cards = Cards::count;
};

constexpr CardKind SACSCARDS[] = {
    {"SECT", Treatment::copied, Cards::sections},
    {"GRUP", Treatment::copied, Cards::groups},
    {"MEMB", Treatment::copied, Cards::members},
    {"JOIN", Treatment::copied, Cards::joints},
    {"PGRU", Treatment::copied, Cards::plateGroups},
    {"PLAT", Treatment::copied, Cards::plates},
    {"LOAD", Treatment::load},
    {"LDCO", Treatment::combination},
    {"GRPO", Treatment::groupOverride},
    {"LDOP", Treatment::ldopt},
    {"OPTI", Treatment::options},
    {"DEAD", Treatment::dead},
    {"CURR", Treatment::current},
    {"WAVE", Treatment::wave},
    {"LCOM", Treatment::combination},
    {"MGRO", Treatment::copied, Cards::marineGrowth},
    {"MEMO", Treatment::memberOverride},
    {"CDM ", Treatment::copied, Cards::dragInertia},
    {"AMOD", Treatment::copied, Cards::stressModifiers},
    {"ACCE", Treatment::notConverted},
    {"WGTF", Treatment::notConverted},
    {"INCW", Treatment::notConverted},
    {"CENT", Treatment::notConverted},
    {"SURF", Treatment::notConverted},
    {"WIND", Treatment::wind},
    {"DUMM", Treatment::copied, Cards::nonStructural},
    {"KEEP", Treatment::copied, Cards::nonStructural},
    {"DELE", Treatment::copied, Cards::nonStructural},
    {"WINS", Treatment::copied, Cards::windShields},
    {"AREA", Treatment::copied, Cards::areas},
    {"WGTJ", Treatment::notConverted},
    {"WTCM", Treatment::notConverted},
};

// Cards of design checks, reports and sets, by their first letters. Wherever they stand, the model
// is the same.
constexpr std::string_view cardsOfChecks[] = {
    "BRACE",  "CNCOPT", "CODE",   "ENDSET", "GEOMSET", "GRPRED",  "HYDRO",  "JNTSEL",
    "JOISET", "LDCOND", "MEMGRP", "MEMSEL", "MEMSET",  "MGRPSEL", "PCODE",  "PLAGRP",
    "PLASET", "REDES",  "REPGRP", "REPLBL", "REPMEM",  "REPORT",  "RFLRFD", "SHESET",
    "SLVOPT", "SOLSET", "SPAN",   "UMPM",   "WDEPTH",  "WHEAD"};

bool isOfChecks(std::string_view line) {
  const std::string capitals = upperCase(line.substr(0, 7));
  return choosesOutput(line) || std::ranges::any_of(cardsOfChecks, [&](std::string_view card) {
           return capitals.starts_with(card);
         });
}

// Whether an LCFAC card changes the loads of a static analysis.
bool changesLoads(std::string_view line) {
  CardFields card(line);
  const std::string kind = upperCase(card.text(7, 8));
  return kind != "DY" && kind != "PD" && !card.isBlank(11, 16) && card.real(11, 16) != 1;
}

bool isUnits(std::string_view word) {
  return word.empty() || word == "EN" || word == "MN" || word == "ME";
}

struct CardCount {
  std::string name;
  int count = 0;
};

class CardSorter {
 public:
  CardSorter(DeckModel& model, SortedDeck& deck) : model_(model), deck_(deck) {}

  int sortAll() {
    bool mayBeTitle = true;  // the first line, and the one behind LDOPT
    for (std::string& line : CONVERSIONRUN.deck) {
      if (endsDeck(line)) break;
      if (isPassedOver(line)) continue;
      const std::string key = cardKey(line);
      const auto* kind = std::ranges::find(SACSCARDS, key, &CardKind::key);
      const bool isPlace = std::exchange(mayBeTitle, key == "LDOP");
      if (kind == std::end(SACSCARDS) || isOfChecks(line)) {
        listUnknown(line);
      } else if (isPlace && (isTitle(line) || isBeforeOptions(line))) {
        listUnknown(line);
        line.clear();  // no later pass may take it for a card
      } else if (const int status = sort(*kind, line); status != 0) {
        return status;
      }
    }
    summarise();
    return 0;
  }

 private:
  static void copy(Cards kind, const std::string& line) {
    CONVERSIONRUN.cards(kind).push_back(line);
  }

  // Only a title stands between LDOPT and OPTIONS, whatever its first word.
  static bool isBeforeOptions(const std::string& line) {
    const std::vector<std::string>& deck = CONVERSIONRUN.deck;
    const auto behind = deck.begin() + (&line - deck.data()) + 1;
    const auto next = std::find_if_not(behind, deck.end(), isPassedOver);
    const std::string key = cardKey(line);
    return key != "LDOP" && key != "OPTI" && next != deck.end() && cardKey(*next) == "OPTI";
  }

  int sort(const CardKind& kind, const std::string& line) {
    if (kind.treatment == Treatment::ldopt) return readLdopt(line);
    if (kind.treatment == Treatment::options) return readOptions(line);
    isModel_ |= kind.cards != Cards::stressModifiers;
    switch (kind.treatment) {
      case Treatment::copied:
        if (!isRepeatedHead(kind.cards, line)) copy(kind.cards, line);
        break;
      case Treatment::combination:
        copy(Cards::combinations, line);
        model_.LCOMBFOUND = true;
        break;
      case Treatment::load:
        sortLoad(line);
        break;
      case Treatment::groupOverride:
        sortGroupOverride(line);
        break;
      case Treatment::dead:
        if (isBehindHead(hasDead_, line)) copy(Cards::loads, line);
        break;
      case Treatment::current:
        if (isBehindHead(hasCurrent_, line)) copy(Cards::loads, line);
        break;
      case Treatment::wind:
        if (isBehindHead(hasWind_, line)) copy(Cards::loads, line);
        break;
      case Treatment::wave:
        if (!isBehindHead(hasWave_, line)) break;
        copy(Cards::loads, line);
        copy(Cards::groupOverrides, line);
        break;
      case Treatment::notConverted:
        count(notConverted_, line);
        break;
      default:
        break;
    }
    return 0;
  }

  // A deck put together from several has the head line of a block more than once.
  static bool isRepeatedHead(Cards kind, const std::string& line) {
    constexpr std::size_t longestName = 6;
    return line.size() <= longestName && line.find(' ') == std::string::npos &&
           kind != Cards::nonStructural && !CONVERSIONRUN.cards(kind).empty();
  }

  void sortLoad(std::string line) {
    if (isLoadCase(line)) {
      RENAMELC(model_.LCNAMES, deck_.renamed, line, deck_.hasRenamed);
      copy(Cards::groupOverrides, line);
    }
    copy(Cards::loads, line);
    deck_.hasLoadData = true;
    hasCurrent_ = hasWave_ = hasWind_ = hasOverride_ = false;
  }

  // Whether another card of its kind came before: the first one is the head line of a block.
  bool isBehindHead(bool& hasHead, const std::string& line) {
    deck_.hasLoadData = true;
    if (hasHead) return true;
    hasHead = true;
    if (!CardFields(line).isBlank(5, 80)) nameSkippedHead(line);
    return false;
  }

  void sortGroupOverride(const std::string& line) {
    if (!deck_.hasLoadData || hasOverride_) {
      copy(Cards::groupOverrides, line);
    } else if (!CardFields(line).isBlank(6, 80)) {
      nameSkippedHead(line);
    }
    hasOverride_ = true;
    deck_.hasGroupOverrides = true;
  }

  int readLdopt(const std::string& line) {
    copy(Cards::options, line);
    CardFields card(line);
    model_.SEADENS = card.real(17, 24);
    model_.MEMBDENS = card.real(25, 32);
    model_.MUDLINEZ = card.real(33, 40);
    model_.WATERDEPTH = card.real(41, 48);
    const std::string units = upperCase(card.text(53, 54));
    nameOtherOptions(line, card);
    deck_.hasLdopt = true;
    deck_.ldoptUnits = units;
    const bool isReadable = card.status() == ioSuccess;
    return isReadable && isUnits(units) ? 0 : refuse(Message::badLdopt, line, -2, isReadable);
  }

  // Members are flooded as their groups say, and z points up.
  static void nameOtherOptions(const std::string& line, const CardFields& card) {
    const std::string flooding = upperCase(trimmedBoth(card.text(13, 14)));
    const std::string upwards = upperCase(trimmedBoth(card.text(15, 16)));
    const auto isOneOf = [](std::string_view word, std::initializer_list<std::string_view> known) {
      return std::ranges::find(known, word) != known.end();
    };
    if (!isOneOf(flooding, {"", "NF", "SF"})) {
      nameLeftOut(Output::log, {"Warning: The flooding option of LDOPT (columns 13 and 14) is not "
                                "converted. Members are flooded as their groups and cards say:",
                                line});
    }
    if (!isOneOf(upwards, {"", "Z", "+Z"})) {
      nameLeftOut(Output::log, {"Warning: The vertical axis of LDOPT (columns 15 and 16) is not "
                                "converted. The model has Z upwards:",
                                line});
    }
  }

  int readOptions(const std::string& line) {
    copy(Cards::options, line);
    CardFields card(line);
    const std::string units = upperCase(card.text(14, 15));
    model_.CODECHECK = upperCase(card.text(25, 26));
    model_.ignoresReleases = upperCase(card.text(21, 22)) == "FX";
    const std::string option = upperCase(card.text(33, 33));
    model_.OPTCOL33 = option.empty() ? ' ' : option[0];
    deck_.hasOptions = true;
    deck_.optionsUnits = units;
    return isUnits(units) ? 0 : refuse(Message::badOptions, line, -3, true);
  }

  static int refuse(Message message, std::string_view line, int status, bool isForUnits) {
    SACSMSG(message);
    say(asError, "{}", line);
    if (isForUnits) SACSMSG(Message::unknownUnits);
    return status;
  }

  static void count(std::vector<CardCount>& kinds, std::string_view line) {
    constexpr std::size_t mostKinds = 100;
    if (kinds.size() >= mostKinds) return;
    const std::string name = padded(line, 6);
    const auto place = std::ranges::find_if(kinds, [&name](const CardCount& kind) {
      return std::string_view(kind.name).substr(0, 4) == std::string_view(name).substr(0, 4);
    });
    if (place == kinds.end()) {
      kinds.push_back({name, 1});
    } else {
      ++place->count;
    }
  }

  void listUnknown(const std::string& line) {
    put(Output::check, line);
    count(unknown_, line);
    if (cardKey(line) == "LCFA") {
      if (!changesLoads(line)) return;
      nameLeftOut(Output::log, {"Warning: Load cases have factors that are not converted:", line});
    } else if (isModel_ && !isOfChecks(line)) {  // headings and analysis options stand before it
      ++CONVERSIONRUN.leftOut;
    }
  }

  void summarise() const {
    put(Output::log, "");
    put(Output::log, "Summary of unprocessed data follows:");
    put(Output::log, "Card name    Count");
    put(Output::log, "------------------");
    for (const CardCount& kind : unknown_) {
      put(Output::log, kind.name + std::string(7, ' ') + integerColumns(kind.count, 5));
    }
    for (const CardCount& kind : notConverted_) {
      put(Output::check, "Warning: " + std::to_string(kind.count) + " " +
                             std::string(trimmed(kind.name)) + " card(s) not converted.");
      CONVERSIONRUN.leftOut += kind.count;
    }
  }

  DeckModel& model_;
  SortedDeck& deck_;
  std::vector<CardCount> unknown_, notConverted_;
  bool isModel_ = false;  // a card of the model was met
  // Whether a card of the kind was met: in the whole deck, or since the last LOAD card.
  bool hasDead_ = false, hasCurrent_ = false, hasWave_ = false, hasWind_ = false;
  bool hasOverride_ = false;
};

class OverrideSorter {
 public:
  void sortAll() {
    CONVERSIONRUN.cards(Cards::memberOverrides).clear();
    for (const std::string& line : CONVERSIONRUN.deck) {
      if (endsDeck(line)) break;
      if (isPassedOver(line)) continue;
      const std::string key = cardKey(line);
      if (key == "MEMO") {
        sortOverride(line);
      } else if (key == "LOAD") {
        if (isLoadCase(line)) copy(line);
        hasOverride_ = false;
        hasLoadData_ = true;
      } else if (key == "WAVE") {
        if (hasWave_) copy(line);
        hasWave_ = hasLoadData_ = true;
      }
    }
  }
  bool isFound() const { return isFound_; }

 private:
  static void copy(const std::string& line) {
    CONVERSIONRUN.cards(Cards::memberOverrides).push_back(line);
  }

  void sortOverride(const std::string& line) {
    if (!hasLoadData_ || hasOverride_) {
      copy(line);
    } else if (!CardFields(line).isBlank(6, 80)) {
      nameSkippedHead(line);
    }
    isFound_ = hasOverride_ = true;
  }

  bool isFound_ = false;
  bool hasLoadData_ = false, hasWave_ = false;
  bool hasOverride_ = false;  // since the last LOAD card
};

}  // namespace

std::string cardKey(std::string_view line) { return upperCase(padded(line, 4)); }
bool isPassedOver(std::string_view line) {
  return line.empty() || line.front() == ' ' || line.front() == '*';
}
bool endsDeck(std::string_view line) {
  return equalIgnoringCase(line.substr(0, 3), "END") &&
         !equalIgnoringCase(line.substr(0, 6), "ENDSET");
}
bool isLoadCase(std::string_view line) { return equalIgnoringCase(line.substr(0, 6), "LOADCN"); }
bool isLoadLine(std::string_view line) {
  return cardKey(line) == "LOAD" && (line.size() < 5 || line[4] == ' ');
}

int sortCards(DeckModel& MODEL, SortedDeck& DECK) { return CardSorter(MODEL, DECK).sortAll(); }

bool sortMemberOverrides() {
  OverrideSorter sorter;
  sorter.sortAll();
  return sorter.isFound();
}

namespace {

void takeUsualSeaDensity(DeckModel& model) {
  model.SEADENS = 64.2F;  // lb/ft3
  const auto isOfSea = [](const std::string& card) {
    const std::string key = cardKey(card);
    return key == "WAVE" || key == "CURR" || key == "DEAD";
  };
  if (std::ranges::none_of(CONVERSIONRUN.cards(Cards::loads), isOfSea)) return;
  put(Output::log, "Warning: The deck gives no density of the water. It is 64.2 lb/ft3.");
}

// A deck may give its depth on WAVE cards alone. Without a mudline nobody knows where the water is.
void takeDepthOfWave(DeckModel& model) {
  constexpr std::string_view theories[] = {"AIRY", "STOK", "STRE", "STRN"};
  for (const std::string& line : CONVERSIONRUN.cards(Cards::loads)) {
    CardFields card(line);
    const std::string theory = upperCase(card.text(9, 12));
    if (cardKey(line) != "WAVE" || std::ranges::find(theories, theory) == std::end(theories))
      continue;
    const float depth = card.real(19, 24);
    const float mudline = model.MUDLINEZ != 0 ? model.MUDLINEZ : card.real(45, 50);
    if (!(depth > 0) || mudline == 0) continue;
    model.WATERDEPTH = depth;
    model.MUDLINEZ = mudline;
    put(Output::log, "Warning: The LDOPT card gives no water depth. That of a WAVE card holds:");
    put(Output::log, line);
    return;
  }
}

}  // namespace

int settleUnits(DeckModel& MODEL, const SortedDeck& DECK) {
  const auto unitsOr = [](const Name<2>& units) { return units.blank() ? Name<2>("EN") : units; };
  if (DECK.hasLdopt && DECK.hasOptions) {
    MODEL.UNITSYS = unitsOr(DECK.ldoptUnits);
    if (MODEL.UNITSYS != unitsOr(DECK.optionsUnits)) {
      SACSMSG(Message::differentUnits);
      return -1;
    }
  } else if (DECK.hasLdopt || DECK.hasOptions) {
    MODEL.UNITSYS = unitsOr(DECK.hasLdopt ? DECK.ldoptUnits : DECK.optionsUnits);
  } else {
    SACSMSG(Message::unitsNotGiven);
    return -1;
  }
  const bool hasKilograms = MODEL.UNITSYS == "ME";
  if (hasKilograms) MODEL.UNITSYS = "MN";
  const bool isMetric = MODEL.UNITSYS == "MN";
  MODEL.INFORCEFAC = hasKilograms ? kilogramForce : isMetric ? 1000.0F : 4448.22F;
  MODEL.INLENFAC = isMetric ? 10.0F : 25.4F;
  MODEL.INDENSFAC = isMetric ? 1.0E-9F : 1.60185E-11F;
  SACSMSG(isMetric ? Message::metricSacsDeck : Message::englishSacsDeck);
  const float coarse = MODEL.INLENFAC * (isMetric ? 100.0F : 12.0F);
  if (!isMetric && MODEL.SEADENS == 0) takeUsualSeaDensity(MODEL);
  if (MODEL.WATERDEPTH == 0) takeDepthOfWave(MODEL);
  MODEL.SEADENS *= MODEL.INDENSFAC;
  MODEL.MEMBDENS *= MODEL.INDENSFAC;
  MODEL.MUDLINEZ *= coarse;
  MODEL.WATERDEPTH *= coarse;
  return 0;
}

}  // namespace quandel::deck
