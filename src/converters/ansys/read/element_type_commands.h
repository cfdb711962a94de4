// element_type_commands.h: the element types that a file declares, and their key options.
#pragma once
#include <span>

#include "converters/ansys/read/input_parser.h"

namespace quandel {

[[nodiscard]] int takeElementType(int UNIT, const AnsysFields& FIELDS);  // ET
[[nodiscard]] int takeKeyOption(int UNIT, const AnsysFields& FIELDS);    // KEYOP or KEYOPT

// Declares a type, with its key options from the first one on.
[[nodiscard]] int declareElementType(int slot, int type, std::span<const int> keyOptions);

}  // namespace quandel
