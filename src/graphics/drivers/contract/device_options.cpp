/*
 * Copies stored options into a starting driver's spans, up to the shorter of the two sizes;
 * further elements of a span stay untouched.
 */
#include "graphics/drivers/contract/device_options.h"

#include <algorithm>

namespace quandel {

void OPTGET(std::span<int> INTEGERS, std::span<float> REALS, std::span<std::string> TEXTS) {
  const auto give = [](const auto& stored, auto wanted) {
    std::copy_n(stored.begin(), std::min(stored.size(), wanted.size()), wanted.begin());
  };
  give(OPTTAB.integers, INTEGERS);
  give(OPTTAB.reals, REALS);
  give(OPTTAB.texts, TEXTS);
}

}  // namespace quandel
