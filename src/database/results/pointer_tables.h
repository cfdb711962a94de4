// pointer_tables.h: from reference values to the place of a record on a data base file.
//
// A table whose extents are not known yet is temporary: it is kept in memory and written once,
// with its exact extents, when the file is read by others, saved or closed. docs/ has the layout.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

// Creates or extends the table of DGNAME on the output file. ITAB: extents, 0 or less: not known.
// NTAB: the group's code. 0 created, 7310 exists, 7333 a smaller size is ignored, or negative. On
// an Interface File a group-header record is written instead.
[[nodiscard]] int PTAB73(std::string_view DGNAME, std::span<const int> ITAB, int NTAB);
// Writes or updates the table's header on the file.
[[nodiscard]] int PHED73(std::string_view DGNAME, int IND, int NREF);
// Completes a temporary table of the output file. 7307: two records had the same references.
[[nodiscard]] int PTCL73(std::string_view DGNAME);

// --- for the routines of this layer ---------------------------------------------------------

using References = std::array<std::int64_t, 3>;

// A table is completed on the file that owns it, whichever files are current.
[[nodiscard]] int completePointerTable(DataGroup& group);

// Where the entry of these references stands (from 1); 0 when they lie outside the table.
std::int64_t entryNumber(const DataGroup& group, const References& references);
// The record that the entry points to: its position in half-words (single precision) or values
// (double precision); 0 none. Failures set the storage layer's error flag.
std::int64_t readEntry(DataGroup& group, std::int64_t entry);
void writeEntry(DataGroup& group, std::int64_t entry, std::int64_t record);
std::int64_t entryCount(const DataGroup& group);      // entries of the whole table
// Brings entries and header on the file up to date; 0 or a negative status.
[[nodiscard]] int saveTable(DataGroup& group);

// Reference values of a record by the words in which its type keeps them.
template <class Number>
References recordReferences(int referenceCount, int recordType, std::span<const Number> record);
extern template References recordReferences<float>(int, int, std::span<const float>);
extern template References recordReferences<double>(int, int, std::span<const double>);

// Numbers of a record on the file, from its number `first` (from 1) on, converted between the
// group's precision and the caller's; text elements of single-precision groups are copied bit for
// bit, one to an array element. False when the storage layer failed.
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<float> numbers);
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<double> numbers);
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<const float> numbers);
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<const double> numbers);
// Room for a record of `count` numbers with the link in front of it where its type has one; the
// position is that of the record's first number. 0 when there is none.
std::int64_t takeRecordArea(DataGroup& group, std::int64_t count);
void releaseRecordArea(const DataGroup& group, std::int64_t record, std::int64_t count);
// The link in front of a chained record: the next one with the same references, 0 at the last.
std::int64_t readLink(const DataGroup& group, std::int64_t record);
void writeLink(const DataGroup& group, std::int64_t record, std::int64_t next);

// Takes a group out of the table of groups; nothing on the file changes.
void forgetGroup(int IND);

}  // namespace quandel
