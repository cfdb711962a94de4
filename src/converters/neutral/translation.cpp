/*
 * Stands between the packet routines and the database calls on the working file. Each access sorts
 * the status it gets into success, nothing there, or failure; a failure is reported once, with the
 * packet in hand, and handed back for the caller to return. Reading in sequence needs `first`
 * before `next`. The buffers for sequential reading and for storing are members that each call
 * overwrites.
 */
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

// What a lookup answers when the record, or its whole group, does not exist; fetchIfAny takes
// these as an ordinary result.
bool isMissing(int status) {
  return status == referenceOutsideTable || status == recordNotEstablished ||
         status == noPointerTable;
}
// The record was transferred; the status merely adds its place in a chain, so it counts as
// success.
bool isOfChain(int status) { return status == moreRecordsFollow || status == lastRecordOfChain; }

// Stands in for the references of text records when the caller gives none.
constexpr std::array firstRecord{1, 0};

// The span points into the caller's list, which lives only until the end of the calling
// expression; do not keep it.
std::span<const int> asSpan(std::initializer_list<int> references) {
  return {references.begin(), references.size()};
}

// How many cells of a record are in use: those behind are 0.
std::size_t usedCells(const Record& record) {
  // Clamped at both ends, since a length below 0 or above the capacity would give a range outside
  // the cells.
  return std::min(static_cast<std::size_t>(std::max(record.length(), 0)), record.capacity());
}
// Keeps the rule that cells behind a record are 0 when a buffer is used again: after 20 numbers, a
// record of 12 has cells 12 to 19 cleared, so no remains of the longer one can be read.
void clearBehind(Record& record, std::size_t length, std::size_t usedBefore) {
  if (usedBefore > length)
    std::ranges::fill(record.cells().subspan(length, usedBefore - length), 0.0F);
}

// GRES73 into a record that is large enough for most; a longer one makes it grow.
int fetchRecord(std::string_view name, std::initializer_list<int> references, Record& record) {
  constexpr std::size_t usualLength = 128;
  record.reserveCells(usualLength);
  // Has to be taken before GRES73 overwrites the cells, because the old length is lost then.
  const std::size_t used = usedCells(record);
  int length = 0;
  const int status = GRES73(name, length, asSpan(references), references.size(), record.cells(),
                            record.capacity());
  // The record does not fit the present capacity, so it is fetched again by the routine that lets
  // the buffer grow.
  if (status == recordLongerThanBuffer) return fetchWhole(name, references, record);
  clearBehind(record, static_cast<std::size_t>(std::max(length, 0)), used);
  return status;
}

}  // namespace

int errorReturnFrom(std::string_view routine, int status) {
  if (status == 0) return 0;
  say(asError, "Error return from $$$$$$ ", routine);
  return status;
}

int NeutralTranslation::report(int status, std::string_view routine,
                               std::string_view datatype) const {
  XLTERR(status, HEADER.numbers(), routine, datatype);
  return status;
}

namespace {

// Internal numbers start at 1: with three items 1 to 3 are found, while 0, negative numbers and 4
// answer false and leave `item` as it was.
template <class Item>
bool findItem(const std::vector<Item>& items, int internal, Item& item) {
  const bool isThere = internal >= 1 && internal <= std::ssize(items);
  if (isThere) item = items[internal - 1];
  return isThere;
}

}  // namespace

// Only the vector is searched, but a number that is not there is reported as a failed fetch of
// GNODE would be.
int NeutralTranslation::findModelNode(int internal, ModelNode& node) const {
  return findItem(nodes, internal, node) ? 0 : report(referenceOutsideTable, "GRES73", "GNODE");
}

int NeutralTranslation::findModelElement(int internal, ModelElement& element) const {
  return findItem(elements, internal, element) ? 0
                                               : report(referenceOutsideTable, "GRES73", "GELMNT1");
}

int NeutralTranslation::count(std::string_view name, int& count) const {
  // GNRC73 also wants room for references; nobody uses them here.
  std::array<int, 3> references{};
  int NREF = 0;
  const int status = GNRC73(name, count, references, NREF);
  if (status == 0) return 0;
  // Set for failures too, so the caller finds 0 and not a half-made count.
  count = 0;
  return status == endOfDataGroup || status == noPointerTable ? 0 : report(status, "GNRC73", name);
}

int NeutralTranslation::fetch(std::string_view name, std::initializer_list<int> wanted,
                              Record& record) const {
  const int status = fetchRecord(name, wanted, record);
  return status == 0 || isOfChain(status) ? 0 : report(status, "GRES73", name);
}

int NeutralTranslation::fetchIfAny(std::string_view name, std::initializer_list<int> references,
                                   Record& record, bool& found) const {
  const int status = fetchRecord(name, references, record);
  // Also false after a failure, so callers must look at the status before they take it to mean
  // that there is no record.
  found = status == 0 || isOfChain(status);
  return found || isMissing(status) ? 0 : report(status, "GRES73", name);
}

