// program_identification.h: name, version and date of the running program, for the files it writes.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

struct ProgramIdentification {  // NUL characters until the program has started
  std::string name = std::string(12, '\0');
  std::string version = std::string(12, '\0');
  std::string date = std::string(12, '\0');
};
extern ProgramIdentification PROGID;

// OPTION "PUT" stores the three texts (12 characters each), "GET" returns them; any other one is
// fatal.
void VRPROG(std::string_view OPTION, std::string& NAME, std::string& VERSION, std::string& DATE);
void TRUVEXID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
