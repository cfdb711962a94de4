#include "graphics/kernel/pictures.h"

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/kernel_state.h"

namespace quandel {

// Still to come: names, retained pictures and the entry routines.
void PICCLS() {
  ORDSUB(10, 0);
  KRNSTA.picture.open = 0;
  KRNSTA.picture.noPictureReported = -1;
}

void RDWORD(int ARGUMENT) {
  ORDATR(8, 10, ARGUMENT);
  if (ARGUMENT == 0) SNDFUN(0, 'G');
}

}  // namespace quandel
