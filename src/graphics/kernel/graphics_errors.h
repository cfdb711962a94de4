// graphics_errors.h: errors of the graphics library and the checks of arguments.
//
// A code is error number x 10 + severity, such as 113: error 11, severity 3.
#pragma once
#include <string>
#include <string_view>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

// Records and reports an error. With severity 3 or 4 all devices are released, the program's files
// saved and the run ended: it does not return.
void ERRREC(int CODE, int VALUE);
void reportArgument(int argument, int code, int value);  // the same for an argument, from 1
void ERRRPT(const ErrorRecord& RECORD);                  // writes the report
void reportLine(const std::string& line);                // a line of any report
void ERRLIN(std::string_view LABEL, int VALUE);          // writes one line of it
void ENDALL();                                           // releases all devices and buffers

// Checks argument number `argument` of the entry routine that runs; outside its range the run ends.
int checkedArgument(int argument, int value, int lower, int upper);
float checkedArgument(int argument, float value, float lower, float upper);
int ARGCLP(int VALUE, int LOWER, int UPPER);          // the same for the argument noted before
float REALCK(float VALUE, float LOWER, float UPPER);  // also refuses what is not a number

}  // namespace quandel
