/*
 * Builds the echo line of a command and turns it into journal records. PUTCAR and ECHVAL append to
 * ECHOLN, ITMBEG and ITMEND mark the last item there, and replaceEchoedItem swaps that item for
 * another text. WRTLOG moves what is complete to the screen and to journalLines. The records wait
 * there until endJournalledCommand is told how the command ended, and writeJournalLines then puts
 * them on the journal's unit. Code that shortens ECHOLN has to move both marks with it.
 */
#include "cmdinput/journal_echo.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "cmdinput/input_state.h"
#include "cmdinput/token_reader.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/io_status.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

constexpr std::size_t longestRecord = 512;  // of a command, unless a single item is longer
// A word that nobody would ask for on the next line must find room behind the answer before it.
constexpr std::size_t roomForOption = 32;
std::size_t roomInRecord() {
  // An option may fill the record up to 512 characters; other items stop at 480.
  return QINSTATE.isOption ? longestRecord : longestRecord - roomForOption;
}
constexpr std::size_t longestComment = 80;

bool isSeparator(char c) { return c == ' ' || c == ','; }

// The first characters of the echo line as they can be typed again.
std::string echoedPart(int count) {
  std::string part = QINSTATE.ECHOLN.substr(0, count);
  // Each round removes one marker, so the search ends. A marker before a blank becomes a comma,
  // because the blank alone would not show that an answer was there; elsewhere the separator that
  // follows it is enough.
  for (std::size_t at; (at = part.find(emptyAnswer)) != part.npos;) {
    const bool endsWithBlank = at + 1 < part.size() && part[at + 1] == ' ';
    part.replace(at, 1, endsWithBlank ? "," : "");
  }
  return part;
}

std::string asComment(std::string_view text) { return "%% " + std::string(trimmedBoth(text)); }

// For the journal.
void record(std::string part) {
  InputState& in = QINSTATE;
  // While the journal is closed or suspended the part is dropped, though writeOut may still show
  // it.
  if (!in.JNLOPN || !in.JNLACT) return;
  if (in.isVoid) return writeToJournal(asComment(part));
  // An answer that begins the record must not be read as a comment or as a system command.
  const auto first = part.find_first_not_of(' ');
  if (first != std::string::npos && (part[first] == '%' || part[first] == '!')) {
    // "%X" becomes ", %X": the comma in front keeps the sign from being the first character of the
    // line.
    part.insert(first, ", ");
  }
  in.journalLines.push_back({" " + part, true});
}

// Shows and journals the first characters of the echo line and takes them off.
void writeOut(int count) {
  InputState& in = QINSTATE;
  const std::string part = echoedPart(count);
  in.ECHOLN.erase(0, count);
  in.ITMBEG = std::max(in.ITMBEG - count, 0);
  in.ITMEND -= count;
  if (!linesAreShownAsRead()) SHWLIN(part);
  // A part that endJournalledCommand has already recorded is shown here but not recorded a second
  // time.
  if (!std::exchange(in.isRecorded, false)) record(part);
}

void recordComments() {
  InputState& in = QINSTATE;
  for (const std::string& line : std::exchange(in.COMLIN, {})) {
    if (in.JNLOPN && in.JNLACT) writeToJournal(line);
  }
}

// Puts journalBegin in front of a command.
void addBegin(std::vector<JournalLine>& lines) {
  const auto first = std::ranges::find_if(lines, &JournalLine::isCommand);
  if (first == lines.end()) return;
  const auto last =
      std::find_if(lines.rbegin(), lines.rend(), std::mem_fn(&JournalLine::isCommand));
  const std::string begin = std::exchange(QINSTATE.journalBegin, "");
  // With journalBegin "GET", a command " GET 5" needs nothing in front. When its last line ends
  // with the abort string, the beginning is put in front even if the words are the same.
  const bool isSame = firstWord(trimmedBoth(first->text)) == firstWord(begin) &&
                      !last->text.ends_with(QINSTATE.ABTSTR);
  if (!begin.empty() && !isSame) lines.insert(first, {" " + begin, true});
}

