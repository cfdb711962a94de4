#include "database/results/records_aside.h"

#include <algorithm>
#include <array>
#include <span>

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/record_access.h"
#include "database/results/result_status.h"

namespace quandel {

bool setAside(DataGroup& group, std::size_t place, std::int64_t value,
              std::vector<RecordAside>& records) {
  // The first reference runs slowest: what it has follows each other.
  std::int64_t entry = place == 0 ? entryNumber(group, {value, 1, 1}) : 1;
  if (entry == 0) return true;
  const std::int64_t last = place == 0 ? lastEntryOf(group, entry) : entryCount(group);
  while ((entry = nextFilledEntry(group, entry, last)) != 0) {
    const References references = entryReferences(group, entry);
    if (references[place] == value) {
      const std::int64_t record = readEntry(group, entry);
      records.push_back({references, record});
      writeEntry(group, entry, 0);
      group.chainEnds.erase(record);
      group.IPSEQ = 0;
    }
    ++entry;
  }
  return !storageFailed();
}

bool putBack(DataGroup& group, const std::vector<RecordAside>& records) {
  for (const RecordAside& one : records) {
    bool extended = false;
    if (extendTable(group, one.references, extended) != 0) return false;
    writeEntry(group, entryNumber(group, one.references), one.record);
  }
  group.IPSEQ = 0;
  return !storageFailed();
}

bool releaseAside(DataGroup& group, const std::vector<RecordAside>& records) {
  if (linkLength(group) > 0) {
    return std::ranges::all_of(
        records, [&](const RecordAside& one) { return releaseRecords(group, one.record); });
  }
  // Records that were stored one after the other lie so, too: their areas go as one.
  std::int64_t begin = 0, end = 0;
  const auto release = [&] {
    if (end > begin) releaseRecordArea(group, begin, end - begin);
    const bool isRefused = storageFailed();
    clearStorageError();  // a warning: the account knows a part of the area alone
    return !isRefused;
  };
  for (const RecordAside& one : records) {
    std::array<float, 1> length{};
    if (!readNumbers(group, one.record, 1, std::span(length))) {
      clearStorageError();  // its room is lost
      continue;
    }
    if (one.record != end) {
      if (!release()) return false;
      begin = end = one.record;
    }
    end += std::max(nearestInteger(length[0]), 0);
  }
  return release();
}

}  // namespace quandel
