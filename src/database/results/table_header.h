// table_header.h: what stands in front of a pointer table on the file.
//
// The group's name and a block of 5, 7 or 9 integers, followed at once by entry 0, which points to
// no record, and the entries from 1 on. docs/result-data-base-file.md has every field.
#pragma once
#include <cstdint>
#include <string>

#include "database/results/pointer_entries.h"
#include "database/storage/file_positions.h"

namespace quandel {

struct TableHeader {
  std::string name;  // without trailing blanks
  int code = 0;
  References used{};       // highest reference values stored
  References allocated{};  // extents of the table
  IntegerPosition IPTAB;   // of entry 0
};

// Entries of a table with these extents, those of 0 or 1 reference in the first one. Never
// overflows.
std::int64_t tableEntries(int code, const References& extents);
// Integers of the header, and of the whole area with its table.
std::int64_t headerLength(int code, const References& allocated);
std::int64_t tableAreaLength(int code, const References& allocated);

// The table must stand right behind the header: IPTAB = at + headerLength. False when the storage
// layer failed.
bool writeTableHeader(std::int64_t file, IntegerPosition at, const TableHeader& header);

enum class HeaderState { Good, NotRead, Empty, Damaged };
// Damaged: no such header stands there, or its table does not lie inside the file. A failure of the
// storage layer (NotRead) leaves its error flag set.
HeaderState readTableHeader(std::int64_t file, IntegerPosition at, TableHeader& header);
// Only the used extents, in the form that the header has.
bool updateTableHeader(std::int64_t file, IntegerPosition at, const TableHeader& header);

}  // namespace quandel
