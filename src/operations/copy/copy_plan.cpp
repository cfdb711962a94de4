#include "operations/copy/copy_plan.h"

#include <algorithm>

namespace quandel {

CopyWish wishOf(CopyAnswer answer, bool hasRequests, bool isDestinationEmpty) {
  using Model = CopyWish::Model;
  using Cases = CopyWish::Cases;
  switch (answer) {
    case copyModel:
      return {isDestinationEmpty, Model::Whole, Cases::None, false};
    case copyResults:
      return {isDestinationEmpty, Model::BringMissing, Cases::Results, false};
    case copyAll:
      return {isDestinationEmpty, Model::Whole, hasRequests ? Cases::Results : Cases::Loads, true};
    case copyStructure:
      return {true, Model::None, Cases::None, false};
    case copyLoads:  // they go to a model that is there already
      return {false, Model::Compare, Cases::Loads, false};
  }
  return {};
}

ModelStep settleModel(CopyWish::Model wish, int found, bool hasModel) {
  const bool isWhole = wish == CopyWish::Model::Whole;
  const bool mayBring = isWhole || wish == CopyWish::Model::BringMissing;
  switch (found) {
    case identical:
      return isWhole ? ModelStep::Complete : ModelStep::Leave;
    case absentInBoth:
      return mayBring ? ModelStep::Skip : ModelStep::Leave;
    case absentInDestination:
      if (!mayBring) return ModelStep::Refuse;
      // Results belong to the model that is there, if there is one.
      return hasModel && !isWhole ? ModelStep::Leave : ModelStep::Bring;
    default:
      return ModelStep::Refuse;
  }
}

// --- cases ----------------------------------------------------------------------------------

CaseToReplace caseToReplace(const ResultCases& there, const CaseRequest& request,
                            const std::set<int>& taken, const std::set<int>& claimed) {
  // Beside one that cannot be told from it nobody could name the other one any more.
  std::vector<const RDRESREF*> found = there.notToldApart(request.wanted);
  if (request.replaced.number == request.wanted.number &&
      request.replaced.run == request.wanted.run) {
    // A static case among time steps stays when another step comes.
    if (found.size() == 1 && !fits(*found.front(), request.replaced) &&
        !isSameCase(*found.front(), request.wanted) &&
        there.fitting({request.wanted.number, request.wanted.run, {}}).size() > 1)
      found.clear();
    for (const RDRESREF* one : there.fitting(request.replaced)) {
      if (canBeToldApart(*one, request.wanted)) found.push_back(one);
    }
  }
  std::erase_if(found, [&](const RDRESREF* one) { return taken.contains(one->reference); });
  if (found.size() == 1 && claimed.contains(found.front()->reference) &&
      !isSameCase(*found.front(), request.wanted))
    return {};
  if (found.size() <= 1) return {found.empty() ? 0 : found.front()->reference, false};
  const auto same = std::ranges::find_if(
      found, [&](const RDRESREF* one) { return isSameCase(*one, request.wanted); });
  return same == found.end() ? CaseToReplace{0, true} : CaseToReplace{(*same)->reference, false};
}

namespace {

// Where an earlier COPY has put a case, unless it was changed since.
bool isStillThere(const CaseRequest& request, const ResultCases& there) {
  const RDRESREF* own = request.reference == 0 ? nullptr : there.at(request.reference);
  return own != nullptr && !canBeToldApart(*own, request.wanted);
}

// Which case does each request replace? Those that replace none are new, and have no reference yet.
std::vector<PlannedCase> findReplaced(const ResultCases& there,
                                      const std::vector<CaseRequest>& requests,
                                      const std::set<int>& unprotected) {
  std::set<int> taken, claimed;
  for (const CaseRequest& request : requests) {
    if (isStillThere(request, there)) taken.insert(request.reference);
    for (const int reference : there.referencesOf(request.wanted)) claimed.insert(reference);
  }
  std::vector<PlannedCase> cases;
  ResultCases wanted;
  for (const CaseRequest& request : requests) {
    PlannedCase& one = cases.emplace_back();
    CaseToReplace found;
    if (isStillThere(request, there)) {
      one.reference = request.reference;
      one.isNew = true;
    } else {
      found = caseToReplace(there, request, taken, claimed);
      one.reference = found.reference;
      one.isNew = one.reference == 0;
    }
    if (found.isOneOfSeveral || !wanted.notToldApart(request.wanted).empty()) {
      one.refusal = CaseRefusal::Place;
      continue;
    }
    // One that is protected stays, and none can take its place beside it.
    if (unprotected.contains(one.reference)) taken.insert(one.reference);
    RDRESREF placed = request.wanted;
    placed.reference = cases.size();
    wanted.set(placed);
  }
  return cases;
}

// Gives new cases their references, behind LAST. LOADS: a wave gets the number of its load case;
// null: that is not known yet. A combination lists its cases by their references: all must keep
// them.
void numberCases(std::vector<PlannedCase>& cases, const ResultCases& there,
                 const std::vector<CaseRequest>& requests, int last, const LoadsFound* found,
                 const LoadPlaces& loads) {
  const auto numberOfWave = [&](int source) {
    if (found == nullptr || !found->hasLoads) return 0;
    const auto wave = found->waveOf(source);
    const auto place = wave == found->waves.end() ? loads.end() : loads.find(wave->first);
    return place == loads.end() ? 0 : place->second.number;
  };
  std::set<int> taken;
  for (const PlannedCase& one : cases) {
    if (one.reference != 0) taken.insert(one.reference);
  }
  bool keepReferences = true;
  for (std::size_t i = 0; i < cases.size(); ++i) {
    PlannedCase& one = cases[i];
    if (one.refusal == CaseRefusal::Place) continue;
    const int source = requests[i].source.reference, ofWave = numberOfWave(source);
    const bool isWaveFree = ofWave > 0 && there.at(ofWave) == nullptr && !taken.contains(ofWave);
    const int reference = one.reference != 0 ? one.reference : isWaveFree ? ofWave : last + 1;
    const bool keepsReference = reference == source;
    if (requests[i].source.isCombined() && !(keepReferences && keepsReference)) {
      one.refusal = CaseRefusal::Cases;
      continue;
    }
    keepReferences = keepReferences && keepsReference;
    one.reference = one.wave = reference;
    last = std::max(last, reference);
    taken.insert(reference);
  }
}

std::set<int> numbersIn(const LoadPlaces& loads) {
  std::set<int> numbers;
  for (const auto& [load, place] : loads) numbers.insert(place.number);
  return numbers;
}
int highestNumber(const LoadPlaces& loads) {
  const std::set<int> numbers = numbersIn(loads);
  return numbers.empty() ? 0 : *numbers.rbegin();
}

// Numbers without loads that only replaced result cases name: they are free again.
class FreedNumbers {
 public:
  FreedNumbers(const ResultCases& there, const LoadsFound& loads, const std::set<int>& replaced,
               std::set<int> given)
      : there_(there), loads_(loads), replaced_(replaced), used_(std::move(given)) {}
  // One that the replaced case names, of a wave or not; 0: none.
  int take(int replaced, bool ofWave) {
    if (loads_.there == nullptr) return 0;
    for (const int number : loads_.there->of(replaced)) {
      const bool isFree = there_.at(number) == nullptr && !loads_.loadsThere.contains(number) &&
                          !staysInUse(number, loads_, replaced_);
      if (isFree && loads_.wavesThere.contains(number) == ofWave && used_.insert(number).second)
        return number;
    }
    return 0;
  }

