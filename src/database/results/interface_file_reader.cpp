#include "database/results/interface_file_reader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "database/results/data_group_catalogue.h"
#include "database/results/exact_numbers.h"
#include "database/results/interface_file_codec.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/unformatted_run.h"
#include "database/storage/error_reports.h"
#include "database/storage/text_record.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

using CardNumbers = std::array<double, 4>;

constexpr int cardSize = 4;
constexpr int narrow = 16, wide = 24;
constexpr int longestTextLine = 80;
constexpr int longestHeader = 8;  // numbers of a group's header record, with some to spare
constexpr std::string_view endOfFileName = "ENDFILE";

// Whether a datatype has a meaning here.
bool isKnownName(std::string_view name) {
  return !name.empty() && (FILEKNOWLEDGE.isDatatype == nullptr ||
                           cataloguedGroup(name) != nullptr || FILEKNOWLEDGE.isDatatype(name));
}

bool isTextOfFile(std::string_view name) { return name == "TEXT" || name == "DATE"; }

// The lines behind the first card of a text record.
struct TextLines {
  bool fromFirstColumn = false;
  std::int64_t first = 0, second = 0;   // lines of the two sections
  int firstWidth = 0, secondWidth = 0;  // characters of a line

  std::int64_t count() const { return first + second; }
  int width(std::int64_t line) const { return line <= first ? firstWidth : secondWidth; }
};

TextLines textLines(std::string_view name, const CardNumbers& card) {
  if (isTextOfFile(name)) return {true, std::max(nearestInteger(card[2]), 0), 0, 72, 0};
  const int first = std::max(nearestInteger(card[2]), 0),
            second = std::max(nearestInteger(card[3]), 0);
  return {false, first / 100, second / 100, first % 100, second % 100};
}

constexpr int textElements(int characters) {
  return characters == 0 ? 2 : (characters - 1) / 4 + 2;
}

// The text of a line that has more bytes than were announced, but no more letters: some programs
// count these. Empty for others.
std::string_view textInLetters(std::string_view line, int announced) {
  const auto isLetter = [](char c) { return (c & 0xC0) != 0x80; };  // not the rest of one
  const bool isWhole = std::ssize(line) > announced && std::ssize(line) <= longestTextLine &&
                       std::ranges::count_if(line, isLetter) <= announced;
  return isWhole ? line : std::string_view();
}

// One call of a reading routine.
template <class Number>
class ReadingCall {
 public:
  ReadingCall(const ReadingMember& member, std::string& name, std::span<Number> record)
      : member_(member), name_(name), record_(record) {}

  int next(int& numberCount, int& recordLength);
  int rest(int recordType, int status, int& numberCount, int place, int& transferred);
  void finish();

 private:
  static constexpr bool isDouble = sizeof(Number) == sizeof(double);

  int room() const { return static_cast<int>(std::min<std::size_t>(record_.size(), 2147483647)); }

  // --- cards
  int accept(int status);
  int takeCard();
  int readAhead();
  void put(int position, const CardNumbers& numbers, int count = cardSize);

  // --- kinds of records
  int skipRest();
  bool isGroupHeader();
  bool isUnknown() const;
  bool showsMoreThan(std::int64_t length) const;
  int readUnknown(int count, int status, int& numberCount);
  int passOver();
  void noteEnd();
  void noteNumberNotKept(double number);
  void noteNumbersBehindEnd();
  int makeTable();
  int setWidth(bool& changesPrecision);
  int readCounted(int onCard, std::int64_t length, int status, int& count, bool mayBeShort = false);
  int readMore(std::span<Number> more, bool mayBeShort = false);
  int readCardByCard(int status, int& count, int& recordLength);
  int readText(int start, int status, int& count, int& recordLength);
  int packLines(const TextLines& lines, std::int64_t line, int& used);
  void takeWholeLine(const TextLines& lines, std::int64_t line, int elements, std::string& text);

  // --- reports
  bool tracing(int level) const { return RESULTFILES.printSwitch >= level; }
  void traceCard() const;
  int endOfData(int status, bool always) const;
  int readError(int status);
  int tooLong(std::int64_t left);

