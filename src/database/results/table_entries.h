// table_entries.h: where the records of a data group are, by their references. Entries are in
// memory, or in the table on the file until they are needed.
#pragma once
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>

#include "database/results/result_state.h"

namespace quandel {

// The highest reference values that the table has entries for.
inline const References& tableExtents(const DataGroup& group) {
  return group.temporary ? group.used : group.allocated;
}
// The entry of these references (from 1), 0 when they lie outside the table: above the used extent
// for one reference, above the allocated extents for two and three.
std::int64_t entryNumber(const DataGroup& group, const References& references);
References entryReferences(const DataGroup& group, std::int64_t entry);
std::int64_t entryCount(const DataGroup& group);  // the highest entry number
// The record that the entry points to: its position in half-words (single precision) or values
// (double precision); 0 none. Failures set the storage layer's error flag.
std::int64_t readEntry(DataGroup& group, std::int64_t entry);
void writeEntry(DataGroup& group, std::int64_t entry, std::int64_t record);
// The entries from this one on that lie together in memory; none when it is not there. Valid until
// the next call for this group.
std::span<const std::int64_t> entriesInPlace(DataGroup& group, std::int64_t entry);
// The same as entriesInPlace for writing records that are new. None when the storage layer failed.
std::span<std::int64_t> changeableEntries(DataGroup& group, std::int64_t entry);
// The first entry at or behind this one that points to a record, 0 when there is none up to LAST.
// Passes over what was never used at no cost.
std::int64_t nextFilledEntry(DataGroup& group, std::int64_t entry,
                             std::int64_t last = std::numeric_limits<std::int64_t>::max());
// Where the entries end that have the first reference of this one.
std::int64_t lastEntryOf(const DataGroup& group, std::int64_t entry);
// Whether any record has this first reference.
bool hasRecordsOf(DataGroup& group, std::int64_t reference);

// --- for tables as a whole: pointer_tables.cpp ----------------------------------------------

inline std::size_t dimensions(const DataGroup& group) {
  return static_cast<std::size_t>(std::max(group.references(), 1));
}
// Room for exactly these extents.
TableLayout exactLayout(const DataGroup& group, const References& extent);
std::int64_t entriesOnFile(const DataGroup& group);
// Whether entry k in memory is entry k on the file.
bool liesAsOnFile(const DataGroup& group);
void writeChangedPages(DataGroup& group);
// Brings all that the table holds into memory.
bool readWholeTable(DataGroup& group);
// Makes room along the second and third reference, at least twice as much as there was.
bool makeRoom(DataGroup& group, const References& wanted);
// Gives the memory of a large one back, once it is saved.
void forgetLargeTable(DataGroup& group);

}  // namespace quandel
