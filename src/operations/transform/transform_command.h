// transform_command.h: TRANSFORM.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

void TRMAIN(int ISLOT, int READ, int MODE);
[[nodiscard]] int GSUPID(int IHREF, std::string& NAME, int& INDEX);
[[nodiscard]] int TRSETS(std::string_view SETNAME, int& ISET, int IPOS, int& MEMBER);
void SELKND(std::string_view POINTKIND, std::string_view RESKIND, int& FOUND);
[[nodiscard]] int RECCNT(std::string_view NAME, int& NREC);

}  // namespace quandel