  const ReadingMember& member_;
  std::string& name_;
  std::span<Number> record_;
  ResultFileSlot& file_ = inputFile();
  CardNumbers card_{};           // the first card of the record
  bool secondIsHeld_ = false;    // its second one was read ahead
  std::array<int, 2> widest_{};  // lines of both sections that have more than was announced
};

// No status of the data base: the record was passed over, and the next one is wanted.
constexpr int passedOver = 1;

// ---- Reports

template <class Number>
void ReadingCall<Number>::traceCard() const {
  if (!tracing(2)) return;
  ReportLine(5).text(member_.name).text(", IDGR: ").text(padded(name_, 8)).print();
  if (!tracing(3)) return;
  ReportLine line(member_.name.size() > 6 ? 21 : 19);
  line.text(padded(name_, 8));
  for (const double number : card_) line.text(exponentColumns(number, 16, 8));
  line.print();
}

template <class Number>
int ReadingCall<Number>::endOfData(int status, bool always) const {
  if (always || tracing(1)) printLine("     End of result file data.");
  return status;
}

// The failure, where it happened, and the line that could not be read.
template <class Number>
int ReadingCall<Number>::readError(int status) {
  const bool isFormatted = file_.isFormatted();
  file_.recordName.clear();
  file_.numbersLeft = file_.nextLine = 0;

  if (isFormatted) {
    printLine("     Error reading formatted results file.");
    ReportLine line(5);
    line.text("Fortran I/O Status value:").integer(status, 6);
    if (member_.printsUnit) line.text(" Unit").integer(file_.unit, 4);
    line.print();
  } else {
    printLine("     Error reading unformatted results file.");
    ReportLine(5)
        .text("Status")
        .integer(status, 8)
        .text(" Unit")
        .integer(file_.unit, 4)
        .text(" Record length")
        .integer(file_.recordSize, 8)
        .print();
  }
  std::string text;
  IOSTXT(status, text);
  ReportLine(5).text(text).print();
  ReportLine(5).text("File name: ").text(unitFileName(file_.unit)).print();
  ReportLine place(5);
  place.text(isFormatted ? "Line " : "Record ").text(std::to_string(file_.recordsRead));
  if (status == ioEndOfFile) {
    place.text(" is the last one, the data of ").text(name_).text(" are not complete.");
  } else if (isFormatted) {
    place.text(": ").text(std::string_view(file_.line).substr(0, 104));
  }
  place.print();
  return errorReturn(member_.errorName, -(isFormatted ? formattedReadError : unformattedReadError));
}

// Not even one card or line fits the caller's array.
template <class Number>
int ReadingCall<Number>::tooLong(std::int64_t left) {
  printLine("     Record is too long to fit in record array.");
  if (tracing(1)) {
    ReportLine line(5);
    line.text("IDGR: ")
        .text(padded(name_, 8))
        .text(" NWR: ")
        .integer(left, 6)
        .text(" NREC:")
        .integer(room(), 6)
        .text(" LENREC:");
    for (const ResultFileSlot& slot : RESULTFILES.slots) line.integer(slot.recordSize, 6);
    line.print();
  }
  return errorReturn(member_.errorName, -recordLongerThanBuffer);
}

template <class Number>
void ReadingCall<Number>::finish() {
  const UnfitNumbers unfit = std::exchange(file_.unfit, {});
  if (unfit.tooLarge > 0)
    file_.findings.note(Finding::NumberTooLarge, name_, unfit.tooLarge, unfit.firstTooLarge);
  if (unfit.notFinite > 0)
    file_.findings.note(Finding::NotANumber, name_, unfit.notFinite, unfit.firstNotFinite);
  if (!unfit.changed()) return;
  ReportLine(5)
      .text("Overflow or Underflow occurred when reading")
      .text(file_.isFormatted() ? " formatted results file." : " unformatted results file.")
      .print();
}

// ---- Cards

// Numbers that do not fit were read all the same.
template <class Number>
int ReadingCall<Number>::accept(int status) {
  return status == ioNumberOutOfRange ? ioSuccess : status;
}

