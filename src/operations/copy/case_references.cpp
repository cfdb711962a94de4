/*
 * Brings result cases that stand under different references in several superelements of a file to
 * one reference. The work of one call is held by a ReferenceSettling: it gathers the cases in
 * doubt, lets them compete for references, and then looks in the superelements for waves and loads
 * that are in the way. Settling and looking take turns until nothing is in the way, so the moves
 * are planned as a whole before records are changed. Names that the top superelement holds go
 * along, and the SET COPY settings are adapted afterwards. CaseIndex stands apart: it only keeps
 * track of which case was seen under which reference.
 */
#include "operations/copy/case_references.h"

#include <algorithm>
#include <array>
#include <limits>
#include <tuple>
#include <vector>

#include "database/results/delete_records.h"
#include "database/results/record.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_references.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/moved_cases.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "operations/result_case_numbers.h"

namespace quandel {
// The map finds the case of a reference, the set all references of a case, and both must hold the
// same pairs. A record too short to have a reference contradicts nothing. When the reference
// already belongs to another case, that one stays and the new one is not entered.
bool CaseIndex::add(std::span<const float> record) {
  if (record.size() < 2) return true;
  const int reference = nearestInteger(record[1]);
  const CaseKey key = keyOf(record);
  const auto [known, isNew] = cases_.try_emplace(reference, key);
  if (!isNew) return known->second == key;
  const auto place = references_.insert({key, reference}).first;
  // The set is sorted by case first, so other references of the same case are direct neighbours.
  // With (K, 4) stored, K under 7 finds it just before and K under 2 just behind: false both
  // times, but the new pair stays entered.
  const bool isBehind = place != references_.begin() && std::prev(place)->first == key;
  const auto next = std::next(place);
  return !isBehind && (next == references_.end() || next->first != key);
}

bool CaseIndex::isElsewhere(std::span<const float> record) const {
  const CaseKey key = keyOf(record);
  const int own = record.size() < 2 ? 0 : nearestInteger(record[1]);
  // Starts at the lowest reference of the case and steps over the record's own. With (K, 4) and
  // (K, 7) stored, a record with 4 goes on to 7, and one with 7 stops at 4: true for both. With
  // (K, 4) alone, a record with 4 gives false.
  auto place = references_.lower_bound({key, std::numeric_limits<int>::min()});
  if (place != references_.end() && *place == std::pair(key, own)) ++place;
  return place != references_.end() && place->first == key;
}

void CaseIndex::forget(int reference) {
  const auto known = cases_.find(reference);
  if (known == cases_.end()) return;
  // The pair must go first, since its key is read from the entry that is erased next.
  references_.erase({known->second, reference});
  cases_.erase(known);
}

namespace {

class ReferenceSettling {
 public:
  ReferenceSettling(int file, const SuperelementList& there) : file_(file), there_(there) {}

  ServiceStatus run(const std::set<int>* chosen) {
    ServiceStatus failure = readSuperelements();
    if (!failure) failure = findCases(chosen);
    if (failure || cases_.empty()) return failure;
    // An obstacle makes a case stay or gives it a number behind those that are taken. Neither is
    // withdrawn, so the next round starts from a narrower choice instead of trying the same plan
    // again.
    do {
      settle();
      failure = findObstacles();
    } while (!failure && hasObstacle_);
    if (!failure) failure = move();
    if (failure) return failure;
    moveSettings();
    tellOfOthers();
    return {};
  }

