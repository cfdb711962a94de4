// strucad_member_writer.h: the elements of a StruCAD*3D model.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Beams, plates, their references, and the head and member cards of the wave-load input. 0 or -1.
[[nodiscard]] int WRITMEMS3D(DeckModel& MODEL);

}  // namespace quandel::deck
