// named_components.h: named groups of nodes and elements (packet 21), which become sets.
#pragma once

namespace quandel {

class ReadState;

[[nodiscard]] int PAGP21(ReadState& READ);  // stores TDSETNAM and GSETMEMB

}  // namespace quandel
