// Writing a finished message with its level, and the ways in which the program ends on an error.
#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/letters.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

// What has been shown and withheld since the last tellRepeatedMessages, which takes it all and
// starts anew.
RepeatedMessages REPEATEDMESSAGES;

namespace {

constexpr int highestLevel = 10;
// One above every level a message can have, so that MSGSYSERR recognises its own report in
// beingWritten.
constexpr int fatalLevel = highestLevel + 1;
constexpr int toJournal = 2;  // as "%% " comments
constexpr int notToJournal = -1;
constexpr int helpBox = 110;

int journalFlag(int level) {
  // An ECHOLEVEL of -1 echoes every level; otherwise the message must have at least that level.
  const bool echoed = MSGCOM.ECHOON != 0 && (MSGCOM.ECHOLEVEL == -1 || MSGCOM.ECHOLEVEL <= level);
  return echoed ? toJournal : notToJournal;
}

// The text of a buffer line as it is written: at least one character.
std::string shownLine(int number) {
  // lineText may hand back a view into line or into room, so both have to live until the result is
  // copied.
  std::string room;
  const std::string line = MSGCOM.line(number);
  return line.empty() ? " " : std::string(lineText(line, room));
}

std::string columnsOf(char character, int count) {
  // A negative count has to become 0 first: as an unsigned size it would ask for a huge string.
  return std::string(std::max(count, 0), character);
}

// With the limits from MELDIN, 4 and 2, levels 0 and 1 give class 0, 2 and 3 give 1, and higher
// ones 2.
int classOf(int level) { return level >= MSGCOM.IERR ? 2 : level >= MSGCOM.IWAR ? 1 : 0; }

std::vector<std::string> shownLines() {
  std::vector<std::string> lines;
  for (int number = 1; number <= MSGCOM.NLINES; ++number) lines.push_back(shownLine(number));
  return lines;
}

// Standard output is no log: it has shown every line already.
bool isLogOpen() {
  return MSGCOM.LUNIT > 0 && unitIsOpen(MSGCOM.LUNIT) && !isStandardOutput(MSGCOM.LUNIT);
}

// Gives each line to the writer: the first one with the stars of the message's level.
void withMargin(int level, std::span<const std::string> lines, const auto& write) {
  // With 3 star columns, level 1 gives "  * ". Later lines get blanks of the same width, so that
  // the texts stay aligned.
  std::string margin = columnsOf(' ', MSGCOM.NSTARS - level) + columnsOf('*', level) + " ";
  for (const std::string& line : lines) {
    write(margin + line);
    margin.assign(static_cast<std::size_t>(MSGCOM.NSTARS) + 1, ' ');
  }
}

// Whether the buffer has broken a line behind this part of it.
bool goesOn(std::span<const std::string> lines, std::size_t part) {
  return part + 1 < lines.size() && std::ssize(lines[part]) == MessageBuffer::lineLength &&
         lines[part].ends_with(" &") && lines[part + 1].starts_with("& ");
}

void show(MessageMeaning meaning, int journal, int messageClass,
          std::span<const std::string> lines) {
  // Tells the receiver of OUTLIN what the lines belong to; it has to be reset to -1 once the
  // closing call is done.
  MSGCOM.beingWritten = meaning;
  std::size_t part = 0;
  withMargin(meaning.level, lines, [&](const std::string& line) {
    MSGCOM.wholeLine.reset();
    // The first part of a broken line carries the whole text and the following parts carry an
    // empty one, so a receiver can tell a continuation from an ordinary line, which has none.
    if (part > 0 && goesOn(lines, part - 1)) {
      MSGCOM.wholeLine = "";
    } else if (goesOn(lines, part)) {
      MSGCOM.wholeLine = line;
      for (std::size_t next = part; goesOn(lines, next); ++next) {
        // Drops the " &" at the end and appends the next part without its "& ". 81 characters
        // stored as 78 and 3 become one piece again behind the margin.
        MSGCOM.wholeLine->resize(MSGCOM.wholeLine->size() - 2);
        MSGCOM.wholeLine->append(lines[next + 1], 2);
      }
    }
    ++part;
    OUTLIN(-1, journal, line);
  });
  MSGCOM.wholeLine.reset();
  OUTLIN(messageClass, journal, " ");
  MSGCOM.beingWritten = -1;
}

// Whether the like of the message in the buffer was shown often enough.
bool isRepeated(MessageMeaning meaning, std::span<const std::string> lines) {
  if (meaning.level == asText) return false;
  // An error is no repetition of warnings that begin like it.
  const std::size_t kind = MSGCOM.kind + static_cast<std::size_t>(meaning.level);
  const int count = ++REPEATEDMESSAGES.counts[kind];
  // Only the first message withheld, the 11th, is kept as the example for tellRepeatedMessages.
  // The flag is changed in a local copy, so the caller still sees its own.
  if (count == RepeatedMessages::mostShown + 1) {
    meaning.isFailure = false;  // how often it was repeated tells of no further one
    REPEATEDMESSAGES.suppressed.push_back({kind, meaning, {lines.begin(), lines.end()}});
  }
  return count > RepeatedMessages::mostShown;
}

// Saves what can be saved and ends the program. A fatal error while files are being saved starts no
// second wind-up; one while that is reported ends the program at once.
[[noreturn]] void endAfterFatalError() {
  // The count goes up before WINDUP, because an error in there comes back to this function: with 2
  // it sets the stop flag and winds up once more, with 3 it goes straight to STOPRG.
  ++MSGCOM.fatalExits;
  if (MSGCOM.fatalExits == 2) SETSTP();
  if (MSGCOM.fatalExits <= 2) {
    WINDUP();
    WALK();
  }
  STOPRG(1);
}

}  // namespace

