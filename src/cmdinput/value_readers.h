// value_readers.h: asks for numbers and texts.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// The value is unchanged when the user ended the command: call TRMNAT after each.
void NXTINT(int& VALUE, int DEFAULT, std::string_view PROMPT);      // an integer
void NXTREA(float& VALUE, float DEFAULT, std::string_view PROMPT);  // a real
// How the journal has an empty answer.
enum class InJournal { AsDefault, Empty };
// Whether two quotes with nothing between them but blanks are an answer, too: an empty text in
// place of the default.
enum class BlankText { IsAnswer, IsEmpty };
void NXTTXT(std::string& TEXT, std::string_view DEFAULT, std::string_view PROMPT,
            InJournal EMPTY = InJournal::AsDefault, BlankText BLANK = BlankText::IsAnswer);
void NEWTRY(int ITEMS);  // the last answers are refused: they are taken back and asked again
// Whoever answers in the command window may try as often as needed.
bool isLastTry(int tries);
// Gets ready to ask the same again after an answer that gave nothing. False after the last try: the
// command ends, in the journal too.
bool mayAskAgain(bool lastTry);
void TXTKEP();  // the next item keeps its case
void SKPCMD();  // the next request skips the rest of the command, up to ";"
// The ";" of the user answers all further questions of the command with their defaults.
bool onlyDefaultsFollow();
// An answer to the next question stands on the line already.
bool answersFollow();
// The last question was answered with its default, not by a value of the user's own.
bool tookDefault();
bool CMDINT();  // input is interactive
// 0 converted, -1 too large, -2 not whole, -3 no digit, positive: malformed.
[[nodiscard]] int TXTDBL(std::string_view ITEM, double& VALUE);
[[nodiscard]] int TXTINT(std::string_view ITEM, int& VALUE);
[[nodiscard]] int TXTREA(std::string_view ITEM, float& VALUE);
void REAFMT(std::string& TEXT, float VALUE);
void WINVAL(int UNIT, std::string_view DEFAULTTEXT, bool NODEFAULT, std::string_view KIND);

}  // namespace quandel
