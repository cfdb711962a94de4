#include "graphics/pictures/picture_buffers.h"

namespace quandel {

// Still to come: there are no picture buffers, so no segment can be continued.
int MBFMGR(BufferOperation OPERATION, int) { return OPERATION == continueStoring ? -1 : 0; }
void deletePicturesOfWindow(int, int) {}
void BUFWLK(int) {}

}  // namespace quandel
