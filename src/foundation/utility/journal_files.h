// journal_files.h: opens, stamps and closes the journal, and opens the message log.
#pragma once
#include <string_view>

namespace quandel {

[[nodiscard]] int OPNJOU(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD);
int CLSJOU(int UNIT, bool STAMP);
[[nodiscard]] int JOUHDR(int UNIT, std::string_view PROGRAM, std::string_view VERSION,
                         std::string_view DATE);
void OPNMLG(std::string_view PROGRAM, int UNIT);  // ends the program when it fails

}  // namespace quandel
