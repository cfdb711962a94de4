// case_attributes.h: what tells result cases of one number and run apart, by the codes of RDRESREF.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

namespace caseAttribute {
constexpr int responseFrequency = 1, timeInstant = 2, angle = 3, loadParameter = 4;
constexpr int waveDirection = 5, waveHeight = 6, excitationFrequency = 7, staticLoadVector = 10;
}  // namespace caseAttribute
namespace waveAttribute {  // load cases of waves (WDRESREF) have codes of their own
constexpr int direction = 1, frequency = 2;
}  // namespace waveAttribute

struct CaseAttributeName {
  std::string_view name;    // as users see it
  std::string_view word{};  // as they type it; empty: they don't ask for it
};

inline constexpr std::array<CaseAttributeName, 20> caseAttributeNames = {{
    {"Response frequency", "RESPONSE-FREQUENCY-NUMBER"},  // code 1
    {"Time instant", "TIME-INSTANT-NUMBER"},
    {"Angle (axissymmetry)", "ANGLE-NUMBER"},
    {"Load parameter", "LOAD-PARAMETER-NUMBER"},
    {"Wave direction", "WAVE-DIRECTION-NUMBER"},
    {"Wave height", "WAVE-HEIGHT-NUMBER"},
    {"Excitation frequency", "EXCITATION-FREQUENCY-NUMBER"},
    {"Water depth", "WATER-DEPTH-NUMBER"},
    {"Critical load level", "CRITICAL-LOAD-LEVEL-NUMBER"},
    {"Loadcase value", "STATIC-LOADVECTOR-NUMBER"},
    {"Component", "COMPONENT"},
    {"Mean wind velocity", "MEAN-WIND-VELOCITY"},
    {"Wind direction", "WIND-DIRECTION"},
    {"Mean velocity level", "MEAN-VELOCITY-LEVEL"},
    {"Wind height exponent", "HEIGHT-EXPONENT"},
    {"Wind profile number"},
    {"Mudplane coordinate"},
    {"Gust factor"},
    {"Mean period ratio"},
    {"Wind length factor"},
}};

// A code that has no name is shown as a number.
inline std::string attributeName(int code) {
  const bool isNamed = code >= 1 && code <= static_cast<int>(caseAttributeNames.size());
  return isNamed ? std::string(caseAttributeNames[static_cast<std::size_t>(code) - 1].name)
                 : std::to_string(code);
}

}  // namespace quandel
