// error_texts.h: what the errors of the library mean, and the long form of an error report.
#pragma once
#include <string_view>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

std::string_view errorText(int number);  // lines with line ends between them; empty when unknown
// Writes the framed report, which KRNSTA.framedReport chooses. False: there is no text for it.
bool ERRWRI(const ErrorRecord& RECORD);

}  // namespace quandel
