// devices.h: device slots and options; the entry routines stand in plov.h.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

void DEVSWI(int DEVICE);  // makes an open device current by its number; -1 deselects
void CLRBDY(int MODE);    // clears the current device and deletes its kept pictures
// The body of DATDEV without its entry check. Reals that the device leaves out are 1.0.
void DEVINQ(std::span<int> INTEGERS, std::span<float> REALS);
DeviceSurface deviceSurface();  // of the current device
void clearDeviceOptions();

// CODE 3 or 8 keeps the text as text option 1 and answers 99; any other creates the
// output file of this name and answers its handle, -1 when it cannot. Two blanks end the name; it
// is never cut.
int DEVFIL(int CODE, std::string_view TEXT);

}  // namespace quandel
