// model_frame.h: the records that open and close a model, and its load records read back.
#pragma once
#include "converters/deck/writer/combination_loads.h"
#include "workspace/program_banner.h"

namespace quandel::deck {

// IDENT, and the DATE records of the calling program and of the converter. 0 or -1.
[[nodiscard]] int putModelHead(const ProgramBanner& program);
void putModelEnd();  // IEND

// Reads the load records of the model written so far; what is written later goes behind them.
[[nodiscard]] int readLoadsBack(FemLoads& loads);

}  // namespace quandel::deck
