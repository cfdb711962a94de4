#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// The order-stream file is still to come: opening the device says so.
void OSDRIV(DriverMode MODE) { NOTLOD(MODE, "OSTR"); }

}  // namespace quandel
