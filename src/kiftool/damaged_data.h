// damaged_data.h: what a command says when a data base file does not give what it should.
#pragma once
#include <string_view>

namespace quandel {

// Whether a service of the result data base did what was asked. Of a negative status, and of a
// superelement that has lost some of its data groups, the user is told: the file, `data` was read
// or stored there ("RDRESREF", 3; `number` 0: no single record) and why. The command then ends; the
// next one starts afresh.
[[nodiscard]] bool isUsable(int status, std::string_view data, int number = 0);

}  // namespace quandel
