// store_run.h: many records of a case at once, into the current output file.
#pragma once
#include <cstddef>
#include <span>
#include <string_view>

namespace quandel {

// Of records that follow each other in an array, each as long as its first number says, stores
// the first ones together: those of one first reference whose second one rises or falls, where the
// data base file has none yet. Answers how many numbers they have. 0: PRES73 stores the next
// record, or tells why it can't; an Interface File takes all so.
[[nodiscard]] std::size_t storeRun(std::string_view name, std::span<const float> records);

}  // namespace quandel