// The first card of the next record: the one read ahead, or else from the file.
template <class Number>
int ReadingCall<Number>::takeCard() {
  if (file_.recordName.empty()) {
    const int status = accept(readCard<double>(file_, name_, card_, isWide(file_)));
    const bool isRead = status == ioSuccess || status == ioRecordTooShort;
    if (!isRead || !file_.isInside || !holdsNumbersAlone(file_)) return status;
    name_.clear();
    card_ = {1};  // not an empty card
    return ioSuccess;
  }
  name_ = file_.recordName;
  file_.recordName.clear();
  card_ = file_.heldNumbers;
  return ioSuccess;
}

// The next card of a record without a count. One with a name begins the next record and is kept.
template <class Number>
int ReadingCall<Number>::readAhead() {
  const int status =
      accept(readCard<double>(file_, file_.recordName, file_.heldNumbers, isWide(file_)));
  if (status != ioEndOfFile) return status;
  noteEnd();
  file_.recordName = endOfFileName;
  file_.heldNumbers = {};
  return ioSuccess;
}

template <class Number>
void ReadingCall<Number>::put(int position, const CardNumbers& numbers, int count) {
  UnfitNumbers ignored;  // what lies behind the record's end
  for (int i = 0; i < std::min(cardSize, room() - position + 1); ++i) {
    record_[position - 1 + i] = inPrecision<Number>(numbers[i], i < count ? file_.unfit : ignored);
  }
}

// ---- Control records

// Passes over what is left of a record that was cut and that nobody went on with.
template <class Number>
int ReadingCall<Number>::skipRest() {
  std::array<double, 256> dropped;
  while (file_.numbersLeft > 0) {
    const std::int64_t count = std::min<std::int64_t>(file_.numbersLeft, std::ssize(dropped));
    const int status =
        accept(readContinuation<double>(file_, std::span(dropped).first(count), isWide(file_)));
    if (status != ioSuccess) return status;
    file_.numbersLeft -= count;
    file_.unfit = {};
    file_.hasMoreOnCard = false;
  }
  if (file_.nextLine == 0) return ioSuccess;
  std::string line;
  for (int i = std::exchange(file_.nextLine, 0); i <= file_.lastLine; ++i) {
    const int status = readTextLine(file_, line, 0, true);
    if (status != ioSuccess) return status;
  }
  return ioSuccess;
}

// Whether a card is the header of a group whose records have no count: it says what PTAB73 writes,
// or the references alone as old files do, and nothing more.
bool isHeaderOf(const CardNumbers& card, int references, int recordType) {
  const double count = -card[0], code = card[1];
  if (count == references + 1 && count < cardSize) {
    return std::all_of(card.begin() + references + 1, card.end(), [](double n) { return n == 0; });
  }
  return code == std::round(code) && code >= 0 && code < 300 &&
         static_cast<int>(code) % 100 == 10 * recordType + references &&
         count == std::max(references + (code >= 200 ? 3 : 2), cardSize) &&
         (references > 1 || code >= 200 || card[3] == 0);
}

// Whether the card, whose first number is negative, announces its group. The numbers that a user
// gives to nodes and elements may be negative, too: no further card belongs to a header.
template <class Number>
bool ReadingCall<Number>::isGroupHeader() {
  const KnownGroup known = IDGR73(name_);
  if (beginsWithCount(known.recordType))
    return !member_.knowsNegativeRecords || !file_.isFormatted() || known.group == nullptr;
  if (!isHeaderOf(card_, known.references, known.recordType)) return false;
  if (known.recordType != userNumberType) return true;
  if (readAhead() != ioSuccess) return true;  // the next call meets the failure again
  secondIsHeld_ = file_.recordName.empty();
  return !secondIsHeld_;
}

