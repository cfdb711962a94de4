// duplicate_definitions.h: component definitions that say the same.
#pragma once

namespace quandel {

// Looks for duplicates among the definitions of stresses, strains, forces and nodal results in the
// current file. IOPT 0 reports them, 1 points the result records to the first one of each, 2
// deletes the others, too.
[[nodiscard]] int RDSRCH(int IOPT);

}  // namespace quandel
