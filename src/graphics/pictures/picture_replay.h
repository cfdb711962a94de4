// picture_replay.h: draws kept pictures again, for devices that leave this to the kernel.
#pragma once
#include <vector>

#include "graphics/pictures/picture_store.h"

namespace quandel {

void PICPLY(const StoredPicture& PICTURE);  // sends its orders to the current device
// Draws or erases a picture, or leaves it to the next redraw.
void PICSHW(const StoredPicture& PICTURE, bool SHOW);
void highlightPicture(const StoredPicture& picture, int colour);

// The pictures of a slot that have all these flags, by rising priority. Those of one device window,
// or of all when it is -1. None of the buffer device, which keeps them in a form of its own.
std::vector<StoredPicture> PICTRV(int SLOT, std::uint32_t FLAGS, int WINDOW = -1);

void redrawWindow(int window);  // a device window of the current device
// 0 changes appear at once, 1 what is erased stays, 2 all wait, 3 something waits. Going back to 0
// draws what waited.
void setRedrawMode(int mode);

}  // namespace quandel
