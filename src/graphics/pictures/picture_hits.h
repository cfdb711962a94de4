// picture_hits.h: what lies under the pointer, for devices whose pictures the kernel keeps.
//
// Only detectable pictures are searched, the uppermost first, and in them only what stands in a
// named part. The answer in ORDBLK: the picture and the names around the hit in integers 1 to 10,
// 0 behind the last.
#pragma once

namespace quandel {

// A batch of corners of the polygon to pick with: in ORDBLK integer 3 the number of its first
// corner, 4 their count (below 0: more follow), from 5 on the coordinates, 0 to 1.
void takeHitPolygon();
// Integer 1: the device window; reals 1 to 4: position, width and height of the pick area. A width
// below -10 stands for the polygon, moved to the position; below -20 a hit must lie wholly inside
// it, below -30 the whole named part must.
void startHitSearch();
void nextHit();       // integer 1 is -1 when no search is going on
void endHitSearch();  // a new picture was begun

}  // namespace quandel
