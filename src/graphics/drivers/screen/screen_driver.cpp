#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// The screen is still to come: opening the device says so.
void WSDRIV(DriverMode MODE) { NOTLOD(MODE, "SCRN"); }

}  // namespace quandel
