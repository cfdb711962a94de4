/*
 * Turns outcomes into a handler's status: a refused line is reported and becomes commandError,
 * while a store's status passes unchanged, with a message only for outOfMemory.
 */
#include "converters/ansys/read/command_replies.h"

#include "converters/ansys/growable_store.h"
#include "converters/ansys/read/input_parser.h"
#include "foundation/messages/message_library.h"

namespace quandel {

int refuseCommand(std::string_view name) {
  say(asText, "{} command is illegal", name);
  return commandError;
}

int storedBy(std::string_view handler, std::string_view text, int status) {
  if (status == outOfMemory) say(asError, text, handler);
  return status;
}

}  // namespace quandel
