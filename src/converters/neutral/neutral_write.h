// neutral_write.h: WRITE of PATRAN and INTERGRAPH files.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "converters/neutral/neutral_types.h"

namespace quandel {

class WriteState;
struct SectionLibrary;
using ConverterSettings = std::array<float, 3>;

// WRITE: asks for the superelement and translates it into the open neutral file, which is closed.
// MODE: NeutralFileType. The library is open when LIBRARYSTATUS is READ or WRITE; it is closed,
// too. PART: the superelement after which the file is called.
[[nodiscard]] int QDWRPI(int MODE, int UNIT, int TERMINAL, int LIBRARYUNIT, std::string_view FILE,
                         std::string_view LIBRARYSTATUS, ConverterSettings& SETTINGS, int PART = 0);
// All packets of the selected superelement, in their order.
[[nodiscard]] int PAPFEM(WriteState& WRITE, SectionLibrary& LIBRARY);
// Progress: OPTION "BEGIN" or "END" of the packets of a type.
void PAPMSG(std::string_view OPTION, const PacketCounts& COUNTS, int PACKET);

// Name, title, version and date of this library; ITEM4 and ITEM5 stay blank.
void NEUBROID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
