// picture_operations.h: changes kept pictures; the entry routines stand in plov.h.
#pragma once
#include "graphics/pictures/picture_store.h"

namespace quandel {

StoredPicture PICFND(int PICTURE);  // of the current device; reports one that does not exist
enum class PictureAttribute { visible = 1, detectable = 2, priority = 8 };
void PICATT(int PICTURE, int VALUE, PictureAttribute KIND);
void PICDEL(int PICTURE);  // from its buffer and from the display

}  // namespace quandel