 private:
  const ResultCases& there_;
  const LoadsFound& loads_;
  const std::set<int>& replaced_;
  std::set<int> used_;
};

// Which waves do the cases belong to?
class WaveSettling {
 public:
  WaveSettling(const ResultCases& there, const std::vector<CaseRequest>& requests,
               const LoadsFound& loads, CasePlan& plan, int last)
      : there_(there),
        requests_(requests),
        loads_(loads),
        plan_(plan),
        replaced_(referencesOf(plan.cases)),
        freed_(there, loads, replaced_, numbersIn(plan.loads)),
        last_(last) {
    for (const auto& [load, place] : plan.loads) {
      if (loads.waves.contains(load)) ofWaves_.insert(place.number);
    }
  }

  void run() {
    for (std::size_t i = 0; i < plan_.cases.size(); ++i) {
      if (plan_.cases[i].refusal == CaseRefusal::None) settle(plan_.cases[i], requests_[i]);
    }
    settleAbsentLoads();
  }

 private:
  static std::set<int> referencesOf(const std::vector<PlannedCase>& cases) {
    std::set<int> references;  // new ones may be there from an earlier COPY
    for (const PlannedCase& one : cases) {
      if (one.refusal == CaseRefusal::None) references.insert(one.reference);
    }
    return references;
  }
  // Whether result cases name it that stay.
  bool isShared(int number) const { return staysInUse(number, loads_, replaced_); }