// What was said between two answers has parted them. On one line they are over with a command that
// is refused when the journal runs again, and none of them is taken for a command.
void joinAnswers(std::vector<JournalLine>& lines) {
  // Such records stay on their own line, since the comma or the blank may stand for an empty
  // answer.
  const auto endsAnswer = [](const std::string& text) {  // with its line or comma: an empty one
    return isBlank(text) || text.ends_with(',') || trimmedBoth(text).starts_with(',');
  };
  std::vector<JournalLine> joined;
  std::size_t behindCommand = 0;
  for (JournalLine& line : lines) {
    // behindCommand is one past the last command record in joined. With " T A" and a comment there
    // it is 1 and the size is 2, so a following "B" is parted and joins the first record as " T A
    // B".
    const bool isParted = line.isCommand && behindCommand > 0 && behindCommand < joined.size();
    std::string* const before = isParted ? &joined[behindCommand - 1].text : nullptr;
    if (isParted && !endsAnswer(*before) && !endsAnswer(line.text) &&
        before->size() + line.text.size() < longestRecord) {
      before->append(" ").append(trimmedBoth(line.text));
      continue;
    }
    // A later record that reads like a command gets a comma in front, so that a replay takes it
    // for an answer.
    if (line.isCommand && behindCommand > 0 && beginsCommand(line.text)) line.text.insert(0, " ,");
    joined.push_back(std::move(line));
    if (joined.back().isCommand) behindCommand = joined.size();
  }
  lines = std::move(joined);
}

void writeJournalLines() {
  const int unit = QINSTATE.JNLUNI;
  // The waiting lines are taken out first: without an open journal they are dropped, not kept for
  // a later one.
  const std::vector<JournalLine> lines = std::exchange(QINSTATE.journalLines, {});
  if (lines.empty() || !QINSTATE.JNLOPN) return;
  int status = ioSuccess;
  // The first failure stops the writing. The flush brings out errors that buffered writes have not
  // yet reported.
  for (const JournalLine& line : lines)
    if (status == ioSuccess) status = writeLine(unit, line.text);
  if (status == ioSuccess) status = flushUnit(unit);
  if (status == ioSuccess) return;
  const std::string indent(5, ' ');
  SHWLIN(indent + "FAILED TO WRITE ON LOG FILE");
  std::string reason;
  IOSTXT(status, reason);
  SHWLIN(indent + reason);
  NOJNLF();
}

}  // namespace

// The line is stored without the command mark, so joinAnswers and addBegin treat it as a comment.
void writeToJournal(std::string_view line) {
  QINSTATE.journalLines.push_back({std::string(line)});
  if (QINSTATE.commandWord) writeJournalLines();  // no command runs
}

void PUTCAR(char C, int& QUOTES) {
  InputState& in = QINSTATE;
  const auto quotes = static_cast<std::size_t>(QUOTES);
  // Complete items are written out before the line gets too long. With none complete, the item is
  // left to grow beyond the limit.
  if (in.ECHOLN.size() + quotes >= roomInRecord() && in.ITMEND > 0) WRTLOG();
  // Pending quotes go into the echo line but not into ITEM, which holds the bare text.
  in.ECHOLN.append(quotes, '\'');
  QUOTES = 0;
  in.ECHOLN += C;
  in.ITEM += C;
}

void GETCAO(char& C, bool& INSIDE) {
  std::string& echo = QINSTATE.ECHOLN;
  const auto takeOff = [&] {
    if (!echo.empty()) echo.pop_back();
    C = echo.empty() ? ',' : echo.back();
  };
  // C becomes the character that is last after the removal, or a comma when nothing is left.
  takeOff();
  // In "GET 'AB' " the blank goes first and the closing quote appears. It is taken off as well,
  // INSIDE is set, and C is B.
  if (C == '\'' && !INSIDE) {
    INSIDE = true;
    takeOff();
  }
  if (C == '\'') {
    // Two quotes in a row stand for one within the text, so one is removed and INSIDE stays set.
    const bool doubled = echo.size() > 1 && echo[echo.size() - 2] == '\'';
    if (doubled) {
      echo.pop_back();
    } else {
      INSIDE = false;  // the quote that opens the text
    }
  }
  if (echo.empty()) INSIDE = false;
}

