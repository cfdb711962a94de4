#include "shell/left_answers.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/text/text_fields.h"
#include "shell/command_table.h"

namespace quandel {
namespace {

struct Answer {
  std::string text;
  bool isQuoted = false;

  bool isNumber() const {
    double value = 0;
    return TXTDBL(text, value) == 0;
  }
  bool isOneOf(std::string_view words) const {
    if (words.starts_with("ALL") && isNumber()) return true;
    while (!words.empty()) {
      const std::string_view one = firstWord(words);
      if (MATPRT(text, one)) return true;
      words.remove_prefix(std::min(one.size() + 1, words.size()));
    }
    return false;
  }
  // Such as a kind of file or a prefix, and no number or key.
  bool isWord() const { return !text.empty() && !isNumber() && !isOneOf("END") && text != "ALL"; }
};

// Takes it off the line.
Answer nextAnswer(std::string_view& line) {
  line = trimmedBoth(line);
  const bool isQuoted = line.starts_with('\'');
  if (isQuoted) line.remove_prefix(1);
  const std::string_view text = isQuoted ? line.substr(0, line.find('\'')) : firstWord(line);
  line.remove_prefix(std::min(text.size() + 1, line.size()));
  return {std::string(trimmedBoth(text)), isQuoted};
}

bool isMeant(const Command& one, std::string_view word) {
  return !word.empty() && word.size() <= one.word.size() && MATPRT(word, one.word);
}
bool isCommandWord(std::string_view word) {
  return std::ranges::any_of(mainCommands(),
                             [&](const Command& one) { return isMeant(one, word); });
}

// Answers may be words of commands, too, such as the name of a file: a command goes on with what it
// asks for first. A mistyped READ or OPEN is no answer either: it is refused as a command, and what
// stands behind it is not done to the model before it.
bool beginsCommand(std::string_view line) {
  const std::string_view word = firstWord(line);
  if (word == "EXIT" || line.ends_with('?')) return true;  // somebody asks for help
  const bool isKnown = isCommandWord(word);
  std::string behind(trimmedBoth(line.substr(word.size())));
  if (isKnown && behind.empty()) {
    behind = trimmedBoth(lineAhead(1).value_or(""));
    if (isCommandWord(firstWord(behind))) return true;
  }
  std::string_view rest = behind;
  const Answer first = nextAnswer(rest), second = nextAnswer(rest);
  if (isKnown && first.text.empty()) return !first.isQuoted;
  constexpr std::size_t shortestKind = 3;
  // CREATE SERIES has a kind of file behind NEW-FILE.
  const bool hasKindAndPrefix = !first.isQuoted && first.isWord() &&
                                first.text.size() >= shortestKind &&
                                (second.isQuoted || second.isWord()) && !MATPRT(word, "NEW-FILE");
  return std::ranges::any_of(mainCommands(), [&](const Command& one) {
    const bool fits = first.isOneOf(one.begin),
               mayBeMistyped = (one.nature & bringsModel) != 0 && hasKindAndPrefix;
    return isMeant(one, word) ? fits || mayBeMistyped : fits && mayBeMistyped && !isKnown;
  });
}

}  // namespace

void passOverAnswers() {
  if (!std::exchange(QINSTATE.answersMayFollow, false) || userAnswers(QINSTATE.CURUNI)) return;
  std::string first;
  for (auto line = lineAhead(); line && !beginsCommand(trimmedBoth(*line)); line = lineAhead()) {
    if (first.empty()) first = trimmedBoth(*line);
    passOverLine();
    if (line->ends_with(QINSTATE.ABTSTR)) break;
  }
  if (!first.empty()) showRefusal("   ?" + first + "?  LEFT OUT, AND ALL UP TO THE NEXT COMMAND");
}

}  // namespace quandel
