/*
 * Goes once through the lines of CONVERSIONRUN.deck, copies known cards to the lists of their
 * kinds and lists titles and unknown lines in the check file, with a summary in the log. LDOPT and
 * OPTIONS cards are read on the way into the model and the SortedDeck, still in the units of the
 * deck. settleUnits must follow, and only once: it picks the units from the SortedDeck and
 * multiplies the values in the model in place. A deck may be two joined ones, so a title, an LDOPT
 * and an OPTIONS card can come again.
 */
#include "converters/deck/reader/sacs/card_sorting.h"

#include <algorithm>
#include <cctype>
#include <sstream>
#include <utility>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/load_case_cards.h"
#include "converters/deck/reader/load_options.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

bool isUnits(const Name<2>& word) { return word.blank() || findSacsUnits(word.view()) != nullptr; }

// Blank units mean EN, so a blank field and a typed EN agree wherever units are compared.
Name<2> unitsOr(const Name<2>& units) { return units.blank() ? Name<2>("EN") : units; }

// Whether a line reads like a title: it has two words without a digit, "JACKET A, STORM 2020".
bool hasWords(std::string_view line) {
  std::istringstream all{std::string(line)};
  int words = 0;
  for (std::string word; all >> word;) {
    // The cast is needed since isalpha is undefined for a negative char. In the example above
    // JACKET, "A," and STORM count and 2020 doesn't.
    const bool hasLetter = std::isalpha(static_cast<unsigned char>(word.front())) != 0;
    if (hasLetter && word.find_first_of("0123456789") == std::string::npos) ++words;
  }
  return words >= 2;
}

struct CardCount {
  std::string name;
  int count = 0;
};

class CardSorter {
 public:
  CardSorter(DeckModel& model, SortedDeck& deck) : model_(model), deck_(deck) {}

  int sortAll() {
    bool mayBeTitle = true;  // the first line, and the one behind LDOPT, also of a joined deck
    for (std::string& line : CONVERSIONRUN.deck) {
      if (endsDeck(line)) break;
      if (isPassedOver(line)) continue;
      const CardKind* kind = kindOf(line);
      // Blank lines and remarks were passed over before this, so they don't use up the place of
      // the title.
      const bool isPlace = std::exchange(mayBeTitle, cardKey(line) == "LDOP");
      const bool isUnknown = kind == nullptr || isOfChecks(line);
      // In the place of a title a line may be one even if it begins like a known card, as WAVE
      // ANALYSIS does. Mere words make a title only of a line that is no known card.
      const bool isKnownTitle = isPlace && (isTitle(line) || isBeforeOptions(line));
      const bool isOther = isUnknown && ((isPlace && hasWords(line)) || isBeforeOptions(line));
      const std::string key = cardKey(line);
      const bool isCard = key == "LCFA" || key == "LCSE";  // no title begins like these
      if ((isKnownTitle || isOther) && !isCard) {
        list(line);
        line.clear();  // no later pass may take it for a card
      } else if (isUnknown) {
        listUnknown(line);
      } else if (const int status = sort(*kind, line); status != 0) {
        return status;
      }
    }
    model_.LCOMBFOUND = !CONVERSIONRUN.cards(lists::combinations).empty();
    summarise();
    return 0;
  }

 private:
  static void copy(const CardList& kind, const std::string& line) {
    CONVERSIONRUN.cards(kind).push_back(line);
  }

  // Only a title stands between LDOPT and OPTIONS, whatever its first word.
  static bool isBeforeOptions(const std::string& line) {
    const std::vector<std::string>& deck = CONVERSIONRUN.deck;
    // The index comes from the address of the line, so the argument must be the element of the
    // deck itself and not a copy.
    const auto behind = deck.begin() + (&line - deck.data()) + 1;
    const auto next = std::find_if_not(behind, deck.end(), isPassedOver);
    const std::string key = cardKey(line);
    return key != "LDOP" && key != "OPTI" && next != deck.end() && cardKey(*next) == "OPTI";
  }

