// text.h: the bodies of the text entries, which stand in plov.h.
#pragma once
#include <string_view>
#include <vector>

#include "graphics/drivers/contract/orders.h"

namespace quandel {

// Text with commands that begin with the escape character, or without any.
enum class TextForm { withCommands = 3, plain = 5 };

void TXTBDY(std::string_view TEXT, TextForm FORM);  // draws a text; a picture must be open
// The lengths of the lines of a text, in user units.
std::vector<float> CHRBOX(std::string_view TEXT, TextForm FORM);
// Language, font, proportions and alignment hold for the next text, whoever sends it: what the
// device doesn't have yet goes to it; one that a caller has sent by itself is not sent again.
void sendChangedAttributes();
void noteLetterAttribute(Order order);
void STRTXT();   // draws the piece in hand (KRNSTA.character.piece) in font 1 to 7
float TXTWID();  // its width; that of a stroke font only in character mode 1

}  // namespace quandel
