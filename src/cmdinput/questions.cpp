/*
 * Puts questions to the user through the NXT readers and returns false once TRMNAT reports that
 * the command has ended. Where an answer has conditions, a loop reads it into a local variable,
 * checks it, says why it is refused and takes it back with NEWTRY before it asks again. The
 * caller's variable is therefore written only after the check. Options of a question, such as
 * DEFOK, CASOPT and those of the ALT calls, have to be set before its reader is called.
 */
#include "cmdinput/questions.h"

#include <algorithm>

#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"

namespace quandel {
namespace {

// Where nobody can answer again, the run ends with a failure, and its reason must be seen.
int shownLevel(int level) { return BATMOD() ? std::max(level, +asError) : level; }

void explain(int answer, Range range, const Refusal& refusal) {
  if (!refusal.text.empty()) {
    const int level = shownLevel(refusal.level);
    // Only a text with a field gets the number: "1 - $$$$" with a most of 3 becomes "1 -    3".
    const bool tellsLimit = refusal.text.find('$') != refusal.text.npos;
    return tellsLimit ? say(level, refusal.text, range.most) : say(level, refusal.text);
  }
  constexpr Range any;
  std::string limits = "MUST BE ";
  // An end left at the limit of int counts as open and is not named. Range {0, 1} has two real
  // ends, so the answer 9 gives "?9?  MUST BE 0 TO 1".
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
  // When a word was chosen, the number keeps what the caller had in it.
  if (word == 0) answer.number = ALTGTI();
  return true;
}

}  // namespace

bool askText(std::string& answer, std::string_view defaultAnswer, std::string_view prompt,
             InJournal emptyAnswer) {
  NXTTXT(answer, defaultAnswer, prompt, emptyAnswer);
  return !TRMNAT();
}

namespace {

bool askPartOfFile(std::string& answer, std::string_view defaultAnswer, std::string_view prompt,
                   InJournal emptyAnswer, BlankText blankText) {
  const bool offersDefault = QINSTATE.DEFOK;
  const std::string usual(defaultAnswer);  // the answer may be the same text
  const int letters = CASEOPTIONS.CASOPT;
  for (;;) {
    // GETPAR sets CASOPT back to CASPRM behind each item, so a second try needs it set again, from
    // the value saved before the loop.
    CASEOPTIONS.CASOPT = letters == CaseOptions::inCapitals ? CaseOptions::inTypedFolder : letters;
    QINSTATE.DEFOK = offersDefault;
    std::string typed;
    NXTTXT(typed, usual, prompt, emptyAnswer, blankText);
    if (TRMNAT()) return false;
    const std::string_view plain = trimmed(typed);
    // "test/" is refused as a file name but can be taken as a prefix, where a folder alone makes
    // sense.
    const bool isFolder =
        blankText == BlankText::IsEmpty && (plain.ends_with('/') || plain.ends_with('\\'));
    // The default passes even with a double quote or a slash at its end; refusing it would offer
    // the same text again at the next try.
    if ((typed.find('"') == typed.npos && !isFolder) || typed == usual) {
      answer = typed;
      return true;
    }
    showRefusal("   ?" + typed + "?  " +
                (isFolder
                     ? "THE NAME OF THE FILE IS MISSING BEHIND ITS FOLDER."
                     : "DOUBLE QUOTES WOULD BE PART OF THE FILE'S NAME. USE SINGLE ONES: ' '"));
    NEWTRY(1);
  }
}

}  // namespace

bool askFileName(std::string& answer, std::string_view defaultAnswer, std::string_view prompt,
                 InJournal emptyAnswer) {
  return askPartOfFile(answer, defaultAnswer, prompt, emptyAnswer, BlankText::IsEmpty);
}

bool askFilePrefix(std::string& answer, std::string_view defaultAnswer, std::string_view prompt) {
  return askPartOfFile(answer, defaultAnswer, prompt, InJournal::AsDefault, BlankText::IsAnswer);
}

bool askFileName(std::string& answer, NoDefault, std::string_view prompt) {
  ALTNDF();
  // The answer serves as default and as result at once, which works because askPartOfFile copies
  // the default before it writes.
  return askFileName(answer, answer, prompt);
}

bool askAlternative(int& answer, int defaultAnswer, std::string_view prompt,
                    const Words& alternatives) {
  ALTDEF();
  NXTALT(answer, defaultAnswer, prompt, alternatives);
  return !TRMNAT();
}

bool askAlternative(int& answer, NoDefault, std::string_view prompt, const Words& alternatives) {
  ALTNDF();
  NXTALT(answer, 1, prompt, alternatives);
  return !TRMNAT();
}

bool askNumberOrWord(NumberOrWord& answer, NumberOrWord defaultAnswer, std::string_view prompt,
                     const Words& words) {
  ALTDEF();
  return askForNumberOrWord(answer, defaultAnswer, prompt, words);
}
bool askNumberOrWord(NumberOrWord& answer, NoDefault, std::string_view prompt, const Words& words) {
  ALTNDF();
  return askForNumberOrWord(answer, {}, prompt, words);
}

bool askInteger(int& answer, NoDefault, std::string_view prompt) {
  ALTNDF();
  return askInteger(answer, 0, prompt);
}

bool askInteger(int& answer, int defaultAnswer, std::string_view prompt) {
  NXTINT(answer, defaultAnswer, prompt);
  return !TRMNAT();
}

bool askReal(float& answer, float defaultAnswer, std::string_view prompt) {
  NXTREA(answer, defaultAnswer, prompt);
  return !TRMNAT();
}

bool askInteger(int& answer, int defaultAnswer, std::string_view prompt, Range range,
                const Refusal& refusal) {
  const bool offersDefault = QINSTATE.DEFOK;
  for (;;) {
    QINSTATE.DEFOK = offersDefault;
    // A separate variable keeps the caller's answer unchanged when the command ends or the number
    // is out of range.
    int typed = defaultAnswer;
    if (!askInteger(typed, defaultAnswer, prompt)) return false;
    // The default is checked like a typed number: a default of 1 with the range 2 to 3 is refused
    // when the user accepts it.
    if (range.has(typed)) {
      answer = typed;
      return true;
    }
    explain(typed, range, refusal);
    NEWTRY(1);
  }
}

// For conditions that only the caller can check. If two answers fail together, answers must be 2,
// or only the last would be asked for again.
void refuseAnswers(int level, std::initializer_list<std::string_view> lines, int answers) {
  say(shownLevel(level), lines);
  NEWTRY(answers);
}

}  // namespace quandel
