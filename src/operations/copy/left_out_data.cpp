#include "operations/copy/left_out_data.h"

#include <map>
#include <string>

#include "database/results/fetch_record.h"
#include "foundation/messages/message_library.h"
#include "operations/copy/copy_portions.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

// What belongs to a wave comes along with its loads or with its results.
bool isOfCase(const Datatype* datatype) {
  return datatype != nullptr && datatype->owner == RecordOwner::ResultCase;
}
// Series, matrices and wave data of no case.
bool isNeverCopied(const Datatype& datatype) {
  return datatype.owner == RecordOwner::Series || datatype.owner == RecordOwner::Matrix ||
         datatype.owner == RecordOwner::Hydrodynamics;
}

}  // namespace

int nameDataLeftOut(int FILE, std::span<const int> SUPERELEMENTS, bool WANTSALL,
                    bool ARERESULTSCOPIED) {
  std::map<std::string, int> left;  // numbers of records
  bool areResultsLeft = false;
  for (int superelement : SUPERELEMENTS) {
    const ServiceStatus there = useSuperelement(FILE, superelement);
    if (isMissing(there)) continue;
    if (there) return reportUnhandled(there.service, there.status);
    for (const DataGroup& group : DATAGROUPS.groups) {
      if (group.name.empty() || group.IFTAB != FILE) continue;
      const Datatype* datatype = datatypeNamed(group.name);
      const bool isResult = isOfCase(datatype);
      const bool staysOfAll =
          datatype != nullptr && (isNeverCopied(*datatype) || (isResult && !ARERESULTSCOPIED));
      const bool stays = datatype == nullptr || (WANTSALL && staysOfAll);
      const int records = stays ? groupSize(group.name).records : 0;
      if (records <= 0) continue;
      left[group.name] += records;
      areResultsLeft = areResultsLeft || isResult;
    }
  }
  if (left.empty()) return 0;
  std::string names;
  for (const auto& [name, records] : left)
    names += (names.empty() ? "" : ", ") + std::to_string(records) + " " + name;
  say(asError, {"NOT COPIED: {} kinds of records are left out:", "{}"}, left.size(), names);
  if (areResultsLeft) say(asWarning, "Use SET COPY RESULTCASES ... for results.");
  return 0;
}

}  // namespace quandel
