// element_loads.h: turns the distributed loads that were kept into records, once the model is
// known.
#pragma once

namespace quandel {

class ReadState;

// READ.keptLoads become BELOAD1, BELLO2 and BEUSLO, for each slot of their load sets.
[[nodiscard]] int NEUBLE(ReadState& READ);

}  // namespace quandel
