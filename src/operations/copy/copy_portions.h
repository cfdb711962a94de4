// copy_portions.h: copies a superelement's model, loads or result cases.
#pragma once

namespace quandel {

// 1 absent in the source, 2 already there, 3 no model in the destination, 4 protected, -1, -2 errors.
[[nodiscard]] int COPMOD(int MODE, int SRCF, int SRCSUP, int DSTF, int DSTSUP, int SRCCASE, int DSTCASE, int MAXDST);
[[nodiscard]] int NUMLOA(int FILE, int SUP, int& NLOAD);

}  // namespace quandel
