/*
 * Fetches a record from its place on a data base file into the caller's array, in single or double
 * precision. fetchRecord takes the link of a chained record first, then the length, which decides
 * how much is delivered, then the numbers, and at the end turns texts of the other byte order. On
 * the way it remembers user numbers that single precision has rounded; noteLostDigits does the
 * like for records on their way into a group. Both leave their findings in shared tables under the
 * name of the group. The other functions bring references into a common form and print them.
 */
#include "database/results/stored_record.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <type_traits>
#include <vector>

#include "database/results/exact_numbers.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel {

// A group with two references that is given just 3 gets {3, 0, 1}. Values beyond the references of
// the group are ignored, and a group without references is treated as having one.
References givenReferences(const DataGroup& group, std::span<const int> wantedReferences,
                           int count) {
  const auto given = static_cast<std::size_t>(
      std::clamp<std::int64_t>(count, 1, std::min<std::int64_t>(std::ssize(wantedReferences), 3)));
  const auto wanted = static_cast<std::size_t>(std::max(group.references(), 1));
  References references{};
  for (std::size_t i = 0; i < references.size(); ++i) {
    references[i] = i >= wanted                                ? 1
                    : i < given && i < wantedReferences.size() ? wantedReferences[i]
                                                               : 0;
  }
  return references;
}

std::string referenceColumns(const DataGroup& group, const References& references) {
  std::string columns;
  const auto count = static_cast<std::size_t>(std::clamp(group.references(), 1, 3));
  for (std::size_t i = 0; i < count; ++i) columns += integerColumns(references[i], 8);
  return columns;
}

namespace {

// Nodes and elements whose number a command cannot tell from that of others.
void noteRoundedNumber(const DataGroup& group, std::int64_t record, double taken) {
  if (std::fabs(taken) < largestRecordNumber || group.type() != userNumberType || !group.isDouble())
    return;
  double number = taken;
  if (readNumbers(group, record, 2, std::span(&number, 1)) && number != taken)
    FILEKNOWLEDGE.rounded[group.name].insert(number);
}

// A number that was typed with few digits, such as 0.1, loses nothing.
bool losesDigits(double number) {
  const auto kept = static_cast<float>(number);
  if (kept == number || !std::isfinite(kept)) return false;
  std::array<char, 40> digits;
  double told = 0;
  const char* end = std::to_chars(digits.begin(), digits.end(), kept).ptr;
  (void)std::from_chars(digits.begin(), end, told);
  return told != number;
}

}  // namespace

void noteLostDigits(const DataGroup& group, std::span<const double> record) {
  constexpr std::size_t firstCard = 4;
  if (group.isDouble() || group.type() == textType) return;
  // The size is tested before the key is taken from the second or third number, so both are there.
  if (ExactNumbers::hasTimes(group.name) && record.size() > firstCard) {
    EXACTNUMBERS.beginTimes(-1, group.name, record[group.name == "RDRESREF" ? 2 : 1]);
    EXACTNUMBERS.noteTimes(group.name, record.subspan(firstCard));
  }
  // A group that is already noted isn't searched again.
  if (!FILEKNOWLEDGE.shortened.contains(group.name) && std::ranges::any_of(record, losesDigits))
    FILEKNOWLEDGE.shortened.insert(group.name);
}

namespace {

// The record and what lies behind it, where nothing has to be converted; empty: readNumbers has it.
template <class Number>
std::span<const std::byte> recordInPlace(const DataGroup& group, std::int64_t record) {
  // An array of doubles or a group in double precision goes through readNumbers. So does a record
  // with less than one number in place, which lets the caller copy the length without a further
  // test.
  if (std::is_same_v<Number, double> || group.isDouble()) return {};
  const auto there = halfWordsInPlace(group.IFTAB, HalfWordPosition(record));
  return there.size() < sizeof(Number) ? std::span<const std::byte>() : there;
}

}  // namespace

