#include "cmdinput/token_reader.h"

#include <algorithm>
#include <utility>

#include "cmdinput/choices.h"
#include "cmdinput/command_window.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "foundation/system/other_programs.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/named_values.h"
#include "platform/interrupt.h"
#include "platform/io_status.h"
#include "platform/letters.h"
#include "platform/record_files.h"
#include "platform/terminal.h"

namespace quandel {

namespace {

bool isStandardInput(int unit) { return unit == 5 && unitFileName(unit).empty(); }

char firstCharacter(std::string_view line) {
  const auto first = line.find_first_not_of(' ');
  return first == std::string_view::npos ? ' ' : line[first];
}

// "%%" comments are for readers of the file alone; "%" comments also go into the journal.
void keepComment(std::string_view line) {
  WRTLOG();
  if (line.substr(line.find('%')).starts_with("%%")) return;
  if (QINSTATE.JNLOPN) {
    writeToJournal(" " + std::string(line.substr(line.starts_with(' ') ? 1 : 0)));
  }
  if (linesAreShownAsRead()) SHWLIN(line);
}

// The present command begins with this line, or goes on with it.
void keepCommandLine(bool fromFile) {
  InputState& in = QINSTATE;
  if (in.commandWord) {
    in.commandLines.clear();
    in.commandFromFile = fromFile;
  }
  in.commandLines.push_back(in.INPLIN);
}

// Whether it succeeded, or somebody at the keyboard has seen that it did not.
bool runSystemCommand(bool fromFile) {
  const std::string_view line = QINSTATE.INPLIN;
  const std::string_view command = line.substr(line.find('!') + 1);
  const int status = isBlank(command) ? 0 : RunCommandF(command);
  const std::string_view word = trimmedBoth(command);
  if ((word == "cd" || word.starts_with("cd ")) && word.find_first_of(";&|") == word.npos)
    say(asNews, "NOTE: \"!\" CHANGES NO FOLDER: THE COMMANDS BEHIND IT WORK WHERE THE RUN BEGAN.");
  // A typed command has the Ctrl-C pressed meanwhile to itself.
  if (!fromFile && inputIsTerminal()) (void)takeInterrupt();
  if (status == 0) return true;
  keepCommandLine(fromFile);
  if (!commandIsUnattended()) return true;
  showRefusal("   THE COMMAND OF THE OPERATING SYSTEM ENDED WITH STATUS " + std::to_string(status));
  return false;
}

// The input is over: a command that waits for an answer ends without it.
void leaveUnanswered(std::string_view question) {
  if (QINSTATE.commandWord) return;
  refuseMissingAnswer(question);
  noteRefusal();
}

// Reads on until a line holds a command or answers; it ends up in INPLIN.
void readAnswers(std::string_view prompt) {
  InputState& in = QINSTATE;
  in.FRCFLG = false;
  // The user did not see a question yet.
  if (!in.commandWord && breakOffCommand()) {
    in.INPLIN = in.ABTSTR;
    return;
  }
  for (int failures = 0; failures < in.NTRIES;) {
    promptFor(in.CURUNI, prompt);
    bool ended = false;
    const int status = RDLINE(in.CURUNI, in.INPLIN, ended);
    const bool fromFile = !CMDINT();
    if (status == lineDropped && in.commandWord) continue;
    if (status == lineDropped) {  // Ctrl-C at a question ends its command
      in.INPLIN = in.ABTSTR;
      return;
    }
    if (ended) tellLeftOutLines();
    if (ended && !fromFile) {
      SHWLIN("* TERMINATED BY END-OF-FILE OR CONTROL-Z");
      break;
    }
    if (ended) {
      SHWLIN("END OF COMMAND INPUT FILE");
      if (in.commandWord) (void)closeUnit(in.CURUNI);  // it was only read, and has no more
      if (in.commandWord && returnToOuterFile()) return in.INPLIN.clear();
      // The rest of the command does not stand in the outer file.
      if (!in.outerFiles.empty() && !mayAnswerAgain(in.TRMUNI)) {
        in.INPLIN = in.ABTSTR;
        return leaveUnanswered(prompt);
      }
      in.outerFiles.empty() ? CIFEND() : stopCommandFile();
      if (!FRCEXT(" ")) continue;
      SHWLIN("PROGRAM EXIT REQUESTED FROM COMMAND LINE");
      // Within a command "EXIT" would be taken as an answer: that command ends first.
      in.INPLIN = in.commandWord ? "EXIT" : in.ABTSTR;
      leaveUnanswered(prompt);
      return;
    }
    if (status != ioSuccess) {
      IOSTXT(status, in.MSGTXT);
      showRefusal(in.MSGTXT);
      ++failures;
      if (fromFile) {
        showRefusal("    FILE NAME = " + unitFileName(in.CURUNI));
        in.commandFromFile = true;
        noteRefusal();
      }
      stopCommandFile();
      continue;
    }
    if (in.commandWord && in.leftOut.kindOf != nullptr) {
      const LineKind kind = sortOut(in.INPLIN);
      if (kind == LineKind::Command) return in.INPLIN.clear();  // it counts as one (SETCIF)
      if (kind == LineKind::NoCommand) continue;
    }
    const char first = firstCharacter(in.INPLIN);
    if (first == '%') {
      keepComment(in.INPLIN);
    } else if (first == '!' && !in.commandWord && answersAreFixed()) {
      in.nextLines.push_back(in.INPLIN);  // for what the command makes, which may lack answers
    } else if (first == '!') {
      // Like any command that failed it is over, and the next one is asked for.
      if (!runSystemCommand(fromFile) && in.commandWord) return in.INPLIN.clear();
    } else {
      if (linesAreShownAsRead()) SHWLIN(in.INPLIN);
      keepCommandLine(fromFile);
      if (in.commandWord || !answersAreFixed() || !beginsCommand(in.INPLIN)) return;
      in.INPLIN = in.ABTSTR;
      leaveUnanswered(prompt);
      if (mayAnswerAgain(in.TRMUNI)) stopCommandFile();
      return;
    }
  }
  in.INPLIN = in.ABTSTR;
  in.FRCFLG = true;
  leaveUnanswered(prompt);
}

// "../" ends the command as ".." does, and hardly anybody means that.
void refusePath() {
  showRefusal("   ?../?  ENDS THE COMMAND. GIVE A PATH THAT BEGINS SO IN QUOTES: '../'");
  noteRefusal();
}

// "$" ends the command, too. In a name, such as a variable of the shell, hardly anybody means that.
void refuseName(std::string_view line, std::size_t signAt) {
  const std::size_t begin = line.find_last_of(" ,;", signAt) + 1;
  const std::string name(line.substr(begin, line.find_first_of(" ,;", signAt) - begin));
  if (name.size() < 2) return;
  showRefusal("   ?" + name + "?  \"$\" ENDS THE COMMAND. GIVE NAMES THAT HAVE IT IN QUOTES");
  noteRefusal();
}

}  // namespace

bool beginsCommand(std::string_view line) {
  const std::string_view text = trimmedBoth(line), word = firstWord(text);
  return word == "OPEN" || word == "SET" || word == "EXIT" || (word == "READ" && text != word);
}

void ECHLIN(int UNIT, std::string_view TEXT) { (void)writePrompt(UNIT, " " + std::string(TEXT)); }

void SHWLIN(std::string_view TEXT) {
  std::string room;
  OUTLIN(-1, -1, lineText(TEXT, room));
  OUTLIN(0, -1, " ");
}

void showRefusal(std::string_view text) {
  noteFailedCommand();
  const MessageMeaning before = std::exchange(MSGCOM.beingWritten, asError);
  SHWLIN(text);
  MSGCOM.beingWritten = before;
}

void refuseMissingAnswer(std::string_view question) {
  if (commandIsUnattended()) showRefusal("   NO ANSWER TO: " + std::string(trimmedBoth(question)));
}

bool keyboardAnswers(int inputUnit) {
  return isStandardInput(inputUnit) && inputIsTerminal() && !BATMOD();
}

bool userAnswers(int inputUnit) { return keyboardAnswers(inputUnit) || windowAnswers(inputUnit); }

bool linesAreShownAsRead() {
  const int unit = QINSTATE.CURUNI;
  return !CMDINT() || (isStandardInput(unit) && !userAnswers(unit));
}

bool mayAnswerAgain(int inputUnit) {
  return userAnswers(inputUnit) || (!BATMOD() && !isStandardInput(inputUnit));
}

bool answersAreFixed() { return !CMDINT() || !mayAnswerAgain(QINSTATE.TRMUNI); }

void promptFor(int inputUnit, std::string_view text) {
  openCommandWindow(inputUnit);
  // Whoever answers has been told all that was said before.
  if (userAnswers(inputUnit)) tellRepeatedMessages();
  const int log = QINSTATE.OUTUNI;
  if (!unitFileName(log).empty()) ECHLIN(log, text);
  if (keyboardAnswers(inputUnit)) {
    promptOnTerminal(" " + std::string(text) + (text.ends_with(' ') ? "" : " "));
  }
}

namespace {

// As it stands in the unit.
int readNewLine(int unit, std::string& line, bool& endOfInput) {
  endOfInput = false;
  if (!isStandardInput(unit)) {
    const int status = readLine(unit, line);
    endOfInput = status == ioEndOfFile;
    return endOfInput ? ioSuccess : status;
  }
  const bool nobodyAnswers = BATMOD() && (inputIsTerminal() || QINSTATE.endsWithFile);
  bool interrupted = false;
  if (!nobodyAnswers) {
    QINSTATE.terminalWasRead = true;
    if (readFromTerminal(line, interrupted)) return ioSuccess;
    if (interrupted && inputIsTerminal()) return lineDropped;
  }
  if (interrupted && commandIsUnattended()) noteFailure();  // a pipe's lines can't be typed again
  if (nobodyAnswers && !QINSTATE.endsWithFile) {
    showRefusal("NO COMMANDS: IN BATCH MODE THEY COME FROM A COMMAND FILE OR A PIPE.");
  }
  if (keyboardAnswers(unit)) promptOnTerminal("\n");
  endOfInput = true;
  return ioSuccess;
}

// Small letters are taken for capitals, but for those that TXTCAS keeps.
void prepareLine(std::string& line) {
  if (CASEOPTIONS.CASPRM == CaseOptions::inCapitals) line = upperCase(line);
  std::ranges::replace(line, '\t', ' ');
  line.resize(trimmed(line).size());
}

}  // namespace

void readLineAgain() { QINSTATE.nextLines.push_back(QINSTATE.typedLine); }

int readAnswer(int unit, std::string& line, bool& endOfInput) {
  const int answer = GRCMDW(unit, line);
  endOfInput = answer == -1;
  if (answer != 0) {
    showAnswerOnTerminal(endOfInput ? "" : line);
    return ioSuccess;
  }
  // Started from a menu the window has no terminal that would notice the abort key.
  if (CMDWINSTATE.active && !inputIsTerminal() && takeInterrupt()) return lineDropped;
  return readNewLine(unit, line, endOfInput);
}

int RDLINE(int UNIT, std::string& LINE, bool& ENDOFINPUT) {
  std::deque<std::string>& next = QINSTATE.nextLines;
  if (QINSTATE.commandWord && !next.empty()) {
    ENDOFINPUT = false;
    LINE = next.front();
    next.pop_front();
  } else {
    const int status = readAnswer(UNIT, LINE, ENDOFINPUT);
    if (status != ioSuccess || ENDOFINPUT) return status;
  }
  if (LINE.starts_with(byteOrderMark)) LINE.erase(0, byteOrderMark.size());
  if (firstCharacter(LINE) == '!') return ioSuccess;
  QINSTATE.typedLine = LINE;
  prepareLine(LINE);
  return ioSuccess;
}

void GETCAI(char& C, int& QUOTES, bool& INSIDE) {
  InputState& in = QINSTATE;
  const std::string& line = in.INPLIN;
  const auto at = [&] { return static_cast<std::size_t>(in.LINPOS); };
  // The end of the line ends an item like a comma, and closes an open quote.
  const auto take = [&] {
    if (at() < line.size()) {
      C = line[at()];
      const char typed = at() < in.typedLine.size() ? in.typedLine[at()] : C;
      if (CASEOPTIONS.CASOPT != CaseOptions::inCapitals && upperCase({&typed, 1}).front() == C)
        C = typed;
      ++in.LINPOS;
      return true;
    }
    in.lineUsedUp = true;
    C = ',';
    if (INSIDE) ++QUOTES;
    INSIDE = false;
    return false;
  };

  if (!take()) return;
  if (C == '\'' && !INSIDE) {
    ++QUOTES;
    INSIDE = true;
    if (!take()) return;
  }
  if (INSIDE) {
    if (C != '\'') return;
    ++QUOTES;
    if (at() < line.size() && line[at()] == '\'') {  // doubled: one quote of the text
      ++in.LINPOS;
      return;
    }
    INSIDE = false;
    if (!take()) return;
  }

  const auto skipBlanks = [&] {
    while (at() < line.size() && line[at()] == ' ') ++in.LINPOS;
  };
  if (C == ' ') {
    skipBlanks();
    if (at() >= line.size() || line[at()] == ',' || line[at()] == in.DEFCHR) take();
  }
  if (C == ',') skipBlanks();
}

namespace {

// The letters of folders tell which one is meant; a new file has capitals.
void endInCapitals(std::string& text, std::size_t begin) {
  const std::size_t behindFolder = text.find_last_of("/\\") + 1;  // 0 without one
  begin = std::min(std::max(begin, behindFolder), text.size());
  text.replace(begin, text.npos, upperCase(text.substr(begin)));
}

// What TXTKEP asks for holds for one item.
struct LettersOfItem {
  ~LettersOfItem() {
    if (CASEOPTIONS.CASOPT == CaseOptions::inTypedFolder) {
      endInCapitals(QINSTATE.ITEM, 0);
      endInCapitals(QINSTATE.ECHOLN, QINSTATE.ITMBEG);
    }
    CASEOPTIONS.CASOPT = CASEOPTIONS.CASPRM;
  }
};

}  // namespace

void GETPAR(std::string_view PROMPT, bool& HELP) {
  InputState& in = QINSTATE;
  const LettersOfItem letters;
  HELP = false;
  if (!in.RDSTAT || !in.RDPERM) {
    MSGPUT(PROMPT);
    MSGPUT("NOT CALLED TRMNAT OR NXTCOM.");
    MSGSYSERR("GETPAR");
  }
  if (!in.COMLIN.empty()) WRTLOG();
  in.RDPERM = false;
  in.GETDON = true;

  char c = in.SEPCHR;
  int quotes = 0;
  bool inside = false;
  if (in.LINMOD == 2) {
    in.lineUsedUp = true;
  } else if (in.LINMOD == 1) {
    WRTLOG();
    do {
      GETCAI(c, quotes, inside);
    } while (!in.lineUsedUp && (inside || c != in.DEFCHR));
    quotes = 0;
    if (!in.lineUsedUp) GETCAI(c, quotes, inside);
  }

  bool separated = true;
  if (in.lineUsedUp) {
    readAnswers(PROMPT);
    const std::string_view unquoted = std::string_view(in.INPLIN).substr(0, in.INPLIN.find('\''));
    if (const auto at = unquoted.find(in.ABTCHR); at != unquoted.npos) {
      refuseName(unquoted, at);
      in.INPLIN = in.ABTSTR;
    }
    in.LINPOS = 0;
    in.lineUsedUp = false;
    quotes = 0;
    inside = false;
    GETCAI(c, quotes, inside);
    const bool comma = !inside && quotes == 0 && (c == ',' || c == in.DEFCHR);
    separated = comma || !in.ECHOLN.empty();
    in.SEPCHR = comma || in.ECHOLN.ends_with(',') ? ',' : ' ';
  }
  // Quotes waiting in front of a separator are an empty text, an answer like any other.
  if (!inside && quotes == 0 && (c == ' ' || c == ',')) {
    in.SEPCHR = c;
    GETCAI(c, quotes, inside);
  }
  if (separated) {
    int none = 0;
    PUTCAR(in.SEPCHR, none);
  }
  in.ITEM.clear();
  in.ITMBEG = static_cast<int>(in.ECHOLN.size());

  const auto complete = [&] { in.ITMEND = static_cast<int>(in.ECHOLN.size()); };
  std::size_t abortSigns = 0;  // unquoted characters of ABTSTR that begin the item
  while (inside || (c != ' ' && c != ',' && c != in.DEFCHR)) {
    const bool help = !inside && c == '?';
    if (!inside && abortSigns == in.ITEM.size() && c == in.ABTSTR[abortSigns]) ++abortSigns;
    PUTCAR(c, quotes);
    if (abortSigns == in.ABTSTR.size()) {
      in.RDSTAT = false;
      complete();
      GETCAI(c, quotes, inside);
      if (c == '/' || c == '\\') refusePath();
      return;
    }
    if (help) {
      HELP = true;
      return complete();
    }
    GETCAI(c, quotes, inside);
  }

  in.ECHOLN.append(quotes, '\'');
  complete();
  if (in.ITEM.empty()) in.ITEM = " ";
  in.SEPCHR = c;
  if (c == in.DEFCHR) {  // it ends the next request too
    in.SEPCHR = ',';
    --in.LINPOS;
  }
  // A "$" is an ordinary character behind a quoted text, but not when the journal's line begins
  // here.
  const std::string_view typed = std::string_view(in.ECHOLN).substr(in.ITMBEG);
  if (typed.substr(0, typed.find('\'')).find(in.ABTCHR) != std::string_view::npos) FULLOG(in.ITEM);
}

}  // namespace quandel
