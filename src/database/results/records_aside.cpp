#include "database/results/records_aside.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <span>

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/record_access.h"
#include "database/results/record_changes.h"
#include "database/results/result_status.h"
#include "database/storage/word_transfer.h"

namespace quandel {

namespace {

// Takes out what the entries up to `last` lead to, a page of the table at a time.
void setAllAside(DataGroup& group, std::int64_t entry, std::int64_t last,
                 std::vector<RecordAside>& records) {
  while ((entry = nextFilledEntry(group, entry, last)) != 0) {
    auto entries = changeableEntries(group, entry);
    if (entries.empty()) return;
    entries = entries.first(std::min(std::ssize(entries), last - entry + 1));
    for (std::int64_t& record : entries) {
      if (record > 0) {
        records.push_back({entryReferences(group, entry), record});
        noteChange(group, entry);
        if (!group.chainEnds.empty()) group.chainEnds.erase(record);
        record = 0;
      }
      ++entry;
    }
    group.IPSEQ = 0;
  }
}

// The same for a reference behind the first one: each value of those before it has a row of its
// own, where the entries in question follow each other.
void setEachRowAside(DataGroup& group, std::size_t place, std::int64_t value,
                     std::vector<RecordAside>& records) {
  if (value < 1 || value > tableExtents(group)[place]) return;
  const TableLayout layout = group.entries.layout;
  const std::int64_t entries = place == 1 ? layout.third : 1,
                     row = place == 1 ? layout.second * layout.third : layout.third;
  // Where many rows have none, those that were never used are passed over.
  constexpr int manyRows = 16;
  int without = 0;
  for (std::int64_t entry = (value - 1) * entries + 1; entry <= entryCount(group);) {
    const std::int64_t last = entry + entries - 1;
    const bool looksFurther = without >= manyRows;
    const std::int64_t filled =
        looksFurther ? nextFilledEntry(group, entry) : nextFilledEntry(group, entry, last);
    if (filled == 0 && (looksFurther || storageFailed())) return;
    if (filled > last) {
      entry += (filled - last + row - 1) / row * row;
      continue;
    }
    if (filled > 0) setAllAside(group, filled, last, records);
    without = filled > 0 ? 0 : without + 1;
    entry += row;
  }
}

}  // namespace

bool setAside(DataGroup& group, std::size_t place, std::int64_t value,
              std::vector<RecordAside>& records) {
  // The first reference runs slowest: what it has follows each other.
  if (place == 0) {
    const std::int64_t first = entryNumber(group, {value, 1, 1});
    if (first > 0) setAllAside(group, first, lastEntryOf(group, first), records);
    return !storageFailed();
  }
  setEachRowAside(group, place, value, records);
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
  std::span<const std::byte> there;  // what follows position `from`, as far as it is quickly had
  std::int64_t from = 0;
  const auto release = [&] {
    there = {};
    if (end > begin) releaseRecordArea(group, begin, end - begin);
    const bool isRefused = storageFailed();
    clearStorageError();  // a warning: the account knows a part of the area alone
    return !isRefused;
  };
  const auto readLength = [&](std::int64_t record, float& length) {
    constexpr std::int64_t size = sizeof length;
    if (group.isDouble()) return readNumbers(group, record, 1, std::span(&length, 1));
    if (record < from || record - from >= std::ssize(there) / size) {
      there = halfWordsInPlace(group.IFTAB, HalfWordPosition(record));
      from = record;
    }
    if (std::ssize(there) < size) return readNumbers(group, record, 1, std::span(&length, 1));
    std::memcpy(&length, there.data() + (record - from) * size, sizeof length);
    return true;
  };
  for (const RecordAside& one : records) {
    float length = 0;
    if (!readLength(one.record, length)) {
      clearStorageError();  // its room is lost
      continue;
    }
    if (one.record != end) {
      if (!release()) return false;
      begin = end = one.record;
    }
    end += std::max(nearestInteger(length), 0);
  }
  return release();
}

}  // namespace quandel