// An empty or absent group answers 0 with `more` false, so loops over it simply do not start.
int NeutralTranslation::first(std::string_view name, bool& more) const {
  const int status = SFIR73(name, 0);
  more = status == 0;
  return more || status == endOfDataGroup || status == noPointerTable
             ? 0
             : report(status, "SFIR73", name);
}

int NeutralTranslation::next(std::string_view groupName, Record& record, bool& more) {
  std::string name(groupName);
  int length = 0;
  const int status = readWhole(baseReading, name, sequence_, length).status;
  more = status == 0;
  // At the end of the group and on failure the record keeps its former contents; `more` must be
  // checked before it is used.
  if (!more) return status == endOfDataGroup ? 0 : report(status, "GREC73", groupName);
  // The old extent is noted before the copy replaces it, as in fetchRecord.
  const std::size_t size = static_cast<std::size_t>(length), used = usedCells(record);
  record.reserveCells(size);
  std::copy_n(sequence_.begin(), size, record.cells().begin());
  clearBehind(record, size, used);
  return 0;
}

int NeutralTranslation::forEachRecord(std::string_view name,
                                      const std::function<int(const Record&)>& use) {
  bool isThere = false;
  int status = first(name, isThere);
  // One record serves the whole loop, so `use` must copy whatever it wants to keep. The first
  // status other than 0, from reading or from `use`, ends the loop and is the answer.
  for (Record record; status == 0 && isThere;) {
    status = next(name, record, isThere);
    if (status == 0 && isThere) status = use(record);
  }
  return status;
}

int NeutralTranslation::storeIfNew(std::string_view name, std::span<const float> numbers,
                                   bool& stored) {
  outgoing_.assign(numbers.begin(), numbers.end());
  const int status = storeWhole(name, outgoing_);
  // referenceOutsideTable means success when storing, although a lookup takes the same status for
  // a missing record.
  stored = status == 0 || status == referenceOutsideTable || isOfChain(status);
  return stored || status == recordAlreadyEstablished ? 0 : report(status, "PRES73", name);
}

int NeutralTranslation::store(std::string_view name, std::span<const float> numbers) {
  bool isStored = false;
  const int status = storeIfNew(name, numbers, isStored);
  // A status other than 0 was reported by storeIfNew already; only the duplicate, which it passes
  // over silently, is reported here.
  return status != 0 || isStored ? status : report(recordAlreadyEstablished, "PRES73", name);
}

int NeutralTranslation::rewrite(std::string_view name, std::initializer_list<int> references,
                                std::span<const float> numbers) {
  outgoing_.assign(numbers.begin(), numbers.end());
  int length = outgoing_.size();
  const int status =
      PREM73(name, length, asSpan(references), references.size(), 1, outgoing_, length);
  // Besides the chain statuses, these two are also accepted as success for a replacement.
  return status == 0 || status == recordLongerThanBuffer || status == pointerOutsideRecord ||
                 isOfChain(status)
             ? 0
             : report(status, "PREM73", name);
}

int NeutralTranslation::storeText(std::string_view name, std::initializer_list<int> wanted,
                                  std::string_view ownName,
                                  const std::vector<std::string>& lines) const {
  // The placeholder only supplies something to point at: the count passed on is still that of
  // `wanted`, which is 0 then.
  const std::span<const int> references = wanted.size() == 0 ? firstRecord : asSpan(wanted);
  const int status = PTXT73(name, references, wanted.size(), ownName, ownName.empty() ? 0 : 1,
                            lines, lines.size());
  return status == 0 || status == referenceOutsideTable ? 0 : report(status, "PTXT73", name);
}

int NeutralTranslation::fetchText(std::string_view name, std::initializer_list<int> wanted,
                                  std::string& ownName, std::vector<std::string>& textLines,
                                  bool& found) const {
  constexpr int mostLines = 5;
  int names = 0, lines = 0;
  const std::span<const int> references = wanted.size() == 0 ? firstRecord : asSpan(wanted);
  const int status = GTXT73(name, references, 1, ownName, names, mostLines, textLines, lines);
  // Cuts the list to the lines that were really delivered, at most five.
  textLines.resize(lines);
  // Without a name in the record, text left in the caller's string would look like one.
  if (names == 0) ownName.clear();
  found = status == 0;
  // Only negative statuses are failures; a positive one answers 0 with `found` false.
  return status < 0 ? report(status, "GTXT73", name) : 0;
}

void NeutralTranslation::reportLeftOut() const {
  // The set is sorted, so the section named is the one with the lowest number, not the one met
  // first.
  if (!withoutThickness_.empty())
    say(asNews, "Shells have thickness 0: {} section(s). The first one is {}.",
        withoutThickness_.size(), *withoutThickness_.begin());
  leftOut_.tell();
}

// Records consist of floats, whose 24 significant bits hold whole numbers without gaps up to
// 16777216; 16777217 would turn into a neighbour and a reference could point to the wrong item.
int NeutralTranslation::refuseInexact(std::string_view datatype) const {
  say(asFault,
      {"A whole number is too large for the record $$$$$$$$",
       "which tells numbers up to 16777216 exactly."},
      datatype);
  return report(fatalInconsistency, "PRES73", datatype);
}

}  // namespace quandel
