/*
 * Reads and stores records whose length the caller does not know beforehand. fetchWhole asks for a
 * named record again from its beginning, with a larger buffer, until it fits. readWhole takes the
 * next record of the input file, keeps what arrived, and lets readRest fetch the remainder in
 * parts. Buffers only grow, so `length` and not the size of the vector tells where the record
 * ends. At the end of a sequential file readWhole also has the findings told.
 */
#include "kiftool/whole_record.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <type_traits>

#include "database/results/fetch_part.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "kiftool/told_findings.h"

namespace quandel {

// Each pair joins the call for the next record with the one for a part of it, so that the rest of
// a record is read in the same form as its beginning.
const ReadingFamily<float> baseReading{GREC73, GREM73}, singleReading{GREC73_R, GREM73_R};
const ReadingFamily<double> doubleReading{GREC73_D, GREM73_D};

namespace {

// Growing by 8 from 64 gives 512, 4096 and so on, and reaches the limit of 2 to the power 30
// exactly after eight steps.
constexpr std::size_t shortRecord = 64, growth = 8;  // most records are short
// Doubled 18 times, 4096 comes to the same limit, which still fits into an int.
constexpr std::size_t firstCapacity = 4096, longest = std::size_t{1} << 30;  // numbers
// One whose number does not tell what ends there ends nothing. It is no data.
constexpr std::string_view endRecord = "IEND";

// Places that the group does not have stay 0. Its position must not have more than three.
std::array<int, 3> positionOf(const DataGroup& group) {
  std::array<int, 3> references{};
  std::ranges::transform(group.position, references.begin(), [](std::int64_t value) {
    return static_cast<int>(std::min<std::int64_t>(value, 2147483647));
  });
  return references;
}

// Texts have no double-precision form: their elements are carried over as they are.
int readTextPart(std::string_view name, int& delivered, std::span<const int> references,
                 int referenceCount, int position, std::span<double> part, int& room) {
  std::vector<float> elements(part.size());
  const int status =
      GREM73_R(name, delivered, references, referenceCount, position, elements, room);
  for (std::size_t i = 0; i < elements.size(); ++i)
    setTextElement(part[i], textElement(elements[i]));
  return status;
}

// Reads on behind the `length` numbers that are there, until the record is whole.
template <class Number>
int readRest(const ReadingFamily<Number>& family, std::string_view name,
             std::vector<Number>& record, int& length) {
  const KnownGroup known = IDGR73(name);
  const ResultFileSlot& file = inputFile();
  // Settled before the loop, because `file` refers to the live slot and the calls below may change
  // numbersLeft.
  const bool hasLength = file.isDataBase() || file.numbersLeft > 0;
  const std::array<int, 3> references =
      file.isDataBase() && known.group != nullptr ? positionOf(*known.group) : std::array<int, 3>{};
  auto readPart = family.part;
  // Only the double family has to change its call for texts; the float ones already deliver the
  // elements in that form.
  if constexpr (std::is_same_v<Number, double>) {
    if (known.recordType == textType) readPart = readTextPart;
  }

  // The caller came here with this status, and it also lets the loop begin.
  int status = recordLongerThanBuffer;
  while (status == recordLongerThanBuffer) {
    // Positive, this status asks for more room; negated, it is an error that ends the reading.
    if (record.size() >= longest) return -recordLongerThanBuffer;
    record.resize(2 * record.size());
    // Taken after the resize, which may move the memory. The numbers already there stay in front.
    const auto rest = std::span(record).subspan(length);
    int room = static_cast<int>(rest.size()), delivered = 0;
    // Positions count from 1: with 4096 numbers there, the part begins at 4097 and has room for
    // 4096 more.
    status = readPart(name, delivered, references, std::max(known.references, 1), length + 1, rest,
                      room);
    if (status < 0) return status;
    if (status != pointerOutsideRecord)
      length += std::min(delivered, room);  // else there was no more
  }
  // Without a length on the file, the first number of the record is set to the length found here.
  if (!hasLength) record[0] = static_cast<Number>(length);
  return 0;
}

}  // namespace

int fetchWhole(std::string_view name, std::initializer_list<int> references,
               std::vector<float>& record, int& length) {
  // A buffer that the caller brings along is used at its size, so repeated calls with the same
  // vector need not grow it again.
  if (record.empty()) record.resize(shortRecord);
  for (;;) {
    const int capacity = record.size();
    const int status = GRES73(name, length, std::span(references.begin(), references.size()),
                              static_cast<int>(references.size()), record, capacity);
    // The length told can exceed what fits; the caller may use it as an index range only within
    // the buffer.
    length = std::clamp(length, 0, capacity);
    if (status != recordLongerThanBuffer) return status;
    if (record.size() >= longest) return -recordLongerThanBuffer;
    record.resize(growth * record.size());
  }
}

int fetchWhole(std::string_view name, std::initializer_list<int> references, Record& record) {
  // The length that a record tells is not to be trusted with memory.
  record.reserveCells(shortRecord);
  for (;;) {
    // Begins at 0 in each round, so that a call that sets no length leaves the cells to be cleared
    // from the start.
    int length = 0;
    const int capacity = static_cast<int>(record.capacity());
    const int status = GRES73(name, length, std::span(references.begin(), references.size()),
                              static_cast<int>(references.size()), record.cells(), capacity);
    // What was there before does not belong to the record.
    std::ranges::fill(record.cells().subspan(std::clamp(length, 0, capacity)), 0.0F);
    if (status != recordLongerThanBuffer) return status;
    if (record.capacity() >= longest) return -recordLongerThanBuffer;
    record.reserveCells(growth * record.capacity());
  }
}

// The size of the span is handed over both as length and as room, so a caller with a longer buffer
// passes only the part that is the record.
int storeWhole(std::string_view name, std::span<float> record) {
  int room = static_cast<int>(record.size());
  return PRES73(name, room, record, room);
}
int storeWhole(std::string_view name, std::span<double> record) {
  int room = static_cast<int>(record.size());
  return PRES73_D(name, room, record, room);
}

std::vector<int> storedReferences(std::string_view name) {
  DataGroup* filled = IDGR73(name).group;
  std::vector<int> references;
  // A name without a group gives an empty list.
  if (filled == nullptr) return references;
  DataGroup& group = *filled;
  for (std::int64_t entry = nextFilledEntry(group, 1); entry > 0;
       entry = nextFilledEntry(group, entry + 1)) {
    const int reference = static_cast<int>(entryReferences(group, entry)[0]);
    // Only the last one is compared, so repeats are dropped where they follow each other: entries
    // with 4, 4, 5 give 4, 5, but 4, 5, 4 stays as it is.
    if (references.empty() || references.back() != reference) references.push_back(reference);
  }
  return references;
}

// The result carries the status together with the name of the call it came from. Success is an
// empty result, except behind readRest, where status 0 comes with that name.
template <class Number>
ReadStatus readWhole(const ReadingFamily<Number>& family, std::string& name,
                     std::vector<Number>& record, int& length) {
  if (record.size() < firstCapacity) record.resize(firstCapacity);
  int status = 0;
  do {
    // Set anew in each round, since the call gets it as a variable.
    int capacity = record.size();
    status = family.next(name, length, record, capacity);
  } while (status == 0 && inputFile().isSequential() && name == endRecord);
  const bool isEnd = status < 0 || status == endOfResults || status == endOfSuperelement;
  // Errors count as an end here too, so what was noted up to then is still told.
  if (isEnd && inputFile().isSequential()) tellFindings(inputFile());
  switch (status) {
    case moreRecordsFollow:
    case lastRecordOfChain:
      return {};
    // For a data base file these two remain errors and leave with the status below.
    case noPointerTable:
    case unknownDataGroup:  // Interface Files have records of all groups
      if (inputFile().isSequential()) return {};
      break;
    // The buffer is full but the record goes on. What has arrived is kept and only the rest is
    // read.
    case recordLongerThanBuffer:
      return {readRest(family, name, record, length), "GREM73"};
    default:
      break;
  }
  return {status, "GREC73"};
}
// The body stands in this source file, so other files can link only the two forms made here.
template ReadStatus readWhole<float>(const ReadingFamily<float>&, std::string&, std::vector<float>&,
                                     int&);
template ReadStatus readWhole<double>(const ReadingFamily<double>&, std::string&,
                                      std::vector<double>&, int&);

}  // namespace quandel
