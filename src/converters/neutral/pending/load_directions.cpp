// Until load_directions.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/load_directions.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAULDR(const ReadState&, int, std::span<const float, 3>, Directions&) {
  return refuseUnavailable("PAULDR");
}

}  // namespace quandel
