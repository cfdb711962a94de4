#include "operations/copy/cases_underway.h"

#include "foundation/messages/message_library.h"
#include "operations/copy/copy_command.h"
#include "workspace/run_outcome.h"

namespace quandel {

bool CasesUnderway::isWhole(std::size_t i) const {
  const State& one = states_[i];
  return one.copies > 0 && !one.hasFailed && one.superelements == superelements_;
}

CasesUnderway::Room CasesUnderway::makeRoom(std::size_t i, int superelement, bool mayReplace) {
  int destination = superelement;
  ServiceStatus failure = useSuperelement(copyDestination, destination);
  if (!failure && !mayReplace && hasCase(portion_, goals_[i])) {
    say(asError, "Resultcase already exist and is protected");
    noteFailed(i);
    return Room::Refused;
  }
  states_[i].isBegun = true;
  if (!failure || isMissing(failure)) failure = replaced_.take(superelement, goals_[i]);
  if (!failure) return Room::Made;
  noteFailed(i);
  reportUnhandled(failure.service, failure.status);
  return Room::Failed;
}

bool CasesUnderway::forgetInTop(std::size_t i, int top) {
  states_[i].isBegun = true;
  const ServiceStatus failure =
      replaced_.take(top, goals_[i], ReplacedCases::Extent::NumberAndName);
  return !failure || reportUnhandled(failure.service, failure.status) == 0;
}

void CasesUnderway::noteCopied(std::size_t i, bool hasFailed) {
  ++states_[i].copies;
  ++states_[i].superelements;
  if (hasFailed) noteFailed(i);
}

bool CasesUnderway::leaveOut(std::size_t i, int superelement, bool isReplaced) {
  say(asWarning, "NOT COPIED: The superelement has no such case.");
  ++states_[i].superelements;
  if (!isReplaced) return true;
  say(asWarning, "            What it had in the place of the case goes.");
  return makeRoom(i, superelement, true) == Room::Made;
}

void CasesUnderway::passOver() {
  for (State& one : states_) ++one.superelements;
}

bool CasesUnderway::settle(std::vector<std::size_t>& UNDONE) {
  ServiceStatus failure;
  for (std::size_t i = 0; i < states_.size() && !failure; ++i) {
    if (!states_[i].isBegun || isWhole(i)) continue;
    UNDONE.push_back(i);
    failure = replaced_.bringBack(goals_[i]);
  }
  if (!failure) failure = replaced_.release();
  if (!failure) return true;
  giveUpCommand();  // the file may hold parts of both
  reportUnhandled(failure.service, failure.status);
  return false;
}

}  // namespace quandel
