// device_table.h: the device types, their numbers and the switch to their drivers.
#pragma once
#include <string_view>

#include "graphics/kernel/driver_interface.h"

namespace quandel {

inline constexpr int deviceTypes = 62;
inline constexpr int screenType = 57;
int deviceNumber(int type);          // DEVNUM: 0 to 95; -1 for no type
int deviceTypeOfNumber(int number);  // 0 when no type has this number

// Calls the driver of the current device. Reports output that was lost meanwhile.
void DRVDSP(DriverMode MODE);
// Answers for a device type without a driver; CODE names it in 4 characters.
void NOTLOD(DriverMode MODE, std::string_view CODE);

}  // namespace quandel