  // The line is a copy because renaming changes it; the deck keeps the name as typed.
  int sort(const CardKind& kind, std::string line) {
    const std::string key = cardKey(line);
    // This has to come before the copies, so that the loads and both lists of overrides have the
    // same new name.
    if (isLoadCase(line)) RENAMELC(model_.LCNAMES, deck_.renamed, line, deck_.hasRenamed);
    copy(kind.cards, line);
    // They tell for which load case an override holds: behind an LDOPT card for all of them.
    const bool isSecondPart = key == "LDOP" && !CONVERSIONRUN.cards(lists::loads).empty();
    if (isLoadCase(line) || key == "WAVE" || isSecondPart) {
      copy(lists::groupOverrides, line);
      copy(lists::memberOverrides, line);
    }
    if (key == "LDOP") return readLdopt(line);
    if (key == "OPTI") return readOptions(line);
    // LDOPT and OPTIONS cards have returned above, and AMOD cards don't begin the model either.
    // Unknown cards behind them are still listed without being counted as left out.
    isModel_ |= kind.cards != lists::stressModifiers;
    if (kind.cards == lists::leftOut) count(notConverted_, line);
    return 0;
  }

  // What a joined deck says again must be the same. False when it isn't.
  static bool takeUnits(const Name<2>& units, bool isLater, Name<2>& known) {
    // Only the first card sets the units. If it was blank, a later EN agrees with it and a later
    // MN doesn't.
    if (!isLater) known = units;
    return units.blank() || units == unitsOr(known);
  }

  int readLdopt(const std::string& line) {
    const CardFields card(line);
    // Alone it begins a sea file, and says nothing.
    const bool isBare = card.isBlank(6, 72);
    const Name<2> units = upperCase(card.text(53, 54));
    const bool isReadable = readLoadOptions(model_, line, deck_.hasLdopt);
    // The message about unknown units comes only if the numbers could be read, since then the
    // units are the reason.
    if (!isReadable || !isUnits(units)) return refuse(messages::badLdopt, line, -2, isReadable);
    if (!isBare && !takeUnits(units, deck_.tellsLdopt, deck_.ldoptUnits))
      return refuse(messages::differentUnits, line, -2, false);
    deck_.hasLdopt = true;
    // A bare card leaves this unset, so settleUnits doesn't compare its blank units, which would
    // count as EN, with MN on the OPTIONS card.
    deck_.tellsLdopt |= !isBare;
    return 0;
  }

  // What the later one of a joined deck leaves blank stays.
  int readOptions(const std::string& line) {
    const CardFields card(line);
    const Name<2> units = upperCase(card.text(14, 15));
    if (!isUnits(units)) return refuse(messages::badOptions, line, -3, true);
    if (!takeUnits(units, deck_.hasOptions, deck_.optionsUnits))
      return refuse(messages::differentUnits, line, -3, false);
    deck_.hasOptions = true;
    if (!card.isBlank(25, 26)) model_.CODECHECK = upperCase(card.text(25, 26));
    model_.ignoresReleases |= upperCase(card.text(21, 22)) == "FX";
    deck_.hasShearDeformation |= upperCase(card.text(23, 24)) == "SD";
    if (!card.isBlank(33, 33)) model_.OPTCOL33 = upperCase(card.text(33, 33))[0];
    return 0;
  }

  static int refuse(const Message& message, std::string_view line, int status, bool isForUnits) {
    SACSMSG(message);
    say(asError, "{}", line);
    if (isForUnits) SACSMSG(messages::unknownUnits);
    return status;
  }

  static void count(std::vector<CardCount>& kinds, std::string_view line) {
    constexpr std::size_t mostKinds = 100;
    if (kinds.size() >= mostKinds) return;
    const std::string name = padded(line, 6);
    const auto place = std::ranges::find_if(kinds, [&name](const CardCount& kind) {
      // Four letters make a kind, so LCSEL ST and LCSEL EX share one count. The name shown is that
      // of the first card met.
      return std::string_view(kind.name).substr(0, 4) == std::string_view(name).substr(0, 4);
    });
    if (place == kinds.end()) {
      kinds.push_back({name, 1});
    } else {
      ++place->count;
    }
  }

  void list(const std::string& line, bool isLeftOut = false) {
    nameLeftOut(Output::check, {line}, isLeftOut ? 1 : 0);
    count(unknown_, line);
  }

  void listUnknown(const std::string& line) {
    const bool hasFactors = nameCaseFactors(line);
    // Headings and analysis options stand in front of the model.
    list(line, isModel_ && !hasFactors && !isOfChecks(line));
  }

