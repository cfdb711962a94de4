// The place of a walkback in the report of a fatal error. No call chain is given.
#include "foundation/utility/units_and_flags.h"
#include "platform/record_files.h"

namespace quandel {

void WALK() {
  const std::string blankLine(8, ' ');
  for (const std::string& line :
       {blankLine, blankLine, std::string(" %PROGRAM WALKBACK BY UTVORK:WALK:"),
        " " + std::string(33, '_'), blankLine, std::string(" %NOT IMPLEMENTED")}) {
    (void)writeLine(STDUNITS.output, line);  // there is nobody left to tell of a failure
  }
}

}  // namespace quandel
