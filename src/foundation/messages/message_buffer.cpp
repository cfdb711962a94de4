// Building a message: the lines of the buffer and their "$" fields.
#include <algorithm>
#include <functional>
#include <span>

#include "foundation/messages/message_library.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/number_editing.h"

namespace quandel {

MessageBuffer MSGCOM;

namespace {

constexpr int lineLength = MessageBuffer::lineLength;
constexpr int maximumLines = MessageBuffer::maximumLines;

std::span<char> columns(int line, int firstColumn, int width) {
  return std::span(MSGCOM.text).subspan((line - 1) * lineLength + firstColumn - 1, width);
}

// Blanks first, so that nothing of an older, longer text stays behind. Text beyond the field is
// cut.
void fill(std::span<char> field, std::string_view text) {
  std::ranges::fill(field, ' ');
  std::ranges::copy(text.substr(0, field.size()), field.begin());
}

// With all 24 lines in use the text is dropped without a report, which is why makeRoomForLine
// comes first.
void addLine(std::string_view text) {
  if (MSGCOM.NLINES < maximumLines) fill(columns(++MSGCOM.NLINES, 1, lineLength), text);
}

void makeRoomForLine(std::string_view routine) {
  if (MSGCOM.NLINES < maximumLines) return;
  reportMisuse(routine, "CLEARING BUFFER: TOO MANY LINES IN BUFFER:", MSGCOM.NLINES);
  MSGCLEAR();
}

// Adds a line, in several pieces when it is longer than one of the buffer.
void putLine(std::string_view text) {
  MSGICK(1);
  makeRoomForLine("MSGPUT");
  // For a text of blanks find_last_not_of gives npos, and adding 1 wraps to 0, so an empty line is
  // added.
  std::string_view rest = text.substr(0, text.find_last_not_of(' ') + 1);
  if (rest.size() <= lineLength) return addLine(rest);

  // Every line but the last ends in " &", every one but the first begins with "& ".
  constexpr std::size_t longestLast = lineLength - 2;
  constexpr std::size_t longestBetween = lineLength - 4;
  addLine(std::string(rest.substr(0, longestLast)).append(" &"));
  rest.remove_prefix(longestLast);
  // The last piece carries only the "& " in front and may have 78 characters, the ones between
  // only 76. A text of 200 is split into 78, 76 and 46.
  while (rest.size() > longestLast) {
    addLine("& " + std::string(rest.substr(0, longestBetween)) + " &");
    rest.remove_prefix(longestBetween);
  }
  addLine("& " + std::string(rest));
}

// Goes on with the last line, and with a new one when it is full.
void appendText(int blanks, std::string_view addition) {
  MSGICK(1);
  if (MSGCOM.NLINES == 0) addLine("");
  const std::string_view text = trimmed(addition);
  if (text.empty()) return;

  // Trailing blanks of the line do not count as used, so NBLANK is measured from its last visible
  // character.
  const auto used = MSGCOM.line(MSGCOM.NLINES).size();
  const auto start = used + static_cast<std::size_t>(std::max(blanks, 0));
  // The stars in front of each line take columns as well: with NSTARS = 3 the text must end by
  // column 75.
  const auto end = static_cast<std::size_t>(std::clamp(78 - MSGCOM.NSTARS, 0, lineLength));
  if (start >= end) return putLine(text);

  auto fitting = text.size();
  // Breaks behind the last blank that fits: "NODE 12345" with 7 columns left puts "NODE " here and
  // "12345" on a new line. Without a blank, npos + 1 is 0 and the whole text moves on.
  if (fitting > end - start) fitting = text.substr(0, end - start).rfind(' ') + 1;
  std::ranges::copy(
      text.substr(0, fitting),
      columns(MSGCOM.NLINES, static_cast<int>(start) + 1, static_cast<int>(fitting)).begin());
  if (fitting < text.size()) putLine(text.substr(fitting));
}

// Notes what the message says. Numbers and names that are part of the text already are left out: a
// word with a digit or a quote, and one behind "=".
void noteKind(std::string_view text) {
  const auto isOfName = [](char c) { return (c >= '0' && c <= '9') || c == '"'; };
  bool isName = false;
  for (std::size_t start = 0; (start = text.find_first_not_of(' ', start)) != text.npos;) {
    const std::size_t end = std::min(text.find(' ', start), text.size());
    const std::string_view word = text.substr(start, end - start);
    start = end;
    if (!isName && std::ranges::none_of(word, isOfName)) {
      // Multiplying before adding makes the order of the words count. "ELEMENT 12 SKIPPED" and
      // "ELEMENT 7 SKIPPED" get the same kind, as the number adds nothing.
      MSGCOM.kind = MSGCOM.kind * 1099511628211U + std::hash<std::string_view>()(word);
    }
    isName = word.ends_with('=');
  }
}

bool isFormLetter(char c) { return c == '.' || c == 'F' || c == 'E' || c == 'G'; }

}  // namespace

std::string MessageBuffer::line(int number) const {
  const auto start = static_cast<std::size_t>((number - 1) * lineLength);
  return std::string(trimmed(std::string_view(text).substr(start, lineLength)));
}

// The characters stay in the buffer. That does no harm, because addLine overwrites a whole line
// and FINDLC searches only the lines in use.
void MSGCLEAR() {
  MSGCOM.NLINES = 0;
  MSGCOM.SCANPOS = 1;
  MSGCOM.kind = 0;
}

int MSGLENTRM(std::string_view TEXT) { return static_cast<int>(trimmed(TEXT).size()); }

void MSGPUT(std::string_view TEXT) {
  // This must come before noteKind: putLine may clear a full buffer, which sets the kind back to 0
  // and would lose these words.
  putLine(TEXT);
  noteKind(TEXT);
}

void MSGADDTXT(int NBLANK, std::string_view TEXT) {
  appendText(NBLANK, TEXT);
  noteKind(TEXT);
}

// No noteKind here, as numbers do not tell kinds of messages apart.
void MSGADDINT(int NBLANK, int IVALUE) { appendText(NBLANK, std::to_string(IVALUE)); }

void MSGADDREA(int NBLANK, float VALUE, std::string_view FORM, int NDIG) {
  std::string number;
  int length = 0;
  TXREAL(VALUE, "Left", FORM, NDIG, number, 30, length);
  if (length > 0) appendText(NBLANK, number);
}

namespace {

// A "$" field within a text.
struct Field {
  std::size_t start = 0, end = 0;  // equal: there is none
  int decimals = 0;
  char form = ' ';
};

// Finds the first field at or behind `from`. In "X $$$.$$" it starts at 2 and ends at 8, with form
// F and 2 decimals. A period right behind the dollars belongs to the field, so "$$$." has form F
// and no decimals. A form letter directly before a dollar starts a field, too.
Field findField(std::string_view text, std::size_t from) {
  // Reading past the end gives a blank, so looking one character ahead needs no check of its own.
  const auto at = [&](std::size_t place) { return place < text.size() ? text[place] : ' '; };
  const auto behindDollars = [&](std::size_t place) {
    while (at(place) == '$') ++place;
    return place;
  };

  Field field{from, from};
  while (field.start < text.size() && at(field.start) != '$' &&
         !(isFormLetter(at(field.start)) && at(field.start + 1) == '$')) {
    ++field.start;
  }
  field.end = field.start;
  if (field.start >= text.size()) return field;

  field.end = behindDollars(field.start);
  field.form = 'I';
  if (isFormLetter(at(field.end))) {
    field.form = at(field.end) == '.' ? 'F' : at(field.end);
    const std::size_t decimals = field.end + 1;
    field.end = behindDollars(decimals);
    field.decimals = static_cast<int>(field.end - decimals);
    if (isFormLetter(at(field.end))) MSGILLUSE("FINDLC", "$$ FIELD MAY NOT END WITH . E F G", 0);
  }
  return field;
}

// Puts a value into the next "$" field of the buffer. False when no field is left.
bool fillNextField(const MessageValue& value) {
  int line, column, width, decimals;
  char form;
  FINDLC(line, column, width, decimals, form);
  if (form == ' ') return false;
  // The lines lie end to end, so dollars reaching column 80 could run on into the next line. The
  // width is cut there to keep the value in its line.
  const std::span<char> field = columns(line, column, std::min(width, lineLength + 1 - column));
  fill(field, value.inColumns(field.size(), form, decimals));
  return true;
}

}  // namespace

void FINDLC(int& LINE, int& COL, int& WIDTH, int& NDEC, char& FORM) {
  // Lines behind those in use still hold older texts, whose fields must not swallow a value.
  const std::string_view text = std::string_view(MSGCOM.text).substr(0, MSGCOM.NLINES * lineLength);
  const Field field = findField(text, static_cast<std::size_t>(std::max(MSGCOM.SCANPOS, 1) - 1));
  NDEC = field.decimals;
  FORM = field.form;
  if (field.start == field.end) {
    // Puts the scan position behind the whole buffer. Later searches then find nothing either, and
    // the remaining values are appended in their order.
    MSGCOM.SCANPOS = maximumLines * lineLength + 1;
    LINE = COL = WIDTH = 0;
    return reportMisuse("FINDLC", "$$ FIELD NOT FOUND, J=", MSGCOM.SCANPOS);
  }
  LINE = static_cast<int>(field.start) / lineLength + 1;
  COL = static_cast<int>(field.start) % lineLength + 1;
  WIDTH = static_cast<int>(field.end - field.start);
  MSGCOM.SCANPOS = static_cast<int>(field.end) + 1;
}

void MSGSETINT(int IVALUE) {
  if (!fillNextField(IVALUE)) MSGADDINT(1, IVALUE);
}

void MSGSETTXT(std::string_view TEXT) {
  // Calls appendText and not MSGADDTXT, so that an inserted name does not change the kind of the
  // message.
  if (!fillNextField(TEXT)) appendText(1, TEXT);
}

void MSGSETREA(float VALUE) {
  if (!fillNextField(VALUE)) MSGADDREA(1, VALUE, "Pretty", 0);
}

std::string MessageValue::inColumns(std::size_t width, char form, int decimals) const {
  // Stars are the answer unless something replaces them: 1234 in three columns gives "***". Form
  // and decimals matter for reals only; texts and whole numbers just need the width.
  std::string field(width, '*');
  if (const auto* text = std::get_if<std::string_view>(&value_)) {
    return trimmed(*text).size() <= width ? padded(trimmed(*text), width) : field;
  }
  if (const auto* number = std::get_if<long long>(&value_)) {
    const std::string digits = std::to_string(*number);
    return digits.size() <= width ? rightAligned(digits, width) : field;
  }
  const float value = std::get<float>(value_);
  if (form == 'E') editExponent(field, value, decimals, 1);
  if (form == 'F') editFixed(field, value, decimals);
  if (form == 'G') editGeneral(field, value, decimals);
  return field;  // a plain field takes no real
}

std::string MessageValue::plain() const {
  if (const auto* text = std::get_if<std::string_view>(&value_)) return std::string(trimmed(*text));
  if (const auto* number = std::get_if<long long>(&value_)) return std::to_string(*number);
  std::string text;
  int length = 0;
  TXREAL(std::get<float>(value_), "Left", "Pretty", 0, text, 30, length);
  return text;
}

void say(MessageMeaning meaning, std::span<const std::string_view> lines,
         std::span<const MessageValue> values) {
  // A single line without values can go out without touching the buffer. When showPlainLine
  // declines, the same line is built below.
  if (lines.size() == 1 && values.empty() && showPlainLine(meaning, lines.front())) return;
  auto value = values.begin();
  for (const std::string_view line : lines) {
    std::string text;
    std::size_t place = 0;
    // The iterator runs on across the lines, so each line takes up the values where the one before
    // stopped. Fields are sought in the pattern, behind `place`, so dollars or braces within a
    // value stay plain text.
    for (; value != values.end(); ++value) {
      const Field field = findField(line, place);
      const std::size_t brackets = std::min(line.find("{}", place), line.size());
      // Whichever comes first takes the value. Without braces or a field both places are the
      // length of the line, and the loop ends with the value kept for the next line.
      if (brackets < field.start) {
        text += std::string(line.substr(place, brackets - place)) + value->plain();
        place = brackets + 2;
      } else if (field.start < field.end) {
        // A whole number or a text that is too long makes its columns wider.
        const std::size_t needed = field.form == 'I' ? value->plain().size() : 0;
        text +=
            std::string(line.substr(place, field.start - place)) +
            value->inColumns(std::max(field.end - field.start, needed), field.form, field.decimals);
        place = field.end;
      } else {
        break;
      }
    }
    text.append(line.substr(place));
    // Only when no value is left over, because those still have to be appended to the line.
    if (lines.size() == 1 && value == values.end() && showPlainLine(meaning, text)) return;
    putLine(text);
    // Notes the pattern and not the filled text, so messages that differ only in their values
    // share one kind. As in MSGPUT, it follows putLine, which may reset the kind.
    if (meaning.level != asText) noteKind(line);  // texts are never left out
  }
  for (; value != values.end(); ++value) appendText(1, value->plain());
  writeMessage(meaning);
}

void MSGCATINT(std::string& TEXT, int NBLANK, int IVALUE) {
  TXAPND(TEXT, NBLANK, std::to_string(IVALUE));
}

void MSGINTTXT(int IVALUE, std::string_view JUST, std::string& TEXT, int NWIDTH, int& NCHAR) {
  TEXT = std::to_string(IVALUE);
  NCHAR = static_cast<int>(TEXT.size());
  const char placement = JUST.empty() ? 'L' : JUST.front();
  if (placement != 'C' && placement != 'R' && placement != 'Z') return;

  const auto width = static_cast<std::size_t>(std::max(NWIDTH, 0));
  // From here on the text fills the whole width, so NCHAR is NWIDTH and no longer the number of
  // digits.
  NCHAR = static_cast<int>(width);
  if (TEXT.size() > width) {
    TEXT.assign(width, '*');
  } else if (placement == 'C') {
    // An odd blank goes to the right: 42 in five columns has one blank in front and two behind.
    TEXT = padded(std::string((width - TEXT.size()) / 2, ' ') + TEXT, width);
  } else if (placement == 'R') {
    TEXT = rightAligned(TEXT, width);
  } else {
    // The zeros go behind a minus sign: -7 in four columns becomes "-007".
    TEXT.insert(IVALUE < 0 ? 1 : 0, width - TEXT.size(), '0');
  }
}

void MSGGETLIN(std::string& LINE, int& N) {
  LINE.clear();
  // -1 tells an empty buffer from a blank first line, whose length is 0.
  N = -1;
  if (MSGCOM.NLINES == 0) return;
  LINE = MSGCOM.line(1);
  N = static_cast<int>(LINE.size());
  std::shift_left(MSGCOM.text.begin(), MSGCOM.text.end(), lineLength);
  --MSGCOM.NLINES;
  // The scan position moves up with the text, so it still points at the same character: 165
  // becomes 85. If it was in the line removed, the search starts at the new first line.
  MSGCOM.SCANPOS = std::max(MSGCOM.SCANPOS - lineLength, 1);
}

void MSGOPR(int IOSTAT) {
  makeRoomForLine("MSGOPR");
  std::string text;
  IOSTXT(IOSTAT, text);
  // addLine does not continue long texts: a status text is cut at 80 characters.
  addLine(text);
}

}  // namespace quandel