void MELDIN(int LUNIT, int& NSTARS, int& MSTARU) {
  // MSTARU is settled first, since NSTARS is then measured against it: 3 and 20 become 10 and 10.
  // A negative MSTARU becomes 0 without a report.
  if (MSTARU > highestLevel) {
    reportMisuse("MELDIN", "MSTARU TOO LARGE. MAX VALUE USED:", highestLevel);
    MSTARU = highestLevel;
  }
  MSTARU = std::max(MSTARU, 0);
  if (NSTARS < MSTARU) {
    reportMisuse("MELDIN", "NSTARS AND MSTARU INCOMPATIBLE. USING NSTARS:", MSTARU);
    NSTARS = MSTARU;
  }
  MSGCOM.LUNIT = LUNIT;
  MSGJNLSET(0, 0);
  MSGCLEAR();
  MSGCOM.NSTARS = NSTARS;
  MSGCOM.MSTARU = MSTARU;
  MSGCOM.DEFLEVEL = 0;
  MSGLVL("RESET", 0);
  MSGSEV(4, 2);
  MSGICK(0);
}

// 0 marks the library as started; any other code only checks that it was, and ends the program if
// not.
void MSGICK(int ICODE) {
  if (ICODE == 0) {
    MSGCOM.initialised = true;
  } else if (!MSGCOM.initialised) {
    MSGILLUSE("MSGICK", "MELDIN HAS NOT BEEN INITIALISED", 0);
  }
}

void MSGJNLSET(int ON, int LEVEL) {
  MSGCOM.ECHOON = ON;
  MSGCOM.ECHOLEVEL = LEVEL;
}

void MSGSEV(int IERR, int IWAR) {
  // A refused pair changes neither limit.
  if (IWAR >= IERR) return reportMisuse("MSGSEV", "CALL IGNORED: IWAR MUST BE < IERR. IERR:", IERR);
  MSGCOM.IERR = IERR;
  MSGCOM.IWAR = IWAR;
}

