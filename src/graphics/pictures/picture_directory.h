// picture_directory.h: finds a kept picture by slot and number.
//
// The pictures of a slot are walked in the order of their numbers. What a directory takes of its
// block counts in the free words that DATBUF tells.
#pragma once
#include "graphics/pictures/picture_store.h"

namespace quandel {

StoredPicture DIRFND(int SLOT, int PICTURE);  // the selected block first, then the chain

}  // namespace quandel
