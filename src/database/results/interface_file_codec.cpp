/*
 * Turns names, numbers and text lines into the records of an Interface File and back, as cards or
 * as unformatted records, in single or double width. Writers split long lists into cards or
 * records of the largest length. Readers take a width as expected but let the record itself
 * overrule it, and bring each number into the caller's precision while noting what did not fit.
 * The slot carries the state between calls: the record read last, how far it was used, and whether
 * it is held for the next reader. A continuation must therefore be read directly after the card it
 * belongs to.
 */
#include "database/results/interface_file_codec.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <type_traits>
#include <utility>

#include "database/results/record.h"
#include "database/results/unformatted_layout.h"
#include "foundation/text/text_fields.h"
#include "platform/io_status.h"
#include "platform/letters.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

constexpr std::size_t narrowColumns = 16;
constexpr std::size_t wideColumns = 24;
constexpr std::size_t textWidth = 72;  // of a line that begins in column 1

using CardText = std::array<char, nameWidth + numbersOnCard * wideColumns>;

// NaN and infinity pass, since single precision has them too. Only a finite number that would
// become infinite, such as 1E39, does not fit.
bool fitsSingle(double value) {
  return !std::isfinite(value) || std::isfinite(static_cast<float>(value));
}

// ---- Writing cards

template <class Number>
int writeNumbersOnCard(int unit, std::string_view name, std::span<const Number> numbers,
                       bool wide) {
  CardText card;
  putName(card.data(), name);
  char* to = card.data() + nameWidth;
  // Numbers behind the fourth are dropped here; writeContinuation splits its list before it calls.
  for (const Number number : numbers.first(std::min(numbers.size(), numbersOnCard))) {
    wide ? editCard24(to, number) : editCard16(to, number);
    to += wide ? wideColumns : narrowColumns;
  }
  // The line ends with the last number given, so two narrow ones take the name and 32 columns.
  return writeLine(unit, {card.data(), static_cast<std::size_t>(to - card.data())});
}

// ---- Writing unformatted records

// Numbers as they are stored, behind `offset` bytes.
template <class Stored, class Number>
bool storeNumbers(std::byte* to, std::span<const Number> numbers) {
  for (const Number number : numbers) {
    // Tested only when the stored form is the shorter one. Callers fill a buffer of their own, so
    // a number that does not fit leaves nothing of this record in the file.
    if (sizeof(Stored) < sizeof(Number) && !fitsSingle(number)) return false;
    const auto stored = static_cast<Stored>(number);
    // Copied as bytes, because a place behind the name need not be aligned for the number.
    std::memcpy(to, &stored, sizeof stored);
    to += sizeof stored;
  }
  return true;
}

template <class Stored, class Number>
int writeFirstRecord(int unit, std::string_view name, std::span<const Number> numbers) {
  // The record has its full length whatever is given, with zeros in the unused places. Readers
  // recognise a card image by exactly this length.
  std::array<std::byte, nameWidth + numbersOnCard * sizeof(Stored)> record{};
  putName(reinterpret_cast<char*>(record.data()), name);
  const auto given = numbers.first(std::min(numbers.size(), numbersOnCard));
  if (!storeNumbers<Stored>(record.data() + nameWidth, given)) return ioOutputConversion;
  return writeRecord(unit, record);
}

template <class Stored, class Number>
int writeNumberRecord(int unit, std::span<const Number> numbers) {
  // Numbers already in the stored precision go out straight from the caller's memory, with no copy
  // and no range test.
  if constexpr (std::is_same_v<Stored, Number>) return writeRecord(unit, std::as_bytes(numbers));

  std::array<std::byte, 64 * sizeof(Stored)> small;  // most records are short
  std::vector<std::byte> large;
  std::span<std::byte> record(small);
  const std::size_t size = numbers.size() * sizeof(Stored);
  // Up to 64 numbers stay in the fixed buffer; the 65th moves the record to the heap.
  if (size > small.size()) {
    large.resize(size);
    record = large;
  }
  if (!storeNumbers<Stored>(record.data(), numbers)) return ioOutputConversion;
  return writeRecord(unit, record.first(size));
}