 private:
  struct Superelement {
    int reference = 0;
    ResultCases* cases = nullptr;
    bool isTop = false;  // above the others: it lists their cases, too
  };
  // A case of the model, by its number, run and attributes.
  struct Case {
    RDRESREF one;
    std::map<int, std::vector<int>> places;  // superelements by the references that it has there
    bool stays = false;                      // where it is
    int renewed = 0;                         // its new reference when it can have none of these
    int reference = 0;                       // settled; 0: it stays
  };
  // A single group with hidden references to load cases decides for the whole file, because one
  // superelement may name the loads of another there.
  ServiceStatus readSuperelements() {
    for (int reference : there_.all()) {
      const ServiceStatus failure = useSuperelement(file_, reference);
      if (isMissing(failure)) continue;
      if (failure) return failure;
      forEachGroupThere(file_, [&](const Datatype& datatype, const DataGroup&) {
        hidesLoads_ = hidesLoads_ || hidesReferences(datatype, referenceKind::loadCase);
      });
      superelements_.push_back(
          {reference, nullptr, reference == there_.top && there_.hasTopAbove()});
    }
    for (Superelement& one : superelements_) {
      if (const ServiceStatus failure = findKnown(file_, std::array{one.reference}, one.cases))
        return failure;
      if (one.isTop) listed_ = one.cases;
    }
    return {};
  }

  // Cases that have the references, all references that these have, and so on.
  ServiceStatus findCases(const std::set<int>* chosen) {
    std::set<int> next;
    if (chosen != nullptr) next = *chosen;
    for (const Superelement& superelement : superelements_) {
      if (chosen != nullptr) break;
      for (const auto& [reference, one] : superelement.cases->all()) next.insert(reference);
    }
    // Works in rounds: cases under the references give further references, under which other cases
    // may stand. If 4 is chosen and its case has 1 elsewhere, the cases under 1 are drawn in as
    // well, as they compete for the same number.
    while (!next.empty()) {
      std::vector<RDRESREF> found;
      for (const Superelement& superelement : superelements_) {
        if (const ServiceStatus failure = useSuperelement(file_, superelement.reference))
          return failure;
        for (const int reference : next) {
          const RDRESREF* one = superelement.cases->at(reference);
          // What the top superelement merely lists is no place of the case: it has no results
          // there that could be moved. correctList deals with these entries.
          if (one == nullptr || (superelement.isTop && !hasResults(reference))) continue;
          const auto [known, isNew] = cases_.try_emplace(keyOf(*one), Case{*one});
          known->second.places[reference].push_back(superelement.reference);
          if (isNew) found.push_back(*one);
        }
      }
      // References are marked before further ones are sought. So none is looked at twice, and a
      // superelement comes only once into the places of a reference.
      references_.merge(next);
      next.clear();
      for (const RDRESREF& one : found) {
        for (const Superelement& superelement : superelements_) {
          for (const int reference : superelement.cases->referencesOf(one)) {
            if (!references_.contains(reference)) next.insert(reference);
          }
        }
      }
    }
    for (auto& [key, one] : cases_) one.stays = isTwiceInOne(one);
    return {};
  }
  // With places 1: {2} and 4: {2, 3}, superelement 2 comes up a second time: true. Its two sets of
  // results could not both go to one reference.
  static bool isTwiceInOne(const Case& one) {
    std::set<int> superelements;
    for (const auto& [reference, there] : one.places) {
      for (const int superelement : there) {
        if (!superelements.insert(superelement).second) return true;
      }
    }
    return false;
  }

  // The top must have the same case under this number. Another case there gives no claim to it.
  bool isListed(const Case& one, int reference) const {
    const RDRESREF* atTop = listed_ == nullptr ? nullptr : listed_->at(reference);
    return atTop != nullptr && isSameCase(*atTop, one.one);
  }

