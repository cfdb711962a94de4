#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// The printer is still to come: opening the device says so.
void WPDRIV(DriverMode MODE) { NOTLOD(MODE, "PRNT"); }

}  // namespace quandel
