// token_reader.h: takes the user's input apart, item by item.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Takes the next item into QINSTATE.ITEM; HELP is true for a request that ends in "?".
void GETPAR(std::string_view PROMPT, bool& HELP);
void GETCAI(char& C, int& QUOTES, bool& INSIDE);  // next character of the line
[[nodiscard]] int RDLINE(int UNIT, std::string& LINE, bool& ENDOFINPUT);  // obtains one line
void ECHLIN(int UNIT, std::string_view TEXT);  // a prompt, without line end
void SHWLIN(std::string_view TEXT);            // a line in the program output

// RDLINE and readAnswer give it when Ctrl-C dropped the line being typed: ask again.
inline constexpr int lineDropped = -2;
// A line as it stands in the unit, or as it was composed in the command window.
[[nodiscard]] int readAnswer(int unit, std::string& line, bool& endOfInput);
// Whether a line of a command file or pipe is the next command wherever it stands, and no answer.
// READ alone is one: it may stand for READ-ONLY.
bool beginsCommand(std::string_view line);
// The next command is read from the line that was read last: the one before it has taken that for
// its answers.
void readLineAgain();
bool keyboardAnswers(int inputUnit);  // somebody types what is read from the unit
bool userAnswers(int inputUnit);      // there, or in the command window
// Nobody has seen a line of a command file or a pipe: it is shown in front of what it does, and not
// repeated in full behind that.
bool linesAreShownAsRead();
// Whether a refused answer can be given again. In batch mode and from a pipe the next line is the
// next command.
bool mayAnswerAgain(int inputUnit);
// There, or in a command file: the next answers follow.
bool answersAreFixed();
// Writes a prompt into the log, and on the terminal when the answer is typed there.
void promptFor(int inputUnit, std::string_view text);
// A line that says why an answer was not taken; in batch mode it appears on standard error.
void showRefusal(std::string_view text);
void refuseMissingAnswer(std::string_view question);  // unless somebody can be asked again

}  // namespace quandel
