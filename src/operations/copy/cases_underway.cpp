#include "operations/copy/cases_underway.h"

#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/record_reader.h"
#include "operations/copy/copy_command.h"

namespace quandel {

bool CasesUnderway::isWhole(std::size_t i) const {
  const State& one = states_[i];
  return one.copies > 0 && !one.hasFailed && one.superelements == superelements_;
}

int CasesUnderway::placeOf(std::size_t i, const RDRESREF* REPLACED) const {
  const PlannedCase& one = cases_[i];
  if (REPLACED == nullptr) return one.reference;
  const auto isThere = [&](int reference) {
    RDRESREF found;
    return RecordReader().fetch(found, {reference}) == 0 && !canBeToldApart(found, *REPLACED);
  };
  if (hasCase(portion_, one.reference)) return isThere(one.reference) ? one.reference : 0;
  for (const int former : one.formerReferences) {
    if (isThere(former)) return former;
  }
  return one.reference;
}

int CasesUnderway::waveBeside(std::size_t i, int place) const {
  return cases_[i].wave == cases_[i].reference ? place : cases_[i].wave;
}

CasesUnderway::Room CasesUnderway::makeRoom(std::size_t i, int superelement, bool mayReplace,
                                            const RDRESREF* REPLACED) {
  int destination = superelement;
  const PlannedCase& one = cases_[i];
  ServiceStatus failure = useSuperelement(copyDestination, destination);
  int place = one.reference;
  if (!failure) {
    if (!mayReplace && hasCase(portion_, one.reference)) {
      say(asError, "Resultcase already exist and is protected");
      noteFailed(i);
      return Room::Refused;
    }
    place = placeOf(i, REPLACED);
    if (place == 0) {
      say(asLost(1), "NOT COPIED: The superelement has another case under its reference, {}.",
          one.reference);
      noteFailed(i);
      return Room::Refused;
    }
  }
  states_[i].isBegun = true;
  if (isMissing(failure)) failure = {};
  if (!failure && place != one.reference)
    failure = replaced_.take(superelement, i, place, waveBeside(i, place));
  if (!failure) failure = replaced_.take(superelement, i, one.reference, one.wave);
  if (!failure) return Room::Made;
  noteFailed(i);
  reportUnhandled(failure.service, failure.status);
  return Room::Failed;
}

bool CasesUnderway::forgetInTop(std::size_t i, int top) {
  states_[i].isBegun = true;
  const ServiceStatus failure = replaced_.takeFromList(top, i, cases_[i].reference);
  return !failure || reportUnhandled(failure.service, failure.status) == 0;
}

bool CasesUnderway::clear(std::size_t i, int superelement, const RDRESREF* REPLACED,
                          bool& HADRESULTS) {
  HADRESULTS = false;
  int destination = superelement;
  ServiceStatus failure = useSuperelement(copyDestination, destination);
  if (isMissing(failure)) return true;
  const int place = failure ? 0 : placeOf(i, REPLACED);
  if (place != 0) {
    states_[i].isBegun = true;
    failure = replaced_.take(superelement, i, place, waveBeside(i, place));
    HADRESULTS = replaced_.hadResults(superelement, i);
  }
  return !failure || reportUnhandled(failure.service, failure.status) == 0;
}

void CasesUnderway::noteCopied(std::size_t i, bool hasFailed) {
  ++states_[i].copies;
  ++states_[i].superelements;
  if (hasFailed) noteFailed(i);
}

bool CasesUnderway::leaveOut(std::size_t i, int superelement, bool isReplaced,
                             const RDRESREF* REPLACED) {
  ++states_[i].superelements;
  int there = superelement;
  // When no other superelement brings the case, the old one stays.
  if (superelements_ == 1 && isReplaced && !useSuperelement(copyDestination, there) &&
      hasCase(portion_, placeOf(i, REPLACED))) {
    say(asLost(1), {"NOT COPIED: The superelement has no such case.",
                    "            What it has in the place of the case stays."});
    return true;
  }
  tellWhatGoes(isReplaced);
  return !isReplaced || makeRoom(i, superelement, true, REPLACED) != Room::Failed;
}

void CasesUnderway::tellWhatGoes(bool isReplaced) {
  say(asHarmless, "NOT COPIED: The superelement has no such case.");
  if (isReplaced) say(asHarmless, "            What it had in the place of the case goes.");
}

void CasesUnderway::passOver() {
  for (State& one : states_) ++one.superelements;
}

bool CasesUnderway::settle() {
  ServiceStatus failure;
  for (std::size_t i = 0; i < states_.size() && !failure; ++i) {
    if (!states_[i].isBegun || isWhole(i)) continue;
    failure = replaced_.bringBack(i);
  }
  if (!failure) failure = replaced_.release();
  if (!failure) return true;
  giveUpCommand();  // the file may hold parts of both
  reportUnhandled(failure.service, failure.status);
  return false;
}

}  // namespace quandel
