// file_choices.h: which superelements, which kind of file, and the DATE record of the working file.
#pragma once
#include <span>
#include <string>
#include <vector>

namespace quandel {

void SELSUP(std::span<const int> LIST, std::vector<int>& SEL);
void GETFXT(int KIND, std::string& EXT, std::string& FORM);
void WRDATE();

}  // namespace quandel
