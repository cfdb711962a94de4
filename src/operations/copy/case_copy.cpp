/*
 * Copies result or load cases into pairs of superelements and keeps the books about it. For one
 * case and pair, room is made first, then the writer copies; failures are noted by the index of
 * the case, so that later pairs can pass over it. For loads, the names at the destination are
 * noted before the copy and put back after it where they are missing. What has come where goes
 * into the shared copy settings, from which a later copy learns which superelements must follow
 * when a load gets another number.
 */
#include "operations/copy/case_copy.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "operations/copy/left_out_data.h"
#include "operations/copy/run_loads.h"

namespace quandel {

// `there` decides what is copied: results with it, loads when it is null.
CaseCopy::CaseCopy(std::span<CopiedPair> pairs, CopyWriter& writer, std::vector<AskedCase> asked,
                   const std::vector<PlannedCase>& planned, const ResultCases* there)
    : pairs_(pairs),
      writer_(writer),
      cases_(there != nullptr ? resultCasePortion : loadCasePortion, planned, pairs.size(), there),
      asked_(std::move(asked)) {
  // The highest reference of the whole plan, not of one case: bring passes it on with every
  // portion.
  for (const PlannedCase& one : planned) highestCase_ = std::max(highestCase_, one.reference);
}

void CaseCopy::refuseProtected() { say(asLost(1), "NOT COPIED: Destination was protected."); }

// A case that failed in one superelement is given up for the others. Asking is not silent: each
// yes prints the reason.
bool CaseCopy::isGivenUp(std::size_t i) const {
  if (!cases_.hasFailed(i)) return false;
  say(asLost(0), "NOT COPIED: It could not be copied into another superelement.");
  return true;
}

CaseCopy::Outcome CaseCopy::bring(std::size_t i, const CopiedPair& pair, bool mayReplace,
                                  Portion portion) {
  // Room comes before the copy. A refusal leaves out this case for this pair, while a failure ends
  // the whole copy.
  switch (cases_.makeRoom(i, pair.destination, mayReplace)) {
    case CasesUnderway::Room::Made:
      break;
    case CasesUnderway::Room::Refused:
      return Outcome::NotCopied;
    case CasesUnderway::Room::Failed:
      writer_.endAfterReport();
      return Outcome::Ended;
  }
  portion.highestCase = highestCase_;
  const int status = writer_.copy(pair, portion);
  // These two end everything; any other failure concerns this case alone, which is noted so that
  // isGivenUp answers yes from then on.
  if (status == portionBrokenOff || status == noRoomForCases) return Outcome::Ended;
  if (status != portionCopied) {
    cases_.noteFailed(i);
    return Outcome::NotCopied;
  }
  say(asText, "Copy completed.");
  return Outcome::Copied;
}

bool CaseCopy::noteLoadName(int superelement, int load, int number) {
  RunLoads& run = runLoads(copyDestination);
  CaseName name;
  // The whole destination is searched once for each number, however many superelements ask for it.
  if (namesSought_.insert(number).second) {
    if (const ServiceStatus failure = findLoadName(copyDestination, number, name))
      return writer_.fail(failure);
    if (name.exists) run.lastNames[number] = name;
  }
  ServiceStatus failure = useSuperelement(copyDestination, superelement);
  // A superelement that does not exist yet has no name to keep.
  if (isMissing(failure)) return true;
  if (!failure) failure = readCaseName(number, name, LoadNames::group);
  if (failure) return writer_.fail(failure);
  if (name.exists) run.formerNames.add(number, name.name);
  const auto last = run.lastNames.find(number);
  // Without a name of its own, the superelement falls back on the one that the search found
  // elsewhere in the destination.
  if (!name.exists && last != run.lastNames.end()) name = last->second;
  if (name.exists) formerNames_.emplace_back(load, std::move(name));
  return true;
}

bool CaseCopy::keepLoadNames(int superelement) {
  ServiceStatus failure;
  bool isChanged = false;
  // Taking the list out empties it, so the names of this superelement are not applied to the next
  // one, not even when the loop breaks off.
  for (const auto& [load, former] : std::exchange(formerNames_, {})) {
    CaseName name;
    // Reading and storing a name do not say where, so the superelement has to be selected first,
    // and again after the search in the source.
    failure = useSuperelement(copyDestination, superelement);
    if (!failure) failure = readCaseName(former.reference, name, LoadNames::group);
    if (failure) break;
    // Nothing to do if a name is there after the copy, or if the load did not arrive: a name must
    // not stand without its load.
    if (name.exists || !hasCase(loadsPortion, former.reference)) continue;
    // An entry is made even if the source has no name, so each load is looked up there once.
    const auto [ofSource, isNew] = namesInSource_.try_emplace(load);
    if (isNew) failure = findLoadName(writer_.source(), load, ofSource->second);
    name = ofSource->second;
    if (!failure) failure = useSuperelement(copyDestination, superelement);
    // The source's name goes first and the former one fills the gap. Either is stored under the
    // number at the destination, which can differ from that in the source.
    if (!name.exists) name = former;
    name.reference = former.reference;
    if (!failure) failure = storeCaseName(name, LoadNames::group);
    if (failure) break;
    isChanged = true;
  }
  // Saved once for all names, and not at all after a failure or without a change.
  if (!failure && isChanged) failure = saveSuperelementData(superelement);
  return !failure || writer_.fail(failure);
}

// `coming` leads from the load in the source to its number at the destination. Requests are passed
// over if their load does not come, comes under another number, or has no occurrence above 0.
bool CaseCopy::countOn(int superelement, const std::map<int, int>& coming) {
  for (const LoadRequest& one : COPYSETTINGS.loadCases.requests) {
    const auto load = coming.find(one.source);
    const bool isThere = load != coming.end() && load->second == one.destination;
    if (isThere && one.occurrence > 0 &&
        RWDREF(copyDestination, superelement, one.destination, one.attribute, one.occurrence) < 0)
      return writer_.endAfterReport();
  }
  return true;
}

std::vector<SuperelementPair> CaseCopy::copiedBefore() const {
  std::vector<SuperelementPair> others;
  for (const auto& [source, there] : COPYSETTINGS.earlierLoads.superelements) {
    // Superelements that are a destination of this copy get the loads anyway; the rest are those
    // that an earlier copy reached.
    if (std::ranges::find(pairs_, there, &CopiedPair::destination) == pairs_.end())
      others.push_back({source, there});
  }
  return others;
}

bool CaseCopy::bringToOthers(const LoadPlaces& places, bool& isMoved) {
  const EarlierLoads& earlier = COPYSETTINGS.earlierLoads;
  std::map<int, int> coming;
  for (const auto& [load, place] : places) {
    const auto before = earlier.places.find(load);
    // A load that went to 5 before and goes to 12 now has moved: the superelements copied earlier
    // need it under 12, too. Loads that are new or keep their number need nothing.
    if (before == earlier.places.end() || before->second.number == place.number) continue;
    isMoved = true;
    // What is there already counts as moved but is not copied again.
    if (place.kind != LoadPlace::IsThere) coming.emplace(load, place.number);
  }
  // Stops at the first superelement that fails and answers false.
  return coming.empty() || std::ranges::all_of(copiedBefore(), [&](const SuperelementPair& other) {
           return writer_.copyLoads({other}, coming, "Copy of loads completed.");
         });
}

void CaseCopy::noteLoadPlaces(const LoadPlaces& places, int behind) const {
  EarlierLoads& earlier = COPYSETTINGS.earlierLoads;
  // The offset of the first copy that had loads stays for all later ones.
  if (!places.empty() && !earlier.offset) earlier.offset = behind;
  for (const auto& [load, place] : places) {
    const auto [known, isFirst] = earlier.places.emplace(load, place);
    // If a load was brought under this number before, a later copy that finds it in place must not
    // wipe out that it was brought.
    const bool hasCome = !isFirst && known->second.number == place.number &&
                         known->second.isBrought() && !place.isBrought();
    if (!hasCome) known->second = place;
    // A request for all loads does not count as a choice of number; one for this very load does.
    const bool hasGivenNumber =
        place.isAsked && std::ranges::any_of(COPYSETTINGS.loadCases.requests, [&](const auto& one) {
          return one.source == load && !one.isOfAll;
        });
    if (place.kind == LoadPlace::Comes && !hasGivenNumber)
      runLoads(copyDestination).beside.insert(place.number);
  }
  for (const CopiedPair& pair : pairs_) {
    if (pair.isSkipped()) continue;
    earlier.superelements.emplace(pair.source, pair.destination);
    for (const auto& [load, place] : places)
      earlier.noteReached(load, {pair.source, pair.destination});
  }
}

// Status 1 means that nothing was renamed and is no failure; below 0 the case counts as failed.
void CaseCopy::noteCopied(std::size_t i, int status) {
  if (status == 0) say(asText, "Rename completed.");
  if (status == 1) say(asText, "Rename not performed.");
  if (status < 0) {
    writer_.endAfterReport();
    say(asLost(0), "Rename failure = {}", status);
  }
  cases_.noteCopied(i, status < 0);
}

void CaseCopy::settle() {
  // The closing work is done after a failure, too.
  if (!cases_.settle()) writer_.endAfterReport();
  finish();
}

void CaseCopy::notePlaces(std::set<int>& superelements) const {
  for (const CopiedPair& pair : pairs_) {
    if (!pair.isSkipped()) superelements.insert(pair.destination);
  }
}

void CaseCopy::compareBodies() {
  std::vector<int> copied;
  // The cases share their index with the list of those asked for, so the two must keep the same
  // order.
  for (std::size_t i = 0; i < asked_.size(); ++i) {
    if (cases_.isWhole(i)) copied.push_back(asked_[i].source);
  }
  // If cases were asked for and none came whole, there is nothing to compare. If none were asked
  // for, the comparison goes on with an empty list.
  if (copied.empty() && !asked_.empty()) return;
  for (const CopiedPair& pair : pairs_) {
    if (!pair.isSkipped() && nameOtherBodies(writer_.source(), pair.source, copyDestination,
                                             pair.destination, copied) != 0)
      writer_.endAfterReport();
  }
}

}  // namespace quandel
