// pointer_tables.h: from reference values to the place of a record on a data base file.
//
// A table is filled and read in memory. It is written, with its exact extents, when its group is
// saved (PTCL73, PSEL73), when its file is flushed or closed, and before it is forgotten.
// docs/result-data-base-file.md has the layout.
#pragma once
#include <array>
#include <cstdint>
#include <limits>
#include <span>
#include <string_view>

#include "database/results/record_access.h"
#include "database/results/result_state.h"
#include "database/results/table_entries.h"
#include "database/results/table_header.h"

namespace quandel {

// Creates or extends the table of DGNAME on the output file. ITAB: extents, 0 or less: not known.
// NTAB: the group's code. 0 created, 7310 exists, 7333 a smaller size is ignored, or negative. On
// an Interface File a group-header record is written instead.
[[nodiscard]] int PTAB73(std::string_view DGNAME, std::span<const int> ITAB, int NTAB);
// Writes or updates the table's header on the file.
[[nodiscard]] int PHED73(std::string_view DGNAME, int IND, int NREF);
// Completes a temporary pointer table of the output file and writes it.
[[nodiscard]] int PTCL73(std::string_view DGNAME);

// --- for the routines of this layer ---------------------------------------------------------
//
// To store a record:    extendTable, entryNumber, readEntry; when it is 0 takeRecordArea,
//                       writeNumbers, writeEntry; for a chained record that is not the first one
//                       takeRecordArea, writeNumbers, appendToChain.
// To fetch one:         entryNumber, readEntry, readNumbers.
// To read in sequence:  completePointerTable, then nextFilledEntry and entryReferences.

// Gives a temporary table the extents of what was stored, on whichever file it is. Writes nothing.
[[nodiscard]] int completePointerTable(DataGroup& group);
// Makes the table large enough for a record with these references and raises the used extents.
// `extended`: it lay outside the extents of the table. 0, -7336 a reference below 1, -7335 too
// large, -7319 a write-protected file (each without a report). Entry numbers are new afterwards.
[[nodiscard]] int extendTable(DataGroup& group, const References& references, bool& extended);
// Brings table and header on the file up to date, its extents included; free when nothing changed.
// 0 or a negative status, reported.
[[nodiscard]] int saveTable(DataGroup& group);
[[nodiscard]] int saveTables(std::int64_t file);  // of all groups of a file

// Gives the area of the table on the file back.
bool releaseTable(DataGroup& group);
bool isWriteProtected(const DataGroup& group);

// Makes a group's table that which stands on the file; nothing of it is in memory.
void useStoredTable(DataGroup& group, IntegerPosition header, const TableHeader& stored);

// A new group at the end of the table of groups, or in the first free position behind group number
// `behind`; once all positions are taken in any free one, and null when none is left. Groups stay
// where they are in memory.
DataGroup* addGroup(std::string_view name, int behind = std::numeric_limits<int>::max());
// Takes a group out of the table of groups; nothing on the file changes.
void forgetGroup(int index);

}  // namespace quandel
