/*
 * Keeps account of a copy that goes superelement by superelement, so that a case ends either whole
 * or undone. makeRoom, clear and leaveOut look up what stands in the place of a case and hand it
 * to replaced_, while noteCopied, leaveOut and passOver count the superelement as dealt with in
 * states_. settle has to come last, since it judges by the finished counts: it brings back what
 * did not come whole, gives up the rest, and then lets sums follow the cases that stood under
 * another reference.
 */
#include "operations/copy/cases_underway.h"

#include <algorithm>
#include <array>

#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/record_reader.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/moved_cases.h"
#include "operations/known_cases.h"

namespace quandel {

// states_ takes its size from the member cases_, which is declared before it and so is already
// filled; the parameter has been moved from by then.
CasesUnderway::CasesUnderway(CopyPortion portion, std::vector<PlannedCase> cases,
                             std::size_t superelements, const ResultCases* there)
    : portion_(portion),
      cases_(std::move(cases)),
      superelements_(superelements),
      there_(there),
      states_(cases_.size()),
      replaced_(portion) {
  for (const PlannedCase& one : cases_) {
    if (one.refusal == CaseRefusal::None) places_.insert(one.reference);
  }
  // The owners are needed only by findPlace, and only for cases with this flag, so other copies
  // are spared reading all the lists.
  if (std::ranges::any_of(cases_, &PlannedCase::hasOthersInPlace)) findOwners();
}

// Runs from the constructor, before this object takes anything out, so owners_ shows the
// destination as it was. A list that can't be read adds no owners, and areBeside then finds
// nothing in common.
void CasesUnderway::findOwners() {
  SuperelementList there;
  if (listSuperelements(copyDestination, there)) return;
  for (const int superelement : there.all()) {
    ResultCases* cases = nullptr;
    if (listsOthers(superelement) || findKnown(copyDestination, std::array{superelement}, cases))
      continue;
    for (const auto& one : cases->all()) owners_[one.first].insert(superelement);
  }
}

// Looking up an unknown reference adds an empty set to owners_. That is harmless while the other
// set is being walked, because a map leaves its elements where they are when it grows.
bool CasesUnderway::areBeside(int reference, int other) {
  return other != reference && std::ranges::any_of(owners_[reference], [&](int owner) {
           return owners_[other].contains(owner);
         });
}

// With three superelements of which two have the case, copies is 2 and superelements 3, which
// counts as copied. Before the third is dealt with, the answer is still false.
bool CasesUnderway::isCopied(std::size_t i) const {
  const State& one = states_[i];
  return one.copies > 0 && !one.hasFailed && one.superelements == superelements_;
}
// Parts are checked with isCopied, one level deep: the parts of a part are not looked at.
bool CasesUnderway::isWhole(std::size_t i) const {
  return isCopied(i) &&
         std::ranges::all_of(states_[i].parts, [&](std::size_t part) { return isCopied(part); });
}

// The top is looked up once and kept in top_. For load cases, or when the list can't be read, it
// becomes 0, which stands for none.
bool CasesUnderway::listsOthers(int superelement) {
  if (!top_) {
    SuperelementList there;
    const bool isKnown =
        portion_ == resultCasePortion && !listSuperelements(copyDestination, there);
    top_ = isKnown && there.hasTopAbove() ? there.top : 0;
  }
  return superelement == *top_;
}

ServiceStatus CasesUnderway::findPlace(std::size_t i, int superelement, Place& place) {
  place = {};
  const PlannedCase& one = cases_[i];
  const bool isList = listsOthers(superelement);
  // hasCase and hasResults are given only a reference, so the superelement has to be chosen before
  // they are asked.
  if (const ServiceStatus failure = useSuperelement(copyDestination, superelement)) return failure;
  bool isThere = hasCase(portion_, one.reference);
  // In the top superelement, a case without results there is a mere list entry. It then counts
  // neither as the replaced case nor as one that takes the reference.
  place.isListed = isThere && isList && !hasResults(one.reference);
  isThere = isThere && !place.isListed;
  const RDRESREF* const replaced = replacedBy(i);
  RDRESREF known;
  if (isThere && (replaced == nullptr || (RecordReader().fetch(known, {one.reference}) == 0 &&
                                          !canBeToldApart(known, *replaced)))) {
    place.reference = one.reference;
    return {};
  }
  // Reached with isThere still true only when the case under this reference can be told apart from
  // the replaced one, so it is a different case.
  place.isTaken = isThere;
  if (!one.hasOthersInPlace) return {};
  ResultCases *cases = nullptr, own;
  if (const ServiceStatus failure = findKnown(copyDestination, std::array{superelement}, cases))
    return failure;
  const CaseAddress& asked = COPYSETTINGS.resultCases.requests[i].replaced;
  std::vector<const RDRESREF*> found = cases->notToldApart(*replaced);
  if (found.empty()) found = cases->fitting(asked);  // the former one, which others have no more
  // What another superelement has beside the case is none of its former states.
  if (std::ranges::any_of(
          found, [&](const RDRESREF* other) { return areBeside(one.reference, other->reference); }))
    return {};
  // In the top superelement only cases with results of their own are candidates; the rest belong
  // to the lists of others.
  for (const RDRESREF* other : found) {
    if (!isList || hasResults(other->reference)) own.set(*other);
  }
  // Assigns the base part alone, so that isListed and isTaken keep what was found above.
  static_cast<CaseInPlace&>(place) =
      caseInPlace(own, *replaced, asked, places_, COPYSETTINGS.unprotectedCases);
  return {};
}

const RDRESREF* CasesUnderway::replacedBy(std::size_t i) const {
  return there_ != nullptr && cases_[i].isReplaced() ? there_->at(cases_[i].reference) : nullptr;
}

ServiceStatus CasesUnderway::takeOut(std::size_t i, int superelement, const Place& place) {
  const PlannedCase& one = cases_[i];
  const int reference = place.reference;
  // Set before anything is taken, so that settle also brings back a case whose removal fails
  // halfway.
  states_[i].isBegun = true;
  if (reference != one.reference) {
    // The top superelement lists it again when others still have it.
    int top = 0;
    ServiceStatus failure = useFirstSuperelement(copyDestination, top);
    if (!failure && top != superelement) failure = replaced_.takeFromList(top, i, reference);
    if (failure) return failure;
    if (!place.isTaken && !places_.contains(reference))
      moves_.push_back({i, superelement, reference});
  }
  // The reference is passed on as the wave only when the planned case is its own wave, otherwise
  // 0. keepsWave counts only if the case stands under its planned reference.
  return replaced_.take(superelement, i, reference, one.wave == one.reference ? reference : 0,
                        one.keepsWave && reference == one.reference);
}

void CasesUnderway::tellWhatGoes(bool hasGone) {
  say(asNote, "NOT COPIED: The superelement has no such case.");
  if (hasGone) say(asNote, "            What it had in the place of the case goes.");
}

void CasesUnderway::tellWhatStays(const RDRESREF& replaced) {
  say(asLost(1),
      "            Another resultcase {} {} stays there: nothing tells that it is meant.",
      replaced.number, replaced.run);
}

// Refusals come before anything is taken here, but they still mark the case as failed, so settle
// undoes what earlier superelements gave up for it. A case that the top only lists is no reason to
// refuse, even without mayReplace.
CasesUnderway::Room CasesUnderway::makeRoom(std::size_t i, int superelement, bool mayReplace) {
  const PlannedCase& one = cases_[i];
  Place place;
  ServiceStatus failure = findPlace(i, superelement, place);
  if (!failure && !mayReplace && (place.reference != 0 || place.isTaken)) {
    say(asError, "Resultcase already exist and is protected");
    noteFailed(i);
    return Room::Refused;
  }
  if (!failure && place.isTaken) {
    say(asLost(1), "NOT COPIED: The superelement has another case under its reference, {}.",
        one.reference);
    noteFailed(i);
    return Room::Refused;
  }
  // A superelement that does not exist yet has nothing in the way; place is still empty then, and
  // only the new reference is noted below.
  if (isMissing(failure)) failure = {};
  states_[i].isBegun = true;
  if (!failure && place.reference != 0 && place.reference != one.reference)
    failure = takeOut(i, superelement, place);
  // Also needed after takeOut, which dealt with the former reference; this one is for the
  // reference that the new case gets.
  if (!failure)
    failure = replaced_.take(superelement, i, one.reference, one.sharesWave ? 0 : one.wave,
                             one.keepsWave);
  if (!failure && place.keepsOther) tellWhatStays(*replacedBy(i));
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

bool CasesUnderway::clear(std::size_t i, int superelement, const std::function<void()>& announce) {
  Place place;
  ServiceStatus failure = findPlace(i, superelement, place);
  if (isMissing(failure)) return true;
  if (!failure && place.isListed && !forgetInTop(i, superelement)) return false;
  if (!failure && place.reference != 0) failure = takeOut(i, superelement, place);
  if (failure) return reportUnhandled(failure.service, failure.status) == 0;
  // Asked after takeOut, because replaced_ answers for what it has taken. Losing a mere list entry
  // is passed over in silence.
  const bool hadResults = place.reference != 0 && replaced_.hadResults(superelement, i);
  if (!hadResults && !place.keepsOther) return true;
  announce();
  tellWhatGoes(hadResults);
  if (place.keepsOther) tellWhatStays(*replacedBy(i));
  return true;
}

// A failed copy is counted too; hasFailed alone then keeps the case from being whole.
void CasesUnderway::noteCopied(std::size_t i, bool hasFailed) {
  ++states_[i].copies;
  ++states_[i].superelements;
  if (hasFailed) noteFailed(i);
}

bool CasesUnderway::leaveOut(std::size_t i, int superelement, bool isReplaced, bool isListed) {
  // Counted ahead of every return, since the superelement is dealt with whatever follows. copies
  // stays as it is, so a case that no superelement brings never becomes whole.
  ++states_[i].superelements;
  Place place;
  ServiceStatus failure;
  if (isReplaced) failure = findPlace(i, superelement, place);
  // When no other superelement brings the case, the old one stays.
  if (superelements_ == 1 && !failure && (place.reference != 0 || place.keepsOther)) {
    say(asLost(1), {"NOT COPIED: The superelement has no such case.",
                    "            What it has in the place of the case stays."});
    return true;
  }
  if (!failure && place.isListed && !forgetInTop(i, superelement)) return false;
  if (!failure && place.reference != 0) failure = takeOut(i, superelement, place);
  if (failure && !isMissing(failure)) return reportUnhandled(failure.service, failure.status) == 0;
  // Where only a list was expected, just the loss of real results is worth a message; elsewhere
  // any former case that went is.
  const bool hasGone = place.reference != 0 && (!isListed || replaced_.hadResults(superelement, i));
  if (!isListed || hasGone || place.keepsOther) tellWhatGoes(hasGone);
  if (place.keepsOther) tellWhatStays(*replacedBy(i));
  return true;
}

// Without this step the counts would stay below superelements_ and no case could become whole.
void CasesUnderway::passOver() {
  for (State& one : states_) ++one.superelements;
}

// Sums follow a case that stood elsewhere: where it was replaced, and once no superelement has it
// there any more, also where it is missing.
ServiceStatus CasesUnderway::moveSums() {
  std::map<int, std::map<int, int>> moves;  // by superelement
  std::map<int, int> gone;
  for (const Move& move : moves_) {
    if (!isWhole(move.of)) continue;
    const int reference = cases_[move.of].reference;
    moves[move.superelement][move.former] = reference;
    // If former 7 became 12 in one superelement and 15 in another, its entry turns to 0 and is
    // dropped below. Each of the two still keeps its own move in moves.
    const auto known = gone.try_emplace(move.former, reference).first;
    if (known->second != reference) known->second = 0;  // not the same case everywhere
  }
  std::erase_if(gone, [](const auto& move) { return move.second == 0; });
  if (moves.empty()) return {};
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(copyDestination, there)) return failure;
  std::vector<int> others;
  for (const int superelement : there.all()) {
    // The top is skipped because it lists cases of others, so hasCase there would not show that
    // the superelement itself has one.
    if (listsOthers(superelement)) continue;
    const ServiceStatus failure = useSuperelement(copyDestination, superelement);
    if (isMissing(failure)) continue;
    if (failure) return failure;
    others.push_back(superelement);
    // A former case that any of these superelements still has is no longer gone, so sums elsewhere
    // go on meaning it.
    std::erase_if(gone, [&](const auto& move) { return hasCase(portion_, move.first); });
  }
  // insert leaves existing keys alone: a superelement's own move wins over the general one. This
  // has to wait until the loop above has seen all superelements, as gone may shrink up to the
  // last.
  for (const int superelement : others) moves[superelement].insert(gone.begin(), gone.end());
  for (const auto& [superelement, all] : moves) {
    const ServiceStatus failure = moveCases(copyDestination, superelement, all, WavesOfCases::Stay);
    if (failure) return failure;
  }
  return {};
}

bool CasesUnderway::settle() {
  ServiceStatus failure;
  for (std::size_t i = 0; i < states_.size() && !failure; ++i) {
    // Cases for which nothing was taken need no undoing, and whole ones stay.
    if (!states_[i].isBegun || isWhole(i)) continue;
    // Copied but not whole means that a part is missing, so the combination goes back with it.
    if (isCopied(i)) say(asLost(1), "NOT COPIED: A combination whose cases could not be copied.");
    failure = replaced_.bringBack(i);
  }
  // release gives up what was kept, so it has to follow the last bringBack. A failure in any step
  // skips those after it.
  if (!failure) failure = replaced_.release();
  if (!failure) failure = moveSums();
  if (!failure) return true;
  giveUpCommand();  // the file may hold parts of both
  reportUnhandled(failure.service, failure.status);
  return false;
}

}  // namespace quandel
