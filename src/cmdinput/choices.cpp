#include "cmdinput/choices.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "cmdinput/command_window.h"
#include "cmdinput/help.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/system/arguments.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/number_editing.h"
#include "platform/terminal.h"

namespace quandel {

namespace {

constexpr std::size_t mostCommands = 50;

std::string indented(int blanks, std::string_view text) {
  return std::string(blanks, ' ').append(text);
}

// How a typed word runs along an alternative; each hyphen of the word goes on behind the next
// hyphen of the alternative.
struct Comparison {
  bool fits = false;
  bool skipped = false;  // a part of the alternative was left out
};

Comparison compare(std::string_view item, std::string_view alternative) {
  Comparison result;
  std::size_t i = 0, a = 0;
  while (i < item.size() && a < alternative.size()) {
    if (UPCHAR(item[i]) != UPCHAR(alternative[a])) {
      const auto next = alternative.find_first_of("- ", a);
      if (item[i] != '-' || next == std::string_view::npos || alternative[next] == ' ') return {};
      a = next;
      result.skipped = true;
    }
    ++i;
    ++a;
  }
  result.fits = true;
  return result;
}

// Commands from a file are counted; when the count is used up the user is asked before each further
// one whether it shall come from the file.
void countCommand(std::string_view prompt) {
  InputState& in = QINSTATE;
  while (in.CMDCNT == 0 && returnToOuterFile()) {
  }
  in.CMDCNT = std::max(in.CMDCNT - 1, 0);
  // In batch mode nobody answers: the file goes on.
  if (in.CMDCNT > 0 || !in.outerFiles.empty() || BATMOD()) return;

  enum Answer { interactive = 1, nextFromFile = 2 };
  const Words answers = {"INTERACTIVE-INPUT", "DO-NEXT-FROM-FILE"};
  WINPRM(">", " ", " ");
  WINALT(in.TRMUNI, answers, " ", nextFromFile, false, true);
  const std::string sign(trimmedBoth(prompt).substr(0, 1));
  std::string line;
  for (;;) {
    promptFor(in.TRMUNI, ">");
    bool ended = false;
    const int status = readAnswer(in.TRMUNI, line, ended);
    if (status == lineDropped) continue;
    if (ended || status != 0) {
      if (commandIsUnattended()) noteFailure();
      return CIFEND();
    }
    if (line.find('?') == std::string::npos) break;
    SHWLIN(indented(3, "GIVE"));
    SHWLIN(indented(7, "AN EMPTY LINE     TO TAKE THE NEXT COMMAND FROM THE FILE"));
    SHWLIN(indented(7, sign + "                 TO GIVE COMMANDS YOURSELF"));
  }
  const std::string answer(trimmedBoth(line));
  const bool stops = (!sign.empty() && answer.starts_with(sign)) ||
                     (!answer.empty() && MATALT(answer, answers) == interactive);
  if (stops || line.find(in.ABTCHR) != std::string::npos) CIFEND();
}

void runHelp() {
  InputState& in = QINSTATE;
  const bool journalling = in.JNLACT;
  in.JNLACT = false;
  in.LINMOD = 0;
  in.DEFOK = true;
  if (!TRMNAT()) HLPMNU();
  WRTLOG();
  in.JNLACT = journalling && in.JNLOPN;
}

// A command file was left at a refused answer, and with it those that had begun it. The journal has
// the commands alone.
void reportStoppedFiles() {
  InputState& in = QINSTATE;
  const std::string files = std::exchange(in.stoppedFiles, "");
  if (files.empty()) return;
  const bool journalling = std::exchange(in.JNLACT, false);
  say(asError,
      {"STOPPED READING FROM COMMAND INPUT FILE", "FILE NAME = {}",
       "THE COMMANDS THAT FOLLOW THERE DID NOT RUN."},
      files);
  in.JNLACT = journalling;
}

// There is no command to run, nor to repeat.
void forgetCommand() {
  QINSTATE.ECHOLN.clear();
  QINSTATE.ITMEND = -1;
  QINSTATE.RDSTAT = false;
}

// Asks for one command word. HELP runs at once, and `true` asks for the next word.
bool askForCommand(int& command, std::string_view prompt, const Words& table, int help) {
  InputState& in = QINSTATE;
  if (!CMDINT()) countCommand(prompt);
  WINPRM("#", " ", " ");
  WINALT(in.TRMUNI, table, " ", -1, false, true);
  in.LINMOD = 2;
  WRTLOG();
  endJournalledCommand(CommandEnd::Done);  // where no command loop has done it
  beginCommand();
  reportStoppedFiles();
  in.RDSTAT = true;
  if (CMDINT() && FRCEXT(" ")) {
    for (std::size_t i = 0; i < table.size(); ++i) {
      if (!table[i].starts_with("EXIT")) continue;
      command = static_cast<int>(i) + 1;
      SHWLIN(indented(5, "PROGRAM EXIT REQUESTED FROM COMMAND LINE"));
      return false;
    }
  }

  bool helpWanted = false;
  in.commandWord = true;
  GETPAR(prompt, helpWanted);
  in.commandWord = false;
  const bool isBehindEmptyAnswer = isBlank(in.ITEM) && !restOfLine(false, false).empty();
  const std::string item = isBehindEmptyAnswer ? "' '" : in.ITEM;
  if (!in.RDSTAT) {
    if (!in.FRCFLG) return false;
    command = -1;
    in.RDSTAT = true;
    in.ECHOLN.clear();  // nothing was typed that could be repeated
    in.ITMEND = -1;
    SHWLIN(indented(5, "* FORCED EXIT FROM PROGRAM"));
    return false;
  }
  if (helpWanted) {
    const std::string_view begun = std::string_view(item).substr(0, item.size() - 1);
    for (const std::string& entry : table) {
      if (MATPRT(begun, entry)) SHWLIN(indented(5, entry));
    }
    if (!commandIsUnattended()) {  // the rest of the line can be edited
      NEWTRY(1);
      in.RDSTAT = false;
      return false;
    }
  }
  if (helpWanted || isBlank(item)) {
    forgetCommand();
    return false;
  }

  int found = MATALT(item, table);
  const auto entry = [&]() -> const std::string& { return table[found - 1]; };
  if (found >= 1 && entry().starts_with("EXIT") && upperCase(item) != "EXIT") {
    say(asHarmless, "EXIT command may not be abbreviated");
    found = 0;
  }
  if (found < 1) {
    noteRefusal();
    in.leftOut.mayHaveOpened = true;
    const bool isBehindFile = in.beganWithFile && CMDINT() && !userAnswers(in.TRMUNI);
    NEWTRY(1);
    showRefusal("   ?" + item + "?  " + (found < 0 ? "NOT UNIQUE COMMAND" : "ILLEGAL COMMAND"));
    if (isBehindFile) {
      showRefusal("   THE COMMAND FILE HAS NO EXIT: COMMANDS COME FROM STANDARD INPUT NOW");
      in.beganWithFile = false;  // told once
    }
    in.RDSTAT = false;
    return false;
  }
  if (found == help) {
    runHelp();
    return !in.isRefused;
  }
  if (entry().starts_with("EXIT") && exitEndsFile()) {
    forgetCommand();
    return false;
  }
  command = found;
  FULLOG(entry());
  return false;
}

struct ForcedExit {
  std::optional<bool> state;  // asked of the command line at the first question
};
ForcedExit forcedExit;

}  // namespace

void NXTCOM(int& COMMAND, std::string_view PROMPT, const Words& COMMANDS) {
  Words table;
  int help = 0;
  for (const std::string& command : COMMANDS) {
    table.push_back(upperCase(trimmed(command)));
    if (table.back() == "HELP") help = static_cast<int>(table.size());
  }
  if (help == 0 && table.size() < mostCommands && !HLPTAB.empty()) {
    table.push_back("HELP");
    help = static_cast<int>(table.size());
  }
  while (askForCommand(COMMAND, PROMPT, table, help)) {
  }
  QINSTATE.LINMOD = 0;
  QINSTATE.DEFOK = true;
}

namespace {

// Empty answers may be left over, as spreadsheets fill lines up with them, and behind a complete
// command what ends one.
std::string_view withoutEmptyAnswers(std::string_view rest, bool isComplete, bool takesAll) {
  for (std::size_t length = 1; length > 0; rest.remove_prefix(length)) {
    rest.remove_prefix(std::min(rest.find_first_not_of(" ,;"), rest.size()));
    length = 0;
    const std::string_view word = firstWord(rest);
    if (isComplete && (word == "END" || word == QINSTATE.ABTSTR || (takesAll && word == "ALL")))
      length = word.size();
    if (rest.starts_with('\'')) {
      const std::size_t behindBlanks = rest.find_first_not_of(' ', 1);
      if (rest.substr(std::min(behindBlanks, rest.size())).starts_with('\''))
        length = behindBlanks + 1;
    }
  }
  return rest;
}

}  // namespace

std::string restOfLine(bool isComplete, bool takesAll) {
  const InputState& in = QINSTATE;
  if (in.lineUsedUp) return "";
  const std::string_view rest = withoutEmptyAnswers(
      std::string_view(in.INPLIN).substr(std::min<std::size_t>(in.LINPOS, in.INPLIN.size())),
      isComplete, takesAll);
  const std::string_view word = firstWord(rest);
  // "$" drops the rest, but "$MORE" is likely a variable of the shell.
  const bool isNothing = word.starts_with('%') || word == std::string(1, in.ABTCHR);
  return isNothing ? "" : std::string(rest);
}

void refuseRest(const std::string& rest, const Words& commands, bool isComplete) {
  const std::string_view word = firstWord(rest);
  constexpr std::size_t shortestWord = 3;  // a shorter one may be a left-over answer
  const bool isCommand = (word.size() >= shortestWord || word == "#") && MATALT(word, commands) > 0;
  if (word.empty() || (!isCommand && !isComplete)) return;
  showRefusal(
      "   ?" + rest + "?  NOT DONE: " +
      (isCommand ? "A COMMAND NEEDS A LINE OF ITS OWN" : "THE COMMAND WAS COMPLETE WITHOUT IT"));
}

void refuseCommandsBehindExit() {
  if (!CMDINT()) return;
  constexpr std::size_t mostNamed = 5;
  std::size_t left = 0;
  std::string_view text = waitingPipeInput();
  while (!text.empty()) {
    const std::string line = upperCase(trimmedBoth(text.substr(0, text.find_first_of("\r\n"))));
    text.remove_prefix(std::min(text.find('\n'), text.size() - 1) + 1);
    if (line.empty() || line.starts_with('%') || line == "EXIT") continue;
    if (++left == 1) showRefusal("   \"EXIT\" HAS ENDED THE RUN. NOT DONE:");
    if (left <= mostNamed) showRefusal("   ?" + line + "?");
  }
  if (left > mostNamed) showRefusal("   AND " + std::to_string(left - mostNamed) + " MORE LINES");
}

void NXTALT(int& ALTERNATIVE, int DEFAULT, std::string_view PROMPT, const Words& ALTERNATIVES) {
  InputState& in = QINSTATE;
  const int offered = std::clamp(DEFAULT, 0, static_cast<int>(ALTERNATIVES.size()));
  const auto text = [&](int number) -> const std::string& { return ALTERNATIVES[number - 1]; };
  const std::string number = integerColumns(in.INTVAL, 24);
  if (!in.DEFOK) {
    in.DEFTXT = "?";
  } else if (offered >= 1) {
    in.DEFTXT = text(offered);
  } else if (in.ALTNUM) {
    in.DEFTXT = number;
  } else {
    MSGPUT("NUMERIC DEFAULT ILLEGAL");
    MSGSYSERR("NXTALT");
  }
  WINPRM(PROMPT, "?", in.ECHOLN);
  WINALT(in.TRMUNI, ALTERNATIVES, in.ALTNUM ? number : " ", in.DEFOK ? offered : -1, in.ALTNUM,
         true);

  std::string prompt;
  PRMBLD(prompt, PROMPT, in.DEFTXT, in.DEFOK);
  int answer = -1;
  for (int tries = 1; answer < 0;) {
    bool help = false;
    GETPAR(prompt, help);
    if (!in.RDSTAT) break;
    const std::string item = in.ITEM;
    const bool empty = !help && isBlank(item);
    const bool lastTry = !help && isLastTry(tries);
    int found = 0, conversion = 0;
    if (empty && in.DEFOK) {
      FULLOG(in.DEFTXT);
      answer = offered;
    } else if (!help && !empty) {
      found = MATALT(item, ALTERNATIVES);
      if (found >= 1) {
        FULLOG(text(found));
        answer = found;
      } else if (in.ALTNUM) {
        int value = 0;
        conversion = TXTINT(item, value);
        if (conversion == 0) {
          in.INTVAL = value;
          answer = 0;
        }
      }
    } else if (!lastTry) {
      SHWLIN(indented(3, "GIVE"));
      if (in.ALTNUM) SHWLIN(indented(7, "<INTEGER>"));
      bool listed = false;
      const std::string_view begun = std::string_view(item).substr(0, item.size() - 1);
      for (const std::string& alternative : ALTERNATIVES) {
        if (!help || !MATPRT(begun, alternative)) continue;
        SHWLIN(indented(7, alternative));
        listed = true;
      }
      if (!listed) SHWLIN(indented(7, "<ALTERNATIVE>"));
    }
    if (answer >= 0) break;
    if (!mayAskAgain(lastTry)) break;
    if (!help) ++tries;
    if (help || empty) {
      refuseMissingAnswer(prompt);
      continue;
    }
    showRefusal("   ?" + item + "?  " +
                (found < 0 ? "NOT UNIQUE ALTERNATIVE" : "ILLEGAL ALTERNATIVE"));
    if (in.ALTNUM) {
      const int under = 7 + static_cast<int>(item.size());
      showRefusal(indented(under, conversion == -1   ? "OR TOO LARGE <INTEGER>"
                                  : conversion == -2 ? "OR <REAL>, NOT <INTEGER>"
                                                     : "OR ILLEGAL <INTEGER>"));
    }
  }

  in.LINMOD = 0;
  ALTDEF();
  ALTNOI();
  if (in.RDSTAT) {
    ALTERNATIVE = answer;
  } else {
    SHWLIN(indented(5, "END COMMAND"));
  }
}

int NXTOPT(std::string_view PROMPT, const Words& ALTERNATIVES, bool NEEDED) {
  InputState& in = QINSTATE;
  WINPRM(PROMPT, "?", in.ECHOLN);
  WINALT(in.TRMUNI, ALTERNATIVES, " ", -1, false, true);
  std::string prompt;
  PRMBLD(prompt, PROMPT, "?", false);
  const bool beginsLine = in.lineUsedUp;
  const int place = in.LINPOS, itemBefore = in.ITMBEG;
  const char separator = in.SEPCHR;
  bool help = false;
  in.isOption = true;
  GETPAR(prompt, help);
  const bool isEnd = !in.RDSTAT, isText = in.ECHOLN.find('\'', in.ITMBEG) != std::string::npos,
             isWord = !isEnd && !isText && !help && in.ITEM.size() > 1;
  const int found = isWord ? MATALT(in.ITEM, ALTERNATIVES) : 0;
  if (found >= 1) FULLOG(ALTERNATIVES[found - 1]);
  in.isOption = false;
  if (found >= 1 || (isEnd && NEEDED)) return std::max(found, 0);
  in.RDSTAT = true;
  // It is given back, in the journal too.
  in.ECHOLN.resize(std::min<std::size_t>(in.ECHOLN.size(), in.ITMBEG));
  while (in.ECHOLN.ends_with(' ') || in.ECHOLN.ends_with(',')) in.ECHOLN.pop_back();
  in.ITMEND = in.ECHOLN.size();
  in.ITMBEG = std::min(itemBefore, in.ITMEND);  // NEWTRY takes that one back
  in.lineUsedUp = false;
  in.LINPOS = place;
  in.SEPCHR = separator;
  if (beginsLine) {
    const auto afterBlanks = [&](std::size_t from) {
      return std::min(in.INPLIN.find_first_not_of(' ', from), in.INPLIN.size());
    };
    std::size_t first = afterBlanks(0);
    const bool comma = first < in.INPLIN.size() && in.INPLIN[first] == ',';
    if (comma) first = afterBlanks(first + 1);
    in.LINPOS = first;
    in.SEPCHR = comma ? ',' : ' ';
  }
  return 0;
}

void ALTDEF() { QINSTATE.DEFOK = true; }
void ALTNDF() { QINSTATE.DEFOK = false; }
void ALTINT() { QINSTATE.ALTNUM = true; }
void ALTPTI(int VALUE) { QINSTATE.INTVAL = VALUE; }
int ALTGTI() { return QINSTATE.INTVAL; }
void ALTNOI() { QINSTATE.ALTNUM = false; }

int MATALT(std::string_view ITEM, const Words& ALTERNATIVES) {
  const std::string_view item = trimmed(ITEM);
  int candidates = 0, last = 0;
  int notShorter = 0, lastNotShorter = 0;
  for (std::size_t i = 0; i < ALTERNATIVES.size(); ++i) {
    const std::string_view alternative = trimmed(ALTERNATIVES[i]);
    const Comparison comparison = compare(item, alternative);
    if (!comparison.fits || alternative.empty()) continue;
    const int number = static_cast<int>(i) + 1;
    if (alternative.size() == item.size() && !comparison.skipped) return number;
    ++candidates;
    last = number;
    if (alternative.size() < item.size()) continue;
    ++notShorter;
    lastNotShorter = number;
  }
  if (candidates == 1) return last;
  return notShorter == 1 ? lastNotShorter : -candidates;
}

bool MATPRT(std::string_view ITEM, std::string_view ALTERNATIVE) {
  return compare(trimmed(ITEM), trimmed(ALTERNATIVE)).fits;
}

bool FRCEXT(std::string_view SETTING) {
  if (!forcedExit.state) {
    std::string value;
    const bool given = GetArgValue("FORCED-EXIT", value) == 0;
    forcedExit.state = given && upperCase(trimmed(value)) == "ON";
  }
  const std::string setting = upperCase(trimmed(SETTING));
  if (setting == "ON") forcedExit.state = true;
  if (setting.starts_with("OFF")) forcedExit.state = false;
  return *forcedExit.state;
}

void PRMBLD(std::string& LINE, std::string_view PROMPT, std::string_view DEFAULT, bool OFFERED) {
  LINE = trimmed(PROMPT);
  LINE += OFFERED ? "? /" + std::string(trimmedBoth(DEFAULT)) + "/ " : "? ";
}

void WINPRM(std::string_view PROMPT, std::string_view MARKER, std::string_view MESSAGE) {
  constexpr std::size_t promptField = 50;
  CMDWINREQ.prompt = trimmed(std::string(trimmed(PROMPT)).append(MARKER).substr(0, promptField));
  CMDWINREQ.message = MESSAGE;
}

void WINALT(int UNIT, const Words& ALTERNATIVES, std::string_view DEFAULTTEXT, int DEFAULT,
            bool NUMBERFIELD, bool LIST) {
  constexpr std::size_t alternativeField = 30, defaultField = 100;
  CommandWindowRequest& request = CMDWINREQ;
  request.alternativesMode = CMDWINSTATE.takesRequests(UNIT);
  if (!request.alternativesMode) return;
  request.valueMode = false;
  request.numberField = NUMBERFIELD;
  request.list = LIST;
  request.defaultText = trimmed(DEFAULTTEXT.substr(0, defaultField));
  request.defaultAlternative = DEFAULT;
  request.markers.assign(ALTERNATIVES.size(), 0);
  request.alternatives.clear();
  for (const std::string& alternative : ALTERNATIVES) {
    request.alternatives.push_back(alternative.substr(0, alternativeField));
  }
}

}  // namespace quandel