// The header of a group makes its table on the output file.
template <class Number>
int ReadingCall<Number>::makeTable() {
  const int count = -nearestInteger(card_[0]);
  std::array<double, longestHeader> header{};
  std::ranges::copy(card_, header.begin());
  if (count > longestHeader) return readError(ioBadStructure);
  if (count > cardSize) {
    const auto more = std::span(header).subspan(cardSize, count - cardSize);
    const int status = accept(readContinuation<double>(file_, more, isWide(file_)));
    if (status != ioSuccess) return readError(status);
  }
  const auto number = [&header](int i) { return nearestInteger(header[i - 1]); };

  int code = count - 1;
  std::array<int, 3> extents{number(2), number(3), 0};
  int width = file_.fieldWidth;
  if (count >= cardSize) {
    code = number(2);
    extents = {number(3), number(4), number(5)};
    // Old files give the references alone and say behind the extents that the numbers are wide.
    if (code >= 0 && code < count - 2 && number(code + 3) == wide) {
      code += 200;
      width = wide;
    }
  }
  if (code < 0 || code % 10 > 3) return readError(ioBadStructure);
  file_.knownDatatypes.push_back(name_);
  // An Interface File changes its width where its own records say so.
  if (ResultFileSlot& output = outputFile(); output.isDataBase()) output.fieldWidth = width;
  // A large table is made for the records that come, whatever the header says.
  constexpr std::int64_t mostDeclared = std::int64_t{1} << 24;
  const References declared{extents[0], extents[1], extents[2]};
  if (outputFile().isDataBase() && tableEntries(code, declared) > mostDeclared) extents = {};
  const int status = PTAB73(name_, extents, code);
  return status < 0 ? errorReturn(member_.errorName, status) : 0;
}

// FORMAT16, FORMAT24, or another name and the width as the second number, or the only one.
template <class Number>
int ReadingCall<Number>::setWidth(bool& changesPrecision) {
  int width = name_ == "FORMAT16" ? narrow : name_ == "FORMAT24" ? wide : 0;
  if (width == 0) width = nearestInteger(std::trunc(card_[1] != 0 ? card_[1] : card_[0]));
  if (width != narrow && width != wide) return ioBadStructure;
  file_.fieldWidth = width;
  changesPrecision = (width == wide) != isDouble;
  return ioSuccess;
}

// ---- What nobody can use

template <class Number>
void ReadingCall<Number>::noteEnd() {
  const bool isEmpty = !file_.hasNames;  // as a full disk leaves it
  if (std::exchange(file_.isInside, false) || isEmpty) file_.findings.note(Finding::NoEnd, "");
}

// Once for each record.
template <class Number>
void ReadingCall<Number>::noteNumbersBehindEnd() {
  if (file_.lastDatatype.empty()) return;
  file_.findings.note(Finding::NumbersBehindEnd, file_.lastDatatype);
  file_.lastDatatype.clear();
}

// Whether the first card of a record with so many numbers has further ones. An unformatted one
// always has four, of which these mean nothing.
template <class Number>
bool ReadingCall<Number>::showsMoreThan(std::int64_t length) const {
  return file_.isFormatted() && length < cardSize &&
         std::any_of(card_.begin() + std::max<std::int64_t>(length, 0), card_.end(),
                     [](double number) { return number != 0; });
}

// The user's number of a node, an element or a result case must come back as it is.
template <class Number>
void ReadingCall<Number>::noteNumberNotKept(double number) {
  constexpr double allWhole = 9007199254740992;  // numbers from here on count nothing
  if (std::fabs(number) < allWhole && static_cast<Number>(number) != number &&
      number == std::round(number))
    file_.findings.note(Finding::NumberNotKept, name_, 1, number);
}

template <class Number>
int ReadingCall<Number>::passOver() {
  file_.findings.note(Finding::UnknownRecord, name_);
  file_.lastDatatype.clear();
  file_.numbersLeft = 0;
  file_.unfit = {};
  return passedOver;
}

// Whether nobody has said what the datatype means: a misspelt name, or one of a newer program.
template <class Number>
bool ReadingCall<Number>::isUnknown() const {
  std::vector<std::string>& known = file_.knownDatatypes;
  if (std::ranges::find(known, name_) != known.end()) return false;
  if (!isKnownName(name_)) return true;
  known.push_back(name_);
  return false;
}

