// unavailable_kinds.h: kinds of file that READ and WRITE offer but whose converter is still to
// come.
#pragma once
#include <string_view>

namespace quandel {

inline constexpr int notAvailable = -7999;  // the status of what is still to come

// Tells that a command is not there yet; answers notAvailable.
int refuseUnavailable(std::string_view command);

// Whether READ or WRITE can already handle a kind of file; says so when not. To be asked before a
// file is opened or created.
[[nodiscard]] bool fileKindIsAvailable(std::string_view COMMAND, int KIND);

}  // namespace quandel