void MSGLVL(std::string_view OPTION, int LEVEL) {
  const std::string_view option = trimmed(OPTION);
  // Also keeps the loops within the levels in use. A negative LEVEL runs through none of them.
  const int last = std::min(LEVEL, MSGCOM.MSTARU);  // no message has a higher level
  if (option == "OFF") {
    // These are counters, not switches: two calls with OFF need two with ON before the level is
    // written again.
    for (int level = 0; level <= last; ++level) ++MSGCOM.LEVELOFF[level];
  } else if (option == "ON") {
    for (int level = 0; level <= last; ++level) {
      int& counter = MSGCOM.LEVELOFF[level];
      if (counter == 0) return reportMisuse("MSGLVL", "ILLEGAL \"ON: CALL. LEVEL=", LEVEL);
      --counter;
    }
  } else if (option == "RESET") {
    MSGCOM.LEVELOFF.fill(0);
  } else {
    MSGILLUSE("MSGLVL", ("ILLEGAL VALUE OF OPTION = " + std::string(option)).substr(0, 79), 0);
  }
}

// 0 to 98 are levels, and from 100 on the same levels with a box. -1 and 99 take the default
// level, without and with a box. Any other negative value but -100 is reported and then treated
// like -1.
void MSGUSE(int ISEV) {
  constexpr int helpText = -100;
  constexpr int withBox = 100;
  if (ISEV == helpText) return writeMessage(asText, helpBox);

  int level = MSGCOM.DEFLEVEL;
  if (ISEV < -1) {
    reportMisuse("MSGUSE", "ILLEGAL VALUE OF ISEV=", ISEV);
  } else if (ISEV >= 100) {
    level = ISEV - 100;
  } else if (ISEV != -1 && ISEV != 99) {
    level = ISEV;
  }
  writeMessage(level, ISEV >= 99 ? withBox : 0);
}

void writeMessage(MessageMeaning meaning, int box) {
  // Added before any return, so that a loss counts even if its message is switched off, withheld
  // or empty.
  LossMark::told_ += meaning.lost;
  // Must come before LEVELOFF is read, since the level is the index.
  meaning.level = std::min(meaning.level, MSGCOM.MSTARU);
  const bool isOff = MSGCOM.LEVELOFF[meaning.level] > 0;
  // A level that is off hides a plain failure, but not one that lost something.
  if (meaning.isFailure && (meaning.lost > 0 || !isOff)) noteFailedCommand();
  if (isOff) return MSGCLEAR();
  if (MSGCOM.NLINES == 0) return;

  const std::vector<std::string> lines = shownLines();
  if (isRepeated(meaning, lines)) {
    // A withheld message still goes to the log with its stars, unless no log is open.
    withMargin(meaning.level, lines, MSGLST);
    return MSGCLEAR();
  }

  const bool isHelp = box == helpBox;
  const int journal = isHelp ? notToJournal : journalFlag(meaning.level);
  show(meaning, journal, isHelp ? helpBox : classOf(meaning.level) + box, lines);
  MSGCLEAR();
}

// A short way for one plain line that needs no buffer. It applies only if the buffer is empty,
// level 0 is on, the text fits in one line and lineText would leave it unchanged. On false nothing
// has been written, and the caller has to take the usual way.
bool showPlainLine(MessageMeaning meaning, std::string_view text) {
  std::string room;
  text = trimmed(text);
  const bool isPlain = meaning.level == asText && !meaning.isFailure && meaning.lost == 0 &&
                       MSGCOM.initialised && MSGCOM.NLINES == 0 && MSGCOM.LEVELOFF[asText] == 0 &&
                       !text.empty() && text.size() <= MessageBuffer::lineLength &&
                       lineText(text, room).data() == text.data();
  if (!isPlain) return false;
  MSGCLEAR();
  const int journal = journalFlag(asText);
  std::string line(static_cast<std::size_t>(MSGCOM.NSTARS) + 1, ' ');
  MSGCOM.beingWritten = meaning;
  MSGCOM.wholeLine.reset();
  OUTLIN(-1, journal, line.append(text));
  OUTLIN(classOf(asText), journal, " ");
  MSGCOM.beingWritten = -1;
  return true;
}

