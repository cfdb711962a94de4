// print_command.h: PRINT.
#pragma once
#include "database/results/record.h"

namespace quandel {

void MPRINT(int DATARD);
[[nodiscard]] int PRTRCS(int FIRSTLINE, int ATTRIBUTES, const Record& RECORD, bool& COMBINED);
void PRTPTS();

}  // namespace quandel
