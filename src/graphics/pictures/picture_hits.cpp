#include "graphics/pictures/picture_hits.h"

#include "graphics/kernel/driver_interface.h"

namespace quandel {

// Still to come: nothing is found.
void takeHitPolygon() {}
void startHitSearch() { ORDBLK.integer(1) = 0; }
void nextHit() { ORDBLK.integer(1) = -1; }
void endHitSearch() {}

}  // namespace quandel