// Such a record is taken over when its numbers stand as its count says, with a reference.
template <class Number>
int ReadingCall<Number>::readUnknown(int count, int status, int& numberCount) {
  const bool hasReference = card_[1] >= 1 && card_[1] == std::round(card_[1]);
  if (count < 2 || !hasReference || showsMoreThan(count)) return passOver();
  const int delivered = readCounted(cardSize, count, status, numberCount, true);
  if (delivered >= 0 && delivered != passedOver) file_.findings.note(Finding::UnknownKept, name_);
  return delivered;
}

// The numbers behind the first card. Times are looked at before they lose digits.
template <class Number>
int ReadingCall<Number>::readMore(std::span<Number> more, bool mayBeShort) {
  if (isDouble || !file_.isFormatted() || !ExactNumbers::hasTimes(name_))
    return readContinuation<Number>(file_, more, isWide(file_), mayBeShort);
  std::vector<double> exact(more.size());
  const int status = readContinuation<double>(file_, exact, isWide(file_), mayBeShort);
  std::ranges::transform(exact, more.begin(),
                         [&](double number) { return inPrecision<Number>(number, file_.unfit); });
  if (accept(status) == ioSuccess) EXACTNUMBERS.noteTimes(name_, exact);
  return status;
}

// ---- Records

template <class Number>
int ReadingCall<Number>::next(int& numberCount, int& recordLength) {
  numberCount = 0;
  file_.plainLength = 0;
  record_ =
      record_.first(std::min(record_.size(), static_cast<std::size_t>(std::max(recordLength, 0))));
  if (const int status = skipRest(); status != ioSuccess) return readError(status);
  for (;;) {
    int status = takeCard();
    if (status == ioEndOfFile) {
      noteEnd();
      return endOfData(-endOfResults, true);
    }
    const bool isNoCard = status == ioInputConversion && file_.isFormatted() && name_.empty();
    if (status != ioSuccess && !isNoCard) return readError(status);
    traceCard();
    const int count = nearestInteger(card_[0]);

    if (name_.empty()) {
      ReportLine(5).text("Unsupported data type ignored.").blanks(8).print();
      if (isNoCard || card_ != CardNumbers{}) noteNumbersBehindEnd();
      continue;
    }
    file_.hasNames = true;
    if (count < 0 && isGroupHeader()) {
      status = makeTable();
      if (status != 0) return status;
      continue;
    }
    if (name_ == "IEND") {
      file_.isInside = file_.isInside && (count < 0 || count > 4 || count == 3);
      put(1, card_);
      numberCount = std::clamp(count, 0, std::min(cardSize, room()));
      if (count == 0 || count == 2 || count == 4) return endOfData(endOfResults, false);
      if (count != 1) return 0;
      if (tracing(1)) printLine("     End of superelement results.");
      return endOfSuperelement;
    }
    if (name_ == endOfFileName) return endOfData(-endOfResults, true);
    if (name_ == "IRECSIZE") {
      file_.recordSize = std::max(nearestInteger(card_[1]), 0);
      continue;
    }
    if (name_.starts_with("FORMAT")) {
      bool changesPrecision = false;
      status = setWidth(changesPrecision);
      if (status != ioSuccess) return readError(status);
      if (changesPrecision) return precisionChanged;
      continue;
    }

    const bool wasInside = std::exchange(file_.isInside, true);
    if (file_.lastDatatype != name_) file_.lastDatatype = name_;
    if (isTextOfFile(name_)) return readText(5, 0, numberCount, recordLength);
    if (name_ == "BNWALO" || name_ == "BEWALO1") {
      const double columns = std::round(card_[2]), rows = std::round(card_[3]);
      const double length =
          name_ == "BNWALO" ? 5 + rows * (columns + 1) : 6 + rows * (3 * columns + 4);
      if (!(std::fabs(length) < 2147483647.0)) return readError(ioBadStructure);
      return readCounted(5, std::max(static_cast<std::int64_t>(length), std::int64_t{5}), 0,
                         numberCount);
    }
    const KnownGroup known = IDGR73(name_);
    const int IREC = known.recordType;
    status = known.status;
    if (IREC == textType) return readText(4, status, numberCount, recordLength);
    if (!beginsWithCount(IREC)) return readCardByCard(status, numberCount, recordLength);
    if (isUnknown()) {
      status = readUnknown(count, status, numberCount);
      if (status == passedOver) {
        file_.isInside = wasInside;
        continue;
      }
      return status;
    }
    const bool isResultCase = name_ == "RDRESREF";
    if (isResultCase) {  // run and number
      noteNumberNotKept(card_[2]);
      noteNumberNotKept(card_[3]);
    }
    const bool hasTimes = ExactNumbers::hasTimes(name_);
    if (!isDouble && hasTimes)
      EXACTNUMBERS.beginTimes(file_.openCount, name_, card_[isResultCase ? 2 : 1]);
    if (count >= 0) {
      status = readCounted(cardSize, count, status, numberCount);
      const bool isWhole = status >= 0 && file_.numbersLeft == 0;
      if (isWhole && !isResultCase && !hasTimes && !tracing(2))
        file_.plainLength = static_cast<std::size_t>(count);
      return status;
    }
    if (-count > longestHeader) return readError(ioBadStructure);
    // The header of a group that has its table already: the storing routine drops it where the
    // group has references.
    file_.numbersLeft = std::max(-count - cardSize, 0);
    put(1, card_);
    numberCount = std::min({-count, cardSize, room()});
    if (known.references > 0) return status;
    status = skipRest();
    if (status != ioSuccess) return readError(status);
  }
}

