// left_out_data.h: what COPY ALL and COPY MODEL don't bring.
#pragma once
#include <span>
#include <utility>

namespace quandel {

// Names and counts the records of the source that stay behind, an error for the run: data that the
// dictionary does not know, and for a user who wants ALL series, matrices, wave data of no case
// and, unless `areResultsCopied`, results. What the destination has as well is not missing.
// `pairs`: of superelements. -1 after a report.
[[nodiscard]] int nameDataLeftOut(int sourceFile, int destinationFile,
                                  std::span<const std::pair<int, int>> pairs, bool wantsAll,
                                  bool areResultsCopied);
// Results of waves belong to bodies, sections and points by their numbers. Names those of the
// source that the destination lacks; another one with its number is an error for the run. `cases`:
// references of the waves that were copied, none: all. -1 after a report.
[[nodiscard]] int nameOtherBodies(int sourceFile, int sourceSuperelement, int destinationFile,
                                  int destinationSuperelement, std::span<const int> cases);

}  // namespace quandel
