#include "kiftool/work_array_reports.h"

#include <string>

#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"

namespace quandel {

int reportWorkArray(std::string_view routine, Transfer transfer, int array, int position,
                    int words) {
  const int status = static_cast<int>(DHSPAR.IERR);
  const std::string failure = "ERROR IN S/R " + std::string(routine) + " WHEN ";
  const auto putNumber = [](std::string_view line, int value) {
    MSGPUT(line);
    MSGSETINT(value);
  };
  if (transfer == Transfer::Read) {
    MSGPUT(failure + "READING FROM CD-ARRAY.");
    putNumber("CD-ARRAY NO.        : $$$$$$ ", array);
    putNumber("POINTER             : $$$$$$ ", position);
    putNumber("NO. OF WORDS TO READ: $$$$$$ ", words);
    putNumber("ERROR STATUS        : $$$$$$ ", status);
  } else {
    MSGPUT(failure + (transfer == Transfer::Write ? "WRITING" : "WRITING 1,2,3...'N'") +
           " TO CD-ARRAY.");
    putNumber("CD-ARRAY NO.         : $$$$$$ ", array);
    putNumber("POINTER              : $$$$$$ ", position);
    putNumber("NO. OF WORDS TO WRITE: $$$$$$ ", words);
    putNumber("ERROR STATUS         : $$$$$$ ", status);
  }
  MSGUSE(asError);
  return status;
}

}  // namespace quandel