// A record whose length is known. `onCard`: its last number on the first card; 5 when the card does
// not hold the count.
template <class Number>
int ReadingCall<Number>::readCounted(int onCard, std::int64_t length, int status, int& count,
                                     bool mayBeShort) {
  const bool addsCount = onCard > cardSize;
  std::int64_t delivered = length;
  if (length > room()) {  // whole cards
    if (room() < onCard) return tooLong(length);
    delivered = onCard + (room() - onCard) / cardSize * cardSize;
    status = recordLongerThanBuffer;
  }
  put(addsCount ? 2 : 1, card_, static_cast<int>(std::min<std::int64_t>(length, cardSize)));
  if (addsCount) record_[0] = static_cast<Number>(length);
  count = static_cast<int>(delivered);
  if (delivered > onCard) {
    const auto more = record_.subspan(onCard, delivered - onCard);
    const int ioStatus = accept(readMore(more, mayBeShort));
    if (ioStatus == ioBadStructure && mayBeShort && file_.isHeld) return passOver();
    if (ioStatus != ioSuccess) return readError(ioStatus);
  }
  if (std::exchange(file_.hasMoreOnCard, false) || showsMoreThan(length)) noteNumbersBehindEnd();
  file_.numbersLeft = length - delivered;
  return status;
}

// A record that is as long as its cards, which ends where the next one begins.
template <class Number>
int ReadingCall<Number>::readCardByCard(int status, int& count, int& recordLength) {
  int length = 1 + cardSize;
  if (room() < length) return tooLong(length);
  put(2, card_);
  noteNumberNotKept(card_[0]);
  if (!isDouble && EXACTNUMBERS.coordinates && file_.isFormatted() && name_ == "GCOORD")
    EXACTNUMBERS.coordinates->add(nearestInteger(card_[0]), {card_[1], card_[2], card_[3]});
  for (;;) {
    if (length + cardSize > room()) {
      recordLength = length;
      status = recordLongerThanBuffer;
      break;
    }
    const int ioStatus = std::exchange(secondIsHeld_, false) ? ioSuccess : readAhead();
    if (ioStatus != ioSuccess) return readError(ioStatus);
    if (!file_.recordName.empty()) break;
    put(length + 1, file_.heldNumbers);
    length += cardSize;
  }
  record_[0] = static_cast<Number>(length);
  count = length;
  return status;
}

// ---- Texts

