// sacs_conversion.h: the steps of a SACS conversion, from the deck to the closed output files.
#pragma once
#include <span>
#include <string_view>

#include "converters/deck/conversion_entries.h"

namespace quandel::deck {

// Takes its settings from CONVERSIONRUN. The deck and the output units are checked before any
// output file is created. Answers 0, or -1 when it was abandoned.
[[nodiscard]] int SACSTOFEM(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT,
                            int LENGTHUNIT, int FORCEUNIT, std::span<const int> UNITS,
                            const ProgramBanner& PROGRAM);

}  // namespace quandel::deck
