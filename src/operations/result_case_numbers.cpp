#include "operations/result_case_numbers.h"

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"

namespace quandel {

int TakenCaseNumbers::addStored() {
  const auto take = [this](std::string_view kind, std::int64_t number) {
    int* const last = kind == referenceKind::loadCase     ? &loadCase_
                      : kind == referenceKind::resultCase ? &resultCase_
                      : kind == referenceKind::wave       ? &wave_
                                                          : nullptr;
    constexpr std::int64_t largest = std::numeric_limits<int>::max();
    if (last != nullptr) *last = std::max(*last, static_cast<int>(std::min(number, largest)));
    return last != nullptr;
  };
  std::vector<float> record;
  const int file = inputFile().unit;
  for (std::size_t k = 0; k < DATAGROUPS.groups.size(); ++k) {  // reading may add groups
    const DataGroup& group = DATAGROUPS.groups[k];
    const Datatype* known = datatypeNamed(group.name);
    if (known == nullptr || group.IFTAB != file || group.NWTAB() == 0) continue;
    const Datatype& datatype = *known;
    for (int i = 0; i < std::min<int>(group.references(), std::ssize(datatype.keys)); ++i)
      take(datatype.keys[i].kind, group.used[i]);

    const bool namesOthers = std::ranges::any_of(
        datatype.crossReferences,
        [&](const DatatypeKey& key) { return key.position > 0 && take(key.kind, 0); });
    if (!namesOthers) continue;
    std::string name(datatype.name);
    int status = SFIR73(name, 0);
    for (int length = 0; status == 0;) {
      status = readWhole(baseReading, name, record, length).status;
      if (status != 0) break;
      forEachReference(
          datatype, std::span<const float>(record).first(std::max(length, 0)),
          [&](const DatatypeKey& key, float number) { take(key.kind, nearestInteger(number)); });
    }
    if (status < 0) return status;
  }
  return 0;
}

}  // namespace quandel
