#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/device_table.h"

namespace quandel {

// HP-GL is still to come: opening the device says so.
void HPDR05(DriverMode MODE) { NOTLOD(MODE, "7475"); }
void HPDR10(DriverMode MODE) { NOTLOD(MODE, "7470"); }
void HPDR18(DriverMode MODE) { NOTLOD(MODE, "7580"); }
void HPDR44(DriverMode MODE) { NOTLOD(MODE, "7550"); }
void HPDR47(DriverMode MODE) { NOTLOD(MODE, "7440"); }

}  // namespace quandel
