#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// SVG is still to come: opening the device says so.
void SVDRIV(DriverMode MODE) { NOTLOD(MODE, "SVG."); }

}  // namespace quandel