// ---- Reading cards

// Names need no more than this; the general helper also looks for NULs in texts.
std::string_view withoutBlanks(std::string_view name) {
  while (!name.empty() && (name.back() == ' ' || name.back() == '\0')) name.remove_suffix(1);
  return name;
}

int nextLine(ResultFileSlot& file) {
  // A held line was read and counted before, so it is handed out once more without touching the
  // file or the count.
  if (std::exchange(file.isHeld, false)) return ioSuccess;
  const int status = readLine(file.unit, file.line);
  // Blanks behind the last line end are no line.
  if (status == ioSuccess && withoutBlanks(file.line).empty() && lineWasCutOff(file.unit))
    return ioEndOfFile;
  if (status == ioSuccess) ++file.recordsRead;
  return status;
}

// Columns count from 1, as on the card. One behind its end is no digit, so short cards need no
// test of their own.
bool isDigitAt(std::string_view card, std::size_t column) {
  return column <= card.size() && card[column - 1] >= '0' && card[column - 1] <= '9';
}

// The first column of the exponent of a number in exponent form: "E", or the sign of three digits.
bool isExponentAt(std::string_view card, std::size_t column) {
  if (column > card.size()) return false;
  const char c = card[column - 1];
  return c == 'E' || c == '+' || c == '-' || c == 'D';
}

// Whether the numbers stand in 24 columns. The first one tells when it is in exponent form: its
// exponent ends the field, and no other digit follows there.
bool cardIsWide(std::string_view card, bool expected) {
  constexpr std::size_t narrowEnd = nameWidth + narrowColumns, wideEnd = nameWidth + wideColumns;
  // In "  0.00000000E+00" the exponent begins three columns before the end. Where a wide card is
  // expected, such an end at column 16 of the field with no digit behind it shows a narrow one.
  if (expected) return !(isExponentAt(card, narrowEnd - 3) && !isDigitAt(card, narrowEnd + 1));
  // Against a narrow expectation the card needs full proof: an exponent that ends at column 24,
  // digits on both sides of the narrow boundary, and no exponent that ends there.
  return isExponentAt(card, wideEnd - 3) && isDigitAt(card, narrowEnd) &&
         isDigitAt(card, narrowEnd + 1) && !isExponentAt(card, narrowEnd - 3);
}

// Whether a number goes on behind its field, where somebody has typed it too wide. What stands
// there is a number of its own when it fills the next field, or when both together are no number.
bool sticksOut(std::string_view field, std::string_view nextField) {
  if (field.empty() || nextField.empty() || field.back() == ' ' || nextField.front() == ' ' ||
      nextField.back() != ' ')
    return false;
  // Only the last word of the field is joined. Without a blank the search gives npos, and adding 1
  // wraps to 0, which takes the whole field. A field that ends in "123" and a next one "45"
  // followed by blanks make 12345, so the number sticks out.
  std::string number(field.substr(field.find_last_of(' ') + 1));
  number += nextField.substr(0, nextField.find(' '));
  double value = 0;
  return readReal(number, value) == ioSuccess;
}

// Whether one of the first `count` numbers does.
bool hasNumberTooWide(std::string_view card, std::size_t width, std::size_t count) {
  constexpr std::size_t cardNumberWidth = 8;  // some programs count their cards behind the numbers
  std::size_t at = nameWidth;
  for (std::size_t field = 1; field <= count; ++field, at += width) {
    const std::size_t end = at + width;
    // Nothing stands behind this field, so neither it nor a later one can be too wide.
    if (end >= card.size()) return false;
    if (card[end - 1] == ' ' || card[end] == ' ') continue;
    const std::size_t nextWidth = field < numbersOnCard ? width : cardNumberWidth;
    // The next field is filled with blanks where the card ends early; otherwise its last character
    // would make it look full.
    if (sticksOut(card.substr(at, width), padded(card.substr(end, nextWidth), nextWidth)))
      return true;
  }
  return false;
}