// The delivered part may be shorter than the record; length still tells the whole, so an empty
// array can be used to ask for it. Failures have a negative status.
template <class Number>
FetchedRecord fetchRecord(DataGroup& group, std::int64_t record, std::span<Number> numbers) {
  constexpr FetchedRecord notRead{-recordNotRead, 0, 0};
  FetchedRecord fetched;
  if (group.type() == chainedType) {
    // IPSEQ keeps the link for whoever reads on, so it is set even if the numbers below can't be
    // read.
    group.IPSEQ = nextInChain(group, record);
    if (storageFailed()) return notRead;
    if (group.IPSEQ < 0) {
      // A broken link is not kept, or the next reading would follow it.
      group.IPSEQ = 0;
      return {-recordDestroyed, 0, 0};
    }
    fetched.status = group.IPSEQ > 0 ? moreRecordsFollow : lastRecordOfChain;
  }

  Number length = 0;
  const std::span<const std::byte> there = recordInPlace<Number>(group, record);
  if (!there.empty()) {
    std::memcpy(&length, there.data(), sizeof length);
  } else if (!readNumbers(group, record, 1, std::span(&length, 1))) {
    return notRead;
  }
  fetched.length = nearestInteger(length);
  // Tested before the length is used as a size; zero and negative lengths end here.
  if (fetched.length < 1) return {-recordDestroyed, fetched.length, 0};
  fetched.delivered = static_cast<int>(std::min(fetched.length, std::ssize(numbers)));
  // Replaces the status of a chain: 5 of 9 numbers are reported as 7304, not 7351, and IPSEQ alone
  // tells whether more records follow.
  if (fetched.delivered < fetched.length) fetched.status = recordLongerThanBuffer;
  if (fetched.delivered == 0) return fetched;

  numbers = numbers.first(fetched.delivered);
  numbers[0] = length;
  // Copies from memory if the whole delivered part is there; otherwise the numbers from the second
  // one on are read, as the first is already known.
  if (numbers.size_bytes() <= there.size()) {
    std::memcpy(numbers.data(), there.data(), numbers.size_bytes());
  } else if (numbers.size() > 1 && !readNumbers(group, record, 2, numbers.subspan(1))) {
    return notRead;
  }
  if (group.type() == textType) turnTexts(group, numbers);
  if constexpr (std::is_same_v<Number, float>) {
    if (numbers.size() > 1) noteRoundedNumber(group, record, numbers[1]);
  }
  return fetched;
}
template FetchedRecord fetchRecord<float>(DataGroup&, std::int64_t, std::span<float>);
template FetchedRecord fetchRecord<double>(DataGroup&, std::int64_t, std::span<double>);

template <class Number>
void turnTexts(const DataGroup& group, std::span<Number> record) {
  if (FSET00(0, group.IFTAB) <= 0) return;
  // The numbers in front of the texts keep their value. Their elements stay 0 for SWRC02 and are
  // not written back.
  const std::size_t first = group.references() == 0 ? 5 : 4;  // behind the numbers
  std::vector<std::int32_t> elements(record.size());
  for (std::size_t i = first; i < elements.size(); ++i) elements[i] = textElement(record[i]);
  (void)SWRC02(group.name, group.IFTAB, elements, std::ssize(elements));
  for (std::size_t i = first; i < elements.size(); ++i) setTextElement(record[i], elements[i]);
}
template void turnTexts<float>(const DataGroup&, std::span<float>);
template void turnTexts<double>(const DataGroup&, std::span<double>);

// The test of GRES73 compares the first line character by character, with 5 blanks in front and
// the name filled up to 8 columns.
void printDestroyedRecord(const DataGroup& group, const References& references, std::int64_t record,
                          std::int64_t length) {
  ReportLine(5).text("Record is empty or destroyed. IDGR:").text(padded(group.name, 8)).print();
  ReportLine(5).text("POINTER:").integer(record, 12).text(" NWG:").integer(length, 8).print();
  ReportLine(5)
      .text("NREF:")
      .integer(group.references(), 4)
      .text(" IREF:")
      .text(referenceColumns(group, references))
      .print();
}

}  // namespace quandel
