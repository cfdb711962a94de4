// picture_recorder.h: keeps the orders of a picture, beside the driver or in its place.
#pragma once

namespace quandel {

// Called like a driver: 2 records the order in ORDBLK, 4 takes the function in FUNBLK ("B" a new
// segment, "D" selects a picture, "E" gives the stored length). Also 5 starts a search for hits, 7
// continues it, 8 highlights, 9 takes a polygon.
//
// "B", FUNBLK words counted from 0: 2 capacity, 3 words used, 4 storage mode (0 off, 2 on), 5
// block, 6 first word. Words 1 and 4 to 6 of "D": unused, kind, block, first word.
void PICREC(int MODE);

}  // namespace quandel
