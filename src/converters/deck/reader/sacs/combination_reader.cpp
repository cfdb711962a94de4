/*
 * Reads the combination cards of a deck into LCOMBLIST and LCOMBNAMES and the AMOD cards into
 * AMODLIST, and tells which names on LCSEL cards the deck lacks. Combinations take three passes:
 * the cards are gathered under numbers, names with special characters are replaced, and the
 * results go into the model. Until the last pass components refer to combinations by number, so a
 * new name reaches each reference. The three jobs look names up through one helper class, which
 * collects the unknown ones for a report. AMOD and LCSEL cards can name combinations, so
 * READLDCOMB has to run before they are read.
 */
#include "converters/deck/reader/sacs/combination_reader.h"

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

struct Referred {
  LoadName name;     // in use
  int position = 0;  // of the load case's wave; 0: all
};

// The names that cards refer to: load cases and the combinations read so far.
class ReferredNames {
 public:
  // The wave positions are worked out once, from the load cases as they stand now. The model and
  // the renamed cases are looked up at each call and must outlive this object.
  ReferredNames(const DeckModel& model, const RenamedCases& renamed, std::string_view where)
      : model_(model), renamed_(renamed), where_(where) {
    for (int i = 1; i <= model.LOADCASES.size(); ++i) {
      const WaveCard& wave = model.LOADCASES(i).wave;
      const RenamedCases::Names* names = renamed.of(i);
      if (!wave.accepted || wave.criterion != 0 || names == nullptr) continue;
      // A wave takes the names that follow its own, one for each further position: load case 2
      // with 3 steps gives name 3 to position 2 and name 4 to position 3. Its own name means all
      // positions and needs no entry. Where two waves reach the same name, try_emplace keeps the
      // first.
      for (int k = 2; k <= static_cast<int>(wave.stepCount); ++k) {
        positions_.try_emplace(nextName(names->asRead, k - 1), Referred{names->used, k});
      }
    }
  }

  // A name that does not exist is dropped.
  std::optional<Referred> find(const LoadName& name) {
    LoadName used;
    // The order settles which meaning wins: a name in renamed_, then a combination, and a wave
    // position last. A load case 3 of the deck thus stays itself even if the wave of load case 2
    // also reaches that name.
    if (NEWLCNAME(name, renamed_, used)) return Referred{used};
    if (FINDLCNAME(name, model_.LCOMBNAMES) != -99) return Referred{name};
    const auto position = positions_.find(name.left());
    if (position != positions_.end()) return position->second;
    drop(name);
    return std::nullopt;
  }
  const std::vector<std::string>& dropped() const { return dropped_; }
  void drop(const LoadName& name) { dropped_.push_back(name.text()); }

  void reportDropped(bool isCounted) const {
    if (dropped_.empty()) return;
    const std::string found =
        "Non-existing load cases/combinations in " + std::string(where_) + " detected.";
    put(Output::log, "");
    put(Output::log, found + " See CHK file for more information.");
    put(Output::check, "");
    put(Output::check, found);
    put(Output::check, "Delete the following load cases/combinations in " + std::string(where_) +
                           " from SACS input file prior to import:");
    for (const std::string& name : dropped_) nameLeftOut(Output::check, {name}, isCounted ? 1 : 0);
  }

 private:
  const DeckModel& model_;
  const RenamedCases& renamed_;
  const std::string_view where_;
  // The names behind the first one of waves that stand in all positions.
  std::unordered_map<LoadName, Referred, NameHash> positions_;
  std::vector<std::string> dropped_;
};

// The percent form begins with a factor, the other one with the name of a load case.
bool LDCOMBFORM(std::string_view FIELD) {
  const auto point = FIELD.find('.');
  // The text starts at column 11, so index 3 is column 14: "100." at the left edge has its point
  // there and just qualifies.
  return point != std::string_view::npos && point >= 3;
}

class CombinationReader {
 public:
  CombinationReader(DeckModel& model, RenamedCases& renamed)
      : model_(model), renamed_(renamed), names_(model, renamed, "load combinations") {}

