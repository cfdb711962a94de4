// file_dialogue.h: settles prefix, name and status of a file, from the command line or by asking.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Current values are the defaults; "_NOT_ASK_" leaves a field alone, the status "NO-PROMPT" asks
// prefix and name in any case. -4: a value of the command line does not fit its field.
[[nodiscard]] int FILDLG(std::string_view LABEL, std::string& PREFIX, std::string& NAME,
                         std::string& STATUS, bool& FROMCOMMANDLINE);

}  // namespace quandel
