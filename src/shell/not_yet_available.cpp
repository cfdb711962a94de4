/*
 * Answers the conversion commands through refuseUnavailable: the converters count as available
 * only when it returns 0, and both conversions leave their arguments unread.
 */
#include "shell/not_yet_available.h"

namespace quandel {

bool convertersAreAvailable() { return refuseUnavailable("CONVERT") == 0; }
int CONVSACS(std::string_view, std::string_view, int, int, int, std::span<const int>,
             const ProgramBanner&) {
  return refuseUnavailable("CONVERT SACS-TO-FEM");
}
int CONVS3D(std::string_view, std::string_view, int, int, int, std::span<const int>,
            const ProgramBanner&) {
  return refuseUnavailable("CONVERT STRUCAD-TO-FEM");
}

}  // namespace quandel
