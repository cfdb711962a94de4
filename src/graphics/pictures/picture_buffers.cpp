#include "graphics/pictures/picture_buffers.h"

namespace quandel {

// Still to come: there are no picture buffers, so no segment can be continued.
void MBFMGR(int OPERATION, int& ARGUMENT) {
  if (OPERATION == continueStoring) ARGUMENT = -1;
}
void BUFWLK(int) {}

}  // namespace quandel
