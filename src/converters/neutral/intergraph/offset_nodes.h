// offset_nodes.h: nodes in place of eccentric beam ends, for INTERGRAPH files. The model keeps its
// eccentricities.
#pragma once

namespace quandel {

class WriteState;

// How many there will be, into `state`.eccentricEnds.
[[nodiscard]] int countOffsetEnds(WriteState& state);
// Writes a packet 1 for each eccentric end of a two-node beam, numbered from WRITE.NODEINIT. The
// element writer finds them in WRITE.movedEnds.
[[nodiscard]] int PAPA01(WriteState& WRITE);

}  // namespace quandel
