// new_record.h: room for a record on a data base file, filled; for all that store one.
#pragma once
#include <cstdint>
#include <span>

#include "database/results/result_state.h"

namespace quandel {

struct NewRecord {
  std::int64_t position = 0;  // 0: a failure, whose fault lines were printed
  int status = 0;
};
// A record of `length` numbers: those given, and zeros behind them. No table points to it yet.
template <class Number>
NewRecord storeNewRecord(DataGroup& group, std::int64_t firstReference, std::int64_t length,
                         std::span<const Number> numbers);
extern template NewRecord storeNewRecord<float>(DataGroup&, std::int64_t, std::int64_t,
                                                std::span<const float>);
extern template NewRecord storeNewRecord<double>(DataGroup&, std::int64_t, std::int64_t,
                                                 std::span<const double>);

// The fault lines of a failure that the storage layer's flag tells; answer -7319 on a file that may
// not be written, else -7318, -7315 or -7314.
int reportNotAllocated();
int reportRecordNotWritten();
int reportTableNotWritten();

}  // namespace quandel
