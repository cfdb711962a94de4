// frame_packets.h: coordinate frames (packet 5).
#pragma once

namespace quandel {

class ReadState;
class WriteState;

[[nodiscard]] int PAPP05(WriteState& WRITE);
// Keeps the frame in READ.frames; a rectangular one is stored as BNTRCOS, too.
[[nodiscard]] int PAGP05(ReadState& READ);

// At the end of the file: materials of elements (MTRSOL), then nodes and springs, in cylindrical
// and spherical frames get a Cartesian transformation each; those whose frame the file doesn't have
// get the global axes.
[[nodiscard]] int PAGMTR(ReadState& READ);
[[nodiscard]] int PAGCTR(ReadState& READ);

}  // namespace quandel
