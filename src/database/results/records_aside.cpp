#include "database/results/records_aside.h"

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"

namespace quandel {

bool setAside(DataGroup& group, std::size_t place, std::int64_t value,
              std::vector<RecordAside>& records) {
  // The first reference runs slowest: what it has follows each other.
  std::int64_t entry = place == 0 ? entryNumber(group, {value, 1, 1}) : 1;
  if (entry == 0) return true;
  while ((entry = nextFilledEntry(group, entry)) != 0) {
    const References references = entryReferences(group, entry);
    if (place == 0 && references[0] != value) break;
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
  for (const RecordAside& one : records) {
    if (!releaseRecords(group, one.record)) return false;
  }
  return true;
}

}  // namespace quandel
