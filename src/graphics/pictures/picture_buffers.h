// picture_buffers.h: the buffers in memory that hold kept pictures; ALOBUF and its like stand in
// plov.h.
#pragma once
#include "graphics/pictures/picture_store.h"

namespace quandel {

enum BufferOperation {
  beginStoring = 1,  // argument: the picture
  endStoring = 2,
  deleteStored = 3,     // argument: the picture
  deleteOfSlot = 4,     // argument: the slot
  passToRecorder = 5,   // argument: the recorder's mode
  continueStoring = 6,  // the segment is full
};
int MBFMGR(BufferOperation OPERATION, int ARGUMENT = 0);  // answers 0, -1 when there is no room
void forgetPicture(const StoredPicture& picture);         // without a trace on the device
void deletePicturesOfWindow(int slot, int window);        // those drawn in this device window

}  // namespace quandel
