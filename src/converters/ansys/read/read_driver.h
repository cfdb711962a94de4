// read_driver.h: READ ANSYS: its questions, and the files from their first line to the records.
#pragma once
#include <array>

namespace quandel {

// Asks for loadstep files and reads all. Closes UNIT in any case. Answers 0 when a model was
// stored, also one that is not complete: then an unattended run ends with status 1. The other
// arguments are for other converters.
[[nodiscard]] int RELVMN(int UNIT, int LIBRARYUNIT, std::array<float, 3>& SETTINGS);

void QDREAN();  // the shared state as a run begins
[[nodiscard]] int ANRFEM(int UNIT, int SUPERELEMENTTYPE);
[[nodiscard]] int ANLCNT(int UNIT, int& LINES);  // counts the lines of a file and rewinds it

}  // namespace quandel
