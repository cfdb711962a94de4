// result_case_gathering.h: the top superelement knows the result cases of all superelements.
#pragma once

namespace quandel {

// Copies the RDRESREF records of the first-level superelements into the top one, which the results
// file FILE (0: the current one) has under TOPSUP. 3: two superelements disagree, which is told; -1
// an error.
[[nodiscard]] int VERRES(int FILE, int& TOPSUP);

}  // namespace quandel
