// picture_replay.h: draws kept pictures again.
#pragma once
#include <functional>

#include "graphics/pictures/picture_store.h"

namespace quandel {

int PICPLY(const StoredPicture& PICTURE);  // sends its orders to the current device; answers 1
void PICSHW(int PICTURE, bool SHOW);       // draws or erases the picture the recorder has selected
// Calls the action for each picture of the slot, by rising priority. MODE 1 visible ones, 2
// detectable ones, 3 those that are both, by falling priority. Below 0 it stops.
void PICTRV(int SLOT, int MODE, const std::function<int(const StoredPicture&)>& ACTION);

}  // namespace quandel
