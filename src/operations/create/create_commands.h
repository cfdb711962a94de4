// create_commands.h: CREATE SERIES, TORF-INTERFACE, HYDRODYNAMIC-INTERFACE and RESULT-COMBINATION.
//
// Each answers 0 when it is done or was ended by the user, -1 after a failure that was reported.
// PREFIX is the default for the file to write and returns the answer.
#pragma once
#include <string>

namespace quandel {

[[nodiscard]] int CRSERI(std::string& PREFIX);  // SERIES
enum ResponseInterface : int { torfResponses = 1, hydrodynamicResponses = 2 };
[[nodiscard]] int CRTORF(int MODE, std::string& PREFIX);  // MODE: a ResponseInterface
[[nodiscard]] int RESCMB();                               // RESULT-COMBINATION

}  // namespace quandel
