// questions.h: one question each, asked until its answer can be taken.
//
// False: the user ended the command, and the answer is unchanged.
#pragma once
#include <initializer_list>
#include <limits>
#include <string>
#include <string_view>

#include "cmdinput/choices.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"

namespace quandel {

// In place of a default: the user must answer.
struct NoDefault {};
inline constexpr NoDefault noDefault;

// `emptyAnswer`: a typed text loses its small letters, and so would a default that the journal
// repeats. Where the same one is offered again, an empty answer can stand there as such.
bool askText(std::string& answer, std::string_view defaultAnswer, std::string_view prompt,
             InJournal emptyAnswer = InJournal::AsDefault);
// A file's name. Double quotes, which hold texts together elsewhere, are refused: they would be
// part of it. No file has a blank name: that is an empty answer.
bool askFileName(std::string& answer, std::string_view defaultAnswer, std::string_view prompt,
                 InJournal emptyAnswer = InJournal::AsDefault);
bool askFileName(std::string& answer, NoDefault, std::string_view prompt);
// What stands in front of it or behind it; a blank answer is nothing.
bool askFilePrefix(std::string& answer, std::string_view defaultAnswer, std::string_view prompt);
// The number of the alternative, from 1.
bool askAlternative(int& answer, int defaultAnswer, std::string_view prompt,
                    const Words& alternatives);
bool askAlternative(int& answer, NoDefault, std::string_view prompt, const Words& alternatives);
bool askInteger(int& answer, int defaultAnswer, std::string_view prompt);
bool askInteger(int& answer, NoDefault, std::string_view prompt);
bool askReal(float& answer, float defaultAnswer, std::string_view prompt);

// A number, or one of the words that are offered beside it.
struct NumberOrWord {
  int number = 0;
  int word = 0;  // from 1; 0: the number was given
};
bool askNumberOrWord(NumberOrWord& answer, NumberOrWord defaultAnswer, std::string_view prompt,
                     const Words& words);
bool askNumberOrWord(NumberOrWord& answer, NoDefault, std::string_view prompt, const Words& words);

struct Range {
  int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
  bool has(int number) const { return number >= least && number <= most; }
};
// Says that of an answer outside the range, with its end in the first "$" field.
struct Refusal {
  std::string_view text;  // empty: a line with the answer and the range
  int level = asHarmless;
};
// Asks again until the number lies in the range.
bool askInteger(int& answer, int defaultAnswer, std::string_view prompt, Range range,
                const Refusal& refusal = {});

// What the user answered last can't be taken: says why, and takes the answers back, so that they
// can be asked for again. Where nobody is there to answer, the next question ends the command.
void refuseAnswers(int level, std::initializer_list<std::string_view> lines, int answers = 1);

}  // namespace quandel
