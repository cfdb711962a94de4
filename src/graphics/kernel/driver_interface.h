// driver_interface.h: how the kernel sends what stands in the mailboxes to the current driver.
#pragma once
#include <cstdint>

#include "graphics/drivers/contract/mailboxes.h"
#include "graphics/drivers/contract/orders.h"
#include "graphics/kernel/order_senders.h"

namespace quandel {

// Sends the order that stands in ORDBLK, words 1 on, to the recorder and the current driver, and
// reports what goes wrong. Afterwards the order still stands there.
void SNDORD();
// Sends a function; its parameters stand in FUNBLK, words 1 on, and its answers afterwards.
void SNDFUN(int ARGUMENT, DriverFunction FUNCTION);

// As SNDORD with a code of the caller's own and no argument words or one.
void sendOrder(int code);
void sendOrder(int code, std::int32_t argument);

// Sends "C" with this argument after FUNBLK word 1 was cleared; answers the driver's error code
// (error number x 10 + severity), 0 for none. The caller reports it.
[[nodiscard]] int driverStatus(int argument = 1);

}  // namespace quandel
