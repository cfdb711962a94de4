// conversion_messages.h: all numbered messages of the SACS and StruCAD*3D conversion.
#pragma once
#include <string_view>

namespace quandel::deck {

// Writes message NUMBER: 1 to 161 and 201 to 206. IVALUE and TEXT fill its "$" fields.
void SACSMSG(int NUMBER, int IVALUE = 0, std::string_view TEXT = " ");

}  // namespace quandel::deck
