#include "operations/copy/copy_plan.h"

#include <algorithm>

namespace quandel {

CopyWish wishOf(CopyAnswer ANSWER, bool HASREQUESTS, bool ISDESTINATIONEMPTY) {
  using Model = CopyWish::Model;
  using Cases = CopyWish::Cases;
  switch (ANSWER) {
    case copyModel:
      return {ISDESTINATIONEMPTY, Model::Whole, Cases::None, false};
    case copyResults:
      return {ISDESTINATIONEMPTY, Model::BringMissing, Cases::Results, false};
    case copyAll:
      return {ISDESTINATIONEMPTY, Model::Whole, HASREQUESTS ? Cases::Results : Cases::Loads, true};
    case copyStructure:
      return {true, Model::None, Cases::None, false};
    case copyLoads:  // they go to a model that is there already
      return {false, Model::Compare, Cases::Loads, false};
  }
  return {};
}

ModelStep settleModel(CopyWish::Model WISH, int FOUND, bool HASMODEL) {
  const bool isWhole = WISH == CopyWish::Model::Whole;
  const bool mayBring = isWhole || WISH == CopyWish::Model::BringMissing;
  switch (FOUND) {
    case identical:
      return isWhole ? ModelStep::Complete : ModelStep::Leave;
    case absentInBoth:
      return mayBring ? ModelStep::Skip : ModelStep::Leave;
    case absentInDestination:
      if (!mayBring) return ModelStep::Refuse;
      // Results belong to the model that is there, if there is one.
      return HASMODEL && !isWhole ? ModelStep::Leave : ModelStep::Bring;
    default:
      return ModelStep::Refuse;
  }
}

// --- cases ----------------------------------------------------------------------------------

CaseToReplace caseToReplace(const ResultCases& there, const CaseRequest& request,
                            const std::set<int>& taken, const std::set<int>& CLAIMED) {
  // Beside one that cannot be told from it nobody could name the other one any more.
  std::vector<const RDRESREF*> found = there.notToldApart(request.wanted);
  if (request.replaced.number == request.wanted.number &&
      request.replaced.run == request.wanted.run) {
    for (const RDRESREF* one : there.fitting(request.replaced)) {
      if (canBeToldApart(*one, request.wanted)) found.push_back(one);
    }
  }
  std::erase_if(found, [&](const RDRESREF* one) { return taken.contains(one->reference); });
  if (found.size() == 1 && CLAIMED.contains(found.front()->reference) &&
      !isSameCase(*found.front(), request.wanted))
    return {};
  if (found.size() <= 1) return {found.empty() ? 0 : found.front()->reference, false};
  const auto same = std::ranges::find_if(
      found, [&](const RDRESREF* one) { return isSameCase(*one, request.wanted); });
  return same == found.end() ? CaseToReplace{0, true} : CaseToReplace{(*same)->reference, false};
}

namespace {

// Waves of the source: their new result cases get the numbers that their load cases have in the
// destination.
struct WavePlaces {
  const LoadsFound* loads = nullptr;
  int offset = 0;
  int last = 0;  // new result cases without a wave come behind it
  int placeOf(int reference) const {
    if (loads == nullptr) return 0;
    const auto wave = loads->waveOf(reference);
    return wave == loads->waves.end() ? 0 : offset + wave->first;
  }
};

std::vector<PlannedCase> settleAt(const WavePlaces& waves, const ResultCases& there,
                                  const std::vector<CaseRequest>& requests,
                                  const std::set<int>& unprotected) {
  // Where an earlier COPY has put a case, unless it was changed since.
  const auto isStillThere = [&](const CaseRequest& request) {
    const RDRESREF* own = request.reference == 0 ? nullptr : there.at(request.reference);
    return own != nullptr && !canBeToldApart(*own, request.wanted);
  };
  std::set<int> taken;
  for (const CaseRequest& request : requests) {
    if (isStillThere(request)) taken.insert(request.reference);
  }
  std::set<int> claimed;
  for (const CaseRequest& request : requests) {
    for (const int reference : there.referencesOf(request.wanted)) claimed.insert(reference);
  }
  std::vector<PlannedCase> cases;
  ResultCases wanted;
  int last = std::max(there.highestReference(), waves.last);
  bool keepReferences = true;
  for (const CaseRequest& request : requests) {
    PlannedCase& one = cases.emplace_back();
    CaseToReplace found;
    if (isStillThere(request)) {
      one.reference = request.reference;
      one.isNew = true;
    } else {
      found = caseToReplace(there, request, taken, claimed);
      one.reference = found.reference;
      one.isNew = one.reference == 0;
    }
    const bool isAskedFor = !wanted.notToldApart(request.wanted).empty();
    if (found.isOneOfSeveral || isAskedFor) {
      one.refusal = CaseRefusal::Place;
      continue;
    }
    // A combination lists its cases by their references.
    const int ofWave = waves.placeOf(request.source.reference);
    const bool isWaveFree = ofWave > 0 && there.at(ofWave) == nullptr && !taken.contains(ofWave);
    const int reference = one.reference != 0 ? one.reference : isWaveFree ? ofWave : last + 1;
    const bool keepsReference = reference == request.source.reference;
    if (request.source.isCombined() && !(keepReferences && keepsReference)) {
      one.refusal = CaseRefusal::Cases;
      continue;
    }
    keepReferences = keepReferences && keepsReference;
    one.reference = one.wave = reference;
    last = std::max(last, reference);
    // One that is protected stays, and none can take its place beside it.
    if (one.isNew || unprotected.contains(reference)) taken.insert(reference);
    RDRESREF placed = request.wanted;
    placed.reference = cases.size();
    wanted.set(placed);
  }
  return cases;
}

// Where the loads and waves of the source come to stand.
class LoadPlaces {
 public:
  LoadPlaces(const ResultCases& there, const LoadsFound& loads) : there_(there), loads_(loads) {}

