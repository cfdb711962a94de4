#include "shell/left_answers.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/text/text_fields.h"
#include "shell/command_table.h"
#include "shell/run_files.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

struct Answer {
  std::string text;
  bool isQuoted = false;

  bool isOneOf(std::string_view words) const {
    double number = 0;
    if (words.starts_with("ALL") && TXTDBL(text, number) == 0) return true;
    while (!words.empty()) {
      const std::string_view one = firstWord(words);
      if (MATPRT(text, one)) return true;
      words.remove_prefix(std::min(one.size() + 1, words.size()));
    }
    return false;
  }
};

// Takes it off the line.
Answer nextAnswer(std::string_view& line) {
  line = trimmedBoth(line);
  if (line.starts_with(',')) line = trimmedBoth(line.substr(1));
  const bool isQuoted = line.starts_with('\'');
  if (isQuoted) line.remove_prefix(1);
  const std::string_view text = isQuoted ? line.substr(0, line.find('\'')) : firstWord(line);
  line.remove_prefix(std::min(text.size() + (isQuoted ? 1 : 0), line.size()));
  return {std::string(trimmedBoth(text)), isQuoted};
}

// What the command reader would take the word for; null: for none, or for several.
const Command* commandCalled(std::string_view word) {
  const int found = isBlank(word) ? 0 : MATALT(word, mainMenu());
  return found > 0 ? &mainCommands()[found - 1] : nullptr;
}

// Answers may be words of commands, too, such as the name of a file: a command goes on with what it
// asks for first, or takes the usual for it.
bool beginsCommand(std::string_view line) {
  std::string_view rest = line;
  const Answer begin = nextAnswer(rest);
  const std::string_view word = begin.text;
  const bool asksForHelp = word == "HELP" || line.ends_with('?');
  if (word == "EXIT" || word.starts_with('#') || asksForHelp) return true;
  const Command* const command = commandCalled(word);
  if (command == nullptr) return false;
  std::string behind(trimmedBoth(rest));
  if (behind.empty()) {
    behind = trimmedBoth(lineAhead(1).value_or(""));
    if (commandCalled(firstWord(behind)) != nullptr) return true;  // it may be refused unasked
  }
  rest = behind;
  const Answer first = nextAnswer(rest), second = nextAnswer(rest);
  if (first.text.empty()) return !first.isQuoted || second.isQuoted || !second.text.empty();
  return first.isOneOf(command->begin);
}

enum class Meant { Nothing, Model, File };

// What somebody may have meant to bring who has mistyped the command or its answers, has left it
// out, or has something in front of it, such as a prompt. A table brings no model.
Meant meaningOf(std::string_view line, Refused refused) {
  constexpr std::size_t shortestWord = 3;  // a shorter one may be the name of a column
  constexpr std::string_view file = "KIN-DIRECT-ACCESS", permanent = "PERMANENT-WORKING-FILE";
  const std::string_view models = commandCalled("READ")->begin;
  const Answer first = nextAnswer(line);
  std::string_view rest = line;
  const Answer second = nextAnswer(rest);
  const auto is = [&](const Answer& one, std::string_view kinds) {
    return one.text.size() >= shortestWord && !one.isQuoted && one.isOneOf(kinds);
  };
  const std::string_view word = first.text;
  const Command* command = word.size() < shortestWord ? nullptr : commandCalled(word);
  // SETTLEMENT is the name of a case, but READKIF lacks a blank.
  if (command != nullptr && word.size() > command->word.size() && refused != Refused::Alone)
    command = nullptr;
  // A note behind a command may begin like one.
  if (refused == Refused::Behind && (command == nullptr || !is(second, command->begin)))
    return Meant::Nothing;
  // Cases may have such a name.
  if (is(first, file) || (is(first, permanent) && word.find('-') != word.npos)) return Meant::File;
  if (is(first, "TIMESERIES-TABLE") || is(second, "TIMESERIES-TABLE")) return Meant::Nothing;
  if (is(first, models)) return refused == Refused::Alone ? Meant::Model : Meant::Nothing;
  const bool isFile = is(second, file) || is(second, permanent);
  if (command == nullptr) {
    // Others have a kind of file behind them, too: WRITE, MERGE, and NEW-FILE of CREATE SERIES.
    if (word.starts_with('W') || word.starts_with('M') || MATPRT(word, "NAME") ||
        (word.starts_with('N') && MATPRT(word, "NEW-FILE")))
      return Meant::Nothing;
    if (is(second, "READ OPEN SET")) return meaningOf(line, Refused::Behind);
    return isFile ? Meant::File : is(second, models) ? Meant::Model : Meant::Nothing;
  }
  if (command->word == "SET")
    return isFile || !is(second, command->begin) ? Meant::File : Meant::Nothing;
  if (command->word == "OPEN") return Meant::File;
  if (command->word != "READ") return Meant::Nothing;
  return isFile ? Meant::File : Meant::Model;
}

}  // namespace

void missModel(bool isInFile) {
  if (!commandIsUnattended() || commandIsGivenUp()) return;
  if (isInFile && WORKINGFILE.mode != scratchFile) {
    useScratchWorkingFile();
    noteScratchFile();
  }
  WORKINGFILE.isWrongModel = true;
}

bool guardModel(std::string_view line, Refused refused) {
  const Meant meant = commandIsUnattended() ? meaningOf(line, refused) : Meant::Nothing;
  if (meant == Meant::Nothing || (WORKINGFILE.isWrongModel && meant == Meant::Model)) return false;
  missModel(meant == Meant::File);
  return true;
}

void passOverAnswers() {
  if (!std::exchange(QINSTATE.answersMayFollow, false) || userAnswers(QINSTATE.CURUNI)) return;
  bool isFirst = true;
  for (auto line = lineAhead(); line && !beginsCommand(trimmedBoth(*line)); line = lineAhead()) {
    const std::string text(trimmedBoth(*line));
    passOverLine();
    if (!text.empty() && std::exchange(isFirst, false))
      showRefusal("   ?" + text + "?  LEFT OUT, AND ALL UP TO THE NEXT COMMAND");
    if (guardModel(text, Refused::AsAnswers))
      showRefusal("   ?" + text + "?  COUNTS AS A READ OR OPEN THAT HAS FAILED");
    if (text.ends_with(QINSTATE.ABTSTR)) break;
  }
}

}  // namespace quandel
