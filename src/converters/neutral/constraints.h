// constraints.h: multi-point constraints (packet 14), which become linear dependencies.
#pragma once

namespace quandel {

class ReadState;

// Marks the freedoms in BNBCD and keeps the coefficients in READ.dependencies.
[[nodiscard]] int NEUB14(ReadState& READ);
// At the end of the file: stores a BLDEP for each pair of nodes; COUNT grows by as many.
[[nodiscard]] int PAGMPC(ReadState& READ, int& COUNT);

}  // namespace quandel
