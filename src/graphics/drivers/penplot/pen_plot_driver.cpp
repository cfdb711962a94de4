#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// The pen-plot file is still to come: opening the device says so.
void PFDRIV(DriverMode MODE) { NOTLOD(MODE, "PENP"); }

}  // namespace quandel