  void summarise() const {
    put(Output::log, "");
    put(Output::log, "Summary of unprocessed data follows:");
    put(Output::log, "Card name    Count");
    put(Output::log, "------------------");
    for (const CardCount& kind : unknown_) {
      // 6 columns of name, 7 blanks and 5 of count make the 18 of the heading.
      put(Output::log, kind.name + std::string(7, ' ') + integerColumns(kind.count, 5));
    }
    for (const CardCount& kind : notConverted_) {
      nameLeftOut(Output::check,
                  {"Warning: " + std::to_string(kind.count) + " " +
                   std::string(trimmed(kind.name)) + " card(s) not converted."},
                  kind.count);
    }
  }

  DeckModel& model_;
  SortedDeck& deck_;
  std::vector<CardCount> unknown_, notConverted_;
  bool isModel_ = false;  // a card of the model was met
};

}  // namespace

int sortCards(DeckModel& model, SortedDeck& deck) { return CardSorter(model, deck).sortAll(); }

namespace {

void tellUsualDensity() {
  // The warning is given only if there are loads that the density matters for. The 64.2 is fixed
  // in the text and not taken from the table of units.
  if (hasLoads({"WAVE", "CURR", "DEAD"}))
    put(Output::log, "Warning: The deck gives no density of the water. It is 64.2 lb/ft3.");
  tellUsualSeaDensity();
}

// A deck may give its depth on WAVE cards alone. Without a mudline nobody knows where the water is.
void takeDepthOfWave(DeckModel& model) {
  for (const std::string& line : CONVERSIONRUN.cards(lists::loads)) {
    if (cardKey(line) != "WAVE") continue;
    CardFields card(line);
    const WaveCard wave = waveOf(card, model.units);
    // A mudline on the LDOPT card goes before that of the WAVE card.
    const float mudline = model.MUDLINEZ != 0 ? model.MUDLINEZ : wave.mudline;
    // The first card with a theory, a depth above 0 and a mudline from either place holds. Head
    // lines and cards without a depth drop out here.
    if (wave.theory == 0 || !(wave.depth > 0) || mudline == 0) continue;
    model.WATERDEPTH = wave.depth;
    model.MUDLINEZ = mudline;
    put(Output::log, "Warning: The LDOPT card gives no water depth. That of a WAVE card holds:");
    put(Output::log, line);
    say(asNews,
        {"WARNING: THE DECK GIVES NO WATER DEPTH ON ITS LDOPT CARD. THAT OF A WAVE CARD HOLDS:",
         "{}"},
        line);
    return;
  }
}

}  // namespace

int settleUnits(DeckModel& model, const SortedDeck& deck) {
  if (!deck.hasLdopt && !deck.hasOptions) {
    SACSMSG(messages::unitsNotGiven);
    return -1;
  }
  const Name<2> word = unitsOr(deck.hasOptions ? deck.optionsUnits : deck.ldoptUnits);
  // LDOPT with MN and a blank OPTIONS card are refused here, as the blank counts as EN.
  if (deck.tellsLdopt && deck.hasOptions && word != unitsOr(deck.ldoptUnits)) {
    SACSMSG(messages::differentUnits);
    return -1;
  }
  const DeckUnits* units = findSacsUnits(word.view());
  if (units == nullptr) {
    SACSMSG(messages::unknownUnits);
    return -1;
  }
  model.units = *units;
  SACSMSG(*units->message);
  const bool hasUsualDensity = model.SEADENS == 0 && units->seaDensity > 0;
  if (hasUsualDensity) tellUsualDensity();
  // The usual density is already in the units of the model and must not be multiplied again. A
  // density from the deck is: 1.025 becomes 1.025E-9 with MN.
  model.SEADENS = hasUsualDensity ? units->seaDensity : model.SEADENS * units->density;
  model.MEMBDENS *= units->density;
  model.MUDLINEZ *= units->coarse;
  model.WATERDEPTH *= units->coarse;
  // This stands behind the multiplications because waveOf gives its values in model.units already.
  // A depth of 60 m comes as 60000 and would otherwise be multiplied twice.
  if (model.WATERDEPTH == 0) takeDepthOfWave(model);
  return 0;
}

}  // namespace quandel::deck
