// merged_records.h: what MERGE does with a record by its datatype. Free of files.
#pragma once
#include <cstddef>
#include <span>
#include <string_view>

#include "database/results/record.h"

namespace quandel {

// What lies in the working file already, and is added to the numbers of a merged one.
struct MergeOffsets {
  int resultCase = 0, run = 0, loadCase = 0, series = 0, abscissa = 0, ordinate = 0;
};

enum class MergeAction {
  Store,
  Define,        // stored unless the working file says the same already
  CheckElement,  // compared with the working file's element
  Ignore,        // the user is told
};

// What becomes of a datatype; `recordType` as the result data base knows it.
MergeAction mergeAction(std::string_view name, int recordType);
// Whether a record of this datatype gets new numbers, so that it cannot be there already.
bool isRenumbered(std::string_view name, int recordType);

// Moves the numbers of a record behind those of the working file.
template <class Number>
void renumberRecord(std::string_view name, int recordType, const MergeOffsets& offsets,
                    std::span<Number> record);
extern template void renumberRecord<float>(std::string_view, int, const MergeOffsets&,
                                           std::span<float>);
extern template void renumberRecord<double>(std::string_view, int, const MergeOffsets&,
                                            std::span<double>);

}  // namespace quandel
