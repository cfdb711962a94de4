#include "cmdinput/questions.h"

#include <algorithm>

#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/named_values.h"

namespace quandel {
namespace {

// Where nobody can answer again, the run ends with a failure, and its reason must be seen.
int shownLevel(int level) { return BATMOD() ? std::max(level, +asError) : level; }

void explain(int answer, Range range, const Refusal& refusal) {
  if (!refusal.text.empty()) {
    const int level = shownLevel(refusal.level);
    const bool tellsLimit = refusal.text.find('$') != refusal.text.npos;
    return tellsLimit ? say(level, refusal.text, range.most) : say(level, refusal.text);
  }
  constexpr Range any;
  std::string limits = "MUST BE ";
  if (range.most == any.most)
    limits += "AT LEAST " + std::to_string(range.least);
  else if (range.least == any.least)
    limits += "AT MOST " + std::to_string(range.most);
  else
    limits += std::to_string(range.least) + " TO " + std::to_string(range.most);
  showRefusal("   ?" + std::to_string(answer) + "?  " + limits);
}

// With the options of the prompt that are set.
bool askForNumberOrWord(NumberOrWord& answer, NumberOrWord usual, std::string_view prompt,
                        const Words& words) {
  ALTINT();
  ALTPTI(usual.number);
  int word = usual.word;
  NXTALT(word, usual.word, prompt, words);
  if (TRMNAT()) return false;
  answer.word = word;
  if (word == 0) answer.number = ALTGTI();
  return true;
}

}  // namespace

bool askText(std::string& ANSWER, std::string_view DEFAULT, std::string_view PROMPT,
             InJournal EMPTY) {
  NXTTXT(ANSWER, DEFAULT, PROMPT, EMPTY);
  return !TRMNAT();
}

bool askText(std::string& ANSWER, NoDefault, std::string_view PROMPT) {
  ALTNDF();
  return askText(ANSWER, ANSWER, PROMPT);
}

namespace {

bool askPartOfFile(std::string& ANSWER, std::string_view DEFAULT, std::string_view PROMPT,
                   InJournal EMPTY, BlankText BLANK) {
  const bool offersDefault = QINSTATE.DEFOK;
  const std::string usual(DEFAULT);  // ANSWER may be the same text
  for (;;) {
    QINSTATE.DEFOK = offersDefault;
    std::string answer;
    NXTTXT(answer, usual, PROMPT, EMPTY, BLANK);
    if (TRMNAT()) return false;
    if (answer.find('"') == answer.npos || answer == usual) {
      ANSWER = answer;
      return true;
    }
    showRefusal("   ?" + answer +
                "?  DOUBLE QUOTES WOULD BE PART OF THE FILE'S NAME. USE SINGLE ONES: ' '");
    NEWTRY(1);
  }
}

}  // namespace

bool askFileName(std::string& ANSWER, std::string_view DEFAULT, std::string_view PROMPT,
                 InJournal EMPTY) {
  return askPartOfFile(ANSWER, DEFAULT, PROMPT, EMPTY, BlankText::IsEmpty);
}

bool askFilePrefix(std::string& ANSWER, std::string_view DEFAULT, std::string_view PROMPT) {
  return askPartOfFile(ANSWER, DEFAULT, PROMPT, InJournal::AsDefault, BlankText::IsAnswer);
}

bool askFileName(std::string& ANSWER, NoDefault, std::string_view PROMPT) {
  ALTNDF();
  return askFileName(ANSWER, ANSWER, PROMPT);
}

bool askAlternative(int& ANSWER, int DEFAULT, std::string_view PROMPT, const Words& ALTERNATIVES) {
  ALTDEF();
  NXTALT(ANSWER, DEFAULT, PROMPT, ALTERNATIVES);
  return !TRMNAT();
}

bool askAlternative(int& ANSWER, NoDefault, std::string_view PROMPT, const Words& ALTERNATIVES) {
  ALTNDF();
  NXTALT(ANSWER, 1, PROMPT, ALTERNATIVES);
  return !TRMNAT();
}

bool askNumberOrWord(NumberOrWord& ANSWER, NumberOrWord DEFAULT, std::string_view PROMPT,
                     const Words& WORDS) {
  ALTDEF();
  return askForNumberOrWord(ANSWER, DEFAULT, PROMPT, WORDS);
}
bool askNumberOrWord(NumberOrWord& ANSWER, NoDefault, std::string_view PROMPT, const Words& WORDS) {
  ALTNDF();
  return askForNumberOrWord(ANSWER, {}, PROMPT, WORDS);
}

bool askInteger(int& ANSWER, NoDefault, std::string_view PROMPT) {
  ALTNDF();
  return askInteger(ANSWER, 0, PROMPT);
}

bool askInteger(int& ANSWER, int DEFAULT, std::string_view PROMPT) {
  NXTINT(ANSWER, DEFAULT, PROMPT);
  return !TRMNAT();
}

bool askReal(float& ANSWER, float DEFAULT, std::string_view PROMPT) {
  NXTREA(ANSWER, DEFAULT, PROMPT);
  return !TRMNAT();
}

bool askInteger(int& ANSWER, int DEFAULT, std::string_view PROMPT, Range RANGE,
                const Refusal& REFUSAL) {
  const bool offersDefault = QINSTATE.DEFOK;
  for (;;) {
    QINSTATE.DEFOK = offersDefault;
    int answer = DEFAULT;
    if (!askInteger(answer, DEFAULT, PROMPT)) return false;
    if (RANGE.has(answer)) {
      ANSWER = answer;
      return true;
    }
    explain(answer, RANGE, REFUSAL);
    NEWTRY(1);
  }
}

void refuseAnswers(int LEVEL, std::initializer_list<std::string_view> LINES, int ANSWERS) {
  say(shownLevel(LEVEL), LINES);
  NEWTRY(ANSWERS);
}

}  // namespace quandel