void tellRepeatedMessages() {
  // Taken over before anything is written: if the writing ends in MSGSYSERR, which calls this
  // again, nothing is told twice. The lines go to show directly, so they count neither as
  // repetitions nor as losses.
  const RepeatedMessages told = std::exchange(REPEATEDMESSAGES, {});
  for (const RepeatedMessages::Suppressed& message : told.suppressed) {
    std::vector<std::string> lines = {
        std::to_string(told.counts.at(message.kind) - RepeatedMessages::mostShown) +
        " MORE MESSAGES LIKE THIS ONE" + (isLogOpen() ? ", ALL IN THE MESSAGE LOG:" : ":")};
    lines.insert(lines.end(), message.lines.begin(), message.lines.end());
    const int level = message.meaning.level;
    show(message.meaning, journalFlag(level), classOf(level), lines);
  }
}

void MSGILLUSE(std::string_view NAME, std::string_view TEXT, int IVALUE) {
  // This name only disarms the abort for the next call, which arms it again. reportMisuse relies
  // on the two calls following each other directly.
  if (trimmed(NAME) == "NO ABORT") {
    MSGCOM.abortArmed = false;
    return;
  }
  const bool fatal = MSGCOM.abortArmed;
  MSGCOM.abortArmed = true;

  const std::string indent(6, ' ');
  std::vector<std::string> report = {"***** ILLEGAL USE OF \"MELDIN\" MODULE *****",
                                     indent + "SUBROUTINE: " + std::string(NAME),
                                     indent + std::string(TEXT) + " " + integerColumns(IVALUE, 8)};
  report.push_back(
      indent + (MSGCOM.NLINES > 0 ? "CONTENTS OF MESSAGE BUFFER:" : "MESSAGE BUFFER IS EMPTY."));
  for (int number = 1; number <= MSGCOM.NLINES; ++number) {
    report.push_back(indent + shownLine(number));
  }
  report.push_back(" ");
  for (const std::string& line : report) {
    if (fatal) {
      reportFatally(line);
    } else {
      (void)writeLine(STDUNITS.output, line);  // the report of a slip stops nothing
    }
  }
  if (fatal) endAfterFatalError();
}

void reportMisuse(std::string_view routine, std::string_view text, int value) {
  MSGILLUSE("NO ABORT", " ", 0);
  MSGILLUSE(routine, text, value);
}

void MSGSYSERR(std::string_view NAME) {
  // Reached when the report below fails and calls this function again; another attempt would fail
  // in the same way.
  if (MSGCOM.beingWritten.level == fatalLevel) endAfterFatalError();  // writing the report failed
  tellRepeatedMessages();
  const int journal = journalFlag(MSGCOM.NSTARS);
  const std::string stars = columnsOf('*', MSGCOM.NSTARS);
  // Has to follow tellRepeatedMessages, which leaves beingWritten at -1.
  MSGCOM.beingWritten = fatalLevel;
  OUTLIN(-1, journal, stars + " SYSTEM ERROR IN ROUTINE: " + std::string(NAME) + " " + stars);
  for (const std::string& line : shownLines()) {
    OUTLIN(-1, journal, columnsOf(' ', MSGCOM.NSTARS + 1) + line);
  }
  OUTLIN(-1, journal, " ");
  OUTLIN(102, journal, " ");
  MSGCOM.beingWritten = -1;
  // Messages written during the wind-up then start with an empty buffer.
  MSGCLEAR();
  endAfterFatalError();
}

void MSGLST(std::string_view TEXT) {
  if (!isLogOpen()) return;

  std::string_view rest = trimmed(TEXT);
  // Runs at least once, so a blank text still gives a record.
  do {
    const auto end = std::min(rest.find('\n'), rest.size());
    // One blank of carriage control in front; an empty piece is that blank alone.
    (void)writeLine(MSGCOM.LUNIT, std::string(" ").append(rest, 0, end));
    // The last piece has no line end behind it, so end + 1 would go past the text.
    rest.remove_prefix(std::min(end + 1, rest.size()));
  } while (!rest.empty());
}

void MELDINID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "MELDIN";
  TITLE = "Message and simple error handling";
  VERSION = "6.1-07";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

}  // namespace quandel