  // Names can only be settled once all of them are known, and store() wants the final ones.
  // Dropped names are reported even when a card stopped the reading. In that case LCOMBLIST and
  // LCOMBNAMES stay as they were, because only store() adds to them.
  int readAll() {
    const int status = readCards();
    names_.reportDropped(true);
    if (status != 0) return status;
    giveNames();
    for (int number = 1; number <= cardNames_.size(); ++number) store(number);
    return 0;
  }

 private:
  // Either combination is a number from 1 on and loadCase is unused, or it is 0 and loadCase has
  // the answer.
  struct Component {
    Referred loadCase;
    int combination = 0;  // or its number
    float factor = 0;
  };

  // Cards of one name make one combination, whatever stands between them.
  int readCards() {
    for (const std::string& card : dataCards(lists::combinations)) {
      CardFields fields(card);
      if (fields.isBlank(7, 80)) continue;
      const LoadName name = fields.text(7, 10);
      if (name.blank()) {
        nameLeftOut(Output::check, {"Warning: Load combination without a name skipped:", card});
        continue;
      }
      // A number is the place in cardNames_, counted from 1; its components are at number - 1.
      // Both tables grow together below, which keeps them in step.
      int number = cardNames_.findJustified(name);
      if (number == 0) {
        // Compared with the limit of LCOMBLIST already here, as that table is filled only after
        // the last card. Further cards of a known name are still welcome.
        if (cardNames_.size() == model_.LCOMBLIST.limit()) {
          SACSMSG(messages::tooManyCombinations, model_.LCOMBLIST.limit());
          return -1;
        }
        number = cardNames_.add(name);
        components_.emplace_back();
      }
      const auto pairs = pairsOf(fields, hasPercentages(card, fields));
      // The status covers all six pairs, so an unreadable last factor stops the card before its
      // first pair is added.
      if (fields.status() != ioSuccess)
        return unreadableCard(messages::badCombination, card, fields);
      for (const auto& pair : pairs) {
        if (pair.name.blank() && pair.factor != 0) {
          nameLeftOut(Output::check, {"Warning: A factor has no load case:", card});
        } else if (!addComponent(number, pair)) {
          return -1;
        }
      }
    }
    return 0;
  }

  // LCOMB cards never have them; of LDCOMB cards the first one tells it for all.
  bool hasPercentages(std::string_view line, const CardFields& card) {
    if (cardKey(line) != "LDCO") return false;
    // A card alone can be unclear: 100 in columns 11 to 13 with load case 2 in column 20 has
    // neither a point nor a divided field, and isPercentForm() would say no. An earlier card with
    // 110.0 settles it. A card that is blank from column 11 on decides nothing.
    if (!haveOldCards_ && !card.isBlank(11, 80)) haveOldCards_ = isPercentForm(card);
    return haveOldCards_.value_or(false);
  }

  static bool isPercentForm(const CardFields& card) {
    // No factor has a blank inside: where one seems to, its columns are those of the other form.
    const auto isDivided = [&card](int first, int last) {
      return trimmedBoth(card.text(first, last)).find(' ') != std::string_view::npos;
    };
    // With the name 1 in column 12 and 1.5 from column 16 on, this field reads "1   1." and so
    // belongs to the form with names first.
    if (isDivided(11, 17)) return false;
    // With 150 in columns 15 to 17 and the name 1 in column 20, this field reads "50  1", which
    // tells the percent form without a point.
    if (isDivided(16, 21)) return true;
    // Also without a factor in front of the name.
    return LDCOMBFORM(card.text(11, 17)) || (card.isBlank(11, 17) && !card.isBlank(18, 20));
  }

  static std::array<LoadCombination::Component, 6> pairsOf(CardFields& card, bool isPercentage) {
    std::array<LoadCombination::Component, 6> pairs;
    struct Columns {
      int name, lastOfName, factor, lastOfFactor;
    };
    // These are the columns of the first pair, and each further one stands 10 to the right: the
    // third percentage is in 31 to 37 and its name in 38 to 40.
    const Columns first = isPercentage ? Columns{18, 20, 11, 17} : Columns{12, 15, 16, 21};
    for (int i = 0; i < 6; ++i) {
      const int next = 10 * i;
      pairs[i].name = card.text(first.name + next, first.lastOfName + next);
      pairs[i].factor = card.real(first.factor + next, first.lastOfFactor + next);
      if (isPercentage) pairs[i].factor /= 100;
      // A name with a blank factor counts once, while a written 0 stays 0 and is left out by
      // addComponent().
      const bool isGiven = !card.isBlank(first.factor + next, first.lastOfFactor + next);
      if (!isGiven && !pairs[i].name.blank()) pairs[i].factor = 1;
    }
    return pairs;
  }

