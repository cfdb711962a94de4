// program_identification.h: name, version and date of the running program, for the files it writes.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// OPTION "PUT" stores the three texts (12 characters each), "GET" returns them; any other one is fatal.
void VRPROG(std::string_view OPTION, std::string& NAME, std::string& VERSION, std::string& DATE);
void TRUVEXID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
