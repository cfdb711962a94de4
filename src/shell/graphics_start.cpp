/*
 * Tells from the environment, the input and the arguments whether picture windows can be used, and
 * has the message for when they can't.
 */
#include "shell/graphics_start.h"

#include <cstdlib>
#include <string_view>

#include "cmdinput/command_window.h"
#include "foundation/messages/message_library.h"
#include "foundation/system/arguments.h"
#include "platform/terminal.h"

namespace quandel {

bool picturesStarted() {
  const char* const display = std::getenv("DISPLAY");
  // A DISPLAY that is set but empty counts as none.
  if (!CMDWINSTATE.readLine || !display || *display == '\0') return false;
  const bool hasCommandFile = IsArgGiven("COMMAND") != 0 || IsArgGiven("ARG1") != 0;
  // A terminal is enough even with a command file; without one, an input that leads nowhere will
  // do, but only if no command file was given.
  return inputIsTerminal() || (inputLeadsNowhere() && !hasCommandFile);
}

void reportNoPictureWindows() { say(asText, "    NO DISPLAY: PICTURE WINDOWS ARE NOT AVAILABLE."); }

}  // namespace quandel
