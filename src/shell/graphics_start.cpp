#include "shell/graphics_start.h"

#include "foundation/messages/message_library.h"

namespace quandel {

void PICSTA(int, std::span<const float>, std::span<const int>, std::span<const int>, int,
            std::span<const float>, int) {
  MSGPUT("    NO DISPLAY: PICTURE WINDOWS ARE NOT AVAILABLE.");
  MSGUSE(asText);
}

void WINSIZ(int) {}
bool picturesStarted() { return false; }

}  // namespace quandel