  void settle() {
    struct Wish {
      bool isListed = false;
      std::size_t superelements = 0;
      int reference = 0;
      Case* of = nullptr;
    };
    std::vector<Wish> wishes;
    std::set<int> taken;
    for (auto& [key, one] : cases_) {
      one.reference = 0;
      for (const auto& [reference, there] : one.places) {
        // This loop ends before a wish is granted, so references of staying cases are closed to
        // all others, wherever these cases come in the map.
        if (one.stays) taken.insert(reference);
        if (!one.stays && one.renewed == 0)
          wishes.push_back({isListed(one, reference), there.size(), reference, &one});
      }
    }
    // Greater tuples come first; the minus sign lets the lower reference win among equals. If
    // nothing is listed, a case with reference 4 in two superelements comes before one with 1 in a
    // single superelement, and of two with one superelement each, 1 comes before 4.
    std::ranges::stable_sort(wishes, [](const Wish& one, const Wish& other) {
      return std::tuple(one.isListed, one.superelements, -one.reference) >
             std::tuple(other.isListed, other.superelements, -other.reference);
    });
    for (const Wish& wish : wishes) {
      // The order of the conditions matters: a case that is served already must not take a second
      // number away from the others.
      if (wish.of->reference == 0 && taken.insert(wish.reference).second)
        wish.of->reference = wish.reference;
    }
  }

  // Behind all that is there.
  ServiceStatus renew(Case& one) {
    // The highest number is sought once, over all superelements, and then counted up from there.
    // The search selects one superelement after the other, so the caller's selection is lost.
    if (last_ == 0) {
      TakenCaseNumbers taken;
      for (const Superelement& superelement : superelements_) {
        if (const ServiceStatus failure = useSuperelement(file_, superelement.reference))
          return failure;
        if (const int status = taken.addStored(); status < 0) return {status, "GRES73"};
        last_ = std::max(last_, superelement.cases->highestReference());
      }
      // A damaged record may name any load case: no table could lead to a reference behind that.
      constexpr int farBehind = 1000000;
      // With references up to 14 and a taken number 20, the next one is 21. With a taken number
      // 2000000 the distance is too great: it is ignored and the next one is 15.
      if (taken.last() - last_ < farBehind) last_ = std::max(last_, taken.last());
    }
    one.renewed = ++last_;
    return {};
  }

  // Settles which cases can't get the reference that was meant for them: then it is to be settled
  // anew.
  ServiceStatus findObstacles() {
    hasObstacle_ = false;
    moves_.clear();
    for (auto& [key, one] : cases_) {
      if (one.stays) continue;
      // All references that the case has went to others.
      if (one.reference == 0 && one.renewed == 0) {
        if (const ServiceStatus failure = renew(one)) return failure;
      }
      if (one.renewed != 0) one.reference = one.renewed;
      for (const auto& [reference, there] : one.places) {
        for (const int superelement : there) {
          // Where the case has the settled reference already, nothing needs to move.
          if (reference != one.reference) moves_[superelement][reference] = &one;
        }
      }
    }
    for (const auto& [superelement, moves] : moves_) {
      if (const ServiceStatus failure = useSuperelement(file_, superelement)) return failure;
      std::set<int> named;  // load cases, also those whose loads are in another file
      std::set<int> naming;
      const auto note = [&](const RBLODCMB& behind) {
        for (const BasicCase& load : behind.loads) named.insert(load.reference);
        if (!behind.loads.empty()) naming.insert(behind.reference);
      };
      if (const int status = forEachRecord<RBLODCMB>(note); status < 0) return {status, "GREC73"};
      for (const auto& [reference, one] : moves) {
        const bool isWave = isOwnWave(reference);
        // Where load cases are named in hidden places, waves and loads keep their numbers. A
        // result case can then leave its wave only if its RBLODCMB goes on naming the loads;
        // without one it must stay. If it can leave, it goes alone and needs no room for a wave.
        const bool mustStay = isWave && hidesLoads_ && !naming.contains(reference);
        const bool isAlone = isWave && hidesLoads_ && !mustStay;
        if (isAlone || (!mustStay && hasRoom(one->reference, isWave, moves, named))) continue;
        hasObstacle_ = true;
        one->stays = one->stays || mustStay;
        // Holds back a second number in the same round. A case meant for 11 that gets 15 here
        // keeps reference 11 until the next round, so an obstacle in another superelement finds 15
        // and 11 different and leaves it at 15.
        if (!one->stays && (one->renewed == 0 || one->renewed == one->reference)) {
          if (const ServiceStatus failure = renew(*one)) return failure;
          // renew may have selected other superelements, but the following checks read from this
          // one.
          if (const ServiceStatus failure = useSuperelement(file_, superelement)) return failure;
        }
      }
    }
    return {};
  }
  // A wave may stand there without a result case, or a load case. NAMED: load cases of results.
  bool hasRoom(int reference, bool isForWave, const std::map<int, Case*>& moves,
               const std::set<int>& named) const {
    // The moves of a superelement are made together, so a wave that leaves makes room. Where loads
    // are hidden it would stay behind, and its number remains taken.
    if (!hidesLoads_ && moves.contains(reference) && isOwnWave(reference))
      return true;  // it leaves
    StoredRecord wave;
    // Result cases need no check, as settle gives a number to one case only. A wave brings its
    // load case along, so the number must be free of loads, even of loads that are only named.
    // Another case must merely not meet a wave that stands there alone.
    return isForWave ? !hasCase(loadCasePortion, reference) && !named.contains(reference)
                     : wave.read(WDRESREF::datatype, reference) != 0;
  }

