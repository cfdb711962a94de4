#include "converters/neutral/translation.h"

#include <algorithm>
#include <array>

#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/results/store_record.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

bool isMissing(int status) {
  return status == referenceOutsideTable || status == recordNotEstablished ||
         status == noPointerTable;
}
bool isOfChain(int status) { return status == moreRecordsFollow || status == lastRecordOfChain; }

constexpr std::array firstRecord{1, 0};

std::span<const int> asSpan(std::initializer_list<int> references) {
  return {references.begin(), references.size()};
}

// How many cells of a record are in use: those behind are 0.
std::size_t usedCells(const Record& record) {
  return std::min(static_cast<std::size_t>(std::max(record.length(), 0)), record.capacity());
}
void clearBehind(Record& record, std::size_t length, std::size_t usedBefore) {
  if (usedBefore > length)
    std::ranges::fill(record.cells().subspan(length, usedBefore - length), 0.0F);
}

// GRES73 into a record that is large enough for most; a longer one makes it grow.
int fetchRecord(std::string_view DGNAME, std::initializer_list<int> IREF, Record& record) {
  constexpr std::size_t usualLength = 128;
  record.reserveCells(usualLength);
  const std::size_t used = usedCells(record);
  int length = 0;
  const int status =
      GRES73(DGNAME, length, asSpan(IREF), IREF.size(), record.cells(), record.capacity());
  if (status == recordLongerThanBuffer) return fetchWhole(DGNAME, IREF, record);
  clearBehind(record, static_cast<std::size_t>(std::max(length, 0)), used);
  return status;
}

}  // namespace

int errorReturnFrom(std::string_view ROUTINE, int status) {
  if (status == 0) return 0;
  say(asError, "Error return from $$$$$$ ", ROUTINE);
  return status;
}

int NeutralTranslation::report(int STATUS, std::string_view ROUTINE,
                               std::string_view DATATYPE) const {
  XLTERR(STATUS, HEADER.numbers(), ROUTINE, DATATYPE);
  return STATUS;
}

namespace {

template <class Item>
bool findItem(const std::vector<Item>& items, int internal, Item& item) {
  const bool isThere = internal >= 1 && internal <= std::ssize(items);
  if (isThere) item = items[internal - 1];
  return isThere;
}

}  // namespace

int NeutralTranslation::findModelNode(int internal, ModelNode& node) const {
  return findItem(nodes, internal, node) ? 0 : report(referenceOutsideTable, "GRES73", "GNODE");
}

int NeutralTranslation::findModelElement(int internal, ModelElement& element) const {
  return findItem(elements, internal, element) ? 0
                                               : report(referenceOutsideTable, "GRES73", "GELMNT1");
}

int NeutralTranslation::count(std::string_view DGNAME, int& COUNT) const {
  std::array<int, 3> references{};
  int NREF = 0;
  const int status = GNRC73(DGNAME, COUNT, references, NREF);
  if (status == 0) return 0;
  COUNT = 0;
  return status == endOfDataGroup || status == noPointerTable ? 0
                                                              : report(status, "GNRC73", DGNAME);
}

int NeutralTranslation::fetch(std::string_view DGNAME, std::initializer_list<int> IREF,
                              Record& record) const {
  const int status = fetchRecord(DGNAME, IREF, record);
  return status == 0 || isOfChain(status) ? 0 : report(status, "GRES73", DGNAME);
}

int NeutralTranslation::fetchIfAny(std::string_view DGNAME, std::initializer_list<int> IREF,
                                   Record& record, bool& FOUND) const {
  const int status = fetchRecord(DGNAME, IREF, record);
  FOUND = status == 0 || isOfChain(status);
  return FOUND || isMissing(status) ? 0 : report(status, "GRES73", DGNAME);
}

int NeutralTranslation::first(std::string_view DGNAME, bool& MORE) const {
  const int status = SFIR73(DGNAME, 0);
  MORE = status == 0;
  return MORE || status == endOfDataGroup || status == noPointerTable
             ? 0
             : report(status, "SFIR73", DGNAME);
}

