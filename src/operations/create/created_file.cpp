/*
 * Writes one output file piece by piece and keeps in isWhole_ whether it is still worth keeping.
 * Statuses go through check or checkUnit, which report the first failure and clear the flag, and
 * store then writes nothing more. finish comes last: it adds the IEND record and closes the file,
 * or discards it when the flag is cleared.
 */
#include "operations/create/created_file.h"

#include <algorithm>

#include "cmdinput/interrupt_check.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/record_copy.h"
#include "kiftool/whole_record.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view incomplete = "ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.";

}  // namespace

CreatedFile::CreatedFile(int unit, Form form)
    : unit_(unit), form_(form), name_(finalFileName(unit)) {}

bool CreatedFile::check(int status) {
  // copyInterrupted is tested by itself, so it counts as a failure even if it is not negative. A
  // good status still answers false after an earlier failure.
  if (status >= 0 && status != copyInterrupted) return isWhole_;
  if (isWhole_) reportFailedCopy(incomplete, name_, status);
  return isWhole_ = false;
}

bool CreatedFile::checkUnit(int ioStatus) {
  if (ioStatus == ioSuccess) return isWhole_;
  if (isWhole_) say(asError, {incomplete, "{}", "FILE NAME = {}"}, IOSTXT(ioStatus), name_);
  return isWhole_ = false;
}

bool CreatedFile::store(std::string_view name, std::vector<float> numbers) {
  if (!isWhole_) return false;
  if (form_ == Form::Cards) return checkUnit(writeCards(name, numbers));
  return check(storeWhole(name, numbers));
}

int CreatedFile::writeCards(std::string_view name, std::span<const float> numbers) const {
  constexpr std::size_t nameWidth = 8, onCard = 4;
  // Six numbers make two cards: the name with four, then eight blanks with two. Without numbers no
  // card is written, not even the name.
  for (std::size_t at = 0; at < numbers.size(); at += onCard) {
    std::string card = padded(at == 0 ? name : "", nameWidth);
    for (const float number : numbers.subspan(at, std::min(onCard, numbers.size() - at)))
      card += exponentColumns(number, 16, 8, 1);
    if (const int io = writeLine(unit_, card); io != ioSuccess) return io;
  }
  return ioSuccess;
}

void CreatedFile::abandon(std::string_view reason) {
  if (isWhole_) {
    say(asLost(1),
        {reason, "THE FILE IS NOT WRITTEN. ONE THAT WAS THERE IS STILL THERE.", "FILE NAME = {}"},
        name_);
  }
  isWhole_ = false;
}

bool CreatedFile::finish(int made, Parts parts) {
  if (TRMNAT()) {
    constexpr std::string_view ended = "THE COMMAND WAS ENDED.";
    if (made == 0 || (parts == Parts::Together && commandIsBrokenOff())) abandon(ended);
    // abandon has cleared isWhole_, so just one of the two messages appears.
    if (isWhole_) say(asText, {ended, "WHAT WAS MADE BEFORE IS IN THE FILE."});
  }
  // Stores nothing after a failure or abandon.
  store("IEND", form_ == Form::Cards ? std::vector{1.0F} : std::vector{1.0F, 0.0F, 0.0F, 0.0F});
  if (isWhole_) return checkUnit(CLOSRF(unit_));
  discardFile(unit_);
  return false;
}

}  // namespace quandel
