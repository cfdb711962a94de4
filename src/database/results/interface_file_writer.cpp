#include "database/results/interface_file_writer.h"

#include <algorithm>
#include <array>
#include <vector>

#include "database/results/interface_file_codec.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/unformatted_layout.h"
#include "database/results/unformatted_run.h"
#include "database/storage/error_reports.h"
#include "database/storage/text_record.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

constexpr int usualRecordSize = 1024;

bool tracing() { return RESULTFILES.printSwitch > 2; }

// The numbers that each record behind the first one holds.
std::size_t continuationSize(const ResultFileSlot& file) {
  if (file.isFormatted()) return numbersOnCard;
  return static_cast<std::size_t>(file.recordSize > 0 ? file.recordSize : usualRecordSize);
}

std::size_t wholeParts(std::size_t count, std::size_t part) { return count / part * part; }

template <class Number>
std::span<Number> atMost(std::span<Number> numbers, std::int64_t count) {
  return numbers.first(std::clamp<std::int64_t>(count, 0, std::ssize(numbers)));
}

int refuseGroup(std::string_view name) {
  ReportLine(5).text("Impossible data group type. IDGR: ").text(padded(name, 8)).print();
  return -unsupportedDataGroup;
}

// Not even one card or record fits the array: the caller would never get to the end.
int refuseArray(std::string_view name, std::int64_t count, std::int64_t capacity) {
  ReportLine(5).text("Record is too long to fit in record array.").print();
  ReportLine(5)
      .text("IDGR: ")
      .text(padded(name, 8))
      .text(" NWR: ")
      .integer(count, 6)
      .text(" NREC:")
      .integer(capacity, 6)
      .print();
  return -recordLongerThanBuffer;
}

// Numbers as they stand on cards, four to a line.
template <class Number>
void traceNumbers(std::string_view name, std::span<const Number> numbers) {
  if (RESULTFILES.printSwitch <= 3) return;
  for (std::size_t i = 0; i < numbers.size(); i += numbersOnCard) {
    ReportLine line;
    line.text(padded(i == 0 ? name : "", 8));
    for (const Number number : atMost(numbers.subspan(i), numbersOnCard)) {
      line.text(exponentColumns(number, 16, 8, 1));
    }
    line.print();
  }
}

template <class Number>
void traceFirst(std::string_view name, std::span<const Number> numbers, int count) {
  ReportLine(5).text("PRES73, IDGR: ").text(padded(name, 8)).integer(count, 8).print();
  traceNumbers(name, atMost(numbers, numbersOnCard));
}

// The records of `size` numbers behind the first one; `first` is the place of their first number.
template <class Number>
void traceContinuation(std::string_view routine, std::string_view name,
                       std::span<const Number> numbers, std::int64_t first, std::size_t size) {
  while (!numbers.empty()) {
    const auto record = atMost(numbers, static_cast<std::int64_t>(size));
    const std::int64_t count = std::ssize(record);
    ReportLine(5)
        .text(routine)
        .text(", IDGR: ")
        .text(padded(name, 8))
        .integer(first, 8)
        .integer(first + count - 1, 8)
        .integer(count, 8)
        .print();
    traceNumbers("", record);
    first += count;
    numbers = numbers.subspan(record.size());
  }
}

// ---- Records that carry their count

template <class Number>
int writeOrdinary(const ResultFileSlot& file, std::string_view name, std::span<const Number> given,
                  std::int64_t capacity, int& recordLength) {
  const std::int64_t count = given.empty() ? 0 : nearestInteger(given[0]);
  const bool wide = isWide(file) && !hasControlCard(name);
  const std::size_t part = continuationSize(file);
  std::span<const Number> numbers = given;
  std::vector<Number> filled;
  int status = 0;
  if (count > capacity) {
    if (numbers.size() < numbersOnCard) return refuseArray(name, count, capacity);
    numbers = numbers.first(numbersOnCard + wholeParts(numbers.size() - numbersOnCard, part));
    recordLength = static_cast<int>(numbers.size());
    status = recordLongerThanBuffer;
  } else if (count > std::ssize(numbers)) {
    // The reader takes as many as the count says: what was not given is 0.
    filled.assign(numbers.begin(), numbers.end());
    filled.resize(count);
    numbers = filled;
  } else if (!file.isFormatted()) {
    numbers = atMost(numbers, std::max<std::int64_t>(count, numbersOnCard));
  }

  int io = writeCard(file, name, numbers, wide);
  if (io == 0 && numbers.size() > numbersOnCard) {
    io = writeContinuation(file, numbers.subspan(numbersOnCard), wide);
  }
  if (io != 0) return reportWriteError(file, io);
  if (tracing() && !file.isFormatted()) {
    traceFirst(name, numbers, static_cast<int>(given.size()));
    if (numbers.size() > numbersOnCard) {
      traceContinuation("PRES73", name, numbers.subspan(numbersOnCard), numbersOnCard + 1, part);
    }
  }
  return status;
}

