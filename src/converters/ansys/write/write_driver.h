// write_driver.h: WRITE ANSYS step by step: model to stores, stores to the model file, load cases.
#pragma once

namespace quandel {

// Writes the current superelement. UNIT: the model file, which stays open; the loadcase file
// (ANGETU) is closed here on every way out, and all stores are emptied.
[[nodiscard]] int ANPFEM(int UNIT);

}  // namespace quandel
