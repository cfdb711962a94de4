#include "graphics/pictures/picture_recorder.h"

namespace quandel {

// Still to come. Without picture buffers nothing asks for it.
void PICREC(int) {}

}  // namespace quandel
