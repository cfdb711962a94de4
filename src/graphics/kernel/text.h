// text.h: the bodies of the text entries, which stand in plov.h.
#pragma once
#include <string_view>
#include <vector>

namespace quandel {

// 8-bit codes either way; the forms of packed words do not occur here.
enum class TextForm { withCommands = 3, plain = 5 };

void TXTBDY(std::string_view TEXT, TextForm FORM);  // draws a text; a picture must be open
// The lengths of the lines of a text, in user units (at most 12).
std::vector<float> CHRBOX(std::string_view TEXT, TextForm FORM);
void STRTXT();   // draws the piece in hand (KRNSTA.character.piece) in font 1 to 7
float TXTWID();  // its width; that of a stroke font only in character mode 1

}  // namespace quandel
