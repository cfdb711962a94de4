// told_findings.h: tells the user, in a line for each datatype, what an Interface File held that
// could not be taken over as it stands.
#pragma once
#include "database/results/result_state.h"

namespace quandel {

// Tells what was noted of the file, and forgets it; of one that is read again it forgets it alone.
void tellFindings(ResultFileSlot& file);

// The same for numbers that the command has read from data base files.
void tellRoundedNumbers();

}  // namespace quandel
