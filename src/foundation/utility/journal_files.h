// journal_files.h: opens, stamps and closes the journal, and opens the message log.
#pragma once
#include <string_view>

namespace quandel {

[[nodiscard]] int OPNJOU(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD);
int CLSJOU(int UNIT, bool STAMP);
[[nodiscard]] int JOUHDR(int UNIT, std::string_view PROGRAM, std::string_view VERSION,
                         std::string_view DATE);
void OPNMLG(std::string_view PROGRAM, int UNIT);

// A file in which the run tells about itself could not be created, as in a folder for reading only:
// says so in one line, and what is written to the unit goes nowhere.
void doWithout(std::string_view what, std::string_view name, int status, int unit);

}  // namespace quandel
