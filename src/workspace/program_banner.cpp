/*
 * Gives the program's name, title, version and build date; programBanner passes on what PRGBAN
 * fills in, so that both forms agree.
 */
#include "workspace/program_banner.h"

#include "foundation/utility/units_and_flags.h"

namespace quandel {

void PRGBAN(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
            std::string& ITEM5, std::string& DATE) {
  NAME = "QUANDEL";
  TITLE = "Utility program for KAVEL postprocessing";
  VERSION = "8.4-00";
  ITEM4 = ITEM5 = " ";
  DATE = buildDateText();
}

ProgramBanner programBanner() {
  ProgramBanner banner;
  PRGBAN(banner.name, banner.title, banner.version, banner.item4, banner.item5, banner.date);
  return banner;
}

}  // namespace quandel
