#include "shell/left_answers.h"

#include <algorithm>
#include <iterator>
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
  if (begin.isQuoted) return false;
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

// Whether a word has the letters of another one, but for one.
bool isLike(std::string_view word, std::string_view other) {
  if (std::ranges::any_of(word, [](char c) { return c < 'A' || c > 'Z'; })) return false;
  std::string one(word), its(other), added, missing;
  std::ranges::sort(one);
  std::ranges::sort(its);
  std::ranges::set_difference(one, its, std::back_inserter(added));
  std::ranges::set_difference(its, one, std::back_inserter(missing));
  const std::size_t most = other.size() > 3 ? 2 : 1;  // SEA is not SET
  return added.size() <= 1 && missing.size() <= 1 && added.size() + missing.size() <= most;
}

enum class Meant { Nothing, Model, File };

// What a line was to bring, with mistyped answers or a mistyped command, or behind a prompt that
// was pasted with it. A table brings no model.
Meant meaningOf(std::string_view line, bool mayBeAnswer) {
  constexpr std::size_t shortestWord = 3;  // a shorter one may be the name of a column
  Answer first = nextAnswer(line);
  if (first.text.ends_with('>')) {
    mayBeAnswer = true;
    first = nextAnswer(line);
  }
  const std::string_view word = first.text;
  const Answer second = nextAnswer(line);
  const auto isKind = [&](std::string_view kinds) {
    return second.text.size() >= shortestWord && !second.isQuoted && second.isOneOf(kinds);
  };
  const bool isName = second.isQuoted && !second.text.empty();  // behind that of a case
  if (word.size() < shortestWord || first.isQuoted || isName || isKind("TIMESERIES-TABLE"))
    return Meant::Nothing;
  for (const std::string_view one : {"READ", "OPEN", "SET"}) {
    const Command* const command = commandCalled(one);
    const bool isTyped = one.starts_with(word);
    if (!isTyped && !isLike(word, one)) continue;
    if ((!isTyped || mayBeAnswer) && !isKind(command->begin)) continue;
    if (one == "SET" && isKind(command->begin) && !isKind("PERMANENT-WORKING-FILE"))
      return Meant::Nothing;
    return one != "READ" || isKind("KIN-DIRECT-ACCESS") ? Meant::File : Meant::Model;
  }
  return Meant::Nothing;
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

void guardModel(const std::string& line, bool mayBeAnswer) {
  const Meant meant = commandIsUnattended() ? meaningOf(line, mayBeAnswer) : Meant::Nothing;
  if (meant == Meant::Nothing || (WORKINGFILE.isWrongModel && meant == Meant::Model)) return;
  showRefusal("   ?" + line + "?  COUNTS AS A READ OR OPEN THAT HAS FAILED");
  missModel(meant == Meant::File);
}

void passOverAnswers() {
  if (!std::exchange(QINSTATE.answersMayFollow, false) || userAnswers(QINSTATE.CURUNI)) return;
  bool isFirst = true;
  for (auto line = lineAhead(); line && !beginsCommand(trimmedBoth(*line)); line = lineAhead()) {
    const std::string text(trimmedBoth(*line));
    passOverLine();
    if (!text.empty() && std::exchange(isFirst, false))
      showRefusal("   ?" + text + "?  LEFT OUT, AND ALL UP TO THE NEXT COMMAND");
    guardModel(text);
    if (text.ends_with(QINSTATE.ABTSTR)) break;
  }
}

}  // namespace quandel