  ServiceStatus move() {
    // The list comes first: it must be read and cleared while entries still have their former
    // references. Names are stored last, when it shows which cases brought their own.
    ServiceStatus failure = correctList();
    for (const auto& [superelement, moves] : moves_) {
      std::map<int, int> references;
      for (const auto& [reference, one] : moves) references[reference] = one->reference;
      const WavesOfCases waves = hidesLoads_ ? WavesOfCases::Stay : WavesOfCases::GoAlong;
      // All moves of a superelement go in one call, since cases may change places: with 1 to 2 and
      // 2 to 1, either move alone would meet the other case.
      if (!failure) failure = moveCases(file_, superelement, references, waves);
    }
    return failure ? failure : storeNames();
  }

  void tellOfOthers() const {
    // Cases that one superelement has twice are left out here. Only the first of the others is
    // named, so there is one note at most.
    const auto isTorn = [](const auto& known) {
      return known.second.stays && known.second.places.size() > 1 && !isTwiceInOne(known.second);
    };
    if (const auto torn = std::ranges::find_if(cases_, isTorn); torn != cases_.end())
      say(asNote,
          {"NOTE: Resultcase {} {} is listed twice: nothing would tell its wave elsewhere, which",
           "      loads of subelements keep where it is."},
          torn->second.one.number, torn->second.one.run);
  }

  // --- the list at the top ---

  // Where the name goes that the top superelement has for a case it only lists; 0: it stays.
  int newPlaceInList(int reference) const {
    // The caller has made sure that the top lists this reference.
    const auto known = cases_.find(keyOf(*listed_->at(reference)));
    const Case* of = known == cases_.end() ? nullptr : &known->second;
    // It may have been renumbered everywhere since it was listed.
    if (const auto there = holders_.find(reference); of == nullptr && there != holders_.end())
      of = there->second;
    // An entry for 1 whose case goes to 2 gives 2. If the case keeps 1, the result is 0, unless
    // results of the top superelement come to 1: then the entry must make way, and its name is
    // kept for the same number.
    const int now = of == nullptr || of->stays ? reference : of->reference;
    return now != reference || ownAtTop_.contains(reference) ? now : 0;
  }
  void findHolders() {
    for (auto& [key, one] : cases_) {
      for (const auto& [reference, there] : one.places) {
        Case*& holder = holders_[reference];
        // The first case found is replaced by the one that was given this very reference, so an
        // entry follows a leaving case only when nobody gets the number.
        if (holder == nullptr || one.reference == reference) holder = &one;
      }
    }
    if (const auto own = moves_.find(there_.top); own != moves_.end()) {
      for (const auto& [reference, one] : own->second) ownAtTop_.insert(one->reference);
    }
  }