bool isQuoted(std::string_view text) {
  if (text.size() < 2 || text.front() != '\'' || text.back() != '\'') return false;
  text = text.substr(1, text.size() - 2);
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\'') continue;
    // 'IT''S' passes because the pair is skipped as one; 'IT'S' fails, as its inner quote has no
    // partner.
    if (i + 1 == text.size() || text[i + 1] != '\'') return false;
    ++i;
  }
  return true;
}

bool NEEDQT(std::string_view TEXT) {
  const std::string_view text = trimmedBoth(TEXT);
  return text.empty() || text.find("..") != std::string_view::npos ||
         text.find_first_of(" \t,;?$'") != std::string_view::npos;
}

std::string_view firstWord(std::string_view line) {
  return line.substr(0, line.find_first_of(" ,;"));
}

std::string asTyped(std::string_view text) {
  const std::string_view word = trimmedBoth(text);
  if (word.empty()) return "' '";
  // A text that is already quoted must be tested first, or its quotes would be doubled. IT'S
  // becomes 'IT''S'.
  if (isQuoted(word) || !NEEDQT(word)) return std::string(word);
  std::string quoted = "'";
  for (const char c : word) quoted.append(c == '\'' ? 2 : 1, c);
  return quoted + '\'';
}

void FULLOG(std::string_view WORD) { replaceEchoedItem(asTyped(WORD)); }

void quoteEchoedItem() {
  const std::string& item = QINSTATE.ITEM;
  // A quote from ITMBEG on means that the item was typed in quotes, and a second pair would become
  // part of it.
  if (isBlank(item) || QINSTATE.ECHOLN.find('\'', QINSTATE.ITMBEG) != std::string::npos) return;
  replaceEchoedItem("'" + item + "'");
}

void replaceEchoedItem(std::string_view text) {
  InputState& in = QINSTATE;
  const auto itemEnd = static_cast<std::size_t>(std::max(in.ITMEND, 0));
  auto begin = static_cast<std::size_t>(in.ITMBEG);
  while (begin < itemEnd && in.ECHOLN[begin] == ' ') ++begin;
  // Behind a comma a blank is added: "V 3,TW" with the full word THREE becomes "V 3, THREE".
  const bool afterComma = begin > 0 && in.ECHOLN[begin - 1] == ',';
  const std::string item = (afterComma ? " " : "") + std::string(text);
  // When ITMEND lies before begin the length is zero, and the text is inserted instead of
  // replacing something.
  in.ECHOLN.replace(begin, std::max(itemEnd, begin) - begin, item);
  in.ITMBEG = static_cast<int>(begin);
  in.ITMEND = static_cast<int>(begin + item.size());

  if (in.ECHOLN.size() > roomInRecord()) {
    // The items before go first, without the separator: it would stand for one more answer.
    auto before = begin;
    while (before > 0 && isSeparator(in.ECHOLN[before - 1])) --before;
    // writeOut takes the earlier items off and shifts both marks. A single item that is too long
    // has nothing before it and stays whole.
    if (before > 0) writeOut(static_cast<int>(before));
  }
}

void WRTLOG() {
  InputState& in = QINSTATE;
  if (in.ITMEND > 0) writeOut(in.ITMEND);
  // -1 says that nothing is complete, so a second call writes no part of the line again.
  in.ITMEND = -1;
  recordComments();
}

void endEchoedCommand() {
  InputState& in = QINSTATE;
  // What was typed behind the last complete item is cut off: "GET 5 X" with the mark behind 5
  // becomes "GET 5 ..".
  in.ECHOLN.resize(std::max(in.ITMEND, 0));
  if (in.ECHOLN.ends_with(in.ABTSTR)) return;
  if (!in.ECHOLN.empty()) in.ECHOLN += ' ';
  in.ECHOLN += in.ABTSTR;
  in.ITMBEG = in.ITMEND = static_cast<int>(in.ECHOLN.size());
}