// The numbers of the card read last. What is missing is 0, unless the file ends in the middle of
// them.
template <class Number>
int numbersOfCard(const ResultFileSlot& file, std::span<Number> numbers, bool wide,
                  UnfitNumbers& unfit) {
  const std::string_view card = file.line;
  const std::size_t width = cardIsWide(card, wide) ? wideColumns : narrowColumns;
  // Comes before any number is stored, since a split number would otherwise be read as two
  // plausible ones.
  if (hasNumberTooWide(card, width, numbers.size())) return ioInputConversion;
  if (width == narrowColumns &&
      card.size() >= nameWidth + numbers.size() * narrowColumns) {  // the usual card
    // The fields are read in double precision first, so that inPrecision can still tell a number
    // that is too large or too small for the array.
    std::array<double, numbersOnCard> values;
    const auto there = std::span(values).first(numbers.size());
    const int status = readCardFields(card.data() + nameWidth, there);
    if (status != ioSuccess) return status;
    std::ranges::transform(there, numbers.begin(),
                           [&](double value) { return inPrecision<Number>(value, unfit); });
    return ioSuccess;
  }
  std::size_t at = nameWidth;
  for (Number& number : numbers) {
    double value = 0;
    if (at < card.size()) {
      // A last field that the card cuts short is read from the columns it has.
      const std::size_t there = std::min(width, card.size() - at);
      const int status = readCardField(card.data() + at, static_cast<int>(there), value);
      if (status != ioSuccess) return status;
    }
    number = inPrecision<Number>(value, unfit);
    at += width;
  }
  // A short card is complete when its line was ended properly, and the missing numbers are 0. When
  // the file broke off in the line, they may have been lost, and the status says so although the
  // array is filled.
  return at > card.size() && lineWasCutOff(file.unit) ? ioRecordTooShort : ioSuccess;
}

// Whether a card has anything but zeros behind so many numbers.
bool showsMore(std::string_view card, std::size_t numbers, bool wide) {
  const std::size_t width = cardIsWide(card, wide) ? wideColumns : narrowColumns;
  // What stands behind the fourth number, such as a card count, is left out.
  card = card.substr(0, nameWidth + numbersOnCard * width);
  for (std::size_t at = nameWidth + numbers * width; at < card.size(); at += width) {
    if (card.substr(at, width) == "  0.00000000E+00") continue;  // as nearly all files have it
    double value = 0;
    const auto there = static_cast<int>(std::min(width, card.size() - at));
    // Text that cannot be read as a number counts as content too, so it is not passed over
    // silently.
    if (readCardField(card.data() + at, there, value) != ioSuccess || value != 0) return true;
  }
  return false;
}

// ---- Reading unformatted records

int nextRecord(ResultFileSlot& file) {
  // A held record keeps its recordAt at the end, so a continuation that follows it still begins
  // with a new record.
  if (std::exchange(file.isHeld, false)) return ioSuccess;
  const int status = readRecord(file.unit, file.record);
  file.recordAt = file.record.size();  // a first record or a text line is taken whole
  if (status == ioSuccess) ++file.recordsRead;
  return status;
}

template <class Stored, class Number>
void takeStored(const std::byte* from, std::span<Number> numbers, UnfitNumbers& unfit) {
  for (Number& number : numbers) {
    // Copied out first, because the bytes of a record need not be aligned for the number.
    Stored stored;
    std::memcpy(&stored, from, sizeof stored);
    from += sizeof stored;
    number = inPrecision<Number>(stored, unfit);
  }
}

template <class Number>
void takeNumbers(const std::byte* from, std::span<Number> numbers, bool wide, UnfitNumbers& unfit) {
  wide ? takeStored<double>(from, numbers, unfit) : takeStored<float>(from, numbers, unfit);
}