  void settle(PlannedCase& one, const CaseRequest& request) {
    const RDRESREF& source = request.source;
    const auto wave = loads_.waveOf(source.reference);
    const bool isWave = wave != loads_.waves.end();
    const int number = isWave ? wave->first : source.reference;  // there
    const bool hasForces = loads_.forces.contains(number);
    if (isWave || hasForces) one.sourceWave = number;
    if (!isWave) {
      if (!hasForces) one.wave = 0;
    } else {
      if (loads_.hasLoads) {
        one.wave = plan_.loads.at(number).number;
      } else {
        settleAlone(one, source, *wave);
      }
      const bool isOfOthers =
          isShared(one.wave) || (there_.at(one.wave) != nullptr && !replaced_.contains(one.wave));
      one.sharesWave = loads_.hasLoads && !hasForces && one.wave != one.reference && isOfOthers &&
                       plan_.loads.at(number).kind == LoadPlace::IsThere;
    }
    one.keepsWave =
        one.isReplaced() &&
        (one.wave != one.reference ? isShared(one.reference) || ofWaves_.contains(one.reference)
                                   : isShared(one.reference) && !hasForces);
    if (!one.isNew)
      one.hasOthersInPlace = there_.notToldApart(*there_.at(one.reference)).size() > 1 ||
                             there_.fitting(request.replaced).size() > 1;
  }

  // Without loads a wave stands with its results, but not in the place of other loads: then it goes
  // where that of the replaced case was, or behind the last number.
  void settleAlone(PlannedCase& one, const RDRESREF& source,
                   const std::pair<const int, Wave>& wave) {
    const int place = one.reference;
    const RDRESREF* const replaced = there_.at(place);
    // Loads that no wave here tells of are those that the source names.
    const bool areItsLoads = wave.first == place && loads_.namedLoads.contains(wave.first) &&
                             !loads_.wavesThere.contains(place) && !isShared(place) &&
                             replaced != nullptr && replaced->isOfWave() == source.isOfWave();
    const bool isTaken = loads_.loadsThere.contains(place) || isShared(place);
    const bool isSame =
        loads_.isAt(place, wave.second) && !(isShared(place) && loads_.forces.contains(wave.first));
    if (isTaken && !areItsLoads && !isSame) {
      const int former = freed_.take(place, true);
      one.wave = former != 0 ? former : ++last_;
    }
    // Its loads may be here under their number in the source: the same wave, unless it has the
    // forces of another analysis, or a load case that nothing calls a wave.
    const bool areHere =
        wave.first == source.reference && loads_.loadsThere.contains(wave.first) &&
        (loads_.isAt(wave.first, wave.second)
             ? !loads_.forces.contains(wave.first)
             : one.wave == one.reference && !loads_.wavesThere.contains(wave.first));
    if (one.wave != wave.first && !areHere) one.loadOfWave = wave.first;
  }

  // Loads of others must not pass for those that the source lacks.
  void settleAbsentLoads() {
    if (loads_.absentLoads.empty()) return;
    const int offset = offsetOfOthers();
    std::set<int> given = numbersIn(plan_.loads);
    for (const auto& [load, number] : loads_.asked) given.insert(number);  // it may come later
    last_ = std::max({last_, loads_.taken.last(), offset + loads_.last, highestNumber(plan_.loads),
                      given.empty() ? 0 : *given.rbegin()});
    for (const auto& [load, names] : loads_.absentLoads) {
      LoadPlace& place = plan_.loads[load];
      place = {offset + load, LoadPlace::IsNowhere};
      if (!loads_.loadsThere.contains(place.number) && !loads_.wavesThere.contains(place.number) &&
          !given.contains(place.number))
        continue;
      place.number = 0;
      for (std::size_t i = 0; i < plan_.cases.size() && place.number == 0; ++i) {
        if (plan_.cases[i].isReplaced() && names.contains(requests_[i].source.reference))
          place.number = freed_.take(plan_.cases[i].reference, false);
      }
      if (place.number == 0) place.number = ++last_;
      ++plan_.renumberedAbsent;
    }
  }
  // They go along with the loads that the source has.
  int offsetOfOthers() const {
    std::set<int> offsets;
    for (const auto& [load, place] : plan_.loads) {
      if (place.isAsked) continue;
      if (place.kind == LoadPlace::Comes) return offsetOfLoads(loads_);
      offsets.insert(place.number - load);
    }
    return offsets.size() == 1 ? *offsets.begin() : 0;
  }