  ServiceStatus correctList() {
    if (listed_ == nullptr) return {};
    findHolders();
    if (const ServiceStatus failure = useSuperelement(file_, there_.top)) return failure;
    bool isChanged = false;
    for (const int reference : references_) {
      // Entries with results at the top are cases of its own, which move handles like those of
      // other superelements.
      if (listed_->at(reference) == nullptr || hasResults(reference)) continue;
      const int place = newPlaceInList(reference);
      if (place == 0) continue;
      CaseName name;
      if (const ServiceStatus failure = readCaseName(reference, name)) return failure;
      // The name must be kept before its record is deleted below. If two entries lead to the same
      // place, the first name counts.
      if (name.exists) names_.try_emplace(place, std::move(name));
      for (const std::string_view group : {RDRESREF::datatype, CaseNames::group}) {
        int released = 0;
        const int status = DREC73(group, released, std::array{reference}, 1);
        if (status < 0) return {status, "DREC73"};
      }
      isChanged = true;
    }
    return isChanged ? saveSuperelementData(there_.top) : ServiceStatus{};
  }

  // Superelements may leave the names of their cases to the top one.
  ServiceStatus storeNames() {
    if (names_.empty()) return {};
    if (const ServiceStatus failure = useSuperelement(file_, there_.top)) return failure;
    for (auto& [reference, name] : names_) {
      CaseName own;
      ServiceStatus failure = readCaseName(reference, own);
      name.reference = reference;
      // A name that the case already has under its new reference is not overwritten.
      if (!failure && !own.exists) failure = storeCaseName(name);
      if (failure) return failure;
    }
    return saveSuperelementData(there_.top);
  }

  // --- what SET COPY has said of cases ---

  void moveSettings() {
    if (file_ != copyDestination || moves_.empty()) return;
    // A copy, because the set is changed while the former state is still asked for.
    const std::set<int> former = COPYSETTINGS.unprotectedCases;
    std::set<int>& unprotected = COPYSETTINGS.unprotectedCases;
    for (const auto& [key, one] : cases_) {
      for (const auto& [reference, there] : one.places) {
        // All former references go before new ones are entered. Otherwise a number just given to
        // one case could be erased again as the former one of another.
        if (!one.stays) unprotected.erase(reference);
      }
    }
    for (const auto& [key, one] : cases_) {
      // A moved case stays unprotected only if it was so under all its references. With 1 and 2
      // before and only 1 unprotected, the result is protected.
      const bool wasFree = std::ranges::all_of(
          one.places, [&](const auto& place) { return former.contains(place.first); });
      if (!one.stays && wasFree) unprotected.insert(one.reference);
    }
    for (CaseRequest& request : COPYSETTINGS.resultCases.requests) {
      const auto known = cases_.find(keyOf(request.wanted));
      // A request follows only if it meant the case under one of the references found. Requests
      // for staying cases remain as they are.
      if (known != cases_.end() && !known->second.stays &&
          known->second.places.contains(request.reference))
        request.reference = known->second.reference;
    }
  }

  int file_;
  const SuperelementList& there_;
  std::vector<Superelement> superelements_;
  ResultCases* listed_ = nullptr;  // at the top; null: the only superelement
  bool hidesLoads_ = false;        // some name load cases where nobody knows it
  std::map<CaseKey, Case> cases_;
  std::set<int> references_;                   // that were looked at
  // The pointers lead into cases_, to which nothing is added after findCases. It is built anew in
  // each round, and the last one is what move carries out.
  std::map<int, std::map<int, Case*>> moves_;  // by superelement and former reference
  bool hasObstacle_ = false;
  std::map<int, Case*> holders_;   // by reference: who keeps it, else one that leaves it
  std::set<int> ownAtTop_;         // references that results of the top superelement get
  std::map<int, CaseName> names_;  // that the top one has for cases it only lists, by references
  int last_ = 0;                   // number that is taken; 0: not known yet
};

}  // namespace

// State such as the highest number holds for one run only, hence a new object for each call.
ServiceStatus settleReferences(int file, const SuperelementList& there,
                               const std::set<int>* chosen) {
  return ReferenceSettling(file, there).run(chosen);
}

}  // namespace quandel
