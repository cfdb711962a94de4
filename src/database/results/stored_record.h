// stored_record.h: a record at its place on a data base file, for all that fetch one.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "database/results/pointer_tables.h"

namespace quandel {

// Reference values as given by a caller; those not given are 0, those that the group lacks 1.
References givenReferences(const DataGroup& group, std::span<const int> wantedReferences,
                           int count);
// The references that a group has, 8 columns each; at least one.
std::string referenceColumns(const DataGroup& group, const References& references);

struct FetchedRecord {
  int status = 0;           // 0, 7304, 7351 or 7352; -7325 not readable, -7356 destroyed
  std::int64_t length = 0;  // of the whole record
  int delivered = 0;
};
// As much of the record as `numbers` holds. Of a chained record the link is taken into IPSEQ.
template <class Number>
FetchedRecord fetchRecord(DataGroup& group, std::int64_t record, std::span<Number> numbers);
extern template FetchedRecord fetchRecord<float>(DataGroup&, std::int64_t, std::span<float>);
extern template FetchedRecord fetchRecord<double>(DataGroup&, std::int64_t, std::span<double>);

// Says that a record is empty or destroyed, and where it stands.
void printDestroyedRecord(const DataGroup& group, const References& references, std::int64_t record,
                          std::int64_t length);

// Remembers for the user what a group in single precision does not keep of a record.
void noteLostDigits(const DataGroup& group, std::span<const double> record);

// Texts of a file that was written in the other byte order.
template <class Number>
void turnTexts(const DataGroup& group, std::span<Number> record);
extern template void turnTexts<float>(const DataGroup&, std::span<float>);
extern template void turnTexts<double>(const DataGroup&, std::span<double>);

}  // namespace quandel
