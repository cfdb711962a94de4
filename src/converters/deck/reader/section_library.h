// section_library.h: the dimensions of standard steel sections by name.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The section in mm; false when the library has no such name (capitals and small letters count the
// same). Never a neighbouring size.
bool SECTLIBFIND(const SectionName& NAME, Section& SECTION);
// Appends it to SECTIONLIST and says so in the check file (TOCHECKFILE) or the log file; false when
// it is unknown or the list is full.
bool SECTLIBGET(const SectionName& NAME, DeckModel& MODEL, bool TOCHECKFILE);

}  // namespace quandel::deck