// The name and four numbers of the record read last; a card image has the length of one form or
// the other.
template <class Number>
int numbersOfImage(const ResultFileSlot& file, std::span<Number> numbers, bool wide,
                   UnfitNumbers& unfit) {
  const std::size_t size = file.record.size();
  // The length overrules the expected width: a record with exactly the length of the other form is
  // read in that form. Any other length must at least cover the expected one.
  if (size == imageSize(!wide)) wide = !wide;
  if (size < imageSize(wide)) return ioRecordTooShort;
  takeNumbers(file.record.data() + nameWidth, numbers, wide, unfit);
  return ioSuccess;
}

std::string_view imageName(const ResultFileSlot& file) {
  // The view points into the slot's record and ends with the next read. A record shorter than a
  // name gives a shorter view.
  return {reinterpret_cast<const char*>(file.record.data()),
          std::min(file.record.size(), nameWidth)};
}

template <class Number>
int readContinuationCards(ResultFileSlot& file, std::span<Number> numbers, bool wide,
                          UnfitNumbers& unfit) {
  while (!numbers.empty()) {
    int status = nextLine(file);
    if (status != ioSuccess) return status;
    // A continuation card has a blank name. Another name means that the next datatype began too
    // early, so the card is held and the next readCard gets it whole.
    if (!withoutBlanks(std::string_view(file.line).substr(0, nameWidth)).empty()) {
      file.isHeld = true;
      return ioBadStructure;
    }
    const std::size_t count = std::min(numbers.size(), numbersOnCard);
    status = numbersOfCard(file, numbers.first(count), wide, unfit);
    if (status != ioSuccess) return status;
    numbers = numbers.subspan(count);
    // Only a last card that is not used up is looked at. With 5 numbers wanted, the second card
    // gives one and its other three places are searched for more.
    if (count < numbersOnCard) file.hasMoreOnCard = showsMore(file.line, count, wide);
  }
  return ioSuccess;
}

// Whether a record looks like the first one of a datatype: its name and four numbers.
bool beginsDatatype(const ResultFileSlot& file) {
  const std::size_t size = file.record.size();
  const std::string_view name = withoutBlanks(imageName(file));
  // Length alone is not enough, since a record of plain numbers can be just as long. The name must
  // also begin with a capital and hold nothing but capitals, digits and underscores.
  return (size == imageSize(false) || size == imageSize(true)) && !name.empty() &&
         name.front() >= 'A' && name.front() <= 'Z' && std::ranges::all_of(name, [](char c) {
           return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
         });
}

// Finds out how the numbers of a record stand that goes on with `wanted` more: a card image, or
// numbers alone. False when it does not hold what it must.
bool beginContinuation(ResultFileSlot& file, std::size_t wanted, bool wide) {
  const std::size_t size = file.record.size();
  // A blank name at the front and an exact image length mark a card image. Its numbers begin
  // behind the name, and its length gives their width.
  const bool isImage = (size == imageSize(false) || size == imageSize(true)) &&
                       std::ranges::all_of(imageName(file), [](char c) { return c == ' '; });
  if (isImage) {
    file.recordAt = nameWidth;
    file.recordIsWide = size == imageSize(true);
    return true;
  }
  // A record must hold all numbers still wanted, or as many as one record can take when more are
  // to follow.
  const std::size_t least = std::min(wanted, mostInRecord(file));
  file.recordAt = 0;
  // With 10 numbers wanted in the wide form, 40 bytes are taken as single precision and 80 as
  // double.
  file.recordIsWide = wide && size != least * sizeof(float);
  return size >= least * (file.recordIsWide ? sizeof(double) : sizeof(float));
}

template <class Number>
int readContinuationRecords(ResultFileSlot& file, std::span<Number> numbers, bool wide,
                            bool mayBeShort, UnfitNumbers& unfit) {
  while (!numbers.empty()) {
    // A record may hold more than one call wants. The rest stays in the slot, and the next call
    // goes on at recordAt before it reads anything.
    if (file.recordAt >= file.record.size()) {
      const int status = nextRecord(file);
      if (status != ioSuccess) return status;
      // Tested before the record is taken apart, so that it is held unchanged for readCard.
      // Callers that do not allow short records get no such test, and the bytes count as numbers.
      if (mayBeShort && beginsDatatype(file)) {
        file.isHeld = true;
        return ioBadStructure;
      }
      if (!beginContinuation(file, numbers.size(), wide)) return ioRecordTooShort;
    }
    const std::size_t stored = file.recordIsWide ? sizeof(double) : sizeof(float);
    const std::size_t count =
        std::min(numbers.size(), (file.record.size() - file.recordAt) / stored);
    // Fewer bytes are left than one number needs. Going on would take nothing and never end.
    if (count == 0) return ioRecordTooShort;
    takeNumbers(file.record.data() + file.recordAt, numbers.first(count), file.recordIsWide, unfit);
    file.recordAt += count * stored;
    numbers = numbers.subspan(count);
  }
  return ioSuccess;
}

