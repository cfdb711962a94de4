/*
 * Keeps the state of a translation and gives the group readers access to the results database. The
 * first refusal sets hasEnded_; from then on storing, finding and preparing tables do nothing.
 * Failures of the database become refusals here, with the text for their status.
 */
#include "operations/translate/translation.h"

#include <algorithm>

#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/whole_record.h"
#include "platform/record_files.h"
#include "workspace/main_settings.h"

namespace quandel {

// The first reason is the one reported; later calls just answer translationEnded. Group 0 leaves
// out the line that names the data group.
int Translation::refuse(int group, const std::string& reason) {
  if (hasEnded_) return translationEnded;
  hasEnded_ = true;
  constexpr std::string_view message = "ERROR: THE OLD RESULTS FILE CANNOT BE TRANSLATED.";
  const std::string name = unitFileName(WORKSTATE.interfaceRead);
  if (group > 0) {
    say(asError, {message, "FILE NAME = {}", "DATA GROUP {}:", "{}"}, name, group, reason);
  } else {
    say(asError, {message, "FILE NAME = {}", "{}"}, name, reason);
  }
  return translationEnded;
}

int Translation::endSilently() {
  hasEnded_ = true;
  return translationEnded;
}

void Translation::refuseRecord(const std::string& record, int status) {
  refuse(0, "RECORD " + record + ": " + ETXT73(status));
}

void Translation::store(std::string_view name, std::vector<float> record) {
  if (hasEnded_) return;
  // record[1] is the first reference, so a record must have at least two numbers.
  if (record[1] > largestRecordNumber)
    return refuseRecord(std::string(name) + " " + std::to_string(nearestInteger(record[1])),
                        -referenceTooLarge);
  (void)writer_.store(name, std::move(record));
}

void Translation::storeWhenMissing(std::string_view name, int reference,
                                   std::vector<float> record) {
  // After a failed find() this still calls store(), which then drops the record.
  if (find(name, {reference}) == nullptr) store(name, std::move(record));
}

void Translation::prepareTwoReferences(std::string_view name) {
  constexpr std::array notKnown = {-1, -1, -1};
  if (hasEnded_) return;
  if (const int status = PTAB73(name, notKnown, 2); status < 0)
    refuse(0, "POINTER TABLE " + std::string(name) + ": " + ETXT73(status));
}

// The answer points to record_, which the next find() or storeWhenMissing() may overwrite. Null
// means a missing record or a failure; a failure also ends the translation.
const Record* Translation::find(std::string_view name, std::initializer_list<int> references) {
  if (hasEnded_) return nullptr;
  const int status = fetchWhole(name, references, record_);
  if (status == 0) return &record_;
  if (status < 0) refuse(0, "RECORD " + std::string(name) + ": " + ETXT73(status));
  return nullptr;
}

int Translation::largestReference(std::string_view name) {
  const GroupSize size = groupSize(name);
  if (size.status < 0) refuse(0, "RECORDS " + std::string(name) + ": " + ETXT73(size.status));
  // 0 stands for no records and for a failure alike.
  return size.status == 0 && size.records > 0 ? size.highest[0] : 0;
}

bool Translation::hasRecords(std::string_view name) { return largestReference(name) > 0; }

int Translation::elements() {
  // The larger number counts, so elements known from either source are accepted.
  return std::max<int>(superelement.elementNumbers.size(), largestReference("GELMNT1"));
}

}  // namespace quandel