  bool addComponent(int number, const LoadCombination::Component& pair) {
    constexpr std::size_t mostComponents = 100;
    // Comes first, so that a pair with factor 0 takes no room and an unknown name beside it isn't
    // reported.
    if (pair.factor == 0) return true;
    std::vector<Component>& components = components_[number - 1];
    if (components.size() == mostComponents) {
      SACSMSG(messages::tooManyComponents, mostComponents);
      return false;
    }
    Component component{.factor = pair.factor};
    // A load case wins over a combination of the same name. This class adds combinations to
    // renamed_ only in giveNames(), after the last card, so they don't get in the way here.
    component.combination =
        renamed_.find(pair.name.left()) == nullptr ? cardNames_.findJustified(pair.name) : 0;
    if (component.combination == 0) {
      const auto loadCase = names_.find(pair.name);
      if (!loadCase) return true;
      component.loadCase = *loadCase;
    } else if (refersTo(component.combination, number)) {
      // The pair joins the names to be deleted, and the other pairs of the card stay.
      names_.drop(pair.name);
      return true;
    }
    components.push_back(component);
    return true;
  }

  // Whether a combination is or contains another one.
  bool refersTo(int combination, int other) const {
    if (other == cardNames_.size()) return combination == other;  // none can know the newest one
    std::vector<bool> isMet(cardNames_.size() + 1);
    std::vector<int> open{combination};
    // The walk ends with the wanted number on top of the stack, or with an empty stack when there
    // is nothing left to follow. isMet keeps a combination that several others share from being
    // followed twice.
    while (!open.empty() && open.back() != other) {
      const int next = open.back();
      open.pop_back();
      if (isMet[next]) continue;
      isMet[next] = true;
      for (const Component& component : components_[next - 1]) {
        if (component.combination != 0) open.push_back(component.combination);
      }
    }
    return !open.empty();
  }

  void giveNames() {
    std::vector<RenamedCases::Names> changed;
    for (int number = 1; number <= cardNames_.size(); ++number) {
      const LoadName asRead = cardNames_(number);
      if (FINDLCNAME(asRead, model_.LCNAMES) != -99) {
        nameLeftOut(Output::log, {"Warning: A load combination has the name of a load case, which "
                                  "others can't refer to:",
                                  asRead.view()});
      }
      if (!HASSPECCHR(asRead.view())) continue;
      const LoadName name = plainName(asRead, [&](const LoadName& candidate) {
        // The combination's own name is among cardNames_ and must not count as a clash. EX- would
        // become EXN, but if another combination has that name, a count of 1 is above 0 and
        // plainName() goes on to EX1.
        const int itself = cardNames_(number).left() == candidate ? 1 : 0;
        return model_.LCNAMES.countJustified(candidate) + cardNames_.countJustified(candidate) >
               itself;
      });
      cardNames_.rename(number, name);
      if (name == asRead.left()) continue;
      // Numbered behind the load cases: with 3 of them the second combination gets 5. AMOD cards
      // still have the old name and find the new one through renamed_.
      changed.push_back({model_.LCNAMES.size() + number, asRead.left(), name});
      renamed_.set(changed.back());
    }
    if (!changed.empty()) reportRenamed("load combination", changed);
  }

  // Behind those that it refers to: the script makes them in this order.
  void store(int number) {
    if (isStored_.empty()) isStored_.resize(cardNames_.size() + 1);
    if (isStored_[number]) return;
    // Marked before its components are followed, so it is stored once however many others use it.
    // If C1 contains C3 and C2 contains C1, store(1) goes to C3 first, and the order is C3, C1,
    // C2.
    isStored_[number] = true;
    LoadCombination combination;
    for (const Component& component : components_[number - 1]) {
      if (component.combination != 0) store(component.combination);
      const auto& [loadCase, position] = component.loadCase;
      combination.components.push_back(
          {.name = component.combination == 0 ? loadCase : cardNames_(component.combination),
           .factor = component.factor,
           .position = position});
    }
    // The name follows only when the combination found room, because both tables share one index.
    if (model_.LCOMBLIST.add(combination) != 0) model_.LCOMBNAMES.add(cardNames_(number));
  }

