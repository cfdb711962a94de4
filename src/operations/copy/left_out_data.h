// left_out_data.h: what COPY ALL and COPY MODEL don't bring.
#pragma once
#include <span>
#include <utility>

namespace quandel {

// Names and counts the records of the source that stay behind, an error for the run: data that the
// dictionary does not know, and for a user who wants ALL series, matrices, wave data of no case
// and, unless ARERESULTSCOPIED, results. What the destination has as well is not missing. PAIRS: of
// superelements. -1 after a report.
[[nodiscard]] int nameDataLeftOut(int SRCF, int DSTF, std::span<const std::pair<int, int>> PAIRS,
                                  bool WANTSALL, bool ARERESULTSCOPIED);
// Results of waves belong to bodies, sections and points by their numbers. Names those of the
// source that the destination lacks; another one with its number is an error for the run. CASES:
// references of the waves that were copied, none: all. -1 after a report.
[[nodiscard]] int nameOtherBodies(int SRCF, int SRCSUP, int DSTF, int DSTSUP,
                                  std::span<const int> CASES);

}  // namespace quandel
