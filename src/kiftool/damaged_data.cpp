/*
 * Sorts the status of a data base call into usable or not; for the latter it clears the storage
 * error, fetches the reason as text and tells the user in one message.
 */
#include "kiftool/damaged_data.h"

#include <string>

#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"

namespace quandel {

bool isUsable(int status, std::string_view data, int number) {
  if (status >= 0 && status != pointerTableCorrupted) return true;
  clearStorageError();
  std::string what(data), reason;
  if (number != 0) what += " " + std::to_string(number);
  ETXT73(status, reason);
  // When the input is no data base, or its unit has no entry, there is no name to show and the
  // message goes without that line.
  const MdFileEntry* file = inputFile().isDataBase() ? mdFile(inputFile().unit) : nullptr;
  constexpr std::string_view failure = "ERROR: THE DATA BASE FILE COULD NOT BE READ OR WRITTEN.";
  if (file != nullptr) {
    say(asError, {failure, "FILE NAME = {}", "DATA      = {}", "{}"}, file->name, what, reason);
  } else {
    say(asError, {failure, "DATA      = {}", "{}"}, what, reason);
  }
  return false;
}

}  // namespace quandel