  DeckModel& model_;
  RenamedCases& renamed_;
  ReferredNames names_;
  std::optional<bool> haveOldCards_;  // percentages, once one of them was met
  // By the number of the combination, in the order of their first cards.
  LoadNames cardNames_;
  std::vector<std::vector<Component>> components_;
  std::vector<bool> isStored_;
};

void remarkOnCodeCheck(const DeckModel& model) {
  const int count = model.AMODLIST.size();
  if (count == 0 || model.usesStressModifiers()) return;
  put(Output::log, "Warning: " + integerColumns(count, count < 100 ? 2 : 3) +
                       " AMOD cards read but Code Check Options " + model.CODECHECK.text() +
                       " (OPTION card) is not supported. No AMOD data generated.");
}

int readModifiers(DeckModel& model, ReferredNames& names) {
  for (const std::string& card : dataCards(lists::stressModifiers)) {
    CardFields fields(card);
    if (fields.isBlank(6, 80)) continue;
    // Too many AMOD cards don't stop the conversion as too many combinations do: each one beyond
    // the room is logged and skipped.
    if (model.AMODLIST.full()) {
      nameLeftOut(Output::log, {"Warning: Max number of AMOD cards (100) exceeded", card});
      continue;
    }
    StressModifiers modifiers;
    // The pairs stand 10 columns apart: the third has its name in 28 to 31 and its factor in 33 to
    // 37. Each keeps its own index, so a blank or unknown name leaves a default entry between the
    // others.
    for (int i = 0; i < 7; ++i) {
      const LoadName name = fields.text(8 + 10 * i, 11 + 10 * i);
      const float factor = fields.real(13 + 10 * i, 17 + 10 * i);
      if (name.blank()) continue;
      if (const auto used = names.find(name))
        modifiers.pairs[i] = {used->name, factor, used->position};
    }
    if (fields.status() != ioSuccess)
      return unreadableCard(messages::badStressModifier, card, fields);
    if (model.AMODLIST.add(modifiers) == 0) return -1;
  }
  remarkOnCodeCheck(model);
  return 0;
}

}  // namespace

int READLDCOMB(DeckModel& MODEL, RenamedCases& LCRENAME) {
  return CombinationReader(MODEL, LCRENAME).readAll();
}

void tellMissingCases(const DeckModel& model, const RenamedCases& renamedCases) {
  ReferredNames names(model, renamedCases, "LCSEL card(s)");
  for (const std::string& line : CONVERSIONRUN.deck) {
    if (cardKey(line) != "LCSE") continue;
    const CardFields card(line);
    // There are twelve names of four columns, from 17 to 20 up to 72 to 75, with one column
    // between them.
    for (int column = 17; column <= 72; column += 5) {
      const LoadName name = card.text(column, column + 3);
      if (!name.blank()) (void)names.find(name);  // it remembers those that are missing
    }
  }
  const std::vector<std::string>& missing = names.dropped();
  if (missing.empty()) return;
  put(Output::log, "Warning: LCSEL cards name load cases that the deck does not have:");
  for (const std::string& name : missing) put(Output::log, name);
  say(asNews,
      {"WARNING: THE DECK LACKS {} LOAD CASE(S) THAT ITS LCSEL CARDS NAME, SUCH AS {}.",
       "         THEY MAY BE IN ITS SEA FILE: docs/decks.md TELLS HOW TO JOIN THE TWO."},
      missing.size(), trimmedBoth(missing.front()));
}

int READAMOD(DeckModel& MODEL, const RenamedCases& LCRENAME) {
  ReferredNames names(MODEL, LCRENAME, "AMOD card(s)");
  const int status = readModifiers(MODEL, names);
  names.reportDropped(false);  // design checks alone know these cards
  return status;
}

}  // namespace quandel::deck
