#include "shell/graphics_start.h"

#include "foundation/messages/message_library.h"

namespace quandel {

void reportNoPictureWindows() {
  MSGPUT("    NO DISPLAY: PICTURE WINDOWS ARE NOT AVAILABLE.");
  MSGUSE(asText);
}

bool picturesStarted() { return false; }

}  // namespace quandel
