#include "operations/copy/replaced_cases.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "database/results/result_status.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/result_records.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/result_case_names.h"

namespace quandel {
namespace {

constexpr ServiceStatus notRead{-pointerTableNotRead, "GRES73"};

bool isNumberOrName(std::string_view name) { return name == "RDRESREF" || name == "TDRESREF"; }

}  // namespace

template <class Use>
void ReplacedCases::forEachGroup(Extent extent, const Use& use) const {
  for (const Datatype& datatype : KIFDICT()) {
    const int place = placeOfCase(portion_, datatype);
    if (place < 0 || (extent == Extent::NumberAndName && !isNumberOrName(datatype.name))) continue;
    const KnownGroup known = IDGW73(datatype.name);
    if (known.group != nullptr && known.group->IFTAB == copyDestination && place < known.references)
      use(datatype.name, *known.group, place);
  }
}

ServiceStatus ReplacedCases::take(int superelement, int reference, Extent extent) {
  const ServiceStatus there = useSuperelement(copyDestination, superelement);
  if (there) return isMissing(there) ? ServiceStatus{} : there;
  Taken& taken = taken_.emplace_back(Taken{superelement, reference, extent, false, {}});
  // A wave belongs to the loads with its number as well.
  taken.keepsWave = portion_ == resultCasePortion && hasCase(loadsPortion, reference);
  bool isRead = true;
  forEachGroup(extent, [&](std::string_view name, DataGroup& group, int place) {
    if (taken.keepsWave && name == WDRESREF::datatype) return;
    isRead = isRead && setAside(group, place, reference, taken.records[name]);
  });
  return isRead ? ServiceStatus{} : notRead;
}

ServiceStatus ReplacedCases::restore(const Taken& taken) const {
  int superelement = taken.superelement;
  if (const ServiceStatus failure = useSuperelement(copyDestination, superelement)) return failure;
  bool isDone = true;
  forEachGroup(taken.extent, [&](std::string_view name, DataGroup& group, int place) {
    std::vector<RecordAside> present, former;
    if (const auto known = taken.records.find(name); known != taken.records.end())
      former = known->second;
    if (taken.keepsWave && name == WDRESREF::datatype) return;
    isDone = isDone && setAside(group, place, taken.reference, present) && putBack(group, former);
    // After a failure the superelement may have been read anew, with the former records.
    std::set<std::int64_t> kept;
    for (const RecordAside& one : former) kept.insert(one.record);
    std::erase_if(present, [&](const RecordAside& one) { return kept.contains(one.record); });
    isDone = isDone && releaseAside(group, present);
  });
  return isDone ? saveSuperelementData(superelement) : notRead;
}

ServiceStatus ReplacedCases::bringBack(int reference) {
  ServiceStatus failure;
  for (const Taken& taken : taken_ | std::views::reverse) {
    if (taken.reference == reference && !failure) failure = restore(taken);
  }
  std::erase_if(taken_, [&](const Taken& taken) { return taken.reference == reference; });
  return failure;
}

ServiceStatus ReplacedCases::release() {
  std::ranges::stable_sort(taken_, {}, &Taken::superelement);
  for (const Taken& taken : taken_) {
    int superelement = taken.superelement;
    if (const ServiceStatus failure = useSuperelement(copyDestination, superelement))
      return failure;
    bool isDone = true;
    forEachGroup(taken.extent, [&](std::string_view name, DataGroup& group, int) {
      const auto records = taken.records.find(name);
      isDone = isDone && (records == taken.records.end() || releaseAside(group, records->second));
    });
    if (!isDone) return {-recordNotReleased, "DREC73"};
  }
  taken_.clear();
  return {};
}

}  // namespace quandel
