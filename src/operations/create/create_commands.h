// create_commands.h: CREATE SERIES, TORF-INTERFACE, HYDRODYNAMIC-INTERFACE and RESULT-COMBINATION.
#pragma once
#include <string>

namespace quandel {

[[nodiscard]] int CRSERI(std::string& PREFIX);
[[nodiscard]] int CRTORF(int MODE, std::string& PREFIX);     // 1 TORF, 2 hydrodynamic
[[nodiscard]] int RESCMB(int DATAREAD);

}  // namespace quandel
