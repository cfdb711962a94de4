/*
 * Words the error message for a failed transfer of a work array and hands the storage layer's
 * error flag back, so that a caller can report and return in one statement.
 */
#include "kiftool/work_array_reports.h"

#include <string>

#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"

namespace quandel {

int reportWorkArray(std::string_view routine, Transfer transfer, int array, int position,
                    int words) {
  // Read once, before the message is issued: the number that is printed and the one that is
  // answered are the same.
  const int status = static_cast<int>(DHSPAR.IERR);
  if (transfer == Transfer::Read) {
    say(asError,
        {"ERROR IN S/R {} WHEN READING FROM CD-ARRAY.", "CD-ARRAY NO.        : $$$$$$ ",
         "POINTER             : $$$$$$ ", "NO. OF WORDS TO READ: $$$$$$ ",
         "ERROR STATUS        : $$$$$$ "},
        routine, array, position, words, status);
  } else {
    // Both kinds of writing share this text; the second placeholder tells plain numbers from a
    // written sequence.
    say(asError,
        {"ERROR IN S/R {} WHEN {} TO CD-ARRAY.", "CD-ARRAY NO.         : $$$$$$ ",
         "POINTER              : $$$$$$ ", "NO. OF WORDS TO WRITE: $$$$$$ ",
         "ERROR STATUS         : $$$$$$ "},
        routine, transfer == Transfer::Write ? "WRITING" : "WRITING 1,2,3...'N'", array, position,
        words, status);
  }
  return status;
}

}  // namespace quandel
