// The way out of the program.
#include <cstdlib>

#include "platform/record_files.h"
#include "platform/terminal.h"
#include "platform/word_files.h"

namespace quandel {

// Closes the units first, since output held back may fail only then. A loss turns status 0 into 1;
// another status stays, as it already tells of a failure.
void ExitWithStatus(int STATUS) {
  const bool unitsWritten = closeAllUnits() == ioSuccess;
  if (!unitsWritten) showError("A file could not be written completely.");
  if (terminalLinesWereLost()) showError("Standard output could not be written completely.");
  if (STATUS == 0 && (!unitsWritten || terminalLinesWereLost())) STATUS = 1;
  std::exit(STATUS);
}

}  // namespace quandel
