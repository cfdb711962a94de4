// interrupt_check.h: whether the running command is to be abandoned; commands from a file.
#pragma once

namespace quandel {

// Call after every answer and inside long loops: true when the command must be abandoned.
bool TRMNAT();
void SETCIF(int UNIT, int COUNT);  // read COUNT commands from the open unit
void CIFEND();                     // back to the terminal

// Without anybody at a keyboard: a command file was left before its end, an answer was refused or
// the input ended within a command. Such a run must not end as a success.
bool inputWasLeftEarly();
void noteInputLeftEarly();  // counts only when nobody is at a keyboard

}  // namespace quandel
