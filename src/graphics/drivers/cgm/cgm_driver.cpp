#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// CGM is still to come: opening the device says so.
void CGDRIV(DriverMode MODE) { NOTLOD(MODE, "CGM."); }

}  // namespace quandel
