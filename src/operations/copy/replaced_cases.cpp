/*
 * Takes records of cases out of the destination so that copies can have their places, and later
 * either puts them back or releases them. take and takeFromList append entries to taken_, with the
 * parts, superelement, reference and records concerned. bringBack undoes the entries of one new
 * case, release gives up those of all. The parts kept in an entry matter to both, as they lead
 * forEachGroup to the same groups again.
 */
#include "operations/copy/replaced_cases.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "database/results/result_status.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/groups_there.h"
#include "kiftool/result_records.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"

namespace quandel {
namespace {

constexpr ServiceStatus notRead{-pointerTableNotRead, "GRES73"};

bool isNumberOrName(std::string_view name) { return name == "RDRESREF" || name == "TDRESREF"; }

}  // namespace

// A datatype falls under exactly one of the four flags: data owned by waves under `wave` or
// `forces`, the rest under `list` or `values`.
bool ReplacedCases::Parts::have(const Datatype& datatype) const {
  if (datatype.owner == RecordOwner::Wave)
    return datatype.name == WDRESREF::datatype ? wave : forces;
  return isNumberOrName(datatype.name) ? list : values;
}

template <class Use>
void ReplacedCases::forEachGroup(Parts parts, const Use& use) const {
  forEachGroupThere(copyDestination, [&](const Datatype& datatype, DataGroup& group) {
    // A group that is not asked for gets -1. A place beyond the group's own references is passed
    // over as well, since no records can be selected by it.
    const int place = parts.have(datatype) ? placeOfCase(portion_, datatype) : -1;
    if (place >= 0 && place < group.references()) use(datatype.name, group, place);
  });
}

ServiceStatus ReplacedCases::takeParts(int superelement, std::size_t of, int reference,
                                       Parts parts) {
  // The entry exists before anything is set aside, so that after a failure bringBack still finds
  // what had been taken by then.
  Taken& taken = taken_.emplace_back(Taken{of, superelement, reference, parts, {}});
  bool isRead = true;
  forEachGroup(parts, [&](std::string_view name, DataGroup& group, int place) {
    std::vector<RecordAside> records;
    isRead = isRead && setAside(group, place, reference, records);
    if (!records.empty()) taken.records[name] = std::move(records);
  });
  return isRead ? ServiceStatus{} : notRead;
}

ServiceStatus ReplacedCases::take(int superelement, std::size_t of, int reference, int wave,
                                  bool keepsWave) {
  const ServiceStatus there = useSuperelement(copyDestination, superelement);
  // A superelement that is not there has nothing to give up, which is no failure.
  if (there) return isMissing(there) ? ServiceStatus{} : there;
  if (portion_ != resultCasePortion)
    return takeParts(superelement, of, reference, {true, true, true, true});
  // Loads under the same number keep the wave record itself in place. For case 5 with loads, a new
  // wave 5 takes the forces but leaves the wave record, while a new wave 9 leaves both at 5.
  // Without loads both go, unless keepsWave. Under 9 the forces go then, and the wave record too
  // if 9 has no loads.
  const bool hasLoads = hasCase(loadsPortion, reference);
  ServiceStatus failure = takeParts(
      superelement, of, reference,
      {true, true, !keepsWave && (wave == reference || !hasLoads), !keepsWave && !hasLoads});
  // An earlier COPY may have put the wave there.
  if (!failure && wave != 0 && wave != reference)
    failure = takeParts(superelement, of, wave, {false, false, true, !hasCase(loadsPortion, wave)});
  return failure;
}

ServiceStatus ReplacedCases::takeFromList(int superelement, std::size_t of, int reference) {
  const ServiceStatus there = useSuperelement(copyDestination, superelement);
  if (there) return isMissing(there) ? ServiceStatus{} : there;
  return hasResults(reference) ? ServiceStatus{}
                               : takeParts(superelement, of, reference, {.list = true});
}

bool ReplacedCases::hadResults(int superelement, std::size_t of) const {
  // Looks back from the end and stops at the first entry of another case or superelement. So it
  // must be asked before anything else is taken; the two entries that one take can make lie side
  // by side there.
  for (const Taken& taken : taken_ | std::views::reverse) {
    if (taken.of != of || taken.superelement != superelement) return false;
    for (const auto& [name, records] : taken.records) {
      if (!isNumberOrName(name)) return true;
    }
  }
  return false;
}

ServiceStatus ReplacedCases::restore(const Taken& taken) const {
  if (const ServiceStatus failure = useSuperelement(copyDestination, taken.superelement))
    return failure;
  bool isDone = true;
  forEachGroup(taken.parts, [&](std::string_view name, DataGroup& group, int place) {
    // Groups from which nothing was taken are visited too, with `former` empty, so that what was
    // copied into them goes as well.
    std::vector<RecordAside> present, former;
    if (const auto known = taken.records.find(name); known != taken.records.end())
      former = known->second;
    // What stands there now must be out of the way first, or copied and former records would share
    // the reference.
    isDone = isDone && setAside(group, place, taken.reference, present) && putBack(group, former);
    // After a failure the superelement may have been read anew, with the former records.
    std::set<std::int64_t> kept;
    // Records that are in both lists have just been put back; releasing them with `present` would
    // destroy what was restored.
    for (const RecordAside& one : former) kept.insert(one.record);
    std::erase_if(present, [&](const RecordAside& one) { return kept.contains(one.record); });
    isDone = isDone && releaseAside(group, present);
  });
  return isDone ? saveSuperelementData(taken.superelement) : notRead;
}

ServiceStatus ReplacedCases::bringBack(std::size_t of) {
  ServiceStatus failure;
  // Later entries are undone first, and after a failure no further one is restored.
  for (const Taken& taken : taken_ | std::views::reverse) {
    if (taken.of == of && !failure) failure = restore(taken);
  }
  std::erase_if(taken_, [&](const Taken& taken) { return taken.of == of; });
  return failure;
}

ServiceStatus ReplacedCases::release() {
  // Brings the entries of one superelement together, so that the current one changes as seldom as
  // possible.
  std::ranges::stable_sort(taken_, {}, &Taken::superelement);
  for (const Taken& taken : taken_) {
    if (taken.records.empty()) continue;
    if (const ServiceStatus failure = useSuperelement(copyDestination, taken.superelement))
      return failure;
    bool isDone = true;
    forEachGroup(taken.parts, [&](std::string_view name, DataGroup& group, int) {
      const auto records = taken.records.find(name);
      isDone = isDone && (records == taken.records.end() || releaseAside(group, records->second));
    });
    if (!isDone) return {-recordNotReleased, "DREC73"};
  }
  taken_.clear();
  return {};
}

}  // namespace quandel