// ---- Records that are as long as their cards

// Cards without a name. The last unformatted one is filled up with zeros, in the array too.
template <class Number>
int writeBlankCards(const ResultFileSlot& file, std::span<Number> record, std::size_t from,
                    std::size_t to, bool wide) {
  const std::span<const Number> numbers = record.subspan(from, to - from);
  if (file.isFormatted()) return writeContinuation(file, numbers, wide);
  for (std::size_t i = 0; i < numbers.size(); i += numbersOnCard) {
    const int io =
        writeCard(file, "", numbers.subspan(i, std::min(numbersOnCard, numbers.size() - i)), wide);
    if (io != 0) return io;
  }
  const std::size_t behindLast =
      from + wholeParts(numbers.size() + numbersOnCard - 1, numbersOnCard);
  for (std::size_t i = to; i < std::min(behindLast, record.size()); ++i) record[i] = 0;
  return 0;
}

template <class Number>
int writeCardByCard(const ResultFileSlot& file, std::string_view name, std::span<Number> record,
                    std::size_t count, int& recordLength) {
  constexpr std::size_t firstCard = 1 + numbersOnCard;  // with the length, which is not written
  const int length = count == 0 ? 0 : nearestInteger(record[0]);
  int status = 0;
  if (length > std::ssize(record)) {
    if (count < firstCard) return refuseArray(name, length, std::ssize(record));
    count = firstCard + wholeParts(count - firstCard, numbersOnCard);
    recordLength = static_cast<int>(count);
    status = recordLongerThanBuffer;
  }
  const bool wide = isWide(file);
  const std::span<const Number> numbers =
      count == 0 ? record.first(0) : record.subspan(1, count - 1);
  int io = writeCard(file, name, numbers, wide);
  if (io == 0 && count > firstCard) io = writeBlankCards(file, record, firstCard, count, wide);
  if (io != 0) return reportWriteError(file, io);
  if (tracing() && !file.isFormatted()) {
    traceFirst(name, numbers, static_cast<int>(count));
    if (count > firstCard) {
      traceContinuation("PRES73", name, numbers.subspan(numbersOnCard), firstCard + 1,
                        numbersOnCard);
    }
  }
  return status;
}

// ---- Texts

// Writes the lines that are due as far as they lie in the array, one behind the other from `at` on,
// which moves behind them.
template <class Number>
int writeLines(ResultFileSlot& file, std::string_view name, std::span<const Number> record,
               std::size_t& at, bool fromFirstColumn) {
  for (; file.nextLineToWrite <= file.lastLineToWrite; ++file.nextLineToWrite) {
    if (at >= record.size()) break;
    const int header = textElement(record[at]);
    const auto length = static_cast<std::size_t>(header & 0xFF);
    if (length < 2 || length > record.size() - at) break;
    std::array<std::int32_t, maximumTextElements> elements{};
    const std::size_t held = std::min(length, elements.size());
    for (std::size_t i = 0; i < held; ++i) elements[i] = textElement(record[at + i]);
    std::string line = unpackText(std::span(elements).first(held)).text;
    cutLine(file, name, fromFirstColumn ? longestPlainLine : longestGroupLine, line);
    const int io = writeTextLine(file, line, fromFirstColumn);
    if (io != 0) return io;
    if (tracing()) ReportLine(fromFirstColumn ? 0 : 8).text(line).print();
    at += length;
  }
  return 0;
}

// Number and length of the lines as they are written.
int lineCode(int stored) {
  constexpr int longest = longestGroupLine;
  return stored <= 0 ? stored : stored / 100 * 100 + std::min(stored % 100, longest);
}

bool linesAreLeft(const ResultFileSlot& file) {
  return file.nextLineToWrite <= file.lastLineToWrite;
}

