/*
 * Stores records through the data-base routines and keeps the first failure. Each way of storing
 * first looks whether an earlier one failed and then writes nothing; otherwise the status goes
 * through check, which notes it with the datatype and calls the report. Records take the way over
 * checkStored, which adds their references to the name. Nothing here resets the status, so a
 * writer that has failed stays so.
 */
#include "kiftool/record_writer.h"

#include <algorithm>
#include <array>

#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/results/store_record.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

// A positive one, too, where nothing was stored; a table that has grown is no failure.
bool isFailure(int status) { return status != 0 && status != referenceOutsideTable; }

std::string nameWithReferences(std::string_view name, std::span<const float> numbers) {
  const KnownGroup known = IDGW73(name);
  // Positions count from 1 with the length at 1, so references stand at 2, 3 and 4 unless the type
  // says otherwise. The loop takes no more than this array holds and skips places behind the
  // record's end: {6, 1, 12} with two plain references adds " 1 12".
  std::array<std::size_t, 3> places{2, 3, 4};
  if (known.recordType == userNumberType && known.references == 1)
    places[0] = 3;  // behind the number that users know
  if (known.recordType == chainedType) places[1] = 6;
  std::string text(name);
  for (int i = 0; i < std::min(known.references, 3); ++i) {
    const std::size_t place = places[i];
    if (place <= numbers.size()) text += " " + std::to_string(nearestInteger(numbers[place - 1]));
  }
  return text;
}

}  // namespace

void RecordWriter::tellNotStored(int status, std::string_view, std::string_view name) {
  std::string text;
  ETXT73(status, text);
  say(asError, {"ERROR: A RECORD $$$$$$$$ COULD NOT BE STORED.", "{}"}, name, text);
}

bool RecordWriter::check(int status, std::string_view routine, std::string_view name) {
  // A good status after a failure still answers false, and a second failure changes neither the
  // status nor the record that is named.
  if (!isFailure(status) || !isWhole()) return isWhole();
  status_ = status;
  if (failedRecord_.empty()) failedRecord_ = name;
  if (report_) report_(status, routine, name);
  return false;
}

bool RecordWriter::checkStored(int status, std::string_view routine, std::string_view name,
                               std::span<const float> numbers) {
  // Has to come before check, which puts in the bare datatype if this is still empty and makes
  // isWhole() false.
  if (isFailure(status) && isWhole()) failedRecord_ = nameWithReferences(name, numbers);
  return check(status, routine, name);
}

bool RecordWriter::refuseTooLarge(std::string_view name) {
  return checkStored(-referenceTooLarge, "PRES73", name, numbersOf(record_));
}

bool RecordWriter::store(std::string_view name, Record& record) {
  if (!isWhole()) return false;
  int room = static_cast<int>(record.capacity());
  const int status = PRES73(name, record.length(), record.cells(), room);
  return checkStored(status, "PRES73", name, numbersOf(record));
}

bool RecordWriter::store(std::string_view name, std::vector<float> numbers) {
  if (!isWhole()) return false;
  // Whatever stood in number 1 is replaced: {0, 4, 7} is stored as {3, 4, 7}. An empty vector has
  // no place for a length and is passed on as it is.
  if (!numbers.empty()) numbers[0] = static_cast<float>(numbers.size());
  return checkStored(storeWhole(name, numbers), "PRES73", name, numbers);
}

bool RecordWriter::rewrite(std::string_view name, std::initializer_list<int> references,
                           Record& record) {
  if (!isWhole()) return false;
  int length = record.length();
  const int status = PREM73(name, length, std::span(references.begin(), references.size()),
                            static_cast<int>(references.size()), 1, record.cells(), length);
  // A failure is named by the references inside the new record, not by those passed to find the
  // old one.
  return checkStored(status, "PREM73", name, numbersOf(record));
}

bool RecordWriter::storeName(std::string_view groupName, int number, std::string_view name,
                             const std::vector<std::string>& lines) {
  if (!isWhole()) return false;
  // Goes to check directly, so a failure is named by the group alone, without the number.
  return check(PTXT73(groupName, std::array{number}, 1, name, name.empty() ? 0 : 1, lines,
                      static_cast<int>(lines.size())),
               "PTXT73", groupName);
}

}  // namespace quandel
