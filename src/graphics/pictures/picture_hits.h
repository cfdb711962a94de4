// picture_hits.h: what lies under the pointer, for devices whose pictures the kernel keeps.
#pragma once

namespace quandel {

void takeHitPolygon();  // the recorder's mode 9
void startHitSearch();  // mode 5
void nextHit();         // mode 7
void endHitSearch();    // a new segment was given

}  // namespace quandel
