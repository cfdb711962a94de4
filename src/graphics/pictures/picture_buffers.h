// picture_buffers.h: the buffers in memory that hold kept pictures.
#pragma once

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
void deletePicturesOfWindow(int slot, int window);        // those drawn in this device window
void BUFWLK(int BLOCK);  // gives the words of deleted pictures back

}  // namespace quandel
