#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// HP-GL/2 is still to come: opening the device says so.
void H2DRIV(DriverMode MODE) { NOTLOD(MODE, "HPG2"); }

}  // namespace quandel
