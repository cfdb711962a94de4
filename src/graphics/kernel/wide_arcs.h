// wide_arcs.h: arcs of which a device would see no more than a nearly straight piece.
#pragma once
#include "graphics/drivers/contract/orders.h"

namespace quandel {

// Draws such an arc as a line. False: it is none, and the device draws it.
[[nodiscard]] bool drawWideArc(Order order, int direction);

}  // namespace quandel
