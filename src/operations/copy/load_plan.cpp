/*
 * Decides for each wanted load case of the source which number it gets in the destination, and
 * whether it is there already, comes or replaces another. settleLoads builds a LoadSettling, whose
 * constructor gathers the needed loads, the waves and the replaced cases. Its run then places the
 * numbers asked for, the loads with records and those without, in this order. Later steps look at
 * what earlier ones left in places_, taken_, reserved_ and ofEmpty_, so the order decides who gets
 * a number.
 */
#include "operations/copy/load_plan.h"

#include <algorithm>

namespace quandel {

// A load case 8 that result cases 6 and 7 name stays in use when 7 alone is replaced, but not when
// both are. Without a list of the destination nothing counts as in use.
bool staysInUse(int number, const LoadsFound& loads, const std::set<int>& replaced) {
  if (loads.there == nullptr) return false;
  const auto found = loads.there->byLoad().find(number);
  return found != loads.there->byLoad().end() &&
         std::ranges::any_of(found->second, [&](int one) { return !replaced.contains(one); });
}

int offsetOfLoads(const LoadsFound& loads) {
  return offsetsBehind(loads.taken, !loads.waves.empty()).loadCase;
}

namespace {

class LoadSettling {
 public:
  // The arguments are kept as references and must outlive the object. last_ is computed from
  // behind_, which therefore has to stay declared before it.
  LoadSettling(const LoadsFound& loads, const ResultCases& there,
               const std::vector<CopiedCase>& copied)
      : loads_(loads),
        there_(there),
        copied_(copied),
        behind_(offsetOfLoads(loads)),
        last_(std::max(loads.taken.last(), behind_ + loads.last)) {
    std::set<int> sources;
    for (const CopiedCase& one : copied) {
      sources.insert(one.source);
      if (one.reference != 0) replaced_.insert(one.reference);
      const auto wave = loads.waveOf(one.source);
      if (wave == loads.waves.end()) continue;
      ofWaves_.emplace(wave->first, one);
      needed_.insert(wave->first);
    }
    for (const auto& [load, names] : loads.namedLoads) {
      if (std::ranges::any_of(names, [&](int one) { return sources.contains(one); }))
        needed_.insert(load);
    }
  }

  LoadPlaces run() {
    placeAsked();
    for (const auto& [load, known] : loads_.loads) {
      if (!known.isEmpty) place(load);
    }
    // Those without records go along with the others.
    const bool comesAny = std::ranges::any_of(
        places_, [](const auto& one) { return isBrought(one) && !one.second.isAsked; });
    // comesAny is fixed before this loop, so one load without records does not change the choice
    // for the next by coming itself.
    for (const auto& [load, known] : loads_.loads) placeEmpty(load, comesAny);
    for (const auto& [load, names] : loads_.namedLoads) {
      if (isKnown(load) && !loads_.absentLoads.contains(load)) placeEmpty(load, comesAny);
    }
    if (loads_.hidesLoads) keepTogether();
    return places_;
  }

 private:
  static bool isBrought(const LoadPlaces::value_type& one) {
    return one.second.kind != LoadPlace::IsThere;
  }

  void placeAsked() {
    for (const auto& [load, number] : loads_.asked) {
      last_ = std::max(last_, number);
      // A number stays reserved even when its load is unknown or not wanted. With 5 to 8 asked for
      // and no load 5 in the source, newNumber and formerNumber still avoid 8.
      reserved_.insert(number);
      if (!loads_.withoutNumber.contains(load)) placeAsked(load, number);
    }
    // These come second, because an equal load case may be used for them only if no explicit
    // number has taken it.
    for (const int load : loads_.withoutNumber) {
      if (!isKnown(load)) continue;
      LoadPlace there;
      if (!isWanted(load) || !(takeEarlier(load, there) || takeEqual(load, there))) {
        placeAsked(load, loads_.asked.at(load));
      } else {
        places_[load] = there;
      }
    }
  }
  void placeAsked(int load, int number) {
    if (!isKnown(load) || !isWanted(load)) return;
    const bool isThere = loads_.loadsThere.contains(number);
    places_[load] = {number, isThere ? LoadPlace::Replaces : LoadPlace::Comes, true,
                     isEqual(load, number)};
    taken_.insert(number);
  }

