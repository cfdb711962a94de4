// picture_operations.h: changes kept pictures; the entry routines stand in plov.h.
#pragma once
#include "graphics/pictures/picture_store.h"

namespace quandel {

StoredPicture PICFND(int PICTURE);              // reports a picture that does not exist
void PICATT(int PICTURE, int VALUE, int KIND);  // 1 visible, 2 detectable, 8 priority
void PICDEL(int PICTURE);

}  // namespace quandel
