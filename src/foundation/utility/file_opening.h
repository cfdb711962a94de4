// file_opening.h: every sequential file is named and opened here. Answers are I/O statuses.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

void FILNAM(std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
            std::string& RESULT);
// STATUS word: OLD, READ, APPEND, NEW, PRINT (both with a backup), SCRATCH, UNKNOWN. FORM word:
// FORMATTED, UNFORMATTED, IEEE-UNFORMATTED, each with "=" and a record length where wanted.
[[nodiscard]] int OPNFIL(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         std::string_view FORM);
[[nodiscard]] int OPENRF(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         std::string_view FORM);  // OLD opens read-only
[[nodiscard]] int OPNOLD(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         std::string_view FORM);
[[nodiscard]] int OPNPRT(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION,
                         std::string_view STATUSWORD);  // a print file
int CLOSUN(int UNIT);
int CLOSRF(int UNIT);
int CLOSEF(int UNIT);
int CLOSU2(int UNIT);
void FILEXS(std::string_view KIND, std::string_view PREFIX, std::string_view NAME,
            std::string_view EXTENSION, bool& EXISTS);
[[nodiscard]] int RENFIL(std::string_view OLD, std::string_view NEW);  // 1: no such file, -1 failed
void IOSTXT(int CODE, std::string& TEXT);                              // the text of an I/O status

}  // namespace quandel
