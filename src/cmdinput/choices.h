// choices.h: asks for a command word or for one of several alternatives.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

using Words = std::vector<std::string>;

// The number of the command (from 1), -1 for a forced exit. Call TRMNAT after each.
void NXTCOM(int& COMMAND, std::string_view PROMPT, const Words& COMMANDS);
// After a command: what stands behind its last answer, where nobody reads it. Empty answers may be
// left over, and ALL behind one that takes all unasked.
std::string restOfLine(bool isComplete, bool takesAll);
// Names it. Behind a command that was not complete these are answers that it did not need: another
// command alone is refused.
void refuseRest(const std::string& rest, const Words& commands, bool isComplete);
// EXIT has ended the run: commands of a pipe that were read with it are refused.
void refuseCommandsBehindExit();
// The number of the alternative, 0 when an integer was given (ALTGTI has it).
void NXTALT(int& ALTERNATIVE, int DEFAULT, std::string_view PROMPT, const Words& ALTERNATIVES);
// The number of the alternative when one of them comes next, given by more than its first letter.
// 0: something else does; it is left for the next question. So is "..", unless one of them is
// NEEDED: the answers before it are whole and count. Call TRMNAT after it, too.
int NXTOPT(std::string_view PROMPT, const Words& ALTERNATIVES, bool NEEDED = false);
// Options of the next prompt only.
void ALTDEF();           // offers its default
void ALTNDF();           // offers none
void ALTINT();           // also accepts an integer
void ALTPTI(int VALUE);  // the integer offered
int ALTGTI();            // the integer given
void ALTNOI();
int MATALT(std::string_view ITEM, const Words& ALTERNATIVES);  // 0 none, negative: ambiguous
bool MATPRT(std::string_view ITEM, std::string_view ALTERNATIVE);
bool FRCEXT(std::string_view SETTING);  // forced exit at the end of input
void PRMBLD(std::string& LINE, std::string_view PROMPT, std::string_view DEFAULT, bool OFFERED);
void WINPRM(std::string_view PROMPT, std::string_view MARKER, std::string_view MESSAGE);
void WINALT(int UNIT, const Words& ALTERNATIVES, std::string_view DEFAULTTEXT, int DEFAULT,
            bool NUMBERFIELD, bool LIST);

}  // namespace quandel
