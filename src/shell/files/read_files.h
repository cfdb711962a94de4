// read_files.h: READ: the dialogue, Interface Files with their superelements, time-series tables.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

[[nodiscard]] int KIFOPR(int& TYPE, std::string& PREFIX, int& MODE);
[[nodiscard]] int KIFREA(int TYPE, std::string_view PREFIX);
// The load file of the current superelement. -1 read error, -2 not opened, -3 type not available.
[[nodiscard]] int LODIMP(int UNIT, std::string_view PREFIX, std::string_view EXT, std::string_view FORM);
[[nodiscard]] int TRANSL();                         // old results files
[[nodiscard]] int MOVESW(int UNIT);                 // time-series tables
// One time step: V[row][column]. 7501 end of the table, -7526 read error.
[[nodiscard]] int GRECSW(float& TIME, std::array<std::array<float, 6>, 6>& V, int& L, int& NV, int UNIT);

}  // namespace quandel
