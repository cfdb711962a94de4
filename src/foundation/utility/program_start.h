// program_start.h: the first and the last steps of every run.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Opens the message log and the input, and shows the program's header.
void PROGST(std::string_view PROGRAM, std::string_view TITLE, std::string_view VERSION,
            std::string_view UPDATE, std::string_view NOTES, std::string_view DATE,
            std::string_view HEADER, bool& OK);
void PROGND(std::string_view PROGRAM);  // closes the message log and the input
void OPNINP(std::string_view PROGRAM, int UNIT);
// Tells the user why the file cannot be opened, and ends the program with status 1.
[[noreturn]] void stopForUnopenedFile(std::string_view name, int status);
void UTVORKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
