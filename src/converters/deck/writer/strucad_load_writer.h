// strucad_load_writer.h: the load cases of a StruCAD*3D deck in the model and in the wave-load
// input.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int WRITLOADS3D(DeckModel& MODEL);  // 0 or -1

}  // namespace quandel::deck