// A read error has precedence over the range. NaN and infinity alone do not change the status,
// since they are taken over as they are.
int rangeStatus(int status, const UnfitNumbers& unfit) {
  return status == ioSuccess && unfit.changed() ? ioNumberOutOfRange : status;
}

}  // namespace

// Takes at most four numbers; longer lists go on with writeContinuation in the same width. Only
// unformatted output can fail with ioOutputConversion, when a double does not fit the single form.
template <class Number>
int writeCard(const ResultFileSlot& file, std::string_view name, std::span<const Number> numbers,
              bool wide) {
  if (file.isFormatted()) return writeNumbersOnCard(file.unit, name, numbers, wide);
  return wide ? writeFirstRecord<double>(file.unit, name, numbers)
              : writeFirstRecord<float>(file.unit, name, numbers);
}

// An empty list writes nothing. Six numbers make two cards of 4 and 2, but a single unformatted
// record if mostInRecord allows that many.
template <class Number>
int writeContinuation(const ResultFileSlot& file, std::span<const Number> numbers, bool wide) {
  const bool formatted = file.isFormatted();
  const std::size_t most = formatted ? numbersOnCard : mostInRecord(file);
  while (!numbers.empty()) {
    const auto part = numbers.first(std::min(numbers.size(), most));
    const int status = formatted ? writeNumbersOnCard(file.unit, "", part, wide)
                       : wide    ? writeNumberRecord<double>(file.unit, part)
                                 : writeNumberRecord<float>(file.unit, part);
    if (status != ioSuccess) return status;
    numbers = numbers.subspan(part.size());
  }
  return ioSuccess;
}

// Each number takes `blanks` plus `width` columns. The 8 and 8 of the FORMAT24 card make 16, which
// is a narrow field, and readCard reads control cards as narrow whatever the file's width.
template <class Number>
int writeControlCard(const ResultFileSlot& file, std::string_view name,
                     std::span<const Number> numbers, int blanks, int width, int decimals) {
  // Fixed columns matter on cards only; in an unformatted file a control record looks like any
  // other.
  if (!file.isFormatted()) return writeCard(file, name, numbers, isWide(file));
  std::string card = padded(name, nameWidth);
  for (const Number number : numbers.first(std::min(numbers.size(), numbersOnCard))) {
    card.append(blanks, ' ');
    card += fixedColumns(number, width, decimals);
  }
  return writeLine(file.unit, card);
}

int writeTextLine(const ResultFileSlot& file, std::string_view line, bool fromFirstColumn) {
  // A line that does not begin in column 1 leaves the name's columns blank on a card. An
  // unformatted file has no such columns, so the text stands alone there.
  const std::string text = fromFirstColumn      ? padded(line, textWidth)
                           : file.isFormatted() ? std::string(nameWidth, ' ').append(line)
                                                : std::string(line);
  std::string room;
  return file.isFormatted()
             ? writeLine(file.unit, text)
             : writeRecord(file.unit, std::as_bytes(std::span(lineText(text, room))));
}

