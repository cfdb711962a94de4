// program_start.h: the first and the last steps of every run.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

void PROGST(std::string_view PROGRAM, std::string_view TITLE, std::string_view VERSION, std::string_view UPDATE,
            std::string_view NOTES, std::string_view DATE, std::string_view HEADER, bool& OK);
void PROGND(std::string_view PROGRAM);
void OPNINP(std::string_view PROGRAM, int UNIT);
void UTVORKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
