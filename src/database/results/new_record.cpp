/*
 * Creates a record in a data group: takes an area for it, writes the given numbers at its start
 * and fills the rest with zeros. A failure at any step prints its fault line and returns record 0
 * with a negative status, so callers need only pass the status on.
 */
#include "database/results/new_record.h"

#include <algorithm>
#include <array>

#include "database/results/record_access.h"
#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "database/storage/storage_parameters.h"

namespace quandel {
namespace {

// A refused write or allocation overrides the given status and text, and its storage error is
// cleared once it has been answered here.
int reportFailure(int status, std::string_view fault) {
  if (DHSPAR.IERR == writeRefused || DHSPAR.IERR == allocationRefused) {
    clearStorageError();
    printLine("     Writing is not allowed on this file.");
    return -writingNotAllowed;
  }
  ReportLine(5).text(fault).print();
  return status;
}

}  // namespace

int reportNotAllocated() {
  return reportFailure(-recordNotAllocated, "Error in allocation of result file record.");
}
int reportRecordNotWritten() {
  return reportFailure(-recordNotWritten, "Error writing to addressable results file.");
}
int reportTableNotWritten() {
  return reportFailure(-pointerTableNotWritten, "Error writing to pointer table.");
}

template <class Number>
NewRecord storeNewRecord(DataGroup& group, std::int64_t firstReference, std::int64_t length,
                         std::span<const Number> numbers) {
  const std::int64_t record = takeRecordArea(group, length, firstReference);
  if (record == 0) return {0, reportNotAllocated()};
  if (!numbers.empty() && !writeNumbers(group, record, 1, numbers))
    return {0, reportRecordNotWritten()};

  // The area may hold what was there before.
  static constexpr std::array<Number, 1024> zeros{};
  // Positions in a record count from 1, hence written + 1. With length 2500 and 100 numbers given,
  // the zeros go out as 1024, 1024 and 352.
  for (std::int64_t written = std::ssize(numbers); written < length;) {
    const std::int64_t count = std::min(length - written, std::ssize(zeros));
    const auto part = std::span(zeros).first(count);
    if (!writeNumbers(group, record, written + 1, part)) return {0, reportRecordNotWritten()};
    written += count;
  }
  return {record, 0};
}
template NewRecord storeNewRecord<float>(DataGroup&, std::int64_t, std::int64_t,
                                         std::span<const float>);
template NewRecord storeNewRecord<double>(DataGroup&, std::int64_t, std::int64_t,
                                          std::span<const double>);

}  // namespace quandel
