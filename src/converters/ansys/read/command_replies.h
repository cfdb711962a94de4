// command_replies.h: what the handlers of READ ANSYS have in common when they answer a line.
#pragma once
#include <string_view>

namespace quandel {

int refuseCommand(std::string_view name);  // "NAME command is illegal"; answers commandError
// Passes the status of a store on; of one without memory it tells the handler.
int storedBy(std::string_view handler, std::string_view text, int status);

// Whether a field says that the line has the form in which ANSYS itself writes it: the release that
// introduced the form, as "R5.3", or UNBL, which later releases write in its place.
constexpr bool isReleaseMark(std::string_view field) {
  return field == "UNBL" || (field.size() == 4 && field.starts_with("R5."));
}

}  // namespace quandel
