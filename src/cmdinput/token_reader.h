// token_reader.h: takes the user's input apart, item by item.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Takes the next item into QINSTATE.ITEM; HELP is true for a request that ends in "?".
void GETPAR(std::string_view PROMPT, bool& HELP);
void GETCAI(char& C, int& QUOTES, bool& INSIDE);                            // next character of the line
[[nodiscard]] int RDLINE(int UNIT, std::string& LINE, bool& ENDOFINPUT);    // obtains one line
void ECHLIN(int UNIT, std::string_view TEXT);                               // the terminal prompt
void SHWLIN(std::string_view TEXT);                                         // a line in the program output

}  // namespace quandel