// The name comes back without trailing blanks, and an empty one is possible. Numbers that had to
// be changed show only in the status here, whereas readContinuation also adds them to the slot.
template <class Number>
int readCard(ResultFileSlot& file, std::string& name, std::span<Number, 4> numbers, bool wide) {
  UnfitNumbers unfit;
  int status = file.isFormatted() ? nextLine(file) : nextRecord(file);
  if (status != ioSuccess) return status;
  if (file.isFormatted()) {
    name = withoutBlanks(std::string_view(file.line).substr(0, nameWidth));
    const bool isControl = hasControlCard(name);
    status = numbersOfCard<Number>(file, numbers, wide && !isControl, unfit);
    // A control card may be the last thing in a file and lack its line end; its missing numbers
    // are then simply 0.
    if (status == ioRecordTooShort && isControl) status = ioSuccess;
  } else {
    name = withoutBlanks(imageName(file));
    status = numbersOfImage<Number>(file, numbers, wide, unfit);
  }
  return rangeStatus(status, unfit);
}

// Must follow the card whose numbers it continues. With `mayBeShort`, an unformatted record that
// looks like a new datatype ends the list with ioBadStructure and is kept; on cards a name does so
// in either case.
template <class Number>
int readContinuation(ResultFileSlot& file, std::span<Number> numbers, bool wide, bool mayBeShort) {
  UnfitNumbers unfit;
  const int status = file.isFormatted()
                         ? readContinuationCards(file, numbers, wide, unfit)
                         : readContinuationRecords(file, numbers, wide, mayBeShort, unfit);
  // Added even after an error, so the slot also knows of numbers changed before the reading
  // stopped.
  file.unfit.add(unfit);
  return rangeStatus(status, unfit);
}

bool holdsNumbersAlone(const ResultFileSlot& file) {
  // Names consist of printable characters, while stored numbers often have control bytes: 1.0 in
  // single precision, low byte first, begins with two zero bytes.
  const auto isNoLetter = [](char c) { return c < ' ' || c == '\x7F'; };
  return !file.isFormatted() && (file.record.size() < imageSize(false) ||
                                 std::ranges::any_of(withoutBlanks(imageName(file)), isNoLetter));
}

int readTextLine(ResultFileSlot& file, std::string& line, int length, bool fromFirstColumn) {
  const int status = file.isFormatted() ? nextLine(file) : nextRecord(file);
  std::string_view text;
  if (file.isFormatted()) {
    text = file.line;
    // A line shorter than the name's columns becomes empty instead of running past its end.
    if (!fromFirstColumn) text.remove_prefix(std::min(text.size(), nameWidth));
    // Blanks missing at the end of a complete line are filled in below. If the file broke off in
    // the line, text may be lost, so the call fails and leaves `line` as it was.
    if (status == ioSuccess && std::ssize(text) < length && lineWasCutOff(file.unit))
      return ioRecordTooShort;
  } else {
    text = {reinterpret_cast<const char*>(file.record.data()), file.record.size()};
  }
  // After a failed read the slot may still have the text of an earlier record, so the caller gets
  // an empty line instead. A negative length counts as 0.
  line = status == ioSuccess ? padded(text, static_cast<std::size_t>(std::max(length, 0)))
                             : std::string();
  return status;
}

// The templates are defined in this source file alone, so other sources can link only the forms
// listed here: float and double. A further number type needs its own lines.
template int writeCard<float>(const ResultFileSlot&, std::string_view, std::span<const float>,
                              bool);
template int writeCard<double>(const ResultFileSlot&, std::string_view, std::span<const double>,
                               bool);
template int writeContinuation<float>(const ResultFileSlot&, std::span<const float>, bool);
template int writeContinuation<double>(const ResultFileSlot&, std::span<const double>, bool);
template int writeControlCard<float>(const ResultFileSlot&, std::string_view,
                                     std::span<const float>, int, int, int);
template int writeControlCard<double>(const ResultFileSlot&, std::string_view,
                                      std::span<const double>, int, int, int);
template int readCard<float>(ResultFileSlot&, std::string&, std::span<float, 4>, bool);
template int readCard<double>(ResultFileSlot&, std::string&, std::span<double, 4>, bool);
template int readContinuation<float>(ResultFileSlot&, std::span<float>, bool, bool);
template int readContinuation<double>(ResultFileSlot&, std::span<double>, bool, bool);

}  // namespace quandel
