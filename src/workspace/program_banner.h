// program_banner.h: name, title and version of QUANDEL, as the files it writes tell them.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

constexpr std::string_view programName = "QUANDEL";

// What all banner routines answer; ITEM4 and ITEM5 are blank.
void PRGBAN(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
            std::string& ITEM5, std::string& DATE);

// The same as one value.
struct ProgramBanner {
  std::string name, title, version, item4, item5, date;
};
ProgramBanner programBanner();

}  // namespace quandel