// Packs the lines from `line` on behind the numbers used. When the next one does not fit, 7304, and
// the file remembers it.
template <class Number>
int ReadingCall<Number>::packLines(const TextLines& lines, std::int64_t line, int& used) {
  std::string text;
  std::array<std::int32_t, maximumTextElements> packed{};
  for (; line <= lines.count(); ++line) {
    const int width = lines.width(line);
    if (width > longestTextLine) return readError(ioRecordTooLong);
    if (used + textElements(width) > room()) {
      file_.nextLine = static_cast<int>(line);
      file_.lastLine = static_cast<int>(lines.count());
      file_.heldNumbers = card_;
      return recordLongerThanBuffer;
    }
    const int status = readTextLine(file_, text, width, lines.fromFirstColumn);
    if (status != ioSuccess) return readError(status);
    if (file_.isFormatted()) takeWholeLine(lines, line, room() - used, text);
    if (tracing(lines.fromFirstColumn ? 1 : 3))
      ReportLine(lines.fromFirstColumn ? 5 : 8).text(text).print();

    const auto elements = static_cast<std::size_t>(packText(text, packed));
    for (std::size_t i = 0; i < elements; ++i) setTextElement(record_[used++], packed[i]);
  }
  file_.nextLine = 0;
  return 0;
}

// What a card has behind the announced end of its line.
template <class Number>
void ReadingCall<Number>::takeWholeLine(const TextLines& lines, std::int64_t line, int elements,
                                        std::string& text) {
  std::string_view there = trimmed(file_.line);
  if (lines.fromFirstColumn) {  // behind column 72 are the numbers of cards, or more text
    const int width = lines.width(line);
    if (card_[3] > width && std::ssize(there) > width)
      file_.findings.note(Finding::LineCut, name_, 1, width);
    return;
  }
  there.remove_prefix(std::min<std::size_t>(there.size(), 8));
  const std::string_view letters = textInLetters(there, lines.width(line));
  if (letters.empty() || textElements(static_cast<int>(letters.size())) > elements) {
    constexpr std::size_t cardNumbers = 64;  // begin here, if the cards have any
    if (there.find_first_not_of("0123456789 ", cardNumbers) == there.npos)
      there = trimmed(there.substr(0, cardNumbers));
    if (std::ssize(there) > lines.width(line))
      file_.findings.note(Finding::LineCut, name_, 1, lines.width(line));
    return;
  }
  text = letters;
  int& widest = widest_[line <= lines.first ? 0 : 1];
  widest = std::max(widest, static_cast<int>(letters.size()));
}

// TEXT and DATE begin with the length and the four numbers of the card, the other groups with these
// four alone.
template <class Number>
int ReadingCall<Number>::readText(int start, int status, int& count, int& recordLength) {
  if (room() < start) return tooLong(start);
  if (tracing(start > cardSize ? 1 : 3)) ReportLine(19).text(name_).print();
  put(start - cardSize + 1, card_);
  int used = start;
  const int packed = packLines(textLines(name_, card_), 1, used);
  if (packed < 0) return packed;
  if (packed != 0) {
    recordLength = used;
    status = packed;
  }
  for (std::size_t i = 0; i < widest_.size(); ++i) {
    if (widest_[i] > 0)
      record_[2 + i] += static_cast<Number>(widest_[i] - nearestInteger(card_[2 + i]) % 100);
  }
  record_[0] = static_cast<Number>(used);
  count = used;
  return status;
}

// ---- The rest of a record

