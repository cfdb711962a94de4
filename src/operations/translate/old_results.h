// old_results.h: translates old results files into the working file. TRANSL is declared with READ.
#pragma once

namespace quandel {

void TRNINP();                                 // asks prefix and format of the model files
void FEMREA(int& TYPE, int& READ);             // model and load files of the superelement just read

}  // namespace quandel
