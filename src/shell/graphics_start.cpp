#include "shell/graphics_start.h"

#include <cstdlib>
#include <string_view>

#include "cmdinput/command_window.h"
#include "foundation/messages/message_library.h"
#include "platform/terminal.h"

namespace quandel {

bool picturesStarted() {
  const char* const display = std::getenv("DISPLAY");
  return CMDWINSTATE.readLine && inputIsTerminal() && display && *display != '\0';
}

void reportNoPictureWindows() {
  MSGPUT("    NO DISPLAY: PICTURE WINDOWS ARE NOT AVAILABLE.");
  MSGUSE(asText);
}

}  // namespace quandel
