// program_runner.h: calls registered routines and reads the banners of libraries.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Each sets the call status: 0 called, 1 not found.
void CALNAM(std::string_view NAME, std::string& T1, std::string& T2, std::string& T3,
            std::string& T4, std::string& T5,
            std::string& T6);  // the six texts are emptied when it is not found
void CALTXT(std::string_view NAME, std::string& TEXT);                    // with a text
void CALTX2(std::string_view NAME, std::string& TEXT, int& I1, int& I2);  // and two integers
void CALTXI(std::string_view NAME, std::string& TEXT, int& I1);           // and one
void CALSTA(int OPTION, int& STATUS);  // 1 reads the call status, 2 sets it
// One item of a banner by the first letter of KEY: P name, S title, V version, I, R, D date.
void GETVRS(std::string_view NAME, std::string_view KEY, std::string& ITEM);
void SPAWNRID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
