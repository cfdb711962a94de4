#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// PostScript is still to come: opening the device says so.
void PSDRIV(DriverMode MODE) { NOTLOD(MODE, "POST"); }

}  // namespace quandel
