// program_top.h: the main program: start-up, command loop, stop.
#pragma once
#include <string>

namespace quandel {

void AppMain();
void KIFINI();  // ends the program when the data base cannot start

void startMessageLibrary();  // before anything can report

}  // namespace quandel