  void place(int load) {
    if (places_.contains(load) || !isWanted(load)) return;
    LoadPlace& one = places_[load];
    // The order is a preference: the number of an earlier COPY, an equal load case, a number that
    // the replaced case had for it, and a new one last.
    if (takeEarlier(load, one) || takeEqual(load, one)) return;
    const int former = formerNumber(load);
    one = {former != 0 ? former : newNumber(load), LoadPlace::Comes};
  }

  // Nothing of the load acts where it is copied. The last COPY may have given it a number for the
  // same case, without any loads; 0: it has not.
  int formerNumber(int load) const {
    const auto names = loads_.namedLoads.find(load);
    if (!loads_.loads.at(load).isElsewhere || loads_.there == nullptr ||
        names == loads_.namedLoads.end())
      return 0;
    // If the replaced case 7 names 8 and 9 here, load 1 gets 8, and load 2 gets 9, because 8 is by
    // then given in places_.
    const auto isFree = [&](int number) {
      const bool isGiven = std::ranges::any_of(
          places_, [&](const auto& one) { return one.second.number == number; });
      return !isGiven && !loads_.beside.contains(number) && !reserved_.contains(number) &&
             !staysInUse(number, loads_, replaced_) && mayStandAt(load, number);
    };
    for (const CopiedCase& one : copied_) {
      if (one.isNew || !names->second.contains(one.source)) continue;
      for (const int number : loads_.there->of(one.reference)) {
        if (isFree(number)) return number;
      }
    }
    return 0;
  }

  void placeEmpty(int load, bool comesAny) {
    if (places_.contains(load) || !isWanted(load)) return;
    LoadPlace& one = places_[load];
    if (!takeEarlier(load, one) && !takeEqual(load, one)) {
      // The old number is kept only if nothing else comes and it is free here: load 5 may not stay
      // 5 if load 2 has already got 5, which ofEmpty_ records.
      const bool keepsNumber = !comesAny && !loads_.areAlone && !loads_.beside.contains(load) &&
                               !taken_.contains(load) && !ofEmpty_.contains(load) &&
                               mayStandAt(load, load);
      one = {keepsNumber ? load : newNumber(load), LoadPlace::Comes};
    }
    ofEmpty_.insert(one.number);
  }

  // An earlier COPY for the same requests has given it a number, which it keeps if it can.
  bool takeEarlier(int load, LoadPlace& one) const {
    const auto earlier = loads_.earlier.places.find(load);
    if (earlier == loads_.earlier.places.end()) return false;
    const int number = earlier->second.number;
    if (taken_.contains(number) || !mayStandAt(load, number)) return false;
    if (isEqual(load, number)) {
      one = {number, LoadPlace::IsThere};
      return true;
    }
    const auto known = loads_.loads.find(load);
    const bool isEmpty = known == loads_.loads.end() || known->second.isEmpty;
    // A load with records may go on at this number only if it has become that load case in
    // superelements copied before. For one without records it is enough that the number is not in
    // beside.
    const bool goesOn =
        isEmpty ? !loads_.beside.contains(number) : known->second.underway == number;
    if (goesOn) one = {number, LoadPlace::Comes};
    return goesOn;
  }

  bool isEqual(int load, int number) const {
    const auto known = loads_.loads.find(load);
    return known != loads_.loads.end() &&
           std::ranges::find(known->second.equal, number) != known->second.equal.end();
  }
  bool takeEqual(int load, LoadPlace& one) const {
    const auto known = loads_.loads.find(load);
    if (known == loads_.loads.end()) return false;
    const auto found = std::ranges::find_if(known->second.equal, [&](int number) {
      return !taken_.contains(number) && mayStandAt(load, number);
    });
    if (found == known->second.equal.end()) return false;
    one = {*found, LoadPlace::IsThere};
    return true;
  }

  int newNumber(int load) {
    if (loads_.earlier.offset) {
      // With the earlier offset 3, loads 2 and 3 would become 5 and 6. If 5 is a load case here
      // and 6 is reserved, they go behind instead: with behind_ 8 they become 10 and 11.
      const int number = *loads_.earlier.offset + load;
      if (!loads_.beside.contains(number) && !reserved_.contains(number) &&
          mayStandAt(load, number))
        return number;
    }
    const int number = behind_ + load;
    // last_ is at least behind_ plus the last load case of the source, and at least each number
    // asked for, so counting on from it meets neither. With behind_ 3, four loads and 4 reserved,
    // load 1 gets 8.
    return reserved_.contains(number) ? ++last_ : number;
  }