  void noteReplaced(const std::vector<PlannedCase>& cases) {
    replaced_.clear();
    for (const PlannedCase& one : cases) {
      // New ones may be there from an earlier COPY.
      if (one.refusal == CaseRefusal::None) replaced_.insert(one.reference);
    }
  }
  // Numbers without loads that only these result cases name are free again when they are replaced.
  void free() {
    for (const auto& [number, names] : loads_.namedThere) {
      if (there_.at(number) == nullptr && !loads_.loadsThere.contains(number) && !isShared(number))
        for (const int one : names) freed_[one].insert(number);
    }
  }
  // Whether result cases name it that stay.
  bool isShared(int number) const {
    const auto found = loads_.namedThere.find(number);
    return found != loads_.namedThere.end() &&
           std::ranges::any_of(found->second, [&](int one) { return !replaced_.contains(one); });
  }
  // One that the replaced case names, of a wave or not; 0: none.
  int takeFreed(int replaced, bool ofWave) {
    const auto freed = freed_.find(replaced);
    if (freed == freed_.end()) return 0;
    for (const int number : freed->second) {
      if (loads_.wavesThere.contains(number) == ofWave && used_.insert(number).second)
        return number;
    }
    return 0;
  }

  // Whether the number is that of this wave.
  bool isAt(int number, const Wave& wave) const {
    const auto found = loads_.wavesThere.find(number);
    return found != loads_.wavesThere.end() && found->second == wave;
  }
  // Whether the number is that of no other wave.
  bool mayStandAt(int number, const Wave& wave) const {
    const auto found = loads_.wavesThere.find(number);
    return found == loads_.wavesThere.end() || found->second == wave;
  }
  // Whether the loads of the destination with this offset are those of the cases.
  bool fit(int offset, const std::vector<CaseRequest>& requests,
           const std::vector<PlannedCase>& cases) const {
    for (std::size_t i = 0; i < cases.size(); ++i) {
      const auto wave = loads_.waveOf(requests[i].source.reference);
      const bool isPlacedBefore = cases[i].isNew && requests[i].reference != 0;
      if (wave == loads_.waves.end() || cases[i].refusal != CaseRefusal::None || isPlacedBefore)
        continue;
      const int number = offset + wave->first;
      if (!mayStandAt(number, wave->second)) return false;
      // Its forces would become those of other cases.
      if (loads_.forces.contains(wave->first) && isShared(number)) return false;
      // Forces have the number, too.
      const bool needsPlace =
          cases[i].isNew || (!loads_.forces.empty() && number != cases[i].reference);
      if (needsPlace && there_.at(number) != nullptr) return false;
    }
    return true;
  }
  // Without loads a wave stands with its results, but not in the place of other loads: then it goes
  // where that of the replaced case was, or behind the last number.
  int ofWaveAlone(const RDRESREF& source, int wave, int place, int& last) {
    const RDRESREF* const replaced = there_.at(place);
    // Loads that no wave here tells of are those that the source names.
    const bool areItsLoads = wave == place && loads_.namedLoads.contains(wave) &&
                             !loads_.wavesThere.contains(place) && !isShared(place) &&
                             replaced != nullptr && replaced->isOfWave() == source.isOfWave();
    const bool isTaken = loads_.loadsThere.contains(place) || isShared(place);
    const bool isSame = isAt(place, loads_.waves.find(wave)->second) &&
                        !(isShared(place) && loads_.forces.contains(wave));
    if (!isTaken || areItsLoads || isSame) return place;
    const int former = takeFreed(place, true);
    return former != 0 ? former : ++last;
  }

