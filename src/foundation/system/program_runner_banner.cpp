#include "foundation/system/program_runner.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

void SPAWNRID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "SPAWNR";
  VERSION = "1.3-04";
  TITLE = ITEM4 = ITEM5 = "";
  DATE = buildDateText();
}

}  // namespace quandel
