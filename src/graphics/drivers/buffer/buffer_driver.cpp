#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// The buffer device is still to come: opening the device says so.
void BDDRIV(DriverMode MODE) { NOTLOD(MODE, "BUFF"); }

}  // namespace quandel