 private:
  const ResultCases& there_;
  const LoadsFound& loads_;
  std::set<int> replaced_;
  std::map<int, std::set<int>> freed_;  // by the replaced cases that name them
  std::set<int> used_;                  // of them
};

void refuseProtected(std::vector<PlannedCase>& cases, const std::set<int>& unprotected) {
  for (PlannedCase& one : cases) {
    if (one.isReplaced() && !unprotected.contains(one.reference))
      one.refusal = CaseRefusal::Protected;
  }
}

}  // namespace

std::vector<PlannedCase> settlePlaces(const ResultCases& THERE,
                                      const std::vector<CaseRequest>& REQUESTS,
                                      const std::set<int>& UNPROTECTED) {
  return settleAt({}, THERE, REQUESTS, UNPROTECTED);
}

CaseInPlace caseInPlace(const ResultCases& OWN, const RDRESREF& REPLACED, const CaseAddress& ASKED,
                        const std::set<int>& PLACES, const std::set<int>& UNPROTECTED) {
  if (const RDRESREF* const same = sameCase(OWN, REPLACED)) return {same->reference};
  const std::vector<const RDRESREF*> found = OWN.notToldApart(REPLACED);
  const auto isOfAnother = [&](const RDRESREF* one) { return PLACES.contains(one->reference); };
  if (std::ranges::all_of(found, isOfAnother)) return {};
  const int only = found.size() == 1 ? found.front()->reference : 0;
  if (UNPROTECTED.contains(only) && fits(*found.front(), ASKED)) return {only};
  return {0, true};
}

CasePlan settleCases(const ResultCases& THERE, const std::vector<CaseRequest>& REQUESTS,
                     const std::set<int>& UNPROTECTED, const LoadsFound& LOADS) {
  CasePlan plan;
  plan.cases = settlePlaces(THERE, REQUESTS, UNPROTECTED);
  refuseProtected(plan.cases, UNPROTECTED);
  LoadPlaces places(THERE, LOADS);
  places.noteReplaced(plan.cases);
  const CaseOffsets behind = offsetsBehind(LOADS.taken, !LOADS.waves.empty());
  WavePlaces waves{.last = behind.resultCase};
  if (LOADS.hasLoads) {
    const auto found = std::ranges::find_if(
        LOADS.offsets, [&](int offset) { return places.fit(offset, REQUESTS, plan.cases); });
    plan.copiesLoads = found == LOADS.offsets.end();
    // A load case has the same number in all superelements, also when they come one by one.
    const bool goesBeside = LOADS.earlier && *LOADS.earlier >= LOADS.lastBeside &&
                            places.fit(*LOADS.earlier, REQUESTS, plan.cases);
    plan.loadOffset = !plan.copiesLoads ? *found : goesBeside ? *LOADS.earlier : behind.loadCase;
    waves = {&LOADS, plan.loadOffset, behind.resultCase};
    // The load cases of further waves may still want result cases of their numbers.
    if (!LOADS.waves.empty()) waves.last = std::max(waves.last, plan.loadOffset + LOADS.last);
  }
  plan.cases = settleAt(waves, THERE, REQUESTS, UNPROTECTED);
  refuseProtected(plan.cases, UNPROTECTED);
  // Loads come with results.
  const auto isCopied = [](const PlannedCase& one) { return one.refusal == CaseRefusal::None; };
  plan.copiesLoads = plan.copiesLoads && std::ranges::any_of(plan.cases, isCopied);

  int last = std::max(waves.last, THERE.highestReference());
  for (const PlannedCase& one : plan.cases) last = std::max(last, one.reference);
  places.noteReplaced(plan.cases);
  places.free();
  for (std::size_t i = 0; i < plan.cases.size(); ++i) {
    PlannedCase& one = plan.cases[i];
    if (one.refusal != CaseRefusal::None) continue;
    const auto wave = LOADS.waveOf(REQUESTS[i].source.reference);
    if (wave != LOADS.waves.end()) {
      one.wave = LOADS.hasLoads
                     ? plan.loadOffset + wave->first
                     : places.ofWaveAlone(REQUESTS[i].source, wave->first, one.reference, last);
      if (wave->first != REQUESTS[i].source.reference) one.sourceWave = wave->first;
      // Its loads may be here under their number in the source: the same wave, unless it has the
      // forces of another analysis, or a load case that nothing calls a wave.
      const bool isSame = places.isAt(wave->first, wave->second);
      const bool areHere =
          one.sourceWave == 0 && LOADS.loadsThere.contains(wave->first) &&
          (isSame ? !LOADS.forces.contains(wave->first)
                  : one.wave == one.reference && !LOADS.wavesThere.contains(wave->first));
      if (!LOADS.hasLoads && one.wave != wave->first && !areHere) one.loadOfWave = wave->first;
    } else if (!LOADS.forces.contains(REQUESTS[i].source.reference)) {
      one.wave = 0;
    }
    const int ofSource = one.sourceWave != 0 ? one.sourceWave : REQUESTS[i].source.reference;
    one.keepsWave = one.isReplaced() && places.isShared(one.reference) &&
                    (one.wave != one.reference || !LOADS.forces.contains(ofSource));
    if (!one.isNew) one.hasOthersInPlace = THERE.notToldApart(*THERE.at(one.reference)).size() > 1;
  }
  // Loads of others must not pass for those that the source lacks.
  last = std::max({last, LOADS.taken.last(), plan.loadOffset + LOADS.last});
  for (const auto& [load, names] : LOADS.absentLoads) {
    const int number = plan.loadOffset + load;
    if (!LOADS.loadsThere.contains(number) && !LOADS.wavesThere.contains(number)) continue;
    int former = 0;
    for (std::size_t i = 0; i < plan.cases.size() && former == 0; ++i) {
      if (plan.cases[i].isReplaced() && names.contains(REQUESTS[i].source.reference))
        former = places.takeFreed(plan.cases[i].reference, false);
    }
    plan.otherLoads[load] = former != 0 ? former : ++last;
  }
  return plan;
}

}  // namespace quandel
