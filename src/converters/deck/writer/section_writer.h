// section_writer.h: the cross sections.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// All sections, after the geometry block of the wave-load input. 0, 1 for a group that is missing,
// -1 for an unknown kind of section: the drivers stop on both.
[[nodiscard]] int WRITSECT(const DeckModel& MODEL);

// The area of a section, with that of its inner tube, in mm2; 0 for an unknown kind.
float areaOf(const Section& section);

}  // namespace quandel::deck
