/*
 * Plans which reference each requested case gets in the destination, and which requests are
 * refused, without changing a file. settleGoals takes the requests in their order and asks
 * caseToReplace for a case that gives way; without one it uses the wave's number or the next one
 * behind the highest. The order counts: a goal reserves its number against later requests, and a
 * changed number affects the combinations that follow.
 */
#include "operations/copy/requested_cases.h"

#include <algorithm>
#include <vector>

namespace quandel {

// No candidate means a new case, and a single one is replaced. Of several, one that fits the full
// address of the wanted case is chosen; if there is none, the request is ambiguous.
CaseToReplace caseToReplace(const ResultCases& there, const CaseRequest& request,
                            const std::set<int>& taken) {
  // Beside one that cannot be told from it nobody could name the other one any more.
  std::vector<const RDRESREF*> found = there.notToldApart(request.wanted);
  if (request.replaced.number == request.wanted.number &&
      request.replaced.run == request.wanted.run) {
    for (const RDRESREF* one : there.fitting(request.replaced)) {
      // Those that cannot be told apart are in the list already. Twice there, a lone candidate
      // would count as two.
      if (canBeToldApart(*one, request.wanted)) found.push_back(one);
    }
  }
  std::erase_if(found, [&](const RDRESREF* one) { return taken.contains(one->reference); });
  if (found.size() <= 1) return {found.empty() ? 0 : found.front()->reference, false};
  const auto same = std::ranges::find_if(
      found, [&](const RDRESREF* one) { return fits(*one, fullAddress(request.wanted)); });
  return same == found.end() ? CaseToReplace{0, true} : CaseToReplace{(*same)->reference, false};
}

std::vector<CaseGoal> settleGoals(const ResultCases& there,
                                  const std::vector<CaseRequest>& requests,
                                  const WaveNumbers& WAVES) {
  // Where an earlier COPY has put a case, unless it was changed since.
  const auto isStillThere = [&](const CaseRequest& request) {
    const RDRESREF* own = request.reference == 0 ? nullptr : there.at(request.reference);
    return own != nullptr && !canBeToldApart(*own, request.wanted);
  };
  // Filled before any goal is set, so that an earlier request cannot replace a case that belongs
  // to a later one.
  std::set<int> taken;
  for (const CaseRequest& request : requests) {
    if (isStillThere(request)) taken.insert(request.reference);
  }
  std::vector<CaseGoal> goals;
  ResultCases wanted;
  // Starting behind WAVES.last as well keeps other new cases off the numbers meant for waves.
  int last = std::max(there.highestReference(), WAVES.last);
  bool keepReferences = true;
  for (const CaseRequest& request : requests) {
    CaseGoal& goal = goals.emplace_back();
    CaseToReplace found;
    if (isStillThere(request)) {
      goal = {request.reference, true, CaseRefusal::None};
    } else {
      found = caseToReplace(there, request, taken);
      goal.reference = found.reference;
      goal.isNew = goal.reference == 0;
    }
    const bool isAskedFor = !wanted.notToldApart(request.wanted).empty();
    if (found.isOneOfSeveral || isAskedFor) {
      goal.refusal = CaseRefusal::Place;
      continue;
    }
    // A combination lists its cases by their references.
    const int ofWave =
        WAVES.isWave(request.source.reference) ? WAVES.offset + request.source.reference : 0;
    const bool isWaveFree = ofWave > 0 && there.at(ofWave) == nullptr && !taken.contains(ofWave);
    // With 12 as the highest reference there, WAVES.last 20 and offset 16, the wave 4 gets 20 if
    // that is free. Another new case gets 21.
    const int reference = goal.reference != 0 ? goal.reference : isWaveFree ? ofWave : last + 1;
    const bool keepsReference = reference == request.source.reference;
    // Once an accepted case has changed its number, say from 3 to 8, combinations after it are
    // refused, even one that could keep its own.
    if (request.source.isCombined() && !(keepReferences && keepsReference)) {
      goal.refusal = CaseRefusal::Cases;
      continue;
    }
    keepReferences = keepReferences && keepsReference;
    goal.reference = reference;
    last = std::max(last, reference);
    // One that is protected stays, and none can take its place beside it.
    if (goal.isNew || COPYSETTINGS.unprotectedCases.contains(reference)) taken.insert(reference);
    RDRESREF placed = request.wanted;
    // A running number, which keeps the entries in `wanted` apart; it is not the reference in the
    // destination.
    placed.reference = goals.size();
    wanted.set(placed);
  }
  return goals;
}

}  // namespace quandel