template <class Number>
int ReadingCall<Number>::rest(int recordType, int status, int& numberCount, int place,
                              int& transferred) {
  record_ =
      record_.first(std::min(record_.size(), static_cast<std::size_t>(std::max(transferred, 0))));
  if (recordType == textType && isDouble) {
    ReportLine(5).text("Impossible data group type. IDGR: ").text(padded(name_, 8)).print();
    return errorReturn(member_.errorName, -unsupportedDataGroup);
  }

  if (file_.nextLine > 0) {
    card_ = file_.heldNumbers;
    int used = 0;
    const int packed = packLines(textLines(name_, card_), file_.nextLine, used);
    if (packed < 0) return packed;
    if (used == 0) return tooLong(longestTextLine / 4 + 1);
    numberCount += used;
    transferred = used;
    return packed != 0 ? packed : status;
  }

  if (file_.numbersLeft > 0) {
    std::int64_t count = file_.numbersLeft;
    if (count > room()) {
      count = room() / cardSize * cardSize;
      if (count == 0) return tooLong(file_.numbersLeft);
      status = recordLongerThanBuffer;
    }
    const int ioStatus = accept(readMore(record_.first(count)));
    if (ioStatus != ioSuccess) return readError(ioStatus);
    if (std::exchange(file_.hasMoreOnCard, false)) noteNumbersBehindEnd();
    file_.numbersLeft -= count;
    numberCount = static_cast<int>(count);
    return status;
  }

  // A card that was read ahead belongs to the next record.
  if (beginsWithCount(recordType) || recordType == textType || !file_.recordName.empty())
    return pointerOutsideRecord;
  int used = 0;
  for (;;) {
    if (used + cardSize > room()) {
      if (used == 0) return tooLong(cardSize);
      status = recordLongerThanBuffer;
      break;
    }
    const int ioStatus = readAhead();
    if (ioStatus != ioSuccess) return readError(ioStatus);
    if (!file_.recordName.empty()) break;
    put(used + 1, file_.heldNumbers);
    used += cardSize;
  }
  if (used == 0) return pointerOutsideRecord;
  numberCount = place + used - 1;
  transferred = used;
  return status;
}

}  // namespace

template <class Number>
int readNextRecord(const ReadingMember& member, std::string& name, int& count,
                   std::span<Number> record, int& recordLength) {
  ReadingCall<Number> reader(member, name, record);
  const int status = reader.next(count, recordLength);
  reader.finish();
  return status;
}

template <class Number>
int readRestOfRecord(const ReadingMember& member, std::string_view groupName, int recordType,
                     int answer, int& count, int place, std::span<Number> record,
                     int& transferred) {
  std::string name(trimmed(groupName));
  ReadingCall<Number> reader(member, name, record);
  const int status = reader.rest(recordType, answer, count, place, transferred);
  reader.finish();
  return status;
}

template <class Number>
std::size_t readAlike(std::string_view name, std::span<Number> records) {
  ResultFileSlot& file = inputFile();
  if (!file.isSequential() || file.plainLength == 0 || name != file.lastDatatype) return 0;
  return readAlike(file, name, file.plainLength, records);
}

std::size_t readCardsAlike(std::string_view name, std::size_t length, std::span<float> records) {
  ResultFileSlot& file = inputFile();
  if (!file.isSequential() || RESULTFILES.printSwitch > 1 || name != file.lastDatatype) return 0;
  return readCardsAlike(file, name, length, records);
}

bool fileGoesOn() {
  ResultFileSlot& file = inputFile();
  std::string name = file.recordName;
  CardNumbers card{};
  for (;;) {
    if (name == endOfFileName) return false;
    if (name != "IEND" && isKnownName(name)) return true;
    const int status = readCard<double>(file, name, card, isWide(file));
    // Notes and empty blocks are no data, and neither is what nobody can read from its start.
    const bool isNote = status == (file.isFormatted() ? ioInputConversion : ioRecordTooShort);
    if (isNote) name.clear();
    const bool isCard = status == ioSuccess || status == ioNumberOutOfRange ||
                        (status == ioRecordTooShort && file.isFormatted());
    if (!isCard && !isNote) return false;
  }
}

template int readNextRecord<float>(const ReadingMember&, std::string&, int&, std::span<float>,
                                   int&);
template int readNextRecord<double>(const ReadingMember&, std::string&, int&, std::span<double>,
                                    int&);
template std::size_t readAlike<float>(std::string_view, std::span<float>);
template std::size_t readAlike<double>(std::string_view, std::span<double>);
template int readRestOfRecord<float>(const ReadingMember&, std::string_view, int, int, int&, int,
                                     std::span<float>, int&);
template int readRestOfRecord<double>(const ReadingMember&, std::string_view, int, int, int&, int,
                                      std::span<double>, int&);

}  // namespace quandel
