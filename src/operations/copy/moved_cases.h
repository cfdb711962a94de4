// moved_cases.h: result cases of a superelement get other references.
#pragma once
#include <map>

#include "workspace/superelement_access.h"

namespace quandel {

// Whether the result case of the current superelement is a wave: it has its load case's number.
bool isOwnWave(int reference);

// All that belongs or refers to cases of a superelement gets the references in MOVES, at once: they
// may change places. What else stands there must be gone. Waves go along with their loads, or both
// stay under their number, which the result case names then.
enum class WavesOfCases { GoAlong, Stay };
[[nodiscard]] ServiceStatus moveCases(int file, int superelement, const std::map<int, int>& moves,
                                      WavesOfCases waves);

}  // namespace quandel
