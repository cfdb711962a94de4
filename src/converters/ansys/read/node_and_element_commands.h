// node_and_element_commands.h: nodes and elements given one command at a time.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

[[nodiscard]] int APNODE(int UNIT, const AnsysFields& FIELDS);  // N
[[nodiscard]] int APELEM(int UNIT, const AnsysFields& FIELDS);  // EN

}  // namespace quandel
