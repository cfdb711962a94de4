#include "graphics/kernel/polygon_fill.h"
namespace quandel {
// Still to come: areas stay empty.
void HATFIL(std::span<const HomogeneousPoint>, int) {}
void PATFIL(std::span<const HomogeneousPoint>, int) {}
}  // namespace quandel
