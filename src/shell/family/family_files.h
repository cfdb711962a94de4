// family_files.h: files of the program family by their kind.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// KIND above 0 opens (MODE above 0) or deletes; below 0 only tests: 1 when it exists.
[[nodiscard]] int FAMOPN(int KIND, std::string_view NAME, int FORM, int MODE);
void FAMCLS(int KIND);                  // -1 closes all
void FAMEXT(std::string& NAME, int KIND);

}  // namespace quandel
