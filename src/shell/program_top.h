// program_top.h: the main program: start-up, command loop, stop.
#pragma once
#include <string>

namespace quandel {

void PRGBAN(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
            std::string& ITEM5, std::string& DATE);
void AppMain();
void KIFINI();  // ends the program when the data base cannot start

void startMessageLibrary();  // before anything can report

}  // namespace quandel
