// named_values.h: context that libraries ask for by name. What is not there is blank.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

void VALSTO(std::string_view OPTION, std::string_view KEY, std::string& VALUE);  // "PUT", "GET"
void PRGNAM(std::string_view OPTION, std::string& NAME);  // P... stores, else returns
// Values of a configuration key; FOUND tells how many, the rest up to MAXIMUM read ",".
void CFGGET(std::string_view OPTION, std::string_view KEY, std::vector<std::string>& VALUES,
            int MAXIMUM, int& FOUND);
// Replaces the configuration lines, which are otherwise read from the section "Configuration" of
// the installation's ini file at the first question.
void setConfigurationLines(std::vector<std::string> lines);
bool UPCFLG();                                           // upper-case output is asked for
void ENVVAL(std::string_view NAME, std::string& VALUE);  // of a variable of the environment
void TMPNAM(std::string& RESULT);                        // the stem of scratch file names
bool BATMOD();                                           // the program runs in batch mode

}  // namespace quandel
