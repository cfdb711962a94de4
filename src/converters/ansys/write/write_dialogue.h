// write_dialogue.h: the questions of WRITE ANSYS.
#pragma once
#include <array>
#include <string_view>

namespace quandel {

// Asks for a superelement and the options, and writes it. Closes UNIT, the model file, in any case.
// What follows UNIT is for other converters. What could not be converted makes an unattended run
// end with status 1. PART: the superelement after which the file is called.
[[nodiscard]] int QDWRAN(int UNIT, int TERMINAL, int LIBRARYUNIT, std::string_view FILE,
                         std::string_view LIBRARYSTATUS, std::array<float, 3>& SETTINGS,
                         int PART = 0);

}  // namespace quandel
