// work_array_reports.h: the message about a work array that could not be read or written.
#pragma once
#include <string_view>

namespace quandel {

enum class Transfer { Read, Write, WriteSequence };
// Answers the storage layer's error flag.
int reportWorkArray(std::string_view routine, Transfer transfer, int array, int position,
                    int words);

}  // namespace quandel