  const ResultCases& there_;
  const std::vector<CaseRequest>& requests_;
  const LoadsFound& loads_;
  CasePlan& plan_;
  const std::set<int> replaced_;
  FreedNumbers freed_;
  std::set<int> ofWaves_;  // numbers that those of the source get
  int last_;               // number that is taken
};

std::map<int, std::set<std::size_t>> findCasesOfLoads(const CasePlan& plan,
                                                      const std::vector<CaseRequest>& requests,
                                                      const LoadsFound& loads) {
  std::map<int, std::set<std::size_t>> found;
  for (const auto& [load, number] : numbersOfComing(plan.loads)) found[load];
  std::multimap<int, std::size_t> places;  // by reference in the source
  for (std::size_t i = 0; i < requests.size(); ++i) {
    const int source = requests[i].source.reference;
    places.emplace(source, i);
    const auto wave = loads.waveOf(source);
    if (wave != loads.waves.end() && found.contains(wave->first)) found[wave->first].insert(i);
  }
  for (auto& [load, cases] : found) {
    const auto names = loads.namedLoads.find(load);
    if (names == loads.namedLoads.end()) continue;
    for (const int source : names->second) {
      const auto [first, last] = places.equal_range(source);
      for (auto place = first; place != last; ++place) cases.insert(place->second);
    }
  }
  return found;
}

void refuseProtected(std::vector<PlannedCase>& cases, const std::set<int>& unprotected) {
  for (PlannedCase& one : cases) {
    if (one.isReplaced() && !unprotected.contains(one.reference))
      one.refusal = CaseRefusal::Protected;
  }
}

}  // namespace

std::vector<PlannedCase> settlePlaces(const ResultCases& there,
                                      const std::vector<CaseRequest>& requests,
                                      const std::set<int>& unprotected) {
  std::vector<PlannedCase> cases = findReplaced(there, requests, unprotected);
  numberCases(cases, there, requests, there.highestReference(), nullptr, {});
  return cases;
}

CaseInPlace caseInPlace(const ResultCases& own, const RDRESREF& replaced, const CaseAddress& asked,
                        const std::set<int>& places, const std::set<int>& unprotected) {
  if (const RDRESREF* const same = sameCase(own, replaced)) return {same->reference};
  std::vector<const RDRESREF*> found = own.notToldApart(replaced);
  if (found.empty()) {
    found = own.fitting(asked);  // the former one, where it comes by keys
    if (found.size() > 1) return {};
  }
  const auto isOfAnother = [&](const RDRESREF* one) { return places.contains(one->reference); };
  if (std::ranges::all_of(found, isOfAnother)) return {};
  const int only = found.size() == 1 ? found.front()->reference : 0;
  if (unprotected.contains(only) && fits(*found.front(), asked)) return {only};
  return {0, true};
}

CasePlan settleCases(const ResultCases& there, const std::vector<CaseRequest>& requests,
                     const std::set<int>& unprotected, const LoadsFound& loads) {
  CasePlan plan;
  plan.cases = findReplaced(there, requests, unprotected);
  refuseProtected(plan.cases, unprotected);

  int last = std::max(there.highestReference(),
                      offsetsBehind(loads.taken, !loads.waves.empty()).resultCase);
  if (loads.hasLoads) {
    std::vector<CopiedCase> copied;
    for (std::size_t i = 0; i < requests.size(); ++i) {
      const PlannedCase& one = plan.cases[i];
      if (one.refusal == CaseRefusal::None)
        copied.push_back({requests[i].source.reference, one.reference, one.isNew});
    }
    plan.loads = settleLoads(loads, there, copied);
    // The load cases of further waves may still want result cases of their numbers.
    if (!loads.waves.empty()) last = std::max(last, highestNumber(plan.loads));
  }

  numberCases(plan.cases, there, requests, last, &loads, plan.loads);
  if (loads.areChosen) plan.casesOfLoads = findCasesOfLoads(plan, requests, loads);
  for (const PlannedCase& one : plan.cases) last = std::max(last, one.reference);
  WaveSettling(there, requests, loads, plan, last).run();
  return plan;
}

}  // namespace quandel
