#include "converters/ansys/read/command_replies.h"

#include <algorithm>
#include <string>

#include "converters/ansys/growable_store.h"
#include "converters/ansys/read/input_parser.h"
#include "foundation/messages/message_library.h"

namespace quandel {

namespace {

std::size_t fieldWidth(std::string_view text) {
  const std::size_t first = text.find('$');
  if (first == text.npos) return 0;
  return std::min(text.find_first_not_of('$', first), text.size()) - first;
}

}  // namespace

void tellNumber(int level, std::string_view text, int number) {
  const std::size_t width = fieldWidth(text), needed = std::to_string(number).size();
  std::string line(text);
  if (width > 0 && needed > width) line.insert(line.find('$'), needed - width, '$');
  MSGPUT(line);
  MSGSETINT(number);
  MSGUSE(level);
}

void tellWord(int level, std::string_view text, std::string_view word) {
  MSGPUT(text);
  MSGSETTXT(word.substr(0, fieldWidth(text)));
  MSGUSE(level);
}

int refuseCommand(std::string_view name) {
  say(asText, std::string(name) + " command is illegal");
  return commandError;
}

int storedBy(std::string_view handler, std::string_view text, int status) {
  if (status == outOfMemory) tellWord(asError, text, handler);
  return status;
}

}  // namespace quandel