template <class Number>
int writeText(ResultFileSlot& file, std::string_view name, int referenceCount,
              std::span<Number> given, int& recordLength) {
  if (referenceCount > 1) {
    // No reader knows such a record.
    ReportLine(5).text("Unsupported data group type. IDGR: ").text(padded(name, 8)).print();
    return 0;
  }
  const auto integer = [&](std::size_t i) {
    return i <= given.size() ? nearestInteger(given[i - 1]) : 0;
  };
  const bool fromFirstColumn = referenceCount == 0;
  std::size_t at = 0;
  file.nextLineToWrite = 1;
  if (fromFirstColumn) {
    at = 5;
    file.lastLineToWrite = integer(4);
  } else {
    at = 4;
    file.lastLineToWrite = std::max(integer(3), 0) / 100 + std::max(integer(4), 0) / 100;
    if (file.isFormatted() && !given.empty()) given[0] = 4;
  }
  at = std::min(at, given.size());
  std::vector<Number> head(given.begin() + (fromFirstColumn && at > 0 ? 1 : 0), given.begin() + at);
  // What it tells of its lines is true for those that are written.
  if (fromFirstColumn && at == 5) head[3] = std::min<Number>(head[3], longestPlainLine);
  if (!fromFirstColumn) {
    for (std::size_t i = 2; i < head.size(); ++i) head[i] = lineCode(nearestInteger(head[i]));
  }
  int io = writeCard<Number>(file, name, head, isWide(file));
  if (io == 0) io = writeLines<Number>(file, name, given, at, fromFirstColumn);
  if (io != 0) return reportWriteError(file, io);
  if (!linesAreLeft(file)) return 0;
  recordLength = static_cast<int>(at);
  return recordLongerThanBuffer;
}

// ---- Control records

// The width of the numbers behind a FORMATxx record, 0 when there is no such form.
int announcedWidth(std::string_view name, double second) {
  if (name == "FORMAT16") return 16;
  if (name == "FORMAT24") return 24;
  return second >= 1 && second < 17 ? 16 : second >= 24 && second < 25 ? 24 : 0;
}

template <class Number>
int writeControl(ResultFileSlot& file, const ControlCardForm& form, std::string_view name,
                 std::span<const Number> given) {
  int width = file.fieldWidth;
  if (name.starts_with("FORMAT")) {
    width = announcedWidth(name, given.size() > 1 ? given[1] : 0);
    if (width == 0) return refuseGroup(name);
  }
  if (file.isFormatted()) {
    const int io = writeControlCard(file, name, given, form.blanks, form.width, form.decimals);
    return io == 0 ? 0 : reportWriteError(file, io);
  }
  const int io = writeCard(file, name, given, isWide(file));
  if (io != 0) return reportWriteError(file, io);
  if (tracing()) traceFirst(name, given, static_cast<int>(given.size()));
  file.fieldWidth = width;
  return 0;
}

// IRECSIZE on an unformatted file: the size holds for this file from now on.
template <class Number>
int writeRecordSize(ResultFileSlot& file, std::string_view name, std::span<const Number> given) {
  std::array<Number, numbersOnCard> numbers{};
  std::ranges::copy(atMost(given, numbersOnCard), numbers.begin());
  file.recordSize = nearestInteger(numbers[1]);
  if (file.recordSize < 1) numbers[1] = static_cast<Number>(file.recordSize = usualRecordSize);
  const int io = writeCard<Number>(file, name, numbers, isWide(file));
  if (io != 0) return reportWriteError(file, io);
  if (tracing()) traceFirst<Number>(name, numbers, static_cast<int>(given.size()));
  return 0;
}

}  // namespace

void cutLine(ResultFileSlot& file, std::string_view name, std::size_t longest, std::string& line) {
  if (trimmed(line).size() > longest) file.findings.note(Finding::LineCut, name, 1, longest);
  line.resize(std::min(line.size(), longest));
}

int reportWriteError(const ResultFileSlot& file, int ioStatus) {
  const bool formatted = file.isFormatted();
  RESULTFILES.writeFailure = ioStatus;
  ReportLine(5)
      .text(formatted ? "Error writing to formatted results file."
                      : "Error writing to unformatted results file.")
      .print();
  ReportLine(5).text("Fortran I/O Status value:").integer(ioStatus, 6).print();
  return formatted ? -formattedWriteError : -unformattedWriteError;
}

