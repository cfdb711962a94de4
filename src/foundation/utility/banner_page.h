// banner_page.h: the page at the head of the message log.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

void BANPAG(int UNIT, std::string_view PROGRAM, std::string_view TITLE, std::string_view VERSION,
            std::string_view UPDATE, std::string_view NOTES, std::string_view DATE,
            std::string_view HEADER);
// Draws a text in letters 7 rows high; USED is the width taken.
void BLKLET(std::string_view TEXT, char FILL, int WIDTH, std::vector<std::string>& ROWS, int& USED);
void PRTBAN(int SUPPRESS, std::string_view TEXT);

}  // namespace quandel