void endJournalledCommand(CommandEnd end) {
  InputState& in = QINSTATE;
  // No record yet and no separator in the echo line: the command word had no answer, so a failure
  // is journalled as a comment.
  const bool isWordAlone = std::ranges::none_of(in.journalLines, &JournalLine::isCommand) &&
                           trimmedBoth(in.ECHOLN).find_first_of(" ,") == std::string_view::npos;
  const bool isUndone = end == CommandEnd::Undone || (end == CommandEnd::Failed && isWordAlone);
  if (end == CommandEnd::Failed && !isUndone) endEchoedCommand();
  // It is shown when all its messages have been.
  if (in.ITMEND > 0 && !std::exchange(in.isRecorded, true)) record(echoedPart(in.ITMEND));
  recordComments();
  // Joining needs the command marks, so it comes before an undone command loses them.
  joinAnswers(in.journalLines);
  if (isUndone) {
    for (JournalLine& line : in.journalLines)
      if (std::exchange(line.isCommand, false)) line.text = asComment(line.text);
  } else {
    addBegin(in.journalLines);
  }
  writeJournalLines();
}

void noteVoidAnswers(std::size_t firstLine) {
  std::vector<JournalLine>& lines = QINSTATE.journalLines;
  // Clearing the mark with the same step keeps a line that is already a comment from getting a
  // second "%%".
  for (std::size_t i = firstLine; i < lines.size(); ++i)
    if (std::exchange(lines[i].isCommand, false)) lines[i].text = asComment(lines[i].text);
  // Set around WRTLOG so that record turns the waiting part of the echo line into a comment too.
  QINSTATE.isVoid = true;
  WRTLOG();
  QINSTATE.isVoid = false;
}

void noteNothingDone() { QINSTATE.leftNoTrace = true; }

void LOGCOM(int KIND, std::string_view TEXT) {
  InputState& in = QINSTATE;
  if (!in.JNLOPN || !in.JNLACT) return;
  if (KIND == 0) {
    WRTLOG();
    // Asked again because WRTLOG can fail to write and give up the journal.
    if (in.JNLOPN) writeToJournal(trimmed(TEXT));
  } else if (KIND == 1 || KIND == 2) {
    const std::string line = (KIND == 1 ? "%  " : "%% ") + std::string(TEXT);
    // The 80 characters include the prefix, which leaves 77 for the text.
    in.COMLIN.emplace_back(trimmed(std::string_view(line).substr(0, longestComment)));
  }
}

void ECHVAL(std::string_view TEXT) {
  InputState& in = QINSTATE;
  in.ITMBEG = static_cast<int>(in.ECHOLN.size());
  std::string_view word = trimmedBoth(TEXT);
  word = word.substr(0, word.find(' '));
  if (word.empty()) return;
  int quotes = 0;
  // The blank goes in behind ITMBEG, so the item includes its separator; replaceEchoedItem skips
  // it.
  PUTCAR(' ', quotes);
  for (const char c : asTyped(word)) PUTCAR(c, quotes);
  in.ITMEND = static_cast<int>(in.ECHOLN.size());
}

void SETJNL(int UNIT) {
  QINSTATE.JNLOPN = true;
  QINSTATE.JNLUNI = UNIT;
  // Recording waits for JNLON, even when an earlier journal was active.
  QINSTATE.JNLACT = false;
}

void JNLON() { QINSTATE.JNLACT = true; }

void JNLOFF() { QINSTATE.JNLACT = false; }

void NOJNLF() {
  QINSTATE.JNLOPN = QINSTATE.JNLACT = false;
  QINSTATE.JNLUNI = -1;
  // Lines that still wait belong to the journal that is gone and must not reach the next one.
  QINSTATE.journalLines.clear();
}

}  // namespace quandel
