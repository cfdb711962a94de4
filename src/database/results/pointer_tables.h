// pointer_tables.h: from reference values to the place of a record on a data base file.
//
// A table is filled and read in memory. It is written, with its exact extents, when its group is
// saved (PTCL73, PSEL73), when its file is flushed or closed, and before it is forgotten.
// docs/result-data-base-file.md has the layout.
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
// `extended`: it lay outside the extents of the table. 0, -7336 a reference below 1, -7335 too large,
// -7319 a write-protected file (each without a report). Entry numbers are new afterwards.
[[nodiscard]] int extendTable(DataGroup& group, const References& references, bool& extended);
// Brings table and header on the file up to date, its extents included; free when nothing changed.
// 0 or a negative status, reported.
[[nodiscard]] int saveTable(DataGroup& group);
[[nodiscard]] int saveTables(std::int64_t IFILE);     // of all groups of a file

// The entry of these references (from 1), 0 when they lie outside the table: above the used extent
// for one reference, above the allocated extents for two and three.
std::int64_t entryNumber(const DataGroup& group, const References& references);
References entryReferences(const DataGroup& group, std::int64_t entry);
std::int64_t entryCount(const DataGroup& group);      // the highest entry number
// The record that the entry points to: its position in half-words (single precision) or values
// (double precision); 0 none. Failures set the storage layer's error flag.
std::int64_t readEntry(DataGroup& group, std::int64_t entry);
void writeEntry(DataGroup& group, std::int64_t entry, std::int64_t record);
// The first entry at or behind this one that points to a record, 0 when there is none. Passes over
// what was never used at no cost.
std::int64_t nextFilledEntry(DataGroup& group, std::int64_t entry);

// Reference values of a record by the words in which its type keeps them.
template <class Number>
References recordReferences(int referenceCount, int recordType, std::span<const Number> record);
extern template References recordReferences<float>(int, int, std::span<const float>);
extern template References recordReferences<double>(int, int, std::span<const double>);

// Numbers of a record on the file, from its number `first` (from 1) on, converted between the
// group's precision and the caller's; text elements of single-precision groups are copied bit for
// bit, one to an array element (its first 4 bytes). False when the storage layer failed.
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<float> numbers);
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<double> numbers);
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<const float> numbers);
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first, std::span<const double> numbers);
// Room for a record of `count` numbers with the link (0) in front of it where its type has one; the
// position is that of the record's first number. 0 when there is none. Small records with the same
// first reference lie together.
std::int64_t takeRecordArea(DataGroup& group, std::int64_t count, std::int64_t firstReference = 0);
void releaseRecordArea(const DataGroup& group, std::int64_t record, std::int64_t count);

// Chained records. The link in front of one: the next with the same references, 0 at the last.
std::int64_t readLink(const DataGroup& group, std::int64_t record);
void writeLink(const DataGroup& group, std::int64_t record, std::int64_t next);
// The record behind this one, 0 at the last; for a chain that is read from its first record on.
// -1: the chain is damaged, it runs in a ring.
std::int64_t nextInChain(DataGroup& group, std::int64_t record);
// Puts a record behind the last one of the chain that begins with `first`. False when the storage
// layer failed or the chain is damaged.
bool appendToChain(DataGroup& group, std::int64_t first, std::int64_t record);

// Takes a group out of the table of groups; nothing on the file changes.
void forgetGroup(int IND);

}  // namespace quandel