  // A wave has its number together with its forces and its result case.
  bool mayStandAt(int load, int number) const {
    const auto wave = loads_.waves.find(load);
    const bool isWaveThere = loads_.wavesThere.contains(number);
    if (wave == loads_.waves.end()) return !loads_.areAlone || !isWaveThere;
    const bool isSame = loads_.isAt(number, wave->second);
    if (isWaveThere && !isSame) return false;
    const bool hasForces = loads_.forces.contains(load);
    const auto [first, last] = ofWaves_.equal_range(load);
    for (auto one = first; one != last && hasForces; ++one) {
      const auto& [source, reference, isNew] = one->second;
      const bool isPlacedBefore = isNew && reference != 0;
      if (isPlacedBefore) continue;
      // Its forces would become those of other cases.
      if (staysInUse(number, loads_, replaced_)) return false;
      // A result case there blocks the number unless it is the one being replaced: a case that
      // replaces 9 may have its wave at 9, but not at 10 if case 10 exists.
      if (number != reference && there_.at(number) != nullptr) return false;
    }
    // Without a copied case the number must already hold the same wave; when loads come alone, its
    // forces must fit too.
    return first != last ||
           (isSame && (!loads_.areAlone || !hasForces || hasBrought(load, number) ||
                       loads_.sameForces.contains({load, number})));
  }

  bool hasBrought(int load, int number) const {  // an earlier COPY, with its forces
    const auto earlier = loads_.earlier.places.find(load);
    return earlier != loads_.earlier.places.end() && earlier->second.number == number &&
           earlier->second.isBrought();
  }

  // Nothing can renumber what hidden numbers name: all stay as they are, or none.
  void keepTogether() {
    const auto isAsBefore = [](const auto& one) {
      return one.second.isAsked ||
             (one.second.number == one.first && one.second.kind == LoadPlace::IsThere);
    };
    if (std::ranges::all_of(places_, isAsBefore)) return;
    // If 1 and 2 were found as 1 and 3 while 3 and 4 come as 6 and 7, all four move behind with
    // behind_ 3: to 4, 5, 6 and 7.
    for (auto& [load, one] : places_) {
      if (!one.isAsked) one = {newNumber(load), LoadPlace::Comes};
    }
  }

  // What result cases name may act in other superelements. Alone it comes with those.
  bool isKnown(int load) const {
    return loads_.loads.contains(load) || (!loads_.areAlone && loads_.namedLoads.contains(load));
  }

  bool isWanted(int load) const {
    if (loads_.areAlone) return true;
    if (!loads_.areChosen) return !copied_.empty();  // loads come with results
    // With 3 asked for as 9 and case 1 alone copied, load 1 is needed, but 3 is left out unless
    // wantsAsked is set.
    return needed_.contains(load) || (loads_.wantsAsked && loads_.asked.contains(load));
  }

  const LoadsFound& loads_;
  const ResultCases& there_;
  const std::vector<CopiedCase>& copied_;
  std::set<int> replaced_;                  // result cases of the destination
  std::multimap<int, CopiedCase> ofWaves_;  // copied cases by their waves in the source
  std::set<int> needed_;                    // load cases that copied cases name
  const int behind_;  // by which numbers become greater that go behind the others
  int last_;
  std::set<int> reserved_;  // numbers that LOADCASES names
  std::set<int> taken_;     // and gives now
  std::set<int> ofEmpty_;   // those that loads without records have got
  LoadPlaces places_;
};

}  // namespace

std::map<int, int> numbersOfComing(const LoadPlaces& places) {
  std::map<int, int> numbers;
  for (const auto& [load, place] : places) {
    if (place.kind == LoadPlace::Comes || place.kind == LoadPlace::Replaces)
      numbers.emplace(load, place.number);
  }
  return numbers;
}

LoadPlaces settleLoads(const LoadsFound& loads, const ResultCases& there,
                       const std::vector<CopiedCase>& copied) {
  return LoadSettling(loads, there, copied).run();
}

}  // namespace quandel
