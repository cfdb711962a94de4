/*
 * Finds one offset that leads from the load case numbers of a COPY source to those of the
 * destination, the same for all superelements. Each call of add narrows the offsets at which the
 * loads were found; settle then takes the first that leaves the waves free, or one behind the
 * numbers taken. readWaves with settleBehind is the shorter way, without comparing loads. numbers_
 * and areThere_ hold the answer once a settling call has run.
 */
#include "operations/copy/load_places.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "kiftool/whole_record.h"
#include "operations/copy/data_group_compare.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/load_cases.h"
#include "workspace/main_settings.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

bool hasLoads(int file, int superelement) {
  return !useSuperelement(file, superelement) &&
         std::ranges::any_of(KIFDICT(), [](const Datatype& datatype) {
           return isLoadDatatype(datatype) && filledInputGroup(datatype.name) != nullptr;
         });
}

// They are the same ones when the source belongs to an analysis of this model.
void noteMissingLoads(int SRCF, int SRCSUP) {
  // The caller has just looked into the destination, so the source must be made current again
  // before filledInputGroup is asked.
  if (useSuperelement(SRCF, SRCSUP) || filledInputGroup(RBLODCMB::datatype) == nullptr) return;
  say(asNote, {"NOTE: The source has no loads. Its result cases refer to the load cases that",
               "      have their numbers in the destination, and get the names of these."});
}

}  // namespace

int LoadPlaces::readWaves(int SRCSUP) {
  if (const ServiceStatus there = useSuperelement(source_, SRCSUP))
    return isMissing(there) ? 0 : reportService("COPMEN", there);
  LoadCases loads;
  if (const int status = loads.addStored(); status < 0)
    return reportService("COPMEN", {status, "GRES73"});
  for (const int wave : storedReferences(WDRESREF::datatype)) numbers_.waves.insert(wave);
  lastInSource_ = std::max(lastInSource_, loads.highest());
  return 0;
}

int LoadPlaces::add(int SRCSUP, int DSTSUP) {
  if (const int status = readWaves(SRCSUP); status < 0) return status;
  if (!hasLoads(source_, SRCSUP)) {
    if (hasLoads(destination_, DSTSUP)) noteMissingLoads(source_, SRCSUP);
    return 0;
  }
  const int outcome = VERLOA(source_, SRCSUP, destination_, DSTSUP, WORKSTATE.absoluteTolerance,
                             WORKSTATE.relativeTolerance);
  if (outcome < 0) return outcome;
  std::vector<int> offsets = {0};
  const bool areOthers = outcome == absentInDestination || outcome == different;
  // An earlier COPY may have brought them.
  if (areOthers && findLoads(source_, SRCSUP, destination_, DSTSUP, offsets) != 0) return -1;
  // Offsets must suit the earlier superelements too: {0, 10} and then {10, 20} leave {10}. The
  // binary search needs offsets_ in ascending order. A list that becomes empty still differs from
  // none at all, and settle then goes behind.
  if (offsets_)
    std::erase_if(offsets,
                  [&](int offset) { return !std::ranges::binary_search(*offsets_, offset); });
  offsets_ = std::move(offsets);
  return 0;
}

void LoadPlaces::settle(const ResultCases& there, const TakenCaseNumbers& TAKEN,
                        const std::vector<int>& WAVES) {
  // A wave 3 with offset 10 needs result case 13 to be free in the destination.
  const auto areFree = [&](int offset) {
    return std::ranges::all_of(WAVES, [&](int wave) { return there.at(offset + wave) == nullptr; });
  };
  if (!offsets_) {
    // Without loads nothing has the number of a wave but its result case.
    numbers_ = {{}, 0, offsetsBehind(TAKEN, !numbers_.waves.empty()).resultCase};
    return;
  }
  const auto found = std::ranges::find_if(*offsets_, areFree);
  if (found == offsets_->end()) return settleBehind(TAKEN);
  useOffset(*found, TAKEN);
}

void LoadPlaces::settleBehind(const TakenCaseNumbers& TAKEN) {
  areThere_ = false;
  useOffset(offsetsBehind(TAKEN, !numbers_.waves.empty()).loadCase, TAKEN);
}

void LoadPlaces::useOffset(int offset, const TakenCaseNumbers& TAKEN) {
  // With waves, a last number taken of 12, an offset of 10 and 5 as the highest load case of the
  // source, last becomes 15.
  numbers_.offset = offset;
  // The load cases of further waves may still want result cases of their numbers.
  numbers_.last = numbers_.waves.empty() ? TAKEN.lastResultCase()
                                         : std::max(TAKEN.last(), offset + lastInSource_);
}

}  // namespace quandel
