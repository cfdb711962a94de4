// interrupt_check.h: whether the running command is to be abandoned; commands from a file.
#pragma once

namespace quandel {

// Call after every answer and inside long loops: true when the command must be abandoned.
bool TRMNAT();
void SETCIF(int UNIT, int COUNT);            // read COUNT commands from the open unit
void CIFEND();                               // back to the terminal

}  // namespace quandel
