// neutral_read.h: READ of PATRAN and INTERGRAPH files.
#pragma once
#include <array>

#include "converters/neutral/read_state.h"

namespace quandel {

struct SectionLibrary;
using ConverterSettings = std::array<float, 3>;

// READ: asks how to store the model and its loads and translates the open neutral file, which is
// closed, as is the section library. 0: the working file holds the model. MODE: NeutralFileType.
[[nodiscard]] int NEUBMN(int MODE, int UNIT, int LIBRARYUNIT, ConverterSettings& SETTINGS);
// Reads the packets into a new superelement, then does what needs the whole model.
[[nodiscard]] int NEUBRO(ReadState& READ, SectionLibrary& LIBRARY);

}  // namespace quandel
