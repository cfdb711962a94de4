// record_access.h: records on a data base file, in the precision of their group and of the caller.
//
// A record is known by the position of its first number, in half-words (single-precision groups) or
// values (double-precision groups).
#pragma once
#include <cstdint>
#include <span>

#include "database/results/result_state.h"

namespace quandel {

// Reference values of a record by the words in which its type keeps them.
template <class Number>
References recordReferences(int referenceCount, int recordType, std::span<const Number> record);
extern template References recordReferences<float>(int, int, std::span<const float>);
extern template References recordReferences<double>(int, int, std::span<const double>);

// Numbers of a record on the file, from its number `first` (from 1) on, converted between the
// group's precision and the caller's; text elements of single-precision groups are copied bit for
// bit, one to an array element (its first 4 bytes). False when the storage layer failed.
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                 std::span<float> numbers);
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                 std::span<double> numbers);
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                  std::span<const float> numbers);
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                  std::span<const double> numbers);
// Room for a record of `count` numbers with the link (0) in front of it where its type has one; the
// position is that of the record's first number. 0 when there is none. Small records with the same
// first reference lie together.
std::int64_t takeRecordArea(DataGroup& group, std::int64_t count, std::int64_t firstReference = 0);
void releaseRecordArea(const DataGroup& group, std::int64_t record, std::int64_t count);

// Chained records. The link in front of one: the next with the same references, 0 at the last. It
// takes so many half-words or values, 0 in groups of other types.
std::int64_t linkLength(const DataGroup& group);
std::int64_t readLink(const DataGroup& group, std::int64_t record);
void writeLink(const DataGroup& group, std::int64_t record, std::int64_t next);
// The record behind this one, 0 at the last; for a chain that is read from its first record on.
// -1: the chain is damaged, it runs in a ring.
std::int64_t nextInChain(DataGroup& group, std::int64_t record);
// Puts a record behind the last one of the chain that begins with `first`. False when the storage
// layer failed or the chain is damaged.
bool appendToChain(DataGroup& group, std::int64_t first, std::int64_t record);

}  // namespace quandel
