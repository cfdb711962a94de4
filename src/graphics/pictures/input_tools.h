// input_tools.h: pointers, buttons and hits; the entry routines stand in plov.h.
#pragma once
#include <span>

namespace quandel {

// Tool numbers are class x 100 + index; drivers see class x 256 + index. Bits 10 to 15 may name a
// device: with SELECT it becomes current. Answers the driver's form.
int INPTID(int ID, bool SELECT);
void INPFLS(int MODE);  // before an input request: what waits to be shown is shown

// Writes to a tool of the current device; an error that the device answers is reported.
void writeInputTool(int tool, std::span<const int> integers, std::span<const float> reals = {});

}  // namespace quandel
