// read_driver.h: READ ANSYS: its questions, and the files from their first line to the records.
#pragma once
#include <array>

namespace quandel {

// Asks for loadstep files and reads all. Closes UNIT in any case. Answers 0 when a model was
// stored, also one that is not complete: then an unattended run ends with status 1. The other
// arguments are for other converters. 0 after an ended command, too.
[[nodiscard]] int RELVMN(int UNIT, int LIBRARYUNIT, std::array<float, 3>& SETTINGS);

// Reads the file and the loadstep files into a new superelement of the working file.
[[nodiscard]] int ANRFEM(int UNIT, int SUPERELEMENTTYPE);

}  // namespace quandel