int NeutralTranslation::next(std::string_view DGNAME, Record& record, bool& MORE) {
  std::string name(DGNAME);
  int length = 0;
  const int status = readWhole(baseReading, name, sequence_, length).status;
  MORE = status == 0;
  if (!MORE) return status == endOfDataGroup ? 0 : report(status, "GREC73", DGNAME);
  const std::size_t size = static_cast<std::size_t>(length), used = usedCells(record);
  record.reserveCells(size);
  std::copy_n(sequence_.begin(), size, record.cells().begin());
  clearBehind(record, size, used);
  return 0;
}

int NeutralTranslation::forEachRecord(std::string_view DGNAME,
                                      const std::function<int(const Record&)>& use) {
  bool isThere = false;
  int status = first(DGNAME, isThere);
  for (Record record; status == 0 && isThere;) {
    status = next(DGNAME, record, isThere);
    if (status == 0 && isThere) status = use(record);
  }
  return status;
}

int NeutralTranslation::storeIfNew(std::string_view DGNAME, std::span<const float> numbers,
                                   bool& STORED) {
  outgoing_.assign(numbers.begin(), numbers.end());
  const int status = storeWhole(DGNAME, outgoing_);
  STORED = status == 0 || status == referenceOutsideTable || isOfChain(status);
  return STORED || status == recordAlreadyEstablished ? 0 : report(status, "PRES73", DGNAME);
}

int NeutralTranslation::store(std::string_view DGNAME, std::span<const float> numbers) {
  bool isStored = false;
  const int status = storeIfNew(DGNAME, numbers, isStored);
  return status != 0 || isStored ? status : report(recordAlreadyEstablished, "PRES73", DGNAME);
}

int NeutralTranslation::rewrite(std::string_view DGNAME, std::initializer_list<int> IREF,
                                std::span<const float> numbers) {
  outgoing_.assign(numbers.begin(), numbers.end());
  int length = outgoing_.size();
  const int status = PREM73(DGNAME, length, asSpan(IREF), IREF.size(), 1, outgoing_, length);
  return status == 0 || status == recordLongerThanBuffer || status == pointerOutsideRecord ||
                 isOfChain(status)
             ? 0
             : report(status, "PREM73", DGNAME);
}

int NeutralTranslation::storeText(std::string_view DGNAME, std::initializer_list<int> IREF,
                                  std::string_view NAME,
                                  const std::vector<std::string>& LINES) const {
  const std::span<const int> references = IREF.size() == 0 ? firstRecord : asSpan(IREF);
  const int status =
      PTXT73(DGNAME, references, IREF.size(), NAME, NAME.empty() ? 0 : 1, LINES, LINES.size());
  return status == 0 || status == referenceOutsideTable ? 0 : report(status, "PTXT73", DGNAME);
}

int NeutralTranslation::fetchText(std::string_view DGNAME, std::initializer_list<int> IREF,
                                  std::string& NAME, std::vector<std::string>& LINES,
                                  bool& FOUND) const {
  constexpr int mostLines = 5;
  int names = 0, lines = 0;
  const std::span<const int> references = IREF.size() == 0 ? firstRecord : asSpan(IREF);
  const int status = GTXT73(DGNAME, references, 1, NAME, names, mostLines, LINES, lines);
  LINES.resize(lines);
  if (names == 0) NAME.clear();
  FOUND = status == 0;
  return status < 0 ? report(status, "GTXT73", DGNAME) : 0;
}

int NeutralTranslation::refuseInexact(std::string_view DATATYPE) const {
  say(asFault,
      {"A whole number is too large for the record $$$$$$$$",
       "which tells numbers up to 16777216 exactly."},
      DATATYPE);
  return report(fatalInconsistency, "PRES73", DATATYPE);
}

}  // namespace quandel
