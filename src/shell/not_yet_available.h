// not_yet_available.h: commands whose routines are still to come. Each says so at the prompt and
// changes nothing; the real routine takes its place here.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "workspace/program_banner.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

// CONVERT SACS-TO-FEM and STRUCAD-TO-FEM. The first is asked before the many questions of CONVERT.
[[nodiscard]] bool convertersAreAvailable();
[[nodiscard]] int CONVSACS(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT,
                           int LENGTHUNIT, int FORCEUNIT, std::span<const int> UNITS,
                           const ProgramBanner& PROGRAM);
[[nodiscard]] int CONVS3D(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT,
                          int LENGTHUNIT, int FORCEUNIT, std::span<const int> UNITS,
                          const ProgramBanner& PROGRAM);

}  // namespace quandel