template <class Number>
int writeWholeRecord(const ControlCardForm& form, std::string_view groupName, int count,
                     std::span<Number> record, int& recordLength) {
  ResultFileSlot& file = outputFile();
  const std::string_view name = trimmed(groupName.substr(0, 8));
  record = atMost(record, recordLength);
  const std::span<Number> given = atMost(record, count);
  if (hasControlCard(name) && (given.size() <= numbersOnCard || !file.isFormatted())) {
    return writeControl<Number>(file, form, name, given);
  }
  if (name == "IRECSIZE" && !file.isFormatted()) return writeRecordSize<Number>(file, name, given);

  const KnownGroup known = IDGR73(name);  // an unknown name is an ordinary record
  switch (known.recordType) {
    case 0:
    case 1:
      return writeOrdinary<Number>(file, name, given, std::ssize(record), recordLength);
    case 4:
      return writeText(file, name, known.references, given, recordLength);
    default:
      return writeCardByCard(file, name, record, given.size(), recordLength);
  }
}

int writeRecordsTogether(const ControlCardForm& form, std::string_view groupName,
                         std::span<float> records) {
  const ResultFileSlot& file = outputFile();
  const std::string_view name = trimmed(groupName.substr(0, 8));
  const int type = IDGR73(name).recordType;
  const bool isPlain = !hasControlCard(name) && name != "IRECSIZE" && type != textType;
  if (isPlain && !file.isFormatted() && !isWide(file) && !tracing()) {
    const int io = writeUnformatted(
        file, name, beginsWithCount(type) ? Continuation::Numbers : Continuation::CardImages,
        records);
    return io == 0 ? 0 : reportWriteError(file, io);
  }
  while (!records.empty()) {
    const auto record = atMost(records, std::max(nearestInteger(records[0]), 1));
    int length = static_cast<int>(record.size());
    const int status = writeWholeRecord(form, name, length, record, length);
    if (status != 0) return status;
    records = records.subspan(record.size());
  }
  return 0;
}

template <class Number>
int writeRestOfRecord(std::string_view groupName, int recordLength, std::span<Number> record,
                      int& transferred, bool takesText) {
  ResultFileSlot& file = outputFile();
  const std::string_view name = trimmed(groupName.substr(0, 8));
  if (name == "IRECSIZE" && !file.isFormatted()) return refuseGroup(name);
  const KnownGroup known = IDGR73(name);
  record = atMost(record, transferred);

  if (known.recordType == textType) {
    if (!takesText) return refuseGroup(name);
    std::size_t at = 0;
    const int io =
        writeLines<Number>(file, name, atMost(record, recordLength), at, known.references == 0);
    if (io != 0) return reportWriteError(file, io);
    if (!linesAreLeft(file)) return 0;
    if (at == 0) return refuseArray(name, recordLength, transferred);
    transferred = static_cast<int>(at);
    return recordLongerThanBuffer;
  }

  if (recordLength <= 0) return 0;
  const bool ordinary = beginsWithCount(known.recordType);
  const std::size_t part = ordinary ? continuationSize(file) : numbersOnCard;
  auto count = static_cast<std::size_t>(recordLength);
  int status = 0;
  if (count > record.size() || (file.isFormatted() && count == record.size())) {
    count = wholeParts(record.size(), part);
    if (count == 0) return refuseArray(name, recordLength, transferred);
    transferred = static_cast<int>(count);
    status = recordLongerThanBuffer;
  }
  const bool wide = isWide(file);
  const std::span<const Number> numbers = record.first(count);
  const int io = ordinary ? writeContinuation(file, numbers, wide)
                          : writeBlankCards(file, record, 0, count, wide);
  if (io != 0) return reportWriteError(file, io);
  if (tracing() && !file.isFormatted()) traceContinuation("PREM73", name, numbers, 1, part);
  return status;
}

template int writeWholeRecord<float>(const ControlCardForm&, std::string_view, int,
                                     std::span<float>, int&);
template int writeWholeRecord<double>(const ControlCardForm&, std::string_view, int,
                                      std::span<double>, int&);
template int writeRestOfRecord<float>(std::string_view, int, std::span<float>, int&, bool);
template int writeRestOfRecord<double>(std::string_view, int, std::span<double>, int&, bool);

}  // namespace quandel
