// extra_nodes.h: nodes in place of eccentric beam ends, for INTERGRAPH files.
#pragma once

namespace quandel {

class WriteState;

// Writes a packet 1 for each eccentric end of a two-node beam, numbered from WRITE.NODEINIT, and
// changes the working file: the new nodes, and beams that end there and have no eccentricity. There
// are WRITE.eccentricEnds of them, as the summary has announced.
[[nodiscard]] int PAPA01(WriteState& WRITE);

}  // namespace quandel
