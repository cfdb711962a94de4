// picture_recorder.h: keeps the orders of a picture, beside the driver or in its place.
#pragma once
#include "graphics/pictures/picture_store.h"

namespace quandel {

// The picture that is being recorded.
struct PictureSegment {
  int picture = 0;  // 0: none
  StoredPicture place;
  int capacity = 0, used = 0;  // words
  int storedLength = 0;        // of the last picture, once it ended
  bool halfFree = false;       // the last word has room for another value
  bool shown = false;          // it was shown or hidden already, before its end
  // From coordinates of the window to parts of the viewport.
  float xScale = 1, xOffset = 0, yScale = 1, yOffset = 0;
};
extern PictureSegment PICSEG;

// Called like a driver: 2 records the order in ORDBLK, whole or not at all: status 1 asks for more
// room, after which the order is sent again. 4 takes the function in FUNBLK: "B" a new segment, "E"
// gives the stored length.
//
// "B", FUNBLK words counted from 0: 2 capacity, 3 words used, 4 storage mode (0 off, 2 in memory, 3
// on a file), 5 block, 6 first word.
void PICREC(int MODE);

}  // namespace quandel
